/*
 * Plays a list of steps on a workbook with a table of sales, and after each step compares what the
 * cells show with plain arithmetic on the same rows. The workbook is built as a binary, opened,
 * and changed by small actions that work either on the api directly or through the steps shared
 * with other sheets. Before an action and again after it, a new picture of the table is taken,
 * because its place, size and hidden rows may have changed. The second sheet holds formulas that
 * sum the table up, and the third takes copied rows. The first difference ends the run with a
 * message, and a run without a reopen is undone at its end as well.
 */
import { binaryToXlsx, xlsxToBinary } from '#converter/xlsx/index.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { Range } from '#pravik/cell/base/Range.ts';
import { BinaryFileWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import { sheetHistory } from '#pravik/cell/history/SpreadsheetHistory.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { findColumnFormulas } from '#pravik/cell/tables/growTable.ts';
import { addTable } from '#pravik/cell/tables/tableCommands.ts';
import { dumpSheet } from '#pravik/cell/testing/workbooks.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import type { CopiedValue } from '#pravik/exchange/clipboard/types.ts';
import { openWorkbook, type Random, type Step as SheetStep, take } from './sheetSteps.ts';

// A table of sales grows, shrinks and moves as people work with it. Each of its rows has its product, and whatever sums the table
// up, by its name or by its cells, gives what adding its rows up from nothing gives.

const columns = ['Item', 'Count', 'Price', 'Total', 'So far', 'Share'] as const;
type Column = (typeof columns)[number];
const items = ['fig', 'pear', 'plum'];

/** What sums the table up: the names of its columns, its cells, and conditions. */
const sums: readonly [formula: string, of: (rows: readonly Sale[]) => number][] = [
  ['SUM(Sales[Total])', (rows) => total(rows)],
  ['SUM(Sales!D2:D5)', (rows) => total(rows)],
  ['SUMPRODUCT(Sales!B2:B5,Sales!C2:C5)', (rows) => rows.reduce((sum, row) => sum + product(row), 0)],
  ['SUMIF(Sales[Item],"fig",Sales[Total])', (rows) => total(rows.filter(({ Item }) => Item === 'fig'))],
  ['SUMIF(Sales!$A$2:$A$5,"fig",Sales!$D$2:$D$5)', (rows) => total(rows.filter(({ Item }) => Item === 'fig'))],
  ['COUNTA(Sales[Item])', (rows) => rows.filter(({ Item }) => Item).length],
  ['ROWS(Sales[Item])', (rows) => rows.length],
  ['MAX(Sales[Price])', (rows) => Math.max(...rows.map(({ Price }) => Number(Price)))],
];

/**
 * The texts of one row by the names of the columns, so arithmetic on them has to go through
 * Number, which makes 0 of an empty text.
 */
type Sale = Readonly<Record<Column, string>>;
const product = ({ Count, Price }: Sale): number => Number(Count) * Number(Price);
/**
 * Adds up the Total cells as they show, not the products. Whether a Total fits its own row is
 * compared apart from this, so a wrong sum and a wrong row give different messages.
 */
const total = (rows: readonly Sale[]): number => rows.reduce((sum, { Total }) => sum + Number(Total), 0);

/**
 * What an action knows of the table at one moment. It describes the table from before the action,
 * so places that are needed after a change have to be worked out from it with care, and it isn't
 * to be kept for the next step.
 */
interface Person {
  readonly api: kwe_spreadsheet_api;
  readonly ws: Worksheet;
  /** All of the table, and its rows without the headers and totals. */
  readonly table: Range;
  readonly rows: Range;
  /**
   * Rows of the sheet, counted from 0, that belong to the table's body and aren't hidden.
   */
  readonly shown: readonly number[];
  /**
   * Looks the column up by its header, as inserted columns and moves of the table shift it. It
   * counts on the name being there, which is why dropColumn spares the six named columns.
   */
  readonly columnOf: (name: Column) => number;
  readonly step: Step;
  /** Does something as in any sheet with some cells. */
  readonly to: (
    cells: readonly [row: number, col: number, ...more: number[]],
    name: SheetStep['do'],
    way?: number,
    text?: string,
  ) => void;
}

/**
 * Brings any number into the shown rows: with rows 1, 2 and 4 shown, a step's row of 7 gives 7 % 3
 * = 1, and so row 2.
 */
const row = ({ shown, step }: Person): number => shown[step.row % shown.length]!;
/**
 * The body ends above the end of the table only if a row of totals follows. Actions that write
 * just below the body ask this first, because they would write into the totals.
 */
const hasTotals = ({ table, rows }: Person): boolean => table.r2 > rows.r2;
const isFiltered = ({ shown, rows }: Person): boolean => shown.length < rows.getHeight();
/**
 * Texts for Item, Count and Price, in the order of the first three names in columns. Row 8 and
 * count 5 give "plum", "5" and "2", as 8 % 3 is 2 and 1 + 8 % 7 is 2.
 */
const sale = ({ step: { row, count } }: Person): string[] => [items[row % 3]!, String(count), String(1 + (row % 7))];

const actions = {
  // An odd count types from Item to Price and an even one the other way round, so the first text
  // below the table comes at either end of the three.
  typeBelow: (person) => {
    const { rows, to, columnOf, step } = person;
    if (hasTotals(person)) return;
    const texts = sale(person).map((text, at) => [columnOf(columns[at]!), text] as const);
    for (const [col, text] of step.count % 2 ? texts : texts.toReversed()) to([rows.r2 + 1, col], 'type', 0, text);
  },
  // Pasted lines fill cells side by side, so Count has to stand directly between Item and Price.
  // An inserted column there makes the distance more than 2, and nothing is pasted.
  pasteBelow: (person) => {
    const { api, rows, columnOf } = person;
    const isTogether = columnOf('Price') === columnOf('Item') + 2;
    if (hasTotals(person) || !isTogether) return;
    api.view.select(new Range(columnOf('Item'), rows.r2 + 1, columnOf('Item'), rows.r2 + 1));
    api.kwe_PasteData(1, [sale(person), sale(person)].map((texts) => texts.join('\t')).join('\n'));
  },
  copyBelow: (person) => {
    const { rows, to, table } = person;
    if (hasTotals(person)) return;
    to([row(person), table.c1, 0, table.getWidth() - 1], 'copy');
    to([rows.r2 + 1, table.c1], 'paste');
  },
  tab: ({ api, rows }) => {
    api.view.select(new Range(rows.c2, rows.r2, rows.c2, rows.r2));
    api.goOnInTable();
  },
  // The same remainder chooses the column and the text that fits it: count 4 gives 4 % 3 = 1, so
  // Count gets "4".
  change: (person) => {
    const name = (['Item', 'Count', 'Price'] as const)[person.step.count % 3]!;
    person.to([row(person), person.columnOf(name)], 'type', 0, sale(person)[columns.indexOf(name)]);
  },
  insertRow: (person) => person.to([row(person), person.table.c1], 'insert'),
  insertTableRow: (person) => person.to([row(person), person.table.c1], 'tableTracks', person.step.count % 2 ? 0 : 2),
  // Asks for three shown rows, so that two are still shown afterwards and later steps find a row
  // to work on.
  removeRow: (person) => person.shown.length > 2 && person.to([row(person), person.table.c1], 'delete'),
  removeTableRow: (person) => person.shown.length > 2 && person.to([row(person), person.table.c1], 'noTableTracks'),
  // Stops at eight columns, so a long run doesn't widen the table without end. With six columns
  // and a row of 10, the new one goes in at 10 % 6 = 4 columns from the left.
  insertColumn: ({ to, table, step }) =>
    table.getWidth() < 8 && to([table.r1, table.c1 + (step.row % table.getWidth())], 'insert', 1),
  insertTableColumn: ({ to, table, step }) =>
    table.getWidth() < 8 && to([table.r1, table.c1 + (step.row % table.getWidth())], 'tableTracks', 1),
  // Only a column that was inserted may go. The header is read from the sheet, and one of the six
  // names there keeps the column.
  dropColumn: ({ to, ws, table, step }) => {
    const col = table.c1 + (step.row % table.getWidth());
    if (!columns.some((name) => name === ws.getCell3(table.r1, col).getValue())) to([table.r1, col], 'delete', 1);
  },
  sort: (person) => person.to([row(person), person.table.c1 + (person.step.count % 3)], 'sort', person.step.row % 2),
  filter: ({ to, columnOf, step }) => to([0, columnOf('Item')], 'filterColumn', 64 + 1 + (step.row % 6)),
  showAll: ({ to, rows }) => to([rows.r1, rows.c1], 'showAll'),
  // The row goes below the table first, and its old place is taken out of the table afterwards.
  // The place is kept in a constant, since it has to mean the row as it was before the paste.
  cutRow: (person) => {
    const { to, table, rows, shown } = person;
    if (hasTotals(person) || shown.length < 3) return;
    const from = row(person);
    to([from, table.c1, 0, table.getWidth() - 1], 'cut');
    to([rows.r2 + 1, table.c1], 'paste');
    to([from, table.c1], 'noTableTracks');
  },
  // Compares the first four named columns of a row with its copy on the third sheet. Their
  // distances from the table's left edge are worked out beforehand, so they hold for the copy too,
  // which starts in column 0. A text as the result is a failure to run, while undefined lets it go
  // on to the sums.
  copyOut: (person) => {
    const { api, to, table, ws, columnOf } = person;
    const from = row(person);
    // The others count cells with a "$", which are others there.
    const places = columns.slice(0, 4).map((name) => columnOf(name) - table.c1);
    const valuesOf = (sheet: Worksheet, at: number, col: number): string =>
      places.map((place) => sheet.getCell3(at, col + place).getValue()).join();
    const copied = valuesOf(ws, from, table.c1);
    to([from, table.c1, 0, table.getWidth() - 1], 'copy');
    api.view.showSheet(2);
    to([person.step.count, 0], 'paste');
    const pasted = valuesOf(api.view.sheet!, person.step.count, 0);
    api.view.showSheet(0);
    return pasted === copied ? undefined : `copy: ${copied} becomes ${pasted}`;
  },
  fillDown: (person) => {
    const { api, rows, columnOf } = person;
    if (hasTotals(person) || isFiltered(person)) return;
    const last = new Range(columnOf('Item'), rows.r2, columnOf('Price'), rows.r2);
    api.view.select(last);
    api.fillCells(last, { isVertical: true, index: 1 + (person.step.count % 2) }, true);
  },
  totals: (person) => person.to([person.rows.r1, person.rows.c1], 'changeTable', hasTotals(person) ? 1 : 0),
  // Moves the table by up to three rows down and two columns right: row 6 and count 5 give 6 % 4 =
  // 2 and 5 % 3 = 2.
  moveTable: (person) => {
    const { api, table, step } = person;
    if (isFiltered(person)) return;
    const [down, right] = [step.row % 4, step.count % 3];
    api.view.select(table.clone());
    api.view.moveSelection(new Range(table.c1 + right, table.r1 + down, table.c2 + right, table.r2 + down), false);
  },
  rename: ({ to, table, step }) => to([table.r1, table.c1], 'rename', step.row),
  undo: ({ api }) => api.Undo(),
  redo: ({ api }) => api.Redo(),
} satisfies Readonly<Record<string, (person: Person) => unknown>>;

/**
 * The numbers are raw, and each action that uses them brings them into its own range. A reopen
 * stands apart from the actions because it replaces the api that run holds.
 */
export interface Step {
  readonly do: keyof typeof actions | 'reopen';
  readonly row: number;
  readonly count: number;
}
/**
 * Added to the names of the actions, so these come up more often: typeBelow is in the pool three
 * times. A reopen gets in only by this list.
 */
const often = [
  'typeBelow',
  'typeBelow',
  'pasteBelow',
  'copyBelow',
  'change',
  'change',
  'undo',
  'redo',
  'reopen',
] as const;
const all = [...(Object.keys(actions) as Step['do'][]), ...often];

export const anyStep = (random: Random): Step => ({
  do: all[random(all.length)]!,
  row: random(100),
  count: 1 + random(9),
});

/**
 * The order of the sheets matters, as they are found by number later: 0 has the table, 1 the sums,
 * and 2 the copies.
 */
function makeBinary(): Uint8Array {
  const workbook = new Workbook();
  const [sales, sheet] = [workbook.createWorksheet(null, 'Sales'), workbook.createWorksheet(null, 'Sums')];
  workbook.createWorksheet(null, 'Out');
  // Four rows below the headers, with whole numbers only: the first is fig, 3, 2 and the last fig,
  // 2, 5.
  const lines = [columns, ...[3, 1, 4, 2].map((count, at) => [items[at % 3]!, String(count), String(at + 2)])];
  for (const [at, texts] of lines.entries())
    for (const [col, text] of texts.entries()) sales.getCell3(at, col).setValue(text);
  addTable(sales, new Range(0, 0, 5, 4), true, 'TableStyleMedium2').DisplayName = 'Sales';
  for (let at = 1; at < lines.length; at++) {
    sales.getCell3(at, 3).setValue('=Sales[[#This Row],[Count]]*Sales[[#This Row],[Price]]');
    // The start is fixed and the end goes along with the row: at 2 gives SUM(D$2:D3), as rows
    // count from 0 here and from 1 in formulas.
    sales.getCell3(at, 4).setValue(`=SUM(D$2:D${at + 1})`);
    sales.getCell3(at, 5).setValue(`=D${at + 1}/SUM(D$2:D$5)`);
  }
  findColumnFormulas(sales, sales.TableParts[0]!);
  for (const [at, [formula]] of sums.entries()) sheet.getCell3(at, 0).setValue(`=${formula}`);
  return new BinaryFileWriter(workbook).Write().slice();
}

const nothing = (): undefined => undefined;

export async function run(steps: readonly Step[]): Promise<string | undefined> {
  let api = await openWorkbook(makeBinary);
  // One for the whole run, so that what a copy puts there is found by the paste, which is a call
  // of its own.
  const clipboard = new Map<number, CopiedValue>();
  // Reads the api when it is called, so after a reopen it looks at the new workbook.
  const person = (step: Step): Person => {
    const [ws] = api.workbook!.aWorksheets as [Worksheet];
    const [part] = ws.TableParts;
    const [table, rows] = [part!.Ref!.clone(), part!.getRangeWithoutHeaderFooter()!];
    const lines = Array.from({ length: rows.getHeight() }, (_, at) => rows.r1 + at);
    return {
      ...{ api, ws, table, rows, step, shown: lines.filter((line) => !ws.getRowHidden(line)) },
      columnOf: (name) => table.c1 + part!.TableColumns.findIndex(({ Name }) => Name === name),
      to: ([r, c, height = 0, width = 0], name, way = 0, text = '') =>
        take(api, { do: name, at: [r, c, height, width], way, text }, clipboard),
    };
  };
  for (const [index, step] of steps.entries()) {
    if (step.do === 'reopen') {
      // Calculation may still be under way, and the file is to be written from finished values.
      api.workbook!.dependencyFormulas.finishCalculation();
      const file = binaryToXlsx(new BinaryFileWriter(api.workbook!).Write(), nothing, nothing);
      api = await openWorkbook(() => xlsxToBinary(file, { has: () => false, write: nothing }, nothing));
    }
    // An undo goes to where it changes something.
    api.view.showSheet(0);
    const told = step.do === 'reopen' ? undefined : actions[step.do](person(step));
    // A cutRow anywhere in the list, even a later one, loosens the comparison for the whole run:
    // the running sums are left out then, and so are rows without a Total.
    const wrong = typeof told === 'string' ? told : wrongSum(person(step), !steps.some((one) => one.do === 'cutRow'));
    if (wrong) return `${wrong} after step ${index}`;
  }
  // Leaves out lines that have an address and nothing else, such as "B7 ", so an emptied cell
  // equals one that was never filled.
  const cells = (): string => {
    const lines = api.workbook!.aWorksheets.flatMap(dumpSheet);
    return lines.filter((line) => !/^[A-Z]+\d+ $/.test(line)).join('\n');
  };
  if (steps.some((step) => step.do === 'reopen')) return undefined;
  while (sheetHistory().Can_Undo()) api.Undo();
  api.workbook!.dependencyFormulas.finishCalculation();
  const left = cells();
  await openWorkbook(makeBinary);
  return left === cells() ? undefined : `undo: leaves\n${left}`;
}

/** The first row or sum that shows something else than its cells say. */
function wrongSum({ api, ws, table, rows, columnOf }: Person, hasBalance: boolean): string | undefined {
  const workbook = api.workbook!;
  workbook.dependencyFormulas.finishCalculation();
  const found: Sale[] = [];
  for (let at = rows.r1; at <= rows.r2; at++) {
    const values = columns.map((name) => [name, ws.getCell3(at, columnOf(name)).getValueWithoutFormat()] as const);
    const one = Object.fromEntries(values) as Record<Column, string>;
    found.push(one);
    // The row is already among those found, so the running sum includes it. The rows at the start
    // have totals of 6, 3, 16 and 10, and so far 6, 9, 25 and 35.
    const expected = { Total: product(one), 'So far': total(found) };
    // Cells that somebody has taken away leave nothing.
    const isEmpty = !hasBalance && one.Total === '';
    // An empty text becomes "none" and then NaN, which equals no number, so an empty cell fails
    // even where 0 is expected. Whole numbers let the values be compared exactly.
    for (const [name, value] of isEmpty ? [] : Object.entries(expected))
      if ((hasBalance || name === 'Total') && Number(one[name as Column] || 'none') !== value)
        return `row: ${name} is ${one[name as Column]}, not ${value}, in row ${at + 1} of ${table.getName()}`;
  }
  const sum = total(found);
  // Multiplies the share back, as 6 / 35 is not exact, and allows a small difference. Rows without
  // a share are passed over, and so are all if the sum is 0.
  const other = found.find(({ Share, Total }) => Share && sum && Math.abs(Number(Share) * sum - Number(Total)) > 1e-6);
  if (other) return `share: ${JSON.stringify(other)}, not of ${sum}`;
  // The place in sums is also the row on the second sheet, so both have to keep the same order.
  for (const [at, [formula, of]] of sums.entries()) {
    const cell = workbook.aWorksheets[1]!.getCell3(at, 0);
    const shown = cell.getValueWithoutFormat();
    if (Number(shown) !== of(found))
      return `sum: ${formula}, now ${cell.ofFirstCell((one) => one.getFormula())}, shows ${shown} in place of ${of(found)} of ${table.getName()}`;
  }
  return undefined;
}
