/*
 * Answers questions about a paragraph from the records that its layout has left: which page holds
 * a line, how far the content reaches, what text a line has, which pages are empty or end in a
 * break. The methods index Lines, Pages and the Ranges of a line, and go on to the items of
 * Content where a record is not enough. Those that take a page or line number mostly give an empty
 * answer for one that has no record. Line numbers alone run through stored state:
 * UpdateLineNumbersInfo sets LineNumbersInfo, from which GetLineNumbersInfo counts for the
 * paragraph that follows.
 */
import { c_oKweLineNumberRestartType } from '../../../common/base/codes/binary/documentProperties.ts';
import { align_Justify } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CDocumentBounds } from '../../document/layout/CDocumentBounds.ts';
import type { CFootEndnote } from '../../notes/CFootEndnote.ts';
import type { CRunFootnoteReference } from '../../run/elements/noteReferences.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import { partCollector, type TextSigns } from '../textRecords.ts';
import {
  paralineinfo_BreakPage,
  paralineinfo_BreakRealPage,
  paralineinfo_Empty,
  paralineinfo_End,
  paralineinfo_Notes,
} from './lineRecords.ts';
import type { CParagraphEndInfo, CParagraphWholeEndInfo } from './pageRecords.ts';

/** A reference to a note that is farther from a point is not meant. */
const farthestReference = 10;

/** What others ask of the lines and pages that a paragraph was laid out to. */
export const paragraphLines = methodsOf<Paragraph>()({
  GetPagesCount(): number {
    // Before any layout Pages is empty, and the paragraph still counts as one page, so that
    // `GetPagesCount() - 1` is never negative.
    return Math.max(1, this.Pages.length);
  },

  getPageCount(): number {
    return this.GetPagesCount();
  },

  getPageByLine(line: number): number {
    // The search runs from the back, so a line that two records claim belongs to the later page. A
    // page with EndLine below StartLine matches nothing, and -1 comes back when no page has the
    // line.
    return this.Pages.findLastIndex(({ StartLine, EndLine }) => line >= StartLine && line <= EndLine);
  },

  Get_PageBounds(page: number): CDocumentBounds {
    return this.Pages[page]?.Bounds ?? new CDocumentBounds(0, 0, 0, 0);
  },

  GetPageBounds(page: number): CDocumentBounds {
    return this.Get_PageBounds(page);
  },

  GetContentBounds(page: number): CDocumentBounds {
    const record = this.Pages[page];
    // A page without lines would leave the infinite start values below in place, so it answers
    // with its own bounds, as a copy that the caller may change.
    if (!record || record.StartLine > record.EndLine) return this.Get_PageBounds(page).Copy();
    const isJustified = this.Get_CompiledPr2(false).ParaPr.Jc === align_Justify && this.Lines.length > 1;
    const bounds = new CDocumentBounds(Infinity, Infinity, -Infinity, -Infinity);
    // A negative StartLine has to be raised to 0, since slice would count it from the end of the
    // array.
    for (const { Top, Bottom, Ranges } of this.Lines.slice(Math.max(0, record.StartLine), record.EndLine + 1)) {
      bounds.Top = Math.min(bounds.Top, Top + record.Y);
      bounds.Bottom = Math.max(bounds.Bottom, Bottom + record.Y);
      for (const { XVisible, XEnd, W, WEnd, WBreak } of Ranges) {
        bounds.Left = Math.min(bounds.Left, XVisible);
        // With XVisible 10, W 40, WEnd 0, WBreak 100 and XEnd 120, the text ends at 50 and the
        // break would reach 150, so the right edge is cut to 120. Text that itself runs past XEnd
        // keeps its full length through the outer maximum.
        const end = XVisible + W + WEnd;
        // The line of a break is as long as the one that it ends, wherever it begins.
        bounds.Right = Math.max(bounds.Right, isJustified ? XEnd : Math.max(end, Math.min(end + WBreak, XEnd)));
      }
    }
    return bounds;
  },

  GetLineBounds(line: number): CDocumentBounds {
    const record = this.Lines[line];
    const page = this.Pages[this.getPageByLine(line)];
    if (!this.IsRecalculated() || !record?.Ranges.length || !page) return new CDocumentBounds(0, 0, 0, 0);
    // The box is as wide as the page record allows, from X to XLimit, however short the text is;
    // only its height comes from the line.
    return new CDocumentBounds(page.X, page.Y + record.Top, page.XLimit, page.Y + record.Bottom);
  },

  GetTextOnLine(line: number): string {
    const count = this.IsRecalculated() ? (this.Lines[line]?.Ranges.length ?? 0) : 0;
    return count ? this.textBetween(this.Get_StartRangePos2(line, 0), this.Get_EndRangePos2(line, count - 1)) : '';
  },

  getTextInLineRange(line: number, range: number): string {
    if (!this.IsRecalculated() || !this.Lines[line]?.Ranges[range]) return '';
    return this.textBetween(this.Get_StartRangePos2(line, range), this.Get_EndRangePos2(line, range));
  },

  textBetween(start: CParagraphContentPos, end: CParagraphContentPos, signs: TextSigns = {}): string {
    // The collector gathers over all runs between the two positions, each run giving only its
    // slice from `from` up to but not including `to`. If nothing is collected, the answer is an
    // empty string.
    const collector = partCollector(signs);
    this.CheckRunContent(
      (run, from, to) => {
        run.addTextOf(run.Content.slice(from, to), collector);
        return false;
      },
      start,
      end,
    );
    return collector.Text ?? '';
  },

  /** Where what can be seen of the last line ends. */
  GetLastRangeVisibleBounds(): { X: number; Y: number; W: number; H: number; BaseLine: number; XLimit: number } {
    // At least one line and one page must exist here: the records are read without a check.
    const line = this.Lines.length - 1;
    const { Ranges, Top, Bottom, Y } = this.Lines[line]!;
    const page = this.Pages.at(-1)!;
    const widths = { W: 0, End: false };
    let range = 0;
    for (; ; range++) {
      const { StartPos, EndPos } = Ranges[range]!;
      // The width starts anew in each range, so that the result belongs to the range where the
      // loop stops. A label of the numbering that stands in this range counts from the outset.
      widths.W = this.Numbering.checkRange(range, line) ? this.Numbering.WidthVisible : 0;
      for (const item of this.Content.slice(StartPos, EndPos + 1)) item.Get_Range_VisibleWidth(widths, line, range);
      // An item reports through `widths.End` that the text ends here; ranges after that one are
      // not measured.
      if (widths.End || range === Ranges.length - 1) break;
    }
    return {
      X: Ranges[range]!.XVisible,
      Y: page.Y + Top,
      W: widths.W,
      H: Bottom - Top,
      BaseLine: Y - Top,
      XLimit: page.XLimit - (this.Get_CompiledPr2(false).ParaPr.Ind.Right ?? 0),
    };
  },

  IsEmptyPage(page: number, isSkippingBreaks = false): boolean {
    const record = this.Pages[page];
    if (!record || record.EndLine < record.StartLine) return true;
    // A single line with a lone break makes the page empty only for callers that ask for it. Two
    // such lines on one page do not.
    return isSkippingBreaks && record.StartLine === record.EndLine && this.isBreakAlone(record.StartLine);
  },

  /** One that goes on to the next page at once has no text on the page where it begins. */
  getFirstTextPage(): number {
    let page = 0;
    // The last page is never skipped, even when it is empty too, so the result is a valid page
    // index whenever there are pages.
    while (page + 1 < this.Pages.length && this.IsEmptyPage(page, true)) page++;
    return page;
  },

  /** The line holds nothing but a page or column break. */
  isBreakAlone(line: number): boolean {
    // Both bits must be set. A line that has text before its break carries only the break bit and
    // does not match.
    const onlyBreak = paralineinfo_Empty | paralineinfo_BreakPage;
    return ((this.Lines[line]?.Info ?? 0) & onlyBreak) === onlyBreak;
  },

  /** Nothing but page breaks stands before the line: the first indent and the label of a list are there. */
  beginsText(line: number): boolean {
    return line === 0 || (this.isBreakAlone(line - 1) && this.beginsText(line - 1));
  },

  IsEmptyRange(line: number, range: number): boolean {
    const record = this.Lines[line]?.Ranges[range];
    if (!record) return true;
    for (let position = record.StartPos; position <= record.EndPos; position++)
      if (!this.Content[position]!.IsEmptyRange(line, range)) return false;
    return true;
  },

  IsSingleRangeOnLine(line: number, range: number): boolean {
    const ranges = this.Lines[line]?.Ranges ?? [];
    if (ranges.length <= 1) return true;
    if (ranges.length > 3 || (ranges.length === 3 && range !== 1)) return false;
    // The asked range must have width and all others must have none. Of three ranges only the
    // middle one can qualify: for range 1, ranges 0 and 2 must both be zero.
    return ranges.every((one, index) => one.IsZeroRange() !== (index === range));
  },

  GetLineEndPos(line: number): CParagraphContentPos {
    return this.Get_EndRangePos2(line, (this.Lines[line]?.Ranges.length ?? 1) - 1);
  },

  EndsPage(): boolean {
    const last = this.Pages.at(-1);
    if (!last) return false;
    // A single page without lines has no break to look at, so the paragraph's own PageBreakBefore
    // decides.
    if (this.Pages.length === 1 && this.IsEmptyPage(0))
      return this.Get_CompiledPr2(false).ParaPr.PageBreakBefore === true;
    return ((this.Lines[last.EndLine]?.Info ?? 0) & paralineinfo_BreakRealPage) !== 0;
  },

  /** A page break stands behind all the text: what follows begins on a new page. */
  endsWithPageBreak(): boolean {
    const info = this.Lines.at(-1)?.Info ?? 0;
    return (info & paralineinfo_End) !== 0 && (info & paralineinfo_BreakRealPage) !== 0;
  },

  /** Whether nothing of the paragraph stands before a page; with `isSkippingEmpty` empty pages count as nothing. */
  Check_FirstPage(page: number, isSkippingEmpty = false): boolean {
    // For page 0 the loop does not run, and the answer is true.
    for (let before = 0; before < page; before++) if (!this.IsEmptyPage(before, isSkippingEmpty)) return false;
    return true;
  },

  /** The note whose reference lies at a point, or near it in the same line. */
  CheckFootnote(x: number, y: number, page: number): CFootEndnote | null {
    const found = this.getSearchPosByXY(x, y, page);
    const line = found.getLine();
    if (!found.isInText() || !((this.Lines[line]?.Info ?? 0) & paralineinfo_Notes)) return null;
    let least = farthestReference;
    let nearest: CFootEndnote | null = null;
    for (const reference of this.private_GetFootnoteRefsInLine(line)) {
      const note = reference.GetFootnote();
      if (!note) continue;
      const { X, W } = note.GetPositionInfo();
      // The distance is taken to the nearer edge of the reference. With X 100 and W 6, a point at
      // 115 is 9 away and still counts, while one at 120 is 14 away and does not.
      const distance = Math.min(Math.abs(x - X), Math.abs(x - X - W));
      // A distance of exactly 10 is accepted for the first note found; between equal distances the
      // earlier reference stays.
      if (distance > least || (nearest && distance === least)) continue;
      least = distance;
      nearest = note;
    }
    return nearest;
  },

  private_GetFootnoteRefsInLine(line: number): CRunFootnoteReference[] {
    const references: CRunFootnoteReference[] = [];
    this.Lines[line]?.Ranges.forEach(({ StartPos, EndPos }, range) => {
      for (const item of this.Content.slice(StartPos, EndPos + 1)) item.GetFootnoteRefsInRange(references, line, range);
    });
    return references;
  },

  // What is open behind the text

  GetEndInfo(): CParagraphWholeEndInfo {
    return this.EndInfo;
  },

  GetEndInfoByPage(page: number): CParagraphEndInfo | null {
    // A negative page means the state before the paragraph begins, which the parent takes from the
    // element before it.
    return page < 0 ? (this.Parent?.GetPrevElementEndInfo(this) ?? null) : (this.Pages[page]?.EndInfo ?? null);
  },

  // Line numbers

  IsCountLineNumbers(): boolean {
    const isLine = this.bFromDocument && this.IsInline() && !this.isBehindText;
    return isLine && this.Get_CompiledPr2(false).ParaPr.SuppressLineNumbers !== true;
  },

  UpdateLineNumbersInfo(): void {
    // Clearing comes first, so a paragraph that leaves early below is not counted and
    // GetLineNumbersInfo gives -1 for it. The previous paragraph must have been updated already,
    // because its count is read here.
    this.LineNumbersInfo = null;
    const { Parent: parent, LogicDocument: document } = this;
    if (!parent?.GetPrevParagraphForLineNumbers || !document || !this.isInDocumentFlow() || !this.IsCountLineNumbers())
      return;
    const sectPr = this.Get_SectPr();
    if (!sectPr?.HaveLineNumbers()) return;
    const restart = sectPr.GetLineNumbersRestart();
    const isNewSection = restart === c_oKweLineNumberRestartType.NewSection;
    const previous = parent.GetPrevParagraphForLineNumbers(this.Index, isNewSection);
    let start = 0;
    if (previous) {
      const isByPage = previous.Get_SectPr()?.GetLineNumbersRestart() === c_oKweLineNumberRestartType.NewPage;
      // An uncounted previous paragraph gives -1, which becomes a start of 0.
      start = Math.max(0, previous.GetLineNumbersInfo(isByPage));
      const endPage = previous.GetAbsolutePage(previous.GetPagesCount() - 1);
      // When numbers restart on each page, a previous paragraph that ends on absolute page 4 adds
      // nothing to one that begins on page 5.
      if (restart === c_oKweLineNumberRestartType.NewPage && endPage !== this.GetAbsolutePage(0)) start = 0;
    }
    this.LineNumbersInfo = { StartNum: start };
  },

  /** How many lines have been counted behind the paragraph; -1 where none are. */
  GetLineNumbersInfo(isNewPage: boolean): number {
    const { LineNumbersInfo: info, Pages, Lines } = this;
    if (!info || Pages.length === 0 || Lines.length === 0) return -1;
    // With a StartNum of 12 and 5 lines the count is 17.
    if (!isNewPage || Pages.length === 1) return info.StartNum + Lines.length;
    const last = Pages.length - 1;
    const absolute = this.GetAbsolutePage(last);
    let count = 0;
    for (let page = last; page >= 0 && this.GetAbsolutePage(page) === absolute; page--) {
      count += Pages[page]!.EndLine - Pages[page]!.StartLine + 1;
      if (page === 0) count += info.StartNum;
    }
    return count;
  },
});
