/*
 * Runs CShapeDrawer against a renderer whose methods only note their calls, and compares the notes
 * with what is expected. The helper painted sets up a renderer, a geometry and a drawer anew for
 * each call, so no state of theirs passes from one painting to the next. Small makers of fills and
 * lines supply its input. The last tests do without it and check the gradient, hatch and double
 * line calculations directly.
 */
import { expect, test } from 'vitest';
import { c_oDashType, c_oKweLineCap, c_oKweLineCompound, GradPathKind, LineEndType } from '../../base/codes/drawing.ts';
import { setImageLoader } from '../../base/globals.ts';
import { CBlipFill } from '../../format/fills/CBlipFill.ts';
import { CSrcRect } from '../../format/fills/CSrcRect.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { CreateNoFillUniFill, CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import { CGradFill, CGs, type CSolidFill, GradLin, GradPath } from '../../format/fills/fillKinds.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { EndArrow } from '../../format/lines/lineParts.ts';
import { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import { RendererType } from '../../graphics/constants.ts';
import { CGlobalImageLoader, ImageLoadStatus } from '../../images/CGlobalImageLoader.ts';
import { close, lineTo, moveTo, type PathCommand } from '../geometry/commands.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import { CHatchBrush } from './CHatchBrush.ts';
import { CShapeDrawer, type PaintedObject } from './CShapeDrawer.ts';
import { pathsBeside, strandsOfLine } from './compoundLines.ts';
import { linearPoints } from './gradients.ts';

/**
 * A renderer method that is neither here nor among the path names leaves no trace in the results.
 */
const names = [
  'p_color',
  'p_width',
  'p_dash',
  'b_color1',
  'put_BrushGradient',
  'put_TextureBoundsEnabled',
  'put_TextureBounds',
  'drawImage',
];
/**
 * Also serves as a filter where only the paths of renderers are compared, without colours and
 * widths.
 */
const pathNames = ['_s', '_m', '_l', '_c', '_c2', '_z', '_e', 'ds', 'df'];

/** What reaches a renderer of a kind, one short text a call. */
function painted(
  object: PaintedObject,
  preset: string | null,
  type: RendererType = RendererType.Drawer,
  isSharp = false,
): string[] {
  const calls: string[] = [];
  const renderer = new CGraphicsBase(type);
  for (const name of [...names, ...pathNames]) {
    // The recorders hide the renderer's own methods of these names, so nothing is drawn. A null
    // argument is noted as "null", but an undefined one as nothing, which leaves a space at the
    // end of a text.
    Object.assign(renderer, {
      [name]: (...args: unknown[]) =>
        calls.push(
          [
            name,
            ...args.map((a) => (Array.isArray(a) ? `[${a}]` : typeof a === 'object' ? JSON.stringify(a) : a)),
          ].join(' '),
        ),
    });
  }
  // A fixed least width makes the dashes of a line of width 0 predictable.
  renderer.leastLine = () => 0.25;
  renderer.SetIntegerGrid(false);
  // Without a preset the drawer outlines the box of extX by extY itself. A preset is laid out for
  // 10 by 10 whatever the object says, so a test with another size passes null.
  const geometry = preset ? CreateGeometry(preset) : null;
  geometry?.Recalculate(10, 10);
  const painter = new CShapeDrawer();
  painter.bDrawSmartAttack = isSharp;
  painter.fromShape2({ extX: 10, extY: 10, ...object }, renderer, geometry);
  painter.draw(geometry);
  return calls;
}

/**
 * Without `transparent` the opacity is that of the colour itself, 255 unless a test changes it.
 */
function solid(r: number, g: number, b: number, transparent?: number): CUniFill {
  const fill = CreateSolidFillRGB(r, g, b);
  fill.transparent = transparent;
  fill.calculate(null, null, null, null, null);
  return fill;
}

/**
 * A width of 36 000 EMU is 1 mm, which reaches the renderer as 1000. The fill's 100 out of 255
 * arrives as the last number of p_color.
 */
function line(more: Partial<CLn> = {}): CLn {
  return Object.assign(new CLn(), { Fill: solid(1, 2, 3, 100), w: 36_000 }, more);
}

test('a rectangle is filled, stroked and left without a dash', () => {
  // The whole list is compared, so the order counts too: the fill comes before the stroke, which
  // then lies on top, and the dash is taken back at the end so that later lines do not inherit it.
  expect(painted({ brush: solid(9, 8, 7), pen: line({ prstDash: c_oDashType.dash }) }, null)).toEqual([
    'p_width 1000',
    'p_dash [4,3]',
    '_s',
    '_m 0 0',
    '_l 10 0',
    '_l 10 10',
    '_l 0 10',
    '_z',
    'b_color1 9 8 7 255',
    'df',
    'p_color 1 2 3 100',
    'ds',
    '_e',
    'p_dash null',
  ]);
});

test('nothing is painted without a fill and a line', () => {
  expect(painted({ brush: CreateNoFillUniFill() }, 'rect')).toEqual([]);
});

test('a line is as transparent as the colour that a style gives it, and not painted where that is not seen', () => {
  const Fill = solid(1, 2, 3);
  const color = (Fill.fill as CSolidFill).color!;
  color.RGBA.A = 51;
  expect(painted({ pen: line({ Fill }) }, 'rect')).toContain('p_color 1 2 3 51');
  // The arrow is tried as well because it makes a translucent line opaque; a colour of opacity 0
  // must stay unseen even then.
  color.RGBA.A = 0;
  const tailEnd = Object.assign(new EndArrow(), { type: LineEndType.Triangle });
  for (const pen of [line({ Fill }), line({ Fill, tailEnd })])
    expect(painted({ pen }, 'straightConnector1').filter((call) => /^(p_color|ds|df)/.test(call))).toEqual([]);
});

test('a line of no width is the thinnest that the renderer has', () => {
  // Dashes cannot be multiples of a width of 0, so they are measured by the least line: 4 × 0.25 =
  // 1 and 3 × 0.25 = 0.75.
  const calls = painted({ pen: line({ w: 0, prstDash: c_oDashType.dash }) }, 'rect');
  expect(calls).toEqual(expect.arrayContaining(['p_width 0', 'p_dash [1,0.75]', 'ds']));
});

// Round and square caps add half a width at both ends. On a line of 1 mm a dash of 0.01 therefore
// shows as 1.01 and the gap of 1.99 as 0.99, while the period stays 2 as with flat ends.
test.each([
  ['round', c_oKweLineCap.rnd, 'p_dash [0.01,1.99]'],
  ['square', c_oKweLineCap.sq, 'p_dash [0.01,1.99]'],
  ['no', c_oKweLineCap.flat, 'p_dash [1,1]'],
])('dots with %s ends stand as far apart as they are long', (_ends, cap, dash) => {
  expect(painted({ pen: line({ cap, prstDash: c_oDashType.sysDot }) }, 'rect')).toContain(dash);
});

test('lines that lie on pixels have dashes of so many pixels', () => {
  const calls = painted({ pen: line({ prstDash: c_oDashType.dash }) }, 'rect', RendererType.Drawer, true);
  // The pattern in millimetres is set first and then replaced by one in whole pixels, still 4 to
  // 3.
  expect(calls.filter((call) => call.startsWith('p_dash'))).toEqual(['p_dash [4,3]', 'p_dash [16,12]', 'p_dash null']);
});

test('every renderer receives the same paths', () => {
  const paths = [RendererType.Drawer, RendererType.PDF, RendererType.BoundsChecker].map((type) =>
    painted({ brush: solid(1, 1, 1), pen: line() }, 'can', type).filter((call) =>
      pathNames.includes(call.split(' ')[0]!),
    ),
  );
  // Guards against three empty lists, which would be equal as well.
  expect(paths[0]!.length).toBeGreaterThan(10);
  expect(paths[1]).toEqual(paths[0]);
  expect(paths[2]).toEqual(paths[0]);
});

test('a line with an arrow is opaque and stops before its tip', () => {
  const tailEnd = Object.assign(new EndArrow(), { type: LineEndType.Triangle });
  const calls = painted({ pen: line({ tailEnd }) }, 'straightConnector1');
  // The pen asks for an opacity of 100, yet 255 must arrive.
  expect(calls).toContain('p_color 1 2 3 255');
  const lines = calls.filter((call) => call.startsWith('_l'));
  expect(lines[0]).toBe('_l 10 10');
  expect(Number(lines[1]!.split(' ')[1])).toBeLessThan(9.5);
  // There is no brush, so a fill can only come from the arrow.
  expect(calls).toContain('df');
});

/** From black to red, from left to right. */
function redder(): CUniFill {
  // Positions run to 100 000; the stop at 0 is black and the one at the end red.
  const gradient = Object.assign(new CGradFill(), { lin: Object.assign(new GradLin(), { angle: 0 }) });
  gradient.colors = [0, 100_000].map((pos) =>
    Object.assign(new CGs(), { pos, color: (solid(pos ? 255 : 0, 0, 0).fill as { color: CGs['color'] }).color }),
  );
  return Object.assign(new CUniFill(), { fill: gradient });
}

test('on the print stream a gradient spreads over the bounds of the shape', () => {
  const calls = painted({ brush: redder() }, 'rect', RendererType.PDF);
  expect(calls.slice(0, 2)).toEqual(['put_TextureBoundsEnabled true', 'put_TextureBounds 0 0 10 10']);
  // The second call comes after the painting has begun, so the bounds are not simply left on.
  expect(calls.filter((call) => call.startsWith('put_TextureBoundsEnabled'))).toHaveLength(2);
});

test('what shows through a gradient that runs to all sides shows through every part of it alike', () => {
  const [opaque, clear] = [undefined, 102].map((transparent) => {
    const brush = Object.assign(redder(), { transparent });
    const path = Object.assign(new GradPath(), { path: GradPathKind.rect, rect: new CSrcRect(40, 40, 60, 60) });
    Object.assign(brush.fill!, { lin: undefined, path });
    return painted({ brush }, 'rect').filter((call) => /^b_color1|^df/.test(call));
  });
  // Only the opaque shape starts with a plain fill, in the colour of the first stop. Under a
  // translucent gradient it would show through.
  expect(opaque).toEqual(['b_color1 0 0 0 255', ...Array.from({ length: 5 }, () => 'df')]);
  // Four sides and the middle, and nothing below them.
  expect(clear).toEqual(Array.from({ length: 5 }, () => 'df'));
});

test.each([
  ['rect', 8],
  ['line', 4],
])('a line with a gradient is painted between its edges: %s', (preset, corners) => {
  const calls = painted({ pen: line({ Fill: redder() }) }, preset);
  const painting = calls.findIndex((call) => call.startsWith('put_BrushGradient'));
  // Searches backwards from the brush for the path that is filled with it. A closed rectangle has
  // four corners on its outer and four on its inner edge; a single line becomes a strip with four.
  const edges = calls.slice(calls.lastIndexOf('_s', painting), painting).filter((call) => /^_[ml]/.test(call));
  expect([edges.length, calls[painting + 1], calls.includes('ds')]).toEqual([corners, 'df', false]);
});

test('a picture fill that does not turn with its shape covers the upright box around it', () => {
  const map_image_index = { 'a.png': { ready: {}, Status: ImageLoadStatus.Complete } };
  setImageLoader(Object.assign(new CGlobalImageLoader(null), { map_image_index }) as never);
  const fill = Object.assign(new CBlipFill(), { RasterImageId: 'a.png', rotWithShape: false });
  const brush = Object.assign(new CUniFill(), { fill });
  // A quarter of a turn around its corner, 30 mm from the left.
  const TransformMatrix = Object.assign(new CMatrix(), { sx: 0, shy: 1, shx: -1, sy: 0, tx: 30, ty: 5 });
  const places = [{}, { isPicture: true }].map((more) =>
    painted({ brush, extX: 20, TransformMatrix, ...more }, null).find((call) => call.startsWith('drawImage')),
  );
  // The matrix takes (x, y) to (30 - y, 5 + x), so the box of 20 by 10 covers 20 to 30 across and
  // 5 to 25 down. A picture object keeps its own box instead and turns with the matrix.
  expect(places).toEqual(['drawImage a.png 20 5 10 20 255 ', 'drawImage a.png 0 0 20 10 255 ']);
  // The line still runs around the shape.
  const calls = painted({ brush, extX: 20, pen: line(), TransformMatrix }, null);
  expect(calls.slice(calls.lastIndexOf('_s'), calls.indexOf('ds')).join()).toContain(
    '_m 0 0,_l 20 0,_l 20 10,_l 0 10,_z',
  );
});

test('a gradient covers its box at every angle', () => {
  const box = { x: 0, y: 0, w: 20, h: 10 };
  // Adding 0 turns -0 into 0, which toEqual tells apart.
  const round = (points: object) => Object.values(points).map((value) => Math.round(value * 100) / 100 + 0);
  expect(round(linearPoints(box, 0, false))).toEqual([0, 5, 20, 5]);
  expect(round(linearPoints(box, 90 * 60_000, false))).toEqual([10, 0, 10, 10]);
  // Scaled, 45 degrees run from corner to corner: the other corners have the middle colour.
  const { x0, y0, x1, y1 } = linearPoints(box, 45 * 60_000, true);
  // The product of the gradient's direction and the way from its middle to the corner (20, 0) is
  // zero when that corner lies level with the middle.
  expect((20 - (x0 + x1) / 2) * (x1 - x0) + (0 - (y0 + y1) / 2) * (y1 - y0)).toBeCloseTo(0);
});

test('a hatch has its two colours, and an unknown one is a cross', () => {
  const brush = new CHatchBrush();
  brush.Create('nothing');
  expect(brush.Name).toBe('cross');
  brush.CheckColors(1, 2, 3, 0, 4, 5, 6, 255);
  expect([...brush.Data!.subarray(0, 4)]).toEqual([1, 2, 3, 0]);
  // A pixel takes four bytes, so this is pixel 9; the opacity comes along with the colour.
  expect([...brush.Data!.subarray(4 * 9, 4 * 10)]).toEqual([4, 5, 6, 255]);
});

test.each([
  ['clockwise', [0, 0, 10, 0, 10, 10, 0, 10]],
  ['against the clock', [0, 0, 0, 10, 10, 10, 10, 0]],
])('a double line keeps its outer part outside, %s', (_, numbers) => {
  const commands: PathCommand[] = [0, 2, 4, 6].map((at) => ({
    id: at ? lineTo : moveTo,
    X: numbers[at]!,
    Y: numbers[at + 1]!,
  }));
  // In shares of the line's width, the outer strand reaches from -0.1 to 0.5 and the inner one
  // from -0.5 to -0.3. Together with the gap of 0.2 they fill the width exactly.
  const [outer, inner] = strandsOfLine(c_oKweLineCompound.thickThin)!;
  expect([outer, inner].map((one) => [one!.middle, one!.width].map((share) => Math.round(share * 10) / 10))).toEqual([
    [0.2, 0.6],
    [-0.4, 0.2],
  ]);
  // A positive distance must lead outwards whichever way the path runs: corners at 0 move to -1
  // and those at 10 to 11.
  const [beside] = pathsBeside([...commands, { id: close }], 1);
  expect(beside!.points.map(({ x, y }) => [x, y])).toEqual(
    [0, 2, 4, 6].map((at) => [at, at + 1].map((index) => (numbers[index]! ? 11 : -1))),
  );
});
