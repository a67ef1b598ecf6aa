import type { Picture } from '../drawing/Surface.ts';
import type { Reference } from './PdfFile.ts';

/** A picture in the PDF, drawn in a unit square: pixels or a drawing of its own. */
export class PdfPicture implements Picture {
  constructor(
    readonly name: string,
    readonly reference: Reference,
    /** Millimetres. */
    readonly width: number,
    readonly height: number,
    /** It is made of lines, texts and pictures rather than of pixels. */
    readonly isDrawing = false,
  ) {}
}
