/*
 * Opens the style dialog and passes style commands to the engine, from two menus. One set of items
 * is added to the list that drops from the gallery; the other is a menu shown on a right click
 * over either picker. showMenu stores the name under the pointer in chosen, and run reads it when
 * an item is clicked, so the right click must come first. setApi supplies the engine; until then
 * no command reaches it, and view mode stops them too.
 */
import type { DataViewControl } from '../../../../common/main/lib/component/lists/DataView.ts';
import { loadDialog } from '../../../../common/main/lib/component/loadPart.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import type { TextEditorApi } from '../engine.ts';
import { styleTexts as t } from '../view/styles/texts.ts';
import type { Toolbar } from '../view/Toolbar.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Styles: Styles;
  }
}

/** People make styles and change them from the gallery: below its list, and by a right click on a style. */
export class Styles extends Controller {
  private api: TextEditorApi | null = null;
  private toolbar!: Toolbar;
  /** The style that was clicked. */
  private chosen = '';

  override onLaunch(): void {
    this.toolbar = this.getApplication().getController('Toolbar')!.toolbar;
    const { menuPicker, fieldPicker, openButton } = this.toolbar.listStyles;
    const list = openButton.menu as Menu;
    for (const item of [
      { caption: '--' },
      { caption: t.mniNew, value: 'new' },
      { caption: t.mniChange, value: 'change' },
    ])
      list.addItem(item);
    list.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (value === 'new') void this.open();
      else if (value === 'change') void this.open(this.styleOfText);
    });
    const menu = new Menu({
      items: [
        { caption: t.textUpdate, value: 'update' },
        { caption: t.mniChange, value: 'change' },
        { caption: t.textDelete, value: 'remove' },
      ],
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => this.run(String(value)));
    for (const picker of [menuPicker, fieldPicker])
      picker.el.addEventListener('contextmenu', (event) => this.showMenu(menu, picker, event));
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    return this;
  }

  /** Texts can have styles that the list lacks, such as those of contents. */
  private get styleOfText(): string {
    return this.api?.get_TextProps()?.get_ParaPr().get_StyleName() ?? '';
  }

  private showMenu(menu: Menu, picker: DataViewControl, event: MouseEvent): void {
    event.preventDefault();
    event.stopPropagation();
    const item = picker.dataViewItems.find(({ el }) => el.contains(event.target as Node));
    const name = String(item?.model.get('name') ?? '');
    // No state for the name, or view mode, means no menu, though the browser's own menu is already
    // held back by then.
    const state = this.api?.kwe_getStyleState(name);
    if (!state || this.api?.isViewMode) return;
    this.chosen = name;
    // Found by its position: the delete item must stay last in the menu, because its caption and
    // state are set here for the style at hand.
    const remove = menu.items.at(-1)!;
    remove.setCaption(state.isBuiltIn ? t.textRestore : t.textDelete);
    // A built-in style can only be restored, so without changes the item has nothing to do.
    remove.setDisabled(state.isBuiltIn && !state.isChanged);
    (this.toolbar.listStyles.openButton.menu as Menu).hide();
    menu.showAt(event.clientX, event.clientY);
  }

  private run(command: string): void {
    const { api, chosen } = this;
    if (!api || api.isViewMode) return;
    if (command === 'change') void this.open(chosen);
    else if (command === 'update') api.kwe_UpdateStyle(chosen);
    else api.kwe_RemoveStyle(chosen);
    // Changing only starts the dialog, so the toolbar's action is not completed here for it.
    if (command !== 'change') this.toolbar.complete();
  }

  private async open(name = ''): Promise<void> {
    const part = await loadDialog(() => import('../view/styles/StyleDialog.ts'));
    // The engine and its mode are looked at again, since either may have changed while the dialog
    // was loading.
    if (part && this.api && !this.api.isViewMode) new part.StyleDialog(this.api, name).show();
  }
}
