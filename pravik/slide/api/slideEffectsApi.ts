import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import {
  historydescription_Presentation_ChangeEffects,
  historydescription_Presentation_ChangeTransition,
} from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CKweSlideTransition } from '../model/CKweSlideTransition.ts';
import type { Slide } from '../model/Slide.ts';
import { type Animation, addClickEffect, getAnimations, removeEffects } from '../timing/slideEffects.ts';
import type { kwe_slides_api } from './kwe_slides_api.ts';

/** Milliseconds that a slide takes to come in. */
const usualDuration = 700;

const elementOf = ({ transition }: Slide): string | null => transition?.fillXmlParams([], []) ?? null;

/** The places of the paragraphs with a text. Those of a table have none of their own. */
const paragraphsOf = (drawing: CGraphicObjectBase): number[] =>
  (drawing.getDocContent()?.Content ?? []).flatMap((one, index) =>
    one.IsParagraph() && one.GetText().trim() ? [index] : [],
  );

function animate(slide: Slide, drawing: number, animation: Animation, paragraphs: readonly number[]): void {
  if (animation === 'go') addClickEffect(slide, drawing, 'fadeOut');
  else if (animation === 'come') {
    removeEffects(slide, drawing, 'comeByParagraph');
    addClickEffect(slide, drawing, 'fadeIn');
  } else if (paragraphs.length) {
    removeEffects(slide, drawing, 'come');
    for (const paragraph of paragraphs) addClickEffect(slide, drawing, 'fadeIn', paragraph);
  }
}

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

  /** After so many seconds the next slide follows the current one by itself; null where it waits for a click. */
  kwe_getSlideTime(): number | null {
    const { SlideAdvanceAfter, SlideAdvanceDuration = 0 } = this.getChosenSlides()[0]?.transition ?? {};
    return SlideAdvanceAfter ? SlideAdvanceDuration / 1000 : null;
  },
  /** For the chosen slides. */
  kwe_setSlideTime(seconds: number | null, slides?: readonly Slide[]): void {
    this.presentation?.changeDrawings(historydescription_Presentation_ChangeTransition, () => {
      for (const slide of slides ?? this.getChosenSlides()) {
        const transition = slide.transition?.createDuplicate() ?? new CKweSlideTransition();
        transition.SlideAdvanceAfter = seconds !== null;
        transition.SlideAdvanceDuration = (seconds ?? 0) * 1000;
        if (seconds === null) transition.SlideAdvanceOnMouseClick = true;
        slide.applyTransition(transition);
      }
    });
  },
  /** Lets all slides give way as the current one does. */
  kwe_setSlideTimeForAll(): void {
    this.kwe_setSlideTime(this.kwe_getSlideTime(), this.presentation?.Slides);
  },

  getDrawingsToAnimate(): [slide: Slide, drawings: CGraphicObjectBase[]] | null {
    const slide = this.presentation?.Slides[this.presentation.CurPage];
    const drawings = slide?.graphicObjects.getSelectedArray().filter((drawing) => slide.cSld.spTree.includes(drawing));
    return slide && drawings?.length ? [slide, drawings] : null;
  },
  /** What all selected drawings do in a show; null where there are none. */
  kwe_getAnimations(): Animation[] | null {
    const found = this.getDrawingsToAnimate();
    if (!found) return null;
    const [slide, drawings] = found;
    const [first, ...others] = drawings.map((drawing) => getAnimations(slide, drawing.getFormatId() ?? -1));
    return [...first!].filter((animation) => others.every((one) => one.has(animation)));
  },
  /** A group does not come as its drawings did, nor do these as it did: who changes one into the other hears of that. */
  tellLostAnimations(change: () => void): void {
    const isAnimated = (): boolean => {
      const [slide, drawings = []] = this.getDrawingsToAnimate() ?? [];
      return drawings.some((drawing) => getAnimations(slide!, drawing.getFormatId() ?? -1).size > 0);
    };
    const wasAnimated = isAnimated();
    change();
    const { ID, Level } = c_oKweError;
    if (wasAnimated && !isAnimated()) this.sendEvent('kwe_onError', ID.AnimationsLeft, Level.NoCritical);
  },
  /** Whether a selected drawing has paragraphs that can come one by one. */
  kwe_canAnimateParagraphs(): boolean {
    return this.getDrawingsToAnimate()?.[1].some((drawing) => paragraphsOf(drawing).length > 0) ?? false;
  },
  /** Lets the selected drawings come or go with a click each, behind what happens already; without a word, they just stay. */
  kwe_animate(animation: Animation | null): void {
    const found = this.getDrawingsToAnimate();
    if (!found) return;
    const [slide, drawings] = found;
    this.presentation?.changeDrawings(historydescription_Presentation_ChangeEffects, () => {
      for (const drawing of drawings) {
        const number = drawing.getFormatId();
        if (!number) continue;
        if (!animation) removeEffects(slide, number);
        else if (!getAnimations(slide, number).has(animation)) animate(slide, number, animation, paragraphsOf(drawing));
      }
    });
  },
});
