/*
 * Checks how much of a text line is taken by the objects that text flows around, and how the
 * outline that steers this is edited. Frames, floating tables and drawings add bands for one line,
 * and `joinWrapBands` merges them into the short text that the tests compare. The drawings are
 * instances of a small class below, which has the methods of `drawingTextWrap` mixed in and holds
 * a `CWrapPolygon`. The later tests work on that polygon: they copy an outline, hit its points and
 * drag them, while a replaced history collects the changes.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import * as codes from '../../common/base/codes/binary/documentDrawings.ts';
import {
  wrap_Auto,
  wrap_None,
  wrap_NotBeside,
  wrap_Through,
  wrap_Tight,
} from '../../common/base/codes/textFormatting.ts';
import { resetIds, setHistory } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { CMatrix, global_MatrixTransformer } from '../../common/graphics/CMatrix.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { type CChangesBase, createChange } from '../../common/history/changes/CChangesBase.ts';
import { CreateGeometry } from '../../common/shapes/geometry/presets.ts';
import { CFlowParagraph, CFlowTable } from './CFlowBase.ts';
import { CWrapPolygon, type OutlinedObject } from './CWrapPolygon.ts';
import { drawingTextWrap, WRAP_HIT_TYPE_POINT, WRAP_HIT_TYPE_SECTION } from './drawingTextWrap.ts';
import { joinWrapBands, type WrapBand } from './wrapBands.ts';
import { TrackNewPointWrapPolygon, TrackPointWrapPointWrapPolygon } from './wrapPolygonTracks.ts';

const {
  WRAPPING_TYPE_NONE: none,
  WRAPPING_TYPE_SQUARE: square,
  WRAPPING_TYPE_TIGHT: tight,
  WRAPPING_TYPE_THROUGH: through,
  WRAPPING_TYPE_TOP_AND_BOTTOM: topAndBottom,
} = codes;

/**
 * Collects what the code under test adds to the history, so that a test can undo the changes,
 * write them out, or prove that there were none. It starts empty for each test.
 */
let recorded: CChangesBase[];
beforeEach(() => {
  resetIds();
  recorded = [];
  setHistory(Object.assign(new CHistory(), { Add: (change: CChangesBase) => recorded.push(change) }));
});
// The history is global, so the one with the replaced `Add` must not outlive its test.
afterEach(() => setHistory(null));

/**
 * The one method that frames, tables and drawings share here, which lets `bands` take them in any
 * mixture.
 */
interface WrapSource {
  getArrayWrapIntervals: (typeof drawingTextWrap)['getArrayWrapIntervals'];
}

/** The parts that an object takes of a line from 0 to 200, as text: `20-60`. */
function bands(objects: readonly WrapSource[], top: number, bottom = top + 5, isMath = false): string {
  // The objects append to the same list, and only the join afterwards sorts and merges it. The
  // line is 5 high unless a bottom is given, and 0 to 200 serves both as the range asked for and
  // as the limits of the column.
  const found: WrapBand[] = [];
  for (const object of objects) object.getArrayWrapIntervals(0, top, 200, bottom, top, bottom, 0, 200, found, isMath);
  return joinWrapBands(found, 0, 200)
    .map(({ X0, X1 }) => `${Math.round(X0)}-${Math.round(X1)}`)
    .join(' ');
}

describe('frames and floating tables', () => {
  // The frame is 40 wide and 20 high with its top at 50, and keeps 1 free at the sides and 2 above
  // and below. At x = 100 it therefore takes 99 to 141, for lines that touch 48 to 72.
  const frame = (x: number, wrap?: number): CFlowParagraph => {
    const paragraph = { PageNum: 3, Pages: [{}, {}], Get_Id: () => 'p' };
    return new CFlowParagraph(paragraph, x, 50, 40, 20, 1, 2, 0, 1, wrap);
  };

  // A free strip of less than 6.35 beside the frame is swallowed, or less than 3.175 when it wraps
  // tightly or through. At x = 6 the left edge is 5, so the band starts at 0, while at x = 8 it is
  // 7 and stays. At x = 154 the right edge is 195, past 200 - 6.35 = 193.65, so the band runs to
  // 200.
  test.each([
    [undefined, 100, '99-141'],
    [wrap_Auto, 100, '99-141'],
    [wrap_None, 100, ''],
    [wrap_NotBeside, 100, '0-200'],
    // Near the edge no text is squeezed in: less room is enough beside a tight one.
    [undefined, 6, '0-47'],
    [undefined, 8, '7-49'],
    [wrap_Tight, 4, '0-45'],
    [wrap_Through, 6, '5-47'],
    [undefined, 154, '153-200'],
    // Beside the text.
    [wrap_NotBeside, 210, ''],
    [undefined, 210, ''],
  ])('a frame that wraps %s at %d takes %s', (wrap, x, expected) => {
    expect(bands([frame(x, wrap)], 55)).toBe(expected);
  });

  // The line from 43 to 48 only touches the upper limit of 48 and still counts, as does one that
  // starts at exactly 72. For an equation even `wrap_None` gives way. The page is that of the last
  // of the two pages: 3 + 2 - 1 = 4.
  test('a frame holds for lines that touch it, and for equations in any case', () => {
    expect(bands([frame(100)], 43, 48)).toBe('99-141');
    expect(bands([frame(100)], 72)).toBe('99-141');
    expect(bands([frame(100)], 72.01)).toBe('');
    expect(bands([frame(100, wrap_None)], 55, 60, true)).toBe('99-141');
    expect(frame(100).PageNum).toBe(4);
  });

  test('a table stands for one of its pages, on the grid of twips', () => {
    const table = {
      PageNum: 2,
      Distance: { L: 1, T: null },
      Get_Id: () => 't',
      GetAbsoluteStartPage: () => 7,
      // The top depends on the page asked for, so the expected Y shows which one was used: 4 less
      // the table's own 2 is page 2, with its top at 20.
      GetPageBounds: (page: number) => ({ Left: 100, Top: 10 * page, Right: 150, Bottom: 30 }),
    };
    const flow = new CFlowTable(table, 4);
    expect([flow.PageController, flow.PageNum, flow.X, flow.W]).toEqual([2, 7, 100, 50]);
    // 20 mm are 1133.86 twips. That rounds to 1134, and the flow table lies one twip further down.
    expect((flow.Y * 1440) / 25.4).toBeCloseTo(Math.round((20 * 1440) / 25.4) + 1);
    expect(bands([flow], 25)).toBe('99-153');
  });
});

interface DrawingOptions {
  rotation?: number;
  preset?: string;
  side?: number;
  x?: number;
  points?: [number, number][];
}

/** A drawing of 60 x 40 at (70, 50), with text 2 away on each side. */
class Drawing {
  /**
   * The fields are set up before the constructor body runs, so the polygon exists by the time its
   * points, side and position are filled in.
   */
  X: number;
  Y = 50;
  Distance = { L: 2, T: 2, R: 2, B: 2 };
  /**
   * With 0.2 mm to a pixel, reaches given in pixels become distances on the page, which the hit
   * tests rely on.
   */
  drawingDocument = { CanvasHitContext: null, GetMMPerDot: (pixels: number) => pixels * 0.2 };
  wrappingPolygon = new CWrapPolygon(this);
  GraphicObj: OutlinedObject & { parent: Drawing; selectStartPage: number };

  constructor(
    public wrappingType: number,
    { rotation = 0, preset, side = codes.WRAP_TEXT_SIDE_BOTH_SIDES, x = 70, points = [] }: DrawingOptions = {},
  ) {
    this.X = x;
    // Turns the object about its centre: the middle at (30, 20) is moved to the origin, turned,
    // and moved back. Without the two moves it would swing around its upper left corner.
    const localTransform = new CMatrix();
    global_MatrixTransformer.TranslateAppend(localTransform, -30, -20);
    global_MatrixTransformer.RotateRadAppend(localTransform, -rotation);
    global_MatrixTransformer.TranslateAppend(localTransform, 30, 20);
    const calcGeometry = preset ? CreateGeometry(preset) : null;
    calcGeometry?.Recalculate(60, 40);
    this.GraphicObj = {
      extX: 60,
      extY: 40,
      localTransform,
      calcGeometry,
      parent: this,
      selectStartPage: 3,
      recalcWrapPolygon: () => this.wrappingPolygon.calculate(this.GraphicObj),
    };
    // Points are given in percent of the object, and 100 * 216 = 21600 parts are its whole width
    // or height. Points, side and position must be in place before `calculate` runs.
    this.wrappingPolygon.relativeArrPoints = points.map(([px, py]) => ({ x: px * 216, y: py * 216 }));
    this.wrappingPolygon.wrapSide = side;
    this.wrappingPolygon.updatePosition(this.X, this.Y);
    this.wrappingPolygon.calculate(this.GraphicObj);
  }

  Refresh_RecalcData(): void {}
  Set_WrappingType(type: number): void {
    this.wrappingType = type;
  }
  Get_Distance(): { L: number; T: number; R: number; B: number } {
    return this.Distance;
  }
  Get_Bounds(): { Left: number; Top: number; Right: number; Bottom: number } {
    return { Left: this.X - 2, Top: this.Y - 2, Right: this.X + 62, Bottom: this.Y + 42 };
  }
}
/**
 * `addMethods` puts the shared methods on the class at run time, and the interface of the same
 * name tells the type checker about them. Both use the same `groups`, so they can't drift apart.
 */
const groups = [drawingTextWrap] as const;
interface Drawing extends MethodsIn<typeof groups> {}
addMethods(Drawing, groups);

describe('drawings', () => {
  // A U shape in percent. On the page its legs cover 70 to 82 and 118 to 130, and its floor begins
  // at a height of 82.
  const ringOpenAbove: [number, number][] = [
    [0, 0],
    [20, 0],
    [20, 80],
    [80, 80],
    [80, 0],
    [100, 0],
    [100, 100],
    [0, 100],
  ];

  // Columns are name, wrapping type, options, top of the line and expected bands. An overlap of
  // 0.001 is rounded away, one of 0.1 counts. Turned by an eighth, the box is (60 + 40) * 0.707 =
  // 70.7 wide around 100, which with the distance of 2 gives 63 to 137. The triangle has its tip
  // at (100, 50); at 55, the bottom of the line, it reaches 3.75 to each side, so 94 to 106 are
  // taken.
  test.each<[string, number, DrawingOptions, number, string]>([
    ['none', none, {}, 60, ''],
    ['square', square, {}, 60, '68-132'],
    ['square reached from above', square, {}, 43.1, '68-132'],
    ['square touched from above, rounded', square, {}, 43.001, ''],
    ['square touched from below, rounded', square, {}, 91.999, ''],
    ['square turned by an eighth', square, { rotation: Math.PI / 4 }, 60, '63-137'],
    ['square turned by an eighth, high up', square, { rotation: Math.PI / 4 }, 30, '63-137'],
    ['top and bottom', topAndBottom, {}, 90, '0-200'],
    ['top and bottom in the margin', topAndBottom, { x: 210 }, 60, ''],
    ['only text on the left', square, { side: codes.WRAP_TEXT_SIDE_LEFT }, 60, '68-200'],
    ['only text on the right', tight, { side: codes.WRAP_TEXT_SIDE_RIGHT }, 60, '0-132'],
    ['only the larger side', square, { side: codes.WRAP_TEXT_SIDE_LARGEST, x: 30 }, 60, '0-92'],
    ['tight without an outline', tight, {}, 60, '68-132'],
    ['tight around a triangle, near the top', tight, { preset: 'triangle' }, 50, '94-106'],
    ['tight around a triangle, near the bottom', tight, { preset: 'triangle' }, 83, '70-131'],
    ['tight around an ellipse', tight, { preset: 'ellipse' }, 50, '78-122'],
    ['tight above a turned triangle', tight, { preset: 'triangle', rotation: Math.PI }, 50, '68-132'],
    ['tight does not enter', tight, { points: ringOpenAbove }, 60, '68-132'],
    ['through enters from above', through, { points: ringOpenAbove }, 60, '68-84 116-132'],
    ['through, at the closed side', through, { points: ringOpenAbove }, 80, '68-132'],
    ['tight around a line', tight, { preset: 'line' }, 50, '68-80'],
  ])('%s', (_name, type, options, top, expected) => {
    expect(bands([new Drawing(type, options)], top)).toBe(expected);
  });

  test('several on a line come in order; those that leave no room between them become one', () => {
    const at = (x: number, type = square): Drawing => new Drawing(type, { x });
    // The bands are passed with the right one first, so this also checks the sorting.
    expect(bands([at(130), at(20)], 60)).toBe('18-82 128-192');
    // Between 82 and 88 only 6 stay free, less than the 6.35 that square wrapping needs. Tight
    // wrapping asks for 3.175, so the next case keeps the gap.
    expect(bands([at(90), at(20)], 60)).toBe('18-152');
    expect(bands([at(90, tight), at(20, tight)], 60)).toBe('18-82 88-152');
    expect(bands([at(40), at(20), at(30)], 60)).toBe('18-102');
    expect(joinWrapBands([], 0, 200)).toEqual([]);
  });

  test('the outline is kept in parts of the object, whole numbers towards zero', () => {
    const drawing = new Drawing(tight);
    const toParts = (x: number, y: number): unknown =>
      drawing.wrappingPolygon.calculateAbsToRel(drawing.GraphicObj, [{ x, y }])[0];
    // Points are measured from the object's own corner here, not on the page: 30 of 60 is half of
    // 21600. In the next line the value comes to -0.7 parts, which rounding would turn into -1.
    expect(toParts(30, 20)).toEqual({ x: 10800, y: 10800 });
    expect(toParts(-0.7 / 360, 40)).toEqual({ x: 0, y: 21600 });
  });

  test('another outline is taken over, undone, and sent', () => {
    const source = new Drawing(tight, { points: ringOpenAbove, side: codes.WRAP_TEXT_SIDE_LEFT }).wrappingPolygon;
    source.edited = true;
    const drawing = new Drawing(tight);
    const polygon = drawing.wrappingPolygon;
    polygon.fromOther(source);
    expect(polygon.relativeArrPoints).toEqual(source.relativeArrPoints);
    expect([polygon.edited, polygon.wrapSide]).toEqual([true, codes.WRAP_TEXT_SIDE_LEFT]);
    // Changes are undone last first, as a history would do it. With no points of its own left, the
    // polygon falls back to the four corners of the object.
    for (const change of recorded.toReversed()) change.Undo();
    expect([polygon.edited, polygon.relativeArrPoints, polygon.arrPoints.length]).toEqual([false, [], 4]);
    // Each change is sent the way another user would get it: written out, created anew from its
    // type, read and loaded into the polygon that was just reset.
    for (const change of recorded) {
      const memory = new CMemory();
      change.WriteToBinary(memory);
      const arrived = createChange(change.Type, polygon)!;
      arrived.ReadFromBinary(new FT_Stream2(memory.GetData()));
      arrived.Load();
    }
    expect(polygon.relativeArrPoints).toEqual(source.relativeArrPoints);
    expect(polygon.arrPoints).toHaveLength(8);
  });

  test('the mouse finds points before sections, and the lower point first', () => {
    const drawing = new Drawing(tight);
    // The corner at (130, 50) ends two sections that are just as near, yet the point wins. The
    // left side is the section from the last point, 3, back to 0.
    expect(drawing.hitToWrapPolygonPoint(130.5, 50.5)).toEqual({
      hit: true,
      hitType: WRAP_HIT_TYPE_POINT,
      pointNum: 1,
    });
    expect(drawing.hitToWrapPolygonPoint(70, 70)).toEqual({
      hit: true,
      hitType: WRAP_HIT_TYPE_SECTION,
      pointNum1: 3,
      pointNum2: 0,
    });
    expect(drawing.hitToWrapPolygonPoint(100, 70)).toEqual({ hit: false });
  });

  test('a drag adds a point to the last section or moves one; a click changes nothing', () => {
    const drawing = new Drawing(tight);
    const { wrappingPolygon } = drawing;
    // Section 3 closes the outline, from (70, 90) back to the first point at (70, 50). Until the
    // mouse moves, the new point has no place, and ending the drag then must record nothing.
    const adding = new TrackNewPointWrapPolygon(drawing.GraphicObj, 3);
    adding.trackEnd();
    expect(recorded).toHaveLength(0);
    expect([adding.pageIndex, adding.point2, adding.arrPoints.at(-1)]).toEqual([
      3,
      { x: 70, y: 50 },
      { x: null, y: null },
    ]);
    adding.track(40, 70);
    expect(adding.getBounds()).toMatchObject({ min_x: 40, max_x: 70, posY: 50, extY: 40 });
    adding.trackEnd();
    // (40 - 70) / 60 * 21600 = -10800: a point may lie outside the object, where its parts turn
    // negative.
    expect(wrappingPolygon.relativeArrPoints.at(-1)).toEqual({ x: -10800, y: 10800 });
    expect(bands([drawing], 68, 72)).toBe('38-132');

    // Point 0 has the point just added as its neighbour before it, since that one now ends the
    // list.
    const moving = new TrackPointWrapPointWrapPolygon(drawing.GraphicObj, 0);
    expect([moving.point1, moving.point2]).toEqual([
      { x: 40, y: 70 },
      { x: 130, y: 50 },
    ]);
    moving.track(100, 40);
    moving.trackEnd();
    expect(wrappingPolygon.calculatedPoints[0]).toEqual({ x: 100, y: 40 });
    expect(wrappingPolygon.edited).toBe(true);
  });

  test('an outline that ends with its first point stays closed when that moves', () => {
    // Five points, the last of them equal to the first.
    const corners = [0, 1, 2, 3, 0].map(
      (corner) =>
        [
          [0, 0],
          [100, 0],
          [100, 100],
          [0, 100],
        ][corner] as [number, number],
    );
    const drawing = new Drawing(tight, { points: corners });
    const moving = new TrackPointWrapPointWrapPolygon(drawing.GraphicObj, 0);
    // The neighbour before point 0 is the corner at (70, 90), not the copy of point 0 that ends
    // the list. The copy has to move along, or the outline would come open.
    expect([moving.point1, moving.point2]).toEqual([
      { x: 70, y: 90 },
      { x: 130, y: 50 },
    ]);
    moving.track(100, 60);
    moving.trackEnd();
    const { calculatedPoints } = drawing.wrappingPolygon;
    expect([calculatedPoints[0], calculatedPoints.length]).toEqual([calculatedPoints[4], 5]);
  });
});
