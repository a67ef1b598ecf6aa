/*
 * Describes one font face as the font-selection list records it, and scores how far it is from a
 * requested format. `fromStream` fills the fields in the fixed order of the record, and
 * `GetPenalty` adds up independent terms for name, shape, family, charset, weight, width, code
 * ranges and line metrics. Properties that a request leaves out cost nothing, so the smaller sum
 * belongs to the closer face. Scoring changes no field, so one face can be held against many
 * requests. Only the comparison of names looks outside, to the font dictionary of the running
 * application.
 */
import { g_fontApplication } from '../../base/globals.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { CFontSelectFormat } from './CFontSelectFormat.ts';
import { GetUTF16_fromUTF8 } from './utf8.ts';

/** Greater than any charset number. */
export const FD_UNKNOWN_CHARSET = 0x100;
/**
 * A request with this number names no charset of its own; `GetCodePageByCharset` swaps it for the
 * default one.
 */
const defaultCharset = 1;
const ansiCharset = 0;

/** The bit of a charset in the first word of code pages. */
const charsetBits: Readonly<Record<number, number>> = {
  0: 0,
  238: 1,
  204: 2,
  161: 3,
  162: 4,
  177: 5,
  178: 6,
  186: 7,
  163: 8,
  222: 16,
  128: 17,
  134: 18,
  129: 19,
  136: 20,
  130: 21,
  77: 29,
  255: 30,
  2: 31,
};

/** The charset to which a text belongs that names none. */
export const GetDefaultCharset = (): number => ansiCharset;

/** What a wrong property costs beside the terms that have functions of their own. */
const cost = {
  notFixed: 15_000,
  notVariable: 350,
  weightUnit: 0.3,
  widthClass: 50,
  italic: 4,
  averageWidthUnit: 8,
  heightUnit: 0.1,
  mainRange: 300,
  range: 30,
  codePage: 300,
  format: 1,
} as const;

/**
 * Makes spellings comparable: "Times New-Roman" and "times new roman" both become "timesnewroman".
 */
const withoutSeparators = (name: string): string => name.replace(/[\s\-,]/g, '').toLowerCase();

/**
 * Each pass clears the lowest set bit, so the loop runs once per set bit: 1011, 1010, 1000, 0
 * gives 3. Words with the top bit set, which bit operations turn negative, are counted correctly
 * too.
 */
function bitCount(word: number): number {
  let count = 0;
  for (let rest = word >>> 0; rest !== 0; rest &= rest - 1) count++;
  return count;
}

export interface FontPenalty {
  /**
   * The rounded total, with the name's share in it.
   */
  Penalty: number;
  NamePenalty: number;
}

/** One font face that can be chosen. */
export class CFontSelect {
  m_wsFontName = '';
  m_wsFontPath = '';
  m_lIndex = 0;
  m_bBold = false;
  m_bItalic = false;
  m_bIsFixed = false;
  /**
   * Signed bytes: a value above 127 in the list is held as a negative number.
   */
  m_aPanose: Int8Array = new Int8Array(10);
  m_ulUnicodeRange1 = 0;
  m_ulUnicodeRange2 = 0;
  m_ulUnicodeRange3 = 0;
  m_ulUnicodeRange4 = 0;
  m_ulCodePageRange1 = 0;
  m_ulCodePageRange2 = 0;
  /**
   * 0 stands for unknown and is scored as 400. In the same way an unknown width is scored as 5.
   */
  m_usWeigth = 0;
  m_usWidth = 0;
  /**
   * Only the high byte, the class without its subclass, takes part in scoring.
   */
  m_sFamilyClass = 0;
  m_eFontFormat = 0;
  m_shAvgCharWidth = 0;
  m_shAscent = 0;
  m_shDescent = 0;
  m_shLineGap = 0;
  m_shXHeight = 0;
  m_shCapHeight = 0;
  m_usType = 0;
  /**
   * Null when the list was read without further names.
   */
  m_names: string[] | null = null;

  /** Reads a record of the font-selection list, and its further names where they are wanted. */
  fromStream(stream: FT_Stream2, withNames: boolean): void {
    // The position is taken before the length is read, so the length counts from the start of its
    // own field.
    const end = stream.GetCurPos() + stream.GetLong();
    const text = (): string => GetUTF16_fromUTF8(stream.GetBuffer(Math.max(stream.GetLong(), 0)));
    // Turns an unsigned 16-bit value into a signed one: 0xFF38 becomes -200. Descents need this,
    // as they may be negative.
    const short = (): number => (stream.GetUShortLE() << 16) >> 16;
    this.m_wsFontName = text();
    const names: string[] = [];
    // Stops at the end of the record even if the count promises more. The names are read whether
    // they are wanted or not, because the other fields come after them.
    for (let left = stream.GetLong(); left > 0 && stream.GetCurPos() < end; left--) names.push(text());
    this.m_names = withNames ? names : null;
    this.m_wsFontPath = text();
    this.m_lIndex = stream.GetLong();
    this.m_bItalic = stream.GetLong() !== 0;
    this.m_bBold = stream.GetLong() !== 0;
    this.m_bIsFixed = stream.GetLong() !== 0;
    stream.Skip2(4);
    this.m_aPanose.set(stream.GetBuffer(10));
    this.m_ulUnicodeRange1 = stream.GetULong();
    this.m_ulUnicodeRange2 = stream.GetULong();
    this.m_ulUnicodeRange3 = stream.GetULong();
    this.m_ulUnicodeRange4 = stream.GetULong();
    this.m_ulCodePageRange1 = stream.GetULong();
    this.m_ulCodePageRange2 = stream.GetULong();
    this.m_usWeigth = stream.GetUShortLE();
    this.m_usWidth = stream.GetUShortLE();
    this.m_sFamilyClass = short();
    this.m_eFontFormat = short();
    this.m_shAvgCharWidth = short();
    this.m_shAscent = short();
    this.m_shDescent = short();
    this.m_shLineGap = short();
    this.m_shXHeight = short();
    this.m_shCapHeight = short();
    this.m_usType = stream.GetUShortLE();
    // Jumps over whatever the record holds beyond the known fields, so the next record is read
    // from its true start.
    stream.Seek2(end);
  }

  /** Unicode ranges, then code pages: six words of claims. */
  words(): number[] {
    // The order is relied on elsewhere: `rangesPenalty` takes indexes above 3 for code pages, and
    // `GetCodePageByCharset` points at index 4.
    return [
      this.m_ulUnicodeRange1,
      this.m_ulUnicodeRange2,
      this.m_ulUnicodeRange3,
      this.m_ulUnicodeRange4,
      this.m_ulCodePageRange1,
      this.m_ulCodePageRange2,
    ];
  }

  GetPanosePenalty(requested: ArrayLike<number>): number {
    let penalty = 0;
    for (let i = 0; i < 10; i++) {
      const wanted = requested[i]!;
      // A zero in the request means that any value will do. The first number weighs ten times as
      // much as the others: being off by 2 costs 2000 there and 200 elsewhere.
      if (wanted) penalty += Math.abs(this.m_aPanose[i]! - wanted) * (i === 0 ? 1000 : 100);
    }
    return penalty;
  }

  /**
   * Goes from the closest likeness to the loosest and returns at the first that holds, so the
   * order of the tests is part of the result.
   */
  GetFaceNamePenalty_private(requested: string, name: string): number {
    if (requested === '') return 0;
    // Has to come before the `includes` test below, since every string contains the empty one.
    if (name === '') return 10_000;
    if (requested === name) return 0;
    const wanted = withoutSeparators(requested);
    const own = withoutSeparators(name);
    if (wanted === own) return 100;
    const areLike = g_fontApplication?.g_fontDictionary?.CheckLikeFonts(name, requested) ?? false;
    // This test heeds case and separators. "Arial Narrow" contains "Arial" and costs 1000, or 700
    // if the dictionary also holds the two to be alike.
    if (requested.includes(name) || name.includes(requested)) return areLike ? 700 : 1000;
    if (areLike) return 999;
    // Reached when the beginning matches only without case and separators. "Arial-Narrow Bold"
    // against "arial narrow" leaves 15 - 11 = 4 letters over and costs 2040.
    return wanted.startsWith(own) ? 2000 + 10 * (wanted.length - own.length) : 10_000;
  }

  /** The penalty of the best of the face's names. */
  private namePenalty(requested: string): number {
    let penalty = this.GetFaceNamePenalty_private(requested, this.m_wsFontName);
    for (const name of this.m_names ?? [])
      penalty = Math.min(penalty, this.GetFaceNamePenalty_private(requested, name));
    return penalty;
  }

  GetFamilyUnlikelyPenalty(requested: string): number {
    if (requested === 'any' || requested === 'unknown') return 0;
    // Classes up to 8 count as plain and those above as fancy, while 0 says nothing and costs 50
    // for any definite request. A "swiss" request against class 10 costs 50, against class 8
    // nothing.
    const kind = this.m_sFamilyClass >> 8;
    if (kind === 0) return 50;
    const isPlain = requested === 'swiss' || requested === 'roman' || requested === 'modern';
    const isFancy = requested === 'decorative' || requested === 'script';
    return (isPlain && kind > 8) || (isFancy && kind <= 8) ? 50 : 0;
  }

  GetCodePageByCharset(charset: number): { ulBit: number; unLongIndex: number } {
    const known = charset === defaultCharset ? GetDefaultCharset() : charset;
    // An unlisted charset falls back to bit 0, which is also the bit of charset 0.
    return { ulBit: charsetBits[known] ?? 0, unLongIndex: 4 };
  }

  GetCharsetPenalty(charset: number): number {
    if (charset === FD_UNKNOWN_CHARSET) return 0;
    const { ulBit, unLongIndex } = this.GetCodePageByCharset(charset);
    // Charset 204, for example, looks at bit 2 of the first code page word. Lacking it costs more
    // than the worst name, so a face with the right charset and a foreign name still comes out
    // ahead on these two terms.
    return (this.words()[unLongIndex]! >>> ulBit) & 1 ? 0 : 65_000;
  }

  /** How far the face is from a request: 0 is a perfect match. */
  GetPenalty(request: CFontSelectFormat, MainUnicodeRanges: readonly number[]): FontPenalty {
    let NamePenalty = request.wsName === undefined ? 0 : this.namePenalty(request.wsName);
    // The alternative name can only lower the penalty, never raise it.
    if (request.wsAltName) NamePenalty = Math.min(NamePenalty, this.namePenalty(request.wsAltName));
    let penalty = NamePenalty;
    if (request.pPanose) penalty += this.GetPanosePenalty(request.pPanose);
    if (request.wsFamilyClass !== undefined) penalty += this.GetFamilyUnlikelyPenalty(request.wsFamilyClass);
    if (request.sFamilyClass && request.sFamilyClass >> 8 !== this.m_sFamilyClass >> 8) penalty += 50;
    if (request.unCharset !== undefined) penalty += this.GetCharsetPenalty(request.unCharset);
    // The two mistakes are far from equal: 15,000 if fixed width was wanted and is missing, 350 if
    // it was not wanted.
    if (request.bFixedWidth !== undefined && request.bFixedWidth !== this.m_bIsFixed)
      penalty += request.bFixedWidth ? cost.notFixed : cost.notVariable;
    // An explicit weight goes before the bold flag. Bold alone asks for 700, so a face of weight
    // 400 costs 300 * 0.3 = 90, and 1 more if it is not marked bold.
    const weight = request.usWeight ?? (request.bBold === undefined ? 0 : request.bBold ? 700 : 400);
    if (weight) penalty += Math.abs(weight - (this.m_usWeigth || 400)) * cost.weightUnit;
    if (request.bBold !== undefined && request.bBold !== this.m_bBold) penalty += 1;
    if (request.usWidth) penalty += Math.abs(request.usWidth - (this.m_usWidth || 5)) * cost.widthClass;
    if (request.bItalic !== undefined && request.bItalic !== this.m_bItalic) penalty += cost.italic;
    if (request.nFontFormat !== undefined && request.nFontFormat !== this.m_eFontFormat) penalty += cost.format;
    penalty += this.rangesPenalty(request, MainUnicodeRanges) + this.metricsPenalty(request);
    // Rounded only here, so that fractions of small terms still add up.
    return { Penalty: Math.round(penalty), NamePenalty };
  }

  private rangesPenalty(request: CFontSelectFormat, mainRanges: readonly number[]): number {
    const { ulRange1, ulRange2, ulRange3, ulRange4, ulCodeRange1, ulCodeRange2 } = request;
    const own = this.words();
    let penalty = 0;
    [ulRange1, ulRange2, ulRange3, ulRange4, ulCodeRange1, ulCodeRange2].forEach((wanted, index) => {
      if (!wanted) return;
      // The bits that were asked for and that the face does not claim. What it claims beyond the
      // request costs nothing.
      const missing = wanted & ~own[index]!;
      if (index > 3) {
        penalty += bitCount(missing) * cost.codePage;
      } else {
        const main = mainRanges[index] ?? 0;
        // With three ranges missing, one of them a main one, this adds 300 + 2 * 30 = 360. Without
        // an entry in `mainRanges`, all count as minor.
        penalty += bitCount(missing & main) * cost.mainRange + bitCount(missing & ~main) * cost.range;
      }
    });
    return penalty;
  }

  private metricsPenalty(request: CFontSelectFormat): number {
    let penalty = 0;
    const add = (wanted: number | undefined, own: number, unit: number): void => {
      // Zero on either side means unknown and is left out. An average width of 1100 against a
      // wanted 1000 costs 800, while the same difference in ascent costs 10.
      if (wanted && own) penalty += Math.abs(wanted - own) * unit;
    };
    add(request.shAvgCharWidth, this.m_shAvgCharWidth, cost.averageWidthUnit);
    add(request.shAscent, this.m_shAscent, cost.heightUnit);
    add(request.shDescent, this.m_shDescent, cost.heightUnit);
    add(request.shLineGap, this.m_shLineGap, cost.heightUnit);
    add(request.shXHeight, this.m_shXHeight, cost.heightUnit);
    add(request.shCapHeight, this.m_shCapHeight, cost.heightUnit);
    return penalty;
  }

  Serialize(): Record<string, unknown> {
    // Takes out the two fields that are not to be written; a field added to the class later is
    // written unless it is named here too.
    const { m_usType: _type, m_names: _names, ...fields } = this;
    // The typed array becomes a plain one, since JSON would write a typed array as an object with
    // numbered keys.
    return { ...fields, m_aPanose: [...this.m_aPanose] };
  }
}
