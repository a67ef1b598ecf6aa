/*
 * Turns texts into columns of cells, from the selected cells, from a file or from the last paste.
 * All three go through `ask`, which shows the dialog with the options. For cells and files the
 * answer goes on to `putColumns`, which splits the text, checks the place and writes; a paste goes
 * back to the engine with the new options.
 */
import { chooseFiles } from '#pravik/common/base/chooseFiles.ts';
import { guessCodePage } from '#pravik/common/textImport/codePages.ts';
import type { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { info, warning } from '../../../../common/main/lib/component/messageBoxes.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { Locale, texts } from '../../../../common/main/lib/util/Locale.ts';
import type { OpenDialogOptions } from '../../../../common/main/lib/view/import/OpenDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.TextDialogs', {
  textOneColumn: 'Select cells of one column that have texts.',
  textOverwrite: 'There are other cells where the columns go. Do you want to replace them?',
  textNoRoom: 'The columns have no room there.',
});

const complete = (): void => NotificationCenter.trigger('edit:complete');

/**
 * What callers may say. The parts left out are those that `ask` fills in itself.
 */
type Question = Omit<OpenDialogOptions, 'api' | 'range' | 'handler'>;

/** Asks how a text becomes columns, and where these go if there is a place to begin with. */
async function ask(
  api: Api,
  question: Question,
  start: string | null,
  onChosen: (options: kwe_CTextOptions, range: string) => void,
): Promise<void> {
  const module = await loadDialog(() => import('../../../../common/main/lib/view/import/OpenDialog.ts'));
  if (!module) return;
  // The caller's settings are spread after the culture, so they win over it. A null `start` adds
  // no `range` at all.
  new module.OpenDialog({
    ...question,
    settings: { culture: api.kwe_getLocale(), ...question.settings },
    api,
    ...(start !== null && { range: { api, start } }),
    // Without options nothing is put anywhere, but `complete` still runs.
    handler: (options, range) => {
      if (options) onChosen(options, range);
      complete();
    },
  }).show();
}

/** Puts a text, or without one the selected texts, into cells; asks before others go. */
function putColumns(api: Api, text: string | null, options: kwe_CTextOptions, place: string): void {
  const rows = api.kwe_getColumns(text, options, place);
  // Kept as a function because two ways lead to it: at once when the place is free, or after a
  // yes. Selected texts pass null, which asks for no letters here.
  const put = (): void => api.withFontsFor(text ?? '', () => api.kwe_TextToColumns(rows, place));
  // Any answer other than `noRoom` and `free` leads to the question.
  const room = api.kwe_checkColumns(rows, place);
  if (room === 'noRoom') info({ msg: t.textNoRoom, callback: complete });
  else if (room === 'free') put();
  else
    warning({
      msg: t.textOverwrite,
      buttons: ['yes', 'no'],
      primary: 'yes',
      // A no leaves the cells as they are; `complete` follows both answers.
      callback: (result) => {
        if (result === 'yes') put();
        complete();
      },
    });
}

/** Splits the selected texts into columns. */
export function showTextToColumns(api: Api): void {
  if (!api.canEdit()) return;
  const start = api.kwe_takeTextColumn();
  if (start === null) {
    info({ msg: t.textOneColumn, callback: complete });
    return;
  }
  // The null tells `putColumns` that the texts are those of the selected cells.
  void ask(api, { type: 'Columns' }, start, (...choice) => putColumns(api, null, ...choice));
}

/** Puts a file of text into the sheet. */
export function showTextFile(api: Api): void {
  if (!api.canEdit()) return;
  chooseFiles('.csv,.txt,text/csv,text/plain', async ([file]) => {
    if (!file) return;
    const bytes = new Uint8Array(await file.arrayBuffer());
    // The guess looks at no more than the first 65,536 bytes, and `subarray` doesn't copy them. It
    // only presets the dialog: the decoding below takes the code page from the chosen options.
    const { codePage } = guessCodePage(bytes.subarray(0, 0x10000), Locale.getCurrentLanguage());
    // Read after the file has arrived, so this is the cell that is active by then.
    const { r1, c1 } = api.view.activeCell;
    const start = api.nameOfCell(r1, c1);
    const question: Question = { type: 'Data', title: file.name, preview: bytes, settings: { codePage } };
    void ask(api, question, start, (options, range) =>
      api.kwe_decodeBuffer(bytes, options.kwe_getCodePage(), (text) => {
        // Must come before `putColumns`: the text is now that of the file, not of a column in the
        // sheet.
        api.textColumn = null;
        putColumns(api, text, options, range);
      }),
    );
  });
}

/** Pastes once more what was pasted last, in other columns. */
export const showPastedText = (api: Api): void =>
  void ask(api, { type: 'Paste' }, null, (options) => api.kwe_pasteTextAs(options));
