import { createConverter } from '#converter/index.ts';
import { errorText } from '../errors.ts';
import { createQueue } from '../queue.ts';
import type { KvtFailure, KvtMessage, KvtResults } from './protocol.ts';
import { ConverterAbort, keptLines, Workspace } from './workspace.ts';

const logLines: string[] = [];
/** Conversions and changes of the user's fonts share files, so each runs to its end. */
const inTurn = createQueue();
let initialised: Promise<Workspace> | undefined;

async function initialise(base: string): Promise<Workspace> {
  const converter = await createConverter({ print: (line) => logLines.push(line) });
  return new Workspace(converter, logLines, base);
}

async function answer(message: KvtMessage): Promise<KvtResults[keyof KvtResults]> {
  if (message.type === 'init') {
    initialised = initialise(message.base);
    await initialised;
    // The converter's memory is its own, so that one thread is all it can use.
    return { threads: 1 };
  }
  if (!['fonts', 'localFonts', 'convert'].includes(message.type)) {
    throw new Error(`unknown message type: ${(message as { type: unknown }).type}`);
  }
  const workspace = await initialised;
  if (!workspace) throw new Error('the converter was not initialised');
  if (message.type === 'fonts') return workspace.loadFonts(message.base, message.files);
  if (message.type === 'localFonts') return inTurn(async () => workspace.setLocalFonts(message.files));
  return inTurn(() => workspace.convert(message));
}

function buffersOf(result: KvtResults[keyof KvtResults]): ArrayBuffer[] {
  if (!('media' in result)) return [];
  const buffers = new Set([...result.media.values()].map((bytes) => bytes.buffer));
  if (result.output) buffers.add(result.output.buffer);
  return [...buffers];
}

self.addEventListener('message', async ({ data }: MessageEvent<KvtMessage & { id: number }>) => {
  const { id } = data;
  try {
    const result = await answer(data);
    self.postMessage({ id, ok: true, ...result }, { transfer: buffersOf(result) });
  } catch (error) {
    const aborted = error instanceof ConverterAbort;
    const failure: KvtFailure = { id, ok: false, error: errorText(error), log: logLines.slice(-keptLines), aborted };
    self.postMessage(failure);
  }
});
