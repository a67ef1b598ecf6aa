import { closingBracketOf, FLAG, isClosingBracket, TYPE } from './KweBidi.ts';

// The Unicode Bidirectional Algorithm (UAX #9) over the characters of one line.

const maxDepth = 125;
/** Brackets that may wait for the one that closes them. */
const maxOpen = 63;
const { L, R, AL, EN, ES, ET, AN, CS, NSM, BN, B, S, WS, ON, LRE, LRO, RLE, RLO, PDF, LRI, RLI, FSI, PDI, NOTE } = TYPE;

const isIsolateStart = (type: number): boolean => type === LRI || type === RLI || type === FSI;
/** Classes that the rules from W1 on do not see. */
const isRemoved = (type: number): boolean =>
  type === BN || type === LRE || type === RLE || type === LRO || type === RLO || type === PDF;
const isNeutral = (type: number): boolean => (type & FLAG.NEUTRAL) !== 0;
const directionOf = (level: number): number => (level & 1 ? R : L);

/** The index of the PDI that closes the isolate begun at an index; the length without one. */
function isolateEnd(types: readonly number[], start: number): number {
  let depth = 1;
  for (let i = start + 1; i < types.length; i++) {
    if (isIsolateStart(types[i]!)) depth++;
    else if (types[i] === PDI && --depth === 0) return i;
  }
  return types.length;
}

/** Rules P2 and P3: whether the first strong character runs right to left. */
function isFirstStrongRtl(types: readonly number[], from: number, to: number): boolean {
  for (let i = from; i < to; i++) {
    const type = types[i]!;
    if (type === L) return false;
    if (type === R || type === AL) return true;
    if (isIsolateStart(type)) i = isolateEnd(types, i);
  }
  return false;
}

/** Rules X1 to X8: the levels that explicit marks give, and the classes that overrides leave. */
function resolveExplicit(original: readonly number[], types: number[], levels: Uint8Array, base: number): void {
  const stack = [{ level: base, override: 0, isIsolate: false }];
  let overflowIsolates = 0;
  let overflowEmbeddings = 0;
  let validIsolates = 0;
  const nextLevel = (level: number, isRtl: boolean): number => (isRtl ? (level + 1) | 1 : (level + 2) & ~1);
  for (let i = 0; i < original.length; i++) {
    const type = original[i]!;
    const top = stack.at(-1)!;
    if (type === LRE || type === RLE || type === LRO || type === RLO) {
      levels[i] = top.level;
      const isRtl = type === RLE || type === RLO;
      const level = nextLevel(top.level, isRtl);
      const override = type === LRO ? L : type === RLO ? R : 0;
      if (level <= maxDepth && !overflowIsolates && !overflowEmbeddings) {
        stack.push({ level, override, isIsolate: false });
      } else if (!overflowIsolates) overflowEmbeddings++;
    } else if (isIsolateStart(type)) {
      levels[i] = top.level;
      if (top.override) types[i] = top.override;
      const isRtl = type === RLI || (type === FSI && isFirstStrongRtl(original, i + 1, isolateEnd(original, i)));
      const level = nextLevel(top.level, isRtl);
      if (level <= maxDepth && !overflowIsolates && !overflowEmbeddings) {
        validIsolates++;
        stack.push({ level, override: 0, isIsolate: true });
      } else overflowIsolates++;
    } else if (type === PDI) {
      if (overflowIsolates) overflowIsolates--;
      else if (validIsolates) {
        overflowEmbeddings = 0;
        while (!stack.at(-1)!.isIsolate) stack.pop();
        stack.pop();
        validIsolates--;
      }
      const { level, override } = stack.at(-1)!;
      levels[i] = level;
      if (override) types[i] = override;
    } else if (type === PDF) {
      levels[i] = top.level;
      if (!overflowIsolates) {
        if (overflowEmbeddings) overflowEmbeddings--;
        else if (!top.isIsolate && stack.length > 1) stack.pop();
      }
    } else if (type === B) {
      levels[i] = base;
    } else {
      levels[i] = top.level;
      if (top.override && type !== BN) types[i] = top.override;
    }
  }
}

/** What a resolved class counts as beside neutral characters. */
const sideOf = (type: number): number => (type === EN || type === AN ? R : type);

/** The brackets that belong together, by their places in a sequence. */
function findBracketPairs(run: readonly number[], types: readonly number[], text: readonly number[]): number[][] {
  const pairs: number[][] = [];
  const open: { closing: number; place: number }[] = [];
  for (const [place, i] of run.entries()) {
    if (types[i] !== ON) continue;
    const closing = closingBracketOf(text[i]!);
    if (closing !== undefined) {
      if (open.length === maxOpen) break;
      open.push({ closing, place });
    } else if (isClosingBracket(text[i]!)) {
      const index = open.findLastIndex((one) => one.closing === text[i]);
      if (index < 0) continue;
      pairs.push([open[index]!.place, place]);
      open.length = index;
    }
  }
  return pairs.sort(([first], [second]) => first! - second!);
}

/** Rule N0: both brackets of a pair go with what stands in them and before them. */
function resolveBrackets(run: readonly number[], types: number[], text: readonly number[], level: number, sos: number) {
  const embedding = directionOf(level);
  const strongAt = (place: number): number => {
    const side = sideOf(types[run[place]!]!);
    return side === L || side === R ? side : 0;
  };
  for (const [start, end] of findBracketPairs(run, types, text) as [number, number][]) {
    let inside = 0;
    for (let place = start + 1; place < end && inside !== embedding; place++) inside = strongAt(place) || inside;
    if (!inside) continue;
    let before = 0;
    for (let place = start - 1; place >= 0 && !before; place--) before = strongAt(place);
    const resolved = inside === embedding ? embedding : before || sos;
    types[run[start]!] = resolved;
    types[run[end]!] = resolved;
  }
}

/** Rules W1 to N2 on one isolating run sequence, given by the indexes of its characters. */
function resolveSequence(
  run: readonly number[],
  types: number[],
  text: readonly number[],
  level: number,
  before: number,
  after: number,
): void {
  const embedding = directionOf(level);
  const sos = before === AL ? R : before;
  let previous = sos;
  let lastStrong = before;
  for (let k = 0; k < run.length; k++) {
    const i = run[k]!;
    let type = types[i]!;
    if (type === NSM) {
      type = isIsolateStart(previous) || previous === PDI ? ON : previous;
    }
    if (type === NOTE) type = lastStrong;
    previous = type;
    if (type === L || type === R || type === AL) lastStrong = type;
    else if (type === EN && lastStrong === AL) type = AN;
    types[i] = type;
  }
  for (const i of run) if (types[i] === AL) types[i] = R;
  for (let k = 1; k < run.length - 1; k++) {
    const type = types[run[k]!];
    const before = types[run[k - 1]!];
    const after = types[run[k + 1]!];
    if ((type === ES || type === CS) && before === EN && after === EN) types[run[k]!] = EN;
    else if (type === CS && before === AN && after === AN) types[run[k]!] = AN;
  }
  for (let k = 0; k < run.length; k++) {
    if (types[run[k]!] !== ET) continue;
    let end = k;
    while (end < run.length && types[run[end]!] === ET) end++;
    const isByNumber = (k > 0 && types[run[k - 1]!] === EN) || (end < run.length && types[run[end]!] === EN);
    if (isByNumber) for (let j = k; j < end; j++) types[run[j]!] = EN;
    k = end - 1;
  }
  lastStrong = sos;
  for (const i of run) {
    const type = types[i]!;
    if (type === ES || type === ET || type === CS) types[i] = ON;
    else if (type === L || type === R) lastStrong = type;
    else if (type === EN && lastStrong === L) types[i] = L;
  }
  resolveBrackets(run, types, text, level, sos);
  // A number that follows goes with the last letter before it.
  const eos = after === EN ? (lastStrong === L ? L : R) : after === AL ? R : after;
  for (let k = 0; k < run.length; k++) {
    if (!isNeutral(types[run[k]!]!)) continue;
    let end = k;
    while (end < run.length && isNeutral(types[run[end]!]!)) end++;
    const left = k > 0 ? sideOf(types[run[k - 1]!]!) : sos;
    const right = end < run.length ? sideOf(types[run[end]!]!) : eos;
    const resolved = left === right ? left : embedding;
    for (let j = k; j < end; j++) types[run[j]!] = resolved;
    k = end - 1;
  }
}

/** Rules X9 and X10: joins level runs across isolates, and resolves each sequence. */
function resolveSequences(
  original: readonly number[],
  types: number[],
  text: readonly number[],
  levels: Uint8Array,
  base: number,
  [strongBefore, strongAfter]: Surroundings,
): void {
  const kept: number[] = [];
  for (let i = 0; i < original.length; i++) if (!isRemoved(original[i]!)) kept.push(i);
  interface Sequence {
    run: number[];
    before: number;
    after: number;
    isFirst: boolean;
    isLast: boolean;
  }
  const sequences: Sequence[] = [];
  const waiting: Sequence[] = [];
  for (let from = 0; from < kept.length; ) {
    const level = levels[kept[from]!]!;
    let to = from;
    while (to < kept.length && levels[kept[to]!] === level) to++;
    const before = from > 0 ? levels[kept[from - 1]!]! : base;
    const after = to < kept.length ? levels[kept[to]!]! : base;
    const run = kept.slice(from, to);
    const [isFirst, isLast] = [from === 0 && level === base, to === kept.length && level === base];
    let sequence: Sequence | undefined;
    if (original[run[0]!] === PDI) {
      // The isolates that ended without a PDI of their own are no longer waited for.
      const index = waiting.findLastIndex((one) => levels[one.run[0]!] === level);
      if (index >= 0) [sequence] = waiting.splice(index);
    }
    if (sequence) {
      sequence.run.push(...run);
      Object.assign(sequence, { after, isLast });
    } else {
      sequence = { run, before, after, isFirst, isLast };
      sequences.push(sequence);
    }
    if (isIsolateStart(original[run.at(-1)!]!)) {
      sequence.after = base;
      waiting.push(sequence);
    }
    from = to;
  }
  for (const { run, before, after, isFirst, isLast } of sequences) {
    const level = levels[run[0]!]!;
    const start = (isFirst && strongBefore) || directionOf(Math.max(level, before));
    const end = (isLast && strongAfter) || directionOf(Math.max(level, after));
    resolveSequence(run, types, text, level, start, end);
  }
}

/**
 * The classes of the nearest letters before and after a line of a longer paragraph, the one after it also of a number; 0
 * where there are none.
 */
export type Surroundings = readonly [before: number, after: number];

const { STRONG, LETTER, NUMBER, EXPLICIT, ISOLATE } = FLAG;

/**
 * Whether a line that begins at the right runs to the left as a whole, whatever stands around it: it has no letters of
 * another direction, no numbers and no marks that set one.
 */
export function isAllRtl(types: readonly number[]): boolean {
  let hasLetter = false;
  for (const type of types) {
    if (type === R || type === AL) hasLetter = true;
    else if (type === NSM || type === NOTE) {
      // They go with the letter before them.
      if (!hasLetter) return false;
    } else if (type & (STRONG | NUMBER | EXPLICIT | ISOLATE)) return false;
  }
  return hasLetter;
}

/** Whether a line begins and ends with letters, but for spaces: what stands around it changes nothing then. */
export function isBetweenLetters(types: readonly number[]): boolean {
  const last = types.findLast((type) => type !== WS) ?? 0;
  return (types[0]! & last & LETTER) !== 0;
}

/** The embedding level of each character of a line, given by its class and its code. */
export function resolveLevels(
  original: readonly number[],
  text: readonly number[],
  isRtl: boolean,
  around: Surroundings = [0, 0],
): Uint8Array {
  const base = isRtl ? 1 : 0;
  const levels = new Uint8Array(original.length).fill(base);
  const types = [...original];
  if (original.some((type) => type & (EXPLICIT | ISOLATE))) resolveExplicit(original, types, levels, base);
  resolveSequences(original, types, text, levels, base, around);
  for (let i = 0; i < original.length; i++) {
    if (isRemoved(original[i]!)) continue;
    const type = types[i]!;
    const isOdd = levels[i]! & 1;
    if (isOdd ? type !== R : type === R) levels[i]!++;
    else if (!isOdd && (type === AN || type === EN)) levels[i]! += 2;
  }
  // Marks without a place of their own go with the text before them; spaces that end a line or stand before a tab
  // go with the paragraph.
  for (let i = 0; i < original.length; i++) if (isRemoved(original[i]!)) levels[i] = i > 0 ? levels[i - 1]! : base;
  let isTrailing = true;
  for (let i = original.length - 1; i >= 0; i--) {
    const type = original[i]!;
    if (type === S || type === B) isTrailing = true;
    else if (type !== WS && !isIsolateStart(type) && type !== PDI && !isRemoved(type)) isTrailing = false;
    if (isTrailing) levels[i] = base;
  }
  return levels;
}

/** The characters' indexes from left to right (rule L2). */
export function visualOrder(levels: Uint8Array): number[] {
  const order = Array.from(levels, (_, index) => index);
  let highest = 0;
  let lowestOdd = 255;
  for (const level of levels) {
    highest = Math.max(highest, level);
    if (level & 1) lowestOdd = Math.min(lowestOdd, level);
  }
  for (let level = highest; level >= lowestOdd; level--) {
    for (let from = 0; from < order.length; from++) {
      if (levels[from]! < level) continue;
      let to = from;
      while (to < order.length && levels[to]! >= level) to++;
      for (let a = from, b = to - 1; a < b; a++, b--) [order[a], order[b]] = [order[b]!, order[a]!];
      from = to;
    }
  }
  return order;
}
