import { long, removable } from '../../../common/base/records/kinds.ts';
import type { FieldKind } from '../../../common/base/records/record.ts';
import { wordRecord } from '../../../common/base/records/wordRecord.ts';
import { groupOf } from '../groupOf.ts';

const englishUS = 1033;

/** The languages of a text by script, as language ids: of most text, of East Asian and of right-to-left text. */
export class CLang extends wordRecord({ Val: removable(long), EastAsia: removable(long), Bidi: removable(long) }) {
  InitDefault(): void {
    this.Val = englishUS;
    this.EastAsia = englishUS;
    this.Bidi = englishUS;
  }
}

export const lang: FieldKind<CLang> = groupOf(() => CLang);
