/*
 * Checks where lines, rectangles and clips land on a canvas, without a real one. A proxy context
 * writes down each method call as text and keeps assigned styles as plain values, so tests compare
 * strings and read styles back. Before each test the set-up gives a page with a scale of one, so
 * expected pixels can be worked out from the millimetres.
 */
import { beforeEach, expect, test } from 'vitest';
import { CMatrix } from '../CMatrix.ts';
import { CSlideBoundsChecker } from '../CSlideBoundsChecker.ts';
import { CGraphics } from './CGraphics.ts';

/** A canvas context that notes its calls, one short text each. */
function recordingContext(): { calls: string[]; context: CanvasRenderingContext2D } {
  const calls: string[] = [];
  // A name found here is returned as a value; other names become recording functions. globalAlpha
  // is present from the start because it is read before being set.
  const values: Record<string, unknown> = { globalAlpha: 1 };
  const context = new Proxy(values, {
    get(target, name: string) {
      if (name in target) return target[name];
      return (...args: unknown[]) => void calls.push([name, ...args].join(' '));
    },
  });
  return { calls, context: context as unknown as CanvasRenderingContext2D };
}

let calls: string[];
let graphics: CGraphics;

/** A page on which a millimetre is a pixel. */
beforeEach(() => {
  const recording = recordingContext();
  calls = recording.calls;
  graphics = new CGraphics();
  graphics.init(recording.context, 100, 100, 100, 100);
  graphics.transform(1, 0, 0, 1, 0, 0);
  // The calls made by the set-up are dropped.
  calls.length = 0;
});

const drawn = (): string[] => calls.filter((call) => /^(moveTo|lineTo|rect|fillRect)/.test(call));

// By rule 0 a stroke 3 wide about 11.5 covers 10 to 13; by rule 2, about 9.5, it covers 8 to 11.
test.each([
  // The rule, the pen in millimetres, and the middle of the stroke for a line at 10.7.
  [0, 3, 11.5],
  [2, 3, 9.5],
  [1, 2, 10],
  [1, 3, 10.5],
  [0, 0.1, 10.5],
] as const)('by rule %i a line of %f mm lies at %f', (rule, width, middle) => {
  graphics.drawHorLine(rule, 10.7, 10.2, 20.9, width);
  expect(drawn()).toEqual([`moveTo 10 ${middle}`, `lineTo 21 ${middle}`]);
  calls.length = 0;
  graphics.drawVerLine(rule, 10.7, 10.2, 20.9, width);
  expect(drawn()).toEqual([`moveTo ${middle} 10`, `lineTo ${middle} 21`]);
});

test('a long line has no pale pixel within it: its pieces end with whole pixels', () => {
  graphics.drawVerLine(0, 10, 3, 702, 1);
  expect(drawn()).toEqual(['moveTo 10.5 3', 'lineTo 10.5 503', 'moveTo 10.5 503', 'lineTo 10.5 703']);
});

// From 10.4 to 20.4 the pixels 10 to 20 are filled, 11 in all. The clip moves each edge inwards by
// one: 11 to 19, 9 wide.
test('rectangles and clips fall on whole pixels', () => {
  graphics.TableRect(10.4, 5.6, 10, 2.6);
  graphics.SetClip({ x: 10, y: 10, w: 10, h: 10 });
  expect(drawn()).toEqual(['fillRect 10 5 11 4', 'rect 11 11 9 9']);
});

test('off the grid the canvas has the full transform, and upright lines still fall on pixels', () => {
  const matrix = new CMatrix();
  matrix.tx = 5;
  graphics.transform3(matrix);
  expect([graphics.GetIntegerGrid(), calls.at(-1)]).toEqual([false, 'setTransform 1 0 0 1 5 0']);
  calls.length = 0;
  // The shift of 5 takes the line to 5 and 15, and its end takes in pixel 15, hence 16.
  graphics.drawHorLine(0, 10.7, 0, 10, 1);
  graphics._m(1.25, 2.5);
  expect(drawn()).toEqual(['moveTo 5 10.5', 'lineTo 16 10.5', 'moveTo 1.25 2.5']);
  expect(graphics.m_oContext.lineWidth).toBe(1);
  graphics.p_width(0);
  expect(graphics.m_oContext.lineWidth).toBe(1);
});

test('an extent is collected without painting', () => {
  const checker = new CSlideBoundsChecker();
  checker.SaveGrState();
  checker.drawHorLine(0, 10, 0, 50, 1);
  expect(checker.Bounds).toMatchObject({ min_x: 0, max_x: 50, min_y: 9, max_y: 11 });
  const turned = new CSlideBoundsChecker();
  const matrix = new CMatrix();
  matrix.Rotate(45);
  turned.transform3(matrix);
  turned.drawImage2('', 0, 0, 10, 10);
  expect(turned.Bounds.extX).toBeCloseTo(Math.SQRT2 * 10);
});
