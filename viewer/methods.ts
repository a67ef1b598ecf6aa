import { ExitCode } from '#converter/module.ts';
import { FORMAT, formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import { bytesOf, ownBytes } from './bytes.ts';
import { converterTurn, kvt } from './converter.ts';
import { closeDocument, openFile } from './documents.ts';
import { editorApi } from './editor-frame.ts';
import { extensionOf } from './file-kind.ts';
import { prepareLocalFonts, type UserFont } from './fonts/local-fonts.ts';
import type { Methods } from './host.ts';
import { repairPackage } from './kvt/prepare-package.ts';
import { restoreCharacters } from './kvt/restore-characters.ts';
import { buildPdf, exportPdf, type PdfResult } from './pdf.ts';
import { log, open, state } from './state.ts';

/** The state report that a host gets. */
export function describe(): object {
  const { phase, error, timings, kvt: converter } = state;
  const { doc } = open;
  const local = doc?.local;
  const api = editorApi();
  let pages: number | null = null;
  try {
    pages = api?.kwe_getPageCount?.() ?? null;
  } catch {
    // An editor that is still loading cannot count yet.
  }
  return {
    phase,
    error,
    timings: { ...timings },
    kvt: converter,
    document: doc && {
      name: doc.name,
      docType: doc.docType,
      media: doc.media.size,
      mathPictures: doc.mathPictures,
    },
    localFonts: local
      ? {
          families: local.families.map(({ name }) => name),
          installed: local.installed ?? [],
          notInPdf: local.families.filter((_, index) => !local.embeddable[index]).map(({ name }) => name),
          skipped: local.skipped,
        }
      : null,
    editor: { api: api !== null, downloadAs: typeof api?.kwe_DownloadAs === 'function', pages },
  };
}

interface ConvertInput {
  name: string;
  data: Uint8Array;
  files?: ReadonlyMap<string, Uint8Array>;
  hasAliases: boolean;
}

/** What a plain conversion starts from: the given file, else the open document as it is now. */
function conversionInput({ name, data }: Record<string, unknown>): ConvertInput {
  if (data !== undefined) {
    const bytes = bytesOf(data);
    if (!bytes) throw new Error('bad input data');
    const { bytes: repaired, hasAliases } = repairPackage(bytes);
    return { name: `input.${extensionOf(typeof name === 'string' ? name : '')}`, data: repaired, hasAliases };
  }
  const { doc } = open;
  if (!doc) throw new Error('no document is open');
  const { ext, bytes, hasAliases, media } = doc;
  if (!state.modified) return { name: `input.${ext}`, data: bytes, hasAliases };
  const binary = editorApi()?.kwe_getEditorBinary?.();
  if (!binary) throw new Error('the changed document cannot be read from the editor');
  const files = new Map([...media].map(([path, picture]) => [`media/${path}`, picture]));
  const binaryName = { word: 'docy', cell: 'xlsy', slide: 'ppty' }[doc.docType];
  return { name: `input.${binaryName}`, data: bytesOf(binary)!, files, hasAliases };
}

/** Converts without layout: the given file, or the open document. */
export async function convert(
  params: Record<string, unknown>,
): Promise<{ bytes: Uint8Array<ArrayBuffer>; convertMs: number; totalMs: number }> {
  const started = performance.now();
  const { to } = params;
  if (typeof to !== 'string' || !/^[A-Za-z0-9_.-]+$/.test(to) || /^\.+$/.test(to) || to === 'params.xml') {
    throw new Error('bad output name');
  }
  const format = formatOfExtension(extensionOf(to));
  if (format === FORMAT.pdf) throw new Error('PDF needs the layout engine: open the document and call exportPdf');
  const { hasAliases, ...input } = conversionInput(params);
  if (to === input.name) throw new Error('bad output name');
  const { exitCode, output, convertMs } = await converterTurn(() => kvt.convert({ ...input, to }));
  if (exitCode !== ExitCode.success || !output) throw new Error(`kvt exit=${exitCode}`);
  const bytes = hasAliases ? ownBytes(restoreCharacters(output, format)) : output;
  const totalMs = Math.round(performance.now() - started);
  log(`convert -> ${to}: ${bytes.length} B, ${totalMs} ms (kvt ${convertMs} ms)`);
  return { bytes, convertMs, totalMs };
}

function userFonts(value: unknown): UserFont[] {
  if (value === undefined) return [];
  if (!Array.isArray(value)) throw new Error('bad fonts');
  return value.map((font: { family?: unknown; style?: unknown; data?: unknown } | null) => {
    const data = bytesOf(font?.data);
    if (typeof font?.family !== 'string' || !data) throw new Error('bad fonts');
    return { family: font.family, data, ...(typeof font.style === 'string' && { style: font.style }) };
  });
}

function mediaFiles(value: unknown): Map<string, Uint8Array<ArrayBuffer>> {
  const entries = value instanceof Map ? [...value] : Object.entries(value ?? {});
  return new Map(
    entries.map(([name, data]): [string, Uint8Array<ArrayBuffer>] => {
      const bytes = bytesOf(data);
      if (!bytes) throw new Error(`bad media: ${name}`);
      return [String(name), ownBytes(bytes)];
    }),
  );
}

const pdfReply = (result: PdfResult): { result: PdfResult; transfer: ArrayBuffer[] } => ({
  result,
  transfer: [result.bytes.buffer],
});

/** What a host can ask for. */
export const methods: Methods = {
  describe: async () => ({ result: describe() }),
  open: async ({ name, data, fonts }) => {
    const bytes = bytesOf(data);
    if (typeof name !== 'string' || name === '' || !bytes) throw new Error('open needs a name and data');
    await openFile({ name, data: bytes, fonts: userFonts(fonts) });
    return { result: describe() };
  },
  close: async () => {
    closeDocument();
    return { result: describe() };
  },
  exportPdf: async () => pdfReply(await exportPdf()),
  /** Makes a PDF of pages that somebody else recorded: their print stream, with its media and fonts. */
  buildPdf: async ({ stream, media, fonts }) => {
    const bytes = bytesOf(stream);
    if (!bytes) throw new Error('buildPdf needs a print stream');
    const local = prepareLocalFonts(userFonts(fonts), {});
    const source = { editorBin: new Uint8Array(), media: mediaFiles(media), mathPictures: 0, local };
    return pdfReply(await buildPdf(ownBytes(bytes), source));
  },
  convert: async (params) => {
    const result = await convert(params);
    return { result, transfer: [result.bytes.buffer] };
  },
};
