/** A colour as renderers keep it; a channel of −1 equals no colour, so that the next one is always set. */
export interface RendererColor {
  R: number;
  G: number;
  B: number;
  A: number;
}

const black = (): RendererColor => ({ R: 0, G: 0, B: 0, A: 255 });

export const isSameColor = (color: RendererColor, r: number, g: number, b: number, a: number): boolean =>
  color.R === r && color.G === g && color.B === b && color.A === a;

export function setColor(color: RendererColor, r: number, g: number, b: number, a: number): void {
  color.R = r;
  color.G = g;
  color.B = b;
  color.A = a;
}

export class CPen {
  Color = black();
  /** Millimetres. */
  LineWidth = 0.26458;
}

export class CBrush {
  Color1 = black();
  Color2 = black();
}
