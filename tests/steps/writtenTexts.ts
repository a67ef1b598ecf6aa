/** How often each text is there. */
export type Counts = ReadonlyMap<string, number>;

/** What people write and nobody removes is there in the end, unless they have heard that it had to give way. */
export class WrittenTexts {
  private readonly authors = new Map<string, string>();
  private readonly removedBy = new Map<string, Set<string>>();
  /** What somebody has replaced: who removes a text removes that, too. */
  private readonly under = new Map<string, readonly string[]>();
  private readonly heard = new Set<string>();
  /** What people have brought back by taking something back. */
  private readonly returned = new Map<string, Set<string>>();

  private removersOf(text: string): Set<string> {
    const names = this.removedBy.get(text) ?? new Set();
    this.removedBy.set(text, names);
    return names;
  }
  private withUnder(text: string): ReadonlySet<string> {
    const all = new Set([text]);
    for (const one of all) for (const other of this.under.get(one) ?? []) all.add(other);
    return all;
  }

  /** Somebody has done something. Who opens a document again has another name, and is the same author. */
  note(before: Counts, after: Counts, name: string, author = name, isUndo = false): void {
    const fewer = (some: Counts, others: Counts): string[] =>
      [...some].flatMap(([text, count]) => ((others.get(text) ?? 0) < count ? text : []));
    const [gone, come] = [fewer(before, after), fewer(after, before)];
    for (const [text, count] of after) {
      const isCopied = count > 1 && count > (before.get(text) ?? 0);
      if (this.authors.has(text) && !isCopied) continue;
      if (!this.authors.has(text)) this.authors.set(text, author);
      this.under.set(text, [...(this.under.get(text) ?? []), ...gone]);
    }
    // Nobody takes back what others have done.
    const removed = gone.filter((text) => !isUndo || this.authors.get(text) === author);
    for (const text of removed) for (const one of this.withUnder(text)) this.removersOf(one).add(`${name} ${text}`);
    for (const text of come) for (const one of this.withUnder(text)) this.removersOf(one).delete(`${name} ${text}`);
    if (isUndo) this.returned.set(author, new Set([...(this.returned.get(author) ?? []), ...come]));
  }

  /** Somebody hears that something had to give way: what is gone then is no loss. He may have written more than his new page shows. */
  hear(after: Counts, author: string): void {
    const own = [...this.authors].flatMap(([text, one]) => (one === author ? text : []));
    for (const text of [...own, ...(this.returned.get(author) ?? [])]) if (!after.has(text)) this.heard.add(text);
  }

  lost(isThere: (text: string) => boolean): string | undefined {
    return [...this.authors.keys()].find(
      (text) => !isThere(text) && !this.removedBy.get(text)?.size && !this.heard.has(text),
    );
  }
}
