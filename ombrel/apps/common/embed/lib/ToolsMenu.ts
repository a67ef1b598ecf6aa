import { Button } from '../../main/lib/component/Button.ts';
import { Menu } from '../../main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../main/lib/component/menus/MenuItem.ts';
import { Events } from '../../main/lib/core/Events.ts';
import { texts } from '../../main/lib/util/Locale.ts';

const t = texts('common.view.ToolsMenu', {
  txtDownload: 'Download',
  txtPrint: 'Print',
  txtSearch: 'Search',
  txtShare: 'Share',
  txtFileLocation: 'Open file location',
  txtEmbed: 'Embed',
  txtFullScreen: 'Full Screen',
  txtDarkPages: 'Dark pages',
  tipTools: 'More',
});

/** The menu at the end of a viewer's toolbar: tells "tools:click" (the item's id, whether it is checked). */
export class ToolsMenu extends Events {
  private menu: Menu | null = null;

  /** What finds the elements of the menu. */
  readonly tools = {
    get: (selector: string): HTMLElement | null => this.menu?.cmpEl.querySelector<HTMLElement>(selector) ?? null,
  };

  create(): void {
    const items = [
      { id: 'idt-download', caption: t.txtDownload },
      { id: 'idt-print', caption: t.txtPrint },
      { caption: '--' },
      { id: 'idt-search', caption: t.txtSearch },
      { id: 'idt-dark', caption: t.txtDarkPages, checkable: true },
      { caption: '--' },
      { id: 'idt-share', caption: t.txtShare },
      { id: 'idt-close', caption: t.txtFileLocation },
      { caption: '--' },
      { id: 'idt-embed', caption: t.txtEmbed },
      { id: 'idt-fullscreen', caption: t.txtFullScreen },
    ];
    this.menu = new Menu({ items, cls: 'pull-right' });
    this.menu.on('item:click', (_menu: Menu, item: MenuItem) => this.trigger('tools:click', item.id, item.checked));
    const slot = document.getElementById('box-tools');
    new Button({ iconCls: 'btn-more', cls: 'btn-toolbar no-caret', hint: t.tipTools, menu: this.menu, parentEl: slot });
  }

  checkItem(id: string, isChecked: boolean): void {
    this.menu?.items.find((item) => item.id === id)?.setChecked(isChecked, true);
  }

  /** Leaves out what the document or its embedder has no use for. */
  hideItems(ids: readonly string[]): void {
    let isAfterItem = false;
    for (const item of this.menu?.items ?? []) {
      // Of two lines with nothing between them, one is enough.
      item.setVisible(item.isDivider ? isAfterItem : !ids.includes(item.id));
      if (item.visible) isAfterItem = !item.isDivider;
    }
  }
}
