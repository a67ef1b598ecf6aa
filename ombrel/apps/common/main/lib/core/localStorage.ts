import { Gateway, type GatewayChannel } from './Gateway.ts';
import { Common } from './namespaces.ts';

declare module './namespaces.ts' {
  interface Common {
    localStorage: SettingsStore;
  }
}

type PageStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;

/** What the embedder sends of the settings that it keeps. */
interface InternalCommand {
  type?: unknown;
  keys?: unknown;
  data?: { keys?: unknown };
}

/** The page's storage when it can be written; web views often switch it off. */
export function writableStorage(page: { readonly localStorage: PageStorage }): PageStorage | null {
  try {
    const { localStorage } = page;
    localStorage.setItem('test', '1');
    localStorage.removeItem('test');
    return localStorage;
  } catch {
    return null;
  }
}

/** The person's settings: in the browser's storage, or else in a map that the embedder fills and keeps. */
export class SettingsStore {
  #id = '';
  #keysFilter: string | undefined;
  protected items = new Map<string, string>();

  constructor(
    protected readonly storage: PageStorage | null,
    protected readonly gateway: GatewayChannel = Gateway,
  ) {
    gateway.on('internalcommand', (command: InternalCommand | undefined) => {
      if (command?.type !== 'localstorage') return;
      const keys = command.keys ?? command.data?.keys ?? {};
      this.items = new Map(Object.entries(keys).map(([key, value]) => [key, String(value)]));
    });
  }

  /** Tells this application's keys of shared settings from those of others. */
  setId(id: string): void {
    this.#id = id;
  }

  getId(): string {
    return this.#id;
  }

  /** The prefixes of this editor's keys, parted by commas; its own comes first. */
  setKeysFilter(filter: string): void {
    this.#keysFilter = filter;
  }

  getKeysFilter(): string | undefined {
    return this.#keysFilter;
  }

  /** The prefix of this editor's own keys. */
  getPrefix(): string {
    return this.#keysFilter?.split(',')[0] ?? '';
  }

  getItem(name: string): string | null {
    return this.storage ? this.storage.getItem(name) : (this.items.get(name) ?? null);
  }

  setItem(name: string, value: unknown): void {
    if (!this.storage) {
      this.items.set(name, String(value));
      return;
    }
    try {
      this.storage.setItem(name, String(value));
    } catch {
      // The storage is full. A lost setting is no reason to disturb the work on a document.
    }
  }

  removeItem(name: string): void {
    if (this.storage) this.storage.removeItem(name);
    else this.items.delete(name);
  }

  itemExists(name: string): boolean {
    return this.getItem(name) !== null;
  }

  getItemAsInt(name: string, def = 0): number {
    const value = this.getItem(name);
    return value === null ? def : Number.parseInt(value, 10);
  }

  getBool(name: string, def = false): boolean {
    const value = this.getItem(name);
    return value === null ? def : Number.parseInt(value, 10) !== 0;
  }

  setBool(name: string, value: boolean): void {
    this.setItem(name, value ? 1 : 0);
  }

  /** The browser keeps what is written at once: only stores that share their settings have more to do. */
  sync(): void {}
  save(): void {}
}

export const localStorage = new SettingsStore(writableStorage(globalThis));
Common.localStorage = localStorage;
