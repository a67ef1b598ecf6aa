import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import type { CXfrm } from '../../format/shape/CXfrm.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import type { ParaTextPr } from '../../formatting/text/ParaTextPr.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import { type DiagramText, hasLetters } from './fillText.ts';

type Letters = ParaRun | ParaTextPr;
type Sizes = Pick<CTextPr, 'FontSize' | 'FontSizeCS'>;
type Frame = Pick<CXfrm, 'offX' | 'offY' | 'extX' | 'extY' | 'rot'>;
const noSize: Sizes = { FontSize: undefined, FontSizeCS: undefined };

const lookOf = (letters: Letters): CTextPr => ('Pr' in letters ? letters.Pr : letters.Value);
const paragraphsIn = ({ txBody }: CShape): readonly Paragraph[] => (txBody?.content.Content ?? []) as Paragraph[];

function lettersOf(paragraph: Paragraph): Letters[] {
  const letters: Letters[] = [paragraph.TextPr];
  paragraph.CheckRunContent((run: ParaRun) => !letters.push(run));
  return letters;
}
const lettersIn = (shape: CShape): Letters[] => paragraphsIn(shape).flatMap(lettersOf);

export function takeFrame(to: CXfrm, { offX, offY, extX, extY, rot }: Frame): void {
  to.setOffX(offX);
  to.setOffY(offY);
  to.setExtX(extX);
  to.setExtY(extY);
  to.setRot(rot);
}

/**
 * How a file shows its diagram: that comes back once all that was written is taken back. Other programs give the sizes of
 * their layout to the letters themselves, as people do: those with which letters came are the layout's, until one that is
 * made here gives them others.
 */
export class OpenedLook {
  /** The sizes with which letters came. */
  private readonly sizes = new Map<Letters, Sizes>();
  /** Those of each paragraph. */
  private readonly usual = new Map<Paragraph, ReadonlySet<number | undefined>>();
  /** The size of the largest letters of each shape; where its levels give some theirs, of these. */
  private readonly largest = new Map<CShape, number>();
  /** Letters to which people had given their sizes, and the paragraphs where all are such. */
  private readonly given = new Set<Letters | Paragraph>();
  /** Letters and shapes whose sizes are made here by now. */
  private readonly freed = new Set<Letters | CShape>();
  private readonly shapes: readonly (() => void)[];
  private isLost = false;

  constructor(readonly members: readonly CGraphicObjectBase[]) {
    const shapes = members as readonly CShape[];
    for (const shape of shapes) this.noteSizes(shape);
    this.shapes = shapes.map((shape) => {
      const { txXfrm, txBody } = shape;
      const { offX, offY, extX, extY, rot } = shape.spPr?.xfrm ?? {};
      const frame = { offX, offY, extX, extY, rot } as Frame;
      const { bodyPr, lstStyle } = txBody ?? {};
      return () => {
        if (shape.spPr?.xfrm) takeFrame(shape.spPr.xfrm, frame);
        if (shape.txXfrm !== txXfrm) shape.setTxXfrm(txXfrm);
        txBody?.setBodyPr(bodyPr ?? null);
        txBody?.setLstStyle(lstStyle ?? null);
        shape.recalcText();
        shape.addToRecalculate();
      };
    });
  }

  private noteSizes(shape: CShape): void {
    const [own, ofLevels] = [[0], [0]];
    let isOfLevels = false;
    for (const paragraph of paragraphsIn(shape)) {
      const sizes = new Set<number | undefined>();
      for (const letters of lettersOf(paragraph)) {
        const { FontSize } = this.noteSize(letters);
        sizes.add(FontSize);
        if (letters === paragraph.TextPr) continue;
        own.push(FontSize ?? 0);
        isOfLevels ||= !FontSize && hasLetters(letters as ParaRun);
      }
      this.usual.set(paragraph, sizes);
      // Layouts that were made here give the size to the levels.
      const level = shape.txBody!.lstStyle?.levels[paragraph.Pr.Lvl ?? 0];
      ofLevels.push(level?.DefaultRunPr?.FontSize ?? 0);
    }
    const [most, ofLayout] = [Math.max(...own), Math.max(...ofLevels)];
    this.largest.set(shape, (isOfLevels && ofLayout) || most || ofLayout);
  }
  private noteSize(letters: Letters): Sizes {
    const { FontSize, FontSizeCS } = lookOf(letters);
    const sizes = { FontSize, FontSizeCS };
    this.sizes.set(letters, sizes);
    return sizes;
  }

  sizeOf(shape: CShape): number {
    return this.largest.get(shape) ?? 0;
  }

  /** People gave these their sizes before the file was saved. */
  keepSizes(paragraphs: readonly Paragraph[]): void {
    for (const paragraph of paragraphs) {
      this.given.add(paragraph);
      for (const letters of lettersOf(paragraph)) this.given.add(letters);
    }
  }

  /** New letters were parted from others beside them, and have their size. */
  noteNew(shape: CShape): void {
    if (this.freed.has(shape)) return;
    let last: Paragraph | undefined;
    for (const paragraph of paragraphsIn(shape)) {
      if (last && !this.usual.has(paragraph)) {
        this.usual.set(paragraph, this.usual.get(last)!);
        if (this.given.has(last)) this.given.add(paragraph);
      }
      const usual = this.usual.get(paragraph);
      if (!usual) continue;
      last = paragraph;
      for (const letters of lettersOf(paragraph)) {
        if (this.sizes.has(letters) || !usual.has(lookOf(letters).FontSize)) continue;
        this.noteSize(letters);
        if (this.given.has(paragraph)) this.given.add(letters);
      }
    }
  }

  /** Whether people have given letters the size that they have. */
  hasOwnSize(letters: Letters): boolean {
    const { FontSize } = lookOf(letters);
    if (FontSize === undefined) return false;
    return this.given.has(letters) || this.freed.has(letters) || this.sizes.get(letters)?.FontSize !== FontSize;
  }

  /** From now on, the letters have the sizes that their shape gives them. */
  freeSizes(shape: CShape): void {
    this.freed.add(shape);
    for (const letters of lettersIn(shape)) {
      const look = lookOf(letters);
      if (look.FontSize === undefined || this.hasOwnSize(letters)) continue;
      Object.assign(look, noSize);
      this.freed.add(letters);
    }
  }

  private isAsOpened(letters: Letters): boolean {
    const { FontSize } = lookOf(letters);
    const came = this.sizes.get(letters);
    return came !== undefined && (FontSize === came.FontSize || (FontSize === undefined && this.freed.has(letters)));
  }

  /** Whether the texts are as they were, so that the diagram has its look again. */
  comesBack(texts: readonly DiagramText[]): boolean {
    const wasLost = this.isLost;
    const isSame = (text: DiagramText): boolean =>
      text.isAsOpened && lettersIn(text.shape).every((letters) => this.isAsOpened(letters));
    this.isLost = !texts.every(isSame);
    if (this.isLost || !wasLost) return !this.isLost;
    for (const { shape } of texts) {
      if (!this.freed.delete(shape)) continue;
      for (const letters of lettersIn(shape)) {
        const look = lookOf(letters);
        if (look.FontSize !== undefined || !this.freed.delete(letters)) continue;
        Object.assign(look, this.sizes.get(letters));
      }
    }
    for (const giveBack of this.shapes) giveBack();
    for (const text of texts) text.reopen();
    return true;
  }
}
