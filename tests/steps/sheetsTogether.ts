import { readFileSync } from 'node:fs';
import { xlsxToBinary } from '#converter/xlsx/index.ts';
import { Range } from '#pravik/cell/base/Range.ts';
import { promoteFromTo } from '#pravik/cell/fill/rangeFill.ts';
import { editDefinesNames, getDefinedNamesWB } from '#pravik/cell/names/definedNames.ts';
import { kwe_CDefName } from '#pravik/cell/names/kwe_CDefName.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { AutoFilter } from '#pravik/cell/tables/AutoFilter.ts';
import { Filters } from '#pravik/cell/tables/columnFilters.ts';
import { filterColumn, filtersOf, setFilter } from '#pravik/cell/tables/filterRows.ts';
import { addTable, isFreeForTable } from '#pravik/cell/tables/tableCommands.ts';
import { randomOf, Session } from '../coediting/coEditingSession.ts';
import { makeBinary, moveCells, SheetMember, shiftCells, withTextsOnce } from '../coediting/sheetEditingMember.ts';
import { rareEditCount, rareEdits } from '../coediting/sheetEdits.ts';
import { areNoticed } from './areNoticed.ts';
import { markKinds } from './cellMarks.ts';
import { stopClock } from './clock.ts';
import { type Counts, WrittenTexts } from './writtenTexts.ts';

// Several people work in one workbook at once. What somebody types and nobody deletes is there afterwards, once; formulas name
// the cells that they named; and once all have taken everything back, the workbook is as it was.

export { makeBinary, SheetMember };

type Engine = typeof import('./sheetsTogether.ts');

interface Step {
  readonly who: number;
  readonly do: string;
  readonly sheet?: number;
  readonly row: number;
  readonly col: number;
  readonly rows: number;
  readonly cols: number;
  readonly toRow: number;
  readonly toCol: number;
  readonly text: string;
}

const [lastRow, lastCol] = [1_048_575, 16_383];
const blockOf = ({ row, col, rows, cols }: Step): Range => new Range(col, row, col + cols - 1, row + rows - 1);
const rowsOf = ({ row, rows }: Step): Range => new Range(0, row, lastCol, row + rows - 1);
const colsOf = ({ col, cols }: Step): Range => new Range(col, 0, col + cols - 1, lastRow);
const cellsOf = (ws: Worksheet, { r1, c1, r2, c2 }: Range) => ws.getRange3(r1, c1, r2, c2);
const nameOf = ({ toRow, toCol }: Step): string => new Range(toCol, toRow, toCol, toRow).getName();

/** Types into a cell, unless it belongs to several that have one formula. Of merged cells, people see one. */
const type = (ws: Worksheet, { row, col }: Step, text: string): void => {
  const { r1, c1 } = ws.mergeManager.getByCell(row, col)?.bbox ?? new Range(col, row, col, row);
  if (!ws.checkContents([new Range(c1, r1, c1, r1)])) ws.getCell3(r1, c1).setValue(text);
};

/** What people do to a sheet, and how often. */
const edits: Readonly<Record<string, readonly [weight: number, edit: (ws: Worksheet, step: Step) => unknown]>> = {
  type: [12, (ws, step) => type(ws, step, step.text)],
  formula: [
    4,
    (ws, step) => {
      const { row, col, toRow, toCol, text } = step;
      if (row !== toRow || col !== toCol) type(ws, step, `=${nameOf(step)}&"=${text}"`);
    },
  ],
  array: [
    2,
    (ws, step) => {
      const block = blockOf(step);
      if (!isFreeForTable(ws, block) || block.contains(step.toCol, step.toRow)) return;
      ws._getCell(step.row, step.col, (cell) => cell.setFormula(`${nameOf(step)}&"=${step.text}"`, false, block));
    },
  ],
  clear: [2, (ws, step) => !ws.checkContents([blockOf(step)]) && cellsOf(ws, blockOf(step)).cleanText()],
  insertRows: [3, (ws, step) => shiftCells(ws, rowsOf(step), false, true)],
  removeRows: [2, (ws, step) => shiftCells(ws, rowsOf(step), false, false)],
  insertCols: [2, (ws, step) => shiftCells(ws, colsOf(step), true, true)],
  removeCols: [2, (ws, step) => shiftCells(ws, colsOf(step), true, false)],
  insertDown: [2, (ws, step) => shiftCells(ws, blockOf(step), false, true)],
  insertRight: [2, (ws, step) => shiftCells(ws, blockOf(step), true, true)],
  removeUp: [2, (ws, step) => shiftCells(ws, blockOf(step), false, false)],
  removeLeft: [2, (ws, step) => shiftCells(ws, blockOf(step), true, false)],
  move: [4, (ws, step) => moveCells(ws, blockOf(step), ws, step.toRow, step.toCol, false)],
  paste: [
    2,
    (ws, step) => {
      const { row, col, text, toRow, toCol } = step;
      const block = blockOf(step);
      if (ws.mergeManager.getAny(block) || ws.checkContents([block])) return;
      const draft = ws.beginDraft(block);
      // The first cell names another one, where that is beside the block.
      const isNaming = toRow % 2 > 0 && !block.contains(toCol, toRow);
      for (let at = 0; at < step.rows * step.cols; at++) {
        const own = `${text}p${at}`;
        const value = at === 0 && isNaming ? `=${nameOf(step)}&"=${own}"` : own;
        draft.getCell3(row + Math.floor(at / step.cols), col + (at % step.cols)).setValue(value);
      }
      ws.takeDraft(draft, block, true);
    },
  ],
  copy: [1, (ws, step) => moveCells(ws, blockOf(step), ws, step.toRow, step.toCol, true)],
  sort: [
    2,
    (ws, { col, rows }) => {
      const cells = ws.getRange3(0, 0, 5, 3);
      if (ws.hasSingleCells(cells.bbox)) ws._doSort(cells, rows % 2 ? 1 : 2, col % 4);
    },
  ],
  merge: [
    1,
    (ws, step) => {
      const block = blockOf(step);
      const hasArray = ws.getArrayFormulas().some(({ ref }) => ref.isIntersect(block));
      if (!hasArray && !ws.meetsTable(block)) cellsOf(ws, block).merge();
    },
  ],
  fill: [
    1,
    (ws, step) => {
      const from = blockOf(step);
      const to = new Range(from.c1, from.r2 + 1, from.c2, from.r2 + 2);
      if (!ws.mergeManager.getAny(to) && !ws.checkContents([to])) promoteFromTo(from, ws, to, ws);
    },
  ],
  bold: [1, (ws, step) => cellsOf(ws, blockOf(step)).setBold(true)],
  moveOver: [
    2,
    (ws, step) => {
      const { aWorksheets } = ws.workbook;
      moveCells(
        ws,
        blockOf(step),
        aWorksheets[(ws.getIndex() + 1) % aWorksheets.length]!,
        step.toRow,
        step.toCol,
        false,
      );
    },
  ],
  name: [
    1,
    (ws, step) => {
      const { workbook } = ws;
      const name = `Name${step.rows}`;
      const known = getDefinedNamesWB(workbook, 0).find((one) => one.Name === name);
      const [letters, digits] = nameOf(step).split(/(?<=\D)(?=\d)/);
      editDefinesNames(
        workbook,
        known ?? null,
        new kwe_CDefName(name, `'${ws.getName()}'!$${letters}$${digits}`, null),
      );
    },
  ],
  useName: [
    1,
    (ws, step) => {
      const name = `Name${step.rows}`;
      const isKnown = getDefinedNamesWB(ws.workbook, 0).some(({ Name }) => Name === name);
      if (isKnown) type(ws, step, `=${name}&"=${step.text}"`);
    },
  ],
  table: [
    1,
    (ws, { row, col, rows }) => {
      const area = new Range(col, row, col + 1, row + 1 + rows);
      if (isFreeForTable(ws, area)) addTable(ws, area, true, 'TableStyleMedium2');
    },
  ],
  filter: [
    1,
    (ws, { col, text, rows }) => {
      if (!filtersOf(ws).length) setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 2, 5) }));
      const [placed] = filtersOf(ws);
      const filter = Object.assign(new Filters(), { Values: new Set([text]) });
      if (placed) filterColumn(ws, placed, col % placed.header.getWidth(), rows % 2 ? filter : null);
    },
  ],
  removeSheet: [
    1,
    ({ workbook }, { row }) => row === 0 && workbook.aWorksheets.length > 2 && workbook.removeWorksheet(1),
  ],
  copySheet: [
    1,
    ({ workbook }, { row }) => row === 0 && workbook.aWorksheets.length < 5 && workbook.copyWorksheet(0, 1),
  ],
  addSheet: [1, ({ workbook }) => workbook.aWorksheets.length < 5 && workbook.createWorksheet(null)],
  renameSheet: [1, (ws, { text }) => ws.setName(`Sheet ${text}`)],
  other: [
    3,
    (ws, { text }) => {
      const random = randomOf(Number(text.slice(1)) + 1);
      const [name, edit] = Object.entries(rareEdits(random))[random(rareEditCount)]!;
      // These copy texts.
      if (!/fill|pivot/i.test(name)) edit(ws);
    },
  ],
  report: [
    1,
    (ws, { text, rows }) => {
      const { pivot, arrangePivot } = rareEdits(randomOf(Number(text.slice(1)) + 1));
      (rows % 2 ? pivot : arrangePivot)!(ws);
    },
  ],
  moveSheet: [1, ({ workbook }) => workbook.replaceWorksheet(0, workbook.aWorksheets.length - 1)],
  ...Object.fromEntries(
    Object.entries(markKinds).map(([name, { add }]) => [
      name,
      [2, (ws: Worksheet, { row, col, text }: Step) => add(ws, row, col, text)] as const,
    ]),
  ),
};
/** In the engine of who does that. */
export function doStep(member: SheetMember, step: Step): void {
  if (step.do === 'undo') member.history.Undo();
  else if (step.do === 'redo') member.history.Redo();
  else member.edit((ws) => edits[step.do]![1](ws, step), step.sheet);
}

const often = Object.entries(edits).flatMap(([name, [weight]]) => Array<string>(weight).fill(name));
const others = [
  ...Array<string>(6).fill('undo'),
  'redo',
  'redo',
  'return',
  'reload',
  ...Array<string>(7).fill('tell'),
  ...Array<string>(7).fill('take'),
];

let typed = 0;

/** What a cell says itself: formulas show what they name before that, and that may go on. */
const ownText = (value: string): string => /=?[^=]*$/.exec(value)![0];

/** What people do in one run. */
interface Work {
  readonly rows: number;
  readonly cols: number;
  readonly kinds: readonly string[];
}
const works = new WeakMap<object, Work>();
/** In every other run all is done in a few cells, and in some with a few kinds of edits: so people meet. */
function workOf(random: (count: number) => number): Work {
  const known = works.get(random);
  if (known) return known;
  const [rows, cols] = random(2) ? [7, 5] : [3, 2];
  const few = (): string[] => Array.from({ length: 5 }, () => often[random(often.length)]!);
  const work = { rows, cols, kinds: random(3) ? often : ['type', ...few()] };
  works.set(random, work);
  return work;
}

/** The fourth is offline until all is done, and the last one comes only then. */
const people = ['a', 'b', 'c', 'd', 'e'];

export function anyStep(random: (count: number) => number): Step {
  const { rows, cols, kinds: own } = workOf(random);
  const kinds = random(3) ? own : others;
  const most = random(4) ? 2 : 4;
  return {
    who: random(kinds === others || random(3) ? 3 : 4),
    do: kinds[random(kinds.length)]!,
    ...(random(5) === 0 && { sheet: 1 }),
    row: random(rows),
    col: random(cols),
    rows: 1 + random(most),
    cols: 1 + random(most),
    toRow: random(rows),
    toCol: random(cols),
    text: `t${typed++}`,
  };
}

/** What a workbook has of what people type: how often each text is there, and what each formula shows. */
interface Seen {
  readonly counts: ReadonlyMap<string, number>;
  readonly shown: ReadonlyMap<string, string>;
  readonly looks: ReadonlySet<string>;
  /** What formulas would show that name themselves, or what is gone: as headers of tables they become what they show. */
  readonly unseen: ReadonlySet<string>;
}
function look({ workbook }: SheetMember): Seen {
  const counts = new Map<string, number>();
  const shown = new Map<string, string>();
  const looks = new Set<string>();
  const unseen = new Set<string>();
  for (const ws of workbook.aWorksheets)
    ws._forEachCell((cell) => {
      const mark = /(?<=&")=\w+(?="$)/.exec(cell.getValueForEdit())?.[0];
      if (cell.isFormula() && !mark) return;
      // One formula may fill several cells.
      if (cell.formulaParsed?.getArrayFormulaRef() && !cell.formulaParsed.checkFirstCellArray(cell)) return;
      // Headers of tables are texts, whatever was written there.
      const text = mark ?? ownText(cell.getValue());
      if (text && !/^\s*Column/.test(text)) counts.set(text, (counts.get(text) ?? 0) + 1);
      // An error says nothing of what it names, and headers get names where nothing stood.
      const value = cell.getValue();
      if (!mark || !cell.isFormula()) return;
      if (value.endsWith(mark)) shown.set(mark, ownText(value.slice(0, -mark.length)).replace(/Column\d+/g, ''));
      else unseen.add(mark);
    });
  for (const ws of workbook.aWorksheets)
    for (const { find, isLook } of Object.values(markKinds)) {
      const marks = find(ws);
      for (const { text, range, ws: home = ws } of marks) {
        if (!text) continue;
        const [known, here] = [counts.get(text) ?? 0, marks.filter((one) => one.text === text).length];
        // Cells that somebody takes to another sheet have their rules there, too.
        counts.set(text, isLook ? Math.max(known, here) : known + 1);
        if (isLook) looks.add(text);
        if (!range) continue;
        const value = home
          .getCell3(range.r1, range.c1)
          .ofFirstCell((cell) => (cell.isFormula() ? null : cell.getValue()));
        if (value !== null) shown.set(text, value);
      }
    }
  return { counts, shown, looks, unseen };
}

/** Who opens the workbook again is the same person. */
const authorOf = ({ name }: SheetMember): string => name.replace(/'+$/, '');

/** What people have made of each text, as they saw it. */
class Ledger {
  private readonly written = new WrittenTexts();
  private readonly shown = new Map<string, Set<string>>();
  /** Texts of which the workbook had several from the beginning. */
  private readonly repeated = new Set<string>();
  private readonly unseen = new Set<string>();
  /** What tables and reports say that nobody has written: what a formula shows, a text with a number behind it, a former text. */
  private readonly found = new Set<string>();

  begin(member: SheetMember): void {
    this.note(member, () => undefined);
    for (const [text, count] of look(member).counts) if (count > 1) this.repeated.add(text);
  }

  note(member: SheetMember, action: () => void, name = ''): void {
    const before = look(member);
    action();
    const after = look(member);
    if (name === 'table' || name === 'report')
      for (const text of after.counts.keys()) if (!before.counts.has(text)) this.found.add(text);
    const works = ({ counts, looks }: Seen): Counts =>
      new Map([...counts].filter(([text]) => !looks.has(text) && !this.found.has(text)));
    this.written.note(works(before), works(after), member.name, authorOf(member), name === 'undo');
    for (const mark of after.unseen) this.unseen.add(mark);
    // The text of merged cells goes to the first one, and formulas that name another don't follow it.
    for (const [mark, text] of after.shown)
      if ((text || name === 'merge') && (before.shown.get(mark) !== text || !this.shown.has(mark)))
        this.shown.set(mark, (this.shown.get(mark) ?? new Set()).add(text));
  }

  /** Others' changes come. */
  take(member: SheetMember, action: () => void): void {
    const { length } = member.told;
    action();
    if (member.told.slice(length).every((one) => one.includes('nothing'))) return;
    const after = look(member);
    this.written.hear(after.counts, authorOf(member));
    // Where a move had to give way, formulas show what stands there again.
    for (const [mark, text] of after.shown) this.shown.get(mark)?.add(text);
  }

  /** Lines that are sorted, and copies, have formulas that name other cells. */
  check(
    members: readonly SheetMember[],
    isCopied: boolean,
    isSorted: boolean,
    hasHeaders: boolean,
  ): string | undefined {
    const { counts, shown } = look(members[0]!);
    const lost = this.written.lost((text) => counts.has(text) || (hasHeaders && this.unseen.has(text)));
    if (lost !== undefined) return `lost: ${lost}\n${members[0]!.text}`;
    if (isCopied) return undefined;
    for (const [text, count] of counts) if (count > 1 && !this.repeated.has(text)) return `twice: ${text}`;
    if (isSorted) return undefined;
    for (const [mark, text] of shown) {
      const known = [...(this.shown.get(mark) ?? [])];
      const isThere = (one: string): boolean => counts.has(one) && !this.repeated.has(one);
      if (known.length && !known.includes(text) && known.every(isThere))
        return `meaning: ${mark} shows ${text}, not ${known}`;
    }
    return undefined;
  }
}

/** No cell is of two tables, merged cells or array formulas, and these are whole. Nothing stands unseen under merged cells. */
function clashIn({ workbook }: SheetMember): string | undefined {
  const torn = workbook.aWorksheets.flatMap((ws) => {
    const arrays = ws.getArrayFormulas();
    const areas = [
      ...arrays.map(({ ref }) => ref),
      ...ws.TableParts.flatMap(({ Ref }) => Ref ?? []),
      ...ws.mergeManager.getAll().map(({ bbox }) => bbox),
    ];
    const clashing = areas.filter((one, at) => areas.slice(at + 1).some((other) => one.isIntersect(other)));
    const cut = arrays.filter(({ formula, ref }) => {
      let count = 0;
      cellsOf(ws, ref)._foreachNoEmpty((cell) => void (count += Number(cell.formulaParsed === formula)));
      return count < ref.getWidth() * ref.getHeight();
    });
    const hidden = ws.mergeManager.getAll().flatMap(({ bbox }) => {
      const places: Range[] = [];
      cellsOf(ws, bbox)._foreachNoEmpty((cell) => {
        const { nRow, nCol } = cell;
        if (cell.getValue() && !(nRow === bbox.r1 && nCol === bbox.c1)) places.push(new Range(nCol, nRow, nCol, nRow));
      });
      return places;
    });
    return [...clashing, ...hidden, ...cut.map(({ ref }) => ref)].map((range) => range.getName());
  });
  return torn.length ? `clash: ${torn}` : undefined;
}

/** The lines that one text has and another one hasn't. */
function difference(before: string, after: string): string {
  const [old, now] = [before, after].map((text) => text.split('\n')) as [string[], string[]];
  const only = (some: readonly string[], others: readonly string[]): string =>
    some.filter((line) => !others.includes(line)).join('\n');
  return `${only(now, old)}\nin place of\n${only(old, now)}`;
}

class WatchedSession extends Session {
  constructor(private readonly ledger: Ledger) {
    super();
  }
  override tell(member: SheetMember, end?: number): void {
    this.ledger.take(member, () => super.tell(member, end));
  }
}

/** Files that are given are what people begin with. */
const [, , , ...files] = process.argv;
const opened = files.map((name) =>
  withTextsOnce(
    xlsxToBinary(new Uint8Array(readFileSync(name)), { has: () => false, write: () => undefined }, () => undefined),
  ),
);
const start = (choice: number): Uint8Array =>
  opened[choice % opened.length] ??
  makeBinary({ A1: 'a1', B1: 'b1', A2: 'a2', B2: 'b2', C2: '=A1&"=c2"', A3: 'a3', C3: 'c3', A4: 'a4', B5: 'b5' }, [
    'First',
    'Second',
  ]);

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  stopClock();
  // The same seed gives the same texts, whatever was done before.
  typed = 0;
  const problems: unknown[] = [];
  console.error = (...problem) => void problems.push(...problem);
  const binary = start(steps[0]?.toRow ?? 0);
  const engines: Engine[] = [];
  for (const name of people) engines.push(await engineOf(name));
  const join = (at: number, name = people[at]!): SheetMember => new engines[at]!.SheetMember(name, binary);
  const members = [join(0), join(1), join(2), join(3)];
  const firstText = members[0]!.text;
  const first = members[0]!.binary;
  const ledger = new Ledger();
  const session = new WatchedSession(ledger);
  ledger.begin(members[0]!);
  for (const step of steps) {
    const member = members[step.who]!;
    if (step.do === 'tell' || step.do === 'take') session[step.do](member);
    else if (step.do === 'return') {
      // Who closes the workbook has sent all, and comes back as somebody new.
      session.settle([member]);
      members[step.who] = join(step.who, `${member.name}'`);
      session.tell(members[step.who]!);
    } else if (step.do === 'reload') {
      const takeUp = session.leave(member);
      members[step.who] = join(step.who, `${member.name}'`);
      takeUp(members[step.who]!);
    } else ledger.note(member, () => engines[step.who]!.doStep(member, step), step.do);
  }
  session.settle(members);
  const [a] = members as [SheetMember];
  const compare = (all: readonly SheetMember[]): string | undefined => {
    if (problems.length)
      return `problem: ${problems.map((one) => (one instanceof Error ? one.stack : one)).join('\n')}`;
    const other = all.find((one) => one.text !== a.text || one.binary !== a.binary);
    if (other) return `same, ${areNoticed(all)}: ${other.name} has ${difference(a.text, other.text)}`;
    return areNoticed(all) === 'noticed' ? 'fingerprint: they differ where workbooks are the same' : undefined;
  };
  const late = join(4);
  session.tell(late);
  const does = (...names: string[]): boolean => steps.some((step) => names.includes(step.do));
  const broken =
    compare([...members, late]) ??
    (files.length ? undefined : clashIn(a)) ??
    ledger.check(members, does('copy', 'fill', 'copySheet', 'report'), does('sort'), does('table'));
  if (broken) return broken;
  // Nobody can take back what he did before he went.
  if (does('return', 'reload')) return undefined;
  while (members.some(({ history }) => history.Can_Undo())) {
    for (const { history } of members) if (history.Can_Undo()) history.Undo();
    session.settle(members);
  }
  // Files may have one format several times, or one that no rule has any more.
  const isAsBefore = a.text === firstText && (files.length > 0 || does('rule') || a.binary === first);
  return compare(members) ?? (isAsBefore ? undefined : `start: ${difference(firstText, a.text)}`);
}
