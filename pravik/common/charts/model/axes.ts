import { chartChanges } from '../../base/codes/chartChanges.ts';
import { c_oKweGridLinesSettings, c_oKweTickMark } from '../../base/codes/charts.ts';
import {
  historyitem_type_CatAx,
  historyitem_type_DateAx,
  historyitem_type_DispUnits,
  historyitem_type_Scaling,
  historyitem_type_ScatterSer,
  historyitem_type_SerAx,
  historyitem_type_ValAx,
} from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import type { Keeping } from '../../base/records/keptItems.ts';
import { bool, double, given, long } from '../../base/records/kinds.ts';
import { fApproxEqual, isRealNumber } from '../../format/base/comparison.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { objectById } from '../../history/changes/objectKinds.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import type { CStyleEntry } from './CChartStyle.ts';
import { chartObject, registerParts } from './chartObject.ts';
import { AX_POS_B, AX_POS_T, CROSSES_AUTO_ZERO, ORIENTATION_MAX_MIN } from './constants.ts';
import type { CDLbl, CNumFmt, CTitle } from './texts.ts';

/** The part of the numbers that an axis shows, and the way in which it runs. What is unset the axis finds itself. */
export class CScaling extends chartObject(historyitem_type_Scaling, chartChanges.scaling, {
  logBase: double,
  orientation: long,
  max: double,
  min: double,
}) {}

/** What the numbers along an axis are counted in: one of `c_oKweValAxUnits`, or any number. */
export class CDispUnits extends chartObject(historyitem_type_DispUnits, chartChanges.dispUnits, {
  builtInUnit: long,
  custUnit: double,
  dispUnitsLbl: ownedObject<CDLbl>(),
}) {}

/** A place along an axis where a label stands: what it stands for, and how far along. */
export interface AxisPoint {
  val: number;
  pos: number;
}

const general = 'General';
const commonAxis = 0;
const { crossAx: crossAxChange, ...axisChanges } = chartChanges.axis;

/** What all axes have. Charts and other axes refer to an axis itself; the number serves in files alone. */
export class CAxisBase extends chartObject(commonAxis, axisChanges, {
  axId: long,
  scaling: ownedObject<CScaling>(),
  bDelete: given(bool, () => false),
  axPos: long,
  /** The lines across the plot: there are none without these. */
  majorGridlines: ownedObject<CSpPr>(),
  minorGridlines: ownedObject<CSpPr>(),
  title: ownedObject<CTitle>(),
  numFmt: ownedObject<CNumFmt>(),
  majorTickMark: given<number>(long, () => c_oKweTickMark.TICK_MARK_OUT),
  minorTickMark: given<number>(long, () => c_oKweTickMark.TICK_MARK_NONE),
  tickLblPos: long,
  spPr: ownedObject<CSpPr>(),
  txPr: ownedObject<CTextBody>(),
  crosses: given<number>(long, () => CROSSES_AUTO_ZERO),
  /** The value at which it crosses, in place of `crosses`. */
  crossesAt: double,
}) {
  /** The axis that this one crosses. */
  crossAx: CAxisBase | null = null;
  /** Where the labels stand, found when the chart is laid out. */
  xPoints: AxisPoint[] | null = null;
  yPoints: AxisPoint[] | null = null;

  setDelete(isDeleted: boolean): void {
    this.setBDelete(isDeleted);
  }

  setCrossAx(axis: CAxisBase | null): void {
    if (History.CanAddChanges()) History.Add(new CChangesCrossAx(this, this.crossAx, axis));
    this.crossAx = axis;
    this.onChartInternalUpdate();
  }

  /** Takes over what a preset says of its axis. */
  applyAdditionalSettings(preset: CAxisBase | null | undefined): void {
    if (!preset) return;
    this.setDelete(preset.bDelete);
    this.setMajorGridlines(preset.majorGridlines?.createDuplicate());
    this.setMinorGridlines(preset.minorGridlines?.createDuplicate());
    // What people have written there stays.
    if (preset.title) this.setTitle(preset.title.createDuplicate());
    this.setMajorTickMark(preset.majorTickMark);
    this.setMinorTickMark(preset.minorTickMark);
    this.setTickLblPos(preset.tickLblPos);
    this.setCrosses(preset.crosses);
    this.setCrossesAt(preset.crossesAt);
  }

  /** Takes over what people have set of another axis, of whatever kind. Its side and what it crosses stay its own. */
  merge(other: CAxisBase): void {
    const { axId, axPos, kept } = this as this & Keeping;
    other.fillObject(this);
    if (other.constructor !== this.constructor) (this as Keeping).kept = kept;
    this.setAxId(axId);
    this.setAxPos(axPos);
  }

  /** The lines across the plot: one of `c_oKweGridLinesSettings`. */
  getGridlinesSetting(): number {
    const { major, majorMinor, minor, none } = c_oKweGridLinesSettings;
    if (this.majorGridlines) return this.minorGridlines ? majorMinor : major;
    return this.minorGridlines ? minor : none;
  }
  /** New lines look as the style of the chart says. */
  setGridlinesSetting(setting: number): void {
    const { major, majorMinor, minor } = c_oKweGridLinesSettings;
    const { chartColors, chartStyle } = this.getChartSpace() ?? {};
    const madeAs = (entry: CStyleEntry | null | undefined): CSpPr =>
      entry && chartColors ? this.getSpPrFormStyleEntry(entry, chartColors.generateColors(1), 0) : new CSpPr();
    const [hasMajor, hasMinor] = [
      setting === major || setting === majorMinor,
      setting === minor || setting === majorMinor,
    ];
    if (hasMajor !== (this.majorGridlines !== null))
      this.setMajorGridlines(hasMajor ? madeAs(chartStyle?.gridlineMajor) : null);
    if (hasMinor !== (this.minorGridlines !== null))
      this.setMinorGridlines(hasMinor ? madeAs(chartStyle?.gridlineMinor) : null);
  }

  isReversed(): boolean {
    return this.scaling?.orientation === ORIENTATION_MAX_MIN;
  }

  /** How the numbers along the axis are shown, where that comes from the data. */
  getSourceFormatCode(): string {
    return general;
  }
  getFormatCode(): string {
    const { numFmt } = this;
    return numFmt && !numFmt.sourceLinked ? numFmt.formatCode || general : this.getSourceFormatCode();
  }

  /** Puts the labels of a logarithmic axis where their values lie: layout has spread them evenly. */
  checkLogScale(): void {
    const points = this.yPoints ?? this.xPoints;
    const base = this.scaling?.logBase;
    if (!isRealNumber(base) || !points || points.length <= 2) return;
    points.sort((one, other) => one.val - other.val);
    const [first, last] = [points[0]!, points.at(-1)!];
    if (first.val <= 0) return;
    const log = (value: number): number => Math.log(value) / Math.log(base);
    const span = log(last.val) - log(first.val);
    const scale = span > 0 ? (last.pos - first.pos) / span : 0;
    if (fApproxEqual(scale, 0)) return;
    for (const point of points.slice(1, -1)) point.pos = first.pos + (log(point.val) - log(first.val)) * scale;
  }

  isHorizontal(): boolean {
    return this.axPos === AX_POS_B || this.axPos === AX_POS_T;
  }
}

const CChangesCrossAx = propertyChange(crossAxChange, objectById<CAxisBase>(), (axis: CAxisBase, other) => {
  axis.crossAx = other ?? null;
});

/** The categories of a chart, one after the other. */
export class CCatAx extends chartObject(
  historyitem_type_CatAx,
  chartChanges.catAx,
  {
    auto: bool,
    lblAlgn: long,
    /** How far the labels stand from the axis, in hundredths. */
    lblOffset: long,
    noMultiLvlLbl: bool,
    /** Every how many categories have a label or a mark. */
    tickLblSkip: long,
    tickMarkSkip: long,
  },
  'onChartInternalUpdate',
  CAxisBase,
) {}

/** Categories that are days, months or years. */
export class CDateAx extends chartObject(
  historyitem_type_DateAx,
  chartChanges.dateAx,
  {
    auto: bool,
    lblOffset: long,
    baseTimeUnit: long,
    majorTimeUnit: long,
    minorTimeUnit: long,
    majorUnit: double,
    minorUnit: double,
  },
  'onChartInternalUpdate',
  CAxisBase,
) {}

export class CValAx extends chartObject(
  historyitem_type_ValAx,
  chartChanges.valAx,
  {
    /** Whether the other axis is crossed between two categories or at one. */
    crossBetween: long,
    majorUnit: double,
    minorUnit: double,
    dispUnits: ownedObject<CDispUnits>(),
  },
  'onChartInternalUpdate',
  CAxisBase,
) {
  override getSourceFormatCode(): string {
    const series = this.getPlotArea()?.getSeriesWithSmallestIndexForAxis(this);
    if (!series) return general;
    const isOfFirst = series.getObjectType() === historyitem_type_ScatterSer && this.isHorizontal();
    return (isOfFirst ? series.getCatSourceNumFormat() : series.getValSourceNumFormat()) || general;
  }
}

/** The series one behind the other. */
export class CSerAx extends chartObject(
  historyitem_type_SerAx,
  chartChanges.serAx,
  { tickLblSkip: long, tickMarkSkip: long },
  'onChartInternalUpdate',
  CAxisBase,
) {}

registerParts(CScaling, CDispUnits, CCatAx, CDateAx, CValAx, CSerAx);
