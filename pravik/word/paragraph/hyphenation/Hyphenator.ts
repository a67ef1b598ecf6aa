import { g_oLcidIdToNameMap } from '../../../common/numbers/cultureTable.ts';
import { patternsOf } from './patterns.ts';

const division = '\u00ad';
/** Shorter words are not divided. */
const shortest = 5;

type Divide = (word: string) => string;

/**
 * Knows where words may be divided. Patterns are loaded when a text of their language asks for them; until then its words
 * stay whole.
 */
class Hyphenator {
  private readonly languages = new Map<number, Divide | null>();
  private readonly waiting = new Set<() => void>();
  private loading = 0;

  /** The offsets behind which a word may end its line. `whenKnown` is called once if that is found out later. */
  getDivisions(word: string, language: number, whenKnown: () => void): readonly number[] {
    if (word.length < shortest) return [];
    let divide = this.languages.get(language);
    if (divide === undefined) {
      divide = null;
      this.languages.set(language, null);
      void this.load(language);
    }
    if (!divide) {
      if (this.loading > 0) this.waiting.add(whenKnown);
      return [];
    }
    const offsets: number[] = [];
    let offset = 0;
    for (const letter of divide(word))
      if (letter === division) offsets.push(offset);
      else offset += letter.length;
    return offsets;
  }

  private async load(language: number): Promise<void> {
    const load = patternsOf(g_oLcidIdToNameMap[language] ?? '');
    if (!load) return;
    this.loading++;
    try {
      const [{ default: createHyphenator }, { default: patterns }] = await Promise.all([import('hyphen'), load()]);
      const options = { async: false, hyphenChar: division, minWordLength: shortest } as const;
      if (patterns) this.languages.set(language, createHyphenator(patterns, options));
    } catch (error) {
      // The text can be read without them, as where there is no network.
      console.warn('words stay whole:', error);
    }
    this.loading--;
    if (this.loading > 0) return;
    const callbacks = [...this.waiting];
    this.waiting.clear();
    for (const callback of callbacks) callback();
  }
}

export const hyphenator = new Hyphenator();
