import { c_oKweSelectionType } from '#pravik/cell/base/Range.ts';
import type { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItemOptions } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.CellCommands', {
  insertRows: 'Rows above',
  insertColumns: 'Columns to the left',
  insertColumnsRight: 'Columns to the right',
  insertVertical: 'Cells, and move the others down',
  insertHorizontal: 'Cells, and move the others to the right',
  deleteRows: 'Rows',
  deleteColumns: 'Columns',
  deleteVertical: 'Cells, and move the others up',
  deleteHorizontal: 'Cells, and move the others to the left',
  clearAll: 'All',
  clearText: 'Content',
  clearFormat: 'Formatting',
});

const kinds = {
  insert: ['Rows', 'Columns', 'Vertical', 'Horizontal'],
  delete: ['Rows', 'Columns', 'Vertical', 'Horizontal'],
  clear: ['All', 'Text', 'Format'],
} as const;

/** The items of a menu that inserts, deletes or clears cells. Their values are the commands: "insert:rows". */
export const cellCommands = (action: keyof typeof kinds): MenuItemOptions[] =>
  kinds[action].map((kind) => ({
    caption: t[`${action}${kind}` as keyof typeof t],
    value: `${action}:${kind.toLowerCase()}`,
  }));

/** What commands are called that lead to a side: in sheets from left to right, and in those from right to left. */
const sides: Readonly<Record<string, readonly [keyof typeof t, keyof typeof t] | undefined>> = {
  'insert:columns': ['insertColumns', 'insertColumnsRight'],
  'insert:horizontal': ['insertHorizontal', 'deleteHorizontal'],
  'delete:horizontal': ['deleteHorizontal', 'insertHorizontal'],
};

const lineCommand = /:(rows|columns|vertical|horizontal)$/;

/** Whoever has selected whole rows means rows, and is offered no columns and no cells that move: whenever the menu opens. */
export function fitCellCommands(menu: Menu, getApi: () => Api | null): void {
  menu.on('show:before', () => {
    const api = getApi();
    const type = api?.kwe_getCellInfo()?.selectionType;
    const { RangeRow, RangeCol } = c_oKweSelectionType;
    const meant = type === RangeRow ? 'rows' : type === RangeCol ? 'columns' : null;
    const isMirrored = api?.view.metrics?.isRightToLeft ?? false;
    for (const item of menu.items) {
      const names = sides[String(item.value)];
      if (names) item.setCaption(t[names[isMirrored ? 1 : 0]]);
      const kind = lineCommand.exec(String(item.value))?.[1];
      if (kind) item.setVisible(api?.canEdit() && (!meant || kind === meant));
    }
  });
}
