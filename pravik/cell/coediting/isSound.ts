/*
 * Judges the data of a change by its shape and bounds alone, without looking at a workbook or
 * altering anything. The class of the data chooses the test first; plain objects are told apart by
 * whether they have an offset or cells. For some action types a table adds a test of the new
 * value. The small predicates build on each other, from a bounded number up to a block of whole
 * cells, and data of a kind that no branch picks out passes.
 */
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import {
  UndoRedoData_CellData,
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  UndoRedoData_GrownRows,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { CCellValue } from '../sheet/cells/CCellValue.ts';
import { Hyperlink } from '../sheet/links/Hyperlink.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { Font } from '../styles/Font.ts';
import { type BlockForm, type Change, type LinkForm, type MoveForm, targetOf } from './changes.ts';
import { type FormerHead, g_oStepHeads, type ListsHead, StepHead } from './stepHeads.ts';

/**
 * The last number is included. Strings, NaN and fractions fail, so what passes can serve as an
 * index.
 */
const isWithin = (value: unknown, last: number): boolean =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= last;

/**
 * Each start is measured against its own end, so a range turned round fails: rows 5 to 3 ask for
 * isWithin(5, 3). Only the ends then need the limits of the sheet.
 */
const isRange = (range: unknown): range is Range =>
  range instanceof Range &&
  isWithin(range.r1, range.r2) &&
  isWithin(range.c1, range.c2) &&
  isWithin(range.r2, gc_nMaxRow0) &&
  isWithin(range.c2, gc_nMaxCol0);
const isCell = ({ nRow, nCol }: UndoRedoData_CellSimpleData): boolean =>
  isWithin(nRow, gc_nMaxRow0) && isWithin(nCol, gc_nMaxCol0);

/** Nothing, or an object of a class. */
const isOptional = (value: unknown, Class: abstract new (...from: never[]) => object): boolean =>
  value === null || value instanceof Class;
const isValue = (value: unknown): boolean =>
  value instanceof UndoRedoData_CellValueData &&
  (value.formula === null || typeof value.formula === 'string') &&
  isOptional(value.value, CCellValue) &&
  (value.formulaRef === null || isRange(value.formulaRef));
const isLink = (value: unknown): boolean => {
  // For null, the empty object gives undefined fields, which fail below instead of throwing here.
  const { bbox, data } = (value ?? {}) as Partial<LinkForm>;
  return isRange(bbox) && data instanceof Hyperlink;
};
const isWholeCell = (value: unknown): boolean =>
  value instanceof UndoRedoData_CellData && isValue(value.value) && isOptional(value.style, CellXfs);

/** What a cell gets is what such a change gives it. */
const newValues: Readonly<Partial<Record<number, (value: unknown) => boolean>>> = {
  [items.historyitem_Cell_ChangeValue]: (value) => value === null || isValue(value),
  [items.historyitem_Cell_ChangeValueUndo]: (value) => value === null || isValue(value),
  [StepHead.Lost]: (value) => isValue(value) || isLink(value),
  [items.historyitem_Cell_SetStyle]: (value) => isOptional(value, CellXfs),
  [items.historyitem_Cell_SetFont]: (value) => isOptional(value, Font),
  [items.historyitem_Worksheet_RemoveCell]: (value) => value === null || isWholeCell(value),
};

/**
 * The order matters: targetOf works with the source and the offset, so both are tested first. The
 * target needs its own test, since a range within the sheet can be moved past its edge.
 */
const isMove = (form: MoveForm): boolean =>
  isRange(form.from) && form.offset instanceof CellBase && isRange(targetOf(form));

const areBytes = (list: unknown): boolean => Array.isArray(list) && list.every((one) => one instanceof Uint8Array);
const isSoundHead = (type: number, data: object): boolean => {
  if (type === StepHead.Former) return areBytes((data as Partial<FormerHead>).changes);
  // A head without styles passes as if its list were empty, but formats and people have to be
  // there.
  const { formats, people, styles = [] } = data as Partial<ListsHead>;
  return type !== StepHead.Lists || (areBytes(formats) && areBytes(styles) && people instanceof Uint8Array);
};

/** Whether a change that has come names places that sheets have: others could take very long, or all memory. */
export function isSound({ oClass, oData: data, nActionType }: Change): boolean {
  if (!data || (oClass === g_oStepHeads && !isSoundHead(nActionType, data))) return false;
  const isNewValue = newValues[nActionType];
  // Without this, data of another class would go on to the branches below and its new value would
  // never meet the test from the table.
  if (isNewValue && !(data instanceof UndoRedoData_CellSimpleData)) return false;
  // Where the table has no test for the action, a place within the sheet is enough.
  if (data instanceof UndoRedoData_CellSimpleData) return isCell(data) && (isNewValue?.(data.oNewVal) ?? true);
  if (data instanceof UndoRedoData_IndexSimpleProp)
    return data.index === -1 || isWithin(data.index, data.bRow ? gc_nMaxRow0 : gc_nMaxCol0);
  if (data instanceof UndoRedoData_ShiftCells) return isRange(data.bbox);
  if (nActionType === items.historyitem_Worksheet_GrowRows)
    return data instanceof UndoRedoData_GrownRows && [data.list, data.before, data.after].every(isRange);
  if (data instanceof UndoRedoData_SortCells) {
    const { bbox, from, to, isByRow } = data;
    const lines = [from, to].flatMap((list) => (Array.isArray(list) ? (list as unknown[]) : [null]));
    return (
      isRange(bbox) && from.length === to.length && lines.every((line) => isWithin(line, isByRow ? bbox.c2 : bbox.r2))
    );
  }
  if ('offset' in data) return isMove(data as MoveForm);
  if (!('cells' in data)) return true;
  // Unlike a single removed cell, a cell of a block can't have null as its new value.
  const { bbox, cells } = data as BlockForm;
  return (
    isRange(bbox) &&
    Array.isArray(cells) &&
    cells.every((cell) => bbox.contains(cell.nCol, cell.nRow) && isCell(cell) && isWholeCell(cell.oNewVal))
  );
}
