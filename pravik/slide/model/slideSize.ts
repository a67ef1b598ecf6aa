/*
 * Changes the size of all slides and adapts what depends on it: drawings, layouts, masters and
 * guides. A change records the old and the new size in the history, and applying it leads to
 * takeSize, the same method that the command itself uses. The drawings are fitted first, then the
 * size is taken, and the guides are scaled last.
 */
import { historydescription_Presentation_ChangeSlideSize } from '../../common/base/codes/historyDescriptions.ts';
import { historyitem_Presentation_SlideSize } from '../../common/base/codes/historyItems.ts';
import { editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { emuPerMM } from '../../common/base/units.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CSlideGuide } from '../guides/ViewProperties.ts';
import { fitToSize, type SlideSize } from '../transfer/fitToSize.ts';
import type { CPresentation } from './CPresentation.ts';

const slideSize: FieldKind<SlideSize> = {
  copy: (size) => size,
  isEqual: (one, other) => one.Width === other.Width && one.Height === other.Height,
  // Width comes first and then Height, and read relies on that order. Sizes are rounded to whole
  // EMU: 25.4 mm become 914400.
  write(writer, { Width, Height }) {
    writer.WriteLong(Math.round(Width * emuPerMM));
    writer.WriteLong(Math.round(Height * emuPerMM));
  },
  read: (reader) => ({ Width: reader.GetLong() / emuPerMM, Height: reader.GetLong() / emuPerMM }),
};

const CChangesPresentationSlideSize = propertyChange(
  historyitem_Presentation_SlideSize,
  slideSize,
  (presentation: CPresentation, size) => {
    if (size) presentation.takeSize(size);
  },
);

/** The format of the slides. */
export const slideSizes = methodsOf<CPresentation>()({
  /** All slides get another size, as one step to undo. What stands on them keeps its shape and finds its place anew. */
  changeSlideSize({ Width, Height }: SlideSize): void {
    const before = { Width: this.Width, Height: this.Height };
    // Differences that add up to less than 0.01 mm make no step to undo, so 254 and 254.004 count
    // as the same width.
    if (Math.abs(Width - before.Width) + Math.abs(Height - before.Height) < 0.01) return;
    this.leaveText();
    this.changeDrawings(historydescription_Presentation_ChangeSlideSize, () => {
      const after = { Width, Height };
      const layouts = this.slideMasters.flatMap(({ sldLayoutLst }) => sldLayoutLst);
      if (History.CanAddChanges()) History.Add(new CChangesPresentationSlideSize(this, before, after));
      this.changeOnSlides(this.Slides, () => {
        // Fitting gets both sizes, as it works out the new places from their relation.
        fitToSize(this.Slides, layouts, this.slideMasters, before, after);
        this.takeSize(after);
      });
      this.framed = this.Slides;
      const guides = this.getGuides().map((guide) => {
        // A horizontal guide has a vertical position, so it follows the height. With heights of
        // 100 and 150 the factor is 1.5, and a guide at 200 goes to 300.
        const factor = guide.isHorizontal() ? Height / before.Height : Width / before.Width;
        return new CSlideGuide(Math.round(guide.pos * factor), guide.isHorizontal());
      });
      if (guides.length) this.changeGuides(guides);
    });
  },

  // Only sets the size and marks what has to be worked out again. It records nothing in the
  // history, so that changes from there can call it too.
  takeSize({ Width, Height }: SlideSize): void {
    this.Width = Width;
    this.Height = Height;
    this.isSizeNew = true;
    // What has its place and its letters from a layout finds them anew.
    const layouts = this.slideMasters.flatMap(({ sldLayoutLst }) => sldLayoutLst);
    // Masters and layouts are told as well as slides, because their own drawings depend on the
    // size too.
    for (const { cSld } of [...this.slideMasters, ...layouts, ...this.Slides])
      for (const drawing of cSld.spTree) drawing.handleUpdateTheme();
    this.isLookNew = true;
    // The small pictures have another shape now.
    editor?.sendEvent('kwe_onCountPages', this.Slides.length);
  },
});
