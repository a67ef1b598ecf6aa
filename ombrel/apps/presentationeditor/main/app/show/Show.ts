import { whenFree } from '#pravik/common/view/whenFree.ts';
import type { kwe_slides_api } from '#pravik/slide/api/kwe_slides_api.ts';
import type { SlideShow } from '#pravik/slide/show/SlideShow.ts';
import { addIcons } from '../../../../common/main/lib/component/icons/sprite.ts';
import { tellNotLoaded } from '../../../../common/main/lib/component/loadPart.ts';
import { warning } from '../../../../common/main/lib/component/messageBoxes.ts';
import { ModalWindow } from '../../../../common/main/lib/component/modalMask.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { fillScreen, hasLeftScreen, leaveScreen } from './fullScreen.ts';
import type { PresenterWindow } from './PresenterWindow.ts';
import type { ShowScreen } from './ShowScreen.ts';
import { showTexts as t } from './texts.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    Show: Show;
  }
}

/** Marks the step of the browser's history that leads back out of the show. */
const step = 'slideShow';
const isInShow = (): boolean => (history.state as Record<string, unknown> | null)?.[step] === true;

/** What the editor shows, and what the engine needs for it. */
const loadScreens = (): Promise<typeof import('./screens.ts') | null> =>
  Promise.all([import('./screens.ts'), import('#pravik/slide/show/SlideShow.ts')]).then(
    ([screens]) => screens,
    () => null,
  );

/** Starts and ends the show of the slides. Its screen comes when it is first asked for. */
export class Show extends Controller {
  api: kwe_slides_api | null = null;
  screen: ShowScreen | null = null;
  presenter: PresenterWindow | null = null;
  #wakeLock: WakeLockSentinel | null = null;
  /** Keys were meant for the slides of the list before the show, and are again after it. */
  #isFromList = false;

  override onLaunch(): void {
    const application = this.getApplication();
    addIcons({
      'btn-presenter': { line: 'M3.5 3.5h13v13h-13zM10.5 3.5v13', accent: 'M12.5 7h2M12.5 10h2M12.5 13h2' },
      'btn-start-here': { line: 'M3.5 3.5h13v9h-13zM10 12.5v4M7 16.5h6', accent: 'M7 8h5.5M10.5 6l2 2-2 2' },
    });
    const { toolbar } = application.getController('Toolbar')!;
    const cls = 'btn-toolbar x-huge icon-top';
    const fromStart = { cls, caption: t.capFromStart };
    const fromCurrent = { cls, caption: t.capFromCurrent };
    toolbar.addButton('showstart', 'btn-start-over', t.tipFromStart, fromStart).on('click', () => this.start(0));
    toolbar
      .addButton('showcurrent', 'btn-start-here', t.tipFromCurrent, fromCurrent)
      .on('click', () => this.startHere());
    toolbar
      .addButton('presenter', 'btn-presenter', t.tipPresenter, { cls, caption: t.capPresenter })
      .on('click', () => this.startWithPresenter());
    this.addListeners({
      'Common.Views.Header': { startover: () => this.start(0) },
      SlidePanel: { 'show:start': () => this.startHere() },
      ShowScreen: { 'show:end': () => this.api?.kwe_endSlideShow(), 'show:fill': () => void fillScreen() },
    });
    // The browser would load the page anew, and with it what nobody has saved would be gone.
    window.addEventListener(
      'keydown',
      (event) => {
        if (event.key !== 'F5' || event.ctrlKey || event.metaKey) return;
        event.preventDefault();
        event.stopPropagation();
        if (ModalWindow.isVisible()) return;
        if (event.shiftKey) this.startHere();
        else this.start(0);
      },
      { capture: true },
    );
    window.addEventListener('popstate', () => this.onWayBack());
    document.addEventListener('fullscreenchange', () => {
      if (hasLeftScreen()) this.api?.kwe_endSlideShow();
    });
    document.addEventListener('visibilitychange', () => void this.keepAwake());
    // Who comes to show slides may find no network there.
    NotificationCenter.once('app:ready', () => whenFree(() => void loadScreens()));
  }

  setApi(api: kwe_slides_api): this {
    this.api = api;
    api.kwe_registerCallback('kwe_onStartSlideShow', (show: SlideShow) => void this.open(show));
    api.kwe_registerCallback('kwe_onShownSlide', () => {
      this.screen?.update();
      this.presenter?.update();
    });
    api.kwe_registerCallback('kwe_onEndSlideShow', () => this.close());
    api.kwe_registerCallback('kwe_onPagesChanged', () => {
      this.screen?.invalidate();
      this.presenter?.invalidate();
    });
    return this;
  }

  private startHere(): void {
    this.start(this.api?.presentation?.CurPage ?? 0);
  }

  private start(index: number): void {
    const { api } = this;
    if (!api?.presentation?.Slides.length || api.isSlideShow()) return;
    const { el } = this.getApplication().getController('Slides')!.panel;
    this.#isFromList = el.contains(document.activeElement);
    // Only while the press is fresh may the page ask for the screen.
    void fillScreen();
    api.kwe_startSlideShow(index).catch(() => this.fail());
  }

  /** The slides are for the audience; the presenter has a window with what comes next, the notes and the time. */
  private startWithPresenter(): void {
    const { api } = this;
    if (!api?.presentation?.Slides.length || api.isSlideShow()) return;
    const lang = new URLSearchParams(location.search).get('lang') ?? '';
    const page = window.open(
      `index.reporter.html?lang=${encodeURIComponent(lang)}`,
      '_blank',
      'popup,width=1100,height=700',
    );
    if (!page) {
      warning({ msg: t.textNoWindow });
      return;
    }
    this.#presenterPage = page;
    this.start(api.presentation.CurPage);
  }
  #presenterPage: Window | null = null;

  private async open(show: SlideShow): Promise<void> {
    const loaded = await loadScreens();
    if (!loaded) this.fail();
    if (!loaded || !this.api?.isSlideShow()) return;
    this.screen = new loaded.ShowScreen(show);
    if (this.#presenterPage) {
      const { PresenterWindow } = loaded;
      this.presenter = new PresenterWindow(this.#presenterPage, show, this.screen, () => this.api?.kwe_endSlideShow());
    }
    this.openWayBack();
    void this.keepAwake();
  }

  /** The files of the show could not be loaded. */
  private fail(): void {
    this.api?.kwe_endSlideShow();
    this.close();
    tellNotLoaded();
  }

  private close(): void {
    leaveScreen();
    this.screen?.close();
    this.screen = null;
    this.presenter?.close();
    this.presenter = null;
    this.#presenterPage?.close();
    this.#presenterPage = null;
    void this.#wakeLock?.release();
    this.#wakeLock = null;
    if (isInShow() && !this.#isGoingBack) {
      this.#isGoingBack = true;
      history.back();
    }
    NotificationCenter.trigger('edit:complete');
    if (this.#isFromList) this.getApplication().getController('Slides')!.takeKeys();
  }

  // The browser's way back, and that of a phone's system, lead out of the show

  /** The step of the last show is being taken back, which needs a moment. */
  #isGoingBack = false;

  private openWayBack(): void {
    if (!this.#isGoingBack) history.pushState({ [step]: true }, '');
  }

  private onWayBack(): void {
    if (!this.#isGoingBack) this.api?.kwe_endSlideShow();
    else {
      this.#isGoingBack = false;
      // Meanwhile another show has begun.
      if (this.screen) this.openWayBack();
    }
  }

  /** Nobody touches the device while people look at a slide. */
  private async keepAwake(): Promise<void> {
    const { featurePolicy } = document as { featurePolicy?: { allowsFeature(name: string): boolean } };
    const isAllowed = featurePolicy?.allowsFeature('screen-wake-lock') !== false;
    if (!this.screen || document.hidden || !isAllowed) return;
    try {
      const lock = await navigator.wakeLock.request('screen');
      if (this.screen) this.#wakeLock = lock;
      else void lock.release();
    } catch {
      // Not every browser can, nor wants to when its battery is low.
    }
  }
}
