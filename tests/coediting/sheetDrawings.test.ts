/*
 * Checks that people who edit one workbook at the same moment end with the same content, and that
 * whoever loses something is told. Most tests join two or three members, let them edit before they
 * hear of each other, pass the steps on through a session, and then compare sheets, drawings,
 * comments and each member's `told`. The order of the calls is what is tested: `take` before
 * `settle` puts one person's steps ahead of the other's. Two tests give lists of kept drawings
 * straight to the merging functions, and `hand` passes steps on without a session, under rights of
 * the test's choosing.
 */
import { expect, test } from 'vitest';
import { Range } from '#pravik/cell/base/Range.ts';
import { changeBelongings } from '#pravik/cell/belongings/followers.ts';
import { listed, writeAnchor, writeObject } from '#pravik/cell/binary/drawingItems.ts';
import { isRemoved, keptAfter } from '#pravik/cell/coediting/keptChanges.ts';
import { addComment, commentsOf } from '#pravik/cell/comments/CellComment.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { CDataValidation, setValidation, validationsOf } from '#pravik/cell/validation/DataValidation.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { type KeptItem, keptOf } from '#pravik/common/base/records/keptItems.ts';
import type { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import { CSpPr } from '#pravik/common/format/shape/CSpPr.ts';
import { UniNvPr } from '#pravik/common/format/shape/nonVisual.ts';
import type { SessionRights } from '#pravik/common/history/coediting/sessionMessages.ts';
import { createShape } from '#pravik/common/shapes/create/createShape.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '#pravik/common/shapes/objects/CGroupShape.ts';
import type { CShape } from '#pravik/common/shapes/objects/CShape.ts';
import { randomOf, Session, workTogether } from './coEditingSession.ts';
import { cells, type Edits, edit, join, moveTo, read, removeSheet, small, type } from './sharedSheets.ts';
import type { SheetMember } from './sheetEditingMember.ts';

test('who removes a sheet to which another adds a chart at that moment has to give way', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // A random function that answers 0 to every question makes the rare edit the same on each run.
  // The second argument chooses the sheet at index 1.
  a.edit(a.rareEdits(() => 0)['chart']!, 1);
  removeSheet(b);
  session.settle([a, b]);
  // The optional access gives undefined for a member whose second sheet is gone, so the comparison
  // fails with both results shown instead of throwing.
  expect([a, b].map(({ workbook }) => workbook.aWorksheets[1]?.Drawings.length)).toEqual([1, 1]);
  expect(b.told).toEqual(['a']);
});

test('who saves later holds what he has changed, wherever that goes, and leaves alone what he has not seen', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // With `isFast` off, b's changes stay with b and reach the others as locks until b saves.
  b.shared.isFast = false;
  type(b, 'F2', 'held');
  session.answer([a, b]);
  type(a, 'F2', 'too late');
  // The row goes in above b's held F2, so the lock has to move to F3. The next text there is
  // refused, and so is removing row index 2, which is row 3. F4 is free. That makes three refusals
  // by b.
  a.edit((ws) => ws.insertRowsBefore(0, 1));
  type(a, 'F3', 'too late');
  a.edit((ws) => ws.removeRows(2, 2));
  type(a, 'F4', 'free');
  expect([read(a, 'F2'), read(a, 'F3'), read(a, 'F4'), a.told]).toEqual(['', '', 'free', Array(3).fill('locked b')]);
  session.take(a);
  // The entry is handed to b by hand instead of through `settle`, so b knows which cells a has
  // changed but has not yet taken the changes. An entry may come without locks to release, hence
  // the empty default.
  const { changes, releaseLocks = [] } = session.entries[0]!;
  b.shared.receive({ type: 'saveChanges', member: 'a', index: 1, time: 0, changes, releaseLocks });
  type(b, 'F3', 'unseen');
  // a wrote into F4 below a new row, which is F3 in b's sheet, as b has not taken that row. After
  // b inserts a row before row 3 the same cell is F4 for b, and F5 is free. So b is refused twice.
  b.edit((ws) => ws.insertRowsBefore(2, 1));
  type(b, 'F4', 'unseen');
  type(b, 'F5', 'mine');
  expect([read(b, 'F3'), read(b, 'F4'), read(b, 'F5'), b.told]).toEqual(['', '', 'mine', Array(2).fill('locked a')]);
});

test('a drawing is held by its name, wherever it goes; a new one is in nobody’s way', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const change = (member: SheetMember, what: string): void => member.edit(member.rareEdits(() => 0)[what]!);
  change(a, 'shape');
  session.settle([a, b]);
  b.shared.isFast = false;
  change(b, 'chart');
  change(b, 'moveDrawing');
  session.answer([a, b]);
  // The two new rows move a's cells, but the lock names a drawing and its sheet rather than a
  // place, so the expected key has no row or column in it.
  a.edit((ws) => ws.insertRowsBefore(0, 2));
  change(a, 'chart');
  const [{ Drawings, Id }] = a.workbook.aWorksheets as [Worksheet];
  const number = Drawings[0]!.graphicObject!.getFormatId();
  // b has added a chart and moved the shape, yet just one lock is listed. The shape is known to
  // both, while the chart exists for b alone and can be in nobody's way.
  expect([...a.shared.heldByOthers()]).toEqual([['b', [`drawing ${number} ${Id}`]]]);
  expect(a.told).toEqual([]);
  change(a, 'moveDrawing');
  expect(a.told).toEqual(['locked b']);
});

test('what two people say of one cell at the same time is one comment', async () => {
  const members = [await join('a'), await join('b')] as const;
  const session = new Session();
  for (const text of ['Why?', 'Because.']) {
    // Both write to the same cell before either hears of the other, once to begin the comment and
    // once to go on with it. Each round is settled before the next begins.
    for (const member of members) member.comment(2, 1, `${text} ${member.name}`);
    session.settle(members);
  }
  const [a, b] = members;
  // The first text and its replies are put in one sorted list, so the check is about which texts
  // are there and not about whose came first. One inner list is one comment.
  const said = (): (string | null)[][] =>
    commentsOf(a.workbook.aWorksheets[0]!).map(({ thread }) =>
      [thread!, ...thread!.replies].map(({ text }) => text).sort(),
    );
  expect(said()).toEqual([['Because. a', 'Because. b', 'Why? a', 'Why? b']]);
  // Who goes on before he hears of the other has his first words once.
  b.comment(4, 1, 'First');
  a.comment(4, 1, 'Second');
  // b's first words are handed over before b writes the third, while a's are still unknown to b.
  // The merge then gets a later state of b's comment that builds on words it already has.
  session.take(b);
  b.comment(4, 1, 'Third');
  session.settle(members);
  expect(said()[1]).toEqual(['First', 'Second', 'Third']);
  // Comparing first and expecting true keeps a failure short; otherwise the runner would print two
  // whole binaries.
  expect(a.binary === b.binary).toBe(true);
});

test.each([0, 1])(
  'what somebody says of cells goes where another moves them at that moment: sheet %s',
  async (sheet) => {
    const [a, b] = [await join('a', small), await join('b', small)];
    const session = new Session();
    // The block goes three columns right and one row down, to the same sheet or to the second one.
    // Everything b attaches to the old cells has to make the same step.
    moveTo('A3:B4', 'D4:E5', sheet)(a);
    b.comment(2, 0, 'Why?');
    b.link('A4', 'mailto:b');
    b.edit((ws) => ws.getRange2('A3:B3')!.merge());
    // `Range` takes the column before the row, so this is A3:A4, which the move turns into D4:D5.
    // The comment in A3 ends at row 3, column 3, the link in A4 at D5 and the merged A3:B3 at
    // D4:E4.
    b.edit((ws) =>
      setValidation(ws, [new Range(0, 2, 0, 3)], Object.assign(new CDataValidation(), { prompt: 'One of them' })),
    );
    session.take(a);
    session.settle([a, b]);
    const ws = a.workbook.aWorksheets[sheet]!;
    expect(commentsOf(ws).map(({ row, col, thread }) => [row, col, thread?.text])).toEqual([[3, 3, 'Why?']]);
    expect(validationsOf(ws).flatMap(({ ranges }) => ranges.map((range) => range.getName()))).toEqual(['D4:D5']);
    const held = [ws.hyperlinkManager, ws.mergeManager].flatMap((one) =>
      one.getAll().map(({ bbox }) => bbox.getName()),
    );
    expect(held).toEqual(['D5', 'D4:E4']);
    // Nothing of b's had to give way, so b must not be told anything.
    expect([a.binary === b.binary, b.told]).toEqual([true, []]);
  },
);

test.each<[string, Edits[number]]>([
  ['removes the row', edit(({ workbook }) => workbook.aWorksheets[1]!.removeRows(3, 3))],
  ['removes the sheet', removeSheet],
  ['moves something else to the cell', moveTo('A1', 'D4', 1)],
])('who %s to which another has moved his comment at that moment hears that it stays', async (_what, take) => {
  // The comment either has reached a before the move and travels with the cells, or arrives
  // afterwards and has to be sent on to where they went. Both ways must end alike.
  for (const isKnown of [false, true]) {
    const [a, b] = [await join('a', small), await join('b', small)];
    const session = new Session();
    b.comment(6, 0, 'Why?');
    if (isKnown) session.settle([a, b]);
    // D4 on the second sheet is row index 3, the very row, sheet or cell that b takes away next.
    // As a's move is taken first, b's step gives way and b is told so.
    moveTo('A7', 'D4', 1)(a);
    take(b);
    session.take(a);
    session.settle([a, b]);
    // The comments of all sheets are gathered, so one that stayed behind at A7 or was doubled
    // would show up as a further entry.
    const said = a.workbook.aWorksheets.flatMap(commentsOf).map(({ row, col, thread }) => [row, col, thread?.text]);
    expect([said, a.binary === b.binary, a.told, b.told]).toEqual([[[3, 3, 'Why?']], true, [], ['a']]);
  }
});

test('a chart shows its cells though another moves them and calls their sheet otherwise at that moment', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Three new columns turn A into D and B into E, which is why the pattern below accepts these
  // two. It also allows the sheet name with or without quotes.
  a.edit((ws) => ws.insertColsBefore(0, 3));
  a.edit((ws) => ws.setName('New'));
  b.edit(b.rareEdits(() => 0)['chart']!);
  session.take(a);
  session.settle([a, b]);
  for (const { workbook } of [a, b]) {
    const chart = workbook.aWorksheets[0]!.Drawings[0]!.graphicObject as CChartSpace;
    expect(chart.getAllSeries()[0]!.getNumbers()!.getFormula()).toMatch(/^'?New'?!\$[DE]\$/);
  }
});

test('a chart that gets other cells goes on showing them, though others move these and do more before they have it', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // The chart is looked up from the workbook on each call, so a check reads the drawing that is
  // there now and not an object kept from before the exchange.
  const numbersOf = ({ workbook }: SheetMember) =>
    (workbook.aWorksheets[0]!.Drawings[0]!.graphicObject as CChartSpace).getAllSeries()[0]!.getNumbers()!;
  const { chart, moveDrawing } = b.rareEdits(() => 0);
  b.edit(chart!);
  // The new reference and the move of the drawing are one step of b's, made before b hears of a's
  // new column.
  b.edit((ws) => {
    numbersOf(b).numRef!.setF('First!$C$1:$C$6');
    moveDrawing!(ws);
  });
  a.edit((ws) => ws.insertColsBefore(0, 1));
  session.take(a);
  // b takes a's column while its own steps are still unsent, so C has to become D in a chart that
  // nobody else has. `seen` keeps that state for the comparison at the end.
  session.tell(b);
  const seen = numbersOf(b).getFormula();
  type(a, 'E9', 'more');
  session.settle([a, b]);
  expect([seen, ...[a, b].map((member) => numbersOf(member).getFormula())]).toEqual(Array(3).fill('First!$D$1:$D$6'));
});

test('of two who change one drawing at the same moment, the first has it', () => {
  // One byte is enough here, as these items only have to differ from one another.
  const drawing = (value: number): KeptItem => ({ item: SheetItem.Drawings, bytes: Uint8Array.of(value) });
  const [first, changed, later, other] = [1, 2, 3, 4].map(drawing) as [KeptItem, KeptItem, KeptItem, KeptItem];
  // The arguments are the list somebody began with, the list he wants and the list as it is now.
  // Here both changed the first item, and the one already in the current list stays.
  expect(keptAfter([first, other], [later, other], [changed, other])).toEqual([changed, other]);
  // Now the other person has changed the second item, so both changes fit together: the first
  // becomes `later` and the second stays `changed`.
  expect(keptAfter([first, other], [later, other], [first, changed])).toEqual([later, changed]);
  // An item that is just added does not clash with a change to its neighbour and goes behind it.
  expect(keptAfter([first], [first, later], [changed])).toEqual([changed, later]);
  // Who changes others than that leaves all in their order.
  const [own, top] = [5, 6].map(drawing) as [KeptItem, KeptItem];
  expect(keptAfter([first, other, top], [first, own, top], [changed, other, top])).toEqual([changed, own, top]);
  // He changed two items, the first of which had been changed before him. He loses that one alone
  // and still gets `own` in the second place.
  expect(keptAfter([first, other, top], [later, own, top], [changed, other, top])).toEqual([changed, own, top]);
  // An item that another has replaced still counts as there; it is removed only when the current
  // list has nothing in its place.
  const areRemoved = [[changed, other], [other]].map((now) => isRemoved([first, other], [later, other], now));
  expect(areRemoved).toEqual([false, true]);
});

test('who groups drawings, or takes a group apart, leaves all as they are once another has changed one of them', () => {
  const drawn = (one: CGraphicObjectBase): KeptItem => {
    const anchor = { from: null, to: null, ext: null, pos: null, editAs: null, clientData: null };
    return { item: SheetItem.Drawings, bytes: listed(writeAnchor(null, { ...anchor, object: writeObject(one) })) };
  };
  // The number tells which drawing it is, the width what it looks like. So `shape(1)` and
  // `shape(1, 20)` are one drawing before and after a change.
  const shape = (number: number, width = 9): CGraphicObjectBase => {
    const made = createShape('rect', { x: 0, y: 0, width, height: 9 });
    made.getCNvProps()!.setId(number);
    return made;
  };
  const group = new CGroupShape();
  group.setNvGrpSpPr(new UniNvPr());
  group.nvGrpSpPr!.cNvPr!.setId(5);
  group.setSpPr(new CSpPr());
  for (const number of [1, 2]) group.addToSpTree(number - 1, shape(number));
  const [first, second, third, wider, grouped] = [shape(1), shape(2), shape(3), shape(1, 20), group].map(drawn) as [
    ...[KeptItem, KeptItem, KeptItem, KeptItem, KeptItem],
  ];
  // Grouping would bring back the narrow first shape, so the whole grouping is dropped, although
  // the second shape was left alone.
  expect(keptAfter([first, second, third], [grouped, third], [wider, second, third])).toEqual([wider, second, third]);
  // `grouped` was written to bytes above, so it keeps the old description and `changed` is the
  // same group after another's change.
  group.getCNvProps()!.setDescr('changed');
  const changed = drawn(group);
  expect(keptAfter([grouped, third], [first, second, third], [changed, third])).toEqual([changed, third]);
  // The third drawing, which somebody else removed, is no part of the group. The grouping
  // therefore goes through and the removal stands.
  expect(keptAfter([first, second, third], [grouped, third], [first, second])).toEqual([grouped]);
});

test('of several drawings that somebody changes at once, those that no other has changed are as all have them', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // The question with 10 possible answers gets 1 for the first shape and 2 for the second, and
  // every other one gets 0. The two shapes thus differ in one choice.
  for (const place of [1, 2]) a.edit(a.rareEdits((count) => (count === 10 ? place : 0))['shape']!);
  session.settle([a, b]);
  const describe = (member: SheetMember, count: number): void => member.describeDrawings(count, member.name);
  describe(a, 1);
  // b's single step covers both drawings, but a's description of the first one is taken earlier.
  // The step is split by drawing: the first keeps 'a' and the second gets 'b'.
  describe(b, 2);
  // He goes on with the other one.
  b.nameDrawing(1, 'mine');
  session.take(a);
  session.settle([a, b]);
  for (const { workbook } of [a, b]) {
    const names = workbook.aWorksheets[0]!.Drawings.map(({ graphicObject }) => graphicObject!.getCNvProps()!);
    expect(names.map(({ descr }) => descr)).toEqual(['a', 'b']);
    expect(names[1]!.name).toBe('mine');
  }
});

test('what somebody draws, or changes of a drawing, is there when a sheet comes back that another had removed', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const draw = (): void => a.edit(a.rareEdits(() => 0)['shape']!);
  draw();
  session.settle([a, b]);
  b.edit(({ workbook }) => workbook.removeWorksheet(0));
  a.describeDrawings(1, 'new');
  draw();
  session.take(b);
  // a hears that the sheet is gone while its description and second shape are unsent. They have to
  // be kept for the sheet, as b's undo brings it back only afterwards.
  session.tell(a);
  b.history.Undo();
  session.settle([a, b]);
  const drawn = [a, b].map(({ workbook }) =>
    workbook.aWorksheets[0]!.Drawings.map(({ graphicObject }) => graphicObject!.getCNvProps()!),
  );
  // Number and description are compared together, so both members must have the same drawings in
  // the same order and not just equally many.
  const [own, others] = drawn.map((all) => all.map(({ id, descr }) => `${id} ${descr}`));
  expect(own).toEqual(others);
  expect([own![0], own!.length, a.binary === b.binary]).toEqual([expect.stringContaining('new'), 2, true]);
});

test('who adds a drawing loses nothing when another takes back his own at that moment', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const draw = (member: SheetMember): void => member.edit(member.rareEdits(() => 0)['shape']!);
  draw(a);
  draw(b);
  session.settle([a, b]);
  a.history.Undo();
  draw(b);
  session.take(a);
  session.settle([a, b]);
  // Two shapes were settled, one is taken back and one is added at the same moment: 2 - 1 + 1
  // leaves two for both.
  expect([a, b].map(({ workbook }) => workbook.aWorksheets[0]!.Drawings.length)).toEqual([2, 2]);
  expect(b.told).toEqual([]);
});

test.each([true, false])(
  'what somebody draws in new rows stays, with these, when another takes them back: %s',
  async (isKnown) => {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    a.edit((ws) => ws.insertRowsBefore(0, 4));
    session.settle([a, b]);
    b.edit(b.rareEdits(() => 0)['shape']!);
    if (isKnown) session.settle([a, b]);
    a.history.Undo();
    // b goes first, so the shape is there before a's undo of the four rows is taken up. The rows
    // stay because of it, and the text of A1 is still found in A5.
    session.settle([b, a]);
    for (const member of [a, b])
      expect([member.workbook.aWorksheets[0]!.Drawings.length, read(member, 'A5')]).toEqual([1, cells.A1]);
    // Taking back the shape is b's own step and must still work after a's undo has met it.
    b.history.Undo();
    session.settle([b, a]);
    expect([a, b].map(({ workbook }) => workbook.aWorksheets[0]!.Drawings.length)).toEqual([0, 0]);
  },
);

test('a drawing is seen as it was once its change is taken back, whatever another adds at that moment', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const draw = (member: SheetMember): void => member.edit(member.rareEdits(() => 0)['shape']!);
  draw(a);
  a.describeDrawings(1, 'new');
  session.settle([a, b]);
  draw(b);
  session.take(b);
  const seen = ({ workbook }: SheetMember): unknown =>
    workbook.aWorksheets[0]!.Drawings.map(({ graphicObject }) => graphicObject!.getCNvProps()!.descr);
  const before = seen(b);
  // a takes back the description without having heard of b's new shape. Once settled, both must
  // show the same descriptions.
  a.history.Undo();
  expect(seen(a)).not.toEqual(before);
  session.settle([a, b]);
  expect(seen(a)).toEqual(seen(b));

  const { graphicObject } = a.workbook.aWorksheets[0]!.Drawings[0]!;
  const { recalcInfo } = graphicObject as CShape;
  a.edit(a.rareEdits((count) => (count === 60 ? 50 : 0))['moveDrawing']!);
  // The position is marked as worked out, as if the moved shape had been shown already. Undo has
  // to clear that mark on the same object, or the shape would go on being shown where it was
  // moved.
  Object.assign(recalcInfo, { recalculateTransform: false });
  a.history.Undo();
  expect(recalcInfo.recalculateTransform).toBe(true);
});

/** Hands over what somebody has done, as that of a person with these rights. */
function hand(from: SheetMember, to: readonly SheetMember[], rights: SessionRights): void {
  // Sending fills `sent`, and `splice` empties it, so the next call does not hand over the same
  // steps again. Messages other than saved changes are dropped.
  from.shared.Send_Changes();
  for (const message of from.sent.splice(0)) {
    if (message.type !== 'saveChanges') continue;
    // The next index is read from the first receiver, so there must be one, and all receivers have
    // to stand at the same index. The sender gets this index as the answer to its save.
    const place = { index: to[0]!.shared.index + 1, time: 0 };
    from.shared.receive({ type: 'unSaveLock', ...place });
    for (const { shared } of to) shared.receive({ ...message, ...place, member: from.name, rights });
  }
  for (const { shared } of [from, ...to]) shared.Apply_Changes();
}

test('a comment finds its cell among those that others have moved, though another one is in a new cell', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // This pushes A2 to B2. a's shift of B1:C2 by two columns then carries it on to D2, which is row
  // 1, column 3, where 'Why?' has to end. 'New?' sits in the new B1 and stays.
  b.edit((ws) => ws.getRange2('A2:A3')!.addCellsShiftRight());
  a.edit((ws) => ws.getRange2('B1:C2')!.addCellsShiftRight());
  a.comment(0, 1, 'New?');
  a.comment(1, 0, 'Why?');
  session.take(b);
  session.settle([a, b]);
  for (const one of [a, b]) expect([one.comments, read(one, 'D2')]).toEqual([['1 3 Why?', '0 1 New?'], cells.A2]);
});

test('of who may only comment, others take whole steps of comments and nothing else', async () => {
  const [a, b, c] = [await join('a'), await join('b'), await join('c')];
  a.comment(2, 1, 'Why?');
  type(a, 'E1', 'before');
  hand(a, [b, c], 'edit');
  const before = b.binary;
  // a goes back behind the typed E1, so the first hand-over below also carries this undo, which b
  // may not take either.
  a.history.Undo();
  const shapes = [1, 2].map((value) => ({ item: SheetItem.Drawings, bytes: Uint8Array.of(value) }));
  const forged: ((ws: Worksheet) => unknown)[] = [
    (ws) => {
      // The comment alone would be allowed, but it shares a step with a changed value. The step is
      // refused as a whole, so b must not get the comment.
      addComment(ws, 4, 1, 'Ann', 'Beside a value');
      ws.getRange2('A1')!.setValue('changed');
    },
    (ws) => ws.insertRowsBefore(1, 1),
    (ws) => changeBelongings(ws, () => void (ws.kept = [...keptOf(ws), ...shapes])),
    // One after the other lies above it.
    (ws) => changeBelongings(ws, () => void (ws.kept = keptOf(ws).toReversed())),
    ...Object.values(a.others),
  ];
  for (const change of forged) {
    a.edit(change);
    hand(a, [b], 'comment');
    // The source text of the change is the message, so a failure tells which one of the list got
    // through.
    expect(b.binary === before, String(change)).toBe(true);
  }
  // c has had none of a's refused steps and starts from what b has. Undo and redo of a comment are
  // steps of their own that b has to accept.
  c.comment(5, 1, 'Because.');
  c.history.Undo();
  c.history.Redo();
  hand(c, [b], 'comment');
  expect(b.comments).toEqual(['2 1 Why?', '5 1 Because.']);
});

function setRights(members: readonly SheetMember[], name: string, rights: SessionRights): void {
  for (const { shared } of members) {
    // Each member's own list is taken and one entry replaced, as the message carries all
    // participants and not just the one who differs.
    const participants = shared.participants.map((one) => (one.member === name ? { ...one, rights } : one));
    shared.receive({ type: 'participants', participants });
  }
}

test('whatever others do meanwhile, comments of who may do no more are there', async () => {
  const random = randomOf(2);
  const members = [await join('a'), await join('b'), await join('c')] as const;
  const [a, b, c] = members;
  const session = new Session();
  // The session and the members each keep the rights for themselves, so both have to be told that
  // c may only comment.
  session.commenting.add('c');
  setRights(members, 'c', 'comment');
  workTogether(session, members, random, 150, (member) => {
    if (member !== c) member.doAny(random);
    else if (random(4)) c.comment(random(8), random(4), `Why ${random(99)}?`);
    else c.history.Undo();
  });
  // Equal lists would prove little if they were empty, so some of c's comments must have lasted.
  expect(c.comments.length).toBeGreaterThan(3);
  for (const other of [a, b]) {
    expect(other.comments).toEqual(c.comments);
    expect(other.binary === c.binary, other.name).toBe(true);
  }
});

test('who loses the right to edit keeps his comments, and what others have', async () => {
  const members = [await join('a'), await join('b')] as const;
  const [a, b] = members;
  const session = new Session();
  type(a, 'A1', 'with the right');
  session.settle(members);
  type(a, 'A2', 'too late');
  a.comment(2, 1, 'Why?');
  setRights(members, 'a', 'comment');
  // The text in A2 was not sent before the right was lost, so it is taken back and a is told. The
  // comment made after it stays. A3 is the second refusal.
  a.shared.tick();
  type(a, 'A3', 'refused');
  a.history.Undo();
  // The first undo takes back the comment. The second must leave A1 alone, as that text was
  // settled while a could still edit and is now beyond a's rights.
  a.history.Undo();
  expect([read(a, 'A1'), read(a, 'A2'), read(a, 'A3'), a.comments]).toEqual(['with the right', cells.A2, cells.A3, []]);
  expect(a.told).toEqual(['forbidden', 'forbidden']);
  a.history.Redo();
  hand(a, [b], 'comment');
  expect([a.comments, b.comments]).toEqual([['2 1 Why?'], ['2 1 Why?']]);
  expect(a.binary === b.binary).toBe(true);
});
