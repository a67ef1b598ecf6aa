/*
 * Carries messages between the editor and its plug-ins, which live either in frames or, as
 * connectors, in the page of the host. Outgoing data ends in `sendMessageToFrame`, which posts it
 * to a frame or raises an event for the host. Incoming data passes `onMessage`, which ties it to a
 * running plug-in and, for frames, to the window that sent it; `handleRequest` then queues, closes
 * or answers. Connectors enter through `externalConnectorMessage`, which first compares the
 * sender's origin with the registered one. A plug-in gets events only after its "ready" has been
 * answered with "init".
 */
import { methodsOf } from '../base/methods.ts';
import { CPluginData, message } from './CPluginData.ts';
import type { CPluginsManager } from './CPluginsManager.ts';
import type { PluginRun } from './runs.ts';

/** A message from outside as far as its sender matters. */
export interface ReceivedMessage {
  readonly data: unknown;
  readonly origin: string;
  readonly source: unknown;
}

type Given = Readonly<Record<string, unknown>>;

/** The frames of plug-ins of the editor's own address have an origin that nobody can name. */
const opaque = 'null';

export const pluginMessages = methodsOf<CPluginsManager>()({
  // To plug-ins

  frameOf(run: PluginRun): HTMLIFrameElement | null {
    return run.frameId ? (document.getElementById(run.frameId) as HTMLIFrameElement | null) : null;
  },
  originOf(baseUrl: string): string {
    // A relative or empty base is resolved against the page, so a plug-in served beside the editor
    // yields the editor's own origin.
    return new URL(baseUrl || '.', location.href).origin;
  },
  sendToPlugin(run: PluginRun, data: CPluginData, frameId = run.frameId): void {
    if (run.isConnector) this.sendMessageToFrame('', data);
    else this.sendMessageToFrame(frameId, data, run.plugin.baseUrl);
  },
  /** An empty id leads to the page of the host. */
  sendMessageToFrame(frameId: string, data: CPluginData, baseUrl = ''): void {
    if (!frameId) {
      this.api.sendEvent('kwe_onPluginConnectorMessage', data.toObject());
      return;
    }
    const origin = this.originOf(baseUrl);
    const frame = document.getElementById(frameId) as HTMLIFrameElement | null;
    // A frame of the editor's own origin is sandboxed without that origin, and no target can name
    // an opaque one: with `origin` here the browser would drop the message. A frame that is gone
    // gets nothing.
    frame?.contentWindow?.postMessage(data.serialize(), origin === location.origin ? '*' : origin);
  },
  sentMethodResultAsEvent(guid: string): void {
    const run = this.runnedPluginsMap.get(guid);
    if (run) this.sendToPlugin(run, message(guid, 'onMethodReturn'));
  },

  // From plug-ins

  /** A message counts when it comes from the plug-in's page, and from the window that shows it. */
  checkOrigin(guid: string, { origin, source }: Pick<ReceivedMessage, 'origin' | 'source'>): boolean {
    const run = this.runnedPluginsMap.get(guid);
    // Connectors speak through the host and not through a window, so no window message can count
    // as theirs.
    if (!run || run.isConnector || source === null) return false;
    const own = this.originOf(run.plugin.baseUrl);
    // With the editor and the plug-in both on one origin, the sandboxed frame reports "null"; a
    // plug-in from elsewhere has to report its own origin.
    const isExpected = origin === own || (own === location.origin && origin === opaque);
    return isExpected && this.frameIdOf(run, source) !== undefined;
  },
  /** Which of the plug-in's frames a window belongs to. */
  frameIdOf(run: PluginRun, source: unknown): string | undefined {
    return [run.frameId, ...(this.pluginsWindows.get(run.plugin.guid) ?? [])].find((id) => {
      const frame = document.getElementById(id) as HTMLIFrameElement | null;
      return frame?.contentWindow === source;
    });
  },

  // Takes window messages, whose data is a serialized string, and with `isObj` the plain objects
  // of connectors. What fits no running plug-in is dropped without an answer.
  onMessage(event: ReceivedMessage | Given, _channel?: unknown, isObj = false): void {
    if (!isObj && typeof event['data'] !== 'string') return;
    const data = isObj ? new CPluginData().wrap(event) : new CPluginData().deserialize(String(event['data']));
    const guid = data.getAttribute('guid');
    const run = typeof guid === 'string' ? this.runnedPluginsMap.get(guid) : undefined;
    // The way a message came must suit the kind of plug-in: a frame can't speak for a connector,
    // nor a connector for a frame.
    if (!run || isObj !== run.isConnector) return;
    if (!isObj && !this.checkOrigin(run.plugin.guid, event as ReceivedMessage)) return;
    this.handleRequest(run, data, isObj ? '' : this.frameIdOf(run, event['source']));
  },

  handleRequest(run: PluginRun, data: CPluginData, frameId = run.frameId): void {
    const { guid } = run.plugin;
    // The id of a window's frame is the guid, one separator and the window's id: with guid "g1",
    // "g1_w2" gives "w2". Null stands for the first page.
    const windowId = frameId === run.frameId ? null : frameId.slice(guid.length + 1);
    const value = data.getAttribute('data');
    const has = (name: string): boolean => data.getAttribute(name) === true;
    switch (data.getAttribute('type')) {
      case 'ready':
        if (windowId === null) this.onPluginReady(run);
        else this.onWindowReady(run, frameId, windowId);
        break;
      case 'command': {
        // Recalculation is on unless it is turned off with false itself, while the flags read by
        // `has` are off unless they are true.
        const isRecalculate = data.getAttribute('recalculate') !== false;
        if (typeof value === 'string')
          this.callCommand(guid, value, has('close'), has('interface'), isRecalculate, false, frameId);
        // The command is queued before its frame closes; its task carries `closed`, so
        // `shiftCommand` sends no answer.
        if (has('close')) this.closeFrame(guid, windowId);
        break;
      }
      case 'method': {
        const args = data.getAttribute('args');
        this.callMethod(guid, String(data.getAttribute('name')), Array.isArray(args) ? args : [], frameId);
        break;
      }
      case 'docked': {
        const key = `${guid}_${String(data.getAttribute('windowID'))}`;
        // The callback is forgotten once called, so a second "docked" for the same window does
        // nothing.
        this.dockCallbacks.get(key)?.();
        this.dockCallbacks.delete(key);
        break;
      }
      case 'close':
        this.closeFrame(guid, windowId);
        break;
      default:
    }
  },
  /** A window goes alone; with the first page, the whole plug-in. */
  closeFrame(guid: string, windowId: string | null): void {
    if (windowId === null) this.close(guid);
    else this.closeWindow(guid, windowId);
  },

  /** The plug-in hears what it was started with, and then what has happened since. */
  onPluginReady(run: PluginRun): void {
    // A repeated "ready" changes nothing, and a run without start data isn't answered.
    if (run.isInitReceive || !run.startData) return;
    run.currentInit = true;
    this.sendAgain(run, 'init', this.documentData(run));
    run.isInitReceive = true;
    this.api.onPluginListens?.(run.plugin.guid, Object.keys(run.plugin.variations[run.currentVariation]!.eventsMap));
    // `splice(0)` empties the list as it hands it over, so each waiting event goes out once, in
    // its order and after "init".
    for (const { n: eventName, d: eventData } of run.waitEvents.splice(0))
      this.sendToPlugin(run, message(run.plugin.guid, 'onEvent', { eventName, eventData }));
  },

  /** A window hears where it runs; what happens in the editor, only the first page does. */
  onWindowReady(run: PluginRun, frameId: string, windowID: string): void {
    const { guid } = run.plugin;
    const data = message(guid, 'init', {
      windowID,
      options: this.getPluginOptions(guid),
      theme: run.startData?.getAttribute('theme'),
    });
    this.correctData(data);
    this.sendToPlugin(run, data, frameId);
  },
  /** What a plug-in wants to know of the selection. */
  documentData({ plugin, currentVariation, startData }: PluginRun): Given {
    // Other variations get an empty object, which adds no `data`; an editor that can't give a
    // selection leaves an empty text.
    const isWanted = plugin.variations[currentVariation]!.initDataType === 'text';
    return isWanted && startData ? { data: this.api.pluginMethod_GetSelectedText?.() ?? '' } : {};
  },
  onChangedSelectionData(): void {
    for (const run of this.runnedPluginsMap.values())
      if (run.isInitReceive && run.plugin.variations[run.currentVariation]!.initOnSelectionChanged)
        this.sendAgain(run, 'init', this.documentData(run));
  },

  /** The host of the page runs tools of its own beside the document. Each speaks for itself alone. */
  externalConnectorMessage(request: unknown, origin = ''): void {
    // What isn't an object becomes an empty one and ends at the check of the guid.
    const given = (typeof request === 'object' && request !== null ? request : {}) as Given;
    const { type, guid, name } = given;
    if (typeof guid !== 'string' || !guid) return;
    const known = this.pluginsMap.get(guid);
    // For a connector `baseUrl` holds the origin that registered it. Another origin can't use its
    // guid, not even to register again, and the guid of a plug-in with frames is refused.
    if (known && (!known.isConnector || known.baseUrl !== origin)) return;
    const events = known?.variations[0]?.eventsMap;
    switch (type) {
      case 'register':
        // Registering again starts afresh: the former connector goes before the new one is loaded
        // and run.
        this.unregister(guid);
        this.loadExtensionPlugins(
          [
            {
              name: 'connector',
              guid,
              baseUrl: origin,
              isConnector: true,
              variations: [
                { isViewer: true, EditorsSupport: ['word', 'cell', 'slide', 'pdf'], type: 'system', buttons: [] },
              ],
            },
          ],
          false,
          true,
        );
        this.run(guid, 0, '');
        break;
      case 'unregister':
        this.unregister(guid);
        break;
      case 'attachEvent':
        if (!events || typeof name !== 'string') return;
        events[name] = true;
        // `onPluginReady` names only the events known at that time, so the editor is told of a
        // later one here.
        this.api.onPluginListens?.(guid, [name]);
        break;
      case 'detachEvent':
        if (events && typeof name === 'string') delete events[name];
        break;
      case 'command':
      case 'method':
        this.onMessage(given, undefined, true);
        break;
      default:
    }
  },
});
