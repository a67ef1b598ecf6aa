import { c_oKweMathInputType } from '../../../common/base/codes/equations.ts';
import {
  historydescription_Document_AddEquation,
  historydescription_Document_AddMathML,
  historydescription_Document_ConvertMathDisplayMode,
  historydescription_Document_ConvertMathView,
  historydescription_Document_SetMathProps,
  historydescription_Document_SetMathSettings,
} from '../../../common/base/codes/historyDescriptions.ts';
import { historyitem_Document_MathSettings } from '../../../common/base/codes/historyItems.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { nested } from '../../../common/base/records/kinds.ts';
import { MathPr } from '../../../common/formatting/MathPr.ts';
import { AddAndExecuteChange } from '../../../common/history/AddAndExecuteChange.ts';
import { propertyChange } from '../../../common/history/changes/CChangesBaseProperty.ts';
import type { COleObject } from '../../../common/shapes/objects/COleObject.ts';
import { withoutReachedEnd } from '../../content/reachedEnd.ts';
import { makeControl } from '../../controls/makeControl.ts';
import type { CMathContent } from '../../math/content/CMathContent.ts';
import { withMathFonts } from '../../math/equationEditing.ts';
import { c_oKweMathType, mathTemplate } from '../../math/equationTemplates.ts';
import type { CMathMenuBase } from '../../math/menu/CMathMenuBase.ts';
import { ParaMath } from '../../math/ParaMath.ts';
import { allItems } from '../../paragraph/items/itemWalks.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';

const CChangesMathSettings = propertyChange(
  historyitem_Document_MathSettings,
  nested(() => MathPr),
  ({ Settings }: CDocument, value) => {
    Settings.MathSettings = value?.Copy() ?? null;
  },
);

/** Commands for the equation with the cursor, or for all. */
export const documentEquations = methodsOf<CDocument>()({
  GetCurrentMath(): ParaMath | null {
    const equation = this.GetSelectedElementsInfo().GetMath();
    return equation instanceof ParaMath ? equation : null;
  },

  /** The equation with the cursor, where it has a line of its own. */
  getEquationAlone(): ParaMath | null {
    const equation = this.GetCurrentMath();
    const paragraph = equation?.GetParagraph();
    const position = paragraph?.Content.indexOf(equation!) ?? -1;
    // Its page may not be laid out yet.
    if (position >= 0) paragraph!.checkDisplayEquation(position);
    return equation?.Is_Inline() ? null : equation;
  },

  GetAllParaMaths(): ParaMath[] {
    return this.getParagraphsWithEquations().flatMap(({ Content }) =>
      [...allItems(Content)].filter((item) => item instanceof ParaMath),
    );
  },
  /** The paragraphs in which equations may stand, those of notes and headers too. */
  getParagraphsWithEquations(): Paragraph[] {
    return this.getParagraphsOfAllTexts({ All: true });
  },

  Set_MathProps(properties: CMathMenuBase): void {
    const equation = this.GetCurrentMath();
    if (equation) this.edit(historydescription_Document_SetMathProps, () => equation.Set_MenuProps(properties));
  },

  ConvertMathDisplayMode(isInline: boolean): void {
    const equation = this.GetCurrentMath();
    if (!equation) return;
    this.edit(historydescription_Document_ConvertMathDisplayMode, () => {
      if (isInline) equation.ConvertToInlineMode();
      else equation.ConvertToDisplayMode();
    });
  },

  /** Asks for an equation at the cursor, or puts a template there by its number, as a part of the caller's command. */
  AddParaMath(type: number = c_oKweMathType.Default_Text): void {
    const isAsked = type === c_oKweMathType.Default_Text && !this.IsSelectionUse() && this.takesControls();
    if (isAsked) makeControl(this.getTargetContent(), 'equation')?.SelectContentControl();
    else this.insertEquation(type);
    this.UpdateSelection();
    this.UpdateInterface();
  },

  /** What is selected goes into the first place of the equation that is left to fill, which gets the cursor. */
  insertEquation(type: number = c_oKweMathType.Default_Text): void {
    // What a control asks for is no text of the person.
    const hasText = this.IsSelectionUse() && this.getCurrentControl()?.IsPlaceHolder() !== true;
    const selected = hasText ? this.selectForEquation() : '';
    const textPr = this.GetDirectTextPr();
    const { equation, place } = equationOf(type);
    const target = place ?? equation.Root;
    if (typeof selected === 'string') target.Add_Text(selected);
    else {
      target.Remove_FromContent(0, target.Content.length);
      selected.CopyTo(target);
    }
    equation.Root.Correct_Content(true);
    this.onTarget('AddToParagraph', equation);
    if (place) {
      place.MoveCursorToEndPos();
      place.makeCurrentInOwner();
    }
    if (textPr) equation.Apply_TextPr(withMathFonts(textPr.Copy()), undefined, true);
  },

  /**
   * What an equation in the place of the selection begins with: text, or a part of another equation. The end of a
   * paragraph stays, and so does what can't go into an equation: that comes behind it.
   */
  selectForEquation(): string | CMathContent {
    const outer = this.GetCurrentMath();
    if (outer) {
      const part = new ParaMath().Root;
      part.Remove_FromContent(0, part.Content.length);
      outer.GetSelectedLevelOfContent().CopyTo(part, true);
      return part;
    }
    const text = this.GetSelectedText(true, { Numbering: false });
    const paragraphs = this.getSelectedParagraphs();
    if (text !== null || paragraphs.length === 0) return text ?? '';
    const withText = paragraphs.filter((one) => one.getSelectedParts().some(({ run }) => !run.IsParaEndRun()));
    const own = withText[0] ?? paragraphs[0]!;
    const [start, end] = own.getSelectedRange();
    const meant = withoutReachedEnd(paragraphs);
    this.RemoveSelection();
    if (withText.length > 1) {
      if (meant.length < paragraphs.length) {
        meant.at(-1)!.MoveCursorToEndPos(false);
        meant.at(-1)!.Document_SetThisElementCurrent(false);
      }
      return '';
    }
    const last = own.Get_EndPos(false);
    own.Set_ParaContentPos(start, false, -1, -1, false);
    if (withText.length > 0) own.selectRange(start, end.Compare(last) > 0 ? last : end);
    own.Document_SetThisElementCurrent(false);
    const plain = this.GetSelectedText(true, { Numbering: false });
    if (plain === null) this.RemoveSelection();
    return plain ?? '';
  },

  /** Shows the equation, or what is selected of it, as text, or builds it up from its text. */
  ConvertMathView(isToLinear: boolean): void {
    const equation = this.GetCurrentMath();
    if (!equation) return;
    this.edit(historydescription_Document_ConvertMathView, () => {
      const isWhole = !this.IsSelectionUse() || equation.IsMathContentPlaceholder();
      if (isWhole) {
        this.RemoveSelection();
        equation.ConvertView(isToLinear, mathInputType());
      } else equation.ConvertViewBySelection(isToLinear, mathInputType());
    });
  },

  ConvertAllMathView(isToLinear: boolean): void {
    const equations = this.GetAllParaMaths();
    if (equations.length === 0) return;
    this.edit(historydescription_Document_ConvertMathView, () => {
      for (const equation of equations) equation.ConvertView(isToLinear, mathInputType());
    });
  },

  /** Changes how the whole document sets its equations. */
  SetMathSettings(settings: MathPr): void {
    const before = this.Settings.MathSettings;
    if (settings.Is_Equal(before ?? new MathPr())) return;
    this.edit(historydescription_Document_SetMathSettings, () =>
      AddAndExecuteChange(new CChangesMathSettings(this, before ?? undefined, settings.Copy())),
    );
  },

  /** Puts equations that can be edited in the place of an old one, or of all, as one step to undo. */
  ConvertOldEquations(only: COleObject | null): void {
    const all = [...(this.DrawingObjects?.drawings?.values() ?? [])];
    const found = only ? all.filter(({ GraphicObj }) => GraphicObj === only) : all;
    const old = found.filter((drawing) => drawing.IsMathEquation() && drawing.IsUseInDocument());
    if (old.length)
      this.edit(historydescription_Document_AddEquation, () => {
        for (const drawing of old) drawing.ConvertToMath(only !== null);
      });
  },

  AddMathML(text: string): ParaMath | null {
    const equation = ParaMath.fromMathML(text, this.GetDirectTextPr() ?? undefined);
    const isAdded = this.edit(historydescription_Document_AddMathML, () => {
      this.onTarget('AddToParagraph', equation);
      equation.applyMathMLGlobalAttributes();
    });
    return isAdded ? equation : null;
  },
});

/** An equation after a template, and the first argument in it without content. */
export function equationOf(type: number): { equation: ParaMath; place: CMathContent | null } {
  const equation = new ParaMath();
  const template = mathTemplate(type);
  if (template !== undefined) equation.ConvertFromUnicodeMath(template);
  return { equation, place: template === undefined ? null : firstEmptyPlace(equation.Root) };
}

function firstEmptyPlace(argument: CMathContent): CMathContent | null {
  if (argument.IsPlaceholder()) return argument;
  for (const item of argument.Content) {
    if (item.IsRun()) continue;
    for (const inner of item.Content) {
      const place = inner.isShown() ? firstEmptyPlace(inner) : null;
      if (place) return place;
    }
  }
  return null;
}

const mathInputType = (): number => editor?.getMathInputType?.() ?? c_oKweMathInputType.Unicode;
