/*
 * Builds the ribbon tab from which plug-ins are started and stopped, and the menus that list them.
 * A visible plug-in gets a button of its own, unless it works in the background: those share one
 * button, whose menu is read from the store as it opens. A click only fires an event; the outcome
 * comes back through openedPluginMode and closedPluginMode, which write it to the plug-in's model
 * and its button. That model is the state which buttons and menus share.
 */
import type { CPlugin } from '#pravik/common/plugins/CPlugin.ts';
import { type CPluginVariation, PluginType } from '#pravik/common/plugins/CPlugin.ts';
import type { Plugins as PluginList } from '../../collection/Plugins.ts';
import { BaseView } from '../../component/BaseView.ts';
import { Button, type ButtonOptions } from '../../component/Button.ts';
import { ButtonCustom } from '../../component/ButtonCustom.ts';
import { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { element, html } from '../../core/markup.ts';
import { Common } from '../../core/namespaces.ts';
import type { Plugin } from '../../model/Plugin.ts';
import { texts } from '../../util/Locale.ts';
import { ownIcons } from './pluginIcons.ts';

declare module '../../core/namespaces.ts' {
  interface CommonViews {
    Plugins: typeof Plugins;
  }
}

const t = texts('Common.Views.Plugins', {
  groupCaption: 'Plugins',
  textBackgroundPlugins: 'Background plugins',
  textTheListOfBackgroundPlugins: 'These work beside the document',
  textStart: 'Start',
  textStop: 'Stop',
});

const hint = { dataHint: '1', dataHintDirection: 'bottom', dataHintOffset: 'small' } as const;
const look = { cls: 'btn-toolbar x-huge icon-top', ...hint };

/** The tab of plug-ins: "plugin:select" (guid, variation) when somebody wants one to run, or to end. */
export class Plugins extends BaseView {
  backgroundBtn: Button | null = null;
  /**
   * Kept from the last setDisabled, because the list menus need it whenever they open. Until then
   * nothing is disabled.
   */
  private isDisabled: (plugin: CPlugin) => boolean = () => false;

  constructor(
    private readonly storePlugins: PluginList,
    /** Whether a way of running fits this editor. */
    private readonly isSupported: (variation: CPluginVariation) => boolean,
  ) {
    super({ alias: 'Common.Views.Plugins' });
    this.setElement(
      element(html`<section id="plugins-panel" class="panel" data-tab="plugins" role="tabpanel" aria-labelledby="plugins">
        <div class="group"></div>
      </section>`),
    );
  }

  static get tab() {
    return { action: 'plugins', caption: t.groupCaption, layoutname: 'toolbar-plugins', dataHintTitle: 'E' };
  }
  getPanel(): HTMLElement {
    return this.el;
  }

  /**
   * Slots stand in the order in which they are asked for, so the order of addPlugin calls is the
   * order of the buttons.
   */
  private slot(): HTMLElement {
    const slot = element(html`<span class="btn-slot text x-huge"></span>`);
    this.find('.group')!.append(slot);
    return slot;
  }

  /**
   * The shared button is forgotten along with its slot; otherwise the next background plug-in
   * would find it set and get no visible button.
   */
  clear(): void {
    this.find('.group')!.replaceChildren();
    this.backgroundBtn = null;
  }

  /** A plug-in that can run in several ways has a menu of them; one that works in the background is in a list. */
  addPlugin(plugin: Plugin): void {
    const record = plugin.get('pluginObj');
    if (!record || !plugin.get('visible')) return;
    if (record.isBackground()) {
      // Only the first background plug-in makes the button. Later ones need nothing more, since
      // its menu goes through the store.
      this.backgroundBtn ??= this.createBackgroundPluginsButton();
      return;
    }
    // entries() comes before the filter so that each way keeps its number in variations. If way 0
    // isn't supported and way 1 is, ways holds only [1, variation], first is 1, and a click asks
    // for variation 1, not 0. At least one way has to be supported, as the first is taken apart
    // right away.
    const ways = [...record.variations.entries()].filter(([, variation]) => this.isSupported(variation));
    const [[first, { description, icons }]] = ways as [[number, CPluginVariation]];
    const button = new ButtonCustom({
      ...look,
      iconCls: 'toolbar__icon btn-plugins',
      getIcons: () => ownIcons(icons, record.baseUrl),
      caption: plugin.get('name'),
      hint: description || plugin.get('name'),
      enableToggle: true,
      menu: ways.length > 1,
    });
    button.render(this.slot());
    // setRunning and setDisabled find the button again through the model.
    plugin.set('button', button);
    const select = (variation: number): void => this.fireEvent('plugin:select', [plugin.get('guid'), variation]);
    // With several ways only the menu's items select; with a single one the button itself does.
    if (ways.length > 1) {
      const menu = new Menu({
        items: ways.map(([value, way]) => ({
          caption: value === 0 ? t.textStart : way.description || plugin.get('name'),
          value: String(value),
        })),
      });
      button.setMenu(menu);
      menu.on('item:click', (_menu: Menu, { value }: MenuItem) => select(Number(value)));
    } else button.on('click', () => select(first));
  }

  private createBackgroundPluginsButton(): Button {
    const { textBackgroundPlugins: caption } = t;
    const options = { ...look, id: 'id-toolbar-btn-background-plugin', caption, hint: caption, menu: true };
    const button = new Button({ ...options, iconCls: 'toolbar__icon btn-background-plugins' });
    button.render(this.slot());
    // Background plug-ins run in way 0; -1 keeps all others out of this list.
    button.setMenu(this.listMenu((plugin) => (plugin.isBackground() ? 0 : -1), t.textTheListOfBackgroundPlugins));
    return button;
  }

  /** What starts the plug-ins that are made for readers; nothing where there are none. */
  readersButton(): ButtonOptions | null {
    // findIndex gives -1 where no way is both for readers and supported, which listMenu takes as a
    // sign to leave the plug-in out.
    const wayOf = ({ variations }: CPlugin): number =>
      variations.findIndex((way) => way.isForReaders && this.isSupported(way));
    const isFor = (plugin: Plugin): boolean => plugin.get('visible') && wayOf(plugin.get('pluginObj')!) >= 0;
    // Decided once, when the button is asked for; the menu behind it still looks at the store at
    // each opening.
    if (!this.storePlugins.models.some(isFor)) return null;
    return { cls: 'btn-header no-caret', hint: t.groupCaption, menu: this.listMenu(wayOf) };
  }

  /** Plug-ins to start, in the way that is given for each, and to end. Those without a way are left out. */
  private listMenu(wayOf: (plugin: CPlugin) => number, title?: string): Menu {
    const menu = new Menu({ items: [] });
    // Filled anew each time, so that plug-ins added, hidden, started or ended since the last
    // opening show as they are now.
    menu.on('show:before', () => {
      menu.removeAll();
      if (title) menu.addItem({ caption: title, disabled: true });
      for (const plugin of this.storePlugins.models) {
        const { pluginObj, visible, guid: value, isRunning: checked, name: caption } = plugin.attributes;
        if (!pluginObj || !visible || wayOf(pluginObj) < 0) continue;
        menu.addItem({ caption, value, checkable: true, checked, disabled: this.isDisabled(pluginObj) });
      }
    });
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      const { pluginObj, isRunning } = this.storePlugins.byGuid(String(value))!.attributes;
      // The same event starts and ends a plug-in. One that runs is sent with variation 0 whatever
      // way it was started in; one that doesn't is sent with the way that wayOf finds.
      this.fireEvent('plugin:select', [value, isRunning ? 0 : wayOf(pluginObj!)]);
    });
    return menu;
  }

  openedPluginMode(guid: string): void {
    this.setRunning(guid, true);
  }
  closedPluginMode(guid: string): void {
    this.setRunning(guid, false);
  }
  /**
   * An unknown guid changes nothing. Background plug-ins have no button of their own, so for them
   * only the model changes, and the list shows it when next opened.
   */
  private setRunning(guid: string, isRunning: boolean): void {
    const plugin = this.storePlugins.byGuid(guid);
    plugin?.set('isRunning', isRunning);
    const button = plugin?.get('button');
    button?.toggle(isRunning, true);
    // Only the item for way 0 switches between start and stop. Where the first supported way has
    // another number, the captions stay as they are.
    const [first] = (button?.menu as Menu | null | undefined)?.items ?? [];
    if (first?.value === '0') first.setCaption(isRunning ? t.textStop : t.textStart);
  }

  /**
   * Buttons that exist change at once; the list menus ask the stored function when they open.
   */
  setDisabled(isDisabled: (plugin: CPlugin) => boolean): void {
    this.isDisabled = isDisabled;
    for (const plugin of this.storePlugins.models) {
      const record = plugin.get('pluginObj');
      if (record) plugin.get('button')?.setDisabled(isDisabled(record));
    }
  }
}
Common.Views.Plugins = Plugins;

/**
 * Looked up at each call, so the answer follows the page as it is now.
 */
export const isPhone = (): boolean => document.querySelector('.phone') !== null;
export const isPanel = (type: number): boolean => type === PluginType.Panel || type === PluginType.PanelRight;

/** The side of a panel: a phone has one place for all. */
export const sideOf = (type: number): 'left' | 'right' =>
  type === PluginType.PanelRight || isPhone() ? 'right' : 'left';
