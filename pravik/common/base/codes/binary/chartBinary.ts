/*
 * Maps the names that chart files use to the numbers of items, as plain tables that are built once
 * when the module loads. c_oserct has a table for each kind of list, so a number means something
 * only together with its table. The st_ tables do the same for the words that a value can be, and
 * chartStyleEntries spells its numbers out. The function numbered is given nothing but names in
 * their order, so treat an insertion, a removal or a swap as a change of the numbers, and put
 * nothing in alphabetical order for tidiness.
 */
import { numbered } from './numbered.ts';

// The items of charts. A chart is a list of items whose values are lists again; each kind of list has numbers of its own,
// under the names that its members have in files.

/** A member that is no more than a value is a list with this one item. */
export const c_oserctVAL = 0;

/** What a series keeps of the extensions of files: the same item in the series of every kind. */
export const c_oserct_chartFiltering = 100;
/** The series that people have hidden: the same item in the charts of every kind. */
export const c_oserct_filteredSeries = 101;

/**
 * The sixteen members that all four kinds of axis begin with. What follows them differs: the
 * seventeenth is auto for category and date axes, tickLblSkip for series axes and crossBetween for
 * value axes. A name added here would therefore move the own members of all four tables. The const
 * assertion keeps the names as literal types when they are spread; without it they would be mere
 * strings to the compiler.
 */
const axis = [
  'axId',
  'scaling',
  'delete',
  'axPos',
  'majorGridlines',
  'minorGridlines',
  'title',
  'numFmt',
  'majorTickMark',
  'minorTickMark',
  'tickLblPos',
  'spPr',
  'txPr',
  'crossAx',
  'crosses',
  'crossesAt',
] as const;
/**
 * The beginning of the one table for series. Of these six, cat and val are what scattered and
 * bubble series replace by xVal and yVal, which have places of their own further down that table.
 */
const series = ['idx', 'order', 'tx', 'spPr', 'cat', 'val'] as const;
/**
 * Shared by the labels of a whole series and by the label of a single point. After these twelve
 * the two tables part: the thirteenth member is dLbl, a single label, in dlbls, but idx, the
 * number of the point, in dlbl. Whoever reads such a list must know which of the two it is, and a
 * name added here moves the rest of both.
 */
const label = [
  'delete',
  'numFmt',
  'spPr',
  'txPr',
  'dLblPos',
  'showLegendKey',
  'showVal',
  'showCatName',
  'showSerName',
  'showPercent',
  'showBubbleSize',
  'separator',
] as const;

/**
 * The keys are the kinds of lists, the names in each are its items. Nothing in the types links an
 * item with the table for its value: barChart in plotarea goes with barchart, while the floor and
 * both walls share surface. Equal names need not have equal places: chart is the twelfth member of
 * chartspace and the sixth of chartexspace, though both tables begin with the same four. The two
 * items for all kinds, 100 and 101, are not in these tables and have to be looked for beside them.
 */
export const c_oserct = {
  /** The first members are those of every kind of chart space: the workbook with the chart's data, or where it lies. */
  chartspace: numbered(
    'XLSX',
    'XLSXZIP',
    'XLSXEXTERNAL',
    'externalReference',
    'date1904',
    'lang',
    'roundedCorners',
    'style',
    'clrMapOvr',
    'pivotSource',
    'protection',
    'chart',
    'spPr',
    'txPr',
    'printSettings',
    'userShapes',
    'styles',
    'colors',
    'themeOverride',
  ),
  externalReference: numbered('fileKey', 'instanceId'),
  pivotsource: numbered('name', 'fmtId'),
  protection: numbered('chartObject', 'data', 'formatting', 'selection', 'userInterface'),
  chart: numbered(
    'title',
    'autoTitleDeleted',
    'pivotFmts',
    'view3D',
    'floor',
    'sideWall',
    'backWall',
    'plotArea',
    'legend',
    'plotVisOnly',
    'dispBlanksAs',
    'showDLblsOverMax',
  ),
  pivotfmts: numbered('pivotFmt'),
  pivotfmt: numbered('idx', 'spPr', 'txPr', 'marker', 'dLbl'),
  plotarea: numbered(
    'layout',
    'areaChart',
    'area3DChart',
    'lineChart',
    'line3DChart',
    'stockChart',
    'radarChart',
    'scatterChart',
    'pieChart',
    'pie3DChart',
    'doughnutChart',
    'barChart',
    'bar3DChart',
    'ofPieChart',
    'surfaceChart',
    'surface3DChart',
    'bubbleChart',
    'valAx',
    'catAx',
    'dateAx',
    'serAx',
    'dTable',
    'spPr',
  ),

  title: numbered('tx', 'layout', 'overlay', 'spPr', 'txPr', 'align'),
  legend: numbered('legendPos', 'legendEntry', 'layout', 'overlay', 'spPr', 'txPr', 'align'),
  legendentry: numbered('idx', 'delete', 'txPr'),
  layout: numbered('manualLayout'),
  manuallayout: numbered('layoutTarget', 'xMode', 'yMode', 'wMode', 'hMode', 'x', 'y', 'w', 'h'),
  dtable: numbered('showHorzBorder', 'showVertBorder', 'showOutline', 'showKeys', 'spPr', 'txPr'),
  view3d: numbered('rotX', 'hPercent', 'rotY', 'depthPercent', 'rAngAx', 'perspective'),
  /** A wall or the floor. */
  surface: numbered('thickness', 'spPr', 'pictureOptions'),
  numfmt: numbered('formatCode', 'sourceLinked'),

  catax: numbered(...axis, 'auto', 'lblAlgn', 'lblOffset', 'tickLblSkip', 'tickMarkSkip', 'noMultiLvlLbl'),
  dateax: numbered(
    ...axis,
    'auto',
    'lblOffset',
    'baseTimeUnit',
    'majorUnit',
    'majorTimeUnit',
    'minorUnit',
    'minorTimeUnit',
  ),
  serax: numbered(...axis, 'tickLblSkip', 'tickMarkSkip'),
  valax: numbered(...axis, 'crossBetween', 'majorUnit', 'minorUnit', 'dispUnits'),
  scaling: numbered('logBase', 'orientation', 'max', 'min'),
  dispunits: numbered('builtInUnit', 'custUnit', 'dispUnitsLbl'),
  dispunitslbl: numbered('layout', 'tx', 'spPr', 'txPr'),
  /** Lines that are told by how they look alone, and the bars between two lines. */
  chartlines: numbered('spPr'),

  // Where texts and numbers come from.
  axdatasource: numbered('multiLvlStrRef', 'numLit', 'numRef', 'strLit', 'strRef'),
  numdatasource: numbered('numLit', 'numRef'),
  sertx: numbered('strRef', 'v'),
  tx: numbered('rich', 'strRef'),
  strref: numbered('f', 'strCache'),
  strdata: numbered('ptCount', 'pt'),
  strval: numbered('v', 'idx'),
  numref: numbered('f', 'numCache'),
  numdata: numbered('formatCode', 'ptCount', 'pt'),
  numval: numbered('v', 'idx', 'formatCode'),
  multilvlstrref: numbered('f', 'multiLvlStrCache'),
  multilvlstrdata: numbered('ptCount', 'lvl'),

  marker: numbered('symbol', 'size', 'spPr'),
  dpt: numbered('idx', 'invertIfNegative', 'marker', 'bubble3D', 'explosion', 'spPr', 'pictureOptions'),
  pictureoptions: numbered('applyToFront', 'applyToSides', 'applyToEnd', 'pictureFormat', 'pictureStackUnit'),
  dlbls: numbered(...label, 'dLbl', 'showLeaderLines', 'leaderLines'),
  dlbl: numbered(...label, 'idx', 'layout', 'tx', 'ext'),
  dlblext: numbered('showDataLabelsRange', 'layout'),
  trendline: numbered(
    'name',
    'spPr',
    'trendlineType',
    'order',
    'period',
    'forward',
    'backward',
    'intercept',
    'dispRSqr',
    'dispEq',
    'trendlineLbl',
  ),
  trendlinelbl: numbered('layout', 'tx', 'numFmt', 'spPr', 'txPr'),
  errbars: numbered('errDir', 'errBarType', 'errValType', 'noEndCap', 'plus', 'minus', 'val', 'spPr'),
  updownbars: numbered('gapWidth', 'upBars', 'downBars'),

  /** Of every kind of series. Scattered and bubble series have the coordinates of their points in place of the last two. */
  ser: numbered(
    ...series,
    'dPt',
    'dLbls',
    'trendline',
    'errBars',
    'explosion',
    'marker',
    'smooth',
    'invertIfNegative',
    'pictureOptions',
    'shape',
    'xVal',
    'yVal',
    'bubbleSize',
    'bubble3D',
  ),
  chartfiltering: numbered('datalabelsRange'),
  datalabelsrange: numbered('f', 'strCache'),
  filteredseries: numbered('series'),
  filteredser: numbered('ser'),

  barchart: numbered('barDir', 'grouping', 'varyColors', 'ser', 'dLbls', 'gapWidth', 'overlap', 'serLines', 'axId'),
  bar3dchart: numbered('barDir', 'grouping', 'varyColors', 'ser', 'dLbls', 'gapWidth', 'gapDepth', 'shape', 'axId'),
  areachart: numbered('grouping', 'varyColors', 'ser', 'dLbls', 'dropLines', 'axId'),
  area3dchart: numbered('grouping', 'varyColors', 'ser', 'dLbls', 'dropLines', 'axId', 'gapDepth'),
  linechart: numbered(
    'grouping',
    'varyColors',
    'ser',
    'dLbls',
    'dropLines',
    'hiLowLines',
    'upDownBars',
    'marker',
    'smooth',
    'axId',
  ),
  line3dchart: numbered('grouping', 'varyColors', 'ser', 'dLbls', 'dropLines', 'gapDepth', 'axId'),
  stockchart: numbered('ser', 'dLbls', 'dropLines', 'hiLowLines', 'upDownBars', 'axId'),
  radarchart: numbered('radarStyle', 'varyColors', 'ser', 'dLbls', 'axId'),
  scatterchart: numbered('scatterStyle', 'varyColors', 'ser', 'dLbls', 'axId'),
  bubblechart: numbered(
    'varyColors',
    'ser',
    'dLbls',
    'bubble3D',
    'bubbleScale',
    'showNegBubbles',
    'sizeRepresents',
    'axId',
  ),
  piechart: numbered('varyColors', 'ser', 'dLbls', 'firstSliceAng', 'againstClock'),
  pie3dchart: numbered('varyColors', 'ser', 'dLbls', 'againstClock'),
  doughnutchart: numbered('varyColors', 'ser', 'dLbls', 'firstSliceAng', 'holeSize', 'againstClock'),
  ofpiechart: numbered(
    'ofPieType',
    'varyColors',
    'ser',
    'dLbls',
    'gapWidth',
    'splitType',
    'splitPos',
    'custSplit',
    'secondPieSize',
    'serLines',
  ),
  custsplit: numbered('secondPiePt'),
  surfacechart: numbered('wireframe', 'ser', 'bandFmts', 'axId'),
  surface3dchart: numbered('wireframe', 'ser', 'bandFmts', 'axId'),
  bandfmts: numbered('bandFmt'),
  bandfmt: numbered('idx', 'spPr'),

  // Extended charts: waterfalls, funnels, trees and others, whose data stand beside the chart.
  chartexspace: numbered(
    'XLSX',
    'XLSXZIP',
    'XLSXEXTERNAL',
    'externalReference',
    'chartData',
    'chart',
    'spPr',
    'txPr',
    'clrMapOvr',
    'styles',
    'colors',
  ),
  chartexdata: numbered('data', 'externalData'),
  chartexdatablock: numbered('id', 'numDim', 'strDim'),
  chartexdimension: numbered('type', 'f', 'nf', 'NUMERICLEVEL', 'STRINGLEVEL'),
  chartexformula: numbered('CONTENT', 'dir'),
  chartexlevel: numbered('name', 'ptCount', 'pt', 'formatCode'),
  chartexpoint: numbered('VALUE', 'idx'),
  chartexchart: numbered('plotArea', 'title', 'legend'),
  chartexplotarea: numbered('plotAreaRegion', 'axis', 'spPr'),
  chartexregion: numbered('plotSurface', 'series'),
  chartexseries: numbered(
    'layoutId',
    'hidden',
    'ownerIdx',
    'uniqueId',
    'formatIdx',
    'tx',
    'spPr',
    'dataPt',
    'dataLabels',
    'dataId',
    'layoutPr',
    'axisId',
  ),
  chartexdatapoint: numbered('idx', 'spPr'),
  chartexlayoutpr: numbered(
    'parentLabelLayout',
    'regionLabelLayout',
    'visibility',
    'aggregation',
    'binning',
    'statistics',
    'subtotals',
  ),
  chartexvisibilities: numbered('connectorLines', 'meanLine', 'meanMarker', 'nonoutliers', 'outliers'),
  chartexbinning: numbered('binSize', 'binCount', 'intervalClosed', 'UNDERAUTO', 'UNDERVAL', 'OVERAUTO', 'OVERVAL'),
  chartexstatistics: numbered('quartileMethod'),
  chartexsubtotals: numbered('idx'),
  chartexlabels: numbered(
    'pos',
    'numFmt',
    'txPr',
    'spPr',
    'visibility',
    'separator',
    'idx',
    'dataLabel',
    'dataLabelHidden',
  ),
  chartexlabelvisibilities: numbered('seriesName', 'categoryName', 'value'),
  chartextitle: numbered('tx', 'txPr', 'spPr', 'pos', 'align', 'overlay'),
  chartextext: numbered('rich', 'txData'),
  chartextextdata: numbered('f', 'v'),
  chartexaxis: numbered(
    'id',
    'hidden',
    'catScaling',
    'valScaling',
    'title',
    'units',
    'majorGridlines',
    'minorGridlines',
    'majorTickMarks',
    'minorTickMarks',
    'tickLabels',
    'numFmt',
    'spPr',
    'txPr',
  ),
  /** Each limit is a number, or found by the chart itself. */
  chartexvalscaling: numbered(
    'MAXAUTO',
    'MAXVAL',
    'MINAUTO',
    'MINVAL',
    'MAJUNITAUTO',
    'MAJUNITVAL',
    'MINUNITAUTO',
    'MINUNITVAL',
  ),
  chartexcatscaling: numbered('GAPAUTO', 'GAPVAL'),
  chartexunits: numbered('unitsLabel', 'unit'),

  // The drawings that a chart holds: a number of anchors.
  usershapes: numbered('COUNT', 'SHAPE_REL', 'SHAPE_ABS'),
  usershapepoint: numbered('x', 'y'),

  // From what a chart's looks were taken.
  chartstyle: numbered('ID', 'ENTRY', 'MARKERLAYOUT'),
  chartstyleentry: numbered(
    'TYPE',
    'lnRef',
    'fillRef',
    'effectRef',
    'fontRef',
    'defRPr',
    'bodyPr',
    'spPr',
    'lineWidthScale',
  ),
  markerlayout: numbered('symbol', 'size'),
  chartcolors: numbered('ID', 'METH', 'COLOR', 'VARIATION'),

  // How charts are printed on sheets.
  printsettings: numbered('headerFooter', 'pageMargins', 'pageSetup'),
  headerfooter: numbered(
    'oddHeader',
    'oddFooter',
    'evenHeader',
    'evenFooter',
    'firstHeader',
    'firstFooter',
    'alignWithMargins',
    'differentOddEven',
    'differentFirst',
  ),
  pagemargins: numbered('l', 'r', 't', 'b', 'header', 'footer'),
  pagesetup: numbered(
    'paperSize',
    'paperHeight',
    'paperWidth',
    'firstPageNumber',
    'orientation',
    'blackAndWhite',
    'draft',
    'useFirstPageNumber',
    'horizontalDpi',
    'verticalDpi',
    'copies',
  ),
} as const;

// The words of files as their numbers. The model of charts has the same.

export const st_layouttarget = numbered('inner', 'outer');
/**
 * With edge, x is measured from the side of the chart, and w is where the element ends: 0.1 and
 * 0.5 make it 0.4 of the chart wide. With factor, x is a shift from the usual place and w is the
 * width itself.
 */
export const st_layoutmode = numbered('edge', 'factor');
/**
 * The corner tr stands second, so l, r and t have other places here than in st_axpos.
 */
export const st_legendpos = numbered('b', 'tr', 'l', 'r', 't');
/**
 * For empty cells: a line is drawn across them, is broken, or drops to zero.
 */
export const st_dispblanksas = numbered('span', 'gap', 'zero');
export const st_axpos = numbered('b', 'l', 'r', 't');
/**
 * For the scaling of an axis: maxMin is an axis that runs backwards. The orientation of a printed
 * page has its own table, st_pagesetuporientation.
 */
export const st_orientation = numbered('maxMin', 'minMax');
/**
 * For the axes of ordinary charts. Extended charts have the same four words in another order, in
 * st_tickmarkstype.
 */
export const st_tickmark = numbered('cross', 'in', 'none', 'out');
export const st_ticklblpos = numbered('high', 'low', 'nextTo', 'none');
/**
 * Where one axis meets the other. A place given as a number is in the member crossesAt instead.
 */
export const st_crosses = numbered('autoZero', 'max', 'min');
/**
 * With between, the value axis stands between two categories, which leaves room for whole columns
 * at the ends. With midCat it goes through the middle of one, so that a line can begin right on
 * it.
 */
export const st_crossbetween = numbered('between', 'midCat');
/**
 * One table for three members of a date axis: its base, major and minor units.
 */
export const st_timeunit = numbered('days', 'months', 'years');
export const st_lblalgn = numbered('ctr', 'l', 'r');
/**
 * A factor that is none of these is given as a number, in custUnit of dispunits.
 */
export const st_builtinunit = numbered(
  'hundreds',
  'thousands',
  'tenThousands',
  'hundredThousands',
  'millions',
  'tenMillions',
  'hundredMillions',
  'billions',
  'trillions',
);
/**
 * The word auto stands last, outside the alphabetical order of the others. Sorting it in would
 * shift them all.
 */
export const st_markerstyle = numbered(
  'circle',
  'dash',
  'diamond',
  'dot',
  'none',
  'picture',
  'plus',
  'square',
  'star',
  'triangle',
  'x',
  'auto',
);
/**
 * The unit in pictureStackUnit matters for stackScale: with a unit of 10, a column of 35 shows
 * three and a half pictures.
 */
export const st_pictureformat = numbered('stretch', 'stack', 'stackScale');
/**
 * Has the same words in the same order as st_datalabelpos, which must be kept in step if the two
 * are to stay interchangeable.
 */
export const st_dlblpos = numbered('bestFit', 'b', 'ctr', 'inBase', 'inEnd', 'l', 'outEnd', 'r', 't');
/**
 * Some types need a further member of the trendline: poly its order, movingAvg its period.
 */
export const st_trendlinetype = numbered('exp', 'linear', 'log', 'movingAvg', 'poly', 'power');
export const st_errdir = numbered('x', 'y');
export const st_errbartype = numbered('both', 'minus', 'plus');
/**
 * With cust the lengths come from the lists plus and minus, one for each point. A fixed value, a
 * percentage or a number of deviations is in val.
 */
export const st_errvaltype = numbered('cust', 'fixedVal', 'percentage', 'stdDev', 'stdErr');
/**
 * Both are the same kind of chart: bar lies, col stands.
 */
export const st_bardir = numbered('bar', 'col');
/**
 * For bars only. The word clustered comes second, so standard and stacked are one place further on
 * than in st_grouping.
 */
export const st_bargrouping = numbered('percentStacked', 'clustered', 'standard', 'stacked');
/**
 * For lines and areas. With percentStacked, the values 1 and 3 of one category fill 25 and 75
 * percent of the height.
 */
export const st_grouping = numbered('percentStacked', 'standard', 'stacked');
export const st_shape = numbered('cone', 'coneToMax', 'box', 'cylinder', 'pyramid', 'pyramidToMax');
export const st_ofpietype = numbered('pie', 'bar');
/**
 * Which points go to the second plot. With pos and a splitPos of 3 it is the last three; with cust
 * they are listed in custSplit.
 */
export const st_splittype = numbered('auto', 'cust', 'percent', 'pos', 'val');
export const st_radarstyle = numbered('standard', 'marker', 'filled');
export const st_scatterstyle = numbered('none', 'line', 'lineMarker', 'marker', 'smooth', 'smoothMarker');
/**
 * A value four times as large gives a bubble twice as wide with area, and four times as wide with
 * w.
 */
export const st_sizerepresents = numbered('area', 'w');
export const st_datalabelpos = numbered('bestFit', 'b', 'ctr', 'inBase', 'inEnd', 'l', 'outEnd', 'r', 't');
export const st_serieslayout = numbered(
  'boxWhisker',
  'clusteredColumn',
  'funnel',
  'paretoLine',
  'regionMap',
  'sunburst',
  'treemap',
  'waterfall',
);
export const st_parentlabellayout = numbered('none', 'banner', 'overlapping');
export const st_regionlabellayout = numbered('none', 'bestFitOnly', 'showAll');
/**
 * The end of a bin that belongs to it. For bins from 10 to 20 and from 20 to 30, the value 20
 * falls into the first with r and into the second with l.
 */
export const st_intervalclosed = numbered('l', 'r');
/**
 * Whether the median counts in both halves. For 1, 2, 3, 4, 5 the first quartile is 2 with
 * inclusive and 1.5 with exclusive.
 */
export const st_quartilemethod = numbered('inclusive', 'exclusive');
export const st_numericdimensiontype = numbered('val', 'x', 'y', 'size', 'colorVal');
export const st_stringdimensiontype = numbered('cat', 'colorStr', 'entityId');
/**
 * Whether the cells of a formula are read by columns or by rows, as dir in chartexformula.
 */
export const st_formuladirection = numbered('col', 'row');
/**
 * Goes round from the left, unlike st_legendpos and st_axpos, which both begin with b.
 */
export const st_sidepos = numbered('l', 't', 'r', 'b');
/**
 * The words name no direction, since the side on which something stands decides whether it is
 * aligned across or upright.
 */
export const st_posalign = numbered('min', 'ctr', 'max');
export const st_tickmarkstype = numbered('in', 'out', 'cross', 'none');
/**
 * The nine words of st_builtinunit in the same order, with percentage after them. It is last, so
 * the others keep their places in both tables.
 */
export const st_axisunit = numbered(
  'hundreds',
  'thousands',
  'tenThousands',
  'hundredThousands',
  'millions',
  'tenMillions',
  'hundredMillions',
  'billions',
  'trillions',
  'percentage',
);
/**
 * The word default leaves the choice open, which is different from portrait.
 */
export const st_pagesetuporientation = numbered('default', 'portrait', 'landscape');

/** The parts of a chart for which a style has an entry, by the entry's type. */
export const chartStyleEntries = {
  axisTitle: 1,
  categoryAxis: 2,
  chartArea: 3,
  dataLabel: 4,
  dataLabelCallout: 5,
  dataPoint: 6,
  dataPoint3D: 7,
  dataPointLine: 8,
  dataPointMarker: 9,
  dataPointWireframe: 10,
  dataTable: 11,
  downBar: 12,
  dropLine: 13,
  errorBar: 14,
  floor: 15,
  gridlineMajor: 16,
  gridlineMinor: 17,
  hiLoLine: 18,
  leaderLine: 19,
  legend: 20,
  plotArea: 21,
  plotArea3D: 22,
  seriesAxis: 23,
  seriesLine: 24,
  title: 25,
  trendline: 26,
  trendlineLabel: 27,
  upBar: 28,
  valueAxis: 29,
  wall: 30,
} as const;
