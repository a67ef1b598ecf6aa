/*
 * Sets up members who edit one workbook together, and small edits for tests to run on them. Each
 * name gets an engine of its own, and members start from the same binary unless a test passes
 * another. Builders such as moveTo and write return steps that take a member and go through its
 * edit, while pasteInto, tableAt and fillWith return changes to a worksheet, which edit turns into
 * such steps.
 */
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { addTable } from '#pravik/cell/tables/tableCommands.ts';
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { enginesOf } from './ownEngines.ts';
import { makeBinary, type SheetMember } from './sheetEditingMember.ts';

export const cells: Record<string, string> = { D1: '=SUM(A1:A6)', D2: '=Other!A1&A3', D3: '=A2*2', E4: 'text' };
// Columns A to C hold the same numbers, from row 1 to 8: 3, 6, 4, 7, 5, 8, 11, 9. Row 2 has 14 % 5
// + 2 = 6. No two rows are equal, so a lost or doubled one shows.
for (let row = 1; row <= 8; row++) for (const col of 'ABC') cells[col + row] = String(((row * 7) % 5) + row);
const start = makeBinary(cells, ['First', 'Other']);

const engineOf = enginesOf<typeof import('./sheetEditingMember.ts')>('sheetEditingMember.ts');
export const join = async (name: string, binary = start): Promise<SheetMember> =>
  new (await engineOf(name)).SheetMember(name, binary);

/** What a cell of the first sheet has: a formula, or a value. */
export const read = ({ workbook }: SheetMember, name: string): string =>
  workbook.aWorksheets[0]!.getRange2(name)!.getValueForEdit();
export const type = (member: SheetMember, name: string, text: string): void =>
  member.edit((ws) => ws.getRange2(name)!.setValue(text));

export const removeSheet = (member: SheetMember): void => member.edit(({ workbook }) => workbook.removeWorksheet(1));
/**
 * Rows count from zero here, so this takes away row 3, whose cells hold 4.
 */
export const removeOneRow = (member: SheetMember): void => member.edit((ws) => ws.removeRows(2, 2));
export const pasteInto =
  (place: string, cells = place) =>
  (ws: Worksheet): void => {
    // When cells is smaller than place, the whole block is still pasted, but only those cells get
    // the text.
    const { bbox } = ws.getRange2(place)!;
    const draft = ws.beginDraft(bbox);
    draft.getRange2(cells)!.setValue('pasted');
    ws.takeDraft(draft, bbox, true);
  };

export const wholeRow = (ws: Worksheet, row: number) => ws.getRange3(row, 0, row, 16_383);

export const sortBy = (ws: Worksheet, col: number): unknown =>
  ws._doSort(ws.getRange3(0, 0, 7, 2), c_oKweSortOptions.Ascending, col);

export type Edits = readonly ((member: SheetMember) => unknown)[];
/**
 * The block is taken from the sheet that edit passes; sheet is the index of the one it goes to.
 */
export const moveTo =
  (from: string, to: string, sheet = 0, isCopy = false): Edits[number] =>
  (member) =>
    member.edit((ws) =>
      ws._moveRange(ws.getRange2(from)!.bbox, ws.getRange2(to)!.bbox, isCopy, ws.workbook.aWorksheets[sheet]!),
    );
export const write =
  (place: string): Edits[number] =>
  (member) =>
    type(member, place, `${member.name}'s`);
export const edit =
  (change: (ws: Worksheet) => unknown): Edits[number] =>
  (member) =>
    member.edit(change);
export const undo: Edits[number] = ({ history }) => history.Undo();

/**
 * Each text names the cell where it starts, so it can be found again wherever edits take it.
 */
export const small = makeBinary(
  { A1: 'a1', B1: 'b1', A2: 'a2', B2: 'b2', C2: 'c2', A3: 'a3', C3: 'c3', A4: 'a4', B5: 'b5' },
  ['First', 'Other'],
);
export const sort = (col: number, isUp: boolean): Edits[number] =>
  edit((ws) =>
    ws._doSort(ws.getRange3(0, 0, 5, 3), isUp ? c_oKweSortOptions.Ascending : c_oKweSortOptions.Descending, col),
  );
export const addRows = (row: number, count: number): Edits[number] => edit((ws) => ws.insertRowsBefore(row, count));
export const addCols = (col: number, count: number): Edits[number] => edit((ws) => ws.insertColsBefore(col, count));

export const tableAt =
  (place: string, hasHeader = true) =>
  (ws: Worksheet): void =>
    void addTable(ws, ws.getRange2(place)!.bbox, hasHeader, 'TableStyleMedium2');
export const fillWith =
  (place: string, formula: string) =>
  (ws: Worksheet): void => {
    const { bbox } = ws.getRange2(place)!;
    ws._getCell(bbox.r1, bbox.c1, (cell) => cell.setFormula(formula, false, bbox));
  };
