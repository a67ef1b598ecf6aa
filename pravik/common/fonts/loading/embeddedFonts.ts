import { KweFonts } from '../../base/namespaces.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { CFontFile } from '../CFontFile.ts';
import type { CFontManager } from '../CFontManager.ts';
import { addFontStream } from '../fontStreams.ts';
import { FontFileStatus } from './CFontFileLoader.ts';
import type { CGlobalFontLoader } from './CGlobalFontLoader.ts';
import { FontStyle } from './FontStyle.ts';
import { g_font_files, g_font_infos_embed, g_map_font_index_embed } from './fontFiles.ts';
import { setUpFace } from './setUpFace.ts';

const prefix = 'Embedded: ';

/** Stands before the name of a font that the open document brings with it. */
export const getEmbeddedFontPrefix = (): string => prefix;

type EmbeddedFontSource = (id: string) => Uint8Array | null;
let embeddedFontSource: EmbeddedFontSource = () => null;

/** Says where the data of the open document's fonts come from. */
export function setEmbeddedFontSource(source: EmbeddedFontSource): void {
  embeddedFontSource = source;
}

/** The document's data of a font, named with its prefix. */
export const loadEmbeddedFont = (id: string): Uint8Array | null => embeddedFontSource(id);

/** The native host keeps copies of the streams of its own. */
interface NativeStreams {
  CreateNativeStreamByIndex?(index: number): void;
}

/** A font file of the open document. */
export class CFontFileLoaderEmbed {
  /** Where the document's files begin in the file list. */
  static startIndex = 0;

  Status: number = FontFileStatus.NotRequested;
  stream_index = -1;
  /** It lies in the document: nobody waits for it. */
  readonly hasFailed = false;

  constructor(readonly Id: string) {}

  CheckLoaded(): boolean {
    return this.Status === FontFileStatus.Loaded || this.Status === FontFileStatus.Failed;
  }

  LoadFontAsync(): true {
    if (this.CheckLoaded()) return true;
    const data = loadEmbeddedFont(this.Id);
    if (data) {
      this.stream_index = addFontStream(data);
      this.Status = FontFileStatus.Loaded;
      (KweFonts as NativeStreams).CreateNativeStreamByIndex?.(this.stream_index);
    } else {
      this.Status = FontFileStatus.Failed;
    }
    return true;
  }
}

/** A family of the open document: one file, whatever the style. */
export class CFontInfoEmbed {
  indexR: number;
  faceIndexR = 0;

  constructor(
    public Name: string,
    fileIndex: number,
  ) {
    this.indexR = fileIndex;
  }

  GetBaseStyle(): number {
    return FontStyle.FontStyleRegular;
  }

  LoadFont(
    loader: CGlobalFontLoader,
    manager: CFontManager,
    size: number,
    _style: number,
    dpiX: number,
    dpiY: number,
    transform?: CMatrix | null,
    isNoSetupToManager = false,
    _stretch = 1,
  ): CFontFile | null {
    const file = loader.fontFiles[this.indexR] as CFontFileLoaderEmbed | undefined;
    if (!file) return null;
    file.LoadFontAsync();
    const face = manager.LoadFont(file, this.faceIndexR, size, false, false, false, false, isNoSetupToManager);
    if (face && !isNoSetupToManager) {
      face.m_pFaceInfo.family_name = this.Name;
      setUpFace(manager, face, size, dpiX, dpiY, transform);
    }
    return face;
  }
}

function register(name: string): void {
  const file = g_font_files.push(new CFontFileLoaderEmbed(name)) - 1;
  g_map_font_index_embed[name] = g_font_infos_embed.push(new CFontInfoEmbed(name, file)) - 1;
}

/** Makes the fonts of a document known, in place of those of the document before it or beside those that are known. */
export function initEmbeddedFonts(fonts: readonly string[], isMerge = false): void {
  const names = fonts.map((font) => prefix + font);
  if (isMerge) {
    const known = new Set(g_font_files.slice(CFontFileLoaderEmbed.startIndex).map((file) => file.Id));
    for (const name of names) if (!known.has(name)) register(name);
    return;
  }
  if (CFontFileLoaderEmbed.startIndex > 0) g_font_files.length = CFontFileLoaderEmbed.startIndex;
  CFontFileLoaderEmbed.startIndex = g_font_files.length;
  g_font_infos_embed.length = 0;
  for (const name of Object.keys(g_map_font_index_embed)) delete g_map_font_index_embed[name];
  for (const name of names) register(name);
}
