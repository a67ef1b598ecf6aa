import type { Field } from '../binary/List.ts';
import type { SourceLinks, TargetLinks } from '../binary/state.ts';
import { declareNamespaces, usedPrefixes } from '../xml/namespaces.ts';
import { elementToText, XmlElement } from '../xml/XmlElement.ts';
import { readKeptXml } from '../xml/XmlTreeReader.ts';

// Elements that no record tells in full travel as they are. Their relationships mean something in their own part only,
// so that the names of the parts that they lead to stand in their place.

/**
 * A copy whose relationships are what the function makes of them; one that leads nowhere is left out. What stands for
 * alternate contents, or was chosen of them, gives way to these.
 */
export function relink(element: XmlElement, change: (id: string) => string | undefined, isInside = false): XmlElement {
  const copy = new XmlElement(element.name);
  copy.text = element.text;
  const { attributes } = element;
  for (let i = 0; i < attributes.length; i += 2) {
    const name = attributes[i]!;
    const value = name.startsWith('r:') || name === 'o:relid' ? change(attributes[i + 1]!) : attributes[i + 1]!;
    if (value !== undefined) copy.attributes.push(name, value);
  }
  const isAlternative = isInside || element.name === 'mc:AlternateContent';
  copy.children = element.children.map((child) => {
    const whole = (!isAlternative && child.alternatives) || (element.name !== 'mc:Choice' && child.chosenOf);
    return relink(whole || child, change, isAlternative);
  });
  return copy;
}

export function encodeSource(part: SourceLinks, element: XmlElement): string {
  const copy = relink(element, (id) => part.keep(id));
  for (const [name, uri] of Object.entries(declareNamespaces(...usedPrefixes(copy)))) copy.set(name, uri);
  return elementToText(copy);
}

/** The prefixes are those of a part that is begun before its content is known. */
export function readSource(part: TargetLinks, text: string, prefixes?: Set<string>): XmlElement | undefined {
  const kept = readKeptXml(text);
  const element = kept && relink(kept, (name) => part.kept(name));
  if (element && prefixes) usedPrefixes(element, prefixes);
  return element;
}

/** Children that no record tells, each in an item of its own: their places are those of the names in the list. */
export const keptElements = (item: number, ...names: readonly string[]): Field => ({
  items: [item],
  elements: names,
  encode: (out, framing, from) => framing.text(out.memory, item, encodeSource(out.part, from)),
  decode(input, _item, length, into) {
    const element = readSource(input.part, input.stream.GetString2LE(length), input.prefixes);
    if (element) into.add(element);
  },
});
