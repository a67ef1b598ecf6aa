import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { mmPerPixel } from '../SheetMetrics.ts';

interface Area {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const isNear = (one: number, other: number): boolean => Math.abs(one - other) < mmPerPixel / 100;
/** Fills reach over the lines around them, and so into each other. */
const meets = (start: number, end: number): boolean => start <= end + mmPerPixel / 100;

/** The plain fills of cells, row by row: those of one colour that lie beside each other are drawn as one. */
export class JoinedFills {
  private color = -1;
  /** Whole rows of cells. */
  private block: Area | null = null;
  private row: Area | null = null;

  constructor(private readonly graphics: CGraphicsBase) {}

  add(color: number, area: Area): void {
    if (color !== this.color) {
      const graphics = this.finish();
      graphics.b_color1((color >> 16) & 255, (color >> 8) & 255, color & 255, 255);
      this.color = color;
    }
    const { row } = this;
    const isBeside = row && isNear(row.top, area.top) && isNear(row.bottom, area.bottom);
    if (isBeside && meets(area.left, row.right) && meets(row.left, area.right)) {
      row.left = Math.min(row.left, area.left);
      row.right = Math.max(row.right, area.right);
      return;
    }
    this.endRow();
    this.row = area;
  }

  private endRow(): void {
    const { block, row } = this;
    if (!row) return;
    this.row = null;
    const isBelow = block && isNear(block.left, row.left) && isNear(block.right, row.right);
    if (isBelow && meets(row.top, block.bottom) && meets(block.top, row.bottom)) {
      block.top = Math.min(block.top, row.top);
      block.bottom = Math.max(block.bottom, row.bottom);
      return;
    }
    this.drawBlock();
    this.block = row;
  }

  private drawBlock(): void {
    if (!this.block) return;
    const { left, top, right, bottom } = this.block;
    this.graphics.TableRect(left, top, right - left, bottom - top);
    this.block = null;
  }

  /** Draws what has waited. Others can draw then. */
  finish(): CGraphicsBase {
    this.endRow();
    this.drawBlock();
    this.color = -1;
    return this.graphics;
  }
}
