import { methodsOf } from '../../../common/base/methods.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { continuedNumbering } from '../../sections/pageRecords.ts';
import { CSelectedContent } from '../../transfer/CSelectedContent.ts';
import { FormerPlace } from '../../transfer/FormerPlace.ts';
import { areRowsApart, leaveGap, leaveGapOfRows } from '../../transfer/gapBefore.ts';
import { canGoOnIn, isSameLayout } from '../../transfer/pastedHeaders.ts';
import type { CDocument } from '../CDocument.ts';
import type { CSelectedElementsInfo } from '../CSelectedElementsInfo.ts';
import type { BlockElement, LogicDocument } from '../documentServices.ts';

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
          if (last) {
            const sections = this.GetSections();
            const first = this.Content[Math.min(StartPos, EndPos)]!;
            const behind = selected.Elements.at(-1)?.SelectedAll ? (last.Next as BlockElement | null) : null;
            selected.SetLastSection(sections.GetSectPrByElement(last).snapshot());
            selected.FormerPlace = new FormerPlace(first, behind ?? last, sections);
          }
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

  /** What is selected goes elsewhere: fields go with what they show. */
  selectTakenFields(): void {
    for (const paragraph of this.getTargetContent().GetAllParagraphs({ Selected: true }))
      paragraph.selectWholeFields('taken');
  },

  /** Takes out selected text that goes elsewhere. The break that set its pages apart from those before them goes along. */
  removeTaken(): void {
    // Whole rows leave no empty ones behind, unless only their text may go.
    const table = this.IsDocumentEditor() ? this.onTarget('getCurrentTable') : null;
    if (table && this.isTableOpen(table) && areRowsApart(table)) {
      leaveGapOfRows(this, table, () => void this.onTarget('RemoveTableRow'));
      return;
    }
    const { SectionsInfo: sections } = this;
    const first = this.getTargetContent() === this ? this.getSelectedElements()[0] : null;
    const own = first && sections.GetSectPrByElement(first);
    const before = first?.Prev?.IsParagraph() ? (first.Prev as Paragraph) : null;
    leaveGap(this, () => void this.onTarget('Remove', 1, true, true));
    const section = before?.SectPr;
    if (!own || !section || sections.Find(own) >= 0) return;
    const next = sections.GetSectPrByIndex(sections.Find(section) + 1)!;
    const isApart = !isSameLayout(section, own) && canGoOnIn(next, section);
    if (isApart && next.GetPageNumStart() === continuedNumbering) before.Set_SectionPr(null);
  },

  GetSelectedElementsInfo(info?: CSelectedElementsInfo): CSelectedElementsInfo {
    return this.onTarget('GetSelectedElementsInfo', info);
  },
});
