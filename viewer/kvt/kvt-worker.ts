import { decryptFile, encryptFile, UnknownEncryptionError } from '#converter/encryption/index.ts';
import { createConverter, loadFormats } from '#converter/index.ts';
import { findStandIns } from '#converter/pictures/standIns.ts';
import { formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import { createQueue } from '#pravik/common/base/queue.ts';
import { setSignOfLife } from '#pravik/common/base/signOfLife.ts';
import { checkOOXMLSignature } from '#pravik/common/base/zip/checkOOXMLSignature.ts';
import { ownBytes } from '../bytes.ts';
import { errorText } from '../errors.ts';
import { prepareInput } from './prepareInput.ts';
import type {
  ConvertMessage,
  ConvertResult,
  DecryptMessage,
  DecryptResult,
  KvtFailure,
  KvtMessage,
  KvtResults,
  KvtSign,
} from './protocol.ts';
import { restoreCharacters } from './restore-characters.ts';
import { ConverterAbort, keptLines, Workspace } from './workspace.ts';

const logLines: string[] = [];
/** Conversions and changes of the user's fonts share files, so each runs to its end. */
const inTurn = createQueue();
let initialised: Promise<Workspace> | undefined;

async function initialise(base: string): Promise<Workspace> {
  const converter = await createConverter({ print: (line) => logLines.push(line) });
  return new Workspace(converter, logLines, base);
}

async function convert(workspace: Workspace, message: ConvertMessage): Promise<ConvertResult> {
  const { prepare, restore, outputName, password } = message;
  const lines: string[] = [];
  const prepared = prepare && (await prepareInput(message.input, prepare, (line) => lines.push(line)));
  const result = await workspace.convert({ ...message, input: prepared?.bytes ?? message.input });
  result.log.unshift(...lines);
  result.losses = [...new Set([...(prepared?.losses ?? []), ...result.losses])];
  if (prepared) result.prepared = { ...prepared, standIns: findStandIns(result.media) };
  if (result.output && restore && (restore.hasAliases || prepared?.hasAliases)) {
    const extension = outputName.slice(outputName.lastIndexOf('.') + 1);
    result.output = ownBytes(restoreCharacters(result.output, formatOfExtension(extension)));
  }
  if (result.output && password !== undefined) result.output = encryptFile(result.output, password);
  return result;
}

async function decrypt({ input, password }: DecryptMessage): Promise<DecryptResult> {
  try {
    // Open documents are packages, all others are files of streams.
    const decrypted = checkOOXMLSignature(input)
      ? await (await import('#converter/encryption/openDocument.ts')).decryptOpenDocument(input, password)
      : decryptFile(input, password);
    if (decrypted.result !== 'open') return { result: decrypted.result, bytes: null, isIntact: true };
    return { ...decrypted, bytes: ownBytes(decrypted.bytes) };
  } catch (error) {
    const result = error instanceof UnknownEncryptionError ? 'unknown' : 'damaged';
    return { result, bytes: null, isIntact: false };
  }
}

async function answer(message: KvtMessage): Promise<KvtResults[keyof KvtResults]> {
  if (message.type === 'init') {
    initialised = initialise(message.base);
    await initialised;
    // What most documents are. The editor, whose files are large, starts meanwhile.
    setTimeout(() => void loadFormats(['docx']));
    // The converter's memory is its own, so that one thread is all it can use.
    return { threads: 1 };
  }
  if (message.type === 'decrypt') return decrypt(message);
  if (message.type === 'readAhead') {
    // No conversion waits until they have come.
    void inTurn(async () => void loadFormats());
    return { isAhead: true };
  }
  if (message.type === 'drawnTexts') {
    const { textsOfDrawings } = await import('#converter/pictures/textsOfDrawing.ts');
    return { texts: textsOfDrawings(message.pictures) };
  }
  if (!['fonts', 'localFonts', 'convert'].includes(message.type)) {
    throw new Error(`unknown message type: ${(message as { type: unknown }).type}`);
  }
  const workspace = await initialised;
  if (!workspace) throw new Error('the converter was not initialised');
  if (message.type === 'fonts') return workspace.loadFonts(message.base, message.files, message.held);
  if (message.type === 'localFonts') return inTurn(async () => workspace.setLocalFonts(message.files));
  return inTurn(() => convert(workspace, message));
}

function buffersOf(result: KvtResults[keyof KvtResults]): ArrayBuffer[] {
  if ('isIntact' in result) return result.bytes ? [result.bytes.buffer] : [];
  if (!('media' in result)) return [];
  const buffers = new Set([...result.media.values()].map((bytes) => bytes.buffer));
  if (result.output) buffers.add(result.output.buffer);
  if (result.prepared?.bytes) buffers.add(result.prepared.bytes.buffer);
  return [...buffers];
}

const sign: KvtSign = { isAlive: true };
setSignOfLife(() => self.postMessage(sign));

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
