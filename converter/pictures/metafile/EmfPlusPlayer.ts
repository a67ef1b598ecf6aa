/*
 * Draws the records held in comments of an enhanced metafile onto a surface. Each call of `play`
 * walks one comment and hands its records to `record`, which decodes the data with a reader and
 * calls the drawing helpers. Objects, saved states, the world transform, the page scale and the
 * clip outlive a call, so comments must be played in file order on one instance. Drawing records
 * find pens, brushes, fonts, paths and pictures by number in a table that earlier object records
 * filled. Because others may use the surface between two comments, `play` sets its transform and
 * clip again at the start.
 */
import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { matrixOf, product } from '../../drawing/matrix.ts';
import { Path } from '../../drawing/Path.ts';
import type { Clip, Paint, Pen, Surface, TextFont } from '../../drawing/Surface.ts';
import { type PlusFont, type PlusObject, PlusReader, readPlusObject } from './emfPlusObjects.ts';

const signature = 0x2b464d45;
/** Whether a comment of an enhanced metafile holds records of the newer kind. `at` is where its data begin. */
export const isEmfPlusComment = (view: DataView, at: number, end: number): boolean =>
  at + 8 <= end && view.getUint32(at + 4, true) === signature;

/**
 * These bits mean this only in drawing records. In an object record 0x8000 marks a part that more
 * data follow, and in a transform record 0x2000 chooses the order of multiplication.
 */
const Flag = { Compressed: 0x4000, Color: 0x8000, Closed: 0x2000 } as const;
const CombineMode = { Replace: 0, Exclude: 4 } as const;

/** Units of a page in inches; the first three are pixels. */
const inches: Readonly<Record<number, number>> = { 3: 1 / 72, 4: 1, 5: 1 / 300, 6: 1 / 25.4 };

/**
 * What a save keeps and a restore brings back as one: world transform, page scale and clip.
 */
interface PlusState {
  world: CMatrix;
  /** Pixels in a unit of the page. */
  pageScale: number;
  /**
   * Current only between comments. While one plays, `surface.clips` is what counts, and the end of
   * `play` copies it here.
   */
  clips: Clip | null;
}

type Point = { x: number; y: number };
/**
 * Left, top, width and height, not two corners.
 */
type Box = readonly [number, number, number, number];

/** Plays the newer records that comments of an enhanced metafile hold. */
export class EmfPlusPlayer {
  /** The older records only repeat what these draw. */
  isDual = false;
  hasHeader = false;
  /** Older records draw now, until the next one of these. */
  isPaused = false;

  /**
   * One table for all kinds of objects, with 256 places, since the number is one byte. A new
   * object replaces whatever had its number, even if that was of another kind.
   */
  private readonly objects = new Map<number, PlusObject>();
  /**
   * Keyed by the number that the record gives, not a stack: a state may be restored out of order,
   * or more than once.
   */
  private readonly saved = new Map<number, PlusState>();
  private state: PlusState;
  private readonly outerClips: Clip | null;
  private dpi = 96;
  /** An object whose data come in several records. */
  private pending: { size: number; parts: Uint8Array[] } | null = null;

  constructor(
    private readonly surface: Surface,
    /** From device pixels to the surface. */
    private readonly device: CMatrix,
  ) {
    // The clip in force at construction is the widest there is: replacing or resetting the clip
    // returns to this one, so the metafile cannot draw outside the place it was given.
    this.outerClips = surface.clips;
    this.state = { world: new CMatrix(), pageScale: 1, clips: surface.clips };
  }

  /**
   * A point goes through the world transform first, then the page scale, then the device matrix.
   * Must run after each change of the world or the page scale, as the surface holds only the
   * finished product.
   */
  private updateTransform(): void {
    const { world, pageScale } = this.state;
    this.surface.transform = product(product(world, matrixOf(pageScale, 0, 0, pageScale, 0, 0)), this.device);
  }

  private setWorld(world: CMatrix): void {
    this.state.world = world;
    this.updateTransform();
  }

  /** Plays the records of one comment. */
  play(bytes: Uint8Array): void {
    const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    this.isPaused = false;
    this.surface.clips = this.state.clips;
    this.updateTransform();
    // Each record has a head of 12 bytes: type, flags, size of the whole record and length of its
    // data. A size below 12 ends the comment, because a size of 0 would keep the loop in place for
    // ever.
    for (let at = 0; at + 12 <= bytes.length; ) {
      const [type, flags] = [view.getUint16(at, true), view.getUint16(at + 2, true)];
      const [size, length] = [view.getUint32(at + 4, true), view.getUint32(at + 8, true)];
      if (size < 12 || at + size > bytes.length || length > size - 12) return;
      try {
        // The reader gets only this record's data, so a wrong count inside cannot reach into the
        // next record.
        this.record(type, flags, new PlusReader(bytes.subarray(at + 12, at + 12 + length)));
      } catch (error) {
        // One short record spoils no others.
        if (!(error instanceof RangeError)) throw error;
      }
      // The older records say the same, and all programs show them alike.
      if (this.isDual) return;
      at += size;
    }
    // Carries the clip over to the next comment, which begins by setting it again.
    this.state.clips = this.surface.clips;
  }

  /**
   * Stores the object under the low byte of the flags; the seven bits above it tell its type.
   * Parts marked with 0x8000 are only collected, and the first record without that mark brings the
   * last part and completes the object.
   */
  private readObject(flags: number, reader: PlusReader): void {
    const index = flags & 255;
    const type = (flags >> 8) & 127;
    let data = reader.bytes;
    if (flags & 0x8000) {
      // Each part begins with a size, which has to be read off before the rest, or it would end up
      // among the object's data.
      const size = reader.int();
      this.pending ??= { size, parts: [] };
      this.pending.parts.push(reader.take(reader.left));
      return;
    }
    if (this.pending) {
      data = joinBytes([...this.pending.parts, data]);
      this.pending = null;
    }
    // Data that give no object empty the place, so that later records do not draw with the one
    // that was there before.
    const object = readPlusObject(type, data, this.surface);
    if (object) this.objects.set(index, object);
    else this.objects.delete(index);
  }

  /**
   * Callers may pass the whole flags, since only the low byte is used. A number that holds another
   * kind of object counts as missing.
   */
  private object<Kind extends PlusObject['kind']>(
    index: number,
    kind: Kind,
  ): Extract<PlusObject, { kind: Kind }> | undefined {
    const object = this.objects.get(index & 255);
    return object?.kind === kind ? (object as Extract<PlusObject, { kind: Kind }>) : undefined;
  }

  /** The brush that a record names, or the colour that it holds in its place. */
  private brush(flags: number, reader: PlusReader): Paint | undefined {
    if (flags & Flag.Color) return { kind: 'solid', ...reader.color() };
    return this.object(reader.int(), 'brush')?.paint;
  }

  /** How large a pixel is in the current coordinates. */
  private get pixel(): number {
    const { world, pageScale } = this.state;
    // The root of the determinant is the mean scale of the world transform. With a world scale of
    // 2 and a page scale of 3, a pixel is 1/6 of a unit. A transform that flattens everything has
    // a product of 0, and the 1 stands in to avoid dividing by it.
    return 1 / (Math.sqrt(Math.abs(world.sx * world.sy - world.shx * world.shy)) * pageScale || 1);
  }

  /**
   * Units missing from the table count as pixels and give 1. At 96 dpi, unit 3 gives 96 / 72 =
   * 1.33 pixels and unit 6 gives 96 / 25.4 = 3.78.
   */
  private pixelsIn(unit: number): number {
    return (inches[unit] ?? 1 / this.dpi) * this.dpi;
  }

  private pen(index: number): Pen | undefined {
    const found = this.object(index, 'pen');
    if (!found) return undefined;
    const { pen, unit } = found;
    // Unit 0 is already in world coordinates. Others are turned into pixels and then back into
    // current coordinates, so the transform does not scale them: width 3 in unit 3 at 96 dpi is 4
    // pixels, which under a world scale of 2 becomes 2 units.
    const scale = unit === 0 ? 1 : this.pixelsIn(unit) * this.pixel;
    // No line gets thinner than one pixel, so a width of 0 still shows.
    const width = Math.max(pen.width * scale, this.pixel);
    return {
      ...pen,
      width,
      dash: pen.dash?.map((length) => length * scale) ?? null,
      dashStart: (pen.dashStart ?? 0) * scale,
    };
  }

  private fill(path: Path, paint: Paint | undefined): void {
    if (!paint) return;
    // A hatch keeps the size of its pixels whatever the transform is.
    this.surface.fill(path, paint.kind === 'hatch' ? { ...paint, pixel: this.pixel } : paint, true);
  }

  private stroke(path: Path, flags: number): void {
    const pen = this.pen(flags);
    if (pen) this.surface.stroke(path, pen);
  }

  private readBox(flags: number, reader: PlusReader): Box {
    // The elements are read from left to right, and that is their order in the data.
    if (flags & Flag.Compressed) return [reader.short(), reader.short(), reader.short(), reader.short()];
    return reader.floats(4) as unknown as Box;
  }

  private readPoints(flags: number, reader: PlusReader): Point[] {
    return reader.points(reader.int(), (flags & Flag.Compressed) !== 0);
  }

  private boxes(flags: number, reader: PlusReader): Path {
    const path = new Path();
    // The count comes from the file and may be huge; the loop also ends when the data do.
    for (let count = reader.int(); count > 0 && reader.left > 0; count--)
      path.rectangle(...this.readBox(flags, reader));
    return path;
  }

  private lines(points: readonly Point[], isClosed: boolean): Path {
    const path = new Path();
    for (const { x, y } of points) path.lineTo(x, y);
    return isClosed ? path.close() : path;
  }

  private ellipse([x, y, w, h]: Box): Path {
    return new Path().ellipse(x + w / 2, y + h / 2, w / 2, h / 2);
  }

  private arc(flags: number, reader: PlusReader, isPie: boolean): Path {
    // The two angles stand before the box in the data, so they must be read first.
    const [start, sweep] = reader.floats(2).map((degrees) => (degrees * Math.PI) / 180);
    const [x, y, w, h] = this.readBox(flags, reader);
    const path = new Path();
    // A pie starts at the centre, and closing it draws the second straight side. An arc has
    // neither.
    if (isPie) path.moveTo(x + w / 2, y + h / 2);
    path.arc(x + w / 2, y + h / 2, w / 2, h / 2, start!, sweep!, isPie);
    return isPie ? path.close() : path;
  }

  /** A smooth curve through points. */
  private curve(points: readonly Point[], tension: number, isClosed: boolean): Path {
    const path = new Path();
    const count = points.length;
    if (count < 2) return path;
    // Neighbours of a point: a closed curve goes round to the other end, an open one repeats its
    // first or last point.
    const at = (index: number): Point =>
      isClosed ? points[(index + count) % count]! : points[Math.max(0, Math.min(count - 1, index))]!;
    path.moveTo(points[0]!.x, points[0]!.y);
    // Each control point lies along the line between the neighbours of its end. With tension 0.5
    // the share is 1/6: for (0,0), (30,0), (60,30) the first piece has the control points (5,0)
    // and (20,-5). Tension 0 gives straight lines.
    const share = tension / 3;
    for (let i = 0; i < (isClosed ? count : count - 1); i++) {
      const [before, from, to, after] = [at(i - 1), at(i), at(i + 1), at(i + 2)];
      path.curveTo(
        from.x + share * (to.x - before.x),
        from.y + share * (to.y - before.y),
        to.x - share * (after.x - from.x),
        to.y - share * (after.y - from.y),
        to.x,
        to.y,
      );
    }
    return isClosed ? path.close() : path;
  }

  /**
   * Narrows the clip by each path in turn. Bits 8 to 11 of the flags hold the mode; mode 0 goes
   * back to the outer clip first, and what is then left is a plain cut.
   */
  private clip(clips: readonly { path: Path; isOutside: boolean }[], flags: number): void {
    const { surface } = this;
    const mode = (flags >> 8) & 15;
    if (mode === CombineMode.Replace) surface.clips = this.outerClips;
    // Whatever would widen the clip leaves it as it is.
    if (mode === 2 || mode === 3 || mode === 5) return;
    // Cutting a path out is done by clipping to a vast rectangle with the path as a hole in it.
    // Excluding a path that already means its outside comes to its inside, so that case takes the
    // path as it is.
    const far = 1e6;
    for (const { path, isOutside } of clips) {
      if (isOutside === (mode === CombineMode.Exclude)) surface.clip(path, true);
      else surface.clip(new Path().rectangle(-far, -far, 2 * far, 2 * far).append(path), true);
    }
  }

  /** Draws a part of a picture into a parallelogram: its corners at the top left, the top right and the bottom left. */
  private drawImage(flags: number, from: Box, [first, right, below]: readonly Point[]): void {
    const image = this.object(flags, 'image');
    if (!image?.picture || !first || !right || !below) return;
    const [x, y, w, h] = from;
    // Both sizes are divisors below.
    if (!(w !== 0 && h !== 0)) return;
    const { surface } = this;
    const { transform, clips } = surface;
    // Takes the part's own pixels to the parallelogram. A part of 100 by 50 with corners (10,10),
    // (210,10) and (10,110) is scaled by 2 each way and moved by 10.
    const place = matrixOf(
      (right.x - first.x) / w,
      (right.y - first.y) / w,
      (below.x - first.x) / h,
      (below.y - first.y) / h,
      first.x,
      first.y,
    );
    surface.transform = product(place, transform);
    // A part that misses the whole picture by no more than rounding needs no clip.
    const isCut = x > 0.5 || y > 0.5 || w < image.width - 1 || h < image.height - 1;
    if (isCut) surface.clip(new Path().rectangle(0, 0, w, h));
    // Moved back by the part's origin, so that pixel (x, y) of the picture lands on the first
    // corner.
    surface.drawPicture(image.picture, -x, -y, image.width, image.height, 1);
    surface.transform = transform;
    surface.clips = clips;
  }

  private fontOf({ name, size, unit, style }: PlusFont): TextFont {
    // Only the page scale is divided out, so unlike the width of a pen, text still grows with the
    // world transform. Size 12 in unit 3 at 96 dpi and page scale 1 becomes 16.
    const scale = unit === 0 ? 1 : this.pixelsIn(unit) / this.state.pageScale;
    return { name, size: size * scale, bold: (style & 1) !== 0, italic: (style & 2) !== 0 };
  }

  private drawString(flags: number, reader: PlusReader): void {
    const paint = this.brush(flags, reader);
    const format = this.object(reader.int(), 'format');
    const length = reader.int();
    const [x, y, w, h] = reader.floats(4) as [number, number, number, number];
    const text = reader.text(length);
    const found = this.object(flags, 'font');
    if (!found || !paint) return;
    const { surface } = this;
    const font = this.fontOf(found);
    const { ascent, descent } = surface.metricsOf(font);
    const lines = text.split(/\r?\n/).flatMap((line) => this.wrap(line, font, w));
    const lineHeight = (ascent + descent) * font.size;
    const share = (alignment: number | undefined): number => (alignment === 1 ? 0.5 : alignment === 2 ? 1 : 0);
    // Without a height the text starts at y. Otherwise the spare room is shared out: two lines of
    // 20 in a box of 100 with alignment 1 begin 30 below its top. The ascent then leads from the
    // top of the line to its base.
    let base = y + (h - lines.length * lineHeight) * (h > 0 ? share(format?.lineAlignment) : 0) + ascent * font.size;
    for (const line of lines) {
      const width = surface.measureText(line, font);
      // Without a width, x is the point to align to: centred text moves left by half its own
      // width.
      surface.drawText(line, x + (w > 0 ? w - width : -width) * share(format?.alignment), base, font, paint);
      base += lineHeight;
    }
  }

  /** Breaks a line at its spaces where it is wider than its box. */
  private wrap(line: string, font: TextFont, width: number): string[] {
    // The 2% let a line stay whole that is only slightly wider here than its box: 101 fits into
    // 100, 103 is broken.
    if (!(width > 0) || this.surface.measureText(line, font) <= width * 1.02) return [line];
    const lines = [''];
    for (const word of line.split(' ')) {
      const last = lines.at(-1)!;
      const longer = last ? `${last} ${word}` : word;
      // A word wider than the box gets a line of its own and is not split.
      if (last && this.surface.measureText(longer, font) > width) lines.push(word);
      else lines[lines.length - 1] = longer;
    }
    return lines;
  }

  /** Characters that have a place each. Glyph numbers mean nothing without the font that they were made for. */
  private drawCharacters(flags: number, reader: PlusReader): void {
    const paint = this.brush(flags, reader);
    const areCharacters = (reader.int() & 1) !== 0;
    const hasMatrix = reader.int() !== 0;
    const text = reader.text(reader.int());
    const places = reader.points(text.length, false);
    const found = this.object(flags, 'font');
    if (!found || !paint || !areCharacters) return;
    const { surface } = this;
    const { transform } = surface;
    // The matrix stands behind the places in the data, so it can be read only after them.
    if (hasMatrix) surface.transform = product(reader.matrix(), transform);
    const font = this.fontOf(found);
    for (const [index, { x, y }] of places.entries()) surface.drawText(text[index]!, x, y, font, paint);
    surface.transform = transform;
  }

  /**
   * With bit 0x2000 the new matrix acts after the world transform, otherwise before it. Under a
   * world scale of 2, a move by 10 shifts things by 10 in the first case and by 20 in the second.
   */
  private multiplyWorld(matrix: CMatrix, flags: number): void {
    const { world } = this.state;
    this.setWorld(flags & 0x2000 ? product(world, matrix) : product(matrix, world));
  }

  private save(index: number): void {
    const { world, pageScale } = this.state;
    // The clip comes from the surface, as the one in the state may be out of date while a comment
    // plays.
    this.saved.set(index, { world, pageScale, clips: this.surface.clips });
  }

  private restore(index: number): void {
    const state = this.saved.get(index);
    if (!state) return;
    // A copy, because later records change the state in place and the saved one may be restored
    // again.
    this.state = { ...state };
    this.surface.clips = state.clips;
    this.updateTransform();
  }

  /**
   * Plays one record. Values must be read in the order of the data, so a brush is fetched before
   * the shape it fills. Where a record strokes, the low byte of its flags names the pen, except
   * for 0x4015, where it names the path.
   */
  private record(type: number, flags: number, reader: PlusReader): void {
    const { surface } = this;
    switch (type) {
      case 0x4001:
        this.hasHeader = true;
        this.isDual = (flags & 1) !== 0;
        reader.take(8);
        this.dpi = reader.int() || 96;
        break;
      case 0x4004:
        this.isPaused = true;
        break;
      case 0x4008:
        this.readObject(flags, reader);
        break;
      case 0x400a: {
        const paint = this.brush(flags, reader);
        this.fill(this.boxes(flags, reader), paint);
        break;
      }
      case 0x400b:
        this.stroke(this.boxes(flags, reader), flags);
        break;
      case 0x400c: {
        const paint = this.brush(flags, reader);
        this.fill(this.lines(this.readPoints(flags, reader), true), paint);
        break;
      }
      case 0x400d:
        this.stroke(this.lines(this.readPoints(flags, reader), (flags & Flag.Closed) !== 0), flags);
        break;
      case 0x400e: {
        const paint = this.brush(flags, reader);
        this.fill(this.ellipse(this.readBox(flags, reader)), paint);
        break;
      }
      case 0x400f:
        this.stroke(this.ellipse(this.readBox(flags, reader)), flags);
        break;
      case 0x4010: {
        const paint = this.brush(flags, reader);
        this.fill(this.arc(flags, reader, true), paint);
        break;
      }
      case 0x4011:
      case 0x4012:
        this.stroke(this.arc(flags, reader, type === 0x4011), flags);
        break;
      case 0x4013: {
        const paint = this.brush(flags, reader);
        const region = this.object(flags, 'region');
        if (!region) break;
        const { clips } = surface;
        // Flags of 0x100 mean mode 1: the region narrows the present clip instead of replacing it.
        // The rectangle filled below is then cut to the region's shape, and the clip is put back.
        this.clip(region.clips, 0x100);
        const [left, top, right, bottom] = region.clips[0]?.path.bounds() ?? [0, 0, 0, 0];
        this.fill(new Path().rectangle(left, top, right - left, bottom - top), paint);
        surface.clips = clips;
        break;
      }
      case 0x4014: {
        const paint = this.brush(flags, reader);
        const found = this.object(flags, 'path');
        if (found) this.fill(found.path, paint);
        break;
      }
      case 0x4015: {
        const found = this.object(flags, 'path');
        // The flags already name the path, so the number of the pen stands in the data.
        if (found) this.stroke(found.path, reader.int());
        break;
      }
      case 0x4016: {
        const paint = this.brush(flags, reader);
        const tension = reader.float();
        this.fill(this.curve(this.readPoints(flags, reader), tension, true), paint);
        break;
      }
      case 0x4017: {
        const tension = reader.float();
        this.stroke(this.curve(this.readPoints(flags, reader), tension, true), flags);
        break;
      }
      case 0x4018: {
        const tension = reader.float();
        const [first, count] = [reader.int(), reader.int()];
        // The count is one of pieces, which need one more point: first 1 and count 2 take the
        // points 1, 2 and 3.
        this.stroke(this.curve(this.readPoints(flags, reader).slice(first, first + count + 1), tension, false), flags);
        break;
      }
      case 0x4019: {
        const [start, ...rest] = this.readPoints(flags, reader);
        if (!start) break;
        const path = new Path().moveTo(start.x, start.y);
        // Each curve takes three more points and starts where the last one ended. Seven points
        // make two curves; an incomplete three at the end is dropped.
        for (let i = 0; i + 2 < rest.length; i += 3) {
          path.curveTo(rest[i]!.x, rest[i]!.y, rest[i + 1]!.x, rest[i + 1]!.y, rest[i + 2]!.x, rest[i + 2]!.y);
        }
        this.stroke(path, flags);
        break;
      }
      case 0x401a: {
        reader.take(8);
        const from = reader.floats(4) as unknown as Box;
        const [x, y, w, h] = this.readBox(flags, reader);
        this.drawImage(flags, from, [
          { x, y },
          { x: x + w, y },
          { x, y: y + h },
        ]);
        break;
      }
      case 0x401b: {
        reader.take(8);
        const from = reader.floats(4) as unknown as Box;
        this.drawImage(flags, from, this.readPoints(flags, reader));
        break;
      }
      case 0x401c:
        this.drawString(flags, reader);
        break;
      case 0x4025:
      case 0x4028:
        this.save(reader.int());
        break;
      case 0x4026:
      case 0x4029:
        this.restore(reader.int());
        break;
      case 0x4027: {
        const [x, y, w, h, fromX, fromY, fromW, fromH] = reader.floats(8) as [
          number,
          number,
          number,
          number,
          number,
          number,
          number,
          number,
        ];
        // Saved before the world changes, so that restoring this number undoes the mapping too.
        this.save(reader.int());
        const [scaleX, scaleY] = [w / (fromW || 1), h / (fromH || 1)];
        // Maps the source box onto the target box. From x 5 and width 100 to x 10 and width 200,
        // the scale is 2 and the move 10 - 5 * 2 = 0, so 5 lands on 10.
        this.multiplyWorld(matrixOf(scaleX, 0, 0, scaleY, x - fromX * scaleX, y - fromY * scaleY), 0);
        break;
      }
      case 0x402a:
        this.setWorld(reader.matrix());
        break;
      case 0x402b:
        this.setWorld(new CMatrix());
        break;
      case 0x402c:
        this.multiplyWorld(reader.matrix(), flags);
        break;
      case 0x402d:
        this.multiplyWorld(matrixOf(1, 0, 0, 1, reader.float(), reader.float()), flags);
        break;
      case 0x402e:
        this.multiplyWorld(matrixOf(reader.float(), 0, 0, reader.float(), 0, 0), flags);
        break;
      case 0x402f: {
        const angle = (reader.float() * Math.PI) / 180;
        const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
        this.multiplyWorld(matrixOf(cos, sin, -sin, cos, 0, 0), flags);
        break;
      }
      case 0x4030:
        // Becomes pixels for each unit of the page: scale 1 in unit 6 at 96 dpi is 3.78. It
        // replaces the former scale and does not multiply it.
        this.state.pageScale = reader.float() * this.pixelsIn(flags & 255);
        this.updateTransform();
        break;
      case 0x4031:
        surface.clips = this.outerClips;
        break;
      case 0x4032:
        this.clip([{ path: new Path().rectangle(...(reader.floats(4) as unknown as Box)), isOutside: false }], flags);
        break;
      case 0x4033: {
        const found = this.object(flags, 'path');
        if (found) this.clip([{ path: found.path, isOutside: false }], flags);
        break;
      }
      case 0x4034: {
        const found = this.object(flags, 'region');
        if (found) this.clip(found.clips, flags);
        break;
      }
      case 0x4036:
        this.drawCharacters(flags, reader);
        break;
      default:
      // How smoothly things are drawn, and comments: nothing that a page would show.
    }
  }
}
