import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { LineDrawingRule } from '../../../common/graphics/constants.ts';
import { dashOf, isWave, strokesOf } from '../../properties/borderStrokes.ts';
import type { CDocumentBorder } from '../../properties/CDocumentBorder.ts';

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

/** Draws one side of a frame, in the colour that is set. */
export function drawBorder(graphics: CGraphicsBase, border: CDocumentBorder, place: BorderPlace): void {
  const { isVertical = false, rule, at, from, to, reach = [0, 0], closed = [false, false], isFar = false } = place;
  const { Kind, Size = 0 } = border;
  const dash = dashOf(Kind);
  const widths = strokesOf(Kind, Size ?? 0);
  if (widths.length === 1 && !isWave(Kind)) {
    const width = widths[0]!;
    if (dash) graphics.p_dash(dash.map((length) => length * Math.max(width, graphics.leastLine())));
    if (isVertical) graphics.drawVerLine(rule, at, from, to, width);
    else graphics.drawHorLineExt(rule, at, from, to, width, -reach[0], reach[1]);
    if (dash) graphics.p_dash(null);
    return;
  }
  const seen = widths.map((width) => Math.max(width, graphics.leastLine()));
  const total = seen.reduce((sum, width) => sum + width, 0);
  let start = 0;
  for (const [index, width] of seen.entries()) {
    const position = at - (rule * total) / 2 + start;
    const inset = isFar ? total - start - width : start;
    start += width;
    if (index % 2) continue;
    const first = from - reach[0] + (closed[0] ? inset : 0);
    const last = to + reach[1] - (closed[1] ? inset : 0);
    if (isWave(Kind)) drawWaves(graphics, isVertical, first, last, position, width, Size ?? 0);
    else if (isVertical) graphics.drawVerLine(0, position, first, last, width);
    else graphics.drawHorLine(0, position, first, last, width);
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
