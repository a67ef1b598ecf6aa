import { c_oSerSharedStringTypes as T } from '#pravik/common/base/codes/binary/spreadsheetBinary.ts';
import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { keptText } from '#pravik/common/base/records/keptItems.ts';
import { decodeLetters } from '#pravik/common/xml/entities.ts';
import { encodeWhole } from '../binary/rest.ts';
import { escapeXml } from '../xml/escapeXml.ts';
import { spreadsheetNamespace } from '../xml/namespaces.ts';
import { elementToText, XmlElement } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import type { CellStrings } from './cells/CellReader.ts';
import type { SpreadsheetDecoder, SpreadsheetEncoder } from './state.ts';
import { readEscapes, spaceAttribute, writeEscapes } from './strings.ts';
import { runFont } from './tables/styles.ts';

/** A run of a text, or the whole of one without runs. */
interface Run {
  text: string;
  format?: XmlElement;
}

const textOf = (element: XmlElement): string => readEscapes(element.child('t')?.text ?? '');

/**
 * What tells how a text is read aloud, as it stands in the file behind the text itself. The fonts of a saved file have
 * other numbers, of which the first is always there.
 */
function readingsIn(entry: XmlElement | undefined): string {
  const elements = (entry?.children ?? []).filter(({ name }) => name === 'rPh' || name === 'phoneticPr');
  for (const element of elements) if (element.get('fontId')) element.set('fontId', 0);
  return elements.map(elementToText).join('');
}

/** The texts that cells share, by their places. Most are plain, and are no more than their letters here. */
export class SharedStrings implements CellStrings {
  private readonly texts: (string | readonly Run[])[];
  /** How Japanese texts are read aloud, by their places: elements that travel as they are. */
  private readonly readings = new Map<number, string>();

  constructor(texts: readonly string[] = []) {
    this.texts = [...texts];
  }

  /** Reads the part. Each text is looked at by itself, so that a damaged one costs no other. */
  read(xml: string): void {
    // A trial edition had a longer name for the entries.
    const [, prefix = '', entry = 'si'] = /<((?:[\w.-]+:)?)sst(?:\s[^>]*)?>\s*(?:<\1(sstItem))?/.exec(xml) ?? [];
    const start = `<${prefix}${entry}`;
    const end = `</${prefix}${entry}>`;
    const plain = new RegExp(`^\\s*<${prefix}t(?: [^>]*)?>([^<]*)</${prefix}t>\\s*$`);
    for (let at = xml.indexOf(start); at >= 0; at = xml.indexOf(start, at)) {
      const open = xml.indexOf('>', at) + 1;
      if (open === 0) break;
      if (xml.charCodeAt(open - 2) === 0x2f) {
        this.texts.push('');
        at = open;
        continue;
      }
      const close = xml.indexOf(end, open);
      const content = xml.slice(open, close < 0 ? xml.length : close);
      const simple = plain.exec(content);
      if (simple) this.texts.push(readEscapes(decodeLetters(simple[1]!)));
      else this.addRich(content);
      if (close < 0) break;
      at = close + end.length;
    }
  }

  get count(): number {
    return this.texts.length;
  }

  addRich(content: string): number {
    // The element's own namespaces are gone with the part around it: its names are those of spreadsheets.
    const prefix = /^[^<]*<([\w.-]+):/.exec(content)?.[1];
    const element = readXml(`<si xmlns${prefix ? `:${prefix}` : ''}="${spreadsheetNamespace}">${content}</si>`);
    const readings = readingsIn(element);
    if (readings) this.readings.set(this.texts.length, readings);
    // Plain text may stand beside runs.
    const runs = (element?.children ?? []).flatMap((child): Run | [] => {
      if (child.name === 'r') return { text: textOf(child), format: child.child('rPr') };
      return child.name === 't' && child.text ? { text: readEscapes(child.text) } : [];
    });
    return this.texts.push(element?.child('r') ? runs : runs.map(({ text }) => text).join('')) - 1;
  }

  textAt(place: number): string {
    const text = this.texts[place] ?? '';
    return typeof text === 'string' ? text : text.map((run) => run.text).join('');
  }

  write(out: SpreadsheetEncoder): void {
    const { memory } = out;
    for (const [place, text] of this.texts.entries()) {
      const mark = items.open(memory, T.Si);
      if (typeof text === 'string') items.text(memory, T.Text, text);
      else for (const run of text) writeRun(out, run);
      const readings = this.readings.get(place);
      if (readings) items.text(memory, keptText, readings);
      closeItem(memory, mark);
    }
  }
}

function writeRun(out: SpreadsheetEncoder, { text, format }: Run): void {
  const { memory } = out;
  const mark = items.open(memory, T.Run);
  if (format) {
    const font = items.open(memory, T.RPr);
    encodeWhole(out, runFont, format);
    closeItem(memory, font);
  }
  if (text !== '') items.text(memory, T.Text, text);
  closeItem(memory, mark);
}

const textElement = (text: string): string => `<t${spaceAttribute(text)}>${escapeXml(writeEscapes(text))}</t>`;

/** Writes the part from the table at the stream's place; answers how many texts there are. */
export function writeSharedStrings(input: SpreadsheetDecoder, length: number, out: CMemory): number {
  const { stream } = input;
  let count = 0;
  // Many short texts are written together: one call for each would take most of the time.
  let pending = '';
  const flush = (): void => {
    out.WriteXmlString(pending);
    pending = '';
  };
  items.read(stream, length, (item, size) => {
    if (item !== T.Si) return;
    count++;
    pending += `<si>${readEntry(input, stream, size)}</si>`;
    if (pending.length > 8192) flush();
  });
  flush();
  return count;
}

function readEntry(input: SpreadsheetDecoder, stream: FT_Stream2, length: number): string {
  let result = '';
  let readings = '';
  const handle = (item: number, size: number): void => {
    if (item === T.Text) result += textElement(stream.GetString2LE(size));
    else if (item === T.Run) {
      let format = '';
      let text = '';
      items.read(stream, size, (part, partSize) => {
        if (part === T.Text) text = stream.GetString2LE(partSize);
        else if (part === T.RPr) {
          const font = new XmlElement('rPr');
          runFont.decode(input, partSize, font);
          if (font.children.length > 0) format = elementToText(font);
        }
      });
      // A run needs letters in a file, even none.
      result += `<r>${format}${textElement(text)}</r>`;
    }
  };
  items.read(stream, length, handle, (_item, size) => {
    readings = readingsIn(readXml(`<si xmlns="${spreadsheetNamespace}">${stream.GetString2LE(size)}</si>`));
  });
  return (result || textElement('')) + readings;
}
