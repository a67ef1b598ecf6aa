import { SelectedElement } from '#pravik/common/api/selectedElementsApi.ts';
import type { BaseView } from '../component/BaseView.ts';
import type { Button } from '../component/Button.ts';
import { enterControl } from '../component/FocusManager.ts';
import { loadPart } from '../component/loadPart.ts';
import { Controller } from '../core/Controller.ts';
import type { FrameApi } from '../core/engine.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { RightMenu as RightMenuView } from '../view/RightMenu.ts';
import { type ObjectPane, type ObjectPanel, objectPanes } from './frameParts.ts';
import { controlsOf, waitForControls } from './hintControls.ts';

const menuClosesMs = 50;

declare module '../core/Application.ts' {
  interface ApplicationControllers {
    RightMenu: RightMenu;
  }
}

/** The panel for one kind of selected object. */
interface SettingsEntry {
  readonly pane: ObjectPane;
  readonly btn: Button;
  /** It is made when it is first opened. */
  panel: ObjectPanel | null;
  readonly panelId: string;
  /** There is nothing of the kind at the cursor. */
  hidden: boolean;
  /** What it is. */
  selected: SelectedElement | null;
  /** What the panel was filled with. */
  filled: SelectedElement | null;
}

/** What the engine tells of changes at the cursor, and of other things that are selected. */
const selectionEvents = [
  'kwe_onDocumentContentReady',
  'kwe_onParaPr',
  'kwe_onSelectionChanged',
  'kwe_onSelectedElements',
];

/** Things of the document come and go with these. */
const documentEvents = [
  'kwe_onDocumentContentReady',
  'kwe_onAddSignature',
  'kwe_onRemoveSignature',
  'kwe_onUpdateSignatures',
  'kwe_onCanRedo',
  'kwe_onSaved',
];
const ofDocument = new SelectedElement(-1, () => ({}));
/** A look through a whole document waits for a pause in typing, in milliseconds. */
const pauseInTyping = 300;

/** Brings the settings of what is selected forward, and opens the panels of plug-ins. */
export class RightMenu extends Controller {
  api: FrameApi | null = null;
  rightmenu!: RightMenuView;
  readonly _settings: Record<string, SettingsEntry> = {};
  /** What came into the selection last: a phone's button opens its panel. */
  private latest: SettingsEntry | null = null;
  private isUpdateWaiting = false;
  private documentTimer: ReturnType<typeof setTimeout> | undefined;

  override onLaunch(): void {
    this.rightmenu = new RightMenuView();
    this.addListeners({
      RightMenu: {
        'panel:show': (id: string) => void this.show(id),
        'panel:hide': () => this.offer(),
        'panel:resize': () => this.keepInSight(),
        editcomplete: (view: BaseView) => NotificationCenter.trigger('edit:complete', view),
      },
      DocumentHolder: { settings: (type: string) => this.onRightMenuOpen(type) },
    });
    const openLatest = (): void => {
      if (this.latest) this.onRightMenuOpen(this.latest.panelId);
    };
    this.rightmenu.btnSettings.on('click', openLatest);
    objectPanes.follow((pane) => this.addPane(pane));
    NotificationCenter.on('settings:selected', () => {
      const isByKeys = document.activeElement?.matches('[role^="menuitem"]:focus-visible');
      openLatest();
      // Until then the menu gives the keys back to the document.
      if (isByKeys) setTimeout(() => void this.enterPanel(), menuClosesMs);
    });
    NotificationCenter.on('settings:unitschanged', () => {
      for (const { panel } of Object.values(this._settings)) panel?.updateMetricUnit?.();
    });
  }

  private async enterPanel(): Promise<void> {
    const { el } = this.rightmenu;
    await waitForControls(el, 1);
    const [first] = controlsOf(el, 1);
    if (first) enterControl(first);
  }

  private addPane(pane: ObjectPane): void {
    const btn = this.rightmenu.addPane(pane.id, pane.icon, pane.hint());
    btn.setDisabled(true);
    btn.setVisible(pane.kind !== 'document');
    this._settings[pane.id] = { pane, btn, panel: null, panelId: pane.id, hidden: true, selected: null, filled: null };
  }

  setApi(api: FrameApi): this {
    this.api = api;
    for (const event of documentEvents) api.kwe_registerCallback(event, () => this.onDocumentChanged());
    for (const event of selectionEvents) api.kwe_registerCallback(event, () => this.updateSoon());
    return this;
  }

  private onDocumentChanged(): void {
    clearTimeout(this.documentTimer);
    this.documentTimer = setTimeout(() => this.offerForDocument(), pauseInTyping);
  }

  /** Panels for things that this document does not have stay away. */
  private offerForDocument(): void {
    for (const entry of Object.values(this._settings)) {
      const { kind, isFor } = entry.pane;
      if (kind !== 'document' || !this.api) continue;
      entry.selected = isFor?.(this.api) === false ? null : ofDocument;
      entry.btn.setVisible(entry.selected !== null);
      this.updateSoon();
    }
  }

  /** Typing tells of several changes at once: once a frame is enough. */
  private updateSoon(): void {
    if (this.isUpdateWaiting) return;
    this.isUpdateWaiting = true;
    requestAnimationFrame(() => {
      this.isUpdateWaiting = false;
      this.onSelectionChanged();
    });
  }

  /** The cursor moved, or what is there changed. An open panel makes place for that of a thing that was just selected. */
  private onSelectionChanged(): void {
    const { api, rightmenu } = this;
    if (!api) return;
    const entries = Object.values(this._settings);
    const active = rightmenu.GetActivePane();
    const selected = api.getSelectedElements();
    let added: SettingsEntry | null = null;
    for (const entry of entries) {
      const wasHidden = entry.hidden;
      const { kind, isFor, isPart } = entry.pane;
      if (kind !== 'document') {
        const object = selected.find((element) => element.get_ObjectType() === kind);
        entry.selected = object && isFor?.(api) !== false ? object : null;
      }
      entry.hidden = entry.selected === null;
      if (wasHidden && !entry.hidden && !isPart) added ??= entry;
      if (!entry.hidden) entry.btn.setDisabled(api.isViewMode);
    }
    if (added) this.latest = added;
    else if (this.latest?.hidden) this.latest = entries.find(({ hidden }) => !hidden) ?? null;
    this.offer();
    const shown = active === null ? undefined : this._settings[active];
    // A list of things of the document leads from one to the next.
    const isList = shown?.pane.kind === 'document';
    const isOther = shown !== this.latest && ((added !== null && !isList) || shown?.hidden === true);
    if (shown && this.latest && isOther) rightmenu.SetActivePane(this.latest.panelId);
    else if (shown) this.fill(shown);
    // The button of the open panel closes it, also when nothing is left to settle there.
    const open = rightmenu.GetActivePane();
    for (const { btn, hidden, panelId } of entries) if (hidden) btn.setDisabled(panelId !== open || api.isViewMode);
    if (shown) this.keepInSight();
  }

  /** A phone has one button for the settings of whatever is selected. */
  private offer(): void {
    this.rightmenu.btnSettings.setVisible(this.latest !== null && !this.api?.isViewMode);
  }

  /** On a phone the sheet covers half of the document. What is changed there stays in the other half. */
  private keepInSight(): void {
    if (this.rightmenu.GetActivePane() !== null && this.rightmenu.el.closest('.phone')) this.api?.kwe_showSelection?.();
  }

  private async show(id: string): Promise<void> {
    const entry = this._settings[id];
    const { api } = this;
    if (!entry || !api) return;
    if (!entry.panel) {
      const panel = await loadPart(entry.pane.load);
      if (!panel) {
        this.rightmenu.clearSelection();
        return;
      }
      // Two quick clicks load it once.
      if (!entry.panel) {
        entry.panel = panel;
        panel.on({
          editcomplete: () => NotificationCenter.trigger('edit:complete', panel),
          updatescroller: () => this.rightmenu.updateScroller(),
          'panel:close': () => this.rightmenu.clearSelection(),
        });
        panel.setApi(api);
        this.rightmenu.setPanel(id, panel);
      }
    }
    this.fill(entry);
    this.keepInSight();
  }

  private fill(entry: SettingsEntry): void {
    const { panel, selected } = entry;
    if (!panel || !this.api) return;
    const isKnown = panel.isUpToDate && entry.filled && selected?.isLike(entry.filled);
    if (!isKnown) panel.ChangeSettings(selected?.get_ObjectValue() ?? null);
    entry.filled = selected;
    panel.disableControls(entry.hidden || this.api.isViewMode);
  }

  onRightMenuOpen(type: string): void {
    const entry = this._settings[type];
    // What was selected just now is told with the next frames.
    if (entry?.hidden) this.onSelectionChanged();
    if (!entry || entry.hidden || entry.btn.isDisabled() || this.rightmenu.GetActivePane() === entry.panelId) return;
    this.tryToShowRightMenu();
    // A phone's keyboard would cover half of the sheet.
    const { activeElement } = document;
    if (this.rightmenu.el.closest('.phone') && activeElement instanceof HTMLElement) activeElement.blur();
    // Showing the pane fills it.
    this.rightmenu.SetActivePane(type, true);
    this.rightmenu.updateScroller();
  }

  tryToShowRightMenu(): void {
    if (this.rightmenu.hidden) this.rightmenu.show();
  }
}
