import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CaretRecord } from '../paragraph/caret/paragraphCaret.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { CDocument } from './CDocument.ts';
import { docpostype_Content, docpostype_Endnotes } from './elementTypes.ts';

function placeCursor(content: CDocumentContentBase, position: DocumentPosition): void {
  content.RemoveSelection();
  content.SetContentPosition(position, 0, 0);
}

/** Where an arrow key has left the cursor, and which keys go on or back in the text from there. */
export interface ArrowStep {
  place: string;
  left: boolean | undefined;
  right: boolean | undefined;
}

/** The cursor keys. Nothing changes but the cursor and the selection: there is nothing to undo. */
export const documentCursor = methodsOf<CDocument>()({
  Get_CurPage(): number {
    return this.CurPage;
  },
  Set_CurPage(page: number): void {
    this.CurPage = Math.min(Math.max(0, page), Math.max(0, this.Pages.length - 1));
  },

  /** Who needs the lines at the cursor, or their width, has the layout come to it and to what stands beside it first. */
  reachCursor(): void {
    const { FullRecalc: full } = this;
    const place = Math.max(this.CurPos.ContentPos, this.Selection.Use ? this.Selection.EndPos : 0);
    // Notes and headers come with a page, and endnotes behind all text.
    const type = this.GetDocPosType();
    const isWaiting = (): boolean =>
      type === docpostype_Endnotes ||
      (type !== docpostype_Content && this.GetCurrentParagraph(true)?.IsRecalculated() === false);
    while (full.Continue && (full.StartIndex <= place + 1 || isWaiting())) this.step();
  },
  /** Up and down keep the column, which the layout may have left open. */
  reachColumn(): void {
    this.reachCursor();
    if (this.isColumnOpen) this.RecalculateCurPos(true, true, false);
    this.isColumnOpen = false;
  },
  /** The same for who points at a page. */
  reachPage(page: number): void {
    while (this.isPageWaiting(page)) this.step();
  },

  /** In text that runs to the left, the keys keep their direction on the screen. */
  isRightToLeft(): boolean {
    return this.GetCurrentParagraph(true)?.isRtlDirection?.() === true;
  },

  MoveCursorLeft(isExtending = false, isWord = false): boolean {
    return this.moveByArrow('left', isExtending, isWord);
  },
  MoveCursorRight(isExtending = false, isWord = false): boolean {
    return this.moveByArrow('right', isExtending, isWord);
  },
  /**
   * A key that has led from a paragraph into one that runs the other way would only lead back. Pressed again, it goes
   * on through the text instead, and the other key comes back from there.
   */
  moveByArrow(key: 'left' | 'right', isExtending: boolean, isWord: boolean): boolean {
    const isRight = key === 'right';
    const isUsual = isRight !== this.isRightToLeft();
    const { lastArrow } = this;
    const isGoingOn = lastArrow !== null && lastArrow.place === this.getArrowPlace();
    const isForward = (isGoingOn ? lastArrow[key] : undefined) ?? isUsual;
    const isMoved = this.moveByLetter(isForward, isExtending, isWord);
    this.CorrectCursorPosition(isRight);
    const back = isForward === isUsual ? undefined : !isForward;
    const [left, right] = isRight ? [back, isForward] : [isForward, back];
    this.lastArrow = { place: this.getArrowPlace(), left, right };
    return this.afterMove(isMoved);
  },
  getArrowPlace(): string {
    const paragraph = this.GetCurrentParagraph(true);
    const path = paragraph?.Get_ParaContentPos(paragraph.Selection.Use, false).Data ?? [];
    return [paragraph?.Id, paragraph?.isRtlDirection(), ...path].join();
  },
  /** Passes so much of the text beside the cursor, in UTF-16 units and in its order, as keyboards on the screen do. */
  moveCursorBy(length: number): void {
    this.moveWithinField(length > 0, false, () => {
      this.GetCurrentParagraph(true)?.moveCursorAlongText(length);
      this.CorrectCursorPosition(length > 0);
      this.afterMove(true);
    });
  },
  moveByLetter(isForward: boolean, isExtending: boolean, isWord: boolean): boolean {
    // Behind a selected drawing, the cursor is there already.
    const isLeavingDrawing = this.getGraphicController(this.CurPage)?.hasDrawings() === true;
    if (isForward && isLeavingDrawing && !isExtending) return true;
    return this.onTarget(isForward ? 'MoveCursorRight' : 'MoveCursorLeft', isExtending, isWord);
  },
  MoveCursorUp(isExtending = false): boolean {
    this.reachColumn();
    const isMoved = this.onTarget('MoveCursorUp', isExtending);
    if (!isMoved && isExtending) this.onTarget('MoveCursorToStartPos', true);
    return this.afterMove(isMoved, false);
  },
  MoveCursorDown(isExtending = false): boolean {
    this.reachColumn();
    const isMoved = this.onTarget('MoveCursorDown', isExtending);
    if (!isMoved && isExtending) this.onTarget('MoveCursorToEndPos', true);
    return this.afterMove(isMoved, false);
  },
  /** To the start of the paragraph, or to that of the one before or behind; a selection goes on from its end. */
  MoveCursorByParagraph(isBack: boolean, isExtending = false): boolean {
    this.reachCursor();
    const content = this.getTargetContent();
    const isSelected = content.IsSelectionUse();
    const start = content.GetContentPosition(isSelected, true);
    if (isSelected && isExtending) placeCursor(content, content.GetContentPosition(true, false));
    else if (isSelected) this.onTarget(isBack ? 'MoveCursorLeft' : 'MoveCursorRight');
    const now = this.GetCurrentParagraph(true);
    if (isBack) {
      if (now?.IsCursorAtBegin()) this.onTarget('MoveCursorLeft');
      this.GetCurrentParagraph(true)?.MoveCursorToStartPos();
    } else {
      now?.MoveCursorToEndPos();
      this.onTarget('MoveCursorRight');
    }
    if (isExtending) {
      const end = content.GetContentPosition();
      content.SetSelectionByContentPositions(start, end);
      if (content.IsSelectionEmpty(true)) placeCursor(content, end);
    }
    return this.afterMove(true);
  },
  MoveCursorToStartOfLine(isExtending = false): boolean {
    this.reachCursor();
    return this.afterMove(this.onTarget('MoveCursorToStartOfLine', isExtending));
  },
  MoveCursorToEndOfLine(isExtending = false): boolean {
    this.reachCursor();
    return this.afterMove(this.onTarget('MoveCursorToEndOfLine', isExtending));
  },
  MoveCursorToStartPos(isExtending = false): void {
    this.onTarget('MoveCursorToStartPos', isExtending);
    // The first page is seen from its edge on.
    if (!this.targetContent) this.DrawingDocument?.m_oWordControl?.GoToPage(0);
    this.afterMove(true);
  },
  MoveCursorToEndPos(isExtending = false): void {
    this.onTarget('MoveCursorToEndPos', isExtending);
    this.afterMove(true);
  },
  MoveCursorToStartOfDocument(): void {
    this.enterContent(this, 0);
    this.MoveCursorToStartPos(false);
  },

  /** One view further down or up, in the column where the cursor was; or to the top of the next page or the one before. */
  MoveCursorPageDown(isExtending = false, isNextPage = false): void {
    if (isNextPage) this.moveToPage(this.CurPage + 1, isExtending);
    else this.moveByView(1, isExtending);
  },
  MoveCursorPageUp(isExtending = false, isPreviousPage = false): void {
    if (isPreviousPage) this.moveToPage(this.CurPage - 1, isExtending);
    else this.moveByView(-1, isExtending);
  },

  moveToPage(page: number, isExtending: boolean): void {
    this.reachPage(page);
    const isThere = this.Pages[page] !== undefined;
    this.MoveCursorToXY(0, 0, isExtending && isThere, true, isThere ? page : this.CurPage);
    this.afterMove(true);
  },

  moveByView(direction: number, isExtending: boolean): void {
    this.reachColumn();
    const caret = this.RecalculateCurPos(false, false, false);
    const height = this.DrawingDocument?.GetVisibleMMHeight();
    if (!caret || !height || this.Pages.length === 0) return;
    // A cursor in a note or a header can stand on a page that the layout is still on its way to.
    this.reachPage(caret.PageNum);
    let page = Math.min(caret.PageNum, this.Pages.length - 1);
    let y = caret.Y + direction * height;
    while (y < 0 && page > 0) y += this.Pages[--page]!.Height;
    while (y > this.Pages[page]!.Height && page < this.Pages.length - 1) y -= this.Pages[page++]!.Height;
    const { RealX } = this.getTargetContent().CurPos;
    const x = RealX || caret.X;
    this.MoveCursorToXY(x, Math.max(0, y), isExtending, true, page);
    // The rest of a page may have no lines: the next one has.
    const isIdle = (): boolean => {
      const { PageNum, Y } = this.RecalculateCurPos(false, false, false) ?? caret;
      return direction * (PageNum - caret.PageNum || Y - caret.Y) <= 0;
    };
    for (page = caret.PageNum; this.getTargetContent() === this && isIdle(); ) {
      page += direction;
      if (!this.Pages[page]) break;
      this.MoveCursorToXY(x, direction > 0 ? 0 : this.Pages[page]!.Height, isExtending, true, page);
    }
    // Nor does every point of a table lead to a line that is there.
    if (isIdle()) this.onTarget(direction > 0 ? 'MoveCursorDown' : 'MoveCursorUp', isExtending);
    this.afterMove(true, false);
  },

  MoveCursorToXY(x: number, y: number, isExtending = false, isRemoveOldSelection = true, page?: number): void {
    this.reachPage(page ?? this.CurPage);
    const own = this.pageOfTarget(page ?? this.CurPage);
    this.onTarget('MoveCursorToXY', x, y, isExtending, isRemoveOldSelection, own);
  },

  GoToPage(page: number): number | undefined {
    const record = this.Pages[page];
    if (!record) return undefined;
    this.enterContent(this, 0);
    this.leaveDrawings();
    this.RemoveSelection();
    const { X = 0, Y = 0 } = record.Sections[0]?.Columns[0] ?? {};
    this.MoveCursorToXY(X, Y, false, true, page);
    this.CurPage = page;
    this.UpdateSelection();
    return page;
  },

  /** What follows every move: the column that up and down keep is only that of moves along the line. */
  afterMove(isMoved: boolean, isNewColumn = true): boolean {
    this.gap = null;
    this.leaveDrawings();
    if (isNewColumn) this.isColumnOpen = !this.canUpdateTarget();
    this.private_UpdateCursorXY(isNewColumn, true);
    this.UpdateInterface();
    this.UpdateSelection();
    this.ScrollToTarget();
    return isMoved;
  },

  private_UpdateCursorXY(isUpdateX: boolean, isUpdateY: boolean, isUpdateTarget = true): void {
    const caret = this.RecalculateCurPos(isUpdateX, isUpdateY, isUpdateTarget);
    if (caret) this.CurPage = caret.PageNum;
  },

  RecalculateCurPos(isUpdateX = false, isUpdateY = false, isUpdateTarget = true): CaretRecord | null {
    if (this.isEditingHeader()) this.HdrFtr.returnToCurPage();
    return this.onTarget('RecalculateCurPos', isUpdateX, isUpdateY, isUpdateTarget);
  },

  /** Who fills a form in means the text of the field. */
  SelectAll(): void {
    const isFilling = this.IsFillingFormMode();
    const field = isFilling ? this.getCurrentControl() : null;
    const older = isFilling ? this.getCurrentTextField() : null;
    this.leaveDrawings();
    if (older) older.SelectFieldValue();
    else if (field && !field.IsCheckBox() && !field.IsPicture()) field.SelectContentControl();
    else this.onTarget('SelectAll');
    this.UpdateInterface();
    this.UpdateSelection();
  },

  /** The screen follows the cursor, once the cursor's element is laid out. Who works on drawings has no cursor. */
  ScrollToTarget(): void {
    if (this.drawingsController?.hasDrawings()) return;
    this.isScrollWaiting = this.NeedUpdateTarget;
    this.ForceScrollToSelectionEnd = this.NeedUpdateTarget;
    if (!this.NeedUpdateTarget) this.DrawingDocument?.scrollToTarget();
  },

  /** After a command, people see the cursor. What they see of a selection is enough: the view stays there. */
  UpdateCursorOnRecalculate(): void {
    if (this.drawingsController?.hasDrawings()) return;
    this.isScrollWaiting = this.NeedUpdateTarget;
    if (this.NeedUpdateTarget || this._isSelectionVisible()) return;
    this.RecalculateCurPos();
    this.DrawingDocument?.scrollToTarget();
  },

  CheckTargetUpdate(): void {
    this.CheckViewPosition();
    if (!this.NeedUpdateTarget || !this.canUpdateTarget()) return;
    this.NeedUpdateTarget = false;
    this.private_UpdateSelection();
    if (!this.isScrollWaiting) return;
    if (this.drawingsController?.hasDrawings()) this.showAddedDrawings();
    else if (this.ForceScrollToSelectionEnd) this.ScrollToTarget();
    else this.UpdateCursorOnRecalculate();
  },

  canUpdateTarget(): boolean {
    const { Id, StartIndex, Continue } = this.FullRecalc;
    if (Id === null || !Continue) return true;
    // Endnotes stand behind all text, and have their place at last.
    return this.CurPos.Type !== docpostype_Endnotes && this.CurPos.ContentPos < StartIndex;
  },
});
