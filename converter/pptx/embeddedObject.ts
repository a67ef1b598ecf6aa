import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { type Field, List, wrapped } from '../binary/List.ts';
import { type Encoder, inPart, type SourceLinks } from '../binary/state.ts';
import { pictureOfShape } from '../drawingml/olderPictures.ts';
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

/** The picture that an older file has of an object among the older drawings of its slide, with the part that knows it. */
function olderPicture({ part }: Encoder, from: XmlElement): { picture: XmlElement; links: SourceLinks } | undefined {
  const name = from.get('spid');
  for (const id of name ? part.idsOf(Types.vmlDrawing.relationType) : []) {
    const drawings = part.open(id, true);
    const shape = drawings?.readRoot()?.children.find((child) => child.get('id') === name);
    const found = shape && pictureOfShape('p', shape);
    if (drawings && found) return { picture: found, links: drawings.links };
  }
  return undefined;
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
    const older = shown ? undefined : olderPicture(out, from);
    if (shown) content.encodeChild(out, shown);
    else if (older) inPart(out, older.links, () => content.encodeChild(out, older.picture));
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
