/*
 * Lets several members, who have a document each, work against one Session and checks that they
 * end up with the same slides. A member's change is made in his own document first, so whatever
 * two of them do between two exchanges counts as done at the same moment. Here session.take brings
 * a member's work to the session, session.tell brings the work of others to him, and
 * session.settle does both for the members it gets. The order in that list decides whose work
 * comes first, which is why conflicts are tried with a chosen order. Results are compared by
 * binary, the saved form, or by the short texts in slides and comments.
 */
import { expect, test } from 'vitest';
import type { CGraphicFrame } from '#pravik/common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import type { CGroupShape } from '#pravik/common/shapes/objects/CGroupShape.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import type { SmartArt } from '#pravik/common/smartart/SmartArt.ts';
import { docpostype_DrawingObjects } from '#pravik/word/document/elementTypes.ts';
import { box, p as line, slideFile } from '../slideFile.ts';
import type { Member } from './coEditingMember.ts';
import { randomOf, Session, workTogether } from './coEditingSession.ts';
import type { SlideMember } from './coEditingSlides.ts';
import { engineOf, joinSlides, joinWithDiagram } from './sharedSlides.ts';
import { body } from './sharedTexts.ts';

// The seed drives all choices below, so a failing run can be repeated with the same steps in the
// same order.
test.each([9, 11])('three who work on the same slides end with the same slides: %s', async (seed) => {
  const random = randomOf(seed);
  const members = [await joinSlides('a'), await joinSlides('b'), await joinSlides('c')];
  const session = new Session();
  workTogether(session, members, random, 150, ({ document, inText, say, answer }) => {
    const count = document.Slides.length;
    // Drawn anew in each step, because an earlier step, or what others did, may have added or
    // deleted slides. The result of random(n) lies between 0 and n - 1, so page is an index of an
    // existing slide.
    const page = random(count);
    document.CurPage = page;
    // Wraps an edit so that the place, the offset and the length of the selection are drawn only
    // if this edit is the one chosen. The length is a product with random(2), so it is zero at
    // least half of the time and the edit then happens at a plain cursor.
    const typed =
      (run: () => void): (() => void) =>
      () =>
        inText(random(5), random(6), random(2) * random(5), run);
    // Only one of these fifteen functions runs in a step, so the number given to random at the end
    // must grow with the list. Undo stands there twice and thus comes up in about 2 of 15 steps.
    // The slice takes one to four letters, for instance 'XY' when random(4) gives 1.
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
  // Somebody who joins at the end has done nothing himself and gets the whole work from the
  // session. If his slides equal those of the three, what the session has kept is enough to
  // rebuild them.
  const late = await joinSlides('d');
  session.tell(late);
  // Comparing to booleans shows at once which of the three differs, without printing whole saved
  // files.
  expect(members.map(({ binary }) => binary === late.binary)).toEqual([true, true, true]);
});

test('others save what somebody puts onto slides as he does, whatever they change meanwhile', async () => {
  const holder = (type: string, text = ''): string => box(line(text), { placeholder: `<p:ph type="${type}"/>` });
  // The date placeholder exists on both the slide and its layout, which the step with the date
  // needs. Text size is given in hundredths of a point, so 3000 means 30 points for text that
  // takes its style from otherStyle.
  const file = slideFile(holder('dt', 'some day'), {
    layout: holder('dt'),
    txStyles: '<p:otherStyle><a:lvl1pPr><a:defRPr sz="3000"/></a:lvl1pPr></p:otherStyle>',
  });
  const a = await joinSlides('a', file);
  // The functions are taken from the engine of a, since what they build goes into the document of
  // a.
  const { newChart, changeChart, createDiagram, addKnownTableStyles } = await engineOf('a');
  const b = await joinSlides('b', file);
  const session = new Session();
  // Works on the last drawing of the first slide and expects a table there, so it has to run right
  // after the step that adds one. The known styles are added first, and the last of them by key
  // order is then given to the table.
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
  // Writes into the copy of a diagram before anybody else has heard of the original or the copy.
  // The duplicate of slide 0 stands at index 1, so the text is entered there, in the shape that
  // belongs to the last item.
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
  // Changes one shape inside a diagram in two separate edits, so that others have to come to the
  // same saved form from changes to a part and not from a whole new diagram.
  const arrangeDiagram = (): void => {
    const frame = { x: 10, y: 10, width: 60, height: 40 };
    a.document.AddNewDrawing(() => createDiagram('Basic_Process', frame)!, frame.width, frame.height);
    a.document.Slides[0]!.recalculate();
    const diagram = a.document.Slides[0]!.cSld.spTree.at(-1) as SmartArt;
    const [shape] = diagram.spTree as CShape[];
    const { xfrm } = shape!.spPr!;
    // Gives the shape the very anchor that was just read from it. The value stays the same, but it
    // is now set on the shape itself.
    a.document.changeDrawings(0, () => shape!.setVerticalAlign(shape!.getBodyPr().anchor!));
    a.document.changeDrawings(0, () => {
      // The odd factor makes a width with many decimals, for example 10 becomes 12.345678. A
      // difference in rounding between the members would then show up in what they save. The
      // members of the diagram are settled within the same edit, after the new width is set.
      xfrm!.setExtX(xfrm!.extX! * 1.2345678);
      diagram.settleMembers();
    });
  };
  // The steps share the two documents and run in this order, each on top of what the former ones
  // left. Moving the table style away from its place after the table would make styleTable find
  // another drawing.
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
    // The work of b goes first, so in the step with the table his new slide size is there before
    // the table that a added without knowing of it.
    session.settle([b, a]);
    // The name is part of both sides only so that a failure says which step it was.
    expect([name, a.binary === b.binary]).toEqual([name, true]);
  }
});

test('who may only comment on slides does so beside others, and nothing else of his reaches them', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  // Settles with a first, so his comment comes before that of b when both make one at the same
  // moment.
  const settle = (): void => session.settle([a, b]);
  const write = (): void => b.inText(0, 0, 0, () => void b.document.EnterText('new '));
  const before = a.slides;

  // What he has written goes when he loses the right to it before others have it.
  write();
  // The right is kept in two places: the session has its own list of who may only comment, and b
  // is told separately. The last part of this test changes only the first of them.
  session.commenting.add('b');
  b.learnRights('comment');
  write();
  b.document.addSlide();
  // Makes the first slide the current one before the comment, as that is a slide which a has, too.
  b.document.CurPage = 0;
  b.say();
  settle();
  // Equal texts on both sides mean two things: the words b wrote before he lost the right are gone
  // from his own slides as well, and what he tried afterwards changed nothing.
  expect([a.slides, b.slides]).toEqual([before, before]);
  // Both at the same moment, on the same slide.
  for (const { answer, say } of [a, b]) {
    // Index 0 is the comment that b made above, so both answer the same one and then add one of
    // their own.
    answer(0);
    say();
  }
  settle();
  // 'b(a,b)' is a comment by b with answers by a and by b, in that order. Behind it stand the two
  // new comments.
  expect([a.comments, b.comments]).toEqual([['b(a,b)', 'a', 'b'], a.comments]);
  // Undo takes back the latest act of each member, which is his new comment. The answers were
  // given before and stay, so 'b(a,b)' remains.
  for (const { document } of [a, b]) document.Document_Undo();
  settle();
  expect([a.comments, b.comments]).toEqual([['b(a,b)'], ['b(a,b)']]);

  // He may edit again before he hears that others have his last comment.
  b.say();
  // The session gets the comment, but b is not told so yet. His rights change in between, and the
  // comment must still come out exactly once.
  session.take(b);
  session.commenting.clear();
  b.learnRights('edit');
  write();
  settle();
  expect([a.slides, a.comments]).toEqual([`new ${before}`, ['b(a,b)', 'b']]);

  // He has an editor that lets him do more than he may.
  session.commenting.add('b');
  // Now b has not learned of the change, so his own document accepts the words and the slide. The
  // session still passes on the comment alone: a gets one more 'b' and no second 'new '.
  write();
  b.document.addSlide();
  b.document.CurPage = 0;
  b.say();
  settle();
  // Only a is checked, because this part is about what reaches others.
  expect([a.slides, a.comments]).toEqual([`new ${before}`, ['b(a,b)', 'b', 'b']]);
});

test('who works on a slide stays there, whatever others do with the slides, until it is gone', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  a.document.duplicateSlide(0);
  session.settle([a, b]);
  // Keeps the slide itself and not its index, since the index changes below while the slide must
  // remain the current one.
  const [, slide] = b.document.Slides;
  b.document.CurPage = 1;
  b.inText(0, 0, 0, () => void b.document.EnterText('mine '));
  a.document.CurPage = 0;
  // The new slide comes after slide 0, so the one b works on moves from index 1 to 2. His CurPage
  // has to follow it.
  a.document.addSlide();
  session.settle([a, b]);
  expect(b.document.Slides[b.document.CurPage]).toBe(slide);
  // Typed without setting the cursor again. That the text reads 'mine too ' shows that the cursor
  // kept its place in the slide when the slide moved.
  b.document.EnterText('too ');
  session.settle([a, b]);
  expect(a.slides).toMatch(/\/mine too /);
  a.document.deleteSlide(2);
  session.settle([a, b]);
  b.document.EnterText('nowhere');
  expect(b.document.Slides).not.toContain(slide);
  // The removed slide is still held here, so it can be checked that typing does not go on in a
  // slide that nobody sees any more.
  expect(slide!.cSld.spTree[0]!.getDocContent()!.GetText()).not.toContain('nowhere');
});

test('words in a new shape are there when its slide comes back, which another had removed at that moment', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  b.document.duplicateSlide(0);
  session.settle([a, b]);
  a.document.getGraphicController(0)!.addUsualShape('textRect');
  a.document.EnterText('kept');
  b.document.deleteSlide(0);
  // The deletion reaches the session before the new shape does, and b has heard nothing of that
  // shape when he takes the deletion back. The words of a were thus written on a slide that was
  // already gone for the session.
  session.take(b);
  session.tell(a);
  b.document.Document_Undo();
  session.settle([b, a]);
  for (const { slides } of [a, b]) expect(slides).toContain('kept');
});

test('a slide that was moved goes back to its place, whatever others delete meanwhile', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  for (let count = 0; count < 2; count++) b.document.duplicateSlide(0);
  session.settle([a, b]);
  const before = a.document.Slides.map(({ Id }) => Id);
  // In the first round a turns slides 0, 1, 2 into 1, 0, 2 while b deletes 2, which leaves 1, 0.
  // The undo of a gives 0, 1 and that of b brings 2 back to the end. In the second round b deletes
  // slide 1, which lies between the old and the new place of the moved one.
  for (const [from, to, deleted] of [
    [1, 0, 2],
    [0, 2, 1],
  ] as const) {
    a.document.moveSlide(from, to);
    b.document.deleteSlide(deleted);
    session.settle([a, b]);
    // The mover takes back first, while the deleted slide is still missing. His slide has to find
    // its old place among fewer slides than there were when he moved it.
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
  // After the first move the slides are 1, 0, 2, 3, so both members now move slide 0: a to the end
  // and b to the front.
  a.document.moveSlide(1, 3);
  b.document.moveSlide(1, 0);
  session.take(a);
  // There are three moves to take back, two by a and one by b. They are undone in turns, so that
  // each undo meets a state which the other member has changed.
  for (const member of [a, b, a]) {
    session.settle([a, b]);
    member.document.Document_Undo();
  }
  session.settle([a, b]);
  for (const { document } of [a, b]) expect(document.Slides.map(({ Id }) => Id)).toEqual(before);

  // Each deletes what the other one leaves.
  for (const last of [2, 1]) a.document.deleteSlide(last);
  session.settle([a, b]);
  // Slides 2 and 1 are gone, so the first and the last of the four are left. The two deletions
  // together would leave no slide at all, but one has to remain for both members.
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
  // In the case with words, offset 2 lies inside 'his ', so the undo of a removes the text on both
  // sides of 'mine' and must leave what stands between.
  b.inText(0, 2, 0, () => b.document.EnterText('mine'));
  a.document.Document_Undo();
  session.settle([a, b]);
  expect([a.slides, b.slides]).toEqual([a.slides, expect.stringContaining('mine')]);
});

const holder = (type: string): string => box('', { placeholder: `<p:ph type="${type}"/>` });
/**
 * Selects what is on the first slide and hands back the controller, so that a group can be made or
 * taken apart in the same expression. Empty placeholders are selected, too, but the results
 * expected below show that createGroup leaves them outside the group.
 */
const selectAll = ({ document }: SlideMember) => {
  const controller = document.getGraphicController(0)!;
  for (const drawing of document.Slides[0]!.cSld.spTree) controller.selectObject(drawing, 0);
  return controller;
};
const enterNotes = ({ document }: SlideMember): void =>
  document.enterContent(document.getNotesShape(document.Slides[0]!)!.getDocContent()!, docpostype_DrawingObjects);
/**
 * Returns a function so that it can stand in the table below. The place counts the texts of a
 * slide through groups: with two shapes in a group, the shape after it is still place 2.
 */
const typeIn = (place: number, text: string) => (member: SlideMember) =>
  member.inText(place, 0, 0, () => void member.document.EnterText(text));

type Work = (member: SlideMember) => unknown;
// In each row, start is done by a and shared, then a does one while b does other, and neither
// knows of the other's act. The expected text describes the first slide after both have settled.
// Where isKnown is set, only the order with the work of b first is tried.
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
      // Groups the same shapes as the other member and writes in one of them. The result must hold
      // a single group, and the words must be in it even if the group of the other member is the
      // one that stays.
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
      // Takes the first group back and makes another, so the history of this member holds a group
      // that exists no longer besides the one that does.
      member.document.Document_Undo();
      selectAll(member).createGroup();
      member.inText(2, 0, 0, () => member.document.EnterText('words'));
    },
    'Group (Shape one,Shape two),Shape words',
  ],
  [
    'one takes his group apart twice, and the other was first to make some of that a group',
    () => {},
    (member) => {
      selectAll(member).createGroup();
      selectAll(member).unGroup();
      // Undoes only the ungrouping, so the group is there again and can be written in and taken
      // apart a second time.
      member.document.Document_Undo();
      member.inText(0, 0, 0, () => member.document.EnterText('words '));
      // Text has to be left before the drawings are selected for ungrouping.
      member.document.leaveText();
      selectAll(member).unGroup();
    },
    ({ document }) => {
      const controller = document.getGraphicController(0)!;
      controller.addUsualShape('rect');
      // The new rectangle is still selected after it was added, so this adds the first shape to
      // it. The group then holds these two and leaves 'two' outside.
      controller.selectObject(document.Slides[0]!.cSld.spTree[0]!, 0);
      controller.createGroup();
    },
    'Shape two,Shape ,Group (Shape words one,Shape )',
    true,
  ],
  [
    'both write in two, of which one goes to the back',
    () => {},
    (member) => {
      for (const place of [0, 1]) typeIn(place, 'my ')(member);
      const controller = member.document.getGraphicController(0)!;
      member.document.leaveText();
      // Clears the selection first, so that only the second shape goes to the back. The order of
      // the result is therefore 'two' before 'one'.
      controller.resetSelection();
      controller.selectObject(member.document.Slides[0]!.cSld.spTree[1]!, 0);
      controller.sendToBack();
    },
    (member) => {
      // Offset 3 is the end of 'one' and of 'two' as this member sees them, without the 'my ' of
      // the other. After both are joined the words must still stand at the end, as in 'my one
      // words'.
      for (const place of [0, 1]) member.inText(place, 3, 0, () => member.document.EnterText(' words'));
    },
    'Shape my two words,Shape my one words,Shape ',
  ],
  [
    'one is deleted from what becomes a group',
    () => {},
    ({ document }) => {
      // Deletes a shape that the other member puts into a group at the same moment. The expected
      // result keeps the shape in the group, so grouping wins over deleting here.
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
    // The second layout has no body placeholder. Changing to it would drop the empty one from the
    // slide, unless somebody has written there.
    const file = slideFile(box(line('one')) + box(line('two')) + holder('body'), {
      layout: holder('body'),
      otherLayout: '',
    });
    // Gives a drawing as its type and its text, and a group as its type and its members in
    // brackets, by calling itself for them: 'Group (Shape one,Shape two)'. Without text the space
    // after the type remains, hence 'Shape '. A table has no content of its own to return from
    // getDocContent, so its frame's content is read instead.
    const describe = (drawing: CGraphicObjectBase): string => {
      const members = 'spTree' in drawing && (drawing as CGroupShape).spTree;
      return `${drawing.getTypeName()} ${members ? `(${members.map(describe)})` : (drawing.getDocContent() ?? (drawing as CGraphicFrame).content).GetText().trim()}`;
    };
    // Who takes back something new may know by then what others have written there.
    for (const isLater of isKnown ? [true] : [false, true]) {
      // Both orders start from fresh documents, as the first pass has already changed its own.
      const [a, b] = [await joinSlides('a', file), await joinSlides('b', file)];
      const session = new Session();
      start(a);
      session.settle([a, b]);
      const before = a.binary;
      one(a);
      other(b);
      session.settle(isLater ? [b, a] : [a, b]);
      const [slide] = a.document.Slides;
      // Sorted because either text may come first, depending on whose work arrived first. Without
      // notes, match gives null and the description has no entry for them.
      const notes = a.document
        .getNotesText(slide!)
        .match(/his|mine/g)
        ?.sort();
      expect([...slide!.cSld.spTree.map(describe), ...(notes ? [`Notes ${notes}`] : [])].join()).toBe(expected);
      // The second value makes sure that the members agree on a changed slide and have not merely
      // both gone back to the start.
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
  // Attaching the first notes also adds a notes master, as the counts before and after show. This
  // happens while b moves a slide, so the two changes must not disturb each other's positions.
  a.document.edit(0, () => a.document.attachNotes(a.document.Slides[0]!, a.document.createNotes(null)));
  expect(a.document.notesMasters).toHaveLength(1);
  b.document.moveSlide(0, 2);
  // The order that b sees right after his move is what both must have later, since a has moved
  // nothing.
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
      // The new master gets a theme of its own and not the one of the existing master. It also
      // needs at least one layout, since b chooses its first one below.
      master.setTheme(own!.Theme!.createDuplicate());
      master.addToSldLayoutLstToPos(0, own!.sldLayoutLst[0]!.createDuplicate());
      a.document.addSlideMaster(master);
    });
    session.settle([a, b]);
    a.document.Document_Undo();
    // At this moment a has taken the master back, but b still has it and gives his slide one of
    // its layouts. The master must stay then, or the slide would have a layout that belongs to
    // none.
    b.document.changeLayout(b.document.slideMasters.at(-1)!.sldLayoutLst[0]!);
    // Tried with either one first: the master may already be removed when its use arrives, or
    // already be in use when the removal does.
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
  // All three have six letters, which the loop below relies on, and no word is part of another.
  const words = ['Hello!', 'Thanks', 'Slowly'];
  // All enter the notes before anything is exchanged, so nobody can write in notes that another
  // has begun.
  for (const { document } of members)
    document.enterContent(document.getNotesShape(document.Slides[0]!)!.getDocContent()!, docpostype_DrawingObjects);
  for (let letter = 0; letter < 6; letter++) {
    for (const [who, { document }] of members.entries()) document.EnterText(words[who]![letter]!);
    // After each round of letters, none to three random exchanges follow, each in one direction
    // with one member. The members thus learn of each other's notes at different points within
    // their words.
    for (let left = random(4); left > 0; left--) session[random(2) ? 'tell' : 'take'](members[random(3)]!);
  }
  session.settle(members);
  for (const member of members) {
    // A word counts only as a whole, so letters of others must not get in between even though all
    // typed at the same time.
    for (const word of words) expect(notesOf(member)).toContain(word);
    expect([member.told.includes('kwe_onRemoved'), member.binary === members[0]!.binary]).toEqual([false, true]);
  }
  // Each takes back what was his own, and at last there are no notes.
  const [a, b, c] = members as [SlideMember, SlideMember, SlideMember];
  // Undoing everything a and b did must leave the text of c, even if the notes it stands in were
  // begun by one of them.
  for (const { document, history } of [a, b]) while (history.Can_Undo()) document.Document_Undo();
  session.settle(members);
  expect(members.map(notesOf)).toEqual(['Slowly', 'Slowly', 'Slowly']);
  while (c.history.Can_Undo()) c.document.Document_Undo();
  session.settle(members);
  // With the last word gone, the saved form is the same as before the notes, so no empty notes are
  // left behind.
  for (const member of members) expect(member.binary === before).toBe(true);
});

test('where slides get two sizes at the same moment, everybody saves a new diagram alike', async () => {
  const [a, b] = await joinWithDiagram();
  const session = new Session();
  // Nobody has seen its copy.
  a.document.duplicateSlide(0);
  // Lays out the copy while the old slide size still holds. Both sizes are set only afterwards,
  // and the saved diagram must not depend on which of them a member had when he got it.
  a.document.Slides[0]!.recalculate();
  a.document.changeSlideSize({ Width: 200, Height: 150 });
  b.document.changeSlideSize({ Width: 100, Height: 150 });
  session.settle([b, a]);
  // It does not matter here which size wins, only that both have the same one.
  expect(a.document.Width).toBe(b.document.Width);
  expect(a.binary === b.binary).toBe(true);
});

// The engine for slides can open texts, too.
const join = async (name: string, body: string): Promise<Member> => new (await engineOf(name)).Member(name, body);

test('a comment that its author has taken back stays away when another undoes that he had deleted it, too', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const said = (): string[] => Object.keys(b.document.Comments.GetAllComments());
  const texts = new Session();
  a.select(0, 4, 3);
  a.commands.comment();
  texts.settle([a, b]);
  a.commands.undo();
  // The undo of a has not reached b yet, so the comment is still there for him to delete.
  b.document.edit(0, () => b.document.RemoveComment(said()[0]!));
  texts.settle([a, b]);
  // This would bring the comment back if only the deletion by b counted. As its author had
  // withdrawn it as well, it stays away.
  b.commands.undo();
  expect(said()).toEqual([]);

  const [c, d] = [await joinSlides('a'), await joinSlides('b')];
  const slides = new Session();
  c.say();
  slides.settle([c, d]);
  c.document.Document_Undo();
  // Again b's copy still holds the comment that its author has just taken back, this time on a
  // slide.
  d.document.removeComments(new Set(d.document.placedComments().map(({ comment }) => comment.Id)));
  slides.settle([c, d]);
  d.document.Document_Undo();
  expect(d.comments).toEqual([]);
});

test('who moves a drawing hears that another has removed its slide at that moment', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  b.document.duplicateSlide(0);
  session.settle([a, b]);
  const [drawing] = a.document.Slides[1]!.cSld.spTree;
  a.document.edit(0, () => drawing!.spPr!.xfrm!.setOffX(7));
  b.document.deleteSlide(1);
  session.settle([b, a]);
  // Only the one whose work was lost is told. The member who deleted the slide gets no message
  // about his own act.
  expect([a, b].map(({ told }) => told.includes('kwe_onRemoved'))).toEqual([true, false]);
});

test('words whose slide another removes can be written again on the one that is shown then', async () => {
  const [a, b] = [await joinSlides('a'), await joinSlides('b')];
  const session = new Session();
  a.document.duplicateSlide(0);
  session.settle([a, b]);
  a.document.CurPage = 1;
  a.inText(0, 0, 0, () => a.document.EnterText('new words '));
  b.document.deleteSlide(1);
  // The deletion goes first, so the words of a arrive for a slide that is already gone.
  session.settle([b, a]);
  expect(a.told).toContain('kwe_onTextRemoved');
  expect(a.slides).not.toContain('new words');
  // The offer is there once the member was told that his text was removed. Accepting it writes the
  // words on the slide shown now, and this is shared like other typing.
  a.offer!();
  session.settle([a, b]);
  expect(a.slides).toContain('new words ');
  expect(b.binary === a.binary).toBe(true);
  // One undo takes the words away again, so writing them anew counts as a single step in the
  // history.
  a.document.Document_Undo();
  expect(a.slides).not.toContain('new words');
});
