import { BaseAlgorithm } from './BaseAlgorithm.ts';
import { unite } from './ShadowShape.ts';

/** Leaves room between others. */
export class SpaceAlgorithm extends BaseAlgorithm {}

/** Shows the text of its data. */
export class TextAlgorithm extends BaseAlgorithm {}

/** Children stand where their constraints say. The node is as large as they are together. */
export class CompositeAlgorithm extends BaseAlgorithm {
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
