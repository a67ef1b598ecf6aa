import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import { GetGraphemeWidth } from '../../../common/fonts/graphemes.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';

const digitOne = 0x31;

/**
 * What a number that only layout finds out wants from its column. The columns come first: a number known from the last
 * layout would give them another width each time.
 */
export function widthOfUnknownNumber(textPr: CTextPr): number {
  const { Name, Style, Size } = textPr.GetFontInfo(fontslot_ASCII);
  const grapheme = g_oTextMeasurer.GetGraphemeByUnicode(digitOne, Name, Style);
  return Math.max(0, GetGraphemeWidth(grapheme) * Size * textPr.getFontCoef() + (textPr.Spacing ?? 0));
}
