/** The zeros of the digits that people's keyboards have beside the Latin ones; nine others follow each. */
const zeros = [
  0x0660, 0x06f0, 0x0966, 0x09e6, 0x0a66, 0x0ae6, 0x0b66, 0x0be6, 0x0c66, 0x0ce6, 0x0d66, 0x0e50, 0x0ed0, 0x0f20,
  0x1040, 0x17e0,
].map((zero) => [zero, zero + 9] as const);
const digitRanges = zeros.map((ends) => ends.map((code) => String.fromCharCode(code)).join('-')).join('');
const foreignDigits = new RegExp(`[${digitRanges}]`, 'g');
/** Japanese and Chinese keyboards type figures and their signs as wide as other characters. */
const wideSigns = /[！-～]/g;

/** Texts from other programs and pages have blanks that don't break, the sign of mathematics for minus, and marks of direction. */
const blanks = /[\u00a0\u2009\u202f]/g;
const directions = /[\u061c\u200e\u200f]/g;

/** Banks and newspapers print a dash before an amount that is owed, and behind its currency. */
const minus = /\u2212|(?<=^(?:[A-Z]{3}|\p{Sc})? ?)\u2013/gu;

/** All that is replaced. Most cells of long lists have nothing of it, in any script. */
const replaced = new RegExp(`[${digitRanges}！-～￥٪\\u00a0\\u2009\\u202f\\u061c\\u200e\\u200f\\u2212\\u2013]`);

/** The same text with Latin digits in the place of others. */
export const withLatinFigures = (text: string): string =>
  text.replace(foreignDigits, (digit) => {
    const code = digit.charCodeAt(0);
    return String(code - zeros.find(([first, last]) => code >= first && code <= last)![0]);
  });

/** A typed text with the digits and signs in which numbers are read. */
export function withLatinDigits(text: string): string {
  if (!replaced.test(text)) return text;
  const plain = text.replace(directions, '').replace(blanks, ' ').replace(minus, '-').replaceAll('٪', '%');
  return withLatinFigures(plain)
    .replace(wideSigns, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
    .replaceAll('￥', '¥');
}
