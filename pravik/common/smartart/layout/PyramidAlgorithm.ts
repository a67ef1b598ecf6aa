import { Adj } from '../model/layoutParts.ts';
import { BaseAlgorithm } from './BaseAlgorithm.ts';
import type { PresNode } from './PresNode.ts';

/** Children are the storeys of a pyramid, from its top on. */
export class PyramidAlgorithm extends BaseAlgorithm {
  protected override place(): void {
    const { width, height } = this.room;
    const { children } = this.node;
    const isUpsideDown = this.param('linDir', 'fromT') === 'fromB';
    const storey = height / children.length;
    for (const [i, child] of children.entries()) {
      const place = isUpsideDown ? children.length - 1 - i : i;
      const wide = (width * (place + 1)) / children.length;
      const box = { x: (width - wide) / 2, y: i * storey, width: wide, height: storey };
      this.fill(child, box, width / 2 / children.length);
    }
  }

  /** The storey, with the texts that stand in it. The sides lean by a length. */
  private fill(child: PresNode, box: { x: number; y: number; width: number; height: number }, lean: number): void {
    const level = this.param('pyraLvlNode', '');
    const nodes = [...child.descendants(true)];
    const storey =
      nodes.find(({ name }) => level && name === level) ?? nodes.find(({ shape }) => shape?.isDrawn) ?? child;
    for (const { frame } of nodes) Object.assign(frame, box);
    const shortest = Math.min(box.width, box.height);
    if (shortest > 0) storey.frame.customAdj = [Object.assign(new Adj(), { idx: 1, val: lean / shortest })];
  }
}
