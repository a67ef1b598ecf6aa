import { styletype_Character } from '../../common/base/codes/binary/documentProperties.ts';
import { para_InlineLevelSdt, para_Space, para_Text, para_TextPr } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CompiledPair } from '../../common/formatting/CompiledPair.ts';
import type { CLang } from '../../common/formatting/text/CLang.ts';
import { CRFonts } from '../../common/formatting/text/CRFonts.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';
import type { Paragraph } from './Paragraph.ts';

/** The run with the first words, also of a control that is filled in. Links have a look of their own. */
function firstWords(items: readonly CParagraphContentBase[]): ParaRun | undefined {
  for (const item of items) {
    if (item.IsRun() && item.Content.some((element) => element.IsText())) return item;
    const control = item.Type === para_InlineLevelSdt ? (item as CInlineLevelSdt) : null;
    const found = control && !control.IsPlaceHolder() && firstWords(control.Content);
    if (found) return found;
  }
  return undefined;
}

/** The formatting of the text at the cursor and in the selection. */
export const paragraphTextPr = methodsOf<Paragraph>()({
  /** The first run with something selected, else the one with the cursor. */
  getFormattedRun(): ParaRun | null {
    if (!this.ApplyToAll && !this.Selection.Use) return this.getCurrentRun();
    return this.getSelectedParts()[0]?.run ?? this.getCurrentRun();
  },

  /** What the text sets itself. The font of an equation is none for other text, nor is that raised which refers to a note. */
  GetDirectTextPr(): CTextPr {
    const run = this.getFormattedRun();
    const textPr = run?.Pr.Copy() ?? new CTextPr();
    if (run?.IsMathRun()) textPr.RFonts = new CRFonts();
    if (run?.Content.some((element) => element.IsReference())) {
      textPr.VertAlign = undefined;
      textPr.RStyle = undefined;
    }
    return textPr;
  },

  /** What all of the selected text sets itself, or the text at the cursor. The marks of notes and equations look as they must. */
  getCommonDirectTextPr(): CTextPr | null {
    const isText = (run: ParaRun): boolean =>
      !run.IsParaEndRun() && !run.IsMathRun() && !run.Content.some((element) => element.IsReference());
    const parts = this.ApplyToAll || this.Selection.Use ? this.getSelectedParts() : [];
    const [first, ...others] = parts.map(({ run }) => run).filter(isText);
    if (!first) return this.GetDirectTextPr();
    const common = first.Pr.Copy();
    for (const run of others) common.Compare(run.Pr);
    return common;
  },

  /** What the painter picks up. Text of drawings has no style that would come along and say the rest. */
  getPaintedTextPr(): CTextPr | null {
    const own = this.GetDirectTextPr();
    if (this.bFromDocument) return own;
    const look = this.Get_CompiledPr2(false).TextPr.Copy();
    look.Merge(own);
    // How much a text shrinks follows from its shape.
    look.FontScale = undefined;
    return look;
  },

  /** What all of the selected text has in common, with everything that it inherits. */
  GetCalculatedTextPr(): CTextPr {
    const parts = this.ApplyToAll || this.Selection.Use ? this.getSelectedParts() : [];
    const texts = parts.filter(({ run }) => !run.IsParaEndRun());
    const runs = (texts.length ? texts : parts).map(({ run }) => run);
    const [first, ...others] = runs.length ? runs : [this.getCurrentRun()];
    let common = first?.Get_CompiledPr(true) ?? this.Get_CompiledPr2(true).TextPr;
    for (const run of others) common = common.Compare(run!.Get_CompiledPr(false));
    return common;
  },

  GetFirstRunPr(): CTextPr {
    const first = this.Content.find((item) => item.IsRun());
    return first?.IsRun() ? first.Pr : this.TextPr.Value;
  },

  /** What the first words look like, or would. A picture says nothing of that. */
  getFirstWordsPr(): CTextPr {
    const isPicture = ({ Content }: ParaRun): boolean => Content.some((element) => element.IsDrawing());
    const words = firstWords(this.Content) ?? this.Content.find((item) => item.IsRun() && !isPicture(item));
    return words?.IsRun() ? words.Pr : this.GetFirstRunPr();
  },

  /** Gives the text this formatting and no other; with `isMarkIncluded` the paragraph mark too. */
  SetDirectTextPr(textPr: CTextPr, isMarkIncluded = true): void {
    this.CheckRunContent((run) => {
      if (isMarkIncluded || !run.IsParaEndRun()) run.Set_Pr(textPr.Copy());
      return false;
    });
    if (isMarkIncluded) this.TextPr.Set_Value(textPr.Copy());
  },

  ApplyTextPr(textPr: CTextPr): void {
    this.Apply_TextPr(textPr);
  },

  // By the index of an item: text between two carriers of formatting has that of the first

  carrierBefore(index: number): CTextPr | null {
    const { Found, LetterPos } = this.Internal_FindBackward(index, [para_TextPr]);
    return Found ? (this.Content[LetterPos] as unknown as ParaTextPr).Value : null;
  },

  Internal_CalculateTextPr(index: number, out?: Partial<CompiledPair> | null): CTextPr {
    const pair = this.Get_CompiledPr2(Boolean(out));
    if (out) Object.assign(out, pair);
    const textPr = pair.TextPr.Copy();
    const carrier = index < 0 ? null : this.carrierBefore(index);
    if (carrier?.RStyle) textPr.Merge(this.Get_Styles()?.Get_Pr(carrier.RStyle, styletype_Character).TextPr);
    if (carrier) textPr.Merge(carrier);
    return this.withThemeFonts(textPr);
  },

  withThemeFonts(textPr: CTextPr): CTextPr {
    const theme = this.Get_Theme();
    if (theme) textPr.ReplaceThemeFonts(theme.themeElements.fontScheme);
    const { Ascii } = textPr.RFonts;
    textPr.FontFamily = { Name: Ascii?.Name ?? '', Index: Ascii?.Index ?? -1 };
    return textPr;
  },

  Internal_GetLang(index: number): CLang {
    const lang = this.Get_CompiledPr2(false).TextPr.Lang.Copy();
    const carrier = index < 0 ? null : this.carrierBefore(index);
    if (carrier?.RStyle) lang.Merge(this.Get_Styles()?.Get_Pr(carrier.RStyle, styletype_Character).TextPr.Lang);
    lang.Merge(carrier?.Lang);
    return lang;
  },

  Selection_CalculateTextPr(): CTextPr {
    const { Selection, Content, ApplyToAll } = this;
    if (!Selection.Use && !ApplyToAll) return new CTextPr();
    const last = Content.length - 1;
    const [from, to] = ApplyToAll ? [0, last] : [Selection.StartPos, Selection.EndPos];
    let start = Math.max(0, Math.min(from, to));
    let end = Math.min(last, Math.max(from, to));
    if (start === end) return this.Internal_CalculateTextPr(start);
    const isCarrier = (index: number): boolean => Content[index]?.Type === para_TextPr;
    while (isCarrier(start)) start++;
    const text = this.Internal_FindBackward(end - 1, [para_Text, para_Space]);
    if (text.Found) end = text.LetterPos;
    else while (isCarrier(end)) end--;
    let common = this.Internal_CalculateTextPr(start);
    for (let index = start + 1; index < end; index++)
      if (isCarrier(index) && index < last && !isCarrier(index + 1))
        common = common.Compare(this.Internal_CalculateTextPr(index));
    return common;
  },
});
