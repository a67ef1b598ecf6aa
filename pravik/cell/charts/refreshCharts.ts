import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import {
  CMultiLvlStrRef,
  type CNumLit,
  CNumRef,
  type CStrCache,
  CStrRef,
  type SourceCell,
} from '../../common/charts/model/data.ts';
import type { CSeriesBase } from '../../common/charts/model/series.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import type { DrawingBase } from '../drawings/DrawingBase.ts';
import { setDrawings } from '../drawings/sheetDrawings.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellsOf, rangesOf } from './chartCells.ts';
import { linesOf } from './readCells.ts';

type Reference = CNumRef | CStrRef;

/** All that a series reads of cells: its name, its numbers and what they stand for. */
function referencesOf(series: CSeriesBase): Reference[] {
  const sources = [
    series.tx?.strRef,
    series.getNumbers()?.numRef,
    series.getSizes()?.numRef,
    series.getCategories()?.numRef,
    series.getCategories()?.strRef,
  ];
  return sources.filter((one) => one instanceof CNumRef || one instanceof CStrRef);
}

const isSame = (cache: CNumLit | CStrCache | null, cells: readonly (SourceCell | null)[]): boolean => {
  if (!cache || (cache.ptCount ?? 0) !== cells.length) return false;
  return cells.every((cell, index) => {
    const kept = cache.getPtByIndex(index)?.val ?? null;
    if (cell === null) return kept === null || kept === '';
    return typeof kept === 'number'
      ? Math.abs(kept - Number(cell.val)) <= Math.abs(kept) * 1e-12
      : kept === String(cell.val);
  });
};

/** Takes over what cells hold now. Answers whether that is something else than before. */
function refresh(reference: Reference, ws: Worksheet, isWithHidden: boolean): boolean {
  const { f } = reference;
  // Other workbooks aren't here.
  if (!f || /\[/.test(f)) return false;
  const ranges = rangesOf(f, ws);
  if (ranges.length === 0) return false;
  const isNumber = reference instanceof CNumRef;
  const cells = cellsOf(ranges, isNumber, isWithHidden);
  const cache = isNumber ? reference.numCache : reference.strCache;
  if (isSame(cache, cells)) return false;
  const formatCode = isNumber ? reference.numCache?.formatCode : null;
  reference.fillFromKwe({ Formula: f, NumCache: cells }, true);
  if (isNumber && formatCode) reference.numCache?.setFormatCode(formatCode);
  return true;
}

/** Names of several levels. */
function refreshLevels(reference: CMultiLvlStrRef, count: number, ws: Worksheet): boolean {
  const { f, multiLvlStrCache } = reference;
  if (!f || f.includes('[')) return false;
  const [reading, ...others] = rangesOf(f, ws);
  if (!reading || others.length) return false;
  const { r1, r2 } = reading.range;
  const lines = linesOf(reading, r2 - r1 + 1 === count || undefined);
  const known = multiLvlStrCache?.lvl.toReversed() ?? [];
  if (known.length === lines.length && lines.every((cells, index) => isSameLevel(known[index]!, cells))) return false;
  reference.fillLevels(f, lines);
  return true;
}
const isSameLevel = (level: CStrCache, cells: readonly (SourceCell | null)[]): boolean =>
  cells.every((cell, index) => (level.getPtByIndex(index)?.val ?? '') === String(cell?.val ?? ''));

/** Lets a chart show what its cells hold now. That is no step of its own: it follows from the change of the cells. */
export function refreshChart(space: CChartSpace, ws: Worksheet): boolean {
  // Of a pivot table the chart shows less than its cells.
  if (space.pivotSource) return false;
  const isWithHidden = space.chart?.plotVisOnly === false;
  const run = (): boolean => {
    let isChanged = false;
    const hidden = space.chart?.plotArea?.charts.flatMap(({ filteredSeries }) => filteredSeries) ?? [];
    for (const series of [...space.getAllSeries(), ...hidden]) {
      const categories = series.getCategories();
      if (categories?.multiLvlStrRef instanceof CMultiLvlStrRef)
        isChanged = refreshLevels(categories.multiLvlStrRef, series.getValuesCount(), ws) || isChanged;
      for (const reference of referencesOf(series)) isChanged = refresh(reference, ws, isWithHidden) || isChanged;
    }
    if (isChanged) space.handleUpdateTheme();
    return isChanged;
  };
  return ExecuteNoHistory(run, null, []);
}

/** The same for all charts of a sheet, so that they are saved like that, too. */
export function refreshCharts(ws: Worksheet): void {
  const changed = new Map<DrawingBase, boolean>();
  for (const drawing of ws.Drawings)
    for (const chart of chartsIn(drawing.graphicObject)) if (refreshChart(chart, ws)) changed.set(drawing, true);
  if (changed.size > 0) setDrawings(ws, ws.Drawings, changed, false);
}

function chartsIn(drawing: CGraphicObjectBase | null): CChartSpace[] {
  if (drawing instanceof CChartSpace) return [drawing];
  return drawing instanceof CGroupShape ? drawing.spTree.flatMap(chartsIn) : [];
}
