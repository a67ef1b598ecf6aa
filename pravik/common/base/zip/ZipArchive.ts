import { signOfLongWork } from '../signOfLife.ts';
import { crc32 } from './crc32.ts';
import { packBytes } from './packBytes.ts';
import { deflated, shareBytes, stored, UnpackBudget, unpackEntry, unpackStart } from './unpackEntry.ts';

const localSignature = 0x04034b50;
const centralSignature = 0x02014b50;
const endSignature = 0x06054b50;
const end64Signature = 0x06064b50;
const end64LocatorSignature = 0x07064b50;
const utf8Flag = 0x800;
const encryptedFlag = 1;
const descriptorFlag = 8;

/** Files that are packed already: packing them again takes time and gains nothing. */
const isPacked = /\.(jpe?g|png|gif|zip|docx|xlsx|pptx|mp[34]|m4[av]|wdp)$/i;

const strictUtf8 = new TextDecoder('utf-8', { fatal: true });
const latin1 = new TextDecoder('latin1');
const encoder = new TextEncoder();

/** An entry as it travels: its packed bytes with what the directory says of them. */
interface Entry {
  name: string;
  flags: number;
  method: number;
  time: number;
  date: number;
  crc: number;
  size: number;
  packed: Uint8Array;
  attributes: number;
}

function readName(bytes: Uint8Array): string {
  try {
    return strictUtf8.decode(bytes);
  } catch {
    return latin1.decode(bytes);
  }
}

/**
 * A ZIP archive in memory, to read, change and write back. Entries that nobody changes keep their packed bytes. What the
 * archive says of itself is checked against the bytes that are there before any memory is taken for it.
 */
export class ZipArchive {
  private readonly entries = new Map<string, Entry>();
  /** Part names are compared without regard to case: the names of all entries by their small letters. */
  private smallNames: Map<string, string> | null = null;
  private readonly budget = new UnpackBudget();
  /** The entries that were unpacked before. */
  private readonly counted = new Set<Entry>();
  /** Whether the archive came with several entries of one name. The last counts here, others may take the first. */
  hasDoubles = false;

  /** The names of all entries, in the archive's order. */
  get files(): string[] {
    return [...this.entries.keys()];
  }

  /** Opens an archive; null for bytes that are none. Spare bytes may follow it. */
  static open(bytes: Uint8Array): ZipArchive | null {
    const archive = new ZipArchive();
    return archive.readDirectory(bytes) && !archive.isSwelling ? archive : null;
  }

  /** Whether the list of entries at the end of an archive is there, and right. */
  static hasDirectory(bytes: Uint8Array): boolean {
    return new ZipArchive().readDirectory(bytes);
  }

  private get isSwelling(): boolean {
    return shareBytes(
      Array.from(this.entries.values(), ({ packed }) => ({ start: packed.byteOffset, length: packed.length })),
    );
  }

  private readDirectory(bytes: Uint8Array): boolean {
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    let end = bytes.length - 22;
    while (end >= 0 && !(bytes[end] === 0x50 && view.getUint32(end, true) === endSignature)) end--;
    if (end < 0) return false;
    let count = view.getUint16(end + 10, true);
    let at = view.getUint32(end + 16, true);
    let directoryEnd = at + view.getUint32(end + 12, true);
    const locator = end - 20;
    if (locator >= 0 && view.getUint32(locator, true) === end64LocatorSignature) {
      const end64 = Number(view.getBigUint64(locator + 8, true));
      if (end64 + 56 <= bytes.length && view.getUint32(end64, true) === end64Signature) {
        count = Number(view.getBigUint64(end64 + 32, true));
        at = Number(view.getBigUint64(end64 + 48, true));
        directoryEnd = at + Number(view.getBigUint64(end64 + 40, true));
      }
    }
    // Something may stand before the archive: then all its positions count from behind that.
    const shift =
      directoryEnd <= end && view.getUint32(Math.min(at, end), true) !== centralSignature ? end - directoryEnd : 0;
    // Where another archive stands before it, this is one that was put into that, whose own end is missing.
    if (shift > 0 && view.getUint32(0, true) === localSignature) return false;
    at += shift;
    for (let i = 0; i < count; i++) {
      if (at + 46 > bytes.length || view.getUint32(at, true) !== centralSignature) return false;
      const nameLength = view.getUint16(at + 28, true);
      const extraLength = view.getUint16(at + 30, true);
      const entry = this.readEntry(bytes, view, at, nameLength, extraLength, shift);
      if (!entry) return false;
      this.hasDoubles ||= this.entries.has(entry.name);
      this.entries.set(entry.name, entry);
      at += 46 + nameLength + extraLength + view.getUint16(at + 32, true);
    }
    return true;
  }

  private readEntry(
    bytes: Uint8Array,
    view: DataView,
    at: number,
    nameLength: number,
    extraLength: number,
    shift: number,
  ): Entry | null {
    const nameAt = at + 46;
    if (nameAt + nameLength + extraLength > bytes.length) return null;
    let packedSize = view.getUint32(at + 20, true);
    let size = view.getUint32(at + 24, true);
    let local = view.getUint32(at + 42, true);
    // Values too large for 32 bits stand in an extra field, in this order.
    for (let extra = nameAt + nameLength; extra + 4 <= nameAt + nameLength + extraLength; ) {
      const fieldEnd = extra + 4 + view.getUint16(extra + 2, true);
      if (view.getUint16(extra, true) === 1) {
        let value = extra + 4;
        const next = (): number => {
          value += 8;
          return value <= Math.min(fieldEnd, bytes.length) ? Number(view.getBigUint64(value - 8, true)) : Number.NaN;
        };
        if (size === 0xffffffff) size = next();
        if (packedSize === 0xffffffff) packedSize = next();
        if (local === 0xffffffff) local = next();
      }
      extra = fieldEnd;
    }
    local += shift;
    if (!(local + 30 <= bytes.length) || view.getUint32(local, true) !== localSignature) return null;
    const dataAt = local + 30 + view.getUint16(local + 26, true) + view.getUint16(local + 28, true);
    if (!(dataAt + packedSize <= bytes.length)) return null;
    return {
      name: readName(bytes.subarray(nameAt, nameAt + nameLength)).replaceAll('\\', '/'),
      flags: view.getUint16(at + 8, true),
      method: view.getUint16(at + 10, true),
      time: view.getUint16(at + 12, true),
      date: view.getUint16(at + 14, true),
      crc: view.getUint32(at + 16, true),
      size,
      packed: bytes.subarray(dataAt, dataAt + packedSize),
      attributes: view.getUint32(at + 38, true),
    };
  }

  private find(name: string): Entry | undefined {
    const exact = this.entries.get(name);
    if (exact) return exact;
    // The first of several names counts.
    this.smallNames ??= new Map(this.files.reverse().map((one) => [one.toLowerCase(), one]));
    return this.entries.get(this.smallNames.get(name.toLowerCase()) ?? name);
  }

  has(name: string): boolean {
    return this.find(name) !== undefined;
  }

  /** The bytes of an entry, on request for reading alone; null when there is none of that name. A damaged entry throws. */
  getFile(name: string, isShared = false): Uint8Array | null {
    const entry = this.find(name);
    if (!entry) return null;
    if (entry.flags & encryptedFlag) throw new Error(`${name} is encrypted`);
    if (!this.counted.has(entry)) {
      if (!this.budget.take(entry.size)) throw new Error(`${name} is damaged: the archive would grow too large`);
      this.counted.add(entry);
    }
    return unpackEntry(entry, isShared);
  }

  /** The same for who takes of a damaged entry what is left of it. */
  getRest(name: string, isShared = false): Uint8Array | null {
    try {
      return this.getFile(name, isShared);
    } catch (error) {
      const entry = this.find(name)!;
      const isReadable = entry.method === deflated && this.counted.has(entry);
      // Damage can make more of it than there was.
      const rest = isReadable ? unpackStart(entry.packed, new UnpackBudget(2 * entry.size + 65_536)) : null;
      if (!rest || rest.length === 0) throw error;
      return rest;
    }
  }

  /** Whether the bytes of an entry are those that were packed, as far as the archive tells. */
  isIntact(name: string, bytes: Uint8Array): boolean {
    const crc = this.find(name)?.crc;
    // Some writers leave the sum out.
    return !crc || crc === crc32(bytes);
  }

  /** Adds or replaces an entry. */
  addFile(name: string, bytes: Uint8Array): void {
    const known = this.find(name);
    if (!known) this.smallNames?.set(name.toLowerCase(), name);
    const isStored = isPacked.test(name);
    this.put(known?.name ?? name, bytes, isStored ? stored : deflated, isStored ? bytes.slice() : packBytes(bytes));
  }

  /** Adds an entry as it is, for who reads the archive at once. The bytes must stay as they are. */
  addPlain(name: string, bytes: Uint8Array): void {
    const known = this.find(name);
    if (!known) this.smallNames?.set(name.toLowerCase(), name);
    this.put(known?.name ?? name, bytes, stored, bytes);
  }

  /** Packs what was added as it is. */
  packPlain(): void {
    for (const { name, method, packed } of this.entries.values())
      if (method === stored && !isPacked.test(name)) this.put(name, packed, deflated, packBytes(packed));
  }

  private put(name: string, bytes: Uint8Array, method: number, packed: Uint8Array): void {
    signOfLongWork();
    this.entries.set(name, {
      name,
      flags: utf8Flag,
      method,
      time: 0,
      // The first day that the format knows: the same content gives the same archive.
      date: 0x21,
      crc: crc32(bytes),
      size: bytes.length,
      packed,
      attributes: 0,
    });
  }

  removeFile(name: string): void {
    const entry = this.find(name);
    if (!entry) return;
    this.entries.delete(entry.name);
    this.smallNames = null;
  }

  /** The whole archive. */
  save(): Uint8Array<ArrayBuffer> {
    const list = [...this.entries.values()].map((entry) => ({ entry, name: encoder.encode(entry.name) }));
    const sizes = list.reduce((sum, { entry, name }) => sum + 76 + 2 * name.length + entry.packed.length, 22);
    const bytes = new Uint8Array(sizes);
    const view = new DataView(bytes.buffer);
    let at = 0;
    /** What the local header and the directory have in common, from the needed version on. */
    const writeShared = (entry: Entry, nameLength: number): void => {
      view.setUint16(at, 20, true);
      // Sizes are known here, so none follows the data; names are written in UTF-8.
      view.setUint16(at + 2, (entry.flags & ~descriptorFlag) | utf8Flag, true);
      view.setUint16(at + 4, entry.method, true);
      view.setUint16(at + 6, entry.time, true);
      view.setUint16(at + 8, entry.date, true);
      view.setUint32(at + 10, entry.crc, true);
      view.setUint32(at + 14, entry.packed.length, true);
      view.setUint32(at + 18, entry.size, true);
      view.setUint16(at + 22, nameLength, true);
      at += 26;
    };
    const starts = list.map(({ entry, name }) => {
      signOfLongWork();
      const start = at;
      view.setUint32(at, localSignature, true);
      at += 4;
      writeShared(entry, name.length);
      bytes.set(name, at);
      bytes.set(entry.packed, at + name.length);
      at += name.length + entry.packed.length;
      return start;
    });
    const directoryAt = at;
    list.forEach(({ entry, name }, index) => {
      view.setUint32(at, centralSignature, true);
      view.setUint16(at + 4, 20, true);
      at += 6;
      writeShared(entry, name.length);
      view.setUint32(at + 6, entry.attributes, true);
      view.setUint32(at + 10, starts[index]!, true);
      bytes.set(name, at + 14);
      at += 14 + name.length;
    });
    view.setUint32(at, endSignature, true);
    view.setUint16(at + 8, list.length, true);
    view.setUint16(at + 10, list.length, true);
    view.setUint32(at + 12, at - directoryAt, true);
    view.setUint32(at + 16, directoryAt, true);
    return bytes;
  }
}

/** The archive as engine code asks for it: made empty, then opened on bytes or created. */
export class ZLib {
  private archive: ZipArchive | null = null;

  /** False for bytes that are no archive. */
  open(bytes: Uint8Array): boolean {
    this.archive = ZipArchive.open(bytes);
    return this.archive !== null;
  }

  create(): boolean {
    this.archive = new ZipArchive();
    return true;
  }

  get files(): string[] {
    return this.archive?.files ?? [];
  }

  getFile(name: string): Uint8Array | null {
    return this.archive?.getFile(name) ?? null;
  }

  addFile(name: string, bytes: Uint8Array): void {
    this.archive?.addFile(name, bytes);
  }

  removeFile(name: string): void {
    this.archive?.removeFile(name);
  }

  save(): Uint8Array<ArrayBuffer> | null {
    return this.archive?.save() ?? null;
  }

  close(): void {
    this.archive = null;
  }
}
