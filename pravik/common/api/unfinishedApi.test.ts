/*
 * Checks that unfinished work gets into the written binary without leaving a trace in the
 * document, and that a workbook over the document is waited for. The api objects are plain ones:
 * the methods of unfinishedApi are spread in beside the members that they use through this. The
 * tests of trials work on a real document or sheet and on the global History, which has to be set
 * before anything is written. Those of nested work need no document, just WaitingChanges.
 */
import { beforeAll, expect, test } from 'vitest';
import { documentOf, shown, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import '../../cell/index.ts';
import { dumpSheet, makeWorkbook } from '../../cell/testing/workbooks.ts';
import { CCommentData } from '../../word/annotations/CCommentData.ts';
import { History, setHistory } from '../base/globals.ts';
import type { CChangesBase } from '../history/changes/CChangesBase.ts';
import type { EditorApiBase } from './EditorApiBase.ts';
import { unfinishedApi } from './unfinishedApi.ts';
import { WaitingChanges } from './WaitingChanges.ts';

beforeAll(useFontPack);

/**
 * Where layOut is given, it gets the changes that were taken back after a trial; the sheet does
 * without.
 */
interface Edited {
  write(text: string): void;
  read(): string;
  layOut?(changes: readonly CChangesBase[]): void;
}

function openText(): Edited {
  useHistory();
  const document = documentOf('a^b');
  return {
    write: (text) => void document.EnterText(text),
    read: () => shown(document),
    layOut: (changes) => document.RecalculateByChanges(changes),
  };
}
function openSheet(): Edited {
  const { ws, history } = makeWorkbook();
  setHistory(history);
  return {
    write(text) {
      history.Create_NewPoint();
      ws.getRange2('A1')!.setValue(text);
    },
    read: () => dumpSheet(ws).join(),
  };
}

const idleApi: Partial<EditorApiBase> = {
  ...unfinishedApi,
  nestedWork: null,
  kwe_finishTyping() {},
  preview: { end() {} } as EditorApiBase['preview'],
  layOutChanges() {},
  kwe_getEditorBinary: () => new Uint8Array(),
};

test.each([
  ['text', openText],
  ['sheet', openSheet],
])('a %s is as it was after it was written with what is unfinished, and can be redone', (_what, start) => {
  const { write, read, layOut = () => {} } = start();
  write('1');
  write('2');
  const last = read();
  // Marks the state with both writes as handed over. The last line of the test expects no changes
  // after Redo, so this mark has to survive the trial as well as the step to redo.
  const saved = History.StartHandingOver!();
  History.EndHandingOver!(saved, true);
  History.Undo!();
  const before = read();
  const written: string[] = [];
  const api: Partial<EditorApiBase> = {
    ...idleApi,
    unfinished: () => [() => write('3'), () => write('4')],
    layOutChanges: layOut,
    // Reads while the binary is being made, since the unfinished writes are taken back right
    // afterwards.
    kwe_getEditorBinary() {
      written.push(read());
      return new Uint8Array();
    },
  };
  api.kwe_getWholeBinary!();
  // Just 4 is looked for, because in the sheet it replaces 3 in A1. The single entry also shows
  // that the binary was made once.
  expect([written, read()]).toEqual([[expect.stringContaining('4')], before]);
  History.Redo!();
  expect([read(), History.Have_Changes!()]).toEqual([last, false]);
});

test('a comment that nobody has sent is on the same words in every file', () => {
  useHistory();
  const document = documentOf('ab[cd]ef/gh');
  let place = document.holdPlace();
  document.MoveCursorToEndPos(false);
  const quotes: unknown[] = [];
  // The place is held anew inside a change that is then taken back, so the second and third rounds
  // start from a place held during a trial. One round alone would not show whether such a place
  // survives.
  const comment = (): void => {
    place = document.holdPlace();
    History.Create_NewPoint(0);
    quotes.push(document.AddComment(new CCommentData())?.GetQuoteText());
  };
  const api: Partial<EditorApiBase> = { ...idleApi, unfinished: () => [() => place.change(comment)] };
  for (let count = 0; count < 3; count++) api.kwe_getWholeBinary!();
  expect(quotes).toEqual(['cd', 'cd', 'cd']);
});

test('a workbook that somebody opens by two presses is waited for', async () => {
  const api = {
    ...unfinishedApi,
    waitingChanges: new WaitingChanges(() => {}),
    nestedWork: null,
  } as Partial<EditorApiBase>;
  const taken: string[] = [];
  const edit = (editing: Promise<string | null>): Promise<void> =>
    api.editNested!(
      editing,
      async (edited) => edited,
      (edited) => taken.push(edited),
    );
  let finish = (_edited: string): void => {};
  const first = edit(
    new Promise((resolve) => {
      finish = resolve;
    }),
  );
  // This second editing ends with null while the first is still open. If it took over nestedWork,
  // it would also clear it, and kwe_finishNested would have nothing to wait for.
  await edit(Promise.resolve(null));
  finish('numbers');
  await api.kwe_finishNested!();
  expect(taken).toEqual(['numbers']);
  // The first call clears nestedWork in its finally block, so it has to end before the check.
  await first;
  expect(api.nestedWork).toBeNull();
});

test('who has lost the right to change the document while a workbook was open hears of it', async () => {
  const told: string[] = [];
  const api = {
    ...unfinishedApi,
    waitingChanges: new WaitingChanges(() => {}),
    nestedWork: null,
    sendEvent: (name: string) => told.push(name),
  } as Partial<EditorApiBase>;
  // The last argument answers false, which stands for a document that may no longer be changed;
  // that has to be told as an event.
  await api.editNested!(
    Promise.resolve('numbers'),
    async (edited) => edited,
    () => false,
  );
  expect(told).toEqual(['kwe_onError']);
});
