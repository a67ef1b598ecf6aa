/*
 * Gives the codes of chart settings flat names, so that the model can compare fields without
 * reaching into the tables of the binary format. Every number is taken from those tables by
 * destructuring and none is written here, so a change there changes both the model and what files
 * mean. Numbers have a meaning only within their own group: equal ones from two groups say nothing
 * about each other.
 */
import {
  st_axisunit,
  st_axpos,
  st_bardir,
  st_bargrouping,
  st_crossbetween,
  st_crosses,
  st_datalabelpos,
  st_dispblanksas,
  st_errbartype,
  st_errdir,
  st_errvaltype,
  st_grouping,
  st_layoutmode,
  st_layouttarget,
  st_lblalgn,
  st_markerstyle,
  st_numericdimensiontype,
  st_pagesetuporientation,
  st_parentlabellayout,
  st_pictureformat,
  st_radarstyle,
  st_regionlabellayout,
  st_scatterstyle,
  st_serieslayout,
  st_shape,
  st_sizerepresents,
  st_splittype,
  st_tickmarkstype,
  st_timeunit,
  st_trendlinetype,
} from '../../base/codes/binary/chartBinary.ts';

// The choices that the fields of charts hold. They have the numbers under which binaries hold them.

export { ORIENTATION_MAX_MIN, ORIENTATION_MIN_MAX } from '../../base/codes/charts.ts';

/**
 * The side of the chart on which an axis stands: bottom, left, right or top.
 */
export const { b: AX_POS_B, l: AX_POS_L, r: AX_POS_R, t: AX_POS_T } = st_axpos;
/**
 * Where an axis is crossed by the other one: at zero where possible, or at its largest or smallest
 * value.
 */
export const { autoZero: CROSSES_AUTO_ZERO, max: CROSSES_MAX, min: CROSSES_MIN } = st_crosses;
/**
 * Whether the value axis crosses between two categories or at the middle of one, which decides if
 * there is half a category of room at the ends.
 */
export const { between: CROSS_BETWEEN_BETWEEN, midCat: CROSS_BETWEEN_MID_CAT } = st_crossbetween;
export const { days: TIME_UNIT_DAYS, months: TIME_UNIT_MONTHS, years: TIME_UNIT_YEARS } = st_timeunit;
export const { ctr: LBL_ALG_CTR, l: LBL_ALG_L, r: LBL_ALG_R } = st_lblalgn;
/**
 * Whether a layout of the plot area means the inner area alone or also the tick marks and labels
 * around it.
 */
export const { inner: LAYOUT_TARGET_INNER, outer: LAYOUT_TARGET_OUTER } = st_layouttarget;
/**
 * Tells what a share in a layout is measured from. On a chart 200 wide, an element whose own place
 * is 30 and whose share is 0.25 goes to 50 by the edge, but to 80 by the factor, which is added to
 * its own place.
 */
export const { edge: LAYOUT_MODE_EDGE, factor: LAYOUT_MODE_FACTOR } = st_layoutmode;
/**
 * What a line does at an empty cell: go straight across, break off, or drop to zero.
 */
export const { span: DISP_BLANKS_AS_SPAN, gap: DISP_BLANKS_AS_GAP, zero: DISP_BLANKS_AS_ZERO } = st_dispblanksas;

/**
 * In spite of the names, both are bar charts: `bar` lies and `col` stands.
 */
export const { bar: BAR_DIR_BAR, col: BAR_DIR_COL } = st_bardir;
/**
 * Bars have a table of their own, with a clustered choice that the groupings below lack. Don't
 * compare a bar grouping with a `GROUPING_` constant.
 */
export const {
  percentStacked: BAR_GROUPING_PERCENT_STACKED,
  clustered: BAR_GROUPING_CLUSTERED,
  standard: BAR_GROUPING_STANDARD,
  stacked: BAR_GROUPING_STACKED,
} = st_bargrouping;
export const {
  percentStacked: GROUPING_PERCENT_STACKED,
  standard: GROUPING_STANDARD,
  stacked: GROUPING_STACKED,
} = st_grouping;
/**
 * The shapes with `TOMAX` taper towards the largest value of the chart, so a shorter bar is cut
 * off before its tip.
 */
export const {
  cone: BAR_SHAPE_CONE,
  coneToMax: BAR_SHAPE_CONETOMAX,
  box: BAR_SHAPE_BOX,
  cylinder: BAR_SHAPE_CYLINDER,
  pyramid: BAR_SHAPE_PYRAMID,
  pyramidToMax: BAR_SHAPE_PYRAMIDTOMAX,
} = st_shape;
/**
 * How a pie with a second plot decides which points move to it.
 */
export const {
  auto: SPLIT_TYPE_AUTO,
  cust: SPLIT_TYPE_CUST,
  percent: SPLIT_TYPE_PERCENT,
  pos: SPLIT_TYPE_POS,
  val: SPLIT_TYPE_VAL,
} = st_splittype;
export const { standard: RADAR_STYLE_STANDARD, marker: RADAR_STYLE_MARKER, filled: RADAR_STYLE_FILLED } = st_radarstyle;
export const {
  none: SCATTER_STYLE_NONE,
  line: SCATTER_STYLE_LINE,
  lineMarker: SCATTER_STYLE_LINE_MARKER,
  marker: SCATTER_STYLE_MARKER,
  smooth: SCATTER_STYLE_SMOOTH,
  smoothMarker: SCATTER_STYLE_SMOOTH_MARKER,
} = st_scatterstyle;
/**
 * Whether the area or the width of a bubble follows its value. For values 1 and 4, the second
 * bubble is twice as wide by area and four times as wide by width.
 */
export const { area: SIZE_REPRESENTS_AREA, w: SIZE_REPRESENTS_W } = st_sizerepresents;

export const {
  circle: SYMBOL_CIRCLE,
  dash: SYMBOL_DASH,
  diamond: SYMBOL_DIAMOND,
  dot: SYMBOL_DOT,
  none: SYMBOL_NONE,
  picture: SYMBOL_PICTURE,
  plus: SYMBOL_PLUS,
  square: SYMBOL_SQUARE,
  star: SYMBOL_STAR,
  triangle: SYMBOL_TRIANGLE,
  x: SYMBOL_X,
} = st_markerstyle;
/**
 * The name for `stretch` has `STACK` in it, but it is one picture drawn over the whole bar; the
 * other two repeat the picture.
 */
export const {
  stretch: PICTURE_FORMAT_STACK_STRETCH,
  stack: PICTURE_FORMAT_STACK,
  stackScale: PICTURE_FORMAT_STACK_SCALE,
} = st_pictureformat;

export const {
  exp: TRENDLINE_TYPE_EXP,
  linear: TRENDLINE_TYPE_LINEAR,
  log: TRENDLINE_TYPE_LOG,
  movingAvg: TRENDLINE_TYPE_MOVING_AVG,
  poly: TRENDLINE_TYPE_POLY,
  power: TRENDLINE_TYPE_POWER,
} = st_trendlinetype;
/**
 * These two keep the prefix of their table, unlike the other names here.
 */
export const { x: st_errdirX, y: st_errdirY } = st_errdir;
export const { both: ERR_BAR_TYPE_BOTH, minus: ERR_BAR_TYPE_MINUS, plus: ERR_BAR_TYPE_PLUS } = st_errbartype;
/**
 * Where the length of error bars comes from: given values, one fixed value, a percentage, or a
 * statistic of the series.
 */
export const {
  cust: ERR_VAL_TYPE_CUST,
  fixedVal: ERR_VAL_TYPE_FIXED_VAL,
  percentage: ERR_VAL_TYPE_PERCENTAGE,
  stdDev: ERR_VAL_TYPE_STD_DEV,
  stdErr: ERR_VAL_TYPE_STD_ERR,
} = st_errvaltype;

export const {
  default: PAGE_SETUP_ORIENTATION_DEFAULT,
  portrait: PAGE_SETUP_ORIENTATION_PORTRAIT,
  landscape: PAGE_SETUP_ORIENTATION_LANDSCAPE,
} = st_pagesetuporientation;

// Extended charts

export const {
  boxWhisker: SERIES_LAYOUT_BOX_WHISKER,
  clusteredColumn: SERIES_LAYOUT_CLUSTERED_COLUMN,
  funnel: SERIES_LAYOUT_FUNNEL,
  paretoLine: SERIES_LAYOUT_PARETO_LINE,
  regionMap: SERIES_LAYOUT_REGION_MAP,
  sunburst: SERIES_LAYOUT_SUNBURST,
  treemap: SERIES_LAYOUT_TREEMAP,
  waterfall: SERIES_LAYOUT_WATERFALL,
} = st_serieslayout;
/**
 * How a treemap shows the names of its upper levels.
 */
export const {
  none: PARENT_LABEL_LAYOUT_NONE,
  banner: PARENT_LABEL_LAYOUT_BANNER,
  overlapping: PARENT_LABEL_LAYOUT_OVERLAPPING,
} = st_parentlabellayout;
export const {
  none: REGION_LABEL_LAYOUT_NONE,
  bestFitOnly: REGION_LABEL_LAYOUT_BEST_FIT_ONLY,
  showAll: REGION_LABEL_LAYOUT_SHOW_ALL,
} = st_regionlabellayout;
/**
 * One list for all kinds of charts, though not every place suits each kind.
 */
export const {
  bestFit: DATA_LABEL_POS_BEST_FIT,
  b: DATA_LABEL_POS_B,
  ctr: DATA_LABEL_POS_CTR,
  inBase: DATA_LABEL_POS_IN_BASE,
  inEnd: DATA_LABEL_POS_IN_END,
  l: DATA_LABEL_POS_L,
  outEnd: DATA_LABEL_POS_OUT_END,
  r: DATA_LABEL_POS_R,
  t: DATA_LABEL_POS_T,
} = st_datalabelpos;
/**
 * Which role a row of numbers plays in an extended chart.
 */
export const {
  val: NUMERIC_DIMENSION_TYPE_VAL,
  x: NUMERIC_DIMENSION_TYPE_X,
  y: NUMERIC_DIMENSION_TYPE_Y,
  size: NUMERIC_DIMENSION_TYPE_SIZE,
  colorVal: NUMERIC_DIMENSION_TYPE_COLOR_VAL,
} = st_numericdimensiontype;
export const {
  in: TICK_MARKS_TYPE_IN,
  out: TICK_MARKS_TYPE_OUT,
  cross: TICK_MARKS_TYPE_CROSS,
  none: TICK_MARKS_TYPE_NONE,
} = st_tickmarkstype;
/**
 * The units by which the labels of a value axis are divided: in thousands, 25000 is shown as 25.
 */
export const {
  hundreds: AXIS_UNIT_HUNDREDS,
  thousands: AXIS_UNIT_THOUSANDS,
  tenThousands: AXIS_UNIT_TEN_THOUSANDS,
  hundredThousands: AXIS_UNIT_HUNDRED_THOUSANDS,
  millions: AXIS_UNIT_MILLIONS,
  tenMillions: AXIS_UNIT_TEN_MILLIONS,
  hundredMillions: AXIS_UNIT_HUNDRED_MILLIONS,
  billions: AXIS_UNIT_BILLIONS,
  trillions: AXIS_UNIT_TRILLIONS,
  percentage: AXIS_UNIT_PERCENTAGE,
} = st_axisunit;

/** The error of cells that have no value: charts show it as an empty cell. */
export const notAvailable = '#N/A';
