import {
  historydescription_Presentation_ApplyTheme,
  historydescription_Presentation_ChangeLayout,
} from '../../common/base/codes/historyDescriptions.ts';
import { SlideLayoutType } from '../../common/base/codes/slides.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { redrawSlide } from '../../common/format/masters/redrawSlide.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { DrawingFrame } from '../../common/shapes/objects/objectFrame.ts';
import { checkDrawingsTransformBeforePaste } from '../../common/shapes/transfer/frames.ts';
import { CDocument } from '../../word/document/CDocument.ts';
import type { CPresentation } from './CPresentation.ts';
import { isSameFrame, moveToPlace, standsIn } from './fillPlace.ts';
import { fitTexts } from './fitTexts.ts';
import { changePlaces, noReturn, putBack } from './formerPlaces.ts';
import { distribute, homesOf, isUnused } from './layoutPlaces.ts';
import type { MasterSlide } from './MasterSlide.ts';
import { copyLayout, isNamed } from './pastedSlides.ts';
import { isFilledByUser } from './placeholderPrompts.ts';
import type { Slide } from './Slide.ts';
import type { SlideLayout } from './SlideLayout.ts';
import { createPlaceholder } from './slideCommands.ts';

const { prototype: base } = CDocument;

/** The layout of a master that is like one of another: that of the same type, or else of the same name. */
function findLayoutLike({ sldLayoutLst: layouts }: MasterSlide, layout: SlideLayout | null): SlideLayout | null {
  const { type } = layout ?? {};
  const isTyped = type !== null && type !== undefined && type !== SlideLayoutType['cust'];
  const ofType = isTyped ? layouts.filter((one) => one.type === type) : [];
  const named = (from: readonly SlideLayout[]): SlideLayout | undefined =>
    layout ? from.find((one) => isNamed(one, layout)) : undefined;
  return named(ofType) ?? ofType[0] ?? named(layouts) ?? null;
}

/** A master may have a few layouts only: slides bring theirs along, else their texts would have no places. */
function bringLayout(master: MasterSlide, layout: SlideLayout | null): SlideLayout | null {
  if (!layout?.cSld.name) return null;
  const { spTree } = layout.cSld;
  const frames = spTree.map((drawing) => drawing.getFrame());
  const copy = copyLayout(layout);
  master.addToSldLayoutLstToPos(master.sldLayoutLst.length, copy);
  // The other master may have nothing for dates and numbers: they stay where they were, and look alike.
  checkDrawingsTransformBeforePaste(copy.cSld.spTree, frames, copy);
  for (const [index, holder] of copy.cSld.spTree.entries()) {
    const [before] = spTree[index]!.getHierarchy();
    const style = before instanceof CShape ? before.txBody?.lstStyle : null;
    if (!style || !(holder instanceof CShape) || holder.getHierarchy()[0]) continue;
    if (!holder.txBody?.lstStyle?.levels.some(Boolean)) holder.txBody?.setLstStyle(style.createDuplicate());
  }
  return copy;
}

const usualLayout = ({ sldLayoutLst: layouts }: MasterSlide): SlideLayout | null =>
  layouts.find(({ type }) => type === SlideLayoutType['obj']) ?? layouts[0] ?? null;

/** Why a slide is made after another layout. */
type Occasion = 'theme' | 'layout' | 'reset';

/**
 * What stands in a place follows it to where that is in another layout. Where somebody has moved it himself, it stays there
 * with another theme, or as long as its place stays; who chooses the layout again that the slide has wants all back in place.
 */
function followPlace(
  holder: CGraphicObjectBase,
  frame: DrawingFrame,
  former: CGraphicObjectBase | null,
  place: CGraphicObjectBase,
  occasion: Occasion,
): void {
  const before = former?.getFrame();
  const isSamePlace =
    before && isSameFrame(before, place.getFrame()) && former!.getPlaceholderType() === place.getPlaceholderType();
  if (isSamePlace && occasion !== 'reset') return;
  if (holder instanceof CShape) {
    const isMoved = !before || !isSameFrame(frame, before) || frame.rot;
    if (holder.spPr?.xfrm?.isNotNull() && !(isMoved && occasion === 'theme')) holder.spPr.setXfrm(null);
    return;
  }
  if (occasion === 'theme' && !(before && standsIn(frame, before))) return;
  const { x, y, extX, extY, rot, flipH, flipV } = frame;
  if (!holder.spPr?.xfrm?.isNotNull()) holder.setTransformParams(x, y, extX, extY, rot, flipH, flipV);
  moveToPlace(holder, former, place);
}

/** What slides are made after: their masters, each with a theme, and the layouts of these. */
export const slideThemes = methodsOf<CPresentation>()({
  /** That of the shown slide. */
  getShownMaster(): MasterSlide | null {
    return this.Slides[this.CurPage]?.Layout?.Master ?? this.slideMasters[0] ?? null;
  },

  getShownTheme(): CTheme {
    return this.getShownMaster()?.Theme ?? this.Get_Theme();
  },

  /** The layout of a master that slides take in place of their own. One that it lacks comes to it. */
  getLayoutLike(layout: SlideLayout | null, master: MasterSlide): SlideLayout | null {
    return findLayoutLike(master, layout) ?? bringLayout(master, layout) ?? usualLayout(master);
  },

  /** Makes slides after another master, as one step to undo. */
  applyMaster(master: MasterSlide, slides: readonly Slide[]): void {
    const others = slides.filter(({ Layout }) => Layout?.Master !== master);
    const change = (): void => {
      for (const slide of others) {
        const layout = this.getLayoutLike(slide.Layout, master);
        if (!layout) continue;
        this.takeLayout(slide, layout, false);
        fitTexts(slide.cSld.spTree);
      }
    };
    this.changeSlides(historydescription_Presentation_ApplyTheme, this.CurPage, () =>
      this.changeOnSlides(others, change),
    );
  },

  /** Makes slides after another layout, by itself the shown one. They get the placeholders that they lack. */
  changeLayout(layout: SlideLayout, slides?: readonly Slide[]): void {
    const chosen = slides ?? this.Slides.slice(this.CurPage, this.CurPage + 1);
    if (!chosen.length) return;
    const change = (): void => {
      for (const slide of chosen) {
        const isOtherTheme = slide.Layout?.Master !== layout.Master;
        this.takeLayout(slide, layout, true);
        fitTexts(slide.cSld.spTree.filter((drawing) => isOtherTheme || drawing.isPlaceholder()));
      }
    };
    this.changeSlides(historydescription_Presentation_ChangeLayout, this.CurPage, () =>
      this.changeOnSlides(chosen, change),
    );
  },

  /**
   * The placeholders of a slide take those of its new layout, with the pictures and the like that stand in them. What others
   * hold stays where it was; those with nothing in them go.
   */
  takeLayout(slide: Slide, layout: SlideLayout, isCompleted: boolean): void {
    const occasion = !isCompleted ? 'theme' : slide.Layout === layout ? 'reset' : 'layout';
    const all = slide.cSld.spTree.filter((drawing) => drawing.isPlaceholder());
    const homes = homesOf(all, slide.Layout);
    const { back, vacant, gone } = occasion === 'layout' ? changePlaces(slide, layout, homes) : noReturn;
    const holders = all.filter((holder) => !back.has(holder));
    const frames = holders.map((holder) => holder.getFrame());
    const reserved = new Set([...back.values()].flatMap(({ home }) => home ?? []));
    const taken = distribute(holders, homes, slide.Layout, layout, reserved);
    slide.setLayout(layout);
    for (const [holder, former] of back) putBack(holder, former);
    for (const [index, holder] of holders.entries()) {
      const given = taken.get(holder);
      const place = given && vacant.has(given) && isUnused(holder) ? undefined : given;
      const { ph } = holder.getUniNvProps()!.nvPr!;
      if (place) {
        const { type, idx } = place.getUniNvProps()!.nvPr!.ph!;
        if (ph!.type !== type) ph!.setType(type);
        if (ph!.idx !== idx) ph!.setIdx(idx);
        followPlace(holder, frames[index]!, homes.get(holder) ?? null, place, occasion);
      } else if (isUnused(holder)) slide.removeDrawing(holder);
      else if (!holder.spPr?.xfrm?.isNotNull()) {
        const { x, y, extX, extY, rot, flipH, flipV } = frames[index]!;
        holder.setTransformParams(x, y, extX, extY, rot, flipH, flipV);
      }
    }
    if (!isCompleted) return;
    const used = new Set([...taken.values(), ...reserved]);
    for (const place of layout.cSld.spTree) {
      if (!isFilledByUser(place) || used.has(place) || vacant.has(place)) continue;
      const holder = createPlaceholder(place);
      slide.addToSpTreeToPos(slide.cSld.spTree.length, holder);
      const former = gone.get(place);
      if (former) putBack(holder, former);
    }
  },

  changeTheme(change: (theme: CTheme) => void): void {
    base.changeTheme.call(this, (theme) => {
      const { fontScheme } = theme.themeElements;
      change(theme);
      if (theme.themeElements.fontScheme === fontScheme) return;
      for (const slide of this.Slides) if (slide.theme === theme) fitTexts(slide.cSld.spTree);
    });
  },

  /** The slides, layouts and notes that take their colours and fonts from a theme look different now. */
  onThemeChanged(theme: CTheme): void {
    const layouts = this.slideMasters.flatMap(({ sldLayoutLst }) => sldLayoutLst);
    const notes = this.Slides.flatMap((slide) => slide.notes ?? []);
    for (const one of [...this.slideMasters, ...layouts, ...this.Slides, ...this.notesMasters, ...notes])
      if (one.theme === theme) for (const drawing of one.cSld.spTree) drawing.handleUpdateTheme();
    this.isLookNew = true;
  },

  /** Nobody sees the slides any more, or they change again. */
  stopRedraw(): void {
    for (const name of [
      'startChangeThemeTimeOutId',
      'backChangeThemeTimeOutId',
      'forwardChangeThemeTimeOutId',
    ] as const) {
      if (this[name] !== null) clearTimeout(this[name]);
      this[name] = null;
    }
  },

  /** All slides may look different: the shown one does at once, the others follow one by one from there outwards. */
  redrawInTurn(): void {
    this.isLookNew = false;
    this.stopRedraw();
    const { CurPage, Slides } = this;
    redrawSlide(Slides[CurPage], this, [...Slides.keys()], CurPage, 0, Slides);
  },
});
