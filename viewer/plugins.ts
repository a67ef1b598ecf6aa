import { createQueue } from '#pravik/common/base/queue.ts';
import { editorApi } from './editor-frame.ts';
import { emit, hostAddress } from './host.ts';
import { open } from './state.ts';

/** The plug-ins that a host wants beside its document. Where they may come from, the build says. */
export interface HostPlugins {
  readonly pluginsData: readonly string[];
  readonly autostart: readonly string[];
}

const textsOf = (value: unknown): string[] | null =>
  Array.isArray(value) && value.every((one) => typeof one === 'string') ? value : null;

export function hostPlugins(value: unknown): HostPlugins | undefined {
  if (value === undefined) return undefined;
  const { pluginsData, autostart = [] } = (value ?? {}) as { pluginsData?: unknown; autostart?: unknown };
  const [addresses, guids] = [textsOf(pluginsData), textsOf(autostart)];
  if (!addresses || !guids) throw new Error('plugins needs the addresses of configuration files');
  return { pluginsData: addresses, autostart: guids };
}

const messageTypes: readonly unknown[] = ['register', 'unregister', 'command', 'method', 'attachEvent', 'detachEvent'];

/** The engines that answer already, with the tools that each has heard of. */
const known = new WeakMap<object, Set<string>>();

/** What a tool says in a row is heard in that order. */
const turn = createQueue();

/** A tool of the host speaks to the open document; what it gets back comes as the event "plugin". */
export async function tellPlugin(message: unknown): Promise<void> {
  const api = open.doc && editorApi();
  if (!api?.kwe_pluginConnectorMessage) throw new Error('no document is open');
  const { type, guid } = (message ?? {}) as Record<string, unknown>;
  if (typeof guid !== 'string' || !guid || !messageTypes.includes(type))
    throw new Error('plugin needs a message with a guid and a type that it knows');
  const tools = known.get(api) ?? new Set();
  if (!known.has(api)) {
    known.set(api, tools);
    api.kwe_registerCallback?.('kwe_onPluginConnectorMessage', (data: object) => emit('plugin', data));
  }
  if (type === 'register') tools.add(guid);
  else if (!tools.has(guid)) throw new Error(`"${guid}" is to register with this document first`);
  await turn(async () => api.kwe_pluginConnectorMessage?.(message, hostAddress()));
}
