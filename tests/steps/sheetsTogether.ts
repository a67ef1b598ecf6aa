import { Range } from '#pravik/cell/base/Range.ts';
import { promoteFromTo } from '#pravik/cell/fill/rangeFill.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { Session } from '../coEditingSession.ts';
import { makeBinary, moveCells, SheetMember, shiftCells } from '../sheetEditingMember.ts';
import { stopClock } from './clock.ts';

// Several people work in one workbook at once. What somebody types and nobody deletes is there afterwards, once; formulas name
// the cells that they named; and once all have taken everything back, the workbook is as it was.

export { makeBinary, SheetMember };

type Engine = typeof import('./sheetsTogether.ts');

interface Step {
  readonly who: number;
  readonly do: string;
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

/** What people do to a sheet, and how often. */
const edits: Readonly<Record<string, readonly [weight: number, edit: (ws: Worksheet, step: Step) => unknown]>> = {
  type: [12, (ws, step) => ws.getCell3(step.row, step.col).setValue(step.text)],
  formula: [4, (ws, step) => ws.getCell3(step.row, step.col).setValue(`=${nameOf(step)}&"=${step.text}"`)],
  clear: [2, (ws, step) => cellsOf(ws, blockOf(step)).cleanText()],
  insertRows: [3, (ws, step) => shiftCells(ws, rowsOf(step), false, true)],
  removeRows: [2, (ws, step) => shiftCells(ws, rowsOf(step), false, false)],
  insertCols: [2, (ws, step) => shiftCells(ws, colsOf(step), true, true)],
  removeCols: [1, (ws, step) => shiftCells(ws, colsOf(step), true, false)],
  insertDown: [2, (ws, step) => shiftCells(ws, blockOf(step), false, true)],
  insertRight: [2, (ws, step) => shiftCells(ws, blockOf(step), true, true)],
  removeUp: [1, (ws, step) => shiftCells(ws, blockOf(step), false, false)],
  removeLeft: [1, (ws, step) => shiftCells(ws, blockOf(step), true, false)],
  move: [3, (ws, step) => moveCells(ws, blockOf(step), ws, step.toRow, step.toCol, false)],
  copy: [1, (ws, step) => moveCells(ws, blockOf(step), ws, step.toRow, step.toCol, true)],
  sort: [2, (ws, { col, rows }) => ws._doSort(ws.getRange3(0, 0, 5, 3), rows % 2 ? 1 : 2, col % 4)],
  merge: [1, (ws, step) => cellsOf(ws, blockOf(step)).merge()],
  fill: [
    1,
    (ws, step) => {
      const from = blockOf(step);
      const to = new Range(from.c1, from.r1, from.c2, from.r2 + 2);
      if (!ws.mergeManager.getAny(to) && !ws.checkContents([to])) promoteFromTo(from, ws, to, ws);
    },
  ],
  bold: [1, (ws, step) => cellsOf(ws, blockOf(step)).setBold(true)],
};
/** In the engine of who does that. */
export function doStep(member: SheetMember, step: Step): void {
  if (step.do === 'undo') member.history.Undo();
  else if (step.do === 'redo') member.history.Redo();
  else member.edit((ws) => edits[step.do]![1](ws, step));
}

const often = Object.entries(edits).flatMap(([name, [weight]]) => Array<string>(weight).fill(name));
const others = [
  ...Array<string>(6).fill('undo'),
  'redo',
  'redo',
  ...Array<string>(7).fill('tell'),
  ...Array<string>(7).fill('take'),
];

let typed = 0;

/** The last one comes when all is done. */
const people = ['a', 'b', 'c', 'd'];

export function anyStep(random: (count: number) => number): Step {
  const kinds = random(3) ? often : others;
  return {
    who: random(3),
    do: kinds[random(kinds.length)]!,
    row: random(7),
    col: random(5),
    rows: 1 + random(2),
    cols: 1 + random(2),
    toRow: random(7),
    toCol: random(5),
    text: `t${typed++}`,
  };
}

/** What a workbook has of what people type: how often each text is there, and what each formula shows. */
interface Seen {
  readonly counts: ReadonlyMap<string, number>;
  readonly shown: ReadonlyMap<string, string>;
}
function look({ workbook }: SheetMember): Seen {
  const counts = new Map<string, number>();
  const shown = new Map<string, string>();
  for (const ws of workbook.aWorksheets)
    ws._forEachCell((cell) => {
      const mark = cell.isFormula() ? cell.getFormula().split('"')[1] : undefined;
      const text = mark ?? cell.getValue();
      if (text) counts.set(text, (counts.get(text) ?? 0) + 1);
      if (mark) shown.set(mark, cell.getValue().slice(0, -mark.length));
    });
  return { counts, shown };
}

/** What people have made of each text, as they saw it. */
class Ledger {
  private readonly typedBy = new Map<string, string>();
  private readonly removedBy = new Map<string, Set<string>>();
  /** What somebody has replaced: who removes a text removes that, too. */
  private readonly under = new Map<string, readonly string[]>();
  private readonly shown = new Map<string, Set<string>>();

  private removersOf(text: string): Set<string> {
    const names = this.removedBy.get(text) ?? new Set();
    this.removedBy.set(text, names);
    return names;
  }
  private withUnder(text: string): string[] {
    return [text, ...(this.under.get(text) ?? []).flatMap((one) => this.withUnder(one))];
  }

  note(member: SheetMember, action: () => void): void {
    const before = look(member);
    action();
    const after = look(member);
    const gone = [...before.counts.keys()].filter((text) => !after.counts.has(text));
    const come = [...after.counts.keys()].filter((text) => !before.counts.has(text));
    for (const text of after.counts.keys()) {
      if (this.typedBy.has(text)) continue;
      this.typedBy.set(text, member.name);
      this.under.set(text, gone);
    }
    const { name } = member;
    for (const text of gone) for (const one of this.withUnder(text)) this.removersOf(one).add(`${name} ${text}`);
    for (const text of come) for (const one of this.withUnder(text)) this.removersOf(one).delete(`${name} ${text}`);
    for (const [mark, text] of after.shown)
      if (before.shown.get(mark) !== text || !this.shown.has(mark))
        this.shown.set(mark, (this.shown.get(mark) ?? new Set()).add(text));
  }

  /** Lines that are sorted, and copies, have formulas that name other cells. */
  check(members: readonly SheetMember[], isCopied: boolean, isSorted: boolean): string | undefined {
    const { counts, shown } = look(members[0]!);
    const hears = new Set(
      members.flatMap(({ name, told }) => (told.some((one) => !one.includes('nothing')) ? name : [])),
    );
    for (const [text, name] of this.typedBy)
      if (!counts.has(text) && !this.removedBy.get(text)?.size && !(name === '' ? hears.size : hears.has(name)))
        return `lost: ${text}`;
    if (isCopied) return undefined;
    for (const [text, count] of counts) if (count > 1) return `twice: ${text}`;
    if (isSorted) return undefined;
    for (const [mark, text] of shown) {
      const known = [...(this.shown.get(mark) ?? [])];
      if (!known.includes(text) && known.every((one) => counts.has(one)))
        return `meaning: ${mark} shows ${text}, not ${known}`;
    }
    return undefined;
  }
}

const start = (): Uint8Array =>
  makeBinary({ A1: 'a1', B1: 'b1', A2: 'a2', B2: 'b2', C2: '=A1&"=c2"', A3: 'a3', C3: 'c3', A4: 'a4', B5: 'b5' }, [
    'First',
  ]);

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  stopClock();
  const problems: unknown[] = [];
  console.error = (...problem) => void problems.push(...problem);
  const binary = start();
  const engines: Engine[] = [];
  for (const name of people) engines.push(await engineOf(name));
  const join = (at: number): SheetMember => new engines[at]!.SheetMember(people[at]!, binary);
  const members = [join(0), join(1), join(2)];
  const [a] = members as [SheetMember];
  const first = a.binary;
  const firstText = a.text;
  const session = new Session();
  const ledger = new Ledger();
  ledger.note(Object.assign(Object.create(a), { name: '' }), () => undefined);
  for (const step of steps) {
    const member = members[step.who]!;
    if (step.do === 'tell' || step.do === 'take') session[step.do](member);
    else ledger.note(member, () => engines[step.who]!.doStep(member, step));
  }
  session.settle(members);
  const compare = (all: readonly SheetMember[]): string | undefined => {
    if (problems.length)
      return `problem: ${problems.map((one) => (one instanceof Error ? one.stack : one)).join('\n')}`;
    const other = all.find((one) => one.text !== a.text || one.binary !== a.binary);
    return other && `same: ${a.text}\n${other.name}: ${other.text}`;
  };
  const late = join(3);
  session.tell(late);
  const does = (...names: string[]): boolean => steps.some((step) => names.includes(step.do));
  const broken = compare([...members, late]) ?? ledger.check(members, does('copy', 'fill', 'merge'), does('sort'));
  if (broken) return broken;
  while (members.some(({ history }) => history.Can_Undo())) {
    for (const { history } of members) if (history.Can_Undo()) history.Undo();
    session.settle(members);
  }
  return compare(members) ?? (a.binary === first ? undefined : `start: ${a.text}\n${firstText}`);
}
