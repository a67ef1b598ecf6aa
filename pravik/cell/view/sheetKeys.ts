import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import { type SheetAction, sheetShortcuts } from '../../common/shortcuts/sheetShortcuts.ts';
import { isOfInputMethod } from '../../common/view/input/keyboardElements.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { AxisMap } from './AxisMap.ts';
import { arrowStep } from './arrowStep.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** Selects what Home and End lead to: the ends of the row or, with Ctrl, of the sheet. */
function goToEnd(view: WorkbookView, isStart: boolean, isWhole: boolean, isExtending: boolean): void {
  view.listener.makeWaitingChanges();
  const used = view.sheet!.getMinimalRange();
  // Rows and columns that stand still are seen anyway: a sheet begins behind them.
  const first = isWhole && !isExtending ? view.frozen : { row: 0, col: 0 };
  const { columns, rows } = view.metrics!;
  const seen = (axis: AxisMap, start: number, end: number): number =>
    isStart ? axis.seenFrom(start) : axis.seenUpTo(end);
  const row = isWhole ? seen(rows, first.row, used?.r2 ?? 0) : view.activeCell.r1;
  const column = seen(columns, first.col, used?.c2 ?? 0);
  const target = new Range(column, row, column, row);
  view.select(target, isExtending);
  view.reveal(target);
}

/** Actions whose keys people choose. */
const actions: Readonly<Partial<Record<SheetAction, (view: WorkbookView) => void>>> = {
  EditCell: (view) => view.editor.open(),
  ClearContent: (view) => view.editor.clear(),
  SelectColumn: (view) => view.select(view.wholeOf(view.selectedRange, 'columns')),
  SelectRow: (view) => view.select(view.wholeOf(view.selectedRange, 'rows')),
  GoToCell: (view) => view.cellBar.enterName(),
  EditSelectAll: (view) => view.select(new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0)),
  PreviousSheet: (view) => view.showNextSheet(-1),
  NextSheet: (view) => view.showNextSheet(1),
};

/** What a key types. The one beside the digits is for decimals, though French keyboards, say, give it a point. */
export const typedSign = ({ code, key }: KeyboardEvent): string =>
  code === 'NumpadDecimal' && key.length === 1 ? g_oDefaultCultureInfo.NumberDecimalSeparator : key;

/** Keys that are pressed while the sheet has the focus. What they leave, the page may answer. */
export function onSheetKey(view: WorkbookView, event: KeyboardEvent): void {
  if (!view.sheet || isOfInputMethod(event)) return;
  if (view.objectRender.isActive) {
    view.objectRender.pointer.onKeyDown(event);
    return;
  }
  if (view.objectRender.pointer.keyOnTool(event)) {
    event.preventDefault();
    return;
  }
  const { key, shiftKey, altKey } = event;
  const isCommand = event.ctrlKey || event.metaKey;
  const arrow = arrowStep(key, view.metrics);
  const name = sheetShortcuts.getAction(event);
  const action = name && actions[name];
  if (action) action(view);
  else if (arrow) {
    const isWholeColumn = view.selectedRange.r1 === 0 && view.selectedRange.r2 === gc_nMaxRow0;
    if (altKey && shiftKey && arrow[1] !== 0) view.groupTracks(!isWholeColumn, key === 'ArrowLeft');
    else if (altKey && key === 'ArrowDown') view.filterButtons.open() || view.entryHelp.open();
    else if (isCommand) view.jump(...arrow, shiftKey);
    else view.move(...arrow, shiftKey);
  } else if (key === 'Tab') view.step(0, shiftKey ? -1 : 1);
  else if (key === 'Enter') view.step(shiftKey ? -1 : 1, 0);
  else if ((key === 'PageUp' || key === 'PageDown') && !isCommand)
    view.move((key === 'PageUp' ? -1 : 1) * view.rowsInView, 0, shiftKey);
  else if (key === 'Home' || key === 'End') goToEnd(view, key === 'Home', isCommand, shiftKey);
  else if (key === 'Escape') {
    if (!view.objectRender.pointer.putToolAway()) view.movedFrame.showCut(null);
  } else if (key === 'Backspace') view.editor.clear();
  else if (key.length === 1 && !isCommand && !altKey) view.editor.open(typedSign(event));
  else return;
  event.preventDefault();
}
