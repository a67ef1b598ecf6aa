import { Range, without } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { WorkbookView } from '../view/WorkbookView.ts';

/** A cell that something is pasted over, and what it had. */
interface CoveredCell {
  readonly ws: Worksheet;
  readonly range: Range;
  readonly text: string;
}

/** Nobody is told of more cells. */
const enough = 1000;

/** The cells of a part of the view that are not hidden. */
function shownIn(sheet: Worksheet, { r1, c1, r2, c2 }: Range): Range[] {
  const rows = sheet._getNoHiddenRowsArr(r1, r2);
  const parts: Range[] = [];
  for (let col = c1; col <= c2; col++)
    if (!sheet.getColHidden(col)) parts.push(...rows.map(({ start, stop }) => new Range(col, start, col, stop)));
  return parts;
}

/**
 * What a paste covers out of sight, where all that people see of its place is free. Who sees some of what goes, or has
 * selected it, means to replace it.
 */
export function coveredUnseen(
  sheet: Worksheet,
  places: readonly Range[],
  view: Pick<WorkbookView, 'panes' | 'selectedRange'>,
): CoveredCell[] {
  const shown = view.panes().flatMap(({ cells }) => shownIn(sheet, cells));
  const unseen = without(places, [view.selectedRange, ...shown]);
  const inSight = without(places, unseen);
  const cellsOf = ({ r1, c1, r2, c2 }: Range) => sheet.getRange3(r1, c1, r2, c2);
  if (inSight.some((part) => cellsOf(part).hasContent())) return [];
  const covered: CoveredCell[] = [];
  unseen.some((part) =>
    cellsOf(part)._foreachNoEmpty((cell, row, col) => {
      if (!cell.hasContent()) return;
      covered.push({ ws: sheet, range: new Range(col, row, col, row), text: cell.getValueForEdit() });
      return covered.length === enough || undefined;
    }),
  );
  return covered;
}

/** Whether it has something else by now. */
export const isReplaced = ({ ws, range, text }: CoveredCell): boolean =>
  ws.getCell3(range.r1, range.c1).getValueForEdit() !== text;
