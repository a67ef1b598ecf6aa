import { SettingsStore } from './localStorage.ts';

/** The settings of an embedded viewer: without storage of its own, the embedder keeps them. */
export class EmbeddedSettingsStore extends SettingsStore {
  /** `just` sends this one value to the embedder at once. */
  override setItem(name: string, value: unknown, just = false): void {
    super.setItem(name, value);
    if (!this.storage && just) {
      this.gateway.internalMessage('localstorage', { cmd: 'set', keys: { [name]: String(value) } });
    }
  }

  override setBool(name: string, value: boolean, just = false): void {
    this.setItem(name, value ? 1 : 0, just);
  }

  override sync(): void {
    if (!this.storage) this.gateway.internalMessage('localstorage', { cmd: 'get', keys: this.getKeysFilter() });
  }

  override save(): void {
    if (!this.storage) {
      this.gateway.internalMessage('localstorage', { cmd: 'set', keys: Object.fromEntries(this.items) });
    }
  }
}

/** The store of the page's viewer. */
export const embeddedStorage = new EmbeddedSettingsStore(pageStorage());

/** The browser's storage, where the page has one: a sandboxed frame may not even ask. */
function pageStorage(): Storage | null {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
}
