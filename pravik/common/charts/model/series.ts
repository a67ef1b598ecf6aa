import { chartChanges } from '../../base/codes/chartChanges.ts';
import { c_oKweError } from '../../base/codes/editorNotices.ts';
import {
  historyitem_type_AreaSeries,
  historyitem_type_BarSeries,
  historyitem_type_BubbleSeries,
  historyitem_type_LineSeries,
  historyitem_type_PieSeries,
  historyitem_type_RadarSeries,
  historyitem_type_ScatterSer,
  historyitem_type_SurfaceSeries,
} from '../../base/codes/objectTypes.ts';
import { bool, long } from '../../base/records/kinds.ts';
import { translateManager } from '../../base/translateManager.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { CParseResult } from './CParseResult.ts';
import { chartObject, parts, registerParts } from './chartObject.ts';
import { CCat, type CDataLabelsRange, type CNumLit, CTx, CYVal, type SourceCells } from './data.ts';
import { CDPt, type CErrBars, type CMarker, type CPictureOptions, type CTrendLine } from './formats.ts';
import { type CellReader, readCategories, readName, readReach, readValues } from './sourceTexts.ts';
import type { CDLbls } from './texts.ts';

/** The cells of a series of a new chart. */
export interface SourceSeries {
  readonly Val: SourceCells;
  readonly Cat?: SourceCells | null;
  readonly TxCache?: SourceCells | null;
  /** How large the points of a bubble chart are. */
  readonly Sizes?: SourceCells | null;
  readonly FormatCode?: string | null;
}

const notice = 'onChangeDataRefs';
const commonSeries = 0;
/** Places behind the last point of which a chart has any number by a few letters. */
const mostBlanks = 32_000;

/** What the series of all kinds have. */
export class CSeriesBase extends chartObject(
  commonSeries,
  chartChanges.commonSeries,
  {
    /** The number from which the series has its colour. */
    idx: long,
    /** Its place among all series of the chart. */
    order: long,
    tx: ownedObject<CTx>(),
    spPr: ownedObject<CSpPr>(),
    cat: ownedObject<CCat>(),
    val: ownedObject<CYVal>(),
    dPt: parts<CDPt>(),
    dLbls: ownedObject<CDLbls>(),
    errBars: parts<CErrBars>(),
    datalabelsRange: ownedObject<CDataLabelsRange>(),
    trendlines: parts<CTrendLine>(),
  },
  notice,
) {
  /** All its cells are hidden: the chart leaves it out. */
  isHidden = false;

  addDPt(point: CDPt): void {
    this.addPart('dPt', point);
  }
  addErrBars(bars: CErrBars): void {
    this.addPart('errBars', bars);
  }
  addTrendline(line: CTrendLine): void {
    this.addPart('trendlines', line);
  }
  addTrendlines(lines: readonly CTrendLine[]): void {
    for (const line of lines) this.addTrendline(line);
  }
  removeAllTrendlines(): void {
    this.removeTrendlines(0, this.trendlines.length);
  }
  getLastTrendline(): CTrendLine | null {
    return this.trendlines.at(-1) ?? null;
  }
  removeTrendlines(start: number, count: number): CTrendLine[] {
    const removed = this.trendlines.slice(start, start + count);
    for (const _line of removed) this.removePart('trendlines', start);
    return removed;
  }

  /** Whether the chart that holds the series has depth. */
  protected isIn3D(): boolean {
    return (this.parent as { b3D?: boolean | null } | null)?.b3D === true;
  }

  supportsErrorBars(): boolean {
    return false;
  }

  /** Its points stand at places along an axis of numbers. */
  protected get hasPlaces(): boolean {
    return false;
  }

  protected setSources(numbers: CYVal, categories: CCat | null): void {
    this.setVal(numbers);
    if (categories) this.setCat(categories);
  }
  setCategorySource(categories: CCat | null): void {
    this.setCat(categories);
  }

  /** Takes the cells of a new chart for its own. */
  fillFromKweSeries({ Val, Cat, TxCache, FormatCode }: SourceSeries, isWithCache: boolean): void {
    const numbers = new CYVal();
    numbers.fillFromKwe(Val, isWithCache);
    if (FormatCode) numbers.numRef?.numCache?.setFormatCode(FormatCode);
    const categories = Cat?.Formula ? new CCat() : null;
    categories?.fillFromKwe(Cat!, isWithCache);
    this.setSources(numbers, categories);
    if (!TxCache?.Formula) return;
    const name = new CTx();
    name.fillFromKwe(TxCache, isWithCache);
    this.setTx(name);
  }

  // What people and scripts write: cells, or the texts and the numbers themselves. Without a workbook there are no cells.

  private get cellReader(): CellReader {
    const space = this.getChartSpace();
    return (text, isNumber) => space?.readCells(text, isNumber) ?? c_oKweError.ID.DataRangeError;
  }

  /** A refused text leaves all as it was. */
  setName(text: string): CParseResult {
    const result = readName(text, this.cellReader);
    if (result.isSuccessful()) this.setTx(result.getObject());
    return result;
  }
  setValues(text: string): CParseResult {
    const result = readValues(text, this.cellReader);
    if (result.isSuccessful()) this.setSources(result.getObject()!, null);
    return result;
  }
  /** An empty text takes the categories away. */
  setCategories(text: string): CParseResult {
    const result = this.parseCategories(text);
    if (result.isSuccessful()) this.setCategorySource(result.getObject());
    return result;
  }
  private parseCategories(text: string): CParseResult<CCat | null> {
    return text.trim() ? readCategories(text, this.cellReader, this.hasPlaces) : CParseResult.of<CCat | null>(null);
  }

  /** Lets error bars reach as far from each point as some numbers say. */
  setReach(bars: CErrBars, text: string): void {
    for (const side of ['plus', 'minus'] as const) {
      const reach = readReach(text, this.cellReader).getObject();
      if (!reach) return;
      if (side === 'plus') bars.setPlus(reach);
      else bars.setMinus(reach);
    }
  }

  /** What the series would be called. */
  readName(text: string): string {
    return ExecuteNoHistory(() => readName(text, this.cellReader).getObject()?.getText() ?? '', null, []);
  }

  kwe_setName(text: string): number {
    return this.setName(text).getError()!;
  }
  kwe_setValues(text: string): number {
    return this.setValues(text).getError()!;
  }
  kwe_setXValues(text: string): number {
    return this.setCategories(text).getError()!;
  }
  /** Why a text can't be taken: one of the error numbers, or `No`. */
  kwe_IsValidName(text: string): number {
    return ExecuteNoHistory(() => readName(text, this.cellReader).getError()!, null, []);
  }
  kwe_IsValidValues(text: string): number {
    return ExecuteNoHistory(() => readValues(text, this.cellReader).getError()!, null, []);
  }
  kwe_IsValidXValues(text: string): number {
    return ExecuteNoHistory(() => this.parseCategories(text).getError()!, null, []);
  }

  /** Shows what another series shows, of whatever kind that is. */
  takeSources(other: CSeriesBase): void {
    const numbers = other.getNumbers()?.createDuplicate();
    if (numbers) this.setSources(numbers, other.getCategories()?.createDuplicate() ?? null);
    if (other.tx) this.setTx(other.tx.createDuplicate());
  }

  /** The names along the axis, or the first coordinates. */
  getCategories(): CCat | null {
    return this.cat;
  }
  /** What is drawn. */
  getNumbers(): CYVal | null {
    return this.val;
  }
  /** How large its points are, where each has a size of its own. */
  getSizes(): CYVal | null {
    return null;
  }
  getValLit(): CNumLit | null {
    return this.getNumbers()?.getLit() ?? null;
  }

  /** The name; a series without one is told by its number. */
  getSeriesName(): string {
    const { tx } = this;
    if (tx && (tx.val !== null || tx.strRef?.strCache?.ptCount)) return tx.getText();
    return this.getDefaultName();
  }
  protected getDefaultName(): string {
    return `${translateManager.getValue('Series')} ${(this.idx ?? 0) + 1}`;
  }

  /** How the cells of the values are shown, and those of the categories where they are numbers. */
  getValSourceNumFormat(): string {
    const lit = this.getValLit();
    return lit?.formatCode || lit?.pts[0]?.formatCode || '';
  }
  getCatSourceNumFormat(): string {
    const lit = this.getCategories()?.getLit();
    return (lit && 'formatCode' in lit && (lit.formatCode || lit.pts[0]?.formatCode)) || '';
  }

  /** What a point is called along the axis: without a name it is its number. */
  getCatName(index: number): string {
    const source = this.getCategories();
    const lit = source?.strRef?.strCache ?? source?.numRef?.numCache ?? source?.getLit();
    return lit?.getText(index) ?? String(index + 1);
  }

  getDptByIdx(index: number): CDPt | null {
    return this.dPt.find(({ idx }) => idx === index) ?? null;
  }

  /** Whether each point has a colour of its own. */
  isVaryColors(): boolean {
    const chart = this.parent as { varyColors?: boolean | null; series?: readonly CSeriesBase[] } | null;
    const isPie = this.getObjectType() === historyitem_type_PieSeries;
    // Slices of one colour tell nothing: a chart that doesn't say gets several.
    return isPie ? chart?.varyColors !== false : chart?.varyColors === true && chart.series?.length === 1;
  }

  /** Makes room for what each point has for itself. */
  addMissingPoints(): void {
    for (let index = 0; index < this.getValuesCount(); index++) {
      if (this.getDptByIdx(index)) continue;
      const point = new CDPt();
      point.setIdx(index);
      this.addDPt(point);
    }
  }

  /** How many points there are room for: categories and values may differ in number. */
  getValuesCount(): number {
    const lists = [this.getCategories()?.getLit(), this.getValLit()];
    const all = Math.max(...lists.map((list) => list?.ptCount ?? 0));
    if (all <= mostBlanks) return all;
    const filled = lists.map((list) => ((list && 'pts' in list && list.pts.at(-1)?.idx) || 0) + 1);
    return Math.min(all, Math.max(mostBlanks, ...filled));
  }

  hasNoFillLine(): boolean {
    return this.spPr?.hasNoFillLine() ?? false;
  }
}

export class CBarSeries extends chartObject(
  historyitem_type_BarSeries,
  chartChanges.barSeries,
  { invertIfNegative: bool, pictureOptions: ownedObject<CPictureOptions>(), shape: long },
  notice,
  CSeriesBase,
) {
  override supportsErrorBars(): boolean {
    return !this.isIn3D();
  }
}

export class CLineSeries extends chartObject(
  historyitem_type_LineSeries,
  chartChanges.lineSeries,
  { marker: ownedObject<CMarker>(), smooth: bool },
  notice,
  CSeriesBase,
) {
  override supportsErrorBars(): boolean {
    return !this.isIn3D();
  }
}

export class CAreaSeries extends chartObject(
  historyitem_type_AreaSeries,
  chartChanges.areaSeries,
  { pictureOptions: ownedObject<CPictureOptions>() },
  notice,
  CSeriesBase,
) {
  override supportsErrorBars(): boolean {
    return !this.isIn3D();
  }
}

export class CPieSeries extends chartObject(
  historyitem_type_PieSeries,
  chartChanges.pieSeries,
  { explosion: long },
  notice,
  CSeriesBase,
) {}

export class CRadarSeries extends chartObject(
  historyitem_type_RadarSeries,
  chartChanges.radarSeries,
  { marker: ownedObject<CMarker>() },
  notice,
  CSeriesBase,
) {}

export class CSurfaceSeries extends chartObject(historyitem_type_SurfaceSeries, {}, {}, notice, CSeriesBase) {}

const points = { xVal: ownedObject<CCat>(), yVal: ownedObject<CYVal>() };

/** Points with two coordinates. */
class CPlacedSeries extends CSeriesBase {
  declare readonly xVal: CCat | null;
  declare readonly yVal: CYVal | null;
  declare readonly setXVal: (categories: CCat | null) => void;
  declare readonly setYVal: (numbers: CYVal | null) => void;

  override supportsErrorBars(): boolean {
    return !this.isIn3D();
  }
  protected override get hasPlaces(): boolean {
    return true;
  }
  protected override setSources(numbers: CYVal, categories: CCat | null): void {
    this.setYVal(numbers);
    if (categories) this.setXVal(categories);
  }
  override setCategorySource(categories: CCat | null): void {
    this.setXVal(categories);
  }
  override getCategories(): CCat | null {
    return this.xVal;
  }
  override getNumbers(): CYVal | null {
    return this.yVal;
  }
}

export class CScatterSeries extends chartObject(
  historyitem_type_ScatterSer,
  chartChanges.scatterSeries,
  { ...points, marker: ownedObject<CMarker>(), smooth: bool },
  notice,
  CPlacedSeries,
) {}

/** Points with two coordinates and a size: without sizes all are alike. */
export class CBubbleSeries extends chartObject(
  historyitem_type_BubbleSeries,
  chartChanges.bubbleSeries,
  { ...points, bubbleSize: ownedObject<CYVal>(), bubble3D: bool, invertIfNegative: bool },
  notice,
  CPlacedSeries,
) {
  override fillFromKweSeries(source: SourceSeries, isWithCache: boolean): void {
    super.fillFromKweSeries(source, isWithCache);
    if (!source.Sizes) return;
    const sizes = new CYVal();
    sizes.fillFromKwe(source.Sizes, isWithCache);
    this.setBubbleSize(sizes);
  }
  override takeSources(other: CSeriesBase): void {
    super.takeSources(other);
    if (other instanceof CBubbleSeries) this.setBubbleSize(other.bubbleSize?.createDuplicate());
  }
  override getSizes(): CYVal | null {
    return this.bubbleSize;
  }
}

registerParts(
  CBarSeries,
  CLineSeries,
  CAreaSeries,
  CPieSeries,
  CRadarSeries,
  CSurfaceSeries,
  CScatterSeries,
  CBubbleSeries,
);
