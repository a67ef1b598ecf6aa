import { loadFontEngine } from '#fontengine/index.ts';
import { g_fontManager, g_oTextMeasurer, setFontManager, setTextMeasurer } from '../base/globals.ts';
import { CFontManager } from '../fonts/CFontManager.ts';
import { CTextMeasurer } from '../fonts/CTextMeasurer.ts';
import { startFontsOfPage } from '../fonts/selection/startFonts.ts';

/** The script that lists the fonts of the pack, from the root of the system's pages. */
const listName = 'fonts/AllFonts.js';

/** The editors' pages all lie below one folder, beside the fonts. */
function rootOfPages(): string {
  const { href } = location;
  const at = href.indexOf('/ombrel/');
  return at < 0 ? new URL('/', href).href : href.slice(0, at + 1);
}

function loadFontList(): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = document.createElement('script');
    script.src = new URL(listName, rootOfPages()).href;
    script.onload = () => resolve();
    script.onerror = () => reject(new Error('The font list could not be loaded.'));
    document.head.append(script);
  });
}

/** The viewer page adds fonts of the user's own computer to the list. */
function addLocalFonts(): void {
  let hook: ((page: object) => void) | undefined;
  try {
    hook = (window.parent as unknown as { APP?: { localFonts?(page: object): void } }).APP?.localFonts;
  } catch {
    // A page of another origin has none.
  }
  hook?.(window);
}

let started: Promise<void> | null = null;

/** Makes the fonts of the pack ready to be chosen, measured and drawn. */
export function startEditorFonts(): Promise<void> {
  started ??= (async () => {
    await Promise.all([loadFontEngine(), loadFontList()]);
    addLocalFonts();
    startFontsOfPage();
    if (!g_fontManager) setFontManager(new CFontManager());
    if (!g_oTextMeasurer) setTextMeasurer(new CTextMeasurer());
  })();
  return started;
}
