import { methodsOf } from '../../common/base/methods.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';
import { CPDFPage } from '../model/CPDFPage.ts';

/** What every drawing on the pages of a PDF file knows. */
export const pdfDrawing = methodsOf<CGraphicObjectBase>()({
  GetDocument(): CPDFDoc | null {
    const { slide } = this.getParentObjects();
    return slide instanceof CPDFPage ? (slide.presentation as CPDFDoc | null) : null;
  },
  /** The place of its page. */
  GetPage(): number {
    return this.pageIndex ?? 0;
  },
});
