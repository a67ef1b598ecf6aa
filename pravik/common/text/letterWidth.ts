/** Letters, figures and signs that input methods write as wide as their own letters, in their usual width. */
export const narrowLetters = (text: string): string =>
  text
    .replace(/[\uff01-\uff5e]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - 0xfee0))
    .replaceAll('\u3000', ' ');

const wideLetter = /[\u1100-\u115f\u2e80-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe6f\uff00-\uff60\uffe0-\uffe6]/u;

/** In some scripts letters are as wide as two, and are counted so. */
export const widthOf = (letter: string): number => (wideLetter.test(letter) ? 2 : 1);
export const widthOfText = (text: string): number => {
  let width = 0;
  for (const letter of text) width += widthOf(letter);
  return width;
};
