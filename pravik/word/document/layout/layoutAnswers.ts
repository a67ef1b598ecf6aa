import { c_oNumeralType } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';

/** What paragraphs, tables and drawings ask of their document when they lay themselves out. */
export const layoutAnswers = methodsOf<CDocument>()({
  /** Undefined in the first section, null where a section begins with no paragraph. */
  GetFirstParagraphOfSection(paragraph: Paragraph): Paragraph | null | undefined {
    const index = this.SectionsInfo.GetIndexByElement(paragraph);
    return index === 0 ? undefined : (this.SectionsInfo.GetFirstParagraph(index) as Paragraph | null);
  },

  IsUnderlineTrailSpace(): boolean {
    return this.Settings.UlTrailSpace;
  },

  GetNumeralType(): number {
    return this.NumeralType;
  },

  isHindiNumerals(): boolean {
    return this.NumeralType === c_oNumeralType.hindi;
  },

  /** The column of the main text that has the cursor. */
  GetColumnSize(): { W: number; H: number } | null {
    const { Sections = [] } = this.Pages[this.CurPage] ?? {};
    const current = this.CurPos.ContentPos;
    const columns = Sections.flatMap(({ Columns }) => Columns);
    const column = columns.find(({ Pos, EndPos }) => Pos <= current && current <= EndPos) ?? columns[0];
    return column ? { W: column.XLimit - column.X, H: column.YLimit - column.Y } : null;
  },
});
