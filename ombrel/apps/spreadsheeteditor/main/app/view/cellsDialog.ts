/*
 * Inserts or deletes cells, and asks how where the selection leaves that open. The choices of the
 * table come first, then the cell commands that the engine allows; each carries the function that
 * carries it out, so the dialog needs no knowledge of either kind. Whole rows or columns, and
 * selections without a choice, go to the engine without a dialog.
 */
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
  tableRows: 'Rows of the table',
  tableColumns: 'Columns of the table',
});

/**
 * Typed as unknown so that includes also takes the undefined of a missing cell info.
 */
const wholeTracks: readonly unknown[] = [
  c_oKweSelectionType.RangeRow,
  c_oKweSelectionType.RangeCol,
  c_oKweSelectionType.RangeMax,
];

interface Choice {
  readonly caption: string;
  readonly value: () => void;
  /** It is proposed before others. */
  readonly isUsual?: boolean;
}

/** What can be done in the table that has the selected cells. */
function tableChoices(api: Api, action: 'insert' | 'delete'): Choice[] {
  const info = api.kwe_getCellInfo()?.formatTableInfo;
  const isInsert = action === 'insert';
  // Returns the function for later: nothing is changed while the choices are being collected.
  const choose = (isRows: boolean) => (): void => {
    if (isInsert) api.kwe_insertTableTracks(isRows, false);
    else api.kwe_deleteTableTracks(isRows ? 'rows' : 'columns');
  };
  // Without table info both flags are undefined, and the list stays empty.
  const hasRows = isInsert ? info?.isInsertRowAbove : info?.isDeleteRow;
  const hasColumns = isInsert ? info?.isInsertColumnLeft : info?.isDeleteColumn;
  return [
    ...(hasRows ? [{ caption: t.tableRows, value: choose(true), isUsual: true }] : []),
    ...(hasColumns ? [{ caption: t.tableColumns, value: choose(false) }] : []),
  ];
}

/**
 * Inserts or deletes the selected cells. Whole rows and columns leave no choice; of others, people say what is meant and where
 * the rest moves, as far as that is possible.
 */
export function shiftCells(api: Api, action: 'insert' | 'delete'): void {
  const shift = (kind: CellsKind): void => {
    if (action === 'insert') api.kwe_insertCells(kind);
    else api.kwe_deleteCells(kind);
  };
  if (!api.canEdit()) return;
  // The same kind is passed for whole columns as for whole rows.
  if (wholeTracks.includes(api.kwe_getCellInfo()?.selectionType)) {
    shift('vertical');
    return;
  }
  const cells = cellCommands(action).flatMap(({ caption, value }) => {
    // Cuts the action and its colon off the command: "insert:rows" without its first 7 characters
    // is "rows".
    const kind = String(value).slice(action.length + 1) as CellsKind;
    if (!api.kwe_canShiftCells(kind, action === 'insert')) return [];
    return { caption: String(caption), value: () => shift(kind), isUsual: kind === 'vertical' };
  });
  const choices: readonly Choice[] = [...tableChoices(api, action), ...cells];
  // The order counts: rows of the table come before cells that move vertically, as both are marked
  // usual. With neither, the first choice is proposed.
  const proposed = choices.find(({ isUsual }) => isUsual) ?? choices[0];
  // Who can do nothing hears why.
  if (!proposed) {
    shift('vertical');
    return;
  }
  new OptionsDialog<() => void>({
    title: t[`${action}Title`],
    label: t[`${action}Label`],
    items: choices.map((choice) => ({ ...choice, checked: choice === proposed })),
    handler: (dialog, result) => {
      // The settings are the value of the chosen item, a function, hence the second call. The
      // event follows a cancelled dialog too.
      if (result === 'ok') dialog.getSettings()();
      NotificationCenter.trigger('edit:complete');
    },
  }).show();
}
