import './annotations.ts';
import './textField.ts';
import { PdfApi } from './api.ts';

/** The object `Api` of a script that works on the open PDF file. */
export const makeApi = (): PdfApi => new PdfApi();
