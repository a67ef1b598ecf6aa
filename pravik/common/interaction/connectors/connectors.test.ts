/*
 * Checks connectors by the calls that pointer, keys and commands lead to: first the routes between
 * two sides, then joints that are made, followed, freed and brought back by undo. Most tests start
 * from `open()`, with two boxes and a loose connector whose ends already lie on their sites, and
 * join it by tiny drags. Places are compared as text in whole millimetres. A drag recalculates the
 * slide after its release; after other changes, a test does so itself where it needs new places.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../../tests/openedSlide.ts';
import { text_fit_Auto } from '../../base/codes/binary/presentationBinary.ts';
import { kwe_CImgProperty } from '../../format/interface/drawingProperties.ts';
import { type CardDirection, jointOf } from '../../shapes/connectors/connectionParams.ts';
import { endsOf, isThere, joinedSite } from '../../shapes/connectors/followJoints.ts';
import { routeConnector } from '../../shapes/connectors/routeConnector.ts';
import { CreateGeometry } from '../../shapes/geometry/presets.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';

beforeAll(useFontPack);

/**
 * Points in a millimetre, about 2.835: boxes are given their place in points, while the page is
 * measured in millimetres.
 */
const mm = 72 / 25.4;
/** The corners of the line that a shape shows, on the page. */
function cornersOf(drawing: CGraphicObjectBase): string {
  const points: string[] = [];
  const point = (x: number, y: number): void => {
    const [px, py] = [drawing.transform.TransformPointX(x, y), drawing.transform.TransformPointY(x, y)];
    // Whole millimetres keep the expected texts short, but differences of less than half a
    // millimetre can go unseen.
    points.push([px, py].map((value) => Math.round(value) + 0).join(' '));
  };
  // Stands in for a painter: only starts and straight lines are noted, so a curve would leave no
  // corner in the text.
  drawing.check_bounds({ _s() {}, _z() {}, _e() {}, _m: point, _l: point, _c() {}, _c2() {} } as never);
  return points.join(', ');
}

/**
 * Makes a joined end by hand. The direction leads out of the box, with y growing downwards: 0 is
 * up, 2 right, 4 down and 6 left. For (0, 0, 2) the box reaches from -10 to 0 across and from -5
 * to 5 down, with the site on its right side.
 */
const end = (x: number, y: number, dir: CardDirection) => {
  const [dx, dy] = { 0: [0, 5], 2: [-5, 0], 4: [0, -5], 6: [5, 0] }[dir] as [number, number];
  // The site lies in the middle of a side of a box of 10 by 10.
  const bounds = { left: x + dx - 5, top: y + dy - 5, right: x + dx + 5, bottom: y + dy + 5 };
  return { x, y, dir, bounds };
};

// Where a way has to go around a box, it keeps 6 away from it: 46 is 6 beyond the side at 40, and
// 26 is 6 below the one at 20. In the last row, 18 is 17.5 rounded, the middle between the box
// sides at 0 and 35.
test.each<[string, Parameters<typeof end>, Parameters<typeof end>, string]>([
  ['two sides that face each other', [0, 0, 2], [40, 20, 6], '0 0, 20 0, 20 20, 40 20'],
  ['the same, one below the other', [0, 0, 4], [-20, 40, 0], '0 0, 0 20, -20 20, -20 40'],
  ['around a corner', [0, 0, 2], [40, 20, 0], '0 0, 40 0, 40 20'],
  ['to the left and up', [0, 0, 6], [-40, -20, 4], '0 0, -40 0, -40 -20'],
  ['sides that look the same way', [0, 0, 2], [40, 20, 2], '0 0, 46 0, 46 20, 40 20'],
  ['sides that look away from each other', [0, 0, 6], [40, 30, 2], '0 0, -6 0, -6 15, 46 15, 46 30, 40 30'],
  ['from above into a lower side', [0, 0, 2], [40, 20, 4], '0 0, 18 0, 18 26, 40 26, 40 20'],
])('a bent connector finds its way: %s', (_name, start, target, expected) => {
  // The same preset is asked for in each row, but the one that comes back is applied, since the
  // ways have from three to six corners.
  const { frame, preset, adjustments } = routeConnector(end(...start), end(...target), 'bentConnector3');
  const slide = openSlide(box(p('a')));
  const shape = slide.Slides[0]!.cSld.spTree[0] as CShape;
  const geometry = CreateGeometry(preset);
  // Adjustments come in order and are named from 1: the value at index 0 goes to adj1.
  for (const [index, value] of adjustments.entries()) geometry.setAdjValue(`adj${index + 1}`, String(value));
  shape.spPr!.setGeometry(geometry);
  // The route is drawn in its own frame, so its turn and mirroring must be applied too before the
  // corners come out on the page.
  shape.setTransformParams(frame.x, frame.y, frame.extX, frame.extY, frame.rot, frame.flipH, frame.flipV);
  shape.recalculate();
  expect(cornersOf(shape)).toBe(expected);
});

/**
 * The first box covers 10 to 30 across and 0 to 10 down, the second 60 to 80 and 50 to 60. A
 * placeholder is given to the first one only.
 */
function open(placeholder = '') {
  const at = (x: number, y: number, placeholder = '') =>
    box(p('a'), { place: [x * mm, y * mm, 20 * mm, 10 * mm], placeholder });
  // A millimetre has 36000 units here, so the line runs from (30, 5) to (60, 55): the middle of
  // the first box's right side and of the second one's left side. It names no joints yet.
  const line = `<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="9" name="c"/><p:cNvCxnSpPr/><p:nvPr/></p:nvCxnSpPr><p:spPr><a:xfrm><a:off x="${36e3 * 30}" y="${36e3 * 5}"/><a:ext cx="${36e3 * 30}" cy="${36e3 * 50}"/></a:xfrm><a:prstGeom prst="straightConnector1"/><a:ln w="12700"><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></a:ln></p:spPr></p:cxnSp>`;
  const presentation = openSlide(at(10, 0, placeholder) + at(60, 50) + line);
  const controller = presentation.getGraphicController(0)!;
  const [first, second, connector] = presentation.Slides[0]!.cSld.spTree as CShape[];
  const event = { ShiftKey: false, CtrlKey: false, IsLocked: true, ClickCount: 1 } as CMouseEventHandler;
  const drag = (x: number, y: number, toX: number, toY: number): void => {
    controller.onMouseDown(event, x, y, 0);
    controller.onMouseMove(event, toX, toY, 0);
    controller.onMouseUp(event, toX, toY, 0);
    for (const drawing of presentation.Slides[0]!.cSld.spTree) drawing.recalculate();
  };
  const joints = (): (string | undefined)[] =>
    (['stCnx', 'endCnx'] as const).map((one) => {
      const joint = jointOf(connector!, one);
      // Any id other than that of the first box reads as the second, so this tells the truth only
      // while these two are what is joined.
      return joint ? `${joint.id === first!.Id ? 'first' : 'second'} ${joint.site}` : undefined;
    });
  const joinEnds = (): void => {
    controller.selectObject(connector!, 0);
    // Each end moves by a fraction of a millimetre and stays in reach of the site it lies on. It
    // jumps back there and is joined, and the line keeps its place.
    drag(30, 5, 30.3, 5.2);
    drag(60, 55, 60.2, 54.9);
    controller.resetSelection();
    // Tests that call this go on with the first box selected.
    controller.selectObject(first!, 0);
  };
  return { presentation, controller, first: first!, second: second!, connector: connector!, drag, joints, joinEnds };
}

test('an end that is dropped on a site joins it, the connector follows, and lets go of what it leaves', () => {
  const { presentation, controller, first, connector, drag, joints, joinEnds } = open();
  joinEnds();
  expect(joints()).toEqual(['first 3', 'second 1']);
  expect(cornersOf(connector)).toBe('30 5, 60 55');

  // The box goes 10 to the right and 5 down, which takes its site from (30, 5) to (40, 10). The
  // other end stays at its own box.
  drag(15, 0, 25, 5);
  expect(cornersOf(connector)).toBe('40 10, 60 55');
  // One undo has to bring back both the box and the line that followed it.
  presentation.Document_Undo();
  for (const drawing of presentation.Slides[0]!.cSld.spTree) drawing.recalculate();
  expect(cornersOf(connector)).toBe('30 5, 60 55');

  controller.resetSelection();
  controller.selectObject(first, 0);
  controller.remove();
  // Only the end at the removed box is freed.
  expect(joints()).toEqual([undefined, 'second 1']);
  controller.selectObject(connector, 0);
  // Now the connector moves by itself, away from the box that stays, so its last joint goes as
  // well.
  controller.moveSelectedObjects(5, 5);
  expect(joints()).toEqual([undefined, undefined]);
});

test('each step of the arrow keys counts, also of those between two paintings', () => {
  const { controller, first } = open();
  controller.selectObject(first, 0);
  for (let step = 0; step < 3; step++) controller.moveSelectedObjects(5, 0);
  // From 10, three steps of 5 lead to 25. Nothing is recalculated in between: steps counted from
  // the last painted place would end at 15.
  expect(first.spPr!.xfrm!.offX).toBeCloseTo(25);
});

test('a connector follows what is typed, turned and mirrored, in the same step', () => {
  const { presentation, controller, connector, joinEnds } = open();
  joinEnds();
  const line = (): string => {
    for (const drawing of presentation.Slides[0]!.cSld.spTree) drawing.recalculate();
    return cornersOf(connector);
  };
  const settings = new kwe_CImgProperty();
  settings.put_Width(40);
  controller.setGraphicObjectProps(settings);
  // The box now reaches from 10 to 50, so the middle of its right side is at 50.
  expect(line()).toBe('50 5, 60 55');
  presentation.Document_Undo();
  expect(line()).toBe('30 5, 60 55');
  controller.turnDrawings(Math.PI / 2);
  // The box turns about its middle at (20, 5). Its site was 10 to the right of that and is now 10
  // below, at (20, 15).
  expect(line()).toBe('20 15, 60 55');
  presentation.Document_Undo();
  controller.flipDrawings(true);
  // Mirrored, the site of the right side lies on the left one, at 10.
  expect(line()).toBe('10 5, 60 55');
});

test('an end is joined only to a place that its shape has', () => {
  const line = (id: number, site: number): string =>
    `<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="${id}" name=""/><p:cNvCxnSpPr><a:stCxn id="2" idx="${site}"/></p:cNvCxnSpPr><p:nvPr/></p:nvCxnSpPr><p:spPr><a:prstGeom prst="line"><a:avLst/></a:prstGeom></p:spPr></p:cxnSp>`;
  const presentation = openSlide(box(p('a')) + line(7, 1) + line(8, 99) + line(9, 0xffffffff));
  const lines = presentation.Slides[0]!.cSld.spTree.slice(1);
  // The first index is kept, while the two that lie beyond the sites of the box are dropped on
  // opening.
  expect(lines.map((one) => one.getUniNvProps()!.nvUniSpPr!.stCnxIdx)).toEqual([1, undefined, undefined]);
});

test('a shape takes another outline: its connector goes on from the nearest place of that', () => {
  const { controller, first, connector, joints, joinEnds } = open();
  joinEnds();
  const [site] = joints();
  controller.changeDrawings(0, () => first.spPr!.setGeometry(CreateGeometry('ellipse')));
  // The ellipse also touches the middle of the right side, so the line stays where it was, but
  // that place has another number among its sites.
  expect([joints()[0] === site, cornersOf(connector)]).toEqual([false, '30 5, 60 55']);
});

test('slides of another format move a title and a box apart: their connector follows', () => {
  const { presentation, controller, connector, drag, joints } = open('<p:ph type="title"/>');
  controller.selectObject(connector, 0);
  drag(30, 5, 30.3, 5.2);
  drag(60, 55, 60.2, 54.9);
  const joined = joints();
  presentation.changeSlideSize({ Width: 400, Height: 190.5 });
  // The new places depend on how the slide is fitted, so each end is compared with its site
  // instead of with fixed numbers.
  const ends = (['stCnx', 'endCnx'] as const).map((end, at) =>
    isThere(joinedSite(connector, end)!, endsOf(connector)[at]!),
  );
  expect([joints(), ends]).toEqual([joined, [true, true]]);
});

test('a connector that is turned away lets go, and holds on where its boxes go along', () => {
  const { presentation, controller, connector, drag, joints } = open();
  controller.selectObject(connector, 0);
  drag(30, 5, 30.3, 5.2);
  drag(60, 55, 60.2, 54.9);
  const joined = joints();
  controller.selectAll();
  // The boxes are selected too, so their sites move in the same change. A connector that was led
  // after them isn't freed for having moved.
  controller.moveSelectedObjects(5, 5);
  controller.turnDrawings(Math.PI / 2);
  expect(joints()).toEqual(joined);
  controller.resetSelection();
  controller.selectObject(connector, 0);
  // Only the connector is mirrored: both ends leave sites that stay where they are.
  controller.flipDrawings(true);
  expect(joints()).toEqual([undefined, undefined]);
  presentation.Document_Undo();
  expect(joints()).toEqual(joined);
});

test('a group with a turned box and a connector has its former places again in its former size', () => {
  const { controller, first, second, connector, drag } = open();
  controller.selectObject(connector, 0);
  drag(30, 5, 30.3, 5.2);
  drag(60, 55, 60.2, 54.9);
  controller.resetSelection();
  controller.selectObject(first, 0);
  controller.turnDrawings(Math.PI / 5);
  controller.selectAll();
  const group = controller.createGroup()!;
  group.recalculate();
  const { extX } = group;
  const lines = (): string[] => [first, second, connector].map(cornersOf);
  const before = lines();
  // First another width, then the former one. The group must keep the width it is given: if it
  // were fitted around its members again after the connector follows, the second step would start
  // from another size and not lead back.
  for (const width of [200, extX]) {
    const settings = new kwe_CImgProperty();
    settings.put_Width(width);
    controller.setGraphicObjectProps(settings);
    group.recalculate();
    expect(group.extX).toBeCloseTo(width);
  }
  expect(lines()).toEqual(before);
});

test('a connector follows a box that grows with its text', () => {
  const { presentation, controller, first, connector, drag } = open();
  controller.selectObject(connector, 0);
  // Joins the start to the middle of the lower side, the place that moves when the box grows
  // downwards.
  drag(30, 5, 20, 10);
  expect(cornersOf(connector)).toBe('20 10, 60 55');
  controller.resetSelection();
  first.setTextFitType(text_fit_Auto);
  const text = first.getDocContent()!;
  presentation.enterDrawingText(text);
  text.MoveCursorToEndPos(false);
  for (let line = 0; line < 6; line++) presentation.AddNewParagraph();
  const read = (): string => {
    for (const drawing of presentation.Slides[0]!.cSld.spTree) drawing.recalculate();
    return `${Math.round(first.extY)}; ${cornersOf(connector)}`;
  };
  // Taken before `read()` recalculates: the box must have its new height already, and
  // recalculating must not change it.
  const height = Math.round(first.extY);
  expect(height).toBeGreaterThan(20);
  expect(read()).toBe(`${height}; 20 ${height}, 60 55`);
});

test('a box that is made higher than its text stays as high as that, and its connector stays at it', () => {
  const { presentation, controller, first, connector, drag } = open();
  controller.selectObject(connector, 0);
  drag(30, 5, 30.3, 5.2);
  controller.resetSelection();
  controller.selectObject(first, 0);
  controller.changeDrawings(0, () => first.setTextFitType(text_fit_Auto));
  for (const drawing of presentation.Slides[0]!.cSld.spTree) drawing.recalculate();
  const before = [first.extY, cornersOf(connector)];
  // The box starts at the top of the page, so its height is also where its lower edge can be
  // grabbed. The drag asks for 40 and takes the joined end towards the middle of that; both have
  // to come back to the height of the text.
  drag(20, first.extY, 20, 40);
  expect([first.extY, cornersOf(connector)]).toEqual(before);
});

test('what is typed does not go into a connector, which no file could keep', () => {
  const { presentation, controller, connector } = open();
  controller.selectObject(connector, 0);
  presentation.EnterText('x');
  // Null means that the connector got no text at all, not just an empty one.
  expect(connector.getDocContent()).toBeNull();
});
