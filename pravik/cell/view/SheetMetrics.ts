import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/ranges/rangeType.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { baseColWidthToPixels, colWidthToPixels } from '../workbook/columnWidths.ts';
import { AxisMap } from './AxisMap.ts';

export const pixelsPerPoint = 96 / 72;
/** Millimetres for a pixel of the metrics. */
export const mmPerPixel = 25.4 / 96;
const usualRowHeight = 15;

/** The sizes of a sheet's rows and columns, in pixels at 96 dots to an inch. */
export class SheetMetrics {
  readonly rows: AxisMap;
  readonly columns: AxisMap;
  /** The columns go from right to left: where they are drawn, places beside the first one are negative. */
  readonly isRightToLeft: boolean;

  /** @param isOnPaper rows are as high as the file says, where the screen gives each of them whole pixels */
  constructor(
    readonly sheet: Worksheet,
    isOnPaper = false,
  ) {
    this.isRightToLeft = sheet.getSheetView().kwe_getRightToLeft();
    const { maxDigitWidth, digitStretch } = sheet.workbook;
    const { oAllRow } = sheet.oSheetFormatPr;
    const usualHeight = oAllRow?.h ?? usualRowHeight;
    const pixels = (points: number): number =>
      isOnPaper ? points * pixelsPerPoint : Math.round(points * pixelsPerPoint);
    // Rows without a record are like all others.
    const known = Math.min(sheet.nRowsCount, sheet.rowsData.getMaxIndex() + 1);
    this.rows = new AxisMap(known, gc_nMaxRow0 + 1, oAllRow?.getHidden() ? 0 : pixels(usualHeight), (row) =>
      sheet.getRowHidden(row) ? 0 : pixels(sheet.getRowHeight(row) ?? usualHeight),
    );
    const { nBaseColWidth, dDefaultColWidth } = sheet.oSheetFormatPr;
    const width = (chars: number | null): number =>
      chars === null
        ? baseColWidthToPixels(nBaseColWidth, maxDigitWidth)
        : colWidthToPixels(chars, maxDigitWidth) * digitStretch;
    const isRestHidden = sheet.oAllCol?.getHidden() ?? false;
    this.columns = new AxisMap(
      Math.max(sheet.nColsCount, sheet.aCols.length),
      gc_nMaxCol0 + 1,
      isRestHidden ? 0 : width(sheet.oAllCol?.width ?? dDefaultColWidth),
      (column) => (sheet.getColHidden(column) ? 0 : width(sheet.getColWidth(column))),
    );
  }

  /** How far some cells are from the first one, on whichever side it is. */
  placeOf({ c1, r1, c2, r2 }: Pick<Range, 'c1' | 'r1' | 'c2' | 'r2'>): Box {
    const x = this.columns.startOf(c1);
    const y = this.rows.startOf(r1);
    return { x, y, w: this.columns.startOf(c2 + 1) - x, h: this.rows.startOf(r2 + 1) - y };
  }

  /** The room of some cells where they are drawn. */
  boxOf(range: Pick<Range, 'c1' | 'r1' | 'c2' | 'r2'>): Box {
    return this.drawn(this.placeOf(range));
  }
  drawn(place: Box): Box {
    return this.isRightToLeft ? { ...place, x: -place.x - place.w } : place;
  }

  /** How wide the lines of a text in some cells may be, in millimetres. Columns of one width take the same texts. */
  textWidth({ c1, c2 }: Pick<Range, 'c1' | 'c2'>): number {
    return this.columns.exactSizeOf(c1, c2) * mmPerPixel;
  }

  /** A cell with those that it is merged with. */
  wholeCell(row: number, column: number): Range {
    return this.sheet.mergeManager.getByCell(row, column)?.bbox ?? new Range(column, row, column, row);
  }

  /** Some cells with all those that any of them are merged with. Whole rows and columns stay what they are: a title may cross many. */
  wholeCells(range: Range): Range {
    const whole = range.clone();
    let isGrowing = rangeTypeOf(range) === c_oRangeType.Range;
    while (isGrowing) {
      const before = whole.clone();
      for (const { bbox } of this.sheet.mergeManager.get(before).all) whole.union2(bbox);
      isGrowing = !whole.isEqual(before);
    }
    return whole;
  }
}

export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

export const inMillimetres = ({ x, y, w, h }: Box): Box => ({
  x: x * mmPerPixel,
  y: y * mmPerPixel,
  w: w * mmPerPixel,
  h: h * mmPerPixel,
});
