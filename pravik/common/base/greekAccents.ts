// Greek words have accents, but not in capitals, and often not where people are in a hurry.

const greekWord = /\p{Script=Greek}+/gu;

/**
 * Greek words as they are written in capitals: "Αθήνα" becomes "ΑΘΗΝΑ", but the "ή" that means "or" keeps its accent. Words
 * whose capitals are more letters stay as they are.
 */
export const greekCapitals = (text: string): string =>
  text.replace(greekWord, (word) => {
    const capitals = word.toLocaleUpperCase('el');
    return capitals.length === word.length ? capitals : word;
  });

const accented = /[άέήίόύώϊϋΐΰΆΈΉΊΌΎΏΪΫ\u1f00-\u1fff]/g;
export const withoutGreekAccents = (text: string): string =>
  text.replace(accented, (letter) => letter.normalize('NFD')[0]!);

/** Beside these, the same word with an accent is another one: "or" for "the", "where" for "that". */
const ownWords = /^\s*(?:η|που|πως)\s*$/i;

/**
 * Lets a search that ignores capitals find Greek words whose accents nobody typed, or which are sought in capitals: it changes
 * the letters of the text and of what is sought, which stay as many as they are. Who types an accent means it, but finds the
 * word in capitals, too.
 */
export function soughtAccents(sought: string): (text: string) => string {
  // Patterns have other signs between the letters, and other forms of these.
  const words = sought.replace(/\|[^)]*|[^\p{Script=Greek}\s]/gu, '');
  if (words && withoutGreekAccents(words) === words && !ownWords.test(words)) return withoutGreekAccents;
  const written = words.match(greekWord)?.map((word) => [greekCapitals(word), word] as const) ?? [];
  return (text) => written.reduce((all, [capitals, word]) => all.replaceAll(capitals, word), text);
}
