import { chartChanges } from '../../base/codes/chartChanges.ts';
import {
  historyitem_type_AreaChart,
  historyitem_type_BarChart,
  historyitem_type_BubbleChart,
  historyitem_type_DoughnutChart,
  historyitem_type_LineChart,
  historyitem_type_OfPieChart,
  historyitem_type_PieChart,
  historyitem_type_RadarChart,
  historyitem_type_ScatterChart,
  historyitem_type_StockChart,
  historyitem_type_SurfaceChart,
} from '../../base/codes/objectTypes.ts';
import { bool, double, given, list, long } from '../../base/records/kinds.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CAxisBase } from './axes.ts';
import { chartObject, links, parts, registerParts } from './chartObject.ts';
import type { CBandFmt, CUpDownBars } from './formats.ts';
import type { CSeriesBase } from './series.ts';
import type { CDLbls } from './texts.ts';

// The kinds of charts. A plot area holds one, or several that are drawn over each other.

const notice = 'onChartUpdateType';
const commonChart = 0;
const lines = ownedObject<CSpPr>();

/** Series that are drawn in one way, between the same axes. */
export class CChartBase extends chartObject(
  commonChart,
  chartChanges.commonChart,
  {
    /** The axes, which the plot area holds. Pies have none. */
    axId: links<CAxisBase>(),
    series: parts<CSeriesBase>(),
    dLbls: ownedObject<CDLbls>(),
    /** Each point has a colour of its own. */
    varyColors: bool,
    /** The chart has depth. */
    b3D: bool,
  },
  notice,
) {
  addSer(series: CSeriesBase, position?: number): void {
    this.addPart('series', series, position);
  }
  removeSeries(position: number): void {
    this.removePart('series', position);
  }
  addAxId(axis: CAxisBase): void {
    this.addPart('axId', axis);
  }
  set3D(isDeep: boolean | null): void {
    this.setB3D(isDeep);
  }
}

/** Columns, and bars that lie. Widths and gaps are hundredths of a bar. */
export class CBarChart extends chartObject(
  historyitem_type_BarChart,
  chartChanges.barChart,
  { barDir: long, grouping: long, gapWidth: long, overlap: long, gapDepth: long, shape: long, serLines: lines },
  notice,
  CChartBase,
) {}

export class CLineChart extends chartObject(
  historyitem_type_LineChart,
  chartChanges.lineChart,
  {
    grouping: long,
    /** Whether markers are shown. */
    marker: bool,
    smooth: bool,
    dropLines: lines,
    hiLowLines: lines,
    upDownBars: ownedObject<CUpDownBars>(),
    gapDepth: long,
  },
  notice,
  CChartBase,
) {}

export class CAreaChart extends chartObject(
  historyitem_type_AreaChart,
  chartChanges.areaChart,
  { grouping: long, dropLines: lines, gapDepth: long },
  notice,
  CChartBase,
) {}

export class CPieChart extends chartObject(
  historyitem_type_PieChart,
  chartChanges.pieChart,
  { firstSliceAng: long },
  notice,
  CChartBase,
) {}

export class CDoughnutChart extends chartObject(
  historyitem_type_DoughnutChart,
  chartChanges.doughnutChart,
  { firstSliceAng: long, holeSize: long },
  notice,
  CChartBase,
) {}

/** A pie of which some slices are shown by a second pie or a bar beside it. */
export class COfPieChart extends chartObject(
  historyitem_type_OfPieChart,
  chartChanges.ofPieChart,
  {
    ofPieType: long,
    gapWidth: long,
    secondPieSize: long,
    splitType: long,
    splitPos: double,
    custSplit: given(list(long), () => []),
    serLines: lines,
  },
  notice,
  CChartBase,
) {
  /** Puts a point into the second plot. */
  addCustSplit(index: number): void {
    this.setCustSplit([...this.custSplit, index]);
  }
}

export class CRadarChart extends chartObject(
  historyitem_type_RadarChart,
  chartChanges.radarChart,
  { radarStyle: long },
  notice,
  CChartBase,
) {}

export class CScatterChart extends chartObject(
  historyitem_type_ScatterChart,
  chartChanges.scatterChart,
  { scatterStyle: long },
  notice,
  CChartBase,
) {}

export class CBubbleChart extends chartObject(
  historyitem_type_BubbleChart,
  chartChanges.bubbleChart,
  { bubble3D: bool, bubbleScale: long, showNegBubbles: bool, sizeRepresents: long },
  notice,
  CChartBase,
) {}

/** The lines of a stock chart: the highest, lowest and last prices, maybe the first ones before them. */
export class CStockChart extends chartObject(
  historyitem_type_StockChart,
  chartChanges.stockChart,
  { dropLines: lines, hiLowLines: lines, upDownBars: ownedObject<CUpDownBars>() },
  notice,
  CChartBase,
) {}

export class CSurfaceChart extends chartObject(
  historyitem_type_SurfaceChart,
  chartChanges.surfaceChart,
  { wireframe: bool, bandFmts: parts<CBandFmt>() },
  notice,
  CChartBase,
) {
  addBandFmt(band: CBandFmt): void {
    this.addPart('bandFmts', band);
  }
  isWireframe(): boolean {
    return this.wireframe === true;
  }
}

registerParts(
  CBarChart,
  CLineChart,
  CAreaChart,
  CPieChart,
  CDoughnutChart,
  COfPieChart,
  CRadarChart,
  CScatterChart,
  CBubbleChart,
  CStockChart,
  CSurfaceChart,
);
