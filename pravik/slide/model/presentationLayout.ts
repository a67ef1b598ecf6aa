/*
 * Turns the slides of a presentation into numbered pages, draws them and collects the fonts they
 * need. Requests to recalculate lead to updateSlides, which takes in changes first, then rebuilds
 * the pages and tells the view last; while an action is open, an unforced request just leaves a
 * mark on it. The page objects made here get a size and no drawings: these stay in the slides and
 * carry the page index that placeDrawings writes. Changes of look alone go through redrawAfter,
 * and DrawPage paints one slide with its prompts and comments.
 */
import { TYPE_KIND } from '../../common/base/codes/placeholders.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { CFont } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import type { TextListStyle } from '../../common/format/text/TextListStyle.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { RecalcData } from '../../common/history/layout/RecalcData.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { drawingOfText, refreshFields, textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { facesOf } from '../../word/content/facesOf.ts';
import type { ContentFrame } from '../../word/document/documentServices.ts';
import { DocumentPage } from '../../word/document/layout/DocumentPage.ts';
import type { CPresentation } from './CPresentation.ts';
import type { MasterSlide } from './MasterSlide.ts';
import { drawPrompt } from './placeholderPrompts.ts';
import type { Slide } from './Slide.ts';
import type { SlideBase } from './SlideBase.ts';
import type { SlideLayout } from './SlideLayout.ts';

/** Notes stand on no page of the presentation. */
export const notesPage = -1;

/** Drawings know the page that they are shown on. */
export function placeDrawings(drawings: readonly CGraphicObjectBase[], page: number): void {
  for (const drawing of drawings) {
    drawing.pageIndex = page;
    // Members of a group need the page as well, however deep the groups are nested.
    if (drawing instanceof CGroupShape) placeDrawings(drawing.spTree, page);
  }
}

/**
 * Charts at any depth of groups, since getFontsOf needs their texts beside those of the shapes.
 */
const chartsOf = (drawings: readonly CGraphicObjectBase[]): CChartSpace[] =>
  drawings.flatMap((drawing) =>
    drawing instanceof CGroupShape ? chartsOf(drawing.spTree) : drawing instanceof CChartSpace ? [drawing] : [],
  );

/** The slides as pages. Every drawing lays itself out when it is asked for. */
export const presentationLayout = methodsOf<CPresentation>()({
  /** Gives the slides their numbers. */
  updatePages(): void {
    // A first number of 0 is kept, as just a missing one becomes 1. With 5 as the first, the slide
    // at index 2 gets number 7.
    const first = this.pres.attrFirstSlideNum ?? 1;
    this.Pages = this.Slides.map((slide, index) => {
      placeDrawings(slide.cSld.spTree, index);
      if (slide.notes) placeDrawings(slide.notes.cSld.spTree, notesPage);
      // Fields are refreshed just where the number differs, for instance in the slides after an
      // inserted one. The new number is stored before that.
      if (slide.num !== index + first) {
        slide.num = index + first;
        refreshFields(slide.cSld.spTree);
      }
      const page = new DocumentPage();
      page.Width = this.Width;
      page.Height = this.Height;
      return page;
    });
    // Slides may have been removed: with 3 left, a current page of 4 becomes 2. Without slides the
    // inner result is -1, which the outer bound lifts to 0.
    this.CurPage = Math.max(0, Math.min(this.CurPage, this.Slides.length - 1));
  },

  Get_PageLimits(): ContentFrame {
    return { X: 0, Y: 0, XLimit: this.Width, YLimit: this.Height };
  },

  Recalculate(isForced = false): void {
    // Within an action the work is put off by this mark, so that several changes need not each
    // update all slides. A forced call does it at once.
    if (this.Action.Start && !isForced) this.Action.Recalculate = true;
    else this.updateSlides();
  },

  RecalculateFromStart(): void {
    this.updateSlides();
  },

  // The data about what changed is not used: all slides are updated in any case.
  RecalculateWithParams(_data: RecalcData): void {
    this.updateSlides();
  },

  updateSlides(): void {
    this.gatherChanges();
    this.refitTexts();
    this.RecalcId++;
    this.dropSearchResults();
    this.updatePages();
    // The text with the cursor is laid out now instead of on demand, before the view hears that
    // the recalculation has ended.
    if (this.targetContent) drawingOfText(this.targetContent)?.recalculate();
    const { DrawingDocument: view } = this;
    view?.OnEndRecalculate(true);
    if (this.isSizeNew && view?.m_oWordControl.isFitToWidth) view.m_oWordControl.fitToWidth();
    this.isSizeNew = false;
    if (this.isLookNew) this.redrawInTurn();
    else view?.ClearCachePages();
  },

  /** A slide, or what slides are made after, has changed. */
  redrawAfter(changed: SlideBase): void {
    // Notes stand on no page, so listeners get an event and no slide is redrawn.
    if (changed.kind === TYPE_KIND.NOTES) {
      editor?.sendEvent('kwe_onNotesChanged');
      return;
    }
    // A master or a layout is not among the slides and has no index there; as many slides may
    // follow it, all are redrawn.
    const index = this.GetSlideIndex(changed);
    if (index >= 0) this.Redraw(index, index);
    else this.Redraw();
  },

  /** The fonts that the slides need, and those that new text on them takes. */
  getFonts(): CFont[] {
    return this.getFontsOf(this.Slides, this.slideMasters);
  },

  /** The fonts of the slides that are seen first. */
  getFirstFonts(): CFont[] {
    // Just the first two slides with their own layouts and masters, each taken once. Passing the
    // layouts keeps getFontsOf from its default, which is every layout of the masters.
    const slides = this.Slides.slice(0, 2);
    const layouts = [...new Set(slides.flatMap(({ Layout }) => Layout ?? []))];
    const masters = [...new Set(layouts.flatMap(({ Master }) => Master ?? []))];
    return this.getFontsOf(slides, masters, layouts);
  },

  getFontsOf(
    slides: readonly Slide[],
    masters: readonly MasterSlide[],
    layouts: readonly SlideLayout[] = masters.flatMap(({ sldLayoutLst }) => sldLayoutLst),
  ): CFont[] {
    const names = new Set<string>();
    for (const master of masters) {
      const scheme = master.Theme?.themeElements.fontScheme;
      // These are references to the theme's heading and body fonts for Latin, East Asian and
      // complex scripts; new text can take them even if no present text does.
      if (scheme)
        for (const name of ['+mj-lt', '+mn-lt', '+mj-ea', '+mn-ea', '+mj-cs', '+mn-cs'])
          names.add(scheme.checkFont(name));
    }
    const all: SlideBase[] = [...slides, ...masters, ...layouts];
    const lists: (TextListStyle | null | undefined)[] = [this.defaultTextStyle];
    for (const master of masters) {
      const { titleStyle, bodyStyle, otherStyle } = master.txStyles ?? {};
      lists.push(titleStyle, bodyStyle, otherStyle);
    }
    for (const { cSld } of all)
      for (const drawing of cSld.spTree) if (drawing instanceof CShape) lists.push(drawing.txBody?.lstStyle);
    // Texts take their bullets from these lists, each with a font of its own.
    const bulletFonts: Record<string, unknown> = {};
    // Each bullet enters its font names as keys of the shared record, which are read after the
    // loop. Missing lists and levels are passed over.
    for (const list of lists) for (const level of list?.levels ?? []) level?.Bullet?.Get_AllFontNames?.(bulletFonts);
    for (const name of Object.keys(bulletFonts)) names.add(name);
    names.delete('');
    const texts = all.flatMap(({ cSld }) => [...textsOf(cSld.spTree), ...chartsOf(cSld.spTree)]);
    // Faces found in the texts come first, then one entry for each collected name. A font can thus
    // appear in both parts.
    return [...facesOf(texts), ...Array.from(names, (name) => new CFont(name, 0))];
  },

  DrawPage(page: number, graphics: CGraphicsBase): void {
    const slide = this.Slides[page];
    // PDF output and printing get neither prompts nor comments. A reader in view mode still sees
    // the comments.
    const isOnScreen = !graphics.isPdf() && !graphics.isPrintMode;
    // Who only reads is asked for nothing.
    const isAsked = isOnScreen && !editor?.isViewMode;
    const ask = (drawing: CGraphicObjectBase): void => drawPrompt(drawing, this.prompts, this.targetContent, graphics);
    // A page index without a slide draws nothing. Comments follow the slide and so lie above its
    // drawings.
    slide?.draw(graphics, this.Width, this.Height, isAsked ? ask : undefined);
    if (slide && isOnScreen) this.drawComments(slide, graphics);
  },
});
