import { createSurface, type Surface, type SurfaceContext, surfacesAge } from '../../fonts/surfaces.ts';

/** An icon that is painted when it is first needed. */
function painted(width: number, height: number, paint: (context: SurfaceContext) => void): () => Surface | null {
  let image: Surface | null = null;
  let age: number | undefined;
  return () => {
    if (age !== surfacesAge) {
      age = surfacesAge;
      const surface = createSurface(width, height);
      if (surface) paint(surface.context);
      image = surface?.canvas ?? null;
    }
    return image;
  };
}

function anchor(context: SurfaceContext): void {
  context.strokeStyle = '#444';
  context.lineWidth = 1.5;
  context.beginPath();
  context.arc(8, 3.5, 1.75, 0, 2 * Math.PI);
  context.moveTo(8, 5.25);
  context.lineTo(8, 14);
  context.moveTo(5, 7.5);
  context.lineTo(11, 7.5);
  context.moveTo(2.5, 9.5);
  context.bezierCurveTo(3, 12.5, 5, 14, 8, 14);
  context.bezierCurveTo(11, 14, 13, 12.5, 13.5, 9.5);
  context.stroke();
}

/** The icons of the editor's marks. */
export const OverlayRasterIcons = { Anchor: { get: painted(16, 16, anchor) } };

/** Where each comment icon lies in its picture: x, y, width, height. The second four are for dense screens. */
export const g_comment_image_offsets: readonly (readonly [number, number, number, number])[] = [
  [0, 0, 21, 21],
  [21, 0, 21, 21],
  [42, 0, 21, 21],
  [63, 0, 21, 21],
  [0, 21, 42, 42],
  [42, 21, 42, 42],
  [84, 21, 42, 42],
  [126, 21, 42, 42],
];

/** A speech bubble; the odd ones are filled, and the second two hold lines for the answers. */
function bubble(context: SurfaceContext, index: number): void {
  const [x, y, size] = g_comment_image_offsets[index]!;
  const scale = size / 21;
  const isFilled = index % 2 === 1;
  context.setTransform(scale, 0, 0, scale, x, y);
  context.beginPath();
  context.moveTo(3.5, 3.5);
  context.lineTo(17.5, 3.5);
  context.lineTo(17.5, 14.5);
  context.lineTo(9.5, 14.5);
  context.lineTo(6.5, 18.5);
  context.lineTo(6.5, 14.5);
  context.lineTo(3.5, 14.5);
  context.closePath();
  context.fillStyle = isFilled ? '#ffc552' : '#fff';
  context.strokeStyle = '#a56e00';
  context.fill();
  context.stroke();
  if (index % 4 < 2) return;
  context.beginPath();
  for (const line of [7.5, 10.5]) {
    context.moveTo(6, line);
    context.lineTo(15, line);
  }
  context.stroke();
}

export const g_comment_image = {
  get: painted(168, 63, (context) => {
    for (let index = 0; index < g_comment_image_offsets.length; index++) bubble(context, index);
  }),
  get kwe_complete(): boolean {
    return this.get() !== null;
  },
};
