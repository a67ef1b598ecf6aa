import { paragraphOrder, textOrder } from '../../docx/propertyOrder.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';

/** The properties, each once: the later ones count. Nothing where there are none. */
function inOrder(name: string, order: readonly string[], properties: readonly XmlElement[]): XmlElement | undefined {
  if (properties.length === 0) return undefined;
  const last = new Map(properties.map((property) => [property.name, property]));
  const place = (property: XmlElement): number => order.indexOf(property.name);
  return xml(
    name,
    {},
    [...last.values()].sort((a, b) => place(a) - place(b)),
  );
}

export const paragraphElement = (properties: readonly XmlElement[]): XmlElement | undefined =>
  inOrder('w:pPr', paragraphOrder, properties);
/** Says one thing more about a paragraph. */
export function addToParagraph(paragraph: XmlElement, property: XmlElement): void {
  const own = paragraph.child('w:pPr');
  const others = paragraph.children.filter((child) => child !== own);
  paragraph.children = [paragraphElement([...(own?.children ?? []), property])!, ...others];
}

export const textElement = (properties: readonly XmlElement[]): XmlElement | undefined =>
  inOrder('w:rPr', textOrder, properties);
