/** How long the editor rests between two slides after a change of the theme, in milliseconds. */
export const recalcSlideInterval = 30;

export type Timer = ReturnType<typeof setTimeout> | null;

interface ThemedSlide {
  recalculate(): void;
}

/** The presentation, as far as the redraw asks it, with the timers that are pending. */
export interface RedrawnPresentation {
  readonly DrawingDocument: { OnRecalculateSlide(index: number): void } | null;
  GetSlideIndex(slide: ThemedSlide): number;
  startChangeThemeTimeOutId: Timer;
  backChangeThemeTimeOutId: Timer;
  forwardChangeThemeTimeOutId: Timer;
}

/**
 * Redraws the slides after a change of the theme, one after the other, from the one that is shown outwards. `order` tells
 * which slide comes where; `position` is a place in it. The direction is 0 for the start, 1 on the way forward and -1
 * on the way back.
 */
export function redrawSlide(
  slide: ThemedSlide | null | undefined,
  presentation: RedrawnPresentation,
  order: readonly number[],
  position: number,
  direction: number,
  slides: readonly ThemedSlide[],
): void {
  if (slide) {
    slide.recalculate();
    presentation.DrawingDocument?.OnRecalculateSlide(presentation.GetSlideIndex(slide));
  }
  const goOn = (step: -1 | 1): Timer => {
    const next = position + step;
    if (next < 0 || next >= order.length) return null;
    const redraw = () => redrawSlide(slides[order[next]!], presentation, order, next, step, slides);
    return setTimeout(redraw, recalcSlideInterval);
  };
  if (direction <= 0) presentation.backChangeThemeTimeOutId = goOn(-1);
  if (direction >= 0) presentation.forwardChangeThemeTimeOutId = goOn(1);
  if (direction === 0) presentation.startChangeThemeTimeOutId = null;
}
