import { LongPress } from '#pravik/common/base/LongPress.ts';

/** Milliseconds after which a finger on an entry drags it, and the pixels that it may stray until then. */
const patience = 350;
const slack = 8;

/**
 * Lets a finger that rests on an entry drag it: browsers for phones leave dragging out, or scroll instead. `drop` gets the
 * entry, what is under the finger when that is lifted, and how far down that is.
 */
export function orderByTouch(
  place: HTMLElement,
  selector: string,
  drop: (entry: HTMLElement, target: Element | null, y: number) => void,
): void {
  let entry: HTMLElement | null = null;
  let isDragging = false;
  const rest = new LongPress(patience);
  let [startX, startY] = [0, 0];
  let marked: Element | null = null;
  const mark = (next: Element | null): void => {
    marked?.classList.remove('drop-here');
    marked = next;
    marked?.classList.add('drop-here');
  };
  const targetAt = ({ clientX, clientY }: Touch): Element | null => document.elementFromPoint(clientX, clientY);
  const stop = (): void => {
    rest.end();
    entry?.classList.remove('dragged');
    entry?.setAttribute('draggable', 'true');
    mark(null);
    entry = null;
    isDragging = false;
  };
  place.addEventListener(
    'touchstart',
    (event) => {
      const { touches, target } = event;
      stop();
      const [touch, ...others] = touches;
      entry = others.length === 0 ? (target as Element).closest<HTMLElement>(selector) : null;
      if (!touch || !entry) return;
      // Browsers that drag by a long press would take the finger away.
      entry.setAttribute('draggable', 'false');
      [startX, startY] = [touch.clientX, touch.clientY];
      rest.begin(event, () => {
        isDragging = true;
        entry?.classList.add('dragged');
      });
    },
    { passive: true },
  );
  place.addEventListener(
    'touchmove',
    (event) => {
      const [touch] = event.touches;
      if (!touch || !entry) return;
      rest.catchUp(event);
      if (isDragging) {
        // Nothing scrolls below the finger.
        event.preventDefault();
        mark(targetAt(touch)?.closest(`${selector}, section`) ?? null);
      } else if (Math.hypot(touch.clientX - startX, touch.clientY - startY) > slack) stop();
    },
    { passive: false },
  );
  place.addEventListener('touchend', (event) => {
    const [touch] = event.changedTouches;
    const [own, wasDragging] = [entry, isDragging];
    stop();
    if (!wasDragging || !own || !touch) return;
    // No press comes of it.
    event.preventDefault();
    drop(own, targetAt(touch), touch.clientY);
  });
  place.addEventListener('touchcancel', stop);
  place.addEventListener('contextmenu', (event) => entry && event.preventDefault());
}
