/*
 * Builds the bar under the document and keeps its captions in step with the editor. Zoom commands
 * go straight to the api, while presses on the pages, word count and language controls are only
 * fired as events for others to handle. In the other direction, setPages, setZoom and setLanguage
 * change what is shown without calling the api. The language menu also holds state: it remembers
 * the language last shown, so that repeated reports of the same one cost nothing.
 */
import { setup } from '../../../../common/main/app/setup.ts';
import { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import type { MenuSimple, SimpleItem } from '../../../../common/main/lib/component/menus/MenuSimple.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import type { ViewOptions } from '../../../../common/main/lib/core/View.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import type { TextEditorApi } from '../engine.ts';
import { languageMenu } from './languageMenu.ts';

const t = texts('DE.Views.Statusbar', {
  pageIndexText: 'Page {0} of {1}',
  tipPage: 'Go to page',
  tipWords: 'Word count',
  tipLanguage: 'Text language',
  tipZoomIn: 'Zoom in',
  tipZoomOut: 'Zoom out',
  tipZoom: 'Zoom',
  textFitWidth: 'Fit to width',
});

/**
 * Percentages offered in the zoom menu. Each becomes an item whose value goes to api.zoom, so 125
 * is shown as "125%" and passed on as 125.
 */
const zoomSteps = [50, 75, 100, 125, 150, 175, 200, 300];

/** A language of text: its number is absent for one that has none. */
export interface LanguageState {
  value: string;
  displayValue: string;
  code?: number | undefined;
}

/** The menu of languages remembers what the button shows. */
interface LanguageMenu extends MenuSimple {
  /**
   * The value of the language now shown, or '' once clearLanguage has run. setLanguage compares
   * against it to skip repeats.
   */
  prevTip?: string;
  /**
   * The name of a shown language that matched no item of the menu.
   */
  saved?: string;
}

/** The bar below the document: pages, what goes on, the language of the text and the zoom. */
export class Statusbar extends BaseView {
  /**
   * Null until setApi is called; until then the zoom controls do nothing, because each call is
   * guarded.
   */
  api: TextEditorApi | null = null;
  readonly btnLanguage: Button;
  readonly langMenu: LanguageMenu;
  readonly btnPages: Button;
  /** The zoom control, whose list opens above it. */
  readonly cntZoom: Button;

  constructor(options: ViewOptions = {}) {
    super({ alias: 'Statusbar', ...options });
    this.setElement(
      element(html`<footer id="statusbar" class="statusbar">
        <span class="status-pages"></span><span id="label-action" class="status-label" role="status"></span>
        <span class="status-words"></span><span class="status-language"></span><span class="status-zoom"></span>
      </footer>`),
    );
    // The given options are spread last, so they can replace the common class, as the zoom control
    // does.
    const button = (slot: string, options: ConstructorParameters<typeof Button>[0]): Button =>
      new Button({ parentEl: this.find(slot), cls: 'btn-toolbar', ...options });
    this.btnPages = button('.status-pages', { caption: ' ', hint: t.tipPage });
    this.btnPages.on('click', () => this.fireEvent('pages:click'));
    // The words on the pages of a PDF file aren't counted.
    if (setup.savedFormat !== 'pdf')
      button('.status-words', { iconCls: 'btn-word-count', hint: t.tipWords }).on('click', () =>
        this.fireEvent('words:click'),
      );
    this.langMenu = languageMenu('bl-tl', 320);
    this.btnLanguage = button('.status-language', { caption: ' ', hint: t.tipLanguage, menu: this.langMenu });
    this.langMenu.on('item:click', (_menu: MenuSimple, item: SimpleItem) => this.fireEvent('langchanged', [item]));
    button('.status-zoom', { iconCls: 'btn-zoomdown', hint: t.tipZoomOut }).on('click', () => this.api?.zoomOut());
    const menu = new Menu({
      menuAlign: 'br-tr',
      items: [
        ...zoomSteps.map((value) => ({ caption: `${value}%`, value })),
        { caption: '--' },
        { caption: t.textFitWidth, value: 'width' },
      ],
    });
    this.cntZoom = button('.status-zoom', { caption: '100%', cls: 'btn-toolbar btn-zoom', hint: t.tipZoom, menu });
    // The values are numbers except for 'width', which has to be caught before Number would turn
    // it into NaN.
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      if (value === 'width') this.api?.zoomFitToWidth();
      else this.api?.zoom(Number(value));
      NotificationCenter.trigger('edit:complete', this);
    });
    // The menu takes the focus once it is open, without the browser scrolling the page to bring it
    // into view.
    menu.on('show:after', () => menu.menuRoot.focus({ preventScroll: true }));
    // Whichever of the two menus closes, with or without a choice, the editor is told to take key
    // events again.
    for (const one of [menu, this.langMenu]) one.on('hide:after', () => this.api?.kwe_enableKeyEvents(true));
    button('.status-zoom', { iconCls: 'btn-zoomup', hint: t.tipZoomIn }).on('click', () => this.api?.zoomIn());
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    return this;
  }

  getStatusLabel(): HTMLElement {
    return this.find('.status-label')!;
  }
  /**
   * The text is set as plain text, so markup in a message is shown literally. The label has the
   * status role, which lets screen readers announce the change.
   */
  showStatusMessage(text: string): void {
    this.getStatusLabel().textContent = text;
  }
  clearStatusMessage(): void {
    this.showStatusMessage('');
  }

  /** How a page is called, from 0 on, among so many. */
  textOfPage(page: number, count: number): string {
    // Pages count from 0 but are shown from 1, and never beyond the count: page 0 of 5 reads "Page
    // 1 of 5", and page 7 of 5 reads "Page 5 of 5". A wording from setup takes precedence over the
    // built-in one.
    return strings.format(setup.pageIndexText?.() ?? t.pageIndexText, Math.min(page + 1, count), count);
  }
  /** The page of the cursor, and how many there are. */
  setPages(current: number, count: number): void {
    this.btnPages.setCaption(this.textOfPage(current, count));
  }

  /**
   * Only changes the caption; it doesn't zoom, so it can be used to report a zoom that has already
   * happened.
   */
  setZoom(percent: number): void {
    this.cntZoom.setCaption(`${percent}%`);
  }

  /**
   * Shows the language of the text. One that is already shown, or that has no code, leaves the
   * button and the menu as they are.
   */
  setLanguage({ value, displayValue, code }: LanguageState): void {
    const { langMenu } = this;
    if (value === langMenu.prevTip || code === undefined) return;
    this.showLanguage(displayValue);
    langMenu.prevTip = value;
    // This has to follow showLanguage, which sets the ticks: no tick now means that the language
    // isn't among the items.
    if (!langMenu.items.some(({ checked }) => checked)) langMenu.saved = displayValue;
  }
  /** Texts in several languages have none to show. */
  clearLanguage(): void {
    // With no language remembered there is nothing to clear.
    if (!this.langMenu.prevTip) return;
    this.showLanguage(' ');
    // Forgetting the value lets the same language be shown again later; otherwise setLanguage
    // would take it for a repeat.
    this.langMenu.prevTip = '';
  }
  /**
   * Puts the name on the button and ticks the items whose caption equals it exactly. A name that
   * matches none, such as the blank from clearLanguage, leaves every item unticked.
   */
  private showLanguage(name: string): void {
    const { btnLanguage, langMenu } = this;
    btnLanguage.setCaption(name);
    for (const item of langMenu.items) item.checked = item.caption === name;
    // The same items are handed back so that the menu takes up the changed ticks.
    langMenu.resetItems(langMenu.items);
  }
}
