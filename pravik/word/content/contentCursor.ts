/*
 * Moves the cursor and the selection through a content's list of block elements and finds the
 * element under a point. The methods are mixed into the content class and share its Content,
 * CurPos, Selection and Pages. Selection.StartPos is the fixed anchor and EndPos the moving end,
 * so EndPos may be the smaller. A key movement is first offered to the current element, and a
 * false answer passes it to the neighbour. Point lookups clamp the point to an existing page,
 * choose an element and one of its own pages, then ask that element.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { ParagraphPoint, PointerEvent } from '../document/elementCursor.ts';
import { docpostype_Content, docpostype_DrawingObjects, selectionflag_Common } from '../document/elementTypes.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { NearestPos } from '../paragraph/caret/nearPosition.ts';
import type { CaretRecord } from '../paragraph/caret/paragraphCaret.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';
import type { ContentOwner } from './contentOwner.ts';
import { isParagraph } from './flowLayout.ts';

/** What ends a selection that keys extend to a point. */
const released: PointerEvent = { ClickCount: 1 };

/**
 * Distance from a value to a range, 0 inside it. For the range 10 to 20, the value 5 gives 5, 15
 * gives 0 and 26 gives 6.
 */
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
    // A selection across several elements gives null, so callers must handle null even when the
    // content has elements.
    const { Use, StartPos, EndPos } = this.Selection;
    if (!Use) return this.getCurrentElement();
    return StartPos === EndPos ? (this.Content[StartPos] ?? null) : null;
  },

  IsSelectedSingleElement(): boolean {
    return this.getSingleElement() !== null;
  },

  IsCurrentIndex(index: number): boolean {
    // While a drawing is current the element is null, so no index counts as current.
    const element = this.CurPos.Type === docpostype_Content ? this.getSingleElement() : null;
    return element?.Index === index && this.IsThisElementCurrent();
  },

  /** Makes an element current, with its selection if it has one. */
  Set_CurrentElement(index: number, isUpdateStates = false): void {
    // The index is forced into the list: with 4 elements, 9 becomes 3 and -2 becomes 0. An empty
    // list gives 0, and the optional access below then finds no element.
    const at = Math.max(0, Math.min(index, this.Content.length - 1));
    this.SetDocPosType(docpostype_Content);
    // The element's own selection decides whether the content has one. Both ends are set to this
    // element, so any wider selection recorded here is narrowed to it.
    const Use = this.Content[at]?.IsSelectionUse() ?? false;
    Object.assign(this.Selection, { Use, Start: false, Flag: selectionflag_Common, StartPos: at, EndPos: at });
    this.CurPos.ContentPos = at;
    this.SetThisElementCurrent(isUpdateStates);
  },

  /** What owns the content; nothing does the document itself. */
  GetParent(): ContentOwner | null {
    return null;
  },

  SetThisElementCurrent(isUpdateStates = false): void {
    // Passes the request to the owner, so that the content is made current there too. Without an
    // owner nothing happens.
    this.GetParent()?.Set_CurrentElement?.(isUpdateStates, this.GetAbsolutePage(0), this);
  },

  IsThisElementCurrent(): boolean {
    // A content without an owner, or whose owner does not offer the check, counts as current.
    return this.GetParent()?.IsThisElementCurrent?.(this) ?? true;
  },

  // Ends

  MoveCursorToStartPos(isExtending = false): void {
    if (isExtending) this.extendToEdge(0, true);
    else this.goToEdge(0, true);
  },

  MoveCursorToEndPos(isExtending = false, isSelectingFromEnd = false): void {
    const last = this.Content.length - 1;
    if (isExtending) this.extendToEdge(last, false);
    else if (isSelectingFromEnd) {
      // Opens a selection that is anchored at the end of the last element, ready to be extended
      // backwards from there.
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
    } else this.goToEdge(last, false);
  },

  goToEdge(index: number, isStart: boolean): void {
    // The old selection is dropped before the position changes, because from here on the cursor
    // alone marks the place.
    this.RemoveSelection();
    this.CurPos.ContentPos = index;
    this.SetDocPosType(docpostype_Content);
    if (isStart) this.Content[index]?.MoveCursorToStartPos(false);
    else this.Content[index]?.MoveCursorToEndPos(false);
  },

  // Extends the selection from its anchor to the first or last element. With the anchor at 3 and
  // the start as goal, elements 2, 1 and 0 are selected whole, then element 3 is extended to its
  // own start. The loop runs until the list ends, so the index must be that of the matching edge.
  extendToEdge(index: number, isStart: boolean): void {
    if (this.isInDrawing()) return;
    const { Selection, CurPos } = this;
    // The anchor is the old start if there is a selection, otherwise the cursor's element. It is
    // never moved here, so repeated calls keep extending from the same place.
    const anchor = Selection.Use ? Selection.StartPos : CurPos.ContentPos;
    // What was selected on the other side of the anchor is not any longer.
    for (const element of this.getSelectedElements()) if (element.Index !== anchor) element.RemoveSelection();
    Object.assign(Selection, { Use: true, Start: false, Flag: selectionflag_Common, StartPos: anchor, EndPos: index });
    CurPos.ContentPos = index;
    const step = isStart ? -1 : 1;
    for (let at = anchor + step; this.Content[at]; at += step) this.Content[at]!.SelectAll(step);
    if (isStart) this.Content[anchor]?.MoveCursorToStartPos(true);
    else this.Content[anchor]?.MoveCursorToEndPos(true);
  },

  // Letter by letter, word by word, line by line: what an element cannot do, its neighbour goes on with

  MoveCursorLeft(isExtending = false, isWord = false): boolean {
    return this.moveByElement(-1, isExtending, (element) => element.MoveCursorLeft(isExtending, isWord), { isWord });
  },

  MoveCursorRight(isExtending = false, isWord = false): boolean {
    return this.moveByElement(1, isExtending, (element) => element.MoveCursorRight(isExtending, isWord), { isWord });
  },

  MoveCursorUp(isExtending = false): boolean {
    return this.moveByElement(-1, isExtending, (element) => element.MoveCursorUp(isExtending), { isByLine: true });
  },

  MoveCursorDown(isExtending = false): boolean {
    return this.moveByElement(1, isExtending, (element) => element.MoveCursorDown(isExtending), { isByLine: true });
  },

  // Common path of the four arrow movements. The result is false only if no element is current or
  // there is no neighbour to go on to, which tells the caller that the movement was not carried
  // out here.
  moveByElement(
    direction: number,
    isExtending: boolean,
    move: (element: CDocumentContentElementBase) => boolean,
    { isByLine = false, isWord = false },
  ): boolean {
    this.RemoveNumberingSelection();
    const { Selection, CurPos } = this;
    if (Selection.Use && !isExtending) {
      // Without extending, a selection first collapses to the side of the movement. For a letter
      // or word that is the whole step; a line movement goes on from the collapsed place.
      this.collapseSelection(direction);
      if (!isByLine) return true;
    }
    // Extending goes on from the moving end of the selection, not from its anchor.
    const index = Selection.Use ? Selection.EndPos : CurPos.ContentPos;
    const element = this.Content[index];
    if (!element) return false;
    if (move(element)) {
      if (isExtending) this.adoptSelection(index);
      return true;
    }
    // Hidden elements are passed over only while another one follows. From element 2, with 3 and 4
    // hidden and 4 the last, the target becomes 4 and the search stops there. When extending, the
    // direct neighbour is always taken.
    let target = index + direction;
    // Nobody stops where nothing is to be seen.
    while (!isExtending && this.Content[target]?.isHidden() && this.Content[target + direction]) target += direction;
    const next = this.Content[target];
    if (!next) return false;
    // The place in the element being left is handed to the neighbour on line movements, so the
    // cursor can keep its column.
    const { X, Y } = element.GetCursorPosXY();
    // The target equals index + direction here, since the skipping above does not run when
    // extending.
    if (isExtending) this.extendInto(index, direction, isWord, isByLine ? { X, Y } : null);
    else {
      CurPos.ContentPos = target;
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
    // A selection made backwards has StartPos above EndPos, so the side is found by comparing
    // them. With 5 and 2, moving left ends in element 2 and moving right in element 5.
    const index = direction < 0 ? Math.min(StartPos, EndPos) : Math.max(StartPos, EndPos);
    const element = this.Content[index];
    // The element is moved while its selection still stands, so that it can collapse to the right
    // end. RemoveSelection afterwards clears what the other elements hold.
    if (direction < 0) element?.MoveCursorLeft(false, false);
    else element?.MoveCursorRight(false, false);
    this.RemoveSelection();
    this.CurPos.ContentPos = index;
  },

  /** The selection that an element has made is that of the content; where it has lost it, the cursor is left. */
  adoptSelection(index: number): void {
    const { Selection, CurPos } = this;
    CurPos.ContentPos = index;
    // With no earlier selection the old StartPos and EndPos are stale, so both are set to this
    // element.
    if (!Selection.Use) Object.assign(Selection, { StartPos: index, EndPos: index, Flag: selectionflag_Common });
    Selection.Start = false;
    // A selection across elements stays in use. Within one element it lasts only as long as that
    // element still has something selected, so shrinking back to the anchor leaves a plain cursor.
    Selection.Use = Selection.StartPos !== Selection.EndPos || this.Content[index]!.IsSelectionUse();
  },

  /** Takes the end of the selection into the neighbour of an element. */
  extendInto(index: number, direction: number, isWord: boolean, column: { X: number; Y: number } | null): void {
    // The neighbour must exist, which moveByElement checks beforehand. The selection either grows
    // away from the anchor or shrinks back towards it, and the two cases treat the element being
    // left in opposite ways.
    const { Selection, CurPos } = this;
    const element = this.Content[index]!;
    const next = this.Content[index + direction]!;
    if (!Selection.Use) {
      Object.assign(Selection, { StartPos: index, Flag: selectionflag_Common });
      // The element needs its own anchor at the cursor before it can be extended to its edge
      // below.
      element.StartSelectionFromCurPos();
    }
    // With the anchor at 2, going down from 2 or 3 grows the selection. Going up from 4 shrinks
    // it, because 4 lies beyond the anchor and the step leads back. This is read before EndPos
    // changes, though it rests only on the index and StartPos.
    const isGrowing = direction > 0 ? index >= Selection.StartPos : index <= Selection.StartPos;
    Object.assign(Selection, { Use: true, Start: false, EndPos: index + direction });
    CurPos.ContentPos = index + direction;
    if (isGrowing) {
      // Growing: the element left behind is selected up to the edge that was crossed, and the
      // neighbour begins a selection at its facing edge.
      if (direction > 0) element.MoveCursorToEndPos(true);
      else element.MoveCursorToStartPos(true);
      if (column && direction > 0) next.MoveCursorDownToFirstRow(column.X, column.Y, true);
      else if (column) next.MoveCursorUpToLastRow(column.X, column.Y, true);
      else if (direction > 0) next.MoveCursorRightWithSelectionFromStart(isWord);
      else next.MoveCursorLeftWithSelectionFromEnd(isWord);
      return;
    }
    // Shrinking: the element left behind loses its selection and the neighbour, already selected,
    // has its moving end drawn back. From anchor 2 and end 3 going up, element 3 is released and
    // both ends are then 2.
    element.RemoveSelection();
    if (column && direction > 0) next.MoveCursorDownToFirstRow(column.X, column.Y, true);
    else if (column) next.MoveCursorUpToLastRow(column.X, column.Y, true);
    else if (direction > 0) next.MoveCursorRight(true, isWord);
    else next.MoveCursorLeft(true, isWord);
    // Needed when the anchor element is reached again, as its selection may have become empty.
    this.adoptSelection(index + direction);
  },

  // From outside

  MoveCursorUpToLastRow(x: number, y: number, isExtending = false): void {
    this.enterFrom(this.Content.length - 1, x, y, isExtending);
  },

  MoveCursorDownToFirstRow(x: number, y: number, isExtending = false): void {
    this.enterFrom(0, x, y, isExtending);
  },

  // Places the cursor, or the moving end of a selection, in an element at the edge of the content.
  // The callers pass 0 or the last index, and the loop below relies on that to reach its end.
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
    // With no selection yet, one is anchored at the edge of the element first and then extended to
    // the point by enter.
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
    // An existing selection keeps its anchor and is rebuilt from there. With the anchor at 3 and
    // index 0, element 3 is extended to its start and 2, 1 and 0 are selected whole; enter then
    // sets the exact end inside element 0.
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
    this.selectFromEdge(this.Content.length - 1)?.MoveCursorLeftWithSelectionFromEnd(isWord);
  },

  MoveCursorRightWithSelectionFromStart(isWord = false): void {
    this.selectFromEdge(0)?.MoveCursorRightWithSelectionFromStart(isWord);
  },

  /** Begins a selection in an element at the edge, which goes on with it. */
  selectFromEdge(index: number): CDocumentContentElementBase | undefined {
    // In an empty content the lookup gives undefined, and the callers then do nothing further.
    this.RemoveSelection();
    const element = this.Content[index];
    if (element)
      Object.assign(this.Selection, {
        Use: true,
        Start: false,
        Data: null,
        Flag: selectionflag_Common,
        StartPos: index,
        EndPos: index,
      });
    return element;
  },

  // On a line

  MoveCursorToStartOfLine(isExtending = false): boolean {
    return this.moveOnLine(isExtending, true);
  },

  MoveCursorToEndOfLine(isExtending = false): boolean {
    return this.moveOnLine(isExtending, false);
  },

  // Applies a line movement to one element and then brings the content's own selection into
  // agreement. Unlike the arrow movements, it never goes on to a neighbour.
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
      // The start of a line is sought in the upper element of the selection and the end in the
      // lower one, whichever way it was made. With StartPos 4 and EndPos 2, these are elements 2
      // and 4.
      const { StartPos, EndPos } = Selection;
      const index = isStart ? Math.min(StartPos, EndPos) : Math.max(StartPos, EndPos);
      // The movement comes before RemoveSelection, so the element still knows its selection when
      // it picks the line.
      move(index);
      this.RemoveSelection();
      CurPos.ContentPos = index;
    } else move(CurPos.ContentPos);
    return true;
  },

  MoveCursorToCell(isNext?: boolean): void {
    if (this.ApplyToAll) {
      // When the action applies to the whole content there is no single cell to start from unless
      // the content has exactly one element.
      if (this.Content.length === 1) this.Content[0]!.MoveCursorToCell(isNext);
    } else this.getSingleElement()?.MoveCursorToCell(isNext);
  },

  // At a point

  /** The element under a point, and the page of it. */
  findElementAt(x: number, y: number, page: number): { index: number; page: number } {
    // The page returned is counted within the element, not within the content, and is the one to
    // pass on to the element's own methods.
    const index = this.Internal_GetContentPosByXY(x, y, page);
    return { index, page: this.private_GetElementPageIndexByXY(index, x, y, page) };
  },

  /**
   * Text beside a column belongs to the column, and that between columns to those, whatever goes across the page below
   * them. A floating element lies over what is under it.
   */
  Internal_GetContentPosByXY(x: number, y: number, page: number): number {
    const record = this.Pages[page];
    // Elements may have gone since the last layout.
    const last = this.Content.length - 1;
    // A stale page record is clamped to the list: a first position of 7 with 5 elements left
    // becomes 4.
    const first = Math.max(0, Math.min(record?.Pos ?? 0, last));
    // Sections with Pos above EndPos hold no elements and are left out. Of the others, the last
    // one that begins at or above the point is taken, or the first if the point is above them all.
    const sections = record?.Sections.filter(({ Pos, EndPos }) => Pos <= EndPos) ?? [];
    const section = sections.findLast(({ Y }) => y >= Y) ?? sections[0];
    let found = Math.max(first, Math.min(section?.Pos ?? first, last));
    let nearest = Number.POSITIVE_INFINITY;
    let isAbove = true;
    // Without a page record the end is -1, so the loop does not run and the clamped start is the
    // answer.
    for (let index = first; index <= Math.min(record?.EndPos ?? -1, last); index++) {
      const element = this.Content[index]!;
      for (const own of this.pagesOfElement(index, page)) {
        if (element.IsEmptyPage(own)) continue;
        const { Left, Top, Right, Bottom } = element.Get_PageBounds(own);
        // A floating element is either hit exactly and returned at once or ignored. It never
        // competes as the nearest one.
        if (!element.IsInline()) {
          if (x >= Left && x <= Right && y >= Top && y <= Bottom) return index;
          continue;
        }
        if (section && (index < section.Pos || index > section.EndPos)) continue;
        const { X, XLimit } = element.GetPageContentFrame(own);
        const distance = between(x, X, XLimit);
        // The nearest column wins first. At equal distance a later element replaces the found one
        // only if the point is at or below the bottom of that one. With bottoms at 20, 40 and 60
        // and y at 30, the first is taken, the second replaces it, and the third is refused
        // because 30 is above 40.
        if (distance > nearest || (distance === nearest && !isAbove)) continue;
        nearest = distance;
        found = index;
        isAbove = y >= Bottom;
      }
    }
    const next = this.Content[found + 1];
    // A following paragraph that runs in beside the found one shares its height, so the column
    // search alone cannot tell them apart; the horizontal start decides.
    if (isParagraph(next) && next.runInAt !== null && x >= next.runInAt && y >= next.Get_PageBounds(0).Top) found++;
    return found;
  },

  /** The pages that an element has on a page of the content: one for each column that it is in. */
  pagesOfElement(index: number, page: number): number[] {
    const element = this.Content[index];
    const pages: number[] = [];
    // In a section of two columns, an element's own pages 1 and 2 may both stand on page 3 of the
    // content, which gives 1 and 2. A missing element gives an empty list.
    for (let own = 0; element && own < element.GetPagesCount(); own++)
      if (element.GetRelativePage(own) === page) pages.push(own);
    return pages;
  },

  private_GetElementPageIndexByXY(index: number, x: number, y: number, page: number): number {
    const element = this.Content[index]!;
    const distanceTo = (own: number): number => {
      const { X, XLimit } = element.GetPageContentFrame(own);
      const { Top, Bottom } = element.Get_PageBounds(own);
      // The sideways distance is weighted so that the column decides before the height: being 1
      // unit beside a column costs as much as being 1000 units above or below a part.
      return between(x, X, XLimit) * 1000 + between(y, Top, Bottom);
    };
    // An element with no part on this page falls back to its page 0. On a tie the earlier part is
    // kept, because the comparison is strict.
    const [first = 0, ...others] = this.pagesOfElement(index, page);
    return others.reduce((best, own) => (distanceTo(own) < distanceTo(best) ? own : best), first);
  },

  Get_NearestPos(
    givenPage: number,
    givenX: number,
    givenY: number,
    isAnchor = false,
    drawing: ParaDrawing | null = null,
  ): NearestPos | null {
    const { x, y, page } = this.clampPoint(givenX, givenY, givenPage);
    const { index, page: own } = this.findElementAt(x, y, page);
    // A form has one paragraph to write into.
    const element = this.Content[this.GetParent()?.isForm?.() ? 0 : index];
    return element?.Get_NearestPos(own, x, y, isAnchor, drawing) ?? null;
  },

  /** The paragraph under a point, or nearest to it. */
  paragraphAt(x: number, y: number, page: number): ParagraphPoint | null {
    const { index, page: own } = this.findElementAt(x, y, page);
    return this.Content[index]?.paragraphAt(x, y, own) ?? null;
  },

  /** The paragraph whose text lies under a point. */
  IsInText(x: number, y: number, page: number): Paragraph | null {
    // A page that has not been laid out is replaced by the first one.
    const place = this.paragraphAt(x, y, this.Pages[page] ? page : 0);
    return place?.Paragraph.getSearchPosByXY(place.x, place.y, place.page).isInText() ? place.Paragraph : null;
  },

  IsTableBorder(x: number, y: number, page: number): CTable | null {
    const { index, page: own } = this.findElementAt(x, y, page);
    return this.Content[index]?.IsTableBorder(x, y, own) ?? null;
  },

  // Moves a point outside the pages to the nearest existing one. With 3 pages, page 5 becomes page
  // 2 at its lower limit, and page -1 becomes the top of page 0. Without pages the result is page
  // 0 with y unchanged, so callers that need a page record must check for it.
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
      // The anchor has to be set at the present cursor before the end is moved to the point.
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
    // The remembered coordinates change only on request, so a caller can refresh the caret without
    // losing the earlier ones.
    if (caret && isUpdateX) this.CurPos.RealX = caret.X;
    if (caret && isUpdateY) this.CurPos.RealY = caret.Y;
    return caret;
  },

  /** Whether the place of the cursor has been laid out, as far as a page. */
  CanUpdateTarget(page: number): boolean {
    const { Selection, CurPos, Pages } = this;
    if (Pages.length === 0) return false;
    const record = Pages[page];
    const index = Selection.Use ? Selection.EndPos : CurPos.ContentPos;
    // Elements before the last one on the page are settled and later ones are not. If the page
    // ends with element 6, element 4 gives true and 8 gives false, while 6 itself may be only
    // partly laid out and is asked about its last part on the page.
    if (!record || index !== record.EndPos) return !record || index < record.EndPos;
    return this.Content[index]?.CanUpdateTarget(this.pagesOfElement(index, page).at(-1) ?? 0) ?? false;
  },

  GetCursorPosXY(): { X: number; Y: number } {
    const { Selection, CurPos } = this;
    // A selection of another kind, such as one of numbering, has no caret place, so zeros are
    // returned.
    if (Selection.Use && Selection.Flag !== selectionflag_Common) return { X: 0, Y: 0 };
    return this.Content[Selection.Use ? Selection.EndPos : CurPos.ContentPos]?.GetCursorPosXY() ?? { X: 0, Y: 0 };
  },

  IsCursorAtBegin(isOnlyParagraph = false): boolean {
    const element = this.getSingleElement();
    if (isOnlyParagraph && !element?.IsParagraph()) return false;
    // Only a plain cursor in the first element can be at the beginning; a selection that starts
    // there does not count.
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
    // Whatever is not a single table counts here, including a selection across several elements,
    // for which getSingleElement gives null.
    return !this.Is_CurrentElementTable();
  },
});
