import { historyitem_Worksheet_MoveCells } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { MovedCells, MovedParts } from '../belongings/cellChange.ts';
import { changeBelongings, followMove } from '../belongings/followers.ts';
import { moveOfNames } from '../belongings/passedTotal.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import { SheetMemory } from '../memory/SheetMemory.ts';
import { haveSameValues, metadataIn } from '../metadata/copiedValue.ts';
import { dynamicArrayNumber, recordMetadata } from '../metadata/dynamicArrays.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { losesRow } from '../tables/columnReferences.ts';
import { moveHidden } from '../tables/hiddenLines.ts';
import { CCellValue } from './cells/CCellValue.ts';
import { CCellWithFormula } from './cells/CCellWithFormula.ts';
import { Cell } from './cells/Cell.ts';
import { cellRecordSize, emptyRecords } from './cells/cellRecord.ts';
import { type CellFormula, formulaEngine } from './cells/formulaServices.ts';
import type { DraftSheet } from './DraftSheet.ts';
import { inputsOf } from './inputTables.ts';
import { keepGroups, levelsOf } from './lines/outline.ts';
import { Row } from './lines/Row.ts';
import type { Hyperlink } from './links/Hyperlink.ts';
import type { RangeDataElement } from './ranges/RangeDataManager.ts';
import { c_oRangeType, rangeTypeOf } from './ranges/rangeType.ts';
import type { WorksheetRange } from './ranges/WorksheetRange.ts';
import type { Worksheet } from './Worksheet.ts';

/** The cells of a block as they are stored. */
export class StoredBlock {
  private readonly columns: (SheetMemory | null)[] = [];

  constructor(
    readonly ws: Worksheet,
    readonly bbox: Range,
  ) {
    for (let col = bbox.c1; col <= bbox.c2; col++) {
      const source = ws.getColDataNoEmpty(col);
      const copy = source ? new SheetMemory(cellRecordSize, gc_nMaxRow0) : null;
      copy?.copyRange(source!, bbox.r1, 0, bbox.getHeight());
      this.columns.push(copy);
    }
  }

  /** The cells that there are. */
  forEach(action: (cell: Cell) => void): void {
    const cell = new Cell(this.ws);
    const { c1, r1 } = this.bbox;
    for (const [place, column] of this.columns.entries())
      for (let row = Math.max(0, column?.getMinIndex() ?? 0); row <= (column?.getMaxIndex() ?? -1); row++) {
        if (!cell.loadContent(row, c1 + place, column!)) continue;
        cell.setRowCol(r1 + row, c1 + place);
        action(cell);
      }
  }

  /**
   * Whether the cells of the same place say and look as they do here. Formulas never do: who has pasted them onto themselves may
   * go on to take their values.
   */
  isLike(other: StoredBlock): boolean {
    const { ws, bbox } = this;
    const [one, two] = [new Cell(ws), new Cell(ws)];
    const isLikeAt = (row: number, place: number): boolean => {
      // An empty cell is plain where its row or column isn't.
      const isPlainThere = (): boolean => ws.getInheritedFormat(bbox.r1 + row, bbox.c1 + place) !== null;
      const load = (cell: Cell, { columns }: StoredBlock): boolean => {
        const column = columns[place];
        return column ? cell.loadContent(row, place, column) && (!cell.isEmpty() || isPlainThere()) : false;
      };
      const [isFilled, isOtherFilled] = [load(one, this), load(two, other)];
      if (!isFilled || !isOtherFilled) return isFilled === isOtherFilled;
      if (one.formulaParsed || two.formulaParsed || one.xfs !== two.xfs) return false;
      return new CCellValue(one).isEqual(new CCellValue(two));
    };
    return this.columns.every((column, place) => {
      const last = Math.max(column?.getMaxIndex() ?? -1, other.columns[place]?.getMaxIndex() ?? -1);
      for (let row = 0; row <= last; row++) if (!isLikeAt(row, place)) return false;
      return true;
    });
  }

  put(ws: Worksheet = this.ws, { c1, r1 }: Range = this.bbox): void {
    const height = this.bbox.getHeight();
    for (const [place, column] of this.columns.entries()) {
      if (column) ws.getColData(c1 + place).copyRange(column, 0, r1, height);
      else ws.getColDataNoEmpty(c1 + place)?.clear(r1, r1 + height);
      const last = column?.getMaxIndex() ?? -1;
      if (last >= 0) ws.coverCell(r1 + last, c1 + place);
    }
    ws.sheetMergedStyles.version++;
  }
}

/** Several blocks, which undo and redo put back. */
export class StoredBlocks {
  constructor(
    readonly blocks: readonly StoredBlock[],
    /** How they came to be so, where cells of the workbook were moved or copied. */
    readonly change: MovedCells | null = null,
  ) {}

  put(): void {
    for (const block of this.blocks) {
      block.put();
      block.ws.settleFormulas(block.bbox);
    }
  }
}

g_oUndoRedoWorksheet.register(
  historyitem_Worksheet_MoveCells,
  ({ workbook }, { from, to }: UndoRedoData_FromTo<StoredBlocks>, isUndo) => {
    (isUndo ? from : to).put();
    if (to.change) followHeld(to.change, isUndo);
    workbook.dependencyFormulas.onCellsMoved();
  },
);

function followHeld(change: MovedCells, isUndo = false): void {
  const { workbook } = change.target;
  if (change.isCopy || change.isToOtherWorkbook || workbook.bCollaborativeChanges) return;
  for (const held of workbook.heldCells) isUndo ? held.undoMove(change) : held.followMove(change);
}

interface MovedElements {
  readonly merged: readonly RangeDataElement<null>[];
  readonly hyperlinks: readonly RangeDataElement<Hyperlink>[];
}

export interface MovedFormula {
  readonly formula: CellFormula;
  readonly row: number;
  readonly col: number;
}

/** So many cells are written between two looks at the clock. */
export const cellsAStep = 2000;

/** The rows of a range with cells, a few at a time. */
export function* rowsInSteps(
  { c1, r1, c2, r2 }: Range,
  { cellsByColRowsCount, nColsCount }: Worksheet,
): Generator<Range> {
  const [last, width] = [Math.min(r2, cellsByColRowsCount - 1), Math.min(c2, nColsCount - 1) - c1 + 1];
  const height = Math.max(1, Math.floor(cellsAStep / Math.max(1, width)));
  for (let row = r1; row <= last; row += height) yield new Range(c1, row, c2, Math.min(last, row + height - 1));
}

/** Moving and copying blocks of cells. */
export const worksheetMove = methodsOf<Worksheet>()({
  /**
   * Whether a block can go to another place: -1 where it would cover texts, -2 where it would cut merged cells. Otherwise 0.
   * More cells than its own may be `leaving`.
   */
  _prepareMoveRange(oBBoxFrom: Range, oBBoxTo: Range, opt_wsTo?: Worksheet, leaving = oBBoxFrom): 0 | -1 | -2 {
    const wsTo = opt_wsTo ?? this;
    if (wsTo === this && oBBoxFrom.isEqual(oBBoxTo)) return 0;
    // Those of the block itself leave their place.
    const isOwn = ({ bbox }: RangeDataElement<null>): boolean => wsTo === this && oBBoxFrom.containsRange(bbox);
    if (!wsTo.mergeManager.get(oBBoxTo).outer.every(isOwn)) return -2;
    const isCovering = this._prepareMoveRangeGetCleanRanges(leaving, oBBoxTo, wsTo).some((range) => range.hasContent());
    return isCovering ? -1 : 0;
  },

  /** The cells of the target that the block's own do not cover. */
  _prepareMoveRangeGetCleanRanges(oBBoxFrom: Range, oBBoxTo: Range, wsTo: Worksheet): WorksheetRange[] {
    const pieces = wsTo === this ? oBBoxFrom.difference(oBBoxTo) : [oBBoxTo];
    return pieces.map(({ r1, c1, r2, c2 }) => wsTo.getRange3(r1, c1, r2, c2));
  },

  /**
   * Moves a block of cells, or copies it, with all that belongs to it. To another workbook it can only be copied. What takes
   * long may have been made before: the cells for another workbook, or the formulas for this one.
   */
  _moveRange(
    oBBoxFrom: Range,
    oBBoxTo: Range,
    copyRange = false,
    opt_wsTo?: Worksheet,
    made: DraftSheet | readonly MovedFormula[] | null = null,
  ): true | undefined {
    const wsTo = opt_wsTo ?? this;
    if (wsTo === this && oBBoxFrom.isEqual(oBBoxTo)) return undefined;
    const offset = new CellBase(oBBoxTo.r1 - oBBoxFrom.r1, oBBoxTo.c1 - oBBoxFrom.c1);
    const change = new MovedCells(this, oBBoxFrom.clone(), offset, wsTo, copyRange);
    if (change.isToOtherWorkbook) this.moveWithAll(change, oBBoxTo, made);
    else sheetHistory().RecordAsOne(historyitem_Worksheet_MoveCells, () => this.moveWithAll(change, oBBoxTo, made));
    return true;
  },

  moveWithAll(change: MovedCells, oBBoxTo: Range, made: DraftSheet | readonly MovedFormula[] | null): void {
    const { from: oBBoxFrom, target: wsTo } = change;
    const graph = wsTo.workbook.dependencyFormulas;
    if (!change.isCopy) graph.foldSpills(this, oBBoxFrom);
    graph.foldSpills(wsTo, oBBoxTo);
    this.getRange3(oBBoxFrom.r1, oBBoxFrom.c1, oBBoxFrom.r2, oBBoxFrom.c2).changeAsOne(() => {
      graph.lockRecal();
      try {
        const elements = this._moveMergedAndHyperlinksPrepare(change);
        const ofBelongings = moveOfNames(change);
        if (change.isToOtherWorkbook) {
          const draft = made && 'spilling' in made ? made : wsTo.workbook.createDraft(wsTo);
          if (draft !== made) finish(this.writeCells(change, draft));
          wsTo.putDraft(draft, oBBoxTo, true);
        } else this._moveCells(change, made && 'length' in made ? made : this.formulasToMove(change));
        this.moveLineFormats(change);
        if (!change.isCopy) moveHidden(change);
        this._moveMergedAndHyperlinks(elements, change);
        followMove(ofBelongings);
        followHeld(change);
      } finally {
        graph.unlockRecal(true);
      }
    });
  },

  /** Copies what belongs to a block without its cells. */
  copyBelongings(change: MovedCells): void {
    this._moveMergedAndHyperlinks(this._moveMergedAndHyperlinksPrepare(change), change);
    followMove(change);
  },

  /** Takes up what lies within the block, and clears the place where that goes. */
  _moveMergedAndHyperlinksPrepare({ from, to, target, isCopy }: MovedCells): MovedElements {
    const merged = this.mergeManager.get(from).inner;
    const hyperlinks = isCopy ? this.hyperlinkManager.within(from) : this.hyperlinkManager.cut(from);
    if (!isCopy) {
      for (const element of merged) this.mergeManager.removeElement(element);
      for (const element of hyperlinks) this.hyperlinkManager.removeElement(element);
    }
    target.mergeManager.remove(to, true);
    for (const element of target.hyperlinkManager.cut(to)) target.hyperlinkManager.removeElement(element);
    return { merged, hyperlinks };
  },

  _moveMergedAndHyperlinks({ merged, hyperlinks }: MovedElements, { offset, target, isCopy }: MovedCells): void {
    const moved = ({ bbox }: RangeDataElement<unknown>): Range => {
      const place = bbox.clone();
      place.setOffset(offset);
      return place;
    };
    for (const element of merged) target.mergeManager.add(moved(element));
    for (const element of hyperlinks)
      target.hyperlinkManager.add(moved(element), isCopy ? element.data.clone() : element.data);
  },

  /** Whole rows and columns take along their sizes and what they look like, with all cells that they have no record of. */
  moveLineFormats({ from, to, offset, target, isCopy }: MovedCells): void {
    const type = rangeTypeOf(from);
    if (type === c_oRangeType.Range) return;
    const sizes: (() => void)[] = [];
    const source = this.getRange3(from.r1, from.c1, from.r2, from.c2);
    const place = target.getRange3(to.r1, to.c1, to.r2, to.c2);
    const usual = this.oAllCol?.xfs ?? null;
    const cols: [index: number, xfs: CellXfs | null][] = [];
    const rows: [index: number, xfs: CellXfs][] = [];
    if (type !== c_oRangeType.Row)
      for (let col = from.c1; col <= from.c2; col++) {
        const xfs = this._getColNoEmptyWithAll(col)?.xfs ?? null;
        if (type === c_oRangeType.Col || xfs !== usual) cols.push([col + offset.col, xfs]);
        const width = this.aCols[col]?.width ?? null;
        if (width !== null) sizes.push(() => target.setColWidth(width, col + offset.col, col + offset.col));
        const level = levelsOf(this, false)(col);
        if (level) sizes.push(() => keepGroups(target, false, col + offset.col, level));
      }
    if (type !== c_oRangeType.Col)
      source._foreachRowNoEmpty((row) => {
        const [index, { h, xfs }] = [row.index + offset.row, row];
        if (xfs) rows.push([index, xfs]);
        if (h !== null && row.getCustomHeight()) sizes.push(() => target.setRowHeight(h, index, index));
        const level = row.getOutlineLevel();
        if (level) sizes.push(() => keepGroups(target, true, index, level));
      });
    for (const setSize of sizes) setSize();
    if (!isCopy) source.dropFormats(() => {});
    // Among the same columns, a row that says nothing looks as it did.
    if (type === c_oRangeType.Row && target === this) place._foreachRowNoEmpty((row) => void row.setLook(null));
    else place.dropFormats(() => {});
    const ofLast = this._getColNoEmptyWithAll(gc_nMaxCol0)?.xfs;
    if (type === c_oRangeType.Row && target !== this && ofLast)
      for (let row = to.r1; row <= to.r2; row++) target._getRow(row, (record) => record.setLook(ofLast));
    if (type === c_oRangeType.All && usual) target.getAllCol().setLook(usual);
    for (const [index, xfs] of cols)
      if ((target._getColNoEmptyWithAll(index)?.xfs ?? null) !== xfs) target._getCol(index).setLook(xfs);
    for (const [index, xfs] of rows) target._getRow(index, (row) => row.setLook(xfs));
  },

  /** The formulas of a block, and where each comes to. Those before stay as they were for an undo. */
  formulasToMove(
    change: MovedCells,
    part: Range = change.from,
    arrays = new Map<CellFormula, CellFormula>(),
    follow = (formula: string): string => change.formulaInBlock(formula),
  ): MovedFormula[] {
    const { from, target, offset, isCopy } = change;
    const formulas: MovedFormula[] = [];
    this.forFormulasIn(part, (formula, cell) => {
      const [row, col] = [cell.nRow + offset.row, cell.nCol + offset.col];
      let moved = arrays.get(formula);
      if (!moved) {
        const isArriving = change.isToOtherWorkbook && !target.workbook.isPassing;
        const known = cell.getFormula();
        const text = isArriving ? change.take(known) : known;
        // Elsewhere, other cells would be tried.
        const isTried = isCopy && formula.getArrayFormulaRef() !== null && inputsOf(known) !== null;
        if (text === null || isTried || (isArriving && losesRow(text, target, change.tables))) return;
        const own = isCopy ? shiftReferences(text, offset.row, offset.col) : follow(text);
        moved = formulaEngine.createFormula(own, new CCellWithFormula(target, row, col), target);
        moved.ca = formula.ca;
        moved.aca = formula.aca;
        moved.isTelling = !isCopy && formula.isTelling === true;
        // The numbers lead to tables of the workbook.
        if (!change.isToOtherWorkbook) {
          moved.setCm(formula.getCm());
          moved.setVm(formula.getVm());
        } else {
          if (formula.getCm() !== null) moved.setCm(dynamicArrayNumber(target.workbook));
          if (haveSameValues(this.workbook, target.workbook)) moved.setVm(formula.getVm());
        }
        if (formula.dataTable) moved.dataTable = formula.dataTable;
        const ref = formula.getArrayFormulaRef()?.intersection(from)?.clone();
        if (ref) {
          ref.setOffset(offset);
          moved.setArrayFormulaRef(ref);
          arrays.set(formula, moved);
        }
      }
      formulas.push({ formula: moved, row, col });
    });
    return formulas;
  },

  /** Moves parts of a block, in an order in which none covers another. */
  moveParts(moves: readonly { readonly from: Range; readonly to: Range }[], target: Worksheet): void {
    const { dependencyFormulas: graph } = this.workbook;
    const changes = moves.map(
      ({ from, to }) => new MovedCells(this, from, new CellBase(to.r1 - from.r1, to.c1 - from.c1), target, false),
    );
    const parts = new MovedParts(changes);
    const formulas = changes.map((change) =>
      this.formulasToMove(change, change.from, new Map(), (text) => parts.formulaIn(change, text)),
    );
    graph.moveParts(parts, () => {
      for (const [place, { from, to }] of moves.entries()) this._moveRange(from, to, false, target, formulas[place]);
    });
  },

  /** The same by and by, for a block that is moved. The cells must stay as they are until then. */
  *formulasInSteps(from: Range, to: Range, target: Worksheet): Steps<MovedFormula[]> {
    const change = new MovedCells(this, from, new CellBase(to.r1 - from.r1, to.c1 - from.c1), target, false);
    const arrays = new Map<CellFormula, CellFormula>();
    const formulas: MovedFormula[] = [];
    for (const part of rowsInSteps(from, this)) {
      formulas.push(...this.formulasToMove(change, part, arrays));
      yield;
    }
    return formulas;
  },

  /** Moves or copies what is stored of the cells, within a workbook. */
  _moveCells(change: MovedCells, formulas: readonly MovedFormula[]): void {
    const { from, to, offset, target, isCopy } = change;
    const history = sheetHistory();
    const state = (): StoredBlocks =>
      new StoredBlocks([...(isCopy ? [] : [new StoredBlock(this, from)]), new StoredBlock(target, to)], change);
    const before = history.Is_On() ? state() : null;
    const openAgain = target.holdOpenCells(to);
    const block = new StoredBlock(this, from);
    const isBlock = rangeTypeOf(from) === c_oRangeType.Range;
    const looks: { row: number; col: number; xfs: CellXfs }[] = [];
    if (isBlock) this.forEachInherited(this.usedPart(from), (row, col, xfs) => looks.push({ row, col, xfs }));
    if (!isCopy) {
      this.sheetMergedStyles.version++;
      for (let col = from.c1; col <= from.c2; col++)
        this.getColDataNoEmpty(col)?.clearExceptLocked(from.r1, from.r2 + 1, this._getLockedOnlyXfIndex);
      // Those of the block are on their way: only others follow.
      target.workbook.dependencyFormulas.move(this.getId(), from, offset, target.getId());
    }
    history.TurnOff();
    // What a cell looks like goes with it, and none of it stays, even where that came from its row or column.
    if (isBlock && !isCopy) this.keepPlain(this.usedPart(from));
    block.put(target, to);
    for (const { row, col, xfs } of looks)
      target._getCell(row + offset.row, col + offset.col, (cell) => cell.setStyleInternal(xfs));
    if (isBlock) target.keepPlain(target.usedPart(to));
    openAgain();
    for (const { formula, row, col } of formulas) {
      target._getCell(row, col, (cell) => {
        cell.setFormulaInternal(formula, true);
        target.workbook.dependencyFormulas.addToBuildDependencyCell(cell);
      });
      target.dropSpilled(formula);
    }
    history.TurnOn();
    if (before) target.addHistory(historyitem_Worksheet_MoveCells, before, state());
  },

  /** Of a block that goes on to the sheet's last row, the rows that are in use. */
  usedPart({ c1, r1, c2, r2 }: Range): Range {
    return new Range(c1, r1, c2, r2 === gc_nMaxRow0 ? Math.max(r1, this.nRowsCount - 1) : r2);
  },

  /**
   * The cells of a place that people may fill in although the sheet is protected. What comes there would close them: the answer
   * opens them again.
   */
  holdOpenCells(place: Range): () => void {
    // Parts of columns.
    const open: Range[] = [];
    const isOpen = (row: number, col: number): boolean => this.getCellFormat(row, col)?.getLocked() === false;
    if (this.getSheetProtection()) {
      const { r1, c1, r2, c2 } = this.usedPart(place);
      // Of whole rows, too, the part that is in use is enough.
      const last = c2 === gc_nMaxCol0 ? Math.min(c2, this.nColsCount - 1) : c2;
      for (let col = c1; col <= last; col++) {
        let part: Range | null = null;
        for (let row = r1; row <= r2; row++) {
          if (!isOpen(row, col)) part = null;
          else if (part) part.r2 = row;
          else open.push((part = new Range(col, row, col, row)));
        }
      }
    }
    return () => {
      for (const { c1: col, r1, r2 } of open)
        for (let row = r1; row <= r2; row++)
          if (!isOpen(row, col)) this._getCell(row, col, (cell) => cell.setLocked(false));
    };
  },

  /** Changes cells, of which those stay open that people may fill in. */
  keepOpen(places: readonly Range[], change: () => void): void {
    const openAgain = places.map((place) => this.holdOpenCells(place));
    change();
    for (const open of openAgain) open();
  },

  /** Takes the content of all cells of a block away as one change; what they look like stays. */
  emptyBlock(place: Range): void {
    const { dependencyFormulas: graph } = this.workbook;
    graph.foldSpills(this, place);
    const before = new StoredBlock(this, place);
    this.sheetMergedStyles.version++;
    for (let col = place.c1; col <= place.c2; col++) {
      const store = this.getColDataNoEmpty(col);
      if (store) emptyRecords(store, place.r1, place.r2);
    }
    const after = new StoredBlock(this, place);
    this.addHistory(historyitem_Worksheet_MoveCells, new StoredBlocks([before]), new StoredBlocks([after]));
    this.takeMetadata(null, place);
    graph.onCellsMoved();
  },

  /** Lets the cells of a place say what those of a draft do, or no more than they show. */
  takeMetadata(draft: DraftSheet | null, place: Range): void {
    if (!this.cellMetadata?.size && !draft?.cellMetadata?.size) return;
    const coming = draft ? metadataIn(draft, place) : [];
    changeBelongings(this, () => {
      this.cellMetadata = new Map([...metadataIn(this, place, true), ...coming]);
    });
  },

  /** Lets a draft begin with the cells that a place has. What formulas only show there comes anew. */
  beginDraft(place: Range): DraftSheet {
    const { workbook } = this;
    const draft = workbook.createDraft(this);
    workbook.dependencyFormulas.foldSpills(this, place);
    new StoredBlock(this, place).put(draft);
    draft.cellMetadata = metadataIn(this, place);
    workbook.dependencyFormulas.calcTree();
    return draft;
  },

  /** Takes over a draft as one change; joins and links of the place stay unless it replaces all. */
  takeDraft(draft: DraftSheet, place: Range, isReplacing: boolean): void {
    const { dependencyFormulas: graph } = this.workbook;
    graph.foldSpills(this, place);
    this.getRange3(place.r1, place.c1, place.r2, place.c2).changeAsOne(() => {
      if (isReplacing) {
        this.mergeManager.remove(place, true);
        for (const element of this.hyperlinkManager.cut(place)) this.hyperlinkManager.removeElement(element);
      }
      this.putDraft(draft, place, isReplacing);
      this.takeMetadata(draft, place);
    });
  },

  /** Puts the cells of a draft, and the joins and links that it has, into their place. Nothing of that stays if it replaces all. */
  putDraft(draft: DraftSheet, place: Range, isReplacing: boolean): void {
    const { workbook } = this;
    const history = sheetHistory();
    recordMetadata(workbook);
    const before = history.Is_On() ? new StoredBlock(this, place) : null;
    const openAgain = this.holdOpenCells(place);
    new StoredBlock(draft, place).put(this);
    history.TurnOff();
    const isBlock = rangeTypeOf(place) === c_oRangeType.Range;
    if (isReplacing && isBlock) this.keepPlain(this.usedPart(place));
    openAgain();
    if (!workbook.isPassing) for (const formula of draft.spilling) this.dropSpilled(formula);
    history.TurnOn();
    for (const { bbox } of draft.mergeManager.getAll()) this.mergeManager.add(bbox.clone());
    for (const { bbox, data } of draft.hyperlinkManager.getAll()) this.hyperlinkManager.add(bbox.clone(), data);
    const after = before && new StoredBlock(this, place);
    // Who pastes cells onto themselves has nothing to take back.
    if (after && !before.isLike(after))
      this.addHistory(historyitem_Worksheet_MoveCells, new StoredBlocks([before]), new StoredBlocks([after]));
    workbook.dependencyFormulas.onCellsMoved();
  },

  /** A formula that came with the values beside it puts them there anew. */
  dropSpilled(formula: CellFormula): void {
    const ref = formula.getArrayFormulaRef();
    if (!ref || ref.isOneCell() || formula.getCm() === null) return;
    const { r1, c1, r2, c2 } = ref;
    formula.setArrayFormulaRef(new Range(c1, r1, c1, r1));
    this.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => {
      if (!cell.formulaParsed) cell._setValueData(new CCellValue());
    });
  },

  /** Records of cells name texts and formulas by their places in the workbook: for another one they are written anew. */
  *writeCells(change: MovedCells, draft: DraftSheet): Steps {
    const { from, offset } = change;
    const arrays = new Map<CellFormula, CellFormula>();
    for (const part of rowsInSteps(from, this)) {
      this.getRange3(part.r1, part.c1, part.r2, part.c2)._foreachNoEmpty((cell, row, col) => {
        draft._getCell(row + offset.row, col + offset.col, (copy) => {
          copy._setValueData(new CCellValue(cell));
          copy.setStyleInternal(cell.xfs);
        });
      });
      for (const { formula, row, col } of this.formulasToMove(change, part, arrays)) {
        draft._getCell(row, col, (cell) => cell.setFormulaInternal(formula, true));
        if (formula.getCm() !== null) draft.spilling.push(formula);
      }
      yield;
    }
    const type = rangeTypeOf(from);
    const give = (row: number, col: number, xfs: CellXfs | null): void =>
      draft._getCell(row + offset.row, col + offset.col, (copy) => copy.setStyleInternal(xfs));
    if (type === c_oRangeType.Range) this.forEachInherited(this.usedPart(from), give);
    if (type === c_oRangeType.Row) this.forEachUnlikeLast(this.usedPart(from), give);
  },

  /** Rows that are copied look like the last column where they say nothing: the places in which they don't. */
  forEachUnlikeLast({ r1, r2 }: Range, action: (row: number, col: number, xfs: CellXfs | null) => void): void {
    const ofCol = (col: number): CellXfs | null => this._getColNoEmptyWithAll(col)?.xfs ?? null;
    const ofLast = ofCol(gc_nMaxCol0);
    const cols: number[] = [];
    for (let col = 0; col < gc_nMaxCol0; col++) if (ofCol(col) !== ofLast) cols.push(col);
    if (cols.length === 0) return;
    const record = new Row(this);
    for (let row = r1; row <= r2; row++)
      if (!record.loadContent(row) || !record.xfs)
        for (const col of cols) if (!this.hasCell(row, col)) action(row, col, ofCol(col));
  },

  /** What a cell that is emptied keeps of its format: whether it may be edited, where that is not as usual. */
  _getLockedOnlyXfIndex(xfIndex: number): number | null {
    const xfs = g_StyleCache.getXf(xfIndex);
    const [locked, applied] = [xfs?.getLocked() ?? null, xfs?.getApplyProtection() ?? null];
    if (!xfs || (locked !== false && applied === null)) return null;
    const kept = new CellXfs();
    if (locked !== null) kept.setLocked(locked);
    if (applied !== null) kept.setApplyProtection(applied);
    return g_StyleCache.addXf(kept).getIndexNumber() ?? null;
  },
});
