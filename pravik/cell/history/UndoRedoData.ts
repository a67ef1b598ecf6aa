import type { Range } from '../base/Range.ts';
import type { CCellValue } from '../sheet/cells/CCellValue.ts';
import type { CellXfs } from '../styles/CellXfs.ts';

// What the items of the history hold: values before and after a change.

export class UndoRedoData_FromTo<T = unknown> {
  constructor(
    readonly from: T,
    readonly to: T,
  ) {}
}

/** A change of a row or column, or of a formula by its place in the workbook's table. */
export class UndoRedoData_IndexSimpleProp<T = unknown> {
  constructor(
    readonly index: number,
    readonly bRow: boolean,
    readonly oOldVal: T,
    readonly oNewVal: T,
    /** The whole format before a part of it changed. */
    readonly oldStyle?: CellXfs | null,
  ) {}
}

/** The same change of rows that follow each other, of which there may be a million. Co-authors get one for each. */
export class UndoRedoData_Rows<T = unknown> extends UndoRedoData_IndexSimpleProp<T> {
  last: number;

  constructor(first: number, oldVal: T, newVal: T) {
    super(first, true, oldVal, newVal);
    this.last = first;
  }
}

export class UndoRedoData_CellSimpleData<T = unknown> {
  constructor(
    readonly nRow: number,
    readonly nCol: number,
    readonly oOldVal: T,
    readonly oNewVal: T,
    /** The whole format before a part of it changed. */
    readonly oldStyle?: CellXfs | null,
  ) {}
}

/** What a cell holds: a formula without its "=", or a value. */
export class UndoRedoData_CellValueData {
  constructor(
    readonly formula: string | null,
    readonly value: CCellValue | null,
    readonly formulaRef: Range | null = null,
    readonly ca: boolean | null = null,
    readonly cm: number | null = null,
    readonly vm: number | null = null,
    readonly aca: boolean | null = null,
  ) {}

  isEqual(other: UndoRedoData_CellValueData | null | undefined): boolean {
    if (!other || this.formula !== other.formula || this.ca !== other.ca || this.aca !== other.aca) return false;
    if (this.cm !== other.cm || this.vm !== other.vm) return false;
    const { formulaRef, value } = this;
    if (formulaRef ? !other.formulaRef?.isEqual(formulaRef) : other.formulaRef) return false;
    return value ? value.isEqual(other.value) : !other.value;
  }
}

/** A cell that is removed: its value and its format. */
export class UndoRedoData_CellData {
  constructor(
    readonly value: UndoRedoData_CellValueData,
    public style: CellXfs | null = null,
  ) {}
}

export class UndoRedoData_BBox {
  constructor(readonly bbox: Range) {}
}

export class UndoRedoData_Layout<T = unknown> {
  constructor(
    readonly from: T,
    readonly to: T,
  ) {}
}

export class UndoRedoData_SheetAdd {
  constructor(
    readonly insertBefore: number,
    readonly name: string,
    readonly sheetidfrom: string | null,
    readonly sheetid: string,
    readonly tableNames: readonly string[] | null = null,
    readonly sheet: unknown = null,
    readonly movedSheetId: string | null = null,
  ) {}
}

export class UndoRedoData_SheetRemove {
  constructor(
    readonly index: number,
    readonly sheetId: string,
    /** The sheet itself, which undo puts back. Co-authors remove their own. */
    readonly sheet: unknown,
    readonly isMove = false,
  ) {}
}

export class UndoRedoData_SingleProperty<T = unknown> {
  constructor(readonly elem: T) {}
}

export class UndoRedoData_ClrScheme<T = unknown> {
  constructor(
    readonly oldVal: T,
    readonly newVal: T,
  ) {}
}

export class UndoRedoData_ArrayFormula {
  constructor(
    readonly range: Range,
    readonly formula: string | null,
    readonly cm: number | null = null,
    readonly vm: number | null = null,
    readonly oldVm: number | null = null,
  ) {}
}

export class UndoRedoData_SortState<T = unknown> {
  constructor(
    readonly from: T,
    readonly to: T,
  ) {}
}

/** Cells that were inserted or removed, while others moved. */
export class UndoRedoData_ShiftCells {
  constructor(
    readonly bbox: Range,
    readonly isHorizontal: boolean,
    readonly isInsert: boolean,
    /** What undo puts back. It stays here. */
    readonly kept: object | null = null,
  ) {}
}

/** Rows or columns of a range that went to the places of others. */
export class UndoRedoData_SortCells {
  constructor(
    readonly bbox: Range,
    readonly from: readonly number[],
    readonly to: readonly number[],
    readonly isByRow: boolean,
    /** The columns by which rows were sorted. */
    readonly keys: readonly number[] = [],
  ) {}
}

/** A list has got more rows, which all that names the whole list takes in. */
export class UndoRedoData_GrownRows {
  constructor(
    /** The list as it was, with the row of its header. */
    readonly list: Range,
    /** Its rows before that, and after it. */
    readonly before: Range,
    readonly after: Range,
    /** It has lost them again. */
    readonly isBack = false,
  ) {}

  get back(): UndoRedoData_GrownRows {
    return new UndoRedoData_GrownRows(this.list, this.before, this.after, !this.isBack);
  }
}
