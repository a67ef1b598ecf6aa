import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { RevisionSearch } from './reviewServices.ts';

/** Goes through the document from one element to the next that has tracked changes. */
export class RevisionsSearch implements RevisionSearch {
  private found: BlockElement | null = null;
  private isPassed: boolean;
  /** The contents that lead to the element in which the search starts, with the places in them. */
  private readonly way: ReadonlyMap<object, number>;

  constructor(
    private readonly hasChanges: (element: BlockElement) => boolean,
    private readonly direction: number,
    private readonly current: BlockElement | null,
  ) {
    this.isPassed = current === null;
    const steps = current?.GetDocumentPositionFromObject() ?? [];
    this.way = new Map(steps.map(({ Class, Position }) => [Class, Position]));
  }

  GetDirection(): number {
    return this.direction;
  }
  GetCurrentElement(): BlockElement | null {
    return this.current;
  }
  IsCurrentFound(): boolean {
    return this.isPassed;
  }
  SetCurrentFound(): void {
    this.isPassed = true;
  }
  GetStartPos(content: CDocumentContentBase): number | null {
    if (!this.isPassed) return this.way.get(content) ?? null;
    return this.direction > 0 ? 0 : content.Content.length - 1;
  }
  IsFound(): boolean {
    return this.found !== null;
  }
  GetFoundedElement(): BlockElement | null {
    return this.found;
  }
  SetFoundedElement(element: BlockElement): void {
    if (!this.found && this.hasChanges(element)) this.found = element;
  }
}
