import type { CDocumentContentElementBase } from '../../word/document/CDocumentContentElementBase.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';

/** What programs without any formatting get: the tabs and lines of the text, without what is hidden. */
export const copiedText = { NewLineSeparator: '\r\n', TabSymbol: '\t', SkipHidden: true } as const;

const withoutEnds = { ParaSeparator: '', TableCellSeparator: '', TableRowSeparator: '' };
export const copiedTextOf = (paragraph: Paragraph): string => paragraph.GetText({ ...copiedText, ...withoutEnds });

/** The plain text of a copy ends lines and paragraphs alike: what was copied tells which is which. */
export function withLineBreaks(text: string, blocks: readonly CDocumentContentElementBase[]): string {
  const lines = text.split(/\r\n?|\n/);
  // The end of the last paragraph may have come, too.
  const last = lines.at(-1) === '' ? lines.length - 1 : lines.length;
  const counts = blocks.map((block) =>
    block.IsParagraph() ? copiedTextOf(block as Paragraph).split(copiedText.NewLineSeparator).length : Number.NaN,
  );
  const count = counts.reduce((sum, one) => sum + one, 0);
  if (count !== lines.length && count !== last) return text;
  let at = 0;
  const paragraphs = counts.map((one) => lines.slice(at, (at += one)).join('\v'));
  return [...paragraphs, ...lines.slice(at)].join('\n');
}
