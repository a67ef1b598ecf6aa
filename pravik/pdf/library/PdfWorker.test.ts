/*
 * Runs PdfWorker against a fake worker that swallows one request, and lets faked time pass its
 * limit. The lost request must fail alone, while a second worker repeats the opening and the field
 * change before it answers what still waited.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { lifeSign } from '../../common/base/signOfLife.ts';
import { PdfWorker } from './PdfWorker.ts';
import type { PdfRequest } from './worker.ts';

/** Answers with what it was asked, but never comes back from page 13. */
class FakeWorker extends EventTarget {
  static readonly all: FakeWorker[] = [];
  readonly asked: string[] = [];
  constructor() {
    super();
    FakeWorker.all.push(this);
    // Sent in a microtask, since nobody can listen before the constructor returns.
    queueMicrotask(() => this.dispatchEvent(new MessageEvent('message', { data: lifeSign })));
  }
  postMessage({ id, method, parameters }: PdfRequest): void {
    this.asked.push(`${method} ${parameters.slice(0, 3).join()}`);
    if (parameters[1] === 13) return;
    queueMicrotask(() => this.dispatchEvent(new MessageEvent('message', { data: { id, result: parameters[1] } })));
  }
  terminate(): void {}
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('Worker', FakeWorker);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a page that keeps the library busy for ever costs itself alone', async () => {
  const library = new PdfWorker(async () => Uint8Array.of(1));
  const state = { value: 'v', shown: 'v', alignment: 0, flags: 0 };
  await library.ask('open', [0, Uint8Array.of(1)]);
  await library.ask('setField', [0, 2, 5, state]);
  const stuck = library.ask('text', [0, 13]);
  const next = library.ask('text', [0, 4]);
  // Attached before time moves on, so that the rejection finds a handler.
  const refusal = expect(stuck).rejects.toThrow('damaged');
  // A text request may take 30,000 ms, so this passes its limit.
  await vi.advanceTimersByTimeAsync(60_000);
  await refusal;
  expect(await next).toBe(4);
  // The second opening has its bytes from the callback.
  expect(FakeWorker.all.map(({ asked }) => asked)).toEqual([
    ['open 0,1', 'setField 0,2,5', 'text 0,13'],
    ['open 0,1', 'setField 0,2,5', 'text 0,4'],
  ]);
});
