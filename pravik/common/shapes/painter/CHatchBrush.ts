import { createSurface, type Surface, type SurfaceContext, surfacesAge } from '../../fonts/surfaces.ts';
import { isSameColor, type RendererColor, setColor } from '../../graphics/CPen.ts';
import { global_hatch_data, global_hatch_offsets, HATCH_TX_SIZE } from './hatchData.ts';

const pixelCount = HATCH_TX_SIZE * HATCH_TX_SIZE;

/** The texture of a pattern fill in two colours, made anew only when a colour changes. */
export class CHatchBrush {
  Name = '';
  readonly age = surfacesAge;
  Canvas: Surface | null = null;
  Ctx: SurfaceContext | null = null;
  /** RGBA, rows from the top. */
  Data: Uint8ClampedArray<ArrayBuffer> | null = null;
  fgClr: RendererColor = { R: -1, G: -1, B: -1, A: 255 };
  bgClr: RendererColor = { R: -1, G: -1, B: -1, A: 255 };

  Create(name: string): void {
    this.Name = global_hatch_offsets[name] === undefined ? 'cross' : name;
    this.Data = new Uint8ClampedArray(4 * pixelCount);
    if ((globalThis as { NATIVE_EDITOR_ENJINE?: boolean }).NATIVE_EDITOR_ENJINE) return;
    const surface = createSurface(HATCH_TX_SIZE, HATCH_TX_SIZE);
    this.Canvas = surface?.canvas ?? null;
    this.Ctx = surface?.context ?? null;
  }

  /** Makes sure that the texture has a foreground and a background colour. */
  CheckColors(r: number, g: number, b: number, a: number, br: number, bg: number, bb: number, ba: number): void {
    const { Data, fgClr, bgClr } = this;
    if (!Data || (isSameColor(fgClr, r, g, b, a) && isSameColor(bgClr, br, bg, bb, ba))) return;
    setColor(fgClr, r, g, b, a);
    setColor(bgClr, br, bg, bb, ba);
    const mask = global_hatch_offsets[this.Name]! * pixelCount;
    const front = [r, g, b, a];
    const back = [br, bg, bb, ba];
    for (let i = 0; i < pixelCount; i++) Data.set(global_hatch_data[mask + i] === 0 ? front : back, 4 * i);
    this.Ctx?.putImageData(new ImageData(Data, HATCH_TX_SIZE, HATCH_TX_SIZE), 0, 0);
  }
}

const brushes = new Map<string, CHatchBrush>();

/** The brush of a pattern in two colours: one for each pattern. */
export function GetHatchBrush(name: string, front: RendererColor, back: RendererColor): CHatchBrush {
  let brush = brushes.get(name);
  if (brush?.age !== surfacesAge) {
    brush = new CHatchBrush();
    brush.Create(name);
    brushes.set(name, brush);
  }
  brush.CheckColors(front.R, front.G, front.B, front.A, back.R, back.G, back.B, back.A);
  return brush;
}
