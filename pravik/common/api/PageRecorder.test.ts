/*
 * Runs PageRecorder on a made-up document of three pages and compares two logs: the order in which
 * layout and pages were recorded, and what reached the viewer page. The helper stubs the window,
 * the clock and MessageChannel, so that pages take a set time and other work gets its turn between
 * slices. The viewer page takes either one whole stream or, with a taker, parts. A callback after
 * the first page changes, aborts or abandons the print midway.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { listCommands, writeCommand } from '../graphics/print/commandStream.ts';
import { PageRecorder, type RecordedPages } from './PageRecorder.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** What the viewer page gets of three pages, each of which takes its time; something happens beside them after the first. */
async function print(
  meanwhile: (recorder: PageRecorder, control: AbortController, taker: { isWanted: boolean }) => void,
  failing = '',
  inParts = false,
  pageMs = 1000,
) {
  const recorder = new PageRecorder();
  const control = new AbortController();
  const printPdf = vi.fn();
  const parts: string[] = [];
  // False while the taker is still busy with a part. A page recorded in that time is logged as
  // "too early", which shows that the recorder waits for add.
  let isBegun = true;
  const taker = {
    isWanted: true,
    add: async (data: Uint8Array) => {
      parts.push(listCommands(data).join(', '));
      isBegun = false;
      await new Promise((resolve) => setTimeout(resolve, 10));
      isBegun = true;
    },
    startAnew: () => parts.push('anew'),
    end: (isComplete: boolean) => parts.push(isComplete ? 'end' : 'failed'),
  };
  vi.stubGlobal('window', { parent: { APP: { printPdf, ...(inParts && { printPages: () => taker }) } } });
  // Time passes only when a page is recorded, so the slicing doesn't depend on the speed of the
  // machine.
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const steps: string[] = [];
  const pages: RecordedPages = {
    prepare: async () => steps.push('layout'),
    *record(renderer) {
      for (const page of ['1', '2', '3']) {
        steps.push(isBegun ? page : 'too early');
        if (page === failing) throw new Error('a page that cannot be drawn');
        writeCommand.ctPenSize(renderer.Memory, Number(page));
        now += pageMs;
        // Two entries, the layout and page 1, exist only in the first round, so a restart doesn't
        // trigger this again. The timeout lets the generator yield first.
        if (steps.length === 2) setTimeout(() => meanwhile(recorder, control, taker));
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
  // A whole print counts as true if it has data and as false if it came with null.
  const answers = inParts ? parts : printPdf.mock.calls.map(([{ data }]) => data !== null);
  return { steps: steps.join(' '), answers };
}

test('a document that changes while it is printed is recorded anew', async () => {
  expect(await print(() => {})).toEqual({ steps: 'layout 1 2 3', answers: [true] });
  // The change after page 1 makes that recording useless: layout and page 1 come again, yet the
  // viewer page gets one answer.
  expect(await print((recorder) => recorder.onChange())).toEqual({ steps: 'layout 1 layout 1 2 3', answers: [true] });
});

test('a print that nobody waits for ends at once and says nothing; one that fails says so', async () => {
  // After the abort not even a failure is reported, so there is no answer at all.
  expect(await print((_recorder, control) => control.abort())).toEqual({ steps: 'layout 1', answers: [] });
  vi.spyOn(console, 'error').mockReturnValue();
  // The error leaves no renderer, so printPdf is called with null data.
  expect(await print(() => {}, '1')).toEqual({ steps: 'layout 1', answers: [false] });
});

test('pages are handed over while the next are recorded', async () => {
  const sizes = ['ctPenSize 1', 'ctPenSize 2', 'ctPenSize 3'];
  expect(await print(() => {}, '', true)).toEqual({ steps: 'layout 1 2 3', answers: [...sizes, 'end'] });
  // Page 1 is already with the taker when the change comes, so "anew" has to precede its second
  // copy.
  expect(await print((recorder) => recorder.onChange(), '', true)).toEqual({
    steps: 'layout 1 layout 1 2 3',
    answers: [sizes[0], 'anew', ...sizes, 'end'],
  });
  // The first page of a short document lets others begin; its rest comes at once.
  expect(await print(() => {}, '', true, 40)).toEqual({
    steps: 'layout 1 2 3',
    answers: [sizes[0], `${sizes[1]}, ${sizes[2]}`, 'end'],
  });
  const leave = (_recorder: unknown, _control: unknown, taker: { isWanted: boolean }): void => {
    // The taker can call the print off as the signal does: neither more parts nor an end follow.
    taker.isWanted = false;
  };
  expect(await print(leave, '', true)).toEqual({ steps: 'layout 1', answers: [sizes[0]] });
  vi.spyOn(console, 'error').mockReturnValue();
  // Page 1 was handed over before page 2 threw, so the taker hears of the failure through its end.
  expect(await print(() => {}, '2', true)).toEqual({ steps: 'layout 1 2', answers: [sizes[0], 'failed'] });
});
