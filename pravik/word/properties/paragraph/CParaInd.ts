import type { FieldKind } from '../../../common/base/records/record.ts';
import { wordRecord } from '../../../common/base/records/wordRecord.ts';
import { fieldsThatDiffer } from '../fieldsThatDiffer.ts';
import { groupOf } from '../groupOf.ts';
import { length } from '../length.ts';

/** The indents of a paragraph. A negative first line hangs out to the left. */
export class CParaInd extends wordRecord({ Left: length, Right: length, FirstLine: length }) {
  /** The indents that differ from the other's. */
  Get_Diff(other: CParaInd): CParaInd {
    return fieldsThatDiffer(this, other, new CParaInd());
  }
}

export const paraInd: FieldKind<CParaInd> = groupOf<CParaInd>(() => CParaInd);
