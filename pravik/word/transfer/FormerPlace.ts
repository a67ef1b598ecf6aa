import type { BlockElement } from '../document/documentServices.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { DocumentSections } from '../sections/DocumentSections.ts';
import type { SectPr } from '../sections/SectPr.ts';

type Neighbours = readonly [before: unknown, previousSection: SectPr | undefined, nextSection: SectPr];

const neighboursOf = (first: BlockElement, behind: BlockElement, sections: DocumentSections): Neighbours => [
  first.Prev,
  sections.GetSectPrByIndex(sections.GetIndexByElement(first) - 1),
  sections.GetSectPrByElement(behind),
];

/** Where text was taken, and how the section behind it began: without the text, that takes in what stood before it. */
export class FormerPlace {
  private readonly neighbours: Neighbours;
  private readonly start: number;
  private readonly type: number;

  constructor(
    first: BlockElement,
    private readonly behind: BlockElement,
    sections: DocumentSections,
  ) {
    this.neighbours = neighboursOf(first, behind, sections);
    const [, , next] = this.neighbours;
    this.start = next.GetPageNumStart();
    this.type = next.Type;
  }

  /** Whether text that ended sections comes back to where it is missing. */
  isAt(element: BlockElement, sections: DocumentSections): boolean {
    const now = neighboursOf(element, element, sections);
    return this.neighbours.every((one, index) => one === now[index]);
  }

  /** Whether an element follows what stood before the text. */
  isRightBefore({ Prev }: BlockElement): boolean {
    return Prev !== null && Prev === this.neighbours[0];
  }

  /** Whether an empty line is what was left of the text, between a table and what follows that. */
  isLeftLine(line: Paragraph): boolean {
    const { behind } = this;
    return this.isRightBefore(line) && line.Next === behind && !behind.IsParagraph() && line.IsEmpty();
  }

  letBeginAgain(next: SectPr): void {
    next.SetPageNumStart(this.start);
    next.Set_Type(this.type);
  }
}
