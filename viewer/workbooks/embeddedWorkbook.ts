import { isSameBytes } from '#pravik/common/base/memory/isSameBytes.ts';
import type { EditedWorkbook, ShownCells } from '#pravik/common/shapes/objects/embeddedWorkbook.ts';
import { addButton, convertWorkbook, editNestedWorkbook } from './nestedWorkbook.ts';

// A workbook that stands in a text, on a slide or on a sheet, behind a picture of some of its cells.

interface WorkbookApi {
  kwe_getEditorBinary(): Uint8Array;
  kwe_setOleSizeMode(isOn: boolean): void;
  kwe_drawOleRange(): Promise<ShownCells | null>;
}

/** Lets the person edit the workbook, and choose what of it is seen; null when they leave it as it was. */
export function editEmbeddedWorkbook(
  workbook: Uint8Array,
  workbookNow: () => Promise<Uint8Array | null>,
): Promise<EditedWorkbook | null> {
  let before: Promise<ShownCells | null> = Promise.resolve(null);
  let isAreaChosen = false;
  return editNestedWorkbook<WorkbookApi, EditedWorkbook>({
    id: 'embedded-workbook',
    title: 'Spreadsheet Editor',
    file: 'Workbook.xlsx',
    failure: 'The workbook in the document could not be opened:',
    open: () => convertWorkbook('input.xlsx', workbook, 'editor.bin'),
    async openNow() {
      const now = await workbookNow();
      return now && !isSameBytes(now, workbook) ? convertWorkbook('input.xlsx', now, 'editor.bin') : null;
    },
    start(api, bar) {
      before = api.kwe_drawOleRange();
      const choice = addButton(bar, 'Visible area', () => {
        isAreaChosen = !isAreaChosen;
        choice.setAttribute('aria-pressed', String(isAreaChosen));
        api.kwe_setOleSizeMode(isAreaChosen);
      });
      choice.setAttribute('aria-pressed', 'false');
    },
    async read(api, takeNews) {
      api.kwe_setOleSizeMode(false);
      await takeNews?.();
      const [old, shown] = [await before, await api.kwe_drawOleRange()];
      api.kwe_setOleSizeMode(isAreaChosen);
      return { workbook: await convertWorkbook('input.xlsy', api.kwe_getEditorBinary(), 'output.xlsx'), old, shown };
    },
  });
}
