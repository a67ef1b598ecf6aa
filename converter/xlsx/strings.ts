import type { Scalar } from '../xml/scalars.ts';

// Texts of spreadsheets hold characters that XML cannot, as "_x000D_". A text that looks like this by itself has its first
// letter written so.

const escaped = /_x([\da-f]{4})_/gi;
const special = /(?![\t\n])[\p{Cc}\p{Cs}]|[\ufffe\uffff]|_(?=x[\da-f]{4}_)/iu;
const specials = new RegExp(special, 'giu');
const specialsAndBreaks = new RegExp(`[\\t\\n]|${special.source}`, 'giu');

const escapeCharacter = (letter: string): string => `_x${letter.charCodeAt(0).toString(16).padStart(4, '0')}_`;

export const readEscapes = (text: string): string =>
  text.includes('_x') ? text.replace(escaped, (_all, code) => String.fromCharCode(Number.parseInt(code, 16))) : text;

export const writeEscapes = (text: string): string =>
  special.test(text) ? text.replace(specials, escapeCharacter) : text;

/** The text of a formula. Some scripts write the sign that people type. */
export const readFormula = (text: string): string =>
  (text.startsWith('=') ? text.slice(1) : text).replace(/\r\n?/g, '\n');

/** The text of an attribute: readers of XML turn plain line breaks there into blanks. */
export const escapedText: Scalar<string> = {
  width: 'text',
  encode: readEscapes,
  decode: (value) => value.replace(specialsAndBreaks, escapeCharacter),
};

const hasOuterSpace = /^\s|\s$|[\n\t]| {2}/;
/** What keeps readers from taking away the blanks of a text, where it has some. */
export const spaceAttribute = (text: string): string => (hasOuterSpace.test(text) ? ' xml:space="preserve"' : '');
