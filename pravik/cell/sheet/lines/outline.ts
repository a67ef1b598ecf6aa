import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { isToHide } from '../../tables/filterRows.ts';
import type { Worksheet } from '../Worksheet.ts';
import { outlineLevelOfRow } from './Row.ts';

/** Rows or columns that are shown or hidden together. */
export interface OutlineGroup {
  readonly first: number;
  readonly last: number;
  /** Groups within others have higher ones. */
  readonly level: number;
  /** The row or column beside the group, which sums it up and has its button. */
  readonly summary: number;
}

/** How many groups each row or column is in. */
export const levelsOf = (ws: Worksheet, isRows: boolean): ((index: number) => number) =>
  isRows ? (index) => outlineLevelOfRow(ws, index) : (index) => ws.aCols[index]?.getOutlineLevel() ?? 0;

/** The groups of a sheet's rows or columns, outer ones before those within them. */
export function outlineGroups(ws: Worksheet, isRows: boolean): OutlineGroup[] {
  const levelOf = levelsOf(ws, isRows);
  const count = isRows ? ws.nRowsCount : ws.aCols.length;
  const isBehind = (isRows ? ws.sheetPr?.SummaryBelow : ws.sheetPr?.SummaryRight) ?? true;
  const most = isRows ? gc_nMaxRow0 : gc_nMaxCol0;
  const groups: OutlineGroup[] = [];
  const open: number[] = [];
  for (let index = 0; index <= count; index++) {
    const level = index < count ? levelOf(index) : 0;
    while (open.length > level) {
      const first = open.pop()!;
      const summary = isBehind ? Math.min(index, most) : Math.max(first - 1, 0);
      groups.push({ first, last: index - 1, level: open.length + 1, summary });
    }
    while (open.length < level) open.push(index);
  }
  return groups.sort((one, other) => one.level - other.level || one.first - other.first);
}

/** Puts a row or column that comes from elsewhere into groups as deep as there. It stays in those that are around it. */
export function keepGroups(ws: Worksheet, isRows: boolean, index: number, level: number): void {
  if (level <= levelsOf(ws, isRows)(index)) return;
  if (isRows) ws._getRow(index, (row) => row.setOutlineLevel(level));
  else ws._getCol(index).setOutlineLevel(level);
}

/** How deep the groups go. */
export function outlineDepth(ws: Worksheet, isRows: boolean): number {
  const levelOf = levelsOf(ws, isRows);
  const count = isRows ? ws.nRowsCount : ws.aCols.length;
  let depth = 0;
  for (let index = 0; index < count; index++) depth = Math.max(depth, levelOf(index));
  return depth;
}

const isHidden = (ws: Worksheet, isRows: boolean, index: number): boolean =>
  isRows ? ws.getRowHidden(index) : ws.getColHidden(index);

export function isFolded(ws: Worksheet, isRows: boolean, { first, last }: OutlineGroup): boolean {
  for (let index = first; index <= last; index++) if (!isHidden(ws, isRows, index)) return false;
  return true;
}

function hide(ws: Worksheet, isRows: boolean, isHidden: boolean, first: number, last: number): void {
  if (isRows) ws.setRowHidden(isHidden, first, last);
  else ws.setColHidden(isHidden, first, last);
}

/** Whether the group beside a row or column was hidden by itself. */
function isMarked(ws: Worksheet, isRows: boolean, summary: number): boolean {
  if (!isRows) return ws.aCols[summary]?.getCollapsed() ?? false;
  let isCollapsed = false;
  ws._getRowNoEmpty(summary, (row) => {
    isCollapsed = row?.getCollapsed() ?? false;
  });
  return isCollapsed;
}

function mark(ws: Worksheet, isRows: boolean, isFolded: boolean, summary: number): void {
  if (isRows) ws.setCollapsedRow(isFolded, summary);
  else ws.setCollapsedCol(isFolded, summary);
}

/** Hides the rows that filters leave out: formulas of shown rows change with all of them, not with each. */
function hideFiltered(ws: Worksheet, first: number, last: number): void {
  const hidden: number[] = [];
  for (let row = first; row <= last; row++) if (!ws.getRowHidden(row) && isToHide(ws, row)) hidden.push(row);
  const { dependencyFormulas } = ws.workbook;
  dependencyFormulas.lockRecal();
  for (const row of hidden) ws.setRowHidden(true, row, row);
  dependencyFormulas.unlockRecal();
}

/** Hides a group or shows it again, but for groups within it that are hidden themselves and what a filter leaves out. */
export function foldGroup(ws: Worksheet, isRows: boolean, group: OutlineGroup, isFolding: boolean): void {
  const { first, last, level, summary } = group;
  const isInside = (other: OutlineGroup): boolean => other.level > level && other.first >= first && other.last <= last;
  const marked = outlineGroups(ws, isRows).filter((other) => isInside(other) && isMarked(ws, isRows, other.summary));
  const folded = isFolding ? [] : marked;
  // A filter or people may have shown again what was hidden by itself.
  if (isFolding) for (const other of marked) if (!isFolded(ws, isRows, other)) mark(ws, isRows, false, other.summary);
  hide(ws, isRows, isFolding, first, last);
  for (const other of folded) hide(ws, isRows, true, other.first, other.last);
  if (isRows && !isFolding) hideFiltered(ws, first, last);
  mark(ws, isRows, isFolding, summary);
}

/** Shows the groups down to a level, and hides those below. */
export function showLevels(ws: Worksheet, isRows: boolean, level: number): void {
  for (const group of outlineGroups(ws, isRows)) {
    const isFolding = group.level >= level;
    if (isFolded(ws, isRows, group) !== isFolding) foldGroup(ws, isRows, group, isFolding);
  }
}
