/** A list to which the parts of the interface add themselves, before or after somebody shows it. */
export class Registry<Entry> {
  readonly #entries: Entry[] = [];
  readonly #followers: ((entry: Entry) => void)[] = [];

  add(...entries: Entry[]): void {
    for (const entry of entries) {
      this.#entries.push(entry);
      for (const show of this.#followers) show(entry);
    }
  }

  /** Is told of each entry, those that are there and those that come. */
  follow(show: (entry: Entry) => void): void {
    for (const entry of this.#entries) show(entry);
    this.#followers.push(show);
  }
}
