/*
 * Builds the way by which a script reaches a PDF: from Api to the document, and from there to its
 * fields and annotations, each in a wrapper that fits its kind. The document's methods ask pdfOf()
 * at the time of the call and keep no state of their own, so each call hands out new wrappers.
 */
import { text } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import type { CPdfAnnot } from '../annotations/CPdfAnnot.ts';
import type { CBaseField } from '../fields/CBaseField.ts';
import {
  ApiBaseAnnotation,
  ApiBaseField,
  ApiCircleAnnotation,
  ApiPdfDocument,
  ApiPolygonAnnotation,
  ApiTextField,
  pdfOf,
} from './frame.ts';

/** What scripts of PDF files begin with. */
export class PdfApi extends Wrapper {}

const fieldWrapper = (field: CBaseField): ApiBaseField =>
  field.kind === 'text' ? new ApiTextField(field) : new ApiBaseField(field);
/**
 * An annotation without a record, or of another kind, still gets the base wrapper, so the list has
 * one entry for each annotation.
 */
function annotWrapper(annot: CPdfAnnot): ApiBaseAnnotation {
  const { kind } = annot.record ?? {};
  if (kind === 'polygon') return new ApiPolygonAnnotation(annot);
  return kind === 'circle' ? new ApiCircleAnnotation(annot) : new ApiBaseAnnotation(annot);
}

const document = methodFor<ApiPdfDocument>();
addWrapperMethods('ApiDocument', ApiPdfDocument, 'document', {
  GetAllFields: document([], () => pdfOf().fields.map(fieldWrapper)),
  /** The field of a name; null where there is none. */
  GetField: document([text()], (_document, name) => {
    // Several widgets can share a name; the first one stands for the field.
    const [field] = pdfOf().GetAllWidgets(name);
    return field ? fieldWrapper(field) : null;
  }),
  GetAllAnnots: document([], () => pdfOf().annots.map(annotWrapper)),
});

const api = methodFor<PdfApi>();
addWrapperMethods('Api', PdfApi, 'api', { GetDocument: api([], () => new ApiPdfDocument()) });
