/*
 * Reads the directory of a ZIP package and builds a new package in which some entries are
 * replaced, without unpacking the others. readEntries checks the package as a whole and yields
 * entries that hold offsets into the given bytes, so the later functions need those same bytes,
 * unchanged. packedContent and readContent follow the offset to the data, while replaceEntries
 * copies or rewrites each entry and then writes a new directory with new offsets.
 */
import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { crc32 } from '#pravik/common/base/zip/crc32.ts';
import { packBytes } from '#pravik/common/base/zip/packBytes.ts';
import { deflated, shareBytes, UnpackBudget, unpackEntry } from '#pravik/common/base/zip/unpackEntry.ts';

const SIG_LOCAL = 0x04034b50;
const SIG_CENTRAL = 0x02014b50;
const SIG_EOCD = 0x06054b50;
const SIG_EOCD64 = 0x06064b50;
const SIG_LOCATOR64 = 0x07064b50;

/**
 * The fixed part of each record in bytes; names, extra fields and comments come on top.
 */
const endLength = 22;
const locatorLength = 20;
const end64Length = 56;
const centralLength = 46;
const localLength = 30;
/**
 * The most that the 16-bit length of the archive's comment can tell.
 */
const longestComment = 65_535;
const encryptedFlag = 1;
const utf8Flag = 0x800;

const decoder = new TextDecoder();
const encoder = new TextEncoder();

/** An entry of a package as its central directory gives it. */
export interface PackageEntry {
  name: string;
  flags: number;
  method: number;
  time: number;
  date: number;
  crc: number;
  csize: number;
  size: number;
  /** Where the local header stands. */
  local: number;
  /** Where the entry of the central directory stands, and its length. */
  central: number;
  centralLength: number;
}

/** What takes an entry's place in a package. */
export interface NewEntry {
  name: string;
  content: Uint8Array;
}

/** The entry that a relationship of a part points at, by its full name in lower case. */
export function resolveTarget(relationshipsName: string, target: string): string {
  const base = `http://package/${relationshipsName.replace(/(?:^|\/)_rels\/[^/]*$/, '/')}`;
  try {
    // For _rels/.rels the base ends in two slashes, so one is still left after the slice and has
    // to be stripped.
    return decodeURIComponent(new URL(target, base).pathname.slice(1)).replace(/^\/+/, '').toLowerCase();
  } catch {
    // A target that is no valid URL or holds a broken percent escape ends here instead of
    // throwing.
    return '';
  }
}

const viewOf = (bytes: Uint8Array): DataView => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

function findEnd(view: DataView): number | undefined {
  // The search runs backwards, since a comment of unknown length may follow the record. With fewer
  // than 22 bytes this is negative and the loop never runs.
  const last = view.byteLength - endLength;
  for (let at = last; at >= Math.max(0, last - longestComment); at--) {
    if (view.getUint32(at, true) === SIG_EOCD) return at;
  }
  return undefined;
}

/** Whether an end for larger archives stands before the usual one, and tells of another directory. */
function hasOtherEnd(view: DataView, end: number): boolean {
  // The locator has a fixed length and stands directly before the usual end.
  const locator = end - locatorLength;
  if (locator < 0 || view.getUint32(locator, true) !== SIG_LOCATOR64) return false;
  const end64 = Number(view.getBigUint64(locator + 8, true));
  if (end64 + end64Length > view.byteLength || view.getUint32(end64, true) !== SIG_EOCD64) return false;
  // Compares the number of entries and the directory's offset. Where both agree, the usual end can
  // be used.
  return (
    view.getBigUint64(end64 + 32, true) !== BigInt(view.getUint16(end + 10, true)) ||
    view.getBigUint64(end64 + 48, true) !== BigInt(view.getUint32(end + 16, true))
  );
}

/** The entries of a package, or nothing when it cannot be read whole: Zip64, encrypted, damaged or made to swell. */
export function readEntries(bytes: Uint8Array): PackageEntry[] | undefined {
  const view = viewOf(bytes);
  const end = findEnd(view);
  if (end === undefined || hasOtherEnd(view, end)) return undefined;
  const count = view.getUint16(end + 10, true);
  let at = view.getUint32(end + 16, true);
  // These highest values mean that the real number stands in a Zip64 record.
  if (count === 0xffff || at === 0xffffffff) return undefined;
  const entries: PackageEntry[] = [];
  const budget = new UnpackBudget();
  for (let i = 0; i < count; i++) {
    if (at + centralLength > bytes.length || view.getUint32(at, true) !== SIG_CENTRAL) return undefined;
    const nameLength = view.getUint16(at + 28, true);
    // Also the step to the next entry: word/document.xml without extra field or comment takes 46 +
    // 17 = 63 bytes.
    const length = centralLength + nameLength + view.getUint16(at + 30, true) + view.getUint16(at + 32, true);
    const entry: PackageEntry = {
      name: decoder.decode(bytes.subarray(at + centralLength, at + centralLength + nameLength)),
      flags: view.getUint16(at + 8, true),
      method: view.getUint16(at + 10, true),
      time: view.getUint16(at + 12, true),
      date: view.getUint16(at + 14, true),
      crc: view.getUint32(at + 16, true),
      csize: view.getUint32(at + 20, true),
      size: view.getUint32(at + 24, true),
      local: view.getUint32(at + 42, true),
      central: at,
      centralLength: length,
    };
    if (entry.csize === 0xffffffff || entry.size === 0xffffffff || entry.local === 0xffffffff) return undefined;
    if (entry.flags & encryptedFlag || !budget.take(entry.size)) return undefined;
    entries.push(entry);
    at += length;
  }
  // The ranges start at the local headers but count only the packed bytes, so entries that merely
  // adjoin do not overlap.
  return shareBytes(entries.map(({ local, csize }) => ({ start: local, length: csize }))) ? undefined : entries;
}

/** The content of an entry as it is packed; throws when it is damaged. */
export function packedContent(bytes: Uint8Array, { name, csize, local }: PackageEntry): Uint8Array {
  const view = viewOf(bytes);
  const isThere = local + localLength <= bytes.length && view.getUint32(local, true) === SIG_LOCAL;
  // The lengths come from the local header, whose extra field may differ from the one in the
  // directory.
  const start = isThere
    ? local + localLength + view.getUint16(local + 26, true) + view.getUint16(local + 28, true)
    : bytes.length + 1;
  // A missing header has put the start past the end, so that even an entry of 0 packed bytes fails
  // here.
  if (start + csize > bytes.length) throw new Error(`${name} is damaged`);
  // A view into the package, not a copy.
  return bytes.subarray(start, start + csize);
}

/** The content of an entry; throws when it is damaged. */
export function readContent(bytes: Uint8Array, entry: PackageEntry): Uint8Array {
  const { name, method, size } = entry;
  return unpackEntry({ name, method, size, packed: packedContent(bytes, entry) });
}

/**
 * Keeps only time and date of the old entry; its extra field and comment are dropped. The local
 * offset in the central header stays 0 until replaceEntries knows it.
 */
function writeHeaders(entry: PackageEntry, { name, content }: NewEntry): { local: Uint8Array[]; central: Uint8Array } {
  const nameBytes = encoder.encode(name);
  const packed = packBytes(content);
  const local = new Uint8Array(localLength + nameBytes.length);
  const central = new Uint8Array(centralLength + nameBytes.length);
  // Both headers hold these fields in the same order, from byte 4 in the local one and from byte 6
  // in the central one, which has a further version field before them.
  const writeShared = (view: DataView, at: number): void => {
    view.setUint16(at, 20, true);
    // Replaces the old flags, including one that announces a data descriptor: sizes and checksum
    // stand in the header itself.
    view.setUint16(at + 2, utf8Flag, true);
    view.setUint16(at + 4, deflated, true);
    view.setUint16(at + 6, entry.time, true);
    view.setUint16(at + 8, entry.date, true);
    view.setUint32(at + 10, crc32(content), true);
    view.setUint32(at + 14, packed.length, true);
    view.setUint32(at + 18, content.length, true);
    view.setUint16(at + 22, nameBytes.length, true);
  };
  viewOf(local).setUint32(0, SIG_LOCAL, true);
  writeShared(viewOf(local), 4);
  local.set(nameBytes, localLength);
  viewOf(central).setUint32(0, SIG_CENTRAL, true);
  viewOf(central).setUint16(4, 20, true);
  writeShared(viewOf(central), 6);
  central.set(nameBytes, centralLength);
  return { local: [local, packed], central };
}

/**
 * The package with some of its entries replaced. All others are copied as they stand, from their local header to
 * whatever follows their data.
 */
export function replaceEntries(
  bytes: Uint8Array,
  entries: readonly PackageEntry[],
  changes: ReadonlyMap<PackageEntry, NewEntry>,
): Uint8Array {
  // Needs the complete list from readEntries: an entry left out would be missing from the new
  // directory.
  const directory = Math.min(...entries.map((entry) => entry.central));
  const starts = [...new Set(entries.map((entry) => entry.local)), directory].sort((a, b) => a - b);
  // An entry reaches to the next start. With headers at 0, 100 and 250 and the directory at 400,
  // the second covers 100 to 250, including a data descriptor. Sorting matters, as the directory
  // may list entries in another order.
  const endOf = new Map(starts.map((start, index) => [start, starts[index + 1] ?? start]));

  const pieces: Uint8Array[] = [];
  const centrals: Uint8Array[] = [];
  let length = 0;
  const add = (piece: Uint8Array): void => {
    pieces.push(piece);
    length += piece.length;
  };
  for (const entry of entries) {
    const change = changes.get(entry);
    const made = change && writeHeaders(entry, change);
    // A copy, because the next step writes into it and the input must stay as it is.
    const central = made?.central ?? bytes.slice(entry.central, entry.central + entry.centralLength);
    // Must come before the entry's pieces are added: until then, length is where its local header
    // will stand.
    viewOf(central).setUint32(42, length, true);
    centrals.push(central);
    for (const piece of made?.local ?? [bytes.subarray(entry.local, endOf.get(entry.local))]) add(piece);
  }
  const directoryAt = length;
  for (const central of centrals) add(central);
  // Keeps the archive's comment and the number of entries, which a replacement does not change.
  // Whatever stood between directory and end is left out.
  const end = bytes.slice(findEnd(viewOf(bytes)));
  viewOf(end).setUint32(12, length - directoryAt, true);
  viewOf(end).setUint32(16, directoryAt, true);
  add(end);

  return joinBytes(pieces);
}
