import { AlgorithmType, ConstraintType as T } from '../../base/codes/binary/diagramBinary.ts';
import { BaseAlgorithm, shrunk } from './BaseAlgorithm.ts';
import type { PresNode } from './PresNode.ts';
import type { Bounds } from './ShadowShape.ts';

interface Line {
  readonly nodes: PresNode[];
  /** How long it is, and how thick. */
  length: number;
  depth: number;
}

const isSpace = (node: PresNode): boolean =>
  (node.algorithm?.type === AlgorithmType.sp && !node.shape?.isDrawn) || node.algorithm?.type === AlgorithmType.conn;

/** Children follow each other in lines, which break where all can be as large as possible. */
export class SnakeAlgorithm extends BaseAlgorithm {
  /** Whether the children had too little room, so that all were made smaller. */
  isScaled = false;

  private get isColumn(): boolean {
    return this.param('flowDir', 'row') === 'col';
  }
  private get isFromRight(): boolean {
    return this.param('grDir', 'tL').endsWith('R');
  }
  private get isFromBottom(): boolean {
    return this.param('grDir', 'tL').startsWith('b');
  }

  /** The children in lines of a number of items. What leads to the next item is left out where a line ends. */
  private linesOf(perLine: number): Line[] {
    const { isColumn } = this;
    const lines: Line[] = [];
    let items = perLine;
    let waiting: PresNode[] = [];
    const sizeOf = (node: PresNode): [along: number, across: number] => {
      const { l, t, r, b }: Bounds = node.frame.getBounds();
      return isColumn ? [b - t, r - l] : [r - l, b - t];
    };
    for (const node of this.node.children) {
      if (isSpace(node)) {
        waiting.push(node);
        continue;
      }
      let line = lines.at(-1);
      if (items === perLine || !line) {
        line = { nodes: [], length: 0, depth: 0 };
        lines.push(line);
        items = 0;
        waiting = [];
      }
      for (const one of [...waiting, node]) {
        const [along, across] = sizeOf(one);
        line.nodes.push(one);
        line.length += along;
        if (one === node) line.depth = Math.max(line.depth, across);
      }
      waiting = [];
      items++;
    }
    return lines;
  }

  private extent(lines: readonly Line[]): { along: number; across: number } {
    const gap = this.node.getConstr(T.sp) ?? 0;
    return {
      along: Math.max(0, ...lines.map(({ length }) => length)),
      across: lines.reduce((sum, { depth }) => sum + depth, gap * (lines.length - 1)),
    };
  }

  protected override place(): void {
    const { isColumn } = this;
    const { width, height } = this.room;
    const [along, across] = isColumn ? [height, width] : [width, height];
    const count = this.node.children.filter((child) => !isSpace(child)).length;
    if (!count) return;
    const fixed = this.param('bkpt', 'endCnv') === 'fixed' ? this.paramNumber('bkPtFixedVal', count) : 0;
    let best = this.linesOf(fixed || count);
    let scale = 0;
    // Lines are as long as there is room, or all alike.
    const most = this.param('bkpt', 'endCnv') === 'endCnv' ? 1 : Number.POSITIVE_INFINITY;
    for (let perLine = fixed || 1; perLine <= (fixed || count); perLine++) {
      const lines = this.linesOf(perLine);
      const taken = this.extent(lines);
      const next = Math.min(along / taken.along, across / taken.across, most);
      if (next < most && next <= scale + 1e-6) continue;
      scale = next;
      best = lines;
    }
    this.layLines(best);
    this.hideRest(best);
    this.isScaled = scale < shrunk;
    if (scale < 1) this.node.scaleContent(scale, scale);
    this.align('ctr', 'mid');
  }

  /** Lines go all the same way, or there and back. */
  private layLines(lines: readonly Line[]): void {
    const { isColumn, isFromRight, isFromBottom } = this;
    const gap = this.node.getConstr(T.sp) ?? 0;
    const isBackAndForth = this.param('contDir', 'sameDir') === 'revDir';
    const isCentred = this.param('off', 'off') === 'ctr';
    const { along: longest, across } = this.extent(lines);
    let down = 0;
    for (const [index, { nodes, length, depth }] of lines.entries()) {
      const isTurned = (isColumn ? isFromBottom : isFromRight) !== (isBackAndForth && index % 2 === 1);
      let at = isCentred ? (longest - length) / 2 : 0;
      for (const node of nodes) {
        const { l, t, r, b } = node.frame.getBounds();
        const [w, h] = [r - l, b - t];
        const size = isColumn ? h : w;
        const start = isTurned ? longest - at - size : at;
        const middle = down + (depth - (isColumn ? w : h)) / 2;
        const side = (isColumn ? isFromRight : isFromBottom) ? across - middle - (isColumn ? w : h) : middle;
        node.moveTo((isColumn ? side : start) - l, (isColumn ? start : side) - t);
        at += size;
      }
      down += depth + gap;
    }
  }

  /** What stands between two lines isn't seen, but for connectors: these lead from one line to the next. */
  private hideRest(lines: readonly Line[]): void {
    const shown = new Set(lines.flatMap(({ nodes }) => nodes));
    for (const child of this.node.children)
      if (!shown.has(child) && !child.algorithm?.connect)
        for (const { frame } of child.descendants(true)) Object.assign(frame, { width: 0, height: 0 });
  }
}
