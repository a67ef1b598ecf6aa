/*
 * Translates an extended chart between its XML elements, prefixed `cx:`, and the items of the
 * binary, in both directions. The declarations build up from the smallest lists to the whole:
 * formulas and points go into data blocks, texts and looks into titles, labels, series and axes,
 * and `space` joins these under the root. Each constant is evaluated when the module loads, so a
 * list has to stand above the lists that use it. `chartSpace` wraps `space` to move the workbook's
 * element between its two places, and `extendedChart` puts the result into a part of its own, to
 * which a `cx:chart` element points by `r:id`.
 */
import {
  c_oserct,
  st_axisunit,
  st_datalabelpos,
  st_formuladirection,
  st_intervalclosed,
  st_numericdimensiontype,
  st_parentlabellayout,
  st_posalign,
  st_quartilemethod,
  st_regionlabellayout,
  st_serieslayout,
  st_sidepos,
  st_stringdimensiontype,
  st_tickmarkstype,
} from '#pravik/common/base/codes/binary/chartBinary.ts';
import { GraphicFrameChild } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { type Field, group, List, mark, placeOf, value } from '../../binary/List.ts';
import { within } from '../../binary/Record.ts';
import type { Body } from '../../binary/state.ts';
import { choice, double, long, onOff, type Scalar, text } from '../../xml/scalars.ts';
import { colorMap } from '../theme.ts';
import { attributesOf, letters, list, looks, type Member, membersOf, words } from './members.ts';
import { ownPart, sourcesOfLooks, workbook } from './parts.ts';

// The charts of newer programs: waterfalls, funnels, trees, boxes. Their data stand beside the chart, and most of what they
// say stands in attributes.

const T = c_oserct;

/** A list of attributes and members. */
const listOf = <Name extends string>(
  types: Readonly<Record<Name, number>>,
  attributes: Readonly<Partial<Record<NoInfer<Name>, Scalar>>>,
  members?: Readonly<{ [Key in NoInfer<Name>]?: Member }>,
  ...further: readonly Field[]
): List =>
  new List(items, [
    ...attributesOf(types, attributes),
    ...(members ? membersOf(types, members, 'cx') : []),
    ...further,
  ]);

/** A member that is a value, without a list around it. */
const bare =
  (scalar: Scalar): Member =>
  (name, item) =>
    value(name, item, scalar, 'val');

/** The letters of the element itself. */
const ownLetters = (item: number): Field => ({
  items: [item],
  // No `elements` are declared for this field, since the text belongs to the element whose list is
  // being written and not to a child of it.
  encode: (out, framing, from) => framing.text(out.memory, item, from.text),
  // Sets the text of `into` itself, where `letters` would add a child to hold it.
  decode(input, _item, length, into) {
    into.text = input.stream.GetString2LE(length);
  },
});

/** An attribute that is a number, or leaves the number to the chart. */
const limit = (name: string, automatic: number, exact: number): Field => ({
  items: [automatic, exact],
  // The word is tested before the number, so it does not matter what `double` makes of "auto". For
  // `underflow`, "auto" writes UNDERAUTO with a byte of 0, and "2.5" writes UNDERVAL with the
  // double 2.5. An attribute that gives no number writes neither item.
  encode({ memory }, framing, from) {
    const raw = from.get(name);
    const number = double.encode(raw ?? '');
    if (raw === 'auto') framing.byte(memory, automatic, 0);
    else if (number !== undefined) framing.double(memory, exact, number);
  },
  // The type of the item alone decides: the automatic one gives "auto" without a look at its byte,
  // the exact one is read as a double.
  decode: ({ stream }, item, _length, into) => into.set(name, item === automatic ? 'auto' : stream.GetDoubleLE()),
});

/**
 * `<cx:f dir="row">Sheet1!$A$2:$A$5</cx:f>` becomes two items: the direction by its code, and the
 * reference as CONTENT, from the element's own text.
 */
const formula = list(
  listOf(T.chartexformula, { dir: choice(st_formuladirection) }, {}, ownLetters(T.chartexformula.CONTENT)),
);
/**
 * Numeric and string levels share this list, so a number travels as the letters that the file has
 * and is neither parsed nor rounded.
 */
const point = list(listOf(T.chartexpoint, { idx: long }, {}, ownLetters(T.chartexpoint.VALUE)));
/**
 * `ptCount` is carried as it stands and is not derived from the points, so code that adds or
 * removes a `pt` has to change it too.
 */
const level = listOf(T.chartexlevel, { name: text, ptCount: long, formatCode: text }, { pt: point });
/**
 * Both kinds of dimension use the same item types and differ in the codes of `type` and in the
 * item of their levels. The level is passed as a further field because its element, `cx:lvl`, is
 * not named like its item, and `membersOf` finds an item by the element's name.
 */
const dimension = (type: Scalar, levelType: number): Member =>
  list(listOf(T.chartexdimension, { type }, { f: formula, nf: letters }, group('cx:lvl', levelType, level)));
/**
 * Built from `List` directly, since `listOf` has no way to hand on the third argument.
 */
const block = new List(
  items,
  [
    ...attributesOf(T.chartexdatablock, { id: long }),
    ...membersOf(
      T.chartexdatablock,
      {
        numDim: dimension(choice(st_numericdimensiontype), T.chartexdimension.NUMERICLEVEL),
        strDim: dimension(choice(st_stringdimensiontype), T.chartexdimension.STRINGLEVEL),
      },
      'cx',
    ),
  ],
  true,
);
/**
 * There is no field for `cx:externalData` here: `chartSpace` takes that element out before this
 * list is written and puts it back after reading.
 */
const data = listOf(T.chartexdata, {}, { data: list(block) });

const textData = listOf(T.chartextextdata, {}, { f: formula, v: letters });
const chartText = list(listOf(T.chartextext, {}, { txData: list(textData), rich: words }));
/**
 * Shared by titles and legends, which are placed by the same three attributes.
 */
const place = { pos: choice(st_sidepos), align: choice(st_posalign), overlay: onOff };
const title = list(listOf(T.chartextitle, place, { tx: chartText, spPr: looks, txPr: words }));
const numberFormat = list(listOf(T.numfmt, { formatCode: text, sourceLinked: onOff }));

const shownInLabel = listOf(T.chartexlabelvisibilities, { seriesName: onOff, categoryName: onOff, value: onOff });
/**
 * Used for the labels of a whole series and for a single label, so a member added here appears in
 * both.
 */
const labelMembers = {
  numFmt: numberFormat,
  spPr: looks,
  txPr: words,
  visibility: list(shownInLabel),
  separator: letters,
};
const position = choice(st_datalabelpos);
/**
 * The lists for single and hidden labels take their item types from the same table as the list
 * around them. What tells them apart is the item that encloses them, and a hidden label says no
 * more than its `idx`.
 */
const labels = listOf(
  T.chartexlabels,
  { pos: position },
  {
    ...labelMembers,
    dataLabel: list(listOf(T.chartexlabels, { idx: long, pos: position }, labelMembers)),
    dataLabelHidden: list(listOf(T.chartexlabels, { idx: long })),
  },
);

const B = T.chartexbinning;
/**
 * The size and the count of bins are child elements with a `val`, but the two limits are
 * attributes of the binning element, each with two possible items. They therefore come as further
 * fields.
 */
const binning = listOf(
  B,
  { intervalClosed: choice(st_intervalclosed) },
  { binSize: bare(double), binCount: bare(long) },
  limit('underflow', B.UNDERAUTO, B.UNDERVAL),
  limit('overflow', B.OVERAUTO, B.OVERVAL),
);
const shownInSeries = listOf(T.chartexvisibilities, {
  connectorLines: onOff,
  meanLine: onOff,
  meanMarker: onOff,
  nonoutliers: onOff,
  outliers: onOff,
});
/**
 * One list serves the series of each layout. Which members make sense depends on the `layoutId` of
 * the series, and nothing here compares the two.
 */
const seriesLayout = listOf(
  T.chartexlayoutpr,
  {},
  {
    parentLabelLayout: bare(choice(st_parentlabellayout)),
    regionLabelLayout: bare(choice(st_regionlabellayout)),
    visibility: list(shownInSeries),
    aggregation: bare(onOff),
    binning: list(binning),
    statistics: list(listOf(T.chartexstatistics, { quartileMethod: choice(st_quartilemethod) })),
    subtotals: list(listOf(T.chartexsubtotals, {}, { idx: bare(long) })),
  },
);
/**
 * `dataId` refers to the `id` of a data block in `cx:chartData`. The number is passed through
 * without a check that such a block exists, so whoever renumbers blocks has to renumber it here as
 * well.
 */
const series = listOf(
  T.chartexseries,
  { layoutId: choice(st_serieslayout), hidden: onOff, ownerIdx: long, uniqueId: text, formatIdx: long },
  {
    tx: chartText,
    spPr: looks,
    dataPt: list(listOf(T.chartexdatapoint, { idx: long }, { spPr: looks })),
    dataLabels: list(labels),
    dataId: bare(long),
    layoutPr: list(seriesLayout),
    axisId: bare(long),
  },
);

const V = T.chartexvalscaling;
/**
 * The items come in pairs whose names differ from the attributes, so `attributesOf` could not look
 * them up. Each pair is named by hand, automatic item first: swapped, "auto" and numbers would be
 * written under each other's types.
 */
const valueScaling = new List(items, [
  limit('max', V.MAXAUTO, V.MAXVAL),
  limit('min', V.MINAUTO, V.MINVAL),
  limit('majorUnit', V.MAJUNITAUTO, V.MAJUNITVAL),
  limit('minorUnit', V.MINUNITAUTO, V.MINUNITVAL),
]);
const categoryScaling = new List(items, [limit('gapWidth', T.chartexcatscaling.GAPAUTO, T.chartexcatscaling.GAPVAL)]);
/**
 * Also used for the plot surface below, which likewise has nothing but looks.
 */
const lines = list(listOf(T.chartlines, {}, { spPr: looks }));
/**
 * Not `bare`, because the value stands in the attribute `type` and not in `val`.
 */
const tickMarks: Member = (name, item) => value(name, item, choice(st_tickmarkstype), 'type');
const unitsLabel = listOf(T.dispunitslbl, {}, { tx: chartText, spPr: looks, txPr: words });
const axis = listOf(
  T.chartexaxis,
  { id: long, hidden: onOff },
  {
    catScaling: list(categoryScaling),
    valScaling: list(valueScaling),
    title,
    units: list(listOf(T.chartexunits, { unit: choice(st_axisunit) }, { unitsLabel: list(unitsLabel) })),
    majorGridlines: lines,
    minorGridlines: lines,
    majorTickMarks: tickMarks,
    minorTickMarks: tickMarks,
    // Neither a scalar nor a list is given, so no value of the element is carried.
    tickLabels: (name, item) => mark(name, item),
    numFmt: numberFormat,
    spPr: looks,
    txPr: words,
  },
);

const region = listOf(T.chartexregion, {}, { plotSurface: lines, series: list(series) });
const plotArea = listOf(T.chartexplotarea, {}, { plotAreaRegion: list(region), axis: list(axis), spPr: looks });
/**
 * Takes the item types of a title, since it has the same attributes and looks; the text is left
 * out.
 */
const legend = list(listOf(T.chartextitle, place, { spPr: looks, txPr: words }));
const plot = listOf(T.chartexchart, {}, { title, plotArea: list(plotArea), legend });

/**
 * The place of `cx:externalData` is claimed ahead of the members although its field follows them:
 * `chartSpace` looks for the workbook at the first child after reading. The sources of looks have
 * no element at all and are found by their relationships.
 */
const space = new List(items, [
  placeOf('cx:externalData'),
  ...membersOf(
    T.chartexspace,
    { chartData: list(data), chart: list(plot), spPr: looks, txPr: words, clrMapOvr: list(within(0, colorMap)) },
    'cx',
  ),
  workbook('cx:externalData'),
  ...sourcesOfLooks(T.chartexspace),
]);

/** Files name the workbook among the data, the binary beside them. */
const chartSpace: Body = {
  framing: space.framing,
  // Changes the given tree: the workbook's elements leave `cx:chartData` and go to the front of
  // the root, where the field of `space` can meet them. They stay there afterwards. Without
  // `cx:chartData` there is nothing to move.
  encode(out, from) {
    const data = from.peek('cx:chartData');
    const workbooks = data?.all('cx:externalData') ?? [];
    if (data) data.children = data.children.filter((child) => !workbooks.includes(child));
    from.children.unshift(...workbooks);
    space.encode(out, from);
  },
  // Undoes the move of `encode`. A first child of another name, or an empty root, means that the
  // binary had no workbook, and the tree stays as it was read. Otherwise the element goes before
  // the data blocks, where files want it.
  decode(input, length, into) {
    space.decode(input, length, into);
    const [first, ...others] = into.children;
    if (first?.name !== 'cx:externalData') return;
    into.children = others;
    into.child('cx:chartData')?.children.unshift(first);
  },
};

/** An extended chart as the content of a graphic frame. */
export const extendedChart = ownPart(GraphicFrameChild.ChartEx, Types.chartEx, 'cx:chartSpace', chartSpace, 'cx:chart');
