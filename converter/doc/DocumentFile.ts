import type { CompoundFile } from '../compound/CompoundFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { Bytes } from './Bytes.ts';
import { FileInformation, Table } from './FileInformation.ts';
import { eachProperty, lastProperty, type TakeProperty } from './sprms.ts';
import { readPlaces } from './tables.ts';

const pageSize = 512;
const noBytes = new Bytes(new Uint8Array(0));
const noTable = { table: noBytes, rest: noBytes };

/** A stretch of the text: its letters lie together in the file, one or two bytes each. */
interface Piece {
  start: number;
  end: number;
  at: number;
  width: 1 | 2;
  /** Changes of its format that were made when it was saved in haste. */
  changes: Bytes | undefined;
}

/** Bytes of the text that have the same properties. */
interface Stretch {
  from: number;
  to: number;
  style: number;
  properties: Bytes;
}

export interface ParagraphSource {
  readonly style: number;
  readonly properties: readonly Bytes[];
}

export interface CharacterSource {
  readonly end: number;
  readonly properties: Bytes;
  readonly changes: Bytes | undefined;
}

/** Single changes have short codes of their own. */
const shortCodes: Readonly<Record<number, number>> = {
  0: 0x2879,
  4: 0x2602,
  5: 0x2403,
  7: 0x2405,
  8: 0x2406,
  9: 0x2407,
  12: 0x260a,
  13: 0x2470,
  14: 0x240c,
  24: 0x2416,
  25: 0x2417,
  29: 0x261b,
  37: 0x2423,
  44: 0x242a,
  50: 0x2430,
  51: 0x2431,
  53: 0x2433,
  54: 0x2434,
  55: 0x2435,
  56: 0x2436,
  57: 0x2437,
  58: 0x2438,
  65: 0x0800,
  66: 0x0801,
  67: 0x0802,
  71: 0x0806,
  75: 0x080a,
  77: 0x2a0c,
  78: 0x0858,
  79: 0x2859,
  80: 0x0811,
  81: 0x0818,
  83: 0x2a33,
  85: 0x0835,
  86: 0x0836,
  87: 0x0837,
  88: 0x0838,
  89: 0x0839,
  90: 0x083a,
  91: 0x083b,
  92: 0x083c,
  94: 0x2a3e,
  98: 0x2a42,
  104: 0x2a48,
  115: 0x2a53,
  116: 0x0854,
  117: 0x0855,
  118: 0x0856,
  120: 0x2640,
};

const newStyle = 0x4600;
const hugeProperties = new Set([0x6645, 0x6646, 0x646b]);

/** What stands where a part of the file was lost: no text has letters like that. */
const hole = '\0'.repeat(16);

/** The last of the sorted stretches that begins at a place or before it. */
function indexBefore<T>(list: readonly T[], place: number, startOf: (item: T) => number): number {
  let low = 0;
  let high = list.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (startOf(list[middle]!) <= place) low = middle + 1;
    else high = middle;
  }
  return low - 1;
}

/** The text of a file with the properties of its letters and paragraphs. */
export class DocumentFile {
  readonly information: FileInformation;
  readonly main: Bytes;
  readonly data: Bytes;
  readonly text: string;
  private readonly tables: Bytes;
  private readonly pieces: Piece[] = [];
  private readonly characters: Stretch[];
  private readonly paragraphs: Stretch[];

  constructor(file: Pick<CompoundFile, 'read'>, main: Bytes, log: (line: string) => void) {
    this.main = main;
    this.information = new FileInformation(main);
    const tables = file.read(this.information.tableStream) ?? file.read('0Table') ?? file.read('1Table');
    if (!tables) throw new DamagedFileError('the document has lost the tables of its text');
    this.tables = new Bytes(tables);
    this.data = new Bytes(file.read('Data') ?? new Uint8Array(0));
    this.text = this.readPieces(log);
    let isWhole = true;
    const lose = (): void => {
      isWhole = false;
    };
    // The same list gives the same object, so that its look is worked out once.
    const known = new Map<string, Bytes>();
    this.characters = this.readStretches(Table.CharacterPages, lose, (page, count, index) => {
      const at = page.u8((count + 1) * 4 + index) * 2;
      if (!at) return { style: 0, properties: noBytes };
      const length = page.u8(at);
      const letters = page.narrowLetters(at + 1, length);
      let properties = known.get(letters);
      if (!properties) known.set(letters, (properties = page.part(at + 1, length)));
      return { style: 0, properties };
    });
    this.paragraphs = this.readStretches(Table.ParagraphPages, lose, (page, count, index) => {
      const at = page.u8((count + 1) * 4 + index * 13) * 2;
      if (!at) return { style: 0, properties: noBytes };
      const half = page.u8(at);
      const start = half ? at + 1 : at + 2;
      const length = half ? half * 2 - 1 : page.u8(at + 1) * 2;
      return { style: page.u16(start), properties: page.part(start + 2, length - 2) };
    });
    if (!isWhole) log('a part of the formatting is lost');
  }

  table(number: number): Bytes {
    const { at, length } = this.information.find(number);
    return length ? this.tables.part(at, length) : noBytes;
  }

  /** A table with what lies behind it: some go on there. */
  tableAndRest(number: number): { table: Bytes; rest: Bytes } {
    const { at, length } = this.information.find(number);
    return length ? { table: this.tables.part(at, length), rest: this.tables.part(at + length) } : noTable;
  }

  /** The properties of the letter at a place, and where others may begin. */
  charactersAt(place: number): CharacterSource {
    const piece = this.pieceAt(place);
    if (!piece) return { end: this.text.length, properties: noBytes, changes: undefined };
    const byte = piece.at + (place - piece.start) * piece.width;
    const index = indexBefore(this.characters, byte, ({ from }) => from);
    const found = this.characters[index];
    const isWithin = found !== undefined && byte < found.to;
    const limit = isWithin ? found.to : (this.characters[index + 1]?.from ?? Number.POSITIVE_INFINITY);
    const end = Math.min(piece.end, place + Math.max(Math.ceil((limit - byte) / piece.width), 1));
    return { end, properties: isWithin ? found.properties : noBytes, changes: piece.changes };
  }

  /** The properties of the paragraph that ends with the letter at a place. */
  paragraphAt(place: number): ParagraphSource {
    const piece = this.pieceAt(place);
    if (!piece) return { style: 0, properties: [] };
    const byte = piece.at + (place - piece.start) * piece.width;
    const found = this.paragraphs[indexBefore(this.paragraphs, byte, ({ from }) => from)];
    const own = found && byte < found.to ? found : undefined;
    const properties = own ? [own.properties] : [];
    let style = own?.style ?? 0;
    if (piece.changes) {
      style = lastProperty(piece.changes, newStyle)?.u16(0) ?? style;
      properties.push(piece.changes);
    }
    return { style, properties };
  }

  /** Whether a paragraph ends with the letter at a place: each has a stretch of its own. */
  endsParagraph(place: number): boolean {
    const piece = this.pieceAt(place);
    if (!piece) return false;
    const next = piece.at + (place + 1 - piece.start) * piece.width;
    return this.paragraphs[indexBefore(this.paragraphs, next - 1, ({ from }) => from)]?.to === next;
  }

  /** The changes of a paragraph, with those for which its own list has no room. */
  eachParagraphProperty(lists: readonly Bytes[], take: TakeProperty, depth = 0): void {
    for (const list of lists) {
      eachProperty(list, (code, value) => {
        if (!hugeProperties.has(code)) take(code, value);
        else if (depth < 4) {
          const at = value.u32(0);
          this.eachParagraphProperty([this.data.part(at + 2, this.data.u16(at))], take, depth + 1);
        }
      });
    }
  }

  private pieceAt(place: number): Piece | undefined {
    return this.pieces[indexBefore(this.pieces, place, ({ start }) => start)];
  }

  private readPieces(log: (line: string) => void): string {
    const table = this.table(Table.Pieces);
    const lists: Bytes[] = [];
    let at = 0;
    while (table.u8(at) === 1 && at < table.length) {
      const length = table.u16(at + 1);
      lists.push(table.part(at + 3, length));
      at += 3 + length;
    }
    if (table.u8(at) !== 2) throw new DamagedFileError('the document has lost the order of its text');
    const places = readPlaces(table.part(at + 5, table.u32(at + 1)), 8);
    const texts: string[] = [];
    let start = 0;
    let found = 0;
    // No sound text has more letters than the file has bytes.
    for (let i = 0; i < places.count && start < this.main.length; i++) {
      const record = places.record(i);
      const position = record.u32(2);
      const isNarrow = (position & 0x40000000) !== 0;
      const width = isNarrow ? 1 : 2;
      const first = isNarrow ? (position & 0x3fffffff) >>> 1 : position & 0x3fffffff;
      const count = Math.min(places.place(i + 1) - places.place(i), this.main.length - start);
      if (count <= 0) continue;
      const text = isNarrow ? this.main.narrowLetters(first, count) : this.main.letters(first, count);
      found += text.length;
      // Notes and headers are found by their places, whatever is lost before them.
      texts.push(text.padEnd(count, '\0'));
      const changes = this.pieceChanges(record.u16(6), lists);
      this.pieces.push({ start, end: start + count, at: first, width, changes });
      start += count;
    }
    const all = Object.values(this.information.lengths).reduce((sum, length) => sum + length, 0);
    if (found === 0 && all > 0) throw new DamagedFileError('the document has lost its text');
    if (found < all) log('the text ends early');
    const text = texts.join('');
    if (text.includes(hole)) log('a part of the text is lost');
    return text;
  }

  private pieceChanges(modifier: number, lists: readonly Bytes[]): Bytes | undefined {
    if (!modifier) return undefined;
    if (modifier & 1) return lists[modifier >> 1];
    const code = shortCodes[(modifier >> 1) & 127];
    return code ? new Bytes(Uint8Array.of(code & 255, code >> 8, modifier >> 8)) : undefined;
  }

  private readStretches(
    table: number,
    lose: () => void,
    read: (page: Bytes, count: number, index: number) => Pick<Stretch, 'style' | 'properties'>,
  ): Stretch[] {
    const places = readPlaces(this.table(table), 4);
    const stretches: Stretch[] = [];
    for (let i = 0; i < places.count; i++) {
      const page = this.main.part((places.record(i).u32(0) & 0x3fffff) * pageSize, pageSize);
      const count = page.u8(pageSize - 1);
      // There is none without a stretch.
      if (count === 0) lose();
      for (let index = 0; index < count; index++) {
        const from = page.u32(index * 4);
        const to = page.u32(index * 4 + 4);
        if (to > from) stretches.push({ from, to, ...read(page, count, index) });
      }
    }
    return stretches.sort((a, b) => a.from - b.from);
  }
}
