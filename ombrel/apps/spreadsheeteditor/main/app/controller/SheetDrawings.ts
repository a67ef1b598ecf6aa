/*
 * Puts buttons for pictures, equations and arranging on the ribbon, and picks the context menu for
 * a selection in drawings. Buttons and menus are built at launch, before there is an engine, so
 * their handlers look up the api field when they are used. Commands that change the sheet go
 * through run, which checks the right to edit and then ends the edit. Two further entries join the
 * shared drawing actions as soon as the module loads.
 */
import type { MathTypes } from '#pravik/word/math/equationTemplates.ts';
import { addEquationCommands, applyEquationForm } from '../../../../common/main/app/view/equationCommands.ts';
import { addEquationMenu } from '../../../../common/main/app/view/equationElementMenu.ts';
import { openParagraphSettings } from '../../../../common/main/app/view/paragraph/openParagraphSettings.ts';
import { makeEquationMenu } from '../../../../common/main/app/view/toolbar/equationMenu.ts';
import { toolbarTexts } from '../../../../common/main/app/view/toolbar/texts.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { followObjects } from '../../../../common/main/lib/controller/embeddedContent.ts';
import { answerPlaceholders } from '../../../../common/main/lib/controller/placeholderButtons.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { ArrangeItems, type DrawingCommand } from '../../../../common/main/lib/view/drawing/arrangeMenu.ts';
import { DrawingMenu, drawingActions } from '../../../../common/main/lib/view/drawing/drawingMenu.ts';
import { drawingTexts as t } from '../../../../common/main/lib/view/drawing/texts.ts';
import { openBulletSettings } from '../../../../common/main/lib/view/lists/openBulletSettings.ts';
import { assignMacro } from '../../../../common/main/lib/view/macros/assignMacro.ts';
import { makePictureMenu } from '../../../../common/main/lib/view/settings/pictureMenu.ts';
import type { Api } from '../engine.ts';
import { showControlDialog } from '../view/controlDialog.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    SheetDrawings: SheetDrawings;
  }
}

interface EquationTypes {
  get_Data(): readonly MathTypes[];
}

const own = texts('SSE.Controllers.SheetDrawings', {
  textControl: 'Settings of the control…',
  textMacro: 'Assign macro…',
});

// Added at module level, so the entry is registered once, however many menus are built from the
// shared actions later.
drawingActions.add({
  caption: () => own.textControl,
  icon: 'btn-checkbox',
  isOffered: (api) => (api as Api).kwe_getControl() !== null,
  run: (api) => showControlDialog(api as Api, null),
});

drawingActions.add({
  caption: () => own.textMacro,
  icon: 'btn-macros',
  // Only undefined hides the entry. Any other answer, such as an empty name, still offers it.
  isOffered: (api) => (api as Api).kwe_getMacroOfDrawing() !== undefined,
  run: (api) => assignMacro(api as Api),
});

const large = 'btn-toolbar x-huge icon-top';

/** Pictures come onto the sheet, and what is selected there is arranged: on the ribbon, and in the menu of drawings. */
export class SheetDrawings extends Controller {
  private api: Api | null = null;
  private drawingMenu: DrawingMenu | null = null;
  private textMenu: Menu | null = null;
  /** The equations that there are to begin with. */
  private equationTypes: EquationTypes | null = null;

  override onLaunch(): void {
    // The view is read right here and not on demand, so the Toolbar controller has to have
    // launched before this one.
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    // An arrow function keeps `this` when the command runner is handed on to ArrangeItems and to
    // the menu handler.
    const run = (command: DrawingCommand): void => this.run(command);
    const pictures = makePictureMenu({
      kind: 'add',
      fromFile: () => this.run(() => this.api?.kwe_addImage()),
      fromAddress: (...addresses) => this.run(() => this.api?.AddImageUrl(addresses)),
      complete: () => toolbar.complete(),
    });
    const { tipImage, capImage } = toolbarTexts;
    toolbar.addButton('image', 'btn-insertimage', tipImage, { cls: large, caption: capImage, menu: pictures });
    const equations = makeEquationMenu({
      // The types come later through a callback, so the menu asks for them when it needs them and
      // gets an empty list until then.
      getTypes: () => this.equationTypes?.get_Data() ?? [],
      draw: (types, show) => void this.api?.kwe_drawEquations(types, show),
      onChosen: (type) => this.run(() => this.api?.kwe_AddMath(type)),
    });
    addEquationCommands(
      equations,
      () => this.api,
      (command) => this.run(command),
    );
    const { tipEquation, capEquation } = toolbarTexts;
    // The button is split: its menu adds an equation of a chosen type, while a click on the button
    // itself calls kwe_AddMath without a type.
    toolbar
      .addButton('equation', 'btn-insertequation', tipEquation, {
        cls: large,
        caption: capEquation,
        split: true,
        menu: equations,
      })
      .on('click', () => this.run(() => this.api?.kwe_AddMath()));
    const arrange = new ArrangeItems(run);
    const menu = new Menu({ items: arrange.items });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      // Commands are carried as functions in the value of an item. Items with any other value are
      // passed over.
      if (typeof value === 'function') run(value as DrawingCommand);
    });
    // The selection can change between two openings, so the state of the items is worked out each
    // time the menu is about to show.
    menu.on('show:before', () => arrange.update(this.api));
    toolbar.addButton('arrange', 'btn-img-frwd', t.tipArrange, { cls: large, caption: t.capArrange, menu });
  }

  setApi(api: Api): void {
    this.api = api;
    followObjects(api);
    answerPlaceholders(api);
    applyEquationForm(api);
    api.kwe_registerCallback('kwe_onMathTypes', (types: EquationTypes) => {
      this.equationTypes = types;
    });
  }

  /**
   * Without an engine or the right to edit the command is skipped, but 'edit:complete' is
   * triggered all the same, so whoever waits for the end of the edit hears of it in both cases.
   */
  private run(command: DrawingCommand): void {
    const { api } = this;
    if (api?.canEdit()) command(api);
    NotificationCenter.trigger('edit:complete');
  }

  /** The menu for what is selected of drawings; null where that is cells. */
  getMenu(): Menu | null {
    const { api } = this;
    const controller = api?.getGraphicController();
    // Null comes back for a missing engine, a missing graphic controller and an empty selection
    // alike, so callers have one case to handle.
    if (!api || !controller?.getSelectedArray().length) return null;
    // Only 'remove_Hyperlink' has another name in the Menus controller. All other names are passed
    // on unchanged.
    const onCommand = (name: string): void =>
      this.getApplication()
        .getController('Menus')!
        .run(name === 'remove_Hyperlink' ? 'removelink' : name);
    // Something is selected but no whole drawing is, which means that the cursor is in the text of
    // one.
    if (!controller.hasDrawings()) {
      this.textMenu ??= this.makeTextMenu(onCommand);
      // The place right after the first separator. In a new menu cut, copy, paste and the
      // separator take 0 to 3, so equation entries start at 4, ahead of the paragraph settings.
      const behindClipboard = this.textMenu.items.findIndex(({ caption }) => caption === '--') + 1;
      addEquationMenu(this.textMenu, behindClipboard, api, (command) => this.run(command));
      return this.textMenu;
    }
    // The menu is kept with the callbacks of the first call. That works because they read
    // everything through `this` and capture no engine or selection. What depends on the selection
    // is brought up to date by the update below.
    this.drawingMenu ??= new DrawingMenu((command) => this.run(command), onCommand);
    this.drawingMenu.update(api, api.view.sheet?.isChart);
    return this.drawingMenu;
  }

  /** Somebody writes in a drawing. */
  private makeTextMenu(onCommand: (name: string) => void): Menu {
    const menu = new Menu({
      items: [
        { caption: t.textCut, value: 'cut', iconCls: 'btn-cut' },
        { caption: t.textCopy, value: 'copy', iconCls: 'btn-copy' },
        { caption: t.textPaste, value: 'paste', iconCls: 'btn-paste' },
        { caption: '--' },
        { caption: toolbarTexts.textParagraphSettings, value: 'paragraph', iconCls: 'btn-paragraph' },
        { caption: toolbarTexts.textListSettings, value: 'list', iconCls: 'btn-setmarkers' },
      ],
    });
    // Paragraph and list settings open dialogs of their own, whose promises are not awaited. Cut,
    // copy and paste go on to the Menus controller by name.
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      const { api } = this;
      if (api && value === 'paragraph') void openParagraphSettings(api, true);
      else if (api && value === 'list') void openBulletSettings(api);
      else onCommand(String(value));
    });
    return menu;
  }
}
