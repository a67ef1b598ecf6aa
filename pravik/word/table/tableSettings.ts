import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import type { CTable } from './CTable.ts';
import type { CTableCell } from './cell/CTableCell.ts';

type BorderSide = 'Left' | 'Top' | 'Right' | 'Bottom' | 'InsideV' | 'InsideH';
export type AreaBorders = Partial<Record<BorderSide, CDocumentBorder | undefined>>;

/** The sides of a cell as borders number them: those of the area at its edge, and those between its cells. */
const cellSides = [
  ['Top', 'InsideH'],
  ['Right', 'InsideV'],
  ['Bottom', 'InsideH'],
  ['Left', 'InsideV'],
] as const;
const opposite = [2, 3, 0, 1] as const;

/** Millimetres; files hold lengths in whole twips. */
const sameLength = 0.05;
/** A length that all have. */
const shared = ([first, ...others]: readonly number[]): number | undefined =>
  others.every((one) => Math.abs(one - first!) < sameLength) ? first : undefined;

/** What a person sets for an area of cells. */
export const tableSettings = methodsOf<CTable>()({
  /** The cells that a command acts on, with all parts of merged ones. */
  areaCells(isWhole: boolean): CTableCell[] {
    if (isWhole) return this.Content.flatMap(({ Content }) => Content);
    return [...new Set(this.textCells().flatMap((cell) => cell.cellsOfMerge()))];
  },

  /** The cells that share a side with a cell. */
  neighboursOf(cell: CTableCell, side: 0 | 1 | 2 | 3): CTableCell[] {
    const row = cell.Row!;
    if (side === 1 || side === 3)
      return row.Content.filter(({ Index }) => Index === cell.Index + (side === 1 ? 1 : -1));
    const start = this.startColumnOf(cell);
    const end = start + cell.GetGridSpan();
    const others = this.Content[row.Index + (side === 0 ? -1 : 1)]?.Content ?? [];
    return others.filter((other) => {
      const first = this.startColumnOf(other);
      return first < end && first + other.GetGridSpan() > start;
    });
  },

  /** People name sides as they see them: the first column may stand at the right. */
  sideSeen<Side extends string>(side: Side): Side | 'Left' | 'Right' {
    if (!this.isMirrored()) return side;
    if (side === 'Left') return 'Right';
    return side === 'Right' ? 'Left' : side;
  },

  /** Sets the borders around an area and within it. Both cells at a line get it: else the other's would show. */
  setAreaBorders(cells: readonly CTableCell[], borders: AreaBorders): void {
    const area = new Set(cells);
    for (const cell of cells) {
      const merged = new Set(cell.cellsOfMerge());
      for (const [index, [outer, inner]] of cellSides.entries()) {
        const side = index as 0 | 1 | 2 | 3;
        const neighbours = this.neighboursOf(cell, side);
        if (neighbours.some((one) => merged.has(one) || one.cellsOfMerge().includes(cell))) continue;
        const border = borders[neighbours.some((one) => area.has(one)) ? inner : this.sideSeen(outer)];
        if (!border) continue;
        cell.Set_Border(border, side);
        for (const one of neighbours) if (!area.has(one)) one.Set_Border(border, opposite[side]);
      }
    }
  },

  /** The borders around an area and within it, line by line. */
  getAreaBorders(cells: readonly CTableCell[]): Record<BorderSide, CDocumentBorder[]> {
    const found: Record<BorderSide, CDocumentBorder[]> = {
      Left: [],
      Top: [],
      Right: [],
      Bottom: [],
      InsideV: [],
      InsideH: [],
    };
    const area = new Set(cells);
    for (const cell of cells) {
      if (cell.IsMergedCell()) continue;
      const merged = new Set(cell.cellsOfMerge());
      for (const [index, [outer, inner]] of cellSides.entries()) {
        const side = index as 0 | 1 | 2 | 3;
        // What a cell goes on over has the lower side.
        const edge = side === 2 ? [...merged].at(-1)! : cell;
        const neighbours = this.neighboursOf(edge, side).filter((one) => !merged.has(one));
        found[neighbours.some((one) => area.has(one)) ? inner : this.sideSeen(outer)].push(edge.Get_Border(side));
      }
    }
    return found;
  },

  /** Rows with a selected cell are at least so high; those that have an exact height keep to the new one. */
  setRowHeights(height: number): void {
    for (const row of new Set(this.targetCells().map(({ Row }) => Row!))) row.changeHeight(height);
  },

  /** The width and the height of the selected cells, or of the first one, as laid out; what differs is not told. */
  getCellSize(isOfFirst = false): { width?: number | undefined; height?: number | undefined } {
    const cells = this.targetCells().slice(0, isOfFirst ? 1 : undefined);
    if (!cells.length) return {};
    this.ensureGrid();
    const info = this.private_GetRowsInfo();
    const widths = cells.map((cell) => {
      const entries = info[cell.Row!.Index] ?? [];
      return entries[cell.Index + (entries[0]?.Type === -1 ? 1 : 0)]?.W ?? 0;
    });
    return { width: shared(widths), height: shared(cells.map(({ Row }) => Row!.Height)) };
  },
});
