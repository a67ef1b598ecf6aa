import { historydescription_Document_Paste } from '../../common/base/codes/historyDescriptions.ts';
import { para_Hyperlink } from '../../common/base/codes/paraItems.ts';
import { editor, g_oTableId } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { CBinaryFileWriter } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import { keepUsualLooks, usualTexts } from '../../common/shapes/transfer/usualTextSizes.ts';
import type { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import type { CPresentation } from './CPresentation.ts';
import { fitTexts } from './fitTexts.ts';
import type { MasterSlide } from './MasterSlide.ts';
import { createMaster } from './presentationNotes.ts';
import type { Slide } from './Slide.ts';
import type { SlideLayout } from './SlideLayout.ts';

const slideLink = 'ppaction://hlinksldjumpslide';

function bytesOf(write: (writer: CBinaryFileWriter) => void): string {
  const writer = new CBinaryFileWriter();
  write(writer);
  return writer.GetData().slice(0, writer.pos).join();
}
const bytesOfTheme = (theme: CTheme | null): string => bytesOf((writer) => theme && writer.WriteTheme(theme));
const bytesOfDrawings = ({ cSld }: SlideLayout): string =>
  bytesOf((writer) => {
    for (const drawing of cSld.spTree) writer.WriteSpTreeElem(drawing);
  });

export const isNamed = (layout: SlideLayout, { cSld }: SlideLayout): boolean =>
  layout.cSld.name !== null && layout.cSld.name.toLowerCase() === cSld.name?.toLowerCase();

/** Many layouts have no name: those are the same that hold the same. */
const isSame = (one: SlideLayout, other: SlideLayout): boolean =>
  one.cSld.name || other.cSld.name
    ? isNamed(one, other)
    : one.type === other.type && bytesOfDrawings(one) === bytesOfDrawings(other);

const toldLayouts = new WeakMap<SlideLayout, SlideLayout>();

export function copyLayout(from: SlideLayout): SlideLayout {
  const copy = from.createDuplicate();
  copy.setMatchingName(from.matchingName);
  copy.setPreserve(from.preserve);
  copy.setShowMasterPhAnim(from.showMasterPhAnim);
  copy.setShowMasterSp(from.showMasterSp);
  copy.setUserDrawn(from.userDrawn);
  copy.setType(from.type);
  if (from.hf) copy.setHf(from.hf.createDuplicate());
  return copy;
}

/** Masters are read without a trace. Who shares the presentation is told of copies, with all that they hold. */
function toldLayout(layout: SlideLayout): SlideLayout {
  const { Master: from } = layout;
  if (!from || g_oTableId.Get_ById(layout.Id) === layout) return layout;
  if (!toldLayouts.has(layout)) {
    const master = from.createDuplicate();
    master.setTheme(from.Theme?.createDuplicate() ?? null);
    master.setPreserve(from.preserve);
    master.setTxStyles(from.txStyles?.createDuplicate() ?? null);
    if (from.hf) master.setHf(from.hf.createDuplicate());
    for (const [index, one] of from.sldLayoutLst.entries()) {
      const copy = copyLayout(one);
      master.addToSldLayoutLstToPos(index, copy);
      toldLayouts.set(one, copy);
    }
  }
  return toldLayouts.get(layout) ?? layout;
}

/** Slides that were copied here, or in another presentation. */
export const pastedSlides = methodsOf<CPresentation>()({
  /** Takes slides away that were copied. Those that are pasted at once stand where they were. */
  cutSlides(slides: readonly Slide[]): void {
    const first = Math.min(...slides.map((slide) => this.GetSlideIndex(slide)));
    this.deleteSlides(slides);
    if (!slides.some((slide) => this.Slides.includes(slide))) this.slideBehindCut = this.Slides[first] ?? null;
  },

  /** Puts copies of slides behind the current one, as one step to undo. They look as the others here, or as they did. */
  pasteSlides(slides: readonly Slide[], isOwnLook: boolean): void {
    const behindCut = this.slideBehindCut ? this.GetSlideIndex(this.slideBehindCut) : -1;
    const at = behindCut < 0 ? Math.min(this.CurPage + 1, this.Slides.length) : behindCut;
    // The first of them may bring the master of the others.
    const foreign = new Set(slides.filter(({ Layout }) => Layout && !this.hasMasterOf(Layout)));
    const places = placesFor([...foreign], this);
    const master = isOwnLook ? null : this.getShownMaster();
    this.changeSlides(historydescription_Document_Paste, at, () => {
      for (const [index, source] of slides.entries()) {
        const slide = source.createDuplicate();
        if (foreign.has(source)) {
          const layout = master && this.getLayoutLike(source.Layout, master);
          const usual = usualTexts.get(source);
          if (layout) this.takeLayout(slide, layout, false);
          else if (usual) keepUsualLooks(slide.cSld.spTree, usual, this.defaultTextStyle ?? null);
          this.adoptSlide(slide);
          if (master) fitTexts(slide.cSld.spTree);
          leadSlideLinks(slide, places);
          slide.setLinkPlace(places.get(source.linkPlace) ?? null);
        } else if (source.linkPlace !== null && !this.Slides.some(({ linkPlace }) => linkPlace === source.linkPlace))
          slide.standFor(source);
        this.insertSlide(at + index, slide);
      }
      if (isOwnLook) this.framed = this.Slides.slice(at, at + slides.length);
    });
  },

  hasMasterOf({ Master }: SlideLayout): boolean {
    return this.slideMasters.includes(Master as MasterSlide);
  },

  /** What a slide is made after comes with it, so that it looks as it did elsewhere. */
  adoptSlide(slide: Slide): void {
    if (slide.Layout && !this.hasMasterOf(slide.Layout)) slide.setLayout(this.adoptLayout(slide.Layout));
    if (!this.notesMasters.some((master) => master === slide.notes?.Master)) this.adoptNotes(slide);
  },

  /** A layout comes with its master and the theme of that, unless they are here already. */
  adoptLayout(given: SlideLayout): SlideLayout {
    const layout = (editor as { sharing?: object } | null)?.sharing ? toldLayout(given) : given;
    const { Master: master } = layout;
    if (!master || this.hasMasterOf(layout)) return layout;
    const theme = bytesOfTheme(master.Theme);
    const known = this.slideMasters.find(
      ({ Theme }) => Theme?.name === master.Theme?.name && bytesOfTheme(Theme) === theme,
    );
    if (!known) {
      this.addSlideMaster(master);
      return layout;
    }
    const same = known.sldLayoutLst.find((one) => isSame(one, layout));
    if (same) return same;
    known.addToSldLayoutLstToPos(known.sldLayoutLst.length, layout);
    layout.presentation = this;
    return layout;
  },

  adoptNotes({ notes }: Slide): void {
    if (!notes) return;
    if (!this.notesMasters.length) this.addNotesMaster(createMaster(this));
    notes.setMaster(this.notesMasters[0]!);
    notes.presentation = this;
  },
});

/** The last place that new slides took. Links know slides by them. */
let lastPlace = 0;

/** The places that slides of elsewhere had, with those that they get here. */
export function placesFor(
  slides: readonly { readonly linkPlace?: unknown }[],
  { Slides }: CPresentation,
): Map<unknown, number> {
  const first = Math.max(lastPlace, ...Slides.map(({ linkPlace }, index) => linkPlace ?? index)) + 1;
  lastPlace = first + slides.length;
  const places = slides.map(({ linkPlace }, index) => [linkPlace, first + index] as const);
  return new Map(places.filter(([from]) => typeof from === 'number'));
}

/**
 * Links to other slides would lead to whatever has their places here. Those to slides that have come along lead to the
 * new places of these; the others go.
 */
export function leadSlideLinks({ cSld }: Slide, places: ReadonlyMap<unknown, number> = new Map()): void {
  const led = (target: string | null | undefined): string | null | undefined => {
    if (!target?.startsWith(slideLink)) return target;
    const place = places.get(Number(target.slice(slideLink.length)));
    return place === undefined ? null : slideLink + place;
  };
  const lead = (drawings: typeof cSld.spTree): void => {
    for (const drawing of drawings) {
      const properties = drawing.getCNvProps();
      const link = properties?.hlinkClick;
      const target = led(link?.id);
      if (target) link!.id = target;
      else if (link?.id) properties!.setHlinkClick(null);
      if ('spTree' in drawing) lead(drawing.spTree as typeof cSld.spTree);
    }
  };
  lead(cSld.spTree);
  for (const text of textsOf(cSld.spTree))
    for (const paragraph of text.GetAllParagraphs({ All: true }))
      for (const [index, item] of [...paragraph.Content.entries()].reverse()) {
        if (item.Type !== para_Hyperlink) continue;
        const link = item as ParaHyperlink;
        const target = led(link.Value);
        if (target !== null) {
          link.Value = target ?? '';
          continue;
        }
        const { Content } = link;
        paragraph.RemoveFromContent(index, 1);
        for (const [at, one] of Content.entries()) paragraph.AddToContent(index + at, one);
      }
}
