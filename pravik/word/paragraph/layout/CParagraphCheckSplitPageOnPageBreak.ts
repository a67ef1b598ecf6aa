import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';

/** Looks for a page break among the elements of a paragraph, to learn from what stands behind it whether it divides it. */
export class CParagraphCheckSplitPageOnPageBreak {
  private isFound = false;

  constructor(
    private readonly pageBreak: CRunElementBase,
    private readonly isSplittingMark: boolean,
  ) {}

  /** The break has not been met yet. */
  IsFindPageBreak(): boolean {
    return !this.isFound;
  }

  CheckPageBreakItem(element: CRunElementBase): void {
    if (element === this.pageBreak) this.isFound = true;
  }

  /** The paragraph mark goes to the new page, however little stands before it. */
  IsSplitPageBreakAndParaMark(): boolean {
    return this.isSplittingMark;
  }
}
