import { DataViewControl } from '../../../../../common/main/lib/component/lists/DataView.ts';
import { Menu } from '../../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../../common/main/lib/component/menus/MenuItem.ts';
import { DataViewStore, type ItemRecord } from '../../../../../common/main/lib/component/stores.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { styleCaption } from './styleNames.ts';

/** The labels that each gallery shows, in the engine's order; the first entry takes lists away. */
const bullets = ['•', '○', '▪', '❖', '➢', '✓', '◊', '–'].map((sign) => [sign, sign, sign]);
const numbers = [
  ['1.', '2.', '3.'],
  ['1)', '2)', '3)'],
  ['I.', 'II.', 'III.'],
  ['A.', 'B.', 'C.'],
  ['a)', 'b)', 'c)'],
  ['a.', 'b.', 'c.'],
  ['i.', 'ii.', 'iii.'],
];
/** These number the headings of the document, and make some of the selected paragraphs. */
const ofHeadings = [
  ['Article I.', 'Section 1.01', '(a)'],
  ['Chapter 1', '', ''],
  ['I.', 'A.', '1.'],
  ['1.', '1.1.', '1.1.1.'],
];
const multilevels = [['1)', 'a)', 'i)'], ['1.', '1.1.', '1.1.1.'], ['❖', '➢', '▪'], ...ofHeadings];

/** The kinds of lists, by the numbers under which the engine knows them. */
export const listGalleries = [bullets, numbers, multilevels] as const;

function preview(labels: readonly string[], isStaggered: boolean, none: string): Markup {
  if (!labels.length) return html`<span class="list-preview none">${none}</span>`;
  const words = (level: number): Markup =>
    ofHeadings.includes(labels as string[]) ? html`<b>${styleCaption(`heading ${level + 1}`)}</b>` : html`<i></i>`;
  return html`<span class="list-preview ${isStaggered && 'staggered'}">${labels.map((label, level) => html`<span>${label}${words(level)}</span>`)}</span>`;
}

/** What the menu of a gallery says, and whom it tells of a choice. */
export interface ListMenuOptions {
  readonly none: string;
  readonly settings: string;
  /** What the first paragraph of the list at the cursor has in front. */
  getLabel(): string;
  /** Gets the place of the chosen list, from 1 on, or -1 for none. */
  onPick(subtype: number): void;
  onSettings(): void;
}

/** A menu with a gallery of lists, and below it the way to all their settings. */
export function listMenu(type: number, { none, settings, getLabel, onPick, onSettings }: ListMenuOptions): Menu {
  const menu = new Menu({
    items: [
      { template: () => html`<div class="menu-picker"></div>` },
      { caption: '--' },
      { caption: settings, value: 'settings' },
    ],
  });
  menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
    if (value === 'settings') onSettings();
  });
  const entries = [[], ...listGalleries[type]!];
  menu.once('show:before', () => {
    menu.makeItems();
    const gallery = new DataViewControl({
      el: menu.menuRoot.querySelector<HTMLElement>('.menu-picker'),
      parentMenu: menu,
      cls: 'list-gallery',
      showLast: false,
      store: new DataViewStore(entries.map((labels, index) => ({ labels, value: index || -1 }))),
      itemTemplate: ({ labels }) => preview(labels as string[], type === 2, none),
    });
    gallery.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
      onPick(Number(record.get('value'))),
    );
    // Lists of several levels have too much in common to be told apart by one.
    const mark = (): void => {
      const isCurrent = (_record: ItemRecord, index: number): boolean => (entries[index]![0] ?? '') === getLabel();
      gallery.selectRecord(type === 2 ? undefined : gallery.store.models.find(isCurrent), true);
    };
    menu.on('show:before', mark);
    mark();
  });
  return menu;
}
