import {
  historydescription_Document_Cut,
  historydescription_Document_CutDrawings,
  historydescription_Document_DragText,
  historydescription_Document_EditTable,
} from '../../base/codes/historyDescriptions.ts';
import type { CHistory } from '../CHistory.ts';
import type { CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';
import { isRemoval } from '../textSteps.ts';
import type { ContentChange } from './CContentChanges.ts';
import type { SharedChange } from './CoHistory.ts';
import { contentOf, isLine, isOfText, isWithin, lettersIn } from './containers.ts';
import { changesIn } from './historySteps.ts';
import { clashWith, looksChosenBy } from './LetterLooks.ts';
import { lettersWrittenBy } from './MergedText.ts';
import type { OwnSteps } from './OwnSteps.ts';
import { latestIn, returnedIn } from './returnedLetters.ts';
import type { ForeignChanges } from './SessionPart.ts';
import { haveWords, heldByChanges, isOfWords, isStriking, roomBeside, withoutCuts } from './SharedLocks.ts';
import { isSomething } from './Traces.ts';

// Of two who do something to the same thing at the same moment, the second one gives way where both can't stand.

const cuts: ReadonlySet<number> = new Set([historydescription_Document_Cut, historydescription_Document_CutDrawings]);

/** Whether a step takes away nothing but letters and lines, or joins these: there is always room for that. */
function isOfLines(step: CHistoryPoint, changes: readonly CChangesBase[]): boolean {
  const items = changes.flatMap((change) =>
    change.IsContentChange() ? (change as unknown as ContentChange).Items : [],
  );
  const isFree = (item: object): boolean => !('Get_Id' in item) || isLine(item) || isOfText(item);
  return isRemoval(step.Description) && items.length > 0 && items.every(isFree);
}

/** What takes away a table, and not just the text that it stands in. */
const ofTables: ReadonlySet<number> = new Set([
  historydescription_Document_EditTable,
  historydescription_Document_DragText,
]);
/** Whether a step of a kind is taken back where others have written in a table that it takes away. */
export const isOfTables = (kind: number): boolean => ofTables.has(kind);

/** Whether drawings that were there have come into a group, or out of one: in texts, new letters hold them then. */
function haveRegrouped(changes: readonly CChangesBase[]): boolean {
  const made = new Set<unknown>(changes.map((change) => change instanceof CChangesTableIdAdd && change.Object));
  return changes.some((change) => {
    if (!change.IsContentChange()) return false;
    const { Class, Items } = change as unknown as CChangesContentBase<object, object>;
    return 'spTree' in Class && Items.some((item) => !made.has(item));
  });
}

/** Milliseconds in which nobody can have seen what others did. */
const sameMoment = 5000;

/** While the way to others was cut, nobody could know: then all that was done counts. */
const isRecent = ({ Time }: CHistoryPoint): boolean => Date.now() - Time < sameMoment;

const isOfTable = (thing: object): boolean =>
  'CellsInfo' in thing || 'Row' in thing || (thing as { IsTable?(): boolean }).IsTable?.() === true;

/** Those that changes take away, and put nowhere else, or strike out. */
export function lettersTakenBy(changes: readonly CChangesBase[]): object[] {
  // What only goes along with a text that is parted or joined may be taken away as well.
  const made = [...withoutCuts(changes)];
  const counts = new Map<object, number>();
  const count = (letter: object, by: number): unknown => counts.set(letter, (counts.get(letter) ?? 0) + by);
  for (const letter of lettersIn(made)) count(letter, -1);
  for (const letter of lettersIn(made, true)) count(letter, 1);
  // Letters that others have brought back are other ones here.
  for (const [letter, now] of [...returnedIn(changes)].reverse()) count(letter, counts.get(now) ?? 0);
  const struck = changes.filter(isStriking).flatMap((change) => contentOf(change.GetClass() as object));
  return [...[...counts].flatMap(([letter, left]) => (left < 0 ? letter : [])), ...struck];
}

/** What the person has just done, or nobody else has seen yet, and the things that have got another form in that. */
export function recentWork(
  { Points, Index }: CHistory,
  accepted: number,
): { readonly changes: readonly CChangesBase[]; readonly shaped: readonly object[] } {
  const isNew = ({ Time }: CHistoryPoint, at: number): boolean =>
    at <= Index && (at >= accepted || Date.now() - Time < sameMoment);
  const changes = Points.filter(isNew).flatMap(changesIn);
  const shaped = new Set<object>();
  for (const change of changes) {
    const holder = change.GetClass() as { IsRun?(): boolean };
    if (!holder.IsRun?.() && change instanceof CChangesBaseProperty) shaped.add(holder);
  }
  return { changes, shaped: [...shaped] };
}

/** Own steps of a kind, from before others' changes come until these are there. */
export interface HeldSteps {
  /** Takes what others have made, before the own steps stand on top of that: what stands, and with what has come to nothing. */
  takeForeign(standing: readonly CChangesBase[], all: readonly CChangesBase[]): void;
  /** Answers of the own steps, by then, whether they were second. */
  isLate(step: CHistoryPoint): boolean;
}

/** Which own steps have come too late. */
export class GivingWay {
  constructor(private readonly steps: OwnSteps) {}

  /** What two have moved at the same moment is where the first one has put it. */
  holdMoves(): HeldSteps {
    const { steps } = this;
    const moves = steps.standing.filter((step) => steps.kindOf(step) === historydescription_Document_DragText);
    const taken = moves.map((step) => lettersTakenBy(changesIn(step)));
    const late = new Set<CHistoryPoint>();
    const moved = new Set<object>();
    const takeForeign: HeldSteps['takeForeign'] = (standing, all) => {
      if (!moves.length) return;
      const gone = new Set(lettersTakenBy(standing));
      const latest = latestIn(all);
      const isGone = (letter: object): boolean => gone.has(letter) || gone.has(latest.get(letter) ?? letter);
      for (const [at, step] of moves.entries()) if (taken[at]!.some(isGone)) late.add(step);
    };
    const isLate = (step: CHistoryPoint): boolean => {
      const own = changesIn(step);
      const letters = lettersTakenBy(own);
      // So is what he has moved on from there, or has taken away again without writing something else in its place.
      const isMoved = (letter: object): boolean => moved.has(letter);
      const isOnlyTaken = !isOfTables(steps.kindOf(step)) && ![...lettersWrittenBy(own)].some(isSomething);
      const isOfMoved = moves.includes(step) ? letters.some(isMoved) : isOnlyTaken && letters.every(isMoved);
      const isFound = late.has(step) || (letters.length > 0 && isOfMoved);
      if (isFound) for (const letter of lettersIn(withoutCuts(own), true)) moved.add(letter);
      return isFound;
    };
    return { takeForeign, isLate };
  }

  /** Letters to which two give different looks at the same moment have that of the first one. */
  holdLooks(): HeldSteps {
    const looks = new Map(
      this.steps.standing.filter(isRecent).map((step) => [step, looksChosenBy(this.wantedIn(step))] as const),
    );
    const late = new Set<CHistoryPoint>();
    return {
      takeForeign: (standing, all) => {
        const isClash = clashWith(looksChosenBy(standing), all);
        for (const [step, own] of looks) if (own.length && isClash(own)) late.add(step);
      },
      isLate: (step) => late.has(step),
    };
  }

  /** A table stays as it is in which others have written before they knew that it goes. */
  findWritten(foreign: readonly SharedChange[], isThere: (thing: object) => boolean): (step: CHistoryPoint) => boolean {
    const changes = foreign.map(({ change }) => change);
    const letters = lettersWrittenBy(changes);
    const holders = new Set<object>(changes.filter((change) => change.IsContentChange()).map(({ Class }) => Class));
    const gone = [...holders].filter((run) => contentOf(run).some((one) => letters.has(one)) && !isThere(run));
    return (step) => {
      if (!gone.length || !isOfTables(this.steps.kindOf(step))) return false;
      const removals = changesIn(step).filter((change) => change.IsContentChange() && !change.IsAdd());
      const items = removals.flatMap((change) => (change as unknown as ContentChange).Items);
      const taken = new Set(items.filter(isOfTable));
      return gone.some((run) => isWithin(run, taken));
    };
  }

  /**
   * Who was first has changed the form of something: what the person has made of that at the same moment goes. Two looks of
   * one thing have room beside each other.
   */
  findRivals(
    messages: readonly ForeignChanges[],
    foreign: readonly SharedChange[],
  ): (step: CHistoryPoint) => string | undefined {
    const taken = new Map<string, string>();
    for (const { releaseLocks, member, rights } of messages)
      if (rights !== 'comment') for (const id of releaseLocks) taken.set(id, member);
    if (!taken.size) return () => undefined;
    const haveRoom = roomBeside(foreign.map(({ change }) => change));
    const { standing } = this.steps;
    const laterThan = (step: CHistoryPoint): CChangesBase[] =>
      standing.slice(standing.indexOf(step) + 1).flatMap(changesIn);
    /** What was made in steps that go, and who was first there. */
    const lost = new Map<string, string>();
    return (step) => {
      // What somebody has cut may be elsewhere by now: it would be there twice.
      if (cuts.has(step.Description)) return undefined;
      const needed = [...this.neededFor(step)];
      const own = changesIn(step);
      // A group with another one in it that goes would keep the drawings that others have in theirs.
      const outer = haveRegrouped(own) && needed.find((id) => lost.has(id));
      const rival = isRecent(step) && needed.find((id) => taken.has(id));
      const isLate = rival && !haveWords(own, laterThan(step)) && !haveRoom(this.wantedIn(step));
      const member = outer ? lost.get(outer) : isLate ? taken.get(rival) : undefined;
      if (member === undefined) return undefined;
      for (const change of own)
        if (change instanceof CChangesTableIdAdd && change.Object) lost.set(change.Object.Get_Id(), member);
      return member;
    };
  }

  /** What the person has done in a step, without what only made it whole with others' work. */
  private wantedIn(step: CHistoryPoint): CChangesBase[] {
    return changesIn(step).filter((change) => !this.steps.mending.has(change));
  }

  /** What a step concerns of which others must not change the form at the same moment. */
  neededFor(step: CHistoryPoint): Set<string> {
    // What comes again puts back things that were there, and has room for that.
    if (this.steps.reversals.has(step)) return new Set();
    const changes = this.wantedIn(step);
    const isFree = (isOfWords(changes) && !haveRegrouped(changes)) || isOfLines(step, changes);
    return isFree ? new Set() : heldByChanges(changes, true);
  }
}
