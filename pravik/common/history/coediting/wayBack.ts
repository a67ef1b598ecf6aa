// Somebody takes back a step, and others have gone on since. Where just those steps stood once that are to stand then, the
// document was what it has to be. A step leads from one moment to the next; one that has led back to an earlier moment leads on
// from there. So the moments are a tree, and the way between two of them names no step twice, however often people have taken
// steps back and made them again.

/** A step of somebody who has the document open. */
export interface MadeStep {
  /** What was done at first, and has been taken back and brought back since. */
  readonly first: object;
}

interface Moment<Step> {
  readonly before: Moment<Step> | null;
  /** What has led here from the one before. */
  readonly step: Step | null;
  readonly depth: number;
}

/** A step on the way to an earlier moment: it is taken back, or made again. */
export interface WayStep<Step> {
  readonly step: Step;
  readonly isBack: boolean;
}
export interface Way<Step> {
  readonly steps: readonly WayStep<Step>[];
  /** The first step that was made since the moment to which it leads. */
  readonly start: Step;
}

type StartOf<Step> = (step: Step) => Step | null | undefined;
/** For what has led back to a moment, the steps that were made anew from there. */
type AgainOf<Step> = (step: Step) => readonly Step[];
const nothing = (): readonly never[] => [];

/** The moments before each step, and behind the last one. */
function momentsOf<Step>(
  made: readonly Step[],
  startOf: StartOf<Step>,
  againOf: AgainOf<Step>,
  known = new Map<Step, Moment<Step>>(),
): Moment<Step>[] {
  const root = (): Moment<Step> => ({ before: null, step: null, depth: 0 });
  const moments = [root()];
  const go = (before: Moment<Step>, step: Step): Moment<Step> => {
    known.set(step, before);
    return { before, step, depth: before.depth + 1 };
  };
  for (const step of made) {
    const before = moments.at(-1)!;
    known.set(step, before);
    const start = startOf(step);
    // What had led to a moment before all of these is unknown.
    moments.push(start ? againOf(step).reduce(go, known.get(start) ?? root()) : go(before, step));
  }
  return moments;
}

/**
 * What has led from a step to the document as it is, and that step, unless the document is as if it had never been: then, what
 * has been made since the moment before `start`. Null where nothing leads there.
 */
export function stepsSince<Step extends MadeStep>(
  made: readonly Step[],
  { first }: Step,
  start: Step | null,
  startOf: StartOf<Step>,
  againOf: AgainOf<Step>,
): { readonly step: Step | null; readonly since: readonly Step[] } | null {
  const known = new Map<Step, Moment<Step>>();
  const last = momentsOf(made, startOf, againOf, known).at(-1)!;
  const goal = start && known.get(start);
  const since: Step[] = [];
  for (let now: Moment<Step> | null = last; now; now = now.before) {
    if (now === goal) return { step: null, since };
    if (!now.step) return null;
    if (now.step.first === first) return { step: now.step, since };
    since.unshift(now.step);
  }
  return null;
}

/** The steps that were taken back since, as if nobody had made them, and what has led back there. */
export function settledSteps<Step>(made: readonly Step[], startOf: StartOf<Step>): Step[] {
  const moments = momentsOf(made, startOf, nothing);
  const standing = new Set<Step>();
  let now = moments.at(-1)!;
  for (; now.before; now = now.before) standing.add(now.step!);
  const settled = (steps: readonly Step[]): Step[] => steps.filter((step) => !standing.has(step));
  const start = moments.indexOf(now);
  // What has led to a moment before all of these stands, and so does what it took to get there.
  return start ? [...settledSteps(made.slice(0, start - 1), startOf), ...settled(made.slice(start))] : settled(made);
}

/** What leads back to the moment when just those steps stood that stand once `step` is taken back; null where there was none. */
export function wayBack<Step extends MadeStep>(
  /** All that have changed something, of all people. */
  made: readonly Step[],
  step: Step,
  /** For what has led back so, the first step since that moment. */
  startOf: StartOf<Step>,
  againOf: AgainOf<Step> = nothing,
): Way<Step> | null {
  const different = new Set([step.first]);
  let at = made.length;
  while (different.size) {
    const one = made[--at];
    if (!one) return null;
    if (!different.delete(one.first)) different.add(one.first);
  }
  const moments = momentsOf(made, startOf, againOf);
  const back: WayStep<Step>[] = [];
  const again: WayStep<Step>[] = [];
  let now = moments.at(-1)!;
  let goal = moments[at]!;
  while (now !== goal) {
    if (goal.depth > now.depth) {
      again.unshift({ step: goal.step!, isBack: false });
      goal = goal.before!;
    } else if (now.before) {
      back.push({ step: now.step!, isBack: true });
      now = now.before;
    } else return null;
  }
  return { steps: [...back, ...again], start: made[at]! };
}
