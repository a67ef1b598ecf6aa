// Galleries wrap their items as the page has room for them. Keys move through the rows and columns that are seen.
import { Keys } from '../keys.ts';

export interface Cell {
  left: number;
  top: number;
}

export interface GridPlace {
  topIdx: number;
  leftIdx: number;
}

export interface ItemGrid {
  /** For each row the items' indexes by column; a row can have holes. */
  itemsIndexes: (number | undefined)[][];
  rows: number;
  columns: number;
  /** Each item's row and column; -1 for hidden ones. */
  places: GridPlace[];
}

/**
 * Reads rows and columns from where the items lie, measured from the left edge of the view and from the first item's top.
 * A row holds the items that lie no lower than its first one. Hidden items have no cell.
 */
export function buildGrid(cells: readonly (Cell | null)[], pitch: number, tolerance = 0): ItemGrid {
  const grid: ItemGrid = { itemsIndexes: [], rows: 0, columns: 0, places: [] };
  let rowTop = -1;
  for (const [index, cell] of cells.entries()) {
    if (!cell) {
      grid.places.push({ topIdx: -1, leftIdx: -1 });
      continue;
    }
    if (cell.top > rowTop) {
      rowTop = cell.top;
      grid.itemsIndexes.push([]);
    }
    const topIdx = grid.itemsIndexes.length - 1;
    const leftIdx = Math.max(0, Math.floor(cell.left / pitch + tolerance));
    grid.itemsIndexes[topIdx]![leftIdx] = index;
    grid.places.push({ topIdx, leftIdx });
    grid.columns = Math.max(grid.columns, leftIdx + 1);
  }
  grid.rows = grid.itemsIndexes.length;
  return grid;
}

/** The item of a row that is nearest to a column. */
function nearest(row: readonly (number | undefined)[], column: number): number | undefined {
  let best: number | undefined;
  let distance = Number.POSITIVE_INFINITY;
  row.forEach((index, place) => {
    if (index === undefined || Math.abs(place - column) >= distance) return;
    best = index;
    distance = Math.abs(place - column);
  });
  return best;
}

/** The item that an arrow key leads to, or nothing at the grid's edges. */
export function moveInGrid(grid: ItemGrid, from: number, key: number, isRTL = false): number | undefined {
  const place = grid.places[from];
  if (!place || place.topIdx < 0) return grid.itemsIndexes[0]?.find((index) => index !== undefined);
  if (key === Keys.UP || key === Keys.DOWN) {
    const row = grid.itemsIndexes[place.topIdx + (key === Keys.DOWN ? 1 : -1)];
    return row && nearest(row, place.leftIdx);
  }
  const order = grid.itemsIndexes.flatMap((row) => row.filter((index) => index !== undefined));
  const step = (key === Keys.RIGHT) === isRTL ? -1 : 1;
  return order[order.indexOf(from) + step];
}
