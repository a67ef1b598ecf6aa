/*
 * Runs the worker module in the test's own thread. A stubbed self records what the worker posts
 * and hands its message listener to the test, which calls it directly and awaits it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { SignOfLife } from '#pravik/common/base/signOfLife.ts';
import type { KvtMessage, KvtReply } from './protocol.ts';

afterEach(() => vi.unstubAllGlobals());

/** Phones read files slowly. */
class SlowPhoto extends Blob {
  override async arrayBuffer(): Promise<ArrayBuffer> {
    await new Promise((done) => setTimeout(done, 300));
    return super.arrayBuffer();
  }
}

test('a worker that takes long to read the photos of a document says that it is at work', async () => {
  const told: (KvtReply | SignOfLife)[] = [];
  let ask = async (_event: { data: KvtMessage & { id: number } }): Promise<void> => {};
  // Must come before the import, because the module uses self while it loads.
  vi.stubGlobal('self', {
    postMessage: (message: KvtReply | SignOfLife) => told.push(message),
    addEventListener: (_type: string, listener: typeof ask) => {
      ask = listener;
    },
  });
  await import('./kvt-worker.ts');
  await ask({ data: { id: 1, type: 'init', base: '', threads: 1 } });
  // Loading the module already posts a sign of life; only those sent during the conversion may
  // count.
  told.length = 0;
  const files = new Map(['a', 'b', 'c'].map((name) => [`media/${name}.jpg`, new SlowPhoto(['photo'])]));
  const input = new Uint8Array();
  await ask({
    data: { id: 2, type: 'convert', inputName: 'a.docy', input, files, paramsXml: '', outputName: 'a.docx' },
  });
  // The conversion's own outcome is left open: the listener turns an error into a reply, so ask
  // resolves either way.
  expect(told).toContainEqual({ isAlive: true });
});
