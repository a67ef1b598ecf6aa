/*
 * Checks that work nobody asked for holds back while the stubbed `isInHurry` answers true, and
 * goes on once it answers false. Fake timers drive both the idle callbacks and the retries.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { stepWhenFree, whenFree } from './whenFree.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('what nobody has asked for waits for a PDF, however idle the page is', async () => {
  let isInHurry = true;
  vi.stubGlobal('window', { parent: { APP: { isInHurry: () => isInHurry } } });
  vi.stubGlobal('requestIdleCallback', (run: () => void) => setTimeout(run));
  const run = vi.fn();
  whenFree(run);
  await vi.advanceTimersByTimeAsync(1000);
  expect(run).not.toHaveBeenCalled();
  isInHurry = false;
  // Retries come `hurryMs` (100) apart, so 200 ms leaves room for one more try and its idle
  // callback.
  await vi.advanceTimersByTimeAsync(200);
  expect(run).toHaveBeenCalledOnce();
});

test('long steps that nobody has asked for pause while somebody waits', async () => {
  let [isInHurry, now] = [false, 0];
  vi.stubGlobal('window', { parent: { APP: { isInHurry: () => isInHurry } } });
  vi.stubGlobal('requestIdleCallback', (run: () => void) => setTimeout(run));
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const done: number[] = [];
  const steps = function* (): Generator<void> {
    for (const step of [1, 2, 3]) {
      done.push(step);
      // Each step outlasts the 40 ms slice: begun at 0, it ends at 100, so `isInHurry` is asked
      // again before the next step.
      now += 100;
      isInHurry = step === 2;
      yield;
    }
  };
  stepWhenFree(steps());
  await vi.advanceTimersByTimeAsync(1000);
  expect(done).toEqual([1, 2]);
  isInHurry = false;
  await vi.advanceTimersByTimeAsync(1000);
  expect(done).toEqual([1, 2, 3]);
});
