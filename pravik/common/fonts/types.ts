import type { CMatrix } from '../graphics/CMatrix.ts';
import type { CFontFile } from './CFontFile.ts';
import type { CFontManager } from './CFontManager.ts';
import type { CFontSelectList } from './selection/CFontSelectList.ts';

/** A font by the name of its family, in a style of `FontStyle`. */
export interface NamedFace {
  readonly name: string;
  readonly style: number;
}

/** Filled when a font is loaded: the name that served, and, for a substitute, a map of glyphs to use instead. */
export interface FontOriginInfo {
  Name: string;
  Replace: object | null;
  /** How wide glyphs are drawn, that text of a substitute takes the room of the font that was asked for. 1 if unset. */
  Stretch?: number | undefined;
  /** The style of the face that is used, where that is another one than was asked for. */
  Style?: number | undefined;
}

/** How large a sign is, in ems: the room that it takes, and how wide it is drawn in the middle of that. */
export interface SignSize {
  width: number;
  ink: number;
}

const narrowest = 0.85;

/** The height of glyphs that are drawn as wide as this. Much narrower ones are smaller as a whole: squeezed, nobody reads them. */
export const heightOf = (stretch: number): number => (stretch < narrowest ? stretch : 1);

/** A font file, as a font manager opens it. */
export interface FontFileRecord {
  readonly Id: string;
  readonly stream_index: number;
}

/** Finds the font that serves a family name, and sets it up on a font manager. */
export interface FontApplication {
  LoadFont(
    name: string,
    loader: object | null,
    manager: CFontManager,
    size: number,
    style: number,
    dpiX: number,
    dpiY: number,
    transform: CMatrix | null | undefined,
    origin: FontOriginInfo,
  ): void;
  /** The family that serves a name. */
  GetFontInfoName(name: string): string;
  /** The same without the fonts that a document brings. */
  GetFamily(name: string): { readonly Name: string };
  GetFontInfo(name: string, style: number, origin: FontOriginInfo): { readonly Name: string };
  GetReplaceGlyph(codePoint: number, replace: object): number;
  /** The size that a character which stands for another font's sign has to have; nothing where its own is right. */
  GetSignSize(codePoint: number, replace: object): SignSize | undefined;
  /** All fonts at hand with what they serve. */
  readonly g_fontSelections?: CFontSelectList;
  /** Knows which names stand for the same design. */
  readonly g_fontDictionary?: { CheckLikeFonts(one: string, other: string): boolean };
}

/** Finds a face with a glyph that a face lacks, at the same size. */
export interface FontPicker {
  GetFontBySymbolWithSize(face: CFontFile, codePoint: number): CFontFile | null;
}

/** Letters that documents have set in fonts of their own, beside those of the text around them. */
export type LettersOfTheirOwn = 'eastAsian' | 'complex';
