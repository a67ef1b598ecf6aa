import { createOutline } from '../../shapes/create/createShape.ts';
import { CreateGeometry } from '../../shapes/geometry/presets.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { DiagramText, least, precision } from './fillText.ts';
import type { PresNode } from './PresNode.ts';
import type { TextHeights } from './SmartArtAlgorithm.ts';

/** A line in millimetres for each point of its letters, with some room around it. */
const lineHeight = 0.6;
const mostSteps = 4;
const nearHeight = 0.1;
/** More widths than that are hardly tried for one text. */
const mostWidths = 16;

const bodiesOf = ({ contentNodes }: PresNode): (CTextBody | null)[] =>
  contentNodes.map(({ point }) => point?.t ?? null);

type Rooms = readonly (readonly [node: PresNode, width: number])[];

interface Try {
  /** The height that the text needs. */
  readonly height: number;
  /** How much room its longest word has: from 1 on, it stays whole. */
  readonly room: number;
}

/** A text in a box of some width that is as high as it needs. */
class MeasuredText {
  private readonly text: DiagramText;
  private readonly bodies: readonly (CTextBody | null)[];
  private readonly heights = new Map<number, number>();
  private readonly tries = new Map<number, Try>();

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

  /** The largest size that the layout gives its letters. */
  get most(): number {
    return this.text.most;
  }

  /** Who writes gives an item another text. */
  isOf(node: PresNode, width: number): boolean {
    const bodies = bodiesOf(node);
    return width === this.width && bodies.every((body, index) => body === this.bodies[index]);
  }

  /** Lays the text out in a box of a height. */
  private tryHeight(size: number, height: number): Try {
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
      room: (r - l) / Math.max(content.RecalculateMinMaxContentWidth().Min, precision),
    };
  }

  private firstTry(size: number): Try {
    const known = this.tries.get(size) ?? this.tryHeight(size, size * lineHeight);
    this.tries.set(size, known);
    return known;
  }

  /** How high the shape is that the text fills, with letters of a size. */
  heightWith(size: number): number {
    let height = this.heights.get(size);
    if (height !== undefined) return height;
    let last = size * lineHeight;
    height = this.firstTry(size).height;
    // What an outline leaves free around its text depends on how high it is.
    for (let i = 1; i < mostSteps && Math.abs(height - last) > nearHeight; i++) {
      last = height;
      height = this.tryHeight(size, height).height;
    }
    this.heights.set(size, height);
    return height;
  }

  /** The largest size up to a given one with which each word has room in its line. */
  sizeOfWords(most: number): number {
    const isWhole = (size: number): boolean => this.firstTry(size).room >= 1;
    const first = Math.ceil(most);
    if (isWhole(first)) return most;
    // Words are nearly as wide as their letters are large.
    let size = Math.max(Math.floor(first * this.firstTry(first).room), least);
    while (size > least && !isWhole(size)) size--;
    while (size + 1 < first && isWhole(size + 1)) size++;
    return Math.min(most, size);
  }
}

/** Measures the texts of nodes before these have their places. What nobody has changed since is known the next time. */
export class MeasuredTexts implements TextHeights {
  step = Number.POSITIVE_INFINITY;
  /** What the texts needed for which the shapes were made that are seen. */
  shown: string | null = null;
  /** Of each text, what is known of the widths that were tried last. */
  private texts: MeasuredText[][] = [];
  private fixed: MeasuredText[][] = [];
  private readonly marks = new WeakMap<CTextBody, number>();
  private lastMark = 0;

  constructor(private readonly adopt: (shape: CShape) => void) {}

  /** Letters may have another width by now. */
  forget(): void {
    this.texts = [];
    this.fixed = [];
    this.shown = null;
  }

  measure(rooms: Rooms, fontSize: number): number[] {
    const texts = this.textsOf(rooms, this.texts);
    // One long word keeps the letters of all small that share its size.
    const sizes = new Map<object, number>();
    for (const text of texts)
      sizes.set(text.group, text.sizeOfWords(sizes.get(text.group) ?? Math.min(fontSize, text.most)));
    return texts.map((text) => text.heightWith(sizes.get(text.group)!));
  }

  hasRoom(nodes: readonly PresNode[], fontSize: number): boolean {
    const rooms = nodes.map((node) => [node, node.frame.width] as const);
    // Letters are shown in whole sizes.
    const size = Math.floor(fontSize);
    return this.textsOf(rooms, this.fixed).every(
      (text, index) =>
        text.sizeOfWords(size) === size && text.heightWith(size) <= nodes[index]!.frame.height + precision,
    );
  }

  markOf(nodes: readonly PresNode[]): string {
    const marks = nodes.flatMap(bodiesOf).map((body) => {
      if (!body) return 0;
      const mark = this.marks.get(body) ?? ++this.lastMark;
      this.marks.set(body, mark);
      return mark;
    });
    return marks.join();
  }

  private textsOf(rooms: Rooms, known: MeasuredText[][]): MeasuredText[] {
    return rooms.map(([node, width], index) => {
      const texts = (known[index] ??= []);
      const text = texts.find((one) => one.isOf(node, width)) ?? this.textOf(node, width);
      known[index] = [text, ...texts.filter((one) => one !== text)].slice(0, mostWidths);
      return text;
    });
  }

  private textOf(node: PresNode, width: number): MeasuredText {
    const shape = createOutline(CreateGeometry(node.shape?.type ?? 'rect'), '', { x: 0, y: 0, width, height: width });
    this.adopt(shape);
    return new MeasuredText(node, width, shape);
  }
}
