/*
 * Looks after the table pen, the dark pages and the tips on the pages of a text. The dark setting
 * lives in local storage and is shown by up to three switches; `setDark` stores a new choice,
 * shows it on all of them and tells the engine. At launch the stored choice is only shown, and the
 * engine hears of it in `setApi`. For the table tools it is the other way round: `takeTool` asks
 * the engine, and the bar follows what the engine reports.
 */
import { toolbarTexts } from '../../../../common/main/app/view/toolbar/texts.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { localStorage } from '../../../../common/main/lib/core/localStorage.ts';
import type { Header } from '../../../../common/main/lib/view/Header.ts';
import type { TextEditorApi } from '../engine.ts';
import { HoverTip } from '../view/HoverTip.ts';
import { TableDrawBar } from '../view/TableDrawBar.ts';
import type { Toolbar } from '../view/Toolbar.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    PageTools: PageTools;
  }
}

type Tool = 'pen' | 'eraser';

/**
 * '1' means dark; with another value, or none at all, the pages stay light.
 */
const darkKey = 'de-dark-pages';

/** What people work with on the pages of a text: the table pen, dark pages, and tips for what is under the pointer. */
export class PageTools extends Controller {
  api: TextEditorApi | null = null;
  toolbar!: Toolbar;
  private bar: TableDrawBar | null = null;
  /** Who only reads has no ribbon: the pages turn dark from the menu of the modes, too. */
  private readonly darkItem = new MenuItem({
    caption: toolbarTexts.tipDarkPages,
    header: toolbarTexts.capDarkPages,
    iconCls: 'btn-night',
    checkable: true,
  });
  /** Where nobody may change the document, there is no such menu. */
  private darkButton: Button | null = null;

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    this.addListeners({ Toolbar: { 'table:tool': (tool: Tool) => this.takeTool(tool) } });
    const { darkpages } = this.toolbar.buttons;
    this.showDark(localStorage.getItem(darkKey) === '1');
    darkpages.on('click', () => this.setDark(darkpages.pressed));
    this.darkItem.on('toggle', (_item: MenuItem, isDark: boolean) => this.setDark(isDark));
  }

  /**
   * Only shows the state: storing it and telling the engine are left to `setDark`.
   */
  private showDark(isDark: boolean): void {
    this.toolbar.buttons.darkpages.toggle(isDark, true);
    this.darkItem.setChecked(isDark, true);
    this.darkButton?.toggle(isDark, true);
  }

  private addDarkSwitch(header: Header): void {
    // The switch goes into the menu of the modes where there is one, otherwise into the header as
    // a button of its own.
    const modes = header.btnDocMode?.menu;
    const slot = header.find('.header-tools');
    if (modes instanceof Menu) {
      // The item is already there when `setApi` is called again; without this a second divider and
      // item would be added.
      if (modes.getItems(true).includes(this.darkItem)) return;
      modes.addItem({ caption: '--' });
      modes.addItem(this.darkItem);
    } else if (slot && !this.darkButton) {
      const { tipDarkPages: hint } = toolbarTexts;
      this.darkButton = header.createTitleButton('btn-night', slot, { hint, enableToggle: true });
      // The stored choice was shown at launch, before this button existed, so it takes its first
      // state from the item.
      this.darkButton.toggle(this.darkItem.checked, true);
      this.darkButton.on('click', ({ pressed }: Button) => this.setDark(pressed));
    }
  }

  private setDark(isDark: boolean): void {
    // Works without an engine, too: the choice is stored and shown, and `setApi` passes it on
    // later.
    localStorage.setItem(darkKey, isDark ? '1' : '0');
    this.showDark(isDark);
    this.api?.kwe_setDarkPages(isDark);
    this.toolbar.complete();
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    // The button already has the stored choice from `onLaunch`, so it can be read here instead of
    // the storage.
    api.kwe_setDarkPages(this.toolbar.buttons.darkpages.pressed);
    const { boxSdk, header } = this.getApplication().getController('Viewport')!;
    this.addDarkSwitch(header);
    this.bar = new TableDrawBar(boxSdk, (tool) => this.takeTool(tool));
    api.kwe_registerCallback('kwe_onTableDrawModeChanged', (tool: Tool | null) => this.bar?.show(tool));
    new HoverTip(boxSdk).setApi(api);
    return this;
  }

  private takeTool(tool: Tool | null): void {
    // `null` stands for no tool. The bar is not touched here, as the engine's callback shows it.
    this.api?.kwe_setTableDrawMode(tool);
    this.toolbar.complete();
  }
}
