/*
 * Plays random editing sessions of several people on one deck and returns the first broken
 * expectation as text, or undefined when all hold. Steps are plain data whose numbers are wrapped
 * to what is there, so the same step fits a deck of another size. The runner passes each step to
 * the engine of the person who does it, and notes words, drawings, places and facts before and
 * after. Those notes later decide which losses are excused. At the end it settles the session,
 * compares the members with each other, with a latecomer and with the saved file, then undoes
 * everything and compares again.
 */
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import '#pravik/exchange/clipboard/index.ts';
import { historydescription_Document_CutDrawings } from '#pravik/common/base/codes/historyDescriptions.ts';
import { setEditor } from '#pravik/common/base/globals.ts';
import { changeChart } from '#pravik/common/charts/commands/chartSettings.ts';
import { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import { newChart } from '#pravik/common/charts/presets/newChart.ts';
import { holdersOf } from '#pravik/common/history/coediting/containers.ts';
import { ExecuteNoHistory } from '#pravik/common/history/ExecuteNoHistory.ts';
import { changeConnected } from '#pravik/common/interaction/connectors/connectedDrawings.ts';
import type { DrawingObjectsController } from '#pravik/common/interaction/DrawingObjectsController.ts';
import { CGraphicFrame } from '#pravik/common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '#pravik/common/shapes/objects/CGroupShape.ts';
import { textsOf } from '#pravik/common/shapes/objects/text/drawingTexts.ts';
import { createDiagram } from '#pravik/common/smartart/presets/createDiagram.ts';
import { SmartArt } from '#pravik/common/smartart/SmartArt.ts';
import { copyDrawings } from '#pravik/exchange/clipboard/slides/DrawingCopyObject.ts';
import type { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import type { Slide } from '#pravik/slide/model/Slide.ts';
import type { CDocumentContentBase } from '#pravik/word/content/CDocumentContentBase.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import { Session } from '../coediting/coEditingSession.ts';
import { SlideMember } from '../coediting/coEditingSlides.ts';
import { areNoticed } from './areNoticed.ts';
import { passTime, stopClock } from './clock.ts';
import { looseEnd } from './connectors.ts';
import { Changes, Fates } from './fates.ts';
import { type SlideEditor, startEditor } from './slideEditor.ts';
import { isAlike } from './slidePaintings.ts';
import { steps as editorSteps } from './slideSteps.ts';
import { smallDeck } from './smallDeck.ts';
import { forgetCopy } from './textSteps.ts';

// Several people work on the same slides at once, and hear of each other late.

const partsOf = (drawing: CGraphicObjectBase): CGraphicObjectBase[] =>
  drawing instanceof CGroupShape && !(drawing instanceof SmartArt) ? drawing.spTree.flatMap(partsOf) : [drawing];

/** Somebody who has the slides open in an editor. */
export class SlideMaker extends SlideMember {
  /**
   * The listener is set before the document is handed to the editor, so events raised while that
   * happens land in `told` too. Later checks search `told` for warnings, so events are only added
   * there, never taken out.
   */
  constructor(
    name: string,
    file: Uint8Array,
    readonly api: SlideEditor,
  ) {
    super(name, file);
    setEditor(api);
    Object.assign(api, { sharing: { participants: [], exchange() {} } });
    api.heard = (event) => void this.told.push(event);
    api.edit(this.document, this.history);
    forgetCopy();
  }

  /** The slides of all that was ever drawn here. */
  readonly slideOf = new Map<string, string>();
  /** The ids of all that is drawn, but for places that layouts give. */
  get drawn(): string[] {
    // Groups are opened down to their members, while a SmartArt counts as one drawing. Reading
    // this also records the slide of each id. An id stays in `slideOf` after its drawing has gone,
    // and that is how the runner can later tell that a drawing went with its slide.
    return this.document.Slides.flatMap(({ cSld, Id: slide }) => {
      const ids = cSld.spTree.flatMap(partsOf).flatMap((one) => (one.isPlaceholder() ? [] : one.Id));
      for (const id of ids) this.slideOf.set(id, slide);
      return ids;
    });
  }
  /**
   * Looks at one slide after another, as a connector is checked against the drawings of its own
   * slide, and answers the first finding.
   */
  get looseEnd(): string | undefined {
    return this.document.Slides.map(({ cSld }) => looseEnd(cSld.spTree.flatMap(partsOf))).find((one) => one);
  }
}
export const open = async (name: string, file: Uint8Array): Promise<SlideMaker> =>
  new SlideMaker(name, file, await startEditor());
export { bringCopies } from './slideSteps.ts';
export { copiesOfOther } from './slides.ts';

/**
 * The type of this very module: the runner gets an instance of it for each person by name and
 * calls `open`, `act` and the copying functions on that instance rather than its own.
 */
type Engine = typeof import('./slidesTogether.ts');

/**
 * One thing that one person does. `who` is an index into `people`, and `do` is an editing command
 * or one of `tell`, `take`, `leave` and `reload`, which the runner handles itself.
 */
interface Step {
  readonly who: number;
  readonly do: string;
  /** Places among what is there, as often as there are places. */
  readonly at: readonly [number, number, number];
  /**
   * Given only for names that start with `type`; the runner puts an empty text in its place
   * otherwise.
   */
  readonly text?: string;
}

const people = ['a', 'b', 'c'];
const size = { x: 10, y: 10, width: 100, height: 60 };

/**
 * Wraps the place round the list: place 7 among 3 things gives index 1. An empty list gives
 * undefined, since a remainder by zero is NaN, so callers have to expect nothing.
 */
const among = <T>(list: readonly T[], place: number): T | undefined => list[place % list.length];

/** What one person has before him. */
class Desk {
  /**
   * Made anew for each command, so it holds no state between steps. The same three numbers serve
   * all methods, and each method says which number it reads.
   */
  constructor(
    readonly member: SlideMember,
    readonly at: readonly [number, number, number],
    readonly text: string,
  ) {}
  get document(): CPresentation {
    return this.member.document;
  }
  get slide(): Slide {
    return this.document.Slides[this.document.CurPage]!;
  }
  /** Some of the slides. */
  get slides(): Slide[] {
    // The first number plus one is read as bits, one for each slide. A 4 becomes 5, binary 101,
    // and takes the first and third slides. The result can still be empty: 7 becomes 8, binary
    // 1000, which names only the fourth slide and so nothing in a deck of three.
    return this.document.Slides.filter((_slide, index) => (this.at[0] + 1) & (1 << index));
  }
  /** Selects a drawing, or some. */
  pick(isAlone = true): DrawingObjectsController {
    // Text is left and the old selection dropped first, so that only what is picked here is
    // selected. Alone, the second number wraps to one drawing; otherwise it works as bits, so 2
    // becomes 3 and takes the first two. On an empty slide the controller comes back with nothing
    // selected.
    const { spTree } = this.slide.cSld;
    const controller = this.document.getGraphicController(this.document.CurPage)!;
    this.document.leaveText();
    controller.resetSelection();
    const one = among(spTree, this.at[1]);
    for (const [index, drawing] of spTree.entries())
      if (isAlone ? drawing === one : (this.at[1] + 1) & (1 << index))
        controller.selectObject(drawing, this.document.CurPage);
    return controller;
  }
  /** Selects a member of a group. */
  pickMember(): DrawingObjectsController | null {
    // The second number chooses a group directly on the slide and the third one of its direct
    // members, which may itself be a group. SmartArt is left out, having its own commands. Without
    // a member the answer is null, so that callers skip the command, though the selection has been
    // cleared by then.
    const groups = this.slide.cSld.spTree.filter((one) => one instanceof CGroupShape && !(one instanceof SmartArt));
    const member = among((among(groups, this.at[1]) as CGroupShape | undefined)?.spTree ?? [], this.at[2]);
    const controller = this.document.getGraphicController(this.document.CurPage)!;
    this.document.leaveText();
    controller.resetSelection();
    if (member) controller.selectMember(member, this.document.CurPage);
    return member ? controller : null;
  }
  /**
   * False means that there was no text to enter; callers must then do nothing more, or they would
   * act on whatever was current before.
   */
  enter(text: CDocumentContentBase | null | undefined): boolean {
    if (!text) return false;
    this.document.enterContent(text, docpostype_DrawingObjects);
    return true;
  }
  /** The cursor comes to one end of a line in one of the slide's texts. */
  write(): boolean {
    // The second number chooses the text. The third chooses the end of the line: odd goes to its
    // start, even to its end, so that people meet at both sides of a word.
    const texts = [...textsOf(this.slide.cSld.spTree)];
    return this.writeIn(among(texts, this.at[1]));
  }
  writeIn(text: CDocumentContentBase | null | undefined): boolean {
    if (!this.enter(text)) return false;
    this.document.onTarget(this.at[2] % 2 ? 'MoveCursorToStartPos' : 'MoveCursorToEndPos', false);
    return true;
  }
  /**
   * The second number chooses the table, the third its row and the first the cell in that row. The
   * cursor has to stand in the cell before `run`, because the table commands act where the cursor
   * is. Without a table nothing runs.
   */
  inTable(run: () => unknown): void {
    const frames = this.slide.cSld.spTree.filter((one): one is CGraphicFrame => one instanceof CGraphicFrame);
    const made = among(frames, this.at[1])?.graphicObject;
    const row = made && among(made.Content, this.at[2]);
    if (row && this.enter(among(row.Content, this.at[0])!.Content)) run();
  }
  diagram(run: (diagram: SmartArt) => void): void {
    const diagram = among(
      this.slide.cSld.spTree.filter((one): one is SmartArt => one instanceof SmartArt),
      this.at[1],
    );
    // The change is made inside `edit`, so that it goes through the document like other edits
    // instead of touching the diagram directly.
    if (diagram) this.document.edit(0, () => run(diagram));
  }
}

type Command = (desk: Desk) => unknown;

/** What takes away what others may have written. */
const removals: Readonly<Record<string, Command>> = {
  undo: ({ document }) => document.Document_Undo(),
  undoMore: ({ document, at }) => {
    // Counts down to zero inclusive, so there is at least one undo: 0 undoes once and 4 undoes
    // five times. The runner treats names that start with `undo` alike, and a new kind of undo has
    // to keep that beginning.
    for (let left = at[0] % 5; left >= 0; left--) document.Document_Undo();
  },
  redo: ({ document }) => document.Document_Redo(),
  // What is selected goes.
  typeOn: ({ document, text }) => document.EnterText(text),
  backspace: (desk) => desk.write() && desk.document.removeAtCursor(-1, false),
  clear: (desk) => {
    if (!desk.write()) return;
    desk.document.SelectAll();
    desk.document.removeAtCursor(1, false);
  },
  deleteSlides: ({ document, slides }) => document.deleteSlides(slides),
  deleteDrawings: (desk) => desk.pick().remove(),
  deleteMember: (desk) => desk.pickMember()?.remove(),
  // The first number wraps among the comments that are placed. Without comments nothing is
  // removed.
  removeComment: ({ document, at }) => {
    const one = among(document.placedComments(), at[0]);
    if (one) document.removeComments(new Set([one.comment.Id]));
  },
  cutDrawing: (desk) => {
    // Both copies are taken while the drawings still stand on the slide. Picking again gives the
    // same selection, as nothing has changed in between. The paste then goes to a slide chosen by
    // the third number, which may be the same one.
    const drawings = desk.pick().getSelectedArray();
    const copies = [copyDrawings(drawings), copyDrawings(drawings, true)] as const;
    desk.pick().remove(historydescription_Document_CutDrawings);
    desk.document.GoToPage(desk.at[2] % desk.document.Slides.length);
    if (drawings.length) desk.document.addCopies(...copies, false);
  },
  removeRow: (desk) => desk.inTable(() => desk.document.EditTable('RemoveTableRow')),
  removeColumn: (desk) => desk.inTable(() => desk.document.EditTable('RemoveTableColumn')),
  removeItem: (desk) => desk.diagram((diagram) => diagram.changeItems('remove', diagram.lastItem!)),
};

/**
 * None of these may make a typed word vanish: the runner reports such a loss as a fault at once. A
 * command that can take text away belongs among the removals, where its losses are noted as meant.
 */
const commands: Readonly<Record<string, Command>> = {
  type: (desk) => desk.write() && desk.document.EnterText(desk.text),
  typeNotes: (desk) =>
    desk.writeIn(desk.document.getNotesShape(desk.slide)?.getDocContent()) && desk.document.EnterText(desk.text),
  enter: (desk) => desk.write() && desk.document.AddNewParagraph(),
  bold: (desk) => {
    if (!desk.write()) return;
    desk.document.SelectAll();
    desk.document.FormatText({ Bold: desk.at[0] % 2 === 0 });
  },
  bullet: (desk) => desk.write() && desk.document.SetList({ Type: 'bullet' } as never),
  // Empty because the runner lets the time pass itself before it calls a command of this name.
  wait: () => {},
  go: ({ document, at }) => document.GoToPage(at[0] % document.Slides.length),

  addSlide: ({ document, at }) => document.addSlide(among(document.getLayouts(), at[0])),
  duplicateSlides: ({ document, slides }) => slides.length && document.duplicateSlides(slides),
  // There is one more gap than there are slides, hence the plus one: three slides give the places
  // 0 to 3, where 3 is behind the last.
  moveSlides: ({ document, slides, at }) =>
    slides.length && document.moveSlides(slides, at[1] % (document.Slides.length + 1)),
  hideSlides: ({ document, slides, at }) => document.hideSlides(slides, at[1] % 2 === 0),
  changeLayout: ({ document, slides, at }) => document.changeLayout(among(document.getLayouts(), at[1])!, slides),
  pasteSlides: ({ document, slides, at }) => {
    // The duplicates are made without history, so that only the pasting is an edit that can be
    // undone and sent. Choosing no slides gives an empty list here.
    const copies = ExecuteNoHistory(() => slides.map((slide) => slide.createDuplicate()), null, []);
    document.GoToPage(at[1] % document.Slides.length);
    document.pasteSlides(copies, false);
  },
  // The width is 100, 200 or 300 while the height stays, so that two people often choose different
  // shapes for the same deck.
  changeSize: ({ document, at }) => document.changeSlideSize({ Width: 100 * (1 + (at[0] % 3)), Height: 150 }),

  addShape: ({ document, at }) =>
    document.getGraphicController(document.CurPage)!.addUsualShape(at[0] % 2 ? 'rect' : 'textRect'),
  addTable: ({ document }) => document.AddTable(2, 2),
  addChart: ({ document }) => document.AddNewDrawing(() => newChart(0, size), size.width, size.height),
  addDiagram: ({ document }) =>
    document.AddNewDrawing(() => createDiagram('Basic_Process', size)!, size.width, size.height),
  move: (desk) => desk.pick(desk.at[0] % 2 === 0).moveSelectedObjects(desk.at[2], desk.at[0]),
  moveMember: (desk) => desk.pickMember()?.moveSelectedObjects(desk.at[2], desk.at[0]),
  footers: ({ document, slides, at }) =>
    document.setFooters({ hasNumber: at[1] % 2 > 0, footer: at[2] % 2 ? `footer ${at[0]}` : null, date: null }, slides),
  titleOfChart: (desk) => {
    const chart = among(
      desk.slide.cSld.spTree.filter((one) => one instanceof CChartSpace),
      desk.at[1],
    );
    if (chart) desk.document.changeDrawings(0, () => changeChart(chart, { title: `Title ${desk.at[0]}` }));
  },
  resize: (desk) => {
    const controller = desk.pick();
    const [drawing] = controller.getSelectedArray();
    const resize = (): void => void drawing?.changeSize(1.5, 0.5);
    // The size is changed inside `changeConnected`, which gets the controller with the drawing
    // still selected, so that what is joined to the drawing is dealt with in the same edit.
    if (drawing) desk.document.changeDrawings(0, () => changeConnected(controller, resize));
  },
  turn: (desk) => desk.pick().turnDrawings(desk.at[0]),
  flip: (desk) => desk.pick().flipDrawings(true),
  group: (desk) => desk.pick(false).createGroup(),
  ungroup: (desk) => desk.pick(false).unGroup(),
  toFront: (desk) => desk.pick(desk.at[0] % 2 === 0).bringToFront(),
  toBack: (desk) => desk.pick(desk.at[0] % 2 === 0).sendToBack(),
  backward: (desk) => desk.pick(desk.at[0] % 2 === 0).bringBackward(),
  align: (desk) => desk.pick(false).alignLeft(true),
  copyDrawings: (desk) => {
    const drawings = desk.pick(false).getSelectedArray();
    // Inside this function the plain name means the imported one, not the command that bears the
    // same name. As with cutting, an empty selection only changes the current slide.
    const copies = [copyDrawings(drawings), copyDrawings(drawings, true)] as const;
    desk.document.GoToPage(desk.at[2] % desk.document.Slides.length);
    if (drawings.length) desk.document.addCopies(...copies, false);
  },

  addRow: (desk) => desk.inTable(() => desk.document.EditTable('AddTableRow', false)),
  addColumn: (desk) => desk.inTable(() => desk.document.EditTable('AddTableColumn', true)),
  mergeCells: (desk) =>
    desk.inTable(() => {
      desk.document.EditTable('SelectTable', desk.at[0] % 2 ? 2 : 3);
      desk.document.EditTable('MergeTableCells');
    }),
  splitCell: (desk) => desk.inTable(() => desk.document.EditTable('SplitTableCells', 2, 1)),
  addItem: (desk) => desk.diagram((diagram) => diagram.changeItems('addAfter', diagram.firstItem!)),

  comment: ({ member }) => member.say(),
  answer: ({ member, at }) => member.answer(at[0]),
};

/**
 * The two tables are joined for looking commands up, but the runner still asks `name in commands`
 * to tell which of them may lose words. A name in both would take the removal's function and still
 * be judged by the stricter rule.
 */
const all = { ...commands, ...removals };
/** What the editor itself offers, for what is selected. */
const offered = Object.keys(editorSteps).filter((name) => !/^start$|undo|redo/.test(name));
/**
 * Names can occur twice here if the editor offers one that is also in the tables; `act` then uses
 * the one from the tables.
 */
const names = [...Object.keys(all), ...offered];
/**
 * Repeating a name makes it likelier: three of these eight are `type`. Names that the tables lack,
 * such as `select` here or `connect` below, are looked up among the editor's own steps.
 */
const usual = ['type', 'type', 'type', 'typeOn', 'go', 'undo', 'move', 'select'];

/** What they do who draw together. */
const drawing =
  'addShape addShape connect connect connect move move moveMember turn group group ungroup deleteDrawings undo redo changeLayout'.split(
    ' ',
  );

/**
 * Counts on through all runs in this module, so no two typed words are the same and a word can
 * stand as a key. The closing `j` keeps `k1j` from being found within `k12j`.
 */
let typed = 0;

/** Only some commands come in a run, again and again: so they meet. */
interface Work {
  readonly often: readonly string[];
  readonly some: readonly string[];
}
/**
 * The choice is kept by the random function itself. Steps of one run must therefore be drawn with
 * the same function object, and another run needs a new one to get another mix.
 */
const chosen = new WeakMap<object, Work>();
function workOf(random: (count: number) => number): Work {
  const known = chosen.get(random);
  if (known) return known;
  // Takes three to seven names, perhaps with repeats.
  const few = (): string[] => Array.from({ length: 3 + random(5) }, () => names[random(names.length)]!);
  const kind = random(4);
  // Kind 0 makes a run about drawing and the other three kinds use the usual commands. Kind 1
  // mixes in all names, while the rest keep to the few chosen above.
  const work = { often: kind ? usual : drawing, some: kind === 1 ? names : few() };
  chosen.set(random, work);
  return work;
}

export function anyStep(random: (count: number) => number): Step {
  const { often, some } = workOf(random);
  const who = random(people.length);
  const at = [random(1000), random(1000), random(1000)] as const;
  const kind = random(10);
  // With an even random, one step in ten is `take` and nearly one is `tell`. Only one in eight of
  // the latter turns into `leave` or `reload`, as these are costly and rare. Of the rest, 2 to 5
  // use the frequent commands and 6 to 9 the others.
  if (kind < 2) return { who, do: kind ? 'take' : random(8) ? 'tell' : random(2) ? 'leave' : 'reload', at };
  const name = among(kind < 6 ? often : some, random(100))!;
  return { who, do: name, at, ...(name.startsWith('type') && { text: `k${typed++}j` }) };
}

const shown = ({ document }: SlideMember): string => {
  // Slides are worked out first, since the frames described below would otherwise be those from
  // before the last change.
  for (const slide of document.Slides) slide.recalculate();
  return document.Slides.map((slide) =>
    [
      document.slideMasters.flatMap(({ sldLayoutLst }) => sldLayoutLst).indexOf(slide.Layout!),
      slide.show,
      ...slide.cSld.spTree.map(describe),
      `notes ${document.getNotesText(slide)}`,
    ].join('\n  '),
  ).join('\n');
};

function describe(drawing: CGraphicObjectBase): string {
  const { x, y, extX, extY, rot } = drawing.getFrame();
  const frame = [x, y, extX, extY, rot].map((one) => one.toFixed(2)).join(' ');
  // A group shows its members in brackets and no texts of its own, so that a text appears once.
  // Frames are cut to two decimals, which hides tiny differences in reckoning.
  const members = 'spTree' in drawing ? `${(drawing.spTree as CGraphicObjectBase[]).map(describe).join(' ')}` : '';
  const texts = members ? '' : [...textsOf([drawing])].map((text) => text.GetText()).join('|');
  return `${drawing.getTypeName()} ${frame} ${JSON.stringify(texts)}${members && ` ( ${members} )`}`;
}

/** What people hear when something of theirs is gone. */
const warnings: ReadonlySet<string> = new Set(['kwe_onTextRemoved', 'kwe_onOverruled']);

/** With files given, one of them is the beginning. */
const [, , , ...files] = process.argv;
function startOf([first]: readonly Step[]): Uint8Array {
  // The first step's number chooses the file, so the same list of steps begins with the same one.
  // Without files the remainder is NaN, no name is found and the small deck is used.
  const name = files[(first?.at[0] ?? 0) % files.length];
  return name ? new Uint8Array(readFileSync(resolve(process.env['INIT_CWD'] ?? '.', name))) : smallDeck;
}

/** The first lines in which two differ, or else the first bytes. */
function difference(one: readonly [binary: string, shown: string], other: typeof one, withBytes = true): string {
  // Lines come first, being easier to read than bytes. If one side merely has more lines, no place
  // is found, and the length check catches it and shows the beginnings.
  const [lines, others] = [one[1].split('\n'), other[1].split('\n')];
  const at = lines.findIndex((line, index) => !isAlike(line, others[index]));
  const part = (all: readonly string[]): string => all.slice(Math.max(0, at), at + 4).join('\n');
  if (at >= 0 || others.length !== lines.length) return `\n${part(lines)}\n---- or\n${part(others)}`;
  if (!withBytes) return '';
  // The binary is text with numbers between commas. Near the first difference zeros are dropped,
  // numbers from 32 to 126 become characters and others stand in angle brackets: `65,0,7` reads as
  // `A<7>`.
  const [bytes, otherBytes] = [one[0].split(','), other[0].split(',')];
  const place = bytes.findIndex((byte, index) => byte !== otherBytes[index]);
  const near = (all: readonly string[]): string =>
    all
      .slice(Math.max(0, place - 300), place + 100)
      .map((byte) =>
        byte === '0'
          ? ''
          : /^(3[2-9]|[4-9]\d|1[01]\d|12[0-6])$/.test(byte)
            ? String.fromCharCode(Number(byte))
            : `<${byte}>`,
      )
      .join('');
  return `byte ${place} of ${bytes.length} or ${otherBytes.length}: ${bytes[place]} or ${otherBytes[place]}\n${near(bytes)}\n---- or\n${near(otherBytes)}`;
}
const whole = (member: SlideMember): readonly [string, string] => [member.binary, shown(member)];

/**
 * Answers undefined when all went well, and otherwise stops at the first fault. Steps run strictly
 * one after another, since members, clock and session are shared by them.
 */
export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  stopClock();
  const engines: Engine[] = [];
  for (const name of [...people, 'late']) engines.push(await engineOf(name));
  // The last engine belongs to no person. It supplies the copies that all engines get, and later
  // opens the deck for the latecomer and for the saved file.
  const copies = await engines.at(-1)!.copiesOfOther();
  for (const { bringCopies } of engines) bringCopies(copies);
  const file = startOf(steps);
  const members: SlideMaker[] = [];
  for (const [index, name] of people.entries()) members.push(await engines[index]!.open(name, file));
  const { open } = engines.at(-1)!;
  const session = new Session();
  // The first member is the measure for the others. It has to be taken again after a reload,
  // because the old object is then no longer in the session.
  let [one] = members;
  const start = whole(one!);
  let hasReloaded = false;
  // Ids and words that somebody took away by a deliberate step. What stands here excuses later
  // losses.
  const gone = new Set<string>();
  // Holds each word with the ids that it stood in when first seen. Later holders are not added.
  const words = new Map<string, readonly string[]>();
  const authors = new Map<string, { readonly who: number; readonly time: number }>();
  /** What somebody has undone: that takes no words of others. */
  const undone = new Map<string, number>();
  const changes = new Changes<number>();
  const fates = new Fates(one!.drawn);
  /** Who has chosen layouts: also the one that a slide has counts then. */
  const arranging = new Set<number>();
  for (const { who, do: name, at, text = '' } of steps) {
    const member = members[who]!;
    if (name === 'tell' || name === 'take') {
      const [before, drawn] = [wordsOf(member), member.drawn];
      // Remembers how much had been heard, so that only warnings from this exchange count and not
      // earlier ones.
      const heard = member.told.length;
      session[name](member);
      const after = wordsOf(member);
      const isUnheard = !member.told.slice(heard).some((event) => warnings.has(event));
      if (!isUnheard) fates.excuse(drawn, member.drawn);
      for (const word of before.keys()) {
        const author = authors.get(word);
        // Who has removed it by itself has seen it.
        if (gone.has(word)) continue;
        // Reports a word that its own author loses without a warning within 5000 ms of typing it.
        // At 4999 ms the loss is a fault, at 5000 it passes.
        if (isUnheard && !after.has(word) && author?.who === who && Date.now() - author.time < 5000)
          return `unheard: ${word}`;
      }
      continue;
    }
    if (name === 'leave') {
      // Only sends what the member has. He stays among the members and can act in later steps.
      member.shared.Send_Changes(true);
      continue;
    }
    if (name === 'reload') {
      // The old member leaves first, and the function that this gives back lets the new one in
      // once it has opened the original file. Slides and warnings are carried over, as the final
      // checks look for them on the current member.
      const rejoin = session.leave(member);
      members[who] = await engines[who]!.open(`${member.name}'`, file);
      for (const place of member.slideOf) members[who].slideOf.set(...place);
      // What the person has heard before counts.
      members[who].told.push(...member.told);
      rejoin(members[who]);
      [one] = members;
      hasReloaded = true;
      continue;
    }
    // Longer than the 5000 ms within which a lost word must be announced, so words typed before a
    // wait are outside that check.
    if (name === 'wait') passTime(6000);
    const before = wordsOf(member);
    const places = name in commands ? [] : placesIn(member);
    const [facts, drawn] = [factsOf(member), member.drawn];
    // Other programs may take the processors meanwhile.
    const began = process.cpuUsage();
    try {
      // Goes to the engine that opened this member, so that the command works with the editor set
      // there. A returned fault and a thrown error both end the run.
      const fault = await engines[who]!.act(name, member, at, text);
      if (fault) return `${name}: ${fault}`;
    } catch (error) {
      return `${name} throws ${error}: ${(error as Error).stack}`;
    }
    // Microseconds become milliseconds, so the limit below is one second of processor time for a
    // single command.
    const time = process.cpuUsage(began).user / 1000;
    if (time > 1000) return `slow ${name}: ${time} ms`;
    const factsNow = factsOf(member);
    if (name === 'changeLayout' || name === 'layout') arranging.add(who);
    changes.note(who, name, facts, factsNow);
    fates.note(people[who]!, name.startsWith('undo') ? 'undo' : name, drawn, member.drawn);
    const after = wordsOf(member);
    for (const [word, holders] of after)
      if (!words.has(word)) {
        // A word is credited to whoever has it first after his own step. If it comes back later,
        // by redo for example, author and holders stay as they were.
        words.set(word, holders);
        authors.set(word, { who, time: Date.now() });
      }
    const lost = [...before.keys()].filter((word) => !after.has(word));
    if (lost.length && name in commands) return `${name} loses: ${lost}`;
    const left = placesIn(member);
    // Lost words and lost places are noted alike. Undo is kept apart with the person who did it,
    // because it excuses less than a deliberate removal.
    for (const id of [...lost, ...[...places].filter((place) => !left.has(place))])
      if (name.startsWith('undo')) undone.set(id, who);
      else gone.add(id);
  }
  // After an exchange all binaries have to be equal. Equal members that are nevertheless noticed
  // as different are a fault as well, since people would be told of a difference that is not
  // there.
  const settle = (): string | undefined => {
    session.settle(members);
    const other = members.find(({ binary }) => binary !== one!.binary);
    if (other) return `${areNoticed(members)}: ${difference(whole(one!), whole(other))}`;
    return areNoticed(members) === 'noticed' ? 'fingerprints: they differ where slides are the same' : undefined;
  };
  const apart = settle();
  if (apart) return `same, ${apart}`;
  // Somebody who opens the original file and then hears everything at once has to arrive at the
  // same bytes as those who were there all along.
  const late = await open('late', file);
  session.tell(late);
  if (late.binary !== one!.binary) return `late, ${areNoticed([one!, late])}: ${difference(whole(one!), whole(late))}`;
  const left = wordsOf(one!);
  for (const [word, holders] of words) {
    if (left.has(word)) continue;
    const { who } = authors.get(word)!;
    // Undo takes what others write there without having heard of it, and they can get that back.
    const isTold = members[who]!.told.includes('kwe_onTextRemoved');
    // A missing word is excused if it, or something it first stood in, was removed on purpose, or
    // if its author undid that himself. If somebody else undid it, the author must have been
    // warned. So a word in a table row that was deleted is fine, as the row's id is in `gone`.
    if (![word, ...holders].some((id) => gone.has(id) || undone.get(id) === who || (isTold && undone.has(id))))
      return `lost: ${word}\n${shown(one!)}`;
  }
  // Files may have lines beside what they join.
  const loose = files.length ? undefined : one!.looseEnd;
  // With a slide goes what others have just drawn there.
  const isGone = (id: string): boolean => members.some(({ slideOf }) => gone.has(slideOf.get(id) ?? ''));
  const missing = fates.judge(one!.drawn, isGone) ?? (loose && `loose: ${loose}`);
  if (missing) return `${missing}\n${shown(one!)}`;
  // A change that did not last is accepted if its author was told that he was overruled. Layouts
  // also pass when more than one person chose some; this relies on the keys that `factsOf` makes
  // beginning with `layout`.
  const isTold = (who: number, key: string): boolean =>
    members[who]!.told.includes('kwe_onOverruled') || (key.startsWith('layout') && arranging.size > 1);
  const other = changes.judge(factsOf(one!), isTold);
  if (other) return `${other}\n${shown(one!)}`;
  // Compared by its look only, because saving may write other bytes for the same slides.
  const opened = await open('opened', one!.file);
  const changedBySaving = difference(whole(one!), whole(opened), false);
  if (changedBySaving) return `saved: ${changedBySaving}`;
  for (const member of members) {
    // Each undoes all of his own and then everybody settles before the next one begins, so that he
    // works on what the undoing has left. The limit of 1000 ends the loop even if undo never runs
    // out.
    for (let left = 1000; left > 0 && member.shared.Can_Undo(); left--) member.document.Document_Undo();
    session.settle(members);
  }
  stopClock();
  const apartAgain = settle();
  if (apartAgain) return `same undone, ${apartAgain}`;
  // Nobody takes back what he had done before.
  if (hasReloaded || one!.binary === start[0]) return undefined;
  // In files of others, shrunk texts have sizes that people find otherwise once they have written there.
  const remains = difference(start, whole(one!), !files.length);
  // Only differing content makes a message; the answer is falsy when the lines are alike and bytes
  // are not asked for.
  return remains && `undone: ${remains}`;
}

/** Whether others can lead a drawing elsewhere by what they do with another one, even if a connector has come off that since. */
const isLed = (drawing: CGraphicObjectBase): boolean =>
  'spTree' in drawing ? (drawing.spTree as CGraphicObjectBase[]).some(isLed) : drawing.getTypeName() === 'Connector';

/** What can be said of each thing, by its id. */
function factsOf({ document }: SlideMember): Map<string, string> {
  // Keys are a kind and an id, such as `frame` or `text`, so that changes to separate sides of one
  // drawing are judged separately.
  const facts = new Map<string, string>();
  const add = (drawing: CGraphicObjectBase): void => {
    const { Id, spPr } = drawing;
    const { offX, offY, extX, extY, rot, flipH } = spPr?.xfrm ?? {};
    // Rounded to thousandths, so 12.34567 becomes 12.346, while zero and missing values pass
    // through unchanged.
    const frame = [offX, offY, extX, extY, rot].map((one) => one && Math.round(one * 1000) / 1000);
    // Connectors lead to what they join, wherever others put that, and their groups reach as far.
    if (!isLed(drawing)) facts.set(`frame ${Id}`, `${frame} ${flipH}`);
    // The frame of a SmartArt is noted above, but its inner drawings are not followed.
    if (drawing instanceof SmartArt) return;
    if ('spTree' in drawing) for (const member of drawing.spTree as CGraphicObjectBase[]) add(member);
    else
      for (const text of textsOf([drawing]))
        facts.set(
          `text ${text.Id}`,
          // The number of a slide follows from where others put theirs.
          `${text.GetText().replace(/^\d+\s*$/, '#')}${text.GetAllParagraphs({ All: true })[0]?.Get_CompiledPr2(false).TextPr.Bold}`,
        );
  };
  for (const slide of document.Slides) {
    // Has to come before the facts are read, as with showing the slides, so that they reflect the
    // latest change.
    slide.recalculate();
    facts.set(`show ${slide.Id}`, String(slide.show));
    facts.set(`layout ${slide.Id}`, String(slide.Layout?.Id));
    facts.set(`notes ${slide.Id}`, document.getNotesText(slide));
    for (const drawing of slide.cSld.spTree) add(drawing);
  }
  for (const { comment } of document.placedComments()) facts.set(`comment ${comment.Id}`, comment.Data.GetText());
  return facts;
}

/**
 * Must match the words that `anyStep` makes, and keep the `g` flag, without which `matchAll`
 * throws.
 */
const isWord = /k\d+j/g;

/** The words that were typed, with the ids of all that they stand in. */
function wordsOf({ document }: SlideMember): Map<string, readonly string[]> {
  // Looks through slides and their notes. The slide's id is added to the holders, so that a word
  // is excused when its whole slide was removed. If copying has put a word in several places, the
  // holders of the last one found are kept.
  const words = new Map<string, readonly string[]>();
  for (const slide of document.Slides)
    for (const drawing of [...slide.cSld.spTree, ...(slide.notes?.cSld.spTree ?? [])])
      for (const text of textsOf([drawing]))
        for (const paragraph of text.GetAllParagraphs({ All: true }))
          for (const [word] of paragraph.GetText().matchAll(isWord))
            words.set(word, [...holdersOf(paragraph)].map((one) => (one as { Id?: string }).Id ?? '').concat(slide.Id));
  return words;
}

/** The ids of all that words can stand in, but for lines of text: who joins these leaves the words. */
function placesIn({ document }: SlideMember): Set<string> {
  const ids = new Set<string>();
  const add = (drawings: readonly CGraphicObjectBase[]): void => {
    // Goes into groups, and in tables also takes rows and cells, so that removing a single row or
    // cell explains the words that went with it.
    for (const drawing of drawings) {
      ids.add(drawing.Id);
      if ('spTree' in drawing) add(drawing.spTree as CGraphicObjectBase[]);
      if (drawing instanceof CGraphicFrame)
        for (const row of drawing.graphicObject?.Content ?? []) for (const { Id } of [row, ...row.Content]) ids.add(Id);
    }
  };
  for (const slide of document.Slides) {
    ids.add(slide.Id);
    add(slide.cSld.spTree);
    if (slide.notes) add(slide.notes.cSld.spTree);
  }
  return ids;
}

/** Answers what was wrong with it. */
export async function act(name: string, member: SlideMaker, at: Step['at'], text: string): Promise<string | undefined> {
  // Commands from the tables get a new desk, and their answer is not awaited, so they have to
  // finish before returning. The editor's own steps get the three numbers one by one. Only a
  // string counts as a fault; true, false or other results of a command are ignored.
  const fault = name in all ? all[name]!(new Desk(member, at, text)) : await editorSteps[name]!(member.api, ...at);
  return typeof fault === 'string' ? fault : undefined;
}
