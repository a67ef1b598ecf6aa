import { createOutline } from '../../shapes/create/createShape.ts';
import { CreateGeometry } from '../../shapes/geometry/presets.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { DiagramText, largest, largestBetween, least } from './fillText.ts';
import type { PresNode } from './PresNode.ts';
import type { TextHeights } from './SmartArtAlgorithm.ts';

/** A line in millimetres for each point of its letters, with some room around it. */
const lineHeight = 0.6;
const mostSteps = 4;
const nearHeight = 0.1;

const bodiesOf = ({ contentNodes }: PresNode): (CTextBody | null)[] =>
  contentNodes.map(({ point }) => point?.t ?? null);

/** A text in a box of some width that is as high as it needs. */
class MeasuredText {
  private readonly text: DiagramText;
  private readonly bodies: readonly (CTextBody | null)[];
  private readonly heights = new Map<number, number>();
  private readonly whole = new Map<number, boolean>();

  constructor(
    node: PresNode,
    readonly width: number,
    private readonly shape: CShape,
  ) {
    this.text = new DiagramText(shape, node, node.contentNodes, null);
    this.bodies = bodiesOf(node);
  }

  get group(): object {
    return this.text.group;
  }

  /** Who writes gives an item another text. */
  isOf(node: PresNode, width: number): boolean {
    const bodies = bodiesOf(node);
    return width === this.width && bodies.every((body, index) => body === this.bodies[index]);
  }

  /** Lays the text out in a box of a height; gives the height that it needs, and whether all words are whole. */
  private tryHeight(size: number, height: number): { height: number; isWhole: boolean } {
    const { shape } = this;
    shape.spPr!.xfrm!.setExtY(height);
    shape.recalcTransform();
    shape.recalculateLook();
    this.text.setSize(size);
    const { l, t, r, b } = shape.getTextRectBoundsWithInsets();
    shape.layText(r - l);
    const { content } = shape.txBody!;
    return {
      height: content.GetSummaryHeight() + height - (b - t),
      isWhole: content.RecalculateMinMaxContentWidth().Min <= r - l,
    };
  }

  /** How high the shape is that the text fills, with letters of a size. */
  heightWith(size: number): number {
    let height = this.heights.get(size);
    if (height !== undefined) return height;
    height = size * lineHeight;
    // What an outline leaves free around its text depends on how high it is.
    for (let i = 0, last = 0; i < mostSteps && Math.abs(height - last) > nearHeight; i++) {
      last = height;
      height = this.tryHeight(size, height).height;
    }
    this.heights.set(size, height);
    return height;
  }

  private isWhole(size: number): boolean {
    const isWhole = this.whole.get(size) ?? this.tryHeight(size, size * lineHeight).isWhole;
    this.whole.set(size, isWhole);
    return isWhole;
  }
  /** The largest size up to a given one with which each word has room in its line. */
  sizeOfWords(most: number): number {
    if (this.isWhole(Math.ceil(most))) return most;
    return Math.min(
      most,
      largestBetween(least, largest, (size) => this.isWhole(size)),
    );
  }
}

/** Measures the texts of nodes before these have their places. What nobody has changed since is known the next time. */
export class MeasuredTexts implements TextHeights {
  step = Number.POSITIVE_INFINITY;
  /** What the texts needed for which the shapes were made that are seen. */
  shown: string | null = null;
  private texts: readonly MeasuredText[] = [];

  constructor(private readonly adopt: (shape: CShape) => void) {}

  /** Letters may have another width by now. */
  forget(): void {
    this.texts = [];
    this.shown = null;
  }

  measure(rooms: readonly (readonly [node: PresNode, width: number])[], fontSize: number): number[] {
    this.texts = rooms.map(([node, width], index) => {
      const known = this.texts[index];
      return known?.isOf(node, width) ? known : this.textOf(node, width);
    });
    // One long word keeps the letters of all small that share its size.
    const sizes = new Map<object, number>();
    for (const text of this.texts) sizes.set(text.group, text.sizeOfWords(sizes.get(text.group) ?? fontSize));
    return this.texts.map((text) => text.heightWith(sizes.get(text.group)!));
  }

  private textOf(node: PresNode, width: number): MeasuredText {
    const shape = createOutline(CreateGeometry(node.shape?.type ?? 'rect'), '', { x: 0, y: 0, width, height: width });
    this.adopt(shape);
    return new MeasuredText(node, width, shape);
  }
}
