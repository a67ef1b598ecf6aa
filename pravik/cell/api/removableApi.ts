/*
 * Answers whether there is anything for a removal command to act on, such as merges, rules,
 * groups, page breaks or comments. A caller names one kind, and the check stored under that key in
 * `found` gets the sheet, the selected ranges and the active cell. Checks differ in reach: some
 * look at the selection, some at the active cell, some at the whole sheet or workbook. With no
 * sheet in view the answer is false.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { Range } from '../base/Range.ts';
import { readConditionalFormats } from '../binary/ruleItems.ts';
import { commentsOf } from '../comments/CellComment.ts';
import { breaksOf } from '../pages/CRowColBreaks.ts';
import { printRanges } from '../pages/printNames.ts';
import { outlineLevelOfRow } from '../sheet/lines/Row.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { filtersOf, isInUse } from '../tables/filterRows.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/**
 * Both ends are clamped, so a selection of rows 5 to 1000 on a sheet with 20 rows tests only 5 to
 * 19. An index of -1, which `isNearGroup` passes for the first line, leaves an empty loop and
 * gives false.
 */
const hasLevel = (sheet: Worksheet, isRows: boolean, first: number, last = first): boolean => {
  const end = Math.min(last, (isRows ? sheet.nRowsCount : sheet.aCols.length) - 1);
  for (let index = Math.max(first, 0); index <= end; index++)
    if (isRows ? outlineLevelOfRow(sheet, index) : sheet.aCols[index]?.getOutlineLevel()) return true;
  return false;
};
/** Whether a row or column belongs to a group, or sums one up. */
const isNearGroup = (sheet: Worksheet, isRows: boolean, index: number): boolean => {
  const isBehind = (isRows ? sheet.sheetPr?.SummaryBelow : sheet.sheetPr?.SummaryRight) ?? true;
  return hasLevel(sheet, isRows, index) || hasLevel(sheet, isRows, isBehind ? index - 1 : index + 1);
};
const hasBreak = (sheet: Worksheet, row: number, col: number): boolean => {
  const area = sheet.getPrintAreaRangeByRowCol(row, col);
  return sheet.isBreak(row, area, false) || sheet.isBreak(col, area, true);
};

/** Whether rows or columns are hidden among the selected ones, or right beside them. */
const hasHidden = (sheet: Worksheet, isRows: boolean, selected: readonly Range[]): boolean =>
  selected.some(({ r1, c1, r2, c2 }) => {
    // The span grows by one line on either side: rows 3 to 5 test 2 to 6.
    const end = isRows ? Math.min(r2 + 1, sheet.getRowsCount()) : Math.min(c2 + 1, sheet.aCols.length);
    for (let index = Math.max((isRows ? r1 : c1) - 1, 0); index <= end; index++)
      if (isRows ? sheet.getRowHidden(index) : sheet.getColHidden(index)) return true;
    return false;
  });

type Find = (sheet: Worksheet, selected: readonly Range[], row: number, col: number) => boolean;

/** Where it is: among the selected cells, at the active one, or on the sheet. */
const found = {
  selectedMerged: (sheet, selected) => selected.some((range) => sheet.mergeManager.getAny(range) !== null),
  selectedRules: (sheet, selected) =>
    readConditionalFormats(sheet).some(({ ranges }) =>
      ranges.some((range) => selected.some((one) => one.isIntersect(range))),
    ),
  rules: (sheet) => readConditionalFormats(sheet).length > 0,
  hiddenRows: (sheet, selected) => hasHidden(sheet, true, selected),
  hiddenColumns: (sheet, selected) => hasHidden(sheet, false, selected),
  // Only the first range counts here, which `kwe_has` makes the selected one.
  groupedRows: (sheet, [range]) => hasLevel(sheet, true, range!.r1, range!.r2),
  groupedColumns: (sheet, [range]) => hasLevel(sheet, false, range!.c1, range!.c2),
  group: (sheet, _selected, row, col) => isNearGroup(sheet, true, row) || isNearGroup(sheet, false, col),
  filtered: (sheet) => filtersOf(sheet).some(({ filter }) => isInUse(filter)),
  printArea: (sheet) => printRanges(sheet, 'Print_Area').length > 0,
  break: (sheet, _selected, row, col) => hasBreak(sheet, row, col),
  breaks: (sheet) => [false, true].some((isByColumn) => breaksOf(sheet, isByColumn).getBreaks().length > 0),
  // Looks through all visible sheets, so this can be true while the current sheet has no comments.
  comments: ({ workbook }) => workbook.aWorksheets.some((sheet) => !sheet.getHidden() && commentsOf(sheet).length > 0),
} satisfies Record<string, Find>;
export type Removable = keyof typeof found;

/** What there is for commands that take something away. */
export const removableApi = methodsOf<kwe_spreadsheet_api>()({
  kwe_has(what: Removable): boolean {
    const { sheet, selectedRange } = this.view;
    if (!sheet) return false;
    const { row, col } = sheet.selectionRange.activeCell;
    const { ranges } = sheet.selectionRange;
    // The selected range must come first for the group checks; the filter keeps the same object
    // from being listed twice.
    const selected = [selectedRange, ...ranges.filter((range) => range !== selectedRange)];
    return (found[what] as Find)(sheet, selected, row, col);
  },
});
