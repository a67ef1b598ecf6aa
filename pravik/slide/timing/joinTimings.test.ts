/*
 * Checks, in both directions, what joinTimings makes of two timings that were edited separately
 * from one common start.
 */
import { expect, test } from 'vitest';
import { CTiming } from '../model/CTiming.ts';
import { type AnimEffect, EffectSequences } from './EffectSequences.ts';
import { EFFECT_TYPE_MAP } from './effects.ts';
import { joinTimings } from './joinTimings.ts';

function changed({ source }: CTiming, change: (effects: AnimEffect[], sequences: EffectSequences) => void): CTiming {
  const sequences = new EffectSequences(source);
  const main = sequences.sequenceOf(null);
  change(main.effects, sequences);
  // The effects are edited in place, but buildTree writes them into a new CTiming, so one starting
  // point can serve several edits.
  return new CTiming(sequences.buildTree(main));
}
const withNew = (timing: CTiming, drawing: number): CTiming =>
  changed(timing, (effects, sequences) =>
    effects.push(sequences.createEffect(drawing, EFFECT_TYPE_MAP['appear']!, 'clickEffect')),
  );

test('the order that somebody gives to effects stays where another adds one or takes one away, and is never lost unsaid', () => {
  const before = [2, 3, 4].reduce(withNew, new CTiming());
  const turned = changed(before, (effects) => effects.reverse());
  const cut = changed(before, (effects) => effects.splice(1, 1));
  const last = changed(before, (effects) => effects.unshift(effects.pop()!));
  const joined = (one: CTiming, other: CTiming): (number[] | null | undefined)[] =>
    [
      [one, other],
      [other, one],
    ].map(([own, others]) => {
      const both = joinTimings([before, own], [before, others]);
      return both && new EffectSequences(both.source).sequences[0]!.effects.map(({ drawing }) => drawing);
    });
  expect(joined(turned, withNew(before, 5))).toEqual([
    [4, 3, 2, 5],
    [4, 3, 2, 5],
  ]);
  // Taking 3 away leaves 2 and 4 in their old order, so cut does not count as a reordering and
  // turned just loses its 3.
  expect(joined(turned, cut)).toEqual([
    [4, 2],
    [4, 2],
  ]);
  // The orders 4, 3, 2 and 4, 2, 3 contradict each other: both sides are isOther, so the join
  // gives up with undefined.
  expect(joined(turned, last)).toEqual([undefined, undefined]);
});
