import { methodsOf } from '../../../common/base/methods.ts';
import type { SavedItemLayout } from '../items/CParagraphContentBase.ts';
import type { Paragraph } from '../Paragraph.ts';

const ownFields = [
  'X',
  'Y',
  'XLimit',
  'YLimit',
  'PageNum',
  'ColumnNum',
  'ColumnsCount',
  'SectionNum',
  'X_ColumnStart',
  'X_ColumnEnd',
  'CalculatedFrame',
  'Recalculated',
] as const;

/** What layout has found out about a paragraph. Its records are replaced by the next layout, never changed. */
export type SavedParagraphLayout = Pick<
  Paragraph,
  (typeof ownFields)[number] | 'Sections' | 'Lines' | 'Pages' | 'ParaEnd'
> & {
  Numbering: Pick<Paragraph['Numbering'], 'Line' | 'Range' | 'Page' | 'Item' | 'Run' | 'Width' | 'WidthVisible'>;
  Content: SavedItemLayout[];
};

/** A text that several pages show has a layout for each of them, and one of them is loaded. */
export const paragraphSavedLayout = methodsOf<Paragraph>()({
  SaveRecalculateObject(): SavedParagraphLayout {
    const { X, Y, XLimit, YLimit, PageNum, ColumnNum, ColumnsCount, SectionNum } = this;
    const { X_ColumnStart, X_ColumnEnd, CalculatedFrame, Recalculated } = this;
    const { Line, Range, Page, Item, Run, Width, WidthVisible } = this.Numbering;
    return {
      ...{ X, Y, XLimit, YLimit, PageNum, ColumnNum, ColumnsCount, SectionNum },
      ...{ X_ColumnStart, X_ColumnEnd, CalculatedFrame, Recalculated },
      Numbering: { Line, Range, Page, Item, Run, Width, WidthVisible },
      Sections: [...this.Sections],
      // A paragraph that begins on its next page has a line before the first one.
      Lines: Object.assign([], this.Lines),
      Pages: [...this.Pages],
      ParaEnd: { ...this.ParaEnd },
      Content: this.Content.map((item) => item.SaveRecalculateObject()),
    };
  },

  LoadRecalculateObject(saved: SavedParagraphLayout): void {
    for (const name of ownFields) Object.assign(this, { [name]: saved[name] });
    Object.assign(this.Numbering, saved.Numbering);
    this.Sections = [...saved.Sections];
    this.Lines = Object.assign([], saved.Lines);
    this.Pages = [...saved.Pages];
    this.ParaEnd = { ...saved.ParaEnd };
    this.Content.forEach((item, index) => {
      const state = saved.Content[index];
      if (state) item.LoadRecalculateObject(state);
    });
  },
});
