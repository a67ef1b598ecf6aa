import { XmlElement } from '../xml/XmlElement.ts';

/** The elements of shapes, groups and canvases by their usual prefixes. */
const prefixes: Readonly<Record<string, readonly string[]>> = {
  wps: ['wsp', 'cNvSpPr', 'cNvCnPr', 'spPr', 'style', 'txbx', 'linkedTxbx', 'bodyPr'],
  wpg: ['wgp', 'grpSp', 'cNvGrpSpPr', 'grpSpPr', 'graphicFrame', 'cNvFrPr', 'xfrm'],
  wpc: ['wpc', 'bg', 'whole'],
};
const usualNames = new Map(
  Object.entries(prefixes).flatMap(([prefix, names]) => names.map((name) => [`wp:${name}`, `${prefix}:${name}`])),
);

/** A shape as most files have it. The strict edition has all of it in the namespace of the places of drawings. */
export function usualShape(shape: XmlElement, outer = 'wps'): XmlElement {
  const own = usualNames.get(shape.name);
  const name = own ?? (shape.name === 'wp:cNvPr' ? `${outer}:cNvPr` : undefined);
  if (!name) return shape;
  const usual = new XmlElement(name);
  usual.attributes.push(...shape.attributes);
  usual.text = shape.text;
  usual.children = shape.children.map((child) => usualShape(child, name.slice(0, 3)));
  return usual;
}
