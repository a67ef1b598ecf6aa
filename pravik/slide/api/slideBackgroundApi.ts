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

  /** Gives the chosen slides a background of their own, or a part of one; null gives them that of their layouts again. */
  kwe_setSlideBackground(fill: kwe_CShapeFill | null): void {
    this.changeBackgrounds(() => {
      for (const slide of this.getChosenSlides()) {
        const Fill = fill && CorrectUniFill(fill, slide.backgroundFill);
        slide.changeBackground(Fill && Object.assign(new CBg(), { bgPr: Object.assign(new CBgPr(), { Fill }) }));
      }
    });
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
