import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { refreshCharts } from '#pravik/cell/charts/refreshCharts.ts';
import { shareWorkbook } from '#pravik/cell/coediting/shareWorkbook.ts';
import { sheetHistory } from '#pravik/cell/history/SpreadsheetHistory.ts';
import type { SharedChanges } from '#pravik/common/api/Sharing.ts';
import type { CopiedValue } from '#pravik/common/clipboard/types.ts';
import type { EditorMessage } from '#pravik/common/history/coediting/sessionMessages.ts';
import { Session } from '../coEditingSession.ts';
import { stopClock } from './clock.ts';
import { anyStep as anySheetStep, openWorkbook, type Random, type Step as SheetStep, take } from './sheetSteps.ts';
import { difference, startBinary, stateOf } from './sheets.ts';

// Several people work in one workbook at once, each in an editor of his own, with all that its keys, buttons and menus do. In
// the end all have the same, and once all have taken everything back, the workbook is as it was.

type Engine = typeof import('./workbookTogether.ts');
type Shared = SharedChanges & { Apply_Changes(): void; Send_Changes(isLeaving?: boolean): void };

interface Step {
  readonly who: number;
  /** Null where the person tells others what he has done, or hears what they have. */
  readonly sheet: SheetStep | 'tell' | 'take';
}

const people = ['a', 'b', 'c'];

export function anyStep(random: Random): Step {
  const who = random(people.length);
  const exchange = random(5);
  return { who, sheet: exchange === 0 ? 'tell' : exchange === 1 ? 'take' : anySheetStep(random) };
}

export class Member {
  readonly sent: EditorMessage[] = [];
  private readonly clipboard = new Map<number, CopiedValue>();
  /** That of the own engine. */
  private readonly history = sheetHistory();
  hasCircle = false;

  private constructor(
    readonly name: string,
    private readonly api: kwe_spreadsheet_api,
    readonly shared: Shared,
  ) {}

  static async join(name: string): Promise<Member> {
    const api = await openWorkbook(startBinary);
    const sent: EditorMessage[] = [];
    const shared = shareWorkbook(api, api.workbook!, (message) => sent.push(message)) as Shared;
    const participants = people.map((member) => ({
      member,
      user: { id: member, name: member },
      rights: 'edit' as const,
    }));
    shared.receive({ type: 'session', member: name, participants, index: 0, hasChat: false, hasVersions: false });
    const member = new Member(name, api, shared);
    api.workbook!.handlers!.add('circularReference', () => {
      member.hasCircle = true;
    });
    return Object.assign(member, { sent });
  }

  do(step: SheetStep): void {
    take(this.api, step, this.clipboard);
  }
  get canUndo(): boolean {
    return this.history.Can_Undo();
  }
  undo(): void {
    if (this.canUndo) this.api.Undo();
  }
  get state(): string[] {
    refreshCharts(this.api.view.sheet!);
    return stateOf(this.api.workbook!);
  }
}

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  stopClock();
  const problems: unknown[] = [];
  console.error = (...problem) => void problems.push(...problem);
  const members: Member[] = [];
  for (const name of people) members.push(await (await engineOf(name)).Member.join(name));
  const before = members[0]!.state;
  const session = new Session();
  const compare = (): string | undefined => {
    if (problems.length)
      return `problem: ${problems.map((one) => (one instanceof Error ? one.stack : one)).join('\n')}`;
    const [first, ...others] = members.map(({ state }) => state);
    const other = others.map((one) => difference(first!, one)).find((one) => one);
    return other ? `same: ${other}` : undefined;
  };
  for (const { who, sheet } of steps) {
    const member = members[who]!;
    if (typeof sheet === 'string') session[sheet](member);
    else member.do(sheet);
  }
  session.settle(members);
  // Formulas that go round in circles show what they had.
  if (members.some(({ hasCircle }) => hasCircle)) return undefined;
  const broken = compare();
  if (broken) return broken;
  // A command may be several steps, but not many.
  for (let left = 5 * steps.length; members.some(({ canUndo }) => canUndo); left--) {
    if (left < 0) return `undo: ${members.find(({ canUndo }) => canUndo)!.name} can take back more and more`;
    for (const member of members) member.undo();
    session.settle(members);
  }
  const left = difference(before, members[0]!.state);
  return compare() ?? (left ? `start: ${left}` : undefined);
}
