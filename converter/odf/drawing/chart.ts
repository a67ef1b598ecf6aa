/*
 * Turns a chart embedded in an ODF document into a DrawingML chart and returns the graphic data
 * that refers to it. The exported function checks that there is a plot area with at least one
 * series, then hands over a callback that builds a writer and asks it for the finished tree. The
 * writer first resolves the chart's look, its kind and its table of data, and its other methods
 * read that shared state and return elements. Series are built first, then gathered into groups by
 * kind and pair of axes, and the axes follow from them. Children are passed in the order that the
 * chart schema demands, with undefined or an empty list for what is absent, so arguments must not
 * be reordered.
 */
import { named } from '#pravik/common/base/named.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../../binary/state.ts';
import { againstClock } from '../../drawingml/charts/direction.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { lettersOf } from '../base/annotations.ts';
import { hexColor, inEmu, points, share } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { EmbeddedPart, OdfPackage } from '../base/OdfPackage.ts';
import type { Properties } from '../base/StyleSheet.ts';
import { columnNumber, referenceToA1 } from '../sheet/formulas.ts';
import { formatCode } from '../sheet/numberFormats.ts';
import { lineElement, solidFill } from './surfaces.ts';

const chartUri = 'http://schemas.openxmlformats.org/drawingml/2006/chart';

type Kind = 'bar' | 'line' | 'area' | 'pie' | 'doughnut' | 'scatter' | 'bubble' | 'radar' | 'stock';
/**
 * Plain and filled radars share one kind here, and group() tells them apart by reading the class
 * again. A class that is not listed falls back to the kind of the chart for a series, and to bars
 * for the chart itself.
 */
const kinds: Readonly<Record<string, Kind>> = named({
  'chart:bar': 'bar',
  'chart:line': 'line',
  'chart:area': 'area',
  'chart:circle': 'pie',
  'chart:ring': 'doughnut',
  'chart:scatter': 'scatter',
  'chart:bubble': 'bubble',
  'chart:radar': 'radar',
  'chart:filled-radar': 'radar',
  'chart:stock': 'stock',
});
/**
 * Round charts get no axes, trend lines or error bars, and their pieces are coloured one by one.
 */
const isRound = (kind: Kind): boolean => kind === 'pie' || kind === 'doughnut';
/** Charts in which both axes count. */
const isPlane = (kind: Kind): boolean => kind === 'scatter' || kind === 'bubble';
/**
 * These kinds get markers, and surface() gives them no solid fill, because their colour belongs to
 * the line.
 */
const isDrawnByLines = (kind: Kind): boolean => ['line', 'scatter', 'radar', 'stock'].includes(kind);

/**
 * The target format knows a single corner, "tr", so the other corners fall back to the left or
 * right side. A missing or unknown position becomes "r" in write().
 */
const legendPlaces: Readonly<Record<string, string>> = named({
  ...{ start: 'l', top: 't', bottom: 'b', end: 'r' },
  ...{ 'top-end': 'tr', 'top-start': 'l', 'bottom-start': 'l', 'bottom-end': 'r' },
});
/**
 * Any other treatment of empty cells, or none, ends as "gap" in write().
 */
const blanks: Readonly<Record<string, string>> = named({ 'use-zero': 'zero', ignore: 'span' });
const labelSides: Readonly<Record<string, string>> = named({ 'outside-start': 'low', 'outside-end': 'high' });

/** Where the label of a value can stand: each kind of chart has places of its own, and some have none. */
const ofBars = named({ outside: 'outEnd', top: 'outEnd', center: 'ctr', inside: 'inEnd', 'near-origin': 'inBase' });
const ofLines = named({ top: 't', bottom: 'b', left: 'l', right: 'r', center: 'ctr' });
/**
 * The format accepts a label position only where it suits the type of chart. A kind that is
 * missing here, such as area or doughnut, therefore gets no position at all, and neither does a
 * word that its map lacks.
 */
const valuePlaces: Readonly<Partial<Record<Kind, Readonly<Record<string, string>>>>> = {
  bar: ofBars,
  line: ofLines,
  scatter: ofLines,
  bubble: ofLines,
  pie: named({ outside: 'outEnd', center: 'ctr', inside: 'inEnd', 'avoid-overlap': 'bestFit' }),
};

/**
 * A category that is not listed, or none, gives no error bars. Variance has no counterpart and is
 * drawn as a standard deviation.
 */
const errorKinds: Readonly<Record<string, string>> = named({
  ...{ constant: 'fixedVal', percentage: 'percentage', 'error-margin': 'percentage' },
  ...{ 'standard-deviation': 'stdDev', 'standard-error': 'stdErr', variance: 'stdDev', 'cell-range': 'cust' },
});
/**
 * Both arrows become the one triangle that the format has. Other names, such as arrows to the
 * side, end as "auto" in series().
 */
const symbols: Readonly<Record<string, string>> = named({
  square: 'square',
  diamond: 'diamond',
  'arrow-down': 'triangle',
  'arrow-up': 'triangle',
  circle: 'circle',
  star: 'star',
  x: 'x',
  plus: 'plus',
  asterisk: 'star',
});

/**
 * A type that is not listed drops the curve, while a missing type counts as linear in trend().
 */
const trends: Readonly<Record<string, string>> = named({
  ...{ linear: 'linear', logarithmic: 'log', exponential: 'exp', power: 'power' },
  ...{ polynomial: 'poly', 'moving-average': 'movingAvg' },
});

/**
 * Chart elements mostly carry their setting in a single "val" attribute, which this builds.
 */
const value = (name: string, val: string | number): XmlElement => xml(`c:${name}`, { val });

/** The table that a chart keeps of its data: rows of cells, the first of which holds the names. */
class ChartData {
  /**
   * Indexes count from 0, and the column counts only the table:table-cell children of a row.
   */
  private readonly rows: readonly (readonly OdfElement[])[];
  /** The places of the cells where ranges of the document begin. */
  private readonly starts = new Map<string, readonly [row: number, column: number]>();

  constructor(table: OdfElement | undefined) {
    // Searching all descendants also finds rows nested in header or body groups, so the row of
    // names is row 0 when it comes first. Without a table there are no rows, and each later lookup
    // yields nothing.
    this.rows = [...(table?.descendants('table:table-row') ?? [])].map((row) =>
      row.children.filter(({ name }) => name === 'table:table-cell'),
    );
    for (const [row, cells] of this.rows.entries())
      for (const [column, cell] of cells.entries()) {
        // A cell can carry the address of the range that begins there, as the description of a
        // drawing group. The text is kept as it stands, so a lookup succeeds only with the
        // identical spelling. If two cells carry the same one, the later wins.
        const range = cell.child('draw:g')?.child('svg:desc')?.text;
        if (range) this.starts.set(range, [row, column]);
      }
  }

  /** Where a range begins; without a note of that, it is the given place. */
  private start(range: string, row: number, column: number): readonly [row: number, column: number] {
    // An address in the chart's own table states its place itself: "local-table.$B$3:.$B$6" begins
    // at row 3, which is index 2, in the second column, which is index 1. Other addresses are
    // looked up among the noted ones.
    const own = /^\$?local-table\.\$?([A-Z]+)\$?(\d+)/.exec(range);
    return own ? [Number(own[2]) - 1, columnNumber(own[1]!) - 1] : (this.starts.get(range) ?? [row, column]);
  }

  /** The cell that names a series: one, though some programs write its address with two ends. */
  head(address: string, column: number): OdfElement | undefined {
    // Only the first end of the address counts. Without a note the name is expected in row 0 of
    // the given column, and a place outside the table gives undefined.
    const [row, at] = this.start(address, 0, column);
    return this.rows[row]?.[at];
  }

  /** The cells of a range; without a note of where it went, those of a column. */
  cells(range: string, column: number): readonly (OdfElement | undefined)[] {
    const isLong = range.includes(':');
    // A range with two ends starts below the names, in row 1, when its place is unknown. A single
    // address starts in row 0.
    const [row, at] = this.start(range, isLong ? 1 : 0, column);
    // The last row is read only from addresses in the chart's own table. "local-table.$B$2:.$B$5"
    // starts at index 1 and ends before index 5, which gives four cells. Other long ranges run to
    // the end of the table.
    const last = /^\$?local-table\..*:.*?(\d+)$/.exec(range)?.[1];
    const end = isLong ? Number(last ?? this.rows.length) : row + 1;
    // Rows that are too short give undefined instead of being skipped, so that the position in the
    // result stays the index of the value.
    return this.rows.slice(row, end).map((cells) => cells[at]);
  }
}

/**
 * References by these names must hold numbers, even when the table has no values to show it.
 */
const drawn = new Set(['val', 'yVal', 'bubbleSize']);

/** A range with the values that it had last. */
function reference(name: string, range: string, cells: readonly (OdfElement | undefined)[]): XmlElement {
  // Some programs keep no values with a chart: what is drawn are numbers all the same.
  const isNumbers = drawn.has(name) || cells.some((cell) => cell?.get('office:value') !== undefined);
  const kind = isNumbers ? 'num' : 'str';
  // Cells without a usable value are left out but keep their index, and ptCount still counts them.
  // Values 3, NaN and 5 give points 0 and 2 with a count of 3, so the gap stays where it was.
  const shown = cells.flatMap((cell, idx) => {
    const text = isNumbers ? cell?.get('office:value') : cell?.child('text:p')?.text;
    return text === undefined || text === 'NaN' ? [] : [xml('c:pt', { idx }, xml('c:v', {}, text))];
  });
  // The chart's own table has no name that a formula could use, so its prefix is replaced by a
  // sheet name before the address is converted.
  const formula = referenceToA1(range.replace(/^\$?local-table\./, 'Sheet1.'));
  return xml(
    `c:${name}`,
    {},
    xml(
      `c:${kind}Ref`,
      {},
      xml('c:f', {}, formula),
      xml(
        `c:${kind}Cache`,
        {},
        isNumbers ? xml('c:formatCode', {}, 'General') : undefined,
        value('ptCount', cells.length),
        shown,
      ),
    ),
  );
}

/** How far a piece of a round chart is pulled out. */
function offsetOf(properties: Properties): XmlElement | undefined {
  // A missing or unreadable offset becomes 0, and nothing is written for 0 or less.
  const offset = Number(properties.get('chart:pie-offset')) || 0;
  return offset > 0 ? value('explosion', Math.round(offset)) : undefined;
}

/** What the values of a series say of themselves: those that follow one another and are alike say it once. */
function pointsOf(series: OdfElement): { point: OdfElement; from: number; count: number }[] {
  // Running index of the first value that the next entry covers. An entry repeated three times and
  // then a single one give from 0 with count 3, and from 3 with count 1.
  let from = 0;
  return series.all('chart:data-point').map((point) => {
    const count = point.count('chart:repeated', 1, 10_000);
    from += count;
    return { point, from: from - count, count };
  });
}

/**
 * A point that sets any of these has a label of its own, even if it only switches the series'
 * label off.
 */
const labelWords = ['number', 'text', 'series', 'symbol'].map((name) => `chart:data-label-${name}`);
/**
 * All switches of a label in schema order, written as 0 when only single points are labelled.
 */
const labelParts = ['showLegendKey', 'showVal', 'showCatName', 'showSerName', 'showPercent', 'showBubbleSize'];

/**
 * What series() hands to write(): the kind and the axis choose the group, the element is ready to
 * be placed, and the node lets group() read the class of its first series again.
 */
interface Series {
  readonly node: OdfElement;
  readonly kind: Kind;
  readonly isSecondary: boolean;
  readonly element: XmlElement;
}

class ChartWriter {
  private readonly chart: OdfElement;
  private readonly plot: OdfElement | undefined;
  private readonly data: ChartData;
  /**
   * Settings that hold for the whole plot, such as stacking, percentages and depth. The labels of
   * series fall back on them too.
   */
  private readonly look: Properties;
  /**
   * The kind of each series that names no known class of its own.
   */
  private readonly kind: Kind;

  constructor(
    chart: OdfElement,
    private readonly part: EmbeddedPart,
  ) {
    // The chart, its plot and the part must be set before the look is resolved below. The part
    // already is, since parameter properties are assigned before the body runs.
    this.chart = chart;
    this.plot = chart.child('chart:plot-area');
    this.data = new ChartData(chart.child('table:table'));
    // Some programs say of the whole chart how its plot is.
    this.look = this.properties(this.plot, 'chart').over(this.properties(this.chart, 'chart'));
    this.kind = kinds[chart.get('chart:class') ?? ''] ?? 'bar';
  }

  /**
   * The last argument picks the group of properties: "chart", "text" or "graphic". An absent node
   * is allowed, which spares callers such as title() and axes() a check of their own.
   */
  private properties(node: OdfElement | undefined, kind: string): Properties {
    return this.part.styles.properties('chart', node?.get('chart:style-name'), kind);
  }

  /** The look of letters, as runs ("a:rPr") and whole texts ("a:defRPr") have it. */
  private letters(name: string, node: OdfElement | undefined): XmlElement {
    const properties = this.properties(node, 'text');
    // Sizes are written in hundredths of a point, so 10.5 points become 1050.
    const size = properties.fontSize();
    // Boldness is always written, as 0 too, because programs may make titles bold by default. A
    // missing weight compares as NaN and counts as not bold.
    const weight = properties.get('fo:font-weight');
    const color = hexColor(properties.get('fo:color'));
    const font = this.part.styles.font(properties);
    return xml(
      name,
      {
        sz: size ? Math.round(size * 100) : undefined,
        b: weight === 'bold' || Number(weight) >= 600 ? 1 : 0,
        i: /italic|oblique/.test(properties.get('fo:font-style') ?? '') ? 1 : undefined,
      },
      color ? solidFill(color) : undefined,
      font ? xml('a:latin', { typeface: font }) : undefined,
    );
  }

  /** How the labels of an axis, a legend or a title from a cell are written, and how far they are turned. */
  private textBody(node: OdfElement | undefined): XmlElement | undefined {
    // Without a style of its own nothing is written, and the reading program chooses the letters.
    if (!node?.get('chart:style-name')) return undefined;
    const turn = Number.parseFloat(this.properties(node, 'chart').get('style:rotation-angle') ?? '') || 0;
    // Angles run against the clock in ODF and with it here, in 60,000ths of a degree. A turn of 90
    // gives -5,400,000, while 270 is first brought to -90 and gives 5,400,000.
    const rot = turn ? -Math.round((turn > 180 ? turn - 360 : turn) * 60_000) : undefined;
    const look = xml('a:pPr', {}, this.letters('a:defRPr', node));
    return xml('c:txPr', {}, xml('a:bodyPr', { rot }), xml('a:lstStyle'), xml('a:p', {}, look, xml('a:endParaRPr')));
  }

  /**
   * Joins the text of all the nodes into one title, as for a heading with its subtitle. The
   * letters come from the node of each paragraph, but the cell range, the turn and the frame come
   * from the first node alone.
   */
  private title(...nodes: readonly (OdfElement | undefined)[]): XmlElement | undefined {
    // A line break inside a paragraph starts a new paragraph here, each with a run of its own.
    const paragraphs = nodes.flatMap((node) =>
      (node?.all('text:p') ?? [])
        .flatMap((paragraph) => lettersOf(paragraph).split('\n'))
        .map((line) => xml('a:p', {}, xml('a:r', {}, this.letters('a:rPr', node), xml('a:t', {}, line)))),
    );
    // A title can point at a cell instead of holding text. It is used only when there are no
    // paragraphs, and then the letters go into a separate text body, as there are no runs to carry
    // them.
    const range = nodes[0]?.get('table:cell-range');
    // This check also ensures that the range exists where it is used below without text.
    if (paragraphs.length === 0 && !range) return undefined;
    const turn = Number.parseFloat(this.properties(nodes[0], 'chart').get('style:rotation-angle') ?? '') || 0;
    const body = xml('a:bodyPr', turn ? { rot: -Math.round((turn > 180 ? turn - 360 : turn) * 60_000) } : {});
    return xml(
      'c:title',
      {},
      paragraphs.length > 0 ? xml('c:tx', {}, xml('c:rich', {}, body, paragraphs)) : reference('tx', range!, []),
      value('overlay', 0),
      this.frame(nodes[0]),
      paragraphs.length > 0 ? undefined : this.textBody(nodes[0]),
    );
  }

  /** The line that the values of a series follow. */
  private trend(node: OdfElement): XmlElement[] {
    return node.all('chart:regression-curve').flatMap((curve) => {
      const look = this.properties(curve, 'chart');
      const kind = trends[look.get('chart:regression-type') ?? 'linear'];
      // A curve that cannot be expressed is dropped, and the others of the series stay.
      if (!kind) return [];
      const degree = look.get('loext:regression-max-degree');
      const period = look.get('loext:regression-period');
      const equation = curve.child('chart:equation');
      // Without an equation element both switches are 0.
      const isShown = (name: string): number => (equation?.get(name) === 'true' ? 1 : 0);
      // The degree belongs to polynomials and the period to moving averages, and each is 2 if the
      // file gives none.
      return xml(
        'c:trendline',
        {},
        this.surface(curve, 'line'),
        value('trendlineType', kind),
        kind === 'poly' ? value('order', degree ?? 2) : undefined,
        kind === 'movingAvg' ? value('period', period ?? 2) : undefined,
        value('dispRSqr', isShown('chart:display-r-square')),
        value('dispEq', isShown('chart:display-equation')),
      );
    });
  }

  private axis(dimension: string, isSecondary = false): OdfElement | undefined {
    const all = this.plot?.all('chart:axis').filter((axis) => axis.get('chart:dimension') === dimension) ?? [];
    // An axis is secondary when its name starts so, as in "secondary-y". One without a name counts
    // as primary, and the first match is taken.
    return all.find((axis) => (axis.get('chart:name') ?? '').startsWith('secondary') === isSecondary);
  }

  /** The fill or the line of something in the chart; programs choose colours of their own where the file says none. */
  private surface(node: OdfElement, kind: Kind): XmlElement | undefined {
    // The kind decides here whether a solid fill is written. Callers with something other than a
    // series therefore pass "line" for an outline alone, as for grids and axes, or "bar" to have
    // the fill as well.
    const properties = this.properties(node, 'graphic');
    // Only an explicit "none" counts. A missing stroke leaves the question to the colour.
    const isPlain = properties.get('draw:stroke') === 'none';
    // Lines with depth are bands there, which have a colour and need no line.
    const isDeep = this.look.get('chart:three-dimensional') === 'true' && kind === 'line';
    // Restricted to series and their points, so that grid lines and axes of the same chart do not
    // turn into bands. A band takes the fill colour for its line.
    const isBand = isPlain && isDeep && /^chart:(series|data-point)$/.test(node.name);
    const stroke = hexColor(properties.get(isBand ? 'draw:fill-color' : 'svg:stroke-color'));
    const width = points(properties.get('svg:stroke-width'));
    const hasLine = (!isPlain || isBand) && stroke !== undefined;
    // Only the dash is taken from the general line element. Colour, width and opacity are set here
    // because of the bands.
    const dash = hasLine ? lineElement(this.part.styles, properties, true).child('a:prstDash') : undefined;
    // There are three outcomes: a line with a known colour, an explicit absence for stroke "none",
    // and nothing at all when no colour is given, which leaves the choice to the reading program.
    const line = hasLine
      ? xml(
          'a:ln',
          width ? { w: inEmu(width) } : {},
          solidFill(stroke, share(properties.get('svg:stroke-opacity'))),
          dash,
        )
      : isPlain && !isBand
        ? xml('a:ln', {}, xml('a:noFill'))
        : undefined;
    const color = hexColor(properties.get('draw:fill-color'));
    const isEmpty = properties.get('draw:fill') === 'none';
    // An explicit absence of fill is written for every kind, but a colour only for kinds that are
    // not drawn by lines.
    const fill = isEmpty
      ? xml('a:noFill')
      : color && !isDrawnByLines(kind)
        ? solidFill(color, share(properties.get('draw:opacity')))
        : undefined;
    return fill || line ? xml('c:spPr', {}, fill, line) : undefined;
  }

  /** The paper and the frame of a title or of the legend, which have none unless that is said. */
  private frame(node: OdfElement | undefined): XmlElement | undefined {
    const properties = this.properties(node, 'graphic');
    // Stricter than surface(): the fill must be named as solid and the stroke must be present,
    // since a missing property means neither here.
    const [hasFill, hasLine] = [
      properties.get('draw:fill') === 'solid',
      (properties.get('draw:stroke') ?? 'none') !== 'none',
    ];
    // The kind passed on only steers the fill: "bar" lets it through, "line" keeps it out when
    // just the frame is wanted.
    return node && (hasFill || hasLine) ? this.surface(node, hasFill ? 'bar' : 'line') : undefined;
  }

  /** What lies behind the whole chart: white paper without a frame, if nothing else is said. */
  private ground(): XmlElement {
    const properties = this.properties(this.chart, 'graphic');
    const isClear = properties.get('draw:fill') === 'none';
    const fill = isClear ? xml('a:noFill') : solidFill(hexColor(properties.get('draw:fill-color')) ?? 'FFFFFF');
    const hasFrame = (properties.get('draw:stroke') ?? 'none') !== 'none';
    // A missing frame is written as an empty line, because leaving it out would let the reading
    // program draw a border of its own. A frame without a colour is black.
    const line = hasFrame ? solidFill(hexColor(properties.get('svg:stroke-color')) ?? '000000') : xml('a:noFill');
    const width = hasFrame ? points(properties.get('svg:stroke-width')) : undefined;
    return xml('c:spPr', {}, fill, xml('a:ln', width ? { w: inEmu(width) } : {}, line));
  }

  /** What stands beside values, and where; nothing where nothing does. */
  private labelParts(node: OdfElement, kind: Kind, properties: Properties): XmlElement[] | undefined {
    const number = properties.get('chart:data-label-number') ?? 'none';
    const is = (name: string): 0 | 1 => (properties.get(`chart:data-label-${name}`) === 'true' ? 1 : 0);
    // The legend symbol alone makes no label, as it needs a number, a category or a name to stand
    // beside.
    if (number === 'none' && !is('text') && !is('series')) return undefined;
    // Percentages imply stacking. Stacked values have no free outer end, so "outEnd" is dropped
    // for them below.
    const isStacked = [this.look.get('chart:stacked'), this.look.get('chart:percentage')].includes('true');
    const isFlat = this.look.get('chart:three-dimensional') !== 'true';
    // Charts with depth take no label position.
    const place = isFlat ? valuePlaces[kind]?.[properties.get('chart:label-position') ?? ''] : undefined;
    // The number property can ask for both forms at once: "value-and-percentage" matches both
    // patterns and sets showVal as well as showPercent.
    return [
      this.textBody(node) ?? [],
      place && !(isStacked && place === 'outEnd') ? value('dLblPos', place) : [],
      value('showLegendKey', is('symbol')),
      value('showVal', /value/.test(number) ? 1 : 0),
      value('showCatName', is('text')),
      value('showSerName', is('series')),
      value('showPercent', /percentage/.test(number) ? 1 : 0),
      value('showBubbleSize', 0),
    ].flat();
  }

  /** The label of a single value, where that has one of its own. */
  private pointLabel(point: OdfElement, kind: Kind, ofSeries: Properties): readonly XmlElement[] | undefined {
    const own = this.properties(point, 'chart');
    const words = point.child('chart:data-label')?.all('text:p') ?? [];
    // Undefined means that the label of the series applies to this point unchanged.
    if (words.length === 0 && !labelWords.some((name) => own.get(name) !== undefined)) return undefined;
    // What the point leaves unsaid is taken from the series.
    const parts = this.labelParts(point, kind, own.over(ofSeries));
    // The point has settings of its own that show nothing. It must be deleted explicitly, or the
    // label of the series would appear.
    if (!parts) return [value('delete', 1)];
    const lines = words.map(({ text }) => xml('a:p', {}, xml('a:r', {}, xml('a:t', {}, text))));
    return lines.length > 0 ? [xml('c:tx', {}, xml('c:rich', {}, xml('a:bodyPr'), lines)), ...parts] : parts;
  }

  private labels(node: OdfElement, kind: Kind, properties: Properties): XmlElement | undefined {
    // The format knows no repeats, so an entry from index 3 with a count of 2 becomes labels for 3
    // and 4. These must come before the settings of the whole series.
    const ofPoints = pointsOf(node).flatMap(({ point, from, count }) => {
      const own = this.pointLabel(point, kind, properties);
      return own ? Array.from({ length: count }, (_, more) => xml('c:dLbl', {}, value('idx', from + more), own)) : [];
    });
    const ofAll = this.labelParts(node, kind, properties);
    if (!ofAll && ofPoints.length === 0) return undefined;
    // When only points are labelled, every switch of the series is written as 0 to keep the
    // remaining values without labels.
    return xml('c:dLbls', {}, ofPoints, ofAll ?? labelParts.map((name) => value(name, 0)));
  }

  /** How far the values of a series may be wrong. */
  private errors(node: OdfElement, kind: Kind): XmlElement[] {
    return node.all('chart:error-indicator').flatMap((indicator) => {
      const look = this.properties(indicator, 'chart');
      const get = (name: string): string | undefined => look.get(`chart:error-${name}`);
      const type = errorKinds[get('category') ?? ''];
      const [upper, lower] = [get('upper-indicator') === 'true', get('lower-indicator') === 'true'];
      // An indicator with neither side switched on would draw nothing.
      if (!type || (!upper && !lower)) return [];
      const limits = [Number(get('upper-limit')) || 0, Number(get('lower-limit')) || 0] as const;
      // With one side shown, the other limit does not matter.
      const areEqual = !upper || !lower || limits[0] === limits[1];
      // The format holds one value for both sides. Fixed limits of 2 above and 1 below therefore
      // become a custom kind with a literal for each side, while 2 and 2 stay a fixed value of 2.
      const isOwn = type === 'cust' || (type === 'fixedVal' && !areEqual);
      // A side is either a reference to cells or a single literal number made from the limit.
      const side = (name: 'plus' | 'minus', limit: number, range: string | undefined): XmlElement => {
        if (range) return reference(name, range, this.data.cells(range, 0));
        const one = xml('c:pt', { idx: 0 }, xml('c:v', {}, String(limit)));
        return xml(`c:${name}`, {}, xml('c:numLit', {}, xml('c:formatCode', {}, 'General'), value('ptCount', 1), one));
      };
      // Hides the imported function of the same name for the rest of this callback.
      const share = Number(get('percentage') ?? get('margin')) || 0;
      // The direction is needed only where both axes carry values. Custom bars have their numbers
      // in the sides and standard errors need none, so both go without "val"; a standard deviation
      // is written with 1.
      return xml(
        'c:errBars',
        {},
        isPlane(kind) ? value('errDir', indicator.get('chart:dimension') === 'x' ? 'x' : 'y') : undefined,
        value('errBarType', upper && lower ? 'both' : upper ? 'plus' : 'minus'),
        value('errValType', isOwn ? 'cust' : type),
        value('noEndCap', 0),
        isOwn ? [side('plus', limits[0], get('upper-range')), side('minus', limits[1], get('lower-range'))] : [],
        isOwn || type === 'stdErr'
          ? undefined
          : value('val', type === 'fixedVal' ? limits[upper ? 0 : 1] : type === 'percentage' ? share : 1),
        this.surface(indicator, 'line'),
      );
    });
  }

  private series(): Series[] {
    const { plot, data } = this;
    const categories = this.axis('x')?.child('chart:categories')?.get('table:cell-range-address');
    // With categories, column 0 of the table is theirs and the values of series 0 are expected in
    // column 1. Without them the values begin in column 0.
    const first = categories === undefined ? 0 : 1;
    // What one series says of its places holds for those behind it.
    let domains: string[] = [];
    // The callback must run in document order, because the domains found in one series are carried
    // to the next.
    return (plot?.all('chart:series') ?? []).map((node, index) => {
      const kind = kinds[node.get('chart:class') ?? ''] ?? this.kind;
      const range = node.get('chart:values-cell-range-address') ?? '';
      const name = node.get('chart:label-cell-address');
      const own = node.all('chart:domain').flatMap((domain) => domain.get('table:cell-range-address') ?? []);
      if (own.length) domains = own;
      const properties = this.properties(node, 'chart');
      const symbol = properties.get('chart:symbol-type') ?? 'none';
      // Without a symbol there is no size to write.
      const size = symbol === 'none' ? undefined : points(properties.get('chart:symbol-width'));
      // A known symbol name wins. Otherwise "none" stays and any other type becomes "auto". The
      // size is kept from 2 to 72, the limits of the format, so a symbol of 1 point is written as
      // 2.
      const marker = isDrawnByLines(kind)
        ? xml(
            'c:marker',
            {},
            value(
              'symbol',
              symbols[properties.get('chart:symbol-name') ?? ''] ?? symbol.replace(/^(?!none).*/, 'auto'),
            ),
            size ? value('size', Math.min(Math.max(Math.round(size), 2), 72)) : undefined,
          )
        : undefined;
      // Only points that differ from their series are written, once for each repeat. The pull of a
      // piece applies to round charts alone.
      const dataPoints = pointsOf(node).flatMap(({ point, from, count }) => {
        const surface = point.get('chart:style-name') ? this.surface(point, kind) : undefined;
        const offset = isRound(kind) ? offsetOf(this.properties(point, 'chart')) : undefined;
        if (!surface && !offset) return [];
        return Array.from({ length: count }, (_, more) =>
          xml('c:dPt', {}, value('idx', from + more), value('bubble3D', 0), offset, surface),
        );
      });
      const cells = (address: string, column: number): readonly (OdfElement | undefined)[] =>
        data.cells(address, column);
      // The column is only a fallback for ranges whose place in the table is unknown.
      const values = cells(range, first + index);
      // For a bubble chart with two domains, the first gives y, the second gives x, and the range
      // of the series gives the sizes. A scatter chart takes x from its last domain and y from the
      // series. Other kinds pair categories with values.
      const places = isPlane(kind)
        ? [
            domains.at(-1) ? reference('xVal', domains.at(-1)!, cells(domains.at(-1)!, 0)) : undefined,
            kind === 'bubble' && domains[0]
              ? reference('yVal', domains[0], cells(domains[0], 0))
              : reference('yVal', range, values),
            kind === 'bubble' ? reference('bubbleSize', range, values) : undefined,
          ]
        : [
            categories === undefined ? undefined : reference('cat', categories, cells(categories, 0)),
            reference('val', range, values),
          ];
      // The index counts through the whole chart and not through a group, so it stays unique when
      // bars and lines are mixed. Smoothing comes from the plot as a whole and is left out for
      // radars, which have no such element.
      const element = xml(
        'c:ser',
        {},
        value('idx', index),
        value('order', index),
        name ? reference('tx', name, [data.head(name, first + index)]) : undefined,
        // The parts of a round chart have a colour each.
        isRound(kind) ? offsetOf(properties) : this.surface(node, kind),
        marker,
        dataPoints,
        this.labels(node, kind, properties.over(this.look)),
        isRound(kind) ? [] : [...this.trend(node), ...this.errors(node, kind)],
        places,
        isDrawnByLines(kind) && kind !== 'radar'
          ? value('smooth', (this.look.get('chart:interpolation') ?? 'none') === 'none' ? 0 : 1)
          : undefined,
      );
      return { node, kind, isSecondary: node.get('chart:attached-axis') === 'secondary-y', element };
    });
  }

  /** The series of one kind at one pair of axes. */
  private group(series: readonly Series[], [x, y]: readonly [number, number]): XmlElement {
    const { look } = this;
    // There is always a first series, as write() creates a group together with its first member.
    const { kind: wanted, node } = series[0]!;
    // Prices are drawn from three or four series; others are lines.
    const kind = wanted === 'stock' && (series.length < 3 || series.length > 4) ? 'line' : wanted;
    const isWhole = look.get('chart:percentage') === 'true';
    const isStacked = isWhole || look.get('chart:stacked') === 'true';
    // For bars that are not stacked, "clustered" takes the place of "standard" below.
    const grouping = isWhole ? 'percentStacked' : isStacked ? 'stacked' : 'standard';
    // Only bars and pies are written with depth. Other kinds stay flat even if the file asks for
    // it.
    const isDeep = look.get('chart:three-dimensional') === 'true' && (kind === 'bar' || kind === 'pie');
    // The y axis also holds the gaps between bars and the direction of round charts.
    const ofAxis = this.properties(this.axis('y'), 'chart');
    const gap = (name: string, missing: number): number => Number.parseInt(ofAxis.get(name) ?? '', 10) || missing;
    const isFilled = (node.get('chart:class') ?? this.chart.get('chart:class')) === 'chart:filled-radar';
    const solid = look.get('chart:solid-type') ?? 'cuboid';
    // There angles count from the right against the clock, here from the top with it.
    const turn = Number.parseFloat(look.get('chart:angle-offset') ?? '');
    // An offset of 90 gives 0, 0 gives 90, and 180 gives -90, which the second remainder brings to
    // 270. The result stays from 0 up to but not including 360, and a missing offset means the
    // top.
    const first = Number.isNaN(turn) ? 0 : (((90 - turn) % 360) + 360) % 360;
    const isClockwise = ofAxis.get('chart:reverse-direction') === 'true';
    // What the schema wants before the series of each kind.
    const heads: Readonly<Record<Kind, readonly XmlElement[]>> = {
      bar: [
        value('barDir', look.get('chart:vertical') === 'true' ? 'bar' : 'col'),
        value('grouping', isStacked ? grouping : 'clustered'),
      ],
      line: [value('grouping', grouping)],
      area: [value('grouping', grouping)],
      pie: [],
      doughnut: [],
      scatter: [value('scatterStyle', 'lineMarker')],
      bubble: [],
      radar: [value('radarStyle', isFilled ? 'filled' : 'marker')],
      stock: [],
    };
    // What must stand after the series and before the axis ids. Stacked bars overlap by 100 so
    // that their pieces stand on one another. With depth there is no overlap, and a pie has no
    // first angle.
    const tails: Readonly<Partial<Record<Kind, readonly (XmlElement | undefined)[]>>> = {
      bar: [
        value('gapWidth', gap('chart:gap-width', 100)),
        isDeep ? undefined : value('overlap', isStacked ? 100 : gap('chart:overlap', 0)),
        isDeep && solid !== 'cuboid' ? value('shape', solid) : undefined,
      ],
      pie: isDeep ? [] : [value('firstSliceAng', first)],
      line: [value('marker', 1)],
      doughnut: [value('firstSliceAng', first), value('holeSize', 50)],
      stock: [xml('c:hiLowLines')],
    };
    // The name follows from kind and depth, so bars give "c:barChart" or "c:bar3DChart". Round
    // charts refer to no axes, and they run against the clock unless the y axis is reversed.
    return xml(
      `c:${kind}${isDeep ? '3D' : ''}Chart`,
      {},
      heads[kind],
      kind === 'stock' ? undefined : value('varyColors', isRound(kind) ? 1 : 0),
      series.map(({ element }) => element),
      tails[kind] ?? [],
      isRound(kind) ? [] : [value('axId', x), value('axId', y)],
      isRound(kind) && !isClockwise ? againstClock() : undefined,
    );
  }

  private axes(kind: Kind, [x, y]: readonly [number, number], isSecondary: boolean): XmlElement[] {
    // With lying bars the two axes change sides: categories stand at the left and values at the
    // bottom.
    const isLying = kind === 'bar' && this.look.get('chart:vertical') === 'true';
    const make = (dimension: 'x' | 'y', id: number, crossed: number): XmlElement => {
      // Only the y axis is looked up as secondary, and the x axis of either pair comes from the
      // primary one.
      const node = this.axis(dimension, dimension === 'y' && isSecondary);
      const properties = this.properties(node, 'chart');
      const isValues = dimension === 'y' || isPlane(kind);
      // An axis must name the one that it crosses, so both of a pair are always written. One that
      // the file lacks, hides or, for the secondary pair, does not need is marked as deleted.
      const isHidden = !node || properties.get('chart:visible') === 'false' || (isSecondary && dimension === 'x');
      const grid = (kind: string): XmlElement | undefined => {
        const found = node?.all('chart:grid').find((one) => (one.get('chart:class') ?? 'major') === kind);
        return found && xml(`c:${kind}Gridlines`, {}, found.get('chart:style-name') && this.surface(found, 'line'));
      };
      const marks = (kind: string, missing: string): string => {
        const [inner, outer] = ['inner', 'outer'].map((side) => properties.get(`chart:tick-marks-${kind}-${side}`));
        if (inner === undefined && outer === undefined) return missing;
        // An unset outer side keeps the default. With only the inner side on, major marks become
        // "cross", as they point out by default, and minor ones become "in".
        const isOut = outer === undefined ? missing === 'out' : outer === 'true';
        return inner === 'true' ? (isOut ? 'cross' : 'in') : isOut ? 'out' : 'none';
      };
      const crossing = properties.get('chart:axis-position');
      const bound = (name: string): XmlElement | undefined => {
        const number = properties.get(`chart:${name}imum`);
        return number === undefined ? undefined : value(name, number);
      };
      const isLinked = properties.get('chart:link-data-style-to-source') === 'true';
      // Hides the imported function of the same name within this callback.
      const named = this.part.styles.attribute('chart', node?.get('chart:style-name'), 'style:data-style-name');
      const format = isLinked ? undefined : formatCode(this.part.styles, named);
      const interval = Number(properties.get('chart:interval-major')) || 0;
      const parts = Number(properties.get('chart:interval-minor-divisor')) || 0;
      // True for x with standing bars and for y with lying ones.
      const isBottom = (dimension === 'x') !== isLying;
      const hasLabels = properties.get('chart:display-label') !== 'false';
      // The secondary y axis crosses at "max" and so stands opposite the primary one, unless the
      // file gives a number other than 0. An interval of 10 with a divisor of 5 gives a minor unit
      // of 2.
      return xml(
        isValues ? 'c:valAx' : 'c:catAx',
        {},
        value('axId', id),
        xml(
          'c:scaling',
          {},
          properties.get('chart:logarithmic') === 'true' ? value('logBase', 10) : undefined,
          value('orientation', properties.get('chart:reverse-direction') === 'true' ? 'maxMin' : 'minMax'),
          bound('max'),
          bound('min'),
        ),
        value('delete', isHidden ? 1 : 0),
        value('axPos', isBottom ? 'b' : isSecondary ? 'r' : 'l'),
        grid('major'),
        grid('minor'),
        this.title(node?.child('chart:title')),
        format ? xml('c:numFmt', { formatCode: format, sourceLinked: 0 }) : undefined,
        value('majorTickMark', marks('major', 'out')),
        value('minorTickMark', marks('minor', 'none')),
        value(
          'tickLblPos',
          hasLabels ? (labelSides[properties.get('chart:axis-label-position') ?? ''] ?? 'nextTo') : 'none',
        ),
        node && this.surface(node, 'line'),
        this.textBody(node),
        value('crossAx', crossed),
        Number(crossing)
          ? value('crossesAt', Number(crossing))
          : value(
              'crosses',
              (isSecondary && dimension === 'y') || crossing === 'end'
                ? 'max'
                : crossing === 'start'
                  ? 'min'
                  : 'autoZero',
            ),
        isValues && interval ? value('majorUnit', interval) : undefined,
        isValues && interval && parts > 1 ? value('minorUnit', interval / parts) : undefined,
      );
    };
    // Each axis gets its own id and then the id of the other, which ties the pair together.
    return [make('x', x, y), make('y', y, x)];
  }

  write(): XmlElement {
    const all = this.series();
    // A map keeps the order of insertion, so the groups follow the first appearance of their kind
    // and axis in the file.
    const groups = new Map<string, Series[]>();
    for (const series of all) {
      const key = `${series.kind} ${series.isSecondary}`;
      groups.set(key, [...(groups.get(key) ?? []), series]);
    }
    // Both group() and axes() must get the same ids, or the series would refer to axes that do not
    // exist.
    const idsOf = (isSecondary: boolean): readonly [number, number] => (isSecondary ? [3, 4] : [1, 2]);
    const charts = [...groups.values()].map((series) => this.group(series, idsOf(series[0]!.isSecondary)));
    // A pair of axes is written once, however many groups share it. Bars and lines on the primary
    // pair both refer to 1 and 2, and the first series decides what kind of axes these are. A
    // secondary pair appears only if a series uses it.
    const axes = [false, true].flatMap((isSecondary) => {
      const first = all.find((series) => series.isSecondary === isSecondary);
      return first && !isRound(first.kind) ? this.axes(first.kind, idsOf(isSecondary), isSecondary) : [];
    });
    const heading = this.title(this.chart.child('chart:title'), this.chart.child('chart:subtitle'));
    // What is round stands on no wall, whatever the file says of one.
    const wall = all.every(({ kind }) => isRound(kind)) ? undefined : this.plot?.child('chart:wall');
    const legend = this.chart.child('chart:legend');
    // Read from the names of the finished elements, as group() decides which kinds really get
    // depth.
    const isDeep = charts.some(({ name }) => name.includes('3D'));
    // Without a heading the automatic title is switched off, as programs may otherwise make one
    // from the name of a single series.
    return xml(
      'c:chartSpace',
      {},
      value('roundedCorners', 0),
      xml(
        'c:chart',
        {},
        heading,
        value('autoTitleDeleted', heading ? 0 : 1),
        isDeep ? xml('c:view3D', {}, value('rotX', 15), value('rotY', 20), value('rAngAx', 1)) : undefined,
        xml('c:plotArea', {}, xml('c:layout'), charts, axes, wall ? this.surface(wall, 'bar') : undefined),
        legend
          ? xml(
              'c:legend',
              {},
              value('legendPos', legendPlaces[legend.get('chart:legend-position') ?? ''] ?? 'r'),
              value('overlay', legend.get('loext:overlay') === 'true' ? 1 : 0),
              this.frame(legend),
              this.textBody(legend),
            )
          : undefined,
        value('plotVisOnly', this.look.get('chart:include-hidden-cells') === 'true' ? 0 : 1),
        value('dispBlanksAs', blanks[this.look.get('chart:treat-empty-cells') ?? ''] ?? 'gap'),
      ),
      this.ground(),
    );
  }
}

/** The chart that a frame holds, as the data of a drawing; nothing for a frame with something else. */
export function chartData(frame: OdfElement, pack: OdfPackage, links: TargetLinks): XmlElement | undefined {
  const part = pack.embedded(frame.child('draw:object'));
  const chart = part?.content.child('office:body')?.child('office:chart')?.child('chart:chart');
  // Leaves before anything is added to the links, so a frame without a usable chart creates no
  // chart part.
  if (!part || !chart?.child('chart:plot-area')?.child('chart:series')) return undefined;
  const id = links.add(Types.chart, () => new ChartWriter(chart, part).write());
  return xml('a:graphicData', { uri: chartUri }, xml('c:chart', { 'r:id': id }));
}
