import { PdfCommandType } from '../../common/base/codes/pdfChanges.ts';

/** A command of `PdfCommandType`, and the places that it takes. */
export type PageOperation = readonly [command: number, ...places: number[]];

/** A page of the result, by its place in the opened file; pages that were added have none. */
export interface FinalPage {
  readonly originIndex?: number | undefined;
}

/** The pages with one place each: of several that have the same one, all but the first are copies, which are added. */
export function withoutCopies<Page extends FinalPage>(pages: readonly Page[]): (Page | FinalPage)[] {
  const seen = new Set<number>();
  return pages.map((page) => {
    const { originIndex } = page;
    if (originIndex === undefined) return page;
    if (seen.has(originIndex)) return {};
    seen.add(originIndex);
    return page;
  });
}

/** The steps that turn the pages of the opened file into those of the result: some go, some move, some come. */
export function generateOperations(originalPageCount: number, finalPages: readonly FinalPage[]): PageOperation[] {
  const pages = withoutCopies(finalPages);
  const target = pages.flatMap(({ originIndex }) => (originIndex === undefined ? [] : [originIndex]));
  const isKept = new Set(target);
  const operations: PageOperation[] = [];
  for (let index = 0; index < originalPageCount; index++)
    if (!isKept.has(index)) operations.push([PdfCommandType.removePage, index - operations.length]);
  const working = [...target].sort((one, other) => one - other);
  for (const [place, origin] of target.entries()) {
    if (working[place] === origin) continue;
    const current = working.indexOf(origin, place);
    operations.push([PdfCommandType.movePage, current, place]);
    working.splice(place, 0, ...working.splice(current, 1));
  }
  for (const [place, { originIndex }] of pages.entries())
    if (originIndex === undefined) operations.push([PdfCommandType.addPage, place]);
  return operations;
}
