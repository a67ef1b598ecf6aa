import { reviewtype_Remove } from '#pravik/common/base/codes/textFormatting.ts';
import { areAlike, holdersOf } from '#pravik/common/history/coediting/containers.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { ParaRun } from '#pravik/word/run/ParaRun.ts';
import { Member, openText, useFontPack } from '../coediting/coEditingMember.ts';
import { Session } from '../coediting/coEditingSession.ts';
import { areNoticed } from './areNoticed.ts';
import { passTime, stopClock } from './clock.ts';

// Several people write in one text at once. Each letter is there once in the world, so that it can be told what has become
// of it: the text begins with those of ASCII, and people type others.

export { Member, useFontPack };

type Engine = typeof import('./textsTogether.ts');

interface Step {
  readonly who: number;
  readonly do: string;
  /** Where it is done: a paragraph, a place in it, and how many letters are selected. Without that, where the cursor is. */
  readonly at?: readonly [paragraph: number, offset: number, length: number];
  /** In which of its ways it is done. */
  readonly way: number;
}

const people = ['a', 'b', 'c'];

/** Texts begin with other letters than those that commands put into them. */
const own = (text: string): string =>
  text.replace(/\w/g, (letter) => String.fromCodePoint(0x3b1 - 97 + letter.codePointAt(0)! + (letter < 'a' ? 64 : 0)));
const p = (text: string): string => `<w:p><w:r><w:t xml:space="preserve">${own(text)}</w:t></w:r></w:p>`;
const cell = (text: string): string => `<w:tc><w:tcPr/>${p(text)}</w:tc>`;
const table = (rows: readonly string[]): string =>
  `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>${rows.map((row) => `<w:tr>${row}</w:tr>`).join('')}</w:tbl>`;
const starts: readonly string[] = [
  p('abc def ghi jkl') + p('mno pqr stu') + p('vwx') + p('yzA BCD'),
  p('abc def ghi') + table([cell('jk') + cell('lm'), cell('no') + cell('pq')]) + p('rst uvw') + p('xyz'),
];

/** A row of letters of which nobody has typed one yet. */
class Letters {
  private next = 0x100;
  take(count: number): string {
    let text = '';
    while ([...text].length < count) {
      const letter = String.fromCodePoint(this.next++);
      if (letter === letter.toLowerCase() && letter.toUpperCase().toLowerCase() === letter) text += letter;
      if (this.next === 0x250) this.next = 0x1e00;
    }
    return text;
  }
}

type Command = (member: Member, way: number, letters: Letters) => unknown;

/** Drags what is selected to another place. */
function drop(document: Member['document'], way: number): void {
  const all = document.GetAllParagraphs({ All: true });
  const Paragraph = all[way % all.length]!;
  const ContentPos = Paragraph.placeAtDistance(way % 5);
  document.dropSelectedText({ Paragraph, ContentPos }, false);
}

function answer(document: Member['document'], way: number): void {
  const all = Object.values(document.Comments.GetAllComments());
  const comment = all[way % all.length];
  if (!comment) return;
  const answered = comment.Data.Copy();
  // Replies are told apart by their time.
  answered.m_aReplies.push(Object.assign(comment.Data.Copy(), { m_sTime: String(Date.now()) }));
  document.edit(0, () => document.EditComment(comment.Id, answered));
}

/** What people do, with how often. */
const commands: Readonly<Record<string, readonly [weight: number, Command]>> = {
  type: [30, ({ commands: { type } }, way, letters) => type(letters.take(1 + (way % 4)))],
  enter: [8, ({ commands: { enter } }) => enter()],
  remove: [12, ({ commands: { remove } }, way) => remove(way % 2 ? 1 : -1)],
  cut: [3, ({ commands: { cut } }) => cut()],
  undo: [12, ({ commands: { undo } }) => undo()],
  redo: [5, ({ commands: { redo } }) => redo()],
  bold: [4, ({ commands: { bold } }, way) => bold(way % 2 === 0)],
  size: [2, ({ commands: { look } }, way) => look({ FontSize: 8 + (way % 3) * 4 })],
  align: [2, ({ commands: { align } }, way) => align(way % 4)],
  list: [2, ({ commands: { list } }, way) => list(way % 2 ? 'bullet' : 'number')],
  table: [3, ({ commands: { table } }) => table()],
  typeInTable: [
    4,
    ({ document, commands: { type } }, way, letters) => {
      const table = document.GetAllTables().at(way % 2 ? -1 : 0);
      if (!table) return;
      document.RemoveSelection();
      table.GetAllParagraphs({ All: true })[way % 3]?.Document_SetThisElementCurrent(false);
      type(letters.take(1 + (way % 4)));
    },
  ],
  editTable: [
    8,
    ({ document }, way) =>
      [
        () => document.EditTable('AddTableRow', false),
        () => document.EditTable('AddTableRow', true),
        () => document.EditTable('AddTableColumn', false),
        () => document.EditTable('RemoveTableRow'),
        () => document.EditTable('RemoveTableColumn'),
        () => document.EditTable('MergeTableCells'),
        () => document.EditTable('SplitTableCells', 2, 1),
        () => document.EditTable('SplitTable'),
        () => document.EditTable('RemoveTable'),
        () => document.EditTable('DistributeTableCells', true),
      ][way % 10]!(),
  ],
  drag: [5, ({ document }, way) => drop(document, way)],
  section: [1, ({ commands: { section } }) => section()],
  note: [2, ({ commands: { note } }) => note()],
  comment: [2, ({ commands: { comment } }) => comment()],
  answer: [1, ({ document }, way) => answer(document, way)],
  link: [2, ({ commands: { link } }) => link()],
  control: [2, ({ document }, way) => document.addControl(way % 2 ? 'richText' : 'text')],
  freeControl: [1, ({ document }, way) => document.removeControl(document.GetAllContentControls()[way] ?? null)],
  equation: [1, ({ document }) => document.edit(0, () => void document.AddParaMath(0))],
  field: [
    1,
    ({ document }) =>
      document.AddDateTime({
        get_Lang: () => null,
        get_Update: () => true,
        get_Format: () => 'yyyy',
        get_String: () => '2000',
      }),
  ],
  track: [1, ({ document }, way) => document.SetLocalTrackRevisions(way % 3 > 0)],
  settle: [
    1,
    ({ document }, way) => (way % 2 ? document.AcceptAllRevisionChanges() : document.RejectAllRevisionChanges()),
  ],
};

export function anyStep(random: (count: number) => number, names: readonly string[] = Object.keys(commands)): Step {
  const who = random(people.length);
  const way = random(12);
  if (random(40) === 0) return { who, do: 'start', way };
  if (random(4) === 0) return { who, do: ['tell', 'tell', 'take', 'take', 'leave', 'wait'][random(6)]!, way };
  const all = Object.entries(commands).filter(([name]) => names.includes(name));
  let left = random(all.reduce((sum, [, [weight]]) => sum + weight, 0));
  const name = all.find(([, [weight]]) => (left -= weight) < 0)![0];
  const isHere = ['undo', 'redo'].includes(name) || random(3) === 0;
  return { who, do: name, ...(!isHere && { at: [random(8), random(14), random(2) * random(9)] as const }), way };
}

/** The ends of paragraphs, and of those in tables. */
const marks = ['/', '|'];
const isLetter = (sign: string): boolean => !marks.includes(sign);

/** All letters of a text in their order, with the ends of its paragraphs. */
const lettersOf = ({ document }: Member, areStruck = false): string[] =>
  document
    .getParagraphsOfAllTexts({ All: true })
    .flatMap((paragraph) => [...textOf(paragraph, areStruck), marks[isInTable(paragraph) ? 1 : 0]!]);
const isInTable = (paragraph: Paragraph): boolean => [...holdersOf(paragraph)].some((holder) => 'CellsInfo' in holder);
function textOf(paragraph: Paragraph, isStruck: boolean): string {
  let text = '';
  paragraph.CheckRunContent((run) => {
    if ((run.GetReviewType() === reviewtype_Remove) === isStruck) text += run.GetText();
    return false;
  });
  return text.replace(/[^\u0100-\uffff]/g, '');
}

/** With what the line of each letter ends. */
function endsOf(all: readonly string[]): Map<string, string> {
  const ends = new Map<string, string>();
  let end = '';
  for (const sign of all.toReversed())
    if (isLetter(sign)) ends.set(sign, end);
    else end = sign;
  return ends;
}

/** What has become of each letter. */
class Fates {
  /** Who has taken it away, and not brought it back. */
  private readonly removedBy = new Map<string, Set<string>>();
  /** Those of which nothing is certain. */
  private readonly free = new Set<string>();
  private readonly moved = new Set<string>();
  /** Whether somebody has put it elsewhere: the cursor of who had been there stays. */
  isMoved(letter: string): boolean {
    return this.moved.has(letter);
  }
  /** What is dragged may come to stand where it was. */
  drag({ document }: Member): void {
    for (const letter of document.GetSelectedText(false) ?? '') this.moved.add(letter);
  }
  /** What comes back may stand on either side of what others have written at its place meanwhile. */
  private readonly everRemoved = new Map<string, Set<string>>();
  /** Whether each letter is in a table or not, unless somebody has brought it from there or into one. */
  private readonly ends = new Map<string, string | null>();
  /** Those that went with the table around them: where another works in that, it comes back as it was. */
  private readonly goneWithTable = new Set<string>();
  /** The letters between which each one was put. */
  private readonly neighbours = new Map<string, readonly [string | undefined, string | undefined]>();

  constructor(start: readonly string[]) {
    this.note('', [], start.filter(isLetter));
  }

  /** Somebody has done something, and has seen this before and after it. */
  note(name: string, before: readonly string[], after: readonly string[], isBack = false): void {
    const [old, now] = [new Set([...before, ...marks]), new Set(after)];
    const formerEnds = endsOf(before);
    const cellsIn = (all: readonly string[]): number => all.filter((sign) => sign === '|').length;
    const areCellsGone = cellsIn(after) < cellsIn(before);
    for (const letter of before) {
      if (now.has(letter)) continue;
      if (areCellsGone && formerEnds.get(letter) === '|') this.goneWithTable.add(letter);
      this.removedBy.get(letter)?.add(name);
      const names = this.everRemoved.get(letter) ?? new Set();
      this.everRemoved.set(letter, names.add(name));
      // Who takes back his removal can't know that another has removed the same.
      if (names.size > 1) this.free.add(letter);
    }
    for (const [at, letter] of after.entries()) {
      if (old.has(letter)) continue;
      const known = this.removedBy.get(letter);
      // Others' suggestions may come back to nothing.
      if (known?.size && !known.has(name)) this.free.add(letter);
      known?.delete(name);
      if (known) continue;
      this.removedBy.set(letter, new Set());
      this.neighbours.set(letter, [after[at - 1], after[at + 1]]);
    }
    for (const [letter, end] of endsOf(after))
      if (!this.ends.has(letter)) this.ends.set(letter, end);
      else if (formerEnds.has(letter) && formerEnds.get(letter) !== end) this.ends.set(letter, null);
    const [stay, same] = [before, after].map((all) =>
      all.filter((letter) => isLetter(letter) && now.has(letter) && old.has(letter)),
    ) as [string[], string[]];
    const start = stay.findIndex((letter, at) => letter !== same[at]);
    // Who takes a step back moves nothing but what somebody had moved.
    if (start < 0 || isBack) return;
    const end = stay.findLastIndex((letter, at) => letter !== same.at(at - stay.length));
    for (const letter of [...stay.slice(start, end + 1), ...same.slice(start, end + 1)]) this.moved.add(letter);
  }

  /** Somebody has heard of what others do, and that they were faster, or have taken away the line in which he writes. */
  excuse(name: string, before: readonly string[], after: readonly string[]): void {
    const [old, now] = [new Set(before), new Set(after)];
    for (const letter of before) if (!now.has(letter)) this.free.add(letter);
    for (const letter of after) if (!old.has(letter)) this.removedBy.get(letter)?.delete(name);
  }

  /** What is wrong with the letters that are there at last. */
  judge(all: readonly string[], struck: readonly string[]): string | undefined {
    const letters = all.filter(isLetter);
    const places = new Map(letters.map((letter, at) => [letter, at]));
    const shown = (what: string, letter: string): string => `${what}: ${letter} in ${all.join('')}`;
    const double = letters.find((letter, at) => places.get(letter) !== at);
    if (double) return shown('twice', double);
    for (const [letter, names] of this.removedBy) {
      if (this.free.has(letter)) continue;
      if (!names.size && !places.has(letter) && !struck.includes(letter)) return shown('lost', letter);
      const mayBeBack = this.moved.has(letter) || this.goneWithTable.has(letter);
      if (names.size && places.has(letter) && !mayBeBack) return shown('back', letter);
    }
    for (const [letter, end] of endsOf(all)) {
      const known = this.ends.get(letter);
      if (known && end !== known && !this.moved.has(letter)) return shown('cell', letter);
    }
    const isLoose = (one: string): boolean => this.moved.has(one) || this.everRemoved.has(one);
    for (const [letter, [before, after]] of this.neighbours) {
      const [place, first, last] = [letter, before, after].map((one) =>
        one === undefined || !isLetter(one) || isLoose(one) ? undefined : places.get(one),
      );
      if (place !== undefined && (first! > place || last! < place)) return shown('order', letter);
    }
    return undefined;
  }
}

/** The letters beside the cursor, of some. */
function besideCursor({ document }: Member, among: readonly string[]): (string | undefined)[] | null {
  if (document.IsSelectionUse()) return null;
  return [
    [...document.getTextBeforeCursor(50)].findLast((sign) => isLetter(sign) && among.includes(sign)),
    [...document.getTextAfterCursor(50)].find((sign) => isLetter(sign) && among.includes(sign)),
  ];
}

const isAtLink = ({ document }: Member): boolean =>
  !document.IsSelectionUse() &&
  (document.getTextBeforeCursor(13) + document.getTextAfterCursor(13)).includes('https://a.org');

/** The last letter above the line of the cursor, and the first one below it. */
function aroundLine({ document }: Member): (string | undefined)[] {
  const all = document.getParagraphsOfAllTexts({ All: true });
  const at = all.indexOf(document.GetCurrentParagraph(true)!);
  const [above, below] = [all.slice(0, at), all.slice(at + 1)].map((lines) =>
    lines.map((line) => textOf(line, false)).join(''),
  ) as [string, string];
  return [above.at(-1), below[0]];
}

/** Looks at everybody who hears of what others do. */
class WatchedSession extends Session {
  broken: string | undefined;
  constructor(private readonly fates: Fates) {
    super();
  }
  override tell(member: Member): void {
    const letters = lettersOf(member);
    const [place, told] = [besideCursor(member, letters), member.told.length];
    const wasAtLink = isAtLink(member);
    super.tell(member);
    const [now, left] = [besideCursor(member, letters), lettersOf(member)];
    if (member.told.slice(told).some((event) => ['kwe_onOverruled', 'kwe_onTextRemoved'].includes(event))) {
      this.fates.excuse(member.name, letters, left);
      return;
    }
    // Where somebody has parted the line just there, it is at the end of the one part, at the start of the other, or between.
    const isAtEdge = now !== null && !now.some(Boolean);
    if (now && (place?.every(Boolean) || isAtEdge))
      for (const [side, letter] of aroundLine(member).entries()) now[side] ??= letter;
    // Beside an equation, only the line is known.
    if (isAtEdge) now.push(...textOf(member.document.GetCurrentParagraph(true)!, false));
    const stay = place?.filter((letter) => letter && left.includes(letter) && !this.fates.isMoved(letter));
    if (stay?.length && member.told.slice(told).includes('kwe_onPlaceRemoved'))
      this.broken ??= `place: what is typed there is kept back though ${stay} is there`;
    // Others may write before a link: the cursor goes along with it.
    const isWithLink = wasAtLink && isAtLink(member);
    if (now && stay?.length && !isWithLink && !stay.some((letter) => now.includes(letter)))
      this.broken ??= `cursor: it was between ${place} and is between ${now}`;
  }
}

/** A row that has more or fewer columns than its table. */
function findRagged({ document }: Member): string | undefined {
  for (const table of document.GetAllTables({ All: true }))
    for (const row of table.Content) {
      const columns = row.Content.reduce((sum, cell) => sum + cell.GetGridSpan(), row.columnsBefore + row.columnsAfter);
      const wanted = table.TableGrid.length;
      if (columns !== wanted) return `row ${row.Index} of a table has ${columns} columns in place of ${wanted}`;
    }
  return undefined;
}

/** Nobody sees empty runs, nor where a run ends and the next one looks the same: these become one. */
function joinAlike({ document }: Member): void {
  for (const { Content: items } of document.getParagraphsOfAllTexts({ All: true }))
    for (let at = items.length - 2; at >= 0; at--) {
      const [run, next] = [items[at]!, items[at + 1]!];
      if (!run.IsRun() || !next.IsRun()) continue;
      const [{ Content: letters }, { Content: more }] = [run as ParaRun, next as ParaRun];
      if (!letters.length) items.splice(at, 1);
      else if (!(next as ParaRun).IsParaEndRun() && areAlike(run, next)) {
        letters.push(...more);
        items.splice(at + 1, 1);
      }
    }
}

/** The letters where the last difference of two files is. */
function difference(...files: [string, string]): string {
  const [one, other] = files.map((file) => file.split(',').map(Number)) as [number[], number[]];
  const end = one.findLastIndex((byte, at) => byte !== other.at(at - one.length)) - one.length;
  const shown = [one, other].map((bytes) =>
    String.fromCodePoint(...bytes.slice(end - 150, end + 20).filter((byte) => byte > 31)),
  );
  return shown.join(' in place of ');
}

const opened = new Map<string, Uint8Array>();
const ready = new Set<string>();

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  stopClock();
  const body = starts[(steps.find((step) => step.do === 'start')?.way ?? 0) % starts.length]!;
  if (!opened.has(body)) opened.set(body, openText(body));
  const join = async (name: string): Promise<Member> => {
    const engine = await engineOf(name);
    if (!ready.has(name)) await engine.useFontPack();
    ready.add(name);
    return new engine.Member(name, body, opened.get(body)!);
  };
  const members: Member[] = [];
  for (const name of people) members.push(await join(name));
  const [first] = members as [Member];
  const start = { letters: lettersOf(first), binary: first.binary };
  const letters = new Letters();
  const fates = new Fates(start.letters);
  const session = new WatchedSession(fates);

  for (const { who, do: name, at, way } of steps) {
    const member = members[who]!;
    passTime(100);
    if (name === 'start') continue;
    if (name === 'wait') passTime(20_000);
    else if (name === 'leave') member.shared.Send_Changes(true);
    else if (name === 'tell' || name === 'take') {
      session[name](member);
      if (session.broken) return session.broken;
    } else {
      if (at) member.select(...at);
      if (name === 'drag') fates.drag(member);
      const before = lettersOf(member);
      commands[name]![1](member, way, letters);
      fates.note(member.name, before, lettersOf(member), name === 'undo' || name === 'redo');
    }
  }
  stopClock();
  const judge = (when: string): string | undefined => {
    session.settle(members);
    for (const other of members) {
      if (other.text !== first.text)
        return `text ${when}, ${areNoticed(members)}: ${first.text}\n${other.name}: ${other.text}`;
      if (other.binary !== first.binary)
        return `file ${when}, ${areNoticed(members)}: ${other.name} saves ${difference(other.binary, first.binary)}`;
    }
    if (areNoticed(members) === 'noticed') return `fingerprint ${when}: they differ where texts are the same`;
    const ragged = findRagged(first);
    return ragged && `${ragged} ${when}`;
  };
  const broken = session.broken ?? judge('at the end') ?? fates.judge(lettersOf(first), lettersOf(first, true));
  if (broken) return broken;
  for (let count = 0; members.some(({ shared }) => shared.Can_Undo()) && count < 3 * steps.length; count++) {
    members[count % members.length]!.commands.undo();
    if (count % 2) session.settle(members);
  }
  const left = judge('undone');
  if (left) return left;
  const text = lettersOf(first).join('');
  if (text !== start.letters.join('')) return `undone text: ${first.text}`;
  // A comment that somebody has answered stays, though both take that back.
  const isAnswered =
    steps.some((step) => step.do === 'answer') && Object.keys(first.document.Comments.GetAllComments()).length > 0;
  joinAlike(first);
  if (first.binary !== start.binary && !isAnswered)
    return `undone file: ${difference(first.binary, start.binary)} with ${first.text}`;
  return undefined;
}
