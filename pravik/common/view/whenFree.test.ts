import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { whenFree } from './whenFree.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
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
  await vi.advanceTimersByTimeAsync(200);
  expect(run).toHaveBeenCalledOnce();
});
