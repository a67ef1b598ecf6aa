/*
 * Maps language tags to functions that load hyphenation patterns, so that nothing is loaded until
 * one of them is called. A lookup tries the whole tag, then the part before its first hyphen, and
 * gives undefined when neither has an entry. Both sources, the `hyphen` package and JSON files
 * below the root of the pages, resolve to an object whose `default` holds the patterns, so a
 * caller need not tell them apart.
 */
import { rootOfPages } from '../../../common/base/rootOfPages.ts';

type Load = () => Promise<{ default: unknown }>;

/** Some lie beside the dictionaries, for their licences ask that; null where somebody has left them out. */
const beside =
  (language: string): Load =>
  async () => {
    // A status such as 404 leads to null below, but a request that fails altogether rejects the
    // promise.
    const response = await fetch(new URL(`languages/hyphens-${language}.json`, rootOfPages()));
    return { default: response.ok ? ((await response.json()) as { patterns: unknown }).patterns : null };
  };

/** Where words of a language may be divided, by its tag. */
const patterns: Readonly<Record<string, Load>> = {
  af: () => import('hyphen/patterns/af.js'),
  be: () => import('hyphen/patterns/be.js'),
  bg: () => import('hyphen/patterns/bg.js'),
  ca: () => import('hyphen/patterns/ca.js'),
  cs: beside('cs'),
  cy: () => import('hyphen/patterns/cy.js'),
  da: () => import('hyphen/patterns/da.js'),
  de: () => import('hyphen/patterns/de-1996.js'),
  el: () => import('hyphen/patterns/el-monoton.js'),
  // Stands in for English tags without an entry of their own: `en-AU` is cut to `en` and lands
  // here, while `en-GB` is found whole.
  en: () => import('hyphen/patterns/en-us.js'),
  'en-GB': () => import('hyphen/patterns/en-gb.js'),
  es: () => import('hyphen/patterns/es.js'),
  et: () => import('hyphen/patterns/et.js'),
  eu: () => import('hyphen/patterns/eu.js'),
  fi: () => import('hyphen/patterns/fi.js'),
  fr: () => import('hyphen/patterns/fr.js'),
  ga: () => import('hyphen/patterns/ga.js'),
  gl: () => import('hyphen/patterns/gl.js'),
  hr: () => import('hyphen/patterns/hr.js'),
  hu: () => import('hyphen/patterns/hu.js'),
  hy: beside('hy'),
  id: beside('id'),
  is: () => import('hyphen/patterns/is.js'),
  it: () => import('hyphen/patterns/it.js'),
  ka: () => import('hyphen/patterns/ka.js'),
  lt: () => import('hyphen/patterns/lt.js'),
  lv: beside('lv'),
  nb: () => import('hyphen/patterns/nb.js'),
  nn: () => import('hyphen/patterns/nn.js'),
  nl: () => import('hyphen/patterns/nl.js'),
  pl: () => import('hyphen/patterns/pl.js'),
  pt: () => import('hyphen/patterns/pt.js'),
  ro: () => import('hyphen/patterns/ro.js'),
  ru: () => import('hyphen/patterns/ru.js'),
  sk: beside('sk'),
  sl: () => import('hyphen/patterns/sl.js'),
  sv: () => import('hyphen/patterns/sv.js'),
  tr: () => import('hyphen/patterns/tr.js'),
  uk: () => import('hyphen/patterns/uk.js'),
};

/** The patterns of a language, or of those that it is a kind of. */
export const patternsOf = (tag: string): Load | undefined => patterns[tag] ?? patterns[tag.split('-')[0]!];
