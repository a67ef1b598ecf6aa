/*
 * Paints a drawing's picture while it is being cropped, in layers where each covers the one
 * before. Pictures go through `OverlayObject` and the painter's `Graphics`; the shade, the outline
 * and the grips go straight to the canvas context behind it. All rectangles are in the drawing's
 * own millimetres, and `marks.matrixOf` or `painter.toScreen` carries them to the page or the
 * screen.
 */
import { CSrcRect } from '../../format/fills/CSrcRect.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';
import type { CAutoshapeTrack } from '../overlay/CAutoshapeTrack.ts';
import { OverlayObject } from '../tracks/OverlayObject.ts';
import type { CropMarks } from './CropMarks.ts';
import { handlePlaces, heightOf, type Sides, widthOf } from './cropSides.ts';

const shade = 'rgba(0, 0, 0, 0.5)';
const [dark, light] = ['#202020', '#ffffff'];
/** From end to end, in pixels. */
const gripLength = 14;
const gripWidth = 5;
const dotRadius = 5;

/** The part of the picture that lies under a rectangle. */
function partUnder(seen: Sides, picture: Sides): CSrcRect {
  // The result is in percent of the picture's size. With a picture from 0 to 200 and `seen` from
  // 50 to 150, `w` is 2, so left becomes 25 and right 75.
  const [w, h] = [widthOf(picture) / 100, heightOf(picture) / 100];
  const { left, top } = picture;
  return new CSrcRect((seen.left - left) / w, (seen.top - top) / h, (seen.right - left) / w, (seen.bottom - top) / h);
}

/** A part of a drawing's picture as a fill. */
function pictureFill(drawing: CGraphicObjectBase, part: CSrcRect): CUniFill {
  // The source rectangle is changed on a duplicate, since the drawing keeps using its own fill.
  const picture = drawing.getBlipFill()!.createDuplicate();
  picture.srcRect = part;
  picture.tile = undefined;
  picture.stretch = undefined;
  const fill = drawing.brush?.fill === drawing.getBlipFill() ? drawing.brush!.createDuplicate() : new CUniFill();
  fill.fill = picture;
  return fill;
}

/** The whole picture in the shade, what the crop leaves of it in the light, and the handles of both. */
export function drawCrop(painter: CAutoshapeTrack, marks: CropMarks): void {
  const { drawing, frame, picture, seen } = marks;
  const { Graphics: graphics, m_oContext: context, ratio } = painter;
  const alpha = graphics.globalAlpha;
  // The painter's `Graphics` is shared and set to half transparency for previews, so the old value
  // is kept and put back after the second picture.
  graphics.put_GlobalAlpha(true, 1);
  const paint = (sides: Sides, brush: CUniFill, pen: CLn | null, hasOutline: boolean): void => {
    const geometry = hasOutline ? (drawing.getTrackGeometry()?.createDuplicate() ?? null) : null;
    new OverlayObject(geometry, widthOf(sides), heightOf(sides), brush, pen, marks.matrixOf(sides)).draw(graphics);
  };
  paint(picture, pictureFill(drawing, new CSrcRect(0, 0, 100, 100)), null, false);
  const place = (x: number, y: number): readonly [number, number] => painter.toScreen(drawing.transform, x, y);
  const trace = (points: readonly (readonly [number, number])[]): void => {
    context.beginPath();
    for (const point of points) context.lineTo(...place(...point));
  };
  // `place` already yields screen pixels, so any transform still set would apply twice. Restoring
  // also drops the line styles set inside.
  const inPixels = (draw: () => void): void => {
    context.save();
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.globalAlpha = 1;
    draw();
    context.restore();
  };
  inPixels(() => {
    trace(handlePlaces(picture));
    context.fillStyle = shade;
    context.fill();
  });
  // This must follow the shade, or the part that stays would be darkened too.
  paint(frame, pictureFill(drawing, partUnder(seen, picture)), drawing.pen, true);
  graphics.put_GlobalAlpha(true, alpha);

  // In millimetres, because grip ends are added to places in the drawing before `trace` converts
  // them.
  const short = drawing.convertPixToMM(gripLength);
  inPixels(() => {
    trace(handlePlaces(frame));
    context.closePath();
    context.lineWidth = Math.round(ratio);
    context.strokeStyle = dark;
    context.stroke();
    context.lineJoin = 'miter';
    context.lineCap = 'square';
    const center = [(frame.left + frame.right) / 2, (frame.top + frame.bottom) / 2] as const;
    for (const { grip, x, y } of marks.grips) {
      if (grip.of === 'picture') {
        context.beginPath();
        context.arc(...place(x, y), dotRadius * ratio, 0, 2 * Math.PI);
        // A frame grip drawn earlier in the loop leaves its own width behind. The stroke is dark
        // either way.
        context.lineWidth = Math.round(ratio);
        context.fillStyle = light;
        context.fill();
        context.stroke();
        continue;
      }
      // A corner runs along both of its sides, a handle between two corners along its own.
      const isAcross = grip.handle === 1 || grip.handle === 5;
      // The signs point inwards: at the upper right corner, `toX` is negative and `toY` positive.
      const [toX, toY] = [Math.sign(center[0] - x) * short, Math.sign(center[1] - y) * short];
      const points: (readonly [number, number])[] =
        grip.handle % 2 === 0
          ? [
              [x + toX, y],
              [x, y],
              [x, y + toY],
            ]
          : isAcross
            ? [
                [x - short / 2, y],
                [x + short / 2, y],
              ]
            : [
                [x, y - short / 2],
                [x, y + short / 2],
              ];
      // The wide light stroke goes first and the dark one over it: 7 and 4 pixels at ratio 1,
      // which leaves a light rim of 1.5 on either side.
      for (const [color, width] of [
        [light, gripWidth + 2],
        [dark, gripWidth - 1],
      ] as const) {
        trace(points);
        context.strokeStyle = color;
        context.lineWidth = width * ratio;
        context.stroke();
      }
    }
  });
}
