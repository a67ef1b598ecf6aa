import { type MathGroup, type MathTypes, mathTemplate } from '#pravik/word/math/equationTemplates.ts';
import { DataViewControl } from '../../../lib/component/lists/DataView.ts';
import { Menu } from '../../../lib/component/menus/Menu.ts';
import { SeenPictures } from '../../../lib/component/seenPictures.ts';
import { DataViewGroupStore, DataViewStore, type ItemRecord } from '../../../lib/component/stores.ts';
import { html } from '../../../lib/core/markup.ts';
import { texts } from '../../../lib/util/Locale.ts';

const t: Readonly<Record<MathGroup, string>> = texts('DE.Views.EquationGallery', {
  formula: 'Formulas',
  fraction: 'Fractions',
  script: 'Scripts',
  radical: 'Radicals',
  integral: 'Integrals',
  operator: 'Large operators',
  bracket: 'Brackets',
  function: 'Functions',
  accent: 'Accents',
  limit: 'Limits and logarithms',
  matrix: 'Matrices',
  symbol: 'Symbols',
  greek: 'Greek letters',
});

/** What the gallery asks of the engine, and whom it tells. */
export interface EquationGalleryOptions {
  getTypes(): readonly MathTypes[];
  /** Asks for pictures: `show` gets each when it is drawn. */
  draw(
    types: number[],
    show: (type: number, picture: { imageUrl: string; width: number; height: number }) => void,
  ): void;
  onChosen(type: number): void;
}

/** A gallery of equations to begin with. It is filled when it first opens, and drawn as far as it is seen. */
export function makeEquationMenu({ getTypes, draw, onChosen }: EquationGalleryOptions): Menu {
  const menu = new Menu({
    items: [{ template: () => html`<div class="menu-picker equation-picker"></div>` }],
    // The settings below the gallery are no choice of an equation.
    scrollToCheckedItem: false,
  });
  menu.once('show:before', () => {
    menu.makeItems();
    const el = menu.menuRoot.querySelector<HTMLElement>('.menu-picker')!;
    const types = getTypes();
    // Each is called by what people would type for it.
    const entries = types.flatMap(({ group, types: own }) =>
      own.map((value) => ({ group, value, tip: mathTemplate(value) })),
    );
    const store = new DataViewStore(entries);
    const groups = new DataViewGroupStore(types.map(({ group: id }) => ({ id, caption: t[id] })));
    const gallery = new DataViewControl({
      el,
      parentMenu: menu,
      store,
      groups,
      showLast: false,
      itemTemplate: ({ value, imageUrl, width, height }) =>
        imageUrl
          ? html`<img src="${imageUrl}" width="${width}" height="${height}" alt="">`
          : html`<span data-unseen="${value}"></span>`,
    });
    gallery.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
      onChosen(Number(record.get('value'))),
    );
    const pictures = new SeenPictures(el, (places) =>
      draw(
        places.map(({ dataset }) => Number(dataset['unseen'])),
        (value, picture) => store.findWhere({ value })?.set({ ...picture }),
      ),
    );
    menu.on('show:after', () => pictures.follow());
  });
  return menu;
}
