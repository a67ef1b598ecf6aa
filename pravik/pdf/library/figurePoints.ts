import type { Pdfium, Pointer } from './pdfium.ts';
import type { FigureKind } from './types.ts';

// The points of figures, as x and y in turn, in the page's own coordinates. Each kind has them in a place of its own.

type Points = readonly number[];

const bytesPerPoint = 8;

/** Reads points that the library writes side by side: asked without a place for them, it says how many there are. */
function readPoints(pdfium: Pdfium, read: (buffer: Pointer, count: number) => number): number[] {
  const count = read(0, 0);
  return pdfium.using((memory) => {
    const buffer = memory.take(bytesPerPoint * Math.max(1, count));
    if (count > 0) read(buffer, count);
    return Array.from(pdfium.heap.HEAPF32.subarray(buffer / 4, buffer / 4 + 2 * Math.max(0, count)));
  });
}

/** The lines of a figure, one for each stroke of a pen. Those that follow from its rectangle have none. */
export function readStrokes(pdfium: Pdfium, note: Pointer, kind: FigureKind): Points[] {
  const { api } = pdfium;
  if (kind === 'ink')
    return Array.from({ length: api.FPDFAnnot_GetInkListCount(note) }, (_, stroke) =>
      readPoints(pdfium, (buffer, count) => api.FPDFAnnot_GetInkListPath(note, stroke, buffer, count)),
    );
  if (kind === 'line') {
    // It has two ends, and doesn't say so.
    const ends = (buffer: Pointer): number =>
      buffer && !api.FPDFAnnot_GetLine(note, buffer, buffer + bytesPerPoint) ? 0 : 2;
    return [readPoints(pdfium, ends)];
  }
  const read =
    kind === 'freeText'
      ? (buffer: Pointer, count: number): number =>
          buffer ? api.EPDFAnnot_GetCalloutLine(note, buffer, count) : api.EPDFAnnot_GetCalloutLineCount(note)
      : (buffer: Pointer, count: number): number => api.FPDFAnnot_GetVertices(note, buffer, count);
  const points = kind === 'circle' || kind === 'square' ? [] : readPoints(pdfium, read);
  return points.length > 0 ? [points] : [];
}

export function writeStrokes(pdfium: Pdfium, note: Pointer, kind: FigureKind, strokes: readonly Points[]): void {
  const { api } = pdfium;
  if (kind === 'ink') api.FPDFAnnot_RemoveInkList(note);
  for (const points of strokes)
    pdfium.using((memory) => {
      const buffer = memory.floats(...points);
      const count = points.length / 2;
      if (kind === 'ink') api.FPDFAnnot_AddInkStroke(note, buffer, count);
      else if (kind === 'line') api.EPDFAnnot_SetLine(note, buffer, buffer + bytesPerPoint);
      else if (kind === 'freeText') {
        api.EPDFAnnot_SetCalloutLine(note, buffer, count);
        // Else, programs needn't draw it.
        api.EPDFAnnot_SetIntent(note, 'FreeTextCallout');
      } else api.EPDFAnnot_SetVertices(note, buffer, count);
    });
}
