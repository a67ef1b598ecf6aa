/*
 * Finds the colour of an underline in what the formatting has kept from its file. A stored binary
 * value comes first; without one, a fill read from kept markup is computed with the theme and
 * colour map. Null means that neither gives a colour.
 */
import { c_oSerProp_rPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { FileStream } from '../../common/base/memory/FT_Stream2.ts';
import { KweFormat } from '../../common/base/namespaces.ts';
import { keptBytes } from '../../common/base/records/keptItems.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { computeFillColor } from '../../common/formatting/themeColors.ts';
import { underlineOf } from '../../common/shapes/effects/textEffects.ts';

/** The colour that a file gives the line under a text; it stays with the formatting as it came. */
export function underlineColorOf(
  textPr: CTextPr,
  theme?: CTheme | null,
  colorMap?: ClrMap | null,
): CDocumentColor | null {
  if (!textPr.kept) return null;
  const bytes = keptBytes(textPr, c_oSerProp_rPrType.UnderlineColor);
  if (!bytes) {
    const fill = underlineOf(textPr.kept) && KweFormat.pptx_content_loader.ReadUnderlineFill(textPr.kept);
    return fill ? computeFillColor(fill, theme, colorMap) : null;
  }
  // Red is in bits 16 to 23, green in 8 to 15, blue in the lowest: 0xFF8000 gives 255, 128, 0. The
  // masks drop the highest byte and any sign.
  const value = new FileStream(bytes).GetLong();
  return new CDocumentColor((value >> 16) & 255, (value >> 8) & 255, value & 255);
}
