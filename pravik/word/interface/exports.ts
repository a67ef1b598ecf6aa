// The records in which the interface gets and gives the formatting of text, links and content controls.

export { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';
export { CContentControlPr } from '../controls/CContentControlPr.ts';
export { CTableOfContentsPr } from '../references/CTableOfContentsPr.ts';
export { CKweFootnotePr } from './CKweFootnotePr.ts';
export { CKweTextToTableProperties } from './CKweTextToTableProperties.ts';
export {
  CBorders,
  kwe_CParagraphInd,
  kwe_CParagraphProperty,
  kwe_CParagraphSpacing,
  kwe_CTextBorder,
  kwe_CTextProp,
} from './paragraphRecords.ts';
export { RangePermProp } from './RangePermProp.ts';
export { CBackground, CMargins, CTableProp, CTablePropLook } from './tableRecords.ts';
export { kwe_CTextFontFamily, kwe_CTextPr } from './textRecords.ts';
