import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { PointerEvent } from '../document/elementCursor.ts';
import { docpostype_Content, docpostype_DrawingObjects, selectionflag_Common } from '../document/elementTypes.ts';
import type { CaretRecord } from '../paragraph/paragraphCaret.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** What ends a selection that keys extend to a point. */
const released: PointerEvent = { ClickCount: 1 };

const between = (value: number, low: number, high: number): number => Math.max(low - value, 0, value - high);

/** The cursor goes from element to element; where it is inside one is the element's own matter. */
export const contentCursor = methodsOf<CDocumentContentBase>()({
  GetDocPosType(): number {
    return this.CurPos.Type;
  },

  SetDocPosType(type: number): void {
    this.CurPos.Type = type;
  },

  isInDrawing(): boolean {
    return this.CurPos.Type === docpostype_DrawingObjects;
  },

  getCurrentElement(): CDocumentContentElementBase | null {
    return this.Content[this.CurPos.ContentPos] ?? null;
  },

  /** The one element that the cursor or all of the selection is in. */
  getSingleElement(): CDocumentContentElementBase | null {
    const { Use, StartPos, EndPos } = this.Selection;
    if (!Use) return this.getCurrentElement();
    return StartPos === EndPos ? (this.Content[StartPos] ?? null) : null;
  },

  IsSelectedSingleElement(): boolean {
    return this.getSingleElement() !== null;
  },

  IsCurrentIndex(index: number): boolean {
    const element = this.CurPos.Type === docpostype_Content ? this.getSingleElement() : null;
    return element?.Index === index && this.IsThisElementCurrent();
  },

  /** Makes an element current, with its selection if it has one. */
  Set_CurrentElement(index: number, isUpdateStates = false): void {
    const at = Math.max(0, Math.min(index, this.Content.length - 1));
    this.SetDocPosType(docpostype_Content);
    const Use = this.Content[at]?.IsSelectionUse() ?? false;
    Object.assign(this.Selection, { Use, Start: false, Flag: selectionflag_Common, StartPos: at, EndPos: at });
    this.CurPos.ContentPos = at;
    this.SetThisElementCurrent(isUpdateStates);
  },

  // Ends

  MoveCursorToStartPos(isExtending = false): void {
    if (isExtending) this.extendToEdge(0);
    else this.goToEdge(0);
  },

  MoveCursorToEndPos(isExtending = false, isSelectingFromEnd = false): void {
    const last = this.Content.length - 1;
    if (isExtending) this.extendToEdge(last);
    else if (isSelectingFromEnd) {
      Object.assign(this.Selection, {
        Use: true,
        Start: false,
        Flag: selectionflag_Common,
        StartPos: last,
        EndPos: last,
      });
      this.CurPos.ContentPos = last;
      this.SetDocPosType(docpostype_Content);
      this.Content[last]?.MoveCursorToEndPos(false, true);
    } else this.goToEdge(last);
  },

  goToEdge(index: number): void {
    this.RemoveSelection();
    this.CurPos.ContentPos = index;
    this.SetDocPosType(docpostype_Content);
    if (index === 0) this.Content[0]?.MoveCursorToStartPos(false);
    else this.Content[index]?.MoveCursorToEndPos(false);
  },

  extendToEdge(index: number): void {
    if (this.isInDrawing()) return;
    const { Selection, CurPos } = this;
    const anchor = Selection.Use ? Selection.StartPos : CurPos.ContentPos;
    const isStart = index === 0;
    Object.assign(Selection, { Use: true, Start: false, Flag: selectionflag_Common, StartPos: anchor, EndPos: index });
    CurPos.ContentPos = index;
    const step = isStart ? -1 : 1;
    for (let at = anchor + step; this.Content[at]; at += step) this.Content[at]!.SelectAll(step);
    if (isStart) this.Content[anchor]?.MoveCursorToStartPos(true);
    else this.Content[anchor]?.MoveCursorToEndPos(true);
  },

  // Letter by letter, word by word, line by line: what an element cannot do, its neighbour goes on with

  MoveCursorLeft(isExtending = false, isWord = false): boolean {
    return this.moveByElement(-1, isExtending, (element) => element.MoveCursorLeft(isExtending, isWord));
  },

  MoveCursorRight(isExtending = false, isWord = false): boolean {
    return this.moveByElement(1, isExtending, (element) => element.MoveCursorRight(isExtending, isWord));
  },

  MoveCursorUp(isExtending = false): boolean {
    return this.moveByElement(-1, isExtending, (element) => element.MoveCursorUp(isExtending), true);
  },

  MoveCursorDown(isExtending = false): boolean {
    return this.moveByElement(1, isExtending, (element) => element.MoveCursorDown(isExtending), true);
  },

  moveByElement(
    direction: number,
    isExtending: boolean,
    move: (element: CDocumentContentElementBase) => boolean,
    isByLine = false,
  ): boolean {
    this.RemoveNumberingSelection();
    const { Selection, CurPos } = this;
    if (Selection.Use && !isExtending) {
      this.collapseSelection(direction);
      if (!isByLine) return true;
    }
    const index = Selection.Use ? Selection.EndPos : CurPos.ContentPos;
    const element = this.Content[index];
    if (!element) return false;
    if (move(element)) {
      if (isExtending) this.adoptSelection(index);
      return true;
    }
    const next = this.Content[index + direction];
    if (!next) return false;
    const { X, Y } = element.GetCursorPosXY();
    if (isExtending) this.extendInto(index, direction, isByLine ? { X, Y } : null);
    else {
      CurPos.ContentPos = index + direction;
      if (isByLine && direction < 0) next.MoveCursorUpToLastRow(X, Y, false);
      else if (isByLine) next.MoveCursorDownToFirstRow(X, Y, false);
      else if (direction < 0) next.MoveCursorToEndPos(false);
      else next.MoveCursorToStartPos(false);
    }
    return true;
  },

  /** Leaves the cursor at one end of the selection. */
  collapseSelection(direction: number): void {
    const { StartPos, EndPos } = this.Selection;
    const index = direction < 0 ? Math.min(StartPos, EndPos) : Math.max(StartPos, EndPos);
    const element = this.Content[index];
    if (direction < 0) element?.MoveCursorLeft(false, false);
    else element?.MoveCursorRight(false, false);
    this.RemoveSelection();
    this.CurPos.ContentPos = index;
  },

  /** The selection that an element has made is that of the content; where it has lost it, the cursor is left. */
  adoptSelection(index: number): void {
    const { Selection, CurPos } = this;
    CurPos.ContentPos = index;
    if (!Selection.Use) Object.assign(Selection, { StartPos: index, EndPos: index, Flag: selectionflag_Common });
    Selection.Start = false;
    Selection.Use = Selection.StartPos !== Selection.EndPos || this.Content[index]!.IsSelectionUse();
  },

  /** Takes the end of the selection into the neighbour of an element. */
  extendInto(index: number, direction: number, column: { X: number; Y: number } | null): void {
    const { Selection, CurPos } = this;
    const element = this.Content[index]!;
    const next = this.Content[index + direction]!;
    if (!Selection.Use) {
      Object.assign(Selection, { StartPos: index, Flag: selectionflag_Common });
      element.StartSelectionFromCurPos();
    }
    const isGrowing = direction > 0 ? index >= Selection.StartPos : index <= Selection.StartPos;
    Object.assign(Selection, { Use: true, Start: false, EndPos: index + direction });
    CurPos.ContentPos = index + direction;
    if (isGrowing) {
      if (direction > 0) element.MoveCursorToEndPos(true);
      else element.MoveCursorToStartPos(true);
      if (column && direction > 0) next.MoveCursorDownToFirstRow(column.X, column.Y, true);
      else if (column) next.MoveCursorUpToLastRow(column.X, column.Y, true);
      else if (direction > 0) {
        next.MoveCursorToStartPos(false);
        next.StartSelectionFromCurPos();
        next.MoveCursorRight(true, false);
      } else next.MoveCursorLeftWithSelectionFromEnd(false);
      return;
    }
    element.RemoveSelection();
    if (column && direction > 0) next.MoveCursorDownToFirstRow(column.X, column.Y, true);
    else if (column) next.MoveCursorUpToLastRow(column.X, column.Y, true);
    else if (direction > 0) next.MoveCursorRight(true, false);
    else next.MoveCursorLeft(true, false);
    this.adoptSelection(index + direction);
  },

  // From outside

  MoveCursorUpToLastRow(x: number, y: number, isExtending = false): void {
    this.enterFrom(this.Content.length - 1, x, y, isExtending);
  },

  MoveCursorDownToFirstRow(x: number, y: number, isExtending = false): void {
    this.enterFrom(0, x, y, isExtending);
  },

  enterFrom(index: number, x: number, y: number, isExtending: boolean): void {
    const { Selection, CurPos, Content } = this;
    Object.assign(CurPos, { RealX: x, RealY: y, ContentPos: index });
    const target = Content[index];
    const isAbove = index === 0;
    const enter = (): void => {
      if (isAbove) target?.MoveCursorDownToFirstRow(x, y, isExtending);
      else target?.MoveCursorUpToLastRow(x, y, isExtending);
    };
    if (!isExtending) {
      enter();
      return;
    }
    if (!Selection.Use) {
      this.SetDocPosType(docpostype_Content);
      Object.assign(Selection, {
        Use: true,
        Start: false,
        Flag: selectionflag_Common,
        StartPos: index,
        EndPos: index,
      });
      if (isAbove) target?.MoveCursorToStartPos(false);
      else target?.MoveCursorToEndPos(false, true);
      enter();
      return;
    }
    const anchor = Selection.StartPos;
    for (const element of this.getSelectedElements()) if (element.Index !== anchor) element.RemoveSelection();
    Selection.EndPos = index;
    if (anchor !== index) {
      if (isAbove) Content[anchor]?.MoveCursorToStartPos(true);
      else Content[anchor]?.MoveCursorToEndPos(true);
      const step = isAbove ? -1 : 1;
      for (let at = anchor + step; at !== index + step; at += step) Content[at]!.SelectAll(step);
    }
    enter();
  },

  MoveCursorLeftWithSelectionFromEnd(isWord = false): void {
    this.RemoveSelection();
    const last = this.Content.length - 1;
    if (last < 0) return;
    Object.assign(this.Selection, {
      Use: true,
      Start: false,
      Data: null,
      Flag: selectionflag_Common,
      StartPos: last,
      EndPos: last,
    });
    this.Content[last]!.MoveCursorLeftWithSelectionFromEnd(isWord);
  },

  // On a line

  MoveCursorToStartOfLine(isExtending = false): boolean {
    return this.moveOnLine(isExtending, true);
  },

  MoveCursorToEndOfLine(isExtending = false): boolean {
    return this.moveOnLine(isExtending, false);
  },

  moveOnLine(isExtending: boolean, isStart: boolean): boolean {
    const { Selection, CurPos } = this;
    if (CurPos.ContentPos < 0) return false;
    this.RemoveNumberingSelection();
    const move = (index: number): void => {
      const element = this.Content[index];
      if (isStart) element?.MoveCursorToStartOfLine(isExtending);
      else element?.MoveCursorToEndOfLine(isExtending);
    };
    if (isExtending) {
      const index = Selection.Use ? Selection.EndPos : CurPos.ContentPos;
      move(index);
      this.adoptSelection(index);
    } else if (Selection.Use) {
      const { StartPos, EndPos } = Selection;
      const index = isStart ? Math.min(StartPos, EndPos) : Math.max(StartPos, EndPos);
      move(index);
      this.RemoveSelection();
      CurPos.ContentPos = index;
    } else move(CurPos.ContentPos);
    return true;
  },

  MoveCursorToCell(isNext?: boolean): void {
    if (this.ApplyToAll) {
      if (this.Content.length === 1) this.Content[0]!.MoveCursorToCell(isNext);
    } else this.getSingleElement()?.MoveCursorToCell(isNext);
  },

  // At a point

  /** The element under a point, and the page of it. Text beside a column belongs to the column. */
  findElementAt(x: number, y: number, page: number): { index: number; page: number } {
    const record = this.Pages[page];
    let found = { index: Math.max(0, record?.Pos ?? 0), page: 0 };
    if (!record) return found;
    let nearest = Number.POSITIVE_INFINITY;
    let isAbove = true;
    for (let index = Math.max(0, record.Pos); index <= record.EndPos; index++) {
      const element = this.Content[index]!;
      for (let own = 0; own < element.GetPagesCount(); own++) {
        if (element.GetRelativePage(own) !== page || element.IsEmptyPage(own)) continue;
        const { Left, Top, Right, Bottom } = element.Get_PageBounds(own);
        if (!element.IsInline()) {
          if (x >= Left && x <= Right && y >= Top && y <= Bottom) return { index, page: own };
          continue;
        }
        const { X, XLimit } = element.GetPageContentFrame(own);
        const distance = between(x, X, XLimit);
        if (distance > nearest || (distance === nearest && !isAbove)) continue;
        nearest = distance;
        found = { index, page: own };
        isAbove = y >= Bottom;
      }
    }
    return found;
  },

  Internal_GetContentPosByXY(x: number, y: number, page: number): number {
    return this.findElementAt(x, y, page).index;
  },

  clampPoint(x: number, y: number, page: number): { x: number; y: number; page: number } {
    const last = this.Pages.length - 1;
    if (page < 0) return { x, y: 0, page: 0 };
    return page > last ? { x, y: this.Pages[last]?.YLimit ?? y, page: Math.max(0, last) } : { x, y, page };
  },

  MoveCursorToXY(
    givenX: number,
    givenY: number,
    isExtending = false,
    isRemoveOldSelection = true,
    givenPage = 0,
  ): void {
    if (this.Pages.length === 0) return;
    const { x, y, page } = this.clampPoint(givenX, givenY, givenPage);
    if (isRemoveOldSelection) this.RemoveNumberingSelection();
    if (isExtending) {
      if (!this.Selection.Use) this.StartSelectionFromCurPos();
      this.Selection_SetEnd(x, y, page, released);
      return;
    }
    if (this.Selection.Use) this.RemoveSelection();
    const found = this.findElementAt(x, y, page);
    this.CurPos.ContentPos = found.index;
    this.Content[found.index]?.MoveCursorToXY(x, y, false, false, found.page);
  },

  // The caret

  RecalculateCurPos(isUpdateX = false, isUpdateY = false, isUpdateTarget = true): CaretRecord | null {
    const caret = this.getCurrentElement()?.RecalculateCurPos(isUpdateX, isUpdateY, isUpdateTarget) ?? null;
    if (caret && isUpdateX) this.CurPos.RealX = caret.X;
    if (caret && isUpdateY) this.CurPos.RealY = caret.Y;
    return caret;
  },

  GetCursorPosXY(): { X: number; Y: number } {
    const { Selection, CurPos } = this;
    if (Selection.Use && Selection.Flag !== selectionflag_Common) return { X: 0, Y: 0 };
    return this.Content[Selection.Use ? Selection.EndPos : CurPos.ContentPos]?.GetCursorPosXY() ?? { X: 0, Y: 0 };
  },

  IsCursorAtBegin(isOnlyParagraph = false): boolean {
    const element = this.getSingleElement();
    if (isOnlyParagraph && !element?.IsParagraph()) return false;
    if (this.isInDrawing() || this.Selection.Use || this.CurPos.ContentPos !== 0) return false;
    return element?.IsCursorAtBegin() ?? false;
  },

  IsCursorAtEnd(): boolean {
    if (this.isInDrawing() || this.Selection.Use || this.CurPos.ContentPos !== this.Content.length - 1) return false;
    return this.getCurrentElement()?.IsCursorAtEnd() ?? false;
  },

  Is_CurrentElementTable(): boolean {
    return this.getSingleElement()?.IsTable() ?? false;
  },

  Is_CurrentElementParagraph(): boolean {
    return !this.Is_CurrentElementTable();
  },
});
