/*
 * Checks that HTML gives the name of a copy only where no words come before it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { findNamedCopy } from './giveCopy.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['<meta charset="utf-8"><img alt="a > b" class="copiedData;a-1">', 'a-1'],
  ['<html><body>\n<!--StartFragment--><ul><li class="copiedData;a-1">x</li></ul>', 'a-1'],
  ['<p>Dear Ann,</p><p class="copiedData;a-1">x</p>', ''],
])('only what begins with a copy is that copy: %s', (html, found) => {
  // The stub answers the name itself, so the result shows what was read.
  vi.stubGlobal('window', { parent: { APP: { findCopy: (name: string) => name } } });
  expect(findNamedCopy(html)).toBe(found);
});
