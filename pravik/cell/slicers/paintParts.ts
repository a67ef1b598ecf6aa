/*
 * Draws the pieces that slicers and timelines consist of: boxes, lines, single lines of text and
 * two icons. Colours come from a cell format, with a fallback wherever the format or a part of it
 * is missing, so callers may pass undefined. Nothing is kept between calls, and the icons scale
 * with the box they get.
 */
import { c_oKweVAlign } from '../../common/base/codes/cellFormatting.ts';
import { align_Center, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { plate, type Rgb, stroke } from '../controls/drawControl.ts';
import { Align } from '../styles/Align.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { Color } from '../styles/colors.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { Font } from '../styles/Font.ts';
import { layCellText } from '../view/painting/cellText.ts';
import type { Box } from '../view/SheetMetrics.ts';

// What slicers and timelines are painted from. Lengths are millimetres of their frame.

const white: Rgb = [255, 255, 255];
const rgbOf = (color: Color | null | undefined): Rgb | null =>
  color ? [color.getR(), color.getG(), color.getB()] : null;
export const inkOf = (format: CellXfs | undefined): Rgb => rgbOf(format?.font?.getColor()) ?? [0, 0, 0];
export const fillOf = (format: CellXfs | undefined): Rgb => rgbOf(format?.fill?.bg()) ?? white;
/**
 * The top border speaks for all sides; the bottom one counts only where there is no top border at
 * all.
 */
const lineOf = (format: CellXfs | undefined): Rgb | null => rgbOf((format?.border?.t ?? format?.border?.b)?.c);

const radius = 0.3;
/** A box with the ground and the outline of a format. */
export function paintBox(graphics: CGraphicsBase, box: Box, format: CellXfs | undefined): void {
  const fill = fillOf(format);
  // Without a border the outline takes the colour of the ground, so the box looks plain.
  plate(graphics, box, fill, lineOf(format) ?? fill, radius);
}

export function paintLine(graphics: CGraphicsBase, y: number, from: number, to: number, format?: CellXfs): void {
  const line = lineOf(format);
  const points = [[from, y] as const, [to, y] as const];
  // Unlike a box, a line has no fallback: without a border colour nothing is drawn.
  if (line) stroke(graphics, line, 0.2, points);
}

const sides = { left: align_Left, center: align_Center, right: align_Right } as const;
export interface TextLook {
  readonly side?: keyof typeof sides;
  readonly size?: number;
}
/** A text in one line, cut off where its box ends. */
export function paintText(
  graphics: CGraphicsBase,
  text: string,
  box: Box,
  format: CellXfs | undefined,
  { side = 'left', size }: TextLook = {},
): void {
  if (!text || box.w <= 0) return;
  const font = (g_oDefaultFormat.Font as Font).merge(format?.font ?? new Font());
  const [r, g, b] = inkOf(format);
  // Size and colour are set on a clone, so neither the default font nor that of the format is
  // changed.
  const own = font.clone();
  if (size !== undefined) own.fs = size;
  own.c = format?.font?.getColor() ?? null;
  const align = Object.assign(new Align(), { ver: c_oKweVAlign.Center, hor: sides[side] });
  // The clip has to end with this text; without the matching restore it would also cut off
  // whatever is painted next.
  graphics.SaveGrState();
  graphics.AddClipRect(box.x, box.y, box.w, box.h);
  graphics.b_color1(r, g, b, 255);
  layCellText([{ text, format: own }], align, false, box.w).draw(graphics, box);
  graphics.RestoreGrState();
}

/**
 * Turns fractions of a box into a point: in a box at x 10 that is 4 wide, 0.25 gives 11.
 */
const inset = (at: Box, x: number, y: number): readonly [number, number] => [at.x + x * at.w, at.y + y * at.h];

/** Several lines with ticks: more than one item can be chosen. */
export function paintSeveralIcon(graphics: CGraphicsBase, box: Box, ink: Rgb): void {
  for (const y of [0.25, 0.5, 0.75]) {
    // The tick dips below the middle of its row and then rises above it: for 0.25 it runs through
    // 0.25, 0.34 and 0.16 of the height.
    stroke(graphics, ink, 0.25, [inset(box, 0.1, y), inset(box, 0.2, y + 0.09), inset(box, 0.34, y - 0.09)]);
    stroke(graphics, ink, 0.25, [inset(box, 0.48, y), inset(box, 0.92, y)]);
  }
}
/** A funnel with a cross: all is shown again. */
export function paintClearIcon(graphics: CGraphicsBase, box: Box, ink: Rgb): void {
  const at = (x: number, y: number): readonly [number, number] => inset(box, x, y);
  // The first point comes again at the end to close the outline.
  stroke(graphics, ink, 0.25, [
    at(0.1, 0.15),
    at(0.8, 0.15),
    at(0.53, 0.5),
    at(0.53, 0.85),
    at(0.37, 0.7),
    at(0.37, 0.5),
    at(0.1, 0.15),
  ]);
  // The cross comes last, over the lower right, and stays red whatever the ink.
  stroke(graphics, [200, 40, 40], 0.3, [at(0.65, 0.6), at(0.95, 0.9)]);
  stroke(graphics, [200, 40, 40], 0.3, [at(0.95, 0.6), at(0.65, 0.9)]);
}
