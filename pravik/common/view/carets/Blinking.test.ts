/*
 * Runs a caret on a plain object with fake timers and stubbed globals, so that focus and
 * visibility can change between blinks.
 */
import { expect, test, vi } from 'vitest';
import { Blinking } from './Blinking.ts';

test('a caret blinks only while somebody sees it and types', () => {
  vi.useFakeTimers();
  const page = { hasFocus: () => true };
  const view = new EventTarget();
  vi.stubGlobal('document', page);
  vi.stubGlobal('window', view);
  const element = { isConnected: true, hidden: false, style: { opacity: '' } };
  const next = (): string => {
    vi.advanceTimersByTime(530);
    return element.style.opacity;
  };
  new Blinking(element as unknown as HTMLElement).restart();
  expect([element.style.opacity, next(), next(), next()]).toEqual(['1', '0', '1', '0']);
  page.hasFocus = () => false;
  // Without focus the due blink shows the caret and sets no timer; only the focus event starts it
  // again, from '1'.
  expect([next(), vi.getTimerCount()]).toEqual(['1', 0]);
  page.hasFocus = () => true;
  view.dispatchEvent(new Event('focus'));
  expect(next()).toBe('0');
  element.hidden = true;
  next();
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
