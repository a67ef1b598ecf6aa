// The texts of the interface. Their English form stands beside the code that shows them; a file for each other language
// holds translations by scope and key: { "Common.Views.Header.textBack": "…" }.

type Translations = Readonly<Record<string, string | undefined>>;

/** The build lists the files that there are, as in "ombrel/apps/common/main/locale/ru.json". */
declare const translationFiles: readonly string[] | undefined;
const files = typeof translationFiles === 'undefined' ? [] : translationFiles;

const defaultLanguage = 'en';
const rightToLeftLanguages = ['ar', 'fa', 'he', 'ur'];
let language = defaultLanguage;
let translations: Translations = {};

export interface TextOptions {
  /** The scope of the key: most often the name of the class that shows the text. */
  name?: string;
  /** The text when there is no translation. */
  default?: string;
}

export const Locale = {
  get(key: string, { name, default: text = '' }: TextOptions = {}): string {
    const id = name ? `${name}.${key}` : key;
    return (Object.hasOwn(translations, id) ? translations[id] : undefined) ?? text;
  },

  /** The two-letter code of the language in which the interface is shown. */
  getCurrentLanguage: (): string => language,

  getDefaultLanguage: (): string => defaultLanguage,

  /**
   * Changes to a language ("pt-BR", then "pt"), whose texts lie in several folders. Without a file the texts stay English:
   * a missing translation must not keep anybody from the document.
   */
  async load(wanted: string, folders: readonly URL[]): Promise<void> {
    language = defaultLanguage;
    translations = {};
    const code = wanted.toLowerCase().replace('_', '-');
    const base = code.split('-')[0]!;
    if (!/^[a-z]{2,3}(-[a-z0-9]+)*$/.test(code) || base === defaultLanguage) return;
    const read = (name: string): Promise<(Translations | undefined)[]> =>
      Promise.all(folders.map((folder) => readTranslations(new URL(`${name}.json`, folder))));
    // Asked for together: whoever has the second waits no longer for it.
    const answers = await Promise.all([...new Set([code, base])].map(read));
    const found = answers.find((contents) => contents.some(Boolean));
    if (!found) return;
    translations = Object.assign({}, ...found);
    language = base;
  },

  /** Tells a page its language, by which the browser reads its texts out and breaks their lines. */
  markPage({ documentElement, body }: Document): void {
    const isRightToLeft = rightToLeftLanguages.includes(language);
    documentElement.lang = language;
    documentElement.dir = isRightToLeft ? 'rtl' : 'ltr';
    body.classList.toggle('rtl', isRightToLeft);
  },
};

async function readTranslations(address: URL): Promise<Translations | undefined> {
  // "pt-BR.json" is found, too.
  const file = files.find((name) => address.pathname.endsWith(`/${name.toLowerCase()}`));
  if (!file) return undefined;
  try {
    const response = await fetch(new URL(file.split('/').at(-1)!, address));
    const content: unknown = response.ok ? await response.json() : undefined;
    return typeof content === 'object' && content !== null ? (content as Translations) : undefined;
  } catch {
    // No such file, or a server that answers with a page in its place.
    return undefined;
  }
}

/** The texts of one scope: each reads as its translation, or as given here. */
export function texts<T extends Record<string, string>>(name: string, english: T): Readonly<Record<keyof T, string>> {
  const result = {} as Record<keyof T, string>;
  for (const key of Object.keys(english)) {
    Object.defineProperty(result, key, {
      enumerable: true,
      get: () => Locale.get(key, { name, default: english[key]! }),
    });
  }
  return result;
}
