import { c_oSpecialPasteProps as options } from '../../common/base/codes/clipboard.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_specialPasteHelper } from '../../exchange/clipboard/CSpecialPasteHelper.ts';
import { g_clipboardBase } from '../../exchange/clipboard/g_clipboardBase.ts';
import type { PasteProcessor } from '../../exchange/clipboard/PasteProcessor.ts';
import { copyDrawings } from '../../exchange/clipboard/slides/DrawingCopyObject.ts';
import type { Copier } from '../../exchange/clipboard/types.ts';
import { clipboardApi } from '../../word/api/insertion/clipboardApi.ts';
import type { Slide } from '../model/Slide.ts';
import { SlidesCopier } from '../transfer/SlidesCopier.ts';
import { readSlides } from '../transfer/slidesPayload.ts';
import type { kwe_slides_api } from './kwe_slides_api.ts';

/** The button beside a paste, in pixels, with its distance. */
const roomForButton = 48;

/** Copying and pasting slides, beside what stands on them. */
export const slideClipboardApi = methodsOf<kwe_slides_api>()({
  /** Keys come from the list of slides: copying is meant for the slide as a whole. */
  kwe_setSlidesFocused(isFocused: boolean): void {
    this.isSlidesFocused = isFocused;
    if (isFocused) this.areSlidesMeant = true;
  },

  /** Several slides are chosen in the list; commands for slides as a whole are for all of them. */
  kwe_chooseSlides(indexes: readonly number[]): void {
    this.chosenSlides = indexes.flatMap((index) => this.presentation?.Slides[index] ?? []);
  },
  /** In their order. The current slide alone where that is none of the chosen ones. */
  getChosenSlides(): Slide[] {
    const { Slides = [], CurPage = 0 } = this.presentation ?? {};
    const current = Slides[CurPage];
    if (!current) return [];
    return this.chosenSlides.includes(current)
      ? Slides.filter((slide) => this.chosenSlides.includes(slide))
      : [current];
  },
  kwe_deleteSlides(): void {
    this.presentation?.deleteSlides(this.getChosenSlides());
  },
  kwe_duplicateSlides(): void {
    this.presentation?.duplicateSlides(this.getChosenSlides());
  },
  /** Of what is selected: drawings, or slides as a whole. */
  kwe_duplicate(): void {
    const { presentation } = this;
    const controller = presentation?.getGraphicController(presentation.CurPage);
    if (presentation && controller?.hasDrawings() && !presentation.targetContent && !this.isSlidesFocused) {
      const drawings = controller.getSelectedArray();
      presentation.addCopies(copyDrawings(drawings), copyDrawings(drawings, true), false, 'here');
    } else this.kwe_duplicateSlides();
  },
  /** Moves the chosen slides to a gap between others, from 0 for that before the first one. Gives the first one's place. */
  kwe_moveSlides(gap: number): number {
    const slides = this.getChosenSlides();
    this.presentation?.moveSlides(slides, gap);
    return slides[0] ? this.presentation!.GetSlideIndex(slides[0]) : -1;
  },
  kwe_areSlidesHidden(): boolean {
    return this.getChosenSlides().every(({ show }) => show === false);
  },
  kwe_hideSlides(isHidden: boolean): void {
    this.presentation?.hideSlides(this.getChosenSlides(), isHidden);
  },

  kwe_copySlide(isCut = false): boolean {
    this.isSlideMeant = true;
    try {
      return isCut ? g_clipboardBase.Button_Cut() : g_clipboardBase.Button_Copy();
    } finally {
      this.isSlideMeant = false;
    }
  },

  getCopier(): Copier | null {
    const { presentation } = this;
    const slides = this.getChosenSlides();
    if (!presentation || !slides.length || !(this.isSlideMeant || this.isSlidesFocused))
      return clipboardApi.getCopier.call(this);
    return new SlidesCopier(presentation, slides, (index, canvas) => this.kwe_drawSlide(index, canvas));
  },

  pasteOwnData(data: string, processor: PasteProcessor): boolean {
    const { presentation, lastCopy } = this;
    const isKnown = lastCopy?.document === presentation && lastCopy?.data.endsWith(data) === true;
    const read = presentation && !isKnown ? readSlides(data, presentation) : null;
    if (!presentation || !read) return clipboardApi.pasteOwnData.call(this, data, processor);
    const { specialPasteStart, specialPasteProps } = g_specialPasteHelper;
    const isOwnLook = specialPasteStart && specialPasteProps === options.sourceformatting;
    const { slides, images, isOwn } = read;
    const paste = (): void => {
      // Taking back the first paste has led to the slide that follows.
      if (specialPasteStart && this.pastedBehind) presentation.showSlide(presentation.GetSlideIndex(this.pastedBehind));
      else this.pastedBehind = presentation.Slides[presentation.CurPage] ?? null;
      g_specialPasteHelper.Paste_Process_Start();
      presentation.pasteSlides(slides, isOwnLook, isOwn);
      g_specialPasteHelper.buttonInfo.options = [options.destinationFormatting, options.sourceformatting];
      g_specialPasteHelper.isPasteOptions = true;
      g_specialPasteHelper.Paste_Process_End(true);
    };
    const masters = new Set(slides.flatMap(({ Layout }) => Layout?.Master ?? []));
    const fonts = presentation.getFontsOf(slides, [...masters]);
    processor.takePictures(images, (names) => this.pre_Paste(fonts, names, paste));
    return true;
  },

  /** Where nothing is selected, a whole slide was pasted. */
  lowerEndOfPaste(): { X: number; Y: number } {
    const { presentation, WordControl: view } = this;
    const controller = presentation?.getGraphicController(presentation.CurPage);
    // What has just been put there has its size only when it is laid out.
    for (const drawing of controller?.getSelectedArray() ?? []) drawing.recalculate();
    if (!presentation || presentation.targetContent || controller?.hasDrawings())
      return clipboardApi.lowerEndOfPaste.call(this);
    const corner = view.toWindow(presentation.Width, presentation.Height, presentation.CurPage);
    const { right, bottom } = view.visibleBox();
    return view.toView(Math.min(corner.X, right) - roomForButton, Math.min(corner.Y, bottom) - roomForButton);
  },

  /** Whether what was pasted last can look as it did where it came from. */
  canKeepSourceLook(): boolean {
    return g_specialPasteHelper.buttonInfo.options?.includes(options.sourceformatting) === true;
  },
  kwe_keepSourceLook(): void {
    if (this.canKeepSourceLook()) this.kwe_SpecialPaste(options.sourceformatting);
  },
});
