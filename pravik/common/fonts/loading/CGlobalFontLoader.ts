import { CFontFileLoader } from './CFontFileLoader.ts';
import { CFontInfo } from './CFontInfo.ts';
import { g_font_files, g_font_infos, g_map_font_index } from './fontFiles.ts';

/** One face of an installed font. */
export interface InstalledFace {
  family: string;
  /** The font file's id: its name under the loader's path, or an address. */
  file: string;
  faceIndex: number;
  bold: boolean;
  italic: boolean;
}

/** The font families and files of the engine. */
export class CGlobalFontLoader {
  fontFiles = g_font_files;
  fontInfos = g_font_infos;
  map_font_index = g_map_font_index;
  /** The address that the files' names are added to. */
  fontFilesPath = '';

  /** Makes the lists anew from the installed faces. The first face of a style serves it. */
  SetInstalledFonts(faces: readonly InstalledFace[], path: string): void {
    this.fontFilesPath = path;
    this.fontFiles.length = 0;
    this.fontInfos.length = 0;
    for (const name of Object.keys(this.map_font_index)) delete this.map_font_index[name];
    const files = new Map<string, number>();
    for (const { family, file, faceIndex, bold, italic } of faces) {
      let index = files.get(file);
      if (index === undefined) {
        index = this.fontFiles.push(new CFontFileLoader(file)) - 1;
        files.set(file, index);
      }
      let position = this.map_font_index[family];
      if (position === undefined) {
        position = this.fontInfos.length;
        this.fontInfos.push(new CFontInfo(family, position, -1, 0, -1, 0, -1, 0, -1, 0));
        this.map_font_index[family] = position;
      }
      const slot = bold ? (italic ? 'BI' : 'B') : italic ? 'I' : 'R';
      const info = this.fontInfos[position]!;
      if (info[`index${slot}`] >= 0) continue;
      info[`index${slot}`] = index;
      info[`faceIndex${slot}`] = faceIndex;
    }
  }
}
