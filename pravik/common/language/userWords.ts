const storageKey = 'kwe-user-dictionary';

/** Some hosts give their frames no storage: then words hold until the page is closed. */
function readStored(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? '[]');
    return Array.isArray(stored) ? stored.filter((word) => typeof word === 'string') : [];
  } catch {
    return [];
  }
}

/** The words that this person has added to the dictionaries, on this device. */
export class UserWords {
  private words: Set<string> | null = null;

  has(word: string): boolean {
    this.words ??= new Set(readStored());
    return this.words.has(word);
  }

  add(word: string): void {
    // Another editor of this person may have added some since.
    this.words = new Set([...readStored(), ...(this.words ?? []), word]);
    try {
      localStorage.setItem(storageKey, JSON.stringify([...this.words]));
    } catch {
      // As above.
    }
  }
}
