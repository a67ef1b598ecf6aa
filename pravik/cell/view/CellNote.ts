/*
 * Puts a floating box of text beside a cell of the grid. Each note has one element, which starts
 * hidden and is used again: every call that finds the cell in sight places it anew, but its text
 * is rebuilt only when the source is another one than last time.
 */
import type { Range } from '../base/Range.ts';
import { make } from './make.ts';
import type { WorkbookView } from './WorkbookView.ts';

const gap = 4;

/** A note that stands beside a cell: some lines, each with a heading. */
export class CellNote {
  private readonly element: HTMLElement;
  private shown: unknown = null;

  constructor(
    private readonly view: WorkbookView,
    color: string,
  ) {
    this.element = make(
      'div',
      `position:absolute;display:none;max-width:260px;max-height:50%;overflow:hidden;padding:6px 8px;border:1px solid #c8c8c8;border-radius:4px;background:${color};color:#222;font:12px/1.35 Arial,sans-serif;white-space:pre-wrap;overflow-wrap:break-word;pointer-events:none;box-shadow:0 2px 6px rgba(0,0,0,.15)`,
      view.grid,
    );
  }

  hide(): void {
    this.element.style.display = 'none';
  }

  /** Shows what there is of `source`, which is asked for only when it is another one. */
  show(cell: Range, source: unknown, lines: () => readonly (readonly [heading: string, text: string])[]): void {
    const { view, element } = this;
    const box = view.boxInView(cell);
    const { x, y, w } = view.cellArea;
    if (!box || box.y + box.h <= y || box.x + box.w <= x || box.x >= x + w) {
      this.hide();
      return;
    }
    // Compared by identity: a source that was changed in place keeps its old text here. Hiding
    // doesn't forget the text either.
    if (this.shown !== source) {
      this.shown = source;
      element.replaceChildren();
      for (const [heading, text] of lines()) {
        if (heading) make('b', 'display:block', element).textContent = heading;
        make('div', '', element).textContent = text;
      }
    }
    // This has to come before the measuring below: offsetWidth and offsetHeight are 0 while
    // display is none.
    element.style.display = 'block';
    const { clientWidth, clientHeight } = view.grid;
    // Starts at the middle of the cell unless it would stick out: a cell at 100 with a width of 80
    // gives 140, but in a grid 300 wide a note of 200 goes to 96.
    const left = Math.min(box.x + box.w / 2, clientWidth - element.offsetWidth - gap);
    const below = box.y + box.h + gap;
    const hasRoom = below + element.offsetHeight <= clientHeight;
    element.style.left = `${Math.max(gap, left)}px`;
    element.style.top = `${hasRoom ? below : Math.max(gap, box.y - element.offsetHeight - gap)}px`;
  }
}
