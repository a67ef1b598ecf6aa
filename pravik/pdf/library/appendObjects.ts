import { readEntries, skipBlanks, streamOfPlaces, writeEntries } from './objectTexts.ts';
import { readBytes } from './readBytes.ts';

/** So much of the end of a file says where its last table stands. */
const endLength = 2000;
/** So much of a table's head and of what stands behind it is looked at. */
const headLength = 64;

/** The last table of a file. */
interface LastTable {
  /** Where it stands, as the file says it: some count from their head on, whatever is before that. */
  readonly told: number;
  readonly shift: number;
  readonly isStream: boolean;
  /** What it says of the file. */
  readonly entries: ReadonlyMap<string, string>;
}

function findTable(bytes: Uint8Array): LastTable | null {
  const end = readBytes(bytes.subarray(-endLength));
  const told = Number(/^startxref\s+(\d+)/.exec(end.slice(end.lastIndexOf('startxref')))?.[1] ?? Number.NaN);
  const head = readBytes(bytes.subarray(0, endLength)).indexOf('%PDF-');
  for (const shift of new Set([0, Math.max(0, head)])) {
    const start = told + shift;
    const [section] = /^\s*(?:xref|\d+\s+\d+\s+obj)/.exec(readBytes(bytes.subarray(start, start + headLength))) ?? [];
    if (!section) continue;
    const isStream = !section.endsWith('xref');
    const text = readBytes(bytes.subarray(start));
    const dictionary = isStream ? section.length : text.indexOf('trailer') + 'trailer'.length;
    return { told, shift, isStream, entries: readEntries(text.slice(skipBlanks(text, dictionary))) };
  }
  return null;
}

/** What the last table of a file says of it. */
export const entriesOfFile = (bytes: Uint8Array): ReadonlyMap<string, string> | null =>
  findTable(bytes)?.entries ?? null;

/**
 * Writes objects behind a file, which hold from then on: that is how PDF files are changed. Null for a file that doesn't say
 * where its objects are.
 */
export function appendObjects(
  bytes: Uint8Array,
  objects: ReadonlyMap<number, string>,
  own: ReadonlyMap<string, string> = new Map(),
): Uint8Array<ArrayBuffer> | null {
  const table = findTable(bytes);
  if (!table) return null;
  const { told, shift, isStream, entries } = table;
  const known = ['Root', 'Info', 'ID', 'Encrypt', 'Size'].flatMap((key): [string, string][] => {
    const value = own.get(key) ?? entries.get(key);
    return value === undefined ? [] : [[key, value]];
  });
  const now = new Map([...known, ['Prev', String(told)]]);
  let update = '\n';
  const rows = new Map<number, readonly number[]>();
  const place = (): number => bytes.length + update.length - shift;
  for (const [number, object] of objects) {
    rows.set(number, [1, place(), 0]);
    update += `${number} 0 obj\n${object}\nendobj\n`;
  }
  const start = place();
  if (isStream) {
    const number = Number(now.get('Size'));
    now.set('Size', String(number + 1));
    rows.set(number, [1, start, 0]);
    update += `${number} 0 obj\n${streamOfPlaces(rows, now)}\nendobj\n`;
  } else {
    const lines = Array.from(rows, ([number, [, at]]) => `${number} 1\n${String(at).padStart(10, '0')} 00000 n \n`);
    update += `xref\n${lines.join('')}trailer\n${writeEntries(now)}\n`;
  }
  update += `startxref\n${start}\n%%EOF\n`;
  const result = new Uint8Array(bytes.length + update.length);
  result.set(bytes);
  for (let at = 0; at < update.length; at++) result[bytes.length + at] = update.charCodeAt(at);
  return result;
}
