/*
 * Reads and sets the loop flag in a presentation's show properties. A new value becomes a change
 * object that holds the old and the new one; that same object goes to the history and writes the
 * flag through its Redo.
 */
import { historydescription_Presentation_ChangeTransition } from '../../common/base/codes/historyDescriptions.ts';
import { historyitem_Presentation_Loop } from '../../common/base/codes/historyItems.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { bool } from '../../common/base/records/kinds.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import { CShowPr } from '../model/CShowPr.ts';

const CChangesPresentationLoop = propertyChange(
  historyitem_Presentation_Loop,
  bool,
  (presentation: CPresentation, isLoop) => {
    // A presentation may have no properties yet, so both holders are made when missing; those
    // already there keep their other settings.
    presentation.properties ??= { showPr: null, kept: undefined };
    presentation.properties.showPr ??= new CShowPr();
    presentation.properties.showPr.loop = isLoop ?? null;
  },
  { noLayout: true },
);

export const showLoop = methodsOf<CPresentation>()({
  /** Behind its last slide, the show begins anew. */
  isLoop(): boolean {
    return this.showPr?.loop === true;
  },
  setLoop(isLoop: boolean): void {
    if (isLoop === this.isLoop()) return;
    this.changeDrawings(historydescription_Presentation_ChangeTransition, () => {
      const change = new CChangesPresentationLoop(this, this.isLoop(), isLoop);
      // When the history takes no changes, the flag is still set by the Redo below.
      if (History.CanAddChanges()) History.Add(change);
      change.Redo();
    });
  },
});
