import { editor } from '../../base/globals.ts';
import type { CGraphicsBase } from '../CGraphicsBase.ts';
import type { PageDestination } from './headings.ts';

/** The document of a link, as far as it knows places of its own. */
export interface LinkedDocument {
  /** Null for a place that is gone, undefined for other addresses. */
  findLinkTarget?(url: string, page: number): PageDestination | null | undefined;
}

export interface DrawnLink {
  readonly url: string;
  readonly tooltip: string;
  readonly frame: readonly [x: number, y: number, width: number, height: number];
  /** The page with the link. */
  readonly page: number;
}

/** On pages that can be clicked: a link to a place in the document leads to one of its pages, another one to its address. */
export function addLink(
  graphics: CGraphicsBase,
  { url, tooltip, frame, page }: DrawnLink,
  document: LinkedDocument | null = graphics.linkedDocument ??
    (editor?.WordControl?.m_oLogicDocument as LinkedDocument | undefined) ??
    null,
): void {
  const place = document?.findLinkTarget?.(url, page);
  if (place) graphics.AddPageLink?.(...frame, place.PageNum, place.X, place.Y);
  // A place that nobody knows is none of the web either.
  else if (place === undefined && !url.startsWith('#')) graphics.AddHyperlink?.(...frame, url, tooltip);
}
