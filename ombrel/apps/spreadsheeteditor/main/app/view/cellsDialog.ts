import type { CellsKind } from '#pravik/cell/api/sheetsApi.ts';
import { c_oKweSelectionType } from '#pravik/cell/base/Range.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { OptionsDialog } from '../../../../common/main/lib/view/OptionsDialog.ts';
import type { Api } from '../engine.ts';
import { cellCommands } from './cellCommands.ts';

const t = texts('SSE.Views.CellsDialog', {
  insertTitle: 'Insert cells',
  insertLabel: 'What to insert',
  deleteTitle: 'Delete cells',
  deleteLabel: 'What to delete',
});

const wholeTracks: readonly unknown[] = [
  c_oKweSelectionType.RangeRow,
  c_oKweSelectionType.RangeCol,
  c_oKweSelectionType.RangeMax,
];

/** Inserts or deletes the selected cells. Whole rows and columns leave no choice; of others, people say where the rest moves. */
export function shiftCells(api: Api, action: 'insert' | 'delete'): void {
  const shift = (kind: CellsKind): void => {
    if (action === 'insert') api.kwe_insertCells(kind);
    else api.kwe_deleteCells(kind);
  };
  if (!api.canEdit()) return;
  if (wholeTracks.includes(api.kwe_getCellInfo()?.selectionType)) {
    shift('vertical');
    return;
  }
  new OptionsDialog<CellsKind>({
    title: t[`${action}Title`],
    label: t[`${action}Label`],
    items: cellCommands(action).map(({ caption, value }) => {
      const kind = String(value).slice(action.length + 1) as CellsKind;
      return { caption: String(caption), value: kind, checked: kind === 'vertical' };
    }),
    handler: (dialog, result) => {
      if (result === 'ok') shift(dialog.getSettings());
      NotificationCenter.trigger('edit:complete');
    },
  }).show();
}
