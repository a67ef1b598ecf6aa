import { ExitCode } from '#converter/module.ts';
import {
  type DocumentType,
  documentTypeOf,
  editorFormats,
  formatOfExtension,
} from '#pravik/common/base/codes/fileFormats.ts';
import type { OtherDocument } from '#pravik/common/base/viewerPage.ts';
import { readFile } from './bytes.ts';
import { conversionFailure } from './conversion.ts';
import { fileTurn } from './converter.ts';
import { isCancelled } from './errors.ts';
import { isEncrypted, kindOfFile } from './file-kind.ts';
import type { ConvertResult, Readable } from './kvt/protocol.ts';
import { asksForPassword, unlock } from './passwords/passwords.ts';
import { open } from './state.ts';

/**
 * Makes an editor binary of a text document that is not opened: the open one is compared with it, or takes its text. Null
 * when the person does not give its password.
 */
export async function readTextDocument(name: string, file: Uint8Array): Promise<OtherDocument | null> {
  return readOther(name, file, 'word', 'This file is no text document.');
}

/** The same for a workbook that formulas of the open one read. */
export async function readWorkbook(name: string, file: Uint8Array): Promise<Uint8Array | null> {
  return (await readOther(name, file, 'cell', 'This file is no workbook.'))?.binary ?? null;
}

async function readOther(
  name: string,
  file: Uint8Array,
  docType: DocumentType,
  refusal: string,
): Promise<OtherDocument | null> {
  const { signal } = open.work;
  try {
    let data: Readable = file;
    if (isEncrypted(file)) data = await readFile((await unlock(name, file, signal)).file);
    const ext = kindOfFile(data, name);
    if (documentTypeOf(formatOfExtension(ext) ?? 0) !== docType) throw new Error(refusal);
    const convert = (): Promise<ConvertResult> =>
      fileTurn((converter) =>
        converter.convert({
          name: `input.${ext}`,
          data,
          to: 'editor.bin',
          formatTo: editorFormats[docType],
          prepare: { fonts: false, hasUserFonts: false },
          signal,
        }),
      );
    let result = await convert();
    if (asksForPassword(ext, result)) {
      data = (await unlock(name, data, signal)).file;
      result = await convert();
    }
    const { exitCode, output, media, log, losses } = result;
    if (exitCode !== ExitCode.success || !output) throw conversionFailure(exitCode, ext, log);
    // What it has lost would look as if somebody had deleted it.
    if (losses.length > 0) throw new Error(`The file is damaged: ${losses.join('; ')}`);
    const pictures = new Map<string, Uint8Array<ArrayBuffer>>();
    for (const [path, picture] of media) pictures.set(path, await readFile(picture));
    return { binary: output, pictures };
  } catch (error) {
    if (isCancelled(error)) return null;
    throw error;
  }
}
