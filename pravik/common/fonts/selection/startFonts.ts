import { Base64 } from '../../base/codecs/Base64.ts';
import { setFontApplication, setFontLoader } from '../../base/globals.ts';
import { CGlobalFontLoader } from '../loading/CGlobalFontLoader.ts';
import { CFontApplication } from './CFontApplication.ts';
import { FontPickerByCharacter } from './FontPickerByCharacter.ts';

/** Gives the editor its fonts: the font-selection list, and the address that the files' names are added to. */
export function startFonts(selection: Uint8Array, path: string): void {
  const application = new CFontApplication();
  application.Init(selection);
  const loader = new CGlobalFontLoader();
  loader.SetInstalledFonts(
    application.g_fontSelections.List.map((face) => ({
      family: face.m_wsFontName,
      file: face.m_wsFontPath,
      faceIndex: face.m_lIndex,
      bold: face.m_bBold,
      italic: face.m_bItalic,
    })),
    path,
  );
  setFontLoader(loader);
  setFontApplication(application);
  FontPickerByCharacter.SetApplication(application);
}

/** What the font-list script leaves on a page. */
interface FontListPage {
  g_fonts_selection_bin?: string;
  g_fonts_path?: string;
}

/** Gives the editor the fonts of the font-list script that its page has loaded. */
export function startFontsOfPage(page: object = globalThis): void {
  const { g_fonts_selection_bin: list, g_fonts_path: path } = page as FontListPage;
  if (list === undefined || path === undefined) throw new Error('The font list of the page was not loaded.');
  startFonts(Base64.decode(list), path);
}
