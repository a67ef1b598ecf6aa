import { Events } from './Events.ts';
import { uniqueId } from './uniqueId.ts';

export interface SetOptions {
  /** Changes without telling anybody. */
  silent?: boolean;
}

/** A record that tells when its fields change: "change:name" (model, value), then "change" (model). */
export class Model<A extends object = Record<string, unknown>> extends Events {
  readonly cid = uniqueId('c');
  attributes: A;
  #previous: A;
  #changed: Partial<A> = {};

  constructor(attributes: Partial<A> = {}) {
    super();
    this.attributes = { ...this.defaults(), ...attributes } as A;
    this.#previous = this.attributes;
  }

  /** What fields hold that nobody gave. */
  defaults(): Partial<A> {
    return {};
  }

  get id(): string | number | undefined {
    return (this.attributes as { id?: string | number }).id;
  }

  get<K extends keyof A>(name: K): A[K] {
    return this.attributes[name];
  }

  has(name: keyof A): boolean {
    return this.attributes[name] !== undefined && this.attributes[name] !== null;
  }

  set(values: Partial<A>, options?: SetOptions): void;
  set<K extends keyof A>(name: K, value: A[K], options?: SetOptions): void;
  set(first: Partial<A> | keyof A, second?: unknown, third?: SetOptions): void {
    const isRecord = typeof first === 'object';
    const values = (isRecord ? first : { [first]: second }) as Partial<A>;
    const options = isRecord ? (second as SetOptions | undefined) : third;
    const names = (Object.keys(values) as (keyof A)[]).filter((name) => values[name] !== this.attributes[name]);
    if (names.length === 0) return;
    this.#previous = this.attributes;
    this.#changed = Object.fromEntries(names.map((name) => [name, values[name]])) as Partial<A>;
    this.attributes = { ...this.attributes, ...this.#changed };
    if (options?.silent) return;
    for (const name of names) this.trigger(`change:${String(name)}`, this, this.attributes[name], options);
    this.trigger('change', this, options);
  }

  /** A field's value before the last change. */
  previous<K extends keyof A>(name: K): A[K] {
    return this.#previous[name];
  }

  /** The fields of the last change. */
  changedAttributes(): Partial<A> {
    return this.#changed;
  }

  toJSON(): A {
    return { ...this.attributes };
  }
}
