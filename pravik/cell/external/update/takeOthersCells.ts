import type { UndoRedoData_CellValueData } from '../../history/UndoRedoData.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { Workbook } from '../../workbook/Workbook.ts';

interface Content {
  readonly row: number;
  readonly column: number;
  readonly text: string;
  readonly data: UndoRedoData_CellValueData;
}

function contentsOf(ws: Worksheet | null): Map<string, Content> {
  const cells = new Map<string, Content>();
  ws?._forEachCell((cell) => {
    const text = cell.getValueForEdit();
    if (text) cells.set(cell.getName(), { row: cell.nRow, column: cell.nCol, text, data: cell.getValueData() });
  });
  return cells;
}

/**
 * Two have changed the same workbook at once. What others have made of its cells since `before` comes into `workbook` where it
 * was left as it was. Answers what has been changed in both: it stays.
 */
export function takeOthersCells(workbook: Workbook, before: Workbook, now: Workbook): string[] {
  const kept: string[] = [];
  for (const ws of now.aWorksheets) {
    const name = ws.getName();
    const [old, other] = [contentsOf(before.getWorksheetByName(name)), contentsOf(ws)];
    const changed = [...new Set([...old.keys(), ...other.keys()])].filter(
      (cell) => old.get(cell)?.text !== other.get(cell)?.text,
    );
    const own = workbook.getWorksheetByName(name);
    if (!own && changed.length) kept.push(name);
    for (const cell of own ? changed : []) {
      const { row, column } = (other.get(cell) ?? old.get(cell))!;
      const range = own!.getCell3(row, column);
      const text = range.getValueForEdit();
      const wanted = other.get(cell);
      if (text === (wanted?.text ?? '')) continue;
      if (text !== (old.get(cell)?.text ?? '')) kept.push(`${name}!${cell}`);
      else if (wanted) range.setValueData(wanted.data);
      else range.cleanText();
    }
  }
  return kept;
}
