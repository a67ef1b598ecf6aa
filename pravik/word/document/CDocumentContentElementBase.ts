import { g_oIdCounter } from '../../common/base/globals.ts';
import {
  recalcresult_NextElement,
  recalcresult_PrevPage,
  recalcresultflags_Column,
} from '../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { SectPr } from '../sections/SectPr.ts';
import { DocumentElementSection } from './DocumentElementSection.ts';
import type { BlockContainer, BlockElement, ContentFrame } from './documentServices.ts';
import { type_BlockLevelSdt, type_Paragraph, type_Table } from './elementTypes.ts';

/**
 * A paragraph, a table or a block content control. It counts its own pages from 0: each is one column of a page. The
 * sections that it crosses tell how they map to pages and columns of the content it stands in.
 */
export abstract class CDocumentContentElementBase implements BlockElement {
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
    Sections.length = Math.min(Sections.length, index - this.SectionNum);
    const start = Sections.length ? Sections.at(-1)!.endPage + 1 : 0;
    Sections.push(
      new DocumentElementSection(
        x,
        y,
        xLimit,
        yLimit,
        page,
        start,
        start,
        isGiven ? sectPr : null,
        Sections.length ? 0 : this.GetStartColumn(),
        isGiven ? sectPr.GetColumnCount() : Sections.length ? 1 : this.GetColumnCount(),
        Sections.length,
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
    const info = this.Parent?.IsDocument() ? this.Parent.GetLogicDocument()?.RecalcInfo : null;
    if (!info) return recalcresult_NextElement;
    if (page === 1 && this.IsEmptyPage(0)) {
      let current = this.Prev as Paragraph | null;
      while (current?.IsParagraph() && !current.Get_SectionPr()) {
        const keeps = (paragraph: Paragraph): boolean => paragraph.Get_CompiledPr2(false).ParaPr.KeepNext === true;
        if (!keeps(current) || current.getPageCount() > 1 || !current.IsInline() || current.Check_PageBreak()) break;
        const before = current.Prev as Paragraph | null;
        if (!before || (before.IsParagraph() && before.Get_SectionPr())) break;
        if (before.IsParagraph() && keeps(before)) {
          current = before;
          continue;
        }
        if (!info.Can_RecalcObject()) break;
        info.Set_KeepNext(current, this);
        return recalcresult_PrevPage | recalcresultflags_Column;
      }
    }
    if (info.Check_KeepNextEnd(this)) info.Reset();
    return recalcresult_NextElement;
  }

  IsEmptyPage(_page: number, _isSkippingBreaks?: boolean): boolean {
    return false;
  }
}
