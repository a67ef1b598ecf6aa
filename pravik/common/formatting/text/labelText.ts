import { HB_DIRECTION, hb_get_script_horizontal_direction } from '#fontengine/index.ts';
import { fontslot_ASCII } from '../../base/codes/fontSlots.ts';
import { vertalign_Baseline } from '../../base/codes/textFormatting.ts';
import { g_fontApplication, g_oTextMeasurer } from '../../base/globals.ts';
import { smallcaps_Koef, vaKSize } from '../../base/scriptText.ts';
import type { CTextMeasurer } from '../../fonts/CTextMeasurer.ts';
import { DrawGrapheme } from '../../fonts/graphemes.ts';
import { StringShaper } from '../../fonts/StringShaper.ts';
import type { FontOriginInfo } from '../../fonts/types.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { fontsByName } from '../../graphics/print/services.ts';
import { BidiFlow, type BidiFlowOwner } from '../../text/BidiFlow.ts';
import { DIRECTION, getPairedBracket, getType, isPairedBracket } from '../../text/KweBidi.ts';
import { fontSlots } from './CRFonts.ts';
import type { CTextPr } from './CTextPr.ts';
import { GetFontSlotByTextPr } from './GetFontSlotByTextPr.ts';

/** A piece of a list label, in the order of the text. */
export interface LabelPart {
  text: string;
  /** Whether the text is a number: capitals and small capitals leave those alone. */
  isNumber: boolean;
  /** The font slot that all of the text is set in; without it, each character has its own. */
  slot?: number;
}

/** The measurer of a layout. */
export type LabelMeasurer = Pick<
  CTextMeasurer,
  | 'SetTextPr'
  | 'SetFontSlot'
  | 'SetFontInternal'
  | 'GetFontBySymbol'
  | 'MeasureCode'
  | 'GetAscender'
  | 'm_oLastFont'
  | 'm_oManager'
>;

interface DrawnCharacter {
  codePoint: number;
  slot?: number;
  fontFactor: number;
  /** The word that it begins, where the letters of a script join, or the sign that it is in a font of signs. */
  word?: string;
}

/** Letters that join or change beside others, as those of Arabic and of the scripts of India do. */
const joinedLetters = /(?:(?=[\u0600-\u109f\u1780-\u18af])[\p{L}\p{M}]|\u200d){2,}/uy;

class WordShaper extends StringShaper {
  override GetDirection(script = 0): number {
    return hb_get_script_horizontal_direction(script) || HB_DIRECTION.HB_DIRECTION_LTR;
  }
}

interface DrawnWord {
  graphemes: readonly number[];
  widths: readonly number[];
  size: number;
}

const slotOf = ({ codePoint, slot }: DrawnCharacter, textPr: CTextPr): number =>
  slot ?? GetFontSlotByTextPr(codePoint, textPr);

function shapeWord(character: DrawnCharacter, textPr: CTextPr): DrawnWord {
  const { fontFactor, word = '' } = character;
  const font = textPr.GetFontInfo(slotOf(character, textPr));
  const shaper = new WordShaper();
  shaper.Shape(
    Array.from(word, (letter) => letter.codePointAt(0)!),
    { GetFontInfo: () => font },
  );
  const size = font.Size * fontFactor;
  return { graphemes: shaper.GetGraphemes(), widths: shaper.GetWidths().map((width) => width * size), size };
}

const origin: FontOriginInfo = { Name: '', Replace: null };

/** Whether a character is a sign of a font whose codes stand for characters of another one. */
function isReplaced(character: DrawnCharacter, textPr: CTextPr): boolean {
  const { Name, Style } = textPr.GetFontInfo(slotOf(character, textPr));
  (g_fontApplication ?? fontsByName).GetFontInfo(Name, Style, origin);
  return origin.Replace !== null;
}

/** What formatting makes of a character of a label: capitals, and how large they are. */
export function ApplyTextPrToCodePoint(codePoint: number, { Caps, SmallCaps }: CTextPr): DrawnCharacter {
  if (!Caps && !SmallCaps) return { codePoint, fontFactor: 1 };
  const [capital, ...more] = String.fromCodePoint(codePoint).toUpperCase();
  const upper = more.length === 0 && capital ? capital.codePointAt(0)! : codePoint;
  return { codePoint: upper, fontFactor: !Caps && upper !== codePoint ? smallcaps_Koef : 1 };
}

const sizeFactorOf = (textPr: CTextPr): number =>
  textPr.VertAlign === undefined || textPr.VertAlign === vertalign_Baseline ? 1 : vaKSize;

/** The parts with those put together that go on in the same way: words are looked for in them. */
function longParts(parts: readonly LabelPart[]): LabelPart[] {
  const long: LabelPart[] = [];
  for (const part of parts) {
    const last = long.at(-1);
    if (last?.isNumber === part.isNumber && last.slot === part.slot) last.text += part.text;
    else long.push({ ...part });
  }
  return long;
}

/** Measuring and drawing see the same characters in the same sizes. */
function* charactersOf(parts: readonly LabelPart[], textPr: CTextPr): Generator<DrawnCharacter> {
  const sizeFactor = sizeFactorOf(textPr);
  for (const { text, isNumber, ...font } of longParts(parts)) {
    for (let at = 0; at < text.length; ) {
      const code = text.codePointAt(at)!;
      joinedLetters.lastIndex = at;
      const [word] = joinedLetters.exec(text) ?? [];
      at += word?.length ?? String.fromCodePoint(code).length;
      const { codePoint, fontFactor } =
        word || isNumber ? { codePoint: code, fontFactor: 1 } : ApplyTextPrToCodePoint(code, textPr);
      const character: DrawnCharacter = { ...font, codePoint, fontFactor: fontFactor * sizeFactor };
      if (word) character.word = word;
      // Text knows what such a sign shows, and in which size.
      else if (isReplaced(character, textPr)) character.word = String.fromCodePoint(codePoint);
      yield character;
    }
  }
}

/** Chooses the font of a character: that of its slot or, where it has no such sign, another one that does. */
function setFontOf(
  character: DrawnCharacter,
  textPr: CTextPr,
  measurer: LabelMeasurer,
  graphics?: CGraphicsBase,
): void {
  const { codePoint, fontFactor } = character;
  const slot = slotOf(character, textPr);
  measurer.SetFontSlot(slot, fontFactor);
  graphics?.SetFontSlot(slot, fontFactor);
  const { Font } = measurer.GetFontBySymbol(codePoint);
  if (!Font || Font === measurer.m_oManager.m_pFont) return;
  const { SetUpSize: FontSize, SetUpStyle: style } = measurer.m_oLastFont;
  const Name = Font.GetFamilyName();
  measurer.SetFontInternal(Name, FontSize, style);
  const [Bold, Italic] = [(style & 1) !== 0, (style & 2) !== 0];
  graphics?.SetFont({ FontFamily: { Name, Index: -1 }, FontSize, Bold, Italic });
}

/** Renderers know fonts by their names alone. */
function withNamedFonts(textPr: CTextPr, theme?: CTheme | null): CTextPr {
  const { RFonts } = textPr;
  // Drawings name them as fonts: "+mn-lt".
  const isOfTheme = RFonts.HaveThemeFonts() || fontSlots.some(([slot]) => RFonts[slot]?.Name?.startsWith('+'));
  if (!theme || !isOfTheme) return textPr;
  const named = textPr.Copy();
  named.ReplaceThemeFonts(theme.themeElements.fontScheme);
  return named;
}

export function measureLabel(
  measurer: LabelMeasurer,
  parts: readonly LabelPart[],
  formatting: CTextPr,
  theme?: CTheme | null,
): { Width: number; Ascent: number } {
  const textPr = withNamedFonts(formatting, theme);
  measurer.SetTextPr(textPr, theme);
  measurer.SetFontSlot(fontslot_ASCII, sizeFactorOf(textPr));
  const Ascent = measurer.GetAscender();
  let Width = 0;
  for (const character of charactersOf(parts, textPr)) {
    if (character.word) for (const width of shapeWord(character, textPr).widths) Width += width;
    else {
      setFontOf(character, textPr, measurer);
      Width += measurer.MeasureCode(character.codePoint).Width;
    }
  }
  return { Width, Ascent };
}

/** Draws the characters of a label where the direction of the paragraph puts them. */
export class NumBidiDraw implements BidiFlowOwner<DrawnCharacter> {
  private readonly flow = new BidiFlow<DrawnCharacter>(this);
  private x = 0;
  private y = 0;
  private graphics!: CGraphicsBase;
  private measurer!: LabelMeasurer;
  private textPr!: CTextPr;

  begin(x: number, y: number, graphics: CGraphicsBase, measurer: LabelMeasurer, textPr: CTextPr, isRtl: boolean): void {
    this.x = x;
    this.y = y;
    this.graphics = graphics;
    this.measurer = measurer;
    this.textPr = textPr;
    this.flow.begin(isRtl);
  }

  addTextString(text: string, fontFactor = 1): void {
    for (const character of text) this.addCodePoint(character.codePointAt(0)!, fontFactor);
  }

  addCodePoint(codePoint: number, fontFactor = 1): void {
    this.add({ codePoint, fontFactor });
  }

  add(character: DrawnCharacter): void {
    this.flow.add(character, getType(character.codePoint), character.codePoint);
  }

  end(): void {
    this.flow.end();
  }

  handleBidiFlow(character: DrawnCharacter, direction: number): void {
    const { codePoint } = character;
    if (character.word) {
      const { graphemes, widths, size } = shapeWord(character, this.textPr);
      for (const [index, grapheme] of graphemes.entries()) {
        DrawGrapheme(grapheme, this.graphics, this.x, this.y, size);
        this.x += widths[index]!;
      }
      return;
    }
    const shown = direction === DIRECTION.R && isPairedBracket(codePoint) ? getPairedBracket(codePoint) : codePoint;
    setFontOf({ ...character, codePoint: shown }, this.textPr, this.measurer, this.graphics);
    this.graphics.FillTextCode(this.x, this.y, shown);
    this.x += this.measurer.MeasureCode(shown).Width;
  }
}

const drawer = new NumBidiDraw();

export function drawLabel(
  graphics: CGraphicsBase,
  x: number,
  y: number,
  parts: readonly LabelPart[],
  formatting: CTextPr,
  theme?: CTheme | null,
  isRtl = false,
): void {
  const textPr = withNamedFonts(formatting, theme);
  graphics.SetTextPr(textPr, theme);
  g_oTextMeasurer.SetTextPr(textPr, theme);
  drawer.begin(x, y, graphics, g_oTextMeasurer, textPr, isRtl);
  for (const character of charactersOf(parts, textPr)) drawer.add(character);
  drawer.end();
}
