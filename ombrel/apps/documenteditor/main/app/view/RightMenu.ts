import { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { Scroller } from '../../../../common/main/lib/core/Scroller.ts';

/** A panel of the right menu. */
interface RightPanel {
  readonly el: HTMLElement;
}

/** The column of buttons at the right edge, each with a panel of settings. On a phone a panel lies over the page. */
export class RightMenu extends BaseView {
  readonly #box: HTMLElement;
  readonly #panes = new Map<string, { button: Button; panel: RightPanel }>();
  #scroller: Scroller | null = null;

  constructor() {
    super({ alias: 'RightMenu' });
    this.setElement(
      element(html`<aside id="right-menu" class="covers-document" data-layout-name="rightMenu">
        <div class="right-panel" hidden></div>
        <nav class="tool-menu-btns" role="menubar" aria-orientation="vertical"></nav>
      </aside>`),
    );
    this.#box = this.find('.right-panel')!;
  }

  /** Gives a category its button and its panel. */
  addPane(id: string, panel: RightPanel, iconCls: string, hint: string): Button {
    const button = this.addButton(iconCls, hint);
    button.on('click', () => this.onBtnMenuClick(button));
    panel.el.hidden = true;
    this.#box.append(panel.el);
    this.#panes.set(id, { button, panel });
    return button;
  }

  /** The button of a plug-in, or that of a panel. */
  addButton(iconCls: string, hint: string, options: object = {}): Button {
    return new Button({
      parentEl: this.find('.tool-menu-btns'),
      cls: 'btn-toolbar btn-category',
      iconCls,
      hint,
      enableToggle: true,
      toggleGroup: 'rightMenuGroup',
      dataHint: '0',
      dataHintDirection: 'left',
      ...options,
    });
  }

  isEmpty(): boolean {
    return !this.find('.tool-menu-btns > *');
  }

  /** The id of the panel that shows. */
  GetActivePane(): string | null {
    return [...this.#panes].find(([, { panel }]) => !panel.el.hidden)?.[0] ?? null;
  }

  SetActivePane(type: string, open = false): void {
    const pane = this.#panes.get(type);
    if (!pane || !open || pane.button.pressed) return;
    pane.button.toggle(true, true);
    this.onBtnMenuClick(pane.button);
  }

  /** Shows the panel of a pressed button, or closes that of a released one. */
  onBtnMenuClick(button: Button): void {
    let isOpen = false;
    for (const [id, pane] of this.#panes) {
      const isShown = pane.button === button && button.pressed;
      pane.panel.el.hidden = !isShown;
      isOpen ||= isShown;
      if (isShown) this.fireEvent('panel:show', [id]);
    }
    this.#box.hidden = !isOpen;
    this.el.classList.toggle('open', isOpen);
    NotificationCenter.trigger('layout:changed', 'rightmenu');
    this.updateScroller();
    if (!isOpen) this.fireEvent('editcomplete', [this]);
  }

  closePane(): void {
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
