import { ControlKind } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import {
  applySettings,
  type ControlSettings,
  cellsNamed,
  createControl,
  newSettings,
  settingsOf,
} from '../controls/controlSettings.ts';
import { pasteControl, type SheetControl } from '../controls/SheetControl.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** The width and the height of new controls, in millimetres. */
const sizes: Readonly<Record<number, readonly [width: number, height: number]>> = {
  [ControlKind.Spin]: [7, 12],
  [ControlKind.Scroll]: [50, 5.5],
  [ControlKind.List]: [40, 27],
  [ControlKind.GBox]: [50, 25],
};
const stepAside = 4;
const usualSize = [40, 5.5] as const;

/** Check boxes, lists and other things by which people set the values of cells. */
export const controlsApi = methodsOf<kwe_spreadsheet_api>()({
  /** What the selected control is like; null where none is selected. */
  kwe_getControl(): ControlSettings | null {
    const { selectedControl } = this.view.objectRender;
    return selectedControl && settingsOf(selectedControl);
  },
  /** What a new one of a kind is like at first. */
  kwe_getNewControl(kind: number): ControlSettings | null {
    const { sheet } = this.view;
    return sheet && newSettings(sheet, kind);
  },
  /** Whether a text names the cells that a control could use: one block of them. */
  kwe_canControl(cells: string): boolean {
    const { sheet } = this.view;
    return sheet !== null && cellsNamed(cells, sheet) !== null;
  },

  kwe_setControl(settings: ControlSettings): void {
    const { selectedControl } = this.view.objectRender;
    if (selectedControl) this.changeControls(() => applySettings(selectedControl, settings));
  },
  /** Puts a control at the active cell. */
  kwe_addControl(settings: ControlSettings): void {
    const { metrics, objectRender } = this.view;
    if (!metrics || this.view.sheet?.isChart) return;
    const [width, height] = sizes[settings.kind] ?? usualSize;
    const place = { ...objectRender.texts.placeOfCell(width), width, height };
    this.changeControls(() => createControl(metrics, settings, place));
  },
  /**
   * Puts a copy of a control, of which there are the bytes, at the active cell or beside the selected drawings. With others
   * that were pasted before, it is as far from the first of them as is said, and selected with them.
   */
  pasteControl(bytes: Uint8Array, away?: { readonly x: number; readonly y: number }): void {
    const { metrics, objectRender } = this.view;
    if (!metrics || this.view.sheet?.isChart) return;
    const [beside] = objectRender.controller.getSelectedArray();
    const { x: across, y: down } = away ?? { x: stepAside, y: stepAside };
    const placeOf = (width: number): { x: number; y: number } =>
      beside ? { x: beside.x + across, y: beside.y + down } : objectRender.texts.placeOfCell(width);
    this.changeControls(() => pasteControl(metrics, bytes, placeOf), away !== undefined);
  },
  /** One step to undo. The control is selected then, alone or with what was. */
  changeControls(change: () => SheetControl, isMore = false): void {
    const { view } = this;
    const { sheet } = view;
    if (!sheet || !this.canEdit()) return;
    const isLocked = sheet.getSheetProtection() && !sheet.sheetProtection!.allows('objects');
    if (isLocked && !view.allows(c_oKweError.ID.ProtectedSheet)) return;
    let control: SheetControl | null = null;
    view.edit(() => {
      control = change();
    });
    if (control) view.objectRender.selectControl(control, isMore);
  },
});
