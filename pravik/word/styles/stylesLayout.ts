import {
  historyitem_Paragraph_PStyle,
  historyitem_Styles_Add,
  historyitem_Styles_ChangeDefaultParaPr,
  historyitem_Styles_ChangeDefaultTextPr,
  historyitem_Styles_Remove,
} from '../../common/base/codes/historyItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CNumbering } from '../numbering/CNumbering.ts';
import type { CStyles } from './CStyles.ts';
import { currentStyledDocument, type StyledDocument, type StyledParagraph } from './documentLinks.ts';

/** What the sheet is told of a change: for a style that comes or goes, its id too. */
interface SheetChange {
  readonly Type: number;
  readonly Id?: string;
}

function compileAnew(paragraphs: readonly StyledParagraph[]): void {
  for (const paragraph of paragraphs) {
    paragraph.Recalc_CompiledPr();
    paragraph.Recalc_RunsCompiledPr();
  }
}

/** Everything is formatted by the default style; other styles format their own paragraphs, and those of their heirs. */
const paragraphsOf = (styles: CStyles, document: StyledDocument, styleId: string): readonly StyledParagraph[] =>
  styleId === styles.Default.Paragraph
    ? document.getParagraphsOfAllTexts({ All: true })
    : document.GetAllParagraphsByStyle(styles.private_GetAllBasedStylesId(styleId));

/** What all text starts from. */
const ofDefaults: readonly number[] = [historyitem_Styles_ChangeDefaultParaPr, historyitem_Styles_ChangeDefaultTextPr];

/** What changes of the sheet mean for the paragraphs of the document. */
export const stylesLayout = methodsOf<CStyles>()({
  Refresh_RecalcData(change: SheetChange): void {
    if (change.Type === historyitem_Styles_Add || change.Type === historyitem_Styles_Remove) {
      this.Refresh_RecalcData2(change.Id);
      this.Update_Interface(change.Id ?? '');
    } else if (ofDefaults.includes(change.Type)) {
      const document = currentStyledDocument();
      if (document?.IsDocumentEditor()) compileAnew(document.getParagraphsOfAllTexts({ All: true }));
    }
  },

  Refresh_RecalcData2(styleId?: string): void {
    const document = currentStyledDocument();
    if (!styleId || !document) return;
    for (const paragraph of paragraphsOf(this, document, styleId))
      paragraph.Refresh_RecalcData({ Type: historyitem_Paragraph_PStyle });
  },

  /** Called when the changes of co-authors are in. */
  Process_EndLoad(linkData: { UpdateStyleId?: string }): void {
    const document = currentStyledDocument();
    if (linkData.UpdateStyleId && document) compileAnew(paragraphsOf(this, document, linkData.UpdateStyleId));
  },

  /** Called once the document has been read. */
  OnEndDocumentLoad(document: StyledDocument): void {
    this.LogicDocument = document;
    this.UpdateDefaultStyleLinks();
    this.OnChangeDefaultTextPr();
  },

  /**
   * In files a style may name its list alone: the level there then learns that it numbers the style. Where a level names
   * the style, that one counts, whatever the style says.
   */
  Check_StyleNumberingOnLoad(numbering: CNumbering): void {
    for (const [styleId, style] of Object.entries(this.Style)) {
      const { NumId, Lvl = 0 } = style.ParaPr.NumPr ?? {};
      const num = NumId ? numbering.GetNum(NumId) : null;
      const level = num?.GetLvl(Lvl);
      const named = num && level?.GetPStyle() !== styleId ? num.FindLvlByStyle(styleId) : -1;
      if (named >= 0) {
        style.ParaPr.NumPr = new NumPr(NumId, named);
        continue;
      }
      if (!num || !level || level.GetPStyle()) continue;
      const linked = level.Copy();
      linked.SetPStyle(styleId);
      num.SetLvl(linked, Lvl);
    }
  },
});
