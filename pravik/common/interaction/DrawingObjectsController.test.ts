/*
 * Plays presses, drags and keys to the controller on a ground with a few drawings, then checks
 * what is selected, where the drawings lie and how many steps there are to undo. A test carries
 * its state from one gesture to the next, so the order of the gestures matters: a click selects a
 * drawing, and only then does a drag take its handle. Positions are those of the page, also for
 * members of groups, whose own frames count from their group.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { openGround } from '../../../tests/drawingGround.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { group, shape } from '../../../tests/wordDrawings.ts';
import { CT_Hyperlink } from '../format/CT_Hyperlink.ts';
import { CSpPr } from '../format/shape/CSpPr.ts';
import { CXfrm } from '../format/shape/CXfrm.ts';
import { UniNvPr } from '../format/shape/nonVisual.ts';
import { CKeptFrame } from '../shapes/binary/CKeptFrame.ts';
import { jointOf, setJoint } from '../shapes/connectors/connectionParams.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import type { CMouseEventHandler } from '../view/pointer/mouse.ts';
import { DrawingObjectsController } from './DrawingObjectsController.ts';
import { handlesOf, rotateHandle } from './handles.ts';

beforeAll(useFontPack);

/**
 * Adding 0 turns -0 into 0, which `toEqual` tells apart: -0.001 would otherwise be rounded to -0
 * and fail against 0.
 */
const round = (value: number): number => Math.round(value * 100) / 100 + 0;

/** A slide with some drawings. */
function open(...drawings: CGraphicObjectBase[]) {
  const followed: string[] = [];
  const ground = openGround(DrawingObjectsController, drawings, {
    replaceDrawings: () => {},
    followLink: (target) => void followed.push(target),
    hasRubberBand: true,
  });
  // Takes the place of the ground's own `drag`, which wants a list of points. A drag that ends
  // where it began is a click.
  const drag = (from: readonly [number, number], to: readonly [number, number], keys = {}): void =>
    ground.drag([from, to], keys);
  return { ...ground, drag, followed };
}

/**
 * Left, top, width, height and the angle in degrees, then whether the drawing is mirrored from
 * left to right.
 */
const frameOf = ({ x, y, extX, extY, rot, flipH }: CGraphicObjectBase) => [
  ...[x, y, extX, extY, (rot * 180) / Math.PI].map(round),
  flipH,
];
/**
 * With the usual place it covers 50 to 90 across and 50 to 70 down, so its middle is at 70, 60;
 * many points below follow from that.
 */
const box = (x = 50, rot = 0) => shape('rect', 40, 20, { x, y: 50, rot, fill: [0, 0, 0] });
/**
 * Where a handle is at the moment of the call; after a drawing has changed, it has to be asked for
 * again. Of the handles used here, 3 is the middle of the right side, 4 the lower right corner and
 * 7 the middle of the left side, as seen on a drawing that is not turned.
 */
const handle = (drawing: CGraphicObjectBase, index: number): [number, number] => {
  const { x, y } = handlesOf(drawing).find((one) => one.index === index)!;
  return [x, y];
};

test('a click selects a drawing, a drag moves all that are selected, as one step to undo', () => {
  const [first, second] = [box(), box(120)];
  const { controller, drag, steps } = open(first, second);
  // So short a move still counts as a click: the drawing is selected but stays where it is, and
  // there is nothing to undo.
  drag([60, 60], [60.5, 60]);
  expect([controller.selectedObjects, steps.length]).toEqual([[first], 0]);
  drag([130, 60], [130, 60], { CtrlKey: true });
  expect(controller.selectedObjects).toEqual([first, second]);
  drag([60, 60], [70, 65]);
  expect([frameOf(first), frameOf(second), steps.length]).toEqual([
    [60, 55, 40, 20, 0, false],
    [130, 55, 40, 20, 0, false],
    1,
  ]);
});

test('what is removed while it is dragged is gone, in one step', () => {
  const { controller, drawings, steps } = open(box());
  const event = { IsLocked: true, ClickCount: 1 } as CMouseEventHandler;
  controller.onMouseDown(event, 60, 60, 0);
  controller.onMouseMove(event, 80, 60, 0);
  controller.remove();
  // The button is let go after the drawing has gone. That must neither bring it back nor add a
  // second step, and the controller must not go on waiting for the end of the drag.
  controller.onMouseUp(event, 80, 60, 0);
  expect([drawings, steps.length, controller.isBusy]).toEqual([[], 1, false]);
});

test('a shape is moved by its middle while it says nothing; what is written there is pressed as a text', () => {
  const [empty, written] = ['', 'Go'].map((text, at) =>
    shape('rect', 40, 20, { x: 50 + 70 * at, y: 50, fill: [0, 0, 0] }, text),
  ) as [CShape, CShape];
  const { controller, drag } = open(empty, written);
  drag([70, 60], [80, 65]);
  expect([frameOf(empty).slice(0, 2), controller.selectedObjects]).toEqual([[60, 55], [empty]]);
  const under = (x: number, y: number, ClickCount = 1): string | undefined =>
    controller.hitTest(x, y, 0, { ShiftKey: false, CtrlKey: false, ClickCount })?.place;
  controller.resetSelection();
  // The empty shape was dragged by 10 and 5, so its middle is now at 80, 65. There one click takes
  // its body and two its text, while a single click on the shape that says "Go" already finds
  // text.
  expect([under(80, 65), under(80, 65, 2), under(140, 60)]).toEqual(['body', 'text', 'text']);
});

test.each(['', 'Go'])(
  'a second click goes into the text of a shape, a second press that moves on drags it: "%s"',
  (text) => {
    const drawing = shape('rect', 40, 20, { x: 50, y: 50, fill: [0, 0, 0] }, text);
    const placeCursor = vi.fn();
    const { controller, getTarget } = openGround(DrawingObjectsController, [drawing], { placeCursor });
    const event = { IsLocked: true, ClickCount: 2 } as CMouseEventHandler;
    const press = (from: number, to: number): void => {
      controller.onMouseDown(event, from, 68, 0);
      controller.onMouseMove(event, to, 68, 0);
      controller.onMouseUp(event, to, 68, 0);
    };
    // Either sign will do: the ground has a text as its target, or the controller has asked for
    // the cursor to be placed.
    const isInText = (): boolean => getTarget() !== null || placeCursor.mock.calls.length > 0;
    press(80, 100);
    expect([frameOf(drawing).slice(0, 2), isInText()]).toEqual([[70, 50], false]);
    // The first press has dragged the shape from 50 to 70, so it now covers 70 to 110, and this
    // press without a move lands inside it.
    press(97, 97);
    expect([frameOf(drawing).slice(0, 2), isInText()]).toEqual([[70, 50], true]);
  },
);

test('who only reads selects a drawing for its menu, and lets go of it with the next press', () => {
  const drawing = box();
  const { controller } = openGround(DrawingObjectsController, [drawing], { canEdit: () => false });
  const press = (x: number, event: Partial<CMouseEventHandler>): readonly CGraphicObjectBase[] => {
    controller.onMouseDown({ ClickCount: 1, Button: 0, ...event } as CMouseEventHandler, x, 60, 0);
    // A copy, as the four answers are compared only after the last press, when the list itself may
    // hold something else.
    return [...controller.selectedObjects];
  };
  const [left, menu] = [press(60, {}), press(60, { Button: 2 })];
  expect([left, menu, press(120, {}), press(60, { isLongPress: true })]).toEqual([[], [drawing], [], [drawing]]);
});

test('a finger takes the member of a selected group by its text, then goes into that; one that rests does not', () => {
  const [first, second] = ['One', 'Two'].map((text, index) =>
    shape('rect', 40, 20, { y: 30 * index, fill: [0, 0, 0] }, text),
  );
  const whole = group([40, 50], 40, 50, first!, second!);
  const presses: string[] = [];
  const { controller } = openGround(DrawingObjectsController, [whole], {
    placeCursor: () => void presses.push('text'),
  });
  const press = (rest = 0): void => {
    // However late a busy page hears of it, the finger's own times count.
    const event = { isFinger: true, IsLocked: true, ClickCount: 1, Time: 1000 } as CMouseEventHandler;
    // One event object serves for both calls: its time is 1000 when the finger comes down and,
    // with a rest of 700, 1700 when it is lifted.
    controller.onMouseDown(event, 20, 10, 0);
    event.Time += rest;
    if (controller.isBusy) controller.onMouseUp(event, 20, 10, 0);
  };
  controller.selectObject(whole, 0);
  press();
  expect([controller.getSelectedArray(), presses]).toEqual([[first], []]);
  press(700);
  expect(presses).toEqual([]);
  press();
  expect(presses).toEqual(['text']);
});

test('the tab key leads from drawing to drawing, and within a group from member to member', () => {
  const [first, second] = [box(), box(120)];
  const { whole, first: member, second: next, third } = grouped();
  const { controller } = open(first, second, whole);
  const press = (shiftKey = false): readonly CGraphicObjectBase[] => {
    controller.onKeyDown({ keyCode: 9, shiftKey } as never);
    return controller.getSelectedArray();
  };
  // The array is filled from left to right, and each press goes on from the one before. After the
  // last drawing comes the first again; backwards it is the other way round.
  expect([press(), press(), press(), press()]).toEqual([[first], [second], [whole], [first]]);
  expect(press(true)).toEqual([whole]);
  controller.selectMember(member, 0);
  // The inner group is no stop of its own: from the first member the key leads straight to the two
  // that lie in it, and then around to the first.
  expect([press(), press(), press(), press(true)]).toEqual([[next], [third], [member], [third]]);
});

test('on empty ground the mouse selects what it draws a frame around; with a key held, also what was selected', () => {
  const [first, second, third] = [box(), box(120), box(180)];
  const { controller, drag } = open(first, second, third);
  drag([110, 40], [165, 75]);
  expect(controller.selectedObjects).toEqual([second]);
  // The frame from 45 to 95 holds only the first drawing. It comes after the second in the list,
  // which keeps the order of selection and not that of the page.
  drag([45, 45], [95, 75], { CtrlKey: true });
  expect(controller.selectedObjects).toEqual([second, first]);
  drag([5, 5], [5, 5]);
  expect(controller.selectedObjects).toEqual([]);
});

/** A group at 50, 50, drawn twice as large as its members say, with another group in it; turned by a quarter. */
function grouped(rot = 0, flipH = false) {
  const [first, second, third] = [10, 20, 30].map((x) => shape('rect', 5, 5, { x, y: 10, fill: [0, 0, 0] }));
  const inner = group([10, 10], 10, 10, second!, third!);
  Object.assign(second!.spPr!.xfrm!, { offX: 0, offY: 0 });
  Object.assign(third!.spPr!.xfrm!, { offX: 5, offY: 5 });
  Object.assign(inner.spPr!.xfrm!, { offX: 20, offY: 10 });
  Object.assign(first!.spPr!.xfrm!, { offX: 0, offY: 0 });
  // The group measures 30 x 20 for its members and is drawn 60 x 40, so lengths double. The third
  // member starts at 20 + 5 = 25 and 10 + 5 = 15 in that measure, which is 50 + 2 * 25 = 100 and
  // 50 + 2 * 15 = 80 on the page. It is 10 wide and high there, with its middle at 105, 85, as
  // long as the group is neither turned nor mirrored.
  const whole = group([30, 20], 60, 40, first!, inner);
  whole.setTransformParams(50, 50, 60, 40, (rot * Math.PI) / 180, flipH, false);
  return { whole, inner, first: first!, second: second!, third: third! };
}
/**
 * The transform leads from a drawing's own measure to the page, through all turns and mirrorings
 * of its groups. The fields `x` and `y` would not do, since those of a member count from its
 * group.
 */
const centerOf = ({ transform, extX, extY }: CGraphicObjectBase): number[] =>
  [transform.TransformPointX(extX / 2, extY / 2), transform.TransformPointY(extX / 2, extY / 2)].map(round);

test.each([
  [0, false],
  [90, false],
  [30, true],
])('a click takes a group, the second a member: that moves alone, in a group turned by %i', (rot, flipH) => {
  const { whole, first, third } = grouped(rot, flipH);
  const { controller, drag, steps } = open(whole);
  const [x, y] = centerOf(third) as [number, number];
  const other = centerOf(first);
  drag([x, y], [x, y]);
  expect([controller.getSelectedArray(), controller.selection.groupSelection]).toEqual([[whole], null]);
  drag([x, y], [x, y]);
  expect([controller.getSelectedArray(), controller.selection.groupSelection]).toEqual([[third], whole]);
  // The member has to follow the pointer by 7 and 30 on the page, however its group is turned or
  // mirrored, and the other member must not shift when the group gets a new frame.
  drag([x, y], [x + 7, y + 30], { AltKey: true });
  expect([centerOf(third), centerOf(first), steps.length]).toEqual([[x + 7, y + 30].map(round), other, 1]);

  // The escape key goes up one level at a time: from the member to its group, then to nothing.
  controller.onKeyDown({ keyCode: 27 } as never);
  expect(controller.getSelectedArray()).toEqual([whole]);
  controller.onKeyDown({ keyCode: 27 } as never);
  expect(controller.getSelectedArray()).toEqual([]);
});

test('members are sized and turned in their groups; a group takes its members along', () => {
  const { whole, first, second, third } = grouped();
  const { controller, drag } = open(whole);
  const middle = centerOf(third) as [number, number];
  for (const _click of [1, 2]) drag(middle, middle);
  // The upper left corner stays at 100, 80, so the member becomes 30 x 20 with its middle at 115,
  // 90. The next drag takes the upper handle to the right of that middle, which is a quarter turn
  // and leaves the middle in place.
  drag(handle(third, 4), [130, 100]);
  expect([third.extX, third.extY, ...centerOf(third)].map(round)).toEqual([30, 20, 115, 90]);
  drag(handle(third, rotateHandle), [200, 90], { ShiftKey: true });
  expect([round((third.rot * 180) / Math.PI), ...centerOf(third)]).toEqual([90, 115, 90]);

  controller.onKeyDown({ keyCode: 27 } as never);
  // Read only now, as the changes to the member may have given the group another frame. The drag
  // that follows doubles both sides from the upper left corner, so each middle has to end up twice
  // as far from it.
  const { x, y, extX, extY } = whole;
  const before = [first, second, third].map(centerOf);
  drag(handle(whole, 4), [x + 2 * extX, y + 2 * extY]);
  expect([first, second, third].map(centerOf)).toEqual(
    before.map(([left, top]) => [x + 2 * (left! - x), y + 2 * (top! - y)].map(round)),
  );
  // Turned by a quarter, the sides of a member change places with those of the group.
  expect([third.extX, third.extY].map(round)).toEqual([60, 40]);
  // A pointer beyond the opposite corner does not turn the group inside out: it keeps its left
  // side and its width.
  drag(handle(whole, 4), [x - 20, y - 20]);
  expect([whole.x, whole.extX].map(round)).toEqual([x, 2 * extX].map(round));
});

test('lines are sized with the shapes that are selected with them; what is hidden in a group, with that', () => {
  const [drawing, line] = [box(), shape('line', 20, 10, { x: 120, y: 50, line: 1 })];
  const { whole, first, inner } = grouped();
  whole.spPr!.xfrm!.setOffY(200);
  // At 0 the place of the hidden member would show nothing, as twice 0 is 0. At 5 it is drawn at
  // 10 in its group, and at 20 once the group is twice as wide.
  first.spPr!.xfrm!.setOffX(5);
  first.setNvSpPr(new UniNvPr());
  first.getCNvProps()!.setIsHidden(true);
  const { controller, drag } = open(drawing, line, whole);
  const framesOf = (...drawings: CGraphicObjectBase[]) => drawings.map(({ x, extX }) => [x, extX].map(round));
  for (const one of [drawing, line, whole]) controller.selectObject(one, 0);
  // The width goes from 40 to 80, and the line and the group, selected too, double theirs from
  // their own left sides. The inner group lay at 40 in the whole and was 20 wide; it has to end at
  // 80 with 40.
  drag(handle(drawing, 4), [130, 70]);
  expect(framesOf(drawing, line, whole, first, inner)).toEqual([
    [50, 80],
    [120, 40],
    [50, 120],
    [20, 20],
    [80, 40],
  ]);
});

// The values follow from a shape of 40 x 20. A corner pulled 10 along the side is half of the
// short side, so 50,000 of 100,000; pulled by 35 it stops at that same limit. The arrow's head
// reaches 15 back from the tip at 90, which is 75,000. The callout's tip lies 30 left of the
// middle, three quarters of the width. Angles count 60,000 to a degree, so straight up is 270
// degrees, or 16,200,000.
test.each([
  ['roundRect', 0, 0, [60, 50], 'adj', 50_000],
  ['roundRect', 0, 90, [80, 45], 'adj', 25_000],
  ['roundRect', 0, 0, [85, 50], 'adj', 50_000],
  ['rightArrow', 1, 0, [75, 55], 'adj2', 75_000],
  ['wedgeRectCallout', 0, 0, [40, 90], 'adj1', -75_000],
  ['pie', 0, 0, [70, 40], 'adj1', 16_200_000],
])('handle %i of a %s, turned by %i, follows the pointer to %j within its limits', (...args) => {
  const [preset, index, rot, to, name, value] = args;
  const drawing = shape(preset, 40, 20, { x: 50, y: 50, rot, fill: [0, 0, 0] });
  const { controller, drag, steps } = open(drawing);
  controller.selectObject(drawing, 0);
  const geometry = drawing.getGeometry()!;
  // Handles that move around a center, as that of the pie, are in a list of their own, which is
  // asked when the first list has none at this index.
  const { posX, posY } = geometry.ahXYLst[index] ?? geometry.ahPolarLst[index]!;
  const { transform } = drawing;
  drag([transform.TransformPointX(posX, posY), transform.TransformPointY(posX, posY)], to as [number, number]);
  expect(Math.abs(drawing.getGeometry()!.gdLst[name]! - value)).toBeLessThan(Math.abs(value) / 500);
  expect(steps.length).toBe(1);
});

// With the shift key the width leads: 60 / 40 is 1.5, so the height becomes 30 although the
// pointer asks for 21. With the control key the middle at 70, 60 stays, and a pointer 30 away from
// it makes 60. In the turned drawing the right side faces down: pulled from 80 to 90 it makes the
// width 50, and the middle moves to 70, 65.
test.each([
  ['the lower right corner', 0, 4, [110, 90], {}, [50, 50, 60, 40, 0, false]],
  ['in proportion', 0, 4, [110, 71], { ShiftKey: true }, [50, 50, 60, 30, 0, false]],
  ['past the other side, which mirrors it', 0, 7, [100, 60], {}, [90, 50, 10, 20, 0, true]],
  ['around its middle', 0, 4, [100, 80], { CtrlKey: true }, [40, 40, 60, 40, 0, false]],
  ['around its middle, from the left', 0, 7, [40, 60], { CtrlKey: true }, [40, 50, 60, 20, 0, false]],
  ['of a turned drawing, whose other side stays', 90, 3, [70, 90], {}, [45, 55, 50, 20, 90, false]],
] as const)('a handle sizes a drawing: %s', (_name, rot, index, to, keys, expected) => {
  const drawing = box(50, rot);
  const { drag } = open(drawing);
  drag([70, 60], [70, 60]);
  drag(handle(drawing, index), to, keys);
  expect(frameOf(drawing)).toEqual(expected);
});

test('the upper handle turns a drawing, with the shift key in steps; ends of lines go where the pointer goes', () => {
  const drawing = box();
  const line = shape('line', 30, 0, { x: 50, y: 150, line: 1 });
  const { drag, controller, drawings } = open(drawing, line);
  drag([70, 60], [70, 60]);
  // The pointer is 30 to the right of the middle and 1 below it, almost 92 degrees from the top;
  // the shift key brings that to 90.
  drag(handle(drawing, rotateHandle), [100, 61], { ShiftKey: true });
  expect(frameOf(drawing)[4]).toBe(90);

  controller.resetSelection();
  controller.selectObject(line, 0);
  // The start of the line stays at 50, 150 while its end goes to 40, 170. The end is now left of
  // the start, which a frame can only express by being mirrored.
  drag(handle(line, 4), [40, 170]);
  expect(frameOf(line)).toEqual([40, 150, 10, 20, 0, true]);
  controller.onKeyDown({ keyCode: 46 } as never);
  expect([drawings, controller.selectedObjects]).toEqual([[drawing], []]);
});

test('the parts of a diagram are neither taken nor typed into, as only the whole is saved', () => {
  const member = shape('rect', 40, 20, { x: 10, y: 10 }, 'step');
  const frame = new CKeptFrame();
  frame.setSpPr(new CSpPr());
  frame.spPr!.setXfrm(new CXfrm());
  frame.setTransformParams(0, 0, 60, 40, 0, false, false);
  Object.assign(frame.spPr!.xfrm!, { chOffX: 0, chOffY: 0, chExtX: 60, chExtY: 40 });
  frame.adoptMember(member);
  const { controller } = open(frame);
  const pointer = { ShiftKey: false, CtrlKey: false, ClickCount: 2 };
  // The point is the middle of the member, which has a text, and the click is a double one. Still
  // the answer is the frame as a whole, with no content to type into.
  expect(controller.hitTest(30, 20, 0, pointer)).toMatchObject({ drawing: frame, place: 'body', content: null });
});

test('with the control key held, a drag leaves copies: joined to each other, and in the group of a member', () => {
  const [first, second] = [box(), box(120)];
  const line = shape('line', 30, 0, { x: 90, y: 60, line: 1 });
  const { whole, inner, third } = grouped();
  // At its usual place the group would lie over the first box and catch the presses meant for it.
  whole.spPr!.xfrm!.setOffY(200);
  line.setNvSpPr(new UniNvPr());
  setJoint(line, 'stCnx', { id: first.Id, site: 3 });
  setJoint(line, 'endCnx', { id: second.Id, site: 1 });
  const { controller, drawings, drag, steps } = openGround(DrawingObjectsController, [first, second, line, whole]);
  for (const drawing of [first, line]) controller.selectObject(drawing, 0);
  const keys = { CtrlKey: true, AltKey: true };
  drag(
    [
      [60, 55],
      [60, 95],
    ],
    keys,
  );
  // The four drawings from before come first in the list, so the copies start at index 4.
  const [copy, joined] = drawings.slice(4) as [CGraphicObjectBase, CShape];
  expect([first, copy, line, joined].map(({ x, y }) => [x, y])).toEqual([
    [50, 50],
    [50, 90],
    [90, 60],
    [90, 100],
  ]);
  // The line's copy starts at the copy of the first box and not at the box itself. Its other end
  // is free, as the second box was not selected and so has no copy to join.
  expect([jointOf(joined, 'stCnx')?.id, jointOf(joined, 'endCnx')]).toEqual([copy.Id, null]);
  expect([controller.selectedObjects, steps.length]).toEqual([[copy, joined], 1]);

  const [x, y] = centerOf(third) as [number, number];
  // The first click selects the group, the second the member in it; without both, the drag would
  // copy the whole group.
  for (const _click of [1, 2]) drag([[x, y]]);
  drag(
    [
      [x, y],
      [x + 20, y],
    ],
    keys,
  );
  const added = inner.spTree.at(-1)!;
  expect([inner.spTree.length, centerOf(third), centerOf(added)]).toEqual([3, [x, y], [x + 20, y]]);
  expect(controller.getSelectedArray()).toEqual([added]);
});

test.each(['', 'Go'])(
  'a drawing with a link and %j on it leads on with the control key, and else is as any',
  (caption) => {
    const drawing = box();
    if (caption) {
      drawing.needText();
      drawing.getDocContent()!.GetFirstParagraph()!.AddText(caption);
    }
    const properties = new UniNvPr();
    properties.cNvPr!.setHlinkClick(Object.assign(new CT_Hyperlink(), { id: 'https://example.org' }));
    drawing.setNvSpPr(properties);
    const { controller, drag, followed } = open(drawing);
    drag([60, 60], [60, 60], { CtrlKey: true });
    // With the control key the click only follows the link and leaves the selection empty.
    expect([followed, controller.selectedObjects]).toEqual([['https://example.org'], []]);
    drag([60, 60], [60, 60]);
    // Without the key the link is not followed again, so the count stays at 1. The plain box is
    // selected, while a click on one with a caption selects no drawing.
    expect([followed.length, controller.selectedObjects]).toEqual([1, caption ? [] : [drawing]]);
  },
);
