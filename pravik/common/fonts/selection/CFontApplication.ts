import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { CFontManager } from '../CFontManager.ts';
import type { CFontInfo } from '../loading/CFontInfo.ts';
import type { CGlobalFontLoader } from '../loading/CGlobalFontLoader.ts';
import type { CFontInfoEmbed } from '../loading/embeddedFonts.ts';
import {
  fontLoading,
  g_font_infos,
  g_font_infos_embed,
  g_map_font_index,
  g_map_font_index_embed,
} from '../loading/fontFiles.ts';
import type { FontApplication, FontOriginInfo, SignSize } from '../types.ts';
import type { CFontSelect } from './CFontSelect.ts';
import { CFontSelectFormat } from './CFontSelectFormat.ts';
import { CFontSelectList } from './CFontSelectList.ts';
import { FD_FontDictionary } from './FD_FontDictionary.ts';
import { FontPickerByCharacter, ManagerFontPicker } from './FontPickerByCharacter.ts';
import { meanWidths } from './meanWidths.ts';
import { type FontReplacement, findReplacement, replaceCode } from './replacements.ts';

/** The family that serves a name. */
interface ServingFont {
  info: CFontInfo;
  replace: FontReplacement | null;
  /** The styles whose files are there. */
  loaded: boolean[];
  /** The heights of a line as the font that was asked for has them, counted from an em of 2048. */
  line: { ascent: number; descent: number; gap: number } | null;
  /** The widths that glyphs get, by style. */
  stretches: number[];
  /** The font that was asked for is black: only the bold faces of another family come near it. */
  isHeavy: boolean;
}

const lineEm = 2048;
const boldWeight = 700;
/** Smaller differences in width are those of measuring. */
const leastStretch = 0.003;

/** The bold face beside another one. */
const boldOf = (style: number): number => style | 1;

/** Finds the family that serves a name, and loads its faces into font managers. */
export class CFontApplication implements FontApplication {
  readonly g_fontSelections = new CFontSelectList((name) => this.GetFontInfoName(name));
  readonly g_fontDictionary = new FD_FontDictionary();
  private readonly serving = new Map<string, ServingFont>();
  /** One face of each family, the plain one where there is one. */
  private candidates: CFontSelect[] = [];

  /** Takes another font-selection list. */
  Init(selection: Uint8Array): void {
    if (this.g_fontDictionary.FONTS_DICT_ASCII_FONTS_COUNT === 0) this.g_fontDictionary.Init();
    this.g_fontSelections.Init(selection);
    const families = new Map<string, CFontSelect>();
    for (const face of this.g_fontSelections.List) {
      const isPlain = !face.m_bBold && !face.m_bItalic;
      if (isPlain || !families.has(face.m_wsFontName)) families.set(face.m_wsFontName, face);
    }
    this.candidates = [...families.values()];
    this.serving.clear();
  }

  private findFamily(name: string): CFontInfo {
    const exact = g_map_font_index[name];
    if (exact !== undefined) return g_font_infos[exact]!;
    const request = new CFontSelectFormat({ wsName: name });
    const face = this.candidates[this.g_fontDictionary.GetFontIndex(request, this.candidates)];
    const info = face && g_font_infos[g_map_font_index[face.m_wsFontName] ?? -1];
    if (!info) throw new Error('The editor has no fonts: its font list was not loaded.');
    return info;
  }

  private find(name: string): ServingFont {
    let found = this.serving.get(name);
    if (!found) {
      const replacement = g_map_font_index[name] === undefined ? findReplacement(name) : undefined;
      const info = this.findFamily(replacement?.family ?? name);
      const known = info.Name === name ? undefined : this.g_fontDictionary.GetKnownFace(name);
      const line = known?.m_shAscent
        ? { ascent: known.m_shAscent, descent: known.m_shDescent, gap: known.m_shLineGap }
        : null;
      found = {
        info,
        replace: replacement ?? null,
        loaded: [],
        line,
        stretches: [],
        isHeavy: (known?.m_usWeigth ?? 0) > boldWeight,
      };
      this.serving.set(name, found);
    }
    return found;
  }

  /** How much wider text is in a font than in the one that serves it. */
  private stretchOf(name: string, { info, replace, stretches, isHeavy }: ServingFont, style: number): number {
    if (info.Name === name || replace) return 1;
    stretches[style] ??= this.findStretch(name, info, style, isHeavy);
    return stretches[style];
  }

  private findStretch(name: string, info: CFontInfo, style: number, isHeavy: boolean): number {
    const styleOf = (face: CFontSelect): number => (face.m_bBold ? 1 : 0) + (face.m_bItalic ? 2 : 0);
    const faces = this.g_fontSelections.List.filter((face) => face.m_wsFontName === info.Name);
    const served = (wanted: number): number => faces.find((face) => styleOf(face) === wanted)?.m_shAvgCharWidth ?? 0;
    const known = (wanted: number): number => this.g_fontDictionary.GetKnownFace(name, wanted)?.m_shAvgCharWidth ?? 0;
    const own = meanWidths[name.toLowerCase()];
    const isStyled = own === undefined && known(style) > 0 && served(style) > 0;
    const wanted = isStyled ? known(style) : (own ?? known(0));
    const given = served(isHeavy ? boldOf(style) : isStyled ? style : 0);
    const stretch = wanted > 0 && given > 0 ? wanted / given : 1;
    return Math.abs(stretch - 1) < leastStretch ? 1 : stretch;
  }

  /** The installed family that serves a name. */
  GetFamily(name: string): CFontInfo {
    return this.find(name).info;
  }

  /**
   * The name under which people know a family: that of the office font in whose place it stands. Lists of fonts show it,
   * and documents keep it, so that other programs find the font too.
   */
  GetOfficeName(family: string): string {
    const { List } = this.g_fontSelections;
    return List.find((face) => face.m_wsFontName === family)?.m_names?.[0] ?? family;
  }

  private findEmbedded(name: string): CFontInfoEmbed | undefined {
    return g_font_infos_embed[g_map_font_index_embed[name] ?? -1];
  }

  GetFontInfo(name: string, style: number, origin: FontOriginInfo): CFontInfo | CFontInfoEmbed {
    const embedded = this.findEmbedded(name);
    const found = embedded ? null : this.find(name);
    const info = embedded ?? found!.info;
    origin.Name = info.Name;
    origin.Replace = found?.replace ?? null;
    const stretch = found ? this.stretchOf(name, found, style) : 1;
    origin.Stretch = stretch === 1 ? undefined : stretch;
    origin.Style = found?.isHeavy ? boldOf(style) : undefined;
    return info;
  }

  GetFontInfoName(name: string): string {
    return (this.findEmbedded(name) ?? this.find(name).info).Name;
  }

  GetReplaceGlyph(codePoint: number, replace: object): number {
    return replaceCode(codePoint, (replace as FontReplacement).map);
  }

  GetSignSize(codePoint: number, replace: object): SignSize | undefined {
    return (replace as FontReplacement).sizes?.get(codePoint);
  }

  /** The characters that are shown for those of a text which only a font with codes of its own has. */
  signsOf(name: string, letters: Iterable<number>): number[] {
    const { replace } = this.find(name);
    if (!replace) return [];
    const own = Array.from(letters).filter((one) => one >= 0xf000 && one <= 0xf0ff);
    return own.map((one) => replaceCode(one, replace.map));
  }

  /** Makes a font, or what stands in for it, the manager's current face. */
  LoadFont(
    name: string,
    loader: CGlobalFontLoader,
    manager: CFontManager,
    size: number,
    style: number,
    dpiX: number,
    dpiY: number,
    transform: CMatrix | null | undefined,
    origin: FontOriginInfo,
  ): void {
    const info = this.GetFontInfo(name, style, origin);
    const picker = manager.Picker instanceof ManagerFontPicker ? manager.Picker : new ManagerFontPicker(manager);
    picker.SetRequest(name, style);
    manager.Picker = picker;
    const serving = this.serving.get(name);
    const found = serving?.info === info ? serving : undefined;
    const served = origin.Style ?? style;
    if (found && !found.loaded[served]) {
      const [file] = found.info.GetFiles(loader, served);
      found.loaded[served] = file!.CheckLoaded();
      FontPickerByCharacter.UseFamily(found.info, served);
      // Text that is seen may ask for what nobody has asked for before.
      if (!found.loaded[served] && !file!.hasFailed) fontLoading.IsLoadFontOnCheckSymbols = true;
    }
    const face = info.LoadFont(loader, manager, size, served, dpiX, dpiY, transform, false, origin.Stretch);
    if (!face || !found?.line) return;
    // Lines are as high as where the document was written, whatever font shows them here.
    const { ascent, descent, gap } = found.line;
    manager.m_lUnits_Per_Em = lineEm;
    manager.m_lAscender = ascent;
    manager.m_lDescender = descent;
    manager.m_lLineHeight = ascent - descent + gap;
  }
}
