import { widthOfText } from '#pravik/common/text/letterWidth.ts';

/** What a sheet has room for, and the longest text of a cell. */
export const rowLimit = 1_048_576;
export const columnLimit = 16_384;
export const textLimit = 32_767;

const widths = { least: 9, most: 60, margin: 1.7 } as const;

/** How wide the longest line of a text is, in letters. */
export const lengthOf = (text: string): number =>
  text.includes('\n') ? Math.max(...text.split('\n').map(widthOfText)) : widthOfText(text);

/** Columns as wide as their longest texts are, in letters. */
export function columnsFor(lengths: readonly number[]): string {
  const columns = Array.from(lengths, (length = 0, index) => {
    const width = Math.min(Math.max(length, widths.least), widths.most) + widths.margin;
    return `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`;
  });
  return columns.length ? `<cols>${columns.join('')}</cols>` : '';
}
