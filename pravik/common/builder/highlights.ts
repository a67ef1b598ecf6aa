// The names of the colours that text is highlighted with.

type Color = readonly [r: number, g: number, b: number];

/**
 * No two names share a colour, so the search from colour to name has at most one answer.
 */
const colors: Readonly<Record<string, Color>> = {
  black: [0, 0, 0],
  blue: [0, 0, 255],
  cyan: [0, 255, 255],
  green: [0, 255, 0],
  magenta: [255, 0, 255],
  red: [255, 0, 0],
  yellow: [255, 255, 0],
  white: [255, 255, 255],
  darkBlue: [0, 0, 139],
  darkCyan: [0, 139, 139],
  darkGreen: [0, 100, 0],
  darkMagenta: [128, 0, 128],
  darkRed: [139, 0, 0],
  darkYellow: [128, 128, 0],
  darkGray: [169, 169, 169],
  lightGray: [211, 211, 211],
};

export const highlightNames = Object.keys(colors);

export interface HighlightColor {
  readonly r: number;
  readonly g: number;
  readonly b: number;
}

/**
 * Names must match exactly, capitals included. "none" isn't in the table and gives undefined.
 */
export function private_getHighlightColorByName(name: string): HighlightColor | undefined {
  if (!Object.hasOwn(colors, name)) return undefined;
  const [r, g, b] = colors[name]!;
  return { r, g, b };
}

/**
 * Both -1 and a missing colour mean "none", while a colour outside the table gives undefined. For
 * 128, 0, 128 the joined text "128,0,128" finds darkMagenta.
 */
export const private_getHighlightNameByColor = (color: HighlightColor | -1 | null | undefined): string | undefined =>
  color === -1 || !color
    ? 'none'
    : Object.keys(colors).find((name) => colors[name]!.join() === [color.r, color.g, color.b].join());
