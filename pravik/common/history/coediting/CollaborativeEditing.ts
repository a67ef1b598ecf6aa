import { editor, g_oTableId, setCollaborativeEditing } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import type { CoEditing, SharedSteps } from '../../base/services.ts';
import type { CHistory } from '../CHistory.ts';
import type { CHistoryItem, CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase, ChangeColor } from '../changes/CChangesBase.ts';
import { CChangesTableIdDescription } from '../changes/CChangesTableId.ts';
import { ExecuteNoHistory, ExecuteWithHistory } from '../ExecuteNoHistory.ts';
import { commentsChanged, removalOf } from './answeredComments.ts';
import { CCollaborativeChanges } from './CCollaborativeChanges.ts';
import { CoHistory, type SharedStep, sharedBy } from './CoHistory.ts';
import { GivingWay, type HeldSteps, isOfTables, lettersTakenBy, recentWork } from './GivingWay.ts';
import { areApart, changesIn, itemOf, madeIn, stepWith } from './historySteps.ts';
import { AwaitedLooks, LetterLooks, type LookedPart, type TextRun } from './LetterLooks.ts';
import { homesIn, takeHomes } from './letterHomes.ts';
import { MergedText, type TextMove } from './MergedText.ts';
import { Neighbours } from './Neighbours.ts';
import { OthersChanges } from './OthersChanges.ts';
import { OwnSteps, type OwnWork } from './OwnSteps.ts';
import { areOfComments } from './onlyComments.ts';
import { Reversal } from './Reversal.ts';
import { type CutOut, Rebase } from './rebase.ts';
import { type ForeignChanges, SessionPart, senderOf } from './SessionPart.ts';
import type { SharedDocument } from './SharedDocument.ts';
import { heldByChanges, SharedLocks } from './SharedLocks.ts';
import { SharedUndo } from './SharedUndo.ts';
import type { EditorMessage, SessionMessage, SessionRights } from './sessionMessages.ts';
import { leaveWhole } from './soundChanges.ts';
import { isReversal } from './Traces.ts';
import { settledSteps } from './wayBack.ts';

// Everybody makes the accepted changes in one order, and always on the same document: own steps that nobody has yet are
// taken back before others' changes are made, and then made again on top of them. So all documents are equal, whatever
// becomes of the own steps on the way.

/** Holds letters in the colours of those who wrote them. */
interface MarkedText {
  readonly CollaborativeMarks: { Clear(): void };
}

/** What was deleted this many changes before those that come is the same text when it comes back. */
const longestMemory = 1000;

export class CCollaborativeEditing extends SessionPart<CHistoryPoint> implements CoEditing, SharedSteps {
  readonly steps = this;
  readonly CoHistory = new CoHistory();
  private readonly converter = new CCollaborativeChanges();
  private readonly own: OwnSteps;
  private readonly undo: SharedUndo;
  private readonly others: OthersChanges;
  private readonly givingWay: GivingWay;

  constructor(
    protected readonly history: CHistory,
    private readonly document: SharedDocument,
    private readonly tell: (message: EditorMessage) => void,
  ) {
    super();
    this.locks = new SharedLocks(tell);
    const work: OwnWork = {
      member: () => this.member,
      unsent: () => this.unsent,
      isAllowed: (changes) => this.isAllowed(changes),
    };
    this.own = new OwnSteps(history, this.CoHistory, work);
    this.undo = new SharedUndo(history, document, this.CoHistory, this.own, {
      ...work,
      mend: (...given) => this.mend(...given),
      tellNothingSince: (...given) => this.tellNothingSince(...given),
    });
    this.others = new OthersChanges(history, document);
    this.givingWay = new GivingWay(this.own);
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
    const { first } = this.own.stepOf(step);
    const last = this.history.Points.findLast((one) => this.own.stepOf(one).first === first);
    return last && this.own.reversals.get(last)?.isRedo === false ? last : null;
  }
  protected bringBack(reversals: readonly CHistoryPoint[]): void {
    this.document.changeBack(() => this.undo.bringBack(reversals));
  }

  protected tellNothingLeft(member: string | null): void {
    editor?.sendEvent('kwe_onNothingLeft', member);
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
    const { changes: own, shaped } = recentWork(this.history, this.accepted);
    const others = shaped.filter(isThere);
    const known = this.CoHistory.changes.length;
    const { length } = this.CoHistory.steps;
    const member = senderOf(changes);
    const moves = this.givingWay.holdMoves();
    const looks = this.givingWay.holdLooks();
    const findLost = this.document.holdWords(own);
    const isPlaceGone = this.document.holdLine();
    let made: readonly CChangesBase[] = [];
    this.document.takeChanges(() => {
      made = this.makeForeign(changes, (...foreign) => {
        moves.takeForeign(...foreign);
        looks.takeForeign(...foreign);
      });
      return made;
    });
    const { words, isTextGone } = findLost(made);
    if (isTextGone) this.tellTextGone(member, words);
    else if (!others.every(isThere)) editor?.sendEvent('kwe_onRemoved', member);
    if (isPlaceGone())
      editor?.sendEvent('kwe_onPlaceRemoved', member, (more = '') => this.writeAgain(words + more, member));
    const since = this.CoHistory.changes.slice(known);
    const rivalOf = this.isFast ? this.givingWay.findRivals(changes, since) : () => undefined;
    const isWritten = this.givingWay.findWritten(since, isThere);
    // All at once, the last one first: what was removed from a moved text would come back without that.
    this.takeBackOverruled((step) => {
      if (moves.isLate(step)) this.own.leaveForGood(step);
      const isOverruled = this.own.isInVain(step) || isWritten(step) || (this.isFast && looks.isLate(step));
      return isOverruled ? member : rivalOf(step);
    });
    this.takeBackAgain(since.map(({ change }) => change));
    if (this.document.IsDocumentEditor()) this.keepAnswered(this.CoHistory.steps.slice(length));
  }

  /**
   * What the person has taken back came to nothing, for others had gone on from there. Where they have taken that back at the
   * same moment, it counts again.
   */
  private takeBackAgain(foreign: readonly CChangesBase[]): void {
    const { history, own, unsent } = this;
    if (!foreign.some(isReversal)) return;
    const reversed = new Set(unsent.map((step) => own.reversals.get(step)?.of));
    const again = unsent.filter((step) => {
      const reversal = own.reversals.get(step);
      return reversal && !step.Items.length && !reversed.has(step) && !areApart(changesIn(reversal.of), foreign);
    });
    if (!again.length) return;
    this.document.changeBack(() =>
      again.flatMap((step) => {
        const { of, isRedo } = own.reversals.get(step)!;
        history.Points.splice(history.Points.indexOf(step), 1);
        history.Index = history.Points.length - 1;
        return this.undo.reverseStep(of, isRedo);
      }),
    );
  }

  private tellTextGone(member: string | null, words: string): void {
    editor?.sendEvent('kwe_onTextRemoved', member, words ? () => this.writeAgain(words, member) : null);
  }
  writeAgain(words: string, member: string | null = null): void {
    const countChanges = (): number => this.unsent.flatMap(changesIn).length;
    const before = countChanges();
    this.document.writeAgain(words);
    // Where nobody may write, they wait for another place.
    if (countChanges() === before) this.tellTextGone(member, words);
  }

  getUnsentWords(messages?: number): string {
    return this.document.getWrittenWords(this.unsentSince(messages).flatMap(changesIn));
  }

  /** A comment that somebody answers stays, though another removes it at the same moment. */
  private keepAnswered(foreign: readonly SharedStep[]): void {
    const { history } = this;
    for (const { author, changes } of foreign) {
      const changed = commentsChanged(changes);
      this.takeBackOverruled((step) => {
        const own = changesIn(step);
        return changed.size && this.areOfComments(own) && removalOf(own, changed).length ? author : undefined;
      });
    }
    const own = commentsChanged(this.own.standing.flatMap(changesIn));
    const gone = foreign.flatMap(({ changes }) => (this.areOfComments(changes) ? removalOf(changes, own) : []));
    if (!gone.length) return;
    const bringBack = (): CChangesBase[] => {
      const all = [...this.CoHistory.changes, ...this.unsent.flatMap((step) => sharedBy(step))];
      const make = (): CChangesBase[] => new Reversal(gone, all).make();
      const changes = history.private_WhileUndoing(() => ExecuteNoHistory(make, null, [], true));
      history.Points.push(stepWith(changes.map((change) => itemOf(this.history, change))));
      history.Index = history.Points.length - 1;
      return changes;
    };
    this.document.changeBack(bringBack);
  }

  /** The same for steps in whose place something counts that somebody else has done. */
  private takeBackOverruled(rivalOf: (step: CHistoryPoint) => string | undefined): void {
    this.takeBackSteps((step) => {
      const rival = rivalOf(step);
      if (rival === undefined) return false;
      this.overruling = rival;
      if (!this.own.isInVain(step)) this.overruled.push(step);
      return true;
    });
  }
  private takeBackSteps(isGone: (step: CHistoryPoint) => boolean): boolean {
    const steps = this.own.standing.filter(isGone);
    if (!steps.length) return false;
    // What was selected before the later ones is another text without these.
    const noteMoved = (): void => this.own.move(this.unsent);
    noteMoved();
    this.document.changeBack(() => steps.toReversed().flatMap((step) => this.undo.reverseStep(step, false)));
    noteMoved();
    return true;
  }

  protected onShared(steps: readonly CHistoryPoint[]): void {
    for (const point of steps) this.CoHistory.addOwn(point, this.own.toldOf([point])[0]);
  }

  private makeForeign(messages: readonly ForeignChanges[], onStanding: HeldSteps['takeForeign']): CChangesBase[] {
    if (this.isOnlyLastMarked) this.Clear_CollaborativeMarks();
    const { steps } = this.CoHistory;
    const { length } = steps;
    const settled = (): SharedStep[] => settledSteps(steps.slice(length), ({ start }) => start);
    const make = (pass: (change: CChangesBase) => void): void => {
      for (const message of messages) {
        const { index, member } = message;
        const entry = this.history.Positions.whileOthersAdd(() =>
          message.rights === 'comment'
            ? this.others.makeComments(message)
            : this.others.makeEntry(message, this.colorOf?.(member)),
        );
        for (const change of entry) {
          this.CoHistory.addForeign(change, member);
          pass(change);
        }
        this.index = index;
      }
    };
    return this.makeUnderOwn(make, settled, onStanding);
  }

  protected takeOwn(entry: readonly Uint8Array[]): void {
    const { history } = this;
    const steps: CHistoryPoint[] = [];
    const make = (pass: (change: CChangesBase) => void): void => {
      for (const bytes of entry) {
        const change = this.others.read(bytes);
        if (change?.IsDescriptionChange()) {
          steps.push(stepWith([]));
          continue;
        }
        if (!change || !this.others.make(change)) continue;
        const Pos = history.BinaryWriter.pos;
        history.BinaryWriter.WriteBuffer(bytes, 0, bytes.length);
        steps.at(-1)?.Items.push(itemOf(this.history, change, { Pos, Len: bytes.length }));
        pass(change);
      }
      history.Points.splice(this.accepted, 0, ...steps);
      history.Index += steps.length;
    };
    this.document.takeChanges(() => this.makeUnderOwn(make));
    this.own.move(steps);
    history.RecIndex = history.Index;
  }

  /** Makes changes where nothing stands yet that only this person has. All that goes on top of them. */
  private makeUnderOwn(
    makeOthers: (pass: (change: CChangesBase) => void) => void,
    /** Those of them that have come to nothing. */
    settled: () => readonly SharedStep[] = () => [],
    /** Hears of the others, before the own ones are made again. */
    onStanding: HeldSteps['takeForeign'] = () => {},
  ): CChangesBase[] {
    const { history, unsent } = this;
    const { steps } = this.CoHistory;
    const { length } = steps;
    history.WriteNewObjects();
    this.CoHistory.goUnder(unsent);
    const returnToLetters = history.Positions.holdLetters();
    let own = unsent.flatMap(changesIn);
    const changes: CChangesBase[] = [];
    const takeSuggestions = this.document.holdSuggestions(own);
    let suggestAgain: ReturnType<typeof takeSuggestions> = () => {};
    const takeFormulas = this.document.holdFormulas(own);
    let nameCells = (): void => {};
    let formerHolders: ReadonlySet<object> = new Set();
    const letters = new MergedText(own, (line) => this.document.holds(line));
    /** Changes of steps that take back others. */
    const reversals = new Set(unsent.filter((step) => this.own.reversals.has(step)).flatMap(changesIn));
    const make = (): void => {
      const neighbours = new Neighbours(
        new Set(unsent.filter((step) => isOfTables(this.own.kindOf(step))).flatMap(changesIn)),
      );
      const looks = new LetterLooks();
      for (const change of own.toReversed()) {
        change.Undo();
        neighbours.note(change);
        looks.note(change);
      }
      letters.takeBack();
      const waysBack = this.undo.waysBackIn(unsent);
      const logged = new Map<CChangesBase, CHistoryItem>();
      const cutOut = ({ run, start, end }: LookedPart): CutOut => {
        let own = run;
        const items = this.record(() => {
          own = (run as TextRun).cutOut(start, end);
        });
        for (const item of items) if (item.Data) logged.set(item.Data, item);
        return { run: own, changes: items.flatMap(({ Data }) => Data ?? []) };
      };
      const rebase = new Rebase(own, reversals, neighbours, waysBack, this.own.mending, looks, cutOut);
      makeOthers((change) => changes.push(change));
      // What was taken away and brought back has been there all the time.
      const isSettled = new Set(settled().flatMap((step) => step.changes));
      const standing = changes.filter((change) => !isSettled.has(change));
      onStanding(standing, changes);
      neighbours.expect(standing, changes);
      const { standing: ownSteps } = this.own;
      const taken = new Set(ownSteps.length ? lettersTakenBy(standing) : []);
      for (const step of ownSteps) this.awaitedLooks.note(step, looks.givenTo(taken, changesIn(step)));
      for (const change of standing) rebase.pass(change);
      letters.takeForeign(changes, this.CoHistory.changes.slice(-longestMemory - changes.length));
      for (const [at, { homes }] of steps.slice(length).entries())
        if (homes.length) takeHomes(steps.slice(0, length + at + 1), homes);
      suggestAgain = takeSuggestions(changes);
      nameCells = takeFormulas(changes);
      // Where others have taken back a step in vain, it counts no more all the same.
      const inVain = steps.slice(length).flatMap((step) => (step.changes.length ? [] : (step.of?.first.changes ?? [])));
      const isApart = letters.isApart && areApart(own, [...changes, ...inVain]);
      const remake = this.undo.remake(unsent, isApart, rebase.formerHolders, letters.staying);
      const made = rebase.make(reversals.size ? remake : undefined);
      formerHolders = rebase.formerHolders;
      changes.push(...made.flat());
      this.putBack(unsent, made, rebase.renewed, logged);
      own = made.flat();
    };
    history.private_WhileUndoing(() => ExecuteNoHistory(make, null, [], true));
    this.own.move(unsent);
    changes.push(
      ...this.mend(
        own,
        formerHolders,
        () => {
          suggestAgain(changes);
          this.giveAwaitedLooks(changes);
        },
        (made, mended) => {
          this.partMending();
          return reversals.size || !letters.isApart ? letters.findWrong(made, mended) : [];
        },
        changes,
      ),
    );
    changes.push(...this.mend([], formerHolders, nameCells, () => []));
    this.dropEmptyMending();
    returnToLetters(changes);
    return changes;
  }

  private readonly awaitedLooks = new AwaitedLooks<CHistoryPoint>();
  /** Where the step has gone to others already, this goes with it when it is taken back. */
  private giveAwaitedLooks(changes: readonly CChangesBase[]): void {
    const { history, own } = this;
    const { length } = history.Points;
    this.awaitedLooks.give(changes, (step) => !this.reversalOf(step));
    for (const step of history.Points.slice(length)) {
      own.goOn(step);
      own.mendingSteps.add(step);
    }
  }

  /**
   * Nobody takes back an undo: what is moved or taken away once more behind one is a step of its own, which goes with the next
   * one that is taken back.
   */
  private partMending(): void {
    const { history, own } = this;
    if (!own.reversals.has(history.Points[history.Index]!)) return;
    const step = stepWith([]);
    own.goOn(step);
    own.mendingSteps.add(step);
    history.Points.splice(++history.Index, 0, step);
  }
  private dropEmptyMending(): void {
    const { history, own } = this;
    const step = history.Points[history.Index];
    if (step && own.mendingSteps.has(step) && !step.Items.length) history.Points.splice(history.Index--, 1);
    history.RecIndex = history.Index;
  }

  /** What makes an own step whole belongs to it, though others may have been sent the step before. */
  private isMending = false;

  /** Answers what it took to make whole what the last step has touched. */
  private mend(
    changes: readonly CChangesBase[],
    formerHolders: ReadonlySet<object>,
    mendLetters: () => void,
    findWrong: (made: readonly CChangesBase[], mended: readonly CChangesBase[]) => Iterable<TextMove>,
    all = changes,
  ): CChangesBase[] {
    const { history } = this;
    const point = history.Points[history.Index];
    const from = point?.Items.length ?? 0;
    const next = history.Index + 1;
    const madeHere = (): CChangesBase[] =>
      [...(point?.Items.slice(from) ?? []), ...history.Points.slice(next).flatMap(({ Items }) => Items)].flatMap(
        ({ Data }) => Data ?? [],
      );
    this.isMending = true;
    mendLetters();
    const mended = madeHere();
    const isMadeByUndo = (thing: object): boolean =>
      this.own.madeUntil().some((step) => step.of !== null && madeIn(step.changes).has(thing));
    if (changes.length) this.document.mendStructure(changes, formerHolders, all, isMadeByUndo);
    if (changes.length) this.document.moveText(findWrong(changes, mended));
    this.isMending = false;
    history.RecIndex = history.Index;
    const made = madeHere();
    for (const change of made) this.own.mending.add(change);
    if (made.length) this.own.stepOf(point!).start = null;
    return made;
  }

  /** What work adds to the own steps in the midst of others' changes. */
  private record(work: () => void): CHistoryItem[] {
    const { history } = this;
    const step = stepWith([]);
    history.Points.splice(++history.Index, 0, step);
    this.isMending = true;
    history.UndoRedoInProgress = false;
    try {
      ExecuteWithHistory(work);
      history.WriteNewObjects();
    } finally {
      history.UndoRedoInProgress = true;
      this.isMending = false;
      history.Points.splice(history.Index--, 1);
    }
    return step.Items;
  }

  /** The own steps are what has become of them. */
  private putBack(
    points: readonly CHistoryPoint[],
    made: readonly CChangesBase[][],
    renewed: ReadonlySet<CChangesBase>,
    logged: ReadonlyMap<CChangesBase, CHistoryItem>,
  ): void {
    let at = 0;
    for (const point of points)
      point.Items = point.Items.flatMap((item) => {
        if (!item.Data) return [item];
        // New objects travel as they were when they were made.
        return made[at++]!.map((change) => {
          const known = logged.get(change);
          if (known) return known;
          if (this.own.mending.has(item.Data!)) this.own.mending.add(change);
          const isRenewed = renewed.has(change) || change.IsContentChange() || 'getCut' in change;
          const isSame = change === item.Data && !isRenewed;
          return isSame ? item : itemOf(this.history, change);
        });
      });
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
    return this.own.reversals.has(Points[Index]!) ? Index : this.sent - 1;
  }

  Send_Changes(isLeaving = false): void {
    if (!this.canSend(isLeaving)) return;
    this.history.CheckUnionLastPoints();
    this.takeBackBroken();
    this.history.WriteNewObjects();
    const changes = this.news.flatMap((point) => this.bytesOf(point));
    const named = this.own.standing.flatMap((step) => [...this.givingWay.neededFor(step)]);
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
      ExecuteNoHistory(() => this.others.haveBroken(changes), null, [], true),
    );
    if (!areFaulty) return;
    this.document.changeBack(() => news.toReversed().flatMap((step) => this.undo.reverseStep(step, false)));
    editor?.sendEvent('kwe_onOverruled', null);
  }

  private bytesOf(point: CHistoryPoint): Uint8Array[] {
    const [step] = this.own.toldOf([point]);
    if (!step) return [];
    const sent = point.Items.filter(({ Class, Binary }) => Class && Binary.Len > 0);
    const before = step.of ? this.own.madeUntil(point) : [];
    const distanceTo = (one: SharedStep | null): number => (one ? before.length - before.lastIndexOf(one) : 0);
    const head = new CChangesTableIdDescription(g_oTableId, {
      Description: point.Description,
      ItemsCount: sent.length,
      DeletedIndex: step.of && distanceTo(step.of),
      StartPoint: distanceTo(step.start),
      Homes: homesIn(step, () => this.own.madeUntil(point)),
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

  Can_Undo(): boolean {
    return this.own.findNext(false) !== null;
  }
  Can_Redo(): boolean {
    return this.own.findNext(true) !== null;
  }

  goOn(step: object): void {
    this.own.goOn(step);
  }
  reverse(isRedo: boolean): CChangesBase[] | null {
    return this.undo.reverse(isRedo);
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
