import * as codes from '../../../common/base/codes/equations.ts';
import { fontIndexOf, getMathFontChars } from '../input/literals/mathFonts.ts';

// A mathematics font has every alphabet in one face: which letter is shown follows from the style of its run.

/** The commands that name the alphabets, by script, then by style: bold, bold italic, italic, plain. */
const alphabets: Readonly<Record<number, readonly string[]>> = {
  [codes.TXT_ROMAN]: ['\\mathbf', '\\mathbfit', '\\mathit', ''],
  [codes.TXT_SCRIPT]: ['\\mathbfcal', '\\mathbfcal', '\\mathcal', '\\mathcal'],
  [codes.TXT_FRAKTUR]: ['\\mathbffrak', '\\mathbffrak', '\\mathfrak', '\\mathfrak'],
  [codes.TXT_DOUBLE_STRUCK]: ['\\mathbb', '\\mathbb', '\\mathbb', '\\mathbb'],
  [codes.TXT_SANS_SERIF]: ['\\mathsfbf', '\\mathsfbfit', '\\mathsfit', '\\mathsf'],
  [codes.TXT_MONOSPACE]: ['\\mathtt', '\\mathtt', '\\mathtt', '\\mathtt'],
};

const fonts = new Map(
  Object.entries(alphabets).map(([script, commands]) => [
    Number(script),
    commands.map((command) => fontIndexOf(command)),
  ]),
);

/** Where the capitals of the Greek alphabets begin; each has 58 letters. */
const greek: Readonly<Record<number, number>> = {
  [codes.STY_BOLD]: 0x1d6a8,
  [codes.STY_ITALIC]: 0x1d6e2,
  [codes.STY_BI]: 0x1d71c,
};
const sansGreek: Readonly<Record<number, number>> = { [codes.STY_BOLD]: 0x1d756, [codes.STY_BI]: 0x1d790 };

/** The places of the Greek variants behind the small letters: ∂ ϵ ϑ ϰ ϕ ϱ ϖ. */
const greekVariants = [0x2202, 0x3f5, 0x3d1, 0x3f0, 0x3d5, 0x3f1, 0x3d6];
const dotless: Readonly<Record<number, number>> = { 305: 0x1d6a4, 567: 0x1d6a5 };

function greekPlace(code: number): number {
  if (code >= 0x391 && code <= 0x3a9) return code - 0x391;
  if (code === 0x2207) return 25;
  if (code >= 0x3b1 && code <= 0x3c9) return code - 0x3b1 + 26;
  const variant = greekVariants.indexOf(code);
  return variant < 0 ? -1 : variant + 51;
}

/** Signs that are typed with others than those that mathematics has for them. */
const typedSigns: Readonly<Record<number, number>> = { 45: 0x2212, 42: 0x2217, 39: 0x2032 };

/** The character that a mathematics font shows for one of a script and a style. */
export function styledCodePoint(code: number, script: number, style: number): number {
  const sign = typedSigns[code];
  if (sign !== undefined) return sign;
  if (code < 0x80) {
    const font = fonts.get(script)?.[style];
    const letter = font === undefined ? undefined : getMathFontChars()[String.fromCharCode(code)]?.[font];
    return letter?.codePointAt(0) ?? boldDigit(code, script, style);
  }
  const isItalic = style === codes.STY_ITALIC || style === codes.STY_BI;
  if (dotless[code] && isItalic) return dotless[code];
  const place = greekPlace(code);
  // The nabla stands upright among slanted letters.
  if (place < 0 || (style === codes.STY_ITALIC && code === 0x2207)) return code;
  const first = (script === codes.TXT_SANS_SERIF ? sansGreek[style] : undefined) ?? greek[style];
  return first === undefined || (script !== codes.TXT_ROMAN && script !== codes.TXT_SANS_SERIF) ? code : first + place;
}

/** Bold italic digits are bold ones. */
function boldDigit(code: number, script: number, style: number): number {
  const isDigit = code >= 0x30 && code <= 0x39;
  return isDigit && style === codes.STY_BI && script === codes.TXT_ROMAN ? 0x1d7ce + code - 0x30 : code;
}
