/*
 * Accepts and rejects tracked changes in a paragraph, reports them to the revisions manager, and
 * places or finds the marks of moved text. Settling cuts the chosen range into parts of runs,
 * deals with equation elements, text and formatting in turn, and then lets the surrounding links
 * and controls react. Reporting walks the same items through a checker that joins neighbouring
 * runs into one change until it is flushed. The review type of the paragraph itself is read from
 * the run that holds its end mark.
 */
import { para_Math, para_RevisionMove } from '../../common/base/codes/paraItems.ts';
import {
  c_oKweRevisionsChangeType as kinds,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isBesideNumber } from '../../common/formatting/paragraph/NumPr.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import {
  authorOf,
  CParagraphRevisionsChangesChecker,
  changeOfSection,
} from '../review/CParagraphRevisionsChangesChecker.ts';
import type { CRevisionsChange } from '../review/CRevisionsChange.ts';
import { CParaRevisionMove, CRunRevisionMove } from '../review/moveMarks.ts';
import type { RevisionSearch, RevisionsManager } from '../review/reviewServices.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { CParagraphContentBase, ParagraphItemParent } from './items/CParagraphContentBase.ts';
import { allItems } from './items/itemWalks.ts';
import type { Paragraph } from './Paragraph.ts';
import type { RunPart } from './paragraphEditing.ts';

/**
 * The walk up from a run ends at the first parent that fails this test.
 */
const isItem = (parent: ParagraphItemParent | null): parent is CParagraphContentBase & ParagraphItemParent =>
  parent !== null && 'onTextSettled' in parent;

/**
 * An element inside an equation that can be added or removed as a whole, apart from the review
 * state of the runs in it.
 */
type EquationElement = CParagraphContentBase & {
  GetReviewType(): number;
  settleOwnRevision(type: number | undefined, isAccepted: boolean): boolean;
};
const isElement = (item: CParagraphContentBase): item is EquationElement => 'settleOwnRevision' in item;

/** Tracked changes in the paragraph. Those of its mark are the content's, for with a mark paragraphs part and join. */
export const paragraphReview = methodsOf<Paragraph>()({
  AcceptRevisionChanges(type?: number, isAll = false): void {
    this.settleRevisions(true, type, isAll);
  },

  RejectRevisionChanges(type?: number, isAll = false): void {
    this.settleRevisions(false, type, isAll);
  },

  // Order matters here: holders and removed neighbours are looked up while the review types are
  // still in place, then the text is settled, and only after that do holders, sections and
  // paragraph formatting follow. Without a selection and without isAll nothing happens. Whether
  // the paragraph's mark was added or removed is not settled here, only its text formatting and
  // move marks.
  settleRevisions(isAccepted: boolean, type: number | undefined, isAll: boolean): void {
    if (!isAll && !this.Selection.Use) return;
    const [start, end] = isAll ? [this.Get_StartPos(), this.Get_EndPos(true)] : this.getSelectedRange();
    const isMarkMeant = isAll || this.Selection_CheckParaEnd();
    // The marks of a move that go are items, too: what stands behind them moves up.
    const parts = this.partsBetween(start, end);
    if (type === kinds.MoveMark || type === kinds.MoveMarkRemove) this.removeMoveMarks(start, end, isMarkMeant);
    // With its marks the text of a move is settled too, whatever else was done to it.
    const textKind = type === kinds.MoveMark ? undefined : type;
    const isEverything = isAll && type === undefined;
    // Gathered now, because a run that has been taken out no longer leads to what was around it.
    const holders = new Set(parts.flatMap(({ run }) => this.textHoldersOf(run)));
    // The neighbours matter only on accepting, and only if some holder can outlive its text, so
    // the search is skipped otherwise.
    const isKept = isAccepted && [...holders].some((holder) => !holder.isDroppedWhenEmpty());
    const taken = isKept ? this.findRemovedWithNeighbours() : new Set<CParagraphContentBase>();
    // Comes before the loop below, which turns the list round in place and cuts the runs that are
    // looked up here.
    this.settleEquations(parts, isAccepted, textKind, isEverything);
    const controls = new Set<ContentControl>();
    // Goes from back to front, so that cutting or removing a part does not shift those still to
    // come.
    for (const { run, from, to } of parts.reverse()) {
      if (run.GetReviewType() !== reviewtype_Common)
        for (const control of run.GetParentContentControls()) {
          control.followWrittenDay();
          controls.add(control);
        }
      if (!run.IsParaEndRun()) {
        // Just the chosen stretch is settled: with 2 to 5 chosen in a run of 8, the text before
        // and after it keeps its tracked change.
        const part = run.cutOut(from, to);
        part.settleRevision(isAccepted, textKind);
        // Text whose removal was rejected may have been added before: nothing stays open.
        if (type === undefined) part.settleRevision(isAccepted);
      } else if (type === kinds.MoveMarkRemove) run.RemoveReviewMoveType();
      else {
        // TextPr follows the formatting of the end mark. It is renewed only if a tracked change
        // was there and is now gone, since a type that doesn't fit leaves the change open.
        const isChanged = run.HavePrChange();
        run.settleFormatting(isAccepted, type);
        if (isChanged && !run.HavePrChange()) this.TextPr.Set_Value(run.Pr.Copy());
      }
    }
    // Each control follows once, after all parts are settled, so that it sees the final text.
    for (const control of controls) control.followSign();
    // An emptied holder is told whether its neighbours were removed too, one that still has
    // content hears only of a rejection.
    for (const holder of holders)
      if (holder.IsEmpty()) holder.onTextSettled(isAccepted, taken.has(holder));
      else if (!isAccepted) holder.onTextKept();
    if (isEverything) this.removeAllMoveMarks();
    if (type === undefined && isMarkMeant) this.getEndedSection()?.settleChange(isAccepted);
    // Paragraph formatting belongs to the paragraph as a whole, so a partial selection leaves its
    // change open.
    const isWhole = isAll || this.IsSelectedAll();
    if (isWhole && (type === undefined || type === kinds.ParaPr)) {
      const { PrChange } = this.Pr;
      // The former formatting has to be put back before the record of it is removed.
      if (PrChange && !isAccepted) this.SetDirectParaPr(PrChange);
      this.RemovePrChange();
      this.settleNumbering();
    }
    // The content is put in order first, then the cursor is fitted to it, and the list of changes
    // is renewed last, from the final state.
    this.Correct_Content();
    this.Correct_ContentPos(false);
    this.updateTrackRevisions();
  },

  /** Files can say who gave the paragraph its number, and which one it had before. */
  settleNumbering(): void {
    // Leaves the properties untouched when there is nothing to drop, so that no needless change is
    // made.
    if (!this.Pr.kept?.some(({ item }) => isBesideNumber(item))) return;
    const pr = this.Pr.Copy(true);
    pr.kept = pr.kept?.filter(({ item }) => !isBesideNumber(item));
    this.SetDirectParaPr(pr);
  },

  /** Whether nothing stands before a place, or between another one and it, but text that is marked as removed. */
  isStruckUpTo(place: CParagraphContentPos, start?: CParagraphContentPos): boolean {
    // Parts of no length don't count, and with no parts at all the answer is true. One unremoved
    // character in between makes it false.
    return this.partsBetween(start ?? this.Get_StartPos(), place).every(
      ({ run, from, to }) => from === to || run.GetReviewType() === reviewtype_Remove,
    );
  },

  // True only if the mark is a tracked insertion and the current user made it; a missing end run
  // gives false.
  isAddedByUser(): boolean {
    const isAdded = this.GetReviewType() === reviewtype_Add;
    return isAdded && this.GetParaEndRun()?.GetReviewInfo()?.IsCurrentUser() === true;
  },

  /** A section that a tracked change lets end here would stay once that is rejected. */
  isEndKeptByRejecting(): boolean {
    // Needs tracking to be on. A paragraph whose mark the user added is left out, because
    // rejecting takes that mark away as well.
    return this.LogicDocument?.IsTrackRevisions() === true && !this.isAddedByUser();
  },

  /** The section that ends with the paragraph. */
  getEndedSection(): SectPr | null {
    // The last paragraph of a table cell has no next one either, so the parent must be the
    // document itself before the final section is meant.
    const isLast = this.Next === null && (this.Parent as object | null) === this.LogicDocument;
    return isLast ? (this.LogicDocument?.GetFinalSectPr?.() ?? null) : this.SectPr;
  },

  /** The items whose text stands between other text, or the mark, that was removed as well. */
  findRemovedWithNeighbours(): Set<CParagraphContentBase> {
    // Numbers the runs from left to right and notes for each holder its first and last run. A link
    // over runs 1 and 2 has runs 0 and 3 as neighbours, and both must be marked as removed for it
    // to be found.
    const runs = this.partsBetween(this.Get_StartPos(), this.Get_EndPos(false)).map(({ run }) => run);
    const spans = new Map<CParagraphContentBase, { from: number; to: number }>();
    // The first index is kept and the last overwritten, so nested holders each get their full
    // span.
    for (const [index, run] of runs.entries())
      for (const holder of this.holdersOf(run))
        spans.set(holder, { from: spans.get(holder)?.from ?? index, to: index });
    // A tracked end mark counts as one more neighbour on the right, while an untracked one is
    // ignored. The end run must exist here, for without it the review type would be the common
    // one.
    if (this.GetReviewType() !== reviewtype_Common) runs.push(this.GetParaEndRun()!);
    const isRemoved = (index: number): boolean => runs[index]?.GetReviewType() === reviewtype_Remove;
    const found = new Set<CParagraphContentBase>();
    for (const [item, { from, to }] of spans) {
      // At the edge of the paragraph only one neighbour is left to decide. An item with none on
      // either side is not found, as nothing around it was removed.
      const beside = [from - 1, to + 1].filter((index) => runs[index]);
      if (beside.length > 0 && beside.every(isRemoved)) found.add(item);
    }
    return found;
  },

  /** The elements of equations: each as a whole before what it holds. */
  settleEquations(
    parts: readonly RunPart[],
    isAccepted: boolean,
    type: number | undefined,
    isEverything: boolean,
  ): void {
    // Only runs inside equations lead to elements, and the set lets the check below ask quickly
    // whether a run was chosen.
    const runs = new Set(parts.flatMap(({ run }) => (run.IsMathRun() ? [run] : [])));
    // Holders come from the inside out, so they are reversed to have an outer element settled
    // before the inner ones. The set keeps one entry for an element that several runs share.
    const elements = new Set([...runs].flatMap((run) => this.holdersOf(run).filter(isElement).reverse()));
    // Text that comes or goes with it is to be settled as well.
    const isCovered = (element: EquationElement): boolean => {
      const review = element.GetReviewType();
      // A run left out of the choice blocks the element only if it has text and the same review
      // type. If a fraction and both its runs were inserted and just one run is chosen, the
      // fraction stays open.
      return !element.CheckRunContent(
        (run) => run.Content.length > 0 && !runs.has(run) && run.GetReviewType() === review,
      );
    };
    for (const element of elements) {
      // An inner element may already have gone together with an outer one, and then has no
      // position any more.
      if (this.Get_PosByElement(element) === null || !isCovered(element)) continue;
      // The second call is for an element that was both added and removed: settling one may leave
      // the other open, and after settling everything nothing should.
      if (element.settleOwnRevision(type, isAccepted) && isEverything) element.settleOwnRevision(type, isAccepted);
    }
  },

  /** The links, controls and fields around a run, from the inside out. */
  holdersOf(run: ParaRun): CParagraphContentBase[] {
    // The result starts with the nearest holder. Callers rely on this order, settleEquations by
    // reversing it and textHoldersOf by cutting off its front.
    const holders: CParagraphContentBase[] = [];
    for (let holder = run.Parent; isItem(holder); holder = holder.Parent) holders.push(holder);
    return holders;
  },

  /** Of those around a run in an equation, the equation and what stands around it. */
  textHoldersOf(run: ParaRun): CParagraphContentBase[] {
    // In an equation the inner elements are dropped, since settleEquations deals with them. For a
    // run in a fraction of an equation inside a link, the equation and the link remain.
    const holders = this.holdersOf(run);
    return run.IsMathRun() ? holders.slice(holders.findIndex(({ Type }) => Type === para_Math)) : holders;
  },

  /** Once everything is settled nothing has been moved. */
  removeAllMoveMarks(): void {
    // The list is copied first, because removing marks changes the content that is being walked.
    for (const item of [...allItems(this.Content)])
      if (item instanceof CParaRevisionMove) item.RemoveThisMarkFromDocument();
    const mark = this.GetParaEndRun();
    // Counts down so that a removal doesn't shift what is still to be checked: with marks at 1 and
    // 2, taking out 2 leaves 1 in place.
    for (let index = (mark?.Content.length ?? 0) - 1; index >= 0; index--)
      if (mark!.Content[index]!.Type === para_RevisionMove) mark!.RemoveFromContent(index, 1, true);
  },

  /** Takes out the marks of the move that is being accepted or rejected. */
  removeMoveMarks(start: CParagraphContentPos, end: CParagraphContentPos, isMarkMeant: boolean): void {
    // Does nothing unless the manager is in the middle of a move. Marks of other moves in the
    // range stay and are only registered with the current one, and of its own marks just those for
    // the same side, source or target, are removed.
    const manager = this.LogicDocument?.GetTrackRevisionsManager?.();
    const move = manager?.GetProcessTrackMove();
    if (!manager || !move) return;
    if (isMarkMeant) this.GetParaEndRun()?.RemoveTrackMoveMarks({ GetProcessTrackMove: () => move });
    // Takes in the whole top-level items at both ends of the range, even if the range starts or
    // ends inside them.
    for (const mark of [...allItems(this.Content.slice(start.Get(0), end.Get(0) + 1))]) {
      if (!(mark instanceof CParaRevisionMove)) continue;
      if (mark.GetMarkId() !== move.GetMoveId()) move.RegisterOtherMove(mark.GetMarkId());
      else if (mark.IsFrom() === move.IsFrom()) mark.RemoveThisMarkFromDocument();
    }
  },

  // The list of changes

  /** Gives the manager everything that is tracked in the paragraph. */
  CheckRevisionsChanges(manager: RevisionsManager): void {
    // The checker holds an open text change and an open formatting change, and neighbouring runs
    // can extend them until they are flushed. A flush left out would let changes run together
    // across a border.
    const checker = new CParagraphRevisionsChangesChecker(this, manager);
    for (const item of allItems(this.Content)) {
      if (item instanceof CParaRevisionMove) {
        // A move mark ends the open insertion or deletion but not the formatting change, which may
        // run on across it.
        checker.FlushAddRemoveChange();
        checker.AddReviewMoveMark(item, this.Get_PosByElement(item)!);
        continue;
      }
      // Links and controls are followed by their own items.
      if (!item.IsRun() && item.Type !== para_Math) continue;
      item.CheckRunContent((run) => {
        // Empty runs are skipped without a flush, so they don't split a change that goes on behind
        // them. Returning false keeps the walk going.
        if (run.IsParaEndRun() || run.GetElementsCount() === 0) return false;
        if (run.GetReviewType() === reviewtype_Common && !run.HavePrChange()) {
          checker.FlushAddRemoveChange();
          checker.FlushTextPrChange();
          return false;
        }
        const from = this.Get_PosByElement(run)!;
        // Copied before the offsets are added, so that both ends start from the run's own position
        // and stay independent.
        const to = from.Copy();
        from.Add(0);
        to.Add(run.GetElementsCount());
        checker.handleRun(run, from, to);
        return false;
      });
    }
    // The order lets formatting of the last text go on into the end mark: text changes are closed
    // first, then the mark is handed over, and only then is the formatting change closed.
    checker.FlushAddRemoveChange();
    const mark = this.GetParaEndRun();
    if (mark) checker.handleTextPr(mark, this.Get_EndPos(false), this.Get_EndPos(true));
    checker.FlushTextPrChange();
    this.checkMarkChanges(checker);
  },

  // Reports what hangs on the paragraph rather than on its text: move marks in the end run, the
  // added or removed mark, paragraph formatting and the section. The change of the mark covers
  // just the stretch from before it to behind it, that of the formatting the whole paragraph.
  checkMarkChanges(checker: CParagraphRevisionsChangesChecker): void {
    const StartPos = this.Get_EndPos(false);
    const EndPos = this.Get_EndPos(true);
    const mark = this.GetParaEndRun();
    for (const element of mark?.Content ?? [])
      if (element.Type === para_RevisionMove) checker.AddReviewMoveMark(element as CRunRevisionMove, EndPos);
    const info = mark?.GetReviewInfo();
    const type = mark?.GetReviewType();
    if (info && type !== reviewtype_Common) {
      const kind = type === reviewtype_Add ? kinds.ParaAdd : kinds.ParaRem;
      checker.add(kind, '', { ...authorOf(info), StartPos, EndPos }).SetMoveType(info.GetMoveType());
    }
    const { PrChange, ReviewInfo: prInfo } = this.Pr;
    // A formatting change is reported only if it is known who made it, as the entry needs an
    // author.
    if (PrChange && prInfo)
      checker.add(kinds.ParaPr, this.Pr.GetDiffPrChange(), {
        ...authorOf(prInfo),
        StartPos: this.Get_StartPos(),
        EndPos,
      });
    // Goes straight to the manager, as there is no run of text for the checker to join.
    if (this.SectPr?.PrChange) checker.RevisionsManager.AddChange(this.Id, changeOfSection(this, this.SectPr));
  },

  // Null means that there is no manager or no position, an empty list that no change applies.
  // Changes that aren't about text come back for any position in the paragraph.
  private_GetReviewChangesByContentPos(position?: CParagraphContentPos | null): CRevisionsChange[] | null {
    const manager = this.LogicDocument?.GetTrackRevisionsManager?.();
    if (!manager || !position) return null;
    return manager
      .GetElementChanges(this.Id)
      .filter((change) => !change.IsTextChange() || change.overlaps(position, position));
  },

  /** Tells the manager which changes the selection or the cursor touches, and where they are shown. */
  CollectSelectedReviewChanges(manager: RevisionsManager): void {
    const document = this.LogicDocument;
    // The lines and pages read below are only there after layout, so nothing is collected before
    // it.
    if (!this.IsRecalculated() || !document) return;
    const isSelected = this.Selection.Use;
    const cursor = this.Get_ParaContentPos();
    // Without a selection the cursor stands for both ends, and text changes are tested against a
    // range of no length.
    const [start, end] = isSelected ? this.getSelectedRange() : [cursor, cursor];
    const { Page, Line } = this.Get_ParaPosByContentPos(start);
    const [page, line] = [this.Pages[Page], this.Lines[Line]];
    // If the page or line can't be found, page and place all fall back to 0, and the changes are
    // still collected.
    const absolute = page && line ? this.GetAbsolutePage(Page) : 0;
    const x = page && line ? (document.Get_PageLimits?.(absolute).XLimit ?? page.XLimit) : 0;
    const y = page && line ? page.Y + line.Top : 0;
    for (const change of manager.GetElementChanges(this.Id)) {
      // With just a cursor, changes of the paragraph, its mark and its section count as touched
      // wherever it stands. With a selection, formatting needs the whole paragraph and the mark or
      // section needs the end to be included; text changes need an overlap in both cases.
      const isTouched =
        (change.IsParaPrChange() && (!isSelected || this.IsSelectedAll())) ||
        ((change.IsParagraphContentChange() || change.IsSectionChange()) && (!isSelected || this.IsSelectionToEnd())) ||
        (change.IsTextChange() && change.overlaps(start, end));
      if (!isTouched) continue;
      change.SetInternalPos(x, y, absolute);
      manager.AddSelectedChange(change);
    }
  },

  // One step of a search that visits elements in turn: the current element is recognised first,
  // and the next one visited is the result. If paragraph A is current and B follows, A only sets
  // the flag and B is found.
  GetRevisionsChangeElement(search: RevisionSearch): void {
    const askDrawings = (isForward: boolean): void => {
      // Drawings come before their paragraph when searching forward and after it, in reverse, when
      // searching backward, so both directions pass the same sequence.
      if (search.GetDirection() > 0 !== isForward) return;
      const drawings = this.GetAllDrawingObjects();
      for (const drawing of isForward ? drawings : drawings.reverse())
        if (!search.IsFound()) drawing.GetRevisionsChangeElement(search);
    };
    if (search.IsFound()) return;
    askDrawings(true);
    if (search.IsFound()) return;
    if (search.IsCurrentFound()) search.SetFoundedElement(this);
    else if (search.GetCurrentElement() === this) search.SetCurrentFound();
    askDrawings(false);
  },

  // Moves

  /** Puts one end of a tracked move beside the selected text. */
  AddTrackMoveMark(isFrom: boolean, isStart: boolean, id: string): void {
    if (!this.Selection.Use) return;
    // Behind the end mark there is no room for an item, so the end of a move that includes it is
    // kept as an element inside the end run.
    if (!isStart && this.Selection_CheckParaEnd()) {
      const run = this.GetParaEndRun()!;
      run.Add_ToContent(run.Content.length, new CRunRevisionMove(false, isFrom, id));
      return;
    }
    const mark = new CParaRevisionMove(isStart, isFrom, id);
    // Inserting shifts positions, hence the selection is held over the insertion and supplies the
    // two ends.
    this.keepSelectionOver((start, end) => this.insertAt(isStart ? start : end, mark));
  },

  /** The move whose mark stands at an end of the selection. */
  CheckTrackMoveMarkInSelection(isStart: boolean, isEndChecked = true): string | null {
    // Walks outward from the edge of the selection, left for the start and right for the end,
    // until a move mark or text stops it. With the selection starting in item 4, an empty item 3
    // and a start mark at 2, the id of that mark is returned; with text in item 3 the result is
    // null.
    const [start, end] = this.getSelectedRange();
    if (!isStart && isEndChecked) {
      const mark = this.GetParaEndRun()?.Content.find((element) => element.Type === para_RevisionMove);
      if (mark && this.Selection_CheckParaEnd()) return (mark as CRunRevisionMove).GetMarkId();
    }
    const step = isStart ? -1 : 1;
    for (let index = (isStart ? start : end).Get(0); this.Content[index]; index += step) {
      const item = this.Content[index]!;
      // The first mark met decides: one for the opposite end of a move gives null, and nothing
      // behind it is looked at.
      if (item instanceof CParaRevisionMove) return item.IsStart() === isStart ? item.GetMarkId() : null;
      // The item at the edge itself is passed even with text in it, for the selection may begin or
      // end inside it.
      const isPassed = item.IsEmpty() || index === (isStart ? start : end).Get(0);
      if (!isPassed) return null;
    }
    return null;
  },

  // Without an end run the paragraph counts as untracked.
  GetReviewType(): number {
    return this.GetParaEndRun()?.GetReviewType() ?? reviewtype_Common;
  },
});
