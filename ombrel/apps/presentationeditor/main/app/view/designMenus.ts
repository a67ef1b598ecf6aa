import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('PE.Views.DesignMenus', {
  textForAll: 'Apply to all slides',
  textTheme: 'Theme {0}',
});

/** The width of a picture, in pixels. */
const pictureWidth = 120;

/** The names of the themes, with numbers for those without one. */
const themeNames = (api: kwe_slides_api): string[] =>
  api.kwe_getThemeNames().map((name, index) => name || t.textTheme.replace('{0}', String(index + 1)));

/** Pictures with their names, and titles before some. They are painted one after the other, as long as the menu is open. */
function fillGallery(
  menu: Menu,
  { presentation }: kwe_slides_api,
  names: readonly string[],
  current: number,
  paint: (index: number, canvas: HTMLCanvasElement) => void,
  titles: ReadonlyMap<number, string> = new Map(),
): void {
  const { Width = 4, Height = 3 } = presentation ?? {};
  const width = Math.round(pictureWidth * devicePixelRatio);
  const height = Math.round((width * Height) / Width);
  for (const [value, caption] of names.entries()) {
    if (titles.has(value)) {
      if (value) menu.addItem({ caption: '--' });
      menu.addItem({ caption: titles.get(value)!, disabled: true });
    }
    menu.addItem({
      caption,
      value,
      checkable: true,
      checked: value === current,
      template: ({ id }) =>
        html`<a id="${id}" class="menu-item" tabindex="-1"><canvas width="${width}" height="${height}"></canvas><span class="menu-item-caption">${caption}</span></a>`,
    });
  }
  const canvases = menu.items.flatMap(({ el }) => el.querySelector('canvas') ?? []);
  const paintNext = (index: number): void => {
    const canvas = canvases[index];
    if (!canvas?.isConnected || !menu.isVisible()) return;
    paint(index, canvas);
    setTimeout(() => paintNext(index + 1));
  };
  setTimeout(() => paintNext(0));
}

/** The themes of the file, and whom the chosen one is for. */
export function fillThemes(menu: Menu, api: kwe_slides_api, choice: { isForAll: boolean }): void {
  menu.addItem({ caption: t.textForAll, checkable: true, checked: choice.isForAll, stopPropagation: true });
  menu.items[0]!.on('toggle', (_item: MenuItem, isChecked: boolean) => {
    choice.isForAll = isChecked;
  });
  menu.addItem({ caption: '--' });
  fillGallery(menu, api, themeNames(api), api.kwe_getCurrentThemeIndex(), (index, canvas) =>
    api.kwe_drawTheme(index, canvas),
  );
}

/** The layouts of the slide's theme, and those of the others. */
export function fillLayouts(menu: Menu, api: kwe_slides_api, isMarked: boolean): void {
  const paint = (index: number, canvas: HTMLCanvasElement): void => api.kwe_drawLayout(index, canvas);
  const [themes, names] = [api.kwe_getThemesOfLayouts(), themeNames(api)];
  const titles = new Map(themes.size > 1 ? Array.from(themes, ([index, theme]) => [index, names[theme]!]) : []);
  fillGallery(menu, api, api.kwe_getLayoutNames(), isMarked ? api.kwe_getCurrentLayoutIndex() : -1, paint, titles);
}
