import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { fieldsThatDiffer } from '../fieldsThatDiffer.ts';
import { groupOf } from '../groupOf.ts';
import { length } from '../length.ts';

/** Files round lengths to twentieths of a point. */
const rounding = 0.02;

/** The indents of a paragraph. A negative first line hangs out to the left. */
export class CParaInd extends wordRecord({ Left: length, Right: length, FirstLine: length }) {
  /** What compared paragraphs have in common, though their indents may differ. */
  #commonStart: number | undefined;

  /** Where the line begins that stands furthest out. */
  GetStart(): number | undefined {
    const { Left, FirstLine } = this;
    return Left === undefined || FirstLine === undefined ? this.#commonStart : Left + Math.min(FirstLine, 0);
  }

  override Compare(other: CParaInd): this {
    const [own, others] = [this.GetStart(), other.GetStart()];
    this.#commonStart = Math.abs(own! - others!) < rounding ? own : undefined;
    return super.Compare(other as this);
  }

  /** The indents that differ from the other's. */
  Get_Diff(other: CParaInd): CParaInd {
    return fieldsThatDiffer(this, other, new CParaInd());
  }
}

export const paraInd: FieldKind<CParaInd> = groupOf<CParaInd>(() => CParaInd);
