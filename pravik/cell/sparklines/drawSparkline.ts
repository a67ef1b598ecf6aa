/*
 * Draws the small chart of one cell, as a line with diamonds on marked points or as bars. The
 * values give the ends of the axis, these turn values into heights, and the colours of marked
 * points are worked out beside them in a list with the same indexes. Empty points therefore stay
 * in the lists as null and are skipped when drawing. The horizontal axis comes last, over the
 * chart.
 */
import { c_oKweSparklineAxisMinMax, c_oKweSparklineType } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { DISP_BLANKS_AS_GAP, DISP_BLANKS_AS_SPAN } from '../../common/charts/model/constants.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { Color } from '../styles/colors.ts';
import { type Box, mmPerPixel } from '../view/SheetMetrics.ts';
import type { sparklineGroup } from './sparklineGroup.ts';

/** A value, and where it stands between the first (0) and the last (1). */
export interface SparklinePoint {
  readonly value: number | null;
  readonly place: number;
}

export interface Limits {
  readonly min: number;
  readonly max: number;
}

const { Line, Stacked } = c_oKweSparklineType;
/** Around the chart, in millimetres. */
const inset = 0.6;
/** Bars have a little room between them, and even the lowest one is seen. */
const shareOfBar = 0.8;
const least = mmPerPixel;

/**
 * Nulls are passed over: 4, null and -2 give -2 to 4. Without any value min is Infinity and max is
 * -Infinity, so callers must allow for min above max.
 */
export const limitsOf = (points: readonly SparklinePoint[]): Limits => {
  let [min, max] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const { value } of points)
    if (value !== null) {
      min = Math.min(min, value);
      max = Math.max(max, value);
    }
  return { min, max };
};

/**
 * Splits a packed colour into red, green, blue and full opacity: 0x4472C4 gives 68, 114, 196, 255.
 * Null comes out as black.
 */
const channels = (color: Color | null): [number, number, number, number] => {
  const rgb = color?.rgb ?? 0;
  return [(rgb >> 16) & 255, (rgb >> 8) & 255, rgb & 255, 255];
};

/** The colour by which a point stands out; undefined for one that doesn't. What comes later in the list is stronger. */
function colorsOfPoints(group: sparklineGroup, points: readonly SparklinePoint[]): (Color | null | undefined)[] {
  const { min, max } = limitsOf(points);
  // The first and last points are those with a value, so empty cells at either end don't take the
  // mark.
  const [first, last] = [points.findIndex(isFilled), points.findLastIndex(isFilled)];
  const isLine = (group.type ?? Line) === Line;
  // The first test that holds decides: a lowest point below zero gets colorLow, not colorNegative.
  // Several points that share the lowest value are all marked.
  return points.map(({ value }, index) => {
    if (value === null) return undefined;
    if (group.low && value === min) return group.colorLow;
    if (group.high && value === max) return group.colorHigh;
    if (group.last && index === last) return group.colorLast;
    if (group.first && index === first) return group.colorFirst;
    if (group.negative && value < 0) return group.colorNegative;
    return isLine && group.markers ? group.colorMarkers : undefined;
  });
}
const isFilled = ({ value }: SparklinePoint): boolean => value !== null;

/** The ends of the value axis: those that the group has for all, those that were typed, or those of the values. */
function axisOf(group: sparklineGroup, points: readonly SparklinePoint[], ofGroup: () => Limits): Limits {
  const own = limitsOf(points);
  // A custom end without a typed number falls back to the values of this chart, as does an unset
  // type.
  const end = (type: number | null, manual: number | null, name: 'min' | 'max'): number => {
    if (type === c_oKweSparklineAxisMinMax.Custom && manual !== null) return manual;
    return (type === c_oKweSparklineAxisMinMax.Group ? ofGroup() : own)[name];
  };
  return {
    min: end(group.minAxisType, group.manualMin, 'min'),
    max: end(group.maxAxisType, group.manualMax, 'max'),
  };
}

/** Draws a small chart into the box of its cell. */
export function drawSparkline(
  graphics: CGraphicsBase,
  { x, y, w, h }: Box,
  group: sparklineGroup,
  points: readonly SparklinePoint[],
  /** Asked for only where the group has common ends of its axes. */
  ofGroup: () => Limits,
): void {
  const [left, top, width, height] = [x + inset, y + inset, w - 2 * inset, h - 2 * inset];
  // From here on there is at least one value, so the limits of the values are finite.
  if (width <= 0 || height <= 0 || !points.some(isFilled)) return;
  const type = group.type ?? Line;
  const signOf = (value: number | null): number | null => (value === null ? null : Math.sign(value));
  // Just the sign is drawn, on a fixed axis from -1 to 1: 7 and 300 give bars of the same height,
  // from the middle to the top.
  const shown = type === Stacked ? points.map(({ value, place }) => ({ value: signOf(value), place })) : points;
  const { min, max } = type === Stacked ? { min: -1, max: 1 } : axisOf(group, points, ofGroup);
  // Equal values are a line across the middle, and bars of full height.
  const isFlat = max <= min;
  const isFromRight = group.rightToLeft === true;
  const acrossAt = (place: number): number => left + width * (isFromRight ? 1 - place : place);
  // Values beyond a typed end are held at the edge of the box. On an axis from 0 to 10 and a
  // height of 20, 7 lies 6 below the top and 15 lies at the top.
  const downAt = (value: number): number =>
    isFlat ? top + height / 2 : top + (height * (max - Math.min(max, Math.max(min, value)))) / (max - min);
  // Takes the real points and not the signs, or every positive value of a stacked chart would
  // count as the highest.
  const colors = colorsOfPoints(group, points);
  if (type === Line) {
    const line = (group.lineWeight ?? 0.75) * g_dKoef_pt_to_mm;
    const at = shown.map(({ value, place }) => (value === null ? null : ([acrossAt(place), downAt(value)] as const)));
    graphics.p_color(...channels(group.colorSeries));
    graphics.p_width(line * 1000);
    drawLine(graphics, at, group.displayEmptyCellsAs === DISP_BLANKS_AS_SPAN);
    const radius = line * 0.9 + 0.15;
    // Runs after the line is drawn, so that the diamonds lie on top of it.
    for (const [index, color] of colors.entries()) {
      const point = at[index];
      if (color === undefined || !point) continue;
      graphics.b_color1(...channels(color));
      diamond(graphics, point, radius * 1.3);
    }
  } else {
    // Bars share the width evenly by index and ignore place. Five bars in a width of 20 get steps
    // of 4, each bar 3.2 wide with 0.4 free on both sides.
    const step = width / shown.length;
    // Bars start at zero, or at the nearest end if the axis doesn't reach it: from 5 to 10 they
    // rise from the bottom, from -10 to -5 they hang from the top.
    const zero = isFlat ? top + height : downAt(Math.min(max, Math.max(min, 0)));
    for (const [index, { value }] of shown.entries()) {
      // Neither an empty point nor a zero gets a bar.
      if (!value) continue;
      const end = isFlat ? top : downAt(value);
      // A value right at the base, such as 5 on an axis from 5 to 10, still gets a bar one pixel
      // high.
      const size = Math.max(least, Math.abs(end - zero));
      const place = isFromRight ? shown.length - 1 - index : index;
      // Tests for undefined and not for null: a marked point whose colour is null is drawn black,
      // not in the colour of the series.
      graphics.b_color1(...channels(colors[index] === undefined ? group.colorSeries : colors[index]));
      graphics.rect(
        left + step * (place + (1 - shareOfBar) / 2),
        value < 0 && !isFlat ? zero : zero - size,
        step * shareOfBar,
        size,
      );
      graphics.df();
    }
  }
  // The axis is a line at zero, so it is left out where zero lies outside the limits or the limits
  // are equal.
  if (!group.displayXAxis || min > 0 || max < 0 || isFlat) return;
  graphics.p_color(...channels(group.colorAxis));
  graphics.drawHorLine(0, downAt(0), left, left + width, 0);
}

type Place = readonly [x: number, y: number];

function drawLine(graphics: CGraphicsBase, points: readonly (Place | null)[], isSpanning: boolean): void {
  graphics._s();
  let isBegun = false;
  for (const point of points) {
    // A gap ends the stroke unless gaps are spanned. For 1, null, 3 a spanning line joins both
    // points; otherwise the next point starts anew with a move. Gaps before the first point change
    // nothing.
    if (!point) isBegun &&= isSpanning;
    else if (isBegun) graphics._l(...point);
    else {
      graphics._m(...point);
      isBegun = true;
    }
  }
  graphics.ds();
  graphics._e();
}

/**
 * The size reaches from the centre to each corner, so the shape is twice as wide and high.
 */
function diamond(graphics: CGraphicsBase, [x, y]: Place, size: number): void {
  graphics._s();
  graphics._m(x, y - size);
  graphics._l(x + size, y);
  graphics._l(x, y + size);
  graphics._l(x - size, y);
  graphics._z();
  graphics.df();
  graphics._e();
}

/** Empty cells are left out, or count as nothing. */
export const valueOfEmpty = (group: sparklineGroup): number | null =>
  group.displayEmptyCellsAs === DISP_BLANKS_AS_GAP || group.displayEmptyCellsAs === DISP_BLANKS_AS_SPAN ? null : 0;
