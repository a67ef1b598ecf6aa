/*
 * Checks where a drawing lands on one fixed page, which position() sets up. Calculate_X and
 * Calculate_Y turn a mode with an offset or an alignment into CalcX and CalcY, and the two _Value
 * methods go back from there to an offset. Each result stays on the anchor and is overwritten by
 * the next call, so one anchor can serve for many modes.
 */
import { expect, test } from 'vitest';
import { c_oKweRelativeFromH as H, c_oKweRelativeFromV as V } from '../../common/base/codes/binary/documentDrawings.ts';
import { c_oKweXAlign, c_oKweYAlign } from '../../common/base/codes/textFormatting.ts';
import { CAnchorPosition } from './CAnchorPosition.ts';
import { CParagraphLayout } from './CParagraphLayout.ts';

/** A page of 210 x 297 with margins of 30, 20, 15 and 25 from the left on, and a drawing of 40 x 10 on it. */
function position({ page = 0, rotation = 0, scale = 1 } = {}): CAnchorPosition {
  const anchor = new CAnchorPosition();
  const layout = new CParagraphLayout(70, 105, page, 5, 30, 110, 30, 15, 1, 20, 25, 1, 30, 20, 100, 90);
  const effects = { L: 1, T: 2, R: 3, B: 4 };
  anchor.Set(40, 10, rotation, effects, 0.5, layout, { X: 0, Y: 0, XLimit: 210, YLimit: 297 });
  anchor.ScaleFactor = scale;
  return anchor;
}

test.each([1, 2])('a drawing that was moved is laid out where it was put, at scale %d', (scale) => {
  const anchor = position({ scale });
  for (const mode of Object.values(H)) {
    anchor.CalcX = 47;
    // The offset is worked out from CalcX before the call overwrites it, so the two methods must
    // be exact opposites, scale included.
    anchor.Calculate_X(false, mode, false, anchor.Calculate_X_Value(mode));
    expect(anchor.CalcX).toBeCloseTo(47);
  }
  for (const mode of Object.values(V))
    for (const isInTable of [false, true]) {
      anchor.CalcY = 47;
      anchor.Calculate_Y(false, mode, false, anchor.Calculate_Y_Value(mode, isInTable), false, isInTable);
      expect(anchor.CalcY).toBeCloseTo(47);
    }
});

test('offsets count from the base of their mode', () => {
  const anchor = position({ scale: 2 });
  anchor.CalcX = 200;
  anchor.CalcY = 50;
  // At scale 2 the offset from the column, which begins at 30, is halved: (200 - 30) / 2 = 85. The
  // one from the right margin, which begins at 210 - 15 = 195, is not: 200 - 195 = 5. An unknown
  // mode gives 0.
  const across = [H.Character, H.Column, H.LeftMargin, H.RightMargin, 99].map((mode) => anchor.Calculate_X_Value(mode));
  expect(across).toEqual([135, 85, 200, 5, 0]);
  const down = [V.Line, V.Paragraph, V.BottomMargin, V.TopMargin, 99].map((mode) => anchor.Calculate_Y_Value(mode));
  expect(down).toEqual([-50, -40, -222, 25, 0]);
  // In a table the offset counts from 20 and not from the page's edge: (50 - 20) / 2 = 15, where
  // it was 50 / 2 = 25 before.
  expect(anchor.Calculate_Y_Value(V.TopMargin, true)).toBe(15);
});

const { Left, Center, Right, Inside, Outside } = c_oKweXAlign;
// Aligned right at the margin, the drawing begins at 210 - 15 - 40 = 155. Pages count from 0, so
// page 1 is a left-hand one with its inside on the right. CalcX belongs to the unturned drawing:
// turned at the left edge it covers 0 to 10 around 5, and 5 - 20 = -15.
test.each([
  [H.Margin, Left, 0, 0, 30],
  [H.Margin, Right, 0, 0, 155],
  [H.Column, Center, 0, 0, 50],
  [H.Margin, Inside, 1, 0, 155],
  [H.Margin, Outside, 1, 0, 30],
  // Turned by a quarter it is 10 wide, around the same middle.
  [H.Page, Left, 0, Math.PI / 2, -15],
  [H.Page, Right, 0, Math.PI / 2, 185],
  [H.Page, Center, 0, Math.PI / 2, 85],
])('across, from %d aligned %d on page %d, turned by %d', (mode, align, page, rotation, expected) => {
  const anchor = position({ page, rotation });
  anchor.Calculate_X(false, mode, true, align);
  expect(anchor.CalcX).toBeCloseTo(expected);
});

test('down: aligned, in percent, and after a header has grown', () => {
  const anchor = position();
  const place = (mode: number, isAlign: boolean, value: number, isPercent = false): number => {
    anchor.Calculate_Y(false, mode, isAlign, value, isPercent);
    return anchor.CalcY;
  };
  // The bottom edges meet: 297 - 10 = 287.
  expect(place(V.Page, true, c_oKweYAlign.Bottom)).toBe(287);
  expect(place(V.Paragraph, true, c_oKweYAlign.Center)).toBe(90);
  expect(place(V.Page, false, 10, true)).toBeCloseTo(29.7);
  // The text now reaches from 50 to 250, so the margin modes give 50 + 3 = 53 and 250 - 10 = 240.
  anchor.Update_PositionYHeaderFooter(50, 250);
  expect([place(V.Margin, false, 3), place(V.Margin, true, c_oKweYAlign.Bottom)]).toEqual([53, 240]);
});

test('an inline drawing stands on the line with the room of its effects', () => {
  const place = (anchor: CAnchorPosition): number[] => {
    anchor.Calculate_X(true, H.Page, false, 0);
    anchor.Calculate_Y(true, V.Page, false, 0);
    return [anchor.CalcX, anchor.CalcY];
  };
  // Across, 70 plus the left effect of 1. Down, the line at 105 less the height 10, the lower
  // effect 4 and the distance 0.5. The page modes passed in have no say.
  expect(place(position())).toEqual([71, 90.5]);
  // Turned, it is 10 wide and 40 high. Its middle is at 71 + 5 = 76 and 100.5 - 20 = 80.5, which
  // puts the unturned corner at 76 - 20 = 56 and 80.5 - 5 = 75.5.
  expect(place(position({ rotation: Math.PI / 2 }))).toEqual([56, 75.5]);
});
