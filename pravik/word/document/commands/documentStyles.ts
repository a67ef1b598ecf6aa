import { styletype_Character, styletype_Paragraph } from '../../../common/base/codes/binary/documentProperties.ts';
import {
  historydescription_Document_AddNewStyle,
  historydescription_Document_ChangeTheme,
  historydescription_Document_RemoveStyle,
} from '../../../common/base/codes/historyDescriptions.ts';
import {
  historyitem_Paragraph_PStyle,
  historyitem_recalctype_FromStart,
} from '../../../common/base/codes/historyItems.ts';
import { editor, History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { ClrMap } from '../../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import { CLang } from '../../../common/formatting/text/CLang.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { drawingOfText, textsOf } from '../../../common/shapes/objects/text/drawingTexts.ts';
import type { CDocumentContentBase } from '../../content/CDocumentContentBase.ts';
import type { CNumbering } from '../../numbering/CNumbering.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { HeaderFooterContent } from '../../sections/sectionServices.ts';
import type { CStyle } from '../../styles/CStyle.ts';
import type { kwe_CStyle } from '../../styles/kwe_CStyle.ts';
import { withoutInherited } from '../../styles/withoutInherited.ts';
import type { CDocument } from '../CDocument.ts';
import type { ParagraphOptions } from '../documentServices.ts';

/** A style as its dialog shows it. Other styles are named. */
export interface StyleSettings {
  readonly name: string;
  readonly basedOn: string;
  /** The style of the next paragraph. */
  readonly next: string;
}

/** What can be done with a style. */
export interface StyleState extends StyleSettings {
  /** Every document has it: it keeps its name, and can only get its first look back. */
  readonly isBuiltIn: boolean;
  readonly isChanged: boolean;
  /** The styles that it can be based on: those that are not based on it. */
  readonly bases: readonly string[];
}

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

  getTextsOfDrawings(): CDocumentContentBase[] {
    const drawings = this.getAllTexts().flatMap((text) => text.GetAllDrawingObjects([]));
    return [...textsOf(drawings.flatMap(({ GraphicObj }) => GraphicObj ?? []))];
  },

  /** Texts in drawings keep their lines through every layout until they are told to look for others. */
  forgetLinesOfDrawings(): void {
    for (const text of this.getTextsOfDrawings()) drawingOfText(text)?.recalcText();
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

  getParagraphsOfAllTexts(options: ParagraphOptions): Paragraph[] {
    return this.getAllTexts().flatMap((text) => text.GetAllParagraphs(options, []));
  },

  GetAllParagraphsByStyle(styleIds: readonly string[]): Paragraph[] {
    return this.getParagraphsOfAllTexts({ Style: true, StylesId: styleIds });
  },

  /** Paragraphs of these styles are compiled anew, and laid out with the next layout. */
  Add_ChangedStyle(styleIds: string | readonly string[]): void {
    const ids = [styleIds].flat();
    // The default style is behind all others, and styles of characters and tables can be anywhere.
    const isAnywhere = (id: string): boolean =>
      id === this.Styles?.GetDefaultParagraph() || this.Styles?.Get(id)?.Type !== styletype_Paragraph;
    const paragraphs = ids.some(isAnywhere)
      ? this.getParagraphsOfAllTexts({ All: true })
      : this.GetAllParagraphsByStyle(ids);
    for (const paragraph of paragraphs) paragraph.Refresh_RecalcData({ Type: historyitem_Paragraph_PStyle });
    this.UpdateStylePanel();
  },

  // Styles that people make and change

  getStyleByName(name: string): CStyle | null {
    return this.Styles?.Get(this.Styles.GetStyleIdByName(name)) ?? null;
  },

  getStyleState(name: string): StyleState | null {
    const { Styles: styles } = this;
    const style = this.getStyleByName(name);
    if (!styles || !style) return null;
    const heirs = new Set(styles.private_GetAllBasedStylesId(style.Id));
    const bases = Object.values(styles.Style).filter(({ Id, Type }) => Type === style.Type && !heirs.has(Id));
    return {
      name,
      basedOn: styles.Get(style.BasedOn)?.GetName() ?? '',
      next: styles.Get(style.Next)?.GetName() ?? '',
      isBuiltIn: styles.Is_StyleDefaultOOXML(name) || style.Id === styles.GetDefaultParagraph(),
      isChanged: styles.Is_DefaultStyleChanged(name),
      bases: bases.flatMap((one) => one.GetName() ?? []),
    };
  },

  /** Makes a style as it is described, and gives it to what is selected. */
  Add_NewStyle(source: kwe_CStyle): void {
    const { Styles: styles } = this;
    const name = source.get_Name();
    if (!styles || !name) return;
    const link = source.get_Link();
    if (link && !link.get_Name()) link.put_Name(`${name} Char`);
    this.edit(historydescription_Document_AddNewStyle, () => {
      styles.Create_StyleFromInterface(source);
      this.onTarget('SetParagraphStyle', name);
      this.leaveLookToStyle(source.get_TextPr());
    });
  },

  /** A built-in style gets its first look back, any other one goes; but for that of text that has none of its own. */
  Remove_Style(name: string): void {
    const style = this.getStyleByName(name);
    const state = this.getStyleState(name);
    if (style && state && (state.isChanged || !state.isBuiltIn))
      this.edit(historydescription_Document_RemoveStyle, () => this.Styles!.Remove_StyleFromInterface(style.Id));
  },

  ChangeStyle(known: string, { name, basedOn, next }: StyleSettings): void {
    const { Styles: styles } = this;
    const style = this.getStyleByName(known);
    if (!styles || !style) return;
    const base = styles.GetStyleIdByName(basedOn);
    const isFree = name !== '' && !styles.GetStyleIdByName(name) && !styles.Is_StyleDefaultOOXML(known);
    this.edit(historydescription_Document_AddNewStyle, () => {
      if (isFree) {
        const link = styles.Get(style.Link);
        if (link?.GetName() === `${known} Char`) link.Set_Name(`${name} Char`);
        style.Set_Name(name);
        for (const field of this.getAllFields()) field.renameStyle(known, name);
      }
      if (base !== (style.BasedOn ?? null) && (!base || !styles.private_GetAllBasedStylesId(style.Id).includes(base)))
        style.Set_BasedOn(base);
      const following = styles.GetStyleIdByName(next);
      if (following !== (style.Next ?? null)) style.Set_Next(following);
      styles.Update_Interface(style.Id);
    });
  },

  /** Gives a style the look of the selected text, which has that style from then on. */
  UpdateStyleBySelection(name: string): void {
    const { Styles: styles } = this;
    const style = this.getStyleByName(name);
    const [paragraph] = this.getSelectedParagraphs();
    if (!styles || !style || !paragraph) return;
    // One word in italics makes no style of italics.
    const source = paragraph.GetStyleFromFormatting(paragraph.getCommonDirectTextPr());
    const isDefault = style.Id === styles.GetDefaultParagraph();
    const own = paragraph.Pr.PStyle ?? styles.GetDefaultParagraph();
    const isOwn = own === style.Id;
    const { TextPr, ParaPr } = isOwn
      ? { TextPr: style.TextPr.Copy(), ParaPr: style.ParaPr.Copy() }
      : styles.Get_Pr(own, styletype_Paragraph);
    TextPr.Merge(source.get_TextPr());
    ParaPr.Merge(source.get_ParaPr());
    // A heading that looks like other text is a heading still.
    if (!isOwn) ParaPr.OutlineLvl = source.get_ParaPr().OutlineLvl ?? style.ParaPr.OutlineLvl;
    // Nobody wants all text in a list.
    if (isDefault) Object.assign(ParaPr, { NumPr: style.ParaPr.NumPr, Ind: style.ParaPr.Ind.Copy() });
    // The numbers of the style can begin anew in some paragraphs: that is nothing of its look.
    const begun = this.getFormattedParagraphs().flatMap((one) => {
      const { NumPr } = one.Pr;
      return NumPr && one.isNumberedBy(style.Id, NumPr) ? [{ one, NumPr }] : [];
    });
    if (begun.some(({ one }) => one === paragraph)) ParaPr.NumPr = style.ParaPr.NumPr;
    const base = isOwn ? null : styles.Get_Pr(style.BasedOn, styletype_Paragraph);
    this.edit(historydescription_Document_AddNewStyle, () => {
      styles.formatStyle(
        style,
        base ? withoutInherited(TextPr, base.TextPr) : TextPr,
        base ? withoutInherited(ParaPr, base.ParaPr) : ParaPr,
      );
      if (!isDefault) this.onTarget('SetParagraphStyle', name);
      for (const { one, NumPr } of begun) one.SetNumPr(NumPr.NumId, one.GetNumPr()?.Lvl);
      this.leaveLookToStyle(source.get_TextPr());
      styles.Update_Interface(style.Id);
    });
  },

  /** Whatever was formatted by hand as its style is now follows the style from then on. */
  leaveLookToStyle(look: CTextPr): void {
    for (const paragraph of this.getFormattedParagraphs())
      paragraph.CheckRunContent((run) => {
        const { RStyle } = run.Pr;
        const given = look.Copy();
        Object.assign(given, { HighlightColor: undefined, Lang: new CLang(), RStyle: undefined });
        // What the style of its characters says would come forth.
        const marked = RStyle && this.Styles?.Get_Pr(RStyle, styletype_Character).TextPr;
        if (marked) {
          given.Merge(marked);
          given.DropGiven(marked);
        }
        const own = run.Pr.Copy();
        own.DropGiven(given);
        if (own.Is_Equal(run.Pr)) return false;
        run.SetPr(own);
        // The number of a list line looks as its mark.
        if (run.IsParaEndRun()) paragraph.TextPr.Set_Value(own.Copy());
        return false;
      });
  },

  /** The lists of styles, and of those of tables, show what there is now. */
  UpdateStylePanel(): void {
    if (this.Styles && this.DrawingDocument)
      this.frames.delayRun(this.Styles, () => {
        editor?.sendEvent('kwe_onStylesChanged');
        editor?.sendEvent('kwe_onInitTableTemplates');
      });
  },

  TurnOffHistory(): void {
    History.TurnOff();
  },
  TurnOnHistory(): void {
    History.TurnOn();
  },
});
