import { g_fonts_streams } from '../../fonts/fontStreams.ts';
import { g_font_files, g_font_infos, g_map_font_index } from '../../fonts/loading/fontFiles.ts';
import { FontPickerByCharacter } from '../../fonts/selection/FontPickerByCharacter.ts';
import { styleOf } from '../slotFont.ts';

/** Font files by their names, with their bytes where these have come. */
export type FontFiles = ReadonlyMap<string, Uint8Array | null>;

/** What a picture writes in one font. */
export interface PictureText {
  /** The names of the fonts that serve, the best first, in lower case. */
  readonly fonts: readonly string[];
  readonly bold: boolean;
  readonly italic: boolean;
  readonly letters: string;
}

/** The fonts that a print job writes in: whoever makes the PDF needs no others. */
export class UsedFonts {
  private readonly files = new Set<(typeof g_font_files)[number]>();
  private isAny = false;

  add(name: string, style: number): void {
    const info = g_font_infos[g_map_font_index[name] ?? -1];
    const file = info && g_font_files[info.GetNeedInfo(style).index];
    if (file) this.files.add(file);
    else this.isAny = true;
  }

  /** Letters that are given without their glyphs may be in another font than the one of their text. */
  addLetters(name: string, style: number, letters: string): void {
    if (this.isAny) return;
    for (const letter of letters) {
      const info = FontPickerByCharacter.GetFamilyFor(name, letter.codePointAt(0)!);
      if (info && info.Name !== name) this.add(info.Name, style);
    }
  }

  addPictureText({ fonts, bold, italic, letters }: PictureText): void {
    const known = new Map(g_font_infos.map(({ Name }) => [Name.toLowerCase(), Name]));
    const name = known.get(fonts.find((font) => known.has(font)) ?? '');
    if (name === undefined) {
      this.isAny = true;
      return;
    }
    const style = styleOf(bold, italic);
    this.add(name, style);
    this.addLetters(name, style, letters);
  }

  /** Null where it may be any. */
  getFiles(): FontFiles | null {
    if (this.isAny) return null;
    const files = new Set([...this.files].filter((file) => !file.hasFailed));
    // Nobody waits once more for what has not come: its text is in another font.
    const other = files.size < this.files.size && g_font_files.find((file) => file.CheckLoaded());
    if (other) files.add(other);
    return new Map(Array.from(files, (file) => [file.Id, g_fonts_streams[file.stream_index]?.data ?? null]));
  }
}
