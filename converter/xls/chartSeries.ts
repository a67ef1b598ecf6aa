/*
 * Writes one series of a chart with its values, colours, markers, labels, trend lines and error
 * bars. seriesElement leads: it lays the looks of group and series over each other, decides which
 * points need an element of their own, and calls the helpers for the rest. What may be written
 * depends on the kind of the group and on depth, so most helpers take these into account. For
 * colours, undefined means that nobody chose one and null that there is none; the two must not be
 * mixed up.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import { textsOf } from './chartAxes.ts';
import { inHex, type Look, lineElement, lineLook, lookElement, solidFill } from './chartLooks.ts';
import type { Group, LabelText, Series, Source, Trend } from './chartModel.ts';

const value = (name: string, val: string | number): XmlElement => xml(`c:${name}`, { val });
const flag = (name: string, isSet: boolean | undefined): XmlElement => value(name, isSet ? 1 : 0);

/** What a series knows of the chart around it. */
export interface SeriesPlace {
  readonly group: Group;
  readonly isDeep: boolean;
  /**
   * The position among the shown series of the chart. It numbers the series and chooses its usual
   * colour and marker.
   */
  readonly index: number;
  /** The only series of its group. */
  readonly isAlone: boolean;
  readonly book: Book;
  /** The colour that the program gives to what has none. */
  usualColor(index: number, isLine: boolean): string;
}

/**
 * Kinds made of pieces, which have no scales and are coloured by point.
 */
export const isRound = ({ kind }: Group): boolean => kind === 'pie' || kind === 'doughnut' || kind === 'ofPie';
export const isPlane = ({ kind }: Group): boolean => kind === 'scatter' || kind === 'bubble';
const isOfLines = ({ kind, isFilled }: Group): boolean =>
  kind === 'line' || kind === 'scatter' || (kind === 'radar' && !isFilled);

/**
 * Writes a source as a reference with its cached values, or as literal values where there is no
 * formula. A source with neither gives nothing. Only numbers may stand in a num element, so a
 * single text among the values turns the whole source into str.
 */
export function reference(name: string, { formula, cache, format, areNumbers }: Source): XmlElement | undefined {
  if (formula === undefined && cache.size === 0) return undefined;
  const entries = [...cache].sort(([first], [second]) => first - second);
  // Names of categories of which nothing is known may be anything: texts show all of it.
  const isNumbers =
    name !== 'tx' &&
    (name !== 'cat' || cache.size > 0 || areNumbers === true) &&
    entries.every(([, one]) => typeof one === 'number');
  const kind = isNumbers ? 'num' : 'str';
  const points = entries.map(([idx, one]) => xml('c:pt', { idx }, xml('c:v', {}, String(one))));
  // A series name without a formula is plain text. The first entry exists here, as an empty cache
  // without a formula has already returned.
  if (formula === undefined && name === 'tx') return xml('c:tx', {}, xml('c:v', {}, String(entries[0]![1])));
  // The count reaches up to the highest index, not the number of entries: values at 0 and 3 give a
  // ptCount of 4, with 1 and 2 left blank. An empty cache gives 0.
  const known = [
    isNumbers ? xml('c:formatCode', {}, format ?? 'General') : undefined,
    value('ptCount', (entries.at(-1)?.[0] ?? -1) + 1),
    ...points,
  ];
  // Numbers can stand in the chart itself.
  if (formula === undefined) return xml(`c:${name}`, {}, xml(`c:${kind}Lit`, {}, known));
  return xml(`c:${name}`, {}, xml(`c:${kind}Ref`, {}, xml('c:f', {}, formula), xml(`c:${kind}Cache`, {}, known)));
}

/**
 * The position in the list is the number of the marker in the look.
 */
const markers = ['none', 'square', 'diamond', 'triangle', 'x', 'star', 'dot', 'dash', 'circle', 'plus'];
/** The forms that points have in turn where nobody chose one. */
const usualMarkers = [2, 1, 3, 4, 5, 8, 9, 6, 7];

function markerOf(look: Look, index: number, color: string): XmlElement {
  const { marker, markerSize, markerFill, markerLine } = look;
  // The usual forms repeat after nine series: index 0 and index 9 both give diamond. A number
  // outside the list gives a circle.
  const symbol = markers[marker ?? usualMarkers[index % usualMarkers.length]!] ?? 'circle';
  const fill = markerFill === undefined ? color : inHex(markerFill);
  const line = markerLine === undefined ? color : inHex(markerLine);
  const painted =
    symbol === 'none'
      ? undefined
      : xml('c:spPr', {}, fill === null ? xml('a:noFill') : solidFill(fill!), lineElement(line));
  // Sizes come in twentieths of a point, so the usual 100 becomes 5. The schema allows 2 to 72.
  const size = Math.min(Math.max(Math.round((markerSize ?? 100) / 20), 2), 72);
  return xml('c:marker', {}, value('symbol', symbol), value('size', size), painted);
}

/**
 * Bits of what a label shows. nameAndShare is one bit that turns on two parts: 4 gives both
 * showCatName and showPercent.
 */
const Label = { value: 1, share: 2, nameAndShare: 4, name: 0x10, size: 0x20, series: 0x40 } as const;
const labelPlaces = [undefined, 'outEnd', 'inEnd', 'ctr', 'inBase', 't', 'b', 'l', 'r', 'bestFit'];

/** Programs refuse charts whose labels stand where those of their kind cannot. */
function placesFor(group: Group, isDeep: boolean): readonly string[] {
  const { kind, isStacked, isWhole } = group;
  if (isDeep && kind !== 'pie') return [];
  // Stacked bars cannot have labels beyond their end, where the next piece begins.
  if (kind === 'bar') return ['inEnd', 'ctr', 'inBase', ...(isStacked || isWhole ? [] : ['outEnd'])];
  if (kind === 'pie' || kind === 'ofPie') return ['bestFit', 'outEnd', 'inEnd', 'ctr'];
  return kind === 'line' || isPlane(group) ? ['t', 'b', 'l', 'r', 'ctr'] : [];
}

function shownParts(labels: number, hasKey: boolean): XmlElement[] {
  const has = (bits: number): boolean => (labels & bits) !== 0;
  return [
    flag('showLegendKey', hasKey),
    flag('showVal', has(Label.value)),
    flag('showCatName', has(Label.name | Label.nameAndShare)),
    flag('showSerName', has(Label.series)),
    flag('showPercent', has(Label.share | Label.nameAndShare)),
    flag('showBubbleSize', has(Label.size)),
  ];
}

/**
 * Writes labels of single points first, then what holds for the rest of the series. The settings
 * of a point go before those of the series.
 */
function labelsOf(series: Series, labels: number, { group, isDeep, book }: SeriesPlace): XmlElement | undefined {
  const places = placesFor(group, isDeep);
  const content = (text: LabelText | undefined, shown: number): (XmlElement | undefined)[] => {
    const place = labelPlaces[text?.place ?? 0];
    const { format } = series.values;
    // A place that the kind does not allow is left out, and the program then chooses its own.
    // Labels with their own words take no text properties here.
    return [
      series.values.hasOwnFormat && format ? xml('c:numFmt', { formatCode: format, sourceLinked: 0 }) : undefined,
      text?.words ? undefined : textsOf(text?.font || undefined, book, text?.turn),
      place && places.includes(place) ? value('dLblPos', place) : undefined,
      ...shownParts(shown, text?.hasKey === true),
    ];
  };
  const points = [...series.labels]
    .filter(([point]) => point >= 0)
    .sort(([one], [other]) => one - other)
    .map(([point, text]) => {
      // The look of the point decides first, even with 0, which hides the label; then the bits of
      // its text, and last those of the series. A text with 0 bits counts as saying nothing.
      const shown = series.points.get(point)?.labels ?? (text.shown || labels);
      if (text.isDeleted || (!shown && !text.words)) return xml('c:dLbl', {}, value('idx', point), value('delete', 1));
      const words = text.words
        ? xml(
            'c:tx',
            {},
            xml(
              'c:rich',
              {},
              xml('a:bodyPr'),
              text.words.split('\n').map((line) => xml('a:p', {}, xml('a:r', {}, xml('a:t', {}, line)))),
            ),
          )
        : undefined;
      // A label that has only words would have each part turned off, so the value is marked as
      // shown.
      return xml('c:dLbl', {}, value('idx', point), words, content(text, shown || Label.value));
    });
  const whole = series.labels.get(-1);
  const shown = labels || (whole?.isDeleted ? 0 : (whole?.shown ?? 0));
  // Labels of points are kept even if the series itself shows none; its flags are then 0, and only
  // those points have labels.
  if (!shown && points.length === 0) return undefined;
  return xml('c:dLbls', {}, points, content(whole, shown));
}

const trendKinds = ['poly', 'exp', 'log', 'power', 'movingAvg'];
function trendOf({ kind, order, forward, backward, crossing, hasFormula, hasFit, name, look }: Trend): XmlElement {
  // Kind 0 covers straight lines and polynomials: order 1 is linear, order 2 and above poly,
  // written as 6 at most.
  const type = kind === 0 && order < 2 ? 'linear' : (trendKinds[kind] ?? 'linear');
  // Leaves out periods of 0 or less, and huge ones that are no real distance.
  const ahead = (part: string, periods: number): XmlElement | undefined =>
    periods > 0 && periods < 1e9 ? value(part, periods) : undefined;
  return xml(
    'c:trendline',
    {},
    name ? xml('c:name', {}, name) : undefined,
    lineLook(look),
    value('trendlineType', type),
    type === 'poly' ? value('order', Math.min(order, 6)) : undefined,
    type === 'movingAvg' ? value('period', Math.max(order, 2)) : undefined,
    ahead('forward', forward),
    ahead('backward', backward),
    crossing === undefined ? undefined : value('intercept', crossing),
    flag('dispRSqr', hasFit),
    flag('dispEq', hasFormula),
  );
}

const errorKinds = [undefined, 'percentage', 'fixedVal', 'stdDev', 'cust', 'stdErr'];

/** How far values may lie from where they are drawn: to both sides where two records say the same. */
function errorBarsOf({ errors }: Series, isOfPlane: boolean): XmlElement[] {
  // Each direction gives at most one element, as the two sides of a bar are merged. Bars across
  // are written only for scatter and bubble groups, the only ones with values on both scales.
  return (['x', 'y'] as const).flatMap((direction) => {
    const own = errors.filter((one) => one.isAcross === (direction === 'x'));
    const [first] = own;
    // Kind, ends, amount and look come from the first record of the direction. A kind that is not
    // in the list gives no bars.
    const type = first && errorKinds[first.kind];
    if (!first || !type || (direction === 'x' && !isOfPlane)) return [];
    // The record that is not down gives the plus side, the other one the minus side.
    const [up, down] = [false, true].map((isDown) => own.find((one) => one.isDown === isDown));
    return xml(
      'c:errBars',
      {},
      isOfPlane ? value('errDir', direction) : undefined,
      value('errBarType', up && down ? 'both' : up ? 'plus' : 'minus'),
      value('errValType', type),
      flag('noEndCap', !first.hasEnds),
      type === 'cust' ? [up && reference('plus', up.values), down && reference('minus', down.values)] : undefined,
      type === 'cust' || type === 'stdErr' ? undefined : value('val', first.amount),
      lineLook(first.look),
    );
  });
}

/** Those of which nothing is known but their number. */
const mostPoints = 256;

/**
 * Builds the whole series. Looks are merged from the general to the particular: the edge for
 * filled kinds, then the group, then the series, and for single points also their own.
 */
export function seriesElement(series: Series, place: SeriesPlace): XmlElement {
  const { name, values, categories, sizes, points, trends } = series;
  const { group, isDeep, index } = place;
  const { kind } = group;
  const ofLines = isOfLines(group) && !isDeep;
  // What is filled has a thin edge where nobody chose one.
  const look: Look = { ...(ofLines ? {} : { line: 0, width: -1 }), ...group.look, ...series.look };
  // Series drawn as lines get no fill; their usual colour goes to the line instead.
  const chosen = look.fill === undefined ? place.usualColor(index, false) : inHex(look.fill);
  const fill = ofLines ? undefined : chosen;
  const line = inHex(look.line) ?? (look.line === null ? null : ofLines ? place.usualColor(index, true) : undefined);
  // Bars vary by point only when their series is alone in the group, because otherwise colours
  // tell the series apart.
  const isVaried = isRound(group) || (kind === 'bar' && group.isVaried === true && place.isAlone);
  // Varied series need an element for each point to carry its colour. With nothing cached, the
  // count stands in, up to 256. Other series list only points with a look of their own, in
  // ascending order.
  const single = isVaried
    ? Array.from({ length: values.cache.size || Math.min(series.count, mostPoints) }, (_, at) => at)
    : [...points.keys()].sort((a, b) => a - b);
  const dots = single.flatMap((point) => {
    const own = points.get(point) ?? {};
    // The point's own colour comes first, then an explicit none, then the usual colour if points
    // vary. Undefined leaves the fill of the series in force.
    const color = inHex(own.fill) ?? (own.fill === null ? null : isVaried ? place.usualColor(point, false) : undefined);
    const lineColor = inHex(ofLines ? own.line : (own.line ?? look.line));
    const { explosion } = own;
    const hasMarker = ofLines && (own.marker !== undefined || lineColor !== undefined);
    // Points that differ in nothing written here are skipped, which keeps the series short. On
    // lines, a marker or a line colour makes the difference; on filled kinds it is a fill, a line
    // or an explosion.
    const isSaid = ofLines ? hasMarker : color !== undefined || own.line !== undefined || explosion;
    if (!isSaid) return [];
    return xml(
      'c:dPt',
      {},
      value('idx', point),
      hasMarker ? markerOf({ ...look, ...own }, index, lineColor ?? line ?? place.usualColor(index, true)) : undefined,
      explosion ? value('explosion', explosion) : undefined,
      lookElement({ ...look, ...own }, ofLines ? undefined : color === undefined ? fill : color, lineColor),
    );
  });
  const isOfPlane = isPlane(group);
  // Scatter and bubble groups have numbers on both scales, so their categories become xVal and
  // their values yVal.
  const places = isOfPlane
    ? [
        reference('xVal', categories),
        reference('yVal', values),
        kind === 'bubble' ? reference('bubbleSize', sizes) : undefined,
      ]
    : [reference('cat', categories), reference('val', values)];
  const head = [value('idx', index), value('order', index), reference('tx', name)];
  // The pieces of round kinds carry their colours themselves, in the point elements.
  const painted = isRound(group) ? undefined : lookElement(look, fill, line);
  // The series of a surface has no place for markers, points, labels or trend lines.
  if (kind === 'surface') return xml('c:ser', {}, head, painted, places);
  const hasStatistics = !isRound(group) && kind !== 'radar' && !isDeep;
  return xml(
    'c:ser',
    {},
    head,
    painted,
    ofLines ? markerOf(look, index, line ?? place.usualColor(index, true)) : undefined,
    isRound(group) && look.explosion ? value('explosion', look.explosion) : undefined,
    dots,
    labelsOf(series, look.labels ?? 0, place),
    hasStatistics ? [...trends.map(trendOf), ...errorBarsOf(series, isOfPlane)] : undefined,
    places,
    (kind === 'line' || kind === 'scatter') && !isDeep ? flag('smooth', look.isSmooth) : undefined,
    kind === 'bar' && isDeep && look.solid && look.solid !== 'box' ? value('shape', look.solid) : undefined,
  );
}
