import { methodsOf } from '../../common/base/methods.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { LinkTarget } from '../fields/LinkTarget.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { NearestPos, NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { CaretRecord } from '../paragraph/caret/paragraphCaret.ts';
import type { SelectionBounds, SelectionRect } from '../paragraph/caret/paragraphSelection.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { Addable } from '../paragraph/paragraphEditing.ts';
import type { TextOptions } from '../paragraph/textRecords.ts';
import type { DocumentPosition, DocumentPositionStep } from '../sections/CompareDocumentPositions.ts';
import type { CTable } from '../table/CTable.ts';
import type { ComparedDrawings, TableOnPage } from '../table/tablePositions.ts';
import type { CSelectedContent } from '../transfer/CSelectedContent.ts';
import { CSelectedElement } from '../transfer/CSelectedElement.ts';
import type { CDocumentContentElementBase } from './CDocumentContentElementBase.ts';

/** Which end of a selection, or which of several paragraphs, is meant. */
export interface CurrentParagraphOptions {
  FirstInSelection?: boolean;
  LastInSelection?: boolean;
  StartInSelection?: boolean;
  EndInSelection?: boolean;
}

/** A point in a paragraph, on a page of it. */
export interface ParagraphPoint {
  Paragraph: Paragraph;
  x: number;
  y: number;
  page: number;
}

export interface PointerEvent {
  readonly ClickCount?: number;
  readonly isFinger?: boolean;
}

/**
 * The cursor and the selection in an element. Each kind has its own way; what stands here is the answer of an element
 * that takes no cursor. Moves by letter, word or line tell whether there was room for them.
 */
export const elementCursor = methodsOf<CDocumentContentElementBase>()({
  MoveCursorToStartPos(_isExtending?: boolean): void {},
  MoveCursorToEndPos(_isExtending?: boolean, _isSelectingFromEnd?: boolean): void {},
  MoveCursorToXY(_x: number, _y: number, _isYLine?: boolean, _isKeepingRealPos?: boolean, _page?: number): void {},
  MoveCursorLeft(_isExtending?: boolean, _isWord?: boolean): boolean {
    return false;
  },
  MoveCursorRight(_isExtending?: boolean, _isWord?: boolean): boolean {
    return false;
  },
  MoveCursorUp(_isExtending?: boolean): boolean {
    return false;
  },
  MoveCursorDown(_isExtending?: boolean): boolean {
    return false;
  },
  MoveCursorUpToLastRow(_x: number, _y: number, _isExtending?: boolean): void {},
  MoveCursorDownToFirstRow(_x: number, _y: number, _isExtending?: boolean): void {},
  MoveCursorToStartOfLine(_isExtending?: boolean): void {},
  MoveCursorToEndOfLine(_isExtending?: boolean): void {},
  MoveCursorToCell(_isNext?: boolean): void {},
  /** Enters from behind with a selection that grows to the left. */
  MoveCursorLeftWithSelectionFromEnd(isWord?: boolean): void {
    this.MoveCursorToEndPos(false, true);
    this.MoveCursorLeft(true, isWord);
  },
  /** Enters from before with a selection that grows to the right. */
  MoveCursorRightWithSelectionFromStart(isWord?: boolean): void {
    this.MoveCursorToStartPos(false);
    this.StartSelectionFromCurPos();
    this.MoveCursorRight(true, isWord);
  },
  IsCursorAtBegin(): boolean {
    return true;
  },
  IsCursorAtEnd(): boolean {
    return true;
  },
  GetCursorPosXY(): { X: number; Y: number } {
    return { X: this.X, Y: this.Y };
  },
  CanUpdateTarget(_page: number): boolean {
    return false;
  },
  RecalculateCurPos(_isUpdateX?: boolean, _isUpdateY?: boolean, _isUpdateTarget?: boolean): CaretRecord | null {
    return null;
  },

  IsSelectionUse(): boolean {
    return false;
  },
  SetSelectionUse(_isUse: boolean): void {},
  IsSelectionEmpty(_isCheckingHidden?: boolean): boolean {
    return true;
  },
  RemoveSelection(): void {},
  SelectAll(_direction?: number): void {},
  StartSelectionFromCurPos(): void {},
  SetSelectionToBeginEnd(_isSelectionStart: boolean, _isStartPos: boolean): void {},
  Selection_SetStart(_x: number, _y: number, _page: number, _isTableBorder?: boolean): void {},
  Selection_SetEnd(_x: number, _y: number, _page: number, _event?: PointerEvent | null): void {},
  Selection_CheckParaEnd(): boolean {
    return false;
  },
  IsSelectedAll(): boolean {
    return false;
  },
  /** The paragraph that a point leads to, however deep it lies, and the point as that paragraph counts. */
  paragraphAt(_x: number, _y: number, _page: number): ParagraphPoint | null {
    return null;
  },
  /** The link under a point. */
  findHyperlinkAt(x: number, y: number, page: number): ParaHyperlink | LinkTarget | null {
    const place = this.paragraphAt(x, y, page);
    return place?.Paragraph.findHyperlinkAt(place.x, place.y, place.page) ?? null;
  },
  CheckPosInSelection(_x: number, _y: number, _page: number, _nearPos?: NearPosition | null): boolean {
    return false;
  },
  /** The place in the text that a point leads to. */
  Get_NearestPos(
    _page: number,
    _x: number,
    _y: number,
    _isAnchor?: boolean,
    _drawing?: ParaDrawing | null,
  ): NearestPos | null {
    return null;
  },
  /** The table whose border a point lies on. */
  IsTableBorder(_x: number, _y: number, _page: number): CTable | null {
    return null;
  },
  GetAllTablesOnPage(_page: number, into: TableOnPage[] = []): TableOnPage[] {
    return into;
  },
  /** Tells which of two drawings comes first in the text. */
  CompareDrawingsLogicPositions(_compared: ComparedDrawings): void {},
  GetSelectionBounds(): SelectionBounds | null {
    return null;
  },
  getSelectionRects(_page: number): SelectionRect[] {
    return [];
  },
  /** Null when only plain text is asked for and something else is selected. */
  GetSelectedText(_isClearText?: boolean, _options?: TextOptions): string | null {
    return '';
  },
  GetText(_options?: TextOptions): string {
    return '';
  },

  GetSelectionState(): object[] {
    return [];
  },
  SetSelectionState(_states: readonly object[], _index?: number): void {},
  Get_SelectionState2(): { Id: string } {
    return { Id: this.Id };
  },
  Set_SelectionState2(_state: { Id: string }): void {},
  GetContentPosition(
    _isSelection?: boolean,
    _isStart?: boolean,
    into: DocumentPositionStep[] = [],
  ): DocumentPositionStep[] {
    return into;
  },
  SetContentPosition(_position: DocumentPosition | null, _depth: number, _flag: number): void {},

  /** Selects between two places; without one, from or to the edge that comes first in the direction. */
  selectBetweenPositions(
    _start: DocumentPosition | null,
    _end: DocumentPosition | null,
    _depth: number,
    direction = 1,
  ): void {
    this.SelectAll(direction);
  },

  GetCurrentParagraph(
    _isIgnoringSelection?: boolean,
    _into?: Paragraph[] | null,
    _options?: CurrentParagraphOptions,
  ): Paragraph | null {
    return null;
  },

  /** Adds a copy of what is selected to content that goes elsewhere. */
  GetSelectedContent(selected: CSelectedContent): void {
    selected.Add(new CSelectedElement(this.Copy(null, selected.getCopyOptions()), true));
  },

  // Typing and deleting

  /** Removes the selection, or something beside the cursor; false when there is nothing to remove on that side. */
  Remove(
    _direction?: number,
    _isRemoveWholeElement?: boolean,
    _isOnlySelection?: boolean,
    _isOnAddText?: boolean,
    _isWord?: boolean,
  ): boolean {
    return false;
  },
  AddToParagraph(_item: Addable, _isRecalculate?: boolean): void {},
  AddNewParagraph(): boolean {
    return false;
  },
  SetApplyToAll(_isAll: boolean): void {},
});
