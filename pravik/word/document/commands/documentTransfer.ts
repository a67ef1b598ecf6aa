import { methodsOf } from '../../../common/base/methods.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { CSelectedContent } from '../../transfer/CSelectedContent.ts';
import type { CDocument } from '../CDocument.ts';
import type { CSelectedElementsInfo } from '../CSelectedElementsInfo.ts';
import type { LogicDocument } from '../documentServices.ts';

/** What is selected: a copy of it, and what it is. */
export const documentTransfer = methodsOf<CDocument>()({
  /** Copies what is selected. The copies leave no trace: what is inserted of them gets its ids then. */
  GetSelectedContent(selected: CSelectedContent = new CSelectedContent()): CSelectedContent {
    const choice = this.GetLocalTrackRevisions();
    const { TrackMoveId }: LogicDocument = this;
    selected.SetMoveTrack(this.IsTrackRevisions(), TrackMoveId ?? null);
    // Runs that are made now are copies, not insertions.
    this.SetLocalTrackRevisions(false);
    try {
      ExecuteNoHistory(
        () => {
          this.onTarget('GetSelectedContent', selected);
          const { StartPos, EndPos } = this.Selection;
          const last = this.getTargetContent() === this ? this.Content[Math.max(StartPos, EndPos)] : null;
          if (last) selected.SetLastSection(this.GetSections().GetSectPrByElement(last));
          selected.EndCollect(this);
        },
        this,
        [],
      );
    } finally {
      this.SetLocalTrackRevisions(choice);
    }
    return selected;
  },

  /** The same; items of lists know their numbers, which they have only among the others. */
  getNumberedContent(): CSelectedContent {
    const selected = new CSelectedContent();
    selected.SetSaveNumberingValues(true);
    return this.GetSelectedContent(selected);
  },

  GetSelectedElementsInfo(info?: CSelectedElementsInfo): CSelectedElementsInfo {
    return this.onTarget('GetSelectedElementsInfo', info);
  },
});
