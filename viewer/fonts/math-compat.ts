import { renameEmfFonts } from './emf-fonts.ts';
import { renameWmfFonts } from './wmf-fonts.ts';

/** The description of the math fonts, "math-fonts.json" in their folder. */
interface MathFontList {
  /** The font files in the folder. */
  files: string[];
  /** The font that stands in for a face, by the face's name in lower case. */
  faces: Record<string, string>;
}

function isMathFontList(value: unknown): value is MathFontList {
  if (typeof value !== 'object' || value === null) return false;
  const { files, faces } = value as Partial<MathFontList>;
  return Array.isArray(files) && files.every((name) => typeof name === 'string') && typeof faces === 'object';
}

/**
 * Pictures of formulas name math fonts that only their author's computer had. This object knows fonts that can stand in
 * for them, and puts those names into the pictures.
 */
export class MathFonts {
  ttfFiles: readonly string[] = [];
  private faces = new Map<string, string>();

  constructor(readonly base: string) {}

  async load(): Promise<void> {
    const response = await fetch(`${this.base}math-fonts.json`);
    if (!response.ok) throw new Error(`the math fonts could not be loaded: HTTP ${response.status}`);
    const list: unknown = await response.json();
    if (!isMathFontList(list)) throw new Error('the math fonts could not be loaded: bad math-fonts.json');
    this.ttfFiles = list.files;
    this.faces = new Map(Object.entries(list.faces));
  }

  private readonly rename = (face: string): string | undefined => this.faces.get(face.toLowerCase());

  /** Whether a font, by its name in lower case, is one of these. */
  has(font: string): boolean {
    const name = `${font.replaceAll(' ', '')}.ttf`;
    return this.ttfFiles.some((file) => file.toLowerCase() === name);
  }

  emf(bytes: Uint8Array): Uint8Array | undefined {
    return renameEmfFonts(bytes, this.rename);
  }

  wmf(bytes: Uint8Array): Uint8Array | undefined {
    return renameWmfFonts(bytes, this.rename);
  }
}
