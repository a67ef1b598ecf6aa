/*
 * Measures and draws a field's code as nested boxes: letters, fractions, roots, frames, brackets,
 * tables and limits. Sizes flow upwards, since a function reads the widths, ascents and descents
 * of finished boxes to work out its own. Drawing flows downwards, since a box hands its parts
 * their places when it is drawn itself. A place is the left end of the baseline, and y grows
 * downwards, so what stands higher is drawn at a smaller y. Fractions, tables and limits shift
 * their parts with raise, which keeps measures and drawing in step.
 */
import { vertalign_SubScript, vertalign_SuperScript } from '../../../common/base/codes/textFormatting.ts';
import { vaKSub, vaKSuper } from '../../../common/base/scriptText.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import { GetFontSlotByTextPr } from '../../../common/formatting/text/GetFontSlotByTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { LetterRow } from '../../run/elements/LetterRow.ts';

/** A letter of a field's code, in its own formatting. */
export interface CodeLetter {
  readonly code: number;
  readonly textPr: CTextPr;
}

/** Something that stands on a line of text. All lengths are millimetres. */
export interface Box {
  readonly width: number;
  readonly ascent: number;
  /**
   * Below 0 where the whole box stands above the baseline, as the upper part of a fraction does.
   */
  readonly descent: number;
  draw(graphics: CGraphicsBase, x: number, y: number): void;
}

export const points = (count: number): number => count * g_dKoef_pt_to_mm;
export const empty: Box = { width: 0, ascent: 0, descent: 0, draw() {} };

/** What lines and gaps are measured by, in shares of the size of the letters. */
const shares = { pen: 0.05, axis: 0.25, gap: 0.1, hook: 0.55, bracket: 0.3 } as const;
const sizeOf = ({ ascent, descent }: Box): number => ascent + descent;

function drawPath(graphics: CGraphicsBase, pen: number, path: () => void): void {
  // The pen comes in millimetres, but p_width is given thousandths of one.
  graphics.p_width(pen * 1000);
  graphics._s();
  path();
  graphics.ds();
  graphics._e();
}
const drawLines = (graphics: CGraphicsBase, pen: number, ...points: readonly (readonly [number, number])[]): void =>
  drawPath(graphics, pen, () => {
    // Index 0 is falsy, so the first point goes to _m and those behind it to _l.
    for (const [index, [x, y]] of points.entries()) graphics[index ? '_l' : '_m'](x, y);
  });

const raisedShare = ({ VertAlign }: CTextPr): number =>
  VertAlign === vertalign_SuperScript ? vaKSuper : VertAlign === vertalign_SubScript ? vaKSub : 0;

export function letterBox({ code, textPr }: CodeLetter, measurer: CTextMeasurer): Box {
  const slot = GetFontSlotByTextPr(code, textPr);
  const { Name, Style, Size } = textPr.GetFontInfo(slot);
  const row = new LetterRow([measurer.GetGraphemeByUnicode(code, Name, Style)], Size * textPr.getFontCoef());
  const { Ascent, Descent } = textPr.GetTextMetrics(slot);
  // A position of its own and the shift of a superscript or subscript add up. The sum enters
  // ascent, descent and drawing alike, or lines would leave room in the wrong place.
  const raised = (textPr.Position ?? 0) + points(textPr.FontSize ?? 0) * raisedShare(textPr);
  return {
    width: row.width,
    ascent: Ascent + raised,
    descent: Descent - raised,
    draw: (graphics, x, y) => row.draw(graphics, x, y - raised),
  };
}

/**
 * Moves a box up, or down where the number is negative. Its height stays the same: ascent 3 and
 * descent 1, raised by 2, become 5 and -1.
 */
export const raise = (box: Box, by: number): Box => ({
  width: box.width,
  ascent: box.ascent + by,
  descent: box.descent - by,
  draw: (graphics, x, y) => box.draw(graphics, x, y - by),
});

export const gap = (width: number): Box => ({ ...empty, width });

/**
 * Puts boxes in a row on one baseline. A gap of negative width draws what follows further left,
 * but the row itself never measures less than 0, and an empty row measures 0 throughout.
 */
export function beside(boxes: readonly Box[]): Box {
  return {
    width: Math.max(
      0,
      boxes.reduce((sum, { width }) => sum + width, 0),
    ),
    ascent: Math.max(0, ...boxes.map(({ ascent }) => ascent)),
    descent: Math.max(0, ...boxes.map(({ descent }) => descent)),
    draw(graphics, x, y) {
      let left = x;
      for (const box of boxes) {
        box.draw(graphics, left, y);
        left += box.width;
      }
    },
  };
}

/** Where narrower boxes stand in a column: 0 for the left, 1 for the right. */
export function upon(boxes: readonly Box[], place = 0.5): Box {
  // Nothing is stacked here: the boxes share one baseline, so callers must raise or lower them
  // first, or they would cover each other.
  const width = Math.max(0, ...boxes.map((box) => box.width));
  return {
    ...beside(boxes),
    width,
    draw(graphics, x, y) {
      for (const box of boxes) box.draw(graphics, x + place * (width - box.width), y);
    },
  };
}

export function fraction(upper: Box, lower: Box, size: number): Box {
  const [pen, axis, room] = [shares.pen * size, shares.axis * size, shares.gap * size];
  // The descent and ascent cancel out, so the parts keep clear of the line however high they are.
  // At size 10 the line stands 2.5 above the baseline, the upper part ends at 3.5 and the lower
  // one begins at 1.5.
  const parts = upon([raise(upper, axis + room + upper.descent), raise(lower, axis - room - lower.ascent)]);
  return {
    ...parts,
    draw(graphics, x, y) {
      parts.draw(graphics, x, y);
      drawLines(graphics, pen, [x, y - axis], [x + parts.width, y - axis]);
    },
  };
}

export function root(degree: Box, body: Box, size: number): Box {
  const [pen, hook, room] = [shares.pen * size, shares.hook * size, shares.gap * size];
  // The degree ends over the middle of the hook, and only what is wider than half the hook needs
  // room before it. At size 10 the hook is 5.5: a degree of 4 moves the sign by 1.25 and so begins
  // exactly at x.
  const start = Math.max(0, degree.width - hook / 2);
  const width = start + hook + body.width + room;
  const top = body.ascent + room;
  const degreeRaise = Math.max(0, top / 2);
  return {
    width,
    ascent: Math.max(top + pen, degree.ascent + degreeRaise),
    descent: body.descent,
    draw(graphics, x, y) {
      const left = x + start;
      const foot = y + body.descent;
      degree.draw(graphics, left + hook / 2 - degree.width, y - degreeRaise);
      drawLines(
        graphics,
        pen,
        [left, y - top / 3],
        [left + hook / 4, y - top / 2.5],
        [left + hook / 2, foot],
        [left + hook, y - top],
        [x + width, y - top],
      );
      body.draw(graphics, left + hook, y);
    },
  };
}

export type Side = 'top' | 'bottom' | 'left' | 'right';

export function framed(body: Box, sides: readonly Side[], size: number): Box {
  const [pen, room] = [shares.pen * size, shares.gap * size];
  // Room is kept on all four sides, also on those without a line.
  const box = { width: body.width + 2 * room, ascent: body.ascent + room, descent: body.descent + room };
  return {
    ...box,
    draw(graphics, x, y) {
      body.draw(graphics, x + room, y);
      const [top, bottom, right] = [y - box.ascent, y + box.descent, x + box.width];
      const lines = {
        top: [
          [x, top],
          [right, top],
        ],
        bottom: [
          [x, bottom],
          [right, bottom],
        ],
        left: [
          [x, top],
          [x, bottom],
        ],
        right: [
          [right, top],
          [right, bottom],
        ],
      } as const;
      for (const side of sides) drawLines(graphics, pen, ...lines[side]);
    },
  };
}

/** A bracket as high as what it holds; letters that are no bracket stay as they are. */
export function bracket(sign: Box, letter: string, body: Box, size: number): Box {
  const isClosing = ')]}>'.includes(letter);
  // An empty letter needs its own check, because includes('') is true for every text.
  if (!letter || !'()[]{}<>|'.includes(letter)) return sign;
  const [pen, width] = [shares.pen * size, shares.bracket * size];
  return {
    width,
    ascent: body.ascent,
    descent: body.descent,
    draw(graphics, x, y) {
      const [top, bottom] = [y - body.ascent, y + body.descent];
      const middle = (top + bottom) / 2;
      // From the side where the bracket opens.
      const at = (share: number): number => x + width * (isClosing ? 1 - share : share);
      // Shares for an opening bracket are mirrored for a closing one: at a width of 3, at(0.8)
      // lies at 2.4 for "[" and at 0.6 for "]". A bar stands in the middle either way.
      if (letter === '|') drawLines(graphics, pen, [at(0.5), top], [at(0.5), bottom]);
      else if ('[]'.includes(letter))
        drawLines(graphics, pen, [at(0.8), top], [at(0.3), top], [at(0.3), bottom], [at(0.8), bottom]);
      else if ('<>'.includes(letter)) drawLines(graphics, pen, [at(0.8), top], [at(0.2), middle], [at(0.8), bottom]);
      else if ('()'.includes(letter))
        drawPath(graphics, pen, () => {
          graphics._m(at(0.8), top);
          graphics._c(at(0.1), top + sizeOf(body) / 4, at(0.1), bottom - sizeOf(body) / 4, at(0.8), bottom);
        });
      else
        drawPath(graphics, pen, () => {
          graphics._m(at(0.9), top);
          graphics._c(at(0.3), top, at(0.8), middle, at(0.1), middle);
          graphics._c(at(0.8), middle, at(0.3), bottom, at(0.9), bottom);
        });
    },
  };
}

/** Rows of cells, whose columns are as wide as their widest cell. */
export function table(
  cells: readonly Box[],
  count: number,
  place: number,
  spaces: [number, number],
  size: number,
): Box {
  const [between, below] = spaces;
  // Cells come row by row, so the remainder of the index is the column. The count must be at least
  // 1, or the loop below would never get past the first row.
  const columns = Array.from({ length: count }, (_, column) =>
    Math.max(0, ...cells.filter((_cell, index) => index % count === column).map(({ width }) => width)),
  );
  const rows: Box[] = [];
  for (let first = 0; first < cells.length; first += count)
    rows.push(
      beside(
        cells.slice(first, first + count).flatMap((cell, column) => {
          // What a cell lacks of its column's width is split by place: with 6 to spare and a place
          // of 0.5, 3 go before it and 3 behind. The space between columns is left out after the
          // last.
          const spare = columns[column]! - cell.width;
          return [gap(spare * place), cell, gap(spare * (1 - place) + (column < count - 1 ? between : 0))];
        }),
      ),
    );
  // Starting at -below takes back the one space too many: two rows of 5 with 1 between them give
  // 11.
  const height = rows.reduce((sum, row) => sum + sizeOf(row) + below, -below);
  // Centres the table on the axis, where the line of a fraction stands. With a height of 11 at
  // size 10 it reaches from 8 above the baseline to 3 below.
  let top = height / 2 + shares.axis * size;
  const placed = rows.map((row) => {
    const raised = raise(row, top - row.ascent);
    top -= sizeOf(row) + below;
    return raised;
  });
  // The gaps have already placed the cells within their columns, so the rows only line up at the
  // left.
  return upon(placed, 0);
}

/** A sign with what stands above and below it at its right, or straight over it. */
export function withLimits(sign: Box, lower: Box, upper: Box, isBeside: boolean): Box {
  // Beside the sign, half of the upper limit's ascent rises over the sign's top; straight over it,
  // the limit's bottom touches that top.
  const above = raise(upper, sign.ascent - (isBeside ? upper.ascent / 2 : -upper.descent));
  // Beside the sign, the lower limit has its baseline at the sign's bottom; under it, its top
  // begins there.
  const below = raise(lower, -sign.descent - (isBeside ? 0 : lower.ascent));
  return isBeside ? beside([sign, upon([above, below], 0)]) : upon([sign, above, below]);
}
