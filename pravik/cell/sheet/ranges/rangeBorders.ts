import { methodsOf } from '../../../common/base/methods.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../../base/limits.ts';
import type { Range } from '../../base/Range.ts';
import { Border, BorderProp } from '../../styles/Border.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import type { Cell } from '../cells/Cell.ts';
import type { Col } from '../lines/Col.ts';
import type { Row } from '../lines/Row.ts';
import { c_oRangeType } from './rangeType.ts';
import type { WorksheetRange } from './WorksheetRange.ts';

// A border given to a range has its outer sides, and the lines between its cells.

type Side = 'l' | 't' | 'r' | 'b';

export const rangeBorders = methodsOf<WorksheetRange>()({
  /** The border of a cell, row or column at some place of the range. */
  _setBorderMerge(
    bLeft: boolean,
    bTop: boolean,
    bRight: boolean,
    bBottom: boolean,
    newBorder: Border,
    current: Border | null,
  ): Border {
    const target = new Border();
    target.l = bLeft ? newBorder.l : newBorder.iv;
    target.t = bTop ? newBorder.t : newBorder.ih;
    target.r = bRight ? newBorder.r : newBorder.iv;
    target.b = bBottom ? newBorder.b : newBorder.ih;
    target.d = newBorder.d;
    target.dd = newBorder.dd;
    target.du = newBorder.du;
    if (!current) return target;
    current.mergeInner(target);
    return current;
  },

  _setCellBorder({ c1, r1, c2, r2 }: Range, cell: Cell, newBorder: Border | null): void {
    if (!newBorder) {
      cell.setBorder(null);
      return;
    }
    const { nCol, nRow } = cell;
    const current = (cell.xfs?.border ?? g_oDefaultFormat.Border).clone();
    cell.setBorder(this._setBorderMerge(nCol === c1, nRow === r1, nCol === c2, nRow === r2, newBorder, current));
  },

  _setRowColBorder({ c1, r1, c2, r2 }: Range, item: Row | Col, bRow: boolean, newBorder: Border | null): void {
    if (!newBorder) {
      item.setBorder(null);
      return;
    }
    const { index } = item;
    const current = item.xfs?.border?.clone() ?? null;
    const border = bRow
      ? this._setBorderMerge(false, index === r1, false, index === r2, newBorder, current)
      : this._setBorderMerge(index === c1, false, index === c2, false, newBorder, current);
    item.setBorder(border);
  },

  /** Takes away the line that a neighbour has where the range now has another. */
  _setBorderEdge(
    { c1, r1, c2 }: Range,
    item: Cell | Row | Col,
    row: number,
    col: number,
    newBorder: Border | null,
  ): void {
    const border = item.xfs?.border;
    if (!border) return;
    const [facing, compared]: [Side, Side] =
      col === c1 - 1 ? ['r', 'l'] : row === r1 - 1 ? ['b', 't'] : col === c2 + 1 ? ['l', 'r'] : ['t', 'b'];
    const own = border[facing];
    const line = newBorder ? newBorder[compared] : new BorderProp();
    if (!own || own.isEmpty() || !line || (newBorder && line.isEmpty())) return;
    if (own.s === line.s && own.getRgbOrNull() === line.getRgbOrNull()) return;
    const changed = border.clone();
    changed[facing] = new BorderProp();
    item.setBorder(changed);
  },

  /** Makes the lines that cells, rows or columns have from others their own, so that they can lose one. */
  ownLines(): void {
    const { worksheet: ws, bbox } = this;
    const type = this._getRangeType();
    if (type === c_oRangeType.Range && this.formattedType === type)
      ws.forEachInherited(bbox, (row, col, { border }) => {
        if (border?.notEmpty()) ws._getCell(row, col, () => {});
      });
    if (type !== c_oRangeType.Range && ws.oAllCol?.xfs?.border?.notEmpty()) this.ownUsualFormat();
  },

  /** Draws a border around the range and between its cells; null takes all lines away. */
  setBorder(border: Border | null): void {
    const { bbox, worksheet } = this;
    const { c1, r1, c2, r2 } = bbox;
    this.changeAsOne(() => {
      this.prepareFormat();
      this._setProperty(
        (row) => this._setRowColBorder(bbox, row, true, border),
        (col) => this._setRowColBorder(bbox, col, false, border),
        (cell) => this._setCellBorder(bbox, cell, border),
      );
      const clearEdge = (fromRow: number, fromCol: number, toRow: number, toCol: number): void => {
        const edge = worksheet.getRange3(fromRow, fromCol, toRow, toCol);
        edge.ownLines();
        edge._setPropertyNoEmpty(
          (row) => this._setBorderEdge(bbox, row, row.index, fromCol, border),
          (col) => this._setBorderEdge(bbox, col, fromRow, col.index, border),
          (cell, row, col) => this._setBorderEdge(bbox, cell, row, col, border),
        );
      };
      if (c1 > 0) clearEdge(r1, c1 - 1, r2, c1 - 1);
      if (r1 > 0) clearEdge(r1 - 1, c1, r1 - 1, c2);
      if (c2 < gc_nMaxCol0) clearEdge(r1, c2 + 1, r2, c2 + 1);
      if (r2 < gc_nMaxRow0) clearEdge(r2 + 1, c1, r2 + 1, c2);
    });
  },

  /** Gives every cell, row or column this very border. */
  setBorderSrc(border: Border | null): void {
    this.changeFormat((item) => item.setBorder((border ?? new Border()).clone()));
  },

  /** The border of a cell as it shows. */
  getBorderSrc(opt_row?: number, opt_col?: number): Border {
    const { r1, c1 } = this.bbox;
    const [row, col] = [opt_row ?? r1, opt_col ?? c1];
    return this.worksheet.getCompiledStyle(row, col)?.border ?? g_oDefaultFormat.Border;
  },

  /** The first cell's border; where it has no line, that of the neighbour on this side. */
  getBorderFull(): Border {
    const { r1, c1 } = this.bbox;
    const border = this.getBorderSrc(r1, c1).clone();
    const fill = (side: Side, row: number, col: number, facing: Side): void => {
      if (row < 0 || col < 0 || (border[side] && !border[side].isEmpty())) return;
      const line = this.getBorderSrc(row, col)[facing];
      if (line && !line.isEmpty()) border[side] = line.clone();
    };
    fill('l', r1, c1 - 1, 'r');
    fill('t', r1 - 1, c1, 'b');
    fill('r', r1, c1 + 1, 'l');
    fill('b', r1 + 1, c1, 't');
    return border;
  },

  /** The line that all cells of a row or column have on one side; null where they differ. */
  getCommonLine(isRow: boolean, from: number, to: number, fixed: number, side: Side): BorderProp | null {
    let common: BorderProp | null = null;
    for (let place = from; place <= to; place++) {
      let line: BorderProp | null = null;
      const [row, col] = isRow ? [fixed, place] : [place, fixed];
      this.worksheet._getCellNoEmpty(row, col, (cell) => {
        line = cell?.xfs?.border?.[side] ?? null;
      });
      const found = line as BorderProp | null;
      if (!found || found.isEmpty() || (common && !common.isEqual(found))) return null;
      common ??= found;
    }
    return common;
  },
});
