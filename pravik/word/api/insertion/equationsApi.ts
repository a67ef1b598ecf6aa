import { methodsOf } from '../../../common/base/methods.ts';
import { MathPr } from '../../../common/formatting/MathPr.ts';
import type { CDocument } from '../../document/CDocument.ts';
import { GetAutoConvertation, SetAutoConvertation } from '../../math/input/autocorrect/lists.ts';
import { mathInputType, setMathInputType } from '../../math/input/inputKinds.ts';
import { mathSettingsOf } from '../../math/mathSettings.ts';
import { CMathMenuSettings } from '../../math/menu/CMathMenuSettings.ts';

/** An editor that holds equations: texts, slides and sheets do. */
export interface EquationEditor {
  /** The texts that take commands at the moment. */
  readonly equationTexts: CDocument | null;
}

/** How the equation with the cursor stands. */
export interface EquationState {
  /** It is written as a line of text, to be built up again. */
  readonly isText: boolean;
  readonly isInline: boolean;
}

/** Commands for equations as a whole. */
export const equationsApi = methodsOf<EquationEditor>()({
  kwe_getMathState(): EquationState | null {
    const equation = this.equationTexts?.GetCurrentMath();
    if (!equation) return null;
    return { isText: equation.Root.getTextForm() !== undefined, isInline: equation.IsInlineMode() };
  },

  /** Shows the equation with the cursor, or what is selected of it, as a line of text, or builds it up from that. */
  kwe_ConvertMathView(isToLinear: boolean, isAll = false): void {
    if (isAll) this.equationTexts?.ConvertAllMathView(isToLinear);
    else this.equationTexts?.ConvertMathView(isToLinear);
  },

  /** Gives the equation a line of its own, or makes it a part of the text around it. */
  kwe_ConvertMathDisplayMode(isInline: boolean): void {
    this.equationTexts?.ConvertMathDisplayMode(isInline);
  },

  /** The form in which equations are typed and written: one of `c_oKweMathInputType`. */
  getMathInputType(): number {
    return mathInputType;
  },
  kwe_SetMathInputType(type: number): void {
    setMathInputType(type);
  },

  /** Whether what somebody types in an equation is built up at once, or stays a line of text until a command does it. */
  kwe_GetMathAutoConversion(): boolean {
    return GetAutoConvertation();
  },
  kwe_SetMathAutoConversion(isOn: boolean): void {
    SetAutoConvertation(isOn);
  },

  /** Puts an equation at the cursor that another program gives as MathML. */
  kwe_AddMathML(text: string): boolean {
    return (this.equationTexts?.AddMathML(text) ?? null) !== null;
  },

  /** How the document sets its equations; null where that is not for a document to say. */
  kwe_GetMathSettings(): CMathMenuSettings | null {
    const texts = this.equationTexts;
    if (!texts?.IsDocumentEditor()) return null;
    return new CMathMenuSettings(Object.assign(new MathPr(), mathSettingsOf(texts.Settings)));
  },
  kwe_SetMathSettings(settings: CMathMenuSettings): void {
    const texts = this.equationTexts;
    if (texts?.IsDocumentEditor()) texts.SetMathSettings(settings.toRecord(texts.Settings.MathSettings));
  },
});
