import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import { blockNamed, cellsOf, rangesOf } from '../charts/chartCells.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { cErrorLocal } from '../sheet/cells/errorTexts.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { clearSparklines, setSparklineGroups, sparklineGroupsOf } from '../sparklines/sheetSparklines.ts';
import { isValidDataRef, sparklineGroup } from '../sparklines/sparklineGroup.ts';
import { stylesOf } from '../sparklines/sparklineStyles.ts';
import { CorrectKweColor } from '../styles/colors.ts';
import { argumentSeparator } from '../view/formulaHelp/formulaParts.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** The one block of cells that a text names. */
function blockOf(text: string, sheet: Worksheet | null): Reading | null {
  const block = sheet && blockNamed(text, sheet);
  return block ? { ws: block.ws, range: block.range.clone() } : null;
}

/** The name of the block that some ranges make up together; empty where they make up none. */
function nameOfBlock(readings: readonly Reading[], sheet: Worksheet): string {
  const [first] = readings;
  if (!first || readings.some(({ ws }) => ws !== first.ws)) return '';
  const sizeOf = (range: Range): number => range.getWidth() * range.getHeight();
  const all = readings.reduce((block, { range }) => block.union(range), first.range);
  if (sizeOf(all) !== readings.reduce((sum, { range }) => sum + sizeOf(range), 0)) return '';
  return (first.ws === sheet ? '' : `${quoted(first.ws.getName())}!`) + all.getName();
}

/** What of a group has a colour. */
export type SparklineColor = Extract<keyof sparklineGroup, `color${string}`>;

/** Small charts in cells. */
export const sparklinesApi = methodsOf<kwe_spreadsheet_api>()({
  /** The group of the sparkline in the active cell. */
  kwe_getSparklineGroup(): sparklineGroup | null {
    const { sheet, activeCell } = this.view;
    if (!sheet) return null;
    const isHere = ({ arrSparklines }: sparklineGroup): boolean =>
      arrSparklines.some(({ sqRef }) => sqRef?.c1 === activeCell.c1 && sqRef.r1 === activeCell.r1);
    return sparklineGroupsOf(sheet).find(isHere) ?? null;
  },

  /**
   * The cells that a new group would show, and where it would stand: several selected cells are the data, and the nearest
   * empty ones at their right the place.
   */
  kwe_suggestSparklines(): { data: string; location: string } {
    const { sheet, selectedRange, namedRange } = this.view;
    if (!sheet || namedRange.isOneCell()) return { data: '', location: namedRange.getName() };
    const { r1, r2 } = selectedRange;
    const taken = sparklineGroupsOf(sheet).flatMap(({ arrSparklines }) =>
      arrSparklines.flatMap(({ sqRef }) => sqRef ?? []),
    );
    const used = Math.max(
      selectedRange.c2 + 1,
      sheet.getColsCount(),
      taken.reduce((most, { c2 }) => Math.max(most, c2 + 1), 0),
    );
    // Cells whose results are still to come look empty.
    sheet.workbook.dependencyFormulas.finishCalculation();
    const last = Math.min(gc_nMaxCol0, used);
    let place = new Range(last, r1, last, r2);
    for (let col = selectedRange.c2 + 1; col < last; col++) {
      const range = new Range(col, r1, col, r2);
      if (taken.some((one) => one.isIntersect(range))) continue;
      if (cellsOf([{ ws: sheet, range }], false).some((cell) => cell !== null)) continue;
      place = range;
      break;
    }
    return { data: selectedRange.getName(), location: place.getName() };
  },

  /** What is wrong with cells that are named as data and place: a number of `c_oKweError.ID`. */
  kwe_checkSparklines(data: string, location: string): number {
    const { sheet } = this.view;
    const [from, to] = [blockOf(data, sheet), blockOf(location, sheet)];
    return isValidDataRef(from?.range ?? null, to?.range ?? null) ?? c_oKweError.ID.No;
  },

  /** The cells that the group of the active cell shows, and where it stands: two blocks, or else each sparkline's own. */
  kwe_getSparklineCells(): { data: string; location: string } {
    const { sheet } = this.view;
    const own = this.kwe_getSparklineGroup()?.arrSparklines;
    if (!sheet || !own) return { data: '', location: '' };
    const places = own.flatMap(({ sqRef }) => (sqRef ? { ws: sheet, range: sqRef } : []));
    const shown = own.map(({ f }) => (f ? rangesOf(f, sheet) : []));
    const location = nameOfBlock(places, sheet);
    const data = shown.every((cells) => cells.length) ? nameOfBlock(shown.flat(), sheet) : '';
    if (data && location) return { data, location };
    const join = (texts: string[]): string => texts.join(argumentSeparator());
    return {
      data: join(own.map(({ f }, index) => (f && shown[index]!.length ? f : cErrorLocal.ref))),
      location: join(places.map(({ range }) => range.getName())),
    };
  },

  /** Makes a group, whose type is one of `c_oKweSparklineType`; with null that of the active cell gets other cells. */
  kwe_addSparklines(type: number | null, data: string, location: string): void {
    const { sheet } = this.view;
    const [from, to] = [blockOf(data, sheet), blockOf(location, sheet)];
    if (!from || !to || isValidDataRef(from.range, to.range) !== null || !this.canEdit()) return;
    // Of whole columns and rows, those count that have something.
    if (from.range.r2 === gc_nMaxRow0 && to.range.r2 === gc_nMaxRow0)
      from.range.r2 = to.range.r2 = Math.max(from.range.r1, to.range.r1, from.ws.getRowsCount() - 1);
    if (from.range.c2 === gc_nMaxCol0 && to.range.c2 === gc_nMaxCol0)
      from.range.c2 = to.range.c2 = Math.max(from.range.c1, to.range.c1, from.ws.getColsCount() - 1);
    const old = type === null ? this.kwe_getSparklineGroup() : null;
    this.view.edit(() => {
      const group = old?.clone(true) ?? new sparklineGroup().default();
      if (type !== null) group.type = type;
      if (old && sheet)
        setSparklineGroups(
          sheet,
          sparklineGroupsOf(sheet).filter((one) => one !== old),
        );
      clearSparklines(to.ws, [to.range]);
      group.setSparklinesFromRange(from, to.range);
      setSparklineGroups(to.ws, [...sparklineGroupsOf(to.ws), group]);
    });
  },

  /** Gives the group of the active cell another look. */
  kwe_changeSparklines(change: (group: sparklineGroup) => void): void {
    const { sheet } = this.view;
    const group = this.kwe_getSparklineGroup();
    if (!sheet || !group || !this.canEdit()) return;
    const changed = group.clone();
    change(changed);
    // Files name the sheet, too.
    if (changed.f && !changed.f.includes('!')) changed.f = `${quoted(sheet.getName())}!${changed.f}`;
    this.view.edit(() =>
      setSparklineGroups(
        sheet,
        sparklineGroupsOf(sheet).map((one) => (one === group ? changed : one)),
      ),
    );
  },

  kwe_setSparklineColor(name: SparklineColor, color: kwe_CColor): void {
    this.kwe_changeSparklines((group) => {
      group[name] = CorrectKweColor(color);
    });
  },

  /** Pictures of the group of the active cell in all looks that are offered, and the place of its own; -1 for another. */
  kwe_getSparklineStyles(): { pictures: string[]; own: number } {
    const group = this.kwe_getSparklineGroup();
    return group ? stylesOf(group) : { pictures: [], own: -1 };
  },

  /** Removes the sparklines of the selected cells, or the whole group of the active one. */
  kwe_removeSparklines(isGroup: boolean): void {
    const { sheet } = this.view;
    const group = this.kwe_getSparklineGroup();
    if (!sheet || !this.canEdit()) return;
    this.view.edit(() => {
      if (!isGroup) clearSparklines(sheet, sheet.selectionRange.ranges);
      else
        setSparklineGroups(
          sheet,
          sparklineGroupsOf(sheet).filter((one) => one !== group),
        );
    });
  },
});
