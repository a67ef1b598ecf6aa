import { BaseView } from '../../lib/component/BaseView.ts';
import { Button } from '../../lib/component/Button.ts';
import type { FileAction } from '../../lib/controller/frameParts.ts';
import { element, html } from '../../lib/core/markup.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import type { ViewOptions } from '../../lib/core/View.ts';
import { texts } from '../../lib/util/Locale.ts';
import { giveWay } from '../../lib/view/panelRoom.ts';
import type { FileMenu } from './FileMenu.ts';

const t = texts('DE.Views.LeftMenu', {
  tipSearch: 'Find and replace',
  tipNavigation: 'Headings',
  tipComments: 'Comments',
  tipChat: 'Chat',
});

const categories = {
  advancedsearch: { icon: 'btn-menu-search', hint: 'tipSearch' },
  navigation: { icon: 'btn-menu-navigation', hint: 'tipNavigation' },
  comments: { icon: 'btn-menu-comments', hint: 'tipComments' },
  chat: { icon: 'btn-menu-chat', hint: 'tipChat' },
} as const;
/** The panel of a plug-in has the name that its plug-in gives it. */
export type LeftPanelName = keyof typeof categories | `plugin:${string}`;

/** A panel of the left menu. */
export interface LeftPanel {
  readonly el: HTMLElement;
  focus?(): void;
}

/** The column of buttons at the left edge, and the panels that they open beside it. On a phone a panel lies over the page. */
export class LeftMenu extends BaseView {
  readonly buttons: Record<keyof typeof categories, Button> & Record<string, Button>;
  readonly panels = new Map<LeftPanelName, LeftPanel>();
  fileMenu: FileMenu | null = null;
  readonly #box: HTMLElement;

  constructor(options: ViewOptions = {}) {
    super({ alias: 'LeftMenu', ...options });
    this.setElement(
      element(html`<aside id="left-menu" class="hint-section" data-layout-name="leftMenu">
        <nav class="tool-menu-btns" role="menubar" aria-orientation="vertical"></nav>
        <div class="left-panel" hidden></div>
      </aside>`),
    );
    this.#box = this.find('.left-panel')!;
    const column = this.find('.tool-menu-btns');
    this.buttons = Object.fromEntries(
      Object.entries(categories).map(([name, { icon, hint }]) => {
        const button = this.makeButton(icon, t[hint], column);
        // It comes with its panel.
        button.setVisible(false);
        return [name, button];
      }),
    ) as typeof this.buttons;
    giveWay('leftmenu', () => this.closeMenu());
  }

  private makeButton(iconCls: string, hint: string, column = this.find('.tool-menu-btns')): Button {
    const button = new Button({
      parentEl: column,
      cls: 'btn-toolbar btn-category',
      iconCls,
      hint,
      enableToggle: true,
      toggleGroup: 'leftMenuGroup',
      dataHint: '0',
      dataHintDirection: 'right',
    });
    button.on('click', () => this.onBtnMenuClick(button));
    return button;
  }

  /** Makes place for the panel of a plug-in, and opens it. */
  addPanel(name: `plugin:${string}`, iconCls: string, hint: string, panel: LeftPanel): void {
    this.buttons[name] = this.makeButton(iconCls, hint);
    this.setOptionsPanel(name, panel);
    this.showMenu(name);
  }
  removePanel(name: `plugin:${string}`): void {
    const button = this.buttons[name];
    if (!button) return;
    if (button.pressed) this.closeMenu();
    button.remove();
    this.panels.get(name)?.el.remove();
    this.panels.delete(name);
    delete this.buttons[name];
  }

  get btnSearchBar(): Button {
    return this.buttons.advancedsearch;
  }
  get btnComments(): Button {
    return this.buttons.comments;
  }
  get btnChat(): Button {
    return this.buttons.chat;
  }

  /** Gives a category its panel; only then there is something to open. */
  setOptionsPanel(name: LeftPanelName, panel: LeftPanel): void {
    this.panels.set(name, panel);
    panel.el.hidden = true;
    this.#box.append(panel.el);
    this.buttons[name]!.setVisible(true);
  }

  /** Where panels are made. */
  get panelBox(): HTMLElement {
    return this.#box;
  }

  private nameOf(button: Button): LeftPanelName | undefined {
    return (Object.keys(this.buttons) as LeftPanelName[]).find((name) => this.buttons[name] === button);
  }

  /** Shows the panel of a pressed button, or closes that of a released one. */
  onBtnMenuClick(button: Button): void {
    const name = this.nameOf(button);
    if (!name) return;
    if (button.pressed) {
      button.btnEl.classList.remove('notify');
      // One that was pressed without an event has not released the others.
      for (const other of Object.values(this.buttons)) if (other !== button && other.pressed) other.toggle(false, true);
    }
    for (const [other, panel] of this.panels) panel.el.hidden = other !== name || !button.pressed;
    this.#box.hidden = !button.pressed;
    this.el.classList.toggle('open', button.pressed);
    this.fireEvent(button.pressed ? 'panel:show' : 'panel:hide', [name]);
    NotificationCenter.trigger('layout:changed', 'leftmenu');
    if (button.pressed) this.panels.get(name)?.focus?.();
    else NotificationCenter.trigger('edit:complete', this);
  }

  /** Opens a panel, the file menu, or a page of that: "file:help" with the address of a page of the help. */
  showMenu(name: LeftPanelName | 'file' | `file:${FileAction}`, options?: unknown, suppressEvent = false): void {
    const [menu, page] = name.split(':');
    if (menu === 'file') {
      this.fileMenu?.show(page, options);
      return;
    }
    const button = this.buttons[name];
    if (!button || !this.panels.has(name as LeftPanelName)) return;
    if (!button.pressed) {
      button.toggle(true, suppressEvent);
      this.onBtnMenuClick(button);
    } else this.panels.get(name as LeftPanelName)?.focus?.();
  }

  closeMenu(): void {
    const open = Object.values(this.buttons).find(({ pressed }) => pressed);
    open?.toggle(false, true);
    if (open) this.onBtnMenuClick(open);
  }

  /** On a phone a panel hides the document: it goes when people have chosen a place there. */
  uncoverDocument(): void {
    if (this.el.closest('.phone')) this.closeMenu();
  }

  getMenu(name: string): FileMenu | null {
    return name === 'file' ? this.fileMenu : null;
  }

  isPanelVisible(name: LeftPanelName): boolean {
    return this.panels.has(name) && this.buttons[name]!.pressed;
  }

  /** All buttons have room in the column: none waits in a menu. */
  isButtonInMoreMenu(_button: Button): boolean {
    return false;
  }

  /** Marks the chat or the comments as having news. */
  markCoauthOptions(opt: string, ignoreDisabled = false): void {
    const { btnChat, btnComments } = this;
    const isThere = (button: Button): boolean => button.visible || this.isButtonInMoreMenu(button);
    const button = opt === 'chat' ? btnChat : opt === 'comments' ? btnComments : null;
    if (!button || !isThere(button) || button.pressed) return;
    if (!button.isDisabled() || (button === btnComments && ignoreDisabled)) button.btnEl.classList.add('notify');
  }
}
