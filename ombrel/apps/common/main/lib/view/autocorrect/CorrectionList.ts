/** What of a list is the engine's, and how it hears of changes. */
export interface CorrectionSource {
  /** The entries that there are from the start: a text, and what replaces it if anything does. */
  defaults(): readonly (readonly [text: string, by: string])[];
  put(text: string, by: string): void;
  remove(text: string): void;
}

/** Where the person's changes are kept. */
export interface CorrectionStore {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
}

/** An entry of the list as people see it. */
export interface Correction {
  readonly text: string;
  readonly by: string;
  /** What the engine has for it; undefined for an entry of the person's own. */
  readonly defaultBy: string | undefined;
  /** The person does not want this default. */
  readonly isDisabled: boolean;
}

/** Lists without replacements keep words, the others pairs. */
type Stored = string | readonly [string, string];

const isPair = (entry: unknown): entry is [string, string] =>
  Array.isArray(entry) && entry.length === 2 && entry.every((part) => typeof part === 'string');

function readList(text: string | null): Stored[] {
  try {
    const list: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(list) ? list.filter((entry) => typeof entry === 'string' || isPair(entry)) : [];
  } catch {
    return [];
  }
}

const compare = ({ text: one }: Correction, { text: other }: Correction): number => {
  const [first, second] = [one.toLowerCase(), other.toLowerCase()];
  return first < second ? -1 : Number(first > second);
};

/** Entries that the engine has by default, and what a person has changed about them. */
export class CorrectionList {
  private readonly added: Map<string, string>;
  private readonly removed: Set<string>;
  private knownDefaults: ReadonlyMap<string, string> | null = null;

  constructor(
    private readonly source: CorrectionSource,
    private readonly store: CorrectionStore,
    private readonly keys: { readonly add: string; readonly rem: string },
    private readonly hasPairs = false,
  ) {
    this.added = new Map(
      readList(store.getItem(keys.add)).flatMap((entry) =>
        typeof entry === 'string' ? (hasPairs ? [] : [[entry, '']]) : hasPairs ? [entry] : [],
      ) as [string, string][],
    );
    this.removed = new Set(readList(store.getItem(keys.rem)).filter((entry) => typeof entry === 'string'));
  }

  /** Every editor that starts has such lists, and few people look at them. */
  private get defaults(): ReadonlyMap<string, string> {
    // Where a text stands twice among the defaults, the last one counts for the engine, too.
    this.knownDefaults ??= new Map(this.source.defaults());
    return this.knownDefaults;
  }

  /** Gives the engine all that was changed earlier. */
  apply(): void {
    for (const [text, by] of this.added) this.source.put(text, by);
    for (const text of this.removed) this.source.remove(text);
  }

  private save(): void {
    const added = this.hasPairs ? [...this.added] : [...this.added.keys()];
    this.store.setItem(this.keys.add, JSON.stringify(added));
    this.store.setItem(this.keys.rem, JSON.stringify([...this.removed]));
  }

  /** All entries in their order, whatever the letters' case. */
  get entries(): Correction[] {
    const own = [...this.added].filter(([text]) => !this.defaults.has(text));
    return [
      ...Array.from(this.defaults, ([text, defaultBy]) => ({
        text,
        by: this.added.get(text) ?? defaultBy,
        defaultBy,
        isDisabled: this.removed.has(text),
      })),
      ...own.map(([text, by]) => ({ text, by, defaultBy: undefined, isDisabled: false })),
    ].sort(compare);
  }

  /** Adds an entry, or gives one another replacement; with its own, a default is what it was. */
  put(text: string, by = ''): void {
    if (this.defaults.get(text) === by) this.added.delete(text);
    else this.added.set(text, by);
    this.removed.delete(text);
    this.save();
    this.source.put(text, by);
  }

  /** Takes a default out of use, or back into it as it is shown. An entry of the person's own goes. */
  toggle({ text, by, defaultBy, isDisabled }: Correction): void {
    if (defaultBy === undefined) this.added.delete(text);
    else if (isDisabled) this.removed.delete(text);
    else this.removed.add(text);
    this.save();
    if (isDisabled) this.source.put(text, by);
    else this.source.remove(text);
  }

  reset(): void {
    const changed = new Set([...this.added.keys(), ...this.removed]);
    this.added.clear();
    this.removed.clear();
    this.save();
    for (const text of changed) {
      const by = this.defaults.get(text);
      if (by === undefined) this.source.remove(text);
      else this.source.put(text, by);
    }
  }
}
