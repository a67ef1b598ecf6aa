/*
 * Shapes and draws single lines of text without any document around them, and times a repaint. A
 * text is cut into words, PieceShaper turns each into pieces in text order, and BidiFlow hands
 * them back in the order they appear on the line, where they are drawn one after another. drawText
 * returns the width, which textBoard checks by eye against the font's measures. Fonts have to be
 * loaded and the font manager set before anything is drawn.
 */
import { fontslot_ASCII } from '#pravik/common/base/codes/fontSlots.ts';
import { LigaturesType } from '#pravik/common/base/codes/ligatures.ts';
import { g_fontManager, g_oTextMeasurer } from '#pravik/common/base/globals.ts';
import { CTextFontInfo } from '#pravik/common/fonts/CTextFontInfo.ts';
import { CTextShaper } from '#pravik/common/fonts/CTextShaper.ts';
import { DrawGrapheme } from '#pravik/common/fonts/graphemes.ts';
import type { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import { BidiFlow } from '#pravik/common/text/BidiFlow.ts';
import { DIRECTION, FLAG, getPairedBracketGrapheme, getType, isPairedBracket } from '#pravik/common/text/KweBidi.ts';
import { useFonts } from './fonts.ts';

const lines = [
  ['Calibri', 'Latin: office fjord, Ünïcödé – “quotes” & 1,234.56 €'],
  ['Times New Roman', 'Times: The quick brown fox jumps over the lazy dog AVATAR'],
  ['Arial', 'Ελληνικά: Η γρήγορη αλεπού · Кириллица: Съешь ещё этих мягких булок'],
  ['Times New Roman', 'العربية: النص العربي ١٢٣ يمتد من اليمين إلى اليسار'],
  ['Arial', 'עברית: טקסט (בסוגריים) עם English בפנים'],
  ['Mangal', 'देवनागरी: हिन्दी में क्षत्रिय और श्री'],
  ['SimSun', '中文：快速的棕色狐狸跳过懒狗。日本語の文章です。한국어 문장'],
  ['Cambria Math', '∑ ∫ √ ∞ ≤ ≥ ≠ ± × ÷ ∂ ∇ α β γ 𝑥² + 𝑦² = 𝑟²'],
] as const;

/**
 * Millimetres in one point, used to space lines by their font size.
 */
const mm = 25.4 / 72;

interface Piece {
  codePoint: number;
  /**
   * One grapheme can cover several code points, as a ligature does; codePoint is then the first of
   * them.
   */
  grapheme: number;
  /**
   * For a font size of 1; multiplied by the size when drawn.
   */
  width: number;
}

/** Shapes a text and keeps its pieces in the order of the text. */
class PieceShaper extends CTextShaper {
  pieces: Piece[] = [];

  constructor(private readonly font: CTextFontInfo) {
    super();
  }

  Shape(codePoints: readonly number[]): Piece[] {
    this.pieces = [];
    for (const codePoint of codePoints) this.AppendToString(codePoint);
    // The last word is still in the buffer and would be missing without this.
    this.FlushWord();
    // A grapheme of several code points leaves gaps in the list, which are dropped here. The
    // result is a new array, so a later call does not touch it.
    return this.pieces.filter(Boolean);
  }

  FlushGrapheme(grapheme: number, width: number, count: number): void {
    // From right to left the buffer is walked backwards. At index 4 with two code points the first
    // is 3 and the next index is 2; from left to right the first is 4 and the next is 6.
    const first = this.IsRtlDirection() ? this.BufferIndex - count + 1 : this.BufferIndex;
    this.pieces[first] = { codePoint: this.CodePoints[first]!, grapheme, width };
    this.BufferIndex += this.IsRtlDirection() ? -count : count;
  }

  GetFontSlot(): number {
    return fontslot_ASCII;
  }

  GetFontInfo(): CTextFontInfo {
    return this.font;
  }
}

/** Draws a line of text with its origin on the baseline; gives its width. */
export function drawText(
  graphics: CGraphics,
  text: string,
  x: number,
  y: number,
  font: CTextFontInfo,
  ligatures: number = LigaturesType.None,
): number {
  const shaper = new PieceShaper(font);
  shaper.Ligatures = ligatures;
  let left = x;
  const flow = new BidiFlow<Piece>({
    handleBidiFlow({ codePoint, grapheme, width }, direction) {
      // A bracket in a right-to-left run is swapped for its partner, so that an opening one still
      // opens towards its text.
      const isMirrored = direction === DIRECTION.R && isPairedBracket(codePoint);
      DrawGrapheme(isMirrored ? getPairedBracketGrapheme(grapheme) : grapheme, graphics, left, y, font.Size);
      left += width * font.Size;
    },
  });
  // The first character sets the direction of the whole line.
  flow.begin((getType(text.codePointAt(0)!) & FLAG.RTL) !== 0);
  // Splits on both sides of a space and keeps it: "a b" gives "a", " " and "b". Array.from goes by
  // code points, so letters beyond the 16-bit range stay whole.
  for (const word of text.split(/(?<= )|(?= )/)) {
    for (const piece of shaper.Shape(Array.from(word, (letter) => letter.codePointAt(0)!)))
      flow.add(piece, getType(piece.codePoint), piece.codePoint);
  }
  // Must come before the width is taken, as pieces may be held back until the flow ends.
  flow.end();
  return left - x;
}

/** Scripts, sizes and styles: what a person compares with the same text in an office program. */
export async function textBoard(makePage: (width: number, height: number) => CGraphics): Promise<void> {
  await useFonts(
    lines.map(([name]) => name),
    lines.map(([, text]) => text).join(''),
  );
  const graphics = makePage(1000, 760);
  graphics.m_oFontManager = g_fontManager;
  graphics.transform(1, 0, 0, 1, 0, 0);
  graphics.b_color1(20, 20, 20, 255);
  let y = 12;
  for (const [name, text] of lines) {
    drawText(graphics, text, 6, y, new CTextFontInfo(name, 0, 16), LigaturesType.Standard);
    y += 9;
  }
  for (const style of [0, 1, 2, 3]) {
    drawText(graphics, 'Real styles Aag', 6 + style * 62, y, new CTextFontInfo('Times New Roman', style, 16));
    drawText(graphics, 'Made styles Aag', 6 + style * 62, y + 9, new CTextFontInfo('Cambria Math', style, 16));
  }
  y += 18;
  for (const size of [6, 8, 9, 10, 10.5, 11, 12, 14]) {
    drawText(
      graphics,
      `${size} pt: Hamburgefonstiv, the small print of a contract.`,
      6,
      y,
      new CTextFontInfo('Calibri', 0, size),
    );
    drawText(graphics, `${size} pt: Hamburgefonstiv, the small print.`, 136, y, new CTextFontInfo('Arial', 0, size));
    // 14 points give a step of about 6.4 mm.
    y += size * mm * 1.3;
  }
  graphics.p_color(200, 0, 0, 255);
  const font = new CTextFontInfo('Times New Roman', 0, 36);
  const width = drawText(graphics, 'Measured', 6, y + 16, font);
  g_oTextMeasurer.SetFontInternal('Times New Roman', 36, 0);
  // The line stands where the returned width says that the word ends, so a wrong width shows as a
  // gap or an overlap.
  graphics.drawVerLine(1, 6 + width, y + 4, y + 18, 0.25);
  graphics.drawHorLine(1, y + 16 - g_oTextMeasurer.GetAscender(), 6, 6 + width, 0.25);
  graphics.drawHorLine(1, y + 16 - g_oTextMeasurer.GetDescender(), 6, 6 + width, 0.25);
  // Turns by twenty degrees, with cosine 0.94 and sine 0.34, around 120, y - 2. It stays in force,
  // so this text is drawn last.
  graphics.transform(0.94, 0.34, -0.34, 0.94, 120, y - 2);
  drawText(graphics, 'Turned by twenty degrees', 0, 8, new CTextFontInfo('Arial', 0, 16));
}

/** Repaints a full page of text and shapes, and gives the time of one painting in milliseconds. */
export async function repaint(graphics: CGraphics, drawShape: (index: number) => void): Promise<number> {
  await useFonts(['Calibri'], '');
  graphics.m_oFontManager = g_fontManager;
  const font = new CTextFontInfo('Calibri', 0, 11);
  // Shaped once, outside paint, so that the time covers drawing only.
  const pieces = new PieceShaper(font).Shape(
    Array.from('The quick brown fox jumps over the lazy dog and'.repeat(64), (letter) => letter.codePointAt(0)!),
  );
  const paint = (): void => {
    // Set again for each painting, as drawShape may leave another transform or colour behind.
    graphics.transform(1, 0, 0, 1, 0, 0);
    graphics.b_color1(0, 0, 0, 255);
    let x = 20;
    let y = 20;
    for (const { grapheme, width } of pieces) {
      DrawGrapheme(grapheme, graphics, x, y, font.Size);
      x += width * font.Size;
      if (x < 190) continue;
      x = 20;
      y += 5;
    }
    for (let index = 0; index < 200; index++) drawShape(index);
  };
  // Painted once untimed, which keeps work that is done only the first time out of the 21
  // measurements.
  paint();
  const times = Array.from({ length: 21 }, () => {
    const start = performance.now();
    paint();
    return performance.now() - start;
  });
  // What else the machine does only adds to it.
  return Math.min(...times);
}
