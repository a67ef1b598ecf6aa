import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { editor } from '../../common/base/globals.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import { fittingPart } from './fittingPart.ts';

/** The form at a place that takes text and nothing else. */
export function textFormAt({ Paragraph: paragraph, ContentPos }: NearPosition): CInlineLevelSdt | null {
  const form = paragraph.GetClassesByPos(ContentPos).findLast((item) => item.IsForm()) as CInlineLevelSdt | undefined;
  return form && !form.IsComplexForm() && !form.IsPicture() && !form.IsCheckBox() ? form : null;
}

/** Letters, digits, and what makes another number of these. Blanks and brackets may stay out unnoticed. */
const tellingSigns = /[\p{L}\p{N}]|(?<=\d)[.,](?=\d)|(?<=^\s*)-(?=\d)/gu;
const countTelling = (text: string): number => text.match(tellingSigns)?.length ?? 0;

/** Puts as much of a text into a form as it takes, where the cursor is to be. */
export function pasteIntoForm(form: CInlineLevelSdt, { Paragraph, ContentPos }: NearPosition, text: string): void {
  if (form.IsPlaceHolder()) form.ReplacePlaceHolderWithContent();
  else Paragraph.Set_ParaContentPos(ContentPos, false, -1, -1, false);
  const run = form.MakeSingleRunElement(false);
  const at = run.State.ContentPos;
  const letters = [...run.GetText()];
  const fitting = fittingPart(form, letters.slice(0, at).join(''), text.trim(), letters.slice(at).join(''));
  if (countTelling(fitting) < countTelling(text))
    editor?.sendEvent('kwe_onError', c_oKweError.ID.FormTextCut, c_oKweError.Level.NoCritical);
  if (!fitting) return;
  run.State.ContentPos = run.AddText(fitting, at);
  run.SetThisElementCurrentInParagraph();
}
