// Who works with others finds at last what he has made, or knows why not.

/** What has become of each thing. */
export class Fates {
  /** Who has put it there, or has brought it back. */
  private readonly bringers = new Map<string, Set<string>>();
  /** Who has taken it away, and has not brought it back. */
  private readonly gone = new Map<string, Set<string>>();
  private readonly copied = new Set<string>();

  /** What is there when people begin. */
  constructor(things: readonly string[]) {
    for (const thing of things) this.bringers.set(thing, new Set());
  }
  note(who: string, step: string, before: readonly string[], after: readonly string[]): void {
    const [old, now] = [new Set(before), new Set(after)];
    for (const thing of old)
      if (!now.has(thing) && (step !== 'undo' || this.bringers.get(thing)?.has(who) !== false)) this.remove(who, thing);
    for (const thing of now) {
      if (old.has(thing)) continue;
      // What was copied from others may be here now, and still there.
      if (step === 'paste' && this.bringers.has(thing)) this.copied.add(thing);
      this.gone.get(thing)?.delete(who);
      this.bringers.set(thing, (this.bringers.get(thing) ?? new Set()).add(who));
    }
    if (after.length > now.size)
      for (const [at, thing] of after.entries()) if (after.indexOf(thing) !== at) this.copied.add(thing);
  }
  private remove(who: string, thing: string): void {
    this.gone.set(thing, (this.gone.get(thing) ?? new Set()).add(who));
  }
  /** Somebody has heard that something of his had to go. */
  excuse(before: readonly string[], after: readonly string[]): void {
    const now = new Set(after);
    for (const thing of before) if (!now.has(thing)) this.remove('', thing);
  }
  judge(all: readonly string[], isGone: (thing: string) => boolean = () => false): string | undefined {
    const there = new Set(all);
    const double = all.find((thing, at) => all.indexOf(thing) !== at && !this.copied.has(thing));
    if (double) return `twice: ${double}`;
    for (const thing of this.bringers.keys())
      if (!there.has(thing) && !this.gone.get(thing)?.size && !isGone(thing)) return `lost: ${thing}`;
    return undefined;
  }
}

/** Who has changed what is said of a thing, and to what. */
export class Changes<Person> {
  private readonly changed = new Map<string, { readonly by: Set<Person>; value: string | undefined; step: string }>();
  note(person: Person, step: string, before: ReadonlyMap<string, string>, after: ReadonlyMap<string, string>): void {
    for (const key of new Set([...before.keys(), ...after.keys()])) {
      const value = after.get(key);
      if (value === before.get(key)) continue;
      const known = this.changed.get(key) ?? { by: new Set(), value, step };
      known.by.add(person);
      this.changed.set(key, Object.assign(known, { value, step }));
    }
  }
  /** What only one has changed is as he has left it, unless he knows that a step had to give way. */
  judge(facts: ReadonlyMap<string, string>, isTold: (person: Person, key: string) => boolean): string | undefined {
    for (const [key, { by, value, step }] of this.changed) {
      const [[person], now] = [[...by] as [Person], facts.get(key)];
      if (by.size > 1 || isTold(person, key) || value === undefined || now === undefined || now === value) continue;
      return `${key.split(' ')[0]} after ${step}: ${key} is ${now} in place of ${value}`;
    }
    return undefined;
  }
}
