/** Letters by language code. */
export type LetterLists = Readonly<Record<string, readonly string[] | undefined>>;

/** The list of a language, or of its main language, or the English one; with the code that it has. */
export function lettersOf(lists: LetterLists, lang: string): [code: string, letters: readonly string[]] {
  const code = [lang, lang.split(/[-_]/)[0]!, 'en'].find((candidate) => Object.hasOwn(lists, candidate)) ?? 'en';
  return [code, lists[code] ?? []];
}

/**
 * Texts for a number of controls. One free letter begins every text of two letters, so that no text is the start of
 * another. Undefined when every letter is taken; the last controls get none when there are more than the letters allow.
 */
export function getLetters(
  alphabet: readonly string[],
  usedTitles: ReadonlySet<string>,
  countButtons: number,
): string[] | undefined {
  const free = alphabet.find((letter) => !usedTitles.has(letter));
  if (free === undefined) return undefined;
  const first = free + alphabet[0]!;
  const singles = alphabet.map((letter) => (letter === free ? first : letter));
  const doubles = alphabet.map((letter) => free + letter).filter((text) => text !== first);
  return [...singles, ...doubles].slice(0, Math.max(countButtons, alphabet.length));
}

/** The letter on the same key in another language's keyboard. */
export function letterOnKey(letter: string, from: readonly string[], to: readonly string[]): string {
  const place = from.indexOf(letter.toUpperCase());
  return (place < 0 ? undefined : to[place]) ?? letter;
}
