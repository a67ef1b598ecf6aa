import type { EditorApi } from '../base/services.ts';

/** Whether the active sheet of a spreadsheet runs from right to left: horizontal positions are mirrored then. */
export const isRightToLeftSheet = (api: EditorApi | null): boolean =>
  Boolean(api?.isSpreadsheetEditor && api.wb?.getWorksheet()?.getRightToLeft());
