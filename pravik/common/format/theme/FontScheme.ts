import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { type KeptItems, keptOf, readKept, writeKept } from '../../base/records/keptItems.ts';
import { nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { CBaseNoIdObject } from '../base/CBaseObject.ts';
import { readLong, readString, writeLong, writeString } from '../base/historyValues.ts';

export const FONT_REGION_LT = 0;
export const FONT_REGION_EA = 1;
export const FONT_REGION_CS = 2;
type FontRegion = typeof FONT_REGION_LT | typeof FONT_REGION_EA | typeof FONT_REGION_CS;

const regions = [FONT_REGION_LT, FONT_REGION_EA, FONT_REGION_CS] as const;
const typefaceOf = { [FONT_REGION_LT]: 'latin', [FONT_REGION_EA]: 'ea', [FONT_REGION_CS]: 'cs' } as const;

/** The names by which drawings and text documents refer to the fonts of a theme. */
const references = {
  major: {
    [FONT_REGION_LT]: ['+mj-lt', 'majorAscii', 'majorHAnsi'],
    [FONT_REGION_EA]: ['+mj-ea', 'majorEastAsia'],
    [FONT_REGION_CS]: ['+mj-cs', 'majorBidi'],
  },
  minor: {
    [FONT_REGION_LT]: ['+mn-lt', 'minorAscii', 'minorHAnsi'],
    [FONT_REGION_EA]: ['+mn-ea', 'minorEastAsia'],
    [FONT_REGION_CS]: ['+mn-cs', 'minorBidi'],
  },
} as const;

const regionOf = new Map<string, FontRegion>(
  Object.values(references).flatMap((names) =>
    regions.flatMap((region) => names[region].map((name) => [name, region] as const)),
  ),
);

const languageTag = /^[a-z]{2,3}(-[a-z]{4})?(-([a-z]{2}|\d{3}))?\b/i;

/** The script of a language, by the code under which themes list its font. */
function scriptOf(language = ''): string | undefined {
  const tag = languageTag.exec(language)?.[0];
  const script = tag && new Intl.Locale(tag).maximize().script;
  return script === 'Kore' ? 'Hang' : script;
}

/** Stands where a theme names no font. */
export const usableFont = 'Arial';

/** The typefaces of headings, or of other text: Latin, East Asian, complex script. */
export class FontCollection extends CBaseNoIdObject {
  readonly fontScheme: FontScheme | null;
  latin: string | null = null;
  ea: string | null = null;
  cs: string | null = null;
  /** The typefaces of further scripts, by the codes of these. */
  scripts: Readonly<Record<string, string>> = {};
  /** What files say of the letters of these fonts. */
  kept: KeptItems | undefined = undefined;

  constructor(fontScheme: FontScheme | null = null) {
    super();
    this.fontScheme = fontScheme;
  }

  setLatin(font: string | null): void {
    this.set(font, FONT_REGION_LT);
  }

  setEA(font: string | null): void {
    this.set(font, FONT_REGION_EA);
  }

  setCS(font: string | null): void {
    this.set(font, FONT_REGION_CS);
  }

  set(font: string | null, region: FontRegion): void {
    this[typefaceOf[region]] = font;
    this.fontScheme?.checkFromFontCollection(font, this, region);
  }

  get(region: FontRegion): string | null {
    return this[typefaceOf[region]];
  }
}

export class FontScheme extends CBaseNoIdObject {
  name = '';
  majorFont = new FontCollection(this);
  minorFont = new FontCollection(this);
  /** Every reference to a theme font, and the font that it stands for now. */
  fontMap: Record<string, string | null | undefined> = Object.fromEntries(
    Object.values(references).flatMap((names) =>
      Object.values(names)
        .flat()
        .map((name) => [name, undefined]),
    ),
  );
  /** The id of a built-in scheme. */
  schemeEnum: number | null = null;
  /** The scripts that the document's East Asian and complex text is written in. */
  private scripts: Partial<Record<FontRegion, string | undefined>> | undefined = undefined;

  /** The languages of a document: where its theme leaves a typeface open, the one that it lists for their script counts. */
  setLanguages(eastAsian: string | undefined, complex: string | undefined): void {
    this.scripts = { [FONT_REGION_EA]: scriptOf(eastAsian), [FONT_REGION_CS]: scriptOf(complex) };
  }

  /** A scheme that takes the place of another serves the same document. */
  takeLanguages({ scripts }: FontScheme): void {
    this.scripts ??= scripts;
  }

  setName(name: string): void {
    this.name = name;
  }

  setMajorFont(collection: FontCollection): void {
    this.majorFont = collection;
    this.update(collection);
  }

  setMinorFont(collection: FontCollection): void {
    this.minorFont = collection;
    this.update(collection);
  }

  private update(collection: FontCollection): void {
    for (const region of regions) {
      const font = collection.get(region);
      if (font !== null) this.checkFromFontCollection(font, collection, region);
    }
  }

  /** Keeps the map up to date when a typeface changes; a collection that the scheme does not hold changes nothing. */
  checkFromFontCollection(font: string | null, collection: FontCollection, region: FontRegion): void {
    const names =
      collection === this.majorFont ? references.major : collection === this.minorFont ? references.minor : undefined;
    for (const name of names?.[region] ?? []) this.fontMap[name] = font;
  }

  /** The font that a reference stands for; every other name is that of a font. */
  checkFont(name: string | undefined): string {
    if (name === undefined || !Object.hasOwn(this.fontMap, name)) return name ?? usableFont;
    const { latin, scripts } = name.startsWith('+mj') || name.startsWith('major') ? this.majorFont : this.minorFont;
    const script = this.scripts?.[regionOf.get(name)!];
    return this.fontMap[name] || (script && scripts[script]) || latin || usableFont;
  }

  createDuplicate(): FontScheme {
    const copy = new FontScheme();
    copy.name = this.name;
    copy.schemeEnum = this.schemeEnum;
    copy.takeLanguages(this);
    copy.majorFont.scripts = this.majorFont.scripts;
    copy.minorFont.scripts = this.minorFont.scripts;
    copy.majorFont.kept = this.majorFont.kept;
    copy.minorFont.kept = this.minorFont.kept;
    for (const region of regions) {
      copy.majorFont.set(this.majorFont.get(region), region);
      copy.minorFont.set(this.minorFont.get(region), region);
    }
    return copy;
  }

  IsIdentical(other: FontScheme | null | undefined): boolean {
    return (
      !!other &&
      this.name === other.name &&
      regions.every(
        (region) =>
          this.majorFont.get(region) === other.majorFont.get(region) &&
          this.minorFont.get(region) === other.minorFont.get(region),
      )
    );
  }

  Write_ToBinary(writer: CMemory): void {
    writeString(writer, this.name);
    writeLong(writer, this.schemeEnum);
    for (const region of regions) {
      writeString(writer, this.majorFont.get(region));
      writeString(writer, this.minorFont.get(region));
    }
    for (const collection of [this.majorFont, this.minorFont]) {
      const scripts = Object.entries(collection.scripts);
      writer.WriteLong(scripts.length);
      for (const text of scripts.flat()) writer.WriteString2(text);
      writeKept(writer, keptOf(collection));
    }
  }

  Read_FromBinary(reader: FT_Stream2): void {
    this.name = readString(reader) ?? '';
    this.schemeEnum = readLong(reader) ?? null;
    for (const region of regions) {
      this.majorFont.set(readString(reader) ?? null, region);
      this.minorFont.set(readString(reader) ?? null, region);
    }
    for (const collection of [this.majorFont, this.minorFont]) {
      const scripts = Array.from(
        { length: reader.GetLong() },
        () => [reader.GetString2(), reader.GetString2()] as const,
      );
      collection.scripts = Object.fromEntries(scripts);
      const kept = readKept(reader);
      if (kept.length) collection.kept = kept;
    }
  }
}

export const fontScheme: FieldKind<FontScheme> = nested<FontScheme>(() => FontScheme);

/** Names of fonts, as keys. */
export type FontNames = Record<string, unknown>;

/** The references in a map of font names give way to the fonts that they stand for. */
export function checkThemeFonts(fontNames: FontNames, { majorFont, minorFont }: FontScheme): void {
  for (const [names, collection] of [
    [references.major, majorFont],
    [references.minor, minorFont],
  ] as const) {
    for (const region of regions) {
      const reference = names[region][0];
      if (!fontNames[reference]) continue;
      const font = collection.get(region);
      if (font) fontNames[font] = 1;
      delete fontNames[reference];
    }
  }
}
