/*
 * Presses keys on a sheet with hidden rows and columns and checks which cell is selected
 * afterwards. The real key handler and selection methods run, on a view that has only the few
 * members they need.
 */
import { expect, test } from 'vitest';
import { makeWorkbook } from '../testing/workbooks.ts';
import { SheetMetrics } from './SheetMetrics.ts';
import { onSheetKey } from './sheetKeys.ts';
import { WorkbookView } from './WorkbookView.ts';

test.each([
  ['ArrowLeft', 'B3', 'B3'],
  ['ArrowUp', 'C2', 'C2'],
  ['PageUp', 'C5', 'C2'],
  ['Home', 'C3', 'B3'],
  ['Control+Home', 'C3', 'B2'],
  ['Shift+ArrowLeft', 'B3', 'B3'],
  ['ArrowDown', 'B3', 'B5'],
  ['ArrowUp', 'B5', 'B3'],
  ['ArrowDown', 'B6', 'B6'],
  ['PageDown', 'B3', 'B6'],
  ['Enter', 'B6', 'B6'],
  ['Control+End', 'B2', 'C6'],
])('%s leads from %s to %s, and to no hidden cell', (keys, from, to) => {
  // The content in D9 stretches the used range to a hidden row and column, so Control+End has to
  // come back to C6.
  const { ws } = makeWorkbook({ D9: 'x' });
  ws.getAllRow().setHidden(true);
  // Indexes start at 0: rows 2, 3, 5 and 6 are shown, and of the first four columns, B and C.
  ws.setRowHidden(false, 1, 2);
  ws.setRowHidden(false, 4, 5);
  ws.setColHidden(true, 0, 0);
  ws.setColHidden(true, 3, 3);
  const own = {
    metrics: new SheetMetrics(ws),
    objectRender: { isActive: false, pointer: { keyOnTool: () => false } },
    listener: { makeWaitingChanges() {} },
    rowsInView: 20,
    lineStart: null,
    onSelection() {},
    reveal() {},
    revealEnd() {},
  };
  // Own properties shadow those of the prototype, and no constructor runs.
  const view = Object.create(WorkbookView.prototype, Object.getOwnPropertyDescriptors(own)) as WorkbookView;
  view.select(ws.getRange2(from)!.bbox);
  const [key, ...held] = keys.split('+').reverse();
  const pressed = { key, ctrlKey: held.includes('Control'), shiftKey: held.includes('Shift'), preventDefault() {} };
  onSheetKey(view, pressed as KeyboardEvent);
  expect(view.selectedRange.getName()).toBe(to);
});
