import { g_oLcidIdToNameMap } from '#pravik/common/numbers/cultureTable.ts';
import { Common } from '../core/namespaces.ts';
import { languageNames } from './languageNames.ts';

declare module '../core/namespaces.ts' {
  interface CommonUtil {
    LanguageInfo: typeof LanguageInfo;
  }
}

/** A language tag, the language's own name of itself, and its English name. */
export type LanguageEntry = readonly [code: string, native: string, english: string];

export interface RegionalItem {
  value: number;
  displayValue: string;
  displayValueEn: string;
  langName: string;
}

/** The regional settings on offer, in this order. */
const regions = [
  0x0401, 0x042c, 0x0402, 0x0405, 0x0406, 0x0c07, 0x0407, 0x0807, 0x0408, 0x0c09, 0x3809, 0x0809, 0x0409, 0x0c0a,
  0x080a, 0x040b, 0x040c, 0x100c, 0x0421, 0x0410, 0x0810, 0x0411, 0x0412, 0x0426, 0x040e, 0x0413, 0x0415, 0x0416,
  0x0816, 0x0419, 0x041b, 0x0424, 0x281a, 0x241a, 0x081d, 0x041d, 0x041f, 0x0422, 0x042a, 0x0804, 0x0404,
];

/** Up to here, numbers name languages alone. */
const lastWithoutRegion = 0x3ff;

const entries = new Map<number, LanguageEntry>();
let regionalData: RegionalItem[] | undefined;
let textLanguages: RegionalItem[] | undefined;

const ownNames = new Map(languageNames.map((row) => row.split('|') as [tag: string, name: string]));
const englishNames = new Intl.DisplayNames(['en'], { type: 'language', languageDisplay: 'standard' });

/** Languages by the number that office documents give them. */
export const LanguageInfo = {
  getLocalLanguageName(code: number): LanguageEntry | undefined {
    const tag = g_oLcidIdToNameMap[code];
    if (!tag) return undefined;
    let entry = entries.get(code);
    if (!entry) {
      // Some cultures have names that are no language tags of today.
      const locale = Intl.getCanonicalLocales(tag.replace('_', '-'))[0] ?? tag;
      entry = [tag, ownNames.get(tag) ?? tag, englishNames.of(locale) ?? tag];
      entries.set(code, entry);
    }
    return entry;
  },

  getLanguages(): Record<number, LanguageEntry> {
    const codes = Object.keys(g_oLcidIdToNameMap).map(Number);
    return Object.fromEntries(codes.map((code) => [code, this.getLocalLanguageName(code)!]));
  },

  /** The names for a list: "Language – Region". */
  getLocalLanguageDisplayName(code: number): { native: string; english: string } | undefined {
    const entry = this.getLocalLanguageName(code);
    return entry && displayNames(entry);
  },

  getRegionalData(): RegionalItem[] {
    regionalData ??= regions.map(itemOf);
    return regionalData;
  },

  /** All languages that a text can be in. Of two numbers for one language, the later is the one of today. */
  getTextLanguages(): RegionalItem[] {
    if (textLanguages) return textLanguages;
    const codes = Object.keys(g_oLcidIdToNameMap).map(Number);
    const items = codes.filter((code) => code > lastWithoutRegion).map(itemOf);
    textLanguages = [...new Map(items.map((item) => [item.displayValue, item])).values()];
    textLanguages.sort((one, other) => one.displayValue.localeCompare(other.displayValue));
    return textLanguages;
  },
};

function itemOf(value: number): RegionalItem {
  const { native, english } = LanguageInfo.getLocalLanguageDisplayName(value)!;
  return {
    value,
    displayValue: native,
    displayValueEn: english,
    langName: LanguageInfo.getLocalLanguageName(value)![0],
  };
}

export function displayNames([, native, english]: LanguageEntry): { native: string; english: string } {
  if (!english) return { native, english: '' };
  const rewrite = (name: string): string => name.replace('(', '– ').replace(/\)(?=[^)]*$)/, '');
  return { native: rewrite(native), english: rewrite(english) };
}

Common.util.LanguageInfo = LanguageInfo;
