import { para_InlineLevelSdt } from '../../../common/base/codes/paraItems.ts';
import type { CParagraphContentBase } from '../items/CParagraphContentBase.ts';
import { type CaretPiece, ParagraphPositionCalculator } from './ParagraphPositionCalculator.ts';

interface Span {
  from: number;
  to: number;
}

/** Finds where the controls of a range stand, where its text does not simply go from left to right. */
export class ControlSpans extends ParagraphPositionCalculator {
  readonly spans = new Map<CParagraphContentBase, Span>();

  override handleBidiFlow(piece: CaretPiece, direction: number): void {
    const from = this.x;
    super.handleBidiFlow(piece, direction);
    for (let item = piece.run.GetParent() as CParagraphContentBase | null; item; item = parentOf(item)) {
      if (item.Type !== para_InlineLevelSdt) continue;
      const span = this.spans.get(item);
      if (span) Object.assign(span, { from: Math.min(span.from, from), to: Math.max(span.to, this.x) });
      else this.spans.set(item, { from, to: this.x });
    }
  }

  /** False where the places of the layout hold. */
  finish(): boolean {
    this.bidi.end();
    return this.bidi.isReordered;
  }
}

const parentOf = (item: CParagraphContentBase): CParagraphContentBase | null => {
  const parent: object | null = item.GetParent();
  return parent && 'GetPosInParent' in parent ? (parent as CParagraphContentBase) : null;
};
