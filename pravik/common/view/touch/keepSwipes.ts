/** They scroll their text, whatever their style says. */
const fields = 'input, textarea';
/** What a finger moves sideways is none of a list. */
const sliders = 'input[type=range], select';
/** Milliseconds. A finger that has rested for so long selects text in a field; a swipe begins at once. */
const longestRest = 300;

/** Whether a list has more to show on the side that a finger uncovers: a positive way uncovers the left one. */
function canScroll(element: Element, way: number): boolean {
  const { scrollLeft, scrollWidth, clientWidth } = element;
  const hidden = scrollWidth - clientWidth;
  if (hidden < 1) return false;
  const { overflowX, direction } = getComputedStyle(element);
  if (overflowX !== 'auto' && overflowX !== 'scroll' && !element.matches(fields)) return false;
  // From right to left, a list counts down from its beginning on the right.
  const before = direction === 'rtl' ? hidden + scrollLeft : scrollLeft;
  return way > 0 ? before >= 1 : hidden - before >= 1;
}

function isWithinList(target: EventTarget | null, way: number, hasRested: boolean): boolean {
  for (let at = target instanceof Element ? target : null; at; at = at.parentElement)
    if (at.matches(sliders) || (hasRested && at.matches(fields)) || canScroll(at, way)) return true;
  return false;
}

/**
 * Browsers go back to the last page where a finger pulls a list sideways that has come to its end, and the document is
 * gone. Within a frame, no style keeps them from it: who takes the movement does.
 */
export function keepSwipes(page: Document): void {
  let start: Touch | null = null;
  let startTime = 0;
  /** Nothing until the finger moves. */
  let hasRested: boolean | null = null;
  page.addEventListener(
    'touchstart',
    ({ touches, timeStamp }) => {
      start = touches.length === 1 ? touches[0]! : null;
      startTime = timeStamp;
      hasRested = null;
    },
    { capture: true, passive: true },
  );
  page.addEventListener(
    'touchmove',
    (event) => {
      const finger = event.touches[0];
      if (!start || !finger || event.touches.length > 1 || !event.cancelable) return;
      hasRested ??= event.timeStamp - startTime > longestRest;
      const [x, y] = [finger.clientX - start.clientX, finger.clientY - start.clientY];
      if (Math.abs(x) > Math.abs(y) && !isWithinList(event.target, x, hasRested)) event.preventDefault();
    },
    { passive: false },
  );
}
