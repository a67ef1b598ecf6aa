/*
 * Feeds the status bar with the page, zoom and language the editor reports, and carries the user's
 * choices there back to the editor. Page number and count arrive in separate callbacks and are
 * kept in #page and #count, so either one can redraw both. The language menu is filled by a table
 * loaded later, and until then languages are not shown. The class also governs how long a status
 * message stands and keeps a single tip for a lost connection.
 */
import type { kwe_CTextPr } from '#pravik/word/interface/textRecords.ts';
import { setup } from '../../../../common/main/app/setup.ts';
import { phoneWidth } from '../../../../common/main/app/view/Viewport.ts';
import type { SimpleItem } from '../../../../common/main/lib/component/menus/MenuSimple.ts';
import { SynchronizeTip } from '../../../../common/main/lib/component/SynchronizeTip.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { isVisible } from '../../../../common/main/lib/core/dom.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { TextEditorApi } from '../engine.ts';
import { GoToPageDialog } from '../view/GoToPageDialog.ts';
import { PagePlace } from '../view/PagePlace.ts';
import { Statusbar as StatusbarView } from '../view/Statusbar.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Statusbar: Statusbar;
  }
}

const t = texts('DE.Controllers.Statusbar', {
  textDisconnect: 'The connection is lost. Your changes are kept here.',
});

/** What the bar below the document tells. */
export class Statusbar extends Controller {
  statusbar!: StatusbarView;
  api: TextEditorApi | null = null;
  /** Until when the caption stands, in milliseconds. */
  timerCaption: number | undefined;
  disconnectTip: SynchronizeTip | null = null;
  #isProtected = false;
  /**
   * Counted from zero, as the editor reports it; the dialog for going to a page adds one.
   */
  #page = 0;
  #count = 0;

  override onLaunch(): void {
    this.statusbar = new StatusbarView();
    this.addListeners({
      Statusbar: {
        langchanged: ({ code }: SimpleItem) => {
          // The code travels as the item's value in the menu and is turned back into a number for
          // the editor.
          this.api?.put_TextPrLang(Number(code));
          NotificationCenter.trigger('edit:complete', this.statusbar);
        },
        'pages:click': () => this.onGoToPage(this.#page),
      },
    });
    NotificationCenter.on('script:loaded', () => void this.#fillLanguages());
    // Protection and view mode lock the language independently, so both are checked again whenever
    // either may have changed. Before setApi only protection counts.
    const lockLanguage = (): void =>
      this.statusbar.btnLanguage.setDisabled(this.#isProtected || this.api?.isViewMode === true);
    NotificationCenter.on({
      'protect:update': (left?: { isReadOnly: boolean; isCommentsOnly: boolean }) => {
        // An event without an argument means that no protection is left.
        this.#isProtected = left?.isReadOnly === true || left?.isCommentsOnly === true;
        lockLanguage();
      },
      'editing:changed': lockLanguage,
      'doc:mode-changed': lockLanguage,
      'app:ready': lockLanguage,
    });
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    this.statusbar.setApi(api);
    const onPages = (): void => {
      this.statusbar.setPages(this.#page, this.#count);
      this.#writePlace();
    };
    api.kwe_registerCallback('kwe_onCountPages', (count: number) => {
      this.#count = count;
      onPages();
    });
    api.kwe_registerCallback('kwe_onCurrentPage', (page: number) => {
      this.#page = page;
      onPages();
    });
    api.kwe_registerCallback('kwe_onPageInView', (page: number) => {
      // Slides have their strip of pictures for it.
      if (setup.savedFormat === 'pptx') return;
      // While scrolling, the page in view replaces the cursor's page, until the editor reports the
      // cursor's page again.
      this.#page = page;
      onPages();
      this.showPlace(page);
    });
    api.kwe_registerCallback('kwe_onZoomChange', (percent: number) => this.statusbar.setZoom(percent));
    api.kwe_registerCallback('kwe_onTextPr', (textPr: kwe_CTextPr) => void this.#showLanguage(textPr.get_Lang()));
    return this;
  }

  #place: PagePlace | null = null;
  #placeInView = 0;
  private showPlace(page: number): void {
    this.#placeInView = page;
    if (!phoneWidth.matches) return;
    const { boxSdk } = this.getApplication().getController('Viewport')!;
    // Made once, on the first scroll in a phone-sized window. Its callback reads #placeInView when
    // it is clicked, so the reused object leads to the latest page.
    this.#place ??= new PagePlace(boxSdk, () => this.onGoToPage(this.#placeInView));
    this.#writePlace();
    this.#place.show();
  }
  #writePlace(): void {
    if (this.#place) this.#place.text = this.statusbar.textOfPage(this.#placeInView, this.#count);
  }

  private onGoToPage(from: number): void {
    const { api } = this;
    if (!api) return;
    // The dialog counts from one and the api from zero: page 4 is offered as 5, and an entry of 8
    // calls goToPage(7). The last count reported stands in if the api has none.
    new GoToPageDialog(from + 1, api.kwe_getPageCount() ?? this.#count, (page) => api.goToPage(page - 1)).show();
  }

  // Languages: their table comes after the document

  async #fillLanguages(): Promise<void> {
    // A table that did not come is asked for again.
    const module = await import('../../../../common/main/lib/util/LanguageInfo.ts').catch(() => null);
    // On a failed load the menu stays empty, and #showLanguage then returns at once.
    if (!module) return;
    this.statusbar.langMenu.resetItems(
      module.LanguageInfo.getTextLanguages().map(({ value, displayValue, displayValueEn, langName }) => ({
        caption: displayValue,
        captionEn: displayValueEn,
        value: langName,
        code: value,
        checkable: true,
      })),
    );
    // A language reported before the table arrived was dropped, so the present one is asked for
    // here.
    void this.#showLanguage(this.api?.get_TextProps()?.get_TextPr().get_Lang());
  }

  async #showLanguage(code: number | undefined): Promise<void> {
    if (!this.statusbar.langMenu.items.length) return;
    const { LanguageInfo } = await import('../../../../common/main/lib/util/LanguageInfo.ts');
    // Both undefined and 0 clear the label.
    if (!code) {
      this.statusbar.clearLanguage();
      return;
    }
    const names = LanguageInfo.getLocalLanguageDisplayName(code);
    const tag = LanguageInfo.getLocalLanguageName(code)?.[0];
    // For a code without a name or tag, the label keeps what it showed before.
    if (names && tag) this.statusbar.setLanguage({ value: tag, displayValue: names.native, code });
  }

  /** A caption with a delay stands for so long; then another text may take its place. */
  setStatusCaption(text: string, force = false, delay = 0, callback?: () => void): void {
    // With a delay of 5000 set at time 1000, the caption is held until 6000: a text at 3000 is
    // dropped, one at 7000 replaces it. An empty text cannot clear such a caption even after 6000,
    // unless forced.
    const isHeld = this.timerCaption !== undefined && (Date.now() < this.timerCaption || !text);
    if (isHeld && !force) return;
    this.timerCaption = undefined;
    if (!text) {
      this.statusbar.clearStatusMessage();
      return;
    }
    this.statusbar.showStatusMessage(text);
    // Runs only if the text was really shown, not when an earlier caption held it back.
    callback?.();
    if (delay > 0) this.timerCaption = Date.now() + delay;
  }

  showDisconnectTip(text: string = t.textDisconnect): void {
    // A tip that is still open is reused with the new text, so repeated losses do not pile up
    // tips.
    if (this.disconnectTip) {
      this.disconnectTip.setText(text);
      this.disconnectTip.show();
      return;
    }
    const label = this.statusbar.getStatusLabel();
    const isBarShown = this.statusbar.isVisible();
    const tip = new SynchronizeTip({
      target: isVisible(label) ? label.parentElement : isBarShown ? this.statusbar.el : document.body,
      text,
      placement: 'top',
      ...(!isBarShown && { position: { bottom: 0 } }),
      showLink: false,
      style: 'max-width: 310px;',
    });
    tip.on('closeclick', () => {
      tip.hide();
      // Forgetting the closed tip makes the next call build a new one, with a target that fits the
      // bar as it is then.
      this.disconnectTip = null;
    });
    this.disconnectTip = tip;
    tip.show();
  }
}
