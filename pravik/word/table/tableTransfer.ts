/*
 * Hands the selected part of a table to the content that is being collected. A selection inside
 * one cell is left to the text of that cell; selected cells become a table of their own, either a
 * full copy or one that copyCells builds from the chosen cells alone. The copy options come from
 * the collecting content, which also gets the source rows noted on it when whole rows are
 * selected.
 */
import { methodsOf } from '../../common/base/methods.ts';
import { takeOwnControls } from '../controls/ControlAround.ts';
import { nameOwnCells, withOrigins } from '../fields/formulas/copiedFormulas.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import type { CSelectedContent } from '../transfer/CSelectedContent.ts';
import { CSelectedElement } from '../transfer/CSelectedElement.ts';
import type { CTable } from './CTable.ts';
import type { CTableCell } from './cell/CTableCell.ts';

export const tableTransfer = methodsOf<CTable>()({
  /** Selected cells go elsewhere as a table, the text of one cell as text. */
  GetSelectedContent(selected: CSelectedContent): void {
    const { CurCell: current } = this;
    if (!this.IsCellSelection()) {
      if (current) withOrigins([current], false, () => current.Content.GetSelectedContent(selected));
      return;
    }
    const options = selected.getCopyOptions();
    const cells = this.targetCells().filter(({ Row }) => !Row!.isLeftOut(options));
    if (!cells.length) return;
    // Rows that were just left out count as missing, so even a full selection goes through
    // copyCells when one row has dropped out.
    const isWhole = cells.length === this.allCells().length;
    if (this.IsRowSelection()) {
      selected.rows = [...new Set(cells.map(({ Row }) => Row!))];
      const merged = selected.rows[0]!.Content.filter((cell) => cell.IsMergedCell());
      selected.highCells = merged.map((cell) => this.shownCell(cell));
    }
    withOrigins(cells, true, () => {
      // Its text knows the document, which has the comments on it.
      const copy = isWhole ? this.Copy(this.Parent, options) : this.copyCells(new Set(cells), options);
      if (!isWhole) nameOwnCells(copy);
      copy.Set_Parent(null);
      selected.Add(new CSelectedElement(copy, true));
    });
  },

  /** A table of some of the cells, in the places that they have to each other. */
  copyCells(cells: ReadonlySet<CTableCell>, options: CopyOptions): CTable {
    const endOf = (cell: CTableCell): number => this.startColumnOf(cell) + cell.GetGridSpan();
    const first = Math.min(...Array.from(cells, (cell) => this.startColumnOf(cell)));
    // An end is the column after the cell: one at column 1 with a span of 2 ends at 3, so the
    // slice below takes columns 1 and 2.
    const last = Math.max(...Array.from(cells, endOf));
    const copy = this.createLike();
    const widthOf = (columns: readonly number[]): number => columns.reduce((sum, width) => sum + width, 0);
    const grid = this.TableGridCalc.slice(first, last);
    const pr = this.Pr.Copy();
    // Columns stay as wide as they are.
    if (pr.TableW) pr.TableW.W *= widthOf(grid) / widthOf(this.TableGridCalc);
    copy.SetPr(pr);
    copy.Set_TableStyle2(this.TableStyle);
    copy.Set_TableLook(this.TableLook.Copy());
    copy.SetTableGrid(grid);
    for (const row of this.Content) {
      const own = row.Content.filter((cell) => cells.has(cell));
      if (!own.length) continue;
      const rowCopy = row.Copy(copy, options, own);
      // Gaps count from the left edge of the copy: with first at 1, a row whose first chosen cell
      // starts at 3 gets 2 columns before it. A gap of 0 becomes undefined.
      rowCopy.Set_Before(this.startColumnOf(own[0]!) - first || undefined, undefined);
      rowCopy.Set_After(last - endOf(own.at(-1)!) || undefined, undefined);
      copy.private_AddRow(copy.Content.length, 0, false, rowCopy);
    }
    copy.ReIndexing(0);
    copy.CorrectVMerge();
    takeOwnControls(copy);
    copy.MoveCursorToStartPos(false);
    return copy;
  },
});
