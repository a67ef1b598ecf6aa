/*
 * Connects the page with a native host object, if the window holds one. Commands go out through
 * `send` as a name and a string, and what the host offers is read from its `features`. `isActive`
 * needs both the host and a configuration that says so; since the configuration comes with `init`,
 * the answers stay negative until then. `setTitleBar` records the buttons that the hints and the
 * settings handler use later. The help address is looked up in the background and stays empty
 * until something is found.
 */
import { KweBrowser } from '#pravik/common/base/browser.ts';
import type { ThemeType } from '../boot/themes.ts';
import type { Button } from '../component/Button.ts';
import { MenuItem } from '../component/menus/MenuItem.ts';
import { SynchronizeTip } from '../component/SynchronizeTip.ts';
import { runningApplication } from '../core/Application.ts';
import { eventBus } from '../core/EventBus.ts';
import { localStorage } from '../core/localStorage.ts';
import { element, html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { Locale } from '../util/Locale.ts';
import { translation } from '../util/translation.ts';
import { decodeReferences, type HostRecent, parseRecents, type RecentFile } from './desktopFiles.ts';
import { HintManager } from './HintManager.ts';

declare module '../core/namespaces.ts' {
  interface CommonControllers {
    Desktop: DesktopController;
  }
}

/** The native application around the page. */
export interface DesktopHost {
  /**
   * `text` is either a plain word or JSON, depending on what `send` was given.
   */
  execCommand(name: string, text: string): void;
  /** What the host offers when it starts. */
  readonly features?: {
    readonly themes?: readonly unknown[];
    readonly systemThemeType?: ThemeType;
    readonly helpUrl?: string;
    /** The files that it has opened before, the last one first. */
    readonly recentFiles?: readonly HostRecent[];
  };
}

export interface DesktopConfig {
  isDesktopApp?: boolean;
  /** The document is a file of this computer. */
  isOffline?: boolean;
  customization?: { goback?: { url?: string } };
  createUrl?: string;
  canCreateNew?: boolean;
  isEdit?: boolean;
  isPDFForm?: boolean;
}

const titleButtons = ['print', 'quickprint', 'undo', 'redo', 'save', 'startover'] as const;
/**
 * `visible` is the state the host was last known to have, so that only changes are sent.
 */
type TitleButtons = Partial<Record<(typeof titleButtons)[number], { btn: Button; visible: boolean }>>;

/**
 * From the running editor's name space to the host's word for a new document: SSE sends "cell".
 */
const createKinds = { SSE: 'cell', PE: 'slide', VE: 'visio', PDFE: 'form', DE: 'word' } as const;
const keyN = 78;

/** What the engine knows of a document that can't be written where it lies. */
export interface RestrictedEngine {
  /**
   * May be missing in an engine, which counts as no restriction.
   */
  kwe_getLocalRestrictions?(): number;
  kwe_setLocalRestrictions(restriction: number): void;
  kwe_registerCallback(name: string, handler: () => void): void;
}
export const c_oKweLocalRestrictionType = { None: 0, ReadOnly: 1, Nouse: 2 } as const;

/** The title bar's buttons that the host shows too, by its own names for them. */
interface TitleBar {
  btnPrint: Button | null;
  btnPrintQuick: Button | null;
  btnUndo: Button | null;
  btnRedo: Button | null;
  btnSave: Button | null;
  btnStartOver: Button | null;
}

/** Speaks with the native application around the page, where there is one. Without it every answer is no. */
export class DesktopController {
  private buttons: TitleButtons = {};
  /**
   * Sent as a whole on each change, and read again when the document's name arrives.
   */
  private readonly features: { readonly?: boolean } = {};
  private helpAddress = '';

  constructor(
    private readonly host: DesktopHost | undefined,
    private config: DesktopConfig = {},
  ) {}

  /**
   * Meant to be called once: the keydown listener is a new function each time, so a second call
   * would send each key twice. The configuration is stored first because `isActive` reads it.
   */
  init(config: DesktopConfig): void {
    this.config = config;
    if (!this.isActive()) return;
    NotificationCenter.on('hints:show', this._onHintsShow, this);
    document.addEventListener('keydown', (event) => this._onKeyDown(event));
    const answers = { 'settings:apply': this._onApplySettings, 'menu:show': this._extend_menu_file };
    eventBus.addListeners({ FileMenu: answers }, this);
    void this._checkHelpAvailable();
  }

  setTitleBar({ btnPrint, btnPrintQuick, btnUndo, btnRedo, btnSave, btnStartOver }: TitleBar): void {
    const buttons = { print: btnPrint, quickprint: btnPrintQuick, undo: btnUndo, redo: btnRedo, save: btnSave };
    // Buttons that are null are left out, so later lookups have to allow for a missing name.
    const there = Object.entries({ ...buttons, startover: btnStartOver }).filter(([, btn]) => btn);
    this.buttons = Object.fromEntries(there.map(([name, btn]) => [name, { btn: btn!, visible: btn!.visible }]));
  }

  isActive(): boolean {
    return Boolean(this.host && this.config.isDesktopApp);
  }

  isOffline(): boolean {
    return this.isActive() && Boolean(this.config.isOffline);
  }

  private send(name: string, data: unknown): void {
    // Strings go as they are, without the quotes that JSON would add: the host gets offline, not
    // "offline". Everything else is serialized.
    this.host?.execCommand(name, typeof data === 'string' ? data : JSON.stringify(data));
  }

  localThemes(): readonly unknown[] | undefined {
    return this.host?.features?.themes;
  }

  systemThemeType(): ThemeType {
    return this.host?.features?.systemThemeType ?? 'light';
  }

  /** Has the host do what pages do by themselves; false when it doesn't. */
  process(action: string): boolean {
    // False tells the caller to do the action itself, both without a host and for actions not
    // handled below.
    if (!this.isActive()) return false;
    const { config } = this;
    if (action === 'goback') {
      // A local file sends the word "offline" in place of an address; otherwise the configured
      // address goes, or an empty string if there is none.
      this.send('go:folder', config.isOffline ? 'offline' : (config.customization?.goback?.url ?? ''));
    } else if (action === 'preloader:hide') {
      this.send('editor:onready', '');
    } else if (action === 'create:new' && config.createUrl === 'desktop://create.new') {
      // With no application running yet, a text is assumed. The form flag matters only there: DE
      // sends "form" or "word", while PE sends "slide" either way.
      const editor = runningApplication()?.nameSpace ?? 'DE';
      this.send('create:new', editor === 'DE' && config.isPDFForm ? 'form' : createKinds[editor]);
    } else {
      return false;
    }
    return true;
  }

  openRecent({ title, url, fileid, type }: RecentFile): boolean {
    if (!this.isActive()) return false;
    const file = { name: decodeReferences(title), path: decodeReferences(url) };
    // A file without an id is sent with -1 and without its type.
    this.send('open:recent', fileid === undefined ? { ...file, id: -1 } : { ...file, id: fileid, type });
    return true;
  }

  recentFiles(): RecentFile[] {
    return this.isActive() ? this._parseRecents(this.host?.features?.recentFiles ?? []) : [];
  }

  _parseRecents(list: readonly HostRecent[]): RecentFile[] {
    return parseRecents(list, runningApplication()?.nameSpace, KweBrowser.isWindows);
  }

  /** Deeper hints belong to the page: the host shows letters only for its own title buttons. */
  _onHintsShow(visible: boolean, level: number): void {
    // Pairs each known button with its letter; missing buttons drop out of the list.
    const hints = titleButtons.flatMap((name) => {
      const button = this.buttons[name]?.btn;
      return button ? [[name, button.btnEl.getAttribute('data-hint-title-lang')]] : [];
    });
    // Also sent when the page goes to a deeper level: level 1 gives false, so the host takes its
    // letters away.
    this.send('althints:show', { visible: visible && level <= 0, hints: Object.fromEntries(hints) });
  }

  _onKeyDown(event: Pick<KeyboardEvent, 'keyCode' | 'ctrlKey' | 'metaKey' | 'shiftKey'>): void {
    const { keyCode, ctrlKey, metaKey, shiftKey } = event;
    // While hints are shown, each key belongs to them: the host gets its code, and the shortcut
    // below isn't considered.
    if (HintManager.isHintVisible()) {
      this.send('althints:keydown', { code: keyCode });
      return;
    }
    // Command alone on a Mac, Ctrl alone elsewhere; both together don't count.
    const isMain = KweBrowser.isMacOs ? metaKey && !ctrlKey : ctrlKey && !metaKey;
    if (keyCode === keyN && isMain && !shiftKey && this.config.canCreateNew) this.process('create:new');
  }

  _onApplySettings(): void {
    const button = this.buttons.quickprint;
    const visible = localStorage.getBool(`${localStorage.getPrefix()}settings-quick-print-button`);
    // If the button is recorded as visible and the setting is now off, the host gets false once;
    // applying the same settings again sends nothing.
    if (!button || button.visible === visible) return;
    button.visible = visible;
    this.send('title:button', { visible: { quickprint: visible } });
  }

  /** A document that can't be written where it lies is edited as a copy. */
  _onDocumentReady(api: RestrictedEngine, header: { setDocumentReadOnly(readOnly: boolean): void }): void {
    const { None, ReadOnly } = c_oKweLocalRestrictionType;
    // Asked anew each time, because the callback below needs the state at that moment and not the
    // one from the start.
    const restrictionNow = (): number => api.kwe_getLocalRestrictions?.() ?? None;
    const restriction = restrictionNow();
    if (!this.isActive() || !this.config.isEdit || restriction === None) return;
    const tell = (readOnly: boolean): void => {
      this.features.readonly = readOnly;
      header.setDocumentReadOnly(readOnly);
      this.send('ombrel:features', this.features);
    };
    // Lifting the restriction is what permits editing. The earlier value is kept in `restriction`,
    // since the tip's text still depends on it.
    api.kwe_setLocalRestrictions(None);
    const tip = new SynchronizeTip({
      extCls: 'no-arrow',
      placement: 'bottom',
      target: document.getElementById('toolbar') ?? document.body,
      text: restriction === ReadOnly ? translation.tipFileReadOnly : translation.tipFileLocked,
      showLink: false,
    });
    tip.on('closeclick', () => tip.close());
    tip.show();
    tell(true);
    // A new name with no restriction in force means the document can be written again.
    // `tell(false)` clears the flag, so later name changes do nothing here.
    api.kwe_registerCallback('kwe_onDocumentName', () => {
      if (this.features.readonly && restrictionNow() === None) tell(false);
    });
  }

  /** Offers templates below the file menu's entry for new documents. */
  _extend_menu_file({ items }: { items: MenuItem[] }): void {
    const at = items.findIndex(({ options }) => options['action'] === 'new');
    // Without an entry for new documents `at` is -1 and `items[at]` is undefined, which ends here
    // too. The menu can be shown repeatedly, so the id check keeps the entry from being added
    // twice.
    if (!items[at]?.visible || !this.config.canCreateNew || document.getElementById('fm-btn-create-fromtpl')) return;
    const action = 'create:fromtemplate';
    const item = new MenuItem({
      el: element(html`<li id="fm-btn-create-fromtpl" class="fm-btn"></li>`),
      action,
      caption: translation.itemCreateFromTemplate,
      canFocused: false,
      dataHint: '1',
      dataHintDirection: 'left-top',
      dataHintOffset: [2, 14],
    });
    item.on('click', () => this.send(action, ''));
    // On the page the entry stands right after "new", but in `items` it comes last.
    items[at].el.after(item.el);
    items.push(item);
  }

  /**
   * An address that was found goes before the host's own. One slash at the end is removed, so
   * paths can be appended.
   */
  helpUrl(): string {
    return (this.helpAddress || this.host?.features?.helpUrl || '').replace(/\/$/, '');
  }

  isHelpAvailable(): boolean {
    return this.helpAddress !== '';
  }

  /** Looks for the help: beside the page first, then at the host's address; in the person's language if there is one. */
  async _checkHelpAvailable(): Promise<void> {
    const [fallback, current] = [Locale.getDefaultLanguage(), Locale.getCurrentLanguage()];
    // Puts exactly one slash between the two, whether or not the base ends with one:
    // "resources/help" and "en" give "resources/help/en".
    const folderOf = (base: string, language: string): string => `${base.replace(/\/?$/, '/')}${language}`;
    const contents = (base: string, language: string): Promise<Response> =>
      fetch(`${folderOf(base, language)}/Contents.json`);
    const local = 'resources/help';
    let isThere: boolean;
    try {
      // `fetch` rejects when no response can be had at all; a status such as 404 resolves with
      // `ok` false and doesn't reach the catch.
      isThere = (await contents(local, fallback)).ok;
    } catch {
      await this.checkRemoteHelp(folderOf, contents);
      return;
    }
    if (!isThere) return;
    try {
      if ((await contents(local, current)).ok) this.helpAddress = folderOf(local, current);
    } catch {
      this.helpAddress = folderOf(local, fallback);
    }
  }

  private async checkRemoteHelp(
    folderOf: (base: string, language: string) => string,
    contents: (base: string, language: string) => Promise<Response>,
  ): Promise<void> {
    // No address has been found yet, so this is the host's own. It is kept in a constant because
    // the loop changes what `helpUrl` returns.
    const base = this.helpUrl();
    if (!base) return;
    // The default language goes first and the person's replaces it if it loads. If the second
    // fails, the default stays; if the first fails, the search ends with no help.
    for (const language of [Locale.getDefaultLanguage(), Locale.getCurrentLanguage()]) {
      try {
        // Parsing matters more than the status: a page of HTML sent in place of the list fails
        // here.
        await (await contents(base, language)).json();
      } catch {
        return;
      }
      this.helpAddress = folderOf(base, language);
    }
  }
}

/**
 * One instance for the whole page, made when the module loads, so the host object must be on the
 * window by then.
 */
export const Desktop = new DesktopController((window as { KweDesktopEditor?: DesktopHost }).KweDesktopEditor);
Common.Controllers.Desktop = Desktop;
