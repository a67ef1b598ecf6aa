import { g_fontManager } from '../../base/globals.ts';
import { CGraphics } from '../../graphics/canvas/CGraphics.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';

/** Pictures of drawings are finer than screens were for long: so many of their pixels stand for one of a page. */
export const pictureFineness = 2;
const pixelsPerMM = pictureFineness * (96 / 25.4);
/** Phones have no larger canvases. */
const longestSide = 8192;
const mostPixels = 2 ** 24;
/** Lengths are not exact to the last digit. */
const tolerance = 0.01;
/** Of photos, which are many times as large without losses. */
const quality = 0.95;

/** True while a drawing is rendered to a picture: marks that only the screen shows are left out then. */
export let IsShapeToImageConverter = false;

export interface DrawingImage {
  /** The picture as a data address. */
  ImageUrl: string;
  ImageNative: { width: number; height: number };
}

/**
 * The part of the page that the picture of a drawing shows, and its size in pixels; null where there is nothing to see. A
 * whole picture is as fine as the files of those that it shows.
 */
export function imageFrame(
  drawing: CGraphicObjectBase,
  isWhole = false,
): { l: number; t: number; scale: number; width: number; height: number } | null {
  drawing.recalculate();
  const { l, t, w, h } = drawing.getBoundsByDrawing(true);
  if (!(w > 0 || h > 0)) return null;
  const wanted = isWhole ? Math.max(pixelsPerMM, drawing.getPictureFineness()) : pixelsPerMM;
  const scale = Math.min(wanted, longestSide / Math.max(w, h), Math.sqrt(mostPixels / (w * h)));
  const [width, height] = [w, h].map((length) => Math.max(1, Math.ceil(length * scale - tolerance))) as [
    number,
    number,
  ];
  return { l, t, scale, width, height };
}

/** Renders a drawing to a picture; null where there is nothing to render on, or nothing to see. */
export function ShapeToImageConverter(
  drawing: CGraphicObjectBase,
  _page: number,
  format = drawing.isPhoto() ? 'image/jpeg' : 'image/png',
  isWhole = false,
): DrawingImage | null {
  if (typeof document === 'undefined') return null;
  const frame = imageFrame(drawing, isWhole);
  if (!frame) return null;
  const { l, t, scale, width, height } = frame;
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d');
  if (!context) return null;
  if (format === 'image/jpeg') {
    // Pixels at the edge may be shown in part.
    context.fillStyle = '#fff';
    context.fillRect(0, 0, width, height);
  }
  const graphics = new CGraphics();
  graphics.init(context, width, height, width / scale, height / scale);
  graphics.m_oFontManager = g_fontManager;
  const { posX, posY } = drawing;
  IsShapeToImageConverter = true;
  try {
    drawing.updatePosition(-l, -t);
    drawing.draw(graphics);
    return { ImageUrl: canvas.toDataURL(format, quality), ImageNative: canvas };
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
