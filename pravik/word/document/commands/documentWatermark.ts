import { c_oKweSectionApplyType, hdrftr_Header } from '../../../common/base/codes/binary/documentProperties.ts';
import { historydescription_Document_SetWatermark } from '../../../common/base/codes/historyDescriptions.ts';
import { changestype_HdrFtr } from '../../../common/base/codes/lockChecks.ts';
import { EvenAndOddHeaders } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import {
  CKweWatermarkProperties,
  c_oKweWatermarkType,
} from '../../../common/format/interface/CKweWatermarkProperties.ts';
import type { CImageShape } from '../../../common/shapes/objects/CImageShape.ts';
import type { CShape } from '../../../common/shapes/objects/CShape.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import { createWatermark } from '../../drawing/watermark.ts';
import type { CHeaderFooter } from '../../headers-footers/CHeaderFooter.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import type { CDocument } from '../CDocument.ts';

/** Headers of later pages, of first ones and of even ones. */
const slots: readonly (readonly [isFirst: boolean, isEven: boolean])[] = [
  [false, false],
  [true, false],
  [false, true],
];

/** The watermark stands in the headers: it lies behind the text of every page. */
export const documentWatermark = methodsOf<CDocument>()({
  getWatermarkProps(): CKweWatermarkProperties {
    const holder = this.GetWatermark() as ParaDrawing | null;
    const object = holder?.GraphicObj as CShape | CImageShape | null | undefined;
    return object?.getWatermarkProps() ?? new CKweWatermarkProperties();
  },

  /** Every page gets the watermark in place of what it had; one of the type `None` leaves it without. */
  setWatermark(props: CKweWatermarkProperties): void {
    const change = (): void => {
      for (const holder of this.GetWatermark(true) as ParaDrawing[]) holder.Remove_FromDocument(false);
      if (props.Type === c_oKweWatermarkType.None) return;
      for (const [header, section] of this.headersOfAllPages()) {
        const room = { width: section.GetContentFrameWidth(), height: section.GetContentFrameHeight() };
        const { Content: text } = header;
        // A cell would keep it within its edges.
        const own = text.Content.find((element) => element.IsParagraph()) as Paragraph | undefined;
        const paragraph = own ?? text.GetFirstParagraph();
        const holder = paragraph && createWatermark(props, paragraph, room);
        if (!holder) continue;
        const run = paragraph.createRun();
        run.AddToContent(0, holder);
        paragraph.AddToContent(0, run);
      }
    };
    this.edit(historydescription_Document_SetWatermark, change, undefined, { changeType: changestype_HdrFtr });
  },

  /** The headers that pages show, each with the first section that does. Where there is none yet, the first section gets it. */
  headersOfAllPages(): Map<CHeaderFooter, SectPr> {
    const found = new Map<CHeaderFooter, SectPr>();
    const sections = this.GetSectionsByApplyType(c_oKweSectionApplyType.All);
    for (const slot of slots) {
      let shown: CHeaderFooter | null = null;
      for (const section of sections) {
        shown = (section.GetHdrFtr(true, ...slot) as CHeaderFooter | null) ?? shown;
        const [isFirst, isEven] = slot;
        if ((isFirst && !section.Get_TitlePage()) || (isEven && !EvenAndOddHeaders)) continue;
        shown ??= this.createHdrFtr(sections[0]!, hdrftr_Header, ...slot);
        if (!found.has(shown)) found.set(shown, section);
      }
    }
    return found;
  },
});
