import { para_InlineLevelSdt } from '../../../common/base/codes/paraItems.ts';
import { g_oIdCounter, g_oTableId } from '../../../common/base/globals.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import type { CParaPr } from '../../../common/formatting/paragraph/CParaPr.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CDocumentContentBase } from '../../content/CDocumentContentBase.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import type { CopyOptions } from '../../run/copyOptions.ts';
import type { CRunFootnoteReference } from '../../run/elements/noteReferences.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { DocumentPosition } from '../../sections/CompareDocumentPositions.ts';
import type { CTableCell } from '../../table/cell/CTableCell.ts';
import type { CSelectedContent } from '../../transfer/CSelectedContent.ts';
import type { CParagraphRunElements } from '../CParagraphRunElements.ts';
import { type CParagraphContentPos, CParaPos } from '../caret/CParagraphContentPos.ts';
import type { ParagraphPositionCalculator } from '../caret/ParagraphPositionCalculator.ts';
import type { ParagraphSearchPositionXY } from '../caret/ParagraphSearchPositionXY.ts';
import type { ParagraphContentDrawState } from '../drawing/ParagraphContentDrawState.ts';
import type { ParagraphHighlightDrawState } from '../drawing/ParagraphHighlightDrawState.ts';
import type { ParagraphLineDrawState } from '../drawing/ParagraphLineDrawState.ts';
import type { ParagraphSelectionState } from '../drawing/ParagraphSelectionState.ts';
import type { CParagraphCheckSplitPageOnPageBreak } from '../layout/CParagraphCheckSplitPageOnPageBreak.ts';
import type { CParagraphRecalculateStateAlign } from '../layout/CParagraphRecalculateStateAlign.ts';
import type { CParagraphRecalculateStateInfo } from '../layout/CParagraphRecalculateStateInfo.ts';
import type { CounterState, CParagraphRecalculateStateWrap } from '../layout/CParagraphRecalculateStateWrap.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { CParagraphSearchPos } from '../search/CParagraphSearchPos.ts';

/** What holds paragraph items: a paragraph, or an item that has others inside. */
export interface ParagraphItemParent {
  readonly Content: readonly CParagraphContentBase[];
  AddToContent(position: number, item: CParagraphContentBase, isUpdatePositions?: boolean): void;
  RemoveFromContent(position: number, count: number, isUpdatePositions?: boolean): void;
  CorrectContent(): void;
  GetParagraph(): Paragraph | null;
}

/** What counts as nothing when an item is asked whether it is empty. */
export interface EmptyOptions {
  SkipAnchor?: boolean;
  SkipDrawing?: boolean;
  SkipEnd?: boolean;
  SkipPlcHldr?: boolean;
  SkipNewLine?: boolean;
  SkipComplexFields?: boolean;
  SkipSpace?: boolean;
  SkipTab?: boolean;
}

export interface ContentWidths {
  nMinWidth: number;
  nMaxWidth: number;
  /** The longest word, with equations that don't go on at their operators. */
  Whole: number;
  /** By how much longer the word in hand would be with those. */
  Apart: number;
  nMaxHeight: number;
  /** The word and the space behind it that are being measured. */
  Word: boolean;
  WordLen: number;
  SpaceLen: number;
  Line: number;
  /** Where lines begin that are 0 wide. */
  Start: number;
}

/** How wide a text wants to be: for its longest word, for its equations as well, and for its longest line. */
export interface TextWidths {
  readonly Min: number;
  readonly Whole: number;
  readonly Max: number;
}

/** The layout of an item, as it is kept while the item has another one. */
export interface SavedItemLayout {
  StartLine: number;
  StartRange: number;
  Lines?: number[];
  /** Those of what the item holds. */
  Content?: unknown[];
}

/** Called for each run with the part of it that is meant; true ends the walk. */
export type RunCheck = (run: ParaRun, start: number, end: number, position: CParagraphContentPos | null) => boolean;

/**
 * Anything that stands in a paragraph: a run, a hyperlink, an equation, a mark. What stands here is the answer of a mark,
 * which takes no room and holds nothing.
 */
export abstract class CParagraphContentBase {
  readonly Id: string;
  /** One of the `para_` numbers. */
  abstract readonly Type: number;
  Parent: ParagraphItemParent | null = null;
  Paragraph: Paragraph | null = null;
  StartLine = -1;
  StartRange = -1;

  constructor() {
    this.Id = g_oIdCounter.Get_NewId();
  }

  /** Makes the object known by its id: the last thing that the constructor of a class does. */
  protected register(): void {
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }
  GetType(): number {
    return this.Type;
  }
  Get_Type(): number {
    return this.Type;
  }

  /** The item has changed: its paragraph needs a new layout. */
  Refresh_RecalcData(_change?: object): void {
    this.Paragraph?.Refresh_RecalcData2(0);
  }

  GetParent(): ParagraphItemParent | null {
    return this.Parent;
  }
  SetParent(parent: ParagraphItemParent | null): void {
    this.Parent = parent;
  }
  GetParagraph(): Paragraph | null {
    return this.Paragraph;
  }
  SetParagraph(paragraph: Paragraph | null): void {
    this.Paragraph = paragraph;
  }
  /** The place in a parent; -1 without one. */
  GetPosInParent(parent: ParagraphItemParent | null = this.Parent): number {
    return parent?.Content.indexOf(this) ?? -1;
  }

  /** Puts another item in the place of this one: of what an item says itself, others know only how it was made. */
  replaceBy(item: CParagraphContentBase): void {
    const { Parent: parent } = this;
    const index = this.GetPosInParent();
    if (!parent || index < 0) return;
    parent.RemoveFromContent(index, 1);
    parent.AddToContent(index, item);
  }

  /** Takes the cursor before the item, or behind it. */
  MoveCursorOutsideElement(isBefore: boolean): void {
    const { Parent: parent, Paragraph: paragraph } = this;
    const index = this.GetPosInParent();
    if (!parent || !paragraph || index < 0) return;
    const at = isBefore ? index : index + 1;
    const neighbour = parent.Content[isBefore ? index - 1 : at];
    const run = neighbour?.IsRun() && !neighbour.IsParaEndRun() ? neighbour : paragraph.createRun();
    if (run !== neighbour) parent.AddToContent(at, run, true);
    if (isBefore) run.MoveCursorToEndPos();
    else run.MoveCursorToStartPos();
    run.SetThisElementCurrentInParagraph();
  }

  /** The way from the topmost content down to this item; empty for one that stands nowhere. */
  GetDocumentPositionFromObject(): DocumentPosition {
    const { Paragraph: paragraph } = this;
    const path = paragraph?.Get_PosByElement(this);
    if (!paragraph || !path) return [];
    const holders = [paragraph, ...paragraph.GetClassesByPos(path)];
    const steps = path.Data.slice(0, path.Depth).map((Position, level) => ({ Class: holders[level]!, Position }));
    return [...paragraph.GetDocumentPositionFromObject(), ...steps];
  }

  /** The content controls around the item, the outermost first; an inline control counts itself. */
  GetParentContentControls(): ContentControl[] {
    const controls: ContentControl[] = [];
    for (const { Class } of [...this.GetDocumentPositionFromObject(), { Class: this }]) {
      const isInline = (Class as Partial<CParagraphContentBase>).Type === para_InlineLevelSdt;
      const { IsBlockLevelSdtContent, Parent } = Class as Partial<CDocumentContentBase> & { Parent?: unknown };
      // A cell of a table may have controls around it.
      const ofCell = (Parent as Partial<CTableCell> | null | undefined)?.getControls?.();
      if (isInline) controls.push(Class as unknown as ContentControl);
      else if (ofCell) controls.push(...ofCell);
      else if (IsBlockLevelSdtContent?.call(Class)) controls.push(Parent as ContentControl);
    }
    return controls;
  }

  /** A copy, several, or none for what exists only once. */
  Copy(_isSelected?: boolean, _options?: CopyOptions): CParagraphContentBase | CParagraphContentBase[] | null {
    return null;
  }
  /** A copy of what is selected, for another place. */
  GetSelectedContent(_selected: CSelectedContent): CParagraphContentBase | null {
    const copy = this.Copy(true, { CopyReviewPr: true });
    return Array.isArray(copy) ? null : copy;
  }
  /** Parts with what stands behind a place. */
  Split(_position: CParagraphContentPos, _depth: number): CParagraphContentBase | null {
    return null;
  }
  PreDelete(_isDeep?: boolean): void {}

  IsEmpty(_options?: EmptyOptions): boolean {
    return true;
  }
  Is_Empty(options?: EmptyOptions): boolean {
    return this.IsEmpty(options);
  }
  /** The cursor may rest inside. */
  IsCursorPlaceable(): boolean {
    return false;
  }
  /** An item that holds others goes when nothing is left in it. */
  isDroppedWhenEmpty(): boolean {
    return true;
  }
  /** All text inside has gone as tracked changes were accepted or rejected. */
  onTextSettled(_isAccepted: boolean, _isRemoved: boolean): void {
    if (this.isDroppedWhenEmpty()) this.Parent?.RemoveFromContent(this.GetPosInParent(), 1, true);
  }
  /** Text inside is still there after changes were rejected. */
  onTextKept(): void {}
  // What edits ask of the items around the text: content controls and equations have a say

  /** Tells the interface that the cursor is inside. */
  Document_UpdateInterfaceState(): void {}

  /** Something is about to be typed inside; false where nothing may be. */
  prepareForTyping(): boolean {
    return true;
  }
  /**
   * The cursor, or all of the selection, is inside, and something is to be removed. True: the item has seen to it. The
   * direction is that of a key without a selection, else 0.
   */
  handleRemoval(_isOnAddText: boolean, _direction: number): boolean {
    return false;
  }
  /** It goes with a selection that covers it, whatever text it has kept. */
  isRemovedWhole(): boolean {
    return false;
  }
  /** While changes are tracked such an item stays, marked as removed; false where it may go without a trace. */
  markRemoved(): boolean {
    return true;
  }
  /** An item is to be placed where the cursor is, inside. True: it has become a part of this one. */
  takeItem(_item: CParagraphContentBase): boolean {
    return false;
  }
  /** The cursor is inside, and a new line is to begin. True: the item has one of its own. */
  handleNewLine(): boolean {
    return false;
  }
  /** Something inside has been removed. */
  onTextRemoved(): void {}
  /** The text inside is to be formatted. True: the item has seen to it. */
  takeFormatting(_textPr: CTextPr | null | undefined, _isIncrease?: boolean): boolean {
    return false;
  }
  /** All of the item is formatted: its runs by the paragraph, the signs between them here. */
  formatSigns(_textPr: CTextPr): void {}

  /** The item must not be split, and text is not joined to it. */
  IsSolid(): boolean {
    return false;
  }
  /** The cursor rests at its edge before it goes on. */
  IsStopCursorOnEntryExit(): boolean {
    return false;
  }
  IsRun(): this is ParaRun {
    return false;
  }

  // Layout

  Recalculate_Reset(startRange: number, startLine: number): void {
    this.StartRange = startRange;
    this.StartLine = startLine;
  }
  Recalculate_Range(_state: CParagraphRecalculateStateWrap, _paraPr: CParaPr, _depth: number): void {}
  /** Ends the range in hand at an earlier place than it was laid out to. */
  Recalculate_Set_RangeEndPos(
    _state: CParagraphRecalculateStateWrap,
    _end: CParagraphContentPos,
    _depth: number,
  ): void {}
  Recalculate_SetRangeBounds(
    _line: number,
    _range: number,
    _start: CParagraphContentPos | null,
    _end: CParagraphContentPos | null,
    _depth: number,
  ): void {}
  GetContentWidthInRange(
    _start: CParagraphContentPos | null,
    _end: CParagraphContentPos | null,
    _depth: number,
  ): number {
    return 0;
  }
  Recalculate_LineMetrics(
    _state: CParagraphRecalculateStateWrap,
    _paraPr: CParaPr,
    _line: number,
    _range: number,
    _metrics: LineTextMetrics,
  ): void {}
  Recalculate_Range_Width(_state: CounterState, _line: number, _range: number): void {}
  Recalculate_Range_Spaces(
    _state: CParagraphRecalculateStateAlign,
    _line: number,
    _range: number,
    _page: number,
  ): void {}
  Recalculate_PageEndInfo(_state: CParagraphRecalculateStateInfo, _line: number, _range: number): void {}
  RecalculateEndInfo(_state: CParagraphRecalculateStateInfo): void {}
  RecalculateMinMaxContentWidth(_widths: ContentWidths): void {}
  Get_Range_VisibleWidth(_widths: { W: number; End: boolean }, _line: number, _range: number): void {}
  Shift_Range(_dx: number, _dy: number, _line: number, _range: number, _page: number): void {}
  /** Whether anything behind a page break goes to the new page. */
  CheckSplitPageOnPageBreak(_checker: CParagraphCheckSplitPageOnPageBreak): boolean {
    return false;
  }
  IsEmptyRange(_line: number, _range: number): boolean {
    return true;
  }
  GetFootnoteRefsInRange(_references: CRunFootnoteReference[], _line: number, _range: number): void {}
  Recalc_RunsCompiledPr(): void {}

  /** Where the item lies now; one text can have a layout for each page that shows it. */
  SaveRecalculateObject(): SavedItemLayout {
    const { StartLine, StartRange } = this;
    return { StartLine, StartRange };
  }
  LoadRecalculateObject({ StartLine, StartRange }: SavedItemLayout): void {
    this.StartLine = StartLine;
    this.StartRange = StartRange;
  }

  // Drawing

  Draw_HighLights(_state: ParagraphHighlightDrawState): void {}
  Draw_Elements(_state: ParagraphContentDrawState): void {}
  Draw_Lines(_state: ParagraphLineDrawState): void {}

  // Walks

  CheckRunContent(
    _check: RunCheck,
    _start?: CParagraphContentPos | null,
    _end?: CParagraphContentPos | null,
    _depth?: number,
    _current?: CParagraphContentPos | null,
    _isForward?: boolean,
  ): boolean {
    return false;
  }
  Get_PosByElement(
    item: CParagraphContentBase,
    _position: CParagraphContentPos,
    _depth: number,
    _isOneRange?: boolean,
    _range?: number,
    _line?: number,
  ): boolean {
    return item === this;
  }
  Get_StartPos(_position: CParagraphContentPos, _depth: number): void {}
  Get_EndPos(_isBehindEnd: boolean, _position: CParagraphContentPos, _depth: number): void {}

  // The cursor: a mark takes none

  /** Has content that layout spreads over lines. */
  hasContent(): boolean {
    return false;
  }
  /** A form of its own. */
  IsForm(): boolean {
    return false;
  }
  Cursor_Is_Start(): boolean {
    return true;
  }
  Cursor_Is_End(): boolean {
    return true;
  }
  Cursor_Is_NeededCorrectPos(): boolean {
    return true;
  }
  IsStartFromNewLine(): boolean {
    return false;
  }
  MoveCursorToStartPos(): void {}
  MoveCursorToEndPos(_isSelectingFromEnd?: boolean): void {}
  CorrectContentPos(): void {}
  Get_ParaContentPos(
    _isSelection: boolean,
    _isStart: boolean,
    _position: CParagraphContentPos,
    _isCorrected?: boolean,
  ): void {}
  Set_ParaContentPos(_position: CParagraphContentPos, _depth: number): void {}
  /** Makes the item that a path leads to the one with the cursor. */
  setCurrentByPath(_path: CParagraphContentPos, _depth: number): void {}
  Get_ParaPosByContentPos(_position: CParagraphContentPos, _depth: number): CParaPos {
    return new CParaPos(Math.max(0, this.StartRange), Math.max(0, this.StartLine), 0, 0);
  }
  isPlaceInRange(_position: CParagraphContentPos, _depth: number, line: number, range: number): boolean {
    return line === this.StartLine && range === this.StartRange;
  }
  ConvertParaContentPosToRangePos(_position: CParagraphContentPos | null, _depth: number): number {
    return 0;
  }
  Get_LeftPos(_search: CParagraphSearchPos, _from: CParagraphContentPos, _depth: number, _isFrom: boolean): boolean {
    return false;
  }
  Get_RightPos(
    _search: CParagraphSearchPos,
    _from: CParagraphContentPos,
    _depth: number,
    _isFrom: boolean,
    _isStepEnd: boolean,
  ): boolean {
    return false;
  }
  Get_WordStartPos(_search: CParagraphSearchPos, _from: CParagraphContentPos, _depth: number, _isFrom: boolean): void {}
  Get_WordEndPos(
    _search: CParagraphSearchPos,
    _from: CParagraphContentPos,
    _depth: number,
    _isFrom: boolean,
    _isStepEnd: boolean,
  ): void {}
  Get_StartRangePos(_line: number, _range: number, _search: CParagraphSearchPos, _depth: number): boolean {
    return false;
  }
  Get_EndRangePos(_line: number, _range: number, _search: CParagraphSearchPos, _depth: number): boolean {
    return false;
  }
  Get_StartRangePos2(_line: number, _range: number, _position: CParagraphContentPos, _depth: number): void {}
  Get_EndRangePos2(_line: number, _range: number, _position: CParagraphContentPos, _depth: number): void {}
  GetNextRunElements(_collector: CParagraphRunElements, _isFrom: boolean, _depth: number): void {}
  GetPrevRunElements(_collector: CParagraphRunElements, _isFrom: boolean, _depth: number): void {}

  // The selection: a mark has none of its own

  IsSelectionUse(): boolean {
    return false;
  }
  RemoveSelection(): void {}
  /** Backwards (-1) the selection starts at the end. */
  SelectAll(_direction?: number): void {}
  /** An end lies at the place (0), before the item (1) or behind it (-1). */
  Set_SelectionContentPos(
    _start: CParagraphContentPos | null,
    _end: CParagraphContentPos | null,
    _depth: number,
    _startFlag: number,
    _endFlag: number,
  ): void {}
  IsSelectionEmpty(_isCheckingEnd?: boolean): boolean {
    return true;
  }
  IsSelectedAll(_options?: EmptyOptions): boolean {
    return true;
  }
  /** Moves the start of a selection behind floating objects; true when nothing else was met. */
  SkipAnchorsAtSelectionStart(_direction: number): boolean {
    return true;
  }
  Selection_CheckParaEnd(): boolean {
    return false;
  }
  Selection_CheckParaContentPos(
    _position: CParagraphContentPos,
    _depth: number,
    _isAtStart?: boolean,
    _isAtEnd?: boolean,
  ): boolean {
    return false;
  }
  drawSelectionInRange(_line: number, _range: number, _state: ParagraphSelectionState): void {}

  // Points on the page

  recalculateCursorPosition(_calculator: ParagraphPositionCalculator, _isCurrent: boolean): void {}
  getParagraphContentPosByXY(_search: ParagraphSearchPositionXY): void {}

  // Fonts

  Create_FontMap(_fonts: object): void {}
  Get_AllFontNames(_names: Record<string, unknown>): void {}
  CorrectContent(): void {}

  Get_CompiledTextPr(_isCopy?: boolean): CTextPr | null {
    return null;
  }
  Recalculate_MeasureContent(_measurer?: CTextMeasurer): void {}
}

/** The heights of text on a line, gathered over its items. */
export interface LineTextMetrics {
  TextAscent: number;
  TextDescent: number;
}
