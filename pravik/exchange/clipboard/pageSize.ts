import { c_oKwePageOrientation } from '../../common/base/codes/binary/documentProperties.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import { SectionPageMargins, SectionPageSize } from '../../word/sections/pageRecords.ts';

// The room for text on a page of the usual size. It lies as the pages of the document do.

const isUpright = (document: CDocument | null): boolean =>
  !document || document.SectPr.GetOrientation() === c_oKwePageOrientation.PagePortrait;

function room(isWidth: boolean): number {
  const { W, H } = new SectionPageSize();
  const { Left, Right, Top, Bottom } = new SectionPageMargins();
  return isWidth ? W - Left - Right : H - Top - Bottom;
}

export const getPageWidth = (document: CDocument | null = null): number => room(isUpright(document));
export const getPageHeight = (document: CDocument | null = null): number => room(!isUpright(document));
