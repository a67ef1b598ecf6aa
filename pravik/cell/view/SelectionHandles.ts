import { make } from './make.ts';
import type { WorkbookView } from './WorkbookView.ts';

const radius = 7;
const style =
  'position:absolute;display:none;width:36px;height:36px;margin:-18px;padding:11px;box-sizing:border-box;touch-action:none';
const dotStyle =
  'width:14px;height:14px;box-sizing:border-box;border:2px solid #fff;border-radius:50%;background:#2a6fdb;box-shadow:0 0 2px #0008';

/** Two dots at the corners of the selection, by which a finger changes it. */
export class SelectionHandles {
  private readonly handles: readonly HTMLElement[];

  constructor(private readonly view: WorkbookView) {
    this.handles = [true, false].map((isStart) => {
      const handle = make('div', style, view.grid);
      make('div', dotStyle, handle);
      handle.addEventListener('pointerdown', (event) => {
        event.stopPropagation();
        handle.setPointerCapture(event.pointerId);
        if (isStart) this.holdEnd();
      });
      handle.addEventListener('pointermove', (event) => {
        event.stopPropagation();
        const hit = handle.hasPointerCapture(event.pointerId) ? view.hitAt(event, true) : null;
        if (hit) view.select(hit.range, true);
      });
      handle.addEventListener('click', (event) => event.stopPropagation());
      return handle;
    });
  }

  /** The selection changes from its last cell on. */
  private holdEnd(): void {
    const { view } = this;
    const range = view.selectedRange.clone();
    view.select(view.metrics!.wholeCell(range.r2, range.c2));
    view.select(range, true);
  }

  place(isShown: boolean): void {
    const { view, handles } = this;
    const box = isShown && view.sheet ? view.boxInView(view.selectedRange) : null;
    for (const [index, handle] of handles.entries()) {
      const x = box ? box.x + (index ? box.w : 0) : -1;
      const y = box ? box.y + (index ? box.h : 0) : -1;
      const isInView = x >= view.headerWidth - radius && y >= view.headerTop - radius;
      handle.style.display = isInView ? 'block' : 'none';
      handle.style.left = `${x}px`;
      handle.style.top = `${y}px`;
    }
  }
}
