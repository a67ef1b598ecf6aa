import { XmlElement } from '../xml/XmlElement.ts';

// Sections part the slides of a presentation: each lists those that it has by their numbers, in the order of the show.

function* elementsIn(element: XmlElement, name: string): Generator<XmlElement> {
  for (const child of element.children) {
    if (child.name === name) yield child;
    yield* elementsIn(child, name);
  }
}

const numberOf = (entry: XmlElement): string => entry.get('id') ?? '';

/** The numbers of slides that extensions speak of, also of those that are gone. */
export const listedSlides = (root: XmlElement): string[] =>
  root.all('p:extLst').flatMap((extensions) => Array.from(elementsIn(extensions, 'p14:sldId'), numberOf));

/** The slides that somebody has moved: the fewest without which the others stand in the order that they had. */
function movedSlides(slides: readonly string[], former: readonly string[]): Set<string> {
  const places = new Map(former.map((slide, place) => [slide, place]));
  const known = slides.filter((slide) => places.has(slide));
  /** The last slide of the best row of each length so far, and the one before each slide in its row. */
  const ends: string[] = [];
  const before = new Map<string, string | undefined>();
  for (const slide of known) {
    const length = ends.findLastIndex((end) => places.get(end)! < places.get(slide)!) + 1;
    before.set(slide, ends[length - 1]);
    ends[length] = slide;
  }
  const moved = new Set(known);
  for (let slide = ends.at(-1); slide !== undefined; slide = before.get(slide)) moved.delete(slide);
  return moved;
}

/**
 * The section of each slide, so that as few as possible leave theirs, and sooner those that have moved. Those that were in
 * none, and those that have gone to the slides of another one, belong to that.
 */
function sectionsOf(slides: readonly string[], owners: ReadonlyMap<string, number>, count: number): number[] {
  const moved = movedSlides(slides, [...owners.keys()]);
  const costOf = (slide: string): number => (moved.has(slide) ? 1 : slides.length);
  /** For each section that the last slide can be in: what it has cost by then that some have left theirs. */
  let costs = Array.from({ length: count }, () => 0);
  const before = slides.map((slide) => {
    const owner = owners.get(slide);
    let best = 0;
    const chosen = costs.map((cost, section) => {
      if (cost < costs[best]!) best = section;
      return best;
    });
    costs = chosen.map(
      (from, section) => costs[from]! + (owner === undefined || owner === section ? 0 : costOf(slide)),
    );
    return chosen;
  });
  let section = costs.indexOf(Math.min(...costs));
  return before
    .toReversed()
    .map((chosen) => {
      const own = section;
      section = chosen[section]!;
      return own;
    })
    .toReversed();
}

/** Brings the sections in line with the slides that there are now. */
export function arrangeSections(root: XmlElement, slides: readonly XmlElement[]): void {
  const numbers = slides.map(numberOf);
  for (const extensions of root.all('p:extLst'))
    for (const list of elementsIn(extensions, 'p14:sectionLst')) {
      const sections = list.children.filter(({ name }) => name === 'p14:section');
      if (!sections.length) continue;
      const entries = sections.map((section) => [...elementsIn(section, 'p14:sldId')]);
      const owners = new Map(entries.flatMap((own, index) => own.map((entry) => [numberOf(entry), index] as const)));
      const known = new Map(entries.flat().map((entry) => [numberOf(entry), entry]));
      const places = sectionsOf(numbers, owners, sections.length);
      for (const [index, section] of sections.entries())
        section.obtain('p14:sldIdLst').children = numbers
          .filter((_, at) => places[at] === index)
          .map((id) => known.get(id) ?? new XmlElement('p14:sldId', { id }));
    }
}
