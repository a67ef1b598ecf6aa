import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface Common {
    IrregularStack: typeof IrregularStack;
  }
}

type Comparison<T> = (first: T, second: T) => boolean;

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;
const isSame = (first: unknown, second: unknown): boolean =>
  isObject(first) && isObject(second) ? JSON.stringify(first) === JSON.stringify(second) : first === second;

/** A stack from whose middle things can be taken too. */
export class IrregularStack<T> {
  readonly #items: T[] = [];
  readonly #strongCompare: Comparison<T>;
  readonly #weakCompare: Comparison<T>;

  /** `strongCompare` finds what to take out, `weakCompare` what to look at. */
  constructor({
    strongCompare = isSame,
    weakCompare = isSame,
  }: Partial<Record<'strongCompare' | 'weakCompare', Comparison<T>>> = {}) {
    this.#strongCompare = strongCompare;
    this.#weakCompare = weakCompare;
  }

  push(item: T): void {
    this.#items.push(item);
  }

  /** Takes out the highest item that equals this one. */
  pop(item: T): T | undefined {
    const index = this.#items.findLastIndex((other) => this.#strongCompare(other, item));
    return index < 0 ? undefined : this.#items.splice(index, 1)[0];
  }

  /** The highest item that equals an object, or the item at an index from the bottom. */
  get(item: T | number): T | undefined {
    if (isObject(item)) return this.#items.findLast((other) => this.#weakCompare(other, item as T));
    return this.#items[Number(item)];
  }

  exist(item: T): boolean {
    return this.#items.some((other) => this.#strongCompare(other, item));
  }

  length(): number {
    return this.#items.length;
  }
}

Common.IrregularStack = IrregularStack;
