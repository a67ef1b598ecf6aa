/*
 * Checks what geometries compute and draw by comparing it with worked numbers. A shape is built
 * from a preset or by hand and sized with Recalculate, and only then are its rectangle, sites,
 * handles and paths read. Drawing goes into a recorder that turns painter calls into short texts,
 * so a whole outline can be compared as strings. The later tests call the helpers for arcs, paths,
 * hits and curves directly with small inputs. Each test makes its own shapes, so their order does
 * not matter.
 */
import { expect, test } from 'vitest';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { ArcToCurvers } from './arcs.ts';
import { arcTo, lineTo } from './commands.ts';
import { circlesIntersection, computeSweep, GraphEdge, isCollinear, partition_bezier4 } from './curves.ts';
import {
  CalculateGuideValue,
  FORMULA_TYPE_IF_ELSE,
  FORMULA_TYPE_MULT_DIV,
  FORMULA_TYPE_PIN,
  type GuideTable,
} from './formulas.ts';
import type { Geometry } from './Geometry.ts';
import type { HitCanvas } from './hit.ts';
import { Path } from './Path.ts';
import { CPathMemory } from './Path2.ts';
import { shapePresets, textWarpPresets } from './presetData.ts';
import { CreateGeometry, CreatePrstTxWarpGeometry, getNumByTxPrst, getPrstByNumber } from './presets.ts';

/**
 * Keeps two decimals. Adding 0 turns a negative zero into a plain one: -0.001 rounds to -0, which
 * toEqual would tell apart from 0.
 */
const round = (value: number): number => Math.round(value * 100) / 100 + 0;

/** Records what is drawn, one short text a call. */
function recorder() {
  const calls: string[] = [];
  const log =
    (name: string) =>
    (...values: unknown[]): void => {
      // Numbers are rounded, other values are kept, so a fill call reads like "paint true normal
      // true".
      calls.push([name, ...values.map((value) => (typeof value === 'number' ? round(value) : value))].join(' '));
    };
  // The keys are the methods a path calls on its painter, the values the words that stand for them
  // in the expected texts. A method missing here would make drawing throw as soon as a path called
  // it.
  const names = { _s: 's', _e: 'e', _m: 'm', _l: 'l', _c: 'c', _c2: 'q', _z: 'z', drawFillStroke: 'paint' };
  const painter = Object.fromEntries(Object.entries(names).map(([key, name]) => [key, log(name)]));
  return { calls, painter: painter as never };
}

/**
 * Takes a fresh recorder for each drawing. The geometry or path has to be computed beforehand.
 */
const drawn = (geometry: Geometry | Path): string[] => {
  const { calls, painter } = recorder();
  geometry.draw(painter);
  return calls;
};

// The guide w is 40, so the first row is 40 * 1 / 2 = 20. A name without a guide counts as 0,
// which also sends a condition to its third operand. The pin rows hold y between x and z; where
// the limits cross, as 50 and 40 do, a value of 60 ends at 40, not at 50.
test.each([
  [FORMULA_TYPE_MULT_DIV, ['w', '1', '2'], 20],
  [FORMULA_TYPE_MULT_DIV, ['nothing', '1', '2'], 0],
  [FORMULA_TYPE_IF_ELSE, ['0', '5', '6'], 6],
  [FORMULA_TYPE_IF_ELSE, ['1', '5', '6'], 5],
  [FORMULA_TYPE_IF_ELSE, ['nothing', '5', '6'], 6],
  [FORMULA_TYPE_PIN, ['0', '150000', '100000'], 100_000],
  [FORMULA_TYPE_PIN, ['0', '-5', '100000'], 0],
  [FORMULA_TYPE_PIN, ['50', '60', '40'], 40],
])('formula %i of %j is %d', (formula, [x, y, z], value) => {
  const guides: GuideTable = { w: 40 };
  // The result is not returned but stored in the table under the given name.
  CalculateGuideValue('g', formula, x, y, z, guides);
  expect(guides['g']).toBe(value);
});

test('a preset is computed for a size, with its text rectangle, sites and handles', () => {
  const shape = CreateGeometry('roundRect');
  shape.Recalculate(40, 20);
  // The corner radius is 3.33, so the outline starts that far below the top left and its first
  // curve ends at 3.33 0. The next curve has all its points at that end and so has no length.
  expect(drawn(shape).slice(0, 4)).toEqual(['s', 'm 0 3.33', 'c 0 1.5 1.5 0 3.33 0', 'c 3.33 0 3.33 0 3.33 0']);
  // The text is inset by 0.98 on every side, which is 3.33 * (1 - cos 45°); the right edge is 40 -
  // 0.98 = 39.02.
  expect(Object.values(shape.rect).map(round)).toEqual([0.98, 0.98, 39.02, 19.02]);
  // Angles are counted in 60000ths of a degree: 16,200,000 is 270 degrees, straight up.
  expect(shape.cnxLst[0]).toEqual({ ang: 16_200_000, x: 20, y: 0 });
  expect(shape.hitToAdj(3, 0, 1)).toEqual({ hit: true, adjPolarFlag: false, adjNum: 0 });
  expect(shape.hitToAdj(9, 0, 1).hit).toBe(false);

  // The value is set as text and kept as a number. It is set before the copy is made, so the copy
  // has to carry it over; half of the shorter side, 20, puts the handle at 10.
  shape.setAdjValue('adj', '50000');
  const copy = shape.createDuplicate();
  copy.Recalculate(40, 20);
  expect([copy.preset, copy.gdLst['adj'], round(copy.ahXYLst[0]!.posX)]).toEqual(['roundRect', 50_000, 10]);

  // This is the way back from a text rectangle to a size. Computing the shape with the size it
  // found must give a rectangle of 30 by 10 again.
  const { W, H, bError } = shape.getNewWHByTextRect(30, 10);
  shape.Recalculate(W, H);
  expect([round(shape.rect.r - shape.rect.l), round(shape.rect.b - shape.rect.t), bError]).toEqual([30, 10, false]);
});

test('a text has the same room in a shape that came from a file a little wider', () => {
  const shape = CreateGeometry('chevron');
  const widthIn = (width: number): number => {
    shape.Recalculate(width, 30);
    return round(shape.rect.r - shape.rect.l);
  };
  // Rounding hides the extra 0.00002 itself, so the two widths differ only if the text rectangle
  // jumps to another form.
  expect([widthIn(30), widthIn(30.00002)]).toEqual([30, 30]);
});

test('an arc of a stretched path ends where the next one begins', () => {
  const cloud = CreateGeometry('cloud');
  cloud.Recalculate(60, 40);
  const [outline] = cloud.pathLst;
  expect(outline!.isClosed(0.01)).toBe(true);
  const ends: [x: number, y: number][] = [];
  // The last two numbers of a move, line or curve are its end point, whatever its kind.
  const end = (...values: number[]): void => void ends.push(values.slice(-2) as [number, number]);
  // A close records nothing, so the last entry is the end of the last drawn piece. Arcs that miss
  // their ends would add up and leave it away from the first point.
  outline!.check_bounds({ _m: end, _l: end, _c: end, _c2: end, _z() {} });
  const [first, last] = [ends[0]!, ends.at(-1)!];
  // The numbers of the preset are round themselves.
  expect(Math.hypot(first[0] - last[0], first[1] - last[1])).toBeLessThan(0.15);
});

// All numbers are for a size of 40 by 20. The corner of the pie's rectangle is at 20 - 20 * cos
// 45° = 5.86 and 10 - 10 * cos 45° = 2.93. The two sites of gear6 mirror each other, so their x
// add up to the width. The angles of the wave are 270, 180, 90 and 0 degrees: up, left, down and
// right.
test.each([
  // The text of a pie lies within it, and braces keep as much room above as below.
  ['pie', (shape: Geometry) => Object.values(shape.rect), [5.86, 2.93, 34.14, 17.07]],
  ['bracePair', (shape: Geometry) => [shape.rect.t, shape.rect.b], [0.49, 19.51]],
  // An arrow has its own sites, not those of the double one; others lie on the outline and lead away from it.
  ['upArrow', ({ cnxLst }: Geometry) => cnxLst.flatMap(({ x, y }) => [x, y]), [20, 0, 0, 10, 20, 20, 40, 10]],
  ['gear6', ({ cnxLst }: Geometry) => [cnxLst[0]!.x + cnxLst[4]!.x], [40]],
  ['squareTabs', ({ cnxLst }: Geometry) => [cnxLst[5]!.y], [17.76]],
  ['wave', ({ cnxLst }: Geometry) => cnxLst.map(({ ang }) => ang), [16_200_000, 10_800_000, 5_400_000, 0]],
])('%s: rectangle of the text and sites', (name, what, values) => {
  const shape = CreateGeometry(name);
  shape.Recalculate(40, 20);
  expect(what(shape).map(round)).toEqual(values);
});

test('arcs of a flat ellipse run along a line', () => {
  const can = CreateGeometry('can');
  // With this value the ellipse at the top has no height, so its arcs must fall onto the edges at
  // y 0 and 20.
  can.setAdjValue('adj', '0');
  can.Recalculate(40, 20);
  const ends = drawn(can.pathLst[0]!)
    .filter((call) => /^[mlc] /.test(call))
    .map((call) => call.split(' ').slice(-2).join());
  // Sets leave out order and repeats: what counts is that the pieces end at no other points than
  // the corners and the middles of the two edges.
  expect(new Set(ends)).toEqual(new Set(['0,0', '20,0', '40,0', '40,20', '20,20', '0,20']));
});

test('definitions of files have guides in their units', () => {
  const shape = CreateGeometry('');
  // The guide is 360000 * 1 / 3 = 120000 and is drawn at 3.33, so 36000 units make one millimetre.
  // The same scale puts the site at y 36000 on 1.
  shape.AddGuide('third', FORMULA_TYPE_MULT_DIV, '360000', '1', '3');
  shape.AddCnx('_3cd4', 'hc', '36000');
  const path = new Path();
  path.moveTo('third', 't');
  // The arc starts at 270 degrees and turns by 90 with radii 20 and 10, so from 3.33 0 it ends at
  // 23.33 10.
  path.arcTo('wd2', 'hd2', '_3cd4', '5400000');
  shape.AddPath(path);
  shape.Recalculate(40, 20);
  expect(shape.cnxLst).toEqual([{ ang: 16_200_000, x: 20, y: 1 }]);
  expect(drawn(shape).join()).toMatch(/^s,m 3.33 0,c .* 23.33 10,/);
});

/** The names that a definition uses and nothing defines. */
function unknownGuides({
  gdLst,
  gdLstInfo,
  cnxLstInfo,
  ahXYLstInfo,
  ahPolarLstInfo,
  pathLst,
  rectS,
}: Geometry): string[] {
  // Gathers the operands of guides, sites, handles, the text rectangle and path commands. The id
  // of a command is left out because it tells its kind and is no operand.
  const used = [
    ...gdLstInfo.flatMap(({ x, y, z }) => [x, y, z]),
    ...[...cnxLstInfo, ...ahXYLstInfo, ...ahPolarLstInfo, rectS ?? {}].flatMap((one) => Object.values(one)),
    ...pathLst.flatMap(({ ArrPathCommandInfo }) =>
      ArrPathCommandInfo.flatMap(({ id, ...operands }) => Object.values(operands)),
    ),
  ];
  const names = used.filter((text): text is string => typeof text === 'string' && text !== '');
  // A text that reads as a number stands for itself. Other names are looked up in the computed
  // guides, so the geometry has to be recalculated first.
  return names.filter((name) => Number.isNaN(Number(name)) && gdLst[name] === undefined);
}

test('every preset shape and text warp gives finite paths, and survives its binary form', () => {
  const all = [
    ...Object.keys(shapePresets).map((name) => CreateGeometry(name)),
    ...Object.keys(textWarpPresets).map((name) => CreatePrstTxWarpGeometry(name)),
  ];
  // Guards the loop below, which would pass without checking anything if the tables were empty.
  expect(all.length).toBeGreaterThan(220);
  for (const shape of all) {
    // A wide, a tall and a zero width, the last to bring out divisions by a side. NaN and Infinity
    // survive rounding and show up as words in the recorded text.
    for (const [w, h] of [
      [40, 20],
      [5, 60],
      [0, 10],
    ] as const) {
      shape.Recalculate(w, h);
      const calls = drawn(shape);
      expect(calls.join(' '), `${shape.preset} ${w}`).not.toMatch(/NaN|Infinity|undefined/);
      if (w > 0) expect(calls.length, shape.preset!).toBeGreaterThan(3);
    }
    expect(unknownGuides(shape), shape.preset!).toEqual([]);
    const memory = new CMemory();
    shape.Write_ToBinary(memory);
    const read = CreateGeometry('');
    read.Read_FromBinary(new FT_Stream2(memory.GetData()));
    // Must be the last size of the loop above, since the original shape is still computed for that
    // one when both are drawn.
    read.Recalculate(0, 10);
    expect(drawn(read)).toEqual(drawn(shape));
  }
});

test('text warps have numbers', () => {
  // A number without a warp gives textNoShape, the same name that 41 has.
  expect([getPrstByNumber(2), getPrstByNumber(41), getPrstByNumber(-1)]).toEqual([
    'textArchUp',
    'textNoShape',
    'textNoShape',
  ]);
  expect(getNumByTxPrst('textWave4')).toBe(40);
});

test('arcs become cubic pieces, whole ellipses start at their left end', () => {
  const quarter = recorder();
  ArcToCurvers(quarter.painter, 1, 0, 1, 1, 0, Math.PI / 2);
  // The quarter is a single curve; a curve of no length at its end is left out of the comparison.
  expect(quarter.calls.filter((call) => call !== 'c 0 1 0 1 0 1')).toEqual(['c 1 0.55 0.55 1 0 1']);
  const crossing = recorder();
  // A half turn from 270 degrees passes 360. Its first piece stops at 1 0, where the quarter ends.
  ArcToCurvers(crossing.painter, 0, -1, 1, 1, (3 * Math.PI) / 2, Math.PI);
  expect(crossing.calls.at(0)).toBe('c 0.55 -1 1 -0.55 1 0');
  const whole = recorder();
  ArcToCurvers(whole.painter, 10, 0, 10, 5, 0, -2 * Math.PI);
  // The centre is 0 0, so the left end is -10 0; one move and four curves make five calls.
  expect([whole.calls[0], whole.calls.length]).toEqual(['m -10 0', 5]);
  const flat = recorder();
  ArcToCurvers(flat.painter, 10, 0, 10, 0, 0, 1);
  expect(flat.calls).toEqual([]);
});

/**
 * Calls the path's methods by their names. It is computed without guides, so the operands must be
 * numbers written as text.
 */
function path(...commands: [string, ...string[]][]): Path {
  const result = new Path();
  for (const [name, ...operands] of commands)
    (result as unknown as Record<string, (...o: string[]) => void>)[name]!(...operands);
  result.recalculate({});
  return result;
}

test('paths tell rectangles, ends, directions and subpaths', () => {
  const line = path(['moveTo', '0', '0'], ['lnTo', '10', '0']);
  // The head looks back from the start, 180 degrees, and the tail looks on along the line, 0
  // degrees.
  expect([line.getHeadArrowAngle(), line.getTailArrowAngle(), line.isClosed(1)]).toEqual([180, 0, false]);
  expect(path(['moveTo', '0', '0']).getHeadArrowAngle()).toBeNull();
  // Only three sides are drawn; the close adds the fourth. A last line to 1 0 instead misses the
  // start, and the path is no rectangle.
  const square = [
    ['moveTo', '0', '0'],
    ['lnTo', '4', '0'],
    ['lnTo', '4', '4'],
    ['lnTo', '0', '4'],
  ] as [string, ...string[]][];
  expect(path(...square, ['close']).isSmartRect()).toBe(true);
  expect(path(...square, ['lnTo', '1', '0']).isSmartRect()).toBe(false);
  expect(path(...square, ...square, ['quadBezTo', '0', '0', '1', '1']).getContinuousSubpaths().length).toBe(2);
  const elliptical = path(['moveTo', '0', '0'], ['ellipticalArcTo', '20', '0', '10', '10', '0', '1000']);
  // Half a circle from 0 0 to 20 0 through 10 10 has its middle there. With eight equal pieces
  // after the move, the fourth one ends at it.
  const middle = elliptical.ArrPathCommand[4] as { X2: number; Y2: number };
  expect([round(middle.X2), round(middle.Y2)]).toEqual([10, 10]);
});

test('compiled paths keep their commands as numbers', () => {
  const memory = new CPathMemory();
  const line = memory.AllocPath();
  expect(line.isSmartLine()).toBe(true);
  // Coordinates go in as whole numbers, 1e9 to the unit: 3e9 is read back as 3.
  line.moveTo(1e9, 2e9);
  line.lnTo(3e9, 4e9);
  line.stroke = false;
  line.fill = 'none';
  const circle = memory.AllocPath();
  circle.moveTo(2e9, 0);
  circle.arcTo(1e9, 1e9, 0, 21_600_000);
  const again = memory.GetPath(line.startPos);
  expect([again.stroke, again.fill, again.isSmartLine(), circle.isSmartLine()]).toEqual([false, 'none', true, false]);
  expect(again.getCommandByIndex(1)).toEqual({ id: lineTo, X: 3, Y: 4 });
  expect(again.getCommandByIndex(2)).toBeNull();
  expect(circle.getCommandByIndex(1)).toMatchObject({ id: arcTo, stX: 2, wR: 1 });
  // A whole turn of 21,600,000 is stored one unit short, as 21,599,999.
  expect((circle.getCommandByIndex(1) as { swAng: number }).swAng).toBeCloseTo((21_599_999 * Math.PI) / 10_800_000, 10);
  const { calls, painter } = recorder();
  circle.draw(painter);
  expect([calls[1], calls.at(-2)]).toEqual(['m 2 0', 'paint true normal true']);
});

test('points hit outlines and areas', () => {
  const shape = CreateGeometry('ellipse');
  shape.Recalculate(40, 40);
  // A null canvas will do, as touching an outline is worked out from distances alone.
  const canvas = null as unknown as HitCanvas;
  const segment = {};
  // The point is 0.5 from the left end of the circle, within the usual reach of 1.5; the centre is
  // 20 away. The segment object is filled with the place of the hit.
  expect(shape.hitInPath(canvas, 0.5, 20, segment)).toBe(true);
  expect(segment).toEqual({ pathIndex: 0, commandIndex: 1 });
  expect(shape.hitInPath(canvas, 20, 20)).toBe(false);
});

test('angles, circles, edges and pieces of curves', () => {
  // The third angle lies on the way and decides the direction: from 0 to 90 by 45 is 90, but by
  // 180 it is -270.
  expect([computeSweep(0, 90, 45), computeSweep(0, 90, 180), computeSweep(90, 0, 45)]).toEqual([90, -270, -90]);
  expect([computeSweep(90, 0, 180), computeSweep(-90, 90, 0)]).toEqual([270, 180]);
  // The centres are 8 apart with radii of 5, so the circles meet at x 4 and y ±3. At distance 3
  // with radii of 1 they do not meet.
  expect(circlesIntersection(0, 0, 5, 8, 0, 5)).toEqual([
    { x: 4, y: -3 },
    { x: 4, y: 3 },
  ]);
  expect(circlesIntersection(0, 0, 1, 3, 0, 1)).toEqual([]);
  expect(partition_bezier4(0, 0, 1, 0, 2, 0, 3, 0, 5).length).toBe(4);
  // The control points are 1 apart, more than 0.6, so the curve is halved and gives two sets of
  // four points.
  expect(partition_bezier4(0, 0, 1, 0, 2, 0, 3, 0, 0.6).length).toBe(8);
  expect(new GraphEdge({ x: 0, y: 0 }, { x: 10, y: 10 }).getIntersectionPointX(5)).toEqual([5]);
  // The argument is a height. An edge lying at that height gives both its ends, the smaller x
  // first.
  expect(new GraphEdge({ x: 10, y: 3 }, { x: 2, y: 3 }).getIntersectionPointX(3)).toEqual([2, 10]);
  expect([isCollinear(0, 0, 1, 1, 2, 2), isCollinear(0, 0, 1, 1, 2, 2.1)]).toEqual([true, false]);
});
