/*
 * Lets the user choose which columns decide that two rows are equal, then removes the repeated
 * rows and reports how many went and how many are left. The engine first supplies the area, from
 * which two lists of column names are read, with and without a header row. The form has a box for
 * each column, and its answer goes back to the engine as column positions.
 */
import type { SortArea } from '#pravik/cell/api/sortingApi.ts';
import { info } from '../../../../common/main/lib/component/messageBoxes.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { type Fields, FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.DuplicatesDialog', {
  textTitle: 'Remove rows that are equal in',
  textHeader: 'The first row names the columns',
  textRemoved: 'Removed rows: {0}. Left: {1}.',
});

/** Asks in which columns rows must be equal to count as one. */
export const showDuplicatesDialog = (api: Api): void => api.kwe_withSortArea((area) => askForColumns(api, area));

function askForColumns(api: Api, area: SortArea): void {
  // Both lists must run over the same columns in the same order, because a position in one is used
  // to look up the other.
  const named = api.kwe_getSortNames(area, true, false, '%1');
  const unnamed = api.kwe_getSortNames(area, false, false);
  const columns = named.map((name, place) => {
    const labelFor = ({ hasHeader }: Record<string, boolean>): string => (hasHeader ? name : unnamed[place]!);
    // The key comes from the position, so two columns with the same header text stay apart.
    return [`column${place}`, { label: name, labelFor, value: true }] as const;
  });
  // Only the person knows whether a first row of texts is an entry. A table says it itself.
  const header = { label: t.textHeader, value: area.hasHeader, isShown: () => api.activeTable() === null };
  const fields: Fields<Record<string, boolean>> = { ...Object.fromEntries(columns), hasHeader: header };
  new FormDialog<Record<string, boolean>>(t.textTitle, fields, ({ hasHeader = false, ...chosen }) => {
    // With the first and third of three columns ticked, this gives [0, 2]. With none ticked,
    // nothing is removed.
    const places = Array.from(named.keys()).filter((place) => chosen[`column${place}`]);
    if (places.length === 0) return;
    const { removed, left } = api.kwe_removeDuplicates(area, hasHeader, places);
    info({
      msg: strings.format(t.textRemoved, removed, left),
      callback: () => NotificationCenter.trigger('edit:complete'),
    });
  }).show();
}
