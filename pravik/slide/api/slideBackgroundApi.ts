import { historydescription_Presentation_ChangeBackground } from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CorrectUniFill, CreateKweFill, type kwe_CShapeFill } from '../../common/format/interface/fills.ts';
import { CBg, CBgPr } from '../../common/format/masters/CBg.ts';
import type { Slide } from '../model/Slide.ts';
import type { kwe_slides_api } from './kwe_slides_api.ts';

/** What lies behind the drawings of slides. */
export const slideBackgroundApi = methodsOf<kwe_slides_api>()({
  getShownSlide(): Slide | null {
    const { presentation } = this;
    return presentation?.Slides[presentation.CurPage] ?? null;
  },

  kwe_getSlideBackground(): kwe_CShapeFill {
    return CreateKweFill(this.getShownSlide()?.backgroundFill);
  },

  /** Gives the slide a background of its own, or a part of one; null gives it that of its layout again. */
  kwe_setSlideBackground(fill: kwe_CShapeFill | null): void {
    const slide = this.getShownSlide();
    if (!slide) return;
    const Fill = fill && CorrectUniFill(fill, slide.backgroundFill);
    // A part of a fill says nothing where there is none.
    if (fill && !Fill) return;
    const background = Fill && new CBg();
    if (background) background.bgPr = Object.assign(new CBgPr(), { Fill });
    this.changeBackgrounds(() => slide.changeBackground(background));
  },

  /** Gives all slides the background of the shown one. */
  kwe_setBackgroundOfAll(): void {
    const shown = this.getShownSlide();
    this.changeBackgrounds(() => {
      for (const slide of this.presentation!.Slides)
        if (slide !== shown) slide.changeBackground(shown!.cSld.Bg?.createDuplicate() ?? null);
    });
  },

  changeBackgrounds(change: () => void): void {
    const { presentation } = this;
    if (!presentation || this.isViewMode) return;
    this.preview.apply(() => presentation.edit(historydescription_Presentation_ChangeBackground, change));
  },
});
