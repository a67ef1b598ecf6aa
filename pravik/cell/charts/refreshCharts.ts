import { referencesBeside } from '../../common/charts/commands/referencesBeside.ts';
import { setChartSeries } from '../../common/charts/commands/setChartSeries.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import {
  type CCat,
  type CDataLabelsRange,
  CMultiLvlStrRef,
  type CNumLit,
  CNumRef,
  type CStrCache,
  CStrRef,
  formatOf,
  type SourceCell,
  type SourceCells,
} from '../../common/charts/model/data.ts';
import { CDimension, CNumericDimension, CStringDimension, CTextData } from '../../common/charts/model/extendedData.ts';
import type { CSeriesBase, SourceSeries } from '../../common/charts/model/series.ts';
import type { CPivotSource } from '../../common/charts/model/spaceRecords.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { listed, renewList } from '../binary/drawingItems.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { lastWrite } from '../memory/SheetMemory.ts';
import { type ChartedPivot, findPivotTable, renamedPivot, seriesOfPivot } from '../pivots/following/pivotCharts.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { cellsOf, formulaOfAll, rangesOf, usedPart } from './chartCells.ts';
import { linesOf } from './readCells.ts';

type Reference = CNumRef | CStrRef | CMultiLvlStrRef | CDataLabelsRange | CDimension | CTextData;

function referencesOf(series: CSeriesBase): (Reference | null | undefined)[] {
  const categories = series.getCategories();
  return [
    series.tx?.strRef,
    series.getNumbers()?.numRef,
    series.getSizes()?.numRef,
    categories?.numRef,
    categories?.strRef,
    categories?.multiLvlStrRef,
  ];
}

/** All that a chart reads of cells. */
function allReferences(space: CChartSpace): Reference[] {
  const charts = space.chart?.plotArea?.charts ?? [];
  const newer = space.chart?.plotArea?.plotAreaRegion?.series ?? [];
  const all = [
    ...referencesBeside(space),
    ...charts.flatMap(({ series, filteredSeries }) => [...series, ...filteredSeries]).flatMap(referencesOf),
    ...(space.chartData?.data.flatMap(({ dimension }) => dimension) ?? []),
    ...newer.map(({ text }) => text?.txData),
  ];
  return all.filter((one) => one !== null && one !== undefined);
}

const plainFormula = /^\(?(?:(?:'(?:[^']|'')+'|[^'!(),]+)!\$?[A-Z]{1,3}\$?\d+(?::\$?[A-Z]{1,3}\$?\d+)?,?)+\)?$/i;
const formulaOf = (reference: Reference): string =>
  (typeof reference.f === 'string' ? reference.f : reference.f?.content) ?? '';

export const formulasOfChart = (space: CChartSpace): string[] => allReferences(space).map(formulaOf);

/** The cells of a chart are called otherwise now: nothing that it shows has changed. */
export function renameFormulas(space: CChartSpace, names: ReadonlyMap<string, string>): void {
  for (const reference of allReferences(space)) {
    const name = names.get(formulaOf(reference));
    if (name === undefined) continue;
    if (reference instanceof CDimension || reference instanceof CTextData) reference.f!.content = name;
    else reference.f = name;
  }
  space.changeCount++;
}

/**
 * A chart that leaves its workbook names its cells themselves: what its names stand for may go by cells that don't come along.
 */
export function replaceNames(space: CChartSpace, ws: Worksheet): void {
  for (const reference of allReferences(space)) {
    const formula = formulaOf(reference);
    const readings = plainFormula.test(formula) ? [] : rangesOf(formula, ws);
    if (readings.length === 0) continue;
    const cells = formulaOfAll(readings);
    if (reference instanceof CDimension || reference instanceof CTextData) reference.f!.setContent(cells);
    else reference.setF(cells);
  }
}

/** Days and times as people read them. */
export const asTexts = (cells: readonly (SourceCell | null)[]): (SourceCell | null)[] =>
  cells.map((cell) =>
    typeof cell?.val === 'number'
      ? { ...cell, val: oNumFormatCache.get(cell.numFormatStr ?? '').formatToChart(cell.val) }
      : cell,
  );

const isSame = (cache: CNumLit | CStrCache | null | undefined, cells: readonly (SourceCell | null)[]): boolean => {
  if (!cache || (cache.ptCount ?? 0) !== cells.length) return false;
  return cells.every((cell, index) => {
    const kept = cache.getPtByIndex(index)?.val ?? null;
    if (cell === null) return kept === null || kept === '';
    return typeof kept === 'number'
      ? Math.abs(kept - Number(cell.val)) <= Math.abs(kept) * 1e-12
      : kept === String(cell.val);
  });
};

const numbersOf = (cells: readonly (SourceCell | null)[], before: string | null | undefined): CNumLit => {
  const reference = new CNumRef();
  reference.fillFromKwe({ Formula: '', NumCache: cells }, true);
  if (before && !formatOf(cells)) reference.numCache!.setFormatCode(before);
  return reference.numCache!;
};
const stringsOf = (cells: readonly (SourceCell | null)[]): CStrCache => {
  const reference = new CStrRef();
  reference.fillFromKwe({ Formula: '', NumCache: cells }, true);
  return reference.strCache!;
};

/** The data of the newer kinds of charts: one level, or several from the innermost on. */
function refreshDimension(dimension: CDimension, readings: readonly Reading[], isWithHidden: boolean): boolean {
  if (dimension instanceof CNumericDimension) {
    const [level, ...others] = dimension.levelData;
    const cells = cellsOf(readings, true, isWithHidden);
    if (!level || others.length || isSame(level, cells)) return false;
    dimension.removePart('levelData', 0);
    dimension.addLevelData(numbersOf(cells, level.formatCode));
    return true;
  }
  if (!(dimension instanceof CStringDimension) || readings.length > 1) return false;
  const count = dimension.levelData[0]?.getPtCount() ?? 0;
  const { r1, r2 } = readings[0]!.range;
  const lines = linesOf(readings[0]!, isWithHidden, r2 - r1 + 1 === count || undefined)
    .map(asTexts)
    .reverse();
  const known = dimension.levelData;
  if (known.length === lines.length && lines.every((cells, index) => isSame(known[index], cells))) return false;
  while (dimension.levelData.length) dimension.removePart('levelData', 0);
  for (const cells of lines) dimension.addLevelData(stringsOf(cells));
  return true;
}

/** Names of several levels. */
function refreshLevels(reference: CMultiLvlStrRef, [reading, ...others]: readonly Reading[], isWithHidden: boolean) {
  if (!reading || others.length) return false;
  const { f, multiLvlStrCache } = reference;
  const { r1, r2 } = reading.range;
  const isDown = r2 - r1 + 1 === multiLvlStrCache?.ptCount || undefined;
  const lines = linesOf(reading, isWithHidden, isDown).map(asTexts);
  const known = multiLvlStrCache?.lvl.toReversed() ?? [];
  const isSameLevel = (level: CStrCache, cells: readonly (SourceCell | null)[]): boolean =>
    cells.every((cell, index) => (level.getPtByIndex(index)?.val ?? '') === String(cell?.val ?? ''));
  const isKnown = known.length === lines.length && multiLvlStrCache?.ptCount === lines[0]?.length;
  if (isKnown && lines.every((cells, index) => isSameLevel(known[index]!, cells))) return false;
  reference.fillLevels(f!, lines);
  return true;
}

/** Takes over what cells hold now. Answers whether that is something else than before. */
function refresh(reference: Reference, ws: Worksheet, isWithHidden: boolean, isLinked: boolean): boolean {
  // The workbook that the chart is linked to may stand before its sheets.
  const f = isLinked ? formulaOf(reference).replace(/\[[^\]]*\]/g, '') : formulaOf(reference);
  const readings = f ? rangesOf(f, ws) : [];
  // Of other workbooks the chart may know more than this one.
  const isKnown = readings.every(
    ({ ws: sheet, range }) => sheet.workbook.linkOwner?.reference.isWhole(sheet.getName(), range) !== false,
  );
  if (readings.length === 0 || !isKnown) return false;
  if (reference instanceof CMultiLvlStrRef) return refreshLevels(reference, readings, isWithHidden);
  if (reference instanceof CDimension) return refreshDimension(reference, readings, isWithHidden);
  const isNumber = reference instanceof CNumRef;
  const found = cellsOf(readings, isNumber, isWithHidden);
  const cells = isNumber ? found : asTexts(found);
  if (reference instanceof CTextData) {
    const text = String(cells[0]?.val ?? '');
    if (!text || text === reference.v) return false;
    reference.setV(text);
    return true;
  }
  if (reference instanceof CNumRef) {
    const { numCache } = reference;
    const format = numCache?.formatCode || 'General';
    // An axis shows its numbers as the cells do.
    if ((formatOf(cells) || format) === format && isSame(numCache, cells)) return false;
    reference.setNumCache(numbersOf(cells, numCache?.formatCode));
  } else if (isSame(reference.strCache, cells)) return false;
  else reference.setStrCache(stringsOf(cells));
  return true;
}

/** Some files call names numbers, or the places of points texts: what the cells hold is shown all the same. */
function classifyCategories(source: CCat, arePlaces: boolean, ws: Worksheet, isWithHidden: boolean): boolean {
  const formula = (source.numRef ?? (arePlaces ? source.strRef : null))?.f;
  const readings = formula ? rangesOf(formula, ws) : [];
  const cells = readings.length > 0 ? cellsOf(readings, false, isWithHidden) : [];
  const [before, wereNumbers] = [source.getValues(), source.getNumbers() !== null];
  source.calculatedRef = null;
  if (cells.some((cell) => cell && typeof cell.val !== 'number' && cell.number === null)) {
    const [{ range }, ...others] = readings as readonly [Reading, ...Reading[]];
    const isBlock = others.length === 0 && range.getWidth() > 1 && range.getHeight() > 1;
    source.calculatedRef = isBlock ? new CMultiLvlStrRef() : new CStrRef();
    if (source.calculatedRef instanceof CStrRef) {
      source.calculatedRef.setF(formula!);
      source.calculatedRef.setStrCache(stringsOf(asTexts(cells)));
    } else source.calculatedRef.fillLevels(formula!, linesOf(readings[0]!, isWithHidden).map(asTexts));
  } else if (!source.numRef && cells.some(Boolean)) {
    source.calculatedRef = new CNumRef();
    source.calculatedRef.setF(formula!);
    source.calculatedRef.setNumCache(numbersOf(cellsOf(readings, true, isWithHidden), null));
  }
  const after = source.getValues();
  if ((source.getNumbers() !== null) !== wereNumbers) return true;
  return after.length !== before.length || after.some((text, index) => text !== before[index]);
}

/** The pivot tables that charts have shown last. */
const shownPivots = new WeakMap<CChartSpace, PivotRecord>();

/** The chart calls its pivot table by a name that means none, or another one. */
const isMisnamed = ({ name }: CPivotSource, { ws, pivot }: ChartedPivot): boolean =>
  findPivotTable(ws.workbook, name ?? '')?.pivot !== pivot;

/** The pivot table of a chart. Its series lead there, also on a copy of the sheet; the name counts where they lead nowhere. */
function pivotOf(space: CChartSpace, ws: Worksheet): ChartedPivot | null {
  const { pivotSource } = space;
  if (!pivotSource) return null;
  const text = pivotSource.name ?? '';
  const name = text.slice(text.lastIndexOf('!') + 1);
  for (const reference of allReferences(space))
    for (const place of rangesOf(formulaOf(reference), ws)) {
      const pivot = place.ws.pivotTables.find(
        ({ table }) => table.name === name && table.range?.isIntersect(place.range),
      );
      if (pivot) return { ws: place.ws, pivot };
    }
  return findPivotTable(ws.workbook, text);
}

/** Of a pivot table, a chart shows the values without totals. */
function refreshPivotChart(space: CChartSpace, ws: Worksheet): boolean {
  const found = pivotOf(space, ws);
  if (!found) return false;
  const source = space.pivotSource!;
  const isRenamed = isMisnamed(source, found);
  if (isRenamed) source.setName(renamedPivot(source.name ?? '', found));
  shownPivots.set(space, found.pivot);
  const sources = seriesOfPivot(found.ws, found.pivot);
  // People may have moved the series in the chart. The report may show the same at another place.
  const shown = space.getAllSeries();
  const known = new Map(shown.map((one) => [plainName(one.getNumbers()?.numRef?.f), one]));
  const isKnown = ({ Val, Cat, TxCache }: SourceSeries): boolean => {
    const series = known.get(plainName(Val.Formula));
    const categories = series?.getCategories();
    const names = categories?.strRef?.strCache ?? categories?.numRef?.numCache;
    // Names of several levels are compared by how many there are.
    const isNamed = names ? isSame(names, asCells(Cat)) : !categories?.multiLvlStrRef === !Cat;
    return (
      series !== undefined &&
      isSame(series.getNumbers()?.numRef?.numCache, asCells(Val)) &&
      isNamed &&
      isSame(series.tx?.strRef?.strCache, asCells(TxCache))
    );
  };
  if (!sources.length || (shown.length === sources.length && sources.every(isKnown))) return isRenamed;
  return setChartSeries(space, sources) || isRenamed;
}
const plainName = (formula: string | null | undefined): string => (formula ?? '').replace(/['$]/g, '');
const asCells = (cells: SourceCells | null | undefined): (SourceCell | null)[] =>
  (cells?.NumCache ?? []).map((cell) => cell ?? null);

/** Nobody sees any of the cells. */
const isHidden = ({ ws, range }: Reading): boolean => {
  const { r1, c1, r2, c2 } = usedPart({ ws, range });
  let [row, col] = [r1, c1];
  while (row <= r2 && ws.getRowHidden(row)) row++;
  while (col <= c2 && ws.getColHidden(col)) col++;
  return row > r2 || col > c2;
};

/** A chart of visible cells leaves out the series that have none. */
function isLeftOut(series: CSeriesBase, ws: Worksheet): boolean {
  const formula = series.getNumbers()?.numRef?.f;
  const readings = formula ? rangesOf(formula, ws) : [];
  return readings.length > 0 && readings.every(isHidden);
}

function hideSeries(space: CChartSpace, ws: Worksheet, isWithHidden: boolean): boolean {
  let isChanged = false;
  for (const series of space.getAllSeries()) {
    const isOut = !isWithHidden && isLeftOut(series, ws);
    isChanged ||= isOut !== series.isHidden;
    series.isHidden = isOut;
  }
  return isChanged;
}

/** A chart that leaves its workbook shows the series that it showed there. */
export function dropHiddenSeries(space: CChartSpace, ws: Worksheet): void {
  if (space.chart?.plotVisOnly === false) return;
  const all = space.getAllSeries();
  const leftOut = all.filter((series) => isLeftOut(series, ws));
  if (leftOut.length < all.length) for (const series of leftOut) space.chart!.plotArea!.removeSeries(series);
}

/**
 * Lets a chart show what its cells hold now. That is no step of its own: it follows from the change of the cells. Only a chart
 * that is linked to them from another document records it.
 */
export function refreshChart(space: CChartSpace, ws: Worksheet, isLinked = false): boolean {
  const isWithHidden = space.chart?.plotVisOnly === false;
  const run = (): boolean => {
    if (space.pivotSource) return refreshPivotChart(space, ws);
    let isChanged = false;
    for (const reference of allReferences(space))
      isChanged = refresh(reference, ws, isWithHidden, isLinked) || isChanged;
    for (const series of space.chart?.plotArea?.charts.flatMap((chart) => chart.series) ?? []) {
      const source = series.getCategories();
      const arePlaces = 'xVal' in series;
      if (source?.numRef || (arePlaces && source?.strRef))
        isChanged = classifyCategories(source, arePlaces, ws, isWithHidden) || isChanged;
    }
    if (!isLinked) isChanged = hideSeries(space, ws, isWithHidden) || isChanged;
    if (isChanged) space.handleUpdateTheme();
    return isChanged;
  };
  return isLinked ? run() : ExecuteNoHistory(run, null, []);
}

// Which charts a change concerns

/**
 * What a chart reads, by its formulas. Names can come to mean other cells, and sheets that are missing can come: the charts that
 * name such are always asked.
 */
interface Known {
  readonly formulas: string;
  readonly readings: readonly Reading[];
  readonly isOpen: boolean;
  /** The changes of the chart after which the formulas were read. */
  readonly changeCount: number;
}
const known = new WeakMap<CChartSpace, Known>();

/** The changes that the charts of a workbook have seen. */
interface Seen {
  write: number;
  readonly hidden: Map<Worksheet, number>;
}
const seenBy = new WeakMap<Workbook, Seen>();

/** Whether a chart reads cells that were changed after some change, or of a sheet of which something was hidden. */
function isConcerned(space: CChartSpace, ws: Worksheet, write: number, hidden: ReadonlySet<Worksheet>): boolean {
  const found = pivotOf(space, ws);
  if (found && (shownPivots.get(space) !== found.pivot || isMisnamed(space.pivotSource!, found))) return true;
  const { changeCount } = space;
  const own = known.get(space);
  if (own?.changeCount !== changeCount) {
    const texts = allReferences(space).map(formulaOf).filter(Boolean);
    const formulas = texts.join('\n');
    if (own?.formulas === formulas && !own.isOpen) known.set(space, { ...own, changeCount });
    else {
      const found = texts.map((one) => rangesOf(one, ws));
      const isOpen = texts.some((one, place) => !found[place]!.length || !plainFormula.test(one));
      known.set(space, { formulas, readings: found.flat(), isOpen, changeCount });
    }
    // An undo or redo may have brought back what the cells held before.
    return true;
  }
  if (own.isOpen) return true;
  for (const { ws: sheet, range } of own.readings) {
    if (hidden.has(sheet)) return true;
    // Columns that are no longer in use may have lost what the chart shows.
    for (let col = range.c1; col <= Math.min(range.c2, sheet.getColDataLength() - 1); col++)
      if ((sheet.getColDataNoEmpty(col)?.written ?? 0) > write) return true;
  }
  return false;
}

/** Lets the charts of a workbook follow its cells, wherever they stand: so they are printed and saved, too. */
export function refreshCharts({ workbook }: Worksheet): void {
  const seen = seenBy.get(workbook) ?? { write: 0, hidden: new Map<Worksheet, number>() };
  seenBy.set(workbook, seen);
  const hidden = new Set<Worksheet>();
  for (const ws of workbook.aWorksheets) {
    const { changes } = ws.hiddenManager;
    if (changes !== (seen.hidden.get(ws) ?? 0)) hidden.add(ws);
    seen.hidden.set(ws, changes);
  }
  for (const ws of workbook.aWorksheets) {
    for (const drawing of ws.Drawings)
      for (const chart of chartsIn(drawing.graphicObject))
        if (isConcerned(chart, ws, seen.write, hidden) && refreshChart(chart, ws) && drawing.list)
          renewList(drawing.list, () => listed(drawing.written(true)));
  }
  seen.write = lastWrite();
}

function chartsIn(drawing: CGraphicObjectBase | null): CChartSpace[] {
  if (drawing instanceof CChartSpace) return [drawing];
  return drawing instanceof CGroupShape ? drawing.spTree.flatMap(chartsIn) : [];
}
