import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';
import type { ContentChange } from './CContentChanges.ts';
import type { SharedChange } from './CoHistory.ts';
import { contentOf, hasDrawings, holderOf, holdersOf, isLine, lettersIn, linesIn } from './containers.ts';
import { madeIn } from './historySteps.ts';
import { homeOf, keepHomes, nameOf, noteReturned, returnHome } from './letterHomes.ts';
import { areSame, byLine, inOrderOf, lineOfEach, mergeRows, type Row, withoutSameEnds } from './mergeRows.ts';
import { returnedIn } from './returnedLetters.ts';
import { withoutCuts } from './SharedLocks.ts';
import { isAlike, isReversal } from './Traces.ts';

// Own steps that nobody has yet are taken back before others' changes are made, and then made again on top of these, change by
// change: `Rebase` does that for runs, lines, tables, drawings and looks alike. They carry along whatever is in them by then. So
// at last the text itself is read, letter by letter, as it was at three moments: when the person had done his work, without that,
// and with others' changes in its place. `mergeRows` tells from these where each letter belongs, and what stands elsewhere goes
// there. Those moves are a part of the own step: others get them with it, and need not find the same.

interface TextPart {
  IsText?(): boolean;
  IsSpace?(): boolean;
  readonly Paragraph?: object | null;
  IsRun?(): boolean;
  IsMathRun?(): boolean;
  IsParaEnd?(): boolean;
  IsPlaceHolder?(): boolean;
}

/** The lines whose letters a change adds or removes. */
export function* linesOf(change: CChangesBase): Generator<object> {
  if (!change.IsContentChange()) return;
  const part = change.Class as TextPart;
  const line = isLine(part) ? part : part.Paragraph;
  if (line) yield line;
  else for (const item of (change as unknown as ContentChange).Items) yield* linesIn(item);
}

/** What a run, or a line for itself, has held at some moment. */
interface Piece {
  readonly holder: object;
  readonly things: Row;
}
type Reading = readonly Piece[];

const isLetter = (thing: object): boolean =>
  (thing as TextPart).IsText?.() === true || (thing as TextPart).IsSpace?.() === true;

/**
 * Runs of equations are of another kind: their letters have no place in the text around. Nobody has written what an empty control
 * asks for: that comes and goes with it.
 */
function* runsOf(part: object): Generator<Piece> {
  if ((part as TextPart).IsMathRun?.() || (part as TextPart).IsPlaceHolder?.()) return;
  if ((part as TextPart).IsRun?.()) yield { holder: part, things: [...contentOf(part)] };
  else for (const item of contentOf(part)) yield* runsOf(item);
}
const rowOf = (reading: Reading): Row =>
  reading.flatMap(({ things }) => things.filter((thing) => !(thing as TextPart).IsParaEnd?.()));

/** Lines that changes have touched, as they are at some moment. */
class Lines {
  private readonly lines = new Set<object>();
  /** What the document, a note, a text box stands for: their order is only the same one each time. */
  private readonly roots = new Map<object, number>();
  /** Whatever has held letters of these lines. What is in the document by now comes last. */
  private readonly runs = new Set<object>();
  /** Where each letter of the last rows is, though its run may be gone. Who has written it may have taken it away since. */
  private readonly places = new Map<object, { readonly letter: object; readonly run: object }>();

  /** Letters that two had written alike: one of them is enough. */
  readonly dropped = new Set<object>();

  constructor(private readonly isInDocument: (line: object) => boolean) {}

  /** What stands around these lines now. */
  textsOf(reading: Reading): Map<object, Row> {
    const texts = new Map<object, Row>();
    const textAround = (line: object): Row => {
      const text = holderOf(line) ?? line;
      if (!texts.has(text)) texts.set(text, [...contentOf(text)]);
      return texts.get(text)!;
    };
    return new Map(reading.flatMap(({ holder }) => (isLine(holder) ? [[holder, textAround(holder)]] : [])));
  }
  /** The lines whose words have a place, though they may be gone themselves: then it is in one above them. */
  housedOf(texts: ReadonlyMap<object, Row>): Set<object> {
    const places = new Map<object, object | undefined>();
    for (const [line, text] of texts) {
      let place: object | undefined = line;
      if (!this.isInDocument(line)) {
        let at = text.indexOf(line) - 1;
        // Whole chapters may be gone: each line goes on from the one above it.
        while (at >= 0 && !places.has(text[at]!) && !(isLine(text[at]!) && this.isInDocument(text[at]!))) at--;
        const above = text[at];
        place = above && places.has(above) ? places.get(above) : above;
        if (place) this.lines.add(place);
      }
      places.set(line, place);
    }
    return new Set([...places].flatMap(([line, place]) => (place ? [line] : [])));
  }

  /** The lines beside a new one tell where it was begun. */
  noteAround(line: object): void {
    const text = contentOf(holderOf(line) ?? line);
    const at = text.indexOf(line);
    for (const one of [text[at - 1], line, text[at + 1]]) if (one && isLine(one)) this.lines.add(one);
  }
  note(changes: readonly CChangesBase[]): void {
    for (const change of changes) {
      for (const line of linesOf(change)) this.lines.add(line);
      if ((change.Class as TextPart).IsRun?.()) this.runs.add(change.Class);
    }
  }
  read(): Reading {
    const lines = [...this.lines].filter(this.isInDocument).map((line) => ({ line, place: this.placeOf(line) }));
    lines.sort((one, other) => compare(one.place, other.place));
    const reading = lines.flatMap(({ line }) => [{ holder: line, things: [line] }, ...runsOf(line)]);
    for (const { holder } of reading) {
      if (isLine(holder)) continue;
      this.runs.delete(holder);
      this.runs.add(holder);
    }
    return reading;
  }
  /** What was read at some moments, the last one being now, as far as it isn't the same at all of them. */
  rowsOf(readings: readonly Reading[], isNeeded = (letter: object): boolean => homeOf(letter) !== undefined): Row[] {
    const rows = withoutSameEnds(readings.map(rowOf), (letter) => isNeeded(nameOf(letter)));
    const runs = new Map<object, object | null>(rows.flatMap((row) => row.map((thing) => [thing, null])));
    // A letter that own steps have lost on their way is in none: it comes anew.
    for (const { holder, things } of readings[0]!)
      if (!isLine(holder))
        for (const thing of things)
          if (runs.has(thing) && isLetter(thing) && !this.dropped.has(nameOf(thing))) runs.set(thing, holder);
    for (const run of this.runs) for (const letter of contentOf(run)) if (runs.has(letter)) runs.set(letter, run);
    return rows.map((things) => {
      const row = new Set<object>();
      for (const letter of things) {
        const name = row.has(nameOf(letter)) ? letter : nameOf(letter);
        row.add(name);
        const run = runs.get(letter);
        if (run) this.places.set(name, { letter, run });
      }
      return [...row];
    });
  }
  private placeOf(line: object): number[] {
    const place: number[] = [];
    let last = line;
    for (const holder of holdersOf(line)) {
      // Which drawing is in front says nothing of the order of their texts.
      if (hasDrawings(holder)) break;
      const at = contentOf(holder).indexOf(last);
      if (at >= 0) place.unshift(at);
      last = holder;
    }
    if (!this.roots.has(last)) this.roots.set(last, this.roots.size);
    return [this.roots.get(last)!, ...place];
  }

  take(names: readonly object[]): Pick<LetterMove, 'letters' | 'from'> {
    return { letters: names.map((name) => this.places.get(name)!.letter), from: this.places.get(names[0]!)!.run };
  }

  /** What makes another row of one. */
  *movesTo(wanted: Row, there: Row): Generator<TextMove> {
    if (areSame(wanted, there)) return;
    const goals = byLine(wanted.filter((thing) => isLine(thing) || this.places.has(thing)));
    const homes = byLine(there);
    const lines = [...goals.keys()];
    const stayLines = inOrderOf(
      [...homes.keys()].filter((line) => goals.has(line)),
      lines,
    );
    for (const [at, line] of lines.entries()) {
      if (stayLines.has(line)) continue;
      const isBeside = (one: object): boolean => holderOf(one) === holderOf(line);
      const above = lines.slice(0, at).findLast(isBeside);
      const below = above ?? lines.slice(at + 1).find((one) => stayLines.has(one) && isBeside(one));
      if (below) yield { line, neighbour: below, isBehind: above !== undefined };
    }
    for (const [line, letters] of goals) {
      const isWanted = new Set(letters);
      const stay = inOrderOf(
        (homes.get(line) ?? []).filter((letter) => isWanted.has(letter)),
        letters,
      );
      const first = letters.find((letter) => stay.has(letter));
      for (let at = 0; at < letters.length; ) {
        const start = at++;
        if (stay.has(letters[start]!)) continue;
        // What stands together goes together.
        const { letter, run } = this.places.get(letters[start]!)!;
        const content = contentOf(run);
        const found = content.indexOf(letter);
        const isNext = (one: object): boolean => this.places.get(one)!.letter === content[found + at - start];
        while (found >= 0 && letters[at] && isNext(letters[at]!)) at++;
        const next = letters[start - 1] ?? first;
        const neighbour = next ? this.places.get(next)!.letter : null;
        yield { ...this.take(letters.slice(start, at)), goal: { line, neighbour, isBehind: start > 0 } };
      }
    }
  }
}

function compare(one: readonly number[], other: readonly number[]): number {
  const at = one.findIndex((place, depth) => place !== other[depth]);
  return at < 0 ? one.length - other.length : one[at]! - (other[at] ?? -1);
}

/** Letters that have to go, or to stand next to another one or, in an empty line, before its end. */
interface LetterMove {
  /** They stand next to each other in the same run. */
  readonly letters: readonly object[];
  /** That run, though it may be gone. A letter that it has lost comes back as it was there. */
  readonly from: object;
  readonly goal: { readonly line: object; readonly neighbour: object | null; readonly isBehind: boolean } | null;
}
/** A line that has to stand next to another one. */
interface LineMove {
  readonly line: object;
  readonly neighbour: object;
  readonly isBehind: boolean;
}
/** A line that has to go on in the one above it. */
interface LineJoin {
  readonly joined: object;
}
export type TextMove = LetterMove | LineMove | LineJoin;

/** Letters that went with all around them before the person had seen them. */
const unseen = new Set<object>();

export class MergedText {
  private readonly lines: Lines;
  private readonly own: Reading;
  private former: Reading = [];
  private foreign: Reading = [];
  private all: readonly SharedChange[] = [];
  /** The lines that the person has touched, and those that others have. */
  private readonly mine: ReadonlySet<object>;
  private theirs: ReadonlySet<object> = new Set();
  /** What stood around all lines. */
  private texts: ReadonlyMap<object, Row> = new Map();
  /** Lines that only the own changes have made. */
  private readonly made: ReadonlySet<unknown>;

  /** Lines that others have brought back, though the person has joined them to those above at that moment. */
  readonly staying = new Set<object>();

  /** All own changes are made. */
  constructor(
    private readonly changes: readonly CChangesBase[],
    private readonly isInDocument: (line: object) => boolean,
  ) {
    this.made = new Set(changes.map((change) => change instanceof CChangesTableIdAdd && change.Object));
    this.mine = new Set(changes.flatMap((change) => [...linesOf(change)]));
    this.lines = new Lines(isInDocument);
    this.lines.note(changes);
    for (const line of this.mine) if (this.made.has(line)) this.lines.noteAround(line);
    this.own = this.lines.read();
    if (unseen.size) for (const letter of rowOf(this.own)) unseen.delete(nameOf(letter));
  }
  private readOthers(): Reading {
    return this.lines.read().filter(({ holder }) => !isLine(holder) || !this.made.has(holder));
  }
  /** They are taken back. */
  takeBack(): void {
    this.lines.note(this.changes);
    this.former = this.readOthers();
  }
  /** Others' changes are made in their place; `all` are the last ones that anybody has made. */
  takeForeign(changes: readonly CChangesBase[], all: readonly SharedChange[]): void {
    this.all = all;
    if (changes.some(isReversal))
      for (const [letter, now] of returnedIn(all.map(({ change }) => change))) noteReturned(letter, now);
    this.theirs = new Set(changes.flatMap((change) => [...linesOf(change)]));
    this.lines.note(changes);
    this.foreign = this.readOthers();
    this.texts = this.lines.textsOf(this.foreign);
  }
  /** Whether nobody has touched a line of the others, or what that stands in. In place of one that is gone, theirs may stand. */
  get isApart(): boolean {
    const { mine, theirs, isInDocument } = this;
    const isOwn = new Set(this.own.map(({ holder }) => holder));
    return (
      [...mine].every((line) => isInDocument(line) && isOwn.has(line)) &&
      [...theirs].every((line) => isInDocument(line) && !mine.has(line))
    );
  }

  /**
   * The own changes are made again on top of these: answers what is not as both have wanted it, and goes on once that is put
   * right. What has been `mended` before stays so.
   */
  *findWrong(changes: readonly CChangesBase[], mended: readonly CChangesBase[] = []): Generator<TextMove> {
    this.lines.note(changes);
    for (const letter of itemsOf(mended.filter((change) => !change.IsAdd?.()))) this.lines.dropped.add(letter);
    yield* this.findJoined();
    yield* [...this.findMisplaced()];
  }

  /** The lines that are there only for what one has put into them while the other has joined them to those above. */
  private findJoined(): LineJoin[] {
    const [former, ...rows] = [this.former, this.own, this.foreign].map((reading) =>
      byLine(rowOf(reading).map(nameOf)),
    );
    const isJoined = (line: object): boolean => {
      const text = contentOf(holderOf(line)!);
      const above = text[text.indexOf(line) - 1];
      const letters = new Set(former!.get(line));
      if (!letters.size) return false;
      // Who takes away a line with its words hasn't joined it to another one.
      const goals = rows.flatMap((row) =>
        row.has(line) ? [] : [...row].filter(([, there]) => there.some((letter) => letters.has(letter))),
      );
      return above !== undefined && goals.some(([goal]) => goal === above || (isLine(above) && isJoined(above)));
    };
    const there = this.lines.read().map(({ holder }) => holder);
    // The last one goes first.
    return there
      .flatMap((line) => (isLine(line) && !this.staying.has(line) && isJoined(line) ? { joined: line } : []))
      .toReversed();
  }

  private *findMisplaced(): Generator<TextMove> {
    const isHoused = this.lines.housedOf(this.texts);
    const [own = [], past = [], theirs = [], there = []] = this.lines.rowsOf([
      this.own,
      this.former,
      this.foreign,
      this.lines.read(),
    ]);
    const isOwn = new Set(own);
    // What the person has changed in lines that were away, as by an undo, is seen only once others have brought them back.
    const seen = new Set([...past, ...own]);
    const lettersNow = byLine(there);
    const foreign = [...byLine(theirs)].flatMap(([line, letters]) => {
      const isBack = this.mine.has(line) && !seen.has(line);
      return [line, ...((isBack && lettersNow.get(line)) || letters)];
    });
    const former = past.filter((thing) => isOwn.has(thing) || !unseen.has(thing));
    const isOneWord = wordsIn([...this.all, ...this.changes.map((change) => ({ change, isOwn: true }))]);
    const merged = mergeRows({ former, own, foreign, there, isOneWord });
    const wanted = new Set(withReturnedHome(merged, foreign, isOneWord));
    const isThere = new Set(there);
    // What the person has written and taken away again may be in a table that stays.
    const written = [...lettersWrittenBy(this.changes)].map(nameOf);
    const known = new Set([...past, ...foreign, ...own, ...written]);
    const isLeft = (thing: object): boolean => wanted.has(thing);
    const isOfOwn = new Set(written);
    const isUntold = (letter: object): boolean => !isLine(letter) && !isOwn.has(letter) && !homeOf(letter);
    keepHomes(foreign, (letter) => isUntold(letter) && isLeft(letter), isLeft);
    keepHomes(own, (thing) => (isOfOwn.has(thing) || this.made.has(thing)) && isLeft(thing), isLeft, true);
    // What the person has made where all around was away is there only now, as he has left it.
    const lineNow = lineOfEach(there);
    const isUnseen = (line: object | undefined): boolean => this.made.has(line) && !isOwn.has(line!);
    for (const letter of there)
      if (!isLine(letter) && known.has(letter) && !wanted.has(letter) && !isUnseen(lineNow.get(letter)))
        yield { ...this.lines.take([letter]), goal: null };
    // An undo may have brought back others in their place.
    const unknown = there.filter((letter) => !isLine(letter) && !known.has(letter));
    for (const letter of unknown.length ? wanted : []) {
      const like = isThere.has(letter) ? -1 : unknown.findIndex((one) => isAlike(one, letter));
      if (like < 0) continue;
      unknown.splice(like, 1);
      wanted.delete(letter);
    }
    // What others have written in a table that is gone has no place any more.
    for (const [line, letters] of byLine(foreign)) {
      const isLeft = isHoused.has(line) || letters.some((letter) => isThere.has(letter));
      if (!isLeft) for (const letter of letters) if (wanted.delete(letter)) unseen.add(letter);
    }
    // Letters go into a table, or out of one, only where somebody has put them there.
    const goals = lineOfEach([...wanted]);
    const lines = [...[own, foreign].map(lineOfEach), lineNow];
    const isPut = (letter: object): boolean => {
      const text = holderOf(goals.get(letter) ?? {});
      return lines.some((lineOf) => holderOf(lineOf.get(letter) ?? {}) === text);
    };
    yield* this.lines.movesTo(
      [...wanted].filter((thing) => isLine(thing) || isPut(thing)),
      there,
    );
  }
}

/** Others have written next to letters that were gone, and own steps have brought these back: there it stands. */
function withReturnedHome(row: object[], foreign: Row, isOneWord: (one: object, next: object) => boolean): object[] {
  const isForeign = new Set(foreign);
  const isThere = new Set(row);
  const returning = new Set<object>();
  for (const [at, thing] of foreign.entries()) {
    const home = homeOf(thing)?.neighbour;
    const isHome = home && isThere.has(home) && (returning.has(home) || !isForeign.has(home));
    // What they have gone on with goes along.
    const isNext = !home && at > 0 && returning.has(foreign[at - 1]!) && isOneWord(foreign[at - 1]!, thing);
    if ((isHome || isNext) && isThere.has(thing)) returning.add(thing);
  }
  if (!returning.size) return row;
  const rest = row.filter((thing) => !returning.has(thing));
  returnHome(rest, returning);
  return rest;
}

/** What changes put into runs, beside what only goes from one to another or comes back. */
export const lettersWrittenBy = (changes: readonly CChangesBase[]): Set<object> =>
  new Set(runsWrittenBy(changes).keys());

/** The same letters, each with the run into which it was written. */
function runsWrittenBy(changes: readonly CChangesBase[]): Map<object, object> {
  const letters = new Map<object, object>();
  const removed = new Set<object>();
  let isBack = false;
  for (const change of withoutCuts(changes)) {
    if (change.IsDescriptionChange()) isBack = isReversal(change);
    if (isBack || !change.IsContentChange() || !(change.Class as TextPart).IsRun?.()) continue;
    for (const letter of (change as unknown as ContentChange).Items)
      if (!change.IsAdd()) removed.add(letter);
      else if (!removed.has(letter)) letters.set(letter, change.Class);
  }
  return letters;
}

/** Tells of two letters whether the same person has written them. */
function wordsIn(all: readonly SharedChange[]): (one: object, other: object) => boolean {
  const writers = new Map<object, string | undefined>();
  for (const writer of new Set(all.map(({ member }) => member))) {
    const changes = all.flatMap(({ change, member }) => (member === writer ? change : []));
    for (const letter of lettersWrittenBy(changes)) writers.set(nameOf(letter), writer);
  }
  return (one, other) => writers.has(one) && writers.has(other) && writers.get(one) === writers.get(other);
}

const contentItemsOf = (change: CChangesBase): readonly object[] =>
  change.IsContentChange() ? (change as unknown as ContentChange).Items : [];
const itemsOf = (changes: readonly CChangesBase[]): object[] =>
  [...withoutCuts(changes)].flatMap((change) => contentItemsOf(change).map(nameOf));

/**
 * A step that has parted a line was taken back. Where others' letters have kept the new line, the rest goes back to the one above
 * it all the same, unless somebody has written there since.
 */
function restsOf(
  step: readonly CChangesBase[],
  isInDocument: (line: object) => boolean,
  isWritten: ReadonlySet<object>,
): LineJoin[] {
  const made = madeIn(step);
  const moving = step.filter((change) => !contentItemsOf(change).some((item) => made.has(item)));
  const typed = lettersWrittenBy(step);
  const carried = new Set(lettersIn(moving, true).flatMap((letter) => (typed.has(letter) ? [] : nameOf(letter))));
  const isRest = (line: object): boolean => {
    if (!isLine(line) || !isInDocument(line)) return false;
    const text = contentOf(holderOf(line)!);
    const above = text[text.indexOf(line) - 1];
    const letters = rowOf([...runsOf(line)]).map(nameOf);
    const isParted = above !== undefined && isLine(above) && letters.some((letter) => carried.has(letter));
    return isParted && !letters.some((letter) => isWritten.has(letter));
  };
  // The last one goes first.
  const rests = [...made].filter(isRest).toReversed();
  return rests.map((joined) => ({ joined }));
}

/**
 * A step is about to be taken back: what was written since stays next to the same letters, and so does what others' changes
 * have brought elsewhere while it was the last one. Answers, later, what doesn't.
 */
export function holdWritten(
  step: readonly CChangesBase[],
  isMending: (change: CChangesBase) => boolean,
  since: readonly CChangesBase[],
  all: readonly SharedChange[],
  isInDocument: (line: object) => boolean,
): (made: readonly CChangesBase[]) => Iterable<TextMove> {
  const writtenSince = new Set([...lettersWrittenBy(since)].map(nameOf));
  const written = new Set(writtenSince);
  // The letters of the step itself go elsewhere, and with them what has come to stand behind them.
  const isOfStep = new Set(itemsOf(step.filter((change) => !isMending(change))));
  const brought = new Set(itemsOf(step.filter(isMending)).flatMap((item) => rowOf([...runsOf(item)]).map(nameOf)));
  const lines = new Lines(isInDocument);
  lines.note(step);
  // Lines that others have begun among words of the step are parted from these once more.
  for (const { change } of all) for (const line of linesOf(change)) if (homeOf(line)) lines.noteAround(line);
  // What was written next to letters of the step goes back to them, wherever it has come without these.
  const isReturning = (letter: object): boolean => {
    const home = homeOf(nameOf(letter));
    return home !== undefined && isOfStep.has(home.neighbour);
  };
  lines.note(all.flatMap(({ change }) => (contentItemsOf(change).some(isReturning) ? change : [])));
  const reading = lines.read();
  const isTyped = new Set([...lettersWrittenBy(step)].map(nameOf));
  let before: object | null = null;
  for (const thing of rowOf(reading).map(nameOf)) {
    if (brought.has(thing) && !isOfStep.has(thing)) (before && isOfStep.has(before) ? isOfStep : written).add(thing);
    // What the step has written goes, and takes nothing along.
    if (!isTyped.has(thing)) before = thing;
  }
  const isOfOne = wordsIn(all);
  const runs = new Map([...runsWrittenBy(all.map(({ change }) => change))].map(([one, run]) => [nameOf(one), run]));
  // What stood in two lines when it was written may stand in one since, and will be parted again.
  const areApart = (one: object, other: object): boolean => runs.get(one) !== runs.get(other);
  const isOneWord = (one: object, other: object): boolean => isOfOne(one, other) && !areApart(one, other);
  const isOld = (thing: object): boolean => !written.has(thing);
  return function* (changes) {
    yield* restsOf(step, isInDocument, writtenSince);
    lines.note(changes);
    // Words that stand there go elsewhere as a whole.
    const isNeeded = (letter: object): boolean => homeOf(letter) !== undefined || !isOld(letter);
    const [all = [], there = []] = lines.rowsOf([reading, lines.read()], isNeeded);
    const own = all.filter((thing) => isLine(thing) || !isOfStep.has(thing));
    const wasThere = new Set(own);
    const isThere = new Set(there);
    const returning = new Set<object>();
    const beforeNow = new Map(there.map((thing, at) => [thing, there[at - 1]]));
    for (const [at, letter] of own.entries()) {
      const home = homeOf(letter)?.neighbour;
      // What comes back right behind its neighbour had stood behind the letter.
      const isParted = !isOld(letter) && home === own[at - 1] && !wasThere.has(beforeNow.get(letter)!);
      const isHome = home && isThere.has(home) && (returning.has(home) || !wasThere.has(home) || isParted);
      // What somebody has gone on with once those letters were gone goes along.
      const isNext = !home && at > 0 && returning.has(own[at - 1]!) && isOneWord(own[at - 1]!, letter);
      if (isHome || isNext) returning.add(letter);
    }
    const stay = own.filter((thing) => !returning.has(thing));
    const made = there.filter((thing) => isOld(thing) && !returning.has(thing));
    returnHome(made, returning);
    const wanted = mergeRows({ former: stay.filter(isOld), own: stay, foreign: made, there, isOneWord, areApart });
    yield* [
      ...lines.movesTo(
        wanted.filter((thing) => isThere.has(thing)),
        there,
      ),
    ];
  };
}
