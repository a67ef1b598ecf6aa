import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { group, List } from '../binary/List.ts';
import { array, Record } from '../binary/Record.ts';
import { unsigned } from '../xml/scalars.ts';

const entry = new Record([
  [0, 'layout', unsigned],
  [1, 'notes', unsigned],
  [2, 'id', unsigned],
  [3, 'link', unsigned],
]);

/**
 * To each slide the places of its layout and its notes page, the number by which sections know it, and the place that it had
 * when the file was opened: links know it by that.
 */
export const slideInfo = new Record(null, [array(0, new List(items, [group('slide', 0, entry)], true))]);
