/*
 * Keeps the selection of a list of elements in step with the selection inside each of them. The
 * shared state is the index where the selection began, the index where it ends, which may be the
 * smaller one, and the index of the cursor. Methods settle these indices first and then hand the
 * rest to the elements: those at the two ends are selected in part, those between as a whole. As
 * the selected elements are worked out from the indices, old selections have to be cleared before
 * the indices change. The same state can be saved and restored, or turned into positions that lead
 * from container to container.
 */
import { editor, g_oTableId } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CurrentParagraphOptions, PointerEvent } from '../document/elementCursor.ts';
import { docpostype_Content, selectionflag_Common, selectionflag_Numbering } from '../document/elementTypes.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { SelectionBounds, SelectionRect } from '../paragraph/caret/paragraphSelection.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { TextOptions } from '../paragraph/textRecords.ts';
import type { DocumentPosition, DocumentPositionStep } from '../sections/CompareDocumentPositions.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** From the element where it began to the one where it ends; those between are selected as a whole. */
export const contentSelection = methodsOf<CDocumentContentBase>()({
  IsSelectionUse(): boolean {
    return this.Selection.Use;
  },

  // Switching on only sets the flag and leaves both ends as they were; switching off clears the
  // elements as well and resets the ends.
  SetSelectionUse(isUse: boolean): void {
    if (isUse) this.Selection.Use = true;
    else this.RemoveSelection();
  },

  /** The selected elements in their order; without a selection none. */
  getSelectedElements(): CDocumentContentElementBase[] {
    // The ends are sorted first, as a selection may run backwards: begun at 4 and ended at 2, it
    // gives elements 2, 3 and 4.
    const { Use, StartPos, EndPos } = this.Selection;
    return Use ? this.Content.slice(Math.min(StartPos, EndPos), Math.max(StartPos, EndPos) + 1) : [];
  },

  /**
   * Before selected text goes or is copied. Nobody sees on which side of the drawings at the start of a paragraph the selection
   * ends: they go with all of that, or not at all. What is typed over it leaves them.
   */
  selectAnchors(isOnAddText = false): void {
    // With a single selected element there is no last one, so it is handled once, by the first
    // check.
    const [first, ...others] = this.getSelectedElements();
    const last = others.at(-1);
    if (first?.IsParagraph()) (first as Paragraph).selectAnchors(first.Selection_CheckParaEnd() && !isOnAddText);
    if (last?.IsParagraph() && !last.Selection_CheckParaEnd()) (last as Paragraph).selectAnchors(false);
  },

  /** The elements that a command is for. */
  getTargetElements(): CDocumentContentElementBase[] {
    // The flag for the whole content goes before any selection, and the element with the cursor
    // counts only when nothing is selected.
    if (this.ApplyToAll) return this.Content;
    const current = this.getCurrentElement();
    return this.Selection.Use ? this.getSelectedElements() : current ? [current] : [];
  },

  // The elements are cleared before the indices are reset: afterwards the list of selected
  // elements would be empty and they would stay selected. The cursor index is not touched, so
  // callers that want it elsewhere set it themselves.
  RemoveSelection(): void {
    const { Selection } = this;
    for (const element of this.getSelectedElements()) element.RemoveSelection();
    Object.assign(Selection, { Use: false, Start: false, Flag: selectionflag_Common, StartPos: 0, EndPos: 0 });
  },

  SelectAll(direction = 1): void {
    this.selectElements(0, this.Content.length - 1, direction);
  },
  /** Selects whole elements. Backwards, the selection can go on growing or shrinking at their start. */
  selectElements(first: number, last: number, direction = 1): void {
    // The old selection has to go while its indices still stand. For elements 1 to 3 backwards,
    // the selection then begins at 3 and ends at 1, and the cursor goes to 1, the end that moves
    // on.
    this.RemoveSelection();
    this.SetDocPosType(docpostype_Content);
    const [StartPos, EndPos] = direction < 0 ? [last, first] : [first, last];
    Object.assign(this.Selection, { Use: true, Start: false, StartPos, EndPos });
    this.CurPos.ContentPos = EndPos;
    for (const element of this.Content.slice(first, last + 1)) element.SelectAll(direction);
  },

  // Both ends go to the element with the cursor, which opens an empty selection of its own at its
  // cursor. From there, moving the cursor can extend it.
  StartSelectionFromCurPos(): void {
    const { ContentPos } = this.CurPos;
    Object.assign(this.Selection, { Use: true, Start: false, StartPos: ContentPos, EndPos: ContentPos });
    this.Content[ContentPos]?.StartSelectionFromCurPos();
  },

  IsSelectionEmpty(isCheckingHidden?: boolean): boolean {
    const { Use, Flag, StartPos, EndPos } = this.Selection;
    if (!Use) return true;
    // Selected labels, or a selection over more than one element, count as something even if the
    // paragraphs hold no text. Only a selection within one element depends on what that element
    // answers.
    if (Flag === selectionflag_Numbering || StartPos !== EndPos) return false;
    return this.Content[StartPos]?.IsSelectionEmpty(isCheckingHidden) ?? true;
  },

  /** Takes one end of the selection to where the content begins or ends. The other end stays. */
  SetSelectionToBeginEnd(isSelectionStart: boolean, isElementStart: boolean): void {
    // Suppose a selection from 2 to 3 has its end taken to the start of the content. Element 2 is
    // kept and 3 is cleared, the end index becomes 0, element 2 is selected back to its own start,
    // and 1 and 0 are selected whole, backwards.
    const { Selection, Content } = this;
    if (Content.length === 0) return;
    const kept = isSelectionStart ? Selection.EndPos : Selection.StartPos;
    for (const element of this.getSelectedElements()) if (element.Index !== kept) element.RemoveSelection();
    const index = isElementStart ? 0 : Content.length - 1;
    if (isSelectionStart) Selection.StartPos = index;
    else Selection.EndPos = index;
    Content[kept]?.SetSelectionUse(true);
    Content[kept]?.SetSelectionToBeginEnd(isSelectionStart, isElementStart);
    const direction = Selection.StartPos < Selection.EndPos ? 1 : -1;
    const step = isElementStart ? -1 : 1;
    // Where the kept element is already the outermost one, the first step leaves the list and
    // nothing more is selected.
    for (let at = kept + step; Content[at]; at += step) Content[at]!.SelectAll(direction);
  },

  // With the mouse

  Selection_SetStart(givenX: number, givenY: number, givenPage: number, _event?: PointerEvent | null): void {
    // The point is brought into range before an element is looked for. The page that the search
    // returns is counted within the found element, so that one is passed on instead of the page of
    // this content.
    const { x, y, page } = this.clampPoint(givenX, givenY, givenPage);
    this.RemoveSelection();
    this.SetDocPosType(docpostype_Content);
    const { index, page: own } = this.findElementAt(x, y, page);
    this.CurPos.ContentPos = index;
    // Start stays true while the button is held; stopSelection sets it back. Both ends are on the
    // same element until the pointer reaches another.
    Object.assign(this.Selection, { Use: true, Start: true, StartPos: index, EndPos: index });
    this.Content[index]?.Selection_SetStart(x, y, own, false);
    // The element may not have begun a selection at this point. Without labels selected either,
    // the flag is taken back, and Selection_SetEnd then does nothing.
    if (!this.getSelectedLabels() && !this.Content[index]?.IsSelectionUse()) this.Selection.Use = false;
  },

  Selection_SetEnd(givenX: number, givenY: number, givenPage: number, event?: PointerEvent | null): void {
    const { x, y, page } = this.clampPoint(givenX, givenY, givenPage);
    const { Selection, Content, CurPos } = this;
    // Dragging goes on only from a selection that Selection_SetStart has begun; selected labels
    // are not extended this way.
    if (!Selection.Use || Selection.Flag === selectionflag_Numbering) return;
    const { index, page: own } = this.findElementAt(x, y, page);
    const anchor = Selection.StartPos;
    // Cleared while the end index is still the old one: going back from 5 to 3 would otherwise
    // leave 4 and 5 selected. The element where the selection began is left alone, as it holds the
    // exact starting place.
    for (const element of this.getSelectedElements()) if (element.Index !== anchor) element.RemoveSelection();
    Selection.EndPos = index;
    CurPos.ContentPos = index;
    if (index === anchor) Content[index]?.Selection_SetEnd(x, y, own, event);
    else {
      const direction = index > anchor ? 1 : -1;
      // Begun in 2 and dragged to 5, element 2 is selected up to its end, 3 and 4 as a whole, and
      // 5 from its start to the pointer. Dragged upwards, the edges are the opposite ones.
      Content[anchor]!.SetSelectionToBeginEnd(false, direction < 0);
      for (let at = anchor + direction; at !== index; at += direction) Content[at]!.SelectAll(direction);
      // The element that was reached has no selection yet, so it is switched on and given its near
      // edge as the start before the pointer sets its end.
      Content[index]!.SetSelectionUse(true);
      Content[index]!.SetSelectionToBeginEnd(true, direction > 0);
      Content[index]!.Selection_SetEnd(x, y, own, event);
    }
    if (event?.isFinger) this.leaveEndOut();
  },

  /** Fingers easily go beyond the end of a line: what they leave of a paragraph is not to be joined with the one below. */
  leaveEndOut(): void {
    // Sorted, so that a selection made upwards is treated alike. If the first paragraph is
    // selected from its start, the mark of the last one stays selected.
    const { StartPos, EndPos } = this.Selection;
    const first = this.Content[Math.min(StartPos, EndPos)];
    const last = this.Content[Math.max(StartPos, EndPos)];
    if (first?.IsParagraph() && last?.IsParagraph() && !(first as Paragraph).IsSelectionFromStart())
      (last as Paragraph).leaveMarkOut();
  },

  /** The button was released: a selection of nothing is a cursor. */
  stopSelection(): void {
    const { Selection, CurPos } = this;
    Selection.Start = false;
    if (!Selection.Use || !this.IsSelectionEmpty(true)) return;
    // Read before the selection is removed, since that sets the index to 0. The cursor thus stays
    // where the button was released.
    const index = Selection.EndPos;
    this.RemoveSelection();
    CurPos.ContentPos = index;
  },

  CheckPosInSelection(x: number, y: number, page: number, nearPos?: NearPosition | null): boolean {
    // The cell that the text stands in is selected.
    if (nearPos && this.ApplyToAll) return this.GetAllParagraphs({ All: true }).includes(nearPos.Paragraph);
    // Selected labels do not count as selected text, so no point lies within them.
    if (!this.Selection.Use || this.Selection.Flag !== selectionflag_Common) return false;
    const selected = this.getSelectedElements();
    // With a text position given, the elements are asked about that alone, and the coordinates are
    // passed on as zeros.
    if (nearPos) return selected.some((element) => element.CheckPosInSelection(0, 0, 0, nearPos));
    const { index, page: own } = this.findElementAt(x, y, page);
    const element = selected.find((one) => one.Index === index);
    if (!element) return false;
    // Elements between the ends are selected whole, so a hit there is enough. The first and the
    // last may be selected in part and have to check the point themselves.
    const isInside = element !== selected[0] && element !== selected.at(-1);
    return isInside || element.CheckPosInSelection(x, y, own);
  },

  // On the page

  getSelectionRects(page: number): SelectionRect[] {
    const record = this.Pages[page];
    if (!record) return [];
    const labels = this.getSelectedLabels();
    if (labels) return this.getLabelRects(labels, page);
    return this.getSelectedElements().flatMap((element) => {
      // Elements that do not stand on this page are passed over without being asked for their
      // pages.
      if (element.Index < record.Pos || element.Index > record.EndPos) return [];
      const rects: SelectionRect[] = [];
      // An element counts its pages from 0, whatever page it begins on. Each of them is translated
      // to a page of this content, and the rectangles are taken where the two agree.
      for (let own = 0; own < element.GetPagesCount(); own++)
        if (element.GetRelativePage(own) === page) rects.push(...element.getSelectionRects(own));
      return rects;
    });
  },

  // Without an editor, or with a view that cannot show selections, nothing is drawn.
  DrawSelectionOnPage(page: number): void {
    const view = editor?.WordControl?.m_oDrawingDocument;
    for (const { Page, X, Y, W, H, Transform } of this.getSelectionRects(page))
      view?.AddPageSelection?.(Page, X, Y, W, H, Transform);
  },

  GetSelectionBounds(): SelectionBounds | null {
    const selected = this.Selection.Flag === selectionflag_Common ? this.getSelectedElements() : [];
    // The bounds follow the order of the text: the start comes from the upper element and the end
    // from the lower one, even if the selection was made upwards. Only the direction, then -1,
    // tells the difference.
    const first = selected[0]?.GetSelectionBounds();
    const last = selected.at(-1)?.GetSelectionBounds();
    // Labels, no selection, or an end without bounds: the element with the cursor answers instead,
    // or null.
    if (!first || !last) return this.getCurrentElement()?.GetSelectionBounds() ?? null;
    if (selected.length === 1) return first;
    return { Start: first.Start, End: last.End, Direction: this.Selection.StartPos > this.Selection.EndPos ? -1 : 1 };
  },

  // What is selected

  GetSelectedText(isClearText = false, options?: TextOptions): string | null {
    // Null means that there is no text to give, which differs from an empty string. Clear text is
    // refused for more than one element, and one element that answers null makes the whole answer
    // null.
    if (this.Selection.Flag !== selectionflag_Common) return null;
    const elements = this.getTargetElements();
    if (isClearText && elements.length > 1) return null;
    let text = '';
    for (const element of elements) {
      const part = this.withAll(element, () => element.GetSelectedText(isClearText, options));
      if (part === null) return null;
      text += part;
    }
    return text;
  },

  GetText(options?: TextOptions): string {
    return this.Content.map((element) => element.GetText(options)).join('');
  },

  // Works in two ways. Given a list, it has the paragraphs of all target elements added to that
  // and returns null; otherwise it returns the one paragraph that the cursor or the options point
  // to.
  GetCurrentParagraph(
    isIgnoringSelection = false,
    into: Paragraph[] | null = null,
    options: CurrentParagraphOptions = {},
  ): Paragraph | null {
    if (into) {
      for (const element of this.getTargetElements())
        this.withAll(element, () => element.GetCurrentParagraph(false, into));
      return null;
    }
    const { Use, StartPos, EndPos } = this.Selection;
    let index = this.CurPos.ContentPos;
    if (Use && !isIgnoringSelection) {
      // For a selection begun at 5 and ended at 2, the answer comes from 5 without options, from 2
      // with FirstInSelection or EndInSelection, and from 5 with LastInSelection. StartInSelection
      // overrules EndInSelection.
      index = StartPos;
      if (options.FirstInSelection) index = Math.min(StartPos, EndPos);
      else if (options.LastInSelection) index = Math.max(StartPos, EndPos);
      else if (options.EndInSelection && !options.StartInSelection) index = EndPos;
    }
    return this.Content[index]?.GetCurrentParagraph(isIgnoringSelection, null, options) ?? null;
  },

  /** While a command is for all of the content, it is for all of each element. */
  withAll<Result>(element: CDocumentContentElementBase, run: () => Result): Result {
    // The flag is on the element only while the callback runs, so the callback must finish its
    // work before it returns.
    if (!this.ApplyToAll) return run();
    element.SetApplyToAll(true);
    const result = run();
    element.SetApplyToAll(false);
    return result;
  },

  // Sets the flag on this content alone; withAll passes it on to an element when its turn comes.
  SetApplyToAll(isAll: boolean): void {
    this.ApplyToAll = isAll;
  },

  Can_CopyCut(): boolean {
    const { Use, Flag, StartPos, EndPos } = this.Selection;
    // Labels need a check of their own, because IsSelectionEmpty says that they are not empty.
    if (!Use || Flag === selectionflag_Numbering || this.IsSelectionEmpty()) return false;
    return StartPos !== EndPos || !this.Content[StartPos]!.IsSelectionEmpty();
  },

  // To be put back later

  GetSelectionState(): object[] {
    // The mouse will have let go by then.
    const own = { CurPos: { ...this.CurPos }, Selection: { ...this.Selection, Start: false } };
    // The own state comes last, after that of the inside. Three selected elements give one entry
    // before it, a list of three states; a cursor gives the states of its element one after
    // another, so the length grows with the depth.
    const inner =
      this.Selection.Use && !this.getSelectedLabels()
        ? [this.getSelectedElements().map((element) => element.GetSelectionState())]
        : (this.getCurrentElement()?.GetSelectionState() ?? []);
    return [...inner, own];
  },

  // Read from the back: the last entry is for this content, and with a cursor the element goes on
  // with the entry before it.
  SetSelectionState(states: readonly object[], index = states.length - 1): void {
    const own = states[index] as Pick<CDocumentContentBase, 'CurPos' | 'Selection'> | undefined;
    if (!own) return;
    // Must come before the saved indices are copied in, or the elements selected until now could
    // not be found. The values are copied into the existing objects, so the saved state can be
    // used again.
    this.RemoveSelection();
    Object.assign(this.CurPos, own.CurPos);
    Object.assign(this.Selection, own.Selection);
    const labels = this.getSelectedLabels();
    if (labels) this.selectLabelsAgain(labels);
    else if (!this.Selection.Use) this.getCurrentElement()?.SetSelectionState(states, index - 1);
    else {
      const inner = states[index - 1] as readonly (readonly object[])[] | undefined;
      // While a border of a table was dragged, nothing was selected.
      if (!inner?.length) this.RemoveSelection();
      else for (const [at, element] of this.getSelectedElements().entries()) element.SetSelectionState(inner[at] ?? []);
    }
  },

  /** The place of the cursor, to be found again after changes of others. */
  Get_SelectionState2(): { Id: string; Data: { Id: string } } {
    const element = this.getCurrentElement() ?? this.Content[0]!;
    return { Id: this.Id, Data: element.Get_SelectionState2() };
  },

  Set_SelectionState2({ Data }: { Data: { Id: string } }): void {
    const found = this.Content.findIndex(({ Id }) => Id === Data.Id);
    // If the element is no longer in this content, the index that it last had is used, kept within
    // the list: 7 with five elements left becomes 4. The cursor then goes to the start of that
    // element. An unknown one leads to index 0.
    const known = g_oTableId.Get_ById<{ Index?: number }>(Data.Id)?.Index ?? 0;
    const index = found >= 0 ? found : Math.max(0, Math.min(known, this.Content.length - 1));
    Object.assign(this.Selection, {
      Use: false,
      Start: false,
      Flag: selectionflag_Common,
      StartPos: index,
      EndPos: index,
    });
    this.SetDocPosType(docpostype_Content);
    this.CurPos.ContentPos = index;
    if (found >= 0) this.Content[index]!.Set_SelectionState2(Data);
    else this.Content[index]?.MoveCursorToStartPos(false);
  },

  GetContentPosition(isSelection = false, isStart = true, into: DocumentPositionStep[] = []): DocumentPositionStep[] {
    const { Selection, CurPos } = this;
    // The start is where the selection began, so in one made upwards it is the later place in the
    // text.
    const Position = !isSelection ? CurPos.ContentPos : isStart ? Selection.StartPos : Selection.EndPos;
    // Each container adds its step before it asks the element inside, so the list runs from the
    // outside in, and the depth of a step is its index.
    into.push({ Class: this, Position });
    return this.Content[Position]?.GetContentPosition(isSelection, isStart, into) ?? into;
  },

  SetContentPosition(position: DocumentPosition | null, depth: number, flag: number): void {
    const { Content, CurPos } = this;
    const step = position?.[depth];
    // Flag 0 follows the position, 1 goes to the start and -1 to the end. To follow it, the step
    // at this depth must belong to this content; otherwise the cursor stays where it is.
    if (Content.length === 0 || (flag === 0 && step?.Class !== this)) return;
    let index = flag > 0 ? 0 : flag < 0 ? Content.length - 1 : step!.Position;
    let edge = flag;
    if (step?.Deleted) {
      // The element of this step is gone. If step 3 is deleted and five elements are left, the
      // cursor goes to the start of the one now at 3; if three are left, to the end of the one at
      // 2.
      edge = index < Content.length ? 1 : -1;
      if (edge < 0) index--;
      if (index < 0) return;
    }
    index = Math.max(0, Math.min(index, Content.length - 1));
    CurPos.ContentPos = index;
    // Once an edge is chosen, the deeper steps describe another element, so null is passed and
    // everything below goes to its edge.
    Content[index]!.SetContentPosition(edge === 0 ? position : null, depth + 1, edge);
  },

  /** Selects from one place of the document to another. */
  SetSelectionByContentPositions(start: DocumentPosition, end: DocumentPosition): void {
    this.RemoveSelection();
    // What is gone may have stood at the end.
    const indexOf = (position: DocumentPosition): number =>
      Math.min(position.find(({ Class }) => Class === this)?.Position ?? 0, this.Content.length - 1);
    // The depth is taken from the start and used for the end as well, so this content has to stand
    // equally deep in both positions.
    const depth = start.findIndex(({ Class }) => Class === this);
    const [from, to] = [indexOf(start), indexOf(end)];
    const direction = from <= to ? 1 : -1;
    const place = (index: number, position: DocumentPosition): void =>
      this.Content[index]?.SetContentPosition(position, depth + 1, 0);
    Object.assign(this.Selection, { Use: true, Start: false, Flag: selectionflag_Common, StartPos: from, EndPos: to });
    // Within one element, both places are handed down together, and nothing else has to be
    // selected.
    if (from === to) this.Content[from]?.selectBetweenPositions(start, end, depth + 1);
    else {
      // No cursor comes to cells that others have grown over, yet selections begin there.
      if (this.Content[from]?.IsTable()) this.Content[from].selectBetweenPositions(start, null, depth + 1, direction);
      else {
        // The cursor is put in place first, a selection is opened there, and moving the cursor to
        // the edge then extends it. From 1 to 4, element 1 is selected from that place to its end.
        place(from, start);
        this.Content[from]?.StartSelectionFromCurPos();
        if (direction > 0) this.Content[from]?.MoveCursorToEndPos(true);
        else this.Content[from]?.MoveCursorToStartPos(true);
      }
      for (let at = from + direction; at !== to; at += direction) this.Content[at]!.SelectAll(direction);
      // Only the end lies in this element, so null stands for the start, and the direction tells
      // from which side the selection comes.
      this.Content[to]?.selectBetweenPositions(null, end, depth + 1, direction);
    }
    this.CurPos.ContentPos = to;
    this.SetThisElementCurrent(false);
  },
});
