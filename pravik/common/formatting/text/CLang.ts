import { long, removable } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { g_oDefaultCultureInfo, g_oLCID } from '../../numbers/culture.ts';
import { groupOf } from '../groupOf.ts';

const englishUS = 1033;
const eastAsian = /[\p{Script=Han}\p{Script=Hangul}]/u;
const alphabetic = /[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{Script=Armenian}\p{Script=Georgian}]/u;

/** The languages of a text by script, as language ids: of most text, of East Asian and of right-to-left text. */
export class CLang extends wordRecord({ Val: removable(long), EastAsia: removable(long), Bidi: removable(long) }) {
  /** A text that names no language is in that of the person, as far as it is in that one's script. */
  InitDefault(): void {
    const [day = ''] = g_oDefaultCultureInfo.DayNames;
    const isEastAsian = eastAsian.test(day);
    const isAlphabetic = alphabetic.test(day);
    this.Val = isAlphabetic ? g_oLCID : englishUS;
    this.EastAsia = isEastAsian ? g_oLCID : englishUS;
    this.Bidi = isAlphabetic || isEastAsian ? englishUS : g_oLCID;
  }
}

export const lang: FieldKind<CLang> = groupOf(() => CLang);
