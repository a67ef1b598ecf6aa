/*
 * Drives the drawing tools through a real controller on a test ground, with drags and clicks given
 * as page points. Each test takes a tool, feeds it points and then reads the resulting frames,
 * outline commands or undo steps. The cases cover shapes, text art, lines drawn by clicks, ink and
 * the editing of outline points. Expected numbers follow from the page size or visible box that a
 * test passes to its ground.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openGround } from '../../../../../tests/drawingGround.ts';
import { useHistory } from '../../../../../tests/editing.ts';
import { useFontPack } from '../../../../../tests/fontPack.ts';
import { shape } from '../../../../../tests/wordDrawings.ts';
import { History } from '../../../base/globals.ts';
import { CreateSolidFillRGB } from '../../../format/fills/createFill.ts';
import { CLn } from '../../../format/lines/CLn.ts';
import { contoursOf, curveOf, nearestPlace, sectionsOf } from '../../../shapes/create/contours.ts';
import type { CGraphicObjectBase } from '../../../shapes/objects/CGraphicObjectBase.ts';
import { toFrame } from '../../../shapes/objects/objectBounds.ts';
import type { CMouseEventHandler } from '../../../view/pointer/mouse.ts';
import { DrawingObjectsController } from '../../DrawingObjectsController.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

type Point = readonly [x: number, y: number];

/**
 * The page is 200 by 100, which decides where a shape near the edge ends up.
 */
const open = (...drawings: CGraphicObjectBase[]) =>
  openGround(DrawingObjectsController, drawings, { getSize: () => ({ width: 200, height: 100 }) });

/**
 * Adding 0 turns -0 into 0: -0.04 rounds to -0, which `toEqual` does not accept as 0.
 */
const round = (value: number): number => Math.round(value * 10) / 10 + 0;
const frameOf = ({ x, y, extX, extY, flipH, flipV }: CGraphicObjectBase) => [
  ...[x, y, extX, extY].map(round),
  `${flipH ? 'h' : ''}${flipV ? 'v' : ''}`,
];
/** Commands of the outline, by their letters. */
const commandsOf = (drawing: CGraphicObjectBase): string =>
  drawing
    .spPr!.geometry!.pathLst.map(({ ArrPathCommand }) => ArrPathCommand.map(({ id }) => 'MLAQCZ'[id]).join(''))
    .join(' ');

// With the control key the first point is the centre: 50, 40 to 60, 45 gives half sizes 10 and 5,
// so the frame starts at 40, 35. With shift the longer side counts, so 30 by 10 becomes 30 by 30,
// and a line that rises by 1 over 30 becomes level. A move of 0.5 still counts as a click and
// gives the usual 25.4, pushed left to 200 - 25.4 = 174.6 to stay on the page.
test.each([
  [
    'rect',
    [
      [50, 40],
      [20, 30],
    ],
    {},
    [20, 30, 30, 10, ''],
  ],
  [
    'rect',
    [
      [20, 30],
      [50, 40],
    ],
    { ShiftKey: true },
    [20, 30, 30, 30, ''],
  ],
  [
    'rect',
    [
      [50, 40],
      [60, 45],
    ],
    { CtrlKey: true },
    [40, 35, 20, 10, ''],
  ],
  [
    'rect',
    [
      [190, 30],
      [190.5, 30],
    ],
    {},
    [174.6, 30, 25.4, 25.4, ''],
  ],
  [
    'line',
    [
      [50, 40],
      [20, 60],
    ],
    {},
    [20, 40, 30, 20, 'h'],
  ],
  [
    'line',
    [
      [50, 40],
      [80, 41],
    ],
    { ShiftKey: true },
    [50, 40, 30, 0, ''],
  ],
] as const)('%s is drawn along %j with %j, as one step to undo', (preset, points, keys, expected) => {
  const { controller, drawings, drag, steps } = open();
  controller.startTrackNewShape(preset);
  drag(points, keys);
  expect([frameOf(drawings[0]!), steps.length, controller.selectedObjects, controller.isBusy]).toEqual([
    expected,
    1,
    drawings,
    false,
  ]);
  History.Undo!();
  expect(drawings[0]!.spPr).toBeNull();
});

// The middle is -500 + (200 - 101.6) / 2 = -450.8 across and 100 + (100 - 25.4) / 2 = 137.3 down.
// This ground is given no page size; with one, the negative x would be held at 0.
test('text art comes into the middle of what is seen, also of a sheet that begins at the right', () => {
  const { controller, drawings } = openGround(DrawingObjectsController, [], {
    getVisibleBox: () => ({ x: -500, y: 100, w: 200, h: 100 }),
  });
  controller.addTextArt(0, 'Art');
  expect(frameOf(drawings[0]!).slice(0, 2)).toEqual([-450.8, 137.3]);
});

test('after a text box is drawn, the cursor stands in it', () => {
  const { controller, drawings, drag, getTarget } = open();
  controller.startTrackNewShape('textRect');
  drag([
    [20, 20],
    [80, 40],
  ]);
  expect(getTarget()).toBe(drawings[0]!.getDocContent());
  expect(drawings[0]!.getTypeName()).toBe('Text Box');
});

// The fourth click adds no point of its own: it repeats the third, or lands 0.5 from the first. A
// closed polyline needs just `Z` for its last side, but a closed spline needs a third curve back
// to the start before it.
test.each([
  [
    'polyline2',
    [
      [20, 20],
      [50, 20],
      [50, 60],
      [50, 60],
    ],
    'MLL',
  ],
  [
    'polyline2',
    [
      [20, 20],
      [50, 20],
      [50, 60],
      [20.5, 20],
    ],
    'MLLZ',
  ],
  [
    'spline',
    [
      [20, 20],
      [50, 20],
      [50, 60],
      [50, 60],
    ],
    'MCC',
  ],
  [
    'spline',
    [
      [20, 20],
      [50, 20],
      [50, 60],
      [20.5, 20],
    ],
    'MCCCZ',
  ],
] as const)('%s is drawn by clicks at %j: the last point ends it, the first closes it', (preset, points, expected) => {
  const { controller, drawings, drag } = open();
  controller.startTrackNewShape(preset);
  // A drag of a single point is a click, so each point gets its own press and release.
  for (const point of points) drag([point]);
  expect([commandsOf(drawings[0]!), controller.isBusy]).toEqual([expected, false]);
});

test('a line of points stays when another tool comes, without the point that still followed the mouse', () => {
  const { controller, drawings, drag } = open();
  controller.startTrackNewShape('polyline2');
  drag([[20, 20]]);
  // One point makes no line, so nothing is ended and the next click continues from 20, 20.
  expect(controller.endTrackNewShape()).toBe(false);
  drag([[50, 20]]);
  controller.onMouseMove({ IsLocked: false } as CMouseEventHandler, 90, 90, 0);
  // The move to 90, 90 left a point following the mouse; had it been kept, the frame would be 70
  // by 70 and not 30 by 0.
  expect([controller.endTrackNewShape(), drawings.map(frameOf)]).toEqual([true, [[20, 20, 30, 0, '']]]);
});

test('a shape shows where a line can be joined before that begins', () => {
  const updateOverlay = vi.fn();
  const { controller } = openGround(DrawingObjectsController, [shape('rect', 40, 20, { x: 50, y: 50 })], {
    updateOverlay,
  });
  controller.startTrackNewShape('line');
  // The box spans 50 to 90 across. The overlay is redrawn just when the offered shape changes: on
  // entering at 60 and on leaving by 150, but not between 60 and 70.
  const shown = [20, 60, 70, 150].map((x) => {
    updateOverlay.mockClear();
    controller.onMouseMove({ IsLocked: false } as CMouseEventHandler, x, 60, 0);
    return updateOverlay.mock.calls.length;
  });
  expect(shown).toEqual([0, 1, 0, 1]);
});

const wave = Array.from({ length: 2000 }, (_, step): Point => [20 + step / 20, 50 + 20 * Math.sin(step / 200)]);

// The filled box is there to show that the eraser takes ink alone: its path ends at x 185, within
// the box's width, and the box must remain.
test('a stroke of thousands of points becomes a few curves beside it; the pen goes on, and the eraser takes whole strokes', () => {
  const { controller, drawings, drag, steps } = open(shape('rect', 10, 10, { x: 180, fill: [0, 0, 0] }));
  const pen = new CLn();
  pen.setFill(CreateSolidFillRGB(0, 0, 0));
  controller.startInk(pen);
  drag(wave);
  drag([
    [20, 10],
    [60, 10],
  ]);
  expect([drawings.length, steps.length]).toEqual([3, 2]);
  const [, stroke] = drawings;
  expect(commandsOf(stroke!).length).toBeLessThan(20);
  const sections = contoursOf(stroke!.getGeometry()!.pathLst[0]!).flatMap((contour) => [...sectionsOf(contour)]);
  // Each pen point is moved into the stroke's own frame and measured to the nearest section, so
  // the largest distance tells how far the curves stray from the pen.
  const distances = wave.map(([x, y]) => {
    const point = { x: x - stroke!.x, y: y - stroke!.y };
    return Math.min(...sections.map(([from, to]) => nearestPlace(curveOf(from, to), point).distance));
  });
  expect(Math.max(...distances)).toBeLessThan(0.3);
  controller.startInk(null);
  drag([
    [100, 5],
    [100, 95],
    [185, 5],
  ]);
  // The eraser crosses the wave at x 100 and misses the short stroke, which ends at x 60. That
  // leaves this stroke and the box, with one more step.
  expect([drawings.includes(stroke!), drawings.length, steps.length]).toEqual([false, 2, 3]);
});

test.each([0, 30])(
  'a point of an outline that is turned by %i° moves alone; others can be added and removed',
  (rot) => {
    const box = shape('rect', 40, 20, { x: 50, y: 50, rot, flipH: rot > 0, fill: [0, 0, 0] });
    const { controller, drag, steps } = open(box);
    // Corners are compared on the page, not in the shape's frame, because a moved point can change
    // the frame while the others must stay where they are seen. The closing command has no `X` and
    // is passed over.
    const corners = (): Point[] =>
      box
        .getGeometry()!
        .pathLst[0]!.ArrPathCommand.flatMap((command) =>
          'X' in command ? [toFrame(box.transform, command.X, command.Y).map(round) as unknown as Point] : [],
        );
    const before = corners();
    controller.selectObject(box, 0);
    controller.startEditGeometry();
    const [x, y] = before[0]!;
    drag([
      [x, y],
      [x - 10, y - 8],
    ]);
    expect(corners()).toEqual([[round(x - 10), round(y - 8)], ...before.slice(1)]);
    expect(box.spPr!.geometry!.preset).toBeNull();
    // This side does not touch the moved corner, so its middle is still on the outline. The first
    // control click there adds a point; the second hits that point and removes it.
    const middle = [(before[1]![0] + before[2]![0]) / 2, (before[1]![1] + before[2]![1]) / 2] as const;
    drag([middle], { CtrlKey: true });
    expect(corners().length).toBe(before.length + 1);
    drag([middle], { CtrlKey: true });
    expect(corners()).toEqual([[round(x - 10), round(y - 8)], ...before.slice(1)]);
    // Moving, adding and removing are one step each.
    expect(steps.length).toBe(3);
    // Undo gives back what somebody was working with.
    const state = controller.getSelectionState();
    controller.setSelectionState(state);
    expect(controller.selection.geometrySelection).toBe(box);
  },
);
