// The model's lengths are millimetres.

const mmPerInch = 25.4;
const pointsPerInch = 72;
const pixelsPerInch = 96;
const twipsPerInch = 1440;
export const emuPerMM = 36_000;

export const mmPerPoint = mmPerInch / pointsPerInch;
export const pointsPerMM = pointsPerInch / mmPerInch;
export const g_dKoef_pt_to_mm = mmPerPoint;
export const g_dKoef_mm_to_pt = pointsPerMM;
/** Pixels of the screen at a zoom of 100 % and a pixel ratio of 1. */
export const g_dKoef_mm_to_pix = pixelsPerInch / mmPerInch;
export const g_dKoef_pix_to_mm = mmPerInch / pixelsPerInch;
export const g_dKoef_twips_to_mm = mmPerInch / twipsPerInch;
export const g_dKoef_mm_to_twips = twipsPerInch / mmPerInch;
export const g_dKoef_emu_to_mm = 1 / emuPerMM;
export const g_dKoef_mm_to_emu = emuPerMM;

/** What stands in a text is no longer than this: 22 inches. */
export const longestLength = 22 * mmPerInch;

/** A length in whole twips, the nearest. */
export const MMToTwips = (millimetres: number): number => Math.round(millimetres * g_dKoef_mm_to_twips);

export const TwipsToMM = (twips: number): number => twips * g_dKoef_twips_to_mm;

/** A length brought onto the twip grid. */
export const CorrectMMToTwips = (millimetres: number): number => TwipsToMM(MMToTwips(millimetres));
