import { g_oIdCounter } from '../../common/base/globals.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { putLast } from '../../common/base/putLast.ts';
import type { CFramePr } from '../../common/formatting/paragraph/CFramePr.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { type ControlAround, noControls } from '../controls/ControlAround.ts';
import type { CFlowBase } from '../drawing/CFlowBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { RunCheck, TextWidths } from '../paragraph/items/CParagraphContentBase.ts';
import type { CParagraphWholeEndInfo } from '../paragraph/layout/pageRecords.ts';
import {
  recalcresult_NextElement,
  recalcresult_PrevPage,
  recalcresultflags_Column,
} from '../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTextToTableEngine } from '../table/CTextToTableEngine.ts';
import { DocumentElementSection } from './DocumentElementSection.ts';
import type { BlockContainer, BlockElement, ContentFrame, ParagraphOptions } from './documentServices.ts';
import { elementCursor } from './elementCursor.ts';
import { elementFormatting } from './elementFormatting.ts';
import { elementReview } from './elementReview.ts';
import { type_BlockLevelSdt, type_Paragraph, type_Table } from './elementTypes.ts';
import type { CDocumentBounds } from './layout/CDocumentBounds.ts';

const groups = [elementCursor, elementFormatting, elementReview] as const;

/** What every kind of element answers in its own way. */
export interface CDocumentContentElementBase extends MethodsIn<typeof groups> {
  Recalculate_Page(page: number, isStart?: boolean, isFast?: boolean): number;
  /** Leaves a page of the element empty. */
  Recalculate_SkipPage(page: number): void;
  /** The element begins on its second page. */
  StartFromNewPage(): void;
  GetPagesCount(): number;
  Get_PageBounds(page: number): CDocumentBounds;
  Draw(page: number, graphics: CGraphicsBase): void;
  Shift(page: number, dx: number, dy: number): void;
  /** The layout as it is now, and the return to one. */
  SaveRecalculateObject(): object;
  LoadRecalculateObject(saved: object): void;
  GetEndInfo(): CParagraphWholeEndInfo | null;
  GetAllParagraphs(options?: ParagraphOptions, into?: Paragraph[]): Paragraph[];
  FindParagraph(condition: (paragraph: Paragraph) => boolean, isBackward?: boolean): Paragraph | null;
  CheckRunContent(
    check: RunCheck,
    start?: CParagraphContentPos | null,
    end?: CParagraphContentPos | null,
    isCurrentPos?: boolean,
    isForward?: boolean,
  ): boolean;
  Document_CreateFontMap(fonts: Record<string, unknown>): void;
  Document_Get_AllFontNames(names: Record<string, unknown>): void;
  RecalculateMinMaxContentWidth(isRotated?: boolean): TextWidths;
  Copy(parent?: BlockContainer | null, options?: CopyOptions): this;
  /** Called before it leaves the document. */
  PreDelete(): void;
}

/**
 * A paragraph, a table or a block content control. It counts its own pages from 0: each is one column of a page. The
 * sections that it crosses tell how they map to pages and columns of the content it stands in.
 */
export abstract class CDocumentContentElementBase {
  controls: readonly ControlAround[] = noControls;
  Id: string = g_oIdCounter.Get_NewId();
  Parent: BlockContainer | null;
  Prev: BlockElement | null = null;
  Next: BlockElement | null = null;
  Index = -1;
  Recalculated = false;
  X = 0;
  Y = 0;
  XLimit = 0;
  YLimit = 0;
  PageNum = 0;
  ColumnNum = 0;
  ColumnsCount = 0;
  SectionNum = 0;
  Sections: DocumentElementSection[] = [];
  UseXLimit = true;
  UseYLimit = true;

  constructor(parent: BlockContainer | null = null) {
    this.Parent = parent;
  }

  abstract GetType(): number;

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }
  /** Nothing of it is to be seen. */
  isHidden(): boolean {
    return false;
  }

  IsParagraph(): boolean {
    return this.GetType() === type_Paragraph;
  }
  IsTable(): boolean {
    return this.GetType() === type_Table;
  }
  IsBlockLevelSdt(): boolean {
    return this.GetType() === type_BlockLevelSdt;
  }
  GetParent(): BlockContainer | null {
    return this.Parent;
  }
  Set_Parent(parent: BlockContainer | null): void {
    this.Parent = parent;
  }
  /** The way from the topmost content down to this element: each step names a class and a place in it. */
  GetDocumentPositionFromObject(): DocumentPosition {
    const { Parent } = this;
    if (!Parent || this.Index < 0) return [];
    return [...(Parent.GetDocumentPositionFromObject?.() ?? []), { Class: Parent, Position: this.Index }];
  }
  CalculateTextToTable(engine: CTextToTableEngine): void {
    for (const paragraph of this.GetAllParagraphs({ All: true, Shapes: false })) {
      engine.startParagraph();
      paragraph.CheckRunContent((run) => {
        run.CalculateTextToTable(engine);
        return false;
      });
    }
  }
  /** The element must be laid out again from a page of it on. */
  Refresh_RecalcData2(page = 0): void {
    // What was made, and has gone again, concerns no layout.
    if (this.Index >= 0) this.Parent?.Refresh_RecalcData2(this.Index, page);
  }
  /** Tells the interface that the cursor is inside. */
  Document_UpdateInterfaceState(): void {}
  /** The content control that the element stands in, with nothing else around it. */
  getSurroundingControl(): CDocumentContentElementBase | null {
    const { Parent } = this;
    return Parent?.IsBlockLevelSdtContent?.() ? ((Parent.GetParent?.() as CDocumentContentElementBase) ?? null) : null;
  }
  /** The text of the document itself, not that of a cell, a header or a note. Content controls make no difference. */
  isInDocumentFlow(): boolean {
    const control = this.getSurroundingControl();
    return control ? control.isInDocumentFlow() : this.Parent?.IsDocument() === true;
  }
  /** What stands before the element; in front of it may be the edge of a control. */
  GetPrevDocumentElement(): CDocumentContentElementBase | null {
    return this.Prev ?? this.getSurroundingControl()?.GetPrevDocumentElement() ?? null;
  }
  GetNextDocumentElement(): CDocumentContentElementBase | null {
    return this.Next ?? this.getSurroundingControl()?.GetNextDocumentElement() ?? null;
  }
  /** The paragraph or table that the reader sees next to this one. */
  getNeighbour(isNext: boolean): CDocumentContentElementBase | null {
    const element = isNext ? this.GetNextDocumentElement() : this.GetPrevDocumentElement();
    return element?.getOutermost(!isNext) ?? null;
  }
  /** Of a control, the last or the first element that it holds. */
  getOutermost(_isLast: boolean): CDocumentContentElementBase | null {
    return this;
  }
  GetIndex(): number {
    return this.Index;
  }
  Get_DocumentPrev(): BlockElement | null {
    return this.Prev;
  }
  Get_DocumentNext(): BlockElement | null {
    return this.Next;
  }
  IsRecalculated(): boolean {
    return this.Recalculated;
  }
  SetIsRecalculated(isRecalculated: boolean): void {
    this.Recalculated = isRecalculated;
  }

  // Pages

  GetStartColumn(): number {
    return this.ColumnNum;
  }
  GetColumnCount(): number {
    return this.ColumnsCount;
  }
  GetRelativeStartPage(): number {
    return this.PageNum;
  }

  Reset(
    x: number,
    y: number,
    xLimit: number,
    yLimit: number,
    page: number,
    column = 0,
    columnsCount = 1,
    section = 0,
    sectPr: SectPr | null = null,
  ): void {
    this.X = x;
    this.Y = y;
    this.XLimit = xLimit;
    this.YLimit = yLimit;
    this.PageNum = page;
    this.ColumnNum = column;
    this.ColumnsCount = columnsCount;
    this.SectionNum = section;
    this.UseYLimit = true;
    this.ResetSection(x, y, xLimit, yLimit, page, section, sectPr);
  }

  /** Opens the span for a section that the element enters. */
  ResetSection(
    x: number,
    y: number,
    xLimit: number,
    yLimit: number,
    page: number,
    section?: number | null,
    sectPr?: SectPr | null,
  ): void {
    const isGiven = section !== undefined && section !== null && sectPr !== undefined && sectPr !== null;
    const index = isGiven ? section : this.SectionNum;
    if (index < this.SectionNum) this.SectionNum = index;
    const { Sections } = this;
    const own = Math.min(Sections.length, index - this.SectionNum);
    const start = own ? Sections[own - 1]!.endPage + 1 : 0;
    putLast(
      Sections,
      own,
      new DocumentElementSection(
        x,
        y,
        xLimit,
        yLimit,
        page,
        start,
        start,
        isGiven ? sectPr : null,
        own ? 0 : this.GetStartColumn(),
        isGiven ? sectPr.GetColumnCount() : own ? 1 : this.GetColumnCount(),
        own,
      ),
    );
  }

  /** The span that holds an element page. A page behind the last one is about to be laid out in it. */
  GetElementSectionByPage(page: number): DocumentElementSection | null {
    const { Sections } = this;
    return Sections.find(({ startPage, endPage }) => page >= startPage && page <= endPage) ?? Sections.at(-1) ?? null;
  }

  private isSingleSpan(): boolean {
    return this.Sections.length <= 1;
  }

  GetRelativePage(page: number): number {
    if (this.isSingleSpan()) {
      const { PageNum, ColumnNum, ColumnsCount } = this;
      return ColumnsCount ? PageNum + Math.trunc((ColumnNum + page) / ColumnsCount) : PageNum + page;
    }
    const span = this.GetElementSectionByPage(page);
    if (!span) return 0;
    return span.parentStartPage + Math.trunc((span.startColumn + page - span.startPage) / span.columnCount);
  }

  GetElementPageIndex(page: number, column: number, columnsCount: number, section = this.SectionNum): number {
    if (this.isSingleSpan())
      return column - this.GetStartColumn() + (page - this.GetRelativeStartPage()) * columnsCount;
    const span = this.Sections[section - this.SectionNum];
    if (!span) return 0;
    return column - span.startColumn + (page - span.parentStartPage) * span.columnCount + span.startPage;
  }

  GetAbsolutePage(page: number): number {
    return this.Parent?.GetAbsolutePage(this.GetRelativePage(page)) ?? this.GetRelativePage(page);
  }

  /** A page of the element lies on the left of an open book. */
  isOnLeftHand(page: number): boolean {
    const absolute = this.GetAbsolutePage(page);
    return this.Parent?.GetLogicDocument()?.isLeftHandPage?.(absolute) ?? absolute % 2 === 1;
  }

  GetAbsoluteStartPage(): number {
    return this.GetAbsolutePage(0);
  }

  GetAbsoluteColumn(page: number): number {
    if (!this.Parent) return 0;
    if (!this.Parent.IsDocument()) return this.Parent.GetAbsoluteColumn(this.GetRelativePage(page));
    const span = this.GetElementSectionByPage(page);
    return span ? (span.startColumn + page - span.startPage) % span.columnCount : 0;
  }

  GetAbsoluteSection(page: number): number {
    if (!this.Parent) return 0;
    if (!this.Parent.IsDocument()) return this.Parent.GetAbsoluteSection?.(this.GetRelativePage(page)) ?? 0;
    const span = this.GetElementSectionByPage(page);
    return span ? this.SectionNum + span.index : 0;
  }

  GetPageContentFrame(page: number): ContentFrame {
    const span = this.GetElementSectionByPage(page);
    const { X, Y, XLimit, YLimit } = this;
    if (page === 0 || !span) return { X, Y, XLimit, YLimit };
    if (page === span.startPage) return span.GetContentFrame();
    const column = (span.index === 0 ? this.ColumnNum : 0) + page - span.startPage;
    const frame = this.Parent?.GetColumnContentFrame?.(
      span.parentStartPage + Math.trunc(column / span.columnCount),
      column % span.columnCount,
      span.sectPr,
    );
    return frame ?? { X, Y, XLimit, YLimit };
  }

  /**
   * Paragraphs that keep with the next element go along with it when nothing of it fits on its first page. The chain is
   * remembered, so that it moves once.
   */
  RecalculateKeepNext(page: number): number {
    const info = this.isInDocumentFlow() ? this.Parent!.GetLogicDocument()?.RecalcInfo : null;
    if (!info) return recalcresult_NextElement;
    // What begins a page by itself leaves behind what stands before it.
    const isBreaking =
      this.IsParagraph() && (this as unknown as Paragraph).Get_CompiledPr2(false).ParaPr.PageBreakBefore;
    const first = page === 1 && this.IsEmptyPage(0) && !isBreaking ? this.findFirstKept() : null;
    if (first && info.Can_RecalcObject()) {
      info.Set_KeepNext(first, this);
      return recalcresult_PrevPage | recalcresultflags_Column;
    }
    if (info.Check_KeepNextEnd(this)) info.Reset();
    return recalcresult_NextElement;
  }

  /** The first of the paragraphs above that keep with the element, where they can leave their page. */
  findFirstKept(): Paragraph | null {
    const keeps = (paragraph: Paragraph): boolean => paragraph.Get_CompiledPr2(false).ParaPr.KeepNext === true;
    let current = this.getNeighbour(false) as Paragraph | null;
    while (current?.IsParagraph() && !current.Get_SectionPr()) {
      if (!keeps(current) || current.getPageCount() > 1 || !current.IsInline() || current.Check_PageBreak())
        return null;
      const before = current.getNeighbour(false) as Paragraph | null;
      const isBehindSection = before?.IsParagraph() === true && before.Get_SectionPr() !== null;
      if (!before || (isBehindSection && !current.canLeaveSectionAbove())) return null;
      if (!before.IsParagraph() || isBehindSection || !keeps(before)) return current;
      current = before;
    }
    return null;
  }

  /** Its section begins with it below another one, and has no columns that it would leave empty. */
  canLeaveSectionAbove(): boolean {
    const section = this.Parent?.GetLogicDocument()?.getSectPrOfElement?.(this.Parent, this.Index);
    return section?.GetColumnCount() === 1 && !this.isFirstOnPage(0);
  }

  /** Nothing stands above the element on its page: what begins there stays, however high it is. */
  isFirstOnPage(page: number): boolean {
    const previous = this.getNeighbour(false);
    // Columns that begin below another section are not the most room there is.
    const document = this.isInDocumentFlow() ? this.Parent!.GetLogicDocument() : null;
    if (document?.hasSectionAbove?.(this.GetAbsolutePage(page))) return false;
    if (page > 0 || !previous || !this.Parent) return true;
    const last = previous.GetPagesCount() - 1;
    return (
      previous.GetAbsolutePage(last) !== this.GetAbsolutePage(0) ||
      previous.GetAbsoluteColumn(last) !== this.GetAbsoluteColumn(0)
    );
  }

  IsEmptyPage(_page: number, _isSkippingBreaks?: boolean): boolean {
    return false;
  }

  /** It stands in the flow; others float or stand in a frame. */
  IsInline(): boolean {
    return true;
  }
  /** What text sees that flows around it. */
  createFlowObject(_page: number): CFlowBase | null {
    return null;
  }
  /** What follows begins on a new page, not in the next column. */
  EndsPage(): boolean {
    return false;
  }
  /** The element is complete, and what follows begins on a new page. */
  endsWithPageBreak(): boolean {
    return false;
  }
  GetFramePr(): CFramePr | null {
    return null;
  }
  IsUseInDocument(): boolean {
    const { Parent, Index, Id } = this;
    // Who knows its place need not be searched for in all of the text.
    const isInPlace = Parent?.Content?.[Index] === this;
    return Parent !== null && (Parent.IsUseInDocument?.(isInPlace ? undefined : Id) ?? true);
  }
  GetAllTables(_options?: object, into: CTable[] = []): CTable[] {
    return into;
  }
  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    return into;
  }
  GetAllSectPrParagraphs(into: Paragraph[] = []): Paragraph[] {
    return into;
  }
  GetPrevParagraphForLineNumbers(_isBefore: boolean, _isNewSection: boolean): Paragraph | null {
    return null;
  }
  GetContentBounds(page: number): CDocumentBounds {
    return this.Get_PageBounds(page);
  }
  GetFirstParagraph(): Paragraph | null {
    return this.FindParagraph(() => true);
  }
  GetLastParagraph(): Paragraph | null {
    return this.FindParagraph(() => true, true);
  }
}
addMethods(CDocumentContentElementBase, groups);
