/*
 * Adds two large buttons to the toolbar, whose menus change the colours and the fonts of the theme
 * through the engine. Launching needs no engine: the menus ask for the api when they are filled or
 * clicked, so setApi may come later. What fills the menus is imported on demand, and a choice goes
 * from the clicked item's value to the engine, after which the toolbar is told that the action is
 * complete.
 */
import type { ThemeFonts } from '#pravik/common/api/themeApi.ts';
import { addIcons } from '../../lib/component/icons/sprite.ts';
import type { Menu } from '../../lib/component/menus/Menu.ts';
import type { MenuItem } from '../../lib/component/menus/MenuItem.ts';
import { Controller } from '../../lib/core/Controller.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { texts } from '../../lib/util/Locale.ts';
import type { RibbonBar } from '../view/RibbonBar.ts';
import { lateMenu } from '../view/theme/lateMenu.ts';

const t = texts('DE.Controllers.ThemeMenus', {
  capColors: 'Colors',
  tipColors: 'Change the colors of the theme',
  capFonts: 'Fonts',
  tipFonts: 'Change the fonts of the theme',
});

/** The colours and the fonts of the theme: texts, tables, charts and drawings follow them. */
export class ThemeMenus extends Controller {
  api: FrameApi | null = null;
  #toolbar!: RibbonBar;

  override onLaunch(): void {
    addIcons({
      'btn-theme-colors': { line: 'M3.5 3.5h13v13h-13z', accentFill: 'M4 4h6v6H4zM10 10h6v6h-6z' },
      'btn-theme-fonts': {
        line: 'M3 15.5l4.5-11 4.5 11M4.7 11.5h5.6',
        accent: 'M17 10.5v5M17 13a2 2 0 1 1-4 0 2 2 0 0 1 4 0z',
      },
    });
    this.#toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    // The menus and the fonts dialog share this one module. Calling import again gives the module
    // that is already loaded, so repeated calls are cheap.
    const load = () => import('../../../../documenteditor/main/app/view/theme/themeMenus.ts');
    this.addMenu('themecolors', t.capColors, t.tipColors, 'btn-theme-colors', {
      load: async () => (await load()).fillColorSchemes,
      choose: (api, value) => api.kwe_changeColorSchemeByIdx(Number(value)),
    });
    this.addMenu('themefonts', t.capFonts, t.tipFonts, 'btn-theme-fonts', {
      load: async () => (await load()).fillFontSchemes,
      // An item with a value names fonts to apply; an item without one opens the dialog for
      // choosing them.
      choose: (api, value) => {
        if (value) api.kwe_changeThemeFonts(value as ThemeFonts);
        else void load().then(({ openFontsDialog }) => openFontsDialog(api));
      },
    });
  }

  private addMenu(
    name: string,
    caption: string,
    hint: string,
    icon: string,
    {
      load,
      choose,
    }: { load(): Promise<(menu: Menu, api: FrameApi) => void>; choose(api: FrameApi, value: unknown): void },
  ): void {
    // The filling function is awaited first, and the api is read only when the menu is filled.
    // Without an engine, nothing is filled in.
    const menu = lateMenu('theme-menu', async () => {
      const fill = await load();
      return (filled) => this.api && fill(filled, this.api);
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (this.api) choose(this.api, value);
      this.#toolbar.complete();
    });
    this.#toolbar.addButton(name, icon, hint, { cls: 'btn-toolbar x-huge icon-top', caption, menu });
  }

  setApi(api: FrameApi): this {
    this.api = api;
    return this;
  }
}
