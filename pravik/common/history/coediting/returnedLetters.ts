import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { CChangesContentBase } from '../changes/CChangesContentBase.ts';
import { asCut } from './containers.ts';
import { isAlike, isReversal } from './Traces.ts';

export const isRun = (container: object): boolean => (container as { IsRun?(): boolean }).IsRun?.() === true;

/** The letters that a change adds to a run, or removes from it, in the order of the text. */
function lettersOf(change: CChangesBase): object[] {
  const added = (change.IsAdd() ? change : change.CreateReverseChange()) as unknown as CChangesContentBase<
    object,
    object
  >;
  const start = added.GetMinPos();
  const letters: object[] = [];
  for (const { Item, Pos } of added.ConvertToSimpleActions()) letters.splice(Pos - start, 0, Item);
  return letters;
}

/** Letters that others have removed, with those that their undo has put there again. */
export function* returnedIn(changes: readonly CChangesBase[]): Generator<readonly [letter: object, now: object]> {
  if (!changes.some(isReversal)) return;
  const removals: { readonly run: object; readonly letters: readonly object[] }[] = [];
  /** What each run was cut off from: the letters may come back to either. */
  const origins = new Map<object, object>();
  const originOf = (run: object): object => origins.get(run) ?? run;
  let isBack = false;
  for (const change of changes) {
    if (change.IsDescriptionChange()) isBack = isReversal(change);
    const { from, to } = asCut(change)?.getCut() ?? {};
    if (from && to && !origins.has(from.container)) origins.set(to.container, originOf(from.container));
    const run = change.GetClass() as object;
    if (!change.IsContentChange() || !isRun(run) || (change.IsAdd() && !isBack)) continue;
    const letters = lettersOf(change);
    const areSame = (others: readonly object[]): boolean =>
      others.length === letters.length && others.every((letter, at) => isAlike(letter, letters[at]!));
    if (!change.IsAdd()) removals.push({ run, letters });
    const isFrom = (home: object) => (one: (typeof removals)[number]) => home === one.run && areSame(one.letters);
    const removed = change.IsAdd() && (removals.findLast(isFrom(run)) ?? removals.findLast(isFrom(originOf(run))));
    if (removed) for (const [at, letter] of removed.letters.entries()) yield [letter, letters[at]!];
  }
}

/** The same, with what they are at last. */
export function latestIn(changes: readonly CChangesBase[]): Map<object, object> {
  const latest = new Map<object, object>();
  for (const [letter, now] of [...returnedIn(changes)].reverse()) latest.set(letter, latest.get(now) ?? now);
  return latest;
}
