import { c_oKweCollaborativeMarksShowType } from '../../../common/base/codes/editorNotices.ts';
import { c_oKweDisplayModeInReview } from '../../../common/base/codes/textFormatting.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { ReviewInfo } from '../../../common/formatting/ReviewInfo.ts';
import type { CHistory } from '../../../common/history/CHistory.ts';
import type { SharedChange } from '../../../common/history/coediting/CoHistory.ts';
import type { VersionRecord } from '../../../common/history/DeletedTextRecovery.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** An earlier version of a text that somebody looks at. */
export interface LookedAtVersion {
  readonly record: VersionRecord;
  /** So many changes led to the version before it. */
  readonly start: number;
  isDeletedShown: boolean;
}

const changesOf = (): readonly SharedChange[] =>
  ((History as CHistory).CollaborativeEditing as { CoHistory?: { changes: readonly SharedChange[] } } | null)?.CoHistory
    ?.changes ?? [];

/** For who looks at an earlier version, in a document that is there for that alone. */
export const versionsApi = methodsOf<kwe_docs_api>()({
  /** What comes from now on has been changed in the version: it shows the colours of who has written it. */
  kwe_startVersion(record: VersionRecord): void {
    this.lookedAt = { record, start: changesOf().length, isDeletedShown: false };
    this.SetCollaborativeMarksShowType(c_oKweCollaborativeMarksShowType.All);
  },
  getVersionHistory(): VersionRecord | null {
    return this.lookedAt?.record ?? null;
  },

  /** Shows what was deleted on the way to the version, struck out, or takes that away again. */
  async kwe_showDeletedText(isShown: boolean): Promise<boolean> {
    const { DeletedTextRecovery } = await import('../../../common/history/DeletedTextRecovery.ts');
    const { lookedAt: version, logicDocument: document } = this;
    if (!version || !document || version.isDeletedShown === isShown) return version?.isDeletedShown ?? false;
    if (isShown) {
      // Who reads sees the text as if all its changes were accepted.
      this.kwe_SetDisplayModeInReview(c_oKweDisplayModeInReview.Edit);
      const recovery = new DeletedTextRecovery(
        {
          runAction: (description, change) =>
            document.runAction(description, () => {
              change();
              document.Recalculate();
            }),
          makeReviewInfo: () => new ReviewInfo(),
        },
        () => changesOf().slice(version.start),
        () => this.getVersionHistory(),
        (member) => {
          const user = this.sharing?.userOf(member);
          return user ? { userId: user.id, userName: user.name } : null;
        },
      );
      version.isDeletedShown = recovery.ShowDelText();
    } else {
      document.changeBack(() => History.Undo?.() ?? null);
      version.isDeletedShown = false;
    }
    return version.isDeletedShown;
  },
});
