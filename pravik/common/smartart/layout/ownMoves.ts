import { AlgorithmType } from '../../base/codes/binary/diagramBinary.ts';
import type { PresNode } from './PresNode.ts';
import type { Bounds } from './ShadowShape.ts';

// People drag the shapes of a diagram. The data keep how far, as a part of the size that the shape or its neighbour has
// without what people have done to that.

function plainSize({ point, frame }: PresNode): { width: number; height: number } {
  const { custScaleX, custScaleY } = point?.prSet ?? {};
  return { width: frame.width / (custScaleX || 1), height: frame.height / (custScaleY || 1) };
}

const isLarger = ({ point }: PresNode): boolean =>
  (point?.prSet?.custScaleX ?? 1) > 1 || (point?.prSet?.custScaleY ?? 1) > 1;

/** In a line, what stands beside the shape counts: mostly the room between it and the next one. */
function neighborOf(node: PresNode, siblings: readonly PresNode[]): PresNode {
  if (node.parent?.algorithm?.type !== AlgorithmType.lin) return node;
  const at = siblings.indexOf(node);
  return [siblings[at + 1], siblings[at - 1]].find((one) => one && !one.frame.isEmpty) ?? node;
}

/** Keeps that somebody has moved a shape by so much from where it is. */
export function moveOwn(node: PresNode, x: number, y: number): void {
  const prSet = node.point?.prSet;
  if (!prSet || !node.parent) return;
  const [dx, dy] = [x + node.movedBack[0], y + node.movedBack[1]];
  const own = plainSize(node);
  const beside = plainSize(neighborOf(node, node.parent.children));
  if (dx) {
    if (beside.width) prSet.setCustLinFactNeighborX((prSet.custLinFactNeighborX ?? 0) + dx / beside.width);
    else if (own.width) prSet.setCustLinFactX((prSet.custLinFactX ?? 0) + dx / own.width);
  }
  if (!dy) return;
  if (beside.height) prSet.setCustLinFactNeighborY((prSet.custLinFactNeighborY ?? 0) + dy / beside.height);
  else if (own.height) prSet.setCustLinFactY((prSet.custLinFactY ?? 0) + dy / own.height);
}

/** How far a box must move to lie in the diagram. */
function wayBack({ l, t, r, b }: Bounds, width: number, height: number): [dx: number, dy: number] {
  const back = (start: number, end: number, room: number): number =>
    end > room ? Math.max(room - end, -start) : start < 0 ? -start : 0;
  return [back(l, r, width), back(t, b, height)];
}

/** The node of a text that stands in a shape without being a part of its node. */
const textBeside = (node: PresNode): PresNode | null => (node.textNode?.isTxXfrm ? node.textNode : null);

/** A text is stretched with its shape. */
function stretchText(node: PresNode): void {
  const text = textBeside(node)?.frame;
  const { custScaleX, custScaleY } = node.point?.prSet ?? {};
  if (!text || (!custScaleX && !custScaleY)) return;
  const { x, y } = node.frame.centre;
  const [kx, ky] = [custScaleX || 1, custScaleY || 1];
  text.x = x + (text.x - x) * kx;
  text.y = y + (text.y - y) * ky;
  text.width *= kx;
  text.height *= ky;
}

function move(node: PresNode, dx: number, dy: number): void {
  node.moveTo(dx, dy);
  node.movedBy = [node.movedBy[0] + dx, node.movedBy[1] + dy];
  textBeside(node)?.moveTo(dx, dy);
}

/** Moves the shapes of a diagram to where somebody has drawn them. They stay in its frame. */
export function applyOwnMoves(root: PresNode, width: number, height: number): void {
  const moved = new Set<PresNode>();
  for (const node of root.descendants()) {
    stretchText(node);
    const { custLinFactX, custLinFactY, custLinFactNeighborX, custLinFactNeighborY } = node.point?.prSet ?? {};
    if (isLarger(node)) moved.add(node);
    if (!custLinFactX && !custLinFactY && !custLinFactNeighborX && !custLinFactNeighborY) continue;
    const own = plainSize(node);
    const beside = plainSize(neighborOf(node, node.parent!.children));
    move(
      node,
      (custLinFactX ?? 0) * own.width + (custLinFactNeighborX ?? 0) * beside.width,
      (custLinFactY ?? 0) * own.height + (custLinFactNeighborY ?? 0) * beside.height,
    );
    moved.add(node);
  }
  for (const node of moved) {
    const way = wayBack(node.frame.getBounds(), width, height);
    move(node, ...way);
    node.movedBack = way;
  }
}
