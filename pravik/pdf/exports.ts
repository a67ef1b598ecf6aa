// What the namespace of PDF files offers.

export {
  ACTIONS_TYPES,
  ALIGN_TYPE,
  APPEARANCE_TYPES,
  FORMS_TRIGGERS_TYPES,
  LINE_END_TYPE,
  private_GetIntAlign,
} from '../common/base/codes/pdf.ts';
export { PdfCommandType as CommandType } from '../common/base/codes/pdfChanges.ts';

export { CPdfAnnot } from './annotations/CPdfAnnot.ts';
export { getFigureSize } from './annotations/getFigureSize.ts';
export * from './drawings/kinds.ts';
export { CBaseField } from './fields/CBaseField.ts';
export { CPDFDoc } from './model/CPDFDoc.ts';
export { CPDFPage } from './model/CPDFPage.ts';
export { CHtmlPage } from './save/CHtmlPage.ts';
export { generateOperations } from './save/generateOperations.ts';
