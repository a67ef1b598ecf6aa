import { gc_nMaxCol } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import { UndoRedoData_CellValueData } from '../history/UndoRedoData.ts';
import { CCellValue } from '../sheet/cells/CCellValue.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';

// Pictures in cells and linked data stand in the file: cells only have their numbers.

/** Whether such a number means the same in another workbook: its own cells on the clipboard come back. */
export const haveSameValues = (one: Workbook, other: Workbook): boolean =>
  one === other || one.copiedFrom === other || other.copiedFrom === one;

/** What a cell of a workbook gets that has the value of another one. */
export function copiedValue(cell: Cell, target: Workbook): UndoRedoData_CellValueData {
  const vm = haveSameValues(cell.ws.workbook, target) ? cell.getValueData().vm : null;
  return new UndoRedoData_CellValueData(null, new CCellValue(cell), null, null, null, vm);
}

/** What a sheet says of the cells in a place, or of all others. */
export function metadataIn(
  { cellMetadata }: Worksheet,
  place: Range,
  areOthers = false,
): NonNullable<Worksheet['cellMetadata']> {
  const isMeant = (cell: number): boolean =>
    place.contains(cell % gc_nMaxCol, Math.floor(cell / gc_nMaxCol)) !== areOthers;
  return new Map([...(cellMetadata ?? [])].filter(([cell]) => isMeant(cell)));
}
