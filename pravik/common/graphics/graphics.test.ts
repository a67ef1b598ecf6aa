/*
 * These tests check the geometry and the kept state on which drawing rests: matrices, clips, curve
 * bounds, cropped pictures, polygon outlines and dark colours. Calculations are tested on plain
 * values. What a renderer does is read from a recorder, which overrides a few drawing calls and
 * notes each as a short text, so that a test compares the order of calls as well as their values.
 */
import { expect, test } from 'vitest';
import { CClipManager } from './CClipManager.ts';
import { CGraphicsBase } from './CGraphicsBase.ts';
import { CMatrix, GradientGetAngleNoRotate, global_MatrixTransformer, MATRIX_ORDER_APPEND } from './CMatrix.ts';
import { CSlideBoundsChecker } from './CSlideBoundsChecker.ts';
import { RendererType } from './constants.ts';
import { darkModeCorrectColor2 } from './darkMode.ts';
import { getFillRect } from './getFillRect.ts';

/** Records the calls that matter here, one text each. */
class Recorder extends CGraphicsBase {
  calls: string[] = [];
  constructor() {
    super(RendererType.Drawer, true);
  }
  override RemoveClip(): void {
    this.calls.push('no clip');
  }
  /**
   * The text holds the horizontal offset in force when the clip ends, so a test can tell clips
   * apart by the transform they were set under.
   */
  override EndClipPath(): void {
    this.calls.push(`clip at ${this.m_oTransform.tx}`);
  }
  override _m(x: number, y: number): void {
    this.calls.push(`m ${x} ${y}`);
  }
  override _l(x: number, y: number): void {
    this.calls.push(`l ${x} ${y}`);
  }
  override p_color(...color: number[]): void {
    this.calls.push(`pen ${color}`);
  }
  clips(): string[] {
    return this.calls.filter((call) => call.includes('clip'));
  }
}

/**
 * Three decimals hide the noise of sines and thirds. Adding 0 turns -0 into 0, which `toEqual`
 * would otherwise tell apart.
 */
const round = (value: number) => Math.round(value * 1000) / 1000 + 0;

// A turn by -π/2 takes the point 2 0 to 0 2, and the appended shift of 10 then takes it to 10 2.
test('matrices multiply, invert and tell their rotation', () => {
  const turn = new CMatrix();
  global_MatrixTransformer.RotateRadAppend(turn, -Math.PI / 2);
  expect(turn.GetRotation()).toBe(90);
  global_MatrixTransformer.TranslateAppend(turn, 10, 0);
  expect([turn.TransformPointX(2, 0), turn.TransformPointY(2, 0)].map(round)).toEqual([10, 2]);
  const back = turn.CreateDublicate();
  global_MatrixTransformer.MultiplyAppendInvert(back, turn);
  expect(back.IsIdentity()).toBe(true);

  // Turning first and moving then gives an offset of 15 0, moving first gives 10 5. Both products
  // agree because `Multiply` without an order puts its argument before the matrix, not after it.
  const move = new CMatrix();
  move.Translate(5, 0);
  const first = turn.CreateDublicate().Multiply(move, MATRIX_ORDER_APPEND);
  const second = move.CreateDublicate().Multiply(turn);
  expect([first.tx, first.ty].map(round)).toEqual([second.tx, second.ty].map(round));

  // A mirrored axis counts as half a turn. Gradient angles are in 60,000ths of a degree.
  const flip = new CMatrix();
  flip.sx = -1;
  expect(flip.GetRotation()).toBe(180);
  expect(GradientGetAngleNoRotate(0, flip)).toBe(180 * 60_000);
  expect(GradientGetAngleNoRotate(45 * 60_000, new CMatrix())).toBeCloseTo(45 * 60_000);
});

// The restore drops all clips with one call and sets the remaining one again, hence `no clip`
// followed by `clip at 1`.
test('a restore brings back the clips, the transform and the grid of the save', () => {
  const renderer = new Recorder();
  renderer.SaveGrState();
  renderer.transform(1, 0, 0, 1, 1, 0);
  renderer.AddClipRect(0, 0, 5, 5);
  renderer.SetIntegerGrid(false);
  renderer.SaveGrState();
  renderer.transform(1, 0, 0, 1, 2, 0);
  renderer.AddClipRect(0, 0, 5, 5);
  renderer.SetIntegerGrid(true);
  renderer.RestoreGrState();
  expect(renderer.clips()).toEqual(['clip at 1', 'clip at 2', 'no clip', 'clip at 1']);
  expect([renderer.m_oTransform.tx, renderer.GetIntegerGrid()]).toEqual([1, false]);

  // With no clip added since the save, a restore must not touch the clips at all.
  renderer.calls = [];
  renderer.SaveGrState();
  renderer.RestoreGrState();
  expect(renderer.clips()).toEqual([]);

  renderer.RemoveLastClip();
  renderer.RestoreLastClip();
  expect(renderer.clips()).toEqual(['no clip', 'clip at 1']);
  // These make four restores for three saves: the surplus one must leave the transform as it is.
  renderer.RestoreGrState();
  renderer.RestoreGrState();
  expect(renderer.m_oTransform.tx).toBe(0);
});

// The controls lie at height 4, but the curve peaks halfway at 3/4 of that, which is 3. The
// quadratic one reaches half of -4.
test('a curve reaches as far as it is seen, not as its control points', () => {
  const checker = new CSlideBoundsChecker();
  checker._m(0, 0);
  checker._c(0, 4, 8, 4, 8, 0);
  expect(checker.Bounds).toMatchObject({ min_x: 0, min_y: 0, max_x: 8, max_y: 3 });
  checker._c2(4, -4, 0, 0);
  expect(checker.Bounds.min_y).toBeCloseTo(-2);
});

test('clip rectangles intersect', () => {
  const clips = new CClipManager();
  clips.AddRect(0, 0, 10, 10);
  clips.AddRect(5, 5, 10, 10);
  expect(clips.curRect).toEqual({ x: 5, y: 5, w: 5, h: 5 });
  clips.RemoveRect();
  expect(clips.curRect).toEqual({ x: 0, y: 0, w: 10, h: 10 });
  // Rectangles that do not meet give a size of zero, not a negative one.
  expect(clips.IntersectRect({ x: 0, y: 0, w: 1, h: 1 }, { x: 5, y: 5, w: 1, h: 1 })).toMatchObject({ w: 0, h: 0 });
});

// Showing 25 to 75 of the picture in a width of 50 makes the whole 100 wide, starting at -25. With
// a left edge of -50, 150 parts share the 50, so the picture gets 33.333 of it.
test('a cropped picture is drawn larger, one with margins smaller', () => {
  expect(getFillRect(0, 0, 50, 20, { l: 25, t: 0, r: 75, b: 100 })).toEqual({ x: -25, y: 0, w: 100, h: 20 });
  const margin = getFillRect(0, 0, 50, 20, { l: -50, t: 0, r: 100, b: 100 });
  expect([margin.x, margin.w].map(round)).toEqual([16.667, 33.333]);
});

test('a polygon is outlined with an inset', () => {
  const renderer = new Recorder();
  const corners = [
    [0, 0],
    [10, 0],
    [10, 5],
    [0, 5],
    [0, 0],
  ] as const;
  renderer.drawPolygon({ Points: corners.map(([x, y]) => ({ x, y })) }, 1, 1);
  expect(renderer.calls).toEqual(['m 1 1', 'l 9 1', 'l 9 4', 'l 1 4', 'l 1 1']);
});

test('dark mode turns colours outside shapes and keeps alpha', () => {
  const first = new Recorder();
  first._darkMode1();
  first.p_color(255, 255, 255, 128);
  first.isDarkMode = false;
  first.p_color(255, 255, 255, 128);
  expect(first.calls).toEqual(['pen 0,0,0,128', 'pen 255,255,255,128']);

  const third = new Recorder();
  third._darkMode3();
  // Outside forms a colour is turned at depth 0 and kept from depth 1; within a form it is still
  // turned at depth 1 and kept at depth 2.
  for (const [depth, isForm] of [
    [0, false],
    [1, false],
    [1, true],
    [2, true],
  ] as const) {
    third.shapeDrawCounter = depth;
    third.isFormDraw = isForm;
    third.p_color(0, 0, 0, 255);
  }
  expect(third.calls).toEqual(['pen 255,255,255,255', 'pen 0,0,0,255', 'pen 255,255,255,255', 'pen 0,0,0,255']);
});

test.each([
  ['black on white', [0, 0, 0], [255, 255, 255]],
  ['black on a yellow marker', [0, 0, 0], [255, 255, 0]],
  ['a blue link', [0, 0, 255], [255, 255, 255]],
  ['white on navy', [255, 255, 255], [31, 56, 100]],
] as const)('%s can be read on dark paper, too', (_name, ink, ground) => {
  // Weighs the channels as the eye does, from 0 for black to 255 for white; ink and ground must
  // stay more than 100 apart.
  const lightness = ([r, g, b]: readonly [number, number, number]): number => {
    const { R, G, B } = darkModeCorrectColor2(r, g, b);
    return 0.299 * R + 0.587 * G + 0.114 * B;
  };
  expect(Math.abs(lightness(ink) - lightness(ground))).toBeGreaterThan(100);
});
