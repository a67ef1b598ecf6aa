/*
 * Passes typing, deleting and formatting on from a table to the contents of its cells. Without a
 * cell selection a command goes to the current cell, and does nothing if there is none; with one,
 * it usually runs on each selected cell inside withAll. When the text of a cell has changed, the
 * table's own Selection is brought in line with it.
 */
import { methodsOf } from '../../common/base/methods.ts';
import type { CTextFormattingPasteData } from '../../common/formatting/text/CTextFormattingPasteData.ts';
import type { CurrentParagraphOptions } from '../document/elementCursor.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { Addable } from '../paragraph/paragraphEditing.ts';
import { steppedIndent } from '../paragraph/paragraphFormatting.ts';
import type { CTable } from './CTable.ts';
import type { CTableCell } from './cell/CTableCell.ts';

/** Typing, deleting and formatting. Commands go to the current cell, or to the whole text of each selected one. */
export const tableCommands = methodsOf<CTable>()({
  /** With a list, adds the paragraphs that a command is for. */
  GetCurrentParagraph(
    isIgnoringSelection = false,
    into: Paragraph[] | null = null,
    options: CurrentParagraphOptions = {},
  ): Paragraph | null {
    // The current cell also answers when cells are selected but the caller ignores that and gives
    // no list. With a list, the selected cells are gathered all the same.
    if (!this.IsCellSelection() || (isIgnoringSelection && !into))
      return this.CurCell?.Content.GetCurrentParagraph(isIgnoringSelection, into, options) ?? null;
    const cells = this.textCells();
    if (into) {
      // The results go into the list, so the method itself returns null.
      for (const cell of cells) this.withAll(cell, () => cell.Content.GetCurrentParagraph(false, into));
      return null;
    }
    // The last cell is taken for LastInSelection, or for EndInSelection alone. With both
    // StartInSelection and EndInSelection set, the first cell wins.
    const isLast = options.LastInSelection || (options.EndInSelection && !options.StartInSelection);
    const cell = isLast ? cells.at(-1) : cells[0];
    return (isLast ? cell?.Content.GetLastParagraph() : cell?.Content.GetFirstParagraph()) ?? null;
  },

  // Formatting, known by having both Value and CalcValue, reaches all selected cells. Anything
  // else is put into the current cell only.
  AddToParagraph(item: Addable, isRecalculate = false): void {
    const isFormatting = 'Value' in item && 'CalcValue' in item;
    if (isFormatting) this.changeTexts((content) => content.AddToParagraph(item, isRecalculate));
    else {
      this.CurCell?.Content.AddToParagraph(item, isRecalculate);
      this.adoptTextSelection();
    }
  },

  /** Runs a command that changes letters: of selected cells, it is for all of them. */
  changeTexts(command: (content: CTableCell['Content']) => void): void {
    if (!this.IsCellSelection()) {
      if (this.CurCell) command(this.CurCell.Content);
      return;
    }
    for (const cell of this.textCells()) this.withAll(cell, () => command(cell.Content));
  },
  IncreaseDecreaseFontSize(isIncrease: boolean): void {
    this.changeTexts((content) => content.IncreaseDecreaseFontSize(isIncrease));
  },
  ClearParagraphFormatting(isClearParaPr?: boolean, isClearTextPr?: boolean): void {
    this.changeTexts((content) => content.ClearParagraphFormatting(isClearParaPr, isClearTextPr));
  },
  PasteFormatting(data?: CTextFormattingPasteData | null): void {
    this.changeTexts((content) => content.PasteFormatting(data));
  },

  // Returns false when there is no current cell to take the paragraph.
  AddNewParagraph(): boolean {
    const result = this.CurCell?.Content.AddNewParagraph() ?? false;
    this.adoptTextSelection();
    return result;
  },

  /** Empties the selected cells; rows and cells stay. What is typed over a selection replaces the text of its first cell. */
  Remove(
    direction = 1,
    isRemoveWholeElement = false,
    isOnlySelection = false,
    isOnAddText = false,
    isWord = false,
  ): boolean {
    const { Selection } = this;
    if (!this.IsCellSelection()) {
      const { CurCell: cell } = this;
      const result =
        cell?.Content.Remove(direction, isRemoveWholeElement, isOnlySelection, isOnAddText, isWord) ?? false;
      // Once the cell's text has no selection left, the table must not keep one either: it is
      // switched off and both ends move to this cell.
      if (cell && !cell.Content.IsSelectionUse()) {
        Object.assign(Selection, { Use: false, Start: false });
        Selection.StartPos.Pos = this.placeOf(cell);
        Selection.EndPos.Pos = this.placeOf(cell);
      }
      return result;
    }
    const cells = this.textCells();
    const first = cells[0];
    if (!first) return true;
    // Only the first cell is emptied; the others keep their text. CurCell is set after
    // RemoveSelection, so the typed text goes into that first cell whatever was current before.
    if (isOnAddText) {
      first.Content.SelectAll();
      first.Content.Remove(direction, isRemoveWholeElement, isOnlySelection, true, false);
      this.RemoveSelection();
      this.CurCell = first;
      this.Document_SetThisElementCurrent(true);
      return true;
    }
    // Each cell is emptied whole, so the flags for typing and for deleting by word are passed as
    // false.
    for (const cell of cells)
      this.withAll(cell, () => cell.Content.Remove(direction, isRemoveWholeElement, isOnlySelection, false, false));
    // The selection shrinks to the first cell; clearing Data drops the selected cells, so the next
    // command goes to CurCell alone.
    this.CurCell = first;
    Object.assign(Selection, { Use: false, Start: false, Data: null });
    Selection.StartPos.Pos = this.placeOf(first);
    Selection.EndPos.Pos = this.placeOf(first);
    return true;
  },

  /** Selected cells move with their table. */
  IncreaseDecreaseIndent(isIncrease: boolean): void {
    if (!this.IsCellSelection()) {
      this.CurCell?.Content.IncreaseDecreaseIndent(isIncrease);
      return;
    }
    // The step starts from the compiled indent, or 0 where there is none, and the result is stored
    // as the table's own.
    const { TableInd = 0 } = this.Get_CompiledPr(false).TablePr;
    this.Set_TableInd(steppedIndent(TableInd, isIncrease));
  },
});
