import { writeCompoundFile } from '../../compound/writeCompoundFile.ts';
import { Table } from '../FileInformation.ts';

type Run = readonly [length: number, properties: readonly number[]];

/** What a file says. */
export interface Source {
  /** Letters of one byte, then letters of two. */
  text: readonly [narrow: string, wide?: string];
  letters?: readonly Run[];
  paragraphs?: readonly Run[];
  tables?: Readonly<Record<number, readonly number[]>>;
  flags?: number;
  /** The lengths of the texts in their order; without them all is the main one. */
  lengths?: readonly number[];
}

export const u16 = (...values: readonly number[]): number[] =>
  values.flatMap((value) => [value & 255, (value >> 8) & 255]);
export const u32 = (...values: readonly number[]): number[] => values.flatMap((value) => u16(value, value >>> 16));
/** A property as it stands in the lists of formats. */
export const set = (code: number, ...value: readonly number[]): number[] => [...u16(code), ...value];
export const wideText = (text: string): number[] =>
  u16(text.length, ...Array.from(text, (letter) => letter.charCodeAt(0)));

const textAt = 1024;
const pageSize = 512;

/** The streams of a file with a text, its formats and some tables. */
export function streams({ text: [narrow, wide = ''], letters, paragraphs, tables = {}, flags = 0, lengths }: Source) {
  const length = narrow.length + wide.length;
  const byteOf = (place: number): number => textAt + place + Math.max(place - narrow.length, 0);
  const firstPage = Math.ceil(byteOf(length) / pageSize);
  const main = new Uint8Array((firstPage + 2) * pageSize);
  const put = (at: number, bytes: readonly number[]): void => main.set(bytes, at);
  put(0, u16(0xa5ec, 0xc1, 0, 0, 0, flags));
  put(76, u32(...(lengths ?? [length])));
  put(152, u16(93));
  put(textAt, [...Array.from(narrow, (letter) => letter.charCodeAt(0)), ...wideText(wide).slice(2)]);

  const addPage = (
    number: number,
    runs: readonly Run[],
    entry: number,
    pack: (data: readonly number[]) => number[],
  ) => {
    const start = (firstPage + number) * pageSize;
    let place = 0;
    let free = 510;
    put(start, u32(byteOf(0)));
    runs.forEach(([count, properties], index) => {
      place += count;
      const data = pack(properties);
      free = (free - data.length) & ~1;
      put(start + (index + 1) * 4, u32(byteOf(place)));
      main[start + (runs.length + 1) * 4 + index * entry] = free / 2;
      put(start + free, data);
    });
    main[start + pageSize - 1] = runs.length;
    return [...u32(byteOf(0), byteOf(place)), ...u32(firstPage + number)];
  };
  const pieces = u32(0, narrow.length, ...(wide ? [length] : []));
  pieces.push(...u16(0), ...u32(0x40000000 | (textAt * 2)), ...u16(0));
  if (wide) pieces.push(...u16(0), ...u32(byteOf(narrow.length)), ...u16(0));
  const all: Readonly<Record<number, readonly number[]>> = {
    [Table.Pieces]: [2, ...u32(pieces.length), ...pieces],
    [Table.CharacterPages]: addPage(0, letters ?? [[length, []]], 1, (data) => [data.length, ...data]),
    [Table.ParagraphPages]: addPage(1, paragraphs ?? [[length, []]], 13, (data) =>
      data.length % 2 ? [(data.length + 3) / 2, 0, 0, ...data] : [0, (data.length + 2) / 2, 0, 0, ...data],
    ),
    ...tables,
  };
  const table: number[] = [];
  for (const [number, bytes] of Object.entries(all)) {
    put(154 + Number(number) * 8, u32(table.length, bytes.length));
    table.push(...bytes);
  }
  return { main, table: Uint8Array.from(table) };
}

/** A whole file. */
export function makeDoc(source: Source): Uint8Array {
  const { main, table } = streams(source);
  return writeCompoundFile({ WordDocument: main, '0Table': table });
}
