import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { loadFontEngine } from '#fontengine/index.ts';
import { setTextMeasurer } from '#pravik/common/base/globals.ts';
import { CTextMeasurer } from '#pravik/common/fonts/CTextMeasurer.ts';
import type { CFontFileLoader } from '#pravik/common/fonts/loading/CFontFileLoader.ts';
import { fontLoading, g_font_files } from '#pravik/common/fonts/loading/fontFiles.ts';
import { startFontsOfPage } from '#pravik/common/fonts/selection/startFonts.ts';

const pack = join(import.meta.dirname, '..', 'generated', 'fontpack');

/** Gives cases about families that the pack has only where Debian's packages can be had, else none. */
export const ofDebian = <T extends [unknown, ...unknown[]]>(...cases: T[]): T[] =>
  existsSync(join(pack, 'DroidSansFallback-Regular.ttf')) ? cases : [];

/** Runs the font-list script as a page of the editor does, and gives that page. */
export function loadFontList(): object {
  const script = join(pack, 'AllFonts.js');
  const page = { parent: {} };
  const document = { currentScript: { src: pathToFileURL(script).href } };
  new Function('window', 'document', readFileSync(script, 'utf8'))(page, document);
  return page;
}

/** Gives tests of layout and drawing the fonts of the pack, all loaded, and a text measurer. */
export async function useFontPack(): Promise<void> {
  await loadFontEngine();
  startFontsOfPage(loadFontList());
  fontLoading.isLoadFontsSync = true;
  for (const file of g_font_files) (file as CFontFileLoader).SetData(new Uint8Array(readFileSync(join(pack, file.Id))));
  setTextMeasurer(new CTextMeasurer());
}
