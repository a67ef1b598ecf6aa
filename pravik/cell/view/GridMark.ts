export const accent = '#2a6fdb';
/** The side of a button on the grid. */
export const buttonSize = 18;

/** Draws an empty button; what comes on it has its colour then. */
export function drawButton(context: CanvasRenderingContext2D, x: number, y: number): void {
  context.fillStyle = '#ffffff';
  context.fillRect(x, y, buttonSize, buttonSize);
  context.strokeStyle = accent;
  context.lineWidth = 1;
  context.strokeRect(x + 0.5, y + 0.5, buttonSize - 1, buttonSize - 1);
  context.fillStyle = accent;
}

/** Something small that stands on the grid, over the cells. Lengths are pixels of the grid. */
export interface GridMark {
  paint?(context: CanvasRenderingContext2D): void;
  /** Does what the mark is there for, if it is at the place. A finger reaches further than a pointer. */
  press?(x: number, y: number, reach: number): boolean;
}
