import { BidiFlow } from '../../../common/text/BidiFlow.ts';
import { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { CRunElementBase } from '../../run/elements/CRunElementBase.ts';
import type { Paragraph } from '../Paragraph.ts';

/** The shortest piece that is shown: an empty line that is selected has a width too. */
const shortest = 1.5;

interface Piece {
  element: CRunElementBase;
  isSelected: boolean;
}

/** Gathers the selected stretches of a range as they stand on the line: where directions mix, there are several. */
export class ParagraphSelectionState {
  readonly paragraph: Paragraph;
  private stretches: { X: number; W: number }[] = [];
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
    this.bidiFlow.begin(isRtl);
    this.complexFields.resetRange(paragraph, line, range);
  }

  handleRunElement(element: CRunElementBase, isSelected: boolean): void {
    if (!this.complexFields.checkRunElement(element) || (element.IsDrawing() && !element.IsInline())) return;
    this.bidiFlow.add({ element, isSelected }, element.getBidiType());
  }

  handleBidiFlow({ element, isSelected }: Piece): void {
    const width = element.IsParaEnd() ? Math.max(shortest, element.GetWidth()) : element.GetWidthVisible();
    if (isSelected) {
      if (this.isOpen) this.stretches.at(-1)!.W += width;
      else this.stretches.push({ X: this.x, W: width });
    }
    this.isOpen = isSelected;
    this.x += width;
  }

  endRange(): { X: number; W: number }[] {
    this.bidiFlow.end();
    return this.stretches.filter(({ W }) => W > 0);
  }
}
