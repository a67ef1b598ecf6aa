/*
 * Checks how modifiers change what an arrow key means, by comparing the code and the distance that
 * cursorKeyOf returns for bare events.
 */
import { expect, test } from 'vitest';
import { cursorKeyOf } from './cursorKeys.ts';
import type { EditorKeyEvent } from './types.ts';

const [home, left, up] = [36, 37, 38];

// Command with Left, 37, gives 36 and stays near; with Up, 38, it gives 36 too, but far.
test.each([
  ['Ctrl goes by words', { keyCode: left, ctrlKey: true }, false, { code: left, isFar: true }],
  ['Alt does not', { keyCode: left, altKey: true }, false, { code: left, isFar: false }],
  ['Option does on a Mac', { keyCode: left, altKey: true }, true, { code: left, isFar: true }],
  ['Command goes to the start of the line', { keyCode: left, metaKey: true }, true, { code: home, isFar: false }],
  ['and up to that of the text', { keyCode: up, metaKey: true }, true, { code: home, isFar: true }],
])('%s', (_name, event, isMac, meant) => {
  expect(cursorKeyOf(event as EditorKeyEvent, isMac)).toEqual(meant);
});
