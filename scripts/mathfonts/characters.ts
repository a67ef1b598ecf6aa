// Which characters the letters of old math fonts stand for, by the families that take their places.

const lettersOf = (
  first: number,
  exceptions: Readonly<Record<string, number>> = {},
): [code: number, character: number][] =>
  Array.from({ length: 26 }, (_, index) => [
    0x41 + index,
    exceptions[String.fromCharCode(0x41 + index)] ?? first + index,
  ]);

const overbrace = 0x23de;
const underbrace = 0x23df;
const places = ['left', 'line', 'middle', 'line', 'right'] as const;
/** A brace is put together of pieces: the ends, the middle, and lines of any length between them. */
const piece = (brace: number, place: (typeof places)[number]): number => ((places.indexOf(place) + 1) << 24) | brace;
/** Which piece of a sign a number means, from 0 on; nothing for a whole character. */
export const pieceOf = (character: number): number | undefined => (character >> 24 ? (character >> 24) - 1 : undefined);

/** Signs that Symbol lacks. Two families have them at the same codes. */
const extra: readonly (readonly [letter: string, character: number])[] = [
  ['$', 0x02c6],
  ['%', 0x02dc],
  ['&', 0x02d9],
  [')', 0x2322],
  ['1', piece(underbrace, 'left')],
  ['2', piece(underbrace, 'middle')],
  ['3', piece(underbrace, 'right')],
  ['4', piece(underbrace, 'line')],
  ['6', piece(overbrace, 'left')],
  ['7', piece(overbrace, 'middle')],
  ['8', piece(overbrace, 'right')],
  [':', 0x223d],
  ['C', 0x2210],
  ['I', 0x22c2],
  ['K', 0x2026],
  ['L', 0x22ef],
  ['M', 0x22ee],
  ['N', 0x22f0],
  ['O', 0x22f1],
  ['P', 0x2225],
  ['Q', 0x2235],
  ['U', 0x22c3],
  ['V', 0x25b3],
  ['Y', 0x25b1],
  ['e', 0x2299],
  ['f', 0x227b],
  ['h', 0x210f],
  ['l', 0x2113],
  ['m', 0x2213],
  ['o', 0x2218],
  ['p', 0x227a],
  ['r', 0x2192],
  ['s', 0x2190],
  ['u', 0x23af],
];

export interface MathFont {
  readonly family: string;
  readonly file: string;
  /** The faces whose place it takes, in lower case. */
  readonly faces: readonly string[];
  readonly characters: readonly (readonly [code: number, character: number])[];
}

export const mathFonts: readonly MathFont[] = [
  {
    family: 'Formula Extra',
    file: 'FormulaExtra.ttf',
    faces: ['mt extra', 'euclid extra'],
    characters: extra.map(([letter, character]) => [letter.charCodeAt(0), character]),
  },
  {
    family: 'Formula Script',
    file: 'FormulaScript.ttf',
    faces: ['euclid math one'],
    // Those that Unicode had before the others stand elsewhere.
    characters: lettersOf(0x1d49c, {
      B: 0x212c,
      E: 0x2130,
      F: 0x2131,
      H: 0x210b,
      I: 0x2110,
      L: 0x2112,
      M: 0x2133,
      R: 0x211b,
    }),
  },
  {
    family: 'Formula Double',
    file: 'FormulaDouble.ttf',
    faces: ['euclid math two'],
    characters: lettersOf(0x1d538, { C: 0x2102, H: 0x210d, N: 0x2115, P: 0x2119, Q: 0x211a, R: 0x211d, Z: 0x2124 }),
  },
  {
    family: 'Formula Fences',
    file: 'FormulaFences.ttf',
    faces: ['fences', 'euclid fence'],
    characters: Array.from('()[]{}|/\\', (letter) => [letter.charCodeAt(0), letter.charCodeAt(0)] as const),
  },
];
