/** After this pause the next letter begins a new word. */
const pauseMs = 1000;

/**
 * What letters typed in a row choose from a list: one letter, repeated, steps through the entries that begin with it; a
 * word stays on its entry as long as that still fits.
 */
export class TypeAhead {
  #text = '';
  #char = '';
  #isWord = false;
  #index: number | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  reset(): void {
    clearTimeout(this.#timer);
    this.#text = '';
    this.#char = '';
    this.#isWord = false;
    this.#index = undefined;
  }

  /** The chosen entry's index, or -1. `focused` is asked at the first letter of a word; `texts` are those of one entry. */
  type(
    letter: string,
    length: number,
    focused: () => number,
    texts: (index: number) => readonly (string | undefined)[],
  ): number {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.reset(), pauseMs);
    const typed = letter.toLowerCase();
    this.#char ||= typed;
    if (typed !== this.#char) this.#isWord = true;
    this.#text += typed;
    this.#index ??= focused();

    const wanted = this.#isWord ? this.#text : this.#char;
    const fits = (index: number): boolean => texts(index).some((text) => text?.toLowerCase().startsWith(wanted));
    const start = Math.max(this.#index, 0);
    const from = start < length && fits(start) ? (this.#isWord ? start : start + 1) : 0;
    const indexes = Array.from({ length }, (_, index) => index);
    const found = [...indexes.slice(from), ...indexes.slice(0, from)].find(fits) ?? -1;
    if (found >= 0) this.#index = found;
    return found;
  }
}
