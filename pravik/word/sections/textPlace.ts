import { c_oSerProp_secPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { vertalignjc_Both, vertalignjc_Bottom, vertalignjc_Center } from '../../common/base/codes/textFormatting.ts';
import { isKeptOn, keptBytes } from '../../common/base/records/keptItems.ts';
import type { SectPr } from './SectPr.ts';

// What files say of the place of a section's text on its pages. It stays with the section as it came.

const placeOf = (sectPr: SectPr): number | undefined => keptBytes(sectPr, c_oSerProp_secPrType.vAlign)?.[0];

/** How much of the room that a page leaves free stands above its text. */
export function freeShareAbove(sectPr: SectPr): number {
  const place = placeOf(sectPr);
  if (place === vertalignjc_Center) return 0.5;
  return place === vertalignjc_Bottom ? 1 : 0;
}

/** Pages that are full reach down to their foot: their paragraphs are moved apart. */
export const reachesFoot = (sectPr: SectPr): boolean => placeOf(sectPr) === vertalignjc_Both;

/** The first column is the one on the right. */
export const hasColumnsFromRight = (sectPr: SectPr): boolean => isKeptOn(sectPr, c_oSerProp_secPrType.bidi);
