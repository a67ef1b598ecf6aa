/*
 * Runs the life of plug-ins between the engine, the toolbar and the places where their pages
 * stand. `onLaunch` makes the view, `setApi` then brings the engine, and `loadPlugins` fills the
 * shared store last, since without an engine no plug-in counts as supported. A click asks the
 * engine to run a plug-in; the engine answers with callbacks, which open a window or a panel and
 * note it in one of two maps. Resizing, docking and closing find their target through these maps.
 * Closing also frees the way for the next plug-in that waits to start by itself.
 */
import { type CPlugin, CPluginVariation, editorNameOf, PluginType } from '#pravik/common/plugins/CPlugin.ts';
import { Plugins as PluginList } from '../../collection/Plugins.ts';
import type { Button } from '../../component/Button.ts';
import type { StateIcons } from '../../component/ButtonCustom.ts';
import type { Menu } from '../../component/menus/Menu.ts';
import { SynchronizeTip } from '../../component/SynchronizeTip.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { Gateway } from '../../core/Gateway.ts';
import { localStorage } from '../../core/localStorage.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { texts } from '../../util/Locale.ts';
import type { DocumentProtection } from '../../view/Protection.ts';
import { PluginDlg, type PluginPage } from '../../view/plugins/PluginDlg.ts';
import { PluginPanel } from '../../view/plugins/PluginPanel.ts';
import { isPanel, isPhone, Plugins as PluginsView, sideOf } from '../../view/plugins/Plugins.ts';
import { ownIcons, pluginIconCls, updatePluginIcons } from '../../view/plugins/pluginIcons.ts';
import { LayoutManager, type PluginItem, type PluginItems } from '../LayoutManager.ts';
import { Themes } from '../Themes.ts';
import {
  checkPluginVersion,
  getAppCustomPlugins,
  loadServerSettings,
  loadSource,
  mergeSources,
  type PluginSettings,
} from './sources.ts';

declare module '../../core/Application.ts' {
  interface ApplicationControllers {
    'Common.Controllers.Plugins': Plugins;
  }
}

const t = texts('Common.Controllers.Plugins', {
  textPluginSuccessfullyInstalled: '{0} can work in the background from now on.',
  textPluginsSuccessfullyInstalled: 'There are new plugins that work in the background.',
  textRunPlugin: 'Start it',
  textRunInstalledPlugins: 'Start them',
});

/** What a further window is that doesn't say it. */
const usualWindow = { type: 'window', size: [400, 300], isViewer: true };

type Size = readonly [width: number, height: number];
type Limit = Size | null;
type Done = () => void;

const dockedKey = 'plugins-docked';
/** Where people have put the plug-ins that can stand in a window or in a panel. */
function dockedPositions(): Readonly<Record<string, number | undefined>> {
  // A stored text that is no JSON throws here; it then counts as if nobody had moved a plug-in.
  try {
    return JSON.parse(localStorage.getItem(dockedKey) ?? '{}') as Record<string, number>;
  } catch {
    return {};
  }
}
const knownKey = 'plugins-known';
/** The background plug-ins that people on this device have heard of. */
function knownPlugins(): readonly unknown[] {
  try {
    const guids: unknown = JSON.parse(localStorage.getItem(knownKey) ?? '[]');
    // Valid JSON can still be something else than a list, on which `includes` and the spread
    // further down would fail.
    return Array.isArray(guids) ? guids : [];
  } catch {
    return [];
  }
}
/** The colours that pages of plug-ins need to look like the editor. */
const currentTheme = (): Readonly<Record<string, string>> => ({
  name: Themes.currentThemeId(),
  type: Themes.isDarkTheme() ? 'dark' : 'light',
  ...Object.fromEntries(
    ['background-normal', 'text-normal', 'border-divider'].map((name) => [name, Themes.currentThemeColor(`--${name}`)]),
  ),
});

/** The plug-ins that somebody can start, and those that run: in panels beside the document, or in windows. */
export class Plugins extends Controller {
  api: FrameApi | null = null;
  readonly storePlugins = new PluginList();
  viewPlugins!: PluginsView;
  /** Windows by the ids of their frames. */
  private readonly windows = new Map<string, PluginDlg>();
  /**
   * The keys are of two kinds: the guid for the main panel of a plug-in, the id of the frame for a
   * further panel that one of its pages has opened.
   */
  private readonly panels = new Map<string, { readonly name: `plugin:${string}`; readonly side: 'left' | 'right' }>();
  private protection: DocumentProtection | undefined;
  private settings: PluginSettings | null = null;
  /**
   * A queue of guids. `runAutoStartPlugins` takes them from the front, so what is left here has
   * not been started yet.
   */
  private autostart: string[] = [];
  private newInstalledBackgroundPlugins: { readonly guid: string; readonly name: string }[] = [];
  private backgroundPluginsTip: SynchronizeTip | null = null;
  private readersButton: Button | null = null;

  override onLaunch(): void {
    this.viewPlugins = new PluginsView(this.storePlugins, (variation) => this.isSupported(variation));
    this.bindViewEvents(this.viewPlugins, {
      'plugin:select': (guid: string, variation: number) => this.select(guid, variation),
    });
    NotificationCenter.on({
      'uitheme:changed': () => {
        updatePluginIcons();
        this.api?.kwe_pluginsTheme(currentTheme());
      },
      'window:resize': updatePluginIcons,
      'layout:resizestart': () => this.api?.kwe_pluginEnableMouseEvents(true),
      'layout:resizestop': () => this.api?.kwe_pluginEnableMouseEvents(false),
      'protect:update': (protection: DocumentProtection | undefined) => {
        this.protection = protection;
        this.lock();
      },
      'editing:changed': () => this.lock(),
      'doc:mode-changed': () => this.lock(),
      'contextmenu:open': (menu: Menu) => this.updateCustomItems(menu),
      'modal:close': () => this.onModalClose(),
      'tab:active': ([tab]: [string]) => {
        // The button at which the tip points stands on this tab, so the tip can come back with it.
        // Leaving the tab closes the tip without marking the plug-ins as known, and they are told
        // of again next time.
        if (tab === 'plugins') this.onModalClose();
        else this.backgroundPluginsTip?.close();
      },
    });
  }

  setApi(api: FrameApi): void {
    this.api = api;
    api.kwe_registerCallback('kwe_onPluginShow', (plugin: CPlugin, index: number, frameId: string, suffix?: string) =>
      this.onPluginShow(plugin, index, frameId, suffix),
    );
    api.kwe_registerCallback('kwe_onPluginToolbarCustomMenuItems', (action: string, data: readonly PluginItems[]) =>
      this.onPluginToolbarCustomMenuItems(action, data),
    );
    api.kwe_registerCallback('kwe_onPluginToolbarButtons', (tab: string, data: PluginItems) =>
      this.onPluginToolbarButtons(tab, data),
    );
    api.kwe_registerCallback('kwe_onPluginClose', (plugin: CPlugin) => this.onPluginClose(plugin));
    api.kwe_registerCallback('kwe_onPluginResize', (size: Size, min: Limit, max: Limit, done: Done, frameId: string) =>
      this.resize(frameId, size, min, max, done),
    );
    api.kwe_registerCallback(
      'kwe_onPluginWindowResize',
      (frameId: string, size: Size, min: Limit, max: Limit, done: Done) => this.resize(frameId, size, min, max, done),
    );
    api.kwe_registerCallback('kwe_onPluginWindowActivate', (guid: string) => this.openUIPlugin(guid));
    api.kwe_registerCallback('kwe_onPluginShowButton', (frameId: string, id: string, isRight: boolean) =>
      this.windows.get(frameId)?.showButton(id, isRight),
    );
    api.kwe_registerCallback('kwe_onPluginHideButton', (frameId: string, id: string) =>
      this.windows.get(frameId)?.hideButton(id),
    );
    api.kwe_registerCallback('kwe_onPluginWindowShow', (frameId: string, variation: object, plugin: CPlugin) =>
      this.onWindowShow(frameId, variation, plugin),
    );
    api.kwe_registerCallback('kwe_onPluginWindowClose', (frameId: string) => this.closeWindow(frameId));
    api.kwe_registerCallback('kwe_onPluginsReset', (plugins: readonly CPlugin[]) => this.resetPluginsList(plugins));
  }

  /** Loads the plug-ins that there are: to be called once the document stands on the screen. */
  async loadPlugins(settings: PluginSettings | null, hasServerList: boolean): Promise<void> {
    this.settings = settings;
    const listed = hasServerList ? await loadServerSettings() : null;
    // The sources are fetched together, as none needs another. Only the server's settings had to
    // come before, because two of the three calls read them.
    const [trusted, own, server] = await Promise.all([
      getAppCustomPlugins(listed),
      loadSource(settings),
      loadSource(listed),
    ]);
    // Nobody else passes for one that is trusted.
    const ofInterface = trusted.length ? { settings: {}, plugins: trusted } : null;
    const { plugins, autostart } = mergeSources([ofInterface, own, server]);
    this.autostart = autostart;
    await this.refreshPluginsList(plugins.filter(({ version }) => checkPluginVersion(undefined, version)));
  }

  private async refreshPluginsList(plugins: readonly CPlugin[]): Promise<void> {
    const { api } = this;
    // With nothing to list, no tab appears and the host isn't told that plug-ins are ready.
    if (!api || plugins.length === 0) return;
    // What runs them comes first: until it is there, their buttons would do nothing.
    await api.kwe_pluginsRegister('', []);
    this.listPlugins(plugins);
    await api.kwe_pluginsRegister('', plugins);
    api.kwe_pluginsTheme(currentTheme());
    if (this.settings?.options) api.setPluginsOptions(this.settings.options);
    // Comes after listing and registering: on a phone it looks into the store to see whether a
    // plug-in has something to show.
    this.runAutoStartPlugins();
    this.findNewPlugins();
    Gateway.pluginsReady();
  }

  private listPlugins(plugins: readonly CPlugin[]): void {
    // Only the language itself counts, not the region: both "pt-BR" and "pt_BR" give "pt".
    const language = document.documentElement.lang.split(/[-_]/)[0];
    for (const plugin of plugins) {
      const { guid, baseUrl } = plugin;
      // Plug-ins of the system and those for other editors go into the store as well, only hidden.
      // So their names and addresses can still be looked up by guid.
      const visible = !plugin.isSystem() && plugin.variations.some((variation) => this.isSupported(variation));
      this.storePlugins.add({ guid, baseUrl, name: plugin.get_Name(language), pluginObj: plugin, visible });
    }
    if (this.storePlugins.hasVisible()) this.addTab();
  }

  /** Plug-ins have come while the document is open, or newer versions of some. */
  private resetPluginsList(plugins: readonly CPlugin[]): void {
    // Has to be read before the reset, which empties the store. The new entries know nothing of
    // what runs, so the view is told again at the end.
    const running = this.storePlugins.where({ isRunning: true });
    this.viewPlugins.clear();
    this.storePlugins.reset();
    this.listPlugins(plugins);
    for (const plugin of running) this.viewPlugins.openedPluginMode(plugin.get('guid'));
  }

  /** A phone shows one at a time: the next one follows when it has closed. */
  private runAutoStartPlugins(): void {
    // Each guid leaves the queue before it is run, so a later call goes on behind it. With "a" and
    // "b" waiting on a phone, and "a" having a page, this returns with "b" left, and closing a
    // plug-in starts "b". Elsewhere the loop empties the queue at once.
    for (let guid = this.autostart.shift(); guid; guid = this.autostart.shift()) {
      this.api?.kwe_pluginRun(guid, 0, '');
      if (isPhone() && this.storePlugins.byGuid(guid)?.get('pluginObj')?.variations[0]?.get_Visual()) return;
    }
  }

  // Plug-ins in the background, which nobody sees

  private findNewPlugins(): void {
    const known = knownPlugins();
    this.newInstalledBackgroundPlugins = this.storePlugins.models.flatMap((plugin) => {
      const { guid, name, pluginObj, visible, isRunning } = plugin.attributes;
      // One that already runs needs no invitation, and a hidden one couldn't be found in the list.
      const isNew = visible && pluginObj?.isBackground() && !isRunning && !known.includes(guid);
      return isNew ? [{ guid, name }] : [];
    });
    this.onModalClose();
  }

  /** Tells of new ones where people can switch them on, once nothing is in the way. */
  private onModalClose(): void {
    const { newInstalledBackgroundPlugins: added, viewPlugins } = this;
    const [first] = added;
    const target = viewPlugins.backgroundBtn?.cmpEl;
    // `offsetParent` is null while the button or something around it isn't displayed, as on
    // another tab. The list of new plug-ins stays as it is, so the next closed dialog or the
    // opened tab tries again.
    if (!first || !target?.offsetParent) return;
    this.backgroundPluginsTip?.close();
    const text = t.textPluginSuccessfullyInstalled.replace('{0}', first.name);
    const tip = new SynchronizeTip({
      target,
      text: added.length > 1 ? t.textPluginsSuccessfullyInstalled : text,
      textLink: added.length > 1 ? t.textRunInstalledPlugins : t.textRunPlugin,
      extCls: 'colored',
      placement: 'bottom',
    });
    this.backgroundPluginsTip = tip;
    tip.on('dontshowclick', () => {
      this.closeBackPluginsTip();
      // Closing the tip has put a new empty list into the field, but `added` still holds the old
      // one, so all of its plug-ins are run.
      for (const { guid } of added) this.api?.kwe_pluginRun(guid, 0, '');
    });
    tip.on('closeclick', () => this.closeBackPluginsTip());
    // Whoever opens the list has found it, and reads it without the tip over it.
    const found = (): void => void (this.backgroundPluginsTip === tip && this.closeBackPluginsTip());
    // The listener stays at the button when its tip has gone. The comparison in `found` keeps that
    // of an older tip from closing a newer one.
    target.addEventListener('click', found, { capture: true, once: true });
    tip.show();
  }
  private closeBackPluginsTip(): void {
    this.backgroundPluginsTip?.close();
    this.backgroundPluginsTip = null;
    const guids = this.newInstalledBackgroundPlugins.map(({ guid }) => guid);
    // Whether people start the plug-ins, dismiss the tip or open the list, all those told of are
    // now known. Only a tip that goes by way of this method is remembered like that.
    localStorage.setItem(knownKey, JSON.stringify([...knownPlugins(), ...guids]));
    this.newInstalledBackgroundPlugins = [];
  }

  private isSupported({ EditorsSupport }: CPluginVariation): boolean {
    // Before `setApi` no variation is supported, whatever it names.
    return this.api !== null && EditorsSupport.includes(editorNameOf(this.api));
  }

  private addTab(): void {
    const toolbar = this.getApplication().getController('Toolbar')?.toolbar;
    // After a reset the panel is already in the page: then only its buttons are filled in again,
    // and no second tab is made.
    if (!this.viewPlugins.el.isConnected) toolbar?.addTab(PluginsView.tab, this.viewPlugins.getPanel());
    for (const plugin of this.storePlugins.models) this.viewPlugins.addPlugin(plugin);
    this.addHeaderButton();
    // Later changes arrive with `protect:update`; this reads what held before the tab was there.
    this.protection = this.getApplication().getController('DocProtection')?.getDocProps() ?? undefined;
    this.lock();
    NotificationCenter.trigger('tab:visible', 'plugins', LayoutManager.isElementVisible('toolbar-plugins'));
  }

  /** Those who only read have no tabs: they start plug-ins from the title bar. */
  private addHeaderButton(): void {
    const { header } = this.getApplication().getController('Viewport') ?? {};
    const slot = header?.find('.header-tools');
    if (!header || !slot || header.appConfig?.isEdit) return;
    // The list may have come anew, so the old button goes first. Otherwise each reset would put
    // one more into the title bar.
    this.readersButton?.remove();
    const options = this.viewPlugins.readersButton();
    this.readersButton = options && header.createTitleButton('btn-plugins', slot, options);
  }

  /** Who may only read starts only what is made for readers. */
  private lock(): void {
    const { isReadOnly, isFormsOnly, isCommentsOnly } = this.protection ?? {};
    // As long as there is no engine, this counts as reading.
    const isReading = (this.api?.isViewMode ?? true) || isReadOnly || isFormsOnly || isCommentsOnly;
    // The function says what to disable. In reading, a plug-in with one variation for readers and
    // one for editors stays enabled, since a single fitting variation is enough.
    this.viewPlugins.setDisabled(
      ({ variations }) => Boolean(isReading) && !variations.some(({ isForReaders }) => isForReaders),
    );
  }

  /**
   * The button of a plug-in works as a switch: with variation 0, a running one is asked to end,
   * and one that doesn't run is started. Another variation is handed to `kwe_pluginRun` even while
   * the plug-in runs.
   */
  private select(guid: string, variation: number): void {
    const { api } = this;
    const plugin = this.storePlugins.byGuid(guid);
    const isRunning = plugin?.get('isRunning');
    // A panel behind another one comes forward first.
    if (isRunning && this.panels.has(guid) && !this.isInFront(guid)) {
      this.openUIPlugin(guid);
      // The plug-in still runs after this click, so its button has to look pressed.
      plugin?.get('button')?.toggle(true, true);
      return;
    }
    // It may have something to say before it goes.
    if (isRunning && variation === 0) api?.kwe_pluginButtonClick(-1, guid);
    else api?.kwe_pluginRun(guid, variation, '');
  }

  // Menus

  /** Plug-ins add to the menu of the document what fits now. */
  private updateCustomItems(menu: Menu): void {
    const items = this.api?.kwe_getPluginMenuItems() ?? [];
    LayoutManager.updateMenu(menu, this.withAddress(items as readonly PluginItems[]), (guid, id) =>
      this.api?.onPluginContextMenuItemClick(guid, id),
    );
  }
  private withAddress(data: readonly PluginItems[]): PluginItems[] {
    // Gives copies with the address of the plug-in added, against which paths of icons are
    // resolved. A guid that isn't in the store gets an empty address.
    return data.map((one) => ({ ...one, baseUrl: this.storePlugins.byGuid(one.guid)?.get('baseUrl') ?? '' }));
  }
  private onPluginToolbarCustomMenuItems(action: string, data: readonly PluginItems[]): void {
    const { menuNames } = LayoutManager;
    // An unknown name is only reported; the items are handed over all the same.
    if (!menuNames.includes(action))
      console.warn(`No button "${action}" has a menu now. There are ${menuNames.sort().join(', ')}.`);
    LayoutManager.addCustomMenuItems(action, this.withAddress(data), (guid, id) =>
      this.api?.onPluginContextMenuItemClick(guid, id, true),
    );
  }

  private onPluginToolbarButtons(tab: string, data: PluginItems): void {
    const toolbar = this.getApplication().getController('Toolbar')?.toolbar;
    const [own] = this.withAddress([data]);
    if (!toolbar || !own) return;
    if (!toolbar.getPanel(tab)) {
      const names = toolbar.tabs.flatMap((one) => one?.action ?? []);
      console.warn(`There is no tab "${tab}" now. There are ${names.join(', ')}.`);
    }
    LayoutManager.registerToolbar(toolbar);
    const iconsOf = ({ icons }: PluginItem): StateIcons | undefined => ownIcons(icons ?? '', own.baseUrl ?? '');
    LayoutManager.addCustomControls(toolbar, tab, own, iconsOf, (guid, id) =>
      this.api?.onPluginContextMenuItemClick(guid, id, true),
    );
  }

  // Running plug-ins

  private onPluginShow(plugin: CPlugin, index: number, frameId: string, suffix = ''): void {
    // The engine must send an index that the plug-in has: nothing here checks it.
    const variation = plugin.variations[index]!;
    const { guid, baseUrl } = plugin;
    // Stands before the test for something visible, so that plug-ins in the background are shown
    // as running, too.
    this.viewPlugins.openedPluginMode(guid);
    if (!variation.get_Visual()) return;
    // It would lie on the page, which takes the place of the bar there. The tab brings it again.
    if (isPhone()) this.backgroundPluginsTip?.close();
    const page = { guid, baseUrl, frameId, suffix, url: variation.url };
    // The store has the name in the language of the page; the plug-in's own is for one that isn't
    // listed.
    const title = this.storePlugins.byGuid(guid)?.get('name') ?? plugin.name;
    const canDock = variation.get_IsCanDocked() && !isPhone();
    // Beside a PDF file, panels stand on the left until somebody puts them elsewhere.
    const isPdf = this.api !== null && editorNameOf(this.api) === 'pdf';
    const usual = isPdf && isPanel(variation.type) ? PluginType.Panel : variation.type;
    // What somebody chose earlier wins, but only where docking is possible. A plug-in of type
    // window that was last pinned starts as a panel here, while on a phone the stored choice is
    // ignored.
    const type = (canDock ? dockedPositions()[guid] : undefined) ?? usual;
    // Only a panel that can't be moved gets a plain panel. One that can begins as a window even if
    // it is to stand at the side, because `dock` works on a window that exists.
    if (isPanel(type) && !canDock) this.addPluginToSideMenu(page, title, variation, type);
    else this.addPluginToWindow(page, title, variation, canDock);
    if (isPanel(type) && canDock) this.dock(page, title, variation, type);
  }

  private resize(frameId: string, size: Size, min: Limit, max: Limit, done: Done): void {
    const window = this.windows.get(frameId);
    window?.setLimits(min, max);
    window?.setInnerSize(...size);
    // Called even if the frame has no window, as with a plain panel, so that whoever waits for the
    // new size goes on.
    done();
  }

  /** Pins the window of a plug-in beside the document, or takes it back from there. */
  private dock({ guid, frameId, baseUrl }: PluginPage, title: string, { icons }: CPluginVariation, type: number): void {
    // A plain panel has no entry here, so nothing is stored or moved for it.
    const window = this.windows.get(frameId);
    if (!window) return;
    // The other plug-ins keep their positions: with one stored for "a", docking "b" writes both.
    localStorage.setItem(dockedKey, JSON.stringify({ ...dockedPositions(), [guid]: type }));
    if (isPanel(type)) {
      // The panel gets only an empty place, into which the window then moves. So the page stays
      // with its window, and undocking can take it out again.
      const place = document.createElement('div');
      place.className = 'plugin-place';
      this.addPanel(guid, place, title, pluginIconCls(icons, baseUrl), this.sideFor(type));
      this.storePlugins.byGuid(guid)?.set('menu', this.sideFor(type));
      window.dock(place);
    } else {
      // The window leaves its place before the panel around that place is removed.
      window.undock();
      this.closePluginInPanel(guid);
    }
    this.api?.kwe_pluginDock(type, guid, '', () => {});
  }

  private isInFront(guid: string): boolean {
    const panel = this.panels.get(guid);
    if (!panel) return false;
    const application = this.getApplication();
    if (panel.side === 'left') return application.getController('LeftMenu')!.leftMenu.isPanelVisible(panel.name);
    return application.getController('RightMenu')!.rightmenu.GetActivePane() === panel.name;
  }
  /** Brings the panel of a plug-in before the others. */
  private openUIPlugin(guid: string): void {
    // Without a panel there is nothing to bring forward: windows aren't handled here.
    const panel = this.panels.get(guid);
    if (!panel) return;
    const application = this.getApplication();
    if (panel.side === 'left') application.getController('LeftMenu')!.leftMenu.showMenu(panel.name);
    else application.getController('RightMenu')!.rightmenu.SetActivePane(panel.name, true);
  }

  private addPluginToSideMenu(
    page: PluginPage,
    title: string,
    { buttons, icons }: CPluginVariation,
    type: number,
  ): void {
    const { guid } = page;
    const iconCls = pluginIconCls(icons, page.baseUrl);
    const onButton = (id: number): void => this.api?.kwe_pluginButtonClick(id, guid);
    const { el } = new PluginPanel({ page, title, buttons, onButton });
    this.addPanel(guid, el, title, iconCls, this.sideFor(type));
    this.storePlugins.byGuid(guid)?.set('menu', this.sideFor(type));
  }
  /** Readers have no tools at the right, but for the one place of a phone. */
  private sideFor(type: number): 'left' | 'right' {
    // `dock` and `addPluginToSideMenu` ask again after adding the panel and get the same answer.
    // Adding one at the right does show a hidden menu, but a hidden menu matters only off the
    // phone, where the answer was left and nothing was shown.
    const { rightmenu } = this.getApplication().getController('RightMenu')!;
    return rightmenu.el.hidden && !isPhone() ? 'left' : sideOf(type);
  }
  /** By the plug-in, or by the frame of a further panel. */
  private addPanel(id: string, el: HTMLElement, title: string, iconCls: string, side: 'left' | 'right'): void {
    const name = `plugin:${id}` as const;
    // The side is kept with the name because closing must reach the same menu, even if `sideFor`
    // would answer differently by then.
    this.panels.set(id, { name, side });
    const application = this.getApplication();
    if (side === 'left') application.getController('LeftMenu')!.leftMenu.addPanel(name, iconCls, title, { el });
    else {
      const { rightmenu } = application.getController('RightMenu')!;
      rightmenu.el.hidden = false;
      rightmenu.addPane(name, iconCls, title);
      rightmenu.setPanel(name, { el });
      rightmenu.SetActivePane(name, true);
    }
  }
  private closePluginInPanel(id: string): void {
    const panel = this.panels.get(id);
    // Does nothing for an unknown id, so callers needn't know whether a plug-in stood in a panel
    // or in a window.
    if (!panel) return;
    this.panels.delete(id);
    const application = this.getApplication();
    if (panel.side === 'left') application.getController('LeftMenu')!.leftMenu.removePanel(panel.name);
    else application.getController('RightMenu')!.rightmenu.removePane(panel.name);
  }

  private addPluginToWindow(page: PluginPage, title: string, variation: CPluginVariation, canDock: boolean): void {
    const { size, buttons, isModal } = variation;
    const onButton = (id: number): void => this.api?.kwe_pluginButtonClick(id, page.guid);
    // One that can be docked is never modal, since beside the document it must leave the document
    // usable.
    const window = new PluginDlg({ page, title, size, isModal: isModal && !canDock, buttons, onButton });
    // `dock` looks for the window in this map, so it has to be noted before anything can be
    // docked.
    this.windows.set(page.frameId, window);
    window.on('docked', () =>
      this.dock(page, title, variation, window.isDocked ? PluginType.Window : PluginType.Panel),
    );
    window.on('header:click', (id: string) => this.api?.kwe_pluginButtonClick(id, page.guid));
    if (canDock) window.showDockedButton();
    window.show();
  }
  /**
   * A page of the plug-in describes a window that it opens as its configuration describes the first one. What runs fits
   * this editor and this person, and so do its windows unless they say otherwise.
   */
  private onWindowShow(frameId: string, request: object, { guid, baseUrl, variations }: CPlugin): void {
    const { api } = this;
    if (!api) return;
    const EditorsSupport = [editorNameOf(api)];
    // The request comes last and overrides the rest. One that gives a url and the size 600 by 500
    // still becomes a window for readers, in this editor, but not 400 by 300.
    const variation = new CPluginVariation().deserialize({ ...usualWindow, EditorsSupport, ...request });
    const { url, size, type, description, buttons, isModal } = variation;
    // A second request for a frame that is already open is ignored.
    if (this.windows.has(frameId) || this.panels.has(frameId)) return;
    // A page of the same plug-in: no other address.
    const address = new URL(url, baseUrl);
    // The comparison uses the resolved address, in which steps upwards are gone: with a base that
    // ends in "/demo/", "page.html" passes and "../other/page.html" throws. An empty url would
    // resolve to the base itself, so it is tested on its own.
    if (!url || !address.href.startsWith(baseUrl)) throw new Error(`"${url}" is no page of this plug-in`);
    const isSeen = variation.get_Visual() && this.isSupported(variation);
    // A window that doesn't fit this editor or a reader is left out without an error.
    if (!isSeen || (api.isViewMode && !variation.isForReaders)) return;
    // The id of the frame is the guid, one separating character and the window's own id. For the
    // guid "g1" and the frame "g1_7", three characters are cut and "7" is left. With it the engine
    // can tell the window from the first one of the plug-in.
    const id = frameId.slice(guid.length + 1);
    const onButton = (button: number): void => this.api?.kwe_pluginButtonClick(button, guid, id);
    // The address is complete already, so there is no base to put before it.
    const page = { guid, baseUrl: '', frameId, url: address.href };
    const options = { page, title: description, buttons, onButton };
    if (isPanel(type)) {
      const { el } = new PluginPanel(options);
      // Noted under the frame, not the guid, so that it can stand beside the main panel. Its icon
      // is that of the plug-in's first variation.
      this.addPanel(frameId, el, description, pluginIconCls(variations[0]?.icons ?? [], baseUrl), this.sideFor(type));
      return;
    }
    const window = new PluginDlg({ ...options, size, isModal });
    this.windows.set(frameId, window);
    window.show();
  }
  /**
   * Serves further windows and further panels alike: whichever of the two the frame isn't, that
   * step finds nothing.
   */
  private closeWindow(frameId: string): void {
    this.windows.get(frameId)?.close();
    this.windows.delete(frameId);
    this.closePluginInPanel(frameId);
  }

  private onPluginClose({ guid }: CPlugin): void {
    // Further windows carry the same guid and close with the first. A Map allows the current entry
    // to be deleted while it is walked through.
    for (const [frameId, window] of this.windows) if (window.guid === guid) this.closeWindow(frameId);
    this.closePluginInPanel(guid);
    this.viewPlugins.closedPluginMode(guid);
    LayoutManager.clearCustomMenuItems(guid);
    LayoutManager.clearCustomControls(guid);
    // Matters on a phone, where the queue may have stopped at a plug-in with a page. Elsewhere it
    // is empty by now.
    this.runAutoStartPlugins();
  }
}
