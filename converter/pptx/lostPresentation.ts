/*
 * Builds a presentation root from the slides, masters and notes masters whose ids it is given, and
 * derives the slide width from the places found in the slide masters. Without slides it gives
 * undefined.
 */
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { SourcePackage } from '../package/SourcePackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** Slides are as wide as one of these: the first that holds what their masters show. */
const [narrow, wide] = [9_144_000, 12_192_000];
const height = 6_858_000;

function widthOfSlides(file: SourcePackage): number {
  for (const part of file.numbered(Types.slideMaster)) {
    const places = (file.read(part) ?? '').matchAll(/<a:off x="(\d+)"[^>]*>\s*<a:ext cx="(\d+)"/g);
    // A box at 9,000,000 with a width of 3,192,000 ends at 12,192,000 and makes the slides wide;
    // one that ends exactly at 9,144,000 still counts as narrow.
    for (const [, left, width] of places) if (Number(left) + Number(width) > narrow) return wide;
  }
  return narrow;
}

/** A presentation of the slides that are still there. */
export function makePresentation(
  idsOf: (kind: string) => readonly string[],
  file: SourcePackage,
): XmlElement | undefined {
  const list = (name: string, kind: string, first: number): XmlElement =>
    xml(
      `${name}Lst`,
      {},
      idsOf(kind).map((id, index) => xml(name, { id: first + index, 'r:id': id })),
    );
  // Ids count up from 256, so the third slide gets 258.
  const slides = list('p:sldId', 'slide', 256);
  if (slides.children.length === 0) return undefined;
  return xml(
    'p:presentation',
    {},
    list('p:sldMasterId', 'slideMaster', 2 ** 31),
    list('p:notesMasterId', 'notesMaster', 0),
    slides,
    xml('p:sldSz', { cx: widthOfSlides(file), cy: height }),
    xml('p:notesSz', { cx: height, cy: narrow }),
  );
}
