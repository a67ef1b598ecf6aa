import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { BidiFlow } from '../../../common/text/BidiFlow.ts';
import { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { Paragraph } from '../Paragraph.ts';

/** The shortest piece that is shown: an empty line that is selected has a width too. */
const shortest = 1.5;

export interface SelectedStretch {
  X: number;
  W: number;
  /** Set where the stretch is not as high as its line. */
  Y?: number;
  H?: number;
}

interface Piece {
  element: CRunElementBase;
  isSelected: boolean;
}

/** Gathers the selected stretches of a range as they stand on the line: where directions mix, there are several. */
export class ParagraphSelectionState {
  readonly paragraph: Paragraph;
  private stretches: SelectedStretch[] = [];
  /** The height of the argument of an equation that the state is in; elsewhere that of the line counts. */
  private band: { Y: number; H: number } | undefined = undefined;
  private readonly around: { x: number; isOpen: boolean; band: { Y: number; H: number } | undefined }[] = [];
  private x = 0;
  private isOpen = false;
  private readonly bidiFlow = new BidiFlow<Piece>(this);
  private readonly complexFields = new ParagraphComplexFieldStack();

  constructor(paragraph: Paragraph) {
    this.paragraph = paragraph;
  }

  beginRange(line: number, range: number): void {
    const { paragraph } = this;
    const { Numbering } = paragraph;
    const isRtl = paragraph.isRtlDirection();
    this.stretches = [];
    this.isOpen = false;
    this.x = paragraph.Lines[line]!.Ranges[range]!.XVisible;
    if (!isRtl && Numbering.checkRange(range, line)) this.x += Numbering.WidthVisible;
    paragraph.beginBidiFlow(this.bidiFlow, line, range);
    this.complexFields.resetRange(paragraph, line, range);
  }

  handleRunElement(element: CRunElementBase, isSelected: boolean): void {
    if (!this.complexFields.checkRunElement(element) || (element.IsDrawing() && !element.IsInline())) return;
    this.bidiFlow.add({ element, isSelected }, element.getBidiType(), element.GetCodePoint());
  }

  handleBidiFlow({ element, isSelected }: Piece): void {
    const width = element.GetWidthVisible();
    if (!element.IsParaEnd()) {
      this.take(width, isSelected);
      return;
    }
    const shown = Math.max(shortest, element.GetWidth());
    // Right to left, the text begins where the mark ends.
    if (this.paragraph.isRtlDirection()) this.x += width - shown;
    this.take(shown, isSelected);
  }

  private take(width: number, isSelected: boolean): void {
    if (isSelected) {
      if (this.isOpen) this.stretches.at(-1)!.W += width;
      else this.stretches.push({ X: this.x, W: width, ...this.band });
    }
    this.isOpen = isSelected;
    this.x += width;
  }

  // Equations

  handleParaMath(show: () => void): void {
    this.bidiFlow.addWhole(show);
  }

  /** An element of an equation is selected whole or not at all. */
  handleMathElement(width: number, isSelected: boolean): void {
    this.bidiFlow.end();
    this.bidiFlow.begin(false);
    this.take(width, isSelected);
  }

  enterArgument({ X, Y, H }: { X: number; Y: number; H: number }): void {
    this.bidiFlow.end();
    this.bidiFlow.begin(false);
    this.around.push({ x: this.x, isOpen: this.isOpen, band: this.band });
    Object.assign(this, { x: X, isOpen: false, band: { Y, H } });
  }

  leaveArgument(): void {
    this.bidiFlow.end();
    this.bidiFlow.begin(false);
    Object.assign(this, this.around.pop());
    this.isOpen = false;
  }

  endRange(): SelectedStretch[] {
    this.bidiFlow.end();
    return this.stretches.filter(({ W }) => W > 0);
  }
}
