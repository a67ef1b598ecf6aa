import { c_oSerProp_rPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { RunAttribute } from '../../common/base/codes/binary/presentationBinary.ts';
import { FileStream } from '../../common/base/memory/FT_Stream2.ts';
import { keptBytes } from '../../common/base/records/keptItems.ts';
import { keptAttributeOf } from '../../common/shapes/binary/DrawingRecord.ts';
import type { CTextPr } from '../properties/text/CTextPr.ts';

// Files name the size from which on pairs of letters move together. It stays with the formatting as it came: documents
// count half points, presentations hundredths. Zero is for never.

/** Whether pairs of letters stand as close as their font wants them. */
export function isKerned(textPr: CTextPr): boolean {
  if (!textPr.kept) return false;
  const halfPoints = keptBytes(textPr, c_oSerProp_rPrType.KernHps);
  const hundredths = halfPoints ? undefined : keptAttributeOf(textPr, RunAttribute.Kern);
  const bytes = halfPoints ?? hundredths;
  if (!bytes) return false;
  const least = new FileStream(bytes).GetLong() / (halfPoints ? 2 : 100);
  return least > 0 && (textPr.FontSize ?? 0) >= least;
}
