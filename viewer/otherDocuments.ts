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
import type { ConvertResult } from './kvt/protocol.ts';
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

interface ReadingOptions {
  readonly signal: AbortSignal;
  /** Whether the document is to be seen, with its fonts. */
  readonly fonts?: boolean;
  /** With what its file may open. */
  readonly password?: string | undefined;
}

/** Makes an editor binary of a file. `typeOf` gives the kind of document that it is taken for, or says why it is none. */
export async function convertOther(
  name: string,
  file: Uint8Array,
  typeOf: (ext: string) => DocumentType,
  { signal, fonts = false, password }: ReadingOptions,
): Promise<{ ext: string; docType: DocumentType; output: Uint8Array<ArrayBuffer>; result: ConvertResult }> {
  const decrypt = async (): Promise<Uint8Array<ArrayBuffer>> =>
    readFile((await unlock(name, file, signal, password)).file);
  let data = isEncrypted(file) ? await decrypt() : file;
  const ext = kindOfFile(data, name);
  const docType = typeOf(ext);
  const convert = (): Promise<ConvertResult> =>
    fileTurn((converter) =>
      converter.convert({
        name: `input.${ext}`,
        data,
        to: 'editor.bin',
        formatTo: editorFormats[docType],
        prepare: { fonts, hasUserFonts: false },
        signal,
      }),
    );
  let result = await convert();
  if (asksForPassword(ext, result)) {
    data = await decrypt();
    result = await convert();
  }
  const { exitCode, output, log } = result;
  if (exitCode !== ExitCode.success || !output) throw conversionFailure(exitCode, ext, log);
  return { ext, docType, output, result };
}

async function readOther(
  name: string,
  file: Uint8Array,
  docType: DocumentType,
  refusal: string,
): Promise<OtherDocument | null> {
  const { signal } = open.work;
  const typeOf = (ext: string): DocumentType => {
    if (documentTypeOf(formatOfExtension(ext) ?? 0) !== docType) throw new Error(refusal);
    return docType;
  };
  try {
    const { output, result } = await convertOther(name, file, typeOf, { signal });
    const { media, losses } = result;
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
