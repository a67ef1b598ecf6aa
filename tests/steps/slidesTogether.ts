import '#pravik/common/clipboard/index.ts';
import { newChart } from '#pravik/common/charts/presets/newChart.ts';
import { copyDrawings } from '#pravik/common/clipboard/slides/DrawingCopyObject.ts';
import { ExecuteNoHistory } from '#pravik/common/history/ExecuteNoHistory.ts';
import type { DrawingObjectsController } from '#pravik/common/interaction/DrawingObjectsController.ts';
import { CGraphicFrame } from '#pravik/common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import { textsOf } from '#pravik/common/shapes/objects/text/drawingTexts.ts';
import { createDiagram } from '#pravik/common/smartart/presets/createDiagram.ts';
import { SmartArt } from '#pravik/common/smartart/SmartArt.ts';
import type { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import type { Slide } from '#pravik/slide/model/Slide.ts';
import type { CDocumentContentBase } from '#pravik/word/content/CDocumentContentBase.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import { Session } from '../coEditingSession.ts';
import { SlideMember, useFontPack } from '../coEditingSlides.ts';
import { box, p, slideFile, table } from '../slideFile.ts';

// Several people work on the same slides at once, and hear of each other late.

export { SlideMember, useFontPack };
type Engine = typeof import('./slidesTogether.ts');

interface Step {
  readonly who: number;
  readonly do: string;
  /** Places among what is there, as often as there are places. */
  readonly at: readonly [number, number, number];
  readonly text?: string;
}

const people = ['a', 'b', 'c'];
const size = { x: 10, y: 10, width: 100, height: 60 };

const title = (text: string): string => box(text && p(text), { placeholder: '<p:ph type="title"/>' });
const body = (text: string): string =>
  box(text && p(text), { place: [50, 100, 300, 200], placeholder: '<p:ph type="body" idx="1"/>' });
const deck = slideFile(
  title('Title') + body('') + box(p('one'), { place: [10, 10, 80, 40] }) + box(p('two'), { place: [100, 300, 80, 40] }),
  {
    layout: title('') + body(''),
    otherLayout: title(''),
    others: [
      title('') + table('5C22544A-7EE6-4342-B048-85BDC9FD1C3A', [['a', 'b', 'c'], ['d', 'e', 'f']]),
      box(p('three')) + box(p('four')) + box(p('five')),
    ],
  },
);

const among = <T>(list: readonly T[], place: number): T | undefined => list[place % list.length];

/** What one person has before him. */
class Desk {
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
    return this.document.Slides.filter((_slide, index) => (this.at[0] + 1) & (1 << index));
  }
  /** Selects a drawing, or some. */
  pick(isAlone = true): DrawingObjectsController {
    const { spTree } = this.slide.cSld;
    const controller = this.document.getGraphicController(this.document.CurPage)!;
    this.document.leaveText();
    controller.resetSelection();
    const one = among(spTree, this.at[1]);
    for (const [index, drawing] of spTree.entries())
      if (isAlone ? drawing === one : (this.at[1] + 1) & (1 << index)) controller.selectObject(drawing, this.document.CurPage);
    return controller;
  }
  get picked(): CGraphicObjectBase | undefined {
    return among(this.slide.cSld.spTree, this.at[1]);
  }
  enter(text: CDocumentContentBase | null | undefined): boolean {
    if (!text) return false;
    this.document.enterContent(text, docpostype_DrawingObjects);
    return true;
  }
  /** The cursor comes to one end of a line in one of the slide's texts. */
  write(): boolean {
    const texts = [...textsOf(this.slide.cSld.spTree)];
    if (!this.enter(among(texts, this.at[1]))) return false;
    this.document.onTarget(this.at[2] % 2 ? 'MoveCursorToStartPos' : 'MoveCursorToEndPos', false);
    return true;
  }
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
    if (diagram) this.document.edit(0, () => run(diagram));
  }
}

type Command = (desk: Desk) => unknown;

/** What takes away what others may have written. */
const removals: Readonly<Record<string, Command>> = {
  undo: ({ document }) => document.Document_Undo(),
  undoMore: ({ document, at }) => {
    for (let left = at[0] % 5; left >= 0; left--) document.Document_Undo();
  },
  redo: ({ document }) => document.Document_Redo(),
  backspace: (desk) => desk.write() && desk.document.removeAtCursor(-1, false),
  clear: (desk) => {
    if (!desk.write()) return;
    desk.document.SelectAll();
    desk.document.removeAtCursor(1, false);
  },
  deleteSlides: ({ document, slides }) => document.deleteSlides(slides),
  deleteDrawings: (desk) => desk.pick().remove(),
  cutDrawing: (desk) => {
    const drawings = desk.pick().getSelectedArray();
    const copies = [copyDrawings(drawings), copyDrawings(drawings, true)] as const;
    desk.pick().remove();
    desk.document.GoToPage(desk.at[2] % desk.document.Slides.length);
    if (drawings.length) desk.document.addCopies(...copies, false);
  },
  removeRow: (desk) => desk.inTable(() => desk.document.EditTable('RemoveTableRow')),
  removeColumn: (desk) => desk.inTable(() => desk.document.EditTable('RemoveTableColumn')),
  removeItem: (desk) => desk.diagram((diagram) => diagram.changeItems('remove', diagram.lastItem!)),
};

const commands: Readonly<Record<string, Command>> = {
  type: (desk) => desk.write() && desk.document.EnterText(desk.text),
  typeOn: ({ document, text }) => document.EnterText(text),
  typeNotes: (desk) => {
    if (desk.enter(desk.document.getNotesShape(desk.slide)?.getDocContent())) desk.document.EnterText(desk.text);
  },
  enter: (desk) => desk.write() && desk.document.AddNewParagraph(),
  bold: (desk) => {
    if (!desk.write()) return;
    desk.document.SelectAll();
    desk.document.FormatText({ Bold: desk.at[0] % 2 === 0 });
  },
  bullet: (desk) => desk.write() && desk.document.SetList({ Type: 'bullet' } as never),
  go: ({ document, at }) => document.GoToPage(at[0] % document.Slides.length),

  addSlide: ({ document, at }) => document.addSlide(among(document.getLayouts(), at[0])),
  duplicateSlides: ({ document, slides }) => slides.length && document.duplicateSlides(slides),
  moveSlides: ({ document, slides, at }) => slides.length && document.moveSlides(slides, at[1] % (document.Slides.length + 1)),
  hideSlides: ({ document, slides, at }) => document.hideSlides(slides, at[1] % 2 === 0),
  changeLayout: ({ document, slides, at }) => document.changeLayout(among(document.getLayouts(), at[1])!, slides),
  pasteSlides: ({ document, slides, at }) => {
    const copies = ExecuteNoHistory(() => slides.map((slide) => slide.createDuplicate()), null, []);
    document.GoToPage(at[1] % document.Slides.length);
    document.pasteSlides(copies, false);
  },
  changeSize: ({ document, at }) => document.changeSlideSize({ Width: 100 * (1 + (at[0] % 3)), Height: 150 }),

  addShape: ({ document, at }) =>
    document.getGraphicController(document.CurPage)!.addUsualShape(at[0] % 2 ? 'rect' : 'textRect'),
  addTable: ({ document }) => document.AddTable(2, 2),
  addChart: ({ document }) => document.AddNewDrawing(() => newChart(0, size), size.width, size.height),
  addDiagram: ({ document }) =>
    document.AddNewDrawing(() => createDiagram('Basic_Process', size)!, size.width, size.height),
  move: (desk) => desk.pick(desk.at[0] % 2 === 0).moveSelectedObjects(desk.at[2], desk.at[0]),
  resize: (desk) => {
    const drawing = desk.pick().getSelectedArray()[0];
    if (drawing) desk.document.changeDrawings(0, () => drawing.changeSize(1.5, 0.5));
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

const all = { ...commands, ...removals };
const names = Object.keys(all);
const often = ['type', 'type', 'type', 'typeOn', 'go', 'undo', 'move'];

let typed = 0;

export function anyStep(random: (count: number) => number): Step {
  const who = random(people.length);
  const at = [random(16), random(16), random(16)] as const;
  const kind = random(10);
  if (kind < 2) return { who, do: kind ? 'take' : 'tell', at };
  const name = among(kind < 6 ? often : names, random(100))!;
  return { who, do: name, at, ...(name.startsWith('type') && { text: `k${typed++}k` }) };
}

const shown = ({ document }: SlideMember): string =>
  document.Slides.map((slide) =>
    [
      slide.Layout?.cSld.name ?? document.getLayouts().indexOf(slide.Layout!),
      slide.show,
      ...slide.cSld.spTree.map(describe),
      `notes ${document.getNotesText(slide)}`,
    ].join('\n  '),
  ).join('\n');

function describe(drawing: CGraphicObjectBase): string {
  const { x, y, extX, extY, rot } = drawing.getFrame();
  const frame = [x, y, extX, extY, rot].map((one) => Math.round(one * 100) / 100);
  const members = 'spTree' in drawing ? `(${(drawing.spTree as CGraphicObjectBase[]).map(describe).join()})` : '';
  const texts = members ? '' : [...textsOf([drawing])].map((text) => text.GetText()).join('|');
  return `${drawing.getTypeName()} ${frame} ${JSON.stringify(texts)}${members}`;
}

const engines = new Set<Engine>();

export async function run(
  steps: readonly Step[],
  engineOf: (name: string) => Promise<Engine>,
): Promise<string | undefined> {
  const own: Engine[] = [];
  for (const name of [...people, 'late']) {
    const engine = await engineOf(name);
    if (!engines.has(engine)) await engine.useFontPack();
    engines.add(engine);
    own.push(engine);
  }
  return together(steps, own);
}

function together(steps: readonly Step[], engines: readonly Engine[]): string | undefined {
  const members = people.map((name, index) => new engines[index]!.SlideMember(name, deck));
  const session = new Session();
  const start = members[0]!.binary;
  for (const { who, do: name, at, text = '' } of steps) {
    const member = members[who]!;
    if (name === 'tell' || name === 'take') session[name](member);
    else {
      const began = performance.now();
      engines[who]!.act(name, member, at, text);
      const time = performance.now() - began;
      if (time > 1000) return `slow ${name}: ${time} ms`;
    }
  }
  session.settle(members);
  const late = new engines.at(-1)!.SlideMember('late', deck);
  session.tell(late);
  const [one] = members;
  for (const other of [...members.slice(1), late])
    if (other.binary !== one!.binary)
      return `same: ${shown(one!)}\n---- ${other.name}\n${shown(other)}`;
  const opened = new engines.at(-1)!.SlideMember('opened', one!.file);
  if (opened.binary !== one!.binary) return `saved: ${shown(one!)}\n----\n${shown(opened)}`;
  return start ? undefined : 'start';
}

export const act = (name: string, member: SlideMember, at: Step['at'], text: string): void =>
  void all[name]!(new Desk(member, at, text));
