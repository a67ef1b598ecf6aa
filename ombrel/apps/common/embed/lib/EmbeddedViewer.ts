/*
 * Runs a page that shows a document in view mode: it builds the toolbar, creates the engine and
 * carries messages between the engine, the toolbar and the host. `start` prepares texts, settings
 * and toolbar, listens for the host's `opendocument` and then reports that the page is ready. That
 * message leads to `openDocument`, which registers the engine's callbacks before it loads the
 * file. From then on the toolbar calls the engine through `api`, while the callbacks update the
 * page number, the search results and the mask. `api` is null until a document is opened, so the
 * toolbar's handlers must allow for that.
 */
import { c_oKweAsyncAction, c_oKweAsyncActionType } from '#pravik/common/base/codes/editorNotices.ts';
import { c_oKweUrlType, getUrlType, runsCode } from '#pravik/common/base/urlTypes.ts';
import { CSearchSettings } from '#pravik/common/search/CSearchSettings.ts';
import type { ShortcutTable } from '#pravik/common/shortcuts/ShortcutTable.ts';
import '../../main/lib/boot/entry.ts';
import { Button } from '../../main/lib/component/Button.ts';
import { warning } from '../../main/lib/component/messageBoxes.ts';
import { type ContentEngine, followEmbeddedContent } from '../../main/lib/controller/embeddedContent.ts';
import { printAddress } from '../../main/lib/controller/printAddress.ts';
import { StoredShortcuts } from '../../main/lib/controller/StoredShortcuts.ts';
import { embeddedStorage } from '../../main/lib/core/EmbeddedSettingsStore.ts';
import { createEditorApi, type DocumentEngine, type EngineClass } from '../../main/lib/core/engine.ts';
import { Gateway } from '../../main/lib/core/Gateway.ts';
import { html, type Markup } from '../../main/lib/core/markup.ts';
import { Locale, texts } from '../../main/lib/util/Locale.ts';
import { cutExtension } from '../../main/lib/view/header/docCaption.ts';
import { LoadMask } from './LoadMask.ts';
import { SearchBar } from './SearchBar.ts';
import { ToolsMenu } from './ToolsMenu.ts';

const t = texts('common.ApplicationController', {
  notcriticalErrorTitle: 'Warning',
  txtOpenWarning: 'Clicking this link can be harmful to your device and data.\nAre you sure you want to continue?\n%1',
  textNo: 'No',
  textYes: 'Yes',
  downloadTextText: 'Preparing the document…',
  textLoadingDocument: 'Loading document',
  waitText: 'Please wait…',
  textOf: 'of %1',
  tipZoomIn: 'Zoom in',
  tipZoomOut: 'Zoom out',
  tipPreviousField: 'Previous field',
  tipNextField: 'Next field',
  tipClearFields: 'Clear all fields',
  textSubmit: 'Submit',
  textPage: 'Page',
});

/** What leads through the fields of a form; the captions of the others say what they do. */
const fieldButtons = [
  { id: 'id-btn-prev-field', iconCls: 'btn-arrow-up', hint: 'tipPreviousField' },
  { id: 'id-btn-next-field', iconCls: 'btn-arrow-down', hint: 'tipNextField' },
  { id: 'id-btn-clear-fields', iconCls: 'btn-clearstyle', hint: 'tipClearFields' },
] as const;

/** What a viewer asks of the engine beyond what every editor does. */
interface ViewerEngine extends DocumentEngine {
  /**
   * Counts from 0, unlike the page box: page 3 there is index 2 here.
   */
  goToPage(index: number): void;
  zoomIn(): void;
  zoomOut(): void;
  kwe_setLocale(region: string): void;
  kwe_findText(settings: CSearchSettings, isForward: boolean): boolean;
  kwe_endFindText(): void;
}

/** An engine whose documents can be forms that are filled in. */
interface FormEngine extends ViewerEngine {
  /**
   * False leads to the previous field.
   */
  kwe_MoveToFillingForm(isNext: boolean): void;
  kwe_ClearAllSpecialForms(): void;
  kwe_SendForm(): void;
}
/**
 * Interfaces are gone at run time, so the presence of one method tells the engines apart. The
 * other form methods are taken to come with it.
 */
const canFillForms = (api: ViewerEngine): api is FormEngine => 'kwe_MoveToFillingForm' in api;

/** An engine whose pages can be dark. */
interface TextEngine extends ViewerEngine {
  kwe_setDarkPages(isDark: boolean): void;
}
/**
 * Takes null too, so that `onTool` can ask before a document has been opened.
 */
const canBeDark = (api: ViewerEngine | null): api is TextEngine => api !== null && 'kwe_setDarkPages' in api;

const holdsObjects = (api: object): api is ContentEngine => 'kwe_ConvertEquationToMath' in api;

/** What this page does not do by itself, and what the browser does not let it do. */
const missingTools = [
  'idt-share',
  'idt-embed',
  'idt-close',
  ...(globalThis.document?.fullscreenEnabled ? [] : ['idt-fullscreen']),
];

export interface ViewerOptions {
  /** The prefixes of the settings' keys. */
  keysFilter: string;
  /**
   * With null, the host's request to open a document has no effect.
   */
  loadEngine(): Promise<EngineClass | null>;
  /** The person's shortcuts for the editor of the same documents. */
  shortcuts?: { table: ShortcutTable; key: string };
  /** Covers the page during long actions. Pages of text stay readable. */
  hasLoadMask?: boolean;
}

/**
 * The host may leave out any of these: `openDocument` puts an empty text or an empty record in
 * their place.
 */
interface OpenedDocument {
  url?: string;
  title?: string;
  key?: string;
  fileType?: string;
  permissions?: Record<string, unknown>;
}

/**
 * A function and not a constant, so that the captions are read when the toolbar is made, after
 * `start` has waited for the locale. The page number 0 means that no page is known yet;
 * `onDocumentReady` looks for it.
 */
const viewerMarkup = (): Markup => html`
  <main class="viewer">
    <div id="editor_sdk" class="viewer"></div>
    <div class="overlay-controls">
      <div id="id-btn-zoom-in"></div>
      <div id="id-btn-zoom-out"></div>
    </div>
  </main>
  <div id="toolbar" class="toolbar">
    <div class="group left">
      <a id="header-logo" class="header-logo" target="_blank" rel="noopener"></a>
      ${fieldButtons.map(({ id }) => html`<div id="${id}"></div>`)}
    </div>
    <div class="group center"><span id="title-doc-name"></span></div>
    <div class="group right">
      <div id="id-pages">
        <input id="page-number" class="form-control" type="text" inputmode="numeric" value="0" aria-label="${t.textPage}" />
        <span id="pages">${t.textOf.replace('%1', '0')}</span>
      </div>
      <div id="id-submit-group"><div id="id-btn-submit"></div></div>
      <div id="box-tools"></div>
      <div id="id-btn-close-editor"></div>
    </div>
  </div>`;

/**
 * The cast is not checked: the caller answers for the element's type, and for null where the
 * markup lacks the id.
 */
const byId = <E extends HTMLElement>(id: string): E | null => document.getElementById(id) as E | null;

/** The light application that shows a document without changing it. */
export class EmbeddedViewer {
  private api: ViewerEngine | null = null;
  private mask: LoadMask | null = null;
  /**
   * Keeps a second click on a link from opening another warning above the first.
   */
  private isWarningShown = false;
  /** The file that the host makes of the pages is to be kept, not printed. */
  private isDownloading = false;
  readonly searchBar = new SearchBar();
  readonly toolsMenu = new ToolsMenu();

  constructor(private readonly options: ViewerOptions) {}

  /**
   * The order matters: the locale has to be there before the toolbar takes its captions, and the
   * listeners before the host hears that the page is ready.
   */
  async start(): Promise<void> {
    Gateway.init(window);
    // The folder is relative to the page, not to this module: from `/apps/a/embed/index.html` it
    // becomes `/apps/common/main/locale/`.
    const folders = ['../../common/main/locale/'].map((folder) => new URL(folder, location.href));
    await Locale.load(new URLSearchParams(location.search).get('lang') ?? '', folders);
    Locale.markPage(document);
    const { shortcuts } = this.options;
    embeddedStorage.setKeysFilter(this.options.keysFilter);
    embeddedStorage.sync();
    // Settings such as dark pages are changed during the visit and saved when the person leaves
    // the page.
    window.addEventListener('pagehide', () => embeddedStorage.save());
    if (shortcuts) new StoredShortcuts(shortcuts.table, shortcuts.key, embeddedStorage).follow(() => {});
    this.makeToolbar();
    // Loading starts here, without waiting for the host. The handler below awaits the same
    // promise, so it doesn't matter whether the engine or the host's message comes first.
    const engine = this.options.loadEngine();
    Gateway.on('opendocument', async ({ doc }: { doc?: OpenedDocument }) => {
      const Engine = await engine;
      if (Engine) this.openDocument(createEditorApi(Engine, 'editor_sdk') as ViewerEngine, doc ?? {});
    });
    Gateway.on('documentservermessage', (message: unknown) => this.api?.kwe_onServerMessage(message));
    // Comes last, because the host may answer at once with the document to open.
    Gateway.appReady();
  }

  private makeToolbar(): void {
    document.body.insertAdjacentHTML('beforeend', viewerMarkup().text);
    this.toolsMenu.create();
    // Dark pages stay hidden until `openDocument` meets an engine that has them.
    this.toolsMenu.hideItems([...missingTools, 'idt-dark']);
    this.toolsMenu.on('tools:click', (id: string, isChecked: boolean) => this.onTool(id, isChecked));
    this.searchBar.on('search:find', (text: string, isForward: boolean) => {
      const settings = new CSearchSettings();
      settings.takeTyped(text);
      // An empty text ends the search in the engine, which also covers a person who clears the
      // search box.
      if (text) this.api?.kwe_findText(settings, isForward);
      else this.api?.kwe_endFindText();
    });
    this.searchBar.on('search:close', () => this.api?.kwe_endFindText());
    for (const [id, iconCls, hint, method] of [
      ['id-btn-zoom-in', 'btn-zoomup', t.tipZoomIn, 'zoomIn'],
      ['id-btn-zoom-out', 'btn-zoomdown', t.tipZoomOut, 'zoomOut'],
    ] as const) {
      const button = new Button({ cls: 'btn-toolbar', iconCls, hint, parentEl: byId(id) });
      // `api` is looked up at the click, so these buttons can be made before there is an engine.
      button.on('click', () => this.api?.[method]());
    }
    const number = byId<HTMLInputElement>('page-number');
    number?.addEventListener('change', () => {
      // `parseInt` takes leading digits: "3x" gives 3 and asks for index 2. An empty box gives
      // NaN, which fails the comparison just as 0 and negative numbers do. The number of pages
      // isn't checked here.
      const page = Number.parseInt(number.value, 10);
      if (page > 0) this.api?.goToPage(page - 1);
    });
  }

  private makeFormButtons(api: FormEngine): void {
    // Stands in the order of `fieldButtons`, as the loop below pairs the two by index. Whoever
    // adds or moves a button there must do the same here.
    const runs = [
      () => api.kwe_MoveToFillingForm(false),
      () => api.kwe_MoveToFillingForm(true),
      () => api.kwe_ClearAllSpecialForms(),
    ];
    for (const [index, { id, iconCls, hint }] of fieldButtons.entries()) {
      new Button({ cls: 'btn-toolbar', iconCls, hint: t[hint], parentEl: byId(id) }).on('click', runs[index]!);
    }
    const submit = new Button({ cls: 'dlg-btn primary', caption: t.textSubmit, parentEl: byId('id-btn-submit') });
    submit.on('click', () => api.kwe_SendForm());
  }

  /**
   * Connects everything to the new engine and loads the file as the last step, so that no callback
   * is missed.
   */
  private openDocument(api: ViewerEngine, doc: OpenedDocument): void {
    this.api = api;
    if (window.isPDFForm && canFillForms(api)) this.makeFormButtons(api);
    if (canBeDark(api)) {
      const isDark = embeddedStorage.getBool(this.darkKey);
      // `hideItems` decides anew for the whole menu, so a list without `idt-dark` brings that item
      // back.
      this.toolsMenu.hideItems(missingTools);
      this.toolsMenu.checkItem('idt-dark', isDark);
      api.kwe_setDarkPages(isDark);
    }
    api.kwe_setLocale(new URLSearchParams(location.search).get('lang') ?? '');
    const { url = '', title = '', key = '', fileType = '', permissions = {} } = doc;
    byId('title-doc-name')!.textContent = title;
    // The keys are the engine's callback names. The parameter type `never[]` lets handlers with
    // different parameters share one record.
    const handlers: Record<string, (...args: never[]) => void> = {
      kwe_onDocumentContentReady: () => this.onDocumentReady(),
      kwe_onError: (id: number) => Gateway.reportError(id, ''),
      kwe_onCountPages: (count: number) => (byId('pages')!.textContent = t.textOf.replace('%1', String(count))),
      // The engine counts pages from 0 and people from 1: index 0 shows as 1.
      kwe_onCurrentPage: (index: number) => (byId<HTMLInputElement>('page-number')!.value = String(index + 1)),
      kwe_onDocumentServerMessage: Gateway.sendDocumentServerMessage,
      // The title is kept for `onPagesMade`, which names the downloaded file after it.
      kwe_onPrintUrl: (address: string) => this.onPagesMade(address, title),
      kwe_onHyperlinkClick: (address: string) => this.onHyperlinkClick(address),
      kwe_onStartAction: (type: number, id: number) => this.onLongActionBegin(type, id),
      // There is no mask yet if no action has needed one.
      kwe_onEndAction: () => this.mask?.hide(),
      // Both calls need the search window, as they read its input.
      kwe_onSetSearchCurrent: (current: number, all: number) => {
        this.searchBar.updateResultsNumber(current, all);
        this.searchBar.disableNavButtons(current, all);
      },
    };
    for (const [name, handler] of Object.entries(handlers)) api.kwe_registerCallback(name, handler);
    if (holdsObjects(api)) followEmbeddedContent(api, byId('editor_sdk')!);
    api.kwe_LoadDocument({ url, title, key, fileType, mode: 'view', user: { id: '', name: '' }, permissions });
  }

  private onDocumentReady(): void {
    byId('loading-mask')?.remove();
    // The engine tells of other pages than the first.
    const number = byId<HTMLInputElement>('page-number')!;
    // A number that the engine has already reported stays: if it opened at page 5, the box holds 5
    // and not 0.
    if (number.value === '0') number.value = '1';
    Gateway.documentReady();
  }

  /** The editor of the same documents knows the setting by this name, too. */
  private get darkKey(): string {
    return `${this.options.keysFilter}dark-pages`;
  }

  private onTool(id: string, isChecked: boolean): void {
    if (id === 'idt-print' || id === 'idt-download') {
      // Printing and downloading ask the engine for the same pages. The answer comes later through
      // `kwe_onPrintUrl`, where this flag decides between the two, so it has to be set before the
      // call.
      this.isDownloading = id === 'idt-download';
      this.api?.kwe_Print();
    } else if (id === 'idt-search') this.searchBar.show();
    else if (id === 'idt-fullscreen') void document.documentElement.requestFullscreen();
    else if (id === 'idt-dark' && canBeDark(this.api)) {
      // Stored as well as applied, since `openDocument` reads the setting for the next document.
      embeddedStorage.setBool(this.darkKey, isChecked);
      this.api.kwe_setDarkPages(isChecked);
    }
  }

  private onPagesMade(address: string, title: string): void {
    if (!this.isDownloading) {
      printAddress(address);
      return;
    }
    // The link never enters the page: a click from the script is enough to follow it.
    const link = document.createElement('a');
    // A file of another site opens beside this page, where the person can keep it.
    Object.assign(link, { href: address, download: `${cutExtension(title)}.pdf`, target: '_blank', rel: 'noopener' });
    link.click();
  }

  /**
   * Sorts addresses into three kinds: those that run code are dropped, web and mail addresses open
   * at once, and the others open after the person has agreed.
   */
  onHyperlinkClick(url = ''): void {
    if (runsCode(url)) return;
    // `noopener` keeps the opened page from reaching this one through `window.opener`.
    const open = (): void => void window.open(url, '_blank', 'noopener');
    const kind = getUrlType(url);
    if (kind === c_oKweUrlType.Http || kind === c_oKweUrlType.Email) {
      open();
      return;
    }
    if (this.isWarningShown) return;
    this.isWarningShown = true;
    // The address goes into the message through a function, because `replace` gives `$` a meaning
    // in a plain text: an address with `$&` would show `%1` in its place. "No" is the primary
    // button.
    warning({
      title: t.notcriticalErrorTitle,
      msg: t.txtOpenWarning.replace('%1', () => url),
      buttons: [
        { value: 'no', caption: t.textNo },
        { value: 'yes', caption: t.textYes },
      ],
      primary: 'no',
      callback: (result) => {
        // Reset for either answer, or later links of this kind would do nothing.
        this.isWarningShown = false;
        // A script that came with a document must not run in the viewer, whatever the person answers.
        if (result === 'yes' && !/^\s*(?:javascript|data|vbscript):/i.test(url)) open();
      },
    });
  }

  /**
   * Covers the page for actions that block it, and only if the options ask for a mask. Other
   * actions run without a sign.
   */
  onLongActionBegin(type: number, id: number): void {
    if (type !== c_oKweAsyncActionType.BlockInteraction || !this.options.hasLoadMask) return;
    const titles: Record<number, string> = {
      [c_oKweAsyncAction.Print]: t.downloadTextText,
      [c_oKweAsyncAction.Open]: t.textLoadingDocument + ' '.repeat(11),
    };
    // One mask serves all actions; `hide` leaves it ready for the next.
    this.mask ??= new LoadMask();
    // An action without a title of its own gets the general request to wait.
    this.mask.setTitle(titles[id] ?? t.waitText);
    this.mask.show();
  }
}
