import type { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import type { TextEditorApi } from '../engine.ts';
import { RightMenu as RightMenuView } from '../view/RightMenu.ts';
import { TableSettings } from '../view/TableSettings.ts';
import { tableSettingsTexts } from '../view/tableSettingsTexts.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    RightMenu: RightMenu;
  }
}

/** The panel for one kind of selected object. */
interface SettingsEntry {
  btn: Button;
  panel: TableSettings;
  panelId: string;
  /** There is nothing of the kind at the cursor. */
  hidden: boolean;
  props: ReturnType<TextEditorApi['kwe_getTableProps']>;
}

/** Brings the settings of what is selected forward, and opens the panels of plug-ins. */
export class RightMenu extends Controller {
  api: TextEditorApi | null = null;
  rightmenu!: RightMenuView;
  readonly _settings: Record<string, SettingsEntry> = {};

  override onLaunch(): void {
    this.rightmenu = new RightMenuView();
    const panel = new TableSettings();
    const btn = this.rightmenu.addPane('table', panel, 'btn-inserttable', tableSettingsTexts.textTitle);
    btn.setDisabled(true);
    this._settings['table'] = { btn, panel, panelId: 'table', hidden: true, props: null };
    const complete = (view: BaseView): void => NotificationCenter.trigger('edit:complete', view);
    this.addListeners({
      RightMenu: {
        'panel:show': (id: string) => this.fill(id),
        editcomplete: complete,
      },
      TableSettings: {
        editcomplete: complete,
        updatescroller: () => this.rightmenu.updateScroller(),
        'panel:close': () => this.rightmenu.closePane(),
      },
      DocumentHolder: { settings: (type: string) => this.onRightMenuOpen(type) },
    });
    NotificationCenter.on('settings:unitschanged', () => panel.updateMetricUnit());
  }

  setApi(api: TextEditorApi): this {
    this.api = api;
    for (const { panel } of Object.values(this._settings)) panel.setApi(api);
    api.kwe_registerCallback('kwe_onParaPr', () => this.onSelectionChanged());
    return this;
  }

  /** The cursor moved, or what is there changed. An open panel stays: the page would jump else. */
  private onSelectionChanged(): void {
    const entry = this._settings['table']!;
    entry.hidden = !this.api?.kwe_isInTable();
    const isShown = this.rightmenu.GetActivePane() === entry.panelId;
    entry.btn.setDisabled((entry.hidden && !isShown) || Boolean(this.api?.isViewMode));
    if (isShown) this.fill(entry.panelId);
  }

  private fill(id: string): void {
    const entry = this._settings[id];
    if (!entry) return;
    entry.props = this.api?.kwe_getTableProps() ?? null;
    entry.panel.ChangeSettings(entry.props);
    entry.panel.disableControls(entry.hidden);
  }

  onRightMenuOpen(type: string): void {
    const entry = this._settings[type];
    if (!entry || entry.hidden || entry.btn.isDisabled() || this.rightmenu.GetActivePane() === entry.panelId) return;
    this.tryToShowRightMenu();
    // Showing the pane fills it.
    this.rightmenu.SetActivePane(type, true);
    this.rightmenu.updateScroller();
  }

  tryToShowRightMenu(): void {
    if (this.rightmenu.hidden) this.rightmenu.show();
  }

  /** The view handles the other buttons itself. */
  onBtnCategoryClick(btn: Button): void {
    const { type, value } = btn.options as { type?: string; value?: string };
    if (type !== 'plugin' || btn.isDisabled()) return;
    this.rightmenu.onBtnMenuClick(btn);
    this.rightmenu.fireEvent(btn.pressed ? 'plugins:showpanel' : 'plugins:hidepanel', [value]);
    NotificationCenter.trigger('layout:changed', 'rightmenu');
    this.rightmenu.fireEvent('editcomplete', [this.rightmenu]);
  }
}
