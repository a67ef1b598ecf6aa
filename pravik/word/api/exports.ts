// What pages find of the editor of text documents.

export {
  c_oKweFileType,
  c_oKwePrintType,
  kwe_CAdjustPrint,
  kwe_CDownloadOptions,
} from '../../common/api/downloadOptions.ts';
export {
  CombFormWidthRule,
  ComplexFormType,
  c_oKwePictureFormScaleFlag,
  TextFormFormatType,
} from '../../common/base/codes/binary/documentControls.ts';
export * from '../interface/exports.ts';
export { kwe_docs_api } from './kwe_docs_api.ts';
