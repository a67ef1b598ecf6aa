import { fontslot_CS, fontslot_EastAsia, fontslot_HAnsi } from '../../base/codes/fontSlots.ts';
import { g_font_loader } from '../../base/globals.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { KweWord } from '../../base/namespaces.ts';
import type { CFontInfo } from '../loading/CFontInfo.ts';
import { CFontSelect } from './CFontSelect.ts';
import { type CharacterRanges, decodeCoverage, hasCharacter } from './coverage.ts';
import { type LanguageEntry, LanguagesFontSelectTypes, languages } from './languages.ts';
import { rangeBits, rangeWords } from './unicodeRanges.ts';

interface FontName {
  Name: string;
  Index: number;
}
/** The font slots of a text, as far as a choice of font fills them. */
export interface FontSlots {
  Ascii?: FontName | undefined;
  EastAsia?: FontName | undefined;
  HAnsi?: FontName | undefined;
  CS?: FontName | undefined;
}
interface TextRecords {
  CRFonts: new () => FontSlots;
}

const arabicRanges = [
  [0, 13],
  [1, 31],
  [2, 3],
] as const;
const privateUse = { word: 1, bit: 28 };
/** How PANOSE classifies fonts that no text is set in. */
const ofSymbols = 5;
const symbolCodePage = 0x8000_0000;

/** All fonts at hand with what they serve, and the choice of one for a text. */
export class CFontSelectList {
  List: CFontSelect[] = [];
  /** Font-file id to position in `List`. */
  ListMap: Record<string, number> = Object.create(null);
  Languages: readonly LanguageEntry[] = languages;
  m_pRangesNums: Uint8Array = rangeWords;
  m_pRanges: Uint8Array = rangeBits;
  /** The characters of the families for which they are known exactly. */
  private coverage = new Map<string, CharacterRanges>();

  /** `GetFontInfoName` finds the family that serves a name. */
  constructor(private readonly GetFontInfoName: (name: string) => string) {}

  /** Reads the font-selection list. */
  Init(data: Uint8Array): void {
    const stream = new FT_Stream2(data);
    this.List = [];
    this.ListMap = Object.create(null);
    for (let left = stream.GetLong(); left > 0 && stream.GetCurPos() < data.length; left--) {
      const face = new CFontSelect();
      face.fromStream(stream, true);
      const position = this.List.push(face) - 1;
      this.ListMap[face.m_wsFontPath] ??= position;
    }
    this.coverage = decodeCoverage(data.subarray(stream.GetCurPos()));
  }

  /** Whether a face has a character: exactly for the fonts of the pack, by what it claims for others. */
  HasCharacter(face: CFontSelect, codePoint: number): boolean {
    const ranges = this.coverage.get(face.m_wsFontName);
    if (ranges) return hasCharacter(ranges, codePoint);
    const unit = codePoint > 0xffff ? 0xd800 : codePoint;
    const word = this.m_pRangesNums[unit]!;
    return word !== 255 && ((face.words()[word]! >>> this.m_pRanges[unit]!) & 1) === 1;
  }

  /** Whether a family is in the pack for what others lack: it comes by itself where text has that. */
  IsOnlyBeside(family: string): boolean {
    const face = this.coverage.has(family) && this.List.find(({ m_wsFontName }) => m_wsFontName === family);
    return face ? face.m_aPanose[0] === ofSymbols && !face.m_names?.length : false;
  }

  /** The characters of a face, with the same exactness. */
  GetCharacters(face: CFontSelect): CharacterRanges {
    const known = this.coverage.get(face.m_wsFontName);
    if (known) return known;
    const ranges: number[] = [];
    for (let unit = 0x20; unit <= 0xffff; unit++) {
      if ((unit >= 0xd800 && unit < 0xe000) || !this.HasCharacter(face, unit)) continue;
      if (ranges.at(-1) === unit - 1) ranges[ranges.length - 1] = unit;
      else ranges.push(unit, unit);
    }
    return Uint32Array.from(ranges);
  }

  isEnglishChar(code: number): boolean {
    return (code >= 0x41 && code <= 0x5a) || (code >= 0x61 && code <= 0x7a);
  }

  isMultiLanguageSymbol(code: number): boolean {
    if (code < 0x80) return code >= 0x20 && code !== 0x7f && !this.isEnglishChar(code);
    return (code >= 0x2000 && code <= 0x206f) || (code >= 0x20a0 && code <= 0x20cf);
  }

  /** The language that a text is in, as far as its letters tell. */
  checkText(text: string): number {
    let found: number = LanguagesFontSelectTypes.Unknown;
    for (const language of this.Languages) {
      let score = 0;
      let isSupported = true;
      let hasLetters = false;
      for (let i = 0; i < text.length && isSupported; i++) {
        const unit = text.charCodeAt(i);
        if (this.isMultiLanguageSymbol(unit)) continue;
        hasLetters = true;
        if (language.checkChar(unit)) score++;
        else if (this.isEnglishChar(unit)) score--;
        else isSupported = false;
      }
      if (!hasLetters) return LanguagesFontSelectTypes.Unknown;
      if (isSupported && score > 0) found = language.Type;
    }
    return found;
  }

  getSetupRFonts({ fontSlot, name }: { fontSlot: number; name: string }): FontSlots {
    const fonts = new (KweWord as TextRecords).CRFonts();
    const font = { Name: name, Index: -1 };
    if (fontSlot === fontslot_EastAsia) fonts.EastAsia = font;
    else if (fontSlot === fontslot_CS) fonts.CS = font;
    else if (fontSlot === fontslot_HAnsi) fonts.HAnsi = font;
    else fonts.Ascii = font;
    return fonts;
  }

  /** The family to set a language's text in: one that is loaded, if possible, and its usual one, if possible. */
  selectNeedFont(language: LanguageEntry, style: number): string {
    const { CodePage1Mask: mask1, CodePage2Mask: mask2, FullSupportPages: isFull, DefaultFont } = language;
    const serves = (mask: number, pages: number): boolean =>
      mask === 0 || (isFull ? (mask & ~pages) === 0 : (mask & pages) !== 0);
    let best: CFontInfo | undefined;
    let bestScore = 0x100_0000;
    for (const info of g_font_loader?.fontInfos ?? []) {
      const { file, id } = info.GetFontID(g_font_loader!, style);
      const face = this.List[this.ListMap[id] ?? -1];
      if (!face || !serves(mask1, face.m_ulCodePageRange1) || !serves(mask2, face.m_ulCodePageRange2)) continue;
      const score = (file.Status === 0 ? 0 : 0x1_0000) + (info.Name === DefaultFont ? 0 : 0x100);
      if (score >= bestScore) continue;
      best = info;
      bestScore = score;
    }
    return best?.Name ?? this.GetFontInfoName(DefaultFont);
  }

  /** The files of the fonts that claim all blocks of a text. */
  checkText2(text: string): string[] {
    const masks = [0, 0, 0, 0, 0, 0];
    const add = (word: number, bit: number): void => {
      masks[word] = (masks[word]! | (1 << bit)) >>> 0;
    };
    for (let i = 0; i < text.length; i++) {
      const unit = text.charCodeAt(i);
      const word = this.m_pRangesNums[unit]!;
      const bit = this.m_pRanges[unit]!;
      if (word === 255) continue;
      if (i === 0 && word === privateUse.word && bit === privateUse.bit) masks[4] = symbolCodePage;
      else if (arabicRanges.some(([itsWord, itsBit]) => word === itsWord && bit === itsBit))
        for (const [itsWord, itsBit] of arabicRanges) add(itsWord, itsBit);
      else add(word, bit);
    }
    return this.List.filter((face) => face.words().every((word, index) => (masks[index]! & ~word) === 0)).map(
      (face) => face.m_wsFontPath,
    );
  }
}
