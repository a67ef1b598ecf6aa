// What the word-processing model offers to code above it, to pages, plug-ins and scripts.

export {
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_THROUGH,
  WRAPPING_TYPE_TIGHT,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '../common/base/codes/binary/documentDrawings.ts';
export * from '../common/base/codes/fieldTypes.ts';
export { CDocumentBorder } from '../common/formatting/CDocumentBorder.ts';
export { BLACK_COLOR, CDocumentColor, CDocumentColorA, WHITE_COLOR } from '../common/formatting/CDocumentColor.ts';
export { CDocumentShd } from '../common/formatting/CDocumentShd.ts';
export * from '../common/formatting/defaults.ts';
export { MathPr } from '../common/formatting/MathPr.ts';
export {
  convertFromKweTypeToPresentation,
  IsPrNumberingSameType,
} from '../common/formatting/paragraph/autoNumbering.ts';
export { CCalculatedFrame } from '../common/formatting/paragraph/CCalculatedFrame.ts';
export { CFramePr } from '../common/formatting/paragraph/CFramePr.ts';
export { CParaInd } from '../common/formatting/paragraph/CParaInd.ts';
export { CParaPr } from '../common/formatting/paragraph/CParaPr.ts';
export { CParaTab, CParaTabs } from '../common/formatting/paragraph/CParaTabs.ts';
export { CPresentationBullet } from '../common/formatting/paragraph/CPresentationBullet.ts';
export { NumPr } from '../common/formatting/paragraph/NumPr.ts';
export { ParaSpacing } from '../common/formatting/paragraph/ParaSpacing.ts';
export { ReviewInfo } from '../common/formatting/ReviewInfo.ts';
export { FromXml_ST_Shd, ToXml_ST_Shd } from '../common/formatting/shadingNames.ts';
export { CTableCellPr } from '../common/formatting/table/CTableCellPr.ts';
export { CTableLook } from '../common/formatting/table/CTableLook.ts';
export { CTableMeasurement } from '../common/formatting/table/CTableMeasurement.ts';
export { CTablePr } from '../common/formatting/table/CTablePr.ts';
export { CTableRowHeight } from '../common/formatting/table/CTableRowHeight.ts';
export { CTableRowPr } from '../common/formatting/table/CTableRowPr.ts';
export { CFontCalculator } from '../common/formatting/text/CFontCalculator.ts';
export { CLang } from '../common/formatting/text/CLang.ts';
export { CRFonts } from '../common/formatting/text/CRFonts.ts';
export { CTextMetrics } from '../common/formatting/text/CTextMetrics.ts';
export { CTextPr } from '../common/formatting/text/CTextPr.ts';
export { FontSize_IncreaseDecreaseValue } from '../common/formatting/text/fontSizeSteps.ts';
export { GetFontSlotByTextPr } from '../common/formatting/text/GetFontSlotByTextPr.ts';
export { NumBidiDraw } from '../common/formatting/text/labelText.ts';
export { ParaTextPr } from '../common/formatting/text/ParaTextPr.ts';
export { CBookmarksManager } from './annotations/CBookmarksManager.ts';
export { CComment } from './annotations/CComment.ts';
export { CCommentData } from './annotations/CCommentData.ts';
export { CComments } from './annotations/CComments.ts';
export { CParagraphBookmark } from './annotations/CParagraphBookmark.ts';
export { ParaComment } from './annotations/ParaComment.ts';
export { ParagraphPermEnd, ParagraphPermStart } from './annotations/permissionMarks.ts';
export { ComparisonOptions } from './compare/ComparisonOptions.ts';
export { CBlockLevelSdt } from './controls/CBlockLevelSdt.ts';
export { CInlineLevelSdt } from './controls/CInlineLevelSdt.ts';
export { CSdtPr } from './controls/CSdtPr.ts';
export { CSdtCheckBoxPr, CSdtComboBoxPr, CSdtDatePickerPr, CSdtListItem } from './controls/sdtRecords.ts';
export { CSelectedElementsInfo } from './document/CSelectedElementsInfo.ts';
export { CAnchorPosition } from './drawing/CAnchorPosition.ts';
export { CFlowParagraph, CFlowTable } from './drawing/CFlowBase.ts';
export { CParagraphLayout } from './drawing/CParagraphLayout.ts';
export { CPolygonPoint, CWrapPolygon } from './drawing/CWrapPolygon.ts';
export { ParaDrawing } from './drawing/ParaDrawing.ts';
export { TrackNewPointWrapPolygon, TrackPointWrapPointWrapPolygon } from './drawing/wrapPolygonTracks.ts';
export { CComplexField } from './fields/CComplexField.ts';
export { CFieldInstructionParser } from './fields/CFieldInstructionParser.ts';
export { FFData } from './fields/FFData.ts';
export { CFormulaParser } from './fields/formulas/CFormulaParser.ts';
export { GeneralToNumFormat } from './fields/instructions/generalSwitches.ts';
export { getRefInstruction } from './fields/instructions/referenceInstructions.ts';
export { ParaFieldChar, ParaInstrText } from './fields/ParaFieldChar.ts';
export { ParaHyperlink } from './fields/ParaHyperlink.ts';
export { CTextFormFormat } from './forms/CTextFormFormat.ts';
export { registerForm, unregisterForm } from './forms/formChanges.ts';
export { createFormFrame } from './forms/formFrame.ts';
export { CSdtComplexFormPr, CSdtFormPr, CSdtPictureFormPr, CSdtTextFormPr } from './forms/formRecords.ts';
export { CHeaderFooter } from './headers-footers/CHeaderFooter.ts';
export { SectionPageNumInfo } from './headers-footers/SectionPageNumInfo.ts';
export { CDocumentFootnotesRangeEngine } from './notes/CDocumentFootnotesRangeEngine.ts';
export { CFootEndnote } from './notes/CFootEndnote.ts';
export { CAbstractNum } from './numbering/CAbstractNum.ts';
export { CLvlOverride } from './numbering/CLvlOverride.ts';
export { CNum } from './numbering/CNum.ts';
export { CNumbering } from './numbering/CNumbering.ts';
export { CNumberingLvl, IsBulletedNumbering, IsNumberedNumbering } from './numbering/CNumberingLvl.ts';
export { CNumberingLvlLegacy } from './numbering/CNumberingLvlLegacy.ts';
export { GetNumberingSymbolsByFormat } from './numbering/formats/formatSymbols.ts';
export { Numbering_Number_To_Alpha, Numbering_Number_To_Roman } from './numbering/formats/numerals.ts';
export { CKweNumberingLvlText } from './numbering/interfaceRecords.ts';
export { CNumberingLvlTextNum, CNumberingLvlTextString } from './numbering/levelText.ts';
export { GetNumberingObjectByDeprecatedTypes, GetNumberingSymbols } from './numbering/listDescriptions.ts';
export { CParagraphRunElements } from './paragraph/CParagraphRunElements.ts';
export { CParagraphContentPos } from './paragraph/caret/CParagraphContentPos.ts';
export { ParagraphPositionCalculator } from './paragraph/caret/ParagraphPositionCalculator.ts';
export { ParagraphSearchPositionXY } from './paragraph/caret/ParagraphSearchPositionXY.ts';
export { Paragraph } from './paragraph/Paragraph.ts';
export { ParagraphStatePool } from './paragraph/ParagraphStatePool.ts';
export { CParagraphSearchPos } from './paragraph/search/CParagraphSearchPos.ts';
export { CParagraphSpellChecker } from './paragraph/spelling/CParagraphSpellChecker.ts';
export { SpellMarkEnd, SpellMarkStart } from './paragraph/spelling/SpellMark.ts';
export { CParagraphRevisionsChangesChecker } from './review/CParagraphRevisionsChangesChecker.ts';
export { CRevisionsChange } from './review/CRevisionsChange.ts';
export { CParaRevisionMove, CRunRevisionMove } from './review/moveMarks.ts';
export { CRunBreak } from './run/elements/CRunBreak.ts';
export { CRunPageNum, CRunPagesCount } from './run/elements/CRunPageNum.ts';
export { CRunParagraphMark } from './run/elements/CRunParagraphMark.ts';
export { CRunSpace } from './run/elements/CRunSpace.ts';
export { CRunTab } from './run/elements/CRunTab.ts';
export { CRunText } from './run/elements/CRunText.ts';
export { ParaRun } from './run/ParaRun.ts';
export { CompareDocumentPositions } from './sections/CompareDocumentPositions.ts';
export { DocumentSections } from './sections/DocumentSections.ts';
export { FootnotePr } from './sections/FootnotePr.ts';
export {
  SectionLnNumType,
  SectionPageBorders,
  SectionPageMargins,
  SectionPageNumType,
  SectionPageSize,
} from './sections/pageRecords.ts';
export { SectionColumn, SectionColumns } from './sections/SectionColumns.ts';
export { SectPr } from './sections/SectPr.ts';
export { getDefaultStyleName, getDefaultStyleObject } from './styles/builtInStyles.ts';
export { CreateThemeUnifill } from './styles/CreateThemeUnifill.ts';
export { CStyle } from './styles/CStyle.ts';
export { CStyles } from './styles/CStyles.ts';
export { CTableStylePr, g_oDocumentDefaultTableStylePr } from './styles/CTableStylePr.ts';
export { DisplayStyleCalculator } from './styles/DisplayStyleCalculator.ts';
export { kwe_CStyle } from './styles/kwe_CStyle.ts';
export { CTable } from './table/CTable.ts';
export { CTableRow } from './table/CTableRow.ts';
export { CTableCell } from './table/cell/CTableCell.ts';
export {
  table_Selection_Border,
  table_Selection_Cell,
  table_Selection_Common,
  table_Selection_Text,
} from './table/tableSelection.ts';
export { CSelectedContent } from './transfer/CSelectedContent.ts';
export { CSelectedElement } from './transfer/CSelectedElement.ts';
