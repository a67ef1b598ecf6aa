/*
 * Reshapes pasted blocks for PasteProcessor. With the keep-text-only option,
 * _specialPasteItemConvert turns paragraphs and tables into bare text, with list labels written
 * out as characters. For slides, _convertTableToPPTX flattens nested tables into one. Label
 * counters live on the processor (listValues, slideLabels), so paragraphs must be converted once
 * each and in document order, or the numbers come out wrong.
 */
import { c_oSpecialPasteProps as options } from '../../common/base/codes/clipboard.ts';
import { para_Drawing, para_End } from '../../common/base/codes/paraItems.ts';
import { tbllayout_Fixed } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { withUsualLetters } from '../../common/fonts/selection/replacements.ts';
import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CBlockLevelSdt } from '../../word/controls/CBlockLevelSdt.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import { type_Paragraph } from '../../word/document/elementTypes.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CTable } from '../../word/table/CTable.ts';
import type { CTableRow } from '../../word/table/CTableRow.ts';
import { CTableRow as TableRow } from '../../word/table/CTableRow.ts';
import { textAlone } from '../../word/transfer/plainText.ts';
import { g_specialPasteHelper } from './CSpecialPasteHelper.ts';
import type { PasteProcessor } from './PasteProcessor.ts';
import { addTextIntoRun } from './textIntoRun.ts';

/** Blocks as they follow each other, those of content controls among them. */
export const plainBlocks = (blocks: readonly BlockElement[]): BlockElement[] =>
  blocks.flatMap((block) =>
    block.IsBlockLevelSdt() ? plainBlocks((block as CBlockLevelSdt).Content.Content) : [block],
  );

/**
 * Counts grid columns, not cells: spans of 2 and 1 make 3.
 */
const columnsOf = ({ Content }: CTableRow): number => Content.reduce((sum, cell) => sum + cell.GetGridSpan(), 0);

const runsIn = (paragraph: Paragraph): ParaRun[] => {
  const runs: ParaRun[] = [];
  paragraph.CheckRunContent((run) => {
    runs.push(run);
    // False lets the walk go on to the next run.
    return false;
  });
  return runs;
};

/** Other forms of what is pasted: those that the user asks for, and those that other places need. */
export const conversions = methodsOf<PasteProcessor>()({
  /** What a pasted element is, for the ways to paste it that are offered: null for text with pictures. */
  _specialPasteGetElemType(element: BlockElement): number | null {
    let type: number | null = element.GetType();
    if (!element.IsParagraph()) return type;
    const paragraph = element as Paragraph;
    for (const run of runsIn(paragraph)) {
      for (const one of run.Content) {
        // The end mark is no text: a paragraph with just a picture and this mark stays a drawing.
        if (one.IsParaEnd()) continue;
        if (one.Type === para_Drawing) type = para_Drawing;
        else {
          type = type === para_Drawing ? null : type_Paragraph;
          // Leaves this run only; the following runs are still looked at.
          break;
        }
      }
      const list = paragraph.Pr.NumPr;
      if (type !== type_Paragraph || !list?.IsValid()) continue;
      // Has three states: undefined while no list was met, a list while all are equal, null once
      // two differ. Null is final, since neither branch changes it again.
      if (this.pasteList === undefined) this.pasteList = list;
      else if (this.pasteList && !list.Is_Equal(this.pasteList)) this.pasteList = null;
    }
    return type;
  },

  _isParagraphContainsOnlyDrawing(paragraph: Paragraph): boolean {
    return runsIn(paragraph).every((run) =>
      run.Content.every(({ Type }) => Type === para_Drawing || Type === para_End),
    );
  },

  /** Text loses its look, and pictures and links with it. */
  _specialPasteParagraphConvert(paragraph: Paragraph): Paragraph {
    if (g_specialPasteHelper.specialPasteProps !== options.keepTextOnly || this.isPlainText) return paragraph;
    const plain = this.owner.createParagraph();
    const run = plain.createRun();
    // Text takes the look of the run at the cursor in the target document, as a copy so that the
    // two runs don't share it.
    const textPr = this.oLogicDocument.GetCurrentParagraph(true)?.getCurrentRun()?.Pr;
    if (textPr) run.Pr = textPr.Copy();
    addTextIntoRun(run, paragraph.GetText(textAlone));
    plain.AddToContent(0, run);
    const list = paragraph.Pr.NumPr;
    const label = list ? this.labelInList(list) : this.labelOnSlide(paragraph);
    if (!label) return plain;
    const labelRun = plain.createRun();
    addTextIntoRun(labelRun, label, false, true, true);
    // Inserted at 0 after the text went in, so the label stands in front of it.
    plain.AddToContent(0, labelRun);
    return plain;
  },

  /** The label of the next item of a list. */
  labelInList(list: NumPr): string {
    const { NumId, Lvl = 0 } = list;
    const num = this.oLogicDocument.Numbering.GetNum(NumId ?? '');
    // Each call moves the count on, so it may be made only once for a paragraph.
    const numbers = this.listValues.next(list);
    if (!num || !numbers) return '';
    return withUsualLetters(num.GetText(Lvl, numbers), num.GetLvl(Lvl)?.GetTextPr().RFonts.Ascii?.Name);
  },

  /** The label of the next text of a slide: without another text at its level in between, numbers go on. */
  labelOnSlide(paragraph: Paragraph): string {
    // Empty paragraphs get no label and leave the counters alone, so numbering goes on across
    // them.
    if (paragraph.IsEmpty()) return '';
    const { Pr } = paragraph;
    const level = Pr.Lvl ?? 0;
    const label = Pr.Bullet ? Pr.Get_PresentationBullet() : null;
    const look = label ? `${label.Get_Type()} ${label.Get_StartAt()}` : '';
    const last = this.slideLabels[level];
    // With a list that starts at 3, the first text gets 3 and the next one with the same type and
    // start gets 4. Another look at this level starts anew.
    const number = last?.look === look ? last.number + 1 : (label?.Get_StartAt() ?? 0);
    // Cutting the array here forgets deeper levels but keeps the upper ones. Levels 0, 1, 1, 0, 1
    // in lists from 1 thus get 1, 1, 2, 2, 1.
    this.slideLabels.length = level;
    this.slideLabels[level] = { look, number };
    return label ? withUsualLetters(label.GetDrawingText(number), label.m_sFont) : '';
  },

  _specialPasteTableConvert(table: CTable): CTable | Paragraph[] {
    if (g_specialPasteHelper.specialPasteProps === options.keepTextOnly) return this._convertTableToText(table);
    return table;
  },

  _specialPasteItemConvert(element: BlockElement): BlockElement[] {
    if (element.IsParagraph()) {
      const paragraph = element as Paragraph;
      // The check for drawings also holds for a paragraph with nothing but its end mark; without
      // IsEmpty, blank lines would be lost.
      const isPicture = !paragraph.IsEmpty() && this._isParagraphContainsOnlyDrawing(paragraph);
      return isPicture ? [] : [this._specialPasteParagraphConvert(paragraph)];
    }
    // A table converts to itself or to several paragraphs; flat makes one list of either.
    return element.IsTable() ? [this._specialPasteTableConvert(element as CTable)].flat() : [element];
  },

  /** A paragraph for each row, with tabs between the cells. */
  _convertTableToText(table: CTable, result: Paragraph[] = [], current: Paragraph | null = null): Paragraph[] {
    // The paragraph being filled, or null once it was pushed to the result. Start makes a new one
    // only when it is needed.
    let line = current;
    const start = (): Paragraph => {
      line ??= this.owner.createParagraph();
      return line;
    };
    for (const row of table.Content) {
      if (row.isLeftOut()) continue;
      // Makes sure that a row of empty cells still leaves a paragraph.
      start();
      for (const cell of row.Content) {
        const blocks = plainBlocks(cell.Content.Content as readonly BlockElement[]);
        for (const [index, block] of blocks.entries()) {
          if (block.IsTable()) {
            // The inner table goes on in the line begun here and pushes it with its own first row.
            // Line is then cleared, or the same paragraph would be pushed twice.
            this._convertTableToText(block as CTable, result, line);
            line = null;
            continue;
          }
          if (!block.IsParagraph()) continue;
          const paragraph = start();
          const run = paragraph.createRun();
          const text = this._specialPasteParagraphConvert(block as Paragraph).GetText(textAlone);
          // A new paragraph holds one item, its end, so the flag is false for the first text of a
          // line and true for those after it.
          addTextIntoRun(run, text, paragraph.Content.length > 1, true);
          // Inserted before the last item, because the paragraph's end has to stay last.
          paragraph.AddToContent(paragraph.Content.length - 1, run);
          // Each block but the last of a cell closes its line. Cells with "a", "b" and with "c"
          // give two lines: "a", then "b", a tab and "c".
          if (blocks.length > 1 && index < blocks.length - 1) {
            result.push(paragraph);
            line = null;
          }
        }
      }
      if (line) result.push(line);
      line = null;
    }
    return result;
  },

  // Tables of slides

  /** Slides have no tables in tables: the rows of inner ones come below those that hold them. */
  _replaceInnerTables(table: CTable, rows: CTableRow[] = [], isOutermost = true): CTable {
    for (const row of [...table.Content]) {
      rows.push(row);
      this.maxTableCell = Math.max(this.maxTableCell, row.Content.length);
      for (const { Content: content } of row.Content)
        for (const block of [...content.Content] as BlockElement[]) {
          if (!block.IsTable()) continue;
          // Rows are gathered before the inner table is removed, right behind the row that held
          // it: A with an inner table of x and y, then B, becomes A, x, y, B.
          this._replaceInnerTables(block as CTable, rows, false);
          // The loop walks a copy of the list, so removing a block here skips none.
          content.RemoveFromContent(block.Index, 1);
        }
    }
    // Inner calls only collect rows; the outermost one rebuilds the table from them.
    if (!isOutermost) return table;
    for (const [index, row] of rows.entries()) {
      // A row of an inner table belongs to that table, so its cells are copied into a new row of
      // this one.
      const own = row.Table === table ? row : new TableRow(table);
      if (own !== row) for (const [at, cell] of row.Content.entries()) own.Add_Cell(at, own, cell.Copy(own), false);
      // Fills short rows with empty cells: if the maximum is 3 and a row covers 1 column, it gets
      // 2 more.
      for (let missing = this.maxTableCell - columnsOf(own); missing > 0; missing--)
        own.Add_Cell(own.Content.length, own, null, false);
      rows[index] = own;
    }
    table.Content = rows;
    table.Rows = rows.length;
    // Rows were added and moved, so their indexes must be renewed before the table is used.
    table.Internal_ReIndexing();
    const { TableGrid: grid } = table;
    const columns = Math.max(...rows.map(columnsOf));
    // Wider inner tables bring columns, and the table stays as wide as it is.
    if (columns > grid.length) {
      // Grid 60 and 40 with 4 columns needed: new columns are 100 / 4 = 25 wide, the old ones
      // shrink by 2/4 to 30 and 20, and the sum is still 100.
      const width = grid.reduce((sum, one) => sum + one, 0) / columns;
      const missing = Array.from({ length: columns - grid.length }, () => width);
      table.SetTableGrid([...grid.map((one) => (one * grid.length) / columns), ...missing]);
    }
    return table;
  },

  /** Makes a table such that a slide can have it: its columns keep their widths, and there are no tables in it. */
  _convertTableToPPTX(table: CTable): CTable {
    // The maximum is kept on the processor, so that of an earlier table would otherwise widen this
    // one.
    this.maxTableCell = 0;
    this._replaceInnerTables(table);
    table.Set_TableLayout(tbllayout_Fixed);
    return table;
  },
});
