/*
 * Holds what the older metafile records do, by type number. The caller sets player.at just past a
 * record's type and size and player.end to its end, then calls the entry; offsets given to
 * player.int and its like count from player.at. Entries change the context's state, store objects
 * under a number for a later select, or draw paths and pictures with the state set so far, so
 * records must be played in file order. A RangeError from a short record is left to the caller,
 * which goes on with the next one.
 */
import { CMatrix, global_MatrixTransformer } from '#pravik/common/graphics/CMatrix.ts';
import { product } from '../../drawing/matrix.ts';
import { Path } from '../../drawing/Path.ts';
import { bitmapPicture, drawBitmap } from './bitmaps.ts';
import type { EmfPlayer } from './EmfPlayer.ts';
import type { GdiFont } from './GdiContext.ts';
import { turnedColor } from './gdiObjects.ts';

type Play = (player: EmfPlayer) => void;

/**
 * Takes three points per curve, two controls and an end, and leaves out an incomplete group at the
 * end. The start is wherever the path stands.
 */
const curves = (path: Path, points: readonly { x: number; y: number }[], from: number): void => {
  for (let i = from; i + 2 < points.length; i += 3) {
    const [a, b, c] = [points[i]!, points[i + 1]!, points[i + 2]!];
    path.curveTo(a.x, a.y, b.x, b.y, c.x, c.y);
  }
};

const lines = (path: Path, points: readonly { x: number; y: number }[], from = 0): void => {
  for (let i = from; i < points.length; i++) path.lineTo(points[i]!.x, points[i]!.y);
};

/** The figures made of lists of points, in their two widths of numbers. Their bounds come first. */
function figures(
  isShort: boolean,
): Record<'bezier' | 'polygon' | 'line' | 'bezierTo' | 'lineTo' | 'lines' | 'polygons' | 'draw', Play> {
  // The bounds fill the first 16 bytes, the count stands at 16 and the points start at 20.
  const list = (player: EmfPlayer) => player.points(20, player.int(16), isShort);
  const several = (player: EmfPlayer, isClosed: boolean): void => {
    const path = new Path();
    // A damaged count is held to the number of 32-bit values that could fit in the record.
    const count = Math.min(player.int(16), (player.end - player.at) >> 2);
    // The lengths of the figures start at 24 and the points of them all follow: with two figures,
    // the lengths are at 24 and 28 and the points begin at 32.
    let at = 24 + 4 * count;
    for (let i = 0; i < count; i++) {
      const points = player.points(at, player.int(24 + 4 * i), isShort);
      at += points.length * (isShort ? 4 : 8);
      if (points.length === 0) continue;
      path.moveTo(points[0]!.x, points[0]!.y);
      lines(path, points, 1);
      if (isClosed) path.close();
    }
    // The figures go into one path and are drawn once, so that overlapping polygons are filled
    // together by the fill rule and can leave holes.
    player.context.draw(path, isClosed);
  };
  return {
    bezier(player) {
      const points = list(player);
      if (points.length === 0) return;
      // The first point is the start, so four points make one curve. For bezierTo the start is the
      // current position, and the curves begin with point 0.
      const path = new Path().moveTo(points[0]!.x, points[0]!.y);
      curves(path, points, 1);
      player.context.draw(path, false);
    },
    polygon(player) {
      const path = new Path();
      lines(path, list(player));
      player.context.draw(path.close(), true);
    },
    line(player) {
      const path = new Path();
      lines(path, list(player));
      player.context.draw(path, false);
    },
    bezierTo: (player) => player.context.drawFromPosition((path) => curves(path, list(player), 0)),
    lineTo: (player) => player.context.drawFromPosition((path) => lines(path, list(player))),
    lines: (player) => several(player, false),
    polygons: (player) => several(player, true),
    draw(player) {
      const points = list(player);
      // One type byte per point follows the whole list of points.
      const types = player.at + 20 + points.length * (isShort ? 4 : 8);
      const path = new Path();
      for (let i = 0; i < points.length; ) {
        const type = player.view.getUint8(types + i);
        const { x, y } = points[i]!;
        // Bits 2 and 4 give the kind: 2 is a line, 4 a curve, 6 a move. Bit 1 closes the figure,
        // so 3 is a line that closes and 5 a curve point that closes.
        const isCurve = (type & 6) === 4;
        if (isCurve) curves(path, points.slice(i, i + 3), 0);
        else if ((type & 6) === 6) path.moveTo(x, y);
        else path.lineTo(x, y);
        i += isCurve ? 3 : 1;
        // A curve uses three points, and its closing bit stands on the last, so the byte is read
        // after i has moved on.
        if (player.view.getUint8(types + i - 1) & 1) path.close();
      }
      player.context.draw(path, false);
    },
  };
}

/**
 * The same figures for 32-bit and for 16-bit points; record types 2 to 8 and 56 use the first, 85
 * to 92 the second.
 */
const [long, short] = [figures(false), figures(true)];

/** Left, top, right and bottom. */
const box = (player: EmfPlayer, at = 0): [number, number, number, number] => [
  player.int(at),
  player.int(at + 4),
  player.int(at + 8),
  player.int(at + 12),
];

const boxPath = (player: EmfPlayer, at = 0): Path => {
  const [left, top, right, bottom] = box(player, at);
  return new Path().rectangle(left, top, right - left, bottom - top);
};

const point = (player: EmfPlayer, at = 0) => ({ x: player.int(at), y: player.int(at + 4) });

/** An arc, alone or closed over a chord or over the centre. */
function arc(player: EmfPlayer, closed?: 'chord' | 'pie'): void {
  const { context } = player;
  const { cx, cy, rx, ry, from, sweep } = context.arc(box(player), point(player, 16), point(player, 24));
  const path = new Path();
  // A pie starts at the centre, so the arc is joined to it and closing draws the second radius. A
  // chord has no such start, and closing joins the two ends of the arc.
  if (closed === 'pie') path.moveTo(cx, cy);
  path.arc(cx, cy, rx, ry, from, sweep, closed === 'pie');
  if (closed) path.close();
  context.draw(path, closed !== undefined);
}

/** Rectangles of a region, clipped or filled as one path. */
function regionPath(player: EmfPlayer, at: number): Path {
  const path = new Path();
  // The region has a header of 32 bytes with the count at 8, and 16 bytes for a rectangle. The
  // count is limited to what fits in the record.
  const count = Math.min(player.int(at + 8), (player.end - player.at - at - 32) >> 4);
  for (let i = 0; i < count; i++) path.append(boxPath(player, at + 32 + 16 * i));
  return path;
}

/** Regions are in device units whatever the transform is. */
function inDevice(player: EmfPlayer, draw: () => void): void {
  const { surface } = player.context;
  const before = surface.transform;
  // The inverse takes device units back to logical ones, and the transform that was set takes
  // those on to the surface, so the two cancel the logical mapping. The first factor of product
  // applies first.
  surface.transform = product(global_MatrixTransformer.Invert(player.context.logicalToDevice), before);
  draw();
  surface.transform = before;
}

const utf16 = new TextDecoder('utf-16le');
const untilZero = (text: string): string => text.split('\0', 1)[0]!;

/**
 * Reads a font description that starts at the given offset. The name is a fixed field of 64 bytes,
 * 32 UTF-16 units, and ends at its first zero.
 */
function readFont(player: EmfPlayer, at: number): GdiFont {
  const { view, bytes } = player;
  const start = player.at + at;
  return {
    kind: 'font',
    height: player.int(at),
    escapement: player.int(at + 8),
    weight: player.int(at + 16),
    isItalic: view.getUint8(start + 20) !== 0,
    isUnderlined: view.getUint8(start + 21) !== 0,
    isStruckOut: view.getUint8(start + 22) !== 0,
    charset: view.getUint8(start + 23),
    name: untilZero(utf16.decode(bytes.subarray(start + 28, start + 92))),
  };
}

const TextOption = { Opaque: 2, GlyphNumbers: 16, NoBox: 256, SmallCharacters: 512, InPairs: 0x2000 } as const;

/** A text record: where its text description starts and whether its characters are bytes. */
function text(player: EmfPlayer, at: number, isBytes: boolean): void {
  const { bytes, context } = player;
  const count = player.int(at + 8);
  const options = player.int(at + 16);
  // Glyph numbers mean nothing without the font that they were made for.
  if (options & TextOption.GlyphNumbers || count <= 0) return;
  // Offsets in the record count from its start, eight bytes before player.at: an offset of 76 is
  // player.at + 68.
  const from = player.at - 8 + player.int(at + 12);
  const data = bytes.subarray(from, Math.min(player.end, from + count * (isBytes ? 1 : 2)));
  const letters = isBytes ? latin1.decode(data) : utf16.decode(data);
  const distancesAt = player.int(at + 36);
  // In pairs, a character has a horizontal and a vertical distance, and the horizontal one is
  // used.
  const step = options & TextOption.InPairs ? 8 : 4;
  // Distances that do not fit in the record are dropped as a whole, and the text is drawn without
  // them.
  const hasDistances = distancesAt > 0 && player.at - 8 + distancesAt + count * step <= player.end;
  // The length is that of the decoded letters, which can be less than count if the text was cut at
  // the record's end.
  const advances = hasDistances
    ? Array.from({ length: letters.length }, (_, i) => player.int(distancesAt - 8 + i * step))
    : undefined;
  const { x, y } = point(player, at);
  context.drawText(letters, x, y, advances, options & TextOption.Opaque ? box(player, at + 20) : undefined);
}

const latin1 = new TextDecoder('windows-1252');

/** A text without distances, which a record holds in short. */
function smallText(player: EmfPlayer): void {
  const count = player.int(8);
  const options = player.int(12);
  // The text follows the fixed fields at 28, or at 44 if a box of 16 bytes comes between.
  const from = player.at + (options & TextOption.NoBox ? 28 : 44);
  const isBytes = (options & TextOption.SmallCharacters) !== 0;
  const data = player.bytes.subarray(from, Math.min(player.end, from + count * (isBytes ? 1 : 2)));
  player.context.drawText((isBytes ? latin1 : utf16).decode(data), player.int(0), player.int(4));
}

/** Copies a bitmap: where its header's offset stands, and where its source's place and size do. */
function copyBitmap(player: EmfPlayer, headerField: number, hasSize: boolean): void {
  // The source may be missing, as some raster operations need none; drawBitmap then fills the box
  // or leaves it.
  const source = player.bitmap(headerField);
  const [x, y, w, h] = [player.int(16), player.int(20), player.int(24), player.int(28)];
  if (source) {
    // Records without a source size copy one to one, so the size of the target is taken for the
    // source too.
    const size = hasSize ? { w: player.int(92), h: player.int(96) } : { w, h };
    source.from = { x: player.int(36), y: player.int(40), ...size };
  }
  drawBitmap(player.context, { x, y, w, h }, player.int(32), source);
}

/** Copies with alphas, or without the pixels of one colour. */
function blendBitmap(player: EmfPlayer, isTransparent: boolean): void {
  const source = player.bitmap(76);
  // Unlike a plain copy, blending has nothing to draw without a bitmap.
  if (!source) return;
  source.from = { x: player.int(36), y: player.int(40), w: player.int(92), h: player.int(96) };
  // One field with two meanings: a colour to leave out, or blend settings. In the settings, bits
  // 16 to 23 are the alpha of the whole picture and a top byte of 1 turns on the alphas of the
  // pixels: 0x01800000 means both, with 128 / 255.
  const blend = player.int(32);
  if (isTransparent) source.clearColor = turnedColor(blend);
  else source.usesAlpha = blend >>> 24 === 1;
  const picture = bitmapPicture(player.context.surface, source);
  const alpha = isTransparent ? 1 : ((blend >> 16) & 255) / 255;
  const [x, y, w, h] = [player.int(16), player.int(20), player.int(24), player.int(28)];
  if (picture) player.context.surface.drawPicture(picture, x, y, w, h, alpha);
}

/** Rectangles whose colours run from one corner to another, or triangles, which take their mean colour. */
function gradient(player: EmfPlayer): void {
  const { surface } = player.context;
  const [vertices, meshes, mode] = [player.int(16), player.int(20), player.int(24)];
  const vertex = (index: number) => {
    // A vertex takes 16 bytes. An index that is too high, or negative and so made huge by the
    // unsigned shift, gives the last vertex.
    const at = 28 + 16 * Math.min(vertices - 1, index >>> 0);
    // Channels have 16 bits, of which the high byte is kept. The mask undoes the sign: 0xff00
    // reads as -256, shifts to -1 and becomes 255.
    const channel = (offset: number): number => (player.short(at + offset) >> 8) & 255;
    return { x: player.int(at), y: player.int(at + 4), color: (channel(8) << 16) | (channel(10) << 8) | channel(12) };
  };
  const start = 28 + 16 * vertices;
  const isTriangle = mode === 2;
  const size = isTriangle ? 12 : 8;
  // Keeps a damaged count from running far past the record; a mesh element is three indexes for a
  // triangle and two for a rectangle.
  const most = (player.end - player.at - start) / size;
  for (let i = 0; i < meshes && i < most; i++) {
    const corners = Array.from({ length: size / 4 }, (_, corner) => vertex(player.int(start + i * size + 4 * corner)));
    const [a, b] = [corners[0]!, corners[1]!];
    const path = new Path();
    if (isTriangle) for (const { x, y } of corners) path.lineTo(x, y);
    else path.rectangle(a.x, a.y, b.x - a.x, b.y - a.y);
    // Mode 0 keeps y equal at both ends, so the colours run across; mode 1 keeps x equal, so they
    // run down. In a triangle they run from the first corner to the second.
    surface.fill(path.close(), {
      kind: 'linear',
      stops: [
        { position: 0, color: a.color, alpha: 1 },
        { position: 1, color: b.color, alpha: 1 },
      ],
      from: { x: a.x, y: a.y, r: 0 },
      to: { x: mode === 1 ? a.x : b.x, y: mode === 0 ? a.y : b.y, r: 0 },
    });
  }
}

/**
 * Multiplies by one number and divides by the next for each axis: 100 with 3 and 2 becomes 150. A
 * divisor of 0 counts as 1.
 */
const scaled = (size: { x: number; y: number }, player: EmfPlayer) => ({
  x: (size.x * player.int(0)) / (player.int(4) || 1),
  y: (size.y * player.int(8)) / (player.int(12) || 1),
});

/** What each record type does. Types that are not here change nothing that can be seen. */
export const emfRecords: Readonly<Record<number, Play>> = {
  2: long.bezier,
  3: long.polygon,
  4: long.line,
  5: long.bezierTo,
  6: long.lineTo,
  7: long.lines,
  8: long.polygons,
  9: (player) => player.context.change({ windowSize: point(player) }),
  10: (player) => player.context.change({ windowOrigin: point(player) }),
  11: (player) => player.context.change({ viewSize: point(player) }),
  12: (player) => player.context.change({ viewOrigin: point(player) }),
  // A single pixel has no figure of its own and is drawn as a square of one logical unit.
  15(player) {
    const { x, y } = point(player);
    player.context.surface.fill(new Path().rectangle(x, y, 1, 1), { kind: 'solid', color: player.color(8), alpha: 1 });
  },
  17: (player) => player.context.change({ mapMode: player.int(0) }),
  18: (player) => player.context.change({ isOpaque: player.int(0) === 2 }),
  19: (player) => player.context.change({ isWinding: player.int(0) === 2 }),
  20: (player) => player.context.change({ rasterOperation: player.int(0) }),
  22: (player) => player.context.change({ textAlign: player.int(0) }),
  24: (player) => player.context.change({ textColor: player.color(0) }),
  25: (player) => player.context.change({ backColor: player.color(0) }),
  27: (player) => player.context.moveTo(player.int(0), player.int(4)),
  29(player) {
    const [left, top, right, bottom] = box(player);
    player.context.excludeRectangle(left, top, right - left, bottom - top);
  },
  // Mode 1 intersects with the clip that is already there.
  30: (player) => player.context.clip(boxPath(player), 1),
  31: (player) => player.context.change({ viewSize: scaled(player.context.state.viewSize, player) }),
  32: (player) => player.context.change({ windowSize: scaled(player.context.state.windowSize, player) }),
  33: (player) => player.context.save(),
  34: (player) => player.context.restore(player.int(0)),
  35: (player) => player.context.change({ world: player.matrix(0) }),
  // Mode 1 resets the world transform and 4 replaces it. Mode 2 applies the given matrix before
  // the present one, and other modes apply it after.
  36(player) {
    const { world } = player.context.state;
    const mode = player.int(24);
    const given = player.matrix(0);
    if (mode === 1) player.context.change({ world: new CMatrix() });
    else if (mode === 4) player.context.change({ world: given });
    else player.context.change({ world: mode === 2 ? product(given, world) : product(world, given) });
  },
  37: (player) => player.context.select(player.object(0)),
  // A width of 0 makes the pen cosmetic.
  38: (player) =>
    player.setObject(player.int(0), {
      kind: 'pen',
      style: player.int(4),
      width: player.int(8),
      color: player.color(16),
      isCosmetic: player.int(8) === 0,
    }),
  // Style 0 is solid and 2 is a hatch; the others are stored as a brush that paints nothing, so
  // that selecting them still works.
  39(player) {
    const style = player.int(4);
    const color = player.color(8);
    player.setObject(
      player.int(0),
      style === 0
        ? { kind: 'brush', paint: 'solid', color }
        : style === 2
          ? { kind: 'brush', paint: 'hatch', color, hatch: player.int(12) }
          : { kind: 'brush', paint: 'none' },
    );
  },
  40: (player) => player.deleteObject(),
  41(player) {
    const { x, y } = point(player);
    const radius = player.int(8);
    // The record gives degrees that run anticlockwise, so the sign is turned: 90 becomes -π/2.
    const [start, sweep] = [player.float(12), player.float(16)].map((degrees) => (-degrees * Math.PI) / 180);
    player.context.drawFromPosition((path) => path.arc(x, y, radius, radius, start!, sweep!, true));
  },
  // The box may have its corners swapped, hence the absolute radii.
  42(player) {
    const [left, top, right, bottom] = box(player);
    const path = new Path();
    path.ellipse((left + right) / 2, (top + bottom) / 2, Math.abs(right - left) / 2, Math.abs(bottom - top) / 2);
    player.context.draw(path, true);
  },
  43: (player) => player.context.draw(boxPath(player), true),
  44(player) {
    const [left, top, right, bottom] = box(player);
    // The record holds the full width and height of the corner ellipse, and the radii are half of
    // them.
    const [rx, ry] = [player.int(16) / 2, player.int(20) / 2];
    const path = new Path().roundedRectangle(
      Math.min(left, right),
      Math.min(top, bottom),
      Math.abs(right - left),
      Math.abs(bottom - top),
      Math.abs(rx),
      Math.abs(ry),
    );
    player.context.draw(path, true);
  },
  45: (player) => arc(player),
  46: (player) => arc(player, 'chord'),
  47: (player) => arc(player, 'pie'),
  54: (player) => player.context.drawFromPosition((path) => path.lineTo(player.int(0), player.int(4))),
  // Differs from record 45 in starting at the current position, from which a line leads to the
  // arc.
  55(player) {
    const { cx, cy, rx, ry, from, sweep } = player.context.arc(box(player), point(player, 16), point(player, 24));
    player.context.drawFromPosition((path) => path.arc(cx, cy, rx, ry, from, sweep, true));
  },
  56: long.draw,
  57: (player) => player.context.change({ isClockwise: player.int(0) === 2 }),
  // A limit of 0 falls back to 10.
  58: (player) => player.context.change({ miterLimit: player.float(0) || 10 }),
  // Figures between this record and 60 are collected as a path, which 62 to 64 then fill, fill and
  // stroke, or stroke, and 67 uses as a clip.
  59: (player) => player.context.beginPath(),
  60: (player) => player.context.endPath(),
  61: (player) => player.context.closeFigure(),
  62: (player) => player.context.drawRecorded(true, false),
  63: (player) => player.context.drawRecorded(true, true),
  64: (player) => player.context.drawRecorded(false, true),
  67: (player) => player.context.clipToRecorded(player.int(0)),
  68: (player) => player.context.abortPath(),
  // The brush named in the record holds for this one region, so the brush selected before is put
  // back.
  71(player) {
    const { state } = player.context;
    const { brush } = state;
    player.context.select(player.object(20));
    inDevice(player, () => player.context.draw(regionPath(player, 24), true, false));
    state.brush = brush;
  },
  74: (player) => inDevice(player, () => player.context.draw(regionPath(player, 20), true, false)),
  // A region size of 0 means that no region follows, which is passed on as null together with the
  // mode.
  75: (player) =>
    inDevice(player, () => player.context.clip(player.int(0) > 0 ? regionPath(player, 8) : null, player.int(4))),
  76: (player) => copyBitmap(player, 76, false),
  77: (player) => copyBitmap(player, 76, true),
  78: (player) => copyBitmap(player, 76, false),
  80(player) {
    const source = player.bitmap(40);
    if (!source) return;
    const [w, h] = [player.int(32), player.int(36)];
    // The operation is the plain copy, and with no part set the whole bitmap goes into the box.
    drawBitmap(player.context, { x: player.int(16), y: player.int(20), w, h }, 0xcc0020, source);
  },
  81(player) {
    const source = player.bitmap(40);
    if (source) {
      source.from = { x: player.int(24), y: player.int(28), w: player.int(32), h: player.int(36) };
      // The source's y counts from the bottom row: in a bitmap of 100 rows, y 10 and height 20
      // become row 70 from the top.
      source.isFromBottom = true;
    }
    const place = { x: player.int(16), y: player.int(20), w: player.int(64), h: player.int(68) };
    drawBitmap(player.context, place, player.int(60), source);
  },
  82: (player) => player.setObject(player.int(0), readFont(player, 4)),
  83: (player) => text(player, 28, true),
  84: (player) => text(player, 28, false),
  85: short.bezier,
  86: short.polygon,
  87: short.line,
  88: short.bezierTo,
  89: short.lineTo,
  90: short.lines,
  91: short.polygons,
  92: short.draw,
  93: (player) => patternBrush(player),
  94: (player) => patternBrush(player),
  // A brush style of 1 is hollow, so the pen gets style 5, which draws no line. Bit 0x10000 marks
  // a geometric pen, and its absence a cosmetic one. At most 16 dash lengths are read.
  95(player) {
    const style = player.int(20);
    const count = Math.min(player.int(40), 16);
    player.setObject(player.int(0), {
      kind: 'pen',
      style: player.int(28) === 1 ? 5 : style,
      width: player.int(24),
      color: player.color(32),
      dash: Array.from({ length: count }, (_, i) => player.int(44 + 4 * i)),
      isCosmetic: (style & 0x10000) === 0,
    });
  },
  108: smallText,
  114: (player) => blendBitmap(player, false),
  116: (player) => blendBitmap(player, true),
  118: gradient,
};

/**
 * The size is read from the bitmap's header, where a negative height means rows stored from the
 * top, so the sign is dropped. Without a bitmap the size is 8 by 8; the brush is stored even if it
 * has no picture.
 */
function patternBrush(player: EmfPlayer): void {
  const source = player.bitmap(8);
  const picture = source && bitmapPicture(player.context.surface, source);
  const [columns, rows] = source
    ? [player.view.getInt32(source.headerAt + 4, true), player.view.getInt32(source.headerAt + 8, true)]
    : [8, 8];
  player.setObject(player.int(0), { kind: 'brush', paint: 'picture', picture, columns, rows: Math.abs(rows) });
}
