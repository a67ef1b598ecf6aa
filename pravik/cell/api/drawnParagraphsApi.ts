import { methodsOf } from '../../common/base/methods.ts';
import { schemeSample } from '../../word/api/formatting/listsApi.ts';
import { drawTextSample } from '../../word/api/formatting/paragraphFormattingApi.ts';
import type { kwe_CParagraphProperty, kwe_CTextProp } from '../../word/interface/paragraphRecords.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** The paragraphs of drawings on a sheet, as the dialogs of paragraphs and lists know those of documents. */
export const drawnParagraphsApi = methodsOf<kwe_spreadsheet_api>()({
  /** The formatting of the text with the cursor, or of all that the selected drawings say; null where cells are selected. */
  get_TextProps(): kwe_CTextProp | null {
    return this.drawnTexts?.getFormatting() ?? null;
  },
  paraApply(record: kwe_CParagraphProperty): void {
    this.drawnTexts?.layer.controller.applyParagraphProps(record);
  },
  SetDrawImagePlaceParagraph(elementId: string, record: kwe_CParagraphProperty): void {
    drawTextSample(elementId, record, this.get_TextProps());
  },
  kwe_getSchemeSample(scheme: number): string {
    return schemeSample(scheme);
  },
});
