/*
 * Pins that keptAfter hands back the objects of the current list, not their equals from the
 * change.
 */
import { expect, test } from 'vitest';
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import type { KeptItem } from '../../common/base/records/keptItems.ts';
import { keptAfter } from './keptChanges.ts';

test('a drawing that was read anew stays the same one when another comes beside it', () => {
  const drawing = (byte: number): KeptItem => ({ item: T.Drawings, bytes: Uint8Array.of(byte) });
  const [former, anew, added] = [drawing(1), drawing(1), drawing(2)];
  const kept = keptAfter([former], [former, added], [anew]);
  // indexOf compares objects, not bytes: former in the place of anew would give -1.
  expect(kept.map((one) => [anew, added].indexOf(one))).toEqual([0, 1]);
});
