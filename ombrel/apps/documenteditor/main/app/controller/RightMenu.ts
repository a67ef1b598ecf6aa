/*
 * Keeps one entry per kind of object, with its pane, button and panel, and matches them to the
 * selection. Panes arrive through objectPanes and are stored in _settings under their id; a change
 * reported by the editor then updates which kinds are present and which buttons can be used. A
 * panel gets its values when it is shown and, while it stays open, again at each selection change.
 * Buttons of plug-ins take a separate path that ends in events for showing or hiding their panel.
 */
import type { BaseView } from '../../../../common/main/lib/component/BaseView.ts';
import type { Button } from '../../../../common/main/lib/component/Button.ts';
import { type ObjectPane, type ObjectPanel, objectPanes } from '../../../../common/main/lib/controller/frameParts.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import type { FrameApi } from '../../../../common/main/lib/core/engine.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { RightMenu as RightMenuView } from '../view/RightMenu.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    RightMenu: RightMenu;
  }
}

/** The panel for one kind of selected object. */
interface SettingsEntry {
  pane: ObjectPane;
  btn: Button;
  panel: ObjectPanel;
  panelId: string;
  /** There is nothing of the kind at the cursor. */
  hidden: boolean;
}

/** Brings the settings of what is selected forward, and opens the panels of plug-ins. */
export class RightMenu extends Controller {
  api: FrameApi | null = null;
  rightmenu!: RightMenuView;
  /**
   * Keyed by pane id. The same id names the pane in the view and is the type that onRightMenuOpen
   * expects.
   */
  readonly _settings: Record<string, SettingsEntry> = {};

  override onLaunch(): void {
    this.rightmenu = new RightMenuView();
    const complete = (view: BaseView): void => NotificationCenter.trigger('edit:complete', view);
    this.addListeners({
      RightMenu: {
        'panel:show': (id: string) => this.fill(id),
        editcomplete: complete,
      },
      DocumentHolder: { settings: (type: string) => this.onRightMenuOpen(type) },
    });
    objectPanes.follow((pane) => this.addPane(pane));
    NotificationCenter.on('settings:unitschanged', () => {
      for (const { panel } of Object.values(this._settings)) panel.updateMetricUnit?.();
    });
  }

  private addPane(pane: ObjectPane): void {
    const panel = pane.make();
    const btn = this.rightmenu.addPane(pane.id, panel, pane.icon, pane.hint());
    // A new pane starts disabled and hidden, until a selection change finds an object of its kind.
    btn.setDisabled(true);
    this._settings[pane.id] = { pane, btn, panel, panelId: pane.id, hidden: true };
    panel.on({
      editcomplete: () => NotificationCenter.trigger('edit:complete', panel),
      updatescroller: () => this.rightmenu.updateScroller(),
      'panel:close': () => this.rightmenu.closePane(),
    });
    // A pane added after setApi gets the api here; those added before it get theirs from the loop
    // in setApi.
    if (this.api) panel.setApi(this.api);
  }

  setApi(api: FrameApi): this {
    this.api = api;
    for (const { panel } of Object.values(this._settings)) panel.setApi(api);
    for (const event of ['kwe_onParaPr', 'kwe_onSelectionChanged'])
      api.kwe_registerCallback(event, () => this.onSelectionChanged());
    return this;
  }

  /** The cursor moved, or what is there changed. An open panel stays: the page would jump else. */
  private onSelectionChanged(): void {
    const { api } = this;
    if (!api) return;
    for (const entry of Object.values(this._settings)) {
      entry.hidden = !entry.pane.isSelected(api);
      const isShown = this.rightmenu.GetActivePane() === entry.panelId;
      // The button of an open pane stays enabled when its object is no longer selected, so the
      // pane can still be closed. View mode disables the buttons regardless.
      entry.btn.setDisabled((entry.hidden && !isShown) || api.isViewMode);
      // Closed panels are not filled here; they catch up through 'panel:show' when they open.
      if (isShown) this.fill(entry.panelId);
    }
  }

  private fill(id: string): void {
    const entry = this._settings[id];
    if (!entry || !this.api) return;
    entry.panel.ChangeSettings(entry.pane.propsOf(this.api));
    // An open panel whose object is gone keeps its place but has its controls disabled.
    entry.panel.disableControls(entry.hidden);
  }

  onRightMenuOpen(type: string): void {
    const entry = this._settings[type];
    // Nothing happens for an unknown type, an object that is not selected, a disabled button, or a
    // pane that is already in front.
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
    // btn.pressed is read after the view has handled the click, and decides between showing and
    // hiding.
    this.rightmenu.fireEvent(btn.pressed ? 'plugins:showpanel' : 'plugins:hidepanel', [value]);
    NotificationCenter.trigger('layout:changed', 'rightmenu');
    this.rightmenu.fireEvent('editcomplete', [this.rightmenu]);
  }
}
