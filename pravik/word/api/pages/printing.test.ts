/*
 * Prints a document whose layout is begun anew during the first run, and checks that a second run
 * follows and brings all pages. Calls of `DocInfo` count the runs, calls of `BeginPage` the pages,
 * and the promise settles once `printPdf` is reached.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, p } from '../../../../tests/openedDocument.ts';
import { PageRecorder } from '../../../common/api/PageRecorder.ts';
import { CDocumentRenderer } from '../../../common/graphics/print/CDocumentRenderer.ts';
import { kwe_docs_api } from '../kwe_docs_api.ts';

beforeAll(useFontPack);
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a layout that begins anew while pages are printed costs none of them', async () => {
  const document = openDocument(p('text').repeat(80));
  const count = document.Pages.length;
  expect(count).toBeGreaterThan(3);
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const starts = vi.spyOn(CDocumentRenderer.prototype, 'DocInfo');
  let printed = 0;
  vi.spyOn(CDocumentRenderer.prototype, 'BeginPage').mockImplementation(() => {
    // Pages of the first run leave this at 0; later ones add up, so it equals `count` only when
    // the second run is whole.
    printed = starts.mock.calls.length === 1 ? 0 : printed + 1;
    // Each page takes so long that others have their turn behind it.
    now += 1000;
    if (starts.mock.calls.length === 1) setTimeout(() => document.RecalculateFromStart());
  });
  await new Promise<void>((resolve) => {
    vi.stubGlobal('window', { parent: { APP: { printPdf: () => resolve() } } });
    // No constructor runs: beside the prototype's methods, the editor has just the fields given
    // here.
    const editor = Object.assign(Object.create(kwe_docs_api.prototype) as kwe_docs_api, {
      WordControl: { m_oLogicDocument: document, reading: { pause: () => () => {} } },
      recorder: new PageRecorder(),
      kwe_finishTyping() {},
      sendEvent() {},
    });
    editor.kwe_Print();
  });
  expect([starts.mock.calls.length, printed]).toEqual([2, count]);
});
