/*
 * Runs the print button of the toolbar and the print page of the file menu with its preview. The
 * panel is loaded on demand; until then, printers and the page being read are kept in fields here.
 * Opening the panel or changing a choice sends its choices to the engine, which answers with the
 * pages, and showPage then displays one of them. Page positions are counted from 0 throughout and
 * turned into numbers from 1 just for the field. Printing sends the panel's choices to the engine
 * as well.
 */
import type { PrintedPage } from '#pravik/common/api/printedPages.ts';
import { KweBrowser } from '#pravik/common/base/browser.ts';
import type {
  PrinterRecord,
  PrintWithPreview,
} from '../../../../documenteditor/main/app/view/file/PrintWithPreview.ts';
import type { InputField } from '../../lib/component/fields/InputField.ts';
import { consume, Keys } from '../../lib/component/keys.ts';
import { Menu } from '../../lib/component/menus/Menu.ts';
import type { MenuItem } from '../../lib/component/menus/MenuItem.ts';
import { Controller } from '../../lib/core/Controller.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { Analytics } from '../../lib/util/Analytics.ts';
import { texts } from '../../lib/util/Locale.ts';
import { setup } from '../setup.ts';
import { LaterPanel } from '../view/file/LaterPanel.ts';

declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    Print: Print;
  }
}

const t = texts('DE.Controllers.Print', { textPrint: 'Print', textPrintQuick: 'Quick print' });

/** The kinds of printing, with their icons, their names and their keys. */
const printKinds = [
  ['print', 'btn-print', 'textPrint', ` (${KweBrowser.isMacOs ? '⌘' : 'Ctrl+'}P)`],
  ['print-quick', 'btn-quick-print', 'textPrintQuick', ''],
] as const;

/** The page of the file menu that prints: what is chosen, and how it will look. */
export class Print extends Controller {
  api: FrameApi | null = null;
  /**
   * Null until loadPanel has finished, so methods that engine callbacks can reach check for it
   * first.
   */
  printSettings: PrintWithPreview | null = null;
  /**
   * Collects what is known of the printers even while there is no panel; shouldUpdateCmbPrinter
   * marks that the list on screen is behind.
   */
  readonly _state = {
    currentPrinter: '',
    printersList: [] as PrinterRecord[],
    isWaitingForPrinters: false,
    shouldUpdateCmbPrinter: false,
  };
  /**
   * Both positions are indexes from 0. showPage sets them together, while opening the panel sets
   * currentPage alone beforehand.
   */
  readonly _navigationPreview = { pageCount: 0, currentPage: 0, currentPreviewPage: 0 };
  /** The page that the person was reading. */
  #readPage = 0;
  /**
   * The pages of the latest finished layout; showPage picks from them by index, and pageCount must
   * match their number.
   */
  #pages: readonly PrintedPage[] = [];
  /**
   * Counts the layouts asked for, so that updatePreview can recognise an outdated answer.
   */
  #layouts = 0;

  override onLaunch(): void {
    this.addPrintButton();
    // The loader is handed over as a callback, so the panel's module is not fetched at launch.
    const place = new LaterPanel('PrintWithPreview', () => this.loadPanel());
    this.getApplication().getController('LeftMenu')!.fileMenu.addPanel('print', place);
    this.addListeners({
      PrintWithPreview: {
        'print:opened': () => {
          // The preview opens at the page being read. If fewer pages will be printed, showPage
          // moves it back to the last one.
          this._navigationPreview.currentPage = this.#readPage;
          void this.updatePreview();
        },
        'print:changed': () => void this.updatePreview(),
        print: () => this.print(),
      },
    });
  }

  // The button of the toolbar

  private addPrintButton(): void {
    const { toolbar } = this.getApplication().getController('Toolbar')!;
    const menu = new Menu({
      items: printKinds.map(([value, icon, caption, platformKey]) => ({
        value,
        caption: t[caption],
        iconCls: icon,
        iconClsForMainBtn: icon,
        platformKey,
      })),
    });
    // The first row of printKinds is the button's starting kind, so reordering the rows changes
    // the default.
    const [[printType, icon, caption, keys]] = printKinds;
    const button = toolbar.addButton('print', icon, t[caption] + keys, { split: true, lock: [], menu, printType });
    button.on('click', () => this.onPrint(String(button.options['printType'])));
    menu.on('item:click', (_menu: Menu, { value, caption: text, options }: MenuItem) => {
      // The button takes over icon, hint and kind of the new choice, so its next plain click
      // repeats it. The choice is also carried out right away.
      if (value !== button.options['printType']) {
        button.setIconCls(`toolbar__icon ${options['iconClsForMainBtn']}`);
        button.updateHint(`${text}${options['platformKey']}`);
        button.options['printType'] = value;
      }
      this.onPrint(String(value));
    });
  }

  /** The usual kind shows first what will be printed, and how. */
  private onPrint(type: string): void {
    const application = this.getApplication();
    const { toolbar } = application.getController('Toolbar')!;
    // The usual kind just announces 'file:print' and prints nothing itself; any other value goes
    // to the quick print of Main.
    if (type === 'print') {
      NotificationCenter.trigger('file:print', toolbar);
      toolbar.complete();
    } else application.getController('Main')?.onPrintQuick();
    Analytics.trackEvent('Print');
    Analytics.trackEvent('ToolBar', 'Print');
  }

  setApi(api: FrameApi): void {
    this.api = api;
    // Just remembered: the preview does not follow while the panel is open, but takes this page at
    // the next opening.
    api.kwe_registerCallback('kwe_onCurrentPage', (page: number) => {
      this.#readPage = page;
    });
    // Pages of PDF files are painted elsewhere, and come a little later.
    api.kwe_registerCallback('kwe_onPagesChanged', () => {
      // Shows the same page again, with no new layout asked for.
      if (this.printSettings?.isVisible()) this.showPage(this._navigationPreview.currentPage);
    });
    // Long texts are still laid out when somebody prints them at once.
    api.kwe_registerCallback('kwe_onCountPages', () => {
      // A changed count makes the pages held here outdated, so the whole layout is asked for
      // again, not just the page repainted.
      if (this.printSettings?.isVisible()) void this.updatePreview();
    });
  }

  private async loadPanel(): Promise<PrintWithPreview> {
    // The import at the top of the file is for types alone and vanishes at run time; this one
    // really loads the module.
    const { PrintWithPreview } = await import('../../../../documenteditor/main/app/view/file/PrintWithPreview.ts');
    // For 'xlsx' both options are true, for 'pdf' both are false, and for other formats just
    // hasPapers is true.
    const panel = new PrintWithPreview({
      hasSheets: setup.savedFormat === 'xlsx',
      hasPapers: setup.savedFormat !== 'pdf',
    });
    // No range check is needed here: showPage limits the index.
    panel.btnPrevPage.on('click', () => this.showPage(this._navigationPreview.currentPage - 1));
    panel.btnNextPage.on('click', () => this.showPage(this._navigationPreview.currentPage + 1));
    panel.txtNumberPage.on({
      'keypress:before': (input: InputField, event: KeyboardEvent) => this.onKeypressPageNumber(input, event),
      'changed:after': () => this.showTypedPage(),
    });
    // The page is shown again whenever the panel's size changes. While hidden, the panel is
    // skipped.
    new ResizeObserver(() => panel.isVisible() && this.showPage(this._navigationPreview.currentPage)).observe(panel.el);
    this.printSettings = panel;
    return panel;
  }

  // Printers

  setPrintersInfo(currentPrinter: string, list: readonly PrinterRecord[], isWaitingForPrinters: boolean): void {
    const { _state: state } = this;
    // An empty name keeps the printer known before, so a later call may bring more printers
    // without naming a current one.
    if (currentPrinter) state.currentPrinter = currentPrinter;
    // Lists add up by name: A and B, then B and C, give A, B, C. The first record of a name stays,
    // and printers absent from a later list are not removed.
    for (const printer of list)
      if (!state.printersList.some(({ name }) => name === printer.name)) state.printersList.push(printer);
    state.isWaitingForPrinters = Boolean(isWaitingForPrinters);
    state.shouldUpdateCmbPrinter = true;
    // With the panel closed the mark stays set, and updatePreview brings the list up to date at
    // the next opening.
    if (this.printSettings?.isVisible()) this.updateCmbPrinter();
  }

  private updateCmbPrinter(): void {
    const { _state: state } = this;
    // Returning without a panel leaves the mark set, so nothing is lost before the panel has
    // loaded.
    if (!this.printSettings || !state.shouldUpdateCmbPrinter) return;
    state.shouldUpdateCmbPrinter = false;
    this.printSettings.updateCmbPrinter(state.currentPrinter, state.printersList, state.isWaitingForPrinters);
  }

  // The preview

  /** What is printed may be laid out first, while the person goes on choosing. */
  private async updatePreview(): Promise<void> {
    const { api, printSettings: panel } = this;
    if (!api || !panel) return;
    this.updateCmbPrinter();
    // If a second call starts while the first still waits, the counter stands at 2. The first
    // answer holds 1, differs and is dropped, so a slow old layout cannot replace a newer one.
    const layout = ++this.#layouts;
    const pages = await api.kwe_getPrintedPages(panel.choices(this._navigationPreview.currentPage));
    if (layout !== this.#layouts) return;
    this.#pages = pages;
    this._navigationPreview.pageCount = pages.length;
    panel.setPageCount(pages.length);
    // The current page may have changed during the wait, so it is read afresh and fitted to the
    // new count.
    this.showPage(this._navigationPreview.currentPage);
  }

  private showPage(index: number): void {
    const { printSettings: panel, _navigationPreview: place } = this;
    // With 5 pages, index 7 becomes 4 and -1 becomes 0. With no pages the upper limit is -1, and
    // the outer max still gives 0.
    const shown = Math.max(0, Math.min(index, place.pageCount - 1));
    Object.assign(place, { currentPage: shown, currentPreviewPage: shown });
    // Done before the early return, so that both buttons are disabled when there are no pages.
    this.disableNavButtons(place.pageCount === 0);
    const page = this.#pages[shown];
    if (!panel || !page) return;
    panel.txtNumberPage.setValue(shown + 1);
    panel.txtNumberPage.checkValidate();
    panel.showPage(page, shown, panel.choices(this._navigationPreview.currentPage));
  }

  onKeypressPageNumber(_input: InputField, event: KeyboardEvent): boolean | undefined {
    // Other keys return undefined and are left to the field; Enter is consumed and answers false.
    if (event.keyCode !== Keys.RETURN) return undefined;
    consume(event);
    // A valid number moves the focus on to the found element; otherwise the text is selected,
    // ready to be typed over.
    if (this.showTypedPage()) this.printSettings?.find('#print-number-page')?.focus();
    else this.printSettings?.txtNumberPage._input.select();
    return false;
  }

  /** Answers whether there is such a page; without one, the field says again which is shown. */
  private showTypedPage(): boolean {
    const { pageCount, currentPreviewPage } = this._navigationPreview;
    const page = Number.parseInt(this.printSettings?.txtNumberPage._input.value ?? '', 10);
    // Of 5 pages, typing 3 shows index 2. Typing 0, 9 or nothing fails, as an empty field gives
    // NaN, and every comparison with NaN is false.
    const isThere = page > 0 && page <= pageCount;
    this.showPage(isThere ? page - 1 : currentPreviewPage);
    return isThere;
  }

  disableNavButtons(force = false): void {
    const { currentPage, pageCount } = this._navigationPreview;
    // With 5 pages, back is disabled at index 0 and forward at index 4, since 4 > 3. A single page
    // disables both.
    this.printSettings?.btnPrevPage.setDisabled(force || currentPage < 1);
    this.printSettings?.btnNextPage.setDisabled(force || currentPage > pageCount - 2);
  }

  private print(): void {
    const { api, printSettings: panel } = this;
    if (!api || !panel) return;
    this.getApplication().getController('LeftMenu')!.fileMenu.hide();
    // The choices are read in the same way as for the preview, with the page now shown as the
    // current one.
    api.kwe_Print(null, panel.choices(this._navigationPreview.currentPage));
  }
}
