import { ChapterSeparator } from '../../../common/base/codes/binary/documentProperties.ts';
import { EvenAndOddHeaders } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { isParagraph } from '../../content/flowLayout.ts';
import { numberInContext } from '../../fields/numberInContext.ts';
import { SectionPageNumInfo } from '../../headers-footers/SectionPageNumInfo.ts';
import { IntToNumberFormat } from '../../numbering/formats/IntToNumberFormat.ts';
import type { HeaderFooter } from '../../sections/sectionServices.ts';
import type { CDocument } from '../CDocument.ts';
import type { DocumentPage } from './DocumentPage.ts';

const separators: Readonly<Record<number, string>> = {
  [ChapterSeparator.colon]: ':',
  [ChapterSeparator.emDash]: '—',
  [ChapterSeparator.enDash]: '–',
  [ChapterSeparator.hyphen]: '-',
  [ChapterSeparator.period]: '.',
};

/** The numbers that the pages show, and what follows from them for headers and footers. */
export const documentPageNumbers = methodsOf<CDocument>()({
  /**
   * Numbers a page when its layout begins. Numbers run on from page to page; a section may begin with one of its own,
   * also one that starts in the middle of a page: the page keeps its number then, the next one follows the section.
   */
  numberPage(page: DocumentPage, index: number, sectionIndex: number): void {
    const start = this.SectionsInfo.GetSectPrByIndex(sectionIndex)?.GetPageNumStart() ?? -1;
    const previous = this.Pages[index - 1];
    if (!previous) {
      page.Number = start < 0 ? 1 : start;
      page.FirstNumber = page.Number;
      return;
    }
    const sections = this.Pages.slice(Math.max(0, index - 2), index).findLast(
      ({ Sections }) => Sections.length,
    )?.Sections;
    const last = sections?.at(-1);
    const isNew = last !== undefined && last.Index < sectionIndex;
    const before = this.getLastNumber(previous);
    page.Number = isNew && start >= 0 ? start : before + 1;
    const isBegunAbove = (sections?.length ?? 0) > 1;
    page.FirstNumber = isNew ? page.Number : isBegunAbove ? before : previous.FirstNumber;
  },

  /** The number after which the next page counts on. */
  getLastNumber({ Number: number, Sections }: DocumentPage): number {
    const starts = Sections.slice(1).map(({ SectPr }) => SectPr.GetPageNumStart());
    return starts.findLast((start) => start >= 0) ?? number;
  },

  Get_SectionPageNumInfo2(page: number): { FirstPage: number; CurPage: number; SectIndex: number; Invalid: boolean } {
    const record = this.Pages[page];
    if (!record) return { FirstPage: 1, CurPage: page + 1, SectIndex: 0, Invalid: true };
    const SectIndex = this.SectionsInfo.Find(record.GetFirstSectPr());
    return { FirstPage: record.FirstNumber, CurPage: record.Number, SectIndex, Invalid: false };
  },

  /** In an open book, even numbers stand on the left, whichever page of the file that is. */
  isLeftHandPage(page: number): boolean {
    return (this.Pages[page]?.Number ?? page + 1) % 2 === 0;
  },

  Get_SectionPageNumInfo(page: number): SectionPageNumInfo {
    const { FirstPage, CurPage, Invalid } = this.Get_SectionPageNumInfo2(page);
    // A section that starts in the middle of a page has its first number there, and no first page of its own.
    return new SectionPageNumInfo(FirstPage, CurPage, FirstPage === CurPage, CurPage % 2 === 0, page, Invalid);
  },

  /** The header and the footer of a page: its section's own, or those of the nearest section before that has some. */
  Get_SectionHdrFtr(
    page: number,
    isFirst: boolean,
    isEven: boolean,
  ): { Header: HeaderFooter | null; Footer: HeaderFooter | null } {
    if (this.isReadMode()) return { Header: null, Footer: null };
    const sectPr = this.getSectPrOfPage(page);
    const [first, even] = [isFirst && sectPr.Get_TitlePage(), isEven && EvenAndOddHeaders];
    const find = (isHeader: boolean): HeaderFooter | null => {
      for (let index = this.SectionsInfo.Find(sectPr); index >= 0; index--) {
        const found = this.SectionsInfo.GetSectPrByIndex(index)!.GetHdrFtr(isHeader, first, even);
        if (found) return found;
      }
      return null;
    };
    return { Header: find(true), Footer: find(false) };
  },

  GetPageNumberText(page: number): string {
    const { CurPage } = this.Get_SectionPageNumInfo2(page);
    const sectPr = this.getSectPrOfPage(page);
    const number = IntToNumberFormat(CurPage, sectPr.GetPageNumFormat());
    const level = sectPr.GetPageNumChapStyle();
    const chapter = level ? this.getChapterNumber(page, level) : '';
    return chapter
      ? chapter + (separators[sectPr.PageNumType.ChapSep ?? ChapterSeparator.hyphen] ?? '-') + number
      : number;
  },

  /** The number of the last heading of a level that a page or one before it begins with or holds. */
  getChapterNumber(page: number, level: number): string {
    const { Pos = 0, EndPos = 0 } = this.Pages[page] ?? {};
    for (let position = Math.min(Math.max(Pos, EndPos), this.Content.length - 1); position >= 0; position--) {
      const element = this.Content[position]!;
      if (isParagraph(element) && element.GetOutlineLvl() === level - 1 && element.HaveNumbering())
        return numberInContext(element, 'own', null);
    }
    return '';
  },
});
