import { c_oSerProp_rPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { FileStream } from '../../common/base/memory/FT_Stream2.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { CDocumentColor } from '../properties/CDocumentColor.ts';
import type { CTextPr } from '../properties/text/CTextPr.ts';

/** The colour that a file gives the line under a text; it stays with the formatting as it came. */
export function underlineColorOf(textPr: CTextPr): CDocumentColor | null {
  if (!textPr.kept) return null;
  const bytes = keptOf(textPr).find(({ item }) => item === c_oSerProp_rPrType.UnderlineColor)?.bytes;
  if (!bytes) return null;
  const value = new FileStream(bytes).GetLong();
  return new CDocumentColor((value >> 16) & 255, (value >> 8) & 255, value & 255);
}
