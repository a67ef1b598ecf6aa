import type { KeptItems } from '../../common/base/records/keptItems.ts';
import type { Range } from '../base/Range.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import { PivotLook } from '../pivots/formats/pivotStyles.ts';
import type { HiddenManager } from '../sheet/lines/HiddenManager.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { Border, type BorderProp } from '../styles/Border.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import type { TableStyleElement } from './CTableStyle.ts';
import type { TablePart } from './TablePart.ts';

/** Formats that are laid over those of a cell: by tables, then by rules. The later ones of a list decide. */
export interface StyleComponents {
  table: CellXfs[];
  conditional: CellXfs[];
}

/** Tells the formats that rules give a cell. */
export type ConditionalStyles = (row: number, col: number) => readonly CellXfs[];

const noStyles: CellXfs[] = [];

/** What tables and rules add to the look of a sheet's cells. */
export class SheetMergedStyles {
  private readonly ws: Worksheet;
  private conditional: ConditionalStyles | null = null;
  /** Counts the changes of cells: what rules have worked out is good for one count. */
  version = 0;
  /** The formats of elements with the sides that a cell at some place of the element shows. */
  private readonly placed = new WeakMap<CellXfs, Map<number, CellXfs>>();

  private knownPivots: { kept: KeptItems | undefined; pivots: readonly PivotRecord[] } | null = null;
  private readonly looks = new WeakMap<PivotRecord, PivotLook>();

  constructor(ws: Worksheet) {
    this.ws = ws;
  }

  setConditionalStyles(styles: ConditionalStyles | null): void {
    this.conditional = styles;
  }

  get hasConditional(): boolean {
    return this.conditional !== null;
  }

  /** Whether tables or rules may change the look of any cell. */
  get hasAny(): boolean {
    return this.ws.TableParts.length > 0 || this.hasConditional || this.pivots.length > 0;
  }

  /** The sheet's pivot tables, which are asked for with each cell. */
  private get pivots(): readonly PivotRecord[] {
    const { kept } = this.ws;
    if (!this.knownPivots || this.knownPivots.kept !== kept) this.knownPivots = { kept, pivots: this.ws.pivotTables };
    return this.knownPivots.pivots;
  }

  /** Whether tables or rules may change the look of any cell of a range. */
  isAnyIn(range: Range): boolean {
    return (
      this.hasConditional ||
      this.ws.TableParts.some(({ Ref }) => Ref?.isIntersect(range)) ||
      this.pivots.some(({ ranges }) => ranges.some((one) => one.isIntersect(range)))
    );
  }

  /** Whether the style of a table or a report may show under the cell's own format. */
  hasTableAt(row: number, col: number): boolean {
    return (
      this.ws.TableParts.some(({ Ref }) => Ref?.contains(col, row)) ||
      this.pivots.some(({ ranges }) => ranges.some((range) => range.contains(col, row)))
    );
  }

  getStyle(hiddenManager: HiddenManager, row: number, col: number): StyleComponents {
    const table = this.ws.TableParts.find(({ Ref }) => Ref?.contains(col, row));
    return {
      table: table ? this.getTableStyles(table, hiddenManager, row, col) : this.getPivotStyles(row, col),
      conditional: (this.conditional?.(row, col) as CellXfs[] | undefined) ?? noStyles,
    };
  }

  private getPivotStyles(row: number, col: number): CellXfs[] {
    const { pivots } = this;
    if (pivots.length === 0) return noStyles;
    const pivot = pivots.find(({ ranges }) => ranges.some((range) => range.contains(col, row)));
    if (!pivot) return noStyles;
    let look = this.looks.get(pivot);
    if (!look) {
      look = new PivotLook(pivot);
      this.looks.set(pivot, look);
    }
    const style = look.styleName ? this.ws.workbook.TableStyles.getStyle(look.styleName) : null;
    return style
      ? look.areasAt(style, row, col).map(({ element, area }) => this.place(element.dxf, edgesOf(area, row, col)))
      : noStyles;
  }

  private getTableStyles(table: TablePart, hiddenManager: HiddenManager, row: number, col: number): CellXfs[] {
    const info = table.TableStyleInfo;
    const style = info?.Name ? this.ws.workbook.TableStyles.getStyle(info.Name) : null;
    if (!style) return noStyles;
    const { r1, c1, r2, c2 } = table.Ref!;
    const formats: CellXfs[] = [];
    // Each cell on a page asks: nothing is made for what lies elsewhere.
    const add = (element: TableStyleElement | null, top: number, left: number, bottom: number, right: number): void => {
      if (!element || row < top || row > bottom || col < left || col > right) return;
      const edges = (row === top ? 1 : 0) | (row === bottom ? 2 : 0) | (col === left ? 4 : 0) | (col === right ? 8 : 0);
      formats.push(this.place(element.dxf, edges));
    };
    add(style.wholeTable, r1, c1, r2, c2);
    const [first, last] = [r1 + (table.isHeaderRow() ? 1 : 0), r2 - (table.isTotalsRow() ? 1 : 0)];
    if (info!.ShowColumnStripes) {
      const [element, before, behind] = stripeOf(style.firstColumnStripe, style.secondColumnStripe, col - c1);
      add(element, first, col - before, last, col + behind);
    }
    if (info!.ShowRowStripes && row >= first && row <= last && (style.firstRowStripe || style.secondRowStripe)) {
      // Hidden rows take no part.
      const place = row - first - hiddenManager.getHiddenRowsCount(first, row - 1);
      const [element, before, behind] = stripeOf(style.firstRowStripe, style.secondRowStripe, place);
      add(element, row - before, c1, row + behind, c2);
    }
    if (info!.ShowLastColumn) add(style.lastColumn, r1, c2, r2, c2);
    if (info!.ShowFirstColumn) add(style.firstColumn, r1, c1, r2, c1);
    const addLine = (
      line: number,
      all: TableStyleElement | null,
      left: TableStyleElement | null,
      right: TableStyleElement | null,
    ): void => {
      add(all, line, c1, line, c2);
      if (info!.ShowFirstColumn) add(left, line, c1, line, c1);
      if (info!.ShowLastColumn) add(right, line, c2, line, c2);
    };
    if (table.isHeaderRow()) addLine(r1, style.headerRow, style.firstHeaderCell, style.lastHeaderCell);
    if (table.isTotalsRow()) addLine(r2, style.totalRow, style.firstTotalCell, style.lastTotalCell);
    return formats;
  }

  /** A format as one cell of an area has it: at the edges it shows the outer sides, elsewhere the lines in between. */
  private place(dxf: CellXfs, edges: number): CellXfs {
    const { border } = dxf;
    if (!border) return dxf;
    let byEdges = this.placed.get(dxf);
    if (!byEdges) {
      byEdges = new Map();
      this.placed.set(dxf, byEdges);
    }
    let placed = byEdges.get(edges);
    if (!placed) {
      placed = dxf.clone();
      const own = new Border();
      const pick = (edge: number, outer: BorderProp | null, inner: BorderProp | null): BorderProp | null =>
        (edges & edge ? outer : inner)?.clone() ?? null;
      own.t = pick(1, border.t, border.ih);
      own.b = pick(2, border.b, border.ih);
      own.l = pick(4, border.l, border.iv);
      own.r = pick(8, border.r, border.iv);
      placed.border = own;
      byEdges.set(edges, placed);
    }
    return placed;
  }
}

/** At which edges of an area a cell lies: a bit for each. */
const edgesOf = ({ r1, r2, c1, c2 }: Range, row: number, col: number): number =>
  (row === r1 ? 1 : 0) | (row === r2 ? 2 : 0) | (col === c1 ? 4 : 0) | (col === c2 ? 8 : 0);

/** The stripe that a row or column belongs to, by its place among those with data, and how far it goes on before and behind. */
function stripeOf(
  first: TableStyleElement | null,
  second: TableStyleElement | null,
  place: number,
): [element: TableStyleElement | null, before: number, behind: number] {
  const firstSize = first?.size ?? 1;
  const size = firstSize + (second?.size ?? 1);
  const before = place % size;
  if (before < firstSize) return [first, before, firstSize - 1 - before];
  return [second, before - firstSize, size - 1 - before];
}

/** Joins formats into one, of which the later ones decide. */
export function getCompiledStyleFromArray(start: CellXfs | null, formats: readonly CellXfs[]): CellXfs | null {
  let result = start;
  for (const xfs of formats) result = result ? xfs.merge(result) : xfs;
  return result;
}

/** What comes of each two formats that were joined. There are few pairs, and many cells with each. */
class JoinedFormats {
  private readonly known = new WeakMap<CellXfs, WeakMap<CellXfs, CellXfs>>();

  constructor(private readonly isTable: boolean) {}

  join(upper: CellXfs, lower: CellXfs): CellXfs {
    let byLower = this.known.get(upper);
    if (!byLower) {
      byLower = new WeakMap();
      this.known.set(upper, byLower);
    }
    let result = byLower.get(lower);
    if (!result) {
      result = upper.merge(lower, this.isTable);
      byLower.set(lower, result);
    }
    return result;
  }
}
const ofTables = new JoinedFormats(false);
const ofCells = new JoinedFormats(true);

/**
 * The format in which a cell shows: its own (or, where there is no cell, that of its row or column), with what tables and rules
 * add to it. Null where nothing says anything.
 */
export function getCompiledStyle(
  sheetMergedStyles: SheetMergedStyles,
  hiddenManager: HiddenManager,
  row: number,
  col: number,
  own: CellXfs | null,
  components: StyleComponents = sheetMergedStyles.getStyle(hiddenManager, row, col),
): CellXfs | null {
  let table: CellXfs | null = null;
  for (const xfs of components.table) table = table ? ofTables.join(xfs, table) : xfs;
  const base = table && own ? ofCells.join(table, own) : (table ?? own);
  if (components.conditional.length === 0) return base;
  const result = getCompiledStyleFromArray(base, components.conditional);
  return result && result !== base ? g_StyleCache.addXf(result.withSameParts()) : result;
}
