import type { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { fingerprintOfWorkbook } from '#pravik/cell/binary/workbookFingerprint.ts';
import { refreshCharts } from '#pravik/cell/charts/refreshCharts.ts';
import { shareWorkbook } from '#pravik/cell/coediting/shareWorkbook.ts';
import { sheetHistory } from '#pravik/cell/history/SpreadsheetHistory.ts';
import type { SharedChanges } from '#pravik/common/api/Sharing.ts';
import { finish } from '#pravik/common/base/steps.ts';
import type { EditorMessage } from '#pravik/common/history/coediting/sessionMessages.ts';
import type { CopiedValue } from '#pravik/exchange/clipboard/types.ts';
import { Session } from '../coediting/coEditingSession.ts';
import { areNoticed } from './areNoticed.ts';
import { stopClock } from './clock.ts';
import { anyStep as anySheetStep, openWorkbook, type Random, type Step as SheetStep, take } from './sheetSteps.ts';
import { difference, staleIn, startBinary, stateOf } from './sheets.ts';
import { type Counts, WrittenTexts } from './writtenTexts.ts';

// Several people work in one workbook at once, each in an editor of his own, with all that its keys, buttons and menus do. In
// the end all have the same, with what people have written and nobody has removed; and once all have taken everything back, the
// workbook is as it was.

type Engine = typeof import('./workbookTogether.ts');
type Shared = SharedChanges & { Apply_Changes(): void; Send_Changes(isLeaving?: boolean): void };

interface Step {
  readonly who: number;
  /** Null where the person tells others what he has done, or hears what they have. */
  readonly sheet: SheetStep | 'tell' | 'take';
}

const people = ['a', 'b', 'c'];

let written = 0;

export function anyStep(random: Random): Step {
  const who = random(people.length);
  const exchange = random(5);
  if (exchange < 2) return { who, sheet: exchange === 0 ? 'tell' : 'take' };
  const sheet = anySheetStep(random);
  // Most words are known again wherever they go.
  const isWord = sheet.do === 'type' && !sheet.text.startsWith('=') && random(4) > 0;
  return { who, sheet: isWord ? { ...sheet, text: `w${written++}` } : sheet };
}

export class Member {
  readonly sent: EditorMessage[] = [];
  private readonly clipboard = new Map<number, CopiedValue>();
  /** That of the own engine. */
  private readonly history = sheetHistory();
  hasCircle = false;
  /** How often the person has heard that something had to give way. */
  losses = 0;

  constructor(
    readonly name: string,
    readonly api: kwe_spreadsheet_api,
    readonly shared: Shared,
  ) {}

  static async join<One extends Member>(
    this: new (
      ...parts: ConstructorParameters<typeof Member>
    ) => One,
    name: string,
  ): Promise<One> {
    const api = await openWorkbook(startBinary);
    const sent: EditorMessage[] = [];
    const shared = shareWorkbook(api, api.workbook!, (message) => sent.push(message)) as Shared;
    const participants = people.map((member) => ({
      member,
      user: { id: member, name: member },
      rights: 'edit' as const,
    }));
    shared.receive({ type: 'session', member: name, participants, index: 0, hasChat: false, hasVersions: false });
    const member = new this(name, api, shared);
    api.workbook!.handlers!.add('circularReference', () => {
      member.hasCircle = true;
    });
    for (const event of ['kwe_onOverruled', 'kwe_onRemoved', 'kwe_onTextRemoved'])
      api.kwe_registerCallback(event, () => void member.losses++);
    return Object.assign(member, { sent });
  }

  do(step: SheetStep): void {
    take(this.api, step, this.clipboard);
  }
  get words(): Counts {
    const counts = new Map<string, number>();
    for (const ws of this.api.workbook!.aWorksheets)
      ws._forEachCell((cell) => {
        // Protected sheets may hide what was typed, and still show what comes of it.
        const text = cell.getValueForEdit() || cell.getValue();
        for (const word of text.match(/w\d+/g) ?? []) counts.set(word, (counts.get(word) ?? 0) + 1);
      });
    return counts;
  }
  get canUndo(): boolean {
    return this.history.Can_Undo();
  }
  undo(): void {
    if (this.canUndo) this.api.Undo();
    this.api.settleCells();
  }
  get stale(): string | null {
    return staleIn(this.api.workbook!);
  }
  get fingerprint(): string {
    return finish(fingerprintOfWorkbook(this.api.workbook!));
  }
  get state(): string[] {
    refreshCharts(this.api.view.sheet!);
    return stateOf(this.api.workbook!);
  }
}

class WatchedSession extends Session {
  constructor(private readonly texts: WrittenTexts) {
    super();
  }
  override tell(member: Member, end?: number): void {
    const { losses } = member;
    super.tell(member, end);
    if (member.losses > losses) this.texts.hear(member.words, member.name);
  }
}

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  stopClock();
  written = 0;
  const problems: unknown[] = [];
  console.error = (...problem) => void problems.push(...problem);
  const members: Member[] = [];
  for (const name of people) members.push(await (await engineOf(name)).Member.join(name));
  const before = members[0]!.state;
  const texts = new WrittenTexts();
  const session = new WatchedSession(texts);
  const compare = (): string | undefined => compareAll(members, problems);
  for (const { who, sheet } of steps) {
    const member = members[who]!;
    if (typeof sheet === 'string') session[sheet](member);
    else {
      const words = member.words;
      member.do(sheet);
      texts.note(words, member.words, member.name, member.name, sheet.do === 'undo');
    }
  }
  // Long work of the last steps may still wait for its sign: nobody else has it before its end.
  for (const { api } of members) api.settleCells();
  session.settle(members);
  // Formulas that go round in circles show what they had.
  if (members.some(({ hasCircle }) => hasCircle)) return undefined;
  const broken = compare();
  if (broken) return broken;
  const { words } = members[0]!;
  const lost = texts.lost((word) => words.has(word));
  if (lost !== undefined) return `lost: ${lost}`;
  const stale = members[0]!.stale;
  if (stale && !members[0]!.hasCircle) return `stale: ${stale}`;
  return takeAllBack(session, members, steps.length) ?? compare() ?? differenceToStart(before, members[0]!);
}

/** All have the same, and nothing went wrong on the way. */
export function compareAll(members: readonly Member[], problems: readonly unknown[]): string | undefined {
  if (problems.length) return `problem: ${problems.map((one) => (one instanceof Error ? one.stack : one)).join('\n')}`;
  const [first, ...others] = members.map(({ state }) => state);
  const other = others.map((one) => difference(first!, one)).find((one) => one);
  return other ? `same, ${areNoticed(members)}: ${other}` : undefined;
}

export function takeAllBack(session: Session, members: readonly Member[], steps: number): string | undefined {
  // A command may be several steps, but not many.
  for (let left = 5 * steps; members.some(({ canUndo }) => canUndo); left--) {
    if (left < 0) return `undo: ${members.find(({ canUndo }) => canUndo)!.name} can take back more and more`;
    for (const member of members) member.undo();
    session.settle(members);
  }
  return undefined;
}
/** A sheet that comes back may have another number in the file, where a new one has got its own meanwhile. */
const withoutNumbers = (state: readonly string[]): string[] =>
  state.map((one) => (one.startsWith('workbook.xml') ? one.replace(/ sheetId="\d+"/g, '') : one));
export function differenceToStart(before: readonly string[], { state }: Member): string | undefined {
  const left = difference(withoutNumbers(before), withoutNumbers(state));
  return left ? `start: ${left}` : undefined;
}
