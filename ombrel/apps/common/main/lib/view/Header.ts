/*
 * Builds the editor's title bar and keeps it in step with the document, the stored settings and
 * the people at work. The order matters: render() makes the elements and the name field,
 * setConfig() then makes the permitted buttons once, and onAppReady() builds the customizing menu
 * from the buttons that exist by then. Later calls only redraw from state held in the view, such
 * as the caption, the modified and read-only flags, the configuration and the user collection.
 * Clicks leave either as events of this view or as application-wide notifications. Quick-access
 * choices are kept in local storage under the application's prefix.
 */
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { BaseView } from '../component/BaseView.ts';
import { Button, type ButtonOptions } from '../component/Button.ts';
import { addIcons } from '../component/icons/sprite.ts';
import { iconMarkup } from '../component/icons.ts';
import { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import type { ShortcutHint } from '../controller/Shortcuts.ts';
import type { Events } from '../core/Events.ts';
import { localStorage } from '../core/localStorage.ts';
import { element, html, type Markup } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { Scroller } from '../core/Scroller.ts';
import type { ViewOptions } from '../core/View.ts';
import { InternalSettings } from '../util/InternalSettings.ts';
import { lockControls } from '../util/lockControls.ts';
import { authorPicture } from './comments/commentItem.ts';
import { DocNameField } from './header/DocNameField.ts';
import { cutExtension, extensionOf } from './header/docCaption.ts';
import { headerIcons } from './header/icons.ts';
import { type Branding, type Logo, logoFor } from './header/logo.ts';
import { documentModeLook, type ModeLook, pdfModeLook, headerTexts as t } from './header/modes.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    Header: typeof Header;
  }
}

/** What the title bar reads of the application's configuration. */
export interface HeaderConfig {
  /**
   * Without it there are no save, undo, redo or mode buttons.
   */
  isEdit?: boolean;
  /**
   * Counts like isEdit when deciding whether the list of people is shown, but brings no buttons.
   */
  isRestrictedEdit?: boolean;
  /** Who only reads sees others write. */
  canLiveView?: boolean;
  /**
   * Makes review the mode shown by default, whatever the track-changes setting says.
   */
  isReviewOnly?: boolean;
  /** People can suggest changes instead of making them. */
  canReview?: boolean;
  /**
   * Takes the looks of the modes from the PDF set, except for "view-form".
   */
  isPDFEdit?: boolean;
  /**
   * The logo is then matched with the PDF header colour, whatever editor type the page's body
   * names.
   */
  isPDFForm?: boolean;
  /**
   * Unless compactHeader is set too, the logo is matched with the header colour even when the tabs
   * use the toolbar background.
   */
  twoLevelHeader?: boolean;
  compactHeader?: boolean;
  /**
   * Here it changes only the direction and offset of the key hints on the buttons.
   */
  isDesktopApp?: boolean;
  /**
   * Read from the configuration that comes with 'app:face', not from the one given to setConfig().
   */
  isCrypted?: boolean;
  canPrint?: boolean;
  canQuickPrint?: boolean;
  canStartOver?: boolean;
  canRequestSharingSettings?: boolean;
}

interface UserRecord {
  get(name: string): unknown;
}

/** The people who have the document open. */
export interface UsersCollection extends Events {
  /**
   * One person may have several records; onResetUsers() joins those with the same idOriginal.
   */
  models: readonly UserRecord[];
  /**
   * Decides whether the panel of people is shown at all.
   */
  getVisibleEditingCount(): number;
  /**
   * Gives the number on the users button, independently of how many entries the list gets.
   */
  getVisibleEditingOriginalCount(): number;
}

export interface HeaderOptions extends ViewOptions {
  /** Whether the document is a favourite; absent where favourites are not kept. */
  favorite?: boolean | null;
  /**
   * Used as the starting value by render(); setCanRename() updates it afterwards.
   */
  canRename?: boolean;
  branding?: Branding;
}

/** The flags of the quick-access buttons, with the names of their settings and menu items. */
const quickAccess = {
  save: { key: 'quick-access-save', item: 'save', icon: 'btn-save', hint: 'tipSave' },
  print: { key: 'quick-access-print', item: 'print', icon: 'btn-print', hint: 'tipPrint' },
  quickPrint: { key: 'quick-access-quick-print', item: 'quick-print', icon: 'btn-quick-print', hint: 'tipPrintQuick' },
  undo: { key: 'quick-access-undo', item: 'undo', icon: 'btn-undo', hint: 'tipUndo' },
  redo: { key: 'quick-access-redo', item: 'redo', icon: 'btn-redo', hint: 'tipRedo' },
  startOver: { key: 'quick-access-start-over', item: 'startover', icon: 'btn-start-over', hint: 'tipStartOver' },
} as const;
/**
 * Derived from the table above, so a new entry there also needs its button in quickButton() before
 * the lookup by name type-checks.
 */
export type QuickAccessName = keyof typeof quickAccess;
/**
 * A name that is left out keeps its present visibility and its stored setting.
 */
export type QuickAccessFlags = Partial<Record<QuickAccessName, boolean>>;

/** So many people are seen without opening the list. */
const mostFaces = 3;

/**
 * Names without a letter here get no dataHintTitle option at all.
 */
const hintTitles: Partial<Record<QuickAccessName, string>> = { save: 'S', print: 'P', undo: 'Z', redo: 'Y' };

/** The editor's title bar: the document's name, who works on it, and what is always at hand. */
export class Header extends BaseView<HeaderOptions> {
  documentCaption = '';
  fileExtention = '';
  isModified = false;
  readOnly = false;
  branding: Branding;
  /**
   * Null until setConfig() runs, which also uses it to tell whether the buttons have been made
   * already.
   */
  appConfig: HeaderConfig | null = null;
  /**
   * Goes before the keys of the quick-access settings and of the track-changes setting.
   */
  readonly appPrefix = localStorage.getPrefix();

  btnFile: Button | null = null;
  btnSave: Button | null = null;
  btnPrint: Button | null = null;
  btnPrintQuick: Button | null = null;
  btnUndo: Button | null = null;
  btnRedo: Button | null = null;
  btnStartOver: Button | null = null;
  btnFavorite: Button | null = null;
  btnDocMode: Button | null = null;
  btnShare: Button | null = null;
  btnUserName: Button | null = null;
  btnSearch: Button | null = null;
  btnStartFill: Button | null = null;
  btnUsers: Button | null = null;
  /**
   * Null until render(). Captions and rename rights set earlier stay in the fields and options,
   * and render() applies them.
   */
  #nameField: DocNameField | null = null;
  /**
   * Made when the list is first shown and then kept, because later updates replace only the
   * children of its element.
   */
  #userList: Scroller | null = null;
  /**
   * Lets onResetUsers() draw again when it is called without a collection.
   */
  #storeUsers: UsersCollection | undefined;

  constructor(options: HeaderOptions = {}) {
    super(options);
    this.branding = options.branding ?? {};
    // The handlers are plain methods, so the view is passed along as their context.
    NotificationCenter.on({ 'app:face': this.onAppShowed, 'app:ready': this.onAppReady }, this);
  }

  render(parent: HTMLElement): this {
    addIcons(headerIcons);
    const markup = html`<header id="header" class="titlebar hint-section" data-layout-name="header">
      <a id="header-logo" class="header-logo" target="_blank" rel="noopener"></a>
      <div class="header-quick"></div>
      <div class="header-name">
        <input id="rib-doc-name" class="header-doc-name" type="text" spellcheck="false" autocomplete="off" aria-label="${t.textDocumentName}" />
      </div>
      <div class="header-tools">
        <div id="tlb-box-users" class="header-users hidden">
          <span class="header-faces"></span>
          <div id="tlb-users-menu" class="header-users-list"></div>
        </div>
      </div>
    </header>`;
    this.setElement(element(markup));
    parent.append(this.el);
    // The field needs the finished input, and the two calls below need the field: they bring in
    // what was set before there was anything to show it.
    this.#nameField = new DocNameField(this.find<HTMLInputElement>('#rib-doc-name')!, this);
    this.setCanRename(Boolean(this.options.canRename));
    this.setDocumentCaption(this.documentCaption);
    return this;
  }

  /** Makes the buttons that the configuration allows. */
  setConfig(config: HeaderConfig): void {
    // A second call would add every button and listener again, so only the first configuration
    // counts.
    if (this.appConfig) return;
    this.appConfig = config;
    // The slots come from the markup, so render() must have run before this method.
    const tools = this.find('.header-tools')!;
    this.btnSave = config.isEdit ? this.createQuickButton('save') : null;
    this.btnPrint = config.canPrint ? this.createQuickButton('print') : null;
    this.btnPrintQuick = config.canQuickPrint ? this.createQuickButton('quickPrint') : null;
    if (config.isEdit) {
      this.btnUndo = this.createQuickButton('undo', ['undoLock']);
      this.btnRedo = this.createQuickButton('redo', ['redoLock']);
    }
    this.btnStartOver = config.canStartOver ? this.createQuickButton('startOver') : null;
    this.btnSearch = this.createTitleButton('btn-menu-search', tools, { hint: t.tipSearch, enableToggle: true });
    this.btnSearch.on('toggle', (button: Button, state: boolean) => this.fireEvent('search:toggle', [button, state]));
    this.btnFavorite = this.createTitleButton('btn-favorite', tools);
    // Asks for the opposite of the present state without changing it here. The icon turns only
    // when setFavorite() is called with the new value.
    this.btnFavorite.on('click', () => NotificationCenter.trigger('markfavorite', !this.options.favorite));
    this.setFavorite(this.options.favorite);
    if (config.canRequestSharingSettings) {
      this.btnShare = this.createTitleButton('btn-share', tools, { hint: t.tipShare });
      this.btnShare.on('click', () => NotificationCenter.trigger('collaboration:sharing'));
    }
    const users = this.find('#tlb-box-users')!;
    this.btnUsers = this.createTitleButton('btn-users', users, { hint: t.tipUsers, enableToggle: true });
    this.btnUsers.on('toggle', (_button: Button, state: boolean) => users.classList.toggle('open', state));
    // A press outside the box closes the open list. Presses inside are left alone because the
    // users button sits there too: closing on the press would let the following click open the
    // list again.
    window.addEventListener('pointerdown', ({ target }) => {
      if (this.btnUsers?.pressed && !users.contains(target as Node)) this.btnUsers.toggle(false);
    });
    // One listener on the box serves all entries, so onResetUsers() can rebuild them freely. A
    // click with no .header-user around it finds no dataset and ends here.
    users.addEventListener('click', ({ target }) => {
      const { dataset } = (target as Element).closest<HTMLElement>('.header-user') ?? {};
      if (!dataset) return;
      this.btnUsers?.toggle(false);
      this.fireEvent('user:goto', [dataset['user']]);
    });
    // Reads appConfig, which therefore has to be set above.
    this.createModeButton(tools);
    // The choice of logo depends on the configuration, so the branding given at construction is
    // applied now.
    this.setBranding(this.branding, config);
  }

  /** Leads to the file menu where there is no ribbon with a tab for it. */
  showFileButton(isShown: boolean): void {
    // The button is made at the first request to show it and afterwards only shown or hidden.
    // Hiding it before that does nothing.
    if (isShown && !this.btnFile) {
      // The empty iconCls replaces the default icon classes, which leaves a button with a caption
      // only.
      const look = { cls: 'btn-header btn-header-file', iconCls: '', caption: t.textFile, dataHintTitle: 'F' };
      this.btnFile = this.createTitleButton('', this.find('.header-quick')!, look);
      this.btnFile.on('click', () => this.fireEvent('file:open'));
    }
    this.btnFile?.setVisible(isShown);
  }

  /**
   * Takes icon, hint and setting from the quickAccess table. The lock causes are handed to the
   * button only when they are given.
   */
  private createQuickButton(name: QuickAccessName, lock?: string[]): Button {
    const { icon, hint, key } = quickAccess[name];
    const isSpare = name === 'print' || name === 'quickPrint' || name === 'startOver';
    const button = this.createTitleButton(icon, this.find('.header-quick')!, {
      cls: `btn-header${isSpare ? ' header-spare' : ''}`,
      hint: t[hint],
      // There is nothing to take back yet.
      disabled: name === 'undo' || name === 'redo',
      ...(lock && { lock }),
      ...(hintTitles[name] && { dataHintTitle: hintTitles[name] }),
    });
    // With nothing stored the button is visible; only a stored false hides it. For undo the key is
    // the prefix followed by "quick-access-undo".
    button.setVisible(localStorage.getBool(this.appPrefix + key, true));
    // The event carries the table's item name, not the key of the entry: quickPrint fires
    // "quick-print" and startOver fires "startover".
    button.on('click', () => this.fireEvent(quickAccess[name].item, [this]));
    return button;
  }

  private createModeButton(slot: HTMLElement): void {
    const config = this.appConfig!;
    // Without the button changeDocMode() returns at once, so other code may call it for readers
    // too.
    if (!config.isEdit) return;
    // With canReview the menu offers edit, review and view, otherwise edit and view. Edit has to
    // stay first, as changeDocMode() looks for it there when it locks editing.
    const types = ['edit', ...(config.canReview ? ['review'] : []), 'view'];
    const items = types.map((value) => {
      const { icon, caption, hint } = this.lookOf(value);
      return { value, caption: hint, header: caption, iconCls: icon, checkable: true, toggleGroup: 'docmode' };
    });
    // The click only asks for the mode. Button and check marks follow when changeDocMode() is
    // called.
    const menu = new Menu({ cls: 'header-mode-menu', items });
    menu.on('item:click', (_menu: Menu, item: MenuItem) => {
      // An editor may add more of what readers need.
      if (types.includes(String(item.value))) NotificationCenter.trigger('doc:mode-apply', item.value, true);
    });
    // The lock list names the causes that can disable this button; lockHeaderBtns() uses "mode" by
    // default and showCommenting() uses "commenting".
    this.btnDocMode = this.createTitleButton('btn-edit', slot, {
      cls: 'btn-header btn-header-mode',
      lock: ['mode', 'commenting', 'reading'],
      caption: this.lookOf('edit').caption,
      menu,
    });
    // Replaces the provisional edit look with the mode that the settings call for, and checks its
    // menu item.
    this.changeDocMode();
  }

  /**
   * "view-form" is looked up among the document modes even when a PDF is being edited.
   */
  private lookOf(mode: string): ModeLook {
    return this.appConfig?.isPDFEdit && mode !== 'view-form' ? pdfModeLook(mode) : documentModeLook(mode);
  }

  /** Leads from editing a form to filling it in. */
  addStartFill(start: () => void): void {
    // Only the first callback is kept; later calls change nothing.
    if (this.btnStartFill) return;
    const look = { cls: 'btn-header header-spare', iconCls: '', caption: t.textStartFill };
    this.btnStartFill = this.createTitleButton('', this.find('.header-tools')!, look);
    this.btnStartFill.on('click', start);
  }

  /**
   * The caller's options are spread last and replace the defaults whole. Passing cls drops
   * "btn-header", which is why callers that add a class repeat it.
   */
  createTitleButton(icon: string, slot: HTMLElement, options: ButtonOptions = {}): Button {
    // Before setConfig() there is no configuration, and a button made then gets the placement of
    // the web version.
    const isDesktop = Boolean(this.appConfig?.isDesktopApp);
    return new Button({
      cls: 'btn-header',
      iconCls: `toolbar__icon icon--inverse ${icon}`,
      dataHint: '0',
      dataHintDirection: isDesktop ? 'right' : 'left',
      dataHintOffset: isDesktop ? '10, -18' : '10, 10',
      ...options,
    }).render(slot);
  }

  /** Sets the document's name; answers what is shown of it. */
  setDocumentCaption(value?: string): string {
    // A missing name becomes an empty caption. The plain name is stored and the marks are added
    // only to the shown text, so repeated calls never pile them up: a modified "Plan.docx" is
    // stored as it is and shown as "Plan.docx*", with the read-only text in brackets after it if
    // that applies.
    this.documentCaption = value ?? '';
    this.fileExtention = extensionOf(this.documentCaption);
    const shown = `${this.documentCaption}${this.isModified ? '*' : ''}${this.readOnly ? ` (${t.textReadOnly})` : ''}`;
    // While the field has withoutExt set, its content is left alone. The full text is still
    // composed and returned.
    if (!this.#nameField?.withoutExt) this.setDocTitle(shown);
    return shown;
  }

  getDocumentCaption(): string {
    return this.documentCaption;
  }

  setDocTitle(text: string): void {
    this.#nameField?.show(text);
  }

  cutDocName(name: string): string {
    return cutExtension(name);
  }

  /**
   * Passing the unchanged name back through setDocumentCaption() composes the shown text again
   * with the new flag.
   */
  setDocumentChanged(isModified: boolean): void {
    this.isModified = isModified;
    this.setDocumentCaption(this.documentCaption);
  }

  setDocumentReadOnly(readOnly: boolean): void {
    this.readOnly = readOnly;
    this.setDocumentCaption(this.documentCaption);
  }

  setCanRename(canRename: boolean): void {
    // Kept in the options as well, so that a right granted before render() is not lost.
    this.options.canRename = canRename;
    this.#nameField?.setCanRename(canRename);
  }
  /** Puts the cursor into the document's name. */
  startRenaming(): void {
    this.#nameField?.focus();
  }

  /**
   * Answers -1 while there is no field to measure with.
   */
  getTextWidth(text: string): number {
    return this.#nameField?.getTextWidth(text) ?? -1;
  }

  /**
   * Three states: true and false show the button, while null or undefined hides it because
   * favourites are not kept. The hint names what a click would do, so a favourite gets the text
   * for removing it.
   */
  setFavorite(value?: boolean | null): this {
    this.options.favorite = value ?? null;
    this.btnFavorite?.setVisible(typeof value === 'boolean');
    // changeIcon() swaps one class for another, so both names have to change places with the
    // state.
    this.btnFavorite?.changeIcon(
      value ? { next: 'btn-in-favorite', curr: 'btn-favorite' } : { next: 'btn-favorite', curr: 'btn-in-favorite' },
    );
    this.btnFavorite?.updateHint(value ? t.textRemoveFavorite : t.textAddFavorite);
    return this;
  }

  /** Shows or hides quick-access buttons. The caller "header" is the title bar's own menu. */
  onChangeQuickAccess(caller: string, props: QuickAccessFlags): void {
    // Goes through the given names only. A flag is stored even when its button does not exist
    // under this configuration, and it takes effect once createQuickButton() makes that button.
    for (const [name, isShown] of Object.entries(props) as [QuickAccessName, boolean][]) {
      this.quickButton(name)?.setVisible(isShown);
      localStorage.setBool(this.appPrefix + quickAccess[name].key, isShown);
    }
    NotificationCenter.trigger('edit:complete');
    // Only changes from the title bar's own menu are announced. Any other caller already has the
    // flags it passed in.
    if (caller === 'header') NotificationCenter.trigger('quickaccess:changed', props);
  }

  /** The buttons of actions that have shortcuts, which their hints name. */
  get shortcutHints(): Record<string, ShortcutHint | undefined> {
    // Put together at each reading, so the entries stay undefined until setConfig() has made their
    // buttons, and also where it may not make them.
    const { btnSave, btnPrint, btnUndo, btnRedo, btnSearch, btnStartOver } = this;
    const hint = (btn: Button | null, label: string): ShortcutHint | undefined => (btn ? { btn, label } : undefined);
    return {
      Save: hint(btnSave, t.tipSave),
      PrintPreviewAndPrint: hint(btnPrint, t.tipPrint),
      EditUndo: hint(btnUndo, t.tipUndo),
      EditRedo: hint(btnRedo, t.tipRedo),
      OpenFindDialog: hint(btnSearch, t.tipSearch),
      StartSlideShow: hint(btnStartOver, t.tipStartOver),
    };
  }

  /** With others at work, saving brings their changes as well. Answers the button's new hint, where it has one. */
  onApiUsersChanged(editors: number): ShortcutHint | null {
    const { btnSave } = this;
    // The count has to exceed one: 1 keeps the plain icon, 2 brings the co-editing one.
    const isShared = editors > 1;
    const [curr, next] = isShared ? ['btn-save', 'btn-save-coauth'] : ['btn-save-coauth', 'btn-save'];
    // Null means that nothing changed, as when the count goes from 2 to 3. The classes are split
    // before comparing because "btn-save" is also a part of "btn-save-coauth", and a search in the
    // whole string would take the wrong icon for the right one.
    if (!btnSave || btnSave.iconCls.split(' ').includes(next)) return null;
    btnSave.changeIcon({ curr, next });
    return { btn: btnSave, label: isShared ? t.tipSaveCoauth : t.tipSave, ignoreUpdates: true };
  }

  /**
   * Builds the table at each call, so it sees buttons made since the last one. Null stands for a
   * button that the configuration does not allow.
   */
  private quickButton(name: QuickAccessName): Button | null {
    const { btnSave, btnPrint, btnPrintQuick, btnUndo, btnRedo, btnStartOver } = this;
    const buttons = { save: btnSave, print: btnPrint, quickPrint: btnPrintQuick, undo: btnUndo, redo: btnRedo };
    return { ...buttons, startOver: btnStartOver }[name];
  }

  onAppReady(): void {
    // Offers only the buttons that exist, so setConfig() has to come before 'app:ready'. Without
    // any button there is no menu either.
    const names = (Object.keys(quickAccess) as QuickAccessName[]).filter((name) => this.quickButton(name));
    if (names.length === 0) return;
    // The items keep the order of names. Both handlers below rely on equal positions to get from
    // an item to its button.
    const items = names.map((name) => ({
      caption: t[quickAccess[name].hint],
      value: quickAccess[name].item,
      checkable: true,
    }));
    const menu = new Menu({ items });
    // The check marks are read from storage at each opening, because onChangeQuickAccess() may
    // have been called from elsewhere in the meantime.
    menu.on('show:before', () => {
      for (const [index, item] of menu.items.entries()) {
        item.setChecked(localStorage.getBool(this.appPrefix + quickAccess[names[index]!].key, true), true);
      }
    });
    // The position of the clicked item gives the name of its button, and "header" as the caller
    // makes the change known to the rest of the application.
    menu.on('item:click', (_menu: Menu, item: MenuItem) =>
      this.onChangeQuickAccess('header', { [names[menu.items.indexOf(item)]!]: item.checked }),
    );
    this.createTitleButton('btn-more', this.find('.header-quick')!, {
      hint: t.textCustomizeQuickAccess,
      cls: 'btn-header no-caret header-spare',
      menu,
    });
  }

  onAppShowed(config: HeaderConfig): void {
    // Only ever adds the mark; a configuration without the flag leaves an existing one in place.
    if (config?.isCrypted) this.setCrypted(true);
  }

  /** Marks a document whose file opens with a password. */
  setCrypted(isCrypted: boolean): void {
    // The element itself is the state: asking for what is already there does nothing, so the mark
    // is never doubled.
    const mark = this.find('#id-box-doc-crypted');
    if (isCrypted === Boolean(mark)) return;
    // From here on something does change: either an existing mark goes, or there is none and one
    // is made below.
    mark?.remove();
    if (!isCrypted) return;
    const icon = iconMarkup('svgicon btn-crypted');
    this.find('.header-name')?.prepend(element(html`<div id="id-box-doc-crypted">${icon}</div>`));
  }

  /** The mark of an encrypted document makes room while the name is changed. */
  showCryptedMark(isShown = true): void {
    // Only hides the mark. It stays in the page, so setCrypted() still knows that it is there.
    this.find('#id-box-doc-crypted')?.classList.toggle('hidden', !isShown);
  }

  /** Shows who else edits the document. */
  setUsers(users: UsersCollection): void {
    // Draws at once and again at each reset of the collection, the only event listened to here.
    this.#storeUsers = users;
    users.on('reset', this.onResetUsers, this);
    this.onResetUsers(users);
  }

  onResetUsers(collection = this.#storeUsers): void {
    const panel = this.find('#tlb-box-users');
    // Until there are both a panel and a collection there is nothing to draw.
    if (!panel || !collection) return;
    const config = this.appConfig;
    const count = collection.getVisibleEditingCount();
    const isEditor = Boolean(config?.isEdit || config?.isRestrictedEdit);
    // The person at the keyboard is counted too, so an editor sees the panel from 2 people on. A
    // reader with live view sees it from 1. Without a configuration it stays hidden.
    const isShown = Boolean(config) && ((count > 1 && isEditor) || (count > 0 && Boolean(config?.canLiveView)));
    const list = this.find('#tlb-users-menu')!;
    panel.classList.toggle('hidden', !isShown);
    if (!isShown) {
      // Emptied so that the hidden panel does not keep entries of people who have left.
      list.replaceChildren();
      return;
    }
    // One entry for each person: of two records with the same idOriginal the first one wins, and
    // its id is what 'user:goto' later carries. The map keeps the order of the collection.
    const people = new Map<unknown, UserRecord>();
    for (const user of collection.models) {
      // Leaves out those who are offline, only viewing or marked as hidden.
      const isThere = user.get('online') && !user.get('view') && !user.get('hidden');
      if (isThere && !people.has(user.get('idOriginal'))) people.set(user.get('idOriginal'), user);
    }
    const nameOf = (user: UserRecord): string => UserInfoParser.getParsedName(String(user.get('username') ?? ''));
    const faceOf = (user: UserRecord): Markup =>
      authorPicture(nameOf(user), user.get('color') as string, user.get('avatar') as string | null | undefined);
    const items = [...people.values()].map(
      (user) =>
        html`<li><button type="button" class="header-user" data-user="${user.get('id')}">${faceOf(user)}<span>${nameOf(user)}</span></button></li>`,
    );
    // The list element itself stays and only its content is exchanged, because the scroller is
    // bound to it.
    list.replaceChildren(element(html`<ul>${items}</ul>`));
    // Who writes has a face of his own beside them.
    const others = [...people.values()].slice(config?.canLiveView ? 0 : 1);
    // At most three faces: with five people in the list an editor gets the second to the fourth,
    // and a reader with live view the first three.
    const faces = others.slice(0, mostFaces).map(faceOf);
    panel.querySelector('.header-faces')!.replaceChildren(...faces.map(element));
    this.#userList ??= new Scroller({ el: list, useKeyboard: true, minScrollbarLength: 40, alwaysVisibleY: true });
    // The number is the collection's own count, not that of the entries just drawn.
    this.btnUsers?.setCaption(String(collection.getVisibleEditingOriginalCount()));
  }

  /**
   * Puts one mode on the button and into its menu. Shared by changeDocMode() and showCommenting().
   */
  private showMode(button: Button | null, type: string, { icon, caption, hint }: ModeLook): void {
    if (!button) return;
    // Sets the whole class string, so the classes common to all icons have to be repeated.
    button.setIconCls(`toolbar__icon icon--inverse ${icon}`);
    button.setCaption(caption);
    // Phones have room for its picture only.
    button.btnEl.setAttribute('aria-label', caption);
    button.updateHint(hint);
    button.value = type;
    if (!(button.menu instanceof Menu)) return;
    // Items outside a toggle group, such as commands that an editor added, are left alone. A mode
    // without an item, like "comment", leaves every item of the group unchecked.
    for (const item of button.menu.items) if (item.toggleGroup) item.setChecked(item.value === type, true);
  }

  /**
   * Does one of two things: with lockEditing given it only locks or frees the edit item, otherwise
   * it shows a mode, taken from the settings when no type is given.
   */
  changeDocMode(type?: string | null, lockEditing?: boolean): void {
    const { btnDocMode: button, appConfig: config } = this;
    if (!button || !config) return;
    // Compared with undefined because false is a request too: it frees the item again. The shown
    // mode is not touched in this case.
    if (lockEditing !== undefined) {
      const first = button.menu instanceof Menu ? button.menu.items[0] : undefined;
      // Checked by value before it is disabled, so that another item in first place is not locked
      // by mistake.
      if (first?.value === 'edit') first.setDisabled(lockEditing);
      return;
    }
    // A mode named by the caller brings back a hidden button; a mere refresh does not.
    if (type) button.setVisible(true);
    const tracking = InternalSettings.get<number>(`${this.appPrefix}track-changes`);
    // A stored value of 0 or 2 shows review; 1 or no value shows edit, unless the person may only
    // review.
    const isReview = config.isReviewOnly || tracking === 0 || tracking === 2;
    const mode = type ?? (isReview ? 'review' : 'edit');
    this.showMode(button, mode, this.lookOf(mode));
  }

  /** Others decide that the person writes comments and nothing else: there is no mode to choose. */
  showCommenting(isCommenting: boolean): void {
    // Locks with a cause of its own instead of the default "mode", which keeps the two reasons for
    // disabling the button apart.
    this.lockHeaderBtns('mode', isCommenting, 'commenting');
    // The comment look comes from the PDF set in every editor, and only its hint is replaced.
    // Afterwards changeDocMode() finds the mode from the settings again.
    if (isCommenting) this.showMode(this.btnDocMode, 'comment', { ...pdfModeLook('comment'), hint: t.tipDocComment });
    else this.changeDocMode();
  }

  /**
   * Chooses the logo by the colour that lies behind it, since one image may not be readable on
   * both light and dark.
   */
  getSuitableLogo(branding: Branding, config: HeaderConfig | null, _tabStyle?: string, tabBackground?: string): Logo {
    // The argument comes first, then the stored setting, then "header".
    const background = tabBackground ?? InternalSettings.get<string>('settings-tab-background') ?? 'header';
    // The toolbar colour is used only when the background is "toolbar" and there is no full
    // two-level header.
    const isOnHeader = (config?.twoLevelHeader && !config.compactHeader) || background !== 'toolbar';
    // The editor's name becomes part of the colour's name: a PDF form gives
    // "--toolbar-header-pdf", and a page that names no editor gives "--toolbar-header-document".
    const editor = config?.isPDFForm ? 'pdf' : (document.body.dataset['editorType'] ?? 'document');
    const name = isOnHeader ? `--toolbar-header-${editor}` : '--background-toolbar';
    return logoFor(branding, Common.UI.Themes.currentThemeColor(name));
  }

  setBranding(value: Branding | undefined, config: HeaderConfig | null): void {
    this.branding = value ?? {};
    const place = this.find<HTMLAnchorElement>('#header-logo');
    // Before render() the branding is only remembered; setConfig() applies it later.
    if (!place) return;
    const { image, isLight } = this.getSuitableLogo(this.branding, config);
    const { logo } = this.branding;
    place.classList.toggle('logo-light', isLight);
    // Only an explicit false hides the logo. Branding that says nothing about it leaves it
    // visible.
    place.classList.toggle('hidden', logo?.visible === false);
    if (logo?.visible === false) return;
    // Without an image of its own the place keeps its present content, and only the classes tell
    // how it looks.
    if (image) {
      const picture = document.createElement('img');
      picture.alt = '';
      picture.src = image;
      place.replaceChildren(picture);
      place.classList.add('own-logo');
    }
    const url = logo?.url;
    // An empty address takes the link look away, while a missing one keeps it.
    place.classList.toggle('link', url === undefined || url !== '');
    // An address of another kind would run as a script of the editor.
    if (url && /^https?:/i.test(url)) place.href = url;
  }

  /** Chooses the logo anew after the colours behind it changed. */
  changeLogo(): void {
    const { image, isLight } = this.getSuitableLogo(this.branding, this.appConfig);
    const place = this.find('#header-logo');
    place?.classList.toggle('logo-light', isLight);
    const picture = place?.querySelector('img');
    // Exchanges a picture that setBranding() has placed and never adds one. The attribute is
    // compared because the src property gives the resolved absolute address, which would differ
    // from a relative one each time.
    if (picture && image && picture.getAttribute('src') !== image) picture.src = image;
  }

  setUserName(name?: string): void {
    // Without a name the button is hidden, not removed, and the next name brings it back.
    if (!name) {
      this.btnUserName?.hide();
      return;
    }
    const tools = this.find('.header-tools');
    // Made with the first name that arrives after render(); later names only change its texts.
    if (!this.btnUserName && tools) {
      this.btnUserName = this.createTitleButton('', tools, { cls: 'btn-header btn-header-user', iconCls: '' });
      this.btnUserName.on('click', () => this.fireEvent('rename:user', [this]));
    }
    // The bar shows the initials, the hint the full name.
    this.btnUserName?.setCaption(Common.Utils.getUserInitials(name));
    this.btnUserName?.updateHint(name);
    this.btnUserName?.show();
  }

  /**
   * Locks buttons by a short name, and an unknown one does nothing. Undo, redo and mode go through
   * lockControls() with a cause, while the others are simply disabled or enabled, so for them the
   * last call decides.
   */
  lockHeaderBtns(alias: string, lock: boolean, cause?: string): void {
    const { btnUsers, btnShare } = this;
    // Both tables are built at each call, since buttons such as the user name's may have been made
    // only recently.
    const lockable = { undo: this.btnUndo, redo: this.btnRedo, mode: this.btnDocMode };
    const simple = { 'rename-user': this.btnUserName, search: this.btnSearch, startfill: this.btnStartFill };
    if (alias === 'users') {
      btnUsers?.setDisabled(lock);
      btnShare?.setDisabled(lock);
    } else if (Object.hasOwn(lockable, alias)) {
      // Without a cause the alias serves as one, so a lock has to be lifted with the same cause it
      // was set with.
      lockControls(cause ?? alias, lock, { array: [lockable[alias as keyof typeof lockable]] });
    } else if (Object.hasOwn(simple, alias)) {
      simple[alias as keyof typeof simple]?.setDisabled(lock);
    }
  }
}

// Makes the class available to code that takes its views from Common.Views; the declaration at the
// top gives this property its type.
Common.Views.Header = Header;
