type Switches<Names> = { [Name in keyof Names]: boolean };

/** Switches of this person on this device. Those that nobody has changed follow their defaults. */
export class StoredSwitches<Names extends Switches<Names>> {
  private changes: Partial<Names>;

  constructor(
    private readonly storageKey: string,
    private readonly defaults: () => Names,
  ) {
    this.changes = this.readStored();
  }

  get switches(): Names {
    return { ...this.defaults(), ...this.changes };
  }

  /** Turns some of them on or off; the others stay. */
  change(changes: Partial<Names>): void {
    this.changes = { ...this.changes, ...this.changesIn(changes) };
    try {
      localStorage.setItem(this.storageKey, JSON.stringify(this.changes));
    } catch {
      // Some hosts give their frames no storage: then choices hold until the page is closed.
    }
  }

  private readStored(): Partial<Names> {
    try {
      return this.changesIn(JSON.parse(localStorage.getItem(this.storageKey) ?? '{}'));
    } catch {
      return {};
    }
  }

  private changesIn(given: unknown): Partial<Names> {
    const values = (typeof given === 'object' && given !== null ? given : {}) as Record<string, unknown>;
    const known = Object.keys(this.defaults()).filter((name) => typeof values[name] === 'boolean');
    return Object.fromEntries(known.map((name) => [name, values[name]])) as Partial<Names>;
  }
}
