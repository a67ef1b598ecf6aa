import { WRAPPING_TYPE_NONE } from '../../common/base/codes/binary/documentDrawings.ts';
import { c_oKweVAnchor } from '../../common/base/codes/textFormatting.ts';
import { EvenAndOddHeaders, g_oIdCounter, g_oTableId } from '../../common/base/globals.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CLock } from '../../common/history/coediting/CLock.ts';
import type { LineQuestion } from '../content/contentOwner.ts';
import { isParagraph } from '../content/flowLayout.ts';
import { flowOfFrame } from '../content/frameLayout.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CFlowBase } from '../drawing/CFlowBase.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { WrapObstacle } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { SectPr } from '../sections/SectPr.ts';
import type { CHeaderFooter } from './CHeaderFooter.ts';
import { headerFooterCursor } from './headerFooterCursor.ts';

export interface HeaderFooterPage {
  Header: CHeaderFooter | null;
  Footer: CHeaderFooter | null;
  /** How far down the header reaches, and where the footer begins. */
  lines: { Top: number | null; Bottom: number | null };
  /** What the text of the page flows around. */
  obstacles: string;
}

/** What the interface shows of a header or footer. */
export interface HeaderFooterProps {
  Type: number;
  /** The pages that it stands on, where others have another one. */
  Pages?: 'first' | 'even' | 'odd' | null;
  Position?: number;
  DifferentFirst?: boolean;
  DifferentEvenOdd?: boolean;
  /** It is that of the section before; null in the first section. */
  LinkToPrevious?: boolean | null;
  Locked?: boolean;
  StartPageNumber?: number;
  NumFormat?: number;
  HeaderMargin?: number;
  FooterMargin?: number;
}

const near = 0.001;
const isSameLine = (one: number | null, other: number | null): boolean =>
  one === other || (one !== null && other !== null && Math.abs(one - other) < near);

const floating = (shown: CHeaderFooter | null): ParaDrawing[] =>
  shown?.Content.GetAllDrawingObjects().filter((drawing) => !drawing.IsInline()) ?? [];

/** The kinds and places of what text flows around. */
function obstaclesOf(drawings: readonly ParaDrawing[], flows: readonly CFlowBase[]): string {
  const places = [
    ...drawings
      .filter(({ wrappingType }) => wrappingType !== WRAPPING_TYPE_NONE)
      .map(({ wrappingType, wrappingPolygon: { wrapSide, left, top, right, bottom } }) => [
        wrappingType,
        wrapSide,
        left,
        top,
        right,
        bottom,
      ]),
    ...flows.map(({ WrappingType, X, Y, W, H }) => [WrappingType, X, Y, W, H]),
  ];
  return places.map((place) => place.map((value) => value?.toFixed(2)).join()).join(';');
}

/** Floating tables, and paragraphs in frames that have a place on the page. Other frames belong to the text of the header. */
function flowsOf(shown: CHeaderFooter | null): CFlowBase[] {
  const elements = shown?.Content.Content.filter((element) => !element.IsInline()) ?? [];
  return elements.flatMap((element) => {
    if (element.IsTable()) return element.createFlowObject(0) ?? [];
    const frame = isParagraph(element) ? element.CalculatedFrame : null;
    const { Y, VAnchor = Y ? c_oKweVAnchor.Margin : c_oKweVAnchor.Text } = frame?.FramePr ?? {};
    if (!frame || VAnchor === c_oKweVAnchor.Text || frame.StartIndex !== element.Index) return [];
    return flowOfFrame(element as Paragraph, frame);
  });
}

const groups = [headerFooterCursor] as const;

export interface CHeaderFooterController extends MethodsIn<typeof groups> {}

/** Which header and footer each page of the document shows, and which one is being edited. */
export class CHeaderFooterController {
  readonly Id: string = g_oIdCounter.Get_NewId();
  readonly LogicDocument: CDocument;
  readonly DrawingDocument: object | null;
  CurHdrFtr: CHeaderFooter | null = null;
  /** By page. */
  Pages: Record<number, HeaderFooterPage> = {};
  /** The page on which the current one is edited; -1 when no page shows it. */
  CurPage = 0;
  /** When false, the layout of the current page is loaded again behind a selection that may have reached another one. */
  ChangeCurPageOnEnd = true;
  WaitMouseDown = true;
  /** One for all headers and footers. */
  readonly Lock = new CLock();

  constructor(document: CDocument, drawingDocument: object | null = null) {
    this.LogicDocument = document;
    this.DrawingDocument = drawingDocument;
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }

  // Layout

  /** Lays out what a page shows; true when its text has other room than before. */
  Recalculate(page: number): boolean {
    const { LogicDocument } = this;
    const old = this.GetHdrFtrLines(page);
    const info = LogicDocument.Get_SectionPageNumInfo(page);
    const shown = LogicDocument.Get_SectionHdrFtr(page, info.bFirst, info.bEven);
    const oldObstacles = this.Pages[page]?.obstacles ?? '';
    const record = {
      Header: shown.Header as CHeaderFooter | null,
      Footer: shown.Footer as CHeaderFooter | null,
      lines: old,
      obstacles: '',
    };
    this.Pages[page] = record;
    const sectPr = LogicDocument.getSectPrOfPage(page);
    record.Header?.Recalculate(page, info, sectPr);
    record.Footer?.Recalculate(page, info, sectPr);
    const lines = {
      Top: record.Header?.Get_DividingLine(page) ?? null,
      Bottom: record.Footer?.Get_DividingLine(page) ?? null,
    };
    record.lines = lines;
    if (lines.Top !== null || lines.Bottom !== null) {
      const { Y, YLimit } = LogicDocument.GetPageContentFrame(page, sectPr);
      record.Header?.MoveDrawingsToMargins(page, Y, YLimit);
      record.Footer?.MoveDrawingsToMargins(page, Y, YLimit);
    }
    const [headerDrawings, footerDrawings] = [floating(record.Header), floating(record.Footer)];
    const [headerTables, footerTables] = [flowsOf(record.Header), flowsOf(record.Footer)];
    this.private_MergeFlowObjectsFromHeaderAndFooter(page, headerDrawings, headerTables, footerDrawings, footerTables);
    record.obstacles = obstaclesOf([...headerDrawings, ...footerDrawings], [...headerTables, ...footerTables]);
    const isSame = isSameLine(old.Top, lines.Top) && isSameLine(old.Bottom, lines.Bottom);
    return !isSame || record.obstacles !== oldObstacles;
  }

  /** The page shows no header and no footer, whatever it showed before. */
  leaveBlank(page: number): void {
    this.LogicDocument.DrawingObjects?.mergeDrawings?.(page, [], [], [], []);
    delete this.Pages[page];
  }

  private_MergeFlowObjectsFromHeaderAndFooter(
    page: number,
    headerDrawings: readonly ParaDrawing[],
    headerTables: readonly CFlowBase[],
    footerDrawings: readonly ParaDrawing[],
    footerTables: readonly CFlowBase[],
  ): void {
    this.onPage(page, () =>
      this.LogicDocument.DrawingObjects?.mergeDrawings?.(
        page,
        headerDrawings,
        headerTables,
        footerDrawings,
        footerTables,
      ),
    );
  }

  /** Does something with the layouts of a page, and returns to those that were loaded. */
  private onPage(page: number, action: (shown: HeaderFooterPage) => void): void {
    const record = this.Pages[page];
    if (!record) return;
    const shown = [record.Header, record.Footer].filter((one) => one !== null);
    const loaded = shown.map((one) => one.RecalcInfo.CurPage);
    for (const one of shown) one.Set_Page(page);
    action(record);
    shown.forEach((one, index) => {
      if (loaded[index] !== -1) one.Set_Page(loaded[index]!);
    });
  }

  /** Everything is laid out anew, whatever the layouts that are kept. */
  ResetLayouts(): void {
    for (const { Header, Footer } of Object.values(this.Pages)) {
      Header?.ForceRecalculate();
      Footer?.ForceRecalculate();
    }
  }

  /** Lays out changed headers and footers; gives the first page whose text must follow, or -1. */
  RecalculateChanged(changed: readonly object[]): number {
    for (const headerFooter of changed) {
      const page = this.firstPageOf(headerFooter as CHeaderFooter);
      // The other pages are laid out when they are needed.
      if (page !== -1 && this.Recalculate(page)) return page;
    }
    return -1;
  }

  /** The section's headers and footers, its own and those that it takes from sections before. */
  Refresh_RecalcData_BySection(section: SectPr): void {
    const sections = this.LogicDocument.GetSections();
    for (const isHeader of [true, false])
      for (const [isFirst, isEven] of [
        [true, false],
        [false, true],
        [false, false],
      ] as const)
        for (let index = sections.Find(section); index >= 0; index--) {
          const found = sections.GetSectPrByIndex(index)!.GetHdrFtr(isHeader, isFirst, isEven);
          if (!found) continue;
          (found as CHeaderFooter).Refresh_RecalcData_BySection(section);
          break;
        }
  }

  /** Marks the pages that show how many there are; gives the first one, or -1. */
  HavePageCountElement(): number {
    let first = -1;
    for (let page = 0; page < this.LogicDocument.Pages.length; page++) {
      const record = this.Pages[page];
      for (const shown of [record?.Header, record?.Footer]) {
        if (!shown?.Have_PageCountElement()) continue;
        shown.ForceRecalculate(page);
        if (first === -1) first = page;
      }
    }
    return first;
  }

  /** Tells the header and footer of a page how many pages there are: false or nothing where they do not ask. */
  RecalculatePageCountUpdate(page: number, count: number): boolean | undefined {
    const record = this.Pages[page];
    if (!record) return false;
    const asking = [record.Header, record.Footer].filter((shown) => shown?.Have_PageCountElement());
    for (const shown of asking) shown!.Update_PageCountElements(count);
    return asking.length ? this.Recalculate(page) : undefined;
  }

  /** The whole document is laid out, and has another number of pages; gives the first page whose text must follow. */
  FinishLayout(isOtherCount: boolean): number {
    const first = isOtherCount ? this.HavePageCountElement() : -1;
    if (first !== -1) this.LogicDocument.DrawingDocument?.ClearCachePages();
    const isChanged = first !== -1 && this.RecalculatePageCountUpdate(first, this.LogicDocument.Pages.length) === true;
    this.showTitles();
    this.returnToCurPage();
    return isChanged ? first : -1;
  }

  /** Pages that repeat other headings now are laid out when they are needed. */
  private showTitles(): void {
    for (const page of this.LogicDocument.runningTitles.update(this.Pages)) {
      const { Header, Footer } = this.Pages[page] ?? {};
      Header?.ForceRecalculate(page);
      Footer?.ForceRecalculate(page);
      this.LogicDocument.DrawingDocument?.OnRepaintPage(page);
    }
  }

  /** Pages that were laid out have taken the one that is edited with them. */
  returnToCurPage(): void {
    this.CurHdrFtr?.Set_Page(this.CurPage);
  }

  // What a page shows

  GetHdrFtr(page: number, isHeader: boolean): CHeaderFooter | null {
    const record = this.Pages[page];
    return (isHeader ? record?.Header : record?.Footer) ?? null;
  }

  isShownOn(headerFooter: CHeaderFooter, page: number): boolean {
    const record = this.Pages[page];
    return record !== undefined && (record.Header === headerFooter || record.Footer === headerFooter);
  }

  firstPageOf(headerFooter: CHeaderFooter): number {
    return Number(Object.keys(this.Pages).find((page) => this.isShownOn(headerFooter, Number(page))) ?? -1);
  }

  GetHdrFtrLines(page: number): { Top: number | null; Bottom: number | null } {
    return this.Pages[page]?.lines ?? { Top: null, Bottom: null };
  }

  CheckRange(...line: LineQuestion): WrapObstacle[] {
    const record = this.Pages[line[8]];
    return [...(record?.Header?.CheckRange(...line) ?? []), ...(record?.Footer?.CheckRange(...line) ?? [])];
  }

  Draw(page: number, graphics: CGraphicsBase): void {
    const layer = this.LogicDocument.DrawingObjects;
    this.onPage(page, ({ Header, Footer }) => {
      layer?.drawBehindDocHdrFtr?.(page, graphics);
      Header?.Draw(page, graphics);
      Footer?.Draw(page, graphics);
      layer?.drawBeforeObjectsHdrFtr?.(page, graphics);
    });
  }

  /** To which of the two a point of a page belongs: the upper half is the header's. */
  Internal_GetContentByXY(_x: number, y: number, page: number): CHeaderFooter | null {
    const { Header = null, Footer = null } = this.Pages[page] ?? {};
    const middle = this.LogicDocument.Get_PageLimits(page).YLimit / 2;
    if (y <= middle && Header) return Header;
    if (y >= middle && Footer) return Footer;
    return Header ?? Footer;
  }

  // The current one

  Get_CurHdrFtr(): CHeaderFooter | null {
    return this.CurHdrFtr;
  }
  GetCurHdrFtr(): CHeaderFooter | null {
    return this.CurHdrFtr;
  }
  Set_CurHdrFtr(headerFooter: CHeaderFooter | null): void {
    this.CurHdrFtr = headerFooter;
    this.WaitMouseDown = true;
  }
  Get_CurPage(): number {
    return this.CurHdrFtr ? this.CurPage : -1;
  }

  Get_Props(): HeaderFooterProps | null {
    const { CurHdrFtr, LogicDocument } = this;
    const page = this.Get_CurPage();
    if (!CurHdrFtr || page === -1) return null;
    const { Type } = CurHdrFtr;
    if (!LogicDocument.Pages[page]) return { Type };
    const sectPr = LogicDocument.getSectPrOfPage(page);
    const { bFirst, bEven } = LogicDocument.Get_SectionPageNumInfo(page);
    const isHeader = CurHdrFtr.IsHeader();
    const isFirst = bFirst && sectPr.Get_TitlePage();
    const own = sectPr.GetHdrFtr(isHeader, isFirst, bEven && EvenAndOddHeaders);
    return {
      Type,
      Pages: isFirst ? 'first' : EvenAndOddHeaders ? (bEven ? 'even' : 'odd') : null,
      Position: isHeader ? sectPr.GetPageMarginHeader() : sectPr.GetPageMarginFooter(),
      DifferentFirst: sectPr.Get_TitlePage(),
      DifferentEvenOdd: EvenAndOddHeaders,
      LinkToPrevious: LogicDocument.GetSections().Find(sectPr) === 0 ? null : own === null,
      Locked: this.Lock.Is_Locked(),
      StartPageNumber: sectPr.GetPageNumStart(),
      NumFormat: sectPr.GetPageNumFormat(),
      HeaderMargin: sectPr.GetPageMarginHeader(),
      FooterMargin: sectPr.GetPageMarginFooter(),
    };
  }
}
addMethods(CHeaderFooterController, groups);
