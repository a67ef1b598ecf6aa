import { c_oKweBorderStyles } from '../../../common/base/codes/cellFormatting.ts';
import type { Range } from '../../base/Range.ts';
import type { Border, BorderProp } from '../../styles/Border.ts';
import { type Box, mmPerPixel } from '../SheetMetrics.ts';
import type { JoinedLines } from './JoinedLines.ts';

type Side = BorderProp | null;

/** Keeps a line on its pixel where the sum of two places falls a little short of it. */
const onPixel = mmPerPixel / 100;

const white = 0xffffff;

const isDrawn = (side: Side): side is BorderProp => side !== null && !side.isEmpty();
const isDouble = (side: Side): boolean => side?.s === c_oKweBorderStyles.Double;

/** How far outside the edge the lines of a side lie: a double one has two, with as much room between them. */
const linesOf = (side: BorderProp): readonly number[] => (isDouble(side) ? [-mmPerPixel, mmPerPixel] : [0]);

/** How far a line goes beyond a double side that it meets: only the outer line of another one crosses the room in it. */
const pastDouble = (line: number): number => (line > 0 ? mmPerPixel : -mmPerPixel);

export const hasDouble = (border: Border | null | undefined): boolean =>
  Boolean(border && (isDouble(border.l) || isDouble(border.t) || isDouble(border.r) || isDouble(border.b)));

/**
 * Draws the borders of a cell, the left one where its column begins: all of them, or only those that are double, or are not.
 * Double ones come last: they cover what else stands between their lines.
 */
export function drawBorders(
  lines: JoinedLines,
  isRightToLeft: boolean,
  { x, y, w, h }: Box,
  border: Border | null | undefined,
  corner?: Border | null,
  { c1, c2 }: Pick<Range, 'c1' | 'c2'> = { c1: 0, c2: 0 },
  /** The cells that a text stands across: between them there are no lines. */
  across: Pick<Range, 'c1' | 'c2'> = { c1, c2 },
  isOfDouble?: boolean,
): void {
  if ((!border && !corner) || w <= 0 || h <= 0) return;
  const set = (side: BorderProp): number => {
    const dash = side.getDashSegments().map((length) => length * mmPerPixel);
    lines.setLook((side.c?.rgb ?? 0) & 0xffffff, dash);
    return isDouble(side) ? mmPerPixel : side.w * mmPerPixel;
  };
  const { l = null, t = null, d = null } = border ?? {};
  const far = (name: 'r' | 'b'): Side => (corner && isDrawn(corner[name]) ? corner[name] : (border?.[name] ?? null));
  const [r, b] = [far('r'), far('b')];
  const [first, last] = isRightToLeft ? [r, l] : [l, r];

  const isAsked = (side: Side): side is BorderProp =>
    isDrawn(side) && (isOfDouble === undefined || isOfDouble === isDouble(side));

  const vertical = (side: Side, at: number, outwards: number): void => {
    if (!isAsked(side)) return;
    if (isDouble(side)) {
      lines.setLook(white);
      lines.upright(at, y, y + h, mmPerPixel);
    }
    const width = set(side);
    for (const line of linesOf(side)) {
      const past = (other: Side): number => (isDouble(other) ? pastDouble(line) : 0);
      lines.upright(at + outwards * line + onPixel, y - past(t), y + h + past(b), width);
    }
  };
  const [isFirst, isLast] = [c1 === across.c1, c2 === across.c2];
  if (isRightToLeft ? isLast : isFirst) vertical(first, x, -1);
  if (isRightToLeft ? isFirst : isLast) vertical(last, x + w, 1);

  const horizontal = (side: Side, at: number, outwards: number): void => {
    if (!isAsked(side)) return;
    if (isDouble(side)) {
      lines.setLook(white);
      lines.level(at, x, x + w, mmPerPixel);
    }
    const width = set(side);
    for (const line of linesOf(side)) {
      // They meet in whole corners, however thick they are.
      const past = (other: Side): number => {
        if (!isDrawn(other)) return 0;
        return isDouble(other) ? pastDouble(line) + (line > 0 ? width / 2 : 0) : (other.w * mmPerPixel) / 2;
      };
      lines.level(at + outwards * line + onPixel, x, x + w, width, past(first), past(last));
    }
  };
  horizontal(t, y, -1);
  horizontal(b, y + h, 1);

  if (isDrawn(d) && !isOfDouble) {
    const width = set(d);
    const { graphics } = lines;
    const line = (y0: number, y1: number): void => {
      graphics.p_width(width * 1000);
      graphics._s();
      graphics._m(x, y0);
      graphics._l(x + w, y1);
      graphics.ds();
      graphics._e();
    };
    if (border?.dd) line(y, y + h);
    if (border?.du) line(y + h, y);
  }
}
