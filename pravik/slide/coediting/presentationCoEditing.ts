import { methodsOf } from '../../common/base/methods.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import { SlideBase } from '../model/SlideBase.ts';

/** Places of what stands in a list for a second time, the last first. */
const repeated = (list: readonly object[]): number[] =>
  list.flatMap((item, at) => (list.indexOf(item) === at ? [] : [at])).reverse();

/** What other people change in the open presentation at the same time. */
export const presentationCoEditing = methodsOf<CPresentation>()({
  /** Two people may have brought back the same slide or drawing. */
  mendStructure(changes: readonly CChangesBase[], formerHolders: ReadonlySet<object>): void {
    CDocument.prototype.mendStructure.call(this, changes, formerHolders);
    const touched = new Set(changes.flatMap((change) => (change.IsContentChange() ? [change.Class as object] : [])));
    if (touched.has(this)) for (const at of repeated(this.Slides)) this.removeSlide(at);
    for (const slide of touched)
      if (slide instanceof SlideBase) for (const at of repeated(slide.cSld.spTree)) slide.removeFromSpTreeByPos(at);
  },
});
