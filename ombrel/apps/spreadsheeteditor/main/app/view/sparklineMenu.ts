/*
 * Fills a menu with what can be done to the sparklines of the active cell: type, style, colors,
 * marked points, scale, dialogs and removal. The group is read once, to show what is checked now;
 * changes go back to the engine as functions that it applies to a group. After a click the action
 * runs first and "edit:complete" is triggered next. Colors and styles have submenus that do the
 * same by themselves.
 */
import type { SparklineColor } from '#pravik/cell/api/sparklinesApi.ts';
import type { sparklineGroup } from '#pravik/cell/sparklines/sparklineGroup.ts';
import { c_oKweSparklineAxisMinMax } from '#pravik/common/base/codes/binary/spreadsheetRules.ts';
import { ColorMenu } from '../../../../common/main/lib/component/colors/ColorMenu.ts';
import { DataViewControl } from '../../../../common/main/lib/component/lists/DataView.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem, type MenuItemOptions } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { DataViewStore, type ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { chartData } from '../../../../common/main/lib/util/chartData.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { type PaletteColor, ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import { type Api, themeColorsOf } from '../engine.ts';
import { showSparklineDialog } from './sparklineDialog.ts';
import { showSparklineSettings } from './sparklineSettings.ts';

const t = texts('SSE.Views.SparklineMenu', {
  textStyle: 'Style',
  textHigh: 'Highest point',
  textLow: 'Lowest point',
  textFirst: 'First point',
  textLast: 'Last point',
  textNegative: 'Negative points',
  textMarkers: 'All points',
  textAxis: 'Axis',
  textSameAxis: 'Same scale for all',
  textColor: 'Color',
  textSeries: 'Line or columns',
  textSettings: 'More settings…',
  textCells: 'Data and place…',
  textRemove: 'Remove',
  textRemoveAll: 'Remove all of its group',
});

/** What has a colour of its own, with its name in a group. */
const colors = [
  ['colorSeries', 'textSeries'],
  ['colorHigh', 'textHigh'],
  ['colorLow', 'textLow'],
  ['colorFirst', 'textFirst'],
  ['colorLast', 'textLast'],
  ['colorNegative', 'textNegative'],
  ['colorMarkers', 'textMarkers'],
  ['colorAxis', 'textAxis'],
] as const;

/**
 * Each first name is a property of the group that is switched on or off, and each second one is
 * the key of its caption.
 */
const marks = [
  ['high', 'textHigh'],
  ['low', 'textLow'],
  ['first', 'textFirst'],
  ['last', 'textLast'],
  ['negative', 'textNegative'],
  ['markers', 'textMarkers'],
  ['displayXAxis', 'textAxis'],
] as const;

/** What can be done with the sparkline in the active cell. Answers whether there is one. */
export function fillSparklineMenu(menu: Menu, api: Api): boolean {
  // The menu is filled anew each time, so old items go first. Without a group it stays empty and
  // the answer is false.
  menu.removeAll();
  const group = api.kwe_getSparklineGroup();
  if (!group) return false;
  // For items that act on a click; separators and submenus are added to the menu directly.
  const add = (options: MenuItemOptions, run: () => void): void => {
    const item = new MenuItem(options);
    item.on('click', () => {
      run();
      NotificationCenter.trigger('edit:complete');
    });
    menu.addItem(item);
  };
  // `group` serves only to show the present state. The change itself is made on the object that
  // the engine passes to `set`.
  const change = (caption: string, isOn: boolean, set: (one: sparklineGroup) => void): void =>
    add({ caption, checkable: true, checked: isOn }, () => api.kwe_changeSparklines(set));
  // A group without a type counts as type 0, so that entry is the checked one.
  for (const { type, tip } of chartData.getSparkData())
    change(tip, (group.type ?? 0) === type, (one) => {
      one.type = type;
    });
  menu.addItem({ caption: '--' });
  menu.addItem({ caption: t.textStyle, menu: makeStyleMenu(api) });
  const items = colors.map(([name, caption]) => ({ caption: t[caption], menu: makeColors(api, name) }));
  menu.addItem({ caption: t.textColor, menu: new Menu({ menuAlign: 'tl-tr', items }) });
  // A mark that isn't set yet is shown unchecked, and the first click turns it to true.
  for (const [name, caption] of marks)
    change(t[caption], group[name] === true, (one) => {
      one[name] = !one[name];
    });
  const { Group, Individual } = c_oKweSparklineAxisMinMax;
  // Checked only if both ends of the axis are shared. If just the lowest value is shared, the item
  // is unchecked and a click shares both; a click on the checked item makes both individual.
  // Either way an end with a number of its own loses that type.
  const isSame = group.minAxisType === Group && group.maxAxisType === Group;
  change(t.textSameAxis, isSame, (one) => {
    one.minAxisType = one.maxAxisType = isSame ? Individual : Group;
  });
  menu.addItem({ caption: '--' });
  add({ caption: t.textSettings }, () => showSparklineSettings(api));
  // Null tells the dialog to begin with the cells of the present sparklines instead of a
  // suggestion.
  add({ caption: t.textCells }, () => showSparklineDialog(api, null));
  add({ caption: t.textRemove }, () => api.kwe_removeSparklines(false));
  // Offered from two sparklines on, since with a single one it would do the same as the item
  // before it.
  if (group.arrSparklines.length > 1) add({ caption: t.textRemoveAll }, () => api.kwe_removeSparklines(true));
  return true;
}

function makeColors(api: Api, name: SparklineColor): ColorMenu {
  const menu = new ColorMenu({ menuAlign: 'tl-tr' });
  menu.updateColors(themeColorsOf(api));
  // The picked color may come from the palette of the theme, so it is converted for the engine.
  // `name` says which part of the sparkline gets it.
  menu.on('color:select', (_menu: ColorMenu, color: PaletteColor) => {
    api.kwe_setSparklineColor(name, ThemeColor.getRgbColor(color));
    NotificationCenter.trigger('edit:complete');
  });
  return menu;
}

function makeStyleMenu(api: Api): Menu {
  const menu = new Menu({
    menuAlign: 'tl-tr',
    items: [{ template: () => html`<div class="menu-picker sparkline-picker"></div>` }],
  });
  // The pictures are asked for when the submenu opens, not when it is made. Once is enough here,
  // because fillSparklineMenu makes a new submenu each time it runs. makeItems has to come first,
  // so that the element for the gallery can be found.
  menu.once('show:before', () => {
    menu.makeItems();
    const { pictures, own } = api.kwe_getSparklineStyles();
    // A style is known by its place among the pictures: if `own` is 2, the third picture is
    // selected, and a click on it would pass 2 to kwe_setStyle.
    const store = new DataViewStore(pictures.map((imageUrl, value) => ({ imageUrl, value, selected: value === own })));
    const gallery = new DataViewControl({
      el: menu.menuRoot.querySelector<HTMLElement>('.menu-picker'),
      parentMenu: menu,
      store,
      itemTemplate: ({ imageUrl }) => html`<img src="${imageUrl}" width="50" height="50" alt="">`,
    });
    gallery.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) => {
      api.kwe_changeSparklines((group) => group.kwe_setStyle(Number(record.get('value'))));
      NotificationCenter.trigger('edit:complete');
    });
  });
  return menu;
}
