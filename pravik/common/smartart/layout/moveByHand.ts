import type { PrSet } from '../model/DataModel.ts';
import { moveOwn } from './ownMoves.ts';
import type { PresNode } from './PresNode.ts';

/** What somebody has done to the frame of a shape. */
export interface FrameEdit {
  /** The point of the shape in the data. */
  readonly id: string;
  /** In millimetres, and in radians. */
  readonly dx: number;
  readonly dy: number;
  readonly turn: number;
  /** How much larger it is than before. */
  readonly kx: number;
  readonly ky: number;
  readonly isMirroredAcross: boolean;
  readonly isMirroredDown: boolean;
}

/** What no eye sees, as a part of a size. */
const precision = 0.0001;
const isSized = ({ kx, ky }: FrameEdit): boolean => Math.abs(kx - 1) > precision || Math.abs(ky - 1) > precision;

function applySize(prSet: PrSet, node: PresNode, { kx, ky }: FrameEdit): void {
  // What lies on its side is as wide as its outline is high.
  const [x, y] = node.frame.isOnSide ? [ky, kx] : [kx, ky];
  if (prSet.custSzX) prSet.setCustSzX(prSet.custSzX * x);
  else if (x !== 1) prSet.setCustScaleX((prSet.custScaleX ?? 1) * x);
  if (prSet.custSzY) prSet.setCustSzY(prSet.custSzY * y);
  else if (y !== 1) prSet.setCustScaleY((prSet.custScaleY ?? 1) * y);
}

function applyTurn(prSet: PrSet, { turn, isMirroredAcross, isMirroredDown }: FrameEdit): void {
  if (turn) prSet.setCustAng((prSet.custAng ?? 0) + turn);
  if (isMirroredAcross) prSet.setCustFlipHor(!prSet.custFlipHor);
  if (isMirroredDown) prSet.setCustFlipVert(!prSet.custFlipVert);
}

/** Writes into the data what people have done to shapes, so that any later layout of them does it again. */
export function keepFrameEdits(edits: readonly FrameEdit[], layOut: () => PresNode | null): void {
  const nodesOf = (root: PresNode | null): Map<string, PresNode> =>
    new Map(
      [...(root?.descendants(true) ?? [])].flatMap((node) => (node.point ? [[node.point.getModelId(), node]] : [])),
    );
  const before = nodesOf(layOut());
  for (const edit of edits) {
    const node = before.get(edit.id);
    const prSet = node?.point?.prSet;
    if (!node || !prSet) continue;
    applySize(prSet, node, edit);
    applyTurn(prSet, edit);
  }
  const after = edits.some(isSized) ? nodesOf(layOut()) : before;
  for (const edit of edits) {
    const [old, node] = [before.get(edit.id), after.get(edit.id)];
    if (!old || !node) continue;
    // Where others make room for it, a shape of another size finds its place among them.
    const [isAcross, isDown] = (isSized(edit) && node.parent?.algorithm?.makesRoom) || [false, false];
    const [from, to] = [old.frame.centre, node.frame.centre];
    moveOwn(node, isAcross ? 0 : edit.dx + from.x - to.x, isDown ? 0 : edit.dy + from.y - to.y);
  }
}
