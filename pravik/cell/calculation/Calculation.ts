import { finish, type Steps } from '../../common/base/steps.ts';
import type { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { type RemovedParts, ShiftedCells } from '../belongings/cellChange.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { DependencyGraph, type Worker } from '../dependencies/DependencyGraph.ts';
import { FormulaNode, type GraphNode, type Reading } from '../dependencies/nodes.ts';
import { readingsOf } from '../dependencies/readingsOf.ts';
import { type Spill, Spills } from '../dependencies/Spills.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import {
  type CellFormula,
  type CellReaders,
  type FormulaGraph,
  StoredFormula,
  setFormulaEngine,
} from '../sheet/cells/formulaServices.ts';
import { bordersOf, inputsOf } from '../sheet/inputTables.ts';
import { shiftGetBBox } from '../sheet/ranges/RangeDataManager.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { HelpedFormulas, Helper } from './beside/Helper.ts';
import type { FormulaTask } from './beside/messages.ts';
import { putScalar, readCell } from './cellScalars.ts';
import { turnCircle } from './circles.ts';
import { isDynamicFormula } from './dynamicFormulas.ts';
import { Evaluator, Postponed, ReadCells } from './Evaluator.ts';
import { FollowingFormulas } from './FollowingFormulas.ts';
import { countsTime, formatHint } from './formatHint.ts';
import { movedFormula } from './movedFormula.ts';
import { isMeaningless } from './namesUnknown.ts';
import { Endless, Patience } from './Patience.ts';
import { parseFormula, parseOnce } from './parse.ts';
import { ResultsForAll } from './ResultsForAll.ts';
import { cellsIn, type Filling, fillingOf, mostFilled, resultOf, valueAt, valuesOf } from './results.ts';
import { TableTrials } from './TableTrials.ts';
import { mostLooks } from './Trials.ts';
import { Turns } from './Turns.ts';
import { readFormula, showFormula } from './typedFormula.ts';
import {
  errors,
  FormulaError,
  type Matrix,
  Reference,
  type Scalar,
  Underway,
  Union,
  Unsupported,
  type Value,
} from './values.ts';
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
/** The parts of so many formulas are kept. Those of a million would fill the memory of a phone, and take longer to keep than to read. */
const mostKept = 200_000;
/** So many formulas are worked out before anybody would see the values that a file has for them. */
const fewFormulas = 500;
/** Tables of trials may read each other's results so many times. */
const mostTables = 20;

interface Place {
  readonly ws: Worksheet;
  readonly row: number;
  readonly col: number;
}
interface Area {
  readonly ws: Worksheet;
  readonly range: Range;
}
/**
 * The cells that are others after a shift for who names them: new ones, or those that have come together. Where not all of a
 * row or column moves, ranges that reach further stay, and hold others.
 */
function changedByShift({ bbox, places, offset: { row, col } }: ShiftedCells, isOfLines: boolean): Range[] {
  const changed = isOfLines ? places.map((place) => place.clone()) : [shiftGetBBox(bbox, col !== 0)];
  for (const place of changed) {
    const { r1, c1 } = place;
    if (row < 0) Object.assign(place, { r1: Math.max(0, r1 - 1), ...(isOfLines && { r2: r1 }) });
    if (col < 0) Object.assign(place, { c1: Math.max(0, c1 - 1), ...(isOfLines && { c2: c1 }) });
  }
  // Ranges that reach to the end of the sheet become shorter or longer.
  if (isOfLines) changed.push(new Range(col && gc_nMaxCol0, row && gc_nMaxRow0, gc_nMaxCol0, gc_nMaxRow0));
  return changed;
}

/** The last row of some areas becomes one with that above or, as an undo has them, below it. */
function joinLastRow(noted: Area[]): void {
  const [former, last] = [noted.at(-2), noted.at(-1)];
  if (!former || !last || former.ws !== last.ws) return;
  const { range } = former;
  const { c1, r1, c2, r2 } = last.range;
  const isBeside = range.r2 === r1 - 1 || r2 === range.r1 - 1;
  if (!isBeside || range.c1 !== c1 || range.c2 !== c2) return;
  range.union2(last.range);
  noted.pop();
}

/** An undo may bring thousands of shifts. They don't each follow more areas than these. */
const mostFollowed = 100;

/** One area for each sheet, with what lies between them. */
function joined(areas: readonly Area[]): Area[] {
  const ranges = new Map<Worksheet, Range>();
  for (const { ws, range } of areas) ranges.set(ws, ranges.get(ws)?.union(range) ?? range);
  return Array.from(ranges, ([ws, range]) => ({ ws, range }));
}

const cellAt = ({ ws, row, col }: Place): Area => ({ ws, range: new Range(col, row, col, row) });

/** Finds out which formulas a change concerns, and works them out in their order. */
export class Calculation extends FollowingFormulas implements FormulaGraph, HelpedFormulas, Worker {
  private locks = 0;
  private changed: Area[] = [];
  /** Some of them have no value yet, or another one than people see. */
  private isUrgent = false;
  private isAllChanged = false;
  private hasOtherRows = false;
  /** Cells were inserted or removed, and others are elsewhere since. */
  private hasMoved = false;
  /** They were no whole rows or columns. */
  private hasPartMoved = false;
  readonly graph = new DependencyGraph();
  /** Formulas have moved, or what their names stand for has changed: what reads what is found out anew. */
  private isStale = true;
  /** Where it is found out anew for formulas that name other places than before, or stand elsewhere. */
  private unread: Area[] = [];
  private namesAndTables = '';
  private sheets: readonly { readonly ws: Worksheet; readonly name: string }[] = [];
  private readonly spills = new Spills();
  /** Cells that have come to hold values of a formula, or hold them no longer. */
  private refilled: Area[] = [];
  read = new ReadCells();
  private patience = new Patience();
  /** Formulas that took too long, and keep the values that they had. */
  private readonly left = new Set<Place>();
  /** Formulas that can't be worked out here, and keep the values that they had, though what they read has changed. */
  private readonly outdated = new Set<Place>();
  /** People have heard of them: nobody needs that at each change. */
  private readonly knownOutdated = new WeakSet<CellFormula>();
  /** The same of those that wait until somebody asks for their results. */
  private areWaitingTold = false;
  /** All formulas are worked out, whether or not something has changed. */
  private isForAll = false;
  private readonly turns = new Turns(() => this.takeTurn());
  /** Somebody has asked for the results that are being worked out. */
  private isAsked = false;
  /** Works out formulas that take long. */
  private helper: Helper | null = null;
  /** Blocks whose values are to be tried again, once all else is worked out. */
  private readonly dueTables = new Map<CellFormula, TableTrials>();

  override addToChangedCell({ ws, nRow, nCol }: { ws: Worksheet; nRow: number; nCol: number }, hasValue = false): void {
    this.isUrgent ||= !hasValue;
    this.noteChange({ ws, row: nRow, col: nCol });
  }

  /** Where many cells change at once, each row of them is one area, and rows below each other that are alike are one, too. */
  private noteChange(place: Place, noted = this.changed): void {
    const { ws, row, col } = place;
    const last = noted.at(-1);
    const line = last?.ws === ws && last.range.r1 === row && last.range.r2 === row ? last.range : null;
    if (line?.c2 === col - 1) line.c2 = col;
    else if (line?.c1 === col + 1) line.c1 = col;
    else {
      joinLastRow(noted);
      noted.push(cellAt(place));
    }
  }

  override addToBuildDependencyCell(cell: Cell): void {
    if (this.isFollowing && !this.isStale)
      this.noteChange({ ws: cell.ws, row: cell.nRow, col: cell.nCol }, this.unread);
    // Values beside a formula go with its old text.
    if (!this.isFollowing || cell.formulaParsed?.getCm()) this.addToChangedCell(cell);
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

  protected override renew(): void {
    this.isStale = true;
    if (this.isFollowing) return;
    this.helper?.giveBack();
    this.isAllChanged = true;
  }

  override followMoves(isFollowing: boolean): void {
    // Who calculates by hand sees again what was there before.
    const isNow = isFollowing && !this.workbook.calcPr.isManual;
    if (isNow === this.isFollowing) return;
    const names = this.describeNames();
    if (isNow) {
      this.isStale ||= this.namesAndTables !== names;
      this.isAllChanged ||= this.namesAndTables !== '' && this.namesAndTables !== names;
    } else this.namesAndTables = names;
    this.isFollowing = isNow;
  }

  /** Parts that go now. The first one lets formulas follow them all. */
  private removing: { readonly parts: RemovedParts; isFollowed: boolean } | null = null;
  override removeParts(parts: RemovedParts, remove: () => void): void {
    this.removing = { parts, isFollowed: false };
    try {
      remove();
    } finally {
      this.removing = null;
    }
  }

  override shift(ws: Worksheet, bbox: Range, offset: CellBase, move: () => void): void {
    const { removing } = this;
    this.interrupt();
    this.lockRecal();
    this.followMoves(true);
    if (!removing?.isFollowed) this.followShift(removing?.parts ?? new ShiftedCells(ws, bbox, offset));
    if (removing) removing.isFollowed = true;
    move();
    this.followMoves(false);
    this.unlockRecal();
  }

  /** What reads cells that come or go is worked out, and what asks where cells are. The rest keeps its results. */
  private followShift(change: ShiftedCells): void {
    const { sheet: ws, bbox, offset } = change;
    for (const { node } of this.dueTables.values()) this.noteChange(node);
    this.dueTables.clear();
    for (const spill of this.folded.splice(0)) this.noteFolded(spill);
    const isStaying = ({ ws: own, range }: Area): boolean =>
      own !== ws || (offset.col === 0 ? range.r2 < bbox.r1 : range.c2 < bbox.c1);
    const follow = (areas: Area[]): Area[] => {
      if (areas.every(isStaying)) return areas;
      return areas.flatMap((area) =>
        isStaying(area) ? area : change.placesOf(area.range).map((range) => ({ ws, range })),
      );
    };
    const isOfLines =
      offset.col === 0 ? bbox.c1 === 0 && bbox.c2 === gc_nMaxCol0 : bbox.r1 === 0 && bbox.r2 === gc_nMaxRow0;
    const areas = changedByShift(change, isOfLines);
    this.hasMoved = true;
    this.hasPartMoved ||= !isOfLines;
    const named = this.isFollowing ? this.setAside(ws, bbox, offset.col !== 0) : null;
    change.withTables();
    this.rewriteFormulas((text, own) => change.formula(text, own), undefined, named);
    this.changed = follow(this.changed);
    this.unread = follow(this.unread);
    const known = this.refilled.length > mostFollowed ? joined(this.refilled) : this.refilled;
    this.refilled = [...follow(known), ...areas.map((range) => ({ ws, range }))];
  }

  /**
   * Cells move: the graph forgets the formulas among them, and those that may name them. Answers where these are; null where
   * they may be anywhere.
   */
  private setAside(ws: Worksheet, bbox: Range, isSideways: boolean): readonly Area[] | null {
    if (this.isStale) return null;
    const moved = shiftGetBBox(bbox, isSideways);
    // What ends right before them reaches further once removed cells come back.
    const named = moved.clone();
    if (isSideways) named.c1 = Math.max(0, named.c1 - 1);
    else named.r1 = Math.max(0, named.r1 - 1);
    const nodes = this.graph.concernedBy(ws, moved, named);
    // Where most of them are concerned, now or by the shifts right before, all at once are quicker.
    if (3 * (nodes.length + this.unread.length) > 2 * this.graph.size) {
      this.isStale = true;
      this.unread = [];
      return null;
    }
    for (const node of nodes) this.noteChange(node, this.unread);
    // The longest ranges go first: so they are the last of their chains.
    for (const node of nodes.reverse()) this.graph.remove(node);
    return [...this.unread, ...this.changed].map((area) => ({ ws: area.ws, range: area.range.clone() }));
  }

  override spillAt(cell: Cell): CellFormula | null {
    return this.spills.at(cell);
  }

  override takeSpill(formula: CellFormula, ws: Worksheet): void {
    const { r1: row, c1: col } = formula.getArrayFormulaRef()!;
    // Cells on their way to others don't calculate.
    if (!this.workbook.isPassing) this.spills.take(formula, { ws, row, col });
  }

  override followSpill(former: CellFormula, formula: CellFormula): void {
    this.spills.follow(former, formula);
  }

  override adoptCell(cell: Cell): boolean {
    return this.spills.adopt(cell);
  }

  override followSpillFormats(): void {
    this.spills.followFormats();
  }

  override foldSpills(ws: Worksheet | null, bbox: Range | null = null): void {
    for (const spill of this.spills.on(ws, bbox)) {
      this.spills.withdraw(spill.formula);
      this.noteFolded(spill);
    }
  }

  private folded: Spill[] = [];
  override foldAllSpills(): () => void {
    this.folded = this.spills.on(null, null);
    for (const { formula } of this.folded) this.spills.withdraw(formula);
    return () => {
      for (const spill of this.folded.splice(0))
        if (this.isAllChanged || !this.spills.putBack(spill)) this.noteFolded(spill);
    };
  }

  private noteFolded(spill: Spill): void {
    this.refilled.push(spill);
    this.noteChange(spill);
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
    if (this.locks === 0) this.lookAtSheets();
    const hasNews = this.changed.length > 0 || this.refilled.length > 0 || this.isAllChanged || this.hasOtherRows;
    const hasRest = this.dueTables.size > 0 && !this.isCalculating;
    if (this.locks > 0 || !(hasNews || hasRest)) return;
    // Changes join what is still being worked out.
    this.leaveTurns();
    this.isAsked ||= isAsked;
    // Cells whose values the file doesn't tell would be seen without any. What is different every day is quickly right in a small workbook.
    if (this.isUrgent || (this.changed.length > 0 && this.workbook.workbookFormulas.count <= fewFormulas))
      this.turns.hold(null);
    this.isUrgent = false;
    this.begin(new Patience(this.isAsked, this.helper?.isThere));
  }

  /** Results come after the change that they follow from: people may have seen the cells without them. */
  private areLate = false;
  private begin(patience: Patience): void {
    this.patience = patience;
    this.turns.start(this.calculate());
    this.areLate ||= this.isCalculating;
  }

  override shareTime(getHelper: (formulas: HelpedFormulas) => Helper, isShown?: Promise<void>): void {
    this.turns.isShared = true;
    this.turns.hold(isShown ?? null);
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

  /** What waits until all is worked out. */
  private readonly later: (() => void)[] = [];
  override whenCalculated(action: () => void): void {
    if (this.isCalculating) this.later.push(action);
    else action();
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
    for (const node of this.graph.takeLeft()) this.noteChange(node);
  }

  override readersOf(areas: readonly Reading[]): readonly FormulaNode[] {
    const finders = this.graph.finders();
    // Where people calculate by hand, what these find is only known once that is done.
    if (finders.length > 0 && this.workbook.calcPr.isManual) this.calcTree(true);
    this.finishCalculation();
    if (!this.isStale) finish(this.readAgain());
    const isRead = ({ ws, range }: Reading): boolean =>
      areas.some((one) => one.ws === ws && one.range.isIntersect(range));
    return [...this.graph.readersOf(areas), ...finders.filter(({ found }) => found.some(isRead))];
  }

  override readersAt(ws: Worksheet, row: number, col: number): CellReaders {
    return this.graph.readersAt(ws, row, col);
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
    const { areLate, isCalculating } = this;
    this.areLate &&= isCalculating;
    if (this.turns.isShared) handlers?.trigger('calculationTurn', isCalculating, areLate);
    if (!this.isCalculating) this.end();
  }

  private end(): void {
    this.isAsked = false;
    if (this.left.size > 0) this.workbook.handlers?.trigger('endlessFormulas', Array.from(this.left, cellAt));
    this.left.clear();
    if (this.outdated.size > 0) this.workbook.handlers?.trigger('outdatedFormulas', Array.from(this.outdated, cellAt));
    this.outdated.clear();
    for (const action of this.later.splice(0)) action();
  }

  // Formulas that take long are worked out beside the page, and come back here.

  private placeOf({ sheet, row, col }: FormulaTask): Place | null {
    const known = this.sheets[sheet];
    return known ? { ws: known.ws, row, col } : null;
  }

  private takeBack(tasks: readonly FormulaTask[] = []): void {
    for (const task of tasks) {
      const place = this.placeOf(task);
      if (place) this.noteChange(place);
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
    const hasNews = this.changed.length > 0 || this.refilled.length > 0 || this.dueTables.size > 0;
    if (hasNews) this.calcTree(this.isAsked);
    else this.takeTurn();
  }

  writeWorkbook(): Uint8Array<ArrayBuffer> {
    return new BinaryFileWriter(this.workbook, true).Write().slice();
  }

  override resultsForAll(): ResultsForAll | null {
    const sheets = this.workbook.aWorksheets.filter(({ viewFilter }) => viewFilter);
    if (sheets.length === 0 || this.locks > 0) return null;
    this.finishCalculation();
    finish(this.isStale ? this.build() : this.readAgain());
    const totals = Array.from(this.graph.all()).filter(({ isOfShownRows }) => isOfShownRows);
    return totals.length ? new ResultsForAll(this, totals, sheets) : null;
  }

  /**
   * Works out a formula that stands in a cell, without a look at the clock. Null: it can't be worked out here. Between two of
   * them no cell changes.
   */
  workOutAlone(text: string, { ws, row, col }: Place, filling: Filling): Matrix | null {
    const node = parseFormula(text);
    const isArray = filling !== 'cell';
    const longest = Number.POSITIVE_INFINITY;
    const evaluator = new Evaluator(ws, row, col, this.nameOf, this.read, isArray, undefined, longest);
    try {
      return node && valuesOf(evaluator, node, filling);
    } catch (error) {
      if (error instanceof Unsupported) return null;
      throw error;
    }
  }

  /** Sheets that come, go or change places concern formulas that don't name them, or had named them before. */
  private lookAtSheets(): void {
    const { aWorksheets } = this.workbook;
    const now = aWorksheets.map((ws) => ({ ws, name: ws.getName() }));
    const isSame =
      now.length === this.sheets.length &&
      this.sheets.every(({ ws, name }, at) => now[at]!.ws === ws && now[at]!.name === name);
    if (isSame) return;
    const isOneGone = this.sheets.some(({ ws }) => !aWorksheets.includes(ws));
    if (isOneGone || this.graph.isOfSheets) this.renew();
    // The helper knows sheets by their old places.
    else this.takeBack(this.helper?.giveBack());
    this.sheets = now;
  }

  private *calculate(): Steps {
    const isWaiting = this.workbook.calcPr.isManual && !this.isAsked;
    this.lookAtSheets();
    const isNewGraph = this.isStale || this.namesAndTables !== this.describeNames();
    yield* isNewGraph ? this.build() : this.readAgain();
    if (this.hasOtherRows) for (const node of this.graph.all()) if (node.isOfShownRows) this.noteChange(node);
    this.hasOtherRows = false;
    if (this.hasMoved) for (const node of this.graph.all()) if (this.isOfPlaces(node)) this.noteChange(node);
    this.hasMoved = false;
    this.hasPartMoved = false;
    this.isAllChanged ||= !isWaiting && this.workbook.calcPr.forceFullCalc === true;
    const { changed, isAllChanged } = this;
    this.isForAll = isAllChanged;
    if (!isWaiting) {
      this.changed = [];
      this.isAllChanged = false;
    }
    // A new graph knows the formulas of changed cells.
    const own = this.update(isNewGraph && isAllChanged && !isWaiting ? [] : changed);
    if (isWaiting) this.workOutNew(own, changed);
    else
      yield* this.workOutAll(
        isAllChanged ? this.graph.all() : [...own, ...this.usersOf(changed), ...this.graph.restless],
      );
    yield* this.workOutTables();
  }

  /** Somebody who calculates by hand sees what a new formula gives, and the rest when they ask for it. */
  private workOutNew(own: ReadonlySet<FormulaNode>, changed: readonly Area[]): void {
    for (const node of own) if (this.isNew(node)) this.workOut(node);
    if (!this.areWaitingTold) this.tellWaiting(this.graph.readersOf(changed).filter((node) => !own.has(node)));
  }
  private tellWaiting(waiting: readonly FormulaNode[]): void {
    const { handlers } = this.workbook;
    // Nobody listens while the workbook is being opened.
    if (this.areWaitingTold || waiting.length === 0 || !handlers?.hasTrigger('waitingFormulas')) return;
    this.areWaitingTold = true;
    handlers.trigger('waitingFormulas', waiting.map(cellAt));
  }

  /** Whether it makes a difference to a formula where cells are, or it may take that of several which stands beside it. */
  private isOfPlaces({ ws, readings, isOfPlaces, isOfSheets, isBeside }: FormulaNode): boolean {
    // On a sheet whose rows or columns have moved, the same one is beside it.
    return isOfPlaces || isOfSheets || (isBeside && (this.hasPartMoved || readings.some((one) => one.ws !== ws)));
  }

  /** Tables of trials come when all else is there: they need the cells of others for a while. */
  private *workOutTables(): Steps {
    for (let rounds = mostTables; this.dueTables.size > 0 && rounds > 0; rounds--) {
      for (const [formula, trials] of this.dueTables) {
        // Results that are on their way concern them, too.
        if (this.helper?.isAtWork) return;
        const { ws, row, col } = trials.node;
        const node = this.graph.get(ws, row, col);
        if (node?.formula === formula && node.fills && cellsIn(node.fills) <= mostFilled) {
          const values = yield* trials.run();
          if (values) {
            this.putAll(node, values);
            this.refilled.push({ ws, range: node.fills });
          } else this.leave(node);
        }
        this.dueTables.delete(formula);
      }
      yield* this.workOutAll([]);
    }
    this.dueTables.clear();
  }

  private isNew({ ws, row, col }: Place): boolean {
    let isNew = false;
    ws._getCellNoEmpty(row, col, (cell) => {
      isNew = cell?.isNullText() ?? false;
    });
    return isNew;
  }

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
      yield* this.readIn({ ws, range: ws.getWholeRange().bbox }, (formula, cell) => this.addFormulaOf(formula, cell));
    this.namesAndTables = names;
    this.isStale = false;
    this.unread = [];
  }

  /** Takes in again what the graph has forgotten, as it is now. */
  private *readAgain(): Steps {
    const read = new Set<FormulaNode>();
    for (const area of this.unread)
      yield* this.readIn(area, (formula, cell) => {
        const known = this.graph.get(area.ws, cell.nRow, cell.nCol);
        if (known && read.has(known)) return;
        if (known) this.graph.remove(known);
        read.add(this.addFormulaOf(formula, cell));
      });
    this.unread = [];
  }

  private *readIn({ ws, range }: Area, read: (formula: CellFormula, cell: Cell) => void): Steps {
    const end = Math.min(range.r2 + 1, ws.getRowsCount());
    for (let row = range.r1; row < end; row += rowsAtOnce) {
      ws.forEachFormula(read, new Range(range.c1, row, range.c2, Math.min(range.r2, row + rowsAtOnce - 1)));
      if (this.isDue) yield;
    }
  }

  private addFormulaOf(formula: CellFormula, cell: Cell): FormulaNode {
    return this.addFormula(formula, cell.getFormula(), cell.ws, cell.nRow, cell.nCol);
  }

  private addFormula(formula: CellFormula, text: string, ws: Worksheet, row: number, col: number): FormulaNode {
    const isKept = this.graph.size < mostKept;
    const node = isKept ? parseFormula(text) : parseOnce(text);
    const read = node ? readingsOf(node, ws, row, col, this.nameOf) : undefined;
    const block = inputsOf(text) && formula.getArrayFormulaRef();
    const borders = block ? bordersOf(block).map((range): Reading => ({ ws, range })) : [];
    const readings = read && borders.length ? { ...read, readings: [...read.readings, ...borders] } : read;
    const added = new FormulaNode(ws, row, col, formula, isKept ? node : undefined, readings);
    this.askForLinked(added);
    this.graph.add(added);
    if (added.isDynamic) this.spills.take(formula, added);
    added.isCrowded = this.spills.crowded.has(formula);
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
  private update(changed: readonly Area[]): Set<FormulaNode> {
    const found = new Set<FormulaNode>();
    for (const { ws, row, col, formula } of this.spills.lost()) {
      const range = this.spills.withdraw(formula);
      if (range) this.refilled.push({ ws, range });
      const node = this.graph.get(ws, row, col);
      if (node?.formula === formula) this.graph.remove(node);
    }
    const look = (ws: Worksheet, row: number, col: number): void => {
      let node = this.graph.get(ws, row, col);
      ws._getCellNoEmpty(row, col, (cell) => {
        const own = cell?.formulaParsed;
        const formula = own && (!own.getArrayFormulaRef() || own.checkFirstCellArray(cell)) ? own : null;
        if (node?.formula === formula) return;
        if (node) this.graph.remove(node);
        node = formula ? this.addFormula(formula, cell!.getFormula(), ws, row, col) : undefined;
      });
      if (node) found.add(node);
    };
    for (const { ws, range } of changed)
      for (let row = range.r1; row <= range.r2; row++)
        for (let col = range.c1; col <= range.c2; col++) look(ws, row, col);
    return found;
  }

  /** What reads changed cells, fills them or would fill them. */
  private usersOf(changed: readonly Area[]): GraphNode[] {
    const found: GraphNode[] = [];
    for (const { ws, range } of changed) {
      this.graph.collect(ws, range, found);
      for (const place of this.spills.on(ws, range)) {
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
    // Values that fill other cells than before concern those who read these, or wait for them, and these may fill others in turn.
    // Who may have found them looks again, but not until the end: a random result would fill others each time.
    for (let round = 0, most = 0; this.refilled.length > 0; round++) {
      this.read = new ReadCells();
      most = Math.max(most, this.spills.size);
      const finders = round < Math.min(most, mostLooks) ? this.graph.finders() : [];
      if (round < 2 * most) yield* this.graph.run([...this.takeRefilled(), ...finders], this);
      else this.giveUpFilling();
    }
  }

  private takeRefilled(): GraphNode[] {
    const found: GraphNode[] = [];
    for (const { ws, range } of this.refilled) {
      this.graph.collect(ws, range, found);
      for (const place of this.spills.waitingFor(ws, range)) {
        const node = this.graph.get(ws, place.row, place.col);
        if (node) found.push(node);
      }
    }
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

  workOut(node: FormulaNode): FormulaNode | null {
    const { ws, row, col, fills } = node;
    if (this.helper?.isAtWork) this.helper.drop(ws.getIndex(), row, col);
    const inputs = fills && inputsOf(node.formula.getFormula());
    if (inputs) {
      const isWaiting = this.workbook.calcPr.isWithoutTables && !this.isAsked && !this.isNew(node);
      if (!isWaiting) this.dueTables.set(node.formula, new TableTrials(this, node, inputs));
      else if (!this.isForAll) this.tellWaiting([node]);
      return null;
    }
    if (this.patience.isOver) return this.leave(node);
    const findWaiting = node.isWandering ? this.findWaiting : undefined;
    const { longestFormula } = this.patience;
    const evaluator = new Evaluator(ws, row, col, this.nameOf, this.read, fills !== null, findWaiting, longestFormula);
    if (node.isWandering) node.found = evaluator.found;
    try {
      this.show(node, resultOf(node, evaluator));
    } catch (error) {
      if (error instanceof Postponed) return error.awaited;
      if (error instanceof Endless) return this.handOver(node);
      if (!(error instanceof Unsupported)) throw error;
      const isLinked = node.readings.some((one) => one.ws.workbook.linkOwner);
      const range = this.spills.restore(node.formula, node);
      if (range) this.refilled.push({ ws, range });
      else if (this.isNew(node)) this.put(node, isLinked ? errors.ref : error.error);
      else if (!this.isForAll && !(error instanceof Underway)) this.noteOutdated(node);
    }
    return null;
  }

  private noteOutdated(node: FormulaNode): void {
    const { ws, row, col, formula, readings } = node;
    const isTold = this.knownOutdated.has(formula) || readCell(ws, row, col) instanceof FormulaError;
    // What is worked out anew each time is so before anybody sees the workbook, too.
    const isHeard = this.workbook.handlers?.hasTrigger('outdatedFormulas');
    if (isTold || !isHeard || readings.length === 0) return;
    this.knownOutdated.add(formula);
    this.outdated.add(node);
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
      for (let c = c1; c <= c2; c++) this.put({ ws, row: r, col: c }, valueAt(values, r - r1, c - c1));
  }

  /** A formula takes too long for the page. */
  private handOver(node: FormulaNode): null {
    if (!this.patience.hasHelp || this.graph.isCircling) return this.leave(node);
    this.patience.lose();
    const { ws, row, col } = node;
    let formula = '';
    ws._getCellNoEmpty(row, col, (cell) => {
      formula = cell?.getFormula() ?? '';
    });
    this.helper!.add({ sheet: ws.getIndex(), row, col, formula, filling: fillingOf(node) });
    return null;
  }

  private leave(node: FormulaNode): null {
    this.left.add(node);
    if (this.isNew(node)) this.put(node, errors.num);
    return null;
  }

  private readonly findWaiting = (ws: Worksheet, range: Range): FormulaNode | null => this.graph.findWaiting(ws, range);

  private fill(node: FormulaNode, values: Matrix): void {
    const { ws, formula } = node;
    const before = node.fills!;
    const place = { ws, row: node.row, col: node.col };
    const target = new Range(node.col, node.row, node.col + values[0]!.length - 1, node.row + values.length - 1);
    if (!target.isOneCell() && node.readings.some((one) => one.ws === ws && one.range.isIntersect(target))) {
      // It would fill what it reads.
      const range = this.spills.withdraw(formula);
      if (range) this.refilled.push({ ws, range });
      this.giveUpCycle([node]);
      return;
    }
    const filled = this.spills.put(formula, place, values);
    node.isCrowded = filled === null;
    this.put(place, filled ? (values[0]?.[0] ?? null) : errors.spill);
    if (!node.fills!.isEqual(before)) this.refilled.push({ ws, range: before.union(node.fills!) });
  }

  *workOutCycle(nodes: readonly FormulaNode[]): Steps<boolean> {
    const isEndless = yield* turnCircle(nodes, this.workbook.calcPr, this);
    this.read = new ReadCells();
    return isEndless;
  }

  get isOver(): boolean {
    return this.patience.isOver;
  }

  repeat(node: FormulaNode): void {
    this.workOut(node);
  }

  empty(node: FormulaNode): void {
    if (!node.isDynamic) {
      this.putAll(node, [[0]]);
      return;
    }
    const { r1, c1, r2, c2 } = node.fills!;
    // Without room for its values, it goes on waiting for some.
    if (r1 !== r2 || c1 !== c2) {
      const line = Array.from({ length: c2 - c1 + 1 }, () => 0);
      this.spills.put(node.formula, node, new Array<Scalar[]>(r2 - r1 + 1).fill(line));
    }
    this.put(node, 0);
  }

  giveUpCycle(nodes: readonly FormulaNode[]): void {
    for (const node of nodes) {
      this.empty(node);
      this.dueTables.delete(node.formula);
    }
    this.read = new ReadCells();
    this.workbook.handlers?.trigger('circularReference', nodes.map(cellAt));
  }
}

/** Works out a formula that stands in no cell. */
function workOutText<Answer>(
  text: string,
  ws: Worksheet,
  row: number,
  col: number,
  answer: (evaluator: Evaluator, value: Value) => Answer,
  onUse: Evaluator['onUse'] = null,
  first?: CellBase,
): Answer | null {
  const node = first ? movedFormula(text, row - first.row, col - first.col) : parseFormula(text);
  const { nameOf } = ws.workbook.dependencyFormulas;
  try {
    const evaluator = new Evaluator(ws, row, col, nameOf, new ReadCells());
    evaluator.onUse = onUse;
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
  const { nameOf } = ws.workbook.dependencyFormulas;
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
    isMeaningless,
    show: showFormula,
    formatHint,
    countsTime,
    isDynamic: (text, ws) => isDynamicFormula(text, ws, ws.workbook.dependencyFormulas.nameOf),
    evaluate(text, ws, row, col, first) {
      const found = workOutText(text, ws, row, col, (evaluator, value) => evaluator.scalar(value), null, first);
      return found instanceof FormulaError ? null : found;
    },
    functionOf,
    linkOf: (text, ws, row, col) => workOutText(text, ws, row, col, ({ link }) => link),
    findCells: (text, ws, row, col) =>
      workOutText(text, ws, row, col, (_evaluator, value) => {
        if (value instanceof Union) return value.parts;
        return value instanceof Reference ? [value] : [];
      }) ?? [],
    readingsOf(text, ws, row, col) {
      const node = parseFormula(text);
      const { nameOf } = ws.workbook.dependencyFormulas;
      const { readings = [], isWandering } = node ? readingsOf(node, ws, row, col, nameOf) : {};
      const found = [...readings];
      const note = (cells: Reference): void => void found.push(cells);
      if (isWandering) workOutText(text, ws, row, col, () => null, note);
      return found;
    },
  });
