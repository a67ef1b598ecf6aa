import { expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { showLikeAbove } from './showLikeAbove.ts';

test.each([
  ['dd/mm/yyyy', '3/1/2026', '01/03/2026'],
  ['mmmm yyyy', '3/1/2026', '3/1/2026'],
  ['dd/mm/yyyy hh:mm', '3/1/2026', '3/1/2026'],
  ['dd/mm/yyyy', '12', '12'],
])('below a day as %s, %s is shown as %s', (format, typed, shown) => {
  const { ws } = makeWorkbook({ A1: '10/27/1988', A2: typed });
  ws.getRange2('A1')!.setNumFormat(format);
  ws._getCell(1, 0, (cell) => {
    showLikeAbove(ws, cell);
    expect(cell.getValue()).toBe(shown);
  });
});
