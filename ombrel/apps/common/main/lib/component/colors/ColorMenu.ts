import { html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import type { PaletteColor, PaletteThemeColor } from '../../util/ThemeColor.ts';
import { getId } from '../BaseView.ts';
import { Menu, type MenuOptions } from '../menus/Menu.ts';
import { MenuItem } from '../menus/MenuItem.ts';
import { ThemeColorPalette, type ThemeColorPaletteOptions } from './ThemeColorPalette.ts';

const menuTexts = texts('Common.UI.ButtonColored', {
  textAutoColor: 'Automatic',
  textNewColor: 'More colors…',
  textEyedropper: 'Eyedropper',
});

export interface ColorMenuOptions extends MenuOptions {
  /** The automatic colour, six hex digits, where there is one. */
  auto?: string | undefined;
  palette?: ThemeColorPaletteOptions | undefined;
  /** Colours can be taken from the document: "eyedropper:start" (menu) asks for one. */
  eyedropper?: boolean | undefined;
}

/**
 * The menu of a colour button: the automatic colour, a palette, and the way to mix a colour. "color:select" (menu, colour)
 * and "auto:select" (menu) tell of a choice. The palette is made when the menu first opens.
 */
export class ColorMenu extends Menu {
  readonly autoItem: MenuItem | null;
  #picker: ThemeColorPalette | undefined;
  #themeColors: [readonly PaletteThemeColor[], (readonly string[])?] | undefined;
  #value: PaletteColor | undefined;
  readonly #paletteOptions: ThemeColorPaletteOptions;
  readonly #paletteId: string;

  constructor({ auto, palette = {}, eyedropper, ...options }: ColorMenuOptions = {}) {
    const paletteId = getId('color-menu-');
    const swatch = html`<span class="menu-color" style="background: #${auto}"></span>`;
    const autoItem = auto
      ? new MenuItem({
          caption: menuTexts.textAutoColor,
          template: (item) =>
            html`<a class="menu-item" tabindex="-1">${swatch}<span class="menu-item-caption">${item.caption}</span></a>`,
        })
      : null;
    super({
      ...options,
      items: [
        ...(autoItem ? [autoItem, { caption: '--' }] : []),
        { template: () => html`<div id="${paletteId}"></div>` },
        { caption: '--' },
        ...(eyedropper ? [{ caption: menuTexts.textEyedropper, value: 'eyedropper' }] : []),
        { caption: menuTexts.textNewColor, value: 'new' },
      ],
    });
    this.autoItem = autoItem;
    this.#paletteOptions = palette;
    this.#paletteId = paletteId;
    this.on('show:before', () => this.picker);
    this.on('item:click', (_menu: Menu, item: MenuItem) => {
      if (item === autoItem) this.trigger('auto:select', this);
      else if (item.value === 'new') this.picker?.addNewColor();
      else if (item.value === 'eyedropper') this.trigger('eyedropper:start', this);
    });
  }

  /** The palette, once the menu has a place in the page. */
  get picker(): ThemeColorPalette | undefined {
    if (this.#picker || !this.rendered) return this.#picker;
    this.makeItems();
    const index = this.autoItem ? 2 : 0;
    const el = this.menuRoot.querySelector<HTMLElement>(`#${this.#paletteId}`);
    const picker = new ThemeColorPalette({ ...this.#paletteOptions, el, outerMenu: { menu: this, index } });
    this.#picker = picker;
    this.setInnerMenu([{ menu: picker, index }]);
    picker.on('select', ([, color]: [ThemeColorPalette, PaletteColor]) => this.trigger('color:select', this, color));
    if (!this.#paletteOptions.colors) picker.updateColors(...(this.#themeColors ?? ([[]] as const)));
    if (this.#value) this.select(this.#value);
    return picker;
  }

  /** The colours of the document's theme, as `ThemeColorPalette.updateColors` takes them. */
  updateColors(effectcolors: readonly PaletteThemeColor[], standartcolors?: readonly string[]): void {
    this.#themeColors = [effectcolors, standartcolors];
    this.#picker?.updateColors(effectcolors, standartcolors);
  }

  /** Marks the colour in force; "auto" for the automatic one. */
  select(color: PaletteColor): void {
    this.#value = color;
    const isAuto = color === 'auto';
    this.autoItem?.link?.classList.toggle('selected', isAuto);
    if (isAuto) this.#picker?.clearSelection();
    else this.#picker?.select(color, true);
  }
}
