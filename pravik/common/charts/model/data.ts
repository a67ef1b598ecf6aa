import { chartChanges } from '../../base/codes/chartChanges.ts';
import {
  historyitem_type_Cat,
  historyitem_type_DataLabelsRange,
  historyitem_type_MinusPlus,
  historyitem_type_MultiLvlStrCache,
  historyitem_type_MultiLvlStrRef,
  historyitem_type_NumericPoint,
  historyitem_type_NumLit,
  historyitem_type_NumRef,
  historyitem_type_StrCache,
  historyitem_type_StringPoint,
  historyitem_type_StrRef,
  historyitem_type_Tx,
  historyitem_type_YVal,
} from '../../base/codes/objectTypes.ts';
import { double, long, text } from '../../base/records/kinds.ts';
import type { IdMap } from '../../format/base/CBaseObject.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import { oNumFormatCache } from '../../numbers/formatCache.ts';
import { chartObject, parts, registerParts } from './chartObject.ts';

// Where the numbers and the texts of a chart come from: a place in a workbook with what stood there last, or they
// themselves. Charts are drawn from what is kept here alone.

const notice = 'onChangeDataRefs';

/** A cell as the interface knows it when a chart is made. */
export interface SourceCell {
  readonly val: string | number;
  /** The number behind a text. */
  readonly number?: number | null;
  readonly numFormatStr?: string | null;
}
/** Cells that a new chart shows, with what they hold. */
export interface SourceCells {
  readonly Formula: string;
  readonly NumCache: readonly (SourceCell | null | undefined)[];
  readonly formatCode?: string | null;
  /** They tell places along an axis of numbers. */
  readonly arePlaces?: boolean;
  /** The same line by line, where they are of several rows and columns: names of several levels, the outermost first. */
  readonly lines?: readonly (readonly (SourceCell | null)[])[] | null;
}

/** Other programs show the numbers of an axis as the first one of its series. */
export const formatOf = (cells: SourceCells['NumCache']): string | null => cells.find(Boolean)?.numFormatStr ?? null;

/** A number at its place in a series. Its own format goes before that of the whole cache. */
export class CNumericPoint extends chartObject(
  historyitem_type_NumericPoint,
  chartChanges.numericPoint,
  { idx: long, val: double, formatCode: text },
  notice,
) {}

export class CStringPoint extends chartObject(
  historyitem_type_StringPoint,
  chartChanges.stringPoint,
  { idx: long, val: text },
  notice,
) {}

interface Placed {
  readonly idx: number | null;
}

const orders = new WeakMap<readonly Placed[], { length: number; isSorted: boolean }>();
/** Looks through a list once, and again when it has become longer or shorter. */
function isSorted(pts: readonly Placed[]): boolean {
  const { length } = pts;
  let known = orders.get(pts);
  if (known?.length !== length) {
    known = { length, isSorted: pts.every(({ idx }, place) => place === 0 || (pts[place - 1]!.idx ?? 0) < (idx ?? 0)) };
    orders.set(pts, known);
  }
  return known.isSorted;
}

/** The point at a place; null for a blank. Points stand in the order of their places, except in careless files. */
function pointAt<Point extends Placed>(pts: readonly Point[], index: number): Point | null {
  let [low, high] = [0, pts.length - 1];
  while (low <= high) {
    const middle = (low + high) >> 1;
    const place = pts[middle]!.idx ?? 0;
    if (place === index) return pts[middle]!;
    if (place < index) low = middle + 1;
    else high = middle - 1;
  }
  return isSorted(pts) ? null : (pts.find(({ idx }) => idx === index) ?? null);
}

/** Numbers that were read last, or that stand in the chart itself. Blanks count as places, but have no point. */
export class CNumLit extends chartObject(
  historyitem_type_NumLit,
  chartChanges.numLit,
  { formatCode: text, ptCount: long, pts: parts<CNumericPoint>(), name: text },
  notice,
) {
  addPt(point: CNumericPoint): void {
    this.addPart('pts', point);
  }
  /** Puts a point to its place among the others. */
  addPtInOrder(point: CNumericPoint): void {
    const next = this.pts.findIndex(({ idx }) => (idx ?? 0) > (point.idx ?? 0));
    this.addPart('pts', point, next < 0 ? undefined : next);
  }

  addNumericPoint(index: number, value: number): void {
    const point = new CNumericPoint();
    point.setIdx(index);
    point.setVal(value);
    this.addPt(point);
    if (index >= (this.ptCount ?? 0)) this.setPtCount(index + 1);
  }

  getPtCount(): number {
    return this.ptCount ?? 0;
  }

  getPtByIndex(index: number): CNumericPoint | null {
    return pointAt(this.pts, index);
  }

  /** A number as it is shown; null for a blank. */
  getText(index: number): string | null {
    const { val = null, formatCode } = this.getPtByIndex(index) ?? {};
    if (val === null) return null;
    const code = formatCode || this.formatCode;
    return code ? oNumFormatCache.get(code).formatToChart(val) : String(val);
  }

  /** The numbers as they are shown, blanks as empty texts. */
  getValues(count?: number): string[] {
    const length = this.ptCount === null ? 0 : count || this.ptCount;
    return Array.from({ length }, (_, index) => this.getText(index) ?? '');
  }
}

/** Texts that were read last, or that stand in the chart itself, or one level of several. */
export class CStrCache extends chartObject(
  historyitem_type_StrCache,
  chartChanges.strCache,
  { ptCount: long, pts: parts<CStringPoint>(), name: text },
  notice,
) {
  addPt(point: CStringPoint): void {
    this.addPart('pts', point);
  }

  addStringPoint(index: number, value: string): void {
    const point = new CStringPoint();
    point.setIdx(index);
    point.setVal(value);
    this.addPt(point);
    if (index >= (this.ptCount ?? 0)) this.setPtCount(index + 1);
  }

  getPtCount(): number {
    return this.ptCount ?? 0;
  }

  getPtByIndex(index: number): CStringPoint | null {
    return pointAt(this.pts, index);
  }

  getText(index: number): string | null {
    return this.getPtByIndex(index)?.val ?? null;
  }

  getValues(count?: number): string[] {
    const length = this.ptCount === null ? 0 : count || this.ptCount;
    return Array.from({ length }, (_, index) => this.getText(index) ?? '');
  }
}

export class CMultiLvlStrCache extends chartObject(
  historyitem_type_MultiLvlStrCache,
  chartChanges.multiLvlStrCache,
  { ptCount: long, lvl: parts<CStrCache>() },
  notice,
) {
  addLvl(level: CStrCache): void {
    this.addPart('lvl', level);
  }
}

// References: a formula, and what its cells held last.

export class CNumRef extends chartObject(
  historyitem_type_NumRef,
  chartChanges.numRef,
  { f: text, numCache: ownedObject<CNumLit>() },
  notice,
) {
  /** Refers to cells, and keeps what they hold where that is wanted. */
  fillFromKwe({ Formula, NumCache }: SourceCells, isWithCache: boolean): void {
    this.setF(Formula);
    if (!isWithCache) return;
    const cache = new CNumLit();
    const format = formatOf(NumCache);
    if (format) cache.setFormatCode(format);
    cache.setPtCount(NumCache.length);
    for (const [index, cell] of NumCache.entries()) {
      const point = cell && new CNumericPoint();
      if (!point) continue;
      point.setIdx(index);
      point.setFormatCode(cell.numFormatStr);
      point.setVal(Number.parseFloat(String(cell.val)) || 0);
      cache.addPt(point);
    }
    this.setNumCache(cache);
  }
}

const isDate = (code: string | null | undefined): boolean => !!code && oNumFormatCache.get(code).isDateTimeFormat();

/** Days and times are read as such, also among other texts. */
const textOf = ({ val, numFormatStr }: SourceCell): string =>
  typeof val === 'number' && isDate(numFormatStr) ? oNumFormatCache.get(numFormatStr!).formatToChart(val) : String(val);

const cacheOfTexts = ({ NumCache }: SourceCells): CStrCache => {
  const cache = new CStrCache();
  for (const [index, cell] of NumCache.entries()) if (cell) cache.addStringPoint(index, textOf(cell));
  cache.setPtCount(NumCache.length);
  return cache;
};

export class CStrRef extends chartObject(
  historyitem_type_StrRef,
  chartChanges.strRef,
  { f: text, strCache: ownedObject<CStrCache>() },
  notice,
) {
  fillFromKwe(cells: SourceCells, isWithCache: boolean): void {
    this.setF(cells.Formula);
    if (isWithCache) this.setStrCache(cacheOfTexts(cells));
  }

  /** All its texts as one, words apart. */
  getText(): string {
    return this.strCache?.getValues().filter(Boolean).join(' ') ?? '';
  }
}

export class CMultiLvlStrRef extends chartObject(
  historyitem_type_MultiLvlStrRef,
  chartChanges.multiLvlStrRef,
  { f: text, multiLvlStrCache: ownedObject<CMultiLvlStrCache>() },
  notice,
) {
  getFirstLvlCache(): CStrCache | null {
    return this.multiLvlStrCache?.lvl[0] ?? null;
  }

  /** Takes names of several levels, the outermost first. */
  fillLevels(formula: string, levels: readonly (readonly (SourceCell | null)[])[]): void {
    this.setF(formula);
    const cache = new CMultiLvlStrCache();
    cache.setPtCount(levels[0]?.length ?? 0);
    for (const cells of levels.toReversed()) {
      const level = new CStrCache();
      for (const [index, cell] of cells.entries()) if (cell) level.addStringPoint(index, textOf(cell));
      cache.addLvl(level);
    }
    this.setMultiLvlStrCache(cache);
  }
}

/** The cells whose texts the labels of a series can show. */
export class CDataLabelsRange extends chartObject(
  historyitem_type_DataLabelsRange,
  chartChanges.dataLabelsRange,
  { f: text, strCache: ownedObject<CStrCache>() },
  notice,
) {
  fillFromKwe(cells: SourceCells, isWithCache: boolean): void {
    this.setF(cells.Formula);
    if (isWithCache) this.setStrCache(cacheOfTexts(cells));
  }
}

// The sources of a series: each holds one of its fields.

const hasAny = (...sources: readonly unknown[]): boolean => sources.some((source) => source !== null);

/** The name of a series. */
export class CTx extends chartObject(
  historyitem_type_Tx,
  chartChanges.tx,
  { strRef: ownedObject<CStrRef>(), val: text },
  notice,
) {
  isValid(): boolean {
    return hasAny(this.strRef, this.val);
  }

  getFormula(): string {
    return this.strRef?.f ?? '';
  }

  getText(): string {
    return this.strRef ? this.strRef.getText() : (this.val ?? '');
  }

  fillFromKwe(cells: SourceCells, isWithCache: boolean): void {
    this.setStrRef(new CStrRef());
    this.strRef!.fillFromKwe(cells, isWithCache);
  }
}

/** Whether cells hold days or times, which are numbers with a format of their own. */
function areDates({ formatCode, NumCache }: SourceCells): boolean {
  if (!isDate(formatCode)) return false;
  return NumCache.every(
    (cell) => !cell?.numFormatStr || (isDate(cell.numFormatStr) && !Number.isNaN(Number.parseFloat(String(cell.val)))),
  );
}

const numbers = { numLit: ownedObject<CNumLit>(), numRef: ownedObject<CNumRef>() };

/** The values of a series, or the second coordinates of its points. */
export class CYVal extends chartObject(historyitem_type_YVal, chartChanges.yVal, numbers, notice) {
  isValid(): boolean {
    return hasAny(this.numRef, this.numLit);
  }

  getFormula(): string {
    return this.numRef?.f ?? '';
  }

  getLit(): CNumLit | null {
    return this.numRef?.numCache ?? this.numLit;
  }

  fillFromKwe(cells: SourceCells, isWithCache: boolean): void {
    this.setNumRef(new CNumRef());
    this.numRef!.fillFromKwe(cells, isWithCache);
  }
}

/** How far error bars reach from each point, where that is told for each. */
export class CMinusPlus extends chartObject(historyitem_type_MinusPlus, chartChanges.minusPlus, numbers, notice) {
  isValid(): boolean {
    return hasAny(this.numRef, this.numLit);
  }

  getFormula(): string {
    return this.numRef?.f ?? '';
  }

  getLit(): CNumLit | null {
    return this.numRef?.numCache ?? this.numLit;
  }
}

/** The categories of a series, or the first coordinates of its points. */
export class CCat extends chartObject(
  historyitem_type_Cat,
  chartChanges.cat,
  {
    multiLvlStrRef: ownedObject<CMultiLvlStrRef>(),
    numLit: ownedObject<CNumLit>(),
    numRef: ownedObject<CNumRef>(),
    strLit: ownedObject<CStrCache>(),
    strRef: ownedObject<CStrRef>(),
  },
  notice,
) {
  /** What the formula turned out to be when its cells were last read: it can differ from what the file says. */
  calculatedRef: CNumRef | CStrRef | CMultiLvlStrRef | null = null;

  /** A copy may stand where there are no cells to read. */
  override fillObject(copy: this, idMap?: IdMap): void {
    super.fillObject(copy, idMap);
    copy.calculatedRef = this.calculatedRef;
  }

  isValid(): boolean {
    return hasAny(this.multiLvlStrRef, this.numLit, this.numRef, this.strLit, this.strRef);
  }

  getFormula(): string {
    return (this.multiLvlStrRef ?? this.numRef ?? this.strRef)?.f ?? '';
  }

  /** The texts or numbers to read categories from. */
  getLit(): CStrCache | CNumLit | null {
    const { calculatedRef: known } = this;
    if (known instanceof CStrRef) return known.strCache;
    if (known instanceof CNumRef) return known.numCache;
    if (known) return known.getFirstLvlCache();
    return (
      this.strRef?.strCache ??
      this.strLit ??
      this.numRef?.numCache ??
      this.numLit ??
      this.multiLvlStrRef?.getFirstLvlCache() ??
      null
    );
  }

  /** The numbers to read categories from; null where they are texts. */
  getNumbers(): CNumLit | null {
    const { calculatedRef: known } = this;
    if (known) return known instanceof CNumRef ? known.numCache : null;
    return this.numRef?.numCache ?? this.numLit;
  }

  /** The names of several levels, where these are shown. */
  getLevels(): CMultiLvlStrRef | null {
    const { calculatedRef: known } = this;
    const levels = known instanceof CMultiLvlStrRef ? known : this.multiLvlStrRef;
    return levels && this.getLit() === levels.getFirstLvlCache() ? levels : null;
  }

  getValues(count?: number): string[] {
    return this.getLit()?.getValues(count) ?? [];
  }

  /** Categories are texts, whatever their cells hold, unless they are days or times. */
  fillFromKwe(cells: SourceCells, isWithCache: boolean): void {
    if (cells.lines) {
      this.setMultiLvlStrRef(new CMultiLvlStrRef());
      this.multiLvlStrRef!.fillLevels(cells.Formula, cells.lines);
    } else if (cells.arePlaces || areDates(cells)) {
      this.setNumRef(new CNumRef());
      this.numRef!.fillFromKwe(cells, isWithCache);
    } else {
      this.setStrRef(new CStrRef());
      this.strRef!.fillFromKwe(cells, isWithCache);
    }
  }
}

registerParts(
  CNumericPoint,
  CStringPoint,
  CNumLit,
  CStrCache,
  CMultiLvlStrCache,
  CNumRef,
  CStrRef,
  CMultiLvlStrRef,
  CDataLabelsRange,
  CTx,
  CYVal,
  CMinusPlus,
  CCat,
);
