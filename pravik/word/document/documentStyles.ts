import { historydescription_Document_ChangeTheme } from '../../common/base/codes/historyDescriptions.ts';
import {
  historyitem_Paragraph_PStyle,
  historyitem_recalctype_FromStart,
} from '../../common/base/codes/historyItems.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CNumbering } from '../numbering/CNumbering.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { HeaderFooterContent } from '../sections/sectionServices.ts';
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

  /** The text of the document with its headers, footers and notes. */
  getAllTexts(): HeaderFooterContent[] {
    const notes = [...this.GetFootnotesList(), ...this.GetEndnotesList()];
    return [this, ...this.SectionsInfo.GetAllHdrFtrs().map(({ Content }) => Content), ...notes];
  },

  /** The theme of what is shown. */
  getShownTheme(): CTheme {
    return this.Get_Theme();
  },

  /** Changes the theme of what is shown, as one step to undo. */
  changeTheme(change: (theme: CTheme) => void): void {
    const theme = this.getShownTheme();
    theme.presentation = this;
    this.changeDrawings(historydescription_Document_ChangeTheme, () => change(theme));
  },

  /** Every text, table and drawing may take something from the theme. */
  onThemeChanged(): void {
    for (const text of this.getAllTexts()) {
      for (const paragraph of text.GetAllParagraphs({ All: true }, [])) {
        paragraph.Recalc_CompiledPr();
        paragraph.Recalc_RunsCompiledPr();
      }
      for (const table of text.GetAllTables({ All: true }, [])) table.Recalc_CompiledPr2();
      for (const { GraphicObj } of text.GetAllDrawingObjects([])) GraphicObj?.handleUpdateTheme();
    }
    History.RecalcData_Add({ Type: historyitem_recalctype_FromStart });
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
