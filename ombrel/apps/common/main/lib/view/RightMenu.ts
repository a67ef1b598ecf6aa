import { BaseView } from '../component/BaseView.ts';
import { Button } from '../component/Button.ts';
import { element, html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Scroller } from '../core/Scroller.ts';
import { texts } from '../util/Locale.ts';
import { giveWay } from './panelRoom.ts';
import { BottomSheet } from './settings/BottomSheet.ts';

const t = texts('Common.Views.RightMenu', { tipSettings: 'Settings of what is selected' });

/** The place of a panel, which comes into it when it is first opened. */
interface Pane {
  readonly button: Button;
  readonly place: HTMLElement;
}

/**
 * The column of buttons at the right edge, each with a panel of settings. On a phone the panels are a sheet that comes up
 * from below, and one button of the toolbar opens it.
 */
export class RightMenu extends BaseView {
  readonly #box: HTMLElement;
  readonly #panes = new Map<string, Pane>();
  #scroller: Scroller | null = null;
  /** Opens the settings of what is selected on a phone. */
  readonly btnSettings: Button;

  constructor() {
    super({ alias: 'RightMenu' });
    this.setElement(
      element(html`<aside id="right-menu" class="covers-document hint-section" data-layout-name="rightMenu">
        <div class="right-panel" hidden></div>
        <nav class="tool-menu-btns" role="menubar" aria-orientation="vertical"></nav>
      </aside>`),
    );
    this.#box = this.find('.right-panel')!;
    new BottomSheet(this.el, {
      outside: '#editor_sdk',
      isOpen: () => this.GetActivePane() !== null,
      onClose: () => this.clearSelection(),
      onResize: () => this.#layOut(),
    });
    this.el.addEventListener('keydown', ({ key, target, defaultPrevented }) => {
      // A list that has dropped down closes first.
      const isInList = (target as Element).closest('.open') !== this.el;
      if (key === 'Escape' && !defaultPrevented && !isInList) this.fireEvent('editcomplete', [this]);
    });
    giveWay('rightmenu', () => this.clearSelection());
    this.btnSettings = new Button({
      cls: 'btn-toolbar btn-object-settings',
      iconCls: 'btn-settings',
      hint: t.tipSettings,
      visible: false,
    });
  }

  /** Gives a category its button, and its panel a place. */
  addPane(id: string, iconCls: string, hint: string): Button {
    const button = this.addButton(iconCls, hint);
    button.on('click', () => this.onBtnMenuClick(button));
    const place = element(html`<div class="pane" hidden></div>`);
    this.#box.append(place);
    this.#panes.set(id, { button, place });
    return button;
  }

  /** Takes a category away, with what its panel holds. */
  removePane(id: string): void {
    const pane = this.#panes.get(id);
    if (!pane) return;
    if (pane.button.pressed) this.clearSelection();
    pane.button.remove();
    pane.place.remove();
    this.#panes.delete(id);
  }

  setPanel(id: string, panel: { readonly el: HTMLElement }): void {
    this.#panes.get(id)?.place.replaceChildren(panel.el);
    this.updateScroller();
  }

  private addButton(iconCls: string, hint: string): Button {
    return new Button({
      parentEl: this.find('.tool-menu-btns'),
      cls: 'btn-toolbar btn-category',
      iconCls,
      hint,
      enableToggle: true,
      toggleGroup: 'rightMenuGroup',
      dataHint: '0',
      dataHintDirection: 'left',
    });
  }

  isEmpty(): boolean {
    return !this.find('.tool-menu-btns > *');
  }

  /** The id of the panel that shows. */
  GetActivePane(): string | null {
    return [...this.#panes].find(([, { place }]) => !place.hidden)?.[0] ?? null;
  }

  /** Brings a panel forward. A closed menu stays closed unless it is to open. */
  SetActivePane(type: string, open = false): void {
    const pane = this.#panes.get(type);
    if (!pane || pane.button.pressed || (!open && this.GetActivePane() === null)) return;
    // The buttons of the others hear of it.
    pane.button.toggle(true);
    this.onBtnMenuClick(pane.button);
    this.#box.scrollTop = 0;
  }

  /** Shows the panel of a pressed button, or closes that of a released one. */
  onBtnMenuClick(button: Button): void {
    let active: string | null = null;
    for (const [id, pane] of this.#panes) {
      const isShown = pane.button === button && button.pressed;
      pane.place.hidden = !isShown;
      if (isShown) active = id;
    }
    this.#box.hidden = active === null;
    this.el.classList.toggle('open', active !== null);
    this.fireEvent(active === null ? 'panel:hide' : 'panel:show', [active]);
    this.#layOut();
    this.updateScroller();
    if (active === null) this.fireEvent('editcomplete', [this]);
  }

  #layOut(): void {
    NotificationCenter.trigger('layout:changed', 'rightmenu');
    this.fireEvent('panel:resize');
  }

  /** Closes the panel that shows. */
  clearSelection(): void {
    const pane = this.#panes.get(this.GetActivePane() ?? '');
    if (!pane) return;
    pane.button.toggle(false, true);
    this.onBtnMenuClick(pane.button);
  }

  updateScroller(): void {
    this.#scroller ??= new Scroller({ el: this.#box, minScrollbarLength: 40 });
    this.#scroller.update();
  }
}
