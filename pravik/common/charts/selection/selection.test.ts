/*
 * Checks by pointer and keyboard how parts of a chart are selected, formatted, moved, written into
 * and deleted. The tests go through a sheet's drawing controller and then look at three things:
 * the selected part, the layout in chartObj, and the XML that textsOf makes of the model. Click
 * points are taken from the marks of the current layout, so they follow the chart when it is laid
 * out again. The order of clicks matters, because what a click selects depends on what is selected
 * already. A font pack is loaded once, and history is set up before each test.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import '../../index.ts';
import '../../../word/index.ts';
import { openGround } from '../../../../tests/drawingGround.ts';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { c_oKweFill } from '../../base/codes/drawing.ts';
import { History } from '../../base/globals.ts';
import { kwe_CFillSolid, kwe_CShapeFill } from '../../format/interface/fills.ts';
import { kwe_CColor } from '../../format/interface/kwe_CColor.ts';
import { kwe_CShapeProperty } from '../../format/interface/shapeProperties.ts';
import { CTextFormattingPasteData } from '../../formatting/text/CTextFormattingPasteData.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { ParaTextPr } from '../../formatting/text/ParaTextPr.ts';
import type { CHistory } from '../../history/CHistory.ts';
import { SheetDrawingsController } from '../../interaction/sheet/SheetDrawingsController.ts';
import { CDLbl } from '../model/texts.ts';
import { chartOf, textsOf } from '../testing/chartFiles.ts';
import { type ChartText, chartText } from '../testing/chartTexts.ts';
import {
  AxisPart,
  type ChartPart,
  JointPart,
  LabelPart,
  LegendEntryPart,
  LegendPart,
  PointPart,
  SeriesPart,
  TitlePart,
  TrendlineLabelPart,
  TrendlinePart,
} from './ChartPart.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const series = [
  { name: 'North', values: [4, 8, 6], categories: ['a', 'b', 'c'] },
  { name: 'South', values: [3, 5, 7] },
];
const Escape = 27;
const Delete = 46;

/** A chart of 120 by 80 mm at the corner of a sheet, already selected. */
function open(chart: Partial<ChartText> = {}) {
  // The test's own settings are spread last, so they win over the defaults. A key given as
  // undefined wins as well: that is how a test gets a chart without title or legend.
  const space = chartOf(chartText({ kind: 'barChart', series, title: 'Sales', legend: 'b', ...chart }));
  space.setTransformParams(0, 0, 120, 80, 0, false, false);
  const ground = openGround(SheetDrawingsController, [space]);
  const { controller } = ground;
  controller.selectAll();
  // Gives the middle of the part's first box. The layout is read at the time of the call, so a
  // point taken before a change may no longer fit after it. A part that has no box, such as a
  // line, makes this throw; tests of lines read the points of the marks instead.
  const middleOf = (part: ChartPart): readonly [number, number] => {
    const { x, y, w, h } = space.chartObj!.picture.marksOf(part).boxes[0]!;
    return [x + w / 2, y + h / 2];
  };
  const click = (point: readonly [number, number]): void => ground.drag([point]);
  const press = (keyCode: number): boolean => controller.onKeyDown({ keyCode } as never);
  // With nothing selected this gives the empty value itself; otherwise the class of the part and
  // its index, where -1 stands for a part that is not one of a numbered row.
  const selected = (): unknown => {
    const part = space.parts.selected;
    return part && [part.constructor.name, part.index];
  };
  return { ...ground, space, middleOf, click, press, selected, text: () => textsOf(space)[0]! };
}

const red = Object.assign(new kwe_CShapeProperty(), {
  fill: Object.assign(new kwe_CShapeFill(), {
    type: c_oKweFill.FILL_TYPE_SOLID,
    fill: Object.assign(new kwe_CFillSolid(), { color: new kwe_CColor(255, 0, 0) }),
  }),
});

test('a click selects a series, the next one a point of it; fills are for that, and Escape goes back', () => {
  const { controller, space, middleOf, click, press, selected, steps, text } = open();
  const [north] = space.getAllSeries();
  const bar = middleOf(new PointPart(north!, 1));
  click(bar);
  expect(selected()).toEqual(['SeriesPart', -1]);
  // The same place is clicked again: only with the series already selected does the click reach
  // the single bar.
  click(bar);
  expect(selected()).toEqual(['PointPart', 1]);
  controller.setGraphicObjectProps(red);
  // Filling the point has to be one step of history, so that one undo takes it back.
  expect(steps.length).toBe(1);
  expect(text()).toMatch(/<c:dPt><c:idx val="1"\/>.*?FF0000.*?<\/c:dPt>/);
  press(Escape);
  // Escape went from the point to its series, so this fill is for the whole series and must also
  // replace the red that point 1 had for itself.
  controller.setGraphicObjectProps(red);
  expect(text(), 'what a point had for itself gives way').not.toMatch(/<c:dPt>.*?FF0000.*?<\/c:dPt>/);
  expect(text()).toMatch(/North.*?FF0000/);
  // The elements are worked out from left to right, so the key is pressed before the selection is
  // read. Escape on a series leaves no part selected, while the chart itself stays selected.
  expect([press(Escape), selected(), controller.selectedObjects.length]).toEqual([true, null, 1]);
});

test('Delete takes away what is selected in a chart, but not its last series', () => {
  const { drawings, space, middleOf, click, press, text } = open();
  // There is a single click here, so it selects the whole series or legend even though the part
  // handed over is a point or an entry. The part only tells where to click.
  const remove = (part: ChartPart): void => {
    click(middleOf(part));
    press(Delete);
  };
  const [north, south] = space.getAllSeries();
  remove(new PointPart(north!, 0));
  expect(text()).not.toContain('North');
  remove(new PointPart(south!, 0));
  // The last series stays, and the key must not fall through to the chart either: the sheet still
  // has its one drawing.
  expect([text().includes('South'), drawings.length]).toEqual([true, 1]);
  // South is still selected after the refused deletion; Escape lets go of it before the legend is
  // clicked.
  press(Escape);
  remove(new LegendEntryPart(space.chart!, 0));
  expect(text()).not.toContain('<c:legend>');
  History.Undo?.();
  expect(text()).toContain('<c:legend>');
});

test('typing on a selected title takes its place, in the text that is drawn', () => {
  const { controller, space, middleOf, click, press, selected, getTarget } = open();
  click(middleOf(new TitlePart(space.chart!)));
  expect(selected()).toEqual(['TitlePart', -1]);
  controller.enterText([0x41, 0x42]);
  // This compares identity, not equal text: the content being written in must be the very object
  // that the title holds, or the drawn title would not follow the typing.
  expect(space.chart!.title!.tx!.rich!.content).toBe(getTarget());
  // The letters replace the whole of Sales instead of being added to it, since the title was
  // selected as a part and not yet open for writing.
  expect(getTarget()!.GetText().trim()).toBe('AB');
  // While people write, the others stay where they are, as long as they have room.
  const isKept = (...codePoints: number[]): boolean => {
    // The layout is settled first, so that a new chartObj afterwards can only come from the
    // letters entered in between.
    space.recalculate();
    const before = space.chartObj;
    controller.enterText(codePoints);
    space.refreshRecalcData2();
    space.recalculate();
    return space.chartObj === before;
  };
  // One more letter fits, so the layout object is kept. The second text has 90 characters, a space
  // at every third place and 60 letters D between them, which needs more room than the title had
  // and forces a new layout.
  expect([isKept(0x43), isKept(...Array.from({ length: 90 }, (_, at) => (at % 3 ? 0x44 : 0x20)))]).toEqual([
    true,
    false,
  ]);
  // The first Escape only ends the writing: the title stays selected as a part.
  press(Escape);
  expect([getTarget(), selected()]).toEqual([null, ['TitlePart', -1]]);
});

test('a title that is dragged stays where it was let go', () => {
  const { drag, space, middleOf, click } = open();
  const [x, y] = middleOf(new TitlePart(space.chart!));
  // The title is selected first, so that the drag acts on a part that is already selected.
  click([x, y]);
  const before = space.chartObj!.places.get(space.chart!.title!)!;
  drag([
    [x, y],
    [x - 20, y + 10],
    [x - 20, y + 10],
  ]);
  // The place is looked up anew, because the drag may have replaced the layout. Differences are
  // rounded to whole millimetres: 20 to the left and 10 down.
  const after = space.chartObj!.places.get(space.chart!.title!)!;
  expect([after.x - before.x, after.y - before.y].map(Math.round)).toEqual([-20, 10]);
});

test('the equation of a trend line is written anew, moved and taken away', () => {
  // Only the equation is switched on, not the R squared value, so the label holds nothing else.
  const own = '<c:trendline><c:trendlineType val="linear"/><c:dispRSqr val="0"/><c:dispEq val="1"/></c:trendline>';
  const { controller, drag, press, selected, space, middleOf, click, text } = open({
    series: [{ values: [1, 3, 9], own }],
  });
  const [line] = space.getAllSeries()[0]!.trendlines;
  // A mark at each point of the curve would hide it.
  expect(space.chartObj!.picture.marksOf(new TrendlinePart(line!)).points.length).toBeLessThan(40);
  const [x, y] = middleOf(new TrendlineLabelPart(line!));
  click([x, y]);
  expect(selected()).toEqual(['TrendlineLabelPart', -1]);
  drag([
    [x, y],
    [x - 20, y + 10],
    [x - 20, y + 10],
  ]);
  expect(middleOf(new TrendlineLabelPart(line!)).map(Math.round)).toEqual([x - 20, y + 10].map(Math.round));
  // Typing replaces the computed equation by fixed text, which then has to appear in the label's
  // own element.
  controller.enterText([0x41]);
  expect(text()).toMatch(/<c:trendlineLbl>.*<a:t>A<\/a:t>/);
  // Escape ends the writing first, as with the title, so that Delete falls on the label and not on
  // a letter in it.
  press(Escape);
  press(Delete);
  expect(text()).not.toContain('<c:trendlineLbl>');
});

test('letters are formatted in the selected part, or in all of the chart', () => {
  const { controller, space, middleOf, click, press } = open();
  const bold = (): void => {
    const textPr = new CTextPr();
    textPr.Bold = true;
    controller.changeDrawings(0, () => void controller.paragraphAdd(new ParaTextPr(textPr)));
  };
  const [axis] = space.chart!.plotArea!.axId;
  click(middleOf(new AxisPart(axis!)));
  bold();
  // Reads what the part itself holds as the default for its letters. Undefined means that it says
  // nothing of its own, which differs from an explicit false.
  const look = (part: { txPr: typeof space.txPr }): unknown =>
    part.txPr?.content.GetFirstParagraph()?.Pr.DefaultRunPr?.Bold;
  // The axis alone became bold; the chart's own text settings are untouched, and the controller
  // reports the look of the selected part.
  expect([look(axis!), look(space), controller.getParagraphTextPr()?.Bold]).toEqual([true, undefined, true]);
  click(middleOf(new LegendPart(space.chart!)));
  bold();
  expect([look(space), controller.getParagraphTextPr()?.Bold]).toEqual([undefined, true]);
  // With the legend let go, no part is selected, so the next change goes to the text settings of
  // the whole chart.
  press(Escape);
  bold();
  expect(look(space)).toBe(true);
  const italic = Object.assign(new CTextPr(), { Italic: true });
  controller.changeDrawings(0, () => {
    controller.commandTexts('PasteFormatting', new CTextFormattingPasteData(italic));
  });
  const isItalic = (part: { txPr: typeof space.txPr } | null): unknown =>
    part?.txPr?.content.GetFirstParagraph()?.Pr.DefaultRunPr?.Italic;
  // Pasted formatting arrives at the title, but is not written into the axis that was made bold
  // before.
  expect([isItalic(space.chart!.title), isItalic(axis!)]).toEqual([true, undefined]);
});

test('all letters look as before once their new look is taken back', () => {
  const { controller, space } = open({ title: undefined, legend: undefined });
  const show = (Italic: boolean): void => {
    const look = new ParaTextPr(Object.assign(new CTextPr(), { Italic }));
    controller.changeDrawings(0, () => void controller.paragraphAdd(look));
  };
  // Laying out again before reading matters: the look must come from the model as it is now, not
  // from what was worked out before the undo.
  const isShown = (): boolean | undefined => {
    space.recalculate();
    return controller.getParagraphTextPr()?.Italic;
  };
  // An explicit false comes first, so that undoing the second change has a definite value to
  // return to instead of undefined.
  show(false);
  show(true);
  expect(isShown()).toBe(true);
  const history = History as CHistory;
  // Undo runs first, as an argument, and its result tells Get_RecalcData what has to be worked out
  // again.
  history.Get_RecalcData(null, history.Undo());
  expect(isShown()).toBe(false);
});

test('larger letters are larger in a title, too, whose size nobody has set', () => {
  // A blank is enough for a title element to be written; without a title the chart would be marked
  // as having it deleted. Taking the text away next leaves a title with no run that could hold a
  // size.
  const { controller, space } = open({ title: ' ' });
  space.chart!.title!.setTx(null);
  space.recalculate();
  const heightOf = (): number => space.chartObj!.places.get(space.chart!.title!)!.h;
  const before = heightOf();
  controller.changeDrawings(0, () => space.parts.changeFontSize(true));
  space.recalculate();
  expect(heightOf()).toBeGreaterThan(before);
});

test('lines have no fill, and a finger need not touch them exactly', () => {
  const { controller, space, click, selected } = open({ kind: 'lineChart' });
  const [north] = space.getAllSeries();
  const { picture } = space.chartObj!;
  // A line is described by the points it runs through, not by boxes.
  const { points } = picture.marksOf(new SeriesPart(north!));
  const [[x1, y1], [x2, y2]] = points as [[number, number], [number, number]];
  // Halfway between the first two points and 0.7 mm below the line, so the hit depends on some
  // reach around it.
  click([(x1 + x2) / 2, (y1 + y2) / 2 + 0.7]);
  expect(selected()).toEqual(['SeriesPart', -1]);
  expect(controller.getDrawingProps().ShapeProperties?.canFill).toBe(false);
});

test('what joins the prices of a day is selected, filled and taken away', () => {
  const { controller, space, middleOf, click, press, selected, text } = open({
    kind: 'stockChart',
    legend: '',
    series: [
      { name: 'Open', values: [4, 8, 2] },
      { name: 'High', values: [9, 9, 9] },
      { name: 'Low', values: [1, 1, 1] },
      { name: 'Close', values: [7, 3, 6] },
    ].map((one) => ({
      ...one,
      own: '<c:spPr><a:ln><a:noFill/></a:ln></c:spPr><c:marker><c:symbol val="none"/></c:marker>',
    })),
    behind: '<c:hiLowLines/><c:upDownBars><c:gapWidth val="150"/><c:upBars/><c:downBars/></c:upDownBars>',
  });
  // The four series get neither lines nor markers, which leaves the bars and the high-low lines as
  // what can be seen and clicked.
  const [stock] = space.chart!.plotArea!.charts;
  const frames = (kind: 'upBars' | 'downBars'): number =>
    space.chartObj!.picture.marksOf(new JointPart(stock!, kind)).boxes.length;
  // A day counts as up when it closes above its opening: 4 to 7 and 2 to 6 are up, 8 to 3 is down.
  // That makes two frames and one.
  expect([frames('upBars'), frames('downBars')]).toEqual([2, 1]);
  click(middleOf(new JointPart(stock!, 'downBars')));
  // The index of a joint tells its kind, here 4 for the down bars and further below 0 for the
  // high-low lines.
  expect(selected()).toEqual(['JointPart', 4]);
  controller.setGraphicObjectProps(red);
  expect(text()).toMatch(/<c:downBars>.*?FF0000.*?<\/c:downBars>/);
  expect(text()).not.toMatch(/<c:upBars>.*?FF0000.*?<\/c:upBars>/);
  press(Delete);
  // Up and down bars share one element, so deleting the selected down bars removes both.
  expect(text()).not.toContain('upDownBars');
  const [[x, top], [, bottom]] = space.chartObj!.picture.marksOf(new JointPart(stock!, 'hiLowLines')).points as [
    [number, number],
    [number, number],
  ];
  // The middle of a line from 9 to 1 is at 5, which lies between opening and closing on each of
  // the three days. The click can reach the line there only because the bars are gone.
  click([x, (top + bottom) / 2]);
  expect(selected()).toEqual(['JointPart', 0]);
  expect(controller.getDrawingProps().ShapeProperties?.canFill).toBe(false);
});

test('the label of a slice counts from its place outside, and stays where it is let go', () => {
  const layout = '<c:layout><c:manualLayout><c:x val="0.1"/><c:y val="0.05"/></c:manualLayout></c:layout>';
  const shown = '<c:showVal val="1"/><c:showCatName val="0"/><c:showPercent val="0"/>';
  // The empty list of axes is kept as it is, so no default axes are written for the pie. The place
  // is given both for label 0 and for the labels of the series.
  const pie = (place: string, own = '') =>
    open({
      kind: 'pieChart',
      axes: [],
      legend: '',
      series: [
        {
          values: [3, 5],
          own: `<c:dLbls><c:dLbl><c:idx val="0"/>${own}<c:dLblPos val="${place}"/>${shown}</c:dLbl><c:dLblPos val="${place}"/>${shown}</c:dLbls>`,
        },
      ],
    });
  const placeOf = ({ middleOf, space }: ReturnType<typeof open>): readonly [number, number] =>
    middleOf(new LabelPart(space.getAllSeries()[0]!, 0, new CDLbl(), [0, 0]));
  const [outside, moved] = [placeOf(pie('outEnd')), placeOf(pie('bestFit', layout))];
  // The layout counts in shares of the chart: 0.1 of 120 mm is 12, and 0.05 of 80 mm is 4. The
  // offset starts from the outside end, although the moved label asks for the best fit.
  expect([moved[0] - outside[0], moved[1] - outside[1]].map(Math.round)).toEqual([12, 4]);
  const inside = pie('bestFit');
  const [x, y] = placeOf(inside);
  // Two clicks, as for a single point of a series, come before the drag.
  inside.click([x, y]);
  inside.click([x, y]);
  inside.drag([
    [x, y],
    [x + 9, y - 7],
    [x + 9, y - 7],
  ]);
  // A label without a manual layout gets one from the drag, and the conversion there and back must
  // end where the pointer let go.
  expect(placeOf(inside).map(Math.round)).toEqual([x + 9, y - 7].map(Math.round));
});
