import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, List, wrapped } from '../binary/List.ts';
import { shapeTree } from '../drawingml/shapeTree.ts';
import { keptElements } from '../package/source.ts';
import { XmlElement } from '../xml/XmlElement.ts';

const name = 'p:oleObj';
const picture = 'p:pic';
const { objects } = shapeTree('p');
const content = new List(items, [keptElements(0, name), wrapped(1, objects)]);

/** A document of another program within a frame: it travels as it is, behind the picture that shows it. */
export const embeddedObject = (type: number): Field => ({
  items: [type],
  elements: [name],
  encode(out, framing, from) {
    const rest = new XmlElement(name);
    rest.attributes.push(...from.attributes);
    rest.children = from.children.filter((child) => child.name !== picture);
    const shown = from.child(picture);
    const mark = framing.open(out.memory, type);
    content.encodeChild(out, rest);
    if (shown) content.encodeChild(out, shown);
    closeItem(out.memory, mark);
  },
  decode(input, _type, length, into) {
    const holder = new XmlElement(name);
    content.decode(input, length, holder);
    const object = holder.child(name);
    const shown = holder.child(picture);
    if (object && shown) object.add(shown);
    if (object) into.add(object);
  },
});
