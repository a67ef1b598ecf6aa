import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { c_oKweError, c_oKweSelectionDialogType } from '#pravik/common/base/codes/editorNotices.ts';
import { CellRangeDialog } from './CellRangeDialog.ts';

/** The engine of an editor that has cells to point at. */
export type CellsEngine = kwe_spreadsheet_api;

/** What stands around the document waits: its commands would be about the cells that somebody points at. */
function holdCommands(isHeld: boolean): void {
  for (const part of document.querySelectorAll<HTMLElement>('#header, #toolbar, #left-menu, #right-menu'))
    part.inert = isHeld;
}

/** Lets somebody point at cells, of any sheet, for a field of a dialog. The answer is null where nobody chose any. */
export function pickCells(
  api: CellsEngine,
  text: string,
  isFormula: boolean,
  place: readonly [left: number, top: number],
  onDone: (text: string | null) => void,
): void {
  api.kwe_startPicking();
  holdCommands(true);
  let chosen: string | null = null;
  const picker = new CellRangeDialog({
    handler: (dialog, result) => {
      if (result === 'ok') chosen = dialog.getSettings();
    },
  });
  picker.on('close', () => {
    api.kwe_endPicking();
    holdCommands(false);
    onDone(chosen);
  });
  picker.show(...place);
  picker.setSettings({
    api: {
      kwe_registerCallback: (name, handler) => api.kwe_registerCallback(name, handler),
      kwe_unregisterCallback: (name, handler) => api.kwe_unregisterCallback(name, handler),
      // A formula may say more than a name: the dialog that asks will check it.
      kwe_checkDataRange: (type, name) => (isFormula ? c_oKweError.ID.No : api.kwe_checkDataRange(type, name)),
      kwe_getSelectedName: () => api.kwe_getPickedName(isFormula),
    },
    range: text,
    type: c_oKweSelectionDialogType.Chart,
  });
}

/** The engine, if its editor has cells. */
export const cellsEngineOf = (api: object | null): CellsEngine | null =>
  api && 'kwe_startPicking' in api ? (api as CellsEngine) : null;
