import { c_oKweLineCap, type DashName, dashNames } from '../../base/codes/drawing.ts';

/** The kinds of drawings made elsewhere, which also come in half and in double length. */
const diagram = {
  Dash: [6, 3],
  Dot: [1, 3],
  DashDot: [6, 3, 1, 3],
  DashDotDot: [6, 3, 1, 3, 1, 3],
  DashDashDot: [6, 3, 6, 3, 1, 3],
  LongDashShortDash: [12, 3, 4, 3],
  LongDashShortDashShortDash: [12, 3, 4, 3, 4, 3],
};

const scaled = (prefix: string, factor: number): [string, number[]][] =>
  Object.entries(diagram).map(([name, lengths]) => [`vsdx${prefix}${name}`, lengths.map((length) => length * factor)]);

const patterns: Partial<Record<DashName, number[]>> = {
  dash: [4, 3],
  dashDot: [4, 3, 1, 3],
  dot: [1, 3],
  lgDash: [8, 3],
  lgDashDot: [8, 3, 1, 3],
  lgDashDotDot: [8, 3, 1, 3, 1, 3],
  sysDash: [3, 1],
  sysDashDot: [3, 1, 1, 1],
  sysDashDotDot: [3, 1, 1, 1, 1, 1],
  sysDot: [1, 1],
  ...Object.fromEntries([...scaled('', 1), ...scaled('Half', 0.5), ...scaled('Double', 2)]),
  vsdxHalfHalfDash: diagram.Dash.map((length) => length / 4),
};

/** Dash and gap lengths in line widths, by the code of the pattern; solid lines have none. */
export const DashPatternPresets: readonly (readonly number[] | undefined)[] = dashNames.map((name) => patterns[name]);

/** A dash without any length would have no direction. */
const shortest = 0.01;

/**
 * The pattern as renderers take it. They draw round and square ends beyond the dashes, half a width at either side, which would
 * leave nothing of the narrowest gaps.
 */
export function dashesOf(code: number | null | undefined, cap?: number | null): readonly number[] | undefined {
  const preset = DashPatternPresets[code ?? -1];
  if (!preset || !cap || cap === c_oKweLineCap.flat) return preset;
  const within = (dash: number): number => Math.max(shortest, dash - 1);
  return preset.map((length, place) => {
    const before = preset[place - 1] ?? 0;
    return place % 2 ? length + before - within(before) : within(length);
  });
}
