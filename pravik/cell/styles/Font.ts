/*
 * Holds what is said of a font, field by field, with null for whatever nothing was said about.
 * Values arrive from a file's elements through onStartNode, from plain objects, or from text
 * properties, and initDefault and checkSchemeFont then settle the name against the theme. merge
 * builds a new font out of two, while the setters, the assign methods, intersect and subtractEqual
 * change the font in place. A font that StyleCache already shares therefore has to be cloned
 * before it is changed, as StyleManager does.
 */
import { EFontScheme, EUnderline } from '../../common/base/codes/cellFormatting.ts';
import {
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../common/base/codes/textFormatting.ts';
import { bool, byte, double, text } from '../../common/base/records/kinds.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { RunFont } from '../../common/numbers/runs.ts';
import type { AttributeGetter, EntityDecoder } from '../../common/xml/EasySAXParser.ts';
import { type Color, color, createRgbColor, g_oColorManager } from './colors.ts';
import { FromXml_ST_UnderlineValues } from './enumerations.ts';
import { absent, formatPart, propertiesOf } from './formatPart.ts';
import { getBoolFromXml, getColorFromXml, getNumFromXml, readValAttr } from './xmlValues.ts';

/**
 * This list drives assignFromObject, isEqual, intersect and subtractEqual, and the type
 * FontValues. A new field of the font that isn't named here would be passed over by all of them,
 * so two fonts that differ in it alone would count as equal.
 */
const names = ['fn', 'scheme', 'fs', 'b', 'i', 'u', 's', 'c', 'va', 'skip', 'repeat'] as const;
type FontValues = { [Name in (typeof names)[number]]: Font[Name] };

/**
 * A word that isn't in this table gives undefined, and onStartNode then keeps the scheme it had.
 * The table of vertical alignments below works the same way.
 */
const schemes: Readonly<Record<string, number | undefined>> = {
  none: EFontScheme.fontschemeNone,
  major: EFontScheme.fontschemeMajor,
  minor: EFontScheme.fontschemeMinor,
};
const verticalAligns: Readonly<Record<string, number | undefined>> = {
  baseline: vertalign_Baseline,
  superscript: vertalign_SuperScript,
  subscript: vertalign_SubScript,
};

/** The font of a cell, or of a piece of its text. */
export class Font
  extends formatPart({
    fn: absent(text),
    scheme: absent(byte),
    /** Points. */
    fs: absent(double),
    b: absent(bool),
    i: absent(bool),
    u: absent(byte),
    s: absent(bool),
    c: absent(color),
    va: absent(byte),
    /** The piece is no more than room as wide as its text. */
    skip: absent(bool),
    /** The piece is repeated until the cell is full. */
    repeat: absent(bool),
  })
  implements RunFont
{
  /**
   * Leaves out skip and repeat, which the class has as fields too.
   */
  static readonly Properties = propertiesOf('fn', 'scheme', 'fs', 'b', 'i', 'u', 's', 'c', 'va');

  static readonly defaultName = 'Calibri';
  static readonly defaultSize = 11;

  getName(): string | null {
    return this.fn;
  }

  setName(value: string | null): void {
    this.fn = value;
  }

  /**
   * Null reads as no scheme, and isEqual compares through this getter, so a font that says nothing
   * of a scheme equals one that says it has none.
   */
  getScheme(): number {
    return this.scheme ?? EFontScheme.fontschemeNone;
  }

  setScheme(value: number | null): void {
    this.scheme = value;
  }

  getSize(): number | null {
    return this.fs;
  }

  setSize(value: number | null): void {
    this.fs = value;
  }

  /**
   * Null and false both come out as false. Whether a font says "not bold" or says nothing shows
   * only in the field itself, and merge depends on that difference.
   */
  getBold(): boolean {
    return this.b === true;
  }

  setBold(value: boolean | null): void {
    this.b = value;
  }

  getItalic(): boolean {
    return this.i === true;
  }

  setItalic(value: boolean | null): void {
    this.i = value;
  }

  getUnderline(): number {
    return this.u ?? EUnderline.underlineNone;
  }

  setUnderline(value: number | null): void {
    this.u = value;
  }

  getStrikeout(): boolean {
    return this.s === true;
  }

  setStrikeout(value: boolean | null): void {
    this.s = value;
  }

  getColor(): Color | null {
    return this.c;
  }

  setColor(value: Color | null): void {
    this.c = value;
  }

  getVerticalAlign(): number | null {
    return this.va;
  }

  setVerticalAlign(value: number | null): void {
    this.va = value;
  }

  isSuperOrSubscript(): boolean {
    return this.va === vertalign_SuperScript || this.va === vertalign_SubScript;
  }

  getSkip(): boolean {
    return this.skip === true;
  }

  setSkip(value: boolean | null): void {
    this.skip = value;
  }

  getRepeat(): boolean {
    return this.repeat === true;
  }

  setRepeat(value: boolean | null): void {
    this.repeat = value;
  }

  /** Reads an element of a file's font. */
  onStartNode(name: string, attributes: AttributeGetter, decode: EntityDecoder): this | null {
    // The value stays undefined where the element has no such attribute, which the underline
    // branch needs to know. The decoded word is for the branches that take names.
    const val = readValAttr(attributes);
    const word = decode(val ?? '');
    // A bare underline element means a single underline, so the missing attribute is replaced by
    // that word. Size, scheme, underline and vertical alignment fall back to the value that is
    // already there when theirs can't be read.
    if (name === 'b') this.b = getBoolFromXml(val);
    else if (name === 'i') this.i = getBoolFromXml(val);
    else if (name === 'strike') this.s = getBoolFromXml(val);
    else if (name === 'sz') this.fs = getNumFromXml(val, this.fs);
    else if (name === 'name') this.fn = word;
    else if (name === 'color') this.c = getColorFromXml(attributes);
    else if (name === 'scheme') this.scheme = schemes[word] ?? this.scheme;
    else if (name === 'u') this.u = FromXml_ST_UnderlineValues(val === undefined ? 'single' : word) ?? this.u;
    else if (name === 'vertAlign') this.va = verticalAligns[word] ?? this.va;
    else return null;
    // The font itself says that the element was one of its own; null says that it wasn't.
    return this;
  }

  /** Fills in the name and the size of new text. */
  initDefault({ theme }: { readonly theme: CTheme | null }): void {
    // Both tests are for falsy values, so an empty name or a size of 0 is replaced as well as
    // null. The theme is asked first, and only if it has no name for the scheme does the default
    // name step in.
    if (!this.fn) this.fn = this.themeName(theme) || Font.defaultName;
    if (!this.fs) this.fs = Font.defaultSize;
  }

  /**
   * Gives null without a major or minor scheme, and undefined where the theme or its font is
   * missing. Both callers use `||`, so either result lets their fallback through.
   */
  private themeName(theme: CTheme | null): string | null | undefined {
    const fonts = theme?.themeElements.fontScheme;
    if (this.scheme === EFontScheme.fontschemeMinor) return fonts?.minorFont?.latin;
    return this.scheme === EFontScheme.fontschemeMajor ? fonts?.majorFont?.latin : null;
  }

  /** A font that follows the theme takes its name from there. */
  checkSchemeFont(theme: CTheme | null): void {
    // Unlike initDefault, this replaces a name that is already there. Without a theme, or without
    // a scheme, the name stays.
    this.fn = this.themeName(theme) || this.fn;
  }

  assignFromObject(values: Partial<FontValues>): void {
    // Null is skipped like undefined, so this can set fields but never clear one.
    for (const name of names) if (values[name] !== undefined && values[name] !== null) assign(this, name, values[name]);
  }

  /**
   * Size, bold, italic, strikeout and vertical alignment become null where the text properties
   * don't say them, so earlier values are lost. The name and the colour stay unless new ones are
   * given, and the underline always ends up as single or none.
   */
  assignFromTextPr(textPr: CTextPr): void {
    if (textPr.FontFamily?.Name) this.fn = textPr.FontFamily.Name;
    this.fs = textPr.FontSize ?? null;
    this.b = textPr.Bold ?? null;
    this.i = textPr.Italic ?? null;
    this.u = textPr.Underline === true ? EUnderline.underlineSingle : EUnderline.underlineNone;
    this.s = textPr.Strikeout ?? null;
    this.va = textPr.VertAlign ?? null;
    // The fill wins over the plain colour where the text has both.
    if (textPr.Unifill) {
      const { R, G, B } = textPr.Unifill.getRGBAColor();
      this.c = createRgbColor(R, G, B);
    } else if (textPr.Color) this.c = createRgbColor(textPr.Color.r, textPr.Color.g, textPr.Color.b);
  }

  /**
   * A font with what either of the two says. Where both do, this one decides; of a table's style, the other one does for
   * most properties, and for the colour where `isTableColor` says so.
   */
  merge(other: Font, isTable = false, isTableColor = false): Font {
    const font = new Font();
    // Only italic, strikeout, underline and vertical alignment go by this order. With italic false
    // here and true in the other font, the result is false normally and true for a table, while
    // bold stays with this font in both cases.
    const strong = isTable ? other : this;
    const weak = isTable ? this : other;
    // Here and for the size `||` is used, so an empty name or a size of 0 gives way to the other
    // font. The `??` of the flags lets an explicit false stand.
    font.fn = this.fn || other.fn;
    font.scheme = this.scheme ?? other.scheme;
    font.fs = this.fs || other.fs;
    font.b = this.b ?? other.b;
    font.i = strong.i ?? weak.i;
    font.s = strong.s ?? weak.s;
    font.u = strong.u ?? weak.u;
    font.va = strong.va ?? weak.va;
    // For a table without `isTableColor`, the other font's colour isn't used even where this one
    // has none.
    if (!isTable) font.c = this.c ?? other.c;
    else font.c = isTableColor ? (other.c ?? this.c) : this.c;
    // The trailing null turns false into "not said", so the result is either true or null.
    font.skip = this.skip || other.skip || null;
    font.repeat = this.repeat || other.repeat || null;
    font.kept = this.kept ?? other.kept;
    return font;
  }

  /**
   * Name and scheme are left for the end because they depend on each other. Two fonts with the
   * minor scheme are equal even if one is named Calibri and the other Cambria, since the theme
   * decides; without a scheme the names must match.
   */
  override isEqual(other: Font): boolean {
    for (const name of names) {
      if (name === 'fn' || name === 'scheme') continue;
      if (!isSame(name, this, other)) return false;
    }
    if (this.getScheme() !== other.getScheme()) return false;
    return this.getScheme() !== EFontScheme.fontschemeNone || this.fn === other.fn;
  }

  /** Keeps what both fonts have; the rest comes from the defaults. */
  intersect(other: Font, defaults: Font): void {
    // With sizes 11 and 12 the size becomes that of the defaults, while bold that is true in both
    // stays true. A default that is missing leaves null.
    for (const name of names) if (!isSame(name, this, other)) assign(this, name, defaults[name]);
  }

  /** Keeps what differs; what both have comes from the defaults. */
  subtractEqual(other: Font, defaults: Font): void {
    for (const name of names) if (isSame(name, this, other)) assign(this, name, defaults[name]);
  }
}

/**
 * Colours are objects, so `===` would only tell whether both fonts hold the same one; the colour
 * manager compares them instead.
 */
const isSame = (name: keyof FontValues, first: Font, second: Font): boolean =>
  name === 'c' ? g_oColorManager.isEqual(first.c, second.c) : first[name] === second[name];

/**
 * Undefined is stored as null, the one value that the fields use for "not said".
 */
function assign<Name extends keyof FontValues>(font: Font, name: Name, value: FontValues[Name] | undefined): void {
  (font as FontValues)[name] = value ?? (null as FontValues[Name]);
}
