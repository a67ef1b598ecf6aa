/** How a plug-in runs: without a page, in a window, or in a panel at a side. */
export const PluginType = {
  System: 0,
  Background: 1,
  Window: 2,
  Panel: 3,
  Invisible: 4,
  PanelRight: 5,
  getType(word: unknown): number {
    return kinds[String(word).toLowerCase()] ?? PluginType.Window;
  },
} as const;

const kinds: Readonly<Record<string, number | undefined>> = {
  system: 0,
  background: 1,
  window: 2,
  panel: 3,
  invisible: 4,
  unvisible: 4,
  panelright: 5,
};

export interface PluginButton {
  readonly text: string;
  readonly primary?: boolean;
}

type Given = Readonly<Record<string, unknown>>;
const objectOf = (value: unknown): Given => (typeof value === 'object' && value !== null ? (value as Given) : {});
const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
const textsOf = (value: unknown): string[] => listOf(value).filter((one): one is string => typeof one === 'string');
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** The word of a variation without one: older plug-ins say it with flags. */
function wordOf({ type, isSystem, isVisual, isInsideMode }: Given): unknown {
  if (type !== undefined) return type;
  if (isSystem === true) return 'system';
  if (isVisual !== true) return 'invisible';
  return isInsideMode === true ? 'panel' : 'window';
}

/** The name by which plug-ins say that they fit an editor. */
export const editorNameOf = (api: { _editorNameById(): string; isPdfEditor?(): boolean }): string =>
  api.isPdfEditor?.() ? 'pdf' : api._editorNameById();

/** One way of running a plug-in. */
export class CPluginVariation {
  description = '';
  /** The page, from the plug-in's base address. */
  url = '';
  type: number = PluginType.Window;
  /** The editor's events that the plug-in hears. */
  eventsMap: Record<string, boolean> = {};
  EditorsSupport: string[] = [];
  /** What of the document the plug-in is handed at its start. */
  initDataType = 'none';
  initData = '';
  /** It also runs for people who only read. */
  isViewer = false;
  /** They also see it: its button and its windows. */
  isDisplayedInViewer = true;
  buttons: PluginButton[] = [];
  /** Width and height in pixels. */
  size: readonly [number, number] = [800, 600];
  isCanDocked = false;
  /** Nothing else can be done while its window is open. */
  isModal = false;
  /** The data are handed over again whenever the selection has changed. */
  initOnSelectionChanged = false;
  /** The addresses of its icon, from the plug-in's own. */
  icons: string | readonly unknown[] = [];

  deserialize(json: unknown): this {
    const given = objectOf(json);
    this.description = textOf(given['description']);
    this.url = textOf(given['url']);
    this.type = PluginType.getType(wordOf(given));
    this.eventsMap = Object.fromEntries(textsOf(given['events']).map((name) => [name, true]));
    const editors = given['EditorsSupport'];
    this.EditorsSupport = editors === undefined ? ['word', 'cell', 'slide'] : textsOf(editors);
    this.initDataType = textOf(given['initDataType']) || 'none';
    this.initData = textOf(given['initData']);
    this.isViewer = given['isViewer'] === true;
    this.isDisplayedInViewer = given['isDisplayedInViewer'] !== false;
    this.isCanDocked = given['isCanDocked'] === true;
    this.isModal = given['isModal'] === true;
    this.initOnSelectionChanged = given['initOnSelectionChanged'] === true;
    this.icons = textOf(given['icons']) || listOf(given['icons']);
    this.buttons = listOf(given['buttons']).map((button) => {
      const { text, primary } = objectOf(button);
      return { text: textOf(text), primary: primary === true };
    });
    const [width, height] = listOf(given['size']).map(Number);
    if (width && height && width > 0 && height > 0) this.size = [width, height];
    return this;
  }

  get isForReaders(): boolean {
    return this.isViewer && this.isDisplayedInViewer;
  }
  get_Visual(): boolean {
    return ([PluginType.Window, PluginType.Panel, PluginType.PanelRight] as number[]).includes(this.type);
  }
  get_InsideMode(): boolean {
    return this.type === PluginType.Panel || this.type === PluginType.PanelRight;
  }
  get_IsCanDocked(): boolean {
    return this.isCanDocked;
  }
}

/** A plug-in as its configuration file describes it. */
export class CPlugin {
  name = '';
  nameLocale: Readonly<Record<string, string>> = {};
  guid = '';
  /** Where its files lie. */
  baseUrl = '';
  version = '';
  /** It runs in the page of the host and has no frame here. */
  isConnector = false;
  /** The server trusts it as it trusts the editor: it may run modules of its own in the page. */
  isInterface = false;
  variations: CPluginVariation[] = [];

  deserialize(json: unknown): this {
    const given = objectOf(json);
    this.name = textOf(given['name']);
    this.nameLocale = Object.fromEntries(
      Object.entries(objectOf(given['nameLocale'])).filter((entry): entry is [string, string] => !!textOf(entry[1])),
    );
    this.guid = textOf(given['guid']);
    this.baseUrl = textOf(given['baseUrl']);
    this.version = textOf(given['version']);
    this.isConnector = given['isConnector'] === true;
    this.variations = listOf(given['variations']).map((one) => new CPluginVariation().deserialize(one));
    return this;
  }

  get_Name(language = 'en'): string {
    return this.nameLocale[language] ?? this.name;
  }

  /** A larger number is a newer version. */
  getIntVersion(): number {
    const [major = 0, minor = 0, patch = 0] = this.version.split('.').map((part) => Number.parseInt(part, 10) || 0);
    return (major * 1000 + minor) * 1000 + patch;
  }

  isBackground(): boolean {
    return this.variations[0]?.type === PluginType.Background;
  }
  isSystem(): boolean {
    return this.variations[0]?.type === PluginType.System;
  }
}
