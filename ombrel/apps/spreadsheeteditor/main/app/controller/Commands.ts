/*
 * Connects the keyboard's actions with calls to the engine. The table names a function of the api
 * for each action, and at launch each is registered with the shared shortcuts controller, before
 * there is an api. The wrapper looks for the api when the key is pressed and does nothing without
 * one, or while a dialog is open. `setApi` later brings the api and sets up what depends on it:
 * functions of files, links, corrections and pasted columns.
 */
import type { SheetAction } from '#pravik/common/shortcuts/sheetShortcuts.ts';
import { whenFree } from '#pravik/common/view/whenFree.ts';
import { ModalWindow } from '../../../../common/main/lib/component/modalMask.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { openLink } from '../../../../common/main/lib/util/openLink.ts';
import { applyCorrections } from '../../../../common/main/lib/view/autocorrect/correctionLists.ts';
import type { Api } from '../engine.ts';
import { shiftCells } from '../view/cellsDialog.ts';
import { askForFunctions } from '../view/fileFunctions.ts';
import { openFunctions } from '../view/functions.ts';
import { showLinkDialog } from '../view/linkDialog.ts';
import { openFormatDialog } from '../view/openFormatDialog.ts';
import { showNewTableDialog } from '../view/tableDialog.ts';
import { showPastedText } from '../view/textDialogs.ts';

/** What the shortcuts of the workbook do. Those that move about in cells are the sheet's own. */
const commands: Readonly<Partial<Record<SheetAction, (api: Api) => void>>> = {
  EditUndo: (api) => api.Undo(),
  EditRedo: (api) => api.Redo(),
  // Turns the present state round, as the three below do. When there is no information about the
  // cell, the result is `true`.
  Bold: (api) => api.kwe_setBold(!api.kwe_getCellInfo()?.xfs?.isBold),
  Italic: (api) => api.kwe_setItalic(!api.kwe_getCellInfo()?.xfs?.isItalic),
  Underline: (api) => api.kwe_setUnderline(!api.kwe_getCellInfo()?.xfs?.isUnderlined),
  Strikeout: (api) => api.kwe_setStrikeout(!api.kwe_getCellInfo()?.xfs?.isStruck),
  InsertHyperlink: showLinkDialog,
  FormatCells: (api) => void openFormatDialog(api),
  EditComment: () => NotificationCenter.trigger('comment:new'),
  InsertDate: (api) => api.kwe_typeNow(false),
  InsertTime: (api) => api.kwe_typeNow(true),
  FillDown: (api) => api.kwe_fill('down'),
  FillRight: (api) => api.kwe_fill('right'),
  ToggleFilter: (api) => api.kwe_toggleFilter(),
  InsertTable: showNewTableDialog,
  AutoSum: (api) => api.kwe_autoSum(),
  InsertFunction: openFunctions,
  Calculate: (api) => api.kwe_calculate(),
  CalculateSheet: (api) => api.kwe_calculate(true),
  // With this format 1234.5 is shown as 1,234.50, if the locale separates that way.
  FormatNumber: (api) => api.kwe_setNumFormat('#,##0.00'),
  FormatDate: (api) => api.kwe_setNumFormat(14),
  FormatCurrency: (api) => api.kwe_setNumFormat(7),
  // Shows a fraction as whole percent: 0.256 appears as 26%.
  FormatPercent: (api) => api.kwe_setNumFormat('0%'),
  InsertCells: (api) => shiftCells(api, 'insert'),
  DeleteCells: (api) => shiftCells(api, 'delete'),
  SelectDrawing: (api) => api.kwe_selectDrawing(),
};

/** Runs the commands of the keyboard, and follows links. */
export class Commands extends Controller {
  private api: Api | null = null;

  override onLaunch(): void {
    const application = this.getApplication();
    const shortcuts = application.getController('Common.Controllers.Shortcuts')!;
    // Reads `this.api` at each press, which is why the shortcuts can be registered before `setApi`
    // is called.
    const run = (command: (api: Api) => void) => () => {
      if (this.api && !ModalWindow.isVisible()) command(this.api);
    };
    for (const [name, command] of Object.entries(commands)) shortcuts.onAction(name, run(command), true);
  }

  /**
   * Call this before the document is loaded, or the callback for ready content comes too late to
   * ask about functions.
   */
  setApi(api: Api): void {
    this.api = api;
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => askForFunctions(api));
    api.kwe_registerCallback('kwe_onHyperlinkClick', openLink);
    // Corrections wait for `app:ready`, which `Main` triggers after the cells are painted, and
    // then for `whenFree`.
    NotificationCenter.on('app:ready', () => whenFree(() => applyCorrections(api)));
    NotificationCenter.on('paste:columns', () => showPastedText(api));
  }
}
