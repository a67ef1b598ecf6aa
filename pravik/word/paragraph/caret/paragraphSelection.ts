import { para_InlineLevelSdt } from '../../../common/base/codes/paraItems.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { NumPr } from '../../../common/formatting/paragraph/NumPr.ts';
import type { CMatrix } from '../../../common/graphics/CMatrix.ts';
import { DIRECTION } from '../../../common/text/KweBidi.ts';
import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import { selectionflag_Common } from '../../document/elementTypes.ts';
import { ParagraphSelectionState } from '../drawing/ParagraphSelectionState.ts';
import type { CParagraphContentBase, EmptyOptions } from '../items/CParagraphContentBase.ts';
import type { CParagraphContentWithParagraphLikeContent } from '../items/CParagraphContentWithParagraphLikeContent.ts';
import {
  clearSelection,
  isAllSelected,
  isPlaceSelected,
  selectBetween,
  selectedItems,
  skipAnchors,
} from '../items/selectionWalks.ts';
import type { Paragraph } from '../Paragraph.ts';
import { paragraphsIn } from '../paragraphFields.ts';
import { CParagraphSearchPos } from '../search/CParagraphSearchPos.ts';
import type { CParagraphContentPos } from './CParagraphContentPos.ts';
import type { NearPosition } from './nearPosition.ts';
import { EPSILON } from './precision.ts';

/** Pieces that lie so close to each other touch, in millimetres. */
const touching = 0.01;

export const Direction = { FORWARD: 1, BACKWARD: -1 } as const;

/** What the pointer selects in: text on slides belongs to no document of its own. */
const pointerOwner = (paragraph: Paragraph) => paragraph.LogicDocument ?? editor?.WordControl?.m_oLogicDocument;

/** A part of a selection as it shows on a page of the document. */
export interface SelectionRect {
  Page: number;
  X: number;
  Y: number;
  W: number;
  H: number;
  /** Where parts of one text are turned differently: from this one to the page. */
  Transform?: CMatrix | null;
}

export interface SelectionBounds {
  Start: SelectionRect;
  End: SelectionRect;
  Direction: number;
}

type ListReference = NumPr | null | undefined;

/** The selection: from where it began to where it ends, in either order. */
export const paragraphSelection = methodsOf<Paragraph>()({
  IsSelectionUse(): boolean {
    return this.Selection.Use;
  },

  SetSelectionUse(isUse: boolean): void {
    if (isUse) this.Selection.Use = true;
    else this.RemoveSelection();
  },

  RemoveSelection(): void {
    const { Selection } = this;
    clearSelection(this.Content, Selection);
    Selection.Start = false;
    Selection.Flag = selectionflag_Common;
  },

  /** Selects between two places. The lines tell which one is meant where two meet. */
  Set_SelectionContentPos(
    start: CParagraphContentPos,
    end: CParagraphContentPos,
    _isCorrecting = true,
    startLine = -1,
    startRange = -1,
    endLine = -1,
    endRange = -1,
  ): void {
    const { Selection } = this;
    const { Use } = Selection;
    selectBetween(this.Content, Selection, start, end, 0, 0, 0);
    Object.assign(Selection, {
      Use,
      StartLine: startLine,
      StartRange: startRange,
      EndLine: endLine,
      EndRange: endRange,
      EndOfWords: null,
    });
  },

  SetSelectionContentPos(start: CParagraphContentPos, end: CParagraphContentPos, isCorrecting = true): void {
    this.Set_SelectionContentPos(start, end, isCorrecting);
  },

  /** Selects between two places, whatever was selected before. */
  selectRange(start: CParagraphContentPos, end: CParagraphContentPos): void {
    this.Selection.Use = true;
    this.Selection.Start = false;
    this.Set_SelectionContentPos(start, end, false);
  },

  /** The drawings that the text at the start flows around are selected with it, or not. */
  selectAnchors(isSelected: boolean): void {
    const behind = this.Selection.Use ? this.placeBehindAnchors() : null;
    if (!behind) return;
    const { EndOfWords } = this.Selection;
    const edge = isSelected ? this.Get_StartPos() : behind;
    const [start, end] = [this.getSelectionStartPos(), this.getSelectionEndPos()].map((place) =>
      place.Compare(behind) < 0 || this.isSamePlace(place, behind) ? edge : place,
    );
    this.selectRange(start!, end!);
    this.Selection.EndOfWords = EndOfWords;
  },

  getSelectionStartPos(): CParagraphContentPos {
    return this.Get_ParaContentPos(true, true);
  },

  getSelectionEndPos(): CParagraphContentPos {
    return this.Get_ParaContentPos(true, false);
  },

  GetSelectDirection(): number {
    return this.getSelectionStartPos().Compare(this.getSelectionEndPos()) <= 0 ? Direction.FORWARD : Direction.BACKWARD;
  },

  /** The ends in the order of the text; without a selection, or with all of the paragraph meant, those of the text. */
  getSelectedRange(): [start: CParagraphContentPos, end: CParagraphContentPos] {
    if (this.ApplyToAll || !this.Selection.Use) return [this.Get_StartPos(), this.Get_EndPos(true)];
    // An element of an equation that is selected from within is meant whole.
    const start = this.Get_ParaContentPos(true, true, true);
    const end = this.Get_ParaContentPos(true, false, true);
    return start.Compare(end) <= 0 ? [start, end] : [end, start];
  },

  StartSelectionFromCurPos(): void {
    this.startSelectionAt(this.Get_ParaContentPos());
  },

  startSelectionAt(position: CParagraphContentPos): void {
    Object.assign(this.Selection, { Use: true, Start: false, Flag: selectionflag_Common });
    this.Set_SelectionContentPos(position, position);
  },

  /** Moves the end of the selection; the first time it starts at the cursor. The cursor goes along. */
  extendSelection(end: CParagraphContentPos, line = -1, range = -1): void {
    const { Selection, CurPos } = this;
    const start = Selection.Use ? this.getSelectionStartPos() : this.Get_ParaContentPos();
    const { StartLine, StartRange } = Selection.Use ? Selection : { StartLine: CurPos.Line, StartRange: CurPos.Range };
    Object.assign(Selection, { Use: true, Start: false });
    this.Set_ParaContentPos(end, false, line, range, false);
    this.Set_SelectionContentPos(start, end, false, StartLine, StartRange, line, range);
    if (this.IsRecalculated()) this.RecalculateCurPos(true, true, false);
  },

  // With the mouse

  Selection_SetStart(x: number, y: number, page: number, _isTableBorder = false): void {
    if (this.Selection.Use) this.RemoveSelection();
    const outer = this.getSearchPosByXY(x, y, page, false, true);
    const search = this.getSearchPosByXY(x, y, page, false, false);
    const position = search.getPos();
    if (!position) return;
    const { Selection } = this;
    Object.assign(Selection, { Use: true, Start: true, Flag: selectionflag_Common, StartManually: true });
    Selection.StartBehindEnd = (outer.getPos()?.Compare(position) ?? 0) > 0;
    const [line, range] = [search.getLine(), search.getRange()];
    Selection.Use = false;
    this.Set_ParaContentPos(position, true, line, range);
    Selection.Use = true;
    this.Set_SelectionContentPos(position, position, true, line, range, line, range);
    if (search.isNumbering() && this.selectLabel()) return;
    const document = pointerOwner(this);
    if (document?.IsParagraphSelection?.()) {
      this.SelectAll(Direction.FORWARD);
      Object.assign(Selection, { Start: true, StartManually: true, EndManually: true, StartBehindEnd: false });
    } else if (document?.IsWordSelection?.()) {
      this.Set_ParaContentPos(this.placeInWord(position, line, range), true, line, range);
      this._SelectCurrentWord();
      Selection.EndManually = true;
      this.keepWordsChosen();
    }
  },

  /** A click on the label selects the labels of the list. */
  selectLabel(): boolean {
    const select = (numPr: ListReference, isWholeList: boolean): boolean => {
      if (!numPr?.IsValid()) return false;
      this.MoveCursorToStartPos(false);
      if (isWholeList) this.Parent?.SelectNumbering?.(numPr, this);
      else this.Parent?.SelectNumberingSingleParagraph?.(this);
      return true;
    };
    return select(this.GetNumPr(), true) || select(this.GetPrChangeNumPr(), false);
  },

  Selection_SetEnd(x: number, y: number, page: number, mouseEvent?: { readonly ClickCount?: number } | null): void {
    if (mouseEvent && this.extendLastLineToXY(x, y, page, mouseEvent)) return;
    const { Selection } = this;
    const search = this.getSearchPosByXY(x, y, page, false, true);
    const end = search.getPos();
    if (!end) return;
    const [line, range] = [search.getLine(), search.getRange()];
    Selection.Use = true;
    Selection.EndManually = true;
    Object.assign(this.CurPos, { RealX: x, RealY: y });
    const document = pointerOwner(this);
    if (document?.IsParagraphSelection?.()) {
      this.SelectAll(this.getSelectionStartPos().Compare(end) <= 0 ? Direction.FORWARD : Direction.BACKWARD);
      Object.assign(Selection, { StartManually: true, EndManually: true });
      return;
    }
    const { StartLine, StartRange } = Selection;
    let start = this.getSelectionStartPos();
    if (Selection.StartBehindEnd && end.Compare(start) < 0) start = this.Get_EndPos(true);
    if (document?.IsWordSelection?.()) {
      // Who presses twice behind the last word means that, and not the end of the paragraph.
      const place = Selection.StartBehindEnd ? this.getSearchPosByXY(x, y, page, false, false).getPos()! : end;
      const word = this.getClosestWordPos(this.placeInWord(place, line, range), line, range);
      this.Set_SelectionContentPos(start, word, true, StartLine, StartRange, line, range);
      this.checkWordSelection(null, word);
      this.keepWordsChosen();
    } else this.Set_SelectionContentPos(start, end, true, StartLine, StartRange, line, range);
    this.CheckSmartParagraphSelection();
  },

  // Words

  /** Behind a line that goes on in the next one, its last word is meant. */
  placeInWord(position: CParagraphContentPos, line: number, range: number): CParagraphContentPos {
    if (line >= this.Lines.length - 1 || !this.Get_EndRangePos(position, line, range).Pos.IsEqual(position))
      return position;
    const left = new CParagraphSearchPos();
    this.Get_LeftPos(left, position);
    return left.Found ? left.Pos : position;
  },

  _SelectCurrentWord(): void {
    const { start, end } = this.wordAround(this.Get_ParaContentPos(), false);
    this.selectRange(start, end);
  },

  SelectCurrentWord(): boolean {
    const word = this.private_GetCurrentWordParaPos();
    if (!word) return false;
    this.selectRange(word.Start, word.End);
    return true;
  },

  /** Whether whole words are selected as the pointer has chosen them. */
  areWordsChosen(): boolean {
    const { Use, EndOfWords } = this.Selection;
    return Use && EndOfWords !== null && EndOfWords === this.distanceOf(this.getSelectionEndPos());
  },
  /** The same, where they are selected again. */
  keepWordsChosen(): void {
    this.Selection.EndOfWords = this.distanceOf(this.getSelectionEndPos());
  },

  /** What is typed in place of words that the pointer has chosen leaves the spaces behind them. */
  leaveSpacesBehindWords(): void {
    if (!this.areWordsChosen()) return;
    const places = [this.getSelectionStartPos(), this.getSelectionEndPos()] as const;
    // A click on the left edge of a word chooses it backward.
    const order = places[0].Compare(places[1]);
    if (order === 0) return;
    const [start, end] = order > 0 ? [places[1], places[0]] : places;
    const backward = new CParagraphSearchPos();
    this.Get_WordStartPos(backward, end);
    const forward = new CParagraphSearchPos();
    forward.SetTrimSpaces(true);
    this.Get_WordEndPos(forward, backward.Found ? backward.Pos : start);
    if (forward.Found && start.Compare(forward.Pos) < 0 && forward.Pos.Compare(end) < 0)
      this.selectRange(start, forward.Pos);
  },

  /** The word at a place with the spaces behind it. */
  wordAround(
    position: CParagraphContentPos,
    isStepEnd: boolean,
  ): { start: CParagraphContentPos; end: CParagraphContentPos } {
    const forward = new CParagraphSearchPos();
    forward.SetStopAtTabs(true);
    this.Get_WordEndPos(forward, position, isStepEnd);
    const end = forward.Found && forward.UpdatePos ? forward.Pos : this.Get_EndPos(false);
    const wordStart = (from: CParagraphContentPos): CParagraphContentPos => {
      const backward = new CParagraphSearchPos();
      this.Get_WordStartPos(backward, from);
      return backward.Found && backward.UpdatePos ? backward.Pos : this.Get_StartPos();
    };
    const start = wordStart(end);
    // At the end of an equation's part there is only the word before the place.
    if (this.isSamePlace(start, end)) return { start: wordStart(position), end: position };
    const control = this.GetClassesByPos(position).findLast((item) => item.Type === para_InlineLevelSdt) as
      | CInlineLevelSdt
      | undefined;
    if (!control) return { start, end };
    const [first, last] = this.edgesOf(control);
    // A part of a form is filled in as a whole.
    const isPart = control.IsForm() && !control.IsMainForm() && !control.IsComplexForm();
    if (isPart && this.LogicDocument?.IsFillingFormMode?.()) return { start: first, end: last };
    // What is in a control is chosen apart from the text around it.
    return { start: start.Compare(first) < 0 ? first : start, end: end.Compare(last) > 0 ? last : end };
  },

  edgesOf(item: CParagraphContentBase): [CParagraphContentPos, CParagraphContentPos] {
    const start = this.Get_PosByElement(item)!;
    const end = start.Copy();
    item.Get_StartPos(start, start.Depth);
    item.Get_EndPos(false, end, end.Depth);
    return [start, end];
  },

  _getWordPos(position: CParagraphContentPos): { start: CParagraphContentPos; end: CParagraphContentPos } {
    const behind = this.Get_EndPos(true);
    if (position.IsEqual(behind)) return { start: position, end: position };
    return this.wordAround(position, true);
  },

  /** The edge of a word that the end of a selection snaps to. */
  getClosestWordPos(position: CParagraphContentPos, line: number, range: number): CParagraphContentPos {
    const old = this.Get_ParaContentPos();
    const state = this.SaveSelectionState();
    this.RemoveSelection();
    const xAt = (place: CParagraphContentPos, atLine = -1, atRange = -1): number => {
      this.Set_ParaContentPos(place, false, atLine, atRange);
      return this.GetCalculatedCurPosXY().X;
    };
    const x = xAt(position, line, range);
    const { start, end } = this._getWordPos(position);
    const isBehind = position.Compare(old) >= 0 && x > xAt(start) + EPSILON;
    this.LoadSelectionState(state);
    return isBehind ? end : start;
  },

  /** Keeps the word in which the selection began selected. */
  checkWordSelection(givenStart: CParagraphContentPos | null, givenEnd: CParagraphContentPos | null): void {
    const isOwn = this.LogicDocument?.GetCurrentParagraph?.(false, null, { StartInSelection: true }) ?? this;
    if (isOwn !== this) return;
    const anchor = this.Get_ParaContentPos();
    const start = givenStart ?? this.getSelectionStartPos();
    const end = givenEnd ?? this.getSelectionEndPos();
    const word = this._getWordPos(anchor);
    // Right behind the last word of a paragraph, that is selected already.
    const isBefore = start.Compare(anchor) <= 0 && end.Compare(anchor) <= 0 && !end.IsEqual(word.end);
    const isAfter = start.Compare(anchor) > 0 && end.Compare(anchor) > 0;
    if (isBefore) this.Set_SelectionContentPos(word.end, end);
    else if (isAfter) this.Set_SelectionContentPos(word.start, end);
  },

  // The shape of the selection

  /** An end between two lines belongs to the line with the selected text. */
  updateSelectionLineInfo(): void {
    const { Selection } = this;
    if (!Selection.Use) return;
    const isForward = this.GetSelectDirection() > 0;
    const start = this.getLineInfoByPos(this.getSelectionStartPos(), isForward ? 1 : -1);
    const end = this.getLineInfoByPos(this.getSelectionEndPos(), isForward ? -1 : 1);
    Object.assign(Selection, {
      StartLine: start.line,
      StartRange: start.range,
      EndLine: end.line,
      EndRange: end.range,
    });
  },

  getLineInfoByPos(position: CParagraphContentPos, direction: number): { line: number; range: number } {
    const places = this.Get_RangesByPos(position).filter(({ Line, Range }) => this.Lines[Line]!.Ranges[Range]!.W > 0);
    const place = direction > 0 ? places.at(-1) : places[0];
    if (place) return { line: place.Line, range: place.Range };
    const { Line, Range } = this.Get_ParaPosByContentPos(position);
    return { line: Line, range: Range };
  },

  /** A selection of all the text takes in the paragraph mark. */
  CheckSmartParagraphSelection(): void {
    const document = this.LogicDocument;
    if (!this.Selection.Use || !document?.IsDocumentEditor() || !document.IsSmartParagraphSelection?.()) return;
    if (this.IsEmpty()) return;
    const [left, right] = this.getSelectedRange();
    const next = this.GetNextRunElement(right);
    if (left.IsEqual(right) || this.GetPrevRunElement(left) || (next && !next.IsParaEnd())) return;
    const end = this.Get_EndPos(true);
    if (this.GetSelectDirection() > 0) this.SetSelectionContentPos(left, end, false);
    else this.SetSelectionContentPos(end, left, false);
  },

  CheckSmartSelection(): void {
    this.CheckSmartParagraphSelection();
  },

  /** Takes the paragraph mark out of the selection. */
  leaveMarkOut(): void {
    if (!this.IsSelectionToEnd()) return;
    const [start] = this.getSelectedRange();
    const end = this.Get_EndPos(false);
    if (this.GetSelectDirection() > 0) this.SetSelectionContentPos(start, end, false);
    else this.SetSelectionContentPos(end, start, false);
  },

  SetSelectionToBeginEnd(isSelectionStart: boolean, isStartPos: boolean): void {
    const document = pointerOwner(this);
    if (document?.IsParagraphSelection?.()) {
      this.SelectAll(isSelectionStart === isStartPos ? Direction.FORWARD : Direction.BACKWARD);
      return;
    }
    const place = isStartPos ? this.Get_StartPos() : this.Get_EndPos(true);
    const isWord = document?.IsWordSelection?.() === true;
    if (isWord) this.checkWordSelection(isSelectionStart ? place : null, isSelectionStart ? null : place);
    const { Selection } = this;
    if (isSelectionStart) {
      Object.assign(Selection, { StartManually: false, StartBehindEnd: false });
      this.SetSelectionContentPos(place, this.getSelectionEndPos());
      if (isWord) {
        const { Use } = Selection;
        Selection.Use = false;
        this.Set_ParaContentPos(isStartPos ? place : this.Get_EndPos(false), true);
        Selection.Use = Use;
      }
    } else {
      Selection.EndManually = false;
      this.SetSelectionContentPos(this.getSelectionStartPos(), place);
    }
    this.CheckSmartSelection();
  },

  SelectAll(direction: number = Direction.FORWARD): void {
    const start = this.Get_StartPos();
    const end = this.Get_EndPos(true);
    const isBackward = direction === Direction.BACKWARD;
    this.RemoveSelection();
    this.Set_ParaContentPos(isBackward ? start : this.Get_EndPos(false), true);
    Object.assign(this.Selection, { Use: true, StartManually: false, EndManually: false, StartBehindEnd: false });
    if (isBackward) this.Set_SelectionContentPos(end, start);
    else this.Set_SelectionContentPos(start, end);
  },

  Select_Math(equation: CParagraphContentBase): void {
    const path = this.Get_PosByElement(equation);
    if (!path) return;
    Object.assign(this.Selection, { StartManually: false, EndManually: false, StartBehindEnd: false });
    this.Selection.Flag = selectionflag_Common;
    // Links and controls around it hold the selection, too.
    let holder = this as Pick<CParagraphContentWithParagraphLikeContent, 'Content' | 'Selection'>;
    for (let depth = 0; depth <= path.GetDepth(); depth++) {
      const index = path.Get(depth);
      Object.assign(holder.Selection, { Use: true, StartPos: index, EndPos: index });
      holder = holder.Content[index] as CParagraphContentWithParagraphLikeContent;
    }
    this.Document_SetThisElementCurrent(false);
  },

  SelectThisElement(direction: number = Direction.FORWARD, isUseInnerSelection = false): boolean {
    const [first, last] = isUseInnerSelection
      ? [this.getSelectionStartPos(), this.getSelectionEndPos()]
      : [this.Get_StartPos(), this.Get_EndPos(true)];
    const [start, end] = direction < 0 ? [last, first] : [first, last];
    this.RemoveSelection();
    this.Set_ParaContentPos(start, true);
    this.selectRange(start, end);
    this.Document_SetThisElementCurrent(false);
    return true;
  },

  SkipAnchorsAtSelectionStart(direction: number): boolean {
    return skipAnchors(this.Content, this.Selection, direction);
  },

  // Queries

  CheckPosInSelection(x: number, y: number, page: number, nearPos?: NearPosition | null): boolean {
    if (nearPos) {
      const { Paragraph: paragraph, ContentPos: place } = nearPos;
      if (paragraph === this) return this.ApplyToAll || this.Selection_CheckParaContentPos(place);
      return this.holdsInSelection(paragraph);
    }
    if (!this.Pages[page] || !this.Selection.Use) return false;
    const search = this.getSearchPosByXY(x, y, page, false, true, false);
    const position = search.isInTextByX() ? search.getInTextPos() : null;
    return position !== null && this.Selection_CheckParaContentPos(position);
  },

  /** Whether a paragraph stands in a drawing or a note that is selected with the text. */
  holdsInSelection(paragraph: Paragraph): boolean {
    if (!this.ApplyToAll && !this.Selection.Use) return false;
    const parts = this.ApplyToAll
      ? this.partsBetween(this.Get_StartPos(), this.Get_EndPos(true))
      : this.getSelectedParts();
    return parts.some(({ run, from, to }) =>
      run
        .elementsBesideText()
        .slice(from, to)
        .some((element) => paragraphsIn(element).includes(paragraph)),
    );
  },

  Selection_CheckParaContentPos(position: CParagraphContentPos): boolean {
    return isPlaceSelected(this.Content, this.Selection, position, 0, true, true);
  },

  Selection_CheckParaEnd(): boolean {
    return this.Selection.Use && this.Content.at(-1)?.Selection_CheckParaEnd() === true;
  },

  IsSelectionToEnd(): boolean {
    return this.Selection_CheckParaEnd();
  },

  /** Nothing stands before the selection, apart from floating objects if those are passed over. */
  IsSelectionFromStart(isSkippingAnchors = false): boolean {
    if (this.ApplyToAll) return true;
    if (!this.Selection.Use) return false;
    const [start] = this.getSelectedRange();
    return this.isSamePlace(this.Get_StartPos(), start) || (isSkippingAnchors && this.isBehindAnchorsOnly(start));
  },

  IsSelectedAll(options?: EmptyOptions): boolean {
    return this.Selection.Use && isAllSelected(this.Content, this.Selection, { SkipEnd: true, ...options });
  },

  /** The selection lies within one item. */
  IsSelectedSingleElement(): boolean {
    const { Use, StartPos, EndPos } = this.Selection;
    return Use && StartPos === EndPos;
  },

  IsSelectionEmpty(isCheckingHidden = true): boolean {
    return selectedItems(this.Content, this.Selection).every((item) => item.IsSelectionEmpty(isCheckingHidden));
  },

  // On the page

  /** What the selection covers on a page of the paragraph. */
  getSelectionRects(page: number): SelectionRect[] {
    const record = this.Pages[page];
    if (!record || !this.Selection.Use || !this.IsRecalculated()) return [];
    const state = new ParagraphSelectionState(this);
    const { StartPos, EndPos } = this.Selection;
    const [first, last] = [Math.min(StartPos, EndPos), Math.max(StartPos, EndPos)];
    const Page = this.GetAbsolutePage(page);
    const rects: SelectionRect[] = [];
    for (let line = Math.max(0, record.StartLine); line <= record.EndLine; line++) {
      const { Top, Bottom, Ranges } = this.Lines[line]!;
      for (const [index, range] of Ranges.entries()) {
        if (range.EndPos < first || range.StartPos > last) continue;
        state.beginRange(line, index);
        for (const item of this.Content.slice(range.StartPos, range.EndPos + 1))
          item.drawSelectionInRange(line, index, state);
        for (const { X, W, Y = record.Y + Top, H = Bottom - Top } of state.endRange()) rects.push({ Page, X, Y, W, H });
      }
    }
    return rects;
  },

  /** The place of the list label on its page. */
  getLabelRect(): SelectionRect | null {
    const { Line, Range, WidthNum, WidthVisible } = this.Numbering;
    const range = this.Lines[Line]?.Ranges[Range];
    const page = this.getPageByLine(Line);
    const label = range && page >= 0 && this.IsRecalculated() ? this.measureNumbering() : null;
    if (!label) return null;
    const { Top, Bottom } = this.Lines[Line]!;
    const shift = label.jc(WidthNum);
    const X = this.isRtlDirection()
      ? range!.XVisible + range!.W + WidthVisible - WidthNum - shift
      : range!.XVisible + shift;
    return { Page: this.GetAbsolutePage(page), X, Y: this.Pages[page]!.Y + Top, W: WidthNum, H: Bottom - Top };
  },

  /** What is so while the cursor stands at a place. */
  withCursorAt<T>(position: CParagraphContentPos, read: () => T): T {
    const { Line, Range, X, Y } = this.CurPos;
    const cursor = this.Get_ParaContentPos();
    this.Set_ParaContentPos(position, false, -1, -1, false);
    const found = read();
    this.Set_ParaContentPos(cursor, false, Line, Range, false);
    Object.assign(this.CurPos, { X, Y });
    return found;
  },

  /** The first and the last piece of the selection; at a cursor, the line that it stands on. */
  GetSelectionBounds(): SelectionBounds {
    const rects = this.Pages.flatMap((_record, page) => this.getSelectionRects(page));
    const caret = (): SelectionRect => {
      const find = () => this.Internal_Recalculate_CurPos(false, false);
      // A selection that only comes up to the paragraph leaves its cursor where it was.
      const { X, Y, Height, PageNum } = this.Selection.Use
        ? this.withCursorAt(this.Get_ParaContentPos(true, false), find)
        : find();
      return { Page: PageNum, X, Y, W: 0, H: Height };
    };
    const Start = rects[0] ?? caret();
    const Direction = this.Selection.Use ? this.GetSelectDirection() : 1;
    const End = rects.at(-1) ?? Start;
    if (rects.length === 0) return { Start, End, Direction };
    return { Start: this.fromEdge(Start, rects, true), End: this.fromEdge(End, rects, false), Direction };
  },

  /**
   * A piece at an end of the selection. Where text runs to the left, the piece does so too: it begins at its right side, and
   * its width is negative.
   */
  fromEdge(piece: SelectionRect, all: readonly SelectionRect[], isStart: boolean): SelectionRect {
    const line = all.filter(({ Page, Y }) => Page === piece.Page && Y === piece.Y);
    const sides = line.map(({ X, W }) => (isStart ? X + W : X));
    const outer = this.isRtlDirection() ? Math[isStart ? 'max' : 'min'](...sides) : null;
    const edge = this.getSelectionEdge(isStart) ?? outer;
    if (edge === null) return piece;
    const found = line.find(({ X, W }) => edge > X - touching && edge < X + W + touching) ?? piece;
    const [left, right] = [found.X, found.X + found.W];
    const isAtRight = right - edge < edge - left;
    const far = isAtRight ? left : right;
    return isStart ? { ...found, X: edge, W: far - edge } : { ...found, X: far, W: edge - far };
  },

  /** Where the first selected letter begins, or the last one ends; null in a line that runs to the right as a whole. */
  getSelectionEdge(isStart: boolean): number | null {
    const ends = [true, false].map((isFirst) => this.Get_ParaContentPos(true, isFirst));
    const [first, last] = ends[0]!.Compare(ends[1]!) > 0 ? ends.toReversed() : ends;
    const { calculator, x } = this.withCursorAt(isStart ? first! : last!, () => {
      const found = this.calculateCaret();
      return { calculator: found, x: found?.getTargetXY().x ?? 0 };
    });
    if (!calculator?.isMixed) return null;
    if (isStart) return x;
    const { element, usePos, direction, x: left } = calculator.prev;
    if (!element || !usePos) return null;
    return direction === DIRECTION.R ? left : left + element.GetWidthVisible();
  },
});
