import type { Paragraph } from '../../word/paragraph/Paragraph.ts';

/** What programs without any formatting get: the tabs and lines of the text, without what is hidden. */
export const copiedText = { NewLineSeparator: '\r\n', TabSymbol: '\t', SkipHidden: true } as const;

const withoutEnds = { ParaSeparator: '', TableCellSeparator: '', TableRowSeparator: '' };
export const copiedTextOf = (paragraph: Paragraph): string => paragraph.GetText({ ...copiedText, ...withoutEnds });
