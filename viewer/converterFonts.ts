// The fonts that the converter holds for PDF files.
import type { FontFiles } from '#pravik/common/graphics/print/UsedFonts.ts';
import { megabytes } from './bytes.ts';
import { kvt, onConverterLost } from './converter.ts';
import { FontsNotLoaded } from './errors.ts';
import { fontSlots, withheldFonts } from './fonts/local-fonts.ts';
import { MathFonts } from './fonts/math-compat.ts';
import { ConverterLost } from './kvt/kvt.ts';
import { type FontsResult, LOCAL_FONT_PREFIX as LOCAL_PREFIX } from './kvt/protocol.ts';
import { log, type OpenDocument, ROOT, state } from './state.ts';

const manifestUrl = new URL('fonts/fonts-manifest.json', ROOT);

export const math = new MathFonts(new URL('math-fonts/', ROOT).href);
let fontsLoaded: Promise<void> | null = null;
export const hasAllFonts = (): boolean => fontsLoaded !== null;
/** The user's fonts that the converter holds; null when nobody knows. */
let kvtLocalSig: string | null = '';
/** The font files that it holds because a print stream named them. */
const namedFonts = new Set<string>();
/** When files did not come that a PDF needed, and the milliseconds until they are asked for again. */
const missedAt = new Map<string, number>();
const pauseMs = 60_000;

/** The families of a print stream's fonts that did not come: their text is in others. */
export const getMissedFonts = (named: FontFiles | null): string[] =>
  [...(named?.keys() ?? [])].filter((name) => missedAt.has(name)).map((name) => name.replace(/-\w*\.\w+$/, ''));

/** The person's own fonts that a print stream uses and that may not go into files: their text is in others, too. */
export const getWithheldFonts = (named: FontFiles | null, local: OpenDocument['local']): string[] =>
  local ? withheldFonts(local, new Set(Array.from(named?.keys() ?? [], (address) => local.files?.get(address)))) : [];

onConverterLost(() => {
  namedFonts.clear();
  // The next one has nothing to write their text in until it has asked for them.
  missedAt.clear();
  fontsLoaded = null;
  kvtLocalSig = '';
});

interface FontManifest {
  base: string;
  files: string[];
}

async function readManifest(): Promise<FontManifest> {
  const fail = (reason: string): Error => new Error(`the fonts could not be loaded: fonts-manifest.json ${reason}`);
  const response = await fetch(manifestUrl).catch(() => {
    throw fail('cannot be reached');
  });
  if (!response.ok) throw fail(response.status === 404 ? 'is missing' : `gives HTTP ${response.status}`);
  const manifest = (await response.json().catch(() => null)) as Partial<FontManifest> | null;
  if (typeof manifest?.base !== 'string' || !Array.isArray(manifest.files)) throw fail('is no font manifest');
  return manifest as FontManifest;
}

/** Loads fonts. Text whose font does not come is written in another one, as long as there is any. */
async function loadFonts(base: string, files: readonly string[], held?: FontFiles): Promise<FontsResult> {
  const isAwaited = (name: string): boolean => performance.now() - (missedAt.get(name) ?? -pauseMs) >= pauseMs;
  const wanted = files.filter((name) => held?.get(name) || isAwaited(name));
  const result = await kvt.loadFonts(base, wanted, held);
  const { missing, total } = result;
  for (const name of wanted) missedAt.delete(name);
  for (const [name, reason] of missing) {
    if (total === 0) throw new Error(`font ${reason}: ${name}`);
    log(`text goes without the font ${name}: ${reason}`);
    missedAt.set(name, performance.now());
  }
  return result;
}

export async function loadMathFonts(): Promise<FontsResult> {
  if (!math.ttfFiles.length) await math.load();
  return loadFonts(math.base, math.ttfFiles);
}

async function loadAllFonts(): Promise<void> {
  const started = performance.now();
  const { base, files } = await readManifest();
  const loads = [await loadFonts(new URL(base, ROOT).href, files), await loadMathFonts()];
  const count = loads.reduce((sum, load) => sum + load.loaded, 0);
  const bytes = loads.reduce((sum, load) => sum + load.bytes, 0);
  state.timings['fontsMs'] = Math.round(performance.now() - started);
  log(`${count} fonts (${megabytes(bytes)} MB) loaded into kvt: ${state.timings['fontsMs']} ms`);
}

/** Brings the fonts of the pack into the converter, once for all PDFs; a failed load is tried again at the next. */
function ensureFonts(): Promise<void> {
  if (!fontsLoaded) {
    const load = loadAllFonts();
    fontsLoaded = load;
    const askAgain = (): void => {
      if (fontsLoaded === load) fontsLoaded = null;
    };
    load.then(() => missedAt.size > 0 && askAgain(), askAgain);
  }
  return fontsLoaded;
}

/** Brings the fonts that a print stream names into the converter, or all where nobody knows which it needs. */
export async function ensureNamedFonts(named: FontFiles | null): Promise<void> {
  if (!named || fontsLoaded) {
    try {
      await ensureFonts();
      return;
    } catch (error) {
      // Offline, or after an update of the server, there may be no pack: the text has its fonts all the same.
      if (!named) throw error;
    }
  }
  // The person's own fonts have addresses, and come with the document.
  const wanted = [...named.keys()].filter((name) => !name.includes(':') && !namedFonts.has(name));
  // Drawings without letters need none.
  if (!wanted.length) return;
  const started = performance.now();
  // The editor has nearly all of them: no server is asked, which may be slow or out of reach.
  const held = new Map(wanted.map((name) => [name, named.get(name) ?? null]));
  const { loaded } = await loadFonts(new URL('.', manifestUrl).href, wanted, held).catch((error: unknown) => {
    throw error instanceof ConverterLost ? error : new FontsNotLoaded(error);
  });
  for (const name of wanted) if (!missedAt.has(name)) namedFonts.add(name);
  if (loaded > 0) state.timings['fontsMs'] = Math.round(performance.now() - started);
}

/** Hands the converter the user's fonts that may go into this PDF, when it holds others. */
export async function syncLocalFonts({ local }: Pick<OpenDocument, 'local'>): Promise<void> {
  const files = new Map<string, Uint8Array>();
  local?.families.forEach(({ name, styles }, index) => {
    if (!local.embeddable[index]) return;
    for (const slot of fontSlots) {
      const bytes = styles.get(slot);
      if (bytes) files.set(`${LOCAL_PREFIX}${index}-${slot}=${encodeURIComponent(name)}.ttf`, bytes);
    }
  });
  const signature = [...files].map(([name, bytes]) => `${name}:${bytes.length}`).join('|');
  if (signature === kvtLocalSig) return;
  // Until the converter has said yes, it may hold any part of them.
  kvtLocalSig = null;
  await kvt.setLocalFonts(new Map([...files].map(([name, bytes]) => [name, bytes.slice()])));
  kvtLocalSig = signature;
}
