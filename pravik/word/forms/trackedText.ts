import { reviewtype_Add, reviewtype_Common, reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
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

/** What a paragraph holds before its end. */
const textOf = (block: CDocumentContentElementBase): CParagraphContentBase[] =>
  block.IsParagraph() ? (block as Paragraph).Content.filter((item) => !(item.IsRun() && item.IsParaEndRun())) : [];

/** What holds the text of a control. */
const textHolders = (control: ContentControl): Pick<CParagraphContentBase, 'CheckRunContent'>[] =>
  control.IsBlockLevel() ? (control.getBlocks?.() ?? []).flatMap(textOf) : [control as CInlineLevelSdt];

/** Whether a control holds letters that somebody has removed, and that can still come back. */
export const hasRemovedText = (control: ContentControl): boolean =>
  textHolders(control).some((holder) => holder.CheckRunContent((run) => !isShownRun(run) && run.Content.length > 0));

/** Whether all letters that a control holds have come, or gone, while changes were tracked: the control came or went. */
export const isTrackedWhole = (control: ContentControl, review: number): boolean =>
  review !== reviewtype_Common &&
  !textHolders(control).some((holder) =>
    holder.CheckRunContent((run) => run.Content.length > 0 && run.GetReviewType() !== review),
  );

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
  const blocks = control.getBlocks?.() ?? [];
  if (blocks.length > 1 || !control.GetLogicDocument()?.IsTrackRevisions()) return false;
  const items = textHolders(control);
  let removed: ParaRun | undefined;
  const isMeant = (run: ParaRun): boolean => {
    const isOwn = !isShownRun(run) && run.GetReviewInfo()?.IsCurrentUser() && !run.GetReviewInfo()?.GetPrevAdded();
    if (isOwn && run.textOfPart(0, run.Content.length, true) === text) removed = run;
    return removed !== undefined;
  };
  if (!items.some((item) => item.CheckRunContent(isMeant)) || !removed) return false;
  for (const item of items) removeLetters(item);
  removed.SetReviewType(reviewtype_Common);
  return true;
}

/**
 * Marks the text of whole paragraphs as removed, with the ends between them, and gives the run for another text; null where
 * changes are not tracked, or nobody has written there yet.
 */
export function runBesideRemoved(control: ContentControl): ParaRun | null {
  const blocks = control.getBlocks?.() ?? [];
  const last = blocks.at(-1);
  const isTracking = control.GetLogicDocument()?.IsTrackRevisions() === true;
  if (!last || !isTracking || control.IsPlaceHolder() || !blocks.every((block) => block.IsParagraph())) return null;
  const textPr = (control.getFirstRun()?.Pr ?? control.GetDefaultTextPr()).Copy();
  for (const block of blocks) {
    for (const item of textOf(block)) removeLetters(item);
    if (block !== last) (block as Paragraph).GetParaEndRun()?.SetReviewType(reviewtype_Remove, true);
  }
  const paragraph = last as Paragraph;
  const before = paragraph.Content.at(-2);
  const isFree = before?.IsRun() === true && !before.Content.length && isShownRun(before);
  const run = isFree ? before : paragraph.createRun();
  run.Set_Pr(textPr);
  run.SetReviewType(reviewtype_Add);
  if (!isFree) paragraph.AddToContent(paragraph.Content.length - 1, run);
  return run;
}

/** Takes the text of a control away; gives the run for another one, which looks like the first. */
export function emptyRunOf(control: ContentControl): ParaRun {
  const beside = runBesideRemoved(control);
  if (beside) return beside;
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
