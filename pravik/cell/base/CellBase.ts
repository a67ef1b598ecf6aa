import { columnName } from '../../common/base/columnNames.ts';

/** A cell's place, or a distance between cells. */
export class CellBase {
  row: number;
  col: number;

  constructor(row: number, col: number) {
    this.row = row;
    this.col = col;
  }

  clone(): CellBase {
    return new CellBase(this.row, this.col);
  }

  isEqual(other: CellBase): boolean {
    return this.row === other.row && this.col === other.col;
  }

  isEmpty(): boolean {
    return this.row === 0 && this.col === 0;
  }

  reset(): void {
    this.row = 0;
    this.col = 0;
  }

  getName(): string {
    return columnName(this.col) + (this.row + 1);
  }
}

/** A cell's place as people count: from 1 on. */
export class CellAddress {
  readonly row: number;
  readonly col: number;

  /** The place counts from 0 on where the last argument says so. */
  constructor(row: number, col: number, base: 0 | 1 = 1) {
    this.row = base === 0 ? row + 1 : row;
    this.col = base === 0 ? col + 1 : col;
  }

  getRow0(): number {
    return this.row - 1;
  }

  getCol0(): number {
    return this.col - 1;
  }

  getID(): string {
    return columnName(this.col - 1) + this.row;
  }
}
