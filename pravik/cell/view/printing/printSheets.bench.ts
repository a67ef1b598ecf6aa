import { bench } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { CDocumentRenderer } from '../../../common/graphics/print/CDocumentRenderer.ts';
import { CellValueType } from '../../../common/numbers/constants.ts';
import { makeWorkbook } from '../../testing/workbooks.ts';
import { printSheets } from './printSheets.ts';

// 1,000 pages of numbers and short texts: people wait for them.

await useFontPack();
const { workbook, ws } = makeWorkbook();
const words = ['pear', 'apple pie', 'fig', 'a longer text that runs on', 'x'];
for (let row = 0; row < 48_000; row++)
  for (let column = 0; column < 8; column++)
    ws._getCell(row, column, (cell) => {
      const isText = (column + row) % 3 === 0;
      cell.setTypeInternal(isText ? CellValueType.String : CellValueType.Number);
      if (isText) cell.setValueTextInternal(`${words[(row + column) % 5]} ${row % 1000}`);
      else cell.setValueNumberInternal(row * 1.37 + column);
    });

const print = (): void => {
  for (const _ of printSheets(new CDocumentRenderer(), workbook, ''));
};
bench('record 1,000 pages of cells', print, { time: 5000 });
