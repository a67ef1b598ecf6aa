import { Base64 } from '../../base/codecs/Base64.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { CFontSelect } from './CFontSelect.ts';
import type { CFontSelectFormat } from './CFontSelectFormat.ts';
import { dictionaryData } from './dictionaryData.ts';
import { GetUTF16_fromUTF8 } from './utf8.ts';

/** A known name, and the places of its faces among the dictionary's; −1 where it has none of a style. */
export class FD_FontInfo {
  Name = '';
  IndexR = -1;
  IndexI = -1;
  IndexB = -1;
  IndexBI = -1;
}

/** Latin, Greek, Cyrillic, Arabic, Hebrew, Thai, Devanagari; Hangul, kana and ideographs: what text is written in. */
const mainUnicodeRanges = [0x0100_aa8f, 0x0917_0000, 0, 0];

/** What a Western name that nobody knows is expected to serve: Latin, Greek, Cyrillic, Turkish and Baltic text. */
const westernCodePages = 0x9f;

const eastAsianCodePages = 0x3e_0000;
const charsetOfBit: Readonly<Record<number, number>> = {
  5: 177,
  6: 178,
  16: 222,
  17: 128,
  18: 134,
  19: 129,
  20: 136,
  21: 130,
  31: 2,
};

/** The charset that a font is made for, when its code pages name one beside Latin. */
function mainCharset(codePages: number): number | undefined {
  const own = codePages & eastAsianCodePages || codePages & ~1;
  return own !== 0 && (own & (own - 1)) === 0 ? charsetOfBit[31 - Math.clz32(own)] : undefined;
}

const fold = (name: string): string => name.replace(/[\s\-,]/g, '').toLowerCase();

// What names tell of fonts that nobody knows.
const fixedName = /mono(?!type)|courier|(?<!uni)code|consol|typewriter|console|terminal/i;
const serifName = /(?<!sans[\s-]*)serif|roman|times|garamond|antiqua|schoolbook|bodoni|baskerville|palat|\bbook\b/i;
const charsetOfScript: readonly (readonly [RegExp, number])[] = [
  [/[\uac00-\ud7af]/, 129],
  [/[\u3040-\u30ff\uff66-\uff9f]/, 128],
  [/[\u3400-\u9fff]/, 134],
];
const panoseOfKind = {
  fixed: [2, 7, 3, 9, 2, 2, 5, 2, 4, 4],
  serif: [2, 2, 6, 3, 5, 4, 5, 2, 3, 4],
  sans: [2, 11, 6, 4, 2, 2, 2, 2, 2, 4],
};

/** Knows the fonts that documents ask for, which of them are alike, and finds the best of the faces at hand. */
export class FD_FontDictionary {
  FD_Ascii_Names: FD_FontInfo[] = [];
  FD_Ascii_Names_Offsets: Int32Array = new Int32Array(256).fill(-1);
  FD_Unicode_Names: FD_FontInfo[] = [];
  FD_Ascii_Files: CFontSelect[] = [];
  MainUnicodeRanges: readonly number[] = mainUnicodeRanges;

  get FONTS_DICT_ASCII_NAMES_COUNT(): number {
    return this.FD_Ascii_Names.length;
  }

  get FONTS_DICT_UNICODE_NAMES_COUNT(): number {
    return this.FD_Unicode_Names.length;
  }

  get FONTS_DICT_ASCII_FONTS_COUNT(): number {
    return this.FD_Ascii_Files.length;
  }

  Init(): void {
    const stream = new FileStream(Base64.decode(dictionaryData));
    const readList = <T>(read: () => T): T[] => Array.from({ length: stream.GetLong() }, read);
    const readInfo = (name: string): FD_FontInfo =>
      Object.assign(new FD_FontInfo(), {
        Name: name,
        IndexR: stream.GetLong(),
        IndexI: stream.GetLong(),
        IndexB: stream.GetLong(),
        IndexBI: stream.GetLong(),
      });
    this.FD_Ascii_Names = readList(() => readInfo(String.fromCharCode(...stream.GetBuffer(stream.GetLong()))));
    this.FD_Ascii_Names_Offsets = Int32Array.from({ length: 256 }, () => stream.GetLong());
    this.FD_Unicode_Names = readList(() => readInfo(stream.GetString2()));
    this.FD_Ascii_Files = readList(() => {
      const face = new CFontSelect();
      face.fromStream(stream, false);
      return face;
    });
  }

  GetUTF16_fromUTF8(bytes: ArrayLike<number>, start: number, count: number): string {
    return GetUTF16_fromUTF8(bytes, start, count);
  }

  private find(name: string): FD_FontInfo | undefined {
    const wanted = fold(name);
    const first = wanted.charCodeAt(0);
    if (!(first < 128)) return this.FD_Unicode_Names.find((info) => fold(info.Name) === wanted);
    const offset = this.FD_Ascii_Names_Offsets[first]!;
    for (let i = offset; i >= 0 && i < this.FD_Ascii_Names.length; i++) {
      const known = fold(this.FD_Ascii_Names[i]!.Name);
      if (known === wanted) return this.FD_Ascii_Names[i];
      if (known.charCodeAt(0) !== first) break;
    }
    return undefined;
  }

  /** What is known of a font by its name: of its plain face, unless another style is wanted (1 bold, 2 italic). */
  GetKnownFace(name: string, style = 0): CFontSelect | undefined {
    const info = this.find(name);
    return this.FD_Ascii_Files[(info && [info.IndexR, info.IndexB, info.IndexI, info.IndexBI][style]) ?? -1];
  }

  /** Whether two names stand for the same design. */
  CheckLikeFonts(one: string, other: string): boolean {
    const design = this.GetKnownFace(one)?.m_wsFontName;
    return design !== undefined && design === this.GetKnownFace(other)?.m_wsFontName;
  }

  /** Adds to a request what the dictionary knows of the font, or else what its name tells. */
  CorrectParamsFromDictionary(request: CFontSelectFormat): void {
    const name = request.wsName;
    if (!name) return;
    const known = this.GetKnownFace(name) ?? (request.wsAltName ? this.GetKnownFace(request.wsAltName) : undefined);
    if (!known) {
      const kind = fixedName.test(name) ? 'fixed' : serifName.test(name) ? 'serif' : 'sans';
      const charset = charsetOfScript.find(([letters]) => letters.test(name))?.[1];
      request.bFixedWidth ??= kind === 'fixed';
      request.pPanose ??= panoseOfKind[kind];
      request.unCharset ??= charset;
      if (charset === undefined) request.ulCodeRange1 ??= westernCodePages;
      return;
    }
    request.pPanose ??= known.m_aPanose;
    request.unCharset ??= mainCharset(known.m_ulCodePageRange1);
    request.ulCodeRange1 ??= known.m_ulCodePageRange1;
    request.usWeight ??= known.m_usWeigth;
    request.usWidth ??= known.m_usWidth;
    request.bFixedWidth ??= known.m_bIsFixed;
    request.shAvgCharWidth ??= known.m_shAvgCharWidth;
  }

  /**
   * The place of the best candidate for a request. With a default position the answer is the candidate itself, and of
   * equally good ones the default is taken. `isName0` prefers those that carry the name exactly.
   */
  GetFontIndex(
    request: CFontSelectFormat,
    candidates: readonly CFontSelect[],
    defaultIndex?: undefined,
    isName0?: boolean,
  ): number;
  GetFontIndex(
    request: CFontSelectFormat,
    candidates: readonly CFontSelect[],
    defaultIndex: number,
    isName0?: boolean,
  ): CFontSelect | null;
  GetFontIndex(
    request: CFontSelectFormat,
    candidates: readonly CFontSelect[],
    defaultIndex?: number,
    isName0 = false,
  ): number | CFontSelect | null {
    this.CorrectParamsFromDictionary(request);
    let best = 0;
    let bestPenalty = Number.POSITIVE_INFINITY;
    let defaultPenalty = 0x7fff_ffff;
    let isNameFound = false;
    for (let index = 0; index < candidates.length; index++) {
      const { Penalty, NamePenalty } = candidates[index]!.GetPenalty(request, this.MainUnicodeRanges);
      if (index === defaultIndex) defaultPenalty = Penalty;
      const isFirstNamed = isName0 && !isNameFound && NamePenalty === 0;
      if (isFirstNamed) isNameFound = true;
      else if ((isNameFound && NamePenalty !== 0) || Penalty >= bestPenalty) continue;
      best = index;
      bestPenalty = Penalty;
      if (Penalty === 0) break;
    }
    if (defaultIndex === undefined) return best;
    return candidates[defaultPenalty === bestPenalty ? defaultIndex : best] ?? null;
  }
}
