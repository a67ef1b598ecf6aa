/*
 * Gathers or checks what the cells of a table hold by passing each request on to their texts, and
 * works out how wide the table needs to be. The gathering walks fill one list that the caller may
 * hand in, so results from nested tables land in the same array. The width request takes a short
 * way for fixed layouts and otherwise adds up the needs of the columns.
 */
import { tbllayout_Fixed } from '../../common/base/codes/textFormatting.ts';
import { findFrom } from '../../common/base/findFrom.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ParagraphOptions } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { RunCheck, TextWidths } from '../paragraph/items/CParagraphContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from './CTable.ts';
import type { CTableCell } from './cell/CTableCell.ts';

/** Walks over the texts of all cells, row by row. */
export const tableWalks = methodsOf<CTable>()({
  allCells(): CTableCell[] {
    return this.Content.flatMap((row) => row.Content);
  },

  GetAllParagraphs(options?: ParagraphOptions, into: Paragraph[] = []): Paragraph[] {
    for (const cell of this.allCells()) cell.Content.GetAllParagraphs(options, into);
    return into;
  },

  GetAllTables(options?: object, into: CTable[] = []): CTable[] {
    // The table goes in before those nested in its cells, so an outer table precedes its inner
    // ones in the list.
    into.push(this);
    for (const cell of this.allCells()) cell.Content.GetAllTables(options, into);
    return into;
  },

  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    for (const cell of this.allCells()) cell.Content.GetAllDrawingObjects(into);
    return into;
  },

  FindParagraph(
    condition: (paragraph: Paragraph) => boolean,
    isBackward = false,
    start?: number | null,
  ): Paragraph | null {
    return findFrom(this.Content, start, isBackward, (row) => row.FindParagraph(condition, isBackward));
  },

  CheckRunContent(check: RunCheck): boolean {
    // The walk ends at the first cell that answers true; a check that has to reach all cells must
    // return false.
    return this.allCells().some((cell) => cell.Content.CheckRunContent(check));
  },

  Document_CreateFontMap(fonts: Record<string, unknown>): void {
    for (const cell of this.allCells()) cell.Content.Document_CreateFontMap(fonts);
  },

  Document_Get_AllFontNames(names: Record<string, unknown>): void {
    for (const cell of this.allCells()) cell.Content.Document_Get_AllFontNames(names);
  },

  /** What the table itself asks of a column that fits its text. */
  RecalculateMinMaxContentWidth(_isRotated?: boolean): TextWidths {
    const { TablePr } = this.Get_CompiledPr(false);
    if (TablePr.TableLayout === tbllayout_Fixed) {
      // Of a column that is yet to be found out, there are no shares.
      const width = this.private_GetAdjustedTableGridToCells(0).reduce((total, one) => total + one, 0);
      return { Min: width, Whole: width, Max: width };
    }
    const { least, most, preferred } = this.joinNeeds(this.measureCells(0));
    const sum = (widths: readonly number[]): number => widths.reduce((total, width) => total + width, 0);
    const fixed = TablePr.TableW?.IsMM() ? TablePr.TableW.W : 0;
    // A preferred width replaces the widest need but can't go below the least one. With least 20
    // and most 50, a preference of 30 gives 30, one of 10 gives 20, and none or 0 gives 50.
    const wanted = most.map((width, column) => Math.max(least[column]!, preferred[column] || width));
    const Min = sum(least);
    // The width set for the table can only raise Max: columns wanting 70 in a table set to 90 give
    // 90, while Min stays the sum of the least widths.
    return { Min, Whole: Min, Max: Math.max(fixed, sum(wanted)) };
  },
});
