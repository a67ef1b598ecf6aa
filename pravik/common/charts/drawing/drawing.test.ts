/*
 * Checks how charts are drawn by looking at what reaches the graphics, not at pixels. chartText
 * writes the text of a chart file, drawnText reads it, gives the chart a size and a theme and
 * draws it on a Recorder, and the tests then compare the recorded fills, strokes and clips, or the
 * marks that the axes kept. Fills are found by colour, so blue and red stand for the first two
 * series or points. Other tests call the helpers for scales, trend lines, dates and extended
 * charts directly, with small numbers that can be worked out by hand.
 */
import { beforeAll, beforeEach, describe, expect, it, test, vi } from 'vitest';
import '../../index.ts';
import '../../../word/index.ts';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { st_intervalclosed } from '../../base/codes/binary/chartBinary.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import { GenerateDefaultTheme } from '../../format/theme/defaultTheme.ts';
import { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { RendererType } from '../../graphics/constants.ts';
import { CDateAx } from '../model/axes.ts';
import { CChartSpace } from '../model/CChartSpace.ts';
import {
  LAYOUT_MODE_EDGE,
  TIME_UNIT_DAYS,
  TIME_UNIT_MONTHS,
  TRENDLINE_TYPE_EXP,
  TRENDLINE_TYPE_LINEAR,
  TRENDLINE_TYPE_POLY,
} from '../model/constants.ts';
import { CNumLit } from '../model/data.ts';
import { CBinning } from '../model/extendedSeries.ts';
import { CTrendLine } from '../model/formats.ts';
import { chartOf, textsOf } from '../testing/chartFiles.ts';
import { type ChartText, chartText } from '../testing/chartTexts.ts';
import { AxisLabelMaker } from './axisLabels.ts';
import { ChartAxis } from './ChartAxis.ts';
import { ChartLooks } from './ChartLooks.ts';
import type { ChartPath } from './ChartPath.ts';
import { DateSteps } from './dateSteps.ts';
import { _createBox, calculateAggregation, calculateBinning, treeOf } from './extendedData.ts';
import { traceThrough, unbroken } from './lines.ts';
import { errorAmounts } from './overlayReach.ts';
import { PlottedChart } from './PlottedChart.ts';
import { _getMAline, equationText, fitTrend, roundedFit, roundedTerm } from './trendlines.ts';
import { _getArrayDataValues, _getFirstDegree, _getLogArray, _getTrueMinMax, _roundValue } from './valueScaling.ts';

// Many expectations depend on how wide texts are, so the fonts are set up once before all tests;
// the history is set up anew before each.
beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * The colour is six hex digits without a sign before them, and the box is rounded to hundredths.
 */
interface Filled {
  readonly color: string;
  readonly box: readonly [x: number, y: number, w: number, h: number];
}

/**
 * Drops anything after the third part, so that [79, 129, 189] becomes 4f81bd with or without an
 * alpha. padStart keeps a part below 16 at two digits.
 */
const colorName = (color: readonly number[]): string =>
  color
    .slice(0, 3)
    .map((part) => part.toString(16).padStart(2, '0'))
    .join('');

/** Records what is filled: its colour and how far it reaches. */
class Recorder extends CGraphicsBase {
  /**
   * In the order of drawing. Some tests rely on that when they take the first or the last box of a
   * colour.
   */
  readonly filled: Filled[] = [];
  /**
   * One list of points for each stroke, so that its length tells a plain line of two points from a
   * curve or an outline.
   */
  readonly lines: [number, number][][] = [];
  readonly clips: Filled['box'][] = [];
  readonly pens = new Set<string>();
  /** How many lines there were before something was cut. */
  uncut = 0;
  /**
   * Stays until the next colour is set, so several fills in a row may share it.
   */
  private color = '';
  private points: [number, number][] = [];

  constructor() {
    super(RendererType.Drawer, true);
  }
  override b_color1(...color: [r: number, g: number, b: number]): void {
    this.color = colorName(color);
  }
  override p_color(...color: [r: number, g: number, b: number]): void {
    this.pens.add(colorName(color));
  }
  /**
   * The count of lines has to be taken before the box is pushed, as an empty list is what marks
   * the first clip.
   */
  override AddClipRect(...box: Filled['box']): void {
    if (!this.clips.length) this.uncut = this.lines.length;
    this.clips.push(box);
  }
  /**
   * A new list, not an emptied one: ds hands the list itself to lines, so emptying it would wipe
   * strokes that were recorded before.
   */
  override _s(): void {
    this.points = [];
  }
  override _m(x: number, y: number): void {
    this.points.push([x, y]);
  }
  override _l(x: number, y: number): void {
    this.points.push([x, y]);
  }
  /**
   * Control points are dropped and the end alone is kept, so the box of a curve goes around its
   * ends, not around what bulges between them.
   */
  override _c(_x1: number, _y1: number, _x2: number, _y2: number, x: number, y: number): void {
    this.points.push([x, y]);
  }
  /**
   * The points are kept, so that a path which is both filled and stroked is recorded as both.
   */
  override ds(): void {
    this.lines.push(this.points);
  }
  override df(): void {
    const [xs, ys] = [0, 1].map((at) => this.points.map((point) => point[at]!));
    const [x, y] = [Math.min(...xs!), Math.min(...ys!)];
    // Hundredths hide the noise of sums, so that whole boxes can be compared with toEqual.
    const round = (value: number): number => Math.round(value * 100) / 100;
    const box = [x, y, Math.max(...xs!) - x, Math.max(...ys!) - y].map(round);
    this.filled.push({ color: this.color, box: box as [number, number, number, number] });
  }
}

/**
 * The usual size of a chart in these tests, in millimetres. Expected places such as width / 4 are
 * worked out from it.
 */
const [width, height] = [120, 80];
/**
 * Built once and handed to each chart that is drawn through drawnText.
 */
const theme = GenerateDefaultTheme();
/**
 * The fills of the first and second series under this theme, or of the first two points where
 * colours vary by point.
 */
const [blue, red] = ['4f81bd', 'c0504d'];

const drawn = (chart: ChartText): ReturnType<typeof drawnText> => drawnText(chartText(chart));

/**
 * Reads, sizes and draws a chart in one go. The space comes back too, since axes keep the places
 * of their marks after drawing.
 */
function drawnText(
  text: string,
  size = { extX: width, extY: height },
): {
  space: CChartSpace;
  lines: [number, number][][];
  clips: Filled['box'][];
  uncut: number;
  pens: ReadonlySet<string>;
  of(color: string): Filled['box'][];
} {
  const space = chartOf(text);
  space.parent = { getParentObjects: () => ({ theme, slide: null, layout: null, master: null }) };
  Object.assign(space, size);
  const recorder = new Recorder();
  space.draw(recorder);
  const { lines, clips, uncut, pens } = recorder;
  return {
    space,
    lines,
    clips,
    uncut,
    pens,
    // Gives the boxes of one colour in the order of drawing, and an empty list where nothing has
    // it.
    of: (color) => recorder.filled.filter((one) => one.color === color).map(({ box }) => box),
  };
}

describe('lines through points', () => {
  it.each([
    [
      'two points: straight',
      [
        [0, 0],
        [6, 3],
      ],
      [[2, 1, 4, 2]],
    ],
    [
      'even steps',
      [
        [0, 0],
        [6, 0],
        [12, 0],
      ],
      [
        [2, 0, 4, 0],
        [8, 0, 10, 0],
      ],
    ],
    [
      'a short piece between long ones stays near its ends',
      [
        [0, 0],
        [60, 0],
        [62, 0],
        [122, 0],
      ],
      [null, [61, 0, 61, 0], null],
    ],
  ])('bent: %s', (_name, points, expected) => {
    const controls: number[][] = [];
    // traceThrough needs nothing but curve here. The first four numbers are the two control
    // points; the end point after them is known already.
    const path = { curve: (...values: number[]) => controls.push(values.slice(0, 4)) } as unknown as ChartPath;
    // Even steps put the control points a sixth of the way between both neighbours from a point: 6
    // + 12 / 6 = 8. The same rule would give 60 + 62 / 6 = 70.3 for the short piece, far past its
    // end at 62, so there both are held at 61.
    traceThrough(path, points as [number, number][], true);
    // Pieces given as null are not compared; only the short one in the middle matters in that row.
    for (const [index, piece] of expected.entries())
      if (piece) for (const [at, value] of piece.entries()) expect(controls[index]![at]).toBeCloseTo(value!, 5);
  });

  it('those that go on over blanks know which points they join', () => {
    // A blank splits the row, and each part keeps the places its points had in the whole: b and c
    // are still 2 and 3.
    expect(unbroken(['a', null, 'b', 'c']).map(({ places }) => places)).toEqual([[0], [2, 3]]);
    // With the second argument the blanks are passed over and one row is left, whose first place
    // is 1 because of the blank before it.
    expect(unbroken([null, 'a', null, 'b'], true)).toEqual([{ first: 1, points: ['a', 'b'], places: [1, 3] }]);
  });
});

describe('numbers along an axis', () => {
  // The margins can be read off the rows. 50 to 55 differ by 5: a twentieth of that, 0.25, is
  // added above, and for columns half of it, 2.5, is taken off below. For 10 and 12 the difference
  // is a sixth of the greater value, so the range starts at 0 and the margin is 12 / 20 = 0.6.
  // Values below 0 mirror this. A given upper end changes how the lower one is chosen, but is not
  // itself returned.
  test.each<[string, Parameters<typeof _getTrueMinMax>, number, number]>([
    ['columns that are alike do not begin at 0', [50, 55, false, false, null], 47.5, 55.25],
    ['points that are alike', [50, 55, false, true, null], 49.75, 55.25],
    ['a share of exactly a sixth begins at 0', [10, 12, false, false, null], 0, 12.6],
    ['nothing but 0', [0, 0, false, false, null], 0, 0],
    ['below 0', [-55, -50, false, false, null], -55.25, -47.5],
    ['on both sides of 0', [-10, 20, false, false, null], -11.5, 21.5],
    ['the upper end is given', [7, 7, false, false, 9], 0, 7.35],
  ])('range: %s', (_name, data, min, max) => {
    const range = _getTrueMinMax(...data);
    // Rounded first, as the margins are fractions that sums rarely hit exactly.
    expect([range.min, range.max].map((value) => _roundValue(value))).toEqual([min, max]);
  });

  // Without given ends the marks are multiples of the step, and 55 gets 60 above it though it is a
  // multiple itself. A given end of 52 is where counting starts instead, downwards: 52, 47. From
  // -4 it goes on to -24, the first mark that covers -21. Shares stop at 100 without a further
  // step.
  test.each([
    ['one beyond the greatest value', [5, { min: 47.5, max: 55 }, null, null], [45, 50, 55, 60]],
    ['a given end is reached', [5, { min: 47.5, max: 52 }, null, 52], [47, 52]],
    ['also one below 0, with all that is less', [5, { min: -21, max: -4 }, null, -4], [-24, -19, -14, -9, -4]],
    ['a given end that fractions only nearly reach', [0.01, { min: 0, max: 0.02 }, null, 0.07], [0, 0.01, 0.02]],
    ['shares end at the whole', [20, { min: 0, max: 100 }, null, null, { isPercent: true }], [0, 20, 40, 60, 80, 100]],
  ] as const)('marks: %s', (_name, [step, range, min, max, rule = {}], expected) => {
    // Rows without a rule get an empty one from the default in the parameters.
    expect(_getArrayDataValues(step, range, min, max, rule)).toEqual(expected);
  });

  // The powers enclose the values on both sides: 3 and 5000 lie between 1 and 10,000. Where both
  // ends are 1, one more power follows, so that the axis has a length.
  test.each([
    [3, 5000, 10, [1, 10, 100, 1000, 10_000]],
    [0.02, 0.5, 10, [0.01, 0.1, 1]],
    [1, 1, 10, [1, 10]],
  ])('powers for %s to %s', (min, max, base, expected) => {
    expect(_getLogArray(min, max, base, null, null)).toEqual(expected);
  });

  it('numbers lose what sums of fractions leave', () => {
    // The second number keeps ten digits, and an infinite one becomes 1 instead of spreading
    // through later sums.
    expect([0.1 + 0.2, -0.000123456789123456, Infinity].map((value) => _roundValue(value))).toEqual([
      0.3, -0.0001234567891, 1,
    ]);
    // A number is taken apart into a part from 1 to 10 and its power of ten, which multiply to the
    // number again.
    expect(_getFirstDegree(1.5e-7)).toEqual({ val: 1.5, numPow: 1e-7 });
  });
});

// The object is 10 wide in a chart of 100. A share of 0.95 would put it at 95 and its end at 105,
// so it is held at 90; without a share the place of 5 that was worked out before stays.
test.each([
  ['not moved', undefined, 5],
  ['from the edge', 0.5, 50],
  ['held within the chart', 0.95, 90],
])('a place by hand: %s', (_name, value, expected) => {
  expect(new CChartSpace().calculatePosByLayout(5, LAYOUT_MODE_EDGE, value, 10, 100)).toBe(expected);
});

describe('charts', () => {
  const categories = ['a', 'b'];
  // One value below 0 and a greatest one of 20, so that the scale has both sides and heights are
  // easy to tell apart.
  const two = [
    { values: [10, -5], categories },
    { values: [20, 10], categories },
  ];
  // Other tests here that need stacked or lying columns write settings of their own.
  const clustered = '<c:barDir val="col"/><c:grouping val="clustered"/>';

  it.each([
    { extX: 60, extY: 12, isTight: false },
    { extX: 3, extY: 2, isTight: true },
  ])('a chart of $extX × $extY mm has few lines, and is seen within its frame', ({ isTight, ...size }) => {
    const { space, clips } = drawnText(chartText({ kind: 'barChart', settings: clustered, series: two }), size);
    // A clip as wide as the chart itself is expected at the tiny size alone.
    expect(clips.some(([, , w]) => w === size.extX)).toBe(isTight);
    // Values from -5 to 20 have just three marks at either size, as there is no height for more.
    expect(space.chart!.plotArea!.axId[1]!.yPoints!.map(({ val }) => val)).toEqual([-50, 0, 50]);
  });

  it.each([1, 1e13, 1e-9])('columns are as high as their values, and stand on the line of 0: %s', (size) => {
    // Very large and very small numbers go through the same picture, so rounding that suits one
    // size alone would show up.
    const series = two.map(({ values }) => ({ values: values.map((value) => value * size), categories }));
    const { space, of } = drawn({ kind: 'barChart', settings: clustered, series });
    const points = space.chart!.plotArea!.axId[1]!.yPoints!;
    // A mark may miss its value by a trace after scaling, so it is looked for by the rounded
    // quotient, not by equality.
    const at = (value: number): number => points.find(({ val }) => Math.round(val / size) === value)!.pos;
    // The length of one unit on the page. Places grow downwards, so 0 lies at the greater number.
    const unit = (at(0) - at(10)) / 10;
    const [first, second] = of(blue);
    // The column of 10 has its lower edge on the line of 0, while that of -5 hangs from it with
    // its upper edge.
    expect(first![1] + first![3]).toBeCloseTo(at(0), 1);
    expect(second![1]).toBeCloseTo(at(0), 1);
    // Blue has 10 and -5, red 20 and 10. Heights carry no sign, so the second one counts as 5.
    expect([first, second, ...of(red)].map((box) => Math.round(box![3] / unit))).toEqual([10, 5, 20, 10]);
  });

  it('steps that were right for smaller values leave room for all', () => {
    const text = chartText({ kind: 'barChart', settings: clustered, series: [{ values: [5, 5000] }] });
    // A step of 1 fits the 5 but would mean thousands of marks for the 5000. The expectation says
    // nothing about the step that is used, only that the axis still reaches the greatest value.
    const { space } = drawnText(text.replace('</c:valAx>', '<c:majorUnit val="1"/></c:valAx>'));
    expect(space.chart!.plotArea!.axId[1]!.yPoints!.at(-1)!.val).toBeGreaterThanOrEqual(5000);
  });

  it('a series may have any number', () => {
    const text = chartText({ kind: 'barChart', settings: clustered, series: two.slice(1) });
    // The greatest number that fits in 32 bits with a sign. Used as the length of a list or the
    // end of a loop it would bring the drawing to a halt.
    const { space } = drawnText(text.replace('<c:idx val="0"/>', '<c:idx val="2147483647"/>'));
    expect(space.getAllSeries()[0]!.idx).toBe(2_147_483_647);
  });

  it('stacked columns stand on each other, those below 0 apart', () => {
    const settings = '<c:barDir val="col"/><c:grouping val="stacked"/>';
    const { of } = drawn({ kind: 'barChart', settings, series: two });
    const [lower, upper] = [of(blue), of(red)];
    expect(upper[0]![0]).toBe(lower[0]![0]);
    // For a, red starts where blue ends. For b, blue hangs below 0, so red starts at the line of
    // 0, which is the upper edge of blue: the same sum holds for both.
    expect(upper[0]![1] + upper[0]![3]).toBeCloseTo(lower[0]![1], 1);
    expect(upper[1]![1] + upper[1]![3]).toBeCloseTo(lower[1]![1], 1);
  });

  it('an axis that ends where somebody wants it counts from its start, also where that is no full step', () => {
    const series = [{ values: [12, 85], categories }];
    const { space } = drawn({ kind: 'barChart', settings: clustered, series, scaling: '<c:max val="95"/>' });
    const marks = space.chart!.plotArea!.axId[1]!.yPoints!.map(({ val }) => val);
    // Counting starts at 0 and stops at 90. The end of 95 still bounds the axis but has no mark.
    expect(marks).toEqual([0, 10, 20, 30, 40, 50, 60, 70, 80, 90]);
  });

  it('a column on an axis that does not show 0 stays within the plot', () => {
    const scaling = '<c:max val="30"/><c:min val="15"/>';
    const { space, of } = drawn({ kind: 'barChart', settings: clustered, series: two, scaling });
    const { yPoints } = space.chart!.plotArea!.axId[1]!;
    expect(yPoints!.at(0)!.val).toBe(15);
    // Blue has 10 and -5, both below the start of 15, so nothing of it is filled. Of red just the
    // 20 reaches into the plot.
    expect(of(blue)).toEqual([]);
    expect(of(red)).toHaveLength(1);
  });

  it.each([
    ['col', 'l', 'l', 2],
    ['bar', 'l', 'l', 0.5],
    ['bar', 'b', 'l', 0.5],
    ['col', 'b', 'b', 2],
  ] as const)('a file may put both axes to one side: %s %s %s', (direction, names, values, form) => {
    const settings = `<c:barDir val="${direction}"/><c:grouping val="clustered"/>`;
    const axes: [string, string][] = [
      ['catAx', names],
      ['valAx', values],
    ];
    // Four values have two names between them, so two columns are left without one.
    const { of } = drawn({ kind: 'barChart', settings, series: [{ values: [1, 2, 3, 4], categories }], axes });
    // The fourth column has the greatest value, so its longer side shows most clearly which way
    // the columns run.
    const [, , w, h] = of(blue)[3]!;
    // The numbers 2 and 0.5 stand for upright and lying; their exact size is not compared.
    expect(h > w).toBe(form > 1);
  });

  it('a label that would reach over the edges of its slice stands beside the pie', () => {
    const behind =
      '<c:dLbls><c:dLblPos val="bestFit"/><c:showVal val="0"/><c:showCatName val="1"/><c:showPercent val="0"/></c:dLbls>';
    // The slice of 1 out of 9 is 40° wide and starts at 340°, so it is centred on the top. The
    // result is the distance from its upper edge down to the middle of the label: above 0 the
    // label lies in the slice, below 0 over the pie.
    const topOf = (name: string): number => {
      const { space, of } = drawn({
        kind: 'pieChart',
        settings: '<c:varyColors val="1"/><c:firstSliceAng val="340"/>',
        series: [{ values: [1, 8], categories: [name, ''] }],
        behind,
        axes: [],
      });
      // The second name is empty, and the first entry belongs to the slice that is looked at.
      const [label] = space.chartObj!.places.values();
      return label!.y + label!.h / 2 - of(blue)[0]![1];
    };
    expect(topOf('a')).toBeGreaterThan(0);
    expect(topOf('a long name')).toBeLessThan(0);
  });

  it('a filled net has no gaps: a blank counts as nothing', () => {
    const area = (values: (number | null)[]): Filled['box'][] =>
      drawn({ kind: 'radarChart', settings: '<c:radarStyle val="filled"/>', series: [{ values }] }).of(blue);
    // Both drawings must cover the same box, so a blank may neither pull the outline in to its
    // neighbours nor leave a hole.
    expect(area([10, 20, null, 5, null])).toEqual(area([10, 20, 0, 5, 0]));
  });

  // The first name and the number of the outermost ring meet above the middle. The first name has
  // to move up then, rather than names being dropped to make room.
  it('a net keeps all its names where the largest number would lie under the first one', () => {
    const categories = ['first', 'second', 'third', 'fourth'];
    // Text sizes count in hundredths of a point, so 1800 is 18 points, large enough to bring the
    // two together.
    const large =
      '<c:txPr><a:bodyPr/><a:p><a:pPr><a:defRPr sz="1800"/></a:pPr><a:endParaRPr/></a:p></c:txPr></c:chartSpace>';
    const net = chartText({ kind: 'radarChart', series: [{ values: [8.2, 3.2, 1.4, 1.2], categories }] });
    const { space } = drawnText(net.replace('</c:chartSpace>', large), { extX: 200, extY: 120 });
    const bodies = space.chartObj!.picture.bodiesOf(null);
    // arrayContaining lets the numbers of the axis stand among the texts, but asks for all four
    // names.
    expect(bodies.map(({ txBody }) => txBody.content.GetText({ ParaSeparator: '' }))).toEqual(
      expect.arrayContaining(categories),
    );
  });

  it('the wires of a surface have the colours of their heights', () => {
    // Counts distinct pens, so that axes and frame, which both drawings have, cancel out in the
    // difference.
    const pens = (values: number[]): number =>
      drawn({
        kind: 'surface3DChart',
        settings: '<c:wireframe val="1"/>',
        series: [{ values }, { values }],
        scaling: '<c:max val="30"/><c:min val="0"/>',
      }).pens.size;
    // From 1 to 29 the wires pass through the bands of the whole scale, from 1 to 2 they stay in
    // one, so the other five make the difference.
    expect(pens([1, 29]) - pens([1, 2])).toBe(5);
  });

  it('the largest bubble reaches to the next line of the grid, and without sizes all are small', () => {
    // Sizes of 1 and 4, chosen because their square roots are 1 and 2.
    const sized =
      '<c:bubbleSize><c:numLit><c:ptCount val="2"/><c:pt idx="0"><c:v>1</c:v></c:pt><c:pt idx="1"><c:v>4</c:v></c:pt></c:numLit></c:bubbleSize>';
    const text = chartText({
      kind: 'bubbleChart',
      series: [{ values: [20, 30], across: [0, 2] }],
      axes: [
        ['valAx', 'b'],
        ['valAx', 'l'],
      ],
    });
    const widths = (chart: string): number[] =>
      drawnText(chart)
        .of(blue)
        .map(([, , w]) => w);
    const [small, large] = widths(text.replace('</c:ser>', `${sized}</c:ser>`));
    // Areas stand to each other as the sizes do, so the widths do so as 2 to 1.
    expect(large! / small!).toBeCloseTo(2, 1);
    // Without sizes each circle has the fixed radius of 4, so it is 8 wide.
    expect(widths(text)).toEqual([expect.closeTo(8, 1), expect.closeTo(8, 1)]);
    const below = sized.replace('<c:v>1<', '<c:v>-1<');
    const signed = text
      .replace('</c:ser>', `${below}</c:ser><c:showNegBubbles val="1"/>`)
      .replace('<c:xVal>', '<c:invertIfNegative val="1"/><c:xVal>');
    // The bubble of size -1 is drawn inverted and so has no blue fill. The other keeps its width,
    // since sizes are compared by their amount.
    expect(widths(signed)).toEqual([large]);
  });

  it.each([
    ['clockwise', '', 0.5],
    [
      'the other way round where a file of another format had it so',
      '<c:extLst><c:ext uri="{0C6E3B52-8A1F-4D77-9B0E-5F2D7C94A6E1}"><pv:againstClock val="1"/></c:ext></c:extLst>',
      0,
    ],
  ])('a pie deals its circle out from the top, %s', (_name, behind, left) => {
    // Values 1 and 3 make a quarter and three quarters. The larger slice reaches all four sides of
    // the circle, so its box is that of the whole pie.
    const { of } = drawn({
      kind: 'pieChart',
      settings: '<c:varyColors val="1"/>',
      series: [{ values: [1, 3], categories }],
      behind,
      axes: [],
    });
    const [quarter, rest] = [of(blue)[0]!, of(red)[0]!];
    // Dealt clockwise, the quarter begins at the middle of the pie; dealt the other way, at its
    // left edge. That is the 0.5 or 0 of the row.
    expect(quarter[0]).toBeCloseTo(rest[0] + rest[2] * left, 1);
    expect(quarter[2]).toBeCloseTo(rest[2] / 2, 1);
    // Either way the quarter lies in the upper half, so its lower edge is at the middle of the
    // circle.
    expect(quarter[1] + quarter[3]).toBeCloseTo(rest[1] + rest[3] / 2, 1);
  });

  it.each([
    ['values', 0, [40, 3, 3, 2, 2, 1, 1]],
    ['names with shares', 1, [30, 20, 10, 5, 4, 3, 3, 3, 2, 2, 2, 1, 1, 1, 1, 1, 0.5]],
  ])('the labels of thin slices don’t cover each other: %s', (_name, isNamed, values) => {
    // isNamed is 0 or 1, so that it can be written into the settings, and 1 - isNamed turns values
    // off where names are on.
    const behind = `<c:dLbls><c:showLegendKey val="0"/><c:showVal val="${1 - isNamed}"/><c:showCatName val="${isNamed}"/><c:showSerName val="0"/><c:showPercent val="${isNamed}"/><c:showBubbleSize val="0"/><c:showLeaderLines val="1"/></c:dLbls>`;
    const categories = values.map((_value, index) => `Month ${index + 1}`);
    const { space } = drawn({ kind: 'pieChart', series: [{ values, categories }], behind, axes: [] });
    const boxes = [...space.chartObj!.places.values()];
    // Leaving labels out would also keep them apart, so their number is checked first.
    expect(boxes).toHaveLength(values.length);
    // Looks along one direction alone and allows an overlap of 0.1. Two boxes cover each other
    // where they are apart neither across nor upright.
    const isApart = (from: number, size: number, other: number, otherSize: number): boolean =>
      from + size < other + 0.1 || other + otherSize < from + 0.1;
    // Each label is compared with those before it, so each pair is looked at once.
    const covered = boxes.filter((one, at) =>
      boxes.slice(0, at).some((other) => {
        const isBeside = isApart(one.x, one.w, other.x, other.w);
        return !isBeside && !isApart(one.y, one.h, other.y, other.h);
      }),
    );
    expect(covered).toEqual([]);
  });

  it('a pie that was placed by hand is as wide as its room, whatever stands around it', () => {
    // The room is half of 120 wide and three quarters of 80 high, so 60 by 60, and a pie without
    // slices pulled out fills it.
    const layout =
      '<c:layout><c:manualLayout><c:layoutTarget val="inner"/><c:xMode val="edge"/><c:yMode val="edge"/><c:x val="0.25"/><c:y val="0.25"/><c:w val="0.5"/><c:h val="0.75"/></c:manualLayout></c:layout>';
    const text = chartText({
      kind: 'pieChart',
      series: [{ values: [1], categories }],
      behind: '<c:dLbls><c:dLblPos val="outEnd"/><c:showVal val="1"/></c:dLbls>',
      axes: [],
    });
    const widthOf = (chart: string): number => drawnText(chart).of(blue)[0]![2];
    // The label outside would make a pie smaller that is laid out by itself. The pattern also
    // takes an empty layout away, so that the plot does not end up with two.
    expect(widthOf(text.replace(/<c:plotArea>(<c:layout\/>)?/, `<c:plotArea>${layout}`))).toBeCloseTo(width / 2, 1);
  });

  it('the outer ring of a doughnut comes apart, and all becomes smaller for it', () => {
    // The blue slice is the right half of the ring, from the top clockwise to the bottom, so
    // pulling it out moves it to the right.
    const ringWith = (own: string): Filled['box'] =>
      drawn({ kind: 'doughnutChart', series: [{ values: [1, 1], categories, own }], axes: [] }).of(blue)[0]!;
    const [whole, apart] = [ringWith(''), ringWith('<c:explosion val="25"/>')];
    // The radius is divided by 1 + 0.25 to leave room for the slices that are pulled out, which
    // gives 0.8 of the size.
    expect(apart[3] / whole[3]).toBeCloseTo(0.8, 1);
    expect(apart[0] - whole[0]).toBeGreaterThan(0);
  });

  it.each(['col', 'bar'])('the label of a zero stands where those of small values do: %s', (direction) => {
    const labelOf = (value: number): { x: number; y: number } => {
      // The values 5 and -5 beside it fix the scale, so that the first label is the one thing that
      // can move.
      const { space } = drawn({
        kind: 'barChart',
        settings: `<c:barDir val="${direction}"/><c:grouping val="clustered"/>`,
        series: [{ values: [value, 5, -5] }],
        behind: '<c:dLbls><c:showVal val="1"/></c:dLbls>',
      });
      return [...space.chartObj!.places.values()][0]!;
    };
    const [{ x, y }, small] = [labelOf(0), labelOf(0.001)];
    // Compares along the values alone: upright for columns, across for bars. A zero taken for a
    // negative value would have its label on the other side.
    expect(Math.abs(direction === 'col' ? y - small.y : x - small.x)).toBeLessThan(0.1);
  });

  it('a change is seen at the next drawing, and nothing is laid out anew without one', () => {
    const { space } = drawn({ kind: 'barChart', settings: clustered, series: two });
    const { chartObj } = space;
    space.draw(new Recorder());
    // The same object shows that the layout was kept, as a new layout would bring a new one.
    expect(space.chartObj).toBe(chartObj);
    space.chart!.plotArea!.charts[0]!.removeSeries(0);
    const recorder = new Recorder();
    space.draw(recorder);
    // Nothing but the change of the model tells the chart to lay itself out again. The series that
    // is left keeps its red.
    expect(recorder.filled.some(({ color }) => color === blue)).toBe(false);
  });

  it('lets the ground of a slide show through, unless it has one of its own', () => {
    const chart = { kind: 'barChart', settings: clustered, series: two } as const;
    // Counts wide fills that belong to no series. The limit of half the width leaves out small
    // ones.
    const groundsOn = (slide: object | null, style: number): number => {
      const space = chartOf(chartText(chart));
      space.parent = { getParentObjects: () => ({ theme, slide, layout: null, master: null }) as never };
      Object.assign(space, { extX: width, extY: height, style });
      const recorder = new Recorder();
      space.draw(recorder);
      return recorder.filled.filter(({ color, box }) => ![blue, red].includes(color) && box[2] > width / 2).length;
    };
    // Without a slide two grounds are filled, on a slide none, and with style 34 one comes back.
    expect([groundsOn(null, 2), groundsOn({}, 2), groundsOn({}, 34)]).toEqual([2, 0, 1]);
  });

  it('lying bars in perspective are the longer, the greater their height is said to be', () => {
    const longest = (hPercent: number): number => {
      const view = `<c:view3D><c:hPercent val="${hPercent}"/><c:rAngAx val="0"/></c:view3D>`;
      const settings = '<c:barDir val="bar"/><c:grouping val="clustered"/>';
      const { of } = drawn({ kind: 'bar3DChart', settings, series: two, view });
      // Compares the longest bar of each drawing, since bars at different depths differ in length
      // under perspective.
      return Math.max(...of(blue!).map(([, , w]) => w));
    };
    expect(longest(200)).toBeGreaterThan(1.5 * longest(50));
  });

  it('nothing is drawn of a chart whose rows are gone', () => {
    const linesAt = (extY: number): number =>
      drawnText(chartText({ kind: 'barChart', settings: clustered, series: two }), { extX: width, extY }).lines.length;
    // The first number shows that the chart has lines at all, so that none at a height of 0 means
    // something.
    expect([linesAt(height) > 0, linesAt(0)]).toEqual([true, 0]);
  });

  it('a drawing on the chart stands where it is anchored, and moves with the chart', () => {
    // A colour that nothing else in the chart has, so that the fill can be found.
    const shape =
      '<cdr:sp macro="" textlink=""><cdr:nvSpPr><cdr:cNvPr id="2" name="one"/><cdr:cNvSpPr/></cdr:nvSpPr><cdr:spPr><a:prstGeom prst="rect"><a:avLst/></a:prstGeom><a:solidFill><a:srgbClr val="010203"/></a:solidFill></cdr:spPr></cdr:sp>';
    const drawings = `<c:userShapes><cdr:relSizeAnchor><cdr:from><cdr:x>0.25</cdr:x><cdr:y>0.5</cdr:y></cdr:from><cdr:to><cdr:x>0.5</cdr:x><cdr:y>1</cdr:y></cdr:to>${shape}</cdr:relSizeAnchor></c:userShapes>`;
    const space = chartOf('<c:chartSpace><c:chart/><c:userShapes r:id="drawings"/></c:chartSpace>', { drawings });
    space.parent = { getParentObjects: () => ({ theme, slide: null, layout: null, master: null }) };
    Object.assign(space, { extX: width, extY: height });
    // Moves the chart before it is drawn, so that the drawing has to take this over.
    space.transform.tx = 7;
    const recorder = new Recorder();
    space.draw(recorder);
    // The anchors go from 0.25 to 0.5 across and from 0.5 to 1 upright, so the shape is 30 by 40.
    // The Recorder applies no transforms, so the box starts at 0.
    expect(recorder.filled.find(({ color }) => color === '010203')!.box).toEqual([0, 0, width / 4, height / 2]);
    const { tx, ty } = space.userShapes[0]!.object!.transform;
    // Where the shape stands is in its transform: a quarter of the width plus the 7 of the chart
    // across, and half the height down.
    expect([tx, ty]).toEqual([7 + width / 4, height / 2]);
  });

  // Files hold much that fits nothing.
  test.each([
    ['no series', { kind: 'barChart', series: [] }],
    ['a series without values', { kind: 'lineChart', series: [{ values: [] }] }],
    ['blanks alone', { kind: 'areaChart', series: [{ values: [null, null] }] }],
    ['a pie of nothing', { kind: 'pieChart', series: [{ values: [0, 0] }], axes: [] }],
    ['a chart without its axes', { kind: 'barChart', series: two, axes: [] }],
    ['depth without values', { kind: 'bar3DChart', series: [{ values: [] }], view: '<c:view3D/>' }],
    ['radar without points', { kind: 'radarChart', series: [{ values: [] }] }],
    ['a log axis for 0', { kind: 'lineChart', series: [{ values: [0, 0] }], scaling: '<c:logBase val="10"/>' }],
    [
      'an axis that ends where it begins',
      { kind: 'barChart', series: two, scaling: '<c:max val="4"/><c:min val="4"/>' },
    ],
  ] satisfies [string, ChartText][])('%s is drawn without an error', (_name, chart) => {
    // Legend and title make more parts of the drawing run. The row is spread last, so that its own
    // settings win.
    expect(() => drawn({ legend: 'r', title: 'T', ...chart })).not.toThrow();
  });
});

test('a legend names the points where each bar has its own colour, and the series where it gave them one', () => {
  const keys = (own = ''): number[] => {
    const settings = '<c:varyColors val="1"/>';
    const { of } = drawn({ kind: 'barChart', settings, series: [{ values: [1, 2, 3], own }], legend: 'r' });
    return [blue!, red!].map((color) => of(color).length);
  };
  // One bar and one key in the legend for each of the two colours.
  expect(keys()).toEqual([2, 2]);
  const fill = `<a:solidFill><a:srgbClr val="${red}"/></a:solidFill>`;
  // With a fill of its own the series is red as a whole: three bars and a single key, and no blue.
  expect(keys(`<c:spPr>${fill}</c:spPr>`)).toEqual([0, 4]);
});

test('names in a legend have the room that its file gives them', () => {
  const layout =
    '<c:layout><c:manualLayout><c:x val="0.4"/><c:y val="0.2"/><c:w val="0.55"/><c:h val="0.5"/></c:manualLayout></c:layout>';
  const step = (name: string): number => {
    const series = [{ values: [1, 2], categories: [name, name] }];
    const text = chartText({ kind: 'pieChart', series, axes: [], legend: 'r', settings: '<c:varyColors val="1"/>' });
    // The room is 0.55 of 120, so 66 wide, put into the legend before its overlay element.
    const { of } = drawnText(text.replace('<c:overlay', `${layout}<c:overlay`));
    // The keys are filled after the slices, so the last box of a colour is the one in the legend.
    const [first, second] = [blue!, red!].map((color) => of(color).at(-1)![1]);
    return Math.round(second! - first!);
  };
  // A name that broke into two lines would push the second key further down than the short name
  // does.
  expect(step('a name of half a chart, no more')).toBe(step('a'));
});

test('labels have the keys of their series, and axes minor marks without lines across', () => {
  const chart = { kind: 'barChart', series: [{ values: [10, 20], own: '<c:dLbls><c:showVal val="1"/></c:dLbls>' }] };
  const keyed = {
    ...chart,
    series: [{ values: [10, 20], own: '<c:dLbls><c:showLegendKey val="1"/><c:showVal val="1"/></c:dLbls>' }],
  };
  // Two labels with one key each are two blue fills more than before.
  expect(drawn(keyed).of(blue!)).toHaveLength(drawn(chart).of(blue!).length + 2);
  const text = chartText(chart);
  const marked = text.replaceAll('<c:minorTickMark val="none"/>', '<c:minorTickMark val="out"/>');
  // The minor marks are strokes, so the number of lines has to grow by more than a handful.
  expect(drawnText(marked).lines.length).toBeGreaterThan(drawnText(text).lines.length + 5);
});

test.each([
  ['lines', { kind: 'line3DChart' }],
  ['columns behind each other', { kind: 'bar3DChart', settings: '<c:grouping val="standard"/>' }],
] as const)('%s with depth are seen from above where their file says nothing of that', (_, chart) => {
  const series = [{ values: [10, 20, 10] }];
  const { of } = drawn({ ...chart, series, view: '<c:view3D><c:perspective val="30"/></c:view3D>' });
  // The view is there but empty, so 15 and 20 are what the chart itself puts in for the missing
  // angles.
  const { rotX, rotY } = drawn({ ...chart, series, view: '<c:view3D/>' }).space.chart!.getView3d()!;
  expect([rotX, rotY, of(blue!).length > 0]).toEqual([15, 20, true]);
});

test('a chart as small as a stamp has no legend, which would leave its plot no room', () => {
  const text = chartText({ kind: 'barChart', series: [{ values: [10, 20] }], legend: 'r' });
  // The two columns are blue as well; what is left after taking them off is the key in the legend.
  const keys = (extX: number): number => drawnText(text, { extX, extY: 20 }).of(blue!).length - 2;
  expect([keys(60), keys(20)]).toEqual([1, 0]);
});

test('axes of a chart with depth have marks', () => {
  const text = chartText({ kind: 'bar3DChart', series: [{ values: [10, 20] }], view: '<c:view3D/>' });
  // Replaces the word after each majorTickMark, so both versions differ in their marks alone.
  const withMarks = (kind: string): number =>
    drawnText(text.replaceAll(/(?<=<c:majorTickMark val=")\w+/g, kind)).lines.length;
  expect(withMarks('out')).toBeGreaterThan(withMarks('none') + 5);
});

test('marks of an axis reach out of the plot, wherever its labels stand', () => {
  const text = chartText({ kind: 'barChart', series: [{ values: [10, 20] }] });
  const reach = (place: string): number => {
    // Replaces the first match, so the labels of one axis move while the other keeps its own.
    const { lines, space } = drawnText(text.replace('tickLblPos val="nextTo"', `tickLblPos val="${place}"`));
    const { y, extY } = space.chart!.plotArea!;
    // Strokes of exactly two points with the same x are upright. Marks of the upright axis lie
    // flat and so don’t count.
    const upright = lines.filter(([from, to, ...others]) => !others.length && from![0] === to![0]);
    // The lowest end of those lines, measured from the lower edge of the plot. The marks have to
    // reach out as far with the labels at the other side.
    return Math.max(...upright.flat().map(([, at]) => at)) - y - extY;
  };
  expect(reach('high')).toBeCloseTo(reach('nextTo'));
});

test.each([
  ['12345678901234567890', false],
  ['A name without any room', true],
])('a number that has no room along an axis is left out, a name is cut: %s', (name, isCut) => {
  const shown: string[] = [];
  // Fetched before the spy takes its place, as the spy calls it.
  const { make } = AxisLabelMaker.prototype;
  // A function, not an arrow, since the method needs the maker it is called on as this.
  const spy = vi.spyOn(AxisLabelMaker.prototype, 'make').mockImplementation(function (this: AxisLabelMaker, ...sizes) {
    const labels = make.apply(this, sizes);
    shown.push(...labels.texts.map(({ text }) => text.txBody.content.GetText().trim()));
    return labels;
  });
  const series = [{ values: [10], categories: [name] }];
  drawnText(chartText({ kind: 'barChart', series }), { extX: 20, extY: 20 });
  // The spy sits on the prototype, which the tests after this one share.
  spy.mockRestore();
  // A lone … doesn’t count as a cut name, so at least one letter has to be left before it.
  expect(shown.some((text) => text.length > 1 && text.endsWith('…'))).toBe(isCut);
});

test('texts are cut at the frame of a small chart, but not that itself', () => {
  const text = chartText({ kind: 'barChart', series: [{ values: [10, 20] }], title: 'A title that has no room' });
  const size = { extX: 15, extY: 10 };
  const { clips, uncut } = drawnText(text, size);
  // The first clip is the whole chart, and one stroke came before it: the frame, which would lose
  // half its width if it were cut as well.
  expect(clips[0]).toEqual([0, 0, size.extX, size.extY]);
  expect(uncut).toBe(1);
});

test('a label is as wide as somebody has made it, and other programs find that where they look for it', () => {
  // Gives the width the label was drawn with and the text the chart is saved as, so one chart
  // answers both questions.
  const labelled = (size: string): [width: number, saved: string] => {
    const ext = `<c:extLst><c:ext uri="{CE6537A1-D6FC-4f65-9D91-7224C49458BB}"><c15:layout>${size}</c15:layout></c:ext></c:extLst>`;
    const place = '<c:layout><c:manualLayout><c:x val="0.125"/></c:manualLayout></c:layout>';
    const own = `<c:dLbls><c:dLbl><c:idx val="0"/>${place}<c:showCatName val="1"/>${ext}</c:dLbl></c:dLbls>`;
    const series = [{ values: [1], categories: ['A name of some twenty words or less'], own }];
    const { space } = drawn({ kind: 'barChart', series });
    return [[...space.chartObj!.places.values()][0]!.w, textsOf(space)[0]!];
  };
  const size = '<c:manualLayout><c:w val="0.5"/></c:manualLayout>';
  const [wide, saved] = labelled(size);
  // Half the chart is far more than the name takes without a width of its own; 1.5 times leaves
  // room for other fonts.
  expect(wide).toBeGreaterThan(labelled('')[0] * 1.5);
  // The size has to survive reading and saving unchanged, in the same extension it came from.
  expect(saved).toContain(`<c15:layout>${size}</c15:layout>`);
});

test('each month has one mark, though the first one is a 31st', () => {
  const days = new CNumLit();
  // From the end of January 2025 to the end of April.
  for (const [index, day] of [45_688, 45_777].entries()) days.addNumericPoint(index, day);
  const axis = Object.assign(new CDateAx(), {
    baseTimeUnit: TIME_UNIT_DAYS,
    majorUnit: 1,
    majorTimeUnit: TIME_UNIT_MONTHS,
  });
  // The marks are 28, 31 and 30 days apart. Each month is counted from the first day of the axis
  // and held at its own last day; adding up from mark to mark would stay at the 28th once it got
  // there.
  expect(new DateSteps(axis, days).marks().map(({ date }) => date)).toEqual([45_688, 45_716, 45_747, 45_777]);
});

test('forecasts and error bars have their room in the plot', () => {
  const own =
    '<c:trendline><c:trendlineType val="linear"/><c:forward val="2"/></c:trendline>' +
    '<c:errBars><c:errBarType val="both"/><c:errValType val="fixedVal"/><c:val val="20"/></c:errBars>';
  const { space } = drawn({ kind: 'barChart', series: [{ values: [10, 20, 30], own }] });
  const { axId, x, extX } = space.chart!.plotArea!;
  const [categories, values] = axId;
  // Two periods of forecast add two places to the three categories. Each takes a fifth of the
  // width, so the middles are at 10, 30 and 50 percent.
  expect(categories!.xPoints!.map(({ pos }) => Math.round(((pos - x) / extX) * 100))).toEqual([10, 30, 50]);
  // The bars reach 20 to both sides: 10 - 20 = -10 and 30 + 20 = 50 have to be on the axis.
  expect(values!.yPoints!.map(({ val }) => val)).toEqual(expect.arrayContaining([-10, 50]));
});

// Angles in a file count in 60,000ths of a degree, so -5400000 is -90°. Without a rotation the
// title of the upright axis is turned by itself; a rotation of 0 keeps it lying, and vert adds its
// own quarter turn.
test.each([
  ['', 0, -90],
  ['vert="horz"', 0, -90],
  ['rot="0" vert="horz"', 0, 0],
  ['rot="-5400000" vert="horz"', -90, -90],
  ['rot="0" vert="vert"', 90, 90],
  ['rot="0" vert="vert270"', -90, -90],
])('titles of axes whose text says %j are turned by %d and %d degrees', (body, lying, upright) => {
  const title = `<c:title><c:tx><c:rich><a:bodyPr ${body}/><a:p><a:r><a:rPr/><a:t>Sum</a:t></a:r></a:p></c:rich></c:tx></c:title>`;
  const text = chartText({ kind: 'barChart', series: [{ values: [1] }] });
  // Puts the same title on both axes, so each row tests a lying and an upright one at once.
  const { space } = drawnText(text.replaceAll('<c:majorTickMark', `${title}<c:majorTickMark`));
  const turns = space.chart!.plotArea!.axId.map((axis) => {
    // The angle is read back from the matrix that the text is drawn with, not from the settings.
    const { shy, sx } = axis.title!.tx!.Get_ParentTextTransform()!;
    return Math.round((Math.atan2(shy, sx) * 180) / Math.PI);
  });
  expect(turns).toEqual([lying, upright]);
});

test('error bars of a deviation reach one, where nobody says how many', () => {
  const own = '<c:errBars><c:errBarType val="both"/><c:errValType val="stdDev"/></c:errBars>';
  const [bars] = drawn({ kind: 'barChart', series: [{ values: [1, 2, 3], own }] }).space.getAllSeries()[0]!.errBars;
  // The deviation of 1, 2 and 3 is 1 when divided by one less than their number, and it is taken
  // once. Dividing by 3 would give 0.82.
  expect(errorAmounts(bars!, [1, 2, 3], 1, 0)).toEqual([1, 1]);
});

// In the stack the second column ends at 20 + 10 = 30, and its bar 20 above that at 50. The points
// lie at 1 and 5, so their bars go from -19 to 25, for which the axis needs a mark at -20.
test.each([
  ['the values of a stack', 'barChart', '<c:grouping val="stacked"/>', '', [50]],
  ['the places of points', 'scatterChart', '', '<c:errDir val="x"/>', [-20, 25]],
])('error bars along %s have theirs', (_name, kind, settings, direction, reached) => {
  const own = `<c:errBars>${direction}<c:errBarType val="both"/><c:errValType val="fixedVal"/><c:val val="20"/></c:errBars>`;
  const isOfPoints = kind === 'scatterChart';
  const across = isOfPoints ? { across: [1, 5] } : {};
  const axes = isOfPoints ? { axes: [['valAx', 'b'] as [string, string], ['valAx', 'l'] as [string, string]] } : {};
  const series = [
    { values: [10, 20], ...across },
    { values: [5, 10], own, ...across },
  ];
  const { space } = drawn({ kind, settings, series, ...axes });
  // Bars along x stretch the lower axis of a scatter chart, while those of a stack stretch the
  // value axis.
  const axis = space.chart!.plotArea!.axId[isOfPoints ? 0 : 1]!;
  const marks = (isOfPoints ? axis.xPoints : axis.yPoints)!.map(({ val }) => val);
  expect(marks).toEqual(expect.arrayContaining(reached));
});

test('a group of categories ends with the one that it belongs to', () => {
  // Empty names are left out, as a file has no entry for a blank, but idx still counts them.
  const level = (...names: string[]): string =>
    `<c:lvl>${names.map((name, at) => (name ? `<c:pt idx="${at}"><c:v>${name}</c:v></c:pt>` : '')).join('')}</c:lvl>`;
  const cache = [level('a', 'b', 'c', 'd'), level('Spring', 'Autumn', '', 'Autumn'), level('2020', '', '2021')];
  const names = `<c:cat><c:multiLvlStrRef><c:f>A1:C4</c:f><c:multiLvlStrCache><c:ptCount val="4"/>${cache.join('')}</c:multiLvlStrCache></c:multiLvlStrRef></c:cat>`;
  const text = chartText({ kind: 'barChart', series: [{ values: [1, 2, 3, 4] }] });
  const plot = chartOf(text.replace('<c:val>', `${names}<c:val>`)).chart!.plotArea!;
  const axis = new ChartAxis(plot.axId[0]!, [new PlottedChart(plot.charts[0]!)]);
  // The groups are read after the axis is laid, with no chart drawn at all.
  axis.lay(0, 100);
  const groups = axis.levels.map((one) => one.groups.map(({ first, last, text: name }) => `${name} ${first}-${last}`));
  // Place 2 has no name in the middle level and would go on with Autumn, but 2021 begins there, so
  // the group ends and a nameless one follows. In the outer level 2020 does run over its blank,
  // from 0 to 1.
  expect(groups).toEqual([
    ['Spring 0-0', 'Autumn 1-1', ' 2-2', 'Autumn 3-3'],
    ['2020 0-1', '2021 2-3'],
  ]);
});

test('of thousands of columns, those are drawn as one that nobody can tell apart, as high as the highest', () => {
  // A single 10 among 1s: whoever takes one column out of several, or an average, loses it or
  // flattens it.
  const values = Array.from({ length: 5000 }, (_, at) => (at === 2500 ? 10 : 1));
  const { of } = drawn({ kind: 'barChart', settings: '<c:barDir val="col"/>', series: [{ values }] });
  const columns = of(blue);
  // 5000 columns on a chart 120 wide are far finer than can be seen, so many of them have to be
  // merged.
  expect(columns.length).toBeLessThan(1500);
  const heights = columns.map(([, , , height]) => height);
  // Drawn from 0 the ratio would be about 10, so 5 leaves room for rounding.
  expect(Math.max(...heights)).toBeGreaterThan(5 * Math.min(...heights));
});

test('of thousands of groups, those are named that stand apart', () => {
  const count = 3000;
  const level = Array.from({ length: count }, (_, at) => `<c:pt idx="${at}"><c:v>${at}</c:v></c:pt>`).join('');
  // The same level twice: the inner one gives the names of the categories, the outer one makes
  // each of them a group.
  const cache = `<c:multiLvlStrCache><c:ptCount val="${count}"/>${`<c:lvl>${level}</c:lvl>`.repeat(2)}</c:multiLvlStrCache>`;
  const names = `<c:cat><c:multiLvlStrRef><c:f>A1:B${count}</c:f>${cache}</c:multiLvlStrRef></c:cat>`;
  const text = chartText({ kind: 'lineChart', series: [{ values: Array.from({ length: count }, () => 1) }] });
  // Each of them stands between two lines.
  expect(drawnText(text.replace('<c:val>', `${names}<c:val>`)).lines.length).toBeLessThan(count / 4);
});

test('an area goes on over blanks where the chart says so', () => {
  const widths = (blanks: string): number[] => {
    const text = chartText({ kind: 'areaChart', series: [{ values: [2, null, 4, 3] }] });
    const { of } = drawnText(text.replace('</c:chart>', `<c:dispBlanksAs val="${blanks}"/></c:chart>`));
    // Tens of millimetres are enough here, as it is compared which pieces there are, not where
    // they end.
    return of(blue!).map(([, , width]) => Math.round(width / 10));
  };
  const [whole] = widths('span');
  // Four categories lie three steps apart. With a gap the longest piece goes from the third to the
  // fourth, a third of the whole.
  expect(Math.max(...widths('gap'))).toBeLessThan(whole! / 2);
});

test('error bars are parts of the values themselves, not of those under them', () => {
  const own =
    '<c:errBars><c:errBarType val="plus"/><c:errValType val="percentage"/><c:noEndCap val="1"/><c:val val="50"/></c:errBars>';
  const settings = '<c:barDir val="col"/><c:grouping val="stacked"/>';
  const series = [{ values: [30, 30] }, { values: [10, 20], own }];
  const { lines, of } = drawn({ kind: 'barChart', settings, series });
  // Error bars without end caps are strokes of two points.
  const bars = lines.filter(({ length }) => length === 2).slice(-40);
  const reach = of(red).map(([x, y, w, h]) => {
    // The bar belonging to a column starts at the middle of its upper edge, within a tenth of a
    // millimetre.
    const bar = bars.find(([[x1, y1] = [0, 0]]) => Math.abs(x1 - x - w / 2) < 0.1 && Math.abs(y1 - y) < 0.1)!;
    return (bar[0]![1] - bar[1]![1]) / h;
  });
  // Half of the column itself. Half of the stack under 10 would be 20, twice the height of that
  // column.
  for (const part of reach) expect(part).toBeCloseTo(0.5, 1);
  // Makes sure that the loop had both columns to look at.
  expect(reach).toHaveLength(2);
});

test('the only series names a chart without a title, unless somebody has taken the title away', () => {
  // The text from chartText carries this mark, so replacing it by an empty string leaves the file
  // silent on the matter.
  const removed = '<c:autoTitleDeleted val="1"/>';
  const titleOf = (names: string[], mark: string): string | undefined => {
    const text = chartText({ kind: 'barChart', series: names.map((name) => ({ name, values: [1] })) });
    return chartOf(text.replace(removed, mark)).chart!.title?.getDefaultTextForTxBody();
  };
  const titles = [titleOf(['A'], ''), titleOf(['A'], '<c:autoTitleDeleted val="0"/>'), titleOf(['A'], removed)];
  // Silent files and those with 0 take the name of the only series, and a removed title stays
  // away. Two series give no title in any case.
  expect([...titles, titleOf(['A', 'B'], '')]).toEqual(['A', 'A', undefined, undefined]);
  // The last one that is left names nothing in the file, either.
  const series = ['A', 'B'].map((name) => ({ name, values: [1] }));
  const space = chartOf(chartText({ kind: 'barChart', series }).replace(removed, ''));
  space.chart!.plotArea!.removeSeries(space.getAllSeries()[1]!);
  // The chart had two series and no title when it was read. Saved with one series, it has to say
  // so, or the next reading would make up a title from the name that is left.
  expect(chartOf(textsOf(space)[0]!).chart!.title).toBeNull();
});

describe('trend lines', () => {
  const trend = '<c:trendline><c:trendlineType val="linear"/></c:trendline>';
  // Both axes carry values, as points need them.
  const axes = [
    ['valAx', 'b'],
    ['valAx', 'l'],
  ] as const;
  /** The line with the most points, which is the trend line. */
  const curveOf = (values: number[], across: (number | null)[], scaling: string): [number, number][] =>
    drawn({
      kind: 'scatterChart',
      axes: [...axes.map(([...one]) => one)] as never,
      scaling,
      series: [{ values, across, own: trend }],
    }).lines.toSorted((one, other) => other.length - one.length)[0]!;

  it('heed the points that the axes leave out', () => {
    const curve = curveOf([1, 2, 3, -20], [1, 2, 3, 4], '<c:max val="4"/><c:min val="0"/>');
    // The point at -20 lies below the axis but pulls the trend down. Places grow downwards, so a
    // falling line starts at the smaller number; without that point it would rise.
    expect(curve[0]![1]).toBeLessThan(curve.at(-1)![1]);
  });

  it('leave out points that have no first coordinate', () => {
    const scaling = '<c:max val="9"/><c:min val="0"/>';
    const known = curveOf([1, 2, 3], [1, 2, 3], scaling);
    // The 9 has a blank beside it and must not be counted at some place of its own, so the line is
    // the same as without it.
    expect(curveOf([1, 2, 9, 3], [1, 2, null, 3], scaling)).toEqual(known);
  });

  it('bend where a scale is logarithmic', () => {
    const curve = curveOf([1, 10, 100], [1, 2, 3], '<c:logBase val="10"/>');
    const [[x1, y1], [x2, y2], [x3, y3]] = [curve[0]!, curve[Math.floor(curve.length / 2)]!, curve.at(-1)!];
    // The trend itself is straight, but a scale of powers bends it upwards. Its middle has to lie
    // more than 1 above the straight line between its ends.
    expect(y2).toBeLessThan(y1 + ((y3 - y1) * (x2 - x1)) / (x3 - x1) - 1);
  });

  const line = (trendlineType: number, own = {}): CTrendLine => Object.assign(new CTrendLine(), { trendlineType }, own);
  const xs = [1, 2, 3, 4, 5, 6, 7, 8];

  // Coefficients go from the highest power down. For the growing curve the first is the rate in
  // the exponent and the second the factor before it.
  test.each([
    ['straight', line(TRENDLINE_TYPE_LINEAR), (x: number) => 2 * x + 1, [2, 1]],
    ['growing', line(TRENDLINE_TYPE_EXP), (x: number) => 3 * Math.exp(x / 2), [0.5, 3]],
    ['of a high power', line(TRENDLINE_TYPE_POLY, { order: 4 }), (x: number) => x ** 4 - x + 7, [1, 0, 0, -1, 7]],
    ['through a given point', line(TRENDLINE_TYPE_LINEAR, { intercept: 1 }), (x: number) => 2 * x + 1, [2, 1]],
  ])('%s', (_name, trend, curve, expected) => {
    const found = fitTrend(xs, xs.map(curve), trend)!;
    for (const [index, value] of expected.entries()) expect(found.coefficients[index]).toBeCloseTo(value, 5);
    // The points lie exactly on the curve, so the fit has to be complete.
    expect(found.rSquared).toBeCloseTo(1, 8);
  });

  it('the equation has no terms that rounding has left', () => {
    const text = (order: number, curve: (x: number) => number, places = xs): string => {
      const found = fitTrend(places, places.map(curve), line(TRENDLINE_TYPE_POLY, { order }))!;
      // Five digits, so that small errors of the fit don’t show in the numbers that are left.
      return equationText(found, TRENDLINE_TYPE_POLY, (value) => String(Number(value.toPrecision(5))));
    };
    // A straight line fitted with the fourth power leaves traces in three coefficients, and none
    // of them may be written. A factor of 1 or -1 is written as its sign alone.
    expect(text(4, (x) => 2 * x + 1)).toBe('y = 2x + 1');
    expect(text(2, (x) => x - x ** 2)).toBe('y = -x² + x');
    expect(text(2, () => 0)).toBe('y = 0');
    // All values are alike, so there is no spread that a line could explain, and the share of it
    // is null rather than a quotient of 0 and 0.
    expect(
      fitTrend(
        xs,
        xs.map(() => 7.7),
        line(TRENDLINE_TYPE_LINEAR),
      )!.rSquared,
    ).toBeNull();
    // Days of this century are far from 0.
    const days = xs.map((x) => x + 45_000);
    // The third powers of such days have 14 digits, near the end of what a number can hold, so a
    // fit that used them as they are would drown the 3 in errors.
    expect(text(3, (x) => 3 * x, days)).toBe('y = 3x');
  });

  it('the numbers of the equation say nothing that is wrong', () => {
    // Large numbers lose their fraction but keep their whole digits, small ones are cut to five.
    expect([833793.4, 0.000492886, -2.5, 0].map(roundedTerm)).toEqual([833793, 0.00049289, -2.5, 0]);
    // Four digits would turn 0.99999388 into 1 and claim a complete fit, so it gets more of them.
    // A distance of 1e-15 is a mere trace of calculating and does become 1.
    expect([0.99999388, 0.98765, 1 - 1e-15, 1].map(roundedFit)).toEqual([0.999994, 0.9877, 1, 1]);
  });

  it('the factor of one that grows along days of this century is beyond all numbers', () => {
    const days = xs.map((x) => x + 45_000);
    const falling = fitTrend(
      days,
      xs.map((x) => Math.exp(-x)),
      line(TRENDLINE_TYPE_EXP),
    )!;
    // e^(-x) along days is e^45000 times e^(-day). The greatest number goes up to about e^709, so
    // the factor can’t be worked out and is written as a power.
    expect(equationText(falling, TRENDLINE_TYPE_EXP, (value) => value.toFixed())).toBe('y = e^(45000)·e^(-1x)');
  });

  it('averages leave blanks out', () => {
    expect(_getMAline([1, 2, 3, 4], [2, 4, 6, 8], 4, 2)).toEqual([
      [2, 3],
      [3, 5],
      [4, 7],
    ]);
    // Place 3 has no point. Its window of two holds the 4 alone, and that of place 4 the 8 alone,
    // so each is averaged over what is there.
    expect(_getMAline([1, 2, 4], [2, 4, 8], 4, 2)).toEqual([
      [2, 3],
      [3, 4],
      [4, 8],
    ]);
    // Two points with a period of 2 would have a single average, which makes no line.
    expect(_getMAline([1, 2], [2, 4], 2, 2)).toEqual([]);
  });
});

test.each([
  ['crosses val="autoZero"', 0],
  ['crossesAt val="1"', 0],
  ['crossesAt val="3"', 0.5],
])('an axis that crosses at a category stands before it: %s', (crossing, share) => {
  const text = chartText({ kind: 'barChart', series: [{ values: [1, 2, 3, 4] }] });
  // Both axes have this element; the last one in the text is changed and the first left alone.
  const start = text.lastIndexOf('crosses val="autoZero"');
  const { lines, space } = drawnText(
    text.slice(0, start) + text.slice(start).replace('crosses val="autoZero"', crossing),
  );
  const { x, extX, extY } = space.chart!.plotArea!;
  // The axis is the upright stroke about as long as the plot is high, which tells it from its
  // marks.
  const upright = lines.find(([from, to]) => from![0] === to![0] && Math.abs(from![1] - to![1]) > extY - 1)!;
  // With four categories the third begins after two of them, at half the width, and the first at
  // 0.
  expect((upright[0]![0] - x) / extX).toBeCloseTo(share, 2);
});

test('points whose first coordinates stood in deleted cells are counted', () => {
  const axes: ChartText['axes'] = [
    ['valAx', 'b'],
    ['valAx', 'l'],
  ];
  const text = chartText({ kind: 'scatterChart', series: [{ values: [5, 3, 2], across: [1, 2, 3] }], axes });
  // The reference is lost and one old value is left for three points. Neither the 7 nor the two
  // blanks may decide where they stand.
  const lost = '<c:numRef><c:f>#REF!</c:f><c:numCache><c:pt idx="0"><c:v>7</c:v></c:pt></c:numCache></c:numRef>';
  const broken = text.replace(/(?<=<c:xVal>).*?(?=<\/c:xVal>)/s, lost);
  // The pattern has to have matched, or the comparison below would look at the same text twice.
  expect(broken).toContain(lost);
  // The lost coordinates become 1, 2, 3, the same as those in the whole chart.
  expect(drawnText(broken).lines).toEqual(drawnText(text).lines);
});

test('points lie at their values, also where the file calls the axis below one of categories', () => {
  const lines = (axis: string): ReturnType<typeof drawnText>['lines'] => {
    const axes: ChartText['axes'] = [
      [axis, 'b'],
      ['valAx', 'l'],
    ];
    // Two numbers far from 1 and 2, so counting the points as categories would show at once.
    return drawnText(chartText({ kind: 'scatterChart', series: [{ values: [5, 3], across: [44_197, 44_287] }], axes }))
      .lines;
  };
  expect(lines('catAx')).toEqual(lines('valAx'));
});

test.each([
  ['catAx', 'barChart'],
  ['valAx', 'scatterChart'],
])('years along an axis don’t touch, however narrow the chart is: %s', (axis, kind) => {
  const years = Array.from({ length: 11 }, (_, at) => 2014 + at);
  const places = axis === 'catAx' ? { categories: years.map(String) } : { across: years };
  const axes: ChartText['axes'] = [
    [axis, 'b'],
    ['valAx', 'l'],
  ];
  const text = chartText({ kind, series: [{ values: years, ...places }], axes });
  const { make } = AxisLabelMaker.prototype;
  const gaps: number[] = [];
  const spy = vi.spyOn(AxisLabelMaker.prototype, 'make').mockImplementation(function (this: AxisLabelMaker, ...sizes) {
    const labels = make.apply(this, sizes);
    const { texts, angle } = labels;
    // Categories have their labels in the middle of a place each, so there are as many places as
    // labels. On a value axis labels stand at both ends, which makes one step less.
    const steps = texts.length - (axis === 'valAx' ? 1 : 0);
    // Turned labels are narrower along the axis than their width, so they are left out. The
    // brackets reach a field that is private.
    if (this['axis'].isHorizontal && angle === 0)
      gaps.push(sizes[0] / steps - Math.max(...texts.map((one) => one.text.w)));
    return labels;
  });
  // Fifty widths from 40 to 138, since labels touch just before the axis changes to fewer or
  // turned ones, and no single width would show that.
  for (let extX = 40; extX < 140; extX += 2) drawnText(text, { extX, extY: height });
  spy.mockRestore();
  expect(Math.min(...gaps)).toBeGreaterThan(0.8);
});

describe('days along an axis', () => {
  // The latest day comes first, so the order of the cells is not that of time. From first to last
  // it is 28 days.
  const weeks = [45_328, 45_300, 45_307, 45_314, 45_321];
  const daily = (kind: string, own = '', grid = ''): ReturnType<typeof drawnText> => {
    const text = chartText({
      kind,
      series: [{ values: [50, 10, 20, 30, 40], categories: weeks.map(String), own }],
      axes: [
        ['dateAx', 'b'],
        ['valAx', 'l'],
      ],
    });
    // Dates must be numbers, so the literals are turned from strings into numbers; the grid goes
    // to the first axis, that of the days.
    return drawnText(text.replaceAll('strLit', 'numLit').replace('<c:majorTickMark', `${grid}<c:majorTickMark`));
  };
  // The line of the series has the most points, more than any mark or axis.
  const longest = (lines: [number, number][][]): [number, number][] =>
    lines.toSorted((one, other) => other.length - one.length)[0]!;

  it('points stand in their order, whatever that of the cells is', () => {
    const xs = longest(daily('lineChart').lines).map(([x]) => x);
    expect(xs).toHaveLength(weeks.length);
    // The points must run from left to right and not jump back from the latest day to the
    // earliest.
    expect(xs).toEqual(xs.toSorted((one, other) => one - other));
  });

  it('averages go on from point to point, and forecasts by days', () => {
    const trend = (settings: string): string => `<c:trendline>${settings}</c:trendline>`;
    // Markers are turned off so that their strokes are not mistaken for the line.
    const plain = '<c:marker><c:symbol val="none"/></c:marker>';
    const average = plain + trend('<c:trendlineType val="movingAvg"/><c:period val="2"/>');
    const { lines, space } = daily('lineChart', average);
    const { x, extX } = space.chart!.plotArea!;
    // A period of 2 over five points gives four averages, so the line is known by its length. It
    // has to end at the last day, close to the right edge.
    const ends = lines.filter(({ length }) => length === weeks.length - 1).map((row) => (row.at(-1)![0] - x) / extX);
    expect(Math.max(...ends)).toBeGreaterThan(0.95);
    const ahead = daily('lineChart', trend('<c:trendlineType val="linear"/><c:forward val="14"/>')).space;
    // 28 days with both ends are 29, and the forecast adds 14 days, not 14 points.
    expect(ahead.chart!.plotArea!.axId[0]!.xPoints).toHaveLength(28 + 1 + 14);
  });

  it('days that the axis leaves out are not seen', () => {
    const { space } = daily('barChart');
    expect(space.chart!.plotArea!.axId[0]!.xPoints).toHaveLength(28 + 1);
    space.chart!.plotArea!.axId[0]!.scaling!.setMin(45_310);
    const recorder = new Recorder();
    space.draw(recorder);
    // From 45,310 on three of the five days are left: 45,314, 45,321 and 45,328.
    expect(recorder.filled.filter(({ color }) => color === blue)).toHaveLength(3);
  });

  it('lines across the plot stand where days are named', () => {
    const count = (grid: string): number => daily('lineChart', '', grid).lines.length;
    // Lines for all 29 days would be 29. Names don’t fit that closely, so at most every second day
    // may have one.
    expect(count('<c:majorGridlines/>') - count('')).toBeLessThanOrEqual(28 / 2 + 1);
  });
});

describe('extended charts', () => {
  it('columns add up equal names', () => {
    const data = { values: [1, 2, 3], names: [['A', 'B', 'A']], format: null };
    // A stands at two places, and 1 + 3 = 4; the order is that in which names first appear.
    expect(calculateAggregation(data)).toEqual([
      { name: 'A', value: 4 },
      { name: 'B', value: 2 },
    ]);
  });

  it('a branch without names in the middle takes none from the one before it', () => {
    // The innermost names come first. A blank goes on with the name before it, but only within the
    // same outer group.
    const names = [
      ['1', '2', '3'],
      ['x', '', ''],
      ['A', '', 'B'],
    ];
    const [first, second] = treeOf({ values: [1, 2, 4], names, format: null });
    // B begins a group of its own, so its blank in the middle doesn’t take over x and the 3 hangs
    // right under it. With 4 against 1 + 2 = 3 it also comes first.
    expect([first!.name, first!.children.map(({ name }) => name)]).toEqual(['B', ['3']]);
    expect([second!.name, second!.children.map(({ name }) => name)]).toEqual(['A', ['x']]);
  });

  it('a value far from the others is no part of the whiskers', () => {
    // The quartiles are 2.25 and 4.75. One and a half times their distance above the upper one is
    // 4.75 + 3.75 = 8.5, so 40 lies outside and the whisker ends at 5.
    const box = _createBox([1, 2, 3, 4, 5, 40], false)!;
    expect([box.fStart, box.fFirstQuartile, box.fMedian, box.fThirdQuartile, box.fEnd]).toEqual([
      1, 2.25, 3.5, 4.75, 5,
    ]);
  });

  const level = (values: readonly unknown[]): string =>
    `<cx:lvl ptCount="${values.length}">${values.map((value, at) => `<cx:pt idx="${at}">${value}</cx:pt>`).join('')}</cx:lvl>`;
  // Writes a whole extended chart with one block of data, of which the series and axes are given
  // by the test.
  const extended = (names: readonly string[], values: readonly number[], series: string, axes: string): string =>
    `<cx:chartSpace><cx:chartData><cx:data id="0"><cx:strDim type="cat">${level(names)}</cx:strDim><cx:numDim type="val">${level(values)}</cx:numDim></cx:data></cx:chartData><cx:chart><cx:plotArea><cx:plotAreaRegion>${series}</cx:plotAreaRegion>${axes}</cx:plotArea></cx:chart></cx:chartSpace>`;
  const categoryAxis = '<cx:axis id="0"><cx:catScaling/><cx:tickLabels/></cx:axis>';

  it('a funnel, which has a single axis, has its names at its left and reaches to the right', () => {
    const funnel = '<cx:series layoutId="funnel"><cx:dataId val="0"/></cx:series>';
    const [x, , w] = drawnText(extended(['Long name', 'b'], [9, 3], funnel, categoryAxis)).of(blue)[0]!;
    // The names need room on the left, so the first bar can’t begin at the edge; with no value
    // axis it may go on almost to the right one.
    expect(x).toBeGreaterThan(15);
    expect(x + w).toBeGreaterThan(width - 5);
  });

  it('steps have the outermost names, and axes their titles', () => {
    const steps = '<cx:series layoutId="waterfall"><cx:dataId val="0"/></cx:series>';
    const title = '<cx:title><cx:tx><cx:txData><cx:v>Money</cx:v></cx:txData></cx:tx></cx:title>';
    const axes = `${categoryAxis}<cx:axis id="1"><cx:valScaling/>${title}</cx:axis>`;
    // Adds a second, outer level of names before the closing tag, which $& puts back.
    const text = extended(['in', 'side'], [9, 3], steps, axes).replace('</cx:strDim>', `${level(['Q1', 'Q2'])}$&`);
    const bodies = drawnText(text).space.chartObj!.picture.bodiesOf(null);
    // The inner names are not shown, and the value axis has a title but no labels, so these three
    // are all the texts there are.
    expect(bodies.map(({ txBody }) => txBody.content.GetText({ ParaSeparator: '' }))).toEqual(['Q1', 'Q2', 'Money']);
  });

  it('numbers are written in the units of their axis, and what these are has room beside them', () => {
    const steps = '<cx:series layoutId="waterfall"><cx:dataId val="0"/></cx:series>';
    const withUnits = (label: string) => {
      const units = `<cx:units unit="thousands">${label}</cx:units>`;
      // A step as large as the axis gives two marks, 0 and 9000, which are written as 0 and 9.
      const axes = `${categoryAxis}<cx:axis id="1"><cx:valScaling max="9000" majorUnit="9000"/>${units}<cx:tickLabels/></cx:axis>`;
      return drawnText(extended(['a'], [9000], steps, axes));
    };
    const [bare, named] = ['', '<cx:unitsLabel/>'].map(withUnits);
    const bodies = bare!.space.chartObj!.picture.bodiesOf(null);
    expect(bodies.map(({ txBody }) => txBody.content.GetText({ ParaSeparator: '' }))).toEqual(['a', '0', '9']);
    // The name of the units stands beside the numbers and pushes the first column to the right.
    expect(named!.of(blue)[0]![0]).toBeGreaterThan(bare!.of(blue)[0]![0] + 2);
  });

  it('what an axis leaves out of a box is not drawn over the rest of the chart', () => {
    const box = '<cx:series layoutId="boxWhisker"><cx:dataId val="0"/></cx:series>';
    const axes = `${categoryAxis}<cx:axis id="1"><cx:valScaling max="3"/><cx:tickLabels/></cx:axis>`;
    const { clips, of } = drawnText(extended(['a', 'a', 'a', 'a'], [1, 2, 30, 40], box, axes));
    // The box goes far beyond the axis end of 3 and out of the chart, so there is something to
    // cut.
    expect(of(blue)[0]![1]).toBeLessThan(0);
    // There is exactly one clip, and it lies within the height of the chart.
    expect(clips.map(([, y, , h]) => y >= 0 && y + h <= height)).toEqual([true]);
  });

  it('the names of boxes stand below those that reach under zero', () => {
    const box = '<cx:series layoutId="boxWhisker"><cx:dataId val="0"/></cx:series>';
    const axes = `${categoryAxis}<cx:axis id="1"><cx:valScaling/><cx:tickLabels/></cx:axis>`;
    const { space, of } = drawnText(extended(['a', 'a', 'a'], [-50, 0, 50], box, axes));
    const [, y, , h] = of(blue)[0]!;
    const { picture } = space.chartObj!;
    // The box reaches below the line of 0. The names have to stand under its lower edge, not at
    // that line.
    expect(picture.textOf(picture.bodiesOf(null)[0]!.txBody)!.box.y).toBeGreaterThan(y + h);
  });

  it('values that are hidden take no room beside a box', () => {
    const values = [1, 2, 3, 4, 5, 100];
    const heightWith = (outliers: number): number => {
      const box = `<cx:series layoutId="boxWhisker"><cx:dataId val="0"/><cx:layoutPr><cx:visibility meanMarker="0" outliers="${outliers}"/></cx:layoutPr></cx:series>`;
      const axes = `${categoryAxis}<cx:axis id="1"><cx:valScaling/><cx:tickLabels/></cx:axis>`;
      const names = values.map(() => 'a');
      const boxes = drawnText(extended(names, values, box, axes)).of(blue);
      return Math.max(...boxes.map(([, , , h]) => h));
    };
    // Shown, the 100 stretches the axis and flattens the box around 1 to 5. Hidden, it must not
    // count for the axis, so the box grows to more than twice the height.
    expect(heightWith(0)).toBeGreaterThan(2 * heightWith(1));
  });
});

const tenValues = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10];
// A count of 4 includes the two ranges outside the limits, so the middle from 2 to 8 is halved. A
// count of 1 leaves that middle whole. An upper limit below the lower one is passed over. Ranges
// are closed at the right, the first one at both ends; closed at the left, it is the last that has
// both.
test.each<[string, readonly number[], Partial<Record<keyof CBinning, number>>, string[]]>([
  ['as chance has it', tenValues, {}, ['[1, 5.9] 5', '(5.9, 10.8] 5']],
  ['all the same', [7, 7, 7], {}, ['[7, 12] 3']],
  [
    'with what lies outside',
    tenValues,
    { binCount: 4, underflow: 2, overflow: 8 },
    ['≤ 2 2', '(2, 5] 3', '(5, 8] 3', '> 8 2'],
  ],
  [
    'a single one between limits',
    tenValues,
    { binCount: 1, underflow: 2, overflow: 8 },
    ['≤ 2 2', '(2, 8] 6', '> 8 2'],
  ],
  ['limits the wrong way round', tenValues, { binSize: 5, underflow: 8, overflow: 2 }, ['≤ 8 8', '(8, 13] 2']],
  ['closed at the left', tenValues, { binSize: 5, intervalClosed: st_intervalclosed.l }, ['[1, 6) 5', '[6, 11] 5']],
])('values are counted in ranges: %s', (_name, values, settings, expected) => {
  // Settings that a row doesn’t name keep what a new CBinning has.
  const binning = Object.assign(new CBinning(), settings);
  const columns = calculateBinning({ values, names: [], format: null }, binning);
  expect(columns.map(({ name, value }) => `${name} ${value}`)).toEqual(expected);
});

test('what shows through a series does not show through a point with a colour of its own', () => {
  const looks = new ChartLooks(new CChartSpace());
  const clear = Object.assign(CreateSolidFillRGB(255, 0, 0), { transparent: 102 });
  // The same see-through fill, first for the series alone and then under a point with its own
  // blue.
  const shown = [looks.fill(clear, null), looks.fill(clear, CreateSolidFillRGB(0, 0, 255))];
  // The series keeps its 102, while the point has neither the red nor the transparency.
  expect(shown.map((fill) => [fill.getRGBAColor().R, fill.transparent])).toEqual([
    [255, 102],
    [0, undefined],
  ]);
});

test('lines of axes are as thin as the thinnest one of the theme, and as dark', () => {
  const space = new CChartSpace();
  space.themeOverride = GenerateDefaultTheme();
  // Widths count 12,700 to the point, so 6350 is half a point. Setting it here shows that the line
  // follows the theme and not a fixed width.
  space.themeOverride.themeElements.fmtScheme.lnStyleLst[0]!.w = 6350;
  const line = new ChartLooks(space).axisLine(null);
  // Without any settings of its own the line takes the width from the theme and a middle grey.
  expect([line.w, line.Fill!.getRGBAColor()]).toMatchObject([6350, { R: 134, G: 134, B: 134 }]);
});
