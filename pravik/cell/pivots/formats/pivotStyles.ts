/*
 * Works out which elements of a table style apply to a cell of a pivot report. The constructor
 * reads the style options once and classifies each row and column line, so that areasAt only has
 * to look up a cell's lines by index. areasAt lists candidate areas from the general to the
 * particular and finally keeps those that contain the cell. Because later areas decide, the order
 * of its calls to add is part of the result.
 */
import { Range } from '../../base/Range.ts';
import type { PivotRecord } from '../../binary/pivotItems.ts';
import type { CTableStyle, TableStyleElement, TableStyleElementName } from '../../tables/CTableStyle.ts';
import type { AxisItem } from '../CT_pivotTableDefinition.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import { childOf } from '../records.ts';

const { Data, Grand, Blank } = c_oKweItemType;

/** A part of a report, and what its style says of it. */
export interface StyledArea {
  readonly element: TableStyleElement;
  readonly area: Range;
}

const ranks = ['first', 'second', 'third'] as const;
/** What a row or a column is for the style, beside its values. */
function elementOf(item: AxisItem, isInner: boolean, way: 'Row' | 'Column'): TableStyleElementName | null {
  if (item.t === Blank) return way === 'Row' ? 'blankRow' : null;
  if (item.t === Grand) return way === 'Row' ? 'totalRow' : 'lastColumn';
  // Styles have three ranks, so deeper levels start over: level 3 is "first" again.
  const rank = ranks[item.r % ranks.length]!;
  if (item.t !== Data) return `${rank}Subtotal${way}`;
  // Lines that reach the innermost field are plain data and get no element of their own.
  return isInner ? null : `${rank}${way}Subheading`;
}

/** How the style of a pivot table makes its cells look. */
export class PivotLook {
  private readonly info;
  private readonly rows: readonly (TableStyleElementName | null)[];
  private readonly cols: readonly (TableStyleElementName | null)[];

  constructor(private readonly pivot: PivotRecord) {
    const { root, rowItems, colItems, rowFields, colFields } = pivot.table;
    const info = childOf(root, 'pivotTableStyleInfo');
    // An option that is absent, or a table without style info, counts as switched off.
    const isOn = (name: string): boolean => ['1', 'true'].includes(info?.getAttribute(name) ?? '');
    this.info = {
      name: info?.getAttribute('name') ?? null,
      rowHeaders: isOn('showRowHeaders'),
      colHeaders: isOn('showColHeaders'),
      rowStripes: isOn('showRowStripes'),
      colStripes: isOn('showColStripes'),
    };
    // A line is inner when its first level plus the items it names cover all fields. With two row
    // fields, r = 0 and one item gives 1, a subheading; r = 1 and one item gives 2, an inner line.
    const elements = (items: readonly AxisItem[], count: number, way: 'Row' | 'Column') =>
      items.map((item) => elementOf(item, item.r + item.x.length >= count, way));
    this.rows = elements(rowItems, rowFields.length, 'Row');
    this.cols = elements(colItems, colFields.length, 'Column');
  }

  get styleName(): string | null {
    return this.info.name;
  }

  /** What applies to a cell; the later ones decide. */
  areasAt(style: CTableStyle, row: number, col: number): StyledArea[] {
    const { table } = this.pivot;
    const range = table.range!;
    const { firstDataRow, firstDataCol } = table.location;
    const { rowHeaders, colHeaders, rowStripes, colStripes } = this.info;
    const areas: StyledArea[] = [];
    const add = (
      name: TableStyleElementName | null | undefined,
      r1: number,
      c1: number,
      r2: number,
      c2: number,
    ): void => {
      // Elements that the style does not define are left out here, so callers need not check.
      const element = name ? style[name] : null;
      if (element) areas.push({ element, area: new Range(c1, r1, c2, r2) });
    };
    const { r1, c1, r2, c2 } = range;
    if (!range.contains(col, row)) {
      // Page fields stand outside the report's range: the label in the column of the page cell,
      // its value in the next one to the right.
      const page = table.pageCells.find((one) => one.row === row && (one.col === col || one.col + 1 === col));
      if (page) add(page.col === col ? 'pageFieldLabels' : 'pageFieldValues', row, col, row, col);
      return areas;
    }
    add('wholeTable', r1, c1, r2, c2);
    const [top, left] = [r1 + firstDataRow, c1 + firstDataCol];
    /** Whether a row or column belongs to a stripe of the first kind. */
    const isFirst = (way: 'Row' | 'Column', place: number): boolean => {
      // Stripes repeat after both sizes together, each 1 if the style names none. With sizes 2 and
      // 1, places 0 and 1 are in the first stripe, 2 in the second, and 3 in the first again.
      const [first, second] = [style[`first${way}Stripe`]?.size ?? 1, style[`second${way}Stripe`]?.size ?? 1];
      return place % (first + second) < first;
    };
    if (colStripes && row >= top && col >= left)
      add(isFirst('Column', col - left) ? 'firstColumnStripe' : 'secondColumnStripe', top, col, r2, col);
    if (rowStripes && row >= top)
      add(isFirst('Row', row - top) ? 'firstRowStripe' : 'secondRowStripe', row, c1, row, c2);
    if (rowHeaders && firstDataCol > 0) add('firstColumn', top, c1, r2, left - 1);
    if (colHeaders) add('headerRow', r1, c1, top - 1, c2);
    if (colHeaders && row < top && col < left) add('firstHeaderCell', r1, c1, top - 1, left - 1);
    // Cells above or left of the data get a negative index and so undefined, which the conditions
    // below treat as no element.
    const [across, down] = [this.cols[col - left], this.rows[row - top]];
    const isGrandColumn = across === 'lastColumn';
    // Subheadings cover just the heading rows of their column, subtotals just the rows from the
    // first data row down.
    if (colHeaders && col >= left && !isGrandColumn && across)
      add(across, across.endsWith('Subheading') ? r1 : top, col, across.endsWith('Subheading') ? top - 1 : r2, col);
    // Subtotal and blank rows apply even without row headers; only subheadings depend on that
    // option.
    if (down && down !== 'totalRow' && (rowHeaders || !down.endsWith('Subheading'))) add(down, row, c1, row, c2);
    // The grand totals come last, the row after the column, so in the corner where they cross the
    // total row decides.
    if (isGrandColumn) add('lastColumn', r1, col, r2, col);
    if (down === 'totalRow') add('totalRow', row, c1, row, c2);
    // Some areas were added without looking at the cell, such as the first column or the header
    // row, so those that miss it are dropped here.
    return areas.filter(({ area }) => area.contains(col, row));
  }
}
