import { tblwidth_Auto, tblwidth_Mm, tblwidth_Nil, tblwidth_Pct } from '../../base/codes/textFormatting.ts';
import { byte, given, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { MMToTwips } from '../../base/units.ts';
import { length } from '../length.ts';
import { ValueRecord } from '../ValueRecord.ts';

/** Files count percentages in fiftieths. */
const fiftieths = 50;

/** A width or a margin of a table with its unit: a `tblwidth_` number. */
export class CTableMeasurement extends wordRecord(
  {
    Type: given(byte, () => tblwidth_Auto as number),
    /** Millimetres or percent. */
    W: given(length, () => 0),
  },
  ValueRecord,
) {
  constructor(Type: number = tblwidth_Auto, W = 0) {
    super();
    this.Type = Type;
    this.W = W;
  }

  IsAuto(): boolean {
    return this.Type === tblwidth_Auto;
  }

  IsNil(): boolean {
    return this.Type === tblwidth_Nil;
  }

  IsMM(): boolean {
    return this.Type === tblwidth_Mm;
  }

  IsPercent(): boolean {
    return this.Type === tblwidth_Pct;
  }

  /** The width in millimetres; a percentage is one of the base width. */
  GetCalculatedValue(baseWidth: number): number {
    if (this.IsPercent()) return (baseWidth * this.W) / 100;
    return this.IsMM() ? this.W : 0;
  }

  /** The value as files have it: whole twips, or fiftieths of a percent. */
  GetValueByType(): number {
    if (this.IsPercent()) return Math.round(this.W * fiftieths);
    return this.IsMM() ? MMToTwips(this.W) : 0;
  }
}

export const tableMeasurement: FieldKind<CTableMeasurement> = nested<CTableMeasurement>(() => CTableMeasurement);
