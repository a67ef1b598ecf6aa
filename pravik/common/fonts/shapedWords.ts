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

const mostWords = 50_000;

let words = new Map<string, Map<string, ShapedWord>>();
let count = 0;

/** Changes when fonts arrive: what was shaped before may look different now. */
export let shapingGeneration = 0;

export function forgetShapedWords(): void {
  words = new Map();
  count = 0;
  shapingGeneration++;
}

/** The words shaped in a font with the same features. */
export function shapedWordsOf(font: string): Map<string, ShapedWord> {
  let own = words.get(font);
  if (!own) {
    own = new Map();
    words.set(font, own);
  }
  return own;
}

export function keepShapedWord(own: Map<string, ShapedWord>, text: string, word: ShapedWord): void {
  if (++count > mostWords) {
    words = new Map();
    count = 0;
    return;
  }
  own.set(text, word);
}
