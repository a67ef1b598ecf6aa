import { methodsOf } from '../../../common/base/methods.ts';
import type { LineQuestion } from '../../content/contentOwner.ts';
import type { WrapObstacle } from '../../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import { hasColumnsFromRight } from '../../sections/textPlace.ts';
import type { CDocument } from '../CDocument.ts';
import type { CDocumentContentElementBase } from '../CDocumentContentElementBase.ts';
import type { BlockContainer, ContentFrame, FloatLayer } from '../documentServices.ts';
import { docpostype_HdrFtr } from '../elementTypes.ts';

/** Text has as much room across, whatever the margins say. */
const leastWidth = 12.7;
/** However long headers and footers are, they leave the text a part of the page, and no less than some lines. */
const leastShare = 0.1;
const leastHeight = 10;

/** Where text stands on the pages of the document. */
export const documentPages = methodsOf<CDocument>()({
  GetAbsolutePage(page: number): number {
    return page;
  },

  /** The elements know their columns themselves. */
  GetAbsoluteColumn(_page: number): number {
    return 0;
  },

  /** While the document is laid out, it has at least as many pages as before. */
  getPageCount(): number {
    const { Id, PagesCount } = this.FullRecalc;
    return Id === null ? this.Pages.length : Math.max(this.Pages.length, PagesCount);
  },

  /** The section of a text; above and below pages, the one that the page begins with. */
  getSectPrOfText(paragraph: Paragraph, page: number): SectPr {
    const isAround = paragraph.Parent?.IsHdrFtr() ?? false;
    return isAround ? this.getSectPrOfPage(page) : this.SectionsInfo.GetSectPrByElement(paragraph);
  },

  getNumberOfSection(paragraph: Paragraph, page: number): number {
    return this.SectionsInfo.Find(this.getSectPrOfText(paragraph, page)) + 1;
  },

  /** How many pages hold a part of the section of a text. Pages that are to be laid out again are taken as they were. */
  countPagesOfSection(paragraph: Paragraph, page: number): number {
    const { Id, SectionsOfPages } = this.FullRecalc;
    const section = this.SectionsInfo.Find(this.getSectPrOfText(paragraph, page));
    const isOn = (one: number): boolean => {
      const sections = this.Pages[one]?.Sections.map(({ Index }) => Index) ?? (Id === null ? [] : SectionsOfPages[one]);
      return sections?.includes(section) ?? false;
    };
    let [first, end] = [page, page + 1];
    while (isOn(first - 1)) first--;
    while (isOn(end)) end++;
    return end - first;
  },

  getSectPrOfPage(page: number): SectPr {
    return this.Pages[page]?.GetFirstSectPr() ?? this.GetFinalSectPr();
  },

  /** The section with the cursor. Headers and footers belong to the one that their page begins with. */
  GetCurrentSectPr(): SectPr {
    const paragraph = this.CurPos.Type === docpostype_HdrFtr ? null : this.GetCurrentParagraph(true);
    return paragraph ? this.SectionsInfo.GetSectPrByElement(paragraph) : this.getSectPrOfPage(this.CurPage);
  },

  getSectPrOfElement(content: BlockContainer, index: number): SectPr {
    return this.SectionsInfo.GetSectPrByElement(content.Content[index] as CDocumentContentElementBase | undefined);
  },

  /** Whether the section that the page ends with begins below another one. */
  hasSectionAbove(page: number): boolean {
    return (this.Pages[page]?.Sections.length ?? 0) > 1;
  },

  /** The height that lines of an element are multiples of; 0 where they are free. */
  getLinePitchOf(element: CDocumentContentElementBase): number {
    if (!this.SectionsInfo.hasGrid()) return 0;
    return this.SectionsInfo.GetSectPrByElement(element).DocGrid?.getLinePitch() ?? 0;
  },

  /** What the grid of its pages puts between the squares of an element's letters. */
  getCharSpaceOf(element: CDocumentContentElementBase): number {
    if (!this.SectionsInfo.hasGrid()) return 0;
    return this.SectionsInfo.GetSectPrByElement(element).DocGrid?.getCharSpace() ?? 0;
  },

  /** The frame of the text on a page: a header or footer that needs more room than the margin takes it from the text. */
  Get_PageFields(page: number, isHdrFtr = false, given?: SectPr | null): ContentFrame {
    const sectPr = given ?? this.getSectPrOfPage(page);
    const { Left: X, Right: XLimit, Top, Bottom } = sectPr.GetContentFrame(page);
    if (isHdrFtr) return { X, Y: Top, XLimit, YLimit: Bottom };
    const lines = this.HdrFtr.GetHdrFtrLines(page);
    const least = Math.max(leastHeight, sectPr.GetPageHeight() * leastShare);
    const lowest = Math.max(Top, lines.Top ?? Top);
    const YLimit = Math.min(Bottom, Math.max(lines.Bottom ?? Bottom, lowest + least));
    return { X, Y: Math.max(Top, Math.min(lowest, YLimit - least)), XLimit, YLimit };
  },

  GetPageContentFrame(page: number, sectPr?: SectPr | null): ContentFrame {
    return this.Get_PageFields(page, false, sectPr);
  },

  Get_PageLimits(page: number): ContentFrame {
    const sectPr = this.getSectPrOfPage(page);
    return { X: 0, Y: 0, XLimit: sectPr.GetPageWidth(), YLimit: sectPr.GetPageHeight() };
  },

  /** The edges of a column. */
  GetColumnFields(page: number, column: number, sectionIndex?: number): { X: number; XLimit: number } {
    const index = sectionIndex ?? this.Pages[page]?.GetSection(0)?.GetIndex();
    const sectPr = index === undefined ? undefined : this.SectionsInfo.GetSectPrByIndex(index);
    return sectPr ? this.columnOf(sectPr, page, column) : { X: 0, XLimit: 0 };
  },

  columnOf(sectPr: SectPr, page: number, asked: number): { X: number; XLimit: number } {
    const { Left, Right } = sectPr.GetContentFrame(page);
    const last = sectPr.GetColumnCount() - 1;
    const column = Math.min(asked, last);
    let before = 0;
    for (let index = 0; index < column; index++) before += sectPr.GetColumnWidth(index) + sectPr.GetColumnSpace(index);
    const width = column === last ? Right - Left - before : sectPr.GetColumnWidth(column);
    const X = hasColumnsFromRight(sectPr) ? Right - before - width : Left + before;
    if (width >= leastWidth) return { X, XLimit: X + width };
    // The margins leave next to nothing of the page.
    const start = Math.max(0, Math.min(X, sectPr.GetPageWidth() - leastWidth));
    return { X: start, XLimit: start + leastWidth };
  },

  /** The frame in which an element goes on in a later column. */
  GetColumnContentFrame(page: number, column: number, sectPr: SectPr | null): ContentFrame {
    const section = this.Pages[page]?.Sections.find((one) => !sectPr || one.SectPr === sectPr);
    const own = sectPr ?? section?.SectPr ?? this.GetFinalSectPr();
    const { Y, YLimit } = section?.Columns[column] ?? section ?? this.Get_PageFields(page, false, own);
    return {
      ...this.columnOf(own, page, column),
      Y,
      YLimit: Math.min(YLimit, this.Footnotes.GetTextLimit(page, column)),
    };
  },

  getFloatLayer(): FloatLayer | null {
    return this.DrawingObjects;
  },

  CheckRange(...line: LineQuestion): WrapObstacle[] {
    const [x0, y0, x1, y1, lineY0, lineY1, xLeft, xRight, page, , isMathWrap] = line;
    return (
      this.DrawingObjects?.CheckRange(x0, y0, x1, y1, lineY0, lineY1, xLeft, xRight, page, [], this, isMathWrap) ?? []
    );
  },
});
