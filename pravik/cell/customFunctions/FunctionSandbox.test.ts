/*
 * Drives the sandbox against a faked document whose frames hand the message port straight to the
 * test, so no browser or worker is needed. Only the timeout functions are faked, so port messages
 * still arrive by themselves.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { lifeSign } from '../../common/base/signOfLife.ts';
import { FunctionSandbox } from './FunctionSandbox.ts';
import type { SandboxQuestion } from './sandboxMessages.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a function whose worker the browser has lost is worked out by the next one; an endless one is given up', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  let frames = 0;
  const connect = (_message: null, _target: string, [port]: [MessagePort]): void => {
    // The first frame never sends a sign of life, so its timeout counts as a lost worker and
    // DOUBLE is asked again in a second frame.
    if (frames === 1) return;
    port.onmessage = ({ data }: MessageEvent<SandboxQuestion>) => {
      if ('name' in data && data.name === 'DOUBLE') port.postMessage({ id: data.id, value: 4 });
    };
    port.postMessage(lifeSign);
  };
  const createElement = (): object => {
    frames++;
    // The listener must run after start() has stored the frame, because connect() ignores one that
    // isn't current.
    const addEventListener = (_type: string, listener: () => void): void => queueMicrotask(listener);
    return { contentWindow: { postMessage: connect }, addEventListener, setAttribute() {}, remove() {} };
  };
  vi.stubGlobal('document', { createElement, body: { append() {} } });
  vi.stubGlobal('location', { href: 'http://pages/' });
  const sandbox = new FunctionSandbox();
  const double = sandbox.call('DOUBLE', [2]);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await double).toMatchObject({ value: 4 });
  const endless = sandbox.call('ENDLESS', []);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await endless).toMatchObject({ hasFailed: true });
  expect(frames).toBe(2);
  sandbox.end();
});
