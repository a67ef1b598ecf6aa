import { HB_DIRECTION } from '#fontengine/index.ts';
import { CTextFontInfo } from '../../common/fonts/CTextFontInfo.ts';
import { DrawGrapheme } from '../../common/fonts/graphemes.ts';
import { StringShaper } from '../../common/fonts/StringShaper.ts';
import { shapingGeneration } from '../../common/fonts/shapedWords.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';

class RightToLeftShaper extends StringShaper {
  override GetDirection(): number {
    return HB_DIRECTION.HB_DIRECTION_RTL;
  }
}

const rightToLeft = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/;
/** Letters that run to the left, with the blanks and signs between them; then all others. */
const pieces =
  /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff](?:[^\p{L}\p{N}]*[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]+)*|[^\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]+/gu;

export const isRightToLeftText = (text: string): boolean => rightToLeft.test(text);

/** A text in one font, shaped once for every place that it is drawn at. Lengths are millimetres. */
export class ShapedText {
  readonly width: number;

  constructor(
    private readonly graphemes: readonly number[],
    private readonly widths: readonly number[],
    private readonly size: number,
  ) {
    let width = 0;
    for (const one of widths) width += one;
    this.width = width;
  }

  /** Draws the text from a point of its base line on. */
  draw(graphics: CGraphicsBase, x: number, y: number): void {
    let left = x;
    for (const [index, grapheme] of this.graphemes.entries()) {
      DrawGrapheme(grapheme, graphics, left, y, this.size);
      left += this.widths[index]!;
    }
  }
}

function shape(text: string, font: CTextFontInfo): ShapedText {
  const graphemes: number[] = [];
  const widths: number[] = [];
  const parts = rightToLeft.test(text) ? (text.match(pieces) ?? []) : [text];
  // A line that begins in a script which runs to the left goes on there.
  if (parts[0] && rightToLeft.test(parts[0])) parts.reverse();
  for (const part of parts) {
    const isReversed = rightToLeft.test(part);
    const shaper = isReversed ? new RightToLeftShaper() : new StringShaper();
    shaper.Shape(
      Array.from(part, (letter) => letter.codePointAt(0)!),
      { GetFontInfo: () => font },
    );
    for (const grapheme of shaper.GetGraphemes()) graphemes.push(grapheme);
    for (const width of shaper.GetWidths()) widths.push(width * font.Size);
  }
  return new ShapedText(graphemes, widths, font.Size);
}

const mostTexts = 20_000;
/** Digits stand side by side as they are, and hardly two numbers are the same. */
const number = /^[\d.,:%()+\- ]+$/;

/** The texts in one font. Sheets show the same ones again and again: each is shaped once. */
class FontTexts {
  private readonly known = new Map<string, ShapedText>();
  private readonly signs: { grapheme: number; width: number }[] = [];

  constructor(private readonly font: CTextFontInfo) {}

  get(text: string): ShapedText {
    if (number.test(text)) return this.ofSigns(text);
    let shaped = this.known.get(text);
    if (shaped) return shaped;
    if (this.known.size >= mostTexts) this.known.clear();
    this.known.set(text, (shaped = shape(text, this.font)));
    return shaped;
  }

  private ofSigns(text: string): ShapedText {
    const graphemes: number[] = [];
    const widths: number[] = [];
    for (let place = 0; place < text.length; place++) {
      const code = text.charCodeAt(place);
      let sign = this.signs[code];
      if (!sign) {
        const shaper = new StringShaper();
        shaper.Shape([code], { GetFontInfo: () => this.font });
        sign = { grapheme: shaper.GetGraphemes()[0]!, width: shaper.GetWidths()[0]! * this.font.Size };
        this.signs[code] = sign;
      }
      graphemes.push(sign.grapheme);
      widths.push(sign.width);
    }
    return new ShapedText(graphemes, widths, this.font.Size);
  }
}

const fonts = new Map<string, FontTexts>();

let generation = shapingGeneration;

export function shapeText(text: string, name: string, style: number, size: number): ShapedText {
  // Other fonts have come: texts may look otherwise.
  if (generation !== shapingGeneration) fonts.clear();
  generation = shapingGeneration;
  const key = `${name}/${style}/${size}`;
  let texts = fonts.get(key);
  if (!texts) fonts.set(key, (texts = new FontTexts(new CTextFontInfo(name, style, size))));
  return texts.get(text);
}
