/*
 * Lets the container's own word search run first and, where that has found nothing in a main form
 * while forms are being filled in, answers with the start or the end of the form. A step by word
 * then stops at the border of the form.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import { containerPositions } from '../paragraph/items/containerPositions.ts';
import type { CParagraphSearchPos } from '../paragraph/search/CParagraphSearchPos.ts';

/** While forms are filled in, steps from word to word end where a form does. */
export const formPlaces = methodsOf<CInlineLevelSdt>()({
  Get_WordStartPos(search: CParagraphSearchPos, from: CParagraphContentPos, level: number, isFrom: boolean): void {
    containerPositions.Get_WordStartPos.call(this, search, from, level, isFrom);
    if (this.endsWordStep(search)) this.Get_StartPos(search.Pos, level);
  },

  Get_WordEndPos(
    search: CParagraphSearchPos,
    from: CParagraphContentPos,
    level: number,
    isFrom: boolean,
    isStepEnd: boolean,
  ): void {
    containerPositions.Get_WordEndPos.call(this, search, from, level, isFrom, isStepEnd);
    if (this.endsWordStep(search)) this.Get_EndPos(false, search.Pos, level);
  },

  // Changes the search besides answering: it marks the search as found, so a second call for it
  // answers false.
  endsWordStep(search: CParagraphSearchPos): boolean {
    if (search.Found || !this.IsMainForm() || !this.GetLogicDocument()?.IsFillingFormMode?.()) return false;
    search.UpdatePos = true;
    search.Found = true;
    return true;
  },
});
