import { RunChild } from '../../base/codes/binary/presentationBinary.ts';
import { fonthint_EastAsia } from '../../base/codes/textFormatting.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import { fontNamed } from '../../formatting/text/FontReference.ts';
import { keepFont, keptFont } from './typefaceRecord.ts';

// Signs of symbol fonts have codes that no script has. Files name the font for them beside those of the other letters; in
// the model they are a run of their own, set in its font for East Asian text: what is typed there looks like the rest.

const signs = /([\uf000-\uf0ff]+)/;

function inSymbolFont(formatting: CTextPr, font: string): CTextPr {
  const copy = formatting.Copy();
  const { RFonts } = copy;
  if (RFonts.EastAsia?.Name && !keptFont(copy, RunChild.EastAsian))
    keepFont(copy, RunChild.EastAsian, RFonts.EastAsia.Name);
  RFonts.EastAsia = fontNamed(font);
  RFonts.Hint = fonthint_EastAsia;
  return copy;
}

/** The letters of a run in pieces that have formatting of their own. */
export function splitSymbols(letters: string, formatting: CTextPr | null): [letters: string, CTextPr | null][] {
  const font = formatting && signs.test(letters) ? keptFont(formatting, RunChild.Symbol) : undefined;
  if (!formatting || !font) return [[letters, formatting]];
  const pieces = letters.split(signs).map((piece, place): [string, CTextPr] => {
    const isSign = place % 2 === 1;
    return [piece, isSign ? inSymbolFont(formatting, font) : formatting];
  });
  return pieces.filter(([piece]) => piece);
}

/** Whether the font for East Asian text is that of signs. */
export const isInSymbolFont = (formatting: CTextPr): boolean =>
  formatting.RFonts.Hint === fonthint_EastAsia &&
  formatting.RFonts.EastAsia?.Name !== undefined &&
  formatting.RFonts.EastAsia.Name === keptFont(formatting, RunChild.Symbol);
