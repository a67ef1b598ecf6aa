/*
 * Makes a menu with a gallery of chart kinds, which is built when the menu first opens. Each kind
 * starts with a placeholder that carries its number, and its picture is put into the record of the
 * same number once it is drawn. A click passes the number to the caller.
 */
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { DataViewControl } from '../../component/lists/DataView.ts';
import { Menu } from '../../component/menus/Menu.ts';
import { SeenPictures } from '../../component/seenPictures.ts';
import { DataViewGroupStore, DataViewStore, type ItemRecord } from '../../component/stores.ts';
import { html } from '../../core/markup.ts';
import { chartData } from '../../util/chartData.ts';

/** A gallery of the kinds of charts, without those that need another one to begin with. It marks the one that `getCurrent` tells. */
export function makeChartMenu(
  getApi: () => Pick<kwe_docs_api, 'kwe_canInsertChart' | 'kwe_drawChartKinds'> | null,
  onChosen: (type: number) => void,
  getCurrent?: () => number | undefined,
): Menu {
  const menu = new Menu({ items: [{ template: () => html`<div class="menu-picker chart-picker"></div>` }] });
  // The kinds are filtered at the first opening and not again, so getApi() must give an api by
  // then: without one no kind passes.
  menu.once('show:before', () => {
    menu.makeItems();
    const el = menu.menuRoot.querySelector<HTMLElement>('.menu-picker')!;
    const kinds = chartData.getChartData().filter(({ type }) => getApi()?.kwe_canInsertChart(type));
    const store = new DataViewStore(kinds.map(({ group, type, tip }) => ({ group, value: type, tip })));
    const gallery = new DataViewControl({
      el,
      parentMenu: menu,
      store,
      groups: new DataViewGroupStore(
        chartData.getChartGroupData().map(({ id, caption }) => ({ id: String(id), caption })),
      ),
      showLast: false,
      itemTemplate: ({ value, imageUrl, tip }) =>
        imageUrl
          ? html`<img src="${imageUrl}" width="56" height="42" alt=""><span>${tip}</span>`
          : html`<i data-unseen="${value}"></i><span>${tip}</span>`,
    });
    gallery.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
      onChosen(Number(record.get('value'))),
    );
    // The numbers are read back from the placeholders' data attributes. A record with an imageUrl
    // is shown by the other branch of the template.
    const pictures = new SeenPictures(
      el,
      (places) =>
        void getApi()?.kwe_drawChartKinds(
          places.map(({ dataset }) => Number(dataset['unseen'])),
          (value, picture) => store.findWhere({ value })?.set(picture),
        ),
    );
    menu.on('show:after', () => pictures.follow());
    if (!getCurrent) return;
    const mark = (): void => {
      const record = store.findWhere({ value: getCurrent() });
      if (record) gallery.selectRecord(record, true);
      else gallery.deselectAll(true);
    };
    // This opening is already in its 'show:before', so the first mark is made here and the
    // listener sees to the later ones.
    mark();
    menu.on('show:before', mark);
  });
  return menu;
}
