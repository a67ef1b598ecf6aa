/*
 * Pairs a row's height with the rule that says how to take it, and offers the pair as a field kind
 * for other records.
 */
import { linerule_Auto } from '../../base/codes/textFormatting.ts';
import { byte, given, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { length } from '../length.ts';
import { ValueRecord } from '../ValueRecord.ts';

/** The height of a table row, and how it is meant: a `linerule_` number. */
export class CTableRowHeight extends wordRecord(
  { Value: given(length, () => 0), HRule: given(byte, () => linerule_Auto as number) },
  ValueRecord,
) {
  /**
   * The number comes first and the rule second, the reverse of `CTableMeasurement`; both are
   * numbers, so a swap still compiles.
   */
  constructor(Value = 0, HRule: number = linerule_Auto) {
    super();
    this.Value = Value;
    this.HRule = HRule;
  }

  /**
   * Gives the stored number under every rule, also when `IsAuto` is true.
   */
  GetValue(): number {
    return this.Value;
  }

  IsAuto(): boolean {
    return this.HRule === linerule_Auto;
  }
}

export const tableRowHeight: FieldKind<CTableRowHeight> = nested<CTableRowHeight>(() => CTableRowHeight);
