/*
 * Follows cells on their way through the clipboard: copied into a block, written to a string and
 * read back, pasted whole or in parts, moved, and written as text and a table for other programs.
 * A typical test builds a small workbook, copies with `copyBlock`, and may send the block through
 * `write` and `readBlock` as if it came from elsewhere. It then pastes at a place from
 * `placeOfPaste` or `placeBlocks`, and compares lines of `dumpSheet` or parts of the saved file.
 * Ranges are first column, first row, last column, last row from 0, so `new Range(0, 0, 2, 2)` is
 * A1:C3. The culture is switched without naming a workbook, so a test that changes it has to set
 * it back.
 */
import { beforeAll, describe, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { c_oSer_TablePart as T } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { setHistory } from '../../common/base/globals.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { GenerateDefaultTheme } from '../../common/format/theme/defaultTheme.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { Range } from '../base/Range.ts';
import { readLong } from '../belongings/itemBytes.ts';
import { readConditionalFormats } from '../binary/ruleItems.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { addComment, commentsOf, shownComment } from '../comments/CellComment.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { CFutureMetadataBlock, CMetadata, CMetadataBlockExt, CRichValueBlock } from '../metadata/CMetadata.ts';
import { protectSheet } from '../protection/changeProtection.ts';
import { conditionalFormatsOf } from '../rules/ConditionalFormats.ts';
import { outlineDepth } from '../sheet/lines/outline.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { g_oColorManager } from '../styles/colors.ts';
import { addTable } from '../tables/tableCommands.ts';
import { openXlsx, savedAndOpened, savedPart } from '../testing/files.ts';
import { dumpSheet, makeWorkbook } from '../testing/workbooks.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type CopiedBlock, copyBlock, copySeen, partsSeen, readBlock } from './CopiedBlock.ts';
import { writeCells } from './cellsHtml.ts';
import { typeTexts } from './fillCells.ts';
import { LongWork } from './LongWork.ts';
import { movesAmongRows } from './moveAmongRows.ts';
import { areRulesLeft, formulasLeft, otherResults, pasteBlocks, placeBlocks, valuesLeft } from './pasteAmongRows.ts';
import { draftBlock, type PastedParts, pasteBlock, pastedParts, placeOfPaste } from './pasteBlock.ts';

beforeAll(useFontPack);
// Runs while the module loads, so calculation is on before the first test builds a workbook. The
// tests set formulas and then expect results beside them in the dumps, such as `F5 2 =E5*2`.
startCalculation();

/**
 * With these, B1 gives 2 and B2 gives 1 + 2 = 3. The formulas are relative, so a paste four
 * columns and four rows further on has to turn them into `=E5*2` and `=SUM(E5:F5)` while the
 * results stay 2 and 3.
 */
const cells = { A1: '1', B1: '=A1*2', A2: 'text', B2: '=SUM(A1:B1)' };

/**
 * Adds one of each thing that a paste may treat in its own way: C1 with fixed references, one of
 * them to another sheet (1 + 100 = 101), a bold second row, and the joined cells A3:B3. C2 and C3
 * stay empty, which tests below use to see what empty cells do to their target. `undo` takes back
 * the last step of the history.
 */
function start(): { ws: Worksheet; other: Worksheet; undo(): void } {
  const { workbook, ws, history } = makeWorkbook(cells);
  const other = workbook.createWorksheet(null, 'Other');
  other.getRange2('A1')!.setValue('100');
  ws.getRange2('C1')!.setValue('=$A$1+Other!$A$1');
  ws.getRange2('A2:B2')!.setBold(true);
  ws.getRange2('A3:B3')!.merge();
  return { ws, other, undo: () => history.Undo() };
}

/**
 * Copies A1:C3 of a sheet and pastes it into the same sheet. With `isForeign`, the block goes
 * through its written form first, so what gets lost in writing or reading shows as a difference.
 * `changeAsOne` makes the paste a single step for one undo. The result keeps only lines for
 * columns E to Z, so the source in A:C never appears; the target must therefore begin at E or
 * further right.
 */
const paste = (ws: Worksheet, to: string, parts: PastedParts, isForeign = false): string[] => {
  const copied = copyBlock(ws, new Range(0, 0, 2, 2));
  const block = isForeign ? readBlock(copied.write())! : copied;
  const selected = ws.getRange2(to)!.bbox;
  const place = placeOfPaste(block, selected, parts);
  ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, parts));
  return dumpSheet(ws).filter((line) => /^(merged )?[E-Z]/.test(line));
};

test.each([false, true])(
  'cells come with their formulas, formats and merged places (from elsewhere: %s)',
  (isForeign) => {
    const { ws, undo } = start();
    const before = dumpSheet(ws);
    // Everything moves by four columns and four rows. Relative references go along, so A1:B1
    // becomes E5:F5, while `$A$1` and `Other!$A$1` keep their cells and still give 101. The
    // written form keeps that formula as well, since the block returns to the workbook that it
    // came from.
    expect(paste(ws, 'E5', pastedParts.everything, isForeign)).toEqual([
      'E5 1',
      'F5 2 =E5*2',
      'G5 101 =$A$1+Other!$A$1',
      'E6 text bold',
      'F6 3 =SUM(E5:F5) bold',
      'merged E7:F7',
    ]);
    undo();
    expect(dumpSheet(ws)).toEqual(before);
  },
);

test('what is hidden can be left out of a copy, with its rows and columns', () => {
  const { ws } = makeWorkbook({ A1: 'a', B1: '7', C1: 'c', A2: 'x', B2: '8', C2: 'y', A3: 'd', B3: '9', C3: '=B3*2' });
  // The dump is of the block's own sheet, after writing and reading, so it tells how a copy is
  // laid out rather than how it is pasted.
  const shown = (): string[] => {
    const seen = partsSeen(ws, [new Range(0, 0, 2, 2)]);
    return dumpSheet(readBlock(copyBlock(ws, seen).write())!.sheet);
  };
  ws.setColHidden(true, 1, 1);
  ws.setRowHidden(true, 1, 1);
  // Column B and row 2 are out, and the remaining two columns and two rows stand together at the
  // far end of the copied A1:C3, in B2:C3. C3 read B3, which doesn't come along, so it holds its
  // value 9 * 2 = 18 instead of a formula.
  expect(shown()).toEqual(['B2 a', 'C2 c', 'B3 d', 'C3 18']);
});

test.each([
  [true, true],
  [true, false],
  [false, true],
  [false, false],
])('whole columns (%s) and whole rows (%s) that are hidden or grouped stay so elsewhere', (isColumns, isRows) => {
  const { ws } = makeWorkbook({ A1: '1', B1: 'margin', C1: '3', A2: '4', A3: '5' });
  ws.setColHidden(true, 1, 1);
  ws.setRowHidden(true, 1, 1);
  ws.setGroupCol(false, 1, 2);
  ws.setGroupRow(false, 1, 2);
  // The two flags say whether whole columns or whole rows were copied. The cells are A1:C3 in all
  // four cases, so a difference in the target can come only from the flags.
  const block = readBlock(copyBlock(ws, new Range(0, 0, 2, 2), isColumns, isRows).write())!;
  const target = makeWorkbook({}).ws;
  pasteBlock(block, target, new Range(0, 0, 2, 2), pastedParts.everything);
  expect([target.getColHidden(1), target.getRowHidden(1)]).toEqual([isColumns, isRows]);
  // Column C and row 3 are grouped but not hidden. This keeps the two properties apart: a paste
  // that hid every line of a group would fail here.
  expect([target.getColHidden(2), target.getRowHidden(2)]).toEqual([false, false]);
  // The second argument of `outlineDepth` chooses rows. The depth is 1 where whole lines came with
  // their group and 0 where just cells were pasted, hence `Number(isColumns)` and
  // `Number(isRows)`.
  expect([outlineDepth(target, false), outlineDepth(target, true)]).toEqual([Number(isColumns), Number(isRows)]);
});

test('who pastes formulas of another workbook hears which ones are values now', () => {
  const { workbook, ws: source } = makeWorkbook({ A1: '2', B1: '=A1*2' });
  workbook.createWorksheet(null, 'Prices').getRange2('A1')!.setValue('100');
  source.getRange2('C1')!.setValue('=Prices!A1*A1');
  const block = readBlock(copyBlock(source, new Range(0, 0, 2, 0)).write())!;
  const { ws } = makeWorkbook({});
  const placed = placeBlocks(block, ws, ws.getRange2('B3')!.bbox, pastedParts.everything);
  pasteBlocks(placed, ws, pastedParts.everything);
  // The block starts at B3, so `=A1*2` becomes `=B3*2` and stays a formula. C1 reads a sheet that
  // the target doesn't have, and arrives as its value 100 * 2 = 200. That is the one cell that
  // `formulasLeft` has to report.
  expect(dumpSheet(ws)).toEqual(['B3 2', 'C3 4 =B3*2', 'D3 200']);
  expect(formulasLeft(placed, ws, pastedParts.everything).map(({ range }) => range.getName())).toEqual(['D3']);
});

test.each([
  ['beside the same value', 'B1', '2', []],
  ['beside another value', 'B1', '5', ['B1', 'D1', 'F1']],
  ['elsewhere', 'B3', '2', ['B3', 'D3']],
])(
  'who pastes formulas of another workbook %s hears which ones have other results now',
  (_what, to, value, expected) => {
    // In the source, A1 is 2, so B1 gives 4, D1 gives 3 and F1 gives 6. C1 contains `RAND()`,
    // whose result differs at each calculation; it must not be reported in any of the cases,
    // although it also reads B1.
    const formulas = { B1: '=A1*2', C1: '=B1/B1+RAND()', D1: '=A1+1', E1: '3', F1: '=$A$1*E1' };
    const { ws: source } = makeWorkbook({ A1: '2', ...formulas });
    const block = readBlock(copyBlock(source, new Range(1, 0, 5, 0)).write())!;
    const { ws } = makeWorkbook({ A1: value });
    const placed = placeBlocks(block, ws, ws.getRange2(to)!.bbox, pastedParts.everything);
    pasteBlocks(placed, ws, pastedParts.everything);
    const told = (parts: PastedParts): string[] => otherResults(placed, ws, parts).map(({ range }) => range.getName());
    // With 5 in A1, the results 10, 6 and 15 differ from 4, 3 and 6. Pasted at B3, `=A3*2` and
    // `=A3+1` read an empty cell and give 0 and 1, but F3 still reads `$A$1`, which is 2 as in the
    // source, so only B3 and D3 are named. Values alone bring no formulas, so for them the list is
    // empty.
    expect([told(pastedParts.everything), told(pastedParts.values)]).toEqual([expected, []]);
  },
);

test('formulas of another workbook that come with the cell of which they name the place read the one that is there', () => {
  const { ws: source } = makeWorkbook({ A1: '2', A2: '=$A$1*2', A3: '=A1*2' });
  const block = readBlock(copyBlock(source, new Range(0, 0, 0, 2)).write())!;
  const { ws } = makeWorkbook({ A1: '7' });
  const placed = placeBlocks(block, ws, ws.getRange2('C5')!.bbox, pastedParts.everything);
  pasteBlocks(placed, ws, pastedParts.everything);
  // All three cells come along, A1 as C5. The relative formula in C7 reads C5 and gives 4 as
  // before. The fixed one in C6 still names `$A$1`, where this workbook has 7, so it gives 14
  // instead of 4 and is the one to report.
  expect(otherResults(placed, ws, pastedParts.everything).map(({ range }) => range.getName())).toEqual(['C6']);
});

test.each(['everything', 'formulas'] as const)('formulas keep the names of their sheet on another one (%s)', (way) => {
  const { workbook, ws } = makeWorkbook({ A1: '19', A2: '7' });
  const [other, own] = ['Other', 'Own'].map((name) => workbook.createWorksheet(null, name));
  // The same name exists three times: for the whole workbook it is A2 with 7, for the first sheet
  // A1 with 19, and for the sheet Own the constant 5. A sheet's own name goes before that of the
  // workbook, so `=Rate*2` on the first sheet gives 38.
  const names = workbook.dependencyFormulas;
  names.addDefNameOpen('Rate', 'Sheet1!$A$2', null, null, 0);
  names.addDefNameOpen('Rate', 'Sheet1!$A$1', ws.getIndex(), null, 0);
  names.addDefNameOpen('Rate', '5', own!.getIndex(), null, 0);
  ws.getRange2('B1')!.setValue('=Rate*2');
  const block = readBlock(copyBlock(ws, new Range(1, 0, 1, 0)).write())!;
  const pasted = [ws, other!, own!].map((sheet) => {
    const placed = placeBlocks(block, sheet, new Range(2, 0, 2, 0), pastedParts[way]);
    sheet.getWholeRange().changeAsOne(() => pasteBlocks(placed, sheet, pastedParts[way]));
    return dumpSheet(sheet).find((line) => line.startsWith('C1'));
  });
  // On Other, a bare `Rate` would mean the name of the workbook and give 14, so the formula has to
  // say `Sheet1!Rate` to keep 38. Own has a name of its own, which the formula takes: 5 * 2 = 10.
  expect(pasted).toEqual(['C1 38 =Rate*2', 'C1 38 =Sheet1!Rate*2', 'C1 10 =Rate*2']);
});

test('cells that are pasted onto themselves leave nothing to take back, but for formulas that may become values', () => {
  const { workbook, ws, history } = makeWorkbook({ A1: '1', A2: 'text', B1: '=A1*2' });
  // Each call starts a new point in the history and tells whether the paste put anything into it.
  // `width` is the index of the last copied column: 0 copies A1:A2, and 1 takes in B1 with its
  // formula.
  const put = (to: string, width = 0): boolean => {
    const block = copyBlock(ws, new Range(0, 0, width, 1));
    const place = placeOfPaste(block, ws.getRange2(to)!.bbox, pastedParts.everything);
    history.Create_NewPoint();
    ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, pastedParts.everything));
    workbook.dependencyFormulas.finishCalculation();
    return history.Is_LastPointEmpty();
  };
  // Values over themselves record nothing. As soon as a formula is among the cells, the step is
  // kept although nothing looks different. The third paste goes one row down and really changes
  // cells.
  expect([put('A1'), put('A1', 1), put('A2')]).toEqual([true, false, false]);
  // The value that the formula gives is no reason to keep it.
  ws.getRange2('C1')!.setValue('2');
  // B1 shows 2, which is just what was typed into C1. A paste that compared only results would
  // take C1 for unchanged and record nothing, and then undo would leave the formula there instead
  // of the typed 2.
  const formula = copyBlock(ws, new Range(1, 0, 1, 0));
  history.Create_NewPoint();
  ws.getWholeRange().changeAsOne(() => pasteBlock(formula, ws, new Range(2, 0, 2, 0), pastedParts.everything));
  history.Undo();
  expect(ws.getRange2('C1')!.getValueForEdit()).toBe('2');
});

test('whole columns take the format of a cell without a record for each of theirs', () => {
  const { ws, history } = makeWorkbook({ A1: '1', B2: '2', C3: '3' });
  ws.getRange2('A1')!.setBold(true);
  ws.getRange2('B2')!.setItalic(true);
  // B9999 lies far below the last filled cell and so stands for the column's own format, B2 for a
  // cell with a record of its own, and C3 for a cell beside the target.
  const isBold = (): boolean[] =>
    ['B2', 'B9999', 'C3'].map((name) => ws.getCellFormat(...placeOf(name))?.font?.b === true);
  // `isBold` uses this function although it is declared after it. That works because `isBold` is
  // first called after both constants have their values.
  const placeOf = (name: string): [row: number, col: number] => {
    const { r1, c1 } = ws.getRange2(name)!.bbox;
    return [r1, c1];
  };
  const block = copyBlock(ws, new Range(0, 0, 0, 0));
  const place = placeOfPaste(block, ws.getRange2('B:B')!.bbox, pastedParts.formats);
  const { nRowsCount } = ws;
  history.Create_NewPoint();
  ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, pastedParts.formats));
  // The row count is the same as before the paste, so the column carries the format and no records
  // were made down to the end of the sheet.
  expect([isBold(), ws.nRowsCount]).toEqual([[true, true, false], nRowsCount]);
  // B2 was italic, and that has to go: a cell's own record would otherwise win over the new format
  // of the column.
  expect(ws.getRange2('B2')!.ofFirstCell((cell) => cell.xfs?.font?.i ?? false)).toBe(false);
  history.Undo();
  expect(isBold()).toEqual([false, false, false]);
});

test('parts of cells', () => {
  const pasted = (parts: PastedParts): string[] => paste(start().ws, 'E5', parts);
  expect(pasted(pastedParts.values)).toEqual(['E5 1', 'F5 2', 'G5 101', 'E6 text', 'F6 3']);
  expect(pasted(pastedParts.formulas).slice(1, 2)).toEqual(['F5 2 =E5*2']);
  // The two blanks are around a missing text: the cells get the bold look of A2:B2 but no content.
  // Lines without `bold` are dropped first, so cells with the usual look play no part.
  expect(pasted(pastedParts.formats).filter((line) => line.includes('bold'))).toEqual(['E6  bold', 'F6  bold']);
  const filled = start().ws;
  filled.getRange2('E5:G7')!.setValue('old');
  const texts = paste(filled, 'E5', pastedParts.values).map((line) => line.trim());
  // Empty cells of the block count too. C2 and the third row have nothing in them, so the old
  // texts in G6 and E7:G7 are cleared; these cells stay in the dump as names without a text, which
  // `trim` makes easy to compare.
  expect(texts).toEqual(['E5 1', 'F5 2', 'G5 101', 'E6 text', 'F6 3', 'G6', 'E7', 'F7', 'G7']);
  const { ws } = start();
  // C3 is empty, and looks like nothing.
  ws.getRange2('G7')!.setValue('x');
  ws.getRange2('G7')!.setBold(true);
  // The copied C3 has no format, and that is pasted like any other format: G7 loses its bold look
  // but keeps its text.
  expect(paste(ws, 'E5', pastedParts.formats)).toContain('G7 x');
  // Rows and columns change places, for references as well as for cells. B1 goes to E6 and reads
  // the cell above it instead of the one on its left. `SUM(A1:B1)` becomes `SUM(E5:E6)`, and the
  // joined cells A3:B3 stand upright as G5:G6.
  expect(pasted(pastedParts.transposed)).toEqual([
    'E5 1',
    'F5 text bold',
    'E6 2 =E5*2',
    'F6 3 =SUM(E5:E6) bold',
    'E7 101 =$A$1+Other!$A$1',
    'merged G5:G6',
  ]);
});

test('comments, links and rules stay with cells whose rows become columns', () => {
  // This list names fixed cells, so its formula can stay as it is wherever the rule goes. The rule
  // in B1:B3 reads its left neighbour by a relative reference.
  const list = '<dataValidation type="list" sqref="A1:A3"><formula1>$E$1:$E$3</formula1></dataValidation>';
  const beside = '<dataValidation type="custom" sqref="B1:B3"><formula1>A1=1</formula1></dataValidation>';
  const { workbook, history } = makeWorkbook();
  const [ws] = openXlsx({
    sheet: `<sheetData/><dataValidations>${list}${beside}</dataValidations><hyperlinks><hyperlink ref="B2:B3" location="Data!A1"/></hyperlinks>`,
  }).aWorksheets;
  addComment(ws!, 2, 0, 'Ann', 'Why?');
  const target = workbook.getWorksheet(0)!;
  history.Create_NewPoint();
  const place = placeOfPaste(copyBlock(ws!, new Range(0, 0, 1, 2)), new Range(3, 3, 3, 3), pastedParts.transposed);
  pasteBlock(copyBlock(ws!, new Range(0, 0, 1, 2)), target, place, pastedParts.transposed);
  // The comment stood in the third row of the first column. From D4 on, that is the first row and
  // third column of the target: F4, or row 3 and column 5 counted from 0.
  expect(commentsOf(target).map(({ row, col }) => [row, col])).toEqual([[3, 5]]);
  const saved = savedPart(workbook);
  // The opening and closing tags are part of what is looked for, so the list must be the only
  // validation in the target. The relative rule of column B doesn't come along.
  expect(saved).toContain(`<dataValidations>${list.replace('A1:A3', 'D4:F4')}</dataValidations>`);
  expect(saved).toContain('<hyperlink ref="E5:F5"');
});

test.each([
  ['formulas', 'A1:B2*2', 'E5 0 =C5:D6*2, F5 0 =C5:D6*2, E6 0 =C5:D6*2, F6 0 =C5:D6*2, E7 0 =SUM(C:C)'],
  ['transposed', 'A1:B2*2', 'E5 0 =E3:F4*2, F5 0 =E3:F4*2, G5 0 =SUM(3:3), E6 0 =E3:F4*2, F6 0 =E3:F4*2'],
  ['transposed', '$A$1:$B$2*2', 'E5 2, F5 6, G5 0 =SUM(3:3), E6 4, F6 8'],
] as const)('arrays and whole columns are pasted as %s: %s', (way, formula, expected) => {
  const source = makeWorkbook({ A1: '1', B1: '2', A2: '3', B2: '4', C3: '=SUM(A:A)' }).ws;
  // The array fills C1:D2 with 2, 4, 6 and 8, and its reference lies two columns to the left.
  // Moved to E5, `A1:B2` becomes `C5:D6`. Transposed, two columns to the left turn into two rows
  // up, so it becomes `E3:F4`, and `SUM(A:A)` turns into `SUM(3:3)`. With fixed references the
  // array can't turn, and its values come in swapped order: 2 and 6, then 4 and 8.
  const array = source.getRange2('C1:D2')!;
  array.changeAsOne(() => array.ofFirstCell((cell) => cell.setFormula(formula, false, array.bbox)));
  const block = readBlock(copyBlock(source, new Range(2, 0, 3, 2)).write())!;
  const { ws } = makeWorkbook();
  const place = placeOfPaste(block, new Range(4, 4, 4, 4), pastedParts[way]);
  ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, pastedParts[way]));
  expect(dumpSheet(ws).join(', ')).toBe(expected);
});

/** Of the rows below the first one, a filter shows the third and the fifth. */
function openFiltered(): Worksheet {
  // Each row holds its own number in column A, so an expected line such as `A5 9` shows at once
  // whether the row was written over. Even rows are marked as hidden in the file itself, in
  // agreement with the filter below.
  const rows = [1, 2, 3, 4, 5].map(
    (row) => `<row r="${row}"${row % 2 ? '' : ' hidden="1"'}><c r="A${row}"><v>${row}</v></c></row>`,
  );
  const filter = '<filterColumn colId="0"><filters><filter val="3"/><filter val="5"/></filters></filterColumn>';
  const sheet = `<sheetData>${rows.join('')}</sheetData><autoFilter ref="A1:A5">${filter}</autoFilter>`;
  return openXlsx({ sheet }).aWorksheets[0]!;
}

test.each([
  ['A1:A1', 'everything', 'B3 5, merged B3:C4'],
  ['A1:A1', 'values', 'B3 5, merged B3:C4'],
  ['A1:A2', 'everything', 'B3 5, B4 6'],
  ['A1:A2', 'values', 'B3 5, B4 6'],
  ['A2:A3', 'values', 'B3 6, merged B3:C4'],
] as const)('cells %s go as %s into joined ones', (from, way, expected) => {
  // The joined place B3:C4 survives as long as the block has at most one filled cell: A1 alone, or
  // A2 with the empty A3 below it. With 5 and 6 there are two contents for it, so the cells are
  // parted and both are kept.
  const { ws } = makeWorkbook({ A1: '5', A2: '6' });
  ws.getRange2('B3:C4')!.merge();
  const block = copyBlock(ws, ws.getRange2(from)!.bbox);
  pasteBlocks(placeBlocks(block, ws, ws.getRange2('B3:C4')!.bbox, pastedParts[way]), ws, pastedParts[way]);
  expect(
    dumpSheet(ws)
      .filter((line) => /^(?:[BC]\d \S|merged)/.test(line))
      .join(', '),
  ).toBe(expected);
});

test('rows that a filter hides are not written over', () => {
  const ws = openFiltered();
  const pasted = (cells: Record<string, string>, to: string, parts: PastedParts): string[] => {
    const source = makeWorkbook(cells).ws;
    const block = copyBlock(source, source.getMinimalRange()!);
    pasteBlocks(placeBlocks(block, ws, ws.getRange2(to)!.bbox, parts), ws, parts);
    return dumpSheet(ws).filter((line) => /^[A-Z]\d/.test(line));
  };
  // One cell fills a selection of four rows, of which two are seen. A2 and A4 keep 2 and 4.
  expect(pasted({ A1: '9' }, 'A2:A5', pastedParts.everything)).toEqual(['A1 1', 'A2 2', 'A3 9', 'A4 4', 'A5 9']);
  const table = { A1: 'a', B1: 'b', C1: 'c' };
  // The sheet still has what the first paste left. The three texts come below each other from row
  // 3 on, skip the hidden row 4, and go on past the filter's range into A6.
  expect(pasted(table, 'A3', pastedParts.transposed)).toEqual(['A1 1', 'A2 2', 'A3 a', 'A4 4', 'A5 b', 'A6 c']);
});

test.each([
  [
    pastedParts.everything,
    { A1: '1', B1: '=A1*2', A2: '2', A3: '=SUM(A1:A2)' },
    ['B1 1', 'C1 2 =B1*2', 'B3 2', 'B5 3'],
  ],
  [
    pastedParts.transposed,
    { A1: '1', A2: '=A1*2', B1: '2', C1: '=SUM(A1:B1)' },
    ['B1 1', 'C1 2 =B1*2', 'B3 2', 'B5 3'],
  ],
])('a total that comes among hidden rows keeps its value (%#)', (parts, cells, expected) => {
  startCalculation();
  const ws = openFiltered();
  const source = makeWorkbook(cells).ws;
  const block = copyBlock(source, source.getMinimalRange()!);
  pasteBlocks(placeBlocks(block, ws, new Range(1, 0, 1, 0), parts), ws, parts);
  // Three lines of the source land in rows 1, 3 and 5. A formula that reads its own row stays, as
  // in C1. The total would now have to span B1:B3 with the hidden B2 inside, so it comes as its
  // value, 1 + 2 = 3. The transposed source is the same table turned, and gives the same cells.
  expect(dumpSheet(ws).filter((line) => /^[B-Z]\d/.test(line))).toEqual(expected);
});

test.each([
  ['A2:A5', ['B1 3', 'B2 5']],
  ['A2', ['B1 2']],
])('of %s, a copy has what a filter shows, or all where it shows nothing', (from, expected) => {
  const ws = openFiltered();
  // A2:A5 has the seen rows 3 and 5, which come without a gap. A2 alone is hidden, and leaving it
  // out would make an empty copy, so it is taken as it is. The old text in B1 of the target is
  // replaced in both cases.
  const block = readBlock(copyBlock(ws, ws.getRange2(from)!.bbox).write())!;
  const target = makeWorkbook({ B1: 'old' }).ws;
  pasteBlocks(
    placeBlocks(block, target, new Range(1, 0, 1, 0), pastedParts.everything),
    target,
    pastedParts.everything,
  );
  expect(dumpSheet(target).filter((line) => /^[A-Z]\d/.test(line))).toEqual(expected);
});

test.each([
  ['A3:A5', 'B2', false, 'A1 1, A2 2, B3 3, A4 4, B5 5'],
  ['A2:A5', 'A4', false, 'A1 1, A2 2, A4 4, A5 3, A6 5'],
  ['A3:A6', 'A1', false, 'A1 3, A2 2, A3 5, A4 4'],
  ['A3:A5', 'B1', true, 'A1 1, B1 3, A2 2, A3 3, B3 5, A4 4, A5 5'],
  // A column of a list is meant as a whole.
  ['A1:A5', 'B1', false, 'B1 1, B2 2, B3 3, B4 4, B5 5'],
])(
  'of filtered rows, those that people see are moved among those that they see: %s to %s (copied: %s)',
  (from, to, isCopy, expected) => {
    const ws = openFiltered();
    const { bbox } = ws.getRange2(from)!;
    const { c1, r1 } = ws.getRange2(to)!.bbox;
    // Only the upper left cell of the target is given. The place has the height of the moved range
    // with its hidden rows, and one column; which rows are really used is up to `movesAmongRows`.
    const place = new Range(c1, r1, c1, r1 + bbox.getHeight() - 1);
    // The moves are applied one after another, so their order counts. From A2:A5 to A4, the 3 goes
    // into row 5 and the 5 into row 6: row 5 has to be cleared by its own move before the 3
    // arrives, or the 5 would be lost.
    for (const move of movesAmongRows(ws, bbox, ws, place, isCopy)) ws._moveRange(move.from, move.to, isCopy);
    expect(
      dumpSheet(ws)
        .filter((line) => /^[A-Z]\d/.test(line))
        .join(', '),
    ).toBe(expected);
  },
);

test.each([
  ['beside them', 3, 0],
  ['downwards', 0, 4],
  ['upwards', 0, -1],
  ['to another sheet', 0, 1],
])('formulas follow parts that are moved together as if they had followed each: %s', (_way, right, down) => {
  const moved = (areTogether: boolean): string => {
    const { ws, workbook } = makeWorkbook({});
    const other = workbook.createWorksheet();
    for (let row = 0; row < 12; row++) {
      // 5 and 12 have no common divisor, so over twelve rows this names each row from 1 to 12
      // once, in a mixed order: 1, 6, 11, 4 and so on. Formulas thus point into moved parts,
      // between them and beyond them, both upwards and downwards.
      const last = 1 + ((row * 5) % 12);
      ws.getCell3(row, 0).setValue(String(row));
      ws.getCell3(row, 1).setValue(`=A${last}*2`);
      ws.getCell3(row, 8).setValue(`=SUM(A${Math.min(row + 1, last)}:A${Math.max(row + 1, last)})+$B$${last}`);
      // The other sheet reads the moved cells from outside, with a range that ends at B12 and
      // shrinks from row to row. Its own `A:A` must follow nothing that leaves the first sheet.
      other.getCell3(row, 8).setValue(`=SUM(Sheet1!B${row + 1}:B12,A:A)`);
    }
    const target = down === 1 ? other : ws;
    // Three parts of two columns with gaps between them: rows 2 to 3, row 5, and rows 7 to 9. A
    // formula may therefore read a range of which only some rows move.
    const moves = [new Range(0, 1, 1, 2), new Range(0, 4, 1, 4), new Range(0, 6, 1, 8)].map((from) => ({
      from,
      to: new Range(right, from.r1 + down, right + 1, from.r2 + down),
    }));
    // Downwards by four, the first part would land on rows 6 and 7 while row 7 still waits to be
    // moved. Starting with the lowest part keeps each source whole until its turn.
    if (down > 1) moves.reverse();
    if (areTogether) ws.moveParts(moves, target);
    else for (const { from, to } of moves) ws._moveRange(from, to, false, target);
    return [ws, other].map((one) => dumpSheet(one).join('\n')).join('\n\n');
  };
  // There is no list of expected cells. Moving the parts one at a time is the measure, for both
  // sheets, and the joint move has to give the same formulas and values.
  expect(moved(true)).toBe(moved(false));
});

test('of filtered rows, those that people see are copied, whatever they hold by now', () => {
  const ws = openFiltered();
  ws.getRange2('A3')!.setValue('7');
  // Row 4 now has a value that the filter would let through, and row 3 one that it wouldn't. The
  // rows that are hidden stay as they were, and the copy goes by these: 7 is in it, and the 5
  // comes from row 5. The three seen rows stand at the end of the copied five, in A3:A5.
  ws.getRange2('A4')!.setValue('5');
  const { sheet } = copyBlock(ws, new Range(0, 0, 0, 4));
  expect(dumpSheet(sheet).filter((line) => /^[A-Z]\d/.test(line))).toEqual(['A3 1', 'A4 7', 'A5 5']);
});

test('formulas that nobody may see stay behind: their values go', () => {
  const { ws } = makeWorkbook({ A1: '2', B1: '=A1*2', C1: '=A1*3' });
  ws.getRange2('B1')!.setHiddenFormulas(true);
  const copied = (): unknown =>
    dumpSheet(copyBlock(ws, new Range(0, 0, 2, 0)).sheet).filter((line) => /^[A-Z]\d/.test(line));
  // Marking a formula as hidden does nothing by itself. It counts once the sheet is protected, and
  // then B1 comes as 4 while its unmarked neighbour C1 keeps its formula.
  expect(copied()).toEqual(['A1 2', 'B1 4 =A1*2', 'C1 6 =A1*3']);
  protectSheet(
    ws,
    { algorithmName: null, hashValue: null, saltValue: null, spinCount: null, password: null },
    new Set(),
  );
  expect(copied()).toEqual(['A1 2', 'B1 4', 'C1 6 =A1*3']);
});

test('what formulas gave for other values of a cell is copied as it is, but moves with its formula', () => {
  const { ws } = makeWorkbook({ A1: '2', C3: '=A1*2', B4: '1', B5: '5' });
  // Fills C4:C5 with a table of results: for each row, the value in column B takes the place of A1
  // in the formula of C3. That gives 1 * 2 = 2 and 5 * 2 = 10.
  ws._getCell(3, 2, (cell) => cell.setFormula('TABLE(,A1)', false, new Range(2, 3, 2, 4)));
  ws.workbook.dependencyFormulas.calcTree();
  const block = copyBlock(ws, new Range(2, 3, 2, 4));
  const place = placeOfPaste(block, ws.getRange2('F4')!.bbox, pastedParts.everything);
  pasteBlock(block, ws, place, pastedParts.everything);
  const shown = (): string[] => dumpSheet(ws).filter((line) => /^[C-Z][45]/.test(line));
  // The copy in F4:F5 has plain values. `TABLE` belongs to its place beside the values in column
  // B, and F has no such column next to it.
  expect(shown()).toEqual(['C4 2 =TABLE(,A1)', 'F4 2', 'C5 10 =TABLE(,A1)', 'F5 10']);
  ws.getRange2('C5')!.promote(false, true, 1);
  expect(shown()).toHaveLength(4);
  // Filling down from C5 gives the value 10 as well, and no further row of the table.
  expect(ws.getRange2('C6')!.getValueForEdit()).toBe('10');
  // This moves B3:C5 as a whole, with the formula above and the values at the left. The table is
  // complete at its new place, so here the formula goes along.
  ws._moveRange(new Range(1, 2, 2, 4), new Range(6, 2, 7, 4), false, ws);
  expect(shown().filter((line) => line.startsWith('H'))).toEqual(['H4 2 =TABLE(,A1)', 'H5 10 =TABLE(,A1)']);
});

/**
 * The formula goes into the file as it is given, so signs such as `&gt;` must be written escaped
 * by the caller. The priority is 1; tests that need a second rule replace the first quoted 1,
 * which is that priority.
 */
const ruleOn = (sqref: string, formula: string): string =>
  `<conditionalFormatting sqref="${sqref}"><cfRule type="expression" priority="1"><formula>${formula}</formula></cfRule></conditionalFormatting>`;

test.each([
  ['everything', 'A2:A5', 'A3 A5'],
  ['formats', 'A2:A5', 'A3 A5'],
  ['formats', 'C1:C5', 'C1 C3 C5'],
] as const)('the rule of %s that goes into rows of %s is one for those that are seen', (way, to, places) => {
  const ws = openFiltered();
  const source = openXlsx({ sheet: `<sheetData/>${ruleOn('B1', 'B1=1')}` }).aWorksheets[0]!;
  const block = readBlock(copyBlock(source, new Range(1, 0, 1, 0)).write())!;
  pasteBlocks(placeBlocks(block, ws, ws.getRange2(to)!.bbox, pastedParts[way]), ws, pastedParts[way]);
  // The rule gets the seen rows as separate places, and its formula is written for the first of
  // them: `A3=1` for the places A3 and A5, and `C1=1` for C1, C3 and C5.
  expect(savedPart(ws.workbook)).toContain(ruleOn(places, `${places.slice(0, 2)}=1`));
});

test.each([
  ['everything', 'A2', 'A4'],
  ['everything', 'A2:A3', 'A3:A6'],
  ['formats', 'A1', 'A1:A6'],
  ['what is dragged', 'A2:A3', 'A3:A4'],
] as const)('a rule goes on with all of its cells when %s of %s goes to %s among them', (way, from, to) => {
  // The colour scale is the sharpest check here: it compares all of its cells, so a rule split
  // into A1:A3 and A4:A6 would colour them by two different smallest and largest values.
  const scale =
    '<conditionalFormatting sqref="A1:A6"><cfRule type="colorScale" priority="1"><colorScale><cfvo type="min"/><cfvo type="max"/><color rgb="FF000000"/><color rgb="FF0000FF"/></colorScale></cfRule></conditionalFormatting>';
  const list =
    '<dataValidations count="1"><dataValidation type="list" sqref="A1:A6"><formula1>$B1:$C1</formula1></dataValidation></dataValidations>';
  const rule = ruleOn('A1:A6', '$B1=1').replace('"1"', '"2"');
  const workbook = openXlsx({ sheet: `<sheetData/>${scale}${rule}${list}` });
  const ws = workbook.aWorksheets[0]!;
  const [source, place] = [ws.getRange2(from)!.bbox, ws.getRange2(to)!.bbox];
  if (way === 'what is dragged') ws._moveRange(source, place, true);
  else {
    const block = readBlock(copyBlock(ws, source).write())!;
    pasteBlocks(placeBlocks(block, ws, place, pastedParts[way]), ws, pastedParts[way]);
  }
  const saved = savedPart(workbook);
  // The word boundary after `formula` leaves out `formula1`, so the list's own formula isn't
  // counted here. One scale and one expression must remain, both for A1:A6, without a second copy
  // for the pasted cells.
  expect(saved.match(/<(conditionalFormatting|formula)\b[^<]*/g)).toEqual([
    '<conditionalFormatting sqref="A1:A6">',
    '<conditionalFormatting sqref="A1:A6">',
    '<formula>$B1=1',
  ]);
  expect(saved.match(/<dataValidation [^<]*<formula1>[^<]*/g)?.map((one) => one.replace(/.*(?=sqref)/, ''))).toEqual([
    'sqref="A1:A6"><formula1>$B1:$C1',
  ]);
});

test('rules count as before when cells come from a copy of their sheet', () => {
  const rules = ruleOn('A2:A3', 'A2="N"') + ruleOn('A1:A3', '$B1&gt;5').replace('"1"', '"2"');
  const ws = openXlsx({ sheet: `<sheetData/>${rules}` }).aWorksheets[0]!;
  const block = readBlock(copyBlock(ws, new Range(0, 1, 0, 2)).write())!;
  pasteBlocks(placeBlocks(block, ws, new Range(0, 1, 0, 2), pastedParts.everything), ws, pastedParts.everything);
  // The priority is part of each text, so sorting the texts hides only the order in which the
  // rules are stored. Pasting A2:A3 back must neither double the rules nor let the second go
  // before the first.
  const found = readConditionalFormats(ws).map(({ priority, formulas }) => `${priority} ${formulas}`);
  expect(found.sort()).toEqual(['1 A2="N"', '2 $B1>5']);
});

test('text in the font of the theme takes that of the workbook where it is pasted', () => {
  const { ws } = start();
  const copied = copyBlock(ws, new Range(0, 1, 0, 1)).write();
  const theme = GenerateDefaultTheme();
  theme.themeElements.fontScheme.minorFont!.latin = 'Arial';
  // The theme changes after the block is written and before it is read. The copy must say that its
  // font is the theme's; a name fixed while writing would still be there instead of Arial.
  g_oColorManager.setTheme(theme);
  expect(readBlock(copied)!.sheet.getCell3(1, 0).getFont().fn).toBe('Arial');
});

test('cells of another workbook have their styles by name', () => {
  const styled = (...names: string[]): Workbook => {
    // Each name gets the index of its place in the list, with Normal at 0. The same style
    // therefore has different numbers in the source and in the target: Date is 3 in one and 1 in
    // the other.
    const xfs = ['Normal', ...names].map((_, place) => `<xf xfId="${place}"/>`).join('');
    const list = ['Normal', ...names].map((name, place) => `<cellStyle name="${name}" xfId="${place}"/>`).join('');
    return openXlsx({
      sheet: `<sheetData><row r="1">${names.map((_, at) => `<c s="${at + 1}"><v>1</v></c>`).join('')}</row></sheetData>`,
      styles: `<cellStyleXfs>${xfs.replace(/ xfId="\d+"/g, '')}</cellStyleXfs><cellXfs>${xfs}</cellXfs><cellStyles>${list}</cellStyles>`,
    });
  };
  // Three cells come with Sum, Late and Date. The target knows Date and Sum but not Late, so one
  // style is missing there and the two others have to be found by name rather than by number.
  const payload = copyBlock(styled('Sum', 'Late', 'Date').aWorksheets[0]!, new Range(0, 0, 2, 0)).write();
  for (const [isClosed, names] of [
    [false, ['Sum', 'Late', 'Date']],
    [true, ['Sum', 'Normal', 'Date']],
  ] as const) {
    const workbook = styled('Date', 'Sum');
    // A closed list takes no new styles. Late then falls back to Normal, while the styles that are
    // known already are still used.
    workbook.CellStyles.isClosed = isClosed;
    const ws = workbook.aWorksheets[0]!;
    pasteBlock(readBlock(payload, workbook.CellStyles)!, ws, new Range(0, 1, 2, 1), pastedParts.everything);
    const { CellStyles, aWorksheets: sheets } = savedAndOpened(workbook);
    const found = [0, 1, 2].map((col) => CellStyles.getStyleNameByXfId(sheets[0]!.getCell3(1, col).getXfs()!.XfId));
    expect(found).toEqual(names);
  }
});

test('another workbook gets no rules that name what it lacks, and sparklines of its own cells', () => {
  const list = (sqref: string, formula: string): string =>
    `<dataValidation type="list" sqref="${sqref}"><formula1>${formula}</formula1></dataValidation>`;
  const sparkline = (sheet: string): string => `<xm:f>${sheet}!A1:B1</xm:f><xm:sqref>C1</xm:sqref>`;
  const source = openXlsx({
    sheet: `<sheetData/>${ruleOn('A1', 'A1=Lists!A1')}${ruleOn('B1', 'B1=1')}<dataValidations>${list('A1', 'Lists!$A$1:$A$3')}${list('B1', '$A$1:$A$3')}</dataValidations><extLst><ext uri="{05C60535-1F16-4fd2-B633-F4F36F0B64E0}"><x14:sparklineGroups><x14:sparklineGroup><x14:sparklines><x14:sparkline>${sparkline('Data')}</x14:sparkline></x14:sparklines></x14:sparklineGroup></x14:sparklineGroups></ext></extLst>`,
  }).aWorksheets[0]!;
  const block = readBlock(copyBlock(source, new Range(0, 0, 2, 0)).write())!;
  const { workbook, ws } = makeWorkbook();
  const areLeftOf = (part: CopiedBlock): boolean =>
    areRulesLeft(placeBlocks(part, ws, new Range(0, 0, 0, 0), pastedParts.everything), ws, pastedParts.everything);
  // The rules of A1 read the sheet Lists, which the target lacks, so the whole block has something
  // to report. The second block is a part of it from which no rule is left behind.
  expect([areLeftOf(block), areLeftOf(block.part(1, 1, true))]).toEqual([true, false]);
  pasteBlock(block, ws, new Range(0, 0, 2, 0), pastedParts.everything);
  const saved = savedPart(workbook);
  // The rules of B1 read only their own sheet and come through. The sparkline is written with the
  // source's sheet name `Data` and must afterwards read the same cells of `Sheet1`.
  for (const part of [ruleOn('B1', 'B1=1'), list('B1', '$A$1:$A$3'), sparkline('Sheet1')])
    expect(saved).toContain(part);
  expect(saved).not.toContain('Lists');
});

test.each([
  ['A5*2/$A$4+SUM(A:A)', 'E12 11.5 =D12*2/$A$4+SUM(D:D)'],
  ['B4+A5', 'E12 5'],
  ['SUM(A$1:A5)', 'E12 15'],
  ['List[@n]*2', 'E12 10'],
])('formulas of filtered rows count the same where they are pasted: %s', (formula, expected) => {
  const ws = openFiltered();
  ws.getRange2('G1')!.setValue('n');
  ws.getRange2('G2:G12')!._foreach((cell, row) => cell.setValue(String(row + 1)));
  addTable(ws, new Range(6, 0, 6, 11), true, 'TableStyleMedium2').DisplayName = 'List';
  ws.getRange2('B5')!.setValue(`=${formula}`);
  const block = copyBlock(ws, new Range(0, 0, 1, 4));
  pasteBlock(block, ws, new Range(3, 9, 4, 11), pastedParts.everything);
  // Rows 1, 3 and 5 land in rows 10 to 12. The first formula stays one: 5 * 2 / 4 + (1 + 3 + 5) =
  // 11.5. The others come as values. B4 is hidden and not in the copy, `SUM(A$1:A5)` counts the
  // hidden rows too and gives 15, and the table's row would change from 5 to 12.
  expect(dumpSheet(ws).filter((line) => line.startsWith('E'))).toEqual([expected]);
});

test.each([
  [['C1:C2', 'A1:A2'], 'E5 1, F5 28, E6 2, F6 0', 'E5:F6'],
  [['A3:C3', 'A1:C1'], 'E5 1, F5 7, G5 28 =F5*4, E6 3, G6 0', 'E5:G5'],
])('ranges %s are pasted side by side, with one rule', (names, expected, ruled) => {
  // C1 gives 28 and reads B1, which is in the copy only when whole rows are taken. In the first
  // case it therefore comes as a value, in the second as `=F5*4`.
  const values = {
    A1: '<v>1</v>',
    B1: '<v>7</v>',
    C1: '<f>B1*4</f>',
    A2: '<v>2</v>',
    C2: '<v>0</v>',
    A3: '<v>3</v>',
    C3: '<v>0</v>',
  };
  const row = (index: number): string =>
    `<row r="${index}">${Object.entries(values)
      .map(([name, content]) => (name.endsWith(String(index)) ? `<c r="${name}">${content}</c>` : ''))
      .join('')}</row>`;
  const sheet = `<sheetData>${row(1)}${row(2)}${row(3)}</sheetData>${ruleOn('A1:C2', 'A1=1')}`;
  const [ws] = openXlsx({ sheet }).aWorksheets;
  const block = readBlock(
    copyBlock(
      ws!,
      names.map((name) => ws!.getRange2(name)!.bbox),
    ).write(),
  )!;
  const { workbook, ws: target } = makeWorkbook();
  const place = placeOfPaste(block, new Range(4, 4, 4, 4), pastedParts.everything);
  // The ranges are named in the wrong order on purpose, C before A and row 3 before row 1; the
  // block has them as they stand on the sheet. The rule covers rows 1 and 2 only, so in the second
  // case it reaches E5:G5 and not the line from row 3.
  target.getWholeRange().changeAsOne(() => pasteBlock(block, target, place, pastedParts.everything));
  expect(dumpSheet(target).join(', ')).toBe(expected);
  expect(savedPart(workbook)).toContain(ruleOn(ruled, 'E5=1'));
});

test('whole columns come once, with their look, in place of all that was there', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: '1', A2: '2' });
  ws.getRange2('A:A')!.setBold(true);
  const target = workbook.createWorksheet();
  target.getRange2('C1:C5')!.setValue('old');
  const before = dumpSheet(target);
  const block = copyBlock(ws, new Range(0, 0, 0, 1), true);
  const place = placeOfPaste(block, target.getRange2('C:C')!.bbox, pastedParts.everything);
  history.Create_NewPoint();
  target.getWholeRange().changeAsOne(() => pasteBlock(block, target, place, pastedParts.everything));
  // The filter drops cells that are merely bold and empty, and would keep any old text. Only the
  // two numbers are left, so C3:C5 has been cleared.
  expect(dumpSheet(target).filter((line) => !line.endsWith(' bold') || /\d \d/.test(line))).toEqual([
    'C1 1 bold',
    'C2 2 bold',
  ]);
  // Rows 3, 5 and 100 lie below the copied cells, so their bold look can only come from the
  // column's format.
  expect([2, 4, 99].map((row) => target.getCellFormat(row, 2)?.font?.b)).toEqual([true, true, true]);
  history.Undo();
  expect(dumpSheet(target)).toEqual(before);
});

test.each([false, true])('whole columns take rules along that have no end (from elsewhere: %s)', (isForeign) => {
  const list = (cells: string): string =>
    `<dataValidation type="list" sqref="${cells}"><formula1>$E$1:$E$3</formula1></dataValidation>`;
  const { aWorksheets } = openXlsx({
    sheet: `<sheetData><row r="2"><c r="A2"><v>1</v></c></row></sheetData>${ruleOn('A1:A1048576', 'A1=1')}<dataValidations>${list('A2:A1048576')}</dataValidations>`,
  });
  // The range is A1:A2, but the flag makes it the whole column. The rules reach the last row of
  // the sheet, far below the copied cells, and must not be cut to two rows.
  const copied = copyBlock(aWorksheets[0]!, new Range(0, 0, 0, 1), true);
  const { workbook, ws } = makeWorkbook();
  const place = placeOfPaste(copied, ws.getRange2('C:C')!.bbox, pastedParts.everything);
  pasteBlock(isForeign ? readBlock(copied.write())! : copied, ws, place, pastedParts.everything);
  const saved = savedPart(workbook);
  // The list begins in row 2 and keeps that start. The other rule covers the column from its first
  // row, and is written in the short form `C:C`.
  expect(saved).toContain(list('C2:C1048576'));
  expect(saved).toContain(ruleOn('C:C', 'C1=1'));
});

test('a block comes as often as there is room, with all that belongs to it', () => {
  const { ws, undo } = start();
  ws.getRange2('A1')!.setValue('=B9');
  addComment(ws, 0, 0, 'Ann', 'Why?');
  const before = dumpSheet(ws);
  const block = copyBlock(ws, new Range(0, 0, 1, 2));
  const place = placeOfPaste(block, new Range(4, 0, 5, 32_999), pastedParts.everything);
  ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, pastedParts.everything));
  // The block is three rows high and the place has 33,000, which makes 11,000 copies. With the
  // original comment and the original joined cells, there are 11,001 of each.
  expect([commentsOf(ws).length, ws.mergeManager.getCount()]).toEqual([11_001, 11_001]);
  // Row 32998 begins the last copy. It lies 32,997 rows below and four columns to the right of A1,
  // so `=B9` becomes `=F33006`.
  expect(ws.getRange2('E32998')!.getValueForEdit()).toBe('=F33006');
  undo();
  expect(dumpSheet(ws)).toEqual(before);
  // Repeating must work on the target alone. The block's own sheet still has its single joined
  // place, so it can be pasted again.
  expect(dumpSheet(block.sheet).filter((line) => line.startsWith('merged'))).toEqual(['merged A3:B3']);
});

test('a workbook without the sheet that a formula names gets the value', () => {
  const { ws } = start();
  const payload = copyBlock(ws, new Range(0, 0, 2, 0)).write();
  const { ws: target } = makeWorkbook();
  const block = readBlock(payload)!;
  pasteBlock(
    block,
    target,
    placeOfPaste(block, target.getRange2('B2')!.bbox, pastedParts.everything),
    pastedParts.everything,
  );
  // The relative formula works in any workbook. D2 read `Other!$A$1`, and the target has no such
  // sheet, so 101 comes without its formula.
  expect(dumpSheet(target)).toEqual(['B2 1', 'C2 2 =B2*2', 'D2 101']);
});

test('formulas that name sheets or tables of another workbook come as values, whatever is called so here', () => {
  const { ws, other } = start();
  addTable(other, new Range(0, 0, 0, 1), true, 'TableStyleMedium2');
  ws.getRange2('B1')!.setValue('=ROWS(Table1)+A1');
  const block = readBlock(copyBlock(ws, new Range(0, 0, 2, 0)).write())!;
  // Gives the block's workbook a title, which `start` doesn't give to the target. Both have a
  // sheet Other and a table Table1, so equal names alone must not be enough to keep the formulas.
  block.sheet.workbook.information.Core.title = 'January.xlsx';
  for (const way of ['everything', 'formulas'] as const) {
    const { ws: target, other: known } = start();
    addTable(known, new Range(0, 0, 0, 1), true, 'TableStyleMedium2');
    pasteBlock(block, target, new Range(4, 0, 6, 0), pastedParts[way]);
    // F1 is 2, from one row of the table plus 1, and G1 is 101. Neither shows a formula, whether
    // everything or only formulas are pasted.
    expect(dumpSheet(target).filter((line) => /^[E-G]/.test(line))).toEqual(['E1 1', 'F1 2', 'G1 101']);
  }
});

test('dates stay the same days in a workbook that counts from another year', () => {
  const { workbook, ws } = makeWorkbook({ A1: '=DATE(2020,5,17)', A2: '1000' });
  ws.getRange2('A1')!.setNumFormat('yyyy-mm-dd');
  const payload = copyBlock(ws, new Range(0, 0, 0, 1)).write();
  // The block was written while days counted from 1900, and is read with the count from 1904. The
  // same day has a number that is 1462 smaller there, so A1 has to be converted, while A2 has no
  // date format and must stay 1000.
  workbook.setDate1904(true);
  const shown = dumpSheet(readBlock(payload)!.sheet);
  // The setting goes back before anything is compared, so a failure below can't leave it switched.
  workbook.setDate1904(false);
  expect(shown).toEqual(['A1 2020-05-17 =DATE(2020,5,17) yyyy-mm-dd', 'A2 1000']);
});

test.each(Object.entries(pastedParts))('cells that are made beside the sheet are the same: %s', (_name, parts) => {
  const pasted = (isDraft: boolean): string[] => {
    const { ws, undo } = start();
    // Cells that are left empty say nothing.
    const shown = (): string[] => dumpSheet(ws).filter((line) => !line.endsWith(' '));
    // A part of the place has cells, formats and a row of its own look.
    ws.getRange2('F5:F9')!.setValue('old');
    ws.getRange2('F5:F9')!.setItalic(true);
    ws.setColWidth(20, 0, 2);
    const before = shown();
    const block = copyBlock(ws, new Range(0, 0, 2, 2));
    // The place is 6 by 6 cells and the block 3 by 3, so it comes four times. Column F has old
    // italic texts in rows 5 to 9 only, which means that the repeats meet both filled and empty
    // cells.
    const place = placeOfPaste(block, ws.getRange2('E5:J10')!.bbox, parts);
    const draft = isDraft ? finish(draftBlock(block, ws, place, parts)) : null;
    // Making the draft must not touch the sheet. The change comes with `pasteBlock`, which gets
    // the finished draft as its last argument.
    expect(shown()).toEqual(before);
    ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, parts, draft));
    const after = shown();
    undo();
    expect(shown()).toEqual(before);
    return after;
  };
  // Pasting directly is the measure. The draft is only another way to the same cells, and both
  // ways must be undone by one step, which is checked inside the function.
  expect(pasted(true)).toEqual(pasted(false));
});

test('one cell fills a selection of any size', () => {
  const { ws } = start();
  const block = copyBlock(ws, new Range(1, 0, 1, 0));
  const place = placeOfPaste(block, new Range(1, 0, 1, 19_999), pastedParts.everything);
  ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, pastedParts.everything));
  // The last cell of the selection has moved by 19,999 rows, and its reference with it. The copied
  // cell is B1 with `=A1*2`.
  expect(ws.getRange2('B20000')!.getValueForEdit()).toBe('=A20000*2');
});

test('long work goes on in turns, and ends when somebody waits or stops it', async () => {
  const told: (number | null)[] = [];
  const work = new LongWork((part) => told.push(part));
  const ends = { onEnd: vi.fn(), onStop: vi.fn() };
  let done = 0;
  // Each step keeps the processor busy for 10 ms, so forty of them take at least 400 ms and can't
  // fit into one short turn. `done` goes back to 0 when the body first runs, which is at the first
  // step and not when the generator is made.
  const steps = function* (): Steps {
    for (done = 0; done < 40; done++) {
      const end = performance.now() + 10;
      while (performance.now() < end);
      yield;
    }
  };
  void work.start(steps(), 40, ends);
  // Nothing is awaited before this. `start` pauses only while `isReady` says no, so with the
  // default the first turn runs within the call; it ends long before the fortieth step and leaves
  // the page free.
  expect(done).toBeGreaterThan(0);
  expect(done).toBeLessThan(40);
  await vi.waitFor(() => expect(ends.onEnd).toHaveBeenCalledOnce(), 10_000);
  void work.start(steps(), 40, ends);
  work.finish(() => done > 30);
  // `finish` asks before each step and stops at the first number above 30. The work isn't over, so
  // `onEnd` isn't called here.
  expect(done).toBe(31);
  work.finish();
  // Without a condition, `finish` takes all remaining steps and calls `onEnd` itself: the second
  // call after the one from the turns.
  expect([done, ends.onEnd.mock.calls.length]).toEqual([40, 2]);
  void work.start(steps(), 40, ends);
  // The first `stop` clears the steps, so the second finds nothing at work and answers false
  // without calling `onStop` again.
  expect([work.stop(), work.stop()]).toEqual([true, false]);
  // Stopping tells null as its last word, which is how a display of progress learns that it can go
  // away. `onEnd` stays at two calls.
  expect([ends.onEnd.mock.calls.length, ends.onStop.mock.calls.length, told.at(-1)]).toEqual([2, 1, null]);
});

test('typed texts wait only for what reads other cells', () => {
  const { ws } = start();
  const place = new Range(4, 4, 5, 5);
  const draft = ws.beginDraft(place);
  const later: { text: string }[] = [];
  // `typeTexts` writes into the draft and puts what it can't decide there into `later`. A formula
  // may read cells outside the draft, so `=A1` is handed back with its place still empty.
  finish(typeTexts(draft, [['1.5', '=A1'], ['text']], place, later as never));
  ws.takeDraft(draft, place, false);
  expect(dumpSheet(ws).filter((line) => /^[EF]/.test(line))).toEqual(['E5 1.5', 'E6 text']);
  expect(later.map(({ text }) => text)).toEqual(['=A1']);
});

test.each([
  ['C1:C20', 'C1&gt;1'],
  ['1:2', 'A1&gt;1'],
])('a rule from the end of a sheet is pasted into all of %s', (to, formula) => {
  const { aWorksheets } = openXlsx({
    sheet:
      '<sheetData><row r="1048570"><c r="B1048570"><v>2</v></c></row></sheetData><conditionalFormatting sqref="B1048570"><cfRule type="expression" priority="1"><formula>B1048570&gt;1</formula></cfRule></conditionalFormatting><dataValidations count="1"><dataValidation type="list" sqref="B1048570"><formula1>"a,b"</formula1></dataValidation></dataValidations>',
  });
  const { workbook, ws, history } = makeWorkbook();
  const before = savedPart(workbook);
  // Rows count from 0, so 1,048,569 is row 1048570. The reference of the rule has to move up by
  // more than a million rows to become `C1`, and must not wrap round at the end of the sheet.
  const block = copyBlock(aWorksheets[0]!, new Range(1, 1_048_569, 1, 1_048_569));
  const place = placeOfPaste(block, ws.getRange2(to)!.bbox, pastedParts.everything);
  ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, pastedParts.everything));
  const file = savedPart(workbook);
  // The first A1 stands before both rules in the file and belongs to neither. Then the conditional
  // format and the list follow, each with one range for the whole place instead of one for each
  // cell.
  expect(Array.from(file.matchAll(/ sqref="([^"]+)"/g), ([, cells]) => cells)).toEqual(['A1', to, to]);
  expect(file).toContain(`<formula>${formula}</formula>`);
  history.Undo();
  expect(savedPart(workbook)).toBe(before);
});

test.each([false, true])('a rule stays one for all cells when a filter hides some (whole sheet: %s)', (isWhole) => {
  const row = (number: number, isHidden = false): string =>
    `<row r="${number}"${isHidden ? ' hidden="1"' : ''}><c r="A${number}"><v>${number}</v></c></row>`;
  const rule = (sqref: string, cell: string): string =>
    `<conditionalFormatting sqref="${sqref}"><cfRule type="expression" priority="1"><formula>${cell}&gt;$C$1</formula></cfRule></conditionalFormatting>`;
  // The rule begins in row 2, which is hidden, so its first cell isn't in the copy. Rows 1, 3, 5
  // and 6 are.
  const { aWorksheets } = openXlsx({
    sheet: `<sheetData>${row(1)}${row(2, true)}${row(3)}${row(4, true)}${row(5)}${row(6)}</sheetData><autoFilter ref="A1:A6"><filterColumn colId="0"><filters><filter val="3"/><filter val="5"/><filter val="6"/></filters></filterColumn></autoFilter>${rule('A2:A6', 'A2')}`,
  });
  const { workbook, ws } = makeWorkbook();
  const block = copyBlock(aWorksheets[0]!, new Range(0, 0, 0, 5), isWhole, isWhole);
  const place = placeOfPaste(block, new Range(0, 0, 0, 0), pastedParts.everything);
  pasteBlock(block, ws, place, pastedParts.everything);
  expect(dumpSheet(ws)).toEqual(['A1 1', 'A2 3', 'A3 5', 'A4 6']);
  // The seen rows 3, 5 and 6 of the rule come together as A2:A4, written as one range. The formula
  // is again that of the first cell, and `$C$1` keeps its place.
  expect(savedPart(workbook)).toContain(rule('A2:A4', 'A2'));
});

test.each([
  ['A1', 'D1:E9', 'D1:E9'],
  ['A1:A2', 'D1:D6', 'D1 D3 D5'],
])('the rule of %s stays one where that is pasted into %s', (from, to, expected) => {
  const rule = '<cfRule type="expression" priority="1"><formula>B1&gt;1</formula></cfRule>';
  const sheet = `<sheetData/><conditionalFormatting sqref="A1">${rule}</conditionalFormatting>`;
  const [ws] = openXlsx({ sheet }).aWorksheets;
  const block = copyBlock(ws!, ws!.getRange2(from)!.bbox);
  pasteBlock(block, ws!, ws!.getRange2(to)!.bbox, pastedParts.everything);
  const rules = readConditionalFormats(ws!).map(
    ({ ranges, formulas }) => `${ranges.map((range) => range.getName()).join(' ')} ${formulas}`,
  );
  // The rule was on A1 and read its right neighbour, so at D1 it reads E1. A block of one cell
  // covers the place completely. With two cells, only every second row has the rule: D1, D3 and
  // D5. The original stays as it was.
  expect(rules).toEqual(['A1 B1>1', `${expected} E1>1`]);
});

test.each([false, true])('rules keep their look in another workbook (filtered: %s)', (isFiltered) => {
  const dxf = (color: string): string => `<dxf><fill><patternFill><bgColor rgb="${color}"/></patternFill></fill></dxf>`;
  const file = (dxfs: string, rule: string, more = ''): Parameters<typeof openXlsx>[0] => ({
    sheet: `<sheetData><row r="1"><c r="A1"><v>1</v></c></row><row r="2" hidden="${Number(isFiltered)}"><c r="A2"><v>2</v></c></row><row r="3"><c r="A3"><v>3</v></c></row></sheetData>${more}${rule}`,
    styles: `<dxfs>${dxfs}</dxfs>`,
  });
  const filter = isFiltered
    ? '<autoFilter ref="A1:A3"><filterColumn colId="0"><filters><filter val="3"/></filters></filterColumn></autoFilter>'
    : '';
  const rule =
    '<conditionalFormatting sqref="A1:A3"><cfRule type="expression" dxfId="1" priority="1"><formula>A1&gt;0</formula></cfRule></conditionalFormatting>';
  const source = openXlsx(file(dxf('FF111111') + dxf('FF00FF00'), rule, filter));
  const payload = copyBlock(source.aWorksheets[0]!, new Range(0, 0, 0, 2)).write();
  // Both files have a format number 1, green in the source and red here. Keeping the number would
  // change the rule's colour, so the format itself has to come along and get a new number.
  const ws = openXlsx(file(dxf('FF222222') + dxf('FFFF0000'), '')).aWorksheets[0]!;
  pasteBlock(readBlock(payload)!, ws, new Range(2, 0, 2, isFiltered ? 1 : 2), pastedParts.everything);
  const colors = readConditionalFormats(ws).map(({ dxf: look }) => look?.fill?.bg()?.getRgb());
  expect(colors).toEqual([0x00ff00]);
});

test('rules that come from the same workbook every week bring their formats along once', () => {
  const dxfs = [
    '<dxf><font><b/><color rgb="FF9C0006"/></font><fill><patternFill><bgColor rgb="FFFFC7CE"/></patternFill></fill></dxf>',
    '<dxf><font><b/></font><numFmt numFmtId="170" formatCode="0.0&quot; t&quot;"/></dxf>',
  ];
  const rules = dxfs.map(
    (_, place) =>
      `<cfRule type="expression" dxfId="${place}" priority="${place + 1}"><formula>A1&gt;0</formula></cfRule>`,
  );
  const sheet = `<sheetData/><conditionalFormatting sqref="A1:A3">${rules.join('')}</conditionalFormatting>`;
  const file = { sheet, styles: `<dxfs>${dxfs.join('')}</dxfs>` };
  const payload = copyBlock(openXlsx(file).aWorksheets[0]!, new Range(0, 0, 0, 2)).write();
  // The target already has a format that differs from the first one only by the missing bold. It
  // must not be taken for the same.
  let workbook = openXlsx({ sheet: '<sheetData/>', styles: `<dxfs>${dxfs[0]!.replace('<b/>', '')}</dxfs>` });
  const counts = [1, 2, 3].map(() => {
    pasteBlock(readBlock(payload)!, workbook.aWorksheets[0]!, new Range(0, 0, 0, 2), pastedParts.everything);
    workbook = savedAndOpened(workbook);
    return workbook.aDxfs.length;
  });
  // One format was there and two come with the first paste. The second and third paste find both
  // again, even though the workbook has been saved and opened in between.
  expect(counts).toEqual([3, 3, 3]);
  const looks = readConditionalFormats(workbook.aWorksheets[0]!).map(
    ({ dxf }) => dxf?.num?.getFormat() ?? dxf?.font?.b,
  );
  // The second format is bold too, but has a number format, which is asked for first. There are
  // two results, so the repeated pastes also leave two rules and not six.
  expect(looks).toEqual([true, '0.0" t"']);
});

test('a bar and its copy keep their looks in a file', () => {
  const id = '{00000000-0000-4000-8000-000000000001}';
  const bar = `<cfRule type="dataBar" priority="1"><dataBar><cfvo type="min"/><cfvo type="max"/><color rgb="FF638EC6"/></dataBar><extLst><ext uri="{B025F937-C7B1-47D3-B67F-A62EFF666E3E}"><x14:id>${id}</x14:id></ext></extLst></cfRule>`;
  // The bar is written in two places that are tied together by this id: the plain rule, and an
  // extension that says it has no gradient. A pasted copy needs such a tie of its own, or saving
  // and opening would lose the setting for one of the two.
  const looks = `<x14:cfRule type="dataBar" id="${id}"><x14:dataBar gradient="0"><x14:cfvo type="autoMin"/><x14:cfvo type="autoMax"/></x14:dataBar></x14:cfRule>`;
  const extension = `<ext uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings><x14:conditionalFormatting>${looks}<xm:sqref>A1:A2</xm:sqref></x14:conditionalFormatting></x14:conditionalFormattings></ext>`;
  const workbook = openXlsx({
    sheet: `<sheetData/><conditionalFormatting sqref="A1:A2">${bar}</conditionalFormatting><extLst>${extension}</extLst>`,
  });
  const [ws] = workbook.aWorksheets;
  pasteBlock(copyBlock(ws!, new Range(0, 0, 0, 1)), ws!, new Range(2, 0, 2, 1), pastedParts.everything);
  const [first] = savedAndOpened(workbook).aWorksheets;
  expect(readConditionalFormats(first!).map(({ dataBar }) => dataBar?.Gradient)).toEqual([false, false]);
});

test('formulas with errors and names of their own are pasted into other workbooks', () => {
  const source = makeWorkbook({ A1: '=ERROR.TYPE(#VALUE!)', A2: '=LET(x,1,x+1)' }).ws;
  const payload = copyBlock(source, new Range(0, 0, 0, 1)).write();
  const { ws } = makeWorkbook();
  pasteBlock(readBlock(payload)!, ws, new Range(0, 0, 0, 1), pastedParts.everything);
  // The error is part of the formula's text here and not its result, which is 3. `LET` and its
  // variable have the prefixes of the file format, and `x` must not be taken for a missing name
  // that turns the formula into its value.
  expect(dumpSheet(ws)).toEqual(['A1 3 =ERROR.TYPE(#VALUE!)', 'A2 2 =_xlfn.LET(_xlpm.x,1,_xlpm.x+1)']);
  const { ws: own, other } = start();
  own.getRange2('A1')!.setValue('=SUM(Sheet1:Other!$B$1)');
  pasteBlock(
    readBlock(copyBlock(own, new Range(0, 0, 0, 0)).write())!,
    other,
    new Range(3, 0, 3, 0),
    pastedParts.everything,
  );
  // A range of sheets stays a formula inside its own workbook. Only the end of the line is
  // compared, so the sum itself is left open.
  expect(dumpSheet(other).at(-1)).toMatch(/=SUM\(Sheet1:Other!\$B\$1\)$/);
});

test('formulas name their table where they are pasted without it, and the copy where that comes along', () => {
  const { ws, history } = makeWorkbook({ A1: 'a', A2: '1', A3: '2', B1: 'b' });
  addTable(ws, new Range(0, 0, 1, 2), true, 'TableStyleMedium2');
  ws.getRange2('B2:B3')!._foreach((cell) => cell.setValue('=[@a]/SUM([a])'));
  const pasted = (cells: Range, into: Worksheet, row: number): string[] => {
    const block = readBlock(copyBlock(ws, cells).write())!;
    pasteBlock(
      block,
      into,
      new Range(0, row, cells.getWidth() - 1, row + cells.getHeight() - 1),
      pastedParts.everything,
    );
    // Keeps formulas below the given row. The first number in a line is the row in the cell's
    // name, counted from 1, so `A6` passes for row index 5 while the table at the top doesn't.
    return dumpSheet(into).filter((line) => line.includes('=') && Number(/\d+/.exec(line)) > row);
  };
  // Outside the table, the formula has to name it. Row 6 is no row of Table1, so `#This Row` finds
  // nothing and gives an error.
  expect(pasted(new Range(1, 1, 1, 1), ws, 5)).toEqual(['A6 #VALUE! =Table1[[#This Row],[a]]/SUM(Table1[a])']);
  // On another sheet, nobody sees which row it reads: its value comes.
  const other = ws.workbook.createWorksheet();
  expect(pasted(new Range(1, 1, 1, 1), other, 5)).toEqual([]);
  expect(other.getCell3(5, 0).getValue()).toBe('0.333333333333333');
  const formula = '[[#This Row],[a]]/SUM';
  // Here the table comes as a whole and the copy is called Table2, since Table1 is taken. The
  // formulas follow the copy. In an empty workbook, the name Table1 is free and stays.
  expect(pasted(new Range(0, 0, 1, 2), ws, 10)).toEqual([
    `B12 0.333333333333333 =Table2${formula}(Table2[a])`,
    `B13 0.666666666666667 =Table2${formula}(Table2[a])`,
  ]);
  history.Undo();
  expect(pasted(new Range(0, 0, 1, 2), makeWorkbook().ws, 0)[0]).toBe(
    `B2 0.333333333333333 =Table1${formula}(Table1[a])`,
  );
});

test('other programs hear that text runs from right to left', () => {
  const { aWorksheets } = openXlsx({
    sheet: `<sheetViews><sheetView rightToLeft="1" workbookViewId="0"/></sheetViews><sheetData><row r="1"><c r="A1" t="inlineStr"><is><t>שלום A</t></is></c><c r="B1" t="inlineStr"><is><t>b</t></is></c></row></sheetData>`,
  });
  const html = finish(writeCells(copyBlock(aWorksheets[0]!, new Range(0, 0, 1, 0)))).getHtml('');
  // The table's direction comes from the sheet, that of a cell from the first letter in its text
  // with a clear direction. A1 begins with Hebrew and ends with a Latin letter, so it is marked;
  // B1 isn't.
  expect(html.match(/<(?:table|td) dir="rtl"/g)).toEqual(['<table dir="rtl"', '<td dir="rtl"']);
});

test('other programs hear how wide columns are in the font of their workbook', () => {
  const { workbook, ws } = makeWorkbook();
  Object.assign(workbook, { maxDigitWidth: 8, digitStretch: 1.05 });
  ws.setColWidth(10, 0, 0);
  // Ten digits of 8 pixels make 80, and the stretch of 1.05 makes 84. Without the workbook's own
  // values, the column would get the width of another font.
  expect(finish(writeCells(copyBlock(ws, new Range(0, 0, 0, 0)))).getHtml('')).toContain('<col width="84">');
});

test('other programs get cells as they look, with what rules add', () => {
  const { aWorksheets } = openXlsx({
    sheet: `<sheetData><row r="1"><c r="A1" t="inlineStr"><is><r><t>a</t></r><r><rPr><b/></rPr><t>  b</t></r></is></c><c r="B1"><v>7</v></c></row></sheetData><conditionalFormatting sqref="A1:C1"><cfRule type="expression" dxfId="0" priority="1"><formula>COLUMN()&gt;1</formula></cfRule></conditionalFormatting>`,
    styles: '<dxfs><dxf><fill><patternFill><bgColor rgb="FFFF0000"/></patternFill></fill></dxf></dxfs>',
  });
  const sheet = aWorksheets[0]!;
  // Called for its effect; the result isn't used. The rules are in place before the block is made,
  // so that the block's look includes what they add.
  conditionalFormatsOf(sheet);
  const html = finish(writeCells(copyBlock(sheet, new Range(0, 0, 2, 0)))).getHtml('');
  const cells = html.match(/<td.*?<\/td>/g)!.map((cell) =>
    cell.replace(/ style="([^"]*)"/g, (_all, rules: string) => {
      // Reduces each style to the weight of the font and the background, the two things that
      // differ here. A missing one becomes an empty string, so the expected cells stay short.
      const [, weight = '', color = ''] = /^(?:.*font-weight:(\w+))?(?:.*background:(#\w+))?/.exec(rules)!;
      return ` ${weight}${color}`;
    }),
  );
  // The first cell has two pieces, and the plain one says `normal` so that it doesn't take the
  // weight of its cell. The first of two blanks is written as `&nbsp;`, or a page would show one.
  // The rule colours B1 and also the empty C1, which is written for its ground alone.
  expect(cells).toEqual([
    '<td><span normal>a</span><span bold>&nbsp; b</span></td>',
    '<td align="right" x:num="7" #ff0000>7</td>',
    '<td #ff0000></td>',
  ]);
});

test.each([
  ['A1:D3', ['a', 'b d', '7 8'], ['<td colspan="2" rowspan="1">a</td>', '<td>b</td>', '<td>d</td>']],
  ['C1:C2', ['', 'cost'], ['<td>cost</td>']],
])('of %s, texts and mails get no cells that somebody has hidden', (cells, texts, expected) => {
  const { ws } = makeWorkbook({ A1: 'a', B2: 'b', C2: 'cost', D2: 'd', B3: '=5+2', D3: '8', B4: '9' });
  ws.getRange2('A1:D1')!.merge();
  ws.setColHidden(true, 0, 0);
  ws.setColHidden(true, 2, 2);
  const { text, getHtml } = finish(writeCells(copyBlock(ws, ws.getRange2(cells)!.bbox)));
  // Columns A and C are hidden. The joined cells begin in A, so their text moves to the first seen
  // column and they span two columns, not four. In C1:C2 all columns are hidden, and then they are
  // written after all.
  expect(text.split('\n').map((line) => line.trim().replace('\t', ' '))).toEqual(texts);
  // Only cells with plain letters are matched, which leaves out the numbers 7 and 8 with their own
  // attributes.
  const filled = getHtml('').match(/<td[^>]*>[a-z]+<\/td>/g)!;
  expect(filled.map((cell) => cell.replace(/ style="[^"]*"/, ''))).toEqual(expected);
  ws.setRowHidden(true, 1, 1);
  expect(finish(writeCells(copyBlock(ws, ws.getRange2('B1:B3')!.bbox))).text).not.toContain('b');
});

test('other programs get cells without a format in the font that they have in the sheet', () => {
  const { ws } = makeWorkbook({ A1: 'Table', B1: 'Points', B2: '3' });
  const fonts = (cells: string): (string | undefined)[] => {
    const html = finish(writeCells(copyBlock(ws, ws.getRange2(cells)!.bbox))).getHtml('');
    // The size is named once on the table, taken from the first cell, and a cell without one
    // inherits it. A2 has no text and isn't matched, so three sizes are expected for four cells.
    const table = /font-size:\d+pt/.exec(html.slice(0, html.indexOf('>')))?.[0];
    return html.match(/<td[^>]*>[^<]/g)!.map((cell) => /font-size:\d+pt/.exec(cell)?.[0] ?? table);
  };
  const usual = 'font-size:11pt';
  ws.getRange2('B2')!.setNumFormat('+0;-0');
  expect(fonts('A1:B2')).toEqual([usual, usual, usual]);
  ws.getRange2('A1')!.setFontsize(20);
  // Now the table says 20pt because of A1. The two others must name their 11pt themselves, or they
  // would be shown in the size of the first cell.
  expect(fonts('A1:B2')).toEqual(['font-size:20pt', usual, usual]);
});

test.each([
  ['columns', 'A1:C5', [true, false], 'a\t\t\n\tb\t'],
  ['rows', 'A1:E2', [false, true], 'a\t\n\tb'],
  ['cells', 'A1:C3', [false, false], 'a\t\t\n\tb\t\n\t\t'],
] as const)('letters get whole %s without the empty cells at their end', (_kind, cells, whole, text) => {
  // The text in E5 lies outside each of the copied ranges, but makes the sheet longer and wider
  // than what is found in them. The end must be sought within the range, not on the whole sheet.
  const { ws } = makeWorkbook({ A1: 'a', B2: 'b', E5: 'x' });
  // Only the direction that has no end is cut. Whole columns lose the empty rows after row 2 but
  // keep the empty column C; whole rows lose C:E. A range of cells keeps its empty third line.
  expect(finish(writeCells(copyBlock(ws, ws.getRange2(cells)!.bbox, ...whole))).text).toBe(text);
});

test('what mails get of commented cells has no comments', () => {
  const { ws } = makeWorkbook({ A1: 'a' });
  addComment(ws, 0, 0, 'Ann', 'too much');
  const range = new Range(0, 0, 0, 0);
  const blocks = [copyBlock(ws, range), copySeen(ws, [range], false, false)];
  // The written block is Base64 around bytes, with texts in UTF-16, so the words are looked for in
  // that form. `copyBlock` has them, which shows that the search would find them in the other
  // block too.
  const words = Buffer.from('too much', 'utf16le');
  expect(blocks.map((block) => Buffer.from(block.write(), 'base64').includes(words))).toEqual([true, false]);
  expect(commentsOf(ws)).toHaveLength(1);
});

test('other programs hear how a text is turned', () => {
  const turns = [90, 180, 120, 255].map((turn) => `<xf><alignment textRotation="${turn}"/></xf>`);
  const { aWorksheets } = openXlsx({
    sheet: `<sheetData><row r="1">${['A', 'B', 'C', 'D'].map((col, at) => `<c r="${col}1" s="${at}"><v>7</v></c>`).join('')}</row></sheetData>`,
    styles: `<cellXfs>${turns.join('')}</cellXfs>`,
  });
  const html = finish(writeCells(copyBlock(aWorksheets[0]!, new Range(0, 0, 3, 0)))).getHtml('');
  const upright = 'writing-mode:vertical-rl';
  // Angles above 90 count downwards in the file: 180 means -90, and 120 means -30. The page gets
  // upright writing only beyond 45 degrees, so the third has none, and the stacked letters of the
  // fourth get neither rule.
  expect(html.match(/mso-rotate[^;]*|writing-mode[^;]*/g)).toEqual([
    ...['mso-rotate:90', upright, 'mso-rotate:-90', upright, 'mso-rotate:-30'],
  ]);
});

test('other programs hear how far a text is indented', () => {
  const sides = ['left" indent="1', 'right" indent="2', 'left'];
  const { aWorksheets } = openXlsx({
    sheet: `<sheetData><row r="1">${['A', 'B', 'C'].map((col, at) => `<c r="${col}1" s="${at}"><v>7</v></c>`).join('')}</row></sheetData>`,
    styles: `<cellXfs>${sides.map((side) => `<xf><alignment horizontal="${side}"/></xf>`).join('')}</cellXfs>`,
  });
  const html = finish(writeCells(copyBlock(aWorksheets[0]!, new Range(0, 0, 2, 0)))).getHtml('');
  // A step is 2.4 mm, on the side to which the text is aligned: one step on the left, two on the
  // right. The third cell has no indent and gets no padding at all.
  expect(html.match(/padding[^;]*/g)).toEqual(['padding-left:2.4mm', 'padding-right:4.8mm']);
});

test('copied numbers have the digits that people saw in a table, and all of them as a text', () => {
  const { ws } = makeWorkbook({
    A1: '=1/3',
    B1: '=1/3',
    C1: '=1/3',
    D1: '=-1/70000',
    E1: '4006381333931',
    F1: '343609.82',
  });
  ws.setColWidth(20, 1, 1);
  ws.setColWidth(2, 2, 2);
  // The point of a price takes less room than a digit.
  ws.setColWidth(9.3, 5, 5);
  const { text, getHtml } = finish(writeCells(copyBlock(ws, ws.getRange2('A1:F1')!.bbox)));
  const seen = [...getHtml('').matchAll(/<td[^>]*>([^<]*)/g)].map(([, content]) => content);
  // A1 has the digits that fit the usual width, and B1 all that any column shows. C1 is too narrow
  // to show a number, and falls back to those instead of signs. The whole number keeps all its
  // digits, since it may be a code, and F1 just fits because the real width of its text is
  // measured.
  expect(seen).toEqual(['0.333333', '0.333333333', '0.333333333', '-1.43E-05', '4006381333931', '343609.82']);
  expect(text).toContain('0.333333333333333\t');
  for (const [name, format] of Object.entries({ D1: 'h:mm', E1: ';;;' })) ws.getRange2(name)!.setNumFormat(format);
  // A time below zero can't be shown, and `###` tells other programs that the cell isn't empty.
  // The format `;;;` hides its number on purpose, so E1 is really empty in the text.
  expect(finish(writeCells(copyBlock(ws, ws.getRange2('D1:E1')!.bbox))).text).toBe('###\t');
  ws.getRange2('F1')!.setNumFormat('0 "€"');
  expect(finish(writeCells(copyBlock(ws, ws.getRange2('F1')!.bbox))).getHtml('')).toContain('343610&nbsp;€');
  ws.getRange2('F1')!.setNumFormat('[Red]0;[Blue]-0');
  // The amount gets the colour from the format's section for numbers above zero, in a piece of its
  // own inside the cell.
  expect(finish(writeCells(copyBlock(ws, ws.getRange2('F1')!.bbox))).getHtml('')).toContain('color:#ff0000">343610<');
});

test('texts of other programs keep the digits of codes, and are typed else', () => {
  const { ws } = makeWorkbook();
  const rows = [
    ['01067', '4006381333931234567', '1/2/2026'],
    ['10115', '12', '=1+1'],
  ];
  finish(typeTexts(ws, rows, { r1: 0, c1: 0 }));
  const types = ['A1', 'A2', 'B1', 'B2'].map((name) => ws.getRange2(name)!.ofFirstCell((cell) => cell.getType()));
  const { String: text, Number: number } = CellValueType;
  // The leading zero in 01067 makes the whole first column text, so 10115 below it stays a code
  // too. The long number has more digits than a number can hold exactly. Only 12 becomes a number.
  expect([ws.getRange2('A1')!.getValue(), types]).toEqual(['01067', [text, text, text, number]]);
});

test('scores and names of other programs become no days, and dates are read alike in all of a column', () => {
  const { ws } = makeWorkbook();
  const rows = [
    ['3-4', '10/11/2024', 'MARCH1'],
    ['12E3', '13/11/2024', 'Mar 1, 2024'],
  ];
  finish(typeTexts(ws, rows, { r1: 0, c1: 0 }));
  const shown = ['A1', 'A2', 'B1', 'B2', 'C1', 'C2'].map((name) => ws.getRange2(name)!.getValue());
  // In the second column, 13/11 can only be a day before a month, so 10/11 above it is read the
  // same way: the tenth of November, shown with the month first. `12E3` and `MARCH1` could pass
  // for a number and a day, and stay texts.
  expect(shown).toEqual(['3-4', '12E3', '11/10/2024', '11/13/2024', 'MARCH1', '1-Mar-24']);
  finish(typeTexts(ws, [['1.234', '1.234,56', '=1.5+1']], { r1: 4, c1: 0 }));
  // 1.234 alone could be a little more than one. The 1.234,56 that comes with it shows that the
  // point separates thousands, so both are read so. The formula keeps its point as a decimal sign.
  expect(['A5', 'B5', 'C5'].map((name) => ws.getRange2(name)!.getValueForEdit())).toEqual([
    '1234',
    '1234.56',
    '=1.5+1',
  ]);
});

test('prices of another country count as what they say, also in cells with a format', () => {
  const { ws } = makeWorkbook();
  ws.getRange2('B1')!.setNumFormat('0.00');
  ws.getRange2('D1')!.setNumFormat('#,##0.00\\ [$EUR]');
  finish(typeTexts(ws, [['1.250 €', '1.250 €', '€1,250', '1.250 EUR']], { r1: 0, c1: 0 }));
  const found = ['A1', 'B1', 'C1', 'D1'].map((name) =>
    ws.getRange2(name)!.ofFirstCell((cell) => cell.getNumberValue()),
  );
  // Three digits after the point or comma and a currency make these thousands. Read with a decimal
  // point, the first would be 1.25. The formats in B1 and D1 must not change how the text is read.
  expect(found).toEqual([1250, 1250, 1250, 1250]);
});

test('amounts with the point of other countries are no days in cells of amounts', () => {
  const { ws } = makeWorkbook();
  setCurrentCultureInfo(1031);
  for (const name of ['B1', 'C1']) ws.getRange2(name)!.setNumFormat('#,##0.00 "€"');
  finish(typeTexts(ws, [['12.5', '12.5', '3-4']], { r1: 0, c1: 0 }));
  // In this culture the comma is the decimal sign and 12.5 could be a day in May. The format of B1
  // shows that amounts are meant there, so it becomes 12,50 €. A1 has no such hint and keeps its
  // text, and 3-4 is no amount even in C1.
  expect(['A1', 'B1', 'C1'].map((name) => ws.getRange2(name)!.getValue())).toEqual(['12.5', '12,50 €', '3-4']);
  // The culture isn't part of a workbook. The tests that follow count on dates with the month
  // first and on a decimal point.
  setCurrentCultureInfo(1033);
});

test.each(['1,234.56-', '1 234.56', '1’234.56', '1.234,56-', '1,234.56 €'])(
  '%s of another program is a number, also in cells with a format',
  (amount) => {
    const { ws } = makeWorkbook();
    ws.getRange2('B1')!.setNumFormat('0.0');
    ws.getRange2('C1')!.setNumFormat('@');
    finish(typeTexts(ws, [[amount, amount, amount]], { r1: 0, c1: 0 }));
    // A minus sign may stand behind the amount. The blank, the apostrophe and the point are all
    // taken as separators of thousands here, so each text means 1234.56 or its negative.
    const value = amount.endsWith('-') ? -1234.56 : 1234.56;
    const found = ['A1', 'B1', 'C1'].map((name) => ws.getRange2(name)!.ofFirstCell((cell) => cell.getNumberValue()));
    expect(found).toEqual([value, value, null]);
    // B1 rounds for show only and gives 1234.6. The cell with the text format keeps the typed
    // signs and has no number.
    expect(['B1', 'C1'].map((name) => ws.getRange2(name)!.getValue())).toEqual([value.toFixed(1), amount]);
  },
);

test.each(['1-2-3', '10-5-2', '3-4', '3:2', '12 a', '1/2/3'])(
  '%s of another program stays as it is, but in cells for days',
  (text) => {
    const { ws } = makeWorkbook();
    ws.getRange2('B1')!.setNumFormat('#,##0.00');
    ws.getRange2('C1')!.setNumFormat('m/d/yyyy');
    finish(typeTexts(ws, [[text, text, text]], { r1: 0, c1: 0 }));
    expect(['A1', 'B1'].map((name) => ws.getRange2(name)!.getValue())).toEqual([text, text]);
    // A format for days says what is meant, so there the same text is read as a date or a time and
    // has a number behind it.
    expect(ws.getRange2('C1')!.ofFirstCell((cell) => cell.getNumberValue())).not.toBeNull();
  },
);

test('a pasted number has no apostrophe before it that the text there had', () => {
  const { ws } = makeWorkbook({ A1: "'007" });
  finish(typeTexts(ws, [['12']], { r1: 0, c1: 0 }));
  // The mark for a leading apostrophe is part of the cell's format, and so outlives the old text
  // unless typing clears it. The 12 would otherwise still be shown as a text when edited.
  expect(ws.getRange2('A1')!.ofFirstCell(({ xfs }) => xfs?.QuotePrefix ?? false)).toBe(false);
});

test('a column of other programs with dates of both kinds keeps each day, and those in doubt are read as usual', () => {
  const { ws } = makeWorkbook();
  const dates = ['31/12/2024', '12/30/2024', '1/2/2025', '99/99/2024'];
  finish(
    typeTexts(
      ws,
      dates.map((date) => [date]),
      { r1: 0, c1: 0 },
    ),
  );
  // The first two dates can each be read in one way only, and contradict each other, so the column
  // gives no order for the third. It is read with the month first, as usual here. 99/99/2024 is no
  // day and stays a text.
  const shown = dates.map((_, row) => ws.getCell3(row, 0).getValue());
  expect(shown).toEqual(['12/31/2024', '12/30/2024', '1/2/2025', '99/99/2024']);
});

test('tables, rules and comments of another workbook bring along the formats and the people that they name', () => {
  const dxf = (number: number): string => `<dxf><font><color rgb="FF00000${number}"/></font></dxf>`;
  const table =
    '<table id="1" name="T" displayName="T" ref="A1:A3" headerRowDxfId="2" tableBorderDxfId="9"><autoFilter ref="A1:A3"><filterColumn colId="0"><colorFilter dxfId="1"/></filterColumn></autoFilter><tableColumns count="1"><tableColumn id="1" name="a" totalsRowDxfId="3"/></tableColumns></table>';
  const rule = '<cfRule type="expression" priority="1" dxfId="4"><formula>TRUE</formula></cfRule>';
  // There are five formats, numbered 0 to 4. The table uses 1, 2 and 3, the rule uses 4, and the
  // table's border names 9, which doesn't exist.
  const source = openXlsx({
    sheet: `<sheetData><row r="1"><c r="A1" t="str"><v>a</v></c></row></sheetData><conditionalFormatting sqref="A2">${rule}</conditionalFormatting><tableParts count="1"><tablePart r:id="t"/></tableParts>`,
    sheetLinks: [['t', 'table', '../tables/table1.xml']],
    parts: { 'xl/tables/table1.xml': table },
    styles: `<cellXfs><xf/></cellXfs><dxfs>${[0, 1, 2, 3].map(dxf).join('')}<dxf><numFmt numFmtId="170" formatCode="0.0"/></dxf></dxfs>`,
  }).getWorksheet(0)!;
  addComment(source, 0, 0, 'Ann', 'hello');
  const block = readBlock(copyBlock(source, new Range(0, 0, 0, 2)).write())!;
  // The target has a format of its own at 0, so copied numbers would point to the wrong ones. Its
  // number format 170 is another than the source's 170.
  const target = openXlsx({
    sheet: '<row r="9"><c r="A9" s="1"><v>1</v></c></row>',
    styles: `<numFmts><numFmt numFmtId="170" formatCode="0.0000"/></numFmts><cellXfs><xf/><xf numFmtId="170"/></cellXfs><dxfs>${dxf(9)}</dxfs>`,
  });
  setHistory(new SpreadsheetHistory(target));
  const ws = target.getWorksheet(0)!;
  pasteBlock(block, ws, new Range(0, 0, 0, 2), pastedParts.everything);
  const styles = savedPart(target, 'xl/styles.xml');
  const formats = [...styles.matchAll(/<dxf>.*?<\/dxf>/g)].map(([format]) => format);
  const copy = savedAndOpened(target).getWorksheet(0)!.TableParts[0]!;
  const ofTable = (item: number): number[] =>
    keptOf(copy).flatMap((one) => (one.item === item ? readLong(one.bytes) : []));
  const places = [...savedPart(target, 'xl/tables/table1.xml').matchAll(/DxfId="(\d+)"|dxfId="(\d+)"/g)];
  const named = [...ofTable(T.HeaderRowDxfId), ...places.map(([, own, other]) => Number(own ?? other))];
  // Each number from the saved table is looked up in the saved styles, so the test doesn't depend
  // on where the formats were put. They must be the ones that the source meant by 2, 1 and 3.
  expect(named.map((place) => formats[place])).toEqual([2, 1, 3].map(dxf));
  // A number without a format behind it has nothing to bring along, and is dropped instead of
  // pointing at some format of the target.
  expect(ofTable(T.TableBorderDxfId)).toEqual([]);
  const numbers = [...styles.matchAll(/<numFmt [^>]*formatCode="(.*?)" numFmtId="(\d+)"/g)].map(([, ...own]) => own);
  // The target keeps 170 for its own `0.0000`, and the newcomer gets 164, the first number that
  // files may use for formats of their own.
  expect(Object.fromEntries(numbers)).toEqual({ '0.0000': '170', '0.0': '164' });
  expect(shownComment(ws, commentsOf(ws)[0]!).said).toMatchObject([{ author: 'Ann', text: 'hello' }]);
});

test.each([
  ['no other', null, 'Own', 1],
  ['the same', 'FF00FF00', 'Own', 1],
  ['another one', 'FFFF0000', 'Own 2', 2],
])('tables bring their own style into a workbook that has %s of that name', (_what, there, name, count) => {
  const styled = (color: string | null): Workbook => {
    const own = `<tableStyles count="1" defaultTableStyle="TableStyleMedium2" defaultPivotStyle="PivotStyleLight16"><tableStyle name="Own" pivot="0" count="1"><tableStyleElement type="headerRow" dxfId="0"/></tableStyle></tableStyles>`;
    const dxfs = `<dxfs count="1"><dxf><fill><patternFill><bgColor rgb="${color}"/></patternFill></fill></dxf></dxfs>`;
    return openXlsx({ styles: `<cellXfs><xf/></cellXfs>${color ? dxfs + own : ''}` });
  };
  // `there` is the colour of a style called Own that the target may already have; the source's is
  // always green. The three cases are no such style, an equal one, and one of the same name that
  // is red.
  const target = styled(there);
  const source = styled('FF00FF00').getWorksheet(0)!;
  source.getRange2('A1')!.setValue('a');
  addTable(source, new Range(0, 0, 0, 2), true, 'Own');
  const block = readBlock(copyBlock(source, new Range(0, 0, 0, 2)).write())!;
  pasteBlock(block, target.getWorksheet(0)!, new Range(0, 0, 0, 2), pastedParts.everything);
  const again = savedAndOpened(savedAndOpened(target));
  const look = again.getWorksheet(0)!.TableParts[0]!.TableStyleInfo!.Name!;
  // An equal style is used again, so the count stays 1. A different one isn't overwritten: the
  // newcomer becomes `Own 2`, and the table has to name it so.
  expect([look, again.TableStyles.CustomStyles.size]).toEqual([name, count]);
  // Green without its alpha is 0x00ff00, which is `ff00` as a text since leading zeros are
  // dropped. Saving and opening twice shows that the style is still complete after its second
  // writing.
  expect(again.TableStyles.getStyle(look)!.headerRow!.dxf.fill!.bg()!.rgb.toString(16)).toBe('ff00');
  expect(savedPart(target, 'xl/styles.xml')).toMatch(/<\/dxfs><tableStyles/);
});

describe('pictures in cells', () => {
  /** The cells that have one, with its number. */
  const pictures = (ws: Worksheet): string[] =>
    (savedPart(ws.workbook).match(/<c r="\w+"[^>]* vm="\d"/g) ?? [])
      .map((cell) => cell.replace(/<c r="(\w+)".* vm="(\d)"/, '$1 $2'))
      .sort();
  const withPictures = (): ReturnType<typeof makeWorkbook> => {
    // The cells hold an error as their plain value, and the metadata says that there is a picture
    // instead. Column B has 2 and 1, so that sorting by it swaps the two pictures.
    const made = makeWorkbook({ A1: '#VALUE!', A2: '#VALUE!', B1: '2', B2: '1' });
    const metadata = new CMetadata();
    const type = metadata.getOrCreateMetadataType('XLRICHVALUE')!;
    const future = metadata.getOrCreateFutureMetadata('XLRICHVALUE');
    // Rich values count from 0 here, while the numbers in the saved file count from 1: the cell
    // made with 0 is found as `A1 1`. Each cell has its own block, so the two pictures can be told
    // apart after a change.
    for (const i of [0, 1]) {
      const extension = Object.assign(new CMetadataBlockExt(), { richValueBlock: new CRichValueBlock(i) });
      future.futureMetadataBlocks.push(new CFutureMetadataBlock([extension]));
      made.ws.setCellMetadata(i, 0, 0, metadata.addValueMetadataBlock(type, future));
    }
    made.workbook.metadata = metadata;
    return made;
  };
  // Gives back a function, so that each case can be listed before there is a workbook. With
  // `isDraft`, the cells are made beside the sheet first, and their metadata has to survive that
  // way too.
  const pasteIn = (parts: PastedParts, isDraft: boolean) => (ws: Worksheet) => {
    const block = copyBlock(ws, new Range(0, 0, 0, 1));
    const place = placeOfPaste(block, ws.getRange2('D1')!.bbox, parts);
    const draft = isDraft ? finish(draftBlock(block, ws, place, parts)) : null;
    ws.getWholeRange().changeAsOne(() => pasteBlock(block, ws, place, parts, draft));
  };
  const own = ['A1 1', 'A2 2'];

  test.each<[way: string, change: (ws: Worksheet) => void, expected: string[]]>([
    ['all', pasteIn(pastedParts.everything, false), [...own, 'D1 1', 'D2 2']],
    ['all, by and by', pasteIn(pastedParts.everything, true), [...own, 'D1 1', 'D2 2']],
    ['values', pasteIn(pastedParts.values, false), [...own, 'D1 1', 'D2 2']],
    ['values, by and by', pasteIn(pastedParts.values, true), [...own, 'D1 1', 'D2 2']],
    ['transposed', pasteIn(pastedParts.transposed, false), [...own, 'D1 1', 'E1 2']],
    ['a move', (ws) => void ws._moveRange(new Range(0, 0, 0, 1), new Range(3, 0, 3, 1)), ['D1 1', 'D2 2']],
    ['a fill', (ws) => ws.getRange2('A1:A2')!.promote(false, true, 3), [...own, 'A3 1', 'A4 2']],
    ['a sort', (ws) => void ws.getRange2('A1:B2')!.sort(c_oKweSortOptions.Ascending, 1), ['A1 2', 'A2 1']],
    ['emptying many', (ws) => ws.emptyBlock(new Range(0, 0, 1, 0)), ['A2 2']],
    ['other values over them', (ws) => ws.getRange2('A1')!.setValue('5'), ['A2 2']],
  ])('follow their cells: %s', (_way, change, expected) => {
    const { ws, history } = withPictures();
    // Checked before the change as well: if the pictures weren't there to begin with, the
    // comparison after the undo would say nothing.
    expect(pictures(ws)).toEqual(own);
    change(ws);
    expect(pictures(ws)).toEqual(expected);
    history.Undo();
    expect(pictures(ws)).toEqual(own);
    history.Redo();
    // Redo is a path of its own. The picture has to be part of what the history records for a
    // cell, for the old state and for the new one.
    expect(pictures(ws)).toEqual(expected);
  });

  test('stay in their workbook, and people hear of it', () => {
    const block = readBlock(copyBlock(withPictures().ws, new Range(0, 0, 1, 1)).write())!;
    const { ws } = makeWorkbook({});
    const placed = placeBlocks(block, ws, ws.getRange2('D1')!.bbox, pastedParts.everything);
    pasteBlocks(placed, ws, pastedParts.everything);
    expect(pictures(ws)).toEqual([]);
    // The block has pictures only in A1:A2, so D1:D2 are reported. The numbers in the second
    // column came through and aren't named.
    expect(valuesLeft(placed, ws, pastedParts.everything).map(({ range }) => range.getName())).toEqual(['D1', 'D2']);
  });
});
