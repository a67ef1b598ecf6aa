import type { SortArea } from '#pravik/cell/api/sortingApi.ts';
import { info } from '../../../../common/main/lib/component/messageBoxes.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { type Fields, FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.DuplicatesDialog', {
  textTitle: 'Remove rows that are equal in',
  textRemoved: 'Removed rows: {0}. Left: {1}.',
});

/** Asks in which columns rows must be equal to count as one. */
export const showDuplicatesDialog = (api: Api): void => api.kwe_withSortArea((area) => askForColumns(api, area));

function askForColumns(api: Api, area: SortArea): void {
  const names = api.kwe_getSortNames(area, area.hasHeader, false, '%1');
  const fields = Object.fromEntries(names.map((label, place) => [`column${place}`, { label, value: true }]));
  new FormDialog<Record<string, boolean>>(t.textTitle, fields as Fields<Record<string, boolean>>, (values) => {
    const places = Array.from(names.keys()).filter((place) => values[`column${place}`]);
    if (places.length === 0) return;
    const { removed, left } = api.kwe_removeDuplicates(area, area.hasHeader, places);
    info({
      msg: strings.format(t.textRemoved, removed, left),
      callback: () => NotificationCenter.trigger('edit:complete'),
    });
  }).show();
}
