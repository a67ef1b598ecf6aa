/*
 * Checks what can be undone and redone after steps are begun, filled, dropped and grouped. The
 * tests change cells of a small workbook through its ranges, then compare the sheet's contents
 * with what the history still offers. Most of them rest on one rule: a new step cuts off what can
 * be redone only when it records its first item, so a command that changes nothing must record
 * nothing.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { clearRules } from '../rules/editRules.ts';
import type { WorksheetRange } from '../sheet/ranges/WorksheetRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { Border, BorderProp } from '../styles/Border.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { Fill } from '../styles/Fill.ts';
import { dumpSheet, makeWorkbook } from '../testing/workbooks.ts';

it('keeps what can be redone until something changes', () => {
  const { ws, history } = makeWorkbook();
  const cell = ws.getRange2('A1')!;
  for (const text of ['1', '2']) {
    history.Create_NewPoint();
    cell.setValue(text);
  }
  history.Undo();
  history.Create_NewPoint();
  // A1 holds 1 again after the undo, so this records no item: the begun step stays empty and the
  // step with 2 can still be redone.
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
  // A real change: its first item puts the step in place of the one with 2, which is gone for
  // good.
  cell.setValue('3');
  expect(history.Can_Redo()).toBe(false);
  history.Undo();
  expect(dumpSheet(ws)).toEqual(['A1 1']);
});

const lines = Object.assign(new Border(), { l: new BorderProp() });
it.each<[string, (range: WorksheetRange, ws: Worksheet) => void]>([
  ['a usual number', (range) => range.setNumFormat('General')],
  ['no fill', (range) => range.setFill(new Fill())],
  ['no lines', (range) => range.setBorder(lines)],
  ['the usual size', (range) => range.setFontsize(11)],
  ['the usual colour', (range) => range.setFontcolor(g_oDefaultFormat.Font.c)],
  ['the usual style', (range) => range.setCellStyle('Normal')],
  ['locked cells', (range) => range.setLocked(true)],
  ['shown formulas', (range) => range.setHiddenFormulas(false)],
  ['no rules', (range, ws) => clearRules(ws, [range.bbox])],
  ['shown columns', (_, ws) => ws.setColHidden(false, 0, 2)],
  ['shown rows', (_, ws) => ws.setRowHidden(false, 0, 2)],
  ['the same name', (_, ws) => ws.setName(ws.getName())],
  ['no colour', (_, ws) => ws.setTabColor(null)],
])('keeps what can be redone where a command changes nothing: %s', (_, command) => {
  const { ws, history } = makeWorkbook({ A1: '1' });
  history.Create_NewPoint();
  // Bold on C3, once undone, is the only step to redo. A single item recorded by a command would
  // drop it and make undo possible.
  ws.getRange2('C3')!.setBold(true);
  history.Undo();
  // A filled cell, empty cells and a whole column, as each may be handled differently.
  for (const name of ['A1', 'B2:C2', 'A1:A1048576']) command(ws.getRange2(name)!, ws);
  expect([history.Can_Undo(), history.Can_Redo()]).toEqual([false, true]);
});

it('can still redo what could be redone before a step that came to nothing', () => {
  const { ws, history } = makeWorkbook({ A1: '1' });
  const type = (text: string): void => {
    history.Create_NewPoint();
    ws.getRange2('A1')!.setValue(text);
  };
  type('2');
  history.Undo();
  // Recording 3 removes the step with 2 from the list but sets it aside, and DropStep puts it back
  // behind the current place.
  type('3');
  history.DropStep();
  expect([dumpSheet(ws), history.Can_Undo(), history.Can_Redo()]).toEqual([['A1 1'], false, true]);
  history.Redo();
  expect(dumpSheet(ws)).toEqual(['A1 2']);
});

it('takes away what the usual font of a workbook has', () => {
  const { workbook, ws, history } = makeWorkbook({ A1: '1' });
  const usual = new CellXfs();
  usual.font = Object.assign(g_oDefaultFormat.Font.clone(), { b: true });
  workbook.oStyleManager.init(usual, null, null, null, null, usual);
  history.Create_NewPoint();
  // Here the usual font is bold, so false differs from it and has to be recorded, unlike in a
  // workbook whose usual font is plain.
  ws.getRange2('A1')!.setBold(false);
  expect([ws.getCellFormat(0, 0)?.font?.b, history.Can_Undo()]).toEqual([false, true]);
});

it('records what changes within a transaction that nobody began a step for, and piles up nothing for nobody', () => {
  const { ws, history } = makeWorkbook();
  history.StartTransaction();
  // No step was begun, so the first item recorded begins one by itself.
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
  // Both steps since the start of the group are taken back, 3 before 2, and can't be redone.
  history.cancelGroupPoints();
  expect([dumpSheet(ws), history.Can_Redo()]).toEqual([['A1 1'], false]);
  history.startGroupPoints();
  set('4');
  set('5');
  // The items of the step with 5 join those of the step with 4, so one undo leads from 5 to 1.
  history.endGroupPoints();
  history.Undo();
  expect(dumpSheet(ws)).toEqual(['A1 1']);
  history.Redo();
  expect(dumpSheet(ws)).toEqual(['A1 5']);
});
