import type { ConverterFileSystem } from '../FileSystem.ts';
import { type FontFace, readFontFaces } from './FontFace.ts';
import { TextShaper } from './TextShaper.ts';

/** A font for a request, with what has to be made up for the style that it lacks. */
export interface FoundFont {
  face: FontFace;
  isBoldMissing: boolean;
  isItalicMissing: boolean;
}

export interface FontStyle {
  bold: boolean;
  italic: boolean;
}

/** Fonts of the same widths, or the same kind, for names that documents and pictures use everywhere. */
const substitutes: readonly (readonly string[])[] = [
  ['arial', 'helvetica', 'helvetica neue', 'liberation sans', 'arimo', 'nimbus sans', 'ms sans serif', 'swiss'],
  ['times new roman', 'times', 'liberation serif', 'tinos', 'nimbus roman', 'ms serif', 'roman', 'tms rmn'],
  ['courier new', 'courier', 'liberation mono', 'cousine', 'nimbus mono ps', 'fixedsys', 'modern'],
  ['arial narrow', 'helvetica narrow', 'liberation sans narrow', 'pt sans narrow'],
  ['calibri', 'carlito', 'lato'],
  ['cambria', 'caladea'],
  ['georgia', 'gelasio'],
  ['cambria math', 'stix two math', 'latin modern math', 'dejavu math tex gyre'],
  ['segoe ui', 'tahoma', 'verdana', 'open sans', 'noto sans', 'dejavu sans'],
  ['consolas', 'inconsolata', 'dejavu sans mono'],
];

/** The names under which a font of each kind is looked for when the name itself says nothing. */
const generic: Record<string, readonly string[]> = {
  sans: ['arial', 'calibri', 'segoe ui'],
  serif: ['times new roman', 'cambria', 'georgia'],
  mono: ['courier new', 'consolas'],
};

function kindOf(name: string): string {
  if (/mono|courier|code|consol|typewriter/.test(name)) return 'mono';
  if (/serif(?<!sans.?serif)|roman|times|georgia|garamond|book|song|ming|batang|mincho/.test(name)) return 'serif';
  return 'sans';
}

/** The names, in lower case, under which a font is looked for: its own, and those of fonts that can stand in for it. */
export function candidatesFor(name: string): string[] {
  const wanted = name.trim().toLowerCase();
  const alike = substitutes.filter((names) => names.includes(wanted)).flat();
  const ofKind = generic[kindOf(wanted)]!.flatMap((first) => substitutes.filter((names) => names[0] === first).flat());
  return [wanted, ...alike, ...ofKind];
}

/** How far a face is from the style asked for. */
function distance(face: FontFace, { bold, italic }: FontStyle): number {
  const weight = Math.abs(face.weight - (bold ? 700 : 400));
  return weight + Math.abs(face.width - 5) * 200 + (face.isItalic === italic ? 0 : 1000);
}

function nearest(faces: readonly FontFace[], style: FontStyle): FontFace | undefined {
  let best: FontFace | undefined;
  for (const face of faces) if (!best || distance(face, style) < distance(best, style)) best = face;
  return best;
}

/** A file's faces as long as its bytes are kept: the fonts outlive many conversions. */
const facesOfFile = new WeakMap<Uint8Array, FontFace[]>();

function facesOf(bytes: Uint8Array): FontFace[] {
  let faces = facesOfFile.get(bytes);
  if (!faces) {
    // A font without outlines has nothing that a PDF could show.
    faces = readFontFaces(bytes).filter((face) => face.isCff || face.table('glyf'));
    facesOfFile.set(bytes, faces);
  }
  return faces;
}

/** The family for which a font was brought, behind the "=" in a file's name: inside, the font may be called otherwise. */
const givenFamily = (file: string): string =>
  decodeURIComponent(/=(.*)\.\w+$/.exec(file)?.[1] ?? '')
    .trim()
    .toLowerCase();

/** The fonts of a folder, found by name and style, or by a character that another font lacks. */
export class FontLibrary {
  readonly shaper = new TextShaper();
  private readonly faces: FontFace[] = [];
  private readonly files = new Set<string>();
  private readonly byFamily = new Map<string, FontFace[]>();
  private readonly byFullName = new Map<string, FontFace>();
  private readonly found = new Map<string, FoundFont | undefined>();
  private readonly fallbacks = new Map<string, FontFace | null>();

  constructor(
    private readonly fs: ConverterFileSystem,
    private readonly folder: string,
  ) {
    this.readNewFiles();
  }

  /** Takes the fonts that have come into the folder since. */
  readNewFiles(): void {
    const { fs, folder, files } = this;
    const names = fs.exists(folder) ? fs.list(folder).sort() : [];
    const paths = names.map((name) => `${folder}/${name}`).filter((path) => !files.has(path) && !fs.isFolder(path));
    if (paths.length === 0) return;
    for (const path of paths) {
      files.add(path);
      const faces = facesOf(fs.read(path));
      for (const face of faces) this.addNames(face, givenFamily(path));
      this.faces.push(...faces);
    }
    this.found.clear();
    this.fallbacks.clear();
  }

  private addNames(face: FontFace, given: string): void {
    for (const family of given ? new Set([...face.families, given]) : face.families) {
      const faces = this.byFamily.get(family);
      if (faces) faces.push(face);
      else this.byFamily.set(family, [face]);
    }
    for (const name of face.fullNames) if (!this.byFullName.has(name)) this.byFullName.set(name, face);
  }

  get isEmpty(): boolean {
    return this.faces.length === 0;
  }

  private named(name: string, style: FontStyle): FontFace | undefined {
    return nearest(this.byFamily.get(name) ?? [], style) ?? this.byFullName.get(name);
  }

  /** The font that carries a name. Without one, its glyph numbers mean nothing. */
  findExact(name: string, style: FontStyle): FoundFont | undefined {
    const key = `${name}\0${style.bold}\0${style.italic}`;
    if (this.found.has(key)) return this.found.get(key);
    const face = this.named(name.trim().toLowerCase(), style);
    const font = face && this.withStyle(face, style);
    this.found.set(key, font);
    return font;
  }

  private withStyle(face: FontFace, { bold, italic }: FontStyle): FoundFont {
    return {
      face,
      isBoldMissing: bold && face.weight < 600 && !face.isBold,
      isItalicMissing: italic && !face.isItalic,
    };
  }

  /** The font that carries a name, or one that can stand in for it; nothing only where there is no font at all. */
  find(name: string, style: FontStyle): FoundFont | undefined {
    const exact = this.findExact(name, style);
    if (exact) return exact;
    for (const candidate of candidatesFor(name)) {
      const face = this.named(candidate, style);
      if (face) return this.withStyle(face, style);
    }
    const face = nearest(this.faces, style);
    return face && this.withStyle(face, style);
  }

  /** A font that has a character which `lacking` has not: the one nearest to it. */
  findFor(code: number, lacking: FoundFont, style: FontStyle): FoundFont | undefined {
    const key = `${code}\0${style.bold}\0${style.italic}\0${lacking.face.familyClass}`;
    let face = this.fallbacks.get(key);
    if (face === undefined) {
      const having = this.faces.filter((candidate) => candidate.glyphOf(code) !== 0);
      const alike = having.filter(({ familyClass }) => familyClass === lacking.face.familyClass);
      face = nearest(alike.length > 0 ? alike : having, style) ?? null;
      this.fallbacks.set(key, face);
    }
    return face ? this.withStyle(face, style) : undefined;
  }
}
