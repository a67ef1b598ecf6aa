import { hdrftr_Footer, hdrftr_Header } from '../../common/base/codes/binary/documentProperties.ts';
import { historyitem_recalctype_HdrFtr } from '../../common/base/codes/historyItems.ts';
import { historyitem_type_HdrFtr } from '../../common/base/codes/objectTypes.ts';
import { editor, g_oIdCounter, g_oTableId, g_oTextMeasurer, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CDocumentContent } from '../content/CDocumentContent.ts';
import type { ContentOwner, LineQuestion } from '../content/contentOwner.ts';
import type { SavedContentLayout } from '../content/contentSavedLayout.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ContentFrame } from '../document/documentServices.ts';
import type { PointerEvent } from '../document/elementCursor.ts';
import { docpostype_HdrFtr } from '../document/elementTypes.ts';
import type { CDocumentBounds } from '../document/layout/CDocumentBounds.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { WrapObstacle } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import { recalcresult2_End, recalcresult2_NextPage } from '../paragraph/layout/recalcResult.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { RevisionSearch } from '../review/reviewServices.ts';
import { CRunPageNum, type CRunPagesCount } from '../run/elements/CRunPageNum.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { HeaderFooter } from '../sections/sectionServices.ts';
import type { CHeaderFooterController } from './CHeaderFooterController.ts';
import { isPageDependent, isPageNumber, showsPageCount } from './pageFields.ts';
import type { SectionPageNumInfo } from './SectionPageNumInfo.ts';

const near = 0.001;
/** How often one page of the text is tried again. */
const mostTries = 20;

/** Elements that are told how many pages the document has. */
interface PageCountElement {
  readonly element: CRunPagesCount;
  readonly run: { Get_CompiledPr(isCopy: boolean): Parameters<CRunPagesCount['UpdatePageCount']>[2] };
}

/**
 * A page header or footer. Many pages show it, and its text can differ from page to page, so it has a layout for each of
 * them: that of `RecalcInfo.CurPage` is loaded into the content.
 */
export class CHeaderFooter implements HeaderFooter, ContentOwner {
  Id: string = g_oIdCounter.Get_NewId();
  Parent: CHeaderFooterController | null;
  LogicDocument: CDocument | null;
  DrawingDocument: object | null;
  Content!: CDocumentContent;
  Type: number;
  PageCountElements: PageCountElement[] = [];
  /** All maps go by page. */
  readonly RecalcInfo = {
    CurPage: -1,
    RecalcObj: {} as Record<number, SavedContentLayout>,
    NeedRecalc: {} as Record<number, boolean>,
    PageNumInfo: {} as Record<number, SectionPageNumInfo>,
    SectPr: {} as Record<number, SectPr>,
    LastPage: -1,
    RequestedPage: -1,
    InProgress: false,
  };
  /** The height of the last layout: a footer stands so far above its end. */
  private height = 0;

  constructor(
    parent: CHeaderFooterController | null = null,
    document: CDocument | null = null,
    drawingDocument: object | null = null,
    type: number = hdrftr_Header,
  ) {
    this.Parent = parent;
    this.LogicDocument = document;
    this.DrawingDocument = drawingDocument;
    this.Type = type;
    if (document) {
      this.Content = new CDocumentContent(this, 0, 0, 0, 0, false, true);
      this.setDefaultStyle();
    }
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }
  GetContent(): CDocumentContent {
    return this.Content;
  }
  Get_DocumentContent(): CDocumentContent {
    return this.Content;
  }
  GetPage(): number {
    return this.RecalcInfo.CurPage;
  }
  SetPage(page: number): void {
    this.RecalcInfo.CurPage = page;
  }
  IsHeader(): boolean {
    return this.Type === hdrftr_Header;
  }

  // What the content asks

  GetLogicDocument(): CDocument | null {
    return this.LogicDocument;
  }
  GetAbsolutePage(page: number): number {
    return page;
  }
  IsHdrFtr(): boolean {
    return true;
  }
  getHdrFtrType(): 'header' | 'footer' {
    return this.IsHeader() ? 'header' : 'footer';
  }
  Get_Theme(): CTheme | null {
    return this.LogicDocument?.Get_Theme() ?? null;
  }
  Get_ColorMap(): ClrMap | null {
    return this.LogicDocument?.Get_ColorMap() ?? null;
  }
  Get_PageContentFrame(): ContentFrame {
    const { X, Y, XLimit, YLimit } = this.Content;
    return { X, Y, XLimit, YLimit };
  }
  /** A section shows it. */
  IsUseInDocument(): boolean {
    return (this.LogicDocument?.GetSections().Find_ByHdrFtr(this) ?? -1) !== -1;
  }

  // Its text

  private setDefaultStyle(): void {
    const styles = this.LogicDocument?.GetStyles();
    const style = this.IsHeader() ? styles?.Get_Default_Header?.() : styles?.Get_Default_Footer?.();
    if (style) this.Content.GetFirstParagraph()?.SetPStyle(style);
  }

  UpdateContentToDefaults(): void {
    this.Content.ClearContent(true);
    this.setDefaultStyle();
  }

  /** Puts the number of the page into a paragraph of its own, at the top. One that is there takes its new place. */
  AddPageNum(align: number): void {
    // Many stand in a control. In a table, a number has the place of its cell.
    const paragraphs = this.Content.GetAllParagraphs({ All: true, Shapes: false });
    const known = paragraphs.find((one) => isPageNumber(one) && !one.Parent?.IsTableCellContent());
    if (known) {
      known.SetParagraphAlign(align);
      return;
    }
    const isEmpty = this.Content.IsEmpty();
    const paragraph = this.Content.createParagraph();
    const first = this.Content.GetFirstParagraph();
    const paraPr = (first ?? paragraph).Pr.Copy();
    Object.assign(paraPr, { NumPr: undefined, FramePr: undefined });
    const run = paragraph.createRun();
    run.AddToContent(0, new CRunPageNum());
    paragraph.AddToContent(0, run);
    paragraph.SetDirectParaPr(paraPr);
    this.Content.AddToContent(0, paragraph);
    paragraph.SetParagraphAlign(align);
    // An empty one was only there because no text is without a paragraph.
    if (isEmpty) this.Content.RemoveFromContent(1, 1);
  }

  /** The topmost of the watermarks. */
  FindWatermark(): ParaDrawing | null {
    let candidate: ParaDrawing | null = null;
    for (const drawing of this.Content.GetAllDrawingObjects().reverse()) {
      if (!drawing.IsWatermark()) continue;
      const isAbove =
        !candidate ||
        drawing.getDrawingArrayType() > candidate.getDrawingArrayType() ||
        drawing.RelativeHeight > candidate.RelativeHeight;
      if (isAbove) candidate = drawing;
    }
    return candidate;
  }

  // The cursor

  /** Makes it the one that is edited, on a page that shows it. */
  Set_CurrentElement(isUpdateStates: boolean, page?: number, content?: object): void {
    const { Parent, LogicDocument } = this;
    if (!Parent || !LogicDocument) return;
    // Its text only knows the page that the layout has in hand.
    const wanted = content && Parent.CurHdrFtr === this ? Parent.CurPage : page;
    const own = wanted !== undefined && Parent.isShownOn(this, wanted) ? wanted : Parent.firstPageOf(this);
    Parent.Set_CurHdrFtr(this);
    Parent.CurPage = own;
    if (own === -1) this.RecalcInfo.CurPage = -1;
    const isEntering = LogicDocument.GetDocPosType() !== docpostype_HdrFtr;
    LogicDocument.enterContent(this.Content, docpostype_HdrFtr);
    if (isUpdateStates && own !== -1) {
      this.Set_Page(own);
      LogicDocument.UpdateInterface();
      LogicDocument.UpdateRulers();
      LogicDocument.UpdateSelection();
    }
    if (isEntering) LogicDocument.Redraw(-1, -1);
  }
  IsThisElementCurrent(): boolean {
    return this.LogicDocument?.getTargetContent() === this.Content;
  }

  /** The page is one of the document: it shows the first page of the text. */
  Selection_SetStart(x: number, y: number, page: number, event?: PointerEvent | null): void {
    this.Set_Page(page);
    this.Content.Selection_SetStart(x, y, 0, event);
  }
  Selection_SetEnd(x: number, y: number, page: number, event?: PointerEvent | null): void {
    this.Set_Page(page);
    this.Content.Selection_SetEnd(x, y, 0, event);
  }

  /** Looks for the next tracked change. */
  GetRevisionsChangeElement(search: RevisionSearch): void {
    this.Content.GetRevisionsChangeElement(search);
  }

  // Layout

  IsRecalculateInProgress(): boolean {
    return this.RecalcInfo.InProgress;
  }
  OnStartRecalculate(): void {
    this.RecalcInfo.InProgress = true;
  }
  OnEndRecalculate(): void {
    this.RecalcInfo.InProgress = false;
  }

  /** Lays the text out for a page; the caller keeps the result. */
  RecalculateContent(page: number): void {
    if (this.IsRecalculateInProgress()) return;
    this.OnStartRecalculate();
    const { Content } = this;
    Content.Set_StartPage(page);
    Content.PrepareRecalculateObject();
    let relative = 0;
    let tries = 0;
    let result = Content.Recalculate_Page(relative, true);
    while (result !== recalcresult2_End && tries < mostTries) {
      if (result === recalcresult2_NextPage) relative++;
      else tries++;
      result = Content.Recalculate_Page(relative, true);
    }
    this.OnEndRecalculate();
  }

  /**
   * Gives the page its layout. The one that it has may still hold; and where nothing in the text depends on the page,
   * that of another page serves as well.
   */
  Recalculate(page: number, pageInfo: SectionPageNumInfo, sectPr: SectPr): void {
    const info = this.RecalcInfo;
    const { Left, Right } = sectPr.GetContentFrame(page);
    const isSound = (other: number): boolean => {
      const saved = info.RecalcObj[other];
      return (
        saved !== undefined &&
        !info.NeedRecalc[other] &&
        info.SectPr[other] === sectPr &&
        Math.abs(saved.X - Left) < near &&
        Math.abs(saved.XLimit - Right) < near
      );
    };
    const isOwn = isSound(page) && pageInfo.Compare(info.PageNumInfo[page]);
    const like = isOwn ? page : [page, info.CurPage, page - 1].find((other) => isSound(other));
    if (isOwn || (like !== undefined && !isPageDependent(this.Content))) {
      info.RecalcObj[page] = info.RecalcObj[like!]!;
      this.load(page);
    } else this.layOut(page, sectPr, Left, Right);
    info.PageNumInfo[page] = pageInfo;
    info.SectPr[page] = sectPr;
    delete info.NeedRecalc[page];
    info.LastPage = Math.max(info.LastPage, page);
    if (info.RequestedPage === page) info.RequestedPage = -1;
  }

  private layOut(page: number, sectPr: SectPr, left: number, right: number): void {
    const { Content, RecalcInfo } = this;
    const pageHeight = sectPr.GetPageHeight();
    if (this.IsHeader()) {
      Content.Reset(left, sectPr.GetPageMarginHeader(), right, pageHeight);
      this.RecalculateContent(page);
    } else {
      // A footer ends at its distance from the edge: where it begins is known once it is laid out.
      const end = pageHeight - sectPr.GetPageMarginFooter();
      for (let tries = 0; tries < 3; tries++) {
        const top = end - this.height;
        Content.Reset(left, top, right, top + pageHeight);
        this.RecalculateContent(page);
        const { Top, Bottom } = Content.Get_PageBounds(0);
        if (Math.abs(Bottom - Top - this.height) < near) break;
        this.height = Bottom - Top;
      }
    }
    this.PageCountElements = [];
    Content.CheckRunContent((run) => {
      for (const element of run.Content)
        if (showsPageCount(element)) this.PageCountElements.push({ element: element as CRunPagesCount, run });
      return false;
    });
    this.RecalculateDrawingsWithFields();
    RecalcInfo.RecalcObj[page] = Content.SaveRecalculateObject();
    RecalcInfo.CurPage = page;
  }

  /** The margins of a page end where its header and footer do: drawings that stand in them go along. */
  MoveDrawingsToMargins(page: number, top: number, bottom: number): void {
    const floating = this.Content.GetAllDrawingObjects().filter((drawing) => !drawing.IsInline());
    if (!floating.length) return;
    for (const drawing of floating) drawing.Update_PositionYHeaderFooter(top, bottom);
    this.RecalcInfo.RecalcObj[page] = this.Content.SaveRecalculateObject();
  }

  /** Text in shapes is laid out with them: what stands there for the page must follow it. */
  RecalculateDrawingsWithFields(): void {
    for (const drawing of this.Content.GetAllDrawingObjects()) drawing.layTextForPage();
  }

  private load(page: number): void {
    this.RecalcInfo.CurPage = page;
    this.Content.LoadRecalculateObject(this.RecalcInfo.RecalcObj[page]!);
    this.Content.Set_StartPage(page);
  }

  /** Loads the layout of a page. */
  Set_Page(page: number): void {
    const info = this.RecalcInfo;
    if (this.IsRecalculateInProgress()) return;
    if (page > info.LastPage) {
      info.RequestedPage = page;
      return;
    }
    if (!this.LogicDocument?.Pages[page] || !this.Parent?.isShownOn(this, page)) return;
    if (info.NeedRecalc[page]) this.Parent.Recalculate(page);
    if (page !== info.CurPage && info.RecalcObj[page]) this.load(page);
  }

  /** A page must be laid out again; without one, all of them. */
  ForceRecalculate(page?: number): void {
    const { NeedRecalc, RecalcObj } = this.RecalcInfo;
    for (const one of page === undefined ? Object.keys(RecalcObj) : [page]) NeedRecalc[Number(one)] = true;
  }

  Refresh_RecalcData(): void {
    this.Refresh_RecalcData2();
  }
  Refresh_RecalcData2(): void {
    this.ForceRecalculate();
    History.RecalcData_Add({ Type: historyitem_recalctype_HdrFtr, Data: this });
  }

  /** A section has changed: from its first page on, nothing is known. */
  Refresh_RecalcData_BySection(section: SectPr): void {
    const { PageNumInfo, SectPr: sections, NeedRecalc } = this.RecalcInfo;
    const pages = Object.keys(PageNumInfo).map(Number);
    const first = pages.find((page) => sections[page] === section) ?? -1;
    for (const page of pages) {
      if (page < first) continue;
      delete PageNumInfo[page];
      delete sections[page];
      delete NeedRecalc[page];
    }
  }

  // The number of pages

  Have_PageCountElement(): boolean {
    return this.PageCountElements.length > 0;
  }
  Update_PageCountElements(count: number): void {
    for (const { element, run } of this.PageCountElements)
      element.UpdatePageCount(count, g_oTextMeasurer, run.Get_CompiledPr(false));
  }

  // On the page

  Get_Bounds(): CDocumentBounds {
    return this.Content.Get_PageBounds(0);
  }

  /** Where the text of the page must begin below a header, or end above a footer; null where it need not care. */
  Get_DividingLine(page: number): number | null {
    const sectPr = this.RecalcInfo.SectPr[page];
    const bounds = this.RecalcInfo.RecalcObj[page]?.Pages[0]?.Bounds;
    if (!sectPr || !bounds) return null;
    // The text keeps a negative margin whatever stands there.
    if (this.IsHeader()) return sectPr.GetPageMarginTop() < 0 ? null : bounds.Bottom;
    return sectPr.GetPageMarginBottom() < 0 ? null : bounds.Top;
  }

  Draw(page: number, graphics: CGraphicsBase): void {
    this.Content.Draw(page, graphics);
  }

  /** The parts of a line of the page's text that floating objects take which belong here. */
  CheckRange(...[x0, y0, x1, y1, lineY0, lineY1, xLeft, xRight, page, , isMathWrap]: LineQuestion): WrapObstacle[] {
    const { Content } = this;
    const layer = Content.getFloatLayer();
    return layer?.CheckRange(x0, y0, x1, y1, lineY0, lineY1, xLeft, xRight, page, [], Content, isMathWrap) ?? [];
  }

  // Co-editing

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_HdrFtr);
    writer.WriteString2(this.Id);
    writer.WriteLong(this.Type);
    writer.WriteString2(this.Content.Get_Id());
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.Type = reader.GetLong() === hdrftr_Footer ? hdrftr_Footer : hdrftr_Header;
    const content = g_oTableId.Get_ById<CDocumentContent>(reader.GetString2());
    const document = (editor?.WordControl?.m_oLogicDocument ?? null) as CDocument | null;
    this.LogicDocument = document;
    this.Parent = document?.HdrFtr ?? null;
    this.DrawingDocument = this.Parent?.DrawingDocument ?? null;
    if (!content) return;
    this.Content = content;
    content.Parent = this;
    content.SetLogicDocument(document);
  }

  GetPrevParagraphForLineNumbers(): Paragraph | null {
    return null;
  }
}
registerObjectClass(historyitem_type_HdrFtr, () => new CHeaderFooter());
