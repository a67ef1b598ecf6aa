/*
 * Lists tracked changes, leads the cursor from one to the next, and accepts or rejects them, as
 * methods of CDocument. The TrackRevisionsManager keeps the lists; settling has it complete its
 * pending checks before relying on them, because positions in an outdated list no longer fit the
 * text. One change goes through settleChange, a selection through settleBySelection, the whole
 * document through settleAll. Permission and locks come first, unless settleAll is told to skip
 * them, then an action is opened and the work runs inside settling with tracking off. The
 * paragraphs, tables and contents themselves take the change in or out.
 */
import { c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import {
  historydescription_Document_AcceptAllRevisionChanges,
  historydescription_Document_AcceptRevisionChange,
  historydescription_Document_AcceptRevisionChangesBySelection,
  historydescription_Document_RejectAllRevisionChanges,
  historydescription_Document_RejectRevisionChange,
  historydescription_Document_RejectRevisionChangesBySelection,
  historydescription_Document_SetGlobalTrackRevisions,
} from '../../../common/base/codes/historyDescriptions.ts';
import { historyitem_Document_Settings_TrackRevisions } from '../../../common/base/codes/historyItems.ts';
import {
  changestype_Paragraph_Content,
  changestype_Paragraph_Properties,
} from '../../../common/base/codes/lockChecks.ts';
import { c_oKweRevisionsChangeType as kinds } from '../../../common/base/codes/textFormatting.ts';
import { editor, g_oTableId, History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { bool } from '../../../common/base/records/kinds.ts';
import { propertyChange } from '../../../common/history/changes/CChangesBaseProperty.ts';
import { endWaiting } from '../../annotations/waitingBookmarks.ts';
import type { CDocumentContentBase } from '../../content/CDocumentContentBase.ts';
import type { SurroundingControl } from '../../controls/SurroundingControl.ts';
import type { CFootEndnote } from '../../notes/CFootEndnote.ts';
import type { CParagraphContentPos } from '../../paragraph/caret/CParagraphContentPos.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CRevisionsChange } from '../../review/CRevisionsChange.ts';
import type { CTrackRevisionsManager, ListedPlace } from '../../review/CTrackRevisionsManager.ts';
import { RevisionsSearch } from '../../review/RevisionsSearch.ts';
import type { MoveMark } from '../../review/reviewServices.ts';
import type { HeaderFooter } from '../../sections/sectionServices.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';
import type { BlockElement, TopContent } from '../documentServices.ts';
import { controlsChangedBy } from '../forms/findControl.ts';

/**
 * The one place where the setting is written: SetGlobalTrackRevisions runs it through Redo, so
 * doing, undoing and redoing all tell the interface. A missing value counts as not tracked.
 */
const CChangesTrackRevisions = propertyChange(
  historyitem_Document_Settings_TrackRevisions,
  bool,
  (document: CDocument, isTracked) => {
    document.TrackRevisions = isTracked === true;
    editor?.tellTrackRevisions?.();
  },
  { noLayout: true },
);

/** Tracked changes: which there are, and what becomes of them. */
export const documentReview = methodsOf<CDocument>()({
  GetTrackRevisionsManager(): CTrackRevisionsManager {
    return this.TrackRevisionsManager;
  },
  updateTrackRevisions(element: BlockElement): void {
    // The rows that a table repeats on its next pages say nothing new.
    if (this.IsDocumentEditor() && !this.RecalcTableHeader) this.TrackRevisionsManager.CheckElement(element);
  },
  /** The document has just been read: whatever it has tracked is to be listed. */
  listRevisions(): void {
    // Covers the body, headers, footers, footnotes and endnotes, as getAllTexts returns them.
    for (const text of this.getAllTexts())
      for (const paragraph of text.GetAllParagraphs({ All: true }, [])) this.updateTrackRevisions(paragraph);
    this.TrackRevisionsManager.InitSelectedChanges();
  },
  /** Tells the interface which changes are at the cursor. */
  UpdateSelectedReviewChanges(): void {
    const { TrackRevisionsManager: manager } = this;
    // Somebody may be writing there: what is shown stays until the text has its new lines.
    if (this.GetCurrentParagraph()?.IsRecalculated() === false) return;
    // The manager gathers first, and EndCollectChanges runs even when the collecting between is
    // skipped, so that a begun collection is never left open. While some elements are still
    // unchecked, their lists could be incomplete, and nothing is collected from the target.
    manager.gather();
    manager.BeginCollectChanges(manager.isCurrentSelected());
    if (manager.IsAllChecked()) this.onTarget('CollectSelectedReviewChanges', manager);
    manager.EndCollectChanges();
    if (manager.GetSelectedChanges().length) this.leaveCommentsElsewhere();
  },

  /** Changes are tracked for everybody, or no more. */
  SetGlobalTrackRevisions(isTracked: boolean): void {
    // Setting the same value again must not leave an empty step to undo.
    if (isTracked === this.TrackRevisions) return;
    this.runAction(historydescription_Document_SetGlobalTrackRevisions, () => {
      // The change holds the old and the new value. Adding it to the history doesn't set the
      // field: Redo does, through the same setter that later undo and redo use.
      const change = new CChangesTrackRevisions(this, this.TrackRevisions, isTracked);
      History.Add(change);
      change.Redo();
      this.UpdateUndoRedo();
    });
  },

  // From change to change

  /** Selects the next change, or the one before, and brings it into view. */
  goToRevisionChange(direction: number, from?: ListedPlace | null): CRevisionsChange | null {
    const { TrackRevisionsManager: manager } = this;
    // The starting place counts only on the way forward; backward, the manager goes by its own
    // position.
    const change = direction > 0 ? manager.GetNextChange(from) : manager.GetPrevChange();
    if (!change) return null;
    // Completion is skipped here, because private_SelectRevisionChange would otherwise return
    // without a selection whenever the completed check altered something.
    this.private_SelectRevisionChange(change, true);
    manager.SetCurrentChange(change);
    this.showSelectedChange();
    return change;
  },

  /** Goes to the other end of moved text. */
  followRevisionMove(change: CRevisionsChange): void {
    // The negated side is what leads to the other end: from the place the text has left to where
    // it stands now, and back.
    this.SelectTrackMove(change.GetMoveId(), !change.IsMoveFrom(), true, false);
    this.showSelectedChange();
  },

  showSelectedChange(): void {
    this.reachCursor();
    this.private_UpdateCursorXY(true, true);
    this.UpdateSelection();
    this.UpdateInterface();
    this.ScrollToTarget();
  },

  /** The next element with changes: in the text, then in headers and footers by section, then in notes by number. */
  findChangedElement(direction: number, current: BlockElement | null): BlockElement | null {
    const { TrackRevisionsManager: manager } = this;
    // An element may still wait for its check, so that is completed for this element alone before
    // its list is read.
    const hasChanges = (element: BlockElement): boolean => {
      manager.CompleteTrackChangesForElements([element]);
      return manager.GetElementChanges(element.Id).length > 0;
    };
    const search = new RevisionsSearch(hasChanges, direction, current);
    const top = current?.Parent?.GetTopDocumentContent() ?? null;
    // The order of these walks is the order of the search, and own and edge below are indexes into
    // it.
    const walks = [
      () => this.mainText('GetRevisionsChangeElement', search),
      () => this.private_GetRevisionsChangeElementInHdrFtr(search, top),
      () => this.private_GetRevisionsChangeElementInFootnotes(search, top),
    ];
    // Without a current element the search begins at the first walk going forward, and at the last
    // one going backward.
    const edge = direction > 0 ? 0 : walks.length - 1;
    const own = top === this ? 0 : top?.IsHdrFtr?.() ? 1 : 2;
    // The search doesn't wrap around. From a header going forward it takes walks 1 and 2, and
    // walks[3] is undefined, which ends the loop; going backward it takes 1 and 0 and ends at
    // walks[-1].
    for (let at = top ? own : edge; walks[at] && !search.IsFound(); at += direction) {
      walks[at]!();
      // Later walks go through texts that don't hold the current element, so they can't wait to
      // come across it.
      search.SetCurrentFound();
    }
    return search.GetFoundedElement();
  },

  private_GetRevisionsChangeElementInHdrFtr(search: RevisionsSearch, content: TopContent | null): void {
    const all = this.SectionsInfo.GetAllHdrFtrs() as (HeaderFooter & {
      GetRevisionsChangeElement(search: RevisionsSearch): void;
    })[];
    // For a text that is no header or footer this is -1, so null is handed on and the list is
    // walked from its edge.
    const at = all.findIndex(({ Content }) => (Content as object) === content);
    this.private_GetRevisionsChangeElementInFootnotesList(search, all[at] ?? null, all);
  },

  private_GetRevisionsChangeElementInFootnotes(search: RevisionsSearch, note: TopContent | null): void {
    const lists = [this.GetFootnotesList(), this.GetEndnotesList()];
    const own = lists.findIndex((list) => list.includes(note as CFootEndnote));
    const order = search.GetDirection() > 0 ? [0, 1] : [1, 0];
    // Starts with the list that holds the note and leaves out those already passed. Going forward
    // from an endnote, own is 1 and [0, 1] is cut to [1]; going backward, [1, 0] stays whole, and
    // the footnotes are walked from their last one, as the note isn't among them. Outside the
    // notes both lists are walked.
    for (const at of own < 0 ? order : order.slice(order.indexOf(own)))
      if (!search.IsFound())
        this.private_GetRevisionsChangeElementInFootnotesList(search, note as CFootEndnote, lists[at]!);
  },

  /** Walks a list from a given text, or from its edge. */
  private_GetRevisionsChangeElementInFootnotesList<
    Text extends { GetRevisionsChangeElement(search: RevisionsSearch): void },
  >(search: RevisionsSearch, given: Text | null, list: readonly Text[]): void {
    const step = search.GetDirection();
    const at = given ? list.indexOf(given) : -1;
    // A given text is itself walked again, since it can hold further changes beyond the current
    // element. In an empty list the start going backward is -1, where nothing stands, so the loop
    // doesn't run.
    const start = at >= 0 ? at : step > 0 ? 0 : list.length - 1;
    for (let index = start; list[index] && !search.IsFound(); index += step)
      list[index]!.GetRevisionsChangeElement(search);
  },

  // Makes the selection that settling and navigation then work on. The former selection is gone
  // even if nothing is selected in its place, as with a complex change that is no move.
  private_SelectRevisionChange(change: CRevisionsChange, isSkipCompletion = false): void {
    const element = change.GetElement();
    if (!element) return;
    this.RemoveSelection();
    if (change.IsComplexChange()) {
      if (change.IsMove()) this.SelectTrackMove(change.GetMoveId(), change.IsMoveFrom(), false, false);
      return;
    }
    // If completing the check altered the lists, the positions in this change may be outdated, and
    // selecting by them could hit other text.
    if (!isSkipCompletion && this.TrackRevisionsManager.CompleteTrackChangesForElements([element])) return;
    // The kind of position tells what has changed: numbers are rows of a table, content positions
    // are places in a paragraph. A mixed or missing pair selects nothing.
    const [start, end] = [change.GetStartPos(), change.GetEndPos()];
    if (typeof start === 'number' && typeof end === 'number') (element as CTable).SelectRows(start, end);
    else if (start && end && typeof start !== 'number' && typeof end !== 'number') {
      const paragraph = element as Paragraph;
      paragraph.Set_ParaContentPos(start, false, -1, -1);
      paragraph.selectRange(start, end);
    }
    // The parent has to point to this element, too, or a command sent to the target would not
    // arrive at the new selection.
    element.Parent?.Set_CurrentElement?.(element.Index, false);
  },

  // Settling

  AcceptRevisionChange(change: CRevisionsChange | null): void {
    this.settleChange(change, true);
  },
  RejectRevisionChange(change: CRevisionsChange | null): void {
    this.settleChange(change, false);
  },

  // Settles one change as one action. Null and changes that are no longer valid are ignored, so
  // callers can pass on whatever they have found. Nothing in the document is settled before
  // permission, completed lists and locks have all been dealt with.
  settleChange(given: CRevisionsChange | null, isAccepted: boolean): void {
    if (!given?.IsValid() || !this.maySettle(given, isAccepted)) return;
    const { TrackRevisionsManager: manager } = this;
    // A move has two sides, and they are settled together, whichever mark was given.
    const change = given.IsMove() ? manager.CollectMoveChange(given) : given;
    const elements = manager.GetChangeRelatedParagraphs(change, isAccepted);
    // The lists have just changed, so the given change may not be what the person saw. The
    // interface is refreshed, and the person has to choose again.
    if (manager.CompleteTrackChangesForElements(elements)) {
      this.UpdateInterface();
      this.UpdateSelection();
      return;
    }
    // Locks are checked on simple changes, so a complex one is taken apart for that.
    if (this.areChangesLocked(change.IsComplexChange() ? change.GetSimpleChanges() : [change])) return;
    const description = isAccepted
      ? historydescription_Document_AcceptRevisionChange
      : historydescription_Document_RejectRevisionChange;
    const settle = (): void => {
      if (change.IsComplexChange()) this.private_ProcessMoveReview(change, isAccepted);
      // Half a move is none.
      else if (change.GetType() === kinds.MoveMark) (change.GetValue() as MoveMark).RemoveThisMarkFromDocument();
      else if (change.IsSectionChange()) (change.GetElement() as Paragraph).getEndedSection()?.settleChange(isAccepted);
      else {
        // Settling works on a selection. The elements were completed above, so the selection isn't
        // given up for pending checks here.
        this.private_SelectRevisionChange(change);
        // A change can end in a later entry of the list. The selection then runs from the start of
        // the first to the end of the last, so that they are settled in one go.
        const end = manager.findEndOf(change);
        if (end)
          (change.GetElement() as Paragraph).selectRange(
            change.GetStartPos() as CParagraphContentPos,
            end.GetEndPos() as CParagraphContentPos,
          );
        // The type goes along because other kinds of change can lie in the same range, and these
        // were not asked about.
        this.settleSelected(isAccepted, change.GetType());
      }
      // The settled change must not stay current, or settleBySelection would take it again in
      // place of a new selection.
      manager.ClearCurrentChange();
    };
    // The selections made on the way are only a means, hence keepingDocumentState around the work.
    // It lies inside the action, and settling lies inside both.
    this.edit(description, () => this.keepingDocumentState(() => this.settling(settle)), undefined, {
      changeType: changestype_Paragraph_Properties,
      elements,
    });
  },

  settleSelected(isAccepted: boolean, kind?: number): void {
    if (isAccepted) this.AcceptRevisionChanges(kind, false);
    else this.RejectRevisionChanges(kind, false);
  },

  /** Settling is no change that could be tracked itself. */
  withoutTracking<Result>(run: () => Result): Result {
    // The local choice is put back as it was read, even when run throws; otherwise the person
    // would go on writing untracked.
    const choice = this.GetLocalTrackRevisions();
    this.SetLocalTrackRevisions(false);
    try {
      return run();
    } finally {
      this.SetLocalTrackRevisions(choice);
    }
  },

  /** Text that goes to another place could be rejected there only by losing it: the change stays, and the person hears that. */
  changeUntracked(run: () => void): void {
    const { ID, Level } = c_oKweError;
    // The notice is sent only if tracking is on. The work itself runs untracked either way.
    if (this.IsTrackRevisions()) editor?.sendEvent('kwe_onError', ID.NotTracked, Level.NoCritical);
    this.withoutTracking(run);
  },

  /** A control that is empty once all is settled says again what belongs into it. Those in lines see to that themselves. */
  settling(run: () => void): void {
    this.withoutTracking(() => {
      // Has to be read before run, since settling can remove the text that the bookmarks stand in.
      // They are brought back before the controls are looked at.
      const left = this.BookmarksManager.getLeftBehind();
      run();
      this.bringBookmarksBack(left);
      // The changes recorded by this action tell which controls to look at, which spares a search
      // of the whole document. Without a history there are none.
      const changes = History.GetLastChanges?.(this.Action.PointsCount) ?? [];
      for (const control of controlsChangedBy(changes)) {
        // Left alone are controls within lines, those that went with their text, those that still
        // hold something, and those that already show their placeholder.
        if (!control.IsBlockLevel() || !control.IsInDocument() || !control.IsEmpty() || control.IsPlaceHolder())
          continue;
        // Its mark is still to be settled, and it may go with that.
        if (control.getFirstRun()?.Paragraph?.GetReviewType()) continue;
        // A control with members surrounds whole elements and has its own way to tidy up after an
        // edit.
        if ('members' in control) (control as SurroundingControl).afterEdit(false);
        else control.private_ReplaceContentWithPlaceHolder(false);
      }
    });
  },

  // With isAll the body is addressed whatever is selected; without it the command goes to the
  // current target, which may be a header or a note. No kind means no restriction to one.
  AcceptRevisionChanges(kind?: number, isAll = false): void {
    if (isAll) this.mainText('AcceptRevisionChanges', kind, true);
    else this.onTarget('AcceptRevisionChanges', kind, false);
  },
  RejectRevisionChanges(kind?: number, isAll = false): void {
    if (isAll) this.mainText('RejectRevisionChanges', kind, true);
    else this.onTarget('RejectRevisionChanges', kind, false);
  },

  /** What has moved down is settled below first: what stands above keeps its place meanwhile. */
  private_ProcessMoveReview(change: CRevisionsChange, isAccepted: boolean): void {
    const { TrackRevisionsManager: manager } = this;
    const move = manager.StartProcessReviewMove(change.GetMoveId(), change.GetUserId());
    try {
      // Say text moved from paragraph 2 to paragraph 8. Settling paragraph 2 first could take it
      // out and shift 8 to 7, so the side at 8 goes first. For text moved up, the old place is the
      // lower one and comes first.
      for (const isFrom of change.IsMovedDown() ? [false, true] : [true, false]) {
        // The move has to know its side before the selected text is settled, as both sides are
        // settled by the same call.
        move.SetFrom(isFrom);
        this.SelectTrackMove(change.GetMoveId(), isFrom, false, false);
        this.settleSelected(isAccepted, kinds.MoveMark);
        // The selection begins with the text, and the mark may stand before it.
        const side = manager.GetMoveMarks(change.GetMoveId())?.[isFrom ? 'From' : 'To'];
        // The marks are looked up after settling, and either may be missing by then.
        for (const mark of [side?.Start, side?.End]) mark?.RemoveThisMarkFromDocument();
      }
    } finally {
      // Ends the move even if one side throws, so that later settling isn't taken for a part of
      // it.
      manager.EndProcessReviewMove();
    }
  },

  /** Settles the change that the person has come to, else what is selected, else the one at the cursor. */
  AcceptRevisionChangesBySelection(): void {
    this.settleBySelection(true);
  },
  RejectRevisionChangesBySelection(): void {
    this.settleBySelection(false);
  },

  // Tries three sources in turn: the change navigated to, the selection, the cursor. Only the
  // middle one asks and checks locks here, since the other two go through settleChange, which does
  // both.
  settleBySelection(isAccepted: boolean): void {
    const { TrackRevisionsManager: manager } = this;
    const current = manager.GetCurrentChange();
    if (current) this.settleChange(current, isAccepted);
    else if (this.IsTextSelectionUse()) {
      if (!this.maySettle(null, isAccepted)) return;
      // If the selection belongs to a move, the whole move is settled and not just the selected
      // part, as one side alone would leave the text doubled or lost.
      const moveId = this.CheckTrackMoveInSelection();
      const mark = moveId ? manager.GetMoveMarkChange(moveId, true, false) : null;
      if (mark) {
        this.settleChange(manager.CollectMoveChange(mark), isAccepted);
        return;
      }
      // Of cells that are selected as a whole, the texts in them don't say so.
      const paragraphs = this.getSelectedParagraphs();
      // Completed before the lists are read, as both the related elements and the lock check
      // depend on them.
      manager.CompleteTrackChanges();
      const elements = manager.Get_AllChangesRelatedParagraphsBySelectedParagraphs(paragraphs, isAccepted);
      // In a paragraph with a selection of its own only the changes that overlap it count; one
      // without, as in whole selected cells, counts with all of its changes.
      const changes = paragraphs.flatMap((paragraph) =>
        manager
          .GetElementChanges(paragraph.Id)
          .filter((change) => !paragraph.Selection.Use || change.overlaps(...paragraph.getSelectedRange())),
      );
      if (this.areChangesLocked(changes)) return;
      const description = isAccepted
        ? historydescription_Document_AcceptRevisionChangesBySelection
        : historydescription_Document_RejectRevisionChangesBySelection;
      const settle = (): void => {
        // No kind is given, so unlike in settleChange all kinds within the selection are settled.
        // Moves that have lost their text this way are dropped afterwards.
        this.settleSelected(isAccepted);
        manager.dropSettledMoves();
      };
      if (paragraphs.length || !isAccepted)
        this.edit(description, () => this.settling(settle), undefined, {
          changeType: changestype_Paragraph_Content,
          elements,
        });
    } else this.private_AcceptRejectChangeByCurrentPosition(isAccepted);
    manager.ClearCurrentChange();
  },

  private_AcceptRejectChangeByCurrentPosition(isAccepted: boolean): void {
    this.settleChange(this.getHeaviestChange(), isAccepted);
  },
  /** The change that the person has come to, or the one at the cursor. */
  getCurrentRevisionChange(): CRevisionsChange | null {
    return this.TrackRevisionsManager.GetCurrentChange() ?? this.getHeaviestChange();
  },

  /** Of the changes at the cursor the one that is meant. */
  getHeaviestChange(): CRevisionsChange | null {
    // The order matters: the cursor is brought up to date, pending checks are completed, the
    // changes there are collected anew, and only then is the list read.
    const { TrackRevisionsManager: manager } = this;
    // What the interface shows may still be what was at the cursor before.
    this.reachCursor();
    manager.CompleteTrackChanges();
    this.UpdateSelectedReviewChanges();
    let found: CRevisionsChange | null = null;
    // The comparison is strict, so of equals the first stays: with weights 2, 5, 5 it is the
    // second change. With no changes the result is null, which settleChange ignores.
    for (const change of manager.GetSelectedChanges())
      if (!found || change.GetWeight() > found.GetWeight()) found = change;
    return found;
  },

  AcceptAllRevisionChanges(isSkipCheckLock = false, isCheckEmptyAction = true): void {
    this.settleAll(true, isSkipCheckLock, isCheckEmptyAction);
  },
  RejectAllRevisionChanges(isSkipCheckLock = false, isCheckEmptyAction = true): void {
    this.settleAll(false, isSkipCheckLock, isCheckEmptyAction);
  },

  // Skipping the lock check skips the question to the person as well: touched stays null, and
  // neither of the two checks below runs.
  settleAll(isAccepted: boolean, isSkipCheckLock: boolean, isCheckEmpty: boolean): void {
    if (!isSkipCheckLock && !this.maySettle(null, isAccepted)) return;
    const { TrackRevisionsManager: manager } = this;
    manager.CompleteTrackChanges();
    const touched = isSkipCheckLock ? null : manager.Get_AllChangesRelatedParagraphs(isAccepted);
    if (touched && this.IsSelectionLocked(changestype_Paragraph_Properties, { Elements: touched })) return;
    if (touched && this.areChangesLocked(manager.getAllChanges())) return;
    const description = isAccepted
      ? historydescription_Document_AcceptAllRevisionChanges
      : historydescription_Document_RejectAllRevisionChanges;
    const settle = (): void => {
      // Holds for the whole run and is reset in finally; left on, it would also affect later
      // deletions.
      manager.SkipPreDeleteMoveMarks = true;
      try {
        this.keepingDocumentState(() => this.settling(() => this.settleContents(isAccepted)));
      } finally {
        manager.SkipPreDeleteMoveMarks = false;
      }
      // After settling, the current change and the selection may refer to text that is gone, so
      // both are cleared before the new layout.
      manager.ClearCurrentChange();
      this.RemoveSelection();
      this.Recalculate();
      this.UpdateUndoRedo();
    };
    this.runAction(description, settle, undefined, { isCheckEmpty });
  },

  /** The document's own text has changes that no list tells of, like those of its last section. */
  settleContents(isAccepted: boolean): void {
    // Keyed by id, so the document is settled once even if the manager lists it, too.
    const contents = { [this.Id]: true, ...this.TrackRevisionsManager.Get_AllChangesLogicDocuments() };
    for (const id of Object.keys(contents)) {
      const content = g_oTableId.Get_ById<CDocumentContentBase>(id);
      // Settling one content can remove another that was listed, such as one inside a deleted
      // table.
      if (!content) continue;
      if (isAccepted) content.AcceptRevisionChanges(undefined, true);
      else content.RejectRevisionChanges(undefined, true);
      // Rejecting inserted paragraphs or accepting deleted ones can take out all elements, and a
      // content can't stay without any.
      if (content.Content.length === 0) content.ClearContent(true);
    }
    endWaiting(this, isAccepted);
  },
});
