import { readUrl } from '../../base/readUrl.ts';

/** A button that a plug-in puts above a control. */
export interface PluginButton {
  readonly id: string;
  /** The address of its picture, beside the page of the plug-in. */
  readonly icons: string;
}

/** The buttons of a plug-in, by the ids of the controls that they are for. */
export interface PluginButtonsRecord {
  readonly guid: string;
  readonly baseUrl: string;
  readonly items: Readonly<Record<string, readonly PluginButton[]>>;
}

interface Registered {
  readonly guid: string;
  readonly id: string;
  readonly picture: HTMLImageElement | null;
}

/** Plug-ins know nothing of each other: their buttons may have the same ids. */
const keyOf = (guid: string, id: string): string => `${guid} ${id}`;

/** The buttons of plug-ins, with their pictures. */
export class PluginButtons {
  private readonly known = new Map<string, Registered>();

  constructor(private readonly onLoad: () => void) {}

  /** Gives the name by which frames know the button. */
  register({ id, icons }: PluginButton, guid: string, baseUrl: string): string {
    const key = keyOf(guid, id);
    if (!this.known.has(key)) this.known.set(key, { guid, id, picture: this.load(icons, baseUrl) });
    return key;
  }

  /** Only what lies beside the plug-in is fetched for it. */
  private load(address: string, baseUrl: string): HTMLImageElement | null {
    const href = readUrl(address, baseUrl)?.href;
    if (!href?.startsWith(baseUrl)) return null;
    const picture = new Image();
    picture.onload = this.onLoad;
    picture.src = href;
    return picture;
  }

  find(key: string): Registered | undefined {
    return this.known.get(key);
  }

  /** Gives the names of those that are gone. */
  removeOf(guid: string): string[] {
    const gone = [...this.known].filter(([, button]) => button.guid === guid).map(([key]) => key);
    for (const key of gone) this.known.delete(key);
    return gone;
  }
}
