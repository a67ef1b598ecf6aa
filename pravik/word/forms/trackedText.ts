import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { ParaRun } from '../run/ParaRun.ts';

// While changes are tracked, the text that a control had stays in it as removed.

export const isShownRun = (run: ParaRun): boolean => run.GetReviewType() !== reviewtype_Remove;

/** Whether a control holds text that somebody can still accept or reject, or will as soon as it changes. */
export function isTracked(control: ContentControl): boolean {
  if (control.GetLogicDocument()?.IsTrackRevisions()) return true;
  let isFound = false;
  if (!control.IsBlockLevel())
    (control as CInlineLevelSdt).CheckRunContent((run) => {
      isFound = run.GetReviewType() !== reviewtype_Common;
      return isFound;
    });
  return isFound;
}

/** Removes all letters, or marks them as removed. */
function removeLetters(content: Pick<CInlineLevelSdt, 'CheckRunContent'>): void {
  const runs: ParaRun[] = [];
  content.CheckRunContent((run) => {
    runs.push(run);
    return false;
  });
  for (const run of runs) run.removeElements(0, run.Content.length);
}

/** Takes the text of a control away; tells whether any is left, as removed. */
export function removeTracked(control: ContentControl): boolean {
  if (control.IsBlockLevel() || control.IsPlaceHolder() || !isTracked(control)) return false;
  const inline = control as CInlineLevelSdt;
  removeLetters(inline);
  return !inline.IsEmpty();
}

/** Marks a placeholder as removed while changes are tracked: its control goes with it once somebody accepts that. */
export function markPlaceholder(control: CInlineLevelSdt | CBlockLevelSdt): boolean {
  const first = control.getFirstRun();
  if (!first?.isTracked() || first.CanDeleteInReviewMode()) return false;
  removeLetters(control.IsBlockLevel() ? (control as CBlockLevelSdt).Content : (control as CInlineLevelSdt));
  return true;
}

/** Makes a text that the person at work has removed be there again, in the place of what came for it. */
export function bringBack(control: ContentControl, text: string): boolean {
  if (control.IsBlockLevel() || !control.GetLogicDocument()?.IsTrackRevisions()) return false;
  let removed: ParaRun | undefined;
  (control as CInlineLevelSdt).CheckRunContent((run) => {
    const isOwn = !isShownRun(run) && run.GetReviewInfo()?.IsCurrentUser() && !run.GetReviewInfo()?.GetPrevAdded();
    if (isOwn && run.textOfPart(0, run.Content.length) === text) removed = run;
    return removed !== undefined;
  });
  if (!removed) return false;
  removeLetters(control as CInlineLevelSdt);
  removed.SetReviewType(reviewtype_Common);
  return true;
}

/** Takes the text of a control away; gives the run for another one, which looks like the first. */
export function emptyRunOf(control: ContentControl): ParaRun {
  const textPr = (control.getFirstRun()?.Pr ?? control.GetDefaultTextPr()).Copy();
  const isLeft = removeTracked(control);
  const run = isLeft ? (control as CInlineLevelSdt).Paragraph!.createRun() : control.makeSingleRun();
  run.Set_Pr(textPr);
  if (!isLeft) return run;
  if (control.GetLogicDocument()?.IsTrackRevisions()) run.SetReviewType(reviewtype_Add);
  const inline = control as CInlineLevelSdt;
  inline.AddToContent(inline.Content.length, run);
  inline.State.ContentPos = inline.Content.length - 1;
  return run;
}
