export { kwe_pdf_api } from './kwe_pdf_api.ts';
