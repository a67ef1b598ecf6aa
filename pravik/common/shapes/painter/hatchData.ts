/*
 * Builds, once when the module loads, a mask of 8 by 8 bytes for each pattern name. Every name has
 * a rule that says whether the pixel at a column and row belongs to the foreground; small
 * factories make the regular rules, and the irregular ones are drawn out as text. The masks are
 * then joined in the order of `patternNames`, the same order that gives the offsets, so a mask
 * starts at its offset times 64.
 */
import { type PatternName, patternNames } from '../../base/codes/drawing.ts';

/** Patterns repeat after this many pixels in both directions. */
export const HATCH_TX_SIZE = 8;

/**
 * Both coordinates must be whole numbers from 0 to 7: `spread` and `drawn` index their rows with
 * them unchecked.
 */
type Rule = (x: number, y: number) => boolean;

/** Even spreads of pixels: a pixel is set when its place in this order comes before the wanted share. */
const order = [
  [0, 32, 8, 40, 2, 34, 10, 42],
  [48, 16, 56, 24, 50, 18, 58, 26],
  [12, 44, 4, 36, 14, 46, 6, 38],
  [60, 28, 52, 20, 62, 30, 54, 22],
  [3, 35, 11, 43, 1, 33, 9, 41],
  [51, 19, 59, 27, 49, 17, 57, 25],
  [15, 47, 7, 39, 13, 45, 5, 37],
  [63, 31, 55, 23, 61, 29, 53, 21],
];
/**
 * The order holds each number from 0 to 63 once, so the rounded share is the exact count of pixels
 * set: 5 percent gives 3.2, hence the three places 0, 1 and 2. A denser spread keeps all pixels of
 * a thinner one.
 */
const spread =
  (percent: number): Rule =>
  (x, y) =>
    order[y]![x]! < Math.round((percent * 64) / 100);

/** Diagonals, falling to the right or rising, every `step` pixels and `width` wide. */
const falling =
  (step: number, width = 1): Rule =>
  (x, y) =>
    (x - y + 8) % step < width;
/**
 * This sum is never negative. The difference in `falling` can be, and `%` would keep its sign, so
 * 8 is added there; as a multiple of the steps 4 and 8 it does not shift the lines.
 */
const rising =
  (step: number, width = 1): Rule =>
  (x, y) =>
    (x + y) % step < width;

const either =
  (first: Rule, second: Rule): Rule =>
  (x, y) =>
    first(x, y) || second(x, y);

/**
 * A step has to divide 8, or the spacing breaks where copies meet. With step 4 and width 2, rows
 * 0, 1, 4 and 5 are set.
 */
const row =
  (step: number, width = 1): Rule =>
  (_, y) =>
    y % step < width;
const column =
  (step: number, width = 1): Rule =>
  (x) =>
    x % step < width;

/** A pattern drawn out, a row of pixels each. */
const drawn =
  (...rows: string[]): Rule =>
  (x, y) =>
    rows[y]![x] === '#';

/**
 * The order of entries here is free, since the masks follow `patternNames`.
 */
const rules: Record<PatternName, Rule> = {
  pct5: spread(5),
  pct10: spread(10),
  pct20: spread(20),
  pct25: spread(25),
  pct30: spread(30),
  pct40: spread(40),
  pct50: spread(50),
  pct60: spread(60),
  pct70: spread(70),
  pct75: spread(75),
  pct80: spread(80),
  pct90: spread(90),
  horz: row(8),
  vert: column(8),
  ltHorz: row(4),
  ltVert: column(4),
  dkHorz: row(4, 2),
  dkVert: column(4, 2),
  narHorz: row(2),
  narVert: column(2),
  // Half a line in row 0 and the other half in row 4, so the dashes are staggered.
  dashHorz: (x, y) => (y === 0 && x < 4) || (y === 4 && x >= 4),
  dashVert: (x, y) => (x === 0 && y < 4) || (x === 4 && y >= 4),
  cross: either(row(8), column(8)),
  dnDiag: falling(8),
  upDiag: rising(8),
  ltDnDiag: falling(4),
  ltUpDiag: rising(4),
  dkDnDiag: falling(4, 2),
  dkUpDiag: rising(4, 2),
  wdDnDiag: falling(8, 3),
  wdUpDiag: rising(8, 3),
  dashDnDiag: (x, y) => y < 4 && falling(4)(x, y),
  // Moving the row by one keeps each dash whole: it runs from column 3 in row 0 to column 0 in row
  // 3. Unmoved, the one from column 0 would go on at column 7.
  dashUpDiag: (x, y) => y < 4 && rising(4)(x, y + 1),
  diagCross: either(falling(8), rising(8)),
  smCheck: (x, y) => (x >> 1) % 2 === (y >> 1) % 2,
  // Blocks of four have only the indices 0 and 1, so equality is enough without the parity that
  // `smCheck` needs: (5, 6) is set, (5, 2) is not.
  lgCheck: (x, y) => x >> 2 === y >> 2,
  smGrid: either(row(4), column(4)),
  lgGrid: either(row(8), column(8)),
  dotGrid: (x, y) => (y === 0 && x % 2 === 0) || (x === 0 && y % 2 === 0),
  smConfetti: drawn('#.......', '....#...', '.#......', '......#.', '...#....', '.......#', '..#.....', '.....#..'),
  lgConfetti: drawn('#.##...#', '..##....', '##...##.', '##...##.', '...##...', '##.##...', '##....##', '......##'),
  horzBrick: drawn('########', '#.......', '#.......', '#.......', '########', '....#...', '....#...', '....#...'),
  diagBrick: drawn('.......#', '......#.', '.....#..', '....#...', '...##...', '..#..#..', '.#....#.', '#......#'),
  solidDmnd: drawn('...#....', '..###...', '.#####..', '#######.', '.#####..', '..###...', '...#....', '........'),
  openDmnd: drawn('#.....#.', '.#...#..', '..#.#...', '...#....', '..#.#...', '.#...#..', '#.....#.', '.......#'),
  dotDmnd: drawn('#.......', '........', '..#...#.', '........', '....#...', '........', '..#...#.', '........'),
  plaid: drawn('#.#.#.#.', '.#.#.#.#', '#.#.#.#.', '.#.#.#.#', '####....', '####....', '####....', '####....'),
  sphere: drawn('.###.###', '#...#..#', '#...####', '#...####', '.###.###', '#..##...', '#####...', '#####...'),
  weave: drawn('#...#...', '.#.#.#..', '..#...#.', '.#...#.#', '#...#...', '.#.#...#', '..#...#.', '...#.#.#'),
  divot: drawn('........', '...#....', '....#...', '...#....', '........', '#.......', '.......#', '#.......'),
  shingle: drawn('......##', '#....#..', '.#..#...', '..##....', '....##..', '......#.', '.......#', '.......#'),
  wave: drawn('........', '...##...', '..#..#.#', '##......', '........', '...##...', '..#..#.#', '##......'),
  trellis: drawn('########', '.##..##.', '########', '#..##..#', '########', '.##..##.', '########', '#..##..#'),
  zigZag: drawn('#......#', '.#....#.', '..#..#..', '...##...', '#......#', '.#....#.', '..#..#..', '...##...'),
};

/** Where the mask of each pattern stands in the data, counted in patterns. */
export const global_hatch_offsets: Record<string, number | undefined> = Object.fromEntries(
  patternNames.map((name, index) => [name, index]),
);

/** The masks of all patterns, row by row: 0 is a pixel of the foreground. */
export const global_hatch_data = Uint8Array.from(
  patternNames.flatMap((name) =>
    Array.from({ length: HATCH_TX_SIZE * HATCH_TX_SIZE }, (_, at) =>
      rules[name](at % HATCH_TX_SIZE, Math.floor(at / HATCH_TX_SIZE)) ? 0 : 255,
    ),
  ),
);
