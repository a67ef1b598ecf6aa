/*
 * Offers the buttons for shapes, text boxes, decorative text, pens and the eraser, and passes what
 * is chosen to the engine. Tools that stay in hand go through `take`, which only asks the engine
 * for them. The engine answers with 'kwe_onDrawingTool', and that answer decides which buttons
 * look pressed. Shapes and decorative text are not kept in that list: they go to the engine
 * straight from their menus.
 */
import type { DrawingTool, InkPen } from '#pravik/common/api/newDrawingsApi.ts';
import type { Button, ButtonOptions } from '../../../../common/main/lib/component/Button.ts';
import type { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import { DataViewSimple } from '../../../../common/main/lib/component/DataViewSimple.ts';
import { Menu } from '../../../../common/main/lib/component/Menu.ts';
import { DataViewStore, type ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { drawingActions } from '../../../../common/main/lib/view/drawing/drawingMenu.ts';
import { newDrawingTexts as t } from '../../../../common/main/lib/view/drawing/newDrawingTexts.ts';
import { makeShapeMenu } from '../../../../common/main/lib/view/settings/shapeMenu.ts';
import type { TextEditorApi } from '../engine.ts';
import type { Toolbar } from '../view/Toolbar.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    NewDrawings: NewDrawings;
  }
}

// Registered as soon as the module loads, before any controller is launched. The engine comes as
// an argument, so the entry needs nothing from the class below.
drawingActions.add({
  caption: () => t.textEditPoints,
  icon: 'btn-edit',
  isOffered: (api) => api.kwe_canEditGeometry(),
  run: (api) => api.startEditGeometry(),
});

const large = 'btn-toolbar x-huge icon-top';

/** What people draw with by hand: the names of the buttons, and the first colour, the width and the opacity. */
const pens = [
  ['drawpen', 'btn-edit', 'tipPen', { color: '1F4E9E', width: 0.7 }],
  ['drawmarker', 'btn-highlight', 'tipMarker', { color: 'FFE600', width: 5, opacity: 50 }],
] as const satisfies readonly (readonly [string, string, keyof typeof t, InkPen])[];

/** Shapes, lines, text boxes, decorative text and ink come onto the pages. */
export class NewDrawings extends Controller {
  api: TextEditorApi | null = null;
  toolbar!: Toolbar;
  /**
   * Each button stands with a test that says whether the tool the engine reports is its own.
   */
  private readonly tools: [button: Button, isInHand: (tool: DrawingTool) => boolean][] = [];

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    const { toolbar } = this;
    const shapes = makeShapeMenu((preset) => {
      this.api?.StartAddShape(preset);
      toolbar.complete();
    }, true);
    toolbar.addButton('shape', 'btn-insertshape', t.tipShape, { cls: large, caption: t.capShape, menu: shapes });
    this.addTool('textbox', 'btn-text', t.tipTextBox, { shape: 'textRect' }, { cls: large, caption: t.capTextBox });
    const arts = this.textArtMenu();
    toolbar.addButton('textart', 'btn-textart', t.tipTextArt, { cls: large, caption: t.capTextArt, menu: arts });
    for (const [name, icon, hint, pen] of pens) this.addPen(name, icon, t[hint], pen);
    this.addTool('draweraser', 'btn-eraser', t.tipEraser, { isEraser: true });
  }

  /** A second press puts the tool away. */
  private addTool(name: string, icon: string, hint: string, tool: DrawingTool, look: ButtonOptions = {}): void {
    // `look` is spread last, so a caller can add a caption or a class and could also override the
    // toggling.
    const button = this.toolbar.addButton(name, icon, hint, { enableToggle: true, ...look });
    button.on('click', () => this.take(button.pressed ? tool : null));
    // Compares the object itself, not its content. The engine has to report the very object that
    // `take` gave it; an equal copy would leave the button up.
    this.tools.push([button, (now) => now === tool]);
  }

  private addPen(name: string, icon: string, hint: string, usual: InkPen): void {
    const button = this.toolbar.addColorButton(name, icon, hint, usual.color, { enableToggle: true, menu: true });
    // Built anew for each use, so the colour is the one the button has at that moment, while width
    // and opacity stay as in `pens`.
    const pen = (): InkPen => ({ ...usual, color: colorOf(button) });
    button.on('click', () => this.take(button.pressed ? { pen: pen() } : null));
    // Choosing a colour takes the pen in hand even if its button was not pressed.
    button.on('color:select', () => this.take({ pen: pen() }));
    // Pens are made anew each time, so they cannot be compared as objects; the width tells them
    // apart. A reported width of 0.7 belongs to 'drawpen' and 5 to 'drawmarker', whatever the
    // colour. Two pens of one width would both look pressed.
    this.tools.push([button, (now) => 'pen' in now && now.pen.width === usual.width]);
  }

  private textArtMenu(): Menu {
    const menu = new Menu({ items: [{ template: () => html`<div class="menu-picker shape-picker"></div>` }] });
    const store = new DataViewStore();
    let picker: DataViewSimple | null = null;
    menu.on('show:before', () => {
      const { api } = this;
      if (!api) return;
      // The row must have its element before `.menu-picker` is looked for below.
      menu.makeItems();
      // The pictures have the colours of the theme.
      store.reset(api.kwe_getTextArtPreviews().map((imageUrl, data) => ({ imageUrl, data })));
      // The first opening with an engine makes the picker. Later ones only refill the store it
      // already uses, so its click handler is not added twice.
      if (picker) return;
      picker = new DataViewSimple({
        el: menu.menuRoot.querySelector<HTMLElement>('.menu-picker')!,
        parentMenu: menu,
        store,
        itemTemplate: ({ imageUrl }) => html`<img src="${imageUrl}" width="50" height="50" alt="">`,
      });
      picker.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) => {
        // `data` is the place of the picture in the engine's list, counted from 0: the third
        // picture calls `AddTextArt(2, …)`.
        this.api?.AddTextArt(Number(record.get('data')), t.textYourText);
        this.toolbar.complete();
      });
    });
    return menu;
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onDrawingTool', (tool: DrawingTool | null) => {
      // With no tool in hand, `null` releases all the buttons. The check comes first because the
      // tests, such as `'pen' in now`, need an object.
      for (const [button, isInHand] of this.tools) button.toggle(tool !== null && isInHand(tool), true);
    });
    return this;
  }

  private take(tool: DrawingTool | null): void {
    // `null` puts the tool away. No button is changed here; that follows from the engine's report.
    this.api?.kwe_setDrawingTool(tool);
    this.toolbar.complete();
  }
}

/**
 * The button's colour is either a plain string or a record that carries the string in its own
 * `color`. If neither gives a value, the result is black.
 */
function colorOf({ color }: ButtonColored): string {
  const value = typeof color === 'object' ? color.color : color;
  return value ?? '000000';
}
