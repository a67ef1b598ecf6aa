/*
 * Turns the numbers and packed bytes of the binary format into the words and attributes of the XML
 * one. Most of it is lists in which the place of a word is its number, so an entry can't be
 * removed or moved without changing the meaning of those behind it. The readers of borders and
 * shadings come in a short form, with colours of the palette, and a long one, with colours in
 * full; both forms end in the same builder of attributes. Numbers without a word fall back to a
 * plain choice or to nothing.
 */
import { g_aCultureInfos } from '#pravik/common/numbers/cultureTable.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';

// The numbers by which the format calls colours, lines and patterns, in the words of the open standard.

export type Attributes = Record<string, string | number | undefined>;

/** What a file wants a width to be: as much as needed, a share or a measure. */
export function wantedWidth(name: string, kind = 0, width = 0): XmlElement | undefined {
  // Kind 0 and unknown kinds have no word and give nothing. A share or a measure needs a width
  // above zero, while "auto" is written with 0 whatever the width says.
  const type = [undefined, 'auto', 'pct', 'dxa'][kind];
  return type && (width > 0 || kind === 1) ? xml(name, { 'w:w': kind === 1 ? 0 : width, 'w:type': type }) : undefined;
}

/**
 * In the same order as the highlights below: number 6 is FF0000 here and red there.
 */
const palette =
  'auto 000000 0000FF 00FFFF 00FF00 FF00FF FF0000 FFFF00 FFFFFF 000080 008080 008000 800080 800000 808000 808080 C0C0C0';
const paletteColors = palette.split(' ');
export const paletteColor = (index: number): string => paletteColors[index] ?? 'auto';

export const highlights =
  'none black blue cyan green magenta red yellow white darkBlue darkCyan darkGreen darkMagenta darkRed darkYellow darkGray lightGray'.split(
    ' ',
  );

/**
 * Each part must be within 0 and 255 to take two digits: 255, 128, 0 gives FF8000.
 */
export const hexColor = (...parts: readonly number[]): string =>
  parts.map((part) => part.toString(16).padStart(2, '0').toUpperCase()).join('');

/** Red, green, blue, and whether the colour is left to the program. */
export const colorAt = (bytes: Bytes, at: number): string =>
  bytes.u8(at + 3) ? 'auto' : hexColor(bytes.u8(at), bytes.u8(at + 1), bytes.u8(at + 2));

/**
 * The numbers have gaps, and one that is missing here gives undefined.
 */
export const underlines: Readonly<Record<number, string>> = {
  0: 'none',
  1: 'single',
  2: 'words',
  3: 'double',
  4: 'dotted',
  6: 'thick',
  7: 'dash',
  9: 'dotDash',
  10: 'dotDotDash',
  11: 'wave',
  20: 'dottedHeavy',
  23: 'dashedHeavy',
  25: 'dashDotHeavy',
  26: 'dashDotDotHeavy',
  27: 'wavyHeavy',
  39: 'dashLong',
  43: 'wavyDouble',
  55: 'dashLongHeavy',
};

/**
 * Numbers 4 and 5 repeat "single" to keep the places of those behind them. The list ends at 27.
 */
const borderKinds = (
  'none single thick double single single dotted dashed dotDash dotDotDash triple thinThickSmallGap ' +
  'thickThinSmallGap thinThickThinSmallGap thinThickMediumGap thickThinMediumGap thinThickThinMediumGap ' +
  'thinThickLargeGap thickThinLargeGap thinThickThinLargeGap wave doubleWave dashSmallGap dashDotStroked ' +
  'threeDEmboss threeDEngrave outset inset'
).split(' ');

/** Rows of small pictures around pages, from number 64 on. */
const artBorders = (
  'apples mapleMuffins cakeSlice candyCorn iceCreamCones champagneBottle partyGlass christmasTree trees ' +
  'palmsColor balloons3Colors balloonsHotAir partyFavor confettiStreamers hearts heartBalloon stars3d ' +
  'starsShadowed stars sun earth2 earth1 peopleHats sombrero pencils packages clocks firecrackers rings mapPins ' +
  'confetti creaturesButterfly creaturesLadyBug creaturesFish birdsFlight scaredCat bats flowersRoses ' +
  'flowersRedRose poinsettias holly flowersTiny flowersPansy flowersModern2 flowersModern1 whiteFlowers vine ' +
  'flowersDaisies flowersBlockPrint decoArchColor fans film lightning1 compass doubleD classicalWave ' +
  'shadowedSquares twistedLines1 waveline quadrants checkedBarColor swirligig pushPinNote1 pushPinNote2 ' +
  'pumpkin1 eggsBlack cup heartGray gingerbreadMan babyPacifier babyRattle cabins houseFunky starsBlack ' +
  'snowflakes snowflakeFancy skyrocket seattle musicNotes palmsBlack mapleLeaf paperClips shorebirdTracks ' +
  'people peopleWaving eclipsingSquares2 hypnotic diamondsGray decoArch decoBlocks circlesLines papyrus ' +
  'woodwork weavingBraid weavingRibbon weavingAngles archedScallops safari celticKnotwork crazyMaze ' +
  'eclipsingSquares1 birds flowersTeacup northwest southwest - - - - - xIllusions zanyTriangles pyramids ' +
  'pyramidsAbove confettiGrays confettiOutline confettiWhite mosaic lightning2 heebieJeebies lightBulb gradient ' +
  'triangleParty twistedLines2 moons ovals doubleDiamonds chainLink triangles - marqueeToothed sharksTeeth ' +
  'sawtooth sawtoothGray postageStamp weavingStrips zigZag crossStitch gems circlesRectangles cornerTriangles ' +
  'creaturesInsects zigZagStitch checkered checkedBarBlack marquee basicWhiteDots basicWideMidline ' +
  'basicWideOutline basicWideInline basicThinLines basicWhiteDashes basicWhiteSquares basicBlackSquares ' +
  'basicBlackDashes basicBlackDots starsTop certificateBanner handmade1 handmade2 tornPaper tornPaperBlack ' +
  'couponCutoutDashes couponCutoutDots'
).split(' ');

/** The kind of a border that is drawn with pictures; nothing where it has no name. */
export const artBorder = (place: number): string | undefined =>
  artBorders[place] === '-' ? undefined : artBorders[place];

/**
 * The last byte holds two things: its low five bits are the space and the next one is the shadow,
 * so 36 means a space of 4 with a shadow. Kinds from 28 to 63 look for a picture at a negative
 * place, find none and become "single".
 */
const border = (width: number, kind: number, color: string, more: number): Attributes => ({
  'w:val': borderKinds[kind] ?? artBorder(kind - 64) ?? 'single',
  'w:sz': width,
  'w:space': more & 31,
  'w:color': color,
  'w:shadow': more & 32 ? 1 : undefined,
});

/** A border of the shorter kind, with a colour of the palette; nothing where none is given. */
export function shortBorder(bytes: Bytes, at = 0): Attributes | undefined {
  // Four bytes: width, kind, colour and space with shadow. 4, 1, 6, 0 is a single line of size 4
  // in FF0000.
  const value = bytes.u32(at);
  // Has to come before the test of the kind: "nil" is a border that is expressly absent, whereas
  // undefined says nothing about it.
  if (value === 0xffffffff) return { 'w:val': 'nil' };
  if (bytes.u8(at + 1) === 0) return undefined;
  return border(bytes.u8(at), bytes.u8(at + 1), paletteColor(bytes.u8(at + 2)), bytes.u8(at + 3));
}

export function longBorder(bytes: Bytes, at = 0): Attributes | undefined {
  // The colour takes the first four bytes here, so the width is at 4, the kind at 5 and the space
  // at 6. Four full bytes of colour aren't enough for "nil"; the kind must be 255 too.
  if (bytes.u32(at) === 0xffffffff && bytes.u8(at + 5) === 255) return { 'w:val': 'nil' };
  if (bytes.u8(at + 5) === 0) return undefined;
  return border(bytes.u8(at + 4), bytes.u8(at + 5), colorAt(bytes, at), bytes.u8(at + 6));
}

const patterns = (
  'clear solid pct5 pct10 pct20 pct25 pct30 pct40 pct50 pct60 pct70 pct75 pct80 pct90 horzStripe vertStripe ' +
  'reverseDiagStripe diagStripe horzCross diagCross thinHorzStripe thinVertStripe thinReverseDiagStripe ' +
  'thinDiagStripe thinHorzCross thinDiagCross'
).split(' ');
/** From number 35 on. */
const finePatterns = (
  'pct5 pct10 pct12 pct15 pct20 pct20 pct25 pct30 pct35 pct37 pct40 pct45 pct45 pct50 pct55 pct55 pct62 pct65 ' +
  'pct65 pct70 pct75 pct80 pct85 pct87 pct90 pct95 pct95 pct95'
).split(' ');

/**
 * Numbers from 26 to 34 are in neither list and become "clear"; 37 is the third of the fine ones,
 * pct12.
 */
const shading = (pattern: number, color: string, fill: string): Attributes => ({
  'w:val': patterns[pattern] ?? finePatterns[pattern - 35] ?? 'clear',
  'w:color': color,
  'w:fill': fill,
});

export function shortShading(value: number): Attributes | undefined {
  if (value === 0xffff) return undefined;
  // Five bits for the colour, five for the fill and the rest for the pattern: 0x0506 is pattern 1,
  // fill 8 and colour 6, which makes solid, FFFFFF and FF0000.
  return shading(value >> 10, paletteColor(value & 31), paletteColor((value >> 5) & 31));
}

export function longShading(bytes: Bytes, at = 0): Attributes | undefined {
  // Ten bytes are needed: colour, fill and two for the pattern. Shorter data counts as no shading,
  // as does a pattern of 0xffff.
  if (bytes.length < at + 10 || bytes.u16(at + 8) === 0xffff) return undefined;
  return shading(bytes.u16(at + 8), colorAt(bytes, at), colorAt(bytes, at + 4));
}

const numbers = (
  'decimal upperRoman lowerRoman upperLetter lowerLetter ordinal cardinalText ordinalText hex chicago ' +
  'ideographDigital japaneseCounting aiueo iroha decimalFullWidth decimalHalfWidth japaneseLegal ' +
  'japaneseDigitalTenThousand decimalEnclosedCircle decimalFullWidth2 aiueoFullWidth irohaFullWidth decimalZero ' +
  'bullet ganada chosung decimalEnclosedFullstop decimalEnclosedParen decimalEnclosedCircleChinese ' +
  'ideographEnclosedCircle ideographTraditional ideographZodiac ideographZodiacTraditional taiwaneseCounting ' +
  'ideographLegalTraditional taiwaneseCountingThousand taiwaneseDigital chineseCounting chineseLegalSimplified ' +
  'chineseCountingThousand decimal koreanDigital koreanCounting koreanLegal koreanDigital2 hebrew1 arabicAlpha ' +
  'hebrew2 arabicAbjad hindiVowels hindiConsonants hindiNumbers hindiCounting thaiLetters thaiNumbers thaiCounting ' +
  'vietnameseCounting numberInDash russianLower russianUpper'
).split(' ');
/**
 * 255 is tested apart because an unknown code falls back to "decimal"; 23, for example, is
 * "bullet".
 */
export const numberFormat = (code: number): string => (code === 255 ? 'none' : (numbers[code] ?? 'decimal'));

export const textDirections: Readonly<Record<number, string>> = { 1: 'tbRl', 3: 'btLr', 4: 'lrTbV', 5: 'tbRlV' };

export const languageOf = (code: number): string | undefined => g_aCultureInfos[code]?.Name;

/**
 * Two bits choose the word, so the list has four entries, and "text" stands for both 0 and 3.
 */
const anchors = ['text', 'margin', 'page', 'text'] as const;
/**
 * Multiples of four below zero are words, not measures. Zero is listed so that floatPlace
 * recognises it and leaves the place out, as "left" is what holds anyway.
 */
const acrossWords: Readonly<Record<number, string>> = {
  0: 'left',
  [-4]: 'center',
  [-8]: 'right',
  [-12]: 'inside',
  [-16]: 'outside',
};
/**
 * Zero isn't listed here; floatPlace tests for it and writes no place.
 */
const downWords: Readonly<Record<number, string>> = {
  [-4]: 'top',
  [-8]: 'center',
  [-12]: 'bottom',
  [-16]: 'inside',
  [-20]: 'outside',
};

export interface FloatPlace {
  /** What the place is measured from, across and down. */
  anchors?: number;
  x?: number;
  y?: number;
}

/** The place of a frame or of a table beside the text. */
export function floatPlace({ anchors: code = 0, x = 0, y = 0 }: FloatPlace): Readonly<Record<string, string | number>> {
  // Places are kept one higher than they are, as zero has a meaning of its own.
  const across = acrossWords[x];
  const down = downWords[y];
  // The code must fit in one byte, with the anchor across in its top two bits and the one down in
  // the next two: 0x90 gives "page" for both. An x of 721 is the measure 720, -8 is the word
  // "right", and -100 stays as it is.
  return {
    horizontalAnchor: anchors[code >> 6]!,
    verticalAnchor: ['margin', 'page', 'text', 'text'][(code >> 4) & 3]!,
    ...(across ? (x === 0 ? {} : { xWord: across }) : { x: x > 0 ? x - 1 : x }),
    ...(down ? { yWord: down } : y === 0 ? {} : { y: y > 0 ? y - 1 : y }),
  };
}
