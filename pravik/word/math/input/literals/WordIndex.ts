/** Finds the longest of its words with which a text goes on, at a cost that doesn't depend on how many there are. */
export class WordIndex {
  /** By the first two symbols, the longest first. */
  private readonly words = new Map<string, Map<string | undefined, string[][]>>();

  constructor(words: Iterable<string> = []) {
    for (const word of words) this.add(word);
  }

  add(word: string): void {
    const symbols = [...word];
    const [first, second] = symbols;
    if (first === undefined) return;
    let group = this.words.get(first);
    if (!group) this.words.set(first, (group = new Map()));
    const list = group.get(second);
    if (!list) group.set(second, [symbols]);
    else {
      const place = list.findIndex((other) => other.length <= symbols.length);
      list.splice(place < 0 ? list.length : place, 0, symbols);
    }
  }

  /** Whether a word of several symbols begins so. */
  beginsWord(first: string): boolean {
    const group = this.words.get(first);
    return group !== undefined && (group.size > 1 || !group.has(undefined));
  }

  longest(symbols: readonly string[], from: number): string | undefined {
    const first = symbols[from];
    if (first === undefined) return undefined;
    const group = this.words.get(first);
    if (!group) return undefined;
    const second = symbols[from + 1];
    const list = second === undefined ? undefined : group.get(second);
    const word = list?.find((candidate) => candidate.every((symbol, i) => symbol === symbols[from + i]));
    return word ? word.join('') : group.has(undefined) ? first : undefined;
  }
}
