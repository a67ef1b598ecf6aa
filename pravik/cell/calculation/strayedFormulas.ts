import type { Range } from '../base/Range.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// Other sheets carry on what a list says of somebody, such as the hours left from last month: =January!D5 beside the same name.

/** So many formulas beside names are followed, and so many columns searched for these. */
const [mostFormulas, mostColumns] = [2000, 30];

function typedWords(ws: Worksheet, row: number, first: number, last: number): Set<string> {
  const words = new Set<string>();
  ws.getRange3(row, first, row, Math.min(last, first + mostColumns - 1))._foreachNoEmpty((cell) => {
    const word = cell.isFormula() ? '' : cell.getValue();
    // Letters and short marks are the same for many.
    if (word.length > 3 && Number.isNaN(Number(word))) words.add(word);
  });
  return words;
}

/** Changes the order of some cells. Answers the formulas of other sheets that stand beside a name whose row they read no more. */
export function formulasStrayed(sheet: Worksheet, sorted: Range, change: () => void): Reading[] {
  const namesIn = (row: number): Set<string> => typedWords(sheet, row, sorted.c1, sorted.c2);
  const title = sheet.getName().replaceAll("'", "''");
  const read: (Reading & { from: number; names: string[] })[] = [];
  for (const ws of sheet.workbook.aWorksheets)
    if (ws !== sheet)
      ws.forEachFormula((_formula, cell) => {
        const text = cell.getFormula();
        if (read.length === mostFormulas || !text.includes(title) || text.includes(':')) return;
        const { nRow, nCol } = cell;
        const [source, ...others] = formulaEngine.readingsOf?.(text, ws, nRow, nCol) ?? [];
        // Who reads a table or a named column reads all of its rows, in whatever order.
        if (others.length > 0 || source?.ws !== sheet || !source.range.isOneCell()) return;
        if (!sorted.containsRange(source.range)) return;
        const own = typedWords(ws, nRow, 0, nCol);
        const from = source.range.r1;
        const names = [...namesIn(from)].filter((name) => own.has(name));
        if (names.length > 0) read.push({ ws, range: cell.getRange(), from, names });
      });
  // What all rows have in common names none.
  const counts = new Map<string, number>();
  for (const name of read.flatMap(({ names }) => names)) counts.set(name, (counts.get(name) ?? 0) + 1);
  change();
  return read
    .filter(({ from, names }) => {
      const rarest = names.reduce((one, other) => (counts.get(other)! < counts.get(one)! ? other : one));
      return !namesIn(from).has(rarest);
    })
    .map(({ ws, range }) => ({ ws, range }));
}
