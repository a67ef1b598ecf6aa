/** Any function can listen: what it receives is between it and whoever triggers. */
export type Listener = (...args: never[]) => unknown;
export type Listeners = Readonly<Record<string, Listener | undefined>>;

interface Entry {
  readonly listener: Listener;
  readonly context: unknown;
  readonly once: boolean;
}

/**
 * An object that others listen to. Listeners run at once, in the order of registration; those added while an event runs
 * hear only the next one. A name can hold several events, parted by blanks. Listeners of "all" hear every event, its name
 * first.
 */
export class Events {
  readonly #entries = new Map<string, Entry[]>();
  readonly #heard = new Set<Events>();

  on(names: string, listener: Listener, context?: unknown): void;
  on(listeners: Listeners, context?: unknown): void;
  on(names: string | Listeners, second?: unknown, context?: unknown): void {
    this.#add(names, second, context, false);
  }

  once(names: string, listener: Listener, context?: unknown): void;
  once(listeners: Listeners, context?: unknown): void;
  once(names: string | Listeners, second?: unknown, context?: unknown): void {
    this.#add(names, second, context, true);
  }

  #add(names: string | Listeners, second: unknown, context: unknown, once: boolean): void {
    if (typeof names !== 'string') {
      for (const [name, listener] of Object.entries(names)) if (listener) this.#add(name, listener, second, once);
      return;
    }
    for (const name of names.split(/\s+/)) {
      const entry = { listener: second as Listener, context, once };
      this.#entries.set(name, [...(this.#entries.get(name) ?? []), entry]);
    }
  }

  /** Without arguments, everybody stops listening; an argument left out stands for any. */
  off(names?: string | null, listener?: Listener | null, context?: unknown): void;
  off(listeners: Listeners, context?: unknown): void;
  off(names?: string | Listeners | null, second?: unknown, context?: unknown): void {
    if (typeof names === 'object' && names !== null) {
      for (const [name, listener] of Object.entries(names)) if (listener) this.off(name, listener, second);
      return;
    }
    for (const name of names ? names.split(/\s+/) : [...this.#entries.keys()]) {
      const kept = (this.#entries.get(name) ?? []).filter(
        (entry) => (second && entry.listener !== second) || (context && entry.context !== context),
      );
      if (kept.length > 0) this.#entries.set(name, kept);
      else this.#entries.delete(name);
    }
  }

  trigger(name: string, ...args: unknown[]): void {
    this.#call(name, args);
    if (name !== 'all') this.#call('all', [name, ...args]);
  }

  #call(name: string, args: unknown[]): void {
    // The lists are replaced, never changed: this one stays as it was when the event began.
    for (const { listener, context, once } of this.#entries.get(name) ?? []) {
      if (once) this.off(name, listener, context);
      (listener as (...args: unknown[]) => unknown).apply(context ?? this, args);
    }
  }

  /** Listens to another object until `stopListening`. */
  listenTo(other: Events, names: string, listener: Listener): void {
    this.#heard.add(other);
    other.on(names, listener, this);
  }

  stopListening(other?: Events, names?: string, listener?: Listener): void {
    for (const heard of other ? [other] : [...this.#heard]) {
      heard.off(names, listener, this);
      if (!names && !listener) this.#heard.delete(heard);
    }
  }
}
