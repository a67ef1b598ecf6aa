/*
 * Replays recorded changes on cells, rows, columns, sheets, the workbook and array formulas, in
 * either direction. Each kind of target has a table from the number of a change to a function.
 * Undo and Redo lead to the same apply, which finds the target and hands the function either the
 * value for that direction or the whole data with isUndo. The tables are made and registered while
 * the module loads, under the class numbers 1 to 6, by which items that have travelled find them.
 */
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { ClrScheme } from '../../common/format/theme/ClrScheme.ts';
import type { FontScheme } from '../../common/format/theme/FontScheme.ts';
import { g_nAllColIndex, gc_nMaxCol0 } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { formatSetterList } from '../sheet/cells/formatSetters.ts';
import type { DefinedName } from '../sheet/cells/formulaServices.ts';
import type { Col } from '../sheet/lines/Col.ts';
import type { Row } from '../sheet/lines/Row.ts';
import type { Hyperlink } from '../sheet/links/Hyperlink.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { registerUndoRedoClass, type UndoRedoClass } from './UndoRedoClass.ts';
import {
  type UndoRedoData_ArrayFormula,
  type UndoRedoData_CellData,
  type UndoRedoData_CellSimpleData,
  type UndoRedoData_ClrScheme,
  type UndoRedoData_FromTo,
  type UndoRedoData_IndexSimpleProp,
  UndoRedoData_Rows,
  type UndoRedoData_SheetAdd,
  type UndoRedoData_SheetRemove,
  type UndoRedoData_ShiftCells,
  type UndoRedoData_SingleProperty,
  type UndoRedoData_SortCells,
} from './UndoRedoData.ts';

// What undo and redo do with the items of the history. Values come from the items of the same operation that wrote them.

// biome-ignore lint/suspicious/noExplicitAny: every type of change has data and values of its own
type Values = any;

/** Puts a value back, whichever way. */
type Apply<Target> = (target: Target, value: Values, isUndo: boolean) => void;

/** Changes by their numbers. Numbers that a table lacks belong to code that registers them. */
abstract class ChangeTable<Target> implements UndoRedoClass {
  protected readonly changes = new Map<number, Apply<Target>>();
  private readonly type: number;

  constructor(type: number, changes: Iterable<readonly [number, Apply<Target>]> = []) {
    this.type = type;
    for (const [number, apply] of changes) this.register(number, apply);
  }

  getClassType(): number {
    return this.type;
  }

  /**
   * A second function for a number is refused and does not replace the first, so code that adds
   * its own changes cannot take over an existing one unnoticed.
   */
  register(number: number, apply: Apply<Target>): void {
    if (this.changes.has(number)) throw new Error(`Two changes have the number ${number}`);
    this.changes.set(number, apply);
  }

  Undo(type: number, data: object, sheetId: string | null, workbook: Workbook): void {
    this.apply(type, data, sheetId, workbook, true);
  }

  Redo(type: number, data: object, sheetId: string | null, workbook: Workbook): void {
    this.apply(type, data, sheetId, workbook, false);
  }

  protected abstract apply(
    type: number,
    data: object,
    sheetId: string | null,
    workbook: Workbook,
    isUndo: boolean,
  ): void;

  protected change(type: number): Apply<Target> {
    const apply = this.changes.get(type);
    if (!apply) throw new Error(`Nobody knows changes with the number ${type}`);
    return apply;
  }
}

/**
 * Null when the item names no sheet or the sheet is not found; the callers then leave the change
 * out.
 */
const sheetOf = (workbook: Workbook, id: string | null): Worksheet | null =>
  id === null ? null : workbook.getWorksheetById(id);

class CellChanges extends ChangeTable<Cell> {
  protected override apply(
    type: number,
    data: UndoRedoData_CellSimpleData,
    sheetId: string | null,
    workbook: Workbook,
    isUndo: boolean,
  ): void {
    // Looked up ahead of the sheet, so an unknown number throws even when the sheet is gone.
    const change = this.change(type);
    const value = isUndo ? data.oOldVal : data.oNewVal;
    sheetOf(workbook, sheetId)?._getCell(data.nRow, data.nCol, (cell) => {
      // An oldStyle of null still counts as recorded; only undefined sends undo on to the change.
      // Taking back a font on a cell whose oldStyle is null therefore calls setStyleInternal(null)
      // and not setFont(oOldVal). Redo has no such shortcut and runs the setter again.
      if (isUndo && data.oldStyle !== undefined) cell.setStyleInternal(data.oldStyle);
      else change(cell, value, isUndo);
    });
  }
}

const setCellValue: Apply<Cell> = (cell, value) => cell.setValueData(value);

/**
 * formatSetterList pairs the name of a setter with the number of its change, so a setter added
 * there is replayed without an entry here. Its numbers and those of the entries below must differ,
 * or register throws while the module loads.
 */
export const g_oUndoRedoCell = registerUndoRedoClass(
  new CellChanges(1, [
    ...formatSetterList.map(([name, { cell: number }]): [number, Apply<Cell>] => [
      number,
      (cell, value) => (cell[name] as (value: unknown) => void)(value),
    ]),
    [items.historyitem_Cell_ChangeValue, setCellValue],
    [items.historyitem_Cell_ChangeValueUndo, setCellValue],
    [items.historyitem_Cell_ChangeArrayValueFormat, (cell, value) => cell.setMultiText(value ?? [])],
    [items.historyitem_Cell_SetFont, (cell, value) => cell.setFont(value)],
    [items.historyitem_Cell_SetStyle, (cell, value) => cell.setStyle(value)],
    [items.historyitem_Cell_Style, (cell, value) => void cell.setCellStyle(value)],
    [
      items.historyitem_Cell_RemoveSharedFormula,
      (cell, index) => {
        // The value is an index in workbookFormulas. When it is null, or no formula is found under
        // it, the cell stays as it is.
        const formula = index === null ? null : cell.ws.workbook.workbookFormulas.get(index);
        if (formula) cell.setFormulaInternal(formula, true);
      },
    ],
  ]),
);

/**
 * Rows and columns share these changes and their numbers; the number of the class tells them
 * apart. flatMap drops setters without a rowCol number, as no item could name them.
 */
const rowColChanges = <Target extends Row | Col>(): [number, Apply<Target>][] => [
  ...formatSetterList.flatMap(([name, { rowCol: number }]): [number, Apply<Target>][] =>
    number === undefined
      ? []
      : [[number, (item, value) => (item as unknown as Record<string, (value: unknown) => void>)[name]!(value)]],
  ),
  [items.historyitem_RowCol_SetFont, (item, value) => item.setFont(value)],
  [items.historyitem_RowCol_SetStyle, (item, value) => item.setStyle(value)],
  [items.historyitem_RowCol_SetCellStyle, (item, value) => void item.setCellStyle(value)],
];

class ColChanges extends ChangeTable<Col> {
  protected override apply(
    type: number,
    data: UndoRedoData_IndexSimpleProp,
    sheetId: string | null,
    workbook: Workbook,
    isUndo: boolean,
  ): void {
    const col = sheetOf(workbook, sheetId)?._getCol(data.index);
    if (!col) return;
    // The number is looked up only when a change has to run, so undo with a recorded format does
    // not need it.
    if (isUndo && data.oldStyle !== undefined) col.setStyle(data.oldStyle);
    else this.change(type)(col, isUndo ? data.oOldVal : data.oNewVal, isUndo);
  }
}

class RowChanges extends ChangeTable<Row> {
  protected override apply(
    type: number,
    data: UndoRedoData_IndexSimpleProp,
    sheetId: string | null,
    workbook: Workbook,
    isUndo: boolean,
  ): void {
    const change = this.change(type);
    const value = isUndo ? data.oOldVal : data.oNewVal;
    sheetOf(workbook, sheetId)?._getRow(data.index, (row) => {
      if (isUndo && data.oldStyle !== undefined) row.setStyleInternal(data.oldStyle);
      else change(row, value, isUndo);
    });
  }
}

/**
 * Class numbers travel with the items, so they have to be the same for all co-authors.
 */
export const g_oUndoRedoCol = registerUndoRedoClass(new ColChanges(2, rowColChanges<Col>()));
export const g_oUndoRedoRow = registerUndoRedoClass(new RowChanges(3, rowColChanges<Row>()));

/** Changes of a sheet get the whole data: it is not the same for all of them. */
class SheetChanges extends ChangeTable<Worksheet> {
  protected override apply(
    type: number,
    data: object,
    sheetId: string | null,
    workbook: Workbook,
    isUndo: boolean,
  ): void {
    const ws = sheetOf(workbook, sheetId);
    // The functions get the data whole and choose the old or new side themselves.
    if (ws) this.change(type)(ws, data, isUndo);
  }
}

/** A property whose setter takes the value before or after. */
const fromTo =
  (set: (ws: Worksheet, value: Values) => void): Apply<Worksheet> =>
  (ws, { from, to }: UndoRedoData_FromTo, isUndo) =>
    set(ws, isUndo ? from : to);

const indexed =
  (set: (ws: Worksheet, index: number, value: Values) => void): Apply<Worksheet> =>
  (ws, { index, oOldVal, oNewVal }: UndoRedoData_IndexSimpleProp, isUndo) =>
    set(ws, index, isUndo ? oOldVal : oNewVal);

/** The same for rows that follow each other. */
const ofRows =
  (set: (row: Row, value: Values) => void): Apply<Worksheet> =>
  (ws, data: UndoRedoData_IndexSimpleProp, isUndo) => {
    // last is included: index 4 and last 9 set six rows, 4 to 9. With data of another class the
    // loop runs once.
    const last = data instanceof UndoRedoData_Rows ? data.last : data.index;
    const value = isUndo ? data.oOldVal : data.oNewVal;
    for (let index = data.index; index <= last; index++) ws._getRow(index, (row) => set(row, value));
  };

/**
 * One side of a hyperlink change; null in its place means that there is no link on that side.
 */
interface HyperlinkState {
  bbox: Range;
  data: Hyperlink;
}

/**
 * Entries wrapped in fromTo, indexed or ofRows get a value already chosen by direction; the others
 * look at isUndo themselves. The wrapper has to fit the class of data recorded under that number,
 * because Values is any and the compiler does not check it.
 */
export const g_oUndoRedoWorksheet = registerUndoRedoClass(
  new SheetChanges(4, [
    [items.historyitem_Worksheet_Rename, fromTo((ws, name) => ws.setName(name))],
    [items.historyitem_Worksheet_SetTabColor, fromTo((ws, color) => ws.setTabColor(color))],
    [items.historyitem_Worksheet_Hide, fromTo((ws, isHidden) => ws.setHidden(isHidden))],
    [items.historyitem_Worksheet_SetDisplayGridlines, fromTo((ws, value) => ws.setDisplayGridlines(value))],
    [items.historyitem_Worksheet_SetDisplayHeadings, fromTo((ws, value) => ws.setDisplayHeadings(value))],
    [items.historyitem_Worksheet_SetShowZeros, fromTo((ws, value) => ws.setShowZeros(value))],
    [items.historyitem_Worksheet_SetShowFormulas, fromTo((ws, value) => ws.setShowFormulas(value))],
    [items.historyitem_Worksheet_SetTopLeftCell, fromTo((ws, cell) => ws.setTopLeftCell(cell))],
    [items.historyitem_Worksheet_SetSheetViewType, fromTo((ws, value) => void ws.setSheetViewType(value, false))],
    [items.historyitem_Worksheet_FreezePanes, fromTo((ws, { row, col }) => ws.freezePanes(row, col))],
    [items.historyitem_Worksheet_SetRightToLeft, fromTo((ws, value) => ws.setRightToLeft(value, false))],
    [items.historyitem_Worksheet_ColProp, indexed((ws, index, value) => ws._getCol(index).setWidthProp(value))],
    [items.historyitem_Worksheet_RowProp, ofRows((row, value) => row.setHeightProp(value))],
    [
      items.historyitem_Worksheet_GroupCol,
      indexed((ws, index, value) => ws._getCol(index).setOutlineLevel(value, false, true)),
    ],
    [items.historyitem_Worksheet_GroupRow, ofRows((row, value) => row.setOutlineLevel(value, false, true))],
    [items.historyitem_Worksheet_CollapsedCol, indexed((ws, index, value) => ws._getCol(index).setCollapsed(value))],
    [
      items.historyitem_Worksheet_CollapsedRow,
      indexed((ws, index, value) => ws._getRow(index, (row) => row.setCollapsed(value))),
    ],
    [
      items.historyitem_Worksheet_MakeCell,
      (ws, { nRow, nCol }: UndoRedoData_CellSimpleData, isUndo) => {
        // The end is not included: row 7 is cleared with clear(7, 8). A column without data has
        // nothing to clear.
        if (isUndo) ws.getColDataNoEmpty(nCol)?.clear(nRow, nRow + 1);
        else
          ws._getCell(nRow, nCol, (cell) => {
            // It may be there for the value of a formula beside it.
            if (!ws.workbook.dependencyFormulas.adoptCell(cell)) return;
            // The format is worked out anew from the sheet; the item gives only the place of the
            // cell.
            cell.setStyleInternal(ws.getInheritedFormat(nRow, nCol));
            ws.recordNewCell(nRow, nCol);
          });
      },
    ],
    [
      items.historyitem_Worksheet_MakeRowCol,
      (ws, data: UndoRedoData_IndexSimpleProp, isUndo) => {
        // Undo empties the column's slot in aCols and does not cut it out, so the columns after it
        // keep their indexes. The column of g_nAllColIndex is held apart, in oAllCol.
        const { index } = data;
        if (data instanceof UndoRedoData_Rows) {
          // Rows 4 to 9 are cleared with clear(4, 10). Redo walks the same rows with an empty
          // callback: the walk itself is what counts there, so the call must not be dropped as
          // idle.
          if (isUndo) ws.rowsData.clear(index, data.last + 1);
          else ws.getRange3(index, 0, data.last, gc_nMaxCol0)._foreachRow(() => {});
        } else if (!isUndo) ws._getCol(index);
        else if (index === g_nAllColIndex) ws.oAllCol = null;
        else ws.aCols[index] = undefined;
      },
    ],
    [
      items.historyitem_Worksheet_RemoveCell,
      (ws, { nRow, nCol, oOldVal, oNewVal }: UndoRedoData_CellSimpleData<UndoRedoData_CellData | null>, isUndo) => {
        // Data on the chosen side is put back into the cell, and null there removes it. With
        // oNewVal null, redo calls _removeCell, while undo sets the format and value from oOldVal.
        const data = isUndo ? oOldVal : oNewVal;
        if (!data) return ws._removeCell(nRow, nCol);
        ws._getCell(nRow, nCol, (cell) => {
          cell.setStyle(data.style);
          cell.setValueData(data.value);
        });
      },
    ],
    [
      items.historyitem_Worksheet_RenameTableColumns,
      fromTo((ws, [table, names]: [string | null, readonly string[]]) => ws.renameTableColumns(table, names)),
    ],
    [
      items.historyitem_Worksheet_SetFitToPage,
      fromTo((ws, value) => {
        ws.getSheetPr().FitToPage = value;
      }),
    ],
    [items.historyitem_Worksheet_SortCells, (ws, data: UndoRedoData_SortCells, isUndo) => ws.moveSorted(data, isUndo)],
    // What has followed from that is recorded with it.
    [items.historyitem_Worksheet_GrowRows, () => {}],
    [
      items.historyitem_Worksheet_ShiftCells,
      (ws, data: UndoRedoData_ShiftCells, isUndo) => ws.replayShift(data, isUndo),
    ],
    [
      items.historyitem_Worksheet_ChangeMerge,
      (ws, { from, to }: UndoRedoData_FromTo<Range | null>, isUndo) => {
        // old is what the sheet has now, next what it should have. For a merge of A1:B2 where
        // there was none, undo has old A1:B2 and next null and only removes; redo has old null and
        // only adds.
        const [old, next] = isUndo ? [to, from] : [from, to];
        // The lookup may give more than the range sought, so only a merge with the very same
        // bounds is taken. If there is none, nothing is removed.
        const known = old && ws.mergeManager.get(old).inner.find(({ bbox }) => bbox.isEqual(old));
        if (known) ws.mergeManager.removeElement(known);
        // The clone keeps the range in the item apart from the one in the manager, as the same
        // item may be replayed again.
        if (next) ws.mergeManager.add(next.clone());
      },
    ],
    [
      items.historyitem_Worksheet_ChangeHyperlink,
      (ws, { from, to }: UndoRedoData_FromTo<HyperlinkState | null>, isUndo) => {
        const [old, next] = isUndo ? [to, from] : [from, to];
        // Links are matched by range alone, not by what they hold.
        const known = old && ws.hyperlinkManager.get(old.bbox).inner.find(({ bbox }) => bbox.isEqual(old.bbox));
        if (known) ws.hyperlinkManager.removeElement(known);
        if (next) ws.hyperlinkManager.add(next.bbox.clone(), next.data);
      },
    ],
  ]),
);

class WorkbookChanges extends ChangeTable<Workbook> {
  protected override apply(
    type: number,
    data: object,
    _sheetId: string | null,
    workbook: Workbook,
    isUndo: boolean,
  ): void {
    // The sheet's id plays no part here; items that add or remove a sheet carry its id in their
    // data.
    this.change(type)(workbook, data, isUndo);
  }
}

const ofWorkbook =
  (set: (workbook: Workbook, value: Values) => void): Apply<Workbook> =>
  (workbook, { from, to }: UndoRedoData_FromTo, isUndo) =>
    set(workbook, isUndo ? from : to);

export const g_oUndoRedoWorkbook = registerUndoRedoClass(
  new WorkbookChanges(5, [
    [
      items.historyitem_Workbook_SheetAdd,
      (workbook, data: UndoRedoData_SheetAdd, isUndo) => {
        // Redo hands over the recorded id, so that later items can name the sheet by it.
        if (isUndo) workbook.takeOutWorksheet(data.sheetid);
        else workbook.putBackWorksheet(data.insertBefore, data.sheetid, data.name);
      },
    ],
    [
      items.historyitem_Workbook_SheetRemove,
      (workbook, data: UndoRedoData_SheetRemove, isUndo) => {
        // The mirror of adding a sheet, except that undo inserts the very object kept in the item.
        // That object does not travel, so undo needs the item of the editor that removed the
        // sheet.
        if (!isUndo) workbook.takeOutWorksheet(data.sheetId);
        else workbook.insertWorksheet(data.index, data.sheet as Worksheet);
      },
    ],
    [
      items.historyitem_Workbook_Calculate,
      (workbook, { elem }: UndoRedoData_SingleProperty<number>, isUndo) => {
        // The item holds one value and no earlier state, so undo has nothing to put back.
        if (!isUndo) workbook.recalculate(elem, null);
      },
    ],
    [
      items.historyitem_Workbook_ChangeColorScheme,
      (workbook, { oldVal, newVal }: UndoRedoData_ClrScheme<ClrScheme>, isUndo) =>
        workbook.setColorScheme(isUndo ? oldVal : newVal),
    ],
    [
      items.historyitem_Workbook_ChangeFontScheme,
      ofWorkbook((workbook, scheme: FontScheme) => workbook.setFontScheme(scheme)),
    ],
    [
      items.historyitem_Workbook_DefinedNamesChangeUndo,
      ofWorkbook((workbook, { name, Ref }: { name: DefinedName; Ref: string }) => {
        // The name alone is not enough: a workbook may have the same name once for itself and once
        // for a sheet, and LocalSheetId tells them apart.
        const known = workbook.dependencyFormulas.defNames.find(
          ({ Name, LocalSheetId }) => Name === name.Name && LocalSheetId === name.LocalSheetId,
        );
        // Only Ref is written, into the entry that is there. A name that is not found is not made
        // again.
        if (known) known.Ref = Ref;
      }),
    ],
    [items.historyitem_Workbook_Date1904, ofWorkbook((workbook, value) => workbook.setDate1904(value))],
    [
      items.historyitem_Workbook_ShowVerticalScroll,
      ofWorkbook((workbook, value) => workbook.setShowVerticalScroll(value)),
    ],
    [
      items.historyitem_Workbook_ShowHorizontalScroll,
      ofWorkbook((workbook, value) => workbook.setShowHorizontalScroll(value)),
    ],
  ]),
);

/** An array formula goes with its first cell, and comes back there with all its cells. */
class ArrayFormulaChanges extends ChangeTable<Cell> {
  protected override apply(
    type: number,
    data: UndoRedoData_ArrayFormula,
    sheetId: string | null,
    workbook: Workbook,
    isUndo: boolean,
  ): void {
    const change = this.change(type);
    // The top left cell of the range stands for the whole formula; the other cells are not visited
    // here.
    const { r1, c1 } = data.range;
    sheetOf(workbook, sheetId)?._getCell(r1, c1, (cell) => change(cell, data, isUndo));
  }
}

export const g_oUndoRedoArrayFormula = registerUndoRedoClass(
  new ArrayFormulaChanges(6, [
    [
      items.historyitem_ArrayFromula_DeleteFormula,
      (cell, { range, formula, cm, vm }: UndoRedoData_ArrayFormula, isUndo) => {
        // slice(1) takes off the leading sign: "=A1*2" goes in as "A1*2". The range goes along so
        // that the formula covers its cells again. Redo, and undo without a recorded formula,
        // clear the formula through the first cell.
        if (isUndo && formula) cell.setFormula(formula.slice(1), false, range, { cm, vm });
        else cell.setFormulaInternal(null);
      },
    ],
  ]),
);
