import { c_oKweHAnchor, c_oKweVAnchor, c_oKweXAlign, c_oKweYAlign } from '../../base/codes/textFormatting.ts';
import { byte, double, long, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { MMToTwips } from '../../base/units.ts';
import { length } from '../length.ts';
import { ValueRecord } from '../ValueRecord.ts';

const isUnsetOr = (value: number | undefined, expected: number): boolean =>
  (value ?? undefined) === undefined || value === expected;

const isUnsetOrZero = (value: number | undefined): boolean => MMToTwips(value ?? 0) === 0;

/** The frame that paragraphs stand in, apart from the text around it; a drop cap is one. */
export class CFramePr extends wordRecord(
  {
    /** A `c_oKweDropCap` number, and how many lines the letter is high. */
    DropCap: byte,
    Lines: long,
    W: length,
    H: length,
    HRule: byte,
    HSpace: double,
    VSpace: double,
    HAnchor: byte,
    VAnchor: byte,
    X: length,
    Y: length,
    /** Alignments that take the place of a position. */
    XAlign: byte,
    YAlign: byte,
    Wrap: byte,
  },
  ValueRecord,
) {
  /** Whether the frame does nothing: its paragraphs stand in the text like all others. */
  IsInline(): boolean {
    return (
      isUnsetOr(this.XAlign, c_oKweXAlign.Left) &&
      isUnsetOr(this.YAlign, c_oKweYAlign.Inline) &&
      isUnsetOr(this.HAnchor, c_oKweHAnchor.Margin) &&
      isUnsetOr(this.VAnchor, c_oKweVAnchor.Margin) &&
      [this.X, this.Y, this.W, this.H].every(isUnsetOrZero)
    );
  }
}

export const framePr: FieldKind<CFramePr> = nested<CFramePr>(() => CFramePr);
