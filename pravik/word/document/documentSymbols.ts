import {
  historydescription_Document_AddSymbol,
  historydescription_Document_AddTextWithProperties,
} from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CRFonts } from '../properties/CRFonts.ts';
import { CreateNonBreakingHyphen } from '../run/elements/CRunText.ts';
import type { CDocument } from './CDocument.ts';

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
    const codes = Array.from(symbol, (sign) => sign.codePointAt(0)!);
    return this.edit(historydescription_Document_AddSymbol, () => {
      if (this.IsSelectionUse()) this.onTarget('Remove', 1, false, true, true);
      const current = this.GetCurrentParagraph(true)?.getCurrentRun();
      // Equations have one font.
      if (!font || !current || current.IsMathRun()) {
        this.onTarget('EnterText', codes);
        return;
      }
      const before = current.Pr.RFonts.Copy();
      const fonts = new CRFonts();
      fonts.SetAll(font);
      const run = current.Content.length === 0 ? current : current.private_SplitRunInCurPos();
      run?.Set_RFonts(fonts);
      run?.SetThisElementCurrentInParagraph();
      this.onTarget('EnterText', codes);
      const next = this.GetCurrentParagraph(true)?.getCurrentRun()?.private_SplitRunInCurPos();
      next?.Set_RFonts(before);
      next?.SetThisElementCurrentInParagraph();
    });
  },
});
