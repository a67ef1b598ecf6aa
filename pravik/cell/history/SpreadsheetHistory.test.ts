import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { dumpSheet, makeWorkbook } from '../testing.ts';

it('keeps what can be redone until something changes', () => {
  const { ws, history } = makeWorkbook();
  const cell = ws.getRange2('A1')!;
  for (const text of ['1', '2']) {
    history.Create_NewPoint();
    cell.setValue(text);
  }
  history.Undo();
  history.Create_NewPoint();
  cell.setValue('1');
  expect([history.Is_LastPointEmpty(), history.Can_Redo()]).toEqual([true, true]);
  // What isn't set looks like what is off.
  history.Create_NewPoint();
  cell.setBold(false);
  ws.getRange2('B1:B1048576')!.setWrap(false);
  expect(history.Can_Redo()).toBe(true);
  history.Redo();
  expect(dumpSheet(ws)).toEqual(['A1 2']);
  history.Undo();
  history.Create_NewPoint();
  cell.setValue('3');
  expect(history.Can_Redo()).toBe(false);
  history.Undo();
  expect(dumpSheet(ws)).toEqual(['A1 1']);
});

it('records what changes within a transaction that nobody began a step for, and piles up nothing for nobody', () => {
  const { ws, history } = makeWorkbook();
  history.StartTransaction();
  ws.getRange2('A1')!.setValue('1');
  history.EndTransaction();
  history.Undo();
  expect(dumpSheet(ws)).toEqual(['A1 ']);
  expect([history.GetSerializeArray(), history.BinaryWriter.GetCurPosition()]).toEqual([[], 0]);
});

it('makes one step of a group, or takes it back without a trace', () => {
  const { ws, history } = makeWorkbook();
  const set = (text: string): void => {
    history.Create_NewPoint();
    ws.getRange2('A1')!.setValue(text);
  };
  set('1');
  history.startGroupPoints();
  set('2');
  set('3');
  history.cancelGroupPoints();
  expect([dumpSheet(ws), history.Can_Redo()]).toEqual([['A1 1'], false]);
  history.startGroupPoints();
  set('4');
  set('5');
  history.endGroupPoints();
  history.Undo();
  expect(dumpSheet(ws)).toEqual(['A1 1']);
  history.Redo();
  expect(dumpSheet(ws)).toEqual(['A1 5']);
});
