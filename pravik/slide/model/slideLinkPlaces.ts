/*
 * Connects links with slides in both directions. One way, a link's text is parsed and resolved to
 * a page index; the other way, each slide gets a lasting number from which the text of a link to
 * it is built. That number is kept on the slide itself, so it stays the same when the slide's
 * index changes.
 */
import { phType_ctrTitle, phType_title } from '../../common/base/codes/placeholders.ts';
import type { PrintHeading } from '../../common/base/codes/printCommands.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { PageDestination } from '../../common/graphics/print/headings.ts';
import type { LinkPlace } from '../../word/document/commands/documentLinkPlaces.ts';
import { destinationOf, jumpAction, slideAction, slideOfLink } from '../show/slideLinks.ts';
import type { CPresentation } from './CPresentation.ts';
import type { Slide } from './Slide.ts';

const jumps = ['nextslide', 'previousslide', 'firstslide', 'lastslide'] as const;

/**
 * Takes the first title or centred title on the slide and joins its paragraphs with spaces. A
 * slide without one gives an empty string, which getPrintHeadings replaces by the page number.
 */
const titleOf = ({ cSld }: Slide): string => {
  const title = cSld.spTree.find((drawing) =>
    [phType_title, phType_ctrTitle].includes(drawing.getPlaceholderType() ?? -1),
  );
  return title?.getDocContent()?.GetText({ ParaSeparator: ' ' })?.trim() ?? '';
};

/** In a presentation, links lead to slides. */
export const slideLinkPlaces = methodsOf<CPresentation>()({
  /** The place by which links know a slide. New slides get one when somebody may want to lead there. */
  linkPlaceOf(slide: Slide): number {
    // The new number is above all places given so far and above all indexes. With places 0 and 5
    // and a third slide without one, it is max(0, 5, 2) + 1 = 6.
    slide.linkPlace ??= Math.max(...this.Slides.map(({ linkPlace }, index) => Math.max(linkPlace ?? 0, index))) + 1;
    return slide.linkPlace;
  },

  // Undefined means that the link is an address outside the presentation, null that it leads to no
  // slide. Callers have to tell the two apart.
  findLinkTarget(url: string, page: number): PageDestination | null | undefined {
    const destination = destinationOf(url);
    if (destination && 'address' in destination) return undefined;
    const slide = destination && slideOfLink(this, destination, page);
    return slide === null ? null : { X: 0, Y: 0, PageNum: slide };
  },

  /** Each slide by its title. Without one, it has its number. */
  getPrintHeadings(): readonly PrintHeading[] {
    return this.Slides.map((slide, page) => ({ lvl: 0, page, x: 0, y: 0, desc: titleOf(slide) || String(page + 1) }));
  },

  getLinkPlaces(): readonly LinkPlace[] {
    return [
      ...jumps.map((kind) => ({ kind, text: '', level: 0, value: jumpAction + kind })),
      ...this.Slides.map((slide) => {
        // Listing the places also gives a number to slides that have none yet, so this call can
        // change slides.
        const value = slideAction + this.linkPlaceOf(slide);
        return { kind: 'slide', text: titleOf(slide), level: 0, value } as const;
      }),
    ];
  },
});
