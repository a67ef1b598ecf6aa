import {
  type FontFeatures,
  fontFeatures,
  HB_DIRECTION,
  HB_SCRIPT,
  hb_get_script_by_unicode,
  hb_get_script_horizontal_direction,
  isBackward,
  shapeCodePoints,
} from '#fontengine/index.ts';
import { fontslot_None, fontslot_Unknown } from '../base/codes/fontSlots.ts';
import { LigaturesType } from '../base/codes/ligatures.ts';
import { g_fontApplication, g_oTextMeasurer } from '../base/globals.ts';
import type { CFontFile } from './CFontFile.ts';
import type { CTextFontInfo } from './CTextFontInfo.ts';
import { becomesEmoji, continuesSign, isEmoji, isJoined, skinColor } from './emoji.ts';
import {
  AddGlyphToGrapheme,
  type CodePointSource,
  FontNameMap,
  GetGrapheme,
  GetGraphemeWidth,
  InitGrapheme,
  MEASURE_FONTSIZE,
} from './graphemes.ts';
import { keepShapedWord, type ShapedWord, shapedWordsOf, type WordGrapheme } from './shapedWords.ts';
import { heightOf, type SignSize } from './types.ts';

/** A character to shape: its code point, or an element that knows it. */
export type ShapedItem = number | { GetCodePoint(): number };

const { HB_SCRIPT_INHERITED, HB_SCRIPT_COMMON } = HB_SCRIPT;

/**
 * Scripts whose letters stand side by side. Office programs set them without kerning and ligatures unless a text asks
 * for them; other scripts cannot be read without their features.
 */
const plainScripts = new Set<number>([
  HB_SCRIPT.HB_SCRIPT_LATIN,
  HB_SCRIPT.HB_SCRIPT_GREEK,
  HB_SCRIPT.HB_SCRIPT_CYRILLIC,
  HB_SCRIPT.HB_SCRIPT_ARMENIAN,
  HB_SCRIPT.HB_SCRIPT_GEORGIAN,
  HB_SCRIPT.HB_SCRIPT_HAN,
  HB_SCRIPT.HB_SCRIPT_HIRAGANA,
  HB_SCRIPT.HB_SCRIPT_KATAKANA,
  HB_SCRIPT.HB_SCRIPT_HANGUL,
  HB_SCRIPT_COMMON,
  HB_SCRIPT_INHERITED,
]);

/** What goes on for longer without a space is no word, and is shaped in pieces. */
const longestWord = 4000;

const featureSets = new Map<number, FontFeatures>();

function plainFeatures(ligatures: number, isKerned: boolean): FontFeatures {
  const key = ligatures * 2 + Number(isKerned);
  let features = featureSets.get(key);
  if (!features) {
    const isOn = (kind: number): number => (ligatures & kind ? 1 : 0);
    features = fontFeatures({
      kern: Number(isKerned),
      liga: isOn(LigaturesType.Standard),
      clig: isOn(LigaturesType.Contextual),
      calt: isOn(LigaturesType.Contextual),
      hlig: isOn(LigaturesType.Historical),
      dlig: isOn(LigaturesType.Discretional),
    });
    featureSets.set(key, features);
  }
  return features;
}

/** Vowel signs beside their letter count as well: nobody writes one alone. */
const mark = /\p{M}/u;

/** Whether a character is a mark on the letter before it, in any script. */
export const isMark = (codePoint: number): boolean => mark.test(String.fromCodePoint(codePoint));

/** Fonts of signs have them at these codes, by the keys that they are typed with. */
const isSignOfFont = (code: number): boolean => code > 0xf020 && code < 0xf07f;

/** How a glyph is drawn to have the size of a sign, at the height where its middle is: lengths in points. */
function fitSign(face: CFontFile, codePoint: number, { width, ink }: SignSize) {
  const { fMinX, fMaxX, fMinY, fMaxY } = face.GetChar(codePoint).oBBox;
  const size = fMaxX > fMinX ? (ink * MEASURE_FONTSIZE) / (fMaxX - fMinX) : 1;
  return {
    size,
    advance: width * MEASURE_FONTSIZE,
    left: (width * MEASURE_FONTSIZE - (fMinX + fMaxX) * size) / 2,
    up: ((fMinY + fMaxY) * (1 - size)) / 2,
  };
}

/** The code points behind the grapheme in hand. */
const covered: CodePointSource & { from: number; count: number; codePoints: readonly number[] } = {
  codePoints: [],
  from: 0,
  count: 0,
  getCount() {
    return this.count;
  },
  get(index = 0) {
    return this.codePoints[this.from + index]!;
  },
};

/**
 * Gathers characters into words and shapes each as a whole, in pieces of one font and one script. A subclass says which
 * font serves them and takes the graphemes.
 */
export abstract class CTextShaper {
  /** The items of the word, and their code points. */
  protected Buffer: ShapedItem[] = [];
  protected CodePoints: number[] = [];
  /** The font slot of the word. */
  FontSlot = fontslot_None;
  /** The item that the next grapheme begins at, or, in a piece that runs right to left, ends at. */
  BufferIndex = 0;
  /** Which ligatures the text asks for. */
  Ligatures: number = LigaturesType.None;
  /** Pairs of letters move together where the font says so. */
  IsKerned = false;
  private direction: number = HB_DIRECTION.HB_DIRECTION_LTR;

  /** Takes a grapheme of the word: its width per point of font size, and how many characters it covers. */
  abstract FlushGrapheme(grapheme: number, width: number, codePointsCount: number, isLigature: boolean): void;
  abstract GetFontSlot(codePoint: number): number;
  abstract GetFontInfo(slot: number): CTextFontInfo;

  /** The direction of a script, unless the text has one of its own. */
  GetDirection(script: number): number {
    return hb_get_script_horizontal_direction(script) || HB_DIRECTION.HB_DIRECTION_LTR;
  }

  IsRtlDirection(): boolean {
    return isBackward(this.direction);
  }

  /** The character that is drawn for an item. */
  protected shownCodePoint(item: ShapedItem): number {
    return typeof item === 'number' ? item : item.GetCodePoint();
  }

  /** Adds a character. One of another font slot begins a new word. */
  AppendToString(item: ShapedItem): void {
    if (this.Buffer.length === longestWord) this.FlushWord();
    const codePoint = this.shownCodePoint(item);
    const slot = continuesSign(this.CodePoints, codePoint) ? fontslot_Unknown : this.GetFontSlot(codePoint);
    if (slot !== this.FontSlot && slot !== fontslot_Unknown) {
      // Characters without a slot of their own, at a word's start, take that of what follows.
      if (this.FontSlot !== fontslot_Unknown) this.FlushWord();
      this.FontSlot = slot;
    } else if (this.Buffer.length === 0) {
      this.FontSlot = slot;
    }
    this.Buffer.push(item);
    this.CodePoints.push(codePoint);
  }

  ClearBuffer(): void {
    this.Buffer = [];
    this.CodePoints = [];
    this.FontSlot = fontslot_None;
  }

  /** Shapes the word and hands out its graphemes. */
  FlushWord(): void {
    if (this.CodePoints.length === 0) {
      this.ClearBuffer();
      return;
    }
    const { Name, Style } = this.GetFontInfo(this.FontSlot);
    const direction = this.GetDirection(HB_SCRIPT_COMMON);
    const known = shapedWordsOf(Name, ((this.Ligatures * 2 + Number(this.IsKerned)) * 8 + direction) * 4 + Style);
    const text = String.fromCodePoint(...this.CodePoints);
    const word = known.get(text) ?? this.shapeWord(Name, Style);
    if (!known.has(text)) keepShapedWord(known, text, word);
    for (const one of word) {
      this.direction = one.direction;
      this.BufferIndex = one.index;
      this.FlushGrapheme(one.grapheme, one.width, one.count, one.isLigature);
    }
    this.ClearBuffer();
  }

  private shapeWord(Name: string, Style: number): ShapedWord {
    const word: WordGrapheme[] = [];
    g_oTextMeasurer.SetFontInternal(Name, MEASURE_FONTSIZE, Style);
    const { Replace } = g_oTextMeasurer.LastFontOriginInfo;
    const main = g_oTextMeasurer.m_oManager.m_pFont;
    const { served } = g_oTextMeasurer;
    if (Replace) this.CodePoints = this.CodePoints.map((code) => g_fontApplication.GetReplaceGlyph(code, Replace));
    // A font of signs that nobody has or knows: the letters at their keys tell more than empty boxes.
    else if (this.CodePoints.some((code) => isSignOfFont(code) && !main?.GetGIDByUnicode(code)))
      this.CodePoints = this.CodePoints.map((code) => (isSignOfFont(code) ? code & 0xff : code));
    const { CodePoints: codePoints } = this;
    let start = 0;
    let face: CFontFile | null = null;
    let script = HB_SCRIPT_COMMON as number;
    for (let index = 0; index < codePoints.length; index++) {
      const codePoint = codePoints[index]!;
      const own = hb_get_script_by_unicode(codePoint);
      if (own === HB_SCRIPT_INHERITED && index > 0) continue;
      const server = this.fontFor(index, main, face);
      const isNewScript = own !== HB_SCRIPT_COMMON && own !== script && script !== HB_SCRIPT_COMMON;
      if (index > 0 && (server !== face || isNewScript)) {
        this.shapePiece(word, face, face === main ? served : { style: Style }, start, index, script);
        start = index;
        script = HB_SCRIPT_COMMON;
      }
      face = server;
      if (own !== HB_SCRIPT_COMMON) script = own;
    }
    this.shapePiece(word, face, face === main ? served : { style: Style }, start, codePoints.length, script);
    return word;
  }

  /** The font for a character of the word: its own, or one that has the character, or what it makes with others. */
  private fontFor(index: number, main: CFontFile | null, last: CFontFile | null): CFontFile | null {
    const codePoint = this.CodePoints[index]!;
    if (isJoined(this.CodePoints, index) && last?.GetGIDByUnicode(codePoint)) return last;
    if (becomesEmoji(this.CodePoints, index)) {
      const { Font } = g_oTextMeasurer.GetFontBySymbol(skinColor, main);
      if (Font?.GetGIDByUnicode(codePoint)) return Font;
    }
    return main?.GetGIDByUnicode(codePoint) ? main : g_oTextMeasurer.GetFontBySymbol(codePoint, main).Font;
  }

  private shapePiece(
    word: WordGrapheme[],
    face: CFontFile | null,
    { name, style }: { name?: string; style: number },
    start: number,
    end: number,
    script: number,
  ): void {
    const direction = this.GetDirection(script);
    const isBack = isBackward(direction);
    let place = isBack ? end - 1 : start;
    // What joins in a font of emoji is one picture, not several letters.
    const isPlain = plainScripts.has(script) && !face?.GetGIDByUnicode(skinColor);
    const features = isPlain ? plainFeatures(this.Ligatures, this.IsKerned) : null;
    const pFace = face?.m_pFace;
    const shaped = pFace && shapeCodePoints(pFace, this.CodePoints, start, end, features, script, direction);
    if (!face || !shaped) return;
    const fontId = FontNameMap.GetId(name ?? face.GetFamilyName());
    const scale = (64 * MEASURE_FONTSIZE) / (face.m_pFaceInfo.units_per_EM || 1000);
    const { Replace } = g_oTextMeasurer.LastFontOriginInfo;
    const { Stretch = 1 } = name === undefined ? {} : g_oTextMeasurer.LastFontOriginInfo;
    covered.codePoints = this.CodePoints;
    for (let from = 0; from < shaped.count; ) {
      const cluster = shaped.clusters[from]!;
      let to = from + 1;
      while (to < shaped.count && shaped.clusters[to] === cluster) to++;
      const codePoint = this.CodePoints[cluster]!;
      const signSize = Replace && to === from + 1 ? g_fontApplication.GetSignSize(codePoint, Replace) : undefined;
      const sign = signSize && fitSign(face, codePoint, signSize);
      InitGrapheme(fontId, style, sign?.size);
      if (sign) AddGlyphToGrapheme(shaped.glyphs[from]!, sign.advance * 64, 0, sign.left * 64, sign.up * 64);
      for (let i = from; i < to && !sign; i++) {
        AddGlyphToGrapheme(
          shaped.glyphs[i]!,
          shaped.advancesX[i]! * scale * Stretch,
          shaped.advancesY[i]! * scale,
          shaped.offsetsX[i]! * scale * Stretch,
          shaped.offsetsY[i]! * scale * heightOf(Stretch),
        );
      }
      // Right to left, the cluster drawn before this one is the text behind it.
      const behind = isBack
        ? from > 0
          ? shaped.clusters[from - 1]!
          : end
        : to < shaped.count
          ? shaped.clusters[to]!
          : end;
      covered.from = cluster;
      covered.count = behind - cluster;
      const grapheme = GetGrapheme(covered);
      word.push({
        grapheme,
        width: GetGraphemeWidth(grapheme),
        count: covered.count,
        isLigature: this.isLigature(cluster, behind),
        direction,
        index: place,
      });
      place += isBack ? -covered.count : covered.count;
      from = to;
    }
  }

  /** Whether a cluster joins letters, rather than a letter and its marks. */
  private isLigature(from: number, to: number): boolean {
    // Nobody writes half an emoji.
    if (isEmoji(this.CodePoints[from]!) || becomesEmoji(this.CodePoints, from)) return false;
    for (let i = from + 1; i < to; i++) {
      const codePoint = this.CodePoints[i]!;
      if (hb_get_script_by_unicode(codePoint) !== HB_SCRIPT_INHERITED && !isMark(codePoint)) return true;
    }
    return false;
  }
}
