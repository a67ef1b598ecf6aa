/*
 * Describes the JSON of the parts from which charts and series are built: layouts, number formats,
 * markers, titles, labels, legends, data tables, trend lines, error bars and walls. Small tables
 * such as the layout, the number format and the chart text are used again inside larger ones, so a
 * change to one of them shows in several places. Words in the JSON stand for numeric codes in the
 * model, and `either` adds a fallback where a setting has two choices. Because the tables are
 * constants that refer to each other, the order of their definitions matters.
 */
import {
  st_dlblpos,
  st_errbartype,
  st_errdir,
  st_errvaltype,
  st_layoutmode,
  st_layouttarget,
  st_markerstyle,
  st_posalign,
  st_sidepos,
  st_trendlinetype,
} from '../../../common/base/codes/binary/chartBinary.ts';
import { c_oKweChartLegendShowSettings } from '../../../common/base/codes/charts.ts';
import {
  CBandFmt,
  CChartWall,
  CDPt,
  CErrBars,
  CMarker,
  CPictureOptions,
  CTrendLine,
  CUpDownBars,
  CView3d,
} from '../../../common/charts/model/formats.ts';
import {
  CChartText,
  CDLbl,
  CDLbls,
  CDTable,
  CLayout,
  CLegend,
  CLegendEntry,
  CNumFmt,
  CTitle,
} from '../../../common/charts/model/texts.ts';
import { type Codec, flag, number, type Row, rowsOf, text, words } from '../base/node.ts';
import { shapeProperties } from '../drawings/shapeProperties.ts';
import { chartNode, partsOf, textBody, unlessUnset } from './chartNode.ts';
import { minusPlus, stringReference, textData } from './data.ts';

/** A choice between two: any other word means the second. */
export const either = (table: Readonly<Record<string, number>>, usual: string): Codec<number> => {
  // The fallback works both ways: a code without a word is written as `usual`, and an unknown word
  // is read as the code of `usual`. Testing with ?? keeps a code of 0, which || would replace. The
  // usual word has to be a key of the table, or reading an unknown word gives undefined.
  const codec = words(table);
  return {
    write: (value, writer) => codec.write(value, writer) ?? usual,
    read: (json, reader) => codec.read(json, reader) ?? table[usual],
  };
};

const place = rowsOf<CLayout>();
/**
 * Shared by the four modes of a layout: reading a word that is not in the table gives the code of
 * "factor".
 */
const mode = either(st_layoutmode, 'factor');
/**
 * Each of the four numbers has a mode beside it that tells how the number is meant, so x and xMode
 * belong together and one should not be changed without the other.
 */
export const layout = chartNode(
  () => new CLayout(),
  [
    ...(['h', 'w', 'x', 'y'] as const).map((name) => place(name, name, number)),
    ...(['hMode', 'wMode', 'xMode', 'yMode'] as const).map((name) => place(name, name, mode)),
    place('layoutTarget', 'layoutTarget', either(st_layouttarget, 'outer')),
  ],
);

const format = rowsOf<CNumFmt>();
export const numberFormat = chartNode(
  () => new CNumFmt(),
  [format('formatCode', 'formatCode', text), format('sourceLinked', 'sourceLinked', flag)],
);

const picture = rowsOf<CPictureOptions>();
/**
 * pictureFormat goes through as a bare number and not as a word, unlike most choices in these
 * tables.
 */
export const pictureOptions = chartNode(
  () => new CPictureOptions(),
  [
    ...(['applyToEnd', 'applyToFront', 'applyToSides'] as const).map((name) => picture(name, name, flag)),
    ...(['pictureFormat', 'pictureStackUnit'] as const).map((name) => picture(name, name, number)),
  ],
);

const mark = rowsOf<CMarker>();
export const marker = chartNode(
  () => new CMarker(),
  [
    mark('size', 'size', number),
    mark('spPr', 'spPr', shapeProperties),
    mark('symbol', 'symbol', words(st_markerstyle)),
  ],
);

const point = rowsOf<CDPt>();
/**
 * The idx tells which point of the series the settings belong to; the place in the list does not
 * matter for that.
 */
export const dataPoint = chartNode(
  () => new CDPt(),
  [
    ...(['bubble3D', 'invertIfNegative'] as const).map((name) => point(name, name, flag)),
    ...(['explosion', 'idx'] as const).map((name) => point(name, name, number)),
    point('marker', 'marker', marker),
    point('pictureOptions', 'pictureOptions', pictureOptions),
    point('spPr', 'spPr', shapeProperties),
  ],
);

// Texts

const written = rowsOf<CChartText>();
/**
 * Three sources of a text: formatted text, a reference to a cell with its cached value, and the
 * text data of extended charts.
 */
export const chartText = chartNode(
  () => new CChartText(),
  [
    written('rich', 'rich', textBody),
    written('strRef', 'strRef', stringReference),
    written('txData', 'txData', textData),
  ],
);
/** Of charts of newer programs. */
const alignment = words(st_posalign);
/**
 * A title takes its place from `layout` in one kind of chart and from `pos` and `align` in the
 * other, and one table serves both.
 */
const heading = rowsOf<CTitle>();
export const title = chartNode(
  () => new CTitle(),
  [
    heading('align', 'align', alignment),
    heading('overlay', 'overlay', flag),
    heading('pos', 'pos', words(st_sidepos)),
    heading('layout', 'layout', layout),
    heading('spPr', 'spPr', shapeProperties),
    heading('tx', 'tx', chartText),
    heading('txPr', 'txPr', textBody),
  ],
);

/**
 * The `satisfies` clause makes the compiler check that each name is a property of the single label
 * and of the set, since both tables spread this list.
 */
const shown = [
  'showBubbleSize',
  'showCatName',
  'showLegendKey',
  'showPercent',
  'showSerName',
  'showVal',
] as const satisfies readonly (keyof CDLbl & keyof CDLbls)[];
const labelPosition = words(st_dlblpos);
const label = rowsOf<CDLbl>();
/**
 * Two keys differ from their properties: `delete` is bDelete, and showDataLabelsRange is
 * showDlblsRange. The latter is marked as not plain, so chartNode does not turn a missing value
 * into null.
 */
export const dataLabel = chartNode(
  () => new CDLbl(),
  [
    ...shown.map((name) => label(name, name, flag)),
    label('delete', 'bDelete', flag),
    label('dLblPos', 'dLblPos', labelPosition),
    label('idx', 'idx', number),
    label('layout', 'layout', layout),
    label('numFmt', 'numFmt', numberFormat),
    label('separator', 'separator', text),
    unlessUnset(label('showDataLabelsRange', 'showDlblsRange', flag)),
    label('spPr', 'spPr', shapeProperties),
    label('txPr', 'txPr', textBody),
    label('tx', 'tx', chartText),
  ],
);
const labels = rowsOf<CDLbls>();
/**
 * Holds the settings for all labels of a series and, under `dLbl`, the labels that differ from
 * them. The leader lines are kept as shape properties alone, with a flag of their own for whether
 * they show.
 */
export const dataLabels = chartNode(
  () => new CDLbls(),
  [
    ...shown.map((name) => labels(name, name, flag)),
    labels('delete', 'bDelete', flag),
    partsOf<CDLbls>()('dLbl', 'dLbl', dataLabel),
    labels('dLblPos', 'dLblPos', labelPosition),
    labels('leaderLines', 'leaderLines', shapeProperties),
    labels('numFmt', 'numFmt', numberFormat),
    labels('separator', 'separator', text),
    labels('showLeaderLines', 'showLeaderLines', flag),
    labels('spPr', 'spPr', shapeProperties),
    labels('txPr', 'txPr', textBody),
  ],
);

/**
 * The short names become the words of the legend position: `words({ b, l, r, t, tr })` uses the
 * variable names as keys. Renaming `tr` would therefore change the JSON, in which "tr" stands for
 * the code of topRight.
 */
const { bottom: b, left: l, right: r, top: t, topRight: tr } = c_oKweChartLegendShowSettings;
const entry = rowsOf<CLegendEntry>();
/**
 * An entry points by idx to a line of the legend, which it can hide or give its own text style.
 */
const legendEntry = chartNode(
  () => new CLegendEntry(),
  [entry('delete', 'bDelete', flag), entry('idx', 'idx', number), entry('txPr', 'txPr', textBody)],
);
const key = rowsOf<CLegend>();
export const legend = chartNode(
  () => new CLegend(),
  [
    key('align', 'align', alignment),
    key('layout', 'layout', layout),
    partsOf<CLegend>()('legendEntry', 'legendEntryes', legendEntry),
    key('legendPos', 'legendPos', words({ b, l, r, t, tr })),
    key('overlay', 'overlay', flag),
    key('spPr', 'spPr', shapeProperties),
    key('txPr', 'txPr', textBody),
  ],
);

const table = rowsOf<CDTable>();
export const dataTable = chartNode(
  () => new CDTable(),
  [
    ...(['showHorzBorder', 'showKeys', 'showOutline', 'showVertBorder'] as const).map((name) =>
      table(name, name, flag),
    ),
    table('spPr', 'spPr', shapeProperties),
    table('txPr', 'txPr', textBody),
  ],
);

// Lines and bodies

const trend = rowsOf<CTrendLine>();
/**
 * The label of a trend line uses the same table as the label of a point.
 */
export const trendline = chartNode(
  () => new CTrendLine(),
  [
    ...(['backward', 'forward', 'intercept', 'order', 'period'] as const).map((name) => trend(name, name, number)),
    ...(['dispEq', 'dispRSqr'] as const).map((name) => trend(name, name, flag)),
    trend('name', 'name', text),
    trend('spPr', 'spPr', shapeProperties),
    trend('trendlineLbl', 'trendlineLbl', dataLabel),
    trend('trendlineType', 'trendlineType', words(st_trendlinetype)),
  ],
);

const bars = rowsOf<CErrBars>();
/**
 * Takes key and reading from the usual row and replaces the writing, so the spread has to come
 * first.
 */
const direction: Row<CErrBars> = {
  ...bars('errDir', 'errDir', either(st_errdir, 'y')),
  // An errDir that is null also gives "y", so the direction is always told.
  write: ({ errDir }) => (errDir === st_errdir.x ? 'x' : 'y'),
};
/**
 * Plus and minus have their own sources of numbers, while `val` is one number for the whole;
 * errValType tells which of them counts.
 */
export const errorBars = chartNode(
  () => new CErrBars(),
  [
    bars('errBarType', 'errBarType', words(st_errbartype)),
    direction,
    bars('errValType', 'errValType', words(st_errvaltype)),
    bars('minus', 'minus', minusPlus),
    bars('noEndCap', 'noEndCap', flag),
    bars('plus', 'plus', minusPlus),
    bars('spPr', 'spPr', shapeProperties),
    bars('val', 'val', number),
  ],
);

const upDown = rowsOf<CUpDownBars>();
/**
 * The two kinds of bars have no class of their own here and are kept as shape properties.
 */
export const upDownBars = chartNode(
  () => new CUpDownBars(),
  [
    upDown('downBars', 'downBars', shapeProperties),
    upDown('gapWidth', 'gapWidth', number),
    upDown('upBars', 'upBars', shapeProperties),
  ],
);
const band = rowsOf<CBandFmt>();
export const bandFormat = chartNode(
  () => new CBandFmt(),
  [band('idx', 'idx', number), band('spPr', 'spPr', shapeProperties)],
);

const view = rowsOf<CView3d>();
/**
 * Angles and percentages pass through as they are, with no check of their range.
 */
export const view3D = chartNode(
  () => new CView3d(),
  [
    ...(['depthPercent', 'hPercent', 'perspective', 'rotX', 'rotY'] as const).map((name) => view(name, name, number)),
    view('rAngAx', 'rAngAx', flag),
  ],
);
const side = rowsOf<CChartWall>();
export const wall = chartNode(
  () => new CChartWall(),
  [
    side('pictureOptions', 'pictureOptions', pictureOptions),
    side('spPr', 'spPr', shapeProperties),
    side('thickness', 'thickness', number),
  ],
);
