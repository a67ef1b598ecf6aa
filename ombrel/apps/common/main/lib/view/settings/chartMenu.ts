import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { Menu } from '../../component/Menu.ts';
import type { MenuItem } from '../../component/MenuItem.ts';
import { chartData } from '../../util/chartData.ts';

/** The kinds of charts, without those that need another one to begin with. */
export function makeChartMenu(
  getApi: () => Pick<kwe_docs_api, 'kwe_canInsertChart'> | null,
  onChosen: (type: number) => void,
): Menu {
  const menu = new Menu({ items: [], cls: 'scroller' });
  menu.on('show:before', () => {
    if (menu.items.length) return;
    for (const { type, tip } of chartData.getChartData())
      if (getApi()?.kwe_canInsertChart(type)) menu.addItem({ caption: tip, value: type });
  });
  menu.on('item:click', (_menu: Menu, { value }: MenuItem) => onChosen(Number(value)));
  return menu;
}
