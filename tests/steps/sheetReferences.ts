import { BinaryFileWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import type { CopiedValue } from '#pravik/exchange/clipboard/types.ts';
import { type actions, anyStep as anySheetStep, openWorkbook, type Random, type Step, take } from './sheetSteps.ts';

// Each cell of a sheet says its own name, and another sheet has formulas that name each. Wherever cells go, the formulas go on
// showing the same ones. In rows that are sorted, formulas name their own row.

const height = 12;
const width = 5;
const moving: readonly (keyof typeof actions)[] = [
  ...(['insert', 'insert', 'delete', 'move', 'move', 'cut', 'undo', 'redo', 'rename', 'moveSheet'] as const),
  ...(['addSheet', 'go', 'hide', 'table', 'noTable', 'tableTracks', 'filter', 'group'] as const),
];

export function anyStep(random: Random): Step {
  const step = anySheetStep(random);
  const name = moving[random(moving.length)]!;
  // Copies would have the same names. Ways below 128 select one block of cells.
  return { ...step, do: name, way: name === 'move' ? (step.way % 42) * 3 + 1 : step.way % 128 };
}

function makeBinary(): Uint8Array {
  const workbook = new Workbook();
  const [cells, names] = [1, 2].map(() => workbook.createWorksheet());
  for (let row = 0; row < height; row++)
    for (let col = 0; col < width; col++) {
      const cell = cells!.getCell3(row, col);
      cell.setValue(`x${cell.bbox.getName()}`);
      names!.getCell3(row, col).setValue(`=Sheet1!${cell.bbox.getName()}`);
    }
  const lines = Array.from({ length: height - 3 }, (_, row) => `=TEXTJOIN(",",TRUE,Sheet1!B${row + 1}:C${row + 3})`);
  for (const [row, text] of lines.entries()) names!.getCell3(row, width).setValue(text);
  return new BinaryFileWriter(workbook).Write().slice();
}

export async function run(steps: readonly Step[]): Promise<string | undefined> {
  const api = await openWorkbook(makeBinary);
  const workbook = api.workbook!;
  const names = workbook.aWorksheets[1]!;
  const clipboard = new Map<number, CopiedValue>();
  // What was copied, covered or cleared tells nothing from then on.
  const lost = new Set<string>();
  for (const [index, step] of steps.entries()) {
    if (api.view.sheet === names) api.view.showSheet(names.getIndex() ? 0 : 1);
    take(api, step, clipboard);
    if (step.do === 'cut') {
      // It is put somewhere at once, maybe on another sheet.
      if (step.way % 2) api.view.showSheet((api.view.sheet!.getIndex() + 1) % workbook.getWorksheetCount());
      if (api.view.sheet !== names)
        take(api, { ...step, do: 'paste', at: [step.way % 14, step.way % 6, 0, 0] }, clipboard);
    }
    workbook.dependencyFormulas.finishCalculation();
    const places = placesOf(names);
    for (let row = 0; row < height; row++)
      for (let col = 0; col < width; col++) {
        const cell = names.getCell3(row, col);
        const name = `x${cell.bbox.getName()}`;
        const found = cell.getValue();
        const [place, ...others] = places.get(name) ?? [];
        if (others.length > 0 || (!place && step.do !== 'delete' && found !== '#REF!')) lost.add(name);
        if (!lost.has(name) && found !== (place ? name : '#REF!'))
          return `name: after step ${index} ${name} is at ${place}, ${cell.ofFirstCell((one) => one.getFormula())} shows ${found}`;
      }
  }
  return undefined;
}

/** Where the cells are by now that say their names. */
function placesOf(names: Worksheet): Map<string, string[]> {
  const places = new Map<string, string[]>();
  for (const ws of names.workbook.aWorksheets)
    if (ws !== names)
      ws._forEachCell((cell) => {
        const text = cell.getValue();
        if (text.startsWith('x')) places.set(text, [...(places.get(text) ?? []), `${ws.getName()}!${cell.getName()}`]);
      });
  return places;
}
