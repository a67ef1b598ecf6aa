import { historyitem_Workbook_DefinedNamesChangeUndo } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import type { CellBase } from '../base/CellBase.ts';
import { Range } from '../base/Range.ts';
import { MovedCells } from '../belongings/cellChange.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import type { Cell } from '../sheet/Cell.ts';
import {
  type FormulaGraph,
  type RewriteFormula,
  StoredFormula,
  StoredNames,
  setFormulaEngine,
} from '../sheet/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { renameColumns } from '../tables/columnReferences.ts';
import { Evaluator, ReadCells } from './Evaluator.ts';
import { formatHint } from './formatHint.ts';
import { type Node, parseFormula } from './parse.ts';
import { RangeUsers } from './RangeUsers.ts';
import { dropSheet, moveReferences, renameSheet } from './rewriteFormula.ts';
import { tableRange } from './tableRange.ts';
import { readFormula, showFormula } from './typedFormula.ts';
import { errors, Failure, FormulaError, Reference, type Scalar, Unsupported, type Value } from './values.ts';
import './functions/logic.ts';
import './functions/math.ts';
import './functions/statistics.ts';
import './functions/text.ts';
import './functions/dates.ts';
import './functions/lookup.ts';
import './functions/information.ts';
import './functions/financial.ts';
import './functions/arrays.ts';
import './functions/databases.ts';
import './functions/distributions.ts';
import './functions/engineering.ts';
import './functions/lambda.ts';
import './functions/money.ts';
import './functions/numbers.ts';
import './functions/places.ts';
import './functions/samples.ts';
import './functions/securities.ts';
import './functions/texts.ts';

/** A cell with a formula, and what that uses. */
interface FormulaCell {
  readonly ws: Worksheet;
  readonly row: number;
  readonly col: number;
  readonly node: Node | null;
  /** The cells that an array formula fills. */
  readonly fills: Range | null;
  /** How many formulas that it uses are still to be worked out. */
  waiting: number;
}

/** Functions whose results change without a change of any cell that they name. */
const restless = new Set(['NOW', 'TODAY', 'RAND', 'RANDARRAY', 'RANDBETWEEN', 'OFFSET', 'INDIRECT', 'CELL', 'INFO']);
const keyOf = (row: number, col: number): number => row * 16_384 + col;
const mostDepth = 8;
const mostFilled = 4_000_000;
const cellsIn = ({ r1, c1, r2, c2 }: Range): number => (r2 - r1 + 1) * (c2 - c1 + 1);

interface Place {
  readonly ws: Worksheet;
  readonly row: number;
  readonly col: number;
}

/** Finds out which formulas a change concerns, and works them out in their order. */
export class Calculation extends StoredNames implements FormulaGraph {
  private locks = 0;
  private changed: Place[] = [];
  private isAllChanged = false;
  /** Formulas have come, gone or moved: what uses what is found out anew. */
  private isStale = true;
  private formulas: FormulaCell[] = [];
  private restless: FormulaCell[] = [];
  private readonly at = new Map<Worksheet, Map<number, FormulaCell>>();
  private readonly single = new Map<Worksheet, Map<number, FormulaCell[]>>();
  private readonly ranges = new Map<Worksheet, RangeUsers<FormulaCell>>();

  override addToChangedCell({ ws, nRow, nCol }: { ws: Worksheet; nRow: number; nCol: number }): void {
    if (this.at.get(ws)?.has(keyOf(nRow, nCol))) this.isStale = true;
    this.changed.push({ ws, row: nRow, col: nCol });
  }

  override addToBuildDependencyCell({ ws, nRow, nCol }: Cell): void {
    this.isStale = true;
    this.changed.push({ ws, row: nRow, col: nCol });
  }

  override addToChangedShared(): void {
    this.isStale = true;
  }

  private renew(): void {
    this.isStale = true;
    this.isAllChanged = true;
  }

  override shift(sheetId: string, bbox: Range, offset: CellBase): void {
    const sheet = this.workbook.getWorksheetById(sheetId)?.getName();
    if (sheet === undefined) return;
    const move = (range: Range): boolean => !bbox.isIntersectForShift(range, offset) || range.forShift(bbox, offset);
    this.rewriteFormulas((text, own) => moveReferences(text, own, sheet, move));
  }

  override move(sheetId: string, bbox: Range, offset: CellBase, sheetIdTo: string): void {
    const [sheet, target] = [sheetId, sheetIdTo].map((id) => this.workbook.getWorksheetById(id));
    if (!sheet || !target) return;
    const moved = new MovedCells(sheet, bbox, offset, target, false);
    this.rewriteFormulas((text, own) => moved.formula(text, own));
  }

  override prepareChangeSheet(sheetId: string, change: object): unknown {
    return { ...change, name: this.workbook.getWorksheetById(sheetId)?.getName() };
  }

  override changeSheet(prepared: unknown): void {
    const { rename } = prepared as { rename?: { from: string; to: string } };
    if (rename) this.rewriteFormulas((text) => renameSheet(text, rename.from, rename.to));
    this.renew();
  }

  override renameColumns(table: string, names: ReadonlyMap<string, string>): void {
    this.rewriteFormulas((text) => renameColumns(text, table, names));
  }

  override removeSheet(prepared: unknown): void {
    const { name } = prepared as { name?: string };
    if (name !== undefined) this.rewriteFormulas((text) => dropSheet(text, name));
    this.renew();
  }

  /** Changes the texts of all formulas and names. An undo has them in steps of their own. */
  override rewriteFormulas(change: RewriteFormula): void {
    this.renew();
    if (this.workbook.bUndoChanges || this.workbook.bRedoChanges) return;
    for (const name of this.defNames) {
      const from = name.Ref;
      name.Ref = change(from, '', 0);
      if (name.Ref === from) continue;
      const data = new UndoRedoData_FromTo({ name, Ref: from }, { name, Ref: name.Ref });
      const item = historyitem_Workbook_DefinedNamesChangeUndo;
      sheetHistory().Add(g_oUndoRedoWorkbook, item, null, null, data, true);
    }
    for (const ws of this.workbook.aWorksheets)
      ws.forEachFormula((formula, cell) => {
        const text = cell.getFormula();
        const changed = change(text, ws.getName(), cell.nRow);
        if (changed === text) return;
        const { number, text: letters } = cell;
        const kept = { ca: formula.ca, oldValue: number, oldValueText: number === null ? letters : null };
        cell.setFormula(changed, false, formula.getArrayFormulaRef(), kept);
      });
  }

  override lockRecal(): void {
    this.locks++;
  }

  override unlockRecal(isCalculating = false): void {
    this.locks = Math.max(0, this.locks - 1);
    // What an undo has put back, it has not told cell by cell.
    if (isCalculating) this.renew();
    if (isCalculating) this.calcTree();
  }

  override calcTree(): void {
    if (this.locks > 0 || (!this.changed.length && !this.isAllChanged)) return;
    const { changed, isAllChanged } = this;
    this.changed = [];
    this.isAllChanged = false;
    if (this.isStale) this.build();
    if (!this.formulas.length) return;
    this.locks++;
    for (const cell of this.workbook.loadCells) cell.saveContent(true);
    try {
      this.workOut(isAllChanged ? this.formulas : this.concerned(changed));
    } finally {
      this.locks--;
    }
  }

  /** What a defined name stands for: that of the sheet comes before that of the workbook. */
  readonly nameOf = (name: string, ws: Worksheet): string | undefined => {
    const wanted = name.toLowerCase();
    const found = this.defNames.filter(({ Name }) => Name.toLowerCase() === wanted);
    const own =
      found.find(({ LocalSheetId }) => LocalSheetId === ws.getId()) ??
      found.find(({ LocalSheetId }) => LocalSheetId === null);
    return own?.Ref;
  };

  // What uses what

  private build(): void {
    this.isStale = false;
    this.formulas = [];
    this.restless = [];
    for (const index of [this.at, this.single, this.ranges]) index.clear();
    for (const ws of this.workbook.aWorksheets) {
      const own = new Map<number, FormulaCell>();
      this.at.set(ws, own);
      ws.forEachFormula((formula, cell) => {
        const { nRow: row, nCol: col } = cell;
        const fills = formula.getArrayFormulaRef();
        const formulaCell = { ws, row, col, node: parseFormula(cell.getFormula()), fills, waiting: 0 };
        this.formulas.push(formulaCell);
        own.set(keyOf(row, col), formulaCell);
        if (formulaCell.node) this.collect(formulaCell.node, formulaCell, 0);
      });
    }
  }

  private collect(node: Node, user: FormulaCell, depth: number): void {
    const inner = (next: Node | null): void => {
      if (next) this.collect(next, user, depth);
    };
    switch (node.kind) {
      case 'range': {
        const ws = node.sheet === null ? user.ws : this.workbook.getWorksheetByName(node.sheet);
        if (ws) this.use(ws, node.range, user);
        break;
      }
      case 'table':
      case 'name': {
        const text = node.kind === 'name' ? this.nameOf(node.name, user.ws) : undefined;
        const named = text === undefined ? null : parseFormula(text);
        if (named && depth < mostDepth) this.collect(named, user, depth + 1);
        else if (!named) {
          const reference = this.tableCells(node.name, node.kind === 'table' ? node.parts : '', user.row);
          if (reference) this.use(reference.ws, reference.range, user);
        }
        break;
      }
      case 'call':
        if (restless.has(node.name)) this.restless.push(user);
        node.args.forEach(inner);
        break;
      case 'apply':
        inner(node.target);
        node.args.forEach(inner);
        break;
      case 'unknown':
        node.parts.forEach(inner);
        break;
      case 'sign':
        inner(node.value);
        break;
      case 'pair':
        inner(node.first);
        inner(node.second);
    }
  }

  private tableCells(name: string, parts: string, row: number): Reference | null {
    try {
      return tableRange(this.workbook, name, parts, row);
    } catch (error) {
      if (error instanceof Failure) return null;
      throw error;
    }
  }

  private use(ws: Worksheet, range: Range, user: FormulaCell): void {
    if (range.isOneCell()) {
      const cells = this.single.get(ws) ?? new Map<number, FormulaCell[]>();
      this.single.set(ws, cells);
      const key = keyOf(range.r1, range.c1);
      const users = cells.get(key);
      if (users) users.push(user);
      else cells.set(key, [user]);
      return;
    }
    const ranges = this.ranges.get(ws) ?? new RangeUsers<FormulaCell>();
    this.ranges.set(ws, ranges);
    ranges.add(range, user);
  }

  private usersOf({ ws, row, col }: Place): FormulaCell[] {
    const users = [...(this.single.get(ws)?.get(keyOf(row, col)) ?? [])];
    this.ranges.get(ws)?.collect(row, col, users);
    return users;
  }

  /** The formulas that changed cells concern, directly or through others. */
  private concerned(changed: readonly Place[]): FormulaCell[] {
    const found = new Set<FormulaCell>(this.restless);
    for (const place of changed) {
      const own = this.at.get(place.ws)?.get(keyOf(place.row, place.col));
      if (own) found.add(own);
      for (const user of this.usersOf(place)) found.add(user);
    }
    // A set that grows while it is walked is walked to its end.
    for (const formula of found) for (const user of this.usersOf(formula)) found.add(user);
    return [...found];
  }

  /** Each formula waits for those that it uses. Those that wait for each other come last. */
  private workOut(formulas: readonly FormulaCell[]): void {
    const left = new Set(formulas);
    // A formula comes after all that change the cells which it reads: what was read once stays true.
    const read = new ReadCells();
    for (const formula of formulas) formula.waiting = 0;
    for (const formula of formulas)
      for (const user of this.usersOf(formula)) if (left.has(user) && user !== formula) user.waiting++;
    const ready = formulas.filter(({ waiting }) => waiting === 0);
    for (let next = ready.pop(); next; next = ready.pop()) {
      left.delete(next);
      this.calculate(next, read);
      for (const user of this.usersOf(next)) if (left.has(user) && --user.waiting === 0) ready.push(user);
    }
    for (const formula of left) this.calculate(formula, new ReadCells());
  }

  private calculate({ ws, row, col, node, fills }: FormulaCell, read: ReadCells): void {
    const evaluator = new Evaluator(ws, row, col, this.nameOf, read, fills !== null);
    const isEndless = fills !== null && cellsIn(fills) > mostFilled;
    let values: readonly (readonly Scalar[])[];
    try {
      // A formula that nobody here can read keeps the value that it came with. So does one that fills half a sheet.
      if (!node || isEndless) throw new Unsupported('');
      const value = evaluator.run(node);
      values = fills ? evaluator.matrix(value) : [[evaluator.scalar(value)]];
    } catch (error) {
      if (!(error instanceof Unsupported)) throw error;
      let isNew = false;
      ws._getCellNoEmpty(row, col, (cell) => {
        isNew = cell?.isNullText() ?? false;
      });
      if (!isNew) return;
      values = [[errors.name]];
    }
    const { r1, c1, r2, c2 } = (isEndless ? null : fills) ?? new Range(col, row, col, row);
    for (let r = r1; r <= r2; r++)
      for (let c = c1; c <= c2; c++) {
        const line = values.length === 1 ? values[0] : values[r - r1];
        const value = line && (line.length === 1 ? line[0] : line[c - c1]);
        ws._getCell(r, c, (cell) => {
          put(cell, value === undefined ? errors.na : value);
          // Somebody may work with the cell still, while other formulas read its record.
          cell.saveContent(true);
        });
      }
  }
}

/** Gives a cell its result. An empty one counts as 0. */
function put(cell: Cell, value: Scalar): void {
  if (value instanceof FormulaError) {
    cell.setTypeInternal(CellValueType.Error);
    cell.setValueTextInternal(value.text);
  } else if (typeof value === 'string') {
    cell.setTypeInternal(CellValueType.String);
    cell.setValueTextInternal(value);
  } else {
    cell.setTypeInternal(typeof value === 'boolean' ? CellValueType.Bool : CellValueType.Number);
    cell.setValueNumberInternal(Number(value ?? 0));
  }
}

/** Works out a formula that stands in no cell. */
function workOutText<Answer>(
  text: string,
  ws: Worksheet,
  row: number,
  col: number,
  answer: (evaluator: Evaluator, value: Value) => Answer,
): Answer | null {
  const node = parseFormula(text);
  const { nameOf } = ws.workbook.dependencyFormulas as Calculation;
  try {
    const evaluator = new Evaluator(ws, row, col, nameOf, new ReadCells());
    return node && answer(evaluator, evaluator.run(node));
  } catch (error) {
    if (error instanceof Unsupported) return null;
    throw error;
  }
}

/** From here on, workbooks calculate their formulas. */
export const startCalculation = (): void =>
  setFormulaEngine({
    createFormula: (text, parent, ws) => new StoredFormula(text, parent, ws),
    createGraph: (workbook) => new Calculation(workbook),
    read: readFormula,
    show: showFormula,
    formatHint,
    evaluate(text, ws, row, col) {
      const found = workOutText(text, ws, row, col, (evaluator, value) => evaluator.scalar(value));
      return found instanceof FormulaError ? null : found;
    },
    findCells: (text, ws, row, col) =>
      workOutText(text, ws, row, col, (_evaluator, value) => (value instanceof Reference ? value : null)),
  });
