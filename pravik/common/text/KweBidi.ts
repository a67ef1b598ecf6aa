import { g_oTextMeasurer } from '../base/globals.ts';
import { GetGraphemeCodePoints, GetGraphemeFont, NO_GRAPHEME } from '../fonts/graphemes.ts';
import { ClassRuns, readPairs } from './classRuns.ts';
import { bidiNames, bidiRuns, bracketPairs, mirrorPairs } from './unicodeData.ts';

export const FLAG = {
  RTL: 1,
  ARABIC: 2,
  STRONG: 16,
  WEAK: 32,
  NEUTRAL: 64,
  SENTINEL: 128,
  LETTER: 256,
  NUMBER: 512,
  NUMBER_SEP_TER: 1024,
  SPACE: 2048,
  EXPLICIT: 4096,
  ISOLATE: 8192,
  SEPARATOR: 16384,
  OVERRIDE: 32768,
  ES: 65536,
  ET: 131072,
  CS: 262144,
  NSM: 524288,
  BN: 1048576,
  BS: 2097152,
  SS: 4194304,
  WS: 8388608,
  FS: 16777216,
  NOTE: 33554432,
} as const;

const { STRONG, LETTER, RTL, WEAK, NEUTRAL, NUMBER, NUMBER_SEP_TER, SPACE, EXPLICIT, ISOLATE } = FLAG;

/** Bidirectional classes; their bits tell what a class has in common with others. */
export const TYPE = {
  L: STRONG | LETTER,
  R: STRONG | LETTER | RTL,
  AL: STRONG | LETTER | FLAG.ARABIC | RTL,
  EN: WEAK | NUMBER,
  ES: WEAK | NUMBER_SEP_TER | FLAG.ES,
  ET: WEAK | NUMBER_SEP_TER | FLAG.ET,
  AN: WEAK | NUMBER | FLAG.ARABIC,
  CS: WEAK | NUMBER_SEP_TER | FLAG.CS,
  NSM: WEAK | FLAG.NSM,
  BN: WEAK | SPACE | FLAG.BN,
  B: NEUTRAL | SPACE | FLAG.SEPARATOR | FLAG.BS,
  S: NEUTRAL | SPACE | FLAG.SEPARATOR | FLAG.SS,
  WS: NEUTRAL | SPACE | FLAG.WS,
  ON: NEUTRAL,
  LRE: STRONG | EXPLICIT,
  LRO: STRONG | EXPLICIT | FLAG.OVERRIDE,
  RLE: STRONG | EXPLICIT | RTL,
  RLO: STRONG | EXPLICIT | FLAG.OVERRIDE | RTL,
  PDF: WEAK | EXPLICIT,
  LRI: NEUTRAL | ISOLATE,
  RLI: NEUTRAL | ISOLATE | RTL,
  FSI: NEUTRAL | ISOLATE | FLAG.FS,
  PDI: NEUTRAL | WEAK | ISOLATE,
  PM: STRONG,
  /** The sign of a note goes with the last letter before it: behind a number it is no part of that. */
  NOTE: WEAK | FLAG.NOTE,
} as const;

/** The direction in which a piece of text is laid. */
export const DIRECTION = { L: TYPE.L, R: TYPE.R } as const;

/** Directions found in a text. */
export const DIRECTION_FLAG = { None: 0, LTR: 1, RTL: 2, Other: 4 } as const;

const types = bidiNames.split(' ').map((name) => TYPE[name as keyof typeof TYPE]);
let classes: ClassRuns | undefined;

/** The bidirectional class of a character. */
export function getType(codePoint: number): number {
  classes ??= new ClassRuns(bidiRuns);
  return types[classes.get(codePoint)]!;
}

/** Whether it is a letter of a script that runs from right to left. */
export function isLetterFromRight(codePoint: number): boolean {
  const type = getType(codePoint);
  return (type & FLAG.LETTER) !== 0 && (type & FLAG.RTL) !== 0;
}

let opening: Map<number, number> | undefined;
let closing: Map<number, number> | undefined;
let mirrors: Map<number, number> | undefined;

/** The bracket that closes an opening one. */
export function closingBracketOf(codePoint: number): number | undefined {
  opening ??= readPairs(bracketPairs);
  return opening.get(codePoint);
}

function openingBracketOf(codePoint: number): number | undefined {
  closing ??= new Map([...readPairs(bracketPairs)].map(([open, close]) => [close, open]));
  return closing.get(codePoint);
}

export const isClosingBracket = (codePoint: number): boolean => openingBracketOf(codePoint) !== undefined;

/** Whether a character looks the other way in text that runs right to left. */
export function isPairedBracket(codePoint: number): boolean {
  return getPairedBracket(codePoint) !== codePoint;
}

/** The bracket that faces a bracket, or any other character's mirrored form; the character itself without one. */
export function getPairedBracket(codePoint: number): number {
  mirrors ??= readPairs(mirrorPairs);
  return closingBracketOf(codePoint) ?? openingBracketOf(codePoint) ?? mirrors.get(codePoint) ?? codePoint;
}

/** Gives the grapheme of a character that goes with a grapheme's own, in the same font. */
function graphemesOf(characterFor: (codePoint: number) => number): (grapheme: number) => number {
  const found = new Map<number, number>();
  return (grapheme) => {
    const known = found.get(grapheme);
    if (known !== undefined) return known;
    const font = GetGraphemeFont(grapheme);
    const [codePoint] = GetGraphemeCodePoints(grapheme);
    let other = grapheme;
    if (font && codePoint !== undefined) {
      other = g_oTextMeasurer.GetGraphemeByUnicode(characterFor(codePoint), font.name, font.style);
      if (other === NO_GRAPHEME) other = grapheme;
    }
    found.set(grapheme, other);
    return other;
  };
}

/** The grapheme of the mirrored character in the same font. */
export const getPairedBracketGrapheme = graphemesOf(getPairedBracket);

/** The grapheme of the character as it is written: shaping turns brackets round among letters that run right to left. */
export const getWrittenBracketGrapheme = graphemesOf((codePoint) => codePoint);
