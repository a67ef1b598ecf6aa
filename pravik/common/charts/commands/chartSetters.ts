/*
 * Gives charts the methods by which scripts change values, names, categories, fills, outlines and
 * number formats. Values and names go into the cached points of the chart first; the same changes
 * are then gathered as cells and handed to `onDataUpdate`, which brings the embedded workbook into
 * line. Charts on sheets take ranges instead, and pass them on to their series. Fills and outlines
 * share one path: a setter wraps its argument as a `Look`, a helper finds the parts that are
 * meant, and `paint` sets it there.
 */
import { c_oKweError } from '../../base/codes/editorNotices.ts';
import { historyitem_type_ValAx } from '../../base/codes/objectTypes.ts';
import { methodsOf } from '../../base/methods.ts';
import { checkOOXMLSignature } from '../../base/zip/checkOOXMLSignature.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { symbolAt } from '../drawing/markers.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { type CCat, CNumericPoint, type CNumRef, CStringPoint, type CStrRef } from '../model/data.ts';
import { CDPt, CMarker } from '../model/formats.ts';
import type { CSeriesBase } from '../model/series.ts';
import { CNumFmt } from '../model/texts.ts';
import type { CChartBase } from '../model/typedCharts.ts';
import { type NewCells, setWorkbookCells } from './workbookCells.ts';

// What scripts write into a chart. Series are told by their `idx`, points by their place in the series. Each setter answers
// whether it changed something. Charts on sheets take their data from cells; the others bring theirs along.

interface Looks {
  readonly spPr: CSpPr | null;
  setSpPr(looks: CSpPr | null): void;
}
/**
 * Creates the properties on first use, so even asking for them changes the part. Call it only when
 * something is about to be set.
 */
function looksOf(part: Looks): CSpPr {
  if (!part.spPr) part.setSpPr(new CSpPr());
  return part.spPr!;
}

/** A fill, or a line: the two are set alike. */
type Look = { readonly fill: CUniFill } | { readonly line: CLn };
/**
 * With `isCopy` the part gets a duplicate. Without it the caller's own object goes in, which is
 * right for one part only: two parts would otherwise share one fill, and a change to either would
 * show in both.
 */
function paint(part: Looks, look: Look, isCopy = false): void {
  if ('fill' in look) looksOf(part).setFill(isCopy ? look.fill.createDuplicate() : look.fill);
  else looksOf(part).setLn(isCopy ? look.line.createDuplicate() : look.line);
}

/**
 * Not every kind of series has markers, so both members are optional; `paintMarkers` takes a
 * missing `setMarker` as the sign of a kind without them.
 */
type Marked = CSeriesBase & { marker?: CMarker | null; setMarker?(marker: CMarker): void };

/** The series that is meant, or all. */
const chosen = (space: CChartSpace, idx: number, isAll = false): CSeriesBase[] =>
  space.getAllSeries().filter((series) => isAll || series.idx === idx);

function paintSeries(space: CChartSpace, look: Look, idx: number, isAll?: boolean): boolean {
  const series = chosen(space, idx, isAll);
  for (const one of series) {
    paint(one, look, series.length > 1);
    // Points with properties of their own would keep their old look, so they are painted along
    // with the series. Their look is always a copy, since the series may hold the original.
    for (const point of one.dPt) if (point.spPr) paint(point, look, true);
  }
  return series.length > 0;
}

/**
 * Finds the settings of a single point or adds new ones. The index isn't checked here: callers
 * make sure first that the series has such a point, or settings for a missing point would be left
 * behind.
 */
function pointOf(series: CSeriesBase, index: number): CDPt {
  const known = series.getDptByIdx(index);
  if (known) return known;
  const point = new CDPt();
  point.setIdx(index);
  series.addDPt(point);
  return point;
}

function paintPoint(space: CChartSpace, look: Look, idx: number, index: number, isAll?: boolean): boolean {
  // Series too short for the index drop out before anything is painted. With four values, 3 passes
  // and 4 doesn't; if no series is left, the answer is false and nothing was added.
  const series = chosen(space, idx, isAll).filter((one) => index >= 0 && index < one.getValuesCount());
  for (const one of series) paint(pointOf(one, index), look, series.length > 1);
  return series.length > 0;
}

/**
 * Works on one series, also with `isAll`: that flag means all markers of the series, not all
 * series, and makes `index` irrelevant.
 */
function paintMarkers(space: CChartSpace, look: Look, idx: number, index: number, isAll?: boolean): boolean {
  const [series] = chosen(space, idx) as Marked[];
  if (!series?.setMarker) return false;
  if (isAll) {
    if (!series.marker) return false;
    paint(series.marker, look);
    // Only markers with properties of their own need the new look, as a copy each.
    for (const { marker } of series.dPt) if (marker?.spPr) paint(marker, look, true);
    return true;
  }
  if (!series.getValLit()?.getPtByIndex(index)) return false;
  // A point without a symbol gets nothing of its own.
  if (symbolAt(series.parent as CChartBase, series, index) === null) return false;
  const point = pointOf(series, index);
  // The new marker starts as a duplicate of the one of the series, so that the point keeps its
  // symbol and size and differs only in what is painted next.
  if (!point.marker) point.setMarker(series.marker?.createDuplicate() ?? new CMarker());
  paint(point.marker!, look);
  return true;
}

/** Where the values come from that were set. */
function cellsOf(source: CNumRef | CStrRef | null | undefined, values: NewCells['values']): NewCells[] {
  const cache = source && ('numCache' in source ? source.numCache : source.strCache);
  // Without a formula, a cache or a changed value there is no cell to write, and the empty list
  // lets callers spread the result without asking.
  return source?.f && cache && values.size ? [{ formula: source.f, values, count: cache.ptCount ?? 0 }] : [];
}

const { No } = c_oKweError.ID;
const isText = (value: unknown): value is string => typeof value === 'string';

export const chartSetters = methodsOf<CChartSpace>()({
  /** The data that the chart shows have changed: the cells of the workbook that it brings along take them over. */
  onDataUpdate(cells: readonly NewCells[] = []): void {
    const workbook = this.XLSX?.length && cells.length ? setWorkbookCells(this.XLSX, cells) : null;
    // One that came with a chart of a sheet can't be changed here: what the chart knows of its cells takes its place.
    const isOfEditor = !!this.XLSX?.length && !checkOOXMLSignature(this.XLSX);
    // A changed workbook replaces the old one. If the cells couldn't be written, the bytes are
    // emptied only where they lack the OOXML signature; a workbook that has it stays as it was.
    // Without cells neither happens.
    if (workbook) this.setXLSX(workbook);
    else if (cells.length && isOfEditor) this.setXLSX(new Uint8Array());
    this.handleUpdateData();
  },

  SetValuesToDataPoints(aData: readonly unknown[], nSeria: number): boolean {
    const numRef = this.isWorkbookChart() ? null : chosen(this, nSeria)[0]?.getNumbers()?.numRef;
    const cache = numRef?.numCache;
    const values = new Map<number, number>();
    for (const [index, value] of aData.entries()) {
      // Entries that aren't numbers leave their point alone, and those past the point count are
      // dropped: the series never grows here. For [1, 'a', 3] only the indexes 0 and 2 are
      // written.
      if (!cache || typeof value !== 'number' || index >= cache.getPtCount()) continue;
      let point = cache.getPtByIndex(index);
      // A cache can have gaps where cells were empty. The index is set before the point is added,
      // as its place in the order depends on it.
      if (!point) {
        point = new CNumericPoint();
        point.setIdx(index);
        cache.addPtInOrder(point);
      }
      point.setVal(value);
      values.set(index, value);
    }
    if (values.size) this.onDataUpdate(cellsOf(numRef, values));
    return values.size > 0;
  },

  SetXValuesToDataPoints(aData: readonly unknown[]): boolean {
    const cells: NewCells[] = [];
    let isChanged = false;
    for (const series of this.isWorkbookChart() ? [] : this.getAllSeries()) {
      // Series without x values yield neither reference, so nothing is found for them below and
      // they add no cells.
      const { numRef, strRef } = (series as { xVal?: CCat | null }).xVal ?? {};
      const values = new Map<number, string | number>();
      for (const [index, value] of aData.entries()) {
        const point = (numRef?.numCache ?? strRef?.strCache)?.getPtByIndex(index);
        // The kind of the existing point decides: a numeric one takes numbers only, a text one
        // also takes numbers, written as text. Missing points aren't created.
        if (point instanceof CNumericPoint && typeof value === 'number') point.setVal(value);
        else if (point instanceof CStringPoint && (typeof value === 'number' || isText(value)))
          point.setVal(String(value));
        else continue;
        values.set(index, value);
        isChanged = true;
      }
      cells.push(...cellsOf(numRef ?? strRef, values));
    }
    // The update comes once, after all series, so that the workbook is rewritten a single time
    // with all cells.
    if (isChanged) this.onDataUpdate(cells);
    return isChanged;
  },

  // The counterpart of `SetValuesToDataPoints` for charts on sheets. Other charts, an empty range
  // and an unknown series leave `series` undefined, and the comparison then gives false.
  SetSeriaValues(sRange: string, nSeria: number): boolean {
    const [series] = this.isWorkbookChart() && sRange ? chosen(this, nSeria) : [];
    return series?.kwe_setValues(sRange) === No;
  },
  SetSeriaXValues(sRange: string, nSeria: number): boolean {
    const [series] = this.isWorkbookChart() && sRange ? chosen(this, nSeria) : [];
    return series?.kwe_setXValues(sRange) === No;
  },

  SetSeriaName(sName: string, nSeria: number): boolean {
    const [series] = chosen(this, nSeria);
    if (!series || !isText(sName)) return false;
    if (this.isWorkbookChart()) return series.kwe_setName(sName) === No;
    // The name is the first cached text of its reference. A series without one can't be named this
    // way.
    const point = series.tx?.strRef?.strCache?.getPtByIndex(0);
    if (!point) return false;
    point.setVal(sName);
    this.onDataUpdate(cellsOf(series.tx?.strRef, new Map([[0, sName]])));
    return true;
  },

  SetCatName(sName: string, nCategory: number): boolean {
    if (this.isWorkbookChart() || !isText(sName)) return false;
    const cells: NewCells[] = [];
    let isChanged = false;
    // Each series has its own reference to the categories, so the name goes into all of them.
    // Series whose categories aren't texts are passed over.
    for (const series of this.getAllSeries()) {
      const strRef = series.getCategories()?.strRef;
      const point = strRef?.strCache?.getPtByIndex(nCategory);
      if (!point) continue;
      point.setVal(sName);
      cells.push(...cellsOf(strRef, new Map([[nCategory, sName]])));
      isChanged = true;
    }
    if (isChanged) this.onDataUpdate(cells);
    return isChanged;
  },

  /** The cells that name the categories of all series. */
  SetCatFormula(sRange: string): boolean {
    if (!this.isWorkbookChart() || !isText(sRange)) return false;
    return this.setCatFormula(sRange) === No;
  },
  setCatFormula(sRange: string): number {
    const all = this.getAllSeries();
    // The range is checked on the first series before any is changed, so a bad one leaves all as
    // they were. A chart without series answers with a range error.
    const error = all[0]?.kwe_IsValidXValues(sRange) ?? c_oKweError.ID.DataRangeError;
    if (error === No) for (const series of all) series.kwe_setXValues(sRange);
    return error;
  },

  SetSeriesFill(oFill: CUniFill, nSeries: number, bAll?: boolean): boolean {
    return paintSeries(this, { fill: oFill }, nSeries, bAll);
  },
  SetSeriesOutLine(oLn: CLn, nSeries: number, bAll?: boolean): boolean {
    return paintSeries(this, { line: oLn }, nSeries, bAll);
  },
  SetDataPointFill(oFill: CUniFill, nSeries: number, nDataPoint: number, bAllSeries?: boolean): boolean {
    return paintPoint(this, { fill: oFill }, nSeries, nDataPoint, bAllSeries);
  },
  SetDataPointOutLine(oLn: CLn, nSeries: number, nDataPoint: number, bAllSeries?: boolean): boolean {
    return paintPoint(this, { line: oLn }, nSeries, nDataPoint, bAllSeries);
  },
  // With `bAllMarkers`, `nMarker` is ignored, but `nSeries` still tells which series is meant.
  SetMarkerFill(oFill: CUniFill, nSeries: number, nMarker: number, bAllMarkers?: boolean): boolean {
    return paintMarkers(this, { fill: oFill }, nSeries, nMarker, bAllMarkers);
  },
  SetMarkerOutLine(oLn: CLn, nSeries: number, nMarker: number, bAllMarkers?: boolean): boolean {
    return paintMarkers(this, { line: oLn }, nSeries, nMarker, bAllMarkers);
  },

  /** The format of the numbers along an axis, told by the side at which it stands. */
  SetAxieNumFormat(sNumFormat: string, nAxiePos: number): boolean {
    const axes = this.chart?.plotArea?.axId ?? [];
    const axis = axes.find((one) => one.getObjectType() === historyitem_type_ValAx && one.axPos === nAxiePos);
    if (!axis || !isText(sNumFormat)) return false;
    const format = new CNumFmt();
    format.setFormatCode(sNumFormat);
    // Only 'General' leaves the format linked to the source; '0%' is written with
    // sourceLinked="0".
    format.setSourceLinked(sNumFormat === 'General');
    axis.setNumFmt(format);
    return true;
  },
  SetSeriaNumFormat(sNumFormat: string, nSeria: number): boolean {
    const lit = this.isWorkbookChart() || !isText(sNumFormat) ? null : chosen(this, nSeria)[0]?.getValLit();
    if (!lit) return false;
    lit.setFormatCode(sNumFormat);
    // Formats of single points are cleared, so that the one just set for the series holds for them
    // too.
    for (const point of lit.pts) point.setFormatCode(null);
    return true;
  },
  SetDataPointNumFormat(sFormat: string, nSeria: number, nDataPoint: number, bAllSeries?: boolean): boolean {
    if (this.isWorkbookChart() || !isText(sFormat)) return false;
    // Series without this point drop out, and the answer is true if at least one had it.
    const points = chosen(this, nSeria, bAllSeries).flatMap((one) => one.getValLit()?.getPtByIndex(nDataPoint) ?? []);
    for (const point of points) point.setFormatCode(sFormat);
    return points.length > 0;
  },
});
