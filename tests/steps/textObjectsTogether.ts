/*
 * Plays a list of steps with three writers, each an editor with its own copy of one file, while a
 * session carries their changes between them. Each step is noted in fates and changes, which later
 * judge what must still be there. At the end all must hold the same bytes, a latecomer must reach
 * them too, a full layout must change no line, and undoing must lead back to the start. The answer
 * is undefined if all this holds, or else a text that names the first thing that went wrong.
 */
import { readFileSync } from 'node:fs';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { History } from '#pravik/common/base/globals.ts';
import { finish } from '#pravik/common/base/steps.ts';
import { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import type { CHistory } from '#pravik/common/history/CHistory.ts';
import { CCollaborativeEditing } from '#pravik/common/history/coediting/CollaborativeEditing.ts';
import type { EditorMessage } from '#pravik/common/history/coediting/sessionMessages.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import { fingerprintOfText } from '#pravik/word/binary/documentFingerprint.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { Session } from '../coediting/coEditingSession.ts';
import { section } from '../openedDocument.ts';
import { areNoticed } from './areNoticed.ts';
import { passTime, stopClock } from './clock.ts';
import { Changes, Fates } from './fates.ts';
import { binaryOf, startEditor } from './textEditor.ts';
import { type Act, anyStep as anyTextStep, clipboard, steps as commands, type Step as TextStep } from './textSteps.ts';
import { bodies, differenceOf, differenceOfBytes, finishLayout, linesOf, styles } from './texts.ts';

// Several people work on one text with all that an editor offers: pictures, tables, headers, notes, comments, fields, what they
// copy. Whatever somebody has put there and nobody has taken away is there at last, once, with everybody.

type Engine = typeof import('./textObjectsTogether.ts');
interface Step {
  readonly who: number;
  readonly do: string;
  readonly at: readonly [number, number, number];
}

/**
 * A step names its person by the place in this list, and members in run keeps the same order.
 */
const people = ['a', 'b', 'c'];
/**
 * Each of these events raises a writer's warnings, and a raised count is what later excuses a
 * loss.
 */
const events = ['kwe_onOverruled', 'kwe_onTextRemoved', 'kwe_onRemoved'];

/**
 * An empty list gives undefined, since a remainder by zero is NaN. So choosing a drawing or a
 * comment does nothing where there is none.
 */
const pick = <T>(list: readonly T[], choice: number): T | undefined => list[choice % list.length];
const change = (api: kwe_docs_api, properties: Partial<kwe_CImgProperty>): void =>
  api.ImgApply(Object.assign(new kwe_CImgProperty(), properties));

/** What people do with the things in a text, besides what they do with its words. */
const objectActs: Readonly<Record<string, Act>> = {
  choose: ({ logicDocument: document }, a) => pick(document!.GetAllDrawingObjects(), a)?.SelectAsDrawing(),
  // The width lies between 5 and 44 and the height between 5 and 34: with a = 45 and b = 61 it is
  // 10 by 6.
  resize: (api, a, b) => change(api, { Width: 5 + (a % 40), Height: 5 + (b % 30) }),
  remove: ({ logicDocument: document }) => document!.removeAtCursor(1, false),
  chart: (api, a) => api.kwe_insertChart(a % 3),
  group: (api) => {
    const { logicDocument: document } = api;
    // Inline drawings are left out, so the group is made from the floating ones alone.
    document!.SelectDrawings(document!.GetAllDrawingObjects().filter((one) => !one.Is_Inline()));
    api.kwe_groupDrawings();
  },
  ungroup: (api) => api.kwe_ungroupDrawings(),
  answer: ({ logicDocument: document }, a, b) => {
    const comment = pick(Object.values(document!.Comments.GetAllComments()), a);
    if (!comment) return;
    // The change is made in a copy and goes in through EditComment, so that it passes through the
    // document's own way of editing.
    const data = comment.Data.Copy();
    if (b % 2) data.m_sText += '!';
    // Replies are told apart by their time.
    else data.m_aReplies.push(Object.assign(comment.Data.Copy(), { m_sTime: String(Date.now()) }));
    document!.edit(0, () => document!.EditComment(comment.Id, data));
  },
  uncomment: (api, a) => {
    const id = pick(Object.keys(api.logicDocument!.Comments.GetAllComments()), a);
    if (id) api.kwe_removeComment(id);
  },
};
/**
 * A name that stands here more often is drawn more often: choose has 3 chances in 17, since most
 * of the others need a chosen drawing. Names that objectActs lacks, such as wrap or drag, are
 * found among the steps for texts.
 */
const objectSteps =
  'choose choose choose resize wrap remove turnShape chart answer uncomment drag shape copy paste group group ungroup'.split(
    ' ',
  );

/** Somebody who has the text open in an editor of his own. */
export class Writer {
  readonly sent: EditorMessage[] = [];
  /** How often he has heard that something of his had to go. */
  warnings = 0;
  readonly document: CDocument;
  readonly shared: CCollaborativeEditing;

  constructor(
    readonly name: string,
    readonly api: kwe_docs_api,
    file: Uint8Array,
  ) {
    // Opening comes first because it sets the global History that the next line hands to the
    // shared editing. The cast is needed as openText belongs to the editor that startEditor makes
    // and not to the declared type.
    this.document = (api as unknown as { openText(file: Uint8Array): CDocument }).openText(file);
    this.shared = new CCollaborativeEditing(History as CHistory, this.document, (message) => this.sent.push(message));
    // The set keeps a, b and c from being listed twice, while a newcomer such as "late" or "a1" is
    // added as a fourth.
    const participants = [...new Set([...people, name])].map((member) => ({
      member,
      user: { id: member, name: member },
      rights: 'edit' as const,
    }));
    const session = { type: 'session', participants, index: 0, hasChat: false, hasVersions: false } as const;
    this.shared.receive({ ...session, member: name });
    for (const event of events) api.kwe_registerCallback(event, () => void this.warnings++);
  }

  act([name, ...choices]: TextStep): unknown {
    return (objectActs[name] ?? commands[name]!)(this.api, ...choices);
  }
  type(text: string): void {
    this.document.EnterText(text);
  }
  /**
   * Every engine may have a module of its own, and with it a clipboard of its own. Through the
   * writer, run reaches the one that this writer's copy and paste use.
   */
  readonly clipboard = clipboard;

  /**
   * The layout is finished before writing, so that a comparison does not depend on how far it had
   * got.
   */
  get binary(): Uint8Array {
    finishLayout(this.document);
    return binaryOf(this.document);
  }
  get fingerprint(): string {
    return finish(fingerprintOfText(this.document));
  }
  get lines(): ReturnType<typeof linesOf> {
    return linesOf(this.document);
  }
  get text(): string {
    return this.document
      .getParagraphsOfAllTexts({ All: true })
      .map((paragraph) => paragraph.GetText({ Numbering: false }).trimEnd())
      .join('/');
  }
  layOut(): void {
    this.document.RecalculateAllAtOnce(true);
  }

  /** Each letter that is there once in the world, and the ids of all things that somebody has put there. */
  get things(): string[] {
    // The range from firstLetter up to the sign before U+1677 holds 630 letters. Other signs, such
    // as the words of the file, are not followed.
    const letters = this.document
      .getParagraphsOfAllTexts({ All: true })
      .flatMap((paragraph) =>
        [...paragraph.GetText({ Numbering: false })].filter((sign) => sign >= firstLetter && sign < '\u1677'),
      );
    // A group is taken apart into its leaves, so that grouping or ungrouping does not look like
    // losing a drawing.
    const drawings = this.document
      .GetAllDrawingObjects()
      .flatMap((holder) => holder.getLeaves())
      .map((drawing) => `drawing ${drawing.Id}`);
    return [...letters, ...drawings, ...Object.keys(this.document.Comments.GetAllComments())];
  }
}
export const openWriter = async (name: string, file: Uint8Array): Promise<Writer> =>
  new Writer(name, await startEditor(), file);

/** What can be said of each thing, by its id. */
function factsOf({ document }: Writer): Map<string, string> {
  // Values are plain strings, so that two states can be compared by key. A comment "why" without
  // replies gives "why 0".
  const facts = new Map<string, string>();
  for (const { Id, Data } of Object.values(document.Comments.GetAllComments()))
    facts.set(`comment ${Id}`, `${Data.m_sText} ${Data.m_aReplies.length}`);
  // Here a group counts as one object, unlike in things. Sizes are rounded to tenths, so 12.34
  // becomes 123 and tiny differences do not count; an object without a frame has size 0.
  for (const { GraphicObj: object, wrappingType } of document.GetAllDrawingObjects()) {
    const { extX = 0, extY = 0, rot } = object?.spPr?.xfrm ?? {};
    facts.set(`drawing ${object?.Id}`, [Math.round(extX! * 10), Math.round(extY! * 10), rot, wrappingType].join());
  }
  // A new line looks like the one that it is cut off from, whoever changes that.
  for (const { Id, Pr } of document.getParagraphsOfAllTexts({ All: true }))
    if (Id.startsWith('_')) facts.set(`paragraph ${Id}`, [Pr.Jc, Pr.PStyle, Pr.NumPr?.NumId, Pr.NumPr?.Lvl].join());
  return facts;
}

/** Letters without capitals, of which nobody types any. */
const firstLetter = '\u1401';
/**
 * One instance serves all writers of a run, so no letter is handed out twice: after take(2) has
 * given U+1401 and U+1402, the next call begins at U+1403.
 */
class Letters {
  private next = firstLetter.codePointAt(0)!;
  take(count: number): string {
    return Array.from({ length: count }, () => String.fromCodePoint(this.next++)).join('');
  }
}

/**
 * These steps concern the exchange with others and not the text. Tell and take come up three times
 * in ten each, the other four once in ten each.
 */
const own = ['tell', 'tell', 'tell', 'take', 'take', 'take', 'leave', 'wait', 'lend', 'reload'];

/** Each time people do only some kinds of things, so that these meet. */
const kinds = new WeakMap<(count: number) => number, readonly string[]>();
/**
 * The choice is kept per random function, so all steps drawn from the same one share twelve names:
 * four fixed ones and eight drawn, half of them on average from the text steps.
 */
function kindsOf(random: (count: number) => number): readonly string[] {
  const known = kinds.get(random);
  if (known) return known;
  const anyKind = (): string => (random(2) ? anyTextStep(random)[0] : objectSteps[random(objectSteps.length)]!);
  const chosen = ['type', 'cursor', 'cursor', 'undo', ...Array.from({ length: 8 }, anyKind)];
  kinds.set(random, chosen);
  return chosen;
}

export function anyStep(random: (count: number) => number): Step {
  const who = random(people.length);
  // All three numbers are drawn before the kind of step is known, so each step takes them from the
  // source in the same order.
  const at = [random(1000), random(1000), random(1000)] as const;
  if (random(4) === 0) return { who, do: own[random(own.length)]!, at };
  const names = kindsOf(random);
  // For a cursor step, the numbers 20 and 31 become 2 and 4.
  const name = names[random(names.length)]!;
  // They meet in the same few lines.
  return { who, do: name, at: name === 'cursor' ? [at[0] % 9, at[1] % 9, 0] : at };
}

/** Looks at everybody who hears of what others do. */
class WatchedSession extends Session {
  constructor(private readonly fates: Fates) {
    super();
  }
  override tell(member: Writer, end?: number): void {
    // The number of warnings is copied here, before the call, so that a rise can be seen
    // afterwards although the member itself has changed.
    const [before, { warnings }] = [member.things, member];
    super.tell(member, end);
    if (member.warnings > warnings) this.fates.excuse(before, member.things);
  }
}

const [, , , ...files] = process.argv;
const line = (text: string, more = ''): string => `<w:p>${more}<w:r><w:t>${text}</w:t></w:r></w:p>`;
const shape = (place: string, wrap = ''): string =>
  `<w:r><w:pict><v:rect style="${place}width:30pt;height:20pt">${wrap}</v:rect></w:pict></w:r>`;
const floating = shape('position:absolute;', '<w10:wrap type="square"/>');
/**
 * The id 1 must match the comment in the parts of rich, as the id 2 of the note below must match
 * its footnote.
 */
const marked = `<w:commentRangeStart w:id="1"/><w:r><w:t>three four</w:t></w:r><w:commentRangeEnd w:id="1"/><w:r><w:commentReference w:id="1"/></w:r>`;
const note = '<w:r><w:footnoteReference w:id="2"/></w:r>';
const rich = (): Uint8Array =>
  makeDocx({
    body: `${line('one two', floating)}<w:p>${marked}${note}</w:p>${line('five', shape('') + floating)}${bodies[1]}${section('<w:headerReference w:type="default" r:id="header1"/>')}`,
    parts: {
      styles,
      header1: line('above'),
      comments: `<w:comment w:id="1" w:author="Ann">${line('why')}</w:comment>`,
      footnotes: `<w:footnote w:id="2">${line('below')}</w:footnote>`,
    },
  });
/**
 * Files given on the command line replace the built-in texts altogether. Each entry is a function,
 * so only the chosen start is read or made.
 */
const starts = files.length
  ? files.map((file) => () => new Uint8Array(readFileSync(file)))
  : [rich, ...bodies.map((body) => () => makeDocx({ body: body + section(), parts: { styles } }))];

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  stopClock();
  // The first number of an open step chooses the text, or else that of the first step, or else 0.
  // With two files, 7 takes the second one.
  const file = starts[(steps.find((step) => step.do === 'open')?.at[0] ?? steps[0]?.at[0] ?? 0) % starts.length]!();
  // The engine is found by the plain name and the writer is named with the page, so a reloaded a
  // becomes "a1" in the same engine.
  const join = async (name: string, page = ''): Promise<Writer> => (await engineOf(name)).openWriter(name + page, file);
  const members: Writer[] = [];
  for (const name of people) members.push(await join(name));
  const start = members[0]!.binary;
  /** Whoever opens the page anew is somebody else for the others. */
  let pages = 0;
  const letters = new Letters();
  const fates = new Fates(members[0]!.things);
  const changes = new Changes<Writer>();
  const session = new WatchedSession(fates);
  // The clipboards belong to modules and outlast a run, so what an earlier run copied must go.
  for (const member of members) member.clipboard.clear();

  for (const { who, do: name, at } of steps) {
    const member = members[who]!;
    // Time moves on before each step, so that two replies made in different steps do not get the
    // same time.
    passTime(100);
    if (name === 'wait') passTime(20_000);
    else if (name === 'leave') member.shared.Send_Changes(true);
    else if (name === 'tell' || name === 'take') session[name](member);
    else if (name === 'reload') {
      // What the writer had is read before he leaves, because the new page opens its text in the
      // same editor. The new writer's warnings start at 0, so any count means that something was
      // lost on the way.
      const { things } = member;
      const goOn = session.leave(member);
      const next = await join(people[who]!, String(++pages));
      members[who] = next;
      goOn(next);
      if (next.warnings) fates.excuse(things, next.things);
    } else if (name === 'lend')
      for (const [kind, data] of members[at[0] % members.length]!.clipboard) member.clipboard.set(kind, data);
    else {
      // The state before the act must be taken now; it is compared with the state after it once
      // the act has gone well.
      const [before, facts] = [member.things, factsOf(member)];
      const began = performance.now();
      try {
        // Typing uses the unique letters instead of the words of the text steps, one to three at a
        // time: at[0] = 5 gives three.
        if (name === 'type') member.type(letters.take(1 + (at[0] % 3)));
        else member.act([name, ...at]);
      } catch (error) {
        return `throws: ${name}: ${(error as Error).stack}`;
      }
      if (performance.now() - began > 3000) return `slow: ${name}`;
      fates.note(people[who]!, name, before, member.things);
      changes.note(member, name, facts, factsOf(member));
    }
  }
  stopClock();
  const [first] = members as [Writer];
  const settle = (when: string): string | undefined => {
    session.settle(members);
    for (const other of members.slice(1)) {
      const apart = difference(other.binary, first.binary);
      if (apart) return `same ${when}, ${areNoticed(members)}: ${other.name}: ${apart}`;
    }
    return undefined;
  };
  const apart = settle('at the end');
  if (apart) return apart;
  // Somebody who starts from the untouched file and is told everything at once must end with the
  // same bytes. This comes before the undoing, while there is still much to tell.
  const late = await join('late');
  session.tell(late);
  const missed = difference(late.binary, first.binary);
  if (missed) return `late, ${areNoticed([first, late])}: ${missed}`;
  const wrong = fates.judge(first.things) ?? changes.judge(factsOf(first), ({ warnings }) => warnings > 0);
  if (wrong) return `${wrong} in ${first.text}`;
  for (const member of members) {
    // The lines as they came about step by step are kept first, then compared with those of a
    // layout made anew from the beginning.
    const { lines } = member;
    member.layOut();
    const layout = differenceOf(lines, member.lines, (one, other) => JSON.stringify(one) === JSON.stringify(other));
    if (layout) return `layout: ${layout}`;
  }
  // They undo in turn, a, b, c and a again, and hear of each other after every second undo. The
  // limit ends the loop after three undos per step at the latest, so 40 steps allow 120.
  for (let count = 0; members.some(({ shared }) => shared.Can_Undo()) && count < 3 * steps.length; count++) {
    members[count % members.length]!.document.Document_Undo();
    if (count % 2) session.settle(members);
  }
  const left = settle('undone');
  // What was done on an earlier page stays.
  if (left || pages) return left;
  const rest = difference(first.binary, start);
  return rest && `undone: ${rest}`;
}

/** What is another in the file of two documents that differ. */
const difference = (one: Uint8Array, other: Uint8Array): string | undefined =>
  Buffer.compare(one, other) === 0 ? undefined : (differenceOfBytes(one, other) ?? 'only the bytes differ');
