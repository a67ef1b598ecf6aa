import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, List } from '../binary/List.ts';
import { declareNamespaces, namespaces } from '../xml/namespaces.ts';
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

/** What programs must know to read what a frame shows. */
const extensions: { readonly [name: string]: string } = {
  'cx:chart': 'cx1',
  'sle:slicer': 'a14',
  'sle15:slicer': 'sle15',
  'tsle:timeslicer': 'tsle',
};

/** Programs that do not know an extension are told to pass a frame over, or to show something else. */
export function withAlternative(frame: XmlElement, fallback?: () => XmlElement): XmlElement {
  const needed = extensions[frame.find('a:graphic', 'a:graphicData')?.children[0]?.name ?? ''];
  if (!needed) return frame;
  const choice = xml('mc:Choice', { ...declareNamespaces(needed), Requires: needed }, frame);
  const older = frame.chosenOf?.peek('mc:Fallback') ?? (fallback && xml('mc:Fallback', {}, fallback()));
  return xml('mc:AlternateContent', {}, choice, older);
}

/** The same for all frames within a tree. */
export function wrapFrames(root: XmlElement): void {
  for (const child of root.children) wrapFrames(child);
  root.children = root.children.map((child) => withAlternative(child));
}

/** What a graphic frame shows: one of several kinds, within two elements that tell which. Others stay as they came. */
export function graphicOf(kinds: readonly Field[]): Field {
  const list = new List(items, kinds);
  return {
    items: kinds.flatMap((kind) => kind.items),
    elements: ['a:graphic'],
    encode(out, _framing, from) {
      const drawn = from.child('a:graphicData')?.children[0];
      if (drawn) list.encodeChild(out, drawn);
      // What nobody here can show stays as it came.
      from.isTaken = drawn?.isTaken === true;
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
