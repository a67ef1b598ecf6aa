import { c_oSerProp_secPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { vertalignjc_Bottom, vertalignjc_Center } from '../../common/base/codes/textFormatting.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { SectPr } from './SectPr.ts';

// What files say of the place of a section's text on its pages. It stays with the section as it came.

const byteOf = (sectPr: SectPr, item: number): number | undefined =>
  keptOf(sectPr).find((one) => one.item === item)?.bytes[0];

/** How much of the room that a page leaves free stands above its text. */
export function freeShareAbove(sectPr: SectPr): number {
  const place = byteOf(sectPr, c_oSerProp_secPrType.vAlign);
  if (place === vertalignjc_Center) return 0.5;
  return place === vertalignjc_Bottom ? 1 : 0;
}

/** The first column is the one on the right. */
export const hasColumnsFromRight = (sectPr: SectPr): boolean => byteOf(sectPr, c_oSerProp_secPrType.bidi) === 1;
