/*
 * Keeps the register of known plug-ins and a record of each running one, and carries plug-ins from
 * the first to the second and back. A plug-in must be registered before run accepts it; run makes
 * its PluginRun and leaves the page to the interface or to a hidden frame, and close undoes that.
 * Where another plug-in is in the way, the start is parked in runAndCloseData and close picks it
 * up. News from the editor goes out as messages through sendToPlugin, which is mixed into the
 * class from the groups. createPluginsManager builds the shared instance and connects it to the
 * page's messages and to two editor callbacks.
 */
import { g_kwe_plugins, setPluginHost } from '../base/globals.ts';
import { addMethods, type MethodsIn } from '../base/methods.ts';
import { Kwe } from '../base/namespaces.ts';
import type { PluginHost } from '../base/services.ts';
import { CPlugin, editorNameOf, PluginType } from './CPlugin.ts';
import { type CPluginData, message } from './CPluginData.ts';
import { type CCommandTask, commandQueue } from './commandQueue.ts';
import { addEnvironment, languageOf } from './environment.ts';
import { makePluginFrame } from './pluginFrame.ts';
import { pluginMessages } from './pluginMessages.ts';
import type { PluginEditor, PluginRun, StartRequest } from './runs.ts';

/**
 * Both the type below and the addMethods call near the end are built from this list, so a group
 * added here reaches the two together.
 */
const groups = [pluginMessages, commandQueue] as const;

/**
 * Merges with the class of the same name, so that this.sendToPlugin and the like pass the type
 * check. It adds nothing at run time; addMethods does that.
 */
export interface CPluginsManager extends MethodsIn<typeof groups> {}

/** A plug-in that doesn't close when it is asked to is closed after this, in milliseconds. */
const closeTime = 5000;

/** Starts plug-ins, closes them, and tells them what happens in the editor. */
export class CPluginsManager implements PluginHost {
  /**
   * register puts a plug-in into pluginsMap and into one of these two lists, and unregister takes
   * it out of both places; change them together.
   */
  plugins: CPlugin[] = [];
  systemPlugins: CPlugin[] = [];
  readonly pluginsMap = new Map<string, CPlugin>();
  /** In the order in which they were started. */
  readonly runnedPluginsMap = new Map<string, PluginRun>();
  /**
   * Stands before the relative base addresses of plug-ins that loadExtensionPlugins adds.
   */
  path = '../../../../pravik-plugins/';
  systemPath = '';
  /** A phone has room for one beside the document. */
  readonly isSupportManyPlugins: boolean;
  /** What starts as soon as the running plug-in has closed. */
  runAndCloseData: StartRequest | null = null;
  readonly queueCommands: CCommandTask[] = [];
  /** The head of the queue, once it runs. */
  currentTask: CCommandTask | null = null;
  isStarting = false;
  readonly internalGuid = 'quorvane_internal_guid';
  readonly internalCallbacks: ((result: unknown) => void)[] = [];
  internalCommandAsync = false;
  /** Whose end the interface hears of. */
  readonly sendsToInterface = new Set<string>();
  /**
   * Frames get it as "?lang=". The optional chaining lets the class be built where there is no
   * page location.
   */
  language = languageOf(globalThis.location?.search ?? '');
  /**
   * The key is guid_windowID, as for the windows' frame ids; a later callback for the same window
   * replaces the earlier one.
   */
  readonly dockCallbacks = new Map<string, () => void>();
  /** The frames of the windows that plug-ins have opened. */
  readonly pluginsWindows = new Map<string, Set<string>>();
  /** What plug-ins add to the menu of the document. */
  readonly contextItems = new Map<string, readonly object[]>();
  /** Who asks for what happens right now: it knows. */
  currentPluginEvent: string | undefined;
  /** How the interface looks: pages that want to can look like it. */
  private theme: unknown;
  /**
   * Keyed by guid, with the key "all" for what plug-ins share.
   */
  private options: Readonly<Record<string, unknown>> = {};
  /**
   * Only counts up, so a plug-in that is started again gets a new frame id and can't be mistaken
   * for its earlier run.
   */
  private frames = 0;
  private arePointerEventsOff = false;

  constructor(readonly api: PluginEditor) {
    // An embedded editor is treated like a phone here: run lets one visible plug-in make room for
    // the next.
    this.isSupportManyPlugins = !api.isMobileVersion && !api.isEmbedVersion;
  }

  getPluginByGuid(guid: string): CPlugin | null {
    return this.pluginsMap.get(guid) ?? null;
  }

  /** Makes plug-ins known. Those without an interface, and those that ran in the background, start at once. */
  register(basePath: string, plugins: readonly CPlugin[], isDelayRun = false): void {
    for (const plugin of plugins) {
      // The first plug-in with a guid wins. A newer version gets in only if the old one has been
      // unregistered before.
      if (!plugin.guid || this.pluginsMap.has(plugin.guid)) continue;
      // Only relative addresses are changed, and on the plug-in itself: with the base
      // "../plugins/", "chart/" becomes "../plugins/chart/", while "/chart/" or one with a scheme
      // stays as it is.
      if (basePath && !/^([a-z][\w+.-]*:|\/)/i.test(plugin.baseUrl)) plugin.baseUrl = basePath + plugin.baseUrl;
      this.pluginsMap.set(plugin.guid, plugin);
      (plugin.isSystem() ? this.systemPlugins : this.plugins).push(plugin);
    }
    if (isDelayRun) return;
    const used = this.api.getUsedBackgroundPlugins(true);
    // A second pass, so that the whole batch is known before the first of it starts. A plug-in
    // skipped above does no harm here: run returns at once if that variation is already running.
    for (const plugin of plugins)
      if ((plugin.isSystem() && !plugin.isConnector) || (plugin.isBackground() && used.includes(plugin.guid)))
        this.run(plugin.guid, 0, '');
  }

  unregister(guid: string): CPlugin | null {
    if (!this.pluginsMap.has(guid)) return null;
    // Must come before the delete: close does nothing for a guid that pluginsMap no longer holds,
    // and the run would stay behind.
    this.close(guid);
    this.pluginsMap.delete(guid);
    return this.takeOut(guid);
  }
  private takeOut(guid: string): CPlugin | null {
    for (const list of [this.plugins, this.systemPlugins]) {
      const index = list.findIndex((plugin) => plugin.guid === guid);
      if (index >= 0) return list.splice(index, 1)[0]!;
    }
    return null;
  }

  /** Adds plug-ins, and newer versions of those that are there. */
  loadExtensionPlugins(configurations?: readonly unknown[], isDelayRun = false, isNoInterfaceUpdate = false): boolean {
    const added = (configurations ?? []).flatMap((configuration) => {
      const plugin = new CPlugin().deserialize(configuration);
      const known = this.pluginsMap.get(plugin.guid);
      // An equal version is dropped too. Versions compare as numbers: 1.10.0 gives 1010000 and so
      // beats 1.9.9 with 1009009, which a comparison of texts would get wrong.
      if (known && known.getIntVersion() >= plugin.getIntVersion()) return [];
      // register skips known guids, so the old version has to go first; this also closes it if it
      // runs.
      if (known) this.unregister(plugin.guid);
      return [plugin];
    });
    if (added.length === 0) return false;
    this.register(this.path, added, isDelayRun);
    // Sends the complete lists, not just what was added.
    if (!isNoInterfaceUpdate) this.api.sendEvent('kwe_onPluginsReset', [...this.plugins, ...this.systemPlugins]);
    return true;
  }

  // Running

  checkEditorSupport(plugin: CPlugin, variation = 0): boolean {
    // A variation that doesn't exist fits no editor. One whose configuration names no editors fits
    // word, cell and slide, so a plug-in for pdf has to say so.
    return plugin.variations[variation]?.EditorsSupport.includes(editorNameOf(this.api)) ?? false;
  }

  /** A running plug-in that is started in another way, or that stands in the place of another, is closed before. */
  run(guid: string, variation = 0, data: unknown = '', object: object = {}): void {
    const plugin = this.pluginsMap.get(guid);
    const chosen = plugin?.variations[variation];
    if (!plugin || !chosen || !this.checkEditorSupport(plugin, variation)) return;
    if (this.api.isViewMode && !chosen.isViewer) return;
    const running = this.runnedPluginsMap.get(guid);
    // Asking again for the running variation does nothing, and the new data are not handed over;
    // openObject uses sendAgain for that.
    if (running && running.currentVariation === variation) return;
    const isShown = chosen.get_Visual();
    const other = [...this.runnedPluginsMap.values()].find((run) => this.hasPage(run));
    // On a phone with panel A open, starting window B makes A give way. Where many are supported,
    // only another variation of B itself would be in the way.
    const inTheWay = running ?? (isShown && !this.isSupportManyPlugins ? other : undefined);
    if (inTheWay) {
      // Set before buttonClick, which may close the plug-in at once, and close reads this. There
      // is one place only: a later request replaces one that still waits.
      this.runAndCloseData = { guid, variation, data, object };
      this.buttonClick(-1, inTheWay.plugin.guid);
      return;
    }
    const frameId = plugin.isConnector ? '' : `plugin-frame-${++this.frames}`;
    // A connector has no page here to wait for, so it counts as ready from the start. For others,
    // events gather in waitEvents while isInitReceive is false. In startData, data, options and
    // theme come after object and win over its values of the same names.
    const run: PluginRun = {
      plugin,
      frameId,
      startData: message(guid, 'init', { ...object, data, options: this.getPluginOptions(guid), theme: this.theme }),
      currentVariation: variation,
      isConnector: plugin.isConnector,
      isSystem: chosen.type === PluginType.System,
      isInitReceive: plugin.isConnector,
      currentInit: plugin.isConnector,
      waitEvents: [],
      closeAttackTimer: -1,
      methodReturnAsync: false,
    };
    // Recorded before anything is shown, so that whoever reacts to the event below already finds
    // the run.
    this.runnedPluginsMap.set(guid, run);
    if (plugin.isBackground()) this.addUsedBackgroundPlugins(guid);
    if (plugin.isConnector) return;
    // close reports the end only for guids in this set; system plug-ins and connectors don't get
    // into it.
    if (!run.isSystem) this.sendsToInterface.add(guid);
    // The interface gets the frame id and the query because the visible page is left to it. Hidden
    // frames are made here, and their event goes without a query.
    if (isShown) this.api.sendEvent('kwe_onPluginShow', plugin, variation, frameId, `?lang=${this.language}`);
    else {
      this.openHiddenFrame(run);
      if (!run.isSystem) this.api.sendEvent('kwe_onPluginShow', plugin, variation, frameId);
    }
  }
  private hasPage({ plugin, currentVariation }: PluginRun): boolean {
    // The variation is sure to exist, because run checks it before it stores the record.
    return !plugin.isConnector && plugin.variations[currentVariation]!.get_Visual();
  }
  private openHiddenFrame({ plugin, currentVariation, frameId }: PluginRun): void {
    const frame = makePluginFrame(
      frameId,
      plugin.baseUrl,
      plugin.variations[currentVariation]!.url,
      `?lang=${this.language}`,
      plugin.guid,
    );
    frame.hidden = true;
    document.body.append(frame);
  }

  close(guid: string): void {
    const run = this.runnedPluginsMap.get(guid);
    // A second call finds no run and does nothing, so the timer and another caller may both ask
    // for the end.
    if (!run || !this.pluginsMap.has(guid)) return;
    // Moves the guid from the used to the stopped list, so that register doesn't start it by
    // itself next time.
    if (run.plugin.isBackground()) this.removeUsedBackgroundPlugins(guid);
    // Makes sendAgain do nothing for those who still hold this record, such as onThemeChanged with
    // its copied list.
    run.startData = null;
    if (run.closeAttackTimer !== -1) clearTimeout(run.closeAttackTimer);
    // Whoever shows the plug-in takes its frame away: it must still know which one.
    if (this.sendsToInterface.delete(guid)) this.api.sendEvent('kwe_onPluginClose', run.plugin, run.currentVariation);
    this.frameOf(run)?.remove();
    // Has to happen before the parked start below: run would return at once if the same variation
    // were still listed.
    this.runnedPluginsMap.delete(guid);
    this.closeAllWindows(guid);
    this.contextItems.delete(guid);
    this.api.onPluginClose?.(guid);
    // Taken out and cleared before run, since run may park a request of its own, which clearing
    // afterwards would lose.
    const next = this.runAndCloseData;
    this.runAndCloseData = null;
    if (next) this.run(next.guid, next.variation, next.data, next.object);
  }
  /** Opens an object of the document in the plug-in that it names; false where there is none. */
  openObject(guid: string, data: unknown, object: Readonly<Record<string, unknown>>): boolean {
    const plugin = this.pluginsMap.get(guid);
    if (!plugin) return false;
    // findIndex gives -1 where no variation takes "ole", and Math.max turns that into the first
    // variation, 0.
    const variation = Math.max(
      0,
      plugin.variations.findIndex(({ initDataType }) => initDataType === 'ole'),
    );
    const running = this.runnedPluginsMap.get(guid);
    if (running?.isInitReceive && running.currentVariation === variation)
      this.sendAgain(running, 'init', { ...object, data });
    else this.run(guid, variation, data, object);
    return true;
  }
  stopWorked(): void {
    const staying: readonly number[] = [PluginType.System, PluginType.Background];
    // Works on a copy, because close changes the map and may start a parked plug-in, which is then
    // not visited. The running variation decides, not the first one.
    for (const { plugin, currentVariation, isConnector } of [...this.runnedPluginsMap.values()])
      if (!isConnector && !staying.includes(plugin.variations[currentVariation]!.type)) this.close(plugin.guid);
  }

  // Windows of plug-ins

  openWindow(guid: string, id: string, variation: unknown): void {
    const run = this.runnedPluginsMap.get(guid);
    if (!run) return;
    const ids = this.pluginsWindows.get(guid) ?? new Set<string>();
    const frameId = `${guid}_${id}`;
    // The set holds an id once, even if the window is opened again; the event is still sent each
    // time.
    this.pluginsWindows.set(guid, ids.add(frameId));
    this.api.sendEvent('kwe_onPluginWindowShow', frameId, variation, run.plugin);
  }
  closeWindow(guid: string, id: string): void {
    const frameId = `${guid}_${id}`;
    // delete tells whether the window was listed, so an unknown or already closed one causes no
    // event.
    if (this.pluginsWindows.get(guid)?.delete(frameId)) this.api.sendEvent('kwe_onPluginWindowClose', frameId);
  }
  closeAllWindows(guid: string): void {
    for (const frameId of this.pluginsWindows.get(guid) ?? []) this.api.sendEvent('kwe_onPluginWindowClose', frameId);
    this.pluginsWindows.delete(guid);
  }
  /** Without an id, the window of the plug-in's first page. */
  resizeWindow(guid: string, id: string, sizes: readonly unknown[]): void {
    const run = this.runnedPluginsMap.get(guid);
    const done = (): void => {};
    // The entries of sizes become separate arguments. Without an id and without a run, the call
    // ends in the error below.
    if (!id && run) this.api.sendEvent('kwe_onPluginResize', ...sizes, done, run.frameId);
    else if (this.pluginsWindows.get(guid)?.has(`${guid}_${id}`))
      this.api.sendEvent('kwe_onPluginWindowResize', `${guid}_${id}`, ...sizes, done);
    else throw new Error(`There is no window "${id}"`);
  }
  onPluginWindowDockChanged(type: number, guid: string, windowID: string, callback: () => void): void {
    const run = this.runnedPluginsMap.get(guid);
    if (!run) return;
    this.dockCallbacks.set(`${guid}_${windowID}`, callback);
    this.sendToPlugin(run, message(guid, 'onWindowEvent', { windowID, eventName: 'onDockedChanged', eventData: type }));
  }

  /** A button of a plug-in's window was pressed; -1 is the one that closes it. */
  buttonClick(id: number | string, guid?: string, windowId?: string): void {
    // Without a guid this is the plug-in started first among those that are not system ones, as
    // the map keeps the order of starting.
    const run = guid
      ? this.runnedPluginsMap.get(guid)
      : [...this.runnedPluginsMap.values()].find((one) => !one.isSystem && this.pluginsMap.has(one.plugin.guid));
    if (!run || !this.pluginsMap.has(run.plugin.guid)) return;
    const own = run.plugin.guid;
    // Any further press stops the countdown; another press of the closing button starts it anew.
    if (run.closeAttackTimer !== -1) clearTimeout(run.closeAttackTimer);
    run.closeAttackTimer = -1;
    if (Number(id) === -1 && windowId === undefined) {
      // Until currentInit is set the plug-in isn't asked, but closed right away.
      if (!run.currentInit) {
        this.close(own);
        return;
      }
      run.closeAttackTimer = setTimeout(() => {
        // Compares the record and not just the guid: a plug-in started again has a new record,
        // which an old timer must not close.
        if (this.runnedPluginsMap.get(own) === run) this.close(own);
      }, closeTime);
    }
    // The id goes as text: -1 without a window gives button "-1" alone, and 1 in window "w" adds
    // buttonWindowId "w". Connectors get the id unchanged in a message of another type.
    const pressed =
      windowId === undefined ? { button: String(id) } : { button: String(id), buttonWindowId: String(windowId) };
    if (run.isConnector) this.sendToPlugin(run, message(own, 'onWindowButton', { windowID: windowId, button: id }));
    else this.sendToPlugin(run, message(own, 'button', pressed));
  }

  // What plug-ins hear

  correctData(data: CPluginData): void {
    addEnvironment(data, this.api, this.language);
  }
  setPluginsOptions(options: Readonly<Record<string, unknown>>): void {
    this.options = options;
    this.onUpdateOptions();
  }
  getPluginOptions(guid: string): unknown {
    // The plug-in's own options win: all {a: 1, b: 2} and own {b: 3} give {a: 1, b: 3}. A missing
    // set adds nothing.
    return { ...(this.options['all'] as object | undefined), ...(this.options[guid] as object | undefined) };
  }

  private *framed(): Generator<PluginRun> {
    for (const run of this.runnedPluginsMap.values()) if (!run.isConnector && this.frameOf(run)) yield run;
  }
  onExternalMouseUp(): void {
    for (const run of this.framed()) this.sendAgain(run, 'onExternalMouseUp');
  }
  /** The same values that it was started with, for another reason. */
  sendAgain(run: PluginRun, type: string, values: Readonly<Record<string, unknown>> = {}): void {
    const { startData, plugin } = run;
    if (!startData) return;
    // startData is changed in place, so the type left by the last call must be replaced, and the
    // values given here stay in it for later calls.
    startData.setAttribute('type', type).setAttribute('guid', plugin.guid);
    for (const [name, value] of Object.entries(values)) startData.setAttribute(name, value);
    this.correctData(startData);
    this.sendToPlugin(run, startData);
  }
  onEnableMouseEvents(isEnabled: boolean): void {
    for (const run of this.framed()) {
      const data = message(run.plugin.guid, 'enableMouseEvent', { isEnabled });
      this.correctData(data);
      this.sendToPlugin(run, data);
    }
  }
  onThemeChanged(theme: unknown): void {
    // Kept for plug-ins that start later; run puts it into their startData.
    this.theme = theme;
    const runs = [...this.runnedPluginsMap.values()];
    for (const run of runs) if (!run.isConnector) this.sendAgain(run, 'onThemeChanged', { theme });
    // Connectors get the theme alone, where the others above get their whole start data again.
    for (const run of runs) if (run.isConnector) this.sendToPlugin(run, message(run.plugin.guid, 'onTheme', { theme }));
  }
  onUpdateOptions(): void {
    for (const run of this.runnedPluginsMap.values())
      if (!run.isConnector)
        this.sendToPlugin(
          run,
          message(run.plugin.guid, 'updateOptions', { options: this.getPluginOptions(run.plugin.guid) }),
        );
  }

  onPluginEvent(name: string, data?: unknown): void {
    this.onPluginEvent2(name, data);
  }
  /** Tells whoever listens; gives their ids. Who has only just started hears it later. */
  onPluginEvent2(
    eventName: string,
    eventData?: unknown,
    guids?: readonly string[] | null,
    isExclusive = false,
    isOnlyCheck = false,
    excludedGuids: readonly string[] = [],
  ): string[] {
    const told: string[] = [];
    for (const [guid, run] of this.runnedPluginsMap) {
      // No guids means no restriction. The plug-in in currentPluginEvent is left out, so it
      // doesn't hear of its own doing.
      if ((guids && !guids.includes(guid)) || excludedGuids.includes(guid) || guid === this.currentPluginEvent)
        continue;
      if (!run.plugin.variations[run.currentVariation]?.eventsMap[eventName]) continue;
      told.push(guid);
      // One that is not ready counts as told but doesn't end an exclusive event. With A starting
      // and B and C ready, all listening, A's is queued, B gets it, C doesn't, and the result is A
      // and B.
      if (!run.isInitReceive) {
        if (!isOnlyCheck) run.waitEvents.push({ n: eventName, d: eventData });
        continue;
      }
      if (!isOnlyCheck) this.sendToPlugin(run, message(guid, 'onEvent', { eventName, eventData }));
      if (isExclusive) break;
    }
    return told;
  }

  /** An item that a plug-in has added to a menu was chosen. */
  onMenuItem(guid: string, id: string, isToolbar: boolean): void {
    const run = this.runnedPluginsMap.get(guid);
    const eventName = isToolbar ? 'onToolbarMenuClick' : 'onContextMenuClick';
    // Goes straight to the plug-in named, without a look at its eventsMap.
    if (run) this.sendToPlugin(run, message(guid, 'onEvent', { eventName, eventData: id }));
  }

  onControlButton(guid: string, id: string, control: string): void {
    const run = this.runnedPluginsMap.get(guid);
    const eventData = { id, control };
    if (run) this.sendToPlugin(run, message(guid, 'onEvent', { eventName: 'onContentControlButtonClick', eventData }));
  }

  // The pointer

  checkRunnedFrameId(id: string): boolean {
    // Connectors have an empty frame id, which must not match an empty id asked for.
    return [...this.runnedPluginsMap.values()].some(({ frameId }) => frameId !== '' && frameId === id);
  }
  disablePointerEvents(): void {
    this.arePointerEventsOff = true;
    // Frames otherwise take the pointer's events for themselves, and the page around them would
    // miss a drag that passes over one.
    this.setPointerEvents('none');
  }
  enablePointerEvents(): void {
    if (!this.arePointerEventsOff) return;
    this.arePointerEventsOff = false;
    this.setPointerEvents('');
  }
  private setPointerEvents(value: string): void {
    const frames = [...this.runnedPluginsMap.values()].map(({ frameId }) => frameId).filter(Boolean);
    for (const windows of this.pluginsWindows.values()) frames.push(...windows);
    // An empty value removes the inline property, so the style sheets decide again. Ids without an
    // element are passed over.
    for (const id of frames) document.getElementById(id)?.style.setProperty('pointer-events', value);
  }

  // Plug-ins that work beside the document wherever it is opened

  addUsedBackgroundPlugins(guid: string): void {
    const { api } = this;
    const used = api.getUsedBackgroundPlugins(true);
    if (used.includes(guid)) return;
    // Hands over a new array instead of changing the one it was given; the guid then leaves the
    // stopped list.
    api.setUsedBackgroundPlugins([...used, guid]);
    const stopped = api.getStoppedBackgroundPlugins();
    if (stopped.includes(guid)) api.setStoppedBackgroundPlugins(stopped.filter((one) => one !== guid));
  }
  removeUsedBackgroundPlugins(guid: string): void {
    const { api } = this;
    const stopped = api.getStoppedBackgroundPlugins();
    if (stopped.includes(guid)) return;
    api.setStoppedBackgroundPlugins([...stopped, guid]);
    const used = api.getUsedBackgroundPlugins(true);
    if (used.includes(guid)) api.setUsedBackgroundPlugins(used.filter((one) => one !== guid));
  }

  getEncryption(): CPlugin | null {
    // Only the first variation counts, and ordinary plug-ins are searched before system ones.
    const isEncryption = ({ variations: [first] }: CPlugin): boolean =>
      first?.initDataType === 'desktop' && first.initData === 'encryption';
    return [...this.plugins, ...this.systemPlugins].find(isEncryption) ?? null;
  }
}
// Runs as the module loads, so the mixed-in methods are there before createPluginsManager can
// build an instance.
addMethods(CPluginsManager, groups);

/** The one manager of the page, which comes with the first plug-in. */
export function createPluginsManager(api: PluginEditor): CPluginsManager {
  // A later call gets the existing manager and its api is ignored; the listeners below are thus
  // not added twice.
  if (g_kwe_plugins instanceof CPluginsManager) return g_kwe_plugins;
  const manager = new CPluginsManager(api);
  setPluginHost(manager);
  addEventListener('message', (event) => manager.onMessage(event));
  api.kwe_registerCallback('kwe_onSelectionEnd', () => manager.onChangedSelectionData());
  api.kwe_registerCallback('kwe_onChangeRestrictions', (value: number) =>
    manager.onPluginEvent('onChangeRestrictions', value),
  );
  return manager;
}
Object.assign(Kwe, { createPluginsManager, CPlugin, PluginType });
