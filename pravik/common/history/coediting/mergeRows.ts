import { holderOf, holdersOf, isLine } from './containers.ts';

// What two have made of one text is joined letter by letter. All its letters stand in a row, in which each line comes before its
// own. What others have made of the row is the ground: from there goes what the person has taken away, and what he has written
// comes next to that next to which he has written it. On which side of what others have written at the same place, is as it
// is there already.

/** Lines, each with its letters behind it. */
export type Row = readonly object[];

/** The most of these things that stand in the order of another row. All of them are in it. */
export function inOrderOf(things: Row, row: Row): Set<object> {
  const places = new Map(row.map((thing, at) => [thing, at]));
  /** The last things of the chains that are found, the shortest chain first. */
  const ends: object[] = [];
  const before = new Map<object, object | undefined>();
  for (const thing of things) {
    const place = places.get(thing)!;
    let [from, to] = [0, ends.length];
    while (from < to) {
      const middle = (from + to) >> 1;
      if (places.get(ends[middle]!)! < place) from = middle + 1;
      else to = middle;
    }
    before.set(thing, ends[from - 1]);
    ends[from] = thing;
  }
  const chain = new Set<object>();
  for (let thing = ends.at(-1); thing; thing = before.get(thing)) chain.add(thing);
  return chain;
}

/** The letters of each line of a row. */
export function byLine(row: Row): Map<object, object[]> {
  const lines = new Map<object, object[]>();
  let letters: object[] = [];
  for (const thing of row)
    if (isLine(thing)) lines.set(thing, (letters = []));
    else letters.push(thing);
  return lines;
}

/** The line of each thing in a row. */
export const lineOfEach = (row: Row): Map<object, object> =>
  new Map([...byLine(row)].flatMap(([line, letters]) => [line, ...letters].map((one) => [one, line])));

interface Link {
  readonly thing: object | null;
  before: Link | null;
  next: Link | null;
}

/** A row into which things are put. */
class Chain {
  private readonly start: Link = { thing: null, before: null, next: null };
  private readonly links = new Map<object, Link>();

  constructor(row: Row) {
    let last = this.start;
    for (const thing of row) last = this.putBehind(last, thing);
  }
  find(thing: object | undefined): Link | undefined {
    return thing && this.links.get(thing);
  }
  get first(): Link {
    return this.start;
  }
  putBehind(before: Link, thing: object): Link {
    const link: Link = { thing, before, next: before.next };
    if (before.next) before.next.before = link;
    before.next = link;
    this.links.set(thing, link);
    return link;
  }
  *[Symbol.iterator](): Generator<object> {
    for (let link = this.start.next; link; link = link.next) yield link.thing!;
  }
}

export interface Rows {
  /** From which both have started. */
  readonly former: Row;
  readonly own: Row;
  readonly foreign: Row;
  /** What is there: it says which lines there are. */
  readonly there: Row;
  /** Whether one person has written both letters: then nothing comes between them. */
  readonly isOneWord: (letter: object, next: object) => boolean;
  /** Whether own letters that stand next to each other were written at two places. */
  readonly areApart?: (letter: object, next: object) => boolean;
}

export const areSame = (one: Row, other: Row): boolean =>
  one.length === other.length && one.every((thing, at) => thing === other[at]);

/** The rows without the letters before and behind all that differs. Those next to it stay: they tell where it belongs. */
export function withoutSameEnds(rows: readonly Row[], isNeeded: (thing: object) => boolean): Row[] {
  const [row = []] = rows;
  const shortest = Math.min(...rows.map(({ length }) => length));
  const isSame = (thing: object, place: (one: Row) => number): boolean =>
    rows.every((one) => one[place(one)] === thing) && !isNeeded(thing);
  let start = 0;
  while (start < shortest && isSame(row[start]!, () => start)) start++;
  let end = 0;
  while (end < shortest - start && isSame(row[row.length - 1 - end]!, ({ length }) => length - 1 - end)) end++;
  start = Math.max(0, start - 1);
  end = Math.max(0, end - 1);
  // What goes on in another line belongs to what differs, and so does the rest of a line that may go elsewhere.
  const lineBefore = (one: Row): object | undefined => one.slice(0, one.length - end).findLast(isLine);
  const last = lineBefore(row);
  if ((last && isNeeded(last)) || rows.some((one) => lineBefore(one) !== last)) {
    const next = row.findIndex((thing, at) => at >= row.length - end && isLine(thing));
    end = next < 0 ? 0 : row.length - next;
  }
  const above = row.slice(0, start).filter(isLine);
  const below = row.slice(row.length - end).filter(isLine);
  return rows.map((one) => [...above, ...one.slice(start, one.length - end), ...below]);
}

/** Finds what comes next in a row behind some place, of the things that are wanted. It is asked for one place after the other. */
function finderIn(row: Row, isWanted: (thing: object) => boolean): (at: number) => object | undefined {
  let next = 0;
  return (at) => {
    next = Math.max(next, at + 1);
    while (next < row.length && !isWanted(row[next]!)) next++;
    return row[next];
  };
}

/**
 * Letters whose line is gone go on in the one above it. They don't go into a table: behind one, they may be in another line there
 * already.
 */
function joinLines(
  row: Row,
  places: ReadonlyMap<object, number>,
  lineOf: ReadonlyMap<object, object>,
  isBelow: (line: object, other: object) => boolean,
): object[] {
  const isThere = (thing: object): boolean => isLine(thing) && places.has(thing);
  const findNext = finderIn(row, (thing) => lineOf.has(thing));
  const findNextLine = finderIn(row, isThere);
  const lines = new Map<object | null, object[]>([[null, []]]);
  const above: (object | null)[] = [null];
  const goOnIn = (line: object): object => {
    if (!lines.has(line)) above.push(line);
    lines.set(line, lines.get(line) ?? [line]);
    return line;
  };
  const findHome = (gone: object, at: number): object | null => {
    const text = holderOf(gone)!;
    const isInTable = (line: object): boolean => {
      const holders = [...holdersOf(line)];
      return holders.slice(0, Math.max(0, holders.indexOf(text))).some((holder) => 'CellsInfo' in holder);
    };
    const before = above.findLast((line) => !line || !isInTable(line))!;
    const table = above.at(-1)!;
    if (before === table) return before;
    const [next, below] = [findNext(at), findNextLine(at)];
    const home = next && lineOf.get(next);
    const isBehind = home && isBelow(home, table) && holderOf(home) === text;
    return isBehind && !(below && places.get(home)! > places.get(below)!) ? goOnIn(home) : before;
  };
  let last: object | null = null;
  for (const [at, thing] of row.entries()) {
    if (isLine(thing)) last = isThere(thing) ? goOnIn(thing) : findHome(thing, at);
    if (!isThere(thing)) lines.get(last)!.push(thing);
  }
  return [...lines.values()].flat();
}

/** The row as both have wanted it. */
export function mergeRows({ there, isOneWord, areApart = () => false, ...rows }: Rows): object[] {
  const places = new Map(there.map((thing, at) => [thing, at]));
  const lineOf = lineOfEach(there);
  // Two lines stand as the person has them, if he has both.
  const ownPlaces = new Map(rows.own.map((thing, at) => [thing, at]));
  const isBelow = (line: object, other: object): boolean => {
    const order = ownPlaces.has(line) && ownPlaces.has(other) ? ownPlaces : places;
    return order.get(line)! > order.get(other)!;
  };
  const join = (row: Row): object[] => joinLines(row, places, lineOf, isBelow);
  const [own, foreign] = [join(rows.own), join(rows.foreign)];
  const [wasThere, isOwn, isForeign] = [new Set(rows.former), new Set(own), new Set(foreign)];
  // What only goes on in another line, as its own is gone, was not moved.
  const stayIn = (row: Row): Set<object> =>
    inOrderOf(
      row.filter((thing) => wasThere.has(thing)),
      rows.former,
    );
  // What both have put elsewhere is where the others have put it.
  const [stay, stayForeign] = [stayIn(rows.own), stayIn(rows.foreign)];
  const isMoved = (thing: object): boolean => isOwn.has(thing) && !stay.has(thing) && stayForeign.has(thing);
  const isLeft = (thing: object): boolean =>
    isLine(thing) ? places.has(thing) : !wasThere.has(thing) || isOwn.has(thing);
  const ground = foreign.filter((thing) => isLeft(thing) && !isMoved(thing));
  const row = new Chain(ground);
  // A line that neither of them has put there may have come back for the words in it.
  let above = row.first;
  for (const thing of there)
    if (row.find(thing)) above = row.find(thing)!;
    else if (isLine(thing) && !isOwn.has(thing)) {
      // What the line above it is to have goes on, though it stands elsewhere so far.
      while (above.next && !isLine(above.next.thing!) && places.get(above.next.thing!)! < places.get(thing)!)
        above = above.next;
      above = row.putBehind(above, thing);
    }

  /** Whether others have put something there of which the person knows nothing, and that stands before a thing. */
  const isUnknownBefore = (link: Link | null, place: number): boolean =>
    link !== null && !isOwn.has(link.thing!) && places.get(link.thing!)! < place;
  /** Whether the person knows something of what stands between two things, or they stand the other way round. */
  const isKnownBetween = ({ next }: Link, end: Link): boolean => {
    let link = next;
    while (link && link !== end && !isOwn.has(link.thing!)) link = link.next;
    return link !== end;
  };
  const isWritten = (thing: object | null): boolean =>
    thing !== null && !isLine(thing) && isOwn.has(thing) && !wasThere.has(thing);
  /** Whether others have gone on with a word there. */
  const isGoingOn = ({ thing, next }: Link): boolean =>
    thing !== null && next !== null && !isOwn.has(next.thing!) && isOneWord(thing, next.thing!);
  const isOneWithLast = (thing: object): boolean =>
    (isWritten(last.thing) && !areApart(last.thing!, thing)) || isOneWord(last.thing!, thing);
  const ownLines = byLine(rows.own);
  let last = row.first;
  /** Whether a line is there, or goes on in another one with what it had. */
  let isLineThere = false;
  for (const [at, thing] of own.entries()) {
    if (isLine(thing)) isLineThere = places.has(thing) || ownLines.get(thing)!.some((one) => row.find(one));
    const known = row.find(thing);
    if (known) {
      last = known;
      continue;
    }
    const isGone = wasThere.has(thing) && !isLine(thing) && !isForeign.has(thing);
    // An own step may have taken it away and not found it again to bring it back.
    const isLost = !places.has(thing) && isWritten(thing) && isLineThere;
    if (isGone || !(places.has(thing) || isLost)) continue;
    // Then it comes right next to its neighbour.
    const place = places.get(thing) ?? Number.NaN;
    const before = row.find(own[at - 1]);
    const next = before && !isLine(thing) ? undefined : nextInLine(own, at, (one) => row.find(one));
    // A new line stands right before its letters, behind lines that others have begun there.
    if (next && isLine(thing) && !(before && isKnownBetween(before, next))) last = next.before!;
    else if (next && !before) {
      last = next.before!;
      const end = places.get(next.thing!)!;
      const isBetween = (one: object): boolean => places.get(one)! > place && places.get(one)! < end;
      while (last.thing && !isOwn.has(last.thing) && isBetween(last.thing)) last = last.before!;
    } else if (!before || !isWritten(thing) || !isOneWithLast(thing))
      while ((!isLine(thing) && !wasThere.has(thing) && isGoingOn(last)) || isUnknownBefore(last.next, place))
        last = last.next!;
    last = row.putBehind(last, thing);
  }
  return [...row];
}

/** What comes next in a line behind a place in it, and is found. */
function nextInLine(row: Row, at: number, find: (thing: object) => Link | undefined): Link | undefined {
  for (let next = at + 1; next < row.length && !isLine(row[next]!); next++) {
    const link = find(row[next]!);
    if (link) return link;
  }
  return undefined;
}
