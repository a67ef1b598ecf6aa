// Texts repeat their words: a word that was shaped once in a font comes out the same the next time.

/** A grapheme of a word, and what of the word it stands for. */
export interface WordGrapheme {
  readonly grapheme: number;
  readonly width: number;
  readonly count: number;
  readonly isLigature: boolean;
  readonly direction: number;
  /** The character of the word that the grapheme begins at, or, right to left, ends at. */
  readonly index: number;
}

export type ShapedWord = readonly WordGrapheme[];

/** How many letters are kept, in all words: scripts without spaces have words as long as sentences. */
const mostLetters = 400_000;

type Words = Map<string, ShapedWord>;
/** By the name of the font, then by what else tells how words look. */
let words = new Map<string, Map<number, Words>>();
let letters = 0;

/** Changes when fonts arrive: what was shaped before may look different now. */
export let shapingGeneration = 0;

export function forgetShapedWords(): void {
  words = new Map();
  letters = 0;
  shapingGeneration++;
}

/** The words shaped in a font with the same style and features. Every word comes by here: no key is put together for it. */
export function shapedWordsOf(font: string, look: number): Words {
  let looks = words.get(font);
  if (!looks) {
    looks = new Map();
    words.set(font, looks);
  }
  let own = looks.get(look);
  if (!own) {
    own = new Map();
    looks.set(look, own);
  }
  return own;
}

export function keepShapedWord(own: Words, text: string, word: ShapedWord): void {
  letters += text.length;
  if (letters > mostLetters) {
    words = new Map();
    letters = 0;
    return;
  }
  own.set(text, word);
}
