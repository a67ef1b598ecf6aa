import { readFileSync } from 'node:fs';
import { binaryToXlsx, xlsxToBinary } from '#converter/xlsx/index.ts';
import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { gc_nMaxRow0 } from '#pravik/cell/base/limits.ts';
import { Range } from '#pravik/cell/base/Range.ts';
import { BinaryFileReader } from '#pravik/cell/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import { refreshChart, refreshCharts } from '#pravik/cell/charts/refreshCharts.ts';
import { sheetHistory } from '#pravik/cell/history/SpreadsheetHistory.ts';
import { type Permission, permissions } from '#pravik/cell/protection/CSheetProtection.ts';
import { protectSheet } from '#pravik/cell/protection/changeProtection.ts';
import type { Cell } from '#pravik/cell/sheet/cells/Cell.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { AutoFilter } from '#pravik/cell/tables/AutoFilter.ts';
import { filtersOf, isInUse, setFilter } from '#pravik/cell/tables/filterRows.ts';
import { addTable } from '#pravik/cell/tables/tableCommands.ts';
import { dumpInherited, dumpSheet } from '#pravik/cell/testing/workbooks.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import { c_oSpecialPasteProps } from '#pravik/common/base/codes/clipboard.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import { CellValueType } from '#pravik/common/numbers/constants.ts';
import type { CopiedValue } from '#pravik/exchange/clipboard/types.ts';
import { anyStep as anyChange, openWorkbook, pastedAs, type Random, type Step, take } from './sheetSteps.ts';
import { meaningOf, Untouched } from './untouched.ts';
import { newFault } from './validity.ts';

// One person works in a workbook. What is worked out step by step is what a whole calculation gives, all can be taken back
// and done again, and the saved file has it. Files that are given are what people begin with.

/** Somebody saves the workbook, and goes on with what the file holds. */
interface Reopening {
  readonly do: 'reopen';
  readonly way: number;
}

export const anyStep = (random: Random): Step | Reopening =>
  random(60) === 0 ? { do: 'reopen', way: random(1000) } : anyChange(random);

const nothing = (): undefined => undefined;
/** Headers lose those that their file lacks. */
const pictures = new Map<string, Uint8Array>();
const media = { has: () => false, write: (name: string, bytes: Uint8Array) => void pictures.set(name, bytes) };

const save = (workbook: Workbook): Uint8Array => {
  workbook.dependencyFormulas.finishCalculation();
  return binaryToXlsx(new BinaryFileWriter(workbook).Write(), (name) => pictures.get(name), nothing);
};
const binaryOf = (file: Uint8Array): Uint8Array => xlsxToBinary(file, media, nothing);
function open(file: Uint8Array): Workbook {
  const workbook = new Workbook();
  new BinaryFileReader().Read(binaryOf(file), workbook);
  return workbook;
}

/**
 * The numbers of links within a part and of axes, where somebody looks and when, what follows from anchors and cells, and what
 * charts say that is so without: no content.
 */
const places =
  /<dimension[^>]*>|<workbookPr(?: date1904="0")?\/>|<\/Relationships>|<c:layout\/>|<a:rPr\/>|<c:(?:date1904|delete|roundedCorners|overlay|show\w+) val="0"\/>|<c:m(?:aj|in)orTickMark val="(?:out|none)"\/>|<a:pPr\/>|<c:style val="2"\/>|<c:(?:axId|crossAx) val="\d+"\/>|<selection[^>]*>|<pane[^>]*>|<(xdr:xfrm|c:numCache|c:strCache).*?<\/\1>| date1904="0"| (?:refreshedDate|activeTab|firstSheet|tabSelected|topLeftCell|(?:r:i|I)d)="[^"]*"/g;

/** The attributes of elements have no order. */
const inOrder = (text: string): string =>
  text.replace(/<([\w:]+)((?: [\w:]+="[^"]*")+)/g, (_, name: string, attributes: string) => {
    const list = attributes.match(/ [\w:]+="[^"]*"/g) ?? [];
    return `<${name}${list.sort().join('')}`;
  });

/** The elements within one of a part. */
function itemsOf(text: string, list: string, item: string): string[] {
  const [, inner = ''] = new RegExp(`<${list}[ >](.*?)</${list}>`, 's').exec(text) ?? [];
  return inner.split(new RegExp(`(?=<${item}[ />])`)).slice(1);
}

/** The elements of a saved workbook, each with its part. Cells say what their formats and texts are. */
function elementsOf(file: Uint8Array): string[] {
  const archive = ZipArchive.open(file)!;
  const read = (path: string): string =>
    inOrder(new TextDecoder().decode(archive.getFile(path) ?? undefined).replace(places, ''));
  const styles = read('xl/styles.xml');
  const lists = { fontId: 'font', fillId: 'fill', borderId: 'border' };
  const looks = Object.entries(lists).map(([name, item]) => [name, itemsOf(styles, `${item}s`, item)] as const);
  const formats = itemsOf(styles, 'cellXfs', 'xf').map((format) =>
    looks.reduce((text, [name, all]) => text.replace(new RegExp(`${name}="(\\d+)"`), (_, at) => all[at] ?? ''), format),
  );
  const texts = itemsOf(read('xl/sharedStrings.xml'), 'sst', 'si');
  const elements = archive.files
    .filter((path) => !/docProps|styles|sharedStrings|media/.test(path))
    .flatMap((path) =>
      read(path)
        .replace(/<col([^>]*) max="(\d+)" min="(\d+)"([^>]*)>/g, (_, before, last, first, more) =>
          Array.from(
            { length: Math.max(0, Math.min(40, last) - first + 1) },
            (_, at) => `<col${before} ${Number(first) + at}${more}>`,
          ).join(''),
        )
        // The cells themselves tell their formulas: files share some of them.
        .replace(/<f [^>]*\/>|<f[ >].*?<\/f>/gs, '')
        .replace(/(<(?:c|row|col) [^>]*?) s(?:tyle)?="(\d+)"/g, (_, start, at) =>
          formats[at] === formats[0] ? start : `${start} ${formats[at]}`,
        )
        .replace(/( t="s"[^>]*><v>)(\d+)/g, (_, start, at) => start + texts[at])
        .split(
          /(?=<(?:c|row|col|mergeCell|cfRule|sheetView|definedName|table\w*|filter\w*|Relationship|\/mergeCells|[acx]\w*:\w+)[ >])/,
        )
        .map((element) => `${path.replace(/.*\//, '')} ${element.replace(/(<\/row>)?(<\/sheetData>.*)?$/s, '')}`),
    );
  // An empty cell that looks like its column is the same as none.
  const ofColumns = new Set(elements.flatMap((one) => /<col .*?(<xf .*<\/xf>)/s.exec(one)?.[1] ?? []));
  // So is a row that is hidden or shown like all others.
  const partOf = (one: string): string => one.slice(0, one.indexOf(' '));
  const hidingRows = new Set(elements.filter((one) => one.includes(' zeroHeight="1"')).map(partOf));
  const isUsualRow = (one: string): boolean =>
    (hidingRows.has(partOf(one)) ? /<row hidden="1" r="\d+">$/ : /<row r="\d+">$/).test(one);
  const isNothing = (one: string): boolean =>
    isUsualRow(one) || ofColumns.has(/<c r="\w+" (<xf .*<\/xf>)\/>$/s.exec(one)?.[1] ?? '');
  return elements.filter((one) => !isNothing(one));
}

/** What the cells show. */
function shown({ aWorksheets, dependencyFormulas }: Workbook): string[] {
  dependencyFormulas.finishCalculation();
  return aWorksheets.flatMap((ws) => dumpSheet(ws).map((line) => `${ws.getName()} ${line}`));
}

const calculateAll = ({ dependencyFormulas: graph }: Workbook): void => {
  graph.lockRecal();
  graph.unlockRecal(true);
};
/** What cells show that a whole calculation gives otherwise. */
export function staleIn(workbook: Workbook): string | null {
  const now = shown(workbook);
  calculateAll(workbook);
  return difference(now, shown(workbook));
}

export function stateOf(workbook: Workbook): string[] {
  const elements = elementsOf(save(workbook));
  for (const ws of workbook.aWorksheets)
    ws.forEachFormula((_, cell) => void elements.push(`${ws.getName()} ${cell.getName()} =${cell.getFormula()}`));
  return elements;
}

/** What opening a file leaves as it is: reports are laid out anew, and may read their source again. */
const lasting = (elements: readonly string[]): string[] =>
  elements.filter((one) => !/^pivot(?:Cache|Table)| <c r="\w+"\/>$/.test(one));

/** The first elements that differ. */
export function difference(one: readonly string[], other: readonly string[]): string | null {
  // Merged cells have no order.
  if (one.toSorted().join() === other.toSorted().join()) return null;
  const [own, others] = [new Set(one), new Set(other)];
  const lines = [
    ...one.filter((line) => !others.has(line)).map((line) => `- ${line}`),
    ...other.filter((line) => !own.has(line)).map((line) => `+ ${line}`),
  ];
  return lines.length ? lines.slice(0, 12).join('\n') : 'one of several';
}

/** A list, a table with formulas that name it, a filtered list, and one of which only some cells are open. */
export function startBinary(): Uint8Array {
  const workbook = new Workbook();
  const fill = (ws: Worksheet): Worksheet => {
    for (let row = 0; row < 8; row++)
      for (let col = 0; col < 3; col++)
        ws.getCell3(row, col).setValue(String(row === 0 ? 'abc'[col] : (row * 7 + col * 5) % 9));
    return ws;
  };
  const [first, second, third, fourth] = [1, 2, 3, 4].map(() => fill(workbook.createWorksheet()));
  first!.getRange2('E2')!.setValue('=SUM(Sheet2!B2:B8)');
  addTable(second!, new Range(0, 0, 2, 7), true, 'TableStyleMedium2');
  second!.getRange2('E2')!.setValue('=SUM(Table1[b])+SUM(Sheet1!A2:A8)');
  second!.getRange2('E3')!.setValue('=SUM(C2:C8)');
  setFilter(third!, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 2, 7) }));
  third!.getRange2('E3')!.setValue('=SUBTOTAL(109,A2:A8)');
  for (const open of ['B2:B8', 'A5:Z6', 'E1:F9']) fourth!.getRange2(open)!.setLocked(false);
  const password = { algorithmName: null, hashValue: null, saltValue: null, spinCount: null, password: null };
  protectSheet(fourth!, password, new Set(Object.keys(permissions) as Permission[]));
  return new BinaryFileWriter(workbook).Write().slice();
}

/** Commands that work on what people see. */
const seen: readonly Step['do'][] = [
  ...(['clear', 'typeAll', 'fill', 'drag', 'move', 'paste', 'pasteText', 'sort', 'sortBy', 'duplicates'] as const),
  ...(['bold', 'fillColor', 'borders', 'format', 'style', 'clearCells'] as const),
];
const sorting: readonly Step['do'][] = ['sort', 'sortBy'];

function isSpilled(ws: Worksheet, row: number, col: number): boolean {
  let isSpilled = false;
  ws._getCellNoEmpty(row, col, (cell) => {
    isSpilled = !!cell && ws.workbook.dependencyFormulas.spillAt(cell) !== null;
  });
  return isSpilled;
}
/** The rows of a sheet with what is typed in their cells, and how it looks. Formulas may show something else meanwhile. */
function rowsOf(ws: Worksheet, list: Range | null = null): string[] {
  const { c1, c2 } = list ?? { c1: 0, c2: 25 };
  const rows: string[][] = [];
  const isIn = (line: string): boolean =>
    /^[A-Z]\d/.test(line) && c1 <= line.charCodeAt(0) - 65 && line.charCodeAt(0) - 65 <= c2;
  // Cells of a list bring along what they look like because of their row.
  const inherited = list ? dumpInherited(ws, list) : [];
  for (const line of [...dumpSheet(ws).filter(isIn), ...inherited]) {
    const [, col, row, rest = ''] = /^([A-Z]+)(\d+)( .+)$/s.exec(line) ?? [];
    // Borders and links over several cells stay where they are, and what formulas fill is theirs.
    const text = rest.replace(/ t[^ ]+r[^ ]+b[^ ]+l[^ ]+| -> null/, '').trim();
    const at = Number(row) - 1;
    if (text && !text.startsWith('=') && !rest.includes(' =') && !isSpilled(ws, at, col!.charCodeAt(0) - 65))
      (rows[at] ??= []).push(`${col} ${text};`);
  }
  return Array.from(rows, (row) => row?.sort().join('') ?? '');
}
/** The cells that steps reach. Who formats others may write down in a cell what it looked like before because of its column. */
const allCells = new Range(0, 0, 25, 60);
/** The rows that a filter hides. */
function hiddenRows(ws: Worksheet): string[] {
  const filtered = filtersOf(ws).filter(({ filter }) => isInUse(filter));
  return rowsOf(ws, allCells).filter(
    (_, row) => ws.getRowHidden(row) && filtered.some(({ rows }) => rows.containsRow(row)),
  );
}
/** Whether cells that are moved are whole columns of the sheet or of a filtered list: what is hidden is meant, too. */
function areColumns(api: kwe_spreadsheet_api, { do: name }: Step): boolean {
  const { sheet, selectedRange, movedFrame } = api.view;
  const moved =
    name === 'move' ? { sheet: sheet!, range: selectedRange } : name === 'paste' ? movedFrame.takeCut() : null;
  if (!moved) return false;
  const { r1, r2 } = moved.range;
  const hiding = filtersOf(moved.sheet).filter(({ filter }) => isInUse(filter));
  const hasLists = hiding.length > 0 && hiding.every(({ header, rows }) => r1 <= header.r1 && rows.r2 <= r2);
  return hasLists || (r1 === 0 && r2 === gc_nMaxRow0);
}
/** What is missing of some rows. */
function missingOf(rows: readonly string[], now: readonly string[]): string | undefined {
  const left = [...now];
  return rows.find((row) => row && left.splice(left.indexOf(row), left.includes(row) ? 1 : 0).length === 0);
}

/** The first chart that doesn't show what its cells hold. */
function lateChart({ aWorksheets }: Workbook): string | undefined {
  refreshCharts(aWorksheets[0]!);
  const late = aWorksheets.flatMap((ws) =>
    ws.Drawings.filter(({ graphicObject: chart }) => chart instanceof CChartSpace && refreshChart(chart, ws)),
  );
  return late[0] && `on ${late[0].worksheet.getName()}`;
}

/** The cells of a block with what is typed in them and how it looks, by their places in it. */
function cellsOf(ws: Worksheet, { r1, c1, r2, c2 }: Range): Map<string, string> {
  const cells = new Map<string, string>();
  for (const line of dumpSheet(ws)) {
    const [, name, rest = ''] = /^([A-Z]+\d+) (.*)$/s.exec(line) ?? [];
    const at = name && ws.getRange2(name)!.bbox;
    // Of a link over several cells, a part stays without it.
    const text = rest.replace(/ t[^ ]+r[^ ]+b[^ ]+l[^ ]+| -> \S*/g, '').trim();
    if (!at || !text || rest.includes('=') || at.r1 < r1 || at.r1 > r2 || at.c1 < c1 || at.c1 > c2) continue;
    if (!isSpilled(ws, at.r1, at.c1)) cells.set([at.r1 - r1, at.c1 - c1].join(), text);
  }
  return cells;
}

function valuesOf(ws: Worksheet): string[] {
  const values: string[] = [];
  ws._forEachCell((cell) => void (cell.isNullText() || values.push(`${cell.getName()} ${cell.getValue()}`)));
  return values;
}

/** What stands in the locked cells of a protected sheet, but for reports: people may arrange these. */
function lockedTexts(ws: Worksheet): string[] {
  const texts: string[] = [];
  const isOfReport = ({ nRow, nCol }: Cell): boolean =>
    ws.pivotTables.some(({ table }) => table.range?.contains(nCol, nRow));
  if (ws.getSheetProtection())
    ws._forEachCell((cell) => {
      const isTyped = !cell.isNullText() && !cell.getFormula();
      if (isTyped && cell.xfs?.getLocked() !== false && !isSpilled(ws, cell.nRow, cell.nCol) && !isOfReport(cell))
        texts.push(cell.getValueWithoutFormat());
    });
  return texts;
}

/** A sum that leaves out what filters hide, rows that are hidden otherwise, or errors. */
const partialSum = /^(?:SUBTOTAL\((?<kind>9|109)|AGGREGATE\(9,(?<option>[1-7])),(?<range>[A-Z]+\d+:[A-Z]+\d+)\)$/;

/** The first such sum that isn't that of the cells that are left. */
function wrongSum(ws: Worksheet): string | undefined {
  const isFiltered = (row: number): boolean =>
    filtersOf(ws).some(({ filter, rows }) => isInUse(filter) && rows.containsRow(row));
  let wrong: string | undefined;
  ws.forEachFormula((_, cell) => {
    const { kind, option, range } = partialSum.exec(cell.getFormula())?.groups ?? {};
    if (!range) return;
    const hidesRows = kind === '109' || [1, 3, 5, 7].includes(Number(option));
    const skipsErrors = [2, 3, 6, 7].includes(Number(option));
    let [sum, hasError] = [0, false];
    ws.getRange2(range)!._foreachNoEmpty((one) => {
      if (ws.getRowHidden(one.nRow) && (hidesRows || isFiltered(one.nRow))) return;
      if (/\b(?:SUBTOTAL|AGGREGATE)\(/.test(one.getFormula()) && !(Number(option) > 3)) return;
      if (one.type === CellValueType.Error) hasError = true;
      else if (one.type === CellValueType.Number) sum += one.getNumberValue() ?? 0;
    });
    const shown = cell.getValue();
    const expected = hasError && !skipsErrors ? 'an error' : String(Number(sum.toPrecision(12)));
    const isRight =
      expected === 'an error' ? shown.startsWith('#') : Math.abs(Number(cell.getNumberValue()) - sum) < 1e-6;
    if (!isRight) wrong ??= `${cell.getName()} =${cell.getFormula()} shows ${shown}, expected ${expected}`;
  });
  return wrong;
}

const hasHiddenRows = (ws: Worksheet): boolean => rowsOf(ws).some((_, row) => ws.getRowHidden(row));

/** What is copied in another workbook. */
let ofOther: Promise<Map<number, CopiedValue>> | undefined;
async function copyOfOther(): Promise<Map<number, CopiedValue>> {
  const api = await openWorkbook(startBinary);
  const clipboard = new Map<number, CopiedValue>();
  const cells = (name: Step['do'], at: Step['at'], way = 0): void =>
    take(api, { do: name, at, way, text: 'theirs' }, clipboard);
  cells('name', [1, 1, 2, 0]);
  for (const name of ['rule', 'list', 'comment', 'link'] as const) cells(name, [2, 1, 1, 1]);
  cells('merge', [6, 0, 0, 1]);
  take(api, { do: 'type', at: [3, 1, 0, 0], way: 0, text: '=SUM(Name0)+Sheet2!B3+A2' }, clipboard);
  cells('copy', [0, 0, 7, 3]);
  return clipboard;
}

const [, , , ...files] = process.argv;
const opened = new Map<string, Uint8Array>();
/** What a file holds, with what its random numbers and times are now. */
function startOfFile(path: string): Uint8Array {
  const known = opened.get(path);
  if (known) return known;
  const workbook = open(readFileSync(path));
  for (const ws of workbook.aWorksheets)
    ws.forEachFormula((formula, cell) => {
      if (/\b(RAND|NOW|TODAY)/.test(formula.getFormula())) cell.putValue(cell.getNumberValue() ?? 0);
    });
  const binary = new BinaryFileWriter(workbook).Write().slice();
  opened.set(path, binary);
  return binary;
}
/** Where people work in a file: anywhere on its sheets. */
function placeOf({ at: [row, col, height, width] }: Step, ws: Worksheet, choice: number): Step['at'] {
  const used = ws.getMinimalRange();
  if (files.length === 0 || !used) return [row, col, height, width];
  const within = (first: number, last: number): number => (choice * 7919) % Math.max(1, last - first - 5);
  return [used.r1 + within(used.r1, used.r2) + row, used.c1 + within(used.c1, used.c2) + col, height, width];
}

export async function run(steps: readonly (Step | Reopening)[]): Promise<string | undefined> {
  const choice = steps[0]?.way ?? 0;
  const file = files[choice % files.length];
  ofOther ??= copyOfOther();
  const clipboard = new Map(await ofOther);
  const api = await openWorkbook(() => (file ? startOfFile(file) : startBinary()));
  let workbook = api.workbook!;
  let hasCircle = false;
  const state = (): string[] => stateOf(workbook);
  const begin = (): { before: string[]; started: Uint8Array } => {
    workbook = api.workbook!;
    workbook.handlers!.add('circularReference', () => {
      hasCircle = true;
    });
    calculateAll(workbook);
    hasCircle = false;
    return { before: state(), started: save(workbook) };
  };
  let { before, started } = begin();
  let copied: Map<string, string> | null = null;
  for (const [index, step] of steps.entries()) {
    if (step.do === 'reopen') {
      const [left, file] = [state(), save(workbook)];
      await openWorkbook(() => binaryOf(file));
      ({ before, started } = begin());
      const lost = difference(lasting(left), lasting(before));
      if (lost) return `reopened: after step ${index}\n${lost}`;
      continue;
    }
    const ws = api.view.sheet!;
    let sorted: Range | null = null;
    const former = step.do === 'paste' || step.do === 'pasteSpecial' ? dumpSheet(ws).join() : '';
    const isSame = step.do !== 'undo' && step.do !== 'redo' && step.do !== 'protect';
    const locked = isSame ? workbook.aWorksheets.map((one) => [one, lockedTexts(one)] as const) : [];
    const [hidden, rows] = [seen.includes(step.do) ? hiddenRows(ws) : [], [] as string[]];
    let isMeant = false;
    let untouched: Untouched | undefined;
    let typed: { readonly cell: Range; readonly meaning: ReturnType<typeof meaningOf> } | undefined;
    const [began, start] = [process.cpuUsage(), performance.now()];
    take(api, { ...step, at: placeOf(step, ws, choice) }, clipboard, () => {
      isMeant = areColumns(api, step);
      untouched = new Untouched(workbook, step, step.do === 'paste' && api.view.movedFrame.takeCut() !== null);
      const cell = api.view.activeCell.clone();
      typed = { cell, meaning: step.do === 'type' ? meaningOf(ws, cell, step.text) : null };
      // The columns beside selected ones go along. A report is sorted by itself.
      const isList = sorting.includes(step.do) && !api.kwe_getPivotTable();
      const area = isList ? api.kwe_getSortArea(true) : null;
      sorted = area?.range.clone() ?? null;
      if (sorted) rows.push(...rowsOf(ws, sorted));
    });
    // Others may need the processor, and some of what this process uses goes to work beside the step.
    const took = Math.min(process.cpuUsage(began).user / 1000, performance.now() - start);
    // What would still come by and by.
    api.settleCells();
    for (const [one, texts] of locked) {
      const opened = workbook.aWorksheets.includes(one) && missingOf(texts, lockedTexts(one));
      if (opened) return `locked: step ${index} changes ${opened} on ${one.getName()}`;
    }
    const covered = isMeant ? undefined : missingOf(hidden, rowsOf(ws, allCells));
    if (covered) return `hidden: step ${index} changes ${covered}`;
    const torn = sorted ? missingOf(rows, rowsOf(ws, sorted)) : undefined;
    if (torn) return `rows: step ${index} tears ${torn} apart\n${rowsOf(ws).join('\n')}`;
    const { selectedRange } = api.view;
    const isWhole = !api.view.sheet!.selectionRange.ranges[1] && !hasHiddenRows(ws);
    if (step.do === 'copy') copied = isWhole && selectedRange.getWidth() < 100 ? cellsOf(ws, selectedRange) : null;
    else if (step.do === 'cut' || step.do === 'copyDrawing') copied = null;
    else if (step.do === 'paste' && copied && isWhole && former !== dumpSheet(ws).join()) {
      const pasted = cellsOf(ws, selectedRange);
      // The names of a table's columns differ from each other.
      const isName = (at: string): boolean => {
        const [row, col] = at.split(',').map(Number) as [number, number];
        const cell = [selectedRange.c1 + col, selectedRange.r1 + row] as const;
        return ws.TableParts.some(({ Ref }) => Ref?.r1 === cell[1] && Ref.contains(...cell));
      };
      const lost = [...copied].find(([at, text]) => pasted.get(at) !== text && !isName(at));
      if (lost) return `copy: step ${index} puts ${pasted.get(lost[0])} in the place of ${lost.join(' ')}`;
    }
    const isTurned = step.do === 'pasteSpecial' && pastedAs(step) === c_oSpecialPasteProps.transposed;
    if (isTurned && copied && isWhole && former !== dumpSheet(ws).join()) {
      const pasted = cellsOf(ws, selectedRange);
      const lost = [...copied].find(([at, text]) => pasted.get(at.split(',').reverse().join()) !== text);
      if (lost) return `turned: step ${index} loses ${lost.join(' ')}`;
    }
    if (took > 1000) return `slow: step ${index} takes ${Math.round(took)} ms`;
    let now = shown(workbook);
    const wrong = hasCircle ? undefined : untouched?.changed();
    if (wrong) return `untouched: after step ${index}, ${wrong}`;
    if (typed?.meaning) {
      const { value, isRead, isOfColumn } = typed.meaning;
      const { r1, c1 } = typed.cell;
      // A table gives the formula to its whole column.
      const isFilled = isOfColumn && ws.TableParts.some(({ Ref }) => Ref?.contains(c1, r1));
      const said = ws
        .getRange3(r1, c1, r1, c1)
        .ofFirstCell((cell) => (cell.isFormula() ? cell.getValueWithoutFormat().toUpperCase() : value));
      if (!isFilled && (hasCircle ? !isRead : said !== value))
        return `typed: after step ${index}, ${typed.cell.getName()} says ${said} for ${value}`;
    }
    if (hasCircle) {
      // People take that back.
      api.Undo();
      now = shown(workbook);
      hasCircle = false;
    }
    calculateAll(workbook);
    const anew = shown(workbook);
    if (hasCircle) {
      return undefined;
    }
    const copy = api.view.sheet!;
    if (step.do === 'copySheet' && copy !== ws && copy.getIndex() === ws.getIndex() + 1) {
      const other = difference(valuesOf(ws), valuesOf(copy));
      if (other) return `sheet: step ${index} makes another one\n${other}`;
    }
    // Circles that may turn go on with each calculation.
    const stale = workbook.calcPr.iterate ? null : difference(now, anew);
    if (stale) return `stale: after step ${index}\n${stale}`;
    for (const one of api.kwe_isCalculatedByHand() ? [] : workbook.aWorksheets) {
      const wrong = wrongSum(one);
      if (wrong) return `sum: after step ${index}, ${one.getName()} ${wrong}`;
    }
    const late = lateChart(workbook);
    if (late) return `chart: after step ${index}, a chart ${late} shows something else`;
  }
  const after = state();
  const lost = difference(after, stateOf(open(save(workbook))));
  if (lost) return `saved: ${lost}`;
  const invalid = newFault(started, save(workbook));
  if (invalid) return `invalid: ${invalid}`;
  const history = sheetHistory();
  let count = 0;
  for (; history.Can_Undo(); count++) api.Undo();
  // As whenever somebody looks.
  refreshCharts(api.view.sheet!);
  const left = difference(before, state());
  if (left) return `undo: ${left}`;
  for (; count > 0; count--) api.Redo();
  refreshCharts(api.view.sheet!);
  const missing = difference(after, state());
  return missing ? `redo: ${missing}` : undefined;
}
