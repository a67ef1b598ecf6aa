// The objects of a PDF file as its text has them. The library can't write all of them: some are added at the end of what it has
// made, which is how PDF files are changed.
import { readBytes } from './readBytes.ts';

/** The end of whatever begins at a place: a dictionary, a list, a text, a name, a number or a reference. */
export function endOf(text: string, start: number): number {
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
    return Math.min(at + close.length, text.length);
  }
  if (open === '<') return text.indexOf('>', start) + 1 || text.length;
  const reference = /\d+\s+\d+\s+R/y;
  reference.lastIndex = start;
  if (reference.test(text)) return reference.lastIndex;
  const word = /\/?[^\s/<>[\]()%]*/y;
  word.lastIndex = start;
  word.test(text);
  return Math.max(word.lastIndex, start + 1);
}

export function skipBlanks(text: string, at: number): number {
  const blanks = /\s*/y;
  blanks.lastIndex = at;
  blanks.test(text);
  return blanks.lastIndex;
}

/** The entries of a dictionary, by their keys. */
export function readEntries(text: string): Map<string, string> {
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

/** The items of a list. */
export function readItems(text: string): string[] {
  const items: string[] = [];
  for (let at = skipBlanks(text, 1); at < text.length && text[at] !== ']'; at = skipBlanks(text, at)) {
    const end = endOf(text, at);
    items.push(text.slice(at, end));
    at = end;
  }
  return items;
}

export const writeEntries = (entries: ReadonlyMap<string, string>): string =>
  `<<${Array.from(entries, ([key, value]) => `/${key} ${value}`).join(' ')}>>`;

/** Where objects stand, as newer files say it: a row for each, of its kind and two places. */
export function streamOfPlaces(
  rows: ReadonlyMap<number, readonly number[]>,
  entries: ReadonlyMap<string, string>,
): string {
  const digits = Array.from(rows.values(), (row) =>
    row.map((part, at) => part.toString(16).padStart(at === 1 ? 8 : 4, '0')).join(''),
  );
  const content = `${digits.join('')}>`;
  const form = new Map([
    ['Type', '/XRef'],
    ...entries,
    ['W', '[2 4 2]'],
    ['Filter', '/ASCIIHexDecode'],
    ['Length', String(content.length)],
    ['Index', `[${Array.from(rows.keys(), (number) => `${number} 1`).join(' ')}]`],
  ]);
  return `${writeEntries(form)}\nstream\n${content}\nendstream`;
}

/** An object without what its stream holds, and that. */
export function partsOfObject(object: string): [value: string, stream: string] {
  const at = object.search(/>>\s*stream\r?\n/);
  return at < 0 ? [object, ''] : [object.slice(0, at), object.slice(at)];
}

/** The number of the object that a reference leads to; null where it is none. */
export const referenceIn = (text: string | undefined): number | null =>
  Number(/^(\d+)\s+\d+\s+R$/.exec(text ?? '')?.[1] ?? 0) || null;

/** Any text, letter by letter in its number. */
export const writeText = (text: string): string =>
  `<FEFF${Array.from({ length: text.length }, (_, at) => text.charCodeAt(at).toString(16).padStart(4, '0')).join('')}>`;

export const writeScript = (script: string): string => `<</S/JavaScript/JS ${writeText(script)}>>`;

/** What texts can begin with, one letter for each byte: it tells how the rest is to be read. */
const marks = [
  ['\u00fe\u00ff', new TextDecoder('utf-16be')],
  ['\u00ef\u00bb\u00bf', new TextDecoder()],
] as const;
/** The letters that have other numbers in texts without a mark, from two numbers on. */
const otherLetters = [
  [0x18, '˘ˇˆ˙˝˛˚˜'],
  [0x80, '•†‡…—–ƒ⁄‹›−‰„“”‘’‚™ﬁﬂŁŒŠŸŽıłœšž'],
  [0xa0, '€'],
] as const;
const ownLetters = new Map(
  otherLetters.flatMap(([first, letters]) =>
    Array.from(letters, (letter, at) => [String.fromCharCode(first + at), letter] as const),
  ),
);
const escapes: Readonly<Record<string, string>> = { n: '\n', r: '\r', t: '\t', b: '\b', f: '\f', '\n': '', '\r': '' };

/** The bytes of a text, one letter for each, in either of its forms. */
export function lettersOf(value: string): string {
  if (value.startsWith('<'))
    return Array.from(value.matchAll(/[\da-f]{2}/gi), ([digits]) =>
      String.fromCharCode(Number.parseInt(digits, 16)),
    ).join('');
  return value
    .slice(1, -1)
    .replace(/\\([0-7]{1,3}|[\s\S])/g, (_all, sign: string) =>
      /\d/.test(sign) ? String.fromCharCode(Number.parseInt(sign, 8)) : (escapes[sign] ?? sign),
    );
}

/** What a text of the file says, in either of its forms. */
export function readText(value: string): string {
  const letters = lettersOf(value);
  const [mark, decoder] = marks.find(([start]) => letters.startsWith(start)) ?? [];
  if (!decoder) return Array.from(letters, (letter) => ownLetters.get(letter) ?? letter).join('');
  return decoder.decode(Uint8Array.from(letters.slice(mark!.length), (letter) => letter.charCodeAt(0)));
}

const ownNumbers = new Map(Array.from(ownLetters, ([number, letter]) => [letter, number]));

/** Writes a text in the way of another one, whose place it is to take. */
export function writeLike(value: string, text: string): string {
  const letters = lettersOf(value);
  const [mark = ''] = marks.find(([start]) => letters.startsWith(start)) ?? [];
  const units = Array.from({ length: text.length }, (_, at) => text.charCodeAt(at));
  const bytes =
    mark === ''
      ? Array.from(text, (letter) => ownNumbers.get(letter) ?? (letter < '\u0100' ? letter : '?')).join('')
      : mark.length === 2
        ? units.map((unit) => String.fromCharCode(unit >> 8, unit & 255)).join('')
        : readBytes(new TextEncoder().encode(text));
  if (value.startsWith('<'))
    return `<${Array.from(mark + bytes, (byte) => byte.charCodeAt(0).toString(16).padStart(2, '0')).join('')}>`;
  return `(${(mark + bytes).replace(/[\\()]/g, '\\$&').replaceAll('\r', '\\r')})`;
}

/** What a name of the file says. */
export function readName(name: string): string {
  const letters = name
    .slice(1)
    .replace(/#([\da-f]{2})/gi, (_all, digits) => String.fromCharCode(Number.parseInt(digits, 16)));
  return new TextDecoder().decode(Uint8Array.from(letters, (letter) => letter.charCodeAt(0)));
}

/** How many letters the table at the end of a file has for each object. */
const rowLength = 20;

/** The parts of the table at the end of a file: the objects with these numbers have their rows from a place on. */
function* tableParts(text: string): Generator<{ first: number; count: number; rows: number }> {
  const [, table] = /^startxref\s+(\d+)/.exec(text.slice(text.lastIndexOf('startxref'))) ?? [];
  const part = /(?:xref)?\s*(\d+) (\d+)\s+/y;
  part.lastIndex = Number(table);
  for (let found = part.exec(text); found; found = part.exec(text)) {
    const [first, count] = [Number(found[1]), Number(found[2])];
    yield { first, count, rows: part.lastIndex };
    part.lastIndex += rowLength * count;
  }
}

function placeInRow(text: string, row: number): number | undefined {
  const [start, place] = /^(\d{10}) \d{5} n/.exec(text.slice(row, row + rowLength)) ?? [];
  const head = /\s*\d+ \d+ obj\s*/y;
  head.lastIndex = Number(place);
  return start && head.test(text) ? head.lastIndex : undefined;
}

/**
 * Where the text of an object begins, by the table at the end of the file: another file within this one has objects with the
 * same numbers.
 */
function placeIn(text: string, number: number): number | undefined {
  for (const { first, count, rows } of tableParts(text))
    if (number >= first && number < first + count) return placeInRow(text, rows + rowLength * (number - first));
  return undefined;
}

/** Where the texts of all objects begin, by their numbers. */
export function placesIn(text: string): Map<number, number> {
  const places = new Map<number, number>();
  for (const { first, count, rows } of tableParts(text))
    for (let index = 0; index < count; index++) {
      const place = placeInRow(text, rows + rowLength * index);
      if (place !== undefined) places.set(first + index, place);
    }
  return places;
}

/** The text of an object: a dictionary, a list, or whatever it is. Nothing where the file lacks it. */
export function findObject(text: string, number: number): string {
  const at = placeIn(text, number);
  return at === undefined ? '' : text.slice(at, endOf(text, at));
}
export function objectIn(text: string, number: number): string {
  const found = findObject(text, number);
  if (!found) throw new Error('an object of the file is missing');
  return found;
}

/** Adds objects at the end of a file, which hold from then on, some with a stream, and entries that lead to them. */
export function changeObjects(
  bytes: Uint8Array,
  text: string,
  objects: ReadonlyMap<number, ReadonlyMap<string, string>>,
  entries: readonly (readonly [key: string, value: string])[] = [],
  streams: ReadonlyMap<number, Uint8Array> = new Map(),
): Uint8Array<ArrayBuffer> {
  const [, before] = /startxref\s+(\d+)\s+%%EOF\s*$/.exec(text) ?? [];
  const trailer = text.lastIndexOf('trailer');
  if (!before || trailer < 0) throw new Error('the end of a file could not be written');
  const trailerEntries = readEntries(text.slice(skipBlanks(text, trailer + 'trailer'.length)));
  for (const [key, value] of [...entries, ['Prev', before] as const]) trailerEntries.set(key, value);
  const added: Uint8Array[] = [];
  let end = bytes.length;
  const add = (part: string | Uint8Array): void => {
    const own = typeof part === 'string' ? Uint8Array.from(part, (letter) => letter.charCodeAt(0)) : part;
    added.push(own);
    end += own.length;
  };
  add('\n');
  const places = Array.from(objects, ([number, own]) => {
    const place = end;
    add(`${number} 0 obj\n${writeEntries(own)}\n`);
    const stream = streams.get(number);
    if (stream) for (const part of ['stream\n', stream, '\nendstream\n']) add(part);
    add('endobj\n');
    return `${number} 1\n${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const table = end;
  add(`xref\n${places.join('')}trailer\n${writeEntries(trailerEntries)}\nstartxref\n${table}\n%%EOF\n`);
  const result = new Uint8Array(end);
  result.set(bytes);
  let at = bytes.length;
  for (const part of added) {
    result.set(part, at);
    at += part.length;
  }
  return result;
}

/** The objects of a file that the library has written, of which some may change. */
export class WrittenObjects {
  private readonly text: string;
  private readonly trailer: string;
  private readonly changed = new Map<number, Map<string, string>>();

  constructor(private readonly bytes: Uint8Array) {
    this.text = readBytes(bytes);
    this.trailer = this.text.slice(this.text.lastIndexOf('trailer'));
  }

  /** A number at the end of the file: that of an object, or how many there are. */
  numberIn(key: string): number {
    return Number(new RegExp(`/${key} (\\d+)`).exec(this.trailer)?.[1]);
  }
  /** What stands behind a reference, or the value itself. A reference to an object that is missing stands for nothing. */
  whole(value = ''): string {
    const number = referenceIn(value);
    return number === null ? value : findObject(this.text, number);
  }
  /** The entries of an object: what is set there changes it. */
  entriesOf(number: number): Map<string, string> {
    const entries = this.changed.get(number) ?? readEntries(objectIn(this.text, number));
    this.changed.set(number, entries);
    return entries;
  }
  set(number: number, entries: Map<string, string>): void {
    this.changed.set(number, entries);
  }
  write(entries?: readonly (readonly [key: string, value: string])[]): Uint8Array<ArrayBuffer> {
    return changeObjects(this.bytes, this.text, this.changed, entries);
  }
}
