/*
 * Draws a grid of colour cells from the list `colors` and tracks which one is marked. The position
 * of an entry becomes its cell's idx, the way back from a click or a key to the colour; cells past
 * the end of the list hold the person's own colours from local storage. Rendering rebuilds the
 * cells, so updateColors changes the list first, and render then marks the chosen colour again.
 * Arrow keys move only the mark and `value`; select and selectByRGB record the colour in force, to
 * which the mark returns when focus leaves.
 */
import { listen, resolveElement } from '../../core/dom.ts';
import { localStorage } from '../../core/localStorage.ts';
import { html, type Markup } from '../../core/markup.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import { getOffset } from '../../util/geometry.ts';
import { texts } from '../../util/Locale.ts';
import type { PaletteColor, PaletteThemeColor } from '../../util/ThemeColor.ts';
import { BaseView, type ControlOptions, getId } from '../BaseView.ts';
import { isRTL } from '../direction.ts';
import type { DropdownKeyEvent } from '../dropdownKeys.ts';
import { windowLevel } from '../fields/InputField.ts';
import { consume, Keys } from '../keys.ts';
import { buildGrid, type GridPlace, type ItemGrid, moveInGrid } from '../lists/itemGrid.ts';
import type { Menu } from '../menus/Menu.ts';
import { MenuManager } from '../menus/MenuManager.ts';
import { getColorName } from './colors.ts';
import { ExtendedColorDialog } from './ExtendedColorDialog.ts';

const paletteTexts = texts('Common.UI.ThemeColorPalette', {
  textColors: 'Colors',
  textThemeColors: 'Theme colors',
  textStandartColors: 'Standard colors',
  textRecentColors: 'Custom colors',
  textTransparent: 'Transparent',
});

const standardColors = [
  'C00000',
  'FF0000',
  'FFC000',
  'FFFF00',
  '92D050',
  '00B050',
  '00B0F0',
  '0070C0',
  '002060',
  '7030A0',
];

export interface ThemeColorPaletteOptions extends ControlOptions {
  /** How many colours of the theme there are, one column each. */
  themecolors?: number;
  /** How many shades each of them has. */
  effects?: number;
  /** Cells of the standard section, with the transparent one. */
  standardcolors?: number;
  /**
   * Takes one of the standardcolors cells: of 10, 9 are left for colours.
   */
  transparent?: boolean;
  /** Places for colours that the person mixed, and how many of those are kept. */
  dynamiccolors?: number;
  /** Palettes of different use keep lists of their own. */
  storageSuffix?: string;
  hideEmptyColors?: boolean;
  /** The colour of the moment can be chosen again. */
  allowReselect?: boolean;
  /** Cells tell their names; a list gives those of a palette of plain colours. */
  colorHints?: boolean | readonly string[];
  /** What the cells show, in place of what the counts give. */
  colors?: readonly PaletteEntry[];
  value?: string;
  cls?: string;
  /**
   * "none" leaves out the arrow keys, Return and Space, and also the return of the mark when focus
   * leaves.
   */
  keyMoveDirection?: 'both' | 'none';
  /**
   * The menu around the palette, and the position it is told when up or down finds no further cell
   * here.
   */
  outerMenu?: { menu: Menu; index: number };
}

/** A title, "-" for a line, "transparent", six hex digits, or a colour of the theme. */
export type PaletteEntry = string | PaletteThemeColor;

interface ColorItem extends Partial<GridPlace> {
  el: HTMLElement;
  index: number;
}

const defaults = {
  themecolors: 10,
  effects: 5,
  standardcolors: 10,
  dynamiccolors: 10,
  allowReselect: true,
  colorHints: true,
  storageSuffix: '',
} satisfies ThemeColorPaletteOptions;

const hexDigits = /#?([a-fA-F0-9]{6})/;

/** The colours that a menu offers: those of the theme, standard ones, and the person's own. */
export class ThemeColorPalette extends BaseView<ThemeColorPaletteOptions> {
  static override readonly options: object = defaults;
  /**
   * Narrows the type only: a real field would be initialised after super() and could wipe the
   * options set there.
   */
  declare options: ThemeColorPaletteOptions & Required<Pick<ThemeColorPaletteOptions, keyof typeof defaults>>;

  colors: PaletteEntry[];
  value: string | undefined;
  /** The colour as its owner keeps it. */
  currentColor: unknown;
  /**
   * The idx of the cell last marked, not its place in colorItems. Titles and lines count for idx,
   * so behind a title the first cell has idx 1 and place 0.
   */
  lastSelectedIdx = -1;
  colorItems: ColorItem[] = [];
  /**
   * Measured at the first need and dropped when the cells are rebuilt or the own colours change,
   * since places then shift.
   */
  _layoutParams: ItemGrid | undefined;
  tipZIndex: number | undefined;
  colorHints: boolean | readonly string[];
  _isdlgopen = false;
  /** The colour in force, while keys move the mark. */
  #chosen: PaletteColor | undefined;
  readonly selectedCls = 'selected';
  readonly emptyColorsClass = 'hidden-color';
  readonly colorRe = /color-([a-fA-F0-9]{6})/;

  constructor(options: ThemeColorPaletteOptions = {}) {
    super(options);
    const { themecolors, effects, standardcolors, transparent } = this.options;
    this.value = options.value?.toUpperCase();
    this.colorHints = this.options.colorHints;
    this.colors = options.colors
      ? [...options.colors]
      : this.generateColorData(themecolors, effects, standardcolors, Boolean(transparent));
    // A subclass has not set its own fields yet at this point, so rendering is left to it.
    if (options.el && new.target === ThemeColorPalette) this.render();
  }

  /**
   * White cells hold the places until updateColors brings the colours: objects for the theme,
   * strings for the standard section, which is how updateColors knows the list to read. With 10
   * colours, 5 effects and 10 standard cells including the transparent one, there are 74 entries:
   * 63 up to the second line, then a title, "transparent" and 9 colours.
   */
  generateColorData(
    themecolors: number,
    effects: number,
    standardcolors: number,
    transparent: boolean,
  ): PaletteEntry[] {
    const shades = (count: number): PaletteEntry[] =>
      Array.from({ length: count }, () => ({ color: 'FFFFFF', effectId: 1 }));
    const result: PaletteEntry[] = [];
    if (themecolors > 0) {
      result.push(paletteTexts.textThemeColors, ...shades(themecolors));
      if (effects > 0) result.push('-');
      result.push(...shades(themecolors * effects));
      if (standardcolors > 0) result.push('-');
    }
    if (standardcolors > 0) {
      result.push(paletteTexts.textStandartColors);
      if (transparent) result.push('transparent');
      result.push(...Array.from({ length: standardcolors - Number(transparent) }, () => 'FFFFFF'));
    }
    return result;
  }

  /**
   * Any other string is a title, so colours in the list need exactly six digits without "#".
   */
  private isCell(entry: PaletteEntry): boolean {
    return typeof entry === 'object' || entry === 'transparent' || /^[a-fA-F0-9]{6}$/.test(entry);
  }

  private entryMarkup(entry: PaletteEntry, index: number): Markup {
    if (entry === '-') return html`<div class="divider" role="separator"></div>`;
    if (!this.isCell(entry)) return html`<div class="palette-color-caption">${entry}</div>`;
    if (entry === 'transparent') {
      return html`<a class="color-transparent" idx="${index}" role="option" aria-label="${paletteTexts.textTransparent}" tabindex="-1"><em><span></span></em></a>`;
    }
    const color = typeof entry === 'string' ? entry.toUpperCase() : entry.color.toUpperCase();
    const effect = typeof entry === 'object' && html` effectid="${entry.effectId}"`;
    return html`<a class="palette-color color-${color}" idx="${index}" role="option" tabindex="-1"${effect}><em><span style="background: #${color}"></span></em></a>`;
  }

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    const { dynamiccolors, cls = '' } = this.options;
    // Own colours are numbered on from the list: after 74 entries, ten of them have idx 74 to 83,
    // where colorOf finds no entry and reads the cell's attribute.
    const own = Array.from(
      { length: dynamiccolors },
      (_, index) =>
        html`<a class="color-dynamic-${index} dynamic-empty-color ${this.emptyColorsClass}" idx="${this.colors.length + index}" role="option" tabindex="-1"><em><span></span></em></a>`,
    );
    this.setContent(html`<div class="theme-colorpalette ${cls}" role="listbox" aria-label="${paletteTexts.textColors}" tabindex="0">
      ${this.colors.map((entry, index) => this.entryMarkup(entry, index))}
      ${dynamiccolors > 0 && html`<div class="palette-color-dynamiccolors ${this.emptyColorsClass}"><div class="palette-color-caption">${paletteTexts.textRecentColors}</div>${own}</div>`}
    </div>`);
    this.colorItems = this.findAll('a').map((el, index) => ({ el, index }));
    this._layoutParams = undefined;
    this.tipZIndex = windowLevel(this.el);
    // The frame is new each time: the view's own element would hear clicks once more after each rendering.
    listen(this.find('.theme-colorpalette')!, 'click', 'a', (event: MouseEvent, cell) => this.onCellClick(event, cell));
    this.attachKeyEvents();
    // Has to come before the selection below, which may look for a stored colour by the attribute
    // set here.
    this.updateCustomColors();
    this.showHints();
    // The chosen colour goes first: `value` may only be where the keys have moved the mark.
    const shown = this.#chosen ?? this.value;
    if (shown) this.select(shown, true);
    return this;
  }

  private showHints(): void {
    if (!this.colorHints) return;
    const names = this.colorHints;
    // A list of names serves one rendering; later ones name the cells by their colours.
    this.colorHints = true;
    const transparent = this.find('.color-transparent');
    if (transparent) this.createTip(transparent, paletteTexts.textTransparent);
    const { themecolors, effects } = this.options;
    if (!themecolors && !effects) this.updateHints(typeof names === 'boolean' ? undefined : names);
  }

  /** Gives the cells their names: the given ones, or those of their colours. */
  updateHints(values?: readonly string[]): void {
    if (!this.colorHints) return;
    // Positions in the list of names count plain cells only: titles, the transparent cell and own
    // colours take none.
    for (const [index, cell] of this.findAll('.palette-color').entries()) {
      const color = this.colorRe.exec(cell.className)?.[1];
      const name = values?.[index] ?? (color && getColorName(color));
      this.createTip(cell, name ?? '');
    }
  }

  /** The tip itself is made when the pointer first comes. */
  createTip(cell: HTMLElement, name: string): void {
    // The attribute shows that the listener is there, so a new name doesn't add a second one. The
    // listener reads the name when the pointer comes, and so gets the latest.
    if (!cell.hasAttribute('color-name')) {
      cell.addEventListener(
        'pointerover',
        () => {
          const title = cell.getAttribute('color-name') ?? '';
          new Tooltip(cell, { title, placement: 'cursor', ...(this.tipZIndex && { zIndex: this.tipZIndex }) });
        },
        { once: true },
      );
    }
    // A tip that was already made doesn't look at the attribute again.
    Tooltip.of(cell)?.setTitle(name);
    cell.setAttribute('color-name', name);
    cell.setAttribute('aria-label', name);
  }

  /**
   * Shows the colours of the document's theme and the standard ones. The list holds, as the engine gives them, all shades
   * of the first theme colour, then those of the second, and so on.
   */
  updateColors(effectcolors: readonly PaletteThemeColor[], standartcolors: readonly string[] = standardColors): void {
    const { themecolors, effects } = this.options;
    const perColor = effects + 1;
    let theme = 0;
    let standard = 0;
    this.colors = this.colors.map((entry) => {
      if (typeof entry === 'object') {
        // Cells run row by row, but the given list runs column by column. With 10 columns and 5
        // effects, cell 12 is in row 1 and column 2, and takes the colour at 2 * 6 + 1 = 13.
        const [row, column] = [Math.floor(theme / themecolors), theme % themecolors];
        theme += 1;
        return effectcolors[column * perColor + row] ?? entry;
      }
      // The transparent cell is passed by without using up a standard colour.
      if (entry === 'transparent' || !this.isCell(entry)) return entry;
      standard += 1;
      return standartcolors[standard - 1] ?? entry;
    });
    this.render();
    this.updateHints();
  }

  private get storageKey(): string {
    return `kwe.${localStorage.getId()}.colors.custom${this.options.storageSuffix}`;
  }

  private loadCustomColors(): string[] {
    // An absent or empty item splits into one empty string, which the filter drops.
    return (localStorage.getItem(this.storageKey) ?? '').split(',').filter(Boolean);
  }

  saveCustomColor(color: string): boolean {
    const colors = this.loadCustomColors();
    const added = color.toUpperCase();
    if (colors.includes(added)) return false;
    colors.push(added);
    // New colours go to the end and the oldest fall off the front: with 10 places, the eleventh
    // pushes out the first.
    localStorage.setItem(this.storageKey, colors.slice(-this.options.dynamiccolors).join(',').toUpperCase());
    return true;
  }

  private fillSlot(slot: HTMLElement, color: string | undefined): void {
    slot.classList.toggle('dynamic-empty-color', !color);
    slot.classList.toggle(this.emptyColorsClass, !color && Boolean(this.options.hideEmptyColors));
    slot.querySelector('span')!.style.background = color ? `#${color}` : '';
    if (color) slot.setAttribute('color', color);
    else slot.removeAttribute('color');
    if (color) this.createTip(slot, getColorName(color));
  }

  /** Shows the stored colours, in their order. */
  updateCustomColors(): void {
    const colors = this.loadCustomColors();
    const slots = this.findAll('[class*="color-dynamic-"]');
    for (const [index, slot] of slots.entries()) this.fillSlot(slot, colors[index]);
    this.find('.palette-color-dynamiccolors')?.classList.toggle(this.emptyColorsClass, colors.length === 0);
    this._layoutParams = undefined;
  }

  setCustomColor(text: string): void {
    const color = hexDigits.exec(text)?.[1];
    if (!color) return;
    this.saveCustomColor(color);
    this.#unmark();
    // The places are filled before select looks for the new colour among them.
    this.updateCustomColors();
    this.select(color, true);
  }

  addNewColor(defcolor?: string): void {
    const dialog = new ExtendedColorDialog();
    dialog.setColor(this.value || defcolor || '000000');
    this._isdlgopen = true;
    dialog.on('onmodalresult', (result: string) => {
      this._isdlgopen = false;
      const isAccepted = Number(result) === 1;
      if (isAccepted) {
        const color = dialog.getColor();
        // Marks the colour silently, so that the event below is the one "select" for it.
        this.setCustomColor(color);
        this.fireEvent('select', [this, color]);
      }
      this.fireEvent('close:extended', [this, isAccepted]);
    });
    dialog.show();
  }

  private cellOf(color: string): HTMLElement | null {
    if (color === 'transparent') return this.find('.color-transparent');
    // Cells of the list win over own colours. CSS.escape keeps other characters in a value from
    // breaking the selector.
    return this.find(`.color-${CSS.escape(color)}`) ?? this.find(`a[color="${CSS.escape(color)}"]`);
  }

  private mark(cell: HTMLElement | null, color: string): void {
    if (!cell) return;
    cell.classList.add(this.selectedCls);
    cell.setAttribute('aria-selected', 'true');
    cell.id ||= getId();
    this.find('.theme-colorpalette')?.setAttribute('aria-activedescendant', cell.id);
    this.lastSelectedIdx = Number.parseInt(cell.getAttribute('idx') ?? '-1', 10);
    // Moves with the mark, also when keys only look around; #chosen does not.
    this.value = color;
  }

  /** Chooses the cell of a colour, which its owner knows from elsewhere. */
  selectByRGB(rgb: PaletteColor, suppressEvent = false): void {
    this.#unmark();
    const given = typeof rgb === 'object' ? rgb.color : rgb;
    const color = hexDigits.exec(given)?.[1]?.toUpperCase() ?? given;
    const isColor = /^[a-fA-F0-9]{6}/.test(color) || color.endsWith('transparent');
    if (!isColor) return;
    // Read before mark, which sets `value` to the new colour.
    const isCurrent = color === this.value;
    this.mark(this.cellOf(color), color);
    if (isCurrent && !this.options.allowReselect) return;
    this.#chosen = color;
    if (!suppressEvent) this.fireEvent('select', [this, color]);
  }

  /** Chooses a colour; of a theme colour, exactly its own cell. */
  select(color: PaletteColor, suppressEvent = false): void {
    this.#unmark();
    const isTheme = typeof color === 'object';
    const text = (isTheme ? color.color : color).replace('#', '');
    const value = text === 'transparent' ? text : text.toUpperCase();
    // Two theme colours can have the same hex, and the effect id helps to tell their cells apart.
    // Without such a cell, the one that cellOf finds is taken.
    const own = isTheme ? this.find(`a[effectid="${color.effectId}"].color-${CSS.escape(value)}`) : null;
    this.mark(own ?? this.cellOf(value), value);
    this.value = value;
    // Kept as given, so that a theme colour finds its own cell again after a rendering or when
    // focus leaves.
    this.#chosen = color;
    if (!suppressEvent) this.fireEvent('select', [this, color]);
  }

  /** Forgets the colour in force. */
  clearSelection(): void {
    this.#unmark();
    this.#chosen = undefined;
    this.value = undefined;
  }

  /**
   * Takes away only the look of the mark; `value` and #chosen stay for the callers to set.
   */
  #unmark(): void {
    for (const cell of this.findAll(`a.${this.selectedCls}`)) {
      cell.classList.remove(this.selectedCls);
      cell.removeAttribute('aria-selected');
    }
  }

  getColor(): string | undefined {
    return this.value;
  }

  /** The colour of a cell, as "select" reports it. */
  private colorOf(cell: HTMLElement): PaletteColor | undefined {
    const entry = this.colors[Number(cell.getAttribute('idx'))];
    if (entry !== undefined)
      return typeof entry === 'object' ? entry : entry === 'transparent' ? entry : entry.toUpperCase();
    // An empty place has no such attribute and gives undefined, on which the callers stop.
    return cell.getAttribute('color') ?? undefined;
  }

  private onCellClick(event: MouseEvent, cell: HTMLElement): void {
    const color = this.colorOf(cell);
    if (!color) {
      // An empty place: nothing to choose, and no reason to close the menu.
      event.stopPropagation();
      return;
    }
    const isCurrent = cell.classList.contains(this.selectedCls);
    if (!isCurrent || this.options.allowReselect) this.select(color);
  }

  /**
   * The index counts colorItems, not idx. When silent, it moves the mark and `value` but not the
   * colour in force, which is how the arrow keys look around. An empty place or an index out of
   * range changes nothing.
   */
  selectByIndex(index: number, suppressEvent = false): void {
    const cell = this.colorItems[index]?.el;
    const color = cell && this.colorOf(cell);
    if (!color) return;
    if (!suppressEvent) this.select(color);
    // select may have marked another cell of the same colour; the mark goes to the cell at this
    // index.
    this.#unmark();
    this.mark(cell, typeof color === 'object' ? color.color.toUpperCase() : color);
  }

  /**
   * Measures the cells as they lie on the page, so the palette has to be displayed: hidden cells
   * have no width. Places count from the frame's left and the first cell's top. The pitch is a
   * cell's width with both margins: 14 with 2 on each side gives 18.
   */
  fillIndexesArray(): void {
    const first = this.colorItems[0]?.el;
    if (!first) return;
    const { marginLeft, marginRight } = getComputedStyle(first);
    const pitch = first.offsetWidth + Number.parseFloat(marginLeft) + Number.parseFloat(marginRight);
    const left = getOffset(this.el.firstElementChild!).left;
    const { top } = getOffset(first);
    const cells = this.colorItems.map(({ el }) => {
      // Null marks a cell that the keys should pass over, and keeps the later numbers in step with
      // colorItems.
      if (!el.offsetWidth || el.classList.contains('dynamic-empty-color')) return null;
      const place = getOffset(el);
      return { left: place.left - left, top: place.top - top };
    });
    this._layoutParams = buildGrid(cells, pitch);
    this._layoutParams.places.forEach((place, index) => void Object.assign(this.colorItems[index]!, place));
  }

  focus(index?: 'first' | 'last' | number): void {
    this.find('.theme-colorpalette')?.focus({ preventScroll: true });
    if (index === 'last') {
      if (!this._layoutParams) this.fillIndexesArray();
      const last = this._layoutParams?.itemsIndexes.at(-1)?.find((item) => item !== undefined);
      if (last !== undefined) this.selectByIndex(last, true);
    } else if (index !== undefined) {
      this.selectByIndex(index === 'first' ? 0 : index, true);
    }
  }

  /** The keyboard enters the palette from an item of its menu. */
  focusInner(event: DropdownKeyEvent | KeyboardEvent): void {
    // Coming up from below enters by the last row.
    this.focus(event.keyCode === Keys.UP ? 'last' : 'first');
  }

  attachKeyEvents(): void {
    if (this.options.keyMoveDirection === 'none') return;
    const root = this.find('.theme-colorpalette')!;
    root.addEventListener('keydown', (event) => this.onKeyDown(event));
    // Keys that only looked around have chosen nothing.
    root.addEventListener('focusout', () => {
      if (this.#chosen) this.select(this.#chosen, true);
      else this.clearSelection();
    });
  }

  private onKeyDown(event: KeyboardEvent): void {
    const { keyCode } = event;
    // Gives -1 without a marked cell: Return and Space then pass on unconsumed.
    const selected = this.colorItems.findIndex(({ el }) => el.classList.contains(this.selectedCls));
    if (keyCode === Keys.RETURN || keyCode === Keys.SPACE) {
      const color = selected >= 0 && this.colorOf(this.colorItems[selected]!.el);
      if (!color) return;
      consume(event);
      // Chosen before the menus close, since focus leaving the palette puts the mark back to
      // #chosen.
      this.select(color);
      MenuManager.hideAll();
      return;
    }
    if (keyCode < Keys.LEFT || keyCode > Keys.DOWN) return;
    consume(event);
    if (!this._layoutParams) this.fillIndexesArray();
    // Undefined where no cell lies that way; only up and down then pass to the menu around.
    const next = this._layoutParams && moveInGrid(this._layoutParams, selected, keyCode, isRTL());
    const { outerMenu } = this.options;
    if (next !== undefined) this.selectByIndex(next, true);
    else if (outerMenu && (keyCode === Keys.UP || keyCode === Keys.DOWN))
      outerMenu.menu.focusOuter(event, outerMenu.index);
  }
}
