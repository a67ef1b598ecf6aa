import type { Properties } from './StyleSheet.ts';

// Text has a size and a weight for each of three families of scripts: for Latin and its like, for those of East Asia, and
// for those whose letters change with their neighbours. Which one counts is up to the letters.

export type Script = '' | '-asian' | '-complex' | '-rightward';

const letters = {
  '-rightward': String.raw`\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc`,
  '-complex': String.raw`\u0900-\u109f\u1780-\u17ff`,
  '-asian': String.raw`\u1100-\u11ff\u2e80-\ua4cf\uac00-\ud7ff\uf900-\ufaff\ufe30-\ufe4f\uff00-\uffef\u{20000}-\u{3ffff}`,
} as const;
const scripts = Object.keys(letters) as (keyof typeof letters)[];
/** Signs and blanks between letters of a script belong to it. */
const stretches = new RegExp(
  scripts.map((name) => `([${letters[name]}](?:[^\\p{L}]*[${letters[name]}])*)`).join('|'),
  'gu',
);

/** The pieces of a text by their scripts. */
export function piecesOf(text: string): { readonly script: Script; readonly text: string }[] {
  // Most text is Latin.
  if (!/[^\0-\u058f]/.test(text)) return text ? [{ script: '', text }] : [];
  const pieces: { script: Script; text: string }[] = [];
  let at = 0;
  const addPlain = (end: number): void => {
    if (end > at) pieces.push({ script: '', text: text.slice(at, end) });
  };
  for (const found of text.matchAll(stretches)) {
    addPlain(found.index);
    pieces.push({ script: scripts[found.slice(1).findIndex((part) => part !== undefined)]!, text: found[0] });
    at = found.index + found[0].length;
  }
  addPlain(text.length);
  return pieces;
}

/** The script of the first letters that tell one. */
export const scriptOf = (text: string): Script => piecesOf(text).find(({ script }) => script)?.script ?? '';

/** What depends on the script of letters. */
export function lookOf(
  properties: Properties,
  script: Script,
): Readonly<Record<'weight' | 'style', string | undefined>> & { readonly size: number | undefined } {
  const family = script === '-rightward' ? '-complex' : script;
  const own = (name: string): string | undefined =>
    (family && properties.get(`style:${name}${family}`)) || properties.get(`fo:${name}`);
  const size = (family && properties.fontSize(`style:font-size${family}`)) || properties.fontSize();
  return { size, weight: own('font-weight'), style: own('font-style') };
}

export function isAsLatin(properties: Properties, script: Script): boolean {
  if (!script) return true;
  const [own, latin] = [lookOf(properties, script), lookOf(properties, '')];
  return own.size === latin.size && own.weight === latin.weight && own.style === latin.style;
}
