/*
 * Builds the file menu when it is first shown and decides which actions people see there.
 * Controllers hand in the engine, the mode and the panels in any order, before or after the list
 * is built; what comes early is kept in fields and applied later. The mode and the panels together
 * settle which items are visible, and the dividers follow from that. A click or a call with an
 * action's name marks the item, hides the other panels and shows the one that belongs to it, while
 * events tell the rest of the program what was chosen.
 */
import { BaseView } from '../../lib/component/BaseView.ts';
import { FocusManager } from '../../lib/component/FocusManager.ts';
import { consume } from '../../lib/component/keys.ts';
import { MenuItem } from '../../lib/component/menus/MenuItem.ts';
import type { FileAction, FileMode, FilePanel } from '../../lib/controller/frameParts.ts';
import { LaunchController } from '../../lib/controller/LaunchController.ts';
import { isVisible } from '../../lib/core/dom.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { element, html } from '../../lib/core/markup.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { Scroller } from '../../lib/core/Scroller.ts';
import type { ViewOptions } from '../../lib/core/View.ts';
import { InternalSettings } from '../../lib/util/InternalSettings.ts';
import { texts } from '../../lib/util/Locale.ts';
import { phoneWidth } from './Viewport.ts';

const t = texts('DE.Views.FileMenu', {
  btnReturnCaption: 'Back to the document',
  btnCreateNewCaption: 'New',
  btnOpenCaption: 'Open',
  btnRecentCaption: 'Recent files',
  btnSaveCaption: 'Save',
  btnSaveAsCaption: 'Download as',
  btnSaveCopyAsCaption: 'Save a copy',
  btnPrintCaption: 'Print',
  btnInfoCaption: 'Document info',
  btnRenameCaption: 'Rename',
  btnProtectCaption: 'Protect',
  btnHistoryCaption: 'Version history',
  btnSettingsCaption: 'Settings',
  btnHelpCaption: 'Help',
  btnAboutCaption: 'About the editor',
  btnFolderCaption: 'Open the folder',
  btnCloseCaption: 'Close',
});

/**
 * The order here is the order on the screen. Each entry holds the action, its icon class and the
 * key of its caption; the type check rejects an unknown action or a caption that has no text.
 */
const actions = [
  ['back', 'btn-arrow-left', 'btnReturnCaption'],
  ['new', 'btn-blankpage', 'btnCreateNewCaption'],
  ['open', 'btn-browse', 'btnOpenCaption'],
  ['recent', 'btn-menu-review', 'btnRecentCaption'],
  ['save', 'btn-save', 'btnSaveCaption'],
  ['saveas', 'btn-download', 'btnSaveAsCaption'],
  ['savecopy', 'btn-copy', 'btnSaveCopyAsCaption'],
  ['print', 'btn-print', 'btnPrintCaption'],
  ['rename', 'btn-edit', 'btnRenameCaption'],
  ['info', 'btn-menu-about', 'btnInfoCaption'],
  ['protect', 'btn-ic-protect', 'btnProtectCaption'],
  ['history', 'btn-menu-review', 'btnHistoryCaption'],
  ['settings', 'btn-settings', 'btnSettingsCaption'],
  ['help', 'btn-help', 'btnHelpCaption'],
  ['about', 'btn-menu-about', 'btnAboutCaption'],
  ['folder', 'btn-browse', 'btnFolderCaption'],
  ['close', 'btn-close', 'btnCloseCaption'],
] as const satisfies readonly (readonly [FileAction, string, keyof typeof t])[];

/** Actions that run at once; the others need a panel to be there. */
const plainActions: readonly string[] = [
  'back',
  'new',
  'open',
  'save',
  'savecopy',
  'print',
  'rename',
  'history',
  'folder',
  'close',
];
/** A line stands before these. */
const dividedActions: readonly string[] = ['new', 'save', 'rename', 'info', 'settings', 'folder'];
/**
 * These items can be asked for through getButton before the list is built. A name added here also
 * needs its field in the class and its line in render, or getButton answers undefined once the
 * menu is rendered.
 */
const earlyItems = ['save', 'rename', 'protect', 'history'] as const;
type EarlyItem = (typeof earlyItems)[number];

/** The menu of what is done with the whole file: a list of actions and, beside it, the panel of the chosen one. */
export class FileMenu extends BaseView {
  declare options: ViewOptions & Partial<Record<`mi${Capitalize<EarlyItem>}`, MenuItem>>;
  items: MenuItem[] = [];
  readonly panels: Partial<Record<string, FilePanel>> = {};
  /**
   * The action whose panel was shown last. It outlives hiding, so the menu opens again where
   * people left it.
   */
  active: string | undefined;
  mode: FileMode | null = null;
  rendered = false;
  private isAwaited = false;
  scroller: Scroller | null = null;
  api: FrameApi | null = null;
  /**
   * This and the next three are set by render and are undefined before it; getButton bridges that
   * time.
   */
  miSave!: MenuItem;
  miRename!: MenuItem;
  miProtect!: MenuItem;
  miHistory!: MenuItem;

  constructor(options: ViewOptions = {}) {
    super({ alias: 'FileMenu', ...options });
    this.setElement(
      element(html`<div id="file-menu-panel" class="toolbar-fullview-panel" role="dialog" tabindex="-1">
        <ul class="panel-menu" role="menu"></ul><div class="panel-context"></div>
      </div>`),
    );
    // The hide of this class would fire its events and end an edit, though nothing was ever open;
    // the one of the base class does not.
    super.hide();
  }

  /**
   * Reaches the panels that are already there. Those that come later get the engine from addPanel.
   */
  setApi(api: FrameApi): void {
    this.api = api;
    for (const panel of Object.values(this.panels)) panel?.setApi?.(api);
  }

  setMode(mode: FileMode): void {
    // On a lost connection the earlier mode stays the base, and of the new one just enableDownload
    // is read. If printing was allowed and enableDownload is false, canPrint and canDownload both
    // become false; if it is true, both keep their earlier values. Spreading false adds nothing.
    this.mode = mode.isDisconnected
      ? {
          ...(this.mode ?? mode),
          isDisconnected: true,
          isEdit: false,
          canCreateNew: false,
          canRename: false,
          ...(!mode.enableDownload && { canPrint: false, canDownload: false }),
        }
      : mode;
    // Panels get the merged mode, not the argument, so that after a disconnection they agree with
    // the list.
    for (const panel of Object.values(this.panels)) panel?.setMode?.(this.mode);
    this.applyMode();
  }

  /** The document has another name, or is another one. */
  loadDocument(data: { doc: object }): void {
    for (const panel of Object.values(this.panels)) panel?.updateInfo?.(data.doc);
  }

  /**
   * Works before and after render. The panel starts hidden, catches up on the engine and mode that
   * are already known, and applyMode then lets its item appear, since most items without a panel
   * stay out of the list.
   */
  addPanel(action: FileAction, panel: FilePanel): void {
    this.panels[action] = panel;
    panel.el.classList.add('content-box');
    panel.hide();
    this.find('.panel-context')!.append(panel.el);
    if (this.api) panel.setApi?.(this.api);
    if (this.mode) panel.setMode?.(this.mode);
    this.applyMode();
  }

  /** The item of an action, which controllers may lock or hide before the menu is there. */
  getButton(type: string): MenuItem | undefined {
    const name = earlyItems.find((one) => one === type);
    if (!name) return undefined;
    // For "save" this gives "miSave", the name of both the option and the field.
    const key = `mi${name[0]!.toUpperCase()}${name.slice(1)}` as `mi${Capitalize<EarlyItem>}`;
    if (this.rendered) return this[key];
    this.options[key] ??= new MenuItem({});
    return this.options[key];
  }

  render(): this {
    if (this.rendered) return this;
    document.querySelector('.editor-frame')!.append(this.el);
    const list = this.find('.panel-menu')!;
    this.items = actions.map(([action, iconCls, caption]) => {
      if (dividedActions.includes(action)) list.append(element(html`<li class="devider" role="separator"></li>`));
      const early = earlyItems.some((name) => name === action) ? this.getButton(action) : undefined;
      const item = new MenuItem({
        caption: t[caption],
        iconCls,
        cls: 'fm-btn',
        action,
        dataHint: '1',
        dataHintDirection: 'left-top',
        dataHintOffset: [2, 14],
        visible: early?.visible ?? true,
        disabled: early?.disabled ?? false,
      });
      item.render();
      list.append(item.el);
      item.on('click', () => this.onItemClick(item));
      return item;
    });
    const itemOf = (action: string): MenuItem => this.itemOf(action)!;
    this.miSave = itemOf('save');
    this.miRename = itemOf('rename');
    this.miProtect = itemOf('protect');
    this.miHistory = itemOf('history');
    this.scroller = new Scroller({ el: list, useKeyboard: true });
    this.el.addEventListener('keydown', (event) => {
      // A list that has dropped down closes first.
      const isInList = event.target instanceof Element && event.target.closest('.open') !== null;
      if (event.key === 'Escape' && !isInList) {
        event.preventDefault();
        this.hide();
      } else if (!isInList) this.onKey(event);
    });
    // Must come after the four fields are set, because getButton reads them from now on, and
    // before applyMode, which does nothing while the flag is false.
    this.rendered = true;
    this.applyMode();
    return this;
  }

  private actionOf(item: MenuItem): string {
    return String(item.options['action']);
  }
  /**
   * Finds nothing before render, as the list of items is still empty.
   */
  private itemOf(action: string | undefined): MenuItem | undefined {
    return this.items.find((item) => this.actionOf(item) === action);
  }

  /** The list never drops down, and the document below has no use for Tab: the menu leads its keys itself. */
  private onKey(event: KeyboardEvent): void {
    const { key, target } = event;
    // The focus manager goes first. If it has dealt with the key, or the key was pressed inside a
    // panel, the list leaves it alone.
    FocusManager.onKeyDown(this, this.el, event);
    const isAtList = target === this.el || (target as Element).closest('.panel-menu') !== null;
    if (event.defaultPrevented || !isAtList) return;
    // Locked and hidden items are no stops for the arrows.
    const links = this.items.flatMap(({ el, link, disabled }) => (link && !disabled && isVisible(el) ? [link] : []));
    const now = links.indexOf(target as HTMLElement);
    const current = links.find((link) => link.tabIndex === 0);
    // The arrows go round: with five links, down from index 4 gives 5 % 5 = 0, and up from index 0
    // gives at(-1), the last. When the menu itself has the focus, now is -1 and either arrow
    // enters the list at its current Tab stop.
    const steps: Readonly<Record<string, HTMLElement | undefined>> = {
      ArrowDown: now < 0 ? current : links[(now + 1) % links.length],
      ArrowUp: now < 0 ? current : links.at(now - 1),
      Home: links[0],
      End: links.at(-1),
    };
    // Who has come to print has nothing more to choose.
    const primary = [...this.el.querySelectorAll<HTMLElement>('.panel-context .btn.primary:enabled')].find(isVisible);
    if (key === 'Enter' && target === this.el) primary?.click();
    else if (key === 'Enter' || key === ' ') links[now]?.click();
    else if (Object.hasOwn(steps, key)) this.stopAt(steps[key]);
    else return;
    // Reached just by keys that were handled here; others have returned and keep their usual
    // effect.
    consume(event);
  }

  /** Tab comes back to this item, and to no other of the list. */
  private stopAt(link: HTMLElement | null | undefined, isFocused = true): void {
    for (const item of this.items) if (item.link) item.link.tabIndex = item.link === link ? 0 : -1;
    if (isFocused) link?.focus();
  }

  private applyMode(): void {
    if (!this.rendered) return;
    // Without a mode, or where it is silent, editing, downloading, creating and printing count as
    // allowed, while closing and going back do not. Opening a file follows canRequestClose if it
    // has no value of its own.
    const { isEdit = true, canRequestClose = false, canGoBack = false, canDownload = true } = this.mode ?? {};
    const { canRequestOpenFile = canRequestClose, canRequestHistory, hasVersions } = this.mode ?? {};
    const { canRequestCreateNew, createUrl, canRequestSaveAs, saveAsUrl, canRename } = this.mode ?? {};
    const { canCreateNew = true, canPrint = true } = this.mode ?? {};
    // An action that is missing here is not restricted by the mode: "settings" shows as soon as
    // its panel is there, but "saveas" needs its panel and canDownload.
    const offers: Partial<Record<string, boolean>> = {
      new: canCreateNew && Boolean(canRequestCreateNew || createUrl),
      print: canPrint,
      savecopy: canDownload && Boolean(canRequestSaveAs || saveAsUrl),
      open: canRequestOpenFile,
      close: canRequestClose,
      folder: canGoBack,
      save: isEdit,
      rename: isEdit && canRename === true,
      history: hasVersions === true || canRequestHistory === true,
      saveas: canDownload,
    };
    for (const item of this.items) {
      const action = this.actionOf(item);
      const isThere = plainActions.includes(action) || Boolean(this.panels[action]);
      item.setVisible(isThere && offers[action] !== false);
    }
    this.hideDividers();
  }

  override show(panel?: string, opts?: unknown): this {
    if (!LaunchController.isScriptLoaded()) {
      // Who presses early gets it once all is there.
      if (!this.isAwaited) NotificationCenter.once('script:loaded', () => this.show(panel, opts));
      // Further early calls add no listener, so the menu opens with the panel and options of the
      // first.
      this.isAwaited = true;
      return this;
    }
    // An open menu stays as it is unless a panel is named, and without a mode nothing opens, since
    // the offers are not known yet.
    if ((!this.hidden && !panel) || !this.mode) return this;
    this.render();
    const { canDownload = true, isDesktopApp, isOffline } = this.mode;
    // The panel to fall back on: "info" where nothing can be downloaded or a desktop app is
    // offline, otherwise "saveas".
    const usual = !canDownload || (isDesktopApp && isOffline) ? 'info' : 'saveas';
    // Comes before the scroller and selectMenu, which measure the list; a hidden list has no size.
    super.show();
    document.body.classList.add('in-file-menu');
    this.hideDividers();
    this.scroller?.update();
    this.selectMenu(panel || this.active || usual, opts, usual);
    this.api?.kwe_enableKeyEvents(false);
    // What is typed from now on is nobody's text.
    this.el.focus({ preventScroll: true });
    this.fireEvent('menu:show', [this]);
    return this;
  }

  override hide(): this {
    // A second call does nothing, so each opening is followed by one menu:hide and one
    // edit:complete at most.
    if (this.hidden) return this;
    super.hide();
    document.body.classList.remove('in-file-menu');
    this.fireEvent('menu:hide', [this]);
    NotificationCenter.trigger('edit:complete', this);
    return this;
  }

  /**
   * An item that is locked, hidden or unknown gives way to defMenu. One that is usable but has no
   * panel does not: then nothing changes, and the earlier panel and mark remain.
   */
  selectMenu(menu?: string, opts?: unknown, defMenu?: string): void {
    if (!menu) return;
    const asked = this.itemOf(menu);
    const isUsable = asked && !asked.disabled && asked.visible;
    const action = isUsable ? menu : defMenu;
    const item = this.itemOf(action);
    const panel = action ? this.panels[action] : undefined;
    if (!item || !panel || !action) return;
    this.markItem(item);
    this.showPanel(panel, opts);
    const list = this.find('.panel-menu')!;
    const top = item.el.getBoundingClientRect().top - list.getBoundingClientRect().top;
    const { offsetHeight: height } = item.el;
    if (top < 0 || top + height > list.offsetHeight) {
      // Brings the item near the middle, on a whole number of rows. With rows of 40, a list of
      // 400, no scrolling yet and the item at 480, place is 480 - 180 = 300, which rounds down to
      // 280; the item then stands at 200.
      const place = list.scrollTop + top + (height - list.offsetHeight) / 2;
      list.scrollTop = Math.floor(place / height) * height;
    }
    this.active = action;
  }

  private markItem(item: MenuItem): void {
    for (const other of this.items) other.el.classList.toggle('active', other === item);
    // Moves the Tab stop without taking the focus, which may be on the menu itself.
    this.stopAt(item.link, false);
    this.el.setAttribute('aria-label', String(item.caption));
  }

  private showPanel(panel: FilePanel, opts?: unknown): void {
    // The asked panel is hidden too if it was open, and is then shown anew with its options.
    for (const other of Object.values(this.panels)) if (other && isVisible(other.el)) other.hide();
    panel.show(opts);
  }

  private onItemClick(item: MenuItem): void {
    this.markItem(item);
    const action = this.actionOf(item);
    const panel = this.panels[action];
    // Help without contents of its own leads to the help centre in a new window. Offline, the
    // panel is shown instead. The active action stays as it was.
    if (action === 'help' && panel?.noHelpContents && navigator.onLine) {
      this.fireEvent('item:click', [this, 'external-help', true]);
      const address = InternalSettings.get<string>('url-help-center');
      if (address) window.open(address, '_blank');
      return;
    }
    // Listeners hear of the choice before a panel opens; the last value tells them whether there
    // is one. Without a panel, as usually for "save", the open panel and the active action are
    // left alone.
    this.fireEvent('item:click', [this, action, Boolean(panel)]);
    if (!panel) return;
    this.active = action;
    this.showPanel(panel);
    // On a phone it stands below the list.
    if (phoneWidth.matches) this.find('.panel-context')!.scrollIntoView({ behavior: 'smooth' });
  }

  /** A line parts actions that are seen: none stands at an end, and none next to another. */
  hideDividers(): void {
    const entries = [...(this.find('.panel-menu')?.children ?? [])] as HTMLElement[];
    const isShownAction = (entry: HTMLElement): boolean =>
      entry.classList.contains('fm-btn') && getComputedStyle(entry).display !== 'none';
    // Both are -1 when no action is seen, and then no divider is shown.
    const first = entries.findIndex(isShownAction);
    const last = entries.findLastIndex(isShownAction);
    let isAfterDivider = false;
    // Goes from the bottom up, so of several dividers in a row the lowest stays. If "save" is
    // hidden between "open" and "rename", the divider above "rename" is shown and sets the flag,
    // the hidden item does not clear it, and the divider above "save" is hidden.
    for (const [index, entry] of [...entries.entries()].reverse()) {
      if (entry.classList.contains('devider')) {
        const isShown = index > first && index < last && first >= 0 && !isAfterDivider;
        entry.hidden = !isShown;
        if (isShown) isAfterDivider = true;
      } else if (isShownAction(entry)) isAfterDivider = false;
    }
  }
}
