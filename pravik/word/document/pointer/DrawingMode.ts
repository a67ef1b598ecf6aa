import type { DrawingObjectsController } from '../../../common/interaction/DrawingObjectsController.ts';
import type { EditorKeyEvent } from '../../../common/view/input/types.ts';
import type { CMouseEventHandler } from '../../../common/view/pointer/mouse.ts';
import type { CDocument } from '../CDocument.ts';
import type { PointerMode } from './pointerModes.ts';

/** A tool is in the hand that draws onto the pages: a shape, a line, a pen. It draws on the page that is pressed. */
export class DrawingMode implements PointerMode {
  private controller: DrawingObjectsController | null = null;

  constructor(
    private readonly document: CDocument,
    /** Gives the tool to what has the drawings of a page. */
    private readonly take: (controller: DrawingObjectsController) => void,
    /** The tool has been put away. */
    private readonly onEnd: () => void,
  ) {}

  get isResting(): boolean {
    return !this.controller?.getTool()?.isDrawing;
  }

  down(event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { document } = this;
    if (this.isResting) {
      document.enterDrawingText(null, page);
      // The cursor may stand on another page, and takes the document there.
      document.turnToPage(page);
      if (!this.goToPage(page)) return;
    }
    this.controller!.onMouseDown(event, x, y, page);
    this.checkEnd();
  }

  /** The tool is for a page now. Keys may have moved a selected drawing since, which takes the pointer from it. */
  private goToPage(page: number): boolean {
    const controller = this.document.getGraphicController(page);
    if (controller && (controller !== this.controller || !controller.getTool())) {
      this.leavePage();
      this.take(controller);
      this.controller = controller;
    }
    return controller !== null;
  }

  move(event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { document } = this;
    document.DrawingDocument?.SetCursorType('crosshair');
    if (this.isResting && (page !== document.CurPage || !this.goToPage(page))) return;
    this.controller!.onMouseMove(event, x, y, page);
    this.checkEnd();
  }

  up(event: CMouseEventHandler, x: number, y: number, page: number): void {
    if (!this.controller) return;
    this.controller.onMouseUp(event, x, y, page);
    this.checkEnd();
  }

  onKeyDown(event: EditorKeyEvent): boolean {
    if (!this.controller?.keyOnTool(event)) return false;
    this.checkEnd();
    return true;
  }

  /** What it was taken for is done. */
  private checkEnd(): void {
    if (!this.controller!.getTool()) this.end();
  }

  private end(): void {
    const { document } = this;
    document.pointerMode = null;
    document.DrawingDocument?.SetCursorType('default');
    document.UpdateSelection();
    document.UpdateInterface();
    this.onEnd();
  }

  /** Two fingers zoom: what one of them has begun goes, and the tool stays. */
  drop(): void {
    this.controller?.getTool()?.drop();
  }

  private leavePage(): void {
    if (this.controller?.getTool()) this.controller.curState.cancel();
  }

  cancel(): void {
    this.leavePage();
    this.end();
  }
}
