import { FLAG, getPairedBracket, getType } from '#pravik/common/text/KweBidi.ts';
import { type FontFace, readTables } from '../fonts/FontFace.ts';
import { type GlyphPart, withJoinedGlyphs } from '../fonts/joinedGlyphs.ts';
import type { Subsetter } from '../fonts/Subsetter.ts';
import { ByteSink } from './ByteSink.ts';
import { cidsOfGlyphs } from './cffCharset.ts';
import { type PdfFile, pdfName, type Reference } from './PdfFile.ts';

/** Characters that look like nothing or like another one: a second meaning of a glyph that copied text can do without. */
const sameText = (first: string, second: string): boolean =>
  first === second || (first.trim() === '' && second.trim() === '');

const hex4 = (value: number): string => value.toString(16).toUpperCase().padStart(4, '0');

function hexOf(text: string): string {
  let hex = '';
  for (let i = 0; i < text.length; i++) hex += hex4(text.charCodeAt(i));
  return hex;
}

/**
 * A glyph's text as readers want it. They put what runs from right to left in order letter by letter, so that a letter's
 * marks stand before it. And the character at the place of the soft hyphen in Vietnamese legacy fonts has a stand-in
 * inside the system only.
 */
function outside(text: string): string {
  const letters = Array.from(text.replaceAll('\uf0ad', '\u00ad'));
  const isTurned = letters.length > 1 && (getType(letters[0]!.codePointAt(0)!) & FLAG.RTL) !== 0;
  return (isTurned ? letters.reverse() : letters).join('');
}

/** Steps, in thousandths of the font size, between the places of glyphs that are joined: text that looks the same is the same. */
const placeStep = 4;
/** The same between the widths of room behind glyphs: what is left of it stands in the page. */
const roomStep = 20;

/** Several glyphs that stand for one text together, with places in thousandths of the font size. */
interface Joint {
  readonly parts: readonly GlyphPart[];
  /** The widest part: the others are marks of it, or stand beside it. */
  readonly widest: number;
}

const bytesOf = (table: DataView | undefined): Uint8Array =>
  table ? new Uint8Array(table.buffer, table.byteOffset, table.byteLength) : new Uint8Array();

/**
 * A font as a PDF embeds it: the glyphs that were drawn, each with its width and the text that it stands for.
 *
 * Text is drawn by codes of two bytes. In a TrueType font they are given out in the order of use, a glyph that stands
 * for two texts getting two of them, so that both can be found and copied. A PostScript font fixes the codes itself.
 */
export class PdfFont {
  /** The name in resource dictionaries. */
  readonly name: string;
  readonly reference: Reference;
  private readonly glyphs: number[] = [0];
  private readonly texts: string[] = [''];
  private readonly advances: number[];
  /** Code by glyph; 0 for a glyph that was not drawn yet. */
  private readonly codes: Uint16Array;
  /** The first character that each code stands for, where it is one alone: most glyphs are met again with it. */
  private readonly characters: number[] = [-1];
  private readonly secondCodes = new Map<string, number>();
  /** Codes that stand for several glyphs at once. */
  private readonly joints = new Map<number, Joint>();
  private readonly jointCodes = new Map<string, number>();
  private readonly cids: ((glyph: number) => number) | undefined;

  constructor(
    private readonly file: PdfFile,
    readonly face: FontFace,
    number: number,
  ) {
    this.name = `F${number}`;
    this.reference = file.reserve();
    this.codes = new Uint16Array(face.glyphCount);
    this.advances = [face.widthOf(0)];
    if (face.isCff) this.cids = cidsOfGlyphs(face);
  }

  /** The code of a glyph that stands for one character. */
  codeOf(glyph: number, character: number): number {
    const code = this.codes[glyph]!;
    if (code !== 0 && this.characters[code] === character) return code;
    return this.codeOfText(glyph, String.fromCodePoint(character), character);
  }

  /** What a glyph is: among words from the right, an opening bracket is drawn as a closing one, and readers turn it back. */
  private seenText(glyph: number, text: string): string {
    const code = text.codePointAt(0) ?? 0;
    const other = text.length === 1 ? getPairedBracket(code) : code;
    const isTurned = other !== code && this.face.glyphOf(code) !== glyph && this.face.glyphOf(other) === glyph;
    return isTurned ? String.fromCodePoint(other) : text;
  }

  /** The code of a glyph that stands for a text; an empty one is shown by the glyphs around it. */
  codeOfText(glyph: number, meant: string, character = -1): number {
    const text = this.seenText(glyph, meant);
    const code = this.codes[glyph]!;
    if (code === 0) {
      this.codes[glyph] = this.add(glyph, text, character);
      return this.codes[glyph]!;
    }
    if (this.cids || sameText(this.texts[code]!, text)) return code;
    const key = `${glyph}\0${text}`;
    const second = this.secondCodes.get(key) ?? this.add(glyph, text, character);
    this.secondCodes.set(key, second);
    return second;
  }

  private add(glyph: number, text: string, character: number): number {
    if (this.glyphs.length > 0xffff) return this.codes[glyph]!;
    this.glyphs.push(glyph);
    this.texts.push(text);
    this.characters.push(character);
    this.advances.push(this.face.widthOf(glyph));
    return this.glyphs.length - 1;
  }

  /**
   * The code of a glyph, or of several at once, together with one more, which lies (x, y) thousandths of the font size away
   * from the first. It stands for the first one's text, and is 0 where the font cannot join them.
   */
  join(first: number, second: number, x: number, y: number): number {
    if (this.cids || this.glyphs.length > 0xffff) return 0;
    const [atX, atY] = [x, y].map((value) => placeStep * Math.round(value / placeStep)) as [number, number];
    const key = `${first} ${second} ${atX} ${atY}`;
    const known = this.jointCodes.get(key);
    if (known !== undefined) return known;
    const joint = this.joints.get(first) ?? { parts: [{ glyph: this.glyphs[first]!, x: 0, y: 0 }], widest: 0 };
    const start = joint.parts[0]!;
    const parts = [...joint.parts, { glyph: this.glyphs[second]!, x: start.x + atX, y: start.y + atY }];
    const widthOf = (part: GlyphPart): number => this.face.widthOf(part.glyph);
    const widest = widthOf(parts.at(-1)!) > widthOf(parts[joint.widest]!) ? parts.length - 1 : joint.widest;
    const base = parts[widest]!;
    let left = base.x;
    let right = base.x + widthOf(base);
    for (const part of parts) {
      const middle = part.x + widthOf(part) / 2;
      if (middle < base.x) left = Math.min(left, part.x);
      if (middle > base.x + widthOf(base)) right = Math.max(right, part.x + widthOf(part));
    }
    const code = this.add(0, this.texts[first]!, -1);
    this.advances[code] = right - left;
    this.joints.set(code, { parts: parts.map((part) => ({ ...part, x: part.x - left, y: part.y - base.y })), widest });
    this.jointCodes.set(key, code);
    return code;
  }

  /** The code of a glyph that has more room behind it, in thousandths of the font size: readers take gaps for the ends of words. */
  spaced(code: number, room: number): number {
    const width = roomStep * Math.floor(room / roomStep);
    const key = `${code} ${width}`;
    const known = this.jointCodes.get(key);
    if (known !== undefined) return known;
    if (this.cids || this.glyphs.length > 0xffff) return code;
    const spaced = this.add(0, this.texts[code]!, -1);
    this.advances[spaced] = this.widthOf(code) + width;
    this.joints.set(spaced, { parts: [{ glyph: this.glyphs[code]!, x: 0, y: 0 }], widest: 0 });
    this.jointCodes.set(key, spaced);
    return spaced;
  }

  /** Where the first of several glyphs lies that are drawn at once. */
  firstOf(code: number): GlyphPart | undefined {
    return this.joints.get(code)?.parts[0];
  }

  /** The width of a code's glyph in thousandths of the font size. */
  widthOf(code: number): number {
    return this.advances[code]!;
  }

  /** What stands in the page for a code. */
  written(code: number): number {
    return this.cids ? this.cids(this.glyphs[code]!) : code;
  }

  /** The widths by code, in thousandths of the font size. */
  private widths(): string {
    const widths = this.advances.map((width) => Number(width.toFixed(2)));
    if (!this.cids) return `[0[${widths.join(' ')}]]`;
    return `[${widths.map((width, code) => `${this.written(code)}[${width}]`).join('')}]`;
  }

  private unicodeMap(): Uint8Array {
    const map = new ByteSink(4096).text(
      '/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n/CIDSystemInfo<</Registry(Adobe)/Ordering(UCS)' +
        '/Supplement 0>>def\n/CMapName/Adobe-Identity-UCS def\n/CMapType 2 def\n1 begincodespacerange\n<0000><FFFF>\n' +
        'endcodespacerange\n',
    );
    const lines = this.texts.flatMap((text, code) =>
      text ? [`<${hex4(this.written(code))}><${hexOf(outside(text))}>\n`] : [],
    );
    // A block holds a hundred lines at most.
    for (let i = 0; i < lines.length; i += 100) {
      const block = lines.slice(i, i + 100);
      map.text(`${block.length} beginbfchar\n${block.join('')}endbfchar\n`);
    }
    return map.text('endcmap\nCMapName currentdict/CMap defineresource pop\nend\nend\n').view();
  }

  private glyphMap(): Uint8Array {
    const map = new Uint8Array(this.glyphs.length * 2);
    this.glyphs.forEach((glyph, code) => {
      map[2 * code] = glyph >> 8;
      map[2 * code + 1] = glyph;
    });
    return map;
  }

  private descriptor(name: string, font: Reference): Reference {
    const { face } = this;
    const scale = (value: number): number => Math.round((value * 1000) / face.unitsPerEm);
    const head = face.table('head')!;
    const box = [36, 38, 40, 42].map((at) => scale(head.getInt16(at))).join(' ');
    // Symbolic, since the codes follow no standard encoding.
    const flags = 4 | (face.isFixedWidth ? 1 : 0) | (face.isItalic ? 64 : 0) | (face.isBold ? 0x40000 : 0);
    return this.file.object(
      `<</Type/FontDescriptor/FontName${name}/Flags ${flags}/FontBBox[${box}]/ItalicAngle ${face.isItalic ? -12 : 0}` +
        `/Ascent ${scale(face.ascent)}/Descent ${scale(face.descent)}/CapHeight ${scale(face.ascent * 0.8)}` +
        `/StemV ${face.isBold ? 140 : 80}/FontFile${this.cids ? 3 : 2} ${font}>>`,
    );
  }

  /** Six letters that tell this part of the font from other parts of it. */
  private subsetTag(): string {
    let rest =
      Number(this.name.slice(1)) * 0x10001 + this.glyphs.reduce((sum, glyph) => (sum * 31 + glyph) % 0x7fffff, 7);
    let tag = '';
    for (let i = 0; i < 6; i++, rest = Math.floor(rest / 26)) tag += String.fromCharCode(65 + (rest % 26));
    return tag;
  }

  /** The font with the glyphs that are several at once. */
  private joinGlyphs(cut: Uint8Array | undefined): Uint8Array | undefined {
    if (this.joints.size === 0) return undefined;
    const tables = cut ? readTables(cut) : this.face.tables;
    const count = tables.get('maxp')!.getUint16(4);
    const scale = (value: number): number => Math.round((value * this.face.unitsPerEm) / 1000);
    const joined = Array.from(this.joints, ([code, { parts }]) => ({
      parts: parts.map(({ glyph, x, y }) => ({ glyph, x: scale(x), y: scale(y) })),
      width: scale(this.advances[code]!),
    }));
    const bytes = withJoinedGlyphs(tables, joined);
    // Without them, the widest of each remains.
    [...this.joints].forEach(([code, { parts, widest }], index) => {
      this.glyphs[code] = bytes ? count + index : parts[widest]!.glyph;
    });
    return bytes;
  }

  /** Writes the font. It answers false for one that could not be cut and is embedded whole. */
  finish(subsetter: Subsetter): boolean {
    const { face, file } = this;
    const cut = subsetter.subset(face.bytes, face.index, this.glyphs);
    const bytes = this.joinGlyphs(cut) ?? cut ?? face.bytes;
    const baseName = face.postScriptName || [...face.families][0] || 'Font';
    const name = pdfName(cut ? `${this.subsetTag()}+${baseName}` : baseName);
    const font = this.cids
      ? file.stream('/Subtype/CIDFontType0C', bytesOf(cut ? readTables(cut).get('CFF ') : face.table('CFF ')))
      : file.stream(`/Length1 ${bytes.length}`, bytes);
    const descendant = file.object(
      `<</Type/Font/Subtype/${this.cids ? 'CIDFontType0' : 'CIDFontType2'}/BaseFont${name}` +
        '/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>' +
        `/FontDescriptor ${this.descriptor(name, font)}/W${this.widths()}` +
        `${this.cids ? '' : `/CIDToGIDMap ${file.stream('', this.glyphMap())}`}>>`,
    );
    file.object(
      `<</Type/Font/Subtype/Type0/BaseFont${name}/Encoding/Identity-H/DescendantFonts[${descendant}]` +
        `/ToUnicode ${file.stream('', this.unicodeMap())}>>`,
      this.reference,
    );
    return cut !== undefined;
  }
}
