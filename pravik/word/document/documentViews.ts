import { methodsOf } from '../../common/base/methods.ts';
import { getParaDrawing } from '../../common/format/shape/getParaDrawing.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CDocument } from './CDocument.ts';
import { scaleParagraph } from './layout/pageLayouts.ts';

interface PrintedGraphics {
  isPrintMode: boolean;
}

/** What a print asks for. Anything but a boolean leaves things as they are. */
export interface NativePrintOptions {
  readonly drawPlaceHolders?: unknown;
  readonly drawFormHighlight?: unknown;
  readonly isPrint?: unknown;
}

/** What a print has replaced. */
export interface StoredPrintOptions {
  readonly DrawFormHighlight: boolean | null;
  readonly DrawPlaceHolders: boolean | null;
  readonly Graphics: PrintedGraphics;
  readonly GraphicsPrintMode: boolean;
}

/** However little stands on a page, it has a height. */
const leastPage = 1;
const roomBelowNotes = 8;

const roomForBreaks = 1.3;
/** However narrow a paragraph is, a picture in it can be seen. */
const leastPicture = 20;
/** Beside a drawing, lines of letters of the usual size are no narrower. */
const leastBeside = 25.4;

/** The document on its pages, or as one text in the width of the window. The document itself stays the same. */
export const documentViews = methodsOf<CDocument>()({
  isReadMode(): boolean {
    return this.Layout.IsReadMode();
  },

  /** The document holds for a while what nobody has written: neither its file nor others hear of that. */
  isPreview(): boolean {
    return this.IsViewModeInReview() || this.MailMergePreview;
  },

  /** The document is looked at as it isn't: nobody changes it then. */
  isOnlyShown(): boolean {
    return this.isPreview() || this.isReadMode();
  },

  /** @param scale how much larger letters are than on paper */
  SetDocumentReadMode(width: number, height: number, scale: number): void {
    const { Read } = this.Layouts;
    Read.Set(width, height, scale);
    this.Layout = Read;
    this.layOutForView();
  },

  SetDocumentPrintMode(): void {
    if (!this.isReadMode()) return;
    this.Layout = this.Layouts.Print;
    this.layOutForView();
  },

  /** Does something with the document as it is on paper, whatever people see. */
  asPrinted<Result>(run: () => Result): Result {
    const { Layout } = this;
    this.Layout = this.Layouts.Print;
    try {
      return run();
    } finally {
      this.Layout = Layout;
    }
  },

  /** Formatting and drawings are as large as the layout makes them. */
  layOutForView(): void {
    this.CheckAllRunContent((run) => {
      run.Recalc_CompiledPr(true);
      return false;
    });
    for (const text of this.getAllTexts()) {
      for (const paragraph of text.GetAllParagraphs({ All: true }, [])) paragraph.RecalcCompiledPr();
      for (const table of text.GetAllTables({ All: true }, [])) table.Recalc_CompiledPr2();
      for (const { GraphicObj } of text.GetAllDrawingObjects([])) GraphicObj?.handleUpdateTheme();
    }
    this.RecalculateFromStart(true);
  },

  /**
   * Where the text flows in the window, a page ends below what stands on it: the next one joins it. Footnotes stand apart
   * from the text that goes on below them.
   */
  cutPage(index: number): void {
    const page = this.Pages[index];
    if (!page || !this.isReadMode()) return;
    if (!this.Footnotes.IsEmptyPage(index)) {
      page.Height += roomBelowNotes;
      return;
    }
    const text = page.Sections.flatMap(({ Columns }) => Columns.map(({ Bounds }) => Bounds.Bottom));
    const floats = this.DrawingObjects?.getDrawingsOnPage?.(index) ?? [];
    const drawn = floats.flatMap((object) => {
      const holder = getParaDrawing(object);
      return holder && !holder.Is_Inline() ? holder.Y + holder.Height : [];
    });
    page.Height = Math.min(page.Height, Math.max(leastPage, ...text, ...drawn));
  },

  /** Ends the footnotes in the midst of the text that flows in the window. */
  drawEndOfNotes(index: number, graphics: CGraphicsBase): void {
    const { Height, XLimit, X } = this.Pages[index]!;
    if (!this.isReadMode() || this.Footnotes.IsEmptyPage(index)) return;
    graphics.p_color(128, 128, 128, 255);
    graphics.drawHorLine(1, Height - roomBelowNotes / 2, X, XLimit, 0);
  },

  /** Walks over all runs, those in drawings before the run that holds the drawing. In each text the check ends with a true answer. */
  CheckAllRunContent(check: (run: ParaRun) => boolean): void {
    const checkWithDrawings = (run: ParaRun): boolean =>
      run
        .elementsBesideText()
        .some(
          (element) =>
            element.IsDrawing() &&
            (element as ParaDrawing).GetAllDocContents().some((text) => text.CheckRunContent(checkWithDrawings)),
        ) || check(run);
    for (const text of this.getAllTexts()) text.CheckRunContent((run) => checkWithDrawings(run as ParaRun));
  },

  // What is printed

  /** Until `RestoreAfterNativePrint`, placeholders and forms look as the options say, and the renderer may draw for paper. */
  SetupBeforeNativePrint(options?: NativePrintOptions | null, graphics?: PrintedGraphics | null): void {
    if (!options || !graphics) return;
    this.StoredOptions = {
      DrawFormHighlight: this.ForceDrawFormHighlight,
      DrawPlaceHolders: this.ForceDrawPlaceHolders,
      Graphics: graphics,
      GraphicsPrintMode: graphics.isPrintMode,
    };
    const { drawPlaceHolders, drawFormHighlight, isPrint } = options;
    if (typeof drawPlaceHolders === 'boolean') this.ForceDrawPlaceHolders = drawPlaceHolders;
    if (typeof drawFormHighlight === 'boolean') this.ForceDrawFormHighlight = drawFormHighlight;
    if (typeof isPrint === 'boolean') graphics.isPrintMode = isPrint;
  },

  RestoreAfterNativePrint(): void {
    const { StoredOptions: stored } = this;
    if (!stored) return;
    this.ForceDrawFormHighlight = stored.DrawFormHighlight;
    this.ForceDrawPlaceHolders = stored.DrawPlaceHolders;
    stored.Graphics.isPrintMode = stored.GraphicsPrintMode;
    this.StoredOptions = null;
  },

  // What the layout makes of the parts of the text

  /** How much of their width drawings, indents and tables in the section of a paragraph keep. */
  getLayoutScaleCoefficient(paragraph: Paragraph | null): number {
    return this.isReadMode() ? this.Layout.GetScaleBySection(paragraph?.Get_SectPr() ?? this.GetFinalSectPr()) : 1;
  },

  /** In a cell drawings shrink with it. Elsewhere they are as large as on paper if there is room. */
  getDrawingScale(drawing: ParaDrawing): number {
    return this.isReadMode() && !drawing.isBoxOfText() ? this.shareOfWidth(drawing) : 1;
  },

  /** Letters stay as large as around the box, which has as much room for them as before. */
  getTextBoxScale(drawing: ParaDrawing): { cx: number; cy: number } | null {
    if (!this.isReadMode() || !drawing.isBoxOfText()) return null;
    const cx = this.shareOfWidth(drawing);
    // Narrower lines end with more room that no word takes.
    const spare = cx < 1 ? roomForBreaks : 1;
    return { cx, cy: (Math.max(1, this.Layout.GetFontScale() ** 2) * spare) / cx };
  },

  hasRoomBeside(drawing: ParaDrawing): boolean {
    if (drawing.isTableCellChild()) return true;
    const width = (drawing.Extent.W ?? 0) * this.shareOfWidth(drawing);
    return this.Layouts.Read.GetLineWidth() - width >= leastBeside * Math.max(1, this.Layout.GetFontScale());
  },

  shareOfWidth(drawing: ParaDrawing): number {
    const paragraph = drawing.Get_ParentParagraph();
    if (drawing.isTableCellChild()) return this.getLayoutScaleCoefficient(paragraph);
    const { Left = 0, Right = 0 } = paragraph?.Get_CompiledPr2(false).ParaPr.Ind ?? {};
    const room = this.Layouts.Read.GetLineWidth() - Math.max(0, Left) - Math.max(0, Right);
    return Math.min(1, Math.max(leastPicture, room) / Math.max(1, drawing.Extent.W ?? 0));
  },

  getLayoutFontSizeCoefficient(paragraph: Paragraph): number {
    return this.isReadMode() ? (scaleOfGroup(paragraph) ?? this.Layout.GetFontScale()) : 1;
  },

  fitParagraph(paragraph: Paragraph, paraPr: CParaPr): void {
    if (!this.isReadMode()) return;
    const held = scaleOfGroup(paragraph);
    const across = held ?? (paragraph.Parent?.IsDrawingShape() ? 1 : this.getLayoutScaleCoefficient(paragraph));
    scaleParagraph(paraPr, across, held ?? this.Layout.GetFontScale());
  },
});

/** Groups shrink with all that stands in them. */
function scaleOfGroup({ Parent }: Paragraph): number | null {
  const shape = Parent?.IsDrawingShape() ? (Parent as { Parent?: HeldShape }).Parent : null;
  return shape?.group ? shape.getScaleCoefficient() : null;
}

interface HeldShape {
  readonly group: object | null;
  getScaleCoefficient(): number;
}
