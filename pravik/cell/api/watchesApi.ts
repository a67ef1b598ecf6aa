/*
 * Adds, lists, removes and shows watched cells for the spreadsheet API. The list is built anew on
 * each call from what the sheets hold, so its values are those of that moment. Its records go back
 * into removal and showing, which need only their sheet and cell.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { Range } from '../base/Range.ts';
import { nameOfCells } from '../names/definedNames.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { addWatches, removeWatches, watchesOf } from '../watches/cellWatches.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** A watched cell with what it has now. */
export interface CellWatch {
  readonly ws: Worksheet;
  readonly cell: Range;
  readonly place: string;
  readonly value: string;
  readonly formula: string;
}

/** Cells that people keep an eye on while they work elsewhere. */
export const watchesApi = methodsOf<kwe_spreadsheet_api>()({
  kwe_addWatches(): void {
    this.changeSheet((sheet) => {
      for (const range of sheet.selectionRange.ranges) addWatches(sheet, range);
    });
  },
  kwe_getWatches(): CellWatch[] {
    return (this.workbook?.aWorksheets ?? []).flatMap((ws) =>
      watchesOf(ws).map((cell) => {
        const range = ws.getCell3(cell.r1, cell.c1);
        const formula = range.ofFirstCell((one) => (one.isFormula() ? one.getValueForEdit() : ''));
        const value = ws.isUserProtectedRangesCanView(cell.r1, cell.c1) ? range.getValue() : '';
        const name = nameOfCells(ws, cell);
        // With a defined name the place reads like "Sheet1 B3 (rate)", without one just "Sheet1
        // B3".
        return { ws, cell, place: `${ws.getName()} ${cell.getName()}${name ? ` (${name})` : ''}`, value, formula };
      }),
    );
  },
  kwe_removeWatches(watches: readonly CellWatch[]): void {
    if (!this.canEdit() || watches.length === 0) return;
    this.view.edit(() => {
      // The set names each sheet once, so its cells go in one call even where watches of several
      // sheets are mixed.
      for (const sheet of new Set(watches.map(({ ws }) => ws)))
        removeWatches(
          sheet,
          watches.flatMap(({ ws, cell }) => (ws === sheet ? cell : [])),
        );
    });
  },
  kwe_showWatch({ ws, cell }: CellWatch): void {
    if (this.view.sheet !== ws) this.view.showSheet(ws.getIndex());
    // Ranges can be changed in place, so the selection gets a copy and the watch keeps its cell.
    this.view.select(cell.clone());
    this.view.reveal(cell);
  },
});
