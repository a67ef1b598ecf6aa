// Places and sizes in the interface's own pixels. The page's zoom stands between them and those of the browser.
import { KweBrowser } from '#pravik/common/base/browser.ts';
import { InternalSettings } from './InternalSettings.ts';

export interface Place {
  left: number;
  top: number;
}

/** What coordinates of pointer events are multiplied by. */
export const zoom = (): number => KweBrowser.zoom;

/** Whether the page is zoomed, so that the browser's measures need correction. */
const isOffsetUsedZoom = (): boolean => KweBrowser.zoom !== 1;

/** Device pixels for one pixel of the interface. */
export const applicationPixelRatio = (): number => KweBrowser.retinaPixelRatio;

const rectangleFields = ['x', 'y', 'width', 'height', 'left', 'top', 'right', 'bottom'] as const;
export type Rectangle = Record<(typeof rectangleFields)[number], number>;

export function getBoundingClientRect(element: Element): Rectangle {
  const rectangle = element.getBoundingClientRect();
  const factor = isOffsetUsedZoom() ? zoom() : 1;
  return Object.fromEntries(rectangleFields.map((field) => [field, rectangle[field] * factor])) as Rectangle;
}

/** Where an element stands on the page. */
export function getOffset(element: Element): Place {
  const { left, top } = getBoundingClientRect(element);
  return { left: left + window.scrollX, top: top + window.scrollY };
}

/** Where an element stands in the one that places it. */
export function getPosition(element: HTMLElement): Place {
  const parent = element.offsetParent;
  const own = getBoundingClientRect(element);
  if (!parent) return { left: own.left, top: own.top };
  const outer = getBoundingClientRect(parent);
  return {
    left: own.left - outer.left - parent.clientLeft + parent.scrollLeft,
    top: own.top - outer.top - parent.clientTop + parent.scrollTop,
  };
}

/** Moves an element to a place on the page; a coordinate that is not given stays. */
export function setOffset<E extends HTMLElement>(element: E, place: Partial<Place>): E {
  if (getComputedStyle(element).position === 'static') element.style.position = 'relative';
  const { position, left, top } = getComputedStyle(element);
  const isFree = position === 'absolute' || position === 'fixed';
  const isAuto = isFree && (left === 'auto' || top === 'auto');
  const now = isAuto ? getPosition(element) : { left: Number.parseFloat(left) || 0, top: Number.parseFloat(top) || 0 };
  const offset = getOffset(element);
  if (place.top !== undefined) element.style.top = `${place.top - offset.top + now.top}px`;
  if (place.left !== undefined) element.style.left = `${place.left - offset.left + now.left}px`;
  return element;
}

export const innerWidth = (): number => window.innerWidth * zoom();
export const innerHeight = (): number => window.innerHeight * zoom();

/** The part of the window that belongs to the editor: a band at its top can be the host's. */
export function croppedGeometry(): { top: number; height: number } {
  const top = Number(InternalSettings.get('window-inactive-area-top')) || 0;
  return { top, height: innerHeight() - top };
}
