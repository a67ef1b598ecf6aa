import {
  historydescription_Document_AddSymbol,
  historydescription_Document_AddTextWithProperties,
} from '../../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { CreateNonBreakingHyphen } from '../../run/elements/CRunText.ts';
import type { CDocument } from '../CDocument.ts';
import { CAddTextSettings } from './CAddTextSettings.ts';

/** Symbols that people choose from a table. */
export const documentSymbols = methodsOf<CDocument>()({
  /** Puts a sign at the cursor that no key types. */
  AddSpecialSymbol({ NonBreakingHyphen }: { readonly NonBreakingHyphen?: boolean }): boolean {
    if (NonBreakingHyphen !== true) return false;
    return this.edit(historydescription_Document_AddTextWithProperties, () => {
      if (this.IsSelectionUse()) this.onTarget('Remove', 1, false, true, true);
      this.onTarget('AddToParagraph', CreateNonBreakingHyphen());
    });
  },

  /** Puts a symbol at the cursor. What is typed behind one with a font of its own has the font from before. */
  AddSymbol(symbol: string, font?: string): boolean {
    if (!symbol) return false;
    if (this.drawingsController?.hasDrawings()) this.drawingsController.startEditTextCurrentShape();
    const settings = new CAddTextSettings();
    // Equations have one font.
    if (font && !this.GetCurrentParagraph(true)?.getCurrentRun()?.IsMathRun()) {
      const textPr = new CTextPr();
      textPr.RFonts.SetAll(font);
      settings.SetTextPr(textPr);
      settings.MoveCursorOutside(true);
    }
    return this.edit(historydescription_Document_AddSymbol, () => this.putText(symbol, settings));
  },

  /** Puts text at the cursor that has more formatting than what is there. */
  AddTextWithPr(text: string, settings = new CAddTextSettings()): boolean {
    return this.edit(historydescription_Document_AddTextWithProperties, () => this.putText(text, settings));
  },

  putText(text: string, settings: CAddTextSettings): void {
    const codes = Array.from(text, (sign) => sign.codePointAt(0)!);
    const textPr = settings.GetTextPr();
    if (this.IsSelectionUse()) this.onTarget('Remove', 1, false, true, true);
    const current = this.GetCurrentParagraph(true)?.getCurrentRun();
    if (!textPr || !current) {
      this.onTarget('EnterText', codes);
      return;
    }
    const before = current.Pr.Copy();
    const run = current.Content.length === 0 ? current : current.private_SplitRunInCurPos();
    run?.Apply_Pr(textPr);
    run?.SetThisElementCurrentInParagraph();
    this.onTarget('EnterText', codes);
    if (!settings.IsMoveCursorOutside()) return;
    const next = this.GetCurrentParagraph(true)?.getCurrentRun()?.private_SplitRunInCurPos();
    next?.SetPr(before);
    next?.SetThisElementCurrentInParagraph();
  },
});
