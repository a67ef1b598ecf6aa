import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import { bezier4, close, lineTo, moveTo } from '../../shapes/geometry/commands.ts';
import type { HitCanvas } from '../../shapes/geometry/hit.ts';
import { HitInBezier4, HitInLine, withHitDistance } from '../../shapes/geometry/hit.ts';
import { CPathMemory, type Path2 } from '../../shapes/geometry/Path2.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { CShapeDrawer } from '../../shapes/painter/CShapeDrawer.ts';
import type { ChartPart } from '../selection/ChartPart.ts';
import { ChartPath } from './ChartPath.ts';
import type { ChartText } from './ChartText.ts';

/** With what something is painted. */
export interface Look {
  readonly pen?: CLn | null;
  readonly brush?: CUniFill | null;
  /** What has this look, where nothing else says what is painted. */
  readonly part?: ChartPart | null;
}

export interface Box {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** The share of the height of a line that may lie over another one: letters don't fill theirs. */
const freeShare = 0.2;
/** Whether two boxes of texts have no room beside each other. */
export function areOverEachOther(one: Box, other: Box): boolean {
  const across = Math.min(one.x + one.w, other.x + other.w) - Math.max(one.x, other.x);
  const down = Math.min(one.y + one.h, other.y + other.h) - Math.max(one.y, other.y);
  return across > 0 && down > freeShare * Math.min(one.h, other.h);
}

type Painting = (graphics: CGraphicsBase, transform: CMatrix) => void;

/** What shows a part of the chart: an outline, or a text. */
interface Showing {
  readonly part: ChartPart;
  readonly look: Look;
  readonly path: Path2 | null;
  readonly text: ChartText | null;
}

/** Where a part is seen: around what is filled and written, and at the points of lines. */
export interface PartMarks {
  readonly boxes: readonly Box[];
  readonly points: readonly (readonly [x: number, y: number])[];
}

const mostMarks = 200;
/** Marks that are nearer to each other, in millimetres, would hide the line. */
const markDistance = 4;
/** So many texts tell how all look. */
const mostTexts = 20;
/** So near, in millimetres, a line is touched. */
const onLine = 0.6;

const distanceToBox = (px: number, py: number, { x, y, w, h }: Box): number =>
  Math.hypot(Math.max(x - px, 0, px - x - w), Math.max(y - py, 0, py - y - h));

/** The points that a path runs through. */
function pointsOf(path: Path2): [x: number, y: number][] {
  return path.getArrPathCommandObjects().flatMap((command): [number, number][] => {
    if (command.id === moveTo || command.id === lineTo) return [[command.X, command.Y]];
    return command.id === bezier4 ? [[command.X2, command.Y2]] : [];
  });
}

function boxAround(points: readonly (readonly [x: number, y: number])[]): Box {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points) {
    [left, right] = [Math.min(left, x), Math.max(right, x)];
    [top, bottom] = [Math.min(top, y), Math.max(bottom, y)];
  }
  return { x: left, y: top, w: right - left, h: bottom - top };
}

/** Whether a point comes as near as that to the line of a path. */
function isNearLine(path: Path2, px: number, py: number, reach: number): boolean {
  return withHitDistance(reach, () => {
    let [x, y, startX, startY] = [0, 0, 0, 0];
    for (const command of path.getArrPathCommandObjects()) {
      if (command.id === moveTo) [x, y, startX, startY] = [command.X, command.Y, command.X, command.Y];
      else if (command.id === lineTo) {
        if (HitInLine(null, px, py, x, y, command.X, command.Y)) return true;
        [x, y] = [command.X, command.Y];
      } else if (command.id === bezier4) {
        const { X0, Y0, X1, Y1, X2, Y2 } = command;
        if (HitInBezier4(null, px, py, x, y, X0, Y0, X1, Y1, X2, Y2)) return true;
        [x, y] = [X2, Y2];
      } else if (command.id === close) {
        if (HitInLine(null, px, py, x, y, startX, startY)) return true;
        [x, y] = [startX, startY];
      }
    }
    return false;
  });
}

function apart(points: readonly [x: number, y: number][]): [x: number, y: number][] {
  let [lastX, lastY] = [Infinity, Infinity];
  return points.filter(([x, y]) => {
    if (Math.hypot(x - lastX, y - lastY) < markDistance) return false;
    [lastX, lastY] = [x, y];
    return true;
  });
}

/** All that a chart shows, in the order in which it is painted. Layout fills it, and every drawing replays it. */
export class ChartPicture {
  private readonly memory = new CPathMemory();
  private readonly paintings: Painting[] = [];
  private readonly shown: Showing[] = [];
  private part: ChartPart | null = null;

  /** What `add` adds shows a part of the chart. */
  of(part: ChartPart, add: () => void): void {
    const before = this.part;
    this.part ??= part;
    add();
    this.part = before;
  }

  private show(look: Look, path: Path2 | null, text: ChartText | null): void {
    const part = this.part ?? look.part;
    if (part) this.shown.push({ part, look, path, text });
  }

  /** Adds a path. Lines that are upright or level can be put on the pixels of the screen, so that they stay sharp. */
  path(look: Look, trace: (path: ChartPath) => void, isSharp = false): void {
    const { pen, brush } = look;
    const isSeen = pen?.isVisible() || brush?.isVisible();
    if (!isSeen && !this.part && !look.part) return;
    const path = this.memory.AllocPath();
    path.stroke = Boolean(pen);
    trace(new ChartPath(path));
    if (path.isEmpty()) return;
    this.show(look, path, null);
    if (!isSeen) return;
    this.paintings.push((graphics, transform) => {
      graphics.SetIntegerGrid(false);
      graphics.transform3(transform);
      const painter = new CShapeDrawer();
      painter.bDrawSmartAttack = isSharp;
      painter.fromShape2({ brush: brush ?? null, pen: pen ?? null, TransformMatrix: transform }, graphics, path);
      painter.draw(path);
    });
  }

  line(pen: CLn | null | undefined, x0: number, y0: number, x1: number, y1: number): void {
    this.path(
      { pen: pen ?? null },
      (path) => {
        path.move(x0, y0);
        path.line(x1, y1);
      },
      x0 === x1 || y0 === y1,
    );
  }

  text(text: ChartText): void {
    this.show({}, null, text);
    this.paintings.push((graphics, transform) => text.draw(graphics, transform));
  }

  /** A place where nothing is painted shows a part: a point of a line without symbols. */
  mark(look: Look, x: number, y: number): void {
    const path = this.memory.AllocPath();
    new ChartPath(path).rectangle(x - onLine, y - onLine, 2 * onLine, 2 * onLine);
    this.show(look, path, null);
  }

  /** What `add` adds is seen within a box alone. */
  within(box: Box, add: () => void): void {
    const start = this.length;
    add();
    this.clip(box, start);
  }
  /** The same for what was added since there were so many paintings. */
  clip({ x, y, w, h }: Box, start: number): void {
    this.paintings.splice(start, 0, (graphics, transform) => {
      graphics.SaveGrState();
      graphics.transform3(transform);
      graphics.AddClipRect(x, y, w, h);
    });
    this.paintings.push((graphics) => graphics.RestoreGrState());
  }
  get length(): number {
    return this.paintings.length;
  }

  draw(graphics: CGraphicsBase, transform: CMatrix): void {
    for (const paint of this.paintings) paint(graphics, transform);
  }

  // What lies where

  /** Whether a text has no room in a chart of this size. */
  hasTextOutside(width: number, height: number): boolean {
    return this.shown.some(({ text }) => {
      if (!text) return false;
      const { x, y, w, h } = text.box;
      return x < 0 || y < 0 || x + w > width || y + h > height;
    });
  }

  /**
   * The part under a point: the one on top, else the first that is no farther away than `reach`, and last the ground
   * behind all.
   */
  hit(canvas: HitCanvas | null, x: number, y: number, reach: number): ChartPart | null {
    let near: ChartPart | null = null;
    let ground: ChartPart | null = null;
    for (const { part, look, path, text } of this.shown.toReversed()) {
      const box = text?.box ?? boxAround(pointsOf(path!));
      const distance = distanceToBox(x, y, box);
      if (distance > reach || (part.isGround && distance > 0)) continue;
      const isFilled = text !== null || Boolean(look.brush);
      const isSeen = isFilled || look.pen?.isVisible() === true;
      const isInside = distance === 0 && isFilled && (!path || !canvas || path.hitInInnerArea(canvas, x, y));
      if (part.isGround) ground ??= part;
      else if (isInside || (isSeen && path && isNearLine(path, x, y, onLine))) return part;
      else if (text || isNearLine(path!, x, y, reach)) near ??= part;
    }
    return near ?? ground;
  }

  /** The part as the present layout has it; null when it isn't shown any more. */
  find(part: ChartPart): ChartPart | null {
    for (const one of this.shown) {
      let found: ChartPart | null = one.part;
      while (found && !found.is(part)) found = found.above;
      if (found) return found;
    }
    return null;
  }

  /** What shows a part itself; for one that consists of others, what shows these. */
  private showingsOf(part: ChartPart, among: readonly Showing[] = this.shown): readonly Showing[] {
    const own = among.filter((one) => part.is(one.part));
    return own.length ? own : among.filter((one) => part.holds(one.part));
  }

  /** What a part was painted with: the line of a series and its markers are painted one by one. */
  lookOf(part: ChartPart): Look {
    const looks = this.shown.filter((one) => one.path && part.holds(one.part)).map(({ look }) => look);
    return {
      brush: looks.find(({ brush }) => brush)?.brush ?? null,
      pen: looks.find(({ pen }) => pen)?.pen ?? null,
    };
  }

  /** The texts of a part, or all. */
  bodiesOf(part: ChartPart | null): { readonly txBody: CTextBody }[] {
    // A legend has a frame of its own, and the texts of its entries.
    const written = this.shown.filter(({ text }) => text);
    const texts = (part ? this.showingsOf(part, written) : written).flatMap(({ text }) => text ?? []);
    return texts.slice(0, mostTexts).map(({ txBody }) => ({ txBody }));
  }

  /** The text as it was laid out. */
  textOf(body: CTextBody): ChartText | null {
    return this.shown.find(({ text }) => text?.txBody === body)?.text ?? null;
  }
  /**
   * Lays a text out anew by itself. False where something else must follow: it has more lines than before, or a frame around
   * it is seen.
   */
  followText(content: object): boolean {
    const found = this.shown.find(({ text }) => text?.txBody.content === content);
    const { brush, pen } = found ? this.lookOf(found.part) : {};
    const text = found?.text;
    if (!text || brush?.isVisible() || pen?.isVisible()) return false;
    const { h } = text;
    text.follow();
    return text.h === h;
  }
  withContent(content: object): { readonly part: ChartPart; readonly txBody: CTextBody } | null {
    const found = this.shown.find(({ text }) => text?.txBody.content === content);
    return found ? { part: found.part, txBody: found.text!.txBody } : null;
  }

  /** Where a part is seen. */
  marksOf(part: ChartPart): PartMarks {
    const showings = this.showingsOf(part);
    const isOne = showings.some((one) => part.is(one.part));
    const { isScattered } = part;
    const hasText = showings.some(({ text }) => text);
    const boxes = showings.flatMap(({ look: { brush, pen }, path, text }) => {
      if (text) return [text.box];
      // A text may have grown out of a frame that nobody sees, or shrunk in it.
      const isFrame = hasText ? brush?.isVisible() || pen?.isVisible() : brush;
      return isFrame || !isOne ? [boxAround(pointsOf(path!))] : [];
    });
    if (!boxes.length)
      return { boxes, points: showings.flatMap(({ path }) => apart(pointsOf(path!))).slice(0, mostMarks) };
    if (!isOne || isScattered) return { boxes: boxes.slice(0, mostMarks), points: [] };
    const corners = boxes.flatMap(({ x, y, w, h }) => [[x, y] as const, [x + w, y + h] as const]);
    return { boxes: [boxAround(corners)], points: [] };
  }
}
