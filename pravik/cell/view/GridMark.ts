export const accent = '#2a6fdb';

/** Something small that stands on the grid, over the cells. Lengths are pixels of the grid. */
export interface GridMark {
  paint?(context: CanvasRenderingContext2D): void;
  /** Does what the mark is there for, if it is at the place. A finger reaches further than a pointer. */
  press?(x: number, y: number, reach: number): boolean;
}
