import { c_oKweSectionBreakType } from '../../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { type FlowEnd, layElements, placeReached, wantsNewPage } from '../../content/flowLayout.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import {
  recalcresult_CurPage,
  recalcresult_NextSection,
  recalcresult_PrevPage,
} from '../../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import { freeShareAbove, reachesFoot } from '../../sections/textPlace.ts';
import type { CDocument } from '../CDocument.ts';
import type { CDocumentContentElementBase } from '../CDocumentContentElementBase.ts';
import { DocumentPage, DocumentPageColumn, DocumentPageSection } from './DocumentPage.ts';
import { IdlePages } from './IdlePages.ts';

const mostTries = 30;
/** Drawings whose text goes back and forth between the columns of a page with them would never come to rest. */
const mostReturns = 8;
/** Of these, for each height that columns are tried with. */
const mostBalanceReturns = 4;
/** Columns count as pages, and breaks may leave some of them empty. */
const mostIdlePages = 12;
/** Columns that end together differ by less than this. */
const balanceStep = 1;
/** So much higher than need be may columns become for lines that belong together. */
const mostBalanceRoom = 12;
/** Text that is to stand lower by less stays. */
const leastLowering = 0.1;
/** So much of a page stays free when its paragraphs fill it: the last line must not fall off. */
const leastFree = 0.01;
/** What a drawing merely touches does not give way to it. */
const leastOverlap = 0.01;

/**
 * Fills the pages of the document: column by column, each with what the text has next. `FullRecalc` holds the place.
 */
export const pageFilling = methodsOf<CDocument>()({
  // One column

  Recalculate_Page(): void {
    const { FullRecalc: full } = this;
    if (full.Start) this.beginPage();
    const section = this.Pages[full.PageIndex]!.Sections[full.SectionIndex]!;
    if (full.isOnlyNotes) this.finish();
    else if (full.Endnotes) this.layEndnotes(section);
    else {
      const end = this.layColumn(section, full.ColumnIndex, section.YLimit);
      const earlier = end.result & recalcresult_CurPage ? this.findEarlierColumn() : null;
      if (end.isAsBefore) this.takeOldLayout(section, section.Columns[full.ColumnIndex]!, end);
      else if (earlier) this.layAgainFrom(...earlier);
      else if (end.result & recalcresult_PrevPage) this.goBack();
      else if (this.makesRoomForNotes(section)) this.layAgainFrom(full.SectionIndex, 0);
      else if (end.position >= this.Content.length || end.result & recalcresult_NextSection) this.endText(section, end);
      else this.goOn(end);
    }
  },

  beginPage(): void {
    const { FullRecalc: full } = this;
    const index = full.PageIndex;
    this.Pages.length = Math.min(this.Pages.length, index);
    const sectionIndex = Math.max(
      0,
      full.Endnotes || full.isOnlyNotes
        ? this.SectionsInfo.Find(full.SectPr)
        : this.SectionsInfo.GetIndexByElement(this.Content[full.StartIndex]),
    );
    const sectPr = this.SectionsInfo.GetSectPrByIndex(sectionIndex) ?? this.GetFinalSectPr();
    const page = new DocumentPage();
    page.Width = sectPr.GetPageWidth();
    page.Height = sectPr.GetPageHeight();
    page.SectPr = sectPr;
    page.IdleBefore = full.Idle;
    page.Pos = full.StartIndex;
    page.EndPos = full.StartIndex - 1;
    this.numberPage(page, index, sectionIndex);
    this.Pages[index] = page;
    this.DrawingObjects?.resetDrawingArrays(index, this);
    this.HdrFtr.Recalculate(index);
    this.Footnotes.Reset(index, sectPr);
    this.Endnotes.StartPage(index);
    const frame = this.Get_PageFields(index, false, sectPr);
    Object.assign(page, frame);
    const y = frame.Y + (full.Lowered.page === index ? full.Lowered.by : 0);
    page.Sections.push(this.createPageSection(sectionIndex, sectPr, index, y, frame.YLimit));
    full.SectionIndex = 0;
    full.ColumnIndex = 0;
    full.SectPr = sectPr;
    full.Start = false;
  },

  createPageSection(index: number, sectPr: SectPr, page: number, y: number, yLimit: number): DocumentPageSection {
    const section = new DocumentPageSection(index, sectPr, y, yLimit);
    for (let column = 0; column < sectPr.GetColumnCount(); column++) {
      const { X, XLimit } = this.columnOf(sectPr, page, column);
      const record = new DocumentPageColumn(X, y, XLimit, yLimit);
      record.SpaceBefore = column > 0 ? sectPr.GetColumnSpace(column - 1) : 0;
      section.Columns.push(record);
    }
    return section;
  },

  /** Lays out a column, and again while one of its elements asks for it. */
  layColumn(section: DocumentPageSection, column: number, yLimit: number): FlowEnd {
    const { FullRecalc: full } = this;
    const page = this.Pages[full.PageIndex]!;
    const record = section.Columns[column]!;
    record.Pos = full.StartIndex;
    record.isContinued = full.isContinued;
    record.YLimit = yLimit;
    let end: FlowEnd;
    let tries = 0;
    do {
      if (tries > 0)
        this.DrawingObjects?.resetDrawingArrays(full.PageIndex, this, full.StartIndex + (full.isContinued ? 1 : 0), 0);
      this.Footnotes.StartColumn(full.PageIndex, section.Index, column, section.Y);
      this.Endnotes.StartColumn(full.PageIndex, section.Index, column);
      const place = {
        X: record.X,
        Y: section.Y,
        XLimit: record.XLimit,
        YLimit: Math.min(yLimit, this.Footnotes.GetTextLimit(full.PageIndex, column)),
        page: full.PageIndex,
        column,
        columnsCount: section.Columns.length,
        section: section.Index,
        sectPr: section.SectPr,
        isContinued: full.isContinued,
        gap: full.Lowered.page === full.PageIndex ? full.Lowered.gaps?.[column] : 0,
        isAsBefore: full.Kept ? this.isAsBefore.bind(this) : null,
      };
      end = layElements(this, place, full.StartIndex);
      if (end.isAsBefore) return end;
      const reached = this.Content[Math.min(end.position, this.Content.length - 1)]!;
      if (!full.LastElement || full.LastElement.Index < reached.Index) full.LastElement = reached;
    } while (end.result & recalcresult_CurPage && !this.findEarlierColumn() && ++tries < mostTries);
    this.Footnotes.EndColumn(full.PageIndex, column, end.bottom);
    this.Endnotes.EndColumn(full.PageIndex, section.Index, column);
    record.EndPos = Math.min(end.position, this.Content.length - 1);
    Object.assign(record.Bounds, { Left: record.X, Right: record.XLimit, Top: section.Y, Bottom: end.bottom });
    page.EndPos = Math.max(page.EndPos, record.EndPos);
    page.LastElement = this.Content[page.EndPos] ?? null;
    return end;
  },

  isRestless(page: number): boolean {
    return (this.Pages[page]?.Returns ?? 0) >= mostReturns;
  },

  /** The section and the column of the page, before the present one, in which a drawing stands. */
  findColumnBeside(drawing: ParaDrawing): [section: number, column: number] | null {
    const { PageIndex, SectionIndex, ColumnIndex } = this.FullRecalc;
    const page = this.Pages[PageIndex];
    if (!page || this.isRestless(PageIndex)) return null;
    const { Left, Top, Right, Bottom } = drawing.Get_Bounds();
    const sections = page.Sections.slice(0, SectionIndex + 1);
    for (const [index, { Columns }] of sections.entries()) {
      const column = Columns.slice(0, index < SectionIndex ? Columns.length : ColumnIndex).findIndex(
        ({ Bounds: text }) =>
          Left < text.Right && Right > text.Left && Top < text.Bottom - leastOverlap && Bottom > text.Top,
      );
      if (column >= 0) return [index, column];
    }
    return null;
  },

  /** From where the page is laid out again for drawings that reach into columns before the present one. */
  findEarlierColumn(): [section: number, column: number] | null {
    const drawings = this.DrawingObjects?.getEarlyDrawings?.(this.FullRecalc.PageIndex) ?? [];
    const places = drawings.map((drawing) => this.findColumnBeside(drawing)).filter((place) => place !== null);
    return places.sort((one, two) => one[0] - two[0] || one[1] - two[1])[0] ?? null;
  },

  layAgainFrom(section: number, column: number): void {
    const { FullRecalc: full } = this;
    const page = this.Pages[full.PageIndex]!;
    page.Returns++;
    page.Sections.length = section + 1;
    const { Pos, isContinued } = page.Sections[section]!.Columns[column]!;
    Object.assign(full, { SectionIndex: section, ColumnIndex: column, StartIndex: Pos, isContinued, Continue: true });
    this.DrawingObjects?.resetDrawingArrays(full.PageIndex, this, Pos + (isContinued ? 1 : 0), 0);
  },

  /**
   * Columns below a section with fewer of them share its footnotes: those of a later column may take room from text that is
   * there already. All of them end higher then.
   */
  makesRoomForNotes(section: DocumentPageSection): boolean {
    const { PageIndex: page, ColumnIndex } = this.FullRecalc;
    if (!this.Footnotes.areShared(page)) return false;
    const limit = this.Footnotes.GetTextLimit(page, 0);
    const isClear = section.Columns.slice(0, ColumnIndex).every(({ Bounds }) => Bounds.Bottom <= limit);
    // The spacing behind the last line may hang over the edge.
    if (isClear || limit >= section.YLimit) return false;
    section.YLimit = limit;
    return true;
  },

  /** An element asks to lay out an earlier column anew. After many times it is left as it is. */
  goBack(): void {
    const { FullRecalc: full } = this;
    full.Continue = true;
    if (++full.Returns > mostTries) {
      this.RecalcInfo.Reset();
      this.RecalcInfo.Paused = true;
      return;
    }
    if (full.ColumnIndex > 0) full.ColumnIndex--;
    else {
      if (full.SectionIndex === 0) {
        this.Pages.length = full.PageIndex;
        full.PageIndex--;
        full.SectionIndex = this.Pages[full.PageIndex]!.Sections.length;
      }
      full.SectionIndex--;
      const { Sections } = this.Pages[full.PageIndex]!;
      Sections.length = full.SectionIndex + 1;
      full.ColumnIndex = Sections.at(-1)!.Columns.findLastIndex(({ Empty }) => !Empty);
    }
    const column = this.Pages[full.PageIndex]!.Sections[full.SectionIndex]!.Columns[full.ColumnIndex]!;
    full.StartIndex = column.Pos;
    full.isContinued = column.isContinued;
    full.Idle = this.Pages[full.PageIndex]!.IdleBefore;
    full.Start = false;
    // What hangs from text of that column finds its place anew.
    this.DrawingObjects?.resetDrawingArrays(full.PageIndex, this, column.Pos + (column.isContinued ? 1 : 0), 0);
  },

  /** Goes to the next column, or to the next page when there is none or the element wants one. */
  goOn(end: FlowEnd): void {
    const { FullRecalc: full } = this;
    const { position } = end;
    if (this.isIdle(position)) {
      this.leaveOut(end);
      return;
    }
    const { Columns } = this.Pages[full.PageIndex]!.Sections[full.SectionIndex]!;
    full.StartIndex = position;
    full.isContinued = true;
    full.Continue = true;
    const next = this.Content[position]!;
    const isBroken = wantsNewPage(this, position);
    if (full.ColumnIndex < Columns.length - 1 && !isBroken) full.ColumnIndex++;
    else {
      // Columns that a break leaves empty count as pages of the element that it moves.
      const { Index } = this.Pages[full.PageIndex]!.Sections[full.SectionIndex]!;
      for (let column = full.ColumnIndex + 1; column < Columns.length; column++)
        next.Recalculate_SkipPage(next.GetElementPageIndex(full.PageIndex, column, Columns.length, Index));
      this.goToNextPage(!isBroken);
    }
  },

  /** Page after page, nothing more of an element finds a place. */
  isIdle(position: number): boolean {
    const { FullRecalc: full } = this;
    const element = this.Content[position]!;
    const reached = `${element.Id}:${placeReached(element)}`;
    const isSame = reached === full.Idle.Reached && !this.Footnotes.HasWaitingNotes(full.PageIndex);
    full.Idle = new IdlePages(reached, isSame ? full.Idle.Count + 1 : 0);
    return full.Idle.Count > mostIdlePages;
  },

  /** What is left of an element is not shown: the text behind it is. */
  leaveOut(end: FlowEnd): void {
    const { FullRecalc: full } = this;
    full.Idle = new IdlePages();
    const next = end.position + 1;
    if (next >= this.Content.length) {
      this.endText(this.Pages[full.PageIndex]!.Sections[full.SectionIndex]!, { ...end, position: next });
      return;
    }
    full.StartIndex = next;
    full.isContinued = false;
    full.Continue = true;
    this.goToNextPage();
  },

  /**
   * Where text stands in the middle of its pages, or at their foot, a page that is complete is laid out once more from
   * farther down, and one that is full with its paragraphs apart, where they are to fill it.
   */
  lowerText(isFull: boolean): boolean {
    const { FullRecalc: full } = this;
    const { PageIndex: index } = full;
    const page = this.Pages[index]!;
    const begin = page.Sections[0]?.Columns[0];
    if (!page.SectPr || this.isReadMode() || full.Lowered.page === index || full.isOnlyNotes) return false;
    if (!begin || begin.Empty) return false;
    const share = freeShareAbove(page.SectPr);
    const columns = page.Sections.flatMap(({ Columns }) => Columns);
    const limits = columns.map((_, column) => Math.min(page.YLimit, this.Footnotes.GetTextLimit(index, column)));
    if (share > 0) {
      const bottom = Math.max(...columns.filter(({ Empty }) => !Empty).map(({ Bounds }) => Bounds.Bottom));
      const by = share * (Math.min(...limits) - bottom);
      if (by < leastLowering) return false;
      full.Lowered = { page: index, by };
    } else {
      if (!isFull || page.Sections.length > 1 || !reachesFoot(page.SectPr)) return false;
      const gaps = columns.map((column, at) => {
        const free = limits[at]! - column.Bounds.Bottom - leastFree;
        return Math.max(0, free) / Math.max(1, this.countElementsBehindFirst(page.Sections[0]!, at));
      });
      if (gaps.every((gap) => gap < leastLowering / 10)) return false;
      full.Lowered = { page: index, by: 0, gaps };
    }
    const { Pos, isContinued } = begin;
    Object.assign(full, { StartIndex: Pos, isContinued, Idle: page.IdleBefore, Endnotes: false });
    full.Start = true;
    full.Continue = true;
    return true;
  },

  /** How many elements of a column stand below its first one. */
  countElementsBehindFirst({ Columns, Index }: DocumentPageSection, column: number): number {
    const { Pos, EndPos } = Columns[column]!;
    const isThere = (element: CDocumentContentElementBase): boolean =>
      element.IsInline() &&
      !element.IsEmptyPage(element.GetElementPageIndex(this.FullRecalc.PageIndex, column, Columns.length, Index));
    return this.Content.slice(Pos + 1, EndPos + 1).filter(isThere).length;
  },

  /** False when the page in hand is laid out once more before. */
  goToNextPage(isFull = false): boolean {
    const { FullRecalc: full } = this;
    if (this.lowerText(isFull)) return false;
    this.Footnotes.EndPage(full.PageIndex);
    this.cutPage(full.PageIndex);
    if (full.PageIndex > full.FurthestPage) {
      full.FurthestPage = full.PageIndex;
      full.Returns = 0;
      this.RecalcInfo.Paused = false;
    }
    this.DrawingDocument?.OnRecalculatePage(full.PageIndex);
    full.PageIndex++;
    full.Start = true;
    return true;
  },

  /** The text of a section has ended: its endnotes come next, then what follows the section. */
  endText(section: DocumentPageSection, end: FlowEnd): void {
    const { FullRecalc: full } = this;
    const isLast = end.position >= this.Content.length - 1;
    if (!this.Endnotes.HaveEndnotes(section.SectPr, isLast)) {
      this.leaveSection(end, true);
      return;
    }
    this.Endnotes.private_UpdateSection(section.SectPr, section.Index, isLast, full.PageIndex);
    full.Endnotes = true;
    full.SectionEnd = end;
    full.StartIndex = Math.min(end.position + 1, this.Content.length);
    full.Continue = true;
  },

  /** Endnotes fill what the text has left of its column, then further columns and pages. */
  layEndnotes(section: DocumentPageSection): void {
    const { FullRecalc: full } = this;
    const { PageIndex: page, ColumnIndex: column } = full;
    const record = section.Columns[column]!;
    if (record.Empty) this.Footnotes.StartColumn(page, section.Index, column, section.Y);
    const Y = record.Empty ? section.Y : record.Bounds.Bottom;
    const YLimit = Math.min(section.YLimit, this.Footnotes.GetTextLimit(page, column));
    const frame = { X: record.X, Y, XLimit: record.XLimit, YLimit };
    const { isEnd, bottom } = this.Endnotes.LayColumn(page, section.Index, column, frame, !record.Empty);
    Object.assign(record.Bounds, { Left: record.X, Right: record.XLimit, Top: section.Y, Bottom: bottom });
    full.Continue = true;
    if (isEnd) {
      full.Endnotes = false;
      this.leaveSection(full.SectionEnd!, false);
    } else if (column < section.Columns.length - 1) full.ColumnIndex++;
    else this.goToNextPage();
  },

  leaveSection(end: FlowEnd, isBalanced: boolean): void {
    if (end.position >= this.Content.length) this.finish();
    else this.beginNextSection(end, isBalanced);
  },

  /** A paragraph has ended its section: the next one begins as its break says. */
  beginNextSection(first: FlowEnd, isBalanced: boolean): void {
    const { FullRecalc: full } = this;
    const page = this.Pages[full.PageIndex]!;
    const section = page.Sections[full.SectionIndex]!;
    const next = this.SectionsInfo.GetSectPrByIndex(section.Index + 1) ?? this.GetFinalSectPr();
    const type = next.GetType();
    const isSamePage =
      type === c_oKweSectionBreakType.Continuous &&
      next.Compare_PageSize(section.SectPr) &&
      !this.Content[first.position]!.endsWithPageBreak();
    const isEven = isSamePage && isBalanced && !this.Settings.NoColumnBalance;
    const end = isEven ? this.balanceColumns(section, first) : first;
    page.EndSectionParas.push(this.Content[end.position]!);
    full.StartIndex = end.position + 1;
    full.isContinued = false;
    full.Continue = true;
    if (full.StartIndex >= this.Content.length) {
      this.finish();
      return;
    }
    // The next column serves a section with as many of them; others begin a page.
    const isInColumns = type === c_oKweSectionBreakType.Column && next.GetColumnCount() === section.Columns.length;
    if (isInColumns && full.ColumnIndex < section.Columns.length - 1) {
      full.ColumnIndex++;
      return;
    }
    if (isSamePage) {
      const bottom = Math.max(section.Y, ...section.Columns.map(({ Bounds }) => Bounds.Bottom));
      page.Sections.push(this.createPageSection(section.Index + 1, next, full.PageIndex, bottom, page.YLimit));
      full.SectionIndex++;
      full.ColumnIndex = 0;
      full.SectPr = next;
      return;
    }
    if (!this.goToNextPage() || this.isReadMode()) return;
    const isOdd = this.getLastNumber(this.Pages[full.PageIndex - 1]!) % 2 === 0;
    const isSkipping =
      (type === c_oKweSectionBreakType.OddPage && !isOdd) || (type === c_oKweSectionBreakType.EvenPage && isOdd);
    if (isSkipping) this.addBlankPage(next);
  },

  addBlankPage(sectPr: SectPr): void {
    const page = new DocumentPage();
    page.Width = sectPr.GetPageWidth();
    page.Height = sectPr.GetPageHeight();
    page.SectPr = sectPr;
    page.Pos = this.FullRecalc.StartIndex;
    page.EndPos = page.Pos - 1;
    const index = this.FullRecalc.PageIndex++;
    page.Number = (this.Pages[index - 1]?.Number ?? 0) + 1;
    this.Pages[index] = page;
    // Another layout may have had something there.
    this.HdrFtr.leaveBlank(index);
    this.DrawingObjects?.resetDrawingArrays(index, this);
    for (const notes of [this.Footnotes, this.Endnotes]) notes.Pages.length = Math.min(notes.Pages.length, index);
    this.DrawingDocument?.OnRecalculatePage(index);
  },

  /**
   * Columns before a section that goes on below them end at the same height: the section is laid out again with less
   * room, from a fair share on, until everything fits.
   */
  balanceColumns(section: DocumentPageSection, known: FlowEnd): FlowEnd {
    const { FullRecalc: full } = this;
    const { Columns, Y, YLimit } = section;
    if (Columns.length < 2) return known;
    const page = this.Pages[full.PageIndex]!;
    const { Returns } = page;
    const filled = Columns.slice(0, full.ColumnIndex + 1);
    const { Pos, isContinued } = Columns[0]!;
    // As many lines as a narrow column holds are fewer in a wide one.
    const widthOf = ({ X, XLimit }: DocumentPageColumn): number => XLimit - X;
    const area = filled.reduce((sum, column) => sum + widthOf(column) * (column.Bounds.Bottom - Y), 0);
    let limit = Y + area / Columns.reduce((sum, column) => sum + widthOf(column), 0);
    // Nothing asks for an earlier column here: each one is laid out anew with every limit.
    this.RecalcInfo.Reset();
    this.RecalcInfo.Paused = true;
    const { Kept } = full;
    full.Kept = null;
    const balanced = (end: FlowEnd): FlowEnd => {
      this.RecalcInfo.Paused = false;
      full.Kept = Kept;
      page.Returns = Returns;
      return end;
    };
    let least = Number.POSITIVE_INFINITY;
    for (; ; limit = Math.min(limit + balanceStep, YLimit)) {
      full.StartIndex = Pos;
      full.isContinued = isContinued;
      page.Returns = mostReturns - mostBalanceReturns;
      this.DrawingObjects?.resetDrawingArrays(full.PageIndex, this, Pos + (isContinued ? 1 : 0), known.position + 1);
      for (const column of Columns) column.EndPos = -1;
      for (full.ColumnIndex = 0; full.ColumnIndex < Columns.length; full.ColumnIndex++) {
        const end = this.layKeptColumn(section, full.ColumnIndex, limit);
        const earlier = end.result & recalcresult_CurPage ? this.findEarlierColumn() : null;
        if (earlier?.[0] === full.SectionIndex) {
          this.layAgainFrom(...earlier);
          full.ColumnIndex--;
          continue;
        }
        if (end.result & recalcresult_NextSection) {
          least = Math.min(least, limit);
          if (limit >= YLimit || limit - least >= mostBalanceRoom || !this.partsTogether(section)) return balanced(end);
          break;
        }
        full.StartIndex = end.position;
        full.isContinued = true;
      }
      if (limit >= YLimit) return balanced(known);
    }
  },

  /** Lays out a column of a height that is tried: paragraphs at its end that keep with the next element leave with it. */
  layKeptColumn(section: DocumentPageSection, column: number, limit: number): FlowEnd {
    const { FullRecalc: full } = this;
    const end = this.layColumn(section, column, limit);
    const next = this.Content[end.position];
    const isLeaving =
      !(end.result & (recalcresult_CurPage | recalcresult_NextSection)) && next?.IsEmptyPage(0) === true;
    const first = isLeaving && column < section.Columns.length - 1 ? next.findFirstKept() : null;
    if (!first || first.Index <= full.StartIndex) return end;
    this.DrawingObjects?.resetDrawingArrays(full.PageIndex, this, full.StartIndex + (full.isContinued ? 1 : 0), 0);
    this.RecalcInfo.Set_KeepNext(first, next!);
    const shorter = this.layColumn(section, column, limit);
    this.RecalcInfo.Reset();
    return shorter;
  },

  /**
   * Whether a column ends between lines that belong together: behind a paragraph that keeps with the next one, or so that a
   * line of a paragraph is alone there or at the start of the next column.
   */
  partsTogether({ Columns, Index }: DocumentPageSection): boolean {
    return Columns.some(({ Pos, EndPos }, column) => {
      const element = this.Content[EndPos];
      if (!element || Columns[column + 1]?.Pos !== EndPos || Columns[column + 1]!.EndPos < 0) return false;
      const page = element.GetElementPageIndex(this.FullRecalc.PageIndex, column, Columns.length, Index);
      if (page === 0 && element.IsEmptyPage(0)) {
        const last = EndPos > Pos ? this.Content[EndPos - 1] : null;
        return last?.IsParagraph() === true && (last as Paragraph).Get_CompiledPr2(false).ParaPr.KeepNext === true;
      }
      if (!element.IsParagraph()) return false;
      const paragraph = element as Paragraph;
      const [before, behind] = [paragraph.Pages[page], paragraph.Pages[page + 1]];
      if (!before || !behind || behind.StartLine < 1 || before.EndLine < before.StartLine) return false;
      const isAlone = before.EndLine === 0 || behind.StartLine === paragraph.Lines.length - 1;
      return isAlone && paragraph.Get_CompiledPr2(false).ParaPr.WidowControl === true;
    });
  },
});
