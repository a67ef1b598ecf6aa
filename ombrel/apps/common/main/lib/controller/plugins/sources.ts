import { CPlugin } from '#pravik/common/plugins/CPlugin.ts';

/** Where plug-ins come from: the list of the server, and what the host says. */
export interface PluginSettings {
  /** The addresses of their configuration files. */
  readonly pluginsData?: readonly string[];
  /** Those that start with the document, by their guids. */
  readonly autostart?: string | readonly string[];
  /** The same under an older name. */
  readonly autoStartGuid?: string | readonly string[];
  /** The same for plug-ins that run in the page itself. Only the server can name them. */
  readonly UIpluginsData?: readonly string[];
  readonly options?: Readonly<Record<string, unknown>>;
}

export interface PluginSource {
  readonly settings: PluginSettings;
  readonly plugins: readonly CPlugin[];
}

const fileName = 'config.json';
/** Where all pages lie, from an editor's page. Addresses of plug-ins count from there. */
const pagesFolder = '../../../../';

async function fetchPlugin(address: string): Promise<CPlugin> {
  const { href } = new URL(address, new URL(pagesFolder, location.href));
  const response = await fetch(href);
  if (!response.ok) throw new Error(address);
  const end = href.lastIndexOf(fileName);
  const plugin = new CPlugin().deserialize(await response.json());
  plugin.baseUrl = end < 0 ? '' : href.slice(0, end);
  plugin.guid ||= href;
  return plugin;
}

/** Those that can be had, in the order of their addresses. */
export async function getPlugins(
  addresses: readonly string[] | undefined,
  fetchOne: (address: string) => Promise<CPlugin> = fetchPlugin,
): Promise<CPlugin[]> {
  const results = await Promise.allSettled((addresses ?? []).map(fetchOne));
  return results.flatMap((result, index) => {
    if (result.status === 'fulfilled') return [result.value];
    console.warn(`A plug-in could not be loaded: ${addresses![index]}`, result.reason);
    return [];
  });
}

export async function loadSource(settings: PluginSettings | null | undefined): Promise<PluginSource | null> {
  if (!settings) return null;
  const { pluginsData } = settings;
  return { settings, plugins: await getPlugins(Array.isArray(pluginsData) ? pluginsData : []) };
}

/** The server's own list; nothing where it has none. */
export async function loadServerSettings(): Promise<PluginSettings | null> {
  try {
    const response = await fetch(`${pagesFolder}plugins.json`);
    return response.ok ? ((await response.json()) as PluginSettings) : null;
  } catch {
    return null;
  }
}

/** The plug-ins that work on the interface itself. */
export async function getAppCustomPlugins(server: PluginSettings | null): Promise<CPlugin[]> {
  const addresses = server?.UIpluginsData;
  const plugins = await getPlugins(Array.isArray(addresses) ? addresses : []);
  for (const plugin of plugins) plugin.isInterface = true;
  return plugins;
}

/** The plug-ins of all sources, each once, and those that start by themselves. */
export function mergeSources(sources: readonly (PluginSource | null)[]): { plugins: CPlugin[]; autostart: string[] } {
  const there = sources.filter((source) => source !== null);
  if (there.some(({ settings }) => settings.autoStartGuid !== undefined))
    console.warn(
      'Obsolete: The autoStartGuid parameter is deprecated. Please check the documentation for new plugin connection configuration.',
    );
  const known = new Map<string, CPlugin>();
  for (const plugin of there.flatMap(({ plugins }) => plugins))
    if (plugin.guid && !known.has(plugin.guid)) known.set(plugin.guid, plugin);
  const started = there.flatMap(({ settings }) => settings.autostart ?? settings.autoStartGuid ?? []).flat();
  const autostart = started.filter((guid) => typeof guid === 'string');
  for (const guid of autostart) if (!known.has(guid)) console.warn(`No plug-in to start has the guid ${guid}`);
  return { plugins: [...known.values()], autostart };
}

const versionForm = /^(\d+)(?:\D(\d+)(?:\D(\d+))?)?$/;

/** Whether a plug-in that was made for this version of the editor, or for a later one, runs here. */
export function checkPluginVersion(apiVersion: string | undefined, pluginVersion: unknown): boolean {
  if (!apiVersion || apiVersion === 'develop' || typeof pluginVersion !== 'string' || !pluginVersion) return true;
  const [own, needed] = [versionForm.exec(apiVersion), versionForm.exec(pluginVersion)];
  if (!own || !needed) return true;
  for (let part = 1; part <= 3; part++) {
    const difference = Number(needed[part] ?? 0) - Number(own[part] ?? 0);
    if (difference !== 0) return difference < 0;
  }
  return true;
}
