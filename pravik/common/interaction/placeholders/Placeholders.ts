/*
 * Paints the buttons of waiting drawings, finds the one under the pointer and starts what a click
 * on it does. Each call asks `find` for the placeholders again and compares them by their drawing,
 * so the `Placeholder` objects may be made anew between calls. The button under the pointer is
 * kept in `over`, which `hover` sets and `draw` reads to highlight it. A press only changes the
 * controller's state; the host hears of the click when the button is let go.
 */
import { c_oKweMouseMoveDataTypes } from '../../base/codes/editorNotices.ts';
import { editor } from '../../base/globals.ts';
import { CMouseMoveData } from '../../view/pointer/CMouseMoveData.ts';
import { g_mouse_button_right } from '../../view/pointer/events.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import type { DrawingHit } from '../hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import type { DrawingMarks } from '../overlay/DrawingMarks.ts';
import { CDrawingControllerStateBase } from '../states/controllerStates.ts';
import { buttonIcons } from './buttonIcons.ts';
import type { Placeholder } from './Placeholder.ts';

/** Who listens to what lies under the pointer. */
interface PointerHost {
  sync_MouseMoveStartCallback?(): void;
  sync_MouseMoveCallback?(data: CMouseMoveData): void;
  sync_MouseMoveEndCallback?(): void;
}

/** A button was pressed. What it inserts is asked for when it is let go: only then may a page open files. */
class PressedState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    private readonly click: () => void,
  ) {
    super(controller);
  }
  override onMouseUp(): boolean {
    // The state is given up first, because the click then resets and rebuilds the selection of the
    // same controller.
    this.cancel();
    this.click();
    return true;
  }
}

/** The buttons of drawings that wait for their content, over all else. */
export class Placeholders implements DrawingMarks {
  constructor(
    private readonly controller: DrawingObjectsController,
    private readonly find: () => Placeholder[],
  ) {}

  private get objects(): Placeholder[] {
    // In view mode the list is empty, so nothing is drawn, hit or pressed. Without an editor the
    // placeholders are still looked up.
    return editor?.isViewMode ? [] : this.find();
  }

  /** The button under the pointer. */
  private over: Pick<DrawingHit, 'drawing' | 'index'> | null = null;

  hover(hit: DrawingHit | null, event: CMouseEventHandler): void {
    const { over } = this;
    // Moves within one button end here, so the overlay is redrawn and the host told only on a
    // change. Two nulls count as equal too, since both sides give undefined.
    if (hit?.drawing === over?.drawing && hit?.index === over?.index) return;
    this.over = hit;
    this.controller.updateOverlay();
    const host = editor as PointerHost | null;
    // Start and end are sent on each change, the data between them only over a button. Leaving a
    // button thus sends start and end alone, with nothing to show.
    host?.sync_MouseMoveStartCallback?.();
    // When `hit` is null no placeholder matches, and the optional chain stops before `hit!.index`
    // is read.
    const button = this.objects.find((one) => one.drawing === hit?.drawing)?.buttons[hit!.index];
    if (button !== undefined) {
      const place = { X_abs: event.X, Y_abs: event.Y };
      const told = { ...place, Type: c_oKweMouseMoveDataTypes.Placeholder, PlaceholderType: button };
      host?.sync_MouseMoveCallback?.(Object.assign(new CMouseMoveData(), told));
    }
    host?.sync_MouseMoveEndCallback?.();
  }

  draw(painter: CAutoshapeTrack): void {
    const { over } = this;
    for (const placeholder of this.objects) {
      // This has to come before the sizes and corners are read below, as both depend on the scale
      // of this painter.
      placeholder.recalculateButtonsSize(painter.pixelsPerMM);
      const { buttons, center, buttonSize, buttonImageSize } = placeholder;
      for (const [index, corner] of placeholder.getButtonRects().entries()) {
        const isOver = over?.drawing === placeholder.drawing && over.index === index;
        painter.drawButton(center, corner, buttonSize, buttonIcons[buttons[index]!], buttonImageSize, isOver);
      }
    }
  }

  hit(x: number, y: number): Omit<DrawingHit, 'marks'> | null {
    for (const placeholder of this.objects) {
      const { drawing } = placeholder;
      // The scale is pixels per millimetre, the inverse of what one pixel measures: 0.25 mm to a
      // pixel gives 4. `isInside` sizes the buttons by it itself, so a hit needs no earlier
      // `draw`.
      const index = placeholder.isInside(x, y, 1 / drawing.convertPixToMM(1));
      if (index >= 0) return { drawing, place: 'point', index, cursor: 'pointer', content: null, link: null };
    }
    return null;
  }

  press({ drawing, index }: DrawingHit, event: CMouseEventHandler, _x: number, _y: number, page: number): void {
    const { controller } = this;
    const button = this.objects.find((one) => one.drawing === drawing)?.buttons[index];
    if (!drawing || button === undefined || event.Button === g_mouse_button_right) return;
    // The drawing, the button and the page are those of the press; the release does not look under
    // the pointer again.
    controller.changeCurrentState(
      new PressedState(controller, () => {
        // The drawing is selected before the event is sent, so that a listener finds it as the
        // selection to fill.
        controller.resetSelection();
        controller.selectMember(drawing, page);
        controller.updateSelectionState();
        editor?.sendEvent('kwe_onPlaceholderClick', button, { x: event.X, y: event.Y });
      }),
    );
  }
}
