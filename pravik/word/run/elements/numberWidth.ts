import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import { GetGraphemeWidth } from '../../../common/fonts/graphemes.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';

/** How wide a short text of plain letters is on a line, which need not have been laid out. */
export function widthOfLetters(text: string, textPr: CTextPr): number {
  const { Name, Style, Size } = textPr.GetFontInfo(fontslot_ASCII);
  const scale = Size * textPr.getFontCoef();
  let width = 0;
  for (const letter of text) {
    const grapheme = g_oTextMeasurer.GetGraphemeByUnicode(letter.codePointAt(0)!, Name, Style);
    width += Math.max(0, GetGraphemeWidth(grapheme) * scale + (textPr.Spacing ?? 0));
  }
  return width;
}

/**
 * What a number that only layout finds out wants from its column. The columns come first: a number known from the last
 * layout would give them another width each time.
 */
export const widthOfUnknownNumber = (textPr: CTextPr): number => widthOfLetters('1', textPr);
