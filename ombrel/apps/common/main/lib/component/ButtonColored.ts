import { element, html } from '../core/markup.ts';
import type { PaletteColor, PaletteThemeColor } from '../util/ThemeColor.ts';
import { Button, type ButtonOptions } from './Button.ts';
import { ColorMenu } from './colors/ColorMenu.ts';
import type { ThemeColorPalette, ThemeColorPaletteOptions } from './colors/ThemeColorPalette.ts';

export interface ButtonColoredOptions extends ButtonOptions {
  /** The form of the colour bar; false leaves it out. */
  colorLine?: boolean | 'line' | 'box';
  /** There is an automatic colour: the given one, or black. */
  auto?: boolean | { color: string };
  color?: PaletteColor;
  /** How the palette is made of a button whose `menu` is true. */
  palette?: ThemeColorPaletteOptions;
  /** Colours can be taken from the document, as its owner sees to. */
  eyedropper?: boolean;
}

/**
 * A button with a bar under its icon, which shows a colour. With `menu` true it has a menu of colours: "color:select"
 * (button, colour) and "auto:select" (button, automatic colour) tell of a choice.
 */
export class ButtonColored extends Button {
  declare options: ButtonColoredOptions;
  colorEl: HTMLElement | null = null;
  readonly autocolor: string | undefined;
  color: PaletteColor | undefined;
  #isAuto = false;

  constructor(options: ButtonColoredOptions = {}) {
    super(options);
    const { auto, palette, eyedropper } = options;
    if (auto) this.autocolor = typeof auto === 'object' ? auto.color : '000000';
    if (options.menu === true) {
      const menu = new ColorMenu({ auto: this.autocolor, palette, eyedropper });
      this.menu = menu;
      menu.on('color:select', (_menu: ColorMenu, color: PaletteColor) => {
        this.setColor(color);
        this.trigger('color:select', this, color);
      });
      menu.on('auto:select', () => {
        this.setColor('auto');
        this.trigger('auto:select', this, this.autocolor);
      });
    }
    if (new.target === ButtonColored) this.renderIntoOptions();
  }

  override render(parentEl?: HTMLElement | string | null): this {
    if (this.rendered) return this;
    super.render(parentEl);
    const { colorLine = true, color } = this.options;
    if (colorLine !== false) {
      const kind = colorLine === 'box' ? 'box' : 'line';
      this.colorEl = element(html`<div class="btn-color-value-${kind}"></div>`);
      const isOnArrow = this.btnMenuEl && this.cls.includes('huge');
      (isOnArrow ? this.btnMenuEl! : this.btnEl).append(this.colorEl);
    }
    if (color) this.setColor(color);
    return this;
  }

  get #colorMenu(): ColorMenu | undefined {
    return this.menu instanceof ColorMenu ? this.menu : undefined;
  }

  /** The palette of a button that has its own, once it is made. */
  get colorPicker(): ThemeColorPalette | undefined {
    return this.#colorMenu?.picker;
  }

  updateColors(effectcolors: readonly PaletteThemeColor[], standartcolors?: readonly string[]): void {
    this.#colorMenu?.updateColors(effectcolors, standartcolors);
  }

  setColor(color: PaletteColor): void {
    const { auto, colorLine } = this.options;
    this.#isAuto = color === 'auto' && Boolean(auto);
    this.color = this.#isAuto ? this.autocolor! : color;
    this.#colorMenu?.select(color);
    if (!this.colorEl) return;
    const isTransparent = this.color === 'transparent';
    const digits = typeof this.color === 'string' ? this.color : this.color.color;
    this.colorEl.style.background = isTransparent ? 'transparent' : `#${digits}`;
    this.colorEl.classList.toggle('bordered', isTransparent || colorLine === 'box');
  }

  isAutoColor(): boolean {
    return this.#isAuto;
  }
}
