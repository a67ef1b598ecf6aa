import {
  c_oSer_TableColumns,
  c_oSer_TablePart as T,
  TableKind,
} from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { readLong, writeLong, writeText } from '../belongings/itemBytes.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { renameTables } from './columnReferences.ts';
import type { TableColumn, TablePart } from './TablePart.ts';

/** The number by which slicers and views know a table; 0 for new ones. */
export const idOfTable = (table: TablePart): number => {
  const known = keptOf(table).find(({ item }) => item === T.Id);
  return known ? readLong(known.bytes) : 0;
};

/** Data that a column shows is shown in one place. */
function withoutData(column: TableColumn): TableColumn {
  const kept = keptOf(column).filter(({ item }) => item !== c_oSer_TableColumns.XmlColumnPr);
  return kept.length === keptOf(column).length ? column : Object.assign(column.clone(), { kept });
}

/** A table under another name, which its own formulas use, too. */
export function namedTable(table: TablePart, name: string): TablePart {
  const copy = table.clone();
  const own = new Map([[(table.DisplayName ?? '').toLowerCase(), name]]);
  copy.DisplayName = name;
  copy.TableColumns = copy.TableColumns.map((column) => column.withFormulas((text) => renameTables(text, own)));
  copy.kept = [...keptOf(table).filter(({ item }) => item !== T.Name), { item: T.Name, bytes: writeText(name) }];
  return copy;
}

/** A table like another one, with a name and a number that no other of the workbook has: its own name, where that is free. */
export function copyTable(table: TablePart, workbook: Workbook, taken: readonly TablePart[] = []): TablePart {
  const all = [...workbook.aWorksheets.flatMap(({ TableParts }) => TableParts), ...taken];
  const names = new Set(
    [...all.map(({ DisplayName }) => DisplayName), ...workbook.dependencyFormulas.defNames.map(({ Name }) => Name)].map(
      (name) => name?.toLowerCase(),
    ),
  );
  const before = table.DisplayName ?? '';
  let name = before;
  for (let number = 1; !name || names.has(name.toLowerCase()); number++)
    name = (before || translateManager.getValue('Table')).replace(/\d+$/, '') + number;
  const copy = namedTable(table, name);
  copy.TableColumns = copy.TableColumns.map(withoutData);
  if (copy.tableType === TableKind.xml) copy.tableType = null;
  const id = { item: T.Id, bytes: writeLong(Math.max(0, ...all.map(idOfTable)) + 1) };
  if (copy.AutoFilter) copy.AutoFilter.uid = null;
  copy.kept = [...keptOf(copy).filter(({ item }) => item !== T.Id), id];
  return copy;
}
