import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import type { Range } from '../base/Range.ts';
import type { Reading } from '../dependencies/nodes.ts';
import type { CellFormula } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { regionAround } from './dataEdges.ts';
import { formulasLeavingOut, type ShortFormula } from './formulaHelp/shortFormulas.ts';
import { currenciesInTotal, textsInTotal } from './listTotals.ts';
import { amountLost, dayLost, isCodeLost, isResultLost, isThousandLost, losesZeros } from './lostEntries.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** So many columns of new cells are looked at for formulas that leave them out. */
const mostColumns = 50;

/** What is told of each entry, with how to write it. */
const lostValues = [
  [c_oKweError.ID.AmountGone, amountLost],
  [c_oKweError.ID.DayGone, dayLost],
] as const;
/** What is told once in a column, and which entries it is told of. Results stand in a whole table: there, it is told once. */
const lostCodes = [
  [c_oKweError.ID.ZerosGone, losesZeros],
  [c_oKweError.ID.ResultGone, isResultLost],
  [c_oKweError.ID.CodeGone, isCodeLost],
  [c_oKweError.ID.ThousandGone, isThousandLost],
] as const;

/** Tells people what their entries have lost and which totals leave them out. Most of it they hear only once. */
export class EntryNotices {
  /** Where people know that codes lose their zeros, or that results become times. */
  private readonly toldCodes = new WeakMap<Worksheet, { notice: number; row: number; col: number }[]>();
  /** The formulas of which they know, as these are, that a new number is left out. */
  private readonly toldFormulas = new WeakSet<CellFormula>();
  /** Where they know that totals add up several currencies. */
  private readonly toldCurrencies = new WeakSet<Worksheet>();
  /** The cells of which they know that no total counts them. */
  private readonly toldTexts = new WeakMap<Worksheet, Set<string>>();

  constructor(private readonly view: WorkbookView) {}

  /**
   * Other programs leave numbers as texts, which look nearly the same, and shops pay in several currencies: new totals of them
   * would be wrong unnoticed.
   */
  tellWrongTotals(sheet: Worksheet, totals: readonly (readonly [row: number, col: number])[]): void {
    const texts = totals.flatMap(([row, col]) => sheet.getCell3(row, col).ofFirstCell(textsInTotal));
    const isNew = ({ ws, range }: Reading): boolean => {
      const told = this.toldTexts.get(ws) ?? new Set();
      this.toldTexts.set(ws, told);
      return told.size < told.add(range.getName()).size;
    };
    if (texts.filter(isNew).length > 0) this.view.listener.onTextsInTotal(texts);
    if (this.toldCurrencies.has(sheet)) return;
    const currencies = totals.map(([row, col]) => sheet.getCell3(row, col).ofFirstCell(currenciesInTotal));
    const mixed = currencies.find(({ length }) => length > 1);
    if (!mixed) return;
    this.toldCurrencies.add(sheet);
    this.view.listener.onRefusal(c_oKweError.ID.CurrenciesInTotal, mixed.join(', '));
  }

  /** Says which formulas leave out what has come to free cells beside a list. */
  tellShortFormulas(sheet: Worksheet, cells: Range): void {
    const { c1, c2 } = cells;
    // Each column names those over the others of its list, too.
    const found = new Map<string, ShortFormula>();
    for (let col = c1; col <= Math.min(c2, c1 + mostColumns - 1); col++)
      for (const short of formulasLeavingOut(sheet, cells, col))
        found.set(`${short.ws.getId()} ${short.range.getName()}`, short);
    const formulas = [...found.values()];
    if (formulas.length === 0) return;
    this.view.grownMark.mark(formulas);
    // Of several columns that come at once, each would know it from the others.
    const others = formulas.filter(
      ({ formula, isKnown }) => !(isKnown && cells.isOneCell()) && !this.toldFormulas.has(formula),
    );
    for (const { formula } of others) this.toldFormulas.add(formula);
    // As people come to them: those of this sheet first.
    const placeOf = ({ ws, range }: ShortFormula): number[] => [Number(ws !== sheet), range.r1, range.c1];
    others.sort((one, other) => {
      const place = placeOf(other);
      return placeOf(one).reduce((order, at, index) => order || at - place[index]!, 0);
    });
    if (others.length > 0) this.view.listener.onShortFormulas(others);
  }

  /** Says the first that holds: nobody wants to hear it at each row, unless amounts or days are lost. */
  tellLost(sheet: Worksheet, row: number, col: number, typed: string): void {
    for (const [notice, howToWrite] of lostValues) {
      const example = howToWrite(sheet, row, col, typed);
      if (example === null) continue;
      this.view.listener.onRefusal(notice, example);
      return;
    }
    const [notice] = lostCodes.find(([, isLost]) => isLost(sheet, row, col, typed)) ?? [];
    if (notice === undefined) return;
    const told = this.toldCodes.get(sheet) ?? [];
    this.toldCodes.set(sheet, told);
    const others = told.filter((one) => one.notice === notice);
    if (others.some((one) => one.col === col)) return;
    const table = notice === c_oKweError.ID.ResultGone && others.length > 0 ? regionAround(sheet, row, col) : null;
    if (others.some((one) => table?.contains(one.col, one.row))) return;
    told.push({ notice, row, col });
    this.view.listener.onRefusal(notice, typed);
  }
}
