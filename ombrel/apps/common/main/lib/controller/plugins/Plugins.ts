import type { CPlugin, CPluginVariation } from '#pravik/common/plugins/CPlugin.ts';
import { Plugins as PluginList } from '../../collection/Plugins.ts';
import type { Menu } from '../../component/Menu.ts';
import { Controller } from '../../core/Controller.ts';
import type { FrameApi } from '../../core/engine.ts';
import { Gateway } from '../../core/Gateway.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { PluginDlg, type PluginPage } from '../../view/plugins/PluginDlg.ts';
import { PluginPanel } from '../../view/plugins/PluginPanel.ts';
import { Plugins as PluginsView, sideOf } from '../../view/plugins/Plugins.ts';
import { LayoutManager, type PluginItems } from '../LayoutManager.ts';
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
}

type Size = readonly [width: number, height: number];

/** The plug-ins that somebody can start, and those that run: in panels beside the document, or in windows. */
export class Plugins extends Controller {
  api: FrameApi | null = null;
  readonly storePlugins = new PluginList();
  viewPlugins!: PluginsView;
  /** Windows by the ids of their frames. */
  private readonly windows = new Map<string, PluginDlg>();
  private readonly panels = new Map<string, { readonly name: `plugin:${string}`; readonly side: 'left' | 'right' }>();
  private settings: PluginSettings | null = null;
  private autostart: string[] = [];

  override onLaunch(): void {
    this.viewPlugins = new PluginsView(this.storePlugins);
    this.bindViewEvents(this.viewPlugins, {
      'plugin:select': (guid: string, variation: number) => this.select(guid, variation),
    });
    NotificationCenter.on({
      'uitheme:changed': (theme: unknown) => this.api?.kwe_pluginsTheme(theme),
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
    api.kwe_registerCallback('kwe_onPluginResize', (size: Size, _min: Size, _max: Size, done?: () => void) => {
      const [first] = this.windows.values();
      if (!first) return;
      first.setInnerSize(...size);
      done?.();
    });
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
      const visible = !plugin.isSystem() && plugin.variations.length > 0;
      this.storePlugins.add({ guid, baseUrl, name: plugin.get_Name(language), pluginObj: plugin, visible });
    }
    if (this.storePlugins.hasVisible()) this.addTab();
    await api.kwe_pluginsRegister('', plugins);
    if (this.settings?.options) api.setPluginsOptions(this.settings.options);
    for (const guid of this.autostart) api.kwe_pluginRun(guid, 0, '');
    Gateway.pluginsReady();
  }

  private addTab(): void {
    const toolbar = this.getApplication().getController('Toolbar')?.toolbar;
    toolbar?.addTab(PluginsView.tab, this.viewPlugins.getPanel());
    for (const plugin of this.storePlugins.models) this.viewPlugins.addPlugin(plugin);
    this.lock();
    NotificationCenter.trigger('tab:visible', 'plugins', LayoutManager.isElementVisible('toolbar-plugins'));
  }

  /** Who may only read starts only what is made for readers. */
  private lock(): void {
    const isReading = this.api?.isViewMode ?? true;
    this.viewPlugins.setDisabled(({ variations }) => isReading && !variations.some(({ isViewer }) => isViewer));
  }

  private select(guid: string, variation: number): void {
    const { api } = this;
    const isRunning = this.storePlugins.byGuid(guid)?.get('isRunning');
    // It may have something to say before it goes.
    if (isRunning && variation === 0) api?.kwe_pluginButtonClick(-1, guid);
    else api?.kwe_pluginRun(guid, variation, '');
  }

  // Menus

  /** Plug-ins add to the menu of the document what fits now. */
  private updateCustomItems(menu: Menu): void {
    const items = this.api?.kwe_getPluginMenuItems() ?? [];
    LayoutManager.updateMenu(menu, items as readonly PluginItems[], (guid, id) =>
      this.api?.onPluginContextMenuItemClick(guid, id),
    );
  }
  private onPluginToolbarCustomMenuItems(action: string, data: readonly PluginItems[]): void {
    LayoutManager.addCustomMenuItems(action, data, (guid, id) =>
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
    if (variation.get_InsideMode()) this.addPluginToSideMenu(page, title, variation);
    else this.addPluginToWindow(page, title, variation);
  }

  private addPluginToSideMenu(page: PluginPage, title: string, { type, buttons }: CPluginVariation): void {
    const { guid } = page;
    const name = `plugin:${guid}` as const;
    const side = sideOf(type);
    const onButton = (id: number): void => this.api?.kwe_pluginButtonClick(id, guid);
    const { el } = new PluginPanel({ page, title, buttons, onButton });
    this.panels.set(guid, { name, side });
    this.storePlugins.byGuid(guid)?.set('menu', side);
    const application = this.getApplication();
    if (side === 'left') application.getController('LeftMenu')!.leftMenu.addPanel(name, 'btn-plugins', title, { el });
    else {
      const { rightmenu } = application.getController('RightMenu')!;
      rightmenu.addPane(name, 'btn-plugins', title);
      rightmenu.setPanel(name, { el });
      rightmenu.SetActivePane(name, true);
    }
  }
  private closePluginInPanel(guid: string): void {
    const panel = this.panels.get(guid);
    if (!panel) return;
    this.panels.delete(guid);
    const application = this.getApplication();
    if (panel.side === 'left') application.getController('LeftMenu')!.leftMenu.removePanel(panel.name);
    else application.getController('RightMenu')!.rightmenu.removePane(panel.name);
  }

  private addPluginToWindow(page: PluginPage, title: string, { size, buttons }: CPluginVariation): void {
    const onButton = (id: number): void => this.api?.kwe_pluginButtonClick(id, page.guid);
    const window = new PluginDlg({ page, title, size, buttons, onButton });
    this.windows.set(page.frameId, window);
    window.show();
  }
  private onWindowShow(frameId: string, { url, description, size }: WindowRequest, { guid, baseUrl }: CPlugin): void {
    if (this.windows.has(frameId) || typeof url !== 'string') return;
    const [width = 400, height = 300] = (Array.isArray(size) ? size : []).map(Number).filter((one) => one > 0);
    const id = frameId.slice(guid.length + 1);
    const onButton = (button: number): void => this.api?.kwe_pluginButtonClick(button, guid, id);
    // A page of the same plug-in: no other address.
    const address = new URL(url, baseUrl);
    if (!address.href.startsWith(baseUrl)) return;
    const page = { guid, baseUrl: '', frameId, url: address.href };
    const window = new PluginDlg({
      ...{ page, title: String(description ?? ''), size: [width, height], buttons: [], onButton },
    });
    this.windows.set(frameId, window);
    window.show();
  }
  private closeWindow(frameId: string): void {
    this.windows.get(frameId)?.close();
    this.windows.delete(frameId);
  }

  private onPluginClose({ guid }: CPlugin): void {
    for (const [frameId, window] of this.windows) if (window.guid === guid) this.closeWindow(frameId);
    this.closePluginInPanel(guid);
    this.viewPlugins.closedPluginMode(guid);
    LayoutManager.clearCustomMenuItems(guid);
    LayoutManager.clearCustomControls(guid);
  }
}
