/*
 * Builds charts from samples, lays them out with recalculate and examines the texts of the
 * finished picture. cornersOf gives each text its four corners on paper, areApart compares two of
 * them, and unreadable puts what it finds into words, so that a failed test names the texts at
 * fault. Changes to a chart must come before recalculate, as the picture is read after it. Other
 * tests cover texts whose room is unknown, and whether styles keep the kind of a chart.
 */
import { beforeAll, beforeEach, describe, expect, it, test } from 'vitest';
import '../../index.ts';
import '../../../word/index.ts';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { c_oKweChartLegendShowSettings } from '../../base/codes/charts.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { CBodyPr } from '../../format/text/CBodyPr.ts';
import { GenerateDefaultTheme } from '../../format/theme/defaultTheme.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import { setTitle } from '../commands/chartSettings.ts';
import { showValues } from '../commands/labelSettings.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { newChart } from '../presets/newChart.ts';
import { g_oChartStyles } from '../presets/presetTables.ts';
import { chartOf } from '../testing/chartFiles.ts';
import { chartSamples, sampleSeries } from '../testing/chartSamples.ts';
import { chartText } from '../testing/chartTexts.ts';
import { ChartText, ChartTextStyle } from './ChartText.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const [width, height] = [127, 76];
/** What lines leave free above and below their letters. */
const freeShare = 0.15;

type Corner = readonly [x: number, y: number];

function cornersOf(text: ChartText): Corner[] {
  const matrix = text.getMatrix(new CMatrix());
  const free = freeShare * text.lineHeight;
  const [left, top, right, bottom] = [0.1, free, text.w - 0.1, text.h - free];
  return [
    [left, top],
    [right, top],
    [right, bottom],
    [left, bottom],
  ].map(([x, y]) => [matrix.TransformPointX(x!, y!), matrix.TransformPointY(x!, y!)]);
}

/** Two turned boxes are apart where a side of one has the other wholly behind it. */
function areApart(one: readonly Corner[], other: readonly Corner[]): boolean {
  // Two sides of each box are enough, since the others are parallel to them. Both boxes must be
  // tried, because they may be turned by different angles, and a gap may show along the sides of
  // just one.
  return [one, other].some((box) =>
    [0, 1].some((side) => {
      const [[x0, y0], [x1, y1]] = [box[side]!, box[side + 1]!];
      // How far each corner lies in the direction of the side, scaled by the length of that side.
      // The scale is the same for both boxes and doesn't change which comes first. For a side from
      // (0, 0) to (10, 0), a corner at x = 12 gives 120, behind a box that ends at 100.
      const along = (corners: readonly Corner[]): number[] => corners.map(([x, y]) => x * (x1 - x0) + y * (y1 - y0));
      const [a, b] = [along(one), along(other)];
      // Boxes that merely touch count as apart.
      return Math.max(...a) <= Math.min(...b) || Math.max(...b) <= Math.min(...a);
    }),
  );
}

/** The texts of a chart that can't be read: they lie over each other, or reach out of it. */
function unreadable(space: CChartSpace): string[] {
  // The picture's type doesn't offer the list of what it shows, hence the cast.
  const { shown } = space.chartObj!.picture as unknown as { shown: { text: ChartText | null }[] };
  const texts = shown
    .flatMap(({ text }) => text ?? [])
    .map((text) => ({ name: text.txBody.content.GetText().trim(), corners: cornersOf(text) }))
    .filter(({ name }) => name);
  return texts.flatMap(({ corners, name }, at) => {
    // A tenth is let through, so that rounding at the edge is no fault.
    const isOutside = corners.some(([x, y]) => x < -0.1 || y < -0.1 || x > space.extX + 0.1 || y > space.extY + 0.1);
    // Looks at later texts alone, so that each pair is reported once.
    const over = texts.slice(at + 1).filter((other) => !areApart(corners, other.corners));
    return [...(isOutside ? [`${name} is cut`] : []), ...over.map((other) => `${name} over ${other.name}`)];
  });
}

/**
 * The parent stands in for a document and supplies little more than a theme. The size is set on
 * the space as well, since unreadable measures against it.
 */
function open(type: number, sample: string): CChartSpace {
  const space = newChart(type, { x: 0, y: 0, width, height }, sampleSeries(type, chartSamples[sample]!))!;
  space.parent = {
    getParentObjects: () => ({ theme: GenerateDefaultTheme(), slide: null, layout: null, master: null }),
  };
  Object.assign(space, { extX: width, extY: height });
  return space;
}

/**
 * Leaves out types without preset styles, and the combination that people put together themselves.
 */
const kinds = Object.entries(Kind).filter(([, type]) => g_oChartStyles[type] && type !== Kind.comboCustom);

describe('with few and many points and series, with short and long names, all texts can be read', () => {
  it.each(kinds)('%s', (_name, type) => {
    const found = Object.keys(chartSamples).map((sample) => {
      const space = open(type, sample);
      space.recalculate();
      return [sample, unreadable(space)];
    });
    // All samples are gone through before this, so one failure lists every sample with faults.
    expect(found.filter(([, faults]) => faults!.length)).toEqual([]);
  });
});

it('a text is cut where nobody knows how much room there is, and that takes no time', () => {
  const space = open(kinds[0]![1], Object.keys(chartSamples)[0]!);
  space.recalculate();
  const { shown } = space.chartObj!.picture as unknown as { shown: { text: ChartText | null }[] };
  const text = shown.find((one) => one.text)!.text!;
  // A width of 1 leaves room for no letter, so just the sign of the cut remains. The NaN stands
  // for a height that nobody knows.
  expect(text.within(1, Number.NaN).txBody.content.GetText().trim()).toBe('…');
});

describe('so they can with more around the plot', () => {
  const long = 'Number of days from the order to the delivery, without those on which nobody works';
  const changes: Record<string, (space: CChartSpace) => void> = {
    'a table of the values': (space) => space.showDataTable(true, true),
    'titles of the axes': (space) => {
      for (const axis of space.chart!.plotArea!.axId) setTitle(space, axis, long);
    },
    'titles that lie': (space) => {
      for (const axis of space.chart!.plotArea!.axId) {
        setTitle(space, axis, long);
        const body = new CBodyPr();
        // An angle of 0 is set outright, so that the title of an upright axis lies as well and
        // takes up width.
        body.setRot(0);
        axis.title!.tx!.rich!.setBodyPr(body);
      }
    },
    'names that people have turned': (space) => {
      const [axis] = space.chart!.plotArea!.axId;
      const body = new CBodyPr();
      // Angles are in 60,000ths of a degree: this is -2,700,000, an eighth of a turn against the
      // clock.
      body.setRot(-45 * 60_000);
      axis!.txPr!.setBodyPr(body);
    },
    'a legend at the side': (space) => {
      space.chart!.legend!.setLegendPos(c_oKweChartLegendShowSettings.right);
    },
  };
  const some = ['barNormal', 'hBarStacked', 'lineNormalMarker', 'areaNormal', 'barNormal3d'] as const;
  it.each(Object.entries(changes))('%s', (_name, change) => {
    const found = some.flatMap((kind) =>
      Object.keys(chartSamples).map((sample) => {
        const space = open(Kind[kind], sample);
        change(space);
        space.recalculate();
        const { extX, extY } = space.chart!.plotArea!;
        // Texts would be easy to read if the plot shrank to nothing, so it must keep a fifth of
        // the width and a seventh of the height: 25.4 by about 10.9 here. The 3D chart is exempt.
        const isSmall = kind !== 'barNormal3d' && (extX < width / 5 || extY < height / 7);
        return [kind, sample, ...unreadable(space), ...(isSmall ? [`a plot of ${extX} by ${extY}`] : [])];
      }),
    );
    // The third entry of a row is its first fault, if it has one.
    expect(found.filter(([, , fault]) => fault)).toEqual([]);
  });
});

test.each([
  [80, 72],
  [127, 76],
  [60, 90],
])('the values around a pie of many slices leave its legend alone, %d by %d millimetres', (extX, extY) => {
  const space = open(Kind.pie, 'many');
  showValues(space, true);
  space.setTransformParams(0, 0, extX, extY, 0, false, false);
  space.recalculate();
  // Counts faults with a capital letter in them. The words that unreadable adds have none, so
  // values that meet other values pass, while a name from the legend that starts with a capital
  // shows up.
  expect(unreadable(space).filter((fault) => /[A-Z]/.test(fault))).toEqual([]);
});

test('turned dates have room at both ends of their axis, however wide the chart is', () => {
  const days = Array.from({ length: 40 }, (_, index) => 45_300 + index);
  const own =
    '<c:numFmt formatCode="dd/mm/yyyy" sourceLinked="0"/><c:majorTickMark val="out"/><c:minorTickMark val="none"/><c:tickLblPos val="nextTo"/><c:txPr><a:bodyPr rot="-2700000"/><a:p/></c:txPr>';
  // Categories are written as texts first and then turned into numbers, as a date axis needs them.
  // The last pattern has no g flag, so one axis gets the turned labels: the first in the text
  // whose marks match.
  const text = chartText({
    kind: 'lineChart',
    series: [{ values: days.map((day) => day % 7), categories: days.map(String) }],
    axes: [
      ['dateAx', 'b'],
      ['valAx', 'l'],
    ],
  })
    .replaceAll('strLit', 'numLit')
    .replace(/<c:majorTickMark.*?<c:tickLblPos[^>]*>/, own);
  // Different widths leave different numbers of dates on the axis, so the labels at its ends fall
  // differently each time.
  const found = [40, 50, 60, 75, 90, 110, 130, 160].map((extX) => {
    const space = chartOf(text);
    space.setTransformParams(0, 0, extX, 60, 0, false, false);
    space.recalculate();
    return [extX, ...unreadable(space)];
  });
  expect(found.filter(([, fault]) => fault)).toEqual([]);
});

test('a name is cut though nobody can tell how high its room is, as in a chart whose rows are hidden', () => {
  const name = new ChartText(new ChartTextStyle(open(Kind.barNormal, 'few')), 'Name');
  // With a width of 5, some letters may stay before the cut, so the test asks for the sign and not
  // for the whole text.
  expect(name.within(5, Number.NaN).txBody.content.GetText()).toContain('…');
});

describe('a style changes how a chart looks, not what kind it is', () => {
  it.each(kinds)('%s', (_name, type) => {
    const space = open(type, 'few');
    const before = space.getChartType();
    // What tells kinds of line and scatter charts apart: the symbol of each series, and whether
    // its line is hidden.
    const hidden = (): unknown =>
      space
        .getAllSeries()
        .map((series) => [
          (series as { marker?: { symbol: number | null } | null }).marker?.symbol ?? null,
          series.spPr?.ln?.isNoFillLine(),
        ]);
    const looks = hidden();
    // The styles are applied one after another to the same chart, so whatever one leaves behind
    // meets the next.
    for (const row of g_oChartStyles[type]!) {
      space.applyChartStyleByIds(row);
      expect(space.getChartType()).toBe(before);
      if (before !== Kind.barNormal) expect(space.chartStyle!.id).toBe(row[0]);
    }
    space.applyChartStyleByIds(g_oChartStyles[type]![0]!);
    // Back at the first style, symbols and hidden lines must be as they were before any was
    // applied.
    expect(hidden()).toEqual(looks);
  });
});
