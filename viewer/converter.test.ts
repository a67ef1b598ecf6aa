/*
 * Checks who makes a file that is asked for while a PDF is being written: a second converter if
 * its fake worker answers, otherwise the first one after the PDF.
 */
import { expect, test, vi } from 'vitest';
import type { KvtMessage } from './kvt/protocol.ts';

let start: 'works' | 'fails' | 'says nothing' = 'works';
class FakeWorker extends EventTarget {
  /**
   * Copied at construction, so changing the variable later affects only workers made afterwards.
   */
  readonly start = start;
  terminate = (): void => undefined;
  postMessage({ id }: KvtMessage & { id: number }): void {
    const answer = new MessageEvent('message', { data: { id, ok: true } });
    if (this.start !== 'says nothing')
      queueMicrotask(() => this.dispatchEvent(this.start === 'works' ? answer : new Event('error')));
  }
}
vi.stubGlobal('window', { parent: {} });
vi.stubGlobal('location', { href: 'https://example.org/viewer/index.html' });
vi.stubGlobal('navigator', { hardwareConcurrency: 1 });
vi.stubGlobal('Worker', FakeWorker);
/**
 * A static import would run before the stubs above.
 */
const { fileTurn, kvt, pdfTurn } = await import('./converter.ts');

test.each([
  ['works', ['file', 'PDF']],
  ['fails', ['PDF', 'file']],
  ['says nothing', ['PDF', 'file']],
] as const)('a file is made while a PDF is, with a second converter that %s', async (kind, order) => {
  start = 'works';
  await kvt.ready;
  start = kind;
  const made: string[] = [];
  const pdf = pdfTurn(async () => {
    // Far below the 2000 ms after which pdfTurn itself readies the helper, so here the file's
    // request does that.
    await new Promise((resolve) => setTimeout(resolve, 50));
    made.push('PDF');
  });
  const file = fileTurn(async (converter) => {
    made.push('file');
    return converter === kvt;
  });
  expect(await file).toBe(kind !== 'works');
  await pdf;
  expect(made).toEqual(order);
});
