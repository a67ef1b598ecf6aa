import { historydescription_Document_SetList } from '../../common/base/codes/historyDescriptions.ts';
import { c_oKweMultiLevelNumbering as lists } from '../../common/base/codes/numberingFormats.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CNumberingLvl } from '../numbering/CNumberingLvl.ts';
import { kwe_CNumberingLvl } from '../numbering/interfaceRecords.ts';
import { levelCount } from '../numbering/LevelEditor.ts';
import type { CDocument } from './CDocument.ts';

/** A list as its dialog shows it. */
export interface ListSettings {
  /** Null for a list that is yet to be made. */
  readonly numId: string | null;
  readonly levels: readonly kwe_CNumberingLvl[];
  /** The level of the cursor. */
  readonly level: number;
}

/** What new lists look like at first, by the kind of list: bullets, numbers, several levels. */
const templates = [lists.Bullet, lists.Numbered, lists.MultiLevel_1_11_111];

const indexes = Array.from({ length: levelCount }, (_, index) => index);

const recordOf = (level: CNumberingLvl): kwe_CNumberingLvl => {
  const record = new kwe_CNumberingLvl();
  level.FillToKweNumberingLvl(record);
  return record;
};

/** How the lists of the selected paragraphs are read and changed as a whole. */
export const documentLists = methodsOf<CDocument>()({
  /** The one list that all selected paragraphs are in, or else a new one of a kind. */
  getListSettings(kind: number): ListSettings {
    const places = this.getSelectedParagraphs().map((paragraph) => paragraph.GetNumPr());
    const numId = places[0]?.IsValid() ? places[0].NumId! : null;
    const num = numId && places.every((one) => one?.NumId === numId) ? this.GetNumbering().GetNum(numId) : null;
    const levels = indexes.map((index) => {
      const level = num?.GetLvl(index);
      if (level) return recordOf(level);
      const usual = new CNumberingLvl();
      usual.InitDefault(index, templates[kind]);
      return recordOf(usual);
    });
    return { numId: num && numId, levels, level: places[0]?.Lvl ?? 0 };
  },

  /** Gives the list other levels, or makes it of the selected paragraphs. */
  setListLevels({ numId, levels }: ListSettings, changed: ReadonlySet<number>): void {
    const made = levels.map((record, index) => {
      const known = numId ? this.GetNumbering().GetNum(numId)?.GetLvl(index)?.Copy() : undefined;
      const level = known ?? new CNumberingLvl();
      if (!known || changed.has(index)) level.FillFromKweNumberingLvl(record);
      return level;
    });
    const fonts = made.map((level) => level.GetTextPr().RFonts.Ascii?.Name);
    this.whenFontsCame(fonts, () =>
      this.edit(historydescription_Document_SetList, () => {
        const num = (numId && this.GetNumbering().GetNum(numId)) || this.GetNumbering().CreateNum();
        for (const [index, level] of made.entries()) if (!numId || changed.has(index)) num.SetLvl(level, index);
        if (numId) return;
        for (const paragraph of this.getSelectedParagraphs())
          paragraph.ApplyNumPr(num.Id, paragraph.GetNumPr()?.Lvl ?? 0, true);
      }),
    );
  },
});
