import { section_borders_ZOrderBack } from '../../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { g_dKoef_pt_to_mm } from '../../../common/base/units.ts';
import type { CGraphicsBase, PageBand } from '../../../common/graphics/CGraphicsBase.ts';
import { c_oKweLineDrawingRule } from '../../../common/graphics/constants.ts';
import { isInBand } from '../../../common/graphics/isInBand.ts';
import { paintWithPictures } from '../../../common/images/paintWithPictures.ts';
import { hasColumnsFromRight } from '../../sections/textPlace.ts';
import type { CDocument } from '../CDocument.ts';
import type { CDocumentContentElementBase } from '../CDocumentContentElementBase.ts';
import type { DocumentPage, DocumentPageSection } from './DocumentPage.ts';
import { drawPageBorders } from './drawPageBorders.ts';

const separatorWidth = 0.5 * g_dKoef_pt_to_mm;

function reaches(element: CDocumentContentElementBase, page: number, band: PageBand): boolean {
  const { Top, Bottom } = element.Get_PageBounds(page);
  return isInBand(Top, Bottom, band);
}

export const documentDrawing = methodsOf<CDocument>()({
  DrawPage(page: number, graphics: CGraphicsBase): void {
    paintWithPictures(page, () => this.Draw(page, graphics));
  },

  /** The layout has yet to come to a page: what its records tell of may be gone from the text. */
  isPageWaiting(page: number): boolean {
    return this.FullRecalc.Continue && page >= this.FullRecalc.PageIndex;
  },

  /**
   * Beneath everything lies the colour of the paper. Headers and footers come first, then drawings behind the text, the text,
   * the notes and what stands before them.
   */
  Draw(page: number, graphics: CGraphicsBase): void {
    const record = this.Pages[page];
    if (!record) return;
    // What is printed shows no comments: where they stand on the screen stays known.
    if (!graphics.band && !graphics.isPdf() && !graphics.isPrintMode) this.Comments.Reset_Drawing(page);
    this.drawPageColor(record, graphics);
    // What belongs to the paper isn't seen where there is none.
    const sectPr = this.isReadMode() ? null : record.SectPr;
    const borders = (): void => {
      if (sectPr) drawPageBorders(graphics, sectPr, this, page, this.Pages[page - 1]?.SectPr !== sectPr);
    };
    const isBehind = sectPr?.Borders.ZOrder === section_borders_ZOrderBack;
    if (isBehind) borders();
    this.HdrFtr.Draw(page, graphics);
    this.DrawingObjects?.drawBehindDoc?.(page, graphics);
    for (const section of record.Sections) {
      this.drawElements(page, record, section, graphics);
      if (!this.isReadMode()) this.drawLineNumbers(page, section, graphics);
      this.Endnotes.Draw(page, section.Index, graphics);
      if (section.SectPr.Get_ColumnsSep()) this.drawColumnSeparators(section, graphics);
    }
    // Who reads a PDF file aloud, copies or searches it gets its texts in the order in which they were drawn.
    this.Footnotes.Draw(page, graphics);
    this.drawEndOfNotes(page, graphics);
    this.DrawingObjects?.drawBeforeObjects?.(page, graphics);
    if (!isBehind) borders();
  },

  drawElements(page: number, record: DocumentPage, section: DocumentPageSection, graphics: CGraphicsBase): void {
    const count = section.Columns.length;
    section.Columns.forEach(({ Pos, EndPos }, column) => {
      // Before the layout follows a change, there may be less text than it knew.
      for (let index = Pos; index <= EndPos && index < this.Content.length; index++) {
        const element = this.Content[index]!;
        const own = element.GetElementPageIndex(page, column, count, section.Index);
        if (graphics.band && !reaches(element, own, graphics.band)) continue;
        const frame = record.Frames.find(
          ({ StartIndex, CalculatedFrame }) => index >= StartIndex && index < StartIndex + CalculatedFrame.FlowCount,
        )?.CalculatedFrame;
        // The dots of a large "Ü" reach above its lines.
        const isCut = frame && !frame.FramePr.DropCap;
        if (isCut) {
          graphics.SaveGrState();
          graphics.AddClipRect(frame.L2, frame.T2, frame.W2, frame.H2);
        }
        element.Draw(own, graphics);
        if (isCut) graphics.RestoreGrState();
      }
    });
  },

  /** Lines in the middle of the gaps, as high as the highest of the columns. */
  drawColumnSeparators({ Columns, Y, SectPr }: DocumentPageSection, graphics: CGraphicsBase): void {
    const bottom = Math.max(...Columns.filter(({ Empty }) => !Empty).map(({ Bounds }) => Bounds.Bottom));
    graphics.p_color(0, 0, 0, 255);
    const isFromRight = hasColumnsFromRight(SectPr);
    for (const { X, XLimit, SpaceBefore, Empty } of Columns.slice(1)) {
      const middle = isFromRight ? XLimit + SpaceBefore / 2 : X - SpaceBefore / 2;
      if (!Empty) graphics.drawVerLine(c_oKweLineDrawingRule.Center, middle, Y, bottom, separatorWidth);
    }
  },
});
