import { methodsOf } from '../../../common/base/methods.ts';
import { CPresentationBullet } from '../../../common/formatting/paragraph/CPresentationBullet.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { ListPlace, ListSettings } from '../../document/commands/documentLists.ts';
import { textRecordOf } from '../../interface/formattingState.ts';
import type { kwe_CTextPr } from '../../interface/textRecords.ts';
import { CNumberingLvl } from '../../numbering/CNumberingLvl.ts';
import { IntToNumberFormat } from '../../numbering/formats/IntToNumberFormat.ts';
import type { KweNumberingLvl } from '../../numbering/interfaceRecords.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

const samples = [1, 2, 3];

/** The first numbers of a scheme for text of drawings. */
export function schemeSample(scheme: number): string {
  const bullet = new CPresentationBullet();
  bullet.m_nType = scheme;
  return samples.map((number) => bullet.GetDrawingText(number)).join(' ');
}

/** The lists of a document, as their dialog shows and changes them. */
export const listsApi = methodsOf<kwe_docs_api>()({
  /** The list at the cursor; where there is none, a new one: 0 for bullets, 1 for numbers, 2 for one of several levels. */
  kwe_getListSettings(kind: number): ListSettings | null {
    return this.logicDocument?.getListSettings(kind) ?? null;
  },
  /** Applies the levels of these numbers; a new list takes all of them. */
  kwe_setListSettings(settings: ListSettings, changed: ReadonlySet<number>): void {
    this.logicDocument?.setListLevels(settings, changed);
  },

  /** Where the first selected paragraph stands in its list; null for one in none. */
  kwe_getListPlace(): ListPlace | null {
    return this.logicDocument?.getListPlace() ?? null;
  },
  /** Moves the selected paragraphs of lists to a level, from 0 on. */
  kwe_SetListLevel(level: number): void {
    this.logicDocument?.SetListLevel(level);
  },
  /** Lets the list before the cursor go on there. */
  kwe_ContinueNumbering(): void {
    this.logicDocument?.ContinueNumbering();
  },
  /** Parts the list before the cursor: a numbered one counts on from a number. */
  kwe_StartNumbering(start: number): void {
    this.logicDocument?.StartNumbering(start);
  },

  /** What the first paragraph of each level would have in front. */
  kwe_getListLabels(records: readonly KweNumberingLvl[]): string[] {
    const levels = records.map((record) => {
      const level = new CNumberingLvl();
      level.FillFromKweNumberingLvl(record);
      return level;
    });
    const language = { Val: this.kwe_getLocale() };
    return levels.map((level, index) => level.GetStringByLvlText(levels, index, 1, language, level.IsLgl));
  },

  /** The first numbers in a `c_oKweNumberingFormat`. */
  kwe_getNumberSample(format: number): string {
    const lang = { Val: this.kwe_getLocale() };
    return samples.map((number) => IntToNumberFormat(number, format, { lang })).join(', ');
  },

  /** The same of a scheme of numbers on slides, a `numbering_presentationnumfrmt_` number. */
  kwe_getSchemeSample(scheme: number): string {
    return schemeSample(scheme);
  },

  /** The formatting of a label in the terms of the interface. */
  kwe_getLabelLook(textPr: CTextPr): kwe_CTextPr | null {
    return this.logicDocument && textRecordOf(textPr, this.logicDocument);
  },
});
