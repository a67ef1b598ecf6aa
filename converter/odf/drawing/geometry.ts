/*
 * Writes the form of a drawing element as a:prstGeom where a preset fits, and otherwise as
 * a:custGeom with its own paths. geometryElement chooses by the element's name; customShape,
 * connector and the polygon functions supply a preset or a Path, and custom with pathElement turns
 * paths into steps on a grid of whole numbers. For a connector the given box is changed along the
 * way, so its position must be read only after geometryElement has returned. contourOf uses the
 * same path readers for the line along which text flows.
 */
import { named } from '#pravik/common/base/named.ts';
import { Path, PathStep } from '../../drawing/Path.ts';
import { readPathData } from '../../pictures/svg/pathData.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { inEmu, points } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { EnhancedPath, type Outline } from './EnhancedPath.ts';
import type { Box } from './placement.ts';

/**
 * Each adjustment becomes a guide with a constant formula, rounded because guides hold whole
 * numbers. The keys must be the names that the preset itself uses.
 */
const preset = (prst: string, adjustments: Readonly<Record<string, number>> = {}): XmlElement =>
  xml(
    'a:prstGeom',
    { prst },
    xml(
      'a:avLst',
      {},
      Object.entries(adjustments).map(([name, value]) => xml('a:gd', { name, fmla: `val ${Math.round(value)}` })),
    ),
  );

/** Shapes that both formats know, and that have nothing to adjust. */
const plainShapes: Readonly<Record<string, string>> = named({
  rectangle: 'rect',
  'mso-spt202': 'rect',
  ellipse: 'ellipse',
  diamond: 'diamond',
  'right-triangle': 'rtTriangle',
  heart: 'heart',
  lightning: 'lightningBolt',
  'flowchart-process': 'flowChartProcess',
  'flowchart-decision': 'flowChartDecision',
  'flowchart-terminator': 'flowChartTerminator',
  'flowchart-document': 'flowChartDocument',
  'flowchart-data': 'flowChartInputOutput',
  'flowchart-connector': 'flowChartConnector',
});

/**
 * The number of a path step is the index into this list and the next, so both must keep the order
 * of those numbers.
 */
const stepNames = ['a:moveTo', 'a:lnTo', 'a:cubicBezTo', 'a:close'] as const;
/**
 * How many points each step takes from the path: a curve has two control points and its end,
 * closing has none.
 */
const stepPoints = [1, 1, 3, 0] as const;
/** Whole numbers only: small units are enlarged. */
const finest = 100_000;

function pathElement({ path, isFilled, isDrawn }: Outline, [left, top, width, height]: readonly number[]): XmlElement {
  // The longer side becomes 100,000 units. A view of 200 by 50 gets the scale 500, so it is
  // 100,000 by 25,000, and the point 100,25 lands on 50,000,12,500. The tiny least size prevents a
  // division by zero.
  const scale = finest / Math.max(width!, height!, 1e-6);
  const steps: XmlElement[] = [];
  // Runs through the flat list of coordinates across all steps, two at a time; it must not start
  // again with each step.
  let at = 0;
  for (const step of path.steps) {
    const element = xml(stepNames[step as keyof typeof stepNames & number]!);
    for (let i = 0; i < stepPoints[step as 0 | 1 | 2 | 3]; i++, at += 2) {
      const x = Math.round((path.points[at]! - left!) * scale);
      const y = Math.round((path.points[at + 1]! - top!) * scale);
      element.add(xml('a:pt', { x, y }));
    }
    steps.push(element);
  }
  // Filling and stroking are the default for a path, so the attributes appear only to switch them
  // off.
  return xml(
    'a:path',
    {
      w: Math.round(width! * scale),
      h: Math.round(height! * scale),
      fill: isFilled ? undefined : 'none',
      stroke: isDrawn ? undefined : 0,
    },
    steps,
  );
}

/**
 * An outline with a view box of its own is scaled by that one, others by the shared one. Without a
 * text area the text gets the whole shape, named by the built-in guides r and b.
 */
const custom = (outlines: readonly Outline[], viewBox: readonly number[], textArea?: XmlElement): XmlElement =>
  xml(
    'a:custGeom',
    {},
    xml('a:avLst'),
    xml('a:gdLst'),
    xml('a:ahLst'),
    xml('a:cxnLst'),
    textArea ?? xml('a:rect', { l: 0, t: 0, r: 'r', b: 'b' }),
    xml(
      'a:pathLst',
      {},
      outlines.map((outline) => pathElement(outline, outline.viewBox ?? viewBox)),
    ),
  );

function customShape(geometry: OdfElement, box: Box): XmlElement {
  const type = geometry.get('draw:type') ?? '';
  const plain = plainShapes[type];
  if (plain) return preset(plain);
  // A non-primitive type names no preset, so its outline has to be read from its path further
  // down.
  if (type.startsWith('ooxml-') && type !== 'ooxml-non-primitive') {
    const values = (geometry.get('draw:modifiers') ?? '')
      .trim()
      .split(/[\s,]+/)
      .map(Number);
    // An empty list splits into one empty word, and Number makes 0 of that; asking for the
    // attribute again keeps this 0 from becoming an adjustment.
    const known = values.filter((value) => Number.isFinite(value) && geometry.get('draw:modifiers'));
    // Presets call a single adjustment adj, and several adj1, adj2 and so on: "50000 25000" gives
    // adj1 50000 and adj2 25000.
    const names = known.map((value, index) => [known.length === 1 ? 'adj' : `adj${index + 1}`, value] as const);
    return preset(type.slice(6), Object.fromEntries(names));
  }
  const formulas = new EnhancedPath(geometry, box.width, box.height);
  const outlines = formulas.outlines(geometry.get('draw:enhanced-path') ?? '');
  // A path that yields no outline still has to show something, so it becomes a rectangle.
  if (outlines.length === 0) return preset('rect');
  const [left, top, width, height] = formulas.viewBox as [number, number, number, number];
  const area = (geometry.get('draw:text-areas') ?? '')
    .trim()
    .split(/\s+/)
    .map((word) => formulas.value(word));
  const [l, t, r, b] = area as [number, number, number, number];
  // Only the first four values count, and only if they enclose some room; otherwise custom falls
  // back to the whole shape.
  const isArea = area.length >= 4 && r > l && b > t;
  // The text rectangle is measured in the size of the shape, not in units of the path. In a view
  // from 0 with a width of 21600, the value 10800 falls on half the width of the box.
  const across = (value: number): number => inEmu(((value - left) / width) * box.width);
  const down = (value: number): number => inEmu(((value - top) / height) * box.height);
  const text = isArea ? xml('a:rect', { l: across(l), t: down(t), r: across(r), b: down(b) }) : undefined;
  return custom(outlines, formulas.viewBox, text);
}

const polygon = (list: string, isClosed: boolean): Path => {
  const path = new Path();
  const numbers = list
    .trim()
    .split(/[\s,]+/)
    .map(Number);
  // Numbers are taken in pairs, and an odd one at the end is dropped. An empty list becomes the
  // single number 0, which makes no pair and so no corner. What can't be read counts as 0.
  for (let i = 0; i + 1 < numbers.length; i += 2) path.lineTo(numbers[i]! || 0, numbers[i + 1]! || 0);
  return isClosed ? path.close() : path;
};

/** The rectangle in whose units something is drawn. */
function viewOf(node: OdfElement): readonly number[] | undefined {
  const view = (node.get('svg:viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number);
  // All four numbers have to be there and finite, or callers must find another measure.
  return view.length === 4 && view.every(Number.isFinite) ? view : undefined;
}

/** The corners of the outline along which text flows, in parts of the size of the picture that it surrounds. */
export function contourOf(frame: OdfElement): { x: number; y: number }[] {
  const line = frame.child('draw:contour-polygon');
  const contour = line ?? frame.child('draw:contour-path');
  const [left, top, width, height] = (contour && viewOf(contour)) ?? [];
  // Without a view of some width and height the corners can't be expressed as parts of the
  // picture.
  if (!contour || !width || !height) return [];
  const path = line ? polygon(line.get('draw:points') ?? '', true) : readPathData(contour.get('svg:d') ?? '');
  const corners: { x: number; y: number }[] = [];
  for (let at = 0; at + 1 < path.points.length; at += 2)
    corners.push({ x: (path.points[at]! - left!) / width, y: (path.points[at + 1]! - top!) / height });
  // The first corner is repeated at the end to close the line; an empty list stays empty. In a
  // view of 200 by 100 from 0,0, the point 50,50 becomes 0.25 and 0.5.
  return corners.concat(corners.slice(0, 1));
}

/** A polygon of equal sides, or a star, within a circle of the size of one. */
function regularPolygon(node: OdfElement): Path {
  const corners = node.count('draw:corners', 3, 1000, 5);
  const isStar = node.get('draw:concave') === 'true';
  // The inner corners of a star move towards the middle by the sharpness: 30% leaves them at 0.7
  // of the radius.
  const depth = 1 - (Number.parseFloat(node.get('draw:sharpness') ?? '') || 0) / 100;
  const steps = isStar ? corners * 2 : corners;
  const path = new Path();
  for (let step = 0; step < steps; step++) {
    const angle = (2 * Math.PI * step) / steps;
    const radius = isStar && step % 2 ? depth : 1;
    // The middle is 1,1 and the first corner 1,0, at the top; the others follow clockwise.
    // Everything lies between 0 and 2, which is the view box that geometryElement passes along.
    path.lineTo(1 + radius * Math.sin(angle), 1 - radius * Math.cos(angle));
  }
  return path.close();
}

/**
 * A way that goes along one side, then along the other one, and along the first again: both formats know that one. The
 * box lies where it begins by going down.
 */
function bentConnector(path: Path, box: Box): XmlElement | undefined {
  const [x0 = 0, y0 = 0, x1 = 0, y1 = 0, x2 = 0, y2 = 0, x3 = 0, y3 = 0] = path.points;
  // Differences below one unit of the path are rounding, not a bend.
  const near = (first: number, second: number): boolean => Math.abs(first - second) < 1;
  // One starting point and three straight lines make four steps and eight numbers; any other way
  // is left to connector.
  if (path.steps.length !== 4 || path.points.length !== 8) return undefined;
  const [dx, dy] = [x3 - x0, y3 - y0];
  const isAcross = near(y0, y1) && near(x1, x2) && near(y2, y3);
  const isDown = near(x0, x1) && near(y1, y2) && near(x2, x3);
  // Without progress along its first direction, the division for adj1 would be by zero.
  if ((!isAcross && !isDown) || near(isAcross ? dx : dy, 0)) return undefined;
  const [wide, high] = [box.width, box.height];
  // The preset runs right, down, right. Turned by 90 degrees it runs down, left, down, which is
  // why a way that begins downwards needs the vertical flip when it ends further right.
  box.isMirrored = isAcross ? dx < 0 : dy < 0;
  box.isUpsideDown = isAcross ? dy < 0 : dx > 0;
  // A turn is applied around the middle, so the box is stored as it lies before turning, with its
  // sides swapped. A box of 40 by 100 at 0,0 becomes 100 by 40 at -30,30, and the middle stays at
  // 20,50.
  if (isDown)
    Object.assign(box, {
      x: box.x + (wide - high) / 2,
      y: box.y + (high - wide) / 2,
      width: high,
      height: wide,
      turn: 90,
    });
  // Tells how far along the way the middle part lies: from 0 by 300 to 1000 gives 30,000. Both
  // differences keep their sign, so a way to the left gives the same result.
  return preset('bentConnector3', { adj1: ((isAcross ? x1 - x0 : y1 - y0) / (isAcross ? dx : dy)) * 100_000 });
}

/** A connection that is no straight line tells its way in hundredths of a millimetre, from a point of its own. */
function connector(node: OdfElement, box: Box): XmlElement {
  const data = node.get('svg:d');
  const path = data && node.get('draw:type') !== 'line' ? readPathData(data) : undefined;
  const isCurved = path?.steps.includes(PathStep.Curve);
  // Two steps without a curve are merely a straight line, for which the box from the end points is
  // already right.
  if (!path || path.isEmpty || (path.steps.length < 3 && !isCurved)) return preset('line');
  const bent = bentConnector(path, box);
  if (bent) return bent;
  const [left, top, right, bottom] = path.bounds();
  const unit = 72 / 2540;
  // The path has its own origin, so its starting point is laid on svg:x1 and the left edge
  // reckoned from there. With x1 at 100 points, a start at 2540 and a left edge at 1270, the box
  // begins at 64.
  box.x = (points(node.get('svg:x1')) ?? 0) - (path.points[0]! - left) * unit;
  box.y = (points(node.get('svg:y1')) ?? 0) - (path.points[1]! - top) * unit;
  box.width = (right - left) * unit;
  box.height = (bottom - top) * unit;
  // The path already runs in its real direction; flips left over from the end points would turn it
  // round again.
  box.isMirrored = false;
  box.isUpsideDown = false;
  return custom([{ path, isFilled: false, isDrawn: true }], [left, top, right - left || 1, bottom - top || 1]);
}

/** The form of a shape. The box of a connection is mended to the way that it goes. */
export function geometryElement(node: OdfElement, box: Box): XmlElement {
  switch (node.name) {
    case 'draw:custom-shape': {
      const geometry = node.child('draw:enhanced-geometry');
      return geometry ? customShape(geometry, box) : preset('rect');
    }
    case 'draw:circle':
    case 'draw:ellipse': {
      const kind = named({ arc: 'arc', cut: 'chord', section: 'pie' })[node.get('draw:kind') ?? ''];
      if (!kind) return preset('ellipse');
      // Angles run the other way there, so the end comes first.
      const angle = (name: string): number =>
        (((360 - (Number.parseFloat(node.get(name) ?? '0') || 0)) % 360) + 360) % 360;
      // Angles are in 60,000ths of a degree. A quarter from 0 to 90 gives adj1 270 and adj2 0
      // degrees, clockwise from the top to the right.
      return preset(kind, { adj1: angle('draw:end-angle') * 60_000, adj2: angle('draw:start-angle') * 60_000 });
    }
    case 'draw:line':
    case 'draw:measure':
      return preset('line');
    case 'draw:regular-polygon':
      return custom([{ path: regularPolygon(node), isFilled: true, isDrawn: true }], [0, 0, 2, 2]);
    case 'draw:caption': {
      const part = (name: string, whole: number): number => (points(node.get(name)) ?? 0) / Math.max(whole, 0.01);
      const [x, y] = [part('draw:caption-point-x', box.width), part('draw:caption-point-y', box.height)];
      const near = (place: number): number => Math.min(Math.max(place, 0), 1) * 100_000;
      // The line starts at the point of the box nearest to the tip and ends at the tip, each given
      // as down before across. In a box of 100 by 50 with the tip at -20,25 the values are 50,000,
      // 0, 50,000 and -20,000.
      return preset('borderCallout1', { adj1: near(y), adj2: near(x), adj3: y * 100_000, adj4: x * 100_000 });
    }
    case 'draw:connector':
      return connector(node, box);
    case 'draw:path':
    case 'draw:polygon':
    case 'draw:polyline': {
      const path =
        node.name === 'draw:path'
          ? readPathData(node.get('svg:d') ?? '')
          : polygon(node.get('draw:points') ?? '', node.name === 'draw:polygon');
      if (path.isEmpty) return preset('rect');
      const [left, top, right, bottom] = path.bounds();
      // Any closed part makes the shape filled; a polyline is never closed by polygon and stays
      // open.
      const isFilled = path.steps.includes(PathStep.Close);
      // Without a view box, the bounds of the path itself fill the shape.
      const viewBox = viewOf(node) ?? [left, top, right - left, bottom - top];
      // A level or upright line has a side of 0, for which 1 stands in.
      return custom([{ path, isFilled, isDrawn: true }], [viewBox[0]!, viewBox[1]!, viewBox[2] || 1, viewBox[3] || 1]);
    }
  }
  // Reached by names that the switch does not handle, such as draw:rect.
  const radius = points(node.get('draw:corner-radius')) ?? 0;
  const least = Math.min(box.width, box.height);
  // The rounding is a share of the shorter side and at most half of it: a radius of 10 in a box of
  // 100 by 40 gives 25,000.
  return radius > 0 && least > 0
    ? preset('roundRect', { adj: Math.min(radius / least, 0.5) * 100_000 })
    : preset('rect');
}

/** Lines that don't come back to where they begin have no inside. */
export const isOpenLine = (node: OdfElement): boolean =>
  /^draw:(line|connector|polyline|measure)$/.test(node.name) ||
  node.get('draw:kind') === 'arc' ||
  (node.name === 'draw:path' && !/z/i.test(node.get('svg:d') ?? ''));

/** Elements that are drawn as shapes. */
export const isShape = (name: string): boolean =>
  /^draw:(custom-shape|rect|ellipse|circle|line|connector|path|polygon|polyline|caption|measure|regular-polygon)$/.test(
    name,
  );
