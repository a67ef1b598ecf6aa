/*
 * Turns the comments of a sheet into text and lays it out in a single column per page, then draws
 * it. The words of each comment are gathered in order of row, then column, wrapped to the width of
 * the page and dealt out to pages by height. Laying out and drawing have to add the same gap
 * between texts, or what was counted as fitting would not fit.
 */
import { c_oKweVAlign } from '../../../common/base/codes/cellFormatting.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { Range } from '../../base/Range.ts';
import { commentsOf, shownComment } from '../../comments/CellComment.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { Align } from '../../styles/Align.ts';
import { Font } from '../../styles/Font.ts';
import { type CellText, layCellText } from '../painting/cellText.ts';
import type { Box } from '../SheetMetrics.ts';

const fontSize = 10;
/** Between two comments, in millimetres. */
const gap = 3;
const above = new Align({ wrap: true, ver: c_oKweVAlign.Top });
const fontOf = (b: boolean): Font => Object.assign(new Font(), { fn: Font.defaultName, fs: fontSize, b });

/** What people have said of the cells of a sheet, for the pages behind it. */
export function printedWords(sheet: Worksheet): { cell: string; words: string }[] {
  const inOrder = commentsOf(sheet).toSorted((one, other) => one.row - other.row || one.col - other.col);
  return inOrder.flatMap((comment) => {
    const { row, col } = comment;
    const { said } = shownComment(sheet, comment);
    const words = said.map(({ author, text }) => (author && !text.startsWith(author) ? `${author}: ${text}` : text));
    // A comment of nothing but blanks yields an empty array, which flatMap drops.
    return words.join('').trim() ? { cell: new Range(col, row, col, row).getName(), words: words.join('\n') } : [];
  });
}

/** The comments of a sheet, parted into pages with so much room. */
export function layOutComments(sheet: Worksheet, { w, h }: Pick<Box, 'w' | 'h'>): CellText[][] {
  const pages: CellText[][] = [];
  // Infinity makes the first comment open a page, so there is one to push to; without comments,
  // there are no pages.
  let used = Number.POSITIVE_INFINITY;
  for (const { cell, words } of printedWords(sheet)) {
    const runs = [
      { text: `${cell}\n`, format: fontOf(true) },
      { text: words, format: fontOf(false) },
    ];
    const text = layCellText(runs, above, false, w);
    // The gap behind the last text needs no room: with h 100, texts of 50 and 47 share a page, as
    // 53 + 47 is not more. A text higher than a page is not split but gets one to itself.
    if (used + text.height > h) {
      pages.push([]);
      used = 0;
    }
    pages.at(-1)!.push(text);
    used += text.height + gap;
  }
  return pages;
}

export function drawComments(graphics: CGraphicsBase, texts: readonly CellText[], { x, y, w, h }: Box): void {
  let top = y;
  for (const text of texts) {
    text.draw(graphics, { x, y: top, w, h });
    top += text.height + gap;
  }
}
