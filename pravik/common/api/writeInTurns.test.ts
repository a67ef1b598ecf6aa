/*
 * Runs writeInTurns on a generator whose parts outlast a turn, so each turn writes one part and
 * the order of turns, pauses and checks shows.
 */
import { expect, test } from 'vitest';
import type { Steps } from '../base/steps.ts';
import { writeInTurns } from './writeInTurns.ts';

/** Three parts, each of which takes longer than a turn. */
function* write(written: number[]): Steps<Uint8Array> {
  for (const part of [1, 2, 3]) {
    for (const start = performance.now(); performance.now() - start < 25; );
    written.push(part);
    yield;
  }
  return Uint8Array.from(written);
}

test('a document is written in turns, between which the page goes on', async () => {
  const written: number[] = [];
  const turns: number[] = [];
  const result = writeInTurns(
    write(written),
    () => true,
    (turn) => {
      turns.push(written.length);
      return turn();
    },
  );
  // The first turn runs before any waiting, so one part is there already.
  expect(written).toEqual([1]);
  expect(await result).toEqual(Uint8Array.of(1, 2, 3));
  // Three parts take four turns: the last one fetches the returned bytes.
  expect(turns).toEqual([0, 1, 2, 3]);
});

test('what has changed meanwhile is not written on', async () => {
  const written: number[] = [];
  expect(await writeInTurns(write(written), () => written.length < 2)).toBeNull();
  expect(written).toEqual([1, 2]);
});
