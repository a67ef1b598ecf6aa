/*
 * Builds the editor's frame from the header, toolbar, status bar and side menus of other
 * controllers, and keeps its sizes right. Heights are read from CSS variables into
 * InternalSettings, from where the toolbar's row and the file menu's panel take them. Changes of
 * theme, mode or window end in onLayoutChanged, which lays out the rows, the columns or both and
 * then has the engine resize. The search bar is made at its first use and takes its text and
 * numbers from the Search controller. The controllers of the toolbar and both side menus must
 * exist at launch.
 */
import type { SplitterOptions } from '../../lib/component/BoxLayout.ts';
import { LayoutManager } from '../../lib/controller/LayoutManager.ts';
import { Themes } from '../../lib/controller/Themes.ts';
import { Controller } from '../../lib/core/Controller.ts';
import { element, html } from '../../lib/core/markup.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { InternalSettings } from '../../lib/util/InternalSettings.ts';
import { readPixels } from '../../lib/util/page.ts';
import type { Header } from '../../lib/view/Header.ts';
import { SearchBar } from '../../lib/view/SearchBar.ts';
import { setup } from '../setup.ts';
import type { RibbonBar } from '../view/RibbonBar.ts';
import { phoneWidth, Viewport as ViewportView } from '../view/Viewport.ts';
import type { SearchedApi } from './Search.ts';

declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    Viewport: Viewport;
  }
}

/** A left panel that is no wider is only its column of buttons. */
const collapsedWidth = 40;
const defaultControlsHeight = 84;
const defaultStatusHeight = 25;
const barWidthWithoutPanel = 303;

const bars = '.titlebar, .toolbar, .tool-menu-btns, .statusbar';
/**
 * A press on one of these inside a bar keeps its usual effect, including taking the focus.
 */
const takesKeys = 'button, input, a, [tabindex]';

interface ViewportConfig {
  customization?: { leftMenu?: unknown };
  twoLevelHeader: boolean;
  compactHeader: boolean;
}

/** Lays the page out: the bars, the panels, and between them the element in which the engine draws. */
export class Viewport extends Controller {
  override views = ['Common.Views.Header'];
  viewport!: ViewportView;
  header!: Header;
  toolbar!: RibbonBar;
  /**
   * With these defaults setMode leaves the header uncompacted, even when there are tabs.
   */
  appConfig: ViewportConfig = { twoLevelHeader: true, compactHeader: false };
  searchBar: SearchBar | null = null;
  api: SearchedApi | null = null;

  /**
   * Can be read only after onLaunch has made the view.
   */
  get boxSdk(): HTMLElement {
    return this.viewport.boxSdk;
  }

  override onLaunch(): void {
    const application = this.getApplication();
    const frame = element(html`<div class="editor-frame"></div>`);
    document.getElementById('viewport')!.append(frame);
    this.header = this.createView<Header>('Common.Views.Header').render(frame);
    this.toolbar = application.getController('Toolbar')!.toolbar.render(frame);
    const statusbar = application.getController('Statusbar')?.statusbar.el ?? null;
    const { leftMenu } = application.getController('LeftMenu')!;
    const { rightmenu } = application.getController('RightMenu')!;
    this.toolbar.addPhoneButton(rightmenu.btnSettings);
    if (statusbar) frame.append(statusbar);
    this.viewport = new ViewportView();
    this.viewport.arrange(frame, {
      header: this.header.el,
      toolbar: this.toolbar.el,
      statusbar,
      leftMenu: leftMenu.el,
      rightMenu: rightmenu.el,
      sidePanel: setup.sidePanel?.(application) ?? null,
    });
    this.addListeners({
      'Common.Views.Header': { 'search:toggle': () => this.onSearchToggle() },
      FileMenu: {
        'menu:show': () => {
          this.searchBar?.hide();
          this.placeFullViewPanel();
        },
      },
    });
    // Between their buttons, the bars take no keys away from who is writing.
    frame.addEventListener('mousedown', (event) => {
      const target = event.target as Element;
      const isBlank = target.closest(bars) !== null && !target.closest(takesKeys);
      // Preventing the default of mousedown keeps the focus where it is. This is done only while
      // the focus is in the engine's element, so that writing goes on there.
      if (isBlank && this.boxSdk.contains(document.activeElement)) event.preventDefault();
    });
    NotificationCenter.on({
      'layout:changed': (area?: string) => this.onLayoutChanged(area),
      'uitheme:changed': () => this.onThemeChanged(),
    });
    // The hints wait until the app is ready; if there is no controller for shortcuts by then, they
    // are left as they are.
    NotificationCenter.on('app:ready', () => {
      const shortcuts = application.getController('Common.Controllers.Shortcuts');
      for (const bar of [this.header, this.toolbar]) shortcuts?.updateShortcutHints(bar.shortcutHints);
    });
    window.addEventListener('resize', () => {
      NotificationCenter.trigger('window:resize');
      this.onLayoutChanged();
    });
    // These must be stored before onThemeChanged runs below: it adds the height of the tabs to
    // that of the controls, and would count missing tabs as 0.
    InternalSettings.set('toolbar-height-tabs', readPixels('--toolbar-height-tabs'));
    InternalSettings.set('toolbar-height-compact', readPixels('--toolbar-height-compact'));
    InternalSettings.set('document-title-height', readPixels('--document-title-height'));
    this.onThemeChanged();
  }

  setApi(api: SearchedApi): this {
    this.api = api;
    return this;
  }

  /** A document that nobody may change needs no tools. */
  setMode({ isEdit }: { isEdit: boolean }): void {
    this.toolbar.el.hidden = !isEdit;
    const hasTabs = isEdit && LayoutManager.isElementVisible('toolbar');
    // The file button moves into the header when no tabs are there to offer it, unless the layout
    // hides it.
    this.header.showFileButton(!hasTabs && LayoutManager.isElementVisible('toolbar-file'));
    const { twoLevelHeader, compactHeader } = this.appConfig;
    // Without tabs there is no other row for it.
    this.viewport.isHeaderCompact = hasTabs && (compactHeader || !twoLevelHeader);
    const { rightmenu } = this.getApplication().getController('RightMenu')!;
    // An empty right menu stays hidden even when the document can be edited.
    rightmenu.el.hidden = !isEdit || rightmenu.isEmpty();
    this.onLayoutChanged('toolbar');
    this.onLayoutChanged('rightmenu');
  }

  /**
   * The area decides what is laid out: a row such as toolbar only the vertical layout, a column
   * such as leftmenu only the horizontal one. Without an area, or with an unknown one, both are
   * done. The engine resizes last, when its element has its new size.
   */
  onLayoutChanged(area?: string): void {
    const { vlayout, hlayout } = this.viewport;
    const isRow = area === 'header' || area === 'toolbar' || area === 'status';
    const isColumn = area === 'rightmenu' || area === 'history' || area === 'leftmenu';
    if (area === 'history') this.showSplitter('history', true);
    if (area === 'leftmenu') {
      const width = hlayout.getItem('left')?.el.getBoundingClientRect().width ?? 0;
      this.showSplitter('left', width > collapsedWidth);
    }
    if (!isColumn) {
      // The row's height has to be set before the vertical layout uses it.
      this.measureToolbar();
      vlayout.doLayout();
    }
    if (!isRow) hlayout.doLayout();
    this.api?.Resize();
  }

  /** Folded, the toolbar leaves the room of its controls to the document. */
  private measureToolbar(): void {
    const toolbar = this.viewport.vlayout.getItem('toolbar');
    const height = this.toolbar.isCompact() ? 'toolbar-height-compact' : 'toolbar-height-normal';
    if (toolbar) toolbar.height = InternalSettings.get<number>(height) ?? 0;
  }

  /** Beside a splitter, the document needs no border of its own. */
  private showSplitter(alias: 'left' | 'history', isShown: boolean): void {
    const splitter = (this.viewport.hlayout.getItem(alias)?.resize || null) as SplitterOptions | null;
    // An item without a splitter has nothing to show, and the document keeps its border as it is.
    if (!splitter?.el) return;
    splitter.el.style.display = isShown ? '' : 'none';
    this.boxSdk.style.borderLeft = isShown ? '' : '0 none';
  }

  onSearchToggle(): void {
    const application = this.getApplication();
    const search = application.getController('Search')!;
    const leftMenu = application.getController('LeftMenu')!;
    const { btnSearch } = this.header;
    // An open search panel takes precedence: the button is released, the panel gets the focus, and
    // no bar appears beside it.
    if (leftMenu.isSearchPanelVisible()) {
      btnSearch?.toggle(false, true);
      search.focusPanel();
      return;
    }
    // Made once and kept, so the settings read here are those at the first use. Where the left
    // menu is hidden, the bar offers no way to the panel and gets a width of its own.
    if (!this.searchBar) {
      const isLeftHidden =
        !LayoutManager.isElementVisible('leftMenu') || this.appConfig.customization?.leftMenu === false;
      const panel = isLeftHidden ? { showOpenPanel: false, width: barWidthWithoutPanel } : {};
      this.searchBar = new SearchBar({ ...panel, ...(setup.savedFormat === 'pdf' && { editMode: 'redact' }) });
      // Hiding the bar also releases the button, so the two cannot disagree. The marks in the text
      // go only if the search panel is not visible either, which Search checks itself.
      this.searchBar.on('hide', () => {
        btnSearch?.toggle(false, true);
        search.onSelectSearchingResults(false);
        NotificationCenter.trigger('edit:complete');
      });
    }
    // The button already has its new state here: pressed means show, anything else means hide. A
    // header without the button counts as not pressed.
    if (!btnSearch?.pressed) {
      this.searchBar.hide();
      return;
    }
    this.searchBar.show(search.getFirstText());
    // If the document has changed since the search, the total is null rather than an outdated
    // number.
    this.searchBar.updateResultsNumber(...search.getResultsNumber());
  }

  isSearchBarVisible(): boolean {
    return this.searchBar?.isVisible() ?? false;
  }

  onThemeChanged(): void {
    if (!Themes.available()) return;
    // A value of 0 also falls back to the default, because a row of controls without height would
    // be of no use.
    const controls = readPixels('--toolbar-height-controls') || defaultControlsHeight;
    const tabs = InternalSettings.get<number>('toolbar-height-tabs') ?? 0;
    InternalSettings.set('toolbar-height-controls', controls);
    // With tabs of 32 and the default of 84 for the controls, the normal height is 116.
    InternalSettings.set('toolbar-height-normal', tabs + controls);
    this.placeFullViewPanel();
    const { vlayout } = this.viewport;
    this.measureToolbar();
    const statusbar = vlayout.getItem('statusbar');
    if (statusbar) statusbar.height = readPixels('--statusbar-height') || defaultStatusHeight;
    // This comes back through onLayoutChanged, which lays out the rows with the new heights and
    // resizes the engine.
    NotificationCenter.trigger('layout:changed', 'toolbar');
  }

  /** The file menu leaves the title bar and the tabs above it free. */
  placeFullViewPanel(): void {
    const panel = document.querySelector<HTMLElement>('.toolbar-fullview-panel');
    if (!panel) return;
    const hasTabs = LayoutManager.isElementVisible('toolbar') && !this.toolbar.el.hidden && !phoneWidth.matches;
    // Hidden tabs take no room, and a compact header has no title row of its own. With a title of
    // 28 and tabs of 32, the panel starts at 60 pixels, or at 32 under a compact header.
    const tabs = hasTabs ? (InternalSettings.get<number>('toolbar-height-tabs') ?? 0) : 0;
    const { isHeaderCompact } = this.viewport;
    const title = isHeaderCompact ? 0 : (InternalSettings.get<number>('document-title-height') ?? 0);
    panel.style.top = `${tabs + title}px`;
  }
}
