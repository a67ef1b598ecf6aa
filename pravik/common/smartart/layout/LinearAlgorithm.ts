import { AlgorithmType } from '../../base/codes/binary/diagramBinary.ts';
import { BaseAlgorithm, fitting, shrunk } from './BaseAlgorithm.ts';
import { followSizes } from './constraints.ts';
import type { Bounds, ShadowShape } from './ShadowShape.ts';

/** Children stand side by side, in a row or a column. Together they shrink until they have room. */
export class LinearAlgorithm extends BaseAlgorithm {
  private get isRow(): boolean {
    return /[LR]$/.test(this.param('linDir', 'fromL'));
  }

  override get makesRoom(): readonly [across: boolean, down: boolean] {
    return [this.isRow, !this.isRow];
  }

  protected override place(): void {
    followSizes(this.node);
    this.closeSpaces();
    const line = this.node.children.map(({ frame }) => frame);
    this.placeLine(line);
    this.alignNodes(line);
    const content = this.lineBounds(line);
    if (!content) return;
    if (!this.isGrowing) this.fit(content);
    const bounds = this.lineBounds(line)!;
    this.align('ctr', 'mid', this.extent(bounds), bounds);
  }

  /** Spaces of which nobody says how long they are take nothing from the others. */
  private closeSpaces(): void {
    const [side, size] = this.isRow ? (['w', 'width'] as const) : (['h', 'height'] as const);
    for (const child of this.node.children)
      if (child.algorithm?.type === AlgorithmType.sp && !child.shape?.isDrawn && !child.hasSize(side))
        child.frame[size] = 0;
  }

  private placeLine(line: readonly ShadowShape[]): void {
    const { isRow } = this;
    const isReversed = /[RB]$/.test(this.param('linDir', 'fromL'));
    let at = 0;
    for (const { node, ...shape } of line.map((frame) => ({ node: frame.node, ...frame.getBounds() }))) {
      const [start, end] = isRow ? [shape.l, shape.r] : [shape.t, shape.b];
      const move = at - (isReversed ? end : start);
      node.moveTo(isRow ? move : 0, isRow ? 0 : move);
      at += isReversed ? start - end : end - start;
    }
  }

  /** Aligns the children across the line. */
  private alignNodes(line: readonly ShadowShape[]): void {
    const { isRow } = this;
    const alignment = isRow ? this.param('nodeVertAlign', 'mid') : this.param('nodeHorzAlign', 'ctr');
    const across = ({ l, t, r, b }: Bounds): [number, number] => (isRow ? [t, b] : [l, r]);
    const boxes = line.map((shape) => across(shape.getBounds()));
    const start = Math.min(...boxes.map(([first]) => first));
    const end = Math.max(...boxes.map(([, last]) => last));
    for (const [index, { node }] of line.entries()) {
      const [first, last] = boxes[index]!;
      const move =
        alignment === 't' || alignment === 'l'
          ? start - first
          : alignment === 'b' || alignment === 'r'
            ? end - last
            : (start + end - first - last) / 2;
      node.moveTo(isRow ? 0 : move, isRow ? move : 0);
    }
  }

  /** The box around the line. Spaces count along it; across it only what is seen does. */
  private lineBounds(line: readonly ShadowShape[]): Bounds | null {
    const { content, isRow } = this;
    if (!content) return null;
    const all = line.map((frame) => frame.getBounds());
    const [l, r] = [Math.min(...all.map((one) => one.l)), Math.max(...all.map((one) => one.r))];
    const [t, b] = [Math.min(...all.map((one) => one.t)), Math.max(...all.map((one) => one.b))];
    return isRow ? { ...content, l, r } : { ...content, t, b };
  }

  /** The size across the line. Shapes that people have made larger may reach out of it. */
  private across(size: number, isHeight: boolean): number {
    if (this.isRow !== isHeight) return size;
    const own = this.node.children.map(({ point, frame }) => {
      const scale = point?.prSet?.[isHeight ? 'custScaleY' : 'custScaleX'] ?? 1;
      return { scale, plain: frame[isHeight ? 'height' : 'width'] / Math.max(scale, 1) };
    });
    return own.some(({ scale }) => scale > 1) ? Math.max(...own.map(({ plain }) => plain)) : size;
  }

  /** Where one side of a child follows the other, both shrink alike. */
  private fit({ l, t, r, b }: Bounds): void {
    const { node } = this;
    const { width, height } = this.room;
    const [wide, high] = [this.across(r - l, false), this.across(b - t, true)];
    let [x, y] = [fitting(width, wide), fitting(height, high)];
    this.hasShrunk = y < shrunk;
    const below = [...node.descendants()];
    if ((x !== 1 || y !== 1) && below.some((one) => one.shape?.isDrawn && one.isTied(node))) {
      x = Math.min(x, y);
      y = x;
    } else if (x === 1) this.heightFactor = y;
    else if (y === 1 && below.some(({ sideLimits }) => sideLimits.length)) this.widthFactor = x;
    node.scaleContent(x, y);
  }

  /** A node that others make room for is as large as its line. */
  private extent({ l, t, r, b }: Bounds): { width: number; height: number } {
    return this.isGrowing ? { width: r - l, height: b - t } : this.room;
  }

  protected override takeFrame(): { x: number; y: number } {
    const { frame } = this.node;
    const bounds = this.lineBounds(this.node.children.map((child) => child.frame));
    const place = super.takeFrame();
    if (bounds) frame.resize(this.extent(bounds));
    else if (this.isGrowing) frame.resize({ width: 0, height: 0 });
    return place;
  }
}
