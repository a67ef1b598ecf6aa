/*
 * Draws a grid of cells on a canvas and lets the user mark a size in columns and rows by pointer
 * or keyboard. Pointer positions and arrow keys both become a size that is kept within the grid
 * and given to highlight(), which stores it, redraws and triggers "change"; choose() then reports
 * the stored size. A size of zero means that nothing is marked. Measures are in pixels of the
 * interface, and only the drawing multiplies them by the scale. Colours must be read before the
 * first drawing.
 */
import { Themes } from '../controller/Themes.ts';
import { element, html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { applicationPixelRatio, getOffset, zoom } from '../util/geometry.ts';
import { texts } from '../util/Locale.ts';
import { BaseView, type ControlOptions } from './BaseView.ts';
import { isRTL } from './direction.ts';
import type { DropdownKeyEvent } from './dropdownKeys.ts';
import { consume, Keys } from './keys.ts';
import type { Menu } from './menus/Menu.ts';

const pickerTexts = texts('Common.UI.DimensionPicker', { textTableSize: 'Table size' });

export interface DimensionPickerOptions extends ControlOptions {
  /** The size of the whole grid, in pixels of the interface. */
  width?: number;
  height?: number;
  minColumns?: number;
  minRows?: number;
  /** The menu that holds the grid, and the place of its item there. */
  outerMenu?: { menu: Menu; index: number };
}

/** Chooses columns and rows on a grid: "change" while the pointer moves, "select" (picker, columns, rows) at the end. */
export class DimensionPicker extends BaseView<DimensionPickerOptions> {
  readonly itemSize = 20;
  readonly borderSize = 1;
  readonly minColumns: number;
  readonly minRows: number;
  /**
   * Pixels of the canvas for each pixel of the interface, never below 1.
   */
  scale = 1;
  width = 0;
  height = 0;
  borderColor = '';
  fillColor = '';
  borderColorHighlighted = '';
  fillColorHighlighted = '';
  readonly cmpEl: HTMLElement;
  readonly canv: HTMLCanvasElement;
  readonly areaUnHighLighted: HTMLElement;
  readonly areaStatus: HTMLElement;
  readonly context: CanvasRenderingContext2D;
  curColumns = 0;
  curRows = 0;

  constructor(options: DimensionPickerOptions = {}) {
    super({ width: 200, height: 160, ...options });
    // These defaults fill the default grid: 200 / 20 gives 10 columns and 160 / 20 gives 8 rows.
    this.minColumns = options.minColumns ?? 10;
    this.minRows = options.minRows ?? 8;
    this.cmpEl =
      element(html`<div class="dimension-picker" tabindex="0" role="application" aria-label="${pickerTexts.textTableSize}">
      <div class="dimension-picker-area"><canvas></canvas></div>
      <div class="dimension-picker-status" aria-live="polite"></div>
    </div>`);
    this.el.replaceChildren(this.cmpEl);
    this.canv = this.cmpEl.querySelector('canvas')!;
    this.areaUnHighLighted = this.cmpEl.querySelector('.dimension-picker-area')!;
    this.areaStatus = this.cmpEl.querySelector('.dimension-picker-status')!;
    this.context = this.canv.getContext('2d')!;
    this.readColors();
    this.resizeCanvas();
    this.bindElement();
  }

  private bindElement(): void {
    const area = this.areaUnHighLighted;
    area.addEventListener('pointermove', (event) => this.highlight(...this.sizeAt(event)));
    area.addEventListener('pointerdown', (event) => {
      // A drag goes on beside the grid, and chooses where it ends.
      area.setPointerCapture(event.pointerId);
      this.highlight(...this.sizeAt(event));
    });
    area.addEventListener('pointerup', (event) => {
      this.highlight(...this.sizeAt(event));
      this.choose();
    });
    area.addEventListener('pointerleave', ({ pointerType }) => {
      // A finger also "leaves" when it is lifted, so only the mouse clears the marked size.
      if (pointerType === 'mouse') this.highlight(0, 0);
    });
    this.cmpEl.addEventListener('keydown', (event) => this.onKeyDown(event));
    NotificationCenter.on('window:resize', this.resizeCanvas, this);
    NotificationCenter.on('uitheme:changed', this.changeColors, this);
  }

  private get maxColumns(): number {
    return Math.floor(this.width / this.itemSize);
  }

  private get maxRows(): number {
    return Math.floor(this.height / this.itemSize);
  }

  /**
   * Rounds up, so that the cell under the pointer counts: x = 45 gives ceil(2.25) = 3 columns.
   * From right to left, with a width of 200, the same point gives ceil(155 / 20) = 8. The limits
   * matter for a captured pointer that is outside the grid.
   */
  private sizeAt({ pageX, pageY }: PointerEvent): [number, number] {
    const { left, top } = getOffset(this.areaUnHighLighted);
    const x = pageX * zoom() - left;
    const columns = Math.ceil((isRTL() ? this.width - x : x) / this.itemSize);
    const rows = Math.ceil((pageY * zoom() - top) / this.itemSize);
    return [Math.max(1, Math.min(columns, this.maxColumns)), Math.max(1, Math.min(rows, this.maxRows))];
  }

  private highlight(columns: number, rows: number): void {
    // The pointer moves many times within one cell; without this each move would redraw and
    // trigger "change".
    if (columns === this.curColumns && rows === this.curRows) return;
    this.curColumns = columns;
    this.curRows = rows;
    this.clear();
    // The plain grid comes first and the marked cells are painted over it.
    this.drawTable(this.minColumns, this.minRows, this.fillColor, this.borderColor);
    this.drawTable(columns, rows, this.fillColorHighlighted, this.borderColorHighlighted);
    this.showStatus();
    this.trigger('change', this, columns, rows);
  }

  private showStatus(): void {
    const { curColumns, curRows } = this;
    this.areaStatus.textContent = curColumns ? `${curColumns} × ${curRows}` : pickerTexts.textTableSize;
  }

  private choose(): void {
    // Nothing is selected while no size is marked.
    if (this.curColumns > 0) this.trigger('select', this, this.curColumns, this.curRows);
  }

  /** The keyboard comes from an item of the menu. */
  focusInner(_event: DropdownKeyEvent | KeyboardEvent): void {
    this.cmpEl.focus({ preventScroll: true });
    // Gives the arrow keys a cell to start from, but keeps a size that is already marked.
    if (this.curColumns === 0) this.highlight(1, 1);
  }

  private onKeyDown(event: KeyboardEvent): void {
    const { keyCode } = event;
    const { outerMenu } = this.options;
    // Up in the first row and Down in the last lead out of the grid to the menu. Without an outer
    // menu the same keys go on below and stop at the edge.
    const isLeaving = keyCode === Keys.UP ? this.curRows <= 1 : keyCode === Keys.DOWN && this.curRows === this.maxRows;
    if (outerMenu && isLeaving) {
      consume(event);
      outerMenu.menu.focusOuter(event, outerMenu.index);
      return;
    }
    const more = isRTL() ? Keys.LEFT : Keys.RIGHT;
    const less = isRTL() ? Keys.RIGHT : Keys.LEFT;
    if (keyCode === Keys.RETURN) this.choose();
    else if (keyCode >= Keys.LEFT && keyCode <= Keys.DOWN) {
      const columns = this.curColumns + Number(keyCode === more) - Number(keyCode === less);
      const rows = this.curRows + Number(keyCode === Keys.DOWN) - Number(keyCode === Keys.UP);
      // From an unmarked grid, Right gives 1 column and 0 rows, which the limits turn into 1 × 1.
      this.highlight(Math.max(1, Math.min(columns, this.maxColumns)), Math.max(1, Math.min(rows, this.maxRows)));
    } else return;
    consume(event);
  }

  private clear(): void {
    this.context.clearRect(0, 0, this.width * this.scale, this.height * this.scale);
  }

  private readColors(): void {
    this.borderColor = Themes.currentThemeColor('--canvas-high-contrast');
    this.fillColor = Themes.currentThemeColor('--background-normal');
    this.borderColorHighlighted = Themes.currentThemeColor('--border-preview-hover');
    this.fillColorHighlighted = Themes.currentThemeColor('--background-accent-button');
  }

  resizeCanvas(): void {
    this.clear();
    this.scale = Math.max(applicationPixelRatio(), 1);
    // Starts from the options, not from the last result, so rounding does not add up over several
    // calls.
    const { width = 0, height = 0 } = this.options;
    // Cuts to whole canvas pixels: 150 at a scale of 1.25 is 187.5, so 187 remain and the width
    // becomes 149.6.
    this.width = Math.trunc(width * this.scale) / this.scale;
    this.height = Math.trunc(height * this.scale) / this.scale;
    this.areaUnHighLighted.style.width = `${this.width}px`;
    this.areaUnHighLighted.style.height = `${this.height}px`;
    // Setting the size of a canvas empties it, so the grid has to be drawn after this.
    this.canv.width = Math.round(this.width * this.scale);
    this.canv.height = Math.round(this.height * this.scale);
    this.drawTable(this.minColumns, this.minRows, this.fillColor, this.borderColor);
    this.cmpEl.style.width = this.areaStatus.style.width = `${this.width}px`;
    this.showStatus();
  }

  changeColors(): void {
    this.readColors();
    // Drops the marked size without triggering "change".
    this.curColumns = this.curRows = 0;
    this.showStatus();
    this.clear();
    this.drawTable(this.minColumns, this.minRows, this.fillColor, this.borderColor);
  }

  drawTable(maxCol: number, maxRow: number, fillColor: string, borderColor: string): void {
    // From right to left the first column is the last cell, 200 / 20 - 1 = 9, and the next ones
    // count down.
    const first = isRTL() ? this.width / this.itemSize - 1 : 0;
    const step = isRTL() ? -1 : 1;
    for (let row = 0; row < maxRow; row++) {
      for (let column = 0; column < maxCol; column++) this.drawCell(first + step * column, row, fillColor, borderColor);
    }
  }

  drawCell(column: number, row: number, fillColor: string, borderColor: string): void {
    const { itemSize, borderSize, scale, context } = this;
    // The half pixel puts a line of width 1 onto whole pixels. At scale 1 the first cell runs from
    // 1.5 to 18.5 and the next starts at 21.5, which leaves a gap of two pixels between the
    // borders.
    const start = (index: number): number => Math.round((itemSize * index + 1) * scale) + borderSize / 2;
    const end = (index: number): number => Math.round((itemSize * (index + 1) - 1) * scale) - borderSize / 2;
    const [left, top] = [start(column), start(row)];
    context.beginPath();
    context.rect(left, top, end(column) - left, end(row) - top);
    context.lineWidth = borderSize;
    context.strokeStyle = borderColor;
    context.stroke();
    context.fillStyle = fillColor;
    context.fill();
  }

  override remove(): void {
    // Both must go, or a removed picker would still redraw at each resize or change of theme.
    NotificationCenter.off('window:resize', this.resizeCanvas, this);
    NotificationCenter.off('uitheme:changed', this.changeColors, this);
    super.remove();
  }
}
