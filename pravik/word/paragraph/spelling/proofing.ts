import { c_oSerProp_rPrType } from '../../../common/base/codes/binary/documentProperties.ts';
import { RunAttribute } from '../../../common/base/codes/binary/presentationBinary.ts';
import { fontslot_CS, fontslot_EastAsia } from '../../../common/base/codes/fontSlots.ts';
import { keptBytes } from '../../../common/base/records/keptItems.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { GetFontSlotByTextPr } from '../../../common/formatting/text/GetFontSlotByTextPr.ts';
import { keptAttributeOf } from '../../../common/shapes/binary/DrawingRecord.ts';

/** Whether the text is not to be checked, such as code. The mark stays with the formatting as it came. */
export function isUnchecked(textPr: CTextPr): boolean {
  if (!textPr.kept) return false;
  const mark = keptBytes(textPr, c_oSerProp_rPrType.NoProof);
  return Boolean((mark ?? keptAttributeOf(textPr, RunAttribute.NoProof))?.[0]);
}

/** Text of documents has a language for each kind of script. This is the one in which a letter is read. */
export function languageOfLetter(codePoint: number, textPr: CTextPr): number {
  const { Val, EastAsia, Bidi } = textPr.Lang;
  const slot = GetFontSlotByTextPr(codePoint, textPr);
  return (slot === fontslot_CS ? Bidi : slot === fontslot_EastAsia ? EastAsia : Val) ?? 0;
}
