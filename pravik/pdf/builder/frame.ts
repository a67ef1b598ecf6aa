import { editor } from '../../common/base/globals.ts';
import { Wrapper } from '../../common/builder/wrapper.ts';
import type { CPdfAnnot } from '../annotations/CPdfAnnot.ts';
import type { CBaseField } from '../fields/CBaseField.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';
import { updateRect } from './updateRect.ts';

// The classes that scripts know a PDF file by.

/** The editor of PDF files, as scripts need it. */
interface PdfEditor {
  readonly pdf: CPDFDoc | null;
}

export function pdfOf(): CPDFDoc {
  const { pdf } = (editor ?? {}) as Partial<PdfEditor>;
  if (!pdf) throw new Error('No PDF file is open');
  return pdf;
}

export class ApiPdfDocument extends Wrapper {}

export class ApiBaseField extends Wrapper {
  constructor(readonly Field: CBaseField) {
    super();
  }
}
/** A field that takes text: its format is that of other programs, too. */
export class ApiTextField extends ApiBaseField {}

export class ApiBaseAnnotation extends Wrapper {
  constructor(readonly Annot: CPdfAnnot) {
    super();
  }
}
export class ApiCircleAnnotation extends ApiBaseAnnotation {
  /** Fits the rectangle to the ellipse that is drawn in it, and gives it in the list. Only the end is to be undone. */
  private_UpdateRect(rect: number[] = [...this.Annot.GetRect()]): void {
    updateRect(this.Annot, rect);
  }
}
export class ApiPolygonAnnotation extends ApiBaseAnnotation {}
