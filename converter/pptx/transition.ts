import { TransitionSpeed } from '#pravik/common/base/codes/slides.ts';
import { closeItem } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, group } from '../binary/List.ts';
import { Record } from '../binary/Record.ts';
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

const notKinds = ['p:sndAc', 'p:extLst'];
const isExtended = ({ name }: XmlElement): boolean => !name.startsWith('p:');

/** Programs that know no more than the standard show a fade instead of what came later. */
function withFallback(transition: XmlElement): XmlElement {
  const [kind] = transition.children;
  const extension = kind && isExtended(kind) ? kind.name.slice(0, kind.name.indexOf(':')) : 'p14';
  const plain = new XmlElement(transition.name);
  for (const name of ['spd', 'advClick', 'advTm']) {
    const value = transition.get(name);
    if (value !== undefined) plain.set(name, value);
  }
  plain.children = kind && isExtended(kind) ? [new XmlElement('p:fade')] : transition.children;
  return xml(
    'mc:AlternateContent',
    {},
    xml('mc:Choice', { Requires: extension }, transition),
    xml('mc:Fallback', {}, plain),
  );
}

export const transition = (type: number): Field => ({
  items: [type],
  elements: ['p:transition', 'mc:AlternateContent'],
  encode(out, framing, from) {
    const flat = new XmlElement('flat', {
      advClick: from.get('advClick') ?? '1',
      advTm: from.get('advTm'),
      'p14:dur': from.get('p14:dur'),
      spd: from.get('spd') ?? 'fast',
    });
    const kind = from.children.find(({ name }) => !notKinds.includes(name));
    if (kind) {
      const { attributes } = kind;
      const every = (first: number): string | undefined =>
        attributes.filter((_, index) => index % 2 === first).join(' ') || undefined;
      flat.add(new XmlElement('kind', { name: kind.name, names: every(0), values: every(1) }));
    }
    const mark = framing.open(out.memory, type);
    flatTransition.encode(out, flat);
    closeItem(out.memory, mark);
  },
  decode(input, _type, length, into) {
    const flat = new XmlElement('flat');
    flatTransition.decode(input, length, flat);
    const result = new XmlElement('p:transition');
    for (const name of ['spd', 'p14:dur', 'advClick', 'advTm']) {
      const value = flat.get(name);
      if (value !== undefined && !(name === 'advClick' && value === '1')) result.set(name, value);
    }
    const kind = flat.child('kind');
    const name = kind?.get('name');
    if (kind && name && /^\w+:\w+$/.test(name)) {
      const values = (kind.get('values') ?? '').split(' ');
      const names = (kind.get('names') ?? '').split(' ').filter(Boolean);
      result.add(new XmlElement(name, Object.fromEntries(names.map((key, index) => [key, values[index] ?? '']))));
    }
    const isPlain = result.get('p14:dur') === undefined && !result.children.some(isExtended);
    into.add(isPlain ? result : withFallback(result));
  },
});
