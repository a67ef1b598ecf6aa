import {
  historydescription_Presentation_AddSlide,
  historydescription_Presentation_DuplicateSlide,
  historydescription_Presentation_HideSlides,
  historydescription_Presentation_MoveSlide,
  historydescription_Presentation_RemoveSlide,
} from '../../common/base/codes/historyDescriptions.ts';
import { changestype_Drawing_Props } from '../../common/base/codes/lockChecks.ts';
import { SlideLayoutType } from '../../common/base/codes/slides.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CSpPr } from '../../common/format/shape/CSpPr.ts';
import { Ph, UniNvPr } from '../../common/format/shape/nonVisual.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { CPresentation } from './CPresentation.ts';
import { isFilledByUser } from './placeholderPrompts.ts';
import { Slide } from './Slide.ts';
import type { SlideLayout } from './SlideLayout.ts';

/** An empty placeholder that takes its place and its looks from that of the layout. */
export function createPlaceholder(source: CGraphicObjectBase): CShape {
  const shape = new CShape();
  const properties = new UniNvPr();
  const { type, idx, orient, sz } = source.getUniNvProps()!.nvPr!.ph!;
  const place = new Ph();
  place.setType(type);
  place.setIdx(idx);
  place.setOrient(orient);
  place.setSz(sz);
  properties.nvPr!.setPh(place);
  properties.cNvPr!.setName(source.getOwnName());
  shape.setBDeleted(false);
  shape.setNvSpPr(properties);
  shape.setSpPr(new CSpPr());
  shape.createTextBody();
  return shape;
}

/** Slides come, go and change places, each time as one step to undo. */
export const slideCommands = methodsOf<CPresentation>()({
  /** All layouts, those that go with the current slide first. */
  getLayouts(): readonly SlideLayout[] {
    const shown = this.getShownMaster();
    const others = this.slideMasters.filter((master) => master !== shown);
    return [...(shown ? [shown] : []), ...others].flatMap(({ sldLayoutLst }) => sldLayoutLst);
  },

  /** A slide is followed by one like it, but a title by a slide with content. The first of all is a title. */
  getNextLayout(): SlideLayout | null {
    const current = this.Slides[this.CurPage]?.Layout ?? null;
    if (current && current.type !== SlideLayoutType['title']) return current;
    const layouts = this.getShownMaster()?.sldLayoutLst ?? [];
    const usual = SlideLayoutType[this.Slides.length > 0 ? 'obj' : 'title'];
    return layouts.find(({ type }) => type === usual) ?? layouts[1] ?? layouts[0] ?? null;
  },

  createSlide(layout: SlideLayout | null): Slide {
    const slide = new Slide();
    slide.Layout = layout;
    slide.presentation = this;
    for (const [index, source] of (layout?.cSld.spTree ?? []).filter(isFilledByUser).entries())
      slide.addToSpTreeToPos(index, createPlaceholder(source));
    this.addFootersTo(slide, layout);
    return slide;
  },

  /** Shows a slide, which is the current one from now on. */
  showSlide(index: number): void {
    // Within a longer command, the layout has not come to a new slide yet.
    if (this.Pages.length !== this.Slides.length) this.updatePages();
    if (this.GoToPage(index) === undefined) return;
    this.DrawingDocument?.m_oWordControl.GoToPage(index);
    this.UpdateInterface();
  },

  changeSlides(description: number, shown: number, change: () => void): void {
    if (this.IsSelectionLocked(changestype_Drawing_Props)) return;
    this.leaveText();
    // The first slide is seen whole, too.
    this.isSizeNew ||= this.Slides.length === 0;
    this.changeDrawings(description, change, { shown });
    this.showSlide(shown);
  },

  /** Adds an empty slide behind the current one. */
  addSlide(layout?: SlideLayout | null): void {
    const at = Math.min(this.CurPage + 1, this.Slides.length);
    this.changeSlides(historydescription_Presentation_AddSlide, at, () =>
      this.insertSlide(at, this.createSlide(layout ?? this.getNextLayout())),
    );
  },

  duplicateSlide(index: number): void {
    const slide = this.Slides[index];
    if (slide) this.duplicateSlides([slide]);
  },
  /** Copies of slides, in their order, behind the last of them. The last copy is shown. */
  duplicateSlides(slides: readonly Slide[]): void {
    const at = Math.max(...slides.map((slide) => this.GetSlideIndex(slide))) + 1;
    this.changeSlides(historydescription_Presentation_DuplicateSlide, at + slides.length - 1, () => {
      for (const [offset, slide] of slides.entries()) this.insertSlide(at + offset, slide.createDuplicate());
    });
  },

  /** The last slide stays: there would be nothing to work on. */
  deleteSlide(index: number): void {
    if (this.Slides.length < 2 || !this.Slides[index]) return;
    this.changeSlides(
      historydescription_Presentation_RemoveSlide,
      Math.min(index, this.Slides.length - 2),
      () => void this.removeSlide(index),
    );
  },

  /** Removes several slides as one step to undo. One always stays. */
  deleteSlides(slides: readonly Slide[]): void {
    const going = slides.length === this.Slides.length ? slides.slice(1) : slides;
    const first = going[0] ? this.GetSlideIndex(going[0]) : -1;
    if (first < 0) return;
    const shown = Math.min(first, this.Slides.length - going.length - 1);
    this.changeSlides(historydescription_Presentation_RemoveSlide, shown, () => {
      for (const slide of going) this.removeSlide(this.GetSlideIndex(slide));
    });
  },

  /** Keeps slides out of the show, or lets them in again. */
  hideSlides(slides: readonly Slide[], isHidden: boolean): void {
    this.changeDrawings(historydescription_Presentation_HideSlides, () => {
      for (const slide of slides) if ((slide.show === false) !== isHidden) slide.setShow(!isHidden);
    });
  },

  /** Gives a slide another place among the others. */
  moveSlide(from: number, to: number): void {
    const slide = this.Slides[from];
    if (from !== to && slide && this.Slides[to]) this.moveSlides([slide], to > from ? to + 1 : to);
  },
  /** Puts slides together, in their order, before that which stands at a place now; behind the last at the end. */
  moveSlides(slides: readonly Slide[], place: number): void {
    const indexes = slides.map((slide) => this.GetSlideIndex(slide));
    const start = place - indexes.filter((index) => index < place).length;
    if (indexes.every((index, offset) => index === start + offset)) return;
    const shown = start + Math.max(0, indexes.indexOf(this.CurPage));
    this.changeSlides(historydescription_Presentation_MoveSlide, shown, () => {
      for (const slide of slides) this.removeSlide(this.GetSlideIndex(slide));
      for (const [offset, slide] of slides.entries()) this.insertSlide(start + offset, slide);
    });
  },
});
