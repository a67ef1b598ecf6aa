/*
 * Turns a string into grapheme numbers and widths at construction, and reuses them for measuring
 * and for drawing. Drawing takes its baseline from the measured ascent, so both work from the same
 * font metrics.
 */
import { g_oTextMeasurer } from '../base/globals.ts';
import { CTextFontInfo } from '../fonts/CTextFontInfo.ts';
import { DrawGrapheme } from '../fonts/graphemes.ts';
import { StringShaper } from '../fonts/StringShaper.ts';
import type { CGraphicsBase } from './CGraphicsBase.ts';

/** One line of the editor's own text: shaped once, then measured and drawn. */
export class TextLine {
  fontSize: number;
  private readonly font: CTextFontInfo;
  private readonly graphemes: readonly number[];
  private readonly widths: readonly number[];

  constructor(text: string, fontName: string, fontSize: number) {
    this.fontSize = fontSize;
    this.font = new CTextFontInfo(fontName, 0, fontSize);
    const shaper = new StringShaper();
    // Splitting with Array.from goes by code point, so a surrogate pair reaches the shaper as one
    // number.
    const codePoints = Array.from(text, (letter) => letter.codePointAt(0)!);
    shaper.Shape(codePoints, { GetFontInfo: () => this.font });
    this.graphemes = shaper.GetGraphemes();
    // The shaper's widths are per unit of font size. They are scaled once, for the size given
    // here.
    this.widths = shaper.GetWidths().map((width) => width * fontSize);
  }

  /** The size in millimetres. */
  getSize(): { w: number; h: number; ascent: number; descent: number } {
    // The measurer is shared, so the font is set before each reading of its heights.
    g_oTextMeasurer.SetFontInternal(this.font.Name, this.fontSize, 0);
    return {
      w: this.widths.reduce((sum, width) => sum + width, 0),
      h: g_oTextMeasurer.GetHeight(),
      ascent: g_oTextMeasurer.GetAscender(),
      descent: -g_oTextMeasurer.GetDescender(),
    };
  }

  /** Draws the line with its top left corner at a point. */
  draw(renderer: CGraphicsBase, x: number, y: number): void {
    const baseline = y + this.getSize().ascent;
    let left = x;
    renderer.b_color1(68, 68, 68, 255);
    this.graphemes.forEach((grapheme, index) => {
      DrawGrapheme(grapheme, renderer, left, baseline, this.fontSize);
      left += this.widths[index]!;
    });
  }
}
