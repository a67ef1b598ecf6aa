import { XmlElement, xml } from '../xml/XmlElement.ts';

// Files have the strokes of a pen in a part of their own, and beside them a picture for programs that know no ink. People
// move and name that picture; the ink goes with it.

const turns = ['rot', 'flipH', 'flipV'] as const;
const sides = [
  ['x', 'cx'],
  ['y', 'cy'],
] as const;

/** A child of the ink or of its picture: each kind of file has prefixes of its own. */
const part = (holder: XmlElement | undefined, end: string): XmlElement | undefined =>
  holder?.children.find(({ name }) => name.endsWith(end));
const placeOf = (picture: XmlElement): XmlElement | undefined => part(part(picture, ':spPr'), ':xfrm');
const inkOf = (alternatives: XmlElement): XmlElement | undefined =>
  part(alternatives.peek('mc:Choice'), ':contentPart');

/** The same element with other children. */
const like = (element: XmlElement, children: XmlElement[], name = element.name): XmlElement =>
  Object.assign(new XmlElement(name), { attributes: element.attributes, children });
const replace = (holder: XmlElement, child: XmlElement, other: XmlElement): XmlElement =>
  like(
    holder,
    holder.children.map((one) => (one === child ? other : one)),
  );

/** A picture as it would be if it had only been moved and renamed since. Nothing where ink can't do the same. */
export function movedPicture(alternatives: XmlElement, before: XmlElement, now: XmlElement): XmlElement | undefined {
  const place = part(inkOf(alternatives), ':xfrm');
  const [was, is] = [placeOf(before), placeOf(now)];
  if (!place || !was || !is || turns.some((name) => place.get(name) !== was.get(name))) return undefined;
  return like(
    before,
    before.children.map((child) => {
      const own = part(child, ':cNvPr');
      const other = part(part(now, ':nvPicPr'), ':cNvPr');
      if (own && other) return replace(child, own, other);
      return child.children.includes(was) ? replace(child, was, is) : child;
    }),
  );
}

/** The place of the ink. Its picture is a little larger: that has room for the width of the pen. */
function follow(ink: XmlElement, before: XmlElement, now: XmlElement): XmlElement {
  const [start, size] = [new XmlElement('a:off'), new XmlElement('a:ext')];
  for (const [edge, length] of sides) {
    const read = (place: XmlElement, child: string, name: string): number => Number(place.peek(child)?.get(name) ?? 0);
    const was = read(before, 'a:ext', length);
    const scale = was ? read(now, 'a:ext', length) / was : 1;
    const room = read(ink, 'a:off', edge) - read(before, 'a:off', edge);
    start.set(edge, Math.round(read(now, 'a:off', edge) + room * scale));
    size.set(length, Math.round(read(ink, 'a:ext', length) * scale));
  }
  return xml(ink.name, Object.fromEntries(turns.map((name) => [name, now.get(name)])), start, size);
}

/** Lets the ink among alternate contents follow its picture, and gives them that as it is now. */
export function moveInk(alternatives: XmlElement, before: XmlElement, now: XmlElement): void {
  const ink = inkOf(alternatives)!;
  ink.children = ink.children.map((child) => {
    if (child.name.endsWith(':xfrm')) return follow(child, placeOf(before)!, placeOf(now)!);
    const own = part(child, ':cNvPr');
    const other = part(part(now, ':nvPicPr'), ':cNvPr');
    return own && other ? replace(child, own, like(other, other.children, own.name)) : child;
  });
  alternatives.peek('mc:Fallback')!.children = [like(now, now.children)];
}
