// Writes pravik/word/numbering/formats/numberWords.ts: how languages spell numbers out.
//   npm pack cldr-rbnf && tar xzf cldr-rbnf-*.tgz && node scripts/build-number-words.mjs package/rbnf
// The rules are those of the Unicode CLDR. Of each language the script keeps the sets that counting needs, and the sets
// that those refer to; the result is kept with the code, since number words hardly ever change.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './install.mjs';

const folder = process.argv[2];

/** The languages of office files that have rules, by the names under which the rules are filed. */
const languages =
  `af am ar az be bg ca cs cy da de de_CH el en es et fa fi fil fo fr fr_BE fr_CH ga he hi hr hu hy id is
it ja ka kk km ko ky lb lo lt lv mk ms mt my ne nl nn no pl pt pt_PT ro ru sk sl sq sr sr_Latn sv sw ta th tr uk vi zh
zh_Hant`.split(/\s+/);

/** Which set counts, tells the place in a row, and writes such a place with digits: the first that a language has. */
const wanted = {
  cardinal: ['spellout-numbering'],
  ordinal: ['spellout-ordinal', 'spellout-ordinal-masculine', 'spellout-ordinal-reale', 'spellout-ordinal-common'],
  digits: ['digits-ordinal-masculine', 'digits-ordinal'],
};

/** Larger numbers are written with digits. */
const limit = 1e9;

/** The sets of a language; those that only serve others have a second sign in front of their names. */
function readSets(language) {
  const sets = {};
  let rules;
  for (const kind of ['Spellout', 'Ordinal']) {
    // The language of a country has the rules of its own that differ; the others are those of the language.
    const file = [language, language.split('_')[0]]
      .map((name) => join(folder, `${name}-${kind}Rules.txt`))
      .find((path) => existsSync(path));
    if (!file) continue;
    for (const line of readFileSync(file, 'utf8').split('\n')) {
      const set = /^%(%?[\w-]+):$/.exec(line);
      const rule = /^(\d+(?:\/\d+)?)(>*): ?(.*);$/.exec(line);
      if (set) sets[set[1]] = rules = [];
      else if (rule && Number.parseInt(rule[1], 10) < limit) {
        if (rule[2]) throw new Error(`${language}: ${line}`);
        rules.push([rule[1], rule[3].replace(/[\u00ad\u200b]/g, '').replace(/^'/, '')]);
      }
    }
  }
  return sets;
}

const reference = /([<>=])%(%?[\w-]+)\1/g;
const digits = /=[#,0.]+=/g;

function compact(language) {
  const sets = readSets(language);
  const names = {};
  const queue = [];
  const nameOf = (set) => {
    if (!(set in names)) {
      names[set] = queue.length.toString(36);
      queue.push(set);
    }
    return names[set];
  };
  const starts = Object.values(wanted).map((choices) => {
    const set = choices.find((choice) => sets[choice]);
    return set ? nameOf(set) : '';
  });
  const written = [];
  for (let next = 0; next < queue.length; next++) {
    const rules = sets[queue[next]];
    if (!rules) throw new Error(`${language} has no ${queue[next]}`);
    const texts = rules.map(([base, text]) => {
      if (/>>>|<<</.test(text)) throw new Error(`${language}: ${text}`);
      const short = text.replace(digits, '==').replace(reference, (_, sign, set) => `${sign}${nameOf(set)}${sign}`);
      return `${base} ${short}`;
    });
    written.push(texts.join(';'));
  }
  return [starts.join(), ...written].join('~');
}

const rows = languages.map(
  (language) => `  '${language.replace('_', '-')}':\n    '${compact(language).replaceAll("'", "\\'")}',\n`,
);
writeFileSync(
  join(root, 'pravik/word/numbering/formats/numberWords.ts'),
  `// Written by scripts/build-number-words.mjs from data of the Unicode CLDR (its licence stands beside this file); don't edit by hand.

/**
 * The rules by which each language spells numbers. Before the first tilde: the sets for counting, for places in a row, and
 * for such places with digits. Then the sets, each with its rules: the number from which on a rule holds, and its text.
 */
export const numberWords: Readonly<Record<string, string | undefined>> = {
${rows.join('')}};
`,
);
