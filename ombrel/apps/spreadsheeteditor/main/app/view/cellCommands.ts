import type { MenuItemOptions } from '../../../../common/main/lib/component/MenuItem.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('SSE.Views.CellCommands', {
  insertRows: 'Rows above',
  insertColumns: 'Columns to the left',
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
