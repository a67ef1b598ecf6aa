import { g_font_files, g_font_infos, g_map_font_index } from '../../fonts/loading/fontFiles.ts';

/** The fonts that a print job writes in: whoever makes the PDF needs no others. */
export class UsedFonts {
  private readonly files = new Set<string>();
  private isAny = false;

  add(name: string, style: number): void {
    const info = g_font_infos[g_map_font_index[name] ?? -1];
    const file = info && g_font_files[info.GetNeedInfo(style).index];
    if (file) this.files.add(file.Id);
    else this.addAny();
  }

  /** Letters that are given without their glyphs may be in any font. */
  addAny(): void {
    this.isAny = true;
  }

  /** The names of the files; null where it may be any. */
  getFiles(): string[] | null {
    return this.isAny ? null : [...this.files];
  }
}
