/*
 * Turns a chart that has been read into the XML of a chart part, and into the frame by which a
 * drawing shows it. A chart sheet enters through chartPage, which wraps chartFrame in an anchor of
 * fixed size; other drawings take the frame directly. The frame adds the part to the links and
 * keeps the id it gets back, while chartPart builds the content: groups with their series first,
 * then the scales, legend and texts. Groups and scales are written separately and meet only
 * through axis ids, so both take these from idsOf and seriesAxis. Elements stand in the order that
 * the chart schema prescribes, and entries that are undefined mark what is left out.
 */
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import type { Frame } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { ChartReader } from './ChartReader.ts';
import { type Axis, type AxisKind, axisElement, textsOf, titleElement } from './chartAxes.ts';
import { groundOf, lineElement, lineLook, solidFill } from './chartLooks.ts';
import type { Depth, Group } from './chartModel.ts';
import { isPlane, isRound, seriesElement } from './chartSeries.ts';

const chartUri = 'http://schemas.openxmlformats.org/drawingml/2006/chart';

/**
 * Most settings of a chart are elements with a single val attribute, which this and flag build. A
 * flag that is undefined is written as 0, not left out.
 */
const value = (name: string, val: string | number): XmlElement => xml(`c:${name}`, { val });
const flag = (name: string, isSet: boolean | undefined): XmlElement => value(name, isSet ? 1 : 0);

/**
 * The ids must be the same in the group and in its axes, or the group refers to scales that do not
 * exist. The category axis comes first, the value axis second: 1 and 2 for the main scales, 3 and
 * 4 for the second ones.
 */
const idsOf = ({ isSecondary }: Group): readonly [number, number] => (isSecondary ? [3, 4] : [1, 2]);
const seriesAxis = 5;

/**
 * Keys of Group.lines, used to look up which lines a group has.
 */
const Line = { toScale: 0, betweenEnds: 1, betweenBars: 2 } as const;
/**
 * Kinds that become 3-D as soon as the chart has depth. A surface is not among them, because its
 * name also depends on the angle of view.
 */
const deepKinds: readonly string[] = ['bar', 'line', 'area', 'pie'];
const splits = ['pos', 'val', 'percent'];
/**
 * A surface seen straight from above is a flat contour map, which has an element without 3D in its
 * name.
 */
const isFlatMap = ({ rise, turn }: Depth): boolean => rise === 90 && turn === 0;

/** Whether the series stand behind each other, along a scale of their own. */
const standsInRows = ({ kind, isStacked, isWhole }: Group, depth: Depth | undefined): boolean =>
  kind === 'surface' ||
  (depth !== undefined &&
    (kind === 'line' || ((kind === 'area' || kind === 'bar') && depth.standsInRows)) &&
    !isStacked &&
    !isWhole);

/**
 * Builds the element of one group around its finished series. Surfaces and pies of pies return
 * early, since they share few settings with the rest; the other kinds go through one common list
 * in which each entry checks whether it applies.
 */
function groupElement(group: Group, series: readonly XmlElement[], depth: Depth | undefined): XmlElement {
  const { kind, isStacked, isWhole, isLying, isFilled, gap = 150, overlap, lines, upAndDown, split, bubbles } = group;
  const isDeep = depth !== undefined && deepKinds.includes(kind);
  const inRows = standsInRows(group, depth);
  const usual = kind === 'bar' && !inRows ? 'clustered' : 'standard';
  // Whole wins over stacked: a group with both flags is percentStacked. Bars that are neither are
  // clustered, unless their series stand in rows, where they are standard.
  const grouping = isWhole ? 'percentStacked' : isStacked ? 'stacked' : usual;
  // Gives lines only where the group has a look for them and is not deep.
  const further = (which: number, name: string): XmlElement | undefined => {
    const look = lines.get(which);
    return look && !isDeep ? xml(`c:${name}`, {}, lineLook(look)) : undefined;
  };
  // The third id goes with the third axis that axisElements adds under the same test,
  // standsInRows. The two must agree.
  const ids = [...idsOf(group), ...(inRows ? [seriesAxis] : [])].map((id) => value('axId', id));
  // A bar group with depth becomes c:bar3DChart, one without becomes c:barChart.
  const name = `c:${kind}${isDeep || (kind === 'surface' && depth && !isFlatMap(depth)) ? '3D' : ''}Chart`;
  if (kind === 'surface') return xml(name, {}, flag('wireframe', !isFilled), series, ids);
  if (kind === 'ofPie') {
    // A group without split details falls back to a pie as the second plot, of size 75 and with a
    // gap of 100.
    const { isBars = false, kind: way, place = 0, size = 75, gap: between = 100 } = split ?? {};
    return xml(
      name,
      {},
      value('ofPieType', isBars ? 'bar' : 'pie'),
      ...[value('varyColors', 1), series, value('gapWidth', between)],
      way !== undefined && splits[way] ? [value('splitType', splits[way]), value('splitPos', place)] : undefined,
      value('secondPieSize', Math.min(Math.max(size, 5), 200)),
      further(Line.betweenBars, 'serLines') ?? xml('c:serLines'),
    );
  }
  const isOfBars = kind === 'bar';
  const isLine = kind === 'line' && !isDeep;
  // Stacked bars need an overlap of 100 to stand in one column, so a missing overlap or one of 0
  // turns into 100 for them. Bars side by side with an overlap of 0 get no element at all.
  const stacked = isStacked || isWhole;
  return xml(
    name,
    {},
    isOfBars ? value('barDir', isLying ? 'bar' : 'col') : undefined,
    isOfBars || kind === 'line' || kind === 'area' ? value('grouping', grouping) : undefined,
    kind === 'scatter' ? value('scatterStyle', 'lineMarker') : undefined,
    kind === 'radar' ? value('radarStyle', isFilled ? 'filled' : 'marker') : undefined,
    flag('varyColors', isRound(group) || group.isVaried),
    series,
    isOfBars ? value('gapWidth', Math.min(gap, 500)) : undefined,
    isOfBars && !isDeep && (stacked || overlap) ? value('overlap', overlap || 100) : undefined,
    isOfBars ? further(Line.betweenBars, 'serLines') : undefined,
    kind === 'line' || kind === 'area' ? further(Line.toScale, 'dropLines') : undefined,
    isDeep && kind !== 'pie' ? value('gapDepth', Math.min(depth.gap, 500)) : undefined,
    isLine ? further(Line.betweenEnds, 'hiLowLines') : undefined,
    isLine && upAndDown
      ? xml(
          'c:upDownBars',
          {},
          value('gapWidth', Math.min(upAndDown.gap, 500)),
          ['c:upBars', 'c:downBars'].map((bars, index) => xml(bars, {}, [groundOf(upAndDown.looks[index] ?? {})])),
        )
      : undefined,
    isLine ? value('marker', 1) : undefined,
    isRound(group) && !isDeep ? value('firstSliceAng', Math.min(group.start ?? 0, 360)) : undefined,
    kind === 'doughnut' ? value('holeSize', Math.min(Math.max(group.hole ?? 50, 10), 90)) : undefined,
    kind === 'bubble' && bubbles
      ? [
          value('bubbleScale', Math.min(bubbles.scale, 300)),
          flag('showNegBubbles', bubbles.hasNegative),
          value('sizeRepresents', bubbles.isByWidth ? 'w' : 'area'),
        ]
      : undefined,
    isRound(group) ? undefined : ids,
  );
}

/** A chart without a word of its scales has them all the same. */
const usualAxes: readonly [Axis, Axis, Axis] = [{ isThere: true }, { isThere: true, grid: {} }, {}];

/**
 * Writes the two or three scales of one side of the chart. Setting the crossing changes the axis
 * object of the reader itself, but not the shared usualAxes, whose categories are there.
 */
function axisElements({ axes, book, depth }: ChartReader, group: Group): XmlElement[] {
  const { isSecondary, isLying } = group;
  const [x, y] = idsOf(group);
  const [categories, values, series] = axes[Number(isSecondary)] ?? usualAxes;
  const isOfPlane = isPlane(group);
  // A second scale stands on the other side, where the first one says nothing else.
  if (isSecondary && !categories.isThere) categories.crossing ??= 'most';
  const element = (
    axis: Axis,
    other: Axis,
    kind: AxisKind,
    id: number,
    crossed: number,
    isBottom: boolean,
  ): XmlElement => {
    // Second scales take the opposite side: top instead of bottom, right instead of left.
    const side = isBottom ? (isSecondary ? 't' : 'b') : isSecondary ? 'r' : 'l';
    return axisElement(axis, other, { kind, id, crossed, side, isOfPlane }, book);
  };
  // Each scale names the id of the one it crosses, so x and y change places between the first two
  // calls. Lying bars swap the sides: categories go to the left and values to the bottom.
  return [
    element(categories, values, isOfPlane ? 'val' : 'cat', x, y, !isLying),
    element(values, categories, 'val', y, x, Boolean(isLying)),
    ...(standsInRows(group, depth) ? [element(series, categories, 'ser', seriesAxis, x, true)] : []),
  ];
}

/**
 * A place that is not listed puts the legend on the right.
 */
const legendPlaces: Readonly<Record<number, string>> = { 0: 'b', 1: 'tr', 2: 't', 4: 'l' };
const blanks = ['gap', 'zero', 'span'];

/**
 * Limits each number to the range that the schema allows, since a value outside it can make the
 * file unreadable. The remainder by 361 keeps a turn of 360 as it is, while 361 becomes 0. Pies
 * have no height or depth in percent, and no right-angled axes.
 */
function viewOf({ turn, rise, height, depth, perspective }: Depth, isOfPieces: boolean): XmlElement {
  return xml(
    'c:view3D',
    {},
    value('rotX', Math.min(Math.max(rise, -90), 90)),
    height === undefined || isOfPieces ? undefined : value('hPercent', Math.min(Math.max(height, 5), 500)),
    value('rotY', turn % 361),
    isOfPieces ? undefined : value('depthPercent', Math.min(Math.max(depth, 20), 2000)),
    flag('rAngAx', perspective === undefined && !isOfPieces),
    perspective === undefined ? undefined : value('perspective', Math.min(perspective, 240)),
  );
}

/**
 * The keys are element names and the values bits of the table's flags. The order counts, as the
 * elements are written in it: flags of 5 give showHorzBorder and showOutline 1, the other two 0.
 */
const Table = { showHorzBorder: 1, showVertBorder: 2, showOutline: 4, showKeys: 8 } as const;

function chartPart(chart: ChartReader, shapes: XmlElement | undefined): XmlElement {
  const { shown, groups, legend, depth, table, book, title } = chart;
  const charts = groups.flatMap((group, at) => {
    const isDeep = depth !== undefined && deepKinds.includes(group.kind);
    // Wrapped in a function so that the method keeps its chart when a series calls it.
    const usualColor = (index: number, isLine: boolean): string => chart.usualColor(index, isLine);
    const isAlone = shown.filter((one) => one.group === at).length === 1;
    // The index counts through the shown series of the whole chart, not of the group. Series of
    // different groups thus get different numbers and usual colours.
    const own = shown.flatMap((one, index) =>
      one.group === at ? seriesElement(one, { group, isDeep, index, isAlone, book, usualColor }) : [],
    );
    // A group without shown series is dropped, unless the chart shows none at all; then the groups
    // stay, so that the plot area is not left without a chart.
    return own.length || !shown.length ? groupElement(group, own, depth) : [];
  });
  // One set of scales for each side, taken from its first group that is not round. Pies and
  // doughnuts have no scales.
  const scales = [false, true].flatMap((isSecondary) => {
    const group = groups.find((one) => one.isSecondary === isSecondary && !isRound(one));
    return group ? axisElements(chart, group) : [];
  });
  // Without a heading, autoTitleDeleted must be 1, or programs may put the name of a single series
  // there as a title.
  const heading = titleElement(title, book);
  return xml(
    'c:chartSpace',
    {},
    value('roundedCorners', 0),
    xml(
      'c:chart',
      {},
      heading,
      flag('autoTitleDeleted', !heading),
      depth && viewOf(depth, groups.some(isRound)),
      xml(
        'c:plotArea',
        {},
        xml('c:layout'),
        charts,
        scales,
        table === undefined
          ? undefined
          : xml(
              'c:dTable',
              {},
              Object.entries(Table).map(([name, bit]) => flag(name, (table & bit) !== 0)),
            ),
        groundOf(chart.plot),
      ),
      legend === undefined
        ? undefined
        : xml(
            'c:legend',
            {},
            value('legendPos', legendPlaces[legend.place] ?? 'r'),
            [...chart.hiddenEntries]
              .sort((one, other) => one - other)
              .map((entry) => xml('c:legendEntry', {}, value('idx', entry), value('delete', 1))),
            value('overlay', 0),
            groundOf(legend.look),
            textsOf(legend.font, book),
          ),
      flag('plotVisOnly', !chart.showsHidden),
      value('dispBlanksAs', blanks[chart.blanks] ?? 'gap'),
    ),
    groundOf(chart.ground) ?? xml('c:spPr', {}, solidFill('FFFFFF'), lineElement('000000')),
    textsOf(chart.font, book),
    shapes,
  );
}

/** Gives the element that leads to what people drew on a chart of a size. */
export type ShapesOnChart = (chart: ChartReader, links: TargetLinks, size: Frame) => XmlElement | undefined;

/** What shows a chart in a drawing. */
export function chartFrame(
  chart: ChartReader,
  links: TargetLinks,
  name: XmlElement,
  size: Frame,
  shapesOf: ShapesOnChart,
  isInGroup = false,
): XmlElement {
  // The shapes get the chart part's own links, not those of the drawing, because their relation
  // has to start from the chart.
  const id = links.add(Types.chart, (own) => chartPart(chart, shapesOf(chart, own, size)));
  // The place is that of the cells, but for charts of a group.
  const { x, y, cx, cy } = isInGroup ? size : { x: 0, y: 0, cx: 0, cy: 0 };
  const place = xml('xdr:xfrm', {}, xml('a:off', { x, y }), xml('a:ext', { cx, cy }));
  const data = xml('a:graphicData', { uri: chartUri }, xml('c:chart', { 'r:id': id }));
  return xml(
    'xdr:graphicFrame',
    { macro: '' },
    xml('xdr:nvGraphicFramePr', {}, name, xml('xdr:cNvGraphicFramePr')),
    place,
    xml('a:graphic', {}, data),
  );
}

/**
 * In EMU, 360 000 to a centimetre: about 25.8 by 16.9 cm. The anchor and the shapes on the chart
 * use the same size.
 */
const pageSize = { x: 0, y: 0, cx: 9_300_000, cy: 6_070_000 };

/** The drawing of a sheet that is one chart. */
export const chartPage = (chart: ChartReader, links: TargetLinks, shapesOf: ShapesOnChart): XmlElement =>
  xml(
    'xdr:wsDr',
    {},
    xml(
      'xdr:absoluteAnchor',
      {},
      xml('xdr:pos', { x: 0, y: 0 }),
      xml('xdr:ext', { cx: pageSize.cx, cy: pageSize.cy }),
      chartFrame(chart, links, xml('xdr:cNvPr', { id: 2, name: 'Chart 1' }), pageSize, shapesOf),
      xml('xdr:clientData'),
    ),
  );
