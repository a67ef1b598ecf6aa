/*
 * Decodes the binary objects that drawing records use into paints, pens, paths, pictures, clips,
 * fonts and text formats. readPlusObject picks a reader by type, and that reader walks one
 * PlusReader whose cursor moves on with the numbers it reads, so fields must be read in the order
 * they are stored, even those whose value is dropped. The readers nest: a pen ends with a brush, a
 * brush may hold a picture or a path, and a region is a tree of nodes. A number missing at the end
 * throws a RangeError, which is not caught here.
 */
import type { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { matrixOf } from '../../drawing/matrix.ts';
import { Path } from '../../drawing/Path.ts';
import {
  type GradientStop,
  LineCap,
  LineJoin,
  type Paint,
  type Pen,
  type Picture,
  type Surface,
} from '../../drawing/Surface.ts';
import { pixelsOfRgba } from '../Pixels.ts';
import { hatchMask } from './hatches.ts';

/**
 * The size counts in the given unit and is not converted here, so the two must be passed on
 * together.
 */
export interface PlusFont {
  kind: 'font';
  name: string;
  size: number;
  unit: number;
  style: number;
}

/** A region as a list of clips, each inside the ones before it; nothing for one that clips nothing. */
export interface PlusRegion {
  kind: 'region';
  clips: readonly { path: Path; isOutside: boolean }[];
}

/**
 * The kind tells the variants apart. An image may lack its picture and still has a width and
 * height, so callers must check the picture itself.
 */
export type PlusObject =
  | { kind: 'brush'; paint: Paint }
  | { kind: 'pen'; pen: Pen; unit: number }
  | { kind: 'path'; path: Path }
  | { kind: 'image'; picture: Picture | undefined; width: number; height: number }
  | { kind: 'format'; alignment: number; lineAlignment: number }
  | PlusRegion
  | PlusFont;

/** Reads the numbers of a record or an object one after the other. Past the end it throws a RangeError. */
export class PlusReader {
  private readonly view: DataView;
  at = 0;

  constructor(readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  /**
   * This can be negative, as take may move the cursor past the end.
   */
  get left(): number {
    return this.bytes.length - this.at;
  }

  int(): number {
    this.at += 4;
    return this.view.getInt32(this.at - 4, true);
  }

  short(): number {
    this.at += 2;
    return this.view.getInt16(this.at - 2, true);
  }

  float(): number {
    this.at += 4;
    return this.view.getFloat32(this.at - 4, true);
  }

  floats(count: number): number[] {
    // The count comes from the data, so it is checked before a list of that length is made.
    if (count < 0 || count * 4 > this.left) throw new RangeError('a list runs past the end');
    return Array.from({ length: count }, () => this.float());
  }

  matrix(): CMatrix {
    const [a, b, c, d, e, f] = this.floats(6);
    return matrixOf(a!, b!, c!, d!, e!, f!);
  }

  /** A colour with its alpha in the highest byte. */
  color(): { color: number; alpha: number } {
    // The number is signed, so the alpha needs the unsigned shift: 0x80ff0000 gives colour
    // 0xff0000 and alpha 128 / 255.
    const argb = this.int();
    return { color: argb & 0xffffff, alpha: (argb >>> 24) / 255 };
  }

  /**
   * Gives a view of the same memory, cut short at the end of the data instead of throwing. The
   * cursor still moves by the full length, so the next number read after that throws.
   */
  take(length: number): Uint8Array {
    this.at += length;
    return this.bytes.subarray(this.at - length, this.at);
  }

  text(length: number): string {
    return new TextDecoder('utf-16le').decode(this.take(length * 2));
  }

  /** Points as pairs of reals or, in short, of 16-bit numbers. */
  points(count: number, isShort: boolean): { x: number; y: number }[] {
    if (count < 0 || count * (isShort ? 4 : 8) > this.left) throw new RangeError('a list runs past the end');
    return Array.from({ length: count }, () =>
      isShort ? { x: this.short(), y: this.short() } : { x: this.float(), y: this.float() },
    );
  }
}

export const ObjectType = { Brush: 1, Pen: 2, Path: 3, Region: 4, Image: 5, Font: 6, StringFormat: 7 } as const;

const PointFlag = { Short: 0x4000, Relative: 0x800, Runs: 0x1000 } as const;

/** Distances of one byte, or of two where the first has its highest bit set. */
function relativePoints(reader: PlusReader, count: number): { x: number; y: number }[] {
  // The shifts push out the marker bit and spread the sign: a single byte has 7 bits, so 0x7f is
  // -1 and 0x3f is 63; two bytes have 15, so 0x81 0x00 is 256.
  const step = (): number => {
    const first = reader.take(1)[0]!;
    if (first < 0x80) return (first << 25) >> 25;
    return (((first << 8) | reader.take(1)[0]!) << 17) >> 17;
  };
  let [x, y] = [0, 0];
  // A point takes at least two bytes, so the bytes left are a generous upper limit for a damaged
  // count. Steps past the end come out as 0.
  return Array.from({ length: Math.min(count, reader.left) }, () => {
    x += step();
    y += step();
    return { x, y };
  });
}

/**
 * The points come first, then their types, and the figures are built once both lists are known.
 * Relative points win over short ones if both flags are set.
 */
function readPath(reader: PlusReader): Path {
  reader.int();
  const count = reader.int();
  const flags = reader.int();
  const points =
    flags & PointFlag.Relative ? relativePoints(reader, count) : reader.points(count, (flags & PointFlag.Short) !== 0);
  const types: number[] = [];
  while (types.length < points.length) {
    if (flags & PointFlag.Runs) {
      const [run, type] = reader.take(2);
      if (type === undefined) break;
      // The low six bits are the length of the run. A run of 0 still adds one type, so that the
      // outer loop moves on.
      for (let i = 0; i < (run! & 63) || i === 0; i++) types.push(type);
    } else types.push(reader.take(1)[0] ?? 0);
  }
  const path = new Path();
  for (let i = 0; i < points.length; ) {
    const { x, y } = points[i]!;
    // The low three bits are the kind: 0 starts a figure, 3 is a curve, and the rest become lines,
    // as does a curve with fewer than three points left. A type that is missing counts as 0.
    const kind = types[i]! & 7;
    const [second, third] = [points[i + 1], points[i + 2]];
    if (kind === 3 && second && third) {
      path.curveTo(x, y, second.x, second.y, third.x, third.y);
      i += 3;
    } else {
      if (kind === 0) path.moveTo(x, y);
      else path.lineTo(x, y);
      i++;
    }
    // For a curve this is the type of its third point, since i has already moved past it.
    if (types[i - 1]! & 0x80) path.close();
  }
  return path;
}

const BrushFlag = { Path: 1, Transform: 2, Colors: 4, Factors: 8 } as const;

/** The colours of a gradient between two: given one by one, or mixed by factors. */
function readStops(
  reader: PlusReader,
  flags: number,
  first: Omit<GradientStop, 'position'>,
  last: Omit<GradientStop, 'position'>,
): GradientStop[] {
  // Colours given one by one win over factors. The positions are stored as a whole list before the
  // colours.
  if (flags & BrushFlag.Colors) {
    const positions = reader.floats(reader.int());
    return positions.map((position) => ({ position, ...reader.color() }));
  }
  if (flags & BrushFlag.Factors) {
    const positions = reader.floats(reader.int());
    // The factors have no count of their own and share that of the positions. A factor is the
    // share of the last colour: from black to white, 0.25 gives 64 in each channel.
    return reader.floats(positions.length).map((share, i) => {
      const mix = (shift: number): number =>
        Math.round(((first.color >> shift) & 255) * (1 - share) + ((last.color >> shift) & 255) * share) << shift;
      const alpha = first.alpha * (1 - share) + last.alpha * share;
      return { position: positions[i]!, color: mix(16) | mix(8) | mix(0), alpha };
    });
  }
  return [
    { position: 0, ...first },
    { position: 1, ...last },
  ];
}

/**
 * Types 0 and 1 have no flags or wrap mode, so they return before those are read. A type other
 * than 0 to 3 is read as a linear gradient.
 */
function readBrush(reader: PlusReader, surface: Surface): Paint {
  reader.int();
  const type = reader.int();
  if (type === 0) return { kind: 'solid', ...reader.color() };
  if (type === 1) {
    const mask = hatchMask(reader.int());
    const [first, second] = [reader.color(), reader.color()];
    return { kind: 'hatch', mask, pixel: 1, first: { kind: 'solid', ...first }, second: { kind: 'solid', ...second } };
  }
  const flags = reader.int();
  const wrap = reader.int();
  if (type === 2) {
    const transform = flags & BrushFlag.Transform ? reader.matrix() : undefined;
    const { picture, width, height } = readImage(reader, surface);
    // Without a picture the brush paints nothing, through an alpha of 0.
    if (!picture) return { kind: 'solid', color: 0, alpha: 0 };
    const place = {
      x: 0,
      y: 0,
      w: width,
      h: height,
      isTiled: true,
      mirrorX: (wrap & 1) !== 0,
      mirrorY: (wrap & 2) !== 0,
    };
    return { kind: 'picture', picture, ...place, alpha: 1, ...(transform && { transform }) };
  }
  if (type === 3) {
    const center = reader.color();
    const [x, y] = [reader.float(), reader.float()];
    // The count is read before the bytes left are measured, and four bytes are needed for a
    // colour.
    const around = Array.from({ length: Math.min(reader.int(), reader.left >> 2) }, () => reader.color());
    // With the path flag this is a length in bytes, otherwise a number of points.
    const length = reader.int();
    const edge =
      flags & BrushFlag.Path
        ? readPath(new PlusReader(reader.take(length))).points
        : reader.points(length, false).flatMap((point) => [point.x, point.y]);
    // The shape is replaced by a circle that reaches its farthest point: an edge point 3 right and
    // 4 below the centre gives a radius of at least 5. Of the surrounding colours the first alone
    // is used.
    let radius = 0;
    for (let i = 0; i + 1 < edge.length; i += 2) radius = Math.max(radius, Math.hypot(edge[i]! - x, edge[i + 1]! - y));
    const stops = [
      { position: 0, ...center },
      { position: 1, ...(around[0] ?? center) },
    ];
    return { kind: 'radial', stops, from: { x, y, r: 0 }, to: { x, y, r: radius } };
  }
  // The height is read but not used: the colours run from x to x + w, and a slant can come from
  // the transform.
  const [x, y, w] = reader.floats(4) as [number, number, number, number];
  const [first, last] = [reader.color(), reader.color()];
  reader.take(8);
  const transform = flags & BrushFlag.Transform ? reader.matrix() : undefined;
  const stops = readStops(reader, flags, first, last);
  const ends = { from: { x, y, r: 0 }, to: { x: x + w, y, r: 0 } };
  // Mode 4 sets no spread; otherwise odd modes reflect and even ones repeat.
  const spread = wrap === 4 ? {} : { spread: wrap & 1 ? ('reflect' as const) : ('repeat' as const) };
  return { kind: 'linear', stops, ...ends, ...spread, ...(transform && { transform }) };
}

/**
 * Dash and gap lengths in turn, in pen widths, by dash style. A style that is not listed gives a
 * solid line.
 */
const dashes: Readonly<Record<number, readonly number[]>> = {
  1: [3, 1],
  2: [1, 1],
  3: [3, 1, 1, 1],
  4: [3, 1, 1, 1, 1, 1],
};

function readPen(reader: PlusReader, surface: Surface): PlusObject {
  reader.take(8);
  const flags = reader.int();
  const unit = reader.int();
  const width = reader.float();
  // The matrix is dropped, but it must be read to reach the fields behind it.
  if (flags & 1) reader.matrix();
  // An optional field takes up space in the data only if its bit is set, so the fields below go in
  // the order of their bits.
  const field = (bit: number, usual: number): number => (flags & bit ? reader.int() : usual);
  const [startCap, endCap, join] = [field(2, 0), field(4, 0), field(8, 0)];
  const miterLimit = flags & 16 ? reader.float() : 10;
  const style = field(32, 0);
  field(64, 0);
  const dashStart = flags & 128 ? reader.float() : 0;
  const given = flags & 256 ? reader.floats(reader.int()) : undefined;
  field(512, 0);
  if (flags & 1024) reader.floats(reader.int());
  for (const bit of [2048, 4096]) if (flags & bit) reader.take(reader.int());
  const paint = readBrush(reader, surface);
  // A Pen has one cap for both ends, so the higher number wins: flat at the start (0) and round at
  // the end (2) gives round.
  const cap = Math.max(startCap, endCap);
  // Dashes are stored in pen widths and wanted as lengths: style 1 at width 2 becomes 6 and 2.
  const pen: Pen = {
    paint,
    width,
    dash: (given ?? dashes[style] ?? []).map((length) => length * width),
    dashStart: dashStart * width,
    cap: cap === 1 ? LineCap.Square : cap === 2 ? LineCap.Round : LineCap.Flat,
    join: join === 1 ? LineJoin.Bevel : join === 2 ? LineJoin.Round : LineJoin.Miter,
    miterLimit,
  };
  return { kind: 'pen', pen, unit };
}

const PixelFormat = { Rgb24: 0x21808, Rgb32: 0x22009, Argb32: 0x26200a, Premultiplied32: 0xe200b } as const;

function readImage(reader: PlusReader, surface: Surface): Extract<PlusObject, { kind: 'image' }> {
  reader.int();
  const type = reader.int();
  const image = (picture: Picture | undefined, width: number, height: number) => ({
    kind: 'image' as const,
    picture,
    width,
    height,
  });
  if (type === 2) {
    reader.take(8);
    const picture = surface.pictureOfFile(reader.take(reader.left));
    return image(picture, picture?.width ?? 1, picture?.height ?? 1);
  }
  const [width, height, stride, format, isPacked] = [
    reader.int(),
    reader.int(),
    reader.int(),
    reader.int(),
    reader.int(),
  ];
  const data = reader.take(reader.left);
  // The bytes are a picture file of their own. A stored size of 0 is worked out from the decoded
  // picture.
  if (isPacked) {
    const picture = surface.pictureOfFile(data);
    // A packed picture keeps its size to itself.
    return image(
      picture,
      width || Math.round((picture?.width ?? 1) * pixelsPerMm),
      height || Math.round((picture?.height ?? 1) * pixelsPerMm),
    );
  }
  // Any format but Rgb24 is read as four bytes per pixel, and is opaque unless it is one of the
  // two with alpha.
  const bytes = format === PixelFormat.Rgb24 ? 3 : 4;
  // The last row may end without its padding: 10 pixels of 3 bytes in 2 rows with a stride of 32
  // need 62 bytes, not 64.
  if (
    !(width > 0 && height > 0) ||
    Math.abs(stride) < width * bytes ||
    Math.abs(stride) * (height - 1) + width * bytes > data.length
  ) {
    return image(undefined, 1, 1);
  }
  const hasAlpha = format === PixelFormat.Argb32 || format === PixelFormat.Premultiplied32;
  const rgba = new Uint8Array(width * height * 4);
  for (let y = 0, to = 0; y < height; y++) {
    for (let x = 0, from = y * Math.abs(stride); x < width; x++, from += bytes, to += 4) {
      const alpha = hasAlpha ? data[from + 3]! : 255;
      // Premultiplied colours are divided by their alpha again; an alpha of 0 would divide by zero
      // and keeps its colours.
      const scale = format === PixelFormat.Premultiplied32 && alpha > 0 ? 255 / alpha : 1;
      // The bytes lie as blue, green, red and are turned round here.
      for (let channel = 0; channel < 3; channel++)
        rgba[to + channel] = Math.min(255, data[from + 2 - channel]! * scale);
      rgba[to + 3] = alpha;
    }
  }
  return image(surface.pictureOfPixels(pixelsOfRgba(width, height, rgba)), width, height);
}

/**
 * Takes 96 pixels to the inch, so a width of 25.4 counts as 96.
 */
const pixelsPerMm = 96 / 25.4;

const RegionNode = { And: 1, Exclude: 4, Rectangle: 0x10000000, Path: 0x10000001, Empty: 0x10000002 } as const;

/**
 * Node types from 0x10000000 up are leaves; the lower ones join the two nodes that follow them.
 * The result is a list of clips to apply one after the other.
 */
function readRegionNode(reader: PlusReader, depth: number): PlusRegion['clips'] {
  const type = reader.int();
  if (type === RegionNode.Rectangle) {
    const [x, y, w, h] = reader.floats(4) as [number, number, number, number];
    return [{ path: new Path().rectangle(x, y, w, h), isOutside: false }];
  }
  if (type === RegionNode.Path)
    return [{ path: readPath(new PlusReader(reader.take(reader.int()))), isOutside: false }];
  // An empty path lets nothing through, unlike the empty list below, which clips nothing.
  if (type === RegionNode.Empty) return [{ path: new Path(), isOutside: false }];
  // The depth limit keeps damaged data from nesting without end.
  if (type >= RegionNode.Rectangle || type < RegionNode.And || depth > 50) return [];
  const [first, second] = [readRegionNode(reader, depth + 1), readRegionNode(reader, depth + 1)];
  if (type === RegionNode.And) return [...first, ...second];
  // Rectangle A without rectangle B becomes two clips: inside A, then outside B.
  if (type === RegionNode.Exclude) return [...first, ...second.map(({ path }) => ({ path, isOutside: true }))];
  // Whatever joins two regions shows what either of them shows.
  const all = new Path();
  for (const { path } of [...first, ...second]) all.append(path);
  return [{ path: all, isOutside: false }];
}

/** Reads an object of a type; nothing for one that draws nothing. */
export function readPlusObject(type: number, data: Uint8Array, surface: Surface): PlusObject | undefined {
  const reader = new PlusReader(data);
  switch (type) {
    case ObjectType.Brush:
      return { kind: 'brush', paint: readBrush(reader, surface) };
    case ObjectType.Pen:
      return readPen(reader, surface);
    case ObjectType.Path:
      return { kind: 'path', path: readPath(reader) };
    case ObjectType.Image:
      return readImage(reader, surface);
    case ObjectType.Region:
      reader.take(8);
      return { kind: 'region', clips: readRegionNode(reader, 0) };
    case ObjectType.Font: {
      // The numbers around size, unit and style are skipped. The length of the name counts
      // characters, which take two bytes each.
      reader.int();
      const [size, unit, style] = [reader.float(), reader.int(), reader.int()];
      reader.int();
      return { kind: 'font', size, unit, style, name: reader.text(reader.int()) };
    }
    case ObjectType.StringFormat: {
      reader.take(12);
      return { kind: 'format', alignment: reader.int(), lineAlignment: reader.int() };
    }
    default:
      return undefined;
  }
}
