/*
 * Plays the same steps twice on a workbook opened from the same bytes, first finishing all work
 * after each step, then hurrying on and finishing only at the end. The values and formulas of all
 * sheets must then agree. A step names an action and a cell, and its `way` decides everything
 * else, such as the text, the number of rows or the sheet, so both runs do exactly the same. Each
 * run has its own clipboard, which only its copy and cut steps fill.
 */
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { setCellsAtOnce } from '#pravik/cell/base/limits.ts';
import { Range } from '#pravik/cell/base/Range.ts';
import { BinaryFileWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import { c_oKweClipboardDataFormat as formats } from '#pravik/common/base/codes/clipboard.ts';
import type { CopySink } from '#pravik/exchange/clipboard/types.ts';
import { hurryTurns, nextTurn } from './hurry.ts';
import { openWorkbook, type Random } from './sheetSteps.ts';
import { difference } from './sheets.ts';

// Somebody copies, pastes, fills and sorts many cells without waiting for any of it. In the end they are what they would be if
// each step had waited.

interface Person {
  readonly api: kwe_spreadsheet_api;
  readonly clipboard: { cells: string };
  readonly row: number;
  readonly col: number;
  readonly way: number;
}

/** As many as take a while. */
const [height, width] = [90, 6];
// A full range has 90 * 6 = 540 cells, eighteen times this number.
setCellsAtOnce(30);
const texts = ['7', '=A1+1', 'x', '=B2*2', '=SUM(A1:A9)', '=C5&"b"', '3'];
const kinds = ['rows', 'columns', 'vertical'] as const;

const textOf = ({ way }: Person): string => texts[way % texts.length]!;
/**
 * Range takes the column before the row, and its ends belong to it: 3 rows from row 5 reach to row
 * 7.
 */
const select = ({ api, row, col }: Person, rows = 1, cols = 1): void =>
  api.view.select(new Range(col, row, col + cols - 1, row + rows - 1));

/**
 * If the editor does not close with true, it is closed with false, so that the next step does not
 * start with this text still open.
 */
function type(person: Person, down = 0): void {
  select({ ...person, row: person.row + down });
  const { editor } = person.api.view;
  editor.open(textOf(person));
  if (!editor.close(true)) editor.close(false);
}
/**
 * Only the internal format is kept, since paste reads nothing else. The clipboard is emptied
 * first: a copy that yields nothing must not leave older cells to be pasted.
 */
function copy(person: Person, rows: number, cols: number): void {
  select(person, rows, cols);
  const { api, clipboard } = person;
  const sink: CopySink = {
    pushData: (kind, value) => {
      if (kind === formats.Internal) clipboard.cells = String(value);
    },
    pushLater: () => {},
  };
  clipboard.cells = '';
  api.kwe_CheckCopy(sink, formats.Text | formats.Internal);
}
function paste(person: Person): void {
  select(person);
  const { cells } = person.clipboard;
  if (cells) person.api.kwe_PasteData(formats.Internal, cells);
}

const actions = {
  type,
  // Rows 0 to 11 become 45 to 56, below the 40 rows filled at the start but within what a full
  // copy or fill covers.
  typeBelow: (person) => type(person, height / 2),
  clear: (person) => {
    select(person, 1 + (person.way % 30), 2);
    person.api.view.editor.clear();
  },
  fillAll: (person) => {
    select(person, height, width);
    person.api.view.typeIntoAll(person.api.view.activeCell, textOf(person));
  },
  drag: (person) => {
    select(person, 1 + (person.way % 3), width);
    const step = { isVertical: true, index: height };
    person.api.fillCells(person.api.view.selectedRange.clone(), step, person.way % 2 === 0);
  },
  copy: (person) => copy(person, height, width),
  copySome: (person) => copy(person, 3, 2),
  // The copy leaves its range selected, and the cut works on that selection.
  cut: (person) => {
    copy(person, height, width);
    person.api.kwe_SelectionCut();
  },
  paste,
  pasteAgain: paste,
  // A way of 5 selects 2 rows and takes 'vertical', as 5 % 3 = 2.
  insert: (person) => {
    select(person, 1 + (person.way % 2));
    person.api.kwe_insertCells(kinds[person.way % 3]!);
  },
  delete: (person) => {
    select(person, 1 + (person.way % 2));
    person.api.kwe_deleteCells(kinds[person.way % 3]!);
  },
  sort: (person) => {
    select(person);
    person.api.kwe_sort(person.way % 2 === 0);
  },
  undo: ({ api, way }) => {
    api.Undo();
    // It leads to the sheet that it changes: what is still on its way has changed none.
    api.view.showSheet(way % 2);
  },
  go: ({ api, way }) => api.view.showSheet(way % 2),
} satisfies Readonly<Record<string, (person: Person) => void>>;

interface Step extends Pick<Person, 'row' | 'col' | 'way'> {
  readonly do: keyof typeof actions;
  readonly pauses: number;
}
const names = Object.keys(actions) as Step['do'][];

/**
 * A quarter of the steps follow at once; the others wait 0 to 7 turns, and only in the hurried
 * run.
 */
export const anyStep = (random: Random): Step => ({
  do: names[random(names.length)]!,
  row: random(12),
  col: random(9),
  way: random(1000),
  pauses: random(4) ? random(8) : 0,
});

let start: Uint8Array | undefined;
/**
 * Two sheets with numbers in three columns and their sum in the fourth: in row 2, A is 7 % 9 = 7,
 * B is 12 % 9 = 3, and D adds them.
 */
function startBinary(): Uint8Array {
  const workbook = new Workbook();
  for (const ws of [workbook.createWorksheet(), workbook.createWorksheet()])
    for (let row = 0; row < 40; row++)
      for (let col = 0; col < 4; col++)
        ws.getCell3(row, col).setValue(col === 3 ? `=A${row + 1}+B${row + 1}` : String((row * 7 + col * 5) % 9));
  return new BinaryFileWriter(workbook).Write().slice();
}

/**
 * Cells with neither value nor formula are left out, so an empty cell that exists in one run only
 * makes no difference.
 */
function cellsOf({ aWorksheets }: Workbook): string[] {
  const cells: string[] = [];
  for (const ws of aWorksheets)
    ws._forEachCell((cell) => {
      const [value, formula] = [cell.getValueWithoutFormat(), cell.getFormula()];
      if (value || formula) cells.push(`${ws.getName()} ${cell.getName()} ${value} =${formula}`);
    });
  return cells;
}

export async function run(steps: readonly Step[]): Promise<string | undefined> {
  start ??= startBinary();
  const work = async (isHurried: boolean): Promise<string[]> => {
    const api = await openWorkbook(() => start!);
    hurryTurns(isHurried);
    const clipboard = { cells: '' };
    // Calculation comes last, because typing and pasting can still bring cells that it has to take
    // in.
    const wait = (): void => {
      api.kwe_finishTyping();
      api.copying.finish();
      api.workbook!.dependencyFormulas.finishCalculation();
    };
    for (const { pauses, ...step } of steps) {
      for (let turn = 0; isHurried && turn < pauses; turn++) await nextTurn();
      actions[step.do]({ api, clipboard, ...step });
      if (!isHurried) wait();
    }
    wait();
    return cellsOf(api.workbook!);
  };
  const expected = await work(false);
  const other = difference(expected, await work(true));
  return other ? `cells: ${other}` : undefined;
}
