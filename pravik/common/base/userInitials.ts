/** The first letters of a name's first and last word. */
export function getUserInitials(name: string): string {
  const words = name.trim().split(/\s+/);
  const ends = words.length > 1 ? [words[0]!, words.at(-1)!] : words;
  // By characters: half of a surrogate pair is no letter.
  return ends.map((word) => (Array.from(word)[0] ?? '').toLocaleUpperCase()).join('');
}
