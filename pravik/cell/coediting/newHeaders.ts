import { Range } from '../base/Range.ts';
import type { Belongings } from '../belongings/followers.ts';
import { isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_CellSimpleData, UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { type Change, changesOf, isBelongings, isOfValue } from './changes.ts';

// A new table writes its columns' names into its headers. That follows from the table: it is nobody's text, and in the way of
// none.

/** Goes through the changes of one step. */
export class NewHeaders {
  private readonly rows: { readonly sheetId: string | null; readonly range: Range }[] = [];

  /** Whether a change only writes the name of a column that the same step has made. */
  has(change: Change): boolean {
    const { nSheetId: sheetId, oData } = change;
    if (isBelongings(change) && oData instanceof UndoRedoData_FromTo) {
      const { from, to } = oData as UndoRedoData_FromTo<Belongings>;
      const known = new Set(from.tables.map(({ DisplayName }) => DisplayName));
      for (const table of to.tables) {
        const { Ref, DisplayName } = table;
        if (!Ref || known.has(DisplayName) || !table.isHeaderRow()) continue;
        this.rows.push({ sheetId, range: new Range(Ref.c1, Ref.r1, Ref.c2, Ref.r1) });
      }
      return false;
    }
    if (!this.rows.length || !(oData instanceof UndoRedoData_CellSimpleData) || !isOfValue(change)) return false;
    return this.rows.some((row) => row.sheetId === sheetId && row.range.contains(oData.nCol, oData.nRow));
  }
}

export function headingsIn(items: readonly SpreadsheetHistoryItem[]): ReadonlySet<SpreadsheetHistoryItem> {
  const headers = new NewHeaders();
  return new Set(items.filter((item) => isTold(item) && changesOf(item).some((change) => headers.has(change))));
}
