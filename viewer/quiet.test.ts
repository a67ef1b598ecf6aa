/*
 * Checks when background work is held back, by moving fake timers past the limits in `quiet.ts`.
 * The tests share that module's input time and count of waiters, so each awaits its own work to
 * bring the count back to zero.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

// It knows the page's address.
vi.mock('./state.ts', () => ({ open: { readyWaiter: null } }));
/**
 * This is the same object that `quiet.ts` reads, so setting `readyWaiter` here steers `isQuiet`.
 */
const { open } = await import('./state.ts');
const { followInput, isInHurry, untilQuiet, whileAwaited } = await import('./quiet.ts');

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('what nobody has asked for goes on when nobody waits, types or opens a document', async () => {
  const goOn = vi.fn();
  const isHeld = async (ms: number): Promise<boolean> => {
    goOn.mockClear();
    void untilQuiet().then(goOn);
    await vi.advanceTimersByTimeAsync(ms);
    return goOn.mock.calls.length === 0;
  };
  expect(await isHeld(0)).toBe(false);
  // The handler is attached before the clock moves, so the rejection at 500 ms is caught; a
  // failure must end the waiting, too.
  const work = expect(
    whileAwaited(new Promise((_, fail) => setTimeout(fail, 500, new Error('no PDF')))),
  ).rejects.toThrow();
  expect(await isHeld(400)).toBe(true);
  await vi.advanceTimersByTimeAsync(300);
  await work;
  expect(goOn).toHaveBeenCalled();

  const page = new EventTarget();
  followInput(page as Window);
  page.dispatchEvent(new Event('keydown'));
  expect(await isHeld(900)).toBe(true);
  // Looks come every 150 ms: the one at 900 is under the pause of 1000, the one at 1050 passes.
  await vi.advanceTimersByTimeAsync(300);
  expect(goOn).toHaveBeenCalled();

  open.readyWaiter = { resolve() {}, reject() {} };
  expect(await isHeld(900)).toBe(true);
  // Resolves without the clock moving, since work that serves the opening ignores `readyWaiter`.
  await untilQuiet(true);
  open.readyWaiter = null;
  await vi.advanceTimersByTimeAsync(200);
  expect(goOn).toHaveBeenCalled();
});

test('what people see goes on beside work that takes long', async () => {
  const work = whileAwaited(new Promise<void>((end) => setTimeout(end, 5000)));
  expect(isInHurry()).toBe(true);
  await vi.advanceTimersByTimeAsync(3000);
  expect(isInHurry()).toBe(false);
  await vi.advanceTimersByTimeAsync(2000);
  await work;
  // The count was back at zero, so the 2000 ms are measured anew.
  const next = whileAwaited(new Promise<void>((end) => setTimeout(end, 10)));
  expect(isInHurry()).toBe(true);
  await vi.advanceTimersByTimeAsync(10);
  await next;
  expect(isInHurry()).toBe(false);
});
