import type { FaceInfo } from '#fontengine/index.ts';

/** The parts of a line's height, in units of the font. The descent is 0 or negative. */
export interface LineMetrics {
  unitsPerEm: number;
  ascender: number;
  descender: number;
  height: number;
}

/** The font says itself that its typographic values count. */
const useTypographic = 1 << 7;

/**
 * The line height that office programs give a font: the heights of its Windows table, and the gap by which its own line
 * exceeds them.
 */
export function getLineMetrics(info: FaceInfo, isUseWinOS2Params = true): LineMetrics {
  const unitsPerEm = info.units_per_EM || 1000;
  const lineOfFont = info.hhea_Ascender - info.hhea_Descender + info.hhea_lineGap;
  if (info.has_os2 && info.os2_fsSelection & useTypographic) {
    const { os2_sTypoAscender: ascender, os2_sTypoDescender: descender, os2_sTypoLineGap: gap } = info;
    return { unitsPerEm, ascender, descender, height: ascender - descender + gap };
  }
  if (isUseWinOS2Params && info.has_os2 && info.os2_usWinAscent + info.os2_usWinDescent > 0) {
    const { os2_usWinAscent: ascender, os2_usWinDescent: descent } = info;
    const height = ascender + descent + Math.max(0, lineOfFont - (ascender + descent));
    return { unitsPerEm, ascender, descender: -descent, height };
  }
  return {
    unitsPerEm,
    ascender: info.ascender,
    descender: info.descender,
    height: info.height || info.ascender - info.descender,
  };
}
