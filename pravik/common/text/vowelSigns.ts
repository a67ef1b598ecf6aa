/** Signs of Hebrew and Arabic that most texts leave out, and the line that draws Arabic words out. */
const signs =
  '[\\u0591-\\u05bd\\u05bf\\u05c1\\u05c2\\u05c4\\u05c5\\u05c7\\u0610-\\u061a\\u0640\\u064b-\\u065f\\u0670\\u06d6-\\u06dc\\u06df-\\u06e4\\u06e7\\u06e8\\u06ea-\\u06ed]';
const anySign = new RegExp(signs);
const allSigns = new RegExp(signs, 'g');
const letters = /[\u05d0-\u05ea\u0620-\u06d3]/;

export const isVowelSign = (code: number): boolean =>
  code >= 0x591 && code <= 0x6ed && anySign.test(String.fromCharCode(code));

/** Whoever searches for a word without vowel signs means it with them, too. */
export const isWithoutVowelSigns = (text: string): boolean => letters.test(text) && !anySign.test(text);

export const withoutVowelSigns = (text: string): string => text.replace(allSigns, '');

/** A regular expression for a text, whatever vowel signs stand between its letters. */
export const withAnyVowelSigns = (text: string, toPattern: (letter: string) => string): string =>
  Array.from(text, (letter) => `${toPattern(letter)}${signs}*`).join('');
