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

/** The engines that answer already. */
const heard = new WeakSet<object>();

/** A tool of the host speaks to the open document; what it gets back comes as the event "plugin". */
export async function tellPlugin(message: unknown): Promise<void> {
  const api = open.doc && editorApi();
  if (!api?.kwe_pluginConnectorMessage) throw new Error('no document is open');
  if (!heard.has(api)) {
    heard.add(api);
    api.kwe_registerCallback?.('kwe_onPluginConnectorMessage', (data: object) => emit('plugin', data));
  }
  await api.kwe_pluginConnectorMessage(message, hostAddress());
}
