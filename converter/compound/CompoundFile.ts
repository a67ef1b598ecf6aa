import { signOfLongWork } from '#pravik/common/base/signOfLife.ts';
import { tellOfPart } from '../package/partNames.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';

const signature = [0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1];
const headerSize = 512;
const entrySize = 128;
const noEntry = 0xffff_ffff;
/** Sector numbers from here on end a chain. */
const firstSpecialSector = 0xffff_fffa;

const EntryKind = { storage: 1, stream: 2, root: 5 } as const;

/** A folder or a stream of a compound file. */
export interface CompoundEntry {
  readonly name: string;
  readonly isFolder: boolean;
  /** The class that made a folder, in hexadecimal digits. */
  readonly classId: string;
  readonly children: readonly CompoundEntry[];
  /** How long a stream should be. */
  readonly length: number;
  /** The content of a stream, or how it begins; less than all where the file ends early. */
  read(most?: number): Uint8Array;
}

/** The container of older office files: folders and streams in chains of sectors. */
export class CompoundFile {
  readonly root: CompoundEntry;
  private readonly bytes: Uint8Array;
  private readonly view: DataView;
  private readonly sectorSize: number;
  private readonly smallSectorSize: number;
  private readonly smallStreamLimit: number;
  private readonly next: Uint32Array;
  private readonly smallNext: Uint32Array;
  private readonly directory: DataView;
  /** Holds all short streams; read once one of them is. */
  private smallStream: Uint8Array | undefined;
  private readonly log: (line: string) => void;

  static isCompound(bytes: Uint8Array): boolean {
    return signature.every((byte, index) => bytes[index] === byte);
  }

  /** @param log hears of streams that do not come to their end */
  constructor(bytes: Uint8Array, log: (line: string) => void = () => undefined) {
    this.log = log;
    if (!CompoundFile.isCompound(bytes) || bytes.length < headerSize) {
      throw new DamagedFileError('the file is no compound file');
    }
    this.bytes = bytes;
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    const { view } = this;
    this.sectorSize = view.getUint16(30, true) === 12 ? 4096 : 512;
    this.smallSectorSize = 64;
    this.smallStreamLimit = view.getUint32(56, true);
    this.next = this.readChains(this.tableSectors());
    this.smallNext = this.readTable(this.chain(view.getUint32(60, true), this.next));
    const directory = this.readSectors(this.chain(view.getUint32(48, true), this.next));
    this.directory = new DataView(directory.buffer, directory.byteOffset, directory.byteLength);
    if (directory.length < entrySize) throw new DamagedFileError('the compound file has no directory');
    this.root = this.entry(0, new Set([0]));
  }

  /** The entry at the end of a path of names, in any case of letters. */
  find(...path: readonly string[]): CompoundEntry | undefined {
    let found: CompoundEntry | undefined = this.root;
    for (const name of path) {
      const wanted = name.toLowerCase();
      found = found?.children.find((child) => child.name.toLowerCase() === wanted);
    }
    return found;
  }

  read(...path: readonly string[]): Uint8Array | undefined {
    const entry = this.find(...path);
    if (!entry || entry.isFolder) return undefined;
    const content = entry.read();
    if (content.length < entry.length) this.log(tellOfPart(entry.name, 'endsEarly'));
    return content;
  }

  /** The sectors that hold the table of chains. */
  private tableSectors(): number[] {
    const { view, sectorSize } = this;
    const count = view.getUint32(44, true);
    const sectors: number[] = [];
    const take = (at: number, amount: number): void => {
      for (let i = 0; i < amount && sectors.length < count; i++) {
        const sector = view.getUint32(at + i * 4, true);
        if (sector < firstSpecialSector) sectors.push(sector);
      }
    };
    take(76, 109);
    const seen = new Set<number>();
    const perSector = sectorSize / 4 - 1;
    let more = view.getUint32(68, true);
    while (more < firstSpecialSector && !seen.has(more)) {
      seen.add(more);
      const at = (more + 1) * sectorSize;
      if (at + sectorSize > this.bytes.length) break;
      take(at, perSector);
      more = view.getUint32(at + perSector * 4, true);
    }
    return sectors;
  }

  /** Which sector follows each. Where a file that was cut off has lost it, that is most likely the next one. */
  private readChains(sectors: readonly number[]): Uint32Array {
    const perSector = this.sectorSize / 4;
    return Uint32Array.from({ length: sectors.length * perSector }, (_, index) => {
      const at = (sectors[Math.floor(index / perSector)]! + 1) * this.sectorSize + (index % perSector) * 4;
      return at + 4 <= this.bytes.length ? this.view.getUint32(at, true) : index + 1;
    });
  }

  private readTable(sectors: readonly number[]): Uint32Array {
    const data = this.readSectors(sectors);
    const view = new DataView(data.buffer, data.byteOffset, data.byteLength);
    return Uint32Array.from({ length: data.length >> 2 }, (_, index) => view.getUint32(index * 4, true));
  }

  /** A damaged chain ends where it would begin anew or leave the file. */
  private chain(first: number, next: Uint32Array): number[] {
    const sectors: number[] = [];
    const seen = new Uint8Array(next.length);
    let sector = first;
    while (sector < next.length && !seen[sector]) {
      seen[sector] = 1;
      sectors.push(sector);
      sector = next[sector]!;
    }
    return sectors;
  }

  private readSectors(sectors: readonly number[]): Uint8Array<ArrayBuffer> {
    return this.join(sectors, this.bytes, this.sectorSize, this.sectorSize);
  }

  private join(
    sectors: readonly number[],
    source: Uint8Array,
    size: number,
    start: number,
    length = sectors.length * size,
  ): Uint8Array<ArrayBuffer> {
    const data = new Uint8Array(Math.min(length, sectors.length * size));
    let end = 0;
    for (let next = 0; next < sectors.length; ) {
      const first = next;
      // Those of photos are hundreds of thousands, and most follow each other.
      do next++;
      while (sectors[next] === sectors[next - 1]! + 1);
      const at = start + sectors[first]! * size;
      const room = data.length - first * size;
      if (room <= 0 || at >= source.length) continue;
      const content = source.subarray(at, at + Math.min((next - first) * size, room));
      data.set(content, first * size);
      end = first * size + content.length;
    }
    signOfLongWork();
    return data.subarray(0, end);
  }

  private entry(index: number, seen: Set<number>): CompoundEntry {
    const { directory } = this;
    const at = index * entrySize;
    const nameLength = Math.min(Math.max(directory.getUint16(at + 64, true) / 2 - 1, 0), 31);
    let name = '';
    for (let i = 0; i < nameLength; i++) name += String.fromCharCode(directory.getUint16(at + i * 2, true));
    const kind = directory.getUint8(at + 66);
    const isFolder = kind === EntryKind.storage || kind === EntryKind.root;
    const first = directory.getUint32(at + 116, true);
    const length = directory.getUint32(at + 120, true);
    let classId = '';
    for (let i = 0; i < 16; i++)
      classId += directory
        .getUint8(at + 80 + i)
        .toString(16)
        .padStart(2, '0');
    const children: CompoundEntry[] = [];
    if (isFolder) this.collect(directory.getUint32(at + 76, true), seen, children);
    return {
      name,
      isFolder,
      classId,
      children,
      length,
      read: (most = length) => {
        const wanted = Math.min(length, most);
        if (length < this.smallStreamLimit) {
          this.smallStream ??= this.readSectors(this.chain(directory.getUint32(116, true), this.next));
          return this.join(this.chain(first, this.smallNext), this.smallStream, this.smallSectorSize, 0, wanted);
        }
        return this.join(this.chain(first, this.next), this.bytes, this.sectorSize, this.sectorSize, wanted);
      },
    };
  }

  /** The entries of a folder form a tree: the lesser to the left, the greater to the right. */
  private collect(first: number, seen: Set<number>, into: CompoundEntry[]): void {
    const waiting = [first];
    while (waiting.length > 0) {
      const index = waiting.pop()!;
      if (index === noEntry || seen.has(index) || (index + 1) * entrySize > this.directory.byteLength) continue;
      seen.add(index);
      const at = index * entrySize;
      waiting.push(this.directory.getUint32(at + 68, true), this.directory.getUint32(at + 72, true));
      const kind = this.directory.getUint8(at + 66);
      if (kind === EntryKind.storage || kind === EntryKind.stream) into.push(this.entry(index, seen));
    }
  }
}
