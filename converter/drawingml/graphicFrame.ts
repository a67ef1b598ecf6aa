import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, List } from '../binary/List.ts';
import { namespaces } from '../xml/namespaces.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { chart } from './charts/chart.ts';
import { extendedChart } from './charts/extendedChart.ts';
import { smartArt } from './diagrams/smartArt.ts';

/** What frames of every kind of document can show. Slides have tables besides. */
export const framedKinds: readonly Field[] = [chart, extendedChart, smartArt];

/** Kinds that no namespace of their own tells. */
const addresses: { readonly [name: string]: string } = {
  'a:tbl': 'http://schemas.openxmlformats.org/drawingml/2006/table',
  'p:oleObj': 'http://schemas.openxmlformats.org/presentationml/2006/ole',
};

/** What a graphic frame shows: one of several kinds, within two elements that tell which. */
export function graphicOf(kinds: readonly Field[]): Field {
  const list = new List(items, kinds);
  return {
    items: kinds.flatMap((kind) => kind.items),
    elements: ['a:graphic'],
    encode(out, _framing, from) {
      const drawn = from.child('a:graphicData')?.children[0];
      if (drawn) list.encodeChild(out, drawn);
    },
    decode(input, item, length, into) {
      const data = new XmlElement('a:graphicData');
      list.decodeItem(input, item, length, data);
      const drawn = data.children[0];
      if (!drawn) return;
      data.set('uri', addresses[drawn.name] ?? namespaces[drawn.name.split(':')[0]!] ?? '');
      into.add(xml('a:graphic', {}, data));
    },
  };
}
