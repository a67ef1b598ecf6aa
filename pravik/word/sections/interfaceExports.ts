// What the interface knows of sections: it reaches these under `Kwe`.

export {
  c_oKweEndnotePos,
  c_oKweFootnotePos,
  c_oKweLineNumberRestartType,
  c_oKwePageOrientation,
  c_oKweSectionApplyType,
  c_oKweSectionBreakType,
} from '../../common/base/codes/binary/documentProperties.ts';
export { CDocumentColumnProps, CDocumentColumnsProps } from './CDocumentColumnsProps.ts';
export { CDocumentSectionProps } from './CDocumentSectionProps.ts';
export { SectionLnNumType } from './pageRecords.ts';
