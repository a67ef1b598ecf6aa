/*
 * Supplies format, label, alignment and indents for one level of a built-in list, from a kind and
 * a level counted from 0. `getLevelTemplate` finds lists of several levels in a table of
 * functions; `getSingleLevelTemplate` builds a single level from a table of formats and closing
 * signs. Both end in `bulletedLevel` when nothing else fits. Some kinds read arrays with one row
 * for each of nine levels, so the level has to lie between 0 and 8.
 */
import {
  c_oKweNumberingFormat as formats,
  c_oKweMultiLevelNumbering as kinds,
  c_oKweNumberingLevel as singleKinds,
  c_oKweNumberingSuff as suffixes,
} from '../../common/base/codes/numberingFormats.ts';
import { align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';

// The lists that the editor makes by itself. Lengths are points.

export interface LevelTemplate {
  format: number;
  /** The label as files write it: `%1.` */
  text: string;
  /**
   * Left out where the template does not settle the alignment; the same goes for `suff` and
   * `font`.
   */
  jc?: number;
  suff?: number;
  font?: string;
  left: number;
  /**
   * Counted from `left`: with 36 and -18 the label starts at 18 and the text hangs at 36.
   */
  first: number;
}

const step = 36;
const narrowStep = 18;
const hanging = -18;
/** Labels that end at their place need less room before the text. */
const hangingOfRight = -9;

const bullets = [
  ['\u00b7', 'Symbol'],
  ['o', 'Courier New'],
  ['\u00a7', 'Wingdings'],
] as const;

/**
 * The three signs come round again: level 4 takes the second one, 4 % 3 = 1, with a left indent of
 * 36 * 5 = 180.
 */
const bulletedLevel = (level: number): LevelTemplate => {
  const [text, font] = bullets[level % 3]!;
  return { format: formats.Bullet, text, font, left: step * (level + 1), first: hanging };
};

const { Decimal, LowerLetter, UpperLetter, LowerRoman, UpperRoman } = formats;
/**
 * Picked by level % 3, so level 3 is decimal again.
 */
const byThree = [Decimal, LowerLetter, LowerRoman] as const;

/**
 * Levels count from 0 but placeholders from 1: level 0 gives `%1`.
 */
const own = (level: number): string => `%${level + 1}`;
/** The numbers of all levels down to this one. */
const path = (level: number): string => Array.from({ length: level + 1 }, (_, i) => `%${i + 1}.`).join('');

/** Left and first-line indents of the levels of 1., 1.1., 1.1.1. */
const legalIndents = [
  [18, -18],
  [39.6, -21.6],
  [61.2, -25.2],
  [86.4, -32.4],
  [111.6, -39.6],
  [136.8, -46.8],
  [162, -54],
  [187.2, -61.2],
  [216, -72],
] as const;

/**
 * Read by the level itself without a remainder, so there has to be a row for each level.
 */
const manyBullets = [
  ['\u0076', 'Wingdings'],
  ['\u00d8', 'Wingdings'],
  ['\u00a7', 'Wingdings'],
  ['\u00b7', 'Symbol'],
  ['\u00a8', 'Symbol'],
  ['\u00d8', 'Wingdings'],
  ['\u00a7', 'Wingdings'],
  ['\u00b7', 'Symbol'],
  ['\u00a8', 'Symbol'],
] as const;

/** Articles, sections, then clauses with letters and small Roman numbers in turn. */
const articles: readonly LevelTemplate[] = [
  { format: UpperRoman, text: 'Article %1.', left: 0, first: 0 },
  { format: formats.DecimalZero, text: 'Section %1.%2', left: 0, first: 0 },
  { format: LowerLetter, text: '(%3)', left: 36, first: -21.6 },
  { format: LowerRoman, text: '(%4)', left: 43.2, first: -7.2, jc: align_Right },
  { format: Decimal, text: '%5)', left: 50.4, first: -21.6 },
  { format: LowerLetter, text: '%6)', left: 57.6, first: -21.6 },
  { format: LowerRoman, text: '%7)', left: 64.8, first: -14.4, jc: align_Right },
  { format: LowerLetter, text: '%8.', left: 72, first: -21.6 },
  { format: LowerRoman, text: '%9.', left: 79.2, first: -7.2, jc: align_Right },
];

/**
 * The placeholder in each row is the row's index plus one, as a level shows only its own number
 * here.
 */
const outline = [
  [UpperRoman, '%1.'],
  [UpperLetter, '%2.'],
  [Decimal, '%3.'],
  [LowerLetter, '%4)'],
  [Decimal, '(%5)'],
  [LowerLetter, '(%6)'],
  [LowerRoman, '(%7)'],
  [LowerLetter, '(%8)'],
  [LowerRoman, '(%9)'],
] as const;

/**
 * The entries are functions because text and indents depend on the level; nothing is built until a
 * level is asked for.
 */
const templates: Readonly<Record<number, (level: number) => LevelTemplate>> = {
  [kinds.Numbered]: (level) => {
    // Levels 2, 5 and 8 are Roman. Level 2 gives `%3.`, aligned right, with a left indent of 108
    // and a first line of -9.
    const isRoman = level % 3 === 2;
    return {
      format: byThree[level % 3]!,
      text: `${own(level)}.`,
      jc: isRoman ? align_Right : align_Left,
      left: step * (level + 1),
      first: isRoman ? hangingOfRight : hanging,
    };
  },
  // Steps are half as wide as in the numbered list, and Roman levels hang like the others: level 2
  // gives `%3)` at 54 with -18.
  [kinds.MultiLevel_1_a_i]: (level) => ({
    format: byThree[level % 3]!,
    text: `${own(level)})`,
    left: narrowStep * (level + 1),
    first: hanging,
  }),
  // Each label repeats the numbers above it, `%1.%2.%3.` on level 2, so the hanging part widens
  // from 18 to 72 to make room.
  [kinds.MultiLevel_1_11_111]: (level) => {
    const [left, first] = legalIndents[level]!;
    return { format: Decimal, text: path(level), left, first };
  },
  [kinds.MultiLevel_Bullet]: (level) => {
    const [text, font] = manyBullets[level]!;
    return { format: formats.Bullet, text, font, left: narrowStep * (level + 1), first: hanging };
  },
  // Hands out the shared row itself, not a copy: a caller that changed it would change the list
  // for all later calls.
  [kinds.MultiLevel_Article_Section]: (level) => articles[level]!,
  // Only the top level has a label; the others get neither text nor suffix, and no indent.
  [kinds.MultiLevel_Chapter]: (level) =>
    level === 0
      ? { format: Decimal, text: 'Chapter %1', suff: suffixes.Space, left: 0, first: 0 }
      : { format: formats.None, text: '', suff: suffixes.None, left: 0, first: 0 },
  [kinds.MultiLevel_I_A_1]: (level) => {
    const [format, text] = outline[level]!;
    return { format, text, left: step * level, first: 0 };
  },
  [kinds.MultiLevel_1_11_111_NoInd]: (level) => {
    // The first line takes back the whole left indent, so labels of all levels start at 0: level 2
    // has 21.6 + 14.4 = 36 and -36.
    const left = 21.6 + 7.2 * level;
    return { format: Decimal, text: path(level), left, first: -left };
  },
};

/** A level of a ready-made list: a `c_oKweMultiLevelNumbering` number. Bullets for every other number. */
export const getLevelTemplate = (kind: number | undefined, level: number): LevelTemplate =>
  (templates[kind ?? -1] ?? bulletedLevel)(level);

/**
 * The third entry alone decides on right alignment, not the name of the kind: `DecimalDot_Right`
 * has none and is aligned left.
 */
const singles: Readonly<Record<number, readonly [format: number, close: string, isRight?: boolean] | undefined>> = {
  [singleKinds.DecimalDot_Right]: [Decimal, '.'],
  [singleKinds.DecimalDot_Left]: [Decimal, '.'],
  [singleKinds.DecimalBracket_Right]: [Decimal, ')'],
  [singleKinds.DecimalBracket_Left]: [Decimal, ')'],
  [singleKinds.LowerLetterDot_Left]: [LowerLetter, '.'],
  [singleKinds.LowerLetterBracket_Left]: [LowerLetter, ')'],
  [singleKinds.UpperLetterDot_Left]: [UpperLetter, '.'],
  [singleKinds.UpperLetterBracket_Left]: [UpperLetter, ')'],
  [singleKinds.LowerRomanDot_Right]: [LowerRoman, '.', true],
  [singleKinds.LowerRomanBracket_Left]: [LowerRoman, ')'],
  [singleKinds.UpperRomanDot_Right]: [UpperRoman, '.', true],
  [singleKinds.UpperRomanBracket_Left]: [UpperRoman, ')'],
};

/** Digits of this variant stand at the margin; those of the other one, a step from it. */
const atMargin: readonly number[] = [singleKinds.DecimalDot_Left, singleKinds.DecimalBracket_Left];

/** One level by its kind, a `c_oKweNumberingLevel` number; bullets take the text, or their usual sign. */
export function getSingleLevelTemplate(kind: number, level: number, text?: string | null): LevelTemplate {
  const left = step * (level + 1);
  // A kind outside the table, such as a bullet, gives undefined here and goes on to the cases
  // below.
  const single = singles[kind];
  if (single) {
    const [format, close, isRight] = single;
    return {
      format,
      text: own(level) + close,
      jc: isRight ? align_Right : align_Left,
      left: atMargin.includes(kind) ? left - narrowStep : left,
      first: isRight ? hangingOfRight : hanging,
    };
  }
  if (kind === singleKinds.None) return { format: formats.None, text: '', suff: suffixes.None, left: 0, first: 0 };
  // An empty or null text counts as none. A given text comes without a font, while the usual signs
  // bring theirs.
  return text ? { format: formats.Bullet, text, left, first: hanging } : bulletedLevel(level);
}
