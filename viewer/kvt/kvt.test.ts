/*
 * Tests how Kvt watches, ends and replaces its worker. Fake workers collect in FakeWorker.all in
 * the order they were started, and fake timers drive the one-second watch, so long silences take
 * no real time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ConverterLost, Kvt } from './kvt.ts';
import type { KvtMessage } from './protocol.ts';

/** Answers everything but conversions, which a test answers itself. */
class FakeWorker extends EventTarget {
  static readonly all: FakeWorker[] = [];
  conversion = 0;
  terminate = vi.fn();
  constructor() {
    super();
    FakeWorker.all.push(this);
  }
  say(data: object): void {
    this.dispatchEvent(new MessageEvent('message', { data }));
  }
  postMessage({ id, type }: KvtMessage & { id: number }): void {
    // Kvt registers its waiter only after posting, so an answer must not come synchronously; a
    // microtask is late enough.
    if (type === 'convert') this.conversion = id;
    else queueMicrotask(() => this.say({ id, ok: true }));
  }
}

let kvt: Kvt;
const onLost = vi.fn();
const convert = (signal?: AbortSignal) =>
  kvt.convert({ name: 'a.docx', data: new Uint8Array(), to: 'b.txt', ...(signal && { signal }) });

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', { hardwareConcurrency: 1 });
  FakeWorker.all.length = 0;
  onLost.mockClear();
  kvt = new Kvt(() => new FakeWorker() as unknown as Worker, '', { onState() {}, onLost });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a worker that shows no sign of life is replaced; one that shows some may take its time', async () => {
  const slow = convert();
  // Lets the reply to init and the promises behind it run, so that the conversion is posted and
  // its id known.
  await vi.advanceTimersByTimeAsync(0);
  const [first] = FakeWorker.all;
  // Ten rounds of 10 s make 100 s in all, but each stays below the limit of 15 s, and each sign
  // sets the count back to 0.
  for (let sign = 0; sign < 10; sign++) {
    await vi.advanceTimersByTimeAsync(10_000);
    first!.say({ isAlive: true });
  }
  first!.say({ id: first!.conversion, ok: true, exitCode: 0 });
  await expect(slow).resolves.toMatchObject({ exitCode: 0 });
  // Without work there is nothing to say.
  await vi.advanceTimersByTimeAsync(100_000);
  expect(onLost).not.toHaveBeenCalled();

  // The expectation is attached before time moves on, so that the rejection finds a handler.
  const stuck = expect(convert()).rejects.toThrow(ConverterLost);
  await vi.advanceTimersByTimeAsync(30_000);
  await stuck;
  expect(first!.terminate).toHaveBeenCalledOnce();
  const next = convert();
  await vi.advanceTimersByTimeAsync(0);
  // Losing a worker that had started starts the next at once, so it stands at index 1.
  const second = FakeWorker.all[1]!;
  second.say({ id: second.conversion, ok: true, exitCode: 0 });
  await expect(next).resolves.toMatchObject({ exitCode: 0 });
});

test('whoever asked for a conversion can end it, and the worker with it', async () => {
  const work = new AbortController();
  const ended = expect(convert(work.signal)).rejects.toThrow('superseded');
  await vi.advanceTimersByTimeAsync(0);
  work.abort(new Error('superseded'));
  await ended;
  expect(FakeWorker.all[0]!.terminate).toHaveBeenCalledOnce();
  await expect(convert(work.signal)).rejects.toThrow('superseded');
  // The ended worker and its replacement; the second call is refused before anything is posted to
  // that one.
  expect(FakeWorker.all).toHaveLength(2);
});
