import type { EditorApiBase } from '../api/EditorApiBase.ts';
import { c_oKweClipboardDataFormat } from '../base/codes/clipboard.ts';
import { g_kwe_plugins } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import { c_oEditorId } from '../xml/XmlWriterContext.ts';
import type { CPlugin } from './CPlugin.ts';
import type { CPluginsManager } from './CPluginsManager.ts';
import type { PluginEditor } from './runs.ts';

const editorNames: Readonly<Record<number, string>> = {
  [c_oEditorId.Word]: 'word',
  [c_oEditorId.Presentation]: 'slide',
  [c_oEditorId.Spreadsheet]: 'cell',
};

/** What an editor has for plug-ins beside what all have. */
interface PluginsEditor extends EditorApiBase {
  isPdfEditor?(): boolean;
  getCopier?(): { getText(): string } | null;
  getSelectedCellsText?(): string;
  /** Whether the document takes anything where the cursor is. */
  canPaste?(): boolean;
  kwe_PasteData?(kind: number, data: string): void;
}

const manager = (): CPluginsManager | null => g_kwe_plugins as CPluginsManager | null;

function readGuids(key: string): string[] {
  try {
    const guids: unknown = JSON.parse(localStorage.getItem(key) ?? '[]');
    return Array.isArray(guids) ? guids.filter((guid): guid is string => typeof guid === 'string') : [];
  } catch {
    return [];
  }
}
function writeGuids(key: string, guids: readonly string[]): void {
  try {
    localStorage.setItem(key, JSON.stringify(guids));
  } catch {
    // Some hosts give their frames no storage: then the choice holds until the page is closed.
  }
}
const usedKey = 'pravik-plugins-used';
const stoppedKey = 'pravik-plugins-stopped';

/** Plug-ins as the interface and the host reach them. Their part of the engine comes with the first. */
export const pluginsApi = methodsOf<PluginsEditor>()({
  async kwe_pluginsRegister(basePath: string, plugins: readonly CPlugin[]): Promise<void> {
    const { createPluginsManager } = await import('./CPluginsManager.ts');
    createPluginsManager(this as unknown as PluginEditor).register(basePath, plugins);
  },
  kwe_pluginRun(guid: string, variation = 0, data: unknown = ''): void {
    manager()?.run(guid, variation, data);
  },
  kwe_pluginStop(guid: string): void {
    manager()?.close(guid);
  },
  kwe_pluginButtonClick(id: number | string, guid: string, windowId?: string): void {
    manager()?.buttonClick(id, guid, windowId);
  },
  kwe_pluginDock(type: number, guid: string, windowId: string, callback: () => void): void {
    manager()?.onPluginWindowDockChanged(type, guid, windowId, callback);
  },
  kwe_pluginsTheme(theme: unknown): void {
    manager()?.onThemeChanged(theme);
  },
  kwe_pluginEnableMouseEvents(isEnabled: boolean): void {
    manager()?.onEnableMouseEvents(isEnabled);
  },
  setPluginsOptions(options: Readonly<Record<string, unknown>>): void {
    manager()?.setPluginsOptions(options);
  },
  /** A tool that runs in the page of the host speaks. */
  async kwe_pluginConnectorMessage(data: unknown, origin: string): Promise<void> {
    const places: Promise<unknown>[] = [];
    this.sendEvent('kwe_onPluginConnector', (place: Promise<unknown>) => places.push(place));
    const [{ createPluginsManager }] = await Promise.all([import('./CPluginsManager.ts'), ...places]);
    createPluginsManager(this as unknown as PluginEditor).externalConnectorMessage(data, origin);
  },

  _editorNameById(): string {
    // PDF files are texts to plug-ins, of a kind of their own.
    return this.isPdfEditor?.() ? 'word' : (editorNames[this.editorId] ?? '');
  },
  get documentId(): string {
    return this.document.key ?? '';
  },
  get documentTitle(): string {
    return this.document.title ?? '';
  },
  get User(): { id: string; userName: string } | null {
    const { DocInfo } = this;
    return DocInfo ? { id: DocInfo.get_UserId?.() ?? '', userName: DocInfo.get_UserName() ?? '' } : null;
  },

  getUsedBackgroundPlugins(_isAlways?: boolean): string[] {
    return readGuids(usedKey);
  },
  setUsedBackgroundPlugins(guids: readonly string[]): void {
    writeGuids(usedKey, guids);
  },
  getStoppedBackgroundPlugins(): string[] {
    return readGuids(stoppedKey);
  },
  setStoppedBackgroundPlugins(guids: readonly string[]): void {
    writeGuids(stoppedKey, guids);
  },

  /** What plug-ins add to the menu of the document. */
  kwe_getPluginMenuItems(): { guid: string; items: readonly object[] }[] {
    return Array.from(manager()?.contextItems ?? [], ([guid, items]) => ({ guid, items }));
  },
  onPluginContextMenuItemClick(guid: string, id: string, isToolbar = false): void {
    manager()?.onMenuItem(guid, id, isToolbar);
  },

  // What plug-ins ask for

  /** The items take the place of those that the same plug-in has added before. */
  pluginMethod_AddContextMenuItem(items: readonly object[]): void {
    const host = manager();
    if (host?.currentPluginEvent) host.contextItems.set(host.currentPluginEvent, items);
  },
  pluginMethod_AddToolbarMenuItem(action: string, items: readonly object[]): void {
    const guid = manager()?.currentPluginEvent;
    this.sendEvent('kwe_onPluginToolbarCustomMenuItems', action, [{ guid, items }]);
  },
  /** Buttons on a tab, in the place of those that the same plug-in had there. */
  pluginMethod_AddToolbarButton(tab: string, items: readonly object[]): void {
    const guid = manager()?.currentPluginEvent;
    if (guid) this.sendEvent('kwe_onPluginToolbarButtons', tab, { guid, items });
  },

  pluginMethod_GetSelectedText(): string {
    return this.getSelectedCellsText?.() ?? this.getCopier?.()?.getText() ?? '';
  },
  pluginMethod_PasteText(text: string): void {
    if (this.canPaste?.() === false) throw new Error('The text cannot be pasted here: the document is protected');
    this.kwe_PasteData?.(c_oKweClipboardDataFormat.Text, text);
  },
  pluginMethod_ShowWindow(id: string, variation: object): void {
    const host = manager();
    if (host?.currentPluginEvent) host.openWindow(host.currentPluginEvent, id, variation);
  },
  pluginMethod_ResizeWindow(id: string, ...sizes: (readonly [number, number] | null | undefined)[]): void {
    const host = manager();
    const [size, min = null, max = null] = sizes;
    if (host?.currentPluginEvent) host.resizeWindow(host.currentPluginEvent, id, [size, min, max]);
  },
  /** Brings the plug-in before the others. */
  pluginMethod_ActivateWindow(): void {
    const guid = manager()?.currentPluginEvent;
    if (guid) this.sendEvent('kwe_onPluginWindowActivate', guid);
  },
  /** A button in the header of the plug-in's window; "button" tells of it. */
  pluginMethod_ShowButton(id: string, isRight = false): void {
    const run = manager()?.runnedPluginsMap.get(manager()?.currentPluginEvent ?? '');
    if (run) this.sendEvent('kwe_onPluginShowButton', run.frameId, id, isRight);
  },
  pluginMethod_HideButton(id: string): void {
    const run = manager()?.runnedPluginsMap.get(manager()?.currentPluginEvent ?? '');
    if (run) this.sendEvent('kwe_onPluginHideButton', run.frameId, id);
  },
  pluginMethod_CloseWindow(id: string): void {
    const host = manager();
    if (host?.currentPluginEvent) host.closeWindow(host.currentPluginEvent, id);
  },
});
