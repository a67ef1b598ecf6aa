/*
 * Checks with fake timers and a stubbed fetch that silence is measured over all running downloads
 * together, not for each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchBytes } from './fetchBytes.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a file that comes slowly is waited for, and so is one behind it; one of which nothing more comes is not', async () => {
  const streams: ReadableStreamDefaultController<Uint8Array>[] = [];
  const answer = (signal: AbortSignal): Response =>
    new Response(
      new ReadableStream<Uint8Array>({
        start(stream) {
          streams.push(stream);
          // The stub has to break off the body on abort itself, or `dead` would never settle.
          signal.addEventListener('abort', () => stream.error(signal.reason));
        },
      }),
    );
  vi.stubGlobal('fetch', async (_: string, { signal }: { signal: AbortSignal }) => answer(signal));
  const [slow, dead] = [fetchBytes('slow'), fetchBytes('dead')];
  let isDead = false;
  dead.catch(() => {
    isDead = true;
  });
  await vi.advanceTimersByTimeAsync(0);
  for (let part = 0; part < 5; part++) {
    // Eight silent ticks stay under the limit of ten, and each part of `slow` restarts the count
    // for `dead` too, so 40 seconds pass without an abort.
    await vi.advanceTimersByTimeAsync(8000);
    streams[0]!.enqueue(new Uint8Array(3));
  }
  streams[0]!.close();
  expect((await slow).length).toBe(15);
  expect(isDead).toBe(false);
  await vi.advanceTimersByTimeAsync(12_000);
  await expect(dead).rejects.toThrow('no answer');
  expect(vi.getTimerCount()).toBe(0);
});
