/*
 * Reads where a drawing element stands into a Box and writes boxes as DrawingML transforms. boxOf
 * and roomOf call each other, so a group gets its room from its shapes, however deeply they are
 * nested. The Box is a plain object that can be changed between reading and writing; pictureBox
 * returns a copy, while groupTransform and transformElement only read it.
 */
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { inEmu, points } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { Properties } from '../base/StyleSheet.ts';

/** Where a shape stands, in points; its turn is clockwise, in degrees. */
export interface Box {
  /**
   * Left edge of the box before any turn, as the turn goes around the middle.
   */
  x: number;
  y: number;
  width: number;
  height: number;
  /**
   * May be negative or beyond a full circle; transformElement brings it into range.
   */
  turn: number;
  /**
   * For a line given by its ends, this tells that it runs from right to left.
   */
  isMirrored: boolean;
  isUpsideDown: boolean;
}

const step = /(rotate|translate|scale|skewX|skewY)\s*\(([^)]*)\)/g;

/** The room that all shapes of a group take. */
function roomOf(group: OdfElement, room: Box): Box {
  // Glue points are drawing elements too, but would stretch the group although they take no room.
  const boxes = group.children.filter(({ name }) => name.startsWith('draw:') && name !== 'draw:glue-point').map(boxOf);
  const [first] = boxes;
  if (!first) return room;
  const { x, y, width, height } = first;
  // Starts from the first box and not from the empty room, whose corner at 0,0 would otherwise
  // always belong to the group. Boxes from 10 to 30 and from 50 to 60 give x 10 and width 50.
  return boxes.reduce(
    (all, one) => {
      const [left, top] = [Math.min(all.x, one.x), Math.min(all.y, one.y)];
      const right = Math.max(all.x + all.width, one.x + one.width);
      const bottom = Math.max(all.y + all.height, one.y + one.height);
      return { ...room, x: left, y: top, width: right - left, height: bottom - top };
    },
    { ...room, x, y, width, height },
  );
}

/** The text of a frame. One behind a picture is for programs that can't show that. */
export function textBoxOf(frame: OdfElement): OdfElement | undefined {
  const first = frame.children.find(({ name }) => name === 'draw:text-box' || name === 'draw:image');
  return first?.name === 'draw:text-box' ? first : undefined;
}

export function boxOf(node: OdfElement): Box {
  const length = (name: string): number => points(node.get(name)) ?? 0;
  const box: Box = { x: 0, y: 0, width: 0, height: 0, turn: 0, isMirrored: false, isUpsideDown: false };
  if (node.name === 'draw:g' || node.name === 'draw:a') return roomOf(node, box);
  // Sizes can't be negative, so the flips keep the direction. A line from 50,10 to 20,40 gets x
  // 20, y 10, both sides 30 and isMirrored.
  if (node.get('svg:x1') !== undefined) {
    const [x1, y1, x2, y2] = [length('svg:x1'), length('svg:y1'), length('svg:x2'), length('svg:y2')];
    box.x = Math.min(x1, x2);
    box.y = Math.min(y1, y2);
    box.width = Math.abs(x2 - x1);
    box.height = Math.abs(y2 - y1);
    box.isMirrored = x2 < x1;
    box.isUpsideDown = y2 < y1;
    return box;
  }
  box.x = length('svg:x');
  box.y = length('svg:y');
  box.width = Math.abs(length('svg:width'));
  // A frame that grows with its text names the least height alone.
  const least = textBoxOf(node)?.get('fo:min-height');
  // The least height also steps in for a height of 0, not only for a missing one.
  box.height = Math.abs(length('svg:height')) || (points(least) ?? 0);
  const geometry = node.child('draw:enhanced-geometry');
  box.isMirrored = geometry?.get('draw:mirror-horizontal') === 'true';
  box.isUpsideDown = geometry?.get('draw:mirror-vertical') === 'true';
  const transform = node.get('draw:transform');
  if (!transform) return box;
  // The steps move the middle of the shape; the turn itself is told apart from them.
  let [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  for (const [, kind, list] of transform.matchAll(step)) {
    const values = list!.trim().split(/[\s,]+/);
    if (kind === 'rotate') {
      const angle = Number.parseFloat(values[0]!) || 0;
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      // Turns the middle around the origin of the page, not around the shape, so the order of the
      // steps matters. As y grows downwards, a positive angle runs counterclockwise: a quarter
      // turn takes 10,0 to 0,-10.
      [x, y] = [x * cos + y * sin, y * cos - x * sin];
      // Angles are in radians and counterclockwise there, but clockwise degrees in the box, hence
      // the minus: a quarter turn gives -90.
      box.turn -= (angle * 180) / Math.PI;
    } else if (kind === 'translate') {
      x += points(values[0]) ?? 0;
      y += points(values[1]) ?? 0;
    }
  }
  // Back from the middle to the corner of the unturned box.
  box.x = x - box.width / 2;
  box.y = y - box.height / 2;
  return box;
}

/** The place of a picture, which its style can mirror. */
export function pictureBox(box: Box, properties: Properties): Box {
  // Mirroring twice cancels out, so the style reverses the flip of the box instead of setting it.
  const ways = (properties.get('style:mirror') ?? '').split(/\s+/);
  return {
    ...box,
    isMirrored: box.isMirrored !== ways.includes('horizontal'),
    isUpsideDown: box.isUpsideDown !== ways.includes('vertical'),
  };
}

/** The place of a group, whose shapes keep their own. */
export function groupTransform(box: Box, isAtOrigin = false): XmlElement {
  // The inner offset and size equal the outer ones, so shapes are not scaled and keep their page
  // coordinates. At the origin only the outer offset becomes 0, which shifts all the shapes along
  // with the group.
  const place = { x: inEmu(box.x), y: inEmu(box.y) };
  const size = { cx: inEmu(box.width), cy: inEmu(box.height) };
  return xml(
    'a:xfrm',
    {},
    xml('a:off', isAtOrigin ? { x: 0, y: 0 } : place),
    xml('a:ext', size),
    xml('a:chOff', place),
    xml('a:chExt', size),
  );
}

export function transformElement(name: string, box: Box, isAtOrigin = false): XmlElement {
  // Brings the turn into 0 to 360 degrees and into 60,000ths: -90 becomes 270 and is written as
  // 16,200,000. A turn of 0 leaves the attribute out.
  const turn = Math.round((((box.turn % 360) + 360) % 360) * 60_000);
  return xml(
    name,
    { rot: turn || undefined, flipH: box.isMirrored ? 1 : undefined, flipV: box.isUpsideDown ? 1 : undefined },
    xml('a:off', { x: isAtOrigin ? 0 : inEmu(box.x), y: isAtOrigin ? 0 : inEmu(box.y) }),
    xml('a:ext', { cx: inEmu(box.width), cy: inEmu(box.height) }),
  );
}
