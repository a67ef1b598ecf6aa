import {
  historydescription_Presentation_ChangeEffects,
  historydescription_Presentation_ChangeTransition,
} from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
import type { Slide } from '../model/Slide.ts';
import { addClickEffect, removeEffects } from '../timing/slideEffects.ts';
import type { kwe_slides_api } from './kwe_slides_api.ts';

/** Milliseconds that a slide takes to come in. */
const usualDuration = 700;

/** What happens in a show: how slides come in, and which drawings come and go with a click. */
export const slideEffectsApi = methodsOf<kwe_slides_api>()({
  /** The element that stands for the way in which the current slide comes in; null for none. */
  kwe_getTransition(): string | null {
    return this.getChosenSlides()[0]?.transition?.fillXmlParams([], []) ?? null;
  },
  /** For the chosen slides, or for all. */
  kwe_setTransition(element: string | null, isForAll = false): void {
    const { presentation } = this;
    const slides = isForAll ? (presentation?.Slides ?? []) : this.getChosenSlides();
    presentation?.changeDrawings(historydescription_Presentation_ChangeTransition, () => {
      for (const slide of slides) {
        const transition = slide.transition?.createDuplicate() ?? new CKweSlideTransition();
        const { SlideAdvanceAfter, SlideAdvanceDuration, SlideAdvanceOnMouseClick } = transition;
        const next = new CKweSlideTransition();
        // When the next slide follows is another matter.
        Object.assign(next, { SlideAdvanceAfter, SlideAdvanceDuration, SlideAdvanceOnMouseClick });
        next.TransitionDuration = usualDuration;
        if (element) next.parseXmlParameters(element, [], []);
        slide.applyTransition(next);
      }
    });
  },

  getDrawingsToAnimate(): [slide: Slide, drawings: CGraphicObjectBase[]] | null {
    const slide = this.presentation?.Slides[this.presentation.CurPage];
    const drawings = slide?.graphicObjects.getSelectedArray().filter((drawing) => slide.cSld.spTree.includes(drawing));
    return slide && drawings?.length ? [slide, drawings] : null;
  },
  kwe_canAnimate(): boolean {
    return this.getDrawingsToAnimate() !== null;
  },
  /** Lets the selected drawings come or go with a click each, behind what happens already; without a name, they just stay. */
  kwe_animate(name: 'fadeIn' | 'fadeOut' | null, isByParagraph = false): void {
    const found = this.getDrawingsToAnimate();
    if (!found) return;
    const [slide, drawings] = found;
    this.presentation?.changeDrawings(historydescription_Presentation_ChangeEffects, () => {
      for (const drawing of drawings) {
        const number = drawing.getFormatId();
        if (!number) continue;
        if (!name) removeEffects(slide, number);
        else if (!isByParagraph) addClickEffect(slide, number, name);
        else
          for (const [index, paragraph] of (drawing.getDocContent()?.Content ?? []).entries())
            if (paragraph.GetText().trim()) addClickEffect(slide, number, name, index);
      }
    });
  },
});
