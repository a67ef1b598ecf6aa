import { ConstraintType as T } from '../../base/codes/binary/diagramBinary.ts';
import { Adj } from '../model/layoutParts.ts';
import { BaseAlgorithm } from './BaseAlgorithm.ts';
import type { PresNode } from './PresNode.ts';

interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** The part of the width that is left for what stands beside a pyramid, where the layout doesn't say. */
const usualAccentRatio = 0.32;

const setBox = ({ frame }: PresNode, { x, y, width, height }: Box): void => {
  frame.resize({ width, height });
  Object.assign(frame, { x, y });
};
const adjust = ({ frame }: PresNode, ...values: readonly number[]): void => {
  frame.customAdj = values.map((val, index) => Object.assign(new Adj(), { idx: index + 1, val }));
};

/** Children are the storeys of a pyramid, which share its height. What belongs to one may stand beside it. */
export class PyramidAlgorithm extends BaseAlgorithm {
  /** A pyramid that is built from the top down stands on its point. */
  private get isUpsideDown(): boolean {
    return this.param('linDir', 'fromB') === 'fromT';
  }
  private get isAccentAfter(): boolean {
    return this.param('pyraAcctPos', 'aft') === 'aft';
  }

  private named(child: PresNode, name: 'pyraLvlNode' | 'pyraAcctBkgdNode' | 'pyraAcctTxNode'): PresNode | undefined {
    const wanted = this.param(name, '');
    return wanted ? [...child.descendants(true)].find((node) => node.name === wanted) : undefined;
  }
  private storeyOf(child: PresNode): PresNode {
    return (
      this.named(child, 'pyraLvlNode') ?? [...child.descendants(true)].find(({ shape }) => shape?.isDrawn) ?? child
    );
  }

  protected override place(): void {
    const { width, height } = this.room;
    const children = this.param('txDir', 'fromT') === 'fromB' ? [...this.node.children].reverse() : this.node.children;
    const hasAccents = children.some((child) => this.named(child, 'pyraAcctBkgdNode'));
    const beside = hasAccents ? width * (this.node.getConstr(T.pyraAcctRatio) ?? usualAccentRatio) : 0;
    const base = width - beside;
    const start = this.isAccentAfter ? 0 : beside;
    const scales = children.map((child) => Math.max(this.storeyOf(child).point?.prSet?.custScaleY ?? 1, 0));
    const unit = height / (scales.reduce((sum, scale) => sum + scale, 0) || 1);
    let y = 0;
    for (const [i, child] of children.entries()) {
      const high = scales[i]! * unit;
      // The longer side of a storey is that away from the point.
      const wide = (base * (this.isUpsideDown ? height - y : y + high)) / (height || 1);
      const box = { x: start + (base - wide) / 2, y, width: wide, height: high };
      const lean = (base * high) / (height || 1) / 2;
      this.fill(child, box, lean);
      if (hasAccents) this.fillAccent(child, box, lean, width);
      y += high;
    }
  }

  /** The storey, with the texts that stand in it. The sides lean by a length. */
  private fill(child: PresNode, box: Box, lean: number): void {
    const storey = this.storeyOf(child);
    for (const node of child.descendants(true)) setBox(node, box);
    const shortest = Math.min(box.width, box.height);
    if (shortest > 0) adjust(storey, lean / shortest);
    const { textNode } = storey;
    if (!textNode || textNode === storey) return;
    const share = (type: number): number => {
      const [own, around] = [textNode, storey].map((node) => (node.hasValue(type) ? node.getConstr(type) : 0));
      return own && around ? own / around : 1;
    };
    const [width, height] = [box.width * share(T.w), box.height * share(T.h)];
    setBox(textNode, {
      x: box.x + (box.width - width) / 2,
      y: box.y + (box.height - height) / 2,
      width,
      height,
    });
  }

  /** What stands beside a storey reaches from its leaning side to the edge, with a text that has straight sides. */
  private fillAccent(child: PresNode, storey: Box, lean: number, width: number): void {
    const ground = this.named(child, 'pyraAcctBkgdNode');
    if (!ground) return;
    const { isAccentAfter, isUpsideDown } = this;
    const { y, height } = storey;
    const from = isAccentAfter ? storey.x + storey.width - lean : 0;
    const to = isAccentAfter ? width : storey.x + lean;
    setBox(ground, { x: from, y, width: to - from, height });
    const slant = lean / Math.min(to - from, height);
    // The longer side of the outline lies below: beside a pyramid on its base, it stands on its head.
    if (!isUpsideDown) ground.frame.rot = Math.PI;
    const isLeaningLeft = isAccentAfter === isUpsideDown;
    adjust(ground, isLeaningLeft ? slant : 0, isLeaningLeft ? 0 : slant);
    const text = this.named(child, 'pyraAcctTxNode');
    if (!text) return;
    setBox(text, { x: isAccentAfter ? from + lean : from, y, width: to - from - lean, height });
    adjust(text, 0, 0);
  }
}
