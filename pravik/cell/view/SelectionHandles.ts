import { rangeAfterFill } from '../fill/rangeFill.ts';
import { type FillStep, stepTo } from './FillHandle.ts';
import { accent } from './GridMark.ts';
import { make } from './make.ts';
import type { WorkbookView } from './WorkbookView.ts';

const radius = 7;
/** Fingers take hold of what lies outside of the selection: its cells are theirs to tap. */
const reach = 44;
const style = `position:absolute;display:none;width:${reach}px;height:${reach}px;touch-action:none`;
const dotStyle =
  'position:absolute;width:14px;height:14px;box-sizing:border-box;border:2px solid #fff;border-radius:50%;background:#2a6fdb;box-shadow:0 0 2px #0008;pointer-events:none';

const squareStyle = `position:absolute;width:12px;height:12px;border:2px solid #fff;background:${accent};pointer-events:none`;

/** Two dots at the corners of the selection, by which a finger changes it. */
export class SelectionHandles {
  private readonly handles: readonly HTMLElement[];

  private readonly fill: HTMLElement;

  constructor(private readonly view: WorkbookView) {
    this.fill = this.makeFill();
    this.handles = [true, false].map((isStart) => {
      const handle = make('div', `${style};margin:${isStart ? -reach : 0}px`, view.grid);
      const corner = (isStart ? reach : 0) - radius;
      make('div', `${dotStyle};left:${corner}px;top:${corner}px`, handle);
      let isDragged = false;
      handle.addEventListener('pointerdown', (event) => {
        event.stopPropagation();
        handle.setPointerCapture(event.pointerId);
        isDragged = false;
      });
      handle.addEventListener('pointermove', (event) => {
        event.stopPropagation();
        const hit = handle.hasPointerCapture(event.pointerId) ? view.hitAt(event, true) : null;
        if (!hit) return;
        if (isStart && !isDragged) this.holdEnd();
        isDragged = true;
        view.select(hit.range, true);
      });
      handle.addEventListener('click', (event) => {
        // A tap is for the cell below.
        if (isDragged) event.stopPropagation();
      });
      return handle;
    });
  }

  /** A square below the selection, by which a finger fills the cells around. */
  private makeFill(): HTMLElement {
    const { view } = this;
    const handle = make('div', `${style};margin:0 ${-reach / 2}px`, view.grid);
    make('div', `${squareStyle};left:${reach / 2 - radius}px;top:${-radius}px`, handle);
    let step: FillStep = { isVertical: true, index: 0 };
    const end = (isDone: boolean): void => {
      view.movedFrame.showTarget(null);
      if (isDone) view.fill(view.selectedRange.clone(), step, false);
      step = { isVertical: true, index: 0 };
    };
    handle.addEventListener('pointerdown', (event) => {
      event.stopPropagation();
      handle.setPointerCapture(event.pointerId);
    });
    handle.addEventListener('pointermove', (event) => {
      event.stopPropagation();
      const hit = handle.hasPointerCapture(event.pointerId) ? view.hitAt(event, true) : null;
      if (!hit) return;
      step = stepTo(view.selectedRange, hit.range);
      view.movedFrame.showTarget(rangeAfterFill(view.selectedRange, step.isVertical, step.index));
    });
    handle.addEventListener('pointerup', () => end(true));
    handle.addEventListener('pointercancel', () => end(false));
    return handle;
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
    const isFillable = box !== null && view.canEdit && view.sheet!.selectionRange.isSingleRange();
    this.fill.style.display = isFillable && box.y + box.h >= view.headerTop ? 'block' : 'none';
    if (isFillable) Object.assign(this.fill.style, { left: `${box.x + box.w / 2}px`, top: `${box.y + box.h}px` });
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
