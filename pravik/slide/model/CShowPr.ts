import type { CUniColor } from '../../common/format/colors/CUniColor.ts';

/** Which slides are shown: all, a range of their numbers, or those of a show with a number of its own. */
export interface ShownSlides {
  showAll: boolean | null;
  range: { start: number; end: number } | null;
  custShow: number | null;
}

/** How a presentation is shown. */
export class CShowPr {
  loop: boolean | null = null;
  showAnimation: boolean | null = null;
  showNarration: boolean | null = null;
  useTimings: boolean | null = null;
  /** In a window, to one person. */
  browse = false;
  /** To an audience. */
  present = false;
  /** By itself: it begins anew after so many milliseconds without a touch. */
  kiosk: { restart: number | null } | null = null;
  penClr: CUniColor | null = null;
  show: ShownSlides | null = null;

  /** The slides that are shown, to be told. */
  obtainShow(): ShownSlides {
    this.show ??= { showAll: null, range: null, custShow: null };
    return this.show;
  }
}
