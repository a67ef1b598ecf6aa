/*
 * Offers three ways to headers and footers: a ribbon menu, a context menu for a pressed margin,
 * and a bar laid over the pages. Their commands pass through `run`, which needs an api outside
 * view mode and completes the toolbar afterwards. `onLaunch` builds the ribbon button and
 * registers the context menu; `setApi` creates the bar and ties it to the engine's selection
 * events, which decide what it shows.
 */
import { c_oKweTypeSelectElement } from '#pravik/common/base/codes/editorNotices.ts';
import { align_Left } from '#pravik/common/base/codes/textFormatting.ts';
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { objectMenus } from '../../../../common/main/lib/controller/frameParts.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import type { TextEditorApi } from '../engine.ts';
import { HeaderBar, type HeaderCommand } from '../view/headers/HeaderBar.ts';
import { headerTexts as t } from '../view/headers/texts.ts';
import type { Toolbar } from '../view/Toolbar.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Headers: Headers;
  }
}

/**
 * The bar calls each entry by name with the state of its switch; `first`, `even` and `linked` use
 * that state, the others ignore it.
 */
const commands: Record<HeaderCommand, (api: TextEditorApi, isOn: boolean) => unknown> = {
  first: (api, isOn) => api.kwe_SetHdrFtrFirstPage(isOn),
  even: (api, isOn) => api.kwe_SetHdrFtrEvenAndOdd(isOn),
  linked: (api, isOn) => api.kwe_SetHdrFtrLink(isOn),
  // With -1 as the place, the number goes to the cursor instead of a fixed spot in a header or
  // footer.
  number: (api) => api.put_PageNum(-1, align_Left),
  async settings(api) {
    const part = await loadDialog(() => import('../view/pages/PageSettingsDialog.ts'));
    if (part) new part.PageSettingsDialog(api, 'section').show();
  },
  // No side is named here, whereas the ribbon menu passes true for the header and false for the
  // footer.
  remove: (api) => api.kwe_RemoveHdrFtr(),
  previous: (api) => api.kwe_GotoHdrFtr(false),
  next: (api) => api.kwe_GotoHdrFtr(true),
  close: (api) => api.kwe_EndHdrFtrEditing(),
};

/** Who goes there means to write: a phone shows its keyboard, too. */
function edit(api: TextEditorApi, isHeader: boolean, page?: number): void {
  api.kwe_EditHdrFtr(isHeader, page);
  api.kwe_enableKeyEvents(true);
}

/** Headers and footers: the way into them, and the bar that stands over the pages meanwhile. */
export class Headers extends Controller {
  private api: TextEditorApi | null = null;
  private toolbar!: Toolbar;
  private marginMenu: Menu | null = null;

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    const rows: readonly [caption: string, command: (api: TextEditorApi) => void][] = [
      [t.mniEditHeader, (api) => edit(api, true)],
      [t.mniEditFooter, (api) => edit(api, false)],
      ['--', () => {}],
      [t.mniRemoveHeader, (api) => api.kwe_RemoveHdrFtr(true)],
      [t.mniRemoveFooter, (api) => api.kwe_RemoveHdrFtr(false)],
    ];
    const menu = new Menu({ items: rows.map(([caption]) => ({ caption })) });
    // An item finds its command by position, so `rows` and the menu must keep the same order. The
    // line has a row with an empty command for this reason: "remove header" is at index 3 in both.
    menu.on('item:click', (_menu: Menu, item: MenuItem) => this.run(rows[menu.items.indexOf(item)]![1]));
    const look = { cls: 'btn-toolbar x-huge icon-top', caption: t.capHeaders, menu };
    this.toolbar.addButton('headers', 'btn-editheader', t.tipHeaders, look);
    // Registered for every kind of selection, because a margin can be pressed whatever is
    // selected; `menuOfMargin` then decides.
    objectMenus.add({ kinds: Object.values(c_oKweTypeSelectElement), menu: () => this.menuOfMargin() });
  }

  /** Where headers and footers stand, the right button offers the way to them. */
  private menuOfMargin(): Menu | null {
    const margin = this.api?.kwe_GetPressedMargin();
    if (!margin) return null;
    this.marginMenu ??= this.createMarginMenu();
    // The values are true for the header and false for the footer, so just one of the two items
    // stays visible.
    for (const item of this.marginMenu.items) item.setVisible(item.value === margin.isHeader);
    return this.marginMenu;
  }

  private createMarginMenu(): Menu {
    const items = [
      { caption: t.mniEditHeader, value: true },
      { caption: t.mniEditFooter, value: false },
    ];
    const menu = new Menu({ items });
    menu.on('item:click', () =>
      this.run((api) => {
        // The margin is read again at the click, as the kept menu serves different pages. The `!`
        // relies on the menu being offered only after a margin was found.
        const { isHeader, page } = api.kwe_GetPressedMargin()!;
        edit(api, isHeader, page);
      }),
    );
    return menu;
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    const { boxSdk } = this.getApplication().getController('Viewport')!;
    const bar = new HeaderBar(
      boxSdk,
      (command, isOn) => this.run((engine) => commands[command](engine, isOn)),
      () => api.kwe_enableKeyEvents(true),
    );
    // Each change of selection refreshes the bar; in view mode it gets null instead of the
    // properties.
    api.kwe_registerCallback('kwe_onSelectedElements', () =>
      bar.show(api.isViewMode ? null : api.kwe_GetHdrFtrProps()),
    );
    return this;
  }

  private run(command: (api: TextEditorApi) => unknown): void {
    const { api } = this;
    if (api && !api.isViewMode) command(api);
    this.toolbar.complete();
  }
}
