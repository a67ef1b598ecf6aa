import {
  historyitem_Cell_ChangeValue,
  historyitem_Worksheet_ShiftCells,
} from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { changesOf } from '../../coediting/changes.ts';
import { Moves } from '../../coediting/Moves.ts';
import { isPossible, makeChange } from '../../coediting/makeChange.ts';
import { isMoverItem } from '../../coediting/placeAfter.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  UndoRedoData_ShiftCells,
} from '../../history/UndoRedoData.ts';
import { UndoRedoItemSerializable } from '../../history/UndoRedoItemSerializable.ts';
import { g_oUndoRedoCell, g_oUndoRedoWorksheet } from '../../history/undoRedoClasses.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { usualNum } from '../../styles/Num.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import { type Line, pairLines } from './pairLines.ts';

// Two have changed the same workbook at once, each a copy of their own. What others have made of it is found by comparing, and
// then made here as if it came from somebody who has the workbook open, too: it finds its cells wherever they are by now.

interface Content {
  readonly row: number;
  readonly column: number;
  /** What a person has written there: a formula begins with its sign. */
  readonly text: string;
  readonly shown: string;
  readonly data: UndoRedoData_CellValueData;
  readonly format: string;
}

const writtenIn = (cell: Cell): string => (cell.isFormula() ? `=${cell.getFormula()}` : cell.getValueForEdit());

function contentsOf(ws: Worksheet): Content[] {
  const contents: Content[] = [];
  ws._forEachCell((cell) => {
    const text = writtenIn(cell);
    if (!text) return;
    const [data, format] = [cell.getValueData(), cell.getNumFormatStr()];
    contents.push({ row: cell.nRow, column: cell.nCol, text, shown: cell.getValue(), data, format });
  });
  return contents;
}

/** Sheets that reach further are not compared. */
const largest = 2e7;

/** The shown texts, row by row. Null where a sheet is too large to be compared. */
function rowsOf(cells: readonly Content[]): string[][] | null {
  const [height, width] = [0, 1].map((at) =>
    cells.reduce((end, { row, column }) => Math.max(end, (at ? column : row) + 1), 0),
  ) as [number, number];
  if (height * width > largest) return null;
  const rows = Array.from({ length: height }, () => new Array<string>(width).fill(''));
  for (const { row, column, shown } of cells) rows[row]![column] = shown;
  return rows;
}
const columnsOf = (rows: readonly Line[]): Line[] =>
  (rows[0] ?? []).map((_, column) => rows.map((row) => row[column] ?? ''));

/** Which rows or columns belong together, by what both have of those across. */
function pairAcross(before: readonly Line[], now: readonly Line[], across: readonly number[]): number[] {
  const places = across.flatMap((to, from) => [[from, to] as const]);
  const part = (lines: readonly Line[], at: 0 | 1): Line[] =>
    lines.map((line) => places.map((place) => line[place[at]] ?? ''));
  return pairLines(part(before, 0), part(now, 1));
}

/** What adds and removes lines as somebody has done it, from the last one on. */
function shiftsOf(pairs: readonly number[], before: number, now: number, isAcross: boolean): UndoRedoData_ShiftCells[] {
  const shifts: UndoRedoData_ShiftCells[] = [];
  const shift = (start: number, count: number, isInsert: boolean): void => {
    const [end, last] = [start + count - 1, isAcross ? gc_nMaxRow0 : gc_nMaxCol0];
    const cells = isAcross ? new Range(start, 0, end, last) : new Range(0, start, last, end);
    if (count > 0) shifts.push(new UndoRedoData_ShiftCells(cells, isAcross, isInsert));
  };
  let [from, to] = [before, now];
  for (let line = before - 1; line >= -1; line--) {
    const pair = line < 0 ? -1 : pairs[line];
    if (pair === undefined) continue;
    const added = to - pair - 1;
    shift(line + 1, added, true);
    shift(line + 1 + added, from - line - 1, false);
    [from, to] = [line, pair];
  }
  return shifts;
}

/** How others have moved rows and columns. Null where nobody can tell. */
function findShifts(before: readonly Content[], now: readonly Content[]): UndoRedoData_ShiftCells[] | null {
  const [rows, otherRows] = [rowsOf(before), rowsOf(now)];
  if (!rows || !otherRows) return null;
  const [columns, otherColumns] = [columnsOf(rows), columnsOf(otherRows)];
  let ofColumns = columns.map((_, place) => place);
  let ofRows: number[] = [];
  // Where rows and columns have moved, each shows the other more clearly.
  for (let turn = 0; turn < 2; turn++) {
    ofRows = pairAcross(rows, otherRows, ofColumns);
    ofColumns = pairAcross(columns, otherColumns, ofRows);
  }
  return [
    ...shiftsOf(ofRows, rows.length, otherRows.length, false),
    ...shiftsOf(ofColumns, columns.length, otherColumns.length, true),
  ];
}

const oneCell = (row: number, column: number): Range => new Range(column, row, column, row);

/** What others have made of the cells of a workbook, and where these are by now. */
class OthersChanges {
  /** What was changed here since the workbook was opened. */
  private readonly own: Moves;
  private readonly others: Moves;
  /** What has stayed as it is here, although others have changed it. */
  readonly kept: string[] = [];

  constructor(private readonly workbook: Workbook) {
    this.own = new Moves(workbook);
    this.others = new Moves(workbook);
    const { Points, Index } = sheetHistory();
    const items = Points.slice(0, Index + 1).flatMap(({ Items }) => Items);
    this.own.noteMade(items.filter(isMoverItem).flatMap((item) => changesOf(item)));
  }

  /** Where a cell is for the others, and what would stand in it there if they had only moved cells. */
  private amongOthers(ws: Worksheet, { row, column, text }: Content): { range: Range; text: string } | null {
    const range = this.others.placeOf(ws.getId(), oneCell(row, column))?.range;
    return range ? { range, text: this.moveText(this.others, ws, text) } : null;
  }
  private moveText(by: Moves, ws: Worksheet, text: string): string {
    return text.startsWith('=') ? `=${by.textOf(text.slice(1), ws.getId())}` : text;
  }

  /** Others have added rows or columns, or removed some. Those that can't go from here, or were written in, stay. */
  shift(ws: Worksheet, before: readonly Content[], data: UndoRedoData_ShiftCells): void {
    const { own, others, workbook } = this;
    const sheetId = ws.getId();
    const change = new UndoRedoItemSerializable(g_oUndoRedoWorksheet, historyitem_Worksheet_ShiftCells, sheetId, data);
    const { written, left } = data.isInsert ? { written: [], left: [] } : this.removedHere(ws, before, data);
    const made = own.take(change).filter((one) => !written.length && isPossible(workbook, one));
    for (const one of made) makeChange(workbook, one, true);
    if (!made.length) {
      own.leaveOut(change);
      for (const name of written.length ? written : left) this.kept.push(`${ws.getName()}!${name}`);
    }
    others.note(change);
  }
  /** What there is here of some removed lines, and what of that somebody has written meanwhile. */
  private removedHere(
    ws: Worksheet,
    before: readonly Content[],
    { bbox, isHorizontal }: UndoRedoData_ShiftCells,
  ): { written: string[]; left: string[] } {
    const known = new Map<string, string>();
    const lines = new Set<number>();
    const left: string[] = [];
    for (const content of before) {
      const there = this.amongOthers(ws, content);
      const here = there && this.own.placeOf(ws.getId(), there.range)?.range;
      if (!here) continue;
      known.set(here.getName(), this.moveText(this.own, ws, there.text));
      if (!bbox.containsRange(there.range)) continue;
      left.push(here.getName());
      lines.add(isHorizontal ? here.c1 : here.r1);
    }
    const written = [...lines].flatMap((line) => {
      const cells = isHorizontal ? ws.getRange3(0, line, gc_nMaxRow0, line) : ws.getRange3(line, 0, line, gc_nMaxCol0);
      const names: string[] = [];
      cells._foreachNoEmpty((cell) => {
        const text = writtenIn(cell);
        if (text && text !== known.get(cell.getName())) names.push(cell.getName());
      });
      return names;
    });
    return { written, left };
  }

  /** Where rows were sorted here, a new cell goes with what stood beside it. */
  private rowOf(ws: Worksheet, { c1 }: Range, places: readonly Range[] | undefined): number | null {
    const nearest = places?.reduce((one, other) => (Math.abs(other.c1 - c1) < Math.abs(one.c1 - c1) ? other : one));
    const place = nearest && this.own.placeOf(ws.getId(), nearest);
    return place ? place.range.r1 : null;
  }

  /** Takes over what others have written, where nobody has written something else here. */
  write(ws: Worksheet, before: readonly Content[], now: readonly Content[]): void {
    const old = new Map<string, string>();
    const rows: Range[][] = [];
    for (const content of before) {
      const there = this.amongOthers(ws, content);
      if (!there) continue;
      old.set(there.range.getName(), there.text);
      (rows[there.range.r1] ??= []).push(there.range);
    }
    const empty = { text: '', shown: '', data: new UndoRedoData_CellValueData(null, null), format: null };
    const wanted = new Map(now.map((content) => [oneCell(content.row, content.column).getName(), content]));
    for (const name of new Set([...wanted.keys(), ...old.keys()])) {
      const text = old.get(name) ?? '';
      const { text: next, shown, data, format } = wanted.get(name) ?? empty;
      if (next === text) continue;
      const { bbox } = ws.getRange2(name)!;
      const { r1, c1 } = bbox;
      const simple = new UndoRedoData_CellSimpleData(r1, c1, null, data);
      const [made] = this.own.take(
        new UndoRedoItemSerializable(g_oUndoRedoCell, historyitem_Cell_ChangeValue, ws.getId(), simple),
      );
      const theirs = shown && ` (${shown})`;
      if (!made) {
        // The cell is gone here.
        if (next) this.kept.push(`${ws.getName()}!${name}${theirs}`);
        continue;
      }
      const { nRow, nCol, oNewVal } = made.oData as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData>;
      const range = ws.getCell3((text ? null : this.rowOf(ws, bbox, rows[r1])) ?? nRow, nCol);
      const [here, value] = [range.ofFirstCell(writtenIn), oNewVal];
      if (here === (value.formula === null ? next : `=${value.formula}`)) continue;
      if (here !== this.moveText(this.own, ws, text)) {
        this.kept.push(`${ws.getName()}!${range.getName()}${theirs}`);
        continue;
      }
      if (format !== null && format !== range.getNumFormatStr()) range.setNum(usualNum(format));
      range.setValueData(value);
    }
  }
}

/**
 * Takes over what others have made of a workbook since `before`, where it was left as it was here. Answers what has been
 * changed in both, and what the others have there: it stays.
 */
export function takeOthersCells(workbook: Workbook, before: Workbook, now: Workbook): string[] {
  const changes = new OthersChanges(workbook);
  const sheets = now.aWorksheets.flatMap((other) => {
    const name = other.getName();
    const [own, old] = [workbook, before].map((one) => one.getWorksheetByName(name));
    const contents = [old ? contentsOf(old) : [], contentsOf(other)] as const;
    const shifts = own && findShifts(...contents);
    if (shifts) return { own, contents, shifts };
    const [first, second] = contents.map((cells) =>
      JSON.stringify(cells.map((one) => [one.row, one.column, one.text])),
    );
    if (first !== second) changes.kept.push(name);
    return [];
  });
  for (const { own, contents, shifts } of sheets) for (const shift of shifts) changes.shift(own, contents[0], shift);
  for (const { own, contents } of sheets) changes.write(own, ...contents);
  return changes.kept;
}
