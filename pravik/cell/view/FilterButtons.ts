import { Range } from '../base/Range.ts';
import { fieldButtonsOf } from '../pivots/fieldButtons.ts';
import { filtersOf, isFiltering } from '../tables/filterRows.ts';
import { accent, type GridMark } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

interface FilterButton {
  readonly row: number;
  readonly col: number;
  readonly isActive: boolean;
  readonly x: number;
  readonly y: number;
  readonly size: number;
}

const mostButtons = 500;

/** The buttons in the header of a table or filter, and at the fields of a pivot table. */
export class FilterButtons implements GridMark {
  constructor(private readonly view: WorkbookView) {}

  private get buttons(): FilterButton[] {
    const { view } = this;
    const { sheet, zoom } = view;
    if (!sheet) return [];
    const buttonAt = (row: number, col: number, isActive: () => boolean): FilterButton[] => {
      const cell = new Range(col, row, col, row);
      const box = view.isInView(cell) ? view.boxInView(cell) : null;
      if (!box || box.w <= 0 || box.h <= 0) return [];
      const size = Math.min(17 * zoom, box.h - 2, box.w);
      const [start, end] = view.sidesOf(box);
      const [x, y] = [end > start ? end - size - 1 : end + 1, box.y + box.h - size - 1];
      return !view.isOverCells(x, y) || view.objectRender.covers(x + size / 2, y + size / 2)
        ? []
        : [{ row, col, isActive: isActive(), x, y, size }];
    };
    const ofTables = filtersOf(sheet).flatMap(({ filter, header: { r1: row, c1, c2 } }) => {
      const columns = Array.from({ length: Math.min(c2 - c1 + 1, mostButtons) }, (_, colId) => colId);
      return columns.flatMap((colId) =>
        filter.isShowButton(colId) ? buttonAt(row, c1 + colId, () => isFiltering(filter, colId)) : [],
      );
    });
    const ofPivots = fieldButtonsOf(sheet).flatMap(({ row, col, isActive }) => buttonAt(row, col, () => isActive));
    return [...ofTables, ...ofPivots];
  }

  paint(context: CanvasRenderingContext2D): void {
    for (const { x, y, size, isActive } of this.buttons) {
      context.fillStyle = isActive ? accent : '#ffffff';
      context.fillRect(x, y, size, size);
      context.strokeStyle = '#a0a0a0';
      context.lineWidth = 1;
      context.strokeRect(x + 0.5, y + 0.5, size - 1, size - 1);
      context.fillStyle = isActive ? '#ffffff' : '#444444';
      context.beginPath();
      context.moveTo(x + size * 0.27, y + size * 0.4);
      context.lineTo(x + size * 0.73, y + size * 0.4);
      context.lineTo(x + size * 0.5, y + size * 0.66);
      context.fill();
    }
  }

  press(x: number, y: number, reach: number): boolean {
    const button = this.buttons.find(
      (one) => x >= one.x - reach && x <= one.x + one.size && y >= one.y - reach && y <= one.y + one.size,
    );
    if (button) this.view.openFilter(button.row, button.col);
    return button !== undefined;
  }
}
