import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import type { Frame } from '../escher/index.ts';
import { turnedColor } from '../pictures/metafile/gdiObjects.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import { textProperties } from './boxTexts.ts';
import {
  type Axis,
  type ChartReader,
  type Group,
  type Look,
  type Series,
  type Source,
  Title,
  type Trend,
} from './ChartReader.ts';
import { hexColor } from './colors.ts';

const chartUri = 'http://schemas.openxmlformats.org/drawingml/2006/chart';

const value = (name: string, val: string | number): XmlElement => xml(`c:${name}`, { val });
const flag = (name: string, isSet: boolean | undefined): XmlElement => value(name, isSet ? 1 : 0);

function reference(name: string, { formula, cache }: Source): XmlElement | undefined {
  if (formula === undefined && cache.size === 0) return undefined;
  const entries = [...cache].sort(([first], [second]) => first - second);
  const isNumbers = name !== 'tx' && entries.every(([, one]) => typeof one === 'number');
  const kind = isNumbers ? 'num' : 'str';
  const points = entries.map(([idx, one]) => xml('c:pt', { idx }, xml('c:v', {}, String(one))));
  if (formula === undefined && name === 'tx') return xml('c:tx', {}, xml('c:v', {}, String(entries[0]![1])));
  const known = [
    isNumbers ? xml('c:formatCode', {}, 'General') : undefined,
    value('ptCount', (entries.at(-1)?.[0] ?? -1) + 1),
    ...points,
  ];
  // Numbers can stand in the chart itself.
  if (formula === undefined) return xml(`c:${name}`, {}, xml(`c:${kind}Lit`, {}, known));
  return xml(`c:${name}`, {}, xml(`c:${kind}Ref`, {}, xml('c:f', {}, formula), xml(`c:${kind}Cache`, {}, known)));
}

function titleOf({ titles, titleFonts, book }: ChartReader, which: number): XmlElement | undefined {
  const text = titles.get(which);
  if (!text) return undefined;
  const font = titleFonts.get(which) ?? 0;
  const paragraphs = text
    .split('\n')
    .map((line) => xml('a:p', {}, xml('a:r', {}, textProperties(font, book), xml('a:t', {}, line))));
  return xml('c:title', {}, xml('c:tx', {}, xml('c:rich', {}, xml('a:bodyPr'), paragraphs)), value('overlay', 0));
}

/** The look of texts that stand nowhere in the chart itself. */
function textsOf(font: number | undefined, book: Book): XmlElement | undefined {
  const look = font === undefined ? undefined : textProperties(font, book, 'a:defRPr');
  return look && xml('c:txPr', {}, xml('a:bodyPr'), xml('a:p', {}, xml('a:pPr', {}, look)));
}

const fillOf = (hex: string): XmlElement => xml('a:solidFill', {}, xml('a:srgbClr', { val: hex }));
const hexOf = (color: number): string => hexColor(turnedColor(color));
const isRound = ({ kind }: Group): boolean => kind === 'pie' || kind === 'doughnut';
const isPlane = ({ kind }: Group): boolean => kind === 'scatter' || kind === 'bubble';
const isOfLines = ({ kind, isFilled }: Group): boolean =>
  kind === 'line' || kind === 'scatter' || (kind === 'radar' && !isFilled);

/** Hairlines, and lines of one to three widths. */
const lineWidths = [3175, 9525, 25_400, 38_100];
/** A line of a known colour, or none. */
function lineOf(color: string | null | undefined, width = 0): XmlElement | undefined {
  if (color === undefined) return undefined;
  const w = lineWidths[width + 1];
  return xml('a:ln', { w }, color === null ? xml('a:noFill') : fillOf(color));
}

const inHex = (color: number | null | undefined): string | null | undefined =>
  typeof color === 'number' ? hexOf(color) : color;

function lookElement(look: Look, fill: string | null | undefined, line: string | null | undefined): XmlElement {
  return xml(
    'c:spPr',
    {},
    fill === undefined ? undefined : fill === null ? xml('a:noFill') : fillOf(fill),
    lineOf(line, look.width),
  );
}

const markers = ['none', 'square', 'diamond', 'triangle', 'x', 'star', 'dot', 'dash', 'circle', 'plus'];
/** The forms that points have in turn where nobody chose one. */
const usualMarkers = [2, 1, 3, 4, 5, 8, 9, 6, 7];

function markerOf({ marker, markerSize }: Look, index: number, color: string): XmlElement {
  const symbol = markers[marker ?? usualMarkers[index % usualMarkers.length]!] ?? 'circle';
  const look = symbol === 'none' ? undefined : xml('c:spPr', {}, fillOf(color), lineOf(color));
  const size = Math.min(Math.max(Math.round((markerSize ?? 100) / 20), 2), 72);
  return xml('c:marker', {}, value('symbol', symbol), value('size', size), look);
}

const Label = { value: 1, share: 2, nameAndShare: 4, name: 0x10, size: 0x20, series: 0x40 } as const;

function labelsOf(labels: number | undefined): XmlElement | undefined {
  const has = (bits: number): boolean => ((labels ?? 0) & bits) !== 0;
  if (!has(0x77)) return undefined;
  return xml(
    'c:dLbls',
    {},
    flag('showLegendKey', false),
    flag('showVal', has(Label.value)),
    flag('showCatName', has(Label.name | Label.nameAndShare)),
    flag('showSerName', has(Label.series)),
    flag('showPercent', has(Label.share | Label.nameAndShare)),
    flag('showBubbleSize', has(Label.size)),
  );
}

const trendKinds = ['poly', 'exp', 'log', 'power', 'movingAvg'];
function trendOf({ kind, order, forward, backward }: Trend): XmlElement {
  const type = kind === 0 && order < 2 ? 'linear' : (trendKinds[kind] ?? 'linear');
  const ahead = (name: string, periods: number): XmlElement | undefined =>
    periods > 0 && periods < 1e9 ? value(name, periods) : undefined;
  return xml(
    'c:trendline',
    {},
    value('trendlineType', type),
    type === 'poly' ? value('order', Math.min(order, 6)) : undefined,
    type === 'movingAvg' ? value('period', Math.max(order, 2)) : undefined,
    ahead('forward', forward),
    ahead('backward', backward),
    flag('dispRSqr', false),
    flag('dispEq', false),
  );
}

function seriesElement(chart: ChartReader, series: Series, index: number, group: Group): XmlElement {
  const { name, values, categories, sizes, points, trends } = series;
  const look = { ...group.look, ...series.look };
  const ofLines = isOfLines(group);
  const fill = ofLines ? undefined : (inHex(look.fill) ?? chart.usualColor(index, false));
  const line = inHex(look.line) ?? (look.line === null ? null : ofLines ? chart.usualColor(index, true) : undefined);
  const pointLook = (point: number): Look => points.get(point) ?? {};
  const single = isRound(group)
    ? Array.from({ length: values.cache.size }, (_, at) => at)
    : [...points.keys()].sort((a, b) => a - b);
  const dots = single.flatMap((point) => {
    const own = pointLook(point);
    const color = inHex(own.fill) ?? (isRound(group) ? chart.usualColor(point, false) : undefined);
    if (ofLines || color === undefined) return [];
    return xml('c:dPt', {}, value('idx', point), lookElement(own, color, inHex(own.line)));
  });
  const places = isPlane(group)
    ? [
        reference('xVal', categories),
        reference('yVal', values),
        group.kind === 'bubble' ? reference('bubbleSize', sizes) : undefined,
      ]
    : [reference('cat', categories), reference('val', values)];
  return xml(
    'c:ser',
    {},
    value('idx', index),
    value('order', index),
    reference('tx', name),
    isRound(group) ? undefined : lookElement(look, look.fill === null ? null : fill, line),
    ofLines ? markerOf(look, index, line ?? chart.usualColor(index, true)) : undefined,
    dots,
    labelsOf(look.labels),
    trends.map(trendOf),
    places,
    group.kind === 'line' || group.kind === 'scatter' ? flag('smooth', look.isSmooth) : undefined,
  );
}

const idsOf = ({ isSecondary }: Group): readonly [number, number] => (isSecondary ? [3, 4] : [1, 2]);

function groupElement(group: Group, series: readonly XmlElement[], isDeep: boolean): XmlElement {
  const { kind, isStacked, isWhole, isLying, isFilled, gap = 150, hasHighToLow, hasUpAndDown } = group;
  const grouping = isWhole ? 'percentStacked' : isStacked ? 'stacked' : kind === 'bar' ? 'clustered' : 'standard';
  const hasDepth = isDeep && (kind === 'bar' || kind === 'pie');
  const [x, y] = idsOf(group);
  return xml(
    `c:${kind}${hasDepth ? '3D' : ''}Chart`,
    {},
    kind === 'bar' ? value('barDir', isLying ? 'bar' : 'col') : undefined,
    ['bar', 'line', 'area'].includes(kind) ? value('grouping', grouping) : undefined,
    kind === 'scatter' ? value('scatterStyle', 'lineMarker') : undefined,
    kind === 'radar' ? value('radarStyle', isFilled ? 'filled' : 'marker') : undefined,
    flag('varyColors', isRound(group)),
    series,
    kind === 'bar' ? value('gapWidth', gap) : undefined,
    kind === 'bar' && (isStacked || isWhole) && !hasDepth ? value('overlap', 100) : undefined,
    kind === 'line' && hasHighToLow ? xml('c:hiLowLines') : undefined,
    kind === 'line' && hasUpAndDown
      ? xml('c:upDownBars', {}, value('gapWidth', 150), xml('c:upBars'), xml('c:downBars'))
      : undefined,
    kind === 'line' ? value('marker', 1) : undefined,
    kind === 'doughnut' ? value('holeSize', 50) : undefined,
    isRound(group) ? undefined : [value('axId', x), value('axId', y)],
  );
}

function axisElements(chart: ChartReader, group: Group, axes: readonly [Axis, Axis]): XmlElement[] {
  const { isSecondary, isLying } = group;
  return axes.map(({ least, most, isLog, isReversed, hasGrid, labels = 3, marks = 2, format, font }, index) => {
    const isValues = index === 1;
    const isBottom = isValues === Boolean(isLying);
    return xml(
      isValues || isPlane(group) ? 'c:valAx' : 'c:catAx',
      {},
      value('axId', idsOf(group)[index]!),
      xml(
        'c:scaling',
        {},
        isLog ? value('logBase', 10) : undefined,
        value('orientation', isReversed ? 'maxMin' : 'minMax'),
        most === undefined ? undefined : value('max', most),
        least === undefined ? undefined : value('min', least),
      ),
      flag('delete', isSecondary && !isValues),
      value('axPos', isBottom ? 'b' : isSecondary ? 'r' : 'l'),
      hasGrid ? xml('c:majorGridlines') : undefined,
      isSecondary ? undefined : titleOf(chart, isValues ? Title.values : Title.categories),
      format && format !== 'General' ? xml('c:numFmt', { formatCode: format, sourceLinked: 0 }) : undefined,
      value('majorTickMark', ['none', 'in', 'out', 'cross'][marks] ?? 'out'),
      value('minorTickMark', 'none'),
      value('tickLblPos', ['none', 'low', 'high'][labels] ?? 'nextTo'),
      textsOf(font, chart.book),
      value('crossAx', idsOf(group)[1 - index]!),
      value('crosses', isSecondary && isValues ? 'max' : 'autoZero'),
    );
  });
}

const legendPlaces: Readonly<Record<number, string>> = { 0: 'b', 1: 'tr', 2: 't', 4: 'l' };

/** What lies behind something; the colour stands there though the program chose it. */
function groundOf({ fill, usualFill, line, width }: Look): XmlElement | undefined {
  const color = fill === undefined ? usualFill : fill;
  if (color === undefined && line === undefined) return undefined;
  return lookElement({ width: width ?? 0 }, inHex(color), inHex(line));
}

function chartPart(chart: ChartReader): XmlElement {
  const { shown, groups, axes, legend, isDeep } = chart;
  const charts = groups.flatMap((group, index) => {
    const own = shown.flatMap((one, at) => (one.group === index ? seriesElement(chart, one, at, group) : []));
    return own.length ? groupElement(group, own, isDeep) : [];
  });
  const scales = [false, true].flatMap((isSecondary) => {
    const group = groups.find((one) => one.isSecondary === isSecondary && !isRound(one));
    return group ? axisElements(chart, group, axes[Number(isSecondary)] ?? [{}, {}]) : [];
  });
  const heading = titleOf(chart, Title.chart);
  return xml(
    'c:chartSpace',
    {},
    value('roundedCorners', 0),
    xml(
      'c:chart',
      {},
      heading,
      flag('autoTitleDeleted', !heading),
      isDeep ? xml('c:view3D', {}, value('rotX', 15), value('rotY', 20), value('rAngAx', 1)) : undefined,
      xml('c:plotArea', {}, xml('c:layout'), charts, scales, groundOf(chart.plot)),
      legend === undefined
        ? undefined
        : xml('c:legend', {}, value('legendPos', legendPlaces[legend] ?? 'r'), value('overlay', 0)),
      value('plotVisOnly', 1),
      value('dispBlanksAs', 'gap'),
    ),
    groundOf(chart.ground) ?? xml('c:spPr', {}, fillOf('FFFFFF'), xml('a:ln', {}, fillOf('000000'))),
    textsOf(chart.font, chart.book),
  );
}

/** What shows a chart in a drawing. Its place is told where it lies in a group. */
export function chartFrame(
  chart: ChartReader,
  links: TargetLinks,
  name: XmlElement,
  { x, y, cx, cy }: Frame = { x: 0, y: 0, cx: 0, cy: 0 },
): XmlElement {
  const id = links.add(Types.chart, () => chartPart(chart));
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

const pageSize = { cx: 9_300_000, cy: 6_070_000 };

/** The drawing of a sheet that is one chart. */
export const chartPage = (chart: ChartReader, links: TargetLinks): XmlElement =>
  xml(
    'xdr:wsDr',
    {},
    xml(
      'xdr:absoluteAnchor',
      {},
      xml('xdr:pos', { x: 0, y: 0 }),
      xml('xdr:ext', pageSize),
      chartFrame(chart, links, xml('xdr:cNvPr', { id: 2, name: 'Chart 1' })),
      xml('xdr:clientData'),
    ),
  );
