import { ConstraintType as T } from '../../base/codes/binary/diagramBinary.ts';
import { BaseAlgorithm } from './BaseAlgorithm.ts';
import { unite } from './ShadowShape.ts';

/** Leaves room between others. */
export class SpaceAlgorithm extends BaseAlgorithm {}

/** Shows the text of its data. */
export class TextAlgorithm extends BaseAlgorithm {}

/** Children stand where their constraints say. The node is as large as they are together. */
export class CompositeAlgorithm extends BaseAlgorithm {
  /** Whether all stands the other way round, as in diagrams that run from the right. */
  isMirrored = false;

  protected override place(): void {
    if (!this.isMirrored) return;
    const { width } = this.room;
    for (const child of this.node.children) {
      const { frame } = child;
      // What has others within has turned these around in its own place.
      const [start, size] = child.children.length
        ? [child.getConstr(T.l)!, child.getConstr(T.w)!]
        : [frame.x, frame.width];
      for (const one of child.descendants(true)) one.frame.x += width - size - 2 * start;
      frame.mirror();
    }
  }

  protected override takeFrame(): { x: number; y: number } {
    const { frame } = this.node;
    const { x, y } = super.takeFrame();
    const { content } = this;
    frame.width = content ? content.r - content.l : 0;
    frame.height = content ? content.b - content.t : 0;
    frame.x = x + (content?.l ?? 0);
    frame.y = y + (content?.t ?? 0);
    const plain = unite(this.placed.map((one) => one.plainBounds));
    frame.plainWidth = plain ? plain.r - plain.l : 0;
    frame.plainHeight = plain ? plain.b - plain.t : 0;
    return { x, y };
  }
}
