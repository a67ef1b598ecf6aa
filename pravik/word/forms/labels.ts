import { ComplexFormType } from '../../common/base/codes/binary/documentControls.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { KweWord } from '../../common/base/namespaces.ts';
import { CRFonts } from '../../common/formatting/text/CRFonts.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import { CSdtCheckBoxPr } from '../controls/sdtRecords.ts';
import { containerContent } from '../paragraph/items/containerContent.ts';
import { CSdtComplexFormPr, CSdtFormPr } from './formRecords.ts';

const checkedSign = 0x2611;
const uncheckedSign = 0x2610;

/** A check box and the text beside it are one form around another: the box comes first, the text behind it. */
export const formLabels = methodsOf<CInlineLevelSdt>()({
  SetCheckBoxLabel(label: string): void {
    const forms = this.GetLogicDocument()?.GetFormsManager?.();
    if (!forms) return;
    if (!label) this.RemoveLabelFromCheckBox();
    else if (this.IsLabeledCheckBox()) {
      const box = this.GetInnerCheckBox();
      if (box && label !== this.GetCheckBoxLabel()) this.setLabelled(box, label);
    } else if (this.IsCheckBox()) {
      const own = this.GetFormPr();
      const box = this.Copy();
      box.SetFormPr(own);
      this.setLabelled(box, label);
      this.SetCheckBoxPr(undefined);
      this.SetComplexFormPr(new CSdtComplexFormPr(ComplexFormType.LabeledCheckBox));
      // The value stands under the key of the box: the form around it has one of its own.
      this.SetFormKey(forms.GetKeyGenerator().GenerateKey(this));
    }
  },

  setLabelled(box: CInlineLevelSdt, label: string): void {
    const run = this.Paragraph!.createRun();
    const before = this.IsLabeledCheckBox() ? this.Content.find((item) => item.IsRun() && !item.IsEmpty()) : null;
    const textPr = (before?.IsRun() ? before : box.getFirstRun())?.Pr.Copy();
    // The sign has a font of its own.
    if (textPr && !before) textPr.RFonts = new CRFonts();
    if (textPr) run.Set_Pr(textPr);
    run.AddText(label);
    this.RemoveFromContent(0, this.Content.length);
    this.AddToContent(0, box);
    this.AddToContent(1, run);
  },

  /** The form around the box becomes the box. */
  RemoveLabelFromCheckBox(): void {
    const box = this.GetInnerCheckBox();
    if (!box || !this.GetLogicDocument()?.GetFormsManager?.()) return;
    const textPr = box.getFirstRun()?.Pr.Copy();
    this.SetFormPr(box.GetFormPr());
    this.SetComplexFormPr(undefined);
    this.SetCheckBoxPr(box.GetCheckBoxPr());
    if (textPr) this.makeSingleRun().Set_Pr(textPr);
    this.private_UpdateCheckBoxContent();
  },

  CorrectContent(): void {
    containerContent.CorrectContent.call(this);
    if (this.IsSpecialComplexForm()) this.CorrectSpecialComplexFormContent();
  },

  /** The box comes first, and there is no other form beside it. */
  CorrectSpecialComplexFormContent(): void {
    if (!this.IsLabeledCheckBox() || !this.Paragraph) return;
    const box = this.GetInnerCheckBox() ?? this.makeInnerCheckBox();
    const isFirst = this.Content[0] === box;
    for (let index = this.Content.length - 1; index >= (isFirst ? 1 : 0); index--)
      if (this.Content[index]!.IsForm()) this.RemoveFromContent(index, 1);
    if (!isFirst) this.AddToContent(0, box);
  },

  makeInnerCheckBox(): CInlineLevelSdt {
    const box: CInlineLevelSdt = new KweWord.CInlineLevelSdt();
    box.SetParagraph(this.Paragraph);
    const settings = new CSdtCheckBoxPr();
    Object.assign(settings, { CheckedSymbol: checkedSign, UncheckedSymbol: uncheckedSign });
    box.SetCheckBoxPr(settings);
    const own = new CSdtFormPr();
    const forms = this.GetLogicDocument()?.GetFormsManager?.();
    // Those of a file get their keys together.
    if (forms?.LogicDocument.Action.Start) own.SetKey(forms.GetKeyGenerator().GenerateKey(box));
    box.SetFormPr(own);
    box.private_UpdateCheckBoxContent();
    return box;
  },
});
