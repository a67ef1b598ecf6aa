/*
 * Plays the browser to SureWorker: the fake workers record what they are told, and the tests
 * decide which one speaks or fails. Time is faked too, so the pauses between starts pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SureWorker } from './SureWorker.ts';
import { lifeSign } from './signOfLife.ts';

class FakeWorker extends EventTarget {
  readonly got: unknown[] = [];
  readonly postMessage = (message: unknown): void => void this.got.push(message);
  readonly terminate = vi.fn();
  say(data: unknown): void {
    this.dispatchEvent(new MessageEvent('message', { data }));
  }
}

/**
 * In the order of their creation, so that a test can tell the first from its replacement.
 */
let workers: FakeWorker[];
const onMessage = vi.fn();
const onError = vi.fn();
const start = (): SureWorker<string> => {
  const create = (): Worker => {
    const worker = new FakeWorker();
    workers.push(worker);
    return worker as unknown as Worker;
  };
  return new SureWorker(create, onMessage, onError);
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.resetAllMocks();
  workers = [];
});
afterEach(() => void vi.useRealTimers());

test('where the browser loses a worker, another one gets all that it was told, and the one that comes first stays', () => {
  const worker = start();
  worker.postMessage('begin');
  worker.postMessage('file', [new ArrayBuffer(1)]);
  worker.postMessage('go on');
  // The second worker starts after 5 seconds and a third would after 15, so 10 seconds give two.
  vi.advanceTimersByTime(10_000);
  const [lost, second] = workers as [FakeWorker, FakeWorker];
  // A file can be given away only once.
  expect([lost.got, second.got]).toEqual([['begin'], ['begin']]);
  second.say(lifeSign);
  expect(second.got).toEqual(['begin', 'file', 'go on']);
  // Whoever was not chosen is not heard any more.
  lost.say('late');
  second.say('done');
  expect(onMessage.mock.calls).toEqual([['done']]);
  expect(lost.terminate).toHaveBeenCalled();
  // The choice has cleared the timer, or more workers would have come by now.
  vi.advanceTimersByTime(600_000);
  expect(workers).toHaveLength(2);
  worker.terminate();
  expect(second.terminate).toHaveBeenCalled();
});

test('a worker that could not be loaded is tried once more, and then given up', () => {
  start().postMessage('begin');
  workers[0]!.dispatchEvent(new Event('error', { cancelable: true }));
  // The first failure is kept from the caller, and the replacement is told the same again.
  expect([workers[1]!.got, onError.mock.calls.length]).toEqual([['begin'], 0]);
  workers[1]!.dispatchEvent(new Event('error', { cancelable: true }));
  vi.advanceTimersByTime(600_000);
  expect([workers.length, onError.mock.calls.length]).toEqual([2, 1]);
});
