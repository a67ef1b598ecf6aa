import { expect, test } from 'vitest';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { dumpSheet, makeWorkbook } from '../testing.ts';
import { copyBlock, readBlock } from './CopiedBlock.ts';
import { type PastedParts, pasteBlock, pastedParts, placeOfPaste } from './pasteBlock.ts';

startCalculation();

const cells = { A1: '1', B1: '=A1*2', A2: 'text', B2: '=SUM(A1:B1)' };

function start(): { ws: Worksheet; other: Worksheet; undo(): void } {
  const { workbook, ws, history } = makeWorkbook(cells);
  const other = workbook.createWorksheet(null, 'Other');
  other.getRange2('A1')!.setValue('100');
  ws.getRange2('C1')!.setValue('=$A$1+Other!$A$1');
  ws.getRange2('A2:B2')!.setBold(true);
  ws.getRange2('A3:B3')!.merge();
  return { ws, other, undo: () => history.Undo() };
}

const paste = (ws: Worksheet, to: string, parts: PastedParts, isForeign = false): string[] => {
  const copied = copyBlock(ws, new Range(0, 0, 2, 2));
  const block = isForeign ? readBlock(copied.write())! : copied;
  const selected = ws.getRange2(to)!.bbox;
  const place = placeOfPaste(block, selected, parts);
  ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, parts));
  return dumpSheet(ws).filter((line) => /^(merged )?[E-Z]/.test(line));
};

test.each([false, true])(
  'cells come with their formulas, formats and merged places (from elsewhere: %s)',
  (isForeign) => {
    const { ws, undo } = start();
    const before = dumpSheet(ws);
    expect(paste(ws, 'E5', pastedParts.everything, isForeign)).toEqual([
      'E5 1',
      'F5 2 =E5*2',
      'G5 101 =$A$1+Other!$A$1',
      'E6 text bold',
      'F6 3 =SUM(E5:F5) bold',
      'merged E7:F7',
    ]);
    undo();
    expect(dumpSheet(ws)).toEqual(before);
  },
);

test('parts of cells', () => {
  const pasted = (parts: PastedParts): string[] => paste(start().ws, 'E5', parts);
  expect(pasted(pastedParts.values)).toEqual(['E5 1', 'F5 2', 'G5 101', 'E6 text', 'F6 3']);
  expect(pasted(pastedParts.formulas).slice(1, 2)).toEqual(['F5 2 =E5*2']);
  expect(pasted(pastedParts.formats).filter((line) => line.includes('bold'))).toEqual(['E6  bold', 'F6  bold']);
  expect(pasted(pastedParts.transposed)).toEqual([
    'E5 1',
    'F5 text bold',
    'E6 2 =E5*2',
    'F6 3 =SUM(E5:E6) bold',
    'E7 101 =$A$1+Other!$A$1',
  ]);
});

test('a workbook without the sheet that a formula names gets the value', () => {
  const { ws } = start();
  const payload = copyBlock(ws, new Range(0, 0, 2, 0)).write();
  const { ws: target } = makeWorkbook();
  const block = readBlock(payload)!;
  pasteBlock(
    block,
    target,
    placeOfPaste(block, target.getRange2('B2')!.bbox, pastedParts.everything),
    pastedParts.everything,
  );
  expect(dumpSheet(target)).toEqual(['B2 1', 'C2 2 =B2*2', 'D2 101']);
});

test('dates stay the same days in a workbook that counts from another year', () => {
  const { workbook, ws } = makeWorkbook({ A1: '=DATE(2020,5,17)', A2: '1000' });
  ws.getRange2('A1')!.setNumFormat('yyyy-mm-dd');
  const payload = copyBlock(ws, new Range(0, 0, 0, 1)).write();
  workbook.setDate1904(true);
  const shown = dumpSheet(readBlock(payload)!.sheet);
  workbook.setDate1904(false);
  expect(shown).toEqual(['A1 2020-05-17 =DATE(2020,5,17) yyyy-mm-dd', 'A2 1000']);
});
