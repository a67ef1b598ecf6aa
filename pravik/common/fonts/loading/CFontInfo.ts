import { editor } from '../../base/globals.ts';
import { KweFonts } from '../../base/namespaces.ts';
import type { EditorApi } from '../../base/services.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { CFontFile } from '../CFontFile.ts';
import type { CFontManager } from '../CFontManager.ts';
import { g_fonts_streams } from '../fontStreams.ts';
import type { CFontFileLoader } from './CFontFileLoader.ts';
import type { CGlobalFontLoader } from './CGlobalFontLoader.ts';
import { FontStyle } from './FontStyle.ts';
import { fontLoading } from './fontFiles.ts';
import { setUpFace } from './setUpFace.ts';

const { FontStyleRegular, FontStyleBold, FontStyleItalic, FontStyleBoldItalic } = FontStyle;

/** For each style those that can serve it, the nearest first. */
const nearestStyles: Record<number, readonly number[]> = {
  [FontStyleBoldItalic]: [FontStyleBoldItalic, FontStyleBold, FontStyleItalic, FontStyleRegular],
  [FontStyleBold]: [FontStyleBold, FontStyleRegular, FontStyleBoldItalic, FontStyleItalic],
  [FontStyleItalic]: [FontStyleItalic, FontStyleRegular, FontStyleBoldItalic, FontStyleBold],
  [FontStyleRegular]: [FontStyleRegular, FontStyleItalic, FontStyleBold, FontStyleBoldItalic],
};

/** The file and face that serve a style, and what has to be synthesised on top of them. */
export interface NeededFace {
  index: number;
  faceIndex: number;
  needB: boolean;
  needI: boolean;
}

/** The font picker and the editor's view, which load and draw what a missing font held up. */
interface MissingFontServices {
  FontPickerByCharacter?: { loadFonts(owner: unknown, callback: () => void): void };
}
type EditorWithView = EditorApi & { WordControl?: { private_RefreshAll?(): void } };

/** One font family: up to four files, one for each style. */
export class CFontInfo {
  NeedStyles = 0;
  needR = false;
  needI = false;
  needB = false;
  needBI = false;

  constructor(
    public Name: string,
    public Thumbnail: number,
    public indexR: number,
    public faceIndexR: number,
    public indexI: number,
    public faceIndexI: number,
    public indexB: number,
    public faceIndexB: number,
    public indexBI: number,
    public faceIndexBI: number,
  ) {}

  private indexOf(style: number): number {
    if (style === FontStyleBoldItalic) return this.indexBI;
    if (style === FontStyleBold) return this.indexB;
    return style === FontStyleItalic ? this.indexI : this.indexR;
  }

  private faceIndexOf(style: number): number {
    if (style === FontStyleBoldItalic) return this.faceIndexBI;
    if (style === FontStyleBold) return this.faceIndexB;
    return style === FontStyleItalic ? this.faceIndexI : this.faceIndexR;
  }

  /** The style of the file that serves a style. */
  GetBaseStyle(style: number): number {
    for (const candidate of nearestStyles[style] ?? nearestStyles[FontStyleRegular]!)
      if (this.indexOf(candidate) >= 0) return candidate;
    return FontStyleRegular;
  }

  GetNeedInfo(style: number): NeededFace {
    const base = this.GetBaseStyle(style);
    const missing = style & ~base;
    return {
      index: this.indexOf(base),
      faceIndex: this.faceIndexOf(base),
      needB: (missing & FontStyleBold) !== 0,
      needI: (missing & FontStyleItalic) !== 0,
    };
  }

  /** The file that serves a style, and its id. */
  GetFontID(loader: CGlobalFontLoader, style: number): { file: CFontFileLoader; id: string } {
    const file = loader.fontFiles[this.GetNeedInfo(style).index] as CFontFileLoader;
    return { file, id: file.Id };
  }

  LoadFont(
    loader: CGlobalFontLoader,
    manager: CFontManager,
    size: number,
    style: number,
    dpiX: number,
    dpiY: number,
    transform?: CMatrix | null,
    isNoSetupToManager = false,
    stretch = 1,
  ): CFontFile | null {
    const { index, faceIndex, needB, needI } = this.GetNeedInfo(style);
    const file = loader.fontFiles[index] as CFontFileLoader | undefined;
    if (!file) return null;
    if ((globalThis as { NATIVE_EDITOR_ENJINE?: boolean }).NATIVE_EDITOR_ENJINE && !file.CheckLoaded())
      file.LoadFontNative();
    const isBold = (style & FontStyleBold) !== 0;
    const isItalic = (style & FontStyleItalic) !== 0;
    const face = manager.LoadFont(file, faceIndex, size, isBold, isItalic, needB, needI, isNoSetupToManager, stretch);
    if (!face) {
      if (file.stream_index < 0) {
        fontLoading.missed.add(file);
        this.loadMissing();
      }
      return null;
    }
    if (!isNoSetupToManager) setUpFace(manager, face, size, dpiX, dpiY, transform);
    return face;
  }

  /** Lets the font picker load what is missing, one load at a time, and draws the document again with what has come. */
  private loadMissing(): void {
    const picker = (KweFonts as MissingFontServices).FontPickerByCharacter;
    if (!picker || !fontLoading.IsLoadFontOnCheckSymbols || fontLoading.IsLoadFontOnCheckSymbolsWait) return;
    fontLoading.IsLoadFontOnCheckSymbolsWait = true;
    const api = editor as EditorWithView | null;
    // What is being laid out or drawn may lack others, too: they come together, and all is drawn anew once.
    queueMicrotask(() => {
      fontLoading.IsLoadFontOnCheckSymbols = false;
      const { length: known } = g_fonts_streams;
      picker.loadFonts(api, () => {
        fontLoading.IsLoadFontOnCheckSymbolsWait = false;
        // Without a network, or in a frame that is gone, each drawing would ask again, and nothing else would get its turn.
        if (g_fonts_streams.length > known) api?.WordControl?.private_RefreshAll?.();
      });
    });
  }

  /** The files of all styles, or the one that serves a style. */
  GetFiles(loader: CGlobalFontLoader, style?: number): CFontFileLoader[] {
    if (style !== undefined) return [this.GetFontID(loader, style).file];
    return [this.indexR, this.indexI, this.indexB, this.indexBI]
      .filter((index) => index >= 0)
      .map((index) => loader.fontFiles[index] as CFontFileLoader);
  }

  CheckFontLoadStylesNoLoad(loader: CGlobalFontLoader): boolean {
    if (fontLoading.isLoadFontsSync) return false;
    return this.GetFiles(loader).some((file) => !file.CheckLoaded());
  }

  LoadFontsFromServer(loader: CGlobalFontLoader): void {
    for (const file of this.GetFiles(loader)) if (!file.CheckLoaded()) file.LoadFontAsync(loader.fontFilesPath, null);
  }
}
