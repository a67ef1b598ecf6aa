import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { turnedColor } from '../pictures/metafile/gdiObjects.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { type Axis, type ChartReader, type Group, type Series, type Source, Title } from './ChartReader.ts';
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

function title(text: string | undefined): XmlElement | undefined {
  if (!text) return undefined;
  const paragraphs = text.split('\n').map((line) => xml('a:p', {}, xml('a:r', {}, xml('a:t', {}, line))));
  return xml('c:title', {}, xml('c:tx', {}, xml('c:rich', {}, xml('a:bodyPr'), paragraphs)), value('overlay', 0));
}

const solid = (color: number): XmlElement =>
  xml('a:solidFill', {}, xml('a:srgbClr', { val: hexColor(turnedColor(color)) }));
const isRound = ({ kind }: Group): boolean => kind === 'pie' || kind === 'doughnut';
const isPlane = ({ kind }: Group): boolean => kind === 'scatter' || kind === 'bubble';
const isOfLines = ({ kind }: Group): boolean => kind === 'line' || kind === 'scatter' || kind === 'radar';

function seriesElement(series: Series, index: number, group: Group): XmlElement {
  const { name, values, categories, sizes, fill, line } = series;
  const look = [
    fill !== undefined && !isOfLines(group) ? solid(fill) : undefined,
    line !== undefined ? xml('a:ln', {}, solid(line)) : undefined,
  ].filter((one) => one !== undefined);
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
    look.length && !isRound(group) ? xml('c:spPr', {}, look) : undefined,
    places,
    group.kind === 'line' || group.kind === 'scatter' ? value('smooth', 0) : undefined,
  );
}

const idsOf = ({ isSecondary }: Group): readonly [number, number] => (isSecondary ? [3, 4] : [1, 2]);

function groupElement(group: Group, series: readonly XmlElement[], isDeep: boolean): XmlElement {
  const { kind, isStacked, isWhole, isLying, isFilled, gap = 150 } = group;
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
    kind === 'line' ? value('marker', 1) : undefined,
    kind === 'doughnut' ? value('holeSize', 50) : undefined,
    isRound(group) ? undefined : [value('axId', x), value('axId', y)],
  );
}

function axisElements(group: Group, axes: readonly [Axis, Axis], titles: ReadonlyMap<number, string>): XmlElement[] {
  const { isSecondary, isLying } = group;
  return axes.map(({ least, most, isLog, isReversed, hasGrid }, index) => {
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
      isSecondary ? undefined : title(titles.get(isValues ? Title.values : Title.categories)),
      value('majorTickMark', 'out'),
      value('minorTickMark', 'none'),
      value('tickLblPos', 'nextTo'),
      value('crossAx', idsOf(group)[1 - index]!),
      value('crosses', isSecondary && isValues ? 'max' : 'autoZero'),
    );
  });
}

const legendPlaces: Readonly<Record<number, string>> = { 0: 'b', 1: 'tr', 2: 't', 4: 'l' };

function chartPart({ series, groups, axes, titles, legend, isDeep }: ChartReader): XmlElement {
  const charts = groups.flatMap((group, index) => {
    const own = series.flatMap((one, at) => (one.group === index ? seriesElement(one, at, group) : []));
    return own.length ? groupElement(group, own, isDeep) : [];
  });
  const scales = [false, true].flatMap((isSecondary) => {
    const group = groups.find((one) => one.isSecondary === isSecondary && !isRound(one));
    return group ? axisElements(group, axes[Number(isSecondary)] ?? [{}, {}], titles) : [];
  });
  const heading = title(titles.get(Title.chart));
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
      xml('c:plotArea', {}, xml('c:layout'), charts, scales),
      legend === undefined
        ? undefined
        : xml('c:legend', {}, value('legendPos', legendPlaces[legend] ?? 'r'), value('overlay', 0)),
      value('plotVisOnly', 1),
      value('dispBlanksAs', 'gap'),
    ),
    xml('c:spPr', {}, solid(0xffffff), xml('a:ln', {}, solid(0))),
  );
}

/** What shows a chart in a drawing. */
export function chartFrame(chart: ChartReader, links: TargetLinks, name: XmlElement): XmlElement {
  const id = links.add(Types.chart, () => chartPart(chart));
  const place = xml('xdr:xfrm', {}, xml('a:off', { x: 0, y: 0 }), xml('a:ext', { cx: 0, cy: 0 }));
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
