/*
 * Puts an arrange button on the ribbon and registers a menu for shapes, images and charts.
 * Commands from both end in `run`, which passes them to the engine when there is one and it isn't
 * in view mode. The handlers read `api` when they are used, so `onLaunch` can build everything
 * before `setApi` has been called. Both menus are updated from the engine just before they are
 * shown.
 */
import { c_oKweTypeSelectElement as kinds } from '#pravik/common/base/codes/editorNotices.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { objectMenus } from '../../../../common/main/lib/controller/frameParts.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { ArrangeItems, type DrawingCommand } from '../../../../common/main/lib/view/drawing/arrangeMenu.ts';
import { DrawingMenu } from '../../../../common/main/lib/view/drawing/drawingMenu.ts';
import { drawingTexts as t } from '../../../../common/main/lib/view/drawing/texts.ts';
import type { TextEditorApi } from '../engine.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Drawings: Drawings;
  }
}

/** What is done with selected drawings, on the ribbon and in their menu. */
export class Drawings extends Controller {
  api: TextEditorApi | null = null;
  #menu: DrawingMenu | null = null;

  override onLaunch(): void {
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    const run = (command: DrawingCommand): void => this.run(command);
    const arrange = new ArrangeItems(run);
    const menu = new Menu({ items: arrange.items });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      // Items carry their command as their value; a click on one whose value is no function does
      // nothing here.
      if (typeof value === 'function') run(value as DrawingCommand);
    });
    menu.on('show:before', () => arrange.update(this.api));
    const look = { cls: 'btn-toolbar x-huge icon-top', caption: t.capArrange, menu };
    toolbar.addButton('arrange', 'btn-img-frwd', t.tipArrange, look);
    objectMenus.add({ kinds: [kinds.Shape, kinds.Image, kinds.Chart], menu: () => this.menuOfDrawings() });
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    return this;
  }

  private run(command: DrawingCommand): void {
    const { api } = this;
    if (api && !api.isViewMode) command(api);
    // Goes out even if the command was held back, so the end of a click is announced in view mode
    // too.
    NotificationCenter.trigger('edit:complete', this);
  }

  private menuOfDrawings(): Menu | null {
    const { api } = this;
    // Without an api, a graphic controller or drawings there is nothing to act on, and no menu is
    // built.
    if (!api?.getGraphicController()?.hasDrawings()) return null;
    // Built at the first need and kept; the update below runs at every call, since the kept menu
    // may have been filled for another drawing.
    this.#menu ??= new DrawingMenu(
      (command) => this.run(command),
      (name) => this.getApplication().getController('DocumentHolder')!.documentHolder.fireEvent('command', [name]),
    );
    this.#menu.update(api);
    return this.#menu;
  }
}
