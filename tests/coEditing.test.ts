import { expect, test, vi } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { namespaces } from '#converter/xml/namespaces.ts';
import * as items from '#pravik/common/base/codes/historyItems.ts';
import { reviewtype_Common } from '#pravik/common/base/codes/textFormatting.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import type { CSearchSettings } from '#pravik/common/search/CSearchSettings.ts';
import type { CGraphicFrame } from '#pravik/common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '#pravik/common/shapes/objects/CGroupShape.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { SmartArt } from '#pravik/common/smartart/SmartArt.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import { CHyperlinkProperty } from '#pravik/word/interface/CHyperlinkProperty.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import type { Member } from './coEditingMember.ts';
import { randomOf, Session, workTogether } from './coEditingSession.ts';
import type { SlideMember } from './coEditingSlides.ts';
import { presentationFile } from './lossless/fixtures.ts';
import { enginesOf } from './ownEngines.ts';
import { box, p as line, slideFile } from './slideFile.ts';

// Files say when they were written.
vi.useFakeTimers({ now: 1e12, toFake: ['Date'] });
// The first engine takes a while to make.
vi.setConfig({ testTimeout: 120_000 });

const engineOf = enginesOf<typeof import('./coEditingSlides.ts')>('coEditingSlides.ts', (engine) =>
  engine.useFontPack(),
);

const join = async (name: string, body: string): Promise<Member> => new (await engineOf(name)).Member(name, body);

const p = (text: string): string => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`;
const body = p('one two three four five') + p('six seven eight nine') + p('ten eleven') + p('twelve');

test.each([8, 9, 13])('three who write in the same lines end with the same text: %s', async (seed) => {
  const random = randomOf(seed);
  const members = [await join('a', body), await join('b', body), await join('c', body)];
  const session = new Session();
  workTogether(session, members, random, 150, ({ commands, select }) => {
    select(random(6), random(12), random(2) * random(6));
    [
      () => commands.type('XYZU'.slice(0, 1 + random(4))),
      () => commands.type('abcd'.slice(0, 1 + random(4))),
      commands.enter,
      () => commands.remove(random(2) ? 1 : -1),
      () => commands.bold(random(2) === 0),
      () => commands.align(random(4)),
      commands.undo,
      commands.undo,
      commands.redo,
      () => commands.list(random(2) ? 'bullet' : 'number'),
      commands.table,
      commands.row,
      commands.removeRow,
      commands.section,
      commands.note,
      commands.comment,
    ][random(16)]!();
  });
  const late = await join('d', body);
  session.tell(late);
  const [one] = members;
  for (const other of [...members, late]) {
    expect(other.text, other.name).toBe(one!.text);
    expect(other.binary === one!.binary, other.name).toBe(true);
  }
});

test.each<[what: string, change: (member: Member) => void, text: string]>([
  ['choose the same word', ({ document }) => document.ReplaceCurrentWord(0, 'receive'), 'we receive it'],
  [
    'suggest the same word',
    ({ document }) => {
      document.SetLocalTrackRevisions(true);
      document.ReplaceCurrentWord(0, 'receive');
    },
    'we |+receive|-recieve| it',
  ],
  ['choose different words', ({ document, name }) => document.ReplaceCurrentWord(0, name), 'we ba it'],
])('two who %s in place of a wrong one at once have each word once', async (_what, change, text) => {
  const members = [await join('a', p('we recieve it')), await join('b', p('we recieve it'))];
  for (const member of members) {
    member.select(0, 5, 0);
    change(member);
  }
  new Session().settle(members);
  expect(members.map((member) => member.text)).toEqual([text, text]);
  expect(members[0]!.binary).toBe(members[1]!.binary);
});

const joinSlides = async (name: string, file = presentationFile()): Promise<SlideMember> =>
  new (await engineOf(name)).SlideMember(name, file);

test.each([9, 11])('three who work on the same slides end with the same slides: %s', async (seed) => {
  const random = randomOf(seed);
  const members = [await joinSlides('a'), await joinSlides('b'), await joinSlides('c')];
  const session = new Session();
  workTogether(session, members, random, 150, ({ document, inText, say, answer }) => {
    const count = document.Slides.length;
    const page = random(count);
    document.CurPage = page;
    const typed =
      (run: () => void): (() => void) =>
      () =>
        inText(random(5), random(6), random(2) * random(5), run);
    [
      typed(() => document.EnterText('XYZU'.slice(0, 1 + random(4)))),
      typed(() => document.AddNewParagraph()),
      typed(() => document.removeAtCursor(random(2) ? 1 : -1, false)),
      typed(() => document.FormatText({ Bold: random(2) === 0 })),
      () => document.Document_Undo(),
      () => document.Document_Undo(),
      () => document.Document_Redo(),
      () => document.addSlide(),
      () => document.duplicateSlide(page),
      () => document.deleteSlide(page),
      () => document.moveSlide(page, random(count)),
      say,
      () => answer(random(9)),
      () => document.removeComments(new Set(document.Slides[page]!.comments.slice(0, 1).map(({ Id }) => Id))),
      () => document.changeSlideSize({ Width: 100 * (1 + random(3)), Height: 150 }),
    ][random(15)]!();
  });
  const late = await joinSlides('d');
  session.tell(late);
  expect(members.map(({ binary }) => binary === late.binary)).toEqual([true, true, true]);
});

test.each<[what: string, change: (document: SlideMember['document'], size: number) => void]>([
  ['a drawing', ({ Slides }, size) => Slides[0]!.cSld.spTree[0]!.spPr!.xfrm!.setOffX(size)],
  ['the slides', (document, size) => document.changeSlideSize({ Width: size, Height: 150 })],
])('of two who change %s at once the first one counts, and can take that back', async (_what, change) => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  const placesOf = ({ document: { Width, Slides } }: SlideMember): number[] =>
    [Width, Slides[0]!.cSld.spTree[0]!.getFrame().x].map(Math.round);
  const before = placesOf(a);
  for (const [{ document }, size] of [
    [a, 200],
    [b, 100],
  ] as const)
    document.changeDrawings(0, () => change(document, size));
  session.take(a);
  const wanted = a.binary;
  session.settle([a, b]);
  expect([a, b].map(({ binary }) => binary === wanted)).toEqual([true, true]);
  a.document.Document_Undo();
  session.settle([a, b]);
  expect([placesOf(a), a.binary === b.binary]).toEqual([before, true]);
});

test('a shape stays where somebody has moved it in a group, when another takes the group back', async () => {
  const boxes = [100, 300].map((x) => box(line('text'), { place: [x, 100, 100, 50] })).join('');
  const [a, b] = [await joinSlides('a', slideFile(boxes)), await joinSlides('b', slideFile(boxes))];
  const session = new Session();
  const slideOf = ({ document }: SlideMember) => document.Slides[0]!;
  const places = (member: SlideMember): number[] =>
    slideOf(member).cSld.spTree.map((shape) => Math.round(shape.getFrame().x));
  const before = places(a);
  const { graphicObjects, cSld } = slideOf(a);
  for (const shape of cSld.spTree) graphicObjects.selectObject(shape, 0);
  const group = graphicObjects.createGroup()!;
  session.settle([a, b]);
  const [moved] = (slideOf(b).cSld.spTree[0] as typeof group).spTree;
  b.document.changeDrawings(0, () => moved!.spPr!.xfrm!.setOffX(20));
  session.settle([a, b]);
  a.document.Document_Undo();
  session.settle([a, b]);
  expect([places(a), places(b)]).toEqual([
    [before[0]! + 20, before[1]],
    [before[0]! + 20, before[1]],
  ]);
});

test('a connector leads to both shapes that two have moved at once, and when one takes that back', async () => {
  const numbered = (id: number, x: number): string =>
    box(line('text'), { place: [x, 100, 100, 50] }).replace('id="2"', `id="${id}"`);
  const link =
    '<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="9" name="c"/><p:cNvCxnSpPr><a:stCxn id="2" idx="3"/><a:endCxn id="3" idx="1"/></p:cNvCxnSpPr><p:nvPr/></p:nvCxnSpPr><p:spPr><a:xfrm><a:off x="2540000" y="1587500"/><a:ext cx="1270000" cy="0"/></a:xfrm><a:prstGeom prst="line"><a:avLst/></a:prstGeom></p:spPr></p:cxnSp>';
  const file = slideFile(numbered(2, 100) + numbered(3, 300) + link);
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  const move = ({ document }: SlideMember, index: number, y: number): void => {
    const { cSld, graphicObjects } = document.Slides[0]!;
    graphicObjects.selectObject(cSld.spTree[index]!, 0);
    graphicObjects.moveSelectedObjects(0, y);
    graphicObjects.resetSelection();
  };
  /** Where the shapes stand, and how far the ends are from the middles of these. */
  const read = ({ document }: SlideMember): number[] => {
    const [first, second, joined] = document.Slides[0]!.cSld.spTree.map((drawing) => drawing.getFrame());
    const { y, extY, flipV } = joined!;
    const ends = flipV ? [y + extY, y] : [y, y + extY];
    const gaps = [first!, second!].map((frame, at) => Math.abs(frame.y + frame.extY / 2 - ends[at]!));
    return [first!.y, second!.y, ...gaps].map(Math.round);
  };
  const [start] = read(a);
  move(a, 0, 20);
  move(b, 1, -15);
  session.settle([a, b]);
  const both = [start! + 20, start! - 15, 0, 0];
  expect([read(a), read(b), a.binary === b.binary]).toEqual([both, both, true]);
  move(b, 1, -5);
  session.settle([a, b]);
  a.document.Document_Undo();
  session.settle([a, b]);
  const second = [start, start! - 20, 0, 0];
  expect([read(a), read(b), a.binary === b.binary]).toEqual([second, second, true]);
});

test('others save what somebody puts onto slides as he does, whatever they change meanwhile', async () => {
  const holder = (type: string, text = ''): string => box(line(text), { placeholder: `<p:ph type="${type}"/>` });
  const file = slideFile(holder('dt', 'some day'), {
    layout: holder('dt'),
    txStyles: '<p:otherStyle><a:lvl1pPr><a:defRPr sz="3000"/></a:lvl1pPr></p:otherStyle>',
  });
  const a = await joinSlides('a', file);
  const { newChart, changeChart, createDiagram, addKnownTableStyles } = await engineOf('a');
  const b = await joinSlides('b', file);
  const session = new Session();
  const styleTable = (): void => {
    addKnownTableStyles(a.document);
    const { graphicObject: table } = a.document.Slides[0]!.cSld.spTree.at(-1) as CGraphicFrame;
    const last = Object.keys(a.document.globalTableStyles.Style).at(-1);
    a.document.changeDrawings(0, () => table!.Set_TableStyle(last));
  };
  const addChart = (): void => {
    const chart = newChart(0, { x: 0, y: 0, width: 60, height: 40 })!;
    a.document.AddNewDrawing(() => chart, 60, 40);
    a.document.changeDrawings(0, () => changeChart(chart, { hasLabels: true }));
  };
  const copyDiagram = (): void => {
    const frame = { x: 10, y: 10, width: 60, height: 40 };
    a.document.AddNewDrawing(() => createDiagram('Horizontal_Picture_List', frame)!, frame.width, frame.height);
    a.document.Slides[0]!.recalculate();
    a.document.duplicateSlide(0);
    const copy = a.document.Slides[1]!.cSld.spTree.at(-1) as SmartArt;
    copy.recalculate();
    a.document.enterContent(copy.placeOf(copy.lastItem!)!.shape.getDocContent()!, docpostype_DrawingObjects);
    a.document.EnterText('item');
  };
  const arrangeDiagram = (): void => {
    const frame = { x: 10, y: 10, width: 60, height: 40 };
    a.document.AddNewDrawing(() => createDiagram('Basic_Process', frame)!, frame.width, frame.height);
    a.document.Slides[0]!.recalculate();
    const diagram = a.document.Slides[0]!.cSld.spTree.at(-1) as SmartArt;
    const [shape] = diagram.spTree as CShape[];
    const { xfrm } = shape!.spPr!;
    a.document.changeDrawings(0, () => shape!.setVerticalAlign(shape!.getBodyPr().anchor!));
    a.document.changeDrawings(0, () => {
      xfrm!.setExtX(xfrm!.extX! * 1.2345678);
      diagram.settleMembers();
    });
  };
  const steps: Readonly<Record<string, readonly (() => unknown)[]>> = {
    'a diagram with a shape of another size': [arrangeDiagram],
    'a table': [() => a.document.AddTable(2, 2), () => b.document.changeSlideSize({ Width: 100, Height: 75 })],
    'the style of a table': [styleTable],
    'a date': [
      () => a.document.setFooters({ hasNumber: false, footer: null, date: { type: 'datetime1' } }, a.document.Slides),
    ],
    'a chart': [addChart],
    'a copied diagram': [copyDiagram],
  };
  for (const [name, changes] of Object.entries(steps)) {
    for (const change of changes) change();
    session.settle([b, a]);
    expect([name, a.binary === b.binary]).toEqual([name, true]);
  }
});

test('who may only comment on slides does so beside others, and nothing else of his reaches them', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  const settle = (): void => session.settle([a, b]);
  const write = (): void => b.inText(0, 0, 0, () => void b.document.EnterText('new '));
  const before = a.slides;

  // What he has written goes when he loses the right to it before others have it.
  write();
  session.commenting.add('b');
  b.learnRights('comment');
  write();
  b.document.addSlide();
  b.document.CurPage = 0;
  b.say();
  settle();
  expect([a.slides, b.slides]).toEqual([before, before]);
  // Both at the same moment, on the same slide.
  for (const { answer, say } of [a, b]) {
    answer(0);
    say();
  }
  settle();
  expect([a.comments, b.comments]).toEqual([['b(a,b)', 'a', 'b'], a.comments]);
  for (const { document } of [a, b]) document.Document_Undo();
  settle();
  expect([a.comments, b.comments]).toEqual([['b(a,b)'], ['b(a,b)']]);

  // He may edit again before he hears that others have his last comment.
  b.say();
  session.take(b);
  session.commenting.clear();
  b.learnRights('edit');
  write();
  settle();
  expect([a.slides, a.comments]).toEqual([`new ${before}`, ['b(a,b)', 'b']]);

  // He has an editor that lets him do more than he may.
  session.commenting.add('b');
  write();
  b.document.addSlide();
  b.document.CurPage = 0;
  b.say();
  settle();
  expect([a.slides, a.comments]).toEqual([`new ${before}`, ['b(a,b)', 'b', 'b']]);
});

test('who works on a slide stays there, whatever others do with the slides, until it is gone', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  a.document.duplicateSlide(0);
  session.settle([a, b]);
  const [, slide] = b.document.Slides;
  b.document.CurPage = 1;
  b.inText(0, 0, 0, () => void b.document.EnterText('mine '));
  a.document.CurPage = 0;
  a.document.addSlide();
  session.settle([a, b]);
  expect(b.document.Slides[b.document.CurPage]).toBe(slide);
  b.document.EnterText('too ');
  session.settle([a, b]);
  expect(a.slides).toMatch(/\/mine too /);
  a.document.deleteSlide(2);
  session.settle([a, b]);
  b.document.EnterText('nowhere');
  expect(b.document.Slides).not.toContain(slide);
  expect(slide!.cSld.spTree[0]!.getDocContent()!.GetText()).not.toContain('nowhere');
});

test('a slide that was moved goes back to its place, whatever others delete meanwhile', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  for (let count = 0; count < 2; count++) b.document.duplicateSlide(0);
  session.settle([a, b]);
  const before = a.document.Slides.map(({ Id }) => Id);
  for (const [from, to, deleted] of [
    [1, 0, 2],
    [0, 2, 1],
  ] as const) {
    a.document.moveSlide(from, to);
    b.document.deleteSlide(deleted);
    session.settle([a, b]);
    for (const { document } of [a, b]) {
      document.Document_Undo();
      session.settle([a, b]);
    }
    for (const { document } of [a, b]) expect(document.Slides.map(({ Id }) => Id)).toEqual(before);
  }
});

test('a slide that two have moved at once loses no other one when they take that back', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  for (let count = 0; count < 3; count++) b.document.duplicateSlide(0);
  session.settle([a, b]);
  const before = a.document.Slides.map(({ Id }) => Id);
  a.document.moveSlide(0, 1);
  session.settle([a, b]);
  a.document.moveSlide(1, 3);
  b.document.moveSlide(1, 0);
  session.take(a);
  for (const member of [a, b, a]) {
    session.settle([a, b]);
    member.document.Document_Undo();
  }
  session.settle([a, b]);
  for (const { document } of [a, b]) expect(document.Slides.map(({ Id }) => Id)).toEqual(before);

  // Each deletes what the other one leaves.
  for (const last of [2, 1]) a.document.deleteSlide(last);
  session.settle([a, b]);
  a.document.deleteSlide(0);
  b.document.deleteSlide(1);
  session.settle([a, b]);
  for (const { document } of [a, b]) expect(document.Slides).toHaveLength(1);

  // A new slide goes with what it holds, though somebody has moved it.
  a.document.duplicateSlide(0);
  session.settle([a, b]);
  b.document.moveSlide(1, 0);
  session.settle([a, b]);
  a.document.Document_Undo();
  session.settle([a, b]);
  for (const { document } of [a, b]) expect(document.Slides).toHaveLength(1);
});

test.each<[what: string, page: number, make: (member: SlideMember) => void]>([
  ['words', 0, (a) => a.inText(0, 0, 0, () => a.document.EnterText('his '))],
  ['a slide', 1, (a) => a.document.duplicateSlide(0)],
])('who writes in %s that another takes back at that moment finds his words', async (_what, page, make) => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  make(a);
  session.settle([a, b]);
  b.document.hideSlides([b.document.Slides[0]!], true);
  session.settle([a, b]);
  b.document.GoToPage(page);
  b.inText(0, 2, 0, () => b.document.EnterText('mine'));
  a.document.Document_Undo();
  session.settle([a, b]);
  expect([a.slides, b.slides]).toEqual([a.slides, expect.stringContaining('mine')]);
});

test.each([false, true])(
  'drawings that one groups are only there, though another changes their order: %s',
  async (isLate) => {
    const file = slideFile(['one', 'two', 'three'].map((text) => box(line(text))).join(''));
    const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
    const select = ({ document }: SlideMember, ...places: number[]) => {
      const controller = document.getGraphicController(0)!;
      for (const at of places) controller.selectObject(document.Slides[0]!.cSld.spTree[at]!, 0);
      return controller;
    };
    select(a, 2).sendToBack();
    // Words keep what he has done from giving way.
    a.inText(0, 0, 0, () => a.document.EnterText('a'));
    select(b, 1, 2).createGroup();
    new Session().settle(isLate ? [b, a] : [a, b]);
    for (const { document } of [a, b])
      expect(document.Slides[0]!.cSld.spTree.map((one) => ('spTree' in one ? one.spTree : []))).toEqual([
        [],
        [expect.anything(), expect.anything()],
      ]);
  },
);

test('a shape that one cuts and pastes is there once, though another has moved it', async () => {
  const file = slideFile(box(line('one')) + box(line('two')));
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  const select = ({ document }: SlideMember) => {
    const controller = document.getGraphicController(0)!;
    controller.selectObject(document.Slides[0]!.cSld.spTree[0]!, 0);
    return controller;
  };
  select(a).moveSelectedObjects(5, 5);
  const { copyDrawings, SlideDrawingsCopier } = await engineOf('b');
  const copies = copyDrawings(select(b).getSelectedArray());
  new SlideDrawingsCopier(b.document, select(b)).remove();
  b.document.addCopies(copies, copies, false);
  session.settle([a, b]);
  expect([a.slides, b.slides]).toEqual(['two\r\n,one\r\n', 'two\r\n,one\r\n']);
});

test('letters that shrink are as small for all when one changes the outline around them, and when he takes it back', async () => {
  const file = slideFile(box(line('a').repeat(5), { body: '><a:normAutofit fontScale="92500"/>' }));
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const { kwe_CShapeProperty } = await engineOf('a');
  const session = new Session();
  const scales = (): unknown[] => {
    session.settle([a, b]);
    return [a, b].map(({ document }) => (document.Slides[0]!.cSld.spTree[0] as CShape).getBodyPr().textFit?.fontScale);
  };
  const controller = a.document.getGraphicController(0)!;
  controller.selectObject(a.document.Slides[0]!.cSld.spTree[0]!, 0);
  controller.setGraphicObjectProps(Object.assign(new kwe_CShapeProperty(), { type: 'triangle' }));
  const made = scales();
  a.document.Document_Undo();
  expect([made, scales()]).toEqual([
    [47_500, 47_500],
    [92_500, 92_500],
  ]);
});

test('copies of one drawing that two paste at the same moment have different numbers, by which shows know them', async () => {
  const file = slideFile(box(line('one')), { others: [''] });
  const members = [await joinSlides('a', file), await joinSlides('b', file)] as const;
  for (const { name, document } of members) {
    const copies = (await engineOf(name)).copyDrawings(document.Slides[0]!.cSld.spTree);
    document.GoToPage(1);
    document.addCopies(copies, copies, false);
  }
  new Session().settle(members);
  const [numbers, others] = members.map(({ document }) =>
    document.Slides[1]!.cSld.spTree.map((one) => one.getFormatId()),
  );
  expect(new Set(numbers).size).toBe(2);
  expect(others).toEqual(numbers);
});

test('what one takes back stays away, though another changes its order or its size at the same moment', async () => {
  const members = [await joinSlides('a'), await joinSlides('b'), await joinSlides('c')] as const;
  const [a, b, c] = members;
  const session = new Session();
  const drawingsOf = ({ document }: SlideMember) => document.Slides[0]!.cSld.spTree;
  const before = [a.document.Width, drawingsOf(a).length];
  a.document.AddTable(2, 2);
  session.settle(members);
  const controller = b.document.getGraphicController(0)!;
  controller.selectObject(drawingsOf(b).at(-1)!, 0);
  controller.sendToBack();
  a.document.Document_Undo();
  session.settle(members);
  expect(drawingsOf(b)).toHaveLength(before[1]!);

  a.document.changeSlideSize({ Width: 300, Height: 150 });
  session.settle(members);
  b.document.changeSlideSize({ Width: 100, Height: 150 });
  a.document.Document_Undo();
  session.settle(members);
  c.document.AddTable(2, 2);
  session.settle(members);
  for (const { document } of [b, c]) {
    document.Document_Undo();
    session.settle(members);
  }
  expect(members.map((one) => [one.document.Width, drawingsOf(one).length])).toEqual([before, before, before]);
});

test.each([false, true])(
  'a drawing that one deletes goes, though another changes its order at the same moment: %s',
  async (isLast) => {
    const file = slideFile(['one', 'two', 'three', 'four'].map((text) => box(line(text))).join(''));
    const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
    const session = new Session();
    const controllerOf = ({ document }: SlideMember, at: number) => {
      const controller = document.getGraphicController(0)!;
      controller.selectObject(document.Slides[0]!.cSld.spTree[at]!, 0);
      return controller;
    };
    controllerOf(a, 1).remove();
    controllerOf(b, 1).bringToFront();
    session.settle(isLast ? [b, a] : [a, b]);
    expect([a.slides, b.slides].map((text) => text.replace(/\s/g, ''))).toEqual(['one,three,four', 'one,three,four']);
    a.document.Document_Undo();
    session.settle([a, b]);
    expect(a.slides).toContain('two');
    expect(a.binary === b.binary).toBe(true);
  },
);

const holder = (type: string): string => box('', { placeholder: `<p:ph type="${type}"/>` });
const selectAll = ({ document }: SlideMember) => {
  const controller = document.getGraphicController(0)!;
  for (const drawing of document.Slides[0]!.cSld.spTree) controller.selectObject(drawing, 0);
  return controller;
};
const enterNotes = ({ document }: SlideMember): void =>
  document.enterContent(document.getNotesShape(document.Slides[0]!)!.getDocContent()!, docpostype_DrawingObjects);
const typeIn = (place: number, text: string) => (member: SlideMember) =>
  member.inText(place, 0, 0, () => void member.document.EnterText(text));

type Work = (member: SlideMember) => unknown;
test.each<[what: string, start: Work, one: Work, other: Work, expected: string, isKnown?: boolean]>([
  [
    'an empty place goes with another layout',
    () => {},
    ({ document }) => document.changeLayout(document.getLayouts()[1]!),
    typeIn(2, 'words'),
    'Shape one,Shape two,Shape words',
  ],
  [
    'a new table is taken back',
    ({ document }) => document.AddTable(1, 1),
    ({ document }) => document.Document_Undo(),
    typeIn(3, 'words'),
    'Shape one,Shape two,Shape ,Table words',
    true,
  ],
  [
    'a new shape is taken back',
    ({ document }) => document.getGraphicController(0)!.addUsualShape('rect'),
    ({ document }) => document.Document_Undo(),
    typeIn(3, 'words'),
    'Shape one,Shape two,Shape ,Shape words',
    true,
  ],
  [
    'the only word there is taken back',
    typeIn(2, 'old'),
    ({ document }) => document.Document_Undo(),
    typeIn(2, 'words'),
    'Shape one,Shape two,Shape words',
  ],
  [
    'shapes become a group',
    () => {},
    (member) => selectAll(member).createGroup(),
    typeIn(0, 'words '),
    'Group (Shape words one,Shape two),Shape ',
  ],
  [
    'shapes become a group below a new one',
    () => {},
    (member) => selectAll(member).createGroup(),
    ({ document }) => document.getGraphicController(0)!.addUsualShape('rect'),
    'Group (Shape one,Shape two),Shape ,Shape ',
  ],
  [
    'both make them a group, and one writes there',
    () => {},
    (member) => selectAll(member).createGroup(),
    (member) => {
      selectAll(member).createGroup();
      member.inText(0, 0, 0, () => member.document.EnterText('words '));
    },
    'Group (Shape words one,Shape two),Shape ',
  ],
  [
    'both make them a group, and one does so twice',
    () => {},
    (member) => selectAll(member).createGroup(),
    (member) => {
      selectAll(member).createGroup();
      member.document.Document_Undo();
      selectAll(member).createGroup();
      member.inText(2, 0, 0, () => member.document.EnterText('words'));
    },
    'Group (Shape one,Shape two),Shape words',
  ],
  [
    'both write in two, of which one goes to the back',
    () => {},
    (member) => {
      for (const place of [0, 1]) typeIn(place, 'my ')(member);
      const controller = member.document.getGraphicController(0)!;
      member.document.leaveText();
      controller.resetSelection();
      controller.selectObject(member.document.Slides[0]!.cSld.spTree[1]!, 0);
      controller.sendToBack();
    },
    (member) => {
      for (const place of [0, 1]) member.inText(place, 3, 0, () => member.document.EnterText(' words'));
    },
    'Shape my two words,Shape my one words,Shape ',
  ],
  [
    'one is deleted from what becomes a group',
    () => {},
    ({ document }) => {
      const controller = document.getGraphicController(0)!;
      controller.selectObject(document.Slides[0]!.cSld.spTree[0]!, 0);
      controller.remove();
    },
    (member) => selectAll(member).createGroup(),
    'Group (Shape one,Shape two),Shape ',
    true,
  ],
  [
    'both write the first notes',
    () => {},
    (member) => [enterNotes(member), member.document.EnterText('mine')],
    (member) => [enterNotes(member), member.document.EnterText('his')],
    'Shape one,Shape two,Shape ,Notes his,mine',
  ],
])(
  'what is on a slide stays when another one works there at the same moment: %s',
  async (...[, start, one, other, expected, isKnown]) => {
    const file = slideFile(box(line('one')) + box(line('two')) + holder('body'), {
      layout: holder('body'),
      otherLayout: '',
    });
    const describe = (drawing: CGraphicObjectBase): string => {
      const members = 'spTree' in drawing && (drawing as CGroupShape).spTree;
      return `${drawing.getTypeName()} ${members ? `(${members.map(describe)})` : (drawing.getDocContent() ?? (drawing as CGraphicFrame).content).GetText().trim()}`;
    };
    // Who takes back something new may know by then what others have written there.
    for (const isLater of isKnown ? [true] : [false, true]) {
      const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
      const session = new Session();
      start(a);
      session.settle([a, b]);
      const before = a.binary;
      one(a);
      other(b);
      session.settle(isLater ? [b, a] : [a, b]);
      const [slide] = a.document.Slides;
      const notes = a.document
        .getNotesText(slide!)
        .match(/his|mine/g)
        ?.sort();
      expect([...slide!.cSld.spTree.map(describe), ...(notes ? [`Notes ${notes}`] : [])].join()).toBe(expected);
      expect([a.binary === b.binary, a.binary === before]).toEqual([true, false]);
    }
  },
);

test('the master that comes with the first notes moves no slide that somebody else puts elsewhere meanwhile', async () => {
  const file = slideFile(box(line('one')));
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  for (let count = 0; count < 3; count++) b.document.duplicateSlide(0);
  session.settle([a, b]);
  const orderOf = ({ document }: SlideMember): string[] => document.Slides.map(({ Id }) => Id);
  const before = orderOf(a);
  expect(a.document.notesMasters).toHaveLength(0);
  a.document.edit(0, () => a.document.attachNotes(a.document.Slides[0]!, a.document.createNotes(null)));
  expect(a.document.notesMasters).toHaveLength(1);
  b.document.moveSlide(0, 2);
  const moved = orderOf(b);
  session.settle([a, b]);
  expect([a, b].map(orderOf)).toEqual([moved, moved]);
  b.document.Document_Undo();
  session.settle([a, b]);
  expect([a, b].map(orderOf)).toEqual([before, before]);
});

test.each([false, true])(
  'a theme that one takes back stays with the slides that another has given it: %s',
  async (isFirst) => {
    const [a, b] = [await joinSlides('a'), await joinSlides('b')];
    const session = new Session();
    const [own] = a.document.slideMasters;
    a.document.edit(0, () => {
      const master = own!.createDuplicate();
      master.setTheme(own!.Theme!.createDuplicate());
      master.addToSldLayoutLstToPos(0, own!.sldLayoutLst[0]!.createDuplicate());
      a.document.addSlideMaster(master);
    });
    session.settle([a, b]);
    a.document.Document_Undo();
    b.document.changeLayout(b.document.slideMasters.at(-1)!.sldLayoutLst[0]!);
    session.settle(isFirst ? [a, b] : [b, a]);
    for (const { document } of [a, b]) {
      expect(document.slideMasters).toHaveLength(2);
      expect(document.slideMasters[1]!.sldLayoutLst).toContain(document.Slides[0]!.Layout);
    }
    expect(a.binary === b.binary).toBe(true);
  },
);

test.each([1, 3])('three who begin the notes of a slide at once write in one text: %s', async (seed) => {
  const random = randomOf(seed);
  const file = slideFile(box(line('one')));
  const members = [await joinSlides('a', file), await joinSlides('b', file), await joinSlides('c', file)];
  const session = new Session();
  const notesOf = ({ document }: SlideMember): string => document.getNotesText(document.Slides[0]!);
  const before = members[0]!.binary;
  const words = ['Hello!', 'Thanks', 'Slowly'];
  for (const { document } of members)
    document.enterContent(document.getNotesShape(document.Slides[0]!)!.getDocContent()!, docpostype_DrawingObjects);
  for (let letter = 0; letter < 6; letter++) {
    for (const [who, { document }] of members.entries()) document.EnterText(words[who]![letter]!);
    for (let left = random(4); left > 0; left--) session[random(2) ? 'tell' : 'take'](members[random(3)]!);
  }
  session.settle(members);
  for (const member of members) {
    for (const word of words) expect(notesOf(member)).toContain(word);
    expect([member.told.includes('kwe_onRemoved'), member.binary === members[0]!.binary]).toEqual([false, true]);
  }
  // Each takes back what was his own, and at last there are no notes.
  const [a, b, c] = members as [SlideMember, SlideMember, SlideMember];
  for (const { document, history } of [a, b]) while (history.Can_Undo()) document.Document_Undo();
  session.settle(members);
  expect(members.map(notesOf)).toEqual(['Slowly', 'Slowly', 'Slowly']);
  while (c.history.Can_Undo()) c.document.Document_Undo();
  session.settle(members);
  for (const member of members) expect(member.binary === before).toBe(true);
});

test('who writes into a diagram goes on in the same text, whatever others do with its items', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const { createDiagram } = await engineOf('a');
  const session = new Session();
  const frame = { x: 10, y: 10, width: 100, height: 60 };
  a.document.AddNewDrawing(() => createDiagram('Basic_Process', frame)!, frame.width, frame.height);
  session.settle([a, b]);
  const diagramOf = ({ document }: SlideMember): SmartArt => document.Slides[0]!.cSld.spTree.at(-1) as SmartArt;
  const textsOf = (member: SlideMember): string[] => {
    diagramOf(member).recalculate();
    return diagramOf(member).spTree.flatMap((shape) => shape.getDocContent()?.GetText().trim() || []);
  };
  const addItem = (member: SlideMember): void => {
    const diagram = diagramOf(member);
    member.document.edit(0, () => diagram.changeItems('addAfter', diagram.firstItem!));
  };
  diagramOf(b).recalculate();
  const { shape } = diagramOf(b).placeOf(diagramOf(b).lastItem!)!;
  b.document.enterContent(shape.getDocContent()!, docpostype_DrawingObjects);
  addItem(a);
  for (const word of ['one', ' two', ' three']) {
    b.document.EnterText(word);
    session.settle([a, b]);
  }
  const count = diagramOf(a).spTree.length;
  for (const member of [a, b]) expect(textsOf(member)).toEqual(['one two three']);
  a.document.Document_Undo();
  session.settle([a, b]);
  expect(diagramOf(b).spTree.length).toBeLessThan(count);
  for (const member of [a, b]) expect(textsOf(member)).toEqual(['one two three']);
  // Both at the same time, and long before they hear of each other.
  addItem(a);
  addItem(b);
  vi.advanceTimersByTime(10_000);
  session.settle([a, b]);
  for (const member of [a, b]) expect(textsOf(member)).toEqual(['one two three']);
  expect(diagramOf(a).spTree.length).toBeGreaterThan(count);
  expect(a.binary === b.binary).toBe(true);
});

test.each([
  ['Basic_Process', 0.5, false],
  ['Basic_Matrix', 1, false],
  ['Basic_Process', 1, true],
])(
  'how deep texts stand in a diagram is the same for who has not seen its layout: %s %d',
  async (layout, size, isAll) => {
    const [a, b] = [await joinSlides('a'), await joinSlides('b')];
    const { createDiagram } = await engineOf('a');
    const session = new Session();
    const frame = { x: 10, y: 10, width: 100, height: 60 };
    a.document.AddNewDrawing(() => createDiagram(layout, frame)!, frame.width, frame.height);
    const diagram = a.document.Slides[0]!.cSld.spTree.at(-1) as SmartArt;
    diagram.recalculate();
    if (size !== 1) a.document.edit(0, () => diagram.changeSize(size, size));
    if (!isAll)
      a.document.enterContent(diagram.placeOf(diagram.lastItem!)!.shape.getDocContent()!, docpostype_DrawingObjects);
    a.document.StepIndent(true);
    session.settle([a, b]);
    for (const { document } of [a, b]) document.Slides[0]!.recalculate();
    expect(a.binary === b.binary).toBe(true);
  },
);

test('who types in a table of a slide goes on there, whatever others do with it', async () => {
  const members = [await joinSlides('a'), await joinSlides('b')] as const;
  const [a, b] = members;
  const session = new Session();
  a.document.AddTable(2, 2);
  session.settle(members);
  const tableOf = ({ document }: SlideMember): CTable =>
    (document.Slides[0]!.cSld.spTree.at(-1) as CGraphicFrame).graphicObject!;
  for (const [place, { document }] of members.entries())
    document.enterContent(tableOf(members[place]!).Content[place]!.Content[place]!.Content, docpostype_DrawingObjects);
  const say = (word: string): void => {
    a.document.EnterText(word);
    session.settle(members);
  };
  a.document.EnterText('one');
  b.document.EnterText('other');
  session.settle(members);
  say(' two');
  b.document.EditTable('AddTableRow', true);
  session.settle(members);
  say(' three');
  expect(members.map((one) => tableOf(one).Content[0]!.Content[0]!.Content.GetText().trim())).toEqual([
    'one two three',
    'one two three',
  ]);
});

test('a table in which somebody writes stays as it is when its adding is taken back at the same moment', async () => {
  const members = [await joinSlides('a'), await joinSlides('b')] as const;
  const [a, b] = members;
  const session = new Session();
  a.document.AddTable(2, 2);
  session.settle(members);
  const frameOf = ({ document }: SlideMember): CGraphicFrame => document.Slides[0]!.cSld.spTree.at(-1) as CGraphicFrame;
  const lookOf = (member: SlideMember): unknown => {
    const { graphicObject: table, spPr } = frameOf(member);
    const heights = table!.Content.map(({ Pr }) => Pr.Height?.Value);
    return [spPr?.xfrm?.extX, table!.TableStyle, heights];
  };
  const before = lookOf(a);
  b.document.enterContent(frameOf(b).graphicObject!.Content[0]!.Content[0]!.Content, docpostype_DrawingObjects);
  b.document.EnterText('words');
  a.document.Document_Undo();
  session.settle(members);
  expect(members.map(lookOf)).toEqual([before, before]);
});

test('who types in the title of a chart goes on there while others write elsewhere', async () => {
  const members = [await joinSlides('a'), await joinSlides('b')] as const;
  const [a, b] = members;
  const { changeChart, newChart } = await engineOf('a');
  const session = new Session();
  const place = { x: 0, y: 0, width: 60, height: 40 };
  const chartOf = ({ document }: SlideMember): CChartSpace => document.Slides[0]!.cSld.spTree.at(-1) as CChartSpace;
  a.document.AddNewDrawing(() => newChart(0, place), place.width, place.height);
  a.document.changeDrawings(0, () => void changeChart(chartOf(a), { title: 'Title' }));
  session.settle(members);
  chartOf(a).recalculate();
  a.document.enterContent(chartOf(a).getTitleTexts()[0]!, docpostype_DrawingObjects);
  a.document.onTarget('MoveCursorToEndPos', false);
  for (const word of [' one', ' two']) {
    a.document.EnterText(word);
    b.inText(0, 0, 0, () => b.document.EnterText('Other'));
    session.settle(members);
  }
  expect(members.map((one) => chartOf(one).getTitleTexts()[0]!.GetText().trim())).toEqual([
    'Title one two',
    'Title one two',
  ]);
});

test('where slides get two sizes at the same moment, everybody saves a new diagram alike', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const { createDiagram } = await engineOf('a');
  const session = new Session();
  const frame = { x: 10, y: 10, width: 100, height: 60 };
  a.document.AddNewDrawing(() => createDiagram('Basic_Process', frame)!, frame.width, frame.height);
  // Nobody has seen its copy.
  a.document.duplicateSlide(0);
  a.document.Slides[0]!.recalculate();
  a.document.changeSlideSize({ Width: 200, Height: 150 });
  b.document.changeSlideSize({ Width: 100, Height: 150 });
  session.settle([b, a]);
  expect(a.document.Width).toBe(b.document.Width);
  expect(a.binary === b.binary).toBe(true);
});

test('a line that somebody parts goes on below, though another makes these words a link at the same moment', async () => {
  const file = slideFile(box(line('twelve')));
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  const link = new CHyperlinkProperty({ Value: 'https://example.org' });
  b.inText(0, 2, 4, () => b.document.edit(0, () => b.document.AddHyperlink(link)));
  a.inText(0, 3, 0, () => a.document.AddNewParagraph());
  session.take(b);
  session.settle([a, b]);
  expect([a.slides, b.slides]).toEqual(['twe\r\nlve\r\n', a.slides]);
  expect(a.binary === b.binary).toBe(true);
});

test.each([
  ['at once', false],
  ['a moment later', true],
])('who joins two lines that another joins, and parts %s, keeps what he does next', async (_when, isSeen) => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const { select, commands } of [b, a]) {
    select(0, 23, 0);
    commands.remove(1);
  }
  if (isSeen) b.shared.Send_Changes(true);
  b.commands.undo();
  b.shared.Send_Changes(true);
  session.take(b);
  a.select(1, 0, 4);
  a.commands.remove(1);
  session.settle([a, b]);
  const text = 'one two three four five|six seven eight nine/eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

type Act = 'type' | 'undo' | 'redo';
test.each<[string, [number, number, number], before: Act, after: Act, string]>([
  ['an undo', [1, 7, 0], 'type', 'undo', 'one/six |b:sev/en eight |nine/ten'],
  ['an undo', [1, 2, 9], 'type', 'undo', 'one/si/ight |nine/ten'],
  ['a redo', [1, 7, 0], 'undo', 'redo', 'one/six |b:sev/en eight |nine/ten'],
])('%s after somebody has parted an own link doubles no words: %j', async (_what, place, before, after, text) => {
  const bold = '<w:r><w:rPr><w:b/></w:rPr><w:t>sev</w:t></w:r><w:r><w:t>en eight nine</w:t></w:r>';
  const lines = `${p('one')}<w:p><w:r><w:t xml:space="preserve">six </w:t></w:r>${bold}</w:p>${p('ten')}`;
  const [a, b] = [await join('a', lines), await join('b', lines)];
  const session = new Session();
  const link = new CHyperlinkProperty();
  link.put_Value('x');
  b.select(1, 7, 9);
  b.document.edit(0, () => b.document.onTarget('AddHyperlink', link));
  b.select(0, 0, 0);
  b.commands[before]('B');
  a.select(...place);
  a.commands.enter();
  session.take(a);
  session.tell(b);
  b.commands[after]('B');
  const now = b.text;
  session.settle([a, b]);
  expect([now, a.text, b.text]).toEqual([text, text, text]);
});

test('an undo takes back the own step and nothing of what others made of its place', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  const exchange = (): void => {
    for (const member of [a, b, a, b]) {
      session.tell(member);
      session.take(member);
    }
  };
  a.select(0, 5, 2);
  a.commands.bold(true);
  a.select(1, 3, 0);
  a.commands.enter();
  exchange();
  b.select(0, 6, 0);
  b.commands.type('X');
  b.select(2, 1, 0);
  b.commands.type('Y');
  exchange();
  expect(a.text).toMatch(/^one t\|b:wXo\| three four five\/six\/ Yseven/);
  a.commands.undo();
  a.commands.undo();
  exchange();
  expect(b.text).toMatch(/^one twXo three four five\/six Yseven eight nine\/ten/);
  a.commands.redo();
  exchange();
  expect(b.text).toMatch(/^one t\|b:wXo\| three/);
  // A table in which somebody else writes stays.
  a.select(2, 2, 0);
  a.commands.table();
  exchange();
  const cell = b.document.GetAllParagraphs({ All: true }).findIndex((paragraph) => paragraph.IsTableCellContent());
  b.select(cell, 0, 0);
  b.commands.type('in a cell');
  exchange();
  a.commands.undo();
  exchange();
  expect(a.text).toContain('in a cell');
  expect(b.text).toBe(a.text);
});

test.each<[what: string, change: (one: Member) => void, edit: (other: Member) => void, back: string]>([
  [
    'two lines that were joined',
    (one) => {
      one.select(0, 23, 0);
      one.commands.remove(1);
    },
    (other) => {
      other.select(0, 27, 5);
      other.commands.bold(true);
    },
    'one two three four five/six |b:seven| eight nine/ten eleven/twelve',
  ],
  [
    'a line that was parted',
    (one) => {
      one.select(1, 3, 0);
      one.commands.enter();
    },
    (other) => {
      other.select(2, 1, 5);
      other.commands.bold(true);
    },
    'one two three four five/six |b:seven| eight nine/ten eleven/twelve',
  ],
  [
    'words that were put into a field',
    (one) => {
      one.select(1, 0, 9);
      one.document.addControl('richText');
    },
    (other) => {
      other.select(1, 4, 3);
      other.commands.remove(1);
    },
    'one two three four five/six en eight nine/ten eleven/twelve',
  ],
])(
  'what one step has joined, parted or wrapped is as before, with what somebody has made of a word there: %s',
  async (_what, change, edit, back) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    change(a);
    session.settle([a, b]);
    edit(b);
    session.settle([a, b]);
    a.commands.undo();
    session.settle([a, b]);
    expect([a.text, b.text]).toEqual([back, back]);
  },
);

test('text that was removed in two steps comes back as it was, with what somebody wrote in it meanwhile', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 4, 31);
  a.commands.remove(1);
  session.take(a);
  a.select(0, 4, 40);
  a.commands.remove(1);
  expect(a.text).toBe('one ');
  b.select(3, 6, 0);
  b.commands.type('X');
  session.settle([a, b]);
  a.commands.undo();
  a.commands.undo();
  session.settle([a, b]);
  expect(b.text).toBe('one two three four five/six seven eight nine/ten eleven/twelveX');
  expect(a.text).toBe(b.text);
});

test.each<
  [where: string, removed: readonly (readonly [number, number, number])[], formatted: [number, number, number]]
>([
  [
    'before it',
    [
      [0, 6, 2],
      [0, 5, 19],
    ],
    [0, 3, 2],
  ],
  [
    'in it and behind it',
    [
      [1, 18, 4],
      [0, 20, 7],
    ],
    [1, 17, 6],
  ],
])(
  'text that was removed in two steps keeps its order, though somebody has formatted words %s',
  async (_where, removed, formatted) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    for (const place of removed) {
      a.select(...place);
      a.commands.remove(1);
      session.take(a);
    }
    b.select(...formatted);
    b.commands.bold(true);
    session.settle([a, b]);
    for (let step = 0; step < 2; step++) {
      a.commands.undo();
      session.settle([a, b]);
    }
    expect(a.text.replace(/b:|\|/g, '')).toBe('one two three four five/six seven eight nine/ten eleven/twelve');
    expect(b.text).toBe(a.text);
  },
);

test('words that two format at once have both looks, and keep the one that only the other takes back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 8, 5);
  a.commands.bold(true);
  b.select(0, 4, 9);
  b.commands.look({ Bold: true, FontSize: 20 });
  session.settle([a, b]);
  expect(a.text).toMatch(/^one \|b20:two \|b20:three\| four five\//);
  a.select(1, 0, 0);
  a.commands.type('X');
  session.settle([a, b]);
  b.commands.undo();
  session.settle([a, b]);
  expect(b.text).toMatch(/^one two \|b:three\| four five\/X/);
});

test('text that comes back has its own look, whatever look others have given to the whole meanwhile', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 4, 4);
  a.commands.remove(1);
  session.settle([a, b]);
  b.select(0, 0, 19);
  b.commands.bold(true);
  session.settle([a, b]);
  expect(a.text).toMatch(/^b:one three four five\//);
  a.commands.undo();
  session.settle([a, b]);
  expect(a.text).toMatch(/^b:one \|two \|b:three four five\//);
  expect(b.text).toBe(a.text);
  a.commands.redo();
  session.settle([a, b]);
  expect(a.text.replaceAll('|b:', '')).toMatch(/^b:one three four five\//);
  expect(b.text).toBe(a.text);
});

test('a look that was given and taken back while text was away is with nobody once that comes back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 0, 23);
  a.commands.remove(1);
  session.take(a);
  b.select(0, 0, 23);
  b.commands.bold(true);
  b.commands.undo();
  b.select(1, 0, 0);
  b.commands.type('X');
  session.settle([a, b]);
  for (const { commands } of [b, a]) commands.undo();
  session.take(b);
  session.settle([a, b]);
  expect([a.text, b.text].map((text) => text.split('/')[0])).toEqual(Array(2).fill('one two three four five'));
});

test('a line has its words and their looks when two take back what they have made of one word', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(0, 8, 5);
  b.commands.bold(true);
  a.select(0, 12, 0);
  a.document.AddParaMath(0);
  session.settle([a, b]);
  for (const member of [a, b]) {
    member.commands.undo();
    session.settle([a, b]);
  }
  expect(a.text.replaceAll('|', '')).toMatch(/^one two three four five\//);
  // What has parted the line is gone, what another has made bold since is not.
  a.select(0, 8, 0);
  a.document.AddParaMath(0);
  session.settle([a, b]);
  b.select(0, 0, 30);
  b.commands.bold(true);
  session.settle([a, b]);
  a.commands.undo();
  session.settle([a, b]);
  expect(a.text.replace(/\|b:/g, '')).toMatch(/^b:one two three four five\//);
  expect(b.text).toBe(a.text);
});

test('once all have taken back what they did, the file is the one that they began with', async () => {
  const cell = `<w:tc>${p('x')}</w:tc>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid>${`<w:tr>${cell}${cell}</w:tr>`.repeat(2)}</w:tbl>`;
  const members = [await join('a', body + table + p('')), await join('b', body + table + p(''))] as const;
  const before = members[0].binary;
  const session = new Session();
  type Step = readonly [place: readonly [number, number, number], change: (member: Member) => void];
  const enter = ({ commands }: Member): void => void commands.enter();
  const remove = ({ commands }: Member): void => void commands.remove(1);
  const parts = ({ commands }: Member): void => void commands.section();
  const column = ({ document }: Member): void => void document.EditTable('AddTableColumn', false);
  const cases: Record<string, readonly [Step, Step]> = {
    'two new lines in place of words': [
      [[0, 4, 3], enter],
      [[0, 4, 3], enter],
    ],
    'a bold word, and one before it that comes back': [
      [[1, 0, 4], remove],
      [[1, 0, 5], bold],
    ],
    'columns of one table': [
      [[4, 0, 0], column],
      [[5, 0, 0], column],
    ],
    'two sections': [
      [[0, 4, 0], parts],
      [[0, 8, 0], parts],
    ],
    'a field and a line': [
      [[0, 4, 9], wrap],
      [[0, 8, 0], enter],
    ],
    'a field and a section': [
      [[0, 4, 9], wrap],
      [[0, 8, 0], parts],
    ],
  };
  for (const [what, steps] of Object.entries(cases))
    for (const isAtOnce of [true, false]) {
      for (const [who, [place, change]] of steps.entries()) {
        members[who]!.select(...place);
        change(members[who]!);
        if (!isAtOnce) session.settle(members);
      }
      session.settle(members);
      for (const { commands } of members) {
        commands.undo();
        session.settle(members);
      }
      for (const { binary } of members) expect(binary === before, `${what}, ${isAtOnce}`).toBe(true);
    }
});

test('who deletes a table deletes all its words, though another parts it at that moment, and brings them all back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 0, 0);
  a.commands.table();
  a.select(4, 0, 0);
  a.commands.type('kept');
  session.settle([a, b]);
  const before = a.text;
  a.document.EditTable('SplitTable');
  b.select(2, 0, 0);
  b.document.EditTable('RemoveTable');
  session.take(a);
  session.settle([a, b]);
  expect(b.text).not.toContain('kept');
  a.commands.undo();
  session.settle([a, b]);
  b.commands.undo();
  session.settle([a, b]);
  expect(a.text.replaceAll('/', '')).toBe(before.replaceAll('/', ''));
  expect(b.text).toBe(a.text);
});

test('what somebody has removed stays away, though another had removed more and brought it back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 4, 4);
  a.commands.remove(1);
  session.take(a);
  b.select(0, 0, 40);
  b.commands.remove(1);
  b.commands.undo();
  session.settle([a, b]);
  expect(a.text).toMatch(/^one three four five\/six seven/);
  expect(b.text).toBe(a.text);
  b.commands.redo();
  session.settle([a, b]);
  expect(a.text).toMatch(/^ ?nine\/ten/);
  expect(b.text).toBe(a.text);
});

test('a cell stays empty that somebody has emptied while another parts its text', async () => {
  const cell = (text: string): string => `<w:tc><w:tcPr/>${p(text)}</w:tc>`;
  const rows = [cell('jk') + cell('lm'), cell('no') + cell('pq')].map((row) => `<w:tr>${row}</w:tr>`).join('');
  const grid = '<w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>';
  const text = `${p('abc')}<w:tbl>${grid}${rows}</w:tbl>${p('rst uvw')}${p('xyz')}`;
  const [a, b] = [await join('a', text), await join('b', text)];
  b.select(3, 0, 0);
  b.commands.enter();
  b.select(5, 4, 3);
  b.commands.type('XYZ');
  expect(b.text).not.toMatch(/[no]/);
  a.select(3, 1, 0);
  a.commands.section();
  new Session().settle([a, b]);
  expect([a.text === b.text, a.text.match(/[no]/g)]).toEqual([true, null]);
});

test('words stay that somebody writes in a line while another replaces it and a third one joins it to the line before', async () => {
  const members = [await join('a', body), await join('b', body), await join('c', body)] as const;
  const [a, b, c] = members;
  const session = new Session();
  a.select(1, 16, 6);
  a.commands.remove(1);
  b.select(2, 10, 0);
  b.commands.type('X');
  session.take(b);
  c.select(1, 18, 16);
  c.commands.type('Y');
  session.take(c);
  session.tell(a);
  session.take(a);
  session.settle(members);
  const text = 'one two three four five/six seven eight YXelve';
  expect(members.map((one) => one.text.replaceAll('|', ''))).toEqual([text, text, text]);
});

test('parts of a line keep their order while others write elsewhere, though one of them is emptied later', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 10, 0);
  a.commands.look({ FontSize: 8 });
  a.select(0, 13, 2);
  a.commands.enter();
  a.select(0, 13, 3);
  a.commands.type('Y');
  const { text } = a;
  b.select(3, 6, 0);
  b.commands.type('X');
  session.take(b);
  session.settle([a, b]);
  expect([a.text, b.text]).toEqual([`${text}X`, `${text}X`]);
});

test('words at the beginning of a line stay there when another joins it to the one before', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 20, 5);
  a.commands.remove(1);
  b.select(1, 0, 0);
  b.commands.bold(true);
  b.commands.type('X');
  session.take(a);
  session.settle([a, b]);
  const text = 'one two three four f|b:X|ix seven eight nine/ten eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

test('words stay behind a line of which another brings back what he had replaced by a new one', async () => {
  const lines = p('one two') + p('six') + p('six ten');
  const [a, b] = [await join('a', lines), await join('b', lines)];
  const session = new Session();
  b.select(2, 3, 0);
  b.commands.bold(true);
  a.select(2, 7, 3);
  a.commands.type('X');
  b.select(1, 3, 7);
  b.commands.enter();
  session.take(b);
  b.commands.undo();
  session.settle([a, b]);
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([
    'one two/six/six tenX',
    'one two/six/six tenX',
  ]);
});

test('lines keep their order when who has joined two takes that back, though another has parted the line before them', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(2, 10, 0);
  a.commands.remove(1);
  session.settle([a, b]);
  b.select(1, 18, 4);
  b.commands.enter();
  session.settle([a, b]);
  a.commands.undo();
  session.settle([a, b]);
  const text = 'one two three four five/six seven eight ni/en eleven/twelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

test('what somebody has removed stays away, though another takes back an earlier step and then the same removal', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 0, 0);
  a.commands.type('X');
  session.take(a);
  a.commands.undo();
  a.select(1, 4, 0);
  a.commands.remove(-1);
  a.commands.undo();
  session.tell(b);
  b.select(1, 0, 10);
  b.commands.remove(1);
  session.settle([a, b]);
  const text = 'one two three four five/eight nine/ten eleven/twelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

type Deed = readonly [
  who: 0 | 1,
  place: Parameters<Member['select']> | null,
  what: 'align' | 'bold' | 'control' | 'enter' | 'link' | 'remove' | 'settle' | 'strike' | 'take' | 'undo' | string,
];
test.each<[what: string, deeds: readonly Deed[], text: string]>([
  [
    'behind a letter that another removes and brings back',
    [
      [1, [0, 23, 0], 'X'],
      [0, [0, 22, 1], 'remove'],
      [0, null, 'undo'],
    ],
    'one two three four fiveX/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in place of some that another replaces and brings back',
    [
      [1, [0, 4, 3], 'X'],
      [0, [0, 1, 16], 'Y'],
      [0, null, 'undo'],
    ],
    'one X three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'among words that another replaces, brings back and replaces again',
    [
      [0, [0, 5, 1], 'X'],
      [1, [0, 1, 16], 'Y'],
      [1, null, 'undo'],
      [1, [0, 1, 16], 'Z'],
    ],
    'oZXr five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'before the end of a line that another joins to an earlier one',
    [
      [0, [2, 6, 8], 'X'],
      [1, [1, 3, 22], 'remove'],
    ],
    'one two three four five/sixelXlve',
  ],
  [
    'behind a line that another takes away with the end of it',
    [
      [0, [2, 10, 5], 'remove'],
      [1, [1, 17, 17], 'X'],
    ],
    'one two three four five/six seven eight nXve',
  ],
  [
    'in a line that another joins to both around it',
    [
      [0, [2, 10, 0], 'X'],
      [1, [1, 20, 12], 'remove'],
    ],
    'one two three four five/six seven eight nineXtwelve',
  ],
  [
    'in place of several lines of which another joins two',
    [
      [1, [1, 17, 16], 'X'],
      [0, [1, 20, 0], 'remove'],
    ],
    'one two three four five/six seven eight nXwelve',
  ],
  [
    'in place of a line that another moves down',
    [
      [0, [1, 20, 14], 'X'],
      [1, [2, 0, 0], 'enter'],
    ],
    'one two three four five/six seven eight nineXelve/',
  ],
  [
    'in a new line where another takes away the end of the old one',
    [
      [1, [0, 21, 4], 'bold'],
      [1, null, 'remove'],
      [0, [0, 21, 0], 'enter'],
      [0, [1, 0, 0], 'bold'],
      [0, null, 'X'],
      [0, [0, 20, 2], 'Y'],
      [1, null, 'take'],
    ],
    'one two three four fY/Xix seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that another parts further on, when the lines before that are parted again',
    [
      [0, [1, 10, 5], 'bold'],
      [0, [0, 23, 0], 'remove'],
      [0, null, 'settle'],
      [1, [0, 27, 0], 'enter'],
      [1, null, 'settle'],
      [0, null, 'undo'],
    ],
    'one two three four five/six /seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that another parts once more, when it is joined again',
    [
      [0, [1, 10, 5], 'bold'],
      [0, [1, 2, 0], 'enter'],
      [0, null, 'settle'],
      [1, [2, 2, 0], 'enter'],
      [1, null, 'settle'],
      [0, null, 'undo'],
    ],
    'one two three four five/six /seven eight nine/ten eleven/twelve',
  ],
  [
    'in a link of several looks that another parts',
    [
      [0, [1, 4, 11], 'link'],
      [0, [1, 6, 3], 'bold'],
      [1, [1, 7, 0], 'enter'],
    ],
    'one two three four five/six sev/en eight nine/ten eleven/twelve',
  ],
  [
    'in a line that two part',
    [
      [0, [0, 8, 5], 'bold'],
      [0, [0, 10, 0], 'enter'],
      [1, [0, 6, 0], 'enter'],
    ],
    'one tw/o th/ree four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that another joins to one which he then formats',
    [
      [1, [2, 1, 11], 'XZ'],
      [1, [1, 15, 7], 'Y'],
      [0, [1, 20, 12], 'remove'],
      [0, [1, 4, 5], 'bold'],
    ],
    'one two three four five/six seven eightYXZwelve',
  ],
  [
    'before words that another formats',
    [
      [0, [0, 0, 5], 'remove'],
      [1, [0, 4, 2], 'bold'],
      [0, null, 'take'],
      [1, null, 'take'],
      [1, null, 'Z'],
      [0, [0, 9, 4], 'bold'],
    ],
    'Zo three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'before a new line, though another parts the line before it and joins the rest to the next one',
    [
      [1, [0, 23, 0], 'enter'],
      [1, null, 'X'],
      [0, [0, 8, 0], 'enter'],
      [0, [1, 15, 0], 'remove'],
    ],
    'one two /three four fivesix seven eight nine/X/ten eleven/twelve',
  ],
  [
    'in a line that another has joined and taken away',
    [
      [0, [3, 6, 0], 'enter'],
      [1, [2, 10, 0], 'enter'],
      [0, [3, 0, 3], 'remove'],
      [0, [2, 10, 3], 'remove'],
      [1, [3, 0, 4], 'X'],
      [0, [1, 20, 14], 'remove'],
    ],
    'one two three four five/six seven eight nine/X',
  ],
  [
    'before words that another formats again',
    [
      [1, [0, 14, 9], 'bold'],
      [1, null, 'undo'],
      [1, null, 'take'],
      [0, [0, 1, 2], 'bold'],
      [1, null, 'redo'],
    ],
    'one two three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that is parted where another has made a link, and has taken that back twice',
    [
      [1, [3, 1, 5], 'link'],
      [1, null, 'undo'],
      [1, null, 'redo'],
      [1, null, 'take'],
      [1, null, 'undo'],
      [0, [3, 6, 0], 'XY'],
      [0, [3, 0, 7], 'Z'],
      [0, null, 'enter'],
      [0, null, 'W'],
    ],
    'one two three four five/six seven eight nine/ten eleven/Z/WY',
  ],
  [
    'in lines that another joins, from which somebody had moved words',
    [
      [1, [0, 2, 0], 'enter'],
      [0, [0, 23, 0], 'remove'],
      [1, [0, 1, 7], 'drag'],
      [1, null, 'take'],
      [0, null, 'take'],
      [0, [1, 11, 3], 'bold'],
      [1, null, 'undo'],
    ],
    'on/e two three four fivesix seven eight nine/ten eleven/twelve',
  ],
  [
    'behind a line that another joins to a new one, replacing all of it',
    [
      [0, [2, 10, 3], 'X'],
      [1, [2, 10, 1], 'Y'],
      [0, [1, 18, 0], 'enter'],
      [0, [2, 2, 14], 'W'],
    ],
    'one two three four five/six seven eight ni/neWYve',
  ],
  [
    'in a line to which another drags some, and part of which gets another look',
    [
      [0, [0, 4, 4], 'drag'],
      [1, [2, 5, 3], 'bold'],
      [1, null, 'take'],
    ],
    'one three four five/six seven eight nine/tetwo n eleven/twelve',
  ],
  [
    'in a line that is joined while another takes away its end',
    [
      [0, [0, 23, 0], 'remove'],
      [0, null, 'take'],
      [1, [1, 5, 17], 'remove'],
      [1, null, 'take'],
      [0, [0, 9, 0], 'enter'],
      [0, null, 'undo'],
      [0, null, 'Z'],
    ],
    'one two tZhree four fivesix sen eleven/twelve',
  ],
  [
    'at the end of a line that another joins to a new one after he has parted it',
    [
      [0, [0, 23, 0], 'enter'],
      [0, [2, 4, 5], 'bold'],
      [0, [1, 0, 6], 'X'],
      [1, [1, 20, 2], 'enter'],
      [1, null, 'Y'],
    ],
    'one two three four five/Xeven eight nine/Yen eleven/twelve',
  ],
  [
    'in place of the end of a line that another takes away behind a new link',
    [
      [0, [0, 8, 0], 'link'],
      [0, [0, 19, 17], 'remove'],
      [1, [0, 13, 14], 'Y'],
    ],
    'one two https://a.oY seven eight nine/ten eleven/twelve',
  ],
  [
    'in a new line joined to one whose beginning another joins to an earlier one',
    [
      [0, [3, 3, 2], 'bold'],
      [0, [1, 20, 15], 'X'],
      [1, [2, 10, 0], 'enter'],
      [1, [3, 0, 5], 'Y'],
    ],
    'one two three four five/six seven eight nineX/Yve',
  ],
  [
    'in a control that another takes back',
    [
      [0, [0, 3, 0], 'control'],
      [0, null, 'settle'],
      [0, null, 'undo'],
      [1, [0, 7, 0], 'X'],
    ],
    'oneX two three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in place of words that he had dropped, and that go back to another',
    [
      [0, [0, 5, 0], 'remove'],
      [0, null, 'take'],
      [1, [0, 4, 4], 'drag'],
      [1, [2, 4, 4], 'X'],
    ],
    'one to three four five/six seven eight nine/teXeleven/twelve',
  ],
  [
    'below a line that one empties and joins to the next one while another aligns it',
    [
      [0, [1, 4, 0], 'align'],
      [0, null, 'take'],
      [1, [1, 0, 20], 'remove'],
      [1, null, 'remove'],
    ],
    'one two three four five/ten eleven/twelve',
  ],
  [
    'in a line that one joins to the one before while another puts a link into it',
    [
      [0, [0, 23, 0], 'remove'],
      [0, null, 'take'],
      [1, [1, 20, 0], 'link'],
    ],
    'one two three four fivesix seven eight ninehttps://a.org/ten eleven/twelve',
  ],
  [
    'in a line that another has parted, who takes back what he has written elsewhere since',
    [
      [0, [0, 8, 3], 'bold'],
      [0, [0, 6, 9], 'XYZ'],
      [1, [0, 5, 0], 'AB'],
      [1, null, 'enter'],
      [1, [4, 1, 0], 'C'],
      [0, null, 'take'],
      [1, null, 'take'],
      [1, null, 'undo'],
    ],
    'one tAB/wXYZour five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'in a line that another takes away, though somebody aligns the next one',
    [
      [0, [0, 23, 0], 'X'],
      [1, [0, 14, 0], 'enter'],
      [0, [1, 4, 0], 'align'],
      [1, [0, 14, 15], 'remove'],
      [1, [0, 2, 1], 'Y'],
    ],
    'onY two three Xseven eight nine/ten eleven/twelve',
  ],
  ...[0, 1].map((first): [string, Deed[], string] => [
    `among words that another suggests to take away, sent by ${first} first`,
    [
      [1, [0, 1, 11], 'strike'],
      [0, [0, 5, 0], 'X'],
      [first as 0 | 1, null, 'take'],
    ],
    'o-ne tX-wo three four five/six seven eight nine/ten eleven/twelve',
  ]),
])(
  'all words that nobody has taken away are at their place, whatever two write or remove at once: %s',
  async (_where, deeds, text) => {
    const members = [await join('a', body), await join('b', body)] as const;
    const session = new Session();
    const before = members[0].binary;
    for (const [who, place, what] of deeds) {
      const { select, commands, document } = members[who];
      if (place) select(...place);
      if (what === 'strike') document.SetLocalTrackRevisions(true);
      if (what === 'enter' || what === 'link' || what === 'undo' || what === 'redo') commands[what]();
      else if (what === 'remove' || what === 'strike') commands.remove(1);
      else if (what === 'bold') commands.bold(true);
      else if (what === 'align') commands.align(2);
      else if (what === 'control') document.addControl('richText');
      else if (what === 'take') session.take(members[who]);
      else if (what === 'settle') session.settle(members);
      else if (what === 'drag') {
        const Paragraph = document.GetAllParagraphs({ All: true })[2]!;
        document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(2) }, false);
      } else commands.type(what);
    }
    session.settle(members);
    expect(members.map((one) => one.text.replaceAll(/b:|\|/g, ''))).toEqual([text, text]);
    for (let round = 0; round < 4; round++)
      for (const { commands } of members) {
        commands.undo();
        session.settle(members);
      }
    expect(members.map(({ binary }) => binary === before)).toEqual([true, true]);
  },
);

test('the halves of a parted line keep their order when another takes back that he had joined it to the one before', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 23, 0);
  a.commands.remove(1);
  session.take(a);
  b.select(1, 4, 0);
  b.commands.enter();
  a.commands.undo();
  session.settle([b, a]);
  const text = 'one two three four five/six /seven eight nine/ten eleven/twelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

test('who has begun a new line in place of words stays at its beginning while others write', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 4, 4);
  a.commands.enter();
  b.select(3, 0, 0);
  b.commands.type('X');
  session.take(b);
  session.tell(a);
  a.commands.type('Y');
  expect(a.text.replaceAll('|', '')).toMatch(/^one \/Ythree four/);
});

test('of a comment and a new paragraph in the same words nothing stays once both are taken back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  const before = a.text;
  a.select(1, 0, 2);
  a.document.edit(0, () => void a.commands.comment());
  b.select(1, 0, 5);
  b.commands.enter();
  session.take(b);
  session.settle([a, b]);
  for (const { commands } of [a, b]) {
    commands.undo();
    session.settle([a, b]);
  }
  expect([a.text, b.text]).toEqual([before, before]);
});

test('who had to give way with one step takes back those around it', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  const before = b.text;
  b.select(3, 0, 0);
  b.commands.table();
  const filled = b.text;
  for (const [index, { select, commands }] of [a, b].entries()) {
    select(0, 0, 0);
    commands.align(index);
  }
  b.select(4, 0, 0);
  b.document.EditTable('RemoveTable');
  session.take(a);
  session.settle([a, b]);
  const texts = [0, 1].map(() => {
    b.commands.undo();
    session.settle([a, b]);
    return a.text;
  });
  expect(texts).toEqual([filled, before]);
});

test('a look is as at first once all is taken back, though one had to give way with his and has given another', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  const { binary } = a;
  b.commands.align(1);
  a.commands.align(2);
  session.take(a);
  session.take(b);
  b.commands.align(0);
  a.commands.undo();
  session.settle([a, b]);
  for (let step = 0; step < 2; step++) b.commands.undo();
  session.settle([a, b]);
  expect([a.binary === binary, b.binary === binary]).toEqual([true, true]);
});

test('everybody saves copies of linked boxes alike', async () => {
  const linked = (id: string, next: string): string =>
    `<w:p><w:r><w:pict><v:rect id="${id}" style="width:99pt;height:21pt"><v:textbox style="mso-next-textbox:#${next}"><w:txbxContent>${p('in')}</w:txbxContent></v:textbox></v:rect></w:pict></w:r></w:p>`;
  const boxes = linked('one', 'two') + linked('two', '');
  const [a, b] = [await join('a', boxes + body), await join('b', boxes + body)];
  const session = new Session();
  const { document } = a;
  document.SelectAll();
  const copied = document.GetSelectedContent();
  const Paragraph = document.GetLastParagraph()!;
  document.edit(0, () => void copied.Insert({ Paragraph, ContentPos: Paragraph.Get_EndPos(false) }));
  for (const command of [null, a.commands.undo, a.commands.redo]) {
    command?.();
    session.settle([a, b]);
    expect(a.binary === b.binary).toBe(true);
  }
});

test('the words of two who type at the same place stay whole', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const session = new Session();
  for (const { select } of members) select(0, 3, 0);
  for (const letter of 'more') {
    members[0].commands.type(letter);
    members[1].commands.type(letter.toUpperCase());
    for (const member of [...members, ...members]) {
      session.tell(member);
      session.take(member);
    }
  }
  session.settle(members);
  expect(members[0].text).toMatch(/^one(moreMORE|MOREmore) two/);
  expect(members[1].text).toBe(members[0].text);
});

test('words keep their order though two part the same line, and each goes on writing where he was', async () => {
  const line = p('one two three four five');
  const [a, b] = [await join('a', line.repeat(4)), await join('b', line.repeat(4))];
  const session = new Session();
  const part = (member: Member, paragraph: number, offset: number, isBold: boolean): void => {
    member.select(paragraph, offset, isBold ? 3 : 0);
    if (isBold) member.commands.bold(true);
    else member.commands.enter();
    if (isBold) member.select(paragraph, offset + 3, 0);
    member.commands.type(member.name.toUpperCase());
  };
  const cases = [
    [false, false, 'one /Btwo /Athree four five'],
    [false, true, 'one twoB /Athree four five'],
    [true, false, 'one /Btwo thrAee four five'],
    [true, true, 'one twoB thrAee four five'],
  ] as const;
  // From the last line on, so that the numbers of the others stay.
  for (let at = cases.length - 1; at >= 0; at--) {
    const [isBold, isOtherBold, text] = cases[at]!;
    part(b, at, 4, isOtherBold);
    part(a, at, 8, isBold);
    session.take(b);
    session.settle([a, b]);
    for (const { commands } of [a, b]) commands.type('!');
    session.settle([a, b]);
    const shown = a.document.Content.slice(at, at + text.split('/').length).map((one) => one.GetText().trimEnd());
    expect(shown.join('/')).toBe(text.replace(/[AB]/g, '$&!').replaceAll(' /', '/'));
    expect(b.text).toBe(a.text);
  }
});

const bold = ({ commands }: Member): void => void commands.bold(true);
const wrap = ({ document }: Member): void => void document.addControl('richText');
const start = 'one two three four five/six seven eight nine/ten eleven/twelve';
type Place = Parameters<Member['select']>;

test.each<
  [
    what: string,
    first: readonly [Place, (member: Member) => void],
    second: readonly [Place, (member: Member) => void],
    both: string,
    withoutFirst: string,
  ]
>([
  [
    'form and field',
    [[0, 4, 3], bold],
    [[0, 4, 3], wrap],
    'one |b:two| three four five/six seven eight nine/ten eleven/twelve(two)',
    'one |two| three four five/six seven eight nine/ten eleven/twelve(two)',
  ],
  [
    'a new line in a word that gets a form',
    [[0, 6, 0], ({ commands }) => commands.enter()],
    [[0, 4, 3], bold],
    'one |b:tw/b:o| three four five/six seven eight nine/ten eleven/twelve',
    'one |b:two| three four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'a field, and the form of a word in it',
    [[0, 4, 9], wrap],
    [[0, 8, 2], bold],
    'one |two |b:th|ree| four five/six seven eight nine/ten eleven/twelve(two three)',
    'one two |b:th|ree four five/six seven eight nine/ten eleven/twelve',
  ],
  [
    'words of several lines that both delete in part',
    [[0, 8, 24], ({ commands }) => void commands.type('X')],
    [[1, 6, 17], ({ commands }) => void commands.remove(1)],
    'one two Xn eleven/twelve',
    'one two three four five/six seven eleven/twelve',
  ],
  [
    'a form, and some of its letters deleted',
    [[0, 4, 3], bold],
    [[0, 5, 2], ({ commands }) => void commands.remove(1)],
    'one |b:t| three four five/six seven eight nine/ten eleven/twelve',
    'one t three four five/six seven eight nine/ten eleven/twelve',
  ],
])('of what two do to the same words at once nothing is lost, and each takes back his own: %s', async (...row) => {
  const [, first, second, both, withoutFirst] = row;
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const [member, [place, change]] of [
    [a, first],
    [b, second],
  ] as const) {
    member.select(...place);
    change(member);
  }
  session.take(a);
  const settled = (): string => {
    session.settle([a, b]);
    expect(a.binary === b.binary).toBe(true);
    const fields = a.document.GetAllContentControls().map((control) => `(${control.GetInnerText()})`);
    return a.text + fields.join('');
  };
  // How a text is parted into runs says nothing where they look alike.
  const plain = (text: string): string => text.replace(/\|(?!b:)/g, '');
  expect(plain(settled())).toBe(plain(both));
  a.commands.undo();
  expect(plain(settled())).toBe(plain(withoutFirst));
  b.commands.undo();
  expect(plain(settled())).toBe(start);
  for (const { commands } of [b, a]) {
    commands.redo();
    session.settle([a, b]);
  }
  expect(plain(settled())).toBe(plain(both));
});

test.each([false, true])(
  'both halves of a parted line have the form that another gives it at the same moment: %s',
  async (isFirst) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    const formsOf = ({ document }: Member): unknown[] =>
      document.GetAllParagraphs({ All: true }).map(({ Pr }) => [Pr.Jc, Pr.NumPr?.Lvl]);
    const before = formsOf(a);
    a.select(0, 7, 0);
    a.commands.enter();
    a.select(3, 3, 0);
    a.commands.enter();
    b.select(0, 3, 0);
    b.commands.align(2);
    b.select(2, 3, 0);
    b.commands.list('bullet');
    session.settle(isFirst ? [a, b] : [b, a]);
    const plain = [undefined, undefined];
    const aligned = [2, undefined];
    const listed = [undefined, 0];
    for (const member of [a, b]) expect(formsOf(member)).toEqual([aligned, aligned, plain, listed, listed, plain]);
    for (const { commands } of [b, b, a, a]) {
      commands.undo();
      session.settle([a, b]);
    }
    for (const member of [a, b]) expect(formsOf(member)).toEqual(before);
  },
);

test('a line that somebody parts in a field stays whole when another takes the field from around it', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(0, 0, 45);
  b.document.addControl('richText');
  session.settle([a, b]);
  const [field] = b.document.GetAllContentControls();
  expect(field!.GetInnerText()).toContain('nine');
  a.select(0, 7, 0);
  a.commands.enter();
  b.document.removeControl(field!, false);
  session.take(a);
  session.settle([a, b]);
  for (const { text, document } of [a, b])
    expect([text.replaceAll('|', ''), document.GetAllContentControls()]).toEqual([start.replace('two ', 'two/ '), []]);
});

test('the first letter of a line, made large, is there again once that is taken back', async () => {
  const a = await join('a', body);
  a.select(0, 0, 0);
  a.document.AddDropCap(1);
  expect(a.text).toMatch(/one\/?|ne two/);
  a.commands.undo();
  expect(a.text).toBe(start);
});

test('who has nothing left to take back of a step, for others have deleted it, goes on to the one before', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const [paragraph, text] of ['first', 'second'].entries()) {
    a.select(paragraph, 0, 0);
    a.commands.type(text);
    session.settle([a, b]);
  }
  b.select(1, 0, 6);
  b.commands.remove(1);
  session.settle([a, b]);
  a.commands.undo();
  expect(a.text).toBe('one two three four five/six seven eight nine/ten eleven/twelve');
});

test('a word that was sent letter by letter is taken back and brought back as one', async () => {
  const a = await join('a', body);
  const session = new Session();
  a.select(0, 3, 0);
  for (const letter of 'more') {
    a.commands.type(letter);
    session.take(a);
    session.tell(a);
  }
  a.commands.undo();
  expect(a.text).toMatch(/^one two/);
  a.commands.redo();
  expect(a.text).toMatch(/^onemore two/);
  a.commands.undo();
  expect(a.text).toMatch(/^one two/);
  // Its letters keep their order, though what stood around them is gone by now.
  session.take(a);
  const b = await join('b', body);
  session.tell(b);
  b.select(0, 1, 4);
  b.commands.remove(1);
  session.take(b);
  session.tell(a);
  a.commands.redo();
  expect(a.text).toMatch(/^omorewo/);
});

test('what somebody had done when his page went is made again where it belongs, as his own', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 8, 0);
  a.commands.type('LAST');
  a.select(1, 3, 0);
  a.commands.enter();
  a.commands.list('bullet');
  a.shared.Send_Changes(true);
  const [left] = a.sent;
  if (left?.type !== 'saveChanges') throw new Error('nothing was sent');
  b.select(0, 3, 0);
  b.commands.type('BEFORE');
  session.take(b);
  const again = await join('c', body);
  // He has begun to write before the list was there.
  again.select(0, 8, 0);
  again.commands.type('new');
  again.shared.receive({ type: 'ownChanges', member: 'a', changes: left.changes });
  session.settle([again, b]);
  expect(b.text).toMatch(/^oneBEFORE two (newLAST|LASTnew)three four five\/six\/ seven/);
  expect(again.binary === b.binary).toBe(true);
  again.commands.undo();
  again.commands.undo();
  again.commands.undo();
  session.settle([again, b]);
  expect(b.text).toMatch(/^oneBEFORE two LASTthree four five\/six seven/);
});

test('who keeps his changes back holds what they concern until he saves, and who was later takes his step back', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  for (const { shared } of members) shared.isFast = false;
  a.select(0, 3, 0);
  a.commands.type('A');
  b.select(0, 7, 0);
  b.commands.type('B');
  b.select(1, 3, 0);
  b.commands.type('C');
  session.answer(members);
  b.shared.settleLocks();
  expect(b.text).toBe(b.text.replace('B', ''));
  expect(b.text).toContain('sixC');
  b.select(0, 7, 0);
  const alignment = (): unknown => (b.document.Content[0] as Paragraph).Pr.Jc;
  b.commands.align(2);
  expect(alignment()).toBe(undefined);
  // What is replaced in all of the text leaves out what others hold.
  b.document.Search({ Text: 've', MatchCase: true, WholeWords: false } as CSearchSettings);
  b.document.ReplaceSearchElement('VE', true);
  expect(b.text).toContain('five');
  expect(b.text).toContain('seVEn');
  // Letters of who shares at once are in nobody's way.
  b.shared.isFast = true;
  b.commands.type('D');
  expect(b.text).toContain('D');
  a.shared.Send_Changes();
  session.answer(members);
  b.commands.align(2);
  expect(alignment()).toBe(2);
});

test('of two who give something the same look at the same moment, the first has it, and all words stay', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  a.select(0, 0, 3);
  a.commands.bold(true);
  a.commands.align(1);
  a.select(1, 4, 0);
  a.commands.type('A');
  for (const [paragraph, align] of [
    [1, 0],
    [0, 2],
  ] as const) {
    b.select(paragraph, 5, 0);
    b.commands.align(align);
    b.commands.type('B');
    b.commands.enter();
    b.commands.type('C');
  }
  session.settle(members);
  expect(a.text).toBe(b.text);
  expect(a.text).toMatch(/^b:one\| .*B\/C.*A.*B\/C/);
  const alignments = (b.document.Content as Paragraph[]).map(({ Pr }) => Pr.Jc);
  expect([alignments[0], alignments[2]]).toEqual([1, 0]);
});

test('of two who change one level of a list at the same moment, the first has it, and different levels have room', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  a.select(0, 0, 3);
  a.commands.list('number');
  session.settle(members);
  const listOf = ({ document }: Member) =>
    document.GetNumbering().GetNum((document.Content[0] as Paragraph).GetNumPr()!.NumId!)!;
  const starts = (): unknown[] => members.map((member) => [0, 1].map((level) => listOf(member).GetLvl(level)!.Start));
  const start = (member: Member, level: number, first: number): void => {
    member.document.edit(0, () => listOf(member).SetLvlStart(level, first));
  };
  start(a, 0, 5);
  start(b, 0, 7);
  session.settle(members);
  expect(starts()).toEqual([
    [5, 1],
    [5, 1],
  ]);
  start(a, 0, 3);
  start(b, 1, 8);
  session.settle(members);
  expect(starts()).toEqual([
    [3, 8],
    [3, 8],
  ]);
  a.commands.undo();
  session.settle(members);
  expect(starts()).toEqual([
    [5, 8],
    [5, 8],
  ]);
});

test('two looks that one paragraph gets at the same moment stand beside each other, and each goes alone', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  const looks = (): unknown[] => [(b.document.Content[0] as Paragraph).Pr.Jc, b.text.split('/')[0], a.text === b.text];
  a.select(0, 0, 3);
  a.commands.bold(true);
  a.commands.align(2);
  b.select(0, 0, 3);
  b.commands.look({ FontSize: 20 });
  session.settle(members);
  expect(looks()).toEqual([2, 'b20:one| two three four five', true]);
  for (const _ of [1, 2]) a.commands.undo();
  session.settle(members);
  expect(looks()).toEqual([undefined, '20:one| two three four five', true]);
  // Of the same look, only one holds. The other can be had once it is gone.
  a.commands.align(2);
  b.commands.align(1);
  session.settle(members);
  a.commands.undo();
  session.settle(members);
  b.commands.redo();
  session.settle(members);
  expect(looks()[0]).toBe(1);
});

test('a line with a comment comes back as a whole when a link in it has gone before', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const { text } = a;
  const session = new Session();
  b.select(2, 10, 7);
  b.commands.comment();
  b.select(2, 10, 7);
  b.commands.type('X');
  a.select(3, 6, 0);
  a.commands.link();
  b.select(1, 5, 18);
  b.commands.type('Y');
  b.commands.undo();
  for (const { commands } of [a, b]) {
    session.settle(members);
    commands.undo();
  }
  session.settle(members);
  expect([a.text, b.text]).toEqual([text, text]);
});

test('a look that comes again is not that of words that another undo has joined to its text meanwhile', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  for (const [member, look] of [
    [a, { Bold: true }],
    [b, { FontSize: 20 }],
  ] as const) {
    member.select(0, 0, 3);
    member.commands.look(look);
    session.settle(members);
  }
  for (const step of [b.commands.undo, a.commands.undo, b.commands.redo]) {
    step();
    session.settle(members);
  }
  expect([a.text, b.text].map((text) => text.split('/')[0])).toEqual(Array(2).fill('one two three four five'));
});

test('words typed into letters whose new form gives way stay in sight', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  a.select(1, 0, 20);
  a.commands.look({ FontSize: 8 });
  session.take(a);
  b.select(1, 0, 3);
  b.commands.look({ FontSize: 20 });
  b.select(1, 2, 0);
  b.commands.type('more');
  session.settle(members);
  expect(a.text.split('/')[1]).toBe('8:simorex seven eight nine');
  expect(b.text).toBe(a.text);
});

test('a comment that its author has taken back stays away when another undoes that he had deleted it, too', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const said = (): string[] => Object.keys(b.document.Comments.GetAllComments());
  const texts = new Session();
  a.select(0, 4, 3);
  a.commands.comment();
  texts.settle([a, b]);
  a.commands.undo();
  b.document.edit(0, () => b.document.RemoveComment(said()[0]!));
  texts.settle([a, b]);
  b.commands.undo();
  expect(said()).toEqual([]);

  const [c, d] = [await joinSlides('a'), await joinSlides('b')];
  const slides = new Session();
  c.say();
  slides.settle([c, d]);
  c.document.Document_Undo();
  d.document.removeComments(new Set(d.document.placedComments().map(({ comment }) => comment.Id)));
  slides.settle([c, d]);
  d.document.Document_Undo();
  expect(d.comments).toEqual([]);
});

test('a comment that somebody answers stays where it is, whoever takes it away at that moment or later', async () => {
  const said = ({ document }: Member): string[] =>
    Object.values(document.Comments.GetAllComments()).map(({ Data }) => `${Data.m_sText} ${Data.m_aReplies.length}`);
  for (const isFirst of [true, false]) {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    a.select(0, 4, 3);
    a.commands.comment();
    session.settle([a, b]);
    const { text } = a;
    const { document } = b;
    const [comment] = Object.values(document.Comments.GetAllComments());
    const answered = comment!.Data.Copy();
    answered.m_aReplies.push(answered.Copy());
    document.edit(0, () => document.EditComment(comment!.Id, answered));
    a.document.edit(0, () => a.document.RemoveComment(comment!.Id));
    session.take(isFirst ? a : b);
    session.settle([a, b]);
    expect([said(a), said(b), a.text, b.text]).toEqual([['why? 1'], ['why? 1'], text, text]);
    // Whose comment it was takes back the step that had made it.
    a.commands.undo();
    session.settle([a, b]);
    expect([said(b), b.text]).toEqual([['why? 1'], text]);
  }
});

test('what no editor sends changes nothing for others, who go on', async () => {
  const a = await join('a', body);
  const session = new Session();
  const [first, second] = a.document.Content as [Paragraph, Paragraph];
  const run = first.Content[0]!.Get_Id();
  const text = a.document.Get_Id();
  const all = a.document.Content.map((paragraph) => paragraph.Get_Id());
  const { text: before, binary } = a;
  type Item = readonly [position: number, id: string];
  const broken: [what: string, owner: string, type: number, items: readonly Item[]][] = [
    ['no text is left', text, items.historyitem_Document_RemoveItem, all.map((id) => [0, id])],
    [
      'a paragraph without its mark',
      first.Get_Id(),
      items.historyitem_Paragraph_RemoveItem,
      [
        [1, first.Content[1]!.Get_Id()],
        [0, run],
      ],
    ],
    ['a run among paragraphs', text, items.historyitem_Document_AddItem, [[0, run]]],
    ['a paragraph twice', text, items.historyitem_Document_AddItem, [[2, all[0]!]]],
    ['a run within itself', run, items.historyitem_Paragraph_AddItem, [[0, run]]],
    ['a place before the first', text, items.historyitem_Document_AddItem, [[-1, second.Get_Id()]]],
    ['a place far behind the last', text, items.historyitem_Document_RemoveItem, [[2 ** 31 - 1, run]]],
    ['an unknown object', 'nobody', items.historyitem_Document_RemoveItem, [[0, all[0]!]]],
  ];
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  for (const [what, owner, type, list] of broken) {
    const writer = new CMemory();
    writer.WriteWithLen(null, () => {
      writer.WriteString2(owner);
      writer.WriteLong(type);
      writer.WriteBool([items.historyitem_Document_AddItem, items.historyitem_Paragraph_AddItem].includes(type));
      writer.WriteBool(false);
      writer.WriteLong(list.length);
      for (const [position, id] of list) {
        writer.WriteLong(position);
        writer.WriteString2(id);
      }
    });
    session.entries.push({ member: 'eve', changes: [writer.GetDataUint8()] });
    session.tell(a);
    expect(a.text, what).toBe(before);
  }
  errors.mockRestore();
  expect(a.binary === binary).toBe(true);
  a.select(0, 3, 0);
  a.commands.type('more');
  expect(a.text).toMatch(/^onemore two/);
});

test('who sends once more what another has made takes nothing from him', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 5, 0);
  a.commands.enter();
  session.settle([a, b]);
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  session.entries.push({ member: 'eve', changes: session.entries[0]!.changes });
  session.settle([a, b]);
  errors.mockRestore();
  b.select(1, 3, 0);
  b.commands.type('more');
  session.settle([a, b]);
  expect(a.text).toMatch(/^one t\/wo morethree four five\//);
  expect(b.text).toBe(a.text);
});

test('a clause that somebody moves has the same bookmark for everybody', async () => {
  const marked = `<w:bookmarkStart w:id="5" w:name="rent"/><w:r><w:t>six</w:t></w:r><w:bookmarkEnd w:id="5"/>`;
  const file = `${p('one')}<w:p>${marked}</w:p>${p('two')}`;
  const [a, b] = [await join('a', file), await join('b', file)];
  a.select(1, 0, 4);
  const first = a.document.Content[0] as Paragraph;
  expect(a.document.dropSelectedText({ Paragraph: first, ContentPos: first.Get_StartPos() }, false)).toBe(true);
  new Session().settle([a, b]);
  expect(b.text).toBe('six/one/two');
  expect(b.binary).toBe(a.binary);
});

test('a picture that two drag elsewhere at the same moment is there once, where the first one put it', async () => {
  const square =
    '<w:r><w:pict><v:rect style="position:absolute;width:30pt;height:20pt"><w10:wrap type="square"/></v:rect></w:pict></w:r>';
  const texts = ['one', 'two', 'three', 'four'].map((word) => p(`${word} `.repeat(60)));
  const file = texts.join('').replace('<w:r>', `${square}<w:r>`);
  const [a, b] = [await join('a', file), await join('b', file)];
  const session = new Session();
  const places = (): string[][] =>
    [a, b].map(({ document }) =>
      document.GetAllDrawingObjects().map((holder) => holder.Get_ParentParagraph()!.GetText().split(' ')[0]!),
    );
  const move = ({ document }: Member, index: number): void => {
    const { Left: left, Top: top } = (document.Content[index] as Paragraph).Get_PageBounds(0);
    const place = { x: left, y: top + 1, left, top: top + 1, page: 0 };
    document.changeDrawings(0, () => {
      document.moveDrawingInText(document.GetAllDrawingObjects()[0]!.GraphicObj!, place);
    });
  };
  move(a, 2);
  move(b, 3);
  session.settle([a, b]);
  expect([places(), a.binary === b.binary]).toEqual([[['three'], ['three']], true]);
  a.document.Document_Undo();
  session.settle([a, b]);
  expect([places(), a.binary === b.binary]).toEqual([[['one'], ['one']], true]);
});

test.each([true, false])(
  'who accepts what another is just writing accepts the letters that he has seen',
  async (isLate) => {
    const [a, b] = [await join('a', p('one')), await join('b', p('one'))];
    const session = new Session();
    const runs = (): string[] =>
      [a, b].map(({ document }) =>
        (document.Content[0] as Paragraph).Content.flatMap((run) =>
          run.IsRun() && run.GetText() ? `${run.GetReviewType()}${run.GetText()}` : [],
        ).join(),
      );
    b.document.SetLocalTrackRevisions(true);
    b.select(0, 3, 0);
    b.commands.type('X');
    session.settle([a, b]);
    a.document.AcceptAllRevisionChanges();
    b.commands.type('Y');
    session.take(isLate ? b : a);
    session.settle([a, b]);
    expect(runs()).toEqual(Array(2).fill('0one,0X,2Y'));
    b.commands.undo();
    session.settle([a, b]);
    expect(runs()).not.toContain('0one,0X,2Y');
    expect(a.binary).toBe(b.binary);
  },
);

test.each(['', 'A1'])('what an empty control asks is the same for everybody: %s', async (name) => {
  const control = `<w:sdt><w:sdtPr><w:placeholder><w:docPart w:val="${name}"/></w:placeholder><w:text/></w:sdtPr><w:sdtContent>${p('filled')}</w:sdtContent></w:sdt>`;
  const part = `<w:docPart><w:docPartPr><w:name w:val="A1"/></w:docPartPr><w:docPartBody>${p('Your name')}</w:docPartBody></w:docPart>`;
  const glossary = `<w:glossaryDocument xmlns:w="${namespaces.w}"><w:docParts>${part}</w:docParts></w:glossaryDocument>`;
  const file = makeDocx({
    body: control + p('end'),
    files: { 'word/glossary/document.xml': new TextEncoder().encode(glossary) },
    links: { blocks: ['glossaryDocument', 'glossary/document.xml'] },
  });
  const [a, b] = [new (await engineOf('a')).Member('a', file), new (await engineOf('b')).Member('b', file)];
  const session = new Session();
  const prompts = (): string[] =>
    [a, b].map(({ document }) => document.GetAllContentControls()[0]!.GetPlaceholderText());
  const [before] = prompts();
  a.document.edit(0, () => a.document.GetAllContentControls()[0]!.SetPlaceholderText('Your street'));
  session.settle([a, b]);
  expect([prompts(), a.binary === b.binary]).toEqual([['Your street', 'Your street'], true]);
  a.document.Document_Undo();
  session.settle([a, b]);
  expect(prompts()).toEqual([before, before]);
});

test('an equation that somebody inserts is the same for everybody, whoever tracks his changes', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  b.document.SetLocalTrackRevisions(true);
  a.select(0, 3, 0);
  a.document.AddParaMath(0);
  new Session().settle([a, b]);
  expect(b.binary).toBe(a.binary);
});

test('an equation keeps its letters when another joins the lines around it at that moment', async () => {
  const row = `<w:tr>${`<w:tc>${p('cell')}</w:tc>`.repeat(2)}</w:tr>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid>${row}${row}</w:tbl>`;
  const start = p('one two') + table + p('rst uvw') + p('xyz');
  const [a, b] = [await join('a', start), await join('b', start)];
  a.select(7, 7, 8);
  a.commands.table();
  a.select(3, 11, 8);
  a.commands.type('new');
  a.select(4, 7, 5);
  a.document.AddParaMath(0);
  b.select(5, 3, 5);
  b.commands.remove(1);
  new Session().settle([a, b]);
  expect(b.binary).toBe(a.binary);
});

test.each([true, false])(
  'words stay that one writes into lines which another takes away before he has seen them; else he is told, and can write them again: %s',
  async (isFirst) => {
    const members = [await join('a', body), await join('b', body)] as const;
    const [a, b] = members;
    const session = new Session();
    a.select(1, 4, 0);
    a.commands.type('new ');
    b.select(0, 20, 30);
    b.commands.remove(1);
    session.settle(isFirst ? members : [b, a]);
    const text = isFirst ? 'one two three four fnew leven/twelve' : 'one two three four fleven/twelve';
    expect(members.map((one) => one.text.replaceAll('|', ''))).toEqual([text, text]);
    expect(a.told.includes('kwe_onTextRemoved')).toBe(!isFirst);
    if (isFirst) return;
    a.select(1, 0, 3);
    a.offer!();
    session.settle(members);
    expect(b.text.replaceAll('|', '')).toBe('one two three four fleven/twenew lve');
  },
);

test.each(['RemoveTable', 'RemoveTableRow', 'RemoveTableColumn'] as const)(
  'what somebody has written in a table stays when another takes it away before he has seen that: %s',
  async (removal) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    a.select(1, 0, 0);
    a.commands.table();
    a.select(2, 0, 0);
    a.commands.type('old ');
    session.settle([a, b]);
    b.select(2, 0, 0);
    b.document.EditTable(removal);
    a.select(2, 0, 0);
    a.commands.type('kept');
    session.take(a);
    session.settle([a, b]);
    expect([a.text === b.text, a.text.includes('kept')]).toEqual([true, true]);
    expect(b.told).toContain('kwe_onOverruled');
    b.offer!();
    session.settle([a, b]);
    expect([a.text === b.text, a.text.includes('kept')]).toEqual([true, false]);
  },
);

test.each([
  ['cuts', ({ commands }: Member) => commands.cut(), ''],
  ['types over', ({ commands }: Member) => commands.type('X'), 'X'],
])('who %s a text with a table leaves the words there that another has just written', async (_how, remove, typed) => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 0, 0);
  a.commands.table();
  a.select(2, 0, 0);
  a.commands.type('old ');
  session.settle([a, b]);
  b.select(3, 0, 0);
  b.commands.type('mine');
  b.select(0, 8, 60);
  remove(b);
  a.select(2, 2, 0);
  a.commands.type('new');
  session.take(a);
  session.settle([a, b]);
  expect([a.text, b.text]).toEqual(Array(2).fill(`one two ${typed}/new////`));
  b.commands.undo();
  session.settle([a, b]);
  const text = 'one two three four five/six seven eight nine/olnewd /mine///ten eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

test.each([
  ['', [3]],
  [', though the other drags them on', [3, 1]],
])(
  'words that two drag elsewhere at the same moment are there once, where the first one put them%s',
  async (_how, places) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    const drag = ({ select, document }: Member, indexes: readonly number[]): void => {
      select(0, 4, 4);
      for (const index of indexes) {
        const Paragraph = document.Content[index] as Paragraph;
        document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
      }
    };
    drag(a, [2]);
    drag(b, places);
    session.settle([a, b]);
    const text = 'one three four five/six seven eight nine/two |ten eleven/twelve';
    expect([a.text, b.text]).toEqual([text, text]);
    expect(b.told).toContain('kwe_onOverruled');
  },
);

test('words are there once that one drags elsewhere and deletes there, though another has dragged them first', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const [index, { select, document }] of [a, b].entries()) {
    select(0, 4, 4);
    const Paragraph = document.Content[2 + index] as Paragraph;
    document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
  }
  b.commands.remove(1);
  session.settle([a, b]);
  b.commands.undo();
  session.settle([a, b]);
  const text = 'one three four five/six seven eight nine/two |ten eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

test('who parts a line whose end another replaces together with the next one has what remains below', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(1, 20, 2);
  b.commands.type('XYZ');
  a.select(1, 20, 14);
  a.commands.type('W');
  b.select(1, 21, 0);
  b.commands.enter();
  session.take(a);
  session.settle([b, a]);
  const text = 'one two three four five/six seven eight nineX/YZWelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

test('who writes where he had dropped words that went back to another writes on there', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(3, 0, 4);
  const [Paragraph] = b.document.Content as [Paragraph];
  b.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(7) }, false);
  b.select(1, 0, 0);
  b.commands.type('X');
  a.select(3, 0, 6);
  a.commands.type('Y');
  session.take(a);
  session.tell(b);
  a.select(0, 7, 6);
  a.commands.bold(true);
  a.commands.type('Z');
  b.select(0, 8, 5);
  b.commands.bold(true);
  b.select(0, 10, 0);
  b.commands.type('W');
  b.select(0, 7, 3);
  b.commands.remove(1);
  session.settle([a, b]);
  const text = 'one twoZW four five/Xsix seven eight nine/ten eleven/Y';
  expect([a.text, b.text].map((one) => one.replaceAll(/\||b:/g, ''))).toEqual([text, text]);
});

test.each<[what: string, change: (member: Member) => void, text: string]>([
  ['writes', ({ commands }) => commands.type('Z'), 'Z'],
  ['puts a link', ({ commands }) => commands.link(), 'https://a.org'],
])(
  'who writes in place of letters that have gone back there replaces just these, though another %s between them',
  async (_what, change, text) => {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    a.select(0, 4, 3);
    a.commands.type('X');
    session.take(a);
    b.select(0, 4, 9);
    const Paragraph = b.document.Content[3] as Paragraph;
    b.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
    b.select(1, 0, 0);
    b.commands.type('Y');
    session.tell(b);
    b.select(0, 9, 2);
    b.commands.type('W');
    a.select(0, 7, 0);
    change(a);
    session.settle([a, b]);
    const all = `one X t${text}hrW four five/Ysix seven eight nine/ten eleven/twelve`;
    expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([all, all]);
  },
);

test('who writes at the beginning of a line in place of words that went back to another is still there', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const [{ select, document }, at] of [
    [a, 2],
    [b, 3],
  ] as const) {
    select(0, 4, 4);
    const Paragraph = document.Content[at] as Paragraph;
    document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
  }
  b.select(3, 0, 4);
  b.commands.remove(1);
  b.commands.type('X');
  session.settle([a, b]);
  expect([a, b].map(({ text }) => text.replaceAll('|', ''))).toEqual(
    Array(2).fill('one three four five/six seven eight nine/two ten eleven/Xtwelve'),
  );
});

test('words stay that somebody writes in a control that he has just dragged elsewhere, while others write', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 0, 0);
  a.commands.type('X');
  session.take(a);
  b.select(0, 4, 3);
  b.document.addControl('text');
  const Paragraph = b.document.Content[3] as Paragraph;
  b.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(1) }, false);
  b.commands.type('Y');
  session.tell(b);
  expect(b.text.replaceAll('|', '')).toMatch(/Xsix.*tYwelve$/);
});

test('the cursor stays behind words that another has replaced and brought back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 6, 0);
  b.select(0, 2, 10);
  b.commands.type('X');
  b.commands.undo();
  session.take(b);
  session.tell(a);
  a.commands.type('Y');
  expect(a.text.replaceAll('|', '')).toMatch(/^one twYo three/);
});

test.each<[what: string, add: (member: Member) => unknown]>([
  ['a drawn text box', ({ document }) => document.getGraphicController(0)!.addUsualShape('textRect')],
  [
    'a parted cell of a row that stays on one page',
    ({ document, commands, select }) => {
      commands.table();
      select(0, 0, 0);
      const table = document.Content.find((one) => one.IsTable()) as CTable;
      document.edit(0, () => table.Content[0]!.SetCantSplit(true));
      document.EditTable('SplitTableCells', 1, 2);
    },
  ],
])('others save %s as who has made it does', async (_what, add) => {
  const [a, b] = [await join('a', body), await join('b', body)];
  a.select(0, 0, 0);
  add(a);
  new Session().settle([a, b]);
  expect(b.binary === a.binary).toBe(true);
});

test('two who begin to write in the same empty shape at once both find their words there', async () => {
  const shape = '<w:r><w:pict><v:rect style="width:60pt;height:30pt"/></w:pict></w:r>';
  const file = p('one').replace('<w:r>', `${shape}<w:r>`);
  const members = [await join('a', file), await join('b', file)] as const;
  const session = new Session();
  const before = members[0].binary;
  for (const { document, commands, name } of members) {
    document.GetAllDrawingObjects()[0]!.SelectAsDrawing();
    commands.type(name.repeat(3));
  }
  session.settle(members);
  const texts = members.map(({ document }) =>
    document.getParagraphsOfAllTexts({ All: true }).map((paragraph) => paragraph.GetText().trim()),
  );
  expect(texts).toEqual(Array(2).fill(['aaa', 'bbb', 'one']));
  for (const { commands } of [...members, ...members]) {
    commands.undo();
    session.settle(members);
  }
  expect(members.map(({ binary }) => binary === before)).toEqual([true, true]);
});

test('who has selected several notes goes on with others when one of these is taken back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const place of [1, 0]) {
    a.select(place, 3, 0);
    a.commands.note();
  }
  session.settle([a, b]);
  a.document.Footnotes.SelectAll();
  b.select(2, 0, 0);
  b.commands.type('X');
  session.settle([a, b]);
  a.commands.undo();
  b.commands.type('Y');
  session.settle([a, b]);
  expect(a.text).toBe(b.text);
  expect(a.text).toMatch(/XYten/);
});

test('words stay in a line that another parts and takes away before he has seen them, and nobody is told otherwise', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 8, 0);
  a.commands.type('new ');
  b.select(1, 4, 0);
  b.commands.enter();
  b.select(1, 2, 22);
  b.commands.remove(1);
  session.take(a);
  session.settle([a, b]);
  expect([b.text.includes('new'), a.told.includes('kwe_onTextRemoved')]).toEqual([true, false]);
});

test('a line that is given another look while it is joined to the one before leaves that as it was', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 0, 0);
  a.commands.align(0);
  session.settle([a, b]);
  const before = a.binary;
  a.select(0, 20, 24);
  a.commands.remove(1);
  b.select(1, 4, 0);
  b.commands.look({ FontSize: 20 });
  b.commands.type('X');
  b.commands.align(2);
  session.take(a);
  for (const { commands } of [a, b, b, b]) {
    session.settle([a, b]);
    commands.undo();
  }
  session.settle([a, b]);
  expect([a.binary === before, b.binary === before]).toEqual([true, true]);
});

test('the cursor stays before the word that it is at, though another replaces what was before that', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(3, 2, 4);
  a.commands.remove(1);
  a.commands.type('XYZ');
  b.select(3, 1, 4);
  b.commands.type('AB');
  session.take(b);
  a.select(3, 2, 0);
  a.commands.remove(1);
  session.tell(a);
  expect(a.document.getTextAfterCursor(2)).toBe('YZ');
});

test('the cursor stays at the end of a line with a comment while another joins the next one to it', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(2, 10, 4);
  b.commands.remove(1);
  session.take(b);
  a.select(2, 10, 0);
  a.commands.comment();
  a.select(2, 10, 0);
  session.tell(a);
  a.commands.type('X');
  expect(a.text.replaceAll('|', '')).toMatch(/ten elevenXlve$/);
});

const place = 'position:absolute;width:30pt;height:20pt;margin-left';
const shapes = `<w:p>${[0, 50, 100].map((left) => `<w:r><w:pict><v:rect style="${place}:${left}pt"/></w:pict></w:r>`).join('')}</w:p>`;
test.each<[string, (members: Member[], session: Session) => Promise<void> | void]>([
  ['one of them with a third', () => {}],
  [
    'one turns the group and takes it apart again',
    ([, { document }]) => {
      const controller = document.getGraphicController(0)!;
      controller.flipDrawings(true);
      controller.unGroup();
    },
  ],
  [
    'one opens the page anew',
    async (members, session) => {
      const goOn = session.leave(members[1]!);
      members[1] = await join('d', shapes);
      goOn(members[1]);
    },
  ],
])('drawings that two group at the same moment are there once: %s', async (_, goOn) => {
  const members = [await join('a', shapes), await join('b', shapes)];
  for (const [index, { document }] of members.entries()) {
    document.SelectDrawings(document.GetAllDrawingObjects().slice(1 - index));
    document.getGraphicController(0)!.createGroup();
  }
  const session = new Session();
  await goOn(members, session);
  session.settle(members);
  const sizes = members.map(({ document }) => document.GetAllDrawingObjects().map((one) => one.getLeaves().length));
  expect(sizes.map((each) => each.sort())).toEqual([
    [1, 2],
    [1, 2],
  ]);
  expect(members[0]!.binary === members[1]!.binary).toBe(true);
});

test('a move to or from the end of a text goes to others while changes are tracked', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  a.select(0, 0, 0);
  a.commands.type('X');
  a.document.SetLocalTrackRevisions(true);
  a.select(3, 6, 5);
  const Paragraph = a.document.Content[2] as Paragraph;
  a.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(2) }, false);
  const { text } = a;
  new Session().settle([a, b]);
  expect([a.text, b.text]).toEqual([text, text]);
});

test('an equation that somebody has taken out again stays away, and he writes on there, though another joins the line to the one before', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(1, 1, 0);
  b.document.edit(0, () => void b.document.AddParaMath(0));
  b.select(1, 3, 3);
  b.commands.remove(1);
  a.select(0, 23, 3);
  a.commands.type('X');
  session.take(a);
  session.tell(b);
  b.commands.type('Y');
  session.settle([a, b]);
  expect([a, b].map(({ document }) => document.GetAllContentControls().length)).toEqual([0, 0]);
  const text = 'one two three four fiveXY seven eight nine/ten eleven/twelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

test('what somebody writes behind his comment stays together while one moves the line and another replaces it', async () => {
  const members = [await join('a', body), await join('b', body), await join('c', body)] as const;
  const [a, b, c] = members;
  const session = new Session();
  a.select(2, 10, 0);
  a.commands.comment();
  a.commands.type('X');
  c.select(2, 10, 2);
  const Paragraph = c.document.Content[2] as Paragraph;
  c.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(1) }, false);
  session.take(c);
  a.select(2, 12, 0);
  a.commands.type('Y');
  b.select(1, 20, 13);
  b.commands.type('Z');
  session.take(b);
  session.settle(members);
  const text = 'one two three four five/six seven eight nineZ/tXYwelve';
  expect(members.map((one) => one.text.replaceAll('|', ''))).toEqual([text, text, text]);
});

test('what an undo makes whole among others is no suggestion of who tracks changes', async () => {
  const { document } = await join('a', body);
  document.SetLocalTrackRevisions(true);
  const line = document.Content[0] as Paragraph;
  document.changeBack(() => {
    line.RemoveFromContent(line.Content.length - 1, 1);
    document.mendStructure([], new Set([line]));
    return null;
  });
  expect(line.GetReviewType()).toBe(reviewtype_Common);
  expect(document.GetLocalTrackRevisions()).toBe(true);
});

test('nothing waits for the document where others only look around and write messages', async () => {
  const { shared } = await join('a', body);
  shared.receive({ type: 'cursor', member: 'b', cursor: '' });
  shared.receive({ type: 'message', member: 'b', time: 0, message: 'Hello' });
  expect(shared.Have_OtherChanges()).toBe(false);
});
