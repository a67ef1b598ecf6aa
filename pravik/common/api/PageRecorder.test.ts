import { afterEach, expect, test, vi } from 'vitest';
import { PageRecorder, type RecordedPages } from './PageRecorder.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** What the viewer page gets of three pages, each of which takes long; something happens beside them after the first. */
async function print(meanwhile: (recorder: PageRecorder, control: AbortController) => void, fail = false) {
  const recorder = new PageRecorder();
  const control = new AbortController();
  const printPdf = vi.fn();
  vi.stubGlobal('window', { parent: { APP: { printPdf } } });
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const steps: string[] = [];
  const pages: RecordedPages = {
    prepare: async () => steps.push('layout'),
    *record() {
      for (const page of ['1', '2', '3']) {
        steps.push(page);
        if (fail) throw new Error('a page that cannot be drawn');
        now += 1000;
        if (steps.length === 2) setTimeout(() => meanwhile(recorder, control));
        yield;
      }
    },
  };
  // Between two slices there is room for what waits.
  const channel = class {
    port1 = { onmessage: () => {}, close: () => {} };
    port2 = { postMessage: () => setTimeout(() => this.port1.onmessage()) };
  };
  vi.stubGlobal('MessageChannel', channel);
  await recorder.print(pages, control.signal);
  return { steps: steps.join(' '), answers: printPdf.mock.calls.map(([{ data }]) => data !== null) };
}

test('a document that changes while it is printed is recorded anew', async () => {
  expect(await print(() => {})).toEqual({ steps: 'layout 1 2 3', answers: [true] });
  expect(await print((recorder) => recorder.onChange())).toEqual({ steps: 'layout 1 layout 1 2 3', answers: [true] });
});

test('a print that nobody waits for ends at once and says nothing; one that fails says so', async () => {
  expect(await print((_recorder, control) => control.abort())).toEqual({ steps: 'layout 1', answers: [] });
  vi.spyOn(console, 'error').mockReturnValue();
  expect(await print(() => {}, true)).toEqual({ steps: 'layout 1', answers: [false] });
});
