/*
 * Checks how values are written as literals, and the image header of each preset texture.
 */
import { expect, test } from 'vitest';
import { fGetAttributeString } from './fGetAttributeString.ts';
import { g_oUserTexturePresets } from './g_oUserTexturePresets.ts';

test('values become literals', () => {
  // The text 007 parses to 7, which reads differently, so it keeps its quotes.
  expect(['12', '007', '12a', '', 1.5, true, [1, 'a', [2]]].map(fGetAttributeString)).toEqual([
    '12',
    '"007"',
    '"12a"',
    '""',
    '1.5',
    'true',
    '[1, "a", [2]]',
  ]);
});

test('textures are pictures of 50 by 50 pixels', () => {
  // An empty list would pass the loop below without a single check.
  expect(g_oUserTexturePresets).not.toHaveLength(0);
  for (const texture of g_oUserTexturePresets) {
    const [, data] = texture.split('data:image/png;base64,');
    // In a PNG, width and height start at byte 16.
    const header = Buffer.from(data!, 'base64').subarray(16, 29);
    expect([...header]).toEqual([0, 0, 0, 50, 0, 0, 0, 50, 8, 2, 0, 0, 0]);
  }
});
