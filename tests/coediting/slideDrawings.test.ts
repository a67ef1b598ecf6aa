/*
 * Checks that two or three people who change the same slides at once end up with the same
 * presentation. Members join from one file, edit their own documents and exchange the changes
 * through a Session, where the one taken or listed first has the say if changes clash. Many cases
 * compare the members' binary, which also shows differences that no frame or text would. Drawings
 * are found by their position in spTree, which grouping, removing and reordering alter, so they
 * are looked up anew after an exchange. Files give places in points while getFrame returns
 * millimetres, so results are rounded.
 */
import { expect, test, vi } from 'vitest';
import type { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import { CHyperlinkProperty } from '#pravik/common/interaction/CHyperlinkProperty.ts';
import type { CGraphicFrame } from '#pravik/common/shapes/objects/CGraphicFrame.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { SmartArt } from '#pravik/common/smartart/SmartArt.ts';
import { CTiming } from '#pravik/slide/model/CTiming.ts';
import { EffectSequences } from '#pravik/slide/timing/EffectSequences.ts';
import { addClickEffect } from '#pravik/slide/timing/slideEffects.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import { box, type DeckLook, p as line, slideFile } from '../slideFile.ts';
import { Session } from './coEditingSession.ts';
import type { SlideMember } from './coEditingSlides.ts';
import { engineOf, joinSlides, joinWithDiagram } from './sharedSlides.ts';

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
  // This is kept before a hears anything from b. Comparing with it later shows that b's 100 leaves
  // no trace in either copy, and not merely that the two agree.
  const wanted = a.binary;
  session.settle([a, b]);
  expect([a, b].map(({ binary }) => binary === wanted)).toEqual([true, true]);
  // Taking back the 200 must lead to the state before both changes. The 100 that gave way must not
  // come up again in its place.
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
  // Places in the group count from its own corner, where the first shape stands, so an offset of
  // 20 moves that shape by 20 on the slide, from about 35 to 55.
  b.document.changeDrawings(0, () => moved!.spPr!.xfrm!.setOffX(20));
  session.settle([a, b]);
  // This dissolves the group that b has worked in meanwhile. The shape's offset in the group has
  // to be turned into a place on the slide, including the 20 that b has added.
  a.document.Document_Undo();
  session.settle([a, b]);
  expect([places(a), places(b)]).toEqual([
    [before[0]! + 20, before[1]],
    [before[0]! + 20, before[1]],
  ]);
});

/** Two shapes, and a connector between them. */
function connectedFile(change = (shapes: string): string => shapes, look: DeckLook = {}): Uint8Array {
  // The box comes with the id 2, which is replaced so that the connector below can name its two
  // ends: 2 for the start and 3 for the end.
  const numbered = (id: number, x: number): string =>
    box(line('text'), { place: [x, 100, 100, 50] }).replace('id="2"', `id="${id}"`);
  // These lengths are in EMU, 12700 to the point. The first shape ends at 100 + 100 = 200 points
  // and has its middle at 100 + 25 = 125, hence 2540000 and 1587500; the gap up to the second
  // shape at 300 is 100 points, hence 1270000. Connection site 3 is the right side of a rectangle,
  // and site 1 the left.
  const link =
    '<p:cxnSp><p:nvCxnSpPr><p:cNvPr id="9" name="c"/><p:cNvCxnSpPr><a:stCxn id="2" idx="3"/><a:endCxn id="3" idx="1"/></p:cNvCxnSpPr><p:nvPr/></p:nvCxnSpPr><p:spPr><a:xfrm><a:off x="2540000" y="1587500"/><a:ext cx="1270000" cy="0"/></a:xfrm><a:prstGeom prst="line"><a:avLst/></a:prstGeom></p:spPr></p:cxnSp>';
  // The change is applied to the first shape alone, so a test can make that one a title while the
  // second shape and the connector stay as they are.
  return slideFile(change(numbered(2, 100)) + numbered(3, 300) + link, look);
}

/** Moves some of the drawings of the first slide together. */
function moveDrawings({ document }: SlideMember, places: readonly number[], x: number, y: number): void {
  const { cSld, graphicObjects } = document.Slides[0]!;
  for (const at of places) graphicObjects.selectObject(cSld.spTree[at]!, 0);
  graphicObjects.moveSelectedObjects(x, y);
  // Moving works on whatever is selected, so the selection has to be dropped, or the next call
  // would move these drawings as well.
  graphicObjects.resetSelection();
}

function removeDrawing({ document }: SlideMember, place: number): void {
  const { cSld, graphicObjects } = document.Slides[0]!;
  graphicObjects.selectObject(cSld.spTree[place]!, 0);
  graphicObjects.remove();
}

test('a connector leads to both shapes that two have moved at once, and when one takes that back', async () => {
  const file = connectedFile();
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  const move = (member: SlideMember, index: number, y: number): void => moveDrawings(member, [index], 0, y);
  /** Where the shapes stand, and how far the ends are from the middles of these. */
  const read = ({ document }: SlideMember): number[] => {
    const [first, second, joined] = document.Slides[0]!.cSld.spTree.map((drawing) => drawing.getFrame());
    const { y, extY, flipV } = joined!;
    // A vertical flip means that the line runs upwards, so its start is at the lower edge of its
    // frame. The start comes first here, because it is compared with the first shape and the end
    // with the second.
    const ends = flipV ? [y + extY, y] : [y, y + extY];
    const gaps = [first!, second!].map((frame, at) => Math.abs(frame.y + frame.extY / 2 - ends[at]!));
    return [first!.y, second!.y, ...gaps].map(Math.round);
  };
  // Both shapes begin at the same height, so one number serves for the two of them.
  const [start] = read(a);
  // So does one that is new at that moment.
  b.document.changeDrawings(0, () => {
    const { cSld } = b.document.Slides[0]!;
    // The copy is tied to the same two shapes as the connector it was made from. It has to follow
    // a's move too, though a knows nothing of it when he makes that move.
    b.document.Slides[0]!.addToSpTreeToPos(3, cSld.spTree[2]!.copy());
  });
  move(a, 0, 20);
  move(b, 1, -15);
  session.settle([a, b]);
  const both = [start! + 20, start! - 15, 0, 0];
  expect([read(a), read(b), a.binary === b.binary]).toEqual([both, both, true]);
  const [, , joined, added] = a.document.Slides[0]!.cSld.spTree.map((drawing) => drawing.getFrame());
  expect(added).toEqual(joined);
  move(b, 1, -5);
  session.settle([a, b]);
  a.document.Document_Undo();
  session.settle([a, b]);
  // The first shape is back at its start without a's 20, while b's moves of -15 and -5 add up to
  // -20 for the second. The gaps of 0 mean that both ends still meet the middles.
  const second = [start, start! - 20, 0, 0];
  expect([read(a), read(b), a.binary === b.binary]).toEqual([second, second, true]);
});

test('a connector leads to a shape that has its place from the layout again', async () => {
  const shape = (place: readonly [number, number, number, number]): string =>
    box(line('text'), { place, placeholder: '<p:ph type="title"/>' });
  const file = connectedFile((shapes) => shapes.replace('<p:nvPr></p:nvPr>', '<p:nvPr><p:ph type="title"/></p:nvPr>'), {
    layout: shape([50, 10, 100, 50]),
  });
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  moveDrawings(a, [0], 0, 40);
  // Without an xfrm of its own the title stands where the layout has its title, at 50 and 10
  // points, so its place changes although nobody has given it a new one.
  b.document.changeDrawings(0, () => b.document.Slides[0]!.cSld.spTree[0]!.spPr!.setXfrm(null));
  session.settle([a, b]);
  const [title, , joined] = a.document.Slides[0]!.cSld.spTree.map((drawing) => drawing.getFrame());
  // The start is tied to site 3 of the title, so it must meet the middle of the right edge. It is
  // compared with the title's frame as it came out, so the check holds whichever of the two
  // changes has counted.
  const start = [joined!.x, joined!.flipV ? joined!.y + joined!.extY : joined!.y];
  expect(start.map(Math.round)).toEqual([title!.x + title!.extX, title!.y + title!.extY / 2].map(Math.round));
  expect(a.binary === b.binary).toBe(true);
});

test('a connector on a slide that is new leads to a title whose place follows from the size that another gives the slides', async () => {
  const layout = box(line('text'), { place: [50, 10, 100, 50], placeholder: '<p:ph type="title"/>' });
  const file = connectedFile((shapes) => shapes.replace('<p:nvPr></p:nvPr>', '<p:nvPr><p:ph type="title"/></p:nvPr>'), {
    layout,
  });
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  a.document.changeDrawings(0, () => a.document.Slides[0]!.cSld.spTree[0]!.spPr!.setXfrm(null));
  session.settle([a, b]);
  // The copy is made before a hears of b's new size, so it brings along a connector whose ends fit
  // the old layout. These have to be worked out again when the size arrives, though nobody moves a
  // shape on the new slide.
  a.document.duplicateSlides([a.document.Slides[0]!]);
  b.document.changeSlideSize({ Width: 100, Height: 150 });
  session.settle([a, b]);
  const [title, , joined] = a.document.Slides[1]!.cSld.spTree.map((drawing) => drawing.getFrame());
  const start = [joined!.x, joined!.flipV ? joined!.y + joined!.extY : joined!.y];
  expect(start.map(Math.round)).toEqual([title!.x + title!.extX, title!.y + title!.extY / 2].map(Math.round));
  expect(a.binary === b.binary).toBe(true);
});

// The 29 is where b puts the title: 40 points are 14.1 mm, plus 15. The 7 is its place in the
// other layout, where 20 points are 7.1 mm; it comes out when a's choice of that layout stands and
// b's move is overruled.
test.each([
  ['tries another layout and comes back', 2, 29, false],
  ['chooses another layout', 1, 7, true],
])('who moves a title while somebody %s finds it there, or hears why not', async (_what, layouts, wanted, isTold) => {
  const title = (x: number): string =>
    box(line('text'), { place: [x, 10, 100, 50], placeholder: '<p:ph type="title"/>' });
  const file = slideFile(title(40), { layout: title(50), otherLayout: title(20) });
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  const { Layout } = a.document.Slides[0]!;
  const other = a.document.getLayouts().find((one) => one !== Layout)!;
  // With 2 the loop goes to the other layout and back to the first one, so in the end no change of
  // layout stands against b's move. With 1 it stops at the other layout.
  for (const layout of [other, Layout!].slice(0, layouts)) a.document.changeLayout(layout);
  moveDrawings(b, [0], 15, 0);
  session.settle([a, b]);
  const places = [a, b].map(({ document }) => Math.round(document.Slides[0]!.cSld.spTree[0]!.getFrame().x));
  expect([places, b.told.includes('kwe_onOverruled')]).toEqual([[wanted, wanted], isTold]);
  expect(a.binary === b.binary).toBe(true);
});

test('a connector that somebody has moved away from its shapes stays there, whatever others do with these', async () => {
  const file = connectedFile();
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  const frameOf = ({ document }: SlideMember) => document.Slides[0]!.cSld.spTree[2]!.getFrame();
  removeDrawing(a, 2);
  session.settle([a, b]);
  moveDrawings(b, [0], 0, 20);
  a.document.Document_Undo();
  session.take(a);
  session.tell(b);
  // At this point a does not know yet that b has moved the first shape. That move reaches him
  // after he has put the connector elsewhere by hand, and it must not pull the end back to the
  // shape.
  moveDrawings(a, [2], 10, 60);
  const wanted = frameOf(a);
  session.settle([a, b]);
  expect([frameOf(a), frameOf(b)]).toEqual([wanted, wanted]);
});

test('nothing is left of a move that gives way, also where the connector had followed it', async () => {
  const file = connectedFile();
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  // The first shape is left out, since b alone moves it and nobody contests that. What is compared
  // is the second shape and the connector, which both have moved.
  const framesOf = ({ document }: SlideMember) =>
    document.Slides[0]!.cSld.spTree.slice(1).map((drawing) => drawing.getFrame());
  moveDrawings(a, [1], 0, 40);
  moveDrawings(a, [2], 10, 60);
  const wanted = framesOf(a);
  // Both drawings clash with what a has done, and a is listed first, so this move has to vanish
  // for the two of them, along with what it has done to the frame of the connector.
  moveDrawings(b, [1, 2], 30, -20);
  moveDrawings(b, [0], 5, 5);
  new Session().settle([a, b]);
  expect([framesOf(a), framesOf(b)]).toEqual([wanted, wanted]);
});

test('a connector leads to a shape that others have moved while its slide was gone', async () => {
  const file = connectedFile();
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  // With a second slide in the deck, one is left when b deletes the first.
  a.document.addSlide(a.document.getLayouts()[0]!);
  session.settle([a, b]);
  removeDrawing(b, 2);
  session.settle([a, b]);
  // The connector is restored just before its slide goes, so it is away when a's move of the shape
  // arrives. When the slide returns, the connector has to catch up with that move.
  b.document.Document_Undo();
  b.document.deleteSlides([b.document.Slides[0]!]);
  moveDrawings(a, [0], 0, 20);
  // That is why the slide comes back.
  a.document.hideSlides([a.document.Slides[0]!], true);
  session.settle([a, b]);
  const [shape, , joined] = a.document.Slides[0]!.cSld.spTree.map((drawing) => drawing.getFrame());
  expect(a.binary).toBe(b.binary);
  // The first shape now stands 20 lower than the second, so the line rises from it and its start
  // is at the bottom of its frame, which is y + extY.
  expect(Math.round(joined!.y + joined!.extY)).toBe(Math.round(shape!.y + shape!.extY / 2));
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
    // These numbers are places in b's own order, which a's change has not reached: 1 and 2 are the
    // shapes 'two' and 'three', although a has 'three' at the back by now.
    select(b, 1, 2).createGroup();
    // Whichever of the two is heard first, the grouped shapes must leave the slide's own list. Two
    // entries remain there, the plain shape 'one' and the group with its two members.
    new Session().settle(isLate ? [b, a] : [a, b]);
    for (const { document } of [a, b])
      expect(document.Slides[0]!.cSld.spTree.map((one) => ('spTree' in one ? one.spTree : []))).toEqual([
        [],
        [expect.anything(), expect.anything()],
      ]);
  },
);

test('what two group at the same moment stays in the first group, however much was drawn meanwhile', async () => {
  const file = slideFile(box(line('one')) + box(line('two')));
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const { newChart } = await engineOf('a');
  for (const { document } of [a, b]) {
    const controller = document.getGraphicController(0)!;
    for (const drawing of document.Slides[0]!.cSld.spTree) controller.selectObject(drawing, 0);
    controller.createGroup();
  }
  const place = { x: 0, y: 0, width: 60, height: 40 };
  // Here a draws three charts while b adds one shape, so the two have made different numbers of
  // new objects when their groups meet.
  for (let left = 3; left; left--) a.document.AddNewDrawing(() => newChart(0, place), place.width, place.height);
  b.document.getGraphicController(0)!.addUsualShape('rect');
  new Session().settle([a, b]);
  for (const { slides, document } of [a, b]) {
    const [group] = document.Slides[0]!.cSld.spTree.filter((one) => 'spTree' in one);
    // Each text may occur once. A second group that kept its shapes, or shapes left beside the
    // group, would add further matches.
    expect([slides.match(/one|two/g), group]).toEqual([['one', 'two'], expect.anything()]);
  }
});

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
  // The pasted copy comes after what is there already, so 'one' now follows 'two'. If a's move had
  // kept the cut shape alive, 'one' would appear twice.
  expect([a.slides, b.slides]).toEqual(['two\r\n,one\r\n', 'two\r\n,one\r\n']);
});

test('letters that shrink are as small for all when one changes the outline around them, and when he takes it back', async () => {
  const file = slideFile(box(line('a').repeat(5), { body: '><a:normAutofit fontScale="92500"/>' }));
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const { kwe_CShapeProperty } = await engineOf('a');
  const session = new Session();
  // This exchanges the changes before it reads, so calling it is a step of the test: the first
  // call has to come before the Undo and the second after it.
  const scales = (): unknown[] => {
    session.settle([a, b]);
    return [a, b].map(({ document }) => (document.Slides[0]!.cSld.spTree[0] as CShape).getBodyPr().textFit?.fontScale);
  };
  const controller = a.document.getGraphicController(0)!;
  controller.selectObject(a.document.Slides[0]!.cSld.spTree[0]!, 0);
  // The scale is in thousandths of a percent. A triangle leaves less room for text than the
  // outline before, so the five lines go from 92500, or 92.5 percent, down to 47500, and the Undo
  // has to bring the first value back for both.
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
  // A size of 2 says that both copies are on the slide and that their numbers differ. Effects name
  // a drawing by its number, so two alike could not be told apart in a show.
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
  // Sending the table to the back must not count as a reason to keep it when a takes back its
  // adding at the same moment.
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
    // The latest step of b is his width of 100. Taking it back must lead to the width of the file
    // and not to the 300 that he saw before, since a has withdrawn that one. For c the latest step
    // is his table.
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
    // Where the shape returns is left open, since b had brought it to the front meanwhile. What
    // counts is that it is back, and that the binaries agree.
    expect(a.slides).toContain('two');
    expect(a.binary === b.binary).toBe(true);
  },
);

test('who writes into a diagram goes on in the same text, whatever others do with its items', async () => {
  const [a, b] = await joinWithDiagram();
  const session = new Session();
  session.settle([a, b]);
  const diagramOf = ({ document }: SlideMember): SmartArt => document.Slides[0]!.cSld.spTree.at(-1) as SmartArt;
  const textsOf = (member: SlideMember): string[] => {
    // The shapes follow from the items of the diagram, so they are worked out before their texts
    // are read. The empty text of an item that nobody has written into is dropped by the || []
    // below.
    diagramOf(member).recalculate();
    return diagramOf(member).spTree.flatMap((shape) => shape.getDocContent()?.GetText().trim() || []);
  };
  const addItem = (member: SlideMember): void => {
    const diagram = diagramOf(member);
    member.document.edit(0, () => diagram.changeItems('addAfter', diagram.firstItem!));
  };
  diagramOf(b).recalculate();
  const { shape } = diagramOf(b).placeOf(diagramOf(b).lastItem!)!;
  // The cursor is put into this text once and not again between the words. If the text were
  // replaced by another object when a's new item arrives, the later words would be lost.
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
    const [a, b] = await joinWithDiagram(layout);
    const session = new Session();
    const diagram = a.document.Slides[0]!.cSld.spTree.at(-1) as SmartArt;
    // Here a lays the diagram out before he indents, while b is not asked to until the changes are
    // exchanged. Whatever a's layout has worked out about the depth has to reach b with the change
    // itself.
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

test('the empty boxes of a diagram are the same for everybody where one gives their letters a size and another the slides', async () => {
  const [a, b] = await joinWithDiagram();
  const session = new Session();
  session.settle([a, b]);
  // Laying out before the two changes means that each copy holds what was worked out for the old
  // size of the slides, and both have to renew it in the same way.
  for (const { document } of [a, b]) document.Slides[0]!.recalculate();
  b.document.changeSlideSize({ Width: 200, Height: 150 });
  a.document.FormatText({ FontSize: 10 });
  session.settle([a, b]);
  for (const { document } of [a, b]) document.Slides[0]!.recalculate();
  expect(a.binary === b.binary).toBe(true);
});

test('who types in a table of a slide goes on there, whatever others do with it', async () => {
  const members = [await joinSlides('a'), await joinSlides('b')] as const;
  const [a, b] = members;
  const session = new Session();
  a.document.AddTable(2, 2);
  session.settle(members);
  const tableOf = ({ document }: SlideMember): CTable =>
    (document.Slides[0]!.cSld.spTree.at(-1) as CGraphicFrame).graphicObject!;
  // The index of a member serves as row and as cell too, so a's cursor is in the first cell of the
  // table and b's in the last.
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
  // Adding the row must leave a's cursor where it is, for he does not enter his cell again before
  // ' three'.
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
    // A table gets its width, style and row heights when it is added. An Undo that went halfway
    // would lose these while the cells with b's words stay.
    return [spPr?.xfrm?.extX, table!.TableStyle, heights];
  };
  const before = lookOf(a);
  b.document.enterContent(frameOf(b).graphicObject!.Content[0]!.Content[0]!.Content, docpostype_DrawingObjects);
  // The words are what keeps the table from going, and a's Undo then has to give way as a whole.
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
  // The title is laid out first so that its text is there to be entered. The cursor then goes to
  // the end of it, or ' one' would not follow 'Title'.
  chartOf(a).recalculate();
  a.document.enterContent(chartOf(a).getTitleTexts()[0]!, docpostype_DrawingObjects);
  a.document.onTarget('MoveCursorToEndPos', false);
  for (const word of [' one', ' two']) {
    a.document.EnterText(word);
    // In each round b writes into the first shape of the slide, so every exchange brings a foreign
    // change while a's cursor stays in the title.
    b.inText(0, 0, 0, () => b.document.EnterText('Other'));
    session.settle(members);
  }
  expect(members.map((one) => chartOf(one).getTitleTexts()[0]!.GetText().trim())).toEqual([
    'Title one two',
    'Title one two',
  ]);
});

test('a line that somebody parts goes on below, though another makes these words a link at the same moment', async () => {
  const file = slideFile(box(line('twelve')));
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  const link = new CHyperlinkProperty({ Value: 'https://example.org' });
  // The link begins after two letters and a's break comes after three, so the break falls inside
  // the link. As b is taken first, the break meets words that have been wrapped in a link
  // meanwhile.
  b.inText(0, 2, 4, () => b.document.edit(0, () => b.document.AddHyperlink(link)));
  a.inText(0, 3, 0, () => a.document.AddNewParagraph());
  session.take(b);
  session.settle([a, b]);
  expect([a.slides, b.slides]).toEqual(['twe\r\nlve\r\n', a.slides]);
  expect(a.binary === b.binary).toBe(true);
});

test('a line that somebody parts goes on below, though another groups its shape at the same moment', async () => {
  const file = slideFile(box(line('twelve')) + box(line('two')));
  const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
  const session = new Session();
  const { graphicObjects, cSld } = b.document.Slides[0]!;
  for (const shape of cSld.spTree) graphicObjects.selectObject(shape, 0);
  graphicObjects.createGroup();
  a.inText(0, 3, 0, () => a.document.AddNewParagraph());
  // With b taken first, the new paragraph has to find its shape in the group, as it is no longer
  // in the slide's own list.
  session.take(b);
  session.settle([a, b]);
  expect([a.slides, b.slides]).toEqual([expect.stringContaining('twe\r\nlve\r\n'), a.slides]);
});

test('two let drawings of one slide come with a click at once, and each takes back only his own', async () => {
  // Effects name drawings by id, so the shapes get the ids 2, 3 and 4, and these are the numbers
  // that animate takes and coming returns.
  const boxes = [2, 3, 4].map((id) =>
    box(line('text'), { place: [id * 100, 100, 50, 50] }).replace('id="2"', `id="${id}"`),
  );
  const people = [await joinSlides('a', slideFile(boxes.join(''))), await joinSlides('b', slideFile(boxes.join('')))];
  const [a, b] = people as [SlideMember, SlideMember];
  const session = new Session();
  const animate = ({ document }: SlideMember, drawing: number): void =>
    document.changeDrawings(0, () => addClickEffect(document.Slides[0]!, drawing, 'appear'));
  /** The drawings that come, in their order. */
  const coming = (): number[][] => {
    session.settle(people);
    expect(a.binary).toBe(b.binary);
    return people.map(({ document }) => {
      const { sequences } = new EffectSequences(document.Slides[0]!.timing?.source ?? '');
      return sequences.flatMap(({ effects }) => effects.map(({ drawing }) => drawing));
    });
  };
  animate(a, 2);
  expect(coming()).toEqual([[2], [2]]);
  animate(a, 3);
  animate(b, 4);
  const both = coming();
  // Which of two effects added at once comes first is left open, hence the sorting. That both
  // members have the same order is checked separately.
  expect(both[0]!.toSorted()).toEqual([2, 3, 4]);
  expect(both[1]).toEqual(both[0]);
  a.document.Document_Undo();
  expect(coming()).toEqual([
    [2, 4],
    [2, 4],
  ]);
  a.document.Document_Redo();
  expect(coming()[0]!.toSorted()).toEqual([2, 3, 4]);
  // This takes away the effect on 4, which is b's own, although a has taken back and restored the
  // one on 3 since b added his.
  b.document.Document_Undo();
  expect(coming()).toEqual([
    [2, 3],
    [2, 3],
  ]);
});

test('a film and a sound that two add to one slide at once both play, though its file has an empty list of what happens there', async () => {
  const people = [
    await joinSlides('a', slideFile(box(line('text')))),
    await joinSlides('b', slideFile(box(line('text')))),
  ];
  const idle = '<p:timing><p:tnLst><p:par><p:cTn id="1" nodeType="tmRoot"/></p:par></p:tnLst></p:timing>';
  // Both copies get the same timing before the session starts, as a common starting point. Its
  // root has no list of children, so the film and the sound each have to cope with there being
  // none.
  for (const { document } of people as SlideMember[]) document.Slides[0]!.timing = new CTiming(idle);
  const [a, b] = people as [SlideMember, SlideMember];
  const session = new Session();
  const add = ({ document }: SlideMember, name: string, isVideo: boolean): void => {
    const Image = { width: 100, height: 100 } as HTMLImageElement;
    document.AddMedia({ name, isVideo, picture: '' }, { Image, src: `${name}.png` });
  };
  const playing = (): string => {
    session.settle(people);
    expect(a.binary).toBe(b.binary);
    // Sorted, the audio tag comes before the video tag whatever their order in the timing, so the
    // result tells which of the two are there and not which comes first.
    return (a.document.Slides[0]!.timing?.source.match(/<p:(?:audio|video)>/g) ?? []).toSorted().join('');
  };
  add(a, 'film.mp4', true);
  add(b, 'tone.wav', false);
  expect(playing()).toBe('<p:audio><p:video>');
  a.document.Document_Undo();
  expect(playing()).toBe('<p:audio>');
  b.document.Document_Undo();
  expect(playing()).toBe('');
  a.document.Document_Redo();
  b.document.Document_Redo();
  expect(playing()).toBe('<p:audio><p:video>');
});
