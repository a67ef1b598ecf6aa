import { columnName } from '../../base/columnNames.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import {
  type CNumLit,
  CNumRef,
  type CStrCache,
  type CStrRef,
  type SourceCell,
  type SourceCells,
} from '../model/data.ts';
import type { CSeriesBase, SourceSeries } from '../model/series.ts';
import { followPoints, seriesFor } from './keepLooks.ts';
import { referencesBeside } from './referencesBeside.ts';
import { seriesInOrder, setChartSeries } from './setChartSeries.ts';

/** What a series reads of its workbook. */
export interface ChartFormulas {
  readonly name: string | null;
  readonly categories: string | null;
  readonly values: string | null;
  readonly sizes: string | null;
  /** The categories are numbers: days, or places along the axis. */
  readonly arePlaces: boolean;
}

/** What stood in some cells last. */
interface KeptCells {
  readonly formula: string;
  readonly values: readonly (readonly [index: number, text: string])[];
  readonly areNumbers: boolean;
  /** That of the numbers. */
  readonly format: string | null;
}

/** What a chart reads beside its series, such as how far error bars reach. */
export interface CellsBeside {
  readonly formula: string;
  readonly areNumbers: boolean;
}

/** The data of a chart, as somebody edits them beside the document. */
export interface ChartData {
  readonly series: readonly ChartFormulas[];
  readonly beside: readonly CellsBeside[];
  /** Hidden cells are shown, too. */
  readonly isWithHidden: boolean;
  /** The workbook that the chart brings along; without one, what the chart knows of its cells. */
  readonly workbook: Uint8Array | null;
  readonly cells: readonly KeptCells[];
}

/** The same after that. */
export interface EditedChartData {
  readonly workbook: Uint8Array;
  readonly series: readonly SourceSeries[];
  /** What the cells beside the series hold now, by the formula that the chart has for them. */
  readonly beside: ReadonlyMap<string, SourceCells>;
}

function kept(formula: string | null | undefined, cache: CNumLit | CStrCache | null | undefined): KeptCells[] {
  if (!formula || !cache) return [];
  const values = cache.pts.map(({ idx, val }) => [idx ?? 0, String(val ?? '')] as const);
  const areNumbers = 'formatCode' in cache;
  return [{ formula, values, areNumbers, format: areNumbers ? cache.formatCode : null }];
}

/** The series that people have taken out of the chart, but may show again. */
const hiddenSeries = (space: CChartSpace): CSeriesBase[] =>
  space.chart?.plotArea?.charts.flatMap(({ filteredSeries }) => filteredSeries) ?? [];

function referencesOf(series: CSeriesBase): (CNumRef | CStrRef)[] {
  const categories = series.getCategories();
  const numbers = [series.getNumbers(), series.getSizes(), categories].map((one) => one?.numRef);
  return [series.tx?.strRef, categories?.strRef, ...numbers].filter((one) => one !== null && one !== undefined);
}

/** Null for a chart whose data can't be edited: those of another file, or of a newer kind. */
export function readChartData(space: CChartSpace): ChartData | null {
  const all = seriesInOrder(space);
  const series = all.map((one) => ({
    name: one.tx?.getFormula() || null,
    categories: one.getCategories()?.getFormula() || null,
    values: one.getNumbers()?.getFormula() || null,
    sizes: one.getSizes()?.getFormula() || null,
    arePlaces: Boolean(one.getCategories()?.numRef) || 'xVal' in one,
  }));
  if (
    space.isChartEx() ||
    space.externalReference?.path ||
    !series.length ||
    series.some(({ values }) => !values || values.includes('['))
  )
    return null;
  const references = [...referencesBeside(space), ...hiddenSeries(space).flatMap(referencesOf)].filter(
    ({ f }) => f && !f.includes('['),
  );
  const beside = references.map((one) => ({ formula: one.f!, areNumbers: one instanceof CNumRef }));
  const cells = all.flatMap((one) => {
    const categories = one.getCategories();
    return [
      ...kept(one.tx?.strRef?.f, one.tx?.strRef?.strCache),
      ...kept(categories?.getFormula(), categories?.getLit()),
      ...kept(one.getNumbers()?.getFormula(), one.getValLit()),
      ...kept(one.getSizes()?.getFormula(), one.getSizes()?.getLit()),
    ];
  });
  cells.push(...references.flatMap((one) => kept(one.f, one instanceof CNumRef ? one.numCache : one.strCache)));
  const isWithHidden = space.chart?.plotVisOnly === false;
  return { series, beside, isWithHidden, workbook: space.XLSX?.length ? space.XLSX : null, cells };
}

function unlink(reference: { f: string | null; setF(formula: string): void } | null | undefined): void {
  if (reference?.f?.includes('[')) reference.setF(reference.f.replace(/\[[^\]]*\]/g, ''));
}

/** Forgets the workbook elsewhere that a chart is linked to. What it shows becomes its own. */
export function unlinkChart(space: CChartSpace): void {
  space.setExternalReference(null);
  for (const one of seriesInOrder(space)) {
    const categories = one.getCategories();
    const texts = [one.tx?.strRef, categories?.strRef, categories?.multiLvlStrRef];
    for (const reference of [...texts, categories?.numRef, one.getNumbers()?.numRef, one.getSizes()?.numRef])
      unlink(reference);
  }
  for (const reference of referencesBeside(space)) unlink(reference);
}

/**
 * The chart of a pivot table leaves out the totals among its cells. Away from that table, what it shows stands in cells of
 * its own. Answers whether it is such a chart; one with names of several levels keeps its cells.
 */
export function leavePivotTable(space: CChartSpace): boolean {
  const all = seriesInOrder(space);
  if (!space.pivotSource || all.some((one) => one.getCategories()?.getLevels())) return false;
  for (const [index, one] of all.entries()) {
    const values = one.getValLit();
    const count = Math.max(1, values?.ptCount ?? 0);
    const cellsOf = (column: number): string => {
      const name = columnName(column);
      return `Sheet1!$${name}$2:$${name}$${count + 1}`;
    };
    const NumCache = Array<SourceCell | null>(count).fill(null);
    for (const { idx, val, formatCode } of values?.pts ?? [])
      NumCache[idx ?? 0] = { val: val ?? 0, numFormatStr: formatCode };
    const names = one.getCategories()?.getValues(count) ?? [];
    one.fillFromKweSeries(
      {
        Val: { Formula: cellsOf(index + 1), NumCache },
        FormatCode: values?.formatCode ?? null,
        Cat: names.length ? { Formula: cellsOf(0), NumCache: names.map((val) => ({ val })) } : null,
        TxCache: { Formula: `Sheet1!$${columnName(index + 1)}$1`, NumCache: [{ val: one.getSeriesName() }] },
      },
      true,
    );
  }
  space.setPivotSource(null);
  return true;
}

export function writeChartData(space: CChartSpace, { workbook, series, beside }: EditedChartData): void {
  const known = seriesFor(space, series, seriesInOrder(space));
  for (const [index, one] of known.entries()) if (one && series[index]) followPoints(one, series[index]);
  if (!setChartSeries(space, series)) return;
  space.setXLSX(workbook);
  // Other cells may stand where those of a hidden one did.
  const isThere = (one: CSeriesBase): boolean =>
    String(beside.get(one.tx?.strRef?.f ?? '')?.NumCache[0]?.val ?? '') === one.getSeriesName();
  const hidden = hiddenSeries(space).filter(isThere).flatMap(referencesOf);
  for (const reference of [...referencesBeside(space), ...hidden]) {
    const cells = beside.get(reference.f ?? '');
    if (cells) reference.fillFromKwe(cells, true);
  }
}
