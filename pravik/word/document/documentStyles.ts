import { historyitem_Paragraph_PStyle } from '../../common/base/codes/historyItems.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CNumbering } from '../numbering/CNumbering.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocument } from './CDocument.ts';

/** What the styles and lists of the document ask of it. */
export const documentStyles = methodsOf<CDocument>()({
  GetNumbering(): CNumbering {
    return this.Numbering;
  },
  GetTheme(): CTheme {
    return this.Get_Theme();
  },
  GetColorMap(): ClrMap | null {
    return this.Get_ColorMap();
  },

  GetAllParagraphsByStyle(styleIds: readonly string[]): Paragraph[] {
    return this.GetAllParagraphs({ All: true, Style: true, StylesId: styleIds });
  },

  /** Paragraphs of these styles are compiled anew, and laid out with the next layout. */
  Add_ChangedStyle(styleIds: string | readonly string[]): void {
    for (const paragraph of this.GetAllParagraphsByStyle([styleIds].flat()))
      paragraph.Refresh_RecalcData({ Type: historyitem_Paragraph_PStyle });
  },

  TurnOffHistory(): void {
    History.TurnOff();
  },
  TurnOnHistory(): void {
    History.TurnOn();
  },
});
