interface Numbered {
  getIndexNumber(): number | undefined;
  setIndexNumber(index: number): void;
}

/** Objects by a number, counted from 1 on, which they keep. Cells name their formulas so. */
export class IndexedTable<T extends Numbered> {
  private readonly items: T[] = [];

  add(item: T): T {
    const index = item.getIndexNumber();
    if (index === undefined || this.items[index - 1] !== item) item.setIndexNumber(this.items.push(item));
    return item;
  }

  get(index: number): T | undefined {
    // Most cells have no formula: to look for an item before the first one takes far longer.
    return index > 0 ? this.items[index - 1] : undefined;
  }

  get count(): number {
    return this.items.length;
  }
}
