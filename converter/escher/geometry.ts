/*
 * Turns a shape's options into the XML of its geometry, either an outline of its own or a named
 * preset with adjust values. Shapes without a preset, or with vertices, are tried as an outline
 * first: the vertices are resolved, some of them through formulas, and segment codes then consume
 * these points strictly in order. Drawing commands gather in a buffer that becomes a path only
 * when the outline is ended, so that must happen before the paths are read. When no outline comes
 * out, the old arc is drawn as part of an ellipse and other shapes become presets.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Option } from './codes.ts';
import type { DrawnShape } from './DrawnShape.ts';
import type { LittleReader } from './LittleReader.ts';
import type { ShapeOptions } from './ShapeOptions.ts';
import { adjustsOf, presetOf, ShapeType } from './shapeTypes.ts';

type Point = readonly [x: number, y: number];

const grid = 21_600;
const adjustCount = 10;
const firstGuide = 0x400;
const perDegree = 60_000;
const degrees = 180 / Math.PI;
/** How far the handles of a quarter of an ellipse reach. */
const quarter = 0.5523;

/** Formulas that places of a free form may name. */
class Guides {
  private readonly readers: readonly LittleReader[];
  private readonly options: ShapeOptions;
  /**
   * A reader moves on as it is read, so a formula can be worked out only once; later requests must
   * be answered from here.
   */
  private readonly values = new Map<number, number>();

  constructor(options: ShapeOptions) {
    this.options = options;
    this.readers = options.list(Option.guides)?.items ?? [];
  }

  get(index: number): number {
    const known = this.values.get(index);
    if (known !== undefined) return known;
    // A formula that asks for itself finds nothing.
    this.values.set(index, 0);
    const reader = this.readers[index];
    if (!reader) return 0;
    // Four 16-bit numbers follow each other: the head and three operands. The low 13 bits of the
    // head pick the formula; bits 13, 14 and 15 say whether the matching operand is an id to look
    // up. Head 0x2001 means formula 1 with only its first operand looked up.
    const head = reader.u16();
    const next = (bit: number): number => {
      const value = reader.u16();
      return (head >> bit) & 1 ? this.named(value) : value;
    };
    const value = calculate(head & 0x1fff, next(13), next(14), next(15));
    // The root of a negative number, for one, gives NaN, which would spread through every formula
    // that uses this one; it counts as 0.
    this.values.set(index, Number.isFinite(value) ? value : 0);
    return this.values.get(index)!;
  }

  private named(id: number): number {
    // With four formulas, 0x403 is formula 3, while 0x404 lies past the end and is looked up as an
    // option.
    if (id >= firstGuide && id < firstGuide + this.readers.length) return this.get(id - firstGuide);
    const isEnd = id === Option.geoRight || id === Option.geoBottom;
    return this.options.signed(id) ?? (isEnd ? grid : 0);
  }
}

function calculate(formula: number, a: number, b: number, c: number): number {
  // Angles come in 65,536ths of a degree: 5,898,240 is 90 degrees.
  const radians = (value: number): number => value / 65_536 / degrees;
  // The place in this table is the number of the formula, so the order must stay. Divisors of zero
  // are replaced by 1.
  const formulas: readonly (() => number)[] = [
    () => a + b - c,
    () => (a * b) / (c || 1),
    () => (a + b) / 2,
    () => Math.abs(a),
    () => Math.min(a, b),
    () => Math.max(a, b),
    () => (a > 0 ? b : c),
    () => Math.hypot(a, b, c),
    () => Math.atan2(b, a) * degrees * 65_536,
    () => a * Math.sin(radians(b)),
    () => a * Math.cos(radians(b)),
    () => a * Math.cos(Math.atan2(c, b)),
    () => a * Math.sin(Math.atan2(c, b)),
    () => Math.sqrt(a),
    () => a + (b - c) * 65_536,
    () => c * Math.sqrt(1 - (a / (b || 1)) ** 2),
    () => a * Math.tan(radians(b)),
  ];
  return formulas[formula]?.() ?? 0;
}

/** Where the vertices of a free form lie. */
function pointsOf(options: ShapeOptions): Point[] {
  const list = options.list(Option.vertices);
  // A vertex is two 16-bit or two 32-bit numbers; any other size yields no points, which makes
  // outlineOf give up.
  if (!list || (list.size !== 4 && list.size !== 8)) return [];
  const guides = new Guides(options);
  const wide = (reader: LittleReader): number => {
    const value = reader.u32();
    // Only wide coordinates can name a formula: 0x8000_0002 is the result of formula 2. Others are
    // turned into signed numbers, so 0xFFFF_FFFF becomes -1.
    return value >= 0x8000_0000 && value < 0x8000_1000 ? guides.get(value - 0x8000_0000) : value | 0;
  };
  const next = list.size === 8 ? wide : (reader: LittleReader): number => reader.i16();
  return list.items.map((reader) => [next(reader), next(reader)]);
}

/** Draws the segments of a free form as paths. */
class Outline {
  readonly paths: XmlElement[] = [];
  private commands: XmlElement[] = [];
  private at = 0;
  /**
   * Where the last command ended. Quarters of an ellipse start here, as their points name only the
   * end.
   */
  private pen: Point = [0, 0];
  private isFilled = true;
  private isStroked = true;
  private readonly points: readonly Point[];
  private readonly frame: { left: number; top: number; width: number; height: number };

  constructor(points: readonly Point[], frame: Outline['frame']) {
    this.points = points;
    this.frame = frame;
  }

  private pt([x, y]: Point): XmlElement {
    return xml('a:pt', { x: Math.round(x - this.frame.left), y: Math.round(y - this.frame.top) });
  }

  private add(name: string, ...points: readonly Point[]): void {
    this.pen = points.at(-1) ?? this.pen;
    this.commands.push(
      xml(
        name,
        {},
        points.map((point) => this.pt(point)),
      ),
    );
  }

  /** The next points; nothing when too few are left. */
  private take(count: number): readonly Point[] | undefined {
    const points = this.points.slice(this.at, this.at + count);
    // The place moves on even when too few points are left, so after one shortfall no later
    // segment finds points either.
    this.at += count;
    return points.length === count ? points : undefined;
  }

  private each(count: number, size: number, draw: (points: readonly Point[], index: number) => void): void {
    for (let i = 0; i < count; i++) {
      const points = this.take(size);
      if (!points) return;
      draw(points, i);
    }
  }

  end(): void {
    // A path without commands is dropped, but the fill and stroke marks are reset all the same.
    // The place among the points and the pen carry over to the next path.
    if (this.commands.length > 0) {
      const { width: w, height: h } = this.frame;
      const look = { fill: this.isFilled ? undefined : 'none', stroke: this.isStroked ? undefined : 0 };
      this.paths.push(xml('a:path', { w, h, ...look }, this.commands));
    }
    this.commands = [];
    this.isFilled = true;
    this.isStroked = true;
  }

  segment(code: number): void {
    // The top three bits hold the kind, the other 13 a count of at least 1. 0x2002 is kind 1 with
    // count 2: two curves that take six points. Kind 5 splits its low bits again: 0xA304 is
    // special code 3 with four points.
    const kind = code >> 13;
    const count = Math.max(code & 0x1fff, 1);
    if (kind === 0) this.each(count, 1, ([to]) => this.add('a:lnTo', to!));
    else if (kind === 1) this.each(count, 3, (points) => this.add('a:cubicBezTo', ...points));
    else if (kind === 2) this.each(1, 1, ([to]) => this.add('a:moveTo', to!));
    else if (kind === 3) this.commands.push(xml('a:close'));
    else if (kind === 4) this.end();
    else if (kind === 5) this.special((code >> 8) & 0x1f, code & 0xff);
  }

  private special(code: number, count: number): void {
    if (code === 1 || code === 2) {
      // Three points make one arc: the centre, the radii, and a pair that holds the start and
      // sweep angles.
      this.each(Math.floor(count / 3), 3, ([center, radii, [start, sweep] = [0, 0]]) =>
        this.arc(center!, radii!, start / 65_536, sweep / 65_536, code === 1),
      );
    } else if (code >= 3 && code <= 6) {
      // Four points make one arc: two corners of the ellipse's box, then two points of which only
      // the direction from the centre counts.
      this.each(Math.floor(count / 4), 4, ([[l, t] = [0, 0], [r, b] = [0, 0], from, to]) => {
        const center: Point = [(l + r) / 2, (t + b) / 2];
        const angle = ([x, y]: Point): number => Math.atan2(y - center[1], x - center[0]) * degrees;
        const start = angle(from!);
        // Between 0 and 360, where equal directions mean a full turn instead of none. From 0 to 90
        // degrees this is 90; codes 3 and 4 go the other way round, by 90 - 360 = -270.
        const turn = (((angle(to!) - start) % 360) + 360) % 360 || 360;
        const isClockwise = code >= 5;
        const radii: Point = [Math.abs(r - l) / 2, Math.abs(b - t) / 2];
        this.arc(center, radii, start, isClockwise ? turn : turn - 360 || -360, code === 3 || code === 5);
      });
    } else if (code === 7 || code === 8) {
      this.each(count, 1, ([to], index) => {
        const [x0, y0] = this.pen;
        const [x1, y1] = to!;
        // Quarters alternate between leaving along x and along y; code 7 begins with x, code 8
        // with y. Going along x from 0,0 to 100,100 the handles are 55.23,0 and 100,44.77.
        const startsAcross = (code === 7) === (index % 2 === 0);
        const first: Point = startsAcross ? [x0 + (x1 - x0) * quarter, y0] : [x0, y0 + (y1 - y0) * quarter];
        const second: Point = startsAcross ? [x1, y1 - (y1 - y0) * quarter] : [x1 - (x1 - x0) * quarter, y1];
        this.add('a:cubicBezTo', first, second, to!);
      });
    } else if (code === 9) this.each(Math.floor(count / 2), 2, (points) => this.add('a:quadBezTo', ...points));
    else if (code === 10) this.isFilled = false;
    else if (code === 11) this.isStroked = false;
  }

  arc([cx, cy]: Point, [rx, ry]: Point, start: number, sweep: number, isJoined: boolean): void {
    const onEllipse = (angle: number): Point => {
      // The angle is the direction seen from the centre, not the parameter of the ellipse, so it
      // is converted first. With radii 200 and 100, 45 degrees gives a parameter of about 63.4 and
      // the point 89.4,89.4.
      const way = Math.atan2(rx * Math.sin(angle / degrees), ry * Math.cos(angle / degrees));
      return [cx + rx * Math.cos(way), cy + ry * Math.sin(way)];
    };
    // An arc starts at the current point, so that must be set first. Even a joined arc begins with
    // a move when the path is still empty.
    this.add(isJoined && this.commands.length > 0 ? 'a:lnTo' : 'a:moveTo', onEllipse(start));
    const turned = Math.round((((start % 360) + 360) % 360) * perDegree);
    this.commands.push(
      xml('a:arcTo', {
        wR: Math.round(rx),
        hR: Math.round(ry),
        stAng: turned,
        swAng: Math.round(sweep * perDegree),
      }),
    );
    // The arc bypasses add, which otherwise keeps the pen, so its end is noted here.
    this.pen = onEllipse(start + sweep);
  }
}

/** A form that is no preset. */
export const freeForm = (paths: readonly XmlElement[]): XmlElement =>
  xml(
    'a:custGeom',
    {},
    ['a:avLst', 'a:gdLst', 'a:ahLst', 'a:cxnLst'].map((name) => xml(name)),
    xml('a:rect', { l: 'l', t: 't', r: 'r', b: 'b' }),
    xml('a:pathLst', {}, paths),
  );

/** Some programs leave a frame without size around their points: it reaches as far as they do. */
function frameOf(options: ShapeOptions, points: readonly Point[] = []): Outline['frame'] {
  const left = options.signed(Option.geoLeft) ?? 0;
  const top = options.signed(Option.geoTop) ?? 0;
  const right = options.signed(Option.geoRight) ?? grid;
  const bottom = options.signed(Option.geoBottom) ?? grid;
  const sizeOf = (start: number, end: number, axis: 0 | 1): number =>
    end > start ? end - start : points.reduce((size, point) => Math.max(size, point[axis] - start), 1);
  return { left, top, width: sizeOf(left, right, 0), height: sizeOf(top, bottom, 1) };
}

function outlineOf(options: ShapeOptions): XmlElement | undefined {
  const points = pointsOf(options);
  // A single point draws nothing; geometryOf then falls back to a preset.
  if (points.length < 2) return undefined;
  const outline = new Outline(points, frameOf(options, points));
  const segments = options.list(Option.segments)?.items.map((reader) => reader.u16()) ?? [];
  if (segments.length > 0) for (const segment of segments) outline.segment(segment);
  else {
    // Without segments the points are joined in order: kinds 2 and 3 as curves, the others as
    // straight lines, and kinds 1 and 3 are closed. The codes are made up as a file would hold
    // them: seven points on a curved path give 0x2002, two curves after the move.
    const kind = options.number(Option.pathKind) ?? 1;
    const isCurved = kind === 2 || kind === 3;
    outline.segment(0x4000);
    outline.segment(isCurved ? 0x2000 | Math.floor((points.length - 1) / 3) : points.length - 1);
    if (kind === 1 || kind === 3) outline.segment(0x6000);
  }
  // Closes off the last path when the segments did not; after an end code this adds nothing.
  outline.end();
  return outline.paths.length > 0 ? freeForm(outline.paths) : undefined;
}

/** The old arc is a part of the ellipse that its frame cuts out; the preset's frame holds the whole ellipse. */
function arcOf(options: ShapeOptions): XmlElement {
  const start = options.fixed(Option.firstAdjust) ?? -90;
  const end = options.fixed(Option.firstAdjust + 1) ?? 0;
  // The defaults, -90 to 0, sweep 90 degrees from the top to the right. Equal angles give the
  // whole ellipse.
  const sweep = (((end - start) % 360) + 360) % 360 || 360;
  const outline = new Outline([], frameOf(options));
  const draw = (): void => outline.arc([0, grid], [grid, grid], start, sweep, false);
  draw();
  outline.end();
  return freeForm(outline.paths);
}

/** The form of a shape with the given sides. */
export function geometryOf(shape: DrawnShape, width: number, height: number): XmlElement {
  const options = shape.options.own;
  const preset = presetOf(shape.type);
  if (!preset || options.content(Option.vertices)) {
    const outline = outlineOf(options);
    if (outline) return outline;
  }
  // Must come before the presets, since the arc has a preset name too.
  if (shape.type === ShapeType.arc) return arcOf(options);
  // Values that are not given stay undefined, so that adjustsOf can put the old default in their
  // place.
  const given = Array.from({ length: adjustCount }, (_, index) => options.signed(Option.firstAdjust + index));
  const adjusts = adjustsOf(shape.type, given, width, height);
  const guides = adjusts.map(([name, value]) => xml('a:gd', { name, fmla: `val ${value}` }));
  return xml('a:prstGeom', { prst: preset ?? 'rect' }, xml('a:avLst', {}, guides));
}
