import type { CCatAx, CValAx } from './axes.ts';
import type { CView3d } from './formats.ts';
import type { CDLbls, CLegend } from './texts.ts';

/** What a preset of the gallery gives a chart besides its style and its colours. */
export class CAdditionalStyleData {
  dLbls: CDLbls | null = null;
  catAx: CCatAx | null = null;
  valAx: CValAx | null = null;
  view3D: CView3d | null = null;
  legend: CLegend | null = null;
  /** Of charts of bars, in hundredths of a bar. */
  gapWidth: number | null = null;
  overlap: number | null = null;
  gapDepth: number | null = null;
}
