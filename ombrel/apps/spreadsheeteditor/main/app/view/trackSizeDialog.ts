/*
 * Shows one form for row heights or column widths, as `isRows` says, and hands the engine the
 * typed size, or null to fit the cells.
 */
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.TrackSizeDialog', {
  textRows: 'Row height',
  textColumns: 'Column width',
  textFit: 'As large as what the cells hold',
  textHeight: 'Height, in points',
  textWidth: 'Width, in digits',
  errorHeight: 'Type a number from 1 to 409',
  errorWidth: 'Type a number from 0.1 to 255',
});

/** Asks for the height of the selected rows, or the width of the selected columns. */
export function showTrackSizeDialog(api: Api, isRows: boolean): void {
  // The error texts above name the same limits, so both must change together.
  const [least, most] = isRows ? [1, 409] : [0.1, 255];
  // What is no number becomes NaN, which fails both comparisons in `check` and so brings up the
  // error.
  const sizeOf = (text: string): number => api.kwe_readNumber(text) ?? Number.NaN;
  // The present size is shown with two decimals at most: 12.3456 becomes 1235 / 100 = 12.35.
  new FormDialog<{ size: string; isFitted: boolean }>(
    isRows ? t.textRows : t.textColumns,
    {
      size: {
        label: isRows ? t.textHeight : t.textWidth,
        value: api.kwe_writeNumber(Math.round(api.kwe_getTrackSize(isRows) * 100) / 100),
        inputMode: 'decimal',
        isShown: ({ isFitted }) => !isFitted,
        check: (text) => (sizeOf(text) >= least && sizeOf(text) <= most) || (isRows ? t.errorHeight : t.errorWidth),
      },
      isFitted: { label: t.textFit, value: false },
    },
    ({ size, isFitted }) => api.kwe_setTrackSize(isRows, isFitted ? null : sizeOf(size)),
  ).show();
}
