/** As large as a finger needs it, in pixels. */
const reach = 44;
const radius = 7;
const color = '#2a6fdb';

/** So far from the middle of what is seen of a grip, a finger that only taps means it, in pixels; further away, what lies below. */
export const gripRadius = 14;

/** How far a contact is from the middle of what is seen of a handle, in pixels. */
export function distanceToMark(mark: Element, { clientX, clientY }: PointerEvent): number {
  const { x, y, width, height } = mark.getBoundingClientRect();
  return Math.hypot(clientX - x - width / 2, clientY - y - height / 2);
}

/** Where an end of the selection is in the view, in pixels: a line of text, or the corner of a cell. */
export interface GripPlace {
  readonly x: number;
  readonly y: number;
  /** Of the line. The grip stands above the first one and below the last one. */
  readonly height?: number;
  /** How far outside of a corner the grip is seen, so that it covers less of what is selected. */
  readonly outside?: number;
}

export interface GripOwner {
  /** An end was taken: 1 for the start, 2 for the end. `isOnMark` tells that the contact lies on what is seen of it. */
  take(end: 1 | 2, event: PointerEvent, isOnMark: boolean): void;
  drag(event: PointerEvent): void;
  release(event: PointerEvent): void;
}

function make(parent: HTMLElement, style: string): HTMLElement {
  const element = document.createElement('div');
  element.style.cssText = `position:absolute;${style}`;
  parent.append(element);
  return element;
}

/**
 * The two grips at the ends of a selection, by which a finger changes it. They reach outwards: what is selected stays
 * free for taps.
 */
export class SelectionGrips {
  private readonly grips: readonly { area: HTMLElement; dot: HTMLElement; stem: HTMLElement }[];

  /** `overlap` is how far the grips reach over what is selected. */
  constructor(
    private readonly parent: HTMLElement,
    owner: GripOwner,
    private readonly overlap = 0,
  ) {
    this.grips = ([1, 2] as const).map((end) => {
      const area = make(parent, `display:none;z-index:11;width:${reach}px;height:${reach}px;touch-action:none`);
      area.className = 'selection-grip';
      const stem = make(area, `width:2px;background:${color};pointer-events:none`);
      const dot = make(
        area,
        `width:${2 * radius}px;height:${2 * radius}px;box-sizing:border-box;border:2px solid #fff;border-radius:50%;background:${color};box-shadow:0 0 2px #0008;pointer-events:none`,
      );
      let isDragged = false;
      area.addEventListener('pointerdown', (event) => {
        area.setPointerCapture(event.pointerId);
        isDragged = false;
        owner.take(end, event, distanceToMark(dot, event) <= gripRadius);
      });
      area.addEventListener('pointermove', (event) => {
        if (!area.hasPointerCapture(event.pointerId)) return;
        isDragged = true;
        owner.drag(event);
      });
      // A tap is for what lies below.
      area.addEventListener('click', (event) => isDragged && event.stopPropagation());
      for (const name of ['pointerup', 'pointercancel'] as const)
        area.addEventListener(name, (event) => owner.release(event));
      // The text input keeps the focus.
      area.addEventListener('mousedown', (event) => event.preventDefault());
      return { area, dot, stem };
    });
  }

  /** What is seen of a grip that reaches further. */
  markOf(target: EventTarget | null): HTMLElement | null {
    return this.grips.find(({ area }) => area === target)?.dot ?? null;
  }

  /** Shows the grips that have a place in the view, and hides the others. */
  place(start: GripPlace | null, end: GripPlace | null): void {
    const { clientWidth, clientHeight } = this.parent;
    for (const [index, place] of [start, end].entries()) {
      const { area, dot, stem } = this.grips[index]!;
      const isStart = index === 0;
      const { height = 0, outside = 0 } = place ?? {};
      const tip = place && { x: place.x, y: isStart ? place.y : place.y + height };
      const isSeen = tip && tip.x >= -radius && tip.x <= clientWidth + radius && tip.y >= 0 && tip.y <= clientHeight;
      area.style.display = isSeen ? 'block' : 'none';
      if (!isSeen) continue;
      const { overlap } = this;
      const left = isStart ? tip.x - reach + overlap : tip.x - overlap;
      const top = isStart ? tip.y - reach + overlap : tip.y - overlap;
      // At the side of the view there is nothing further out to take hold of: where they may, the grips reach inwards.
      const x = Math.round(overlap > 0 ? Math.max(0, Math.min(left, clientWidth - reach)) : left);
      const y = Math.round(top);
      Object.assign(area.style, { left: `${x}px`, top: `${y}px` });
      const [beside, beyond] = height > 0 ? [0, radius] : [outside, outside];
      const outwards = isStart ? -1 : 1;
      const dotX = tip.x - x - radius + outwards * beside;
      const dotY = tip.y - y - radius + outwards * beyond;
      Object.assign(dot.style, { left: `${dotX}px`, top: `${dotY}px` });
      Object.assign(stem.style, {
        left: `${tip.x - x - 1}px`,
        top: `${isStart ? tip.y - y : tip.y - y - height}px`,
        height: `${height}px`,
      });
    }
  }
}
