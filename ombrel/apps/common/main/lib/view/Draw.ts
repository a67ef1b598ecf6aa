/*
 * Puts the tools for drawing by hand on a ribbon and turns their clicks into "draw:" events. It
 * doesn't draw and doesn't keep which pen is in use; that is up to whoever listens. The pens come
 * from a table, and each button carries its entry as its value, so a listener can be told of a pen
 * by its button alone. The menu of widths is empty at first: showSizes has to be called with the
 * widths of a pen to fill it.
 */
import { BaseView } from '../component/BaseView.ts';
import type { Button, ButtonOptions } from '../component/Button.ts';
import type { ButtonColored, ButtonColoredOptions } from '../component/ButtonColored.ts';
import { addIcons } from '../component/icons/sprite.ts';
import { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import { texts } from '../util/Locale.ts';
import type { PaletteColor } from '../util/ThemeColor.ts';

const t = texts('Common.Views.Draw', {
  capSelect: 'Select',
  tipSelect: 'Put the pen away, and select drawings',
  capPen: 'Pen',
  tipPen: 'Draw by hand',
  capMarker: 'Marker',
  tipMarker: 'Mark by hand',
  capEraser: 'Eraser',
  tipEraser: 'Erase what was drawn by hand',
  capSize: 'Line',
  tipSize: 'Width of the line',
  textSize: '{0} pt',
});

/** A pen as it lies there at first. Widths are points, the opacity is per cent. */
export interface PenKind {
  readonly color: string;
  /**
   * The widths on offer. The size below should be one of them, or else no entry of the menu is
   * ticked for it.
   */
  readonly sizes: readonly number[];
  readonly size: number;
  readonly opacity?: number;
}

const penSizes = [0.5, 1, 2, 4, 6];
/**
 * Each entry has the button's name, its icon, the keys of its caption and hint, and the pen
 * itself. The check at the end makes sure that the keys exist among the texts, and keeps their
 * exact types for the lookup below.
 */
const pens = [
  ['drawpen', 'btn-edit', 'capPen', 'tipPen', { color: '1F4E9E', sizes: penSizes, size: 2 }],
  ['drawpen2', 'btn-edit', 'capPen', 'tipPen', { color: 'C00000', sizes: penSizes, size: 1 }],
  [
    'drawmarker',
    'btn-highlight',
    'capMarker',
    'tipMarker',
    { color: 'FFE600', sizes: [6, 10, 14, 20, 28], size: 14, opacity: 50 },
  ],
] as const satisfies readonly (readonly [string, string, keyof typeof t, keyof typeof t, PenKind])[];

/** The ribbon that the tools stand on. */
interface ToolsRibbon {
  addButton(name: string, icon: string, hint: string, options: ButtonOptions): Button;
  addColorButton(name: string, icon: string, hint: string, color: string, options: ButtonColoredOptions): ButtonColored;
}

const large = 'btn-toolbar x-huge icon-top';

/**
 * The tab of what people draw with by hand: "draw:select" (button), "draw:pen" (button), "draw:color" (button, colour),
 * "draw:eraser" (button), and "draw:size" (points) for the pen that was taken last.
 */
export class Draw extends BaseView {
  readonly btnSelect: Button;
  readonly btnsPen: readonly ButtonColored[];
  readonly btnEraser: Button;
  readonly btnSize: Button;
  /**
   * One menu for all pens; its entries are replaced, and the menu itself stays with the size
   * button.
   */
  readonly #sizes = new Menu({ items: [] });
  _isSetEvents = false;

  constructor(ribbon: ToolsRibbon) {
    super({ alias: 'Draw' });
    // These two icons are added before the buttons that name them are made.
    addIcons({
      'btn-select-tool': { line: 'M5 3l10 7.5-4.6.7L13 16l-2 1-2.5-4.9L5 15z' },
      'btn-line-width': { fill: 'M3 4.5h14v1H3zM3 8.5h14v2H3zM3 13.5h14v3.5H3z' },
    });
    // The select tool, the pens and the eraser stay pressed after a click. The size button isn't
    // among them, as it just opens its menu.
    const toggle = { cls: large, enableToggle: true };
    this.btnSelect = ribbon.addButton('drawselect', 'btn-select-tool', t.tipSelect, {
      ...toggle,
      caption: t.capSelect,
      pressed: true,
    });
    // Caption and hint are looked up by key, so two pens can share their texts and differ in
    // colour and width.
    this.btnsPen = pens.map(([name, icon, caption, hint, value]) =>
      ribbon.addColorButton(name, icon, t[hint], value.color, { ...toggle, caption: t[caption], menu: true, value }),
    );
    this.btnEraser = ribbon.addButton('draweraser', 'btn-eraser', t.tipEraser, { ...toggle, caption: t.capEraser });
    const menu = this.#sizes;
    this.btnSize = ribbon.addButton('drawsize', 'btn-line-width', t.tipSize, { cls: large, caption: t.capSize, menu });
    // The handlers are attached last, because they need every button to be there.
    this.setEvents();
  }

  private setEvents(): void {
    // A second call would attach the handlers twice, and each click would then fire its event
    // twice.
    if (this._isSetEvents) return;
    this.btnEraser.on('click', (button: Button) => this.fireEvent('draw:eraser', [button]));
    for (const pen of this.btnsPen) {
      pen.on('click', (button: Button) => this.fireEvent('draw:pen', [button]));
      // A new colour has an event of its own, apart from the click that takes the pen.
      pen.on('color:select', (button: Button, color: PaletteColor) => this.fireEvent('draw:color', [button, color]));
    }
    this.btnSelect.on('click', (button: Button) => this.fireEvent('draw:select', [button]));
    // Listeners get the width as a number, as showSizes was given it, and not the menu entry.
    this.#sizes.on('item:click', (_menu: Menu, { value }: MenuItem) => this.fireEvent('draw:size', [Number(value)]));
    this._isSetEvents = true;
  }

  /** Offers the widths that a pen can have. */
  showSizes(sizes: readonly number[], chosen: number): void {
    // The widths of the pen before are cleared first, or they would pile up with each change of
    // pen.
    this.#sizes.removeAll();
    // With the sizes 0.5, 1, 2, 4 and 6 and 2 chosen, the entry "2 pt" is ticked. The comparison
    // is exact, so a width that isn't in the list leaves all of them unticked.
    for (const value of sizes)
      this.#sizes.addItem({
        caption: t.textSize.replace('{0}', String(value)),
        value,
        checkable: true,
        toggleGroup: 'draw-size',
        checked: value === chosen,
      });
  }
}
