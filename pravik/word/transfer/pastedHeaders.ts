import { EvenAndOddHeaders, g_oTableId } from '../../common/base/globals.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { CHeaderFooter } from '../headers-footers/CHeaderFooter.ts';
import type { SectPr } from '../sections/SectPr.ts';

/** The headers and footers of a section: whether it is a header, one of a first page, one of even pages. */
const places = [true, false].flatMap((isHeader) =>
  [
    [false, false],
    [true, false],
    [false, true],
  ].map(([isFirst, isEven]) => [isHeader, isFirst!, isEven!] as const),
);

/** Headers and footers that a section brought from another document become this one's. */
export function ownHeaders(section: SectPr, document: CDocument): void {
  for (const place of places) {
    const foreign = section.GetHdrFtr(...place) as CHeaderFooter | null;
    if (!foreign || g_oTableId.Get_ById(foreign.Id) === foreign) continue;
    const own = new (foreign.constructor as typeof CHeaderFooter)(
      document.HdrFtr,
      document,
      document.DrawingDocument,
      foreign.Type,
    );
    const copyOf = (block: BlockElement): BlockElement => block.Copy(own.Content, { CopyReviewPr: true });
    own.Content.TakeContent((foreign.Content.Content as BlockElement[]).map(copyOf));
    section.Set_HdrFtr(...place, own);
  }
}

/** What a section shows of those before it, it goes on to show when others come between. */
export function keepHeaders(section: SectPr, document: CDocument): void {
  const sections = document.GetSections();
  const before = Array.from({ length: sections.Find(section) }, (_, index) => sections.GetSectPrByIndex(index)!);
  for (const place of places) {
    const [, isFirst, isEven] = place;
    if ((isFirst && !section.TitlePage) || (isEven && !EvenAndOddHeaders)) continue;
    const shown = before.findLast((one) => one.GetHdrFtr(...place))?.GetHdrFtr(...place);
    if (shown && !section.GetHdrFtr(...place)) section.Set_HdrFtr(...place, shown);
  }
}

export const isSameLayout = (first: SectPr, second: SectPr): boolean =>
  first.Columns.Num === second.Columns.Num && first.PageSize.Orient === second.PageSize.Orient;

/** Whether the text of a section looks no other in one with these pages, headers and footers. */
export const canGoOnIn = (section: SectPr, other: SectPr): boolean =>
  isSameLayout(section, other) &&
  places.every((place) => [null, other.GetHdrFtr(...place)].includes(section.GetHdrFtr(...place)));
