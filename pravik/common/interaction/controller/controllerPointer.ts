import { editor } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import { isOnPlayButton } from '../../shapes/media/playButton.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../shapes/objects/CImageShape.ts';
import { COleObject } from '../../shapes/objects/COleObject.ts';
import { CShape } from '../../shapes/objects/CShape.ts';
import { CheckObjectLine, toFrame } from '../../shapes/objects/objectBounds.ts';
import { isPlainShape, isTextPressed } from '../../shapes/objects/text/drawingTexts.ts';
import { g_mouse_button_right } from '../../view/pointer/events.ts';
import type { CMouseEventHandler } from '../../view/pointer/mouse.ts';
import { ConnectorEndState } from '../connectors/ConnectorEndState.ts';
import type { DrawingObjectsController } from '../DrawingObjectsController.ts';
import { isInline } from '../handles.ts';
import { type DrawingHit, type HitPlace, plainPointer } from '../hits/DrawingHit.ts';
import { PreChangeAdjState } from '../states/adjustStates.ts';
import { PreHandleState, PreMoveState, SelectionFrameState } from '../states/controllerStates.ts';
import { SlicerState } from '../states/SlicerState.ts';
import { topOf } from './controllerSelection.ts';

/** A finger has rested after so many milliseconds. */
const longPress = 500;

/** So near to its frame, in pixels, a tap is meant for the drawing. */
const nearFrame = 6;

/** What a click does. A finger that has rested on what is selected asks for its menu instead. */
function unlessRested(
  { isFinger, Time }: CMouseEventHandler,
  click: () => void,
): (release: CMouseEventHandler) => void {
  return (release) => {
    if (!isFinger || release.Time - Time < longPress) click();
  };
}

/** Where a press is meant for a drawing as a whole. Films have links of their own, which lead nowhere. */
const openPlaces: readonly HitPlace[] = ['body', 'rim', 'link'];

/** Asks for the film or the sound of a picture, where its button is pressed. */
function playMedia(drawing: CGraphicObjectBase, x: number, y: number): boolean {
  const data = drawing instanceof CImageShape && isOnPlayButton(drawing, x, y) ? drawing.getMediaData() : null;
  if (data) editor?.sendEvent('kwe_onPlayMedia', data);
  return data !== null;
}

/** What a press does, by what lies under it. */
export const controllerPointer = methodsOf<DrawingObjectsController>()({
  /** False leaves the press to the text under it. */
  pressHit(hit: DrawingHit | null, event: CMouseEventHandler, x: number, y: number, page: number): boolean {
    if (hit && this.openDrawing(hit, event, x, y)) return true;
    if (hit?.place === 'link' && event.Button !== g_mouse_button_right) {
      if (hit.macro) this.drawingObjects.runMacro?.(hit.macro);
      else this.drawingObjects.followLink(hit.link!.id || hit.link!.action || '');
      return true;
    }
    if (!this.drawingObjects.canEdit()) return this.selectToCopy(hit, event, page);
    const isMenu = event.Button === g_mouse_button_right;
    if (hit?.drawing && !isMenu && this.checkFormatPainterOnMouseEvent(x, y, page)) return true;
    if (hit?.marks) {
      hit.marks.press?.(hit, event, x, y, page);
      return true;
    }
    this.endMarks();
    if (!hit) return this.pressGround(event, x, y);
    const { drawing, place, index } = hit;
    if (!drawing) return false;
    if (place === 'button' && event.Button !== g_mouse_button_right) {
      this.changeCurrentState(new SlicerState(this, drawing));
      this.drawingObjects.useDrawing?.(drawing, 'press', event, x, y);
      return true;
    }
    if (place === 'text') {
      if (!this.isDrawingMeant(hit, event, x, y)) return false;
      // A finger that does not move goes into the text of what alone is selected.
      const selected = this.getSelectedArray();
      if (event.isFinger && selected.length === 1 && selected[0] === drawing) {
        this.checkSelectedObjectsForMove();
        const enter = unlessRested(event, () => this.drawingObjects.placeCursor(x, y, page));
        this.changeCurrentState(new PreMoveState(this, x, y, page, drawing, enter));
        return true;
      }
    }
    if (event.Button === g_mouse_button_right) {
      if (!this.isSelected(drawing)) this.selectAlone(topOf(drawing), page);
    } else if (place === 'handle' && drawing instanceof CShape && CheckObjectLine(drawing))
      this.changeCurrentState(new ConnectorEndState(this, drawing, index, x, y));
    else if (place === 'handle') {
      this.workOnWhole(drawing);
      this.changeCurrentState(new PreHandleState(this, drawing, index, x, y));
    } else if (place === 'adjustment' && drawing instanceof CShape)
      this.changeCurrentState(new PreChangeAdjState(this, drawing, hit));
    else if (this.isToWrite(hit, event, x, y)) this.pressToWrite(drawing as CShape, event, x, y, page);
    else this.pressBody(drawing, event, x, y, page);
    this.updateOverlay();
    return true;
  },

  /** Whether a press begins a second click on a shape beside what it says. With a key held, that is for the selection. */
  isToWrite({ drawing, place }: DrawingHit, event: CMouseEventHandler, x: number, y: number): boolean {
    const { Button, ClickCount, CtrlKey, ShiftKey } = event;
    const isSecond = ClickCount > 1 && Button !== g_mouse_button_right && !ShiftKey && !CtrlKey;
    if (!isSecond || !(drawing instanceof CShape) || !this.drawingObjects.canEdit()) return false;
    if (place === 'text') return !isTextPressed(drawing, x, y, false);
    return !drawing.getDocContent() && drawing.canEditText();
  },
  /** Its release goes into the text: who has just selected the shape may also drag it at once. */
  pressToWrite(drawing: CShape, event: CMouseEventHandler, x: number, y: number, page: number): void {
    const write = (): void => {
      this.selectAlone(topOf(drawing), page);
      this.selectMember(drawing, page);
      if (isPlainShape(drawing) || !drawing.getDocContent()) this.startEditTextCurrentShape();
      else this.drawingObjects.placeCursor(x, y, page);
    };
    if (!this.isSelected(drawing)) this.selectAlone(topOf(drawing), page);
    this.checkSelectedObjectsForMove();
    this.changeCurrentState(new PreMoveState(this, x, y, page, drawing, unlessRested(event, write)));
  },

  /** Lets go of a drawing whose handles were tapped beside it. Answers whether they were: what lies below them is meant. */
  leaveHandlesAt(x: number, y: number, page: number): boolean {
    const { drawing, place } = this.hitTest(x, y, page) ?? {};
    if (!drawing?.invertTransform || !(place === 'handle' || place === 'adjustment' || place === 'rim')) return false;
    const [px, py] = toFrame(drawing.invertTransform, x, y);
    const near = drawing.convertPixToMM(nearFrame);
    if (px > -near && px < drawing.extX + near && py > -near && py < drawing.extY + near) return false;
    this.resetSelection();
    return true;
  },

  /** Who only reads can take a drawing along: with the button that asks for a menu, or a finger that rests. */
  selectToCopy(hit: DrawingHit | null, { Button, isLongPress }: CMouseEventHandler, page: number): boolean {
    const isMenuWanted = Button === g_mouse_button_right || isLongPress;
    const isSelected = Boolean(hit?.drawing && this.isSelected(hit.drawing));
    const isMeant = isMenuWanted && Boolean(hit?.drawing) && (isSelected || hit!.place !== 'text');
    if (!isMeant && this.hasDrawings()) this.resetSelection();
    if (isMeant && !isSelected) this.selectAlone(topOf(hit!.drawing!), page);
    this.updateOverlay();
    return isMeant;
  },

  /**
   * Whether a press is for a drawing, not for its text: a finger may take what is selected anywhere, and a shape that says
   * nothing; a menu is asked for all that is selected; and the look of a drawing is for a whole shape. Tables would get it
   * in all their cells.
   */
  isDrawingMeant(hit: DrawingHit, event: CMouseEventHandler, x: number, y: number): boolean {
    const { drawing, place } = hit;
    const { isFinger, ClickCount, Button } = event;
    if (place !== 'text' || this.isToWrite(hit, event, x, y)) return true;
    const isMenu = Button === g_mouse_button_right;
    if (!isMenu && drawing instanceof CShape && editor?.brush?.getDrawingLook()) return true;
    const isTap = isFinger && ClickCount < 2;
    if (isTap && drawing && isPlainShape(drawing)) return true;
    return (isTap || isMenu) && this.hasDrawings() && this.isSelected(drawing);
  },

  /** A second press opens an embedded object. Who only reads plays films with the first: nothing else could be meant. */
  openDrawing({ drawing, place, marks }: DrawingHit, event: CMouseEventHandler, x: number, y: number): boolean {
    if (event.Button === g_mouse_button_right || marks || !drawing || !openPlaces.includes(place)) return false;
    if (!this.drawingObjects.canEdit() && playMedia(drawing, x, y)) return true;
    if (event.ClickCount < 2 || !(drawing instanceof COleObject)) return false;
    this.handleOleObjectDoubleClick(drawing);
    return true;
  },

  /** An old equation can become one of the document, and a workbook opens over that; other objects offer their files. */
  handleOleObjectDoubleClick(object: COleObject): void {
    const canEdit = this.drawingObjects.canEdit();
    if (canEdit && object.canEditTableOleObject()) void editor?.kwe_editOleTableInFrameEditor?.(object);
    else if (!object.m_oMathObject) object.runPlugin();
    else if (canEdit) editor?.sendEvent('kwe_onConvertEquationToMath', object);
  },

  /** A finger rests on a drawing: that is selected with the others. */
  addDrawingAt(x: number, y: number, page: number): boolean {
    const hit = this.hitTest(x, y, page, { ...plainPointer, CtrlKey: true });
    if (!hit?.drawing || hit.place === 'text' || !this.drawingObjects.canEdit()) return false;
    this.joinDrawing(topOf(hit.drawing), page);
    this.drawingObjects.sendGraphicObjectProps();
    this.updateOverlay();
    return true;
  },

  /** Selects a drawing with the others. One in a line is a character of it: it is selected alone. */
  joinDrawing(drawing: CGraphicObjectBase, page: number): void {
    if ([drawing, ...this.selectedObjects].some(isInline)) {
      this.selectAlone(drawing, page);
      return;
    }
    this.resetInternalSelection();
    this.selectObject(drawing, page);
  },

  /** On empty ground nothing stays selected, unless a key is held. */
  pressGround(event: CMouseEventHandler, x: number, y: number): boolean {
    const before = event.ShiftKey || event.CtrlKey ? [...this.selectedObjects] : [];
    this.resetSelection();
    for (const drawing of before) this.selectObject(drawing, drawing.pageIndex);
    if (!this.drawingObjects.hasRubberBand || event.isFinger || event.Button === g_mouse_button_right) return false;
    this.changeCurrentState(new SelectionFrameState(this, x, y, before));
    return true;
  },

  selectAlone(drawing: CGraphicObjectBase, page: number): void {
    this.resetSelection();
    this.selectObject(drawing, page);
  },

  /** A handle of the group concerns the whole group. */
  workOnWhole(drawing: CGraphicObjectBase): void {
    if (drawing === this.selection.groupSelection) this.resetInternalSelection();
  },

  /**
   * The first click takes a group, the second a member of it. What is selected moves with the pointer; when it stays, the
   * release decides what the click was for.
   */
  pressBody(drawing: CGraphicObjectBase, event: CMouseEventHandler, x: number, y: number, page: number): void {
    this.workOnWhole(drawing);
    const top = topOf(drawing);
    const isMore = event.ShiftKey || event.CtrlKey;
    const { groupSelection } = this.selection;
    let click = (): void => {};
    if (groupSelection && groupSelection === top && drawing !== top) {
      const isSelected = groupSelection.selectedObjects.includes(drawing);
      if (!isSelected) {
        if (!isMore) groupSelection.resetSelection(this);
        this.selectMember(drawing, page);
      }
      click = () => {
        const isAlone = groupSelection.selectedObjects.length === 1 && !isMore;
        if (isSelected && isAlone && drawing.parts) this.pressPart(drawing, event, x, y, page);
        else if (isSelected) this.clickMember(groupSelection, drawing, isMore, page);
      };
    } else if (this.selectedObjects.includes(top)) {
      click = () => {
        if (isMore) this.deselectObject(top);
        else if (this.selectedObjects.length > 1) this.selectAlone(top, page);
        else if (top instanceof CGroupShape && drawing !== top) this.selectMember(drawing, page);
        else this.pressPart(drawing, event, x, y, page);
      };
    } else if (isMore) this.joinDrawing(top, page);
    else this.selectAlone(top, page);
    this.checkSelectedObjectsForMove();
    const finish = unlessRested(event, click);
    this.changeCurrentState(
      new PreMoveState(this, x, y, page, drawing, (release) => {
        if (playMedia(drawing, x, y)) return;
        finish(release);
        this.drawingObjects.sendGraphicObjectProps();
      }),
    );
  },

  /** Selects what lies within a selected drawing. A double click on a title goes into its text. */
  pressPart(drawing: CGraphicObjectBase, event: CMouseEventHandler, x: number, y: number, page: number): void {
    const { parts } = drawing;
    parts?.press(x, y);
    if (event.ClickCount < 2 || !parts?.canWrite || !this.startWritingPart(drawing)) return;
    this.drawingObjects.placeCursor(x, y, page);
  },

  /** With a key held, a click takes a member out of the selection; without members, the group is left. */
  clickMember(group: CGroupShape, member: CGraphicObjectBase, isMore: boolean, page: number): void {
    if (!isMore) {
      group.resetSelection(this);
      this.selectMember(member, page);
      return;
    }
    group.deselectObject(member);
    if (!group.selectedObjects.length) this.resetInternalSelection();
  },
});
