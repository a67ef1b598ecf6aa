import { Events } from './Events.ts';
import { Model, type SetOptions } from './Model.ts';

export interface AddOptions extends SetOptions {
  /** The place of the first new item; the end without it. */
  at?: number;
}

export interface CollectionOptions<A extends object, M extends Model<A>> {
  model?: new (attributes: Partial<A>) => M;
  /** Keeps the list in this order. */
  comparator?: (first: M, second: M) => number;
}

/**
 * A list of models that tells when it changes: "add" and "remove" (model, collection, { index }), "reset" (collection)
 * and "sort" (collection). The events of its models are heard here too.
 */
export class Collection<A extends object, M extends Model<A> = Model<A>> extends Events {
  models: M[] = [];
  readonly #options: CollectionOptions<A, M>;

  constructor(items: readonly (M | Partial<A>)[] = [], options: CollectionOptions<A, M> = {}) {
    super();
    this.#options = options;
    this.reset(items, { silent: true });
  }

  get length(): number {
    return this.models.length;
  }

  [Symbol.iterator](): Iterator<M> {
    return this.models[Symbol.iterator]();
  }

  at(index: number): M | undefined {
    return this.models.at(index);
  }

  /** The model of this id or client id. */
  get(id: string | number): M | undefined {
    return this.models.find((model) => model.id === id || model.cid === id);
  }

  indexOf(model: M): number {
    return this.models.indexOf(model);
  }

  add(items: M | Partial<A> | readonly (M | Partial<A>)[], options: AddOptions = {}): void {
    const added = this.#adopt(Array.isArray(items) ? items : [items as M | Partial<A>]);
    this.models.splice(options.at ?? this.models.length, 0, ...added);
    if (this.#options.comparator) this.models.sort(this.#options.comparator);
    if (options.silent) return;
    for (const model of added) this.trigger('add', model, this, { ...options, index: this.indexOf(model) });
  }

  #adopt(items: readonly (M | Partial<A>)[]): M[] {
    // Without a class of their own, the models are plain ones: M is then Model itself.
    const make =
      this.#options.model ?? (Model as new (attributes: Partial<A>) => Model<A> as new (attributes: Partial<A>) => M);
    const models = items.map((item) => (item instanceof Model ? item : new make(item)));
    const fresh = models.filter((model) => !this.models.includes(model));
    for (const model of fresh) this.listenTo(model, 'all', this.trigger);
    return fresh;
  }

  remove(items: M | readonly M[], options: SetOptions = {}): void {
    for (const model of items instanceof Model ? [items] : [...items]) {
      const index = this.indexOf(model);
      if (index < 0) continue;
      this.models.splice(index, 1);
      this.stopListening(model);
      if (!options.silent) this.trigger('remove', model, this, { ...options, index });
    }
  }

  /** Replaces everything; only "reset" tells of it. */
  reset(items: readonly (M | Partial<A>)[] = [], options: SetOptions = {}): void {
    for (const model of this.models) this.stopListening(model);
    this.models = [];
    this.models = this.#adopt(items);
    if (this.#options.comparator) this.models.sort(this.#options.comparator);
    if (!options.silent) this.trigger('reset', this, options);
  }

  sort(comparator: CollectionOptions<A, M>['comparator'] = this.#options.comparator): void {
    this.models.sort(comparator);
    this.trigger('sort', this);
  }

  /** The models whose fields hold these values. */
  where(values: Partial<A>): M[] {
    const names = Object.keys(values) as (keyof A)[];
    return this.models.filter((model) => names.every((name) => model.get(name) === values[name]));
  }

  findWhere(values: Partial<A>): M | undefined {
    return this.where(values)[0];
  }

  toJSON(): A[] {
    return this.models.map((model) => model.toJSON());
  }
}
