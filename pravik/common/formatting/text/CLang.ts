import { long, removable } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { cultureOf, g_oDefaultCultureInfo, g_oLCID } from '../../numbers/culture.ts';
import type { CultureInfo } from '../../numbers/cultureTable.ts';
import { groupOf } from '../groupOf.ts';

const englishUS = 1033;
const eastAsian = /[\p{Script=Han}\p{Script=Hangul}]/u;
const alphabetic = /[\p{Script=Latin}\p{Script=Cyrillic}\p{Script=Greek}\p{Script=Armenian}\p{Script=Georgian}]/u;

/** Which of its languages a text in that of a culture is read in. */
function entryOf({ DayNames: [day = ''] }: CultureInfo): 'Val' | 'EastAsia' | 'Bidi' {
  if (eastAsian.test(day)) return 'EastAsia';
  return alphabetic.test(day) ? 'Val' : 'Bidi';
}

/** The languages of a text by script, as language ids: of most text, of East Asian and of right-to-left text. */
export class CLang extends wordRecord({ Val: removable(long), EastAsia: removable(long), Bidi: removable(long) }) {
  /** A text that names no language is in that of the person, as far as it is in that one's script. */
  InitDefault(): void {
    this.Val = this.EastAsia = this.Bidi = englishUS;
    this[entryOf(g_oDefaultCultureInfo)] = g_oLCID;
  }

  /** A language that somebody chooses for a text. Letters of its own script have theirs in an entry of their own. */
  choose(language: number): void {
    this.Val = language;
    this[entryOf(cultureOf(language))] = language;
  }
}

export const lang: FieldKind<CLang> = groupOf(() => CLang);
