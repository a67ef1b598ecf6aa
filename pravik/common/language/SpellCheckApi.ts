import type { SpellRequest } from '../../word/paragraph/spelling/CParagraphSpellChecker.ts';
import { viewerPage } from '../base/viewerPage.ts';
import { g_oLcidIdToNameMap } from '../numbers/cultureTable.ts';
import { Dictionaries } from './Dictionaries.ts';

/** Who asks, and hears the answers. */
export interface SpellingListener {
  onDictionary(language: number): void;
  /** A dictionary could not be had: words of its language are not checked. */
  onDictionaryFailed(): void;
  onSpelled(request: SpellRequest, answers: readonly boolean[]): void;
  onSuggested(request: SpellRequest, variants: readonly string[]): void;
}

/** Milliseconds that a dictionary waits for a moment in which nobody waits for anything else. */
const longestWait = 3000;

/** What is known of a language: the name of its dictionary, once that is there, and earlier answers. */
interface KnownLanguage {
  dictionary: string | null;
  answers: Map<string, boolean>;
}

/** The spell-check channel of an editor. Questions that come together go to the worker together, and no word twice. */
export class SpellCheckApi {
  private readonly dictionaries = viewerPage()?.dictionaries ?? new Dictionaries();
  private readonly languages = new Map<number, KnownLanguage>();
  private readonly failed = new Set<number>();
  private waiting: SpellRequest[] = [];

  constructor(private readonly listener: SpellingListener) {}

  /** Whether words of a language can be checked now. The first question brings its dictionary. */
  checkDictionary(language: number): boolean {
    const known = this.languages.get(language);
    if (!known) void this.open(language);
    return typeof known?.dictionary === 'string';
  }

  private async open(language: number): Promise<void> {
    const known: KnownLanguage = { dictionary: null, answers: new Map() };
    this.languages.set(language, known);
    const tag = g_oLcidIdToNameMap[language];
    if (!tag) return;
    // Reading one takes a phone a second. Who types on and on sees mistakes all the same.
    const page = viewerPage();
    if (page?.untilQuiet) await Promise.race([page.untilQuiet(), new Promise((end) => setTimeout(end, longestWait))]);
    try {
      known.dictionary = await this.dictionaries.open(tag);
    } catch (error) {
      console.warn(`There is no dictionary for ${tag} now:`, error);
      this.waitForServer(language);
      return;
    }
    if (known.dictionary !== null) this.listener.onDictionary(language);
  }

  /** Tells of the first failure, and tries again when the device has a connection. */
  private waitForServer(language: number): void {
    if (this.failed.size === 0) {
      this.listener.onDictionaryFailed();
      const tryAgain = (): void => {
        const languages = [...this.failed];
        this.failed.clear();
        for (const one of languages) void this.open(one);
      };
      addEventListener('online', tryAgain, { once: true });
    }
    this.failed.add(language);
  }

  spellCheck(request: SpellRequest): void {
    if (request.type === 'suggest') {
      void this.suggest(request);
      return;
    }
    this.waiting.push(request);
    if (this.waiting.length === 1) setTimeout(() => void this.answerWaiting());
  }

  private async answerWaiting(): Promise<void> {
    const requests = this.waiting;
    this.waiting = [];
    const unknown = new Map<number, Set<string>>();
    for (const { usrWords, usrLang } of requests)
      for (const [index, word] of usrWords.entries()) {
        const language = usrLang[index]!;
        if (this.languages.get(language)?.answers.has(word)) continue;
        const words = unknown.get(language) ?? new Set();
        unknown.set(language, words.add(word));
      }
    await Promise.all(Array.from(unknown, ([language, words]) => this.learn(language, [...words])));
    for (const request of requests) {
      const { usrWords, usrLang } = request;
      // Nobody marks a word of which nothing is known.
      const answers = usrWords.map((word, index) => this.languages.get(usrLang[index]!)?.answers.get(word) ?? true);
      this.listener.onSpelled(request, answers);
    }
  }

  private async learn(language: number, words: readonly string[]): Promise<void> {
    const known = this.languages.get(language);
    if (!known?.dictionary) return;
    try {
      const answers = await this.dictionaries.areRight(known.dictionary, words);
      for (const [index, word] of words.entries()) known.answers.set(word, answers[index]!);
    } catch (error) {
      console.warn('The spelling of some words could not be checked:', error);
      if (this.dictionaries.has(known.dictionary)) return;
      known.dictionary = null;
      this.waitForServer(language);
    }
  }

  private async suggest(request: SpellRequest): Promise<void> {
    const [word = ''] = request.usrWords;
    const dictionary = this.languages.get(request.usrLang[0]!)?.dictionary;
    if (!dictionary) return;
    try {
      this.listener.onSuggested(request, await this.dictionaries.suggest(dictionary, word));
    } catch (error) {
      console.warn('There are no suggestions now:', error);
    }
  }
}
