import type { ToldHome } from '../changes/CChangesTableId.ts';
import type { ContentChange } from './CContentChanges.ts';
import type { SharedStep } from './CoHistory.ts';
import { isLine, lettersIn } from './containers.ts';
import type { Row } from './mergeRows.ts';

// Somebody writes between letters that another takes away at that moment, or begins a new line there. That stays, but nobody sees
// any more between which letters: once these come back, it has to stand there again. So everybody keeps what it was put next to.
// Who has done it tells the others, for they get it only as it stands without those letters.

/** What something was written next to. */
interface Home {
  readonly neighbour: object;
  readonly isBehind: boolean;
}
const homes = new WeakMap<object, Home>();
export const homeOf = (letter: object): Home | undefined => homes.get(letter);

/** Letters that others have brought back are other ones here: by these they are known. */
const firstOnes = new WeakMap<object, object>();
export function nameOf(letter: object): object {
  let first = letter;
  for (let one = firstOnes.get(letter); one; one = firstOnes.get(one)) first = one;
  return first;
}
export function noteReturned(letter: object, now: object): void {
  if (nameOf(letter) !== nameOf(now)) firstOnes.set(nameOf(now), nameOf(letter));
}

/**
 * Keeps next to what those letters of a row were written that are new, where what is before them is gone. With `isOwn`, it may
 * also be what comes next: others see nothing of either.
 */
export function keepHomes(
  row: Row,
  isNew: (letter: object) => boolean,
  isLeft: (thing: object) => boolean,
  isOwn = false,
): void {
  for (let at = 0; at < row.length; at++) {
    if (!isNew(row[at]!)) continue;
    let start = at;
    while (row[at + 1] && isNew(row[at + 1]!)) at++;
    const [before, next] = [row[start - 1], row[at + 1]];
    if (before && (!isLeft(before) || homes.has(before))) homes.set(row[start]!, { neighbour: before, isBehind: true });
    else if (isOwn && next && !isLeft(next)) {
      // Letters before the first new line belong to the one above it.
      while (isLine(next) && start <= at && !isLine(row[start]!)) start++;
      if (start > at) continue;
      homes.set(row[start]!, { neighbour: next, isBehind: false });
    } else continue;
    for (let one = start + 1; one <= at; one++) homes.set(row[one]!, { neighbour: row[one - 1]!, isBehind: true });
  }
}

/**
 * Puts things back into a row, next to what they were written next to, or else behind the one before. Those behind the same one
 * keep their order.
 */
export function returnHome(row: object[], things: Iterable<object>): void {
  const firstBefore = new Map<object, object>();
  const lastBehind = new Map<object, object>();
  let before: object | null = null;
  for (const thing of things) {
    const { neighbour, isBehind } = homes.get(thing) ?? { neighbour: before!, isBehind: true };
    before = thing;
    const first = firstBefore.get(neighbour) ?? neighbour;
    const next = isBehind ? (lastBehind.get(first) ?? first) : neighbour;
    row.splice(Math.max(0, row.indexOf(next) + Number(isBehind)), 0, thing);
    if (!isBehind) continue;
    firstBefore.set(thing, first);
    lastBehind.set(first, thing);
  }
}

/** Nobody looks further back than so many steps. */
const longestWay = 1000;

/** What a step has put somewhere or taken away, in an order that is the same for everybody. */
const itemsOf = ({ changes }: SharedStep): object[] =>
  changes.flatMap((change) => (change.IsContentChange() ? (change as unknown as ContentChange).Items.map(nameOf) : []));

/** What can be named by its place in a step: also letters that went with their line. */
const namedIn = (step: SharedStep): object[] => [...itemsOf(step), ...lettersIn(step.changes).map(nameOf)];

/** The neighbour may have come there in a later step: then it is that to which this one came. */
function homeAmong(places: ReadonlyMap<object, unknown>, home: Home): Home | undefined {
  const passed = new Set<object>();
  let known: Home | undefined = home;
  while (known && !places.has(known.neighbour)) {
    if (passed.has(known.neighbour)) return undefined;
    passed.add(known.neighbour);
    known = homes.get(known.neighbour);
  }
  return known;
}

/** What others have to be told of a step: next to what its letters were written. It is asked what was made before only then. */
export function homesIn(step: SharedStep, madeBefore: () => readonly SharedStep[]): ToldHome[] {
  const own = itemsOf(step);
  const told: ToldHome[] = [];
  let places: Map<object, Pick<ToldHome, 'distance' | 'place'>> | null = null;
  for (const [at, letter] of own.entries()) {
    const home = homes.get(letter);
    if (!home) continue;
    const { neighbour, isBehind } = home;
    const last = told.at(-1);
    if (last?.end === at && isBehind && neighbour === own[at - 1]) {
      last.end++;
      continue;
    }
    places ??= new Map(
      [...madeBefore().slice(-longestWay), step].flatMap((step, index, { length }) =>
        namedIn(step).map((item, place) => [item, { distance: length - 1 - index, place }]),
      ),
    );
    const known = homeAmong(places, home);
    if (known) told.push({ start: at, end: at + 1, isBehind: known.isBehind, ...places.get(known.neighbour)! });
  }
  return told;
}

/** The same, as somebody else has told it. */
export function takeHomes(made: readonly SharedStep[], told: readonly ToldHome[]): void {
  const known = new Map<SharedStep, object[]>();
  const itemsIn = (step: SharedStep): object[] => {
    const items = known.get(step) ?? namedIn(step);
    known.set(step, items);
    return items;
  };
  const own = itemsIn(made.at(-1)!);
  let last = 0;
  for (const { start, end, isBehind, distance, place } of told) {
    // Each letter has one home. Who tells more could keep everybody busy.
    if (start < last || end < start) return;
    last = end;
    const step = made[made.length - 1 - distance];
    const neighbour = step && itemsIn(step)[place];
    for (const [at, letter] of own.slice(start, end).entries())
      if (at > 0) homes.set(letter, { neighbour: own[start + at - 1]!, isBehind: true });
      else if (neighbour && neighbour !== letter) homes.set(letter, { neighbour, isBehind });
  }
}
