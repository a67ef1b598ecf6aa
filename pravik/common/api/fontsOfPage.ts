import { g_fontManager, g_oTextMeasurer, setFontManager, setTextMeasurer } from '../base/globals.ts';
import { CFontManager } from '../fonts/CFontManager.ts';
import { CTextMeasurer } from '../fonts/CTextMeasurer.ts';
import { startFontsOfPage } from '../fonts/selection/startFonts.ts';
import { loadFontFiles } from './fontFilesOfPage.ts';

/** The viewer page adds the fonts that came with the open document to the list. */
function addLocalFonts(): void {
  let hook: ((page: object) => void) | undefined;
  try {
    hook = (window.parent as unknown as { APP?: { localFonts?(page: object): void } }).APP?.localFonts;
  } catch {
    // A page of another origin has none.
  }
  hook?.(window);
}

/** The list that the engine's fonts were made of. */
let started = '';

/** Makes the fonts of the pack and of the document ready to be chosen, measured and drawn. */
export async function startEditorFonts(): Promise<void> {
  await loadFontFiles();
  addLocalFonts();
  const { g_fonts_selection_bin: list = '' } = window as { g_fonts_selection_bin?: string };
  if (list && list === started) return;
  startFontsOfPage();
  started = list;
  if (!g_fontManager) setFontManager(new CFontManager());
  if (!g_oTextMeasurer) setTextMeasurer(new CTextMeasurer());
}
