/*
 * Holds two forms for tables: one makes a table out of cells, the other changes the name, the
 * cells and the descriptions of the active one. Both take their starting values from the engine,
 * let it check what is typed, and call it once the form is confirmed. Without a fitting area or an
 * active table they return and show nothing.
 */
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.TableDialog', {
  textNew: 'New table',
  textCells: 'Cells',
  textHeader: 'The first row names the columns',
  errorCells: 'Type cells of this sheet, such as A1:C9',
  textChange: 'Name and size',
  textName: 'Name',
  errorName: 'A name begins with a letter, has no blanks, and belongs to nothing else',
  textAltText: 'Title for screen readers',
  textAltTextSummary: 'Description for screen readers',
  errorSize: 'The table keeps its first row, and may not cover another one',
});

/** Asks which cells become a table. */
export function showNewTableDialog(api: Api): void {
  const area = api.kwe_getSortArea();
  if (!area || !api.canEdit()) return;
  // Used both for the check and for the result, so text that passed the check gives a range at the
  // end as well.
  const rangeOf = (text: string) => api.ownRange(text);
  new FormDialog<{ cells: string; hasHeader: boolean }>(
    t.textNew,
    {
      cells: {
        label: t.textCells,
        value: area.range.getName(),
        cells: { api },
        check: (text) => rangeOf(text) !== null || t.errorCells,
      },
      hasHeader: { label: t.textHeader, value: area.hasHeader },
    },
    ({ cells, hasHeader }) => api.kwe_addTable({ range: rangeOf(cells)!, hasHeader }, hasHeader),
  ).show();
}

/** Asks for the name of the active table, its cells, and what screen readers say of it. */
export function showTableDialog(api: Api): void {
  const [table, settings] = [api.activeTable(), api.kwe_getTable()];
  // The cells come from the table itself and the texts from its settings, so both are needed.
  if (!table?.Ref || !settings) return;
  const size = table.Ref.getName();
  const { name: known, altText, altTextSummary } = settings;
  new FormDialog<{ name: string; cells: string; altText: string; altTextSummary: string }>(
    t.textChange,
    {
      name: {
        label: t.textName,
        value: known,
        // Trimmed here as it is when stored, so the name that is checked is the one that is used.
        check: (text) => api.kwe_canNameTable(text.trim()) || t.errorName,
      },
      cells: {
        label: t.textCells,
        value: size,
        cells: { api },
        // The present cells are accepted without asking the engine; only another size has to be
        // possible.
        check: (text) => text === size || api.tableSize(text) !== null || t.errorSize,
      },
      altText: { label: t.textAltText, value: altText },
      altTextSummary: { label: t.textAltTextSummary, value: altTextSummary },
    },
    ({ cells, ...chosen }) => {
      // The name and descriptions go in one call, the cells in another, and each call is made only
      // if its part differs. A blank typed after the name is no change.
      const next = { ...chosen, name: chosen.name.trim() };
      const isSame = next.name === known && next.altText === altText && next.altTextSummary === altTextSummary;
      if (!isSame) api.kwe_changeTable(next);
      if (cells !== size) api.kwe_resizeTable(cells);
    },
  ).show();
}
