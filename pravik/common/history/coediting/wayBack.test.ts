/*
 * Lets two steps be taken back and made again for four rounds, where each result joins the history
 * that the next wayBack call searches.
 */
import { expect, test } from 'vitest';
import { wayBack } from './wayBack.ts';

class Step {
  readonly first: Step;
  start: Step | null = null;
  constructor(
    readonly name: string,
    of: Step | null = null,
  ) {
    // Repeats of repeats keep the original here, since wayBack cancels steps in pairs by it.
    this.first = of?.first ?? this;
  }
}

test('the way to an earlier moment stays short, however often two have taken back their steps and made them again', () => {
  const [one, other] = [new Step('one'), new Step('other')];
  const made = [one, other];
  const take = (of: Step): string => {
    const way = wayBack(made, of, ({ start }) => start);
    const step = new Step(`${of.name}'`, of);
    // Later calls read this through startOf; with null the step leads on from the latest moment.
    step.start = way?.start ?? null;
    made.push(step);
    return way ? way.steps.map(({ step: { name }, isBack }) => (isBack ? '-' : '+') + name).join(' ') : 'none';
  };
  // Nobody has seen the other step alone: taking back the first is a step of its own.
  let last = [one, other];
  const ways = Array.from({ length: 4 }, () => {
    const taken = last.map(take);
    last = made.slice(-2);
    return taken;
  });
  // Round one ends at the root moment, so +one alone suffices next.
  expect(ways).toEqual([
    ['none', "-one' -other -one"],
    ['+one', '+other'],
    ["+one'", "-one' -other -one"],
    ['+one', '+other'],
  ]);
});
