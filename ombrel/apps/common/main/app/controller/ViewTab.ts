/*
 * Gives the toolbar a menu of interface themes, a menu of the frame's parts, and buttons for
 * recording macros where there is a slot for them. A click on a part stores the choice in
 * localStorage and applies it at once; when the app:face notification comes, the stored choices
 * are applied again. The themes menu is rebuilt and its mark moved by notifications, so it follows
 * changes made elsewhere too. Parts and macro buttons find the other controllers when they are
 * used, but the toolbar must exist at launch.
 */
import type { Button } from '../../lib/component/Button.ts';
import { Menu } from '../../lib/component/menus/Menu.ts';
import type { MenuItem } from '../../lib/component/menus/MenuItem.ts';
import { Themes } from '../../lib/controller/Themes.ts';
import { Controller } from '../../lib/core/Controller.ts';
import { localStorage } from '../../lib/core/localStorage.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { enumLock } from '../../lib/util/enumLock.ts';
import { texts } from '../../lib/util/Locale.ts';
import { lockControls } from '../../lib/util/lockControls.ts';
import type { RibbonBar } from '../view/RibbonBar.ts';
import { phoneWidth } from '../view/Viewport.ts';

declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    ViewTab: ViewTab;
  }
}

const t = texts('DE.Views.ViewTab', {
  capTheme: 'Interface Theme',
  tipTheme: 'Colors of the interface',
  capOptions: 'Show',
  tipOptions: 'What stands around the document',
  textToolbar: 'Toolbar, not its tabs alone',
  textStatusbar: 'Status bar',
  textLeftMenu: 'Left panel',
  textRightMenu: 'Right panel',
  textRecMacro: 'Record Macro',
  tipRecMacro: 'Record what you do as a macro',
  textStopMacro: 'Stop Recording',
  tipStopMacro: 'End the recording and show the macro',
  textPauseMacro: 'Pause',
  tipPauseMacro: 'Leave out what you do next',
  textResumeMacro: 'Resume',
  tipResumeMacro: 'Go on recording',
});

/** A part of the frame that people can put away. */
interface FramePart {
  readonly caption: keyof typeof t;
  /** Not every editor has every part. */
  isThere(): boolean;
  isShown(): boolean;
  show(isShown: boolean): void;
}

const large = 'btn-toolbar x-huge icon-top';

/** What records macros, in editors where scripts work on the document. */
interface MacroButtons {
  readonly btnRecMacro: Button;
  readonly btnPauseMacro: Button;
}

/** How the interface looks, and what of it is seen. */
export class ViewTab extends Controller {
  private toolbar!: RibbonBar;
  /**
   * Stays null in an editor whose toolbar has no slot for recording; showMacroButtons and
   * updateMacroState then do nothing.
   */
  private view: MacroButtons | null = null;
  private readonly themes = new Menu({ items: [] });
  /**
   * The keys serve three ends: they are the values of the menu items, the way back from a clicked
   * item to its part, and the end of the storage key.
   */
  private parts!: Readonly<Record<string, FramePart>>;

  override onLaunch(): void {
    const application = this.getApplication();
    this.toolbar = application.getController('Toolbar')!.toolbar;
    const { toolbar, themes } = this;
    themes.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      Themes.setTheme(String(value));
      toolbar.complete();
    });
    toolbar.addButton('uitheme', 'btn-day', t.tipTheme, { cls: large, caption: t.capTheme, lock: [], menu: themes });
    NotificationCenter.on('uitheme:countchanged', () => this.fillThemes());
    NotificationCenter.on('uitheme:changed', () => this.onThemeChanged());
    this.fillThemes();
    // This must come before partsMenu, which builds its items from these parts.
    this.parts = this.frameParts();
    const options = { cls: large, caption: t.capOptions, lock: [], menu: this.partsMenu() };
    const button = toolbar.addButton('viewoptions', 'btn-settings', t.tipOptions, options);
    // A phone shows none of these parts beside the document.
    const follow = (): void => button.setVisible(!phoneWidth.matches);
    // The event tells only of later changes of width, so follow is also called once by hand for
    // the width at launch.
    phoneWidth.addEventListener('change', follow);
    follow();
    NotificationCenter.on('app:face', () => this.restoreParts());
    if (toolbar.hasSlot('recmacro')) this.view = this.macroButtons();
  }

  // The recorder of macros

  private macroButtons(): MacroButtons {
    const add = (name: string, icon: string, caption: string, tip: string, lock: readonly string[]): Button =>
      this.toolbar.addButton(name, icon, tip, { cls: large, caption, lock: ['viewMode', 'docLockView', ...lock] });
    const btnRecMacro = add('recmacro', 'btn-macros-record', t.textRecMacro, t.tipRecMacro, []);
    const btnPauseMacro = add('pausemacro', 'btn-macros-pause', t.textPauseMacro, t.tipPauseMacro, ['macrosStopped']);
    // Looked up at each click rather than at launch; without such a controller a click has no
    // effect.
    const macros = () => this.getApplication().getController('Macros');
    btnRecMacro.on('click', () => macros()?.switchRecording());
    btnPauseMacro.on('click', () => macros()?.switchPause());
    // Nothing is being recorded yet, so there is nothing to pause. From here on updateMacroState
    // sets and lifts this lock.
    lockControls(enumLock.macrosStopped, true, { array: [btnPauseMacro] });
    return { btnRecMacro, btnPauseMacro };
  }

  showMacroButtons(isShown: boolean): void {
    for (const button of Object.values(this.view ?? {})) button.setVisible(isShown);
  }

  updateMacroState(inProgress: boolean, paused: boolean): void {
    if (!this.view) return;
    const { btnRecMacro, btnPauseMacro } = this.view;
    const icons = { curr: 'btn-macros-record', next: 'btn-macros-stop' };
    // During a recording the record icon is the current one and the stop icon the next; when it
    // has ended, the two change places.
    btnRecMacro.changeIcon(inProgress ? icons : { curr: icons.next, next: icons.curr });
    btnRecMacro.setCaption(inProgress ? t.textStopMacro : t.textRecMacro);
    btnRecMacro.updateHint(inProgress ? t.tipStopMacro : t.tipRecMacro);
    lockControls(enumLock.macrosStopped, !inProgress, { array: [btnPauseMacro] });
    // A pause counts only within a recording: with inProgress false and paused true, the button
    // still reads Pause.
    const isWaiting = inProgress && paused;
    btnPauseMacro.setCaption(isWaiting ? t.textResumeMacro : t.textPauseMacro);
    btnPauseMacro.updateHint(isWaiting ? t.tipResumeMacro : t.tipPauseMacro);
  }

  // Themes

  private fillThemes(): void {
    // Emptied first, since this runs again whenever the number of themes changes, and the items
    // would otherwise stand there twice.
    this.themes.removeAll();
    for (const [value, { text: caption }] of Themes.map())
      this.themes.addItem({ caption, value, checkable: true, toggleGroup: 'interface-theme' });
    // The new items carry no mark, so the theme in force has to be marked again.
    this.onThemeChanged();
  }

  /** The menu shows the theme in force, whoever has chosen it. */
  onThemeChanged(): void {
    this.themes.clearAll(true);
    this.themes.items.find(({ value }) => value === Themes.currentThemeId())?.setChecked(true, true);
  }

  // What stands around the document

  private frameParts(): Readonly<Record<string, FramePart>> {
    const application = this.getApplication();
    // Builds a part from a way to find its element. The search is repeated on every call, so no
    // element is kept that a controller may not have had at launch.
    const element = (caption: keyof typeof t, area: string, find: () => HTMLElement | undefined): FramePart => ({
      caption,
      isThere: () => find() !== undefined,
      // Without an element this compares undefined with false, so a part that is not there counts
      // as not shown.
      isShown: () => find()?.hidden === false,
      show: (isShown) => {
        const el = find();
        if (el) el.hidden = !isShown;
        NotificationCenter.trigger('layout:changed', area);
      },
    });
    return {
      toolbar: {
        caption: 'textToolbar',
        isThere: () => true,
        isShown: () => !this.toolbar.isFolded,
        // The toolbar is folded, not hidden, so its tabs stay in reach. The layout is told
        // afterwards, when isFolded has its new value.
        show: (isShown) => {
          this.toolbar.setFolded(!isShown);
          NotificationCenter.trigger('layout:changed', 'toolbar');
        },
      },
      statusbar: element('textStatusbar', 'status', () => application.getController('Statusbar')?.statusbar.el),
      leftmenu: element('textLeftMenu', 'leftmenu', () => application.getController('LeftMenu')?.leftMenu.el),
      rightmenu: element('textRightMenu', 'rightmenu', () => application.getController('RightMenu')?.rightmenu.el),
    };
  }

  private partsMenu(): Menu {
    const names = Object.keys(this.parts);
    const menu = new Menu({
      items: names.map((value) => ({ caption: t[this.parts[value]!.caption], value, checkable: true })),
    });
    // The state is read anew at each opening, because parts can also change without this menu.
    menu.on('show:before', () => {
      for (const item of menu.items) {
        const part = this.parts[String(item.value)];
        // Plug-ins add items of their own.
        if (!part) continue;
        item.setVisible(part.isThere());
        item.setChecked(part.isShown(), true);
      }
    });
    menu.on('item:click', (_menu: Menu, { value, checked }: MenuItem) => {
      const part = this.parts[String(value)];
      if (!part) return;
      // Stored under the part's name, for restoreParts to read later.
      localStorage.setBool(this.keyOf(String(value)), checked);
      part.show(checked);
      this.toolbar.complete();
    });
    return menu;
  }

  /**
   * For the status bar the key is the prefix followed by view-statusbar. Renaming a part in
   * frameParts therefore loses the choice stored for it.
   */
  private keyOf(name: string): string {
    return `${localStorage.getPrefix()}view-${name}`;
  }

  /** The frame is as it was left. */
  private restoreParts(): void {
    // On a phone the stored choices are left alone, as the button for changing them is hidden
    // there.
    if (phoneWidth.matches) return;
    for (const [name, part] of Object.entries(this.parts))
      if (!localStorage.getBool(this.keyOf(name), true)) part.show(false);
  }
}
