import { type CPlugin, type CPluginVariation, PluginType } from '#pravik/common/plugins/CPlugin.ts';
import { Plugins as PluginList } from '../../collection/Plugins.ts';
import type { Menu } from '../../component/Menu.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { Gateway } from '../../core/Gateway.ts';
import { localStorage } from '../../core/localStorage.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import type { DocumentProtection } from '../../view/Protection.ts';
import { PluginDlg, type PluginPage } from '../../view/plugins/PluginDlg.ts';
import { PluginPanel, type PluginPanelOptions } from '../../view/plugins/PluginPanel.ts';
import { isPanel, isPhone, Plugins as PluginsView, sideOf } from '../../view/plugins/Plugins.ts';
import { pluginIconCls, updatePluginIcons } from '../../view/plugins/pluginIcons.ts';
import { LayoutManager, type PluginItems } from '../LayoutManager.ts';
import { Themes } from '../Themes.ts';
import { checkPluginVersion, loadServerSettings, loadSource, mergeSources, type PluginSettings } from './sources.ts';

declare module '../../core/Application.ts' {
  interface ApplicationControllers {
    'Common.Controllers.Plugins': Plugins;
  }
}

/** What a plug-in page says of a window that it opens. */
interface WindowRequest {
  readonly url?: unknown;
  readonly description?: unknown;
  readonly size?: unknown;
  /** "panel" and "panelRight" stand beside the document. */
  readonly type?: unknown;
}

type Size = readonly [width: number, height: number];
type Limit = Size | null;
type Done = () => void;

const dockedKey = 'plugins-docked';
/** Where people have put the plug-ins that can stand in a window or in a panel. */
function dockedPositions(): Readonly<Record<string, number | undefined>> {
  try {
    return JSON.parse(localStorage.getItem(dockedKey) ?? '{}') as Record<string, number>;
  } catch {
    return {};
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

/** A plug-in has so long to keep its state before it moves, in milliseconds. */
const dockTime = 1000;

/** The plug-ins that somebody can start, and those that run: in panels beside the document, or in windows. */
export class Plugins extends Controller {
  api: FrameApi | null = null;
  readonly storePlugins = new PluginList();
  viewPlugins!: PluginsView;
  /** Windows by the ids of their frames. */
  private readonly windows = new Map<string, PluginDlg>();
  private readonly panels = new Map<string, { readonly name: `plugin:${string}`; readonly side: 'left' | 'right' }>();
  private protection: DocumentProtection | undefined;
  private settings: PluginSettings | null = null;
  private autostart: string[] = [];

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
      'protect:update': (protection: DocumentProtection | undefined) => {
        this.protection = protection;
        this.lock();
      },
      'editing:disable': () => this.lock(),
      'doc:mode-changed': () => this.lock(),
      'contextmenu:open': (menu: Menu) => this.updateCustomItems(menu),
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
    api.kwe_registerCallback('kwe_onPluginWindowShow', (frameId: string, variation: WindowRequest, plugin: CPlugin) =>
      this.onWindowShow(frameId, variation, plugin),
    );
    api.kwe_registerCallback('kwe_onPluginWindowClose', (frameId: string) => this.closeWindow(frameId));
  }

  /** Loads the plug-ins that there are: to be called once the document stands on the screen. */
  async loadPlugins(settings: PluginSettings | null, hasServerList: boolean): Promise<void> {
    this.settings = settings;
    const [own, server] = await Promise.all([
      loadSource(settings),
      hasServerList ? loadServerSettings().then(loadSource) : null,
    ]);
    const { plugins, autostart } = mergeSources([own, server]);
    this.autostart = autostart;
    await this.refreshPluginsList(plugins.filter(({ version }) => checkPluginVersion(undefined, version)));
  }

  private async refreshPluginsList(plugins: readonly CPlugin[]): Promise<void> {
    const { api } = this;
    if (!api || plugins.length === 0) return;
    const language = document.documentElement.lang.split(/[-_]/)[0];
    for (const plugin of plugins) {
      const { guid, baseUrl } = plugin;
      const visible = !plugin.isSystem() && plugin.variations.some((variation) => this.isSupported(variation));
      this.storePlugins.add({ guid, baseUrl, name: plugin.get_Name(language), pluginObj: plugin, visible });
    }
    if (this.storePlugins.hasVisible()) this.addTab();
    await api.kwe_pluginsRegister('', plugins);
    api.kwe_pluginsTheme(currentTheme());
    if (this.settings?.options) api.setPluginsOptions(this.settings.options);
    for (const guid of this.autostart) api.kwe_pluginRun(guid, 0, '');
    Gateway.pluginsReady();
  }

  private isSupported({ EditorsSupport }: CPluginVariation): boolean {
    return EditorsSupport.includes(this.api?._editorNameById() ?? '');
  }

  private addTab(): void {
    const toolbar = this.getApplication().getController('Toolbar')?.toolbar;
    toolbar?.addTab(PluginsView.tab, this.viewPlugins.getPanel());
    for (const plugin of this.storePlugins.models) this.viewPlugins.addPlugin(plugin);
    this.protection = this.getApplication().getController('DocProtection')?.getDocProps() ?? undefined;
    this.lock();
    NotificationCenter.trigger('tab:visible', 'plugins', LayoutManager.isElementVisible('toolbar-plugins'));
  }

  /** Who may only read starts only what is made for readers. */
  private lock(): void {
    const { isReadOnly, isFormsOnly, isCommentsOnly } = this.protection ?? {};
    const isReading = (this.api?.isViewMode ?? true) || isReadOnly || isFormsOnly || isCommentsOnly;
    this.viewPlugins.setDisabled(
      ({ variations }) => Boolean(isReading) && !variations.some(({ isViewer }) => isViewer),
    );
  }

  private select(guid: string, variation: number): void {
    const { api } = this;
    const plugin = this.storePlugins.byGuid(guid);
    const isRunning = plugin?.get('isRunning');
    // A panel behind another one comes forward first.
    if (isRunning && this.panels.has(guid) && !this.isInFront(guid)) {
      this.openUIPlugin(guid);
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
    return data.map((one) => ({ ...one, baseUrl: this.storePlugins.byGuid(one.guid)?.get('baseUrl') ?? '' }));
  }
  private onPluginToolbarCustomMenuItems(action: string, data: readonly PluginItems[]): void {
    LayoutManager.addCustomMenuItems(action, this.withAddress(data), (guid, id) =>
      this.api?.onPluginContextMenuItemClick(guid, id, true),
    );
  }

  // Running plug-ins

  private onPluginShow(plugin: CPlugin, index: number, frameId: string, suffix = ''): void {
    const variation = plugin.variations[index]!;
    const { guid, baseUrl } = plugin;
    this.viewPlugins.openedPluginMode(guid);
    if (!variation.get_Visual()) return;
    const page = { guid, baseUrl, frameId, suffix, url: variation.url };
    const title = this.storePlugins.byGuid(guid)?.get('name') ?? plugin.name;
    const docked = variation.get_IsCanDocked() ? dockedPositions()[guid] : undefined;
    const type = docked ?? variation.type;
    if (isPanel(type)) this.addPluginToSideMenu(page, title, variation, type, index);
    else this.addPluginToWindow(page, title, variation, index);
  }

  private resize(frameId: string, size: Size, min: Limit, max: Limit, done: Done): void {
    const window = this.windows.get(frameId);
    window?.setLimits(min, max);
    window?.setInnerSize(...size);
    done();
  }

  /** The page begins anew at its other place: first the plug-in keeps what it wants to keep. */
  private dock(guid: string, index: number, type: number): void {
    localStorage.setItem(dockedKey, JSON.stringify({ ...dockedPositions(), [guid]: type }));
    let isDone = false;
    const restart = (): void => {
      if (isDone) return;
      isDone = true;
      this.api?.kwe_pluginStop(guid);
      this.api?.kwe_pluginRun(guid, index, '');
    };
    this.api?.kwe_pluginDock(type, guid, '', restart);
    setTimeout(restart, dockTime);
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
    const panel = this.panels.get(guid);
    if (!panel) return;
    const application = this.getApplication();
    if (panel.side === 'left') application.getController('LeftMenu')!.leftMenu.showMenu(panel.name);
    else application.getController('RightMenu')!.rightmenu.SetActivePane(panel.name, true);
  }

  private addPluginToSideMenu(
    page: PluginPage,
    title: string,
    { buttons, icons, isCanDocked }: CPluginVariation,
    type: number,
    index: number,
  ): void {
    const { guid } = page;
    const iconCls = pluginIconCls(icons, page.baseUrl);
    const onUndock = isCanDocked && !isPhone() ? () => this.dock(guid, index, PluginType.Window) : undefined;
    const onButton = (id: number): void => this.api?.kwe_pluginButtonClick(id, guid);
    this.addPanel(guid, { page, title, buttons, onButton, onUndock }, iconCls, sideOf(type));
    this.storePlugins.byGuid(guid)?.set('menu', sideOf(type));
  }
  /** By the plug-in, or by the frame of a further panel. */
  private addPanel(id: string, options: PluginPanelOptions, iconCls: string, side: 'left' | 'right'): void {
    const { title } = options;
    const name = `plugin:${id}` as const;
    const { el } = new PluginPanel(options);
    this.panels.set(id, { name, side });
    const application = this.getApplication();
    if (side === 'left') application.getController('LeftMenu')!.leftMenu.addPanel(name, iconCls, title, { el });
    else {
      const { rightmenu } = application.getController('RightMenu')!;
      rightmenu.addPane(name, iconCls, title);
      rightmenu.setPanel(name, { el });
      rightmenu.SetActivePane(name, true);
    }
  }
  private closePluginInPanel(id: string): void {
    const panel = this.panels.get(id);
    if (!panel) return;
    this.panels.delete(id);
    const application = this.getApplication();
    if (panel.side === 'left') application.getController('LeftMenu')!.leftMenu.removePanel(panel.name);
    else application.getController('RightMenu')!.rightmenu.removePane(panel.name);
  }

  private addPluginToWindow(
    page: PluginPage,
    title: string,
    { size, buttons, isCanDocked }: CPluginVariation,
    index: number,
  ): void {
    const onButton = (id: number): void => this.api?.kwe_pluginButtonClick(id, page.guid);
    const window = new PluginDlg({ page, title, size, buttons, onButton });
    this.windows.set(page.frameId, window);
    window.on('docked', () => this.dock(page.guid, index, PluginType.Panel));
    window.on('header:click', (id: string) => this.api?.kwe_pluginButtonClick(id, page.guid));
    if (isCanDocked && !isPhone()) window.showDockedButton();
    window.show();
  }
  private onWindowShow(frameId: string, request: WindowRequest, { guid, baseUrl, variations }: CPlugin): void {
    const { url, size, type } = request;
    if (this.windows.has(frameId) || this.panels.has(frameId) || typeof url !== 'string') return;
    const [width = 400, height = 300] = (Array.isArray(size) ? size : []).map(Number).filter((one) => one > 0);
    const id = frameId.slice(guid.length + 1);
    const onButton = (button: number): void => this.api?.kwe_pluginButtonClick(button, guid, id);
    // A page of the same plug-in: no other address.
    const address = new URL(url, baseUrl);
    if (!address.href.startsWith(baseUrl)) return;
    const page = { guid, baseUrl: '', frameId, url: address.href };
    const options = { page, title: String(request.description ?? ''), buttons: [], onButton };
    const kind = PluginType.getType(type);
    if (isPanel(kind)) {
      this.addPanel(frameId, options, pluginIconCls(variations[0]?.icons ?? [], baseUrl), sideOf(kind));
      return;
    }
    const window = new PluginDlg({ ...options, size: [width, height] });
    this.windows.set(frameId, window);
    window.show();
  }
  private closeWindow(frameId: string): void {
    this.windows.get(frameId)?.close();
    this.windows.delete(frameId);
    this.closePluginInPanel(frameId);
  }

  private onPluginClose({ guid }: CPlugin): void {
    for (const [frameId, window] of this.windows) if (window.guid === guid) this.closeWindow(frameId);
    this.closePluginInPanel(guid);
    this.viewPlugins.closedPluginMode(guid);
    LayoutManager.clearCustomMenuItems(guid);
    LayoutManager.clearCustomControls(guid);
  }
}
