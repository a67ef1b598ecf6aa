import { para_InlineLevelSdt, para_Math } from '../../../common/base/codes/paraItems.ts';
import type { CParagraphContentBase } from '../items/CParagraphContentBase.ts';
import type { EquationItem } from './equationItems.ts';
import { type CaretPiece, ParagraphPositionCalculator } from './ParagraphPositionCalculator.ts';

interface Span {
  from: number;
  to: number;
}

/** Finds where the controls, equations and drawings of a range stand, where its text does not simply go from left to right. */
export class ControlSpans extends ParagraphPositionCalculator {
  readonly spans = new Map<object, Span>();

  override handleBidiFlow(piece: CaretPiece, direction: number): void {
    const from = this.x;
    super.handleBidiFlow(piece, direction);
    if (piece.element.IsDrawing()) this.spans.set(piece.element, { from, to: this.x });
    this.cover(piece.run.GetParent() as CParagraphContentBase | null, from);
  }

  override handleParaMath(equation: EquationItem): void {
    this.bidi.addWhole(() => {
      const from = this.x;
      this.x += equation.Root.GetWidth(this.line, this.range);
      this.cover(equation, from);
    });
  }

  /** An item, and what holds it, reaches from a place to the present one. */
  private cover(first: CParagraphContentBase | null, from: number): void {
    for (let item = first; item; item = parentOf(item)) {
      if (item.Type !== para_InlineLevelSdt && item.Type !== para_Math) continue;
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
