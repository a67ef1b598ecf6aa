import {
  historydescription_Collaborative_Reversal,
  historydescription_Document_Cut,
  historydescription_Document_CutDrawings,
  historydescription_Document_DragText,
} from '../../base/codes/historyDescriptions.ts';
import { historyitem_TableId_Add } from '../../base/codes/historyItems.ts';
import {
  historyitem_type_ParaRun,
  historyitem_type_PresentationField,
  historyitem_type_Table,
} from '../../base/codes/objectTypes.ts';
import { editor, g_oTableId, setCollaborativeEditing } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { readKept } from '../../base/records/keptItems.ts';
import type { CoEditing, SharedSteps } from '../../base/services.ts';
import type { CHistory } from '../CHistory.ts';
import type { CHistoryItem, CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase, ChangeColor, ChangedObject } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';
import { CChangesTableIdDescription } from '../changes/CChangesTableId.ts';
import { ExecuteNoHistory } from '../ExecuteNoHistory.ts';
import { commentsChanged, haveAdded, removalOf } from './answeredComments.ts';
import { CCollaborativeChanges } from './CCollaborativeChanges.ts';
import { CoHistory, type SharedChange, SharedStep, sharedBy } from './CoHistory.ts';
import { asCut, type Cut, contentOf, formerHoldersIn, runsIn } from './containers.ts';
import { Neighbours } from './Neighbours.ts';
import { areOfComments } from './onlyComments.ts';
import { Reversal, wholeIn } from './Reversal.ts';
import { Rebase, type WayBack } from './rebase.ts';
import { type ForeignChanges, SessionPart } from './SessionPart.ts';
import { haveWords, heldByChanges, isOfWords, roomBeside, SharedLocks, withoutCuts } from './SharedLocks.ts';
import type { EditorMessage, SessionMessage, SessionRights } from './sessionMessages.ts';
import { isSoundChange, leaveWhole, loadPart, placesOf } from './soundChanges.ts';
import { type LetterMove, UnseenLetters } from './UnseenLetters.ts';
import { settledSteps, wayBack } from './wayBack.ts';

// Everybody makes the accepted changes in one order, and always on the same document: own steps that nobody has yet are
// taken back before others' changes are made, and then made again on top of them. So all documents are equal, whatever
// becomes of the own steps on the way.

/** What the document does for changes that come from outside. */
export interface SharedDocument {
  /** Nobody is in the middle of something: a word of an input method, a drag, a command. */
  canTakeChanges(isLeaving: boolean): boolean;
  /** Runs changes from outside, lays them out, and brings the cursor and the view back to their place in the text. */
  takeChanges(run: () => readonly CChangesBase[]): void;
  /**
   * Own changes have been made on top of others', who may have taken apart the same paragraph: makes whole what they have
   * touched. What this changes belongs to the own step.
   */
  mendStructure(changes: readonly CChangesBase[], formerHolders: ReadonlySet<object>): void;
  /** Puts a letter next to another one, or takes it away. */
  moveLetter(move: LetterMove): void;
  /** Letters that a step brings back get the look again that they had before others changed that of the whole. */
  giveLooksBack(changes: readonly CChangesBase[], looks: Looks): void;
  /**
   * Who accepts a suggestion accepts what he has seen of it. Takes the own changes, then those of others that come below them,
   * and at last all as they are by then: the letters that had not been seen become suggestions again.
   */
  holdSuggestions(own: readonly CChangesBase[]): HeldSuggestions;
  /**
   * What the person has just written. Takes these changes, then all that were made since, and answers the words that have
   * gone with what others have removed around them.
   */
  holdWords(own: readonly CChangesBase[]): (made: readonly CChangesBase[]) => string;
  /** Writes words where the cursor is. What is selected stays. */
  writeAgain(words: string): void;
  /** The texts of all paragraphs with their formatting, however they are parted into runs. */
  getWholeText(): string;
  /** Takes steps back, or makes them again. */
  changeBack(run: () => readonly CChangesBase[] | null): void;
  /** Whether it is one text: comments of slides stand beside these. */
  IsDocumentEditor(): boolean;
  /** The person may not do what he has done. */
  tellProtected(): void;
  /** Whether a run is in the document, and not only known to it. */
  holds(run: object): boolean;
  /** Paints pages anew; -1 for all. */
  Redraw(first: number, last: number): void;
}

/** How others have formatted each thing, in this order. */
export type Looks = ReadonlyMap<object, LookChanges>;
export type LookChanges = readonly CChangesBaseProperty<object, unknown>[];

export type HeldSuggestions = (foreign: readonly CChangesBase[]) => (made: readonly CChangesBase[]) => void;

/** Holds letters in the colours of those who wrote them. */
interface MarkedText {
  readonly CollaborativeMarks: { Clear(): void };
}

/** Files number drawings with 31 bits: each person has a part of the numbers. */
const numbersOfPerson = 2 ** 18;
const personsWithNumbers = 2 ** 13 - 1;

/** New objects of which another number stands before their name. */
const typesWithKind: ReadonlySet<number> = new Set([
  historyitem_type_ParaRun,
  historyitem_type_PresentationField,
  historyitem_type_Table,
]);

/** Among so many steps the moment is sought to which an undo may lead back. */
const longestWay = 1000;

const cuts: ReadonlySet<number> = new Set([historydescription_Document_Cut, historydescription_Document_CutDrawings]);

/** Milliseconds in which nobody can have seen what others did. */
const sameMoment = 5000;

const stepWith = (Items: CHistoryItem[], State: unknown = null): CHistoryPoint => ({
  State,
  Items,
  Time: Date.now(),
  Additional: {},
  Temporary: false,
  Description: 0,
});

const changesIn = ({ Items }: CHistoryPoint): CChangesBase[] => Items.flatMap(({ Data }) => Data ?? []);

/** The letters that changes take away, or add. */
const lettersIn = (changes: Iterable<CChangesBase>, areAdded = false): object[] =>
  [...changes].flatMap((change) => {
    if (!change.IsContentChange() || change.IsAdd() !== areAdded) return [];
    const { Class, Items } = change as unknown as CChangesContentBase<object, object>;
    return 'IsRun' in Class ? Items : Items.flatMap((item) => [...runsIn(item)].flatMap(([, letters]) => letters));
  });

/** Who has sent steps that nobody makes still counts them. */
const headsIn = (changes: readonly CChangesBase[]): CChangesBase[] =>
  changes.filter((change) => change.IsDescriptionChange());

/** A step that took another one back, or brought it back. */
interface Reversed {
  readonly of: CHistoryPoint;
  readonly isRedo: boolean;
}

export class CCollaborativeEditing extends SessionPart<CHistoryPoint> implements CoEditing, SharedSteps {
  readonly steps = this;
  readonly CoHistory = new CoHistory();
  private readonly converter = new CCollaborativeChanges();
  private readonly reversals = new WeakMap<CHistoryPoint, Reversed>();

  constructor(
    protected readonly history: CHistory,
    private readonly document: SharedDocument,
    private readonly tell: (message: EditorMessage) => void,
  ) {
    super();
    this.locks = new SharedLocks(tell);
    history.CollaborativeEditing = this;
    setCollaborativeEditing(this);
  }

  // What comes from the session

  override receive(message: SessionMessage): void {
    if (message.type === 'session') this.locks.member = message.member;
    if (message.type === 'getLock' || message.type === 'releaseLock') {
      this.locks.take(message);
      editor?.sendEvent('kwe_onLocksChanged');
    } else super.receive(message);
  }

  protected tellOverruled(member: string, useOwn: (() => void) | null): void {
    editor?.sendEvent('kwe_onOverruled', member, useOwn);
  }
  protected reversalOf(step: CHistoryPoint): CHistoryPoint | null {
    const { first } = this.stepOf(step);
    const last = this.history.Points.findLast((one) => this.stepOf(one).first === first);
    return last && this.reversals.get(last)?.isRedo === false ? last : null;
  }
  protected bringBack(reversals: readonly CHistoryPoint[]): void {
    this.document.changeBack(() => reversals.flatMap((step) => this.reverseStep(step, true)));
  }

  protected tellNothingLeft(member: string | null): void {
    editor?.sendEvent('kwe_onNothingLeft', member);
  }

  private drawings = 0;
  nextDrawingNumber(): number {
    const hash = Array.from(this.member).reduce(
      (sum, sign) => (sum * 31 + sign.codePointAt(0)!) % personsWithNumbers,
      0,
    );
    return (hash + 1) * numbersOfPerson + ++this.drawings;
  }

  // What people hold

  /** Others see at once what the person does. Who saves for that holds what he has changed until then. */
  isFast = true;
  private readonly locks: SharedLocks;

  heldByOthers(): ReadonlyMap<string, readonly string[]> {
    return this.locks.heldByOthers();
  }

  /** Somebody else holds what the last steps have changed, or this person may not do that: they must not stand. */
  isStepRefused(count: number): boolean {
    if (!this.isAllowed(this.history.GetLastChanges(count))) {
      this.document.tellProtected();
      return true;
    }
    if (this.isFast && this.locks.isEmpty) return false;
    const ids = heldByChanges(this.history.GetLastChanges(count), this.isFast);
    const other = this.locks.findOther(ids);
    if (other !== null) editor?.sendEvent('kwe_onLocked', other);
    else if (!this.isFast) this.locks.claim(ids, this.index);
    return other !== null;
  }

  // Who may only comment

  private areOfComments(changes: readonly CChangesBase[]): boolean {
    return areOfComments(changes, this.document.IsDocumentEditor());
  }
  /** Whether others take such changes from somebody with these rights. */
  private isAllowed(changes: readonly CChangesBase[], rights = this.ownRights): boolean {
    return rights === 'edit' || (rights === 'comment' && this.areOfComments(changes));
  }
  protected settleRights(rights: SessionRights, end?: number): void {
    if (!this.hasUnsent || !this.canExchange) return;
    const late = new Set(this.history.Points.slice(this.accepted, end));
    const isGone = (step: CHistoryPoint): boolean => late.has(step) && !this.isAllowed(changesIn(step), rights);
    if (this.takeBackSteps(isGone)) this.document.tellProtected();
  }

  /** Takes back what the person has done to things that somebody else had a moment before. */
  settleLocks(): void {
    const { refused } = this.locks;
    if (!refused.size || !this.canExchange) return;
    const isRefused = (step: CHistoryPoint): boolean =>
      [...heldByChanges(changesIn(step), this.isFast)].some((id) => refused.has(id));
    if (this.takeBackSteps(isRefused)) editor?.sendEvent('kwe_onLocked', refused.values().next().value ?? null);
    refused.clear();
  }

  /** The last steps are only tried out, as in a drag: they are taken back or become one. */
  protected get canExchange(): boolean {
    const { GroupStart, Points, Index } = this.history;
    const isAsking = !this.isLeaving && editor?.isAsking?.() === true;
    return !GroupStart && !Points[Index]?.Temporary && !isAsking && this.document.canTakeChanges(this.isLeaving);
  }

  protected takeForeign(changes: readonly ForeignChanges[]): void {
    const isThere = (thing: object): boolean => this.document.holds(thing);
    const { changes: own, written, shaped } = this.recentWork;
    const [texts, others] = [written.filter(isThere), shaped.filter(isThere)];
    const known = this.CoHistory.changes.length;
    const { length } = this.CoHistory.steps;
    const { member } = changes.at(-1)!;
    const moves = this.standing.filter(({ Description }) => Description === historydescription_Document_DragText);
    const taken = moves.map((step) => lettersIn(changesIn(step)).length);
    const findLost = this.document.holdWords(own);
    let lost = '';
    this.document.takeChanges(() => {
      const made = this.makeForeign(changes);
      lost = findLost(made);
      return made;
    });
    const getBack = lost ? () => this.document.writeAgain(lost) : null;
    if (lost || !texts.every(isThere)) editor?.sendEvent('kwe_onTextRemoved', member, getBack);
    else if (!others.every(isThere)) editor?.sendEvent('kwe_onRemoved', member);
    // What two have moved at the same moment is where the first one has put it.
    const moved = new Set<object>();
    const isLate = (step: CHistoryPoint): boolean => {
      const own = changesIn(step);
      const isTaken = lettersIn(own).length < (taken[moves.indexOf(step)] ?? 0);
      // So is what he has moved on from there.
      const isFound = isTaken || (moves.includes(step) && lettersIn(withoutCuts(own)).some((one) => moved.has(one)));
      if (isFound) for (const letter of lettersIn(withoutCuts(own), true)) moved.add(letter);
      return isFound;
    };
    const rivalOf = this.findRivals(changes, this.CoHistory.changes.slice(known));
    // All at once, the last one first: what was removed from a moved text would come back without that.
    this.takeBackOverruled((step) => (isLate(step) ? member : rivalOf(step)));
    if (this.document.IsDocumentEditor()) this.keepAnswered(this.CoHistory.steps.slice(length));
  }

  /** A comment that somebody answers stays, though another removes it at the same moment. */
  private keepAnswered(foreign: readonly SharedStep[]): void {
    const { history, standing } = this;
    for (const { author, changes } of foreign) {
      const changed = commentsChanged(changes);
      this.takeBackOverruled((step) => {
        const own = changesIn(step);
        return changed.size && this.areOfComments(own) && removalOf(own, changed).length ? author : undefined;
      });
    }
    const own = commentsChanged(standing.flatMap(changesIn));
    const gone = foreign.flatMap(({ changes }) => (this.areOfComments(changes) ? removalOf(changes, own) : []));
    if (!gone.length) return;
    const bringBack = (): CChangesBase[] => {
      const all = [...this.CoHistory.changes, ...this.unsent.flatMap((step) => sharedBy(step))];
      const make = (): CChangesBase[] => new Reversal(gone, all).make();
      const changes = history.private_WhileUndoing(() => ExecuteNoHistory(make, null, [], true));
      history.Points.push(stepWith(changes.map((change) => this.itemOf(change))));
      history.Index = history.Points.length - 1;
      return changes;
    };
    this.document.changeBack(bringBack);
  }

  /** Where the person has just written, what he has given another form, and what nobody else has seen yet of both. */
  private get recentWork(): Readonly<Record<'written' | 'shaped', readonly object[]>> & {
    readonly changes: readonly CChangesBase[];
  } {
    const { Points, Index } = this.history;
    const isNew = ({ Time }: CHistoryPoint, at: number): boolean =>
      at <= Index && (at >= this.accepted || Date.now() - Time < sameMoment);
    const changes = Points.filter(isNew).flatMap(changesIn);
    const [written, shaped] = [new Set<object>(), new Set<object>()];
    for (const change of changes) {
      const holder = change.GetClass() as { IsRun?(): boolean };
      const isRun = holder.IsRun?.() === true;
      if (isRun && change.IsContentChange() && change.IsAdd()) written.add(holder);
      else if (!isRun && change instanceof CChangesBaseProperty) shaped.add(holder);
    }
    return { changes, written: [...written], shaped: [...shaped] };
  }

  /**
   * Who was first has changed the form of something: what the person has made of that at the same moment goes. Two looks of
   * one thing have room beside each other.
   */
  private findRivals(
    messages: readonly ForeignChanges[],
    foreign: readonly SharedChange[],
  ): (step: CHistoryPoint) => string | undefined {
    const taken = new Map<string, string>();
    for (const { releaseLocks, member, rights } of messages)
      if (rights !== 'comment') for (const id of releaseLocks) taken.set(id, member);
    if (!taken.size || !this.isFast) return () => undefined;
    // While the way to others was cut, nobody could know: then all that was done counts.
    const isRecent = ({ Time }: CHistoryPoint): boolean => Date.now() - Time < sameMoment;
    const haveRoom = roomBeside(foreign.map(({ change }) => change));
    const { standing } = this;
    const laterThan = (step: CHistoryPoint): CChangesBase[] =>
      standing.slice(standing.indexOf(step) + 1).flatMap(changesIn);
    return (step) => {
      // What somebody has cut may be elsewhere by now: it would be there twice.
      if (cuts.has(step.Description)) return undefined;
      const rival = isRecent(step) && [...this.neededFor(step)].find((id) => taken.has(id));
      if (!rival || haveWords(changesIn(step), laterThan(step)) || haveRoom(changesIn(step))) return undefined;
      return taken.get(rival);
    };
  }

  /** What a step concerns of which others must not change the form at the same moment. */
  private neededFor(step: CHistoryPoint): Set<string> {
    const changes = changesIn(step).filter((change) => !this.mending.has(change));
    return isOfWords(changes) ? new Set() : heldByChanges(changes, true);
  }

  /** Steps that stand, and that nobody else has yet. */
  private get standing(): CHistoryPoint[] {
    const { unsent, reversals } = this;
    const reversed = new Set(unsent.map((step) => reversals.get(step)?.of));
    return unsent.filter((step) => !reversals.has(step) && !reversed.has(step));
  }
  /** The same for steps in whose place something counts that somebody else has done. */
  private takeBackOverruled(rivalOf: (step: CHistoryPoint) => string | undefined): void {
    this.takeBackSteps((step) => {
      const rival = rivalOf(step);
      if (rival === undefined) return false;
      this.overruling = rival;
      this.overruled.push(step);
      return true;
    });
  }
  private takeBackSteps(isGone: (step: CHistoryPoint) => boolean): boolean {
    const steps = this.standing.filter(isGone);
    if (!steps.length) return false;
    // What was selected before the later ones is another text without these.
    const noteMoved = (): void => {
      for (const step of this.unsent) this.moved.add(step);
    };
    noteMoved();
    this.document.changeBack(() => steps.toReversed().flatMap((step) => this.reverseStep(step, false)));
    noteMoved();
    return true;
  }

  protected onShared(steps: readonly CHistoryPoint[]): void {
    for (const point of steps) this.CoHistory.addOwn(point, this.toldOf([point])[0]);
  }

  private readonly own = new WeakMap<CHistoryPoint, SharedStep>();
  private stepOf(point: CHistoryPoint): SharedStep {
    let step = this.own.get(point);
    if (!step) {
      const reversal = this.reversals.get(point);
      step = new SharedStep(this.member, reversal ? this.stepOf(reversal.of) : null);
      this.own.set(point, step);
    }
    return step;
  }
  /** The own steps of which others hear. */
  private toldOf(points: readonly CHistoryPoint[], changesOf = changesIn): SharedStep[] {
    return points
      .map((point) => Object.assign(this.stepOf(point), { changes: changesOf(point) }))
      .filter(({ isTold }) => isTold);
  }
  /** What has been made: by all, and then by who works here, up to a step. */
  private madeUntil(end?: CHistoryPoint, changesOf = changesIn): SharedStep[] {
    const { unsent } = this;
    const own = end ? unsent.slice(0, unsent.indexOf(end)) : unsent;
    return [...this.CoHistory.steps, ...this.toldOf(own, changesOf)];
  }

  /**
   * Takes back what a step does by leading to the moment when all was as it has to be then. Answers what that took; null
   * where there was no such moment.
   */
  private leadBack(
    point: CHistoryPoint,
    made: readonly SharedStep[],
    formerHolders: Set<object>,
  ): CChangesBase[] | null {
    const step = this.stepOf(point);
    const way = wayBack(made.slice(-longestWay), step.of!, ({ start }) => start);
    if (!way?.steps.every(({ step: { changes } }) => this.isAllowed(changes))) return null;
    step.start = way.start;
    return way.steps.flatMap(({ step: { changes }, isBack }) => {
      const whole = wholeIn(changes);
      return (isBack ? changes.toReversed() : changes).flatMap((change) => {
        if (change instanceof CChangesBaseProperty && whole.has(change.Class)) return [];
        const back = change.CreateReverseChange();
        const made = isBack ? back : back && change.Copy();
        if (!made) return [];
        for (const holder of formerHoldersIn(made)) formerHolders.add(holder);
        made.Redo();
        return made;
      });
    });
  }

  /** Own steps that were put on top of others': what was selected before them is another text now. */
  private readonly moved = new WeakSet<CHistoryPoint>();

  private makeForeign(messages: readonly ForeignChanges[]): CChangesBase[] {
    if (this.isOnlyLastMarked) this.Clear_CollaborativeMarks();
    const { steps } = this.CoHistory;
    const { length } = steps;
    const settled = (): SharedStep[] => settledSteps(steps.slice(length), ({ start }) => start);
    return this.makeUnderOwn((pass) => {
      for (const message of messages) {
        const { index, member } = message;
        const entry = this.history.Positions.whileOthersAdd(() =>
          message.rights === 'comment' ? this.makeComments(message) : this.makeEntry(message),
        );
        for (const change of entry) {
          this.CoHistory.addForeign(change, member);
          pass(change);
        }
        this.index = index;
      }
    }, settled);
  }

  protected takeOwn(entry: readonly Uint8Array[]): void {
    const { history } = this;
    const steps: CHistoryPoint[] = [];
    const make = (pass: (change: CChangesBase) => void): void => {
      for (const bytes of entry) {
        const change = this.readForeign(bytes);
        if (change?.IsDescriptionChange()) {
          steps.push(stepWith([]));
          continue;
        }
        if (!change || !this.makeForeignChange(change)) continue;
        const Pos = history.BinaryWriter.pos;
        history.BinaryWriter.WriteBuffer(bytes, 0, bytes.length);
        steps.at(-1)?.Items.push(this.itemOf(change, { Pos, Len: bytes.length }));
        pass(change);
      }
      history.Points.splice(this.accepted, 0, ...steps);
      history.Index += steps.length;
    };
    this.document.takeChanges(() => this.makeUnderOwn(make));
    for (const step of steps) this.moved.add(step);
    history.RecIndex = history.Index;
  }

  /** Makes changes where nothing stands yet that only this person has. All that goes on top of them. */
  private makeUnderOwn(
    makeOthers: (pass: (change: CChangesBase) => void) => void,
    /** Those of them that have come to nothing. */
    settled: () => readonly SharedStep[] = () => [],
  ): CChangesBase[] {
    const { history, unsent } = this;
    history.WriteNewObjects();
    const returnToLetters = history.Positions.holdLetters();
    let own = unsent.flatMap(changesIn);
    const changes: CChangesBase[] = [];
    const takeSuggestions = this.document.holdSuggestions(own);
    let suggestAgain: ReturnType<typeof takeSuggestions> = () => {};
    let formerHolders: ReadonlySet<object> = new Set();
    const letters = new UnseenLetters(own, (line) => this.document.holds(line));
    const make = (): void => {
      const neighbours = new Neighbours();
      for (const change of own.toReversed()) {
        change.Undo();
        neighbours.note(change);
      }
      letters.takeBack(own);
      const reversed = unsent.filter((step) => this.reversals.has(step));
      const rebase = new Rebase(own, new Set(reversed.flatMap(changesIn)), neighbours, this.waysBackIn(unsent));
      makeOthers((change) => changes.push(change));
      // What was taken away and brought back has been there all the time.
      const isSettled = new Set(settled().flatMap((step) => step.changes));
      const standing = changes.filter((change) => !isSettled.has(change));
      neighbours.expect(standing);
      for (const change of standing) rebase.pass(change);
      letters.takeForeign(changes, reversed.length > 0);
      suggestAgain = takeSuggestions(changes);
      const made = rebase.make(this.remakeReversals(unsent, rebase.formerHolders));
      formerHolders = rebase.formerHolders;
      changes.push(...made.flat());
      this.putBack(unsent, made, rebase.renewed);
      own = made.flat();
    };
    history.private_WhileUndoing(() => ExecuteNoHistory(make, null, [], true));
    for (const point of unsent) this.moved.add(point);
    changes.push(...this.mend(own, formerHolders, () => suggestAgain(changes), letters));
    returnToLetters(changes);
    return changes;
  }

  /** Where own steps that nobody has yet have led back to the moment before others of them. */
  private waysBackIn(steps: readonly CHistoryPoint[]): WayBack[] {
    const starts = new Map<SharedStep, number>();
    let count = 0;
    return steps.flatMap((point) => {
      const step = this.stepOf(point);
      const first = count;
      starts.set(step, first);
      count += changesIn(point).length;
      const start = step.start && starts.get(step.start);
      return typeof start === 'number' && count > first ? { start, first, end: count } : [];
    });
  }

  /** A step that takes back another one does that with what has become of it. */
  private remakeReversals(
    steps: readonly CHistoryPoint[],
    formerHolders: Set<object>,
  ): (index: number, made: CChangesBase[][]) => number {
    const starts = new Map<CHistoryPoint, number>();
    let count = 0;
    for (const step of steps) {
      this.stepOf(step).start = null;
      starts.set(step, count);
      count += changesIn(step).length;
    }
    const now = (step: CHistoryPoint, made: CChangesBase[][]): CChangesBase[] => {
      const start = starts.get(step);
      return start === undefined ? changesIn(step) : made.slice(start, start + changesIn(step).length).flat();
    };
    return (index, made) => {
      const step = steps.find(
        (one) => starts.get(one) === index && this.reversals.has(one) && changesIn(one).length > 0,
      );
      if (!step) return 0;
      const { length } = changesIn(step);
      const earlier = this.madeUntil(step, (one) => now(one, made));
      let changes = this.leadBack(step, earlier, formerHolders);
      if (!changes) {
        const { of, isRedo } = this.reversals.get(step)!;
        const before = steps.slice(0, steps.indexOf(step)).flatMap((one) => sharedBy(one, now(one, made)));
        const reversal = new Reversal(now(of, made), this.CoHistory.around(of, before), isRedo);
        changes = reversal.make();
        for (const holder of reversal.formerHolders) formerHolders.add(holder);
      }
      made.push(changes, ...Array.from({ length: length - 1 }, () => []));
      return length;
    };
  }

  private makeEntry({ changes, member }: ForeignChanges): CChangesBase[] {
    return this.makeAll(this.readEach(changes), (made) => !this.haveBroken(made), this.colorOf?.(member));
  }

  /** Whether the document would be whole without these changes. */
  private haveBroken(changes: readonly CChangesBase[]): boolean {
    const { Document } = this.history;
    if (leaveWhole(changes, Document)) return false;
    for (const change of changes.toReversed()) change.Undo();
    const wasWhole = leaveWhole(changes, Document);
    for (const change of changes) change.Redo();
    return wasWhole;
  }

  /** What is new is there before the changes that name it are read. */
  private *readEach(changes: readonly Uint8Array[]): Generator<CChangesBase> {
    for (const bytes of changes) {
      const change = this.readForeign(bytes);
      if (change) yield change;
    }
  }

  /** The same for who may only comment. A step that does more than that is nobody's. */
  private makeComments(message: ForeignChanges): CChangesBase[] {
    const steps: CChangesBase[][] = [[]];
    for (const change of this.readEach(message.changes))
      if (change.IsDescriptionChange()) steps.push([change]);
      else steps.at(-1)!.push(change);
    const allowed = steps.map((step) => (this.areOfComments(step) ? step : headsIn(step)));
    const before = this.document.getWholeText();
    return allowed.flatMap((step) => this.makeAll(step, () => this.document.getWholeText() === before));
  }

  /** Makes changes of others, all or none. */
  private makeAll(
    changes: Iterable<CChangesBase>,
    isRight: (made: readonly CChangesBase[]) => boolean,
    color?: ChangeColor,
  ): CChangesBase[] {
    const made: CChangesBase[] = [];
    const places: (() => void)[] = [];
    for (const change of changes) {
      places.push(placesOf(change));
      if (this.makeForeignChange(change, color)) made.push(change);
    }
    if (isRight(made)) return made;
    console.error('Changes of somebody else were not right for the document');
    for (const change of made.toReversed()) change.Undo();
    for (const putBack of places.toReversed()) putBack();
    return headsIn(made);
  }

  /** What makes an own step whole belongs to it, though others may have been sent the step before. */
  private isMending = false;
  /** Changes that made steps whole: they are not what the person wanted. */
  private readonly mending = new WeakSet<CChangesBase>();

  /** Answers what it took to make whole what the last step has touched. */
  private mend(
    changes: readonly CChangesBase[],
    formerHolders: ReadonlySet<object>,
    mendLetters: () => void,
    letters: UnseenLetters | null = null,
  ): CChangesBase[] {
    const { history } = this;
    const point = history.Points[history.Index];
    const from = point?.Items.length ?? 0;
    this.isMending = true;
    mendLetters();
    if (changes.length) this.document.mendStructure(changes, formerHolders);
    if (changes.length && letters) for (const move of letters.findWrong(changes)) this.document.moveLetter(move);
    this.isMending = false;
    history.RecIndex = history.Index;
    const made = point?.Items.slice(from).flatMap(({ Data }) => Data ?? []) ?? [];
    for (const change of made) this.mending.add(change);
    if (made.length) this.stepOf(point!).start = null;
    return made;
  }

  /** What can't be read or made here can't be anywhere. */
  private readForeign(bytes: Uint8Array): CChangesBase | null {
    try {
      if (this.isKnownObject(bytes)) return null;
      const change = this.converter.ReadChange(this.converter.GetStream(bytes));
      return change && isSoundChange(change) ? change : null;
    } catch (error) {
      console.error('A change of somebody else could not be read', error);
      return null;
    }
  }
  /** A new object under the name of another one, which it must not replace. */
  private isKnownObject(bytes: Uint8Array): boolean {
    const reader = this.converter.GetStream(bytes);
    if (reader.GetString2() !== g_oTableId.Get_Id() || reader.GetLong() !== historyitem_TableId_Add) return false;
    readKept(reader);
    // Its type comes before its name, and that of some twice.
    if (typesWithKind.has(reader.GetLong())) reader.GetLong();
    return g_oTableId.Get_ById(reader.GetString2()) !== null;
  }
  /** What the change of somebody else carries from one text into another that is just being made. */
  private foreignCut: Cut | null = null;
  private makeForeignChange(change: CChangesBase, color?: ChangeColor): boolean {
    try {
      const marker = asCut(change);
      if (marker) this.foreignCut = marker.getCut();
      else if (this.foreignCut && change.IsContentChange() && change.IsAdd()) {
        const content = change as unknown as CChangesContentBase<object, object>;
        const { container, position } = this.foreignCut.from;
        const start = content.GetMinPos();
        const carried: object[] = [];
        for (const { Item, Pos } of content.ConvertToSimpleActions()) carried.splice(Pos - start, 0, Item);
        // They stay the letters that they were.
        const former = contentOf(container);
        const known = new Map(carried.map((letter, at) => [letter, former[position + at] ?? letter]));
        content.Items = content.Items.map((letter) => known.get(letter)!);
      }
      // Taking it back brings back what was there, whatever the change says of that.
      if (change.IsContentChange() && !(change as unknown as CChangesContentBase<object, object>).adjust())
        return false;
      if (change instanceof CChangesBaseProperty) return loadPart(change, color);
      change.Load(color);
      return true;
    } catch (error) {
      console.error('A change of somebody else could not be made', error);
      return false;
    }
  }

  /** The own steps are what has become of them. */
  private putBack(
    points: readonly CHistoryPoint[],
    made: readonly CChangesBase[][],
    renewed: ReadonlySet<CChangesBase>,
  ): void {
    let at = 0;
    for (const point of points)
      point.Items = point.Items.flatMap((item) => {
        if (!item.Data) return [item];
        // New objects travel as they were when they were made.
        return made[at++]!.map((change) => {
          if (this.mending.has(item.Data!)) this.mending.add(change);
          const isRenewed = renewed.has(change) || change.IsContentChange() || 'getCut' in change;
          const isSame = change === item.Data && !isRenewed;
          return isSame ? item : this.itemOf(change);
        });
      });
  }
  private itemOf(Data: CChangesBase, Binary = this.history.private_LogChange(Data)): CHistoryItem {
    return {
      Class: Data.GetClass() as ChangedObject,
      Data,
      Binary,
      NeedRecalc: Data.IsNeedRecalculate(),
    };
  }

  // What goes to the session

  private isLeaving = false;
  tick(isLeaving = false): void {
    this.isLeaving = isLeaving;
    this.settleLocks();
    this.Apply_Changes();
    this.settleRights(this.ownRights);
    this.Send_Changes(isLeaving);
    this.isLeaving = false;
  }

  /** Behind this step of the history something new begins: what was sent stays as it is. */
  get lastSentPoint(): number {
    if (this.isMending) return this.accepted - 1;
    const { Points, Index } = this.history;
    // One that takes another back is nothing but that.
    return this.reversals.has(Points[Index]!) ? Index : this.sent - 1;
  }

  Send_Changes(isLeaving = false): void {
    if (!this.canSend(isLeaving)) return;
    this.history.CheckUnionLastPoints();
    this.takeBackBroken();
    this.history.WriteNewObjects();
    const changes = this.news.flatMap((point) => this.bytesOf(point));
    const named = this.standing.flatMap((step) => [...this.neededFor(step)]);
    const { held } = this.locks;
    // What nobody holds is named for those who have changed it at the same moment.
    const releaseLocks = [...new Set([...held, ...named])];
    if (changes.length) this.tell({ type: 'saveChanges', base: this.index, own: this.ownTaken, changes, releaseLocks });
    else if (held.length) this.tell({ type: 'unLockDocument', releaseLocks: held });
    this.onSent(changes.length > 0);
  }

  /** Others would leave out steps that have broken something on top of theirs: here they must not stand either. */
  private takeBackBroken(): void {
    const { history, news } = this;
    const changes = news.flatMap(changesIn);
    if (leaveWhole(changes, history.Document)) return;
    const areFaulty = history.private_WhileUndoing(() =>
      ExecuteNoHistory(() => this.haveBroken(changes), null, [], true),
    );
    if (!areFaulty) return;
    this.document.changeBack(() => news.toReversed().flatMap((step) => this.reverseStep(step, false)));
    editor?.sendEvent('kwe_onOverruled', null);
  }

  private bytesOf(point: CHistoryPoint): Uint8Array[] {
    const [step] = this.toldOf([point]);
    if (!step) return [];
    const sent = point.Items.filter(({ Class, Binary }) => Class && Binary.Len > 0);
    const before = step.of ? this.madeUntil(point) : [];
    const distanceTo = (one: SharedStep | null): number => (one ? before.length - before.lastIndexOf(one) : 0);
    const head = new CChangesTableIdDescription(g_oTableId, {
      Description: point.Description,
      ItemsCount: sent.length,
      DeletedIndex: step.of && distanceTo(step.of),
      StartPoint: distanceTo(step.start),
    });
    const writer = new CMemory();
    writer.WriteWithLen(this, () => {
      writer.WriteString2(g_oTableId.Get_Id());
      writer.WriteLong(head.Type);
      head.WriteToBinary(writer);
    });
    return [
      writer.data.slice(0, writer.pos),
      ...sent.map(({ Binary: { Pos, Len } }) => this.converter.ToBinary(Pos, Len)),
    ];
  }

  // Undo. Others may have gone on since: a step is taken back by a new one, which everybody gets

  /** The own step that would be taken back next, or brought back. */
  private findStep(isRedo: boolean): CHistoryPoint | null {
    const { Points, Index } = this.history;
    const settled = new Set<CHistoryPoint>();
    for (let at = Index; at >= 0; at--) {
      const point = Points[at]!;
      const reversal = this.reversals.get(point);
      // Of a step that others have undone, nothing was left to take back.
      if (settled.has(point) || !(reversal || point.Items.length)) continue;
      if (reversal && reversal.isRedo === isRedo) settled.add(reversal.of);
      else return (!isRedo || reversal) && this.isAllowed(changesIn(point)) ? point : null;
    }
    return null;
  }

  Can_Undo(): boolean {
    return this.findStep(false) !== null;
  }
  Can_Redo(): boolean {
    return this.findStep(true) !== null;
  }

  /** Steps that go on with the one before them, as the letters of a word do. */
  private readonly goingOn = new WeakSet<object>();
  goOn(step: object): void {
    this.goingOn.add(step);
  }
  /** Whether a step, or the one that it took back or brought back, goes on with the one before it. */
  private isGoingOn(step: CHistoryPoint | null): boolean {
    let first = step;
    for (let reversal = first && this.reversals.get(first); reversal; reversal = this.reversals.get(first!))
      first = reversal.of;
    return first !== null && this.goingOn.has(first);
  }

  /** Takes back the last own step, or brings back the last that was taken back. Answers the changes. */
  reverse(isRedo: boolean): CChangesBase[] | null {
    this.history.CheckUnionLastPoints();
    const changes: CChangesBase[] = [];
    const made = this.madeUntil();
    const first = this.findStep(isRedo);
    for (let step = first; step; ) {
      changes.push(...this.reverseStep(step, isRedo));
      const next = this.findStep(isRedo);
      if (changes.length && !this.isGoingOn(isRedo ? next : step)) return changes;
      step = next;
    }
    if (changes.length) return changes;
    if (first) this.tellNothingSince(this.stepOf(first), made);
    return null;
  }

  private reverseStep(point: CHistoryPoint, isRedo: boolean): CChangesBase[] {
    const { history } = this;
    const { Points } = history;
    history.WriteNewObjects();
    const all = this.CoHistory.around(
      point,
      Points.slice(this.accepted).flatMap((one) => sharedBy(one)),
    );
    const step = stepWith([], history.Document?.GetSelectionState());
    step.Description = historydescription_Collaborative_Reversal;
    const own = all.findLastIndex((one) => one.step === point);
    const isAlone = !this.moved.has(point) && all.slice(own + 1).every(({ isOwn }) => isOwn);
    const state = isAlone ? null : history.Document?.SaveDocumentState?.();
    if (isAlone) history.Document?.RemoveSelection(true);
    this.reversals.set(step, { of: point, isRedo });
    const made = this.madeUntil();
    const run = <Made>(takeBack: () => Made): Made =>
      history.private_WhileUndoing(() => ExecuteNoHistory(takeBack, null, [], true));
    const formerHolders = new Set<object>();
    const ledBack = run(() => this.leadBack(step, made, formerHolders));
    const changed = changesIn(point);
    const others = all.slice(own + 1).flatMap(({ change, isOwn }) => (isOwn ? [] : change));
    // A comment that others have answered stays.
    const isAnswered = !isRedo && this.areOfComments(changed) && haveAdded(changed, commentsChanged(others));
    const reversal = ledBack ? null : new Reversal(isAnswered ? [] : changed, all, isRedo);
    const changes = ledBack ?? run(() => reversal!.make());
    step.Items = changes.map((change) => this.itemOf(change));
    Points.push(step);
    history.Index = Points.length - 1;
    // The step may have held what made others' changes whole. Among moved steps there are moments that nobody has made whole.
    if (reversal || this.moved.has(point)) {
      const giveLooksBack = (): void => {
        if (reversal?.looks.size) this.document.giveLooksBack(changes, reversal.looks);
      };
      for (const holder of reversal?.formerHolders ?? []) formerHolders.add(holder);
      changes.push(...this.mend(changes, formerHolders, giveLooksBack));
    }
    if (state) history.Document?.LoadDocumentState?.(state);
    else history.private_RestoreState(point.State);
    return changes;
  }

  // Whose letters they are

  private colorOf: ((member: string) => ChangeColor) | null = null;
  private isOnlyLastMarked = false;
  private readonly marked = new Set<MarkedText>();

  showMarks(colorOf: ((member: string) => ChangeColor) | null, isOnlyLast: boolean): void {
    this.colorOf = colorOf;
    this.isOnlyLastMarked = isOnlyLast;
    this.Clear_CollaborativeMarks();
    this.document.Redraw(-1, -1);
  }
  Clear_CollaborativeMarks(): void {
    for (const { CollaborativeMarks } of this.marked) CollaborativeMarks.Clear();
    this.marked.clear();
  }
  Add_ChangedClass(text: object): void {
    if ('CollaborativeMarks' in text) this.marked.add(text as MarkedText);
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
}
