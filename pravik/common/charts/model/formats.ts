import { chartChanges } from '../../base/codes/chartChanges.ts';
import {
  historyitem_type_BandFmt,
  historyitem_type_ChartWall,
  historyitem_type_DPt,
  historyitem_type_ErrBars,
  historyitem_type_Marker,
  historyitem_type_PictureOptions,
  historyitem_type_TrendLine,
  historyitem_type_UpDownBars,
  historyitem_type_View3d,
} from '../../base/codes/objectTypes.ts';
import { bool, double, long, text } from '../../base/records/kinds.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { chartObject, registerParts } from './chartObject.ts';
import { ERR_VAL_TYPE_STD_DEV } from './constants.ts';
import type { CMinusPlus } from './data.ts';
import type { CDLbl } from './texts.ts';

// How what is plotted looks, where it differs from the style of the chart.

const spPr = ownedObject<CSpPr>();

/** The symbol at the points of a line. */
export class CMarker extends chartObject(historyitem_type_Marker, chartChanges.marker, {
  /** A `SYMBOL_`; unset, the series finds one for itself. */
  symbol: long,
  size: long,
  spPr,
}) {
  /** Lays what another marker says over this one. */
  merge(other: CMarker | null | undefined): this {
    if (!other) return this;
    if (isRealNumber(other.size)) this.setSize(other.size);
    if (isRealNumber(other.symbol)) this.setSymbol(other.symbol);
    const { Fill, ln } = other.spPr ?? {};
    if (!Fill && !ln) return this;
    if (!this.spPr) this.setSpPr(new CSpPr());
    if (Fill) this.spPr!.setFill(Fill.createDuplicate());
    if (ln) {
      const line = this.spPr!.ln?.createDuplicate() ?? new CLn();
      line.merge(ln);
      this.spPr!.setLn(line);
    }
    return this;
  }
}

/** How a picture fills bars: stretched, or one above the other. */
export class CPictureOptions extends chartObject(historyitem_type_PictureOptions, chartChanges.pictureOptions, {
  applyToFront: bool,
  applyToSides: bool,
  applyToEnd: bool,
  pictureFormat: long,
  pictureStackUnit: double,
}) {}

const pictureOptions = ownedObject<CPictureOptions>();

/** What a point has for itself. */
export class CDPt extends chartObject(historyitem_type_DPt, chartChanges.dPt, {
  idx: long,
  invertIfNegative: bool,
  marker: ownedObject<CMarker>(),
  bubble3D: bool,
  /** How far a slice stands out of its pie, in hundredths of the radius. */
  explosion: long,
  spPr,
  pictureOptions,
}) {}

/** A curve through the points of a series. */
export class CTrendLine extends chartObject(historyitem_type_TrendLine, chartChanges.trendLine, {
  name: text,
  spPr,
  trendlineType: long,
  order: long,
  period: long,
  forward: double,
  backward: double,
  intercept: double,
  dispRSqr: bool,
  dispEq: bool,
  trendlineLbl: ownedObject<CDLbl>(),
}) {
  /** Whether it says what curve it is. */
  get isLabelled(): boolean {
    return this.dispEq === true || this.dispRSqr === true;
  }
  setShowLabel(isShown: boolean): void {
    this.setDispEq(isShown);
    if (isShown) return;
    this.setDispRSqr(false);
    this.setTrendlineLbl(null);
  }
}

/** How far from the truth the values may be. */
export class CErrBars extends chartObject(historyitem_type_ErrBars, chartChanges.errBars, {
  errDir: long,
  errBarType: long,
  errValType: long,
  noEndCap: bool,
  plus: ownedObject<CMinusPlus>(),
  minus: ownedObject<CMinusPlus>(),
  val: double,
  spPr,
}) {
  /** How far they reach in the measure of their kind: one deviation where nobody says how many. */
  get amount(): number {
    return this.val ?? (this.errValType === ERR_VAL_TYPE_STD_DEV ? 1 : 0);
  }
}

/** The bars between the first and the last line of a chart. */
export class CUpDownBars extends chartObject(historyitem_type_UpDownBars, chartChanges.upDownBars, {
  gapWidth: long,
  upBars: spPr,
  downBars: spPr,
}) {}

/** A band of a surface between two values. */
export class CBandFmt extends chartObject(historyitem_type_BandFmt, chartChanges.bandFmt, { idx: long, spPr }) {}

/** From where a chart with depth is seen: angles in degrees, sizes in hundredths of its width. */
export class CView3d extends chartObject(historyitem_type_View3d, chartChanges.view3d, {
  rotX: long,
  hPercent: long,
  rotY: long,
  depthPercent: long,
  rAngAx: bool,
  perspective: long,
}) {}

/** A wall behind the plot, or the floor under it. */
export class CChartWall extends chartObject(historyitem_type_ChartWall, chartChanges.wall, {
  thickness: long,
  spPr,
  pictureOptions,
}) {}

registerParts(CMarker, CPictureOptions, CDPt, CTrendLine, CErrBars, CUpDownBars, CBandFmt, CView3d, CChartWall);
