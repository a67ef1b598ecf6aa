/*
 * Draws the grid and the guides over a slide and lets the pointer take hold of a guide. A hit
 * yields the index of a guide, and a press looks that index up again and hands the guide to a
 * TrackGuideState, which runs the drag. While that state is tracking, drawing leaves the guide to
 * it.
 */
import { editor } from '../../common/base/globals.ts';
import type { DrawingHit } from '../../common/interaction/hits/DrawingHit.ts';
import { plainPointer } from '../../common/interaction/hits/DrawingHit.ts';
import { hitSelected, hitSurface } from '../../common/interaction/hits/hitTest.ts';
import type { CAutoshapeTrack } from '../../common/interaction/overlay/CAutoshapeTrack.ts';
import type { DrawingMarks } from '../../common/interaction/overlay/DrawingMarks.ts';
import { g_mouse_button_right } from '../../common/view/pointer/events.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../../common/view/pointer/mouse.ts';
import type { Slide } from '../model/Slide.ts';
import { TrackGuideState } from './TrackGuideState.ts';
import { type CSlideGuide, GdPosToMm } from './ViewProperties.ts';

/** So near to a guide, in pixels, the pointer takes hold of it. */
const reach = 4;
const fingerReach = 14;

/** The guides and the grid over a slide. Drawings and their handles come first: a guide is taken where it is free. */
export class GuideMarks implements DrawingMarks {
  constructor(private readonly slide: Slide) {}

  /**
   * Drawing, hitting and pressing share this list, so an index from a hit fits at the press as
   * long as the guides stay the same in between. In view mode or with guides hidden it is empty,
   * and nothing can be hit.
   */
  private get guides(): readonly CSlideGuide[] {
    const { presentation } = this.slide;
    return !editor?.isViewMode && presentation?.isShowingGuides() ? presentation.getGuides() : [];
  }

  draw(painter: CAutoshapeTrack): void {
    const { slide } = this;
    const { presentation, graphicObjects } = slide;
    if (presentation?.isGridShown && !editor?.isViewMode) painter.drawGrid(presentation.getGridSpacingMM());
    const { curState } = graphicObjects;
    // Until the drag is tracked the guide is still drawn here. From then on it would otherwise
    // show twice, at its old place and at the pointer.
    const dragged = curState instanceof TrackGuideState && curState.tracked ? curState.guide : null;
    for (const guide of this.guides)
      if (guide !== dragged) painter.drawGuide(guide.isHorizontal(), GdPosToMm(guide.pos));
  }

  hit(x: number, y: number, page: number): Omit<DrawingHit, 'marks'> | null {
    const { guides, slide } = this;
    if (!guides.length) return null;
    const pixels = global_mouseEvent.isFinger ? fingerReach : reach;
    // Without a drawing document, 96 pixels count as an inch: 4 pixels give about 1.06 mm and 14
    // give about 3.7 mm.
    const limit = slide.presentation!.DrawingDocument?.GetMMPerDot(pixels) ?? (pixels * 25.4) / 96;
    const distanceOf = (guide: CSlideGuide): number => Math.abs(GdPosToMm(guide.pos) - (guide.isHorizontal() ? y : x));
    // Distance is measured across the guide, so it can be taken anywhere along its length. Where
    // several are in reach, the last in the list wins, which is also drawn last, even if another
    // is nearer.
    const index = guides.findLastIndex((guide) => distanceOf(guide) <= limit);
    if (index < 0 || hitSurface(slide, x, y, page, plainPointer)) return null;
    if (slide.graphicObjects.getSelectedArray().some((drawing) => hitSelected(drawing, x, y))) return null;
    const cursor = guides[index]!.isHorizontal() ? 'ns-resize' : 'ew-resize';
    return { drawing: null, place: 'guide', index, cursor, content: null, link: null };
  }

  press({ index }: DrawingHit, event: CMouseEventHandler, x: number, y: number): void {
    const guide = this.guides[index];
    const { graphicObjects: controller } = this.slide;
    // The selection goes with a right click too, although that starts no drag.
    controller.resetSelection();
    if (guide && event.Button !== g_mouse_button_right)
      controller.changeCurrentState(new TrackGuideState(controller, this.slide, guide, x, y));
  }
}
