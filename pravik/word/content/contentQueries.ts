/*
 * Answers questions about a flow of block elements by handing each question on to the elements,
 * which may hold paragraphs and tables of their own. Collectors share one array that is passed
 * down as `into`, so the results of nested contents land in a single list in document order.
 * Searches stop at the first hit instead. Methods such as `getEndInfoBeforeContent` and
 * `getParagraphBeforeForLineNumbers` give the answer for when the walk runs out at the start of
 * the content, here null.
 */
import { document_compatibility_mode_Word14 } from '../../common/base/codes/textFormatting.ts';
import { findFrom } from '../../common/base/findFrom.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { titleTextsOf } from '../../common/shapes/objects/text/titleTexts.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { BlockElement, ParagraphOptions } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { RunCheck } from '../paragraph/items/CParagraphContentBase.ts';
import type { CParagraphWholeEndInfo } from '../paragraph/layout/pageRecords.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocumentSearch } from '../search/CDocumentSearch.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CTable } from '../table/CTable.ts';
import type { ComparedDrawings, TableOnPage } from '../table/tablePositions.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** Walks over the elements of a flow. */
export const contentQueries = methodsOf<CDocumentContentBase>()({
  /** The page of the content on a page of the document. */
  getPageOn(absolutePage: number): number {
    // Content that begins on page 3 gives 2 for page 5. Nothing is clamped, so a page before the
    // beginning gives a negative number.
    return absolutePage - this.GetAbsolutePage(0);
  },

  GetElementsCount(): number {
    return this.Content.length;
  },

  GetElement(index: number): CDocumentContentElementBase | null {
    // A negative index or one past the end gives null rather than undefined.
    return this.Content[index] ?? null;
  },

  GetFirstParagraph(): Paragraph | null {
    return this.FindParagraph(() => true);
  },

  GetLastParagraph(): Paragraph | null {
    return this.FindParagraph(() => true, true);
  },

  // The direction goes down with the condition, so that a backward search also enters a table or
  // other nested element from its end.
  FindParagraph(condition: (paragraph: Paragraph) => boolean, isBackward = false, start?: number): Paragraph | null {
    return findFrom(this.Content, start, isBackward, (element) => element.FindParagraph(condition, isBackward));
  },

  GetAllParagraphs(options?: ParagraphOptions, into: Paragraph[] = []): Paragraph[] {
    for (const element of this.Content) element.GetAllParagraphs(options, into);
    return into;
  },

  GetAllTables(options?: object, into: CTable[] = []): CTable[] {
    for (const element of this.Content) element.GetAllTables(options, into);
    return into;
  },

  /** The tables that an absolute page shows, each before those in its cells. */
  GetAllTablesOnPage(page: number, into: TableOnPage[] = []): TableOnPage[] {
    // More than one entry of `Pages` can lie on the same absolute page, so the elements run from
    // the first match to the last.
    const shown = this.Pages.filter((_, index) => this.GetAbsolutePage(index) === page);
    const [first, last] = [shown[0], shown.at(-1)];
    // No match means the content is not on that page, and `into` comes back unchanged. `EndPos` is
    // inclusive, hence the `+ 1`.
    if (first && last)
      for (const element of this.Content.slice(first.Pos, last.EndPos + 1)) element.GetAllTablesOnPage(page, into);
    return into;
  },

  IsElementStartOnNewPage(index: number): boolean {
    return this.Content[index]?.isFirstOnPage(0) ?? false;
  },

  // The elements write the outcome into `compared`. Once `Result` is no longer 0 the order is
  // settled, and going on could overwrite it.
  CompareDrawingsLogicPositions(compared: ComparedDrawings): void {
    for (const element of this.Content) {
      if (compared.Result !== 0) return;
      element.CompareDrawingsLogicPositions(compared);
    }
  },

  // A drop cap that belongs to the next paragraph is not searched by itself. It is handed over
  // together with the paragraph it belongs to, so that the two can be matched as one text.
  findText(engine: CDocumentSearch, type: number): void {
    for (const paragraph of this.getSearchedParagraphs())
      if (!paragraph.isDropCapOfNext()) engine.searchParagraph(paragraph, type, paragraph.getDropCap());
  },

  /** All paragraphs, each behind those in its drawings. */
  getSearchedParagraphs(): Paragraph[] {
    return this.GetAllParagraphs({ All: true }).flatMap((paragraph) => {
      // A drawing without a graphic object adds nothing here, since the empty array disappears in
      // `flatMap`.
      const objects = paragraph.GetAllDrawingObjects().flatMap(({ GraphicObj }) => GraphicObj ?? []);
      return [...titleTextsOf(objects).flatMap((title) => title.GetAllParagraphs({ All: true })), paragraph];
    });
  },

  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    for (const element of this.Content) element.GetAllDrawingObjects(into);
    return into;
  },

  /** The paragraphs that end a section. */
  GetAllSectPrParagraphs(into: Paragraph[] = []): Paragraph[] {
    for (const element of this.Content) element.GetAllSectPrParagraphs(into);
    return into;
  },

  /** The content leaves the document with what it stands in. */
  PreDelete(): void {
    for (const element of this.Content) element.PreDelete();
  },

  /** Vertical text in a cell stands off its borders. */
  Set_ParaPropsForVerticalTextInCell(isVertical: boolean): void {
    for (const paragraph of this.GetAllParagraphs({ All: true }))
      paragraph.Set_ParaPropsForVerticalTextInCell(isVertical);
  },

  CheckRunContent(check: RunCheck): boolean {
    // Stops at the first element that answers true, so later elements may not be visited. Empty
    // content gives false.
    return this.Content.some((element) => element.CheckRunContent(check));
  },

  Document_CreateFontMap(fonts: Record<string, unknown>): void {
    for (const element of this.Content) element.Document_CreateFontMap(fonts);
  },

  Document_Get_AllFontNames(names: Record<string, unknown>): void {
    for (const element of this.Content) element.Document_Get_AllFontNames(names);
  },

  /** What is open behind the element before: comments, fields. */
  GetPrevElementEndInfo(element: BlockElement): CParagraphWholeEndInfo | null {
    // The first element has nothing before it in this content, so the state must come from outside
    // through `getEndInfoBeforeContent`.
    const previous = element.Prev as CDocumentContentElementBase | null;
    return previous ? previous.GetEndInfo() : this.getEndInfoBeforeContent();
  },

  getEndInfoBeforeContent(): CParagraphWholeEndInfo | null {
    return null;
  },

  /** Whether an element is the paragraph that closes a cell below a table: it takes no room and shows no number. */
  IsEmptyParagraphAfterTableInTableCell(index: number): boolean {
    const { Content } = this;
    const element = Content[index] as Paragraph | undefined;
    const before = Content[index - 1];
    // A missing `before` rules out index 0, where there can be no table above. The paragraph must
    // also be the last element, so a table followed by two empty paragraphs does not count for
    // either of them.
    if (!before || index !== Content.length - 1 || !this.IsTableCellContent() || !this.LogicDocument) return false;
    if (!element?.IsParagraph() || !element.IsEmpty() || !before.IsTable() || !before.IsInline()) return false;
    // In modes up to Word14 a numbered paragraph in this place is treated as an ordinary one. In
    // later modes the numbering makes no difference.
    const isOlder = this.LogicDocument.GetCompatibilityMode() <= document_compatibility_mode_Word14;
    return !(isOlder && element.HaveNumbering());
  },

  /** The section of an element: that of the next paragraph that ends one. */
  Get_SectPr(index: number): SectPr | null {
    return this.LogicDocument?.getSectPrOfElement?.(this, index) ?? null;
  },

  // Walks backwards from the element before `start`: 3 begins at index 2, and a negative `start`
  // begins at the last element. With 0 the loop does not run and the answer comes from before the
  // content.
  GetPrevParagraphForLineNumbers(start = -1, isNewSection = false): Paragraph | null {
    for (let index = (start < 0 ? this.Content.length : start) - 1; index >= 0; index--) {
      const element = this.Content[index]!;
      // The answer of a content control is final, even when it is null, because the control itself
      // goes on to what stands before it.
      if (element.IsBlockLevelSdt()) return element.GetPrevParagraphForLineNumbers(false, isNewSection);
      if (!element.IsParagraph()) continue;
      const paragraph = element as Paragraph;
      const sectPr = paragraph.Get_SectionPr();
      // Going backwards, a paragraph with section properties is the end of an earlier section.
      // Numbering that starts anew stops at any such end, otherwise only at a section without line
      // numbers. This must come before the next check, or that paragraph could be returned itself.
      if (sectPr && (isNewSection || !sectPr.HaveLineNumbers())) return null;
      if (paragraph.IsCountLineNumbers()) return paragraph;
    }
    return this.getParagraphBeforeForLineNumbers(isNewSection);
  },

  /** The flow of a content control goes on from what stands before the control. */
  getParagraphBeforeForLineNumbers(_isNewSection: boolean): Paragraph | null {
    return null;
  },

  /** How many elements from one on stand in the same frame. */
  CountElementsInFrame(start: number): number {
    // An element without a frame counts as 0, so a result of 1 or more means that `start` itself
    // is framed.
    const frame = this.Content[start]?.GetFramePr();
    if (!frame) return 0;
    let count = 1;
    // With equal frames at 1, 2 and 3 and a plain paragraph at 4, a start of 1 gives 3. Each step
    // compares with the frame of the first element.
    for (; start + count < this.Content.length; count++) {
      // A section that ends in the element before also ends the frame, even if the next element
      // has an equal one.
      if ((this.Content[start + count - 1] as Paragraph).Get_SectionPr()) break;
      const element = this.Content[start + count]!;
      const paragraph = element.IsParagraph() ? (element as Paragraph) : null;
      // A page break before the paragraph parts it from the frame above, whatever its own frame
      // says.
      if (paragraph?.Get_CompiledPr2(false).ParaPr.PageBreakBefore || paragraph?.IsInline()) break;
      const other = element.GetFramePr();
      if (!other?.Is_Equal(frame)) break;
    }
    return count;
  },
});
