import { rootOfPages } from '../base/rootOfPages.ts';
import { SureWorker } from '../base/SureWorker.ts';
import type { LanguageAnswer, LanguageCall, LanguageQuestion } from './languageWorker.ts';

/** A dictionary that the pages have on their server. */
interface DictionaryEntry {
  readonly language: string;
  /** Regions that write as this one does. */
  readonly alsoFor: readonly string[];
  readonly file: string;
}

/** A dictionary for the language of a text, or for that which it is a kind of. */
export function findDictionary(entries: readonly DictionaryEntry[], tag: string): DictionaryEntry | undefined {
  const exact = entries.find(({ language, alsoFor }) => language === tag || alsoFor.includes(tag));
  return exact ?? entries.find(({ language }) => language === tag.split('-')[0]);
}

type Answer = NonNullable<LanguageAnswer['answer']>;

/** So many dictionaries stay for the next document: each takes some megabytes. */
const mostKept = 2;

/** The way to the worker that knows words. It starts with the first question. */
export class Dictionaries {
  private worker: SureWorker<LanguageAnswer> | null = null;
  private readonly waiting = new Map<number, { resolve(answer: Answer): void; reject(error: Error): void }>();
  private last = 0;
  private list: Promise<readonly DictionaryEntry[]> | null = null;
  /** By the names by which the worker is asked for them. */
  private readonly opened = new Map<string, Promise<unknown>>();

  /** @param root the address of the folder that holds all pages */
  constructor(private readonly root = rootOfPages()) {}

  /** Brings the dictionary for a language; answers by which name it can be asked, or null where there is none. */
  async open(tag: string): Promise<string | null> {
    this.list ??= this.loadList();
    const entry = findDictionary(await this.list, tag);
    if (!entry) return null;
    const { language } = entry;
    let opening = this.opened.get(language);
    if (!opening) {
      const address = new URL(`languages/${entry.file}`, this.root).href;
      opening = this.ask({ type: 'open', language, address });
      this.opened.set(language, opening);
    }
    try {
      await opening;
    } catch (error) {
      this.opened.delete(language);
      throw error;
    }
    return language;
  }

  /** Whether a dictionary is still there: they go with a worker that fails. */
  has(language: string): boolean {
    return this.opened.has(language);
  }

  private async loadList(): Promise<readonly DictionaryEntry[]> {
    try {
      const response = await fetch(new URL('languages/languages.json', this.root));
      if (!response.ok) throw new Error(`The list of dictionaries could not be loaded: HTTP ${response.status}`);
      return (await response.json()) as DictionaryEntry[];
    } catch (error) {
      this.list = null;
      throw error;
    }
  }

  async areRight(language: string, words: readonly string[]): Promise<readonly boolean[]> {
    return (await this.ask({ type: 'spell', language, words })) as readonly boolean[];
  }
  async suggest(language: string, word: string): Promise<readonly string[]> {
    return (await this.ask({ type: 'suggest', language, words: [word] })) as readonly string[];
  }

  private ask(call: LanguageCall): Promise<Answer> {
    this.worker ??= this.start();
    const id = ++this.last;
    this.worker.postMessage({ id, call } satisfies LanguageQuestion);
    return new Promise((resolve, reject) => this.waiting.set(id, { resolve, reject }));
  }

  private start(): SureWorker<LanguageAnswer> {
    return new SureWorker(
      () => new Worker(new URL('./languageWorker.ts', import.meta.url), { type: 'module' }),
      ({ id, answer, error }) => {
        const asker = this.waiting.get(id);
        this.waiting.delete(id);
        if (answer) asker?.resolve(answer);
        else asker?.reject(new Error(error));
      },
      // A phone may take the memory away that large dictionaries need.
      ({ message }) => this.stop(message),
    );
  }

  /** The document that asked is closed. */
  endDocument(): void {
    if (this.opened.size > mostKept) this.stop('The document is closed.');
  }

  private stop(reason: string): void {
    this.worker?.terminate();
    this.worker = null;
    this.opened.clear();
    for (const { reject } of this.waiting.values()) reject(new Error(reason));
    this.waiting.clear();
  }
}
