import { Range } from '../base/Range.ts';
import { GrownRows } from '../belongings/cellChange.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { lateFormula } from '../tables/growTable.ts';
import type { Workbook } from '../workbook/Workbook.ts';

/** Where cells are after changes of others; null where they are gone. */
export type PlaceOf = (sheet: Worksheet, range: Range) => Range | null;

interface WatchedTables {
  /** A formula that is typed into a cell takes in the rows that tables have got since, as those do that are in cells already. */
  grow(typed: string, place: { sheet: Worksheet; cell: Range }, placeOf: PlaceOf): string;
}

/** The formula that somebody has typed, without the signs of his language; nothing for what is none yet. */
function storedOf(typed: string): string {
  const stored = formulaEngine.read?.(typed.slice(1));
  return typeof stored === 'string' ? stored : '';
}

/** Remembers how long tables are before others change them. */
export function watchTables(workbook: Workbook): WatchedTables {
  const known = workbook.aWorksheets.flatMap((sheet) =>
    sheet.TableParts.flatMap((table) => {
      const rows = table.getRangeWithoutHeaderFooter();
      return rows && table.Ref ? { sheet, table, list: new Range(rows.c1, table.Ref.r1, rows.c2, rows.r2) } : [];
    }),
  );
  return {
    grow(typed, { sheet: own, cell }, placeOf) {
      const { r1: row, c1: col } = placeOf(own, cell) ?? cell;
      return known.reduce((text, { sheet, table, list }) => {
        const before = placeOf(sheet, list);
        const rows = sheet.getTableByName(table.DisplayName)?.getRangeWithoutHeaderFooter();
        if (!before || !rows || rows.r2 <= before.r2) return text;
        return lateFormula(new GrownRows(sheet, before, rows.r1, rows.r2), text, own, row, col, storedOf);
      }, typed);
    },
  };
}
