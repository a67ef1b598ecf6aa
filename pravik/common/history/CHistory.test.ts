/*
 * Tests the undo history on small trees of boxes, comparing text, size, selection, counts of
 * points and the bytes written to the log. A test opens a document, starts points with
 * `Create_NewPoint`, edits boxes and then steps through the history. The random test checks the
 * invariant that an index stands for exactly one state of the tree, and replays the log in a
 * second document. The others trace short rows of points by hand, mostly with a stub document that
 * keeps its selection as a text. History, editor and clock are global, so they have to be set back
 * between tests.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { setEditor, setHistory } from '../base/globals.ts';
import type { CoEditing, EditorApi } from '../base/services.ts';
import { AddAndExecuteChange } from './AddAndExecuteChange.ts';
import type { CHistory } from './CHistory.ts';
import { CCollaborativeChanges } from './coediting/CCollaborativeChanges.ts';
import { ExecuteNoHistory } from './ExecuteNoHistory.ts';
import { Box, BoxContent, openDocument } from './testing/boxes.ts';
import type { HistoryDocument } from './types.ts';

afterEach(() => {
  setHistory(null);
  vi.useRealTimers();
});

/** Numbers below a limit, the same for the same seed. */
function randomNumbers(seed: number): (limit: number) => number {
  // The seed must not be 0, since 0 times the factor stays 0. The state stays below 2^31 - 1, so
  // the product is under 2^53 and exact, and the quotient is below 1, which keeps the result below
  // `limit`.
  let state = seed;
  return (limit) => {
    state = (state * 48_271) % 2_147_483_647;
    return Math.floor((state / 2_147_483_647) * limit);
  };
}

function randomEdit(root: Box, random: (limit: number) => number): void {
  let box = root;
  // Goes one level deeper with a chance of two in three, so edits reach the root as well as nested
  // boxes.
  while (box.content.length > 0 && random(3) > 0) box = box.content[random(box.content.length)]!;
  const { length } = box.content;
  switch (random(4)) {
    case 0:
      box.setText(`text ${random(100)}`);
      break;
    case 1:
      // One time in four the size is cleared. Sevenths mostly have no exact binary form, so a
      // number that loses digits in the log would show in the dump.
      box.setSize(random(4) ? random(1000) / 7 : null);
      break;
    case 2: {
      const added = Array.from({ length: 1 + random(3) }, () => new Box());
      // Changes a box that is not in the tree yet; undo, redo and the log must cope with that
      // order, too.
      added[0]!.setText('new');
      // `length + 1` lets boxes also be added behind the last one.
      box.add(random(length + 1), ...added);
      break;
    }
    case 3:
      if (length > 0) {
        const position = random(length);
        // The count cannot reach past the end: with 5 boxes and position 3, `random(2)` gives 0 or
        // 1, so 1 or 2 boxes go.
        box.remove(position, 1 + random(length - position));
      }
  }
}

/** What co-authors get: the changes of all points that are applied. */
const sentChanges = (history: CHistory): string[] =>
  history.Points.slice(0, history.Index + 1).flatMap(({ Items }) =>
    Items.map(({ Binary }) => new CCollaborativeChanges().ToBase64(Binary.Pos, Binary.Len)),
  );

test.each([1, 2, 3, 4, 5, 6, 7, 8])('any edits can be undone, redone and sent (seed %i)', (seed) => {
  const random = randomNumbers(seed * 7919);
  const { root, history } = openDocument();
  // `states[i + 1]` is the tree after point `i`, and `states[0]` the tree before any point, which
  // fits `Index` being -1 there.
  const states = [root.dump()];
  for (let step = 0; step < 150; step++) {
    if (random(5) === 0) {
      // At either end of the history these do nothing and answer null; the comparison below holds
      // all the same.
      if (random(2)) history.Undo();
      else history.Redo();
    } else {
      history.Create_NewPoint(0);
      for (let edits = random(5); edits >= 0; edits--) randomEdit(root, random);
      if (random(4) === 0) history.ConvertPointItemsToSimpleChanges(history.Index);
      // A new point drops what could be redone, so the states of those points go, too. If the new
      // point has index 5, `states[0]` to `states[5]` stay and the push fills `states[6]`.
      states.length = history.Index + 1;
      states.push(root.dump());
    }
    expect(root.dump()).toBe(states[history.Index + 1]);
  }
  // An undone point without changes answers an empty array, which is truthy; only null, at the end
  // of the history, stops the loop.
  while (history.Undo()) expect(root.dump()).toBe(states[history.Index + 1]);
  while (history.Redo()) expect(root.dump()).toBe(states[history.Index + 1]);
  history.Undo({ All: true });
  expect(root.dump()).toBe(states[0]);
  while (history.Redo());
  const final = root.dump();
  expect(final).toBe(states.at(-1));

  // `ToBase64` gets a span but not the log it lies in, so the texts are gathered before a second
  // document is opened.
  const sent = sentChanges(history);
  const copy = openDocument();
  for (const change of sent) new CCollaborativeChanges().Apply_Data(change);
  expect(copy.root.dump()).toBe(final);
  // Changes that come from others must not become undo points of the one who receives them.
  expect(copy.history.Points).toEqual([]);
});

/** A history with a document whose selection state is a text. */
function historyWithSelection(): { root: Box; history: CHistory; document: { selection: string } & HistoryDocument } {
  const { root, history } = openDocument();
  const document = {
    selection: 'start',
    GetSelectionState: () => document.selection,
    SetSelectionState(state: unknown) {
      document.selection = state as string;
    },
    RemoveSelection() {
      document.selection = '';
    },
    RecalculateByChanges: vi.fn(),
  };
  history.Document = document;
  return { root, history, document };
}

/**
 * The selection moves after the edit, so a point's `State` is the selection before it: the point
 * of "b" holds "after a".
 */
function typePoints(root: Box, history: CHistory, document: { selection: string }, texts: string[]): void {
  for (const text of texts) {
    history.Create_NewPoint(0);
    root.setText(text);
    document.selection = `after ${text}`;
  }
}

test('undo and redo restore the selection that belongs to the text', () => {
  const { root, history, document } = historyWithSelection();
  typePoints(root, history, document, ['a', 'b', 'c']);
  const seen: string[] = [];
  const note = (): number => seen.push(`${root.text}: ${document.selection}`);
  history.Undo();
  note();
  history.Redo();
  note();
  history.Undo({ All: true });
  note();
  history.Redo();
  note();
  // After a redo the selection comes from the `State` of the next point, here "after a" from the
  // point of "b". Behind the last point there is none, so "after c" comes from `LastState`, which
  // the first undo kept.
  expect(seen).toEqual(['b: after b', 'c: after c', ': start', 'a: after a']);
  expect(history.Undo()).toHaveLength(1);
  expect(history.Undo()).toBeNull();
});

test('a new point drops the redo points, and what was saved among them counts as changed', () => {
  const { root, history, document } = historyWithSelection();
  expect(history.Have_Changes()).toBe(false);
  typePoints(root, history, document, ['a', 'b', 'c']);
  history.Set_SavedIndex(history.Index);
  expect(history.Have_Changes()).toBe(false);
  history.Undo();
  history.Undo();
  expect(history.Have_Changes()).toBe(true);
  typePoints(root, history, document, ['d']);
  // Of "a", "b" and "c" only "a" is left when "d" comes. The saved state contained "b" and "c" and
  // cannot be reached any more, so undoing "d" does not make the document unchanged.
  expect([history.Points.length, history.Can_Redo()]).toEqual([2, false]);
  history.Undo();
  expect(history.Have_Changes()).toBe(true);
});

test('what was undone can be redone after a command of which nothing came', () => {
  const { root, history, document } = historyWithSelection();
  typePoints(root, history, document, ['a', 'b', 'c']);
  history.Undo();
  history.Undo();
  history.Create_NewPoint(0);
  // Opening the point dropped "b" and "c" from `Points` but kept them in `redoBefore`. They return
  // because the removed point is that very one and holds no items.
  history.Remove_LastPoint();
  history.Redo();
  history.Redo();
  expect([root.text, history.Can_Redo()]).toEqual(['c', false]);
});

test('what was handed over is what was there when its file was begun, and counts until it is cut off', () => {
  const { root, history, document } = historyWithSelection();
  history.UserSaveMode = true;
  const type = (...texts: string[]): void => typePoints(root, history, document, texts);
  type('a', 'b');
  const older = history.StartHandingOver();
  const place = history.StartHandingOver();
  type('c');
  history.EndHandingOver(place, true);
  history.EndHandingOver(older, true);
  // Both files were begun at index 1, before "c" was typed. The current index is 2, so the saved
  // state is 1 - 2 = -1 steps away: one undo.
  expect([history.Have_Changes(), history.GetStepsToSaved()]).toEqual([true, -1]);
  history.Undo();
  expect(history.Have_Changes()).toBe(false);
  history.Undo();
  expect([history.Have_Changes(), history.GetStepsToSaved()]).toEqual([true, 1]);
  // The next point stands where the saved one stood.
  type('d');
  expect([history.Have_Changes(), history.GetStepsToSaved()]).toEqual([true, null]);
  // A handover that ends with false does not count as a save.
  history.EndHandingOver(history.StartHandingOver(), false);
  expect(history.Have_Changes()).toBe(true);
});

test('a switched off history records nothing, and brackets nest', () => {
  const { root, history } = openDocument();
  history.TurnOff();
  expect(history.Create_NewPoint(0)).toBe(false);
  history.TurnOn();
  history.Create_NewPoint(0);
  // `TurnOff` and `TurnOn` count, so the end of the inner call must not switch recording on for
  // the outer one.
  ExecuteNoHistory(() => ExecuteNoHistory(() => root.setText('x'), null, []), null, []);
  expect(() =>
    ExecuteNoHistory(
      () => {
        throw new Error('failed');
      },
      null,
      [],
    ),
  ).toThrow('failed');
  // The error must not leave the history switched off, and "x" must not have reached the open
  // point.
  expect([history.Is_LastPointEmpty(), history.Is_On()]).toEqual([true, true]);
  root.setText('y');
  expect(history.Is_LastPointEmpty()).toBe(false);
});

test('the last changes of a point can be taken back alone', () => {
  const { root, history, document } = historyWithSelection();
  history.Create_NewPoint(0);
  for (const text of ['a', 'b', 'c', 'd', 'e']) root.setText(text);
  // Items 0 and 1 stay, so "e", "d" and "c" are taken back in that order.
  expect(history.UndoLastPoint(2)).toHaveLength(3);
  expect([root.text, history.Points[0]!.Items.length]).toEqual(['b', 2]);
  expect(document.RecalculateByChanges).toHaveBeenCalledOnce();
  history.PosInCurPoint = 1;
  history.UndoToPointIndex();
  expect([root.text, history.Points[0]!.Items.length, history.PosInCurPoint]).toEqual(['a', 1, null]);
});

test('the steps of a drag leave one point, which leads back to where the drag began', () => {
  const { root, history } = openDocument();
  for (const size of [1, 2, 3]) {
    history.Create_NewPoint(0);
    root.setSize(size);
    // The next `Create_NewPoint` takes this point back first, so size 2 is set on a box whose size
    // is null again. The last step is not marked and stays as the one point.
    if (size < 3) history.SetLastPointTemporary();
  }
  expect([history.Points.length, root.size]).toEqual([1, 3]);
  history.Undo();
  expect(root.size).toBeNull();
});

test('a group of points is taken back as a whole, or becomes one point', () => {
  const { root, history, document } = historyWithSelection();
  typePoints(root, history, document, ['a']);
  history.startGroupPoints();
  typePoints(root, history, document, ['b', 'c']);
  expect(history.cancelGroupPoints()).toHaveLength(2);
  expect([root.text, document.selection, history.Points.length, history.GroupChanges.length]).toEqual([
    'a',
    'after a',
    1,
    2,
  ]);
  // The group is closed by the first cancel, so a second one finds nothing and must not touch "a".
  expect(history.cancelGroupPoints()).toEqual([]);
  history.startGroupPoints();
  typePoints(root, history, document, ['d', 'e', 'f']);
  history.endGroupPoints();
  expect([history.Points.length, history.Points[1]!.Items.length]).toEqual([2, 3]);
  history.Undo();
  expect(root.text).toBe('a');
});

test('redo points can be set aside while the document is shown in another state', () => {
  const { root, history, document } = historyWithSelection();
  typePoints(root, history, document, ['a', 'b']);
  history.Undo();
  history.SaveRedoPoints();
  typePoints(root, history, document, ['all accepted']);
  history.Undo();
  // Drops the undone "all accepted" and puts "b" back. `LastState` has to return with it, because
  // the undo just before overwrote it with "after all accepted".
  history.PopRedoPoints();
  history.Redo();
  expect([root.text, document.selection]).toEqual(['b', 'after b']);
});

test('editing time counts overlapping spans once', () => {
  vi.useFakeTimers();
  const { history } = openDocument();
  for (const time of [0, 30_000, 200_000]) {
    vi.setSystemTime(time);
    history.Create_NewPoint(0);
  }
  // The first two spans of 60,000 overlap by 30,000 and cover 90,000 together; the third stands
  // apart and adds 60,000.
  expect(history.Get_EditingTime(60_000)).toBe(150_000);
});

test('the size of unsaved changes is that of their text', () => {
  const { root, history } = openDocument();
  const converter = new CCollaborativeChanges();
  history.Create_NewPoint(0);
  root.setText('saved');
  history.Set_SavedIndex(0);
  history.Create_NewPoint(0);
  root.setText('not saved');
  root.add(0, new Box());
  const size = history.GetLocalChangesSize();
  history.Update_PointInfoItem(1, 0, 1, 2, null);
  expect(history.GetLocalChangesSize()).toBe(size);
  const sent = history.Points[1]!.Items.map(({ Binary }) => converter.ToBase64(Binary.Pos, Binary.Len));
  expect(sent.join('')).toHaveLength(size);
  history.Update_PointInfoItem(1, 0, 1, 2, 7);
  // The three changes that the point had, and the info item in front of them, which does not count
  // itself in `ItemsCount`.
  expect(history.Points[1]!.Items).toHaveLength(4);
  const { Pos, Len } = history.Points[1]!.Items[0]!.Binary;
  expect(converter.ReadChange(converter.GetStream(converter.ToBase64(Pos, Len)))).toMatchObject({
    ItemsCount: 3,
    PointIndex: 1,
    SumIndex: 2,
    DeletedIndex: 7,
  });
});

test('changes that travel as bytes stand behind one length, however the log holds them', () => {
  const { root, history } = openDocument();
  setEditor({ binaryChanges: true } as EditorApi);
  history.Create_NewPoint(0);
  root.setText('x');
  history.Update_PointInfoItem(0, 0, 0, 0, null);
  const converter = new CCollaborativeChanges();
  for (const { Binary, Data } of history.Points[0]!.Items) {
    const bytes = converter.ToBinary(Binary.Pos, Binary.Len);
    // The length is little-endian, takes four bytes and does not include itself. `Add` logs the
    // plain form and `private_WriteFramedChange` the framed one; `ToBinary` must give one length
    // in either case.
    expect(new DataView(bytes.buffer).getUint32(0, true)).toBe(bytes.length - 4);
    expect(converter.ReadChange(converter.GetStream(bytes))?.Type).toBe(Data!.Type);
  }
  setEditor(null);
});

test('changes that filling a form brings along do not stop at locks', () => {
  const { root, history, document } = historyWithSelection();
  document.IsFillingFormMode = () => true;
  history.CollaborativeEditing = { Add_CheckLock: vi.fn() } as unknown as CoEditing;
  const checked: string[] = [];
  const setText = (text: string): void => {
    root.setText(text);
    // Replaces the check of the change just recorded. It is found as the last item, so this must
    // follow the edit directly.
    history.Points[history.Index]!.Items.at(-1)!.Data!.CheckLock = (data) => {
      data.lock();
      checked.push(`${text} ${data.isLocked()}`);
    };
  };
  history.Create_NewPoint(0);
  history.skipFormFillingLockCheck(true);
  setText('a');
  setText('b');
  history.skipFormFillingLockCheck(false);
  setText('c');
  setText('d');
  history.checkLock(1);
  // The lock of "a" and "b" has no effect, so checking goes on. That of "c" holds and ends the
  // check, which is why "d" is missing.
  expect(checked).toEqual(['a false', 'b false', 'c true']);
});

test('everything that was typed into a form can be taken back at once', () => {
  const { root, history, document } = historyWithSelection();
  typePoints(root, history, document, ['a', 'b', 'c']);
  const form = {};
  history.SetAdditionalFormFilling(form, 2);
  // The form is told by identity: another empty object is another form.
  expect(history.UndoFormFilling({})).toEqual([]);
  expect(history.UndoFormFilling(form)).toHaveLength(2);
  expect([root.text, document.selection, history.Can_Redo()]).toEqual(['a', 'after a', true]);
});

test('a place that is held goes once with what comes before it, and back with an undo', () => {
  const { root, history } = openDocument();
  const place = [{ Class: root, Position: 1 }];
  history.Positions.Add(place);
  history.Create_NewPoint(0);
  // The acts run in order on the same history. Recording the insertion already moves the place
  // from 1 to 2; making it afterwards must not move it again to 3.
  const positions = [
    () => AddAndExecuteChange(new BoxContent(root, 0, [new Box()])),
    () => history.Undo(),
    () => history.Redo(),
  ].map((act) => {
    act();
    return place[0]!.Position;
  });
  expect(positions).toEqual([2, 1, 2]);
});
