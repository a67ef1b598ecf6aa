import { functionOf } from '../../calculation/functionTable.ts';

/** What people read about a function. */
export interface FunctionHelp {
  readonly name: string;
  readonly group: string;
  /** Those in brackets may be left out. Behind "…" more of the last ones can follow. */
  readonly args: readonly string[];
  readonly text: string;
}
export type FunctionHelps = ReadonlyMap<string, FunctionHelp>;

const line = /^([\w.]+)\((.*?)\) (.+)$/gm;

/** The same texts in other languages: those of a language that isn't here stay English. */
const translations: Readonly<Record<string, (() => Promise<{ functionTexts: string }>) | undefined>> = {
  ru: () => import('../../calculation/functions/help.ru.ts'),
};

const loaded = new Map<string, Promise<FunctionHelps>>();

async function read(language: string): Promise<FunctionHelps> {
  const [{ functionTexts }, translated] = await Promise.all([
    import('../../calculation/functions/help.ts'),
    translations[language]?.(),
  ]);
  const helps = new Map<string, FunctionHelp>();
  const add = (texts: string, group?: string): void => {
    for (const [, name, args, text] of texts.matchAll(line)) {
      const own = group ?? helps.get(name!)?.group;
      if (own && functionOf(name!))
        helps.set(name!, { name: name!, group: own, args: args ? args.split(', ') : [], text: text! });
    }
  };
  for (const [group, texts] of Object.entries(functionTexts)) add(texts, group);
  if (translated) add(translated.functionTexts);
  return helps;
}

/** The help on all functions that formulas can have, in the language of the page. It comes when it is first wanted. */
export function loadFunctionHelp(): Promise<FunctionHelps> {
  const language = document.documentElement.lang;
  let helps = loaded.get(language);
  if (!helps) {
    helps = read(language);
    loaded.set(language, helps);
    // Who asks again may have a connection again.
    helps.catch(() => loaded.delete(language));
  }
  return helps;
}

/** The names of the arguments up to one, and whatever can follow it. */
export function argumentsUpTo({ args }: FunctionHelp, argument: number): string[] {
  if (args.at(-1) !== '…') return [...args];
  const names = args.slice(0, -1);
  const digit = names.at(-1)!.replaceAll(/\D/g, '');
  const repeated = names.filter((name) => name.replace(']', '').endsWith(digit));
  for (let number = Number(digit) + 1; names.length <= argument; number++)
    names.push(...repeated.map((name) => `[${name.replaceAll(/[[\]]/g, '').slice(0, -digit.length)}${number}]`));
  return [...names, '…'];
}
