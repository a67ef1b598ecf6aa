import { para_Hyperlink } from '../../common/base/codes/paraItems.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { ParaHyperlink } from '../../word/fields/ParaHyperlink.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import { slideAction } from '../show/slideLinks.ts';
import type { CPresentation } from './CPresentation.ts';

/** The last place that new slides took. Links know slides by them. */
let lastPlace = 0;

/** The places that slides of elsewhere had, with those that they get here. */
export function placesFor(
  slides: readonly { readonly linkPlace?: unknown }[],
  { Slides }: CPresentation,
): Map<unknown, number> {
  const first = Math.max(lastPlace, ...Slides.map(({ linkPlace }, index) => linkPlace ?? index)) + 1;
  lastPlace = first + slides.length;
  const places = slides.map(({ linkPlace }, index) => [linkPlace, first + index] as const);
  return new Map(places.filter(([from]) => typeof from === 'number'));
}

/**
 * Links to other slides would lead to whatever has their places here. Those to slides that have come along lead to the
 * new places of these; the others go. Answers whether some have gone.
 */
export function leadSlideLinks(
  drawings: readonly CGraphicObjectBase[],
  texts: readonly Paragraph[] = [],
  places: ReadonlyMap<unknown, number> = new Map(),
): boolean {
  let isSomeGone = false;
  const led = (target: string | null | undefined): string | null | undefined => {
    if (!target?.startsWith(slideAction)) return target;
    const place = places.get(Number(target.slice(slideAction.length)));
    if (place !== undefined) return slideAction + place;
    isSomeGone = true;
    return null;
  };
  const lead = (some: readonly CGraphicObjectBase[]): void => {
    for (const drawing of some) {
      const properties = drawing.getCNvProps();
      const link = properties?.hlinkClick;
      const target = led(link?.id);
      if (target) link!.id = target;
      else if (link?.id) properties!.setHlinkClick(null);
      if ('spTree' in drawing) lead(drawing.spTree as readonly CGraphicObjectBase[]);
    }
  };
  lead(drawings);
  const inDrawings = [...textsOf(drawings)].flatMap((text) => text.GetAllParagraphs({ All: true }));
  for (const paragraph of [...texts, ...inDrawings])
    for (const [index, item] of [...paragraph.Content.entries()].reverse()) {
      if (item.Type !== para_Hyperlink) continue;
      const link = item as ParaHyperlink;
      const target = led(link.Value);
      if (target !== null) {
        link.Value = target ?? '';
        continue;
      }
      const { Content } = link;
      paragraph.RemoveFromContent(index, 1);
      for (const [at, one] of Content.entries()) paragraph.AddToContent(index + at, one);
    }
  return isSomeGone;
}
