/**
 * Builds the bytes of small xls workbooks for tests. Whole numbers are split with the low byte
 * first, record puts a kind and a length before its data, and makeXls joins such records into
 * globals and one sheet.
 */
export const short = (...values: number[]): number[] => values.flatMap((value) => [value & 255, (value >> 8) & 255]);
export const long = (value: number): number[] => short(value, value >>> 16);
export const record = (kind: number, ...data: number[]): number[] => [...short(kind, data.length), ...data];
export const double = (value: number): number[] => [...new Uint8Array(Float64Array.of(value).buffer)];
export const letters = (text: string): number[] => [0, ...Array.from(text, (letter) => letter.charCodeAt(0))];

const begin = record(0x809, ...short(0x600, 5, 0, 0), ...long(0), ...long(0));
const end = record(0x0a);

/** A workbook of one sheet. */
export function makeXls(cells: readonly number[], more: readonly number[] = [], lostTexts = 0): Uint8Array {
  const name = [...long(0), 0, 0, 1, ...letters('S')];
  const count = long(1 + lostTexts);
  const strings = record(0xfc, ...count, ...count, ...short(3), ...letters('Tea'), ...Array(3 * lostTexts).fill(0));
  const head = (start: number): number[] => [
    ...begin,
    ...more,
    ...record(0x85, ...long(start), ...name.slice(4)),
    ...strings,
    ...end,
  ];
  // The start of the sheet stands inside the head, whose length is the same for any start, so a
  // first pass with 0 measures it.
  return Uint8Array.from([...head(head(0).length), ...begin, ...cells, ...end]);
}
