/*
 * Builds small binary documents in memory from a plain description of text and formats. Places
 * count letters, and one function turns them into bytes of the main stream; runs of formats are
 * packed into pages behind the text, and the properties of sections stand behind these pages. A
 * second stream gathers the tables, while the head of the main stream notes where each begins and
 * how long it is. Both streams end up in one compound file.
 */
import { writeCompoundFile } from '../../compound/writeCompoundFile.ts';
import { Table } from '../FileInformation.ts';

/**
 * The length counts letters, not bytes; a run begins where the one before it ends.
 */
type Run = readonly [length: number, properties: readonly number[]];

/** What a file says. */
export interface Source {
  /** Letters of one byte, then letters of two. */
  text: readonly [narrow: string, wide?: string];
  letters?: readonly Run[];
  paragraphs?: readonly Run[];
  /**
   * Keyed by the number of the table; one given here replaces the one that is made from the text.
   */
  tables?: Readonly<Record<number, readonly number[]>>;
  flags?: number;
  /** The lengths of the texts in their order; without them all is the main one. */
  lengths?: readonly number[];
  sections?: readonly Run[];
}

export const u16 = (...values: readonly number[]): number[] =>
  values.flatMap((value) => [value & 255, (value >> 8) & 255]);
export const u32 = (...values: readonly number[]): number[] => values.flatMap((value) => u16(value, value >>> 16));
/** A property as it stands in the lists of formats. */
export const set = (code: number, ...value: readonly number[]): number[] => [...u16(code), ...value];
/**
 * The count of letters comes first: "ab" gives 2, 0, 97, 0, 98, 0.
 */
export const wideText = (text: string): number[] =>
  u16(text.length, ...Array.from(text, (letter) => letter.charCodeAt(0)));

/** Behind the list of tables. */
export const textAt = 1536;
const pageSize = 512;

/** The streams of a file with a text, its formats and some tables. */
export function streams({
  text: [narrow, wide = ''],
  letters,
  paragraphs,
  tables = {},
  flags = 0,
  lengths,
  sections = [],
}: Source) {
  const length = narrow.length + wide.length;
  // Wide letters take a second byte: behind three narrow ones, place 5 is at 1536 + 5 + 2 = 1543.
  const byteOf = (place: number): number => textAt + place + Math.max(place - narrow.length, 0);
  /** The runs of one list, as many on each page as there is room for; behind them the places where pages begin. */
  const pagesOf = (
    runs: readonly Run[],
    entry: number,
    pack: (data: readonly number[]) => number[],
  ): { pages: Uint8Array[]; starts: number[] } => {
    const pages: Uint8Array[] = [];
    const starts: number[] = [];
    let own: { end: number; data: number[] }[] = [];
    let start = 0;
    let place = 0;
    const finish = (): void => {
      const page = new Uint8Array(pageSize);
      let free = 510;
      page.set(u32(byteOf(start)));
      own.forEach(({ end, data }, index) => {
        // Data grows down from the end of the page, at even places, because an entry holds half
        // the place in a single byte.
        free = (free - data.length) & ~1;
        page.set(u32(byteOf(end)), (index + 1) * 4);
        page[(own.length + 1) * 4 + index * entry] = free / 2;
        page.set(data, free);
      });
      page[pageSize - 1] = own.length;
      pages.push(page);
      starts.push(byteOf(start));
      start = place;
      own = [];
    };
    for (const [count, properties] of runs) {
      const data = pack(properties);
      // A run needs four bytes for its end, its entry, its data and perhaps one to make that even;
      // the 9 also counts the start of the page.
      const size = own.reduce((sum, one) => sum + one.data.length + 5 + entry, 9 + entry + data.length);
      if (own.length > 0 && size > 510) finish();
      place += count;
      own.push({ end: place, data });
    }
    finish();
    return { pages, starts: [...starts, byteOf(place)] };
  };
  const letterPages = pagesOf(letters ?? [[length, []]], 1, (data) => [data.length, ...data]);
  // The size is told in pairs of bytes. Three bytes of data give a 3 and six bytes in all; four
  // give 0 and 3, with six bytes behind these two.
  const paragraphPages = pagesOf(paragraphs ?? [[length, []]], 13, (data) =>
    data.length % 2 ? [(data.length + 3) / 2, 0, 0, ...data] : [0, (data.length + 2) / 2, 0, 0, ...data],
  );
  const allPages = [...letterPages.pages, ...paragraphPages.pages];
  const firstPage = Math.ceil(byteOf(length) / pageSize);
  const further = (firstPage + allPages.length) * pageSize;
  const behind: number[] = [];
  const sectionPlaces = sections.map(([, properties]) => {
    // The length stands before the properties, and the place answered is that of the length.
    behind.push(...u16(properties.length), ...properties);
    return further + behind.length - properties.length - 2;
  });
  const sectionEnds = sections.map((_, index) => sections.slice(0, index + 1).reduce((sum, [count]) => sum + count, 0));
  const main = new Uint8Array(further + behind.length);
  const put = (at: number, bytes: ArrayLike<number>): void => main.set(bytes, at);
  put(0, u16(0xa5ec, 0xc1, 0, 0, 0, flags));
  put(76, u32(...(lengths ?? [length])));
  put(152, u16(164));
  put(textAt, [...Array.from(narrow, (letter) => letter.charCodeAt(0)), ...wideText(wide).slice(2)]);
  for (const [index, page] of allPages.entries()) put((firstPage + index) * pageSize, page);
  put(further, behind);
  const pageTable = ({ pages, starts }: typeof letterPages, first: number): number[] =>
    u32(...starts, ...pages.map((_, index) => firstPage + first + index));
  const pieces = u32(0, narrow.length, ...(wide ? [length] : []));
  // The narrow piece is marked by a high bit and holds its place doubled; the wide one below holds
  // its place as it is.
  pieces.push(...u16(0), ...u32(0x40000000 | (textAt * 2)), ...u16(0));
  if (wide) pieces.push(...u16(0), ...u32(byteOf(narrow.length)), ...u16(0));
  const all: Readonly<Record<number, readonly number[]>> = {
    [Table.Pieces]: [2, ...u32(pieces.length), ...pieces],
    [Table.CharacterPages]: pageTable(letterPages, 0),
    [Table.ParagraphPages]: pageTable(paragraphPages, letterPages.pages.length),
    [Table.Sections]:
      sections.length === 0
        ? []
        : [
            ...u32(0, ...sectionEnds),
            ...sectionPlaces.flatMap((place) => [...u16(0), ...u32(place), ...u16(0), ...u32(0)]),
          ],
    ...tables,
  };
  const table: number[] = [];
  for (const [number, bytes] of Object.entries(all)) {
    // The levels of lists stand behind these, and are not counted.
    const size = Number(number) === Table.Lists ? 2 + 28 * bytes[0]! : bytes.length;
    // Must come before the push, while the length of the stream is still the place where this
    // table begins.
    put(154 + Number(number) * 8, u32(table.length, size));
    table.push(...bytes);
  }
  return { main, table: Uint8Array.from(table) };
}

/** A whole file. */
export function makeDoc(source: Source): Uint8Array {
  const { main, table } = streams(source);
  return writeCompoundFile({ WordDocument: main, '0Table': table });
}
