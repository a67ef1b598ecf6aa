/*
 * Adds the toolbar buttons for themes, layouts, background and slide size, and turns picks in
 * their menus into calls on the slides API. onLaunch builds the controls while the API may still
 * be null, so the handlers read it from the controller when they run. What fills the theme and
 * layout menus, and the size dialog, are loaded only when needed. Picks that would change slides
 * are dropped in view mode.
 */
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import { lateMenu } from '../../../../common/main/app/view/theme/lateMenu.ts';
import type { ButtonOptions } from '../../../../common/main/lib/component/Button.ts';
import { addIcons } from '../../../../common/main/lib/component/icons/sprite.ts';
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Toolbar } from '../../../../documenteditor/main/app/view/Toolbar.ts';

const t = texts('PE.Controllers.Design', {
  capThemes: 'Themes',
  tipThemes: 'Give slides another theme of this file',
  capLayout: 'Layout',
  tipLayout: 'Change the layout of the slide',
  capBackground: 'Background',
  tipBackground: 'Change what lies behind the drawings',
  capSize: 'Slide Size',
  tipSize: 'Change the format of all slides',
  textStandard: 'Standard (4:3)',
  textWide: 'Widescreen (16:9)',
  textOtherSize: 'Other size…',
});

/** In millimetres, to the very unit of the files. */
const formats = [
  ['textStandard', 254, 190.5],
  ['textWide', 1016 / 3, 190.5],
] as const;
/**
 * The formats carry their index as value, so a word here cannot be taken for one of them.
 */
const otherSize = 'other';

/** How slides look: their theme, their layout and what lies behind everything. */
export class Design extends Controller {
  api: kwe_slides_api | null = null;
  toolbar!: Toolbar;
  /** What is chosen next is for all slides. */
  isForAll = false;

  override onLaunch(): void {
    addIcons({
      'btn-themes': { line: 'M2.5 5.5h11v9h-11zM6 5.5v-2h11.5v9h-4', accentFill: 'M4.5 11h7v1.5h-7z' },
      'btn-slide-layout': { line: 'M2.5 4.5h15v11h-15z', accent: 'M5 7.5h10M5 10h4.5v3H5zM12 10h3M12 13h3' },
      'btn-slide-size': { line: 'M2.5 5.5h15v9h-15z', accent: 'M5 10h10M7 8l-2 2 2 2M13 8l2 2-2 2' },
      'btn-slide-background': { line: 'M2.5 4.5h15v11h-15z', accent: 'M3 10l5-5M3 15L13 5M8 15l9-9M13 15l4-4' },
    });
    // The toolbar must have been made by its own controller before this one launches, as the
    // buttons below are added to it at once.
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    // Both menus use this one import; a module is evaluated only once, so whichever opens second
    // finds it loaded.
    const load = () => import('../view/designMenus.ts');
    this.addMenu('themes', t.capThemes, t.tipThemes, 'btn-themes', {
      load: async () => {
        const { fillThemes } = await load();
        return (menu, api) => fillThemes(menu, api, this);
      },
      // isForAll is read at the pick, not when the menu is filled, so a switch made in between
      // counts.
      choose: (api, index) => api.kwe_changeTheme(index, this.isForAll),
    });
    this.addMenu('slidelayout', t.capLayout, t.tipLayout, 'btn-slide-layout', {
      load: async () => {
        const { fillLayouts } = await load();
        return (menu, api) => fillLayouts(menu, api, true);
      },
      choose: (api, index) => api.kwe_changeLayout(index),
    });
    this.addButton('slidebackground', t.capBackground, t.tipBackground, 'btn-slide-background').on('click', () =>
      this.openBackground(),
    );
    this.addSizes();
  }

  private addSizes(): void {
    const menu = new Menu({
      items: [
        ...formats.map(([caption], value) => ({ caption: t[caption], value, checkable: true })),
        { caption: '--' },
        { caption: t.textOtherSize, value: otherSize },
      ],
    });
    // Compares proportions, not sizes: 254 by 190.5 gives 1.333 and 1016/3 by 190.5 gives 1.778,
    // and a difference below 0.01 counts as equal. Without a presentation the defaults give 0,
    // which matches neither format.
    menu.on('show:before', () => {
      const { Width = 0, Height = 1 } = this.api?.presentation ?? {};
      // Items are found by the index of their format, so the formats have to stay first in the
      // menu.
      for (const [index, [, width, height]] of formats.entries())
        menu.items[index]!.setChecked(Math.abs(width / height - Width / Height) < 0.01, true);
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      // The dialog checks the API and the view mode itself, once it has been loaded.
      if (value === otherSize) {
        void this.askSize();
        return;
      }
      const [, width, height] = formats[Number(value)]!;
      if (this.api && !this.api.isViewMode) this.api.kwe_changeSlideSize(width, height);
      this.toolbar.complete();
    });
    this.addButton('slidesize', t.capSize, t.tipSize, 'btn-slide-size', { menu });
  }

  private async askSize(): Promise<void> {
    const part = await loadDialog(() => import('../view/SlideSizeDialog.ts'));
    const { api } = this;
    // Asked only after the wait, since the dialog may have failed to load and the API or its view
    // mode may have changed meanwhile.
    if (!part || !api?.presentation || api.isViewMode) return;
    const { presentation } = api;
    new part.SlideSizeDialog(presentation, (size) => {
      // What the dialog hands back lies over the current size, so a missing side keeps its value:
      // { Width: 300 } on a slide of 254 by 190.5 gives 300 by 190.5.
      const { Width, Height } = { Width: presentation.Width, Height: presentation.Height, ...size };
      api.kwe_changeSlideSize(Width, Height);
    }).show();
  }

  /**
   * The options are spread last, so a caller can replace the class or the caption as well as add a
   * menu.
   */
  private addButton(name: string, caption: string, hint: string, icon: string, options: ButtonOptions = {}) {
    return this.toolbar.addButton(name, icon, hint, { cls: 'btn-toolbar x-huge icon-top', caption, ...options });
  }

  /**
   * Wires a menu whose contents come late: load brings the function that fills it, and choose gets
   * the value of the picked item as a number.
   */
  private addMenu(
    name: string,
    caption: string,
    hint: string,
    icon: string,
    {
      load,
      choose,
    }: {
      load(): Promise<(menu: Menu, api: kwe_slides_api) => void>;
      choose(api: kwe_slides_api, index: number): void;
    },
  ): void {
    const menu = lateMenu('design-menu', async () => {
      const fill = await load();
      // The API is looked up after loading, and without one the menu is not filled.
      return (filled) => this.api && fill(filled, this.api);
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (this.api && !this.api.isViewMode) choose(this.api, Number(value));
      // Reached in view mode too, so the toolbar learns that the press is over even if nothing was
      // changed.
      this.toolbar.complete();
    });
    this.addButton(name, caption, hint, icon, { menu });
  }

  setApi(api: kwe_slides_api): this {
    this.api = api;
    return this;
  }

  /** The settings of the slide are there while nothing on it is selected. */
  private openBackground(): void {
    this.api?.kwe_selectSlide();
    this.getApplication().getController('RightMenu')?.onRightMenuOpen('slide');
  }
}
