import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { shape } from '../../../tests/wordDrawings.ts';
import { CSpPr } from '../format/shape/CSpPr.ts';
import { CXfrm } from '../format/shape/CXfrm.ts';
import { CKeptFrame } from '../shapes/binary/CKeptFrame.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import { textAt } from '../shapes/objects/drawingTexts.ts';
import type { CMouseEventHandler } from '../view/pointer/mouse.ts';
import { DrawingObjectsController } from './DrawingObjectsController.ts';
import { handlesOf, rotateHandle } from './handles.ts';

beforeAll(useFontPack);

const round = (value: number): number => Math.round(value * 100) / 100 + 0;

/** A slide with some drawings; each change counts as a step to undo. */
function open(...drawings: CGraphicObjectBase[]) {
  const steps: number[] = [];
  for (const drawing of drawings) drawing.recalculate();
  const controller = new DrawingObjectsController({
    getDrawingObjects: () => drawings,
    removeDrawing: (drawing) => void drawings.splice(drawings.indexOf(drawing), 1),
    changeDrawings: (description, change) => {
      steps.push(description);
      change();
      for (const drawing of drawings) drawing.recalculate();
    },
    canEdit: () => true,
    updateOverlay: () => {},
  });
  const event = (keys: Partial<CMouseEventHandler>): CMouseEventHandler =>
    ({ ShiftKey: false, CtrlKey: false, IsLocked: true, ...keys }) as CMouseEventHandler;
  const drag = (from: readonly [number, number], to: readonly [number, number], keys = {}): void => {
    controller.onMouseDown(event(keys), ...from, 0);
    controller.onMouseMove(event(keys), ...to, 0);
    controller.onMouseUp(event(keys), ...to, 0);
  };
  return { controller, drag, steps, drawings };
}

const frameOf = ({ x, y, extX, extY, rot, flipH }: CGraphicObjectBase) => [
  ...[x, y, extX, extY, (rot * 180) / Math.PI].map(round),
  flipH,
];
const box = (x = 50, rot = 0) => shape('rect', 40, 20, { x, y: 50, rot, fill: [0, 0, 0] });
const handle = (drawing: CGraphicObjectBase, index: number): [number, number] => {
  const { x, y } = handlesOf(drawing).find((one) => one.index === index)!;
  return [x, y];
};

test('a click selects a drawing, a drag moves all that are selected, as one step to undo', () => {
  const [first, second] = [box(), box(120)];
  const { controller, drag, steps } = open(first, second);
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
  expect(controller.onMouseDown({ ShiftKey: false, CtrlKey: false } as CMouseEventHandler, 5, 5, 0)).toBe(false);
});

test.each([
  ['the lower right corner', 0, 4, [110, 90], {}, [50, 50, 60, 40, 0, false]],
  ['in proportion', 0, 4, [110, 71], { ShiftKey: true }, [50, 50, 60, 30, 0, false]],
  ['past the other side, which mirrors it', 0, 7, [100, 60], {}, [90, 50, 10, 20, 0, true]],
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
  drag(handle(drawing, rotateHandle), [100, 61], { ShiftKey: true });
  expect(frameOf(drawing)[4]).toBe(90);

  controller.resetSelection();
  controller.selectObject(line, 0);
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
  expect(controller.takesPress({ ClickCount: 2 } as CMouseEventHandler, 30, 20)).toBe(true);
  expect([textAt([frame], 30, 20), controller.findDrawing(30, 20)]).toEqual([null, frame]);
});
