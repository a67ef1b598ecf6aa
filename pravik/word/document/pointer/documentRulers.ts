/*
 * Carries the state of the cursor's place to the rulers and writes back what is dragged on them.
 * One path runs from the current page through section, shape, header, table or frame to the view,
 * and ends with the marks of the paragraph. The other turns places on the page into margins,
 * columns and header distances of a section, in twips steps, then lays the document out and tells
 * the rulers anew. Both directions have to agree on mirrored pages, on the gutter and on negative
 * margins, which mean that the text does not give way to a header or footer.
 */
import { historydescription_Document_SetColumnsFromRuler } from '../../../common/base/codes/historyDescriptions.ts';
import { changestype_Document_SectPr } from '../../../common/base/codes/lockChecks.ts';
import { tab_Clear } from '../../../common/base/codes/textFormatting.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CorrectMMToTwips } from '../../../common/base/units.ts';
import type { CParaTabs } from '../../../common/formatting/paragraph/CParaTabs.ts';
import type { CColumnsMarkup } from '../../../common/graphics/CColumnsMarkup.ts';
import { CShape } from '../../../common/shapes/objects/CShape.ts';
import { drawingOfText } from '../../../common/shapes/objects/text/drawingTexts.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { Indents } from '../../paragraph/paragraphFormatting.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import type { CDocument } from '../CDocument.ts';
import type { LogicDocument } from '../documentServices.ts';
import { docpostype_Content, docpostype_HdrFtr } from '../elementTypes.ts';

/** Gutters that are narrower are none. */
const leastGutter = 0.001;

/** Margins as rulers have them: the right and the lower one are places of the page. */
interface RulerMargins {
  readonly Left?: number;
  readonly Top?: number;
  /**
   * A place, not a distance: on a page 210 wide, 190 stands for a right margin of 20.
   */
  readonly Right?: number;
  readonly Bottom?: number;
}

/** A margin as files hold it. */
const stored = (margin?: number): number | undefined => margin && CorrectMMToTwips(margin);

/** A margin in place of another. Text that keeps to it, whatever the header or footer needs, goes on to do so. */
const marginLike = (old: number, margin: number): number => (old < 0 && margin > 0 ? -margin : margin);

/** What the rulers show of the place with the cursor, and what they change. */
export const documentRulers = methodsOf<CDocument>()({
  /** Rulers that nobody sees cost nothing. */
  private_UpdateRulers(): void {
    const { DrawingDocument: view } = this;
    // A view that shows another document is left alone, as is one without rulers.
    if (view?.m_oLogicDocument !== this || !view.hasRulers) return;
    // A negative page counts as the first one, and a page that is not in the list gives a size of
    // 0 by 0.
    const page = Math.max(0, this.CurPage);
    const { Width = 0, Height = 0 } = this.Pages[page] ?? {};
    view.startRulers(page, Width, Height);
    // A slide has no text of its own.
    const paragraph = this.IsDocumentEditor() || this.targetContent ? this.GetCurrentParagraph(true) : null;
    if (paragraph) this.tellPlaceToRulers(paragraph, page);
    // Runs without a paragraph too: the null it then passes on clears the marks instead of leaving
    // those of the last place.
    this.tellParagraphToRulers(paragraph);
  },

  // Goes from the outer to the inner: first the shape or the page frame, then the band of a
  // header, last a table or a paragraph's own frame. The order matters, as the inner one is told
  // on top of what was set before.
  tellPlaceToRulers(paragraph: Paragraph, page: number): void {
    const { DrawingDocument: view, targetContent } = this;
    const drawing = targetContent && drawingOfText(targetContent);
    // Text in a drawing that is no shape gets no frame here, since both other branches ask for
    // text outside drawings.
    if (drawing instanceof CShape) drawing.documentUpdateRulersState();
    else if (!drawing && this.CurPos.Type === docpostype_Content) this.Document_UpdateRulersStateBySection();
    else if (!drawing) this.tellFrameToRulers(this.getSectPrOfPage(page), page);
    if (this.CurPos.Type === docpostype_HdrFtr) this.tellHeaderToRulers(page);

    const table = this.onTarget('getCurrentTable');
    if (table) {
      // A table counts its own pages: if it begins on page 4 and the cursor is on page 5, this
      // gives 1. If none of its pages matches, it gives −1.
      table.Document_UpdateRulersState(
        table.Pages.findIndex((_record, index) => table.GetAbsolutePage(index) === page),
      );
      return;
    }
    const { CalculatedFrame: frame } = paragraph;
    if (!frame) return;
    const { L2: L, T2: T, W2, H2 } = frame;
    view?.Set_RulerState_Paragraph({ L, T, R: L + W2, B: T + H2 }, false);
  },

  tellFrameToRulers(section: SectPr, page: number): void {
    const { Left: L, Top: T, Right: R, Bottom: B } = section.GetContentFrame(page);
    this.DrawingDocument?.Set_RulerState_Paragraph({ L, T, R, B }, true);
  },

  tellHeaderToRulers(page: number): void {
    const { CurHdrFtr: edited } = this.HdrFtr;
    if (!edited || edited.RecalcInfo.CurPage === -1) return;
    const section = this.getSectPrOfPage(page);
    const { Top, Bottom } = edited.Get_Bounds();
    const isHeader = edited.IsHeader();
    const margin = section.GetPageMarginTop();
    // With a margin of 20 and a header that reaches down to 32, the text starts at 32; with −20 it
    // starts at 20, and the header may overlap it.
    const textStart = margin < 0 ? -margin : Math.max(Bottom, margin);
    // The band of a header ends where the text begins, that of a footer at the lower edge of the
    // page.
    const end = isHeader ? textStart : section.GetPageHeight();
    this.DrawingDocument?.Set_RulerState_HdrFtr(isHeader, Top, end);
  },

  Document_UpdateRulersStateBySection(): void {
    const paragraph = this.GetCurrentParagraph(true);
    if (!paragraph) return;
    const page = Math.max(0, this.CurPage);
    // Asks by paragraph and not by page, because one page can hold several sections with different
    // columns.
    const section = this.SectionsInfo.GetSectPrByElement(paragraph);
    this.tellFrameToRulers(section, page);
    if (section.GetColumnCount() < 2) return;
    this.ColumnsMarkup.UpdateFromSectPr(section, page);
    const { X = 0 } = this.RecalculateCurPos(false, false, false) ?? {};
    // The last column that starts at or before the cursor is the current one: with starts at 20
    // and 110, an X of 115 gives 1. Left of the first start it is −1.
    this.ColumnsMarkup.SetCurCol(this.ColumnsMarkup.getColumns().findLastIndex(({ from }) => from <= X));
    this.DrawingDocument?.Set_RulerState_Columns(this.ColumnsMarkup);
  },

  /** Indents and tab stops, of which all selected paragraphs have the same. */
  tellParagraphToRulers(paragraph: Paragraph | null): void {
    const paraPr = paragraph && this.onTarget('GetCalculatedParaPr');
    // Entries that clear a stop are in the list as well, but there is nothing to draw for them.
    const tabs = paraPr?.Tabs?.Tabs.filter(({ Value }) => Value !== tab_Clear);
    const { DefaultTab = this.GetDefaultTab() } = paraPr ?? {};
    this.DrawingDocument?.setRulerMarks(
      paraPr ? { indents: paraPr.Ind, isRtl: paraPr.Bidi === true, tabs, DefaultTab } : null,
    );
  },

  // Changes

  SetParagraphTabs(tabs?: CParaTabs | null): unknown {
    return this.onTarget('SetParagraphTabs', tabs);
  },
  /** Gives all selected paragraphs further stops. */
  AddParagraphTabs(tabs: CParaTabs): void {
    for (const paragraph of this.getFormattedParagraphs()) paragraph.AddTabs(tabs);
  },
  SetParagraphIndent(indents: Indents): unknown {
    return this.onTarget('SetParagraphIndent', indents);
  },

  /** Makes a change as a step of a drag: the next command takes it back first, and one undo takes back all of them. */
  previewChange(description: number, change: () => void): void {
    let isChanged = false;
    this.runAction(description, () => {
      change();
      this.Recalculate();
      // Must be asked inside the action, after the change. If the action never runs, the flag
      // stays false and nothing is marked as temporary.
      isChanged = !History.Is_LastPointEmpty();
    });
    if (isChanged) History.SetLastPointTemporary();
    else this.layTakenBack();
  },

  /** A drag that ends where it began changes nothing, but what its steps had moved must go back. */
  layTakenBack(): void {
    if (History.GetRecalculateChanges?.().length) this.Recalculate();
  },

  /** Sets the margins of the section with the cursor. */
  SetDocumentMargin(oMargins: RulerMargins, isFromRuler = false): void {
    const section = this.GetCurrentSectPr();
    const { Left, Top, Right, Bottom } = oMargins;
    const width = section.GetPageWidth();
    let [left, top] = [Left, Top];
    let right = Right === undefined ? undefined : width - Right;
    let bottom = Bottom === undefined ? undefined : section.GetPageHeight() - Bottom;
    if (isFromRuler) {
      // Rulers speak of the sides of the page they show, the section of those of a right-hand
      // page. The swap comes before the gutter, which is taken from a side of the section.
      if (this.IsMirrorMargins() && this.isLeftHandPage(this.CurPage)) [left, right] = [right, left];
      const gutter = section.GetGutter();
      // The ruler shows margin and gutter as one: 30 with a gutter of 10 is stored as 20, and 5
      // becomes 0, not −5. A side that was not given stays undefined.
      const without = (margin?: number): number | undefined =>
        margin === undefined || gutter <= leastGutter ? margin : Math.max(0, margin - gutter);
      if (this.IsGutterAtTop()) top = without(top);
      else if (section.IsGutterRTL()) right = without(right);
      else left = without(left);
      // A stored −20 dragged to 25 becomes −25. Without this, a drag would let a tall header push
      // the text down again.
      if (top !== undefined) top = marginLike(section.GetPageMarginTop(), top);
      if (bottom !== undefined) bottom = marginLike(section.GetPageMarginBottom(), bottom);
    }
    section.SetPageMargins(stored(left), stored(top), stored(right), stored(bottom));
    this.Recalculate();
    this.UpdateSelection();
    this.UpdateInterface();
    this.UpdateRulers();
  },

  /** Moves the header or footer with the cursor; below a header, the text begins elsewhere, too. */
  Document_SetHdrFtrBounds(Y0: number | null, Y1: number | null): void {
    const { CurHdrFtr: edited } = this.HdrFtr;
    // Takes the first section of the page on which the header or footer is edited, not the section
    // of a paragraph.
    const section = this.Pages[this.HdrFtr.Get_CurPage()]?.GetFirstSectPr();
    if (!edited || !section) return;
    if (edited.IsHeader()) {
      if (Y0 !== null) section.SetPageMarginHeader(CorrectMMToTwips(Y0));
      if (Y1 !== null) section.SetPageMargins(undefined, CorrectMMToTwips(marginLike(section.GetPageMarginTop(), Y1)));
    } else if (Y0 !== null) {
      const { Top, Bottom } = edited.Get_Bounds();
      // A footer is dragged by its top but stored by the distance of its bottom from the page's
      // edge. On a page 297 high, one from 275 to 285 that is moved to 270 ends at 280, which
      // gives 17.
      section.SetPageMarginFooter(CorrectMMToTwips(Math.max(0, section.GetPageHeight() - (Y0 + Bottom - Top))));
    }
    this.Recalculate();
    this.UpdateRulers();
    this.UpdateInterface();
  },

  Update_ColumnsMarkupFromRuler(markup: CColumnsMarkup): void {
    const { SectPr: section, X, R, Cols } = markup;
    // The lock is asked about before anything is touched; a document without that method goes
    // ahead.
    if (!section || (this as LogicDocument).Document_Is_SelectionLocked?.(changestype_Document_SectPr)) return;
    this.runAction(historydescription_Document_SetColumnsFromRuler, () => {
      section.Set_Columns_EqualWidth(markup.EqualWidth);
      const outer = section.GetPageWidth() - R;
      const isMirrored = this.IsMirrorMargins() && this.isLeftHandPage(markup.PageIndex);
      // X and the outer distance belong to the page as seen, so a left-hand page with mirrored
      // margins exchanges them, as in SetDocumentMargin.
      let [left, right] = isMirrored ? [outer, X] : [X, outer];
      const gutter = section.GetGutter();
      // A gutter at the top is no part of either side, and the top margin is not set here.
      if (gutter > leastGutter && !this.IsGutterAtTop()) {
        if (section.IsGutterRTL()) right = Math.max(0, right - gutter);
        else left = Math.max(0, left - gutter);
      }
      section.SetPageMargins(stored(left), undefined, stored(right));
      // Equal columns need one space and a number; otherwise each column brings its own width and
      // space.
      if (markup.EqualWidth) {
        section.Set_Columns_Space(CorrectMMToTwips(markup.Space));
        section.Set_Columns_Num(markup.Num);
      } else
        for (const [index, { W, Space }] of Cols.entries())
          section.Set_Columns_Col(index, CorrectMMToTwips(W), CorrectMMToTwips(Space));
      this.Recalculate();
      this.UpdateSelection();
      this.UpdateInterface();
      this.UpdateRulers();
      this.UpdateUndoRedo();
    });
  },
});
