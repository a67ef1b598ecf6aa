/*
 * Tells for a character which kind of sign it is and how it gets its shape. Several characters may
 * share a kind, and several kinds an outline class, with flags for turning it round or over. The
 * map is read by character; signOfKind searches it the other way, by number, and so depends on the
 * order of the entries. An entry without a Glyph has no outline here and leaves the sign to the
 * mathematics font.
 */
import * as arrows from './arrows.ts';
import * as brackets from './brackets.ts';
import type { CGlyphOperator } from './CGlyphOperator.ts';

/** The kinds of signs. */
export const OPERATOR_EMPTY = -1;
/**
 * The numbers have to differ from one another, since signOfKind finds a kind by its number alone.
 */
export const PARENTHESIS_LEFT = 0;
export const PARENTHESIS_RIGHT = 1;
export const BRACKET_CURLY_LEFT = 2;
export const BRACKET_CURLY_RIGHT = 3;
export const BRACKET_SQUARE_LEFT = 4;
export const BRACKET_SQUARE_RIGHT = 5;
export const BRACKET_ANGLE_LEFT = 6;
export const BRACKET_ANGLE_RIGHT = 7;
export const HALF_SQUARE_LEFT = 8;
export const HALF_SQUARE_RIGHT = 9;
/**
 * The upper halves use the same outline as the lower ones, with isReversed set.
 */
export const HALF_SQUARE_LEFT_UPPER = 10;
export const HALF_SQUARE_RIGHT_UPPER = 11;
export const WHITE_SQUARE_LEFT = 12;
export const WHITE_SQUARE_RIGHT = 13;
/**
 * The lines beside a formula have one kind for both sides, unlike the brackets above.
 */
export const DELIMITER_LINE = 14;
export const DELIMITER_DOUBLE_LINE = 15;
/**
 * Left and right arrows share a class: the outline points to its start, and the right one is
 * reversed. The arrow with two heads has a class of its own.
 */
export const ARROW_LEFT = 16;
export const ARROW_RIGHT = 17;
export const ARROW_LR = 18;
export const DOUBLE_LEFT_ARROW = 19;
export const DOUBLE_RIGHT_ARROW = 20;
export const DOUBLE_ARROW_LR = 21;
export const ACCENT_ARROW_LEFT = 22;
export const ACCENT_ARROW_RIGHT = 23;
export const ACCENT_ARROW_LR = 24;
export const ACCENT_HALF_ARROW_LEFT = 25;
export const ACCENT_HALF_ARROW_RIGHT = 26;
/**
 * Curly brackets have no outline in the map, neither these two nor those beside a formula.
 */
export const BRACKET_CURLY_TOP = 27;
export const BRACKET_CURLY_BOTTOM = 28;
/**
 * Takes the same outline class as the parentheses beside a formula, as the outlines lie along
 * their length in any case.
 */
export const PARENTHESIS_TOP = 29;
export const PARENTHESIS_BOTTOM = 30;
export const SQUARE_TOP = 31;
export const SQUARE_BOTTOM = 32;
/**
 * Circumflex and caron are one outline, flipped for the circumflex.
 */
export const ACCENT_CIRCUMFLEX = 33;
export const ACCENT_CARON = 34;
export const ACCENT_TILDE = 35;
export const ACCENT_BREVE = 36;
export const ACCENT_LINE = 37;
export const ACCENT_DOUBLE_LINE = 38;
/**
 * One kind for all marks that have a fixed size and come from the font, so the number alone
 * doesn't tell which of them is meant.
 */
export const ACCENT_SIGN = 39;

/**
 * The flags are left out where they don't hold, so a missing one counts as false.
 */
export interface GlyphKind {
  /**
   * Not unique in the map: 0x27e8, 0x2329 and 0x3008 have the same one.
   */
  readonly type: number;
  /** The outline; without one the sign comes from the mathematics font. */
  readonly Glyph?: new (
    fontSize: number,
  ) => CGlyphOperator;
  /**
   * Set for the arrows from 0x2190 to 0x21d4 in the map, but not for the combining ones over
   * letters.
   */
  readonly isArrow?: boolean;
  /** Runs the other way along. */
  readonly isReversed?: boolean;
  /** Stands on its head. */
  readonly isFlipped?: boolean;
  /** Has one size, whatever it stands over. */
  readonly isFixed?: boolean;
  /** The character that the font shows for it. */
  readonly shown?: number;
}

const angle = brackets.COperatorAngleBracket;
/**
 * Spread into entries below, so that these flags are written once.
 */
const reversed = { isReversed: true };
const arrow = { isArrow: true };
/**
 * Seven characters share this very object. It has no Glyph, so they come from the font.
 */
const dots = { type: ACCENT_SIGN, isFixed: true };

/** What is known of signs, by their characters. */
export const glyphKinds: ReadonlyMap<number, GlyphKind> = new Map<number, GlyphKind>([
  [0x28, { type: PARENTHESIS_LEFT, Glyph: brackets.COperatorParenthesis }],
  [0x29, { type: PARENTHESIS_RIGHT, Glyph: brackets.COperatorParenthesis }],
  [0x7b, { type: BRACKET_CURLY_LEFT }],
  [0x7d, { type: BRACKET_CURLY_RIGHT }],
  [0x5b, { type: BRACKET_SQUARE_LEFT, Glyph: brackets.CSquareBracket }],
  [0x5d, { type: BRACKET_SQUARE_RIGHT, Glyph: brackets.CSquareBracket }],
  [0x27e8, { type: BRACKET_ANGLE_LEFT, Glyph: angle }],
  [0x27e9, { type: BRACKET_ANGLE_RIGHT, Glyph: angle }],
  [0x2329, { type: BRACKET_ANGLE_LEFT, Glyph: angle }],
  [0x232a, { type: BRACKET_ANGLE_RIGHT, Glyph: angle }],
  [0x3008, { type: BRACKET_ANGLE_LEFT, Glyph: angle }],
  [0x3009, { type: BRACKET_ANGLE_RIGHT, Glyph: angle }],
  [0x230a, { type: HALF_SQUARE_LEFT, Glyph: brackets.CHalfSquareBracket }],
  [0x230b, { type: HALF_SQUARE_RIGHT, Glyph: brackets.CHalfSquareBracket }],
  [0x2308, { type: HALF_SQUARE_LEFT_UPPER, Glyph: brackets.CHalfSquareBracket, ...reversed }],
  [0x2309, { type: HALF_SQUARE_RIGHT_UPPER, Glyph: brackets.CHalfSquareBracket, ...reversed }],
  [0x27e6, { type: WHITE_SQUARE_LEFT, Glyph: brackets.CWhiteSquareBracket }],
  [0x27e7, { type: WHITE_SQUARE_RIGHT, Glyph: brackets.CWhiteSquareBracket }],
  [0x7c, { type: DELIMITER_LINE, Glyph: brackets.COperatorLine }],
  [0x2223, { type: DELIMITER_LINE, Glyph: brackets.COperatorLine }],
  [0x2016, { type: DELIMITER_DOUBLE_LINE, Glyph: brackets.COperatorDoubleLine }],
  [0x2225, { type: DELIMITER_DOUBLE_LINE, Glyph: brackets.COperatorDoubleLine }],
  // Above and below
  [0x23dc, { type: PARENTHESIS_TOP, Glyph: brackets.COperatorParenthesis }],
  [0x23dd, { type: PARENTHESIS_BOTTOM, Glyph: brackets.COperatorParenthesis }],
  [0x23de, { type: BRACKET_CURLY_TOP }],
  [0x23df, { type: BRACKET_CURLY_BOTTOM }],
  [0x23b4, { type: SQUARE_TOP, Glyph: brackets.CSquareBracket }],
  [0x23b5, { type: SQUARE_BOTTOM, Glyph: brackets.CSquareBracket }],
  [0x2190, { type: ARROW_LEFT, Glyph: arrows.CSingleArrow, ...arrow }],
  [0x2192, { type: ARROW_RIGHT, Glyph: arrows.CSingleArrow, ...arrow, ...reversed }],
  [0x2194, { type: ARROW_LR, Glyph: arrows.CLeftRightArrow, ...arrow }],
  [0x21d0, { type: DOUBLE_LEFT_ARROW, Glyph: arrows.CDoubleArrow, ...arrow }],
  [0x21d2, { type: DOUBLE_RIGHT_ARROW, Glyph: arrows.CDoubleArrow, ...arrow, ...reversed }],
  [0x21d4, { type: DOUBLE_ARROW_LR, Glyph: arrows.CLR_DoubleArrow, ...arrow }],
  // Accents
  [0x302, { type: ACCENT_CIRCUMFLEX, Glyph: arrows.CAccentCircumflex, isFlipped: true }],
  [0x30c, { type: ACCENT_CARON, Glyph: arrows.CAccentCircumflex }],
  [0x303, { type: ACCENT_TILDE, Glyph: arrows.CAccentTilde }],
  [0x306, { type: ACCENT_BREVE, Glyph: arrows.CAccentBreve, isFlipped: true }],
  [0x305, { type: ACCENT_LINE, Glyph: arrows.CAccentLine }],
  [0x33f, { type: ACCENT_DOUBLE_LINE, Glyph: arrows.CAccentDoubleLine }],
  [0x333, { type: ACCENT_DOUBLE_LINE, Glyph: arrows.CAccentDoubleLine }],
  ...[0xaf, 0x203e, 0x332, 0x2581].map((code) => [code, { type: ACCENT_LINE, Glyph: arrows.CAccentLine }] as const),
  [0x20d6, { type: ACCENT_ARROW_LEFT, Glyph: arrows.CCombiningArrow }],
  [0x20d7, { type: ACCENT_ARROW_RIGHT, Glyph: arrows.CCombiningArrow, ...reversed }],
  [0x20e1, { type: ACCENT_ARROW_LR, Glyph: arrows.CCombining_LR_Arrow }],
  [0x20d0, { type: ACCENT_HALF_ARROW_LEFT, Glyph: arrows.CCombiningHalfArrow }],
  [0x20d1, { type: ACCENT_HALF_ARROW_RIGHT, Glyph: arrows.CCombiningHalfArrow, ...reversed }],
  ...[0x300, 0x301, 0x307, 0x308, 0x30a, 0x20db, 0x20dc].map((code) => [code, dots] as const),
]);

/** The character of a kind that is given without one. */
export function signOfKind(type: number | undefined): number | undefined {
  // A Map is walked in the order in which its entries were put in, so the first character of a
  // kind wins: BRACKET_ANGLE_LEFT gives 0x27e8, and ACCENT_LINE gives 0x305. Moving an entry up
  // can change the answer.
  for (const [code, kind] of glyphKinds) if (kind.type === type) return code;
  // Reached for OPERATOR_EMPTY, which has no entry, and for a kind that is undefined.
  return undefined;
}
