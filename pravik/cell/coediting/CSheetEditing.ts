import type { SharedChanges } from '../../common/api/Sharing.ts';
import { historyitem_Cell_ChangeValue } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { setCollaborativeEditing } from '../../common/base/globals.ts';
import type { CoEditing, SharedSteps } from '../../common/base/services.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { type ForeignChanges, SessionPart } from '../../common/history/coediting/SessionPart.ts';
import type { EditorMessage, SessionMessage, SessionRights } from '../../common/history/coediting/sessionMessages.ts';
import { stepsSince, wayBack } from '../../common/history/coediting/wayBack.ts';
import {
  createPoint,
  Follows,
  type HistoryPoint,
  isTold,
  type SpreadsheetHistory,
  type SpreadsheetHistoryItem,
} from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_CellValueData,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { applyFilter, filtersOf } from '../tables/filterRows.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { fateOfBelongings, isTablePlaceTaken } from './belongingsChanges.ts';
import { CellLocks } from './CellLocks.ts';
import { ChangedPlaces, cellsSaid } from './ChangedPlaces.ts';
import { type Change, changesOf, isBelongings, isOfValue, type MoveForm, removesNames } from './changes.ts';
import { DrawingChanges } from './DrawingChanges.ts';
import { EntryMoves, movesOf } from './EntryMoves.ts';
import { hasFiltered, isOfFilter } from './filterChanges.ts';
import { withFormats } from './formatPlaces.ts';
import { GrowingLists } from './GrowingLists.ts';
import { cellsNamed, type Ground, groundOf, heldByItems, nameOfCells } from './heldThings.ts';
import { isLook, isSeen, sameLook } from './looks.ts';
import { isBroken, Moves, nameGivenBy } from './Moves.ts';
import { isPossible, makeChange } from './makeChange.ts';
import { headingsIn, NewHeaders } from './newHeaders.ts';
import { isOfComments, isStepOfComments } from './onlyComments.ts';
import { backOf, isBlockMove, isMover, placeBehind } from './placeAfter.ts';
import { areLinesParted, isMadeAnew, reverseStep, wereCellsElsewhere } from './reverseStep.ts';
import { isKnown, SharedStep, standingOf, withoutReversed } from './SharedStep.ts';
import { _DeserializeUndoRedoElems, SerializeHistory } from './serializeHistory.ts';
import {
  type ChangesHead,
  g_oStepHeads,
  headOf,
  headOfLost,
  type ListsHead,
  type LostFormula,
  lostIn,
  type ReversalHead,
  StepHead,
} from './stepHeads.ts';

// Everybody makes the accepted changes in one order, and always on the same workbook: own steps that nobody has yet are taken
// back before others' changes are made, and then made again on top of them. What travels is what somebody did, by its values;
// what follows from it, as the formulas that name cells which have moved, everybody finds anew.

/** What the editor does for changes that come from outside. */
export interface SharedWorkbook {
  /** Nobody is in the middle of something: a drag, a long pasting, or a formula or dialog, which name places as they were. */
  canTakeChanges(areOfOthers: boolean): boolean;
  /** Runs changes from outside and shows them. What people have selected goes where its cells are by then. */
  takeChanges(run: () => Moves, member?: string): void;
  /** Somebody has replaced what the person did at the same moment. `useOwn` puts that back, where it can. */
  tellOverruled(member: string, useOwn: (() => void) | null): void;
  /** Somebody has removed what the person changed at the same moment. */
  tellRemoved(member: string): void;
  /** Others have gone on from what the person takes back, or brings back: nothing of that is left to do. */
  tellNothingLeft(member: string | null): void;
  /** Somebody holds what the person wants to change. */
  tellLocked(member: string | null): void;
  /** The person may only comment, and has done more. */
  tellForbidden(): void;
  /** Others hold something else now. */
  showLocks(): void;
}

/** So many steps are made anew at most when one goes from under them: nobody waits for more. */
const longestWay = 500;

/** Sheets that come and go, and cells that go from one to another, take more with them than their places. */
const isWithinSheet = (item: SpreadsheetHistoryItem): boolean =>
  !isTold(item) ||
  (item.SheetId !== null &&
    changesOf(item).every(
      ({ nSheetId, oData }) =>
        (oData as Partial<MoveForm>).target === undefined || (oData as Partial<MoveForm>).target === nSheetId,
    ));

/** A formula names cells again that came back. That follows from their return, but can't be found anew from it. */
function isNamedAgain({ Type, Data, IsReversed }: SpreadsheetHistoryItem): boolean {
  if (Type !== historyitem_Cell_ChangeValue || !(Data instanceof UndoRedoData_CellSimpleData)) return false;
  const { oOldVal, oNewVal } = Data as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData | null>;
  const [isGone, isThere] = [oOldVal, oNewVal].map((value) => value?.formula?.includes('#REF!'));
  return IsReversed ? isThere === true && isGone === false : isGone === true && isThere === false;
}

/** Whether somebody has said something of a cell that isn't there any more where the change is made now. */
const isCellGone = (change: Change, moved: readonly Change[]): boolean =>
  cellsSaid(change).length > 0 && !moved.some((one) => cellsSaid(one).length > 0);

/** A part of an own step: what is told, or a change of drawings that others see in what the sheet keeps of these. */
type OwnPart = readonly Change[] | CChangesBase;

export class CSheetEditing extends SessionPart<HistoryPoint> implements CoEditing, SharedSteps, SharedChanges {
  readonly steps = this;
  /** The steps that everybody has, in the order in which all have made them. */
  private readonly shared: SharedStep[] = [];
  private readonly byId = new Map<string, SharedStep>();
  private readonly own = new WeakMap<HistoryPoint, SharedStep>();
  private ownCount = 0;
  private readonly lists: GrowingLists;
  private readonly moved = new EntryMoves((id) => this.byId.get(id));

  constructor(
    protected readonly history: SpreadsheetHistory,
    private readonly workbook: Workbook,
    private readonly view: SharedWorkbook,
    private readonly tell: (message: EditorMessage) => void,
  ) {
    super();
    this.locks = new CellLocks(tell, ({ entry, ...place }) => this.moved.placeAt(place, entry, this.index));
    history.CollaborativeEditing = this;
    setCollaborativeEditing(this);
    // What was done before nobody can take back any more: nobody else knows it.
    history.Clear();
    // Everybody has all styles before anybody uses one.
    for (const { Name } of workbook.CellStyles.DefaultStyles) if (Name) workbook.CellStyles._prepareCellStyle(Name);
    this.lists = new GrowingLists(workbook);
  }

  // What comes from the session

  protected get canExchange(): boolean {
    return this.view.canTakeChanges(this.waiting.some(({ type }) => type === 'saveChanges'));
  }
  protected takeForeign(changes: readonly ForeignChanges[]): void {
    this.view.takeChanges(() => this.makeForeign(changes), changes.at(-1)!.member);
  }
  protected tellOverruled(member: string, useOwn: (() => void) | null): void {
    // One thing is told at a time: what can still be chosen counts more.
    this.removing = null;
    this.view.tellOverruled(member, useOwn);
  }
  protected reversalOf(point: HistoryPoint): HistoryPoint | null {
    const { first } = this.stepOf(point);
    const last = this.history.Points.findLast((one) => this.own.get(one)?.first === first);
    const step = last && this.own.get(last);
    return step?.of && !step.isRedo ? last! : null;
  }
  protected bringBack(reversals: readonly HistoryPoint[]): void {
    this.reverseAll(reversals, true);
    // There people see what it is.
    this.workbook.handlers?.trigger('updateAfterHistory', reversals.at(-1)?.SelectRange ?? null);
  }
  protected tellNothingLeft(member: string | null): void {
    this.view.tellNothingLeft(member);
  }

  override receive(message: SessionMessage): void {
    const { locks } = this;
    if (message.type === 'session') locks.member = message.member;
    if (message.type === 'getLock' || message.type === 'releaseLock') {
      locks.take(message);
      this.view.showLocks();
      return;
    }
    if (message.type === 'saveChanges') {
      this.moved.announce(message);
      if (message.rights !== 'comment' && !this.isFast) locks.noteUnseen(message.releaseLocks, message.member);
    }
    super.receive(message);
  }

  // What people hold

  /** Others see at once what the person does. Who saves for that holds what he has changed until then. */
  isFast = true;
  private readonly locks: CellLocks;

  /** Cells are named by the place where they are now. */
  heldByOthers(): ReadonlyMap<string, readonly string[]> {
    const held = this.locks.heldByOthers();
    const { moves } = held.size ? this.groundBehind() : { moves: [] };
    const nameNow = (name: string): string | readonly string[] => {
      if (!cellsNamed(name)) return name;
      const place = placeBehind(this.locks.placeOf(name), moves);
      return place ? nameOfCells(place, 0) : [];
    };
    return new Map([...held].map(([member, names]) => [member, names.flatMap(nameNow)]));
  }

  /** Where own steps up to one have led that nobody else has; without one, all. */
  private groundBehind(last = this.unsent.length): Ground {
    const steps = this.unsent.slice(0, last).map((point) => this.stepOf(point));
    return groundOf(this.index, withoutReversed(steps));
  }
  /** What others must not hold while a step is made that they don't have yet. */
  private heldBy(point: HistoryPoint): Set<string> {
    return heldByItems(point.Items, this.groundBehind(this.unsent.indexOf(point)));
  }

  /** Somebody else holds what the last step has changed, or the person may not do that: it must not stand. */
  isStepRefused(): boolean {
    if (!this.isAllowed(this.history.LastItems)) {
      this.view.tellForbidden();
      return true;
    }
    if (this.isFast && this.locks.isEmpty) return false;
    const names = this.heldBy(this.unsent.at(-1)!);
    const other = this.locks.findOther(names);
    if (other !== null) this.view.tellLocked(other);
    else if (!this.isFast) this.locks.claim(names, this.index);
    return other !== null;
  }

  /** Takes back what the person has done to things that somebody else had a moment before. */
  settleLocks(): void {
    const { refused } = this.locks;
    if (!refused.size || !this.canExchange) return;
    const steps = this.standing.filter((point) => this.locks.isRefused(this.heldBy(point)));
    if (steps.length) {
      this.reverseAll(steps);
      this.view.tellLocked(refused.values().next().value ?? null);
    }
    refused.clear();
  }

  // Who may only comment

  private isAllowed(items: readonly SpreadsheetHistoryItem[]): boolean {
    return this.ownRights !== 'comment' || isStepOfComments(items);
  }
  private isForbidden(point: HistoryPoint, rights: SessionRights): boolean {
    const step = this.own.get(point);
    // Some steps are nothing to others.
    if (rights === 'edit' || (!step?.of && !point.Items.some((item) => isTold(item) && changesOf(item).length)))
      return false;
    return rights === 'view' || !isStepOfComments((step?.first.point ?? point).Items);
  }
  protected override isLeftOut(steps: readonly HistoryPoint[], rights: SessionRights): boolean {
    return steps.some((point) => this.isForbidden(point, rights));
  }
  protected settleRights(rights: SessionRights, end = Number.POSITIVE_INFINITY): void {
    // What is under way may have come before the person lost the right.
    if (rights === 'edit' || !this.canExchange || this.sent > this.accepted) return;
    const { history, unsent } = this;
    const late = unsent.slice(0, end - this.accepted);
    const gone = new Set(late.filter((point) => this.isForbidden(point, rights)));
    if (!gone.size) return;
    this.view.takeChanges(() => {
      const moves = new Moves(this.workbook);
      this.change(() => {
        const own = unsent.map((point) => ({ point, parts: this.partsOf(point) }));
        for (const point of unsent.toReversed()) history.Replay(point.Items, true);
        history.RemoveSteps(gone);
        for (const { point, parts } of own)
          if (gone.has(point)) this.passBy(parts, moves);
          else this.makeAgain(point, parts, moves, this.member);
      });
      return moves;
    });
    this.view.tellForbidden();
  }
  /** Later steps were made on top of one that is gone: they find their places without it. */
  private passBy(parts: readonly OwnPart[], moves: Moves): void {
    const items = this.history.RecordApart(() => {
      for (const part of parts)
        if (!('Redo' in part))
          for (const change of part) {
            const made = moves.take(change).filter((now) => this.make(now, null, true));
            if (!made.length) moves.leaveOut(change);
          }
    });
    this.replay(items, true, moves);
  }

  /** Steps that stand, and that nobody else has yet. */
  private get standing(): HistoryPoint[] {
    const { unsent } = this;
    const last = new Map(unsent.map((point) => [this.stepOf(point).first, point]));
    return unsent.filter((point) => {
      const { first, of, isRedo } = this.stepOf(point);
      return last.get(first) === point && (!of || isRedo);
    });
  }
  private reverseAll(steps: readonly HistoryPoint[], isRedo = false): void {
    this.view.takeChanges(() => {
      const moves = new Moves(this.workbook);
      this.change(() => this.takeBackSteps(steps, moves, isRedo));
      return moves;
    });
  }
  private takeBackSteps(points: readonly HistoryPoint[], moves: Moves, isRedo = false): void {
    for (const point of isRedo ? points : points.toReversed()) this.reversePoint(point, isRedo, moves);
  }

  /** What each of the others has changed. */
  private changedBy(foreign: readonly SharedStep[]): Map<string, ChangedPlaces> {
    const changed = new Map(foreign.map(({ author }) => [author, new ChangedPlaces(this.workbook)]));
    for (const { author, point } of foreign) {
      const headings = headingsIn(point.Items);
      for (const item of point.Items)
        for (const [member, places] of changed) places.pass(item, member === author && !headings.has(item));
    }
    return changed;
  }
  /** Who was first has changed something: what the person has made of the same at that moment goes. */
  private giveWay(point: HistoryPoint, rival: string, moves: Moves): void {
    this.giveUp(point, rival);
    if (!point.again) this.overruled.push(point);
    const step = this.stepOf(point);
    const items = this.takeBack(step, [...this.madeUntil(step), step], null);
    this.addReversal(point, items, false, point);
    moves.giveWay(step);
  }
  /** Steps that are done once more on what others have made, and who that was. */
  private readonly repeated = new Map<HistoryPoint, string>();
  /** Steps that stand in the way of what others were first to make, and who that was. */
  private readonly lost = new Map<HistoryPoint, string>();
  /** Who has removed what the person was changing. */
  private removing: string | null = null;
  private giveUp(point: HistoryPoint, rival: string, isRemoved = false): void {
    // What the person has taken back is no loss.
    if (!this.standing.includes(point)) return;
    if (point.again) this.repeated.set(point, rival);
    else if (isRemoved) this.removing = rival;
    else this.overruling = rival;
  }
  override Apply_Changes(): void {
    super.Apply_Changes();
    const repeated = [...this.repeated];
    this.repeated.clear();
    for (const [point, rival] of repeated) if (!point.again!()) this.tellOverruled(rival, null);
    const { removing } = this;
    this.removing = null;
    if (removing !== null) this.view.tellRemoved(removing);
  }

  /** Who has given other values to the cells of a step, or has chosen something else for the same. */
  private rivalOf({ Items, again }: HistoryPoint, changed: ReadonlyMap<string, ChangedPlaces>): string | null {
    // What can be done once more loses nothing by that.
    const isOfValues = !again && Items.some((item) => isTold(item) && changesOf(item).some(isOfValue));
    const headings = headingsIn(Items);
    let rival: string | null = null;
    for (const item of Items) {
      const changes = isTold(item) && !headings.has(item) && !this.following.has(item) ? changesOf(item) : [];
      for (const [member, places] of changed) {
        const isTaken = (one: Change): boolean => places.hasValueOf(one) || (!isOfValues && places.hasChoiceOf(one));
        if (rival === null && changes.some(isTaken)) rival = member;
        places.pass(item, false);
      }
    }
    return rival;
  }

  protected onShared(steps: readonly HistoryPoint[]): void {
    // No changes of others stand between the last entry and this one.
    const entry = this.index + 1;
    const own = steps.map((point) => Object.assign(this.stepOf(point), { entry }));
    for (const step of own) this.share(step);
    this.moved.set(entry, own);
    this.locks.followMoves();
    this.lists.onAccepted();
  }

  private share(step: SharedStep): void {
    this.shared.push(step);
    this.byId.set(step.id, step);
  }

  /** For what needs results while everything else waits for the last change. */
  private calculate(): void {
    const { dependencyFormulas: graph } = this.workbook;
    graph.unlockRecal();
    graph.finishCalculation();
    graph.lockRecal();
  }

  /** Recalculates and shows once, whatever `change` does. */
  private change(change: () => void): void {
    const { workbook, history } = this;
    const { dependencyFormulas: graph } = workbook;
    const active = workbook.getActiveWs()?.getId() ?? null;
    graph.lockRecal();
    workbook.bCollaborativeChanges = true;
    try {
      change();
    } finally {
      workbook.bCollaborativeChanges = false;
      // Everybody looks at a sheet of their own.
      const sheet = active === null ? null : workbook.getWorksheetById(active);
      if (sheet && !sheet.getHidden()) workbook.setActive(sheet.getIndex());
      graph.followSpillFormats();
      graph.unlockRecal();
      workbook.sortDependency();
      history.ClearRedo();
    }
  }

  protected takeOwn(changes: Uint8Array[], member: string): void {
    const { index } = this;
    const message: ForeignChanges = { type: 'saveChanges', index, member, time: 0, changes, releaseLocks: [] };
    this.view.takeChanges(() => this.makeForeign([message], true));
  }

  /** What the person had done under an earlier name: others don't have it yet. */
  private makeOwn(steps: readonly SharedStep[]): void {
    const known = new Map<SharedStep | null, SharedStep>();
    const points = steps.map((step) => {
      this.byId.delete(step.id);
      const point = createPoint(0, [...step.point.Items]);
      const own = new SharedStep(this.member, ++this.ownCount, point, known.get(step.of) ?? null, step.isRedo);
      own.lost = step.lost;
      this.own.set(point, own);
      known.set(step, own);
      return point;
    });
    this.history.InsertSteps(this.accepted, points);
  }

  private makeForeign(messages: readonly ForeignChanges[], areOwn = false): Moves {
    const { history, workbook, unsent } = this;
    const moves = new Moves(workbook);
    const own = unsent.map((point) => ({ point, parts: this.partsOf(point) }));
    const known = this.shared.length;
    this.locks.noteSeen();
    this.change(() => {
      for (const point of unsent.toReversed()) history.Replay(point.Items, true);
      const ownLists = this.lists.takeOwn();
      for (const message of messages) {
        const before = this.shared.length;
        this.makeEntry(message, moves);
        this.index = message.index;
        if (!areOwn) this.moved.set(message.index, this.shared.slice(before));
      }
      this.locks.followMoves();
      if (areOwn) this.makeOwn(this.shared.splice(known));
      const { first, step } = this.lists.putOwnBack(ownLists, !areOwn);
      const standing = new Set(this.standing);
      let changed = own.length ? this.changedBy(this.shared.slice(known)) : new Map<string, ChangedPlaces>();
      for (const { point, parts } of own) {
        this.makeAgain(point, withFormats(parts, first, step), moves, messages.at(-1)!.member);
        const behind = new Map([...changed].map(([member, places]) => [member, places.copy()]));
        const other = this.rivalOf(point, behind);
        const rival = this.repeated.get(point) ?? this.lost.get(point) ?? other;
        // What the person has made behind a step that gives way is made again as if that had never been.
        if (rival !== null && standing.has(point)) this.giveWay(point, rival, moves);
        else changed = behind;
      }
      this.lost.clear();
    });
    return moves;
  }

  private makeEntry({ member, changes: entry, rights }: ForeignChanges, moves: Moves): void {
    const isCommenting = rights === 'comment';
    const known = this.shared.length;
    let isAllowed = true;
    let head: Change | null = null;
    let changes: Change[] = [];
    let lost: LostFormula[] = [];
    const lists: ListsHead[] = [];
    const makeStep = (): void => {
      if (head) isAllowed &&= this.makeStep(member, head, { changes, lost }, moves, isCommenting);
      changes = [];
      lost = [];
    };
    for (const change of _DeserializeUndoRedoElems(entry)) {
      if (change.oClass !== g_oStepHeads) {
        changes.push(change);
        continue;
      }
      if (change.nActionType === StepHead.Lists) {
        // Comments need none to be made.
        if (isCommenting) lists.push(change.oData as ListsHead);
        else this.lists.addForeign(change.oData as ListsHead);
        continue;
      }
      if (change.nActionType === StepHead.Lost) {
        lost.push(lostIn(change));
        continue;
      }
      makeStep();
      head = change;
    }
    makeStep();
    if (isAllowed) for (const one of lists) this.lists.addForeign(one);
    // Who has done more than he may sends the rest once more.
    else
      for (const { id, point } of this.shared.splice(known).toReversed()) {
        this.history.Replay(point.Items, true);
        this.byId.delete(id);
      }
  }

  /** Answers false where the member may not do that. */
  private makeStep(
    member: string,
    { nActionType, oData }: Change,
    { changes, lost }: { readonly changes: readonly Change[]; readonly lost: readonly LostFormula[] },
    moves: Moves,
    isCommenting: boolean,
  ): boolean {
    const { id, of, isRedo } = oData as ChangesHead & Partial<ReversalHead>;
    if (member === this.member) this.ownCount = Math.max(this.ownCount, id);
    const isReversal = nActionType === StepHead.Reversal;
    const reversed = isReversal ? (this.byId.get(of ?? '') ?? null) : null;
    // Nobody takes back what others did.
    if (isReversal && reversed?.author !== member) return true;
    moves.step = reversed?.first.id ?? `${member}:${id}`;
    if (isCommenting && reversed && !isStepOfComments(reversed.first.point.Items)) return false;
    const Items = reversed ? this.takeBack(reversed, this.shared, moves) : this.makeAll(changes, moves, isCommenting);
    if (Items) this.share(Object.assign(new SharedStep(member, id, { Items }, reversed, isRedo), { lost }));
    return Items !== null;
  }

  /** Answers null where somebody has done more than to comment, and may not: then no part of it stands. */
  private makeAll(changes: readonly Change[], moves: Moves, isCommenting: boolean): SpreadsheetHistoryItem[] | null {
    let isAllowed = true;
    const items = this.history.RecordApart(() => {
      for (const change of changes) {
        isAllowed &&= !isCommenting || this.isSoundComment(change);
        if (isAllowed) this.choose(change, moves);
      }
    });
    if (isAllowed) return items;
    this.history.Replay(items, true);
    return null;
  }
  private isSoundComment(change: Change): boolean {
    try {
      return isOfComments(this.workbook, change);
    } catch (error) {
      console.error('A comment could not be read', error);
      return false;
    }
  }

  /** What can't be made here can't be made anywhere. Answers false for a moved change that others stand in the way of. */
  private make(change: Change, moves: Moves | null, isMoved = false): boolean {
    try {
      if (isMoved && !isPossible(this.workbook, change)) return false;
      moves?.note(change);
      makeChange(this.workbook, change, isMoved);
    } catch (error) {
      console.error('A change could not be made', error);
    }
    return true;
  }

  /** Makes what somebody has chosen. A look that is there by then is his choice, too: it stays when others take theirs back. */
  private choose(change: Change, moves: Moves | null, isMoved = false): boolean {
    const { history } = this;
    const { length } = history.LastItems;
    const isMade = this.make(change, moves, isMoved);
    const same = isMade && history.LastItems.length === length ? sameLook(change) : null;
    if (same) history.Add(change.oClass!, change.nActionType, change.nSheetId, null, same);
    return isMade;
  }

  private readonly ways = new WeakMap<readonly SpreadsheetHistoryItem[], SharedStep>();
  /** What was made anew when a step was taken out from under it. */
  private readonly again = new WeakMap<readonly SpreadsheetHistoryItem[], readonly SharedStep[]>();
  private readonly startOf = ({ point }: SharedStep): SharedStep | undefined => this.ways.get(point.Items);
  private readonly againOf = ({ point }: SharedStep): readonly SharedStep[] => this.again.get(point.Items) ?? [];

  /** Answers what it takes to take back a step that others may have gone on from. */
  private takeBack(step: SharedStep, made: readonly SharedStep[], moves: Moves | null): SpreadsheetHistoryItem[] {
    const way = wayBack(made.filter(isKnown), step, this.startOf, this.againOf);
    if (way) {
      const items = way.steps.flatMap(({ step: { point }, isBack }) => this.replay(point.Items, isBack, moves));
      this.ways.set(items, way.start);
      return items;
    }
    const since = made.slice(made.indexOf(step) + 1);
    const later = withoutReversed(since);
    // No single change puts cells where they belong then.
    const isParted = areLinesParted(step, later);
    const anew = isParted || wereCellsElsewhere(since, later) ? this.takeOut(step, made, moves) : null;
    if (isParted || anew) return anew ?? [];
    let isWhole = true;
    const items = this.history.RecordApart(() => {
      isWhole = reverseStep(this.workbook, step, later, (change, isFollowing = false) => {
        const { length } = this.history.LastItems;
        const isMade = this.choose(change, moves, true);
        // What comes back to others' formulas is no choice of who takes the step back.
        if (isFollowing) for (const item of this.history.LastItems.slice(length)) item.Follows ||= Follows.Previous;
        return isMade;
      });
    });
    // Looks that others have given since came on top of this one: once they go, it mustn't come back.
    const { Items } = step.first.point;
    const isOfLooks = isOfFilter(Items) || Items.every((item) => !isTold(item) || isLook(item));
    // A block that can't go back, or has come since, still covers what was there before.
    const isBlockLeft = !items.length && [step, ...later].flatMap(movesOf).some(isBlockMove);
    if (isWhole || !(isOfLooks || isBlockLeft)) return items;
    this.history.Replay(items, true);
    const better = this.takeOut(step, made, moves);
    if (!better) this.history.Replay(items, false);
    else if (isOfLooks && !items.some(isSeen)) this.unseen.add(better);
    return better ?? items;
  }
  /** Steps after which everything looks as before, though others are on top of something else now. */
  private readonly unseen = new WeakSet<readonly SpreadsheetHistoryItem[]>();
  private isSeen(items: readonly SpreadsheetHistoryItem[]): boolean {
    return !this.unseen.has(items) && items.some(isSeen);
  }
  /**
   * Takes a step back as if it had never been made, or puts it where it was: all that came since goes, too, and is made anew on
   * that. Where something of it has no place then, nothing happens, and the answer is null.
   */
  private takeOut(
    reversed: SharedStep,
    made: readonly SharedStep[],
    moves: Moves | null,
  ): SpreadsheetHistoryItem[] | null {
    const { workbook, history } = this;
    const start = this.startOf(reversed) ?? null;
    const found = stepsSince(made.filter(isKnown), reversed, start, this.startOf, this.againOf);
    const step = found?.step ?? start;
    if (!found || found.since.length > longestWay || !step?.point.Items.every(isWithinSheet)) return null;
    const { since } = found;
    const standing = standingOf(since);
    // What was made without a step can't be made again without another one.
    if ([...standing].some(isMadeAnew)) return null;
    const parts = since.map(({ point }) => this.partsOf(point));
    const movers = movesOf(step);
    const without = new Moves(workbook);
    const items = since.toReversed().flatMap(({ point }) => this.replay(point.Items, true, null));
    items.push(...this.replay(step.point.Items, found.step !== null, null));
    without.takeOut(found.step ? movers.toReversed().map(backOf) : movers, since.flatMap(movesOf));
    let isWhole = true;
    const anew: Change[] = [];
    const make = (change: Change, drawings: DrawingChanges): void => {
      let isMade = false;
      const moved = without.take(change);
      // Nobody meant to cover or remove what comes to this place only now.
      isWhole &&= !without.isCovering(change, moved);
      for (const now of moved) {
        if (fateOfBelongings(workbook, now)) continue;
        if (isBelongings(now)) drawings.make();
        if (isMover(now)) anew.push(now);
        isMade = this.choose(now, null, true) || isMade;
        without.noteName(now, nameGivenBy(now));
      }
      isWhole &&= isMade || !(isOfValue(change) || isMover(change) || isBelongings(change));
      isWhole &&= !isCellGone(change, moved);
    };
    const again = found.step ? [] : [step];
    // Where everything was before each step, and is now: formulas may name again what one of these had removed.
    const hasLost = since.some(({ lost }) => lost.length > 0);
    const grounds = new Map([[step.first.id, { moves: new Moves(workbook), made: 0 }]]);
    const areGone = new Set([...(found.step ? [step] : []), ...since].map(({ first }) => first.id));
    for (const { first } of standing) areGone.delete(first.id);
    for (const [place, one] of since.entries()) {
      if (hasLost) grounds.set(one.first.id, { moves: without.copy(), made: anew.length });
      if (standing.has(one)) {
        const lost = one.lost.flatMap(({ of, change }) =>
          (grounds.get(of)?.moves.copy().take(change) ?? [change]).map((now) => ({ of, change: now })),
        );
        const Items = history.RecordApart(() => {
          this.makeParts(parts[place]!, make);
          for (const { of, change } of lost) {
            const ground = areGone.has(of) && grounds.get(of);
            if (!ground) continue;
            const behind = new Moves(workbook);
            behind.noteMade(anew.slice(ground.made));
            for (const now of behind.take(change)) if (!isBroken(now)) this.choose(now, null, true);
          }
        });
        const made = new SharedStep(one.author, one.number, { Items }, one.first);
        again.push(Object.assign(made, { lost }));
        items.push(...Items);
      } else for (const change of movesOf(one)) without.leaveOutWith(change, one.first);
    }
    if (!isWhole) {
      history.Replay(items, true);
      return null;
    }
    // For others, all of that is one change to the places of cells, from which the rest follows.
    const whole = history.RecordApart(() => {
      for (const change of without.takenOut) {
        moves?.note(change);
        history.Add(g_oStepHeads, change.nActionType, change.nSheetId, null, change.oData!);
      }
    });
    whole.push(...items.map((item) => ({ ...item, Follows: item.Follows || Follows.Next })));
    this.ways.set(whole, step);
    this.again.set(whole, again);
    return whole;
  }
  private replay(
    items: readonly SpreadsheetHistoryItem[],
    isBack: boolean,
    moves: Moves | null,
  ): SpreadsheetHistoryItem[] {
    const Items = isBack ? items.toReversed().map((item) => ({ ...item, IsReversed: !item.IsReversed })) : [...items];
    this.history.Replay(Items, false);
    if (moves) for (const item of Items) if (isTold(item)) for (const change of changesOf(item)) moves.note(change);
    return Items;
  }

  // Own steps

  private stepOf(point: HistoryPoint): SharedStep {
    let step = this.own.get(point);
    if (!step) {
      step = new SharedStep(this.member, ++this.ownCount, point);
      this.own.set(point, step);
    }
    return step;
  }

  /** What has been made: by all, and then by who works here, up to a step. */
  private madeUntil(end?: SharedStep): SharedStep[] {
    const own = this.unsent.map((one) => this.stepOf(one));
    return [...this.shared, ...(end ? own.slice(0, own.indexOf(end)) : own)];
  }

  private partsOf({ Items }: SharedStep['point']): OwnPart[] {
    return Items.flatMap((item): OwnPart[] => {
      if (!item.Class) return [item.Data as CChangesBase];
      return isTold(item) || isNamedAgain(item) ? [changesOf(item)] : [];
    });
  }

  /** Makes an own step on top of others'. What has lost its place is left out. */
  private makeAgain(point: HistoryPoint, parts: readonly OwnPart[], moves: Moves, rival: string): void {
    const step = this.stepOf(point);
    moves.takeStep(step, () => {
      if (step.of) {
        const wasSeen = this.isSeen(point.Items);
        point.Items = this.takeBack(step.of, this.madeUntil(step), null);
        if (wasSeen && !this.isSeen(point.Items)) this.overruling = rival;
        const changes = parts.flatMap((part) => ('Redo' in part ? [] : part));
        moves.takeReversal(step.of, changes, movesOf(step));
      } else this.makeStepAgain(point, parts, moves, rival);
    });
  }
  /** What was written into headers of tables because of what others did there. */
  private readonly following = new WeakSet<SpreadsheetHistoryItem>();
  private makeStepAgain(point: HistoryPoint, parts: readonly OwnPart[], moves: Moves, rival: string): void {
    const step = this.stepOf(point);
    let isWanted = false;
    const { history } = this;
    const headers = new NewHeaders();
    point.Items = history.RecordApart(() => {
      this.makeParts(parts, (change, drawings) => {
        if (headers.has(change)) return;
        const moved = moves.take(change);
        if (moves.isCovering(change, moved)) this.lost.set(point, rival);
        if (isCellGone(change, moved)) this.giveUp(point, rival, true);
        isWanted ||= !isMover(change) && !removesNames(change);
        step.lost = [...step.lost, ...moves.lost];
        let isMade = false;
        for (const now of moved) {
          const fate = fateOfBelongings(this.workbook, now);
          if (fate) {
            this.giveUp(point, rival, fate === 'removed');
            drawings.leaveOut();
          }
          // What the step has done for its table goes with that.
          if (isTablePlaceTaken(this.workbook, now)) this.lost.set(point, rival);
          if (isBelongings(now)) drawings.make();
          isMade = this.choose(now, null, true) || isMade;
          moves.noteName(now, nameGivenBy(now));
        }
        if (isMade) return;
        const isLeft = moves.areLeft(change);
        moves.leaveOut(change);
        // Others stand in its way, have the cells in another order, or have removed what the person had written.
        const isForSorted = change.oData instanceof UndoRedoData_SortCells;
        const isInTheWay = moved.length > 0 || isForSorted || isLeft;
        if (isInTheWay || isOfValue(change)) this.giveUp(point, rival, !isInTheWay);
      });
      step.lost = step.lost.filter((lost) => !this.nameAgain(lost));
      const { length } = history.LastItems;
      if (!length) return;
      const isFilter = hasFiltered(history.LastItems);
      // Headers are texts: of a formula that somebody has put there, what it shows.
      if (this.workbook.aWorksheets.some((sheet) => sheet.hasFormulasAsHeaders())) this.calculate();
      for (const sheet of this.workbook.aWorksheets) {
        sheet.followHeaders();
        // What this person shows again, others may have filtered out.
        if (isFilter) for (const placed of filtersOf(sheet)) applyFilter(sheet, placed);
      }
      for (const item of history.LastItems.slice(length)) this.following.add(item);
    });
    // What it was for is gone.
    if (isWanted && !point.Items.some(isTold)) this.giveUp(point, rival, true);
  }
  /** A formula names the cells again that somebody had removed, and has brought back. Answers whether it does. */
  private nameAgain({ of, change }: LostFormula): boolean {
    const { shared, workbook } = this;
    const removal = shared.findIndex(({ id }) => id === of);
    const last = shared.findLastIndex(({ first }) => first.id === of);
    const back = shared[last];
    if (removal < 0 || last === removal || back!.isRedo || !movesOf(back!).length) return false;
    const moves = new Moves(workbook);
    moves.noteMade(withoutReversed(shared.slice(removal + 1, last)).flatMap(movesOf));
    for (const one of movesOf(shared[removal]!).toReversed()) moves.take(backOf(one));
    moves.noteMade(withoutReversed(shared.slice(last + 1)).flatMap(movesOf));
    const [now] = moves.take(change);
    if (!now || isBroken(now)) return false;
    const { nRow, nCol } = now.oData as UndoRedoData_CellSimpleData;
    const cell = workbook.getWorksheetById(now.nSheetId!)?.getCell3(nRow, nCol);
    const text = cell?.ofFirstCell((one) => (one.isFormula() ? one.getFormula() : null));
    return text?.includes('#REF!') === true && this.choose(now, null, true);
  }
  private makeParts(parts: readonly OwnPart[], make: (change: Change, drawings: DrawingChanges) => void): void {
    const drawings = new DrawingChanges();
    for (const part of parts)
      if ('Redo' in part) drawings.add(part);
      else for (const change of part) make(change, drawings);
    drawings.make();
  }

  // What goes to the session

  tick(isLeaving = false): void {
    this.settleLocks();
    this.Apply_Changes();
    this.settleRights(this.ownRights);
    this.Send_Changes(isLeaving);
  }
  protected override onRefused(): void {
    this.lists.onRefused();
  }

  /** Behind this step of the history something new begins: what was sent stays as it is. */
  get lastSentPoint(): number {
    const { Points, Index } = this.history;
    const last = Points[Index];
    // One that takes another back is nothing but that.
    return last && this.own.get(last)?.of ? Index : this.sent - 1;
  }

  Send_Changes(isLeaving = false): void {
    if (!this.canSend(isLeaving)) return;
    const { news } = this;
    // A step that was refused leaves formats behind that nobody needs.
    if (!this.hasUnsent) this.lists.takeOwn();
    if (!news.length) return;
    const told = this.history.GetSerializeArray(this.sent).flatMap((items, place) => {
      const { number: id, of, isRedo, lost } = this.stepOf(news[place]!);
      if (of) return [headOf(StepHead.Reversal, { id, of: of.id, isRedo })];
      const changes = items.flatMap((item) => changesOf(item));
      return changes.length ? [headOf(StepHead.Changes, { id }), ...lost.map(headOfLost), ...changes] : [];
    });
    const { held } = this.locks;
    // Those who save later learn what they haven't seen yet.
    const named = this.participants.length > 1 ? news.flatMap((point) => [...this.heldBy(point)]) : [];
    const releaseLocks = [...new Set([...held, ...named])];
    const changes = SerializeHistory(told);
    // Writing gives formats their places.
    const lists = this.lists.getNews();
    if (lists) changes.unshift(...SerializeHistory([headOf(StepHead.Lists, lists)]));
    if (changes.length) {
      this.tell({ type: 'saveChanges', base: this.index, own: this.ownTaken, changes, releaseLocks });
      this.lists.onSent();
    } else if (held.length) this.tell({ type: 'unLockDocument', releaseLocks: held });
    this.onSent(changes.length > 0);
  }

  // Undo. Others may have gone on since: a step is taken back by a new one, which everybody gets

  /** The own step that would be taken back next, or brought back. */
  private findStep(isRedo: boolean): HistoryPoint | null {
    const { Points, Index } = this.history;
    const settled = new Set<SharedStep>();
    for (let at = Index; at >= 0; at--) {
      const point = Points[at]!;
      const step = this.own.get(point);
      // Of a step that others have undone, nothing was left to take back.
      const isNothing = !point.Items.length && !step?.of;
      if ((step && settled.has(step)) || isNothing || !this.isAllowed((step?.first.point ?? point).Items)) continue;
      if (step?.of && step.isRedo === isRedo) settled.add(step.of);
      else return !isRedo || step?.of ? point : null;
    }
    return null;
  }

  Can_Undo(): boolean {
    return this.findStep(false) !== null;
  }
  Can_Redo(): boolean {
    return this.findStep(true) !== null;
  }

  /** Takes back the last own step, or brings back the last that was taken back. */
  reverse(isRedo: boolean): CChangesBase[] | null {
    const point = this.findStep(isRedo);
    if (!point) return null;
    if (!this.isFast || !this.locks.isEmpty) {
      const names = this.heldByReversal(point);
      const rival = this.locks.findOther(names);
      if (rival !== null) {
        this.view.tellLocked(rival);
        return null;
      }
      if (!this.isFast) this.locks.claim(names, this.index);
    }
    const made = this.madeUntil();
    const since = made.slice(made.indexOf(this.stepOf(point)) + 1);
    const isAlone = since.every(({ author }) => author === this.member);
    let items: readonly SpreadsheetHistoryItem[] = [];
    this.change(() => {
      items = this.reversePoint(point, isRedo, null);
    });
    if (!this.isSeen(items)) this.tellNothingSince(this.stepOf(point).first, made);
    this.workbook.handlers?.trigger('updateAfterHistory', isAlone ? point.SelectRange : null);
    return items.flatMap(({ Class, Data }) => (Class ? [] : [Data as CChangesBase]));
  }

  private heldByReversal(point: HistoryPoint): Set<string> {
    const at = this.unsent.indexOf(point);
    const { entry } = this.stepOf(point);
    const Items = point.Items.toReversed().map((item) => ({ ...item, IsReversed: !item.IsReversed }));
    return heldByItems(Items, at < 0 ? groundOf(entry) : this.groundBehind(at + 1));
  }

  /** Answers what it took. */
  private reversePoint(point: HistoryPoint, isRedo: boolean, moves: Moves | null): readonly SpreadsheetHistoryItem[] {
    const of = this.stepOf(point);
    const items = this.takeBack(of, this.madeUntil(), moves);
    this.addReversal(point, items, isRedo);
    return items;
  }
  private addReversal(
    point: HistoryPoint,
    items: SpreadsheetHistoryItem[],
    isRedo: boolean,
    before?: HistoryPoint,
  ): void {
    const step = this.history.AddReversal(point, items, before);
    this.own.set(step, new SharedStep(this.member, ++this.ownCount, step, this.stepOf(point), isRedo));
  }

  // What the model asks

  Is_Fast(): boolean {
    return this.isFast;
  }
  Is_SingleUser(): boolean {
    return this.participants.length < 2;
  }
  Add_CheckLock(): void {}
  Add_Unlock2(): void {}
  Add_NewImage(): void {}
  Add_ChangedClass(): void {}
}
