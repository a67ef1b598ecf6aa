import { align_Left } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import { recalcresult_NextElement, recalcresult_NextSection } from '../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTable } from '../table/CTable.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** No line is wider than a mark needs or lower than any page. */
const leastWidth = 10;
const boundless = 10_000;

export const sectionMarkLayout = methodsOf<CDocumentContentBase>()({
  /** Puts an empty paragraph behind the last line of the element before it, where it takes no room. */
  private_RecalculateEmptySectionParagraph(
    element: Paragraph,
    previous: CDocumentContentElementBase,
    page: number,
    column: number,
    columnsCount: number,
  ): number {
    const bounds = (previous as Paragraph | CTable).GetLastRangeVisibleBounds();
    // A page break fills its line and may reach beyond the text.
    const x = Math.min(bounds.X + bounds.W, bounds.XLimit);
    const y = bounds.Y;
    const { ParaPr } = element.Get_CompiledPr2(false);
    ParaPr.Jc = align_Left;
    ParaPr.PageBreakBefore = false;
    Object.assign(ParaPr.Ind, { FirstLine: 0, Left: 0, Right: 0 });
    element.Reset(x, y, Math.max(x + leastWidth, bounds.XLimit), boundless, page, column, columnsCount);
    element.isBehindText = true;
    element.Recalculate_Page(0);
    element.Recalc_CompiledPr();
    const record = element.Pages[0]!;
    record.Y = y;
    Object.assign(element.Lines[0]!, { Top: 0, Y: bounds.BaseLine, Bottom: bounds.H });
    Object.assign(record.Bounds, { Top: y, Bottom: y + bounds.H });
    return element.Get_SectionPr() ? recalcresult_NextSection : recalcresult_NextElement;
  },
});
