/*
 * Writes a sheet's rows and cells as XLSB records between a begin and an end marker, in steps with
 * pauses between them. A row's own record comes first, then those of its cells; a row that turns
 * out to say nothing is taken back. A cell's record has column, format and value, then its formula
 * or its metadata. Formats and shared strings are collected on the way and written as numbers, so
 * both collections are complete only after the last step.
 */
import { CellError, CellFlags, ECellFormulaType, XLSB } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { Steps } from '../../common/base/steps.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { shownReading } from '../sheet/cells/cellRecord.ts';
import type { CellFormula } from '../sheet/cells/formulaServices.ts';
import { tableOfFormula } from '../sheet/inputTables.ts';
import { g_nRowFlag_hd, Row, rowsHiddenFrom } from '../sheet/lines/Row.ts';
import { RowIterator } from '../sheet/lines/RowIterator.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { StylesForWrite } from './StylesForWrite.ts';
import type { StringsForWrite } from './sharedStringsTable.ts';

const isCalculatedAlways = 2;
/** Bytes, after which others may have a turn. */
const bytesAStep = 65_536;

/** Writes the rows and cells of a sheet as records. */
export class SheetDataWriter {
  private readonly memory: CMemory;
  private readonly ws: Worksheet;
  private readonly styles: StylesForWrite;
  private readonly strings: StringsForWrite;
  /**
   * Numbers of shared formulas, from 0 in the order in which their base cells are met. They are
   * kept for the whole sheet, as a group may reach over several steps.
   */
  private readonly sharedNumbers = new Map<CellFormula, number>();

  constructor(memory: CMemory, ws: Worksheet, styles: StylesForWrite, strings: StringsForWrite) {
    this.memory = memory;
    this.ws = ws;
    this.styles = styles;
    this.strings = strings;
  }

  *write(): Steps {
    const { ws } = this;
    const end = rowsHiddenFrom(ws);
    // With an end of 10, rows 0 to 9 are written, even those without content. Otherwise the last
    // row is the furthest that has a cell or a record of its own.
    const last = end === null ? Math.max(ws.cellsByColRowsCount - 1, ws.rowsData.getMaxIndex()) : end - 1;
    this.writeEmpty(XLSB.rt_BEGIN_SHEET_DATA);
    // Each call answers a row further on, so this ends. If last is below 0, only the two markers
    // are written.
    for (let index = 0; index <= Math.min(last, gc_nMaxRow0); ) {
      if (index > 0) yield;
      index = this.writeRows(index, Math.min(last, gc_nMaxRow0), end !== null);
    }
    this.writeEmpty(XLSB.rt_END_SHEET_DATA);
  }

  /**
   * Writes the rows of one step. Answers where the next ones begin. No cell is in use between two steps: somebody may change
   * it then, and nobody come back.
   */
  private writeRows(first: number, last: number, hasEnd: boolean): number {
    const { memory, ws, styles } = this;
    // Compared after whole rows only, so a step may go past it by part of a row.
    const enough = memory.GetCurPosition() + bytesAStep;
    const row = new Row(ws);
    const unset = new Row(ws);
    const usual = ws.oSheetFormatPr.oAllRow;
    // A row that says nothing is shown, then.
    const areOthersHidden = usual?.getHidden() === true;
    const isEachWritten = areOthersHidden || hasEnd;
    const iterator = new RowIterator();
    iterator.init(ws, first, 0, gc_nMaxCol0);
    try {
      for (let index = first; index <= last; index++) {
        iterator.setRow(index);
        let cell = iterator.next();
        const hasRecord = row.loadContent(index);
        if (!hasRecord && !cell && !hasEnd) continue;
        const start = memory.GetCurPosition();
        // Its cells give this row a record, and one without the flag would show it among hidden
        // rows.
        if (areOthersHidden && !hasRecord) row.flags |= g_nRowFlag_hd;
        // Of people who work together, some may have a record of a row that is like all others. These are in no group: the level
        // of the usual row is that of the deepest one.
        const isLikeOthers = usual?.getCustomHeight() === true && !row.getOutlineLevel() && row.isEqualForXLSB(usual);
        // toXLSB has to stand first: it writes the record, whatever the comparisons after it say.
        const isEmpty = row.toXLSB(memory, 0, styles) || row.isEqualForXLSB(unset) || isLikeOthers;
        const cells = memory.GetCurPosition();
        for (; cell; cell = iterator.next()) this.writeCell(cell, row);
        // The position goes back to before the row's record, and what comes next overwrites it.
        if (memory.GetCurPosition() === cells && isEmpty && !isEachWritten) memory.Seek(start);
        if (memory.GetCurPosition() >= enough) return index + 1;
      }
    } finally {
      iterator.release();
    }
    return last + 1;
  }

  private writeEmpty(type: number): void {
    this.memory.XlsbStartRecord(type, 0);
    this.memory.XlsbEndRecord();
  }

  private writeCell(cell: Cell, row: Row): void {
    const { memory } = this;
    const formula = cell.formulaParsed && this.isWritten(cell, cell.formulaParsed) ? cell.formulaParsed : null;
    const { number, type } = cell;
    const hasText = cell.text !== null || cell.multiText !== null;
    if (number === null && !hasText && !cell.xfs && !this.ws.getCellMetadata(cell.nRow, cell.nCol)) {
      // What an array formula leaves empty needs no cell. Others are plain where their row or column isn't.
      const isPart = cell.formulaParsed !== null && !formula;
      const isPlain = !cell.formulaParsed && !row.xfs && !this.ws._getColNoEmptyWithAll(cell.nCol)?.xfs;
      if (isPart || isPlain) return;
    }
    // The format number and the mark of a reading share one value, so the numbers must stay clear
    // of that mark.
    const format = (cell.xfs ? this.styles.add(cell.xfs) : 0) | (cell.hasReading ? shownReading : 0);
    const start = (record: number, formulaRecord: number): void => {
      memory.XlsbStartRecord(formula ? formulaRecord : record, 0);
      memory.WriteULong(cell.nCol);
      memory.WriteULong(format);
    };
    // Booleans are kept as numbers, too, so they are asked for first.
    if (number !== null && type === CellValueType.Bool) {
      start(XLSB.rt_CELL_BOOL, XLSB.rt_FMLA_BOOL);
      memory.WriteByte(number ? 1 : 0);
    } else if (number !== null) {
      start(XLSB.rt_CELL_REAL, XLSB.rt_FMLA_NUM);
      memory.WriteDouble2(number);
    } else if (hasText && type === CellValueType.Error) {
      start(XLSB.rt_CELL_ERROR, XLSB.rt_FMLA_ERROR);
      memory.WriteByte(CellError[cell.text ?? ''] ?? CellError['#VALUE!']!);
    } else if (hasText && !formula) {
      start(XLSB.rt_CELL_ISST, XLSB.rt_FMLA_STRING);
      memory.WriteULong(this.strings.add(cell.getTextIndex()));
    } else if (hasText) {
      start(XLSB.rt_CELL_ST, XLSB.rt_FMLA_STRING);
      memory.WriteString2(cell.getValueWithoutFormat());
    } else {
      start(XLSB.rt_CELL_BLANK, XLSB.rt_FMLA_NUM);
      // This 0 only fills the place of the value: writeFormula is told that the cell is blank, and
      // sets NoValue.
      if (formula) memory.WriteDouble2(0);
    }
    if (formula) this.writeFormula(cell, formula, number === null && !hasText);
    else this.writeMetadata(cell);
    memory.XlsbEndRecord();
  }

  /** Of an array formula the first cell has the text, the others only values. */
  private isWritten(cell: Cell, formula: CellFormula): boolean {
    return !formula.getArrayFormulaRef() || formula.checkFirstCellArray(cell);
  }

  private writeMetadata({ nRow, nCol }: Cell): void {
    const metadata = this.ws.getCellMetadata(nRow, nCol);
    if (!metadata) return;
    this.memory.WriteUShort(CellFlags.Metadata);
    this.memory.WriteULong(metadata.cm);
    this.memory.WriteULong(metadata.vm);
  }

  /**
   * The flags come before the text and tell which optional parts follow it: r1, r2, ref, the
   * shared number, then cm with vm. So all flags must be gathered before anything is written, and
   * the parts must keep this order.
   */
  private writeFormula(cell: Cell, formula: CellFormula, isBlank: boolean): void {
    const { memory } = this;
    const shared = formula.getShared();
    const filled = formula.getArrayFormulaRef();
    const dataTable = (filled && tableOfFormula(cell.getFormula(), filled)) ?? formula.dataTable;
    const array = dataTable ? null : filled;
    const cm = formula.getCm() ?? 0;
    let flags: number = CellFlags.Formula;
    let ref: string | null = null;
    let si = -1;
    let text: string;
    const isBase = shared?.base.nRow === cell.nRow && shared.base.nCol === cell.nCol;
    // It is said of the value of one cell.
    const vm = shared && !isBase ? 0 : (formula.getVm() ?? 0);
    // A cell refers to a shared formula only once its base is written. If the base B2 gets number
    // 0 with text and range, B3 after it has number 0 and no text. A cell met before the base gets
    // its whole text.
    if (shared && (isBase || this.sharedNumbers.has(formula))) {
      flags |= ECellFormulaType.cellformulatypeShared;
      si = this.sharedNumbers.get(formula) ?? this.sharedNumbers.size;
      this.sharedNumbers.set(formula, si);
      text = isBase ? cell.getFormula() : '';
      if (isBase) ref = shared.ref.getName();
    } else text = dataTable ? '' : cell.getFormula();
    if (array) {
      flags |= ECellFormulaType.cellformulatypeArray;
      ref = array.getName();
    } else if (dataTable) {
      flags |= ECellFormulaType.cellformulatypeDataTable;
      ({ ref } = dataTable);
      if (dataTable.dt2d) flags |= CellFlags.Dt2D;
      if (dataTable.dtr) flags |= CellFlags.Dtr;
      if (dataTable.del1) flags |= CellFlags.Del1;
      if (dataTable.del2) flags |= CellFlags.Del2;
    }
    const texts: (readonly [flag: number, text: string | null | undefined])[] = [
      [CellFlags.R1, dataTable?.r1],
      [CellFlags.R2, dataTable?.r2],
      [CellFlags.Ref, ref],
    ];
    // An empty text counts as present, null and undefined don't. The same test decides below what
    // is written.
    for (const [flag, value] of texts) if (typeof value === 'string') flags |= flag;
    if (formula.aca) flags |= CellFlags.Aca;
    if (formula.bx) flags |= CellFlags.Bx;
    if (si >= 0) flags |= CellFlags.Si;
    if (cm > 0 || vm > 0) flags |= CellFlags.Metadata;
    if (isBlank) flags |= CellFlags.NoValue;
    memory.WriteUShort(formula.ca ? isCalculatedAlways : 0);
    memory.WriteULong(0);
    memory.WriteULong(0);
    memory.WriteUShort(flags);
    memory.WriteString2(text);
    for (const [, value] of texts) if (typeof value === 'string') memory.WriteString2(value);
    if (si >= 0) memory.WriteULong(si);
    if (cm > 0 || vm > 0) {
      // Both are written if either is above 0: with cm 1 and no vm, that is 1 and 0.
      memory.WriteULong(cm);
      memory.WriteULong(vm);
    }
  }
}
