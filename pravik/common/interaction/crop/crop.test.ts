/*
 * Tests cropping through the controller, from drags of the pointer to the part of the picture that
 * is written. Parts are left, top, right and bottom in percent of the whole picture. Most drags
 * are given in the picture's own frame, so the same numbers serve for turned and flipped pictures.
 */
import { beforeAll, expect, test } from 'vitest';
import { openGround } from '../../../../tests/drawingGround.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { picture } from '../../../../tests/wordDrawings.ts';
import { CSrcRect } from '../../format/fills/CSrcRect.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { toFrame } from '../../shapes/objects/objectBounds.ts';
import { DrawingObjectsController } from '../DrawingObjectsController.ts';

beforeAll(useFontPack);

/**
 * Adding 0 turns -0 into 0, which toEqual would tell apart.
 */
const round = (value = 0): number => Math.round(value * 100) / 100 + 0;
const partOf = (drawing: CGraphicObjectBase): number[] | null => {
  const { l, t, r, b } = drawing.getBlipFill()!.srcRect ?? {};
  // Null stands for a picture without a crop.
  return r === undefined ? null : [l, t, r, b].map(round);
};
const frameOf = ({ x, y, extX, extY }: CGraphicObjectBase): number[] => [x, y, extX, extY].map(round);

/** A selected picture of 100 by 50 at 50, 50. */
function open(look: { rot?: number; flipH?: boolean } = {}) {
  const own = picture('a.png', 100, 50);
  own.setTransformParams(50, 50, 100, 50, ((look.rot ?? 0) * Math.PI) / 180, look.flipH === true, false);
  const ground = openGround(DrawingObjectsController, [own]);
  ground.controller.selectObject(own, 0);
  /** Drags from one place in the picture's own frame to another. */
  const drag = (from: readonly [number, number], to: readonly [number, number]): void =>
    ground.drag([toFrame(own.transform, ...from), toFrame(own.transform, ...to)]);
  return { ...ground, own, drag };
}

test.each([{}, { rot: 30 }, { flipH: true }])(
  'the frame and the picture behind it are dragged, and the end is one step to undo: %o',
  (look) => {
    const { controller, own, drag, steps } = open(look);
    const corner = toFrame(own.transform, 0, 0);
    controller.startImageCrop();
    // The corner handle leaves a frame of 80 by 40. The next drag starts away from the handles and
    // shifts the picture by 10, so the frame shows -10 to 70 percent across and 0 to 80 down.
    drag([100, 50], [80, 40]);
    drag([40, 20], [50, 20]);
    // Dragging alone writes neither a part nor a step.
    expect([partOf(own), steps.length]).toEqual([null, 0]);
    expect(controller.endImageCrop()).toBe(true);
    own.recalculate();
    expect([partOf(own), steps.length, own.cropObject, controller.endImageCrop()]).toEqual([
      [-10, 0, 70, 80],
      1,
      null,
      false,
    ]);
    // What was not dragged stays where it was.
    expect([own.extX, own.extY, ...toFrame(own.transform, 0, 0)].map(round)).toEqual([80, 40, ...corner.map(round)]);
  },
);

test('a picture is cropped in its group, too', () => {
  const own = picture('a.png', 100, 50);
  const { controller, drag } = openGround(DrawingObjectsController, [own, picture('b.png', 20, 20)]);
  controller.selectAll();
  controller.createGroup();
  controller.selectMember(own, 0);
  controller.startImageCrop();
  // These are points of the page, not of the picture. The right side goes from 100 to 60 and
  // leaves 60 percent of the width.
  drag([
    [100, 25],
    [60, 25],
  ]);
  controller.endImageCrop();
  expect(partOf(own)).toEqual([0, 0, 60, 100]);
});

test('Escape and a press elsewhere take a crop over; what was cut off can be had again', () => {
  const { controller, own, drag, steps } = open();
  // Half of the picture fills the 100 wide frame, so the whole is 200 wide. Shifted left by 20, it
  // shows 10 to 60 percent.
  own.setSrcRect(new CSrcRect(0, 0, 50, 100));
  controller.startImageCrop();
  drag([40, 20], [20, 20]);
  controller.onKeyDown({ keyCode: 27 } as never);
  expect([partOf(own), steps.length, controller.getCrop()]).toEqual([[10, 0, 60, 100], 1, null]);
  controller.selectObject(own, 0);
  controller.startImageCrop();
  // The whole now reaches from -20 to 180, so the right side can be drawn out to its very end.
  drag([100, 25], [180, 25]);
  // This press misses both frame and picture, which ends the crop without a call to endImageCrop.
  drag([-40, -40], [-40, -40]);
  own.recalculate();
  expect([frameOf(own), partOf(own), steps.length]).toEqual([[50, 50, 180, 50], [10, 0, 100, 100], 2]);
});

test('the frame takes a shape in the middle of the picture', () => {
  const { controller, own } = open();
  // An aspect of 0 is refused before a crop begins. An aspect of 1 gives the largest square, 50 by
  // 50, centered at 25 to 75 percent of the width.
  expect([controller.setCropAspect(0), controller.setCropAspect(1)]).toEqual([false, true]);
  controller.endImageCrop();
  own.recalculate();
  expect([frameOf(own), partOf(own)]).toEqual([
    [75, 50, 50, 50],
    [25, 0, 75, 100],
  ]);
});
