import { historydescription_Document_SetList } from '../../../common/base/codes/historyDescriptions.ts';
import { c_oKweMultiLevelNumbering as lists } from '../../../common/base/codes/numberingFormats.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { NumPr } from '../../../common/formatting/paragraph/NumPr.ts';
import { withoutReachedEnd } from '../../content/reachedEnd.ts';
import { CNumberingLvl } from '../../numbering/CNumberingLvl.ts';
import { kwe_CNumberingLvl } from '../../numbering/interfaceRecords.ts';
import { levelCount } from '../../numbering/LevelEditor.ts';
import { firstNumber } from '../../numbering/ListValues.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';

/** A list as its dialog shows it. */
export interface ListSettings {
  /** Null for a list that is yet to be made. */
  readonly numId: string | null;
  readonly levels: readonly kwe_CNumberingLvl[];
  /** The level of the cursor. */
  readonly level: number;
}

/** The place of a paragraph in its list, for the commands that change it. */
export interface ListPlace {
  /** Its number; null for a bullet. */
  readonly value: number | null;
  readonly level: number;
  /** What each level would have in front; empty for bullets. */
  readonly labels: readonly string[];
  /** An earlier list could go on here. */
  readonly canContinue: boolean;
  /** Paragraphs of the list stand before this one. */
  readonly canSeparate: boolean;
}

/** A paragraph in a list, with the paragraphs that are counted with it, in their order. */
interface ListedParagraph {
  readonly paragraph: Paragraph;
  readonly numPr: NumPr;
  readonly text: readonly Paragraph[];
  readonly index: number;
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
    const places = withoutReachedEnd(this.getSelectedParagraphs()).map((paragraph) => paragraph.GetNumPr());
    const numId = places[0]?.IsValid() ? places[0].NumId! : null;
    const num = numId && places.every((one) => one?.NumId === numId) ? this.GetNumbering().GetNum(numId) : null;
    const levels = indexes.map((index) => {
      const level = num?.GetLvl(index)?.Copy();
      if (level) return recordOf(Object.assign(level, { Start: firstNumber(num!, index) }));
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
        for (const [index, level] of made.entries()) {
          if (numId && !changed.has(index)) continue;
          // The number from which a list begins anew is no part of its level.
          if (num.GetStartOverride(index) >= 0) {
            num.SetLvlOverride(num.LvlOverride[index]?.NumberingLvl, index, level.Start);
            level.Start = num.GetLvl(index)!.Start;
          }
          num.ChangeLook(index, () => level.Copy());
        }
        if (numId) return;
        for (const paragraph of this.getFormattedParagraphs())
          paragraph.ApplyNumPr(num.Id, paragraph.GetNumPr()?.Lvl ?? 0, true);
      }),
    );
  },

  // Where the numbers begin

  getListedParagraph(): ListedParagraph | null {
    const [paragraph] = this.getSelectedParagraphs();
    const numPr = paragraph?.bFromDocument ? paragraph.GetNumPr() : null;
    if (!paragraph || !numPr || !paragraph.getNumberingLevel(numPr)) return null;
    const text = this.getListTexts().find((paragraphs) => paragraphs.includes(paragraph));
    return text ? { paragraph, numPr, text, index: text.indexOf(paragraph) } : null;
  },

  /** Null where the first selected paragraph is in no list. */
  getListPlace(): ListPlace | null {
    const place = this.getListedParagraph();
    const num = place?.numPr.NumId ? this.GetNumbering().GetNum(place.numPr.NumId) : null;
    if (!place || !num) return null;
    const { paragraph, numPr, text, index } = place;
    const values = this.getListValues(paragraph) ?? [];
    const higher = indexes.map((one) => values[one] ?? num.GetLvl(one)?.Start ?? 1);
    return {
      value: num.GetLvl(numPr.Lvl ?? 0)?.IsNumbered() ? (values.at(-1) ?? null) : null,
      level: numPr.Lvl ?? 0,
      labels: indexes.map((one) => (num.GetLvl(one)?.IsNumbered() ? num.GetText(one, higher) : '')),
      canContinue: this.findListToContinue(place) !== null,
      canSeparate: text.slice(0, index).some((one) => one.GetNumPr()?.NumId === num.Id),
    };
  },

  /**
   * The last list before a paragraph at its level, unless it goes on with that one already. On the highest level other
   * lists may stand between: the one that it goes on with must look the same, or both have bullets.
   */
  findListToContinue({ paragraph, numPr, text, index }: ListedParagraph): string | null {
    const { NumId, Lvl = 0 } = numPr;
    const own = paragraph.getNumberingLevel(numPr)!;
    const isLike = (level: CNumberingLvl): boolean => Lvl > 0 || level.IsSameKind(own);
    for (let place = index - 1; place >= 0; place--) {
      if (!paragraph.canJoinListOf(text[place]!)) continue;
      const other = text[place]!.GetNumPr();
      const level = (other?.Lvl ?? 0) === Lvl ? text[place]!.getNumberingLevel(other) : null;
      if (level && isLike(level)) return other!.NumId === NumId ? null : other!.NumId!;
    }
    return null;
  },

  /** Moves the selected paragraphs of lists to a level. */
  SetListLevel(level: number): void {
    this.edit(historydescription_Document_SetList, () => {
      for (const paragraph of this.getFormattedParagraphs()) paragraph.SetNumberingLevel(level);
    });
  },

  /** The paragraph lets the list before it go on, and so do those that follow it in its own. */
  ContinueNumbering(): void {
    const place = this.getListedParagraph();
    const numId = place && this.findListToContinue(place);
    if (!numId) return;
    const { numPr, text, index } = place;
    const paragraphs = text.slice(index).filter((one) => one.GetNumPr()?.NumId === numPr.NumId);
    this.edit(historydescription_Document_SetList, () => {
      for (const paragraph of paragraphs) {
        const { Left, FirstLine } = paragraph.Get_CompiledPr2(false).ParaPr.Ind;
        paragraph.SetNumPr(numId, paragraph.GetNumPr()?.Lvl);
        const indents = paragraph.Get_CompiledPr2(false).ParaPr.Ind;
        if (indents.Left !== Left || indents.FirstLine !== FirstLine) paragraph.Set_Ind({ Left, FirstLine });
      }
    });
  },

  /**
   * The paragraph gets a number, from which those that follow it count on. They are a list of their own from then on; a
   * level below the highest has begun anew behind the next paragraph above it anyway.
   */
  StartNumbering(start: number): void {
    const place = this.getListedParagraph();
    const num = place?.numPr.NumId ? this.GetNumbering().GetNum(place.numPr.NumId) : null;
    if (!place || !num) return;
    const { text, index } = place;
    const { Lvl: level = 0 } = place.numPr;
    const restart = num.GetLvl(level)?.Restart ?? -1;
    const ends = (one: number): boolean => one < level && (restart === -1 || one < restart);
    const paragraphs: Paragraph[] = [];
    for (const paragraph of text.slice(index)) {
      const numPr = paragraph.GetNumPr();
      if (numPr?.NumId !== num.Id) continue;
      if (ends(numPr.Lvl ?? 0)) break;
      paragraphs.push(paragraph);
    }
    this.edit(historydescription_Document_SetList, () => {
      const all = this.getParagraphsOfAllTexts({ Numbering: true, NumPr: { NumId: num.Id } });
      if (all.length === paragraphs.length) {
        num.SetLvlOverride(num.LvlOverride[level]?.NumberingLvl, level, start);
        return;
      }
      // Bullets that part are to look different.
      const list = num.GetLvl(level)?.IsBulleted() ? num.Copy() : num.CreateRestarted(level, start);
      if (list) for (const paragraph of paragraphs) paragraph.SetNumPr(list.Id, paragraph.GetNumPr()?.Lvl);
    });
  },
});
