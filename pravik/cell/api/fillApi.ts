import { c_oKweFillType, c_oKweSeriesInType, c_oKweSeriesType } from '../../common/base/codes/cellFilling.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { Steps } from '../../common/base/steps.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { cellsAtOnce, gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { _getFilledRange, CSerial } from '../fill/CSerial.ts';
import { fitLine, withoutNoise } from '../fill/fitLine.ts';
import { kwe_CSeriesSettings } from '../fill/kwe_CSeriesSettings.ts';
import { type CellFill, copyingFill, joinFills, rangeAfterFill, runFill } from '../fill/rangeFill.ts';
import { typeIntoCells } from '../fill/typeIntoCells.ts';
import { withoutHistory } from '../history/withoutHistory.ts';
import type { DraftSheet } from '../sheet/DraftSheet.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { fillSparklines } from '../sparklines/sheetSparklines.ts';
import { isFilteredOut, nextShownRow, partsShown, shownRowsTo } from '../tables/filterRows.ts';
import { growAround } from '../tables/growTable.ts';
import { freeEnd, withinData } from '../view/dataEdges.ts';
import type { FillStep } from '../view/FillHandle.ts';
import { changeBeforeTotals } from '../view/formulaHelp/growTotal.ts';
import { isAny } from '../view/listCells.ts';
import { listAround } from '../view/listTotals.ts';
import { cellsIn } from './cellClipboardApi.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** What was filled last: the cells that went on, and how far. */
export interface LastFill extends FillStep {
  readonly range: Range;
  readonly isSwapped: boolean;
}

/** The line of a range that a fill copies, and where to. Null at the edge of the sheet. */
function copiedLine(sheet: Worksheet, range: Range, direction: string): { from: Range; to: Range } | null {
  // Whole columns and rows are filled as far as the sheet has data.
  const { r2, c2 } = withinData(sheet, range);
  const isVertical = direction === 'down' || direction === 'up';
  const [first, last] = isVertical ? (['r1', 'r2'] as const) : (['c1', 'c2'] as const);
  const isBack = direction === 'up' || direction === 'left';
  const step = isBack ? 1 : -1;
  const from = new Range(range.c1, range.r1, c2, r2);
  const to = from.clone();
  if (to[first] === to[last]) {
    const end = isVertical ? gc_nMaxRow0 : gc_nMaxCol0;
    const isHidden = (line: number): boolean => (isVertical ? sheet.getRowHidden(line) : sheet.getColHidden(line));
    let line = to[first] + step;
    while (line >= 0 && line <= end && isHidden(line)) line += step;
    if (line < 0 || line > end) return null;
    from[first] = from[last] = line;
  } else if (isBack) from[first] = to[last]--;
  else from[last] = to[first]++;
  return { from, to };
}

/** Filling cells from their neighbours. */
export const fillApi = methodsOf<kwe_spreadsheet_api>()({
  /** Goes on with the cells of a range. With the flag, what would be copied becomes a series, and the other way round. */
  fillCells(range: Range, step: FillStep, isSwapped: boolean, type: c_oKweFillType | null = null): void {
    const { isVertical, index } = step;
    if (index === 0) return;
    const isEmptied = index > 0 && index < (isVertical ? range.getHeight() : range.getWidth());
    this.promoteCells([{ range, step }], isSwapped, type, (isStep) =>
      this.offerFills(isStep && !isEmptied ? { range, isVertical, index, isSwapped } : null),
    );
  },
  /** Another way to fill begins with an undo: there is none after a fill that has changed nothing. */
  offerFills(lastFill: LastFill | null): void {
    this.lastFill = lastFill;
    this.view.fillButton.show(lastFill !== null);
  },
  /** Goes on with several ranges as one step, if they can. `onEnd` hears whether it has changed anything. */
  promoteCells(
    fills: readonly { readonly range: Range; readonly step: FillStep }[],
    isSwapped: boolean,
    type: c_oKweFillType | null,
    onEnd: (isStep: boolean) => void = () => {},
  ): void {
    const { sheet } = this.view;
    if (!sheet || !this.canEdit() || !this.takeTyped()) return;
    if (!this.view.allows(sheet.checkSources(fills.map(({ range }) => range)))) return;
    // What other formulas fill goes on as values.
    this.settleCells();
    const checked = fills.map(({ range, step: { isVertical, index } }) => {
      const cells = sheet.getRange3(range.r1, range.c1, range.r2, range.c2);
      const filled = rangeAfterFill(range, isVertical, index);
      return { cells, isVertical, index, filled, check: cells.canPromote(isSwapped, isVertical, index) };
    });
    const targets = checked.flatMap(({ check }) => (check ? partsShown(sheet, check.to) : []));
    const isMerged = checked.some(({ check }) => !check);
    if (!this.view.allows(isMerged ? c_oKweError.ID.PastInMergeAreaError : sheet.checkContents(targets))) return;
    const plans = checked.flatMap(({ cells, isVertical, index, filled, check }) =>
      check ? { cells, filled, fill: cells.fillOn(isSwapped, isVertical, index, check, type) } : [],
    );
    this.runFills(
      sheet,
      plans.map(({ fill }) => fill),
      () => {
        for (const { cells, filled, fill } of plans) {
          cells.selectFilled(filled);
          if (type !== c_oKweFillType.formattingOnly) fillSparklines(sheet, cells.bbox, fill.to);
          this.view.fitColumns(filled);
        }
        if (plans.length === 1) this.view.select(plans[0]!.filled);
      },
      onEnd,
    );
  },

  /** Puts something into cells that lie together: a table before them takes them in, and so do totals behind them. */
  changeEntries(sheet: Worksheet, places: readonly Range[], change: () => void): void {
    const grows = this.corrections.switches.newRows;
    const whole = places.reduce<Range | null>((all, one) => all?.union(one) ?? one.clone(), null);
    const free = whole && freeEnd(sheet, whole);
    if (free) this.filledCells = { ws: sheet, range: free };
    growAround(sheet, grows ? whole : null, () =>
      changeBeforeTotals(sheet, grows ? places : [], () => sheet.keepOpen(places, change)),
    );
  },

  /** Fills cells as one step. Many are made by and by beside the sheet, which takes them over then. */
  runFills(
    sheet: Worksheet,
    all: readonly CellFill[],
    onFilled: () => void = () => {},
    onEnd: (isStep: boolean) => void = () => {},
  ): void {
    const { view } = this;
    const fills = joinFills(all);
    const drafts: DraftSheet[] = [];
    const run = (): void => {
      const isStep = view.edit(() => {
        const places = fills.map(({ to }) => to);
        this.changeEntries(sheet, places, () => {
          for (const [at, fill] of fills.entries()) {
            const { r1, c1, r2, c2 } = fill.to;
            sheet.getRange3(r1, c1, r2, c2).changeAsOne(() => runFill(fill, sheet, drafts[at]));
          }
        });
        onFilled();
      });
      onEnd(isStep);
    };
    const count = cellsIn(all.map(({ to }) => to));
    // Protected sheets look at each cell that is changed.
    if (count <= cellsAtOnce || sheet.getSheetProtection()) {
      run();
      return;
    }
    function* prepare(): Steps {
      for (const { to, cells } of fills) {
        const draft = sheet.beginDraft(to);
        yield* withoutHistory(cells(draft));
        drafts.push(draft);
      }
    }
    this.pasteInTurns(prepare(), count, () => this.canEdit() && run());
  },

  /** Puts a typed text into all cells of some ranges. The references of a formula count from the cell where it was typed. */
  typeIntoCells(sheet: Worksheet, parts: readonly Range[], from: Range, text: string, isAsked: boolean): void {
    const fills = parts.map((to) => ({
      to,
      cells: (into: Worksheet) => typeIntoCells(into, to, from, text, sheet, isAsked),
      belongings: () => this.view.fitCells(to),
    }));
    this.runFills(sheet, fills);
  },

  /**
   * Fills down as far as the list around the selected cells goes, without its totals: what is missing there, up to the next filled
   * cell. A formula takes the place of those that follow it, but of nothing that somebody has typed.
   */
  fillAlong(range: Range): void {
    const { sheet } = this.view;
    if (!sheet || !this.takeTyped()) return;
    const { r2 } = listAround(sheet, range.r2, range.c1);
    const next = (row: number): number => nextShownRow(sheet, row + 1);
    const isFilled = (row: number): boolean => sheet.getRange3(row, range.c1, row, range.c2).hasContent();
    const hasFormulas = (row: number): boolean =>
      !isAny(sheet, new Range(range.c1, row, range.c2, row), (cell) => cell.hasContent() && !cell.isFormula());
    const below = next(range.r2);
    const isOver = isFilled(below);
    if (isOver && !hasFormulas(range.r2)) return;
    let last = range.r2;
    for (let row = below; row <= r2 && isFilled(row) === isOver && hasFormulas(row); row = next(row)) last = row;
    if (last > range.r2) this.fillCells(range, { isVertical: true, index: last - range.r1 }, false);
  },

  /** The ways to fill what was filled last: by the calendar where that were dates. */
  kwe_getFillTypes(): c_oKweFillType[] {
    const { lastFill, view } = this;
    if (!lastFill || !view.sheet || !view.fillButton.isShown) return [];
    const { copyCells, series, formattingOnly, withoutFormatting, linearTrend, growthTrend, ...dates } = c_oKweFillType;
    const { range } = lastFill;
    const first = view.sheet.getCell3(range.r1, range.c1);
    const types: c_oKweFillType[] = [copyCells, series, formattingOnly, withoutFormatting];
    if (first.isDate()) types.push(...Object.values(dates));
    else if (!range.isOneCell() && first.ofFirstCell((cell) => cell.getType()) === CellValueType.Number)
      types.push(linearTrend, growthTrend);
    return types;
  },
  /** Fills the same cells in another way. */
  kwe_fillOtherwise(type: c_oKweFillType): void {
    const { lastFill } = this;
    // Something else may be the last step by now.
    if (!lastFill || !this.view.fillButton.isShown) return;
    this.Undo();
    const { range, isVertical, index, isSwapped } = lastFill;
    const { linearTrend, growthTrend } = c_oKweFillType;
    if (type !== linearTrend && type !== growthTrend) {
      this.fillCells(range, lastFill, isSwapped, type);
      return;
    }
    const settings = new kwe_CSeriesSettings();
    settings.seriesIn = isVertical ? c_oKweSeriesInType.columns : c_oKweSeriesInType.rows;
    settings.type = type === linearTrend ? c_oKweSeriesType.linear : c_oKweSeriesType.growth;
    settings.trend = true;
    const filled = rangeAfterFill(range, isVertical, index);
    this.fillSeries(settings, [range], filled, (isStep) => {
      this.view.select(filled);
      this.offerFills(isStep ? lastFill : null);
    });
  },

  /** How the selected cells would go on. */
  kwe_getSeriesSettings(): kwe_CSeriesSettings {
    this.settleCells();
    const { sheet, selectedRange: range } = this.view;
    const settings = new kwe_CSeriesSettings();
    // The step would tell of cells that somebody may not see.
    if (!sheet || sheet.checkSources([range]) !== c_oKweError.ID.No) return settings;
    const { rows, columns } = c_oKweSeriesInType;
    settings.seriesIn = range.getWidth() > range.getHeight() ? rows : columns;
    const first = sheet.getCell3(range.r1, range.c1);
    if (first.isDate()) settings.type = c_oKweSeriesType.date;
    const isVertical = settings.seriesIn === columns;
    const points: { x: number; y: number }[] = [];
    const [r2, c2] = isVertical ? [range.r2, range.c1] : [range.r1, range.c2];
    let [x, before] = [0, range.r1];
    sheet.getRange3(range.r1, range.c1, r2, c2)._foreachNoEmpty(({ number }, row, col) => {
      if (number === null || isFilteredOut(sheet, row)) return;
      x += shownRowsTo(sheet, before, row);
      before = row;
      points.push({ x: isVertical ? x : col, y: number });
    });
    if (points.length > 1) settings.stepValue = withoutNoise(fitLine(points).a1);
    return settings;
  },
  /** Goes on with the selected cells as the settings say. */
  kwe_fillSeries(settings: kwe_CSeriesSettings): void {
    const { sheet } = this.view;
    if (!sheet || !this.takeTyped()) return;
    this.settleCells();
    const { ranges } = sheet.selectionRange;
    if (settings.type !== c_oKweSeriesType.autoFill) {
      this.fillSeries(settings, ranges);
      return;
    }
    const isVertical = settings.seriesIn === c_oKweSeriesInType.columns;
    const fills = ranges.flatMap((selected) => {
      const range = withinData(sheet, selected);
      const filled = _getFilledRange(sheet, range, isVertical);
      if (!filled) return [];
      const index = isVertical ? range.r2 - filled.r1 : range.c2 - filled.c1;
      const size = isVertical ? filled.getHeight() : filled.getWidth();
      return index >= size ? [{ range: filled, step: { isVertical, index } }] : [];
    });
    const [first] = fills;
    if (fills.length > 1) this.promoteCells(fills, false, null);
    else if (first) this.fillCells(first.range, first.step, false);
  },
  /** Without a target the series end with their ranges, or with their last value. */
  fillSeries(
    settings: kwe_CSeriesSettings,
    ranges: readonly Range[],
    target: Range | null = null,
    onEnd: (isStep: boolean) => void = () => {},
  ): void {
    const { view } = this;
    const { sheet } = view;
    if (!sheet || !this.canEdit() || !view.allows(sheet.checkSources(ranges))) return;
    const series = ranges.map((range) => {
      const serial = new CSerial(settings, sheet, range, target);
      return { serial, lines: serial.getFilledCells() };
    });
    const changed = series.flatMap(({ lines }) => lines.map((line) => line.changed));
    if (!view.allows(changed.length ? sheet.checkContents(changed) : c_oKweError.ID.CannotFillRange)) return;
    const place = changed.reduce((all, one) => all.union(one));
    if (cellsIn([place]) > cellsAtOnce && !sheet.getSheetProtection()) {
      const paste = this.pasteFilled(sheet, [place], false, function* (into): Steps {
        for (const { serial, lines } of series) yield* serial.fill(lines, into);
      });
      if (paste) this.pasteInTurns(paste.prepare(), paste.cells, () => onEnd(paste.put()));
      return;
    }
    const isStep = view.edit(() =>
      this.changeEntries(sheet, changed, () => {
        for (const { serial, lines } of series) serial.exec(lines);
      }),
    );
    onEnd(isStep);
  },

  /**
   * Copies the first row of each selected range into its others, or the first column; the last ones where it goes back. A
   * single one gets what its neighbour has.
   */
  kwe_fill(direction: 'down' | 'right' | 'up' | 'left'): void {
    const { sheet } = this.view;
    if (!sheet || !this.takeTyped()) return;
    const isVertical = direction === 'down' || direction === 'up';
    const fills = sheet.selectionRange.ranges.flatMap((range) => copiedLine(sheet, range, direction) ?? []);
    // What a filter hides is no part of the fill.
    const parts = fills.flatMap(({ from, to }) =>
      partsShown(sheet, to).map((part) => ({
        part,
        source: isVertical ? from : new Range(from.c1, part.r1, from.c2, part.r2),
      })),
    );
    if (parts.length === 0 || !this.view.allows(sheet.checkSources(parts.map(({ source }) => source)))) return;
    if (!this.view.allows(sheet.checkContents(parts.map(({ part }) => part)))) return;
    const planned = parts.flatMap(({ part, source }) => copyingFill(source, sheet, part, sheet) ?? []);
    if (planned.length) this.runFills(sheet, planned);
    if (planned.length < parts.length) this.view.allows(c_oKweError.ID.PastInMergeAreaError);
  },
});
