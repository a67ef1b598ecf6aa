// The bullets of text in drawings. The numbers travel in files and change logs: append, never renumber.

// The schemes of automatic numbers.
export const numbering_presentationnumfrmt_AlphaLcParenBoth = 0;
/**
 * The ending tells what stands around the number: `ParenBoth` gives (a), `ParenR` a) and `Period`
 * a full stop after it; `Plain`, further down, adds nothing.
 */
export const numbering_presentationnumfrmt_AlphaLcParenR = 1;
export const numbering_presentationnumfrmt_AlphaLcPeriod = 2;
export const numbering_presentationnumfrmt_AlphaUcParenBoth = 3;
export const numbering_presentationnumfrmt_AlphaUcParenR = 4;
export const numbering_presentationnumfrmt_AlphaUcPeriod = 5;
export const numbering_presentationnumfrmt_Arabic1Minus = 6;
export const numbering_presentationnumfrmt_Arabic2Minus = 7;
export const numbering_presentationnumfrmt_ArabicDbPeriod = 8;
export const numbering_presentationnumfrmt_ArabicDbPlain = 9;
export const numbering_presentationnumfrmt_ArabicParenBoth = 10;
export const numbering_presentationnumfrmt_ArabicParenR = 11;
export const numbering_presentationnumfrmt_ArabicPeriod = 12;
export const numbering_presentationnumfrmt_ArabicPlain = 13;
export const numbering_presentationnumfrmt_CircleNumDbPlain = 14;
export const numbering_presentationnumfrmt_CircleNumWdBlackPlain = 15;
export const numbering_presentationnumfrmt_CircleNumWdWhitePlain = 16;
export const numbering_presentationnumfrmt_Ea1ChsPeriod = 17;
export const numbering_presentationnumfrmt_Ea1ChsPlain = 18;
export const numbering_presentationnumfrmt_Ea1ChtPeriod = 19;
export const numbering_presentationnumfrmt_Ea1ChtPlain = 20;
export const numbering_presentationnumfrmt_Ea1JpnChsDbPeriod = 21;
export const numbering_presentationnumfrmt_Ea1JpnKorPeriod = 22;
export const numbering_presentationnumfrmt_Ea1JpnKorPlain = 23;
export const numbering_presentationnumfrmt_Hebrew2Minus = 24;
export const numbering_presentationnumfrmt_HindiAlpha1Period = 25;
export const numbering_presentationnumfrmt_HindiAlphaPeriod = 26;
/**
 * These digits have no `ParenBoth`, so an ending cannot be found by a fixed step from the start of
 * its group: 0 + 1 is `ParenR` for `AlphaLc`, but 27 + 1 is `Period` here.
 */
export const numbering_presentationnumfrmt_HindiNumParenR = 27;
export const numbering_presentationnumfrmt_HindiNumPeriod = 28;
export const numbering_presentationnumfrmt_RomanLcParenBoth = 29;
export const numbering_presentationnumfrmt_RomanLcParenR = 30;
export const numbering_presentationnumfrmt_RomanLcPeriod = 31;
export const numbering_presentationnumfrmt_RomanUcParenBoth = 32;
export const numbering_presentationnumfrmt_RomanUcParenR = 33;
export const numbering_presentationnumfrmt_RomanUcPeriod = 34;
export const numbering_presentationnumfrmt_ThaiAlphaParenBoth = 35;
export const numbering_presentationnumfrmt_ThaiAlphaParenR = 36;
export const numbering_presentationnumfrmt_ThaiAlphaPeriod = 37;
export const numbering_presentationnumfrmt_ThaiNumParenBoth = 38;
export const numbering_presentationnumfrmt_ThaiNumParenR = 39;
/**
 * The highest number of a scheme. The next one appended takes 41, wherever its name would sort; 41
 * to 99 are free before the kinds that are no schemes.
 */
export const numbering_presentationnumfrmt_ThaiNumPeriod = 40;

// What else a paragraph can have in front: nothing, a character or a picture. These never stand in files.
export const numbering_presentationnumfrmt_None = 100;
/**
 * Not interchangeable with `BULLET_TYPE_BULLET_CHAR`: a character is 101 in this numbering and 1
 * in that one.
 */
export const numbering_presentationnumfrmt_Char = 101;
export const numbering_presentationnumfrmt_Blip = 102;

// The parts of a bullet's definition, each with its kinds: none, that of the text, or one of its own.

export const BULLET_TYPE_COLOR_NONE = 0;
export const BULLET_TYPE_COLOR_CLRTX = 1;
/**
 * Each part counts from 0 on its own, so a number says nothing without its part: 2 is a colour
 * here, a percentage for the size, a font for the typeface and an automatic number for the bullet.
 */
export const BULLET_TYPE_COLOR_CLR = 2;

export const BULLET_TYPE_SIZE_NONE = 0;
export const BULLET_TYPE_SIZE_TX = 1;
/**
 * The size has two kinds of its own, relative to the text and in points, so its value can be read
 * only together with the kind.
 */
export const BULLET_TYPE_SIZE_PCT = 2;
export const BULLET_TYPE_SIZE_PTS = 3;

export const BULLET_TYPE_TYPEFACE_NONE = 0;
export const BULLET_TYPE_TYPEFACE_TX = 1;
export const BULLET_TYPE_TYPEFACE_BUFONT = 2;

export const BULLET_TYPE_BULLET_NONE = 0;
/**
 * The bullet itself has no kind that follows the text, so 1 is already a kind of its own, unlike
 * in the three parts above.
 */
export const BULLET_TYPE_BULLET_CHAR = 1;
/**
 * One kind for all the automatic schemes, 0 to 40; which of them it is has to be told separately.
 */
export const BULLET_TYPE_BULLET_AUTONUM = 2;
export const BULLET_TYPE_BULLET_BLIP = 3;
