// A keyboard on the screen covers a part of this page. What people edit stands in the rest.

/** How much of the frame is seen, as the host says: a frame does not learn of the keyboard. */
let told: number | null = null;

function arrange(): void {
  const { visualViewport: seen } = window;
  // Zoomed in by hand, the page keeps its size.
  const height = Math.min(told ?? innerHeight, seen && Math.abs(seen.scale - 1) < 0.01 ? seen.height : innerHeight);
  const isCovered = height < innerHeight - 1;
  document.body.style.height = isCovered ? `${Math.round(height)}px` : '';
  // Some browsers scroll the whole page to the text field, or only what is seen of it. It needs no scrolling any more.
  if (isCovered && (seen?.pageTop ?? scrollY) > 0) scrollTo(0, 0);
}

/** Takes the height that is seen, in pixels from the upper edge; without one, all of the frame is. */
export function setVisibleHeight(height: unknown): void {
  if (height !== undefined && height !== null && !(typeof height === 'number' && height > 0))
    throw new Error('setVisibleHeight needs a height');
  told = height ?? null;
  arrange();
}

export function followKeyboard(): void {
  window.addEventListener('resize', arrange);
  window.visualViewport?.addEventListener('resize', arrange);
  window.visualViewport?.addEventListener('scroll', arrange);
}
