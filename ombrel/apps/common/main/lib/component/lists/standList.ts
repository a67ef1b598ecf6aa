import { croppedGeometry, getBoundingClientRect, innerWidth } from '../../util/geometry.ts';
import { type MenuAlign, placeList } from '../placement.ts';

/** A list keeps this distance from the window's edges. */
const margin = 4;

export interface ListPlace {
  align?: MenuAlign;
  offset?: readonly [number, number];
  maxHeight?: number | undefined;
  /** The element whose height bounds the list, in place of the window. */
  bounds?: HTMLElement | null | undefined;
}

/** Puts an open list beside its owner, as high as there is room for; a list that was short grows back. */
export function standList(list: HTMLElement, owner: HTMLElement, place: ListPlace = {}): void {
  const { align = 'tl-bl', offset = [0, 0], maxHeight = Number.POSITIVE_INFINITY, bounds } = place;
  const scrolled = list.scrollTop;
  list.style.maxHeight = '';
  const { width, height } = getBoundingClientRect(list);
  const band = bounds ? getBoundingClientRect(bounds) : croppedGeometry();
  const size = { width, height: Math.min(height, maxHeight) };
  const result = placeList(size, getBoundingClientRect(owner), align, offset, {
    left: margin,
    top: band.top + margin,
    width: innerWidth() - 2 * margin,
    height: band.height - 2 * margin,
  });
  list.style.maxHeight = `${Math.min(result.maxHeight, maxHeight)}px`;
  list.style.left = `${result.left}px`;
  list.style.top = `${result.top}px`;
  list.scrollTop = scrolled;
}

/**
 * Places an open list anew whenever the page changes its size or scrolls its owner, until the answer is called. A long list
 * has its full width only when its items are seen: that counts too.
 */
export function keepBeside(owner: HTMLElement, place: () => void, list?: HTMLElement): () => void {
  const open = new AbortController();
  const { signal } = open;
  window.addEventListener('resize', place, { signal });
  const onScroll = ({ target }: Event): void => {
    if (target instanceof Node && target.contains(owner)) place();
  };
  document.addEventListener('scroll', onScroll, { signal, capture: true, passive: true });
  const sizes = new ResizeObserver(place);
  if (list) sizes.observe(list);
  return () => {
    open.abort();
    sizes.disconnect();
  };
}
