import { CompoundFile } from './CompoundFile.ts';
import { writeCompoundFile } from './writeCompoundFile.ts';

// A compound file tells at its end what lies where: one that was cut off seems to hold nothing. Programs write each stream
// in one piece, though, and those of documents are known by how they begin.

const mainStreams = ['WordDocument', 'Workbook', 'Book', 'PowerPoint Document', 'EncryptedPackage'];

const Text = { signature: 0xa5ec, flags: 10, start: 24, end: 28, size: 64, lengths: 76, listLength: 152, list: 154 };
const usesSecondTable = 0x200;
const isLocked = 0x100;
const pieceTable = 33;
const texts = 8;

type Streams = Record<string, Uint8Array>;

/** Where sectors begin, and numbers at places in the file. */
class Sectors {
  readonly view: DataView;
  private readonly size: number;

  constructor(readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    this.size = this.u16(30) === 12 ? 4096 : 512;
  }

  u16(at: number): number {
    return at + 2 <= this.bytes.length ? this.view.getUint16(at, true) : 0;
  }
  u32(at: number): number {
    return at + 4 <= this.bytes.length ? this.view.getUint32(at, true) : 0;
  }
  find(isWanted: (at: number) => boolean): number | undefined {
    for (let at = this.size; at < this.bytes.length; at += this.size) if (isWanted(at)) return at;
    return undefined;
  }
  from(at: number | undefined, length?: number): Uint8Array {
    return at === undefined
      ? new Uint8Array(0)
      : this.bytes.subarray(at, length === undefined ? undefined : at + length);
  }
}

interface Piece {
  readonly at: number;
  readonly length: number;
  readonly isWide: boolean;
}

/** Letters of one byte and of two stand behind one another where a text was saved in haste. */
function piecesOf(main: Uint8Array, start: number, end: number, letters: number): Piece[] {
  const size = end - start;
  const isWide = Math.abs(size - 2 * letters) < 4;
  if (isWide || Math.abs(size - letters) < 4) return [{ at: start, length: isWide ? size >> 1 : size, isWide }];
  const text = new TextDecoder('latin1').decode(main.subarray(start, end));
  return Array.from(text.matchAll(/(?:[^\0]\0){8,}|[^\0]{8,}?(?=(?:[^\0]\0){8}|\0|$)/g), ({ 0: part, index }) => {
    const hasTwo = part[1] === '\0';
    return { at: start + index, length: hasTwo ? part.length >> 1 : part.length, isWide: hasTwo };
  });
}

/** A text that has lost the list of its pieces gets one that leads from its first letter to the last. */
function withPieces(file: Sectors, at: number, main: Uint8Array): { main: Uint8Array; tables: Uint8Array } {
  const lengths = Array.from({ length: texts }, (_, text) => file.u32(at + Text.lengths + 4 * text));
  const letters = lengths.reduce((sum, length) => sum + length, 0);
  const end = file.u32(at + Text.end);
  const pieces = piecesOf(main, file.u32(at + Text.start), end, letters).filter((piece) => piece.at < main.length);
  const size = 12 * pieces.length + 4;
  const tables = new Uint8Array(5 + size);
  const view = new DataView(tables.buffer);
  view.setUint8(0, 2);
  view.setUint32(1, size, true);
  let length = 0;
  for (const [index, piece] of pieces.entries()) {
    length += Math.min(piece.length, (main.length - piece.at) >> (piece.isWide ? 1 : 0));
    view.setUint32(9 + 4 * index, length, true);
    const record = 9 + 4 * pieces.length + 8 * index;
    view.setUint32(record + 2, piece.isWide ? piece.at : (piece.at * 2) | 0x4000_0000, true);
  }
  // Nothing else that the file names is there.
  const own = main.slice();
  own.fill(0, Text.list, Text.list + 8 * file.u16(at + Text.listLength));
  const list = new DataView(own.buffer);
  list.setUint32(Text.list + 8 * pieceTable + 4, tables.length, true);
  for (let text = 0; text < texts; text++) list.setUint32(Text.lengths + 4 * text, text ? 0 : length, true);
  return { main: own, tables };
}

function findText(file: Sectors): Streams | undefined {
  const at = file.find((place) => file.u16(place) === Text.signature && file.u16(place + 2) >= 0xc0);
  if (at === undefined) return undefined;
  const main = file.from(at, file.u32(at + Text.size) || undefined);
  const name = file.u16(at + Text.flags) & usesSecondTable ? '1Table' : '0Table';
  const entry = at + Text.list + 8 * pieceTable;
  const [pieces, length] = [file.u32(entry), file.u32(entry + 4)];
  const tables = file.find((place) => {
    let own = place + pieces;
    const end = own + length;
    while (own < end && file.bytes[own] === 1) own += 3 + file.u16(own + 1);
    const size = file.u32(own + 1);
    return file.bytes[own] === 2 && size % 12 === 4 && own + 5 + size === end && file.u32(own + 5) === 0;
  });
  if (tables === undefined && !(file.u16(at + Text.flags) & isLocked)) {
    const plain = withPieces(file, at, main);
    return { WordDocument: plain.main, [name]: plain.tables };
  }
  // Pictures begin with the length of what says how they look.
  const data = file.find((place) => file.u16(place + 4) === 0x44 && [0x64, 0x66].includes(file.u16(place + 6)));
  return { WordDocument: main, [name]: file.from(tables), Data: file.from(data) };
}

function findWorkbook(file: Sectors): Streams | undefined {
  const at = file.find((place) => file.u32(place) === 0x0010_0809 && file.u32(place + 4) === 0x0005_0600);
  return at === undefined ? undefined : { Workbook: file.from(at) };
}

function findPresentation(file: Sectors): Streams | undefined {
  const at = file.find((place) => file.u32(place) === 0x03e8_000f);
  if (at === undefined) return undefined;
  const isPicture = (kind: number): boolean => (kind >= 0xf01a && kind <= 0xf01f) || kind === 0xf029;
  const pictures = file.find((place) => (file.u16(place) & 15) === 0 && isPicture(file.u16(place + 2)));
  return { 'PowerPoint Document': file.from(at), Pictures: file.from(pictures) };
}

/** A sound file with what is left of one that has lost the list of its streams; nothing for any other. */
export function salvageCompound(bytes: Uint8Array): Uint8Array | undefined {
  if (!CompoundFile.isCompound(bytes)) return undefined;
  try {
    const file = new CompoundFile(bytes);
    if (mainStreams.some((name) => file.find(name))) return undefined;
  } catch {
    // It has no list at all.
  }
  const sectors = new Sectors(bytes);
  const streams = findText(sectors) ?? findPresentation(sectors) ?? findWorkbook(sectors);
  return streams && writeCompoundFile(streams);
}
