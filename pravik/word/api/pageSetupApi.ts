/*
 * Reads and changes the page and column settings of the section that holds the cursor. The setters
 * pass a function to changeSection, which runs it inside a document edit and then fits the zoom
 * again if need be. Without a section the setters do nothing and the getters answer null.
 */
import { c_oKwePageOrientation } from '../../common/base/codes/documentProperties.ts';
import { historydescription_Document_SetSectionProps } from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CDocumentColumnsProps } from '../sections/CDocumentColumnsProps.ts';
import { CDocumentSectionProps } from '../sections/CDocumentSectionProps.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** Sizes that differ by less are the same, in millimetres. */
const sameSize = 0.5;

/** Pages and columns of the section with the cursor. Lengths are millimetres. */
export const pageSetupApi = methodsOf<kwe_docs_api>()({
  getCurrentSection(): SectPr | null {
    return this.logicDocument?.GetCurrentSectPr() ?? null;
  },

  changeSection(change: (section: SectPr) => void): void {
    const section = this.getCurrentSection();
    if (!section) return;
    this.logicDocument?.edit(historydescription_Document_SetSectionProps, () => change(section));
    // The zoom that fits a page depends on its width, which the change may have altered, so this
    // follows the edit.
    if (this.WordControl.isFitToWidth) this.zoomFitToWidth();
  },

  kwe_GetSectionProps(): CDocumentSectionProps | null {
    const section = this.getCurrentSection();
    return section && new CDocumentSectionProps(section, this.logicDocument);
  },

  kwe_GetColumnsProps(): CDocumentColumnsProps | null {
    const section = this.getCurrentSection();
    const columns = new CDocumentColumnsProps();
    if (section) columns.fromSectPr(section);
    return section && columns;
  },

  change_PageOrient(isPortrait: boolean): void {
    const { PagePortrait, PageLandscape } = c_oKwePageOrientation;
    this.changeSection((section) => section.SetOrientation(isPortrait ? PagePortrait : PageLandscape, true));
  },

  /** Takes the size of an upright page; a page that lies on its side stays so. */
  change_DocSize(width: number, height: number): void {
    this.changeSection((section) => {
      const isUpright = section.GetOrientation() === c_oKwePageOrientation.PagePortrait;
      // For 210 by 297 a page on its side gets 297 by 210, so its orientation survives.
      const [w, h] = isUpright ? [width, height] : [height, width];
      // One side that is off by more than the tolerance is enough: 209.9 for 210 changes nothing,
      // 216 for 210 sets both sides.
      if (Math.abs(section.GetPageWidth() - w) > sameSize || Math.abs(section.GetPageHeight() - h) > sameSize)
        section.SetPageSize(w, h);
    });
  },

  change_PageMargins(left: number, top: number, right: number, bottom: number): void {
    this.changeSection((section) => section.SetPageMargins(left, top, right, bottom));
  },

  change_Columns(count: number): void {
    this.changeSection((section) => {
      // Columns of unequal width give way to equal ones, whatever the section had before.
      section.Set_Columns_EqualWidth(true);
      section.Set_Columns_Num(count);
    });
  },
});
