import type { CXfrm } from '../format/shape/CXfrm.ts';
import type { CGraphicObjectBase } from '../shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../shapes/objects/CShape.ts';
import type { FrameEdit } from './layout/moveByHand.ts';

interface MemberFrame {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly rot: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}
const frameIn = (xfrm: CXfrm | null | undefined): MemberFrame => ({
  x: xfrm?.offX ?? 0,
  y: xfrm?.offY ?? 0,
  width: xfrm?.extX ?? 0,
  height: xfrm?.extY ?? 0,
  rot: xfrm?.rot ?? 0,
  flipH: xfrm?.flipH === true,
  flipV: xfrm?.flipV === true,
});
/** Tells outlines and their adjustments apart. */
function outlineOf({ spPr }: CGraphicObjectBase): string {
  const { preset, avLst = {}, gdLst = {} } = spPr?.geometry ?? {};
  return [preset, ...Object.keys(avLst).map((name) => gdLst[name])].join();
}

/** What no eye sees, in millimetres and radians. */
const leastEdit = 0.001;
const isSameFrame = (one: MemberFrame, other: MemberFrame): boolean =>
  one.flipH === other.flipH &&
  one.flipV === other.flipV &&
  (['x', 'y', 'width', 'height', 'rot'] as const).every((name) => Math.abs(one[name] - other[name]) < leastEdit);

/** What shapes of a diagram had when they were made or read: it tells what people have changed. */
export class MadeShapes {
  private readonly frames = new WeakMap<CGraphicObjectBase, MemberFrame>();
  private readonly outlines = new WeakMap<CGraphicObjectBase, string>();

  note(members: readonly CGraphicObjectBase[]): void {
    for (const member of members) {
      if (this.frames.has(member)) continue;
      this.noteFrame(member);
      this.outlines.set(member, outlineOf(member));
    }
  }
  /** The layout has moved or sized the shape. */
  noteFrame(member: CGraphicObjectBase): void {
    this.frames.set(member, frameIn(member.spPr?.xfrm));
  }

  /** Whether the shape has been there before. */
  has(member: CGraphicObjectBase): boolean {
    return this.frames.has(member);
  }

  hasNewOutline(member: CGraphicObjectBase): boolean {
    return this.outlines.get(member) !== outlineOf(member);
  }

  /** The scale leads from the shapes to the layout. */
  editOf(member: CGraphicObjectBase, { cx, cy }: { cx: number; cy: number }): FrameEdit | null {
    const [before, now] = [this.frames.get(member), frameIn(member.spPr?.xfrm)];
    const { modelId } = member as CShape;
    if (!modelId || !before || isSameFrame(before, now)) return null;
    return {
      id: modelId,
      dx: (now.x + now.width / 2 - before.x - before.width / 2) * cx,
      dy: (now.y + now.height / 2 - before.y - before.height / 2) * cy,
      turn: now.rot - before.rot,
      kx: before.width ? now.width / before.width : 1,
      ky: before.height ? now.height / before.height : 1,
      isMirroredAcross: now.flipH !== before.flipH,
      isMirroredDown: now.flipV !== before.flipV,
    };
  }
}
