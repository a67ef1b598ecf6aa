import { c_oSerProp_pPrType } from '../../base/codes/binary/documentProperties.ts';
import { byte, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { groupOf } from '../groupOf.ts';

/** The id that takes a paragraph out of the list of its style. */
export const noList = '0';

/** Marks what a paragraph says of its list besides the level and the number: that this was inserted, or what it was. */
const besideNumber = c_oSerProp_pPrType.NumPr << 8;
export const isBesideNumber = (item: number): boolean => (item & ~255) === besideNumber;
export const itemBesideNumber = (item: number): number => besideNumber | item;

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
