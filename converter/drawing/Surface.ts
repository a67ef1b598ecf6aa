import type { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import type { FontStyle } from '../fonts/FontLibrary.ts';
import type { Pixels } from '../pictures/Pixels.ts';
import type { Path } from './Path.ts';

// What print streams, metafiles and SVG pictures draw on. Colours are red·65536 + green·256 + blue, alphas 0 to 1,
// lengths in the units of the current transform.

export interface SolidPaint {
  kind: 'solid';
  color: number;
  alpha: number;
}

export interface GradientStop {
  position: number;
  color: number;
  alpha: number;
}

export interface GradientPaint {
  kind: 'linear' | 'radial';
  stops: readonly GradientStop[];
  /** Start and end: the points of a line, or the centres and radii of two circles. */
  from: { x: number; y: number; r: number };
  to: { x: number; y: number; r: number };
  /** What lies beyond the two ends; without a word the last colours go on. */
  spread?: 'reflect' | 'repeat';
  /** From the gradient's own coordinates to those of the path. */
  transform?: CMatrix;
}

/** A picture over a rectangle, once or again and again, every other tile mirrored where it says so. */
export interface PicturePaint {
  kind: 'picture';
  picture: Picture;
  x: number;
  y: number;
  w: number;
  h: number;
  isTiled: boolean;
  mirrorX: boolean;
  mirrorY: boolean;
  alpha: number;
  /** From the picture's own coordinates to those of the path. */
  transform?: CMatrix;
}

/** A small square of two colours, again and again. A colour of alpha 0 is left out. */
export interface HatchPaint {
  kind: 'hatch';
  /** Rows of pixels, 0 for the first colour. */
  mask: Uint8Array;
  /** The side of a pixel. */
  pixel: number;
  first: SolidPaint;
  second: SolidPaint;
}

export type Paint = SolidPaint | GradientPaint | PicturePaint | HatchPaint;

export const LineCap = { Flat: 0, Round: 1, Square: 2 } as const;
export const LineJoin = { Miter: 0, Round: 1, Bevel: 2 } as const;

export interface Pen {
  paint: Paint;
  /** 0 for the thinnest line there is. */
  width: number;
  dash?: readonly number[] | null;
  dashStart?: number;
  cap?: number;
  join?: number;
  miterLimit?: number;
}

/** A picture that is ready to be drawn any number of times. */
export interface Picture {
  /** The size that it says it has, in millimetres. */
  readonly width: number;
  readonly height: number;
}

export interface TextFont extends FontStyle {
  name: string;
  /** The size of the em square. */
  size: number;
}

/** The clips in force, innermost first. Whoever adds one can put an earlier state back. */
export interface Clip {
  readonly outer: Clip | null;
}

/** How what is drawn mixes with what lies below it. */
export type BlendMode = 'Normal' | 'Multiply' | 'Screen' | 'Darken' | 'Lighten' | 'Difference';

export interface Surface {
  /** From the coordinates of what is drawn to those of the surface. It is replaced, never changed. */
  transform: CMatrix;
  clips: Clip | null;
  clip(path: Path, isEvenOdd?: boolean): void;
  fill(path: Path, paint: Paint, isEvenOdd?: boolean): void;
  stroke(path: Path, pen: Pen): void;
  drawPicture(picture: Picture, x: number, y: number, w: number, h: number, alpha: number, blend?: BlendMode): void;
  /** A picture made of pixels, and one of a file's bytes; nothing for a file that cannot be shown. */
  pictureOfPixels(pixels: Pixels): Picture;
  pictureOfFile(bytes: Uint8Array): Picture | undefined;
  /** A picture that is drawn, on a surface of its size in millimetres. */
  pictureOfDrawing(width: number, height: number, draw: (surface: Surface) => void): Picture;
  /** Draws a text with its start at a point, and answers how far it went. Distances, where given, replace the font's own. */
  drawText(text: string, x: number, y: number, font: TextFont, paint: Paint, advances?: readonly number[]): number;
  measureText(text: string, font: TextFont): number;
  /** How far a font reaches above and below its line, in parts of its size. */
  metricsOf(font: TextFont): { ascent: number; descent: number };
  /** Draws all that `draw` draws as one thing of an alpha. */
  group(alpha: number, draw: (surface: Surface) => void): void;
}
