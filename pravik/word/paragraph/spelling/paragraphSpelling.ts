import { para_Comment } from '../../../common/base/codes/paraItems.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { Paragraph } from '../Paragraph.ts';
import { CParagraphSpellChecker, spellingDocument } from './CParagraphSpellChecker.ts';
import type { CParagraphSpellCheckerElement } from './CParagraphSpellCheckerElement.ts';

export const paragraphSpelling = methodsOf<Paragraph>()({
  GetSpellChecker(): CParagraphSpellChecker {
    this.SpellChecker ??= new CParagraphSpellChecker(this);
    return this.SpellChecker;
  },

  /** Tells the document that there are words to check. */
  RequestSpellCheck(): void {
    if (this.RecalcInfo.isSpellCheckNeeded) spellingDocument(this)?.RequestSpellCheck?.(this);
  },

  /** Checks the paragraph, a part at a time; false when there is more to do. */
  ContinueSpellCheck(isForceFull = false): boolean {
    const document = spellingDocument(this);
    const manager = document?.GetSpellCheckManager?.();
    if (this.RecalcInfo.isSpellCheckNeeded && document && manager) {
      const checker = this.GetSpellChecker();
      checker.UpdateSettings(manager.GetSettings());
      if (!checker.Collect(isForceFull)) return false;
      checker.CheckDropCap();
      checker.Check(document.GetRecalcId());
      checker.private_UpdateParagraphState();
    }
    this.RecalcInfo.isSpellCheckNeeded = false;
    return true;
  },

  /** Shows the pages of the paragraph anew: marks on them have changed. */
  ReDraw(): void {
    const view = editor?.WordControl?.m_oDrawingDocument;
    for (let page = 0; page < this.GetPagesCount(); page++) view?.OnRepaintPage?.(this.GetAbsolutePage(page));
  },

  /** Writes another word in the place of a misspelled one. */
  ReplaceMisspelledWord(given: string, element: CParagraphSpellCheckerElement): void {
    const [from, to] = [element.GetStartPos(), element.GetEndPos()];
    if (!from || !to || !this.GetSpellChecker().Elements.includes(element) || this.isRangeKept(from, to)) return;
    const isEndingKept = element.Ending !== '' && given.endsWith(element.Ending);
    const isPrefixKept = element.Prefix !== '' && given.startsWith(element.Prefix);
    const text = given.slice(isPrefixKept ? 1 : 0, isEndingKept ? -1 : undefined);
    const startRun = element.GetStartRun();
    startRun.State.ContentPos = element.GetStartInRunPos();
    // It is what the old one was, also a part of what somebody has added; a tracked one has a run of its own.
    const run = (startRun.isTracked() && startRun.private_CheckTrackRevisionsBeforeAdd(null)) || startRun;
    run.AddText(text, run.State.ContentPos);
    const start = element.GetStartPos();
    const end = element.GetEndPos();
    if (!start || !end) return;
    for (const item of this.Content.slice(start.Get(0), end.Get(0) + 1))
      if (item.Type === para_Comment && 'CommentId' in item)
        this.LogicDocument?.RemoveComment?.(String(item.CommentId), true, false);
    this.selectRange(start, end);
    this.Remove(1);
    this.RemoveSelection();
    if (isEndingKept) this.MoveCursorRight(false, false);
    element.SetUndefined();
  },

  /** How many misspelled words are open at a place. */
  countMisspellingsAt(position: CParagraphContentPos): number {
    let count = 0;
    for (const element of this.SpellChecker?.Elements ?? []) {
      if (!element.StartMark.isMisspelled()) continue;
      const [start, end] = [element.GetStartPos(), element.GetEndPos()];
      if (start && end && start.Compare(position) < 0 && end.Compare(position) > 0) count++;
    }
    return count;
  },
});
