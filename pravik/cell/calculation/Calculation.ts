import { historyitem_Workbook_DefinedNamesChangeUndo } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { Steps } from '../../common/base/steps.ts';
import type { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { MovedCells } from '../belongings/cellChange.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { DependencyGraph, type Worker } from '../dependencies/DependencyGraph.ts';
import { FormulaNode, type GraphNode, type Reading } from '../dependencies/nodes.ts';
import { readingsOf } from '../dependencies/readingsOf.ts';
import { Spills } from '../dependencies/Spills.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import type { Cell } from '../sheet/Cell.ts';
import {
  type CellFormula,
  type FormulaGraph,
  type RewriteFormula,
  StoredFormula,
  StoredNames,
  setFormulaEngine,
} from '../sheet/formulaServices.ts';
import { inputsOf } from '../sheet/inputTables.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { dropColumns, renameColumns, replaceTables } from '../tables/columnReferences.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { HelpedFormulas, Helper } from './beside/Helper.ts';
import type { FormulaTask } from './beside/messages.ts';
import { putScalar, readCell } from './cellScalars.ts';
import { isDynamicFormula } from './dynamicFormulas.ts';
import { Evaluator, Postponed, ReadCells } from './Evaluator.ts';
import { formatHint } from './formatHint.ts';
import { Endless, Patience } from './Patience.ts';
import { chainOf, type Node, parseFormula } from './parse.ts';
import { type Filling, mostFilled, valuesOf } from './results.ts';
import { dropSheet, moveReferences, moveSheet, renameSheet } from './rewriteFormula.ts';
import { Turns } from './Turns.ts';
import { readFormula, showFormula } from './typedFormula.ts';
import { errors, FormulaError, type Matrix, Reference, type Scalar, Unsupported, type Value } from './values.ts';
import { bordersOf, workOutTable } from './workOutTable.ts';
import './functions/logic.ts';
import './functions/math.ts';
import './functions/statistics.ts';
import './functions/text.ts';
import './functions/dates.ts';
import './functions/lookup.ts';
import './functions/information.ts';
import './functions/financial.ts';
import './functions/forecasts.ts';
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
import './functions/totals.ts';

/** So many rows are read between two looks at the clock. */
const rowsAtOnce = 500;
const cellsIn = ({ r1, c1, r2, c2 }: Range): number => (r2 - r1 + 1) * (c2 - c1 + 1);

interface Place {
  readonly ws: Worksheet;
  readonly row: number;
  readonly col: number;
}
interface Area {
  readonly ws: Worksheet;
  readonly range: Range;
}
/** What happens to a sheet, and how the sheets were before. */
interface SheetChange {
  readonly rename?: { readonly from: string; readonly to: string };
  /** From which place it goes before which other. */
  readonly replace?: { readonly wFI: number; readonly wTI: number };
  readonly name: string | undefined;
  readonly order: readonly string[];
  readonly tables: readonly string[];
}
const cellAt = ({ ws, row, col }: Place): Area => ({ ws, range: new Range(col, row, col, row) });

/** What formulas lose of a table whose cells go: all of it, or some columns. */
function lossOf(
  { DisplayName, Ref, TableColumns }: TablePart,
  bbox: Range,
  offset: CellBase,
  move: (range: Range) => boolean,
): ((formula: string) => string) | null {
  if (!DisplayName || !Ref || offset.row > 0 || offset.col > 0) return null;
  if (!move(Ref.clone())) return (formula) => replaceTables(formula, DisplayName, () => '#REF!');
  if (offset.col === 0 || !bbox.isIntersectForShift(Ref, offset)) return null;
  const names = TableColumns.flatMap(({ Name }, place) =>
    Name && bbox.c1 <= Ref.c1 + place && Ref.c1 + place <= bbox.c2 ? Name.toLowerCase() : [],
  );
  return names.length ? (formula) => dropColumns(formula, DisplayName, new Set(names)) : null;
}

/** Whether a formula uses all that it names: only functions may leave something aside. */
function isPlain(node: Node | null): boolean {
  if (node?.kind === 'sign') return isPlain(node.value);
  if (node?.kind !== 'pair') return node?.kind === 'range' || node?.kind === 'value';
  const { start, links } = chainOf(node);
  return isPlain(start) && links.every(({ second }) => isPlain(second));
}

/** Finds out which formulas a change concerns, and works them out in their order. */
export class Calculation extends StoredNames implements FormulaGraph, HelpedFormulas, Worker {
  private locks = 0;
  private changed: Place[] = [];
  private isAllChanged = false;
  private hasOtherRows = false;
  private readonly graph = new DependencyGraph();
  /** Formulas have moved, or what their names stand for has changed: what reads what is found out anew. */
  private isStale = true;
  private namesAndTables = '';
  private readonly spills = new Spills();
  /** Cells that have come to hold values of a formula, or hold them no longer. */
  private refilled: Area[] = [];
  private read = new ReadCells();
  private patience = new Patience();
  /** Formulas that took too long, and keep the values that they had. */
  private readonly left = new Set<Place>();
  private readonly turns = new Turns(() => this.takeTurn());
  /** Somebody has asked for the results that are being worked out. */
  private isAsked = false;
  /** Works out formulas that take long. */
  private helper: Helper | null = null;
  /** Formulas are worked out again and again. */
  private isCircling = false;
  /** Blocks whose values are to be tried again, once all else is worked out. */
  private readonly dueTables = new Set<FormulaNode>();
  private isTrying = false;

  override addToChangedCell({ ws, nRow, nCol }: { ws: Worksheet; nRow: number; nCol: number }): void {
    this.changed.push({ ws, row: nRow, col: nCol });
  }

  override addToBuildDependencyCell(cell: Cell): void {
    this.addToChangedCell(cell);
  }

  override addToChangedShared(): void {
    this.isStale = true;
  }

  override onNamesChanged(): void {
    this.renew();
  }

  override onCellsMoved(): void {
    this.renew();
  }

  override onRowsShown(): void {
    this.hasOtherRows = true;
  }

  private renew(): void {
    this.helper?.giveBack();
    this.isStale = true;
    this.isAllChanged = true;
  }

  override spillAt(cell: Cell): CellFormula | null {
    return this.spills.at(cell);
  }

  override adoptCell(cell: Cell): boolean {
    return this.spills.adopt(cell);
  }

  override followSpillFormats(): void {
    this.spills.followFormats();
  }

  override foldSpills(ws: Worksheet | null, bbox: Range | null = null): void {
    for (const spill of this.spills.on(ws, bbox)) {
      const range = this.spills.withdraw(spill.formula);
      if (range) this.refilled.push({ ws: spill.ws, range });
      this.changed.push(spill);
    }
  }

  override shift(sheetId: string, bbox: Range, offset: CellBase): void {
    const ws = this.workbook.getWorksheetById(sheetId);
    if (!ws) return;
    const sheet = ws.getName();
    const move = (range: Range): boolean => !bbox.isIntersectForShift(range, offset) || range.forShift(bbox, offset);
    const losses = ws.TableParts.flatMap((table) => lossOf(table, bbox, offset, move) ?? []);
    this.rewriteFormulas((text, own) =>
      losses.reduce((left, loss) => loss(left), moveReferences(text, own, sheet, move)),
    );
  }

  override move(sheetId: string, bbox: Range, offset: CellBase, sheetIdTo: string): void {
    const [sheet, target] = [sheetId, sheetIdTo].map((id) => this.workbook.getWorksheetById(id));
    if (!sheet || !target) return;
    const moved = new MovedCells(sheet, bbox, offset, target, false);
    this.rewriteFormulas((text, own) => moved.formula(text, own, own === ''));
  }

  override prepareChangeSheet(sheetId: string, change: object): unknown {
    const ws = this.workbook.getWorksheetById(sheetId);
    const tables = ws?.TableParts.flatMap(({ DisplayName }) => DisplayName ?? []) ?? [];
    const order = this.workbook.aWorksheets.map((one) => one.getName());
    return { ...change, name: ws?.getName(), order, tables } satisfies SheetChange;
  }

  override changeSheet(prepared: unknown): void {
    const { rename, replace, order } = prepared as SheetChange;
    if (rename) this.rewriteFormulas((text) => renameSheet(text, rename.from, rename.to));
    if (replace) this.rewriteFormulas((text) => moveSheet(text, order, replace.wFI, replace.wTI));
    this.renew();
  }

  override renameColumns(table: string, names: ReadonlyMap<string, string>): void {
    this.rewriteFormulas((text) => renameColumns(text, table, names));
  }

  override removeSheet(prepared: unknown): void {
    const { name, order, tables } = prepared as SheetChange;
    if (name !== undefined)
      this.rewriteFormulas((text) =>
        tables.reduce((left, table) => replaceTables(left, table, () => '#REF!'), dropSheet(text, name, order)),
      );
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
      sheetHistory().Add(g_oUndoRedoWorkbook, item, null, null, data);
    }
    for (const ws of this.workbook.aWorksheets)
      ws.forEachFormula((formula, cell) => {
        const text = cell.getFormula();
        const changed = change(text, ws.getName(), cell.nRow);
        if (changed === text) return;
        const { number, text: letters } = cell;
        const kept = {
          ca: formula.ca,
          cm: formula.getCm(),
          oldValue: number,
          oldValueText: number === null ? letters : null,
        };
        cell.setFormula(changed, false, formula.getArrayFormulaRef(), kept);
      });
  }

  override lockRecal(): void {
    this.locks++;
  }

  override unlockRecal(isCalculating = false): void {
    this.locks = Math.max(0, this.locks - 1);
    if (isCalculating) this.renew();
    this.calcTree();
  }

  override calcTree(isAsked = false): void {
    const hasNews = this.changed.length > 0 || this.refilled.length > 0 || this.isAllChanged || this.hasOtherRows;
    if (this.locks > 0 || !hasNews) return;
    // Changes join what is still being worked out.
    this.leaveTurns();
    this.isAsked ||= isAsked;
    this.begin(new Patience(this.isAsked, this.helper?.isThere));
  }

  private begin(patience: Patience): void {
    this.patience = patience;
    this.turns.start(this.calculate());
  }

  override shareTime(getHelper: (formulas: HelpedFormulas) => Helper): void {
    this.turns.isShared = true;
    this.helper = getHelper(this);
  }

  override get isCalculating(): boolean {
    return this.turns.isAtWork || this.helper?.isAtWork === true;
  }

  override finishCalculation(): void {
    if (this.locks > 0 || !this.isCalculating) return;
    this.interrupt();
    // Who waits can't be helped.
    this.begin(new Patience(this.isAsked));
    this.turns.finish();
  }

  override interrupt(): void {
    this.leaveTurns();
    this.takeBack(this.helper?.giveBack());
  }

  /** The formulas that are left come with the next change. */
  private leaveTurns(): void {
    if (!this.turns.isAtWork) return;
    while (this.graph.isSearching) this.turns.stepShortly();
    this.turns.leave();
    for (const node of this.graph.takeLeft()) this.changed.push(node);
  }

  get isDue(): boolean {
    return this.turns.isDue;
  }

  private takeTurn(): void {
    const { handlers, loadCells } = this.workbook;
    if (this.locks > 0) return;
    this.locks++;
    for (const cell of loadCells) cell.saveContent(true);
    try {
      this.turns.run();
      if (!this.turns.isAtWork) this.helper?.begin();
    } finally {
      this.locks--;
    }
    if (this.isTrying) return;
    if (!this.isCalculating && this.dueTables.size > 0) this.tryTables();
    if (this.turns.isShared) handlers?.trigger('calculationTurn', this.isCalculating);
    if (!this.isCalculating) this.end();
  }

  private tryTables(): void {
    const due = [...this.dueTables];
    this.dueTables.clear();
    const { isAsked } = this;
    const history = sheetHistory();
    const patience = new Patience();
    this.isTrying = true;
    history.TurnOff();
    try {
      for (const node of due) {
        const { ws, fills, formula } = node;
        const inputs = inputsOf(formula.getFormula());
        if (!fills || !inputs || cellsIn(fills) > mostFilled) continue;
        const values = workOutTable(ws, fills, inputs, () => {
          this.isAsked = true;
          this.calcTree();
          this.finishCalculation();
          return !patience.isOver;
        });
        if (values) {
          this.putAll(node, values);
          this.refilled.push({ ws, range: fills });
        } else this.leave(node);
      }
      // What reads the results comes now; blocks that do so come with the next change.
      this.calcTree(true);
      this.finishCalculation();
    } finally {
      history.TurnOn();
      this.isTrying = false;
      this.isAsked = isAsked;
    }
  }

  private end(): void {
    this.isAsked = false;
    if (this.left.size > 0) this.workbook.handlers?.trigger('endlessFormulas', Array.from(this.left, cellAt));
    this.left.clear();
  }

  // Formulas that take long are worked out beside the page, and come back here.

  private placeOf({ sheet, row, col }: FormulaTask): Place | null {
    const ws = this.workbook.getWorksheet(sheet);
    return ws && { ws, row, col };
  }

  private takeBack(tasks: readonly FormulaTask[] = []): void {
    for (const task of tasks) {
      const place = this.placeOf(task);
      if (place) this.changed.push(place);
    }
  }

  onResult(task: FormulaTask, values: Matrix | null): void {
    const place = this.placeOf(task);
    const node = place && this.graph.get(place.ws, place.row, place.col);
    if (node && values) {
      this.show(node, values);
      this.refilled.push({ ws: node.ws, range: node.fills ?? cellAt(node).range });
    }
    this.goOnAfterHelp();
  }

  onEndless(task: FormulaTask): void {
    const place = this.placeOf(task);
    const node = place && this.graph.get(place.ws, place.row, place.col);
    if (node) this.leave(node);
    this.goOnAfterHelp();
  }

  onHelpEnded(tasks: readonly FormulaTask[]): void {
    this.takeBack(tasks);
    this.goOnAfterHelp();
  }

  private goOnAfterHelp(): void {
    if (this.changed.length > 0 || this.refilled.length > 0) this.calcTree(true);
    else this.takeTurn();
  }

  writeWorkbook(): Uint8Array<ArrayBuffer> {
    return new BinaryFileWriter(this.workbook).Write().slice();
  }

  /** Works out a formula that stands in a cell, without a look at the clock. Null: it can't be worked out here. */
  workOutAlone(text: string, { ws, row, col }: Place, filling: Filling): Matrix | null {
    const node = parseFormula(text);
    const isArray = filling !== 'cell';
    const longest = Number.POSITIVE_INFINITY;
    const evaluator = new Evaluator(ws, row, col, this.nameOf, new ReadCells(), isArray, undefined, longest);
    try {
      return node && valuesOf(evaluator, node, filling);
    } catch (error) {
      if (error instanceof Unsupported) return null;
      throw error;
    }
  }

  private *calculate(): Steps {
    const isWaiting = this.workbook.calcPr.isManual && !this.isAsked;
    const isNewGraph = this.isStale || this.namesAndTables !== this.describeNames();
    if (isNewGraph) yield* this.build();
    if (this.hasOtherRows) for (const node of this.graph.all()) if (node.isOfShownRows) this.changed.push(node);
    this.hasOtherRows = false;
    const { changed, isAllChanged } = this;
    if (!isWaiting) {
      this.changed = [];
      this.isAllChanged = false;
    }
    // A new graph knows the formulas of changed cells.
    const own = this.update(isNewGraph && isAllChanged && !isWaiting ? [] : changed);
    // Somebody who calculates by hand sees what a new formula gives, and the rest when they ask for it.
    if (isWaiting) for (const node of own) this.isNew(node) && this.workOut(node, true);
    else
      yield* this.workOutAll(
        isAllChanged ? this.graph.all() : [...own, ...this.usersOf(changed), ...this.graph.restless],
      );
  }

  private isNew({ ws, row, col }: Place): boolean {
    let isNew = false;
    ws._getCellNoEmpty(row, col, (cell) => {
      isNew = cell?.isNullText() ?? false;
    });
    return isNew;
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

  // What reads what

  /** Tells when a name or a table means other cells than before. */
  private describeNames(): string {
    const names = this.defNames.map(({ Name, Ref, LocalSheetId }) => `${LocalSheetId} ${Name} ${Ref}`);
    const tables = this.workbook.aWorksheets.flatMap((ws) =>
      ws.TableParts.map(({ DisplayName, Ref }) => `${ws.getId()} ${DisplayName} ${Ref?.getName()}`),
    );
    return [...names, ...tables].join('\n');
  }

  private *build(): Steps {
    this.isStale = true;
    const names = this.describeNames();
    this.isAllChanged ||= this.namesAndTables !== '' && this.namesAndTables !== names;
    this.graph.clear();
    for (const ws of this.workbook.aWorksheets)
      for (let row = 0; row < ws.getRowsCount(); row += rowsAtOnce) {
        ws.forEachFormula(
          (formula, cell) => this.addFormula(formula, cell.getFormula(), ws, cell.nRow, cell.nCol),
          new Range(0, row, gc_nMaxCol0, row + rowsAtOnce - 1),
        );
        if (this.isDue) yield;
      }
    this.namesAndTables = names;
    this.isStale = false;
  }

  private addFormula(formula: CellFormula, text: string, ws: Worksheet, row: number, col: number): FormulaNode {
    const node = parseFormula(text);
    const read = node ? readingsOf(node, ws, row, col, this.nameOf) : undefined;
    const block = inputsOf(text) && formula.getArrayFormulaRef();
    const borders = block ? bordersOf(block).map((range): Reading => ({ ws, range })) : [];
    const readings = read && borders.length ? { ...read, readings: [...read.readings, ...borders] } : read;
    const added = new FormulaNode(ws, row, col, formula, node, readings);
    this.askForLinked(added);
    this.graph.add(added);
    if (added.isDynamic) this.spills.take(formula, added);
    return added;
  }

  /** A new formula may read cells of another workbook of which nothing is known yet. */
  private askForLinked({ readings }: FormulaNode): void {
    let isUnknown = false;
    for (const { ws, range } of readings)
      isUnknown = ws.workbook.linkOwner?.reference.addUnknown(ws.getName(), range) || isUnknown;
    if (isUnknown) this.workbook.handlers?.trigger('unknownLinks');
  }

  /** Takes in which cells have other formulas now. Answers the formulas of changed cells. */
  private update(changed: readonly Place[]): Set<FormulaNode> {
    const found = new Set<FormulaNode>();
    for (const { ws, row, col, formula } of this.spills.lost()) {
      const range = this.spills.withdraw(formula);
      if (range) this.refilled.push({ ws, range });
      const node = this.graph.get(ws, row, col);
      if (node?.formula === formula) this.graph.remove(node);
    }
    for (const { ws, row, col } of changed) {
      let node = this.graph.get(ws, row, col);
      ws._getCellNoEmpty(row, col, (cell) => {
        const own = cell?.formulaParsed;
        const formula = own && (!own.getArrayFormulaRef() || own.checkFirstCellArray(cell)) ? own : null;
        if (node?.formula === formula) return;
        if (node) this.graph.remove(node);
        node = formula ? this.addFormula(formula, cell!.getFormula(), ws, row, col) : undefined;
      });
      if (node) found.add(node);
    }
    return found;
  }

  /** What reads changed cells, fills them or would fill them. */
  private usersOf(changed: readonly Place[]): GraphNode[] {
    const found: GraphNode[] = [];
    for (const { ws, row, col } of changed) {
      this.graph.collect(ws, new Range(col, row, col, row), found);
      for (const place of this.spills.concernedBy({ ws, row, col })) {
        const node = this.graph.get(place.ws, place.row, place.col);
        if (node) found.push(node);
      }
    }
    return found;
  }

  // Results

  private *workOutAll(starts: Iterable<GraphNode>): Steps {
    this.read = new ReadCells();
    yield* this.graph.run([...starts, ...this.takeRefilled()], this);
    // Values that fill other cells than before concern those who read these.
    for (let rounds = this.spills.size; this.refilled.length > 0 && rounds >= 0; rounds--) {
      this.read = new ReadCells();
      if (rounds > 0) yield* this.graph.run(this.takeRefilled(), this);
      else this.giveUpFilling();
    }
  }

  private takeRefilled(): GraphNode[] {
    const found: GraphNode[] = [];
    for (const { ws, range } of this.refilled) this.graph.collect(ws, range, found);
    this.refilled = [];
    return found;
  }

  /** Formulas that read what they fill find no end. */
  private giveUpFilling(): void {
    for (const { ws, range } of this.refilled)
      for (const { formula, row, col } of this.spills.on(ws, range)) {
        this.spills.withdraw(formula);
        this.put({ ws, row, col }, errors.spill);
      }
    this.refilled = [];
  }

  private put({ ws, row, col }: Place, value: Scalar): void {
    ws._getCell(row, col, (cell) => {
      putScalar(cell, value);
      // Somebody may work with the cell still, while other formulas read its record.
      cell.saveContent(true);
    });
  }

  workOut(node: FormulaNode, isLast: boolean): boolean {
    const { ws, row, col, fills, isDynamic } = node;
    if (this.helper?.isAtWork) this.helper.drop(ws.getIndex(), row, col);
    if (fills && inputsOf(node.formula.getFormula())) {
      if (!this.isTrying) this.dueTables.add(node);
      return true;
    }
    if (this.patience.isOver) return this.leave(node);
    const isWaiting = node.isWandering ? this.waitingFor(node, isLast) : undefined;
    const { longestFormula } = this.patience;
    const evaluator = new Evaluator(ws, row, col, this.nameOf, this.read, fills !== null, isWaiting, longestFormula);
    try {
      // A formula that nobody here can read keeps the value that it came with. So does one that fills half a sheet.
      if (!node.node || (fills && !isDynamic && cellsIn(fills) > mostFilled)) throw new Unsupported('');
      this.show(node, valuesOf(evaluator, node.node, fillingOf(node)));
    } catch (error) {
      if (error instanceof Postponed) {
        if (!isLast) return false;
        // It has found itself among the cells that it looks for.
        this.sayCycle([node]);
        return true;
      }
      if (error instanceof Endless) return this.handOver(node);
      if (!(error instanceof Unsupported)) throw error;
      const isLinked = node.readings.some((one) => one.ws.workbook.linkOwner);
      if (this.isNew(node)) this.put(node, isLinked ? errors.ref : errors.name);
    }
    return true;
  }

  /** Puts what a formula gives into its cells. */
  private show(node: FormulaNode, values: Matrix): void {
    const { ws, row, col, formula } = node;
    const before = formula.getVm() === null ? null : readCell(ws, row, col);
    this.putAll(node, values);
    // What a file says of a value besides is true of that one alone.
    if (formula.getVm() !== null && readCell(ws, row, col) !== before) formula.setVm(null);
  }

  private putAll(node: FormulaNode, values: Matrix): void {
    const { ws, row, col, fills, isDynamic } = node;
    if (isDynamic) {
      this.fill(node, values);
      return;
    }
    const { r1, c1, r2, c2 } = fills ?? new Range(col, row, col, row);
    for (let r = r1; r <= r2; r++)
      for (let c = c1; c <= c2; c++) {
        const line = values.length === 1 ? values[0] : values[r - r1];
        const value = line && (line.length === 1 ? line[0] : line[c - c1]);
        this.put({ ws, row: r, col: c }, value === undefined ? errors.na : value);
      }
  }

  /** A formula takes too long for the page. */
  private handOver(node: FormulaNode): true {
    if (!this.patience.hasHelp || this.isCircling) return this.leave(node);
    this.patience.lose();
    const { ws, row, col } = node;
    let formula = '';
    ws._getCellNoEmpty(row, col, (cell) => {
      formula = cell?.getFormula() ?? '';
    });
    this.helper!.add({ sheet: ws.getIndex(), row, col, formula, filling: fillingOf(node) });
    return true;
  }

  private leave(node: FormulaNode): true {
    this.left.add(node);
    if (this.isNew(node)) this.put(node, errors.num);
    return true;
  }

  /** Which cells a formula can't have yet that finds out only by itself what it reads. */
  private waitingFor({ ws, row, col }: FormulaNode, isLast: boolean): typeof this.isWaiting | undefined {
    if (!isLast) return this.isWaiting;
    const mayCircle = this.isCircling || this.workbook.calcPr.iterate === true;
    return mayCircle ? undefined : (sheet, range) => sheet === ws && range.contains(col, row);
  }
  private readonly isWaiting = (ws: Worksheet, range: Range): boolean => this.graph.isWaiting(ws, range);

  private fill(node: FormulaNode, values: Matrix): void {
    const { ws, formula } = node;
    const before = node.fills!;
    const place = { ws, row: node.row, col: node.col };
    const target = new Range(node.col, node.row, node.col + values[0]!.length - 1, node.row + values.length - 1);
    if (!target.isOneCell() && node.readings.some((one) => one.ws === ws && one.range.isIntersect(target))) {
      // It would fill what it reads.
      const range = this.spills.withdraw(formula);
      if (range) this.refilled.push({ ws, range });
      this.sayCycle([node]);
      return;
    }
    const filled = this.spills.put(formula, place, values);
    this.put(place, filled ? (values[0]?.[0] ?? null) : errors.spill);
    if (!node.fills!.isEqual(before)) this.refilled.push({ ws, range: before.union(node.fills!) });
  }

  *workOutCycle(nodes: readonly FormulaNode[]): Steps {
    const { calcPr } = this.workbook;
    const isIterating = calcPr.iterate === true;
    // A search may go through its own cell and not use it: then the results stay as they are.
    const most = isIterating ? Math.min(calcPr.iterateCount || usualIterations, mostIterations) : stepsToRest;
    const least = isIterating ? (calcPr.iterateDelta ?? usualDelta) : Number.MIN_VALUE;
    let change = Number.POSITIVE_INFINITY;
    for (let count = 0; count < most && change >= least && !this.patience.isOver; count++) {
      change = nodes.reduce((largest, node) => Math.max(largest, this.repeat(node)), 0);
      if (this.isDue) yield;
    }
    this.read = new ReadCells();
    if (isIterating || (change < least && !nodes.every(({ node }) => isPlain(node)) && !this.isCircle(nodes))) return;
    this.sayCycle(nodes);
  }

  /** Whether formulas that name each other really use each other: conditions may lead elsewhere. */
  private isCircle(nodes: readonly FormulaNode[]): boolean {
    if (nodes.length > mostFollowed) return false;
    const used = new Map(nodes.map((node) => [node, this.usedBy(node, nodes)]));
    // Whoever uses nothing of what is left is no part of a circle.
    for (let count = -1; count !== used.size; ) {
      count = used.size;
      for (const [node, others] of used) if (!others.some((other) => used.has(other))) used.delete(node);
    }
    return used.size > 0;
  }

  private usedBy({ ws, row, col, fills, node }: FormulaNode, among: readonly FormulaNode[]): FormulaNode[] {
    const found = new Set<FormulaNode>();
    const evaluator = new Evaluator(ws, row, col, this.nameOf, this.read, fills !== null);
    evaluator.onUse = (cells) => {
      for (const other of among)
        if (other.ws === cells.ws && (other.fills ?? cellAt(other).range).isIntersect(cells.range)) found.add(other);
    };
    try {
      if (node) evaluator.run(node);
    } catch (error) {
      if (!(error instanceof Unsupported || error instanceof Postponed)) throw error;
    }
    return [...found];
  }

  private sayCycle(nodes: readonly FormulaNode[]): void {
    for (const node of nodes) this.put(node, 0);
    this.workbook.handlers?.trigger('circularReference', nodes.map(cellAt));
  }

  /** Works a formula out once more. Answers how much its result has changed. */
  private repeat(node: FormulaNode): number {
    const { ws, row, col } = node;
    const before = readCell(ws, row, col);
    this.read = new ReadCells();
    this.isCircling = true;
    this.workOut(node, true);
    this.isCircling = false;
    const after = readCell(ws, row, col);
    if (before === after) return 0;
    const isNumber = typeof after === 'number' && (typeof before === 'number' || before === null);
    return isNumber ? Math.abs(after - (before ?? 0)) : 1;
  }
}

const stepsToRest = 3;
/** Of longer rows of formulas nobody finds out what they use. */
const mostFollowed = 500;
const usualIterations = 100;
const mostIterations = 32_767;
const usualDelta = 0.001;

const fillingOf = ({ fills, isDynamic }: FormulaNode): Filling => (isDynamic ? 'spill' : fills ? 'array' : 'cell');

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

function functionOf(
  text: string,
  names: readonly string[],
  ws: Worksheet,
): (values: readonly number[]) => number | string {
  // The sum is a number, whatever the formula comes to.
  const node = parseFormula(`0+(${text})`);
  const { nameOf } = ws.workbook.dependencyFormulas as Calculation;
  return (values) => {
    const evaluator = new Evaluator(ws, 0, 0, nameOf, new ReadCells());
    const given = names.map((name, place) => [name, values[place]] as const);
    try {
      const value = node ? evaluator.withNames(given, () => evaluator.scalar(evaluator.run(node))) : errors.name;
      return value instanceof FormulaError ? value.text : Number(value);
    } catch (error) {
      if (error instanceof Unsupported) return errors.name.text;
      throw error;
    }
  };
}

/** From here on, workbooks calculate their formulas. */
export const startCalculation = (): void =>
  setFormulaEngine({
    createFormula: (text, parent, ws) => new StoredFormula(text, parent, ws),
    createGraph: (workbook) => new Calculation(workbook),
    read: readFormula,
    show: showFormula,
    formatHint,
    isDynamic: (text, ws) =>
      isDynamicFormula(text, ws, (name) => (ws.workbook.dependencyFormulas as Calculation).nameOf(name, ws)),
    evaluate(text, ws, row, col) {
      const found = workOutText(text, ws, row, col, (evaluator, value) => evaluator.scalar(value));
      return found instanceof FormulaError ? null : found;
    },
    functionOf,
    findCells: (text, ws, row, col) =>
      workOutText(text, ws, row, col, (_evaluator, value) => (value instanceof Reference ? value : null)),
  });
