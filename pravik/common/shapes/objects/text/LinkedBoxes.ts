import type { CDocumentContent } from '../../../../word/content/CDocumentContent.ts';
import type { ContentFrame, PagePoint } from '../../../../word/document/documentServices.ts';
import { getParaDrawing, isInDocument } from '../../../format/shape/getParaDrawing.ts';
import { CMatrix, global_MatrixTransformer } from '../../../graphics/CMatrix.ts';
import type { CShape } from '../CShape.ts';
import { toFrame } from '../objectBounds.ts';
import { endlessHeight, type TextMetrics } from './shapeTextLayout.ts';

/**
 * The boxes that one text of a document runs through. The first has the text, whose pages are the rooms of the boxes: the
 * last of them holds all that is left. All pages lie in the space of the first box, each where its own box stands, so that a
 * cursor and a selection need to know no more than the page that they are on.
 */
export class LinkedBoxes {
  /** The copies that are being made of the boxes. */
  private copies: LinkedBoxes | null = null;
  private readonly places = new Map<CShape, number>();
  /** The boxes that the text was laid out for. */
  private boxes: readonly CShape[] = [];
  private rooms: readonly number[] = [];

  /** The number of the text in what is written next. */
  id: number;

  constructor(
    /** The one that it came with; none for a copy. */
    readonly givenId: number | null = null,
  ) {
    this.id = givenId ?? 1;
  }

  add(box: CShape, place: number): void {
    box.linked = this;
    this.places.set(box, place);
  }

  /** Copies that are made at once are linked as their boxes are. */
  copyLink(box: CShape, copy: CShape): void {
    const place = this.places.get(box)!;
    if (!this.copies || [...this.copies.places.values()].includes(place)) {
      this.copies = new LinkedBoxes();
      queueMicrotask(() => {
        this.copies = null;
      });
    }
    this.copies.add(copy, place);
    const [first] = this.copies.places.keys();
    copy.setBoxLink({ first: first!.Id, place });
  }

  /** Those that are in the document now; copies that are on their way to one are all there. */
  private find(): CShape[] {
    const all = [...this.places.keys()];
    const boxes = all.some(isInDocument) ? all.filter(isInDocument) : all;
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

  /** From a page of the text to that of the document: its box may be turned otherwise than the first. */
  transformOf(page: number): CMatrix {
    const { X = 0, Y = 0 } = (page > 0 && this.text?.Pages[page]) || {};
    const matrix = new CMatrix();
    matrix.Translate(-X, -Y);
    global_MatrixTransformer.MultiplyAppend(matrix, this.boxOf(page)!.transformText);
    return matrix;
  }

  /** The page whose box lies under a point of the document. */
  pageAt([x, y, absolutePage]: PagePoint): number {
    const isMeant = (box: CShape): boolean =>
      getParaDrawing(box)?.PageNum === absolutePage && box.hitInTextRectWord(x, y);
    return Math.max(0, this.boxes.findIndex(isMeant));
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
