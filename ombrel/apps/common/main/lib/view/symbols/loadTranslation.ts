import { loadConfig } from '../../util/page.ts';
import { oRangeNames } from './ranges.ts';

/** The languages that have a file for one region. */
const _4letterLangs = ['zh-TW'];
const folder = '../../common/main/resources/symboltable/';
const english = [...oRangeNames];

/** Gives the ranges their names in a language. Without a file they keep the English ones. */
export async function loadTranslation(lang: string, callback: () => void): Promise<void> {
  const [language = '', region] = lang.toLowerCase().split(/[-_]/);
  const regional = `${language}-${region}`;
  const name = _4letterLangs.find((known) => known.toLowerCase() === regional) ?? language;
  await loadConfig(`${folder}${name}.json`, (names) => {
    if (typeof names !== 'object' || names === null) return;
    const translated = names as Readonly<Record<string, unknown>>;
    english.forEach((range, id) => {
      const own = Object.hasOwn(translated, range) ? translated[range] : undefined;
      oRangeNames[id] = typeof own === 'string' ? own : range;
    });
  });
  callback();
}
