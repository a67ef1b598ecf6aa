/*
 * Draws the bars and icons that conditional formats put into a cell, using plain fills and lines.
 * A bar is placed by shares of the cell's inner width and painted at once. Icons are built when
 * the module loads: point lists in a square from 0 to 1 are combined into Paint functions, which
 * wait in a table by set and index until drawIcon calls one with a box. As the table is built from
 * the constants above it, shapes, colours and helpers must be declared before it.
 */
import { EIconSetType as Icons } from '../../../common/base/codes/binary/spreadsheetRules.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { CellBar, CellIcon } from '../../rules/ConditionalFormats.ts';
import type { Color } from '../../styles/colors.ts';
import type { Box } from '../SheetMetrics.ts';

type Point = readonly [x: number, y: number];
type Paint = (graphics: CGraphicsBase, box: Box) => void;

/**
 * Room in millimetres between a mark and the edges of its cell.
 */
const inset = 0.35;
const steps = 24;

const thinLine = 0.15;

const channelsOf = ({ rgb }: Color): readonly [r: number, g: number, b: number] => [
  (rgb >> 16) & 255,
  (rgb >> 8) & 255,
  rgb & 255,
];

/** Bars fade to their end: they are painted in steps, for every renderer can do that. */
export function drawBar(
  graphics: CGraphicsBase,
  { x, y, w, h }: Box,
  { start, end, color, isGradient, isLeft, border, axis, axisColor }: CellBar,
): void {
  // With w = 20.7 the inner width is 20, so a bar from 0.25 to 0.75 starts 5.35 from x and is 10
  // wide.
  const [left, width] = [x + inset + (w - 2 * inset) * start, (w - 2 * inset) * (end - start)];
  const [r, g, b] = channelsOf(color);
  // A share of 0 keeps the channel and 1 would make it 255: channel 100 at 0.5 gives 178.
  const lighter = (channel: number, share: number): number => Math.round(channel + (255 - channel) * share);
  const count = isGradient ? steps : 1;
  for (let step = 0; step < count; step++) {
    // The palest of the 24 steps has a share of 0.85 * 23 / 24, about 0.81, so the end never turns
    // quite white. For isLeft the order is reversed and the bar fades towards its left.
    const share = isGradient ? (0.85 * (isLeft ? count - 1 - step : step)) / count : 0;
    graphics.b_color1(lighter(r, share), lighter(g, share), lighter(b, share), 255);
    // Each step reaches a little under the next one, so that no seam is seen.
    const from = left + (width * step) / count;
    // Steps are one and a half times as wide as their distance, and the minimum keeps the last
    // one, or the single one of a plain bar, from passing the end.
    graphics.rect(from, y + inset, Math.min(left + width, from + (width / count) * 1.5) - from, h - 2 * inset);
    graphics.df();
  }
  if (border && width > 0) {
    graphics.p_color(...channelsOf(border), 255);
    const [right, top, bottom] = [left + width, y + inset, y + h - inset];
    for (const at of [top, bottom]) graphics.drawHorLine(0, at, left, right, thinLine);
    for (const at of [left, right]) graphics.drawVerLine(0, at, top, bottom, thinLine);
  }
  // An axis at 0 or 1 would fall on the edge of the inner width, so only one strictly between them
  // is drawn. It runs the full height of the cell, beyond the bar.
  if (axis === null || axis <= 0 || axis >= 1) return;
  graphics.p_color(...(axisColor ? channelsOf(axisColor) : ([0, 0, 0] as const)), 255);
  graphics.drawVerLine(0, x + inset + (w - 2 * inset) * axis, y, y + h, thinLine);
}

/**
 * Closes the path itself, so lists need not repeat their first point. An empty list adds no
 * points.
 */
function polygon(graphics: CGraphicsBase, points: readonly Point[]): void {
  graphics._s();
  for (const [index, [x, y]] of points.entries()) {
    if (index === 0) graphics._m(x, y);
    else graphics._l(x, y);
  }
  graphics._z();
  graphics.df();
  graphics._e();
}

/** Points of a square from (0, 0) to (1, 1), in a box. */
const placed = ({ x, y, w, h }: Box, points: readonly Point[]): Point[] =>
  points.map(([px, py]) => [x + px * w, y + py * h]);

/**
 * Goes clockwise from the top in shares of a full turn, as y grows downwards: from 0 to 0.25 it
 * ends at (1, 0.5). The 33 points make 32 chords.
 */
const circlePoints = (from = 0, to = 1): Point[] =>
  Array.from({ length: 33 }, (_, index) => {
    const angle = 2 * Math.PI * (from + ((to - from) * index) / 32) - Math.PI / 2;
    return [0.5 + 0.5 * Math.cos(angle), 0.5 + 0.5 * Math.sin(angle)];
  });

const arrow: readonly Point[] = [
  [0.5, 0],
  [1, 0.5],
  [0.7, 0.5],
  [0.7, 1],
  [0.3, 1],
  [0.3, 0.5],
  [0, 0.5],
];
/**
 * Turns clockwise about the centre, in quarters that may be fractions. The tip of the arrow at
 * (0.5, 0) comes to (1, 0.5) after one quarter and to (0.5, 1) after two.
 */
const turned = (points: readonly Point[], quarters: number): Point[] => {
  const [sin, cos] = [Math.sin((quarters * Math.PI) / 2), Math.cos((quarters * Math.PI) / 2)];
  return points.map(([x, y]) => [0.5 + (x - 0.5) * cos - (y - 0.5) * sin, 0.5 + (x - 0.5) * sin + (y - 0.5) * cos]);
};
/**
 * Outer and inner corners alternate from the top. Those at index 0 and 5 lie on x = 0.5, so
 * keeping the points with x <= 0.5 leaves a closed left half for the half-filled star.
 */
const star: readonly Point[] = Array.from({ length: 10 }, (_, index) => {
  const radius = index % 2 ? 0.2 : 0.5;
  const angle = (index * Math.PI) / 5 - Math.PI / 2;
  return [0.5 + radius * Math.cos(angle), 0.5 + radius * Math.sin(angle)];
});
const flag: readonly Point[] = [
  [0.15, 0],
  [0.95, 0.25],
  [0.3, 0.5],
  [0.3, 1],
  [0.15, 1],
];
const tick: readonly Point[] = [
  [0.1, 0.5],
  [0.25, 0.38],
  [0.42, 0.6],
  [0.78, 0.15],
  [0.92, 0.27],
  [0.45, 0.88],
];
/**
 * An upright plus turned by half a quarter, which is 45 degrees.
 */
const cross: readonly Point[] = turned(
  [
    [0.4, 0],
    [0.6, 0],
    [0.6, 0.4],
    [1, 0.4],
    [1, 0.6],
    [0.6, 0.6],
    [0.6, 1],
    [0.4, 1],
    [0.4, 0.6],
    [0, 0.6],
    [0, 0.4],
    [0.4, 0.4],
  ],
  0.5,
);
const exclamation: readonly Point[] = [
  [0.4, 0.05],
  [0.6, 0.05],
  [0.56, 0.65],
  [0.44, 0.65],
];
const square: readonly Point[] = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
];
const triangle: readonly Point[] = [
  [0.5, 0.1],
  [1, 0.9],
  [0, 0.9],
];
/**
 * Half the diagonal of this 0.7 square is about 0.495, so its turned corners still fit between 0
 * and 1.
 */
const diamond: readonly Point[] = turned(
  [
    [0.15, 0.15],
    [0.85, 0.15],
    [0.85, 0.85],
    [0.15, 0.85],
  ],
  0.5,
);
const dash: readonly Point[] = [
  [0, 0.38],
  [1, 0.38],
  [1, 0.62],
  [0, 0.62],
];

const red = 0xd6_5532;
const yellow = 0xea_c282;
const green = 0x68_a490;
const gray = 0x77_7777;
const light = 0xd0_d0d0;
const black = 0x30_3030;
const white = 0xff_ffff;

/**
 * Nothing is drawn until the returned function gets a box, so one Paint serves cells of different
 * places and sizes.
 */
const fill =
  (color: number, ...shapes: readonly (readonly Point[])[]): Paint =>
  (graphics, box) => {
    graphics.b_color1((color >> 16) & 255, (color >> 8) & 255, color & 255, 255);
    for (const shape of shapes) polygon(graphics, placed(box, shape));
  };
/**
 * The order matters: later paints cover earlier ones.
 */
const both =
  (...paints: readonly Paint[]): Paint =>
  (graphics, box) => {
    for (const paint of paints) paint(graphics, box);
  };
const smaller = (points: readonly Point[], size = 0.6): Point[] =>
  points.map(([x, y]) => [0.5 + (x - 0.5) * size, 0.5 + (y - 0.5) * size]);

/**
 * Takes one parameter only, because the table passes it straight to map, which also hands over an
 * index.
 */
const disc = (color: number): Paint => fill(color, circlePoints());
/**
 * Needs a colour for each turn; the two lists are matched by index.
 */
const arrows = (colors: readonly number[], turns: readonly number[]): Paint[] =>
  turns.map((quarters, index) => fill(colors[index]!, turned(arrow, quarters)));
const signs = (color: number, sign: readonly Point[]): Paint => both(disc(color), fill(white, smaller(sign)));
/** Columns of a rating, as many of them dark as the value is high. */
const columns = (count: number, index: number): Paint =>
  both(
    ...Array.from({ length: count }, (_, column): Paint => {
      // Of four columns, the second spans 0.27 to 0.46 and starts at 0.5, half the height. Column
      // 0 is dark even at index 0.
      const [left, right] = [column / count + 0.02, (column + 1) / count - 0.04];
      const top = 1 - (column + 1) / count;
      return fill(column <= index ? 0x4a_7ebb : light, [
        [left, top],
        [right, top],
        [right, 1],
        [left, 1],
      ]);
    }),
  );
/**
 * Here the index is the number of dark boxes, from none at 0 to all four at 4, unlike in columns,
 * where one more is dark.
 */
const boxes = (index: number): Paint =>
  both(
    ...[0, 1, 2, 3].map((place): Paint => {
      // The boxes fill from the bottom left, then the bottom right, then the upper two.
      const [x, y] = [(place % 2) * 0.5, place < 2 ? 0.5 : 0];
      return fill(place < index ? 0x4a_7ebb : light, [
        [x + 0.03, y + 0.03],
        [x + 0.47, y + 0.03],
        [x + 0.47, y + 0.47],
        [x + 0.03, y + 0.47],
      ]);
    }),
  );
/**
 * A white disc on a black one leaves a ring, and the sector starts at the centre. At 0 it is an
 * empty list; at 1 it covers the whole disc.
 */
const quarters = (share: number): Paint =>
  both(
    disc(black),
    fill(white, smaller(circlePoints(), 0.86)),
    fill(black, share ? [[0.5, 0.5], ...circlePoints(0, share)] : []),
  );

const lights = [red, yellow, green];
/**
 * From straight down through right to straight up, in steps of 45 degrees, to match values from
 * low to high.
 */
const five = (colors: readonly number[]): Paint[] => arrows(colors, [2, 1.5, 1, 0.5, 0]);

/** The icons of each set, those for the lowest values first. */
const icons: Readonly<Record<number, readonly Paint[]>> = {
  [Icons.Arrows3]: arrows(lights, [2, 1, 0]),
  [Icons.Arrows3Gray]: arrows([gray, gray, gray], [2, 1, 0]),
  [Icons.Arrows4]: arrows([red, yellow, yellow, green], [2, 1.5, 0.5, 0]),
  [Icons.Arrows4Gray]: arrows([gray, gray, gray, gray], [2, 1.5, 0.5, 0]),
  [Icons.Arrows5]: five([red, yellow, yellow, yellow, green]),
  [Icons.Arrows5Gray]: five([gray, gray, gray, gray, gray]),
  [Icons.Flags3]: lights.map((color) => fill(color, flag)),
  [Icons.Traffic3Lights1]: lights.map(disc),
  [Icons.Traffic3Lights2]: lights.map((color) => both(fill(black, square), fill(color, smaller(circlePoints(), 0.8)))),
  [Icons.Traffic4Lights]: [black, ...lights].map(disc),
  [Icons.RedToBlack4]: [black, 0xb0_b0b0, 0xf0_a8a8, red].map(disc),
  [Icons.Signs3]: [fill(red, diamond), fill(yellow, triangle), disc(green)],
  [Icons.Symbols3]: [signs(red, cross), signs(yellow, exclamation), signs(green, tick)],
  [Icons.Symbols3_2]: [fill(red, cross), fill(yellow, exclamation), fill(green, tick)],
  [Icons.Rating4]: [0, 1, 2, 3].map((index) => columns(4, index)),
  [Icons.Rating5]: [0, 1, 2, 3, 4].map((index) => columns(5, index)),
  [Icons.Quarters5]: [0, 0.25, 0.5, 0.75, 1].map(quarters),
  [Icons.Stars3]: [
    fill(light, star),
    both(
      fill(light, star),
      fill(
        yellow,
        star.filter(([x]) => x <= 0.5),
      ),
    ),
    fill(yellow, star),
  ],
  [Icons.Triangles3]: [fill(red, turned(triangle, 2)), fill(yellow, dash), fill(green, triangle)],
  [Icons.Boxes5]: [0, 1, 2, 3, 4].map(boxes),
};

/** The side of an icon in millimetres. */
const iconSize = 3.4;

export function drawIcon(graphics: CGraphicsBase, { x, y, h }: Box, { set, index }: CellIcon): void {
  // A row 5 high gives the full 3.4, with 0.8 above and below; one 3 high shrinks the icon to 2.3.
  const size = Math.min(iconSize, h - 2 * inset);
  // The icon stands at the left of the cell, whatever its width. A set or index that the table
  // lacks draws nothing.
  icons[set]?.[index]?.(graphics, { x: x + 2 * inset, y: y + (h - size) / 2, w: size, h: size });
}
