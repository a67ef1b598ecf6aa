/*
 * Lists the visible sheets and the end as places, then moves or copies the sheet at the given
 * index through the api.
 */
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.MoveSheetDialog', {
  textTitle: 'Move or copy',
  textBefore: 'Before the sheet',
  textEnd: '(at the end)',
  textCopy: 'Make a copy',
});

/** Asks for another place of a sheet, or for that of a copy. */
export function showMoveSheetDialog(api: Api, index: number): void {
  const count = api.kwe_getWorksheetsCount();
  const hidden = new Set(api.kwe_getHiddenWorksheets().map((sheet) => sheet.index));
  // Places are still counted among all sheets: if sheet 1 of 4 is hidden, the choices are 0, 2, 3
  // and 4 for the end.
  const sheets = Array.from({ length: count }, (_, place) => place).filter((place) => !hidden.has(place));
  new FormDialog<{ before: number; isCopy: boolean }>(
    t.textTitle,
    {
      before: {
        label: t.textBefore,
        value: count,
        options: [
          ...sheets.map((place) => [place, api.kwe_getWorksheetName(place)] as const),
          [count, t.textEnd] as const,
        ],
      },
      isCopy: { label: t.textCopy, value: false },
    },
    ({ before, isCopy }) => {
      // Taking the sheet out shifts those behind it: a move from 1 to before 3 ends at 2. A copy
      // takes nothing out, so its place stays.
      if (isCopy) api.kwe_copyWorksheet(index, before);
      else api.kwe_moveWorksheet(index, before > index ? before - 1 : before);
    },
  ).show();
}
