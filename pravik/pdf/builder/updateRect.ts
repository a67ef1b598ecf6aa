/*
 * Measures the annotation under the given rectangle with history off, puts its old state back, and
 * only then sets the final rectangle and insets with history on, so that undo leads from the end
 * straight to the state before. The caller's array is overwritten with the result.
 */
import { History } from '../../common/base/globals.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CPdfAnnot } from '../annotations/CPdfAnnot.ts';

/** Fits the rectangle of an ellipse, and how far that lies inside it, to what is drawn. */
export function updateRect(annot: CPdfAnnot, rect: number[]): void {
  const line = annot.GetBorderWidth() * g_dKoef_pt_to_mm;
  const { _rect: before, _rectDiff } = annot;
  const differenceBefore = [..._rectDiff];
  History.StartNoHistoryMode?.();
  try {
    annot.SetRect(rect);
    annot.SetRectangleDiff([0, 0, 0, 0]);
    annot.recalcBounds();
    annot.recalcGeometry();
    annot.Recalculate(true);
  } finally {
    History.EndNoHistoryMode?.();
  }
  const { l, t, r, b } = annot.bounds;
  const figure = annot.getRectBounds();
  const inPoints = (values: readonly number[]): number[] => values.map((value) => value / g_dKoef_pt_to_mm);
  const final = inPoints([l - line, t - line, r + line, b + line]);
  const difference = inPoints([figure.l - l + line, figure.t - t + line, r - figure.r + line, b - figure.b + line]);
  for (const [side, value] of final.entries()) rect[side] = value;
  annot._rect = before;
  annot._rectDiff = differenceBefore;
  annot.SetRect(final);
  annot.SetRectangleDiff(difference);
}
