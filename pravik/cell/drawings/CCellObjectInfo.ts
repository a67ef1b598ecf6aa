import type { AnchorCell } from '../../common/shapes/objects/sheetAnchor.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';

const within = (index: number, last: number): number => Math.min(Math.max(0, Math.trunc(index) || 0), last);

/** One end of an anchor: a cell, counted from 0 on, and a place in it in millimetres. */
export class CCellObjectInfo implements AnchorCell {
  col = 0;
  colOff = 0;
  row = 0;
  rowOff = 0;

  /** Files may name cells that no sheet has. */
  initAfterSerialize(): void {
    this.col = within(this.col, gc_nMaxCol0);
    this.row = within(this.row, gc_nMaxRow0);
    this.colOff ||= 0;
    this.rowOff ||= 0;
  }
}
