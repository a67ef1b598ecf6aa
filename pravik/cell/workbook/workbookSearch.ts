import { methodsOf } from '../../common/base/methods.ts';
import type { CellBase } from '../base/CellBase.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { SearchEngine } from '../sheet/worksheetSearch.ts';
import { c_oKweSearchBy, type kwe_CFindOptions } from './findOptions.ts';
import type { Workbook } from './Workbook.ts';

export const workbookSearch = methodsOf<Workbook>()({
  /**
   * The next cell that a search finds: on the active sheet, and on the others once all its cells were shown. The view hears of
   * the sheet to show. An engine gets all cells, and there is no answer then.
   */
  findCellText(options: kwe_CFindOptions, searchEngine: SearchEngine | null = null): CellBase | null {
    const active = this.getActiveWs();
    if (!active) return null;
    let cell = active.findCellText(options, searchEngine);
    if (options.scanOnOnlySheet !== c_oKweSearchBy.Workbook) return cell;
    let key = cell?.getName() ?? null;
    const isRepeated = key !== null && options.isEqual(this.lastFindOptions) && this.lastFindCells.has(key);
    if (searchEngine || !cell || isRepeated) {
      for (const ws of this.getSheetsAfter(active, options.scanForward)) {
        const found = ws.findCellText(options, searchEngine);
        if (!found || searchEngine) continue;
        cell = found;
        key = found.getName();
        this.lastFindCells.clear();
        this.handlers?.trigger('undoRedoHideSheet', ws.getIndex());
        break;
      }
    }
    if (searchEngine) return null;
    if (!cell || key === null) {
      this.cleanFindResults();
      return null;
    }
    if (!options.isEqual(this.lastFindOptions)) this.lastFindCells.clear();
    this.lastFindOptions = options.clone();
    this.lastFindCells.add(key);
    return cell;
  },

  /** The sheets that are shown, from the one behind (or before) a sheet around to the one before (or behind) it. */
  getSheetsAfter(ws: Worksheet, isForward: boolean): Worksheet[] {
    const index = ws.getIndex();
    const around = [...this.aWorksheets.slice(index + 1), ...this.aWorksheets.slice(0, index)];
    return (isForward ? around : around.toReversed()).filter((sheet) => !sheet.getHidden());
  },

  cleanFindResults(): void {
    this.lastFindOptions = null;
    this.lastFindCells.clear();
  },
});
