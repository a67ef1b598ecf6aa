import { expect, test } from 'vitest';
import { CParagraphContentWithContentBase } from './CParagraphContentWithContentBase.ts';

class Item extends CParagraphContentWithContentBase {
  readonly Type = 0;
  readonly Content = [];
  protected readonly emptyEnd = 0;
  override Copy(): null {
    return null;
  }
  open(line: number, range: number, end: number): number {
    const start = this.protected_AddRange(line, range);
    this.protected_FillRange(line, range, start, end);
    return start;
  }
}

test('the part of an item in each line and range is kept in one array', () => {
  const item = new Item();
  expect([item.open(0, 0, 3), item.open(1, 0, 5), item.open(1, 1, 7)]).toEqual([0, 3, 5]);
  expect(item.Lines).toEqual([2, 0, 2, 0, 3, 3, 5, 5, 7]);
  item.StartLine = 4;
  item.StartRange = 1;
  expect([item.getRangePos(4, 1), item.getRangePos(5, 1), item.getRangePos(6, 0)]).toEqual([
    [0, 3],
    [5, 7],
    [0, 0],
  ]);

  // A range laid out again takes what came after it away.
  expect(item.open(1, 0, 6)).toBe(3);
  expect(item.Lines).toEqual([2, 0, 2, 0, 3, 3, 6]);
  expect(item.open(0, 1, 4)).toBe(3);
  expect(item.Lines).toEqual([1, 0, 0, 3, 3, 4]);
  expect(item.open(0, 0, 2)).toBe(0);
  expect(item.Lines).toEqual([1, 0, 0, 2]);
});
