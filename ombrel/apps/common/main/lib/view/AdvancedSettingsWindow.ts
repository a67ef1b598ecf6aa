import { Button } from '../component/Button.ts';
import type { WindowOptions } from '../component/Window.ts';
import { localStorage } from '../core/localStorage.ts';
import { element, html, type Markup } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { PlacedWindow } from './PlacedWindow.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    AdvancedSettingsWindow: typeof AdvancedSettingsWindow;
  }
}

/** The dialog fills a screen that is so narrow, by the same rule in its styles. */
const isScreenFilled = (): boolean => matchMedia('(width < 600px)').matches;

/** A page of the dialog, which its category button shows. */
export interface SettingsCategory {
  panelId: string;
  panelCaption: string;
}

export interface AdvancedSettingsOptions extends WindowOptions {
  contentTemplate?: Markup;
  contentStyle?: string;
  contentWidth?: number;
  contentHeight?: number;
  items?: readonly SettingsCategory[];
  /** Where the last category is kept, so that the dialog opens at it again. */
  storageName?: string;
  /** The settings are those of the whole document, or of the editor, and not of what is selected. */
  isOfWhole?: boolean;
}

/**
 * A dialog of settings with OK and Cancel, and, where it has several pages, a list of them at its side. On a phone it fills
 * the screen: the list comes first and leads to the pages, and each of them back to the list.
 */
export class AdvancedSettingsWindow extends PlacedWindow {
  btnsCategory: Button[] = [];
  readonly #settings: AdvancedSettingsOptions;

  constructor(options: AdvancedSettingsOptions = {}) {
    const { contentTemplate, contentStyle = '', contentWidth, contentHeight, items = [] } = options;
    const size = `${contentWidth ? `width:${contentWidth}px;` : ''}${contentHeight ? `height:${contentHeight}px;` : ''}`;
    const menu = items.length > 0 && html`<div class="menu-panel" role="tablist"></div>`;
    const back = items.length > 0 && html`<button type="button" class="page-back"></button>`;
    super({
      buttons: ['ok', 'cancel'],
      ...options,
      cls: `advanced-settings-dlg ${options.cls ?? ''}`,
      tpl: html`<div class="settings-content">${menu}<div class="content-panel" style="${size}${contentStyle}">${back}${contentTemplate}</div></div>`,
    });
    this.#settings = options;
  }

  override render(): this {
    if (this.$window) return this;
    super.render();
    // Another page may be higher: its buttons stay in sight.
    new ResizeObserver(() => this.isVisible() && this._setVisible()).observe(this.$window!);
    const { items = [], storageName } = this.#settings;
    const menu = this.getChild('.menu-panel');
    if (!menu) return this;
    this.btnsCategory = items.map(({ panelId, panelCaption }, index) => {
      const slot = element(html`<div></div>`);
      menu.append(slot);
      const button = new Button({
        cls: 'btn-category',
        caption: panelCaption,
        toggleGroup: `${this.cid}-categories`,
        enableToggle: true,
        allowDepress: false,
        canFocused: true,
        role: 'tab',
        parentEl: slot,
        contentTarget: panelId,
      });
      this.getChild(`#${CSS.escape(panelId)}`)?.setAttribute('aria-label', panelCaption);
      button.on('toggle', (_button: Button, state: boolean) => state && this.onCategoryClick(button, index));
      button.on('click', () => this.#showPage(true));
      return button;
    });
    this.getChild('.page-back')!.addEventListener('click', () => this.#showPage(false));
    this.setActiveCategory(storageName ? localStorage.getItemAsInt(storageName) : 0);
    return this;
  }

  /** Where there is room for one of them only: the page, or the list. */
  #showPage(isShown: boolean): void {
    this.$window?.classList.toggle('on-page', isShown);
  }

  protected override get isOfWhole(): boolean {
    return this.#settings.isOfWhole === true;
  }

  /** Shows the page of a category. */
  onCategoryClick(button: Button, _index: number): void {
    for (const { options } of this.btnsCategory) {
      const panel = this.getChild(`#${CSS.escape(String(options['contentTarget']))}`);
      panel?.classList.toggle('active', options === button.options);
    }
    this.getChild('.page-back')!.textContent = button.caption;
  }

  setActiveCategory(index: number): void {
    const button = this.btnsCategory[index] ?? this.btnsCategory[0];
    if (button && !button.pressed) button.toggle(true);
  }

  getActiveCategory(): number {
    return this.btnsCategory.findIndex((button) => button.pressed);
  }

  /** A footer button was pressed; dialogs that decide for themselves when to close answer here. */
  onDlgBtnClick(event: Event | string): void {
    const result = typeof event === 'string' ? event : (event.currentTarget as Element).getAttribute('result');
    super.onBtnClick(result ?? 'cancel');
  }

  override onBtnClick(result: string, event?: Event): void {
    if (result !== 'ok' || this.keepsPlace()) this.onDlgBtnClick(event ?? result);
  }

  /** With several pages on a phone, Enter ends the typing in a field: the keyboard goes, and the dialog stays. */
  override onPrimary(): unknown {
    if (this.btnsCategory.length === 0 || !isScreenFilled()) return super.onPrimary();
    this.$window!.focus({ preventScroll: true });
    return false;
  }

  override close(suppressevent?: unknown): void {
    const { storageName } = this.#settings;
    if (storageName && this.btnsCategory.length > 0) localStorage.setItem(storageName, this.getActiveCategory());
    super.close(suppressevent);
  }
}

Common.Views.AdvancedSettingsWindow = AdvancedSettingsWindow;
