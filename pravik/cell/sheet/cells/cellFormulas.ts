import * as items from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CellBase } from '../../base/CellBase.ts';
import { Range } from '../../base/Range.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import { UndoRedoData_ArrayFormula, UndoRedoData_CellSimpleData } from '../../history/UndoRedoData.ts';
import { g_oUndoRedoArrayFormula, g_oUndoRedoCell } from '../../history/undoRedoClasses.ts';
import { dynamicArrayNumber } from '../../metadata/dynamicArrays.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import type { ArrayFormula } from '../worksheetLimits.ts';
import { CCellValue } from './CCellValue.ts';
import { CCellWithFormula } from './CCellWithFormula.ts';
import type { Cell } from './Cell.ts';
import { type CellFormula, formulaEngine } from './formulaServices.ts';

/** So many cells get an array formula; where it has more, only those that are there. */
export const mostFilled = 1_000_000;

/** What a formula brings along besides its text. */
export interface FormulaProps {
  ca?: boolean | null;
  aca?: boolean | null;
  cm?: number | null;
  vm?: number | null;
  /** The value until the formula is calculated. Some never are: those that ask for what isn't there keep what they came with. */
  oldValue?: CCellValue | null;
  /** What the cells have stays until then. */
  isValueKept?: boolean;
  /** The same formula as it was before its cells went elsewhere. */
  former?: CellFormula;
}

export const cellFormulas = methodsOf<Cell>()({
  isFormula(): boolean {
    return this.formulaParsed !== null;
  },

  getFormulaParsed(): CellFormula | null {
    return this.formulaParsed;
  },

  /** The formula's text without "=", as it stands in this cell; empty without one. */
  getFormula(): string {
    let text = '';
    this.processFormula((formula) => {
      text = formula.getFormula();
    });
    return text;
  },

  /** Hands over the formula as it applies to this cell: cells that share one see its references from their own place. */
  processFormula(callback: (formula: CellFormula) => void): void {
    const formula = this.formulaParsed;
    if (!formula) return;
    const { parent } = formula;
    const base = formula.getShared()?.base;
    if (!base || !parent || (base.nRow === this.nRow && base.nCol === this.nCol)) {
      callback(formula);
      return;
    }
    const [rows, cols] = [this.nRow - base.nRow, this.nCol - base.nCol];
    const text = formula.Formula;
    const { nRow, nCol } = parent;
    formula.changeOffset(new CellBase(rows, cols), false);
    parent.nRow = this.nRow;
    parent.nCol = this.nCol;
    try {
      callback(formula);
    } finally {
      formula.changeOffset(new CellBase(-rows, -cols), false);
      formula.Formula = text;
      parent.nRow = nRow;
      parent.nCol = nCol;
    }
  },

  /** Gives the cell a formula of its own in place of one that it shares. Answers whether it shared any. */
  transformSharedFormula(): boolean {
    if (!this.formulaParsed?.getShared()) return false;
    this.setFormulaInternal(this.copyFormula(this));
    return true;
  },

  /** The formula's text as a formula of another cell. */
  copyFormula(cell: Cell): CellFormula {
    const { ws, nRow, nCol } = cell;
    const copy = formulaEngine.createFormula(this.getFormula(), new CCellWithFormula(ws, nRow, nCol), ws);
    copy.ca = this.formulaParsed!.ca;
    copy.isTelling = this.formulaParsed!.isTelling;
    copy.setArrayFormulaRef(this.formulaParsed!.getArrayFormulaRef());
    return copy;
  },

  setFormula(text: string, bHistoryUndo = false, formulaRef: Range | null = null, props: FormulaProps = {}): void {
    const { ws, nRow, nCol } = this;
    const formula = formulaEngine.createFormula(text, new CCellWithFormula(ws, nRow, nCol), ws);
    if (props.ca) formula.ca = true;
    if (props.aca) formula.aca = true;
    if (props.cm) formula.setCm(props.cm);
    if (props.vm) formula.setVm(props.vm);
    if (props.former?.isTelling) formula.isTelling = true;
    // What a file says of a value besides stays with the value.
    if (props.former && props.isValueKept) formula.setVm(props.former.getVm());
    if (!formulaRef) {
      this.setFormulaParsed(formula, bHistoryUndo, props);
      return;
    }
    if (!formulaRef.isOneCell() && (formulaRef.r1 !== nRow || formulaRef.c1 !== nCol)) {
      this.rejoinArray(formulaRef, bHistoryUndo);
      return;
    }
    const ref = formulaRef.isOneCell() || props.vm ? this.getRange() : formulaRef;
    const isValueKept = props.isValueKept === true;
    formula.setArrayFormulaRef(ref);
    if (props.cm) {
      if (props.former) ws.workbook.dependencyFormulas.followSpill(props.former, formula);
      // One that spills over its neighbours stays in its own cell.
      this.setFormulaParsed(formula, bHistoryUndo, { isValueKept });
      return;
    }
    const cells = ws.getRange3(ref.r1, ref.c1, ref.r2, ref.c2);
    const fill = (cell: Cell): void => cell.setFormulaParsed(formula, bHistoryUndo, { isValueKept });
    if (ref.getWidth() * ref.getHeight() > mostFilled) cells._foreachNoEmpty(fill);
    else cells._foreach(fill);
  },

  /** An array formula comes with its first cell. One that had something else meanwhile takes part in it again. */
  rejoinArray({ r1, c1 }: Range, bHistoryUndo: boolean): void {
    let formula: CellFormula | null = null;
    this.ws._getCellNoEmpty(r1, c1, (first) => {
      formula = first?.formulaParsed ?? null;
    });
    const filled = (formula as CellFormula | null)?.getArrayFormulaRef();
    if (!formula || formula === this.formulaParsed || !filled?.contains(this.nCol, this.nRow)) return;
    this.setFormulaParsed(formula, bHistoryUndo);
    // The first cell works out the results of all.
    this.ws.workbook.dependencyFormulas.addToChangedCell({ ws: this.ws, nRow: r1, nCol: c1 });
  },

  /** Gives the formula another text. What it has come to stays until it is worked out again. */
  changeFormula(change: (text: string) => string): void {
    const { formulaParsed: formula } = this;
    const text = this.getFormula();
    const changed = change(text);
    if (!formula || changed === text) return;
    this.setFormula(changed, false, formula.getArrayFormulaRef(), {
      ca: formula.ca,
      aca: formula.aca,
      cm: formula.getCm(),
      isValueKept: true,
      former: formula,
    });
  },

  /** Sets what somebody typed, already in the form of files. It fills as many cells as its result has. */
  setTypedFormula(typed: string): void {
    const { ws, nRow, nCol } = this;
    const text = ws.workbook.takeLinks(typed);
    const isDynamic = !ws.workbook.isPassing && formulaEngine.isDynamic?.(text, ws) === true;
    if (isDynamic)
      this.setFormula(text, false, new Range(nCol, nRow, nCol, nRow), { cm: dynamicArrayNumber(ws.workbook) });
    else this.setFormula(text);
  },

  /** Gives all cells of an array formula another one. This cell is the first of them. */
  changeArrayFormula({ formula, ref }: ArrayFormula, typed: string): void {
    const text = this.readFormula(`=${typed}`);
    if (typeof text !== 'string') return;
    this.setFormula(this.ws.workbook.takeLinks(text), false, ref, {
      ca: formula.ca,
      aca: formula.aca,
      cm: formula.getCm(),
    });
    this.ws.workbook.sortDependency();
  },

  setFormulaParsed(formula: CellFormula, bHistoryUndo = false, props?: FormulaProps): void {
    const { dependencyFormulas: graph } = this.ws.workbook;
    const value = props?.isValueKept || graph.isFollowing ? new CCellValue(this) : null;
    this.setFormulaTemplate(bHistoryUndo, (cell) => {
      cell.setFormulaInternal(formula);
      graph.addToBuildDependencyCell(cell);
      if (value) cell._setValueData(value);
      else if (props?.oldValue) cell._setValueData(props.oldValue);
    });
  },

  /** Changes the formula, and records what the cell held before. */
  setFormulaTemplate(bHistoryUndo: boolean, action: (cell: Cell) => void): void {
    const history = sheetHistory();
    this.leaveSpill();
    const before = history.Is_On() ? this.getValueData() : null;
    if (!this.formulaParsed?.ca) this.cleanText();
    action(this);
    const after = before && this.getValueData();
    // That an array formula has gone is recorded: so is the one that takes its place.
    if (!after || (!before.formulaRef && after.isEqual(before))) return;
    const type = bHistoryUndo ? items.historyitem_Cell_ChangeValueUndo : items.historyitem_Cell_ChangeValue;
    this.addHistory(type, before, after, bHistoryUndo);
  },

  /** Puts another formula in place. `dontTouchPrev` leaves the old one as it is. */
  setFormulaInternal(formula: CellFormula | null, dontTouchPrev = false): void {
    const old = this.formulaParsed;
    if (old && !dontTouchPrev) this.dropFormula(old);
    this.formulaParsed = formula;
    this.setChanged(true);
  },

  dropFormula(old: CellFormula): void {
    const { workbook } = this.ws;
    const shared = old.getShared();
    const array = old.getArrayFormulaRef();
    if (shared) {
      if (shared.ref.isOnTheEdge(this.nCol, this.nRow)) workbook.dependencyFormulas.addToChangedShared(old);
      const index = workbook.workbookFormulas.add(old).getIndexNumber()!;
      this.addHistory(items.historyitem_Cell_RemoveSharedFormula, index, null, true);
      return;
    }
    const text = `=${old.getFormula()}`;
    old.removeDependencies();
    if (!array || !old.checkFirstCellArray(this)) return;
    sheetHistory().Add(
      g_oUndoRedoArrayFormula,
      items.historyitem_ArrayFromula_DeleteFormula,
      this.ws.getId(),
      this.getRange(),
      // One that spills over its neighbours finds out anew how far.
      new UndoRedoData_ArrayFormula(old.getCm() ? this.getRange() : array, text, old.getCm(), old.getVm()),
      // It follows from what takes its place.
      true,
    );
  },

  /** What another cell's formula has put here is no value that an undo brings back: with others, all would have to know it. */
  leaveSpill(): void {
    const { dependencyFormulas: graph } = this.ws.workbook;
    if (!sheetHistory().isCellRecorded || !graph.spillAt(this)) return;
    if (graph.adoptCell(this)) this.ws.recordNewCell(this.nRow, this.nCol);
    graph.foldSpills(this.ws, this.getRange());
  },

  /** Records a change of this cell. */
  addHistory(type: number, before: unknown, after: unknown, isLocal = false, oldStyle?: CellXfs | null): void {
    const { nRow, nCol, ws } = this;
    if (ws.isNewCellRecorded(this) && ws.workbook.dependencyFormulas.adoptCell(this)) ws.recordNewCell(nRow, nCol);
    const data = new UndoRedoData_CellSimpleData(nRow, nCol, before, after, oldStyle);
    sheetHistory().Add(g_oUndoRedoCell, type, this.ws.getId(), null, data, isLocal);
  },
});
