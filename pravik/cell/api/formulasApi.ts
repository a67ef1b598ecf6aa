import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { g_R1C1Mode } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { pause } from '../../common/view/frames.ts';
import type { Range } from '../base/Range.ts';
import { referenceName, toKeptReferences } from '../base/referenceStyle.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import { readsHidden } from '../protection/hiddenSources.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { cErrorLocal } from '../sheet/cells/errorTexts.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { FunctionPlace } from '../view/CellEditor.ts';
import {
  cellsToSum,
  shownAbove,
  startOfSum,
  subtotals,
  sumsFor,
  withOtherGroups,
} from '../view/formulaHelp/autoSum.ts';
import { enterArray } from '../view/formulaHelp/enterArray.ts';
import { argumentSeparator, callAt, partsOf } from '../view/formulaHelp/formulaParts.ts';
import { type FunctionHelp, loadFunctionHelp } from '../view/formulaHelp/functionHelp.ts';
import { c_oKweCalcMode, setCalcMode, setReferenceMode } from '../workbook/CCalcPr.ts';
import { kwe_CCalcSettings } from '../workbook/kwe_CCalcSettings.ts';
import { c_oKweCalculateType } from '../workbook/workbookProperties.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

const mostShown = 5;
/** Milliseconds between two looks at the results of a long calculation. */
const shownEvery = 250;

/** A cell whose formula uses its own result. */
export interface CycleCell {
  readonly ws: Worksheet;
  readonly range: Range;
}

export const placeKey = ({ ws, range }: CycleCell): string => `${ws.getId()} ${range.getName()}`;

const formulasIn = (cells: readonly CycleCell[]): string =>
  cells.map(({ ws, range }) => ws.getCell3(range.r1, range.c1).ofFirstCell((cell) => cell.getFormula())).join('\n');

/** Functions for those who write formulas, and how these are calculated. */
export const formulasApi = methodsOf<kwe_spreadsheet_api>()({
  /** All functions with their groups, their arguments and what they do, in the language of the page. */
  async kwe_getFunctions(): Promise<readonly FunctionHelp[]> {
    return [...(await loadFunctionHelp()).values(), ...(this.workbook?.customFunctions?.helps ?? [])];
  },
  /** The function in whose brackets a place of a formula is, and the number of the argument there, from 0 on. */
  async kwe_getFormulaHelp(
    formula: string,
    caret = formula.length,
  ): Promise<{ help: FunctionHelp; argument: number } | null> {
    const call = callAt(partsOf(formula), caret);
    const help = call && (await this.kwe_getFunctions()).find(({ name }) => name === call.name);
    return help ? { help, argument: call.argument } : null;
  },

  /** The place for a function: where a formula is typed, or in the active cell. The typing ends until it comes. */
  kwe_beginFunction(): FunctionPlace | null {
    return this.view.editor.takeOut();
  },
  /** Puts a function with its arguments there. Where a formula was typed, the typing goes on. */
  kwe_insertFunction(call: string, given?: FunctionPlace): void {
    const place = given ?? this.kwe_beginFunction();
    if (!place || !this.canEdit()) return;
    const { view } = this;
    const { sheet, cell, before, after, isOpen } = place;
    if (view.sheet !== sheet) view.showSheet(sheet.getIndex());
    if (!view.activeCell.isEqual(cell)) view.select(cell.clone());
    view.reveal(cell);
    if (isOpen) view.editor.propose(before + call, '', after);
    // What the cell can't take stays in the editor.
    else if (!view.type(cell, toKeptReferences(before + call + after, { row: cell.r1, col: cell.c1 }), true))
      view.editor.propose(before + call, '', after);
  },
  /** Goes on with a typing that was left for a function that doesn't come. */
  kwe_leaveFunction({ sheet, cell, before, after, call, isOpen }: FunctionPlace): void {
    const { view } = this;
    if (view.sheet !== sheet) view.showSheet(sheet.getIndex());
    if (!view.activeCell.isEqual(cell)) view.select(cell.clone());
    const written = call ? `${call.name}(${call.args.join(`${argumentSeparator()} `)})` : '';
    if (isOpen) view.editor.propose(before + written, '', after);
  },

  /** An argument as a formula has it. Words that name nothing, and what is no formula, are a text. */
  kwe_writeArgument(typed: string, place: Pick<FunctionPlace, 'sheet' | 'cell'>): string {
    const text = typed.trim();
    const kept = toKeptReferences(text, { row: place.cell.r1, col: place.cell.c1 });
    const isWords = partsOf(`=${text}`).every(({ kind }) => kind === 'name' || kind === 'other');
    const read = formulaEngine.read?.(kept);
    // With points in its thousands, it is no text: the whole formula is refused then.
    const isFormula =
      read === c_oKweError.ID.FrmlThousands ||
      (typeof read === 'string' && !(isWords && this.kwe_workOut(text, place) === cErrorLocal.name));
    return text === '' || isFormula ? text : `"${text.replaceAll('"', '""')}"`;
  },
  kwe_writeFunction(name: string, args: readonly string[], place: Pick<FunctionPlace, 'sheet' | 'cell'>): string {
    // These make names of their own.
    const isNaming = name === 'LET' || name === 'LAMBDA';
    const written = args.map((one) => (isNaming ? one.trim() : this.kwe_writeArgument(one, place)));
    return `${name}(${written.join(`${argumentSeparator()} `)})`;
  },
  /** The selected cells, as a formula of a place names them. */
  kwe_nameSelection({ sheet, cell }: Pick<FunctionPlace, 'sheet' | 'cell'>): string {
    const { view } = this;
    const name = referenceName(view.namedRange, { row: cell.r1, col: cell.c1 });
    return view.sheet === sheet ? name : `${quoted(view.sheet!.getName())}!${name}`;
  },

  /** What a part of a formula comes to in a cell, as people read it; nothing for what is no formula yet. */
  kwe_workOut(text: string, { sheet, cell }: Pick<FunctionPlace, 'sheet' | 'cell'>): string {
    const { r1, c1 } = cell;
    const stored = text.trim() ? formulaEngine.read?.(toKeptReferences(text, { row: r1, col: c1 })) : undefined;
    if (typeof stored !== 'string' || readsHidden(stored, sheet, r1, c1)) return '';
    const [found] = formulaEngine.findCells?.(stored, sheet, r1, c1) ?? [];
    if (found && !found.range.isOneCell()) {
      const values: string[] = [];
      found.ws
        .getRange3(found.range.r1, found.range.c1, found.range.r2, found.range.c2)
        ._foreachNoEmpty((one: Cell) => (values.push(one.getValue()) > mostShown ? true : undefined));
      return `{${values.slice(0, mostShown).join('; ')}${values.length > mostShown ? '; …' : ''}}`;
    }
    const value = formulaEngine.evaluate?.(stored, sheet, r1, c1) ?? null;
    if (typeof value === 'number') return this.kwe_writeNumber(value);
    if (value !== null) return typeof value === 'string' ? `"${value}"` : String(value).toUpperCase();
    const error = formulaEngine.evaluate?.(`ERROR.TYPE(${stored})`, sheet, r1, c1);
    return typeof error === 'number' ? (Object.values(cErrorLocal)[error - 1] ?? '') : '';
  },

  /** Adds what stands above the active cell or to its left, or takes its average and the like. Several cells get theirs at once. */
  kwe_autoSum(name = 'SUM'): void {
    const { view } = this;
    const { sheet } = view;
    if (!sheet || !view.canEdit || !this.takeTyped()) return;
    this.settleCells();
    const selected = view.selectedRange.clone();
    const { r1, c1 } = view.activeCell;
    if (selected.isEqual(view.activeCell)) {
      const shown = shownAbove(sheet, r1, c1);
      const kind = shown && subtotals[name];
      const cells = kind ? shown : cellsToSum(sheet, r1, c1, name);
      const written = (range: Range): string => referenceName(range, { row: r1, col: c1 });
      const others = kind || !cells ? [] : withOtherGroups(sheet, r1, cells).slice(0, -1);
      const before = [...(kind ? [kind] : []), ...others.map(written)].map((one) => one + argumentSeparator());
      view.editor.propose(`=${kind ? 'SUBTOTAL' : name}(${before.join('')}`, cells && written(cells), ')');
      return;
    }
    const sums = sumsFor(sheet, selected, name);
    const cells = sums.map(({ row, col }) => sheet.getCell3(row, col).bbox);
    if (cells.length === 0 || !view.allows(sheet.checkContents(cells))) return;
    const isMade = view.edit(() => {
      for (const { row, col, ranges } of sums) {
        const cells = ranges.map((range) => range.getName()).join(argumentSeparator());
        const start = startOfSum(sheet, name, row, ranges);
        sheet._getCell(row, col, (cell) => cell.setAskedFormula(`=${start}${cells})`));
      }
      view.fitCells(cells.reduce((all: Range, cell) => all.union(cell)));
    });
    const places = sums.map(({ row, col }) => [row, col] as const);
    if (isMade) view.entryNotices.tellWrongTotals(sheet, places);
  },

  /** Puts one formula into all selected cells, each of which shows its part of the result. */
  kwe_enterArray(formula: string): void {
    const { view } = this;
    if (view.sheet && view.canEdit) enterArray(view, view.activeCell, view.selectedRange.clone(), formula);
  },

  // Calculation

  /** Formulas go round in a circle. People hear of it when they make one, not at each change that touches it. */
  warnOfCycle(cells: readonly CycleCell[]): void {
    const { sheet } = this.view;
    const key = cells.map(placeKey).sort().join();
    const isMadeNow = cells.some(({ ws, range }) => ws === sheet && range.isEqual(this.view.activeCell));
    if (this.knownCycles.has(key) && !isMadeNow) return;
    this.knownCycles.set(key, { cells, text: formulasIn(cells) });
    this.warnOfFormulas(c_oKweError.ID.FrmlCycle, cells);
  },
  /** Circles whose formulas have changed may be gone: who makes them again hears of them again. */
  forgetCycles(): void {
    for (const [key, { cells, text }] of this.knownCycles) if (formulasIn(cells) !== text) this.knownCycles.delete(key);
  },

  /** Says what is wrong with the formulas of some cells. */
  warnOfFormulas(error: number, cells: readonly CycleCell[]): void {
    const { sheet } = this.view;
    const names = cells
      .slice(0, mostShown)
      .map(({ ws, range }) => (ws === sheet ? range.getName() : `${quoted(ws.getName())}!${range.getName()}`));
    const shown = names.join(', ') + (cells.length > mostShown ? ', …' : '');
    // First the typing ends, which takes the focus back to the sheet.
    setTimeout(() => this.sendEvent('kwe_onError', error, c_oKweError.Level.NoCritical, shown));
  },

  /**
   * Shows how a long calculation goes on: "kwe_onCalculation" (whether there is one) comes at its beginning and at its end,
   * and the results come into sight by and by. Those of a short one are seen with the change that it follows from, unless
   * they `areLate`.
   */
  followCalculation(isGoingOn: boolean, areLate = false): void {
    if (isGoingOn !== this.isCalculating) this.sendEvent('kwe_onCalculation', isGoingOn);
    else if (isGoingOn ? performance.now() < this.nextResults : !areLate) return;
    const isBeginning = isGoingOn && !this.isCalculating;
    this.isCalculating = isGoingOn;
    const start = performance.now();
    if (!isBeginning) this.view.refresh();
    if (!isGoingOn) this.onSelection();
    // Showing takes a tenth of the time at most.
    this.nextResults = performance.now() + Math.max(shownEvery, (performance.now() - start) * 10);
  },
  /** Formulas that are left keep their values until the next change. */
  kwe_stopCalculation(): void {
    this.workbook?.dependencyFormulas.interrupt();
    this.followCalculation(false);
  },
  /** Ends with the results of all formulas, for who hands the workbook on. The page answers meanwhile. */
  async kwe_finishCalculation(): Promise<void> {
    this.kwe_finishTyping();
    this.calculateForFile();
    while (this.workbook?.dependencyFormulas.isCalculating) await pause();
  },

  /** Where people calculate by hand, files get the results all the same, unless the workbook says otherwise. */
  calculateForFile(): void {
    const { workbook } = this;
    if (!workbook?.calcPr.isManual || workbook.calcPr.calcOnSave === false) return;
    workbook.dependencyFormulas.calcTree(true);
    this.view.refresh();
  },

  /** How formulas are worked out that need their own results. */
  kwe_GetCalcSettings(): kwe_CCalcSettings | null {
    if (!this.workbook) return null;
    const settings = new kwe_CCalcSettings();
    settings.kwe_initSettings(this.workbook);
    return settings;
  },
  kwe_setCalcSettings(settings: kwe_CCalcSettings): void {
    const { workbook } = this;
    if (!workbook || !this.canEdit() || settings.kwe_isEqual(workbook.calcPr)) return;
    this.view.edit(() => {
      workbook.calcPr.updateCalcProperties(settings, workbook);
      workbook.recalculate(c_oKweCalculateType.All, null);
    });
  },
  /** Whether formulas wait until somebody asks for their results. */
  kwe_isCalculatedByHand(): boolean {
    return this.workbook?.calcPr.isManual ?? false;
  },
  kwe_setCalculatedByHand(isManual: boolean): void {
    const { workbook } = this;
    if (!workbook || !this.canEdit() || isManual === workbook.calcPr.isManual) return;
    this.view.edit(() => {
      setCalcMode(workbook, isManual ? c_oKweCalcMode.manual : c_oKweCalcMode.auto);
      if (!isManual) workbook.recalculate(c_oKweCalculateType.All, null);
    });
  },
  /** Whether references have the numbers of rows and columns in place of letters. */
  kwe_isR1C1Mode(): boolean {
    return g_R1C1Mode;
  },
  kwe_setR1C1Mode(isR1C1: boolean): void {
    const { workbook } = this;
    if (!workbook || !this.canEdit() || isR1C1 === g_R1C1Mode || !this.view.editor.close(true)) return;
    this.view.edit(() => setReferenceMode(workbook, isR1C1));
  },
  /** Whether days count from 1904 on, as some programs have it, and not from 1900. */
  kwe_isDate1904(): boolean {
    return this.workbook?.workbookPr.Date1904 === true;
  },
  /** Numbers stay as they are: the days that they stand for are others then. */
  kwe_setDate1904(isFrom1904: boolean): void {
    const { workbook } = this;
    if (!workbook || !this.canEdit() || !this.view.editor.close(true)) return;
    this.view.edit(() => workbook.setDate1904(isFrom1904, true));
  },
  /** Works formulas out again: those of the workbook, or only of the open sheet. New results are no change. */
  kwe_calculate(isOpenSheet = false): void {
    const { workbook } = this;
    if (!workbook || !this.canComment() || !this.view.editor.close(true)) return;
    const type = isOpenSheet ? c_oKweCalculateType.ActiveSheet : c_oKweCalculateType.All;
    if (this.canEdit()) this.view.edit(() => workbook.calculate(type));
    else {
      // Others need not do the same.
      workbook.recalculate(type, this.view.sheet?.getId() ?? null);
      this.view.refresh();
    }
    workbook.customFunctions?.renew();
  },
});
