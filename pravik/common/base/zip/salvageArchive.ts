import { crc32 } from './crc32.ts';
import { deflated, UnpackBudget, unpackStart } from './unpackEntry.ts';
import { ZipArchive } from './ZipArchive.ts';

// An archive tells at its end what it holds. Where that end is missing, as after a download that broke off, or wrong, each
// entry still has a head of its own, and what was packed can be unpacked as far as it goes.

const headSignature = 0x04034b50;
const directorySignature = 0x02014b50;
const descriptorSignature = 0x08074b50;
const headLength = 30;
const encryptedFlag = 1;

interface Marks {
  /** Where heads of entries stand. */
  readonly heads: readonly number[];
  /** Where heads stand, and the list of all entries. */
  readonly borders: readonly number[];
  /** Where the bytes of entries end whose heads do not tell, and what they add up to, by where they begin. */
  readonly ends: ReadonlyMap<number, { end: number; sum: number }>;
}

const viewOf = (bytes: Uint8Array): DataView => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

function findMarks(bytes: Uint8Array): Marks {
  const view = viewOf(bytes);
  const heads: number[] = [];
  const borders: number[] = [];
  const ends = new Map<number, { end: number; sum: number }>();
  /** Behind such an entry stand its sum and its length; before them there may be a mark, or not. */
  const noteEnd = (end: number, told: number): void => {
    if (told < 0) return;
    const start = end - view.getUint32(told + 4, true);
    if (start > 0 && !ends.has(start)) ends.set(start, { end, sum: view.getUint32(told, true) });
  };
  for (let at = bytes.indexOf(0x50); at >= 0 && at + 16 <= bytes.length; at = bytes.indexOf(0x50, at + 1)) {
    const signature = view.getUint32(at, true);
    if (signature === headSignature && at + headLength <= bytes.length) heads.push(at);
    if (signature === descriptorSignature) noteEnd(at, at + 4);
    if (signature !== headSignature && signature !== directorySignature) continue;
    borders.push(at);
    noteEnd(at - 12, at - 12);
  }
  return { heads, borders, ends };
}

const isArchive = (bytes: Uint8Array): boolean =>
  bytes.length > headLength && viewOf(bytes).getUint32(0, true) === headSignature;

const nameAt = (bytes: Uint8Array, head: number): string => {
  const start = head + headLength;
  return new TextDecoder().decode(bytes.subarray(start, start + viewOf(bytes).getUint16(head + 26, true)));
};

/** The names of entries as their heads tell them, whatever the end of the archive says. */
export const namesOfHeads = (bytes: Uint8Array): string[] =>
  isArchive(bytes) ? findMarks(bytes).heads.map((head) => nameAt(bytes, head)) : [];

export interface Salvaged {
  readonly archive: ZipArchive;
  /** The entries of which only a part is left. */
  readonly damaged: readonly string[];
}

/** What is left of an archive whose end is missing or wrong. Null for one that can be read, and where nothing is left. */
export function salvageArchive(bytes: Uint8Array): Salvaged | null {
  if (!isArchive(bytes) || ZipArchive.hasDirectory(bytes)) return null;
  const view = viewOf(bytes);
  const { heads, borders, ends } = findMarks(bytes);
  const archive = new ZipArchive();
  const damaged: string[] = [];
  const budget = new UnpackBudget();
  let [last, border] = [0, 0];
  for (const head of heads) {
    // Archives within the archive have heads, too.
    if (head < last) continue;
    const name = nameAt(bytes, head);
    const start = head + headLength + view.getUint16(head + 26, true) + view.getUint16(head + 28, true);
    while (border < borders.length && borders[border]! < start) border++;
    const next = borders[border] ?? bytes.length;
    const told = start + view.getUint32(head + 18, true);
    const isTold = told > start && (told === next || told === bytes.length || isBorder(view, told));
    const isPacked = view.getUint16(head + 8, true) === deflated;
    // What isn't packed may be an archive of its own, with heads that belong to nobody else.
    const rest = !isPacked && told > bytes.length ? bytes.length : next;
    const end = isTold ? told : (ends.get(start)?.end ?? rest);
    last = Math.max(start, end);
    const isEncrypted = (view.getUint16(head + 6, true) & encryptedFlag) !== 0;
    if (!name || name.endsWith('/') || isEncrypted || end <= start || archive.has(name)) continue;
    const packed = bytes.subarray(start, end);
    const content = isPacked ? unpackStart(packed, budget) : budget.take(packed.length) ? packed : null;
    if (!content) return null;
    // Where the head tells no sum, it stands behind the bytes.
    const sum = view.getUint32(head + 14, true) || ends.get(start)?.sum;
    if (sum !== crc32(content)) damaged.push(name);
    if (content.length > 0) archive.addPlain(name, content);
  }
  return archive.files.length > 0 ? { archive, damaged } : null;
}

const isBorder = (view: DataView, at: number): boolean =>
  at + 4 <= view.byteLength &&
  [headSignature, directorySignature, descriptorSignature].includes(view.getUint32(at, true));
