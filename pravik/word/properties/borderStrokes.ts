/*
 * Turns a border's kind and size into what is drawn: the widths of its lines and gaps, its dash
 * pattern, and whether it is wavy. Each lookup goes from the number to a name in `borderKinds` and
 * then by that name; an undefined kind counts as index 1.
 */
import { borderKinds } from '../../common/base/codes/documentProperties.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';

/**
 * Fixed widths in millimetres, so `size` has to be in millimetres too.
 */
const thin = 0.75 * g_dKoef_pt_to_mm;
const thick = 1.5 * g_dKoef_pt_to_mm;

type Kind = (typeof borderKinds)[number];
type Widths = (size: number) => readonly number[];

/** Kinds of several parallel lines: the widths of the lines and, between them, of the gaps, from the left or the top. */
const severalLines: { readonly [K in Kind]?: Widths } = {
  double: (size) => [size, size, size],
  triple: (size) => [size, size, size, size, size],
  thinThickSmallGap: (size) => [thin, thin, size],
  thickThinSmallGap: (size) => [size, thin, thin],
  thinThickThinSmallGap: (size) => [thin, thin, size, thin, thin],
  thinThickMediumGap: (size) => [size / 2, size / 2, size],
  thickThinMediumGap: (size) => [size, size / 2, size / 2],
  thinThickThinMediumGap: (size) => [size / 2, size / 2, size, size / 2, size / 2],
  // Here `size` is the gap and the lines keep fixed widths; in the small-gap kinds it is the thick
  // line.
  thinThickLargeGap: (size) => [thin, size, thick],
  thickThinLargeGap: (size) => [thick, size, thin],
  thinThickThinLargeGap: (size) => [thin, size, thick, size, thin],
  wave: (size) => [2 * size],
  doubleWave: (size) => [2 * size, size, 2 * size],
};

/** Lengths of dashes and of the gaps behind them, in widths of the line. */
export const dashes = {
  dotted: [1, 1],
  dash: [4, 3],
  shortGap: [3, 1],
  longDash: [8, 3],
  dotDash: [4, 3, 1, 3],
  dotDotDash: [4, 3, 1, 3, 1, 3],
} as const;

const dashedKinds: { readonly [K in Kind]?: readonly number[] } = {
  dotted: dashes.dotted,
  dashed: dashes.dash,
  dashSmallGap: dashes.shortGap,
  dotDash: dashes.dotDash,
  dashDotStroked: dashes.dotDash,
  dotDotDash: dashes.dotDotDash,
};

/**
 * Lines and gaps alternate, so the count is odd: `double` at 0.5 gives 0.5, 0.5, 0.5, which is 1.5
 * across. Kinds missing from the table, dashed ones too, give one line of `size`.
 */
export const strokesOf = (kind: number | undefined, size: number): readonly number[] =>
  severalLines[borderKinds[kind ?? 1]!]?.(size) ?? [size];

/**
 * Undefined for kinds that have no dash pattern.
 */
export const dashOf = (kind: number | undefined): readonly number[] | undefined => dashedKinds[borderKinds[kind ?? 1]!];

export const isWave = (kind: number | undefined): boolean => {
  const name = borderKinds[kind ?? 1];
  return name === 'wave' || name === 'doubleWave';
};
