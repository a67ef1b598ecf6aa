// The objects of a PDF file as its text has them. The library can't write all of them: some are added at the end of what it has
// made, which is how PDF files are changed.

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

export const writeEntries = (entries: ReadonlyMap<string, string>): string =>
  `<<${Array.from(entries, ([key, value]) => `/${key} ${value}`).join(' ')}>>`;

/** The number of the object that a reference leads to; null where it is none. */
export const referenceIn = (text: string | undefined): number | null =>
  Number(/^(\d+)\s+\d+\s+R$/.exec(text ?? '')?.[1] ?? 0) || null;

/** Any text, letter by letter in its number. */
export const writeText = (text: string): string =>
  `<FEFF${Array.from({ length: text.length }, (_, at) => text.charCodeAt(at).toString(16).padStart(4, '0')).join('')}>`;

/** The text of an object: a dictionary, a list, or whatever it is. */
export function objectIn(text: string, number: number): string {
  const start = new RegExp(`(?:^|[\\r\\n])${number} 0 obj\\s*`).exec(text);
  if (!start) throw new Error('an object of the file is missing');
  const at = start.index + start[0].length;
  return text.slice(at, endOf(text, at));
}

/** Adds objects at the end of a file, which hold from then on, and entries that lead to them. */
export function changeObjects(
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
