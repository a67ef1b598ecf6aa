import { historydescription_Document_AddTable } from '../../../common/base/codes/historyDescriptions.ts';
import { linerule_AtLeast } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CorrectMMToTwips } from '../../../common/base/units.ts';
import type { CDocumentContentBase } from '../../content/CDocumentContentBase.ts';
import { withoutReachedEnd } from '../../content/reachedEnd.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';

/** Tables are no smaller than this, in millimetres. */
const narrowestTable = 10;

/** What commands add to the text as a whole. */
export const documentInsertion = methodsOf<CDocument>()({
  /** What comes to the cursor stands in a text that runs from right to left. */
  get isPlaceFromRight(): boolean {
    return this.GetCurrentParagraph(true)?.isRtlDirection() ?? false;
  },

  /**
   * Adds a table below the cursor's paragraph, or in place of an empty one, and takes the cursor into it. It runs as the
   * paragraph does. The texts of charts and diagrams have none.
   */
  AddTable(columns: number, rows: number): boolean {
    const paragraph = this.getParagraphForTable();
    const content = paragraph?.Parent as CDocumentContentBase | undefined;
    if (!paragraph?.bFromDocument || !content || columns < 1 || rows < 1) return false;
    const add = (): void => {
      const width = Math.max(narrowestTable, paragraph.getRoom());
      const grid = Array.from({ length: columns }, () => width / columns);
      const table = this.placeTable(content, paragraph.Index + (paragraph.IsEmpty() ? 0 : 1), grid, rows);
      if (paragraph.isRtlDirection()) table.runFromRight();
    };
    return this.edit(historydescription_Document_AddTable, add, { columns, rows });
  },

  /** Who selects whole lines with the keys doesn't mean the paragraph that the cursor comes to, nor a control around that. */
  getParagraphForTable(): Paragraph | null {
    const selected = this.IsSelectionUse() ? this.getSelectedParagraphs() : [];
    const meant = withoutReachedEnd(selected);
    const last = meant.length < selected.length ? meant.at(-1) : null;
    const isBeside = last && (last.Parent as CDocumentContentBase).getSelectedElements().at(-1) !== last;
    return isBeside ? last : this.GetCurrentParagraph(true);
  },

  /** Adds a table to a content and takes the cursor into it. */
  placeTable(content: CDocumentContentBase, index: number, grid: readonly number[], rows: number): CTable {
    const table = new CTable(this.DrawingDocument, content, true, rows, grid.length, grid.map(CorrectMMToTwips));
    const style = this.Styles?.GetStyleIdByName('Table Grid');
    if (style) table.Set_TableStyle(style);
    content.Internal_Content_Add(index, table);
    // A table is never the last element: text can go on below it.
    if (content.Content.at(-1) === table) content.Internal_Content_Add(table.Index + 1, content.createParagraph());
    this.RemoveSelection();
    table.MoveCursorToStartPos(false);
    table.Document_SetThisElementCurrent(false);
    return table;
  },

  /** A frame that was drawn beside a paragraph becomes a table of one cell, above the paragraph or below it. */
  addDrawnTable(paragraph: Paragraph, frame: { left: number; top: number; width: number; height: number }): boolean {
    const content = paragraph.Parent as CDocumentContentBase | null;
    if (!content) return false;
    const { Top, Bottom } = paragraph.Get_PageBounds(0);
    const isUpper = paragraph.IsEmpty() || frame.top < (Top + Bottom) / 2;
    return this.edit(historydescription_Document_AddTable, () => {
      // Two tables with nothing between them would be one.
      const isBefore = isUpper && !content.Content[paragraph.Index - 1]?.IsTable();
      const index = paragraph.Index + (isBefore ? 0 : 1);
      if (!isBefore && content.Content[index]?.IsTable())
        content.Internal_Content_Add(index, content.createParagraph());
      const { PageNum, ColumnNum, SectionNum, isBehindText } = paragraph;
      const { X, XLimit } = isBehindText ? this.GetColumnFields(PageNum, ColumnNum, SectionNum) : paragraph;
      const column = Math.max(narrowestTable, XLimit - X);
      const indent = Math.max(0, Math.min(frame.left - X, column - narrowestTable));
      const width = Math.max(narrowestTable, Math.min(frame.width, column - indent));
      const table = this.placeTable(content, index, [width], 1);
      if (indent > 0) table.Set_TableInd(indent);
      table.Content[0]!.Set_Height(frame.height, linerule_AtLeast);
    });
  },
});
