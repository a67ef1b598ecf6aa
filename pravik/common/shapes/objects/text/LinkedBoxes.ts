import type { CDocumentContent } from '../../../../word/content/CDocumentContent.ts';
import type { ContentFrame } from '../../../../word/document/documentServices.ts';
import { getParaDrawing, isInDocument } from '../../../format/shape/getParaDrawing.ts';
import type { CShape } from '../CShape.ts';
import { toFrame } from '../objectBounds.ts';
import { endlessHeight, type TextMetrics } from './shapeTextLayout.ts';

/**
 * The boxes that one text of a document runs through. The first has the text, whose pages are the rooms of the boxes: the
 * last of them holds all that is left. All pages lie in the space of the first box, each where its own box stands, so that a
 * cursor and a selection need to know no more than the page that they are on.
 */
export class LinkedBoxes {
  private readonly places = new Map<CShape, number>();
  /** The boxes that the text was laid out for. */
  private boxes: readonly CShape[] = [];
  private rooms: readonly number[] = [];

  constructor(
    /** The number of the text in the file. */
    private readonly id: number,
  ) {}

  add(box: CShape, place: number): void {
    box.linked = this;
    this.places.set(box, place);
  }

  /** Those that are in the document now. */
  private find(): CShape[] {
    const boxes = [...this.places.keys()].filter(isInDocument);
    return boxes.sort((one, other) => this.places.get(one)! - this.places.get(other)!);
  }

  /** What a file says of a box; nothing where it is the only one left. */
  placeOf(box: CShape): { id: number; seq: number } | null {
    const boxes = this.find();
    const seq = boxes.indexOf(box);
    return seq >= 0 && boxes.length > 1 && boxes[0]!.textBoxContent ? { id: this.id, seq } : null;
  }

  /** A box goes for good. The next one takes the text that it has; the others show what it showed. */
  leave(box: CShape): void {
    const others = this.find().filter((one) => one !== box);
    const text = box.textBoxContent;
    if (text && others[0] && !others[0].textBoxContent)
      others[0].setTextBoxContent(text.Copy(others[0], { CopyReviewPr: true }));
    for (const other of others) other.addToRecalculate();
  }

  get text(): CDocumentContent | null {
    return this.boxes[0]?.textBoxContent ?? null;
  }

  /** The page of the text that a box shows. */
  pageOf(box: CShape): number {
    return this.boxes.indexOf(box);
  }

  /** The box that shows a page; what has no box of its own stands in the last one. */
  boxOf(page: number): CShape | undefined {
    return this.boxes[Math.min(page, this.boxes.length - 1)];
  }

  /** Whether the text goes on behind a box. */
  goesOnBehind(box: CShape): boolean {
    const page = this.pageOf(box);
    return page >= 0 && page < this.boxes.length - 1;
  }

  /** Boxes come, go and change their sizes: the text is laid out anew then. */
  follow(): void {
    const boxes = this.find();
    const rooms = boxes.flatMap((box) => {
      box.recalculateLook();
      const { w, h } = box.getTextRoom(box.getBodyPr());
      return [w, h];
    });
    const isSame =
      boxes.length === this.boxes.length &&
      boxes.every((box, page) => box === this.boxes[page]) &&
      rooms.every((length, index) => length === this.rooms[index]);
    if (isSame) return;
    this.boxes = boxes;
    this.rooms = rooms;
    boxes[0]?.recalcText();
  }

  /** Where a page lies, in the space of the text. */
  frameOf(page: number): ContentFrame {
    const box = this.boxOf(page)!;
    const inverse = this.boxes[0]!.invertTransformText;
    const { tx, ty } = box.transformText;
    const [X, Y] = inverse && page > 0 ? toFrame(inverse, tx, ty) : [0, 0];
    const { w, h } = box.getTextRoom(box.getBodyPr());
    return { X, Y, XLimit: X + w, YLimit: Y + (this.goesOnBehind(box) ? h : endlessHeight) };
  }

  /** The text was laid out: what the other boxes show of it is new. */
  show(): void {
    for (const box of this.boxes.slice(1)) {
      box.recalcInfo.recalculateTransformText = true;
      box.getDrawingDocument()?.OnRepaintPage?.(getParaDrawing(box)?.PageNum ?? 0);
    }
  }

  /** A box has come to another place: its page goes with it. */
  place(): void {
    const { text } = this;
    for (let page = 1; text && page < text.Pages.length; page++) {
      const { X, Y } = this.frameOf(page);
      const record = text.Pages[page]!;
      if (X !== record.X || Y !== record.Y) text.Shift(page, X - record.X, Y - record.Y);
    }
  }

  /** How the text stands in a box that shows a later page; null for the one that has it. */
  measure(box: CShape): TextMetrics | null {
    const page = this.pageOf(box);
    if (page <= 0) return null;
    this.boxes[0]!.recalculateText();
    const { w, h } = box.getTextRoom(box.getBodyPr());
    return { w, contentH: this.heightOf(page), textRectW: w, textRectH: h, correctW: 0, correctH: 0 };
  }

  heightOf(page: number): number {
    const { Top = 0, Bottom = 0 } = this.text?.Pages[page]?.Bounds ?? {};
    return Bottom - Top;
  }
}
