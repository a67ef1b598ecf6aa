/*
 * Works out where filter buttons stand in the visible cells, draws them and opens the filter menu
 * of the one that is pressed or belongs to the active cell. Nothing is kept between calls:
 * painting, pressing, opening and the hints each build the list afresh from the sheet, so they
 * agree as long as sheet, zoom and scrolling stay the same.
 */
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { Range } from '../base/Range.ts';
import { fieldButtonsOf } from '../pivots/fields/fieldButtons.ts';
import { filtersOf, isFiltering } from '../tables/filterRows.ts';
import { lastSortOf } from '../tables/recordSort.ts';
import { accent, type GridMark } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

interface FilterButton {
  readonly row: number;
  readonly col: number;
  readonly isActive: boolean;
  /** The rows are sorted by the column: upwards or downwards. */
  readonly sorted: 'up' | 'down' | null;
  readonly x: number;
  readonly y: number;
  readonly size: number;
}

/**
 * Limits the columns looked at in each filter, not the buttons of the sheet: a header over
 * thousands of columns would otherwise be walked at every paint and press.
 */
const mostButtons = 500;

/** The buttons in the header of a table or filter, and at the fields of a pivot table. */
export class FilterButtons implements GridMark {
  constructor(private readonly view: WorkbookView) {}

  private get buttons(): FilterButton[] {
    const { view } = this;
    const { sheet, zoom } = view;
    if (!sheet) return [];
    // Gives a list of one button or of none, so that flatMap drops cells that are out of sight.
    // The state comes as a function because it is worked out only for buttons that are really
    // shown.
    const buttonAt = (
      row: number,
      col: number,
      isActive: () => boolean,
      sorted: FilterButton['sorted'] = null,
    ): FilterButton[] => {
      const cell = new Range(col, row, col, row);
      const box = view.isInView(cell) ? view.boxInView(cell) : null;
      if (!box || box.w <= 0 || box.h <= 0) return [];
      // Shrinks with low rows and narrow columns: at zoom 1 a row 12 high gets a button of 10, a
      // row 20 high one of 17.
      const size = Math.min(17 * zoom, box.h - 2, box.w);
      const [start, end] = view.sidesOf(box);
      // The button stands in the lower corner at the end of the cell. With sides 100 and 180, top
      // 20, height 20 and size 17, it is at 162, 22. Where the end lies left of the start, it
      // stands just right of the end.
      const [x, y] = [end > start ? end - size - 1 : end + 1, box.y + box.h - size - 1];
      // A drawing hides the button once it covers the middle of it; then it can't be pressed
      // either.
      return !view.isOverCells(x, y) || view.objectRender.covers(x + size / 2, y + size / 2)
        ? []
        : [{ row, col, isActive: isActive(), sorted, x, y, size }];
    };
    const ofTables = filtersOf(sheet).flatMap((placed) => {
      const { filter, header } = placed;
      const { r1: row, c1, c2 } = header;
      const sorts = lastSortOf(sheet, placed);
      // Takes a column of the sheet, while the filter itself counts its columns from the start of
      // the header. Hence c1 is added for this one and not for the others.
      const sortedBy = (col: number): FilterButton['sorted'] => {
        const type = sorts.find(({ index }) => index === col)?.type;
        // Any type other than Descending counts as upwards.
        return type === undefined ? null : type === c_oKweSortOptions.Descending ? 'down' : 'up';
      };
      const columns = Array.from({ length: Math.min(c2 - c1 + 1, mostButtons) }, (_, colId) => colId);
      return columns.flatMap((colId) =>
        filter.isShowButton(colId)
          ? buttonAt(row, c1 + colId, () => isFiltering(filter, colId), sortedBy(c1 + colId))
          : [],
      );
    });
    const ofPivots = fieldButtonsOf(sheet).flatMap(({ row, col, isActive }) => buttonAt(row, col, () => isActive));
    return [...ofTables, ...ofPivots];
  }

  paint(context: CanvasRenderingContext2D): void {
    for (const { x, y, size, isActive, sorted } of this.buttons) {
      context.fillStyle = isActive ? accent : '#ffffff';
      context.fillRect(x, y, size, size);
      context.strokeStyle = '#a0a0a0';
      context.lineWidth = 1;
      context.strokeRect(x + 0.5, y + 0.5, size - 1, size - 1);
      context.fillStyle = isActive ? '#ffffff' : '#444444';
      // Fills a shape whose points are fractions of the button's size, so it scales with the zoom.
      // The first lineTo of a new path only sets its start.
      const draw = (...points: readonly (readonly [across: number, down: number])[]): void => {
        context.beginPath();
        for (const [across, down] of points) context.lineTo(x + size * across, y + size * down);
        context.fill();
      };
      if (!sorted) {
        draw([0.27, 0.4], [0.73, 0.4], [0.5, 0.66]);
        continue;
      }
      // An arrow beside the sign for the menu.
      draw([0.46, 0.42], [0.86, 0.42], [0.66, 0.65]);
      // Heights of the arrow as fractions from the top. Downwards is the mirror image: each number
      // is 1 less that of upwards, such as 0.58 for 0.42.
      const [tip, neck, end] = sorted === 'up' ? [0.2, 0.42, 0.8] : [0.8, 0.58, 0.2];
      draw([0.28, tip], [0.44, neck], [0.12, neck]);
      draw([0.25, neck], [0.31, neck], [0.31, end], [0.25, end]);
    }
  }

  private get ofActiveCell(): FilterButton | undefined {
    const { r1, c1 } = this.view.activeCell;
    return this.buttons.find(({ row, col }) => row === r1 && col === c1);
  }

  /** What the button of the active cell says to who doesn't see it. */
  get hints(): string[] {
    const button = this.ofActiveCell;
    if (!button) return [];
    const { isActive, sorted } = button;
    const sides = { up: 'sorted ascending', down: 'sorted descending' };
    return ['has a filter menu', ...(isActive ? ['filtered'] : []), ...(sorted ? [sides[sorted]] : [])].map((text) =>
      translateManager.getValue(text),
    );
  }

  /** Opens the menu of the active cell, if it has one. */
  open(): boolean {
    const button = this.ofActiveCell;
    if (button) this.view.openFilter(button.row, button.col);
    return button !== undefined;
  }

  press(x: number, y: number, reach: number): boolean {
    // The reach widens the button to the left and upwards only; on the right and below, the press
    // has to be within the button itself.
    const button = this.buttons.find(
      (one) => x >= one.x - reach && x <= one.x + one.size && y >= one.y - reach && y <= one.y + one.size,
    );
    if (button) this.view.openFilter(button.row, button.col);
    return button !== undefined;
  }
}
