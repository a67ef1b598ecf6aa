import type { ContentFrame } from '../document/documentServices.ts';
import { recalcresult_NextElement, recalcresult_NextPage } from '../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';
import { layFrame } from './frameLayout.ts';

/** One column of a page. */
export interface FlowPlace extends ContentFrame {
  page: number;
  column: number;
  columnsCount: number;
  section: number;
  sectPr: SectPr | null;
  /** The first element has begun earlier. */
  isContinued: boolean;
}

export interface FlowEnd {
  /** What the last element answered. */
  result: number;
  /** The element that answered it, or the number of elements. */
  position: number;
  /** The bottom of what was laid out. */
  bottom: number;
}

/** Lays out elements below each other, until one of them does not end in the column. */
export function layElements(content: CDocumentContentBase, place: FlowPlace, start: number): FlowEnd {
  const { X, XLimit, YLimit, page, column, columnsCount, section, sectPr } = place;
  const { Content } = content;
  const info = content.isDocumentFlow() ? content.LogicDocument?.RecalcInfo : null;
  let bottom = place.Y;
  for (let position = start; position < Content.length; position++) {
    const element = Content[position]!;
    const isContinued = place.isContinued && position === start;
    if (!isContinued) {
      element.Reset(X, bottom, XLimit, YLimit, page, column, columnsCount, section, sectPr);
      if (!element.IsInline()) {
        if (element.IsParagraph()) {
          position += layFrame(content, place, position, bottom) - 1;
          continue;
        }
        const result = element.Recalculate_Page(0);
        content.getFloatLayer()?.updateFloatTable(element.createFlowObject(content.GetAbsolutePage(page))!);
        if (result & recalcresult_NextElement) continue;
        // What does not fit on the page goes on in the flow of the next one.
        return { result, position, bottom };
      }
      if (info?.Check_KeepNext(element) && position > start) {
        element.StartFromNewPage();
        return { result: recalcresult_NextPage, position, bottom };
      }
    }
    const own = isContinued ? element.GetElementPageIndex(page, column, columnsCount, section) : 0;
    const result = element.Recalculate_Page(own);
    if (!element.IsEmptyPage(own)) bottom = element.Get_PageBounds(own).Bottom;
    if (!(result & recalcresult_NextElement)) return { result, position, bottom };
  }
  return { result: recalcresult_NextElement, position: Content.length, bottom };
}

/** A paragraph as the last one of a flow decides whether the flow may end with it. */
export const isParagraph = (element: { IsParagraph(): boolean } | undefined): element is Paragraph =>
  element?.IsParagraph() === true;
