import { allBorderKinds, borderKinds } from '../base/codes/binary/documentProperties.ts';
import { g_dKoef_pt_to_mm } from '../base/units.ts';

const thin = 0.75 * g_dKoef_pt_to_mm;
const thick = 1.5 * g_dKoef_pt_to_mm;

type Kind = (typeof borderKinds)[number] | `basic${'ThinLines' | `Wide${'Inline' | 'Midline' | 'Outline'}`}`;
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
  thinThickLargeGap: (size) => [thin, size, thick],
  thickThinLargeGap: (size) => [thick, size, thin],
  thinThickThinLargeGap: (size) => [thin, size, thick, size, thin],
  wave: (size) => [2 * size],
  doubleWave: (size) => [2 * size, size, 2 * size],
  threeDEmboss: (size) => [thin, size, thin],
  threeDEngrave: (size) => [thin, size, thin],
  basicThinLines: (size) => [size, 2 * size, size, 2 * size, size],
  basicWideInline: (size) => [size, size, 4 * size, size, size],
  basicWideMidline: (size) => [size, 2 * size, 2 * size, 2 * size, size],
  basicWideOutline: (size) => [2 * size, size, 2 * size, size, 2 * size],
};

/** How light the lines of a kind are that seems to stand out or to lie deeper; it has no gaps. */
type Shade = 'light' | 'plain' | 'dark';
const raised: { readonly [K in Kind]?: (isFar: boolean) => readonly Shade[] } = {
  threeDEmboss: () => ['light', 'plain', 'dark'],
  threeDEngrave: () => ['dark', 'plain', 'light'],
  outset: (isFar) => [isFar ? 'dark' : 'light'],
  inset: (isFar) => [isFar ? 'light' : 'dark'],
};

const nameOf = (kind: number | undefined): Kind => allBorderKinds[kind ?? 1] as Kind;
/** Files tell the size of pictures in points, and that of lines in eighths. */
const artScale = 8;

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

/** In points. Files can ask for borders that are wider than the page, and leave it to us what they get. */
const widest = { several: 12, art: 31, plain: 100 } as const;
const limited = (size: number, points: number): number => Math.min(size, points * g_dKoef_pt_to_mm);

export const strokesOf = (kind: number | undefined, size: number): readonly number[] =>
  severalLines[nameOf(kind)]?.(limited(size, widest.several)) ?? [
    artOf(kind) ? limited(artScale * size, widest.art) : limited(size, widest.plain),
  ];

export const dashOf = (kind: number | undefined): readonly number[] | undefined => dashedKinds[nameOf(kind)];

/** The shades of the lines, from the left or the top; a far side lies at the right or below. */
export const shadesOf = (kind: number | undefined, isFar: boolean): readonly Shade[] | undefined =>
  raised[nameOf(kind)]?.(isFar);

/** The name of a border that is made of pictures. */
export const artOf = (kind: number | undefined): string | null =>
  kind !== undefined && kind >= borderKinds.length && !severalLines[nameOf(kind)] ? nameOf(kind) : null;

export const isWave = (kind: number | undefined): boolean => {
  const name = nameOf(kind);
  return name === 'wave' || name === 'doubleWave';
};
