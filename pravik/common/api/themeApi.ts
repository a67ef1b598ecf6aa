import { g_fontApplication } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import { g_font_infos } from '../fonts/loading/fontFiles.ts';
import { CFont, FontPickerByCharacter } from '../fonts/selection/FontPickerByCharacter.ts';
import type { ClrScheme } from '../format/theme/ClrScheme.ts';
import type { CTheme } from '../format/theme/CTheme.ts';
import type { FontScheme } from '../format/theme/FontScheme.ts';
import {
  type CKweColorScheme,
  g_oUserColorScheme,
  getColorSchemeByIdx,
  getIndexColorSchemeInArray,
  getKweColorScheme,
} from '../format/theme/userColorSchemes.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** The fonts of headings and of all other text. */
export interface ThemeFonts {
  readonly major: string;
  readonly minor: string;
}

/** Fonts that go well together. */
const fontPairs: readonly ThemeFonts[] = [
  ['Calibri Light', 'Calibri'],
  ['Cambria', 'Calibri'],
  ['Arial', 'Arial'],
  ['Arial Black', 'Arial'],
  ['Times New Roman', 'Arial'],
  ['Times New Roman', 'Times New Roman'],
  ['Georgia', 'Georgia'],
  ['Garamond', 'Garamond'],
  ['Trebuchet MS', 'Trebuchet MS'],
  ['Verdana', 'Verdana'],
  ['Tahoma', 'Tahoma'],
  ['Consolas', 'Verdana'],
].map(([major, minor]) => ({ major: major!, minor: minor! }));

const fontsOf = ({ majorFont, minorFont }: FontScheme): ThemeFonts => ({
  major: majorFont.latin ?? '',
  minor: minorFont.latin ?? '',
});
const isSamePair = (one: ThemeFonts, other: ThemeFonts): boolean =>
  one.major === other.major && one.minor === other.minor;

/** The schemes that only this document has: that in use, if nobody else offers it, and those that it had before. */
function ownSchemes({ themeElements: { clrScheme }, extraClrSchemeLst }: CTheme): ClrScheme[] {
  const kept = extraClrSchemeLst.flatMap((extra) => extra.clrScheme ?? []);
  const known = [...kept.map(getKweColorScheme), ...g_oUserColorScheme];
  return getIndexColorSchemeInArray(known, getKweColorScheme(clrScheme)) < 0 ? [clrScheme, ...kept] : kept;
}

/**
 * The colours and fonts of the theme, to which everything refers that has none of its own. "kwe_onSendThemeColors" tells
 * that what is shown has others now.
 */
export const themeApi = methodsOf<EditorApiBase>()({
  /** The colour schemes to choose from: those of the document, then those that are always there. */
  kwe_getColorSchemes(): CKweColorScheme[] {
    const theme = this.getTheme();
    return theme ? [...ownSchemes(theme).map(getKweColorScheme), ...g_oUserColorScheme] : [];
  },
  /** How many of them only this document has. */
  kwe_getOwnColorSchemesCount(): number {
    return this.kwe_getColorSchemes().length - g_oUserColorScheme.length;
  },
  /** The place of the scheme in use among them. */
  kwe_getCurrentColorSchemeIndex(): number {
    const theme = this.getTheme();
    if (!theme) return -1;
    return getIndexColorSchemeInArray(this.kwe_getColorSchemes(), getKweColorScheme(theme.themeElements.clrScheme));
  },
  /** Takes the colours of a scheme, by its place among them. */
  kwe_changeColorSchemeByIdx(index: number): void {
    const theme = this.getTheme();
    if (!theme || this.isViewMode || index === this.kwe_getCurrentColorSchemeIndex()) return;
    const own = ownSchemes(theme);
    const scheme = own[index]?.createDuplicate() ?? getColorSchemeByIdx(index - own.length);
    if (scheme) this.applyColorScheme(scheme);
  },

  /** The pairs of fonts to choose from; those of the document come first. */
  kwe_getFontSchemes(): ThemeFonts[] {
    const theme = this.getTheme();
    if (!theme) return [];
    const own = fontsOf(theme.themeElements.fontScheme);
    return [own, ...fontPairs.filter((pair) => !isSamePair(pair, own))];
  },
  /** All fonts that there are. */
  kwe_getFontNames(): string[] {
    return g_font_infos
      .map(({ Name }) => Name)
      .filter((name) => !g_fontApplication.g_fontSelections?.IsOnlyBeside(name))
      .sort((first, second) => first.localeCompare(second));
  },
  /** Gives headings and all other text the fonts of a pair. Texts of other scripts keep theirs. */
  kwe_changeThemeFonts(fonts: ThemeFonts): void {
    const theme = this.getTheme();
    if (!theme || this.isViewMode || isSamePair(fonts, fontsOf(theme.themeElements.fontScheme))) return;
    FontPickerByCharacter.extendFonts([fonts.major, fonts.minor].map((name) => new CFont(name)));
    this.whenFontsAreThere(() => {
      const scheme = theme.themeElements.fontScheme.createDuplicate();
      scheme.setName(fonts.major === fonts.minor ? fonts.major : `${fonts.major} - ${fonts.minor}`);
      scheme.schemeEnum = null;
      for (const [collection, font] of [
        [scheme.majorFont, fonts.major],
        [scheme.minorFont, fonts.minor],
      ] as const) {
        // What the file said of the letters was true of the font before.
        collection.kept = undefined;
        collection.setLatin(font);
      }
      this.applyFontScheme(scheme);
    });
  },

  /** Tells of colours and fonts that are not those that were told last. */
  tellTheme(): void {
    const { clrScheme = null, fontScheme = null } = this.getTheme()?.themeElements ?? {};
    const { toldSchemes: told } = this;
    if (told.clrScheme === clrScheme && told.fontScheme === fontScheme) return;
    this.toldSchemes = { clrScheme, fontScheme };
    if (this.isDocumentLoadComplete) this.sendEvent('kwe_onSendThemeColors');
  },
});
