/** Letters, figures and signs that input methods write as wide as their own letters, in their usual width. */
export const narrowLetters = (text: string): string =>
  text
    .replace(/[\uff01-\uff5e]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - 0xfee0))
    .replaceAll('\u3000', ' ');
