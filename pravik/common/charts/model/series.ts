import { chartChanges } from '../../base/codes/chartChanges.ts';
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
import { ownedObject } from '../../format/base/recordedFields.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import { chartObject, parts, registerParts } from './chartObject.ts';
import type { CCat, CDataLabelsRange, CNumLit, CTx, CYVal } from './data.ts';
import type { CDPt, CErrBars, CMarker, CPictureOptions, CTrendLine } from './formats.ts';
import type { CDLbls } from './texts.ts';

const notice = 'onChangeDataRefs';
const commonSeries = 0;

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
  addTrendlines(line: CTrendLine): void {
    this.addPart('trendlines', line);
  }

  /** Whether the chart that holds the series has depth. */
  protected isIn3D(): boolean {
    return (this.parent as { b3D?: boolean | null } | null)?.b3D === true;
  }

  supportsErrorBars(): boolean {
    return false;
  }

  /** The names along the axis, or the first coordinates. */
  getCategories(): CCat | null {
    return this.cat;
  }
  /** What is drawn. */
  getNumbers(): CYVal | null {
    return this.val;
  }
  getValLit(): CNumLit | null {
    return this.getNumbers()?.getLit() ?? null;
  }

  /** The name; an empty text for a series without one. */
  getSeriesName(): string {
    return this.tx?.getText() ?? '';
  }

  getDptByIdx(index: number): CDPt | null {
    return this.dPt.find(({ idx }) => idx === index) ?? null;
  }

  /** How many points there are room for: categories and values may differ in number. */
  getValuesCount(): number {
    return Math.max(this.getCategories()?.getLit()?.ptCount ?? 0, this.getValLit()?.ptCount ?? 0);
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
export class CScatterSeries extends chartObject(
  historyitem_type_ScatterSer,
  chartChanges.scatterSeries,
  { ...points, marker: ownedObject<CMarker>(), smooth: bool },
  notice,
  CSeriesBase,
) {
  override supportsErrorBars(): boolean {
    return !this.isIn3D();
  }
  override getCategories(): CCat | null {
    return this.xVal;
  }
  override getNumbers(): CYVal | null {
    return this.yVal;
  }
}

/** Points with two coordinates and a size. */
export class CBubbleSeries extends chartObject(
  historyitem_type_BubbleSeries,
  chartChanges.bubbleSeries,
  { ...points, bubbleSize: ownedObject<CYVal>(), bubble3D: bool, invertIfNegative: bool },
  notice,
  CSeriesBase,
) {
  override supportsErrorBars(): boolean {
    return !this.isIn3D();
  }
  override getCategories(): CCat | null {
    return this.xVal;
  }
  override getNumbers(): CYVal | null {
    return this.yVal;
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
