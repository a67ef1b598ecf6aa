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

const elementOf = ({ transition }: Slide): string | null => transition?.fillXmlParams([], []) ?? null;

/** What happens in a show: how slides come in, and which drawings come and go with a click. */
export const slideEffectsApi = methodsOf<kwe_slides_api>()({
  /** The element that stands for the way in which the current slide comes in; null for none. */
  kwe_getTransition(): string | null {
    const [slide] = this.getChosenSlides();
    return slide ? elementOf(slide) : null;
  },
  /** For the chosen slides. Those that come in so already keep their direction and their speed. */
  kwe_setTransition(element: string | null): void {
    const transition = new CKweSlideTransition();
    transition.TransitionDuration = usualDuration;
    if (element) transition.parseXmlParameters(element, [], []);
    const others = this.getChosenSlides().filter((slide) => elementOf(slide) !== element);
    this.changeTransitions(others, transition);
  },
  /** Lets all slides come in as the current one does. */
  kwe_setTransitionForAll(): void {
    const transition = this.getChosenSlides()[0]?.transition ?? new CKweSlideTransition();
    this.changeTransitions(this.presentation?.Slides ?? [], transition);
  },
  changeTransitions(slides: readonly Slide[], transition: CKweSlideTransition): void {
    this.presentation?.changeDrawings(historydescription_Presentation_ChangeTransition, () => {
      for (const slide of slides) {
        // When the next slide follows is another matter, and so is the sound that comes with this one.
        const own = slide.transition ?? new CKweSlideTransition();
        const { SlideAdvanceAfter, SlideAdvanceDuration, SlideAdvanceOnMouseClick, kept } = own;
        const others = { SlideAdvanceAfter, SlideAdvanceDuration, SlideAdvanceOnMouseClick, kept };
        const saysMore = SlideAdvanceAfter || !SlideAdvanceOnMouseClick || kept;
        const isNone = transition.fillXmlParams([], []) === null;
        if (!isNone || saysMore) slide.applyTransition(Object.assign(transition.createDuplicate(), others));
        else if (slide.transition) slide.applyTransition(null);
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
