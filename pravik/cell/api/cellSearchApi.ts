import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import type { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { SoughtText } from '../../common/text/SoughtText.ts';
import type { PlaceBesideText } from '../../word/search/besideText.ts';
import { Range } from '../base/Range.ts';
import { typeText, type Writing, writingOf } from '../clipboard/fillCells.ts';
import { lastWrite } from '../memory/SheetMemory.ts';
import { isCellOpen } from '../protection/protectedRanges.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { replaceInPieces } from '../strings/editedPieces.ts';
import { fitRowsOf } from '../view/trackSizes.ts';
import {
  c_oKweFindLookIn,
  c_oKweSearchBy,
  kwe_CFindOptions,
  soughtPattern,
  textMatcher,
} from '../workbook/findOptions.ts';
import { findBesideCells } from './besideCells.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

type SearchedText = Pick<CSearchSettings, 'Text'> & Partial<Omit<CSearchSettings, 'Text'>>;

export interface FoundCell {
  readonly sheet: Worksheet;
  readonly row: number;
  readonly col: number;
  readonly text: string;
}

function optionsOf(settings: SearchedText, lookIn: number): kwe_CFindOptions {
  const { Text, MatchCase = false, WholeWords = false, WholeCells = false, IsOneSheet = false } = settings;
  const { WholeNumbers = false } = settings;
  return Object.assign(new kwe_CFindOptions(), {
    findWhat: Text,
    isMatchCase: MatchCase,
    isWholeWord: WholeWords,
    areNumbersWhole: WholeNumbers,
    isWholeCell: WholeCells,
    scanOnOnlySheet: IsOneSheet ? c_oKweSearchBy.Sheet : c_oKweSearchBy.Workbook,
    lookIn,
  });
}

/** What tells a search from others. */
const keyOf = ({ Text, MatchCase, WholeWords, WholeNumbers, WholeCells, IsOneSheet }: SearchedText): string =>
  JSON.stringify([Text, MatchCase, WholeWords, WholeNumbers, WholeCells, IsOneSheet]);

/** The text of a cell: its address and what stands before the sought text, that text, and the rest. */
function piecesOf({ sheet, row, col, text }: FoundCell, pattern: RegExp): [string, string, string] {
  const place = `${sheet.getName()}!${new Range(col, row, col, row).getName()}: `;
  pattern.lastIndex = 0;
  const match = pattern.exec(text);
  if (!match) return [place + text, '', ''];
  const start = match.index;
  const end = start + match[0].length;
  return [place + text.slice(0, start), text.slice(start, end), text.slice(end)];
}

/**
 * How the replaced texts of a column write their numbers and codes. Beside 12,5 and without its unit, 1.250 is a thousand and some,
 * whoever reads it.
 */
function writingsOf(found: readonly FoundCell[], replaced: (text: string) => string): (one: FoundCell) => Writing {
  const nameOf = ({ sheet, col }: FoundCell): string => `${sheet.getId()} ${col}`;
  const columns = new Map<string, string[][]>();
  for (const one of found) {
    const rows = columns.get(nameOf(one)) ?? [];
    columns.set(nameOf(one), rows);
    rows.push([replaced(one.text)]);
  }
  const writings = new Map([...columns].map(([name, rows]) => [name, writingOf(rows)]));
  return (one) => writings.get(nameOf(one))!;
}

/** Puts a text into a cell as if typed; but what was a part of a text is read as one, and letters with a look of their own keep it. */
function replaceText(
  cell: Cell,
  pattern: RegExp,
  replacementOf: (found: string) => string,
  { culture, kinds }: Writing,
): void {
  const text = cell.getValueForEdit().replace(pattern, replacementOf);
  if (cell.multiText && text) cell.setTextPieces(replaceInPieces(cell.multiText, pattern, replacementOf));
  else if (cell.getType() === CellValueType.String && !cell.isFormula()) typeText(cell, text, culture, kinds.get(0));
  else cell.setValue(text);
}

/** What can't be read as a formula any more has become a text. */
const isFailedFormula = ({ sheet, row, col, text }: FoundCell): boolean =>
  sheet.getCell3(row, col).ofFirstCell((cell) => {
    if (cell.isFormula()) return cell.getType() === CellValueType.Error;
    return text.startsWith('=') && cell.getValueForEdit().startsWith('=');
  });

/** Finding and replacing in all sheets, in one of them, or in the selected cells. */
export const cellSearchApi = methodsOf<kwe_spreadsheet_api>()({
  /** Whether somebody has selected several cells, or a file comes with such a selection. */
  hasSeveralCells(): boolean {
    const { view } = this;
    if (!view.sheet || view.sheet.isChart) return false;
    const { ranges } = view.sheet.selectionRange;
    return ranges.length > 1 || !ranges[0]!.isEqual(view.activeCell);
  },
  /** All cells that have a text, in the order of the sheets. */
  findAllCells(options: kwe_CFindOptions): FoundCell[] {
    const found: FoundCell[] = [];
    const Add = (sheet: Worksheet, row: number, col: number, text: string): void =>
      void found.push({ sheet, row, col, text });
    if (options.findWhat) this.workbook?.findCellText(options, { Add });
    return found.sort(
      (one, other) => one.sheet.getIndex() - other.sheet.getIndex() || one.row - other.row || one.col - other.col,
    );
  },
  /**
   * The cells that a search is about. Whoever has selected several cells means these alone, unless a text is to be replaced in
   * all sheets; but one that is sought, and not replaced, is found elsewhere where none of them has it, or where the file has
   * selected them.
   */
  findCells(options: kwe_CFindOptions): FoundCell[] {
    const found = this.findAllCells(options);
    const isReplacing = options.lookIn === c_oKweFindLookIn.Formulas;
    const isEverywhere = isReplacing && options.scanOnOnlySheet === c_oKweSearchBy.Workbook;
    if (isEverywhere || !this.hasSeveralCells()) return found;
    const { selectionRange } = this.view.sheet!;
    const selected = found.filter(
      ({ sheet, row, col }) => sheet === this.view.sheet && selectionRange.contains(col, row),
    );
    return isReplacing || (selected.length > 0 && !selectionRange.isOfFile) ? selected : found;
  },

  /**
   * Selects the next cell with a text, over all sheets; answers whether there is one. For a text that was not sought
   * before, the active cell itself counts. "kwe_onSetSearchCurrent" tells its place and how many there are.
   */
  kwe_findText(settings: SearchedText, isForward = true): boolean {
    const { sheet } = this.view;
    const { Formulas, Value } = c_oKweFindLookIn;
    const options = optionsOf(settings, settings.IsForReplace ? Formulas : Value);
    const key = keyOf(settings);
    const isNew = key !== this.sought?.key;
    // Whoever goes from one to the next finds the same ones as long as nothing has changed, and the same cells are meant.
    const selected = this.hasSeveralCells() ? sheet!.selectionRange.ranges.map((range) => range.getName()) : [];
    const state = [lastWrite(), ...selected].join();
    const known = !isNew && this.sought?.state === state ? this.sought.found : [];
    const found = known.length > 0 ? known : this.findCells(options);
    this.sought = { key, options, found, state };
    if (!found.length || !sheet) {
      this.sendEvent('kwe_onSetSearchCurrent', 0, 0);
      return false;
    }
    const { row, col } = sheet.selectionRange.activeCell;
    const distance = (one: FoundCell): number =>
      one.sheet.getIndex() - sheet.getIndex() || one.row - row || one.col - col;
    const least = isNew ? 0 : 1;
    const place = isForward
      ? found.findIndex((one) => distance(one) >= least)
      : found.findLastIndex((one) => distance(one) < 0);
    const current = place >= 0 ? place : isForward ? 0 : found.length - 1;
    this.selectFound(found, current);
    return true;
  },
  selectFound(found: readonly FoundCell[], current: number): void {
    const { sheet, row, col } = found[current]!;
    if (sheet !== this.view.sheet) {
      this.view.showSheet(sheet.getIndex());
      this.view.select(new Range(col, row, col, row));
    }
    this.view.goWithin(row, col);
    this.sendEvent('kwe_onSetSearchCurrent', current, found.length);
  },
  kwe_endFindText(): void {
    this.sought = null;
    this.replacedCells = null;
    this.isReplacementTold = false;
    this.workbook?.cleanFindResults();
  },

  /** "kwe_onGetTextAroundSearchPack" lists the found cells with their texts. */
  kwe_StartTextAroundSearch(): void {
    const { sought } = this;
    if (!sought) return;
    const pattern = soughtPattern(sought.options);
    this.sendEvent('kwe_onStartTextAroundSearch');
    this.sendEvent(
      'kwe_onGetTextAroundSearchPack',
      sought.found.map((one, index) => [String(index), piecesOf(one, pattern)]),
    );
    this.sendEvent('kwe_onEndTextAroundSearch');
  },
  kwe_SelectSearchElement(id: string): void {
    const { found = [] } = this.sought ?? {};
    if (found[Number(id)]) this.selectFound(found, Number(id));
  },
  /** The cells have changed: what was found may stand elsewhere, or nowhere. */
  dropSearchResults(): void {
    if (!this.sought?.found.length && !this.isReplacementTold) return;
    if (this.sought) this.sought.found = [];
    this.isReplacementTold = false;
    this.sendEvent('kwe_onSearchEnd');
  },

  /** Replaces the text in the active cell, or in all cells: "kwe_onReplaceAll" (how many there were, how many have changed). */
  kwe_replaceText(settings: SearchedText, replacement: string, isAll: boolean): boolean {
    const { sheet } = this.view;
    if (!this.canEdit() || !sheet || !this.takeTyped()) return false;
    const options = optionsOf(settings, c_oKweFindLookIn.Formulas);
    const { row, col } = sheet.selectionRange.activeCell;
    // Array formulas are changed as a whole only.
    const arrays = sheet.workbook.aWorksheets.flatMap((ws) => ws.getArrayFormulas());
    const isPart = (one: FoundCell): boolean =>
      arrays.some(({ formula, ref }) => formula.ws === one.sheet && ref.contains(one.col, one.row));
    // Cells that nobody may change would keep all others from changing, too.
    const isClosed = (one: FoundCell): boolean =>
      one.sheet.checkContents([new Range(one.col, one.row, one.col, one.row)]) !== c_oKweError.ID.No ||
      (one.sheet.getSheetProtection() && !isCellOpen(one.sheet, one.row, one.col));
    const all = this.findCells(options);
    const found = all.filter(
      (one) => !isPart(one) && (isAll ? !isClosed(one) : one.sheet === sheet && one.row === row && one.col === col),
    );
    const pattern = soughtPattern(options);
    const sought = new SoughtText(options.findWhat);
    const replacementOf = (text: string): string => sought.withSignsOf(text, replacement);
    const key = keyOf(settings);
    const known = this.replacedCells?.key === key ? this.replacedCells.cells : [];
    this.replacedCells = { key, cells: isAll ? [] : [...known, ...found] };
    const writingOfCell = writingsOf([...known, ...all], (text) => text.replace(pattern, replacementOf));
    const failed = new Set(found.filter(isFailedFormula));
    if (found.length)
      this.withFontsFor(replacement, () =>
        this.view.edit(() => {
          for (const one of found)
            one.sheet._getCell(one.row, one.col, (cell) =>
              replaceText(cell, pattern, replacementOf, writingOfCell(one)),
            );
          fitRowsOf(found);
        }),
      );
    const failing = found.filter((one) => !failed.has(one) && isFailedFormula(one));
    if (failing.length)
      this.warnOfFormulas(
        c_oKweError.ID.FrmlReplaced,
        failing.map((one) => ({ ws: one.sheet, range: new Range(one.col, one.row, one.col, one.row) })),
      );
    if (isAll) this.sendEvent('kwe_onReplaceAll', all.length, found.length);
    this.isReplacementTold = isAll && found.length > 0;
    return found.length > 0;
  },

  /** Where a text that was replaced in the cells still stands. Selected cells may be left over from what was done before. */
  kwe_findBesideText(settings: SearchedText): readonly PlaceBesideText[] {
    const { workbook, view } = this;
    if (!workbook || !view.sheet) return [];
    if (settings.IsOneSheet && this.hasSeveralCells()) {
      const options = optionsOf(settings, c_oKweFindLookIn.Formulas);
      return this.findAllCells(options).length > this.findCells(options).length ? ['otherCells'] : [];
    }
    const sheets = settings.IsOneSheet ? [view.sheet] : workbook.aWorksheets;
    const places = findBesideCells(workbook, sheets, textMatcher(optionsOf(settings, c_oKweFindLookIn.Value)));
    if (!settings.IsOneSheet) return places;
    // Formulas there may look for the old name from now on, and count nothing.
    const everywhere = this.findCells(optionsOf({ ...settings, IsOneSheet: false }, c_oKweFindLookIn.Formulas));
    return everywhere.some(({ sheet }) => sheet !== view.sheet) ? [...places, 'otherSheets'] : places;
  },
});
