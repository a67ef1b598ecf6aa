import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { historydescription_Document_Paste } from '../../common/base/codes/historyDescriptions.ts';
import { editor, g_oTableId } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import { CBinaryFileWriter } from '../../common/shapes/binary/CBinaryFileWriter.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { keepUsualLooks, usualTexts } from '../../common/shapes/transfer/usualTextSizes.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { CPresentation } from './CPresentation.ts';
import { fitTexts } from './fitTexts.ts';
import type { MasterSlide } from './MasterSlide.ts';
import { leadSlideLinks, placesFor } from './pastedLinks.ts';
import { createMaster } from './presentationNotes.ts';
import type { Slide } from './Slide.ts';
import type { SlideLayout } from './SlideLayout.ts';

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

const tellLostLinks = (): void =>
  void editor?.sendEvent('kwe_onError', c_oKweError.ID.SlideLinksGone, c_oKweError.Level.NoCritical);

/** Slides that were copied here, or in another presentation. */
export const pastedSlides = methodsOf<CPresentation>()({
  /** Takes slides away that were copied. Those that are pasted at once stand where they were. */
  cutSlides(slides: readonly Slide[]): void {
    const first = Math.min(...slides.map((slide) => this.GetSlideIndex(slide)));
    this.deleteSlides(slides);
    if (!slides.some((slide) => this.Slides.includes(slide))) this.slideBehindCut = this.Slides[first] ?? null;
  },

  /**
   * Puts copies of slides behind the current one, as one step to undo. They look as the others here, or as they did. Those that
   * were copied here lead on to the slides that are here. The last one is shown: what comes next follows all of them.
   */
  pasteSlides(slides: readonly Slide[], isOwnLook: boolean, isOwn = false): void {
    const behindCut = this.slideBehindCut ? this.GetSlideIndex(this.slideBehindCut) : -1;
    const at = behindCut < 0 ? Math.min(this.CurPage + 1, this.Slides.length) : behindCut;
    // The first of them may bring the master of the others.
    const foreign = new Set(slides.filter(({ Layout }) => Layout && !this.hasMasterOf(Layout)));
    const places = placesFor([...foreign], this);
    const targets = new Map(places);
    for (const { linkPlace } of isOwn ? this.Slides : []) if (linkPlace !== null) targets.set(linkPlace, linkPlace);
    const master = isOwnLook ? null : this.getShownMaster();
    let hasLostLinks = false;
    this.changeSlides(historydescription_Document_Paste, at + slides.length - 1, () => {
      for (const [index, source] of slides.entries()) {
        const slide = source.createDuplicate();
        if (foreign.has(source)) {
          const layout = master && this.getLayoutLike(source.Layout, master);
          const usual = usualTexts.get(source);
          if (layout) this.takeLayout(slide, layout, false);
          else if (usual) keepUsualLooks(slide.cSld.spTree, usual, this.defaultTextStyle ?? null);
          this.adoptSlide(slide);
          if (master) fitTexts(slide.cSld.spTree);
          hasLostLinks = leadSlideLinks(slide.cSld.spTree, [], targets) || hasLostLinks;
          slide.setLinkPlace(places.get(source.linkPlace) ?? null);
        } else if (source.linkPlace !== null && !this.Slides.some(({ linkPlace }) => linkPlace === source.linkPlace))
          slide.standFor(source);
        this.insertSlide(at + index, slide);
      }
      if (isOwnLook) this.framed = this.Slides.slice(at, at + slides.length);
    });
    if (hasLostLinks) tellLostLinks();
  },

  /** Drawings and text of another presentation come without its slides. */
  leaveSlideLinks(drawings: readonly CGraphicObjectBase[], texts: readonly Paragraph[]): void {
    if (leadSlideLinks(drawings, texts)) tellLostLinks();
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
