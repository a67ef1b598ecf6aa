/*
 * Finds in an effect's step which color of a drawing changes, and paints the drawing on its way to
 * the new one. tintOf turns the step's text into a Tint: the side to paint and a function from the
 * old color to the new. paintTinted takes that Tint with a share, 0 for the old color and 1 for
 * the new, puts a mixed color on the brush, the pen or the text, runs the caller's draw and then
 * puts the former values back.
 */
import { schemeColorNames } from '../../common/base/codes/schemeColors.ts';
import { CColorModifiers } from '../../common/format/colors/CColorModifiers.ts';
import { CreateUniColorOf, type CUniColor } from '../../common/format/colors/CUniColor.ts';
import { type ColorKind, CPrstColor, CRGBColor, CSchemeColor } from '../../common/format/colors/colorKinds.ts';
import type { RGBA } from '../../common/format/colors/FormatRGBAColor.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CreateSolidFillRGBA } from '../../common/format/fills/createFill.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';

// Drawings and texts that take another color in a show.

export interface Tint {
  readonly side: 'fill' | 'line' | 'text';
  /** The color that comes in place of another. */
  readonly turn: (color: Readonly<RGBA>) => Readonly<RGBA>;
}

const sides: Readonly<Record<string, Tint['side'] | undefined>> = {
  fillcolor: 'fill',
  'stroke.color': 'line',
  'style.color': 'text',
};

function kindOf(name: string, value: string): ColorKind {
  if (name === 'schemeClr') return Object.assign(new CSchemeColor(), { id: schemeColorNames.indexOf(value) });
  if (name === 'prstClr') return Object.assign(new CPrstColor(), { id: value });
  const color = new CRGBColor();
  // The value is read as hexadecimal: FF8000 splits into 255, 128 and 0. What cannot be read gives
  // 0, which is black.
  const number = Number.parseInt(value, 16) || 0;
  color.setColor(number >> 16, (number >> 8) & 255, number & 255);
  return color;
}

/**
 * The pattern must be global, or matchAll throws; its first group is the modifier's name and its
 * second the number.
 */
function modifiersIn(text: string, pattern: RegExp, nameOf = (name: string): string => name): CColorModifiers {
  const mods = new CColorModifiers();
  for (const [, name = '', value] of text.matchAll(pattern)) mods.addMod(nameOf(name), Number(value));
  return mods;
}

function colorIn(text: string): CUniColor | null {
  const found = /<a:(srgbClr|schemeClr|sysClr|prstClr)\b([^>]*?)(?:\/>|>([\s\S]*?)<\/a:\1>)/.exec(text);
  if (!found) return null;
  const [, name = '', own = '', inner = ''] = found;
  // A system color has a name in val and its hexadecimal digits in lastClr, so lastClr is asked
  // first.
  const value = (/\blastClr="([^"]*)"/.exec(own) ?? /\bval="([^"]*)"/.exec(own))?.[1] ?? '';
  const color = CreateUniColorOf(kindOf(name, value));
  color.Mods = modifiersIn(inner, /<a:(\w+)\b[^>]*\bval="(-?\d+)"/g);
  return color;
}

/** Reads the step of an effect that changes a color. */
export function tintOf(step: string, drawing: CGraphicObjectBase): Tint | null {
  const name = /<p:attrName>([^<]*)</.exec(step)?.[1] ?? '';
  // This counts for ppt_c alone: a drawing without a visible fill takes the color in its text.
  const isOfText = step.includes('<p:txEl>') || !drawing.brush?.isVisible();
  // Of something that is done with, all of it takes one color.
  const side = name === 'ppt_c' ? (isOfText ? 'text' : 'fill') : sides[name];
  if (!side) return null;
  const color = colorIn(/<p:to>([\s\S]*?)<\/p:to>/.exec(step)?.[1] ?? '');
  if (color) {
    // A scheme color depends on the drawing's color context, so it is worked out before turn reads
    // RGBA. From then on turn ignores the color it is given.
    color.Calculate(...drawing.getColorContext());
    return { side, turn: () => color.RGBA };
  }
  const [, change = ''] = /<p:by>\s*<p:hsl\b([^>]*)>/.exec(step) ?? [];
  const mods = modifiersIn(
    change,
    /\b([hsl])="(-?\d+)"/g,
    (name) => ({ h: 'hueOff', s: 'satOff', l: 'lumOff' })[name]!,
  );
  // Neither a target color nor a shift of hue, saturation or luminance: there is nothing to paint.
  if (!mods.Mods.length) return null;
  return {
    side,
    turn: ({ R, G, B, A }) => {
      // Apply changes the color it gets, so it works on a copy.
      const turned = { R, G, B, A };
      mods.Apply(turned);
      return turned;
    },
  };
}

function mix(from: Readonly<RGBA>, to: Readonly<RGBA>, share: number): RGBA {
  const channel = (name: keyof RGBA): number => Math.round(from[name] + (to[name] - from[name]) * share);
  return { R: channel('R'), G: channel('G'), B: channel('B'), A: channel('A') };
}

/** What has no fill takes one on. */
function tintedFill(fill: CUniFill | null | undefined, { turn }: Tint, share: number): CUniFill {
  const own = fill?.isVisible() ? fill.getRGBAColor() : null;
  const from = own && { R: own.R, G: own.G, B: own.B, A: fill!.transparent ?? own.A };
  // Without a visible fill, turn starts from white, and the mix from the target color with alpha
  // 0. So only the opacity grows: halfway to 255 it is 128.
  const to = turn(from ?? { R: 255, G: 255, B: 255, A: 255 });
  const { R, G, B, A } = mix(from ?? { ...to, A: 0 }, to, share);
  return CreateSolidFillRGBA(R, G, B, A);
}

/** Paints a drawing, or a paragraph of it, while it has a part of another color. */
export function paintTinted(
  graphics: CGraphicsBase,
  drawing: CGraphicObjectBase,
  tint: Tint,
  share: number,
  draw: () => void,
): void {
  const { brush, pen } = drawing;
  const { textTint } = graphics;
  if (tint.side === 'fill') drawing.brush = tintedFill(brush, tint, share);
  else if (tint.side === 'text')
    graphics.textTint = (color) => {
      // A tint that is already set on the graphics goes first, and this one builds on its result.
      const own = textTint?.(color) ?? color;
      return mix(own, tint.turn(own), share);
    };
  else if (pen) {
    // The fill is set on a duplicate, since the former pen is put back after drawing.
    drawing.pen = pen.createDuplicate();
    drawing.pen.Fill = tintedFill(pen.Fill, tint, share);
  }
  draw();
  Object.assign(drawing, { brush, pen });
  graphics.textTint = textTint;
}
