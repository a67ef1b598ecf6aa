import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../../word/run/ParaRun.ts';
import type { CXfrm } from '../../format/shape/CXfrm.ts';
import type { CTextPr } from '../../formatting/text/CTextPr.ts';
import type { ParaTextPr } from '../../formatting/text/ParaTextPr.ts';
import type { CShape } from '../../shapes/objects/CShape.ts';
import type { DiagramText } from './fillText.ts';

type Letters = ParaRun | ParaTextPr;
type Sizes = Pick<CTextPr, 'FontSize' | 'FontSizeCS'>;
const lookOf = (letters: Letters): CTextPr => ('Pr' in letters ? letters.Pr : letters.Value);

function* lettersIn({ txBody }: CShape): Generator<Letters> {
  for (const paragraph of (txBody?.content.Content ?? []) as Paragraph[]) {
    const runs: ParaRun[] = [];
    paragraph.CheckRunContent((run: ParaRun) => !runs.push(run));
    yield* runs;
    yield paragraph.TextPr;
  }
}

export function takeFrame(to: CXfrm, from: CXfrm): void {
  for (const side of ['OffX', 'OffY', 'ExtX', 'ExtY', 'Rot'] as const)
    to[`set${side}`](from[`${side[0]!.toLowerCase()}${side.slice(1)}` as 'offX']);
}

/** How a file shows its diagram: that comes back once all that was written is taken back. */
export class OpenedLook {
  private readonly sizes = new Map<Letters, Sizes>();
  private readonly shapes: readonly (() => void)[];
  private isLost = false;

  constructor(
    shapes: readonly CShape[],
    private readonly texts: readonly DiagramText[],
  ) {
    for (const shape of shapes)
      for (const letters of lettersIn(shape)) {
        const { FontSize, FontSizeCS } = lookOf(letters);
        this.sizes.set(letters, { FontSize, FontSizeCS });
      }
    this.shapes = shapes.map((shape) => {
      const { txXfrm, txBody } = shape;
      const xfrm = shape.spPr?.xfrm?.createDuplicate();
      const { bodyPr, lstStyle } = txBody ?? {};
      return () => {
        if (xfrm) takeFrame(shape.spPr!.xfrm!, xfrm);
        if (shape.txXfrm !== txXfrm) shape.setTxXfrm(txXfrm);
        txBody?.setBodyPr(bodyPr ?? null);
        txBody?.setLstStyle(lstStyle ?? null);
        shape.recalcText();
        shape.addToRecalculate();
      };
    });
  }

  /** Letters that came later have no size from the file. */
  private isKnown({ shape }: DiagramText): boolean {
    return [...lettersIn(shape)].every((letters) => this.sizes.has(letters));
  }

  /** Whether the texts are as they were, so that the diagram has its look again. */
  comesBack(): boolean {
    const wasLost = this.isLost;
    this.isLost = !this.texts.every((text) => text.isAsOpened && !text.isResized && this.isKnown(text));
    if (this.isLost || !wasLost) return !this.isLost;
    for (const { shape } of this.texts)
      for (const letters of lettersIn(shape)) {
        const look = lookOf(letters);
        if (look.FontSize === undefined) Object.assign(look, this.sizes.get(letters));
      }
    for (const giveBack of this.shapes) giveBack();
    for (const text of this.texts) text.reopen();
    return true;
  }
}
