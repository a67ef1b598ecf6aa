import { hdrftr_Footer, hdrftr_Header } from '../../../common/base/codes/binary/documentProperties.ts';
import { editor, History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { g_mouse_button_right } from '../../../common/view/pointer/events.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../../../common/view/pointer/mouse.ts';
import type { LinkTarget } from '../../fields/LinkTarget.ts';
import type { ParaHyperlink } from '../../fields/ParaHyperlink.ts';
import type { NearestPos } from '../../paragraph/caret/nearPosition.ts';
import { type DocumentPosition, isSamePlace } from '../../sections/CompareDocumentPositions.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';
import { docpostype_Content, docpostype_DrawingObjects, docpostype_HdrFtr } from '../elementTypes.ts';
import { isLookKept } from '../forms/findControl.ts';
import { Press, type PressedMargin } from './Press.ts';
import { BorderDragMode, type PointerMode } from './pointerModes.ts';

/** A hand that only presses moves no farther than this, in millimetres. */
const steady = 1;

/** What a selection grows by while the button is held: letters, words after a double click, whole paragraphs. */
export const unitOfClicks = ['letter', 'letter', 'word', 'paragraph'] as const;
export type SelectionUnit = (typeof unitOfClicks)[number];
export interface ChosenUnit {
  readonly unit: SelectionUnit;
  readonly places: DocumentPosition;
}

/** The pointer over the pages. Points are millimetres on a page. */
export const documentPointer = methodsOf<CDocument>()({
  OnMouseDown(event: CMouseEventHandler, pageX: number, pageY: number, page: number): void {
    this.reachPage(page);
    if (page < 0 || page >= this.Pages.length) return;
    if (this.pointerMode) {
      this.useTool((tool) => tool.down(event, pageX, pageY, page));
      return;
    }
    this.takeBackRoom();
    this.gap = null;
    const press = new Press();
    this.press = press;
    if (event.Button === g_mouse_button_right) press.margin = this.marginAt(pageX, pageY, page);
    if (press.margin) return;
    this.CurPage = page;
    if (event.Button === g_mouse_button_right) {
      if (this.pressDrawing(event, pageX, pageY, page)) return;
      if (!this.isTextSelectedAt(pageX, pageY, page)) this.placeCursor(pageX, pageY, page);
      return;
    }
    if (this.pressFrame(pageX, pageY, page)) return;
    this.pressControl(event, pageX, pageY, page);
    if (this.pressDrawing(event, pageX, pageY, page)) return;
    const isPlain = press.control === null;
    if (isPlain && this.grabSelectedText(event, pageX, pageY, page)) return;
    const clicks = isPlain ? Math.min(event.ClickCount, unitOfClicks.length - 1) : 1;
    this.selectionUnit = unitOfClicks[clicks]!;
    const wasInHeader = this.CurPos.Type === docpostype_HdrFtr;
    this.enterTextAt(pageX, pageY, page, clicks > 1);
    const [x, y] = this.toTarget(pageX, pageY);
    // The click that opens a header selects nothing there.
    const isOpened = !wasInHeader && this.CurPos.Type === docpostype_HdrFtr;
    if (event.ShiftKey || isOpened) {
      if (!isOpened) this.resumeUnit();
      this.MoveCursorToXY(x, y, !isOpened, true, page);
      this.UpdateSelection();
      return;
    }
    if (clicks === 1 && isPlain && this.grabTableBorder(x, y, page)) return;
    if (clicks === 1 && isPlain) press.link = this.findLink(pageX, pageY, page);
    this.Selection_SetStart(x, y, page, event);
    if (clicks > 1) this.Selection_SetEnd(x, y, page, event);
    this.UpdateSelection();
  },

  /** The word or the paragraph that was chosen stays selected, whichever way Shift takes the selection. */
  resumeUnit(): void {
    const { unit, places } = this.chosenUnit;
    if (unit !== 'letter' && isSamePlace(places, this.getSelectedPlaces())) this.selectionUnit = unit;
  },
  releaseUnit(): void {
    const { selectionUnit: unit } = this;
    this.chosenUnit = { unit, places: unit === 'letter' ? [] : this.getSelectedPlaces() };
    this.selectionUnit = 'letter';
  },

  /** Room that a double click has made behind a text goes again where nothing was written in it. */
  takeBackRoom(): void {
    if (!History.Is_ExtendDocumentToPos?.()) return;
    this.Document_Undo();
    History.ClearRedo?.();
    this.UpdateUndoRedo();
  },

  useTool(use: (tool: PointerMode) => void): void {
    this.isToolUsed = true;
    try {
      use(this.pointerMode!);
    } finally {
      this.isToolUsed = false;
    }
  },

  /** A page is worked on, whatever is there. */
  turnToPage(page: number): void {
    this.reachPage(page);
    this.CurPage = page;
  },

  OnMouseMove(event: CMouseEventHandler, pageX: number, pageY: number, page: number): void {
    if (event.IsLocked) this.reachPage(page);
    else if (this.isPageWaiting(page)) return;
    if (this.pointerMode) {
      this.useTool((tool) => tool.move(event, pageX, pageY, page));
      return;
    }
    if (this.dragDrawings(event, pageX, pageY, page)) return;
    if (event.IsLocked) this.leaveLabel(pageX, pageY, page);
    const { Selection } = this.getTargetContent();
    if (!event.IsLocked || !Selection.Start) {
      this.UpdateCursorType(pageX, pageY, page);
      return;
    }
    this.press.link = null;
    this.Selection_SetEnd(...this.toTarget(pageX, pageY), page, event);
    this.UpdateSelection();
  },

  /** Who drags on from the number of a list item means the text behind it. */
  leaveLabel(pageX: number, pageY: number, page: number): void {
    const text = this.getTargetContent();
    const paragraph = text.getSelectedLabels()?.CurPara;
    const label = paragraph?.getLabelRect();
    if (!paragraph || !label) return;
    const [x, y] = this.toTarget(pageX, pageY);
    const isAcross = x > label.X - steady && x < label.X + label.W + steady;
    if (page === label.Page && isAcross && y > label.Y && y < label.Y + label.H) return;
    this.RemoveSelection();
    paragraph.MoveCursorToStartPos(false);
    this.StartSelectionFromCurPos();
    text.Selection.Start = true;
  },

  OnMouseUp(event: CMouseEventHandler, pageX: number, pageY: number, page: number): void {
    if (this.pointerMode) {
      this.useTool((tool) => tool.up(event, pageX, pageY, page));
      return;
    }
    if (this.dropDrawings(event, pageX, pageY, page)) {
      this.releaseControl(pageX, pageY);
      return;
    }
    // A click alone selects nothing: what was dragged over, the moves have selected.
    if (this.getTargetContent().Selection.Start) this.stopSelection();
    const { link } = this.press;
    this.press.link = null;
    this.releaseUnit();
    this.private_UpdateCursorXY(true, true);
    this.UpdateInterface();
    this.UpdateSelection();
    editor?.sendEvent('kwe_onSelectionEnd');
    // A finger does not rest over things: what there is to say of them, a tap asks for.
    if (this.DrawingDocument?.m_oWordControl.fingers.isFinger) {
      this.tellHovered([]);
      this.UpdateCursorType(pageX, pageY, page);
    }
    if (this.releaseControl(pageX, pageY) || this.useControlBeside(event)) return;
    this.leaveFormBeside(pageX, pageY, page);
    this.enterPart();
    this.enterEmptyField();
    if (event.Button !== g_mouse_button_right && this.IsSelectionEmpty()) {
      this.showCommentsAt(pageX, pageY, page);
      this.textAnnotator?.onClick();
    }
    // While the text is edited, a plain click sets the cursor; in a document for reading it follows the link.
    if (link && (event.CtrlKey || editor?.isViewMode)) this.followLink(link);
  },

  placeCursor(x: number, y: number, page: number): void {
    this.enterTextAt(x, y, page, false);
    this.MoveCursorToXY(...this.toTarget(x, y), false, true, page);
    this.private_UpdateCursorXY(true, true);
    this.UpdateInterface();
    this.UpdateSelection();
  },

  /** The table whose border can be dragged at a point. */
  findTableBorder(x: number, y: number, page: number): CTable | null {
    return this.canEnterText() ? this.getTargetContent().IsTableBorder(x, y, this.pageOfTarget(page)) : null;
  },

  grabTableBorder(x: number, y: number, page: number): boolean {
    const table = this.findTableBorder(x, y, page);
    if (!table?.grabBorder(x, y, page)) return false;
    this.pointerMode = new BorderDragMode(this, table);
    return true;
  },

  /** Fingers move the lines at the sides of the cell with the cursor alone: everywhere else, they scroll. */
  grabColumnLine(pageX: number, pageY: number, page: number): boolean {
    const table = this.canEnterText() ? this.onTarget('getCurrentTable') : null;
    if (!table || isLookKept(table)) return false;
    const [x, y] = this.toTarget(pageX, pageY);
    const line = table.findBorder(x, y, page);
    if (!line || !table.isBesideCursor(line) || !table.grabBorder(x, y, page)) return false;
    this.pointerMode = new BorderDragMode(this, table);
    return true;
  },

  IsMovingTableBorder(): boolean {
    return this.pointerMode instanceof BorderDragMode;
  },

  IsWordSelection(): boolean {
    return this.selectionUnit === 'word';
  },
  IsParagraphSelection(): boolean {
    return this.selectionUnit === 'paragraph';
  },
  IsSelectParagraphEndMark(): boolean {
    return true;
  },
  /** Who selects a word means that, even where it is all that its paragraph says. */
  IsSmartParagraphSelection(): boolean {
    return this.selectionUnit !== 'word';
  },

  /**
   * The texts of drawings are entered by a click, headers and footers by a double click, notes by any; a double click on
   * the text leads back.
   */
  enterTextAt(x: number, y: number, page: number, isDoubleClick: boolean): void {
    const inDrawing = this.findDrawingText(x, y, page);
    if (inDrawing) {
      this.enterContent(inDrawing, docpostype_DrawingObjects);
      this.getGraphicController(page)?.selectText(inDrawing, page);
      return;
    }
    const isEditingHeader = this.CurPos.Type === docpostype_HdrFtr;
    if (this.isInMargin(y, page) && (isDoubleClick || isEditingHeader)) {
      const type = y < this.Get_PageLimits(page).YLimit / 2 ? hdrftr_Header : hdrftr_Footer;
      if (this.enterHdrFtr(type, page)) return;
    }
    if (!isEditingHeader || isDoubleClick) this.enterMainTextOrNote(x, y, page);
  },

  enterMainTextOrNote(x: number, y: number, page: number): void {
    const notes = this.Footnotes.CheckHitInFootnote(x, y, page)
      ? this.Footnotes
      : this.Endnotes.CheckHitInEndnote(x, y, page)
        ? this.Endnotes
        : null;
    const note = notes?.findNote(x, y, page)?.Note;
    if (!notes || !note) this.enterContent(this, docpostype_Content);
    else if (note !== this.targetContent) {
      this.enterContent(note, notes.docPosType);
      notes.selectInOne(note, false);
    }
  },

  isInMargin(y: number, page: number): boolean {
    const { Y, YLimit } = this.GetPageContentFrame(page);
    return y < Y || y > YLimit;
  },

  /** The header or footer that a point is meant for: nothing else lies there, and nobody works on one. */
  marginAt(x: number, y: number, page: number): PressedMargin | null {
    const hasHeaders = this.IsDocumentEditor() && !this.isReadMode();
    if (!hasHeaders || this.CurPos.Type === docpostype_HdrFtr || !this.isInMargin(y, page)) return null;
    if (this.IsInDrawing(x, y, page)) return null;
    const { index } = this.mainText('findElementAt', x, y, page);
    if (this.Content[index]?.IsInline() === false) return null;
    return { isHeader: y < this.GetPageContentFrame(page).Y, page };
  },

  // For fingers

  Get_TargetPos(): { X: number; Y: number; PageNum: number } | null {
    return this.RecalculateCurPos(false, false, false);
  },

  isTextSelectedAt(x: number, y: number, page: number): boolean {
    return this.CheckPosInSelection(...this.toTarget(x, y), page);
  },

  startSelectionAt(x: number, y: number, page: number): void {
    this.selectionUnit = 'letter';
    this.reachPage(page);
    this.Selection_SetStart(...this.toTarget(x, y), page, global_mouseEvent);
  },

  /** The place in the text that a point leads to. */
  Get_NearestPos(page: number, x: number, y: number): NearestPos | null {
    this.reachPage(page);
    const content = this.getTargetContent();
    const place = [this.pageOfTarget(page), ...this.toTarget(x, y)] as const;
    return content === this ? this.mainText('Get_NearestPos', ...place) : content.Get_NearestPos(...place);
  },

  MoveCursorToNearestPos({ Paragraph: paragraph, ContentPos }: NearestPos): void {
    this.RemoveSelection();
    paragraph.Cursor_MoveToNearPos({ ContentPos });
    paragraph.Document_SetThisElementCurrent(false);
  },

  // Links

  followLink({ Value, Anchor, url }: ParaHyperlink | LinkTarget): void {
    if (Value) editor?.sendEvent('kwe_onHyperlinkClick', url);
    else this.goToBookmark(Anchor);
  },
});
