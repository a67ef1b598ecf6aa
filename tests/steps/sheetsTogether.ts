import { Range } from '#pravik/cell/base/Range.ts';
import { promoteFromTo } from '#pravik/cell/fill/rangeFill.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { Session } from '../coEditingSession.ts';
import { makeBinary, moveCells, SheetMember, shiftCells } from '../sheetEditingMember.ts';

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
const often = Object.entries(edits).flatMap(([name, [weight]]) => Array<string>(weight).fill(name));
const others = [...Array<string>(6).fill('undo'), 'redo', 'redo', ...Array<string>(7).fill('tell'), ...Array<string>(7).fill('take')];

let typed = 0;

export function anyStep(random: (count: number) => number): Step {
  const kinds = random(3) ? often : others;
  return {
    who: random(2),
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

/** How often each text is there that somebody has typed. */
function textsIn({ workbook }: SheetMember): Map<string, number> {
  const counts = new Map<string, number>();
  for (const ws of workbook.aWorksheets)
    ws._forEachCell((cell) => {
      const text = cell.isFormula() ? cell.getFormula().split('"')[1] : cell.getValue();
      if (text) counts.set(text, (counts.get(text) ?? 0) + 1);
    });
  return counts;
}

/** Which texts somebody has removed and which he has doubled, as he saw it. */
class Ledger {
  private readonly removed = new Map<string, Set<string>>();
  private readonly doubled = new Set<string>();
  private readonly known = new Set<string>();

  note(member: SheetMember, action: () => void): void {
    const before = textsIn(member);
    action();
    const after = textsIn(member);
    for (const text of before.keys()) {
      if (after.has(text)) continue;
      const by = this.removed.get(text) ?? new Set();
      this.removed.set(text, by.add(member.name));
    }
    for (const [text, count] of after) {
      this.known.add(text);
      if (!before.has(text)) this.removed.get(text)?.delete(member.name);
      if (count > 1) this.doubled.add(text);
    }
  }

  check(member: SheetMember): string | undefined {
    const now = textsIn(member);
    for (const text of this.known)
      if (!now.has(text) && !this.removed.get(text)?.size) return `lost: ${text}\n${member.text}`;
    for (const [text, count] of now) if (count > 1 && !this.doubled.has(text)) return `twice: ${text}\n${member.text}`;
    return undefined;
  }
}

const start = (): Uint8Array =>
  makeBinary({ A1: 'a1', B1: 'b1', A2: 'a2', B2: 'b2', C2: '=A1&"=c2"', A3: 'a3', C3: 'c3', A4: 'a4', B5: 'b5' }, ['First']);

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  const binary = start();
  const members: SheetMember[] = [];
  for (const name of ['a', 'b']) members.push(new (await engineOf(name)).SheetMember(name, binary));
  const [a, b] = members as [SheetMember, SheetMember];
  const first = a.binary;
  const firstText = a.text;
  const session = new Session();
  const ledger = new Ledger();
  ledger.note(a, () => undefined);
  for (const step of steps) {
    const member = members[step.who]!;
    if (step.do === 'tell' || step.do === 'take') session[step.do](member);
    else
      ledger.note(member, () => {
        if (step.do === 'undo') member.history.Undo();
        else if (step.do === 'redo') member.history.Redo();
        else member.edit((ws) => edits[step.do]![1](ws, step));
      });
  }
  session.settle(members);
  const isSame = (): string | undefined =>
    a.text === b.text && a.binary === b.binary ? undefined : `same: ${a.text}\n${b.text}`;
  const isTold = members.some(({ told }) => told.length);
  const broken = isSame() ?? (isTold ? undefined : ledger.check(a));
  if (broken) return broken;
  while (members.some(({ history }) => history.Can_Undo())) {
    for (const { history } of members) if (history.Can_Undo()) history.Undo();
    session.settle(members);
  }
  return isSame() ?? (a.binary === first ? undefined : `start: ${a.text}\n${firstText}`);
}
