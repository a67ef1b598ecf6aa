import type { kwe_CAdjustPrint } from '../../../common/api/downloadOptions.ts';
import { type PrintedPage, recordOnPaper } from '../../../common/api/printedPages.ts';
import { st_pagesetuporientation } from '../../../common/base/codes/binary/chartBinary.ts';
import { PrintedComments, PrintedErrors } from '../../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweVAlign } from '../../../common/base/codes/cellFormatting.ts';
import type { PrintHeading } from '../../../common/base/codes/printCommands.ts';
import { CMatrix, global_MatrixTransformer } from '../../../common/graphics/CMatrix.ts';
import type { CGraphics } from '../../../common/graphics/canvas/CGraphics.ts';
import { addLink } from '../../../common/graphics/print/addLink.ts';
import type { CDocumentRenderer } from '../../../common/graphics/print/CDocumentRenderer.ts';
import { type PageDestination, WriteHeadings } from '../../../common/graphics/print/headings.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import { Range } from '../../base/Range.ts';
import { PrintSettings, readPrintSettings } from '../../binary/printItems.ts';
import { ShownDrawings } from '../../drawings/ShownDrawings.ts';
import { headerPicturesOf } from '../../pages/CLegacyDrawingHF.ts';
import { breaksOf } from '../../pages/CRowColBreaks.ts';
import type { HeaderSide } from '../../pages/headerParts.ts';
import { printRanges } from '../../pages/printNames.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import { cErrorOrigin } from '../../sheet/cells/errorTexts.ts';
import type { Hyperlink } from '../../sheet/links/Hyperlink.ts';
import { linkOfFormula } from '../../sheet/links/linkOfCell.ts';
import { findPlace } from '../../sheet/links/linkPlace.ts';
import type { RangeDataElement } from '../../sheet/ranges/RangeDataManager.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { sparklineGroupsOf } from '../../sparklines/sheetSparklines.ts';
import type { BorderProp } from '../../styles/Border.ts';
import { Font } from '../../styles/Font.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import type { AxisMap } from '../AxisMap.ts';
import type { CellText } from '../painting/cellText.ts';
import { drawSheet, textOf } from '../painting/drawSheet.ts';
import { columnsReaching, furthestReach, roomOf } from '../painting/textRoom.ts';
import { type Box, inMillimetres, mmPerPixel, SheetMetrics } from '../SheetMetrics.ts';
import { endlessRowsFrom, hasInk } from './emptyRows.ts';
import { drawHeader, drawLabel, type HeaderFields } from './pageHeaders.ts';
import { drawComments, layOutComments, printedWords } from './printedComments.ts';

type PageGraphics = CGraphics | CDocumentRenderer;
type Part = readonly [first: number, last: number];

/**
 * Cuts rows or columns where the next one has no room on the page, and before the breaks that the user has put there; one
 * that is larger than a page has one to itself.
 */
function cut(
  axis: AxisMap,
  [first, last]: Part,
  roomFrom: (start: number) => number,
  breaks: readonly number[],
): Part[] {
  const parts: Part[] = [];
  let start = first;
  let room = roomFrom(start);
  for (let index = first; index <= last; index++) {
    const isFull = axis.exactSizeOf(start, index) * mmPerPixel > room + 0.01;
    if (index === start || !(isFull || breaks.includes(index))) continue;
    parts.push([start, index - 1]);
    start = index;
    room = roomFrom(start);
  }
  parts.push([start, last]);
  return parts.filter(([from, to]) => axis.startOf(to + 1) > axis.startOf(from));
}

const white = 0xff_ffff;
const isLine = (side: BorderProp | null): boolean => side !== null && !side.isEmpty() && (side.c?.rgb ?? 0) !== white;

/** The last row in which a cell shows something, or none. An upper border alone belongs to the row above. */
function lastRowOf(cell: Cell): number | null {
  const { border, fill } = cell.xfs ?? {};
  const isPlain = !fill?.notEmpty() || (fill.patternFill?.isSolid() && (fill.bg()?.rgb ?? white) === white);
  if (hasInk(cell) || !isPlain) return cell.nRow;
  if (!border) return null;
  if ([border.l, border.r, border.b, border.d].some(isLine)) return cell.nRow;
  return isLine(border.t) && cell.nRow > 0 ? cell.nRow - 1 : null;
}

/** The same for a cell that is not hidden with its row or column. Of merged cells, one that is seen shows the text. */
function lastSeenRowOf(metrics: SheetMetrics, cell: Cell): number | null {
  const last = lastRowOf(cell);
  if (last === null) return null;
  const { w, h } = metrics.placeOf(metrics.wholeCell(cell.nRow, cell.nCol));
  return w > 0 && h > 0 ? last : null;
}

/** From where to where a text that leaves its cell is seen, in millimetres. */
function spanOf(metrics: SheetMetrics, cell: Cell): readonly [left: number, right: number] | null {
  const { sheet } = metrics;
  const { nRow, nCol } = cell;
  const range = new Range(nCol, nRow, nCol, nRow);
  const box = inMillimetres(metrics.boxOf(range));
  if (box.w <= 0 || box.h <= 0 || furthestReach(cell, box.w) <= 0) return null;
  const text = sheet.mergeManager.getByCell(nRow, nCol) ? null : textOf(cell, metrics.textWidth(range), cell.xfs);
  if (!text) return null;
  const room = roomOf(text, range, box, metrics);
  const [left, right] = text.spanIn(box);
  return [Math.max(left, room.x), Math.min(right, room.x + room.w)];
}

/** The cells with small charts. */
const sparklinePlaces = (sheet: Worksheet): Range[] =>
  sparklineGroupsOf(sheet).flatMap(({ arrSparklines }) => arrSparklines.flatMap(({ sqRef }) => sqRef ?? []));

/** All cells that show something, with those under drawings and under texts that go on behind the last column. */
function usedRange(metrics: SheetMetrics, drawings: ShownDrawings, charts: readonly Range[]): Range | null {
  const { sheet, rows, columns } = metrics;
  const known = sheet.getMinimalRange();
  const range = new Range(0, 0, -1, -1);
  if (known)
    sheet.getRange3(0, 0, known.r2, known.c2)._foreachNoEmpty((cell, row, column) => {
      if (row <= range.r2 && column <= range.c2) return;
      const last = lastSeenRowOf(metrics, cell);
      if (last === null) return;
      range.r2 = Math.max(range.r2, last);
      range.c2 = Math.max(range.c2, column);
    });
  for (const { r1, c1 } of charts) {
    range.r2 = Math.max(range.r2, r1);
    range.c2 = Math.max(range.c2, c1);
  }
  const corner = drawings.farCorner(metrics);
  if (range.r2 < 0 && !corner) return null;
  let end = columns.startOf(range.c2 + 1) * mmPerPixel;
  const [first] = columnsReaching(metrics, new Range(range.c2, 0, range.c2, 0));
  sheet.getRange3(0, first, range.r2, range.c2)._foreachNoEmpty((cell, _row, column) => {
    const width = columns.sizeOf(column) * mmPerPixel;
    if (columns.startOf(column + 1) * mmPerPixel + furthestReach(cell, width) > end) {
      const [left, right] = spanOf(metrics, cell) ?? [0, 0];
      end = Math.max(end, metrics.isRightToLeft ? -left : right);
    }
  });
  range.r2 = Math.max(0, range.r2);
  range.c2 = Math.max(0, range.c2, columns.indexAt(end / mmPerPixel - 1));
  for (const { bbox } of sheet.mergeManager.get(range).all) range.union2(bbox);
  if (corner) {
    range.c2 = Math.max(range.c2, columns.indexAt(corner.x / mmPerPixel - 1));
    range.r2 = Math.max(range.r2, rows.indexAt(corner.y / mmPerPixel - 1));
  }
  return range;
}

/** The room of the letters and numbers of columns and rows, where they are printed. */
const headSize = { width: 9, height: 5 };
const noHeads = { width: 0, height: 0 };

/** In millimetres. */
const lengthOf = (axis: AxisMap, part: Part | null): number =>
  part ? axis.exactSizeOf(part[0], part[1]) * mmPerPixel : 0;

/** What is printed for errors, where people don't want to see these. */
const errorTexts: Readonly<Record<number, string>> = {
  [PrintedErrors.blank]: '',
  [PrintedErrors.dash]: '--',
  [PrintedErrors.NA]: cErrorOrigin.na,
};

const wholeSheet = new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0);

/** Nobody prints so many of one sheet on purpose. */
const mostPages = 20_000;

/** A sheet on its pages. */
export class PrintedSheet {
  readonly metrics: SheetMetrics;
  readonly drawings: ShownDrawings;
  readonly settings: PrintSettings;
  readonly pages: readonly Range[];
  private readonly sparklines: readonly Range[];
  /** The pages with what is said of the cells, behind those of the sheet. */
  readonly comments: readonly (readonly CellText[])[];
  private readonly titles: { rows: Part | null; columns: Part | null };
  private readonly scale: number;
  /** Pages that begin behind this row have nothing but empty rows on them. */
  private readonly lastStart: number;

  /**
   * @param chosen the cells to print in place of all
   * @param isLandscape how the paper lies this time; null for what the sheet says
   */
  constructor(
    readonly sheet: Worksheet,
    chosen: readonly Range[] | null = null,
    isLandscape: boolean | null = null,
  ) {
    this.metrics = new SheetMetrics(sheet, true);
    this.drawings = new ShownDrawings(sheet, true);
    this.sparklines = sparklinePlaces(sheet);
    this.settings = readPrintSettings(sheet);
    if (isLandscape !== null)
      this.settings.orientation = st_pagesetuporientation[isLandscape ? 'landscape' : 'portrait']!;
    const isCommented = this.settings.cellComments === PrintedComments.atEnd && !chosen;
    this.comments = isCommented ? layOutComments(sheet, { w: this.room.width, h: this.room.height }) : [];
    const titles = printRanges(sheet, 'Print_Titles');
    const rows = titles.find(({ c2 }) => c2 === gc_nMaxCol0);
    const columns = titles.find(({ r2 }) => r2 === gc_nMaxRow0);
    if (sheet.isChart) {
      this.titles = { rows: null, columns: null };
      this.scale = 1;
      this.lastStart = Number.POSITIVE_INFINITY;
      this.pages = this.drawings.isEmpty ? [] : [new Range(0, 0, 0, 0)];
      return;
    }
    this.titles = { rows: rows ? [rows.r1, rows.r2] : null, columns: columns ? [columns.c1, columns.c2] : null };
    const used = usedRange(this.metrics, this.drawings, this.sparklines);
    const named = chosen ?? printRanges(sheet, 'Print_Area');
    const endless = used && named.length === 0 ? this.endlessFrom(used) : null;
    this.lastStart = endless ?? Number.POSITIVE_INFINITY;
    const areas = (named.length > 0 ? named : [wholeSheet]).flatMap((range) =>
      // Nobody prints the empty rest of rows and columns that go on to the end of the sheet.
      chosen || range.r2 === gc_nMaxRow0 || range.c2 === gc_nMaxCol0
        ? ((used && range.intersectionSimple(used)) ?? [])
        : range,
    );
    this.scale = this.findScale(areas);
    this.pages = areas.flatMap((area) => this.cutArea(area, this.scale, named.length > 0));
  }

  /** Where rows begin that are too many to be wanted on paper, and have nothing over them either. */
  private endlessFrom(used: Range): number | null {
    const { metrics, drawings, sheet } = this;
    const first = endlessRowsFrom(sheet, used);
    if (first === null || this.sparklines.some(({ r1 }) => r1 >= first)) return null;
    return drawings.touches(metrics, inMillimetres(metrics.boxOf(new Range(0, first, used.c2, used.r2))))
      ? null
      : first;
  }

  /** Whether a page has anything on it: a text, which may come from beside it, a fill, a border or a drawing. */
  private isShown(page: Range): boolean {
    const { metrics, drawings, sheet } = this;
    const box = inMillimetres(metrics.boxOf(page));
    if (drawings.touches(metrics, box)) return true;
    if (this.sparklines.some(({ r1, c1 }) => page.contains(c1, r1))) return true;
    if (sheet.mergeManager.get(page).all.some(({ bbox }) => !page.contains(bbox.c1, bbox.r1))) return true;
    const [first, last] = columnsReaching(metrics, page);
    const around = sheet.getRange3(page.r1, first, page.r2, last);
    const isFound = around._foreachNoEmpty((cell, _row, column) => {
      if (page.containsCol(column)) return (lastSeenRowOf(metrics, cell) ?? -1) >= page.r1 || undefined;
      const span = spanOf(metrics, cell);
      return (span && span[0] < box.x + box.w && span[1] > box.x) || undefined;
    });
    return isFound === true;
  }

  private get room(): { width: number; height: number } {
    const { paper, left, right, top, bottom } = this.settings;
    return { width: Math.max(20, paper.width - left - right), height: Math.max(20, paper.height - top - bottom) };
  }

  /** The scale that the user has set, or the largest at which the sheet takes no more pages than it may. */
  private findScale(areas: readonly Range[]): number {
    const { settings } = this;
    if (!this.isFitted) return Math.min(Math.max(settings.scale, 10), 400) / 100;
    const most = (limit: number): number => limit || Number.POSITIVE_INFINITY;
    const fits = (percent: number): boolean =>
      areas.every((area) => {
        const [columns, rows] = this.cutAxes(area, percent / 100);
        return columns.length <= most(settings.fitToWidth) && rows.length <= most(settings.fitToHeight);
      });
    if (fits(100)) return 1;
    let [small, large] = [10, 100];
    while (large - small > 1) {
      const middle = (small + large) >> 1;
      if (fits(middle)) small = middle;
      else large = middle;
    }
    return small / 100;
  }

  /** What stands beside the rows (or columns) of a page that begins with one of them: headings, and titles from pages before. */
  private besides(isRows: boolean, start: number): number {
    const { metrics, settings, titles } = this;
    const [axis, repeated] = isRows ? [metrics.rows, titles.rows] : [metrics.columns, titles.columns];
    const heads = settings.headings ? headSize : noHeads;
    return (repeated && start > repeated[1] ? lengthOf(axis, repeated) : 0) + (isRows ? heads.height : heads.width);
  }

  /** The size of the cells on paper, in per cent. */
  get percent(): number {
    return Math.round(this.scale * 100);
  }
  get isFitted(): boolean {
    return this.sheet.sheetPr?.FitToPage === true;
  }

  /** Whether pages begin where people want it: not where the rows (or columns) are to fit a number of them. */
  takesBreaks(isRows: boolean): boolean {
    const { fitToHeight, fitToWidth } = this.settings;
    return !this.isFitted || !(isRows ? fitToHeight : fitToWidth);
  }

  /** The largest size at which some rows (or columns) have room on one page, in per cent. */
  percentFor(isRows: boolean, first: number, last: number): number {
    const { metrics, room } = this;
    const length = lengthOf(isRows ? metrics.rows : metrics.columns, [first, last]) + this.besides(isRows, first);
    return Math.floor(((isRows ? room.height : room.width) / length) * 100);
  }

  private cutAxes({ c1, c2, r1, r2 }: Range, scale: number): [columns: Part[], rows: Part[]] {
    const { metrics, room, sheet } = this;
    const width = (start: number): number => room.width / scale - this.besides(false, start);
    const height = (start: number): number => room.height / scale - this.besides(true, start);
    const breaksAcross = this.takesBreaks(false) ? breaksOf(sheet, true).placesAcross(r1, r2) : [];
    const breaksDown = this.takesBreaks(true) ? breaksOf(sheet, false).placesAcross(c1, c2) : [];
    const rows = cut(metrics.rows, [r1, r2], height, breaksDown);
    return [cut(metrics.columns, [c1, c2], width, breaksAcross), rows.filter(([start]) => start <= this.lastStart)];
  }

  /** The pages of some cells: all where the user has named them, else those that show something. */
  private cutArea(area: Range, scale: number, isNamed: boolean): Range[] {
    const [columns, allRows] = this.cutAxes(area, scale);
    // One cell far out makes millions of pages, nearly all of them empty.
    const rows = isNamed
      ? allRows
      : allRows.filter(([r1, r2]) => {
          const strip = new Range(area.c1, r1, area.c2, r2);
          return this.isShown(strip) || this.sheet.mergeManager.get(strip).all.length > 0;
        });
    const pages: Range[] = [];
    const add = ([c1, c2]: Part, [r1, r2]: Part): void => {
      const page = new Range(c1, r1, c2, r2);
      if (!isNamed && !this.isShown(page)) return;
      if (pages.push(page) > mostPages) throw new Error(`The sheet "${this.sheet.getName()}" has too many pages.`);
    };
    if (this.settings.isAcrossFirst) for (const row of rows) for (const column of columns) add(column, row);
    else for (const column of columns) for (const row of rows) add(column, row);
    return pages;
  }

  /** Makes the cells of the page lead where they lead in the sheet. */
  private addLinks(renderer: PageGraphics, part: Range): void {
    const { metrics, sheet } = this;
    const links: Pick<RangeDataElement<Hyperlink>, 'bbox' | 'data'>[] = [...sheet.hyperlinkManager.get(part).all];
    sheet.forFormulasIn(part, (_formula, { nRow, nCol }) => {
      const data = linkOfFormula(sheet, nRow, nCol);
      if (data) links.push({ bbox: new Range(nCol, nRow, nCol, nRow), data });
    });
    for (const { bbox, data } of links) {
      const { Hyperlink: url, Location, Tooltip } = data;
      const area = bbox.isOneCell() ? metrics.wholeCell(bbox.r1, bbox.c1) : bbox;
      const shown = part.intersectionSimple(area);
      if (!shown) continue;
      const { x, y, w, h } = inMillimetres(metrics.boxOf(shown));
      const address = (url ?? '') + (Location ? `#${Location}` : '');
      if (w > 0 && h > 0 && address)
        addLink(renderer, { url: address, tooltip: Tooltip ?? '', frame: [x, y, w, h], page: 0 });
    }
  }

  /** Draws some cells with their corner at a place of the page. */
  private drawPart(
    renderer: PageGraphics,
    part: Range,
    left: number,
    top: number,
    hasNumbers: boolean,
    hasLetters: boolean,
  ): void {
    const { metrics, scale, settings } = this;
    const box = inMillimetres(metrics.boxOf(part));
    const matrix = new CMatrix();
    matrix.sx = scale;
    matrix.sy = scale;
    matrix.tx = left - box.x * scale;
    matrix.ty = top - box.y * scale;
    // The paper may be another than the sheet's own.
    const { m_oBaseTransform: paper } = renderer;
    if (paper) global_MatrixTransformer.MultiplyAppend(matrix, paper);
    renderer.m_oBaseTransform = matrix;
    renderer.SaveGrState();
    renderer.transform(1, 0, 0, 1, 0, 0);
    renderer.AddClipRect(box.x - mmPerPixel, box.y - mmPerPixel, box.w + 2 * mmPerPixel, box.h + 2 * mmPerPixel);
    drawSheet(renderer, metrics, part, {
      isGridShown: settings.gridLines,
      isBlackAndWhite: settings.blackAndWhite,
      errorText: errorTexts[settings.errors] ?? null,
    });
    this.addLinks(renderer, part);
    this.drawings.draw(renderer, metrics, box);
    renderer.RestoreGrState();
    if (settings.headings) {
      renderer.transform(1, 0, 0, 1, 0, 0);
      this.drawHeads(renderer, part, box, hasNumbers, hasLetters);
    }
    renderer.m_oBaseTransform = paper;
  }

  /** The letters of the columns above some cells, and the numbers of the rows beside them. */
  private drawHeads(
    renderer: PageGraphics,
    part: Range,
    { x, y, w }: Box,
    hasNumbers: boolean,
    hasLetters: boolean,
  ): void {
    const { metrics } = this;
    const head = (text: string, box: Box): void => {
      if (box.w <= 0 || box.h <= 0) return;
      renderer.p_color(0, 0, 0, 255);
      renderer.p_width(200);
      renderer.rect(box.x, box.y, box.w, box.h);
      renderer.ds();
      drawLabel(renderer, text, box);
    };
    for (let column = part.c1; hasLetters && column <= part.c2; column++) {
      const cell = new Range(column, 0, column, 0);
      const above = { ...inMillimetres(metrics.boxOf(cell)), y: y - headSize.height, h: headSize.height };
      head(cell.getName().slice(0, -1), above);
    }
    for (let row = part.r1; hasNumbers && row <= part.r2; row++) {
      const aside = inMillimetres(metrics.boxOf(new Range(part.c1, row, part.c1, row)));
      head(String(row + 1), { ...aside, x: metrics.isRightToLeft ? x + w : x - headSize.width, w: headSize.width });
    }
  }

  /** Where the cells of a page stand on it, and the titles around them, in millimetres. */
  private arrange(page: Range): {
    readonly rows: Part | null;
    readonly columns: Part | null;
    readonly left: number;
    readonly top: number;
    readonly titlesLeft: number;
    readonly titlesTop: number;
  } {
    const { metrics, settings, titles, scale, room } = this;
    const box = inMillimetres(metrics.boxOf(page));
    const rows = titles.rows && page.r1 > titles.rows[1] ? titles.rows : null;
    const columns = titles.columns && page.c1 > titles.columns[1] ? titles.columns : null;
    const rowsBox = rows && inMillimetres(metrics.boxOf(new Range(page.c1, rows[0], page.c2, rows[1])));
    const columnsBox = columns && inMillimetres(metrics.boxOf(new Range(columns[0], page.r1, columns[1], page.r2)));
    const heads = settings.headings ? headSize : noHeads;
    const [aside, above] = [((columnsBox?.w ?? 0) + heads.width) * scale, ((rowsBox?.h ?? 0) + heads.height) * scale];
    const free = (length: number, used: number): number => Math.max(0, (length - used) / 2);
    const margin = settings.horizontalCentered ? free(room.width, box.w * scale + aside) : 0;
    // Titles stand on the side where the sheet begins.
    const end = settings.left + room.width - margin;
    const { isRightToLeft } = metrics;
    const besideHeads = heads.width * scale;
    const top = settings.top + (settings.verticalCentered ? free(room.height, box.h * scale + above) : 0);
    return {
      rows,
      columns,
      left: isRightToLeft ? end - aside - box.w * scale : settings.left + margin + aside,
      top: top + above,
      titlesLeft: isRightToLeft
        ? end - besideHeads - (columnsBox?.w ?? 0) * scale
        : settings.left + margin + besideHeads,
      titlesTop: top + heads.height * scale,
    };
  }

  /** Finds a cell on the pages of its sheet; null where it is on none. */
  find(row: number, column: number): PageDestination | null {
    const PageNum = this.pages.findIndex((page) => page.contains(column, row));
    const page = this.pages[PageNum];
    if (!page) return null;
    const { metrics, scale } = this;
    const { left, top } = this.arrange(page);
    const [cell, box] = [new Range(column, row, column, row), page].map((one) => inMillimetres(metrics.boxOf(one)));
    return { PageNum, X: left + (cell!.x - box!.x) * scale, Y: top + (cell!.y - box!.y) * scale };
  }

  draw(renderer: PageGraphics, page: Range, fields: HeaderFields): void {
    const { metrics, settings, room } = this;
    renderer.transform(1, 0, 0, 1, 0, 0);
    this.drawHeaders(renderer, fields);
    if (this.sheet.isChart) {
      this.drawings.fill(renderer, metrics, { x: settings.left, y: settings.top, w: room.width, h: room.height });
      return;
    }
    const { rows, columns, left, top, titlesLeft, titlesTop } = this.arrange(page);
    // Headings stand around all that is on the page.
    const [isFirst, isTop] = [!columns, !rows];
    if (rows) this.drawPart(renderer, new Range(page.c1, rows[0], page.c2, rows[1]), left, titlesTop, isFirst, true);
    if (columns) {
      const beside = new Range(columns[0], page.r1, columns[1], page.r2);
      this.drawPart(renderer, beside, titlesLeft, top, true, isTop);
    }
    if (rows && columns) {
      const corner = new Range(columns[0], rows[0], columns[1], rows[1]);
      this.drawPart(renderer, corner, titlesLeft, titlesTop, true, true);
    }
    this.drawPart(renderer, page, left, top, isFirst, isTop);
  }

  drawComments(renderer: PageGraphics, texts: readonly CellText[], fields: HeaderFields): void {
    const { left, top } = this.settings;
    renderer.transform(1, 0, 0, 1, 0, 0);
    this.drawHeaders(renderer, fields);
    drawComments(renderer, texts, { x: left, y: top, w: this.room.width, h: this.room.height });
  }

  private drawHeaders(renderer: PageGraphics, fields: HeaderFields): void {
    const { settings } = this;
    const { paper, top, bottom, header, footer } = settings;
    const { left, right } = settings.alignWithMargins ? settings : new PrintSettings();
    const isFirst = settings.differentFirst && fields.page === this.firstPage;
    const kind = isFirst ? 'first' : settings.differentOddEven && fields.page % 2 === 0 ? 'even' : 'odd';
    const scale = settings.scaleWithDoc ? this.scale : 1;
    const room = { x: left / scale, w: (paper.width - left - right) / scale };
    const height = (from: number, to: number): number => Math.max(5, to - from) / scale;
    const above = { ...room, y: header / scale, h: height(header, top) };
    const below = { ...room, y: (paper.height - Math.max(bottom, footer + 5)) / scale, h: height(footer, bottom) };
    renderer.transform(scale, 0, 0, scale, 0, 0);
    const own = headerPicturesOf(this.sheet);
    const pictureOf = (place: 'H' | 'F') => (side: HeaderSide) =>
      own.getDrawingById(`${side}${place}${kind === 'odd' ? '' : kind.toUpperCase()}`);
    const pictures = [
      ...drawHeader(renderer, settings[`${kind}Header`], fields, above, c_oKweVAlign.Top, pictureOf('H')),
      ...drawHeader(renderer, settings[`${kind}Footer`], fields, below, c_oKweVAlign.Bottom, pictureOf('F')),
    ];
    renderer.transform(1, 0, 0, 1, 0, 0);
    for (const [picture, { x, y, w, h }] of pictures)
      picture.draw(renderer, { x: x * scale, y: y * scale, w: w * scale, h: h * scale });
  }

  get firstPage(): number {
    return (this.settings.useFirstPageNumber && this.settings.firstPageNumber) || 1;
  }
}

const headersOf = (settings: PrintSettings): string =>
  (['odd', 'even', 'first'] as const)
    .flatMap((kind) => [settings[`${kind}Header`], settings[`${kind}Footer`]])
    .join('');

/** The letters of what is printed besides cells: headers and footers, with their codes, and comments. */
export const lettersOfPaper = ({ aWorksheets }: Workbook): string =>
  aWorksheets
    .map((sheet) => {
      const settings = readPrintSettings(sheet);
      const comments = settings.cellComments === PrintedComments.atEnd ? printedWords(sheet) : [];
      return headersOf(settings) + comments.map(({ words }) => words).join('');
    })
    .join('');

/** The fonts of what stands around the cells on paper. */
export function fontsOfPaper(workbook: Workbook): string[] {
  const fonts = new Set<string>();
  for (const sheet of workbook.aWorksheets) {
    const settings = readPrintSettings(sheet);
    const headers = headersOf(settings);
    const hasComments = settings.cellComments === PrintedComments.atEnd && printedWords(sheet).length > 0;
    if (settings.headings || headers || hasComments) fonts.add(Font.defaultName);
    for (const [, name] of headers.matchAll(/&"([^",]+)/g)) if (name !== '-') fonts.add(name!);
  }
  return [...fonts];
}

/** The cells of a sheet on its pages. */
export const pagesOf = (sheet: Worksheet): readonly Range[] => new PrintedSheet(sheet).pages;

/** A sheet that is printed alone, and its cells, where these are not all. */
export interface PrintedCells {
  readonly sheet: Worksheet;
  readonly ranges: readonly Range[] | null;
}

/** Lays out all sheets that are shown, or the chosen cells, one sheet with each step. Answers where each begins. */
export function* layOutSheets(
  workbook: Workbook,
  file: string,
  chosen: PrintedCells | null,
  into: PrintedPage[],
  isLandscape: boolean | null = null,
): Generator<void, PrintHeading[]> {
  const sheets: PrintedSheet[] = [];
  for (const sheet of chosen ? [chosen.sheet] : workbook.aWorksheets) {
    if (sheet.getHidden()) continue;
    sheets.push(new PrintedSheet(sheet, chosen?.ranges, isLandscape));
    yield;
  }
  const pages = sheets.reduce((count, sheet) => count + sheet.pages.length + sheet.comments.length, 0);
  const firstPages = new Map<Worksheet, { readonly printed: PrintedSheet; readonly first: number }>();
  /** Where a link of a sheet leads; null where that is not on paper. */
  const findTarget = (sheet: Worksheet, url: string): PageDestination | null | undefined => {
    if (!url.startsWith('#')) return undefined;
    const place = findPlace(sheet, url);
    const { printed, first = 0 } = (place && firstPages.get(place.sheet)) ?? {};
    const found = place && printed?.find(place.range.r1, place.range.c1);
    return found ? { ...found, PageNum: first + found.PageNum } : null;
  };
  const headings: PrintHeading[] = [];
  let before = 0;
  for (const printed of sheets) {
    const { settings, firstPage, sheet } = printed;
    // Numbers run on over the sheets, unless one begins with its own.
    if (settings.useFirstPageNumber) before = firstPage - 1;
    const { width: Width, height: Height } = settings.paper;
    firstPages.set(sheet, { printed, first: into.length });
    if (printed.pages.length) headings.push({ lvl: 0, page: into.length, x: 0, y: 0, desc: sheet.getName() });
    const linkedDocument = { findLinkTarget: (url: string) => findTarget(sheet, url) };
    const add = (draw: (graphics: PageGraphics, fields: HeaderFields) => void): void => {
      const fields = { page: ++before, pages, sheet: sheet.getName(), file };
      const drawLinked = (graphics: PageGraphics): void => {
        graphics.linkedDocument = linkedDocument;
        draw(graphics, fields);
      };
      into.push({ Width, Height, draw: drawLinked });
    };
    for (const page of printed.pages) add((graphics, fields) => printed.draw(graphics, page, fields));
    for (const texts of printed.comments) add((graphics, fields) => printed.drawComments(graphics, texts, fields));
  }
  return headings;
}

/** Records the pages of all sheets that are shown, or of the chosen cells, one with each step. */
export function* printSheets(
  renderer: CDocumentRenderer,
  workbook: Workbook,
  file: string,
  chosen: PrintedCells | null = null,
  print: kwe_CAdjustPrint | null = null,
): Generator<void> {
  const pages: PrintedPage[] = [];
  const headings = yield* layOutSheets(workbook, file, chosen, pages, print?.isLandscape);
  yield* recordOnPaper(renderer, pages, print);
  // Where there is one sheet, its name leads nowhere.
  if (!print?.pages && headings.length > 1) WriteHeadings(renderer.Memory, headings);
  if (pages.length === 0) renderer.BeginPage(210, 297);
}
