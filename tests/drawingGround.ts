/*
 * Sets up a drawing controller over a plain array of drawings, so that tests can work it with the
 * mouse without a document around it. The controller reaches the drawings only through the surface
 * made here, which changes that same array in place; a test can therefore look at its own list
 * afterwards. A global history has to be set before a change is made.
 */
import { History } from '#pravik/common/base/globals.ts';
import type { DrawingObjectsController } from '#pravik/common/interaction/DrawingObjectsController.ts';
import type { DrawingSurface } from '#pravik/common/interaction/DrawingSurface.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import type { CMouseEventHandler } from '#pravik/common/view/pointer/mouse.ts';
import type { CDocumentContentBase } from '#pravik/word/content/CDocumentContentBase.ts';

type Point = readonly [x: number, y: number];

/** Drawings on a ground that knows nothing but them. Each change counts as a step to undo. */
export function openGround<Controller extends DrawingObjectsController>(
  Class: new (surface: DrawingSurface) => Controller,
  drawings: CGraphicObjectBase[],
  more: Partial<DrawingSurface> = {},
) {
  let target: CDocumentContentBase | null = null;
  const steps: number[] = [];
  const controller = new Class({
    getDrawingObjects: () => drawings,
    hasDrawing: (drawing) => drawings.includes(drawing),
    removeDrawing: (drawing) => void drawings.splice(drawings.indexOf(drawing), 1),
    // New drawings go to the end, whatever place the old ones had: replacing a in a, b, c by d
    // gives b, c, d.
    replaceDrawings: (old, added) => {
      for (const drawing of old) drawings.splice(drawings.indexOf(drawing), 1);
      drawings.push(...added);
    },
    orderDrawings: (ordered) => void drawings.splice(0, drawings.length, ...ordered),
    changeDrawings: (description, change) => {
      steps.push(description);
      // The point comes before the change, so that what the change records falls into it; the
      // drawings are recalculated once it is done.
      History.Create_NewPoint(description);
      change();
      for (const drawing of drawings) drawing.recalculate();
    },
    canEdit: () => true,
    updateOverlay: () => {},
    showDrawingObjects: () => {},
    sendGraphicObjectProps: () => {},
    getTargetContent: () => target,
    enterText: (text) => {
      target = text;
    },
    placeCursor: () => {},
    // Coming last, what the caller passes takes the place of the defaults above.
    followLink: () => {},
    ...more,
  });
  for (const drawing of drawings) drawing.recalculate();
  const event = (keys: Partial<CMouseEventHandler>): CMouseEventHandler =>
    ({ ShiftKey: false, CtrlKey: false, IsLocked: true, ClickCount: 1, ...keys }) as CMouseEventHandler;
  /** The button goes down at the first point, and up at the last. */
  const drag = (points: readonly Point[], keys: Partial<CMouseEventHandler> = {}): void => {
    // One point alone makes a click without a move. With more, the last gets a move before the
    // button goes up there.
    controller.onMouseDown(event(keys), ...points[0]!, 0);
    for (const point of points.slice(1)) controller.onMouseMove(event(keys), ...point, 0);
    controller.onMouseUp(event(keys), ...points.at(-1)!, 0);
  };
  // The target is handed out through a function, because the variable is set later, when text is
  // entered.
  return { controller, drawings, drag, steps, getTarget: () => target };
}
