/*
 * Takes the guides and snapping of the slide view from the document record and builds a p:viewPr,
 * which completeView then works on in place. Without the view atom there is no result.
 */
import type { OfficeRecord } from '../escher/index.ts';
import { completeView } from '../pptx/view.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Rec } from './codes.ts';

/** How the slides are shown to those who edit them: their guides, and what drags stop at. */
export function readView(document: OfficeRecord): XmlElement | undefined {
  const slides = document.child(Rec.list)?.child(Rec.viewInfo, 0);
  const guides = slides?.all(Rec.guide) ?? [];
  const stops = slides?.child(Rec.viewInfoAtom)?.reader().skip(1);
  if (!stops) return undefined;
  // Only what differs from the format's defaults is stated: grid snapping when off, object
  // snapping when on.
  const own = xml(
    'p:cSldViewPr',
    { snapToGrid: stops.u8() ? undefined : 0, snapToObjects: stops.u8() ? 1 : undefined },
    xml(
      'p:guideLst',
      {},
      guides.map((guide) => {
        const reader = guide.reader();
        return xml('p:guide', { orient: reader.u32() ? undefined : 'horz', pos: reader.i32() });
      }),
    ),
  );
  const view = xml('p:viewPr', {}, xml('p:slideViewPr', {}, own));
  completeView(view);
  return view;
}
