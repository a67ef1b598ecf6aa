import { c_oSerBorderType } from '../../../common/base/codes/binary/documentProperties.ts';
import { isKeptOn } from '../../../common/base/records/keptItems.ts';
import { artOf, dashOf, isWave, shadesOf, strokesOf } from '../../../common/formatting/borderStrokes.ts';
import type { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import type { ThemeOwner } from '../../../common/formatting/themeColors.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { LineDrawingRule } from '../../../common/graphics/constants.ts';
import { artPicture } from './artPictures.ts';

interface BorderPlace {
  isVertical?: boolean;
  /** Which edge of the line, or its middle, stands at `at`. */
  rule: LineDrawingRule;
  at: number;
  from: number;
  to: number;
  /** How far a horizontal line goes on over the vertical ones at its ends. */
  reach?: readonly [start: number, end: number];
  /** Where it meets the other sides of a frame: inner lines end at inner lines. */
  closed?: readonly [start: boolean, end: boolean];
  /** It stands at the right or below what is framed. */
  isFar?: boolean;
}

/** Files have no pictures below a point. Nobody would see them, and a row would have thousands. */
const leastPicture = 0.35;
type Color = readonly [r: number, g: number, b: number];
/** How far lines that seem to stand out go towards white or black. */
const shading = 0.6;
const shades = {
  light: (part: number): number => part + (255 - part) * shading,
  plain: (part: number): number => part,
  dark: (part: number): number => part * shading,
} as const;

/** Whether a border is a single line. */
export const isSingleLine = ({ Kind, Size }: CDocumentBorder): boolean =>
  strokesOf(Kind, Size ?? 0).length === 1 && !isWave(Kind) && !shadesOf(Kind, false) && !artOf(Kind);

/** The strokes of a border and the gaps between them: on a screen, none is narrower than a pixel. */
const seenWidths = (graphics: CGraphicsBase, { Kind, Size }: CDocumentBorder): number[] =>
  strokesOf(Kind, Size ?? 0).map((width) => Math.max(width, graphics.leastLine()));

/** How wide a border is as it is seen. */
export const seenWidth = (graphics: CGraphicsBase, border: CDocumentBorder): number =>
  border.IsNone() ? 0 : seenWidths(graphics, border).reduce((sum, width) => sum + width, 0);

/** Draws one side of a frame. */
export function drawBorder(
  graphics: CGraphicsBase,
  border: CDocumentBorder,
  owner: ThemeOwner,
  place: BorderPlace,
): void {
  const { r, g, b } = border.Get_Color(owner);
  const color: Color = [r, g, b];
  const setPen = ([red, green, blue]: Color): void => graphics.p_color(red, green, blue, 255);
  setPen(color);
  const { isVertical = false, rule, at, from, to, reach = [0, 0], closed = [false, false], isFar = false } = place;
  const { Kind, Size = 0 } = border;
  const dash = dashOf(Kind);
  const widths = strokesOf(Kind, Size ?? 0);
  const art = widths[0]! < leastPicture ? null : artOf(Kind);
  const shaded = shadesOf(Kind, isFar);
  if (widths.length === 1 && !isWave(Kind) && !shaded && !art) {
    const width = widths[0]!;
    if (dash) graphics.p_dash(dash.map((length) => length * Math.max(width, graphics.leastLine())));
    if (isVertical) graphics.drawVerLine(rule, at, from, to, width);
    else graphics.drawHorLineExt(rule, at, from, to, width, -reach[0], reach[1]);
    if (dash) graphics.p_dash(null);
    return;
  }
  const seen = seenWidths(graphics, border);
  const total = seen.reduce((sum, width) => sum + width, 0);
  let start = 0;
  for (const [index, width] of seen.entries()) {
    const position = at - (rule * total) / 2 + start;
    const inset = isFar ? total - start - width : start;
    start += width;
    if (index % 2 && !shaded) continue;
    if (shaded) setPen(color.map((part) => Math.round(shades[shaded[index]!](part))) as unknown as Color);
    const first = from - reach[0] + (closed[0] ? inset : 0);
    const last = to + reach[1] - (closed[1] ? inset : 0);
    if (art) {
      // The corners belong to the horizontal sides.
      const [before, behind] = closed.map((isClosed) => (isVertical && isClosed ? width : 0)) as [number, number];
      drawArt(
        graphics,
        art,
        color,
        { isVertical, isFar, from: from - reach[0] + before, to: to + reach[1] - behind },
        position,
        width,
      );
    } else if (isWave(Kind)) drawWaves(graphics, isVertical, first, last, position, width, width / 2);
    else if (isVertical) graphics.drawVerLine(0, position, first, last, width);
    else graphics.drawHorLine(0, position, first, last, width);
  }
}

/** The sides on the right and below may throw a shadow as wide as they are, which begins so far behind their corner. */
export function drawShadow(graphics: CGraphicsBase, border: CDocumentBorder, place: BorderPlace): void {
  if (!isKeptOn(border, c_oSerBorderType.Shadow)) return;
  const { isVertical = false, at, from, to, closed = [false, false] } = place;
  const width = border.GetWidth();
  const start = from + (closed[0] ? width : 0);
  graphics.b_color1(0, 0, 0, 255);
  if (isVertical) graphics.TableRect(at, start, width, to - start);
  else graphics.TableRect(start, at, to - start + (closed[1] ? width : 0), width);
}

type Point = readonly [x: number, y: number];

/** Draws a line from one corner of a cell to another. */
export function drawDiagonal(
  graphics: CGraphicsBase,
  border: CDocumentBorder,
  owner: ThemeOwner,
  from: Point,
  to: Point,
): void {
  if (border.IsNone()) return;
  graphics.SetBorder(border);
  const { r, g, b } = border.Get_Color(owner);
  graphics.p_color(r, g, b, 255);
  const widths = strokesOf(border.Kind, border.Size ?? 0);
  const total = widths.reduce((sum, width) => sum + width, 0);
  const length = Math.hypot(to[0] - from[0], to[1] - from[1]) || 1;
  const [aside, down] = [(from[1] - to[1]) / length, (to[0] - from[0]) / length];
  const dash = dashOf(border.Kind);
  let start = -total / 2;
  for (const [index, width] of widths.entries()) {
    const middle = start + width / 2;
    start += width;
    if (index % 2) continue;
    if (dash) graphics.p_dash(dash.map((part) => part * Math.max(width, graphics.leastLine())));
    graphics.p_width(width * 1000);
    graphics._s();
    graphics._m(from[0] + aside * middle, from[1] + down * middle);
    graphics._l(to[0] + aside * middle, to[1] + down * middle);
    graphics.ds();
    graphics._e();
    if (dash) graphics.p_dash(null);
  }
}

/** A row of pictures, as many as fit. */
function drawArt(
  graphics: CGraphicsBase,
  name: string,
  own: Color,
  { isVertical, isFar, from, to }: { isVertical: boolean; isFar: boolean; from: number; to: number },
  position: number,
  size: number,
): void {
  const count = Math.round((to - from) / size);
  if (!(count > 0)) return;
  const { runsOn, shapes } = artPicture(name);
  const pitch = (to - from) / count;
  const length = runsOn ? pitch : size;
  const isTurned = runsOn && isVertical;
  for (let index = 0; index < count; index++) {
    const start = from + index * pitch + (pitch - length) / 2;
    for (const { steps, color = own } of shapes) {
      const along = (at: number): number => start + (at * length) / 100;
      const across = (at: number): number => position + ((runsOn && isFar ? 100 - at : at) * size) / 100;
      const point = (u: number, v: number): [number, number] => {
        if (isTurned) return [across(v), along(u)];
        return isVertical ? [across(u), along(v)] : [along(u), across(v)];
      };
      graphics.b_color1(...color, 255);
      graphics._s();
      for (const [name, x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0] of steps) {
        if (name === '_z') graphics._z();
        else if (name === '_c') graphics._c(...point(x1, y1), ...point(x2, y2), ...point(x3, y3));
        else if (name === '_c2') graphics._c2(...point(x1, y1), ...point(x2, y2));
        else graphics[name](...point(x1, y1));
      }
      graphics.df();
      graphics._e();
    }
  }
}

/** A wave that fills a band of some height. */
export function drawWaves(
  graphics: CGraphicsBase,
  isVertical: boolean,
  from: number,
  to: number,
  position: number,
  height: number,
  width: number,
): void {
  const step = Math.max(height, 0.3);
  const go = (name: '_m' | '_l', along: number, across: number): void =>
    isVertical ? graphics[name](across, along) : graphics[name](along, across);
  graphics.p_width((width / 2) * 1000);
  graphics._s();
  go('_m', from, position);
  for (let along = from + step, isFar = true; along <= to; along += step, isFar = !isFar)
    go('_l', along, isFar ? position + step : position);
  graphics.ds();
}
