import { c_oSerProp_rPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { RunAttribute } from '../../common/base/codes/binary/presentationBinary.ts';
import { FileStream } from '../../common/base/memory/FT_Stream2.ts';
import { keptBytes, keptOf } from '../../common/base/records/keptItems.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { keptUnder } from '../../common/shapes/binary/DrawingRecord.ts';

// Files name the size from which on pairs of letters move together. It stays with the formatting as it came: documents
// count half points, presentations hundredths. Zero is for never.

const inDocument = { item: c_oSerProp_rPrType.KernHps as number, unitsOfPoint: 2 };
const inDrawing = { item: keptUnder(RunAttribute.Kern), unitsOfPoint: 100 };

function leastKerned(textPr: CTextPr): number | undefined {
  if (!textPr.kept) return undefined;
  for (const { item, unitsOfPoint } of [inDocument, inDrawing]) {
    const bytes = keptBytes(textPr, item);
    if (bytes) return new FileStream(bytes).GetLong() / unitsOfPoint;
  }
  return undefined;
}

/** Whether pairs of letters stand as close as their font wants them. */
export function isKerned(textPr: CTextPr): boolean {
  const least = leastKerned(textPr);
  return least !== undefined && least > 0 && (textPr.FontSize ?? 0) >= least;
}

/** Text of a document that goes into a drawing names that size as drawings do, and the other way round. */
export function convertKerning(textPr: CTextPr, isDrawn: boolean): void {
  const least = leastKerned(textPr);
  if (least === undefined) return;
  const { item, unitsOfPoint } = isDrawn ? inDrawing : inDocument;
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setInt32(0, least * unitsOfPoint, true);
  const others = keptOf(textPr).filter((one) => one.item !== inDocument.item && one.item !== inDrawing.item);
  textPr.kept = [...others, { item, bytes }];
}
