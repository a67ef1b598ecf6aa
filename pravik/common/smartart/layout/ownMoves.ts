import { AlgorithmType } from '../../base/codes/diagramBinary.ts';
import { groupBy } from '../../base/groupBy.ts';
import type { PresNode } from './PresNode.ts';
import { type Bounds, unite } from './ShadowShape.ts';

// People drag the shapes of a diagram. The data keep how far, as a part of the size that the shape or its neighbour has
// without what people have done to that.

function plainSize({ point, frame }: PresNode): { width: number; height: number } {
  const { custScaleX, custScaleY } = point?.prSet ?? {};
  return { width: frame.width / (custScaleX || 1), height: frame.height / (custScaleY || 1) };
}

/** In a line, what stands beside the shape counts: mostly the room between it and the next one. */
function neighborOf(node: PresNode, siblings: readonly PresNode[]): PresNode {
  if (node.parent?.algorithm?.type !== AlgorithmType.lin) return node;
  const at = siblings.indexOf(node);
  return [siblings[at + 1], siblings[at - 1]].find((one) => one && !one.frame.isEmpty) ?? node;
}

/** How far a box must move to lie in the diagram. */
function wayBack({ l, t, r, b }: Bounds, width: number, height: number): [dx: number, dy: number] {
  const back = (start: number, end: number, room: number): number =>
    end > room ? Math.max(room - end, -start) : start < 0 ? -start : 0;
  return [back(l, r, width), back(t, b, height)];
}

/** What stands on a circle stays together. */
function ringAround(node: PresNode): PresNode {
  for (let at = node.parent; at; at = at.parent) if (at.algorithm?.type === AlgorithmType.cycle) return at;
  return node;
}

/** Moves the shapes of a diagram to where somebody has drawn them. They stay in its frame. */
export function applyOwnMoves(root: PresNode, width: number, height: number): void {
  const moved: PresNode[] = [];
  for (const node of root.descendants()) {
    const { custLinFactX, custLinFactY, custLinFactNeighborX, custLinFactNeighborY } = node.point?.prSet ?? {};
    if (!custLinFactX && !custLinFactY && !custLinFactNeighborX && !custLinFactNeighborY) continue;
    const own = plainSize(node);
    const beside = plainSize(neighborOf(node, node.parent!.children));
    node.moveTo(
      (custLinFactX ?? 0) * own.width + (custLinFactNeighborX ?? 0) * beside.width,
      (custLinFactY ?? 0) * own.height + (custLinFactNeighborY ?? 0) * beside.height,
    );
    moved.push(node);
  }
  for (const group of groupBy(moved, ringAround).values()) {
    const bounds = unite(group.map(({ frame }) => frame.getBounds()));
    if (bounds) for (const node of group) node.moveTo(...wayBack(bounds, width, height));
  }
}
