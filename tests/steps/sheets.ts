import { binaryToXlsx, xlsxToBinary } from '#converter/xlsx/index.ts';
import { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { Range } from '#pravik/cell/base/Range.ts';
import { BinaryFileReader } from '#pravik/cell/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { dumpSheet } from '#pravik/cell/testing.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import { c_oKweCalculateType } from '#pravik/cell/workbook/workbookProperties.ts';
import { c_oKweClipboardDataFormat as formats } from '#pravik/common/clipboard/codes.ts';
import type { CopiedValue } from '#pravik/common/clipboard/types.ts';
import { sheetHistory } from '#pravik/cell/history/SpreadsheetHistory.ts';
import '#pravik/common/index.ts';
import '#pravik/cell/index.ts';
import '#pravik/cell/api/index.ts';
import { useFontPack } from '../fontPack.ts';
import { startPage } from './page.ts';

// One person in a workbook, with the commands of the keys, the buttons and the menus.

type Random = (count: number) => number;

interface Step {
  readonly do: keyof typeof actions;
  /** The selected cells. */
  readonly at: readonly [row: number, col: number, height: number, width: number];
  /** Chooses among the ways of a command. */
  readonly way: number;
  readonly text: string;
}

interface Person {
  readonly api: kwe_spreadsheet_api;
  readonly way: number;
  readonly text: string;
  readonly clipboard: Map<number, CopiedValue>;
}

const letters = 'ABCDEFGH';
const oneOf = <T>(list: readonly T[], random: Random): T => list[random(list.length)]!;

function anyFormula(random: Random): string {
  const sheet = (): string => oneOf(['', '', '', '', 'Sheet1!', 'Sheet2!'], random);
  const letter = (): string => letters[random(6)]!;
  const cell = (): string => `${sheet()}${letter()}${1 + random(10)}`;
  const fixed = (): string => `${oneOf(['', '$'], random)}${letter()}${oneOf(['', '$'], random)}${1 + random(10)}`;
  const range = (): string => {
    const [col, row] = [random(5), 1 + random(9)];
    return `${sheet()}${letters[col]}${row}:${letters[col + random(2)]}${row + random(4)}`;
  };
  const column = (): string => {
    const [name, row] = [letter(), 1 + random(6)];
    return `${name}${row}:${name}${row + 3}`;
  };
  const formulas: (() => string)[] = [
    () => `${cell()}+${cell()}`,
    () => `${fixed()}*2`,
    () => `SUM(${range()})`,
    () => `SUM(${range()},${fixed()})`,
    () => `AVERAGE(${range()})`,
    () => `COUNTA(${range()})`,
    () => `IF(${cell()}>3,${fixed()},"no")`,
    () => `VLOOKUP(${cell()},${column().replace(/:\w/, ':H')},2,FALSE)`,
    () => `SUMIF(${column()},">2",${column()})`,
    () => `${cell()}&"-"&${cell()}`,
    () => `IFERROR(${cell()}/${cell()},0)`,
    () => `SUBTOTAL(9,${column()})`,
    () => `SUBTOTAL(109,${column()})`,
    () => `INDEX(${range()},1,1)`,
    () => `MATCH(${cell()},${column()},0)`,
    () => `SUM(${letter()}:${letter()})`,
    () => `SORT(${column()})`,
    () => `UNIQUE(${column()})`,
    () => `FILTER(${column()},${column()}>2,"-")`,
    () => `${column()}*2`,
    () => `SUM(${cell().replace(/.*!/, '')}#)`,
    () => `ROW()+COLUMN(${cell()})`,
    () => `OFFSET(${cell()},1,1)`,
    () => `INDIRECT("${letter()}"&${1 + random(9)})`,
    () => `MAX(${range()})-MIN(${range()})`,
  ];
  return `=${oneOf(formulas, random)()}`;
}

const texts = ['1', '2', '3', '5', '8', '-4', '2.5', 'pear', 'fig', 'Fig', '12/3/2024', '10%', '$5', 'TRUE', '', 'one two'];
const anyText = (random: Random): string => (random(3) === 0 ? anyFormula(random) : oneOf(texts, random));

/** Types into the active cell, as the keys do. */
function type({ view }: kwe_spreadsheet_api, text: string): void {
  const { editor } = view;
  editor.open(text);
  if (!editor.close(true)) editor.close(false);
}

const actions = {
  type: ({ api, text }: Person) => type(api, text),
  clear: ({ api }: Person) => api.view.editor.clear(),
  copy: ({ api, clipboard }: Person) =>
    void api.kwe_CheckCopy(
      { pushData: (kind, value) => void clipboard.set(kind, value) },
      formats.Text | formats.Internal,
    ),
  cut: ({ api, clipboard }: Person) => {
    actions.copy({ api, clipboard, way: 0, text: '' });
    api.kwe_SelectionCut();
  },
  paste: ({ api, clipboard }: Person) => {
    const [cells, text] = [clipboard.get(formats.Internal), clipboard.get(formats.Text)];
    if (cells) api.kwe_PasteData(formats.Internal, cells as string, null, String(text));
  },
  insert: ({ api, way }: Person) => api.kwe_insertCells((['rows', 'columns', 'vertical', 'horizontal'] as const)[way % 4]!),
  delete: ({ api, way }: Person) => api.kwe_deleteCells((['rows', 'columns', 'vertical', 'horizontal'] as const)[way % 4]!),
  sort: ({ api, way }: Person) => void api.kwe_sort(way % 2 === 0),
  bold: ({ api, way }: Person) => api.kwe_setBold(way % 2 === 0),
  fill: ({ api, way }: Person) => api.kwe_fill((['down', 'right', 'up', 'left'] as const)[way % 4]!),
  merge: ({ api }: Person) => api.kwe_mergeCells(),
  unmerge: ({ api }: Person) => api.kwe_unmergeCells(),
  undo: ({ api }: Person) => api.Undo(),
  redo: ({ api }: Person) => api.Redo(),
} satisfies Readonly<Record<string, (person: Person) => void>>;

const names = Object.keys(actions) as (keyof typeof actions)[];

export function anyStep(random: Random): Step {
  const size = (): number => (random(2) ? 0 : random(4));
  return {
    do: random(3) ? 'type' : oneOf(names, random),
    at: [random(10), random(6), size(), size()],
    way: random(1000),
    text: anyText(random),
  };
}

/** All that people see of the cells. */
const shown = (workbook: Workbook): string[] =>
  workbook.aWorksheets.flatMap((ws: Worksheet) =>
    dumpSheet(ws)
      .filter((line) => !/^[A-Z]+\d+ $/.test(line))
      .map((line) => `${ws.getName()} ${line}`),
  );

/** The first lines that differ. */
function difference(one: readonly string[], other: readonly string[]): string | null {
  const [own, others] = [new Set(one), new Set(other)];
  const lines = [
    ...one.filter((line) => !others.has(line)).map((line) => `- ${line}`),
    ...other.filter((line) => !own.has(line)).map((line) => `+ ${line}`),
  ];
  return lines.length ? lines.slice(0, 12).join('\n') : null;
}

const nothing = (): undefined => undefined;
const pictures = { has: () => false, write: nothing };

let started: Promise<kwe_spreadsheet_api> | undefined;
async function start(): Promise<kwe_spreadsheet_api> {
  startPage();
  await useFontPack();
  return new kwe_spreadsheet_api({ 'id-view': 'editor' });
}

function startBinary(): Uint8Array {
  const workbook = new Workbook();
  for (const _ of [1, 2]) workbook.createWorksheet();
  const [first, second] = workbook.aWorksheets;
  for (let row = 0; row < 8; row++)
    for (let col = 0; col < 3; col++) first!.getCell3(row, col).setValue(String(row === 0 ? 'abc'[col] : (row * 7 + col * 5) % 9));
  second!.getRange2('A1')!.setValue('=SUM(Sheet1!A2:A8)');
  return new BinaryFileWriter(workbook).Write().slice();
}

export async function run(steps: readonly Step[]): Promise<string | undefined> {
  started ??= start();
  const api = await started;
  await api['openBinary'](startBinary());
  const { workbook } = api;
  if (!workbook) return 'open: no workbook';
  const history = sheetHistory();
  const bytesOf = (): string => shown(workbook).join('\n');
  const before = bytesOf();
  const clipboard: Person['clipboard'] = new Map();
  for (const [index, step] of steps.entries()) {
    const { at, way, text } = step;
    const [row, col, height, width] = at;
    const began = performance.now();
    api.view.select(api.view.metrics!.wholeCells(new Range(col, row, col + width, row + height)));
    actions[step.do]({ api, way, text, clipboard });
    workbook.dependencyFormulas.finishCalculation();
    const took = performance.now() - began;
    if (took > 1000) return `slow: step ${index} takes ${Math.round(took)} ms`;
    const now = shown(workbook);
    workbook.calculate(c_oKweCalculateType.All);
    workbook.dependencyFormulas.finishCalculation();
    const stale = difference(now, shown(workbook));
    if (stale) return `stale: after step ${index}\n${stale}`;
  }
  const after = bytesOf();
  const copy = new Workbook();
  const file = binaryToXlsx(new BinaryFileWriter(workbook).Write(), nothing, nothing);
  new BinaryFileReader().Read(xlsxToBinary(file, pictures, nothing), copy);
  const lost = difference(shown(workbook), shown(copy));
  if (lost) return `saved: ${lost}`;
  let count = 0;
  for (; history.Can_Undo(); count++) api.Undo();
  const left = difference(before.split('\n'), shown(workbook));
  if (left) return `undo: ${left}`;
  for (; count > 0; count--) api.Redo();
  const missing = difference(after.split('\n'), shown(workbook));
  if (missing) return `redo: ${missing}`;
  return undefined;
}
