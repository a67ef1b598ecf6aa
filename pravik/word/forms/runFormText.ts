import { methodsOf } from '../../common/base/methods.ts';
import { countSigns, firstSigns } from '../../common/text/signs.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { ParaRun } from '../run/ParaRun.ts';

/** The text of a form stands in one run. */
export const runFormText = methodsOf<ParaRun>()({
  /** The form around the run. */
  GetParentForm(): ContentControl | null {
    for (let one: object | null = this.Parent; one && 'GetPosInParent' in one; one = (one as ParaRun).Parent)
      if ((one as ParaRun).IsForm()) return one as unknown as ContentControl;
    return null;
  },

  /** Takes over the text of another form. What is the same in both stays, with the cursor in it. */
  CopyTextFormContent(source: ParaRun): void {
    const most = this.GetParentForm()?.GetTextFormPr()?.GetMaxCharacters() ?? -1;
    const { Content: own } = this;
    const text = most > 0 && source.Content.length > most ? source.GetText() : '';
    const isLonger = text !== '' && countSigns(text) > most;
    const next = isLonger ? source.Content.slice(0, [...firstSigns(text, most)].length) : source.Content;
    const shorter = Math.min(own.length, next.length);
    let start = 0;
    while (start < shorter && own[start]!.IsEqual(next[start]!)) start++;
    let end = 0;
    while (end < shorter - start && own.at(-1 - end)!.IsEqual(next.at(-1 - end)!)) end++;
    const removed = own.length - end - start;
    if (removed > 0) this.RemoveFromContent(start, removed, true);
    for (let at = start; at < next.length - end; at++) this.AddToContent(at, next[at]!.Copy(), true);
  },
});
