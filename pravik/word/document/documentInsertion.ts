import { historydescription_Document_AddTable } from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CTable } from '../table/CTable.ts';
import type { CDocument } from './CDocument.ts';

/** Tables are no smaller than this, in millimetres. */
const narrowestTable = 10;

/** What commands add to the text as a whole. */
export const documentInsertion = methodsOf<CDocument>()({
  /** Adds a table below the cursor's paragraph, or in place of an empty one, and takes the cursor into it. */
  AddTable(columns: number, rows: number): boolean {
    const paragraph = this.GetCurrentParagraph(true);
    const content = paragraph?.Parent as ReturnType<CDocument['getTargetContent']> | undefined;
    if (!paragraph || !content || columns < 1 || rows < 1) return false;
    return this.edit(historydescription_Document_AddTable, () => {
      const width = Math.max(narrowestTable, paragraph.XLimit - paragraph.X);
      const grid = Array.from({ length: columns }, () => width / columns);
      const table = new CTable(this.DrawingDocument, content, true, rows, columns, grid);
      const style = this.Styles?.GetStyleIdByName('Table Grid');
      if (style) table.Set_TableStyle(style);
      const isBefore = paragraph.IsEmpty();
      content.Internal_Content_Add(paragraph.Index + (isBefore ? 0 : 1), table);
      // A table is never the last element: text can go on below it.
      if (content.Content.at(-1) === table) content.Internal_Content_Add(table.Index + 1, content.createParagraph());
      this.RemoveSelection();
      table.MoveCursorToStartPos(false);
      table.Document_SetThisElementCurrent(false);
    });
  },
});
