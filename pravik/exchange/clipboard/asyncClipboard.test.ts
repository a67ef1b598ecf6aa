/*
 * Checks the order of events when CClipboardBase cuts and pastes. Each test gives it a partial
 * Api, and the first two let its functions write to a log, which is compared as a sequence.
 * Browser globals are stubbed only as far as the tested path reads them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { WaitingChanges } from '../../common/api/WaitingChanges.ts';
import { c_oKweClipboardDataFormat as formats } from '../../common/base/codes/clipboard.ts';
import { CClipboardBase } from './CClipboardBase.ts';
import type { ClipboardApi } from './types.ts';

// Without this, a stubbed navigator or window would leak into the next test.
afterEach(() => {
  vi.unstubAllGlobals();
});

test.each([
  ['the clipboard has taken it', true, ['cut']],
  ['the clipboard refuses it', false, []],
])('what is cut goes when %s: %s', async (_when, isTaken, expected) => {
  const log: string[] = [];
  // The Promise constructor runs its function at once, so answer is already replaced when the test
  // calls it.
  let answer = (): void => {};
  const written = new Promise<void>((resolve, reject) => {
    answer = () => (isTaken ? resolve() : reject(new Error('refused')));
  });
  // The code looks whether ClipboardItem exists and then constructs one. An empty class will do,
  // because the stubbed write ignores its argument.
  vi.stubGlobal('ClipboardItem', class {});
  vi.stubGlobal('navigator', { clipboard: { write: () => written } });
  const clipboard = new CClipboardBase();
  clipboard.Api = {
    kwe_CheckCopy: (sink) => {
      sink.pushData(formats.Text, 'text');
      return true;
    },
    kwe_IsFocus: () => true,
    kwe_SelectionCut: () => log.push('cut'),
    isCopyEnabled: () => true,
    isCopyOutEnabled: () => true,
    sendEvent() {},
    waitingChanges: new WaitingChanges(() => undefined),
  } as Partial<ClipboardApi> as ClipboardApi;
  expect(clipboard.Copy_New(true, true)).toBe(true);
  // Copy_New has answered, but the promise of the write is still open: nothing may be cut yet.
  expect(log).toEqual([]);
  answer();
  // A timer runs after the pending promise callbacks, so the refused case too has had its chance
  // to cut wrongly.
  await new Promise((resolve) => setTimeout(resolve));
  expect(log).toEqual(expected);
});

test.each([
  ['once the page shows that something goes on', 0, ['kwe_onStartAction', 'pasted', 'kwe_onEndAction']],
  ['at once for who goes on before', 1, ['kwe_onStartAction', 'pasted', 'typed', 'kwe_onEndAction']],
])('much is pasted %s', async (_when, keys, expected) => {
  const log: string[] = [];
  const clipboard = new CClipboardBase();
  const waitingChanges = new WaitingChanges(() => log.push('late'));
  clipboard.Api = {
    kwe_PasteData: () => log.push('pasted'),
    sendEvent: (name) => log.push(name),
    waitingChanges,
  } as Partial<ClipboardApi> as ClipboardApi;
  // Five characters 200,000 times make a million: enough that only the start is announced at once
  // and the paste itself waits.
  clipboard.takePasted({ internal: '', html: '', text: 'word '.repeat(200_000), pictures: [] });
  expect(log).toEqual(['kwe_onStartAction']);
  if (keys) {
    // Leaving the place makes the waiting paste happen now, so it lands before what is typed next.
    waitingChanges.leavePlace();
    log.push('typed');
  }
  await vi.waitFor(() => expect(log).toEqual(expected));
});

test('an editor of another kind finds the own data of a copy in its HTML, which had only their name', () => {
  vi.stubGlobal('window', { parent: { APP: { findCopy: (name: string) => name === 'a-1' && 'pptData;1;AAAA' } } });
  const clipboard = new CClipboardBase();
  clipboard.Api = { kwe_canPasteInternal: () => false } as Partial<ClipboardApi> as ClipboardApi;
  // The spy takes the place of the real reader, so the test sees just the HTML that would be
  // handed to it.
  const read = vi.spyOn(clipboard, 'CommonIframe_PasteStart').mockReturnValue(undefined);
  clipboard.takePasted({ internal: '', html: '<img class="copiedData;a-1" src="a.png">', text: '', pictures: [] });
  expect(read).toHaveBeenCalledWith('<img class="pptData;1;AAAA" src="a.png">', '');
});
