/*
 * Turns the properties of a page into the p:transition of its slide. transitionOf looks for the
 * SMIL type in a table of functions; a type that is missing there becomes a fade, and only a page
 * without a type is read by its older style name. Both ways share the helpers for directions and
 * orientations. A page that has neither a kind, nor a time to move on, nor a sound gets no
 * element.
 */
import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { Properties } from '../base/StyleSheet.ts';

/** Where a slide goes that comes from a side or a corner. */
function away(subtype: string): string | undefined {
  // The file says where the slide comes from, the output where it moves to, so the sides are
  // swapped: fromTopLeft gives "r" and "d", which is "rd". A subtype that names no side gives
  // undefined.
  const [, vertical = '', horizontal = ''] = /^from(Top|Bottom)?(Left|Right)?$/.exec(subtype) ?? [];
  const side = { Left: 'r', Right: 'l' }[horizontal] ?? '';
  return side + ({ Top: 'd', Bottom: 'u' }[vertical] ?? '') || undefined;
}
/**
 * Whatever names no horizontal way counts as vertical, an empty subtype included.
 */
const along = (subtype: string): string => (/horizontal|across/i.test(subtype) ? 'horz' : 'vert');
/**
 * The place in the list, counted from 1, is the number of spokes. The gaps keep eightBlade in the
 * eighth place.
 */
const spokes = ['oneBlade', 'twoBladeVertical', 'threeBlade', 'fourBlade', '', '', '', 'eightBlade'];

/** The kinds of transitions by the names that files have for them. */
const kinds: Readonly<Record<string, (subtype: string, isReverse: boolean) => XmlElement>> = named({
  barWipe(subtype, isReverse) {
    // Every subtype but topToBottom counts as a wipe from left to right.
    const [forth, back] = subtype === 'topToBottom' ? ['d', 'u'] : ['r', 'l'];
    return xml('p:wipe', { dir: isReverse ? back : forth });
  },
  pushWipe: (subtype) =>
    subtype.startsWith('comb') ? xml('p:comb', { dir: along(subtype) }) : xml('p:push', { dir: away(subtype) }),
  // In reverse it is the old slide that is pulled away, instead of the new one covering it.
  slideWipe: (subtype, isReverse) => xml(isReverse ? 'p:pull' : 'p:cover', { dir: away(subtype) }),
  fade: (subtype) => xml('p:fade', { thruBlk: subtype === 'fadeOverColor' ? 1 : undefined }),
  dissolve: () => xml('p:dissolve'),
  random: () => xml('p:random'),
  blindsWipe: (subtype) => xml('p:blinds', { dir: along(subtype) }),
  checkerBoardWipe: (subtype) => xml('p:checker', { dir: along(subtype) }),
  randomBarWipe: (subtype) => xml('p:randomBar', { dir: along(subtype) }),
  barnDoorWipe: (subtype, isReverse) => xml('p:split', { orient: along(subtype), dir: isReverse ? 'in' : 'out' }),
  ellipseWipe: () => xml('p:circle'),
  irisWipe: (subtype, isReverse) =>
    subtype === 'diamond' ? xml('p:diamond') : xml('p:zoom', { dir: isReverse ? 'in' : 'out' }),
  fourBoxWipe: () => xml('p:plus'),
  fanWipe: () => xml('p:wedge'),
  // A name that the list lacks gives -1 + 1 = 0, which falls back to 4 spokes.
  pinWheelWipe: (subtype) => xml('p:wheel', { spokes: spokes.indexOf(subtype) + 1 || 4 }),
  zoom: () => xml('p:newsflash'),
});

const sides: Readonly<Record<string, string>> = named({
  ...{ left: 'Left', right: 'Right', top: 'Top', bottom: 'Bottom' },
  ...{ upperleft: 'TopLeft', upperright: 'TopRight', lowerleft: 'BottomLeft', lowerright: 'BottomRight' },
});

/** The kinds of transitions as older files name them. */
function olderKind(name: string): XmlElement | undefined {
  // For example, move-from-upperleft gives "move" and "upperleft", which becomes fromTopLeft and
  // then "rd".
  const [, kind, from = ''] = /^(fade|move|uncover|stretch)-(?:from|to)-(\w+)$/.exec(name) ?? [];
  if (from === 'center') return xml('p:zoom', { dir: name.includes('-to-') ? 'in' : 'out' });
  // A side that isn't known leaves just "from", for which there is no direction.
  const dir = away(`from${sides[from] ?? ''}`);
  if (kind === 'fade') return xml('p:wipe', { dir });
  // Moving and stretching both become a cover.
  if (kind) return xml(kind === 'uncover' ? 'p:pull' : 'p:cover', { dir });
  const [, way = '', shape] = /^(horizontal|vertical)-(stripes|lines|checkerboard)$/.exec(name) ?? [];
  const names: Readonly<Record<string, string>> = { stripes: 'blinds', lines: 'randomBar', checkerboard: 'checker' };
  if (shape) return xml(`p:${names[shape]}`, { dir: along(way) });
  const [, door, opening] = /^(open|close)-(horizontal|vertical)$/.exec(name) ?? [];
  if (door) return xml('p:split', { orient: along(opening!), dir: door === 'open' ? 'out' : 'in' });
  return name === 'dissolve' || name === 'random' ? xml(`p:${name}`) : undefined;
}

const speeds: Readonly<Record<string, string>> = named({ slow: 'slow', medium: 'med', fast: 'fast' });

/** How a slide comes in, what is heard then, and how long it stays. */
export function transitionOf(page: Properties, sound?: XmlElement): XmlElement | undefined {
  const type = page.get('smil:type') ?? '';
  const isReverse = page.get('smil:direction') === 'reverse';
  const kind =
    kinds[type]?.(page.get('smil:subtype') ?? '', isReverse) ??
    // What slides don't have here comes softly all the same.
    (type ? xml('p:fade') : olderKind(page.get('presentation:transition-style') ?? ''));
  // Takes hours, minutes and seconds: PT0H1M30.5S is 90.5 seconds, written as 90500. Any other
  // form gives null, and the slide then doesn't move on by time.
  const span = /^PT(?:(\d+)H)?(?:(\d+)M)?(?:([\d.]+)S)?$/.exec(page.get('presentation:duration') ?? '');
  const isByTime = page.get('presentation:transition-type') === 'automatic' && span !== null;
  if (!kind && !isByTime && !sound) return undefined;
  const [hours, minutes, seconds] = (span?.slice(1) ?? []).map((part) => Number(part ?? 0));
  const time = ((hours ?? 0) * 3600 + (minutes ?? 0) * 60 + (seconds ?? 0)) * 1000;
  const speed = speeds[page.get('presentation:transition-speed') ?? ''];
  // parseFloat ignores the unit, so "1.5s" gives 1500 milliseconds. A missing length is NaN, which
  // is not above 0 and writes no attribute.
  const length = Number.parseFloat(page.get('loext:transition-duration') ?? '');
  return xml(
    'p:transition',
    {
      spd: speed,
      'p14:dur': length > 0 ? Math.round(length * 1000) : undefined,
      advTm: isByTime ? Math.round(time) : undefined,
    },
    kind,
    sound && xml('p:sndAc', {}, xml('p:stSnd', {}, sound)),
  );
}
