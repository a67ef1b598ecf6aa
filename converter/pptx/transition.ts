/*
 * Writes a slide's transition to binary items and reads it back, with an alternative for programs
 * that lack the newer kinds. The encoder copies attributes and kind into a flat element, so that
 * kinds of different names and namespaces fit one record. The decoder rebuilds the element from
 * that, returns what was kept, and then decides whether the alternative is needed.
 */
import { TransitionSpeed } from '#pravik/common/base/codes/slides.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
import { readKept, returnRest } from '../binary/rest.ts';
import type { Body } from '../binary/state.ts';
import { choice, long, onOff, text } from '../xml/scalars.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';

// How a slide comes in. The kind travels as the name of its element, with the names and the values of its attributes.

const flatTransition = new Record(
  [
    [0, 'advClick', onOff],
    [1, 'advTm', long],
    [2, 'p14:dur', long],
    [3, 'spd', choice(TransitionSpeed)],
  ],
  [
    group(
      'kind',
      0,
      new Record([
        [0, 'name', text],
        [1, 'names', text, true],
        [2, 'values', text, true],
      ]),
    ),
  ],
);

/**
 * Children of p:transition that are not its kind; the first child with another name is taken for
 * it.
 */
const notKinds: readonly string[] = ['p:sndAc', 'p:extLst'];
const isExtended = ({ name }: XmlElement): boolean => !name.startsWith('p:');

/** Programs that know no more than the standard show a fade instead of what came later. */
function withFallback(transition: XmlElement, kind: XmlElement | undefined): XmlElement {
  // The prefix of the kind becomes what mc:Choice requires: p14:vortex gives p14. A standard kind,
  // or none, gets here only because of p14:dur, so p14 is right for those too.
  const extension = kind && isExtended(kind) ? kind.name.slice(0, kind.name.indexOf(':')) : 'p14';
  // The choice needs a copy, because the transition itself will refer to the alternative through
  // its instead property.
  const copy = new XmlElement(transition.name);
  copy.attributes.push(...transition.attributes);
  copy.children = transition.children;
  const plain = new XmlElement(transition.name);
  // p14:dur is left out, since the plain version is for programs that do not know it.
  for (const name of ['spd', 'advClick', 'advTm']) {
    const value = transition.get(name);
    if (value !== undefined) plain.set(name, value);
  }
  plain.children = transition.children.map((child) => (isExtended(child) ? new XmlElement('p:fade') : child));
  return xml('mc:AlternateContent', {}, xml('mc:Choice', { Requires: extension }, copy), xml('mc:Fallback', {}, plain));
}

const body: Body = {
  framing: items,
  encode(out, from) {
    // A missing advClick or spd is written out as 1 or fast. The decoder drops an advClick of 1
    // again but sets spd.
    const flat = new XmlElement('flat', {
      advClick: from.get('advClick') ?? '1',
      advTm: from.get('advTm'),
      'p14:dur': from.get('p14:dur'),
      spd: from.get('spd') ?? 'fast',
    });
    const kind = from.children.find(({ name }) => !notKinds.includes(name));
    if (kind) {
      const { attributes } = kind;
      // Attributes lie flat as name, value, name, value, so even places are names and odd ones
      // values: dir, l, thruBlk, 1 becomes "dir thruBlk" and "l 1". Without attributes the result
      // is undefined, not an empty string.
      const every = (first: number): string | undefined =>
        attributes.filter((_, index) => index % 2 === first).join(' ') || undefined;
      flat.add(new XmlElement('kind', { name: kind.name, names: every(0), values: every(1) }));
      kind.isTaken = true;
    }
    flatTransition.encode(out, flat);
  },
  decode(input, length, into) {
    const { stream } = input;
    const end = stream.cur + length;
    const flat = new XmlElement('flat');
    flatTransition.decodeAttributes(input, end, flat);
    let rest: XmlElement | undefined;
    items.read(
      stream,
      end - stream.cur,
      (item, size) => flatTransition.children.decodeItem(input, item, size, flat),
      (_item, size) => {
        rest = readKept(input, size, into);
      },
    );
    for (const name of ['spd', 'p14:dur', 'advClick', 'advTm']) {
      const value = flat.get(name);
      if (value !== undefined && !(name === 'advClick' && value === '1')) into.set(name, value);
    }
    const stored = flat.child('kind');
    const name = stored?.get('name');
    let kind: XmlElement | undefined;
    // The name comes from the data and becomes that of an element, so it has to be a prefix and a
    // local name of word characters; otherwise the transition gets no kind.
    if (stored && name && /^\w+:\w+$/.test(name)) {
      const values = (stored.get('values') ?? '').split(' ');
      // Splitting an empty string gives one empty name, which must not become an attribute.
      const names = (stored.get('names') ?? '').split(' ').filter(Boolean);
      kind = new XmlElement(name, Object.fromEntries(names.map((key, index) => [key, values[index] ?? ''])));
      into.children.unshift(kind);
    }
    // Kind and rest have to be in place before withFallback runs, since it builds the plain
    // version from the children that are there at that moment.
    if (rest) returnRest(input, into, rest, () => undefined);
    if (into.get('p14:dur') !== undefined || (kind && isExtended(kind))) into.instead ??= withFallback(into, kind);
  },
};

export const transition = (type: number): Field => group('p:transition', type, body);
