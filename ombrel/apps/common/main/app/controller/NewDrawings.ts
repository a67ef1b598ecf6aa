/*
 * Puts the buttons for shapes, text boxes and decorative text on the toolbar and passes what the
 * person picks to the engine. On launch the buttons, menus and galleries are built; setApi later
 * supplies the engine object, so calls made before that do nothing. Shape and text picks both go
 * through _addAutoshape, which starts drawing, inserts at once or drops the tool. The engine
 * reports the active tool back through a callback, and that report sets which of the two buttons
 * looks pressed. Loading the module also adds two entries to the shared list of drawing actions.
 */
import type { DrawingTool } from '#pravik/common/api/newDrawingsApi.ts';
import { whenFree } from '#pravik/common/view/whenFree.ts';
import type { Toolbar } from '../../../../documenteditor/main/app/view/Toolbar.ts';
import type { ShapeGroups, TextArt } from '../../lib/collection/galleries.ts';
import type { Button } from '../../lib/component/Button.ts';
import { DataViewSimple } from '../../lib/component/lists/DataViewSimple.ts';
import { Menu } from '../../lib/component/menus/Menu.ts';
import type { MenuItem } from '../../lib/component/menus/MenuItem.ts';
import { MenuManager } from '../../lib/component/menus/MenuManager.ts';
import { DataViewStore, type ItemRecord } from '../../lib/component/stores.ts';
import { Controller } from '../../lib/core/Controller.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { html } from '../../lib/core/markup.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { Analytics } from '../../lib/util/Analytics.ts';
import { drawingActions } from '../../lib/view/drawing/drawingMenu.ts';
import { newDrawingTexts as t } from '../../lib/view/drawing/newDrawingTexts.ts';
import { galleryHeight, ShapeMenu } from '../../lib/view/settings/shapeMenu.ts';
import { drawnShapes } from './main/galleries.ts';

/**
 * Merging into the interface gives lookups of this controller by name their type; the key must
 * match the name it is looked up by.
 */
declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    NewDrawings: NewDrawings;
  }
}

// These entries are added when the module is loaded, not when the controller launches, so they
// exist as soon as something imports it. Captions are functions, so their text is read when it is
// asked for.
drawingActions.add({
  caption: () => t.textEditPoints,
  icon: 'btn-edit',
  isOffered: (api) => api.kwe_canEditGeometry(),
  run: (api) => api.startEditGeometry(),
});
drawingActions.add({
  caption: () => t.textMotionPath,
  isOffered: (api) => api.kwe_canDrawMotionPath(),
  run: (api) => api.StartAddShape('customAnimPath'),
});

const large = 'btn-toolbar x-huge icon-top';

/** The kinds of text boxes, by the names under which the engine draws them. */
const textBoxes = [
  ['textRect', 'btn-text', 'textHorizontal'],
  ['textRectVertical', 'btn-text-vertical', 'textVertical'],
] as const;
/** Keys press a button without a pointer: such a click has no count. */
const isByKeys = (event: Event): boolean => !(event instanceof MouseEvent) || event.detail === 0;
/**
 * Tells text boxes from other shapes by engine name: 'textRect' gives true, 'rect' gives false. A
 * new kind in textBoxes is recognised here without further changes.
 */
const isTextBox = (shape: string): boolean => textBoxes.some(([type]) => type === shape);

/** Shapes, lines, text boxes and decorative text come onto the pages. */
export class NewDrawings extends Controller {
  /**
   * Stays null until setApi runs, which is why the handlers below reach it with ?. at the moment
   * they fire.
   */
  api: FrameApi | null = null;
  toolbar!: Toolbar;
  btnInsertShape!: Button;
  btnInsertText!: Button;
  private shapes!: ShapeMenu;

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    const { toolbar } = this;
    // The menu comes before the button because the button takes it as an option. The callback may
    // still name btnInsertShape, since it runs on a pick, after the field is set.
    this.shapes = new ShapeMenu(
      (preset, event) => {
        this._addAutoshape(true, preset, isByKeys(event));
        toolbar.complete(this.btnInsertShape);
      },
      () => this.shapeGroups(),
    );
    const shapeLook = { cls: large, caption: t.capShape, menu: this.shapes };
    this.btnInsertShape = toolbar.addButton('shape', 'btn-insertshape', t.tipShape, shapeLook);
    this.addTextButton();
    const arts = this.textArtMenu();
    toolbar.addButton('textart', 'btn-textart', t.tipTextArt, { cls: large, caption: t.capTextArt, menu: arts });
    const shortcuts = this.getApplication().getController('Common.Controllers.Shortcuts');
    // The api is looked up when the shortcut fires, so registering it before setApi is fine.
    shortcuts?.onAction('SelectDrawing', () => this.api?.kwe_selectDrawing(), true);
    // The galleries are for later, the names of new shapes for whoever draws some without them.
    NotificationCenter.on('app:ready', () => whenFree(() => this.shapeGroups()));
  }

  // Shapes

  /** The groups of the gallery, which the first who asks fills. */
  private shapeGroups(): ShapeGroups {
    const application = this.getApplication();
    const groups = application.getCollection<ShapeGroups>('ShapeGroups');
    // An already filled collection is returned as it is, so asking repeatedly costs little. Both
    // the warm-up after 'app:ready' and the menu itself come through here.
    if (groups.length === 0) {
      const known = drawnShapes();
      // Two parallel lists are passed: the name at index 2 belongs to the shapes at index 2. Keep
      // their order the same.
      application.getController('Main')?.fillAutoShapes(
        known.map(({ name }) => name),
        known.map(({ shapes }) => shapes.map(({ preset: Type }) => ({ Type }))),
      );
    }
    return groups;
  }

  /** There are other shapes: the gallery is made anew when it opens next. */
  onApiAutoShapes(): void {
    // A gallery that is open is left alone, so it does not vanish under the pointer.
    if (!this.shapes.isVisible()) this.shapes.forget();
  }

  /** Begins to draw a shape, or stops it. Keys put it in at once. */
  private _addAutoshape(isOn: boolean, type?: string, isAtOnce = false): void {
    // A shape needs both isOn and a type; when either is missing, the last branch clears the
    // engine's tool. Toggling a pressed button off therefore cancels drawing, whatever type is
    // passed.
    if (isOn && type && isAtOnce) this.api?.AddUsualShape(type);
    else if (isOn && type) this.api?.StartAddShape(type);
    else this.api?.kwe_setDrawingTool(null);
  }

  // Text boxes

  private addTextButton(): void {
    const menu = new Menu({
      items: textBoxes.map(([value, iconClsForMainBtn, caption]) => ({
        value,
        caption: t[caption],
        iconCls: iconClsForMainBtn,
        iconClsForMainBtn,
      })),
    });
    // The option textboxType holds the current kind. It starts as 'textRect', the first row of
    // textBoxes, and the menu changes it later.
    const look = {
      cls: large,
      caption: t.capTextBox,
      split: true,
      enableToggle: true,
      textboxType: textBoxes[0][0],
      menu,
    };
    this.btnInsertText = this.toolbar.addButton('textbox', 'btn-text', t.tipInsertText, look);
    // The kind is read at click time, not captured here, so a choice made in the menu counts for
    // the next click.
    this.btnInsertText.on('click', (button: Button, event: Event) =>
      this.onInsertText(String(button.options['textboxType']), button, event),
    );
    menu.on('item:click', (_menu: Menu, item: MenuItem, event: Event) => this.onMenuInsertTextClick(item, event));
  }

  /** The chosen kind is what the button makes from now on. */
  private onMenuInsertTextClick({ value, caption, options }: MenuItem, event: Event): void {
    const button = this.btnInsertText;
    // Pressed first, because onInsertText reads button.pressed to decide between starting and
    // stopping. Without this, a pick from the menu could cancel drawing.
    button.toggle(true, true);
    // Picking 'textRectVertical' while 'textRect' is current changes icon, hint and option
    // together; picking the current kind again leaves them and just draws.
    if (value !== button.options['textboxType']) {
      button.setIconCls(`toolbar__icon ${options['iconClsForMainBtn']}`);
      button.updateHint([String(caption), t.tipInsertText]);
      button.options['textboxType'] = value;
    }
    this.onInsertText(String(value), button, event);
  }

  private onInsertText(type: string, button: Button, event: Event): void {
    this._addAutoshape(button.pressed, type, isByKeys(event));
    // With keys the box is inserted at once and no tool stays active, so the button must not stay
    // pressed.
    if (isByKeys(event)) button.toggle(false, true);
    this.btnInsertShape.toggle(false, true);
    this.toolbar.complete(this.btnInsertShape);
    Analytics.trackEvent('ToolBar', 'Add Text');
  }

  // Decorative text

  private textArtMenu(): Menu {
    const menu = new Menu({
      items: [{ template: () => html`<div class="menu-picker shape-picker art-picker"></div>` }],
    });
    const application = this.getApplication();
    // The picker is built at the first opening and kept; later openings reuse the same store.
    menu.once('show:before', () => {
      // The items must exist before the query for '.menu-picker' below, which finds the element
      // that the template makes.
      menu.makeItems();
      const collection = application.getCollection<TextArt>('Common.Collections.TextArt');
      const store = new DataViewStore();
      // Rebuilds the whole store from the collection. The tips count from 1, so the entry at index
      // 0 ends in 1.
      const fill = (): void =>
        store.reset(
          [...collection].map(({ attributes }, index) => ({ ...attributes, tip: `${t.capTextArt} ${index + 1}` })),
        );
      // Listening starts before the collection may be filled below, so a reset that happens during
      // that call also reaches the store.
      collection.on('reset', fill);
      if (collection.length) fill();
      else application.getController('Main')?.fillTextArt(this.api?.kwe_getTextArtPreviews());
      const picker = new DataViewSimple({
        el: menu.menuRoot.querySelector<HTMLElement>('.menu-picker')!,
        parentMenu: menu,
        restoreHeight: galleryHeight,
        store,
        itemTemplate: ({ imageUrl }) => html`<img src="${imageUrl}" width="50" height="50" alt="">`,
      });
      picker.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord, event: Event) => {
        this.api?.AddTextArt(Number(record.get('data')), t.textYourText);
        // A pick can arrive by an event other than a click, such as a key press; the menus are
        // then closed here.
        if (event.type !== 'click') MenuManager.hideAll();
        this.toolbar.complete();
      });
    });
    return menu;
  }

  /**
   * Connects the engine. The tool callback touches both buttons, so it has to arrive after
   * onLaunch has made them.
   */
  setApi(api: FrameApi): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onDrawingTool', (tool: DrawingTool | null) => {
      // A null tool, or one without a shape, gives null and releases both buttons. 'textRect'
      // presses the text button alone; another shape presses the shape button alone.
      const shape = tool && 'shape' in tool ? tool.shape : null;
      this.btnInsertText.toggle(shape !== null && isTextBox(shape), true);
      this.btnInsertShape.toggle(shape !== null && !isTextBox(shape), true);
    });
    api.kwe_registerCallback('kwe_onSendThemeColors', () => this.getApplication().getController('Main')?.fillTextArt());
    return this;
  }
}
