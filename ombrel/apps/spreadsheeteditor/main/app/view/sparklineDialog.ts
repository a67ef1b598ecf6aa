/*
 * Asks for the cells with numbers and for the cells where their sparklines stand, then hands both
 * to the engine. The fields start with what the engine reads or suggests, and both are checked by
 * kwe_checkSparklines, whose codes are turned into texts here.
 */
import { c_oKweError } from '#pravik/common/base/codes/editorNotices.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.SparklineDialog', {
  textTitle: 'Sparklines',
  textData: 'Cells with numbers',
  textPlace: 'Where to show them',
  errorCells: 'Type cells such as B2:F9',
  errorLine: 'Type cells of one row or one column',
  errorCount: 'Type as many cells as the numbers have rows or columns',
});

interface Cells {
  readonly data: string;
  readonly location: string;
}

const { DataRangeError, SingleColumnOrRowError, LocationOrDataRangeError } = c_oKweError.ID;
/**
 * A code that isn't a key here gives undefined, and the check of the place then answers true.
 */
const errors: Readonly<Record<number, keyof typeof t | undefined>> = {
  [DataRangeError]: 'errorCells',
  [SingleColumnOrRowError]: 'errorLine',
  [LocationOrDataRangeError]: 'errorCount',
};

/** Asks what new sparklines of a type show, and where they stand; with null, the same of those in the active cell. */
export function showSparklineDialog(api: Api, type: number | null): void {
  if (!api.canEdit()) return;
  const { data, location } = type === null ? api.kwe_getSparklineCells() : api.kwe_suggestSparklines();
  const dialog: FormDialog<Cells> = new FormDialog<Cells>(
    t.textTitle,
    {
      data: {
        label: t.textData,
        value: data,
        cells: { api },
        // Here it is the cells themselves that matter.
        check: (text) => api.kwe_checkSparklines(text, 'A1') !== DataRangeError || t.errorCells,
      },
      location: {
        label: t.textPlace,
        value: location,
        cells: { api },
        // Whether the place fits depends on the numbers, too, so the other field is read as it
        // stands now. This needs `dialog` to be assigned, and therefore can't run while the
        // constructor does.
        check(text) {
          const error = errors[api.kwe_checkSparklines(dialog.values.data, text)];
          return error ? t[error] : true;
        },
      },
    },
    (values) => api.kwe_addSparklines(type, values.data, values.location),
  );
  dialog.show();
}
