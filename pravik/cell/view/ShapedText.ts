import { HB_DIRECTION } from '#fontengine/index.ts';
import { CTextFontInfo } from '../../common/fonts/CTextFontInfo.ts';
import { DrawGrapheme } from '../../common/fonts/graphemes.ts';
import { StringShaper } from '../../common/fonts/StringShaper.ts';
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
  private readonly graphemes: readonly number[];
  private readonly widths: readonly number[];
  private readonly size: number;

  constructor(text: string, font: CTextFontInfo) {
    this.size = font.Size;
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
      graphemes.push(...shaper.GetGraphemes());
      widths.push(...shaper.GetWidths());
    }
    this.graphemes = graphemes;
    this.widths = widths.map((width) => width * font.Size);
    this.width = this.widths.reduce((sum, width) => sum + width, 0);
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

const mostTexts = 20_000;
const known = new Map<string, ShapedText>();

/** Sheets show the same texts again and again: each is shaped once. */
export function shapeText(text: string, name: string, style: number, size: number): ShapedText {
  const key = `${name}/${style}/${size}/${text}`;
  let shaped = known.get(key);
  if (shaped) return shaped;
  if (known.size >= mostTexts) known.clear();
  known.set(key, (shaped = new ShapedText(text, new CTextFontInfo(name, style, size))));
  return shaped;
}
