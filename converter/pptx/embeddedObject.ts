import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { type Field, List, wrapped } from '../binary/List.ts';
import { shapeTree } from '../drawingml/shapeTree.ts';
import { keptElements } from '../package/source.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';

const name = 'p:oleObj';
const picture = 'p:pic';
const { objects } = shapeTree('p');
const alternatives = 'mc:AlternateContent';
const content = new List(items, [keptElements(0, name, alternatives), wrapped(1, objects)]);

/** The object with what stands in its place for older programs, whose picture of it lies in a part of its own. */
function withOlderForm(object: XmlElement, older: XmlElement): XmlElement {
  const choices = older.children.filter((choice) => choice.name === 'mc:Choice');
  return xml(alternatives, {}, ...choices, xml('mc:Fallback', {}, object));
}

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
    content.encodeChild(out, from.alternatives ? withOlderForm(rest, from.alternatives) : rest);
    if (shown) content.encodeChild(out, shown);
    closeItem(out.memory, mark);
    from.alternatives = undefined;
  },
  decode(input, _type, length, into) {
    const holder = new XmlElement(name);
    content.decode(input, length, holder);
    const whole = holder.child(alternatives);
    const object = whole ? whole.find('mc:Fallback', name) : holder.child(name);
    if (!object) return;
    const shown = holder.child(picture);
    if (shown) object.add(shown);
    if (!whole) into.add(object);
    else into.add(new XmlElement(name)).instead = whole;
  },
});
