import { browserTag, g_oLcidIdToNameMap } from '../../../common/numbers/cultureTable.ts';
import { round } from '../../../common/numbers/rounding.ts';
import { numberWords } from './numberWords.ts';

// Each language spells numbers by sets of rules. The rule with the highest base that is not above the number holds. Its
// divisor is the highest power of ten in the base: `<<` stands for how often that fits into the number, `>>` for the
// rest, either one spelled by the same set or by the one that is named between the signs. Brackets hold what falls away
// without a rest, or gives way to what stands behind a bar; `=x=` is the number itself in another set, `==` its digits.

interface Rule {
  base: number;
  divisor: number;
  text: string;
}

type RuleSet = readonly Rule[];

export type WordForm = 'cardinal' | 'ordinal' | 'digits';

interface SpellingRules {
  readonly tag: string;
  readonly start: Readonly<Record<WordForm, string>>;
  readonly sets: readonly RuleSet[];
}

/** From here on numbers stay in digits. */
const limit = 1e9;

const standardLanguage = 'en';

function readRule(text: string): Rule {
  const [, number, root = '10', words] = /^(\d+)(?:\/(\d+))? ?(.*)$/s.exec(text) as unknown as string[];
  const base = Number(number);
  const radix = Number(root);
  let divisor = 1;
  while (divisor * radix <= base) divisor *= radix;
  return { base, divisor, text: words! };
}

function readRules(tag: string, rules: string): SpellingRules {
  const [starts, ...sets] = rules.split('~');
  const [cardinal = '', ordinal = '', digits = ''] = starts!.split(',');
  return { tag, start: { cardinal, ordinal, digits }, sets: sets.map((set) => set.split(';').map(readRule)) };
}

const known = new Map<string, SpellingRules>();

/** Rules are filed by language, in a few cases by language and country. */
function rulesOf(tag: string): SpellingRules {
  let found = known.get(tag);
  if (!found) {
    const rules = numberWords[tag];
    const shorter = tag.replace(/(?:^|-)[^-]*$/, '');
    found = rules ? readRules(tag, rules) : rulesOf(shorter || standardLanguage);
    known.set(tag, found);
  }
  return found;
}

/** Languages whose rules are filed under another name. */
const otherNames: Readonly<Record<string, string>> = {
  'zh-TW': 'zh-Hant',
  'zh-HK': 'zh-Hant',
  'zh-MO': 'zh-Hant',
  'nb-NO': 'no',
  nb: 'no',
};

/** The name of a language by its id in files; English where there is none. */
export function languageTag(languageId?: number | null): string {
  const name = (languageId ? g_oLcidIdToNameMap[languageId] : undefined) ?? standardLanguage;
  return otherNames[name] ?? browserTag(name);
}

const pluralRules = new Map<string, Intl.PluralRules>();

function pluralForm(tag: string, type: string, number: number, forms: string): string {
  const key = `${tag} ${type}`;
  let rules = pluralRules.get(key);
  if (!rules) {
    rules = new Intl.PluralRules(tag, { type: type as Intl.PluralRuleType });
    pluralRules.set(key, rules);
  }
  const choices = Object.fromEntries(Array.from(forms.matchAll(/(\w+)\{([^}]*)\}/g), ([, name, text]) => [name, text]));
  return choices[rules.select(number)] ?? choices['other'] ?? '';
}

const parts = /\$\((\w+),([^)]*)\)\$|([<>=])(\w*)\3/g;

function findRule(set: RuleSet, number: number): Rule | undefined {
  let index = set.length - 1;
  while (index > 0 && set[index]!.base > number) index--;
  const rule = set[index];
  // A rule for numbers with a rest, such as one for 101 on, leaves those without one to the rule before it.
  const needsRest = rule?.text.includes('>') && rule.base % rule.divisor !== 0 && number % rule.divisor === 0;
  return needsRest && index > 0 ? set[index - 1] : rule;
}

function spellBy(rules: SpellingRules, setName: string, number: number): string {
  const rule = findRule(rules.sets[Number.parseInt(setName, 36)] ?? [], number);
  if (!rule) return String(number);
  const rest = number % rule.divisor;
  const quotient = Math.floor(number / rule.divisor);
  return rule.text
    .replace(/\[([^\]|]*)\|?([^\]]*)\]/g, rest === 0 ? '$2' : '$1')
    .replace(parts, (_, plural: string, forms: string, sign: string, name: string) => {
      if (plural) return pluralForm(rules.tag, plural, quotient, forms);
      if (sign === '=') return name ? spellBy(rules, name, number) : String(number);
      return spellBy(rules, name || setName, sign === '<' ? quotient : rest);
    });
}

/**
 * A number in the words of a language: counting, as a place in a row, or such a place with digits. Where a language has
 * no rules for places, they are written as digits with a full stop.
 */
export function spellNumber(number: number, tag: string, form: WordForm): string {
  if (!(number >= 0 && number < limit)) return String(number);
  const rules = rulesOf(tag);
  const start = rules.start[form];
  return start === '' ? `${number}.` : spellBy(rules, start, number);
}

const million = 1e6;

/** Thai counts millions of millions. */
function spellInThai(number: number): string {
  const rest = number % million;
  const millions = number < million ? '' : `${spellInThai(Math.floor(number / million))}ล้าน`;
  return millions && !rest ? millions : millions + spellNumber(rest, 'th', 'cardinal');
}

/** An amount of money in Thai words, as cheques and bills have it. */
export function amountOfBaht(amount: number): string {
  const rounded = round(Math.abs(amount), 2);
  const baht = Math.floor(rounded);
  const satang = Math.round((rounded - baht) * 100);
  const whole = baht || !satang ? `${spellInThai(baht)}บาท` : '';
  const sign = amount < 0 && rounded ? 'ลบ' : '';
  return `${sign}${whole}${satang ? `${spellInThai(satang)}สตางค์` : 'ถ้วน'}`;
}
