import { g_fontManager } from '../../base/globals.ts';
import { CGraphics } from '../../graphics/canvas/CGraphics.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';

/** Pictures of drawings are finer than screens were for long: so many of their pixels stand for one of a page. */
export const pictureFineness = 2;
const pixelsPerMM = pictureFineness * (96 / 25.4);
const mostPixels = 4000;

/** True while a drawing is rendered to a picture: marks that only the screen shows are left out then. */
export let IsShapeToImageConverter = false;

export interface DrawingImage {
  /** The picture as a data address. */
  ImageUrl: string;
  ImageNative: { width: number; height: number };
}

/** The part of the page that the picture of a drawing shows, and its size in pixels; null where there is nothing to see. */
export function imageFrame(
  drawing: CGraphicObjectBase,
): { l: number; t: number; scale: number; width: number; height: number } | null {
  drawing.recalculate();
  const { l, t, w, h } = drawing.getBoundsByDrawing(true);
  if (!(w > 0 || h > 0)) return null;
  const scale = Math.min(pixelsPerMM, mostPixels / Math.max(w, h));
  const [width, height] = [w, h].map((length) => Math.max(1, Math.ceil(length * scale))) as [number, number];
  return { l, t, scale, width, height };
}

/** Renders a drawing to a picture; null where there is nothing to render on, or nothing to see. */
export function ShapeToImageConverter(
  drawing: CGraphicObjectBase,
  _page: number,
  format = 'image/png',
): DrawingImage | null {
  if (typeof document === 'undefined') return null;
  const frame = imageFrame(drawing);
  if (!frame) return null;
  const { l, t, scale, width, height } = frame;
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d');
  if (!context) return null;
  const graphics = new CGraphics();
  graphics.init(context, width, height, width / scale, height / scale);
  graphics.m_oFontManager = g_fontManager;
  const { posX, posY } = drawing;
  IsShapeToImageConverter = true;
  try {
    drawing.updatePosition(-l, -t);
    drawing.draw(graphics);
    return { ImageUrl: canvas.toDataURL(format), ImageNative: canvas };
  } catch {
    // A picture from a place whose pictures pages may not read.
    return null;
  } finally {
    IsShapeToImageConverter = false;
    drawing.posX = posX;
    drawing.posY = posY;
    drawing.putOnPage();
  }
}
