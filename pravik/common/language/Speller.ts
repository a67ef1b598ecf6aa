import { unzipSync } from 'fflate';
import createModule, { type HunspellModule } from 'hunspell-asm/dist/cjs/lib/browser/hunspell.js';

/** The program, with what is called in it. */
async function loadHunspell() {
  const { module } = await new Promise<{ module: HunspellModule }>((resolve) => {
    const module = createModule({ onRuntimeInitialized: () => resolve({ module }) });
  });
  return {
    module,
    create: module.cwrap('Hunspell_create', 'number', ['string', 'string']),
    spell: module.cwrap('Hunspell_spell', 'number', ['number', 'string']),
    suggest: module.cwrap('Hunspell_suggest', 'number', ['number', 'number', 'string']),
    freeList: module.cwrap('Hunspell_free_list', null, ['number', 'number', 'number']),
  };
}
type Hunspell = Awaited<ReturnType<typeof loadHunspell>>;

let program: Promise<Hunspell> | null = null;

/** The program looks at no longer words. */
const longestWord = 90;
const mostVariants = 10;
const pointerSize = 4;

/** Signs that show where words may be divided or joined, and belong to no word. */
const invisible = /[\u00ad\u200b-\u200d\u2060]/g;

/** Letters of the script that a language is written in: about others its dictionary says nothing. */
function lettersOf(language: string): RegExp {
  const script = new Intl.Locale(language).maximize().script ?? 'Latn';
  return new RegExp(`\\p{Script=${script}}`, 'u');
}

/** What is right in one language, and what is meant by what is not. */
export class Speller {
  private constructor(
    private readonly hunspell: Hunspell,
    private readonly dictionary: number,
    private readonly letters: RegExp,
  ) {}

  /** Reads the archive of a dictionary. */
  static async open(language: string, archive: Uint8Array): Promise<Speller> {
    const files = unzipSync(archive, { filter: ({ name }) => name === 'index.aff' || name === 'index.dic' });
    const [rules, words] = [files['index.aff'], files['index.dic']];
    if (!rules || !words) throw new Error(`The dictionary of ${language} is damaged.`);
    program ??= loadHunspell();
    const hunspell = await program;
    const { FS } = hunspell.module;
    const paths = [`/${language}.aff`, `/${language}.dic`] as const;
    FS.writeFile(paths[0], rules);
    FS.writeFile(paths[1], words);
    const dictionary = hunspell.create(...paths);
    for (const path of paths) FS.unlink(path);
    return new Speller(hunspell, dictionary, lettersOf(language));
  }

  isRight(given: string): boolean {
    const word = given.normalize().replace(invisible, '');
    if (word.length > longestWord || !this.letters.test(word)) return true;
    const knows = (form: string): boolean => this.hunspell.spell(this.dictionary, form) !== 0;
    // Not every dictionary knows the typographic apostrophe.
    return knows(word) || (word.includes('\u2019') && knows(word.replaceAll('\u2019', "'")));
  }

  suggest(given: string): string[] {
    const { hunspell, dictionary } = this;
    const { module } = hunspell;
    const word = given.normalize().replace(invisible, '');
    if (word.length > longestWord) return [];
    const list = module._malloc(pointerSize);
    const count = hunspell.suggest(dictionary, list, word.replaceAll('\u2019', "'"));
    const texts = module.getValue(list, '*');
    const found = Array.from({ length: count }, (_, index) =>
      module.UTF8ToString(module.getValue(texts + index * pointerSize, '*')),
    );
    hunspell.freeList(dictionary, list, count);
    module._free(list);
    const variants = word.includes('\u2019') ? found.map((one) => one.replaceAll("'", '\u2019')) : found;
    return variants.slice(0, mostVariants);
  }
}
