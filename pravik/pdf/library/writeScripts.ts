import type { PdfFile } from './PdfFile.ts';
import { readBytes } from './readBytes.ts';

// The library reads the scripts of fields and does not write them: they are written into the file that it has made, as an
// addition at its end, which is how PDF files are changed.

/** Scripts by their keys; an empty one takes an old one away. */
export interface NewScripts {
  readonly page: number;
  readonly index: number;
  readonly scripts: readonly (readonly [key: string, script: string])[];
}

/** The end of whatever begins at a place: a dictionary, a list, a text, a name, a number or a reference. */
function endOf(text: string, start: number): number {
  const open = text[start];
  if (open === '(') {
    let at = start + 1;
    for (let depth = 1; depth > 0 && at < text.length; at++) {
      if (text[at] === '\\') at++;
      else if (text[at] === '(') depth++;
      else if (text[at] === ')') depth--;
    }
    return at;
  }
  const isDictionary = text.startsWith('<<', start);
  if (isDictionary || open === '[') {
    let at = start + (isDictionary ? 2 : 1);
    const close = isDictionary ? '>>' : ']';
    for (at = skipBlanks(text, at); at < text.length && !text.startsWith(close, at); at = skipBlanks(text, at))
      at = endOf(text, at);
    return at + close.length;
  }
  if (open === '<') return text.indexOf('>', start) + 1;
  const reference = /\d+\s+\d+\s+R/y;
  reference.lastIndex = start;
  if (reference.test(text)) return reference.lastIndex;
  const word = /\/?[^\s/<>[\]()%]*/y;
  word.lastIndex = start;
  word.test(text);
  return Math.max(word.lastIndex, start + 1);
}

function skipBlanks(text: string, at: number): number {
  const blanks = /\s*/y;
  blanks.lastIndex = at;
  blanks.test(text);
  return blanks.lastIndex;
}

/** The entries of a dictionary, by their keys. */
function readEntries(text: string): Map<string, string> {
  const entries = new Map<string, string>();
  for (let at = skipBlanks(text, 2); at < text.length && !text.startsWith('>>', at); at = skipBlanks(text, at)) {
    const keyEnd = endOf(text, at);
    const start = skipBlanks(text, keyEnd);
    const end = endOf(text, start);
    entries.set(text.slice(at + 1, keyEnd), text.slice(start, end));
    at = end;
  }
  return entries;
}

const writeEntries = (entries: ReadonlyMap<string, string>): string =>
  `<<${Array.from(entries, ([key, value]) => `/${key} ${value}`).join(' ')}>>`;

/** Any text, letter by letter in its number. */
const writeText = (text: string): string =>
  `<FEFF${Array.from({ length: text.length }, (_, at) => text.charCodeAt(at).toString(16).padStart(4, '0')).join('')}>`;

/** Adds objects at the end of a file, which hold from then on, and entries that lead to them. */
function addObjects(
  bytes: Uint8Array,
  text: string,
  objects: ReadonlyMap<number, ReadonlyMap<string, string>>,
  entries: readonly (readonly [key: string, value: string])[] = [],
): Uint8Array<ArrayBuffer> {
  const [, before] = /startxref\s+(\d+)\s+%%EOF\s*$/.exec(text) ?? [];
  const trailer = text.lastIndexOf('trailer');
  if (!before || trailer < 0) throw new Error('the end of a file could not be written');
  const trailerEntries = readEntries(text.slice(skipBlanks(text, trailer + 'trailer'.length)));
  for (const [key, value] of [...entries, ['Prev', before] as const]) trailerEntries.set(key, value);
  let added = '\n';
  const places = Array.from(objects, ([number, own]) => {
    const place = bytes.length + added.length;
    added += `${number} 0 obj\n${writeEntries(own)}\nendobj\n`;
    return `${number} 1\n${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = bytes.length + added.length;
  added += `xref\n${places.join('')}trailer\n${writeEntries(trailerEntries)}\nstartxref\n${table}\n%%EOF\n`;
  const result = new Uint8Array(bytes.length + added.length);
  result.set(bytes);
  result.set(
    Uint8Array.from(added, (letter) => letter.charCodeAt(0)),
    bytes.length,
  );
  return result;
}

/** What a file is to say about itself goes nowhere where it has said nothing so far: then it is written here. */
export function writeInfo(file: PdfFile, info: ReadonlyMap<string, string>): Uint8Array<ArrayBuffer> {
  const bytes = file.write();
  const text = readBytes(bytes);
  const trailer = text.slice(text.lastIndexOf('trailer'));
  if (trailer.includes('/Info')) return bytes;
  const size = Number(/\/Size (\d+)/.exec(trailer)?.[1]);
  const entries = new Map(Array.from(info, ([key, value]) => [key, writeText(value)]));
  return addObjects(bytes, text, new Map([[size, entries]]), [
    ['Size', String(size + 1)],
    ['Info', `${size} 0 R`],
  ]);
}

/** Writes the file with other scripts in its fields. */
export function writeScripts(file: PdfFile, changes: readonly NewScripts[]): Uint8Array<ArrayBuffer> {
  const { api } = file.pdfium;
  const numbers = changes.map(({ page, index }) => {
    let number = 0;
    file.eachNote(page, (note, place) => {
      if (place === index) number = api.EPDFAnnot_GetFormFieldObjectNumber(file.form, note);
    });
    return number;
  });
  const bytes = file.write();
  const text = readBytes(bytes);
  const objectOf = (number: number): string => {
    const start = new RegExp(`(?:^|[\\r\\n])${number} 0 obj\\s*`).exec(text);
    const at = start ? start.index + start[0].length : -1;
    if (at < 0 || !text.startsWith('<<', at)) throw new Error('a field could not be written');
    return text.slice(at, endOf(text, at));
  };
  const changed = new Map<number, Map<string, string>>();
  for (const [at, { scripts }] of changes.entries()) {
    const number = numbers[at]!;
    const entries = changed.get(number) ?? readEntries(objectOf(number));
    const known = entries.get('AA') ?? '<<>>';
    const [, reference] = /^(\d+)\s/.exec(known) ?? [];
    const actions = readEntries(reference ? objectOf(Number(reference)) : known);
    for (const [key, script] of scripts) {
      if (script) actions.set(key, `<</S/JavaScript/JS ${writeText(script)}>>`);
      else actions.delete(key);
    }
    if (actions.size) entries.set('AA', writeEntries(actions));
    else entries.delete('AA');
    changed.set(number, entries);
  }
  return addObjects(bytes, text, changed);
}
