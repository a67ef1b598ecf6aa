/*
 * Translates clicks on shapes and words into DrawingML hyperlink elements. clickElement() goes
 * through the listeners of a shape and returns the first result, trying a fixed jump, then an
 * address, then a sound alone. Addresses go through linkElement(), which tells the web, cells of
 * sheets and slides apart by the leading "#" and by whether the place can link to slides.
 */
import { named } from '#pravik/common/base/named.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { placeOfLink } from '../sheet/formulas.ts';
import type { DrawingPlace } from './surfaces.ts';

const jumps: Readonly<Record<string, string>> = named({
  'next-page': 'nextslide',
  'previous-page': 'previousslide',
  'first-page': 'firstslide',
  'last-page': 'lastslide',
  stop: 'endshow',
});

/**
 * Jumps need no target of their own, so the relationship id stays empty and the action carries the
 * meaning.
 */
const jumpElement = (jump: string, sound?: XmlElement): XmlElement =>
  xml('a:hlinkClick', { 'r:id': '', action: `ppaction://hlinkshowjump?jump=${jump}` }, sound);

/** Where a click leads: to a page of the web or another slide. */
export function linkElement({ pack, links, slideLink }: DrawingPlace, address: string): XmlElement | undefined {
  if (!address) return undefined;
  if (!address.startsWith('#')) return xml('a:hlinkClick', { 'r:id': links.link(address) });
  const name = address.slice(1);
  // Shapes of sheets lead to cells.
  if (!slideLink) return xml('a:hlinkClick', { 'r:id': links.link(`#${placeOfLink(address, pack)}`) });
  // So words lead on in slides that came from other programs.
  const jump = /^action\?jump=(\w+)$/.exec(name)?.[1];
  // Only jumps that the table above can produce are accepted; other words are tried as the name of
  // a slide.
  if (jump && Object.values(jumps).includes(jump)) return jumpElement(jump);
  const slide = slideLink(name);
  return slide ? xml('a:hlinkClick', { 'r:id': slide, action: 'ppaction://hlinksldjump' }) : undefined;
}

/** What a click on a shape does. */
export function clickElement(place: DrawingPlace, node: OdfElement): XmlElement | undefined {
  for (const listener of node.child('office:event-listeners')?.children ?? []) {
    const action = listener.get('presentation:action') ?? '';
    const sound = place.soundElement?.('a:snd', listener.child('presentation:sound'));
    const jump = jumps[action];
    if (jump) return jumpElement(jump, sound);
    const address = action === 'show' ? listener.get('xlink:href') : undefined;
    const link = address ? linkElement(place, address) : undefined;
    // linkElement() knows nothing of sounds, so the sound is added to its result afterwards.
    if (link && sound) link.add(sound);
    if (link) return link;
    if (sound) return xml('a:hlinkClick', { 'r:id': '', action: 'ppaction://noaction' }, sound);
  }
  return undefined;
}
