import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import type { PictureText } from '#pravik/common/graphics/print/UsedFonts.ts';
import type { Clip, Picture, Surface, TextFont } from '../drawing/Surface.ts';
import { candidatesFor } from '../fonts/FontLibrary.ts';
import { playDrawing } from './loadPicture.ts';

const nothing: Picture = { width: 1, height: 1 };
/** Drawings within drawings within drawings: nobody sees these any more. */
const deepest = 8;

/** A surface on which nothing is seen: it notes which letters are written in which fonts. */
class TextNotes implements Surface {
  transform = new CMatrix();
  clips: Clip | null = null;

  constructor(
    private readonly fonts: Map<string, TextFont & { letters: Set<string> }>,
    private readonly depth = 0,
  ) {}

  clip(): void {}
  fill(): void {}
  stroke(): void {}
  drawPicture(): void {}
  pictureOfPixels(): Picture {
    return nothing;
  }
  pictureOfFile(bytes: Uint8Array): Picture {
    if (this.depth < deepest) playDrawing(bytes, new TextNotes(this.fonts, this.depth + 1));
    return nothing;
  }
  pictureOfDrawing(width: number, height: number, draw: (surface: Surface) => void): Picture {
    draw(new TextNotes(this.fonts, this.depth));
    return { width, height };
  }
  group(_alpha: number, draw: (surface: Surface) => void): void {
    draw(this);
  }
  metricsOf(): { ascent: number; descent: number } {
    return { ascent: 0.8, descent: 0.2 };
  }
  measureText(text: string, { size }: TextFont): number {
    return (text.length * size) / 2;
  }
  drawText(text: string, _x: number, _y: number, font: TextFont): number {
    const key = `${font.name}\0${font.bold}\0${font.italic}`;
    let noted = this.fonts.get(key);
    if (!noted) {
      noted = { ...font, letters: new Set() };
      this.fonts.set(key, noted);
    }
    for (const letter of text) noted.letters.add(letter);
    return this.measureText(text, font);
  }
}

/** Tells what pictures write, each letter of a font once, so that the fonts for it can come. */
export function textsOfDrawings(files: Iterable<Uint8Array>): PictureText[] {
  const fonts: ConstructorParameters<typeof TextNotes>[0] = new Map();
  for (const file of files) playDrawing(file, new TextNotes(fonts));
  return [...fonts.values()].map(({ name, bold, italic, letters }) => ({
    fonts: candidatesFor(name),
    bold,
    italic,
    letters: [...letters].join(''),
  }));
}
