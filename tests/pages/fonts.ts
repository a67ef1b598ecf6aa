/*
 * Readies the fonts of a page in a fixed order: the script with the font list, the font engine,
 * the global manager and measurer, then the fonts themselves. Callers await it before they measure
 * or draw text.
 */
import { loadFontEngine } from '#fontengine/index.ts';
import { setFontManager, setTextMeasurer } from '#pravik/common/base/globals.ts';
import { CFontManager } from '#pravik/common/fonts/CFontManager.ts';
import { CTextMeasurer } from '#pravik/common/fonts/CTextMeasurer.ts';
import { CFont, FontPickerByCharacter } from '#pravik/common/fonts/selection/FontPickerByCharacter.ts';
import { startFontsOfPage } from '#pravik/common/fonts/selection/startFonts.ts';

/** Gives a page the fonts that these families and characters need. */
export async function useFonts(families: readonly string[], text: string): Promise<void> {
  // A script element reports by events alone, so the promise turns them into success or failure: a
  // script that can't be loaded makes `useFonts` reject.
  await new Promise((loaded, failed) => {
    const script = document.createElement('script');
    script.src = '/fonts/AllFonts.js';
    script.onload = loaded;
    script.onerror = failed;
    document.head.append(script);
  });
  await loadFontEngine();
  startFontsOfPage();
  setFontManager(new CFontManager());
  setTextMeasurer(new CTextMeasurer());
  FontPickerByCharacter.getFontsByString(text);
  FontPickerByCharacter.extendFonts(families.map((name) => new CFont(name)));
  await new Promise<void>((loaded) => FontPickerByCharacter.loadFonts(null, loaded));
}
