import { decryptFile, encryptFile, UnknownEncryptionError } from '#converter/encryption/index.ts';
import { createConverter, loadFormats } from '#converter/index.ts';
import { findStandIns } from '#converter/pictures/standIns.ts';
import { formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import { createQueue } from '#pravik/common/base/queue.ts';
import { lifeSign, setSignOfLife, waitAlive } from '#pravik/common/base/signOfLife.ts';
import { checkOOXMLSignature } from '#pravik/common/base/zip/checkOOXMLSignature.ts';
import type { NamedFace } from '#pravik/common/fonts/types.ts';
import { asStored } from '#pravik/common/images/photoOrientation.ts';
import { ownBytes, readFile } from '../bytes.ts';
import { errorText } from '../errors.ts';
import { mediaFile, standInFile } from '../pictures.ts';
import { findExpectedFonts } from './expectedFonts.ts';
import { moreFrom } from './moreInput.ts';
import { prepareInput } from './prepareInput.ts';
import type {
  ConvertMessage,
  ConvertResult,
  DecryptMessage,
  DecryptResult,
  ExpectedFonts,
  KvtFailure,
  KvtMessage,
  KvtResults,
  Readable,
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

const read = async (file: Readable): Promise<Uint8Array> => (file instanceof Blob ? readFile(file) : file);

/** A phone may need longer for dozens of photos than for the conversion itself. */
async function readAll({
  input,
  files,
}: ConvertMessage): Promise<{ given: Uint8Array; files: Map<string, Uint8Array> }> {
  const all = new Map<string, Uint8Array>();
  for (const [path, file] of files ?? []) all.set(path, await read(file));
  return { given: await read(input), files: all };
}

/** What pages show in place of pictures that they would not show, or not as office programs do. */
function standInsFor(media: ReadonlyMap<string, Uint8Array>, files: ReadonlyMap<string, Blob>): Map<string, Blob> {
  const standIns = new Map([...findStandIns(media)].map(([name, bytes]) => [name, standInFile(bytes)]));
  for (const [name, file] of files) {
    const shown = asStored(file, media.get(name)!);
    if (shown !== file && !standIns.has(name)) standIns.set(name, shown);
  }
  return standIns;
}

/** Large memory is given back at once where the browser can do that: by itself it takes its time, and a phone has none. */
const large = 2 ** 20;
function giveBack(all: Iterable<Uint8Array>, output: Uint8Array | null): void {
  for (const buffer of new Set(Array.from(all, (bytes) => bytes.buffer))) {
    const isNeeded = buffer === output?.buffer || buffer.byteLength < large;
    if (!isNeeded) (buffer as { transfer?(length: number): void }).transfer?.(0);
  }
}

async function convert(
  workspace: Workspace,
  message: ConvertMessage,
  tellFonts: (fonts: readonly NamedFace[]) => void,
): Promise<ConvertResult> {
  const { inputName, prepare, restore, outputName, password } = message;
  const lines: string[] = [];
  const { given, files } = await waitAlive(readAll(message));
  const prepared = prepare && (await prepareInput(given, inputName, prepare, (line) => lines.push(line)));
  const input = prepared?.bytes ?? given;
  if (prepare?.fonts) tellFonts(findExpectedFonts(input));
  const { media: written, ...converted } = await workspace.convert({
    ...message,
    ...{ input, files },
    more: message.more && moreFrom(message.more),
  });
  const repaired = prepared?.bytes ? new Blob([prepared.bytes]) : null;
  const source = repaired ?? prepare?.file;
  /** Photos lie in most documents as they are. Then they are a part of the document's file, and take no room of their own. */
  const fileOf = (name: string, bytes: Uint8Array): Blob => {
    const start = bytes.byteOffset - input.byteOffset;
    const isPart = source && bytes.buffer === input.buffer;
    return mediaFile(name, isPart ? source.slice(start, start + bytes.length) : ownBytes(bytes));
  };
  const media = new Map([...written].map(([name, bytes]) => [name, fileOf(name, bytes)]));
  const result: ConvertResult = { ...converted, media };
  result.log.unshift(...lines);
  result.losses = [...new Set([...(prepared?.losses ?? []), ...result.losses])];
  if (prepared) {
    const { bytes, ...found } = prepared;
    // A signature holds for the file as it came.
    const file = found.signatures.length > 0 ? null : repaired;
    result.prepared = { ...found, file, standIns: standInsFor(written, media) };
  }
  if (result.output && restore && (restore.hasAliases || prepared?.hasAliases)) {
    const extension = outputName.slice(outputName.lastIndexOf('.') + 1);
    result.output = ownBytes(restoreCharacters(result.output, formatOfExtension(extension)));
  }
  if (result.output && password !== undefined) result.output = encryptFile(result.output, password);
  giveBack([given, input, ...files.values(), ...written.values()], result.output);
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

async function answer(
  message: KvtMessage,
  tellFonts: (fonts: readonly NamedFace[]) => void,
): Promise<KvtResults[keyof KvtResults]> {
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
    // No conversion waits until all have come, and none shares the processor with more than one of them.
    if (message.formats) await loadFormats(message.formats);
    else void loadFormats(undefined, () => inTurn(async () => undefined));
    return { isAhead: true };
  }
  if (message.type === 'drawnTexts') {
    const { textsOfDrawings } = await import('#converter/print/index.ts');
    return { texts: textsOfDrawings(await Promise.all(message.pictures.map(read))) };
  }
  if (!['fonts', 'localFonts', 'convert'].includes(message.type)) {
    throw new Error(`unknown message type: ${(message as { type: unknown }).type}`);
  }
  const workspace = await initialised;
  if (!workspace) throw new Error('the converter was not initialised');
  if (message.type === 'fonts') return workspace.loadFonts(message.base, message.files, message.held);
  if (message.type === 'localFonts') return inTurn(async () => workspace.setLocalFonts(message.files));
  return inTurn(() => convert(workspace, message, tellFonts));
}

function buffersOf(result: KvtResults[keyof KvtResults]): ArrayBuffer[] {
  if ('isIntact' in result) return result.bytes ? [result.bytes.buffer] : [];
  return 'output' in result && result.output ? [result.output.buffer] : [];
}

setSignOfLife(() => self.postMessage(lifeSign));

self.addEventListener('message', async ({ data }: MessageEvent<KvtMessage & { id: number }>) => {
  const { id } = data;
  try {
    const result = await answer(data, (fonts) => self.postMessage({ id, fonts } satisfies ExpectedFonts));
    self.postMessage({ id, ok: true, ...result }, { transfer: buffersOf(result) });
  } catch (error) {
    const aborted = error instanceof ConverterAbort;
    const failure: KvtFailure = { id, ok: false, error: errorText(error), log: logLines.slice(-keptLines), aborted };
    self.postMessage(failure);
  }
});
self.postMessage(lifeSign);
