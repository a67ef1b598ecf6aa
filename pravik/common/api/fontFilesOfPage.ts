import { loadFontEngine } from '#fontengine/engine.ts';
import { rootOfPages } from '../base/rootOfPages.ts';

/** What all fonts need did not come. */
export class FontsNotLoaded extends Error {}

/** The script that lists the fonts of the pack, from the root of the system's pages. */
const listName = 'fonts/AllFonts.js';

function loadFontList(): Promise<void> {
  return new Promise((resolve, reject) => {
    const script = document.createElement('script');
    script.src = new URL(listName, rootOfPages()).href;
    script.onload = () => resolve();
    script.onerror = () => reject(new Error('The font list could not be loaded.'));
    document.head.append(script);
  });
}

let loading: Promise<unknown> | null = null;

/** Loads what all fonts need: the font engine, and the list of the pack. Nothing of it depends on the document. */
export function loadFontFiles(): Promise<unknown> {
  loading ??= Promise.all([loadFontEngine(), loadFontList()]).catch((error: unknown) => {
    loading = null;
    throw new FontsNotLoaded('The fonts could not be loaded.', { cause: error });
  });
  return loading;
}
