import type { Field } from '../../binary/List.ts';
import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { flag } from './members.ts';

// Pies run clockwise in files. Those of other formats may run the other way round: an extension says that, which other
// programs leave alone.

const name = 'pv:againstClock';
const uri = '{0C6E3B52-8A1F-4D77-9B0E-5F2D7C94A6E1}';

export const againstClock = (): XmlElement => xml('c:extLst', {}, xml('c:ext', { uri }, xml(name, { val: 1 })));

/** Reads and writes that beside the other extensions of a chart. */
export function withDirection(others: Field, item: number): Field {
  const direction = flag(name, item);
  return {
    items: [...others.items, item],
    elements: others.elements!,
    encode(out, framing, from) {
      others.encode(out, framing, from);
      for (const part of from.children) {
        const own = part.child(name);
        if (!own) continue;
        part.get('uri');
        direction.encode(out, framing, own);
        from.isTaken = from.isValue = part.isTaken = own.isTaken = true;
      }
    },
    decode(input, type, length, into) {
      if (type !== item) {
        others.decode(input, type, length, into);
        return;
      }
      const part = new XmlElement('c:ext', { uri });
      direction.decode(input, type, length, part);
      if (part.child(name)?.get('val') === '1') into.obtain('c:extLst').add(part);
    },
  };
}
