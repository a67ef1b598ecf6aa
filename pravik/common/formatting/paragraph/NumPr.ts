import { byte, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { groupOf } from '../groupOf.ts';

/** The id that takes a paragraph out of the list of its style. */
export const noList = '0';

/** The list that a paragraph is in, and its level there, from 0 to 8. */
export class NumPr extends wordRecord({ NumId: text, Lvl: byte }) {
  constructor(NumId?: string | number | null, Lvl?: number) {
    super();
    this.Set(NumId, Lvl);
  }

  Set(NumId?: string | number | null, Lvl?: number): void {
    this.NumId = NumId === undefined || NumId === null ? undefined : String(NumId);
    this.Lvl = Lvl;
  }

  /** Whether this names a list. */
  IsValid(): boolean {
    return Boolean(this.NumId) && this.NumId !== noList;
  }

  /** Whether this takes the paragraph out of lists. */
  IsZero(): boolean {
    return this.NumId === noList;
  }
}

export const numPr: FieldKind<NumPr> = { ...groupOf<NumPr>(() => NumPr), common: undefined };
