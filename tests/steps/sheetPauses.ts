import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { setCellsAtOnce } from '#pravik/cell/base/limits.ts';
import { Range } from '#pravik/cell/base/Range.ts';
import { BinaryFileWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import { printSheets } from '#pravik/cell/view/printing/printSheets.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import type { Steps } from '#pravik/common/base/steps.ts';
import { CDocumentRenderer } from '#pravik/common/graphics/print/CDocumentRenderer.ts';
import type { CopiedValue } from '#pravik/exchange/clipboard/types.ts';
import { hurryTurns, nextTurn } from './hurry.ts';
import { openWorkbook, type Random, type Step as SheetStep, anyStep as sheetStep, take } from './sheetSteps.ts';
import { difference, stateOf } from './sheets.ts';

// Somebody works in a workbook that is being calculated, kept and printed, and fills as many cells as take a while. In the end it
// is the workbook that it would be if each step had waited for all of that.

setCellsAtOnce(30);
const [rowsAtStart, rowsFilled] = [40, 60];

function* print(workbook: Workbook): Steps {
  try {
    yield* printSheets(new CDocumentRenderer(), workbook, '');
  } catch (error) {
    // That is for the person to hear, who may have chosen whole columns.
    if (!String(error).includes('too many pages')) throw error;
  }
}

/** What takes a while. The numbers tell where. */
const works: Readonly<Record<string, (api: kwe_spreadsheet_api, way: number) => Steps<unknown> | undefined>> = {
  keep: ({ workbook }) => new BinaryFileWriter(workbook!).steps(),
  print: ({ workbook }) => print(workbook!),
  fill: (api, way) => {
    api.view.select(new Range(way % 6, way % 9, (way % 6) + 5, (way % 9) + rowsFilled));
    api.view.typeIntoAll(api.view.activeCell, way % 3 ? `=${'ABC'[way % 3]}${1 + (way % 7)}+1` : `${way}`);
    return undefined;
  },
  drag: (api, way) => {
    const range = new Range(0, 1, 5, 2 + (way % 2));
    api.view.select(range);
    api.fillCells(range.clone(), { isVertical: true, index: rowsFilled }, way % 2 === 0);
    return undefined;
  },
};
const names = Object.keys(works);

interface Step extends SheetStep {
  readonly work?: string;
  readonly pauses: number;
}

/** These depend on what is done already, by what they are. */
const others: readonly SheetStep['do'][] = ['redo', 'comment', 'answer', 'pasteSpecial'];

export function anyStep(random: Random): Step {
  const step = sheetStep(random);
  // Where nothing stands yet, nothing is no entry.
  if (others.includes(step.do) || (step.do === 'type' && !step.text)) return anyStep(random);
  const work = random(3) === 0 ? names[random(names.length)] : undefined;
  return { ...step, ...(work && { work }), pauses: random(3) ? random(6) : 0 };
}

let start: Uint8Array | undefined;
function startBinary(): Uint8Array {
  const workbook = new Workbook();
  for (const ws of [workbook.createWorksheet(), workbook.createWorksheet()])
    for (let row = 0; row < rowsAtStart; row++)
      for (let col = 0; col < 5; col++)
        ws.getCell3(row, col).setValue(
          row === 0
            ? 'abcde'[col]!
            : col === 4
              ? `=A${row + 1}+SUM(B2:B9)`
              : col === 3
                ? `word ${row}`
                : String((row * 7 + col * 5) % 9),
        );
  return new BinaryFileWriter(workbook).Write().slice();
}

/** Columns and rows become as large as the results that are there when somebody types. */
const withoutFitted = (elements: readonly string[]): string[] =>
  elements
    // New views have names that nobody else gives.
    .map((one) => one.replace(/<\/?cols>|<sheetData>| id="\{[-\w]+\}"/g, ''))
    .map((one) => (one.includes('<col bestFit') ? one.replace(/ (?:bestFit|customWidth|width)="[^"]*"/g, '') : one))
    .map((one) => (one.includes('customHeight') ? one : one.replace(/(?<=<row\b[^>]*) ht="[^"]*"/, '')))
    .filter((one) => !/<col \d+\/>|<row r="\d+">/.test(one));

export async function run(steps: readonly Step[]): Promise<string | undefined> {
  start ??= startBinary();
  const work = async (isHurried: boolean): Promise<string[]> => {
    const api = await openWorkbook(() => start!);
    hurryTurns(isHurried);
    const { dependencyFormulas: formulas } = api.workbook!;
    const clipboard = new Map<number, CopiedValue>();
    for (const { work, pauses, ...step } of steps) {
      const begun = work ? works[work]!(api, step.way) : undefined;
      if (!isHurried) {
        api.kwe_finishTyping();
        formulas.finishCalculation();
      }
      for (let turn = 0; isHurried && turn < pauses; turn++) {
        // What is written or printed is left at the next change.
        if (begun instanceof Object) begun.next();
        await nextTurn();
      }
      // What is still on its way would be taken back alone, even if it changed nothing.
      if (step.do === 'undo') api.kwe_finishTyping();
      take(api, step, clipboard);
      if (isHurried) continue;
      api.kwe_finishTyping();
      formulas.finishCalculation();
    }
    api.kwe_finishTyping();
    formulas.finishCalculation();
    return withoutFitted(stateOf(api.workbook!));
  };
  const expected = await work(false);
  const other = difference(expected, await work(true));
  return other ? `workbook: ${other}` : undefined;
}
