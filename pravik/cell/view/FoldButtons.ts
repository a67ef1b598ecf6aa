/*
 * Places a small box with a minus or plus at the labels of pivot tables, and folds or unfolds the
 * item when its box is pressed. Painting and pressing share one list, built afresh from the cells
 * of each pane, so a button that isn't drawn can't be pressed.
 */
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { Range } from '../base/Range.ts';
import { type FoldButton, foldButtonsIn } from '../pivots/fields/fieldButtons.ts';
import { foldPivotItem } from '../pivots/layout/arrangePivot.ts';
import { cacheOf } from '../pivots/pivotsOf.ts';
import { isFixed } from '../pivots/refreshPivots.ts';
import type { GridMark } from './GridMark.ts';
import type { WorkbookView } from './WorkbookView.ts';

/**
 * A fold button together with its place in the view; the pivot, row and column it carries along
 * are what a press needs.
 */
interface PlacedButton extends FoldButton {
  /** The middle. */
  readonly x: number;
  readonly y: number;
}

/** Pixels: from the middle to a side, and from there to the end of the cell. */
const half = 5;
/**
 * Both are meant at zoom 1 and are multiplied by the zoom wherever they are used.
 */
const margin = 4;

/** Signs at the labels of pivot tables that hide what is below them, or show it. */
export class FoldButtons implements GridMark {
  constructor(private readonly view: WorkbookView) {}

  private get buttons(): PlacedButton[] {
    const { view } = this;
    const { sheet, zoom } = view;
    if (!sheet) return [];
    return view.panes().flatMap(({ cells }) =>
      foldButtonsIn(sheet, cells).flatMap((button) => {
        const { row, col } = button;
        const box = view.boxInView(new Range(col, row, col, row));
        // A row lower than the button gets none: at zoom 2 it has to be at least 20 high.
        if (!box || box.w <= 0 || box.h < 2 * half * zoom) return [];
        const [start, end] = view.sidesOf(box);
        const inset = (half + margin) * zoom;
        // At zoom 1 the middle is 9 before the end of the cell: 5 for half the button and 4 for
        // the margin. Where the end is on the left, it is 9 to the right of it.
        const [x, y] = [end > start ? end - inset : end + inset, box.y + box.h / 2];
        return view.isOverCells(x, y) && !view.objectRender.covers(x, y) ? { ...button, x, y } : [];
      }),
    );
  }

  paint(context: CanvasRenderingContext2D): void {
    const size = half * this.view.zoom;
    context.lineWidth = 1;
    for (const { x, y, isFolded } of this.buttons) {
      // The half pixel puts lines of width 1 onto whole pixels, which keeps them sharp.
      const [left, top] = [Math.round(x - size) + 0.5, Math.round(y - size) + 0.5];
      const side = Math.round(2 * size);
      context.fillStyle = '#ffffff';
      context.fillRect(left, top, side, side);
      context.strokeStyle = '#a0a0a0';
      context.strokeRect(left, top, side, side);
      context.strokeStyle = '#444444';
      context.beginPath();
      context.moveTo(left + side * 0.2, top + side / 2);
      context.lineTo(left + side * 0.8, top + side / 2);
      // The level stroke alone is a minus; the upright one makes it a plus for what is folded.
      if (isFolded) {
        context.moveTo(left + side / 2, top + side * 0.2);
        context.lineTo(left + side / 2, top + side * 0.8);
      }
      context.stroke();
    }
  }

  press(x: number, y: number, reach: number): boolean {
    const { view } = this;
    const near = half * view.zoom + reach;
    const button = this.buttons.find((one) => Math.abs(x - one.x) <= near && Math.abs(y - one.y) <= near);
    if (!button || !view.sheet) return false;
    const cache = cacheOf(view.sheet.workbook, button.pivot);
    // A pivot table without a cache, or a fixed one, is left as it is. The press still counts as
    // handled, since it did hit the button.
    if (!cache || isFixed(button.pivot.table, cache)) view.allows(c_oKweError.ID.PivotSource);
    else view.changePivots(foldPivotItem(view.sheet, button.pivot, button.row, button.col));
    return true;
  }
}
