import { HB_DIRECTION } from '#fontengine/index.ts';
import { fontslot_ASCII } from '../../../common/base/codes/fontSlots.ts';
import { CTextFontInfo } from '../../../common/fonts/CTextFontInfo.ts';
import { DrawGrapheme } from '../../../common/fonts/graphemes.ts';
import { StringShaper } from '../../../common/fonts/StringShaper.ts';
import { shapingGeneration } from '../../../common/fonts/shapedWords.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';

/** Shapes text that runs to the left. Pieces of it in other fonts, as blanks often are, stay where they belong. */
class RightToLeftShaper extends StringShaper {
  private places: number[] = [];

  override GetDirection(): number {
    return HB_DIRECTION.HB_DIRECTION_RTL;
  }
  override GetFontSlot(): number {
    return fontslot_ASCII;
  }

  override FlushGrapheme(grapheme: number, width: number, count: number): void {
    if (count <= 0) return;
    // The later in the text, the further to the left.
    const isFurther = (place: number): boolean => place < this.BufferIndex;
    const found = this.places.findIndex(isFurther);
    const at = found < 0 ? this.places.length : found;
    this.places.splice(at, 0, this.BufferIndex);
    this.graphemes.splice(at, 0, grapheme);
    this.widths.splice(at, 0, width);
  }
}

const rightToLeft = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/;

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

const blank = 0x20;

function shape(text: string, font: CTextFontInfo, isBackward: boolean): ShapedText {
  const shaper = isBackward ? new RightToLeftShaper() : new StringShaper();
  shaper.Shape(
    // Fonts have boxes for tabs, which come along with texts from elsewhere.
    Array.from(text, (letter) => Math.max(blank, letter.codePointAt(0)!)),
    { GetFontInfo: () => font },
  );
  const widths = shaper.GetWidths().map((width) => width * font.Size);
  return new ShapedText(shaper.GetGraphemes(), widths, font.Size);
}

const mostTexts = 20_000;
/** Digits stand side by side as they are, and hardly two numbers are the same. */
const number = /^[\d.,:%()+\- ]+$/;

/** The texts in one font. Sheets show the same ones again and again: each is shaped once. */
export class FontTexts {
  private readonly known = new Map<string, ShapedText>();
  private readonly knownBackward = new Map<string, ShapedText>();
  private readonly signs: { grapheme: number; width: number }[] = [];

  constructor(private readonly font: CTextFontInfo) {}

  /** Shapes a text that runs in one direction: to the left, where nobody says otherwise, if it has letters that do. */
  get(text: string, isBackward: boolean = isRightToLeftText(text)): ShapedText {
    if (!isBackward && number.test(text)) return this.ofSigns(text);
    const known = isBackward ? this.knownBackward : this.known;
    let shaped = known.get(text);
    if (shaped) return shaped;
    if (known.size >= mostTexts) known.clear();
    known.set(text, (shaped = shape(text, this.font, isBackward)));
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

export function textsIn(name: string, style: number, size: number): FontTexts {
  // Other fonts have come: texts may look otherwise.
  if (generation !== shapingGeneration) fonts.clear();
  generation = shapingGeneration;
  const key = `${name}/${style}/${size}`;
  let texts = fonts.get(key);
  if (!texts) fonts.set(key, (texts = new FontTexts(new CTextFontInfo(name, style, size))));
  return texts;
}
