import type { CStyles } from '../styles/CStyles.ts';

/** What the writers of the tables share during one save. */
export class DocSaveParams {
  /** The next id of a tracked change. */
  trackRevisionId = 0;
  /** The numbers under which lists are written. */
  readonly numbers = new Map<string, number>();

  constructor(private readonly styles: CStyles | null = null) {}

  /** The name under which a style is written. */
  fileStyleId(id: string): string {
    return this.styles?.Get(id)?.StyleId ?? id;
  }

  numberOf(numId: string): number {
    let number = this.numbers.get(numId);
    if (number === undefined) {
      number = this.numbers.size + 1;
      this.numbers.set(numId, number);
    }
    return number;
  }
}
