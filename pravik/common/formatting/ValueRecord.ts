import { WordValue } from '../base/records/wordRecord.ts';

/** What colours, borders and other values of properties answer: they are equal or not, and have no common part. */
export class ValueRecord extends WordValue {
  Compare(other: this | null | undefined): boolean {
    return this.Is_Equal(other);
  }

  /** A value is there as a whole. */
  override Is_Empty(): boolean {
    return false;
  }
}
