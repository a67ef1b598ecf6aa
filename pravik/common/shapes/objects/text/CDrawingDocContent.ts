/*
 * Lays out, measures and draws the text of a text body, in one column or several. One column is
 * left to the base class with practically endless height; several are laid one at a time, with
 * `FullRecalc` carrying the place reached from call to call. If the text needs more than one page
 * of columns, the height is searched for until all of it stands on one. Pages made for columns
 * have sections and pages of the base class have none, and measuring, drawing and shifting choose
 * their way by that.
 */
import { CDocumentContent } from '../../../../word/content/CDocumentContent.ts';
import type { ContentOwner } from '../../../../word/content/contentOwner.ts';
import { layElements } from '../../../../word/content/flowLayout.ts';
import type { ContentFrame } from '../../../../word/document/documentServices.ts';
import { CDocumentBounds } from '../../../../word/document/layout/CDocumentBounds.ts';
import {
  DocumentPage,
  DocumentPageColumn,
  DocumentPageSection,
} from '../../../../word/document/layout/DocumentPage.ts';
import { recalcresult2_End } from '../../../../word/paragraph/layout/recalcResult.ts';
import type { CopyOptions } from '../../../../word/run/copyOptions.ts';
import { SectPr } from '../../../../word/sections/SectPr.ts';
import { historyitem_type_DrawingContent } from '../../../base/codes/objectTypes.ts';
import { editor } from '../../../base/globals.ts';
import { registerObjectClass } from '../../../base/ids/objectClasses.ts';
import { isRealNumber } from '../../../format/base/comparison.ts';
import type { CGraphicsBase } from '../../../graphics/CGraphicsBase.ts';
import { DRAW_COMMAND_CONTENT } from '../../../graphics/constants.ts';
import { ExecuteNoHistory } from '../../../history/ExecuteNoHistory.ts';
import type { CTextBody } from './CTextBody.ts';

/**
 * Stands for no limit of height. It is also the width given for a text that has no lines yet.
 */
const endlessHeight = 20_000;
/**
 * Keeps the search for a height from going on without end when the text fits at none.
 */
const mostEnlargements = 5;
/**
 * The search for a height stops once its two bounds are this close.
 */
const precision = 0.1;

/** The text of a text body: its paragraphs can stand in columns. */
export class CDrawingDocContent extends CDocumentContent {
  /** The page and the column that layout is at. */
  FullRecalc = { PageIndex: 0, ColumnIndex: 0, StartIndex: 0, Start: true, isContinued: false };

  constructor(parent: CTextBody | null = null, x = 0, y = 0, xLimit = 0, yLimit = endlessHeight) {
    super(parent as ContentOwner | null, x, y, xLimit, yLimit, false, false, true);
  }

  protected override get objectType(): number {
    return historyitem_type_DrawingContent;
  }

  private get body(): CTextBody | null {
    return this.Parent as unknown as CTextBody | null;
  }

  GetColumnCount(): number {
    // An unset or zero count, or a text without a body, still gives one column.
    return Math.max(1, this.body?.getBodyPr().numCol ?? 1);
  }

  /**
   * Splits the width evenly between the columns. With X 0, XLimit 100, three columns and a gap of
   * 5, each is (100 - 10) / 3 = 30 wide and they begin at 0, 35 and 70. With `rtlCol` the first
   * column begins at 70 and the last at 0.
   */
  _GetColumnContentFrame(column: number): ContentFrame & { ColumnSpaceBefore: number; ColumnSpaceAfter: number } {
    const { X, Y, XLimit, YLimit } = this;
    const count = this.GetColumnCount();
    const frame = { X, Y, XLimit, YLimit, ColumnSpaceBefore: 0, ColumnSpaceAfter: 0 };
    if (count === 1) return frame;
    const { spcCol: given, rtlCol } = this.body?.getBodyPr() ?? {};
    // The gaps together may take no more than the whole width. For three columns in 100 a gap of
    // 60 is cut to 50, which leaves columns of width 0 and not a negative one.
    const space = Math.min(isRealNumber(given) ? given : 0, XLimit / (count - 1));
    const width = Math.max((XLimit - X - (count - 1) * space) / count, 0);
    frame.X = X + (rtlCol ? count - 1 - column : column) * (width + space);
    frame.XLimit = frame.X + width;
    frame.ColumnSpaceBefore = column > 0 ? space : 0;
    frame.ColumnSpaceAfter = column < count - 1 ? space : 0;
    return frame;
  }

  override GetColumnContentFrame(_page: number, column: number): ContentFrame {
    return this._GetColumnContentFrame(column);
  }

  /** Lays out the next column, on a new page when it is the first. */
  Recalculate_PageDrawing(): void {
    const { FullRecalc: full } = this;
    // Pages after the current one come from an earlier layout and are dropped.
    this.Pages.length = Math.min(this.Pages.length, full.PageIndex + 1);
    const count = this.GetColumnCount();
    // All columns of a page get their frames at once, before the first is filled; the later calls
    // for this page only fill them.
    if (full.ColumnIndex === 0 && full.Start) {
      const page = new DocumentPage();
      page.Pos = full.StartIndex;
      // The section properties serve the layout alone, so making them must not leave a trace in
      // the history.
      const section = new DocumentPageSection(
        0,
        ExecuteNoHistory(() => new SectPr(), null, []),
        this.Y,
        this.YLimit,
      );
      for (let column = 0; column < count; column++) {
        const { X, Y, XLimit, YLimit, ColumnSpaceBefore } = this._GetColumnContentFrame(column);
        section.Columns.push(
          Object.assign(new DocumentPageColumn(X, Y, XLimit, YLimit), { SpaceBefore: ColumnSpaceBefore }),
        );
      }
      page.Sections.push(section);
      this.Pages[full.PageIndex] = page;
      full.Start = false;
    }
    this.layNextColumn(count);
  }

  private layNextColumn(columnsCount: number): void {
    const { FullRecalc: full } = this;
    const page = this.Pages[full.PageIndex]!;
    const record = page.Sections[0]!.Columns[full.ColumnIndex]!;
    record.Pos = full.StartIndex;
    const end = layElements(
      this,
      {
        X: record.X,
        Y: this.Y,
        XLimit: record.XLimit,
        YLimit: this.YLimit,
        page: full.PageIndex,
        column: full.ColumnIndex,
        columnsCount,
        section: 0,
        sectPr: null,
        isContinued: full.isContinued,
      },
      full.StartIndex,
    );
    // The layout stops at the element that the next column goes on with, so this element can count
    // in both columns. At the end of the text the position is one past the last element and is
    // held back to it.
    record.EndPos = Math.min(end.position, this.Content.length - 1);
    page.EndPos = record.EndPos;
    // The page reaches down to its lowest column, not to the one that was filled last.
    const bottom = Math.max(end.bottom, full.ColumnIndex > 0 ? page.Bounds.Bottom : this.Y);
    page.Bounds = new CDocumentBounds(this.X, this.Y, this.XLimit, bottom);
    // From here on the state describes the next column. After the last column of a page it points
    // to the first one of a new page, and `Start` asks for that page to be made.
    full.StartIndex = end.position;
    full.isContinued = true;
    full.ColumnIndex++;
    if (full.ColumnIndex < columnsCount) return;
    full.ColumnIndex = 0;
    full.PageIndex++;
    full.Start = true;
  }

  private get isDone(): boolean {
    return this.FullRecalc.StartIndex >= this.Content.length;
  }

  /** Lays everything out anew in columns of a height. */
  Start_Recalculate(width: number, height: number): void {
    // Begins from nothing, so it can be called again with another height, as the search in
    // `RecalculateContent` does. The loop below has an upper bound: for three elements it lays at
    // most 350 columns.
    this.Reset(0, 0, width, height);
    this.Pages = [];
    this.FullRecalc = { PageIndex: 0, ColumnIndex: 0, StartIndex: 0, Start: true, isContinued: false };
    // A column that takes nothing would never end.
    for (let left = this.Content.length * 50 + 200; !this.isDone && left > 0; left--) this.Recalculate_PageDrawing();
    this.SetIsRecalculated(true);
  }

  /** Text that does not fit in the columns makes them higher: all of it stands on one page. */
  override RecalculateContent(width: number, height: number, startPage: number): number {
    this.SetIsRecalculated(true);
    // A single column needs no search: the given height is ignored and the text runs down as far
    // as it has to.
    if (this.GetColumnCount() === 1) return super.RecalculateContent(width, endlessHeight, startPage);
    this.Set_StartPage(startPage);
    this.Start_Recalculate(width, height);
    if (this.Pages.length <= 1) return recalcresult2_End;
    // The heights of all pages together are the first guess for one page that holds everything.
    // The given height has just failed and is the lower bound.
    const sum = this.GetSummaryHeight();
    let [low, high] = [height, sum];
    // Each trial replaces the layout, so what stands in `Pages` afterwards belongs to the height
    // tried last.
    const fits = (tried: number): boolean => {
      this.Start_Recalculate(width, tried);
      return this.Pages.length <= 1;
    };
    // After the last enlargement the height is taken even if the text still does not fit.
    for (let tries = 0; !fits(high) && tries < mostEnlargements; tries++) high += sum;
    let needed = high;
    // Halves the gap between a height that failed and the one to use. From 10 and 28 it tries 19;
    // if that fits it tries 14.5 next, otherwise 23.5.
    while (high - low > precision) {
      const middle = low + (high - low) / 2;
      if (fits(middle)) {
        high = middle;
        needed = middle;
      } else low = middle;
    }
    // The last trial may have been one that failed, so the text is laid out once more at the
    // height found, with a hair to spare.
    this.Start_Recalculate(width, needed + 0.01);
    return recalcresult2_End;
  }

  /** What stands in the columns of a page: each element with the part of it there. */
  private *columnParts(page: number): Generator<[index: number, part: number]> {
    const columns = this.Pages[page]?.Sections[0]?.Columns ?? [];
    // `EndPos` is included. An element broken between columns comes once for each of them, every
    // time with another part.
    for (const [column, { Pos, EndPos }] of columns.entries()) {
      for (let index = Pos; index <= EndPos; index++)
        yield [index, this.private_GetElementPageIndex(index, page, column, columns.length)];
    }
  }

  override GetSummaryHeight(): number {
    return this.Pages.reduce((sum, { Sections }, page) => {
      if (!Sections.length) {
        const { Top, Bottom } = this.Get_PageBounds(page);
        return sum + Bottom - Top;
      }
      // The bottom of the lowest element serves as the height of the page, since
      // `Start_Recalculate` puts its top at 0.
      let bottom = 0;
      for (const [index, part] of this.columnParts(page))
        bottom = Math.max(bottom, this.Content[index]!.Get_PageBounds(part).Bottom);
      return sum + bottom;
    }, 0);
  }

  /** Where the first line with something to see begins, and where the last one ends; null where there is none. */
  getSeenLines(): { top: number; bottom: number } | null {
    // Lines whose ranges all have no width, such as those of empty paragraphs, are passed over.
    // The tops and bottoms of lines count from their paragraph, so the place where it begins is
    // added.
    const lines = this.GetAllParagraphs({ All: true }).flatMap(({ Lines, Pages }) =>
      Lines.filter(({ Ranges }) => Ranges.some(({ W }) => W > 0)).map((line) => ({ line, start: Pages[0]?.Y ?? 0 })),
    );
    const [first, last] = [lines[0], lines.at(-1)];
    return first && last ? { top: first.start + first.line.Top, bottom: last.start + last.line.Bottom } : null;
  }

  /**
   * Looks at the first paragraph only, and at the first range of each of its lines.
   */
  private firstRanges(lineCount = Infinity): number[] {
    const lines = this.GetFirstParagraph()?.Lines ?? [];
    return lines.slice(0, lineCount).map(({ Ranges }) => Ranges[0]?.W ?? 0);
  }

  GetSummaryWidth(): number {
    const widths = this.firstRanges();
    return widths.length ? Math.max(...widths) : endlessHeight;
  }

  /** The width of the first lines on one. */
  getUnfoldedWidth(lineCount: number): number {
    // The sum begins at 0.1, so the result is slightly wider than the lines: widths of 30 and 20
    // give 50.1.
    return this.firstRanges(lineCount).reduce((sum, width) => sum + width, 0.1);
  }

  override Draw(page: number, graphics: CGraphicsBase): void {
    if (!this.Pages.length) return;
    if (!this.Pages[0]!.Sections.length) {
      super.Draw(page, graphics);
      return;
    }
    graphics.Start_Command(DRAW_COMMAND_CONTENT);
    // Columns are drawn from the first page whatever page is asked for, as the layout brings all
    // text onto it.
    for (const [index, part] of this.columnParts(0)) this.Content[index]!.Draw(part, graphics);
    graphics.End_Command();
  }

  override Shift(page: number, dx: number, dy: number, isKeepingClip = false): void {
    // Without a valid layout there is nothing to move, and text in a shape has no further pages to
    // shift.
    if (!this.IsRecalculated() || page !== 0) return;
    if (!this.Pages[0]?.Sections.length) {
      super.Shift(page, dx, dy, isKeepingClip);
      return;
    }
    // The page's own frames and the elements have to move by the same distance, or later measures
    // would no longer match what is drawn.
    this.Pages[0].Shift(dx, dy);
    for (const [index, part] of this.columnParts(0)) this.Content[index]!.Shift(part, dx, dy);
  }

  /** A command in the text asks for a new layout: on a sheet only the shape needs it. */
  Recalculate(): void {
    // Outside spreadsheets the whole document is laid out again. On a sheet the shape does it if
    // it can; otherwise the text is laid out in its present limits, provided that it has a width.
    if (!editor?.isSpreadsheetEditor) {
      (editor?.WordControl?.m_oLogicDocument as { Recalculate?(): void } | null | undefined)?.Recalculate?.();
      return;
    }
    const shape = this.body?.parent as { recalculateContent?(): void } | null | undefined;
    if (shape?.recalculateContent) shape.recalculateContent();
    else if (this.XLimit > 0) this.Start_Recalculate(this.XLimit, this.YLimit);
  }

  override Copy(parent: ContentOwner | null, _options?: CopyOptions): CDrawingDocContent {
    // The copy has no room yet, so it has to be laid out before it is drawn. It is emptied first,
    // so that it holds nothing but the copied elements, each made with the copy as its parent.
    const copy = new CDrawingDocContent(parent as unknown as CTextBody | null, 0, 0, 0, 0);
    copy.Internal_Content_RemoveAll();
    for (const [index, element] of this.Content.entries()) copy.Internal_Content_Add(index, element.Copy(copy), false);
    return copy;
  }
}
registerObjectClass(historyitem_type_DrawingContent, () => new CDrawingDocContent());
