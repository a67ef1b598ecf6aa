import { DataViewControl } from '../../../../../common/main/lib/component/DataView.ts';
import { Menu } from '../../../../../common/main/lib/component/Menu.ts';
import { DataViewStore, type ItemRecord } from '../../../../../common/main/lib/component/stores.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';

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
const multilevels = [
  ['1)', 'a)', 'i)'],
  ['1.', '1.1.', '1.1.1.'],
  ['❖', '➢', '▪'],
  ['Article I.', 'Section 1.01', '(a)'],
  ['Chapter 1', '', ''],
  ['I.', 'A.', '1.'],
  ['1.', '1.1.', '1.1.1.'],
];

/** The kinds of lists, by the numbers under which the engine knows them. */
export const listGalleries = [bullets, numbers, multilevels] as const;

const preview = (labels: readonly string[], isStaggered: boolean, none: string): Markup =>
  labels.length
    ? html`<span class="list-preview ${isStaggered && 'staggered'}">${labels.map((label) => html`<span>${label}<i></i></span>`)}</span>`
    : html`<span class="list-preview none">${none}</span>`;

/** A menu with a gallery of lists: reports the place of the chosen one, from 1 on, or -1 for none. */
export function listMenu(type: number, none: string, onPick: (subtype: number) => void): Menu {
  const menu = new Menu({ items: [{ template: () => html`<div class="menu-picker"></div>` }] });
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
  });
  return menu;
}
