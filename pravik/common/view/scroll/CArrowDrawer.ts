import { type ColorChannels, RgbaHexToRGBA } from '../../base/hexColor.ts';
import { ArrowType, type ScrollSettings } from './settings.ts';

/** Which way each arrow points. */
const directions = {
  [ArrowType.ARROW_TOP]: [0, -1],
  [ArrowType.ARROW_BOTTOM]: [0, 1],
  [ArrowType.ARROW_LEFT]: [-1, 0],
  [ArrowType.ARROW_RIGHT]: [1, 0],
} as const;
type Arrow = keyof typeof directions;

type ArrowSettings = Pick<ScrollSettings, 'arrowColor' | 'slimScroll' | 'fadeInFadeOutDelay'>;

/** Draws the arrow buttons of a scroll bar. The arrows are kept as pictures, made anew when the size changes. */
export class CArrowDrawer {
  Size = 16;
  SizeW = 16;
  SizeH = 16;
  SizeNaturalW = this.SizeW;
  SizeNaturalH = this.SizeH;
  ColorGradStart: ColorChannels;
  /** The colour in which the pictures are drawn; null before the first. */
  InstalledColorGradStart: ColorChannels | null = null;
  IsDrawBorderInNoneMode = false;
  IsDrawBorders = true;
  /** The length of an arrow's base in view pixels. */
  pxCount: number;
  ImageLeft: HTMLCanvasElement | null = null;
  ImageTop: HTMLCanvasElement | null = null;
  ImageRight: HTMLCanvasElement | null = null;
  ImageBottom: HTMLCanvasElement | null = null;
  fadeInFadeOutDelay: number;

  constructor(settings: ArrowSettings) {
    this.ColorGradStart = RgbaHexToRGBA(settings.arrowColor);
    this.pxCount = settings.slimScroll ? 4 : 6;
    this.fadeInFadeOutDelay = settings.fadeInFadeOutDelay || 30;
  }

  /** Takes the size of the buttons in device pixels. */
  InitSize(width: number, height: number, ratio: number): void {
    const natural = [Math.round(width / ratio), Math.round(height / ratio)] as const;
    const { ColorGradStart: color, InstalledColorGradStart: installed } = this;
    const isSameColor = installed && color.R === installed.R && color.G === installed.G && color.B === installed.B;
    if (isSameColor && this.SizeW === width && this.SizeH === height) return;
    this.SizeW = width;
    this.SizeH = height;
    this.Size = Math.min(width, height);
    [this.SizeNaturalW, this.SizeNaturalH] = natural;
    this.InstalledColorGradStart = { ...color };
    this.ImageTop = this.picture(ArrowType.ARROW_TOP, ratio);
    this.ImageBottom = this.picture(ArrowType.ARROW_BOTTOM, ratio);
    this.ImageLeft = this.picture(ArrowType.ARROW_LEFT, ratio);
    this.ImageRight = this.picture(ArrowType.ARROW_RIGHT, ratio);
  }

  /** An arrow in the middle of its button, built of lines so that it is sharp at every pixel ratio. */
  private picture(arrow: Arrow, ratio: number): HTMLCanvasElement {
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, this.SizeW);
    canvas.height = Math.max(1, this.SizeH);
    const context = canvas.getContext('2d')!;
    const { R, G, B } = this.ColorGradStart;
    context.fillStyle = `rgb(${R}, ${G}, ${B})`;
    const [dx, dy] = directions[arrow];
    const base = Math.max(2, Math.round(this.pxCount * ratio));
    const lines = Math.ceil(base / 2);
    const length = dx === 0 ? canvas.height : canvas.width;
    const breadth = dx === 0 ? canvas.width : canvas.height;
    const start = Math.round((length - lines) / 2);
    for (let line = 0; line < lines; line++) {
      // The first line is the base for an arrow that points forward, the tip for the other.
      const size = base - 2 * (dx + dy > 0 ? line : lines - 1 - line);
      const side = (breadth - base) / 2 + (base - size) / 2;
      if (dx === 0) context.fillRect(Math.round(side), start + line, size, 1);
      else context.fillRect(start + line, Math.round(side), 1, size);
    }
    return canvas;
  }

  image(arrow: ArrowType): HTMLCanvasElement | null {
    switch (arrow) {
      case ArrowType.ARROW_TOP:
        return this.ImageTop;
      case ArrowType.ARROW_BOTTOM:
        return this.ImageBottom;
      case ArrowType.ARROW_LEFT:
        return this.ImageLeft;
      case ArrowType.ARROW_RIGHT:
        return this.ImageRight;
      default:
        return null;
    }
  }
}
