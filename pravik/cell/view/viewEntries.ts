import { EDataValidationErrorStyle } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { typeOverLabel } from '../pivots/layout/pivotLabels.ts';
import { ruleNewEntries } from '../rules/rulesOfNewLines.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { getStringFromMultiText } from '../strings/CMultiTextElem.ts';
import { retypePieces } from '../strings/editedPieces.ts';
import { partsShown } from '../tables/filterRows.ts';
import { emptyColumnAt, fillColumn, growTable, growthAt, isEntryOf, lookLikeLastRow } from '../tables/growTable.ts';
import { entryFor, refusingValidation } from '../validation/checkEntry.ts';
import { growthAfter } from './formulaHelp/growTotal.ts';
import { isNumber, kindOf } from './listCells.ts';
import { correctsDate, isLeftOut } from './lostEntries.ts';
import { showLikeAbove } from './showLikeAbove.ts';
import { lookLikeSources, resultsLike } from './takenLooks.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** More cells than that nobody fills by typing: two whole columns. */
const mostTyped = 2 * (gc_nMaxRow0 + 1);

const contentKind = (cell: Cell): string => (isNumber(cell) ? kindOf(cell) : cell.hasContent() ? 'text' : '');

/** Puts what people type into cells. */
export const viewEntries = methodsOf<WorkbookView>()({
  /** Puts a typed text into a cell, or a function that was asked for. Answers whether it can go there. */
  type(cell: Range, entry: string, isAsked = false, isForced = false): boolean {
    // The entry is looked at with what is still on its way into the cells: that may bring other rules for them.
    this.listener.makeWaitingChanges();
    const { sheet } = this;
    const { r1, c1 } = cell;
    if (!sheet) return true;
    const text = entryFor(sheet, r1, c1, entry);
    // Somebody may have protected it meanwhile.
    if (!this.mayType(cell)) return false;
    // The first cell of an array formula has the formula of them all.
    const array = sheet.getArrayFormulas().find(({ ref }) => ref.r1 === r1 && ref.c1 === c1);
    const isFormulaOfAll = array !== undefined && text.length > 1 && text.startsWith('=');
    const relabelling = typeOverLabel(sheet, r1, c1, text);
    if (relabelling) {
      if (!this.allows(relabelling.error)) return false;
      this.listener.changePivots(relabelling);
      return true;
    }
    if (!isFormulaOfAll && !this.allows(sheet.checkContents([new Range(c1, r1, c1, r1)]))) return false;
    const formula = sheet.getRange3(r1, c1, r1, c1).ofFirstCell((cell) => cell.readFormula(text, isAsked));
    if (typeof formula === 'number' && !this.allows(formula)) return false;
    const refusing = isForced ? null : refusingValidation(sheet, r1, c1, text);
    const isKept = refusing?.errorStyle === EDataValidationErrorStyle.Information;
    if (refusing && !isKept) {
      this.listener.onInvalidEntry(refusing, () => {
        this.editor.close(false);
        this.type(new Range(c1, r1, c1, r1), text, isAsked, true);
      });
      return false;
    }
    const { links, newRows } = this.listener.corrections.switches;
    const growth = text && newRows ? growthAt(sheet, r1, c1) : null;
    const isFormula = typeof formula === 'string' && !isFormulaOfAll;
    const filledTable = isFormula && newRows ? emptyColumnAt(sheet, r1, c1, growth) : null;
    const before = sheet.getCell3(r1, c1).ofFirstCell(contentKind);
    // Fonts may take so long that the next cell is typed into.
    this.listener.withFontsFor(text, () => {
      let growTotals: (() => void) | null = null;
      const isTyped = this.change(() => {
        const isCorrected = sheet.getCell3(r1, c1).ofFirstCell((one) => correctsDate(sheet, one, text));
        // On a protected sheet, an entry changes nothing beside itself.
        const results = isCorrected && !sheet.getSheetProtection() ? resultsLike(sheet, r1, c1) : [];
        growTotals = growthAfter(sheet, newRows ? [new Range(c1, r1, c1, r1)] : [], () =>
          sheet._getCell(r1, c1, (cell) => {
            const { multiText } = cell;
            if (isCorrected) cell.setNumFormat('General');
            const hasFormat = cell.getNumFormatStr() !== 'General';
            if (isFormulaOfAll && typeof formula === 'string') cell.changeArrayFormula(array, formula);
            else if (isAsked && isFormula) cell.setAskedFormula(text);
            else cell.setValue(text, links);
            if (!hasFormat && !cell.isFormula()) showLikeAbove(sheet, cell);
            const typed = multiText && cell.textPieces();
            if (typed) cell.setTextPieces(retypePieces(multiText, getStringFromMultiText(typed)));
            if (text.includes('\n')) cell.setWrap(true);
          }),
        );
        lookLikeSources(sheet, results);
        if (!before && !growth && !sheet.getSheetProtection()) ruleNewEntries(sheet, new Range(c1, r1, c1, r1));
        if (!text) sheet.getRange3(r1, c1, cell.r2, cell.c2).removeEmptyHyperlinks();
        this.fitCells(new Range(c1, r1, c1, r1));
      });
      // Steps of their own: who doesn't want totals to count the entry, or the table larger, takes back that alone.
      if (isTyped && growTotals) this.change(growTotals);
      if (isTyped && isLeftOut(sheet, r1, c1)) this.listener.onRefusal(c_oKweError.ID.NumberAsText);
      this.entryNotices.tellLost(sheet, r1, c1, text);
      if (isTyped && isFormula) this.entryNotices.tellWrongTotals(sheet, [[r1, c1]]);
      if (growth && !isEntryOf(sheet, growth)) return;
      if (growth)
        this.change(() => {
          growTable(sheet, growth);
          lookLikeLastRow(sheet, growth);
        });
      // An amount in place of a text or a day is as new as one in a free cell.
      else if (isTyped && before !== sheet.getCell3(r1, c1).ofFirstCell(contentKind))
        sheet.workbook.dependencyFormulas.whenCalculated(() =>
          this.entryNotices.tellShortFormulas(sheet, new Range(c1, r1, c1, r1)),
        );
      if (filledTable)
        this.change(() => {
          const filled = fillColumn(sheet, filledTable, r1, c1);
          if (filled) this.fitColumns(filled);
        });
    });
    // The cells take the keys when typing has ended: the message comes behind that.
    if (refusing) setTimeout(() => this.listener.onInvalidEntry(refusing, null));
    return true;
  },

  /** Puts a text that was typed into one cell into all selected ones that people see. Formulas count from their own cells. */
  typeIntoAll(cell: Range, entry: string, isAsked = false): boolean {
    this.listener.makeWaitingChanges();
    const { sheet } = this;
    if (!sheet) return true;
    const text = entryFor(sheet, cell.r1, cell.c1, entry);
    const parts = sheet.selectionRange.ranges.flatMap((range) => partsShown(sheet, range));
    const count = parts.reduce((sum, part) => sum + part.getWidth() * part.getHeight(), 0);
    const { r1, c1 } = cell;
    if (!this.mayType(cell)) return false;
    // One that can't be as it is gets the same answer as alone.
    const isWrong = sheet.getCell3(r1, c1).ofFirstCell((one) => typeof one.readFormula(text, isAsked) === 'number');
    if (isWrong || refusingValidation(sheet, r1, c1, text)) return this.type(cell, text, isAsked);
    if (!this.allows(count > mostTyped ? c_oKweError.ID.TooManyCells : sheet.checkContents(parts))) return false;
    this.listener.withFontsFor(text, () => {
      this.listener.typeIntoCells(sheet, parts, cell, text, isAsked);
      this.entryNotices.tellLost(sheet, r1, c1, text);
    });
    return true;
  },
});
