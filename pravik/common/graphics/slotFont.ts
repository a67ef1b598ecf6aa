import { fontslot_ASCII, fontslot_CS, fontslot_EastAsia } from '../base/codes/fontSlots.ts';
import type { RendererFontSlots, RendererTextPr } from './types.ts';

/** The font of a slot: name, size in points and style. */
export interface SlotFont {
  name: string;
  size: number;
  bold: boolean;
  italic: boolean;
}

/** What text properties and slot fonts come to for one slot. Every renderer and the text measurer choose by this rule. */
export function getSlotFont(
  slot: number,
  fonts: RendererFontSlots | null,
  textPr: RendererTextPr | null,
  sizeFactor?: number,
): SlotFont {
  const isComplex = slot === fontslot_CS;
  const font =
    slot === fontslot_ASCII
      ? fonts?.Ascii
      : isComplex
        ? fonts?.CS
        : slot === fontslot_EastAsia
          ? fonts?.EastAsia
          : fonts?.HAnsi;
  const size = (isComplex ? textPr?.FontSizeCS : textPr?.FontSize) ?? 10;
  return {
    name: font?.Name ?? '',
    size: sizeFactor === undefined ? size : size * sizeFactor,
    bold: (isComplex ? textPr?.BoldCS : textPr?.Bold) === true,
    italic: (isComplex ? textPr?.ItalicCS : textPr?.Italic) === true,
  };
}

/** 1 for bold plus 2 for italic. */
export const styleOf = (bold: boolean, italic: boolean): number => (bold ? 1 : 0) + (italic ? 2 : 0);
