import type { CDocumentContentBase } from '../../word/content/CDocumentContentBase.ts';
import { historydescription_Spreadsheet_Remove } from '../base/codes/historyDescriptions.ts';
import type { CGraphicsBase } from '../graphics/CGraphicsBase.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import { drawingOfText, pressedText, textAt } from '../shapes/objects/drawingTexts.ts';
import { toFrame } from '../shapes/objects/objectBounds.ts';
import type { DrawingSelector } from '../shapes/objects/types.ts';
import type { EditorKeyEvent } from '../view/input/types.ts';
import type { CMouseEventHandler } from '../view/pointer/mouse.ts';
import { canMoveDrawing, cursorOfHandle, hitToHandles, isInline } from './handles.ts';
import { type CDrawingControllerStateBase, MoveState, NullState } from './states/controllerStates.ts';
import { type FrameTrack, MoveShapeImageTrack } from './tracks/frameTracks.ts';

const Key = { Backspace: 8, Escape: 27, Left: 37, Up: 38, Right: 39, Down: 40, Delete: 46 } as const;

/** The ways of the arrow keys. */
const directions: Readonly<Record<number, readonly [x: number, y: number]>> = {
  [Key.Left]: [-1, 0],
  [Key.Up]: [0, -1],
  [Key.Right]: [1, 0],
  [Key.Down]: [0, 1],
};
/** How far the arrow keys move a drawing, in millimetres; with the control key held, it is a dot of the screen. */
const step = 2.5;

/** What the drawings lie on. */
export interface DrawingSurface {
  /** All drawings, from below. */
  getDrawingObjects(): readonly CGraphicObjectBase[];
  removeDrawing(drawing: CGraphicObjectBase): void;
  /** Changes the drawings as one step to undo; does nothing where nothing may be changed. */
  changeDrawings(description: number, change: () => void): void;
  /** Puts a drawing that stands in a line to the letters at a point. */
  moveInline?(drawing: CGraphicObjectBase, x: number, y: number, page: number): void;
  canEdit(): boolean;
  /** What is selected or dragged looks different now. */
  updateOverlay(): void;
}

/** Selects the drawings of one surface, and moves, sizes and turns them under the pointer. */
export class DrawingObjectsController implements DrawingSelector {
  curState: CDrawingControllerStateBase = new NullState(this);
  selectedObjects: CGraphicObjectBase[] = [];
  selection: { textSelection: CGraphicObjectBase | null; groupSelection: CGraphicObjectBase | null } = {
    textSelection: null,
    groupSelection: null,
  };
  /** What waits for the pointer to travel, and what is being dragged. */
  arrPreTrackObjects: FrameTrack[] = [];
  arrTrackObjects: FrameTrack[] = [];

  constructor(readonly drawingObjects: DrawingSurface) {}

  changeCurrentState(state: CDrawingControllerStateBase): void {
    this.curState = state;
  }

  // Selection

  selectObject(drawing: CGraphicObjectBase, page: number): void {
    drawing.select(this, page);
  }

  deselectObject(drawing: CGraphicObjectBase): void {
    if (this.selectedObjects.includes(drawing)) drawing.deselect(this);
  }

  resetSelection(): void {
    for (const drawing of [...this.selectedObjects]) drawing.deselect(this);
    this.selectedObjects = [];
    this.selection = { textSelection: null, groupSelection: null };
    this.updateOverlay();
  }

  resetSelectionState(): void {
    this.resetSelection();
    this.clearTracks();
    this.changeCurrentState(new NullState(this));
  }

  selectAll(): void {
    this.resetSelection();
    const drawings = this.drawingObjects.getDrawingObjects();
    for (const drawing of drawings) this.selectObject(drawing, drawing.pageIndex);
    this.updateOverlay();
  }

  /** The selected drawings that are still there: others may have gone with a step that was undone. */
  getSelectedArray(): CGraphicObjectBase[] {
    const present = this.drawingObjects.getDrawingObjects();
    return this.selectedObjects.filter((drawing) => present.includes(drawing));
  }

  updateOverlay(): void {
    this.drawingObjects.updateOverlay();
  }

  // Tracks

  swapTrackObjects(): void {
    this.arrTrackObjects = this.arrPreTrackObjects;
    this.arrPreTrackObjects = [];
  }

  clearTracks(): void {
    this.arrPreTrackObjects = [];
    this.arrTrackObjects = [];
  }

  checkSelectedObjectsForMove(): void {
    this.arrPreTrackObjects = this.getSelectedArray()
      .filter(canMoveDrawing)
      .map((drawing) => new MoveShapeImageTrack(drawing));
  }

  /** Writes what was dragged into the drawings, as one step to undo. */
  commitTracks(description: number, drop?: { x: number; y: number; page: number }): void {
    const tracks = this.arrTrackObjects.filter(({ bIsTracked }) => bIsTracked);
    this.clearTracks();
    this.changeCurrentState(new NullState(this));
    if (tracks.length)
      this.drawingObjects.changeDrawings(description, () => {
        for (const track of tracks) {
          const { originalObject: drawing } = track;
          if (!drop || !isInline(drawing)) track.trackEnd();
          else this.drawingObjects.moveInline?.(drawing, drop.x, drop.y, drop.page);
        }
      });
    this.updateOverlay();
  }

  drawTracks(graphics: CGraphicsBase): void {
    for (const track of this.arrTrackObjects) track.draw(graphics);
  }

  // The pointer

  onMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    return this.curState.onMouseDown(event, x, y, page);
  }
  onMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    return this.curState.onMouseMove(event, x, y, page);
  }
  onMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    return this.curState.onMouseUp(event, x, y, page);
  }

  /** The topmost drawing that a press at a point would take. */
  findDrawing(x: number, y: number): CGraphicObjectBase | null {
    const drawings = this.drawingObjects.getDrawingObjects();
    return (
      drawings.findLast((drawing) => drawing.hit(x, y) || (drawing.selected && drawing.hitInBoundingRect(x, y))) ?? null
    );
  }

  /** Whether a press is meant for a drawing, and not for the text in it or under it. */
  takesPress(event: CMouseEventHandler, x: number, y: number): boolean {
    if (!this.drawingObjects.canEdit()) return false;
    const selected = this.getSelectedArray();
    if (selected.some((drawing) => hitToHandles(drawing, x, y) || drawing.hitInBoundingRect(x, y))) return true;
    const isChoosing = selected.length > 0 && !this.selection.textSelection && (event.CtrlKey || event.ShiftKey);
    if (!isChoosing) {
      const drawings = this.drawingObjects.getDrawingObjects();
      if (event.ClickCount > 1 ? textAt(drawings, x, y) : pressedText(drawings, x, y)) return false;
    }
    return this.findDrawing(x, y) !== null;
  }

  /** The cursor has gone into a text: its drawing is selected with it. */
  selectText(text: CDocumentContentBase, page: number): void {
    const drawing = drawingOfText(text);
    if (!drawing || this.selection.textSelection === drawing) return;
    this.resetSelection();
    this.selectObject(drawing.group?.getMainGroup() ?? drawing, page);
    this.selection.textSelection = drawing;
  }

  /** Whether drawings are selected, and no text in them. */
  hasDrawings(): boolean {
    return !this.selection.textSelection && this.getSelectedArray().length > 0;
  }

  // What fingers ask

  /** What surrounds the selected drawings on their page; null without any. */
  getSelectedObjectsBounds(): { minX: number; minY: number; maxX: number; maxY: number; pageIndex: number } | null {
    if (!this.hasDrawings()) return null;
    const drawings = this.getSelectedArray();
    const corners = drawings.flatMap(({ extX, extY, transform }) =>
      [
        [0, 0],
        [extX, 0],
        [extX, extY],
        [0, extY],
      ].map(([x, y]) => toFrame(transform, x!, y!)),
    );
    const xs = corners.map(([x]) => x);
    const ys = corners.map(([, y]) => y);
    return {
      minX: Math.min(...xs),
      minY: Math.min(...ys),
      maxX: Math.max(...xs),
      maxY: Math.max(...ys),
      pageIndex: drawings[0]!.selectStartPage,
    };
  }

  /** Whether a press at a point takes hold of a drawing; with the flag, only of one that is selected. */
  isPointInDrawingObjects3(x: number, y: number, _page: number, isSelected: boolean): boolean {
    if (!this.drawingObjects.canEdit()) return false;
    const isText = this.selection.textSelection !== null;
    // While a text is edited, a finger near the frame is still meant for the text.
    const isHeld = this.getSelectedArray().some(
      (drawing) =>
        hitToHandles(drawing, x, y) ||
        (isText
          ? drawing.hitInBoundingRect(x, y) && !textAt([drawing], x, y)
          : drawing.hitInBoundingRect(x, y) || drawing.hit(x, y)),
    );
    return isHeld || (!isSelected && this.findDrawing(x, y) !== null);
  }

  getCursorType(x: number, y: number): string | null {
    if (!this.drawingObjects.canEdit()) return null;
    for (const drawing of this.getSelectedArray()) {
      const handle = hitToHandles(drawing, x, y);
      if (handle) return cursorOfHandle(drawing, handle);
    }
    return this.findDrawing(x, y) ? 'move' : null;
  }

  // Commands

  remove(): boolean {
    const drawings = this.getSelectedArray();
    if (!drawings.length || !this.drawingObjects.canEdit()) return false;
    this.resetSelection();
    this.drawingObjects.changeDrawings(historydescription_Spreadsheet_Remove, () => {
      for (const drawing of drawings) this.drawingObjects.removeDrawing(drawing);
    });
    return true;
  }

  /** What keys do with selected drawings; answers whether the key was used. */
  onKeyDown({ keyCode, ctrlKey }: EditorKeyEvent): boolean {
    if (!this.hasDrawings()) return false;
    if (keyCode === Key.Delete || keyCode === Key.Backspace) return this.remove();
    if (keyCode === Key.Escape) {
      this.resetSelection();
      return true;
    }
    const direction = directions[keyCode];
    if (!direction) return false;
    const length = ctrlKey ? this.getSelectedArray()[0]!.convertPixToMM(1) : step;
    return this.moveSelectedObjects(direction[0] * length, direction[1] * length);
  }

  /** Moves what is selected without the pointer. */
  moveSelectedObjects(dx: number, dy: number): boolean {
    this.checkSelectedObjectsForMove();
    // The arrow keys lead past a drawing in a line, as past a letter.
    this.arrPreTrackObjects = this.arrPreTrackObjects.filter(({ originalObject }) => !isInline(originalObject));
    const [major] = this.arrPreTrackObjects;
    if (!major || !this.drawingObjects.canEdit()) {
      this.clearTracks();
      return false;
    }
    this.swapTrackObjects();
    const state = new MoveState(this, major.originalObject, 0, 0);
    state.moveBy(dx, dy);
    state.commit();
    return true;
  }
}
