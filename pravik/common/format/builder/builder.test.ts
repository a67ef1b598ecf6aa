/*
 * Checks the builders that scripts call on charts and fills, with light fakes for the chart
 * classes. A fake part turns a setter call into a plain property, so the expectations read the
 * state that the builders left behind. Before each test the fakes are put into `KweFormat`, which
 * is the same object as `chartClasses`, so the builders construct them. `chartOf` then wires one
 * series and one axis into a chart space, and its object type decides whether the pie rules apply.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import '../../index.ts';
import '../../../word/index.ts';
import { c_oKweChartLegendShowSettings } from '../../base/codes/charts.ts';
import {
  historyitem_type_BarChart,
  historyitem_type_LineChart,
  historyitem_type_PieChart,
} from '../../base/codes/objectTypes.ts';
import { KweFormat, KweWord } from '../../base/namespaces.ts';
import type { CSchemeColor } from '../colors/colorKinds.ts';
import type { Axis, ChartSpace, TextPart, TypedChart } from './chartParts.ts';
import {
  builder_CreateChartTitle,
  builder_GetTickMark,
  builder_SetChartAxisLabelsPos,
  builder_SetChartLegendPos,
  builder_SetChartVertAxisTitle,
  builder_SetObjectFontSize,
  builder_SetShowDataLabels,
  builder_SetShowPointDataLabel,
} from './charts.ts';
import { builder_CreateBlipFill, builder_CreateSchemeColor } from './shapes.ts';

/** A part of a chart that takes whatever is set: `setShowVal(true)` becomes `showVal: true`. What is not set is null. */
class Part {
  [name: string]: unknown;
}
/**
 * This sits behind `Part.prototype`, so the trap runs just for names that neither the object nor
 * its class has. `part` is the receiver, that is the object the name was read from. Names of
 * `Object.prototype` and symbols pass through, which printing and comparing need.
 */
const setters = new Proxy(Object.prototype, {
  get(target, name, part: Part) {
    if (typeof name !== 'string' || name in target) return Reflect.get(target, name);
    if (!/^set[A-Z]/.test(name)) return null;
    return (value: unknown) => {
      // `setDLbls` writes `dLbls`, and `setDelete` writes `delete`, not the `bDelete` that the
      // builders read. The value becomes an own property, so later reads of it no longer reach the
      // trap.
      part[name[3]!.toLowerCase() + name.slice(4)] = value;
    };
  },
});
// The `prototype` of a class cannot be replaced, so the object behind it is swapped instead.
// `Labels` gets the setters the same way, through `Part`.
Object.setPrototypeOf(Part.prototype, setters);

/**
 * The list and its methods must be real members: by the trap they would read as null, and calling
 * them would throw.
 */
class Labels extends Part {
  dLbl: Part[] = [];
  createDuplicate = () => Object.assign(new Labels(), this, { dLbl: [] });
  findDLblByIdx = (index: number) => this.dLbl.find(({ idx }) => idx === index);
  addDLbl = (label: Part) => this.dLbl.push(label);
}

const body = () => {
  // The paragraph settings are the real class because the font size builder calls `Copy` on them.
  // The mocks are new for each body, so calls counted in one do not show in another.
  const paragraph = { Pr: new KweWord.CParaPr(), SetParagraphPr: vi.fn() };
  return Object.assign(new Part(), {
    content: { Content: [paragraph], SetApplyToAll: vi.fn(), AddToParagraph: vi.fn() },
  });
};

beforeEach(() => {
  const CreateTextBodyFromString = (text: string) => Object.assign(body(), { text });
  const classes = { CTitle: Part, CChartText: Part, CScaling: Part, CLegend: Part, CDLbls: Labels, CDLbl: Part };
  Object.assign(KweFormat, classes, { CreateTextBodyFromString });
});

function chartOf(type: number) {
  const axis = new Part();
  const series = new Part();
  // `dLbls`, `legend` and `title` are not given here and so read as null, which the builders take
  // as absent.
  const typed = Object.assign(new Part(), { series: [series], getObjectType: () => type });
  const plotArea = { charts: [typed], getVerticalAxis: () => axis, getHorizontalAxis: () => null };
  const chart = Object.assign(new Part(), { plotArea });
  return { axis, series, typed, chart, space: { chart, getDrawingDocument: () => ({}) } as unknown as ChartSpace };
}

test('colours and picture fills by name', () => {
  // `Accent1` shows that case counts, and `toString` that a name inherited by every object is not
  // taken for a colour. Both are expected to give 16, as `phClr` and `hlink` do.
  const names = ['accent1', 'bg2', 'lt1', 'tx1', 'tx2', 'phClr', 'hlink', 'Accent1', 'toString'];
  expect(names.map((name) => (builder_CreateSchemeColor(name).color as CSchemeColor).id)).toEqual([
    0, 7, 12, 15, 16, 16, 16, 16, 16,
  ]);
  const kinds = ['tile', 'stretch', ''].map((kind) => builder_CreateBlipFill('a', kind).fill);
  expect(kinds).toMatchObject([
    { RasterImageId: 'a', tile: {}, stretch: undefined },
    { tile: undefined, stretch: {} },
    { tile: undefined, stretch: undefined },
  ]);
});

test('titles are made of texts, and an empty one takes the title away', () => {
  expect(builder_CreateChartTitle('', 10, true, {})).toBeNull();
  const title = builder_CreateChartTitle('Sales', 10, true, {}) as unknown as { tx: { rich: ReturnType<typeof body> } };
  const { SetApplyToAll, AddToParagraph } = title.tx.rich.content;
  // The mode has to be on while the text properties are added and off again afterwards.
  expect(SetApplyToAll.mock.calls).toEqual([[true], [false]]);
  expect(AddToParagraph.mock.calls[0]![0].Value).toMatchObject({ FontSize: 10, Bold: true });
  const { axis, space } = chartOf(historyitem_type_BarChart);
  builder_SetChartVertAxisTitle(space, 'Euro');
  expect(axis.title).toMatchObject({ overlay: false, txPr: { bodyPr: { lIns: undefined } } });
  builder_SetChartVertAxisTitle(space, '');
  expect(axis.title).toBeNull();
});

test('a legend comes, moves and goes by the name of its place', () => {
  const { chart, space } = chartOf(historyitem_type_BarChart);
  // An unknown name returns before a legend is made, so none appears.
  builder_SetChartLegendPos(space, 'nowhere');
  expect(chart.legend).toBeNull();
  builder_SetChartLegendPos(space, 'bottom');
  expect(chart.legend).toMatchObject({ legendPos: c_oKweChartLegendShowSettings.bottom, overlay: false });
  // A layout stands for a place the legend was dragged to. Moving to the top has to clear it, or
  // the named place would not be seen.
  Object.assign(chart.legend as Part, { layout: {} });
  builder_SetChartLegendPos(space, 'top');
  expect(chart.legend).toMatchObject({ legendPos: c_oKweChartLegendShowSettings.top, layout: null });
  builder_SetChartLegendPos(space, 'none');
  expect(chart.legend).toBeNull();
});

test('labels of a point, and of a whole chart', () => {
  const { series, typed, space } = chartOf(historyitem_type_PieChart);
  builder_SetShowPointDataLabel(space, 0, 2, false, false, true, true);
  // Neither the series nor the chart had labels, so the series starts with nothing shown and point
  // 2 alone gets the value and the percentage.
  const { dLbl: points, ...settings } = series.dLbls as Labels;
  expect(settings).toMatchObject({ separator: ',', showVal: false, showPercent: false });
  expect(points).toMatchObject([{ idx: 2, showVal: true, showPercent: true }]);
  Object.assign(series.dLbls as Labels, { bDelete: true });
  builder_SetShowDataLabels(space, true, false, false, false);
  // Series and point settings hide those of the chart, so the chart-wide call must overwrite them
  // too.
  for (const one of [series.dLbls, ...points]) expect(one).toMatchObject({ showSerName: true, showVal: false });
  expect((series.dLbls as Labels).delete).toBeNull();
  Object.assign(series.dLbls as Labels, { delete: true });
  // `bDelete` is still true, as the fake setter writes `delete`. Adding point 1 therefore first
  // resets the labels of the series, and `showSerName` goes from true to false.
  builder_SetShowPointDataLabel(space, 0, 1, false, false, true, false);
  expect(series.dLbls, 'labels of which one is seen again').toMatchObject({ delete: null, showSerName: false });
  const before = typed.dLbls;
  builder_SetShowDataLabels(space, false, false, false, false);
  // For a pie with nothing to show, the old labels are dropped and new ones made.
  expect(typed.dLbls).not.toBe(before);
  expect(typed.dLbls).toMatchObject({ showSerName: false, showPercent: false });

  const bars = chartOf(historyitem_type_BarChart);
  builder_SetShowDataLabels(bars.space, true, false, false, true);
  const kept = bars.typed.dLbls as Labels;
  builder_SetShowDataLabels(bars.space, false, false, false, false);
  // Bars keep the same labels object. Its `showPercent` stays null although true was asked for,
  // because that setter is called for pies and doughnuts only.
  expect([bars.typed.dLbls === kept, kept.showSerName, kept.showPercent]).toEqual([true, false, null]);
});

test('labels reach all kinds of a chart that has bars and lines', () => {
  const [bars, lines] = [chartOf(historyitem_type_BarChart), chartOf(historyitem_type_LineChart)];
  (bars.space.chart.plotArea.charts as TypedChart[]).push(lines.typed as unknown as TypedChart);
  // Series are counted through all charts in turn: index 0 is the series of the bars, index 1 that
  // of the lines.
  builder_SetShowPointDataLabel(bars.space, 1, 2, true, false, false, false);
  expect([bars.series.dLbls, (lines.series.dLbls as Labels).dLbl.length]).toEqual([null, 1]);
  builder_SetShowDataLabels(bars.space, false, false, true, false);
  for (const { typed } of [bars, lines]) expect(typed.dLbls).toMatchObject({ showVal: true });
});

test('font sizes, label positions and tick marks', () => {
  const txPr = body();
  builder_SetObjectFontSize({ txPr } as unknown as TextPart, 14, {});
  expect(txPr.content.Content[0]!.SetParagraphPr.mock.calls[0]![0].DefaultRunPr.FontSize).toBe(14);
  const setTickLblPos = vi.fn();
  builder_SetChartAxisLabelsPos({ setTickLblPos } as unknown as Axis, 'nextTo');
  builder_SetChartAxisLabelsPos({ setTickLblPos } as unknown as Axis, 'next');
  builder_SetChartAxisLabelsPos({} as Axis, 'low');
  // Of the three calls one gets through: `next` is no known name, and the last axis has no such
  // setter.
  expect(setTickLblPos).toHaveBeenCalledTimes(1);
  expect(['cross', 'out', 'x'].map(builder_GetTickMark)).toEqual([0, 3, undefined]);
});
