/*
 * Holds the model of the series and axes of extended charts, as objects built by chartObject from
 * tables of fields. A CPlotAreaRegion owns the series, and a CSeries owns its layout, labels and
 * point formats, but not its numbers: it keeps the id of a block and looks that up in the chart
 * space when asked. Series name their axes by id too, so neither link is an ownership. Settings
 * that can be left to the chart share one kind of field, which holds a number or the word auto.
 */
import { chartChanges } from '../../base/codes/chartChanges.ts';
import { c_oKweTickMark } from '../../base/codes/charts.ts';
import {
  historyitem_type_Axis,
  historyitem_type_AxisUnits,
  historyitem_type_AxisUnitsLabel,
  historyitem_type_Binning,
  historyitem_type_CategoryAxisScaling,
  historyitem_type_DataLabel,
  historyitem_type_DataLabelHidden,
  historyitem_type_DataLabels,
  historyitem_type_DataLabelVisibilities,
  historyitem_type_DataPoint,
  historyitem_type_PlotAreaRegion,
  historyitem_type_PlotSurface,
  historyitem_type_Series,
  historyitem_type_SeriesElementVisibilities,
  historyitem_type_SeriesLayoutProperties,
  historyitem_type_Statistics,
  historyitem_type_Subtotals,
  historyitem_type_ValueAxisScaling,
} from '../../base/codes/objectTypes.ts';
import { bool, double, given, list, long, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import type { CSpPr } from '../../format/shape/CSpPr.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { CAxisBase } from './axes.ts';
import { chartObject, parts, registerParts } from './chartObject.ts';
import { AX_POS_B, AX_POS_L, AX_POS_R, SERIES_LAYOUT_PARETO_LINE, SERIES_LAYOUT_REGION_MAP } from './constants.ts';
import type { CData } from './extendedData.ts';
import { CSeriesBase } from './series.ts';
import type { CChartText, CNumFmt } from './texts.ts';

// The series of extended charts: waterfalls, funnels, trees, boxes. What they draw stands in the data of the chart space.

/** A number, or the word that leaves it to the chart. */
export type Limit = number | 'auto';
/**
 * Tells the record code how to copy, compare and store such a value. A number and a word are both
 * immutable, so a copy is the value itself. Object.is finds NaN equal to NaN, which the usual
 * comparison would not.
 */
const limit: FieldKind<Limit> = {
  isPlain: true,
  copy: (value) => value,
  isEqual: Object.is,
  write(writer, value) {
    // The flag goes first and a number follows in either case, so the stored length does not
    // depend on the value: auto becomes true and 0, 12.5 becomes false and 12.5. Because of the
    // flag, a real 0 is not mistaken for auto.
    writer.WriteBool(value === 'auto');
    writer.WriteDouble(value === 'auto' ? 0 : value);
  },
  read(reader) {
    // Both are read before the choice, in the order in which they were written. Leaving out the
    // number for auto would put the reader in the wrong place for what follows.
    const isAutomatic = reader.GetBool();
    const value = reader.GetDouble();
    return isAutomatic ? 'auto' : value;
  },
};

/**
 * Field kinds that several classes below spread or pick from, so that their fill, line and text
 * properties are declared alike.
 */
const looks = { spPr: ownedObject<CSpPr>(), txPr: ownedObject<CTextBody>() };
const numFmt = ownedObject<CNumFmt>();

/** Which parts of a series are seen. */
export class CSeriesElementVisibilities extends chartObject(
  historyitem_type_SeriesElementVisibilities,
  chartChanges.seriesVisibilities,
  { connectorLines: bool, meanLine: bool, meanMarker: bool, nonoutliers: bool, outliers: bool },
) {}

/** How the values of a histogram are gathered into columns. */
export class CBinning extends chartObject(historyitem_type_Binning, chartChanges.binning, {
  binSize: double,
  binCount: long,
  intervalClosed: long,
  underflow: limit,
  overflow: limit,
}) {}

export class CStatistics extends chartObject(historyitem_type_Statistics, chartChanges.statistics, {
  quartileMethod: long,
}) {}

/** The columns of a waterfall that begin at the ground again. */
export class CSubtotals extends chartObject(historyitem_type_Subtotals, chartChanges.subtotals, {
  idx: given(list(long), () => []),
}) {}

/**
 * Gathers the options of the different layouts in one object; a series uses those that fit its
 * layoutId, and the others can stay unset.
 */
export class CSeriesLayoutProperties extends chartObject(
  historyitem_type_SeriesLayoutProperties,
  chartChanges.seriesLayout,
  {
    parentLabelLayout: long,
    regionLabelLayout: long,
    visibility: ownedObject<CSeriesElementVisibilities>(),
    /** Columns add up the values of equal categories. */
    aggregation: bool,
    binning: ownedObject<CBinning>(),
    statistics: ownedObject<CStatistics>(),
    subtotals: ownedObject<CSubtotals>(),
  },
) {}

export class CDataLabelVisibilities extends chartObject(
  historyitem_type_DataLabelVisibilities,
  chartChanges.labelVisibilities,
  { seriesName: bool, categoryName: bool, value: bool },
) {}

/**
 * What the labels of a whole series and the label of one point have in common. A field added here
 * appears in both CDataLabels and CDataLabel.
 */
const labelFields = {
  ...looks,
  pos: long,
  numFmt,
  visibility: ownedObject<CDataLabelVisibilities>(),
  separator: text,
};

export class CDataLabel extends chartObject(historyitem_type_DataLabel, chartChanges.dataLabel, {
  ...labelFields,
  idx: long,
}) {}

/** A point without its label. */
export class CDataLabelHidden extends chartObject(historyitem_type_DataLabelHidden, chartChanges.dataLabelHidden, {
  idx: long,
}) {}

/**
 * The settings for the series as a whole, with two lists of exceptions that name their points by
 * idx: labels that differ, and labels that are left out.
 */
export class CDataLabels extends chartObject(historyitem_type_DataLabels, chartChanges.dataLabels, {
  ...labelFields,
  dataLabel: parts<CDataLabel>(),
  dataLabelHidden: parts<CDataLabelHidden>(),
}) {
  addDataLabel(label: CDataLabel): void {
    this.addPart('dataLabel', label);
  }
  addDataLabelHidden(label: CDataLabelHidden): void {
    this.addPart('dataLabelHidden', label);
  }
}

export class CDataPoint extends chartObject(historyitem_type_DataPoint, chartChanges.dataPoint, {
  idx: long,
  spPr: looks.spPr,
}) {}

/**
 * Extends the common series class, and gives the same notice of changes as the region that holds
 * it. The objects for layout, labels and points are declared without a notice of their own.
 */
export class CSeries extends chartObject(
  historyitem_type_Series,
  chartChanges.series,
  {
    /** The kind of chart: a `SERIES_LAYOUT_`. */
    layoutId: long,
    layoutPr: ownedObject<CSeriesLayoutProperties>(),
    /** The block of data that the series shows. */
    dataId: long,
    dataLabels: ownedObject<CDataLabels>(),
    dataPt: parts<CDataPoint>(),
    axisId: given(list(long), () => []),
    hidden: bool,
    ownerIdx: long,
    uniqueId: text,
    formatIdx: long,
    /** The name. */
    text: ownedObject<CChartText>(),
  },
  'onChartUpdateType',
  CSeriesBase,
) {
  addDataPt(point: CDataPoint): void {
    this.addPart('dataPt', point);
  }
  addAxisId(id: number): void {
    // Hands a new array to the setter instead of pushing into the old one, which would change the
    // list without the setter being called. An id that is already there is added again.
    this.setAxisId([...this.axisId, id]);
  }

  /** Whether the chart can be drawn. */
  isSupported(): boolean {
    const { layoutId } = this;
    // A series whose layout is not set counts as unsupported, like the two layouts named here.
    return layoutId !== null && layoutId !== SERIES_LAYOUT_PARETO_LINE && layoutId !== SERIES_LAYOUT_REGION_MAP;
  }

  getData(): CData | null {
    // Looked up anew at each call, so it follows changes of dataId and of the blocks. The result
    // is null while the series is in no chart space, or when the space has no chart data or no
    // block with this id.
    return this.getChartSpace()?.chartData?.getDataById(this.dataId) ?? null;
  }

  override getSeriesName(): string {
    // Takes the text kept from a cell, then the rich text, then the default name. An empty text
    // counts as missing, so the next source is tried; a test for null alone would give a series an
    // empty name.
    return this.text?.txData?.v || this.text?.rich?.content.GetText() || this.getDefaultName();
  }
}

/** The ground behind the series. */
export class CPlotSurface extends chartObject(historyitem_type_PlotSurface, chartChanges.plotSurface, {
  spPr: looks.spPr,
}) {}

export class CPlotAreaRegion extends chartObject(
  historyitem_type_PlotAreaRegion,
  chartChanges.plotAreaRegion,
  { plotSurface: ownedObject<CPlotSurface>(), series: parts<CSeries>() },
  'onChartUpdateType',
) {
  addSeries(series: CSeries): void {
    this.addPart('series', series);
  }
}

// Axes

export class CCategoryAxisScaling extends chartObject(
  historyitem_type_CategoryAxisScaling,
  chartChanges.categoryScaling,
  { gapWidth: limit },
) {}

/**
 * Each limit is chosen for itself: the minimum can be fixed at 0 while the maximum is auto.
 */
export class CValueAxisScaling extends chartObject(historyitem_type_ValueAxisScaling, chartChanges.valueScaling, {
  max: limit,
  min: limit,
  majorUnit: limit,
  minorUnit: limit,
}) {}

export class CAxisUnitsLabel extends chartObject(historyitem_type_AxisUnitsLabel, chartChanges.axisUnitsLabel, {
  ...looks,
  tx: ownedObject<CChartText>(),
}) {}

export class CAxisUnits extends chartObject(historyitem_type_AxisUnits, chartChanges.axisUnits, {
  unit: long,
  unitsLabel: ownedObject<CAxisUnitsLabel>(),
}) {}

/** The axis of an extended chart. It runs over categories or over values, and has the scaling of the one or the other. */
export class CAxis extends chartObject(
  historyitem_type_Axis,
  chartChanges.extendedAxis,
  {
    catScaling: ownedObject<CCategoryAxisScaling>(),
    valScaling: ownedObject<CValueAxisScaling>(),
    units: ownedObject<CAxisUnits>(),
    /** Whether it has labels. */
    tickLabels: bool,
  },
  'onChartInternalUpdate',
  CAxisBase,
) {
  constructor() {
    super();
    // Assigned after the base constructor has run, so it replaces what that may have set. It goes
    // straight into the field and not through the setter.
    this.majorTickMark = c_oKweTickMark.TICK_MARK_NONE;
  }

  /** The first axis lies under the plot, the second stands left of it, a third one right. */
  initializeAxPos(index: number): void {
    // Index 0 gives the bottom, 1 the left and 2 the right. Any other index falls outside the list
    // and gives the left.
    this.setAxPos([AX_POS_B, AX_POS_L, AX_POS_R][index] ?? AX_POS_L);
  }
}

// Has to come after the classes: they do not exist before their declarations have run, and naming
// one earlier would throw when the module loads.
registerParts(
  CSeriesElementVisibilities,
  CBinning,
  CStatistics,
  CSubtotals,
  CSeriesLayoutProperties,
  CDataLabelVisibilities,
  CDataLabel,
  CDataLabelHidden,
  CDataLabels,
  CDataPoint,
  CSeries,
  CPlotSurface,
  CPlotAreaRegion,
  CCategoryAxisScaling,
  CValueAxisScaling,
  CAxisUnitsLabel,
  CAxisUnits,
  CAxis,
);
