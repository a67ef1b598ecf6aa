import type { SharedChanges } from '../../common/api/Sharing.ts';
import { historyitem_Cell_ChangeValue } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { setCollaborativeEditing } from '../../common/base/globals.ts';
import type { CoEditing, SharedSteps } from '../../common/base/services.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { type ForeignChanges, SessionPart, senderOf } from '../../common/history/coediting/SessionPart.ts';
import type { EditorMessage, SessionMessage, SessionRights } from '../../common/history/coediting/sessionMessages.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import {
  cellsOf,
  createPoint,
  type HistoryPoint,
  isTold,
  type SpreadsheetHistory,
  type SpreadsheetHistoryItem,
} from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_CellSimpleData, UndoRedoData_CellValueData } from '../history/UndoRedoData.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { CellLocks } from './CellLocks.ts';
import { ChangeMaker } from './ChangeMaker.ts';
import { type Change, changesOf } from './changes.ts';
import { EntryMoves } from './EntryMoves.ts';
import { withFormats } from './formatPlaces.ts';
import { dropWrongFormer, type FormerStep, noteFormer } from './formerSteps.ts';
import { GrowingLists } from './GrowingLists.ts';
import { cellsNamed, type Ground, groundOf, heldByItems, nameOfCells } from './heldThings.ts';
import { MadeSteps } from './MadeSteps.ts';
import { Moves } from './Moves.ts';
import { isStepOfComments } from './onlyComments.ts';
import { placeBehind } from './placeAfter.ts';
import { noteParted, rivalOf, rivalsIn } from './rivals.ts';
import { SharedStep, standingOf } from './SharedStep.ts';
import { StepsAgain } from './StepsAgain.ts';
import { StepsBack } from './StepsBack.ts';
import { _DeserializeUndoRedoElems, SerializeHistory } from './serializeHistory.ts';
import {
  type ChangesHead,
  type FormerHead,
  g_oStepHeads,
  headOf,
  headOfLost,
  type ListsHead,
  type LostMeaning,
  lostIn,
  type ReversalHead,
  StepHead,
} from './stepHeads.ts';
import { partsOf } from './stepParts.ts';

// Everybody makes the accepted changes in one order, and always on the same workbook: own steps that nobody has yet are taken
// back before others' changes are made, and then made again on top of them. What travels is what somebody did, by its values;
// what follows from it, as the formulas that name cells which have moved, everybody finds anew.

/** The one cell that somebody has written in. Who fills many cells at once doesn't write. */
function entryOf(items: readonly SpreadsheetHistoryItem[]): SpreadsheetHistoryItem | null {
  const values = items.filter(({ Type }) => Type === historyitem_Cell_ChangeValue);
  return values.length === 1 ? values[0]! : null;
}

/** The text that a step has put into a cell. */
function writtenWords({ Items }: HistoryPoint): string | [] {
  const data = entryOf(Items)?.Data;
  const written = data instanceof UndoRedoData_CellSimpleData ? data.oNewVal : null;
  const value = written instanceof UndoRedoData_CellValueData && written.formula === null ? written.value : null;
  return (value?.type === CellValueType.String && value.getTextValue()) || [];
}

/** What the editor does for changes that come from outside. */
export interface SharedWorkbook {
  /** Nobody is in the middle of something: a drag, a long pasting, or a formula or dialog, which name places as they were. */
  canTakeChanges(areOfOthers: boolean): boolean;
  /** Runs changes from outside and shows them. What people have selected goes where its cells are by then. */
  takeChanges(run: () => Moves, member?: string): void;
  /** Leads connectors to what they join, after own changes of drawings were made on top of others'. */
  followOthers(own: readonly SpreadsheetHistoryItem[]): void;
  /** Somebody has replaced what the person did at the same moment. `useOwn` puts that back, where it can; `words` are what he has written. */
  tellOverruled(member: string, useOwn: (() => void) | null, words: readonly string[]): void;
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
  /** Writes where the person is. */
  write(words: string): void;
  /** What is being typed into a cell that does not have it yet. */
  getTypedText(): string;
  /** Leaves that out: it was begun with another right. */
  dropTypedText(): void;
}

export class CSheetEditing extends SessionPart<HistoryPoint> implements CoEditing, SharedSteps, SharedChanges {
  readonly steps = this;
  private readonly made = new MadeSteps(
    () => this.member,
    () => this.unsent,
  );
  private readonly moved = new EntryMoves((id) => this.made.find(id));
  private readonly maker: ChangeMaker;
  private readonly back: StepsBack;
  private readonly again: StepsAgain;
  private readonly lists: GrowingLists;

  constructor(
    protected readonly history: SpreadsheetHistory,
    private readonly workbook: Workbook,
    private readonly view: SharedWorkbook,
    private readonly tell: (message: EditorMessage) => void,
  ) {
    super();
    this.maker = new ChangeMaker(history, workbook);
    this.back = new StepsBack(history, workbook, this.maker);
    this.again = new StepsAgain(history, workbook, this.made, this.maker, this.back, {
      giveUp: (...loss) => this.giveUp(...loss),
      noteInTheWay: (point, rival) => void this.lost.set(point, rival),
      overrule: (rival) => {
        this.overruling = rival;
      },
    });
    this.locks = new CellLocks(tell, ({ entry, ...place }) => this.moved.placeAt(place, entry, this.index));
    history.CollaborativeEditing = this;
    setCollaborativeEditing(this);
    // What was done before nobody can take back any more: nobody else knows it.
    history.Clear();
    // Everybody has all styles before anybody uses one.
    for (const { Name } of workbook.CellStyles.DefaultStyles) if (Name) workbook.CellStyles._prepareCellStyle(Name);
    workbook.CellStyles.isClosed = true;
    this.lists = new GrowingLists(workbook);
  }

  // What comes from the session

  protected get canExchange(): boolean {
    return this.view.canTakeChanges(this.waiting.some(({ type }) => type === 'saveChanges'));
  }
  protected takeForeign(changes: readonly ForeignChanges[]): void {
    this.view.takeChanges(() => this.makeForeign(changes), senderOf(changes));
    this.followOthers();
  }
  private followOthers(): void {
    const { history, unsent } = this;
    if (!unsent.length) return;
    const own = unsent.flatMap(({ Items }) => Items);
    const Items = history.RecordApart(() => this.view.followOthers(own));
    if (!Items.length) return;
    // Whatever the person takes back, connectors lead to where things are.
    history.ClearRedo();
    history.InsertSteps(history.Points.length, [{ ...createPoint(0, Items), isFollowing: true }]);
  }
  writeAgain(words: string): void {
    this.view.write(words);
  }
  getUnsentWords(messages?: number): string {
    const unsent = new Set(this.unsentSince(messages));
    const standing = this.made.standing.filter((step) => unsent.has(step));
    const entries = standing.flatMap(({ Items }) => entryOf(Items) ?? []);
    const texts = entries.map((item) => {
      const cell = cellsOf(item);
      const sheet = item.SheetId === null ? null : this.workbook.getWorksheetById(item.SheetId);
      return cell && sheet ? sheet.getRange3(cell.r1, cell.c1, cell.r1, cell.c1).getValueForEdit() : '';
    });
    return [...new Set(texts), this.view.getTypedText()].filter(Boolean).join(' ');
  }
  protected tellOverruled(member: string, useOwn: (() => void) | null, overruled: readonly HistoryPoint[]): void {
    // One thing is told at a time: what can still be chosen counts more.
    this.removing = null;
    this.view.tellOverruled(member, useOwn, overruled.flatMap(writtenWords));
  }
  protected reversalOf(point: HistoryPoint): HistoryPoint | null {
    const { first } = this.made.stepOf(point);
    const last = this.history.Points.findLast((one) => this.made.knownOf(one)?.first === first);
    const step = last && this.made.knownOf(last);
    return step?.of && !step.isRedo ? last! : null;
  }
  protected bringBack(reversals: readonly HistoryPoint[]): void {
    const made = this.made.until();
    const isSeen = this.reverseAll(reversals, true);
    if (reversals.length && !isSeen) this.tellNothingSince(this.made.stepOf(reversals[0]!).first, made);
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
    const own = message.type === 'participants' && message.participants.find(({ member }) => member === this.member);
    if (own && own.rights === 'view') this.view.dropTypedText();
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
    const steps = this.unsent.slice(0, last).map((point) => this.made.stepOf(point));
    return groundOf(this.index, standingOf(steps));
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

  giveWayTo(member: string, make: () => boolean): boolean {
    const before = this.unsent.at(-1);
    const isMade = make();
    const point = this.unsent.at(-1);
    if (point && point !== before) {
      this.reverseAll([point]);
      this.tellOverruled(member, () => this.useOwn([point]), [point]);
    }
    return isMade;
  }

  /** Takes back what the person has done to things that somebody else had a moment before. */
  settleLocks(): void {
    const { refused } = this.locks;
    if (!refused.size || !this.canExchange) return;
    const steps = this.made.standing.filter((point) => this.locks.isRefused(this.heldBy(point)));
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
    const step = this.made.knownOf(point);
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
      this.maker.together(() => {
        const own = unsent.map((point) => ({ point, parts: partsOf(point.Items) }));
        for (const point of unsent.toReversed()) history.Replay(point.Items, true);
        history.RemoveSteps(gone);
        for (const { point, parts } of own)
          if (gone.has(point)) this.again.passBy(parts, moves);
          else this.again.makeAgain(point, parts, moves, this.member);
      });
      return moves;
    });
    this.view.tellForbidden();
  }
  /** Answers whether people see anything of that. */
  private reverseAll(steps: readonly HistoryPoint[], isRedo = false): boolean {
    let isSeen = false;
    this.view.takeChanges(() => {
      const moves = new Moves(this.workbook);
      this.maker.together(() => {
        for (const point of isRedo ? steps : steps.toReversed())
          isSeen = this.back.isSeen(this.reversePoint(point, isRedo, moves)) || isSeen;
      });
      return moves;
    });
    return isSeen;
  }

  /** Who was first has changed something: what the person has made of the same at that moment goes. Answers what it takes. */
  private giveWay(point: HistoryPoint, rival: string, moves: Moves): readonly SpreadsheetHistoryItem[] {
    this.giveUp(point, rival);
    if (!point.again) this.overruled.push(point);
    const step = this.made.stepOf(point);
    const items = this.back.takeBack(step, [...this.made.until(step), step], null);
    this.addReversal(point, items, false, point);
    moves.giveWay(step);
    return items;
  }
  /** Steps that are done once more on what others have made, and who that was. */
  private readonly repeated = new Map<HistoryPoint, string>();
  /** Steps that stand in the way of what others were first to make, and who that was. */
  private readonly lost = new Map<object, string>();
  /** Who has removed what the person was changing. */
  private removing: string | null = null;
  private giveUp(point: HistoryPoint, rival: string, isRemoved = false): void {
    // What the person has taken back is no loss.
    if (!this.made.standing.includes(point)) return;
    if (point.again) this.repeated.set(point, rival);
    else if (isRemoved) this.removing = rival;
    else this.overruling = rival;
  }
  override Apply_Changes(): void {
    const { index } = this;
    super.Apply_Changes();
    if (this.index !== index && this.again.hasReturned) this.makeReturned();
    const repeated = [...this.repeated];
    this.repeated.clear();
    for (const [point, rival] of repeated) {
      const words = this.getUnsentWords();
      if (!point.again!()) this.tellOverruled(rival, null, []);
      // With another's fields, a report may have reached over cells in which the person has written since.
      else if (this.getUnsentWords() !== words) this.removing ??= rival;
    }
    const { removing } = this;
    this.removing = null;
    if (removing !== null) this.view.tellRemoved(removing);
  }

  /** What the person had lost with cells that others removed comes back with these, as a step of his own. */
  private makeReturned(): void {
    this.view.takeChanges(() => {
      this.maker.together(() => {
        const Items = this.again.makeReturned();
        this.history.ClearRedo();
        if (Items.length) this.history.InsertSteps(this.history.Points.length, [createPoint(0, Items)]);
      });
      return new Moves(this.workbook);
    });
  }

  protected onShared(steps: readonly HistoryPoint[]): void {
    // No changes of others stand between the last entry and this one.
    const entry = this.index + 1;
    const own = steps.map((point) => Object.assign(this.made.stepOf(point), { entry }));
    for (const step of own) this.made.share(step);
    this.moved.set(entry, own);
    this.locks.followMoves();
    this.lists.onAccepted();
  }

  protected takeOwn(changes: Uint8Array[], member: string): void {
    const { index } = this;
    const message: ForeignChanges = { type: 'saveChanges', index, member, time: 0, changes, releaseLocks: [] };
    this.view.takeChanges(() => this.makeForeign([message], true));
  }

  private makeForeign(messages: readonly ForeignChanges[], areOwn = false): Moves {
    const { history, workbook, unsent } = this;
    const moves = new Moves(workbook);
    const own = unsent.map((point) => ({ point, parts: partsOf(point.Items) }));
    const { shared } = this.made;
    const known = shared.length;
    this.locks.noteSeen();
    this.maker.together(() => {
      for (const point of unsent.toReversed()) history.Replay(point.Items, true);
      const ownLists = this.lists.takeOwn();
      for (const message of messages) {
        const before = shared.length;
        this.makeEntry(message, moves);
        this.index = message.index;
        if (!areOwn) this.moved.set(message.index, shared.slice(before));
      }
      this.locks.followMoves();
      if (areOwn) history.InsertSteps(this.accepted, this.made.takeOver(this.made.removeFrom(known)));
      const places = this.lists.putOwnBack(ownLists, !areOwn);
      if (!areOwn)
        noteFormer(
          workbook,
          own.map(({ point, parts }) => ({ step: this.made.stepOf(point), parts })),
          shared.slice(known),
        );
      const standing = new Set(this.made.standing);
      let rivals = rivalsIn(own.length ? shared.slice(known) : [], workbook);
      for (const { point, parts } of own) {
        this.again.makeAgain(point, withFormats(parts, places), moves, messages.at(-1)!.member, known);
        const behind = new Map([...rivals].map(([member, places]) => [member, places.copy()]));
        const other = rivalOf(point, behind, this.maker.following);
        // What was taken back and brought back is in the way of the same as at first.
        const rival = this.repeated.get(point) ?? this.lost.get(this.made.stepOf(point).first.point) ?? other;
        // What the person has made behind a step that gives way is made again as if that had never been.
        if (rival !== null && standing.has(point)) noteParted(rivals.get(rival), this.giveWay(point, rival, moves));
        else rivals = behind;
      }
      dropWrongFormer(own.map(({ point }) => this.made.stepOf(point)));
      this.lost.clear();
    });
    return moves;
  }

  private makeEntry({ member, changes: entry, rights }: ForeignChanges, moves: Moves): void {
    const isCommenting = rights === 'comment';
    const known = this.made.shared.length;
    let isAllowed = true;
    let head: Change | null = null;
    let changes: Change[] = [];
    let lost: LostMeaning[] = [];
    let former: FormerStep[] = [];
    const lists: ListsHead[] = [];
    const makeStep = (): void => {
      if (head) isAllowed &&= this.makeStep(member, head, { changes, lost, former }, moves, isCommenting);
      changes = [];
      lost = [];
      former = [];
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
      if (change.nActionType === StepHead.Former) {
        // What comes back with it would be more than comments.
        if (isCommenting) continue;
        const { of, changes: bytes } = change.oData as FormerHead;
        former.push({ of, changes: _DeserializeUndoRedoElems(bytes) });
        continue;
      }
      makeStep();
      head = change;
    }
    makeStep();
    if (isAllowed) for (const one of lists) this.lists.addForeign(one);
    // Who has done more than he may sends the rest once more.
    else for (const { point } of this.made.removeFrom(known).toReversed()) this.history.Replay(point.Items, true);
  }

  /** Answers false where the member may not do that. */
  private makeStep(
    member: string,
    { nActionType, oData }: Change,
    { changes, ...told }: { readonly changes: readonly Change[] } & Pick<SharedStep, 'lost' | 'former'>,
    moves: Moves,
    isCommenting: boolean,
  ): boolean {
    const { id, of, isRedo } = oData as ChangesHead & Partial<ReversalHead>;
    if (member === this.member) this.made.noteNumber(id);
    const isReversal = nActionType === StepHead.Reversal;
    const reversed = isReversal ? (this.made.find(of ?? '') ?? null) : null;
    // Somebody may take back what he did under an earlier name.
    if (isReversal && !reversed) return true;
    moves.step = reversed?.first.id ?? `${member}:${id}`;
    if (isCommenting && reversed && !isStepOfComments(reversed.first.point.Items)) return false;
    const Items = reversed
      ? this.back.takeBack(reversed, this.made.shared, moves)
      : this.maker.makeAll(changes, moves, isCommenting);
    if (Items) this.made.share(Object.assign(new SharedStep(member, id, { Items }, reversed, isRedo), told));
    return Items !== null;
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
    return last && this.made.knownOf(last)?.of ? Index : this.sent - 1;
  }

  Send_Changes(isLeaving = false): void {
    if (!this.canSend(isLeaving)) return;
    const { news } = this;
    // A step that was refused leaves formats behind that nobody needs.
    if (!this.hasUnsent) this.lists.takeOwn();
    if (!news.length) return;
    const told = this.history.GetSerializeArray(this.sent).flatMap((items, place) => {
      const step = this.made.stepOf(news[place]!);
      const { number: id, of, isRedo, lost } = step;
      if (of) return [headOf(StepHead.Reversal, { id, of: of.id, isRedo })];
      const changes = items.flatMap((item) => changesOf(item));
      if (!changes.length) return [];
      const former = step.former.map((one) => ({ of: one.of, changes: SerializeHistory(one.changes, true) }));
      // Everybody has the same of it.
      step.former = former.map((one) => ({ of: one.of, changes: _DeserializeUndoRedoElems(one.changes) }));
      const formerHeads = former.map((one) => headOf(StepHead.Former, one));
      return [headOf(StepHead.Changes, { id }), ...lost.map(headOfLost), ...formerHeads, ...changes];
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
      const step = this.made.knownOf(point);
      // Of a step that others have undone, nothing was left to take back.
      const isNothing = !step?.of && (!point.Items.length || (isRedo && point.isFollowing));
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
    const made = this.made.until();
    const since = made.slice(made.indexOf(this.made.stepOf(point)) + 1);
    const isAlone = since.every(({ author }) => author === this.member);
    const drawn: CChangesBase[] = [];
    let last: HistoryPoint | null = point;
    let isSeen = false;
    let remover: string | null = null;
    const take = (one: HistoryPoint, isAgain: boolean): void => {
      const made = this.reversePoint(one, isAgain, null);
      isSeen ||= this.back.isSeen(made);
      remover ??= this.back.removerOf(made);
      for (const { Class, Data } of made) if (!Class) drawn.push(Data as CChangesBase);
    };
    this.maker.together(() => {
      take(point, isRedo);
      while (last?.isFollowing && (last = this.findStep(false))) take(last, false);
    });
    if (!isSeen) this.tellNothingSince(this.made.stepOf(point).first, made);
    else if (remover !== null && remover !== this.member) this.view.tellRemoved(remover);
    this.workbook.handlers?.trigger('updateAfterHistory', isAlone ? point.SelectRange : null);
    // Others may have moved what connectors lead to, or have joined some to what has gone back. What had followed them went with
    // the step, and doesn't come back with it.
    if (last && (isRedo || !isAlone || last !== point)) this.followOthers();
    return drawn;
  }

  private heldByReversal(point: HistoryPoint): Set<string> {
    const at = this.unsent.indexOf(point);
    const { entry } = this.made.stepOf(point);
    const Items = point.Items.toReversed().map((item) => ({ ...item, IsReversed: !item.IsReversed }));
    return heldByItems(Items, at < 0 ? groundOf(entry) : this.groundBehind(at + 1));
  }

  /** Answers what it took. */
  private reversePoint(point: HistoryPoint, isRedo: boolean, moves: Moves | null): readonly SpreadsheetHistoryItem[] {
    const of = this.made.stepOf(point);
    const items = this.back.takeBack(of, this.made.until(), moves);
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
    this.made.addOwn(step, this.made.stepOf(point), isRedo);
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
