import { editor } from '../../base/globals.ts';
import { g_mouse_button_right } from '../../view/pointer/events.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import type { DrawingHit } from '../hits/DrawingHit.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import type { DrawingMarks } from '../overlay/DrawingMarks.ts';
import { CDrawingControllerStateBase } from '../states/controllerStates.ts';
import { buttonIcons } from './buttonIcons.ts';
import type { Placeholder } from './Placeholder.ts';

/** A button was pressed. What it inserts is asked for when it is let go: only then may a page open files. */
class PressedState extends CDrawingControllerStateBase {
  constructor(
    controller: DrawingObjectsController,
    private readonly click: () => void,
  ) {
    super(controller);
  }
  override onMouseUp(): boolean {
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
    return editor?.isViewMode ? [] : this.find();
  }

  draw(painter: CAutoshapeTrack): void {
    for (const placeholder of this.objects) {
      placeholder.recalculateButtonsSize(painter.pixelsPerMM);
      const { buttons, center, buttonSize, buttonImageSize } = placeholder;
      for (const [index, corner] of placeholder.getButtonRects().entries())
        painter.drawButton(center, corner, buttonSize, buttonIcons[buttons[index]!], buttonImageSize);
    }
  }

  hit(x: number, y: number): Omit<DrawingHit, 'marks'> | null {
    for (const placeholder of this.objects) {
      const { drawing } = placeholder;
      const index = placeholder.isInside(x, y, 1 / drawing.convertPixToMM(1));
      if (index >= 0) return { drawing, place: 'point', index, cursor: 'pointer', content: null, link: null };
    }
    return null;
  }

  press({ drawing, index }: DrawingHit, event: CMouseEventHandler, _x: number, _y: number, page: number): void {
    const { controller } = this;
    const button = this.objects.find((one) => one.drawing === drawing)?.buttons[index];
    if (!drawing || button === undefined || event.Button === g_mouse_button_right) return;
    controller.changeCurrentState(
      new PressedState(controller, () => {
        controller.resetSelection();
        controller.selectMember(drawing, page);
        controller.updateSelectionState();
        editor?.sendEvent('kwe_onPlaceholderClick', button, { x: event.X, y: event.Y });
      }),
    );
  }
}
