import { historydescription_Document_ChangeTextCase } from '../../../common/base/codes/historyDescriptions.ts';
import { reviewtype_Add, reviewtype_Remove } from '../../../common/base/codes/textFormatting.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { withOwnDot } from '../../../common/text/dottedLetters.ts';
import { changeLetterCase, gapOfWords, otherThing } from '../../../common/text/letterCase.ts';
import type { c_oKweChangeTextCaseType } from '../../../common/text/textCase.ts';
import type { CParagraphContentPos } from '../../paragraph/caret/CParagraphContentPos.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { RunPart } from '../../paragraph/paragraphEditing.ts';
import { CRunText } from '../../run/elements/CRunText.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CDocument } from '../CDocument.ts';

const codeOf = (element: CRunElementBase): number => {
  if (element.IsText()) return (element as CRunText).GetCodePoint();
  return element.IsSpace() || element.IsTab() ? gapOfWords : otherThing;
};

/** Letters that stay tell as little as those that change: a word with a new letter is a new word. */
function wordAround({ Content }: ParaRun, start: number, end: number): [start: number, end: number] {
  const isLetter = (at: number): boolean => Content[at]?.IsText() === true && !Content[at]!.IsPunctuation();
  let [from, to] = [start, end];
  while (isLetter(from - 1)) from--;
  while (isLetter(to)) to++;
  return [from, to];
}

/** What somebody has written stays to be seen while changes are tracked. */
function replaceTracked(run: ParaRun, start: number, letters: readonly CRunElementBase[]): void {
  const old = run.cutOut(start, start + letters.length);
  const next = old.copyPart(0, old.Content.length);
  next.replaceElements(0, letters);
  next.SetReviewType(reviewtype_Add);
  old.Parent?.AddToContent(old.GetPosInParent() + 1, next);
  old.SetReviewType(reviewtype_Remove, true);
  // Who was in the old word goes on in the new one.
  History.Positions?.OnStart_SplitRun(old, 0, true);
  History.Positions?.OnEnd_SplitRun(next);
}

/** Gives letters of a run other forms, each stretch of changed ones in one step. */
function changeRun(run: ParaRun, codes: readonly number[]): void {
  const { Content } = run;
  const isTracked = run.isTracked() && !run.CanDeleteInReviewMode();
  const differs = (at: number): boolean => Content[at]!.IsText() && (Content[at] as CRunText).Value !== codes[at];
  for (let at = codes.length - 1; at >= 0; at--) {
    if (!differs(at)) continue;
    let start = at;
    while (start > 0 && differs(start - 1)) start--;
    const [from, to] = isTracked ? wordAround(run, start, at + 1) : [start, at + 1];
    const letters = codes.slice(from, to).map((code) => new CRunText(code));
    if (isTracked) replaceTracked(run, from, letters);
    else run.replaceElements(from, letters);
    at = from;
  }
}

/** Gives the letters of a part others in their places, as its language writes these. All else there stays. */
export function changeLetters({ run, from, to }: RunPart, letters: readonly number[]): void {
  const language = run.Get_CompiledPr(false).Lang.Val;
  const codes = run.Content.map(codeOf);
  for (let at = from; at < to; at++) codes[at] = withOwnDot(codes[at]!, letters[at - from]!, language);
  changeRun(run, codes);
}

type Range = readonly [start: CParagraphContentPos, end: CParagraphContentPos];

function changeParagraph(paragraph: Paragraph, type: c_oKweChangeTextCaseType, range: Range): void {
  const parts: { part: RunPart; start: number }[] = [];
  const codes: number[] = [];
  let [from, to] = [-1, 0];
  const chosen = new Map(paragraph.partsBetween(...range).map((part) => [part.run, part]));
  for (const { run } of paragraph.partsBetween(paragraph.Get_StartPos(), paragraph.Get_EndPos(false))) {
    // What is removed already, equations and the codes of fields say nothing that is written here.
    if (run.IsMathRun() || run.GetReviewType() === reviewtype_Remove) continue;
    const part = chosen.get(run);
    // Chosen values stay as their lists have them, and placeholders as they were written.
    if (part && run.GetParentContentControls().every((one) => one.CanBeEdited() && !one.IsPlaceHolder())) {
      if (from < 0) from = codes.length + part.from;
      to = codes.length + part.to;
      parts.push({ part, start: codes.length });
    }
    for (const element of run.Content) codes.push(codeOf(element));
  }
  if (from < 0) return;
  const changed = changeLetterCase(codes, type, from, to);
  for (const { part, start } of parts) changeLetters(part, changed.slice(start + part.from, start + part.to));
}

export const documentTextCase = methodsOf<CDocument>()({
  /** Writes the selected letters in another case, or those of the word with the cursor. */
  ChangeTextCase(type: c_oKweChangeTextCaseType): boolean {
    const isSelected = this.IsSelectionUse() || this.getGraphicController(this.CurPage)?.hasDrawings() === true;
    const current = isSelected ? null : this.GetCurrentParagraph(true);
    const word = current?.private_GetCurrentWordParaPos();
    if (!isSelected && !word) return false;
    const change = (): void => {
      if (current && word) changeParagraph(current, type, [word.Start, word.End]);
      else
        for (const paragraph of this.getSelectedParagraphs())
          changeParagraph(paragraph, type, paragraph.getSelectedRange());
    };
    // The letters take the places of the old ones, unless these stay to be seen.
    const keepPlace = (): void => (this.IsTrackRevisions() ? this.keepingDocumentState(change) : change());
    return this.edit(historydescription_Document_ChangeTextCase, keepPlace, type);
  },
});
